import { dateText } from '../core/dates';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import { type UploadResult, photoNeeded } from '../photos/photo';
import {
  type CertificateEntry,
  type CertificateType,
  type Certification,
  type FieldTeamMember,
  type OnsiteTeamMember,
  type Person,
  type RegisteredTeamMember,
  comparable,
  nameOf,
  presentIn,
} from './person';

/** The field team in a stored permit. */
export interface StoredFieldTeam {
  registered_team_members?: (Person & { team_member_image_url?: string })[] | null;
  onsite_team_members?: OnsiteFacts[] | null;
}

/**
 * The unfinished entries for new members. They are stored in the draft, so that the user can continue after the page was closed.
 */
export interface BegunMembers {
  /** The kind of member on screen. */
  kind?: string | number;
  /** The users with this identity number; missing until the server has responded. */
  search?: { number: string; found?: Person[] };
  registration?: RegistrationDraft;
}

/** What has been entered so far about a person without an account. */
export interface RegistrationDraft {
  fullName: string;
  identityNumber: string;
  identityPhoto?: UploadResult;
  certificates: CertificateEntry[];
  /** The certificate that is open in its dialog. */
  certificate?: CertificateDraft;
}

/** Returns the issue of an unfinished registration on site: without the selfie, the new member isn't in the team yet. */
export function unregistered(
  { registration }: BegunMembers = {},
  text = 'Finish the On-Site registration',
): FormIssue | undefined {
  if (!registration) return undefined;
  const { fullName, identityNumber, identityPhoto } = registration;
  const missing = missingEntries({
    full_name: fullName,
    identity_number: identityNumber,
    identity_number_image_url: identityPhoto?.url ?? '',
  });
  return { target: 'Selfie', ...missing, text };
}

export interface CertificateDraft extends CertificateType {
  certNo?: string;
  certExpiry?: number | null;
  photo?: UploadResult;
}

/** What is recorded about a person without an account. */
type OnsiteFacts = Pick<
  OnsiteTeamMember,
  'full_name' | 'identity_number' | 'identity_number_image_url' | 'team_member_image_url' | 'certifications'
>;

export function registeredMember(person: Person, photo = ''): RegisteredTeamMember {
  return {
    name: nameOf(person),
    id: person.ic ?? '',
    team_member_type: 1,
    team_member_id: person._id,
    team_member_image_url: photo,
    kind: 'RegisteredTeamMembers',
  };
}

export function onsiteMember(facts: OnsiteFacts): OnsiteTeamMember {
  return {
    team_member_type: 2,
    full_name: facts.full_name,
    identity_number_type: 1,
    identity_number: facts.identity_number,
    team_member_id: facts.identity_number,
    identity_number_image_url: facts.identity_number_image_url,
    team_member_image_url: facts.team_member_image_url,
    certification_info: '',
    certifications: presentIn(facts.certifications),
  };
}

const REGISTERED: (keyof RegisteredTeamMember)[] = [
  'name',
  'id',
  'team_member_type',
  'team_member_id',
  'team_member_image_url',
  'kind',
];
const CERTIFICATION: (keyof Certification)[] = [
  'cert_expireddateformatted',
  'certification_expiry_date',
  'certification_image_url',
  'certification_number',
  'certification_owner_id',
  'certification_type_id',
  'certification_type_name',
];

/**
 * Returns a member from a record without the additional fields of some servers: these must not make it look like another member.
 */
export function storedMember(member: FieldTeamMember): FieldTeamMember {
  if (member.team_member_type === 1) return only(member, REGISTERED);
  const certifications = presentIn(member.certifications).map((each) => only(each, CERTIFICATION));
  return onsiteMember({ ...member, certifications });
}

function only<T extends object>(whole: T, names: (keyof T)[]): T {
  return Object.fromEntries(names.map((name) => [name, whole[name]])) as T;
}

/** Whether a team member has this identity number. Punctuation, spaces and capitals don't matter. */
export function hasNumber(team: FieldTeamMember[], identityNumber?: string): boolean {
  const number = comparable(identityNumber);
  const numberOf = (member: FieldTeamMember) =>
    member.team_member_type === 1 ? member.id : member.identity_number;
  return !!number && team.some((member) => comparable(numberOf(member)) === number);
}

/** Returns a certificate in the format of the team member's record. */
export function certification(entry: CertificateEntry, identityNumber: string): Certification {
  return {
    cert_expireddateformatted: dateText(entry.certExpiry, 'shortDay'),
    certification_expiry_date: entry.certExpiry,
    certification_image_url: entry.imgUrl,
    certification_number: entry.certNo,
    certification_owner_id: identityNumber,
    certification_type_id: entry._id,
    certification_type_name: entry.name,
  };
}

/** Returns what has to be entered before the selfie can complete a registration on site. */
export function missingEntries(
  entries: Pick<OnsiteFacts, 'full_name' | 'identity_number' | 'identity_number_image_url'>,
): FormIssue | undefined {
  const name = entries.full_name ? '' : 'no name';
  // The server would take all people with the number "-" for the same person.
  const number = comparable(entries.identity_number) ? '' : 'no identity number';
  const photo = entries.identity_number_image_url ? '' : 'no identity image.';
  if (!name && !number && !photo) return undefined;
  return issueAt(
    name ? 'Name' : number ? 'NRIC/Passport' : photoNeeded('NRIC/Passport Photo').target!,
    `The onsite registration failed. Please complete the following data entry -${name}, ${number} , ${photo}`,
  );
}

/** Returns the field team of an earlier permit for a new one, with the stored photos and certificates. */
export function copiedFieldTeam(permit: StoredFieldTeam): FieldTeamMember[] {
  return [
    // Without a name, the user's account no longer exists.
    ...presentIn(permit.registered_team_members)
      .filter((person) => person._id && nameOf(person))
      .map((person) => registeredMember(person, person.team_member_image_url)),
    ...presentIn(permit.onsite_team_members).map(onsiteMember),
  ];
}
