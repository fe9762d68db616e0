import { highRiskPermit } from '../permit-server/demo/permits.ts';
import type { Permit } from '../permit-server/permits/permit.ts';
import { aPhoto, expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const SAVE_WORK = 'POST permit/update-work-type-form';
const SAVE_EQUIPMENT = 'POST permit/update-work-type-ppe-form';
const SUBMIT = 'POST permit/create-permit-request';
const CERTIFICATE = 'GET permit/permit-team-members-role-eligibility-check';

const recognised = (object: string) => [expect.objectContaining({ object })];
const more = { image_url: aPhoto, status: true };
const noMachine = { PMA_number: '', expiry_date: '', PMA_image_url: '' };
const nothing = { image_url: '', additional_images: [] };

let draft: Permit;

test.beforeEach(async ({ phone, server }) => {
  draft = highRiskPermit(server.world, 'drafted');
  delete draft.permit_forms.permit_form_work_type_high_risk;
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
});

/** Certifies the equipment in the dialog that a tick has opened. */
async function certify(phone: Phone, button: string): Promise<void> {
  await expect(phone.button(button)).toBeDisabled();
  await phone.tick('Certify by Requestor');
  await phone.tap(button);
}

test('work in all five categories, its equipment and safety measures become a request', async ({
  phone,
  server,
}) => {
  test.slow();
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  await expect(phone.button('Next')).toBeDisabled();

  await phone.tap(/^Work at Height/);
  await phone.tick('Tower');
  await phone.expectText('Please comply with Tower Checklist and Health Declaration');
  await phone.field('Senarai Semakan').click();
  await certify(phone, 'Comply');
  await phone.tick('Health Declaration');
  await phone.photograph('Worker Photo');
  await phone.photograph('Worker Photo');
  await phone.tick('Yes');
  await phone.photograph('Approval Document');
  await phone.photograph('Tower');
  await phone.tick('Scaffold > 2 Frames');
  await phone.tick('Full Body Harness');
  await phone.photograph('Full Body Harness');

  await phone.tap(/^Electrical Work/);
  await phone.tick('High Tension (Dead)');
  await phone.photograph('Safety Shoes');
  await phone.photograph('Safety Spectacle');
  await phone.tap(/^Digging/);
  await phone.tick('Digging > 1.5 meters');
  await expect(phone.field('Digging < 1.5 meters')).toBeDisabled();
  await phone.photograph('Digging & Trenching Photo');

  await phone.tap(/^Hot Work/);
  await phone.tap('Add more Hot Work');
  await phone.fill('Name', ' Thermal lance ');
  await phone.photograph('Add more Hot Work');
  await phone.photograph('All Selected Hot Work Tools');
  await phone.photograph('Portable Fire Extinguisher');

  await phone.tap(/^Machinery/);
  await phone.expectText('No Mobile Crane Operator was found.');
  await phone.tap('Ok');
  await expect(phone.field(/^Mobile Crane$/)).toBeDisabled();
  await phone.tick('Skylift');
  await phone.fill('PMA No.', 'PMA-77');
  await phone.photograph('PMA Image: Skylift');
  await phone.fill('Expiry Date', '2027-05-31');

  server.rehearsal.refuse(SAVE_WORK, 'The draft is locked');
  await phone.tap('Next');
  await phone.expectToast('The draft is locked');
  await phone.tap('Next');
  await phone.expectPath('/hrpermit/equipment');
  await expectRequest(server, SAVE_WORK, {
    _id: draft._id,
    permit_forms: {
      permit_form_work_type_high_risk: {
        form_segment_work_at_height: {
          tower_selected: true,
          cable_gantry_selected: false,
          flat_rooftop_selected: false,
          vertical_ladder_selected: false,
          abseilling_work_selected: false,
          cable_racking_selected: false,
          parameter_deck_selected: false,
          scaffold_two_plus_frame_selected: true,
          fullbody_harness_image_url: aPhoto,
          subsegment_tower: {
            checklist_of_tower_work: true,
            declaration_of_health: true,
            climber_face_images: [more, more],
            tower_perimeter_image_url: aPhoto,
            nearby_highpower_UHF_VHF_antenna: true,
            KQ_broadcast_media_approval_document_image_url: aPhoto,
          },
        },
        form_segment_electrical_work: {
          electrical_rubber_glove_class_1_image_url: '',
          electrical_rubber_glove_class_2_image_url: '',
          electrical_insulated_safety_shoes_image_url: aPhoto,
          electrical_insulated_safety_shoes_image_recognition: recognised('safety_boot'),
          safety_glasses_image_url: aPhoto,
          arc_flash_suit_image_url: '',
          line_hood_image_url: '',
          high_voltage_stick_image_url: '',
          subsegment_system_type: { HV_live: false, HV_dead: true, LV_live: false, LV_dead: false },
        },
        form_segment_digging_trenching: {
          digging_less_one_and_half_meter_selected: false,
          digging_more_one_and_half_meter_selected: true,
          digging_more_one_and_half_meter_image_url: aPhoto,
          unstable_pace_structure_selected: false,
          unstable_pace_structure_image_url: '',
        },
        form_segment_hot_work: {
          welding_selected: false,
          grinding_selected: false,
          oxy_acetylyne_cuting_selected: false,
          heat_shrink_selected: false,
          torch_of_membrane_selected: false,
          brazing_selected: false,
          exhothermic_selected: false,
          sub_segment_others: [{ name: 'Thermal lance', ...more }],
          hot_work_tools_image_url: aPhoto,
          portable_fire_extinguisher_image_url: aPhoto,
          portable_fire_extinguisher_image_recognition: recognised('fire_extinguisher'),
        },
        form_segment_machinery: {
          mobile_crane_selected: false,
          skylift_crane_selected: true,
          lorry_crane_selected: false,
          gondola_selected: false,
          electric_hoist_selected: false,
          scissor_lifter_selected: false,
          backhoe_excavator_selected: false,
          subsegment_mobile_crane: noMachine,
          subsegment_skylift: {
            PMA_number: 'PMA-77',
            expiry_date: Date.parse('2027-05-31T00:00+08:00'),
            PMA_image_url: aPhoto,
          },
          subsegment_lorry_crane: noMachine,
          subsegment_gondola: noMachine,
          subsegment_electric_hoist: noMachine,
          sub_segment_others: [],
        },
      },
    },
  });

  await expect(phone.button('Next')).toBeDisabled();
  await phone.tick('Head PPE');
  await phone.photograph('Head Protection');
  for (let count = 1; count <= 3; count++) {
    await phone.tap('Add more photo: Head Protection');
    await phone.takePhoto();
    await expect(phone.button(`See photo ${count}: Head Protection`)).toBeVisible();
  }
  await phone.expectText('Sorry, you have already reached the limit for adding Head PPE.');
  await phone.tap('Next');

  await phone.tick('Ladder Safety Declaration');
  await phone.tick('Traffic Control from the front');
  await phone.photograph('Traffic Cone');
  await phone.tap('Submit Permit');
  await phone.expectToast('No Ladder Safety Declaration.');
  await phone.tick('Comply');
  await phone.field('SSKA Confirmation').click();
  await certify(phone, 'Agree');
  await phone.expectText('Agreed at');

  server.rehearsal.refuse(SAVE_EQUIPMENT, 'Try again later');
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${draft.number} was failed to be submitted!!! Try again later`);
  server.rehearsal.refuse(SUBMIT, 'The supervisor has left');
  await phone.tap('Submit Permit');
  await phone.expectToast('The supervisor has left');
  server.rehearsal.lose(SUBMIT);
  await phone.tap('Submit Permit');
  await phone.expectPath('/requester');
  await phone.expectToast(`Permit No.${draft.number} was submitted successfully.`);
  expect(draft.status).toBe('CREATED');
  expect(received(server, SAVE_EQUIPMENT)).toHaveLength(2);
  await expectRequest(server, SAVE_EQUIPMENT, {
    _id: draft._id,
    permit_forms: {
      permit_form_work_type_high_risk: {
        form_segment_PPE: {
          subsegment_respiratory_protection: nothing,
          subsegment_hand_protection: nothing,
          subsegment_head_protection: {
            image_url: aPhoto,
            image_recognition: recognised('safety_helmet'),
            additional_images: [more, more, more],
          },
          subsegment_foot_protection: { ...nothing, image_recognition: [] },
          subsegment_face_protection: nothing,
          subsegment_reflective_vest: nothing,
          subsegment_additional_ppe: [],
        },
        form_segment_safety_measures: {
          declaration_of_ladder_is_secure: true,
          subsegment_spot_flood_light: nothing,
          subsegment_ventilator: nothing,
          subsegment_fire_extinguisher: { ...nothing, image_recognition: [] },
          subsegment_traffic_control_front: {
            image_url: aPhoto,
            image_recognition: recognised('traffic_cone'),
            additional_images: [],
          },
          subsegment_traffic_control_middle: { ...nothing, image_recognition: [] },
          subsegment_traffic_control_back: { ...nothing, image_recognition: [] },
          subsegment_additional_safety_measures: [],
        },
        form_segment_miscellaneous: { SSKA_approve_date: expect.any(Number) },
      },
    },
  });
});

test('"Next" leads to what is missing, and a page dropped at its camera comes back as it was', async ({
  phone,
  server,
}) => {
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  await phone.tap(/^Work at Height/);
  await phone.tick('Tower');
  await phone.field('Senarai Semakan').click();
  await phone.tick('Certify by Requestor');
  await phone.tap('Cancel');
  await expect(phone.field('Senarai Semakan')).not.toBeChecked();
  await phone.field('Tower').uncheck();
  await phone.tick('Flat Rooftop');
  await phone.tap(/^Work at Height/);

  await phone.tap(/^Hot Work/);
  await phone.tick('Brazing');
  await phone.tap(/^Hot Work.*2 photos needed/);
  await phone.expectText('3 photos needed');
  await phone.tap('Next');
  await phone.expectToast(/of Hot Work Selected Tools.*in Hot Work segment tab/);
  const tools = phone.button('Take photo: All Selected Hot Work Tools');
  await expect(tools).toBeInViewport({ ratio: 1 });
  expect(received(server, SAVE_WORK)).toHaveLength(0);

  await phone.tap('Add more Hot Work');
  await phone.fill('Name', 'Thermal lance');
  await phone.tap('Take photo: Add more Hot Work');
  await expect(phone.page.locator('pwa-camera')).toHaveCount(1);
  await phone.page.reload();
  await expect(phone.field('Brazing')).toBeChecked();
  await expect(phone.field('Name')).toHaveValue('Thermal lance');
  await phone.photograph('Add more Hot Work');
  await expect(phone.field('Thermal lance')).toBeChecked();
});

test('without its certificate in the team, work is locked; a question that failed is asked again', async ({
  phone,
  server,
}) => {
  draft.permit_forms.permit_form_team_members!.field_team_members = [];
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  server.rehearsal.refuse(CERTIFICATE, 'Too busy');
  server.rehearsal.refuse(CERTIFICATE, 'Too busy');
  await phone.tap(/^Work at Height/);
  await phone.expectToast('Too busy');
  await phone.tick('Scaffold > 2 Frames');
  await phone.tap(/^Work at Height/);

  await phone.tap(/^Work at Height/);
  await phone.expectText('Tower & Scaffold Certificate');
  await phone.tap('Ok');
  await expect(phone.field('Scaffold > 2 Frames')).not.toBeChecked();
  await expect(phone.field('Scaffold > 2 Frames')).toBeDisabled();
  await expect(phone.field('Tower (')).toBeDisabled();
  await phone.expectText('Nobody in the team holds the certificate');
  await phone.tap(/^Work at Height/);
  await phone.tap(/^Work at Height/);
  await phone.tick('Cable Gantry');
  expect(received(server, CERTIFICATE)).toHaveLength(4);
});
