import { Refusal } from '../api.ts';
import type { World } from '../world.ts';

type Rows = Record<string, unknown>[];

const without =
  (...names: string[]) =>
  (rows: Rows, place: number) =>
    rows.with(place, { ...rows[place], ...Object.fromEntries(names.map((name) => [name, undefined])) });

/** What a list of role holders may lack: something in one of its rows, that row, or all of them. */
const GAPS: ((rows: Rows, place: number) => unknown)[] = [
  without('role'),
  without('role_action'),
  without('entry_time', 'exit_time'),
  (rows, place) => rows.toSpliced(place, 1),
  () => null,
  () => {
    throw new Refusal('Too busy', { httpStatus: 503 });
  },
];

/** Where the world has gaps, every other such list comes with one. Told again, a story has the same. */
export function withGaps(world: World, rows: Rows): unknown {
  if (!world.gaps) return rows;
  const draw = (most: number) => (world.gaps = (world.gaps * 48_271) % 2_147_483_647) % most;
  const gap = GAPS[draw(2 * GAPS.length)];
  return gap ? gap(rows, draw(rows.length)) : rows;
}
