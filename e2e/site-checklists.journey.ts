/*
 * Plays the life of a site checklist: the Requestor drafts it, names a Supervisor and a team,
 * ticks equipment and hands it in, and the Supervisor rejects or approves it. Request bodies are
 * compared with what was entered on the screens. Several tests change `server.world` directly, in
 * place of another phone, and expect the client to stop with "This has changed" until the user has
 * seen the new state. Others lose a response or drop the page, and check that entries survive and
 * that a step which went through isn't sent again.
 */
import { siteChecklist } from '../permit-server/demo/checklists.ts';
import {
  aPhoto,
  expect,
  expectRequest,
  received,
  sendTwice,
  submitAndLoseResponse,
  test,
  withoutEmpty,
} from './journey.ts';
import { Phone } from './phone.ts';

/**
 * `DETAILS` is sent after the Supervisor's step and again after the team's, `HAND_IN` carries the
 * ticked equipment, and `REVIEW` the Supervisor's verdict.
 */
const DETAILS = 'PUT ssta-sska/update-checklist-details';
const HAND_IN = 'PUT ssta-sska/update-checklist-segment';
const REVIEW = 'PUT ssta-sska/review-checklist';

/**
 * `available` follows from the quantity: 4 gives true, the default of 0 gives false. Items that
 * weren't ticked are part of the body too, so they have to be listed in the expected segments.
 */
const item = (name: string, quantity = 0) => ({ name, available: quantity > 0, quantity, isExpanded: false });

/** A segment as the client sends it: with the screen's own fields. */
const segment = (name: string, items: object[], photos?: number, facts: object = {}) => ({
  name,
  equipment: items,
  equipmentsData: items,
  image_required: photos !== undefined,
  remark: '',
  ...(photos === undefined
    ? {}
    : {
        image_urls: Array(photos).fill(aPhoto),
        images: Array(photos).fill({ fileUrl: expect.any(String), serverUrl: aPhoto }),
      }),
  ...facts,
});

/** Fills in the first step of a new checklist. */
async function describe(phone: Phone, type: string): Promise<void> {
  // With this category the order number is typed freely. With `Dalvo`, used further down, it is
  // picked from a search.
  await phone.choose('Project Category', 'Other (ZAV / Manual Task)');
  await phone.fill('LOR / REKTO / ZAV / ZIR / Order No', 'ZAV 17');
  await phone.choose('Checklist Type', type);
  await phone.choose('State', 'Selangor');
  await phone.choose('Type of Work', 'Cable Laying');
  // The other fields are filled in by now, so the location is what the form still asks for.
  await phone.expectText('Location is required');
  await phone.tap('Locate');
  await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
}

/**
 * Fills in the second step. The details then carry `division-net`, `value-north` and
 * `person-ismail`. Next is left to the caller, so a test can first arrange how that request fares.
 */
async function chooseSupervisor(phone: Phone): Promise<void> {
  await phone.choose('Division', 'Network Operations');
  await phone.choose('Region', 'North');
  await phone.find('Supervisor', 'Ismail', /^Ismail/);
}

