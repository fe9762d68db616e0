/*
 * Takes permits and a change request through their whole course by sending the same requests as
 * the people involved. After each step, `walk` compares the record's status and the active list of
 * every role with one line of a table, so the tables double as a description of the workflow. The
 * later tests cover deletion and requests that come at the wrong time or from the wrong person.
 * All tests share `server`, which is started anew before each one and must be running before
 * anyone signs in.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type PermitServer, startPermitServer } from '../server.ts';
import { type TestClient, signedIn } from '../test-client.ts';
import { changeRequest, confinedSpacePermit, highRiskPermit } from '../demo/permits.ts';
import type { readChangeRow } from './record.ts';

let server: PermitServer;
beforeEach(async () => void (server = await startPermitServer()));
afterEach(() => server.stop());

/**
 * Performs the step at the start of each line, then compares the permit's status and what each role reads in its active list.
 * An asterisk marks the roles that have to act.
 */
async function walk(
  id: string,
  people: Record<string, TestClient>,
  steps: Record<string, [role: string, call: string, sent?: object]>,
  table: string,
) {
  // The first line of the table holds the headings and is skipped. They serve the reader only:
  // cells are matched to roles by position, so the columns must follow the order of the keys in
  // `people`.
  const [, ...lines] = table.trim().split('\n');
  for (const line of lines) {
    // A line `submits it | SUBMITTED | pending PI approval | …` gives the step's name, then the
    // status, then one cell for each role. An empty cell stands for a role with no row in its
    // list. The closing `|` of a line is needed when the last role has none, because it produces
    // that last empty cell.
    const [name, ...expected] = line.split('|').map((cell) => cell.trim());
    // Steps are found by name, so a table can repeat one, such as submitting again after a
    // rejection, and the same request is sent again.
    const [role, call, sent] = steps[name];
    // Steps run strictly one after another, since each depends on the state that the previous one
    // left. The name is passed as the message, so a failure tells which step it was.
    expect(await people[role](`POST permit/${call}`, { _id: id, ...sent }), name).toMatchObject({
      status: true,
    });
    const { permits, changes } = server.world;
    // The status comes from the world and not from a list, because a finished permit may be in
    // nobody's active list, as in the last line of the tables that end one. The id may belong to a
    // permit or to a change request.
    const record = [...permits, ...changes].find(({ _id }) => _id === id)!;
    // Ids of confined-space permits start with `cs`. Their drafts are excluded from the query,
    // which is why the DRAFT lines of that table are empty. High-risk drafts are included, and
    // change requests are read through the same type 2 list.
    const type = id.startsWith('cs') ? '1&exclude_permit_status=DRAFT' : '2';
    // The lists are only read here, so all roles can ask at once. `Promise.all` returns the
    // answers in the order of `people`, whichever arrives first.
    const seen = Object.values(people).map(async (person) => {
      const list = `permit/role-assignment/get-active-permit-list?permit_type=${type}`;
      const { data: rows } = await person<Partial<ReturnType<typeof readChangeRow>>[]>(`GET ${list}`);
      // The row of a change request also carries the id of its permit. Comparing the change's id
      // first keeps such a row from being mistaken for the row of the permit itself.
      const row = rows.find((row) => (row.permit_change_id ?? row.permit_id) === id);
      return row ? `${row.role_action}${row.in_app_action_needed ? '*' : ''}` : '';
    });
    // The status and all cells are compared as one array, so a failure shows the whole line and
    // not just the first difference.
    expect([record.status, ...(await Promise.all(seen))], name).toEqual(expected);
  }
}

