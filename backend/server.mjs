// The local backend. It answers the game's requests over HTTP and runs the multiplayer races.
//
//   node backend/server.mjs --data DIR [--port N] [--race-port N] [--host ADDRESS] [--earlier DIR] [--content DIR] [--tour]
//
// Each request is answered according to the start of its path:
//   /api/...       game data: takes a form, returns JSON (endpoints.mjs, with the endpoints themselves in endpoints/)
//   /content/...   the downloadable content that the build has prepared (files.mjs)
//   /pages/...     web pages and tutorial videos that the client links to (pages/)
//   /admin/...     test controls, such as making the server slow or faulty on purpose (admin.mjs)
//
// Accounts are held in memory (accounts.mjs). Each one is saved as a JSON file in the folder `accounts` of --data.
//
// The race server (race/server.mjs) runs in the same process and uses the same accounts. Clients connect to it by
// WebSocket, on a second port. They get its address from the /api endpoints that offer races.
import { once } from 'node:events';
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import { Accounts } from './accounts.mjs';
import { answerAdmin, meddle } from './admin.mjs';
import { startAtNoon } from './days.mjs';
import { answerEndpoint } from './endpoints.mjs';
import { sendFile } from './files.mjs';
import { RaceServer } from './race/server.mjs';
import { moveFiles } from './records.mjs';

const here = path.dirname(fileURLToPath(import.meta.url));
const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '8480' },
    'race-port': { type: 'string' }, // port of the race server; by default the port after --port, or any free port with --port 0
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string' },
    earlier: { type: 'string' }, // folder that stored the data before; its files are moved to --data
    content: { type: 'string', default: path.join(here, '../build/content/served') },
    // Set when people play: new players get the tutorial. Without this option the backend serves test scripts, and its
    // day starts at noon.
    tour: { type: 'boolean', default: false },
  },
});
if (!options.data) throw new Error('--data DIR is missing: where accounts are kept');
fs.mkdirSync(options.data, { recursive: true });
if (fs.existsSync(options.earlier ?? '')) moveFiles(options.earlier, options.data);
if (!options.tour) startAtNoon();
const accounts = new Accounts(options.data, options.tour);
process.stdout.on('error', () => {}); // Keep running when the program that started the backend stops reading its output.

const server = http.createServer(async (request, response) => {
  try {
    const place = decodeURIComponent(new URL(request.url, 'http://backend').pathname);
    if (place.startsWith('/admin/')) return await answerAdmin(place.slice(7), request, response, { accounts, races });
    if (await meddle(place, request, response)) return;
    if (place.startsWith('/content/')) return sendFile(options.content, place.slice(9), request, response);
    if (place.startsWith('/pages/')) return sendFile(path.join(here, 'pages'), place.slice(7), request, response);
    await answerEndpoint(place.slice(1), request, response, { data: options.data, content: options.content, accounts, races });
  } catch (error) {
    const isTheirs = error instanceof URIError || error.code === 'ERR_INVALID_URL' || error.status;
    if (!isTheirs) console.error(`backend: ${request.method} ${request.url}:`, error);
    if (response.headersSent) return response.destroy();
    response.writeHead(error.status ?? (isTheirs ? 400 : 500), { 'Content-Type': 'text/plain' }).end(isTheirs ? error.message : 'internal error');
  }
});

const races = new RaceServer(accounts, server);
const listening = (port, start) =>
  start().catch((error) => {
    console.error(`backend: ${error.code === 'EADDRINUSE' ? `port ${port} is taken` : error.message}`);
    process.exit(1);
  });
const port = Number(options.port);
const racePort = Number(options['race-port'] ?? (port && port + 1));
await listening(racePort, () => races.listen(racePort, options.host));
const listen = async (port) => {
  server.listen(port, options.host);
  await once(server, 'listening');
};
// --port 0 means any free port. Try the port of the previous run first: clients cache pictures by URL, which contains the
// port.
const lastPort = path.join(options.data, 'port');
await listening(port, () => (port || !fs.existsSync(lastPort) ? listen(port) : listen(Number(fs.readFileSync(lastPort))).catch(() => listen(0))));
fs.writeFileSync(lastPort, `${server.address().port}`);
console.log(`backend: http://${options.host}:${server.address().port}`);

for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => process.exit(0));
