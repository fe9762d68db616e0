/*
 * Plays the decisions on a high-risk permit through the phone's screen: confirm or reject,
 * approve, terminate, close, acknowledge and cancel. A test puts a permit into the server's world
 * at a chosen stage, signs a person in, and lets them act; then it compares the screen with the
 * requests that the server received. Failures are arranged through `server.rehearsal` before the
 * tap that runs into them. Several tests also change the permit behind the open page, to see that
 * a decision isn't taken on outdated content. The permit object in the test is the server's own,
 * so its fields show what a request has done.
 */
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { aPhoto, expect, expectRequest, received, submitAndLoseResponse, test } from './journey.ts';
import type { Phone } from './phone.ts';

/**
 * Derived from the second parameter of `highRiskPermit`, so a stage that the builder doesn't
 * accept is a type error here too.
 */
type Progress = Parameters<typeof highRiskPermit>[1];

/**
 * Method and path in one string. The same key arranges a failure and looks up received requests,
 * so a typo would make a check for zero requests pass without testing anything.
 */
const REVIEW = 'POST permit/review-permit-request';
const EVALUATE = 'POST permit/evaluate-permit-request';

/**
 * Login IDs and the roles they sign in with. `openPermit` takes its `who` from these keys, so a
 * new person has to be entered here first.
 */
const PEOPLE = { ismail: 'Supervisor', noraini: 'Permit Issuer', hafiz: 'Requestor' };

/** Signs in and opens a permit whose last event was `last`. */
async function openPermit(phone: Phone, server: PermitServer, who: keyof typeof PEOPLE, last: Progress) {
  // The permit has to exist before the phone opens it by `_id`. Callers keep the returned object
  // and read it again later, because the server's changes appear in it.
  const permit = highRiskPermit(server.world, last);
  await phone.signInAs(who, PEOPLE[who], 'landing-hr');
  await phone.open(`modalpopup?permitId=${permit._id}`);
  return permit;
}

test('rejects with a reason, and keeps it without a network and after a dropped page', async ({
  phone,
  server,
}) => {
  const { _id } = await openPermit(phone, server, 'ismail', 'requested');
  const submit = phone.button('Submit');
  await phone.tick('Reject');
  // A rejection needs a reason: "Submit" is missing until the comment is filled in, and the same
  // locator finds it afterwards.
  await expect(submit).toHaveCount(0);
  await phone.fill('Comments', 'The harness photo shows another site');

  await phone.page.context().setOffline(true);
  await submit.click();
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  // The network returns before the reload, so the test is about the answer outliving its page, not
  // about loading the page offline.
  await phone.page.context().setOffline(false);
  await phone.page.reload();
  await expect(phone.field('Reject')).toBeChecked();
  // Now the request gets out but its response is lost. One tap still has to end with "Permit
  // rejected" and the way back to the list.
  server.rehearsal.lose(REVIEW);
  await submit.click();
  await phone.expectToast('Permit rejected');
  await phone.expectPath('/supervisor');
  // The comment was typed once, before the reload. Finding it in this request proves that it was
  // restored along with the ticked answer.
  await expectRequest(server, REVIEW, {
    _id,
    review_result: false,
    review_comment: 'The harness photo shows another site',
    supervisor_last_login_fr_image_url: aPhoto,
  });
  await phone.open(`modalpopup?permitId=${_id}`);
  await phone.expectText('The Harness Photo Shows Another Site');
});

