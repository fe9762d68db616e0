import { expect, test } from 'vitest';
import { highRiskEquipment, highRiskWork } from '../../../permit-server/demo/high-risk-forms.ts';
import { demoWorld } from '../../../permit-server/world.ts';
import { HOSTS } from './hosts';
import { OFFLINE } from './offline';
import type { HighRiskWork } from './high-risk-work';
import { recordedWork } from './recorded-work';

const TODAY = Date.parse('2027-03-01T12:00');

/** The record with all boxes ticked and all photos taken. The address of each photo is the path of its field. */
function filled(value: unknown, path = ''): unknown {
  const name = path.split('.').at(-1)!;
  if (name.endsWith('image_url')) return path;
  if (name.endsWith('image_recognition')) return [{ object: '', label_confidence: 'Almost' }];
  if (name === 'PMA_number') return 'PMA-1';
  if (name.endsWith('_date')) return TODAY;
  if (Array.isArray(value)) return [{ name: 'Winch', image_url: path }];
  if (typeof value === 'boolean') return true;
  const members = Object.entries(value as object).map(([key, inner]) => {
    const member = key.replace('form_segment_', '');
    return [key, filled(inner, path ? `${path}.${member}` : member)];
  });
  return Object.fromEntries(members);
}

/** Each row as: label | value | photo | title of the photo | expected object | warning. */
function shown(record: HighRiskWork): string[] {
  const details = recordedWork(record).flatMap((section) => section.details);
  return details.flatMap(({ group, label, value, photos, title, found, object, warning }) => {
    const photo = [photos ?? []].flat().join();
    const row = [label, value, photo, photo && title, found && object, warning];
    return [...(group ? [`# ${group}`] : []), row.filter((part) => part).join(' | ')];
  });
}

test('shows each item of a full record with its own photo, title and expected object', () => {
  const world = demoWorld();
  const record = filled({ ...highRiskWork(world), ...highRiskEquipment(world) }) as HighRiskWork;
  expect(shown(record)).toEqual(FULL.trim().split('\n'));
});

