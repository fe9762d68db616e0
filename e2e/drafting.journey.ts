import { recognised } from '../permit-server/demo/confined-space-forms.ts';
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import type { Permit } from '../permit-server/permits/permit.ts';
import { MORNING, SAVE_PART, aPhoto, expect, expectRequest, storedPart, test } from './journey.ts';
import type { Phone } from './phone.ts';

const NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

test.beforeEach(async ({ phone, server }) => {
  confinedSpacePermit(server.world, 'requested');
  await phone.signInAs('aminah', 'Entry Supervisor');
});

test('creates a new permit; keeps and resends each step that the server refuses', async ({
  phone,
  server,
}) => {
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
  const next = phone.button('Next');
  const { _id } = server.world.permits.at(-1)!;

  await test.step('the project', async () => {
    const end = phone.page.locator('app-form-end');
    await expect(end).toContainText('Project Category is required');
    await phone.choose('Project Category', 'Other (ZAV / Manual Task)');
    await phone.fill(NUMBER, 'ZAV 17');
    await phone.fill('Number of Confined Space', ' MH-12 ');
    await phone.choose('Working State', 'Selangor');
    await phone.choose('Contract Type', 'Non TP (RUV Evav / RR)');
    await phone.fill(/Supervisor is required/, 'Rahim');
    await phone.fill('Supervisor Mobile Number', '+60');
    await expect(end).toContainText('Supervisor Number is required (Numbers only)');
    await phone.field('Supervisor Mobile Number').fill('');
    await phone.field('Supervisor Mobile Number').pressSequentially('0123456789012');
    await expect(end).toContainText('Supervisor Number is too long');
    await phone.fill('Supervisor Mobile Number', '012345');
    await expect(next).toBeDisabled();
    await phone.tap('Locate');
    await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);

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
          order_number_category: 'Other',
          vendor_number: null,
          project_title: 'ZAV 17',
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
    for (const next of ['es-worktype-add-member', 'select-pi', 'es-worktype']) {
      await phone.copyStep(`/tabs/${next}`);
    }
  });

  await test.step('hot work needs both precautions; it is copied with their photos', async () => {
    await phone.tick('Grinding');
    await phone.tick(/Pemadam Api Mudahalih/);
    await expect(next).toBeDisabled();
    await phone.tap('Copy');
    await expect(phone.field('Welding')).toBeChecked();
    await phone.tap('Next');
  });

  await test.step('the evidence', async () => {
    const create = phone.button('Create');
    await phone.expectText('Recognised - fire extinguisher');
    await phone.photograph('Team Photo');
    await expect(create).toBeDisabled();
    await phone.tap('Allow to proceed');

    server.rehearsal.refuse('POST permit/create-permit-request', 'Try again later');
    await phone.tap('Create');
    await phone.expectToast('Try again later');
    await phone.tap('See photo: Team Photo');
    await phone.tap('Retake');
    await phone.takePhoto();
    await expect(phone.page.getByText('Uploading...')).toHaveCount(0);
    const retaken = [...server.world.files.keys()].at(-1)!;
    await phone.page.reload();
    await phone.expectText('Recorded at:');
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');

    await expectRequest(server, SAVE_PART, {
      _id,
      permit_forms: {
        permit_form_work_type_confined_space: {
          form_segment_es: {
            welding_selected: true,
            oxyacetylene_cutting_selected: false,
            grinding_selected: true,
            heat_shrink_selected: false,
            plumbing_closure_selected: false,
            fire_extinguisher_selected: true,
            face_respirator_selected: true,
            team_image_url: aPhoto,
            face_respirator_image_url: aPhoto,
            fire_extinguisher_image_url: aPhoto,
            fire_extinguisher_image_recognition: recognised('fire_extinguisher'),
            is_agree_hot_work: true,
            agreed_hot_work_at: expect.any(Number),
          },
        },
      },
    });
    expect(storedPart(server.world.permits.at(-1)!, 'es')['team_image_url']).toContain(retaken);
    await expectRequest(server, 'POST permit/create-permit-request', { _id });
    expect(server.world.permits.at(-1)!.status).toBe('CREATED');
  });
});

