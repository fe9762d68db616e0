/*
 * Checks what a permit's page shows when its content is incomplete, doubtful or changing. The
 * tests alter the server's permit object directly, before the page is opened or while the phone is
 * put away, and refuse single requests to leave gaps. Warnings have to show before a section is
 * opened, and a failed part mustn't hide the others. What is on the screen is also compared with
 * the number of requests, to see that a retry loads no more than it needs.
 */
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { recognised } from '../permit-server/demo/confined-space-forms.ts';
import { decideAsUsual } from '../permit-server/demo/replay.ts';
import { expect, received, test } from './journey.ts';

const MISSING = 'Loading Timeout. Permit data not fully loaded.';

test('shows what is wrong with a permit before a section is opened; opens photos large', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'submitted', { highVoltage: 'not safe' });
  const work = permit.permit_forms.permit_form_work_type_high_risk!;
  // Prepares two different troubles for the extinguisher: an address at which there is no photo,
  // and a recognition result with a grade that the app doesn't know.
  Object.assign(work.form_segment_hot_work as object, {
    hot_work_tools_image_url: '',
    portable_fire_extinguisher_image_url: `${server.address}/gone.png`,
    portable_fire_extinguisher_image_recognition: recognised('fire_extinguisher', 'Doubtful'),
  });
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.open(`modalpopup?permitId=${permit._id}`);

  const category = phone.button(/^High Risk Work Category/);
  await expect(category).toContainText('Hot Work Tools: No photo');
  // The summary turns the unknown grade into "Unrecognised", while the opened section shows the
  // grade as received.
  await expect(category).toContainText('Portable Fire Extinguisher: Unrecognised');
  await expect(phone.button(/^High Voltage/)).toContainText('Minimum safety criteria is not fulfilled');

  await category.click();
  // In high-risk work, an unknown grade counts as not recognised.
  await expect(page.getByText('Doubtful - fire extinguisher')).toHaveCSS('color', 'rgb(163, 22, 43)');
  await phone.tap('See photo: Tower (Working Perimeter)');
  const photo = page.getByRole('img', { name: 'Tower Working Perimeter' });
  // A browser also calls an image complete when loading it has failed. The width checked next
  // tells the two apart, but only once loading has ended, hence this order.
  await expect(photo).toHaveJSProperty('complete', true);
  // The photo's address is from before the image host moved.
  expect(await photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  await phone.tap('OK');
  await phone.tap('See photo: Portable Fire Extinguisher');
  await phone.expectText('The photo could not be loaded');
  await phone.tap('OK');
  await phone.tap('Back');
  await phone.expectPath('/requester');

  // Once the work may start, dangers stand above everything else.
  decideAsUsual(server.world, permit, 'approved');
  // Opened again after the approval. The danger that stood on a section before is now expected in
  // an alert.
  await phone.open(`modalpopup?permitId=${permit._id}`);
  await expect(page.getByRole('alert')).toContainText('Minimum safety criteria is not fulfilled');
});

test('shows the rest of a permit if one response is missing', async ({ phone, page, server }) => {
  const permit = highRiskPermit(server.world, 'terminated');
  const [jamal] = permit.permit_forms.permit_form_team_members!.field_team_members!;
  // The permit's own copy of the name gets an addition in brackets. That makes it visible whether
  // a name comes from this copy or from the member's account.
  Object.assign(jamal, { name: 'Jamal bin Idris (Kavrena)', id: '804101-14-5004' });
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  server.rehearsal.refuse('GET users/person-jamal', 'Too busy');
  server.rehearsal.refuse('GET divisions/division-projects', 'Too busy');
  await phone.open(`modalpopup?permitId=${permit._id}`);
  // Two requests fail, but the user gets one message, not one for each.
  await expect(page.locator('ion-toast')).toHaveCount(1);
  await phone.expectToast(MISSING);

  await phone.tap(/^Supervisor & Team Members/);
  await phone.expectText('Ismail bin Yaakob');
  await phone.expectText('Jamal Bin Idris (kavrena)');
  await expect(phone.button('See photo: Member 1')).toBeVisible();
  await phone.tap(/^Personal Protective Equipment/);
  await phone.expectText('Recognised - safety helmet');

  await phone.tap('Not loaded. Try again');
  // The exact match excludes the name with the addition, so the account must have been loaded by
  // the retry.
  await expect(page.getByText('Jamal Bin Idris', { exact: true })).toBeVisible();
  await expect(page.getByText(MISSING)).toHaveCount(0);
  // The permit had arrived the first time. A count of 2 would mean that the retry had loaded
  // everything again.
  expect(received(server, `GET permit/${permit._id}`)).toHaveLength(1);

  // A missing account doesn't count as a failed request: a retry wouldn't help.
  server.rehearsal.refuse('GET users/person-jamal', 'Not found', { httpStatus: 404 });
  await page.reload();
  await phone.tap(/^Permit Issuer/);
  // Waits for the section's content, since the check for a missing message would pass on a page
  // that is still loading.
  await phone.expectText('Zone');
  await expect(page.getByText(MISSING)).toHaveCount(0);
});

test('adds a new member below those that the screen already shows', async ({ phone, page, server }) => {
  const permit = highRiskPermit(server.world, 'submitted');
  const team = permit.permit_forms.permit_form_team_members!;
  const [jamal] = team.field_team_members!;
  // Copies of Jamal's entry that differ in the ID alone, so the names on the screen have to come
  // from the accounts.
  const [kumar, devi] = ['person-kumar', 'person-devi'].map((id) => ({ ...jamal, team_member_id: id }));
  team.field_team_members = [kumar, jamal];
  await phone.signInAs('noraini', 'Permit Issuer', 'landing-hr');
  await phone.openPermit(permit.number);
  await phone.tap(/^Supervisor & Team Members/);
  const record = page.locator('app-high-risk-record');
  // Both names have to be on the screen before the phone is put away. The order to be kept is the
  // one that the user has already seen.
  for (const name of ['Kumar', 'Jamal']) await expect(record).toContainText(name);
  await phone.putAway();
  // Devi is put between the other two, yet has to appear below both. Taking over the server's
  // order would move Jamal while somebody is reading or about to tap.
  team.field_team_members = [kumar, devi, jamal];
  await phone.takeOut();
  // The server may have reversed both lists.
  await expect(record).toContainText(/(Kumar.*Jamal|Jamal.*Kumar).*Devi/s);
});
