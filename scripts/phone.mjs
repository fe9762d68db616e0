// `npm run phone`: the client into both phone projects.
import { statSync } from 'node:fs';
import { installPackages, run } from './setup.mjs';

const FIREBASE = 'android/app/google-services.json';

installPackages();
const hasFirebase = !!statSync(FIREBASE, { throwIfNoEntry: false })?.size;
run(`ng build --define ANDROID_HAS_FIREBASE=${hasFirebase}`);
run('cap sync');
if (!hasFirebase) console.log(`\nWithout ${FIREBASE} the Android app has no push messages.`);
