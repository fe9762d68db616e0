/*
 * Runs the API on Fastify around one demo world, which the handlers of all prefixes share with the
 * tests. A request has its body parsed, is recorded and perhaps disturbed by the rehearsal, and is
 * then checked for a session before its handler runs. Results are wrapped in a common envelope,
 * and errors become refusals in JSON. The same chain serves network requests and those passed to
 * `answer`.
 */
import multipart from '@fastify/multipart';
import files from '@fastify/static';
import type { AddressInfo } from 'node:net';
import Fastify, { type FastifyInstance, type FastifyRequest } from 'fastify';
import { Refusal, type Subject, type UploadedForm } from './api.ts';
import { Rehearsal } from './rehearsal.ts';
import { asSent } from './store.ts';
import { subjects, surroundings } from './subjects.ts';
import { type World, demoWorld } from './world.ts';

export interface PermitServer {
  /** The server's address. If a client was given, it is served there too. */
  address: string;
  world: World;
  /** Records requests, and simulates failures. */
  rehearsal: Rehearsal;
  /** Handles a request without a network connection. Used like `fetch`. */
  answer: typeof fetch;
  stop(): Promise<void>;
}

/** Starts the whole permit server in memory. `client` is the folder of a built client to serve as well. */
export async function startPermitServer({ port = 0, client = '' } = {}): Promise<PermitServer> {
  const world = demoWorld();
  const rehearsal = new Rehearsal();
  const app = Fastify({
    bodyLimit: 20 * 1024 * 1024,
    forceCloseConnections: true,
    // Some requests arrive as "//permit".
    routerOptions: { ignoreDuplicateSlashes: true },
  });
  await app.register(multipart, { limits: { fileSize: 20 * 1024 * 1024 } });

  // The client sets the JSON content type even on requests without a body.
  const parseJson = app.getDefaultJsonParser('error', 'error');
  // An empty body is accepted and stays undefined. Other bodies lose the ids and signatures that
  // `asStored` added, so handlers can compare them with stored data.
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body ? parseJson(request, String(body), (error, sent) => done(error, asSent(sent))) : done(null),
  );

  // Fastify limits hooks and error handlers to the plugin that adds them, so those below don't
  // affect the client's static files.
  const answers = (subjects: Subject[]) => async (api: FastifyInstance) => {
    // Has to come before the rehearsal, which reads the parsed form from `request.body`.
    api.addHook('preValidation', readForm);
    // Runs before `authorise`, so a planned answer or refusal takes effect even without a session,
    // and the handler is skipped.
    api.addHook('preValidation', (request, reply) => rehearsal.play(request, reply));
    // By now the handler has done its work: the client sees a broken connection although the world
    // has changed.
    api.addHook('onSend', async (request, reply) => {
      if (rehearsal.isLost(request)) reply.raw.destroy();
    });
    api.addHook('preHandler', async (request) => authorise(request, world));
    // Fastify skips this hook for strings and buffers, so the bytes of uploaded files go out
    // unwrapped.
    api.addHook('preSerialization', async (_request, _reply, data) => ({ status: true, data, error: '' }));
    api.setErrorHandler((error, _request, reply) => {
      const { httpStatus, answer } =
        error instanceof Refusal ? error : new Refusal(String(error), { httpStatus: 500 });
      // Sent as a string, so that the hook above doesn't wrap the refusal a second time.
      reply.code(httpStatus).type('application/json').send(JSON.stringify(answer));
    });
    for (const subject of subjects) subject(api, world);
  };
  // The gateway has the same routes as the server itself.
  await app.register(answers(subjects), { prefix: '/api/v1' });
  await app.register(answers(subjects), { prefix: '/api/gateway' });
  await app.register(answers(surroundings), { prefix: '/api' });

  if (client) {
    // Without the wildcard, only files found at the start get a route. Other addresses reach the
    // handler below, which returns the client's page, or 404 under `/api/`.
    await app.register(files, { root: client, wildcard: false });
    app.setNotFoundHandler((request, reply) =>
      request.url.startsWith('/api/') ? reply.code(404).send() : reply.sendFile('index.html'),
    );
  }
  // Port 0 lets the system choose a free port, so the address can be read only after this.
  await app.listen({ port, host: 'localhost' });
  return {
    address: `http://localhost:${(app.server.address() as AddressInfo).port}`,
    world,
    rehearsal,
    answer: async (...args) => {
      const request = new Request(...args);
      // Goes through the same hooks as a network request. Only the status and the body's text are
      // passed on, not the headers.
      const { statusCode, body } = await app.inject({
        method: request.method as 'GET',
        url: request.url,
        headers: Object.fromEntries(request.headers),
        payload: Buffer.from(await request.arrayBuffer()),
      });
      return new Response(body, { status: statusCode });
    },
    stop: () => app.close(),
  };
}

/**
 * Replaces the body of a multipart request with its collected parts. If a field name is repeated,
 * `fields` keeps the last value and `parts` keeps them all.
 */
async function readForm(request: FastifyRequest): Promise<void> {
  if (!request.isMultipart()) return;
  const form: UploadedForm = { parts: [], fields: {}, files: [] };
  for await (const part of request.parts()) {
    if (part.type === 'field') {
      form.parts.push({ part: part.fieldname, text: String(part.value) });
      form.fields[part.fieldname] = String(part.value);
    } else {
      // The file has to be read completely here, or the loop wouldn't get to the next part.
      const bytes = await part.toBuffer();
      form.parts.push({
        part: part.fieldname,
        fileName: part.filename,
        type: part.mimetype,
        size: bytes.length,
      });
      form.files.push({ part: part.fieldname, name: part.filename, type: part.mimetype, bytes });
    }
  }
  request.body = form;
}

/**
 * Looks up the session on open routes too, but there a missing one is no reason to refuse.
 */
function authorise(request: FastifyRequest, world: World): void {
  const token = String(request.headers['authorization-zuvo'] ?? '').replace('Bearer ', '');
  request.session = world.sessions.get(token);
  if (!request.session && !request.routeOptions.config.open) {
    throw new Refusal('Please sign in again', { httpStatus: 401 });
  }
}
