import type { EsSegment } from './record';

/** The kinds of hot work in the order in which they are declared; `listed` is the place in a permit's own list. */
export const HOT_WORK = [
  { key: 'welding_selected', name: 'Welding', listed: 5 },
  { key: 'oxyacetylene_cutting_selected', name: 'Oxy-Acetylene Cutting', listed: 1 },
  { key: 'grinding_selected', name: 'Grinding', listed: 2 },
  { key: 'heat_shrink_selected', name: 'Heat Shrink (Closure)', listed: 4 },
  { key: 'plumbing_closure_selected', name: 'Plumbing Closure', listed: 3 },
] as const;

const PRECAUTIONS = ['fire_extinguisher_selected', 'face_respirator_selected'] as const;

type HotWorkKey = (typeof HOT_WORK)[number]['key'] | (typeof PRECAUTIONS)[number];

/** What is declared: the kinds of hot work, and the precautions that the workers take. */
export type HotWork = Record<HotWorkKey, boolean>;

export function hotWorkOf(segment: EsSegment = {}): HotWork {
  const keys = [...HOT_WORK.map(({ key }) => key), ...PRECAUTIONS];
  return Object.fromEntries(keys.map((key) => [key, !!segment[key]])) as HotWork;
}

/** Hot work of any kind needs both precautions; without it there is nothing to take them against. */
export function isConsistent(declared: HotWork): boolean {
  const isPlanned = HOT_WORK.some(({ key }) => declared[key]);
  return PRECAUTIONS.every((precaution) => declared[precaution] === isPlanned);
}
