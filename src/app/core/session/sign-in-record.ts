/** A module of the client, as the server counts them. */
export const PermitType = { confinedSpace: 1, highRisk: 2, siteChecklists: 3, compliance: 4 } as const;
export type PermitType = (typeof PermitType)[keyof typeof PermitType];

/** The sign-in request. */
export interface LoginData {
  username: string;
  password: string;
  login_role: string;
  mobile_brand: string;
  os_version: string;
  meta: string;
  permit_type: PermitType;
}

/** `errorcode` of a refused sign-in after which the password has to be renewed. */
export const LoginErrorCode = { passwordExpired: '2051', passwordNotSet: '2052' } as const;

/**
 * The signed-in user as the server describes him; kept under `hruser`. The client adds the role, the module and the
 * face, so that they outlive the page: an iPhone drops it to free memory, and loads it again where it was.
 */
export interface SignInRecord {
  jwt_token: string;
  /** The API gateway's token. */
  tesk_token?: string;
  user: SignedInUser;
  /** The role chosen at the sign-in, as its code, and the module. */
  login_role?: string;
  permit_type?: PermitType;
  /** The stored face photo of the sign-in. */
  face_image_url?: string;
  /** From the accepted sign-in until the exit: so long his module's screens open. */
  has_entered?: boolean;
}

/** Tells one person in one of his roles from everybody else. */
export function personInRole({ user, login_role }: SignInRecord): string {
  return `${user._id} ${login_role}`;
}

/** The organisation to which he belongs: not every server says it in both places. */
export function tenantOf({ tenant_id, tenant }: SignedInUser): string {
  return tenant_id ?? tenant?._id ?? '';
}

export interface SignedInUser {
  _id: string;
  username: string;
  full_name?: string;
  email?: string;
  ic?: string;
  /** 6 is a contractor's user. */
  user_role?: number;
  contractor_id?: string;
  contractor?: { name?: string };
  tenant_id?: string;
  tenant?: { _id: string };
  face_image_base64?: string;
  password_status?: string;
  password_expire_date?: string | number;
  device_token?: string;
  device_info?: { manufacturer?: string; model?: string };
}
