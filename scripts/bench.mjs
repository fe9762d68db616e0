// `npm run bench`: how soon the home screen stands, beside a bare page of the same framework, how soon the longest
// form answers a tick, and how long offline permits take over a thin line.
import { findChromium, installPackages, run } from './setup.mjs';

installPackages();
process.env.CHROMIUM = findChromium();
run('ng build --configuration bare && ng build --configuration journeys');
run('node scripts/measure-start.ts');
run('node scripts/measure-tick.ts');
run('node scripts/measure-upload.ts');