test('two people on two phones: a checklist is rejected with a reason, corrected and approved, beside another one', async ({
  newPhone,
  server,
}) => {
  test.setTimeout(180_000);
  // Each call opens a phone of its own, so both people stay signed in side by side while the
  // checklist goes back and forth.
  const signIn = async (loginId: string, role: string) => {
    const phone = await newPhone();
    await phone.signInAs(loginId, role, 'landing-ss');
    return phone;
  };
  const requestor = await signIn('hafiz', 'Requestor');
  const supervisor = await signIn('ismail', 'Supervisor');
  // Expected for both checklists of this test, since `describe` and `chooseSupervisor` enter the
  // same data for each. Just the type and the team differ. The long category label travels as
  // `Other`, and a typed order number has no vendor.
  const details = {
    order_number_category: 'Other',
    vendor_number: null,
    checklist_title: 'ZAV 17',
    checklist_location: [3.139, 101.6869],
    type_work_id: 'assessment-cable-laying',
    type_work: 'Cable Laying',
    administrative_division_id: 'state-selangor',
    checklist_coordinate: {
      lat: 'N 3.139',
      long: 'W 101.6869',
      address: expect.stringContaining('Kuala Lumpur'),
    },
    division_id: 'division-net',
    division_value_ids: ['value-north'],
    supervisor_id: 'person-ismail',
  };

  await sendTwice(server, requestor, 'New', 'POST ssta-sska/draft-checklist-request');
  await requestor.expectPath('/tabs-ss/requester-ss-info');
  // The draft is stored as soon as New is tapped, so the newest checklist in the world is the one
  // to follow from here on.
  const checklist = server.world.siteChecklists.at(-1)!;
  const { _id, number } = checklist;
  await describe(requestor, 'SSTA');
  await requestor.tap('Next');
  await requestor.expectPath('/tabs-ss/requester-ss-member');
  // Leaving the first step sends nothing. Its data travels together with the Supervisor, once the
  // second step is complete.
  expect(received(server, DETAILS)).toHaveLength(0);

  await chooseSupervisor(requestor);
  await expect(requestor.button('Call Ismail bin Yaakob')).toBeVisible();
  await sendTwice(server, requestor, 'Next', DETAILS);
  await requestor.expectPath('/tabs-ss/requester-ss-add-member');
  // SSTA is sent as type `1`, and SSKA further down as `2`.
  await expectRequest(server, DETAILS, { _id, checklist_type: '1', checklist_details: details });

  await requestor.fill('Search NRIC/Passport No.', '804101-14-5004');
  await requestor.tap('Search members');
  await requestor.photograph('Jamal bin Idris');
  await sendTwice(server, requestor, 'Next', DETAILS);
  await requestor.expectPath('/tabs-ss/requester-ss-checklist');
  // The team has no call of its own: the same call repeats all details and adds the members. A
  // member found by search has `team_member_type` 1; one without an account, in a later test, has
  // 2.
  await expectRequest(server, DETAILS, {
    _id,
    checklist_type: '1',
    checklist_details: {
      ...details,
      field_team_members: [
        {
          name: 'Jamal bin Idris',
          id: '804101-14-5004',
          team_member_type: 1,
          team_member_id: 'person-jamal',
          team_member_image_url: aPhoto,
          kind: 'RegisteredTeamMembers',
        },
      ],
    },
  });

  // The screen names one missing thing at a time: first a tick, then the quantity, then the photo,
  // then the declaration. Submit stays disabled until the last of them is given.
  await requestor.expectText('Tick what is available on site');
  await requestor.tap(/^Climbing Equipment/);
  await requestor.tick('Full body harness');
  await requestor.expectText('Climbing Equipment - Full body harness: how many?');
  await requestor.fill('Quantity: Full body harness', '4');
  await requestor.expectText('Climbing Equipment - Photo needed');
  await requestor.photograph('Climbing Equipment');
  await requestor.expectText('Agree that you are qualified to climb the pole');
  await expect(requestor.button('Submit')).toBeDisabled();
  await requestor.tap('Agree');
  await sendTwice(server, requestor, 'Submit', HAND_IN);
  await requestor.expectPath('/tabs-ss/requester-ss-landing?order=true');
  // Builds the climbing segment for both hand-ins: 4 harnesses and 1 photo at first, 3 harnesses
  // and 2 photos after the correction. `segment` spreads `facts` last, so a caller can replace
  // generated fields such as `images`.
  const climbing = (harnesses: number, photos: number, facts?: object) =>
    segment(
      'Climbing Equipment',
      [item('Full body harness', harnesses), item('Pole strap'), item('Climbing spikes'), item('Ladder')],
      photos,
      { remark: 'Each piece carries the tag of its last inspection.', isExpanded: true, ...facts },
    );
  // A count of 0 and no count mean different things. Protective Equipment takes photos but has
  // none yet, so its photo lists are present and empty. Tools takes no photos, so it has no such
  // lists at all.
  const others = [
    segment(
      'Protective Equipment',
      [item('Safety helmet'), item('Safety shoes'), item('Gloves'), item('Reflective vest')],
      0,
    ),
    segment('Tools', [item('Tool bag'), item('Rope'), item('Voltage tester')]),
  ];
  await expectRequest(server, HAND_IN, {
    _id,
    checklist_segment: [climbing(4, 1), ...others],
    is_qualified_TA: true,
  });

  await supervisor.expectNext(number, 'review checklist');
  await supervisor.openPermit(number);
  // The summary names just what is available: of the four climbing items, the three with quantity
  // 0 are left out.
  await supervisor.expectText('4 Full body harness, 1 photo');
  await supervisor.expectText('Nothing available');
  await supervisor.tap(/^Climbing Equipment/);
  await supervisor.tick('Checklist Rejected');
  // A rejection needs a reason: Submit isn't shown at all until the comment has been filled in.
  await expect(supervisor.button('Submit')).toHaveCount(0);
  await supervisor.fill('Comments', 'Show the tags');
  await sendTwice(server, supervisor, 'Submit', REVIEW);
  await supervisor.expectPath('/tabs-ss/supervisor-ss-landing?order=true');
  await expectRequest(server, REVIEW, {
    _id,
    checklist_status: 'REJECTED',
    review_comment: 'Show the tags',
  });

  await requestor.expectNext(number, 'amend and resubmit');
  await requestor.openPermit(number);
  await requestor.tap('Reason Rejected');
  await requestor.tap('Edit');
  await requestor.expectPath('/tabs-ss/requester-ss-checklist');
  await requestor.expectText('Show the tags');
  // The new photo is added to the one from the first hand-in and doesn't replace it, hence "photo
  // 2" below.
  await requestor.tap('Take photo: Climbing Equipment');
  await requestor.takePhoto();
  await expect(requestor.button('See photo 2: Climbing Equipment')).toBeVisible();
  await requestor.fill('Quantity: Full body harness', '3');
  await requestor.tap('Agree');
  // The exchange is lost once, yet a single tap has to be enough: the client must recover without
  // the user submitting again.
  server.rehearsal.lose(HAND_IN);
  await requestor.tap('Submit');
  await requestor.expectPath('/tabs-ss/requester-ss-landing?order=true');
  // The first photo comes from the earlier hand-in, so just its `serverUrl` is left. The second
  // was taken since the checklist was reopened and still has its local `fileUrl` as well.
  const images = [{ serverUrl: aPhoto }, { fileUrl: expect.any(String), serverUrl: aPhoto }];
  // The newest hand-in is the corrected one. The untouched segments are stripped of empty values
  // on both sides, so that they can be compared.
  expect(withoutEmpty(received(server, HAND_IN).at(-1)!.body)).toEqual({
    _id,
    checklist_segment: [climbing(3, 2, { images }), ...withoutEmpty(others)],
    is_qualified_TA: true,
  });

  await supervisor.expectNext(number, 'review checklist');
  await supervisor.openPermit(number);
  await supervisor.expectText('3 Full body harness, 2 photos');
  await supervisor.tick('Checklist Approved');
  server.rehearsal.lose(REVIEW);
  await supervisor.tap('Submit');
  await supervisor.expectPath('/tabs-ss/supervisor-ss-landing?order=true');
  await expectRequest(server, REVIEW, { _id, checklist_status: 'APPROVED' });
  await requestor.expectNext(number, 'checklist approved');
  await requestor.openPermit(number);
  await expect(requestor.button('Close')).toBeVisible();
  // Once the checklist is approved, its Requestor can still open it but no longer change it.
  await expect(requestor.button('Edit')).toHaveCount(0);
  await requestor.tap('Close');

  await test.step('SSKA has other equipment, and none for climbing', async () => {
    server.rehearsal.lose('POST ssta-sska/draft-checklist-request');
    await requestor.tap('New');
    await requestor.expectPath('/tabs-ss/requester-ss-info');
    // This `_id` hides the one of the first checklist, so the checks in this step are about the
    // new draft.
    const { _id } = server.world.siteChecklists.at(-1)!;
    await describe(requestor, 'SSKA');
    await requestor.tap('Next');
    await chooseSupervisor(requestor);
    await requestor.tap('Next');
    await requestor.expectPath('/tabs-ss/requester-ss-add-member');
    // The team may stay empty: Next moves on without a member, and the details are expected below
    // without `field_team_members`.
    await requestor.tap('Next');
    await requestor.tap(/^First Aid and Fire/);
    await requestor.tick('First-aid box');
    await requestor.fill('Quantity: First-aid box', '1');
    // SSKA has no climbing equipment, so it doesn't ask for the declaration, and the body below
    // has no `is_qualified_TA`.
    await expect(requestor.button('Agree')).toHaveCount(0);
    // One available item is enough to hand in. Traffic Control takes photos too, but nothing is
    // ticked there, so its missing photo doesn't hold up Submit.
    await requestor.tap('Submit');
    await requestor.expectPath('/tabs-ss/requester-ss-landing?order=true');
    await expectRequest(server, DETAILS, { _id, checklist_type: '2', checklist_details: details });
    await expectRequest(server, HAND_IN, {
      _id,
      checklist_segment: [
        segment(
          'Traffic Control',
          [item('Traffic cone'), item('Warning sign'), item('Flag'), item('Warning light')],
          0,
          { remark: 'At least 50 m before the work on fast roads.' },
        ),
        segment('First Aid and Fire', [item('First-aid box', 1), item('Fire extinguisher')], undefined, {
          isExpanded: true,
        }),
      ],
    });
  });
});

