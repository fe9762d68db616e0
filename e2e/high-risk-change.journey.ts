/*
 * Drives the permit app through change requests to an approved high-risk permit, from the
 * Requestor's form to the decisions of the Supervisor and the Permit Issuer. Each test puts
 * records straight into server.world, acts through the phone, and then checks the screen, the
 * stored records or the requests that the server received. decideAsUsual changes a record without
 * the phone knowing, which is how an open page becomes outdated here. A delay or refusal from
 * server.rehearsal has to be set up before the tap or page that triggers the request.
 */
import { changeRequest, highRiskPermit } from '../permit-server/demo/permits.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import { expect, expectRequest, received, submitAndLoseResponse, test } from './journey.ts';

/**
 * The rehearsal and the checks on received requests both find a request by such a string, so
 * method and path have to match what the app sends. With a wrong path in EVALUATE or REVIEW, the
 * checks that nothing was received would pass without proving anything.
 */
const REVIEW = 'POST permit/permit-change/review-permit-change-request';
const EVALUATE = 'POST permit/permit-change/evaluate-permit-change-request';
const CANCEL = 'POST permit/permit-change/cancel-permit-change-request';

test('confirms and rejects a change request; the Requestor reads why, and cancels it', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'approved');
  const change = changeRequest(server.world, permit, 'requested');
  // A locator is resolved again at each use, so this one can be made before anyone signs in and
  // still serve on the Requestor's list at the end.
  const card = phone.permitCard(change.number);
  // A user of the host company has requested the change.
  change.created_by_id = 'person-noraini';

  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  // Held before the page opens, or the name could arrive before the loop below looks at the other
  // texts. Those have to appear while this one request is still waiting; "Devi" is expected only
  // after the release.
  const release = server.rehearsal.hold('GET users/person-devi');
  await phone.openPermit(change.number);
  // A name that is still loading doesn't hold back the others.
  for (const text of ['Joins the team', 'No name yet', 'Leaves the team', 'Jamal', 'Grinding']) {
    await phone.expectText(text);
  }
  release();
  await phone.expectText('Devi');
  await phone.expectText('Company: Kavrena Group');
  // Unchanged parts aren't shown.
  await expect(page.getByText('Project Details')).toHaveCount(0);
  await phone.tick('Confirm');
  // The response to the confirmation gets lost, yet the user should see the usual success message
  // and return to the list.
  server.rehearsal.lose(REVIEW);
  await phone.tap('Submit');
  await phone.expectToast('Your modify permit successfully submitted...');
  await phone.expectPath('/supervisor');
  // No comment was typed for this confirmation, and the request carries "-" in its place. The
  // rejection further down sends the typed text as it is.
  await expectRequest(server, REVIEW, { _id: change._id, review_change_result: true, review_comment: '-' });

  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(change.number);
  await phone.tick('Reject');
  await phone.fill('Comments', 'No fire watch');
  // The refusal counts for one request. The second tap on Submit follows without filling in
  // anything again, so it succeeds only if the page has kept both the Reject tick and the comment.
  server.rehearsal.refuse(EVALUATE, 'Not yet');
  await phone.tap('Submit');
  await phone.expectToast('Not yet');
  await phone.tap('Submit');
  await phone.expectPath('/permitissuer');
  await expectRequest(server, EVALUATE, {
    _id: change._id,
    evaluate_change_result: false,
    evaluate_comment: 'No fire watch',
  });

  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  // The card shows the comment as it was typed, while the opened request shows it with a capital
  // on each word.
  await expect(card).toContainText('No fire watch');
  await phone.openPermit(change.number);
  await phone.expectText('No Fire Watch');
  await expect(phone.button('Submit')).toHaveCount(0);
  await phone.tap('Back');
  await card.getByRole('button', { name: 'Cancel Permit Change' }).click();
  server.rehearsal.lose(CANCEL);
  await phone.tap('Ok');
  await phone.expectToast('Change request cancelled');
  await expectRequest(server, CANCEL, { _id: change._id });
  // Cancelling removes the card of the change request, but the permit it belonged to stays in the
  // list.
  await expect(card).toHaveCount(0);
  await expect(phone.permitCard(permit.number)).toBeVisible();
});

