/*
 * Checks that health declarations follow the people rather than their places when a team changes,
 * also where two people can't be told apart.
 */
import { expect, test } from 'vitest';
import { declarations, stillDeclared } from './declarations';

const person = (full_name: string) => ({ full_name, ic: `${full_name}-1`, face_image_url: 'face' });
const [KUMAR, JAMAL, DEVI] = ['Kumar', 'Jamal', 'Devi'].map(person);
/** Kumar corrected the name when declaring. */
const DECLARED = [
  { ae_full_name: 'Kumar a/l Rajan', is_healthy: true },
  { ae_full_name: 'Jamal', is_healthy: false },
];

/** Two people for whom only "-" was entered. */
const NAMELESS = person('-');

test.each([
  ['the same people', [KUMAR, JAMAL], ['Kumar a/l Rajan: true', 'Jamal: false']],
  ['in another order', [JAMAL, KUMAR], ['Jamal: false', 'Kumar a/l Rajan: true']],
  ['the first is replaced', [DEVI, JAMAL], ['Devi: undefined', 'Jamal: false']],
  [
    'another entrant joins',
    [KUMAR, JAMAL, DEVI],
    ['Kumar a/l Rajan: true', 'Jamal: false', 'Devi: undefined'],
  ],
  ['the first leaves', [JAMAL], ['Jamal: false']],
])('keeps the declarations of the remaining entrants: %s', (_, team, known) => {
  // Example: in `[DEVI, JAMAL]`, Jamal keeps place 1 and his answer. Devi is new, so her
  // declaration is null and `declarations` falls back to her name in the team.
  const declared = stillDeclared(DECLARED, [KUMAR, JAMAL], team);
  const found = declarations(team, declared);
  expect(found.map(({ name, isHealthy }) => `${name}: ${isHealthy}`)).toEqual(known);
});

test('tells entrants with the same name and number apart', () => {
  const declared = [true, false].map((is_healthy) => ({ ae_full_name: '-', is_healthy }));
  const before = [NAMELESS, NAMELESS];
  const healthIn = (team: (typeof KUMAR)[]) =>
    stillDeclared(declared, before, team).map((entrant) => entrant?.is_healthy);
  expect(healthIn(before)).toEqual([true, false]);
  // The second nameless person is still at place 1 and keeps false. Kumar matches nobody, so the
  // freed place 0 is left for the one at place 2, who gets true.
  expect(healthIn([KUMAR, NAMELESS, NAMELESS])).toEqual([undefined, false, true]);
});
