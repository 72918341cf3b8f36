// Starts the real backend for a test.
import { spawn } from 'node:child_process';

// Starts the backend, and returns [address, process] when the backend is ready. The backend stores its data in `dataFolder`. If `port` is
// 0, the system chooses a free port.
export async function startBackend(dataFolder, port = 0) {
  const backend = spawn('node', ['backend/server.mjs', '--port', port, '--data', dataFolder], { stdio: ['ignore', 'pipe', 'inherit'] });
  return [await readAddress(backend.stdout), backend];
}

// Waits until the backend prints its address, which means that the backend is ready. Returns the address.
async function readAddress(output) {
  let text = '';
  for await (const chunk of output) {
    text += chunk;
    const match = /(http:\S+)\n/.exec(text);
    if (match) return match[1];
  }
  throw new Error(`the backend has ended before it was ready: ${text}`);
}
