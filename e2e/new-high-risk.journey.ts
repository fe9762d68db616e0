/*
 * Leads a Requestor through the steps of a new high-risk permit: project, team, issuer, work and
 * equipment, up to its submission. The first test fills in five categories of work and has the
 * server refuse requests on the way. The second goes near high voltage, where the issuer's face is
 * checked too and declarations expire after days. The last ones open drafts in states where the
 * permit has to end. The tests act through `phone`, use `rehearsal` to set the demo server's next
 * answers, and compare the requests that it received. The steps within a test share one draft, so
 * they depend on their order.
 */
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { MORNING, aPhoto, expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

/**
 * Sent when a state is chosen, ahead of the project's own form. The last tests count it to see how
 * far the client went.
 */
const STATE = 'POST permit/administrative-division-selection';

const SAVE_WORK = 'POST permit/update-work-type-form';
const SAVE_EQUIPMENT = 'POST permit/update-work-type-ppe-form';
const SUBMIT = 'POST permit/create-permit-request';
/**
 * Asked when a category is opened and again at "Next", so an answer prepared for one of them
 * doesn't cover the other.
 */
const IS_CERTIFIED = 'GET permit/permit-team-members-role-eligibility-check';

/**
 * The client sends on what the image recognition found in a photo; other fields beside `object`
 * don't matter here.
 */
const recognised = (object: string) => [expect.objectContaining({ object })];
const more = { image_url: aPhoto, status: true };
/**
 * Fields of an unticked machine are sent as empty strings, not left out.
 */
const noMachine = { PMA_number: '', expiry_date: '', PMA_image_url: '' };
const nothing = { image_url: '', additional_images: [] };

/** Certifies the equipment in the dialog that opens when it is ticked. */
async function certify(phone: Phone, button: string): Promise<void> {
  // Without this check, a button that ignored the declaration would go unnoticed, since the tick
  // comes before the tap.
  await expect(phone.button(button)).toBeDisabled();
  await phone.tick('Certify by Requestor');
  await phone.tap(button);
}

test('requests work in all five categories; stays on a step that the server refuses', async ({
  phone,
  server,
}) => {
  test.setTimeout(240_000);
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.expectPath('/requester');
  await phone.tap('New Permit');
  await phone.tap('PTW High Risk');
  await phone.expectPath('/hrpermit/project');
  // The server has created the draft by now. This is its own object, not a copy, so its `status`
  // at the end of the test is current.
  const draft = server.world.permits.at(-1)!;
  const { _id } = draft;
  const saves = {
    project: 'POST permit/update-project-details-form',
    team: 'POST permit/update-team-members-form',
  };
  const issuerSave = 'POST permit/update-permit-issuer-form';
  // Lets one request fail, then taps again. The step must stay open with its entries, because the
  // second tap sends them without any being filled in anew.
  const refused = async (call: string) => {
    server.rehearsal.refuse(call, 'Not now');
    await phone.tap('Next');
    await phone.expectToast('Not now');
    await phone.tap('Next');
  };

  await test.step('the project', async () => {
    await expect(phone.page.locator('app-form-end')).toContainText('Project Category is required');
    await phone.describeWork();
    await phone.expectText('No state selected. Please select state to proceed ...');
    await phone.choose('Permit Location', 'Selangor');
    // The list shows names, but the field's value is the state's id, which is also what the
    // requests carry.
    await expect(phone.field('Permit Location')).toHaveValue('state-selangor');
    await phone.tap('Take photo: Permission Letter');
    // The page goes away while the camera is open. The title, the place and the state from before
    // must still be in the request below.
    await phone.dropPage();
    await phone.photograph('Permission Letter');
    await refused(saves.project);
    await phone.expectPath('/hrpermit/team');
    const state = { administrative_division_type: 'STATE', administrative_division_id: 'state-selangor' };
    await expectRequest(server, STATE, { _id, ...state });
    // Coordinates go out as text, and the duration in seconds: 8 hours x 3600 = 28,800.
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

  await test.step('the Supervisor, who must be there, and the team', async () => {
    await phone.tap('Search Supervisor');
    await phone.tap(/^Ismail/);
    server.world.knowsFaces = false;
    await phone.tap('Open camera');
    await phone.takePhoto();
    await phone.expectToast('Face is not recognized. Please select supervisor again to proceed ...');
    server.world.knowsFaces = true;
    // No new search is needed here: the Supervisor is still selected after the failed attempt.
    await phone.tap('Open camera');
    await phone.takePhoto();
    for (const [number, name] of [
      ['804101-14-5004', 'Jamal bin Idris'],
      ['807101-14-5007', 'Lina binti Omar'],
    ]) {
      await phone.fill('Search NRIC/Passport No.', number);
      await phone.tap('Search members');
      await phone.photograph(name);
    }
    await phone.expectText('Please tick and agree to proceed ...');
    await phone.tick('Work equipment has been inspected');
    await phone.tap('Agree');
    await refused(saves.team);
    await phone.expectPath('/hrpermit/issuer');
    // The Supervisor appears by id and isn't repeated among the members, who follow in the order
    // in which they were added.
    const team = {
      requester_id: 'person-hafiz',
      supervisor_id: 'person-ismail',
      field_team_members: ['jamal', 'lina'].map((name) => ({
        name: expect.any(String),
        id: expect.any(String),
        team_member_type: 1,
        team_member_id: `person-${name}`,
        team_member_image_url: aPhoto,
      })),
    };
    await expectRequest(server, saves.team, { _id, permit_forms: { permit_form_team_members: team } });
  });

  await test.step('the issuer', async () => {
    await phone.choose('Division', 'Network Operations (NET)');
    await phone.choose('Region', 'North');
    await phone.choose('Permit Issuer', 'Noraini Binti Zakaria - noraini');
    await refused(issuerSave);
    await phone.expectPath('/hrpermit/work');
  });

  await test.step('work in all five categories', async () => {
    await expect(phone.button('Next')).toBeDisabled();

    // The check of certificates fails while the category opens. That must be reported, yet leave
    // the category usable.
    server.rehearsal.refuse(IS_CERTIFIED, 'Out of reach', { httpStatus: 502 });
    await phone.tap(/^Work at Height/);
    await phone.expectToast('Out of reach');
    await phone.tick('Tower');
    await phone.expectText('Please comply with Tower Checklist and Health Declaration');
    await phone.field('Senarai Semakan').click();
    await certify(phone, 'Comply');
    await phone.tick('Health Declaration');
    await phone.photograph('Worker Photo');
    // The second photo is added to the first instead of replacing it: the request has two in
    // `climber_face_images`.
    await phone.photograph('Worker Photo');
    await phone.tick('Yes');
    await phone.photograph('Approval Document');
    await phone.photograph('Tower');
    await phone.tick('Scaffold > 2 Frames');
    await phone.photograph('Full Body Harness');

    await phone.tap(/^Electrical Work/);
    await phone.tick('High Tension (Dead)');
    await phone.photograph('Safety Shoes');
    await phone.photograph('Safety Spectacle');
    await phone.tap(/^Digging/);
    await phone.tick('Digging > 1.5 meters');
    // The two depths exclude each other, so ticking one locks the other.
    await expect(phone.field('Digging < 1.5 meters')).toBeDisabled();
    await phone.photograph('Digging & Trenching Photo');

    await phone.tap(/^Hot Work/);
    await phone.tap('Add more Hot Work');
    // The misspelt name is corrected below, after it has been added. Spaces at either end are
    // dropped, so the request has `Thermal lance` without the one typed behind it.
    await phone.fill('Name', ' Termal lance ');
    await phone.photograph('Add more Hot Work');
    await phone.fill('Others Hot Work 1', 'Thermal lance ');
    await phone.photograph('All Selected Hot Work Tools');
    await phone.photograph('Portable Fire Extinguisher');

    await phone.tap(/^Machinery/);
    await phone.expectText('No Mobile Crane Operator was found.');
    await phone.tap('Ok');
    // The team has no operator for it, so the crane can't be ticked at all. The anchors in the
    // pattern keep out longer labels.
    await expect(phone.field(/^Mobile Crane$/)).toBeDisabled();
    await phone.tick('Skylift');
    await phone.fill('PMA No.', 'PMA-77');
    await phone.photograph('PMA Image: Skylift');
    // Sent as the time at which this day begins at UTC+8, which is 16:00 UTC on 30 May.
    await phone.fill('Expiry Date', '2027-05-31');

    // Three taps on "Next" get one stage further each: the first fails at the certificates, the
    // second at saving, and the third passes.
    server.rehearsal.refuse(IS_CERTIFIED, 'Still out of reach', { httpStatus: 502 });
    await phone.tap('Next');
    await phone.expectToast('Still out of reach');
    // Nothing may be saved while it's unknown whether the team has the certificates.
    expect(received(server, SAVE_WORK)).toHaveLength(0);
    server.rehearsal.refuse(SAVE_WORK, 'The draft is locked');
    await phone.tap('Next');
    await phone.expectToast('The draft is locked');
    await phone.tap('Next');
    await phone.expectPath('/hrpermit/equipment');
    // The five categories go out in full, with `false` or an empty string for what wasn't chosen,
    // so an entry that slips in by mistake is noticed.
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
  });

  await test.step('equipment and safety measures', async () => {
    await expect(phone.button('Next')).toBeDisabled();
    await phone.tick('Head PPE');
    await phone.photograph('Head Protection');
    for (let count = 1; count <= 3; count++) {
      await phone.tap('Add more photo: Head Protection');
      await phone.takePhoto();
      // Waits for each photo before the next one. With the main photo, three more make four, which
      // is the limit.
      await expect(phone.button(`See photo ${count}: Head Protection`)).toBeVisible();
    }
    await phone.expectText('Sorry, you have already reached the limit for adding Head PPE.');
    await phone.tap('Next');

    // A double tap on "Next" also hits this button.
    await phone.tap('Submit Permit');
    await phone.expectText('Nothing is ticked on this page.');
    // "Cancel" keeps the user on this page, where a second tap on "Submit Permit" would have gone
    // on without safety measures.
    await phone.tap('Cancel');
    await phone.tick('Ladder Safety Declaration');
    await phone.tick('Traffic Control from the front');
    await phone.photograph('Traffic Cone');
    await phone.tap('Submit Permit');
    // The tick on the ladder isn't enough. Until "Comply" is ticked as well, nothing is submitted.
    await phone.expectToast('No Ladder Safety Declaration.');
    await phone.tick('Comply');
    await phone.field('SSKA Confirmation').click();
    await certify(phone, 'Agree');
    await phone.expectText('Agreed at');

    // Submitting takes two requests: the equipment is saved, then the permit is requested. The
    // first tap fails at the former, the second at the latter.
    server.rehearsal.refuse(SAVE_EQUIPMENT, 'Try again later');
    await phone.tap('Submit Permit');
    await phone.expectToast(`Permit No.${draft.number} was failed to be submitted!!! Try again later`);
    server.rehearsal.refuse(SUBMIT, 'The supervisor has left');
    await phone.tap('Submit Permit');
    await phone.expectToast('The supervisor has left');
    // The answer to this request gets lost. The user must still hear of success, since the permit
    // is `CREATED` on the server.
    server.rehearsal.lose(SUBMIT);
    await phone.tap('Submit Permit');
    await phone.expectToast(`Permit No.${draft.number} was submitted successfully.`);
    await phone.expectPath('/requester');
    expect(draft.status).toBe('CREATED');
    // One save for each of the three taps: the refused one, the one before the refused submission,
    // and the one before the lost answer.
    expect(received(server, SAVE_EQUIPMENT)).toHaveLength(3);
    // Equipment that wasn't ticked is sent empty. Where photos are checked for an object, an empty
    // list stands for the missing result.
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
});

test("checks the issuer's face near high voltage; offers a TP contractor's own issuers", async ({
  phone,
  server,
}) => {
  // Triples the test's time limit.
  test.slow();
  await phone.signInAs('dayang', 'Requestor', 'landing-hr');
  await phone.tap('New Permit');
  await phone.tap('PTW High Risk Near High Voltage');
  await phone.tap(/^Non-Insulated/);
  const { _id } = server.world.permits.at(-1)!;
  await phone.tick('Low voltage 415V');
  await phone.tick('Infra KQ');
  await phone.tick('Iron Pole');
  await phone.tick('Horizontal 2.134 meter');
  // After going home, the user can continue here.
  await phone.tap('Home');
  await phone.expectText('Go back to Requestor Home Page?');
  await phone.tap('Ok');
  await phone.expectPath('/requester');
  await phone.tap('New Permit');
  await phone.tap('Continue');
  // No tick is repeated after "Continue", so the draft must have kept the high-voltage entries.
  await phone.tap('Next');

  await phone.describeWork('TP (VO Duz)');
  // The position has no address.
  await phone.page.route('**/geocoder/**', (route) => route.fulfill({ json: { addresses: [] } }));
  // The lookup is answered without an address. The coordinates must go out even so, with an empty
  // `address`.
  await phone.tap('Locate');
  await phone.expectText('No address found');
  await phone.choose('Permit Location', 'Selangor');
  await phone.tap('Next');
  await phone.expectPath('/hrpermit/team');
  expect(received(server, 'POST permit/update-project-details-form').at(-1)!.body).toMatchObject({
    permit_is_TP: true,
    permit_forms: { permit_form_project_details: { project_coordinates: { lat: '3.139', address: '' } } },
  });

  await phone.tap('Search Supervisor');
  await phone.tap(/^Jeffri/);
  await phone.tap('Open camera');
  await phone.takePhoto();
  await phone.turnTo('On-Site');
  await phone.tap('Add New Member');
  await phone.expectText('On-site registration not completed.');
  await phone.fill('Name', 'Raj');
  await phone.fill('NRIC/Passport', 'P-77');
  await phone.photograph('NRIC/Passport Photo');
  await phone.choose('Register Certificate', 'Tower Climbing');
  await phone.fill('Certificate No.', 'T-1');
  await phone.fill('Certificate Expiry Date', '2030-12-31');
  await phone.photograph('Take Certificate Photo');
  await phone.tap('Ok');
  await phone.tap('Selfie');
  await phone.takePhoto();
  await expect(phone.button('Add New Member')).toBeVisible();
  // The team has to be confirmed again the next day.
  await phone.page.clock.setFixedTime(MORNING + 86_400_000);
  // The clock is 24 x 60 x 60 x 1000 = 86,400,000 ms further, and the reload makes the client
  // start on that date. Raj's registration must outlast it.
  await phone.page.reload();
  await phone.expectText('The Supervisor must look into the camera');
  await phone.tap('Open camera');
  await phone.takePhoto();
  await phone.tick('Work equipment has been inspected');
  await phone.tap('Agree');
  await phone.tap('Next');
  await phone.expectPath('/hrpermit/issuer');
  // The name goes out in capitals, and the expiry date 2030-12-31 as the day after, 1 January
  // 2031.
  expect(received(server, 'POST permit/update-team-members-form').at(-1)!.body).toMatchObject({
    permit_forms: {
      permit_form_team_members: {
        field_team_members: [{ full_name: 'RAJ', certification_info: 'Tower Climbing(01/01/2031)' }],
      },
    },
  });

  // This division has the same Permit Issuers in every state, even if the state has no further choices.
  await phone.choose('Division', 'Major Projects (PROJ)');
  await expect(phone.field('State')).toBeEnabled();
  // Prepared before the state is chosen, because that choice asks for it. An empty list must not
  // block the choice of the issuer.
  server.rehearsal.answer('GET division-values', []);
  await phone.choose('State', 'Johor');
  await phone.choose('Permit Issuer', 'Noraini Binti Zakaria - noraini');
  await phone.tap('Open camera');
  await phone.closeCamera();
  // A closed camera counts as no check: "Next" isn't merely disabled, it isn't there.
  await expect(phone.button('Next')).toHaveCount(0);
  await phone.tap('Open camera');
  await phone.takePhoto();
  await phone.tap('Next');
  await phone.expectPath('/hrpermit/work');
  const place = { division_id: 'division-projects', permit_issuer_id: 'person-noraini' };
  // A TP permit's issuer is assigned by a request of its own. It takes just the ids of the
  // division's values, while the form below also takes their names.
  await expectRequest(server, 'POST permit/save-tp-permit-division-assignment', {
    permit_id: _id,
    ...place,
    division_value_list: ['value-johor'],
    tenant_id: 'tenant-1',
  });
  const division_values = [{ division_value_id: 'value-johor', division_value_name: 'Johor' }];
  await expectRequest(server, 'POST permit/update-permit-issuer-form', {
    _id,
    permit_forms: { permit_form_permit_issuer: { ...place, division_values } },
  });

  await test.step('days later, declarations have expired, and other entries are still there', async () => {
    // Today the team has a member with the certificate.
    const answer = { certificate_available: true };
    // One is for opening the category, one for "Next". Neither is left when the work step is
    // reached again below, so the certificate is then missing.
    for (let request = 0; request < 2; request++) server.rehearsal.answer(IS_CERTIFIED, answer);
    await phone.tap(/^Work at Height/);
    await phone.tick('Scaffold > 2 Frames');
    await phone.photograph('Full Body Harness');
    await phone.tap('Next');
    await phone.expectPath('/hrpermit/equipment');
    // This is a day after the team was confirmed, so the daily declarations are out of date.
    await phone.page.clock.setFixedTime(MORNING + 2 * 86_400_000);
    await phone.page.reload();
    await phone.tick('Head PPE');
    await phone.photograph('Head Protection');
    await phone.tap('Next');
    await phone.tap('Submit Permit');
    await phone.expectText('Nothing is ticked on this page.');
    await phone.tap('Submit Permit');
    // The earliest expired entry comes first: the user is sent back to the distances, and from
    // there goes through the steps again.
    await phone.expectToast('Tick each distance that you keep');
    await phone.expectPath('/hrhvmenu');
    // The voltage and the pole are still ticked; just the distance has to be declared anew.
    await phone.tick('Horizontal 2.134 meter');
    await phone.tap('Next');
    await phone.expectPath('/hrpermit/project');
    await phone.tap('Locate');
    await phone.tap('Next');
    await phone.tap('Open camera');
    await phone.takePhoto();
    await phone.tick('Work equipment has been inspected');
    await phone.tap('Agree');
    await phone.tap('Next');
    // No empty list is prepared this time, so the state offers its zones. The state itself is
    // still chosen.
    await phone.choose('Zone', 'Muar');
    await phone.choose('Permit Issuer', 'Noraini Binti Zakaria - noraini');
    await phone.tap('Open camera');
    await phone.takePhoto();
    await phone.tap('Next');
    await phone.expectPath('/hrpermit/work');
    await phone.tap('Next');
    await phone.expectText('Scaffold Certificate');
    await phone.tap('Ok');
    await phone.tap(/^Digging/);
    await phone.tick('Digging < 1.5 meters');
    await phone.tap('Next');
    await phone.expectPath('/hrpermit/equipment');
    // Head protection and its photo are still there from before the detour, so nothing is entered
    // here.
    await phone.tap('Next');
    await phone.tap('Submit Permit');
    await phone.expectText('Nothing is ticked on this page.');
    await phone.tap('Submit Permit');
    await phone.expectPath('/requester');
    expect(server.world.permits.at(-1)!.status).toBe('CREATED');
  });
});

test.describe("says if permits aren't available in a state", () => {
  // `told` may have a space in front, which is trimmed for the title and for the toast. `leads` is
  // the page on which the user ends up.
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
      // Emptied so that the client begins with the project, where the state is chosen.
      draft.permit_forms = {};
      await phone.signInAs(who, 'Requestor', 'landing-hr');
      await phone.open(`hrpermit?permitId=${draft._id}`);
      // The first test shows that this user may work in Selangor, so the refusal has to be
      // prepared, and before the state is chosen.
      if (state === 'Selangor') server.rehearsal.refuse('GET user-role-eligibility/requester-eligible', 'No');
      await phone.choose('Permit Location', state);
      await phone.expectToast(told.trim());
      await phone.expectPath(leads);
      // A Requestor who isn't eligible is stopped before the state is sent. The lack of
      // supervisors shows only afterwards, so that case has one request.
      expect(received(server, STATE)).toHaveLength(state === 'Terengganu' ? 1 : 0);
    });
  }
});
