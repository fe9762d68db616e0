/*
 * Checks what the phone does when a response is lost or a checklist changes on the server while
 * someone works on it. A test puts a checklist into the server's world, opens it on the phone, and
 * then either loses an answer or moves the checklist on behind the phone's back with settle. What
 * the phone says is compared with the server's record and with the requests that arrived. The
 * order is essential: a change made before the phone has loaded the checklist would be no
 * conflict.
 */
import { settle } from '../permit-server/compliance/checklist.ts';
import { complianceChecklist, signedIn } from '../permit-server/demo/checklists.ts';
import { expect, received, submitAndLoseResponse, test } from './journey.ts';
import type { Phone } from './phone.ts';

/**
 * The whole message when only the status differs. Other conflicts name the part concerned, such as
 * "Housekeeping".
 */
const CHANGED = 'This has changed: Status. Nothing was sent. Check it, then try again.';

/**
 * Derived from the helper's second parameter, so a state that the helper doesn't accept fails to
 * compile here.
 */
type Last = Parameters<typeof complianceChecklist>[1];

/**
 * The call is the end of the request path whose response gets lost; the status is what the server
 * must have afterwards.
 */
const handingIn: [loginId: string, role: string, last: Last, call: string, status: string][] = [
  ['zainab', 'Quality Assessment', 'returned', 'submit-checklist-request', 'QA SUBMITTED'],
  ['daniel', 'Compliance Inspection', 'inspected', 'inspect-checklist-request', 'CI SUBMITTED'],
];
// The tests are registered while the module loads, one for each row, and the role in the title
// tells them apart.
for (const [loginId, role, last, call, status] of handingIn) {
  test(`${role}: submits once, also if the response is lost`, async ({ phone, server }) => {
    const checklist = complianceChecklist(server.world, last);
    await phone.signInToCompliance(loginId, role);
    // The inspector's checklist is listed under another tab than the one the landing page begins
    // with.
    if (last === 'inspected') await phone.turnTo('Checklist');
    await phone.openPermit(checklist.number);
    server.rehearsal.lose(`PUT qaci/${call}`);
    await phone.tap('Submit');
    await phone.expectToast('Success');
    // Matches the landing pages of both roles, "qa-cm-landing" and "ci-cm-landing".
    await expect(phone.page).toHaveURL(/-cm-landing/);
    expect(checklist.status).toBe(status);
  });
}

test('shows a checklist as submitted only if the server has it', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'returned');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(checklist.number);
  await phone.fill('Summary of Findings', 'Two points');
  await phone.tap('Save');
  await phone.expectToast('Success');
  // Left unsaved on purpose: the phone now has "Three points" and the server "Two points", which
  // shows below whose text ended up where.
  await phone.fill('Summary of Findings', 'Three points');
  // Changes the server's world directly, as if the checklist had been submitted elsewhere. The
  // phone still believes in the old status until it asks.
  settle(server.world, checklist, 'submitted', {}, signedIn(server.world, 4, 'QA'));

  await phone.tap('Submit');
  await phone.expectToast(CHANGED);
  await phone.expectText(`${checklist.number} · QA SUBMITTED`);
  // The conflict must not cost the user the typed text, even though the checklist can no longer be
  // submitted.
  await expect(phone.field('Summary of Findings')).toHaveValue('Three points');
  await expect(phone.button('Submit')).toHaveCount(0);
  await phone.tap('Close');
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  expect(checklist.qa.summary_finding).toBe('Two points');
});

test('sends nothing on a conflict, and keeps the draft', async ({ phone, server }) => {
  const { number, qa } = complianceChecklist(server.world, 'returned');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.fill('Summary of Findings', 'Two points');
  const [housekeeping] = qa.assessment;
  // Replaces the first segment in a copy of the array. The user has edited the summary and the
  // server's change is in a segment, so the two don't overlap and both can be kept.
  qa.assessment = qa.assessment.with(0, { ...housekeeping, remark: 'Swept by now' });
  await phone.tap('Save');
  await phone.expectToast('This has changed: Housekeeping. Nothing was sent. Check it, then try again.');
  await phone.unfold('1 Housekeeping');
  await expect(phone.segment('1 Housekeeping').getByLabel('Remarks')).toHaveValue('Swept by now');
  // The first tap only reported the conflict and took over the server's remark. Now that the user
  // has been told, the same button sends.
  await phone.tap('Save');
  await phone.expectToast('Success');
  // The empty objects match segments with any content, but the array must still have exactly three
  // of them.
  expect(qa).toMatchObject({
    summary_finding: 'Two points',
    assessment: [{ remark: 'Swept by now' }, {}, {}],
  });
});

