/*
 * Checks what each role's part shows for empty, partial and completed permits, and which
 * differences count as a change. Most tests build a small record with `permit`, pass it through
 * `shown` and look details up by "heading: label". The photo test reads a finished permit from the
 * demo server instead, and the change test compares the output of `permitContent`.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import { startClient } from '../../testing/calls';
import type { PermitRecord } from '../permits/permit-record';
import { type ConfinedSpaceWork, partsOf } from '../confined-work/confined-space-work';
import { PermitsService } from '../permits/permits.service';
import { isEquivalent } from '../core/merging';
import { type Detail, changesBetween, comparableSections } from '../records/section';
import type { TeamRole } from './crew';
import { RECORDED_PARTS, permitContent } from './recorded-parts';

/**
 * Builds a record with only the confined-space work filled in. `more` is spread last, so it can
 * replace any of the defaults.
 */
const permit = (work: ConfinedSpaceWork | undefined, more: Partial<PermitRecord> = {}): PermitRecord => ({
  _id: 'p1',
  permit_number: 'CS-1',
  permit_status: 'SUBMITTED',
  created_at: 1,
  updated_at: 1,
  permit_forms: { permit_form_work_type_confined_space: work },
  ...more,
});

/** The details that a role's part shows, by heading and label. */
function shown(role: string, record: PermitRecord, userId = ''): Map<string, Detail> {
  const details = RECORDED_PARTS[role as TeamRole](record, { userId }).flatMap((section) =>
    section.details.map((detail): [string, Detail] => [`${section.heading}: ${detail.label}`, detail]),
  );
  // Two details with the same heading and label would collapse into the last one, so labels must
  // be unique within a heading for these lookups.
  return new Map(details);
}

// Runs over the keys of `RECORDED_PARTS`, so a role added there is tested without a change here.
test.each(Object.keys(RECORDED_PARTS))(
  'shows no values, photos or warnings for %s before anything is filled in',
  (role) => {
    const team = { permit_form_team_members: { ae_team_members: [null] } };
    const gaps = {
      form_segment_es: null,
      form_segment_agt: null,
      form_segment_ae: [null],
      form_segment_sp: null,
    };
    // Three degrees of emptiness: no work, no forms at all, and forms whose parts, members and
    // teams are null.
    const empty: PermitRecord[] = [
      permit(undefined),
      { ...permit(undefined), permit_forms: undefined },
      {
        ...permit(undefined),
        permit_forms: { ...team, permit_form_work_type_confined_space: gaps },
        registered_team_members: null,
        onsite_team_members: null,
      },
    ];
    for (const record of empty) {
      const details = [...shown(role, record).values()];
      // `flatMap` drops empty photo lists, so anything left over is a warning or a real photo.
      expect(details.flatMap(({ warning, photos }) => warning ?? photos ?? [])).toEqual([]);
      // `join` turns bare undefined and null into empty text, so this finds them only where they
      // were built into a string, as in "undefined%". "inspected" would be the stand-by person's
      // statement, which must not appear for an unrecorded part.
      expect(details.flatMap(({ lines }) => lines ?? []).join()).not.toMatch(/undefined|null|inspected/);
    }
  },
);

test('shows every photo of a completed permit', async () => {
  const { server } = await startClient();
  const { _id } = confinedSpacePermit(server.world, 'closed');
  const record = await TestBed.inject(PermitsService).getPermit(_id);
  const { form_segment_es: ES, form_segment_agt: AGT, form_segment_sp: SP } = partsOf(record);
  for (const [role, part] of Object.entries({ ES, AGT, SP })) {
    // Finds the photo members by their name ending, so a new photo member that no section shows
    // makes the test fail.
    const stored = Object.entries(part!).filter(([member]) => member.endsWith('image_url'));
    const photos = [...shown(role, record).values()].flatMap((detail) => detail.photos ?? []);
    // A member may hold one photo or a list; `flatMap` levels both. Sorting leaves the display
    // order out of the comparison.
    expect(photos.sort()).toEqual(stored.flatMap(([, photo]) => photo).sort());
  }
});

test('detects swapped gas readings as a change, and names the role', () => {
  const contentOf = (first_intake_oxygen: number, second_intake_oxygen: number) =>
    comparableSections(
      permitContent({ record: permit({ form_segment_agt: { first_intake_oxygen, second_intake_oxygen } }) }),
    );
  // Both sides contain the same two numbers, and only the reading they belong to differs.
  expect(isEquivalent(contentOf(20.9, 16.5), contentOf(16.5, 20.9))).toBe(false);
  expect(changesBetween(contentOf(20.9, 20.9), contentOf(20.9, 16.5))).toBe('Authorised Gas Tester');
});

