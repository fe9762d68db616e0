/*
 * Checks the rules for distances without a component or a server. A table of answers is played
 * through the same functions that the form uses, and the distances on offer are compared with the
 * expected ones. Each row then also checks when `nextToDo` is satisfied. The remaining tests cover
 * what a changed answer clears and which measures can replace the distances.
 */
import { expect, test } from 'vitest';
import type { SafetyDistance } from './high-risk-work';
import {
  INFRASTRUCTURES,
  type Safe,
  answered,
  distancesOf,
  nextToDo,
  questionsOf,
  toggled,
} from './safe-distance';

/**
 * Taken by position, so these names depend on the order of `INFRASTRUCTURES`.
 */
const [BARE, INSULATED, BURIED] = INFRASTRUCTURES.map(({ type }) => type);
const LOW = 'Low voltage 415V';
const HIGH = 'High voltage 11000V and above';
const ANY = 'Low voltage 415V / high voltage 11000V and above';

/** Answers the questions from top to bottom. Fails if an answer isn't offered. */
function answer(infrastructure_type: string, answers: string[]): Safe {
  // The questions are computed again in each round, because the pole or cable types appear only
  // after "Select Infra" has an answer. For buried cables that question is left out, so the second
  // answer is already the type.
  let safe: Safe = { infrastructure_type };
  for (const [place, text] of answers.entries()) {
    const question = questionsOf(safe)[place];
    expect(question.answers).toContain(text);
    safe = answered(safe, question.choice, text);
  }
  return safe;
}

/** Distances that can't be ticked begin with "-". */
const shown = (safe: Safe) =>
  distancesOf(safe).map(({ installationType, distance, unit, disabled }) =>
    disabled ? `-${installationType}` : `${installationType} ${distance} ${unit}`,
  );

// An empty list of distances means that the answers don't lead to a row yet. At low voltage 'Cable
// KQ' is enough for that, while 'Infra KQ' also needs the pole.
test.each<[infrastructure: string, answers: string[], distances: string[]]>([
  [BARE, [LOW, 'Infra KQ'], []],
  [BARE, [LOW, 'Infra KQ', 'Concrete Pole'], ['Horizontal 2.134 meter', '-Vertical']],
  [BARE, [LOW, 'Infra KQ', 'Iron Pole'], ['Horizontal 2.134 meter', '-Vertical']],
  [BARE, [LOW, 'Cable KQ'], ['Horizontal 2.134 meter', 'Vertical 2.743 meter']],
  [BARE, [LOW, 'Cable KQ', 'Overhead Copper Cable'], ['Horizontal 2.134 meter', 'Vertical 2.743 meter']],
  [BARE, [HIGH, 'Infra KQ', 'Concrete Pole'], ['Horizontal 4.57 meter', '-Vertical']],
  [BARE, [HIGH, 'Infra KQ', 'Iron Pole'], ['-Horizontal', '-Vertical']],
  [BARE, [HIGH, 'Cable KQ', 'Overhead Copper Cable'], ['Radius 9.15 meter']],
  [
    BARE,
    [HIGH, 'Cable KQ', 'Overhead Optical Fibre Cable'],
    ['Horizontal 4.57 meter', 'Vertical 4.57 meter'],
  ],
  [INSULATED, [ANY], []],
  [INSULATED, [ANY, 'Infra KQ', 'Iron Pole'], ['Horizontal 1.2 meter', '-Vertical']],
  [INSULATED, [ANY, 'Cable KQ', 'Overhead Copper Cable'], ['Horizontal 1.2 meter', 'Vertical 1.2 meter']],
  [BURIED, [], ['Horizontal 100 millimeter', 'Vertical 100 millimeter']],
  [BURIED, [ANY, 'Sesalur'], ['Horizontal 100 millimeter', 'Vertical 100 millimeter']],
])('offers the distances for %s, %s', (infrastructure, answers, distances) => {
  const safe = answer(infrastructure, answers);
  expect(shown(safe)).toEqual(distances);

  // Nothing is missing once all questions are answered and all possible distances are ticked.
  const toKeep = distancesOf(safe).filter(({ disabled }) => !disabled);
  // Overhead infrastructure has three questions, buried cables have two.
  const isAnswered = answers.length === questionsOf(safe).length;
  // Leaves the first distance unticked. With a single one, such as the radius of 9.15 meter,
  // nothing is ticked at all.
  const allButOne = toKeep.slice(1).reduce(toggled, safe);
  expect(nextToDo({ safe: allButOne })).toBeTruthy();
  // Both conditions matter. Buried cables without answers have two distances to tick but open
  // questions; an iron pole at high voltage has all its answers but no distance to keep.
  expect(!nextToDo({ safe: toKeep.reduce(toggled, safe) })).toBe(isAnswered && toKeep.length > 0);
});

test('removes everything that depended on an answer when it changes', () => {
  const safe = answer(BARE, [LOW, 'Cable KQ', 'Overhead Copper Cable']);
  const [horizontal, vertical] = distancesOf(safe);
  // Vertical is toggled three times and ends up ticked. The list goes from [V] to [V, H] to [H] to
  // [H, V], which is why Horizontal comes first below.
  const kept = [vertical, horizontal, vertical, vertical].reduce(toggled, safe);
  expect(kept.distance_list).toEqual([
    { installationType: 'Horizontal', distance: 2.134, unit: 'meter', type: 'Horizontal' },
    { installationType: 'Vertical', distance: 2.743, unit: 'meter', type: 'Vertical' },
  ]);
  const without = { ...kept, distance_list: [] };
  // A new voltage clears the ticks but keeps the other answers. A new infra category also removes
  // the cable type, so undefined has to override the value that `without` still carries.
  expect(answered(kept, 'voltage_level', HIGH)).toEqual({ ...without, voltage_level: HIGH });
  expect(answered(kept, 'infra_category', 'Infra KQ')).toEqual({
    ...without,
    infra_category: 'Infra KQ',
    cable_installation_type: undefined,
  });
});

const staff = { staff_id: 'T-17', contact_number: '0123' };
// The second case has a staff ID for one person and a number for both: details of two people don't
// add up to one complete entry.
test.each<[isEnough: boolean, measures: SafetyDistance['not_safe']]>([
  [false, { supervision: {}, cable_shutdown: {} }],
  [
    false,
    { supervision: { staff_id: 'T-17', contact_number: '' }, cable_shutdown: { contact_number: '0123' } },
  ],
  [true, { supervision: staff }],
  [true, { cable_shutdown: staff }],
  [true, { approval_letter: '/letter.jpg' }],
  [true, { others: ['/other.jpg'] }],
])('accepts measures in place of distances: %s, %j', (isEnough, not_safe) => {
  expect(!nextToDo({ not_safe })).toBe(isEnough);
});
