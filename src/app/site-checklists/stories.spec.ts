import type { Type } from '@angular/core';
import { expect } from 'vitest';
import { siteChecklist } from '../../../permit-server/demo/checklists.ts';
import { isEligible } from '../../../permit-server/site-checklists/calls.ts';
import type { SiteChecklist } from '../../../permit-server/site-checklists/checklist.ts';
import type { World } from '../../../permit-server/world.ts';
import { type Kind, type Phone, type Tap, testStories } from '../../testing/stories';
import { keyOf } from '../core/key-of';
import { isEquivalent } from '../core/merging';
import { Failure } from '../core/api/failure';
import { registeredMember } from '../people/field-team';
import { type SsChecklistRecord, type SsChecklistSegment, type SsEquipmentItem, isDraft } from './checklist';
import { ChecklistService } from './checklist.service';
import {
  type Description,
  describedIn,
  type description,
  detailsRequest,
  hasInformation,
} from './description';
import { isSubmitted, keyOfItem } from './equipment';
import { OpenSiteChecklistService } from './open-site-checklist';
import { RequesterSsAddMemberPage } from './requester-ss-add-member/requester-ss-add-member.page';
import { RequesterSsChecklistPage } from './requester-ss-checklist/requester-ss-checklist.page';
import { RequesterSsMemberPage } from './requester-ss-member/requester-ss-member.page';
import { SupervisorSsApprovedPage } from './supervisor-ss-approved/supervisor-ss-approved.page';

type ChecklistPhone = Phone<SiteChecklist, OpenSiteChecklistService>;
type Acts = Kind<SiteChecklist, OpenSiteChecklistService>['acts'];

const asRead = (record: SiteChecklist) =>
  ({ ...record, checklist_status: record.status }) as unknown as SsChecklistRecord;
/** The checklist as the user's screen shows it, or would after opening it. */
const shown = ({ open, record }: ChecklistPhone) => open?.current ?? asRead(record);

const mayDescribe = (phone: ChecklistPhone) => phone.role === 'REQUESTER' && isDraft(shown(phone));
const mayFillIn = (phone: ChecklistPhone) =>
  phone.role === 'REQUESTER' &&
  shown(phone).checklist_status !== 'APPROVED' &&
  hasInformation(describedIn(shown(phone)));
const mayDecide = (phone: ChecklistPhone) =>
  phone.role === 'SUPERVISOR' && shown(phone).checklist_status === 'SUBMITTED';

/** Opens a page, and waits until it shows the record as the previous page has left it. */
async function open<T extends object>(phone: ChecklistPhone, page: Type<T>): Promise<T> {
  const shown = await phone.show(page.name, page);
  await phone.settle();
  return shown;
}

/** The steps of the description share one draft. */
type Step = Type<{
  described: ReturnType<typeof description>;
  missing: () => string;
  next: () => Promise<boolean>;
}>;
const PLACE = RequesterSsMemberPage as unknown as Step;
const TEAM = RequesterSsAddMemberPage as unknown as Step;

/** Places with their Supervisors. Each Supervisor is responsible for one place only, and the server refuses the last one. */
const PLACES = [
  ['selangor', 'north', 'ismail'],
  ['selangor', 'north', 'peter'],
  ['johor', 'south', 'azman'],
  ['sabah', 'east', 'grace'],
].map(([state, region, person]) => ({
  stateId: `state-${state}`,
  division_id: 'division-net',
  value_ids: [`value-${region}`],
  person_id: `person-${person}`,
}));
const placeIn = ({ place: chosen }: Description) => PLACES.findIndex((place) => isEquivalent(place, chosen));

/** Each changes one part of the description. */
const CHANGES: Record<string, (phone: ChecklistPhone, current: Description) => Partial<Description>> = {
  'changes the order': (phone) => ({
    order: { category: 'Dalvo', number: phone.uniqueText(), vendorNumber: phone.uniqueText() },
  }),
  'changes the type': (_, { type }) => ({ type: type === '1' ? '2' : '1' }),
  'changes the work': (phone) => ({ work: { _id: phone.uniqueText(), name: phone.uniqueText() } }),
  'locates the site': (phone, { site }) => ({
    site: { latitude: (site?.latitude ?? 3) + 0.1, longitude: 101, accuracy: 5, address: phone.uniqueText() },
  }),
  'removes the Supervisor': (_, { place }) => ({ place: { ...place, person_id: undefined } }),
  'changes the place': (_, current) => ({ place: PLACES[(placeIn(current) + 1) % PLACES.length] }),
};

async function describe(phone: ChecklistPhone, change: (typeof CHANGES)[string]): Promise<void> {
  const { described } = await open(phone, PLACE);
  const changed = change(phone, described());
  described.patch(changed);
  phone.touches(...Object.keys(changed));
}

