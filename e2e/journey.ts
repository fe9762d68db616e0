import { type BrowserContext, type Route, test as base, expect } from '@playwright/test';
import { type PermitServer, startPermitServer } from '../permit-server/server.ts';
import type { Answer } from '../permit-server/compliance/checklist.ts';
import { abandoned } from '../permit-server/permits/decisions.ts';
import type { Permit } from '../permit-server/permits/permit.ts';
import { localPhotos, missedPhotos } from '../permit-server/photos.ts';
import type { ReceivedRequest } from '../permit-server/rehearsal.ts';
import { NativePhone } from './native-phone.ts';
import type { Platform } from './phone-files.ts';
import { BROWSER, Phone } from './phone.ts';

export { expect };

interface Journey {
  /** The build on the phone: the client, or the workbench with its shared pieces. */
  client: 'journeys' | 'workbench';
  /**
   * A permit server of the journey's own, which also serves the client. In the end its records have all their photos, and
   * no work has ended with somebody inside.
   */
  server: PermitServer;
  phone: Phone;
  /** Puts the client on an Android phone or an iPhone, in place of `phone`. */
  nativePhone: (platform: Platform) => Promise<NativePhone>;
  /** Gives somebody else a phone of his own. */
  newPhone: () => Promise<Phone>;
}

/** When every journey begins, for the server and on all phones: what passes now passes at midnight, and next year. */
export const MORNING = Date.parse('2026-12-23T10:00+08:00');

async function setClock(context: BrowserContext, { world }: PermitServer): Promise<BrowserContext> {
  await context.clock.install({ time: world.now() });
  return context;
}

/** A journey gets a fresh server and a phone with a camera, a position and a clock that it can move. */
export const test = base.extend<Journey>({
  client: ['journeys', { option: true }],
  server: async ({ client }, use) => {
    const server = await startPermitServer({ client: `${import.meta.dirname}/../dist/${client}` });
    const ahead = MORNING - Date.now();
    server.world.now = () => Date.now() + ahead;
    await use(server);
    await server.stop();
    expect(missedPhotos(server.world), 'deleted, but still in a record').toEqual([]);
    expect(localPhotos(server.world), 'in a record, but only on a phone').toEqual([]);
    expect(abandoned(server.world), 'ended with somebody inside').toEqual([]);
  },
  baseURL: ({ server }, use) => use(server.address),
  viewport: { width: 360, height: 740 },
  deviceScaleFactor: 2,
  hasTouch: true,
  actionTimeout: 15_000,
  locale: 'en-GB',
  timezoneId: 'Asia/Kuala_Lumpur',
  geolocation: { latitude: 3.139, longitude: 101.6869 },
  permissions: ['geolocation', 'camera'],
  launchOptions: BROWSER,
  context: async ({ context, server }, use) => use(await setClock(context, server)),
  phone: ({ page }, use) => use(new Phone(page)),
  nativePhone: ({ page }, use) => use((platform) => NativePhone.start(page, platform)),
  newPhone: ({ browser, server }, use) =>
    use(async () => new Phone(await (await setClock(await browser.newContext(), server)).newPage())),
});

/** The address of some stored photo. */
export const aPhoto = expect.stringContaining('/api/files/');

/** With this call everybody saves his own part of a confined-space permit. */
export const SAVE_PART = 'POST permit/update-work-type-form';

/** What it sends, signed with the photo of the sign-in. */
export const sentPart = ({ _id }: Permit, part: 'agt' | 'sp' | 'ae', form: unknown) => ({
  _id,
  permit_forms: { permit_form_work_type_confined_space: { [`form_segment_${part}`]: form } },
  [`${part}_last_login_fr_image_url`]: aPhoto,
});

/** What an assessment of this type sends: the given answers and what else is said of a segment, by their names. */
export function assessed(
  { world }: PermitServer,
  type: string,
  answers: Record<string, Answer>,
  more: Record<string, object>,
): object[] {
  const { segment } = world.checklistTypes.find(({ _id }) => _id === type)!;
  return segment.map(({ name, image_required, item }) => ({
    name,
    image_required,
    item: item.map(({ name, cause_code }) => ({
      name,
      cause_code: cause_code.map((category) => ({ category, comply: answers[name] ?? 'N/A' })),
    })),
    image_urls: [],
    ...more[name],
  }));
}

/** What the server has of it. */
export const storedPart = ({ permit_forms }: Permit, part: 'es' | 'agt' | 'sp') =>
  permit_forms.permit_form_work_type_confined_space![`form_segment_${part}`] as Record<string, unknown>;

/** The requests that the server received for a call such as "POST permit/close-permit". */
export function received(server: PermitServer, call: string): ReceivedRequest[] {
  return server.rehearsal.requests.filter((request) => request.call === call);
}

/** Waits until such a request was the latest of its call, with this body if one is given. */
export async function expectRequest(server: PermitServer, call: string, body?: unknown): Promise<void> {
  await expect.poll(() => received(server, call).length, `no ${call}`).toBeGreaterThan(0);
  if (body !== undefined) await expect.poll(() => received(server, call).at(-1)!.body).toEqual(body);
}

/** What a record says: what is empty may as well be missing, as servers give it back. */
export function filled<T>(part: T): T {
  const isEmpty = (value: unknown) =>
    value === null || value === '' || (Array.isArray(value) && !value.length);
  return JSON.parse(JSON.stringify(part, (_name, value) => (isEmpty(value) ? undefined : value))) as T;
}

/** The first try is refused, and what `entered` looks for is still there: the second one sends it. */
export async function sendTwice(
  { rehearsal }: PermitServer,
  phone: Phone,
  button: string,
  call: string,
  entered?: () => Promise<void>,
): Promise<void> {
  rehearsal.refuse(call, 'Not now');
  await phone.tap(button);
  await phone.expectToast('Not now');
  await entered?.();
  await phone.tap(button);
}

/** The server has what is sent, but the line is dead before the response. The phone doesn't notice: nothing is refreshed. */
export async function sendIntoTheDark(phone: Phone, button: string, call: string): Promise<void> {
  const { page } = phone;
  const isDead = (route: Route) => route.abort();
  const loseAnswer = async (route: Route) => {
    await route.fetch();
    await page.route('**/api/**', isDead);
    await route.abort();
  };
  await page.route(`**/${call}`, loseAnswer, { times: 1 });
  await phone.tap(button);
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await page.unroute('**/api/**', isDead);
}
