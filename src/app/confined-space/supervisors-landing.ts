/**
 * Holds the route by which the tabs page recognises supervisors.
 */
export const SUPERVISORS_LANDING = '/tabs/es-landing';
