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
  /** The build that the server delivers: the client, or the workbench with the shared components. */
  client: 'journeys' | 'workbench';
  /**
   * The journey's own permit server, which also delivers the client. After the journey, no record may lack a photo, and no
   * work may have ended with an entrant inside.
   */
  server: PermitServer;
  phone: Phone;
  /** Runs the client as the app of an Android phone or an iPhone, in place of `phone`. */
  nativePhone: (platform: Platform) => Promise<NativePhone>;
  /** Adds a phone for another user. */
  newPhone: () => Promise<Phone>;
}

/** The time at which every journey begins, on the server and all phones, so that results don't depend on the time of day. */
export const MORNING = Date.parse('2026-12-23T10:00+08:00');

async function setClock(context: BrowserContext, { world }: PermitServer): Promise<BrowserContext> {
  await context.clock.install({ time: world.now() });
  return context;
}

/** Each journey gets a new server, and a phone with a camera, a position and a clock that the journey controls. */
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
    expect(abandoned(server.world), 'ended with an entrant inside').toEqual([]);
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

/** Matches the address of any stored photo. */
export const aPhoto = expect.stringContaining('/api/files/');

/** The call with which each role saves its own part of a confined-space permit. */
export const SAVE_PART = 'POST permit/update-work-type-form';

/** The body of `SAVE_PART`, signed with the photo from the sign-in. */
export const sentPart = ({ _id }: Permit, part: 'agt' | 'sp' | 'ae', form: unknown) => ({
  _id,
  permit_forms: { permit_form_work_type_confined_space: { [`form_segment_${part}`]: form } },
  [`${part}_last_login_fr_image_url`]: aPhoto,
});

/** The segments that an assessment of this type sends: with `answers` by item, otherwise "N/A", and `more` fields by segment. */
export function assessedSegments(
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

/** The part of a confined-space permit that a role has saved, as the server has it. */
export const storedPart = ({ permit_forms }: Permit, part: 'es' | 'agt' | 'sp') =>
  permit_forms.permit_form_work_type_confined_space![`form_segment_${part}`] as Record<string, unknown>;

/** The requests that the server received for a call such as "POST permit/close-permit". */
export function received(server: PermitServer, call: string): ReceivedRequest[] {
  return server.rehearsal.requests.filter((request) => request.call === call);
}

/** Waits until the server has received this call, and until the latest one has this body, if it is given. */
export async function expectRequest(server: PermitServer, call: string, body?: unknown): Promise<void> {
  await expect.poll(() => received(server, call).length, `no ${call}`).toBeGreaterThan(0);
  if (body !== undefined) await expect.poll(() => received(server, call).at(-1)!.body).toEqual(body);
}

/** A part of a record without its empty values: some servers leave them out. */
export function withoutEmpty<T>(part: T): T {
  const isEmpty = (value: unknown) =>
    value === null || value === '' || (Array.isArray(value) && !value.length);
  return JSON.parse(JSON.stringify(part, (_name, value) => (isEmpty(value) ? undefined : value))) as T;
}

/** Submits twice: the server refuses the first request. `checkEntries` can check in between that nothing was lost. */
export async function sendTwice(
  { rehearsal }: PermitServer,
  phone: Phone,
  button: string,
  call: string,
  checkEntries?: () => Promise<void>,
): Promise<void> {
  rehearsal.refuse(call, 'Not now');
  await phone.tap(button);
  await phone.expectToast('Not now');
  await checkEntries?.();
  await phone.tap(button);
}

/** Submits while the connection breaks: the server applies the request, but the response is lost, and reloading fails. */
export async function submitAndLoseResponse(phone: Phone, button: string, call: string): Promise<void> {
  const { page } = phone;
  const isDead = (route: Route) => route.abort();
  const loseResponse = async (route: Route) => {
    await route.fetch();
    await page.route('**/api/**', isDead);
    await route.abort();
  };
  await page.route(`**/${call}`, loseResponse, { times: 1 });
  await phone.tap(button);
  await phone.expectToast('No response from the server. Check your connection, then try again.');
  await page.unroute('**/api/**', isDead);
}
