import { defineConfig } from '@playwright/test';

/** Journeys through the built client. `npm test` builds it first, into dist/journeys. */
export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.journey.ts',
  fullyParallel: true,
  forbidOnly: !!process.env['CI'],
  workers: '75%',
  timeout: 90_000,
  // On a busy machine, a journey can run into a timeout.
  retries: 1,
  expect: { timeout: 10_000 },
  reporter: [['list'], ['json', { outputFile: 'test-results/journeys.json' }]],
});
