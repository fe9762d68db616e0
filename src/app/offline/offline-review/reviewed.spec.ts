import { expect, test, vi } from 'vitest';
import { capturedConfinedSpace, capturedHighRisk } from '../../../testing/offline-permits';
import type { OfflinePermitRecord } from '../../offline-store/offline-permit';
import { reviewed } from './reviewed';

const NOW = Date.parse('2026-12-23T08:10');
vi.setSystemTime(NOW);
const DAY = 24 * 3_600_000;

const confinedSpace = capturedConfinedSpace(NOW, (group) => group);
const { permit_form_work_type_confined_space: work } = confinedSpace.permit_forms;
Object.assign(work.form_segment_agt, { first_intake_methane: 10, second_reading_datetime: NOW });

const unsafe = structuredClone(confinedSpace);
const unsafeWork = unsafe.permit_forms.permit_form_work_type_confined_space;
Object.assign(unsafeWork.form_segment_agt, {
  PGD_calibration_expiry_date: NOW - DAY,
  first_intake_methane: 10.1,
  second_intake_oxygen: 0,
});
unsafeWork.form_segment_ae[1]!.is_healthy = false;

const empty = structuredClone(confinedSpace);
empty.permit_forms = {
  review_comment: [],
  evaluate_comment: [],
  permit_form_work_type_confined_space: { form_segment_agt: {}, form_segment_ae: [null] },
};

const highRisk = capturedHighRisk(NOW, (group) => (group === 'subsegment_skylift' ? null : group));
const machinery = highRisk.permit_forms.permit_form_work_type_high_risk.form_segment_machinery!;
for (const machine of Object.values(machinery)) {
  if (typeof machine === 'object') Object.assign(machine!, { expiry_date: NOW });
}
Object.assign(machinery['subsegment_gondola']!, { expiry_date: NOW - DAY });

/** A line for each section, followed by its warnings. */
const shown = (permit: OfflinePermitRecord) =>
  reviewed(permit, permit === unsafe).flatMap(({ title, summary, warnings }) => [
    `${title}: ${summary}`,
    ...warnings.map((warning) => `! ${warning}`),
  ]);

test.each([
  [
    'a safe entry',
    confinedSpace,
    [
      'Entry Supervisor: LOR-2026-7001, Welding',
      'Authorised Gas Tester: Farid, 2nd reading at 23-12-2026 08:10',
      'Stand-by Person: Siti, Rajah 2',
      'Authorised Entrant: Entrant 1, Entrant 2, Entrant 3',
    ],
  ],
  [
    'an unsafe entry',
    unsafe,
    [
      'Entry Supervisor: LOR-2026-7001, Welding',
      'Authorised Gas Tester: Farid, 2nd reading at 23-12-2026 08:10',
      '! Gas reading out of safe range! Flammable Gas (Methane) 10.1% LEL, Gas Oxygen 0%',
      '! The gas readings are over an hour old. Take them again.',
      '! Please note that PGD calibration is expired!',
      'Stand-by Person: Siti, Rajah 2',
      'Authorised Entrant: Entrant 1, Entrant 2, Entrant 3',
      '! Entrant 2: Unhealthy',
    ],
  ],
  [
    'an entry without any completed step',
    empty,
    ['Entry Supervisor: ', 'Authorised Gas Tester: ', 'Stand-by Person: ', 'Authorised Entrant: '],
  ],
  [
    'high-risk work',
    highRisk,
    [
      'Project Details: LOR-2026-7001, Selangor, 1 Hour',
      '! Minimum safety criteria is not fulfilled',
      'Supervisor and Team Members: Ismail, 3 team members',
      'Permit Issuer (PI): Noraini, Selangor',
      'Work Category: Work at Height, Electrical Work, Digging / Trenching, Hot Work, Machinery, 23 photos',
      '! Other: No photo',
      '! Skylift: The certificate is incomplete',
      '! Other: No photo',
      'Personal Protective Equipment (PPE): 14 photos',
      '! Other: No photo',
      'Safety Measures (Optional): 14 photos',
      '! Other: No photo',
    ],
  ],
])('shows the content and the warnings of %s', (_, permit, lines) => {
  expect(shown(permit)).toEqual(lines);
});
