/*
 * Describes the life of a high-risk permit as acts that users perform on the app's pages, and
 * hands them to testStories. An act says when it is offered and what it does. Acts that edit the
 * work change a page's draft and report which items were touched and which photos were replaced.
 * Acts that call the server don't make the call themselves: they return its name, a function that
 * makes it, and a check for whether the record shows the result, often with the content that the
 * call depends on.
 */
import type { Type } from '@angular/core';
import { highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { highRiskEvents, highRiskEventsInHaste } from '../../../permit-server/permits/events.ts';
import type { Permit } from '../../../permit-server/permits/permit.ts';
import { tapToEnd } from '../../testing/ending';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { isEquivalent } from '../core/merging';
import type { FormDraft } from '../core/ui/form-draft';
import { blockingIssues } from '../high-risk-work/gaps';
import { HOSTS } from '../high-risk-work/hosts';
import { DECLARATIONS, ITEMS, type Item, type ItemId, PAGES, type PageId } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { applies, enter, tick } from '../high-risk-work/rules';
import { readWork, comparableWork, writeSegment } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { AcknowledgementComponent } from '../permits/acknowledgement.component';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitRecord, PermitStatus } from '../permits/permit-record';
import { PermitEndingComponent } from '../permits/permit-ending.component';
import type { UploadResult } from '../photos/photo';
import { DecisionsComponent } from './decisions/decisions.component';
import { type Offer, offersTo } from './decisions/offers';
import { VerdictComponent } from './decisions/verdict.component';
import { OpenHighRiskPermit } from './modalpopup/open-high-risk-permit';
import { MeasuresPage } from './hrpermit/measures.page';
import { WorkPage } from './hrpermit/work.page';
import { partOf } from './wizard';

type PermitPhone = Phone<Permit, OpenPermitService>;

const workIn = ({ permit_forms }: Permit) => permit_forms.permit_form_work_type_high_risk as HighRiskWork;

/** What the user's screen offers, or would after opening the permit. */
function offers({ role, record, open, isIn }: PermitPhone): Offer[] {
  if (isIn('wizard')) return ['edit'];
  const { role_action } = record.rows.find((row) => row.role === role)!;
  // A phone with the permit open goes by its own copy, which may be behind the record. Without
  // one, the record's status and the role's row decide.
  const shown = open?.current;
  const status = shown?.record.permit_status ?? (record.status as PermitStatus);
  if (status === 'DRAFT') return role === 'REQUESTER' ? ['edit'] : [];
  // If the open copy has no row of the user's own, the action is undefined. It isn't taken from
  // the record instead.
  return offersTo(role, status, shown ? shown.own?.role_action : role_action);
}

/**
 * One matching offer is enough, so "approves the permit" can serve both the review and the
 * evaluation.
 */
const may =
  (...wanted: Offer[]) =>
  (phone: PermitPhone) =>
    offers(phone).some((offer) => wanted.includes(offer));

/**
 * Opens a page of the wizard, if the permit can still be edited. Only "Next" leads from page to page, so another page is left for
 * the list first.
 */
async function write<T extends object>(phone: PermitPhone, type: Type<T>): Promise<T | undefined> {
  // TypeScript lets bracket access reach private and protected members, which is how these acts
  // get at the insides of pages.
  const present = phone['page']?.type;
  if (present && present !== type) phone.leave();
  // Has to be read before the page is shown, since showing it enters the wizard.
  const wasIn = phone.isIn('wizard');
  const page = await phone.show('wizard', type);
  const { permit_status } = phone.open!.record;
  // Someone who was already in the wizard may go on, even if the permit has changed meanwhile.
  // Anyone else needs a draft or the right to edit. Otherwise the page is left again, and the
  // caller gets undefined and does nothing.
  if (wasIn || permit_status === 'DRAFT' || offersTo(phone.role, permit_status).includes('edit')) return page;
  phone.leave();
  return undefined;
}

