/*
 * Follows an assessment from its configuration through the user's answers to the server's form and
 * back, and checks what still counts as missing on the way. The helper answered builds a new
 * assessment from the shared configuration for the tests that need answers; the last test starts
 * from a stored record instead.
 */
import { expect, test } from 'vitest';
import {
  type Assessment,
  unansweredAssessment,
  lacksPhoto,
  missing,
  openAnswers,
  readAssessment,
  toSegments,
} from './assessment';
import type { CmAnswer } from './checklist-record';

/**
 * The segments have image_required as true, false and absent, so the rule "as required" can ask
 * for a photo in the first one only. The first item has two categories, to show one answer stored
 * twice.
 */
const config = [
  {
    name: 'Excavation',
    image_required: true,
    item: [{ name: 'Sides are held', cause_code: ['Quality', 'Safety'] }],
  },
  { name: 'Housekeeping', image_required: false, item: [{ name: 'Ways are free', cause_code: ['Quality'] }] },
  { name: 'Traffic', item: [{ name: 'Cones stand', cause_code: ['Quality'] }] },
];

/** An assessment with these answers to its three items, and a photo in each of the named segments. */
function answered(answers: (CmAnswer | undefined)[], photographed: string[] = []): Assessment {
  // An answer is matched by the index of its segment, which works because each segment here has
  // one item. Indexes beyond the end of the list give undefined, so an empty list leaves all three
  // open.
  const { segments } = unansweredAssessment(config);
  return {
    segments: segments.map((segment, index) => ({
      ...segment,
      items: segment.items.map((item) => ({ ...item, answer: answers[index] })),
      photos: photographed.includes(segment.name) ? [{ url: 'x.jpg' }] : [],
    })),
  };
}

// In the last row, Excavation needs no photo although it requires one, because its answer is N/A.
// Housekeeping and Traffic have real answers, so only "always" asks for theirs.
test.each<[(CmAnswer | undefined)[], string[], asRequired: string, always: string]>([
  [[], [], 'At least one item', 'At least one item'],
  [['N/A', 'N/A', 'N/A'], ['Excavation'], 'At least one item', 'At least one item'],
  [['Yes'], [], 'Photo needed: Excavation', 'Photo needed: Excavation'],
  [['No'], ['Excavation'], '', ''],
  [['N/A', 'No', 'Yes'], [], '', 'Photo needed: Housekeeping, Traffic'],
])(
  'asks for what is missing, with the answers %j and photos of %j',
  (answers, photographed, asRequired, always) => {
    const assessment = answered(answers, photographed);
    // Every string contains the empty string, so a row that expects no issue must be compared
    // exactly.
    const containing = (text: string) => (text ? expect.stringContaining(text) : '');
    expect(missing(assessment, 'as required')?.text ?? '').toEqual(containing(asRequired));
    expect(missing(assessment, 'always')?.text ?? '').toEqual(containing(always));
  },
);

test('sends an answer under each category of its item, and reads it back', () => {
  const assessment = answered(['No', undefined, 'Yes'], ['Excavation']);
  const sent = toSegments(assessment);
  expect(sent[0]).toEqual({
    name: 'Excavation',
    image_required: true,
    item: [
      {
        name: 'Sides are held',
        cause_code: [
          { category: 'Quality', comply: 'No' },
          { category: 'Safety', comply: 'No' },
        ],
      },
    ],
    remark: undefined,
    image_urls: ['x.jpg'],
  });
  expect(sent[1].item[0].cause_code).toEqual([{ category: 'Quality', comply: 'N/A' }]);
  // The sent forms are compared, not the assessments: the open second item comes back as a real
  // "N/A".
  expect(toSegments(readAssessment({ assessment: sent }))).toEqual(sent);
  expect(openAnswers(assessment)?.text).toBe('1 not answered: it counts as N/A');
});

test('reads missing and empty answers as unanswered', () => {
  // The first item has no category to read an answer from, the second has one whose answer is
  // null.
  const item = [
    { name: 'Cones stand', cause_code: [] },
    { name: 'Signs', cause_code: [{ category: 'Q', comply: null }] },
  ];
  const { segments } = readAssessment({
    assessment: [
      { name: 'Traffic', item, image_urls: null },
      { name: 'Fire', item: null! },
    ],
  });
  expect(segments[1].items).toEqual([]);
  expect(segments[0].items.map(({ answer }) => answer)).toEqual([undefined, undefined]);
  // Without an answer no photo is needed, even under "always".
  expect(lacksPhoto(segments[0], 'always')).toBe(false);
});