test('copies an earlier project and removes it again, but keeps the site', async ({ phone, server }) => {
  const copy = phone.button('Copy');
  await phone.tap('New Permit');
  await phone.tap('Locate');
  await phone.fill('Supervisor Mobile Number', '019');

  const message = 'You have no earlier permit to copy from';
  server.rehearsal.refuse('GET permit/duplicate-permit-record', message, { data: { message } });
  await phone.tap('Copy');
  await phone.expectToast(message);
  await expect(copy).not.toBeChecked();
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('019');

  await phone.tap('Copy');
  await expect(copy).toBeChecked();
  await expect(phone.field('Project Category')).toBeDisabled();
  await expect(phone.field(NUMBER)).toHaveValue('LOR-2026-4105');
  await expect(phone.field('Working State')).toHaveValue('state-selangor');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('0123456789');
  await expect(phone.button('Next')).toBeEnabled();

  await phone.page.reload();
  await expect(copy).toBeChecked();
  await expect(phone.field('Project Category')).toBeDisabled();
  await phone.tap('Copy');
  await expect(phone.field('Project Category')).toHaveValue('');
  await expect(phone.field('Working State')).toHaveValue('');
  await expect(phone.field('Supervisor Mobile Number')).toHaveValue('');
  await phone.expectText('N 3.139 / E 101.6869');
});

test.describe('the hot work of a requested permit', () => {
  const KINDS = ['Welding', 'Grinding', /Pemadam Api Mudahalih/, /Half Face Respirator/];

  async function edit(phone: Phone, permit: Permit): Promise<void> {
    await phone.openPermit(permit.number);
    await phone.tap('Edit Permit');
    await phone.expectPath('/tabs/es-worktype?isUpdate=true');
  }

  test('keeps its confirmation and photos; stores only the latest of several new photos', async ({
    phone,
    server,
  }) => {
    const [permit] = server.world.permits;
    const yesterday = server.world.now() - 86_400_000;
    const before = { ...Object.assign(storedPart(permit, 'es'), { agreed_hot_work_at: yesterday }) };
    const photos = server.world.files.size;
    await edit(phone, permit);
    await phone.tap('Next');
    for (let retake = 0; retake < 2; retake++) {
      await phone.tap('See photo: Team Photo');
      await phone.tap('Retake');
      await phone.takePhoto();
    }
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');
    expect(storedPart(permit, 'es')).toEqual({ ...before, team_image_url: aPhoto });
    expect(storedPart(permit, 'es')['team_image_url']).not.toBe(before['team_image_url']);
    await expect.poll(() => server.world.files.size).toBe(photos + 1);
    expect(permit.status).toBe('CREATED');
  });

  test('loses a photo that the user removes, although the permit has reloaded meanwhile', async ({
    phone,
    server,
  }) => {
    const [permit] = server.world.permits;
    await edit(phone, permit);
    await phone.tap('Next');
    await phone.tap('See photo: Team Photo');
    await phone.putAway();
    storedPart(permit, 'es')['grinding_selected'] = false;
    const reload = phone.page.waitForResponse(`**/permit/${permit._id}`);
    await phone.takeOut(30);
    await reload;
    await phone.tap('Remove');
    await expect(phone.button('Take photo: Team Photo')).toBeVisible();
  });

  test('removes its evidence when it is deselected, and asks for confirmation when it is selected again', async ({
    phone,
    server,
  }) => {
    const [permit] = server.world.permits;
    const before = { ...storedPart(permit, 'es') };
    await edit(phone, permit);
    for (const kind of KINDS) await phone.field(kind).uncheck();
    // The user comes back another day.
    await phone.page.clock.setSystemTime(MORNING + 2 * 86_400_000);
    await phone.open('tabs/es-landing');
    await edit(phone, permit);
    await phone.expectToast('You started this correction earlier');
    await phone.tap('Next');
    await expect(phone.button('Take photo: Fire Extinguisher')).toBeDisabled();
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');
    expect(storedPart(permit, 'es')).toEqual({
      ...before,
      welding_selected: false,
      grinding_selected: false,
      fire_extinguisher_selected: false,
      face_respirator_selected: false,
      face_respirator_image_url: '',
      fire_extinguisher_image_url: '',
      fire_extinguisher_image_recognition: null,
      is_agree_hot_work: null,
      agreed_hot_work_at: null,
    });

    await edit(phone, permit);
    await phone.tick('Welding');
    await phone.tap('Tick both precautions');
    await expect(phone.field(/Pemadam Api Mudahalih/)).toBeInViewport();
    for (const kind of KINDS) await phone.tick(kind);
    await phone.tap('Next');
    await phone.photograph('Fire Extinguisher');
    await phone.photograph('Half Face Respirator');
    await expect(phone.button('Create')).toBeDisabled();
    await phone.tap('Allow to proceed');
    await phone.tap('Create');
    await phone.expectPath('/tabs/es-landing');
    expect(storedPart(permit, 'es')).toMatchObject({
      is_agree_hot_work: true,
      agreed_hot_work_at: expect.any(Number),
    });
  });
});
