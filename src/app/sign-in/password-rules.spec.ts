/*
 * Also fixes the order of the rules: "Ab1!" is too short as well, but only its invalid character
 * is reported.
 */
import { expect, test } from 'vitest';
import { brokenRule } from './password-rules';

test.each([
  ['', 'missingNumber'],
  ['abcdef', 'missingNumber'],
  ['abcde1', 'missingUppercase'],
  ['Ab1!', 'invalidCharacters'],
  ['Äbcdef1A', 'invalidCharacters'],
  ['Abcd1', 'minLength'],
  ['Abcde1', undefined],
])('the password "%s" breaks %s', (password, key) => {
  expect(brokenRule(password)?.key).toBe(key);
});
