import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { PermitContextService } from '../permits/permit-context.service';
import { PermitsService } from '../permits/permits.service';

/** "New Permit": a draft on the server, and the first of its steps. */
export function newPermit() {
  const context = inject(PermitContextService);
  const permits = inject(PermitsService);
  const router = inject(Router);
  return action(
    async () => {
      context.selectedActivePermit.set(await permits.initPermit());
      await router.navigateByUrl('/tabs/es-workitem', { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
