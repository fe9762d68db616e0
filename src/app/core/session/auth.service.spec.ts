/*
 * Checks that work begun in one session is rejected with `SessionEnded` once that session ends.
 * Both tests start something that can't finish yet, end the session, and only then let it finish.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { startClient } from '../../../testing/calls';
import { DEMO_PASSWORD } from '../../../../permit-server/people.ts';
import { ApiHttpService } from '../api/api-http.service';
import { SessionEnded } from '../api/failure';
import { PushService } from '../device/push.service';
import { NotificationsService } from '../shell/notifications.service';
import { AuthService } from './auth.service';
import { PermitType } from './sign-in-record';

vi.mock('../device/device-facts', () => ({ deviceFacts: async () => ({}) }));

const signInAsFarid = () =>
  TestBed.inject(AuthService).login({
    username: 'farid',
    password: DEMO_PASSWORD,
    login_role: 'AGT',
    permit_type: PermitType.confinedSpace,
    mobile_brand: '',
    os_version: '',
    meta: '',
  });

test.each([
  ['the user signs out', () => TestBed.inject(AuthService).leave()],
  ['another user signs in', signInAsFarid],
])(
  'rejects a pending request when %s, unless the request outlives the session',
  async (_when, endSession) => {
    const { server } = await startClient();
    const api = TestBed.inject(ApiHttpService);
    // Held before the requests are sent, so that both are still pending when the session ends.
    const answers = ['GET permit/p1', 'GET version'].map((call) => server.rehearsal.hold(call));
    const record = api.get('permit/p1');
    const version = api.get('version', { outlivesSession: true });
    // Attached before the session ends: otherwise the rejection could go unhandled.
    const ended = expect(record).rejects.toThrow(SessionEnded);
    await endSession();
    // Awaited while the answers are still held, so the end of the session must have caused the
    // rejection.
    await ended;
    for (const answer of answers) answer();
    await expect(version).resolves.toMatchObject({ version: '1.0.0' });
  },
);

test('registers no phone if another user signs in before the push token arrives', async () => {
  const { received } = await startClient();
  const token = Promise.withResolvers<string>();
  vi.spyOn(TestBed.inject(PushService), 'token').mockReturnValue(token.promise);
  const registration = TestBed.inject(NotificationsService).registerNotificationToken();
  const ended = expect(registration).rejects.toThrow(SessionEnded);
  await signInAsFarid();
  // The token arrives only after the second sign-in, when a registration that continued would use
  // the next user's session.
  token.resolve('token');
  await ended;
  expect(received().join()).not.toContain('device-token');
});
