import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../../core/api/failure';
import { addressQuery, keepInAddress } from '../../core/ui/address';
import { additionsToSend } from '../../high-risk-work/stored-work';
import type { WorkForm } from '../../high-risk-work/work-form';
import { OpenPermitService } from '../../permits/open-permit';
import { ChangeRequestsService, type PermitChangeForm } from '../change-requests.service';
import { type ChangedTeam, teamForms } from './changed-team';

/** All that is asked for at the end. By it a request that was handed in is told from what was entered since. */
export function changeForms(team: ChangedTeam, work: WorkForm): PermitChangeForm[] {
  return [
    ...teamForms(team),
    { permit_change_form_type: 4, permit_form_work_type_high_risk: additionsToSend(work) },
  ];
}

/**
 * Lets the draft on the server ask for just these changes, and gives it; an earlier try may have handed it in. Where
 * another draft has to take its place, the address says so: what is entered stays with the first one, `changeId`. What was
 * handed in otherwise is shown as it stands.
 */
export function askForChange(): (
  forms: PermitChangeForm[],
) => Promise<{ _id: string; isHandedIn?: boolean }> {
  const changes = inject(ChangeRequestsService);
  const { _id: permitId, permit_number: permitNo } = inject(OpenPermitService).record;
  const keep = keepInAddress();
  const router = inject(Router);
  const [first, latest] = ['changeId', 'draftId'].map(addressQuery);
  return async (forms) => {
    const changeId = latest() ?? first()!;
    const permit = { permit_id: permitId, permit_number: permitNo };
    const draft = await changes.draftFor(forms, changeId, permit);
    if (!draft) {
      const queryParams = { permitId, changeId, permitNo };
      await router.navigate(['/modalpopup'], { queryParams, replaceUrl: true });
      const news = 'What you changed since is not in it: "Modify Permit" asks anew, with all you entered.';
      throw new UserError(`Permit No.${permitNo} is submitted already. ${news}`);
    }
    if (!draft.isHandedIn) {
      await keep({ draftId: draft._id });
      await changes.updateDraftRequestorPermitModification(draft._id, forms);
    }
    return draft;
  };
}
