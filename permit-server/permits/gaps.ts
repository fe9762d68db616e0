import { Refusal } from '../api.ts';
import type { World } from '../world.ts';

type Rows = Record<string, unknown>[];

const without =
  (...names: string[]) =>
  (rows: Rows, index: number) =>
    rows.with(index, { ...rows[index], ...Object.fromEntries(names.map((name) => [name, undefined])) });

/** How a list of role holders can be incomplete: a row lacks fields, a row is missing, or there is no list at all. */
const GAPS: ((rows: Rows, index: number) => unknown)[] = [
  without('role'),
  without('role_action'),
  without('entry_time', 'exit_time'),
  (rows, index) => rows.toSpliced(index, 1),
  () => null,
  () => {
    throw new Refusal('Too busy', { httpStatus: 503 });
  },
];

/** Returns about half of the lists incomplete if the world has gaps. The same random state gives the same gaps. */
export function withGaps(world: World, rows: Rows): unknown {
  if (!world.gaps) return rows;
  const draw = (most: number) => (world.gaps = (world.gaps * 48_271) % 2_147_483_647) % most;
  const gap = GAPS[draw(2 * GAPS.length)];
  return gap ? gap(rows, draw(rows.length)) : rows;
}
