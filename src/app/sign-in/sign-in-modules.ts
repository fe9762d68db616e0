import { PermitType } from '../core/session/sign-in-record';

/** Whose face is checked after the password was accepted, and how. */
export type FaceRule = 'everybody' | 'contractors' | 'highRisk';

export interface SignInModule {
  heading: string;
  picture: string;
  permitType: PermitType;
  face: FaceRule;
  roles: { code: string; label: string; landing: string }[];
}

/** What the four online modules put into the one sign-in screen. */
export const SIGN_IN_MODULES = {
  confinedSpace: {
    heading: 'Confined Space',
    picture: 'assets/confined-space.svg',
    permitType: PermitType.confinedSpace,
    face: 'everybody',
    roles: [
      { code: 'ES', label: 'Entry Supervisor', landing: '/tabs/es-landing' },
      { code: 'AGT', label: 'Authorised Gas Tester', landing: '/tabs/agt-landing' },
      { code: 'SP', label: 'Stand-by Person', landing: '/tabs/sp-landing' },
      { code: 'AE', label: 'Authorised Entrant', landing: '/tabs/ae-landing' },
      { code: 'PI', label: 'Permit Issuer', landing: '/tabs/pi-main' },
    ],
  },
  highRisk: {
    heading: 'High Risk',
    picture: 'assets/high-risk.svg',
    permitType: PermitType.highRisk,
    face: 'highRisk',
    roles: [
      { code: 'REQUESTER', label: 'Requestor', landing: '/requester' },
      { code: 'SUPERVISOR', label: 'Supervisor', landing: '/supervisor' },
      { code: 'PI', label: 'Permit Issuer', landing: '/permitissuer' },
    ],
  },
  siteChecklists: {
    heading: 'SSTA/SSKA',
    picture: 'assets/site-checklists.svg',
    permitType: PermitType.siteChecklists,
    face: 'everybody',
    roles: [
      { code: 'REQUESTER', label: 'Requestor', landing: '/tabs-ss/requester-ss-landing' },
      { code: 'SUPERVISOR', label: 'Supervisor', landing: '/tabs-ss/supervisor-ss-landing' },
    ],
  },
  compliance: {
    heading: 'Compliance Management',
    picture: 'assets/compliance.svg',
    permitType: PermitType.compliance,
    face: 'contractors',
    roles: [
      { code: 'QA', label: 'Quality Assessment', landing: '/tabs-cm/qa-cm-landing' },
      { code: 'CI', label: 'Compliance Inspection', landing: '/tabs-cm/ci-cm-landing' },
      { code: 'REWORK', label: 'Rework', landing: '/tabs-cm/rework-cm-landing' },
    ],
  },
} satisfies Record<string, SignInModule>;
