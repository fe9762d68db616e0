// `npm test` runs all checks, as CI does. Its last line is "N passed, N failed".
import { spawn, spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { findChromium, installPackages, projectEnvironment } from './setup.mjs';

installPackages();
const env = projectEnvironment({ CHROMIUM: findChromium() });
rmSync('test-results', { recursive: true, force: true });

const checks = await Promise.all([
  check('Lint', 'eslint .'),
  check('Format', 'prettier --check --log-level warn .'),
  check('Types', 'ngc -p tsconfig.app.json && tsc -p tsconfig.node.json && tsc -p tsconfig.spec.json'),
  check('Production build', 'ng build'),
  check('Build for journeys', 'ng build --configuration journeys'),
  check('Build of the workbench', 'ng build --configuration workbench'),
  check('Unit tests', 'vitest run'),
]);
let passed = report('units')?.numPassedTests ?? 0;
let failed = checks.filter((isDone) => !isDone).length;
// If a check has failed, the journeys would only fail for the same reason, and take long.
if (!failed) {
  const { status } = spawnSync('playwright test', { shell: true, stdio: 'inherit', env });
  const journeys = report('journeys')?.stats;
  // Flaky journeys have passed at the second try.
  passed += (journeys?.expected ?? 0) + (journeys?.flaky ?? 0);
  // Journeys that can't be loaded are missing from the report, so at least one failure is counted.
  if (status !== 0) failed = journeys?.unexpected || 1;
} else {
  console.log('\nThe journeys did not run: first fix what failed above.');
}
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed ? 1 : 0;

/** Runs a check in parallel with the others, and prints the result. The check's own output is printed only if it fails. */
async function check(name, command) {
  const startedAt = Date.now();
  const program = spawn(command, { shell: true, env });
  let output = '';
  for (const stream of [program.stdout, program.stderr]) stream.on('data', (text) => (output += text));
  const code = await new Promise((ended) => program.on('close', ended));
  const seconds = Math.round((Date.now() - startedAt) / 1000);
  console.log(code === 0 ? `✓ ${name} (${seconds} s)` : `✘ ${name}\n${output}`);
  return code === 0;
}

function report(name) {
  try {
    return JSON.parse(readFileSync(`test-results/${name}.json`, 'utf8'));
  } catch {
    return undefined;
  }
}
