import type { Type } from '@angular/core';
import { changeRequest, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { decideAsUsual } from '../../../permit-server/demo/road.ts';
import type { ChangeForm, Permit, PermitChange } from '../../../permit-server/permits/permit.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { same } from '../core/merging';
import { UnsentService } from '../core/session/unsent.service';
import type { ItemId } from '../high-risk-work/items';
import { enter } from '../high-risk-work/rules';
import { registeredMember } from '../people/field-team';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitStatus } from '../permits/permit-record';
import { WithPermitPage } from '../permits/with-permit.page';
import { PhotosService } from '../photos/photos.service';
import { AmendingComponent } from './amending.component';
import { type PermitChangeForm, type PermitChangeRecord, asksFor } from './change-requests.service';
import { changeOffersTo } from './decisions/offers';
import { VerdictComponent } from './decisions/verdict.component';
import { type OpenChange, OpenChangeService } from './modalpopup/open-change';
import { OpenHighRiskPermit } from './modalpopup/open-high-risk-permit';
import { changeForms } from './modifypermit/ask-for-change';
import { changesFor, teamForms } from './modifypermit/changed-team';
import { ChangeMeasuresPage } from './modifypermit/measures.page';
import { ChangeTeamPage } from './modifypermit/team.page';
import { ChangeWorkPage } from './modifypermit/work.page';

/** A running permit, and all requests to change it. */
type ChangedPermit = Permit & { changes: PermitChange[] };
type ChangePhone = Phone<ChangedPermit, OpenPermitService>;

/** The photos of all that somebody still wants to be changed. */
const wishes = new WeakMap<ChangePhone, Set<string>>();
const wishesOf = (phone: ChangePhone) => wishes.get(phone) ?? wishes.set(phone, new Set()).get(phone)!;
const givenUp = new WeakSet<PermitChange>();
/** What had been asked for before somebody began to write: it isn't his, though it may say the same, or he nothing. */
const earlier = new WeakMap<ChangePhone, PermitChange[]>();
const isUnderWay = ({ status }: PermitChange) => ['CREATED', 'SUBMITTED', 'APPROVED'].includes(status);

const asks = (change: PermitChange, forms: PermitChangeForm[]) =>
  asksFor(change as unknown as PermitChangeRecord, forms);
