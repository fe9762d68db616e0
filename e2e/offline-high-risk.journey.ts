/*
 * Walks a phone through the steps of a high-risk permit without a network and compares the result
 * with what the permit server receives afterwards. The tests that record a whole permit pass
 * through describePermit, approve and sent in that order, because each helper expects the phone to
 * be on the page where the steps before it ended. The last two tests write a prepared draft into
 * the phone's storage instead and open the review directly. They check when photos and
 * declarations have to be renewed, and they stay offline.
 */
import type { PermitServer } from '../permit-server/server.ts';
import { capturedHighRisk } from '../src/testing/offline-permits.ts';
import { MORNING, expect, test } from './journey.ts';
import { addPerson, describeSite, enterOffline } from './offline.ts';
import type { Phone } from './phone.ts';

/**
 * The pages of this permit share this start, for example /tabs-offline/offline-hr-main after the
 * approval. expectPath takes it with the leading slash, while open is given the path without it,
 * hence the slice(1) further down.
 */
const PATH = '/tabs-offline/offline-hr-';
/** A photo's path on the phone. */
const file = expect.stringMatching(/\d{13}_\d+\.\w+$/);

test.beforeEach(async ({ phone, server }) => {
  // Four minutes for each test, as a whole permit takes many actions, photos and an upload.
  test.setTimeout(240_000);
  await enterOffline(phone, server, 'High Risk');
  // The phone has to be empty before a test adds its permit, since sent() relies on exactly one
  // permit reaching the server.
  await phone.expectText('No active permits on this phone');
  await phone.tap('New Permit');
});

/** Fills in the steps before the work: site, issuer and team. */
async function describePermit(phone: Phone): Promise<void> {
  await describeSite(phone);

  await phone.choose('Division', 'NET');
  await phone.choose('Region', 'Central');
  await addPerson(phone, 'Noraini', 'the Permit Issuer');
  await phone.tap('Next');

  await addPerson(phone, 'Ismail', 'the Supervisor');
  await addPerson(phone, 'Hafiz', 'the Requestor');
  await phone.expectText('Photo needed: Team Member 1');
  await phone.photograph('Photo of Team Member 1');
  // A second team member without details blocks the step, and removing it unblocks the step again.
  // The uploaded record must then hold one team member, not two.
  await phone.tap('Add Team Member');
  await expect(phone.button('Next')).toBeDisabled();
  await phone.tap('Remove Team Member 2');
  await phone.tap('Next');
  await phone.expectPath(`${PATH}requestor-add-work`);
}

/** The Supervisor and the Permit Issuer approve the permit. */
async function approve(phone: Phone): Promise<void> {
  for (const reviewer of ['supervisor-review', 'pi-verify']) {
    // Both reviews have the same tick box and the same Submit button, so the address has to change
    // first. Without this wait, the second round could still act on the supervisor's page.
    await expect(phone.page).toHaveURL(new RegExp(reviewer));
    await expect(phone.button('Submit')).toBeDisabled();
    await phone.tick('Permit to Work Approved');
    await phone.tap('Submit');
  }
  await phone.expectPath(`${PATH}main`);
  await phone.expectText('Approved');
}

/** Goes online, waits until the phone has uploaded everything, and returns what the server has received. */
async function sent(phone: Phone, { world }: PermitServer) {
  await phone.page.context().setOffline(false);
  // The length check below doesn't retry, so everything has to have arrived once this text is
  // visible. That is why it may take up to 30 seconds.
  await expect(phone.page.getByText('On this phone', { exact: true })).toBeVisible({ timeout: 30_000 });
  expect(world.offlinePermits).toHaveLength(1);
  const [{ record, photos }] = world.offlinePermits;
  // The groups keep the order in which the server lists the photos, so callers can compare the
  // sequence as well as the set.
  return { record, groups: photos.map(({ group }) => group) };
}

/**
 * These groups come first in the uploads. The requester precedes the supervisor although
 * describePermit enters the supervisor first, so the order is not that of entry.
 */
