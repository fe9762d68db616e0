/*
 * Plays a user who takes, replaces and removes photos, attaches documents and has faces checked,
 * and compares what the screen shows with what the demo server has received. The `phone` carries
 * out the steps, while `server.rehearsal` holds back or refuses a response; it must be set before
 * the step that causes the request. `received` then returns the requests to one method and path,
 * so that a test can also prove that nothing was sent. The `sendings` table is turned into one
 * test per row, which pins down the exact form fields of each upload.
 */
import { expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

test.use({ client: 'workbench' });

/**
 * The picture inside a photo's button. A locator searches anew at each use, so the same call finds
 * the new picture after a retake. A string name must match exactly: "See photo: X" doesn't find
 * "See photo 3: X".
 */
const shown = (phone: Phone, name: string) => phone.button(name).locator('img');

test('shows an uploaded photo; replaces it only once the new one is uploaded', async ({ phone, server }) => {
  await phone.open('photos');
  await phone.photograph('Team Photo');
  // An image that failed to load has a natural width of 0, so this proves more than the presence
  // of an `img`.
  await expect(shown(phone, 'See photo: Team Photo')).toHaveJSProperty('naturalWidth', 400);
  const first = await shown(phone, 'See photo: Team Photo').getAttribute('src');

  // Held only now, because `photograph` has waited for the first upload to end. Held any earlier,
  // that one would hang as well.
  const release = server.rehearsal.hold('POST attachment');
  await phone.tap('See photo: Team Photo');
  await phone.tap('Retake');
  await phone.takePhoto();
  await phone.expectText('Uploading...');
  await expect(phone.button('Submit')).toBeDisabled();
  await expect(shown(phone, 'See photo: Team Photo')).toHaveAttribute('src', first!);
  // While the new photo is still on its way, the old one is the only stored copy. If it were
  // deleted now, a failed upload would leave the user with none.
  expect(received(server, 'DELETE attachment/by-url')).toHaveLength(0);

  release();
  await expect(shown(phone, 'See photo: Team Photo')).not.toHaveAttribute('src', first!);
  await expect(phone.button('Submit')).toBeEnabled();
  await phone.tap('Submit');
  // The request may arrive some time after the tap. Until then the list is empty, and `?.` gives
  // `undefined`, so the poll goes on instead of throwing.
  await expect.poll(() => received(server, 'DELETE attachment/by-url')[0]?.body).toEqual({ url: first });

  await phone.tap('See photo: Team Photo');
  await phone.tap('Remove');
  await expect(phone.button('Take photo: Team Photo')).toBeVisible();
});

test('enlarges a photo by tap and keyboard, with the buttons in sight', async ({ phone }) => {
  await phone.open('photos');
  await phone.tap('See photo: Fire Extinguisher');
  const photo = phone.page.locator('app-photo-viewer img');
  const width = async () => (await photo.boundingBox())!.width;
  // Read before the tap, as both later checks compare with it: more than double once enlarged, and
  // exactly this width again after the key.
  const before = await width();
  await photo.click();
  await expect.poll(width).toBeGreaterThan(2 * before);
  await expect(phone.button('OK')).toBeInViewport({ ratio: 1 });
  // The key goes to the element that has the focus, so it has to follow the click on the photo,
  // with no other control used in between.
  await phone.page.keyboard.press('Enter');
  await expect.poll(width).toBe(before);
});

// Each test starts with the camera open for a retake and ends that attempt in its own way. The
// shared `afterEach` then expects the same result: the old photo with its old grade, and a form
// that can still be submitted.
test.describe("keeps a photo that can't be replaced, and says why", () => {
  test.beforeEach(async ({ phone }) => {
    await phone.open('photos');
    await phone.tap('See photo: Fire Extinguisher');
    await phone.tap('Retake');
  });

  test.afterEach(async ({ phone }) => {
    await phone.expectText('Almost - fire extinguisher');
    await expect(shown(phone, 'See photo: Fire Extinguisher')).toHaveAttribute('src', /^data:/);
    await expect(phone.button('Submit')).toBeEnabled();
  });

  test('a closed camera', async ({ phone, server }) => {
    await phone.closeCamera();
    await expect(phone.page.locator('ion-toast')).toHaveCount(0);
    expect(received(server, 'POST attachment/permit')).toHaveLength(0);
  });

  test('a refused upload', async ({ phone, server }) => {
    // Has to come before the photo, because accepting the photo starts the upload.
    server.rehearsal.refuse('POST attachment/permit', 'The photo store is full');
    await phone.takePhoto();
    await phone.expectToast('The photo store is full');
  });

  test('a file that is too large for the server', async ({ phone, page }) => {
    // Answered within the browser, so the request never reaches the demo server. The body is HTML
    // instead of the server's usual response, which leaves the status 413 to tell the client what
    // went wrong.
    await page.route('**/attachment/permit', (request) =>
      request.fulfill({ status: 413, body: '<h1>Too large</h1>' }),
    );
    await phone.takePhoto();
    // `expectToast` dismisses the toast, so the text found in the slot afterwards is a second,
    // lasting message.
    await phone.expectToast('This is too large for the server');
    await expect(phone.page.locator('app-photo-slot', { hasText: 'Fire Extinguisher' })).toContainText(
      'too large',
    );
  });
});

test('accepts an upload response after a minute; submitting waits for it', async ({ phone, server }) => {
  await phone.open('photos');
  const release = server.rehearsal.hold('POST attachment/permit');
  await phone.tap('Take photo: Traffic Control');
  await phone.takePhoto();
  // The response is still held, so this picture comes from the phone itself. It is number 3
  // because the slot starts with two photos.
  await expect(shown(phone, 'See photo 3: Traffic Control')).toHaveJSProperty('naturalWidth', 400);
  await phone.expectText('Uploading: Traffic Control');
  // Moves the page's clock and fires the timers that are due, so a time limit of up to a minute in
  // the client would strike here without a real wait.
  await phone.page.clock.fastForward(60_000);
  // The photo has no grade yet.
  await phone.expectText('Probably - traffic cone');
  await expect(phone.button('Submit')).toBeDisabled();
  release();
  await phone.expectText('Recognised - traffic cone');
  await expect(phone.button('Submit')).toBeEnabled();
  // A single request shows that the client hasn't sent the photo again during the long wait.
  expect(received(server, 'POST attachment/permit')).toHaveLength(1);
});

// The limit is 1024 * 1024 = 1,048,576 bytes and is itself allowed: one byte more is refused, and
// so is a file of 0 bytes. Both refusals come from the client, before anything is sent.
test('accepts files of up to 1 MB, but no empty ones', async ({ phone, server }) => {
  await phone.open('photos');
  const choose = (bytes: number) =>
    phone.chooseFile(() => phone.tap('Take photo: Documents'), {
      name: 'Plan.PDF',
      mimeType: 'application/pdf',
      buffer: Buffer.alloc(bytes),
    });
  await choose(1024 * 1024 + 1);
  await phone.expectToast('File exceeds 1 MB');
  await choose(0);
  await phone.expectToast("This file can't be read. Take the photo again, or choose another file.");
  expect(received(server, 'POST attachment')).toHaveLength(0);

  await choose(1024 * 1024);
  await expect(phone.button('See photo 2: Documents')).toBeVisible();
  // The user's own file name isn't sent: "Plan.PDF" arrives as "name.pdf", with the extension in
  // lower case.
  const file = { part: 'myFile', fileName: 'name.pdf', type: 'application/pdf', size: 1024 * 1024 };
  expect(received(server, 'POST attachment')[0].parts).toEqual([file, { part: 'type', text: 'PERMIT' }]);

  // The document opens in the system's browser, and the client stays open.
  await phone.page.evaluate(() => void (window.open = (address) => ((document.title = `${address}`), null)));
  await phone.tap('See photo 2: Documents');
  await phone.tap('Open document');
  // The replaced `window.open` has written the address into the title, where the test can read it
  // without a second window.
  await expect(phone.page).toHaveTitle(/\/api\/files\/.+\.pdf$/);
});

test('shows the best grade of an object that the server found several times', async ({ phone }) => {
  await phone.open('photos');
  await phone.expectText('Almost - fire extinguisher');
  // Checked only after the better grade has appeared. On a page that is still loading, a count of
  // 0 would prove nothing.
  await expect(phone.page.getByText('Unrecognised - fire extinguisher')).toHaveCount(0);
});

// The slot takes three photos: with the third, its "Take photo" button disappears. Photos are
// removed from the last one down, so the remaining numbers stay valid, and the grades go from
// "Recognised" to "Probably" to "Unrecognised".
test('shows as many photos as allowed, each with its grade', async ({ phone }) => {
  await phone.open('photos');
  await phone.expectText('Probably - traffic cone');
  await phone.photograph('Traffic Control');
  await phone.expectText('Recognised - traffic cone');
  await expect(phone.button('Take photo: Traffic Control')).toHaveCount(0);
  await phone.tap('See photo 3: Traffic Control');
  await phone.tap('Remove');
  await phone.expectText('Probably - traffic cone');
  await phone.tap('See photo 2: Traffic Control');
  await phone.tap('Remove');
  await phone.expectText('Unrecognised - traffic cone');
  await expect(phone.button('Take photo: Traffic Control')).toBeVisible();
});

/**
 * The expected file part of a form. The size depends on how the picture is encoded, so any number
 * will do.
 */
const photo = (part: string, fileName = 'name.jpeg') => ({
  part,
  fileName,
  type: 'image/jpeg',
  size: expect.any(Number),
});
const text = (part: string, text: string) => ({ part, text });

interface Sending {
  /** The workbench's page that has this button. */
  from: string;
  call: string;
  /**
   * Compared as a list, so the order of the fields counts too: "Ladder" sends its type before the
   * photo, "Team Photo" after it.
   */
  parts: object[];
  /** The header that the server expects beside the form's own type. */
  enctype?: boolean;
}

/**
 * The key is the name of the button to tap, and also goes into the title of the test.
 */
const sendings: Record<string, Sending> = {
  'Take photo: Team Photo': {
    from: 'photos',
    call: 'POST attachment',
    parts: [photo('myFile'), text('type', 'permit')],
  },
  'Take photo: Traffic Control': {
    from: 'photos',
    call: 'POST attachment/permit',
    parts: [photo('myFile'), text('type', 'PERMIT'), text('objects', 'traffic_cone')],
  },
  'Take photo: Ladder': {
    from: 'photos',
    call: 'POST attachment',
    parts: [text('type', 'appoint'), photo('myFile', 'person-aminah.jpg')],
    enctype: true,
  },
  'Take photo: Safety Helmet': {
    from: 'photos',
    call: 'POST attachment/permit',
    parts: [
      text('modelname', '_model_'),
      text('type', 'PERMIT'),
      text('objects', 'safety_helmet'),
      photo('myFile', 'person-aminah.jpg'),
    ],
    enctype: true,
  },
  'Chosen person': {
    from: 'faces',
    call: 'POST face-recognition/validate-face',
    parts: [photo('face_to_recognize'), text('user_id', 'person-kumar'), text('username', '')],
  },
  'New password': {
    from: 'faces',
    call: 'POST face-recognition/validate-face-public',
    parts: [photo('face_to_recognize'), text('username', 'ali')],
  },
  Supervisor: {
    from: 'faces',
    call: 'POST face-recognition/validate-face',
    parts: [photo('face_to_recognize', 'person-mei.jpg'), text('user_id', 'person-mei')],
    enctype: true,
  },
};
// A row without `enctype` gets `false`, which makes its test insist that the header is absent.
for (const [name, { from, call, parts, enctype = false }] of Object.entries(sendings)) {
  test(`"${name}" sends the right form fields`, async ({ phone, server }) => {
    await phone.open(from);
    await phone.tap(name);
    await phone.takePhoto();
    await expect.poll(() => received(server, call).length).toBe(1);
    const [request] = received(server, call);
    expect(request.parts).toEqual(parts);
    expect('enctype' in request.headers).toBe(enctype);
  });
}

test('sends the face as text at the high-risk sign-in', async ({ phone, server }) => {
  await phone.open('faces');
  await phone.tap('High-risk sign-in');
  await phone.takePhoto();
  // The pattern is anchored at the start, so a text with a `data:` prefix would fail.
  await expectRequest(server, 'POST face-recognition/validate-face', {
    user_id: 'person-aminah',
    face_to_recognize_base64: expect.stringMatching(/^\/9j\//),
  });
});

test("signs the user's parts with the sign-in photo until the sign-out", async ({ phone, server }) => {
  await phone.open('faces');
  await phone.tap('Sign-in');
  await phone.takePhoto();
  await phone.expectText(/Signed by: http/);
  expect(received(server, 'POST face-recognition/validate-face')[0].body).toEqual({
    user_id: 'person-aminah',
    username: '',
  });
  await phone.tap('Sign out');
  await phone.expectText('Signed by: nobody');

  // Refused only after the first sign-in, which needs this upload to succeed. The second shows
  // that a recognised face isn't enough: unless the photo is stored, nobody is signed in.
  server.rehearsal.refuse('POST attachment', 'Disk full');
  await phone.tap('Sign-in');
  await phone.takePhoto();
  await phone.expectToast('Disk full');
  await phone.expectText('Signed by: nobody');
});

test('accepts a face only if the server has recognised it', async ({ phone, server }) => {
  await phone.open('faces');
  await phone.tap('Sign-in');
  await phone.closeCamera();
  await phone.expectToast('No photo taken');

  server.world.knowsFaces = false;
  await phone.tap('Sign-in');
  await phone.takePhoto();
  await phone.expectToast('Authentication failed: Face recognition failed');

  // With status 200 the refusal looks like a success at the HTTP level, so the client has to find
  // it in the response itself.
  server.rehearsal.refuse('POST face-recognition/validate-face', 'No face', { httpStatus: 200 });
  await phone.tap('High-risk sign-in');
  await phone.takePhoto();
  await phone.expectToast('Authentication Failed. Please try again...');
  await phone.expectText('Signed by: nobody');
});

test('without face recognition, adds people unchecked, but changes no password', async ({ phone }) => {
  await phone.open('faces-unchecked');
  await phone.tap('Chosen person');
  await phone.expectText(/Signed by: .*face-placeholder/);
  await phone.tap('New password');
  await phone.expectToast('Face recognition is switched off');
  // Comes after the toast, when the tap has been dealt with, and so shows that the client refused
  // without opening the camera.
  await expect(phone.page.locator('pwa-camera')).toHaveCount(0);
});
