/*
 * Tells testStories how the three roles fill in, save, submit and cancel a checklist, in one story
 * with all of them and one with reworkers alone. PARTS ties a role to its page, its statuses and
 * its request, so the same acts serve everyone. Entries go through change, which edits the first
 * segment of the draft, and send later compares the draft with the record. The remarks in unsent
 * are kept apart from both, to notice if a phone loses one.
 */
import type { Type } from '@angular/core';
import { expect } from 'vitest';
import { complianceChecklist } from '../../../permit-server/demo/checklists.ts';
import { type AssessedSegment, type Checklist, settle } from '../../../permit-server/compliance/checklist.ts';
import type { World } from '../../../permit-server/world.ts';
import { type Kind, type Phone, type Tap, testStories } from '../../testing/stories';
import { isEquivalent } from '../core/merging';
import type { Segment } from './assessment';
import { AssessmentScreenComponent } from './assessment-screen.component';
import { ChecklistCmService } from './checklist-cm.service';
import { type Part, isCancelled } from './checklist-status';
import { InspectionComponent } from './ci-cm-assess/inspection.component';
import { OpenChecklistService, isToRead } from './open-checklist';
import { QaCmAssessPage } from './qa-cm-assess/qa-cm-assess.page';
import { ReworkCmAssessPage } from './rework-cm-assess/rework-cm-assess.page';
import { TabsCmPage } from './tabs-cm.page';

type ChecklistPhone = Phone<Checklist, OpenChecklistService>;

/** The page on which each role answers, the statuses in which it can, and the request that submits the answers. */
const PARTS: Record<Part, { page: object; open: string[]; call: string }> = {
  QA: { page: QaCmAssessPage, open: ['QA CREATED', 'QA REVERTED'], call: 'submit-checklist-request' },
  CI: {
    page: InspectionComponent,
    open: ['QA COMPLETED', 'CI CREATED', 'CI REVERTED', 'CI CANCELLED'],
    call: 'inspect-checklist-request',
  },
  REWORK: { page: ReworkCmAssessPage, open: ['CI COMPLETED'], call: 'submit-rework-segment' },
};

/** The event by which the verifier returns what was submitted. */
const RETURNED = new Map([
  ['QA SUBMITTED', 'returned'],
  ['CI SUBMITTED', 'inspection returned'],
  ['REWORK SUBMITTED', 'rework returned'],
]);

const partOf = ({ role }: ChecklistPhone) => PARTS[role as Part];
/** The status on the user's screen, or in the record if it isn't open. */
const statusOn = ({ open, record }: ChecklistPhone) => open?.current.record.checklist_status ?? record.status;
/** Whether a colleague is already inspecting it. */
const isTakenByColleague = (phone: ChecklistPhone, { status, rows } = phone.record) =>
  phone.role === 'CI' &&
  /^CI (?!CANCELLED)/.test(status) &&
  !rows.some((row) => row.active && row.role_user_id === `person-${phone['who'][0]}`);
/**
 * The status is the one on the screen, so a user with an outdated screen may still try. Whether a
 * colleague has taken over is judged by the open checklist if there is one, and otherwise by the
 * record.
 */
const mayAssess = (phone: ChecklistPhone) =>
  partOf(phone).open.includes(statusOn(phone)) &&
  !(phone.open ? phone.role === 'CI' && isToRead(phone.open.current) : isTakenByColleague(phone));
/**
 * Narrower than mayAssess: an inspector can begin at 'QA COMPLETED', but has nothing to cancel
 * yet. A rework can never be cancelled, because 'CI COMPLETED' is its only open status.
 */
const mayCancel = (phone: ChecklistPhone) =>
  mayAssess(phone) && [`${phone.role} CREATED`, `${phone.role} REVERTED`].includes(statusOn(phone));

/** Remarks on a rework that haven't been sent. The phone must keep them, even if a colleague changes the checklist. */
const unsent = new WeakMap<ChecklistPhone, { remark: string; at: number }>();
/**
 * In milliseconds: 604,800,000. Once a remark is this old, assess no longer expects to find it.
 */
const WEEK = 7 * 24 * 3_600_000;

async function assess(phone: ChecklistPhone): Promise<QaCmAssessPage> {
  const page = await phone.show('checklist', partOf(phone).page as Type<QaCmAssessPage>);
  const { remark, at = 0 } = unsent.get(phone) ?? {};
  if (remark && Date.now() - at < WEEK) {
    // Looking at the first segment is enough, because change edits no other. An empty remark isn't
    // checked.
    expect(page['work'].entries().segments[0].remark, 'The phone has lost an unsent remark').toBe(remark);
  }
  return page;
}

