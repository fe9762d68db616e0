import { expect, test } from 'vitest';
import { Failure, UserError, failureText } from './failure';

test.each<[what: string, thrown: unknown, text: string]>([
  ['the server’s message', new Failure(400, '', { error: 'Permit is locked' }), 'Permit is locked'],
  [
    'several messages of the server',
    new Failure(400, '', { error: 'x', non_field_errors: ['a', 'b'] }),
    'a,b',
  ],
  [
    'the server’s message for the user rather than its error',
    new Failure(400, '', { data: { message: 'Expired' }, error: 'x' }),
    'Expired',
  ],
  [
    'a general message for a refusal without one',
    new Failure(200, '', { error: '' }),
    'The server did not accept this',
  ],
  ['a request to sign in again after the session has ended', new Failure(401, ''), 'Please sign in again'],
  [
    'a general message for a server error',
    new Failure(502, ''),
    'The server has a problem. Please try again later',
  ],
  ['the client’s own message', new UserError('No photo was taken'), 'No photo was taken'],
  [
    'no message of an internal error',
    new TypeError("Cannot read properties of undefined (reading '_id')"),
    'Unexpected Error!',
  ],
  [
    'an explanation if a screen’s code can’t be loaded',
    new TypeError('Failed to fetch dynamically imported module: http://localhost/chunk.js'),
    "This isn't on your phone yet. Connect to a network to open it for the first time.",
  ],
  ['a message if nothing was thrown', undefined, 'Unexpected Error!'],
])('shows %s', (_what, thrown, text) => {
  expect(failureText(thrown)).toBe(text);
});