test('shows what the Requestor has added before a permit is confirmed', async ({ phone, server }) => {
  const { permit_forms } = await openPermit(phone, server, 'ismail', 'requested');
  await phone.tick('Confirm');
  const work = permit_forms.permit_form_work_type_high_risk!;
  // Adds work to the server's permit while the phone still shows the old content. The Supervisor
  // has ticked "Confirm" without having seen it.
  work['form_segment_digging_trenching'] = { digging_more_one_and_half_meter_selected: true };
  await phone.tap('Submit');
  await phone.expectToast(/This has changed: .*Digging > 1.5 meters/);
  // The difference has to be found before the review is sent. A count of 1 here would mean that
  // unseen work had been confirmed.
  expect(received(server, REVIEW)).toHaveLength(0);
  // The tick is taken back, so that confirming the changed permit is a new, deliberate act.
  await expect(phone.field('Confirm')).not.toBeChecked();
  await phone.tick('Confirm');
  await phone.tap('Submit');
  await phone.expectPath('/supervisor');
  expect(received(server, REVIEW)).toHaveLength(1);
});

test('approves a permit, and keeps the choice after a refusal', async ({ phone, server }) => {
  const { _id } = await openPermit(phone, server, 'noraini', 'submitted');
  // The second tap of a double tap doesn't press "Submit", which has appeared at the same place.
  await phone.field('Approve').evaluate(async (answer: HTMLElement) => {
    // Measured before the first click, because the layout changes after it. The second tap has to
    // land where the finger already was, 9 pixels inside the answer's top left corner.
    const { left, top } = answer.getBoundingClientRect();
    answer.click();
    // Waits frame by frame until the primary button is in the document. A second click before that
    // would miss the situation under test, and the test would pass for the wrong reason.
    while (!document.querySelector('app-decision .primary')) await new Promise(requestAnimationFrame);
    (document.elementFromPoint(left + 9, top + 9) as HTMLElement).click();
  });
  // A count of zero taken straight after the clicks would prove little, so the page gets time to
  // settle first.
  await phone.settled();
  await expect(phone.field('Approve')).toBeChecked();
  expect(received(server, EVALUATE)).toHaveLength(0);
  // The refusal comes with HTTP status 200, so the app has to read it from the response's body. It
  // applies to one request: the second "Submit" below goes through.
  server.rehearsal.refuse(EVALUATE, 'Not yet', { httpStatus: 200 });
  await phone.tap('Submit');
  await phone.expectToast('Not yet');
  await expect(phone.field('Approve')).toBeChecked();
  await phone.tap('Submit');
  await phone.expectPath('/permitissuer');
  await expectRequest(server, EVALUATE, { _id, evaluation_result: true, evaluate_comment: '-' });
});

test('reports a decision as done at the next attempt if its response was lost', async ({ phone, server }) => {
  await openPermit(phone, server, 'noraini', 'submitted');
  await phone.tick('Approve');
  // The server has already recorded the approval when the phone sees a failure. The next tap must
  // therefore report success instead of an error about a decided permit. The path is given without
  // its method here, unlike in `EVALUATE`.
  await submitAndLoseResponse(phone, 'Submit', 'permit/evaluate-permit-request');
  await phone.tap('Submit');
  await phone.expectToast('Permit approved');
  await phone.expectPath('/permitissuer');
});

test("terminates work although its permit doesn't load, with a reason", async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'approved');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  // Arranged before the permit is opened, so its details don't arrive. The number and "Terminate
  // Permit" have to be there all the same, since ending work can't wait for a working server.
  server.rehearsal.refuse(`GET permit/${permit._id}`, 'Out of order', { httpStatus: 503 });
  await phone.openPermit(permit.number);
  await phone.expectText('The permit could not be loaded');
  await phone.expectText(permit.number);

  // The missing comment is reported before anything is sent.
  const terminate = 'POST permit/terminate-permit';
  await phone.tap('Terminate Permit');
  await phone.takePhoto();
  await phone.tap('Confirm');
  await phone.expectToast('Terminate permit requires comments. Please make a comment...');
  server.rehearsal.refuse(terminate, 'Not now');
  await phone.fill('Please enter text', 'Lightning');
  await phone.tap('Confirm');
  await phone.expectToast('Not now');
  // Neither photo nor comment is entered again after the refusal. The request checked below shows
  // that both were kept.
  await phone.tap('Confirm');
  await phone.expectPath('/supervisor');
  await expectRequest(server, terminate, {
    _id: permit._id,
    terminate_comment: 'Lightning',
    permit_site_image_url: aPhoto,
  });
});

