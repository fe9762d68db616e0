import type { Type } from '@angular/core';
import { highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { decideAsUsual } from '../../../permit-server/demo/road.ts';
import type { Permit } from '../../../permit-server/permits/permit.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { same } from '../core/merging';
import { type ItemId, PAGES, type PageId } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/record';
import { enter, tick } from '../high-risk-work/rules';
import { readWork, workSaid } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { AcknowledgementComponent } from '../permits/acknowledgement.component';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitRecord, PermitStatus } from '../permits/permit-record';
import { PermitEndingComponent } from '../permits/permit-ending.component';
import { PhotosService } from '../photos/photos.service';
import { type Offer, offersTo } from './decisions/offers';
import { VerdictComponent } from './decisions/verdict.component';
import { OpenHighRiskPermit } from './modalpopup/open-high-risk-permit';
import { MeasuresPage } from './hrpermit/measures.page';
import { WorkPage } from './hrpermit/work.page';
import { partOf } from './wizard';

type PermitPhone = Phone<Permit, OpenPermitService>;

const workOf = ({ record }: PermitPhone) =>
  record.permit_forms.permit_form_work_type_high_risk as HighRiskWork;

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

async function photograph(phone: PermitPhone, page: Type<WorkPage>, item: 'hotWorkTools' | 'hand') {
  const entered = (await write(phone, page))?.['entered'];
  const old = entered?.()[item]?.photo;
  const photo = await phone.photograph();
  entered?.update((form) => enter(form, item, { photo }));
  if (old) await phone.get(PhotosService).deletePhoto(old.url);
}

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
  const { comment, go } = phone.decide(choice, inputs);
  const status = choice === 'rejected' ? 'REJECTED' : phone.role === 'PI' ? 'APPROVED' : 'SUBMITTED';
  const isShown = ({ record } = phone) =>
    record.status === status && record[`${offer}_comment`].at(-1) === (comment || '-');
  return { go, isShown };
}

async function end(
  phone: PermitPhone,
  call: 'close' | 'terminate',
  status: PermitStatus,
): Promise<Tap<Permit>> {
  const inputs = { words: {}, home: '', highRisk: true };
  const page = await phone.show('record', PermitEndingComponent, inputs);
  if (!page['photo']()) page['photo'].set(await phone.photograph());
  const { url } = page['photo']()!;
  const isShown = ({ record } = phone) =>
    record.status === status && record.permit_forms['permit_site_image_url'] === url;
  return {
    go: () => (call === 'close' ? page['close']() : page['terminate']('Rain', page['photo']()!)),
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
  acts: {
    'photographs the tools': {
      isOffered: may('edit'),
      act: (phone) => photograph(phone, WorkPage, 'hotWorkTools'),
    },
    'ticks or unticks digging': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        page?.['entered'].update((form) => tick(form, 'shallowDigging', !form.shallowDigging?.ticked));
      },
    },
    'photographs the gloves': {
      isOffered: may('edit'),
      act: (phone) => photograph(phone, MeasuresPage as unknown as Type<WorkPage>, 'hand'),
    },
    'agrees to the checklist': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, MeasuresPage);
        page?.['entered'].update((form) => tick(form, 'equipmentChecklist', true));
      },
    },
    'saves the work': {
      isOffered: may('edit'),
      act: async (phone) => {
        const page = await write(phone, WorkPage);
        if (!page) return;
        const form = page['entered']();
        const isShown = (work = workOf(phone)) =>
          holds(work, form, 'work') && phone.record.status !== 'CANCELLED';
        return { go: () => page['next'](), isShown, about: about('work') };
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
        const isShown = (work = workOf(phone), { status, rows } = phone.record) =>
          holds(work, form, 'equipment', 'measures') &&
          status !== 'DRAFT' &&
          status !== 'CANCELLED' &&
          rows[0].role_action !== 'amend and resubmit';
        return { go: () => page['submit'](), isShown, about: about('work', 'equipment', 'measures') };
      },
    },
    'lets it go on': { isOffered: may('review', 'evaluate'), act: (phone) => decide(phone, 'approved') },
    'sends it back': { isOffered: may('review', 'evaluate'), act: (phone) => decide(phone, 'rejected') },
    'cancels it in his list': {
      isOffered: may('cancel'),
      act: async ({ world, record }) => {
        try {
          decideAsUsual(world, record, 'cancelled');
        } catch {
          // It has moved on since he looked.
        }
      },
    },
    'closes it': { isOffered: may('end'), act: (phone) => end(phone, 'close', 'CLOSED') },
    'terminates it': { isOffered: may('end'), act: (phone) => end(phone, 'terminate', 'TERMINATED') },
    'acknowledges its end': {
      isOffered: may('acknowledge'),
      act: async (phone) => {
        const page = await phone.show('record', AcknowledgementComponent, { home: '' });
        const message = page['message']() || phone.words();
        const isShown = ({ permit_forms } = phone.record) =>
          permit_forms['acknowledge_permit_complete_comment'] === message;
        return { go: () => page['acknowledge'](message), isShown };
      },
    },
  },
});