const PEOPLE = ['pi_face', 'requester_face', 'supervisor_face', 'team_members_face_1'];

test('records work in all categories, lets the issuer correct it, and uploads it photo by photo', async ({
  phone,
  page,
  server,
}) => {
  await phone.tap('PTW High Risk');
  await describePermit(phone);

  await phone.tap(/^Work at Height/);
  await phone.tick('Tower');
  await phone.photograph('Tower');
  const photo = phone.button('See photo: Tower').getByRole('presentation');
  // naturalWidth is 0 until the browser has loaded the image, so the check is repeated. Reaching
  // 400 shows that the photo can really be displayed, not just that its button exists.
  await expect.poll(() => photo.evaluate((photo: HTMLImageElement) => photo.naturalWidth)).toBe(400);
  await phone.tick('Senarai Semakan');
  await phone.tick('Health Declaration');
  await phone.photograph('Worker Photo');
  await phone.tick('No');
  await phone.tick('Abseiling Work');
  await phone.tap('Take photo: Full Body Harness');
  // The page is lost after the camera was asked for. The tick and the worker photo made before
  // that have to be there afterwards, so they must already have been stored and not only held by
  // the page.
  await phone.dropPage();
  await expect(phone.field('Abseiling Work')).toBeChecked();
  await expect(phone.button('See photo: Worker Photo')).toBeVisible();
  await phone.photograph('Full Body Harness');
  await phone.tap(/^Work at Height/);

  await phone.tap(/^Electrical Work/);
  await phone.tick('High Tension (Dead)');
  await phone.tick('Low Voltage (Dead)');
  await phone.photograph('Safety Shoes');
  // Withdrawing this choice after the shoes were photographed must also drop their photo: the
  // record expects null for the shoes and HV_dead false, and the uploads contain no group for
  // them. The low voltage choice stays, and so do the two photos taken next.
  await phone.field('High Tension (Dead)').uncheck();
  await phone.photograph('Safety Spectacle');
  await phone.photograph('Arc Flash Suit');
  await phone.tap(/^Electrical Work/);

  await phone.tap(/^Digging/);
  await phone.tick('Unstable Pace Structure');
  // Ticking the unstable structure has to lock the shallow digging choice, so that the two can't
  // be combined.
  await expect(phone.field('Digging < 1.5 meters')).toBeDisabled();
  await phone.photograph('Unstable Pace Structure Photo');
  await phone.tap(/^Digging/);

  await phone.tap(/^Hot Work/);
  // An added entry has a name and a photo of its own. It is photographed first, yet its group
  // comes after the tools and the extinguisher in the upload, which therefore doesn't follow the
  // order of the camera.
  await phone.tap('Add more Hot Work');
  await phone.fill('Name', 'Thermal lance');
  await phone.photograph('Add more Hot Work');
  await phone.photograph('All Selected Hot Work Tools');
  await phone.photograph('Portable Fire Extinguisher');
  await phone.tap(/^Hot Work/);

  await phone.tap(/^Machinery/);
  await phone.tick('Mobile Crane');
  await phone.fill('PMA No.', '4711');
  // The date is entered without a time and stored as midnight at UTC+8, so 2027-08-31 becomes
  // 16:00 UTC on 30 August. The expected value names that offset, which makes it independent of
  // the time zone of the machine running the test.
  await phone.fill('Expiry Date', '2027-08-31');
  // Number and date are filled in, so the one thing still counted is the photo taken next.
  await phone.expectText('1 still missing');
  await phone.photograph('PMA Image: Mobile Crane');
  await phone.tap('Next');

  await phone.tick('Head PPE');
  await phone.photograph('Head Protection');
  await phone.tap('Next');
  await phone.tap('Next');

  await phone.fill('Comments', 'Mind the wind');
  await phone.tick('Permit to Work Approved');
  await phone.tap('Submit');
  await phone.expectText('Supervisor: Mind the wind');
  // The supervisor's approval must not count as the issuer's, so the box is empty again on the
  // second review.
  await expect(phone.field('Permit to Work Approved')).not.toBeChecked();
  // Typed but not submitted. The comment has to survive the detour through the earlier steps,
  // because the final record joins both comments with a line break, the supervisor's first.
  await phone.fill('Comments', 'Stop at 20 knots');

  // The Permit Issuer reviews it the next day. Expired declarations are made again, and the steps after them are confirmed.
  await page.clock.fastForward('24:00:00');
  await expect(phone.button(/^Supervisor Declared on another day/)).toBeVisible();
  await phone.tap(/^Work Category Declared on another day/);
  // Only the ticks are given again. The worker photo from the day before is still attached and
  // isn't retaken.
  await phone.tick('Senarai Semakan');
  await phone.tick('Health Declaration');
  await expect(phone.button('See photo: Worker Photo')).toBeVisible();
  await phone.tap('Next');
  await expect(phone.button('See photo: Head Protection')).toBeVisible();
  // This is the issuer's correction. Its photo joins those from the day before and follows the
  // head protection in the upload.
  await phone.tick('Reflective Vest');
  await phone.photograph('Reflective Vest');
  await phone.tap('Next');
  // The first pass left this step empty. The ladder declaration now blocks Next, so Comply is
  // ticked and the SSKA agreed to before the step is left.
  await phone.tick('Ladder Safety Declaration');
  await expect(phone.button('Next')).toBeDisabled();
  await phone.tick('Comply');
  await phone.tap(/^SSKA/);
  await phone.tap('Agree');
  await phone.tap('Next');
  // The supervisor's declaration is from the day before too, so both reviews are done again and
  // not just the issuer's.
  await approve(phone);

  // Viewing an approved permit changes nothing.
  await phone.tap(/^Permit No: 1/);
  for (const step of [
    'new-permit',
    'add-pi',
    'add-member',
    'add-work',
    'add-ppe',
    'add-ppe-safety-measure',
  ]) {
    // The escaped question mark ends the name of the step. Without it, add-ppe would also match
    // add-ppe-safety-measure, and a skipped page could go unnoticed.
    await expect(page).toHaveURL(new RegExp(`requestor-${step}\\?`));
    await phone.tap('Next');
  }

  // Closing takes a photo of the site, the last group in the upload. The phone is still offline,
  // so the server first hears of this permit when it is already closed.
  await phone.tap('Close');
  await phone.takePhoto();
  await phone.turnTo('Closed');
  await phone.expectText('Permit No: 1');

  const { record, groups } = await sent(phone, server);
  // toEqual compares length and order, so a photo that is sent twice, left over or out of turn
  // fails here.
  expect(groups).toEqual([
    ...PEOPLE,
    'tower_perimeter',
    'climber_face',
    'fullbody_harness',
    'safety_glasses',
    'arc_flash_suit',
    'unstable_pace_structure',
    'hot_work_tools',
    'portable_fire_extinguisher',
    'hot_work_sub_segment_others',
    'subsegment_mobile_crane',
    'subsegment_head_protection',
    'subsegment_reflective_vest',
    'permit_site',
  ]);
  const person = (name: string) => ({ full_name: name, ic: `${name}-1`, face_image_url: file });
  // toMatchObject ignores fields that aren't named, but arrays must agree in length. One entry
  // under field_team_members therefore proves that the removed member is gone, and review_comment
  // has to be empty, while {} accepts a document with any content.
  expect(record).toMatchObject({
    permit_type: 2,
    permit_status: 'CLOSED',
    contractor_id: 'contractor-2',
    permit_is_TP: true,
    permit_forms: {
      permit_form_project_details: {
        project_title: 'ZAV 17',
        project_location: 'Mast 7',
        administrative_division_id: 'state-kuala-lumpur',
        project_coordinates: { lat: 3.139, long: 101.6869 },
        additional_documents_image_url: [{}],
        estimated_working_duration_seconds: 28_800,
      },
      permit_form_permit_issuer: { division_id: 'division-net', permit_issuer: person('Noraini') },
      permit_form_team_members: {
        supervisor: person('Ismail'),
        requester: person('Hafiz'),
        field_team_members: [{ face_image_url: file }],
      },
      permit_form_work_type_high_risk: {
        form_segment_work_at_height: {
          tower_selected: true,
          subsegment_tower: {
            checklist_of_tower_work: true,
            declaration_of_health: true,
            climber_face_images: file,
            nearby_highpower_UHF_VHF_antenna: false,
          },
          abseilling_work_selected: true,
        },
        form_segment_electrical_work: {
          subsegment_system_type: { LV_live: false, LV_dead: true, HV_live: false, HV_dead: false },
          electrical_insulated_safety_shoes_image_url: null,
        },
        form_segment_hot_work: {
          sub_segment_others: [{ name: 'Thermal lance', image_url: file, image_recognition: [] }],
        },
        form_segment_machinery: {
          subsegment_mobile_crane: {
            PMA_number: '4711',
            expiry_date: Date.parse('2027-08-31T00:00+08:00'),
            PMA_image_url: file,
          },
        },
        form_segment_safety_measures: { declaration_of_ladder_is_secure: true },
        form_segment_miscellaneous: { SSKA_approve_date: expect.any(Number) },
      },
      review_comment: [],
      acknowledge_permit_complete_comment: 'Supervisor: Mind the wind\nPermit Issuer: Stop at 20 knots',
      permit_site_image_url: file,
    },
  });
});

