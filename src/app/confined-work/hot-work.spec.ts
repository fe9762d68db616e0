/*
 * Turns partial declarations into complete sets of flags with `hotWorkOf` and checks whether hot
 * work and precautions match.
 */
import { expect, test } from 'vitest';
import { hotWorkOf, isConsistent } from './hot-work';
import type { EsSegment } from './confined-space-work';

const extinguisher = { fire_extinguisher_selected: true };
const respirator = { face_respirator_selected: true };

// Each precaution has to equal whether any hot work is declared. With only the respirator, that is
// false for the extinguisher, which fits, but the respirator is true, so the declaration is
// inconsistent.
test.each<[consistent: boolean, what: string, EsSegment]>([
  [true, 'nothing', {}],
  [false, 'hot work without precautions', { welding_selected: true }],
  [false, 'hot work with one precaution', { welding_selected: true, ...extinguisher }],
  [true, 'hot work with both', { grinding_selected: true, ...extinguisher, ...respirator }],
  [
    true,
    'several kinds with both',
    { plumbing_closure_selected: true, heat_shrink_selected: true, ...extinguisher, ...respirator },
  ],
  [false, 'both precautions against nothing', { ...extinguisher, ...respirator }],
  [false, 'one precaution against nothing', respirator],
])('whether a declaration is consistent: %s for %s', (consistent, _, declared) => {
  expect(isConsistent(hotWorkOf(declared))).toBe(consistent);
});
