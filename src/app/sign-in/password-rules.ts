/** The rules for a new password, in the order in which they are checked. */
const RULES = [
  { key: 'missingNumber', test: /[0-9]/, message: '**Password must contain at least one number.' },
  {
    key: 'missingUppercase',
    test: /[A-Z]/,
    message: '**Password must contain at least one uppercase letter.',
  },
  {
    key: 'invalidCharacters',
    test: /^[A-Za-z0-9]*$/,
    message: '**Password must only contain alphanumeric characters.',
  },
  { key: 'minLength', test: /^.{6,}$/, message: '**Password must be at least 6 characters long.' },
];

/** Returns the first rule that the password breaks, or undefined. */
export function brokenRule(password: string) {
  return RULES.find(({ test }) => !test.test(password));
}
