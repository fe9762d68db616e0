import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { Person } from './people.ts';
import type { World } from './world.ts';

/** Who a request comes from: a person, and the role he signed in under. */
export interface Session {
  person: Person;
  role: string;
  permitType: number;
}

/** One uploaded form, its parts in the order in which they came. */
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
    /** Answered without a valid token. */
    open?: boolean;
  }
}

/** Adds the calls of one subject. A handler returns the answer's `data`, or throws a `Refusal`. */
export type Subject = (api: FastifyInstance, world: World) => void;

/** For calls that are made before anybody has signed in. */
export const open = { config: { open: true } };

export interface RefusalDetails {
  httpStatus?: number;
  data?: unknown;
  /** What it finds wrong beside its message. */
  non_field_errors?: string[];
}

/** The server doesn't do what was asked, and says why. */
export class Refusal extends Error {
  readonly httpStatus: number;
  readonly answer: object;

  constructor(message: string, { httpStatus = 400, data = null, ...more }: RefusalDetails = {}) {
    super(message);
    this.httpStatus = httpStatus;
    this.answer = { status: false, data, error: message, ...more };
  }
}

/** The signed-in person and his role; calls that aren't open always have them. */
export function sessionOf(request: FastifyRequest): Session {
  return request.session!;
}

/** Those of his own company. */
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
