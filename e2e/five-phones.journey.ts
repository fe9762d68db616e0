/*
 * Takes one permit from its creation to its closure and acknowledgement, with a separate phone for
 * each of five roles and one shared server. The order of the blocks is the order of the work:
 * three roles fill in their parts, then the permit is submitted, approved, accepted, entered,
 * left, closed and acknowledged. Between them, expectNext compares the lists on several phones
 * with the state the last step should have caused. Since the first response to each decision is
 * lost, the journey passes only if the client copes with requests that were applied but never
 * answered.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';
import { Phone } from './phone.ts';

const TEAM = {
  ES: ['aminah', 'Entry Supervisor'],
  AGT: ['farid', 'Authorised Gas Tester'],
  SP: ['siti', 'Stand-by Person'],
  AE: ['kumar', 'Authorised Entrant'],
  PI: ['noraini', 'Permit Issuer'],
} as const;
/**
 * Follows the keys of TEAM, so a role added there must also be given a place in the journey.
 */
type Role = keyof typeof TEAM;

/** The server applies these requests, but each first response is lost. */
const DECISIONS = [
  'create-permit-request',
  'review-permit-request',
  'evaluate-permit-request',
  'accept-permit-request',
  'update-ae-entry-time',
  'update-ae-exit-time',
  'close-permit',
  'acknowledge-permit-complete',
];

// This is the longest journey. Playwright starts files in alphabetical order: a late start would make the whole run longer.
test('five people on five phones complete a permit, although responses are lost', async ({
  newPhone,
  server,
}) => {
  // 300,000 ms are five minutes.
  test.setTimeout(300_000);
  confinedSpacePermit(server.world, 'acknowledged');
  for (const decision of DECISIONS) server.rehearsal.lose(`POST permit/${decision}`);

  // The cast claims all five phones before they exist. The loop below fills them in, and nothing
  // may read a phone before it ends.
  const phones = {} as Record<Role, Phone>;
  for (const [role, [loginId, title]] of Object.entries(TEAM)) {
    const phone = await newPhone();
    await phone.signInAs(loginId, title);
    phones[role as Role] = phone;
  }
  const { ES, AGT, SP, AE, PI } = phones;

  /** Expects the next action in the list of each role. */
  async function expectNext(expected: Partial<Record<Role, string>>): Promise<void> {
    // Uses number, which is declared further down: a call before that declaration would throw.
    for (const [role, next] of Object.entries(expected)) await phones[role as Role].expectNext(number, next);
  }

  await ES.tap('New Permit');
  await ES.expectPath('/tabs/es-workitem');
  // The new permit is the last one on the server. It has to be there by the time its first page is
  // shown.
  const { number } = server.world.permits.at(-1)!;
  await ES.copy();
  await ES.tap('Locate');
  await ES.tap('Next');
  await ES.expectPath('/tabs/team-member');
  for (const step of ['es-worktype-add-member', 'select-pi', 'es-worktype'])
    await ES.copyStep(`/tabs/${step}`);
  await ES.tap('Next');
  await ES.photograph('Team Photo');
  await ES.tap('Create');
  await ES.expectPath('/tabs/es-landing');
  await expectNext({
    ES: 'to complete form',
    AGT: 'to complete form',
    SP: 'to complete form',
    AE: 'to complete form',
  });

  await AE.openPermit(number);
  await AE.tap('Healthy');
  await AE.tap('Submit');
  await AE.expectPath('/tabs/ae-landing');

  await SP.openPermit(number);
  await SP.copy();
  await SP.tap('SSKL Confirmation');
  await SP.tap('Agree');
  await SP.tap('Rajah AKS Bekerja di Jalanraya');
  await SP.tap(/^Rajah 1/);
  for (const place of ['Front', 'Middle', 'End']) await SP.photograph(`Traffic Control (${place})`);
  await SP.tap('Agree');
  await SP.tick('Kemudahan menyelamat');
  await SP.tap('Submit');
  await SP.expectPath('/tabs/sp-landing');
  await expectNext({
    ES: 'to complete form',
    AGT: 'to complete form',
    SP: 'form completed',
    AE: 'form completed',
  });

  await AGT.openPermit(number);
  await AGT.copy();
  await AGT.tap('Next');
  for (const reading of ['1st', '2nd']) {
    await AGT.measure(reading, ['0', '20.9', '1', '0']);
    await AGT.photograph(`${reading} Gas Reading`);
    // Moves the page's clock on by 270 seconds and runs its timers, which opens the second reading
    // without a real wait.
    await AGT.page.clock.runFor(270_000);
  }
  await AGT.tap('Submit');
  await AGT.expectPath('/tabs/agt-landing');
  // The review is due only now that the third part is in. After two of the three, the Entry
  // Supervisor's list still said "to complete form".
  await expectNext({ ES: 'review and submit', AGT: 'form completed' });

  await ES.openPermit(number);
  await ES.tap('Submit Permit');
  await expect(ES.button('Submitted')).toBeVisible();
  await expectNext({ PI: 'approve or reject', AE: 'pending PI approval' });

  await PI.openPermit(number);
  await PI.tick('Permit to Work Approved');
  const conditions = PI.page.getByRole('checkbox');
  // The list from all() holds just the boxes present at that moment, so the full count is awaited
  // first. A box that is already ticked stays ticked.
  await expect(conditions).toHaveCount(5);
  for (const condition of await conditions.all()) await condition.check();
  await PI.tap('Submit');
  await PI.expectPath('/tabs/pi-main');
  // The decision was made on another phone, so this one opens its list again.
  await ES.open('tabs/es-landing');
  await expectNext({ ES: 'pending ES acceptance' });

  await ES.openPermit(number);
  await ES.tick('Saya memahami');
  await ES.tap('Accept Permit and Start Work');
  await ES.tap('OK');
  await ES.expectPath('/tabs/es-landing');
  await expectNext({ ES: 'start work and close', AE: 'declare entry and start work' });

  await AE.openPermit(number);
  await AE.tap('Declare Entry');
  await AE.tap('Submit');
  await AE.expectPath('/tabs/ae-landing');

  await ES.openPermit(number);
  await ES.tap('AE Exited');
  await ES.tap('Submit');
  await ES.photograph('Closing photo');
  await ES.tap('Closed (PTW Ditamatkan)');
  await ES.expectPath('/tabs/es-landing');
  // This phone took no part in the closing, and is reloaded to show it.
  await AE.page.reload();
  await AE.turnTo('Closed');
  await AE.expectText(number);

  await PI.turnTo('Endorse');
  await PI.openPermit(number);
  await PI.tap('Acknowledge');
  await PI.tap('Confirm');
  await PI.turnTo('History');
  await PI.turnTo('Close');
  await PI.expectText(number);

  // Each signature has the photo of the signing user's own sign-in.
  const signatures = server.rehearsal.requests
    .flatMap(({ body }) => Object.entries((body as object | undefined) ?? {}))
    .filter(([member]) => member.endsWith('_last_login_fr_image_url'));
  // A photo that goes out in several requests counts once in the set, so 4 stands for different
  // photos, not for signatures.
  expect(new Set(signatures.map(([, photo]) => photo)).size).toBe(4);
});
