/*
 * Follows an inspector from choosing checklists to submitting an inspection, with checklists and
 * people changing on the server meanwhile. A test puts a checklist into the server's world and,
 * where the inspector is to find it under "Filter QA", also into the inspector's selection. The
 * selection refers to checklists only by id, so the two can drift apart, and several tests rely on
 * that. Others change a status, a person or an inspection directly and check what the phone still
 * offers.
 */
import { settle } from '../permit-server/compliance/checklist.ts';
import { complianceChecklist, signedIn } from '../permit-server/demo/checklists.ts';
import { closeAccount } from '../permit-server/demo/people.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { expect, test } from './journey.ts';

/** Puts a checklist into the inspector's selection. */
const choose = (server: PermitServer, checklist_id: string) =>
  server.world.carts.push({ _id: `chosen-${checklist_id}`, person_id: 'person-daniel', checklist_id });

test("keeps an inspector's selection although its checklists have changed", async ({ phone, server }) => {
  // All three are chosen. The first then vanishes from the server, the second is removed by the
  // user, and the third has already been submitted.
  const [gone, removed, handedIn] = (['completed', 'completed', 'handed in'] as const).map((last) => {
    const checklist = complianceChecklist(server.world, last);
    choose(server, checklist._id);
    return checklist;
  });
  // Takes away the checklist but leaves its entry in the selection. The phone must cope with an
  // entry that leads nowhere: three entries, two cards.
  server.world.checklists = server.world.checklists.filter((checklist) => checklist !== gone);
  const cards = phone.page.locator('app-list-card');
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  // Chosen here so that the end of the test can show that the filter is still set after a
  // checklist was opened and closed.
  await phone.choose('Division', 'Network Operations');
  await phone.turnTo('Filter QA');
  await expect(cards).toHaveCount(2);

  // The entry is deleted but the phone doesn't hear of it; the card must disappear all the same.
  server.rehearsal.lose(`DELETE qaci-cart/chosen-${removed._id}`);
  await phone.permitCard(removed.number).getByRole('button', { name: 'Remove' }).click();
  await expect(cards).toHaveCount(1);

  // A submitted checklist can no longer be changed: it opens read-only.
  await expect(phone.permitCard(handedIn.number).locator('.next')).toHaveText('Open');
  await phone.openPermit(handedIn.number);
  await phone.expectText('CI Summary of Findings');
  await expect(phone.button('Submit')).toHaveCount(0);
  await phone.tap('Close');
  await phone.expectPath('/tabs-cm/ci-cm-landing?order=true');
  await expect(phone.permitCard(handedIn.number)).toBeVisible();
  await expect(phone.field('Division')).toHaveValue('division-net');
});

test('shows the assessment before its inspection', async ({ phone, server }) => {
  const { _id, number, qa } = complianceChecklist(server.world, 'completed');
  // Gives the third segment the same name as the first, which the check for independent folding
  // further down needs.
  qa.assessment[2].name = 'Housekeeping';
  choose(server, _id);
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Filter QA');
  // The "Details" button shows the assessment; opening the card itself would begin the inspection.
  await phone.permitCard(number).getByRole('button', { name: 'Details' }).click();
  await phone.expectPath('/tabs-cm/qa-cm-details?view=ci');
  await phone.expectText('Compliance Inspection');
  await expect(phone.button('Settings')).toBeVisible();

  await phone.unfold('Details Checklist');
  await phone.expectText('NI-2026-7705');
  await phone.expectText('RAJ A/L MANI');
  // The count is on the folded heading, so faults can be seen before the segment is opened.
  await expect(phone.button(/^Excavation/).locator('.warning')).toHaveText('1 of 4 NC');
  await phone.unfold('Excavation');
  await phone.expectText('The assessor saw excavation');
  await expect(phone.button('See photo: Images uploaded by QA')).toBeVisible();

  // Two segments with the same name open independently.
  const [first, second] = [0, 1].map((place) => phone.button(/^Housekeeping/).nth(place));
  await first.click();
  await expect(first).toHaveAttribute('aria-expanded', 'true');
  await expect(second).toHaveAttribute('aria-expanded', 'false');

  // A segment's description is shown while its icon is pressed.
  const about = phone.page.getByText('Nobody works in a trench deeper than 1.5 m');
  // Pressing and releasing are separate steps because a click would let go at once, and the
  // description would be gone before it could be checked.
  await phone.button('About Excavation').hover();
  await phone.page.mouse.down();
  await expect(about).toBeVisible();
  await phone.page.mouse.up();
  await expect(about).toHaveCount(0);
});

