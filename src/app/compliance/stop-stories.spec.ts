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

// A map needs a page.
vi.mock('leaflet', () => ({}));

type ChecklistPhone = Phone<Checklist, OpenChecklistService>;

const STOPPED = 'QA STOP WORK';
const isStopped = ({ open, record }: ChecklistPhone) =>
  (open?.current.record.checklist_status ?? record.status) === STOPPED;

/** On this phone it was begun. From the list, only work that is stopped leads to the step at which it is. */
const isDraft = (phone: ChecklistPhone) =>
  phone['name'] === 'Zainab' && phone.record.status === 'QA CREATED' && !phone.record.orders.length;
const isAtStop = ({ router }: ChecklistPhone) => router.url.includes('step=stop');
const mayStop = (phone: ChecklistPhone) =>
  isAtStop(phone) || (!phone.open && (isStopped(phone) || isDraft(phone)));

async function atStop(phone: ChecklistPhone): Promise<QaCmStopPage> {
  const queryParams = { id: phone.record._id, step: 'stop' };
  await phone.router.navigate([], { queryParams, queryParamsHandling: 'merge' });
  const page = await phone.show('checklist', QaCmStopPage);
  await phone.settle();
  return page;
}

const about = ({ status }: Checklist) => status;

/** Orders that are still on their way to the server, by their checklist. */
const late = new WeakMap<Checklist, (() => Promise<unknown>)[]>();
const lateTo = (record: Checklist) => late.get(record) ?? late.set(record, []).get(record)!;
const arriveLate = async (record: Checklist) => {
  for (const send of lateTo(record).splice(0)) await send().catch(() => undefined);
};

/** What he orders from now on is held up itself, or comes right after what was. Returns whether he has ordered anything. */
function watchOrders(record: Checklist, isSlow = false): () => boolean {
  const line = fetch;
  let isSent = false;
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const send = () => line(...request);
    if (request[1]?.method !== 'PUT') return send();
    isSent = true;
    if (!isSlow) return arriveLate(record).then(send);
    lateTo(record).push(send);
    throw new TypeError('No network');
  });
  return () => isSent;
}

type Order = keyof QaCmStopPage['remarks'];

/** Why it is ordered: what stands there already is sent. */
function reason(phone: ChecklistPhone, page: QaCmStopPage, status: Order): string {
  const remark = page['remarks'][status];
  if (!remark()) remark.set(phone.words());
  return remark();
}

/** Orders it, where his screen lets him: a stop, unless work is known to be stopped, and else that it goes on. */
async function order(phone: ChecklistPhone, status: Order, isSlow = false): Promise<Tap<Checklist> | void> {
  const page = await atStop(phone);
  const isStop = status === 'STOP WORK';
  if (!!page['workStatus']().isStopped === isStop) return;
  const { record } = phone;
  const { orders } = record;
  const remark = reason(phone, page, status);
  const isShown = () => (record.status === STOPPED) === isStop;
  const go = async () => {
    const isSent = watchOrders(record, isSlow);
    const fails = await page['sendStatus'](status, remark).catch((failure) => failure as Error);
    if (isSent() && page['workStatus']().isStopped !== undefined) {
      expect(page['workStatus']().isStopped, 'His screen says what is not so').toBe(
        record.status === STOPPED,
      );
    }
    if (fails) throw fails;
    expect(isSent(), 'He was told as done what he never ordered').toBe(true);
  };
  if (isStop) return { go, isShown, about: () => undefined };
  const isWarned = () =>
    orders.at(-2)?.status !== 'PERMANENT STOP WORK' &&
    !orders.some((order) => order.status === 'STOP WORK' && order.remark === remark);
  return { call: 'update-stop-work', go, isShown, isWarned, about, isDecision: true };
}

const person = (_id: string) => ({ _id, full_name: _id }) as Person;

const things = ({ forms }: Checklist) => ({
  place: forms.checklist_regional_info,
  details: forms.checklist_project_details,
  team: forms.checklist_team_members,
});

/** A step of a new draft, which says these words then. */
function saves(
  phone: ChecklistPhone,
  thing: keyof ReturnType<typeof things>,
  call: string,
  words: string,
  go: () => Promise<boolean>,
): Tap<Checklist> {
  phone.touches(thing);
  const isShown = () => !!JSON.stringify(things(phone.record)[thing])?.includes(words);
  return { call, go, isShown, about: () => undefined };
}