test('stops a checklist with an ineligible member; restores a page that was dropped at the camera', async ({
  phone,
  server,
}) => {
  test.setTimeout(120_000);
  const draft = siteChecklist(server.world, 'begun');
  // Some servers return "PENDING" for a new checklist.
  await phone.page.route('**/ssta-sska/*', async (route) => {
    // Fetches the server's own answer and rewrites just its text, so the client reads `PENDING`
    // where the server wrote `CREATED`. The data in `world` stays as it is.
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replaceAll('CREATED', 'PENDING') });
  });
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.openPermit(draft.number);
  await phone.tap('Edit');
  await phone.expectPath('/tabs-ss/requester-ss-info');
  await describe(phone, 'SSKA');
  // Changing the category afterwards has to replace the typed `ZAV 17`: the details checked at the
  // end carry `LOR-2026-4101`, along with a vendor number.
  await phone.choose('Project Category', 'Dalvo');
  await phone.find('LOR / REKTO / ZAV / ZIR / Order No', '4101', 'LOR-2026-4101');
  await expect(phone.button('Next')).toBeEnabled();
  // The first step hasn't been sent yet, so its entries can't come back from the server. The phone
  // itself has to restore them.
  await phone.page.reload();
  await phone.tap('Next');
  await chooseSupervisor(phone);
  await phone.tap('Next');

  await test.step('a member with expired certificates', async () => {
    await phone.fill('Search NRIC/Passport No.', '808101-14-5008');
    await phone.tap('Search members');
    await phone.tap('Take photo: Osman bin Daud');
    // The page is lost while the camera is open. The member found by the search has to be there
    // again afterwards, without a second search.
    await phone.dropPage();
    await phone.photograph('Osman bin Daud');
    // Osman was also added on another phone.
    const osman = {
      name: 'Osman bin Daud',
      team_member_id: 'person-osman',
      team_member_image_url: 'osman.jpg',
    };
    // Writes the team into the stored checklist, as the other phone would have done. The client
    // has to stop and merge: Osman is then listed once and not twice.
    draft.checklist_details.field_team_members = [{ team_member_type: 1, ...osman }];
    await phone.tap('Next');
    await phone.expectToast('This has changed');
    await expect(phone.button('Remove Osman bin Daud')).toHaveCount(1);
    // The changed team has been shown by now, so this tap sends it, and the server's refusal comes
    // back.
    await phone.tap('Next');
    await phone.expectToast('User is not eligible to continue this checklist!');
    await phone.expectPath('/tabs-ss/requester-ss-add-member');
    // The server has stored the team all the same. Opening the checklist from the list leads back to the refused member.
    await phone.goHome();
    await phone.openPermit(draft.number);
    await phone.tap('Edit');
    await phone.expectPath('/tabs-ss/requester-ss-add-member');
    await phone.tap('Remove Osman bin Daud');
    await phone.tap('Confirm');
    await expect(phone.button('Remove Osman bin Daud')).toHaveCount(0);
    // The server may refuse the team because of its Supervisor.
    await phone.tap('Change Supervisor');
    await phone.find('Supervisor', 'Azman', /^Azman/);
    // Leads back to the team. The details checked in the next step show that `person-azman` has
    // replaced the first Supervisor.
    await phone.tap('Next');
    await phone.expectPath('/tabs-ss/requester-ss-add-member');
  });

  await test.step('a member without an account, with a certificate', async () => {
    await phone.turnTo('On-Site');
    await phone.tap('Add New Member');
    await phone.fill('Name', 'Raj');
    await phone.tap('Selfie');
    await phone.expectToast(
      'Please complete the following data entry -, no identity number , no identity image.',
    );
    // The certificate is added while the member's identity number is still empty, so its owner
    // can't be known yet.
    await phone.choose('Register Certificate', 'Tower Climbing');
    await phone.fill('Certificate No.', 'T-1');
    await phone.fill('Certificate Expiry Date', '2030-12-31');
    await phone.photograph('Take Certificate Photo');
    await phone.tap('Ok');
    await phone.expectText('Listing of Registered Certificate');
    // Typed in small letters, and after the certificate. The request has `P-77` as identity
    // number, as member ID and as owner of the certificate, so the client has to fill in the owner
    // afterwards. The name `Raj` is sent in capitals as well.
    await phone.fill('NRIC/Passport', 'p-77');
    await phone.tap('Take photo: NRIC/Passport Photo');
    await phone.dropPage();
    await phone.photograph('NRIC/Passport Photo');
    await expect(phone.button('Next')).toBeDisabled();
    // Asks to discard the new member and then backs out. "Cancel" closes the question and not the
    // member, so the selfie completes the entries made before.
    await phone.tap('Cancel New Member');
    await phone.expectText('Cancel Add Ons-ite Team Member');
    await phone.tap('Cancel');
    await phone.tap('Selfie');
    await phone.takePhoto();
    await phone.tap('Next');
    await phone.expectPath('/tabs-ss/requester-ss-checklist');
    // Earlier taps on Next have sent this call too, so just the last one is picked.
    const [{ body }] = received(server, DETAILS).slice(-1);
    // The expiry date is sent in two forms: as day, month and two-digit year, and as the moment
    // that day begins at UTC+8. The explicit offset gives the same number in whichever time zone
    // the test runs.
    expect(body).toMatchObject({
      _id: draft._id,
      checklist_type: '2',
      checklist_details: {
        order_number_category: 'Dalvo',
        vendor_number: '100200',
        checklist_title: 'LOR-2026-4101',
        supervisor_id: 'person-azman',
        field_team_members: [
          {
            team_member_type: 2,
            full_name: 'RAJ',
            identity_number_type: 1,
            identity_number: 'P-77',
            team_member_id: 'P-77',
            identity_number_image_url: aPhoto,
            team_member_image_url: aPhoto,
            certification_info: '',
            certifications: [
              {
                certification_type_name: 'Tower Climbing',
                certification_number: 'T-1',
                certification_owner_id: 'P-77',
                certification_image_url: aPhoto,
                cert_expireddateformatted: '31/12/30',
                certification_expiry_date: Date.parse('2030-12-31T00:00+08:00'),
              },
            ],
          },
        ],
      },
    });
  });

  await phone.tap(/^Traffic Control/);
  await phone.tick('Traffic cone');
  // The comma is a decimal sign here. The field has to show `12,5` as typed, also after the page
  // was dropped, while the server stores the number 12.5.
  await phone.fill('Quantity: Traffic cone', '12,5');
  await phone.tap('Take photo: Traffic Control');
  await phone.dropPage();
  await expect(phone.field('Quantity: Traffic cone')).toHaveValue('12,5');
  await phone.photograph('Traffic Control');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-ss/requester-ss-landing?order=true');
  await phone.expectNext(draft.number, 'pending supervisor review');
  expect(draft.checklist_segment[0]['equipment']).toContainEqual(item('Traffic cone', 12.5));
});

