/*
 * Plays stories in which three users on four phones change one running permit, and checks that no
 * change is lost or requested twice. An act is offered while its `isOffered` holds. It either
 * works directly on a page or the server's world, or returns a tap: `go` does it, and `isShown`
 * tells from the server's record whether it worked. `wanted`, `returned` and `cancelled` carry
 * what a user expects from one act to the next, so an act that takes or drops a photo has to
 * update them.
 */
import type { Type } from '@angular/core';
import { expect } from 'vitest';
import { changeRequest, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import { decideAsUsual } from '../../../permit-server/demo/replay.ts';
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
import { changeForms } from './modifypermit/sync-change-request.ts';
import { changesFor, teamForms } from './modifypermit/changed-team';
import { ChangeMeasuresPage } from './modifypermit/measures.page';
import { ChangeTeamPage } from './modifypermit/team.page';
import { ChangeWorkPage } from './modifypermit/work.page';

/** A running permit, and all change requests about it. */
type ChangedPermit = Permit & { changes: PermitChange[] };
type ChangePhone = Phone<ChangedPermit, OpenPermitService>;

/** The photos of all changes that each user still wants. */
const wanted = new WeakMap<ChangePhone, Set<string>>();
/**
 * Creates the set on first use: `set` returns the map, so the second `get` finds the new set.
 * Hafiz's two phones have separate sets, as their drafts are separate.
 */
const wantedBy = (phone: ChangePhone) => wanted.get(phone) ?? wanted.set(phone, new Set()).get(phone)!;
/**
 * Requests cancelled in the list. Their photos are no longer wanted once the user starts another
 * request.
 */
const cancelled = new WeakSet<PermitChange>();
/** The phones whose last request was returned: its declarations have to be made again. */
const returned = new WeakSet<ChangePhone>();
/** A Supervisor who returns a request only adds a comment to it. */
const isReturned = ({ status, review_comment }: PermitChange) =>
  status === 'REJECTED' || (status === 'CREATED' && review_comment.length > 0);
/**
 * CREATED alone isn't enough: with a review comment, the request has been returned and nobody
 * decides on it until it is submitted again.
 */
const isUnderWay = (change: PermitChange) =>
  ['CREATED', 'SUBMITTED', 'APPROVED'].includes(change.status) && !isReturned(change);

/** The photos of what is added, and the ids of those who leave, sorted. Each photo is taken for one purpose. */
const changesIn = (forms: (ChangeForm | PermitChangeForm)[]) => {
  // Type 2 removes a member; types 1 and 4 both add something and go into the second list.
  const [leaving, added] = [true, false].map((leaves) =>
    forms.filter(({ permit_change_form_type: type }) => (type === 2) === leaves),
  );
  // Searching the JSON text finds photos at any depth, without knowing the items. The pattern has
  // no groups, so a match has one element and `String` gives just the address.
  const photos = [...JSON.stringify(added).matchAll(/https?:[^"]+/g)].map(String);
  return [...photos, ...leaving.map((form) => (form as ChangeForm).team_member_id!)].sort();
};

const isWriting = ({ router }: ChangePhone) => router.url.startsWith('/modifypermit');
/** The request on screen, or the last one that was written on this phone. */
const requestOf = (phone: ChangePhone) => {
  const { router, record } = phone;
  // While the user writes, the address on screen counts, otherwise the last step stored on this
  // phone. With neither, there is no `changeId` and no request is found.
  const address = isWriting(phone) ? router.url : phone.get(UnfinishedDraftService).changeOf(record._id);
  const { changeId } = router.parseUrl(address ?? '').queryParams;
  return record.changes.find(({ _id }) => _id === changeId);
};
/**
 * The status that the phone has open comes first, even if the server's has changed since: the user
 * acts on what is shown.
 */
const isRunning = ({ open, record }: ChangePhone) =>
  (open?.record.permit_status ?? record.status) === 'APPROVED';

/**
 * The acts that fill in or discard the form open its pages through this function, so they read a
 * page after the phone has settled.
 */
async function step<T extends object>(phone: ChangePhone, page: Type<T>): Promise<T> {
  const shown = await phone.show('change', page, {}, { around: WithPermitPage });
  await phone.settle();
  return shown;
}

const photograph = (type: Type<ChangeWorkPage>, item: ItemId) => async (phone: ChangePhone) => {
  const page = await step(phone, type);
  const old = page['entered']()[item]?.photo;
  // The new photo takes the place of the old one, so the request may lack the old one from now on.
  if (old) wantedBy(phone).delete(phone.contentOf(old.url));
  const photo = await phone.photograph();
  page['entered'].update((form) => enter(form, item, { ticked: true, photo }));
  wantedBy(phone).add(phone.contentOf(photo.url));
  await phone.replace([old], photo);
};

/** Removes this member from the team, or adds them again. */
const togglesMember = (id: string) => async (phone: ChangePhone) => {
  // For example, the first tap adds Lina with a new photo, the second removes her and her photo is
  // no longer wanted. Adding her again takes another photo.
  const page = await step(phone, ChangeTeamPage);
  const team = page['members']();
  const member = team.find(({ team_member_id }) => team_member_id === id);
  if (member) {
    page['changeTo'](team.filter((other) => other !== member));
    wantedBy(phone).delete(phone.contentOf(member.team_member_image_url));
  } else {
    const { url } = await phone.photograph();
    page['changeTo']([...team, registeredMember({ _id: id }, url)]);
    wantedBy(phone).add(phone.contentOf(url));
  }
};

/**
 * Any role but PI gets "review", even the requester, so `mayDecide` has to rule that role out
 * first.
 */
const offerOf = ({ role }: ChangePhone) => (role === 'PI' ? 'evaluate' : 'review');
const waitsFor = (phone: ChangePhone) => (change: PermitChange) => {
  const own = change.rows.find(({ role }) => role === phone.role);
  return changeOffersTo(phone.role, change.status as PermitStatus, own?.role_action).includes(offerOf(phone));
};
/**
 * What is open is a change request only while the phone is in "request"; elsewhere this cast would
 * be wrong.
 */
const requestOn = ({ open }: ChangePhone) => open?.current as unknown as OpenChange;

/**
 * In the list, the server's record tells whether a request waits for this user. On the request's
 * own screen the open copy counts, which may be older.
 */
function mayDecide(phone: ChangePhone): boolean {
  if (phone.role === 'REQUESTER') return false;
  if (!phone.isIn('request')) return phone.record.changes.some(waitsFor(phone));
  const { record, own } = requestOn(phone);
  return changeOffersTo(phone.role, record.permit_change_status, own?.role_action).includes(offerOf(phone));
}

/**
 * A rejected review leaves the status at CREATED, so the status alone doesn't show that it
 * arrived. `decide` compares the comment, too.
 */
const OUTCOMES = {
  review: { approved: 'SUBMITTED', rejected: 'CREATED' },
  evaluate: { approved: 'APPROVED', rejected: 'REJECTED' },
};

async function decide(phone: ChangePhone, choice: 'approved' | 'rejected'): Promise<Tap<ChangedPermit>> {
  const offer = offerOf(phone);
  if (!phone.isIn('request')) {
    // `mayDecide` has just found such a request, so there is one. A phone that already shows a
    // request stays on it.
    const { _id: changeId } = phone.record.changes.find(waitsFor(phone))!;
    await phone.router.navigate(['/modalpopup'], { queryParams: { changeId } });
  }
  const offered = { by: offer, on: 'change' };
  const verdict = await phone.show('request', VerdictComponent, offered, { open: OpenChangeService });
  const inputs = { decide: verdict['subject']()[offer], leave: verdict['leave'] };
  const { comment, ...tap } = phone.decide(choice, inputs);
  const { _id } = requestOn(phone).record;
  const change = phone.record.changes.find((change) => change._id === _id)!;
  const status = OUTCOMES[offer][choice];
  // The Supervisor's confirmation only passes the request on. The PI's approval is what changes
  // these two parts of the permit.
  if (status === 'APPROVED') phone.touches('team', 'work');
  // The last comment counts, since a request that was returned before has earlier ones. An empty
  // comment arrives as "-".
  const isShown = () => change.status === status && change[`${offer}_comment`].at(-1) === (comment || '-');
  const dependsOn = ({ status, changes }: ChangedPermit) => [
    status,
    changes.find((each) => each._id === _id),
  ];
  return { ...tap, call: `${offer}-permit-change-request`, isShown, dependsOn };
}

testStories<ChangedPermit, OpenPermitService>('changes to a running high-risk permit', {
  phones: {
    Hafiz: ['hafiz', '2:REQUESTER'],
    'Hafiz on a second phone': ['hafiz', '2:REQUESTER'],
    Ismail: ['ismail', '2:SUPERVISOR'],
    Noraini: ['noraini', '2:PI'],
  },
  begin: (['drafted', 'submitted'] as const).map((last) => (world) => {
    const permit = highRiskPermit(world, 'approved');
    changeRequest(world, permit, last);
    // Assigns the world's own array and not a copy, so requests that the server adds to it later
    // show up in `record.changes`.
    return Object.assign(permit, { changes: world.changes });
  }),
  open: OpenHighRiskPermit,
  as: OpenPermitService,
  // Only an approval changes the permit.
  parts: ({ permit_forms }) => ({
    team: permit_forms.permit_form_team_members,
    work: permit_forms.permit_form_work_type_high_risk,
  }),
  acts: {
    'starts a change request': {
      isOffered: (phone) => phone.role === 'REQUESTER' && !isWriting(phone) && isRunning(phone),
      act: async (phone) => {
        const { _id: permitId, number: permitNumber } = phone.record;
        const page = await phone.show('record', AmendingComponent, {
          offer: 'modify',
          permitId,
          permitNumber,
        });
        // Has to be read before `modify` runs: afterwards, the new request is the one on screen.
        const last = requestOf(phone);
        const go = async () => {
          if (!(await page['modify']())) return false;
          if (last && isReturned(last)) returned.add(phone);
          // What was submitted or cancelled must not be requested again. The photos of a returned
          // request stay wanted, because its drafts stay on the phone.
          const settled = phone.record.changes.filter(
            (change) => isUnderWay(change) || cancelled.has(change),
          );
          for (const photo of settled.flatMap((change) => changesIn(change.permit_change_forms))) {
            wantedBy(phone).delete(phone.contentOf(photo));
          }
          return true;
        };
        return { go, isShown: () => isWriting(phone), dependsOn: () => undefined };
      },
    },
    'adds or removes Lina': { isOffered: isWriting, act: togglesMember('person-lina') },
    'adds or removes Jamal': { isOffered: isWriting, act: togglesMember('person-jamal') },
    'photographs the extinguisher': {
      isOffered: isWriting,
      act: photograph(ChangeWorkPage, 'hotWorkExtinguisher'),
    },
    'photographs the gloves': {
      isOffered: isWriting,
      act: photograph(ChangeMeasuresPage as unknown as Type<ChangeWorkPage>, 'hand'),
    },
    'saves the team': {
      isOffered: isWriting,
      act: async (phone) => {
        const page = await step(phone, ChangeTeamPage);
        const team = changesIn(teamForms(changesFor(phone.open!.record, page['team']())));
        const isShown = () => {
          const draft = requestOf(phone)!;
          const requested = changesIn(draft.permit_change_forms);
          // The draft may hold more than the team on screen, since saving adds to the changes it
          // already has. So this checks that nothing is missing, not that both are equal.
          return draft.status === 'DRAFT' && team.every((member) => requested.includes(member));
        };
        return { go: () => page['next'](), isShown, dependsOn: () => undefined };
      },
    },
    'submits the change request': {
      isOffered: isWriting,
      act: async (phone) => {
        await (await step(phone, ChangeWorkPage))['next']();
        const page = await step(phone, ChangeMeasuresPage);
        // Read before the declarations are ticked below, or the check would find its own ticks.
        const isDeclared = page['team']().agreed || !!page['entered']().ladderIsSafe?.ticked;
        // `delete` is true only if the phone was noted, so the check runs once after a returned
        // request.
        if (returned.delete(phone))
          expect(isDeclared, 'The declarations of a returned request are still ticked').toBe(false);
        page['team'].patch({ ticked: true, agreed: true });
        page['entered'].update((form) => enter(form, 'ladderIsSafe', { ticked: true }));
        // Taken from the form before the tap, as the request is compared with it afterwards.
        const requested = changesIn(
          changeForms(changesFor(phone.open!.record, page['team']()), page['entered']()),
        );
        const isShown = () => {
          const request = requestOf(phone);
          const asks = (change: PermitChange) =>
            isUnderWay(change) && isEquivalent(changesIn(change.permit_change_forms), requested);
          // Guards against lost changes: if the user photographed the extinguisher and the gloves,
          // both photos have to be in the request.
          const isWhole = [...wantedBy(phone)].every((photo) =>
            requested.map(phone.contentOf).includes(photo),
          );
          // Without a photo, a colleague may request the same change.
          const isOnce = !/http/.test(requested.join()) || phone.record.changes.filter(asks).length === 1;
          // `asks` also rejects a request that is still a draft or was returned, even if its
          // changes match.
          return !!request && asks(request) && isWhole && isOnce;
        };
        const call = 'create-permit-change-request';
        return { call, go: () => page['submit'](), isShown, dependsOn: () => undefined };
      },
    },
    'discards the change request': {
      // Waits for at least two wanted photos, so that there is something to discard.
      isOffered: (phone) => isWriting(phone) && wantedBy(phone).size > 1,
      act: async (phone) => {
        await step(phone, ChangeTeamPage);
        // The drafts are discarded before the phone leaves the form. From then on, none of the
        // photos may be missed.
        phone.get(FormDraftsService).discardOpen();
        phone.leave();
        wantedBy(phone).clear();
      },
    },
    'cancels a change request in the list': {
      isOffered: ({ role, record }) =>
        role !== 'PI' && record.changes.some(({ status }) => /CREATED|REJECTED/.test(status)),
      act: async ({ world, record }) => {
        const change = record.changes.find(({ status }) => /CREATED|REJECTED/.test(status))!;
        // Cancels directly in the server's world, without a screen, so the phones learn of it only
        // when they read the request again.
        decideAsUsual(world, change, 'cancelled');
        cancelled.add(change);
      },
    },
    'approves the change request': { isOffered: mayDecide, act: (phone) => decide(phone, 'approved') },
    'rejects the change request': { isOffered: mayDecide, act: (phone) => decide(phone, 'rejected') },
    'closes the permit': {
      // Closing ends the story, so a change has to be approved first.
      isOffered: ({ role, record }) =>
        role === 'SUPERVISOR' &&
        record.status === 'APPROVED' &&
        record.changes.some(({ status }) => status === 'APPROVED'),
      act: async ({ world, record }) => decideAsUsual(world, record, 'closed'),
    },
  },
});
