/*
 * Plays an assessor's work on a compliance checklist against a permit server whose refusals and
 * lost answers the tests arrange. A test first puts a checklist into the server's world, then
 * signs in and opens it by its number. The phone's messages are then compared with the server's
 * own record, because the two can differ once an answer is lost. Cutting the phone off hands back
 * a function that must be called before it can hear from the server again.
 */
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { expect, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const STOP_WORK = 'PUT qaci/update-stop-work';

/**
 * Takes the number out of the object it is given, so a test can pass the whole checklist.
 */
async function openAs(phone: Phone, { number }: { number: string }): Promise<void> {
  await phone.open('landing-cm');
  await phone.enterSignIn('zainab', 'Quality Assessment');
  await phone.openPermit(number);
}

/** Until the returned function is called the server does what it is told, but nobody hears of it or can look after it. */
async function loseAnswers({ page }: Phone): Promise<() => Promise<void>> {
  // A PUT is fetched first, so the server carries it out, and its answer is then dropped. Other
  // requests are aborted without reaching the server, so the phone can't find out by reading
  // whether the PUT took effect.
  await page.route('**/qaci/**', async (route) => {
    if (route.request().method() === 'PUT') await route.fetch();
    await route.abort();
  });
  // Removes the handlers registered under exactly this pattern. A route that a test has added
  // under another pattern stays.
  return () => page.unroute('**/qaci/**');
}

/**
 * Without the exact match, "C" would also find "NC", since text is otherwise matched as a
 * substring.
 */
const answer = ({ page }: Phone, item: string, code: string) =>
  page.getByRole('group', { name: item }).getByText(code, { exact: true }).click();

test('half an assessment outlives a refused submission, a dropped page and a night', async ({
  phone,
  server,
}) => {
  const checklist = complianceChecklist(server.world, 'described', { type: 'type-site' });
  await openAs(phone, checklist);
  await answer(phone, 'Walkways are free', 'NC');
  // Has to be arranged before the tap. The refused answer must still be there after the reload
  // below, together with the one given after the refusal.
  server.rehearsal.refuse('PUT qaci/submit-checklist-request', 'The verifier is on leave');
  await phone.tap('Submit');
  await phone.expectToast('The verifier is on leave');

  await answer(phone, 'Tools lie in one place', 'C');
  await phone.page.reload();
  await phone.expectText('2 of 3 answered');
  await phone.tap('Save');
  await phone.expectToast('Success');
  // Given after the save and not saved again, so it must be missing when the checklist is
  // reopened: 2 of 3, not 3 of 3.
  await answer(phone, 'Waste is taken away each day', 'C');

  // What wasn't saved goes, and what nobody has answered yet is told from "N/A", though the server can't.
  await phone.goHome();
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  await phone.page.reload();
  await phone.openPermit(checklist.number);
  await phone.expectText('2 of 3 answered');
  await phone.expectText('38 not answered: they count as N/A');
  // The third item was answered "C" on the phone, but only after the save. The server therefore
  // still has the "N/A" that the save wrote for an unanswered item.
  expect(checklist.qa.assessment[0].item.map(({ cause_code }) => cause_code[0].comply)).toEqual([
    'No',
    'Yes',
    'N/A',
  ]);
});

test('only what the server has counts as handed in', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'returned');
  await openAs(phone, checklist);
  const summary = phone.field('Summary of Findings');
  await summary.fill('Two points');
  // The order matters: Playwright asks the route registered last first. The route for the segment
  // save, added after this one, lets that save through, so only the submission itself goes
  // unheard.
  const hearAgain = await loseAnswers(phone);
  // The save before it is heard of.
  await phone.page.route('**/update-assessment-segment', (route) => route.continue());
  await phone.tap('Submit');
  await phone.expectToast('No answer from the server');
  await hearAgain();
  // The server did accept the submission, although the phone could only report that no answer
  // came.
  expect(checklist.status).toBe('QA SUBMITTED');

  // This text differs from what the server holds, so the phone must not count it as handed in.
  // With "Two points" again the contents agree, and the same tap leads back to the list.
  await summary.fill('Three points');
  await phone.tap('Submit');
  await phone.expectToast(/can't be changed by you now/);
  await summary.fill('Two points');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-cm/qa-cm-landing');
});

test('work that goes on is never taken for stopped', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'stopped');
  await openAs(phone, checklist);
  await phone.tap('Resume Work');
  await phone.fill('Remarks/Recommendations', 'The trench is held');
  // A stray press beside the dialog costs nothing.
  await phone.page.mouse.click(180, 20);
  // Set up only now, with the dialog open and filled in, so the order to resume is carried out
  // while the phone hears nothing of it.
  const hearAgain = await loseAnswers(phone);
  await phone.tap('Resume Work');
  await phone.expectToast('No answer from the server');
  await hearAgain();
  await phone.tap('Cancel');

  // The first "Next" only reports that the work was resumed; the second one moves on to the
  // assessment.
  await phone.tap('Next');
  await phone.expectToast('Work on site was resumed meanwhile');
  await phone.expectText('Work on site goes on');
  await phone.tap('Next');
  await phone.expectPath(`/tabs-cm/qa-cm-assess?id=${checklist._id}&isEditingSavedChecklist=true`);
  // The lost order is the only one the server got: neither closing the dialog nor "Next" sent
  // another.
  expect(ordersIn(server)).toEqual(['RESUME WORK']);
});

const ordersIn = (server: PermitServer) =>
  received(server, STOP_WORK).map(({ body }) => (body as { status: string }).status);
