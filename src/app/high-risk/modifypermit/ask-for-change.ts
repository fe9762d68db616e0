import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../../core/api/failure';
import { isEquivalent } from '../../core/merging';
import { addressQuery, keepInAddress } from '../../core/ui/address';
import type { FormDraft } from '../../core/ui/form-draft';
import { additionsToSend } from '../../high-risk-work/stored-work';
import type { WorkForm } from '../../high-risk-work/work-form';
import { presentIn } from '../../people/person';
import { OpenPermitService } from '../../permits/open-permit';
import { goneIfRefused } from '../../permits/unfinished-draft.service';
import {
  ChangeRequestsService,
  type PermitChangeForm,
  cameBack,
  isHandedIn,
} from '../change-requests.service';
import { type ChangedTeam, type EnteredTeam, teamForms } from './changed-team';

/** All that is asked for at the end. */
export function changeForms(team: ChangedTeam, work: WorkForm): PermitChangeForm[] {
  return [
    ...teamForms(team),
    { permit_change_form_type: 4, permit_form_work_type_high_risk: additionsToSend(work) },
  ];
}

/**
 * Lets the draft on the server ask for just these changes, and gives its id. Updates only ever add, and nobody else sends
 * any: by their number one knows which have arrived. Where one of them isn't wanted any more, another draft takes its place.
 * A request that was handed in unnoticed is shown as it stands. Where it is just this one, there is nothing left to hand in.
 */
export function askForChange(
  team: FormDraft<EnteredTeam>,
): (forms: PermitChangeForm[]) => Promise<{ _id: string; isIn?: boolean }> {
  const changes = inject(ChangeRequestsService);
  const { _id: permit_id, permit_number } = inject(OpenPermitService).record;
  const changeId = addressQuery('changeId');
  const keep = keepInAddress();
  const router = inject(Router);
  return async (forms) => {
    const { sent = [] } = team();
    let _id = changeId()!;
    const request = await changes.getSelectedHighRiskChangePermit(_id);
    if (isHandedIn(request)) {
      const isBack = cameBack(request);
      // His own last try got through.
      if (!isBack && isEquivalent(forms, sent)) return { _id, isIn: true };
      const queryParams = { permitId: permit_id, changeId: _id, permitNo: permit_number };
      await router.navigate(['/modalpopup'], { queryParams, replaceUrl: true });
      const news = 'It doesn\'t include your latest changes. Request them with "Modify Permit".';
      const outcome = isBack
        ? 'Your request got through, and was sent back.'
        : `Permit No.${permit_number} has already been submitted.`;
      throw new UserError(`${outcome} ${news}`);
    }
    const { length: held } = presentIn(request.permit_change_forms);
    const isUsable =
      request.permit_change_status !== 'CANCELLED' &&
      held <= forms.length &&
      isEquivalent(forms.slice(0, held), sent.slice(0, held));
    if (!isUsable) {
      // Before another takes its place: a try to hand it in may still arrive.
      await changes.updateHighRiskCancelCurrentModifyPermit(_id).catch(goneIfRefused);
      ({ _id } = await changes.createDraftRequestorPermitModification({ permit_id, permit_number }));
      await keep({ changeId: _id });
    }
    team.patch({ sent: forms });
    const missing = isUsable ? forms.slice(held) : forms;
    if (missing.length || !forms.length) await changes.updateDraftRequestorPermitModification(_id, missing);
    return { _id };
  };
}
