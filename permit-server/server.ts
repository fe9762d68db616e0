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
  /** Where it listens; the client is served there too when it was given. */
  address: string;
  world: World;
  /** What it was asked, and what it will answer wrongly on purpose. */
  rehearsal: Rehearsal;
  /** Answers a request that takes no network, as `fetch` would. */
  answer: typeof fetch;
  stop(): Promise<void>;
}

/** The permit server's whole interface, in memory. With `client`, a folder, it serves the built client as well. */
export async function startPermitServer({ port = 0, client = '' } = {}): Promise<PermitServer> {
  const world = demoWorld();
  const rehearsal = new Rehearsal();
  const app = Fastify({
    bodyLimit: 20 * 1024 * 1024,
    forceCloseConnections: true,
    // Some calls arrive as "//permit".
    routerOptions: { ignoreDuplicateSlashes: true },
  });
  await app.register(multipart, { limits: { fileSize: 20 * 1024 * 1024 } });

  // The client says that it sends JSON even where it sends nothing.
  const parseJson = app.getDefaultJsonParser('error', 'error');
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body ? parseJson(request, String(body), (error, sent) => done(error, asSent(sent))) : done(null),
  );

  const answers = (subjects: Subject[]) => async (api: FastifyInstance) => {
    api.addHook('preValidation', readForm);
    api.addHook('preValidation', (request, reply) => rehearsal.play(request, reply));
    api.addHook('onSend', async (request, reply) => {
      if (rehearsal.isLost(request)) reply.raw.destroy();
    });
    api.addHook('preHandler', async (request) => authorise(request, world));
    api.addHook('preSerialization', async (_request, _reply, data) => ({ status: true, data, error: '' }));
    api.setErrorHandler((error, _request, reply) => {
      const { httpStatus, answer } =
        error instanceof Refusal ? error : new Refusal(String(error), { httpStatus: 500 });
      reply.code(httpStatus).type('application/json').send(JSON.stringify(answer));
    });
    for (const subject of subjects) subject(api, world);
  };
  // The gateway answers the same calls as the server itself.
  await app.register(answers(subjects), { prefix: '/api/v1' });
  await app.register(answers(subjects), { prefix: '/api/gateway' });
  await app.register(answers(surroundings), { prefix: '/api' });

  if (client) {
    await app.register(files, { root: client, wildcard: false });
    app.setNotFoundHandler((request, reply) =>
      request.url.startsWith('/api/') ? reply.code(404).send() : reply.sendFile('index.html'),
    );
  }
  await app.listen({ port, host: 'localhost' });
  return {
    address: `http://localhost:${(app.server.address() as AddressInfo).port}`,
    world,
    rehearsal,
    answer: async (...asked) => {
      const request = new Request(...asked);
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

async function readForm(request: FastifyRequest): Promise<void> {
  if (!request.isMultipart()) return;
  const form: UploadedForm = { parts: [], fields: {}, files: [] };
  for await (const part of request.parts()) {
    if (part.type === 'field') {
      form.parts.push({ part: part.fieldname, text: String(part.value) });
      form.fields[part.fieldname] = String(part.value);
    } else {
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

function authorise(request: FastifyRequest, world: World): void {
  const token = String(request.headers['authorization-zuvo'] ?? '').replace('Bearer ', '');
  request.session = world.sessions.get(token);
  if (!request.session && !request.routeOptions.config.open) {
    throw new Refusal('Please sign in again', { httpStatus: 401 });
  }
}
