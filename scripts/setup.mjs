// Installs what the other scripts need, also in a fresh clone. This is plain JavaScript, because it has to run with any version
// of Node: the project's own version is one of the installed packages.
import { execSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, lstatSync, readFileSync, writeFileSync } from 'node:fs';

const INSTALLED = 'node_modules/.installed';

/** Installs the packages of package-lock.json, unless they are up to date or linked from another working copy. */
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

/** Where a Mac has Chrome: it isn't on the PATH there. */
const CHROME_ON_MAC = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

/**
 * Returns the path of the browser for journeys: $CHROMIUM, a browser on the PATH, Google Chrome on a Mac, or Debian's package,
 * which is installed if necessary. The headless shell comes first, because it needs little more than half the processor time.
 */
export function findChromium() {
  const named = process.env.CHROMIUM;
  if (named) {
    const runs = existsSync(named) && spawnSync(named, ['--version']).status === 0;
    return runs ? named : fail(`The variable CHROMIUM is "${named}", but no browser runs from that path.`);
  }
  const advice = 'No Chromium was found: install one and put its path into the variable CHROMIUM.';
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', CHROME_ON_MAC];
  const found = () => names.map(which).find(Boolean);
  if (!found() && which('apt-get') && process.getuid?.() === 0) {
    console.log('Installing Chromium…');
    run('apt-get update -qq && apt-get install -y -qq chromium-headless-shell', advice);
  }
  return found() ?? fail(advice);
}

/** Runs a command with the project's own tools first on the PATH. Returns whether it succeeded. */
export function succeeds(command) {
  return spawnSync(command, { shell: true, stdio: 'inherit', env: projectEnvironment() }).status === 0;
}

/** Runs a command. If it fails, prints the advice and exits. */
export function run(command, advice) {
  if (!succeeds(command)) fail(advice ?? `Failed: ${command}`);
}

export function projectEnvironment(more = {}) {
  return { ...process.env, ...more, PATH: `${process.cwd()}/node_modules/.bin:${process.env.PATH}` };
}

function which(program) {
  try {
    return execSync(`command -v "${program}"`, {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
  } catch {
    return undefined;
  }
}

/** Prints what the user has to do, and exits. */
export function fail(advice) {
  console.error(`\n${advice}`);
  process.exit(1);
}
