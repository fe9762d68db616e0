import type { AgtSegment } from '../confined-work/confined-space-work';
import type { AnyPermit } from './step-draft';

/** The gas test in a permit. It has two steps; each writes the whole test with its own part changed. */
export function gasTestIn({ permit_forms }: AnyPermit): AgtSegment {
  return permit_forms.permit_form_work_type_confined_space?.form_segment_agt ?? {};
}
