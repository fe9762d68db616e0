/*
 * Tests how a rejected high-risk permit is corrected and sent again, by its Requestor or by the
 * Supervisor. The edit form runs through the steps work, equipment and measures: "Next" on the
 * first saves the work, and "Submit Permit" on the last sends the rest. The tests compare the form
 * stored in server.world before and after, so that a correction changes what the user touched and
 * nothing else. They also cover two users editing at once, a lost response, and declarations that
 * have expired.
 */
import type { Route } from '@playwright/test';
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import { highRiskEventsInHaste } from '../permit-server/permits/events.ts';
import { MORNING, aPhoto, expect, expectRequest, received, test, withoutEmpty } from './journey.ts';

const SAVE_WORK = 'POST permit/update-work-type-form';
const SAVE_EQUIPMENT = 'POST permit/update-work-type-ppe-form';

test('sends a rejected permit unchanged except for the corrections; keeps them after a refusal', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'rejected');
  // A deep copy, because the server changes the stored form in place. A plain reference would end
  // up being compared with itself.
  const before = structuredClone(permit.permit_forms.permit_form_work_type_high_risk!);
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.expectPath('/editpermit/work');

  // Cancelling leaves the permit unchanged.
  await phone.tap('Cancel Editing');
  await phone.tap('Ok');
  await phone.expectPath('/requester');
  expect(received(server, SAVE_WORK)).toHaveLength(0);

  // "Next" saves a page even if it is unchanged.
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  // Cancelling sent nothing, so this one request comes from "Next" on an unchanged page.
  expect(received(server, SAVE_WORK)).toHaveLength(1);
  await phone.tap('Next');
  await phone.expectPath('/editpermit/measures');
  // The reason for the rejection is also shown on the last page, where a user may arrive after signing in again.
  await phone.expectText('The manhole needs a barrier on the road side');
  // A name whose field is closed isn't sent, and doesn't need its photo.
  const otherMeasures = 'Add Others Safety Measures';
  // The button opens and closes the field. The name is typed while it is open, then the field is
  // closed before submitting.
  await phone.tap(otherMeasures);
  await phone.fill('Name', 'Lifeguard');
  await phone.tap(otherMeasures);
  server.rehearsal.refuse(SAVE_EQUIPMENT, 'Not now');
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${permit.number} was failed to be submitted!!! Not now`);
  // Opening the field again shows that the name outlived both the closing and the refusal. It is
  // closed once more so that the name stays out of the second attempt too.
  await phone.tap(otherMeasures);
  await expect(phone.field('Name')).toHaveValue('Lifeguard');
  await phone.tap(otherMeasures);
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${permit.number} was submitted successfully.`);
  await phone.expectPath('/requester');
  // Equal to the copy from the start, so neither the extra name nor the refused attempt left
  // anything in the stored form.
  expect(withoutEmpty(permit.permit_forms.permit_form_work_type_high_risk)).toEqual(withoutEmpty(before));
  await phone.expectNext(permit.number, 'pending supervisor review');

  // The Supervisor corrects it once more before confirming it. This server counts a permit as corrected once the first page is
  // saved. The photo of the Supervisor's sign-in couldn't be stored.
  permit.events = highRiskEventsInHaste;
  // Has to be set up before the sign-in, which uploads the photo. With status 200 the failure
  // shows in the body alone, so checking the HTTP status wouldn't notice it.
  server.rehearsal.refuse('POST attachment', 'The store is full', { httpStatus: 200 });
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.tap(/^Digging/);
  await phone.tick('Digging < 1.5 meters');
  server.rehearsal.refuse(SAVE_WORK, 'Not now');
  await phone.tap('Next');
  await phone.expectToast('Not now');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  await phone.tap('Next');
  await phone.tap('Submit Permit');
  await phone.expectPath('/supervisor');
  // Spreading the copy first demands that every other segment is unchanged. The digging segment
  // replaces its old value and has to contain at least the new tick.
  expect(withoutEmpty(permit.permit_forms.permit_form_work_type_high_risk)).toEqual({
    ...withoutEmpty(before),
    form_segment_digging_trenching: expect.objectContaining({
      digging_less_one_and_half_meter_selected: true,
    }),
  });
  // Saving the correction doesn't confirm the permit. The Supervisor still has to open it and
  // decide, and that makes it SUBMITTED.
  await phone.openPermit(permit.number);
  await phone.tick('Confirm');
  await phone.tap('Submit');
  await phone.expectPath('/supervisor');
  expect(permit.status).toBe('SUBMITTED');
  expect(received(server, 'POST permit/review-permit-request')[0].body).toMatchObject({
    supervisor_last_login_fr_image_url: '',
  });

  // Work that can't be read is never overwritten.
  const other = highRiskPermit(server.world, 'rejected');
  const work = other.permit_forms.permit_form_work_type_high_risk!;
  // Stores an object as the photo's address, a form that the app can't interpret. Were it treated
  // as empty, saving would wipe out the recorded hot work.
  work.form_segment_hot_work = { hot_work_tools_image_url: { lost: true } };
  await page.reload();
  await phone.permitCard(other.number).getByRole('button', { name: 'Edit Permit' }).click();
  await phone.expectToast("This permit's work can't be read. Nothing was changed.");
  await expectRequest(server, SAVE_WORK);

  // A permit that was approved after the list was loaded can't be edited either.
  other.status = 'APPROVED';
  // The list on the phone still offers "Edit Permit". The current status is checked when it is
  // tapped, and the card is then brought up to date.
  await phone.permitCard(other.number).getByRole('button', { name: 'Edit Permit' }).click();
  await phone.expectToast(`${other.number} can no longer be edited`);
  await expect(phone.permitCard(other.number)).toContainText('Approved');
});