type Change = (form: WorkForm, photo: UploadResult) => WorkForm;

/** Changes the form with a new photo, and replaces old photos as the pages do. */
async function change(phone: PermitPhone, entered: FormDraft<WorkForm>, change: Change): Promise<void> {
  const before = entered();
  const photo = await phone.photograph();
  entered.update((form) => change(form, photo));
  const after = entered();
  // Removing an item also removes everything that belongs to it.
  const isAddedOrRemoved = ({ within }: Item): boolean =>
    !!within && (applies(before, within) !== applies(after, within) || isAddedOrRemoved(ITEMS[within]));
  // An item is touched if something it belongs to, directly or further up, starts or stops
  // applying, whatever the item itself stores. Failing that, its stored form has to differ, which
  // isn't looked at for declarations.
  const isTouched = (item: Item) => {
    if (isAddedOrRemoved(item)) return true;
    // Repeating a declaration isn't a change.
    return (
      !DECLARATIONS.includes(item) && !isEquivalent(writeSegment(before, [item]), writeSegment(after, [item]))
    );
  };
  const touched = Object.values(ITEMS).filter(isTouched);
  phone.touches(...touched.map(({ id }) => id));
  // An old photo is replaced where the item now holds the new one: P1 before and the new photo
  // after gives P1. An item that had no photo, or didn't get the new one, adds nothing to the
  // list.
  const replaced = touched.flatMap(({ id }) => (after[id]?.photo === photo && before[id]?.photo) || []);
  await phone.replace(replaced, photo);
}

/**
 * The cast lets one function serve both pages. It holds because nothing but the draft in "entered"
 * is used, and the measures page has one too.
 */
const enters = (type: Type<WorkPage | MeasuresPage>, changed: Change) => ({
  isOffered: may('edit'),
  act: async (phone: PermitPhone) => {
    const page = await write(phone, type as Type<WorkPage>);
    if (page) await change(phone, page['entered'], changed);
  },
});
const photographs = (type: Type<WorkPage | MeasuresPage>, item: ItemId) =>
  enters(type, (form, photo) => enter(form, item, { photo }));
/**
 * Looks at the form at the time of the act. An item without an entry counts as unticked, so it
 * gets ticked.
 */
const ticksOrUnticks = (type: Type<WorkPage | MeasuresPage>, item: ItemId) =>
  enters(type, (form) => tick(form, item, !form[item]?.ticked));

/** Enters everything that the page requires before "Next". */
async function complete(phone: PermitPhone, entered: FormDraft<WorkForm>, ...pages: PageId[]): Promise<void> {
  // Asked again after each entry, because one entry can make another necessary. The loop ends when
  // no issue is left, so it relies on entries that settle the issues they answer.
  const missing = () => pages.flatMap((page) => blockingIssues(entered(), page, HOSTS.edit))[0]?.target;
  for (let item = missing(); item; item = missing()) {
    const { id, kind } = ITEMS[item];
    // An item that needs both takes two rounds: the first ticks it, and the second adds the photo
    // if it is still missing. A photo item skips the first round, and a question is answered with
    // false.
    const isTicked = kind === 'photo' || !!entered()[id]?.ticked;
    await change(phone, entered, (form, photo) =>
      enter(form, id, isTicked ? { photo, photos: [photo] } : { ticked: kind !== 'question' }),
    );
  }
}

/**
 * Compares just the segments of the given pages, so differences elsewhere in the work don't
 * matter.
 */
const holds = (work: HighRiskWork, form: WorkForm, ...pages: PageId[]) =>
  pages.every((page) => {
    const { segments } = PAGES[page];
    return isEquivalent(comparableWork(segments, readWork(work)), comparableWork(segments, form));
  });

