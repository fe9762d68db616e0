import { Component, computed, inject } from '@angular/core';
import { counted } from '../core/counted';
import { kindOf } from '../offline-store/offline-permit';
import { StoredPermitsService } from '../offline-store/stored-permits.service';
import { WalkService } from './walk.service';

/** Whose part it is, and that all of it is on this phone alone. */
@Component({
  selector: 'app-offline-profile',
  template: `
    <section class="card row who">
      <img class="emblem" src="assets/pictures.svg#offline" alt="" />
      <div>
        <p class="note">{{ walk.walk().list.heading }}</p>
        <p class="title">{{ walk.step().role }}</p>
        <p class="note">{{ waiting() }}</p>
      </div>
    </section>
  `,
  styles: `
    .emblem {
      margin: 0;
    }
  `,
})
export class OfflineProfileComponent {
  protected readonly walk = inject(WalkService);
  private readonly stored = inject(StoredPermitsService).permits;
  protected readonly waiting = computed(() => {
    const { length } = this.stored().filter((permit) => kindOf(permit) === this.walk.kind());
    return length ? `${counted(length, 'permit')} on this phone` : 'On this phone';
  });
}
