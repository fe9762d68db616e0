import type { AgtSegment } from '../confined-work/confined-space-work';
import type { AnyPermit } from './step-entries';

/** The gas test that a permit holds. Both of its steps write all of it, each with its own part changed. */
export function gasTestIn({ permit_forms }: AnyPermit): AgtSegment {
  return permit_forms.permit_form_work_type_confined_space?.form_segment_agt ?? {};
}
