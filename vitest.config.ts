import { defineConfig } from 'vitest/config';

export default defineConfig({
  oxc: { decorator: { legacy: true } },
  test: {
    include: ['src/**/*.spec.ts', 'permit-server/**/*.spec.ts'],
    // On a busy machine, the first test of a file can take long, because Angular's packages are compiled when they load.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    setupFiles: ['@angular/compiler'],
    reporters: ['default', ['json', { outputFile: 'test-results/units.json' }]],
  },
});