/** Of who joins and what is added, in any order. Each is taken for one purpose. */
const photosIn = (forms: (ChangeForm | PermitChangeForm)[]) => {
  const added = forms.filter(({ permit_change_form_type }) => permit_change_form_type !== 2);
  return [...JSON.stringify(added).matchAll(/https?:[^"]+/g)].map(String).sort();
};

const isAsking = ({ router }: ChangePhone) => router.url.startsWith('/modifypermit');
const isRunning = ({ open, record }: ChangePhone) =>
  (open?.record.permit_status ?? record.status) === 'APPROVED';

async function step<T extends object>(phone: ChangePhone, page: Type<T>): Promise<T> {
  const shown = await phone.show('change', page, {}, { around: WithPermitPage });
  await phone.settle();
  return shown;
}

const photograph = (type: Type<ChangeWorkPage>, item: ItemId) => async (phone: ChangePhone) => {
  const page = await step(phone, type);
  const old = page['entered']()[item]?.photo;
  const photo = await phone.photograph();
  page['entered'].update((form) => enter(form, item, { ticked: true, photo }));
  wishesOf(phone).add(photo.url);
  if (!old) return;
  await phone.get(PhotosService).deletePhoto(old.url);
  wishesOf(phone).delete(old.url);
};

/** Whoever is in the team leaves it, or joins it again. */
const moves = (id: string) => async (phone: ChangePhone) => {
  const page = await step(phone, ChangeTeamPage);
  const team = page['members']();
  const member = team.find(({ team_member_id }) => team_member_id === id);
  if (member) {
    page['changeTo'](team.filter((other) => other !== member));
    wishesOf(phone).delete(member.team_member_image_url);
  } else {
    const { url } = await phone.photograph();
    page['changeTo']([...team, registeredMember({ _id: id }, url)]);
    wishesOf(phone).add(url);
  }
};

const offerOf = ({ role }: ChangePhone) => (role === 'PI' ? 'evaluate' : 'review');
const waitsFor = (phone: ChangePhone) => (change: PermitChange) => {
  const own = change.rows.find(({ role }) => role === phone.role);
  return changeOffersTo(phone.role, change.status as PermitStatus, own?.role_action).includes(offerOf(phone));
};
const requestOn = ({ open }: ChangePhone) => open?.present as unknown as OpenChange;

function mayDecide(phone: ChangePhone): boolean {
  if (phone.role === 'REQUESTER') return false;
  if (!phone.isIn('request')) return phone.record.changes.some(waitsFor(phone));
  const { record, own } = requestOn(phone);
  return changeOffersTo(phone.role, record.permit_change_status, own?.role_action).includes(offerOf(phone));
}

async function decide(phone: ChangePhone, choice: 'approved' | 'rejected'): Promise<Tap<ChangedPermit>> {
  const offer = offerOf(phone);
  if (!phone.isIn('request')) {
    const { _id: changeId } = phone.record.changes.find(waitsFor(phone))!;
    await phone.router.navigate(['/modalpopup'], { queryParams: { changeId } });
  }
  const asked = { by: offer, on: 'change' };
  const verdict = await phone.show('request', VerdictComponent, asked, { open: OpenChangeService });
  const inputs = { decide: verdict['matter']()[offer], leave: verdict['leave'] };
  const { comment, ...tap } = phone.decide(choice, inputs);
  const { _id } = requestOn(phone).record;
  const change = phone.record.changes.find((change) => change._id === _id)!;
  const status = choice === 'rejected' ? 'REJECTED' : phone.role === 'PI' ? 'APPROVED' : 'SUBMITTED';
  const isShown = () => change.status === status && change[`${offer}_comment`].at(-1) === (comment || '-');
  const about = ({ status, changes }: ChangedPermit) => [status, changes.find((each) => each._id === _id)];
  return { ...tap, isShown, about };
}

testStories<ChangedPermit, OpenPermitService>('a change to a running high-risk permit', {
  phones: {
    Hafiz: ['hafiz', '2:REQUESTER'],
    'Hafiz on his other phone': ['hafiz', '2:REQUESTER'],
    Ismail: ['ismail', '2:SUPERVISOR'],
    Noraini: ['noraini', '2:PI'],
  },
  begin: (['drafted', 'submitted'] as const).map((last) => (world) => {
    const permit = highRiskPermit(world, 'approved');
    changeRequest(world, permit, last);
    return Object.assign(permit, { changes: world.changes });
  }),
  open: OpenHighRiskPermit,
  as: OpenPermitService,
  things: () => ({}),
  acts: {
    'asks for a change': {
      isOffered: (phone) => phone.role === 'REQUESTER' && !isAsking(phone) && isRunning(phone),
      act: async (phone) => {
        const { _id: permitId, number: permitNumber } = phone.record;
        const page = await phone.show('record', AmendingComponent, {
          offer: 'modify',
          permitId,
          permitNumber,
        });
        const go = async () => {
          if (!(await page['modify']())) return false;
          const settled = phone.record.changes.filter((change) => isUnderWay(change) || givenUp.has(change));
          for (const photo of settled.flatMap((change) => photosIn(change.permit_change_forms))) {
            wishesOf(phone).delete(photo);
          }
          earlier.set(phone, settled);
          return true;
        };
        return { go, isShown: () => isAsking(phone), about: () => undefined };
      },
    },
    'lets Lina join or leave': { isOffered: isAsking, act: moves('person-lina') },
    'lets Jamal join or leave': { isOffered: isAsking, act: moves('person-jamal') },
    'photographs the tools': { isOffered: isAsking, act: photograph(ChangeWorkPage, 'hotWorkTools') },
    'photographs the gloves': {
      isOffered: isAsking,
      act: photograph(ChangeMeasuresPage as unknown as Type<ChangeWorkPage>, 'hand'),
    },
    'goes on from the team': {
      isOffered: isAsking,
      act: async (phone) => {
        const page = await step(phone, ChangeTeamPage);
        page['enter']({ ticked: true, agreed: true });
        const forms = teamForms(changesFor(phone.open!.record, page['team']()));
        const isShown = () => {
          const { changeId, draftId = changeId } = phone.router.parseUrl(phone.router.url).queryParams;
          const draft = phone.record.changes.find(({ _id }) => _id === draftId);
          return !!draft && draft.status !== 'CANCELLED' && asks(draft, forms);
        };
        return { go: () => page['next'](), isShown, about: () => undefined };
      },
    },
    'hands it in': {
      isOffered: isAsking,
      act: async (phone) => {
        await (await step(phone, ChangeWorkPage))['next']();
        const page = await step(phone, ChangeMeasuresPage);
        page['team'].enter({ ticked: true, agreed: true });
        const forms = changeForms(changesFor(phone.open!.record, page['team']()), page['entered']());
        const photos = photosIn(forms);
        const isShown = () => {
          const asked = phone.record.changes.filter(
            (change) =>
              isUnderWay(change) &&
              !earlier.get(phone)?.includes(change) &&
              asks(change, forms) &&
              same(photosIn(change.permit_change_forms), photos),
          );
          const isWhole = [...wishesOf(phone)].every((photo) => photos.includes(photo));
          return isWhole && (photos.length ? asked.length === 1 : asked.length > 0);
        };
        return { go: () => page['submit'](), isShown, about: () => undefined };
      },
    },
    'gives up writing it': {
      isOffered: isAsking,
      act: async (phone) => {
        await step(phone, ChangeTeamPage);
        phone.get(UnsentService).giveUp();
        phone.leave();
        wishesOf(phone).clear();
      },
    },
    'gives the request up in his list': {
      isOffered: ({ role, record }) =>
        role !== 'PI' && record.changes.some(({ status }) => /CREATED|REJECTED/.test(status)),
      act: async ({ world, record }) => {
        const change = record.changes.find(({ status }) => /CREATED|REJECTED/.test(status))!;
        decideAsUsual(world, change, 'cancelled');
        givenUp.add(change);
      },
    },
    'lets it go on': { isOffered: mayDecide, act: (phone) => decide(phone, 'approved') },
    'sends it back': { isOffered: mayDecide, act: (phone) => decide(phone, 'rejected') },
    'closes the permit': {
      // Not before there is something to decide on: nothing follows.
      isOffered: ({ role, record }) =>
        role === 'SUPERVISOR' && record.status === 'APPROVED' && record.changes.some(isUnderWay),
      act: async ({ world, record }) => decideAsUsual(world, record, 'closed'),
    },
  },
});