test("doesn't wait for a reload after saving an assessment, nor reports its own save as a conflict", async ({
  phone,
  server,
}) => {
  // The object qa belongs to the server's world and is read again at the end, so it shows what the
  // server has stored by then.
  const { _id, number, qa } = complianceChecklist(server.world, 'returned');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.fill('Summary of Findings', 'Two points');
  // Holding the save gives the test time to put a hold on the following read as well, before the
  // phone hears that the save worked.
  const release = server.rehearsal.hold('PUT qaci/update-assessment-segment');
  await phone.tap('Save');
  // Waits until the save has reached the server. From here on, a read of the checklist that gets
  // held is one that comes after the save.
  await expect.poll(() => received(server, 'PUT qaci/update-assessment-segment').length).toBe(1);
  // Must be in place before the save is released, or the reload could be answered too early and
  // the test would prove nothing.
  const read = server.rehearsal.hold(`GET qaci/${_id}`);
  release();
  await phone.expectToast('Success');
  await phone.fill('Summary of Findings', 'Three points');
  // Submitted while the reload is still unanswered. The phone must neither wait for it nor take
  // the saved "Two points" for somebody else's change.
  await phone.tap('Submit');
  read();
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  expect(qa.summary_finding).toBe('Three points');
});

test('offers only "Close" for a new assessment that was cancelled elsewhere', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'described');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-assess?id=${checklist._id}`);
  await phone.answer('Walkways are free', 'C');
  // The phone has loaded the checklist and holds an unsaved answer when it is cancelled on the
  // server.
  settle(server.world, checklist, 'cancelled', {}, signedIn(server.world, 4, 'QA'));
  await phone.tap('Save');
  await phone.expectToast(CHANGED);
  await expect(phone.button('Save')).toHaveCount(0);
  await phone.tap('Close');
  await phone.expectPath('/tabs-cm/qa-cm-landing');
});

test('cancels a checklist once, also if the response is lost, and not after unseen changes', async ({
  phone,
  server,
}) => {
  // The first tap only opens a question; "Yes" confirms it.
  const cancel = async () => {
    await phone.tap('Cancel');
    await phone.tap('Yes');
  };
  const { world } = server;
  const checklist = complianceChecklist(world, 'returned');
  // A second checklist is needed because the first one ends up completed and offers no "Cancel"
  // any more.
  const other = complianceChecklist(world, 'returned');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(checklist.number);
  // Makes sure the returned checklist is on the screen before it changes on the server. Otherwise
  // the phone might load the completed one, and no change would be unseen.
  await phone.expectText('Photo unclear');
  settle(world, checklist, 'submitted', {}, signedIn(world, 4, 'QA'));
  settle(world, checklist, 'completed');
  await cancel();
  await phone.expectToast(CHANGED);
  await phone.expectText(`${checklist.number} · QA COMPLETED`);
  // The phone noticed the change before sending, so the server didn't have to turn the request
  // down.
  expect(received(server, 'PUT qaci/cancel-checklist-qa')).toHaveLength(0);
  await expect(phone.button('Cancel')).toHaveCount(0);
  await phone.goHome();

  await phone.openPermit(other.number);
  // Here the checklist hasn't changed but the response is lost, and the phone must still come to
  // the result that it is cancelled.
  server.rehearsal.lose('PUT qaci/cancel-checklist-qa');
  await cancel();
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  expect(other.status).toBe('QA CANCELLED');
});

/**
 * Expected once a rework has been returned. Before that, the phone only warns of the possibility,
 * in other words.
 */
const REPLACES = 'This rework was submitted before. "Submit" replaces all of it.';

/** Answers the only item that has to be reworked, and adds its photo. */
async function reworkItem(phone: Phone): Promise<void> {
  await phone.answer('Walkways are free', 'C');
  await phone.addEvidence('1 Housekeeping', 'Camera');
  await phone.takePhoto();
}

test('keeps a rework that a colleague submitted first, in case it comes back', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  const { number } = checklist;
  const segment = phone.segment('1 Housekeeping');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  // Refuses only the first request, so that "Try again" gets the questions.
  server.rehearsal.refuse('GET qaci/rework-segment', 'Too busy');
  await phone.openPermit(number);
  await phone.expectText("The checklist's questions couldn't be loaded");
  await phone.tap('Try again');
  await expect(phone.page.getByText(/The inspector saw/)).toHaveCount(0);
  await reworkItem(phone);
  await phone.expectText('If a colleague has submitted this rework before, "Submit" replaces all of it.');

  // Person-fatin submits the rework while bala's answer and photo are only on the phone.
  settle(server.world, checklist, 'reworked', {}, signedIn(server.world, 4, 'REWORK', 'person-fatin'));
  // A colleague has submitted the rework, so the server has no more segments to rework.
  server.rehearsal.answer('GET qaci/rework-segment', { rework_segment: [] });
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Status');
  expect(received(server, 'PUT qaci/submit-rework-segment')).toHaveLength(0);
  await phone.expectText(`${number} · REWORK SUBMITTED`);
  await expect(phone.button('Submit')).toHaveCount(0);
  // The checklist has become read-only, but the answer given here is still shown and hasn't been
  // thrown away.
  await expect(phone.page.getByRole('radio', { name: 'Comply', exact: true }).first()).toBeChecked();

  await phone.tap('Close');
  await phone.expectText('No checklist yet...');
  // Returning the rework makes it open to changes again, which is when the kept draft becomes
  // useful.
  settle(server.world, checklist, 'rework returned');
  await phone.page.reload();
  await phone.openPermit(number);
  // The answer and the photo come from the draft that was never sent, after a reload of the page.
  // "Submit" is enabled at once, with the warning in view that it replaces the colleague's work.
  await expect(segment).toContainText('1 of 1 answered');
  await phone.unfold('1 Housekeeping');
  await expect(segment.getByRole('button', { name: /^See photo/ })).toHaveCount(1);
  await expect(phone.page.getByText(REPLACES)).toBeInViewport();
  await expect(phone.button('Submit')).toBeEnabled();
});

test("doesn't replace a rework that a colleague submitted without saying so", async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  await phone.openPermit(checklist.number);
  await reworkItem(phone);
  // Both steps happen between loading and submitting. The checklist can be reworked again by then,
  // so only the comparison with what the phone loaded reveals that there was a submission in
  // between.
  settle(server.world, checklist, 'reworked', {}, signedIn(server.world, 4, 'REWORK', 'person-fatin'));
  settle(server.world, checklist, 'rework returned');
  // Set after the two steps, so this is the status the phone meets, whatever they left.
  checklist.status = 'REWORK REVERTED';
  await phone.tap('Submit');
  await phone.expectToast(CHANGED);
  expect(received(server, 'PUT qaci/submit-rework-segment')).toHaveLength(0);
  await expect(phone.page.getByText(REPLACES)).toBeInViewport();
  // The first tap sent nothing and brought up the warning. With the warning in view, the second
  // tap counts as consent to replace the rework.
  await phone.tap('Submit');
  await phone.expectToast('Success');
});

test('reports a rework as submitted after a lost response; starts anew when it is returned', async ({
  phone,
  server,
}) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  const { number } = checklist;
  const segment = phone.segment('1 Housekeeping');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  await phone.openPermit(number);
  await expect(segment.locator('app-photo-slot')).toContainText('Photo needed');
  await reworkItem(phone);
  await submitAndLoseResponse(phone, 'Submit', 'submit-rework-segment');
  // The second tap must recognise the first submission as its own and report success. The count
  // below shows that it sent no second request.
  await phone.tap('Submit');
  await phone.expectToast('Success');
  await phone.expectText('No checklist yet...');
  expect(received(server, 'PUT qaci/submit-rework-segment')).toHaveLength(1);

  settle(server.world, checklist, 'rework returned');
  await phone.page.reload();
  await phone.openPermit(number);
  // Unlike a draft that wasn't sent, this one was handed in, so the returned rework begins without
  // its answers and photos.
  await expect(segment).toContainText('0 of 1 answered');
  await expect(segment.getByRole('button', { name: /^See photo/ })).toHaveCount(0);
  await phone.expectText(REPLACES);
});

test('shows the checklist if there are no faults to correct', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  // Turns each of the inspector's findings into "Yes", which leaves nothing to rework.
  for (const { item } of checklist.ci.assessment) {
    for (const { cause_code } of item) for (const code of cause_code) code.comply = 'Yes';
  }
  // For a rework, the server may leave out the assessor's findings and the team.
  checklist.qa.assessment = [];
  checklist.forms.checklist_team_members = undefined;
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  await phone.openPermit(checklist.number);
  await phone.unfold('Details Checklist');
  await phone.expectText('NI-2026-7705');
  // The details can still be read without the assessor's findings and the team, but there is
  // nothing to submit.
  await expect(phone.button('Submit')).toBeDisabled();
});