test('ends work although the list of roles has gaps; a replaced user decides nothing', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'approved');
  const own = permit.rows.find(({ role }) => role === 'SUPERVISOR')!;
  // The route handler reads this variable when a request arrives, so assigning it changes the next
  // response without a new route.
  let rows: unknown;
  await page.route('**/get-permit-role-assignment-by-permit?*', (request) =>
    request.fulfill({ json: { status: true, data: rows } }),
  );
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  const end = phone.button('Terminate Permit');
  const DIVISION = 'GET divisions/division-projects';
  // Four kinds of gap: no list, an empty list, a row without a role and a row without a user. None
  // of them proves that somebody else is the Supervisor, so the buttons stay.
  const gaps = [null, [], [{ ...own, role: null }], [{ ...own, role_user_id: null }]];
  for (const [looks, gap] of gaps.entries()) {
    rows = gap;
    await phone.open(`modalpopup?permitId=${permit._id}`);
    await expect(end).toBeVisible();
    await expect(phone.button('Cancel Permit')).toBeVisible();
    // `looks` runs from 0 to 3, so the expected counts run from 1 to 4. Waiting for the request
    // keeps one opening from being counted with the next.
    await expect.poll(() => received(server, DIVISION).length).toBe(looks + 1);
  }

  // A toast doesn't cover the button that ends work.
  server.rehearsal.refuse(DIVISION, 'Too busy');
  await page.reload();
  const news = page.locator('ion-toast [part=content]');
  await expect(news).toContainText('Loading Timeout');
  // The toast's content has to start more than 40 pixels above the button: with the button at 700,
  // it must start above 660. Polling allows for the toast still moving into place.
  await expect.poll(async () => (await news.boundingBox())!.y + 40 < (await end.boundingBox())!.y).toBe(true);

  // Now the row is complete and names another user, which is a definite answer, unlike the gaps
  // above.
  rows = [{ ...own, role_user_id: 'person-yusof' }];
  await page.reload();
  // Waits for the page's content first. On a page that is still blank, the check for a missing
  // button would pass at once.
  await expect(phone.button(/^Project Details/)).toBeVisible();
  await expect(end).toHaveCount(0);
});

test("doesn't close work with yesterday's photo", async ({ phone, server }) => {
  const permit = await openPermit(phone, server, 'ismail', 'approved');
  await phone.photograph('Site group photo');
  const yesterdays = await phone.button('See photo: Site group photo').locator('img').getAttribute('src');
  // The photo was saved on the phone the day before. After a day and a reload, "Terminate Permit"
  // has to lead to the camera again.
  await phone.page.clock.fastForward('24:00:00');
  await phone.page.reload();
  await phone.tap('Terminate Permit');
  await phone.takePhoto();
  await phone.fill('Please enter text', 'Lightning');
  await phone.tap('Confirm');
  await phone.expectPath('/supervisor');
  expect(permit.permit_forms.permit_site_image_url).toEqual(aPhoto);
  // The check above is met by one photo as well as another, so this one makes sure that the old
  // one wasn't sent.
  expect(permit.permit_forms.permit_site_image_url).not.toBe(yesterdays);
});

