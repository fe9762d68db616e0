import { effect, inject } from '@angular/core';
import { ToastsService } from '../core/ui/toasts.service';
import { OpenPermitService } from '../permits/open-permit';

/** Leads back to the step before, where the phone has lost what was entered there: nothing entered is no "no". */
export function buildsOn(step: string, isAnswered: () => boolean): void {
  const open = inject(OpenPermitService);
  const toasts = inject(ToastsService);
  effect(() => {
    if (isAnswered()) return;
    void toasts.information(
      "Please complete this step again. Your entries weren't saved, or they are from another day.",
    );
    void open.openStep(step);
  });
}
