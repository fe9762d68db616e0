import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { expect, expectRequest, test } from './journey.ts';

const NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

test.beforeEach(async ({ phone, server }) => {
  server.world.permits.length = 0;
  confinedSpacePermit(server.world, 'acknowledged', { ago: 24 });
  await phone.signInAs('aminah', 'Entry Supervisor');
});

test('a new permit becomes a request; what is refused on the way is kept and sent again', async ({
  phone,
  server,
}) => {
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  const next = phone.page.getByRole('button', { name: 'Next' });
  const { _id } = server.world.permits.at(-1)!;

  await test.step('the project', async () => {
    await phone.choose('Project Category', 'Order');
    await phone.fill(NUMBER, '7701');
    await phone.tap(`Search ${NUMBER}`);
    await phone.tap('NI-2026-7701');
    await phone.fill('Number of Confined Space', ' MH-12 ');
    await phone.choose('Working State', 'Selangor');
    await phone.choose('Contract Type', 'Non TP (RUV Evav / RR)');
    await phone.fill(/Supervisor is required/, 'Rahim');
    await phone.fill('Supervisor Mobile Number', '+60');
    await phone.expectText('Supervisor Number is required (Numbers only)');
    await phone.fill('Supervisor Mobile Number', '012345');
    await expect(next).toBeDisabled();
    await phone.tap('Locate');
    await expect(phone.field('Address')).toHaveValue(/Kuala Lumpur/);

    server.rehearsal.refuse('POST permit/update-project-details-form', 'The order is closed');
    await phone.tap('Next');
    await phone.expectToast('The order is closed');
    await phone.expectPath('/tabs/es-workitem');
    await phone.tap('Next');
    await phone.expectPath('/tabs/team-member');

    const state = { administrative_division_type: 'STATE', administrative_division_id: 'state-selangor' };
    await expectRequest(server, 'POST permit/administrative-division-selection', { _id, ...state });
    const address = expect.stringContaining('Kuala Lumpur');
    await expectRequest(server, 'POST permit/update-project-details-form', {
      _id,
      permit_forms: {
        permit_form_project_details: {
          ...state,
          order_number_category: 'NI',
          vendor_number: null,
          project_title: 'NI-2026-7701',
          project_number: 'required to add later in next page',
          project_location: address,
          kq_supervisor: 'Rahim',
          kq_contact_number: '012345',
          confined_space_number: 'MH-12',
          project_coordinates: { lat: 3.139, long: 101.6869, address },
        },
      },
      permit_is_TP: false,
    });
  });

  await test.step('the people, as on the earlier permit', async () => {
    for (const path of ['/tabs/team-member', '/tabs/es-worktype-add-member', '/tabs/select-pi']) {
      await phone.expectPath(path);
      await phone.tap('Copy');
      await phone.tap('Next');
    }
  });

  await test.step('hot work needs both precautions', async () => {
    await phone.expectPath('/tabs/es-worktype');
    await phone.tick('Grinding');
    await phone.tick(/Pemadam Api Mudahalih/);
    await expect(next).toBeDisabled();
    await phone.tick(/Half Face Respirator/);
    await phone.tap('Next');
  });

  await test.step('the evidence', async () => {
    const create = phone.page.getByRole('button', { name: 'Create' });
    for (const photo of ['Fire Extinguisher', 'Half Face Respirator', 'Team Photo']) {
      await phone.photograph(photo);
    }
    await phone.expectText('Recognised - fire extinguisher');
    await expect(create).toBeDisabled();
    await phone.tap('Allow to proceed');

    server.rehearsal.refuse('POST permit/create-permit-request', 'Try again later');
    await phone.tap('Create');
    await phone.expectToast('Bad Request');
    await phone.expectText('Recorded at:');
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');

    const photo = expect.stringContaining('/api/files/');
    await expectRequest(server, 'POST permit/update-work-type-form', {
      _id,
      permit_forms: {
        permit_form_work_type_confined_space: {
          form_segment_es: {
            welding_selected: false,
            oxyacetylene_cutting_selected: false,
            grinding_selected: true,
            heat_shrink_selected: false,
            plumbing_closure_selected: false,
            fire_extinguisher_selected: true,
            face_respirator_selected: true,
            team_image_url: photo,
            face_respirator_image_url: photo,
            fire_extinguisher_image_url: photo,
            fire_extinguisher_image_recognition: [
              { object: 'fire_extinguisher', label_confidence: 'Recognised', confidence: 0.95 },
            ],
            is_agree_hot_work: true,
            agreed_hot_work_at: expect.any(Number),
          },
        },
      },
    });
    await expectRequest(server, 'POST permit/create-permit-request', { _id });
    expect(server.world.permits.at(-1)!.status).toBe('CREATED');
  });
});
