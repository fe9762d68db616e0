/*
 * Follows one change to a running permit from draft to approval, through the pages for team, work,
 * equipment and measures. The steps build on each other: entries made early are expected in
 * requests much later, after refusals, a dropped page and a return on another day. A page's
 * entries reach the server as a list of forms in the draft, which the submission then turns into a
 * new change. After the Supervisor and the issuer have approved it, the permit itself is checked.
 * The last part makes sure that nothing of it is carried into the next change.
 */
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { aPhoto, expect, expectRequest, received, test } from './journey.ts';

/**
 * Saves the entries so far as a list of forms. "Next" on the team page sends it, and the forms for
 * work join the same list later.
 */
const UPDATE = 'POST permit/permit-change/update-permit-change-request';
const SUBMIT = 'POST permit/permit-change/create-permit-change-request';
const DRAFT = 'POST permit/permit-change/draft-permit-change-request';

test("changes a running permit's team and work once the Supervisor and the issuer have approved it", async ({
  phone,
  page,
  server,
}) => {
  // Two minutes for the whole journey, which can't be split without building up its drafts again.
  test.setTimeout(120_000);
  const permit = highRiskPermit(server.world, 'approved');
  // A function, not a value: the list is replaced as a whole further down, and a reference taken
  // now would go on showing the old team.
  const team = () => permit.permit_forms.permit_form_team_members!.field_team_members!;
  const work = () => permit.permit_forms.permit_form_work_type_high_risk!;
  // Keeps what follows the page's name, so the same change is opened: "…/modifypermit/team?id=1"
  // becomes "modifypermit/measures?id=1".
  const step = (name: string) => page.url().replace(/.*(modifypermit)\/\w+/, `$1/${name}`);
  const leaving = team().find(({ team_member_type }) => team_member_type === 1)!;
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  // Has to be arranged before the tap that loads the team. Until `release` is called, the member
  // appears under the general name "Registered member".
  const release = server.rehearsal.hold(`GET users/${leaving.team_member_id}`);
  await phone.tap('Modify Permit');
  await phone.expectPath('/modifypermit/team');
  const draft = server.world.changes.at(-1)!;
  // The team can be edited while a member's name is still loading.
  await expect(phone.button('Remove Registered member')).toBeVisible();
  release();

  await phone.tap('Remove Jamal bin Idris');
  await phone.tap('Confirm');
  await phone.expectText('Leaves the team: Jamal bin Idris');
  await phone.fill('Search NRIC/Passport No.', '807101-14-5007');
  await phone.tap('Search members');
  await phone.photograph('Lina binti Omar');
  // A member who was added and removed again isn't listed as leaving.
  await phone.fill('Search NRIC/Passport No.', '804101-14-5004');
  await phone.tap('Search members');
  await phone.photograph('Jamal bin Idris');
  // Adding a member again cancels his removal. Without this, the request would both add and remove
  // the same person.
  await expect(page.getByText('Leaves the team')).toHaveCount(0);
  await phone.tap('Remove Jamal bin Idris');
  await phone.tap('Confirm');
  await expect(phone.button('Remove Jamal bin Idris')).toHaveCount(0);

  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');
  await phone.fill('Name', 'Ravi a/l Muthu');
  await phone.fill('NRIC/Passport', 'k1234567');
  await phone.photograph('NRIC/Passport Photo');
  await phone.choose('Register Certificate', 'Tower Climbing');
  await phone.fill('Certificate No.', 'C-77');
  await phone.fill('Certificate Expiry Date', '2030-12-31');
  await phone.photograph('Take Certificate Photo');
  await phone.tap('Ok');
  await phone.tap('Selfie');
  // The page goes away between opening the camera and taking the photo. The on-site member's
  // details and certificate have to survive, as the identity number below shows.
  await phone.dropPage();
  await phone.tap('Selfie');
  await phone.takePhoto();
  await phone.expectText('Identity No. k1234567');

  // The user comes back another day. One of the members to be removed has already left the team by then.
  await phone.tap('Remove Samad bin Ali');
  await phone.tap('Confirm');
  // The lookahead finds one name and the rest of the pattern the other, so their order in the list
  // doesn't matter.
  await phone.expectText(/^Leaves the team: (?=.*Jamal bin Idris).*Samad bin Ali/);
  // Leaves only Jamal in the server's team. Samad is gone already, so the request below may
  // contain a removal for Jamal but none for Samad.
  permit.permit_forms.permit_form_team_members!.field_team_members = [leaving];
  await phone.open('requester');
  await phone.tap('Modify Permit');
  await phone.expectText('Lina binti Omar');
  // Returning continues the existing draft. A second entry would mean that the earlier one had
  // been left behind.
  expect(server.world.changes).toHaveLength(1);
  await phone.tick('Work equipment has been inspected');
  await phone.tap('Agree');
  server.rehearsal.refuse(UPDATE, 'Not now');
  await phone.tap('Next');
  await phone.expectToast('Not now');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/work');
  // Form type 1 adds a member and type 2 removes one. A registered member is sent by ID, an
  // on-site one with all details. The expiry date entered is the last valid day, so 2030-12-31 is
  // sent as the start of 2031-01-01 at UTC+8.
  await expectRequest(server, UPDATE, {
    _id: draft._id,
    permit_change_forms: [
      {
        permit_change_form_type: 1,
        team_member_type: 1,
        team_member_id: 'person-lina',
        team_member_image_url: aPhoto,
      },
      {
        permit_change_form_type: 1,
        team_member_type: 2,
        full_name: 'Ravi a/l Muthu',
        team_member_image_url: aPhoto,
        identity_number: 'k1234567',
        identity_number_type: 1,
        identity_number_image_url: aPhoto,
        certifications: [
          {
            certification_owner_id: 'k1234567',
            certification_type_name: 'Tower Climbing',
            certification_number: 'C-77',
            certification_type_id: 'certificate-tower',
            certification_expiry_date: Date.parse('2031-01-01T00:00+08:00'),
            cert_expireddateformatted: '01/01/2031',
            certification_image_url: aPhoto,
          },
        ],
      },
      { permit_change_form_type: 2, team_member_type: 1, team_member_id: leaving.team_member_id },
    ],
  });

  // A page whose entries the phone has lost doesn't count as empty.
  await phone.open(step('measures'));
  // The measures page was opened directly, past the work page. Submitting now could lose work
  // without a word, so the user is sent back to that page.
  await phone.tap('Submit Permit');
  await phone.tap('Submit Permit');
  await phone.expectToast("This phone hasn't saved which work you added");
  await phone.expectPath('/modifypermit/work');

  await phone.tap(/^Machinery/);
  await phone.tap('Ok');
  await phone.tap('Add more Machinery');
  await phone.fill('Name', 'Drilling rig');
  await phone.photograph('Add more Machinery');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/equipment');
  // An empty page takes two taps: the first shows the notice, the second goes on.
  await phone.tap('Next');
  await phone.expectText('Nothing is ticked on this page.');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/measures');
  await phone.tick('Spot Light');
  await phone.photograph('Spot Light or Flood Light');
  server.rehearsal.refuse(SUBMIT, 'Not now');
  await phone.tap('Submit Permit');
  await phone.expectToast('Not now');
  // The user goes back to the team, and leaves before the new draft has replaced the old one. All entries are still there.
  await phone.open(step('team'));
  // Going on from the team page after a refused submission needs a new draft. With that refused
  // too, the entries on the phone are what the user depends on.
  server.rehearsal.refuse(DRAFT, 'Not now');
  await phone.tap('Next');
  await phone.expectToast('Not now');
  await phone.open('requester');
  await phone.tap('Modify Permit');
  await phone.expectText('Lina binti Omar');
  await phone.open(step('measures'));
  // Evidence isn't required for an item that was unticked.
  await phone.field('Spot Light').uncheck();
  // Spot Light was unticked and its photo no longer counts. The ventilator takes its place, and
  // its photo is expected in the last update.
  await phone.tick('Ventilator');
  await phone.photograph('Ventilator');
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${permit.number} was submitted successfully.`);
  await phone.expectPath('/requester');
  const change = server.world.changes.at(-1)!;
  // `draft` is the object from the beginning. The old draft is cancelled and a separate change is
  // created, so no two of them stay open.
  expect([draft.status, change.status]).toEqual(['CANCELLED', 'CREATED']);
  // `toMatchObject` allows more properties in an object but compares the length of an array. So
  // there are exactly four forms, in this order: two additions, one removal, then the work as type
  // 4.
  expect(received(server, UPDATE).at(-1)!.body).toMatchObject({
    permit_change_forms: [
      { team_member_id: 'person-lina' },
      { identity_number: 'k1234567' },
      { team_member_id: leaving.team_member_id },
      {
        permit_change_form_type: 4,
        permit_form_work_type_high_risk: {
          form_segment_machinery: { sub_segment_others: [{ name: 'Drilling rig', image_url: aPhoto }] },
          form_segment_safety_measures: { subsegment_ventilator: { image_url: aPhoto } },
        },
      },
    ],
  });

  // The order matters: the Supervisor confirms before the issuer approves, and the permit changes
  // after both.
  for (const [who, role, answer] of [
    ['ismail', 'Supervisor', 'Confirm'],
    ['noraini', 'Permit Issuer', 'Approve'],
  ]) {
    await phone.signInAs(who, role, 'landing-hr');
    await phone.openPermit(change.number);
    await phone.expectText('Lina Binti Omar');
    await phone.expectText('Drilling rig');
    await phone.tick(answer);
    await phone.tap('Submit');
    await expect(page).toHaveURL(/supervisor$|permitissuer$/);
  }
  expect(team().map(({ team_member_id }) => team_member_id)).toContain('person-lina');
  expect(team()).not.toContainEqual(expect.objectContaining({ team_member_id: leaving.team_member_id }));
  // Existing work stays.
  expect(work()).toMatchObject({
    form_segment_machinery: {
      lorry_crane_selected: true,
      sub_segment_others: [{ name: 'Drilling rig' }, { name: 'Generator' }],
    },
  });

  // The next change starts empty, also if the server no longer returns the last one.
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  // Without the last change, the phone can't look up how it ended. It still has to start a new one
  // instead of offering the old entries.
  server.rehearsal.refuse(`GET permit/permit-change/${change._id}`, 'Not found', { httpStatus: 404 });
  await phone.tap('Modify Permit');
  await phone.expectPath('/modifypermit/team');
  await phone.expectText('Identity No. k1234567');
  // "Agree" is offered again, so the declaration made for the last change doesn't count for this
  // one.
  await expect(phone.button('Agree')).toBeVisible();
});