/** Changes the first segment. */
async function change(
  phone: ChecklistPhone,
  part: string,
  enter: (segment: Segment) => Partial<Segment>,
): Promise<void> {
  const { entries } = (await assess(phone))['work'];
  // The entered fields replace those of the first segment; its other fields and the remaining
  // segments stay as they are.
  entries.update(({ segments: [first, ...others], ...more }) => {
    phone.touches(`${phone.role} 0 ${part}`);
    const segment = { ...first, ...enter(first) };
    // Noted for every change to a rework, even if only a photo was added, so the week starts again
    // each time.
    if (phone.role === 'REWORK') unsent.set(phone, { remark: segment.remark ?? '', at: Date.now() });
    return { ...more, segments: [segment, ...others] };
  });
}

/** The remarks, photos and answers that aren't empty, by the index of their segment. */
function answersBySegment(who: string, segments: AssessedSegment[]): Record<string, unknown> {
  // The keys use positions, not names, because withTwins makes names occur twice. A remark in the
  // first QA segment is 'QA 0 remark', and the answer to its second item is 'QA 0 1'. Something
  // empty keeps its key, with the value undefined.
  const answers = segments.flatMap(({ item, remark, image_urls = [] }, place) => [
    [`${who} ${place} remark`, remark || undefined],
    [`${who} ${place} photos`, image_urls.length ? image_urls : undefined],
    ...item.map((item, number) => {
      // Only the first cause code is read, and 'N/A' counts as no answer.
      const { comply } = item.cause_code[0];
      return [`${who} ${place} ${number}`, comply === 'N/A' ? undefined : comply];
    }),
  ]);
  return Object.fromEntries(answers) as Record<string, unknown>;
}

const answersIn = ({ qa, ci, rework }: Checklist): Record<string, AssessedSegment[]> => ({
  QA: qa.assessment,
  CI: ci.assessment,
  REWORK: rework,
});
/** Rework isn't compared: it is entered again each time. */
const parts = ({ qa, ci }: Checklist) => ({
  ...answersBySegment('QA', qa.assessment),
  ...answersBySegment('CI', ci.assessment),
});

async function send(phone: ChecklistPhone, isLast: boolean): Promise<Tap<Checklist>> {
  const page = await assess(phone);
  const { role } = phone;
  // The rework page has no save, so it is undefined there. That does no harm, because reworkers
  // are only offered to submit.
  const [work, save, submit] = [page['work'], page['save'], page['submit']];
  // Taken before anything is sent: isShown needs these answers even if the draft is gone by then.
  const { assessment } = work.toSave().checklist_segment;
  const screen = phone.part(AssessmentScreenComponent, { by: role === 'REWORK' ? 'Rework' : role, work });
  // The record doesn't show whose rework it is: after an attempt without a response, it may be this one.
  const mayBeIn = role === 'REWORK' && work.entries.isUnconfirmed();
  // Submitting must also move the status on. For QA, 'QA SUBMITTED' will do, but 'QA REVERTED'
  // won't, because it is still open for answers.
  const isShown = (record = phone.record) =>
    (mayBeIn || isEquivalent(answersIn(record)[role], assessment)) &&
    (!isLast || (record.status.startsWith(role) && !partOf(phone).open.includes(record.status)));
  // The parts of the record that matter to this user: whether a colleague took over, whether
  // answers are still accepted, the verifier's remark and the answers of the same role. Inspection
  // and rework share one remark.
  const dependsOn = (record: Checklist) => [
    isTakenByColleague(phone, record),
    partOf(phone).open.includes(record.status),
    role === 'QA' ? record.qa.revert_remark : record.ci.revert_remark,
    // No screen shows a colleague's rework.
    role === 'REWORK' || answersBySegment('', answersIn(record)[role]),
  ];
  // Without a request for a save: the answers may have reached the record with an earlier attempt to submit them.
  const call = isLast ? partOf(phone).call : undefined;
  const sends = async () => {
    // Forgotten before the request starts, because the draft may be gone afterwards, and assess
    // would then report a lost remark.
    unsent.delete(phone);
    await submit();
  };
  return { call, go: () => screen['send'](isLast ? sends : save, isLast), isShown, dependsOn };
}

/** A checklist with two segments of the same name, each with two items of the same name. */
const withTwins = (last: Parameters<typeof complianceChecklist>[1]) => (world: World) => {
  for (const { segment } of world.checklistTypes) {
    // The item is doubled before the segment. The second segment is the same object as the first,
    // so it has both items as well.
    segment[0].item.push(segment[0].item[0]);
    segment.push(segment[0]);
  }
  // Comes last, so that the checklist is created in a world whose types already have the twins.
  return complianceChecklist(world, last);
};

