/*
 * Creates demo permits and change requests by taking them through their events at times in the
 * past. Each builder gives its history table to replay, which returns a world with its own clock
 * and the events to go through. The builder makes a draft, saves its forms and then performs the
 * events one by one as the people in the permit's rows. Everything that depends on time has to use
 * the past world, whose clock moves on as the loop takes the next event. demoPermits calls the
 * builders with the cases that the demo shows.
 */
import type { Section } from '../workflow.ts';
import { addChangeForms, newChange } from '../permits/change-requests.ts';
import { enter, leave } from '../permits/decisions.ts';
import { fillIn } from '../permits/drafting.ts';
import { newPermit, saveForms } from '../permits/forms.ts';
import type { Permit, PermitChange } from '../permits/permit.ts';
import type { World } from '../world.ts';
import { fieldTeam, gasTest, hotWork, issuer, projectDetails, standBy } from './confined-space-forms.ts';
import {
  changeForms,
  highRiskEquipment,
  highRiskProject,
  highRiskWork,
  otherSafeguards,
  safeDistance,
} from './high-risk-forms.ts';
import { actingAs, decideAsUsual, face, holder, replay } from './replay.ts';

/** The possible latest events of a confined-space permit, each with the event that usually comes before it. */
const confinedSpaceHistory = {
  drafted: '',
  requested: 'drafted',
  'filled in': 'requested',
  submitted: 'filled in',
  approved: 'submitted',
  rejected: 'submitted',
  reopened: 'rejected',
  accepted: 'approved',
  entered: 'accepted',
  left: 'entered',
  closed: 'left',
  terminated: 'accepted',
  expired: 'accepted',
  acknowledged: 'closed',
  cancelled: 'requested',
};

/**
 * The options other than ago, es and ae are collected as form overrides, so a new option that is
 * no form has to be taken out by name as well.
 */
interface ConfinedSpaceOptions {
  /** Hours since the last event. */
  ago?: number;
  /** Ids of people. By default, the first demo person of the role. */
  es?: string;
  /**
   * Each person listed becomes an entrant in the team, and each one enters and leaves when the
   * permit gets that far.
   */
  ae?: string[];
  /** Overrides for the valid demo forms. */
  gasTest?: Section;
  standBy?: Section;
}

/**
 * Creates a confined-space permit whose latest event is `last`. The demo people go through all earlier events, as in the
 * client.
 */