/** These pages of the work, the comments on a rejection, and whether the permit was cancelled. */
const contentOf =
  (...pages: PageId[]) =>
  ({ status, permit_forms, review_comment, evaluate_comment }: Permit) => [
    status === 'CANCELLED',
    review_comment,
    evaluate_comment,
    ...pages.map((page) => partOf(page, { permit_forms } as unknown as PermitRecord)),
  ];

async function decide(phone: PermitPhone, choice: 'approved' | 'rejected'): Promise<Tap<Permit>> {
  const offer = phone.role === 'PI' ? 'evaluate' : 'review';
  const verdict = await phone.show('record', VerdictComponent, { by: offer });
  const inputs = { decide: verdict['subject']()[offer], leave: verdict['leave'] };
  const { comment, go, isDecision } = phone.decide(choice, inputs);
  // A rejection by the PI leads to REJECTED, but one by the reviewer leads back to CREATED.
  // Approvals lead to APPROVED and SUBMITTED.
  const [approved, rejected] = phone.role === 'PI' ? ['APPROVED', 'REJECTED'] : ['SUBMITTED', 'CREATED'];
  // The status alone could stem from an earlier decision with the same outcome, so the newest
  // comment has to match as well. A decision without a comment is expected as "-".
  const isShown = ({ record } = phone) =>
    record.status === (choice === 'rejected' ? rejected : approved) &&
    record[`${offer}_comment`].at(-1) === (comment || '-');
  const call = `${offer}-permit-request`;
  const isRead = (record: Permit) => [record.status, ...contentOf('work', 'equipment', 'measures')(record)];
  return { call, go, isShown, isDecision, dependsOn: isRead };
}

async function end(
  phone: PermitPhone,
  call: 'close' | 'terminate',
  status: PermitStatus,
): Promise<Tap<Permit>> {
  const inputs = { words: {}, home: '', highRisk: true };
  const page = await phone.show('record', PermitEndingComponent, inputs);
  // A photo that the page already has is kept, so a repeated attempt doesn't take another.
  if (!page['photo']()) page['photo'].set({ ...(await phone.photograph()), takenAt: Date.now() });
  // The last property overrides what tapToEnd may have set: this call depends on nothing in the
  // permit.
  return { ...tapToEnd(phone, page, call, status), dependsOn: () => undefined };
}

