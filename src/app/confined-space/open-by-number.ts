import { effect, inject } from '@angular/core';
import type { Load } from '../core/ui/load';
import { type OpenPermit, loadPermit } from '../permits/open-permit';
import { PermitContextService } from '../permits/permit-context.service';

/** The permit of a screen that is opened with its number. Forms that are opened from there find it in the context. */
export function openByNumber(permitNumber: () => string): Load<OpenPermit | null> {
  const context = inject(PermitContextService);
  const permit = loadPermit(() => ({ number: permitNumber() }));
  effect(() => context.selectedActivePermit.set(permit.value()?.record));
  return permit;
}
