/*
 * Journeys of a compliance checklist, from the inspector's selection through the choice of a
 * verifier to the rework. Each test puts a checklist into the demo server's world, signs somebody
 * in, and then lets the record and the screen drift apart: a checklist disappears, a response is
 * lost, an account is closed or a colleague is faster. The page has to notice this and still leave
 * the user a way on.
 */
import { settle } from '../permit-server/compliance/checklist.ts';
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import { closeAccount } from '../permit-server/demo/people.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { expect, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const inspector = async (phone: Phone) => {
  await phone.open('landing-cm');
  await phone.enterSignIn('daniel', 'Compliance Inspection');
};

/** The inspector has chosen this checklist. */
const choose = (server: PermitServer, checklist_id: string) =>
  server.world.carts.push({ _id: `chosen-${checklist_id}`, person_id: 'person-daniel', checklist_id });

test('an inspector’s selection outlives what happened to its checklists', async ({ phone, page, server }) => {
  const [gone, removed, handedIn] = (['completed', 'completed', 'handed in'] as const).map((last) => {
    const checklist = complianceChecklist(server.world, last);
    choose(server, checklist._id);
    return checklist;
  });
  server.world.checklists = server.world.checklists.filter((checklist) => checklist !== gone);
  await inspector(phone);
  await phone.choose('Division', 'Network Operations');
  await phone.turnTo('Filter QA');
  // Three checklists were chosen, but one no longer exists while its cart entry does. That entry
  // has to be passed over without spoiling the list, which leaves two cards.
  await expect(page.locator('app-checklist-card')).toHaveCount(2);

  // It is removed, but nobody hears of it.
  await page.route(
    `**/qaci-cart/chosen-${removed._id}`,
    async (route) => {
      // The fetch has to come first, because it lets the server carry out the removal; aborting
      // alone would leave the entry in the cart. The card must go although the page sees a failed
      // request.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await page.locator('app-checklist-card', { hasText: removed.number }).getByText('Remove').click();
  await expect(page.locator('app-checklist-card')).toHaveCount(1);

  // What was handed in can't be changed any more: it opens to be read.
  await phone.tap(`${handedIn.number}: Inspect`);
  await phone.expectText('CI Summary of Findings');
  await expect(phone.button('Submit')).toHaveCount(0);
  await phone.tap('Close');
  await phone.expectPath('/tabs-cm/ci-cm-landing?order=true');
  await expect(phone.field('Division')).toHaveValue('division-net');
});

test('a saved inspection whose verifier is gone gets another one', async ({ phone, server }) => {
  const { number } = complianceChecklist(server.world, 'inspected');
  // The account is closed after the inspection was saved, so the checklist still refers to a
  // person who can't be found any more.
  closeAccount(server.world, 'person-zainab');
  await inspector(phone);
  await phone.turnTo('Checklist');
  await phone.tap(`${number}: Inspect`);
  await phone.expectText('The verifier is missing');
  await phone.page.getByRole('textbox', { name: 'Verifier' }).fill('gopal');
  await phone.tap('Search Verifier');
  await phone.tap(/^Gopal/);
  await phone.tap('Submit');
  await phone.expectToast('Success');
  expect(server.world.checklists[0]).toMatchObject({
    status: 'CI SUBMITTED',
    forms: { checklist_team_members: { ci: { verifier_id: 'person-gopal' } } },
  });
});

test('nobody takes a colleague’s rework for his own', async ({ phone, page, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  server.rehearsal.refuse('GET qaci/rework-segment', 'Too busy');
  await phone.tap(`${checklist.number}: Rework`);
  await phone.expectText('What is asked could not be loaded');
  await phone.tap('Try again');
  await page.getByRole('group', { name: 'Walkways are free' }).getByText('C', { exact: true }).click();
  await phone.tap(/^Take photo/);
  await phone.tap('Camera');
  await phone.takePhoto();

  const person = server.world.people.find(({ username }) => username === 'fatin')!;
  // The colleague's rework is settled directly in the server's world, so the open page knows
  // nothing of it and still holds Bala's answer and photo.
  settle(server.world, checklist, 'reworked', {}, { person, role: 'REWORK', permitType: 4 });
  await phone.tap('Submit');
  await phone.expectToast('This rework was handed in already');
  // The page has to discover the change before it sends anything. A submission that the server
  // merely turned down would also be counted here, and would fail the test.
  expect(received(server, 'PUT qaci/submit-rework-segment')).toHaveLength(0);
  await expect(page.getByRole('radio', { name: 'Comply', exact: true }).first()).toBeChecked();
});
