/*
 * Fills in the form for safe distances to power lines on a drafted high-risk permit, and checks
 * both the screen and the request that saves it. The form ends in one of two ways, distances that
 * are safe or measures because none is, and the saved body fills one part and leaves the other
 * empty. Each test starts from a fresh draft in the server's world and opens the form by the
 * draft's id. The last tests cover leaving, deleting and offering the draft.
 */
import { highRiskPermit } from '../permit-server/demo/permits.ts';
import type { Permit } from '../permit-server/permits/permit.ts';
import { aPhoto, expect, expectRequest, received, test } from './journey.ts';

const SAVE = 'POST permit/update-safe-distance-form';
const LETTER = 'Approval letter from TNB/SESB/SESCO';

/**
 * This is the very object the server's world holds, not a copy. The tests can thus read from it
 * what was saved, and look for it in the list of permits.
 */
let draft: Permit;

test.beforeEach(async ({ phone, server }) => {
  draft = highRiskPermit(server.world, 'drafted', { highVoltage: 'safe' });
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.open(`hrhvmenu?permitId=${draft._id}`);
});

test('saves the safe distances that apply, and retries after a failure', async ({ phone, server }) => {
  const next = phone.button('Next');
  await phone.tap(/^Non-Insulated/);
  await phone.tick('High voltage 11KV and above');
  await phone.tick('Infra KQ');
  await phone.tick('Iron Pole');
  // This is a danger, and not only something that is missing.
  await expect(phone.button(/^No distance is safe here/)).toHaveCSS('color', 'rgb(163, 22, 43)');
  await expect(phone.field('Horizontal')).toBeDisabled();

  // The lower voltage makes distances available again. The attempt to switch to another type is
  // then cancelled, which must leave the ticked distance alone.
  await phone.tick('Low voltage 415V');
  await phone.tick('Horizontal 2.134 meter');
  await phone.tap(/^Insulated Overhead/);
  await phone.tap('Cancel');
  await expect(phone.field('Horizontal 2.134 meter')).toBeChecked();

  await phone.tick('Cable KQ');
  await phone.tick('Overhead Copper Cable');
  await phone.tick('Vertical 2.743 meter');
  // The vertical distance alone isn't enough. The horizontal one was ticked under "Infra KQ" and
  // has to be ticked again for "Cable KQ".
  await expect(next).toBeDisabled();
  await phone.tick('Horizontal 2.134 meter');

  // The refusal comes with HTTP status 200, so the app has to read the response itself to notice
  // that nothing was saved.
  server.rehearsal.refuse(SAVE, 'The draft is locked', { httpStatus: 200 });
  await phone.tap('Next');
  await phone.expectToast('The draft is locked');

  // The page is closed before the response arrives.
  const release = server.rehearsal.hold(SAVE);
  await phone.tap('Next');
  // The refused request is the first and the held one the second. Waiting for it makes sure that
  // it has left before the page is closed.
  await expect.poll(() => received(server, SAVE).length).toBe(2);
  await phone.open('version');
  release();
  const stored = () => JSON.stringify(draft.permit_forms.permit_form_safety_distance);
  // The server stores the form some time after release(), so the draft is polled.
  await expect.poll(stored).toContain('Overhead Copper Cable');
  await phone.open(`hrhvmenu?permitId=${draft._id}`);
  await expect(phone.field('Vertical 2.743 meter')).toBeChecked();
  await phone.tap('Next');
  await phone.expectPath(`/hrpermit/project?permitId=${draft._id}`);

  const vertical = { installationType: 'Vertical', distance: 2.743, unit: 'meter', type: 'Vertical' };
  const horizontal = { installationType: 'Horizontal', distance: 2.134, unit: 'meter', type: 'Horizontal' };
  await expectRequest(server, SAVE, {
    _id: draft._id,
    permit_forms: {
      permit_form_safety_distance: {
        safe: {
          infrastructure_type: 'Non-insulated Overhead Cable & Electric Cable',
          voltage_level: 'Low voltage 415V',
          infra_category: 'Cable KQ',
          cable_installation_type: 'Overhead Copper Cable',
          distance_list: [vertical, horizontal],
        },
        not_safe: {},
      },
    },
  });
});

