import { inject } from '@angular/core';
import { beginPermit } from '../permits/begin-permit';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';

export function newPermit() {
  const permits = inject(ConfinedSpacePermitsService);
  return beginPermit(async () => ({ create: () => permits.initPermit(), firstStep: '/tabs/es-workitem' }));
}
