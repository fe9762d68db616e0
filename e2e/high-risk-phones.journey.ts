import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';

test('three people on three phones: one permit comes back with a reason, the next is worked on to its end', async ({
  newPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const signIn = async (loginId: string, role: string) => {
    const phone = await newPhone();
    await phone.signInAs(loginId, role, 'landing-hr');
    return phone;
  };
  const requestor = await signIn('hafiz', 'Requestor');
  const supervisor = await signIn('ismail', 'Supervisor');
  const issuer = await signIn('noraini', 'Permit Issuer');

  await requestor.tap('New Permit');
  await requestor.tap('PTW High Risk');
  await requestor.describeWork();
  await requestor.choose('Permit Location', 'Selangor');
  await requestor.tap('Next');
  await requestor.tap('Search Supervisor');
  await requestor.tap(/^Ismail/);
  await requestor.tap('Open camera');
  await requestor.takePhoto();
  await requestor.fill('Search NRIC/Passport No.', '804101-14-5004');
  await requestor.tap('Search members');
  await requestor.photograph('Jamal bin Idris');
  await requestor.tick('Work equipment has been inspected');
  await requestor.tap('Agree');
  await requestor.tap('Next');
  await requestor.choose('Division', 'Network Operations (NET)');
  await requestor.choose('Region', 'North');
  await requestor.choose('Permit Issuer', 'Noraini Binti Zakaria - noraini');
  await requestor.tap('Next');
  await requestor.tap(/^Digging/);
  await requestor.tick('Digging < 1.5 meters');
  await requestor.tap('Next');
  await requestor.tick('Head PPE');
  await requestor.photograph('Head Protection');
  await requestor.tap('Next');
  await requestor.field('SSKA Confirmation').click();
  await requestor.tick('Certify by Requestor');
  await requestor.tap('Agree');
  await requestor.tap('Submit Permit');
  await requestor.expectPath('/requester');
  const first = server.world.permits.at(-1)!.number;
  await requestor.expectNext(first, 'pending supervisor review');

  await supervisor.expectNext(first, 'review and submit');
  await supervisor.openPermit(first);
  await supervisor.tap(/^High Risk Work Category/);
  await supervisor.expectText('Digging < 1.5 meters');
  await supervisor.tick('Reject');
  await supervisor.fill('Comments', 'Nobody has marked the cable');
  await supervisor.tap('Submit');
  await supervisor.expectPath('/supervisor');
  await supervisor.expectNext(first, 'pending ammendment');
  await requestor.expectNext(first, 'amend and resubmit');
  await expect(requestor.permitCard(first)).toContainText('Nobody has marked the cable');
  await requestor.openPermit(first);
  await requestor.expectPath('/modalpopup');
  await requestor.expectText('Nobody Has Marked The Cable');
  await requestor.tap('Cancel Permit');
  await requestor.tap('Confirm');
  await requestor.expectPath('/requester');
  await expect(requestor.button('New Permit')).toBeVisible();

  const { number: next } = highRiskPermit(server.world, 'requested');
  await supervisor.expectNext(next, 'review and submit');
  await supervisor.openPermit(next);
  await supervisor.tick('Confirm');
  await supervisor.tap('Submit');
  await supervisor.expectPath('/supervisor');
  await requestor.expectNext(next, 'pending PI approval');
  await issuer.expectNext(next, 'approve or reject');
  await issuer.openPermit(next);
  await issuer.tick('Approve');
  await issuer.tap('Submit');
  await issuer.expectPath('/permitissuer');
  await issuer.expectNext(next, 'work in progress');

  await supervisor.expectNext(next, 'start work and close');
  await supervisor.openPermit(next);
  await supervisor.photograph('Site group photo');
  await supervisor.tap('Close Permit');
  await supervisor.expectPath('/supervisor');
  await supervisor.turnTo('Closed');
  await supervisor.expectText(next);
  await issuer.expectNext(next, 'acknowledge completion');
  await issuer.openPermit(next);
  await issuer.tap('Acknowledge');
  await issuer.tap('Confirm');
  await issuer.expectPath('/permitissuer');
  await issuer.turnTo('History');
  await issuer.turnTo('Closed');
  await issuer.expectText(next);
});