// 19.4 and 19.5 lie on either side of the lower oxygen limit. The first is a string, which must be
// judged like a number.
test('marks each unsafe gas reading', () => {
  const details = shown(
    'AGT',
    permit({
      form_segment_agt: {
        first_intake_oxygen: '19.4',
        second_intake_oxygen: 19.5,
        second_hydrogen_sulfide: 0,
      },
    }),
  );
  expect(details.get('First Reading: Gas Oxygen :')).toMatchObject({
    lines: ['19.4%'],
    warning: 'Input out of safe range',
  });
  expect(details.get('Second Reading: Gas Oxygen :')).toMatchObject({ lines: ['19.5%'], warning: undefined });
  // Zero is a reading that was taken, whereas the missing carbon monoxide value below gives an
  // empty line without a unit.
  expect(details.get('Second Reading: Toxic Gas (Hydrogen Sulfide) :')?.lines).toEqual(['0ppm']);
  expect(details.get('Second Reading: Toxic Gas (Carbon Monoxide) :')?.lines).toEqual(['']);
});

test('numbers the kinds of hot work in their listed order, and leaves out missing details', () => {
  const details = shown(
    'ES',
    permit({ form_segment_es: { welding_selected: true, grinding_selected: true } }),
  );
  // The record names welding first, so this order can only come from the sorting, and the numbers
  // are given after it.
  expect(details.get('Type of Work: Work type')?.lines).toEqual(['1. Grinding', '2. Welding']);
  // The team photo keeps its row even without a photo; the other optional rows disappear.
  expect([...details.keys()].filter((label) => label.startsWith('Type of Work'))).toEqual([
    'Type of Work: Work type',
    'Type of Work: Team Photo',
  ]);
});

// The cases are a full site, a site without an address, which falls back to the project location,
// and no site, which also leaves the coordinate blank.
test.each([
  [{ lat: 3.139, long: 101.6869, address: 'Jalan Kavrena' }, 'N 3.139 / E 101.6869', 'Jalan Kavrena'],
  [{ lat: 3.139, long: 101.6869 }, 'N 3.139 / E 101.6869', 'Selangor'],
  [undefined, '', 'Selangor'],
])('shows the coordinate and the address of a site at %j', (project_coordinates, coordinate, address) => {
  const record = permit(undefined);
  record.permit_forms!.permit_form_project_details = {
    administrative_division_type: 'STATE',
    project_location: 'Selangor',
    project_coordinates,
  };
  expect(shown('ES', record).get('List of Work: Site Location')?.lines).toEqual([
    `Coordinate : ${coordinate}`,
    `Address : ${address}`,
  ]);
});

// One entrant declares twice, unhealthy and then healthy, so "Healthy" proves that the later
// declaration is shown. The team members are in another order than the declarations, so matching
// by position would give the wrong photo.
test("shows an entrant's latest declaration, with the same entrant's photo", () => {
  const record = permit({
    form_segment_ae: [
      { ae_id: 'kumar', is_healthy: false },
      { ae_id: 'devi', is_healthy: false },
      { ae_id: 'kumar', is_healthy: true },
    ],
  });
  record.permit_forms!.permit_form_team_members = {
    ae_team_members: ['devi', 'kumar'].map((name) => ({
      ae_id: { _id: name, full_name: name },
      ae_last_login_fr_image_url: `${name}.jpg`,
    })),
  };
  const details = shown('AE', record, 'kumar');
  const heading = 'Declaration of Health Status';
  expect(details.get(`${heading}: ${heading}`)?.lines).toEqual(['Healthy']);
  expect(details.get(`${heading}: Name`)).toMatchObject({ lines: ['kumar'], photos: 'kumar.jpg' });
});

// The record has a photo but no recognition result at all.
test('shows "Unrecognised" if no traffic cone was recognised in a photo', () => {
  const details = shown(
    'SP',
    permit({ form_segment_sp: { traffic_control_front_image_url: ['cones.jpg'] } }),
  );
  expect(details.get('Tools: Traffic Control (Front) Photo')?.found?.[0].label_confidence).toBe(
    'Unrecognised',
  );
});