const GOES_ON: Act<Checklist, OpenChecklistService> = {
  isOffered: mayStop,
  act: async (phone) => {
    const page = await atStop(phone);
    const { record } = phone;
    const { isStopped: shown, isUncheckable } = page['workStatus']();
    let isThere = false;
    const go = async () => {
      const isSo = () => shown === (record.status === STOPPED);
      const isTold = isSo();
      const { length } = record.orders;
      watchOrders(record);
      isThere = await page['next']();
      const isForGood = record.orders.slice(length).some(({ status }) => status === 'PERMANENT STOP WORK');
      expect(shown || !isForGood, 'Work was stopped for good that was not shown as stopped').toBe(true);
      if (isThere) {
        expect(shown === false || isForGood || isUncheckable, 'He left stopped work unasked').toBe(true);
        phone.leave();
      } else if (phone.failure instanceof UserError) {
        expect(isTold && isSo() && !record.isSilent, 'He was told what he knew').toBe(false);
      }
      return isThere;
    };
    // What only his list says may not be readable now: he may leave it as stopped as he knows it.
    const about = ({ status, isSilent }: Checklist) => isSilent || status;
    const isShown = () => isThere && (record.status !== STOPPED || !!isUncheckable);
    return { go, isShown, about, isDecision: true };
  },
};

testStories<Checklist, OpenChecklistService>('the work on a site that is assessed', {
  phones: {
    Zainab: ['zainab', '4:QA'],
    'Zainab on her other phone': ['zainab', '4:QA'],
  },
  begin: (['begun', 'described', 'stopped'] as const).flatMap((last) =>
    [false, true].map((isSilent) => (world) => Object.assign(complianceChecklist(world, last), { isSilent })),
  ),
  open: OpenChecklistService,
  things,
  acts: {
    'says where it is': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmDivisionsPage);
        const stateId = phone.words();
        page['place'].patch({ stateId });
        page['division'].set({
          division_id: 'division-net',
          values: [{ _id: 'value-north', name: 'North' }],
        });
        return saves(phone, 'place', 'update-regional-info', stateId, () => page['next']());
      },
    },
    'says what it is': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmInfoPage);
        const type = [{ _id: 'type-excavation', name: 'Excavation' }];
        const work = phone.words();
        const lookups = { assessType: [], rollCall: [], serviceCategory: [], mode: [], checklistType: type };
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
    'says who is audited': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmMembersPage);
        const name = phone.words().toUpperCase();
        page['enter']({
          leader: person('person-aminah'),
          members: [{ byHand: { name, number: 'A1' } }],
          verifier: person('person-gopal'),
        });
        return saves(phone, 'team', 'update-team-members', name, () => page['next']());
      },
    },
    'stops the work': { isOffered: mayStop, act: (phone) => order(phone, 'STOP WORK') },
    'stops the work, which takes long to arrive': {
      isOffered: mayStop,
      act: (phone) => order(phone, 'STOP WORK', true),
    },
    'lets it go on': { isOffered: mayStop, act: (phone) => order(phone, 'RESUME WORK') },
    'lets it go on, which takes long to arrive': {
      isOffered: mayStop,
      act: (phone) => order(phone, 'RESUME WORK', true),
    },
    'hears that an older order has arrived': {
      isOffered: ({ record }) => !!lateTo(record).length,
      act: ({ record }) => arriveLate(record),
    },
    'thinks over midnight why work is to stop': {
      isOffered: mayStop,
      act: async (phone) => {
        const page = await atStop(phone);
        if (page['workStatus']().isStopped) return;
        const remark = reason(phone, page, 'STOP WORK');
        vi.advanceTimersByTime(20 * 3_600_000);
        phone.wake();
        await phone.settle();
        expect(reason(phone, page, 'STOP WORK')).toBe(remark);
      },
    },
    'goes on to the assessment': GOES_ON,
    'looks again': {
      isOffered: ({ open }) => !!open,
      act: async ({ open }) => void (await open!.refresh().catch(() => undefined)),
    },
  },
});

testStories<Checklist, OpenChecklistService>('work of which the server never tells whether it is stopped', {
  phones: { Zainab: ['zainab', '4:QA'] },
  begin: (['described', 'stopped'] as const).map((last) => (world) => {
    return Object.assign(complianceChecklist(world, last), { isSilent: 'in lists, too' });
  }),
  open: OpenChecklistService,
  things,
  acts: {
    // The server refuses a second order, and the record wouldn't tell why.
    'stops the work': {
      isOffered: (phone) => mayStop(phone) && phone.record.status !== STOPPED,
      act: (phone) => order(phone, 'STOP WORK'),
    },
    'goes on to the assessment': GOES_ON,
  },
});
