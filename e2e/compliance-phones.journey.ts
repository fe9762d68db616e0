/*
 * Plays one site audit from start to rework on three phones against a test server. The assessor
 * creates a checklist, names the audited team and records findings; the inspector selects the
 * finished checklist and checks it again; the contractor answers what the inspector found. The
 * steps share one server world and one checklist, so they must run in this order. Steps that a
 * verifier would take on a phone of their own are applied straight to that world with settle. The
 * test compares what the screens show with the requests that reach the server.
 */
import { settle } from '../permit-server/compliance/checklist.ts';
import { aPhoto, assessedSegments, expect, expectRequest, received, sendTwice, test } from './journey.ts';

/**
 * The wording matters twice: it finds the question on the phone, and it is the key or name under
 * which the answer is expected in the requests.
 */
const TRENCH = 'Trench sides are supported or battered back';
const BARRIERS = 'Barriers stand on all sides';

test('three people on three phones assess, correct, inspect and rework a site', async ({
  newPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const { world } = server;
  // The server may send an empty id for a user without a contractor.
  world.people.find(({ username }) => username === 'zainab')!.contractor_id = '';
  // The phones are created one after another, because the array awaits its elements in turn. Three
  // of them keep three users signed in side by side, so the assessor's phone can still be used
  // after others have joined.
  const [assessor, inspector, contractor] = [await newPhone(), await newPhone(), await newPhone()];

  await assessor.signInToCompliance('zainab', 'Quality Assessment');
  // The callback states what must hold before the form moves on. Here the phone is still on the
  // landing page, and only after sendTwice has finished is the divisions page expected.
  await sendTwice(server, assessor, 'New', 'POST qaci/draft-checklist-request', () =>
    assessor.expectPath('/tabs-cm/qa-cm-landing'),
  );
  await assessor.expectPath('/tabs-cm/qa-cm-divisions');
  // Read this only after the divisions page has opened, since the last checklist in the world is
  // then the one that "New" has just created. The object is the server's own record, which later
  // steps change through settle.
  const checklist = world.checklists.at(-1)!;
  const { _id, number } = checklist;

  await test.step('the division', async () => {
    await assessor.choose('State', 'Selangor');
    await assessor.choose('Division', 'Major Projects');
    // Two fields are labelled "State". The first took Selangor, which is sent as the
    // administrative division. This second one belongs to the chosen division, and Johor is sent
    // as the first of the division values, followed by the zone Muar.
    await assessor.field('State').nth(1).selectOption('Johor');
    await assessor.choose('Zone', 'Muar');
    await sendTwice(server, assessor, 'Next', 'PUT qaci/update-regional-info', async () => {
      await expect(assessor.field('Zone')).toHaveValue('value-muar');
    });
    await assessor.expectPath('/tabs-cm/qa-cm-info');
    await expectRequest(server, 'PUT qaci/update-regional-info', {
      _id,
      checklist_regional_info: {
        administrative_division_id: 'state-selangor',
        division_id: 'division-projects',
        division_value_ids: ['value-johor', 'value-muar'],
      },
    });
  });

  await test.step('the checklist and the work', async () => {
    await assessor.find('Company Name', 'kavrena', 'Kavrena Berhad');
    await assessor.choose('Project Category', 'Dalvo');
    await assessor.find('LOR / REKTO / ZAV / ZIR / Order No', '4101', 'LOR-2026-4101');
    await assessor.choose('Assessment Type', 'Cable Laying');
    await assessor.choose('Team Roll Call', 'No');
    await assessor.choose('Service Category', 'Power');
    await assessor.choose('Mode', 'On Site');
    await assessor.choose('Checklist', 'Excavation');
    // The spaces around the text are deliberate. Both the field and the request are expected to
    // hold "New duct" without them.
    await assessor.fill('Detail of Work', ' New duct ');
    await assessor.fill('Input cab_dp', 'DP 7');
    await assessor.tap('Locate');
    // Wait for the address before tapping "Next": the request must contain the coordinates
    // together with the address that was looked up.
    await assessor.expectText(/Jalan Kavrena.*Kuala Lumpur/);
    await sendTwice(server, assessor, 'Next', 'PUT qaci/update-checklist-details', async () => {
      await expect(assessor.field('Detail of Work')).toHaveValue('New duct');
      await expect(assessor.field('Checklist')).toHaveValue('type-excavation');
    });
    await assessor.expectPath('/tabs-cm/qa-cm-members');
    // Nobody types the vendor number or the contractor's id. They have to come from the company
    // and the order that were picked in the search lists.
    await expectRequest(server, 'PUT qaci/update-checklist-details', {
      _id,
      checklist_type_name: 'Excavation',
      checklist_type_id: 'type-excavation',
      checklist_project_details: {
        title: 'LOR-2026-4101',
        order_number_category: 'Dalvo',
        vendor_number: '100200',
        work_detail: 'New duct',
        coordinates: {
          lat: 'N 3.139',
          long: 'W 101.6869',
          address: expect.stringContaining('Kuala Lumpur'),
        },
        roll_call: 'No',
        service_category_id: 'service-power',
        mode: 'On Site',
        cab_dp: 'DP 7',
      },
      contractor_id: 'contractor-1',
      assessment_type_id: 'assessment-cable-laying',
    });
  });

  await test.step('the audited team, with a member who has no account', async () => {
    await assessor.find('Auditee Team Leader', 'amin', /^Aminah/);
    // Two letters are one too few for a search, so this attempt must end in a message and send
    // nothing. The query checked below proves it.
    await assessor.fill('Member 1', 'fa');
    await assessor.tap('Search Member 1');
    await assessor.expectToast('Please enter at least 3 letters for name or ic/passport');
    await assessor.find('Member 1', 'far', /^Farid/);
    // The first request came from the search for the team leader, so it is skipped. Had "fa" been
    // sent, it would be second in the list and the comparison with "far" would fail.
    const [, search] = received(server, 'GET user-role-eligibility/eligible-team-leaders');
    // The leader who is already chosen goes along as a filter, so that the same person isn't
    // offered as a member too.
    expect(search.query).toEqual({
      checklist_id: _id,
      ic_passport_name: 'far',
      filter_user_ids: 'person-aminah',
    });
    // Two rows are added, but just the last one is filled in by hand. The request below lists only
    // Farid and Ali, so a row that was left empty must not be sent.
    await assessor.tap('Add member');
    await assessor.tap('Add member');
    await assessor.button('Manually register member').last().click();
    // Typing "Al" in front of "i" checks that the cursor stays put while the field handles each
    // key. If it jumped to the end after the "A", the result would be "Ail" instead of "Ali".
    await assessor.fill('Name', 'i');
    await assessor.field('Name').press('Home');
    await assessor.page.keyboard.type('Al');
    await assessor.find('Verifier', 'gopal', /^Gopal/);
    await expect(assessor.button('Next')).toBeDisabled();
    // Dashes and spaces are dropped, so "a-1 2" becomes "a12". Typing "k-7" at the start then
    // gives "k7a12", which is sent in capitals as "K7A12".
    await assessor.fill('NRIC/Passport No.', 'a-1 2');
    // What is added in the middle stays there.
    await assessor.field('NRIC/Passport No.').press('Home');
    await assessor.page.keyboard.type('k-7');
    await sendTwice(server, assessor, 'Next', 'PUT qaci/update-team-members', async () => {
      await expect(assessor.field('NRIC/Passport No.')).toHaveValue('k7a12');
      await expect(assessor.field('Member 1')).toHaveValue('Farid bin Hassan');
    });
    await assessor.expectPath('/tabs-cm/qa-cm-stop');
    // A member found by search is sent as an id with type 1. One registered by hand has no id, so
    // the name and identity number are sent instead, with type 2.
    await expectRequest(server, 'PUT qaci/update-team-members', {
      _id,
      checklist_team_members: {
        auditee: {
          team_leader_id: 'person-aminah',
          auditee_team_members: [
            { team_member_id: 'person-farid', team_member_type: 1 },
            { full_name: 'ALI', identity_number: 'K7A12', team_member_image_url: '', team_member_type: 2 },
          ],
        },
        qa: {
          assessor_id: 'person-zainab',
          assessor_image_url: '',
          assessor_team_members: [],
          verifier_id: 'person-gopal',
          verifier_image_url: '',
        },
      },
    });
  });

  const SAVE = 'PUT qaci/update-assessment-segment';
  // Builds the segments that a request should contain for the given answers. The photo and the
  // remark belong to the Excavation segment alone. Leave out the remark where none was entered, as
  // for the inspector.
  const found = (answers: Parameters<typeof assessedSegments>[2], remark?: string) =>
    assessedSegments(server, 'type-excavation', answers, { Excavation: { image_urls: [aPhoto], remark } });

  await test.step('the assessment', async () => {
    await assessor.tap('Next');
    await assessor.expectPath('/tabs-cm/qa-cm-assess');
    // Passing the stop page with "Next" while work is running must not send an order of any kind.
    expect(received(server, 'PUT qaci/update-stop-work')).toHaveLength(0);
    // The buttons and the requests use different words: "C" is sent as "Yes" and "NC" as "No".
    await assessor.answer('Walkways are free', 'C');
    await assessor.unfold('2 Excavation');
    await assessor.answer(TRENCH, 'NC');
    await expect(assessor.segment('2 Excavation')).toContainText('Photo needed');
    await assessor.addEvidence('2 Excavation', 'Camera');
    await assessor.takePhoto();
    await assessor.segment('2 Excavation').getByLabel('Remarks').fill('The north side');
    await assessor.fill('Summary of Findings', 'One trench');
    await sendTwice(server, assessor, 'Save', SAVE, async () => {
      await expect(assessor.field('Summary of Findings')).toHaveValue('One trench');
    });
    await assessor.expectToast('Success');
    // Nothing has changed since the last save, so there is nothing to save again. "Submit" follows
    // from this state.
    await expect(assessor.button('Save')).toBeDisabled();
    await sendTwice(server, assessor, 'Submit', 'PUT qaci/submit-checklist-request', async () => {
      await expect(assessor.segment('2 Excavation')).toContainText('1 of 4 answered');
    });
    await assessor.expectPath('/tabs-cm/qa-cm-landing');
    await expectRequest(server, SAVE, {
      _id,
      checklist_segment: {
        assessment: found({ 'Walkways are free': 'Yes', [TRENCH]: 'No' }, 'The north side'),
        summary_finding: 'One trench',
      },
    });
    await expectRequest(server, 'PUT qaci/submit-checklist-request', { _id });
  });

  await test.step('its verifier returns it, and accepts what was corrected', async () => {
    await assessor.expectNext(number, 'Pending Verification');
    // The verifier has no phone in this test. The change is made in the server's world, and the
    // assessor's list must then show the new status.
    settle(world, checklist, 'returned', { remark: 'Say which barrier' });
    await assessor.expectNext(number, 'Pending Form Update');
    await assessor.openPermit(number);
    await assessor.expectText('Say which barrier');
    await assessor.unfold('2 Excavation');
    await expect(assessor.button('Save')).toBeEnabled();
    await assessor.answer(BARRIERS, 'C');
    await assessor.answer(BARRIERS, 'N/A');
    await expect(assessor.button('Save')).toBeDisabled();
    // The same question gets three answers in a row. Only this last one may reach the server,
    // where it is expected as "No".
    await assessor.answer(BARRIERS, 'NC');
    // "Save" isn't tapped this time. The save request checked below already holds the new answer
    // about barriers, so "Submit" has to save it by itself.
    await assessor.tap('Submit');
    await assessor.expectPath('/tabs-cm/qa-cm-landing');
    await expectRequest(server, SAVE, {
      _id,
      checklist_segment: {
        assessment: found({ 'Walkways are free': 'Yes', [TRENCH]: 'No', [BARRIERS]: 'No' }, 'The north side'),
        summary_finding: 'One trench',
      },
    });
    settle(world, checklist, 'completed');
    await assessor.page.reload();
    await assessor.turnTo('History');
    await assessor.expectText(number);
  });

  await test.step('an inspector finds it by day and division, and checks it', async () => {
    // The Swedish locale writes dates as year-month-day, which suits both the date fields and the
    // parsing below. The time zone matters near midnight: 17:00 UTC on 1 March is already 2 March
    // in Kuala Lumpur.
    const day = new Date(checklist.created_at).toLocaleDateString('sv', { timeZone: 'Asia/Kuala_Lumpur' });
    await inspector.signInToCompliance('daniel', 'Compliance Inspection');
    await inspector.fill('Start Date', day);
    await inspector.fill('End Date', day);
    await inspector.choose('Division', 'Major Projects');
    await inspector.choose('State', 'Johor');
    await inspector.choose('Zone', 'Muar');
    await inspector.tap('Filter');
    await expectRequest(server, 'GET qaci//completed-assessment-list');
    // The day runs from its first to its last millisecond at UTC+8, which makes a span of
    // 86,399,999 ms. Of the division's values only the zone is sent, although the state was chosen
    // as well.
    expect(received(server, 'GET qaci//completed-assessment-list')[0].query).toEqual({
      tenant_id: 'tenant-1',
      from_date_time: String(Date.parse(`${day}T00:00+08:00`)),
      to_date_time: String(Date.parse(`${day}T23:59:59.999+08:00`)),
      division_ids: 'division-projects',
      division_value_ids: 'value-muar',
    });
    await inspector.tick(new RegExp(number));
    await sendTwice(server, inspector, 'Done', 'POST qaci-cart', async () => {
      await expect(inspector.field(new RegExp(number))).toBeChecked();
    });
    await expectRequest(server, 'POST qaci-cart', { checklist_ids: [_id] });
    await expect(inspector.button('Filter')).toBeFocused();
    await inspector.turnTo('Filter QA');
    await inspector.openPermit(number);
    await inspector.expectPath('/tabs-cm/ci-cm-assess');

    await expect(inspector.button('Save')).toBeDisabled();
    await inspector.find('Verifier', 'zainab', /^Zainab/);
    await inspector.unfold('2 Excavation');
    await inspector.answer(TRENCH, 'NC');
    await inspector.addEvidence('2 Excavation', 'Camera');
    await inspector.takePhoto();
    await sendTwice(server, inspector, 'Save', 'PUT qaci/update-inspection-segment', async () => {
      await expect(inspector.segment('2 Excavation')).toContainText('1 of 4 answered');
    });
    await inspector.expectToast('Success');
    await sendTwice(server, inspector, 'Submit', 'PUT qaci/inspect-checklist-request', async () => {
      await expect(inspector.segment('2 Excavation')).toContainText('1 of 4 answered');
    });
    await inspector.expectPath('/tabs-cm/ci-cm-landing');
    // The inspector starts from a blank assessment. Neither the assessor's answers, such as the
    // one about walkways, nor the assessor's summary may turn up in this request.
    await expectRequest(server, 'PUT qaci/update-inspection-segment', {
      _id,
      checklist_segment: { assessment: found({ [TRENCH]: 'No' }), summary_finding: null },
      checklist_team_members: { ci: { verifier_id: 'person-zainab', verifier_image_url: '' } },
    });
    await expectRequest(server, 'PUT qaci/inspect-checklist-request', { _id });
    // The contractor can work on the checklist only after the inspection has been accepted, so
    // this must come before the next step.
    settle(world, checklist, 'accepted');
  });

  await test.step('the contractor submits the rework', async () => {
    const SUBMIT = 'PUT qaci/submit-rework-segment';
    await contractor.signInAs('bala', 'Rework', 'landing-cm');
    await contractor.openPermit(number);
    // The rework lists only what the inspector marked "NC". That is why Excavation is segment 1
    // here and not 2, and why the question about barriers, which only the assessor had marked, is
    // absent.
    await contractor.answer(TRENCH, 'C');
    // An answer alone doesn't complete the rework. The segment requires a photo, so "Submit" has
    // to wait for it.
    await expect(contractor.button('Submit')).toBeDisabled();
    await contractor.addEvidence('1 Excavation', 'Camera');
    await contractor.takePhoto();
    await contractor.segment('1 Excavation').getByLabel('Remarks').fill('Shored');
    await sendTwice(server, contractor, 'Submit', SUBMIT, async () => {
      await expect(contractor.segment('1 Excavation').getByLabel('Remarks')).toHaveValue('Shored');
    });
    await contractor.expectPath('/tabs-cm/rework-cm-landing');
    await contractor.expectText('No checklist yet...');
    const comply = 'Yes';
    // The single answer "C" is sent as "Yes" for both causes of the item, Quality and Safety.
    await expectRequest(server, SUBMIT, {
      _id,
      rework_segment: [
        {
          name: 'Excavation',
          image_required: true,
          item: [
            {
              name: TRENCH,
              cause_code: [
                { category: 'Quality', comply },
                { category: 'Safety', comply },
              ],
            },
          ],
          remark: 'Shored',
          image_urls: [aPhoto],
        },
      ],
    });
  });
});
