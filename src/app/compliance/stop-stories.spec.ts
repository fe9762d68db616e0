/*
 * Tells testStories what users can do around stopping and resuming work, and what has to hold
 * afterwards. An act first brings its page onto the phone, then mostly returns a tap: the function
 * that sends, with the conditions by which its result is recognised. Orders can be held back for
 * each checklist and arrive during a later act, so the screen and the record may disagree for a
 * while. The second story runs with a server that doesn't report the status.
 */
import { complianceChecklist } from '../../../permit-server/demo/checklists.ts';
import type { Checklist } from '../../../permit-server/compliance/checklist.ts';
import { expect, vi } from 'vitest';
import { type Act, type Phone, type Tap, testStories } from '../../testing/stories';
import { UserError } from '../core/api/failure';
import type { Person } from '../people/person';
import { OpenChecklistService } from './open-checklist';
import { QaCmDivisionsPage } from './qa-cm-divisions/qa-cm-divisions.page';
import { QaCmInfoPage } from './qa-cm-info/qa-cm-info.page';
import { QaCmMembersPage } from './qa-cm-members/qa-cm-members.page';
import { QaCmStopPage } from './qa-cm-stop/qa-cm-stop.page';

// Maps need a real page.
vi.mock('leaflet', () => ({}));

type ChecklistPhone = Phone<Checklist, OpenChecklistService>;

const STOPPED = 'QA STOP WORK';
/**
 * What the phone shows comes first, even if it is out of date. The record counts only while no
 * checklist is open.
 */
const isStopped = ({ open, record }: ChecklistPhone) =>
  (open?.current.record.checklist_status ?? record.status) === STOPPED;

/**
 * Whether the checklist is still a draft, on the phone where it was started. The list opens the stop-work step only while work is
 * stopped.
 */
const isDraft = (phone: ChecklistPhone) =>
  phone['name'] === 'Zainab' && phone.record.status === 'QA CREATED' && !phone.record.orders.length;
const isAtStop = ({ router }: ChecklistPhone) => router.url.includes('step=stop');
/**
 * A checklist that is open at another step offers no stop. If none is open, it has to be stopped
 * or a draft.
 */
const mayStop = (phone: ChecklistPhone) =>
  isAtStop(phone) || (!phone.open && (isStopped(phone) || isDraft(phone)));

async function atStop(phone: ChecklistPhone): Promise<QaCmStopPage> {
  // The parameters are merged, so others in the address survive. The empty command list keeps the
  // current path.
  const queryParams = { id: phone.record._id, step: 'stop' };
  await phone.router.navigate([], { queryParams, queryParamsHandling: 'merge' });
  const page = await phone.show('checklist', QaCmStopPage);
  await phone.settle();
  return page;
}

const dependsOn = ({ status }: Checklist) => status;

/** Requests that will reach the server later, by their checklist. */
const delayed = new WeakMap<Checklist, (() => Promise<unknown>)[]>();
/**
 * set returns the map, so the second get finds the array just stored. Callers can push to the
 * result.
 */
const delayedFor = (record: Checklist) => delayed.get(record) ?? delayed.set(record, []).get(record)!;
const deliverDelayed = async (record: Checklist) => {
  // splice empties the list before the first request is sent, so none is sent twice if another
  // delivery starts meanwhile. A request that fails doesn't hold up the next.
  for (const send of delayedFor(record).splice(0)) await send().catch(() => undefined);
};

/**
 * Delays the orders from now on, or sends them right after the delayed ones. The returned function tells whether any order was
 * sent.
 */
function watchOrders(record: Checklist, isSlow = false): () => boolean {
  // The present fetch is kept, because the stub below replaces the global one: calling fetch
  // inside it would call the stub again without end.
  const line = fetch;
  let isSent = false;
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const send = () => line(...request);
    // Only PUT requests count as orders. Everything else passes at once, even over a slow
    // connection.
    if (request[1]?.method !== 'PUT') return send();
    // A delayed order counts as sent, too: the tap did cause a request.
    isSent = true;
    // The delayed orders go first, so the server gets them in the sequence in which they were
    // given.
    if (!isSlow) return deliverDelayed(record).then(send);
    delayedFor(record).push(send);
    // fetch also rejects with a TypeError if the network fails, so the page can't know that the
    // order will still arrive.
    throw new TypeError('No network');
  });
  return () => isSent;
}

type Order = keyof QaCmStopPage['remarks'];

/** The remark for an order. An existing one is kept. */
function reason(phone: ChecklistPhone, page: QaCmStopPage, status: Order): string {
  const remark = page['remarks'][status];
  // An existing remark is returned unchanged, so a second attempt at an order carries the same
  // text as the first.
  if (!remark()) remark.set(phone.uniqueText());
  return remark();
}

