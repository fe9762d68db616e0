import type { Route } from '@playwright/test';
import { settle } from '../permit-server/compliance/checklist.ts';
import { complianceChecklist, signedIn } from '../permit-server/demo/checklists.ts';
import { expect, expectRequest, received, submitAndLoseResponse, test } from './journey.ts';

const LIST = '**/get-assigned-checklist-list?*';
const ORDER = 'PUT qaci/update-stop-work';
/**
 * The anchors make the whole text count. Without them a longer sentence that merely mentions
 * stopped work could match, and the checks that this status is absent would be unreliable.
 */
const STOPPED = /^Work on site is stopped$/;
const RUNNING = /^Work on site goes on$/;
/**
 * The phone shows this when the server reports running work after a stop. A permanent stop leaves
 * the same record as a resumption, so the client must not claim either.
 */
const GOES_ON = "Work is going on, or was stopped permanently. This phone can't tell which.";
const UNKNOWN = "Can't tell whether work on site is stopped. Check again, or stop it now.";

test('shows work as stopped or resumed only once the server has confirmed it', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'described');
  const { _id } = checklist;
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-stop?id=${_id}`);
  await phone.expectText(RUNNING);

  await phone.tap('Stop Work');
  // Two letters are too short for a reason, so the button stays disabled. "No barrier" is long
  // enough.
  await phone.fill('Remarks/Recommendations', 'No');
  await expect(phone.button('Stop Work')).toBeDisabled();
  await phone.fill('Remarks/Recommendations', 'No barrier');
  server.rehearsal.refuse(ORDER, 'Not now');
  // Count the requests before the tap, because the page has already read the record. A refused
  // order must cause exactly one more read, so that the status shown comes from the server and not
  // from a guess.
  const { length } = received(server, `GET qaci/${_id}`);
  await phone.tap('Stop Work');
  await phone.expectToast('Not now');
  expect(received(server, `GET qaci/${_id}`)).toHaveLength(length + 1);
  await phone.expectText(RUNNING);
  await expect(phone.page.getByText(STOPPED)).toHaveCount(0);
  await expect(phone.field('Remarks/Recommendations')).toHaveValue('No barrier');
  // An expired session interrupts the order. After signing in again the work still counts as
  // running, and the reason typed before must reappear when the dialog is opened.
  server.rehearsal.refuse(ORDER, 'Session expired', { httpStatus: 401 });
  await phone.tap('Stop Work');
  await phone.tap('Sign in');
  await phone.enterSignIn('zainab', 'Quality Assessment');
  await phone.expectText(RUNNING);
  await phone.tap('Stop Work');
  await expect(phone.field('Remarks/Recommendations')).toHaveValue('No barrier');
  // The order takes effect although its response is lost. The phone can learn that only by reading
  // the record again, and the server's own status confirms it below.
  server.rehearsal.lose(ORDER);
  await phone.tap('Stop Work');
  await phone.expectText(STOPPED);
  await expectRequest(server, ORDER, { _id, status: 'STOP WORK', remark: 'No barrier' });
  expect(checklist.status).toBe('QA STOP WORK');

  await phone.tap('Resume Work');
  // The reason for stopping must not be offered as the reason for resuming.
  await expect(phone.field('Remarks/Recommendations')).toHaveValue('');
  await phone.fill('Remarks/Recommendations', 'Barriers stand');
  // This refusal arrives with the HTTP status of a success. The client has to look into the
  // response to notice it, or it would show work as resumed.
  server.rehearsal.refuse(ORDER, 'Not yet', { httpStatus: 200 });
  await phone.tap('Resume Work');
  await phone.expectToast('Not yet');
  await phone.tap('Cancel');
  // The closing dialog has a button with the same name as the page. Wait until it is gone, so that
  // the next tap opens a new dialog. Cancelling also discards the text, unlike a refusal in the
  // first half of this test.
  await expect(phone.page.locator('app-remark')).toHaveCount(0);
  await phone.expectText(STOPPED);
  await phone.tap('Resume Work');
  await expect(phone.field('Remarks/Recommendations')).toHaveValue('');
  await phone.fill('Remarks/Recommendations', 'Barriers stand');
  await phone.tap('Resume Work');
  await phone.expectText(RUNNING);
  await expectRequest(server, ORDER, { _id, status: 'RESUME WORK', remark: 'Barriers stand' });
  await expect(phone.button('Stop Work')).toBeEnabled();

  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-assess');
  // Of the seven orders sent in this test, only the accepted two may be on record.
  expect(checklist.orders.map(({ status }) => status)).toEqual(['STOP WORK', 'RESUME WORK']);
});

test('stops work permanently with "Next" if it was stopped before; cancels its assessment', async ({
  phone,
  server,
}) => {
  // This second checklist stays in the list to the end. Seeing its number shows that the list has
  // loaded, so the absence of the cancelled one means something.
  const other = complianceChecklist(server.world, 'described');
  const checklist = complianceChecklist(server.world, 'stopped');
  const { _id, number } = checklist;
  // The record has an unknown status, and the list can't be reloaded. The list that was loaded before shows
  // that work is stopped.
  await phone.page.route(`**/qaci/${_id}`, async (route) => {
    // The server's record stays as it is, and only the phone's copy gets the unknown status. Later
    // orders are therefore still judged by the real one.
    const response = await route.fetch();
    await route.fulfill({ response, body: (await response.text()).replace('QA STOP WORK', 'QA HALTED') });
  });
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.expectText(number);
  // Block the list only after its first load has been seen. Otherwise the phone would have no
  // source at all for the fact that work is stopped.
  await phone.page.route(LIST, (route) => route.abort());
  server.rehearsal.refuse('GET qaci-checklist-config', 'Too busy');
  await phone.openPermit(number);
  await phone.expectPath('/tabs-cm/qa-cm-stop?isEditingSavedChecklist=true');
  await phone.expectText(STOPPED);
  await phone.expectText("The checklist's questions couldn't be loaded");
  await phone.tap('Try again');
  await phone.unfold('Excavation');

  await phone.expectText('"Next" stops the work permanently');
  // After a refusal the client checks again. The record has an unknown status and the list is
  // still blocked, so it must admit that it can't tell. Once the list is reachable, checking again
  // finds the stop.
  server.rehearsal.refuse(ORDER, 'Not now');
  await phone.tap('Next');
  await phone.expectToast('Not now');
  await phone.expectText(UNKNOWN);
  await phone.page.unroute(LIST);
  await phone.tap('Check again');
  await phone.expectText(STOPPED);
  server.rehearsal.lose(ORDER);
  await phone.tap('Next');
  // The browser may resend a request by itself if its response is lost. The server then refuses the second one.
  await phone.expectToast(/No response from the server. Check your connection, then try again.|by you now/);
  await expectRequest(server, ORDER, { _id, status: 'PERMANENT STOP WORK', remark: '' });
  // The record doesn't show whether work was stopped permanently. The next tap on "Next" goes on after this notice.
  await phone.expectText(GOES_ON);
  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-assess?isEditingSavedChecklist=true');

  const CANCEL = 'PUT qaci/cancel-checklist-qa';
  await phone.tap('Cancel');
  await phone.tap('No');
  // Answering "No" must leave the checklist alone. The refused attempt that follows must keep the
  // user on the page, so that the second "Yes" can succeed.
  expect(received(server, CANCEL)).toHaveLength(0);
  server.rehearsal.refuse(CANCEL, 'Not now');
  await phone.tap('Cancel');
  await phone.tap('Yes');
  await phone.expectToast('Not now');
  await phone.expectPath('/tabs-cm/qa-cm-assess?isEditingSavedChecklist=true');
  await phone.tap('Cancel');
  await phone.tap('Yes');
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  await expectRequest(server, CANCEL, { _id });
  await phone.expectText(other.number);
  await expect(phone.page.getByText(number)).toHaveCount(0);
});

test('never shows running work as stopped', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'stopped');
  const { _id, number, orders } = checklist;
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.expectText(number);
  // A list that is still loading doesn't hold back the data that has arrived.
  server.rehearsal.hold('GET qaci/get-assigned-checklist-list');
  await phone.openPermit(number);
  await phone.expectText(STOPPED);
  const assessor = signedIn(server.world, 4, 'QA');
  // Work is resumed behind the phone's back while its screen still says stopped. "Next" on such a
  // screen would mean a permanent stop, so the client must read the record before it sends
  // anything.
  settle(server.world, checklist, 'resumed', { status: 'RESUME WORK' }, assessor);

  await phone.tap('Next');
  await phone.expectToast(GOES_ON);
  await expect(phone.page.getByText(STOPPED)).toHaveCount(0);
  // Work may have been stopped again: the client reloads the record before it goes on.
  server.rehearsal.refuse(`GET qaci/${_id}`, 'Too busy');
  await phone.tap('Next');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  // The failed read left the page open. This tap reads the record successfully and moves on, and
  // the orders below show that no permanent stop was sent on the way.
  await phone.tap('Next');
  await phone.expectPath(`/tabs-cm/qa-cm-assess?id=${_id}&isEditingSavedChecklist=true`);
  expect(orders.map(({ status }) => status)).toEqual(['STOP WORK', 'RESUME WORK']);
});

test('says that work may have been resumed while the phone was without a network', async ({
  phone,
  server,
}) => {
  const checklist = complianceChecklist(server.world, 'stopped');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(checklist.number);
  await phone.expectText(STOPPED);
  await phone.putAway();
  // Work is resumed and the network cut while the phone is put away. When it is taken out, all it
  // has is the old state, which must be shown with its time and a warning.
  settle(server.world, checklist, 'resumed', { status: 'RESUME WORK' }, signedIn(server.world, 4, 'QA'));
  await phone.page.context().setOffline(true);
  await phone.takeOut();
  await phone.expectText('Updated 10:00. Work may have been resumed');
  await phone.page.context().setOffline(false);
  // Nothing is tapped here. Once the network is back, the page has to refresh by itself, and its
  // time moves from 10:00 to 13:00.
  await phone.expectText(GOES_ON);
  await phone.expectText('Updated 13:00');
});

test('resumes work only if it is known to be stopped, and can always stop it again', async ({
  phone,
  server,
}) => {
  // The first tap opens the dialog and send confirms it, by default with a tap on the button of
  // the same name. Callers pass their own send to lose the response in the browser.
  const resume = async (send = () => phone.tap('Resume Work')) => {
    await phone.tap('Resume Work');
    await phone.fill('Remarks/Recommendations', 'The trench is held');
    // A tap beside the dialog doesn't close it.
    await phone.page.mouse.click(180, 20);
    await send();
  };
  // Each case leaves its checklist in a different state on the server, so the five cases don't
  // share one.
  const [cancelled, resumed, unknown, slow, overtaken] = [1, 2, 3, 4, 5].map(() =>
    complianceChecklist(server.world, 'stopped'),
  );
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(cancelled.number);
  await phone.expectText(STOPPED);
  // The checklist is cancelled after the phone has shown it as stopped. The check before resuming
  // must notice this and send nothing, which leaves the one order that the checklist started with.
  settle(server.world, cancelled, 'cancelled', {}, signedIn(server.world, 4, 'QA'));
  await resume();
  await phone.expectToast(UNKNOWN);
  await phone.tap('Cancel');
  await phone.expectText(`${cancelled.number} · QA CANCELLED`);
  expect(cancelled.orders).toHaveLength(1);
  await phone.goHome();

  await phone.openPermit(resumed.number);
  server.rehearsal.lose(ORDER);
  await resume();
  await phone.expectText(RUNNING);
  await phone.expectText(`${resumed.number} · QA CREATED`);
  await expect(phone.button('Stop Work')).toBeEnabled();
  await phone.goHome();

  await phone.openPermit(unknown.number);
  // Here the client isn't left with a confirmed state after the loss. It must say so and keep
  // "Stop Work" available, since stopping is the cautious choice when the state is unknown.
  await resume(() => submitAndLoseResponse(phone, 'Resume Work', 'update-stop-work'));
  await phone.tap('Cancel');
  await phone.expectText(UNKNOWN);
  await expect(phone.button('Stop Work')).toBeEnabled();
  await phone.tap('Check again');
  await phone.expectText(GOES_ON);
  await phone.goHome();

  // The request times out, and the server applies it afterwards.
  await phone.openPermit(slow.number);
  // Set up the hold before the order is sent. The function it returns lets the server go on, and
  // is called only after the client has given up.
  const release = server.rehearsal.hold(ORDER);
  await resume();
  // The number of requests says nothing: the browser resends one by itself if its response is lost.
  await expectRequest(server, ORDER, expect.objectContaining({ _id: slow._id }));
  // Moving the page's clock makes the client's timeout expire without nine seconds of real
  // waiting.
  await phone.page.clock.fastForward(9000);
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.tap('Cancel');
  await phone.expectText(UNKNOWN);
  // The late order now takes effect. No button is tapped afterwards, so the page must keep
  // checking by itself until it sees that work goes on.
  release();
  await phone.expectText(GOES_ON);
  await expect(phone.button('Stop Work')).toBeEnabled();
  await phone.goHome();

  // The user stops work again while the request to resume it is still on its way. The server then applies that one last.
  await phone.openPermit(overtaken.number);
  let arrivesAtLast!: () => void;
  // The promise runs its function at once, so arrivesAtLast is set before anyone can call it.
  const isSlow = new Promise<void>((resolve) => (arrivesAtLast = resolve));
  // Holds the order back, passes it to the server when told to, and never gives the page a
  // response.
  const loseResponse = async (route: Route) => {
    await isSlow;
    await route.fetch();
    await route.abort();
  };
  // Only the first order is caught. The later one to stop work must reach the server directly,
  // which is how it overtakes the order to resume.
  await phone.page.route('**/update-stop-work', loseResponse, { times: 1 });
  // Start waiting before the tap, or the request could be missed. The clock may move only once the
  // order is on its way, because the timeout is what this case needs.
  const sent = phone.page.waitForRequest('**/update-stop-work');
  await resume();
  await sent;
  await phone.page.clock.fastForward(9000);
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.tap('Cancel');
  await phone.tap('Stop Work');
  await phone.fill('Remarks/Recommendations', 'It gives way');
  await phone.tap('Stop Work');
  await phone.expectText(STOPPED);
  // The server now handles the old order to resume after the newer stop. The screen has already
  // confirmed the stop and must still correct itself.
  arrivesAtLast();
  await phone.expectText(GOES_ON);
});

test('ignores a late list after an order without a response', async ({ phone, server }) => {
  const { page } = phone;
  const { _id, number, orders } = complianceChecklist(server.world, 'described');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.expectText(number);
  const release = server.rehearsal.hold('GET qaci/get-assigned-checklist-list');
  await phone.open(`tabs-cm/qa-cm-stop?id=${_id}`);
  await phone.expectText('Excavation');
  // From here the record can't be read, and the order reaches the server without its response
  // getting back. The list held above was requested before the order, so it must not be taken as
  // news about it.
  await page.route(`**/qaci/${_id}`, (route) => route.abort());
  await page.route('**/update-stop-work', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await phone.tap('Stop Work');
  await phone.fill('Remarks/Recommendations', 'The trench is not held');
  await phone.tap('Stop Work');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.tap('Cancel');
  // Wait for the response from before the release, so that it can't slip past. The list must have
  // arrived in full before "Next" is tapped, or the test would prove nothing about late lists.
  const listed = page.waitForResponse(LIST);
  release();
  await (await listed).finished();
  // The first tap tries to check and fails, so the page stays open and explains that "Next" sends
  // nothing. The second tap then goes on, and the stop remains the only order.
  await phone.tap('Next');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.expectText(UNKNOWN);
  await phone.expectPath('/tabs-cm/qa-cm-stop');
  await phone.expectText('"Next" opens the assessment. Nothing is sent.');
  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-assess');
  expect(orders).toHaveLength(1);
});

test('stops work for good only if the screen has shown the stop', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'described');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-stop?id=${checklist._id}`);
  await phone.expectText(RUNNING);
  const assessor = signedIn(server.world, 4, 'QA');
  // Work is stopped elsewhere while this screen still says that it goes on. The tap on "Next" was
  // meant for running work and must not become a permanent stop.
  settle(server.world, checklist, 'stopped', { status: 'STOP WORK' }, assessor);

  // Start this before the tap and await it later, because it has to watch the page while the tap
  // is handled. It imitates a hurried user who taps again half a second after the warning appears.
  const secondTap = phone.page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const tap = () => {
          document.querySelector<HTMLElement>('.footer button')!.click();
          resolve();
        };
        const observer = new MutationObserver(() => {
          if (!document.querySelector('.footer .warning')) return;
          // Further changes to the page would schedule more taps. Disconnecting here leaves
          // exactly one.
          observer.disconnect();
          setTimeout(tap, 500);
        });
        observer.observe(document.body, { childList: true, subtree: true });
      }),
  );
  await phone.tap('Next');
  await phone.expectToast(STOPPED);
  await secondTap;
  // The hurried tap must not have left the page, so "Next" is still there. This time the stop has
  // been on the screen, and the permanent order may be sent.
  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-assess');
  expect(checklist.orders.map(({ status }) => status)).toEqual(['STOP WORK', 'PERMANENT STOP WORK']);
});

