/*
 * Takes an entry supervisor through the steps of a new confined space permit: the role holders,
 * the field team and the Permit Issuer. Every test starts with beginPermit, which ends on the role
 * holders' step. Later steps are reached through the earlier ones, so copyStep passes those that a
 * test isn't about. The server's world holds the people, permits, files and sessions that the
 * tests arrange or read back, and its rehearsal makes a chosen call fail once. The requests
 * received show what was saved, and how often.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

/** Yusof may also be the gas tester. */
const YUSOF = 'person-yusof';

/** Starts a permit with the project of an earlier one, whose entrants were the given people. */
async function beginPermit(
  phone: Phone,
  server: PermitServer,
  { ae = ['person-kumar'], contract = 'Non TP (RUV Evav / RR)' } = {},
): Promise<string> {
  // Must exist before the new permit is begun, as phone.copy() below needs an earlier permit to
  // take the project from. Its people are also the ones that later steps copy.
  confinedSpacePermit(server.world, 'acknowledged', { es: YUSOF, ae });
  await phone.signInAs('yusof', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.copy();
  // Chosen after copying, so that the test's own contract type applies and not the copied one.
  await phone.choose('Contract Type', contract);
  await phone.tap('Locate');
  await phone.tap('Next');
  await phone.expectPath('/tabs/team-member');
  // The new permit is the last in the world, behind the one added above. It is read only after the
  // next step has opened, when the server has stored it.
  return server.world.permits.at(-1)!._id;
}

const SAVE_TEAM = 'POST permit/update-team-members-form';

/**
 * Fits teams with Kumar as the only entrant and Siti as Stand-by Person; only the gas tester and
 * the field team vary. The issuer is still empty, because that step comes later.
 */
const sentTeam = (_id: string, agt_id: string, field_team_members: object[]) => ({
  _id,
  permit_forms: {
    permit_form_team_members: {
      es_id: YUSOF,
      agt_id,
      sp_id: 'person-siti',
      ae_team_members: [{ ae_id: 'person-kumar' }],
      pi_id: '',
      field_team_members,
    },
  },
});

test("checks each role holder's face, in any order", async ({ phone, server }) => {
  const _id = await beginPermit(phone, server);
  // Chong has a second account as a gas tester, where the identity number is written differently.
  const chong = server.world.people.find(({ username }) => username === 'chong')!;
  // Name, id and the dashes in the identity number all differ from the first account. Only a
  // comparison of the bare digits can tell that this gas tester is the person already chosen as
  // entrant.
  server.world.people.push({
    ...chong,
    _id: 'person-chong-2',
    full_name: 'CHONG W. H.',
    ic: chong.ic.replaceAll('-', ''),
    roles: ['1:AGT'],
  });
  const next = phone.button('Next');
  // A function, so that each call sees the requests received up to then.
  const lookUps = () =>
    received(server, 'GET user-role-eligibility/eligible-users').map(({ query }) => query);
  // Leaves the camera open. The caller decides whether a photo is taken or the camera is closed.
  const pick = async (field: string, person: RegExp) => {
    await phone.tap(`Search ${field}`);
    await phone.tap(person);
    await phone.tap('Open camera');
  };

  // With two entrants, the second can't be searched before the first is filled. The app must
  // notice this itself, without asking the server.
  await phone.choose('Select Number of AE', '2');
  await phone.tap('Search Authorised Entrant 2');
  await phone.expectToast('Please fill the AE fields in the right order');
  expect(lookUps()).toEqual([]);

  // The typed text narrows the search, and arrives at the server as ic_passport_name.
  await phone.fill('Authorised Entrant 1', 'chong');
  await pick('Authorised Entrant 1', /^Chong/);
  await phone.closeCamera();
  await phone.expectToast('No photo taken. Take a photo of the face to continue.');
  // A face that isn't recognised must not fill the role: the field keeps the typed "chong" until a
  // check succeeds and the full name replaces it.
  server.world.knowsFaces = false;
  await pick('Authorised Entrant 1', /^Chong/);
  await phone.takePhoto();
  await phone.expectToast(/^Authentication failed: Face recognition failed/);
  await expect(phone.field('Authorised Entrant 1')).toHaveValue('chong');
  server.world.knowsFaces = true;
  await pick('Authorised Entrant 1', /^Chong/);
  await phone.takePhoto();
  await expect(phone.field('Authorised Entrant 1')).toHaveValue('Chong Wei Han');
  const place = { administrative_division_id: 'state-selangor', permit_id: _id };
  expect(lookUps()[0]).toEqual({ role: 'AE', ...place, ic_passport_name: 'chong' });
  await expectRequest(server, 'POST face-recognition/validate-face', {
    user_id: 'person-chong',
    username: '',
  });
  // One of two entrants is set, so the Stand-by Person still has to wait.
  await expect(phone.field('Stand-by Person')).toBeDisabled();

  await pick('Authorised Entrant 2', /^Kumar/);
  await phone.takePhoto();
  await pick('Stand-by Person', /^Siti/);
  await phone.takePhoto();
  await expect(next).toBeDisabled();
  await phone.tap('Search Authorised Gas Tester');
  // Waits until the list is there. Without this, the check that Chong is absent would also pass on
  // a list that hasn't loaded yet.
  await phone.expectText('Farid');
  await expect(phone.button(/^Chong/i)).toHaveCount(0);
  // No camera opens here: the supervisor takes on this role without another photo.
  await phone.tap(/^Yusof/);
  await expect(phone.field('Authorised Gas Tester')).toHaveValue('Yusof bin Karim');

  // Once the first entrant is removed, the second one moves up, and the team is complete.
  await phone.tap('Clear Authorised Entrant 1');
  await expect(phone.field('Authorised Entrant 1')).toHaveValue('Kumar a/l Rajan');
  await phone.tap('Next');
  await phone.expectPath('/tabs/es-worktype-add-member');
  await phone.tap('Next');
  await phone.expectPath('/tabs/select-pi');
  await expectRequest(server, SAVE_TEAM, sentTeam(_id, YUSOF, []));
});

test('adds the field team, and keeps it until the server has stored it', async ({ phone, server }) => {
  // Many photos, page drops and a second sign-in make this journey long.
  test.setTimeout(120_000);
  const _id = await beginPermit(phone, server);
  await phone.copyStep('/tabs/es-worktype-add-member');

  await phone.fill('Search NRIC/Passport No.', '802101-14-5002');
  await phone.tap('Search members');
  await phone.expectText('Has another role in this work'); // Siti is the Stand-by Person.
  await phone.fill('Search NRIC/Passport No.', '804101-14-5004');
  await phone.tap('Search members');
  // The page is dropped while the camera is open, so the photo has to be taken again; the member
  // found must still be listed.
  await phone.tap('Take photo: Jamal bin Idris');
  await phone.dropPage();
  await phone.photograph('Jamal bin Idris');

  await phone.turnTo('On-Site');
  // An On-Site registration that was begun blocks Next, even though Jamal is already complete.
  await phone.tap('Add New Member');
  await phone.expectText('Finish the On-Site registration');
  await expect(phone.button('Next')).toBeDisabled();
  // The certificate is registered before its owner's name is entered.
  await phone.choose('Register Certificate', 'Authorised Entrant');
  await phone.fill('Certificate No.', 'AE-1');
  await phone.fill('Certificate Expiry Date', '2030-02-01');
  await phone.tap('Take photo: Take Certificate Photo');
  await phone.dropPage();
  await expect(phone.field('Certificate No.')).toHaveValue('AE-1');
  // Ends the session just before the certificate's photo is uploaded. The app has to ask for a
  // sign-in over the open registration and keep what was entered.
  server.rehearsal.before('POST attachment', () => server.world.sessions.clear());
  await phone.photograph('Take Certificate Photo');
  await phone.tap('Sign in');
  // The dialogs must be out of the way before the sign-in form can be filled in.
  await expect(phone.page.locator('ion-modal')).toHaveCount(0);
  await phone.enterSignIn('yusof', 'Entry Supervisor');
  await phone.takePhoto();
  // The certificate's photo, which the expired session had held back, is uploaded now.
  const below = phone.page.getByRole('heading', { name: 'Certificate Registration' });
  await phone.tap('See photo: Take Certificate Photo');
  await expect(phone.button('OK')).toBeVisible();
  await expect(below).toHaveCount(0); // Screen readers only find the topmost dialog.
  await phone.tap('OK');
  await expect(below).toHaveCount(1);
  await phone.tap('Ok');
  await phone.expectText('Listing of Registered Certificate');
  // The date typed as 2030-02-01 is shown with the day first. The request carries it twice more:
  // as 01/02/30, and as the start of that day at +08:00.
  await phone.expectText('01/02/2030');
  await phone.fill('Name', 'Raj');
  await phone.fill('NRIC/Passport', 'P-77');
  await phone.tap('Take photo: NRIC/Passport Photo');
  await phone.dropPage();
  await phone.photograph('NRIC/Passport Photo');
  await phone.tap('Selfie');
  await phone.dropPage();
  await phone.tap('Selfie');
  await phone.takePhoto();
  await phone.expectText('RAJ');

  // In the first round the save itself fails. In the second the save succeeds and the eligibility
  // check after it fails. Either way the step must stay open, ready for another try.
  for (const call of [SAVE_TEAM, 'GET permit/permit-team-members-role-eligibility-check']) {
    server.rehearsal.refuse(call, 'Try again later');
    await phone.tap('Next');
    await phone.expectToast('Try again later');
    await phone.expectPath('/tabs/es-worktype-add-member');
  }
  // The server has already stored the team.
  await phone.page.reload();
  await phone.tap('Next');
  await phone.expectPath('/tabs/select-pi');
  // The second file is the photo from signing in again.
  const [member, , certificate, identity, selfie] = [...server.world.files.keys()]
    .slice(-5)
    .map((name) => expect.stringContaining(name));
  // Jamal was found by search and has type 1 with his person id. Raj was registered on site and
  // has type 2, with his passport number as id. The certificate names P-77 as its owner although
  // it was registered before that number was typed, so the owner has to be filled in afterwards.
  const fieldTeam = [
    {
      name: 'Jamal bin Idris',
      id: '804101-14-5004',
      team_member_type: 1,
      team_member_id: 'person-jamal',
      team_member_image_url: member,
      kind: 'RegisteredTeamMembers',
    },
    {
      team_member_type: 2,
      full_name: 'RAJ',
      identity_number_type: 1,
      identity_number: 'P-77',
      team_member_id: 'P-77',
      identity_number_image_url: identity,
      team_member_image_url: selfie,
      certification_info: '',
      certifications: [
        {
          cert_expireddateformatted: '01/02/30',
          certification_expiry_date: Date.parse('2030-02-01T00:00+08:00'),
          certification_image_url: certificate,
          certification_number: 'AE-1',
          certification_owner_id: 'P-77',
          certification_type_id: 'certificate-ae',
          certification_type_name: 'Authorised Entrant',
        },
      ],
    },
  ];
  // Farid comes from the copied role holders, unlike the first test, where Yusof was picked.
  await expectRequest(server, SAVE_TEAM, sentTeam(_id, 'person-farid', fieldTeam));
});

test('checks a copied team on the server, which may refuse an earlier permit', async ({ phone, server }) => {
  await beginPermit(phone, server, { ae: ['person-osman', 'person-kumar'] });
  const copy = phone.button('Copy');

  // The message is empty and the reason stands in the data instead, where the app has to find it.
  // A failed copy must also leave the Copy switch off.
  server.rehearsal.refuse('GET permit/duplicate-permit-record', '', {
    data: { message: 'You have no earlier permit' },
  });
  await phone.tap('Copy');
  await phone.expectToast('You have no earlier permit');
  await expect(copy).not.toBeChecked();
  await phone.tap('Copy');
  await expect(phone.field('Authorised Entrant 2')).toHaveValue('Kumar a/l Rajan');
  // Switching Copy off empties the step again: the entrants' fields disappear altogether, and the
  // gas tester's field stays but is blank.
  await phone.tap('Copy');
  await expect(phone.field('Authorised Entrant 1')).toHaveCount(0);
  await expect(phone.field('Authorised Gas Tester')).toHaveValue('');
  await phone.copyStep('/tabs/es-worktype-add-member');

  // Each step has its own Copy switch, so the one used for the role holders doesn't count here.
  // Once on, it must survive a reload.
  await expect(copy).not.toBeChecked();
  await phone.copy();
  await phone.page.reload();
  await expect(copy).toBeChecked();
  // The refusal comes only on Next, after copying has worked. The step stays open with the members
  // still listed.
  await phone.tap('Next');
  await phone.expectToast('Team members are not eligible to continue this permit!');
  await phone.expectPath('/tabs/es-worktype-add-member');
  await phone.expectText('Selected Member(s)');
});

test('asks for every role holder again on another day', async ({ phone, server }) => {
  await beginPermit(phone, server);
  await phone.copyStep('/tabs/es-worktype-add-member');
  // The phone comes back on another day. The app must return from the field team to the role
  // holders' step, whose fields are empty, since the faces were checked the day before.
  await phone.putAway();
  await phone.takeOut(20 * 60);
  await phone.expectToast('complete this step again');
  for (const field of ['Authorised Entrant 1', 'Stand-by Person', 'Authorised Gas Tester']) {
    await expect(phone.field(field)).toHaveValue('');
  }
});

test("records a TP contractor's division before the Permit Issuer", async ({ phone, server }) => {
  const _id = await beginPermit(phone, server, { contract: 'TP (VO Duz)' });
  await phone.copyStep('/tabs/es-worktype-add-member');
  await phone.copyStep('/tabs/select-pi');
  // The contract type stays the same after signing in again.
  await phone.tap('Exit');
  await phone.tap('OK');
  await phone.signInAs('yusof', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.tap('Continue');
  const next = phone.button('Next');

  await phone.tap('Copy');
  await expect(next).toBeEnabled();
  // A change at the top clears the choices below it.
  await phone.choose('Division', 'Major Projects');
  await phone.choose('State', 'Johor');
  await phone.choose('Zone', 'Muar');
  await phone.choose('Permit Issuer', 'Noraini binti Zakaria');
  // Changing the state from Johor to Selangor keeps the division above it but drops Muar and
  // Noraini, so Next is disabled until zone and issuer are chosen again.
  await phone.choose('State', 'Selangor');
  await expect(next).toBeDisabled();
  await phone.choose('Zone', 'Klang');
  await phone.choose('Permit Issuer', 'Hassan bin Ibrahim');
  await phone.expectText('0377001100');

  const assign = 'POST permit/save-tp-permit-division-assignment';
  const save = 'POST permit/update-permit-issuer-form';
  // The division assignment goes first. If it is refused, the issuer must not be saved, so no save
  // has been received yet.
  server.rehearsal.refuse(assign, 'Try again later');
  await phone.tap('Next');
  await phone.expectToast('Try again later');
  expect(received(server, save)).toEqual([]);
  server.rehearsal.refuse(save, 'Try again later');
  await phone.tap('Next');
  // The refusal has the same text as the one before, so the toast couldn't tell the two apart. The
  // number of saves received can.
  await expect.poll(() => received(server, save).length).toBe(1);
  await expect(next).toBeEnabled();
  await phone.tap('Next');
  await phone.expectPath('/tabs/es-worktype');
  // The values run from the top down: the state, then the zone. The save below carries the same
  // two, each wrapped in an object.
  await expectRequest(server, assign, {
    permit_id: _id,
    division_id: 'division-projects',
    division_value_list: ['value-selangor', 'value-klang'],
    permit_issuer_id: 'person-hassan',
    tenant_id: 'tenant-1',
  });
  await expectRequest(server, save, {
    _id,
    permit_forms: {
      permit_form_permit_issuer: {
        division_id: 'division-projects',
        division_values: [{ division_value_id: 'value-selangor' }, { division_value_id: 'value-klang' }],
        permit_issuer_id: 'person-hassan',
      },
    },
  });
});

test('opens only one step on a double tap', async ({ phone, server }) => {
  await beginPermit(phone, server);
  await phone.tap('Copy');
  const next = phone.page.getByRole('button', { name: 'Next' });
  // Clicking a disabled button does nothing, and the loop below would then wait forever for it to
  // go away.
  await expect(next).toBeEnabled();
  // Runs inside the page, so that the second tap follows without delay. The position is read
  // first, because a removed button has none. Once the button is gone, whatever now lies 9 pixels
  // inside its old corner is clicked, as a second tap of the finger would do.
  await next.evaluate(async (button) => {
    const { left, top } = button.getBoundingClientRect();
    (button as HTMLElement).click();
    while (button.isConnected) await new Promise(requestAnimationFrame);
    (document.elementFromPoint(left + 9, top + 9) as HTMLElement).click();
  });
  await phone.expectPath('/tabs/es-worktype-add-member');
  await phone.tap('Next');
  await phone.expectPath('/tabs/select-pi');
  // One save, from the deliberate Next above. A second one would mean that the stray tap had also
  // confirmed the field team.
  expect(received(server, SAVE_TEAM)).toHaveLength(1);
});