export function confinedSpacePermit(
  world: World,
  last: keyof typeof confinedSpaceHistory,
  { ago, es = holder(world, '1:ES'), ae = [holder(world, '1:AE')], ...forms }: ConfinedSpaceOptions = {},
): Permit {
  // For "entered" with ago 5 there are six events, from requested to entered, as a draft is the
  // starting point and no event. The clock starts 5 hours and 60 minutes back, requested falls 5
  // hours 50 minutes ago and entered exactly 5 hours ago.
  const { past, events } = replay(world, confinedSpaceHistory, last, ago);
  const permit = newPermit(past, es, 1);
  permit.permit_is_TP = false;
  // The draft holds what is known before the request. The parts of the gas tester, stand-by person
  // and entrants follow at "filled in".
  saveForms(permit, {
    permit_form_project_details: projectDetails(),
    permit_form_team_members: {
      es_id: es,
      agt_id: holder(world, '1:AGT'),
      sp_id: holder(world, '1:SP'),
      ae_team_members: ae.map((ae_id) => ({ ae_id })),
      field_team_members: fieldTeam(past),
    },
    permit_form_permit_issuer: { ...issuer(), permit_issuer_id: holder(world, '1:PI') },
    permit_form_work_type_confined_space: { form_segment_es: hotWork(past) },
  });
  // These are functions so that the forms are made when the event happens, with the clock of that
  // moment. Overrides come last and replace single fields: a second_intake_oxygen of 19.1 leaves
  // the other readings as they were. The overrides stay inside forms because variables named
  // gasTest and standBy would hide the imported functions.
  const parts: Record<string, (person: string) => Section> = {
    AGT: () => ({ form_segment_agt: { ...gasTest(past), ...forms.gasTest } }),
    SP: () => ({ form_segment_sp: { ...standBy(past), ...forms.standBy } }),
    AE: (ae_id) => ({ form_segment_ae: [{ ae_id, is_healthy: true }] }),
  };
  // Taking an event moves the clock on by ten minutes. Collecting the events in an array first
  // would date them all at the time of the last one.
  for (const event of events) {
    if (event === 'filled in') {
      // Rows of roles without a part of their own, such as ES, are passed over.
      for (const { role, role_user_id } of permit.rows.filter((row) => row.role in parts)) {
        const permit_form_work_type_confined_space = parts[role](role_user_id);
        // The id matters with several entrants: without it, actingAs would take the first AE row
        // for each of them.
        const session = actingAs(world, permit, role, role_user_id);
        const sent = { permit_forms: { permit_form_work_type_confined_space }, ...face(world, session) };
        fillIn(past, permit, sent, session);
      }
    } else if (event === 'entered') {
      // All entrants enter at the same clock time, each in a session of their own.
      for (const entrant of ae) enter(past, permit, actingAs(world, permit, 'AE', entrant));
    } else if (event === 'left') {
      // The Entry Supervisor's session records the exit of each entrant, so the entrant is passed
      // separately.
      for (const entrant of ae) leave(past, permit, entrant, actingAs(world, permit, 'ES'));
    } else {
      // The remaining events are decisions. The acting role is the first one that the permit's own
      // event table names for the event.
      decideAsUsual(past, permit, event);
    }
  }
  return permit;
}

/** The same for high-risk permits. */
const highRiskHistory = {
  drafted: '',
  requested: 'drafted',
  returned: 'requested',
  submitted: 'requested',
  approved: 'submitted',
  rejected: 'submitted',
  amended: 'rejected',
  closed: 'approved',
  terminated: 'approved',
  expired: 'approved',
  acknowledged: 'closed',
  cancelled: 'requested',
};

/**
 * Works as for confined spaces: ago is in hours, and requester is a person's id that defaults to
 * the first holder of the role.
 */
interface HighRiskOptions {
  ago?: number;
  requester?: string;
  /** The work is near high voltage, where the safe distances are kept or not. */
  highVoltage?: 'safe' | 'not safe';
}

/**
 * Unlike in a confined-space permit, all forms are saved before the first event, so the loop has
 * nothing but decisions to make.
 */
export function highRiskPermit(
  world: World,
  last: keyof typeof highRiskHistory,
  { ago, requester = holder(world, '2:REQUESTER'), highVoltage }: HighRiskOptions = {},
): Permit {
  const { past, events } = replay(world, highRiskHistory, last, ago);
  // Both values of highVoltage are non-empty strings, so "not safe" passes the 2 as well.
  const permit = newPermit(past, requester, 2, highVoltage ? 2 : undefined);
  // Without highVoltage the safety distance form is undefined. Otherwise "safe" gives the kept
  // distances and "not safe" the other safeguards.
  saveForms(permit, {
    permit_form_safety_distance:
      highVoltage && (highVoltage === 'safe' ? safeDistance() : otherSafeguards(past)),
    permit_form_project_details: highRiskProject(past),
    permit_form_team_members: {
      requester_id: requester,
      supervisor_id: holder(world, '2:SUPERVISOR'),
      field_team_members: fieldTeam(past),
    },
    permit_form_permit_issuer: { ...issuer(), permit_issuer_id: holder(world, '2:PI') },
    permit_form_work_type_high_risk: { ...highRiskWork(past), ...highRiskEquipment(past) },
  });
  for (const event of events) decideAsUsual(past, permit, event);
  return permit;
}

