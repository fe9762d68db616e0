import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { aPhoto, expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';
const STATE = 'POST permit/administrative-division-selection';

/** Everything on the first page but the state. */
async function describeWork(phone: Phone, contract = 'Select Contract'): Promise<void> {
  await phone.choose('Project Category', 'Other (ZAV / Manual Task)');
  await phone.fill(NUMBER, 'ZAV 17');
  await phone.choose('Contract Type', contract);
  await phone.fill(/^\s*Work Location/, 'Mast 7');
  await phone.choose('Work Duration', '8 Hours');
  await phone.tap('Locate');
  await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
}

test('a Requestor says where he works, who supervises, who works and who issues; a refused step stays open', async ({
  phone,
  server,
}) => {
  test.setTimeout(120_000);
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.expectPath('/requester');
  await phone.tap('New Permit');
  await phone.tap('PTW High Risk');
  await phone.expectPath('/hrpermit/project');
  const { _id } = server.world.permits.at(-1)!;
  const saves = {
    project: 'POST permit/update-project-details-form',
    team: 'POST permit/update-team-members-form',
  };
  const issuerSave = 'POST permit/update-permit-issuer-form';
  const refused = async (call: string) => {
    server.rehearsal.refuse(call, 'Not now');
    await phone.tap('Next');
    await phone.expectToast('Not now');
    await phone.tap('Next');
  };

  await test.step('the project', async () => {
    await describeWork(phone);
    await phone.expectText('No state selected. Please select state to proceed ...');
    await phone.choose('Permit Location', 'Selangor');
    await expect(phone.field('Permit Location')).toHaveValue('state-selangor');
    await phone.tap('Take photo: Permission Letter');
    await phone.dropPage();
    await phone.photograph('Permission Letter');
    await refused(saves.project);
    await phone.expectPath('/hrpermit/team');
    const state = { administrative_division_type: 'STATE', administrative_division_id: 'state-selangor' };
    await expectRequest(server, STATE, { _id, ...state });
    await expectRequest(server, saves.project, {
      _id,
      permit_forms: {
        permit_form_team_member: {},
        permit_form_permit_issuer: {},
        permit_form_work_type_high_risk: {},
        permit_form_project_details: {
          ...state,
          vendor_number: null,
          order_number_category: 'Other',
          project_title: 'ZAV 17',
          project_location: 'Mast 7',
          project_coordinates: {
            lat: '3.139',
            long: '101.6869',
            address: expect.stringContaining('Kuala Lumpur'),
          },
          additional_documents_image_url: { document_image_url: aPhoto },
          additional_input_text: { input_text: 'test input text saja' },
          estimated_working_duration_seconds: 28_800,
        },
      },
    });
  });

  await test.step('the Supervisor must be there; the team may be empty', async () => {
    const pick = async () => {
      await phone.tap('Search Supervisor');
      await phone.tap(/^Ismail/);
      await phone.tap('Open camera');
    };
    server.world.knowsFaces = false;
    await pick();
    await phone.takePhoto();
    await phone.expectToast('Face is not recognized. Please select supervisor again to proceed ...');
    server.world.knowsFaces = true;
    await pick();
    await phone.takePhoto();
    await phone.expectText('Please tick and agree to proceed ...');
    await phone.tick('Work equipment has been inspected');
    await phone.tap('Agree');
    await refused(saves.team);
    await phone.expectPath('/hrpermit/issuer');
    const team = { requester_id: 'person-hafiz', supervisor_id: 'person-ismail', field_team_members: [] };
    await expectRequest(server, saves.team, { _id, permit_forms: { permit_form_team_members: team } });
  });

  await test.step('the issuer', async () => {
    await phone.choose('Division', 'Network Operations');
    await phone.choose('Region', 'North');
    await phone.choose('Permit Issuer', 'Noraini binti Zakaria - noraini');
    await refused(issuerSave);
    await phone.expectPath('/hrpermit/work');
  });
});

test.describe('a state rules the permit out', () => {
  const cases: [who: string, state: string, told: string, leads: string][] = [
    ['suria', 'Sabah', ' Not eligible. This permit cannot be continued.', '/requester'],
    [
      'hafiz',
      'Terengganu',
      'No supervisor listed. This permit cannot be continued. Please contact administrator.',
      '/requester',
    ],
    ['hafiz', 'Selangor', 'Invalid requestor. This permit cannot be continued.', '/landing-hr'],
  ];
  for (const [who, state, told, leads] of cases) {
    test(told.trim(), async ({ phone, server }) => {
      const draft = highRiskPermit(server.world, 'drafted');
      draft.permit_forms = {};
      await phone.signInAs(who, 'Requestor', 'landing-hr');
      await phone.open(`hrpermit?permitId=${draft._id}`);
      if (state === 'Selangor') server.rehearsal.refuse('GET user-role-eligibility/requester-eligible', 'No');
      await phone.choose('Permit Location', state);
      await phone.expectToast(told.trim());
      await phone.expectPath(leads);
      expect(received(server, STATE)).toHaveLength(state === 'Terengganu' ? 1 : 0);
    });
  }
});