test('records measures if no distance is safe, and keeps them when the page is dropped', async ({
  phone,
  server,
}) => {
  const declaration = phone.field('The minimum distance above is not met');
  await phone.tap(/^Insulated \(Direct/);
  // A question comes between the click and the tick: the box is checked once "Confirm" has been
  // tapped.
  await declaration.click();
  await phone.tap('Confirm');
  await expect(declaration).toBeChecked();
  await phone.tap(/^Insulated \(Direct/);
  await phone.expectToast('Please uncheck "Not Safe" declaration box');

  const supervision = phone.page.getByRole('group', { name: 'Supervision by' });
  // The spaces around the number must be gone in the saved form. A staff identity without a
  // contact number doesn't count as a measure yet, hence the message.
  await supervision.getByLabel('Authorize Staff Identity').fill(' TNB-17 ');
  await phone.expectText('Add the letter, a staff member or another document');
  // Typed key by key, so the field can tidy up as it goes: "+60" becomes "0", and spaces and
  // hyphens vanish, which leaves 0123456789.
  await supervision.getByLabel('Contact Number').pressSequentially('+60 12-345 6789');

  await phone.tap(`Use Camera: ${LETTER}`);
  await expect(phone.page.locator('pwa-camera')).toHaveCount(1);
  // Reloading with the camera open stands for a page that the phone drops meanwhile. The entries
  // must come back, and the photo can be taken again.
  await phone.page.reload();
  await expect(supervision.getByLabel('Contact Number')).toHaveValue('0123456789');
  await phone.tap(`Use Camera: ${LETTER}`);
  await phone.takePhoto();
  await expect(phone.button(`See photo: ${LETTER}`)).toBeVisible();

  // A long screenshot without a background.
  const picture = await phone.page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 4800 });
    return canvas.toDataURL().split(',')[1];
  });
  const page = { name: 'page.png', mimeType: 'image/png', buffer: Buffer.from(picture, 'base64') };
  await phone.chooseFile(() => phone.tap('Select Document: Others'), page);
  // The photo of a document keeps enough pixels to be read.
  const reduced = phone.button('See photo: Others').locator('img');
  // The width shrinks from 1080 to 657, a factor of about 0.61. In the same shape, the height of
  // 4800 becomes about 2920.
  await expect(reduced).toHaveJSProperty('naturalWidth', 657);
  const corner = await reduced.evaluate((photo: HTMLImageElement) => {
    // The canvas has one pixel and the photo is drawn unscaled, so only its top left corner is
    // read. Opaque white is expected; a transparent picture without a background put beneath it
    // would give zeros or turn black.
    const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
    pen.drawImage(photo, 0, 0);
    return [...pen.getImageData(0, 0, 1, 1).data];
  });
  expect(corner).toEqual([255, 255, 255, 255]);
  // The picture for "Others" was chosen last, so its upload is the last attachment.
  expect(received(server, 'POST attachment').at(-1)!.parts).toContainEqual({ part: 'type', text: 'PERMIT' });

  await phone.tap('Next');
  await phone.expectPath(`/hrpermit/project?permitId=${draft._id}`);
  await expectRequest(server, SAVE, {
    _id: draft._id,
    permit_forms: {
      permit_form_safety_distance: {
        safe: {},
        not_safe: {
          approval_letter: aPhoto,
          supervision: { staff_id: 'TNB-17', contact_number: '0123456789' },
          cable_shutdown: {},
          others: [aPhoto],
        },
      },
    },
  });
});

test('keeps the draft with "Exit", and deletes it with "Delete"', async ({ phone, server }) => {
  await phone.tap(/^Insulated Overhead/);
  await phone.tick('Cable KQ');
  await phone.tap('Exit');
  await phone.expectPath('/landing-hr');

  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.open(`hrhvmenu?permitId=${draft._id}`);
  // "Next" was never tapped, so "Exit" itself must have saved the choice.
  await expect(phone.field('Cable KQ')).toBeChecked();
  await phone.tap('Delete');
  await phone.tap('Ok');
  await phone.expectPath('/requester');
  // toContain() compares by identity, so this passes only when that very draft has left the list.
  await expect.poll(() => server.world.permits).not.toContain(draft);
});

test('offers a draft only in its own module', async ({ phone }) => {
  await phone.signInAs('yusof', 'Requestor', 'landing-hr');
  await phone.open(`hrhvmenu?permitId=${draft._id}`);
  await phone.expectText(draft.number);
  // The same user now works in another module. "New Permit" must lead straight to its first page
  // instead of to the high-risk draft.
  await phone.signInAs('yusof', 'Entry Supervisor');
  await phone.tap('New Permit');
  await phone.expectPath('/tabs/es-workitem');
});
