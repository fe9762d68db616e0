/** The client's modules, with their numbers on the server. */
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

/** `errorcode` of a refused sign-in after which the user has to set a new password. */
export const LoginErrorCode = { passwordExpired: '2051', passwordNotSet: '2052' } as const;

/**
 * The signed-in user as the server returns it, stored under `hruser`. The client adds the role, the module and the face photo:
 * an iPhone may unload the page to free memory, and reload it on the same screen.
 */
export interface SignInRecord {
  jwt_token: string;
  /** The API gateway's token. */
  tesk_token?: string;
  user: SignedInUser;
  /** The code of the role that was chosen at the sign-in, and the module. */
  login_role?: string;
  permit_type?: PermitType;
  /** The address of the sign-in's face photo. */
  face_image_url?: string;
  /** True from the accepted sign-in until the user signs out: only then do the module's screens open. */
  has_entered?: boolean;
}

/** Identifies a user in one role. */
export function personInRole({ user, login_role }: SignInRecord): string {
  return `${user._id} ${login_role}`;
}

/** Returns the id of the user's organisation. Some servers send it in only one of these two places. */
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