const save = (step: Step) => async (phone: ChecklistPhone) => {
  const { _id } = phone.record;
  // Steps can only be saved with this information.
  const entered = (await open(phone, PLACE)).described();
  if (!hasInformation(entered)) for (const change of Object.values(CHANGES)) await describe(phone, change);
  const lacksSupervisor = step === PLACE ? !entered.place.person_id : (await open(phone, TEAM)).missing();
  if (lacksSupervisor) await describe(phone, CHANGES['changes the place']);
  const { described, next } = await open(phone, step);
  const sent = detailsRequest(_id, described());
  const isShown = (record = phone.record) => {
    const now = describedIn(asRead(record));
    return (
      isEquivalent(detailsRequest(_id, now), sent) && placeIn(now) >= 0 && isEligible(phone.world, record)
    );
  };
  const dependsOn = (record: SiteChecklist) => {
    const { team = [], ...all } = describedIn(asRead(record));
    // The order of the team doesn't matter. Another phone may have taken a new photo of the same member.
    const members = team.map(({ team_member_id: id, team_member_image_url: photo }) =>
      [id, photo?.split('?')[0]].join(),
    );
    return [isDraft(asRead(record)), all, members.sort()];
  };
  const go = async () => {
    const isDone = await next();
    // The server refuses the member, but has stored everything anyway.
    if (/not eligible/.test(`${phone.failure}`)) phone.failure = new Failure(403, 'Not eligible');
    return isDone;
  };
  return { call: 'update-checklist-details', go, isShown, dependsOn };
};

async function fillIn(phone: ChecklistPhone): Promise<RequesterSsChecklistPage> {
  const page = await open(phone, RequesterSsChecklistPage);
  if (page['opening'].hasFailed()) {
    page['opening'].reload();
    await phone.settle();
  }
  return page;
}

/** Replaces the photo of the first or the last segment. Both have the same name. */
const photograph = (place: 0 | -1) => async (phone: ChecklistPhone) => {
  const page = await fillIn(phone);
  const segments = page['segments']()!;
  const [segment] = segments.slice(place);
  const index = segments.indexOf(segment);
  const photo = await phone.photograph();
  const { images = [] } = segment;
  page['enter']('photos', keyOf(segments, index), [photo]);
  phone.touches(...[photo, ...images].map(({ url }) => `${index} ${url.split('?')[0]}`));
  await phone.replace(images, photo);
};

/** Changes the first or the last piece of equipment in the first segment. */
async function answer(
  phone: ChecklistPhone,
  place: 0 | -1,
  change: (item: SsEquipmentItem) => [available: boolean, quantity: string][],
) {
  const page = await fillIn(phone);
  const segments = page['segments']()!;
  const { equipmentsData: items } = segments[0];
  const [item] = items.slice(place);
  const changes = change(item);
  for (const answer of changes) page['answer'](keyOfItem(segments, 0, items.indexOf(item)), ...answer);
  if (changes.length === 1) phone.touches(`0 ${item.name}`);
}

/** The available equipment and the photos, by the index of their segment. */
function listed({ checklist_segment }: SsChecklistRecord): Record<string, unknown> {
  const parts = (checklist_segment ?? []).flatMap(({ equipment, image_urls }, place) => [
    ...(equipment ?? []).flatMap(({ name, available, quantity }) =>
      available || quantity ? [[`${place} ${name}`, [available, quantity]]] : [],
    ),
    ...[image_urls ?? []].flat().map((url) => [`${place} ${url.split('?')[0]}`, true]),
  ]);
  return Object.fromEntries(parts);
}

async function decide(phone: ChecklistPhone, choice: 'approved' | 'rejected'): Promise<Tap<SiteChecklist>> {
  const review = await open(phone, SupervisorSsApprovedPage);
  // Only complete checklists can be submitted, so there is nothing to warn of.
  expect(phone.open!.warnings(), 'A complete checklist has warnings').toEqual([]);
  const inputs = { decide: review['review'], leave: review['leave'] };
  const { comment, ...tap } = phone.decide(choice, inputs);
  const isShown = ({ status, review_comment } = phone.record) =>
    status === choice.toUpperCase() && (!comment || review_comment.at(-1) === comment);
  // What the server adds to the answers is on no screen.
  const dependsOn = (record: SiteChecklist) => [record.status, record.review_comment, listed(asRead(record))];
  return { ...tap, call: 'review-checklist', isShown, dependsOn };
}

const REFUSED = 'person-osman';
const teamWithout = ({ team = [] }: Description, id: string) =>
  team.filter(({ team_member_id }) => team_member_id !== id);

async function add(phone: ChecklistPhone, name: string): Promise<void> {
  const { described } = await open(phone, TEAM);
  const { url } = await phone.photograph();
  const member = registeredMember({ _id: name, full_name: name, ic: name }, url);
  described.patch({ team: [...teamWithout(described(), name), member] });
  phone.touches(name);
}

