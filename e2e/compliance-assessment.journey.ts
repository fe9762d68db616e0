/*
 * Follows an assessment from the first answer to the saved record: evidence from several sources,
 * missing items, drafts, and switching between checklists. A test puts a checklist in a chosen
 * state into the server's world, works on it through the phone, and checks the screen, the
 * requests received or the stored record. Uploads and reads can be held or refused beforehand,
 * which makes the short states in between visible. Reloading the page or leaving for the home
 * screen separates what was saved from what was merely typed.
 */
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import { aPhoto, assessedSegments, expect, expectRequest, received, test } from './journey.ts';

const SAVE = 'PUT qaci/update-assessment-segment';
const UPLOAD = 'POST attachment';
/**
 * Serves both to find the item on the screen and as the key of its answer in the expected request.
 */
const TRENCH = 'Trench sides are supported or battered back';

test('adds evidence from the camera, the gallery and files, but nothing after a failure', async ({
  phone,
  server,
}) => {
  const { _id, number } = complianceChecklist(server.world, 'described');
  const excavation = phone.segment('2 Excavation');
  // A locator is looked up anew at each use, so the counts below are those of the moment.
  const photos = excavation.getByRole('button', { name: /^See photo/ });
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.unfold('2 Excavation');
  // An "NC" needs evidence, so the segment asks for a photo until one is added.
  await phone.answer(TRENCH, 'NC');
  await excavation.getByLabel('Remarks').fill('North side');

  await phone.addEvidence('2 Excavation', 'Camera');
  // The page is lost while evidence is being added. The answer and the remark haven't been saved
  // to the server yet and must come back all the same.
  await phone.dropPage();
  await expect(excavation).toContainText('1 of 4 answered');
  await expect(excavation.getByLabel('Remarks')).toHaveValue('North side');
  await phone.addEvidence('2 Excavation', 'Camera');
  // Closing the camera without a picture adds nothing, so the photo is still needed.
  await phone.closeCamera();
  await expect(excavation).toContainText('Photo needed');

  // Keeps the upload unanswered long enough to see that "Save" is disabled meanwhile. Otherwise an
  // assessment could be saved without a photo that is still on its way.
  const release = server.rehearsal.hold(UPLOAD);
  await phone.addEvidence('2 Excavation', 'Camera');
  await phone.takePhoto();
  await expect(phone.button('Save')).toBeDisabled();
  release();
  await expect(phone.button('Save')).toBeEnabled();
  await expect(photos).toHaveCount(1);

  const file = { name: 'Site.png', mimeType: 'image/png', buffer: server.world.files.get('face.png')!.bytes };
  await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Gallery'), file);
  await expect(photos).toHaveCount(2);

  const plan = { name: 'Plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') };
  // The refusal comes with HTTP status 200, so the phone can't go by the status alone to notice
  // that the file wasn't stored.
  server.rehearsal.refuse(UPLOAD, 'The store is full', { httpStatus: 200 });
  await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Document'), plan);
  await phone.expectToast('The store is full');
  await expect(photos).toHaveCount(2);
  // The same file again, now without a refusal, brings the count from 2 to 3; the failed attempt
  // has left nothing behind.
  await phone.chooseFile(() => phone.addEvidence('2 Excavation', 'Document'), plan);
  await expect(photos).toHaveCount(3);
  // The document is sent as "name.pdf", not under its own name "Plan.pdf". The size is that of the
  // text "%PDF-1.4", which has 8 characters.
  expect(received(server, UPLOAD).at(-1)!.parts).toEqual([
    { part: 'myFile', fileName: 'name.pdf', type: 'application/pdf', size: 8 },
    { part: 'type', text: 'PERMIT' },
  ]);

  // Counting starts at 0, so this is the picture from the gallery. The camera's photo and the
  // document remain, in this order, as the expected addresses below say.
  await photos.nth(1).click();
  await phone.tap('Remove');
  await expect(photos).toHaveCount(2);
  await phone.tap('Save');
  await phone.expectToast('Success');
  const image_urls = [aPhoto, expect.stringMatching(/\.pdf$/)];
  // Only the trench item was answered, and "NC" travels as "No". The remark and both addresses
  // belong to the Excavation segment.
  await expectRequest(server, SAVE, {
    _id,
    checklist_segment: {
      assessment: assessedSegments(
        server,
        'type-excavation',
        { [TRENCH]: 'No' },
        { Excavation: { remark: 'North side', image_urls } },
      ),
    },
  });
});

