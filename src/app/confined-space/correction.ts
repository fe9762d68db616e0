import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { OpenPermitService } from '../permits/open-permit';
import { isUnfilled } from './duties';

/** Whether a form was opened to correct what was sent before, not to record it anew. The address tells. */
export function isCorrection(): boolean {
  const { queryParamMap } = inject(ActivatedRoute).snapshot;
  return !!(queryParamMap.get('isUpdateView') ?? queryParamMap.get('isUpdate'));
}

/**
 * The same for a role holder's own part. It may also have been sent since the list or this page was loaded: from another
 * phone, or by a try whose answer got lost. Then nobody waits for it any more.
 */
export function isOwnCorrection(): boolean {
  const own = inject(OpenPermitService).permit.value()?.own;
  return isCorrection() || (!!own?.role_action && !isUnfilled(own));
}