const DESCRIBING: Acts = {
  ...Object.fromEntries(
    Object.entries(CHANGES).map(([does, change]) => [
      does,
      { isOffered: mayDescribe, act: (phone: ChecklistPhone) => describe(phone, change) },
    ]),
  ),
  'adds a team member': { isOffered: mayDescribe, act: (phone) => add(phone, phone.uniqueText()) },
  'adds a member whom the server refuses': { isOffered: mayDescribe, act: (phone) => add(phone, REFUSED) },
  'saves the place': { isOffered: mayDescribe, act: save(PLACE) },
  'removes the refused member': {
    isOffered: mayDescribe,
    act: async (phone) => {
      const { described } = await open(phone, TEAM);
      described.patch({ team: teamWithout(described(), REFUSED) });
      phone.touches(REFUSED);
      if (placeIn(described()) === PLACES.length - 1) await describe(phone, CHANGES['changes the place']);
    },
  },
  'saves the team': { isOffered: mayDescribe, act: save(TEAM) },
};

const LISTING: Acts = {
  'photographs the equipment': { isOffered: mayFillIn, act: photograph(0) },
  'photographs the segment of the same name': { isOffered: mayFillIn, act: photograph(-1) },
  'changes a quantity': {
    isOffered: mayFillIn,
    act: (phone) => answer(phone, 0, ({ quantity }) => [[true, `${parseInt(`0${quantity}`) + 1},5`]]),
  },
  'ticks or unticks a piece of equipment': {
    isOffered: mayFillIn,
    act: (phone) => answer(phone, -1, ({ available }) => [available ? [false, ''] : [true, '2']]),
  },
  'ticks and unticks a piece of equipment': {
    isOffered: mayFillIn,
    act: (phone) =>
      answer(phone, -1, ({ available }) => {
        return available ? [] : [true, false].map((ticked) => [ticked, '']);
      }),
  },
  'submits the checklist': {
    isOffered: mayFillIn,
    act: async (phone) => {
      const page = await fillIn(phone);
      page['answers'].patch({ agreed: true });
      const { _id } = phone.record;
      const request = phone.get(ChecklistService).parseChecklistSegmentsToRequest(_id, page['segments']()!);
      const sent = listed(request as unknown as SsChecklistRecord);
      const isShown = (record = phone.record) =>
        isSubmitted(asRead(record)) && isEquivalent(listed(asRead(record)), sent);
      const dependsOn = (record: SiteChecklist) => {
        const { order, type, work, place, team = [] } = describedIn(asRead(record));
        const crew = [place.person_id, ...team.map(({ team_member_id }) => team_member_id)].sort();
        const { status, review_comment } = record;
        const seen = [order.category, order.number, type, work?.name, crew];
        return [status === 'APPROVED', review_comment, seen, listed(asRead(record))];
      };
      const isWarned = () => isEligible(phone.world, phone.record);
      return {
        call: 'update-checklist-segment',
        go: () => page['submit'](),
        isShown,
        dependsOn,
        isWarned,
      };
    },
  },
};

/** A checklist with two segments of the same name, the second of which needs no equipment. */
function withTwins(world: World, last: Parameters<typeof siteChecklist>[1]): SiteChecklist {
  for (const { checklist_config_segment: segments } of world.siteChecklistConfigs) segments.push(segments[0]);
  const checklist = siteChecklist(world, last);
  const [, unneeded] = checklist.checklist_segment as unknown as SsChecklistSegment[];
  const equipment = unneeded?.equipment?.map(({ name }) => ({ name, available: false, quantity: 0 }));
  if (unneeded) Object.assign(unneeded, { equipment, image_urls: [] });
  return checklist;
}

const REQUESTORS = { Hafiz: ['hafiz', '3:REQUESTER'], 'Hafiz on a second phone': ['hafiz', '3:REQUESTER'] };
const ALL = {
  open: OpenSiteChecklistService,
  parts: (record: SiteChecklist) => {
    const { order, type, work, site, place, team = [] } = describedIn(asRead(record));
    const members = team.map((member) => [member.team_member_id, member.team_member_image_url]);
    return { order, type, work, site, place, ...Object.fromEntries(members), ...listed(asRead(record)) };
  },
};

testStories<SiteChecklist, OpenSiteChecklistService>('draft of a site checklist', {
  ...ALL,
  phones: REQUESTORS,
  begin: (['begun', 'described'] as const).map((last) => (world) => withTwins(world, last)),
  acts: { ...DESCRIBING, ...LISTING },
});

testStories<SiteChecklist, OpenSiteChecklistService>('submitted site checklist', {
  ...ALL,
  phones: {
    ...REQUESTORS,
    Ismail: ['ismail', '3:SUPERVISOR'],
    'Ismail on a second phone': ['ismail', '3:SUPERVISOR'],
  },
  begin: (['submitted', 'rejected'] as const).map((last) => (world) => withTwins(world, last)),
  acts: {
    ...LISTING,
    'approves the checklist': { isOffered: mayDecide, act: (phone) => decide(phone, 'approved') },
    'rejects the checklist': { isOffered: mayDecide, act: (phone) => decide(phone, 'rejected') },
  },
});
