import type { FastifyReply, FastifyRequest } from 'fastify';
import { Refusal, type RefusalDetails, type UploadedForm } from './api.ts';

/** A request as it arrived: `call` is its method and path, such as "POST permit/close-permit". */
export interface ReceivedRequest {
  call: string;
  /** The address exactly as requested, with its slashes and encoding. */
  url: string;
  query: Record<string, string>;
  headers: Record<string, unknown>;
  body: unknown;
  /** The parts of an uploaded form, in the order in which they were sent. */
  parts?: UploadedForm['parts'];
}

type Act = (request: FastifyRequest, reply: FastifyReply) => unknown;

/** Records requests for tests, and simulates failures of the next request. */
export class Rehearsal {
  readonly requests: ReceivedRequest[] = [];
  private readonly acts: { call: string; act: Act }[] = [];
  private readonly lost = new WeakSet<FastifyRequest>();

  /** Refuses the next such request with this message. */
  refuse(call: string, message: string, details?: RefusalDetails): void {
    this.acts.push({
      call,
      act: () => {
        throw new Refusal(message, details);
      },
    });
  }

  /** Runs `happens` just before the next such request is handled. */
  before(call: string, happens: () => unknown): void {
    this.acts.push({ call, act: () => void happens() });
  }

  /** Delays the next such request until the returned function is called. */
  hold(call: string): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.acts.push({ call, act: () => promise });
    return resolve;
  }

  /** Handles the next such request, but closes the connection before the response. */
  lose(call: string): void {
    this.acts.push({ call, act: (request) => void this.lost.add(request) });
  }

  /** Answers the next such request with the sign-in page of a guest Wi-Fi, without handling it. */
  intercept(call: string): void {
    const page = '<!doctype html><title>Guest network</title><h1>Sign in to use the network</h1>';
    this.acts.push({ call, act: (_request, reply) => reply.type('text/html').send(page) });
  }

  /** Answers the next such request with this data, without handling it. */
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
