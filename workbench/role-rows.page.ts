/*
 * Loads one permit by its number and shows its header, the time left and its role rows. The
 * template tells three states apart: a value shows the permit, null shows that it is not among the
 * active ones, and undefined leaves only the waiting element.
 */
import { Component, input } from '@angular/core';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { WaitingComponent } from '../src/app/core/ui/waiting.component';
import { countdown } from '../src/app/permits/countdown';
import { loadPermit } from '../src/app/permits/open-permit';
import { PermitHeaderComponent } from '../src/app/permits/permit-header.component';
import { RoleRowsComponent } from '../src/app/permits/role-rows.component';

/** One permit with its role rows: as its role holders see it, with `review` as the issuer does. */
@Component({
  imports: [PermitHeaderComponent, RoleRowsComponent, ScreenComponent, WaitingComponent],
  template: `
    <app-screen heading="Entry Supervisor">
      <app-waiting [of]="permit" />
      @if (permit.value(); as permit) {
        <app-permit-header [permit]="permit">
          <b>{{ timeLeft() }}</b>
        </app-permit-header>
        <app-role-rows [permit]="permit" [review]="!!review()">
          <ng-template let-row>
            @if (row.entry_time) {
              <button class="secondary" [disabled]="row.exit_time">AE Exited</button>
            }
          </ng-template>
        </app-role-rows>
      } @else if (permit.value() === null) {
        <p>Not among your active permits</p>
      }
    </app-screen>
  `,
})
export class RoleRowsWorkbenchPage {
  readonly permitId = input<string>();
  /**
   * Counts as a switch: any non-empty text turns the review on, even 'false'.
   */
  readonly review = input<string>();
  /**
   * The number is read inside a function because inputs have no value yet while the fields are
   * being set up.
   */
  protected readonly permit = loadPermit(() => ({ number: this.permitId() }));
  /**
   * Has to follow `permit`, as fields are initialised in order.
   */
  protected readonly timeLeft = countdown(this.permit);
}