test('says that a colleague has started the inspection meanwhile, and leads back to the list', async ({
  phone,
  server,
}) => {
  const checklist = complianceChecklist(server.world, 'completed');
  choose(server, checklist._id);
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Filter QA');
  await phone.openPermit(checklist.number);
  // The verifier and the answer are entered but not saved, so the phone has something to send when
  // the conflict comes up.
  await phone.find('Verifier', 'zainab', /^Zainab/);
  await phone.answer('Walkways are free', 'C');
  const gopal = signedIn(server.world, 4, 'CI', 'person-gopal');
  // Person-gopal's inspection is entered straight into the server's world, with the assessment's
  // contents serving as its segments.
  settle(server.world, checklist, 'inspected', { checklist_segment: checklist.qa }, gopal);

  await phone.tap('Save');
  // The pattern leaves open which parts are named as changed, but requires the closing sentence
  // about the colleague.
  await phone.expectToast(/^This has changed: .* Nothing was sent. A colleague is inspecting it now.$/);
  await phone.expectText('A colleague is inspecting this checklist');
  await phone.tap('Close');
  await phone.expectPath('/tabs-cm/ci-cm-landing?order=true');
  // The checklist stays in the selection even though somebody else is inspecting it.
  await expect(phone.permitCard(checklist.number)).toBeVisible();
});

test("highlights only the user's next step", async ({ phone, server }) => {
  const { _id, number } = complianceChecklist(server.world, 'inspected');
  const card = phone.permitCard(number).locator('.next');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.turnTo('History');
  // The inspection is under way, so the next step isn't the assessor's and her card must not be
  // highlighted.
  await expect(card).not.toHaveClass(/yours/);

  // Puts the checklist back into the assessor's hands, which now makes the next step not the
  // inspector's.
  server.world.checklists.find((checklist) => checklist._id === _id)!.status = 'QA REVERTED';
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Checklist');
  await expect(card).not.toHaveClass(/yours/);
  await phone.openPermit(number);
  // As it isn't the inspector's turn, the card leads to the details and not to the form.
  await phone.expectPath('/tabs-cm/ci-cm-details?view=ci');
});

test('begins each visit with the active checklists; the history stays chosen between tabs', async ({
  phone,
  server,
}) => {
  const { number } = complianceChecklist(server.world, 'accepted');
  // Opens a checklist from the history and closes it again. The list must then begin with
  // "Active", although "History" was chosen before.
  const closesToActive = async () => {
    await phone.turnTo('History');
    await phone.openPermit(number);
    await phone.tap('Close');
    await expect(phone.page.getByRole('tab', { name: 'Active' })).toHaveAttribute('aria-selected', 'true');
  };
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await closesToActive();
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Checklist');
  await phone.turnTo('History');
  // Moving to another tab and back is no new visit. The accepted checklist is visible again
  // without choosing "History" a second time.
  await phone.turnTo('Filter QA');
  await phone.turnTo('Checklist');
  await expect(phone.permitCard(number)).toBeVisible();
  await closesToActive();
});

test('asks for another verifier if the saved one is gone', async ({ phone, server }) => {
  const { number } = complianceChecklist(server.world, 'inspected');
  // Done before signing in, so the saved inspection names a verifier who no longer exists when the
  // phone loads it.
  closeAccount(server.world, 'person-zainab');
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Checklist');
  await phone.openPermit(number);
  await phone.expectText('Verifier is missing');
  await phone.find('Verifier', 'gopal', /^Gopal/);
  await phone.tap('Submit');
  await phone.expectToast('Success');
  // Looks at the first checklist in the server's world, so the test depends on its own checklist
  // being there. The new verifier must have been stored along with the submission.
  expect(server.world.checklists[0]).toMatchObject({
    status: 'CI SUBMITTED',
    forms: { checklist_team_members: { ci: { verifier_id: 'person-gopal' } } },
  });
});

test('starts a cancelled inspection again', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'inspection returned');
  const { _id, number } = checklist;
  // Not needed until the inspection is cancelled: from then on the checklist is opened through the
  // selection and no longer from the "Checklist" tab.
  choose(server, _id);
  await phone.signInToCompliance('daniel', 'Compliance Inspection');
  await phone.turnTo('Checklist');
  await phone.openPermit(number);
  // The verifier's remark on the old inspection. It is seen here first, so that its absence later
  // means something.
  await phone.expectText('Say which barrier');
  await phone.tap('Cancel');
  await phone.tap('Yes');
  await phone.expectPath('/tabs-cm/ci-cm-landing');

  await phone.turnTo('Filter QA');
  await phone.openPermit(number);
  // Nothing of the cancelled inspection is taken over: the verifier has to be chosen again, and 0
  // of 3 items are answered.
  await phone.expectText('Verifier is missing');
  await expect(phone.segment('1 Housekeeping')).toContainText('0 of 3 answered');
  await expect(phone.button('About 1 Housekeeping')).toBeVisible();
  await phone.find('Verifier', 'zainab', /^Zainab/);
  await phone.answer('Walkways are free', 'C');
  await phone.tap('Save');
  await phone.expectToast('Success');
  // Checked after the save, when an old remark still kept on the server could have come back with
  // the answer.
  await expect(phone.page.getByText('Say which barrier')).toHaveCount(0);
  await phone.tap('Submit');
  await phone.expectPath('/tabs-cm/ci-cm-landing');
  // No summary was entered this time, so null shows that the one from the cancelled inspection
  // wasn't handed in again.
  expect(checklist).toMatchObject({ status: 'CI SUBMITTED', ci: { summary_finding: null } });
});
