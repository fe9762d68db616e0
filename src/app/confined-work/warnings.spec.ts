/*
 * Checks which warnings a permit shows for its gas test and its entrants' health. Each case wraps
 * the recorded work in a small permit with a status and compares the complete list from
 * `permitWarnings`, so both missing and extra warnings fail, as does a wrong order. The clock is
 * frozen at `NOW`, which the dates in the samples and messages depend on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PermitRecord, PermitStatus } from '../permits/permit-record';
import type { AgtSegment, ConfinedSpaceWork } from './confined-space-work';
import { GASES } from './gas';
import { permitWarnings } from './warnings';

const NOW = new Date(2026, 11, 22, 14, 5);
/**
 * This is 22 hours and 55 minutes before `NOW`, so it is both on another day and over 8 hours old.
 * `OLD` repeats this time as text and has to change with it.
 */
const YESTERDAY = +new Date(2026, 11, 21, 15, 10);

/**
 * Every reading sits exactly on its upper limit, which still counts as safe, such as 23.5 for
 * oxygen. Cases spread this and spoil single fields, so that only the spoiled field can cause a
 * warning.
 */
const safe: AgtSegment = {
  PGD_calibration_expiry_date: +NOW,
  first_reading_datetime: +NOW,
  second_reading_datetime: +NOW,
  ...Object.fromEntries(GASES.flatMap(({ first, second, max }) => [first, second].map((key) => [key, max]))),
};

/**
 * The empty place in the team checks that looking up an entrant's name copes with gaps.
 */
const permit = (permit_status: PermitStatus, work: ConfinedSpaceWork) => {
  const ae_team_members = [{ ae_id: { _id: 'kumar', full_name: 'Kumar' } }, null];
  const permit_form_team_members = { ae_team_members };
  const permit_forms = { permit_form_team_members, permit_form_work_type_confined_space: work };
  return { permit_status, permit_forms } as PermitRecord;
};

const EXPIRED = 'Please note that PGD calibration is expired!';
const MISSING = 'A gas reading or its time is missing';
const OLD = 'Measure again: gas reading from 21-12-2026 15:10';
const UNREADABLE = "The gas test can't be shown. Ask the gas tester for the results.";

// Most cases pass no `now`, and the calibration check never receives one, so the results would
// otherwise depend on the day of the run.
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

// The status decides about the same data: a missing gas test matters only from the submission on,
// and old readings no longer matter once the work is closed. Unsafe values follow the order of
// `GASES`, not of the fields, so oxygen comes before carbon monoxide. Only the second oxygen
// reading, 19.1, is listed, because the first is still 23.5.
test.each<[why: string, status: PermitStatus, test: AgtSegment | undefined, warnings: string[]]>([
  ['a safe gas test', 'SUBMITTED', safe, []],
  ['no gas test yet', 'CREATED', undefined, []],
  ['no gas test after the submission', 'SUBMITTED', undefined, [MISSING]],
  ['a missing reading', 'APPROVED', { ...safe, second_intake_oxygen: null }, [MISSING]],
  ['readings without a time', 'ACCEPTED', { ...safe, first_reading_datetime: undefined }, [MISSING]],
  ['a text in place of a gas test', 'CREATED', 'oxygen 16.5' as never, [UNREADABLE]],
  ['a list of gas tests', 'CREATED', [{ first_intake_oxygen: 16.5 }] as never, [UNREADABLE]],
  [
    'unsafe readings before an expired calibration',
    'SUBMITTED',
    {
      ...safe,
      PGD_calibration_expiry_date: YESTERDAY,
      first_carbon_monoxide: '40',
      second_carbon_monoxide: 60,
      second_intake_oxygen: 19.1,
    },
    [
      'Gas reading out of safe range! Gas Oxygen 19.1%, Toxic Gas (Carbon Monoxide) 40ppm, then 60ppm',
      EXPIRED,
    ],
  ],
  ['calibrated until yesterday', 'CREATED', { PGD_calibration_expiry_date: YESTERDAY }, [EXPIRED]],
  [
    'calibrated until a day in words',
    'CREATED',
    { PGD_calibration_expiry_date: '2026-12-21' as never },
    [EXPIRED],
  ],
  ['an unreadable calibration date', 'CREATED', { PGD_calibration_expiry_date: 'soon' as never }, [EXPIRED]],
  ['readings from yesterday', 'REJECTED', { ...safe, first_reading_datetime: YESTERDAY }, [OLD]],
  [
    'readings from yesterday before the decision',
    'SUBMITTED',
    { ...safe, first_reading_datetime: YESTERDAY },
    ["Too old: gas reading from 21-12-2026 15:10. It can't be repeated before the Permit Issuer decides."],
  ],
  [
    'readings from yesterday before the acceptance',
    'APPROVED',
    { ...safe, second_reading_datetime: YESTERDAY },
    [
      'Too old: gas reading from 21-12-2026 15:10. Repeat it after the Entry Supervisor accepts, before anyone goes in.',
    ],
  ],
  [
    'readings from yesterday during the work',
    'ACCEPTED',
    { ...safe, first_reading_datetime: YESTERDAY },
    [OLD],
  ],
  ['readings of finished work', 'CLOSED', { ...safe, first_reading_datetime: YESTERDAY }, []],
])('warns about %s', (_, status, form_segment_agt, warnings) => {
  expect(permitWarnings(permit(status, { form_segment_agt }))).toEqual(warnings);
});

test('accepts readings until they are from another day and over 8 hours old', () => {
  const taken = permit('ACCEPTED', { form_segment_agt: safe });
  // 9.9 hours after 14:05 is 23:59, which is over 8 hours but still the same day. 10.1 hours is
  // 00:11 on the next day, when both conditions hold. Only the age check gets this time; the
  // calibration is still judged by the frozen clock.
  const at = (hours: number) => permitWarnings(taken, { now: +NOW + hours * 3_600_000 });
  expect([at(9.9), at(10.1)]).toEqual([[], ['Measure again: gas reading from 22-12-2026 14:05']]);
});

test('warns about unhealthy entrants by name, based on their latest declarations', () => {
  const declared = permit('ACCEPTED', {
    form_segment_agt: safe,
    form_segment_ae: [
      { ae_id: 'kumar', is_healthy: true },
      { ae_id: 'jamal', is_healthy: false },
      { ae_id: 'kumar', is_healthy: false },
      { ae_id: 'jamal', is_healthy: true },
      { ae_id: 'account deleted', is_healthy: false },
    ],
  });
  // Jamal's later healthy declaration replaces the unhealthy one, and Kumar's does the reverse.
  // The last entrant isn't in the team and has no recorded name, so the role's title stands in.
  expect(permitWarnings(declared)).toEqual(['Kumar: Unhealthy', 'Authorised Entrant: Unhealthy']);
  expect(permitWarnings(declared, { about: { role: 'AE', role_user_id: 'kumar' } })).toEqual([
    'Kumar: Unhealthy',
  ]);
  // Limited to the gas tester, the list leaves out all entrants, and the gas test itself is safe.
  expect(permitWarnings(declared, { about: { role: 'AGT', role_user_id: 'farid' } })).toEqual([]);
});
