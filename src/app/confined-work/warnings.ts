import { dateText, isExpired, timeOf } from '../core/dates';
import { nameOf, presentIn } from '../people/person';
import { ROLE_TITLES } from '../people/role-titles';
import { type PermitRecord, type PermitStatus, meaningOf } from '../permits/permit-record';
import { type AeDeclaration, type AgtSegment, partsOf } from './confined-space-work';
import { GASES, isOutOfRange, isTaken } from './gas';
import { READINGS, expiredReading } from './gas-readings';

/** A permit from the server, or one captured offline, which has no status yet. */
type WarnedPermit = Pick<PermitRecord, 'permit_forms'> & { permit_status?: PermitStatus };

interface Options {
  /** Limits the warnings to what this role, or this person, has recorded. */
  about?: { role: string; role_user_id?: string };
  /** The current time, as a signal's value where a screen may stay open overnight. */
  now?: number;
  /** Of a permit captured offline: whether its readings are over an hour old, by a clock that users can't set. */
  areUnsentReadingsOld?: boolean;
}

/** Everything recorded in a confined-space permit that endangers the people who enter. All screens use this. */
export function permitWarnings(permit: WarnedPermit, options: Options = {}): string[] {
  const { role, role_user_id } = options.about ?? {};
  const { form_segment_agt = {}, form_segment_ae } = partsOf(permit);
  const unhealthy = form_segment_ae
    .filter(({ ae_id, is_healthy }) => is_healthy === false && (!role_user_id || ae_id === role_user_id))
    .map((entrant) => `${entrantName(permit, entrant)}: Unhealthy`);
  const isAbout = (recorder: string) => !role || role === recorder;
  return [
    ...(isAbout('AGT') ? gasWarnings(permit.permit_status, form_segment_agt, options) : []),
    ...(isAbout('AE') ? unhealthy : []),
  ];
}

/** In these states the gas test has to be complete. */
const MEASURED: PermitStatus[] = ['SUBMITTED', 'APPROVED', 'ACCEPTED'];

/** Unsafe air comes first, then what makes the readings unreliable. */
function gasWarnings(status: PermitStatus | undefined, test: AgtSegment, options: Options): string[] {
  // The server may return a text or a list in its place.
  if (typeof test !== 'object' || Array.isArray(test))
    return ["The gas test can't be shown. Ask the gas tester for the results."];
  const unsafe = GASES.flatMap((gas) => {
    const values = [test[gas.first], test[gas.second]].filter((value) => isOutOfRange(gas, value));
    return values.length ? `${gas.label} ${values.map((value) => value + gas.unit).join(', then ')}` : [];
  });
  const times = READINGS.map(({ timeKey }) => timeOf(test[timeKey]));
  const isIncomplete =
    times.includes(undefined) ||
    GASES.some(({ first, second }) => !isTaken(test[first]) || !isTaken(test[second]));
  return [
    unsafe.length > 0 && `Gas reading out of safe range! ${unsafe.join(', ')}`,
    !!status && MEASURED.includes(status) && isIncomplete && 'A gas reading or its time is missing',
    !meaningOf(status).isOver && ageWarning(status, test, options),
    isExpired(test.PGD_calibration_expiry_date) && 'Please note that PGD calibration is expired!',
  ].filter((warning) => !!warning) as string[];
}

/** What has to happen before the gas tester can record new readings. All roles read this. */
const NOT_YET: Partial<Record<PermitStatus, string>> = {
  SUBMITTED: "It can't be repeated before the Permit Issuer decides.",
  APPROVED: 'Repeat it after the Entry Supervisor accepts, before anyone goes in.',
};

/**
 * Recorded readings expire like declarations, once they are from another day and over 8 hours old. Readings that aren't sent yet
 * are too old after an hour.
 */
function ageWarning(
  status: PermitStatus | undefined,
  test: AgtSegment,
  { now, areUnsentReadingsOld }: Options,
): string | false {
  if (areUnsentReadingsOld !== undefined) {
    return areUnsentReadingsOld && 'The gas readings are over an hour old. Take them again.';
  }
  const old = expiredReading(test, now);
  if (!old) return false;
  const reading = `gas reading from ${dateText(old)}`;
  // A stored permit that was captured offline can't be changed any more.
  if (!status) return `Measure again in a new permit: ${reading}`;
  const notYet = NOT_YET[status];
  return notYet ? `Too old: ${reading}. ${notYet}` : `Measure again: ${reading}`;
}

/** The team has the names of entrants with an account. Permits captured offline have them in the declarations. */
function entrantName({ permit_forms }: WarnedPermit, { ae_id, ae_full_name }: AeDeclaration): string {
  const team = presentIn(permit_forms?.permit_form_team_members?.ae_team_members);
  const person = team.find((entrant) => entrant.ae_id?._id === ae_id)?.ae_id;
  return ae_full_name || (person && nameOf(person)) || ROLE_TITLES.AE;
}
