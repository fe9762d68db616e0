import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const read = (path: string) => readFileSync(path, 'utf8');

test('supports the same oldest versions in the builds, on the first page and in the iPhone project', () => {
  const [, chrome, ios] = /^Chrome >= (\d+)\niOS >= (\d+)$/m.exec(read('.browserslistrc'))!;
  expect(read('src/index.html')).toContain(`[1] < ${chrome})`);
  const targets = read('ios/App/App.xcodeproj/project.pbxproj').match(/IPHONEOS_DEPLOYMENT_TARGET = \d+/g);
  expect(new Set(targets)).toEqual(new Set([`IPHONEOS_DEPLOYMENT_TARGET = ${ios}`]));
});