test('merges the corrections of two users, and shows the result before it is sent', async ({
  newPhone,
  server,
}) => {
  // Two phones go through sign-in and form in one test, which takes longer than a single one.
  test.setTimeout(120_000);
  const permit = highRiskPermit(server.world, 'rejected');
  // Each call opens a phone of its own and stops on the work step with two sections unfolded. Both
  // users have to get this far before either saves, so that they start from the same version.
  const edit = async (loginId: string, role: string) => {
    const phone = await newPhone();
    await phone.signInAs(loginId, role, 'landing-hr');
    await phone.tap('Edit Permit');
    await phone.tap(/^Hot Work/);
    await phone.tap(/^Digging/);
    return phone;
  };
  const requestor = await edit('hafiz', 'Requestor');
  const supervisor = await edit('ismail', 'Supervisor');
  // The two sets of corrections overlap on purpose. "Welding" and "Grinding" are changed by one
  // user each and can be merged, while the digging depths exclude each other.
  await requestor.field('Welding').uncheck();
  await requestor.tick('Digging < 1.5 meters');
  await supervisor.tick('Grinding');
  await supervisor.tick('Digging > 1.5 meters');
  await supervisor.photograph('Digging & Trenching Photo');

  await requestor.tap('Next');
  await requestor.expectPath('/editpermit/equipment');
  // The Requestor has saved first, so this tap doesn't save. It brings the other corrections into
  // the Supervisor's form and leaves it open, now with both depths ticked.
  await supervisor.tap('Next');
  await supervisor.expectToast('This has changed');
  await supervisor.expectText('Can\'t be combined with "Digging < 1.5 meters"');
  // The merged form goes through the usual checks, so it can't be saved until one of the two
  // depths is unticked.
  await supervisor.tap('Next');
  await supervisor.expectToast('Please untick "Digging < 1.5 meters" or "Digging > 1.5 meters"');
  await supervisor.field('Digging < 1.5 meters').uncheck();
  // What the Requestor had certified has to be certified again, in the Requestor's name.
  await supervisor.tap(/^Work at Height/);
  await supervisor.field('Senarai Semakan').click();
  await supervisor.expectText('Hafiz bin Salleh');
  await supervisor.tick('Certify by Requestor');
  await supervisor.tap('Comply');
  await supervisor.tick('Health Declaration');
  await supervisor.tap('Next');
  await supervisor.expectPath('/editpermit/equipment');
  // Each side's work is in the result: welding is off as the Requestor left it, grinding is on
  // from the Supervisor, and the deeper digging won by the Supervisor's choice. The photos that
  // were already there are kept.
  expect(permit.permit_forms.permit_form_work_type_high_risk).toMatchObject({
    form_segment_digging_trenching: {
      digging_less_one_and_half_meter_selected: false,
      digging_more_one_and_half_meter_selected: true,
    },
    form_segment_hot_work: {
      welding_selected: false,
      grinding_selected: true,
      hot_work_tools_image_url: aPhoto,
      portable_fire_extinguisher_image_url: aPhoto,
    },
  });
});

