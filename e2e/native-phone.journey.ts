import { test } from './journey.ts';

for (const platform of ['android', 'ios'] as const) {
  test(`aminah signs in on ${platform}, with a photo that lies on its side`, async ({ nativePhone }) => {
    test.fail(platform === 'android', 'the original is sent, which is too large');
    const phone = await nativePhone(platform);
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.expectPath('/tabs/es-landing');
  });
}
