import { TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { dateText } from '../core/dates';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { ListCardComponent } from '../core/ui/list-card.component';
import { WarningsComponent } from '../core/ui/warnings.component';
import type { CardDetails } from './card-details';
import { InsideComponent } from './inside.component';
import { type RoleAssignment, meaningOf } from './permit-record';
import { PermitQrComponent } from './permit-qr.component';

/**
 * A permit in a list, with its warnings, the people inside, the latest comments, and the `next` step or, if the permit has
 * `ended`, the time. A tap opens it. Its content may be buttons.
 */
@Component({
  selector: 'app-permit-card',
  imports: [
    DateTextPipe,
    InsideComponent,
    ListCardComponent,
    PermitQrComponent,
    TitleCasePipe,
    WarningsComponent,
  ],
  templateUrl: './permit-card.component.html',
  styleUrl: './permit-card.component.css',
})
export class PermitCardComponent {
  readonly permit = input.required<RoleAssignment>();
  readonly next = input('');
  readonly yours = input(false, { transform: booleanAttribute });
  /** The next step lets people go in: it is marked as dangerous if there are warnings. */
  readonly letsIn = input(false);
  readonly ended = input(false, { transform: booleanAttribute });
  /** Undefined while they are loading. */
  readonly details = input<CardDetails | undefined>({});
  readonly opened = output();

  /** A change request is shown with its own status, until the permit is over. */
  protected readonly status = computed(() => {
    const { permit_change_id, permit_change_status, permit_status } = this.permit();
    return permit_change_id && !meaningOf(permit_status).isOver ? permit_change_status : permit_status;
  });
  protected readonly text = computed(() => {
    if (!this.ended()) return this.next() || 'Open';
    return this.permit().permit_status === 'TERMINATED' ? 'Terminated:' : 'Closed:';
  });
  /** Once the permit is over, this isn't a warning: without a network, the history would be a list of alarms. */
  protected readonly failure = computed(() =>
    meaningOf(this.permit().permit_status).isOver ? this.details()?.failure : undefined,
  );
  protected readonly warnings = computed(() => {
    const { warnings = [], failure = [] } = this.details() ?? {};
    return this.failure() ? warnings : warnings.concat(failure);
  });
  protected readonly end = computed(() => (this.ended() ? dateText(this.permit().updated_at) : ''));
}
