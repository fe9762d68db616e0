import { Component, inject, input, model } from '@angular/core';
import { Failure } from '../core/api/failure';
import { action } from '../core/ui/action';
import { ToastsService } from '../core/ui/toasts.service';
import type { PermitRecord } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';

/**
 * Takes over what an earlier permit holds. `fill` puts it into the form, or gives false where there is nothing to take
 * over; `clear` takes it out again. The switch is `on` once that is done, never by the tap alone; the form keeps that with
 * its entries, which a phone that drops the page gives back, too.
 */
@Component({
  selector: 'app-copy-switch',
  template: `
    <button
      type="button"
      role="switch"
      [attr.aria-checked]="on()"
      [disabled]="copy.busy()"
      (click)="toggle()"
    >
      Copy
    </button>
  `,
  styleUrl: './copy-switch.component.css',
})
export class CopySwitchComponent {
  private readonly permits = inject(PermitsService);
  private readonly toasts = inject(ToastsService);
  readonly fill = input.required<(earlier: PermitRecord) => unknown>();
  readonly clear = input.required<() => void>();
  readonly on = model.required<boolean>();

  protected readonly copy = action(async () => {
    const earlier = await this.permits.getPermitToDuplicate().catch((thrown) => this.refused(thrown));
    if (earlier && (await this.fill()(earlier)) !== false) this.on.set(true);
  });

  protected toggle(): void {
    if (!this.on()) return void this.copy();
    this.clear()();
    this.on.set(false);
  }

  /** That he has no earlier permit is something the user may know, not an error. */
  private refused(thrown: unknown): void {
    const message = thrown instanceof Failure && thrown.answer?.data?.message;
    if (!message) throw thrown;
    void this.toasts.information(message);
  }
}