test('takes a confined-space permit from draft to acknowledged completion', async () => {
  // The order of these keys is the order of the role columns in the table below.
  const people = {
    ES: await signedIn(server, 'aminah', '1:ES'),
    AGT: await signedIn(server, 'farid', '1:AGT'),
    SP: await signedIn(server, 'siti', '1:SP'),
    AE: await signedIn(server, 'kumar', '1:AE'),
    PI: await signedIn(server, 'noraini', '1:PI'),
  };
  const { data: permit } = await people.ES<{ _id: string }>('POST /permit', { permit_type: 1 });
  // Each update sends a single section of the forms, so sections filled in earlier have to survive
  // it. The same holds within the work section, where ES, AGT, SP and AE each send only their own
  // segment.
  const form = (section: string, content: object) => ({ permit_forms: { [section]: content } });
  const work = (part: object) => form('permit_form_work_type_confined_space', part);
  // The team names the same people who are signed in above. A role's list would stay empty if its
  // holder were someone else.
  const team = {
    es_id: 'person-aminah',
    agt_id: 'person-farid',
    sp_id: 'person-siti',
    ae_team_members: [{ ae_id: 'person-kumar' }],
    pi_id: '',
    field_team_members: [],
  };
  const issuer = { division_id: 'division-1', division_values: [], permit_issuer_id: 'person-noraini' };
  const health = [{ ae_id: 'person-kumar', is_healthy: true }];

  // AGT, SP and AE complete their parts in turn, and only after the last of them does ES have to
  // review. The PI has no row until the permit is submitted. A rejection must be acknowledged
  // before ES can submit again. Closing leaves a row for the PI alone, and acknowledging removes
  // that too while the status stays CLOSED. Calls that begin with a slash make `walk` ask for
  // `permit//review-permit-request`, which must be answered as well.
  await walk(
    permit._id,
    people,
    // prettier-ignore
    {
      'chooses the state': ['ES', 'administrative-division-selection', { administrative_division_id: 'state-perak' }],
      'chooses the team': ['ES', 'update-team-members-form', form('permit_form_team_members', team)],
      'chooses the issuer': ['ES', 'update-permit-issuer-form', form('permit_form_permit_issuer', issuer)],
      'declares hot work': ['ES', 'update-work-type-form', work({ form_segment_es: { welding_selected: true } })],
      'requests the permit': ['ES', 'create-permit-request'],
      'measures the gas': ['AGT', 'update-work-type-form', work({ form_segment_agt: { first_intake_oxygen: 20.9 } })],
      'records the tools': ['SP', 'update-work-type-form', work({ form_segment_sp: { input_rajah: 'sign-1' } })],
      'declares own health': ['AE', 'update-work-type-form', work({ form_segment_ae: health })],
      'submits it': ['ES', '/review-permit-request', { review_result: true }],
      'rejects it': ['PI', '/evaluate-permit-request', { evaluation_result: false, evaluate_comment: 'No barrier' }],
      'takes it back': ['ES', 'acknowledge-permit-reject'],
      'approves it': ['PI', '/evaluate-permit-request', { evaluation_result: true, evaluate_comment: '' }],
      'accepts it': ['ES', 'accept-permit-request'],
      'goes in': ['AE', 'update-ae-entry-time'],
      'records the exit': ['ES', 'update-ae-exit-time', { ae_id: 'person-kumar' }],
      'closes it': ['ES', 'close-permit', { permit_site_image_url: '/closed.jpg' }],
      'acknowledges the end': ['PI', 'acknowledge-permit-complete', { acknowledge_permit_complete_comment: '' }],
    },
    `
      step                 | status    | ES                     | AGT                  | SP                   | AE                            | PI
      chooses the state    | DRAFT     |                        |                      |                      |                               |
      chooses the team     | DRAFT     |                        |                      |                      |                               |
      chooses the issuer   | DRAFT     |                        |                      |                      |                               |
      declares hot work    | DRAFT     |                        |                      |                      |                               |
      requests the permit  | CREATED   | to complete form       | to complete form*    | to complete form*    | to complete form*             |
      measures the gas     | CREATED   | to complete form       | form completed       | to complete form*    | to complete form*             |
      records the tools    | CREATED   | to complete form       | form completed       | form completed       | to complete form*             |
      declares own health  | CREATED   | review and submit*     | form completed       | form completed       | form completed                |
      submits it           | SUBMITTED | pending PI approval    | pending PI approval  | pending PI approval  | pending PI approval           | approve or reject*
      rejects it           | REJECTED  | acknowledge rejection* | pending resubmission | pending resubmission | pending resubmission          |
      takes it back        | REJECTED  | review and resubmit*   | pending resubmission | pending resubmission | pending resubmission          |
      submits it           | SUBMITTED | pending PI approval    | pending PI approval  | pending PI approval  | pending PI approval           | approve or reject*
      approves it          | APPROVED  | pending ES acceptance* | pending acceptance   | pending acceptance   | pending acceptance            | pending acceptance
      accepts it           | ACCEPTED  | start work and close*  | work in progress     | work in progress     | declare entry and start work* |
      goes in              | ACCEPTED  | start work and close*  | work in progress     | work in progress     | work in progress              |
      records the exit     | ACCEPTED  | start work and close*  | work in progress     | work in progress     | exited                        |
      closes it            | CLOSED    |                        |                      |                      |                               | acknowledge completion*
      acknowledges the end | CLOSED    |                        |                      |                      |                               |
    `,
  );
});

