import { TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { dateText } from '../core/dates';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import type { RoleAssignment } from './permit-record';
import { PermitQrComponent } from './permit-qr.component';

/**
 * A permit in a list: its number and status, what is wrong with it, and `next`, what comes next, in the primary
 * colour when it is `yours` to do; of one that has `ended`, when that was. A tap opens it.
 */
@Component({
  selector: 'app-permit-card',
  imports: [DateTextPipe, IonIcon, PermitQrComponent, TitleCasePipe],
  templateUrl: './permit-card.component.html',
  styleUrl: './permit-card.component.css',
})
export class PermitCardComponent {
  readonly permit = input.required<RoleAssignment>();
  readonly next = input('');
  readonly yours = input(false, { transform: booleanAttribute });
  readonly ended = input(false, { transform: booleanAttribute });
  readonly warnings = input<string[]>([]);
  readonly opened = output();

  protected readonly text = computed(() => {
    if (!this.ended()) return this.next() || 'Open';
    return this.permit().permit_status === 'TERMINATED' ? 'Terminated:' : 'Closed:';
  });
  protected readonly end = computed(() => (this.ended() ? dateText(this.permit().updated_at) : ''));
}
