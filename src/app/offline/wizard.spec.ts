import { expect, test } from 'vitest';
import { capturedConfinedSpace, capturedHighRisk } from '../../testing/offline-permits';
import { DECLARATIONS, PAGES, type PageId } from '../high-risk-work/items';
import { OFFLINE, workToKeep } from '../high-risk-work/offline';
import { tick } from '../high-risk-work/rules';
import type { OfflinePermitRecord } from '../offline-store/offline-permit';
import { stepLeft, stepsMissing } from './wizard';

const entry = () => capturedConfinedSpace(1, (group) => group);
const withoutHotWork = entry();
const { form_segment_es } = withoutHotWork.permit_forms.permit_form_work_type_confined_space;
form_segment_es!.fire_extinguisher_selected = false;

const highRisk = () => capturedHighRisk(1, (group) => group);
const onTheGround = highRisk();
const { permit_form_work_type_high_risk: work } = onTheGround.permit_forms;
// The checklists of a tower stay ticked when the tower is unticked.
work.form_segment_work_at_height!['tower_selected'] = false;
work.form_segment_safety_measures!['declaration_of_ladder_is_secure'] = false;
work.form_segment_miscellaneous!['SSKA_approve_date'] = null;

const CASES: [string, OfflinePermitRecord, string[]][] = [
  ['hot work', entry(), ['es-add-work', 'agt-gas-intake', 'sp-capture-record', 'ae-health']],
  ['an entry without hot work', withoutHotWork, ['agt-gas-intake', 'sp-capture-record', 'ae-health']],
  ['work on a tower', highRisk(), ['requestor-add-work', 'requestor-add-ppe-safety-measure']],
  ['work without any declaration', onTheGround, []],
];

test.each(CASES)('asks for expired declarations again: %s', (_, permit, steps) => {
  const paths = steps.map((step) => `offline-${permit.permit_type === 1 ? 'cs' : 'hr'}-${step}`);
  const missing = (isOutdated: boolean) => stepsMissing(permit, () => isOutdated).map(({ path }) => path);
  expect(missing(false)).toEqual([]);
  expect(missing(true)).toEqual(paths);
  // Continuing the permit leads to the first of these steps.
  const left = stepLeft(
    permit,
    () => true,
    () => false,
  );
  expect(left?.path).toMatch(paths[0] ?? /review|approve/);
});

test.each(DECLARATIONS)('asks for the expired declaration "$label" again', ({ id, within }) => {
  const form = tick(tick({}, within!, true, OFFLINE), id, true, OFFLINE);
  const permit = highRisk();
  const written = (Object.keys(PAGES) as PageId[]).map((page) => workToKeep(form, page));
  Object.assign(permit.permit_forms.permit_form_work_type_high_risk, ...written);
  expect(stepsMissing(permit, () => true)).toHaveLength(1);
});
