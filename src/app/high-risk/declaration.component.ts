import { Component, booleanAttribute, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { INSPECTED } from '../high-risk-work/equipment-items';
import { type BegunMembers, unregistered } from '../people/field-team';

/** The Requestor's declaration that the team's equipment was inspected. */
export interface Declared {
  ticked: boolean;
  agreed: boolean;
  /** The member who is being added. Until the registration is finished, nothing can be declared. */
  begun?: BegunMembers;
}

/** What is missing before the team can be sent. */
export function declarationIssue({ ticked, agreed, begun }: Declared): FormIssue | undefined {
  const missing = agreed
    ? undefined
    : issueAt(ticked ? 'Agree' : INSPECTED, 'Please tick and agree to proceed ...');
  return unregistered(begun, UNREGISTERED) ?? missing;
}

const UNREGISTERED =
  'On-site registration not completed. Please complete On-site team member registration to proceed ...';

/** The declaration has two steps: the tick, then "Agree". */
@Component({
  selector: 'app-declaration',
  imports: [IonIcon],
  template: `
    @let isLocked = disabled() || !!declared().begun?.registration;
    <section class="card">
      <h2 class="title">Certified by Requestor</h2>
      <label class="tick">
        <input
          type="checkbox"
          [disabled]="isLocked"
          [checked]="declared().ticked"
          (change)="declared.set({ ticked: !declared().ticked, agreed: false })"
        />
        {{ INSPECTED }}
      </label>
      @if (declared().agreed) {
        <p class="row"><ion-icon name="checkmark-circle" /><span>Agreed</span></p>
      } @else {
        <button
          class="secondary"
          [disabled]="isLocked || !declared().ticked"
          (click)="declared.set({ ticked: true, agreed: true })"
        >
          Agree
        </button>
      }
    </section>
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-icon {
      color: var(--good-text);
      font-size: 1.75rem;
    }
  `,
})
export class DeclarationComponent {
  protected readonly INSPECTED = INSPECTED;
  readonly declared = model.required<Declared>();
  readonly disabled = input(false, { transform: booleanAttribute });
}
