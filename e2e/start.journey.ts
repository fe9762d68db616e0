/*
 * Opens the app without signing in, and expects the version request.
 */
import { expectRequest, test } from './journey.ts';

test('starts on the home screen and asks for the current version', async ({ phone, server }) => {
  await phone.open();
  await phone.expectPath('/landing');
  await expectRequest(server, 'GET version');
});
