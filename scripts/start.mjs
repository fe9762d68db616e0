// `npm start`: the permit server and the client, side by side until Ctrl+C.
import { spawn } from 'node:child_process';
import { installPackages, projectEnvironment } from './setup.mjs';

installPackages();
const token = JSON.stringify(process.env.DALVO_TEST_TOKEN ?? '');
const programs = [
  ['node', 'permit-server/main.ts'],
  ['ng', 'serve', '--define', `DALVO_TEST_TOKEN=${token}`],
].map(([program, ...args]) => spawn(program, args, { stdio: 'inherit', env: projectEnvironment() }));

const stop = (code) => {
  for (const program of programs) program.kill();
  process.exitCode = code;
};
for (const program of programs) program.on('exit', (code) => stop(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0));
