import type { Type } from '@angular/core';
import { expect } from 'vitest';
import { changeRequest, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { decideAsUsual } from '../../../permit-server/demo/road.ts';
import type { ChangeForm, Permit, PermitChange } from '../../../permit-server/permits/permit.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { isEquivalent } from '../core/merging';
import { FormDraftsService } from '../core/session/form-drafts.service';
import type { ItemId } from '../high-risk-work/items';
import { enter } from '../high-risk-work/rules';
import { registeredMember } from '../people/field-team';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitStatus } from '../permits/permit-record';
import { UnfinishedDraftService } from '../permits/unfinished-draft.service';
import { WithPermitPage } from '../permits/with-permit.page';
import { AmendingComponent } from './amending.component';
import type { PermitChangeForm } from './change-requests.service';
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
/** Whose last request came back: he has to declare anew. */
const returned = new WeakSet<ChangePhone>();
/** A Supervisor who sends one back leaves it as it was, but for his words. */
const cameBack = ({ status, review_comment }: PermitChange) =>
  status === 'REJECTED' || (status === 'CREATED' && review_comment.length > 0);
const isUnderWay = (change: PermitChange) =>
  ['CREATED', 'SUBMITTED', 'APPROVED'].includes(change.status) && !cameBack(change);

/** Who joins or leaves, and what is added, in any order. Each photo is taken for one purpose. */
const saidIn = (forms: (ChangeForm | PermitChangeForm)[]) => {
  const [leaving, added] = [true, false].map((leaves) =>
    forms.filter(({ permit_change_form_type: type }) => (type === 2) === leaves),
  );
  const photos = [...JSON.stringify(added).matchAll(/https?:[^"]+/g)].map(String);
  return [...photos, ...leaving.map((form) => (form as ChangeForm).team_member_id!)].sort();
};

const isAsking = ({ router }: ChangePhone) => router.url.startsWith('/modifypermit');
/** The request at which he is, or the last one that he wrote on this phone. */
const requestOf = (phone: ChangePhone) => {
  const { router, record } = phone;
  const address = isAsking(phone) ? router.url : phone.get(UnfinishedDraftService).changeOf(record._id);
  const { changeId } = router.parseUrl(address ?? '').queryParams;
  return record.changes.find(({ _id }) => _id === changeId);
};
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
  if (old) wishesOf(phone).delete(phone.seenOn(old.url));
  const photo = await phone.photograph();
  page['entered'].update((form) => enter(form, item, { ticked: true, photo }));
  wishesOf(phone).add(phone.seenOn(photo.url));
  await phone.replace([old], photo);
};

/** Whoever is in the team leaves it, or joins it again. */
const moves = (id: string) => async (phone: ChangePhone) => {
  const page = await step(phone, ChangeTeamPage);
  const team = page['members']();
  const member = team.find(({ team_member_id }) => team_member_id === id);
  if (member) {
    page['changeTo'](team.filter((other) => other !== member));
    wishesOf(phone).delete(phone.seenOn(member.team_member_image_url));
  } else {
    const { url } = await phone.photograph();
    page['changeTo']([...team, registeredMember({ _id: id }, url)]);
    wishesOf(phone).add(phone.seenOn(url));
  }
};

const offerOf = ({ role }: ChangePhone) => (role === 'PI' ? 'evaluate' : 'review');
const waitsFor = (phone: ChangePhone) => (change: PermitChange) => {
  const own = change.rows.find(({ role }) => role === phone.role);
  return changeOffersTo(phone.role, change.status as PermitStatus, own?.role_action).includes(offerOf(phone));
};
const requestOn = ({ open }: ChangePhone) => open?.current as unknown as OpenChange;

function mayDecide(phone: ChangePhone): boolean {
  if (phone.role === 'REQUESTER') return false;
  if (!phone.isIn('request')) return phone.record.changes.some(waitsFor(phone));
  const { record, own } = requestOn(phone);
  return changeOffersTo(phone.role, record.permit_change_status, own?.role_action).includes(offerOf(phone));
}

const OUTCOMES = {
  review: { approved: 'SUBMITTED', rejected: 'CREATED' },
  evaluate: { approved: 'APPROVED', rejected: 'REJECTED' },
};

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
  const status = OUTCOMES[offer][choice];
  if (status === 'APPROVED') phone.touches('team', 'work');
  const isShown = () => change.status === status && change[`${offer}_comment`].at(-1) === (comment || '-');
  const about = ({ status, changes }: ChangedPermit) => [status, changes.find((each) => each._id === _id)];
  return { ...tap, call: `${offer}-permit-change-request`, isShown, about };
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
  // Only an approval changes the running permit.
  things: ({ permit_forms }) => ({
    team: permit_forms.permit_form_team_members,
    work: permit_forms.permit_form_work_type_high_risk,
  }),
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
        const last = requestOf(phone);
        const go = async () => {
          if (!(await page['modify']())) return false;
          if (last && cameBack(last)) returned.add(phone);
          const settled = phone.record.changes.filter((change) => isUnderWay(change) || givenUp.has(change));
          for (const photo of settled.flatMap((change) => saidIn(change.permit_change_forms))) {
            wishesOf(phone).delete(phone.seenOn(photo));
          }
          return true;
        };
        return { go, isShown: () => isAsking(phone), about: () => undefined };
      },
    },
    'lets Lina join or leave': { isOffered: isAsking, act: moves('person-lina') },
    'lets Jamal join or leave': { isOffered: isAsking, act: moves('person-jamal') },
    'photographs the extinguisher': {
      isOffered: isAsking,
      act: photograph(ChangeWorkPage, 'hotWorkExtinguisher'),
    },
    'photographs the gloves': {
      isOffered: isAsking,
      act: photograph(ChangeMeasuresPage as unknown as Type<ChangeWorkPage>, 'hand'),
    },
    'goes on from the team': {
      isOffered: isAsking,
      act: async (phone) => {
        const page = await step(phone, ChangeTeamPage);
        const team = saidIn(teamForms(changesFor(phone.open!.record, page['team']())));
        const isShown = () => {
          const draft = requestOf(phone)!;
          const said = saidIn(draft.permit_change_forms);
          return draft.status === 'DRAFT' && team.every((member) => said.includes(member));
        };
        return { go: () => page['next'](), isShown, about: () => undefined };
      },
    },
    'hands it in': {
      isOffered: isAsking,
      act: async (phone) => {
        await (await step(phone, ChangeWorkPage))['next']();
        const page = await step(phone, ChangeMeasuresPage);
        const isDeclared = page['team']().agreed || !!page['entered']().ladderIsSafe?.ticked;
        if (returned.delete(phone)) expect(isDeclared, 'He vouched for what came back').toBe(false);
        page['team'].patch({ ticked: true, agreed: true });
        page['entered'].update((form) => enter(form, 'ladderIsSafe', { ticked: true }));
        const said = saidIn(changeForms(changesFor(phone.open!.record, page['team']()), page['entered']()));
        const isShown = () => {
          const request = requestOf(phone);
          const asks = (change: PermitChange) =>
            isUnderWay(change) && isEquivalent(saidIn(change.permit_change_forms), said);
          const isWhole = [...wishesOf(phone)].every((photo) => said.map(phone.seenOn).includes(photo));
          // Without a photo, somebody else may ask for the same.
          const isOnce = !/http/.test(said.join()) || phone.record.changes.filter(asks).length === 1;
          return !!request && asks(request) && isWhole && isOnce;
        };
        const call = 'create-permit-change-request';
        return { call, go: () => page['submit'](), isShown, about: () => undefined };
      },
    },
    'gives up writing it': {
      isOffered: (phone) => isAsking(phone) && wishesOf(phone).size > 1,
      act: async (phone) => {
        await step(phone, ChangeTeamPage);
        phone.get(FormDraftsService).discardOpen();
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
      // Not before a change was made: nothing follows.
      isOffered: ({ role, record }) =>
        role === 'SUPERVISOR' &&
        record.status === 'APPROVED' &&
        record.changes.some(({ status }) => status === 'APPROVED'),
      act: async ({ world, record }) => decideAsUsual(world, record, 'closed'),
    },
  },
});
