import { DEMO_PASSWORD } from './people.ts';
import { startPermitServer } from './server.ts';

/** Beside the development server, which passes "/api" on to this port. */
const PORT = 3100;

const { world } = await startPermitServer({ port: PORT });
console.log(`\nDemo accounts, all with the password ${DEMO_PASSWORD}:`);
for (const { username, full_name, roles } of world.people)
  console.log(`  ${username.padEnd(10)}${full_name} (${roles.join(', ')})`);
