// `npm run phone` builds the client, and copies it into the Android and the iOS project.
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { installPackages, run } from './setup.mjs';

/** The Firebase configuration of each platform. Without it, the app has no push messages. */
const FIREBASE = {
  android: 'android/app/google-services.json',
  ios: 'ios/App/App/GoogleService-Info.plist',
};
const XCODE_PROJECT = 'ios/App/App.xcodeproj/project.pbxproj';

installPackages();
const phones = Object.keys(FIREBASE);
const withFirebase = phones.filter((phone) => statSync(FIREBASE[phone], { throwIfNoEntry: false })?.size);
run(`ng build --define "PHONES_WITH_FIREBASE='${withFirebase}'"`);
run('cap sync');

// Android's build reads the version from package.json itself.
const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
const project = readFileSync(XCODE_PROJECT, 'utf8');
writeFileSync(XCODE_PROJECT, project.replace(/(MARKETING_VERSION = ).*;/g, `$1${version};`));

for (const phone of phones.filter((phone) => !withFirebase.includes(phone))) {
  console.log(`\nWithout ${FIREBASE[phone]} this app has no push messages.`);
}
