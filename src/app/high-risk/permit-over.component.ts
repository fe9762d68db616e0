import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { OpenPermitService } from '../permits/open-permit';
import { type PermitRecord, meaningOf } from '../permits/permit-record';

/** Why the permit can't be changed any more; undefined unless it is over. */
export function whyOver({ permit_status }: PermitRecord): string | undefined {
  const { hasEnded, isOver } = meaningOf(permit_status);
  const end = hasEnded ? 'The work has ended' : 'This permit was cancelled';
  return isOver ? `${end}. It can't be changed any more.` : undefined;
}

/**
 * Stands in place of a step's buttons once the permit is over: says so, and leads to the permit. What the user has entered stays
 * on screen.
 */
@Component({
  selector: 'app-permit-over',
  imports: [IonIcon, RouterLink],
  host: { class: 'footer', role: 'alert' },
  template: `
    <p class="warning"><ion-icon name="warning-outline" />{{ reason() }}</p>
    <a class="primary" routerLink="/modalpopup" [queryParams]="permit" replaceUrl>Open Permit</a>
  `,
})
export class PermitOverComponent {
  private readonly record = inject(OpenPermitService).record;
  readonly reason = input.required<string>();
  /** Without the change request, which would open in place of the permit. */
  protected readonly permit = { permitId: this.record._id, permitNo: this.record.permit_number };
}
