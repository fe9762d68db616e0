// `npm run bench` measures how fast the home screen loads compared with a bare page of the same framework, how fast the longest
// form responds to a tick, and how long a list and the upload of offline permits take over a slow connection. It runs all
// measurements, even if one of them exceeds its limit.
import { fail, findChromium, installPackages, run, succeeds } from './setup.mjs';

installPackages();
process.env.CHROMIUM = findChromium();
run('ng build --configuration bare && ng build --configuration journeys');
const failed = ['start', 'tick', 'list', 'upload'].filter(
  (what) => !succeeds(`node scripts/measure-${what}.ts`),
);
if (failed.length) fail(`Failed: ${failed.join(', ')}`);
