import type { EsSegment } from './confined-space-work';

interface HotWorkKind {
  key: Extract<keyof EsSegment, `${'welding' | 'oxy' | 'grinding' | 'heat' | 'plumbing'}${string}_selected`>;
  name: string;
  /** What offline permits call it, where that differs. */
  offline?: string;
  /** Its position in the list that a permit shows. */
  listed: number;
}

/** The kinds of hot work in the order in which they are declared. */
export const HOT_WORK: HotWorkKind[] = [
  { key: 'welding_selected', name: 'Welding', listed: 5 },
  { key: 'oxyacetylene_cutting_selected', name: 'Oxy-Acetylene Cutting', listed: 1 },
  { key: 'grinding_selected', name: 'Grinding', listed: 2 },
  { key: 'heat_shrink_selected', name: 'Heat Shrink (Closure)', offline: 'Heat Shrink Closure', listed: 4 },
  { key: 'plumbing_closure_selected', name: 'Plumbing Closure', listed: 3 },
];

export const PRECAUTIONS = ['fire_extinguisher_selected', 'face_respirator_selected'] as const;

type HotWorkKey = HotWorkKind['key'] | (typeof PRECAUTIONS)[number];

/** The declared kinds of hot work, and the precautions that the workers take. */
export type HotWork = Record<HotWorkKey, boolean>;

export function hotWorkOf(segment: EsSegment = {}): HotWork {
  const keys = [...HOT_WORK.map(({ key }) => key), ...PRECAUTIONS];
  return Object.fromEntries(keys.map((key) => [key, !!segment[key]])) as HotWork;
}

export function isHotWork(declared: Partial<HotWork>): boolean {
  return HOT_WORK.some(({ key }) => declared[key]);
}

/** Hot work of any kind requires both precautions. Without hot work, neither may be declared. */
export function isConsistent(declared: HotWork): boolean {
  const isPlanned = isHotWork(declared);
  return PRECAUTIONS.every((precaution) => declared[precaution] === isPlanned);
}
