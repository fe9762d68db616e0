/*
 * Shows the role of the current wizard step on a card with a picture. Below the role, a list
 * screen shows how many permits of the wizard's kind are stored, and other screens show who holds
 * the role. Everything comes from signals of the wizard and of the permit store, so the card needs
 * no inputs and follows both.
 */
import { Component, computed, inject } from '@angular/core';
import { pluralize } from '../core/pluralize';
import { kindOf } from '../offline-store/offline-permit';
import { StoredPermitsService } from '../offline-store/stored-permits.service';
import { WizardService } from './wizard.service';

/**
 * The role that has the phone now, as it is passed from person to person. On the list, the number of permits that are only on
 * this phone.
 */
@Component({
  selector: 'app-offline-profile',
  template: `
    <section class="card row">
      <img class="emblem" src="assets/pictures.svg#offline" alt="" />
      <div>
        <p class="role">{{ wizard.step().role }}</p>
        @if (wizard.isList()) {
          <p class="note">{{ waiting() }}</p>
        } @else {
          <p class="holders">{{ wizard.holders() }}</p>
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
    /* Long lists of entrants are cut off: the entrants have cards of their own. */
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
  protected readonly wizard = inject(WizardService);
  private readonly stored = inject(StoredPermitsService).permits;
  /**
   * Counts only the wizard's own kind: of three stored permits, two of this kind give a count of
   * 2. With none, the text has no number at all, instead of a zero.
   */
  protected readonly waiting = computed(() => {
    const { length } = this.stored().filter((permit) => kindOf(permit) === this.wizard.kind());
    return length ? `${pluralize(length, 'permit')} on this phone` : 'On this phone';
  });
}
