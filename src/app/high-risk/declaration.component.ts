import { Component, booleanAttribute, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { INSPECTED } from '../high-risk-work/equipment-items';
import { type BegunMembers, unregistered } from '../people/field-team';

/** The Requestor's word for the team's equipment. */
export interface Declared {
  ticked: boolean;
  agreed: boolean;
  /** Who is about to join the team: what he wears isn't known yet. */
  begun?: BegunMembers;
}

/** Why a team can't be sent yet. */
export function undeclared({ ticked, agreed, begun }: Declared): FormIssue | undefined {
  const undone = agreed
    ? undefined
    : issueAt(ticked ? 'Agree' : INSPECTED, 'Please tick and agree to proceed ...');
  return unregistered(begun, UNREGISTERED) ?? undone;
}

const UNREGISTERED =
  'On-site registration not completed. Please complete On-site team member registration to proceed ...';

/** Ticked first, then agreed to. */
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
