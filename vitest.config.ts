import { defineConfig } from 'vitest/config';

export default defineConfig({
  oxc: { decorator: { legacy: true } },
  test: {
    include: ['src/**/*.spec.ts', 'permit-server/**/*.spec.ts'],
    // A busy machine takes its time to load Angular's packages, which are compiled meanwhile.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    setupFiles: ['@angular/compiler'],
    reporters: ['default', ['json', { outputFile: 'test-results/units.json' }]],
  },
});
