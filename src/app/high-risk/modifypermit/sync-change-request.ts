import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { Failure, UserError } from '../../core/api/failure';
import { bestEffort } from '../../core/api/timeouts';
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
  type PermitChangeRecord,
  isReturned,
  isSubmitted,
} from '../change-requests.service';
import { whyOver } from '../permit-over.component';
import { type ChangedTeam, type EnteredTeam, teamForms } from './changed-team';

/** All changes that a request asks for, as they are sent. */
export function changeForms(team: ChangedTeam, work: WorkForm): PermitChangeForm[] {
  return [
    ...teamForms(team),
    { permit_change_form_type: 4, permit_form_work_type_high_risk: additionsToSend(work) },
  ];
}

/**
 * Makes the draft on the server ask for exactly these changes, and returns its id. An update can only add changes, and only
 * this phone sends any, so their number shows which ones have arrived. To remove one, a new draft replaces the old one.
 *
 * The request may have been submitted before without a response. If it has the same changes, `isSubmitted` is true. Otherwise
 * the request is opened, and an error tells the user that the latest changes aren't in it.
 */
export function syncChangeRequest(
  team: FormDraft<EnteredTeam>,
): (forms: PermitChangeForm[]) => Promise<{ _id: string; isSubmitted?: boolean }> {
  const changes = inject(ChangeRequestsService);
  const open = inject(OpenPermitService);
  const { _id: permit_id, permit_number } = open.record;
  const changeId = addressQuery('changeId');
  const setInAddress = keepInAddress();
  const router = inject(Router);
  /** Opens the permit, or the change request with this id. */
  const openRecord = (changeId?: string) => {
    const queryParams = { permitId: permit_id, changeId, permitNo: permit_number };
    return router.navigate(['/modalpopup'], { queryParams, replaceUrl: true });
  };
  return async (forms) => {
    const { sent = [] } = team();
    let _id = changeId()!;
    const [request] = await Promise.all([
      changes.getSelectedHighRiskChangePermit(_id).catch((thrown): PermitChangeRecord => {
        // A draft that the server no longer has is replaced, like a cancelled one.
        if (thrown instanceof Failure && thrown.isNotFound) return { _id, permit_change_status: 'CANCELLED' };
        throw thrown;
      }),
      // If the permit can't be reloaded, the server decides whether it can still be changed.
      bestEffort(open.refresh()),
    ]);
    const reason = whyOver(open.record);
    if (reason) {
      await openRecord();
      throw new UserError(reason);
    }
    if (isSubmitted(request)) {
      const wasReturned = isReturned(request);
      // The last attempt to submit it has arrived.
      if (!wasReturned && isEquivalent(forms, sent)) return { _id, isSubmitted: true };
      await openRecord(_id);
      const news = 'It doesn\'t include your latest changes. Request them with "Modify Permit".';
      const outcome = wasReturned
        ? 'Your request was received, but it was rejected.'
        : `Permit No.${permit_number} has already been submitted.`;
      throw new UserError(`${outcome} ${news}`);
    }
    const { length: received } = presentIn(request.permit_change_forms);
    const isUsable =
      request.permit_change_status !== 'CANCELLED' &&
      received <= forms.length &&
      isEquivalent(forms.slice(0, received), sent.slice(0, received));
    if (!isUsable) {
      // It is cancelled before it is replaced, because an earlier attempt to submit it may still arrive.
      await changes.updateHighRiskCancelCurrentModifyPermit(_id).catch(goneIfRefused);
      ({ _id } = await changes.createDraftRequestorPermitModification({ permit_id, permit_number }));
      await setInAddress({ changeId: _id });
    }
    team.patch({ sent: forms });
    const missing = isUsable ? forms.slice(received) : forms;
    if (missing.length || !forms.length) await changes.updateDraftRequestorPermitModification(_id, missing);
    return { _id };
  };
}