/** Stops or resumes the work, if the screen offers it: stopping unless work is known to be stopped, and otherwise resuming. */
async function order(phone: ChecklistPhone, status: Order, isSlow = false): Promise<Tap<Checklist> | void> {
  const page = await atStop(phone);
  const isStop = status === 'STOP WORK';
  // An unknown status counts as not stopped. If isStopped is undefined, 'STOP WORK' compares false
  // with true and goes on, while 'RESUME WORK' compares false with false and ends here.
  if (!!page['workStatus']().isStopped === isStop) return;
  const { record } = phone;
  const { orders } = record;
  const remark = reason(phone, page, status);
  const isShown = () => (record.status === STOPPED) === isStop;
  const go = async () => {
    const isSent = watchOrders(record, isSlow);
    // The failure is held back, so that the screen is compared with the record after a failed
    // attempt as well. An unknown status claims nothing and isn't compared.
    const fails = await page['sendStatus'](status, remark).catch((failure) => failure as Error);
    if (isSent() && page['workStatus']().isStopped !== undefined) {
      expect(page['workStatus']().isStopped, 'The screen shows the wrong status').toBe(
        record.status === STOPPED,
      );
    }
    // A failure may happen without any request, but a success may not. That is why the failure is
    // thrown before the last check.
    if (fails) throw fails;
    expect(isSent(), 'Success was shown, but nothing was sent').toBe(true);
  };
  // A stop depends on nothing in the record, whereas a resume depends on its status.
  if (isStop) return { go, isShown, dependsOn: () => undefined };
  // False if the order before the last was a permanent stop, or if a stop has this very remark.
  // With a stop 'a' and then a resume 'b', the remark 'b' gives true. With fewer than two orders,
  // at(-2) is undefined and the first condition holds.
  const isWarned = () =>
    orders.at(-2)?.status !== 'PERMANENT STOP WORK' &&
    !orders.some((order) => order.status === 'STOP WORK' && order.remark === remark);
  return { call: 'update-stop-work', go, isShown, isWarned, dependsOn, isDecision: true };
}

const person = (_id: string) => ({ _id, full_name: _id }) as Person;

const parts = ({ forms }: Checklist) => ({
  place: forms.checklist_regional_info,
  details: forms.checklist_project_details,
  team: forms.checklist_team_members,
});

/** Saves a step of a new draft. The record shows it once it contains this text. */
function saves(
  phone: ChecklistPhone,
  part: keyof ReturnType<typeof parts>,
  call: string,
  text: string,
  go: () => Promise<boolean>,
): Tap<Checklist> {
  phone.touches(part);
  // Looks for the text anywhere in the saved part, so the text has to be unique. A part that is
  // still undefined has no JSON, and counts as not shown.
  const isShown = () => !!JSON.stringify(parts(phone.record)[part])?.includes(text);
  return { call, go, isShown, dependsOn: () => undefined };
}

const CONTINUES: Act<Checklist, OpenChecklistService> = {
  isOffered: mayStop,
  act: async (phone) => {
    const page = await atStop(phone);
    const { record } = phone;
    // The status as the user sees it before the tap. The checks below measure the outcome against
    // it.
    const { isStopped: shown, isUncheckable } = page['workStatus']();
    let isThere = false;
    const go = async () => {
      // A function, because the record can change while next runs: isTold keeps the result from
      // before, and a later call gives the one from afterwards.
      const isSo = () => shown === (record.status === STOPPED);
      const isTold = isSo();
      // With two orders before the tap and three afterwards, slice(2) leaves just the new one.
      const { length } = record.orders;
      // Only the wrapper matters here, not the returned function: if next sends an order, the
      // delayed ones arrive before it.
      watchOrders(record);
      isThere = await page['next']();
      const isForGood = record.orders.slice(length).some(({ status }) => status === 'PERMANENT STOP WORK');
      expect(shown || !isForGood, 'Work was stopped permanently although it was not shown as stopped').toBe(
        true,
      );
      if (isThere) {
        // An undefined status isn't enough to leave: the screen must have shown that work goes on,
        // or the stop has become permanent, or the status can't be checked.
        expect(
          shown === false || isForGood || isUncheckable,
          'The user left stopped work without a question',
        ).toBe(true);
        phone.leave();
      } else if (phone.failure instanceof UserError) {
        // An error for the user has to bring news. It fails here if the screen was right both
        // before and after the tap and the server does report the status.
        expect(
          isTold && isSo() && !record.isSilent,
          'A change was reported that the screen had already shown',
        ).toBe(false);
      }
      return isThere;
    };
    // The status may come only from the list, which may not load now: then the user leaves with the last known status.
    const dependsOn = ({ status, isSilent }: Checklist) => isSilent || status;
    // Being let through isn't enough: a record that is still stopped is accepted only if the page
    // couldn't check it.
    const isShown = () => isThere && (record.status !== STOPPED || !!isUncheckable);
    return { go, isShown, dependsOn, isDecision: true };
  },
};