/**
 * A submitted change comes straight after the request; "returned" is a branch that ends there.
 */
const changeHistory = {
  drafted: '',
  requested: 'drafted',
  returned: 'requested',
  submitted: 'requested',
  approved: 'submitted',
  rejected: 'submitted',
  cancelled: 'requested',
};

/** Creates a request to change an approved high-risk permit. */
export function changeRequest(
  world: World,
  permit: Permit,
  last: keyof typeof changeHistory,
  { ago }: { ago?: number } = {},
): PermitChange {
  const { past, events } = replay(world, changeHistory, last, ago);
  // The change is requested by the person in the REQUESTER row of the permit, whoever that is, so
  // the permit needs such a row.
  const session = actingAs(world, permit, 'REQUESTER');
  const change = newChange(past, permit, ` Permit no. ${permit.number} Modification`, session);
  addChangeForms(past, change, changeForms(past), session);
  // The decisions go to the change and leave the permit's own events alone.
  for (const event of events) decideAsUsual(past, change, event);
  return change;
}

/** Creates permits in every status, oldest first, so that all roles have something to open. */
export function demoPermits(world: World): void {
  // Used as a calibration date that ran out 24 hours before the demo starts.
  const yesterday = world.now() - 86_400_000;
  // A certificate in this team has expired since. The client says so when the team is copied.
  confinedSpacePermit(world, 'acknowledged', { ago: 120, es: 'person-yusof', ae: ['person-osman'] });
  // Oldest first holds within each kind: these run from 120 hours ago to half an hour, then the
  // high-risk permits start again at 98. People named here by id have to exist in people.ts, where
  // the id is "person-" and the username.
  confinedSpacePermit(world, 'acknowledged', { ago: 96 });
  confinedSpacePermit(world, 'terminated', { ago: 73 });
  confinedSpacePermit(world, 'expired', { ago: 50 });
  confinedSpacePermit(world, 'closed', { ago: 26 });
  confinedSpacePermit(world, 'rejected', { ago: 22 });
  confinedSpacePermit(world, 'reopened', { ago: 20 });
  confinedSpacePermit(world, 'entered', { ago: 5, ae: ['person-kumar', 'person-jamal'] });
  confinedSpacePermit(world, 'accepted', { ago: 4, gasTest: { PGD_calibration_expiry_date: yesterday } });
  confinedSpacePermit(world, 'approved', { ago: 2 });
  confinedSpacePermit(world, 'submitted', { ago: 1.5, gasTest: { second_intake_oxygen: 19.1 } });
  confinedSpacePermit(world, 'filled in', {
    ago: 1,
    gasTest: { first_intake_methane: 12, PGD_calibration_expiry_date: yesterday },
  });
  confinedSpacePermit(world, 'requested', { ago: 0.5 });

  highRiskPermit(world, 'acknowledged', { ago: 98 });
  highRiskPermit(world, 'terminated', { ago: 74 });
  highRiskPermit(world, 'expired', { ago: 51 });
  highRiskPermit(world, 'closed', { ago: 27 });
  // A Requestor with a running permit can't request another, so these belong to a second one: the first stays free to try it.
  const requester = 'person-nadia';
  highRiskPermit(world, 'rejected', { ago: 21, requester });
  highRiskPermit(world, 'amended', { ago: 19, requester });
  // Both changes below need this permit. It was approved 3 hours ago, and the first change starts
  // 2 hours and 10 minutes ago, so each change is younger than the approval.
  const running = highRiskPermit(world, 'approved', { ago: 3, requester });
  changeRequest(world, running, 'requested', { ago: 2 });
  changeRequest(world, running, 'submitted', { ago: 1 });
  highRiskPermit(world, 'submitted', { ago: 1, requester, highVoltage: 'safe' });
  highRiskPermit(world, 'submitted', { ago: 0.7, requester, highVoltage: 'not safe' });
  highRiskPermit(world, 'requested', { ago: 0.5, requester });
}
