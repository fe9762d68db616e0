// Brings a fresh clone to where everything runs. Plain JavaScript for whatever Node the machine has:
// the project's own Node is one of the things it installs.
import { execSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, lstatSync, readFileSync, writeFileSync } from 'node:fs';

const INSTALLED = 'node_modules/.installed';

/** Installs the packages of package-lock.json unless they are there. Linked ones belong to another working copy. */
export function installPackages() {
  if (lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()) return;
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
  if (existsSync(INSTALLED) && readFileSync(INSTALLED, 'utf8') === wanted) return;
  console.log('Installing packages…');
  run(
    'npm ci --no-audit --no-fund --loglevel=error',
    'The packages could not be installed: check the connection to the npm registry and run this again.',
  );
  writeFileSync(INSTALLED, wanted);
}

/**
 * The browser for journeys: $CHROMIUM, one on the PATH, or Debian's package. Returns its path. The one that has no window
 * comes first: it does the same for little more than half the work.
 */
export function findChromium() {
  const named = process.env.CHROMIUM;
  if (named) {
    const runs = existsSync(named) && spawnSync(named, ['--version']).status === 0;
    return runs ? named : fail(`The variable CHROMIUM is "${named}", but no browser runs from that path.`);
  }
  const advice = 'No Chromium was found: install one and put its path into the variable CHROMIUM.';
  const found = () =>
    ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome'].map(which).find(Boolean);
  if (!found() && which('apt-get') && process.getuid?.() === 0) {
    console.log('Installing Chromium…');
    run('apt-get update -qq && apt-get install -y -qq chromium-headless-shell', advice);
  }
  return found() ?? fail(advice);
}

/** Runs a command with the project's own tools first on the PATH; says whether it succeeded. */
export function succeeds(command) {
  return spawnSync(command, { shell: true, stdio: 'inherit', env: projectEnvironment() }).status === 0;
}

/** The same; ends with the advice if it fails. */
export function run(command, advice) {
  if (!succeeds(command)) fail(advice ?? `Failed: ${command}`);
}

export function projectEnvironment(more = {}) {
  return { ...process.env, ...more, PATH: `${process.cwd()}/node_modules/.bin:${process.env.PATH}` };
}

function which(program) {
  try {
    return execSync(`command -v ${program}`, {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
  } catch {
    return undefined;
  }
}

/** Ends with one sentence that says what to do. */
export function fail(advice) {
  console.error(`\n${advice}`);
  process.exit(1);
}
