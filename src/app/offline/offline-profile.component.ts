import { Component, computed, inject } from '@angular/core';
import { counted } from '../core/counted';
import { PermitUploadService } from '../offline-store/permit-upload.service';
import { WalkService } from './walk.service';

/** Whose part it is, and that all of it is on this phone alone. */
@Component({
  selector: 'app-offline-profile',
  template: `
    <section class="card row">
      <img class="emblem" src="assets/pictures.svg#offline" alt="" />
      <div>
        <p class="note">{{ walk.walk().title }}</p>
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
  private readonly progress = inject(PermitUploadService).progress;
  protected readonly waiting = computed(() => {
    const { permits } = this.progress();
    return permits ? `${counted(permits, 'permit', 'permits')} not sent yet` : 'On this phone';
  });
}
