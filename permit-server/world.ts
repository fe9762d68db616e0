import type { Session } from './api.ts';
import { type Person, demoPeople } from './people.ts';
import { demoPermits } from './permits/demo.ts';
import type { Permit, PermitChange } from './permits/permit.ts';

/** All that the server knows. It begins with the demo's people and places and ends with the process. */
export interface World {
  /** Epoch milliseconds. Tests move it. */
  now: () => number;
  people: Person[];
  /** By token. */
  sessions: Map<string, Session>;
  /** The current version of the client, and where to get it. */
  release: { version: string; url: string };
  feedbackAsked: boolean;
  /** Uploaded files, by the name in their address. */
  files: Map<string, { type: string; bytes: Buffer }>;
  /** Whether the face check recognises the next faces. */
  knowsFaces: boolean;
  /** Oldest first, as are the change requests. */
  permits: Permit[];
  changes: PermitChange[];
  /** The latest number of each series: confined space, high risk, change requests. */
  numbers: { CS: number; HR: number; PC: number };
}

export function demoWorld(): World {
  const world: World = {
    now: Date.now,
    people: demoPeople(),
    sessions: new Map(),
    release: { version: '1.0.0', url: 'https://portal.zuvo.example/download' },
    feedbackAsked: false,
    files: new Map(),
    knowsFaces: true,
    permits: [],
    changes: [],
    numbers: { CS: 400, HR: 100, PC: 10 },
  };
  demoPermits(world);
  return world;
}
