import type { Type } from '@angular/core';
import { highRiskPermit } from '../../../permit-server/demo/permits.ts';
import type { Permit } from '../../../permit-server/permits/permit.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { same } from '../core/merging';
import { ITEMS, type ItemId, PAGES, type PageId } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { enter, tick, withoutDeclarations } from '../high-risk-work/rules';
import { readWork, workSaid, written } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { AcknowledgementComponent } from '../permits/acknowledgement.component';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitRecord, PermitStatus } from '../permits/permit-record';
import { PermitEndingComponent } from '../permits/permit-ending.component';
import { PhotosService } from '../photos/photos.service';
import { DecisionsComponent } from './decisions/decisions.component';
import { type Offer, offersTo } from './decisions/offers';
import { VerdictComponent } from './decisions/verdict.component';
import { OpenHighRiskPermit } from './modalpopup/open-high-risk-permit';
import { MeasuresPage } from './hrpermit/measures.page';
import { WorkPage } from './hrpermit/work.page';
import { partOf } from './wizard';

type PermitPhone = Phone<Permit, OpenPermitService>;

const workIn = ({ permit_forms }: Permit) => permit_forms.permit_form_work_type_high_risk as HighRiskWork;

/** What his screen offers, or would if he looked. */
function offers({ role, record, open, isIn }: PermitPhone): Offer[] {
  if (isIn(WorkPage.name) || isIn(MeasuresPage.name)) return ['edit'];
  const { role_action } = record.rows.find((row) => row.role === role)!;
  const shown = open?.present;
  const status = shown?.record.permit_status ?? (record.status as PermitStatus);
  if (status === 'DRAFT') return role === 'REQUESTER' ? ['edit'] : [];
  return offersTo(role, status, shown ? shown.own?.role_action : role_action);
}

/** A page of the wizard, if the permit can still be written when he opens it. */
async function write<T extends object>(phone: PermitPhone, page: Type<T>): Promise<T | undefined> {
  // Each finds the record as the one before has left it.
  const wasIn = phone.isIn(page.name);
  const shown = await phone.show(page.name, page);
  const { permit_status } = phone.open!.record;
  if (wasIn || permit_status === 'DRAFT' || offersTo(phone.role, permit_status).includes('edit'))
    return shown;
  phone.leave();
  return undefined;
}

const photograph = (page: Type<WorkPage | MeasuresPage>, item: ItemId) => async (phone: PermitPhone) => {
  const entered = (await write(phone, page as Type<WorkPage>))?.['entered'];
  const old = entered?.()[item]?.photo;
  const photo = await phone.photograph();
  entered?.update((form) => enter(form, item, { photo }));
  phone.touches(item);
  if (old) await phone.get(PhotosService).deletePhoto(old.url);
};

const holds = (work: HighRiskWork, form: WorkForm, ...pages: PageId[]) =>
  pages.every((page) => {
    const { segments } = PAGES[page];
    return same(workSaid(segments, readWork(work)), workSaid(segments, form));
  });

/** Pages of the work, and why it was rejected. */
const about =
  (...pages: PageId[]) =>
  ({ permit_forms, review_comment, evaluate_comment }: Permit) => [
    review_comment,
    evaluate_comment,
    ...pages.map((page) => partOf(page, { permit_forms } as unknown as PermitRecord)),
  ];

async function decide(phone: PermitPhone, choice: 'approved' | 'rejected'): Promise<Tap<Permit>> {
  const offer = phone.role === 'PI' ? 'evaluate' : 'review';
  const verdict = await phone.show('record', VerdictComponent, { by: offer });
  const inputs = { decide: verdict['matter']()[offer], leave: verdict['leave'] };
  const { comment, go, isDecision } = phone.decide(choice, inputs);
  const [approved, rejected] = phone.role === 'PI' ? ['APPROVED', 'REJECTED'] : ['SUBMITTED', 'CREATED'];
  const isShown = ({ record } = phone) =>
    record.status === (choice === 'rejected' ? rejected : approved) &&
    record[`${offer}_comment`].at(-1) === (comment || '-');
  const call = `${offer}-permit-request`;
  const isRead = (record: Permit) => [record.status, ...about('work', 'equipment', 'measures')(record)];
  return { call, go, isShown, isDecision, about: isRead };
}

async function end(
  phone: PermitPhone,
  call: 'close' | 'terminate',
  status: PermitStatus,
): Promise<Tap<Permit>> {
  const inputs = { words: {}, home: '', highRisk: true };
  const page = await phone.show('record', PermitEndingComponent, inputs);
  if (!page['photo']()) page['photo'].set(await phone.photograph());
  page['reason'].set('Rain');
  const { url } = page['photo']()!;
  const isShown = ({ record } = phone) =>
    record.status === status && record.permit_forms['permit_site_image_url'] === url;
  return {
    call: `${call}-permit`,
    go: () => (call === 'close' ? page['close']() : page['terminate']()),
    isShown,
    about: () => undefined,
  };
}

