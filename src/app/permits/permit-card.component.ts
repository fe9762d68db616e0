import { DatePipe, TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { RoleAssignment } from './permit-record';
import { PermitQrComponent } from './permit-qr.component';

/**
 * A permit in a list: its number and status, what is wrong with it, and `next`, what comes next, in the primary
 * colour when it is `yours` to do. A tap opens it.
 */
@Component({
  selector: 'app-permit-card',
  imports: [DatePipe, IonIcon, PermitQrComponent, TitleCasePipe],
  templateUrl: './permit-card.component.html',
  styleUrl: './permit-card.component.css',
})
export class PermitCardComponent {
  readonly permit =
    input.required<Pick<RoleAssignment, 'permit_id' | 'permit_number' | 'permit_status' | 'created_at'>>();
  readonly next = input.required<string>();
  readonly yours = input(false, { transform: booleanAttribute });
  readonly warnings = input<string[]>([]);
  readonly dates = input('dd-MM-yyyy HH:mm');
  readonly opened = output();
}