const REWORKERS = { Bala: ['bala', '4:REWORK'], Fatin: ['fatin', '4:REWORK'] };
const ALL = {
  open: OpenChecklistService,
  parts,
  acts: {
    'photographs the site': {
      isOffered: mayAssess,
      act: async (phone) => {
        await assess(phone);
        const photo = await phone.photograph();
        // Filled inside the callback, which sees the photos at the moment they are replaced. Both
        // the old and the new ones are then handed to the phone.
        let old: Segment['photos'] = [];
        await change(phone, 'photos', ({ photos }) => {
          old = photos;
          return { photos: [photo] };
        });
        await phone.replace(old, photo);
      },
    },
    'writes a remark': {
      isOffered: mayAssess,
      act: (phone) => change(phone, 'remark', () => ({ remark: phone.uniqueText() })),
    },
    // The remark makes each user's answers different.
    'answers an item with a remark': {
      isOffered: mayAssess,
      act: async (phone) => {
        await change(phone, 'remark', () => ({ remark: phone.uniqueText() }));
        // 'Yes' turns into 'No', and anything else, even a missing answer, into 'Yes'. So the
        // answer changes every time.
        await change(phone, '0', ({ items: [first, ...others] }) => ({
          items: [{ ...first, answer: first.answer === 'Yes' ? 'No' : 'Yes' }, ...others],
        }));
      },
    },
    'saves the assessment': {
      isOffered: (phone) => phone.role !== 'REWORK' && mayAssess(phone),
      act: (phone) => send(phone, false),
    },
    'submits the assessment': { isOffered: mayAssess, act: (phone) => send(phone, true) },
    'cancels the assessment': {
      isOffered: mayCancel,
      act: async (phone) => {
        await assess(phone);
        const checklists = phone.get(ChecklistCmService);
        const { _id } = phone.record;
        const cancel = () =>
          phone.role === 'QA' ? checklists.cancelQaAssess(_id) : checklists.cancelCiAssess(_id);
        const isShown = () => isCancelled(phone.record.status);
        const go = async () => {
          // Collected before the cancellation, because the inspector's answers are emptied below
          // and their keys would be missing.
          const answers = Object.keys(parts(phone.record));
          const isTold = await phone.part(TabsCmPage, {})['cancel'](cancel, phone.open!.current);
          // The next inspection starts from the beginning.
          if (phone.record.status === 'CI CANCELLED') phone.record.ci.assessment = [];
          // The answers count as touched only if the record is cancelled now. An attempt that
          // failed leaves them as they were.
          if (isShown()) phone.touches(...answers);
          return isTold;
        };
        return {
          call: `cancel-checklist-${phone.role.toLowerCase()}`,
          go,
          isShown,
          // Only the status matters: answers that a colleague changes meanwhile don't stand in the
          // way of a cancellation.
          dependsOn: ({ status }) => status,
          isDecision: true,
        };
      },
    },
    'gets the checklist back from the verifier': {
      isOffered: ({ record }) => RETURNED.has(record.status),
      // isOffered admits only the statuses in RETURNED, so there is always an event. 'CI
      // SUBMITTED', for example, leads to 'inspection returned'.
      act: async ({ record, world }) =>
        settle(world, record, RETURNED.get(record.status)!, { remark: 'Look again' }),
    },
  },
} satisfies Partial<Kind<Checklist, OpenChecklistService>>;

// Two different inspectors take part, so that one can find the checklist taken by the other. The
// second phones let the same user work in two places.
testStories<Checklist, OpenChecklistService>('compliance checklist', {
  ...ALL,
  phones: {
    Zainab: ['zainab', '4:QA'],
    'Zainab on a second phone': ['zainab', '4:QA'],
    Daniel: ['daniel', '4:CI'],
    'Daniel on a second phone': ['daniel', '4:CI'],
    Gopal: ['gopal', '4:CI'],
    ...REWORKERS,
  },
  begin: (
    ['described', 'returned', 'completed', 'inspected', 'inspection returned', 'accepted'] as const
  ).map(withTwins),
});

// With reworkers alone, saving and cancelling are never offered. What remains is entering,
// submitting and getting the checklist back.
testStories<Checklist, OpenChecklistService>('rework of a compliance checklist', {
  ...ALL,
  phones: REWORKERS,
  begin: [withTwins('accepted')],
});
