// Starts the real backend for a test, by default on a free port.
import { spawn } from 'node:child_process';

// Returns [address, process].
export async function startBackend(data, port = 0) {
  const server = spawn('node', ['backend/server.mjs', '--port', port, '--data', data], { stdio: ['ignore', 'pipe', 'inherit'] });
  let text = '';
  for await (const piece of server.stdout) if (/http:\S+\n/.test((text += piece))) break;
  server.stdout.resume();
  return [/http:\S+/.exec(text)[0], server];
}
