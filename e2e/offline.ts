import type { PermitServer } from '../permit-server/server.ts';
import { expect, received } from './journey.ts';
import type { Phone } from './phone.ts';

const CLIENT = `${import.meta.dirname}/../dist/journeys`;

/**
 * To the offline permits behind a tile of the home screen, at a place without a network. The lists of an earlier day are
 * on the phone, and so is the client: only the server is out of reach.
 */
export async function enterOffline(phone: Phone, server: PermitServer, tile: string): Promise<void> {
  const { page } = phone;
  await page.route(
    ({ pathname }) => !pathname.startsWith('/api/'),
    (route) => {
      const { pathname } = new URL(route.request().url());
      return route.fulfill({ path: CLIENT + (pathname.includes('.') ? pathname : '/index.html') });
    },
  );
  await phone.open();
  await expect.poll(() => received(server, 'GET contractors/public').length).toBeGreaterThan(0);
  await page.waitForLoadState('networkidle');
  await page.context().setOffline(true);
  await phone.tap(`${tile} offline`);
  await phone.fill('Name', 'Hafiz');
  await phone.fill('Identity No.', 'ZV-17');
  await phone.tap('Enter');
}