/**
 * Each row holds the end of the test's title, the entries to make, the complete safety distance
 * form expected from them, and the photo groups that the row adds to the upload. After declare,
 * the test taps Next, so the entries have to complete that step.
 */
const NEAR_HIGH_VOLTAGE: [
  name: string,
  declare: (phone: Phone) => Promise<void>,
  distance: object,
  photos: string[],
][] = [
  [
    'the distances that it keeps',
    async (phone) => {
      // The record doesn't repeat the labels: 11KV is stored as 11000V, and "Radius 9.15 meter" is
      // split into type, distance and unit.
      await phone.tap(/^Non-Insulated/);
      await phone.tick('High voltage 11KV and above');
      await phone.tick('Cable KQ');
      await phone.tick('Overhead Copper Cable');
      await phone.tick('Radius 9.15 meter');
    },
    {
      safe: {
        infrastructure_type: 'Non-insulated Overhead Cable & Electric Cable',
        voltage_level: 'High voltage 11000V and above',
        infra_category: 'Cable KQ',
        cable_installation_type: 'Overhead Copper Cable',
        distance_list: [{ type: 'Radius', distance: 9.15, unit: 'meter' }],
      },
    },
    [],
  ],
  [
    'the measures if no distance is safe',
    async (phone) => {
      const { page } = phone;
      await phone.field('The minimum distance above is not met').click();
      const supervision = page.getByRole('group', { name: 'Supervision by' });
      await supervision.getByLabel('Authorize Staff Identity').fill('TNB-17');
      // The identity alone isn't enough. Next is used only after a file was added under Others.
      await expect(phone.button('Next')).toBeDisabled();
      await phone.tap('Use Camera: Others');
      // The typed identity has to return after the page is lost. No photo came of the camera, so a
      // file is chosen instead.
      await phone.dropPage();
      await expect(supervision.getByLabel('Authorize Staff Identity')).toHaveValue('TNB-17');
      // A screenshot of the page serves as a valid PNG, so the test needs no image file of its
      // own.
      const picture = { name: 'page.png', mimeType: 'image/png', buffer: await page.screenshot() };
      await phone.chooseFile(() => phone.tap('Select Document: Others'), picture);
      await expect(phone.button('See photo: Others')).toBeVisible();
    },
    { not_safe: { supervision: { staff_id: 'TNB-17' }, cable_shutdown: {}, others: file } },
    ['not_safe_others'],
  ],
];
for (const [name, declare, distance, photos] of NEAR_HIGH_VOLTAGE) {
  test(`records work near high voltage with ${name}`, async ({ phone, server }) => {
    await phone.tap('PTW High Risk Near High Voltage');
    await declare(phone);
    // Here the distances come before the site is described, in contrast to the plain high-risk
    // permit.
    await phone.tap('Next');
    await describePermit(phone);
    await phone.tap(/^Machinery/);
    // Unlike the mobile crane above, this machine lets Next through without a number, date or
    // photo, so no machinery group is expected in the upload.
    await phone.tick('Scissor Lifter');
    await phone.tap('Next');
    await phone.tap('Add other PPE');
    await phone.fill('Name', 'Apron');
    await phone.photograph('Add other PPE');
    await phone.tap('Next');
    await phone.tap('Next');
    await approve(phone);

    const { record, groups } = await sent(phone, server);
    // The first row adds no photo and the second adds one, which makes five and six photos in
    // total.
    expect(groups).toEqual([...PEOPLE, 'subsegment_additional_ppe', ...photos]);
    expect(record).toMatchObject({ permit_hr_category: 2, permit_status: 'APPROVED' });
    const { permit_form_safety_distance } = record['permit_forms'] as Record<string, unknown>;
    // The whole form is compared, so entries of the branch that wasn't chosen may not remain
    // beside the others.
    expect(permit_form_safety_distance).toEqual(distance);
  });
}