test('keeps entries after a lost response, and submits them once the comment is shown', async ({
  phone,
  server,
}) => {
  const checklist = siteChecklist(server.world, 'described', { type: '2' });
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.openPermit(checklist.number);
  await phone.tap('Edit');
  await phone.tap(/^First Aid and Fire/);
  await phone.tick('First-aid box');
  await phone.fill('Quantity: First-aid box', '1');
  // The hand-in reaches the server but its answer doesn't reach the phone. The checklist is
  // `SUBMITTED` while the user still has the form open.
  await submitAndLoseResponse(phone, 'Submit', 'update-checklist-segment');
  expect(checklist.status).toBe('SUBMITTED');

  // The server has 1 box and the form now has 3. When the page comes back from the camera, the
  // newer entry has to win over the stored one.
  await phone.fill('Quantity: First-aid box', '3');
  await phone.tap(/^Traffic Control/);
  await phone.tap('Take photo: Traffic Control');
  await phone.dropPage();
  await expect(phone.field('Quantity: First-aid box')).toHaveValue('3');

  // Plays a Supervisor who rejects the first hand-in while the Requestor is still typing. The next
  // Submit must show the reason and send nothing yet.
  checklist.status = 'REJECTED';
  checklist.review_comment.push('One box is too few');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Status, One box is too few');
  await phone.expectText('One box is too few');
  // The reason has been on screen by now, so the same tap goes through, with 3 boxes instead of
  // the 1 that was stored before.
  await phone.tap('Submit');
  await phone.expectPath('/tabs-ss/requester-ss-landing?order=true');
  expect(checklist.checklist_segment[1]['equipment']).toContainEqual(item('First-aid box', 3));
});

