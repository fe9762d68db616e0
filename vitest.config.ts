import { defineConfig } from 'vitest/config';

export default defineConfig({
  oxc: { decorator: { legacy: true } },
  test: {
    include: ['src/**/*.spec.ts', 'permit-server/**/*.spec.ts'],
    // Angular's packages are compiled as they are loaded.
    // A busy machine takes its time to load them.
    testTimeout: 30_000,
    setupFiles: ['@angular/compiler'],
    reporters: ['default', ['json', { outputFile: 'test-results/units.json' }]],
  },
});