test('takes a high-risk permit and a change request from draft to completion', async () => {
  const people = {
    REQUESTER: await signedIn(server, 'hafiz', '2:REQUESTER'),
    SUPERVISOR: await signedIn(server, 'ismail', '2:SUPERVISOR'),
    PI: await signedIn(server, 'noraini', '2:PI'),
  };
  const { data: permit } = await people.REQUESTER<{ _id: string }>('POST permit', { permit_type: 2 });
  const form = (section: string, content: object) => ({ permit_forms: { [section]: content } });
  // Kumar is the only registered member at first. The change request further down replaces him,
  // and the record read afterwards shows it.
  const team = {
    requester_id: 'person-hafiz',
    supervisor_id: 'person-ismail',
    field_team_members: [{ team_member_type: 1, team_member_id: 'person-kumar' }],
  };
  const issuer = { division_id: 'division-1', division_values: [], permit_issuer_id: 'person-noraini' };
  const project = form('permit_form_project_details', { administrative_division_id: 'state-perak' });
  const work = form('permit_form_work_type_high_risk', { form_segment_hot_work: { welding_selected: true } });
  // Sent separately from the chosen work, though both belong to the same section. During a
  // correction this is the request that returns the permit to the supervisor: after `chooses the
  // work` it is still with the requester.
  const equipment = form('permit_form_work_type_high_risk', { form_segment_PPE: {} });

  // prettier-ignore
  const steps: Parameters<typeof walk>[2] = {
    'names the project': ['REQUESTER', 'update-project-details-form', project],
    'chooses the team': ['REQUESTER', 'update-team-members-form', form('permit_form_team_members', team)],
    'chooses the issuer': ['REQUESTER', 'update-permit-issuer-form', form('permit_form_permit_issuer', issuer)],
    'chooses the work': ['REQUESTER', 'update-work-type-form', work],
    'shows the equipment': ['REQUESTER', 'update-work-type-ppe-form', equipment],
    'requests the permit': ['REQUESTER', 'create-permit-request'],
    'refuses to submit it': ['SUPERVISOR', 'review-permit-request', { review_result: false, review_comment: 'No vest' }],
    'submits it': ['SUPERVISOR', 'review-permit-request', { review_result: true, review_comment: '-' }],
    'rejects it': ['PI', 'evaluate-permit-request', { evaluation_result: false, evaluate_comment: 'Too windy' }],
    'approves it': ['PI', 'evaluate-permit-request', { evaluation_result: true, evaluate_comment: '-' }],
    'terminates it': ['SUPERVISOR', 'terminate-permit', { terminate_comment: 'Rain', permit_site_image_url: '/site.jpg' }],
    'acknowledges the end': ['PI', 'acknowledge-permit-complete', { acknowledge_permit_complete_comment: '' }],
  };
  // A refusal by the supervisor leaves the status at CREATED, whereas one by the PI sets REJECTED.
  // In both cases the requester has to correct the permit and the supervisor reviews it again. The
  // table stops at APPROVED, and the two steps that end the permit are used in the last walk,
  // after the change request.
  await walk(
    permit._id,
    people,
    steps,
    `
      step                 | status    | REQUESTER                 | SUPERVISOR            | PI
      names the project    | DRAFT     | pending form completion*  |                       |
      chooses the team     | DRAFT     | pending form completion*  |                       |
      chooses the issuer   | DRAFT     | pending form completion*  |                       |
      chooses the work     | DRAFT     | pending form completion*  |                       |
      shows the equipment  | DRAFT     | pending form completion*  |                       |
      requests the permit  | CREATED   | pending supervisor review | review and submit*    |
      refuses to submit it | CREATED   | correct the permit*       | pending form completion |
      chooses the work     | CREATED   | correct the permit*       | pending form completion |
      shows the equipment  | CREATED   | pending supervisor review | review and resubmit*  |
      submits it           | SUBMITTED | pending PI approval       | pending PI approval   | approve or reject*
      rejects it           | REJECTED  | correct the permit*       | pending ammendment    |
      shows the equipment  | REJECTED  | pending supervisor review | review and resubmit*  |
      submits it           | SUBMITTED | pending PI approval       | pending PI approval   | approve or reject*
      approves it          | APPROVED  | work in progress          | start work and close* | work in progress
    `,
  );

  // The change is drafted while its permit is APPROVED and work is in progress.
  const { data: change } = await people.REQUESTER<{ _id: string }>(
    'POST permit/permit-change/draft-permit-change-request',
    { permit_id: permit._id, permit_change_title: ' Permit no. 1 Modification' },
  );
  // prettier-ignore
  const members = [
    { permit_change_form_type: 1, team_member_type: 1, team_member_id: 'person-devi', team_member_image_url: '/devi.jpg' },
    { permit_change_form_type: 2, team_member_type: 1, team_member_id: 'person-kumar' },
  ];
  // The same helper follows the change request, this time by the id of the change. It passes
  // through requester, supervisor and PI like the permit did, and after approval it disappears
  // from all three lists.
  await walk(
    change._id,
    people,
    // prettier-ignore
    {
      'changes the team': ['REQUESTER', 'permit-change/update-permit-change-request', { permit_change_forms: members }],
      'requests the change': ['REQUESTER', 'permit-change/create-permit-change-request'],
      'submits it': ['SUPERVISOR', 'permit-change/review-permit-change-request', { review_change_result: true, review_comment: '-' }],
      'approves it': ['PI', 'permit-change/evaluate-permit-change-request', { evaluate_change_result: true, evaluate_comment: '-' }],
    },
    `
      step                | status    | REQUESTER                 | SUPERVISOR             | PI
      changes the team    | DRAFT     | pending form completion*  |                        |
      requests the change | CREATED   | pending supervisor review | review change request* |
      submits it          | SUBMITTED | pending PI approval       | pending PI approval    | approve or reject*
      approves it         | APPROVED  |                           |                        |
    `,
  );
  const { data: record } = await people.PI<{ registered_team_members: { _id: string }[] }>(
    `GET permit/${permit._id}`,
  );
  // The change listed Devi with form type 1 and Kumar with form type 2. Approval has to apply both
  // entries to the permit, adding her and removing him.
  expect(record.registered_team_members.map(({ _id }) => _id)).toEqual(['person-devi']);
  // Comments accumulate in the order they were made: one refusal and two submissions by the
  // supervisor, one rejection and one approval by the PI. Array lengths must match, so the
  // comments on the change request may not be mixed in with those of its permit.
  expect(await people.PI(`GET permit/permit-summary/${permit._id}`)).toMatchObject({
    data: { review_comment: ['No vest', '-', '-'], evaluate_comment: ['Too windy', '-'] },
  });

  const running = server.world.permits.find(({ _id }) => _id === permit._id)!;
  // Places a submitted change directly in the world, without walking through its steps, so that
  // one is still awaiting a decision when the permit ends.
  const undecided = changeRequest(server.world, running, 'submitted');
  // Termination leaves only the PI with something to do. Acknowledging it empties that list too,
  // but the status remains TERMINATED.
  await walk(
    permit._id,
    people,
    steps,
    `
      step                 | status     | REQUESTER | SUPERVISOR | PI
      terminates it        | TERMINATED |           |            | acknowledge completion*
      acknowledges the end | TERMINATED |           |            |
    `,
  );
  // No request named this change, so its new status can only follow from the end of its permit.
  expect(undecided.status, 'a change to a permit that has ended').toBe('CANCELLED');
});

