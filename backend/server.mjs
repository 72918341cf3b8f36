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
import { handleAdminRequest } from './admin.mjs';
import { setDayClockToNoon } from './days.mjs';
import { handleApiRequest, sendJson } from './endpoints.mjs';
import { applyFault, recordRequest } from './faults.mjs';
import { sendFile } from './files.mjs';
import { RaceServer } from './race/server.mjs';
import { moveFiles } from './records.mjs';
import { rewardFriendsAfterRaces } from './referrals.mjs';

const backendFolder = path.dirname(fileURLToPath(import.meta.url));
const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '8480' },
    'race-port': { type: 'string' }, // port of the race server; by default the port after --port, or any free port with --port 0
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string' },
    earlier: { type: 'string' }, // folder that stored the data before; its files are moved to --data
    content: { type: 'string', default: path.join(backendFolder, '../build/content/served') },
    // Set when people play: new players get the tutorial. Without this option the backend serves test scripts, and sets
    // its day clock to noon.
    tour: { type: 'boolean', default: false },
  },
});
if (!options.data) throw new Error('--data DIR is missing: where accounts are kept');
process.stdout.on('error', () => {}); // Keep running when the program that started the backend stops reading its output.

// ---- the data ----

fs.mkdirSync(options.data, { recursive: true });
if (fs.existsSync(options.earlier ?? '')) moveFiles(options.earlier, options.data);
if (!options.tour) setDayClockToNoon();
const accounts = new Accounts(options.data, options.tour);

// ---- answering requests ----

const server = http.createServer(async (request, response) => {
  try {
    await handleRequest(request, response);
  } catch (error) {
    sendError(error, request, response);
  }
});
const races = new RaceServer(accounts, server);
rewardFriendsAfterRaces(accounts);

async function handleRequest(request, response) {
  const requestPath = decodeURIComponent(new URL(request.url, 'http://backend').pathname);
  const startsWith = (folder) => requestPath.startsWith(folder);
  const pathIn = (folder) => requestPath.slice(folder.length);
  if (startsWith('/admin/')) {
    await handleAdminRequest(pathIn('/admin/'), request, response, { accounts, races });
    return;
  }

  recordRequest(requestPath, request);
  const isAnswered = await applyFault(requestPath, request, response);
  if (isAnswered) return;
  if (startsWith('/content/')) sendFile(options.content, pathIn('/content/'), request, response);
  else if (startsWith('/pages/')) sendFile(path.join(backendFolder, 'pages'), pathIn('/pages/'), request, response);
  else await handleApiRequest(pathIn('/'), request, response, { data: options.data, content: options.content, accounts, races });
}

function sendError(error, request, response) {
  const isConnectionLost = error.code === 'ECONNRESET'; // before the whole request had arrived
  const isCallersFault = isConnectionLost || error instanceof URIError || error.code === 'ERR_INVALID_URL' || error.status !== undefined;
  if (!isCallersFault) console.error(`backend: ${request.method} ${request.url}:`, error);
  if (response.headersSent) {
    response.destroy();
    return;
  }
  if (error.code === 'ENOSPC') {
    sendJson(response, { status: 'E', msg: 'The disk is full. Delete some files, then try again.' });
    return;
  }
  const status = isCallersFault ? (error.status ?? 400) : 500;
  const message = isCallersFault ? error.message : 'internal error';
  response.writeHead(status, { 'Content-Type': 'text/plain' }).end(message);
}

// ---- listening ----

const anyFreePort = 0;
const port = Number(options.port);
const defaultRacePort = port === anyFreePort ? anyFreePort : port + 1;
const racePort = Number(options['race-port'] ?? defaultRacePort);
const portFile = path.join(options.data, 'port'); // contains the port of the previous run

await listenOrExit(racePort, () => races.listen(racePort, options.host));
await listenOrExit(port, () => (port === anyFreePort ? listenOnFreePort() : listenOn(port)));
fs.writeFileSync(portFile, `${server.address().port}`);
console.log(`backend: http://${options.host}:${server.address().port}`);

for (const signal of ['SIGTERM', 'SIGINT']) process.on(signal, () => process.exit(0));

// Calls `listen`, and ends the process if that fails.
async function listenOrExit(wantedPort, listen) {
  try {
    await listen();
  } catch (error) {
    const isPortTaken = error.code === 'EADDRINUSE';
    console.error(`backend: ${isPortTaken ? `port ${wantedPort} is taken` : error.message}`);
    process.exit(1);
  }
}

async function listenOn(wantedPort) {
  server.listen(wantedPort, options.host);
  await once(server, 'listening');
}

// Tries the port of the previous run first: clients cache pictures by URL, which contains the port.
async function listenOnFreePort() {
  const previousPort = fs.existsSync(portFile) ? Number(fs.readFileSync(portFile)) : anyFreePort;
  try {
    await listenOn(previousPort);
  } catch {
    await listenOn(anyFreePort);
  }
}
