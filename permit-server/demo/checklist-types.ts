/*
 * Defines the questions and equipment lists from which the demo's checklists are filled. Short
 * tuples hold the texts, and `typeOf` turns them into full checklist types with cause codes, while
 * the configs for site checklists are written out in their final form. The demo's builders in
 * `checklists.ts` ask for these entries by id or type number, so those strings have to stay in
 * step with the calls there.
 */
import type { ChecklistType } from '../compliance/checklist.ts';
import type { SiteChecklistConfig } from '../site-checklists/checklist.ts';

// The demo's types of checklists, with their questions.

const inTenant = (names: string[], prefix: string) =>
  names.map((name) => ({
    _id: `${prefix}-${name.toLowerCase().replaceAll(' ', '-')}`,
    name,
    tenant_id: 'tenant-1',
  }));

/**
 * The ids come from the names: "Civil Work" becomes `assessment-civil-work`. Renaming an entry
 * therefore changes its id as well.
 */
export const demoAssessmentTypes = inTenant(['Civil Work', 'Cable Laying', 'Maintenance'], 'assessment');

export const demoServiceCategories = inTenant(['Fibre', 'Power', 'Mobile Network'], 'service');

/**
 * `typeOf` takes the parts by position. `image_required` also decides whether the demo's answers
 * in `checklists.ts` attach a photo to the segment.
 */
type Segments = [name: string, info: string, image_required: boolean, items: string[]][];

/**
 * "Traffic" has just two items, so the demo answers it with "No" and "N/A" alone, because the
 * first and the last item of a segment are special there.
 */
const EXCAVATION: Segments = [
  [
    'Housekeeping',
    'Everybody can walk through the site without stumbling.',
    false,
    ['Walkways are free', 'Tools lie in one place', 'Waste is taken away each day'],
  ],
  [
    'Excavation',
    'Nobody works in a trench deeper than 1.5 m whose sides are not held.',
    true,
    [
      'Trench sides are supported or battered back',
      'Spoil is kept at least 1 m from the edge',
      'A ladder reaches the bottom',
      'Barriers stand on all sides',
    ],
  ],
  ['Traffic', '', true, ['Cones and signs stand as planned', 'Somebody guides the traffic']],
];

/**
 * Starts with the three excavation segments, so a change to them shows in both types. `typeOf`
 * builds new objects from the tuples, and the finished types share no segment object.
 */
const WHOLE_SITE: Segments = [
  ...EXCAVATION,
  [
    'Protective Equipment',
    'Worn, not only carried.',
    true,
    ['Helmets', 'Safety shoes', 'Reflective vests', 'Gloves', 'Eye protection', 'Ear protection'],
  ],
  [
    'Work at Height',
    'From 2 m on, everybody is secured.',
    true,
    [
      'Harnesses are inspected this year',
      'Anchors hold two people',
      'Ladders are secured at the top',
      'Nobody stands below',
      'Scaffolds carry their tag',
    ],
  ],
  [
    'Electrical',
    'Dead is what has been measured dead.',
    true,
    [
      'Cables are located before digging',
      'Tools are insulated',
      'Panels are locked',
      'Earth leakage breakers trip when tested',
      'No cable lies in water',
    ],
  ],
  [
    'Fire',
    '',
    false,
    [
      'Extinguishers are within 10 m',
      'Gas bottles stand upright and tied',
      'Hot work has a watchman',
      'Exits are free',
    ],
  ],
  [
    'Emergency',
    'Ask somebody of the crew, not the supervisor.',
    false,
    [
      'Everybody knows the assembly point',
      'A first aider is on site',
      'The first-aid box is complete',
      'The number of the nearest clinic is posted',
      'A car is ready',
    ],
  ],
  [
    'Documents',
    '',
    false,
    [
      'The permit is on site',
      'The method statement is on site',
      'The toolbox talk is signed',
      'Certificates are valid',
      'The order matches the work',
      'The crew is the one that was named',
    ],
  ],
];

/**
 * Every third item, counted from the first of its segment, falls under both quality and safety,
 * the others under quality alone. Of the four items in "Excavation", the first and the fourth
 * (indexes 0 and 3) get both codes.
 */
const typeOf = (_id: string, name: string, segments: Segments): ChecklistType => ({
  _id,
  name,
  tenant_id: 'tenant-1',
  segment: segments.map(([name, info, image_required, items]) => ({
    name,
    info,
    image_required,
    item: items.map((name, index) => ({ name, cause_code: index % 3 ? ['Quality'] : ['Quality', 'Safety'] })),
  })),
});

/**
 * `complianceChecklist` has the first id as its default and `demoChecklists` asks for `type-site`,
 * so both ids are needed.
 */
export const demoChecklistTypes = [
  typeOf('type-excavation', 'Excavation', EXCAVATION),
  typeOf('type-site', 'Whole Site', WHOLE_SITE),
];

/**
 * `siteChecklist` picks a config by `type` and relies on finding one, so "1" and "2" must both
 * stay. The order of `equipment` matters too: the demo reports the first two pieces as available
 * and the later ones as missing.
 */
export const demoSiteChecklistConfigs: SiteChecklistConfig[] = [
  {
    tenant_id: 'tenant-1',
    type: '1',
    checklist_config_segment: [
      {
        name: 'Climbing Equipment',
        equipment: ['Full body harness', 'Pole strap', 'Climbing spikes', 'Ladder'],
        remark: 'Each piece carries the tag of its last inspection.',
        image_required: true,
      },
      {
        name: 'Protective Equipment',
        equipment: ['Safety helmet', 'Safety shoes', 'Gloves', 'Reflective vest'],
        remark: '',
        image_required: true,
      },
      { name: 'Tools', equipment: ['Tool bag', 'Rope', 'Voltage tester'], remark: '', image_required: false },
    ],
  },
  {
    tenant_id: 'tenant-1',
    type: '2',
    checklist_config_segment: [
      {
        name: 'Traffic Control',
        equipment: ['Traffic cone', 'Warning sign', 'Flag', 'Warning light'],
        remark: 'At least 50 m before the work on fast roads.',
        image_required: true,
      },
      {
        name: 'First Aid and Fire',
        equipment: ['First-aid box', 'Fire extinguisher'],
        remark: '',
        image_required: false,
      },
    ],
  },
];
