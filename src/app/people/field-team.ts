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
  nameOf,
  presentIn,
} from './person';

/** The field team as a stored permit gives it back. */
export interface StoredFieldTeam {
  registered_team_members?: (Person & { team_member_image_url?: string })[] | null;
  onsite_team_members?: OnsiteFacts[] | null;
}

/** Who is about to join the field team: nobody has to be entered twice, whatever happens to the page meanwhile. */
export interface BegunMembers {
  /** The kind of member on screen. */
  kind?: string | number;
  /** The users with this identity number; none before the server has answered. */
  search?: { number: string; found?: Person[] };
  registration?: BegunRegistration;
}

/** What is entered so far about somebody without an account. */
export interface BegunRegistration {
  fullName: string;
  identityNumber: string;
  identityPhoto?: UploadResult;
  certificates: CertificateEntry[];
  /** The one that stands open in its dialog. */
  certificate?: BegunCertificate;
}

/** An unfinished registration on site: without the selfie, the new member wouldn't be in the team. */
export function unregistered(
  { registration }: BegunMembers = {},
  text = 'The On-Site registration is not finished',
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

export interface BegunCertificate extends CertificateType {
  certNo?: string;
  certExpiry?: number | null;
  photo?: UploadResult;
}

/** What is recorded about somebody without an account. */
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

/** A member as forms keep him, from a record whose server may note more beside him: that makes him nobody else. */
export function storedMember(member: FieldTeamMember): FieldTeamMember {
  if (member.team_member_type === 1) return only(member, REGISTERED);
  const certifications = presentIn(member.certifications).map((each) => only(each, CERTIFICATION));
  return onsiteMember({ ...member, certifications });
}

function only<T extends object>(whole: T, names: (keyof T)[]): T {
  return Object.fromEntries(names.map((name) => [name, whole[name]])) as T;
}

/** Whether somebody in the team has this identity number, however it is written. */
export function hasNumber(team: FieldTeamMember[], identityNumber?: string): boolean {
  const number = plain(identityNumber);
  const numberOf = (member: FieldTeamMember) =>
    member.team_member_type === 1 ? member.id : member.identity_number;
  return !!number && team.some((member) => plain(numberOf(member)) === number);
}

function plain(identityNumber?: string | null): string {
  return (identityNumber ?? '').replace(/[^\p{L}\p{N}]/gu, '').toUpperCase();
}

/** A certificate as its owner's record carries it. */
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

/** What has to be entered before somebody's selfie can register him on site. */
export function missingEntries(
  entries: Pick<OnsiteFacts, 'full_name' | 'identity_number' | 'identity_number_image_url'>,
): FormIssue | undefined {
  const name = entries.full_name ? '' : 'no name';
  const number = entries.identity_number ? '' : 'no identity number';
  const photo = entries.identity_number_image_url ? '' : 'no identity image.';
  if (!name && !number && !photo) return undefined;
  return issueAt(
    name ? 'Name' : number ? 'NRIC/Passport' : photoNeeded('NRIC/Passport Photo').target!,
    `The onsite registration failed. Please complete the following data entry -${name}, ${number} , ${photo}`,
  );
}

/** The field team of an earlier permit for a new one, with the photos and certificates that were stored then. */
export function copiedFieldTeam(permit: StoredFieldTeam): FieldTeamMember[] {
  return [
    // Whose account is gone can't be asked again.
    ...presentIn(permit.registered_team_members)
      .filter(({ _id }) => _id)
      .map((person) => registeredMember(person, person.team_member_image_url)),
    ...presentIn(permit.onsite_team_members).map(onsiteMember),
  ];
}