// Two of the phones share one account, so the same user can act from different copies of a permit.
// The six stages are each combined with both sets of events, which makes twelve beginnings.
testStories<Permit, OpenPermitService>('high-risk permit', {
  phones: {
    Ismail: ['ismail', '2:SUPERVISOR'],
    Hafiz: ['hafiz', '2:REQUESTER'],
    'Hafiz on a second phone': ['hafiz', '2:REQUESTER'],
    Noraini: ['noraini', '2:PI'],
  },
  begin: (['drafted', 'requested', 'submitted', 'approved', 'rejected', 'amended'] as const).flatMap((last) =>
    [highRiskEvents, highRiskEventsInHaste].map(
      (events) => (world) => Object.assign(highRiskPermit(world, last), { events }),
    ),
  ),
  open: OpenHighRiskPermit,
  as: OpenPermitService,
  // Splits the work into one part per item, under the same ids that are reported as touched.
  parts: (record) => {
    const form = readWork(workIn(record));
    return Object.fromEntries(Object.values(ITEMS).map((item) => [item.id, writeSegment(form, [item])]));
  },
  acts: {
    'photographs the tools': photographs(WorkPage, 'hotWorkTools'),
    'photographs the extinguisher': photographs(WorkPage, 'hotWorkExtinguisher'),
    'photographs the gloves': photographs(MeasuresPage, 'hand'),
    'ticks a tower and its antenna': enters(WorkPage, (form, photo) =>
      enter(tick(tick(form, 'tower', true), 'antenna', true), 'antennaApproval', { photo }),
    ),
    'ticks and unticks a tower': enters(WorkPage, (form) =>
      form.tower?.ticked ? form : tick(tick(tick(form, 'tower', true), 'antenna', false), 'tower', false),
    ),
    'confirms the equipment checklist': enters(MeasuresPage, (form) =>
      tick(form, 'equipmentChecklist', true),
    ),
    'saves the work': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        if (!page) return;
        await complete(phone, page['entered'], 'work');
        // Read after everything required was entered, because the check below compares the record
        // with exactly this content.
        const form = page['entered']();
        const isShown = ({ status } = phone.record) =>
          holds(workIn(phone.record), form, 'work') && status !== 'CANCELLED';
        return {
          call: 'update-work-type-form',
          go: () => page['next'](),
          isShown,
          dependsOn: contentOf('work'),
        };
      },
    },
    'submits the permit': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, MeasuresPage);
        if (!page) return;
        // The declaration and the work belong to earlier steps, but submitting needs them too, so
        // they are completed from here.
        page['team'].patch({ ticked: true, agreed: true });
        await complete(phone, page['work'], 'work');
        await complete(phone, page['entered'], 'equipment', 'measures');
        const form = page['entered']();
        // Stored measures alone don't prove a submission: the first row must also have stopped
        // asking for an action.
        const isShown = ({ status, rows } = phone.record) =>
          holds(workIn(phone.record), form, 'equipment', 'measures') &&
          status !== 'CANCELLED' &&
          !rows[0].in_app_action_needed;
        const call = 'update-work-type-ppe-form';
        return {
          call,
          go: () => page['submit'](),
          isShown,
          dependsOn: contentOf('work', 'equipment', 'measures'),
        };
      },
    },
    'opens the permit': {
      isOffered: (phone) => !phone.open && !!offers(phone).length,
      // Void drops the component, so this act returns no call to make.
      act: async (phone) => void (await phone.show('record', DecisionsComponent)),
    },
    'approves the permit': {
      isOffered: may('review', 'evaluate'),
      act: (phone) => decide(phone, 'approved'),
    },
    'rejects the permit': { isOffered: may('review', 'evaluate'), act: (phone) => decide(phone, 'rejected') },
    'cancels the permit': {
      // Cancelling ends the story, so there has to be a review first.
      isOffered: (phone) => may('cancel')(phone) && phone.record.review_comment.length > 1,
      act: async (phone) => {
        const page = await phone.show('record', DecisionsComponent);
        const isShown = ({ status } = phone.record) => status === 'CANCELLED';
        const dependsOn = ({ status }: Permit) => status;
        return {
          call: 'cancel-permit-request',
          go: () => page['cancel'](phone.open!.current),
          isShown,
          dependsOn,
          isDecision: true,
        };
      },
    },
    'closes the permit': { isOffered: may('end'), act: (phone) => end(phone, 'close', 'CLOSED') },
    'terminates the permit': { isOffered: may('end'), act: (phone) => end(phone, 'terminate', 'TERMINATED') },
    'acknowledges the completion': {
      isOffered: may('acknowledge'),
      act: async (phone) => {
        const page = await phone.show('record', AcknowledgementComponent, { home: '' });
        // A message that is already on the page is used again, so a repeated attempt sends the
        // same text. A new one is unique, which lets the check below recognise it in the record.
        const message = page['message']() || phone.uniqueText();
        page['message'].set(message);
        const isShown = ({ permit_forms } = phone.record) =>
          permit_forms['acknowledge_permit_complete_comment'] === message;
        const call = 'acknowledge-permit-complete';
        return { call, go: () => page['acknowledge'](), isShown };
      },
    },
    // These come last: at the end of a story, the users submit what they have first, before they change anything.
    'ticks or unticks digging': ticksOrUnticks(WorkPage, 'shallowDigging'),
    'ticks or unticks a tower': ticksOrUnticks(WorkPage, 'tower'),
    'ticks or unticks a ladder': ticksOrUnticks(MeasuresPage, 'ladder'),
  },
});
