import type { FastifyReply, FastifyRequest } from 'fastify';
import { Refusal, type RefusalDetails, type UploadedForm } from './api.ts';

/** A request as it arrived: `call` is its method and path, such as "POST permit/close-permit". */
export interface ReceivedRequest {
  call: string;
  /** The address as it was asked for, with its slashes and encoding. */
  url: string;
  query: Record<string, string>;
  headers: Record<string, unknown>;
  body: unknown;
  /** The parts of an uploaded form, in their order. */
  parts?: UploadedForm['parts'];
}

type Act = (request: FastifyRequest, reply: FastifyReply) => unknown;

/** What tests look at, and how they make the next call go wrong. */
export class Rehearsal {
  readonly requests: ReceivedRequest[] = [];
  private readonly acts: { call: string; act: Act }[] = [];
  private readonly lost = new WeakSet<FastifyRequest>();

  /** The next such call is refused with these words. */
  refuse(call: string, message: string, details?: RefusalDetails): void {
    this.acts.push({
      call,
      act: () => {
        throw new Refusal(message, details);
      },
    });
  }

  /** This happens just before the next such call. */
  before(call: string, happens: () => unknown): void {
    this.acts.push({ call, act: () => void happens() });
  }

  /** The next such call waits until the returned function is called. */
  hold(call: string): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.acts.push({ call, act: () => promise });
    return resolve;
  }

  /** The next such call is done, but its answer gets lost on the way. */
  lose(call: string): void {
    this.acts.push({ call, act: (request) => void this.lost.add(request) });
  }

  /** The next such call isn't done: the sign-in page of a guest network answers it. */
  intercept(call: string): void {
    const page = '<!doctype html><title>Guest network</title><h1>Sign in to use the network</h1>';
    this.acts.push({ call, act: (_request, reply) => reply.type('text/html').send(page) });
  }

  /** The next such call isn't done, and has this answer. */
  answer(call: string, data: unknown): void {
    this.acts.push({ call, act: (_request, reply) => reply.send(data) });
  }

  isLost(request: FastifyRequest): boolean {
    return this.lost.has(request);
  }

  async play(request: FastifyRequest, reply: FastifyReply): Promise<unknown> {
    const path = request.url.replace(/^\/api\/(v1|gateway)?\/*/, '').replace(/\?.*/, '');
    const call = `${request.method} ${path}`;
    const form = request.isMultipart() ? (request.body as UploadedForm) : undefined;
    this.requests.push({
      call,
      url: request.url,
      query: request.query as Record<string, string>,
      headers: request.headers,
      body: form ? form.fields : request.body,
      parts: form?.parts,
    });
    const next = this.acts.findIndex((planned) => planned.call === call);
    return next >= 0 ? this.acts.splice(next, 1)[0].act(request, reply) : undefined;
  }
}
