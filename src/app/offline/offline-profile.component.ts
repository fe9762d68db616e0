import { Component, computed, inject } from '@angular/core';
import { counted } from '../core/counted';
import { kindOf } from '../offline-store/offline-permit';
import { StoredPermitsService } from '../offline-store/stored-permits.service';
import { WalkService } from './walk.service';

/** Whose turn it is: the phone goes from person to person. On the list, how many permits are on this phone alone. */
@Component({
  selector: 'app-offline-profile',
  template: `
    <section class="card row">
      <img class="emblem" src="assets/pictures.svg#offline" alt="" />
      <div>
        <p class="role">{{ walk.step().role }}</p>
        @if (walk.isList()) {
          <p class="note">{{ waiting() }}</p>
        } @else {
          <p class="holders">{{ walk.holders() }}</p>
        }
      </div>
    </section>
  `,
  styles: `
    .emblem {
      margin: 0;
    }
    .role {
      font-size: clamp(1.0625rem, 6cqw, 1.375rem);
      font-weight: 700;
      line-height: 1.2;
    }
    /* Several entrants have cards of their own. */
    .holders {
      display: -webkit-box;
      overflow: hidden;
      font-size: 1.0625rem;
      line-height: 1.3;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    @container (max-height: 34lh) {
      .card {
        padding-block: 8px;
      }
      .emblem {
        display: none;
      }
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
