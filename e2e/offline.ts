import type { PermitServer } from '../permit-server/server.ts';
import type { OfflineConfinedSpacePermit } from '../src/app/offline-store/offline-permit.ts';
import { MORNING, expect } from './journey.ts';
import { NativePhone } from './native-phone.ts';
import type { Phone } from './phone.ts';

const CLIENT = `${import.meta.dirname}/../dist/journeys`;

/**
 * Opens the home screen, waits until the client has stored its lists, and goes offline. In a browser, the open page has only
 * the scripts that are loaded by then. Once a page is loaded again, all files are available, as in the app.
 */
export async function openOffline(phone: Phone, server: PermitServer): Promise<void> {
  const { page } = phone;
  await phone.open();
  await expect
    .poll(() => phone.kept('contractors'), { timeout: 30_000 })
    .toHaveLength(server.world.contractors.length);
  let isInApp = phone instanceof NativePhone;
  if (!isInApp) await phone.haveAll();
  await page.context().setOffline(true);
  await page.route(
    ({ pathname }) => !/^\/(api\/|_capacitor_)/.test(pathname),
    (route) => {
      isInApp ||= route.request().isNavigationRequest();
      if (!isInApp) return route.abort('internetdisconnected');
      const { pathname } = new URL(route.request().url());
      return route.fulfill({ path: CLIENT + (pathname.includes('.') ? pathname : '/index.html') });
    },
  );
}

/** Opens a path offline, with values that an earlier run of the client has stored. */
export async function openWith(
  phone: Phone,
  server: PermitServer,
  stored: object,
  path: string,
): Promise<void> {
  await openOffline(phone, server);
  await phone.keep(stored);
  await phone.open(path.slice(1));
}

/** The stored values for an offline permit that isn't submitted yet. All of its steps have just been completed. */
export function inPreparation(draft: OfflineConfinedSpacePermit) {
  const declaring = ['es-add-work', 'agt-gas-intake', 'sp-capture-record', 'ae-health'];
  const doneAt = Object.fromEntries(declaring.map((step) => [`offline-cs-${step}`, MORNING]));
  return { 'offline-drafts': { cs: draft, active: draft._id, doneAt } };
}

/** Opens the list of offline permits from a tile of the home screen. */
export async function enterOffline(phone: Phone, server: PermitServer, tile: string): Promise<void> {
  await openOffline(phone, server);
  await phone.tap(`${tile} offline`);
  await phone.fill('Name', 'Hafiz');
  await phone.fill('Identity No.', 'ZV-17');
  await phone.tap('Enter');
}

/** Fills in the first step of a high-risk permit. */
export async function describeSite(phone: Phone): Promise<void> {
  await phone.choose('Working Company', 'Duz Bina');
  await phone.fill('LOR / REKTO / ZAV / ZIR / Order No', 'ZAV 17');
  await phone.choose('Contract Type', 'TP (VO Duz)');
  await phone.choose('Working State', 'Kuala Lumpur');
  await phone.fill('Work Location', 'Mast 7');
  await phone.tap('Locate');
  await phone.choose('Working Duration', '8 Hour');
  await phone.tap('Next');
}

/** Fills in a person's name and identity number, and takes the photo of their face. `who` is the person's part in the work. */
export async function addPerson(phone: Phone, name: string, who: string): Promise<void> {
  const photo = phone.button(`Take photo: Photo of ${who}`);
  const person = phone.page.locator('app-offline-person').filter({ has: photo });
  await person.getByLabel('Name').fill(name);
  await person.getByLabel('Identity No.').fill(`${name}-1`);
  await phone.photograph(`Photo of ${who}`);
}
