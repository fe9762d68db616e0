import { localPhotosIn } from '../core/local-photos';
import { type ObjectDetection, type UploadResult, photoOf } from '../photos/photo';
import type { SpSegment, StandByEvidence } from './confined-space-work';

/** One kind of evidence that the stand-by person photographs. */
interface PhotoFamily {
  key: StandByEvidence;
  label: string;
  /** What has to be on the photos. */
  items?: string;
  /** The texts in offline permits, if they differ. */
  offline?: Partial<Pick<PhotoFamily, 'label' | 'items'>>;
  /** The label in the record view, if it differs. */
  viewed?: string;
  most: number;
  /** What the server should recognise, and whether its grade is shown. The grade of a whole group of tools means nothing. */
  objects: string;
  graded?: true;
}

export const TOOLS: PhotoFamily[] = [
  {
    key: 'work_tools',
    label: 'Peralatan Kerja',
    viewed: 'Work Tools',
    items:
      'Tangga Mudahalih, Pam Air, Generator, Power Extension Cable with Circuit Breaker, Lampu, Welding Set, Oxy-Acetylene Cutting Set, Portable Grinder, Jack Hammer, Power Drill, Butane Canister (Heat Shrink), LPG Cylinder (Heat Shrink)',
    offline: { label: 'Work Tools', items: 'Generator, Portable Ladder & Water Pump' },
    most: 3,
    objects: 'work_tools_image_recognition',
  },
  {
    key: 'hygine_tools',
    label: 'Peralatan Hygiene',
    items: 'Bekalan Air Bersih (bekas - 10 Liter), Sabun Antiseptik, Peti Pertolongan Cemas',
    most: 3,
    objects: 'hygine_tools_image_recognition',
  },
  {
    key: 'safety_tools',
    label: 'Peralatan Keselamatan',
    items: 'PGD, Blower, Tripod & Hoist , Pemadam Api Mudahalih',
    offline: { items: 'Blower, Tripod & Hoist' },
    most: 3,
    objects: 'safety_tools_image_recognition',
  },
  {
    key: 'personal_protective',
    label: 'Personal Protective Equipment (AE)',
    items: 'Boot Wellington, Full Body Harness, Safety Shoes, Reflective Vest & Safety Helmet',
    offline: { items: 'Boot Wellington & Full Body Harness' },
    most: 1,
    objects: 'safety_boot,safety_helmet,safety_jacket',
    graded: true,
  },
];

const CONES = { most: 3, objects: 'traffic_cone', graded: true } as const;

export const TRAFFIC_CONTROL: PhotoFamily[] = [
  { key: 'traffic_control_front', label: 'Traffic Control (Front)', ...CONES },
  { key: 'traffic_control_middle', label: 'Traffic Control (Middle)', ...CONES },
  { key: 'traffic_control_back', label: 'Traffic Control (End)', ...CONES },
];

export const STAND_BY_PHOTOS = [...TOOLS, ...TRAFFIC_CONTROL];

export type StandByPhotos = Partial<Record<StandByEvidence, UploadResult[]>>;

/** The photos of some families in a record, each with what was recognised on it. */
export function photosIn(record: SpSegment = {}, families: PhotoFamily[]): StandByPhotos {
  const photos = families.map((family) => {
    const addresses = [record[`${family.key}_image_url`] || []].flat();
    const found = record[`${family.key}_image_recognition`] ?? [];
    return [
      family.key,
      addresses.flatMap((address, index) => {
        if (!address) return [];
        return TRAFFIC_CONTROL.includes(family)
          ? withCone(photoOf(address, found.slice(index, index + 1))!)
          : photoOf(address, index === addresses.length - 1 ? found : [])!;
      }),
    ];
  });
  return Object.fromEntries(photos);
}

/**
 * The record's fields for the photos, including empty ones. Traffic control has one recognised object for each photo. The others
 * have all objects that were recognised on the latest photo.
 */
export function photoMembers(photos: StandByPhotos): SpSegment {
  const members = STAND_BY_PHOTOS.flatMap((family) => {
    const taken = photos[family.key] ?? [];
    const addresses = taken.map(({ url }) => url);
    const graded = TRAFFIC_CONTROL.includes(family) ? taken.map(withCone) : taken.slice(-1);
    return [
      [`${family.key}_image_url`, family.most > 1 ? addresses : (addresses[0] ?? '')],
      [`${family.key}_image_recognition`, graded.flatMap(({ objDetection }) => objDetection ?? [])],
    ];
  });
  return Object.fromEntries(members);
}

/**
 * A photo of the traffic control with the one object that counts, which may be that no cone was recognised. Before the
 * upload nothing is known about it.
 */
export function withCone(photo: UploadResult): UploadResult {
  return photo.objDetection?.length === 1 || localPhotosIn(photo.url).length
    ? photo
    : { ...photo, objDetection: [photo.objDetection?.[0] ?? UNRECOGNISED_CONE] };
}

export const UNRECOGNISED_CONE: ObjectDetection = {
  object: 'traffic_cone',
  label_confidence: 'Unrecognised',
};