test('opens a recorded document, whose address the server has signed', async ({ phone, server }) => {
  const { number, qa } = complianceChecklist(server.world, 'returned');
  qa.assessment[1].image_urls = [`${server.address}/api/files/plan.pdf`];
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.unfold('2 Excavation');
  // The button is named "See photo" for a document too; only what it opens offers "Open document".
  await phone
    .segment('2 Excavation')
    .getByRole('button', { name: /^See photo/ })
    .click();
  await expect(phone.button('Open document')).toBeVisible();
});

test('keeps everything in reach with seven photos and large type', async ({ phone, server }) => {
  const { number, qa } = complianceChecklist(server.world, 'returned');
  // Repeats the address of the segment's first photo seven times, which relies on the returned
  // checklist having one there.
  qa.assessment[1].image_urls = Array<string>(7).fill(qa.assessment[1].image_urls![0]);
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.unfold('2 Excavation');
  const segment = phone.segment('2 Excavation');
  // The second style is added after the first and is just as important, so 130% wins in the second
  // round.
  for (const size of ['100%', '130%']) {
    await phone.page.addStyleTag({ content: `html { font-size: ${size} !important }` });
    const { x, width } = (await segment.boundingBox())!;
    for (const part of await segment.locator('label, .square').all()) {
      const box = (await part.boundingBox())!;
      // The right edge of each label and photo square must stay more than 15 pixels inside the
      // segment. For a segment at x = 10 that is 340 wide, it has to lie left of 335.
      expect(box.x + box.width).toBeLessThan(x + width - 15);
    }
  }
});

test('shows which of forty items are missing, also on the next day', async ({ phone, server }) => {
  const { number } = complianceChecklist(server.world, 'described', { type: 'type-site' });
  // The names of the segments and items come from the server's own checklist type, so the loop
  // below reaches each of them.
  const { segment } = server.world.checklistTypes.find(({ _id }) => _id === 'type-site')!;
  const footer = phone.page.locator('.footer');
  // One item of segment 7 and one of segment 8, both left out on purpose in the loop.
  const FORGOTTEN = ['Exits are free', 'A car is ready'];
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await expect(footer).toContainText('At least one item must be answered C or NC');

  // The answer adds text above the item. That must not move the item away from the user's finger.
  await phone.unfold('2 Excavation');
  const item = phone.page.getByRole('group', { name: TRENCH });
  const answer = item.getByText('NC', { exact: true });
  // A trial click scrolls to the label and waits until it can be clicked, but doesn't click. The
  // position measured next is therefore free of that scrolling.
  await answer.click({ trial: true });
  const before = (await item.boundingBox())!;
  // Playwright's own click would scroll while the button is held, because it has just moved.
  await answer.evaluate((label: HTMLElement) => label.click());
  await expect(phone.segment('2 Excavation')).toContainText('Photo needed');
  // Compares the item's distance from the top of the view before and after the answer; a shift of
  // less than 15 pixels in either direction is tolerated.
  expect(Math.abs((await item.boundingBox())!.y - before.y)).toBeLessThan(15);

  // Headings are numbered from 1, hence the place plus 1. The first two segments get "C" and the
  // others "N/A", so the trench item changes from "NC" to "C", and the photo is still asked for.
  for (const [place, { name, item }] of segment.entries()) {
    await phone.unfold(`${place + 1} ${name}`);
    for (const { name } of item) {
      if (!FORGOTTEN.includes(name)) await phone.answer(name, place < 2 ? 'C' : 'N/A');
    }
  }
  await expect(footer).toContainText('Photo needed: Excavation');
  await expect(phone.button('Submit')).toBeDisabled();
  await phone.addEvidence('2 Excavation', 'Camera');
  await phone.takePhoto();
  // Checked before the save and after reopening. Segments 7 and 8 each lack one answer, which
  // makes the 2 in the footer, while segment 9 shows that a deliberate "N/A" counts as answered.
  const expectForgotten = async () => {
    await expect(footer).toContainText('2 not answered');
    await expect(phone.segment('7 Fire')).toContainText('3 of 4 answered');
    await expect(phone.segment('8 Emergency')).toContainText('4 of 5 answered');
    await expect(phone.segment('9 Documents')).toContainText('6 of 6 answered');
  };
  await expectForgotten();
  await phone.tap('Save');
  await phone.expectToast('Success');
  await phone.open('tabs-cm/qa-cm-landing');
  await phone.openPermit(number);
  await expectForgotten();
});

