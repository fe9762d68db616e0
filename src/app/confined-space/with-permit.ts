import { inject } from '@angular/core';
import { type CanActivateFn, RedirectCommand, Router } from '@angular/router';
import { ToastsService } from '../core/ui/toasts.service';
import { PermitContextService } from '../permits/permit-context.service';

/** For screens that go on with a permit. When the phone has dropped it meanwhile, the role's first screen opens. */
export const withPermit =
  (landing: string): CanActivateFn =>
  () => {
    if (inject(PermitContextService).selectedActivePermit()) return true;
    void inject(ToastsService).warning('The permit is no longer open. Please start again.', 5000);
    return new RedirectCommand(inject(Router).parseUrl(landing), { replaceUrl: true });
  };
