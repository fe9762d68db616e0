import { formatDate } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { PermitCardComponent } from './permit-card.component';
import type { RoleAssignment } from './permit-record';

/** Finished permits. `select` says how they ended, such as "Closed"; `voted` hands over the id of the tapped one. */
@Component({
  selector: 'app-record',
  imports: [PermitCardComponent],
  template: `
    @for (permit of data(); track permit._id) {
      <app-permit-card
        dates="short"
        [permit]="permit"
        [next]="ended(permit)"
        (opened)="voted.emit(permit.permit_id)"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
  `,
})
export class RecordComponent {
  readonly data = input<RoleAssignment[]>([]);
  readonly select = input.required<string>();
  readonly voted = output<string>();

  protected ended({ updated_at }: RoleAssignment): string {
    return `${this.select()}: ${formatDate(updated_at, 'short', 'en-US')}`;
  }
}