// Both tests start with a correction that was stored without the phone knowing. Sending the same
// content again counts as success, because the record already has it. A further change (true)
// can't be applied any more, since the Supervisor has confirmed the permit meanwhile.
for (const isChanged of [false, true]) {
  const outcome = isChanged ? 'refuses further changes' : 'reports success';
  test(`${outcome} after a correction without a response was applied and confirmed`, async ({
    phone,
    page,
    server,
  }) => {
    const permit = highRiskPermit(server.world, 'rejected');
    const failed = page.getByText('was failed to be submitted');
    await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
    await phone.open(`editpermit/measures?permitId=${permit._id}`);
    await phone.field('Ladder Safety Declaration').uncheck();
    const loseResponse = async (route: Route) => {
      // The order matters. The request first reaches the server and is applied; then the next
      // attempt to read the permit is set to fail, so the phone can't find out; only then does the
      // phone see its request break off.
      await route.fetch();
      server.rehearsal.refuse(`GET permit/${permit._id}`, 'Out of reach', { httpStatus: 502 });
      await route.abort();
    };
    // Limited to one request, so that the second "Submit Permit" reaches the server normally.
    await page.route('**/update-work-type-ppe-form', loseResponse, { times: 1 });
    await phone.tap('Submit Permit');
    // Waiting for a message first gives the next check its meaning, since a count of zero would
    // also hold before anything is shown. The message must not speak of failure, because the
    // outcome is unknown.
    await expect(page.locator('ion-toast')).toBeVisible();
    await expect(failed).toHaveCount(0);
    decideAsUsual(server.world, permit, 'submitted');

    if (isChanged) await phone.field('SSKA Confirmation').uncheck();
    await phone.tap('Submit Permit');
    await phone.expectToast(
      isChanged
        ? `${permit.number} can no longer be edited: its status has changed.`
        : `Permit No.${permit.number} was submitted successfully.`,
    );
    await phone.expectPath(isChanged ? '/modalpopup' : '/requester');
    await expect(failed).toHaveCount(0);
  });
}

test('asks again for declarations from another day', async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'rejected', { ago: 26 });
  const before = structuredClone(permit.permit_forms.permit_form_work_type_high_risk!);
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  // Expired declarations are asked for where they belong: the tower checklist and the health
  // declaration on the work step, the ladder declaration only at the final submission.
  await phone.expectToast('Please read and comply Tower Checklist');
  await phone.field('Senarai Semakan').click();
  await phone.tick('Certify by Requestor');
  await phone.tap('Comply');
  await phone.tick('Health Declaration');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  await phone.tap('Next');
  await phone.tap('Submit Permit');
  await phone.expectToast('No Ladder Safety Declaration.');
  await phone.tick('Comply');
  await phone.tap('Submit Permit');
  await phone.expectPath('/requester');
  // Declaring everything anew restores the same answers, so the stored form ends up as it was.
  expect(withoutEmpty(permit.permit_forms.permit_form_work_type_high_risk)).toEqual(withoutEmpty(before));
});

test("keeps a recorded crane's details if no operator is found", async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'rejected');
  const machinery = permit.permit_forms.permit_form_work_type_high_risk!.form_segment_machinery as object;
  const details = { PMA_number: 'PMA-7', expiry_date: MORNING, PMA_image_url: '/api/files/pma.jpg' };
  // Adds the crane to the stored form itself, as machinery refers to a part of the permit and
  // isn't a copy.
  Object.assign(machinery, { mobile_crane_selected: true, subsegment_mobile_crane: details });
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.tap(/^Machinery/);
  await phone.expectText('No Mobile Crane Operator was found.');
  await phone.tap('Ok');
  await phone.expectText('No team member has this certificate');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  // The crane is no longer selected, because nobody on the team can operate it, but its number,
  // expiry date and photo stay in the record.
  expect(permit.permit_forms.permit_form_work_type_high_risk!.form_segment_machinery).toMatchObject({
    mobile_crane_selected: false,
    subsegment_mobile_crane: details,
  });
});