test('aborts pending checks when the user stops work, and sends no cancelled order to resume', async ({
  phone,
  server,
}) => {
  const { _id, number, orders } = complianceChecklist(server.world, 'described');
  const reason = phone.field('Remarks/Recommendations').last(); // the dialog before may still be closing
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-stop?id=${_id}`);
  await phone.expectText(RUNNING);
  // Releases a held read and returns once its response has arrived and the waiting notice is gone.
  // Only then has a late result had its chance to do harm. Waiting for the response starts before
  // the release so that it isn't missed.
  const looked = async (comes: () => void) => {
    const read = phone.page.waitForResponse(`**/qaci/${_id}`);
    comes();
    await (await read).finished();
    await expect(phone.page.getByText('Please wait...')).toHaveCount(0);
  };

  // "Next" starts a check that hangs. Opening the stop dialog must abandon it, so the late
  // response may not carry the user off to the assessment.
  let comes = server.rehearsal.hold(`GET qaci/${_id}`);
  await phone.tap('Next');
  await phone.tap('Stop Work');
  await reason.fill('The trench is not held');
  await looked(comes);
  await phone.expectPath('/tabs-cm/qa-cm-stop');
  await phone.tap('Stop Work');
  await phone.expectText(STOPPED);
  await phone.expectText(`${number} · QA STOP WORK`);

  await phone.tap('Resume Work');
  await reason.fill('It is held');
  // Resuming first checks the record, and that check hangs here. The user cancels and starts a new
  // stop, so the late response must neither send the order to resume nor touch the new reason.
  comes = server.rehearsal.hold(`GET qaci/${_id}`);
  await phone.tap('Resume Work');
  await phone.tap('Cancel');
  await phone.tap('Stop Work');
  await reason.fill('It gives way');
  await looked(comes);
  await expect(reason).toHaveValue('It gives way');
  await phone.tap('Stop Work');
  await phone.expectText(STOPPED);
  // No order to resume got through. The second tap to stop came while work was already stopped and
  // leaves no second entry.
  expect(orders.map(({ status }) => status)).toEqual(['STOP WORK']);
});
