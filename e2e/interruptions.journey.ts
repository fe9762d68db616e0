/*
 * Journeys in which something breaks off while a permit is filled in or work is being stopped: the
 * page is reloaded, the client restarts, a response is lost or the server doesn't answer. The
 * tests cause the break at a chosen moment, carry on as a user would, and then compare the screen
 * with the permit in the server's world. Entries must survive, a permit must not be created twice,
 * and stopping work must not depend on loading its permit.
 */
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, expectRequest, received, storedPart, submitAndLoseResponse, test } from './journey.ts';

test('creates a permit although the phone drops the page at every photo', async ({ phone, server }) => {
  test.setTimeout(120_000);
  confinedSpacePermit(server.world, 'acknowledged');
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  await phone.copy();
  // The page is reloaded before the address arrives.
  await phone.page.route('**/*latitude=*', () => undefined, { times: 1 });
  // The handler above neither answers nor continues, so the first address request hangs for good.
  // It applies once only, which lets the request after the reload through and brings the address.
  await phone.tap('Locate');
  await phone.expectText('N 3.139');
  await phone.page.reload();
  await phone.expectText(/Jalan Kavrena/);
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('0123456789');
  await phone.tap('Next');

  await test.step('a role holder looks into the camera', async () => {
    await phone.choose('Select Number of AE', '1');
    for (const [field, person] of [
      ['Authorised Entrant 1', /^Kumar/],
      ['Stand-by Person', /^Siti/],
    ] as const) {
      await phone.tap(`Search ${field}`);
      await phone.tap(person);
      await phone.tap('Open camera');
      // The page is lost with the camera open for the second person. The first one is already
      // stored and must still be there, whereas the second has to be searched for again.
      if (field === 'Stand-by Person') {
        await phone.dropPage();
        await expect(phone.field('Authorised Entrant 1')).toHaveValue('Kumar a/l Rajan');
        await phone.tap(`Search ${field}`);
        await phone.tap(person);
        await phone.tap('Open camera');
      }
      await phone.takePhoto();
      await expect(phone.field(field)).toHaveValue(person);
    }
    await phone.tap('Search Authorised Gas Tester');
    await phone.tap(/^Farid/);
    await phone.tap('Open camera');
    await phone.takePhoto();
    await phone.tap('Next');
    await phone.expectPath('/tabs/es-worktype-add-member');
  });

  await test.step('the field team is photographed', async () => {
    const find = async (number: string) => {
      await phone.fill('Search NRIC/Passport No.', number);
      await phone.tap('Search members');
    };
    await find('804101-14-5004');
    await phone.photograph('Jamal bin Idris');
    await find('805101-14-5005');
    await phone.tap('Take photo: Devi a/p Suresh');
    await phone.dropPage();
    await phone.expectText('Jamal bin Idris');
    await phone.tap('Next');
    await phone.expectPath('/tabs/select-pi');
  });

  await phone.copyStep('/tabs/es-worktype');
  await phone.tap('Copy');
  await expect(phone.field('Welding')).toBeChecked();
  await phone.tap('Next');

  await test.step('the hot work has its evidence', async () => {
    await phone.tap('Allow to proceed');
    // The check that follows waits for readyState 4, when the video has enough data to play. The
    // client is thus ended while the camera is really running, not while it is starting.
    await phone.tap('Take photo: Team Photo');
    // The phone ends the whole client, which restarts at its first screen.
    await expect(phone.page.locator('pwa-camera video')).toHaveJSProperty('readyState', 4);
    // No path is given, so the client has to find the way back to the unfinished step by itself,
    // with the consent and its recognised evidence intact.
    await phone.open();
    await phone.expectPath('/tabs/es-worktype-member');
    await phone.expectText('Recorded at:');
    await phone.expectText('Recognised - fire extinguisher');
    await phone.photograph('Team Photo');
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');
  });

  const permit = server.world.permits.at(-1)!;
  expect(permit.status).toBe('CREATED');
  expect(permit.permit_forms.permit_form_team_members).toMatchObject({
    agt_id: 'person-farid',
    sp_id: 'person-siti',
    ae_team_members: [{ ae_id: 'person-kumar' }],
    field_team_members: [{ team_member_id: 'person-jamal' }],
  });
  expect(storedPart(permit, 'es')).toMatchObject({ welding_selected: true, is_agree_hot_work: true });
  // One creation in spite of the reload, the two dropped pages and the restart: each time the
  // client has to pick up the same draft instead of beginning another.
  expect(received(server, 'POST permit')).toHaveLength(1);
});

test('asks for lost hot work again, and creates the permit once, also if responses are lost', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'drafted');
  // The draft loses its work type on the server, so the member step opened below has nothing to
  // build on and must send the user back one step.
  delete permit.permit_forms.permit_form_work_type_confined_space;
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.open(`tabs/es-worktype-member?permitId=${permit._id}`);
  await phone.expectToast('complete this step again');
  await phone.expectPath('/tabs/es-worktype');
  await phone.tap('Next');
  await phone.photograph('Team Photo');

  await submitAndLoseResponse(phone, 'Create', 'create-permit-request');
  // The server has created the permit, but the page doesn't know. The user changes the photo and
  // taps "Create" again, which must succeed without a second create request.
  await phone.tap('See photo: Team Photo');
  await phone.tap('Retake');
  await phone.takePhoto();
  await phone.tap('Create');
  await phone.expectPath('/tabs/es-landing');
  expect(permit.status).toBe('CREATED');
  expect(received(server, 'POST permit/create-permit-request')).toHaveLength(1);
  // The last key belongs to the latest upload, the retaken photo. It has to reach the stored
  // permit even though that was created with the earlier one.
  expect(storedPart(permit, 'es')['team_image_url']).toContain([...server.world.files.keys()].at(-1));
});

