import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Person } from './people.ts';
import type { World } from './world.ts';

/** The signed-in user, and the role chosen at sign-in. */
export interface Session {
  person: Person;
  role: string;
  permitType: number;
}

/** An uploaded form, with its parts in the order in which they were sent. */
export interface UploadedForm {
  parts: FormPart[];
  fields: Record<string, string>;
  files: { part: string; name: string; type: string; bytes: Buffer }[];
}
type FormPart =
  { part: string; text: string } | { part: string; fileName: string; type: string; size: number };

declare module 'fastify' {
  interface FastifyRequest {
    session?: Session;
  }
  interface FastifyContextConfig {
    /** The request needs no valid token. */
    open?: boolean;
  }
}

/** Registers the routes of one subject. A handler returns the response's `data`, or throws a `Refusal`. */
export type Subject = (api: FastifyInstance, world: World) => void;

/** Route option for requests that are possible without signing in. */
export const open = { config: { open: true } };

export interface RefusalDetails {
  httpStatus?: number;
  data?: unknown;
  /** Further errors besides the message. */
  non_field_errors?: string[];
}

/** The server refuses a request; the message says why. */
export class Refusal extends Error {
  readonly httpStatus: number;
  readonly answer: object;

  constructor(message: string, { httpStatus = 400, data = null, ...more }: RefusalDetails = {}) {
    super(message);
    this.httpStatus = httpStatus;
    this.answer = { status: false, data, error: message, ...more };
  }
}

/** The session of a request. All requests have one, except those to `open` routes. */
export function sessionOf(request: FastifyRequest): Session {
  return request.session!;
}

/** The items that belong to the signed-in user's tenant. */
export function ofOwnTenant<T extends { tenant_id: string }>(things: T[], request: FastifyRequest): T[] {
  const { tenant_id } = sessionOf(request).person;
  return things.filter((thing) => thing.tenant_id === tenant_id);
}

export function formOf(request: FastifyRequest): UploadedForm {
  return request.body as UploadedForm;
}

export function found<T>(thing: T | undefined, name: string): T {
  if (thing === undefined) throw new Refusal(`${name} not found`, { httpStatus: 404 });
  return thing;
}

export function byId<T extends { _id: string }>(things: T[], id: string | undefined, name: string): T {
  return found(
    things.find(({ _id }) => _id === id),
    name,
  );
}
