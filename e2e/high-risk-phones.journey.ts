/*
 * Takes one permit from creation to acknowledgement, with three people signed in at the same time.
 * When one of them has acted, the lists on the other phones are expected to name the next step
 * from their owner's point of view. Nobody signs in again in between, so a phone has to learn of
 * the others' decisions by itself. The permit is rejected once on the way, which adds a second
 * round through the Requestor's pages.
 */
import { expect, received, test } from './journey.ts';

test('three people on three phones: a permit is rejected with a reason, corrected and closed', async ({
  newPhone,
  server,
}) => {
  // Three minutes, because the permit passes through creation, rejection, correction, approval and
  // closing in a single test.
  test.setTimeout(180_000);
  const signIn = async (loginId: string, role: string) => {
    // A new phone for every person keeps the sessions apart. Signing in on a shared phone would
    // end the previous person's session.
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
  // Read after the Requestor is back at the list, when the permit has been submitted. It is the
  // newest one in the server's world, and the object stays current for the status check below.
  const permit = server.world.permits.at(-1)!;
  const { number } = permit;
  await requestor.expectNext(number, 'pending supervisor review');

  // The same permit in the same state reads differently by role: the Requestor waits for a review,
  // the Supervisor has to give it.
  await supervisor.expectNext(number, 'review and submit');
  await supervisor.openPermit(number);
  await supervisor.tap(/^High Risk Work Category/);
  await supervisor.expectText('Digging < 1.5 meters');
  await supervisor.tick('Reject');
  await supervisor.fill('Comments', 'Nobody has marked the cable');
  await supervisor.tap('Submit');
  await supervisor.expectPath('/supervisor');
  await supervisor.expectNext(number, 'pending form completion');

  // The permit stays "Created". Only the site has changed: the Requestor submits all pages again without changing them.
  await requestor.expectNext(number, 'correct the permit');
  // The reason stands on the card in the list, so the Requestor sees what to correct before
  // opening the permit.
  await expect(requestor.permitCard(number)).toContainText('Nobody has marked the cable');
  expect(permit.status).toBe('CREATED');
  await requestor.tap('Edit Permit');
  await requestor.tap('Next');
  await requestor.expectPath('/editpermit/equipment');
  await requestor.tap('Next');
  await requestor.tap('Submit Permit');
  await requestor.expectPath('/requester');
  // The names give "update-work-type-form" and "update-work-type-ppe-form". Two requests for both:
  // one from creating the permit and one from resubmitting it. Skipping unchanged pages would
  // leave the count at 1, and the permit would miss its resubmission.
  for (const save of ['work-type', 'work-type-ppe']) {
    expect(received(server, `POST permit/update-${save}-form`)).toHaveLength(2);
  }

  // The wording differs from the first review, so the Supervisor can tell a corrected permit from
  // a new one.
  await supervisor.expectNext(number, 'review and resubmit');
  await supervisor.openPermit(number);
  await supervisor.tick('Confirm');
  await supervisor.tap('Submit');
  await supervisor.expectPath('/supervisor');
  await requestor.expectNext(number, 'pending PI approval');
  await issuer.expectNext(number, 'approve or reject');
  await issuer.openPermit(number);
  await issuer.tick('Approve');
  await issuer.tap('Submit');
  await issuer.expectPath('/permitissuer');
  await issuer.expectNext(number, 'work in progress');

  await supervisor.expectNext(number, 'start work and close');
  await supervisor.openPermit(number);
  await supervisor.photograph('Site group photo');
  await supervisor.tap('Close Permit');
  await supervisor.expectPath('/supervisor');
  // Closing moves the permit to the Supervisor's "Closed" tab, while the issuer still has to act
  // on it.
  await supervisor.turnTo('Closed');
  await supervisor.expectText(number);
  await issuer.expectNext(number, 'acknowledge completion');
  await issuer.openPermit(number);
  await issuer.tap('Acknowledge');
  await issuer.tap('Confirm');
  await issuer.expectPath('/permitissuer');
  // For the issuer, the permit is found under "Closed" within "History" once the acknowledgement
  // has been sent.
  await issuer.turnTo('History');
  await issuer.turnTo('Closed');
  await issuer.expectText(number);
});
