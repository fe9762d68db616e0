import { expect, test } from 'vitest';
import { updateRows } from './named-rows';
import type { NamedItem } from './work-form';

const item = (name: string, url?: string): NamedItem => ({ name, photo: url ? { url } : undefined });
const [LANCE, FORGE] = [item('Lance', '/pending/1.jpg'), item('Forge', '/forge.jpg?signature=1')];
const [SAW, SECOND_SAW] = [item('Saw'), item('Saw')];

test.each<[what: string, before: NamedItem[], after: NamedItem[], rows: (number | undefined)[]]>([
  ['the first one is removed', [LANCE, FORGE], [FORGE], [1]],
  ['the first of two equal ones is removed', [SAW, SECOND_SAW], [SECOND_SAW], [1]],
  ['a name is changed to that of another item', [LANCE, FORGE], [LANCE, item('Lance', '/forge.jpg')], [0, 1]],
  ['an item without a photo is renamed', [SAW, FORGE], [item('Chainsaw'), FORGE], [0, 1]],
  ['a photo is uploaded', [LANCE, FORGE], [item('Lance', '/lance.jpg'), FORGE], [0, 1]],
  [
    'the server returns them in another order, with new signatures',
    [FORGE, item('Forge', '/other.jpg')],
    [item('Forge', '/other.jpg?signature=2'), item('Forge', '/forge.jpg?signature=2')],
    [1, 0],
  ],
  ['another user has replaced one', [LANCE, FORGE], [item('Saw', '/saw.jpg'), FORGE], [undefined, 1]],
])('keeps the rows of named items: %s', (_, before, after, rows) => {
  const shown = updateRows([], before);
  const updated = updateRows(shown, after);
  expect(updated.map(({ item }) => item)).toEqual(after);
  const found = updated.map(({ key }) => shown.findIndex((row) => row.key === key));
  expect(found).toEqual(rows.map((row) => row ?? -1));
});
