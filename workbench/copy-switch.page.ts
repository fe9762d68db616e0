/*
 * Holds an order number that can be typed or taken over from an earlier permit by a copy switch.
 * The page gives the switch two callbacks, one that fills the form and one that empties it. The
 * number is kept in a signal of the page, so folding the panel doesn't change it.
 */
import { Component, signal } from '@angular/core';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { SsExpandableComponent } from '../src/app/core/ui/ss-expandable.component';
import type { PermitRecord } from '../src/app/permits/permit-record';
import { CopySwitchComponent } from '../src/app/permits/copy-switch.component';

/** A form that takes its order number over from an earlier permit, in a panel that folds. */
@Component({
  imports: [CopySwitchComponent, ScreenComponent, SsExpandableComponent],
  template: `
    <app-screen heading="Copy">
      <section class="card">
        <div class="row">
          <h2 class="title">Project</h2>
          <app-copy-switch [fill]="fill" [clear]="clear" />
        </div>
        <button class="secondary" (click)="expanded.set(!expanded())">Fold</button>
        <app-ss-expandable [expanded]="expanded()">
          <label>Order No <input [value]="order()" (input)="order.set($any($event.target).value)" /></label>
        </app-ss-expandable>
      </section>
    </app-screen>
  `,
})
export class CopySwitchWorkbenchPage {
  protected readonly expanded = signal(true);
  protected readonly order = signal('');
  protected readonly clear = () => this.order.set('');
  /**
   * Returns whether there was something to copy. A permit without a project title, or with an
   * empty one, gives false and leaves the typed order as it is.
   */
  protected readonly fill = (earlier: PermitRecord) => {
    const order = earlier.permit_forms?.permit_form_project_details?.project_title;
    if (!order) return false;
    this.order.set(order);
    return true;
  };
}
