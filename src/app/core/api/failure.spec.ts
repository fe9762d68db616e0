import { describe, expect, test } from 'vitest';
import { Failure, type FailureWords, Told, failureText } from './failure';

const refused = (answer: Failure['answer']) => new Failure(400, 'Bad Request', answer);

describe('the text of a failure', () => {
  test.each<[FailureWords, unknown, string]>([
    ['usual', refused({ error: 'Permit is locked' }), 'Permit is locked'],
    ['usual', refused({ error: '' }), 'Bad Request'],
    ['usual', new Error('No face detected!'), 'No face detected!'],
    ['usual', undefined, 'Unexpected Error!'],
    ['usual', { unexpected: true }, 'Unexpected Error!'],
    ['draft', refused({ error: 'x', non_field_errors: ['a', 'b'] }), 'a,b'],
    ['draft', refused({ error: 'Permit is locked' }), 'Permit is locked'],
    ['permit', refused({ error: 'Permit is locked' }), 'Bad Request'],
    ['permit', refused({ error: 'x', non_field_errors: ['a', 'b'] }), 'a,b'],
    ['permit', new Failure(400, '', { error: 'Permit is locked' }), 'Permit is locked'],
    ['permit', new Failure(400, ''), 'Bad Request'],
    ['permit', new Error('No face detected!'), 'Error: No face detected!'],
    ['permit', new Told('No photo was taken'), 'No photo was taken'],
    ['permit', new Error(), 'Unexpected Error!'],
    ['team', refused({ error: 'Permit is locked' }), 'Bad Request'],
    ['team', new Error('No face detected!'), 'No face detected!'],
    ['signIn', refused({ error: 'x', data: { message: 'Password expired' } }), 'Password expired'],
  ])('%s %o reads %s', (words, thrown, text) => {
    expect(failureText(thrown, words)).toBe(text);
  });
});
