/** A person in lists, search results and permit records. */
export interface Person {
  _id: string;
  full_name?: string;
  username?: string;
  /** Identity card or passport number. */
  ic?: string;
  contact_num?: string;
  user_number?: string;
  face_image_base64?: string | null;
  /** The person's employer. The host company's own staff have none. */
  contractor?: { _id?: string; name?: string };
  /** The certificates in permit records. */
  certificates?: (PersonCertificate | null)[] | null;
  /** The certificates in results of the field-team search. */
  user_certificates?: ({ name: string; status?: { value?: string } | null } | null)[] | null;
}

/** Returns the name to show. Some records contain only the username, spaces in place of the name, or a number. */
export function nameOf({ full_name, username }: Pick<Person, 'full_name' | 'username'>): string {
  return [full_name, username].map((name) => String(name ?? '')).find((name) => name.trim()) ?? '';
}

/**
 * Returns a name or identity number in capitals, without punctuation and spaces: people write them in different ways. Old records
 * also have numbers in place of texts.
 */
export function comparable(text?: string | number | null): string {
  return String(text ?? '')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '')
    .toUpperCase();
}

export type Account = Pick<Person, '_id' | 'ic'>;

/** Whether two accounts belong to the same person. A short identity number, such as "-", only stands in for a missing one. */
export function isSamePerson(one: Account, other: Account): boolean {
  const number = comparable(one.ic);
  return one._id === other._id || (number.length > 5 && number === comparable(other.ic));
}

/**
 * Returns the entries of a record's list. The server may send null or an empty text in place of the list, and null in place of
 * an entry.
 */
export function presentIn<T>(list: (T | null)[] | null | undefined): T[] {
  return Array.isArray(list) ? list.filter((entry) => entry !== null) : [];
}

/** Returns the texts in a record, such as comments or addresses. The server may send a single one in place of the list. */
export function textsIn(list: string | (string | null)[] | null | undefined): string[] {
  return [list ?? []].flat().filter((text) => !!text) as string[];
}

/** Returns the face photo in a user's record as an address to show. */
export function faceOf(user?: { face_image_base64?: string | null } | null): string | undefined {
  return user?.face_image_base64 ? `data:image/jpeg;base64,${user.face_image_base64}` : undefined;
}

interface PersonCertificate {
  certificate_type_name: string;
  /** Shown as the server sends it. */
  expire_date: string;
  status: string;
}

/** A member of the field team who is registered with the server. */
export interface RegisteredTeamMember {
  name: string;
  id: string;
  team_member_type: 1;
  team_member_id: string;
  team_member_image_url: string;
  kind: 'RegisteredTeamMembers';
}

/** A member of the field team who is registered on site. */
export interface OnsiteTeamMember {
  team_member_type: 2;
  full_name: string;
  identity_number_type: 1;
  identity_number: string;
  /** The same as `identity_number`. */
  team_member_id: string;
  identity_number_image_url: string;
  team_member_image_url: string;
  certification_info: string;
  certifications: Certification[];
}

export type FieldTeamMember = RegisteredTeamMember | OnsiteTeamMember;

export const memberName = (member: FieldTeamMember): string =>
  member.team_member_type === 1 ? member.name : member.full_name;

/** An entry of the server's pick list. */
export interface CertificateType {
  _id: string;
  name: string;
}

/** A certificate as the user enters it. */
export interface CertificateEntry extends CertificateType {
  certNo: string;
  /** The start of the day on which it expires. */
  certExpiry: number;
  /** The address of its photo. */
  imgUrl: string;
}

export interface Certification {
  /** The expiry date as DD/MM/YY. */
  cert_expireddateformatted: string;
  certification_expiry_date: number;
  certification_image_url: string;
  certification_number: string;
  certification_owner_id: string;
  certification_type_id: string;
  certification_type_name: string;
}
