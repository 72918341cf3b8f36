// The local backend: node backend/server.mjs [--port N] [--race-port N] [--host ADDRESS] --data DIR [--earlier DIR] [--content DIR] [--tour]
//
//   /api/...       endpoints: form fields in, JSON out (endpoints.mjs and endpoints/)
//   /content/...   catalogs and bundles (files.mjs)
//   /pages/...     what the client's links open, and the films of its help (pages/)
//   /admin/...     makes the server slow or faulty on purpose, for tests (admin.mjs)
//
// Races are run over sockets, on a port of their own (race/).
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
    'race-port': { type: 'string' }, // the next one, or any that is free when the first one is
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string' },
    earlier: { type: 'string' }, // where the data was kept before: it moves
    content: { type: 'string', default: path.join(here, '../build/content/served') },
    tour: { type: 'boolean', default: false }, // for players: shows new ones round; without it, it is noon for scripts
  },
});
if (!options.data) throw new Error('--data DIR is missing: where accounts are kept');
fs.mkdirSync(options.data, { recursive: true });
if (fs.existsSync(options.earlier ?? '')) moveFiles(options.earlier, options.data);
if (!options.tour) startAtNoon();
const accounts = new Accounts(options.data, options.tour);
process.stdout.on('error', () => {}); // whoever started this need not read on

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
// With any port, the last one again if it is free: clients keep pictures by their address.
const lastPort = path.join(options.data, 'port');
await listening(port, () => (port || !fs.existsSync(lastPort) ? listen(port) : listen(Number(fs.readFileSync(lastPort))).catch(() => listen(0))));
fs.writeFileSync(lastPort, `${server.address().port}`);
console.log(`backend: http://${options.host}:${server.address().port}`);

for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => process.exit(0));
