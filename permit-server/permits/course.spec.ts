/*
 * Plays one confined-space permit through the HTTP API, from draft to acknowledgement, with five
 * people signed in. The course is written as a text table: walk performs the step that each line
 * names, then compares the permit's status and what every person sees in the active list. Lines
 * build on the state that earlier ones left, so their order matters. The server is started anew
 * before each test, and its world is also read directly to find the permit.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEMO_PASSWORD } from '../people.ts';
import { type PermitServer, startPermitServer } from '../server.ts';
import type { readRow } from './record.ts';

let server: PermitServer;
// `void` discards the assigned server, so that the hook resolves to nothing; Vitest would run a
// function returned from here as a cleanup.
beforeEach(async () => void (server = await startPermitServer()));
afterEach(() => server.stop());

/** Somebody's phone: `call` is a method and a path. */
type Client = <T>(call: string, body?: object) => Promise<{ status: boolean; data: T; error: string }>;

/**
 * Returns a client that is bound to one person. The client reads `token` at each call, so the same
 * function first signs in with an empty token and later sends the one it received.
 */
async function signedIn(username: string, login_role: string, permit_type: number): Promise<Client> {
  let token = '';
  const client: Client = async (call, body) => {
    // "POST authenticate" becomes the method POST and the path "authenticate". A call without a
    // body is sent without one, as fetch requires for GET.
    const [method, path] = call.split(' ');
    const response = await fetch(`${server.address}/api/v1/${path}`, {
      method,
      headers: { 'authorization-zuvo': `Bearer ${token}`, 'content-type': 'application/json' },
      body: body && JSON.stringify(body),
    });
    // The HTTP status isn't checked here. A caller that cares has to look at `status` in the
    // answer, as walk does.
    return response.json();
  };
  const person = { username, password: DEMO_PASSWORD, login_role, permit_type };
  token = (await client<{ jwt_token: string }>('POST authenticate', person)).data.jwt_token;
  return client;
}

/**
 * `who` is a key of `people`, and `call` is the path after "permit/". Some calls begin with a
 * slash, which gives "permit//evaluate-permit-request"; the test expects these to succeed like the
 * others.
 */
type Step = [who: string, call: string, sent?: object];

/**
 * Does what each line of the table begins with, and compares the rest: the permit's status, then what each role
 * reads in its active list. An asterisk says that it is that role's turn.
 */
async function walk(
  permit_type: number,
  people: Record<string, Client>,
  steps: Record<string, Step>,
  table: string,
) {
  // The header line is dropped unread. The columns therefore get their meaning from the order of
  // the keys in `people`, and both must be changed together.
  const [, ...lines] = table.trim().split('\n');
  for (const line of lines) {
    // Cells are trimmed, so the padding is free, but the bars count. A line that ends in a bar
    // yields an empty last cell, and without that bar `expected` would be one cell short and the
    // comparison would fail.
    const [name, ...expected] = line.split('|').map((cell) => cell.trim());
    // Steps are looked up by name, so one step can occur on several lines, as "submits" does
    // before and after the rejection.
    const [who, call, sent] = steps[name];
    expect(await people[who](`POST permit/${call}`, sent), name).toMatchObject({ status: true });
    // Takes the newest permit, which works as long as the test creates no other one after its own.
    const permit = server.world.permits.at(-1)!;
    // The lists are fetched at the same time, but Promise.all keeps the order of `people`, which
    // the comparison needs.
    const seen = Object.values(people).map(async (person) => {
      // Drafts are excluded by the query, which is why the first three lines of the table expect
      // empty cells for everybody.
      const query = `permit_type=${permit_type}&exclude_permit_status=DRAFT`;
      const list = `permit/role-assignment/get-active-permit-list?${query}`;
      const row = (await person<ReturnType<typeof readRow>[]>(`GET ${list}`)).data.find(
        ({ permit_id }) => permit_id === permit._id,
      );
      // A person whose list lacks the permit gets an empty cell. A row with the action "approve or
      // reject" that needs action reads "approve or reject*".
      return row ? row.role_action + (row.in_app_action_needed ? '*' : '') : '';
    });
    // The step's name is passed as the message, so a failure tells which line of the table broke.
    expect([permit.status, ...(await Promise.all(seen))], name).toEqual(expected);
  }
}