const FULL = `
# Work at Height
Tower (Working Perimeter) | work_at_height.subsegment_tower.tower_perimeter_image_url | Tower Working Perimeter
SSKM | Comply
Health Declaration | Yes
Qualified healthy worker(s) Photo | work_at_height.subsegment_tower.climber_face_images | Qualified Healthy Worker
Work nearby high power UHF/VHF antenna? | Yes
Approval from VI Devizeriv Uruvu | work_at_height.subsegment_tower.KQ_broadcast_media_approval_document_image_url | KQ Broadband Media Approval
Cable Gantry | Selected
Flat Rooftop | Selected
Vertical Ladder | Selected
Abseilling Work | Selected
Cable Racking | Selected
Parameter Deck | Selected
Scaffold > 2 Frames | Selected
Full Body Harness | work_at_height.fullbody_harness_image_url | Full Body Harness
# Electrical Work
Low Voltage (Live) | Selected
Low Voltage (Dead) | Selected
High Tension (Live) | Selected
High Tension (Dead) | Selected
Electrical Rubber Glove (Class 0, working up to 1000V AC) | electrical_work.electrical_rubber_glove_class_1_image_url | Rubber Glove Class 0
Electrical Rubber Glove (Class 2, working up to 17,000V AC) | electrical_work.electrical_rubber_glove_class_2_image_url | Rubber Glove Class 2
Electrical insulated Safety Shoes | electrical_work.electrical_insulated_safety_shoes_image_url | Electrical Insulated Safety Shoes | Safety Shoes
Safety Spectacle | electrical_work.safety_glasses_image_url | Safety Spectacle
Arc Flash Suit | electrical_work.arc_flash_suit_image_url | Arc Flash Suit
Line Hood | electrical_work.line_hood_image_url | Line Hood
High Voltage Stick | electrical_work.high_voltage_stick_image_url | High Voltage Stick
# Digging / Trenching
Digging < 1.5 meters | Selected
Digging > 1.5 meters | digging_trenching.digging_more_one_and_half_meter_image_url | Digging > 1.5 Meters
Unstable pace structure | digging_trenching.unstable_pace_structure_image_url | Unstable pace structure
# Hot Work
Welding | Selected
Grinding | Selected
Oxy Acetylene Cutting | Selected
Heat Shrink | Selected
Torch on Membrane | Selected
Brazing | Selected
Exhothermic | Selected
Hot Work Tools | hot_work.hot_work_tools_image_url | Hot work tools
Winch | hot_work.sub_segment_others | Others Hotwork
Portable Fire Extinguisher | hot_work.portable_fire_extinguisher_image_url | Portable Fire Extinguisher | Fire Extinguisher
# Machinery
Mobile Crane | Selected | machinery.subsegment_mobile_crane.PMA_image_url | Mobile Crane - PMA
Skylift | Selected | machinery.subsegment_skylift.PMA_image_url | Skylift - PMA
Lorry Crane | Selected | machinery.subsegment_lorry_crane.PMA_image_url | Lorry Crane - PMA
Gondola | Selected | machinery.subsegment_gondola.PMA_image_url | Gondola - PMA
Electric Hoist (winch) | Selected | machinery.subsegment_electric_hoist.PMA_image_url | Electric Hoist - PMA
Scissor Lifter | Selected
Backhoe / Excavator | Selected
Winch | machinery.sub_segment_others | Other Machinery - PMA
Respiratory PPE (e.g. N95) | PPE.subsegment_respiratory_protection.image_url | Image PPE
Additional Respiratory PPE | PPE.subsegment_respiratory_protection.additional_images | Image PPE
Hand PPE (e.g. Safety glove) | PPE.subsegment_hand_protection.image_url | Image PPE
Additional Hand PPE | PPE.subsegment_hand_protection.additional_images | Image PPE
Head PPE (e.g. Safety helmet) | PPE.subsegment_head_protection.image_url | Image PPE | Safety Helmet
Additional Head PPE | PPE.subsegment_head_protection.additional_images | Image PPE
Foot PPE (e.g. Safety shoes) | PPE.subsegment_foot_protection.image_url | Image PPE | Safety Shoes
Additional Foot PPE | PPE.subsegment_foot_protection.additional_images | Image PPE
Face PPE (e.g. Safety spectacle) | PPE.subsegment_face_protection.image_url | Image PPE
Additional Face PPE | PPE.subsegment_face_protection.additional_images | Image PPE
Reflective Vest | PPE.subsegment_reflective_vest.image_url | Image PPE
Additional Vest PPE | PPE.subsegment_reflective_vest.additional_images | Image PPE
# Additional PPE
Winch | PPE.subsegment_additional_ppe | Image PPE
Ladder Safety Declaration | Comply
Spot Light / Flood Light | safety_measures.subsegment_spot_flood_light.image_url | Image Safety Measures
Additional Spot/Flood Light | safety_measures.subsegment_spot_flood_light.additional_images | Image Safety Measures
Ventilator | safety_measures.subsegment_ventilator.image_url | Image Safety Measures
Additional Ventilator | safety_measures.subsegment_ventilator.additional_images | Image Safety Measures
Fire Extinguisher | safety_measures.subsegment_fire_extinguisher.image_url | Image Safety Measures | Fire Extinguisher
Additional Fire Extinguisher | safety_measures.subsegment_fire_extinguisher.additional_images | Image Safety Measures
Traffic Control (Front) | safety_measures.subsegment_traffic_control_front.image_url | Image Safety Measures | Traffic Cone
Additional Traffic Control (Front) | safety_measures.subsegment_traffic_control_front.additional_images | Image Safety Measures
Traffic Control (Middle) | safety_measures.subsegment_traffic_control_middle.image_url | Image Safety Measures | Traffic Cone
Additional Traffic Control (Middle) | safety_measures.subsegment_traffic_control_middle.additional_images | Image Safety Measures
Traffic Control (Behind) | safety_measures.subsegment_traffic_control_back.image_url | Image Safety Measures | Traffic Cone
Additional Traffic Control (Behind) | safety_measures.subsegment_traffic_control_back.additional_images | Image Safety Measures
# Additional Safety Measures
Winch | safety_measures.subsegment_additional_safety_measures | Image Safety Measures
SSKA Confirmation | Yes | assets/sska.svg | SSKA
`;

