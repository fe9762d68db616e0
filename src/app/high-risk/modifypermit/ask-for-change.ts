import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { addressQuery } from '../../core/ui/address';
import { OpenPermitService } from '../../permits/open-permit';
import { ChangeRequestsService, type PermitChangeForm } from '../change-requests.service';

/**
 * Lets the draft on the server ask for just these changes, and gives its id. Where another draft has to take its place, the
 * address says so: what is entered stays with the first one, `changeId`.
 */
export function askForChange(): (forms: PermitChangeForm[]) => Promise<string> {
  const changes = inject(ChangeRequestsService);
  const { _id: permit_id, permit_number } = inject(OpenPermitService).record;
  const router = inject(Router);
  const [first, latest] = ['changeId', 'draftId'].map(addressQuery);
  return async (forms) => {
    const draftId = await changes.draftFor(forms, latest() ?? first()!, { permit_id, permit_number });
    await router.navigate([], { queryParams: { draftId }, queryParamsHandling: 'merge', replaceUrl: true });
    await changes.updateDraftRequestorPermitModification(draftId, forms);
    return draftId;
  };
}
