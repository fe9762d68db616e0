import { type RequestListener, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import type { Failure } from './failure';
import { request } from './request';

async function serve(answer: RequestListener): Promise<string> {
  const server = createServer(answer).listen(0, 'localhost');
  onTestFinished(() => void server.close().closeAllConnections());
  await new Promise((listens) => server.once('listening', listens));
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

const answers =
  (status: number, body: unknown): RequestListener =>
  (_request, response) =>
    response.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body));

test.each([
  ['its data', answers(200, { status: true, data: { version: '1' } }), { version: '1' }],
  ['no data', answers(200, { status: true }), undefined],
])('returns %s of an accepted request', async (_what, answer, data) => {
  expect(await request(await serve(answer))).toEqual(data);
});

const refusal = { status: false, data: { errorcode: '2051' }, error: 'Password expired' };
const HOTSPOT = '<!doctype html><title>Welcome to Free Airport Wi-Fi</title>';

test.each<[string, RequestListener, Partial<Failure>]>([
  ['an HTTP error', answers(400, refusal), { httpStatus: 400, response: refusal }],
  ['a refusal with HTTP status 200', answers(200, refusal), { httpStatus: 200, response: refusal }],
  [
    'an HTTP error without a message',
    answers(502, HOTSPOT),
    { httpStatus: 502, message: expect.stringContaining('Please try again') },
  ],
  [
    'the sign-in page of a Wi-Fi',
    answers(200, HOTSPOT),
    { message: "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first." },
  ],
  [
    'a broken connection',
    ({ socket }) => socket.destroy(),
    { message: 'No response from the server. Check your connection, then try again.' },
  ],
  [
    'a redirect to another server',
    (_request, response) => response.writeHead(307, { location: 'http://elsewhere.example' }).end(),
    { httpStatus: 0, message: 'No response from the server. Check your connection, then try again.' },
  ],
  [
    'a missing response',
    () => undefined,
    { httpStatus: 0, message: 'No response from the server. Check your connection, then try again.' },
  ],
  [
    'an incomplete response',
    (_request, response) => response.write('{'),
    { message: 'No response from the server. Check your connection, then try again.' },
  ],
])('reports %s as a failure', async (_what, answer, failure) => {
  await expect(request(await serve(answer), { timeLimit: 500 })).rejects.toMatchObject(failure);
});
