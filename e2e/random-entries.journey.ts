import type { Locator } from '@playwright/test';
import { complianceChecklist, siteChecklist } from '../permit-server/demo/checklists.ts';
import { changeRequest, confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { completeForm } from './complete-form.ts';
import { expect, test } from './journey.ts';
import { enterOffline } from './offline.ts';
import type { Phone } from './phone.ts';

/*
 * Enters random things in each form, as an undecided user would, and reloads the page now and then: the phone may drop it at any
 * time. The form must show the same as before. `npm test` enters the same things each time; `ENTRIES=20 npx playwright test
 * random-entries` enters others in that many rounds. A failure names its seed: `SEED=…` repeats it.
 */

const { ENTRIES, SEED } = process.env;
const STEPS = 16;

/** Opens a form. */
type Open = (phone: Phone, server: PermitServer) => Promise<unknown>;

const signedInTo =
  (loginId: string, role: string, module: string, path: (server: PermitServer) => string): Open =>
  async (phone, server) => {
    const address = path(server);
    if (module === 'landing-cm') await phone.signInToCompliance(loginId, role);
    else await phone.signInAs(loginId, role, module);
    await phone.open(address);
  };
const supervising = (path: string) =>
  signedInTo('aminah', 'Entry Supervisor', 'landing-cs', ({ world }) => {
    return `tabs/${path}?permitId=${confinedSpacePermit(world, 'drafted')._id}`;
  });
const requesting = (path: string, highVoltage?: 'safe') =>
  signedInTo('hafiz', 'Requestor', 'landing-hr', ({ world }) => {
    return `${path}?permitId=${highRiskPermit(world, 'drafted', { highVoltage })._id}`;
  });
const editing = (path: string) =>
  signedInTo('hafiz', 'Requestor', 'landing-hr', ({ world }) => {
    return `editpermit/${path}?permitId=${highRiskPermit(world, 'rejected')._id}`;
  });
const changing = (path: string) =>
  signedInTo('hafiz', 'Requestor', 'landing-hr', ({ world }) => {
    const permit = highRiskPermit(world, 'approved');
    return `modifypermit/${path}?permitId=${permit._id}&changeId=${changeRequest(world, permit, 'drafted')._id}`;
  });
const checking = (step: string) =>
  signedInTo('hafiz', 'Requestor', 'landing-ss', ({ world }) => {
    return `tabs-ss/requester-ss-${step}?checklistId=${siteChecklist(world, 'described')._id}`;
  });
const assessing = (step: string) =>
  signedInTo('zainab', 'Quality Assessment', 'landing-cm', ({ world }) => {
    return `tabs-cm/qa-cm-${step}?checklistId=${complianceChecklist(world, 'described')._id}`;
  });

const FORMS: Record<string, Open> = {
  'project details': supervising('es-workitem'),
  'role team': supervising('team-member'),
  'field team': supervising('es-worktype-add-member'),
  'permit issuer': supervising('select-pi'),
  'hot work': supervising('es-worktype'),
  'evidence of hot work': supervising('es-worktype-member'),
  'gas detector': signedInTo('farid', 'Authorised Gas Tester', 'landing-cs', ({ world }) => {
    return `tabs/agt-gas-record?permitId=${confinedSpacePermit(world, 'requested')._id}`;
  }),
  'gas readings': signedInTo('farid', 'Authorised Gas Tester', 'landing-cs', ({ world }) => {
    return `tabs/agt-gas-intake?isUpdate=true&permitId=${confinedSpacePermit(world, 'filled in')._id}`;
  }),
  'tools on site': signedInTo('siti', 'Stand-by Person', 'landing-cs', ({ world }) => {
    return `tabs/sp-record?isUpdate=true&permitId=${confinedSpacePermit(world, 'filled in')._id}`;
  }),
  'approval of a confined-space permit': signedInTo('noraini', 'Permit Issuer', 'landing-cs', ({ world }) => {
    return `tabs/pi-approved?permitId=${confinedSpacePermit(world, 'submitted')._id}`;
  }),
  'end of confined-space work': signedInTo('aminah', 'Entry Supervisor', 'landing-cs', ({ world }) => {
    return `tabs/es-main?permitId=${confinedSpacePermit(world, 'left')._id}`;
  }),
  'safe distance': requesting('hrhvmenu', 'safe'),
  'high-risk project': requesting('hrpermit/project'),
  'high-risk team': requesting('hrpermit/team'),
  'high-risk issuer': requesting('hrpermit/issuer'),
  'high-risk work': requesting('hrpermit/work'),
  'protective equipment': requesting('hrpermit/equipment'),
  'safety measures': requesting('hrpermit/measures'),
  'edited high-risk work': editing('work'),
  'edited equipment': editing('equipment'),
  'changed team': changing('team'),
  'changed work': changing('work'),
  'changed equipment': changing('equipment'),
  'review of a high-risk permit': signedInTo('ismail', 'Supervisor', 'landing-hr', ({ world }) => {
    return `modalpopup?permitId=${highRiskPermit(world, 'requested')._id}`;
  }),
  'site checklist: details': checking('info'),
  'site checklist: team': checking('add-member'),
  'site checklist: equipment': checking('checklist'),
  'assessment: division': assessing('divisions'),
  'assessment: details': assessing('info'),
  'assessment: team': assessing('members'),
  'assessment: answers': assessing('assess'),
  'offline permit': async (phone, server) => {
    await enterOffline(phone, server, 'Confined Space');
    await phone.tap('New Permit');
  },
};

/** The forms that show everything again once they are sent, without anything to declare anew. */
const READ_BACK = ['gas readings', 'high-risk work', 'edited high-risk work', 'assessment: answers'];

/** A random number from 0 to 1, always the same ones for a seed (mulberry32). */
function randomFrom(seed: number): () => number {
  return () => {
    seed = (seed + 0x6d2b79f5) | 0;
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

/**
 * What the form shows: its texts, the state of each field, and its photos. Leaves out texts that are searched for but not chosen,
 * and warnings, some of which appear only once the user has left a field.
 */
function shownIn({ page }: Phone): Promise<string[]> {
  return page.evaluate(() => {
    const screens = [...document.querySelectorAll('app-screen')].filter(
      (screen) => !screen.closest('ion-modal'),
    );
    const content = screens.at(-1)!.querySelector<HTMLElement>('.content')!;
    const isEntered = (element: Element) =>
      !element.closest('app-search-field') || element.matches('[readonly]');
    const fields = [...content.querySelectorAll<HTMLInputElement>('input, select, textarea, [role=switch]')];
    const states = fields.filter(isEntered).map((field) => {
      const name = field.ariaLabel ?? field.labels?.[0]?.innerText.trim().split('\n')[0] ?? field.innerText;
      const isBox = field.type === 'checkbox' || field.type === 'radio';
      const value = isBox ? field.checked : (field.ariaChecked ?? field.value);
      return `${name} = ${value}${field.matches(':disabled') ? ' (locked)' : ''}`;
    });
    const photos = [...content.querySelectorAll('[aria-label^="See photo"]')].map(
      ({ ariaLabel }) => ariaLabel!,
    );
    const texts: string[] = [];
    const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const { parentElement, textContent } = walker.currentNode;
      const isHidden =
        !parentElement!.checkVisibility() ||
        parentElement!.closest('app-search-field, .warning, .required, option');
      if (!isHidden && textContent!.trim()) texts.push(textContent!.trim());
    }
    return [...texts, ...states, ...photos];
  });
}

/** Opens all folded cards, which a reload closes. */
async function unfold({ page }: Phone): Promise<void> {
  const folded = page
    .locator(':is(app-fold, .line) > [aria-expanded=false]:enabled')
    .filter({ visible: true });
  for (let left = await folded.count(); left > 0; left--) await click(folded.first());
}

/** Clicks without waiting for animations. The control may be gone, because its dialog is closing. */
async function click(control: Locator): Promise<void> {
  await control
    .evaluate((element: HTMLElement) => element.click(), undefined, { timeout: 1000 })
    .catch(() => undefined);
}

/** Buttons that leave the form or the client, or whose outcome depends on the place and time. */
const OTHERS =
  /^(Next|Submit|Save|Back|Home|Exit|Settings|Locate|Maps|Call|Not loaded|About|QR code|Open camera)/;

/**
 * Taps or fills in one control of the form, or of the dialog above it: often the next one after the `last`, otherwise a random one.
 * Returns its index, and what was done.
 */
async function enterSomething(phone: Phone, random: () => number, last: number): Promise<[number, string]> {
  const { page } = phone;
  const oneOf = <T>(list: T[]) => list[Math.floor(random() * list.length)];
  const dialog = openDialog(phone);
  const place = (await dialog.count()) ? dialog : page.locator('app-screen .content').last();
  const controls = place.locator('input, select, textarea, button').filter({ visible: true });
  const offered = await controls.evaluateAll((all: HTMLInputElement[]) =>
    all.flatMap((control, index) => {
      const name = control.getAttribute('aria-label') ?? control.labels?.[0]?.innerText ?? control.innerText;
      const isLeftOut = control.matches(
        ':disabled, [readonly], [inert] *, app-fold *, app-missing *, .stops-work',
      );
      return isLeftOut
        ? []
        : [{ index, name: name.trim().split('\n')[0], tag: control.tagName, type: control.type }];
    }),
  );
  const usable = offered.filter(({ name, tag }) => tag !== 'BUTTON' || !OTHERS.test(name));
  const following = random() < 0.6 && usable.find(({ index }) => index > last);
  const chosen = following || oneOf(usable);
  if (!chosen) return [-1, ''];
  const { index, name, tag, type } = chosen;
  const control = controls.nth(index);
  if (tag === 'SELECT') {
    const options = await control.locator('option:enabled').allInnerTexts();
    const label = oneOf(options);
    await control.selectOption({ label });
    return [index, `${name}: ${label}`];
  }
  if (tag === 'BUTTON' || type === 'checkbox' || type === 'radio') {
    await click(control);
    return [index, name];
  }
  const text = type === 'date' ? '2035-03-31' : oneOf(['17', 'Mast 7', '20.9', 'a', '']);
  // The field may be gone, because its dialog is closing.
  const isGone = await control.fill(text, { timeout: 5000 }).then(
    () => false,
    () => true,
  );
  if (isGone) return [-1, ''];
  // In a search field, this searches, which also may open or close a dialog.
  await control.press('Enter', { timeout: 1000 }).catch(() => undefined);
  await control.blur({ timeout: 1000 }).catch(() => undefined);
  return [index, `${name}: ${text}`];
}

const openDialog = ({ page }: Phone) => page.locator('ion-alert, ion-modal').filter({ visible: true }).last();

/** Takes the photos that the form asks for, and waits until everything is loaded and stored. */
async function settle(phone: Phone): Promise<void> {
  const { page } = phone;
  const camera = page.locator('pwa-camera');
  const isWaiting = page
    .getByText(/^\s*(Loading|Uploading|Saving|Please wait)\b.*\.\.\.\s*$/)
    .or(page.locator('ion-loading'));
  await expect(async () => {
    await phone.settled();
    expect(await page.locator('app-screen .content').count()).toBeGreaterThan(0);
    if (await camera.count()) await phone.takePhoto();
    expect(await isWaiting.count()).toBe(0);
    expect(await camera.count()).toBe(0);
  }).toPass({ timeout: 20_000, intervals: [50] });
}

async function closeDialogs(phone: Phone): Promise<void> {
  const { page } = phone;
  const dialog = openDialog(phone);
  while (await dialog.count()) {
    const close = dialog.getByRole('button', { name: /^(Close|Cancel|Done|OK|Ok|No|Back)$/ }).last();
    if (await close.count()) await click(close);
    else await page.mouse.click(180, 5);
    await settle(phone);
  }
}

/** Expects the form to show the same again once it has loaded. */
async function expectShown(phone: Phone, before: string[], message: string): Promise<void> {
  await expect(async () => {
    await settle(phone);
    await unfold(phone);
    expect(await shownIn(phone), message).toEqual(before);
  }).toPass({ timeout: 8000 });
}

/** Enters random things, reloads the page, and compares. Returns what was done. */
async function enterAndReload(phone: Phone, seed: number): Promise<string> {
  const { page } = phone;
  const address = page.url();
  const random = randomFrom(seed);
  const done = [`seed ${seed}`];
  let last = -1;
  for (let step = 0; step < STEPS; step++) {
    await unfold(phone);
    const [index, entry] = await enterSomething(phone, random, last);
    last = index;
    done.push(entry);
    await settle(phone);
    // Some buttons lead to another step, or end the record.
    if (page.url() !== address) await page.goto(address);
  }
  await closeDialogs(phone);
  await unfold(phone);
  await settle(phone);
  const before = await shownIn(phone);
  await page.reload();
  await expectShown(phone, before, done.join('; '));
  return done.join('; ');
}

/** Completes and sends the form. Without its draft, it must show the same, as the server has received it. */
async function sendAndReopen(phone: Phone, done: string): Promise<void> {
  const { page } = phone;
  const address = page.url();
  await closeDialogs(phone);
  await completeForm(phone);
  await unfold(phone);
  // An empty field for a new item isn't sent.
  const openFields = page.locator('.add[aria-expanded=true]');
  while (await openFields.count()) await click(openFields.first());
  const before = await shownIn(phone);
  await phone.tap(/^(Next|Submit)$/);
  await expect(page).not.toHaveURL(address);
  await page.evaluate(() => {
    const drafts = Object.keys(localStorage).filter((key) => key.startsWith('CapacitorStorage.unsent '));
    for (const key of drafts) localStorage.removeItem(key);
  });
  await page.goto(address);
  await expectShown(phone, before, `after sending: ${done}`);
}

for (const [form, open] of Object.entries(FORMS)) {
  test(`shows what was entered, stored and sent: ${form}`, async ({ phone, server }) => {
    const rounds = Number((!SEED && ENTRIES) || 1);
    test.setTimeout(60_000 + rounds * 60_000);
    await open(phone, server);
    await settle(phone);
    const first = Number(SEED ?? (ENTRIES ? Math.floor(Math.random() * 1e6) : 1));
    let done = '';
    for (let seed = first; seed < first + rounds; seed++) done = await enterAndReload(phone, seed);
    if (READ_BACK.includes(form)) await sendAndReopen(phone, done);
  });
}
