// `npm run bench`: how soon the home screen stands, beside a bare page of the same framework, how soon the longest
// form answers a tick, and how long a list and offline permits take over a thin line. Measures all before it says what
// failed.
import { fail, findChromium, installPackages, run, succeeds } from './setup.mjs';

installPackages();
process.env.CHROMIUM = findChromium();
run('ng build --configuration bare && ng build --configuration journeys');
const failed = ['start', 'tick', 'list', 'upload'].filter(
  (what) => !succeeds(`node scripts/measure-${what}.ts`),
);
if (failed.length) fail(`Failed: ${failed.join(', ')}`);
