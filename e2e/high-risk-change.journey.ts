import { changeRequest, highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, expectRequest, test } from './journey.ts';

const REVIEW = 'POST permit/permit-change/review-permit-change-request';
const EVALUATE = 'POST permit/permit-change/evaluate-permit-change-request';
const CANCEL = 'POST permit/permit-change/cancel-permit-change-request';

test('a change request is confirmed and rejected; the Requestor reads why, and gives it up', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'approved');
  const change = changeRequest(server.world, permit, 'requested');
  const card = phone.permitCard(change.number);

  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.openPermit(change.number);
  for (const text of ['Joins the team', 'Devi', 'Leaves the team', 'Jamal', 'Grinding']) {
    await phone.expectText(text);
  }
  // Only what changes is shown.
  await expect(page.getByText('Project Details')).toHaveCount(0);
  await phone.tick('Confirm');
  server.rehearsal.lose(REVIEW);
  await phone.tap('Submit');
  await phone.expectPath('/supervisor');
  await phone.expectToast('Your modify permit successfully submitted...');
  await expectRequest(server, REVIEW, { _id: change._id, review_change_result: true, review_comment: '-' });

  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(change.number);
  await phone.tick('Reject');
  await phone.fill('Comments', 'No fire watch');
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
  await expect(card).toContainText('No fire watch');
  await phone.openPermit(change.number);
  await phone.expectText('No Fire Watch');
  await expect(phone.button('Submit')).toHaveCount(0);
  await phone.tap('Back');
  await card.getByRole('button', { name: 'Cancel Permit Change' }).click();
  await phone.tap('Ok');
  await phone.expectToast('Change request cancelled');
  await expectRequest(server, CANCEL, { _id: change._id });
  await expect(card).toHaveCount(0);
  await expect(phone.permitCard(permit.number)).toBeVisible();
});
