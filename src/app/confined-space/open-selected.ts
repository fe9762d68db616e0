import { inject } from '@angular/core';
import type { Load } from '../core/ui/load';
import { type OpenPermit, loadPermit } from '../permits/open-permit';
import { PermitContextService } from '../permits/permit-context.service';

/** The permit that was chosen in the list before this screen. */
export function openSelected(): Load<OpenPermit | null> {
  const context = inject(PermitContextService);
  return loadPermit(() => ({ id: context.selectedActivePermit()?._id }));
}
