import { expect, test } from 'vitest';
import { FormControl } from '@angular/forms';
import { passwordValidator } from './password-rules';

test.each([
  ['', 'missingNumber'],
  ['abcdef', 'missingNumber'],
  ['abcde1', 'missingUppercase'],
  ['Ab1!', 'invalidCharacters'],
  ['Äbcdef1A', 'invalidCharacters'],
  ['Abcd1', 'minLength'],
  ['Abcde1', undefined],
])('the password "%s" breaks %s', (password, key) => {
  expect(Object.keys(passwordValidator(new FormControl(password)) ?? {})[0]).toBe(key);
});