test('submits the crew as shown, without members whom the server refuses', async ({ phone, server }) => {
  // `checklist_details` is the object inside the world and not a copy, so the assignments below
  // change what the server holds.
  const { number, checklist_details } = siteChecklist(server.world, 'described', { type: '2' });
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.openPermit(number);
  await phone.tap('Edit');
  await phone.expectText(/Jamal bin Idris, Supervisor: Ismail bin Yaakob/);
  await phone.tap(/^First Aid and Fire/);
  await phone.tick('First-aid box');
  await phone.fill('Quantity: First-aid box', '1');
  // On another phone, the user has chosen a different Supervisor.
  checklist_details.supervisor_id = 'person-azman';
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Supervisor');
  await phone.expectText(/Jamal bin Idris, Supervisor: Azman bin Ghazali/);
  // There, the user also adds a member who isn't eligible.
  const osman = {
    name: 'Osman bin Daud',
    team_member_id: 'person-osman',
    team_member_image_url: 'osman.jpg',
  };
  checklist_details.field_team_members!.push({ team_member_type: 1, ...osman });
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Registered Field Team');
  // Both changes have been shown by now, so this tap goes as far as the server, which refuses
  // Osman. The client then leads back to the step where the member can be removed.
  await phone.tap('Submit');
  await phone.expectToast('User is not eligible to continue this checklist!');
  await phone.expectPath('/tabs-ss/requester-ss-add-member');
  await phone.tap('Remove Osman bin Daud');
  await phone.tap('Confirm');
  await expect(phone.button('Remove Osman bin Daud')).toHaveCount(0);
  await phone.tap('Next');
  await expect(phone.field('Quantity: First-aid box')).toHaveValue('1');
  // Submit has been tapped three times without handing in: two taps stopped at a change and the
  // third at the refused member. The quantity has survived the detour through the team.
  expect(received(server, HAND_IN)).toHaveLength(0);
  await phone.tap('Submit');
  await phone.expectPath('/tabs-ss/requester-ss-landing?order=true');
  expect(received(server, HAND_IN)).toHaveLength(1);
});