test('a confined-space permit from its draft to its acknowledged end', async () => {
  // The order of these keys is the order of the table's last five columns.
  const people = {
    ES: await signedIn('aminah', 'ES', 1),
    AGT: await signedIn('farid', 'AGT', 1),
    SP: await signedIn('siti', 'SP', 1),
    AE: await signedIn('kumar', 'AE', 1),
    PI: await signedIn('noraini', 'PI', 1),
  };
  const { _id } = (await people.ES<{ _id: string }>('POST /permit', { permit_type: 1 })).data;
  // Each update sends a single section, so the permit is filled in bit by bit over several steps.
  const form = (section: string, content: object) => ({ _id, permit_forms: { [section]: content } });
  const work = (part: object) => form('permit_form_work_type_confined_space', part);
  // These ids have to belong to the people signed in above, since each of them later acts on the
  // permit in the role given here.
  const team = {
    es_id: 'person-aminah',
    agt_id: 'person-farid',
    sp_id: 'person-siti',
    ae_team_members: [{ ae_id: 'person-kumar' }],
    pi_id: '',
    field_team_members: [],
  };
  const issuer = { division_id: 'division-1', division_values: [], permit_issuer_id: 'person-noraini' };
  // The entrants' part is a list with one declaration per person, unlike the single objects of the
  // other roles.
  const healthy = [{ ae_id: 'person-kumar', is_healthy: true }];

  // The gas tester, the stand-by person and the entrant fill in their parts in turn, and the
  // supervisor's asterisk appears only after the last of the three. The rejection is acknowledged
  // before the second submission. The supervisor, not the entrant, records the exit.
  await walk(
    1,
    people,
    {
      'chooses the team': ['ES', 'update-team-members-form', form('permit_form_team_members', team)],
      'chooses the issuer': ['ES', 'update-permit-issuer-form', form('permit_form_permit_issuer', issuer)],
      'declares hot work': [
        'ES',
        'update-work-type-form',
        work({ form_segment_es: { welding_selected: true } }),
      ],
      'requests the permit': ['ES', 'create-permit-request', { _id }],
      'measures the gas': [
        'AGT',
        'update-work-type-form',
        work({ form_segment_agt: { first_intake_oxygen: 20.9 } }),
      ],
      'records the tools': [
        'SP',
        'update-work-type-form',
        work({ form_segment_sp: { input_rajah: 'sign-1' } }),
      ],
      'declares his health': ['AE', 'update-work-type-form', work({ form_segment_ae: healthy })],
      submits: ['ES', '/review-permit-request', { _id, review_result: true }],
      rejects: [
        'PI',
        '/evaluate-permit-request',
        { _id, evaluation_result: false, evaluate_comment: 'No barrier' },
      ],
      'takes it back': ['ES', 'acknowledge-permit-reject', { _id }],
      approves: ['PI', '/evaluate-permit-request', { _id, evaluation_result: true, evaluate_comment: '' }],
      accepts: ['ES', 'accept-permit-request', { _id }],
      enters: ['AE', 'update-ae-entry-time', { _id }],
      'records the exit': ['ES', 'update-ae-exit-time', { _id, ae_id: 'person-kumar' }],
      closes: ['ES', 'close-permit', { _id, permit_site_image_url: '/closed.jpg' }],
      acknowledges: ['PI', 'acknowledge-permit-complete', { _id, acknowledge_permit_complete_comment: '' }],
    },
    `
      then                | status    | ES                     | AGT                   | SP                    | AE                            | PI
      chooses the team    | DRAFT     |                        |                       |                       |                               |
      chooses the issuer  | DRAFT     |                        |                       |                       |                               |
      declares hot work   | DRAFT     |                        |                       |                       |                               |
      requests the permit | CREATED   | to complete form       | to complete form*     | to complete form*     | to complete form*             |
      measures the gas    | CREATED   | to complete form       | form completed        | to complete form*     | to complete form*             |
      records the tools   | CREATED   | to complete form       | form completed        | form completed        | to complete form*             |
      declares his health | CREATED   | review and submit*     | form completed        | form completed        | form completed                |
      submits             | SUBMITTED | pending PI approval    | pending PI approval   | pending PI approval   | pending PI approval           | approve or reject*
      rejects             | REJECTED  | acknowledge rejection* | pending resubmission  | pending resubmission  | pending resubmission          |
      takes it back       | REJECTED  | review and resubmit*   | pending resubmission  | pending resubmission  | pending resubmission          |
      submits             | SUBMITTED | pending PI approval    | pending PI approval   | pending PI approval   | pending PI approval           | approve or reject*
      approves            | APPROVED  | pending ES acceptance* | pending acceptance    | pending acceptance    | pending acceptance            | pending acceptance
      accepts             | ACCEPTED  | start work and close*  | work in progress      | work in progress      | declare entry and start work* |
      enters              | ACCEPTED  | start work and close*  | work in progress      | work in progress      | work in progress              |
      records the exit    | ACCEPTED  | start work and close*  | work in progress      | work in progress      | exited                        |
      closes              | CLOSED    |                        |                       |                       |                               | acknowledge completion*
      acknowledges        | CLOSED    |                        |                       |                       |                               |
    `,
  );
});
