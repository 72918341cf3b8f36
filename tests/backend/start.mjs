// The real backend for a test, on a port of its own unless one is given.
import { spawn } from 'node:child_process';

// [its address, its process]
export async function startBackend(data, port = 0) {
  const server = spawn('node', ['backend/server.mjs', '--port', port, '--data', data], { stdio: ['ignore', 'pipe', 'inherit'] });
  let text = '';
  for await (const piece of server.stdout) if (/http:\S+\n/.test((text += piece))) break;
  server.stdout.resume();
  return [/http:\S+/.exec(text)[0], server];
}
