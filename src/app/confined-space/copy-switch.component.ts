import { Component, inject, input, model } from '@angular/core';
import { Failure } from '../core/api/failure';
import { action } from '../core/ui/action';
import { ToastsService } from '../core/ui/toasts.service';
import type { PermitRecord } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';

/**
 * A switch that copies data from an earlier permit into the form. `fill` writes it to the form, and returns false if there is
 * nothing to copy; `clear` removes it again. `on` only changes once that is done. The form stores `on` in its draft.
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
    const earlier = await this.permits
      .getPermitToDuplicate()
      .then((permit) => permit ?? void this.toasts.information('There is no earlier permit to copy'))
      .catch((thrown) => this.refused(thrown));
    if (earlier && (await this.fill()(earlier)) !== false) this.on.set(true);
  });

  protected toggle(): void {
    if (!this.on()) return void this.copy();
    this.clear()();
    this.on.set(false);
  }

  /** If the server gives a reason, such as that there is no earlier permit, it is shown as information, not as an error. */
  private refused(thrown: unknown): void {
    const message = thrown instanceof Failure && thrown.response?.data?.message;
    if (!message) throw thrown;
    void this.toasts.information(message);
  }
}
