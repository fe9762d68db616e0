import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type ConfinedSpaceWork, partsOf } from '../confined-work/confined-space-work';
import { OpenPermitService } from '../permits/open-permit';
import { isUnfilled } from './duties';

/** Whether the form was opened to correct a part that was sent before, by the parameters in the address. */
export function isCorrection(): boolean {
  const { queryParamMap } = inject(ActivatedRoute).snapshot;
  return !!(queryParamMap.get('isUpdateView') ?? queryParamMap.get('isUpdate'));
}

/**
 * The recorded parts from which a form starts. There are none while the server still waits for the user's part, unless the form
 * was opened to correct it.
 */
export function sentParts(): () => ConfinedSpaceWork {
  const open = inject(OpenPermitService);
  const isEdit = isCorrection();
  return () => {
    const { own, record } = open.current;
    return !isEdit && own && isUnfilled(own) ? {} : partsOf(record);
  };
}