const may =
  (...wanted: Offer[]) =>
  (phone: PermitPhone) =>
    offers(phone).some((offer) => wanted.includes(offer));

testStories<Permit, OpenPermitService>('a high-risk permit', {
  phones: {
    Hafiz: ['hafiz', '2:REQUESTER'],
    'Hafiz on his other phone': ['hafiz', '2:REQUESTER'],
    Ismail: ['ismail', '2:SUPERVISOR'],
    Noraini: ['noraini', '2:PI'],
  },
  begin: (['drafted', 'requested', 'submitted', 'approved', 'rejected', 'amended'] as const).map(
    (last) => (world) => highRiskPermit(world, last),
  ),
  open: OpenHighRiskPermit,
  as: OpenPermitService,
  things: (record) => {
    const form = withoutDeclarations(readWork(workIn(record)));
    return Object.fromEntries(Object.values(ITEMS).map((item) => [item.id, written(form, [item])]));
  },
  acts: {
    'photographs the tools': { isOffered: may('edit'), act: photograph(WorkPage, 'hotWorkTools') },
    'photographs the extinguisher': {
      isOffered: may('edit'),
      act: photograph(WorkPage, 'hotWorkExtinguisher'),
    },
    'ticks a tower, and answers about its antenna': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        const photo = await phone.photograph();
        page?.['entered'].update((form) =>
          enter(tick(tick(form, 'tower', true), 'antenna', true), 'antennaApproval', { photo }),
        );
        phone.touches('tower', 'antenna', 'antennaApproval');
      },
    },
    'ticks the tower by mistake': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        if (page?.['entered']().tower?.ticked) return;
        page?.['entered'].update((form) =>
          tick(tick(tick(form, 'tower', true), 'antenna', false), 'tower', false),
        );
      },
    },
    'ticks or unticks digging': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        page?.['entered'].update((form) => tick(form, 'shallowDigging', !form.shallowDigging?.ticked));
        phone.touches('shallowDigging');
      },
    },
    'photographs the gloves': {
      isOffered: may('edit'),
      act: photograph(MeasuresPage, 'hand'),
    },
    'agrees to the checklist': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, MeasuresPage);
        page?.['entered'].update((form) => tick(form, 'equipmentChecklist', true));
        phone.touches('equipmentChecklist');
      },
    },
    'saves the work': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        if (!page) return;
        const form = page['entered']();
        const isShown = ({ status } = phone.record) =>
          holds(workIn(phone.record), form, 'work') && status !== 'CANCELLED';
        return { call: 'update-work-type-form', go: () => page['next'](), isShown, about: about('work') };
      },
    },
    'hands it in': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, MeasuresPage);
        if (!page) return;
        const declare = (form: WorkForm, ...items: ItemId[]) =>
          items.reduce((form, item) => enter(form, item, { ticked: true }), form);
        page['team'].enter({ ticked: true, agreed: true });
        page['work'].update((form) => declare(form, 'towerChecklist', 'healthDeclaration'));
        page['entered'].update((form) => declare(form, 'ladderIsSafe'));
        const form = page['entered']();
        const isShown = ({ status, rows } = phone.record) =>
          holds(workIn(phone.record), form, 'equipment', 'measures') &&
          status !== 'CANCELLED' &&
          !rows[0].in_app_action_needed;
        const call = 'update-work-type-ppe-form';
        return { call, go: () => page['submit'](), isShown, about: about('work', 'equipment', 'measures') };
      },
    },
    'reads it': {
      isOffered: (phone) => !phone.open && !!offers(phone).length,
      act: async (phone) => void (await phone.show('record', DecisionsComponent)),
    },
    'lets it go on': { isOffered: may('review', 'evaluate'), act: (phone) => decide(phone, 'approved') },
    'sends it back': { isOffered: may('review', 'evaluate'), act: (phone) => decide(phone, 'rejected') },
    'cancels it': {
      // Not before something was said about it: nothing follows.
      isOffered: (phone) => may('cancel')(phone) && phone.record.review_comment.length > 1,
      act: async (phone) => {
        const page = await phone.show('record', DecisionsComponent);
        const isShown = ({ status } = phone.record) => status === 'CANCELLED';
        const about = ({ status }: Permit) => status;
        return {
          call: 'cancel-permit-request',
          go: () => page['cancel'](phone.open!.present),
          isShown,
          about,
          isDecision: true,
        };
      },
    },
    'closes it': { isOffered: may('end'), act: (phone) => end(phone, 'close', 'CLOSED') },
    'terminates it': { isOffered: may('end'), act: (phone) => end(phone, 'terminate', 'TERMINATED') },
    'acknowledges its end': {
      isOffered: may('acknowledge'),
      act: async (phone) => {
        const page = await phone.show('record', AcknowledgementComponent, { home: '' });
        const message = page['message']() || phone.words();
        page['message'].set(message);
        const isShown = ({ permit_forms } = phone.record) =>
          permit_forms['acknowledge_permit_complete_comment'] === message;
        const call = 'acknowledge-permit-complete';
        return { call, go: () => page['acknowledge'](), isShown };
      },
    },
  },
});
