/*
 * Journeys through the work step of a high-risk permit, driven on a simulated phone against a demo
 * permit server. Each test starts from a drafted permit without stored work, with its requestor
 * signed in. Changes to that record are made before the step is opened, while refusals can be
 * queued at any point. Outcomes are judged by the screen and, in several tests, by the requests
 * that the server received.
 */
import type { Route } from '@playwright/test';
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import type { Permit } from '../permit-server/permits/permit.ts';
import { aPhoto, expect, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const SAVE_WORK = 'POST permit/update-work-type-form';
const UPLOAD = 'POST attachment';
const CERTIFICATE = 'GET permit/permit-team-members-role-eligibility-check';

/**
 * The server's own record, made anew before each test. Tests change it in place, which reaches the
 * page only if it happens before the step is opened.
 */
let draft: Permit;

test.beforeEach(async ({ phone, server }) => {
  draft = highRiskPermit(server.world, 'drafted');
  delete draft.permit_forms.permit_form_work_type_high_risk;
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
});

test('leads from "Next" to what is missing, and restores a page that was dropped at the camera', async ({
  phone,
  server,
}) => {
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  await phone.tap(/^Work at Height/);
  await phone.tick('Tower');
  await phone.field('Senarai Semakan').click();
  await phone.tick('Certify by Requestor');
  await phone.tap('Cancel');
  await expect(phone.field('Senarai Semakan')).not.toBeChecked();
  await phone.field('Tower').uncheck();
  await phone.tick('Flat Rooftop');
  await phone.tap(/^Work at Height/);

  await phone.tap(/^Hot Work/);
  await phone.tick('Brazing');
  await phone.tap(/^Hot Work.*2 photos needed/);
  await phone.expectText('3 photos needed');
  await phone.tap('Next');
  await phone.expectToast(/of Hot Work Selected Tools.*in Hot Work segment tab/);
  const tools = phone.button('Take photo: All Selected Hot Work Tools');
  // The category was folded when "Next" was tapped. A ratio of 1 demands the whole button in view,
  // so the page has to unfold the category and scroll as well as complain.
  await expect(tools).toBeInViewport({ ratio: 1 });
  expect(received(server, SAVE_WORK)).toHaveLength(0);

  await phone.tap('Add more Hot Work');
  await phone.fill('Name', 'Thermal lance');
  await phone.tap('Take photo: Add more Hot Work');
  await expect(phone.page.locator('pwa-camera')).toHaveCount(1);
  await phone.page.reload();
  await expect(phone.field('Brazing')).toBeChecked();
  await expect(phone.field('Name')).toHaveValue('Thermal lance');
  await phone.photograph('Add more Hot Work');
  await expect(phone.field('Thermal lance')).toBeChecked();
});

async function addHotWork(phone: Phone, name: string): Promise<void> {
  await phone.tap('Add more Hot Work');
  await phone.fill('Name', name);
  await phone.photograph('Add more Hot Work');
}

test('keeps the other named items when the user removes one', async ({ phone }) => {
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  await phone.tap(/^Hot Work/);
  await addHotWork(phone, 'Thermal lance');
  await addHotWork(phone, 'Forge');
  // The item vanishes once it is unticked, so this is a plain click: uncheck() would also verify
  // the state of a box that is gone.
  await phone.field('Thermal lance').click();
  await expect(phone.field('Thermal lance')).toHaveCount(0);
  await expect(phone.field('Forge')).toBeChecked();
});

test('keeps the names of items whose photos the server refuses, also while the form is closed', async ({
  phone,
  server,
}) => {
  const step = `hrpermit/work?permitId=${draft._id}`;
  await phone.open(step);
  await phone.tap(/^Hot Work/);
  server.rehearsal.refuse(UPLOAD, 'Too dark');
  await addHotWork(phone, 'Forge');
  await phone.expectText('Too dark');
  await expect(phone.field('Name')).toHaveValue('Forge');

  const fail = (route: Route) => route.abort();
  // An aborted request stands for a lost connection, not for an answer. The photos wait on the
  // phone and the user can go on, unlike after the refusal above.
  await phone.page.route('**/attachment', fail);
  await phone.photograph('Add more Hot Work');
  await addHotWork(phone, 'Thermal lance');
  await phone.open('requester');
  // Two uploads are waiting, and each uses up one refusal. The toast with the second reason
  // therefore shows that both have been answered before the form is opened again.
  for (const reason of ['Too dark', 'Too bright']) server.rehearsal.refuse(UPLOAD, reason);
  await phone.page.unroute('**/attachment', fail);
  await phone.putAway();
  await phone.takeOut(1);
  await phone.expectToast('Too bright');

  await phone.open(step);
  // Both photos are lost, but neither name is. Forge is back in the entry field, while Thermal
  // lance stays listed and lacks only its photo. "Next" asks for them one at a time, so Forge ends
  // up last in the saved list.
  await expect(phone.field('Name')).toHaveValue('Forge');
  await phone.tap('Next');
  await phone.expectToast('Please take a photo of Thermal lance');
  await phone.photograph('Others Hot Work: Thermal lance');
  await phone.tap('Next');
  await phone.expectToast('Please take a photo of Forge');
  await phone.photograph('Add more Hot Work');
  await phone.photograph('All Selected Hot Work Tools');
  await phone.photograph('Portable Fire Extinguisher');
  await phone.tap('Next');
  await phone.expectPath('/hrpermit/equipment');
  const named = ['Thermal lance', 'Forge'].map((name) => ({ name, image_url: aPhoto, status: true }));
  expect(received(server, SAVE_WORK)[0].body).toMatchObject({
    permit_forms: {
      permit_form_work_type_high_risk: { form_segment_hot_work: { sub_segment_others: named } },
    },
  });
});

test('locks work without a certified team member; retries a failed check', async ({ phone, server }) => {
  draft.permit_forms.permit_form_team_members!.field_team_members = [];
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  server.rehearsal.refuse(CERTIFICATE, 'Too busy');
  server.rehearsal.refuse(CERTIFICATE, 'Too busy');
  await phone.tap(/^Work at Height/);
  await phone.expectToast('Too busy');
  await phone.tick('Scaffold > 2 Frames');
  await phone.tap(/^Work at Height/);

  await phone.tap(/^Work at Height/);
  await phone.expectText('Tower & Scaffold Certificate');
  await phone.tap('Ok');
  await expect(phone.field('Scaffold > 2 Frames')).not.toBeChecked();
  await expect(phone.field('Scaffold > 2 Frames')).toBeDisabled();
  await expect(phone.field('Tower (')).toBeDisabled();
  await phone.expectText('No team member has this certificate');
  await phone.tap(/^Work at Height/);
  await phone.tap(/^Work at Height/);
  await phone.tick('Cable Gantry');
  // Two refused checks and two answered ones make four. Opening the category once more must not
  // add a fifth, because an answered check is kept.
  expect(received(server, CERTIFICATE)).toHaveLength(4);
});

test('unticks work without a certified member only after saying so, and keeps it if the check fails', async ({
  phone,
  server,
}) => {
  draft.permit_forms.permit_form_team_members!.field_team_members = [];
  draft.permit_forms.permit_form_work_type_high_risk = {
    form_segment_work_at_height: { scaffold_two_plus_frame_selected: true },
    form_segment_machinery: { mobile_crane_selected: true },
  };
  // Both boxes can sit in folded categories, where getByRole finds them only with includeHidden.
  // Locators are evaluated at use, so they can be made before the page is open and outlive the
  // reload.
  const [scaffold, crane] = ['Scaffold > 2 Frames', 'Mobile Crane'].map((name) =>
    phone.page.getByRole('checkbox', { name, includeHidden: true }),
  );
  for (let request = 0; request < 3; request++) server.rehearsal.answer(CERTIFICATE, null);
  await phone.open(`hrpermit/work?permitId=${draft._id}`);
  await phone.expectToast("Couldn't check the team's certificates");
  await expect(scaffold).toBeChecked();
  await expect(crane).toBeChecked();
  // All three empty answers have to be used up before the reload. One left over would make a later
  // check fail as well, and its question would never appear.
  await expect.poll(() => received(server, CERTIFICATE).length).toBe(3);

  // Both categories have a question at the same time. They are shown one after the other, in the order of the responses.
  const question = phone.page.getByText('Tower & Scaffold Certificate', { exact: true });
  // Holds back the crane's check until the scaffold question is on screen. Without this the
  // responses could arrive in either order, and the steps below would meet the wrong question
  // first.
  await phone.page.route(/MOBILECRANE/, async (route) => {
    await question.waitFor();
    await route.continue();
  });
  const craneChecked = phone.page.waitForResponse(/MOBILECRANE/);
  await phone.page.reload();
  await expect(question).toBeVisible();
  await craneChecked;
  // The crane's answer has arrived, but its question is still waiting behind the other one. The
  // tick may go only after the user has confirmed that question.
  await expect(crane).toBeChecked();
  await phone.tap('Ok');
  await phone.expectText('No Mobile Crane Operator was found.');
  await expect(scaffold).not.toBeChecked();
  await expect(crane).toBeChecked();
  await phone.tap('Ok');
  await expect(crane).not.toBeChecked();
});
