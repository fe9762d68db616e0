import { effect, inject } from '@angular/core';
import { ToastsService } from '../core/ui/toasts.service';
import { OpenPermitService } from '../permits/open-permit';

/** Returns to the previous `step` if its entries are missing or have expired: they would be sent as "no" otherwise. */
export function requirePreviousStep(step: string, isComplete: () => boolean): void {
  const open = inject(OpenPermitService);
  const toasts = inject(ToastsService);
  effect(() => {
    if (isComplete()) return;
    void toasts.information(
      "Please complete this step again. Your entries weren't saved, or they are from another day.",
    );
    void open.openStep(step);
  });
}
