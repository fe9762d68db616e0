import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

/** Whether a form was opened to correct what was sent before, not to record it anew. The address tells. */
export function isCorrection(): boolean {
  const { queryParamMap } = inject(ActivatedRoute).snapshot;
  return !!(queryParamMap.get('isUpdateView') ?? queryParamMap.get('isUpdate'));
}
