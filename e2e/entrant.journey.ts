import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { actingAs, decideAsUsual } from '../permit-server/demo/replay.ts';
import { enter } from '../permit-server/permits/decisions.ts';
import {
  SAVE_PART,
  expect,
  expectRequest,
  received,
  sentPart,
  storedPart,
  submitAndLoseResponse,
  test,
} from './journey.ts';

test('lets an entrant declare good health, and correct it', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'requested');
  const declared = (is_healthy: boolean) => sentPart(permit, 'ae', [{ ae_id: 'person-kumar', is_healthy }]);
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  await phone.expectText('LOR-2026-4105');
  // Only the Entry Supervisor cancels permits.
  await expect(phone.page.locator('nav button')).toHaveText(['Home', 'Exit']);

  server.rehearsal.refuse(SAVE_PART, 'Not yet', { httpStatus: 200 });
  await phone.button('Healthy').dblclick();
  await phone.expectText("I hereby declare today, I'm healthy to enter and work in the confined space");
  // A second tap would hit "Unhealthy", which is below the dialog.
  await phone.page.getByRole('button', { name: 'Submit' }).dblclick();
  await phone.expectToast('Not yet');
  await phone.expectPath('/tabs/ae-health');
  await phone.tap('Unhealthy');
  await phone.tap('Cancel');
  await phone.tap('Healthy');
  await phone.tap('Submit');
  await phone.expectPath('/tabs/ae-landing');
  await expectRequest(server, SAVE_PART, declared(true));

  await phone.openPermit(permit.number);
  await phone.tap('Edit Permit');
  await phone.tap('Unhealthy');
  await phone.tap('Submit');
  await phone.expectPath('/tabs/ae-landing');
  await expectRequest(server, SAVE_PART, declared(false));
  expect(received(server, SAVE_PART)).toHaveLength(3);
  await expect(phone.permitCard(permit.number)).toContainText('Kumar a/l Rajan: Unhealthy');
});

test('shows bad air before an entry is declared, and keeps a refusal on the screen', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'accepted', { ae: ['person-kumar', 'person-jamal'] });
  const ENTER = 'POST permit/update-ae-entry-time';
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  await expect(phone.button('Declare Entry')).toContainClass('primary');

  // Another entrant's entry is no conflict.
  enter(server.world, permit, actingAs(server.world, permit, 'AE', 'person-jamal'));
  server.rehearsal.refuse(ENTER, 'The gas test is too old', { httpStatus: 200 });
  await phone.tap('Declare Entry');
  await phone.expectText('Saya (AE) bersetuju untuk masuk dan bekerja di ruang terkurung ini pada');
  await phone.tap('Submit');
  await phone.expectToast('The gas test is too old');
  await phone.expectPath('/tabs/ae-declare-entry');
  const notRecorded = phone.page.getByText("Your entry isn't recorded. Don't go in.");
  await phone.page.clock.runFor(60_000);
  await expect(phone.page.locator('ion-toast')).toHaveCount(0);
  await expect(notRecorded).toBeInViewport();
  await phone.tap('Declare Entry');
  await phone.tap('Cancel');
  await expect(notRecorded).toBeInViewport();

  Object.assign(storedPart(permit, 'agt'), {
    second_intake_oxygen: 16.5,
    second_carbon_monoxide: '<b>30</b>',
  });
  permit.permit_forms.permit_form_work_type_confined_space!.form_segment_ae![0].is_healthy = false;
  await phone.tap('Declare Entry');
  await phone.tap('Submit');
  await phone.expectToast('This has changed: Authorised Gas Tester');
  await expect(phone.page.getByText('Gas reading out of safe range!')).toBeInViewport();
  expect(received(server, ENTER)).toHaveLength(1);
  await expect(phone.button('Declare Entry')).toContainClass('danger-button');
  await phone.tap('Declare Entry');
  const question = phone.page.getByRole('alertdialog');
  await expect(question.getByRole('button', { name: 'Submit' })).toContainClass('danger-button');
  // The danger stands out on the screen and in the question.
  const dangers = phone.page.getByText('Gas reading out of safe range!');
  await expect(dangers).toHaveCount(2);
  for (const danger of await dangers.all()) {
    await expect(danger).toHaveCSS('font-size', '16px');
    await expect(danger.locator('..')).toHaveCSS('background-color', 'rgb(251, 223, 226)');
  }
  // Warnings are shown above the question, and text from the server is never rendered as HTML.
  await expect(question).toHaveText(
    /^Gas reading out of safe range! Gas Oxygen 16.5%.*<b>30<\/b>.*Saya \(AE\)/,
  );
  await expect(question).toContainText('Kumar a/l Rajan: Unhealthy');
  await phone.tap('Submit');
  await phone.expectPath('/tabs/ae-landing');
  await expectRequest(server, ENTER, { _id: permit._id });
  await phone.expectText('Work In Progress');
});

test('declares no entry if bad air is recorded while the question is open', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  const ENTER = 'POST permit/update-ae-entry-time';
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  await expect(phone.button('Declare Entry')).toBeVisible();
  // The client reloads the permit before it declares the entry, and after the refusal. The second response is delayed.
  const [before, after] = [1, 2].map(() => server.rehearsal.hold(`GET permit/${permit._id}`));
  before();
  server.rehearsal.refuse(ENTER, 'Too busy');
  await phone.tap('Declare Entry');
  await phone.tap('Submit');
  await expectRequest(server, ENTER);
  storedPart(permit, 'agt')['second_intake_oxygen'] = 16.5;
  await phone.page.clock.runFor(16_000);
  await phone.expectToast('Too busy');

  await phone.tap('Declare Entry');
  after();
  await expect(phone.page.getByText('Gas reading out of safe range!')).toBeAttached();
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  expect(received(server, ENTER)).toHaveLength(1);
});

test('declares no entry if the gas readings expire while the question is open', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  const ENTER = 'POST permit/update-ae-entry-time';
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  await phone.tap('Declare Entry');
  await phone.putAway();
  await phone.takeOut(22 * 60);
  await phone.tap('Submit');
  await phone.expectToast('This has changed');
  expect(received(server, ENTER)).toEqual([]);
  await phone.tap('Declare Entry');
  await expect(phone.page.getByRole('alertdialog')).toContainText(
    'Measure again: gas reading from 23-12-2026',
  );
  await phone.tap('Submit');
  await expectRequest(server, ENTER);
});

test('declares no entry after the work was terminated, even from an old list', async ({ phone, server }) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('kumar', 'Authorised Entrant');
  await expect(phone.permitCard(permit.number)).toContainText('declare entry');
  decideAsUsual(server.world, permit, 'terminated');
  await phone.openPermit(permit.number);
  await phone.expectText('This permit is over. Do not go in.');
  await expect(phone.button('Declare Entry')).toBeDisabled();
});

test('says that an entry is recorded once a refresh shows it after a lost response', async ({
  phone,
  server,
}) => {
  const permit = confinedSpacePermit(server.world, 'accepted');
  await phone.signInAs('kumar', 'Authorised Entrant');
  await phone.openPermit(permit.number);
  await phone.tap('Declare Entry');
  await submitAndLoseResponse(phone, 'Submit', 'permit/update-ae-entry-time');
  await phone.expectText("Your entry isn't recorded. Don't go in.");
  await phone.putAway();
  await phone.takeOut(1);
  await phone.expectText('Your entry is already recorded');
  await expect(phone.page.getByText("Your entry isn't recorded")).toHaveCount(0);
  // The server would refuse a second entry.
  await expect(phone.button('Declare Entry')).toBeDisabled();
});
