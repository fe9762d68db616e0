// `npm start` runs the permit server and the client until Ctrl+C.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { fail, installPackages, projectEnvironment } from './setup.mjs';

const CLIENT = 4200;
const PERMIT_SERVER = 3100;

installPackages();
for (const port of [CLIENT, PERMIT_SERVER]) {
  if (await isTaken(port)) fail(`Port ${port} is taken: end what uses it, perhaps another "npm start".`);
}

const programs = [];
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0));

const token = JSON.stringify(process.env.DALVO_TEST_TOKEN ?? '');
start('ng', 'serve', '--port', CLIENT, '--define', `DALVO_TEST_TOKEN=${token}`);
await isServed(`http://localhost:${CLIENT}`);
// The permit server starts last, so that its address and the demo accounts are at the end of the output.
start('node', 'permit-server/main.ts');

function start(program, ...args) {
  const child = spawn(program, args, { stdio: 'inherit', env: projectEnvironment() });
  programs.push(child);
  child.on('exit', (code) => stop(code ?? 0));
}

function stop(code) {
  for (const program of programs) program.kill();
  process.exit(code);
}

function isTaken(port) {
  return new Promise((answer) => {
    const probe = createServer().once('error', () => answer(true));
    probe.listen(port, 'localhost', () => probe.close(() => answer(false)));
  });
}

/** Waits for the development server, which responds once it has built the client. */
async function isServed(address) {
  while (!(await fetch(address).catch(() => undefined))) await new Promise((wait) => setTimeout(wait, 300));
}