// A photo counts as showing somebody else once both the name and the identity number differ from
// the person it was taken of. If only one of them differs, that is a correction and the photo
// stays.
test('asks for a new photo once a person is replaced, but not after a correction', async ({ phone }) => {
  // Each group gets the same icon, with the group as a fragment to keep the paths distinct. These
  // paths don't match the pattern in file, so retaken photos can be told from prepared ones.
  const draft = capturedHighRisk(MORNING, (group) => `/assets/icon.svg#${group}`);
  await phone.keep({ 'offline-drafts': { hr: draft, active: draft._id } });
  await phone.open(`${PATH}supervisor-review`.slice(1));
  const next = phone.button('Next');
  /** Enters who has this part in the work. */
  const enter = async (who: string, name: string, number: string) => {
    await phone.fill(`Name of ${who}`, name);
    await phone.fill(`Identity No. of ${who}`, number);
  };
  const isAskedFor = async (who: string, before: string) => {
    // The message names the person whom the photo shows, not the one entered now, and tapping it
    // has to move the focus to the photo to replace.
    await expect(next).toBeDisabled();
    await phone.tap(`New photo needed: this one shows ${before}`);
    await expect(phone.button(`See photo: Photo of ${who}`)).toBeFocused();
  };

  await phone.tap('Edit Permit Issuer (PI)');
  await enter('the Permit Issuer', 'Daniel', 'ZV-4');
  await isAskedFor('the Permit Issuer', 'Noraini');
  // Entering the first person again withdraws the request, since the old photo fits once more.
  await enter('the Permit Issuer', 'Noraini', '800101-14-5000');
  await phone.tap('Next');

  await phone.expectPath(`${PATH}requestor-add-member?isUpdate=true`);
  await enter('Team Member 2', 'Osman', 'ZV-5');
  await isAskedFor('Team Member 2', 'Member 2');
  // Only the number goes back and the new name stays. One difference is a correction, so Next
  // works with the old photo.
  await phone.fill('Identity No. of Team Member 2', '800101-14-5000');
  await phone.fill('Name of the Supervisor', 'Zainab');
  await phone.tap('Next');
  await phone.expectPath(`${PATH}requestor-add-work?isUpdate=true`);

  // The number follows later. The photo shows the corrected person.
  const team = `${PATH}requestor-add-member?isUpdate=true`.slice(1);
  await phone.open(team);
  await phone.fill('Identity No. of the Supervisor', 'ZV-6');
  // Name and number have now both changed, but the step was completed in between. The comparison
  // starts from the corrected person, so no new photo is needed.
  await expect(next).toBeEnabled();

  // People can also be replaced before the step with their new photo is completed.
  const retake = async (who = 'the Supervisor') => {
    await phone.tap(`See photo: Photo of ${who}`);
    await phone.tap('Retake');
    await phone.takePhoto();
    // The photo has to be stored first, as the test then reopens the page, replaces the person or
    // moves on.
    await expect(phone.page.getByText('Saving...')).toHaveCount(0);
  };
  await phone.tap('Remove Team Member 3');
  await phone.tap('Remove');
  await phone.tap('Add Team Member');
  await phone.photograph('Photo of Team Member 3');
  // The name is corrected before the number is complete.
  await enter('Team Member 3', 'Kumr', 'ZV');
  await enter('Team Member 3', 'Kumar', 'ZV-7');
  await expect(next).toBeEnabled();
  await retake('Team Member 3');
  // The step is left without Next. Whom the new photo shows must be remembered all the same.
  await phone.open(team);
  await enter('Team Member 3', 'Jamal', 'ZV-8');
  await isAskedFor('Team Member 3', 'Kumar');
  // The photo belongs to this name with ZV-7. The name returns while ZV-8 stays, so one difference
  // is left and Next is enabled.
  await phone.fill('Name of Team Member 3', 'Kumar');
  await expect(next).toBeEnabled();
  await retake();
  await enter('the Supervisor', 'Farid', 'ZV-9');
  await isAskedFor('the Supervisor', 'Zainab');
  await retake();
  await phone.tap('Next');
  await phone.expectPath(`/${team}`.replace('member', 'work'));
  const { supervisor, field_team_members } = (await phone.kept('offline-drafts')).hr.permit_forms
    .permit_form_team_members;
  // toEqual tolerates no further fields with a value, so a note on whom the photo shows may not
  // remain in the person's entry.
  expect(supervisor).toEqual({ full_name: 'Farid', ic: 'ZV-9', face_image_url: file });
  expect(field_team_members[2]).toEqual({ full_name: 'Kumar', ic: 'ZV-8', face_image_url: file });
});

