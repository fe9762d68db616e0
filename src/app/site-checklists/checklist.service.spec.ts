/*
 * Checks `ChecklistService` against a simulated permit server: the URLs of its reads, the recovery
 * of a draft whose response was lost, and the conversion of segments between screen and server.
 * The tests below the table each start a client before they inject the service.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { siteChecklist } from '../../../permit-server/demo/checklists.ts';
import { startClient, testCalls } from '../../testing/calls';
import { beginChecklist } from '../records/begin-checklist';
import { ChecklistService } from './checklist.service';

// Each pair holds a call and the request expected from it. The search for `A & B` shows that
// values are encoded: a bare `&` would end the parameter after `A `.
testCalls(ChecklistService, [
  [
    (checklists) => checklists.checkEligibilityForGroupTeammembers('c1'),
    'GET ssta-sska/checklist-team-members-role-eligibility-check?_id=c1&role_name=SSTA_SSKA_CHECKLIST',
  ],
  [
    (checklists) => checklists.getPiList('state-johor', 'value-north', 'A & B'),
    'GET user-role-eligibility/eligible-supervisors-for-checklist?' +
      'administrative_division_id=state-johor&division_value_id=value-north&ic_passport_name=A%20%26%20B',
  ],
  [
    (checklists) => checklists.getChecklistConfig('tenant-1', 2),
    'GET ssta-sska-config?tenant_id=tenant-1&checklist_config_type=2',
  ],
  [(checklists) => checklists.getChecklists(), 'GET ssta-sska/get-checklist-list'],
]);

const REQUESTOR = ['hafiz', '3:REQUESTER'];

test('finds a new draft in the list after a lost response, and fails if the request never arrived', async () => {
  const { server } = await startClient({}, REQUESTOR);
  const checklists = TestBed.inject(ChecklistService);
  // Puts a checklist on the server beforehand, so that finding the new draft means telling it from
  // an older one.
  siteChecklist(server.world, 'begun');
  const call = 'POST ssta-sska/draft-checklist-request';
  server.rehearsal.lose(call);
  const beginDraft = beginChecklist(
    () => checklists.createDraft(),
    () => checklists.getChecklists(),
  );
  expect(await beginDraft()).toBe(server.world.siteChecklists.at(-1)!._id);
  // Now the request is stopped before it arrives. The list then has no new draft, and the draft
  // found above must not pass for one.
  server.rehearsal.intercept(call);
  await expect(beginDraft()).rejects.toThrow(
    "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
  );
});

test('sends photos with their file on the phone and their URL, and reads them back by their URL', async () => {
  await startClient();
  const checklists = TestBed.inject(ChecklistService);
  const ladder = { name: 'Ladder', available: true, quantity: 1 };
  const { checklist_segment } = checklists.parseChecklistSegmentsToRequest('c1', [
    { name: 'Poles', equipmentsData: [ladder], images: [{ url: 'stored' }, { url: 'new', file: 'local' }] },
    { name: 'Tools', equipmentsData: [ladder], image_urls: null },
  ]);
  // The way through JSON drops undefined properties, as sending does: `fileUrl` of the stored
  // photo, and both photo fields of `Tools`, where undefined has replaced the null.
  expect(JSON.parse(JSON.stringify(checklist_segment))).toEqual([
    {
      name: 'Poles',
      equipment: [ladder],
      equipmentsData: [ladder],
      image_urls: ['stored', 'new'],
      images: [{ serverUrl: 'stored' }, { fileUrl: 'local', serverUrl: 'new' }],
    },
    { name: 'Tools', equipment: [ladder], equipmentsData: [ladder] },
  ]);
  expect(checklists.parseChecklistSegmentsFromRequest(checklist_segment)).toMatchObject([
    { equipmentsData: [ladder], images: [{ url: 'stored' }, { url: 'new' }] },
    { equipmentsData: [ladder], images: undefined },
  ]);
});

test('reads a record with missing fields', async () => {
  await startClient();
  const checklists = TestBed.inject(ChecklistService);
  const rope = { name: 'Rope', available: true, quantity: 2 };
  // `JSON.parse` returns `any`, which lets the test pass nulls that the declared types forbid.
  const stored = JSON.parse(
    JSON.stringify([
      null,
      { name: 'Poles', equipment: null, image_urls: '' },
      { name: 'Signs', image_urls: 'the only one' },
      { name: 'Tools', equipment: [null, rope, { available: true }], image_urls: [null, '', 'stored'] },
    ]),
  );
  // The null segment, the null item, the item without a name and the blank URLs are dropped. A
  // single text as `image_urls` counts as one photo.
  expect(checklists.parseChecklistSegmentsFromRequest(stored)).toMatchObject([
    { name: 'Poles', equipmentsData: [] },
    { name: 'Signs', images: [{ url: 'the only one' }] },
    { name: 'Tools', equipmentsData: [rope], images: [{ url: 'stored' }] },
  ]);
});
