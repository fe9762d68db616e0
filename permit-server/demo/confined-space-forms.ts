/*
 * Builds the sections of a filled-in confined-space form, along with helpers that the high-risk
 * forms share. Photos come from `picture`, which stores a file in the world, so building a section
 * with photos also adds files. Dates that must look current are taken from the world's clock,
 * which keeps readings and calibration plausible whenever the demo starts.
 */
import type { FieldTeamMember } from '../permits/permit.ts';
import type { World } from '../world.ts';

// The contents of the demo's confined-space forms.

const DAY = 24 * 60 * 60 * 1000;

/** Photos that were stored before the image host moved still have this address. */
export const OLD_HOST = 'https://images.zuvo.example:8443/';

/** Draws a new photo that shows its name, and returns its address. */
export function picture(world: World, name: string, host = '/'): string {
  // The number of stored files keeps names apart, so two pictures called "Fire extinguisher" get
  // different files. It is read before the new file is added, and it works as long as no files are
  // removed.
  const file = `${name.toLowerCase().replaceAll(' ', '-')}-${world.runId}${world.files.size}.svg`;
  // The colour depends on the name alone, so equal names look alike. For "Team" the letter codes
  // add up to 391; times 7 that is 2737, which leaves a hue of 217.
  const hue = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0) * 7, 0) % 360;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 400" font-family="sans-serif" font-size="34" text-anchor="middle">
    <rect width="400" height="400" fill="hsl(${hue} 45% 62%)"/>
    <path d="M0 400 400 90V400Z" fill="hsl(${hue} 45% 42%)"/>
    <text x="200" y="330" fill="#fff">${name}</text>
  </svg>`;
  // The key is the bare file name without the host, so a picture with an address under `OLD_HOST`
  // is stored just like the others.
  world.files.set(file, { type: 'image/svg+xml', bytes: Buffer.from(drawing) });
  // `host` has to end with a slash, because the path is appended directly; the default gives
  // `/api/files/…`.
  return `${host}api/files/${file}`;
}

/**
 * Returns a list with a single hit. The label can vary, but the confidence stays 0.91 whatever the
 * label says.
 */
export function recognised(object: string, label_confidence = 'Recognised') {
  return [{ object, label_confidence, confidence: 0.91 }];
}

/**
 * Title, category and vendor number belong together: LOR-2026-4105 lies in the Dalvo series of
 * vendor 100200 in `companies.ts`. `highRiskProject` spreads this object, so a change here shows
 * in both kinds of forms.
 */
export function projectDetails() {
  return {
    administrative_division_type: 'STATE',
    administrative_division_id: 'state-selangor',
    order_number_category: 'Dalvo',
    vendor_number: '100200',
    project_title: 'LOR-2026-4105',
    project_number: 'required to add later in next page',
    project_location: 'Persiaran Raja Muda, Shah Alam',
    kq_supervisor: 'Rahim bin Idris',
    kq_contact_number: '0123456789',
    confined_space_number: 'MH-0417',
    project_coordinates: { lat: 3.0733, long: 101.5185, address: 'Persiaran Raja Muda, 40000 Shah Alam' },
  };
}

/** One member with an account, and one without who was registered on site. */
export function fieldTeam(world: World): FieldTeamMember[] {
  // Without an account there is no person id, so the identity number serves as the member's id.
  // The certificate names its owner by the same number, and the two must stay equal.
  const identity_number = '900412-10-5533';
  return [
    {
      team_member_type: 1,
      team_member_id: 'person-jamal',
      team_member_image_url: picture(world, 'Jamal'),
      kind: 'RegisteredTeamMembers',
    },
    {
      team_member_type: 2,
      full_name: 'Samad bin Ali',
      identity_number_type: 1,
      identity_number,
      team_member_id: identity_number,
      identity_number_image_url: picture(world, 'Identity card', OLD_HOST),
      team_member_image_url: picture(world, 'Samad'),
      certification_info: '',
      certifications: [
        {
          certification_type_id: 'certificate-scaffold',
          certification_type_name: 'Scaffolding',
          certification_number: 'SC-4471',
          certification_expiry_date: Date.parse('2035-12-31'),
          cert_expireddateformatted: '31/12/35',
          certification_image_url: picture(world, 'Certificate'),
          certification_owner_id: identity_number,
        },
      ],
    },
  ];
}

export function issuer() {
  return {
    division_id: 'division-projects',
    division_values: [
      { division_value_id: 'value-selangor', division_value_name: 'Selangor' },
      { division_value_id: 'value-shah-alam', division_value_name: 'Shah Alam' },
    ],
  };
}

/**
 * Both pieces of equipment ticked here, the extinguisher and the respirator, come with a photo of
 * their own.
 */
export function hotWork(world: World) {
  return {
    welding_selected: true,
    oxyacetylene_cutting_selected: false,
    grinding_selected: true,
    heat_shrink_selected: false,
    plumbing_closure_selected: false,
    fire_extinguisher_selected: true,
    face_respirator_selected: true,
    team_image_url: picture(world, 'Team'),
    face_respirator_image_url: picture(world, 'Respirator', OLD_HOST),
    fire_extinguisher_image_url: picture(world, 'Fire extinguisher'),
    fire_extinguisher_image_recognition: recognised('fire_extinguisher'),
    is_agree_hot_work: true,
    agreed_hot_work_at: world.now(),
  };
}

/** Both sets of readings are within range, and the detector's calibration is valid. */
export function gasTest(world: World) {
  // The first reading was taken 270,000 ms, or four and a half minutes, before the second, which
  // is taken now. The calibration lasts 90 more days by the world's clock.
  return {
    PGD_calibration_expiry_date: world.now() + 90 * DAY,
    PGD_calibration_expiry_date_image_url: picture(world, 'Calibration', OLD_HOST),
    PGD_accessories_image_url: picture(world, 'Detector'),
    PGD_accessories_image_recognition: recognised('PGD_accessories', 'Almost'),
    ...reading(world, 'first', 4 * 60_000 + 30_000),
    ...reading(world, 'second', 0),
  };
}

function reading(world: World, which: 'first' | 'second', ago: number) {
  // The keys are put together from `which`, as in `first_intake_oxygen`. Both sets are spread into
  // one flat object, and without the prefix the second would overwrite the first.
  return {
    [`${which}_reading_datetime`]: world.now() - ago,
    [`${which}_intake_methane`]: 2,
    [`${which}_intake_oxygen`]: 20.9,
    [`${which}_carbon_monoxide`]: 3,
    [`${which}_hydrogen_sulfide`]: 1,
    [`${which}_reading_image_url`]: picture(world, `${which} reading`),
  };
}

export function standBy(world: World) {
  // `recognised` returns a list, so `flatMap` is needed to get one flat list with an entry for
  // each photo, in the same order. Tripod and winch give two addresses and two hits.
  const photos = (family: string, names: string[], object: string) => ({
    [`${family}_image_url`]: names.map((name) => picture(world, name)),
    [`${family}_image_recognition`]: names.flatMap(() => recognised(object)),
  });
  // The protective equipment has a single address where the other families have a list, so it is
  // written out without `photos`.
  return {
    SSKL_approve_date: world.now(),
    input_rajah: 'sign-1',
    ...photos('work_tools', ['Tripod', 'Winch'], 'work_tools'),
    ...photos('hygine_tools', ['Blower'], 'hygine_tools'),
    ...photos('safety_tools', ['Harness'], 'safety_tools'),
    personal_protective_image_url: picture(world, 'Protective equipment', OLD_HOST),
    personal_protective_image_recognition: recognised('safety_helmet'),
    ...photos('traffic_control_front', ['Cones in front'], 'traffic_cone'),
    ...photos('traffic_control_middle', ['Cones beside'], 'traffic_cone'),
    ...photos('traffic_control_back', ['Cones behind'], 'traffic_cone'),
  };
}