test('approves a checklist only as the Supervisor has seen it', async ({ phone, server }) => {
  const { _id, number, checklist_details, checklist_segment } = siteChecklist(server.world, 'submitted');
  await phone.signInAs('ismail', 'Supervisor', 'landing-ss');
  await phone.openPermit(number);
  await phone.expectText('4 Full body harness, 4 Pole strap, 1 photo');
  await phone.tick('Checklist Approved');
  // Meanwhile the Requestor corrects the quantity.
  checklist_segment[0]['equipment'] = [{ name: 'Full body harness', available: true, quantity: 3 }];
  await phone.tap('Submit');
  // The harnesses went from 4 to 3 and the pole straps are gone from the list, so the message
  // names both items.
  await phone.expectToast('This has changed: Full body harness, Pole strap');
  expect(received(server, REVIEW)).toHaveLength(0);
  await phone.expectText('3 Full body harness, 1 photo');
  // The verdict is given again after each change, so that it applies to what the screen shows by
  // then.
  await phone.tick('Checklist Approved');
  // A change in the team stops the approval just as one in the equipment does. The new member has
  // to be readable on screen before the next attempt.
  checklist_details.field_team_members = [{ team_member_type: 2, full_name: 'Raj' }];
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  await phone.expectText('Civil Work, Raj');
  await phone.tick('Checklist Approved');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-ss/supervisor-ss-landing?order=true');
  await expectRequest(server, REVIEW, { _id, checklist_status: 'APPROVED' });
  await phone.openPermit(number);
  // After the approval the verdict is shown but fixed: the other choice is disabled and Submit is
  // gone.
  await expect(phone.field('Checklist Approved')).toBeChecked();
  await expect(phone.field('Checklist Rejected')).toBeDisabled();
  await expect(phone.button('Submit')).toHaveCount(0);
});