test('deletes a draft, but not a requested permit', async () => {
  const hafiz = await signedIn(server, 'hafiz', '2:REQUESTER');
  const draft = highRiskPermit(server.world, 'drafted');
  const requested = highRiskPermit(server.world, 'requested');
  expect(await hafiz(`DELETE permit/${draft._id}`)).toMatchObject({ status: true });
  expect(await hafiz(`DELETE permit/${requested._id}`)).toMatchObject({ status: false });
  // `toContain` compares objects by identity, so these two lines look for the very permits that
  // were created above, whatever the answers said.
  expect(server.world.permits).not.toContain(draft);
  expect(server.world.permits).toContain(requested);
});

/**
 * Taken from the signature of the demo function, so a table row naming an unknown moment is a type
 * error.
 */
type Moment = Parameters<typeof confinedSpacePermit>[1];
// The rows cover steps repeated after they were done, such as a second entry or exit, and steps
// taken too early, such as a review before the other roles have completed their forms or an entry
// before ES has accepted. In one row Hassan signs in as PI, though the demo permit names Noraini
// as its issuer. The `%s` marks in the title take the first four values of a row in order.
test.each<[Moment, username: string, role: string, call: string, sent?: object]>([
  ['accepted', 'aminah', '1:ES', 'accept-permit-request'],
  ['requested', 'aminah', '1:ES', 'review-permit-request', { review_result: true }],
  ['requested', 'aminah', '1:ES', 'update-team-members-form', { permit_forms: {} }],
  ['submitted', 'farid', '1:AGT', 'update-work-type-form', { permit_forms: {} }],
  ['submitted', 'hassan', '1:PI', 'evaluate-permit-request', { evaluation_result: true }],
  ['approved', 'noraini', '1:PI', 'evaluate-permit-request', { evaluation_result: false }],
  ['approved', 'kumar', '1:AE', 'update-ae-entry-time'],
  ['entered', 'kumar', '1:AE', 'update-ae-entry-time'],
  ['left', 'aminah', '1:ES', 'update-ae-exit-time', { ae_id: 'person-kumar' }],
  ['closed', 'aminah', '1:ES', 'cancel-permit-request'],
  ['acknowledged', 'noraini', '1:PI', 'acknowledge-permit-complete'],
])('once a permit is %s, refuses %s as %s the request %s', async (moment, username, role, call, sent) => {
  const permit = confinedSpacePermit(server.world, moment);
  // `permit` is the live object in the world, so a deep copy is needed. Without it the last
  // expectation would compare the permit with itself and always pass.
  const before = structuredClone(permit);
  const person = await signedIn(server, username, role);
  const answer = await person(`POST permit/${call}`, { _id: permit._id, ...sent });
  // The error must contain the permit's number, which distinguishes this refusal from a failure
  // that has nothing to do with the permit, such as an unknown path.
  expect(answer).toMatchObject({ status: false, error: expect.stringContaining(permit.number) });
  // A refused request must leave no trace, so the server has to check everything before it writes
  // to the permit.
  expect(permit).toEqual(before);
});