test('asks for declarations again the next day, also if their steps were opened at night', async ({
  phone,
  page,
}) => {
  const draft = capturedHighRisk(MORNING, (group) => `/assets/icon.svg#${group}`);
  const { form_segment_work_at_height, form_segment_PPE } =
    draft.permit_forms.permit_form_work_type_high_risk;
  // Only three parts are kept, so that after one small change the steps can be passed with Next
  // alone.
  draft.permit_forms.permit_form_work_type_high_risk = {
    form_segment_work_at_height,
    form_segment_PPE: { ...form_segment_PPE, subsegment_additional_ppe: [] },
    form_segment_safety_measures: { declaration_of_ladder_is_secure: true },
  };
  const steps = ['add-work', 'add-ppe', 'add-ppe-safety-measure'];
  const doneAt = Object.fromEntries(steps.map((step) => [`offline-hr-requestor-${step}`, MORNING]));
  await phone.keep({ 'offline-drafts': { hr: draft, active: draft._id, doneAt } });
  await phone.open(`${PATH}supervisor-review`.slice(1));
  await page.clock.fastForward('13:30:00');
  await phone.tap('Edit Work Category');
  await phone.tap(/^Work at Height/);
  await phone.tick('Flat Rooftop');
  // After a change, this step and the later ones are confirmed in turn before the review returns.
  for (const step of steps) {
    await phone.expectPath(`${PATH}requestor-${step}?isUpdate=true`);
    await phone.tap('Next');
  }
  await phone.expectPath(`${PATH}supervisor-review?isUpdate=true`);
  await expect(page.getByText('Declared on another day')).toHaveCount(0);
  // Together with the first jump this makes 21 hours. That is less than 24, so declarations expire
  // with the change of day and not after a full day, even though their steps were confirmed 7.5
  // hours ago.
  await page.clock.fastForward('07:30:00');
  await expect(phone.button(/^Work Category Declared on another day/)).toBeVisible();
  await expect(phone.button(/^Safety Measure Equipment.* Declared on another day/)).toBeVisible();
});