test('shows a ladder by its declaration, also offline', () => {
  const record = { form_segment_safety_measures: { declaration_of_ladder_is_secure: true } };
  for (const host of [HOSTS.creation, OFFLINE]) {
    const [, , { details }] = recordedWork(record, host);
    expect(details).toEqual([{ label: 'Ladder Safety Declaration', value: 'Comply' }]);
  }
});

test('shows "None" only for empty sections', () => {
  const sections = recordedWork({ form_segment_safety_measures: { declaration_of_ladder_is_secure: true } });
  const empty = sections.filter(({ summary }) => summary === 'None').map(({ heading }) => heading);
  expect(empty).toEqual(['High Risk Work Category', 'Personal Protective Equipment']);
});

const NO_SSKA = 'SSKA Confirmation | No';

test.each<[string, HighRiskWork, string[]]>([
  ['nothing', {}, []],
  [
    'photos of electrical equipment without a system',
    { form_segment_electrical_work: { arc_flash_suit_image_url: 'suit' } },
    [],
  ],
  [
    'a harness without a kind of work',
    { form_segment_work_at_height: { fullbody_harness_image_url: 'harness' } },
    ['# Work at Height', 'Full Body Harness | harness | Full Body Harness'],
  ],
  [
    'work without the photos that it calls for',
    { form_segment_hot_work: { oxy_acetylyne_cuting_selected: true } },
    [
      '# Hot Work',
      'Oxy Acetylene Cutting | Selected',
      'Hot Work Tools | No photo',
      'Portable Fire Extinguisher | No photo',
    ],
  ],
  [
    'a tower about which nothing was declared',
    { form_segment_work_at_height: { tower_selected: true, fullbody_harness_image_url: 'harness' } },
    [
      '# Work at Height',
      'Tower (Working Perimeter) | No photo',
      'SSKM | Not declared',
      'Health Declaration | Not declared',
      'Qualified healthy worker(s) Photo | No photo',
      'Work nearby high power UHF/VHF antenna? | Not declared',
      'Full Body Harness | harness | Full Body Harness',
    ],
  ],
  [
    'machines: with a certificate of any date, unticked, and without a certificate',
    {
      form_segment_machinery: {
        gondola_selected: true,
        subsegment_gondola: { PMA_number: '1', expiry_date: 1, PMA_image_url: 'pma' },
        subsegment_skylift: { PMA_number: '2', expiry_date: TODAY, PMA_image_url: 'old' },
        lorry_crane_selected: true,
      },
    },
    [
      '# Machinery',
      'Lorry Crane | Selected | The certificate is incomplete',
      'Gondola | Selected | pma | Gondola - PMA',
    ],
  ],
  [
    'other machinery alone',
    { form_segment_machinery: { sub_segment_others: [{ name: 'Winch', image_url: 'winch' }] } },
    ['# Machinery', 'Winch | winch | Other Machinery - PMA'],
  ],
  [
    "the other segments beside one that can't be read",
    {
      form_segment_machinery: { sub_segment_others: { 0: 'Winch' } },
      form_segment_digging_trenching: { digging_more_one_and_half_meter_selected: true },
    },
    ['# Digging / Trenching', 'Digging > 1.5 meters | No photo', '# Machinery', "Machinery | Can't be shown"],
  ],
])('shows %s', (_, record, rows) => {
  expect(shown(record)).toEqual([...rows, NO_SSKA]);
});
