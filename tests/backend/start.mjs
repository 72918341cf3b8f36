// Starts the real backend for a test, by default on a free port.
import { spawn } from 'node:child_process';

// `dataFolder` is where the backend stores its data. Returns [address, process] when the backend is ready.
export async function startBackend(dataFolder, port = 0) {
  const backend = spawn('node', ['backend/server.mjs', '--port', port, '--data', dataFolder], { stdio: ['ignore', 'pipe', 'inherit'] });
  return [await readAddress(backend.stdout), backend];
}

// The backend writes its address when it is ready.
async function readAddress(output) {
  let text = '';
  for await (const chunk of output) {
    text += chunk;
    const match = /(http:\S+)\n/.exec(text);
    if (match) return match[1];
  }
  throw new Error(`the backend has ended before it was ready: ${text}`);
}