test('keeps an unfinished assessment after a refusal, a dropped page and a night', async ({
  phone,
  server,
}) => {
  const checklist = complianceChecklist(server.world, 'described', { type: 'type-site' });
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(checklist.number);
  await phone.answer('Walkways are free', 'NC');
  // The refused submission must leave the answer on the phone, and the reload further down must
  // not lose it either.
  server.rehearsal.refuse('PUT qaci/submit-checklist-request', 'The verifier is on leave');
  await phone.tap('Submit');
  await phone.expectToast('The verifier is on leave');

  await phone.answer('Tools lie in one place', 'C');
  await phone.page.reload();
  await phone.expectText('2 of 3 answered');
  await phone.tap('Save');
  await phone.expectToast('Success');
  // Comes after the save, so it is lost on purpose. The count stays at 2 of 3, and the server's
  // third entry stays "N/A".
  await phone.answer('Waste is taken away each day', 'C');

  // Unsaved answers are gone. The phone still tells unanswered items from "N/A", though the server stores them alike.
  await phone.goHome();
  await phone.expectPath('/tabs-cm/qa-cm-landing');
  await phone.page.reload();
  await phone.openPermit(checklist.number);
  await phone.expectText('2 of 3 answered');
  // The checklist has forty items, of which two were answered and saved.
  await phone.expectText('38 not answered: they count as N/A');
  expect(checklist.qa.assessment[0].item.map(({ cause_code }) => cause_code[0].comply)).toEqual([
    'No',
    'Yes',
    'N/A',
  ]);
});

test('continues an unfinished draft at its last step', async ({ phone, server }) => {
  const { _id, number } = complianceChecklist(server.world, 'begun');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(number);
  await phone.expectText('Complete the earlier steps first');
  // An unfinished draft opens with a hint instead of the assessment, and "Continue" leads to the
  // step where it was left.
  await phone.tap('Continue');
  await phone.expectPath('/tabs-cm/qa-cm-divisions');

  // The parts of an incomplete checklist that are there can be read.
  await phone.open(`tabs-cm/qa-cm-details?id=${_id}&view=qa`);
  await phone.unfold('Details Checklist');
  await phone.expectText('Auditee Team Leader');
});

test('never mixes the contents of two checklists', async ({ phone, server }) => {
  const returned = complianceChecklist(server.world, 'returned');
  const described = complianceChecklist(server.world, 'described');
  // Phrases that belong to the returned checklist. Finding one of them on the other checklist
  // would mean that the contents were mixed.
  const ofReturned = phone.page.getByText(/The assessor saw|some points have to be mended|Photo unclear/);
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(returned.number);
  await expect(phone.field('Summary of Findings')).toHaveValue(/some points/);
  // Typed but not saved, so a field that is carried over to the next checklist would show it.
  await phone.fill('Summary of Findings', 'Only of the first');
  await phone.goHome();

  // Fails the first read of the second checklist. With nothing new to show, the phone must not
  // fall back on the checklist it had open before.
  server.rehearsal.refuse(`GET qaci/${described._id}`, 'Out of reach', { httpStatus: 502 });
  await phone.openPermit(described.number);
  await phone.expectToast('Out of reach');
  await expect(phone.button('Submit')).toHaveCount(0);
  await expect(phone.page.getByText(returned.number)).toHaveCount(0);
  await phone.tap(/Try again/);
  await phone.expectText(described.number);
  // The second checklist has no summary yet, so the field must be empty rather than hold the text
  // typed above.
  await expect(phone.field('Summary of Findings')).toHaveValue('');
  await expect(ofReturned).toHaveCount(0);
});
