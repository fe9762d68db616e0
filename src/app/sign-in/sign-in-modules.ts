import { asError } from '../core/api/failure';
import { PermitType } from '../core/session/sign-in-record';
import type { RoleCode } from '../people/role-titles';

/** Which users need a face check after the password. `highRisk` checks all of them, with a different request. */
type FaceRule = 'everybody' | 'contractors' | 'highRisk';

export interface SignInModule {
  /** The address of the module's sign-in. */
  address: string;
  heading: string;
  picture: string;
  permitType: PermitType;
  face: FaceRule;
  /** Changes the error of a failed face check or password, if the module words it differently. */
  refused?: typeof asError;
  /** The module is also available under "Offline ZUVO". */
  worksOffline?: boolean;
  roles: { code: RoleCode; landing: string }[];
}

/** The four online modules, as the sign-in screen needs them. */
export const SIGN_IN_MODULES = {
  confinedSpace: {
    address: '/landing-cs',
    heading: 'Confined Space',
    picture: 'assets/pictures.svg#confined-space',
    permitType: PermitType.confinedSpace,
    face: 'everybody',
    refused: asError,
    worksOffline: true,
    roles: [
      { code: 'ES', landing: '/tabs/es-landing' },
      { code: 'AGT', landing: '/tabs/agt-landing' },
      { code: 'SP', landing: '/tabs/sp-landing' },
      { code: 'AE', landing: '/tabs/ae-landing' },
      { code: 'PI', landing: '/tabs/pi-main' },
    ],
  },
  highRisk: {
    address: '/landing-hr',
    heading: 'High Risk',
    picture: 'assets/pictures.svg#high-risk',
    permitType: PermitType.highRisk,
    face: 'highRisk',
    worksOffline: true,
    roles: [
      { code: 'REQUESTER', landing: '/requester' },
      { code: 'SUPERVISOR', landing: '/supervisor' },
      { code: 'PI', landing: '/permitissuer' },
    ],
  },
  siteChecklists: {
    address: '/landing-ss',
    heading: 'SSTA/SSKA',
    picture: 'assets/pictures.svg#site-checklists',
    permitType: PermitType.siteChecklists,
    face: 'everybody',
    roles: [
      { code: 'REQUESTER', landing: '/tabs-ss/requester-ss-landing' },
      { code: 'SUPERVISOR', landing: '/tabs-ss/supervisor-ss-landing' },
    ],
  },
  compliance: {
    address: '/landing-cm',
    heading: 'Compliance Management',
    picture: 'assets/pictures.svg#compliance',
    permitType: PermitType.compliance,
    face: 'contractors',
    roles: [
      { code: 'QA', landing: '/tabs-cm/qa-cm-landing' },
      { code: 'CI', landing: '/tabs-cm/ci-cm-landing' },
      { code: 'REWORK', landing: '/tabs-cm/rework-cm-landing' },
    ],
  },
} satisfies Record<string, SignInModule>;
