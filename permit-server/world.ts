import type { Session } from './api.ts';
import { type Person, demoPeople } from './people.ts';

/** All that the server knows. It begins with the demo's people and places and ends with the process. */
export interface World {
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
}

export function demoWorld(): World {
  return {
    people: demoPeople(),
    sessions: new Map(),
    release: { version: '1.0.0', url: 'https://portal.zuvo.example/download' },
    feedbackAsked: false,
    files: new Map(),
    knowsFaces: true,
  };
}
