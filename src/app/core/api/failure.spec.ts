import { expect, test } from 'vitest';
import { Failure, UserError, failureText } from './failure';

test.each<[what: string, thrown: unknown, text: string]>([
  ['the server’s words', new Failure(400, '', { error: 'Permit is locked' }), 'Permit is locked'],
  ['several of them', new Failure(400, '', { error: 'x', non_field_errors: ['a', 'b'] }), 'a,b'],
  ['its message for the user', new Failure(400, '', { data: { message: 'Expired' }, error: 'x' }), 'Expired'],
  ['a refusal without words', new Failure(200, '', { error: '' }), 'The server did not accept this'],
  ['an ended session', new Failure(401, ''), 'Please sign in again'],
  ['a broken server', new Failure(502, ''), 'The server has a problem. Please try again later'],
  ['the client’s own words', new UserError('No photo was taken'), 'No photo was taken'],
  ['a program’s', new TypeError("Cannot read properties of undefined (reading '_id')"), 'Unexpected Error!'],
  [
    'a browser’s, without a screen’s code',
    new TypeError('Failed to fetch dynamically imported module: http://localhost/chunk.js'),
    "This isn't on your phone yet. Connect to a network to open it for the first time.",
  ],
  ['nothing', undefined, 'Unexpected Error!'],
])('%s', (_what, thrown, text) => {
  expect(failureText(thrown)).toBe(text);
});
