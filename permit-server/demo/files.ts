import { readFileSync, readdirSync } from 'node:fs';

const FOLDER = `${import.meta.dirname}/pictures`;

/** Our own drawings, as if they had been uploaded. */
export function demoFiles(): Map<string, { type: string; bytes: Buffer }> {
  return new Map(
    readdirSync(FOLDER).map((name) => {
      const type = name.endsWith('.png') ? 'image/png' : 'image/svg+xml';
      return [name, { type, bytes: readFileSync(`${FOLDER}/${name}`) }];
    }),
  );
}