// Each of the three stages is tried with and without a silent server, which makes six beginnings.
testStories<Checklist, OpenChecklistService>('stopping work during an assessment', {
  phones: {
    Zainab: ['zainab', '4:QA'],
    'Zainab on a second phone': ['zainab', '4:QA'],
  },
  begin: (['begun', 'described', 'stopped'] as const).flatMap((last) =>
    [false, true].map((isSilent) => (world) => Object.assign(complianceChecklist(world, last), { isSilent })),
  ),
  open: OpenChecklistService,
  parts,
  acts: {
    'enters the place': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmDivisionsPage);
        // Used as the ID of the state, so that saves can find it in the record.
        const stateId = phone.uniqueText();
        page['place'].patch({ stateId });
        page['division'].set({
          division_id: 'division-net',
          values: [{ _id: 'value-north', name: 'North' }],
        });
        return saves(phone, 'place', 'update-regional-info', stateId, () => page['next']());
      },
    },
    'enters the details': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmInfoPage);
        const type = [{ _id: 'type-excavation', name: 'Excavation' }];
        const work = phone.uniqueText();
        const lookups = { assessType: [], rollCall: [], serviceCategory: [], mode: [], checklistType: type };
        // Fixed lists take the place of the page's lookups. They contain the type that is chosen
        // below.
        Object.assign(page['lookups'], { value: () => lookups });
        page['project'].set({
          category: 'Other',
          number: 'ZAV 17',
          vendor: { vendor_number: null },
        } as never);
        page['enter']({
          company: { _id: 'contractor-1', name: 'Kavrena' },
          chosen: { checklistType: type[0]._id, mode: 'On Site' },
          work,
          site: { latitude: 3.139, longitude: 101.6869 },
        });
        return saves(phone, 'details', 'update-checklist-details', work, () => page['next']());
      },
    },
    'enters the team': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmMembersPage);
        // The search in saves is case-sensitive, so the name is in capitals from the start.
        const name = phone.uniqueText().toUpperCase();
        page['enter']({
          leader: person('person-aminah'),
          members: [{ byHand: { name, number: 'A1' } }],
          verifier: person('person-gopal'),
        });
        return saves(phone, 'team', 'update-team-members', name, () => page['next']());
      },
    },
    'stops the work': { isOffered: mayStop, act: (phone) => order(phone, 'STOP WORK') },
    'stops the work over a slow connection': {
      isOffered: mayStop,
      act: (phone) => order(phone, 'STOP WORK', true),
    },
    'resumes the work': { isOffered: mayStop, act: (phone) => order(phone, 'RESUME WORK') },
    'resumes the work over a slow connection': {
      isOffered: mayStop,
      act: (phone) => order(phone, 'RESUME WORK', true),
    },
    'waits until a delayed order arrives': {
      isOffered: ({ record }) => !!delayedFor(record).length,
      act: ({ record }) => deliverDelayed(record),
    },
    'leaves the remark for a stop overnight': {
      isOffered: mayStop,
      act: async (phone) => {
        const page = await atStop(phone);
        if (page['workStatus']().isStopped) return;
        const remark = reason(phone, page, 'STOP WORK');
        // 20 hours are 72,000,000 milliseconds.
        vi.advanceTimersByTime(20 * 3_600_000);
        phone.wake();
        await phone.settle();
        // If the remark were lost, reason would enter a new one, and the two would differ.
        expect(reason(phone, page, 'STOP WORK')).toBe(remark);
      },
    },
    'continues to the assessment': CONTINUES,
    'refreshes the screen': {
      isOffered: ({ open }) => !!open,
      // A failed refresh is ignored, and void leaves no result that could be taken for a tap.
      act: async ({ open }) => void (await open!.refresh().catch(() => undefined)),
    },
  },
});

testStories<Checklist, OpenChecklistService>('stopping work if the server never reports the status', {
  phones: { Zainab: ['zainab', '4:QA'] },
  begin: (['described', 'stopped'] as const).map((last) => (world) => {
    // The text is truthy, so the checks of isSilent above treat it like true, and dependsOn in
    // CONTINUES gives the same value for every status.
    return Object.assign(complianceChecklist(world, last), { isSilent: 'in lists, too' });
  }),
  open: OpenChecklistService,
  parts,
  acts: {
    // The server refuses a second order, and the record doesn't show why.
    'stops the work': {
      isOffered: (phone) => mayStop(phone) && phone.record.status !== STOPPED,
      act: (phone) => order(phone, 'STOP WORK'),
    },
    'continues to the assessment': CONTINUES,
  },
});