test('keeps what the Supervisor confirmed after a lost response, and requests the rest again', async ({
  phone,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'approved');
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Modify Permit');
  // Needed when a form starts afresh or from a returned request. The reopening after the refused
  // second submission goes without it, because the declarations still hold there.
  const declare = async () => {
    await phone.tick('Work equipment has been inspected');
    await phone.tap('Agree');
  };
  await declare();
  // Waiting for the path keeps the next tap from landing on the step that is being left.
  const skipTo = async (step: string) => {
    await phone.tap('Next');
    await phone.expectPath(`/modifypermit/${step}`);
  };
  await skipTo('work');
  await phone.tap(/^Hot Work/);
  await phone.tick('Welding');
  await phone.photograph('All Selected Hot Work Tools');
  // The fire extinguisher that is already on site is enough.
  await phone.field('Portable Fire Extinguisher').uncheck();
  await skipTo('equipment');
  // Nothing has been chosen on the equipment step, and leaving it then takes two taps on Next:
  // this one and the one inside skipTo. The later test that ticks "Head PPE" there gets on with a
  // single tap.
  await phone.tap('Next');
  await skipTo('measures');
  await phone.tick('Ventilator');
  await phone.photograph('Ventilator');
  // The server has stored the request although the phone got no answer, so the next line can
  // already read it from server.world.changes.
  await submitAndLoseResponse(phone, 'Submit Permit', 'permit/permit-change/create-permit-change-request');
  const [first] = server.world.changes;
  decideAsUsual(server.world, first, 'submitted');

  // The form is still open and gets one more entry after the Supervisor has confirmed the first
  // request. Submitting now must neither alter that request nor add a second one: there is still
  // one change, with status SUBMITTED.
  await phone.tick('Spot Light');
  await phone.photograph('Spot Light or Flood Light');
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${permit.number} has already been submitted.`);
  await phone.expectPath('/modalpopup');
  await expect(phone.page.locator('.chip.SUBMITTED')).toBeVisible();
  expect([server.world.changes.length, first.status]).toEqual([1, 'SUBMITTED']);

  await phone.tap('Back');
  await phone.tap('Modify Permit');
  // The form goes straight to its steps without asking for the declarations again. Submitting it
  // creates the second request, and the first keeps its status.
  await skipTo('work');
  await skipTo('equipment');
  await phone.tap('Next');
  await skipTo('measures');
  await phone.tap('Submit Permit');
  await phone.expectToast('was submitted successfully');
  const [, second] = server.world.changes;
  expect([first.status, second.status]).toEqual(['SUBMITTED', 'CREATED']);
  // The spot light was entered before the submission that wasn't accepted. Finding it in the
  // second request shows that the entry survived the detour to the permit's page.
  expect(second.permit_change_forms.at(-1)!.permit_form_work_type_high_risk).toHaveProperty(
    'form_segment_safety_measures.subsegment_spot_flood_light',
  );

  // A returned request opens with its entries, but its declarations have to be confirmed again. A busy server doesn't change that.
  decideAsUsual(server.world, second, 'returned');
  // The refusal hits the first tap on "Modify Permit". The second tap has to open the returned
  // request with its entries, not an empty form.
  server.rehearsal.refuse(`GET permit/permit-change/${second._id}`, 'Too busy', { httpStatus: 503 });
  await phone.tap('Modify Permit');
  await phone.expectToast('Too busy');
  await phone.tap('Modify Permit');
  await declare();
  await skipTo('work');
  await phone.tap(/^Hot Work/);
  await expect(phone.field('Welding')).toBeChecked();

  // Once a request is submitted, its entries aren't suggested again, even if the response was lost.
  await skipTo('equipment');
  await phone.tap('Next');
  await skipTo('measures');
  await submitAndLoseResponse(phone, 'Submit Permit', 'permit/permit-change/create-permit-change-request');
  // Leaves by address, without the phone having learned whether the submission arrived.
  await phone.open('requester');
  await phone.tap('Modify Permit');
  await declare();
  await skipTo('work');
  await phone.tap(/^Hot Work/);
  // Unlike after the return above, where "Welding" was still ticked, the form starts without it
  // here.
  await expect(phone.field('Welding')).not.toBeChecked();
});

test('opens the ending of a permit that has ended since its change request', async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'approved');
  const change = changeRequest(server.world, permit, 'submitted');
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(change.number);
  await phone.tick('Approve');
  // The permit closes while the issuer has "Approve" ticked but not yet sent, so the decision on
  // the screen is about work that is already over.
  decideAsUsual(server.world, permit, 'closed');
  // Some servers leave the request open when its permit is closed.
  change.status = 'SUBMITTED';
  // Leaves just the rows of role PI active, so the request still looks as if it were waiting for
  // the issuer. The app has to notice the closed permit by the permit's own status.
  for (const row of change.rows) row.active = row.role === 'PI';
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  await expect(phone.page.locator('.chip.CLOSED')).toBeVisible();
  await phone.expectText('Grinding');
  await expect(phone.button('Submit')).toHaveCount(0);
  // Zero requests means that the phone looked at the current state before sending, and didn't rely
  // on the server to refuse.
  expect(received(server, EVALUATE)).toHaveLength(0);

  await phone.tap('Back');
  await expect(phone.permitCard(change.number).locator('.chip')).toHaveText('Closed');
  await phone.openPermit(change.number);
  // What is left for the issuer is to acknowledge the ending, even when coming from the card of
  // the change request.
  await expect(phone.button('Acknowledge')).toBeVisible();
});

test("doesn't confirm a change request that the same user has rejected on another phone", async ({
  phone,
  server,
}) => {
  const change = changeRequest(server.world, highRiskPermit(server.world, 'approved'), 'requested');
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.openPermit(change.number);
  await phone.tick('Confirm');
  // The other phone's decision falls between the tick and the tap on Submit. The message then has
  // to quote the comment given there, and the confirmation must not be sent.
  decideAsUsual(server.world, change, 'returned');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Supervisor: Take A Clearer Photo Of The Cones');
  await expect(phone.button('Submit')).toHaveCount(0);
  expect(received(server, REVIEW)).toHaveLength(0);
});

test('expires declarations for the next request after a rejected one', async ({ phone, server }) => {
  highRiskPermit(server.world, 'approved');
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Modify Permit');
  await phone.tick('Work equipment has been inspected');
  await phone.tap('Agree');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/work');
  await phone.tap(/^Digging/);
  await phone.tick('Digging < 1.5 meters');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/equipment');
  await phone.tick('Head PPE');
  await phone.photograph('Head Protection');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/measures');
  await phone.tick('Ladder Safety Declaration');
  await phone.tick('Comply');
  await submitAndLoseResponse(phone, 'Submit Permit', 'permit/permit-change/create-permit-change-request');
  decideAsUsual(server.world, server.world.changes[0], 'returned');
  // The same page is submitted again without knowing that the first attempt arrived and was
  // returned meanwhile. It has to report that outcome and not create another request.
  await phone.tap('Submit Permit');
  await phone.expectToast('Your request was received, but it was rejected.');
  await phone.expectPath('/modalpopup');

  await phone.tap('Back');
  await phone.tap('Cancel Permit Change');
  await phone.tap('Ok');
  await phone.expectToast('Change request cancelled');
  await phone.tap('Modify Permit');
  // After the cancellation, the next request keeps ordinary entries such as "Head PPE" but drops
  // whatever was declared: "Agree" is asked for again, and "Comply" is no longer ticked on the
  // last step.
  await expect(phone.button('Agree')).toBeVisible();
  await phone.tick('Work equipment has been inspected');
  await phone.tap('Agree');
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/work');
  await phone.tap('Next');
  await expect(phone.field('Head PPE')).toBeChecked();
  await phone.tap('Next');
  await expect(phone.field('Comply')).not.toBeChecked();
});

test('says on each step of a change request that the work has ended, and leads to the permit', async ({
  phone,
  page,
  server,
}) => {
  // Makes a new approved permit for each round, since the test ends the previous one. It relies on
  // the Requestor being signed in already, and returns the permit so that the caller can end it.
  const startRequest = async () => {
    const permit = highRiskPermit(server.world, 'approved');
    await phone.open('requester');
    await phone.tap('Modify Permit');
    await phone.tick('Work equipment has been inspected');
    await phone.tap('Agree');
    return permit;
  };
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  const terminated = await startRequest();
  decideAsUsual(server.world, terminated, 'terminated');
  await phone.tap('Next');
  await phone.expectToast('The work has ended.');
  await phone.expectText('Terminated Permit');

  const closed = await startRequest();
  await phone.tap('Next');
  await phone.expectPath('/modifypermit/work');
  await phone.tap(/^Digging/);
  await phone.tick('Digging < 1.5 meters');
  // The work ends while the app is in the background. On return the alert has to appear without a
  // tap, and the entries stay visible although "Next" is gone.
  await phone.putAway();
  decideAsUsual(server.world, closed, 'closed');
  await phone.takeOut();
  await expect(page.getByRole('alert').filter({ hasText: 'The work has ended.' })).toBeVisible();
  await expect(phone.button('Next')).toHaveCount(0);
  await expect(phone.field('Digging < 1.5 meters')).toBeChecked();
  await phone.tap('Open Permit');
  await phone.expectPath('/modalpopup');
  await phone.expectText('Closed Permit');
  // A step opened directly by its address has to lead to the permit as well.
  await phone.open(`modifypermit/team?permitId=${closed._id}&changeId=${server.world.changes.at(-1)!._id}`);
  await phone.tap('Open Permit');
  await phone.expectPath('/modalpopup');
});

test('shows the comments on a change request that is open', async ({ phone, server }) => {
  const permit = highRiskPermit(server.world, 'approved');
  const change = changeRequest(server.world, permit, 'requested');
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.openPermit(change.number);
  await phone.expectText('Grinding');
  await phone.putAway();
  // A request that the Supervisor returns keeps its status.
  decideAsUsual(server.world, change, 'returned');
  // Coming back to the app is enough to load the new comment; the page isn't opened again.
  await phone.takeOut();
  await phone.expectText('Take A Clearer Photo Of The Cones');

  // Once it is submitted, the record itself has the comment.
  const submitted = changeRequest(server.world, permit, 'submitted');
  submitted.review_comment = ['Only by day'];
  // With the summary refused, the text can come only from the record's own review_comment.
  server.rehearsal.refuse(`GET permit/permit-change/permit-change-summary/${submitted._id}`, 'Too busy');
  await phone.open(`modalpopup?permitId=${permit._id}&changeId=${submitted._id}`);
  await phone.expectText('Only By Day');
});
