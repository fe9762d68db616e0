// `npm test`: what CI runs. Ends with "N passed, N failed".
import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { findChromium, installPackages, projectEnvironment, run } from './setup.mjs';

installPackages();
const env = projectEnvironment({ CHROMIUM: findChromium() });
rmSync('test-results', { recursive: true, force: true });

run('eslint .');
run('prettier --check --log-level warn .');
run('ngc -p tsconfig.app.json && tsc -p tsconfig.node.json && tsc -p tsconfig.spec.json');
run('ng build && ng build --configuration journeys && ng build --configuration workbench');
const tests = ['vitest run', 'playwright test'].map(
  (command) => spawnSync(command, { shell: true, stdio: 'inherit', env }).status,
);

const units = report('units');
const journeys = report('journeys')?.stats;
const passed = (units?.numPassedTests ?? 0) + (journeys?.expected ?? 0) + (journeys?.flaky ?? 0);
const failed = (units?.numFailedTests ?? 0) + (journeys?.unexpected ?? 0);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed || tests.some((status) => status !== 0) ? 1 : 0;

function report(name) {
  try {
    return JSON.parse(readFileSync(`test-results/${name}.json`, 'utf8'));
  } catch {
    return undefined;
  }
}
