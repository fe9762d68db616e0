/*
 * Takes photos and files through a simulated Android phone and iPhone, and checks what the client
 * makes of them. The tests act through `NativePhone`, which plays the user as well as the native
 * side, and then read the demo server's `world` or the phone's simulated files for the result. A
 * camera's photo has 3 MB and is stored sideways with an EXIF rotation, so size and colours reveal
 * whether a picture was reduced and turned upright. What the server should offer has to be
 * prepared before the client asks for it.
 */
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { expect, received, test } from './journey.ts';
import { type NativePhone, rotatedPhoto } from './native-phone.ts';
import { addPerson, describeSite, enterOffline } from './offline.ts';

const MB = 1024 * 1024;
const TRENCH = 'Trench sides are supported or battered back';

/** A picture's size, and the main colours of its upper and lower half, as users see it. */
const seen = ({ page }: NativePhone, picture: Buffer) =>
  page.evaluate(async (picture) => {
    // A `Buffer` can't go into the page as it is, so the picture travels as base64 text and
    // becomes bytes again here.
    const bytes = Uint8Array.from(atob(picture), (byte) => byte.charCodeAt(0));
    // `none` ignores an EXIF rotation, so the stored pixels themselves have to be upright.
    const bitmap = await createImageBitmap(new Blob([bytes]), { imageOrientation: 'none' });
    const pen = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
    pen.drawImage(bitmap, 0, 0);
    const colour = (y: number) => {
      const [red, green, blue] = pen.getImageData(bitmap.width / 2, y, 1, 1).data;
      // The strongest channel gives the name. Exact values wouldn't do: JPEG changes them
      // slightly, and CSS `green` is 0, 128, 0 anyway.
      return Object.entries({ red, green, blue }).sort(([, one], [, other]) => other - one)[0][0];
    };
    return `${bitmap.width} x ${bitmap.height}, ${colour(9)} above ${colour(bitmap.height - 9)}`;
  }, picture.toString('base64'));

const latest = ({ world }: PermitServer) => [...world.files.values()].at(-1)!;

/** For each photo in one of the client's folders, whether it has the size of a camera's original. */
const originals = ({ files }: NativePhone, folder: string) =>
  [...files.content]
    .filter(([path]) => path.startsWith(files.folders[folder]) && !path.includes('/records/'))
    .map(([, { length }]) => length > MB);

