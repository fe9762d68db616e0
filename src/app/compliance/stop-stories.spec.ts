import { complianceChecklist } from '../../../permit-server/demo/checklists.ts';
import type { Checklist } from '../../../permit-server/compliance/checklist.ts';
import { vi } from 'vitest';
import { type Phone, type Tap, testStories } from '../../testing/stories';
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
  (open?.present.record.checklist_status ?? record.status) === STOPPED;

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

/** Why it is ordered: what stands there already is sent. */
function reason(phone: ChecklistPhone, page: QaCmStopPage): string {
  if (!page['remark']()) page['remark'].set(phone.words());
  return page['remark']();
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

testStories<Checklist, OpenChecklistService>('the work on a site that is assessed', {
  phones: {
    Zainab: ['zainab', '4:QA'],
    'Zainab on her other phone': ['zainab', '4:QA'],
  },
  begin: (['begun', 'described', 'stopped'] as const).map(
    (last) => (world) => complianceChecklist(world, last),
  ),
  open: OpenChecklistService,
  things,
  acts: {
    'says where it is': {
      isOffered: isDraft,
      act: async (phone) => {
        const page = await phone.show('checklist', QaCmDivisionsPage);
        const stateId = phone.words();
        page['place'].enter({ stateId });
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
        page['lookups'].set({
          assessType: [],
          rollCall: [],
          serviceCategory: [],
          mode: [],
          checklistType: type,
        });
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
    'stops the work': {
      isOffered: mayStop,
      act: async (phone) => {
        const page = await atStop(phone);
        if (page['stopped']() || page['wasStopped']()) return;
        reason(phone, page);
        const isShown = () => phone.record.status === STOPPED;
        const go = () => page['order']('STOP WORK');
        return { call: 'update-stop-work', go, isShown, about: () => undefined };
      },
    },
    'lets it go on': {
      isOffered: mayStop,
      act: async (phone) => {
        const page = await atStop(phone);
        if (!page['stopped']()) return;
        const remark = reason(phone, page);
        const { orders } = phone.record;
        // Where nobody has heard the answer, the screen doesn't say that it goes on.
        const isShown = () =>
          phone.record.status !== STOPPED && (!page['released']() || orders.at(-1)!.remark === remark);
        const isWarned = () =>
          !orders.some(({ status }) => status === 'PERMANENT STOP WORK') &&
          !orders.some((order) => order.status === 'STOP WORK' && order.remark === remark);
        const go = () => page['order']('RESUME WORK');
        return { call: 'update-stop-work', go, isShown, isWarned, about, isDecision: true };
      },
    },
    'goes on to the assessment': {
      isOffered: mayStop,
      act: async (phone) => {
        const page = await atStop(phone);
        const go = async () => {
          const isDone = await page['next']();
          if (isDone) phone.leave();
          return isDone;
        };
        return { go, isShown: () => phone.record.status !== STOPPED, about, isDecision: true };
      },
    },
    'looks again': {
      isOffered: ({ open }) => !!open,
      act: async ({ open }) => void (await open!.readAgain().catch(() => undefined)),
    },
  },
});