test('recognises that its first attempt went through, and changes no approved checklist', async ({
  phone,
  server,
}) => {
  const checklist = siteChecklist(server.world, 'submitted');
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  // Has to start from the list of checklists. It leaves Submit to the caller, so that the response
  // can be lost or the checklist changed first. A submitted checklist can be opened for editing
  // this way as long as it hasn't been approved.
  const correct = async (harnesses: string) => {
    await phone.openPermit(checklist.number);
    await phone.tap('Edit');
    await phone.expectText('Select applicable items');
    await phone.unfold('Climbing Equipment');
    await phone.fill('Quantity: Full body harness', harnesses);
    await phone.tap('Agree');
  };
  await correct('9');
  await submitAndLoseResponse(phone, 'Submit', 'update-checklist-segment');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-ss/requester-ss-landing?order=true');
  // The second tap finds the 9 harnesses already stored and moves on without sending them again:
  // two taps, one hand-in.
  expect(received(server, HAND_IN)).toHaveLength(1);

  await correct('8');
  checklist.status = 'REJECTED';
  checklist.review_comment.push('Seven, not nine');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Status, Seven, not nine');
  // The declaration has to be confirmed again after the rejection.
  await phone.tap('Agree');
  // The approval arrives after the rejection was shown, so the client has to compare the state
  // again at each Submit and can't rely on the last message.
  checklist.status = 'APPROVED';
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  await phone.expectText('The Supervisor has approved this checklist. It can no longer be changed.');
  // The 8 that was typed is given up in favour of the stored 9, which is what the Supervisor
  // approved. The single hand-in counted below is still the first one.
  await phone.expectText(/^9 Full body harness/);
  expect(received(server, HAND_IN)).toHaveLength(1);
});

test("retries types of work that can't be read", async ({ phone, server }) => {
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  // The answer reports success, but its `data` is a word and not a list of types, so the client
  // has to check the content as well. The rehearsed answer serves one request, which lets the
  // retry load the types.
  server.rehearsal.answer('GET assessment-type', { status: true, data: 'none' });
  await phone.tap('New');
  await phone.expectToast("The types of work couldn't be loaded. Please try again.");
  await phone.tap('Not loaded. Try again');
  await phone.choose('Type of Work', 'Cable Laying');
});

test('asks for the position again on another day, also after a refusal', async ({ phone, server }) => {
  await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
  await phone.tap('New');
  await describe(phone, 'SSTA');
  await phone.tap('Next');
  await chooseSupervisor(phone);
  // The refusal keeps the user on this step with a position that was located earlier. The position
  // has to be checked again at the next attempt, even though it was accepted for the first.
  server.rehearsal.refuse(DETAILS, 'Too busy');
  await phone.tap('Next');
  await phone.expectToast('Too busy');
  await phone.putAway();
  // 24 * 60 minutes make a full day, so the date is a different one at whatever time of day the
  // test starts.
  await phone.takeOut(24 * 60);
  await phone.tap('Next');
  await phone.expectToast('The position is from another day. Locate the site again.');
  // The one request is the refused one. The second Next was stopped on the phone, before anything
  // was sent.
  expect(received(server, DETAILS)).toHaveLength(1);
  await phone.expectText('Not located yet');
  // Just the position is given up: the type of work entered along with it is still chosen. The
  // label of the checked option is compared here, not its value.
  await expect(phone.field('Type of Work').locator('option:checked')).toHaveText('Cable Laying');
});
