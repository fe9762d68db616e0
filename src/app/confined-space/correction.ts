import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type ConfinedSpaceWork, partsOf } from '../confined-work/confined-space-work';
import { OpenPermitService } from '../permits/open-permit';
import { isUnfilled } from './duties';

/** Whether a form was opened to correct what was sent before, not to record it anew. The address tells. */
export function isCorrection(): boolean {
  const { queryParamMap } = inject(ActivatedRoute).snapshot;
  return !!(queryParamMap.get('isUpdateView') ?? queryParamMap.get('isUpdate'));
}

/**
 * What a role holder corrects: his part as he has sent it, be it since the list or this page was loaded, from another
 * phone or by a try whose answer got lost. Nothing while he is waited for; where nobody can tell, the record does.
 */
export function sentParts(): () => ConfinedSpaceWork {
  const open = inject(OpenPermitService);
  const isAsked = isCorrection();
  return () => {
    const { own, record } = open.current;
    return !isAsked && own && isUnfilled(own) ? {} : partsOf(record);
  };
}