for (const platform of ['android', 'ios'] as const) {
  test.describe(platform, () => {
    test.describe.configure({ timeout: 120_000 });

    test('checks a small, upright photo of the face, and deletes the original', async ({
      nativePhone,
      server,
    }) => {
      const phone = await nativePhone(platform);
      await phone.signInAs('aminah', 'Entry Supervisor');
      await phone.expectPath('/tabs/es-landing');
      const [face] = received(server, 'POST face-recognition/validate-face')[0].parts!;
      expect(face).toMatchObject({ fileName: 'name.jpg', type: 'image/jpg' });
      // The camera's picture has 1600 x 1200 pixels, red on the left. Rotated clockwise it is 1200
      // x 1600 with red on top, and a quarter of that is 300 x 400.
      expect(await seen(phone, latest(server).bytes)).toBe('300 x 400, red above blue');
      expect(originals(phone, 'CACHE')).not.toContain(true);
    });

    test('opens the announced address to update an outdated client', async ({ nativePhone, server }) => {
      const url = `${server.address}/zuvo-1.0.1`;
      server.world.release = { version: '1.0.1', url };
      const phone = await nativePhone(platform);
      await phone.open();
      await phone.tap('Update');
      await expect.poll(() => phone.opened).toEqual([url]);
    });

    test('adds evidence from all sources, also after the phone has ended the client', async ({
      nativePhone,
      server,
    }) => {
      const { number } = complianceChecklist(server.world, 'described');
      const phone = await nativePhone(platform);
      // A locator is looked up anew at each use, so this one still works after `dropPage` has
      // reloaded the client.
      const photos = phone.segment('2 Excavation').getByRole('button', { name: /^See photo/ });
      await phone.signInToCompliance('zainab', 'Quality Assessment');
      await phone.openPermit(number);
      await phone.unfold('2 Excavation');
      await phone.answer(TRENCH, 'NC');

      await phone.addEvidence('2 Excavation', 'Camera');
      await phone.closeCamera();
      // Closing the camera rejects the native call. For the client that is a choice of the user,
      // not an error to report.
      await expect(phone.page.locator('ion-toast')).toHaveCount(0);
      for (const source of ['Camera', 'Gallery', 'Document']) {
        await phone.addEvidence('2 Excavation', source);
        await phone.dropPage();
        // The whole client is loaded again.
        const excavation = phone.segment('2 Excavation');
        await expect(excavation).toContainText('1 of 4 answered', { timeout: 30_000 });
      }

      // An iPhone can draw a HEIC. The browser in this test can't, so the file is a JPEG with that extension.
      for (const [place, up] of ['green', 'red'].entries()) {
        const buffer = await rotatedPhoto(phone.page, up);
        const picture = {
          name: `IMG_00${place}.${platform === 'ios' ? 'HEIC' : 'jpg'}`,
          mimeType: '',
          buffer,
        };
        await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Gallery'), picture);
        // `latest` doesn't wait, so the new photo must be on the page first. The count starts at
        // 1: the three photos from the restarts above aren't in it.
        await expect(photos).toHaveCount(place + 1);
        expect(latest(server)).toMatchObject({ name: 'name.jpg' });
        expect(await seen(phone, latest(server).bytes)).toBe(`300 x 400, ${up} above blue`);
      }
      const strange = { name: 'IMG_7.heic', mimeType: 'image/heic', buffer: Buffer.from('ftypheic') };
      await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Gallery'), strange);
      await phone.expectToast('File format not supported');
      // Upright, the photo is 1200 x 1600; the limit of 1000 makes it 750 x 1000. With this JPEG
      // beside it, the same undecodable HEIC is accepted.
      const thumbnail = await phone.resize(await rotatedPhoto(phone.page, 'green'), 1000);
      await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Gallery'), { ...strange, thumbnail });
      await expect(photos).toHaveCount(3);
      expect(await seen(phone, latest(server).bytes)).toBe('300 x 400, green above blue');

      // The name ends with a date, not with an extension.
      const plan = {
        name: 'Plan 28.12.2026',
        mimeType: 'application/pdf',
        buffer: Buffer.from('%PDF-1.4'),
      };
      await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Document'), plan);
      await expect(photos).toHaveCount(4);
      // The name alone would give the extension `2026`. The document's bytes arrive unchanged,
      // unlike a photo's.
      expect(latest(server)).toMatchObject({ name: 'name.pdf', type: 'application/pdf', bytes: plan.buffer });
      const left = [...phone.files.content.keys()].filter((path) => /\/cache/i.test(path));
      for (const path of left) expect(path).toMatch(/\/photo-\d+\.jpg$/);
    });

    test('stores a reduced copy of a photo that was taken without a network', async ({
      nativePhone,
      server,
    }) => {
      const phone = await nativePhone(platform);
      await enterOffline(phone, server, 'High Risk');
      await phone.tap('New Permit');
      await phone.tap('PTW High Risk');
      await describeSite(phone);
      await addPerson(phone, 'Noraini', 'the Permit Issuer');
      const face = phone.button('See photo: Photo of the Permit Issuer').getByRole('presentation');
      await expect(face).toHaveJSProperty('naturalHeight', 400);
      const folder = platform === 'ios' ? 'LIBRARY_NO_CLOUD' : 'DATA';
      // Exactly one photo may be there, and it must not exceed 1 MB: an original kept beside it
      // would give a second entry, `true`.
      expect(originals(phone, folder)).toEqual([false]);
    });
  });
}