test('offers an unfinished draft until it is discarded', async ({ phone, server }) => {
  await phone.signInAs('aminah', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.fill('Supervisor Mobile Number', '012345');
  const { _id, number } = server.world.permits.at(-1)!;
  await phone.tap('Exit');
  await phone.tap('OK');

  await phone.signInAs('yusof', 'Entry Supervisor');
  await phone.tap('New Permit');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('');
  await phone.tap('Exit');
  await phone.tap('OK');

  await phone.signInAs('aminah', 'Entry Supervisor');
  // A server error on the old draft must not keep the user from starting work. An empty permit
  // opens instead, and the old draft stays remembered for later.
  server.rehearsal.refuse(`GET permit/${_id}`, 'Broken', { httpStatus: 502 });
  await phone.tap('New Permit');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('');
  await phone.tap('Delete');
  // This time something other than the permit server answers, as a Wi-Fi sign-in page would. The
  // page then explains the problem and starts no new permit.
  server.rehearsal.intercept(`GET permit/${_id}`);
  await phone.tap('New Permit');
  await phone.expectToast(
    "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
  );
  await phone.tap('New Permit');
  await phone.expectText(`${number} is not finished`);
  await phone.tap('Continue');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('012345');
  await phone.tap('Delete');
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('');
  // Four drafts were begun: Aminah's first, Yusof's, the one opened after the 502, and the last
  // one after "Delete". The intercepted attempt and "Continue" add none.
  expect(received(server, 'POST permit')).toHaveLength(4);
});

test('says that the record has changed since the user entered something', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Next');
  await phone.measure('1st', ['7']);
  // The gas tester corrects it on another phone.
  storedPart(permit, 'agt')['first_intake_methane'] = 4;
  // After the reload the page finds a stored 4 where the user had typed 7. It keeps the 7, but has
  // to say that the record is a different one now.
  await phone.page.reload();
  await phone.expectToast('This has changed since you started');
  const first = phone.page.getByRole('group', { name: '1st Reading' }).getByRole('textbox').first();
  await expect(first).toHaveValue('7');
});

test('requires the wait before the second reading also if an earlier gas test is stored', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'filled in');
  const row = permit.rows.find(({ role }) => role === 'AGT')!;
  // Puts the gas tester's turn back to an unfinished form while the old readings stay stored.
  // Neither these nor the copied ones may fill or unlock the second reading before the wait is
  // over.
  Object.assign(row, { role_action: 'to complete form', in_app_action_needed: true });
  await phone.signInAs('farid', 'Authorised Gas Tester');
  await phone.openPermit(permit.number);
  await phone.copy();
  await phone.tap('Next');
  const fields = phone.page.getByRole('group', { name: '2nd Reading' }).getByRole('textbox');
  await expect(fields.first()).toBeDisabled();
  await expect(fields.first()).toHaveValue('');
});

for (const module of ['landing-cs', 'landing-hr']) {
  test(`stops listed work while its permit is loading: ${module}`, async ({ phone, server }) => {
    const isHighRisk = module === 'landing-hr';
    const permit = isHighRisk
      ? highRiskPermit(server.world, 'approved')
      : confinedSpacePermit(server.world, 'entered');
    const [who, role] = isHighRisk ? ['ismail', 'Supervisor'] : ['aminah', 'Entry Supervisor'];
    await phone.signInAs(who, role, module);
    await expect(phone.permitCard(permit.number)).toBeVisible();
    await expect(phone.page.getByText('Loading details...')).toHaveCount(0);
    // Set up only after the list has finished loading its details, so that the answer held back is
    // the one for the permit being opened. It stays back until release() is called.
    const release = server.rehearsal.hold(`GET permit/${permit._id}`);
    await phone.openPermit(permit.number);
    const terminate = phone.page.locator('app-permit-ending .stops-work');
    await expect(terminate).toBeVisible({ timeout: 3000 });
    await expect(phone.button(/^(Close|Cancel|Take photo)/)).toHaveCount(0);
    // Measured before the permit has loaded and compared afterwards. The button must not move when
    // the details arrive, or a tap meant for it could land on something else.
    const place = await terminate.boundingBox();
    await terminate.click();
    await phone.takePhoto();
    await phone.fill('Please enter text', 'Flooded');
    release();
    await phone.expectText('Company:');
    expect(await terminate.boundingBox()).toEqual(place);
    await phone.tap('Confirm');
    await expect.poll(() => permit.status).toBe('TERMINATED');
  });
}

test("stops work although its permit can't be loaded", async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'entered');
  await phone.signInAs('aminah', 'Entry Supervisor');
  // Without a limit on its uses, this handler fails repeated requests too, so the permit never
  // becomes readable in this test.
  await phone.page.route(`**/permit/${permit._id}`, (request) => request.fulfill({ status: 500 }));
  await phone.openPermit(permit.number);
  await phone.photograph('Closing photo');
  await phone.expectText("Can't tell whether everyone is out");
  await expect(phone.button('Closed (PTW Ditamatkan)')).toBeDisabled();
  // Closing is blocked because nobody can confirm that the space is empty. Terminating stays
  // possible, with the uncertainty stated in the dialog before and after it.
  await phone.tap('Terminated (PTW Dibatalkan)');
  const dialog = phone.page.getByRole('alertdialog');
  await expect(dialog).toContainText("Can't tell whether everyone is out");
  await phone.tap('Confirm');
  await phone.expectPath('/tabs/es-landing');
  await expectRequest(server, 'POST permit/terminate-permit');
  expect(permit.status).toBe('TERMINATED');
  await expect(dialog).toContainText('Check that everyone is out');
  await expect(dialog).toContainText("Can't tell whether everyone is out");
});
