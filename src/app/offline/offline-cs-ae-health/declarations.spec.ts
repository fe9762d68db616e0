import { expect, test } from 'vitest';
import { declarations } from './declarations';

const person = (full_name: string) => ({ full_name, ic: '1', face_image_url: 'face' });
const said = (ae_full_name: string, is_healthy: boolean) => ({ ae_full_name, is_healthy });
const KUMAR_AND_JAMAL = [said('Kumar', true), said('Jamal', false)];

test.each<
  [what: string, entrants: string[], declared: typeof KUMAR_AND_JAMAL, known: (boolean | undefined)[]]
>([
  ['nobody has declared yet', ['Kumar'], [], [undefined]],
  ['the same people', ['Kumar', 'Jamal'], KUMAR_AND_JAMAL, [true, false]],
  ['in another order', ['Jamal', 'Kumar'], KUMAR_AND_JAMAL, [false, true]],
  ['the first is replaced', ['Devi', 'Jamal'], KUMAR_AND_JAMAL, [undefined, false]],
  ['a namesake joins', ['Kumar', 'Kumar'], KUMAR_AND_JAMAL, [undefined, undefined]],
  ['one of two namesakes left', ['Kumar'], [said('Kumar', true), said('Kumar', false)], [undefined]],
])('health: %s', (_, entrants, declared, known) => {
  const found = declarations(entrants.map(person), declared, false);
  expect(found.map(({ isHealthy }) => isHealthy)).toEqual(known);
});

test('to be looked at, a declaration stands under the name with which it was made', () => {
  const found = declarations([person('Kumar')], [said('Kumar a/l Rajan', true)], true);
  expect(found).toEqual([{ name: 'Kumar a/l Rajan', number: '1', isHealthy: true }]);
});