test('closes a permit, and acknowledges its end once', async ({ phone, server }) => {
  const { _id, permit_forms } = await openPermit(phone, server, 'ismail', 'approved');
  const close = 'POST permit/close-permit';
  await phone.photograph('Site group photo');
  server.rehearsal.lose(close);
  // The two requests that would tell the phone about the permit's new state are refused as well,
  // so it can't find out yet that closing has succeeded.
  server.rehearsal.refuse('GET permit/role-assignment/get-permit-role-assignment-by-permit', 'Too busy');
  server.rehearsal.refuse(`GET permit/${_id}`, 'Too busy');
  await phone.tap('Close Permit');
  await phone.expectToast(/No response|can't be/);
  // Copied as a string after the first attempt. The permit object is live, so comparing with it
  // later would prove nothing without this copy.
  const { permit_site_image_url: closedWith } = permit_forms;
  await phone.tap('See photo: Site group photo');
  await phone.tap('Retake');
  await phone.takePhoto();
  await phone.tap('Close Permit');
  // The first request has already closed the permit, so this photo isn't used.
  await phone.expectToast("can't be");
  await phone.expectText('Closed Permit');
  expect(permit_forms.permit_site_image_url).toBe(closedWith);
  // The permit refers to the first photo, so retaking it on the phone mustn't delete it from the
  // server.
  expect(received(server, 'DELETE attachment/by-url')).toHaveLength(0);

  const other = highRiskPermit(server.world, 'approved');
  await phone.open(`modalpopup?permitId=${other._id}`);
  await phone.photograph('Site group photo');
  // The permit expires on the server while the page still offers "Close Permit". The tap has to
  // show the new state instead of closing it.
  decideAsUsual(server.world, other, 'expired');
  await phone.tap('Close Permit');
  await phone.expectText('Autoclosed Permit');
  await expect(phone.button('Terminate Permit')).toHaveCount(0);

  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.open(`modalpopup?permitId=${_id}`);
  await phone.tap('Acknowledge');
  await phone.tap('Confirm');
  await phone.expectPath('/permitissuer');
  await expectRequest(server, 'POST permit/acknowledge-permit-complete', {
    _id,
    acknowledge_permit_complete_comment: '',
  });
  await phone.open(`modalpopup?permitId=${_id}`);
  await phone.expectText('Closed');
  await expect(phone.button('Acknowledge')).toHaveCount(0);
});

test('asks before cancelling; shows a refusal, and what has changed', async ({ phone, server }) => {
  const { _id } = await openPermit(phone, server, 'hafiz', 'requested');
  const cancel = 'POST permit/cancel-permit-request';
  await phone.tap('Cancel Permit');
  // The permit is only requested, so there is no work to warn about. The last step of this test
  // expects the warning for an approved permit.
  await expect(phone.page.getByText('Work may be going on')).toHaveCount(0);
  await phone.tap('Cancel');
  await expect(phone.page.locator('ion-alert')).toHaveCount(0);
  expect(received(server, cancel)).toHaveLength(0);
  await phone.page.context().setOffline(true);
  await phone.tap('Cancel Permit');
  await phone.tap('Confirm');
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await phone.page.context().setOffline(false);
  server.rehearsal.refuse(cancel, 'Not now');
  // The first round is refused, the second goes through. The question has to be opened anew in
  // both.
  for (const outcome of ['Not now', 'Permit cancelled']) {
    await phone.tap('Cancel Permit');
    await phone.tap('Confirm');
    await phone.expectToast(outcome);
  }
  await phone.expectPath('/requester');
  await expectRequest(server, cancel, { _id });

  const other = highRiskPermit(server.world, 'requested');
  await phone.open(`modalpopup?permitId=${other._id}`);
  await phone.tap('Cancel Permit');
  // Two decisions arrive while the question is open. "Confirm" was meant for a requested permit,
  // so the approved one has to stay as it is.
  for (const event of ['submitted', 'approved']) decideAsUsual(server.world, other, event);
  await phone.tap('Confirm');
  await phone.expectToast('This has changed: Status');
  await expect(phone.button('Modify Permit')).toBeVisible();
  expect(other.status).toBe('APPROVED');

  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await expect(phone.button('Cancel Permit')).toHaveCount(0);
  await phone.openPermit(other.number);
  await phone.tap('Cancel Permit');
  await phone.expectText(
    'Work may be going on, and cancelling doesn\'t stop it. To end it, use "Terminate Permit".',
  );
});
