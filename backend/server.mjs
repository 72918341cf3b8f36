// The local backend: node backend/server.mjs [--port N] [--host ADDRESS] [--data DIR] [--content DIR]
//
//   /api/...       endpoints: form fields in, JSON out (endpoints.mjs and endpoints/)
//   /content/...   catalogs and bundles (files.mjs)
//   /admin/...     makes the server slow or faulty on purpose, for tests (admin.mjs)
//
// What talks over sockets is a module in services/ that exports start({ server, data, accounts }).
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import { Accounts } from './accounts.mjs';
import { answerAdmin, meddle } from './admin.mjs';
import { answerEndpoint } from './endpoints.mjs';
import { sendFile } from './files.mjs';

const here = path.dirname(fileURLToPath(import.meta.url));
const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '8480' },
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string', default: path.join(here, '../build/backend') },
    content: { type: 'string', default: path.join(here, '../build/content/served') },
  },
});
fs.mkdirSync(options.data, { recursive: true });
const accounts = new Accounts(options.data);
process.stdout.on('error', () => {}); // whoever started this need not read on

const server = http.createServer(async (request, response) => {
  try {
    const place = decodeURIComponent(new URL(request.url, 'http://backend').pathname);
    if (place.startsWith('/admin/')) return await answerAdmin(place.slice(7), request, response, { accounts });
    if (await meddle(place, request, response)) return;
    if (place.startsWith('/content/')) return sendFile(options.content, place.slice(9), request, response);
    await answerEndpoint(place.slice(1), request, response, { data: options.data, accounts });
  } catch (error) {
    const isTheirs = error instanceof URIError || error.code === 'ERR_INVALID_URL' || error.status;
    if (!isTheirs) console.error(`backend: ${request.method} ${request.url}:`, error);
    if (response.headersSent) return response.destroy();
    response.writeHead(error.status ?? (isTheirs ? 400 : 500), { 'Content-Type': 'text/plain' }).end(isTheirs ? error.message : 'internal error');
  }
});

const services = path.join(here, 'services');
if (fs.existsSync(services))
  for (const name of fs.readdirSync(services).filter((file) => file.endsWith('.mjs')).sort())
    await (await import(pathToFileURL(path.join(services, name)))).start({ server, data: options.data, accounts });

server.on('error', (error) => {
  console.error(`backend: ${error.code === 'EADDRINUSE' ? `port ${options.port} is taken` : error.message}`);
  process.exit(1);
});
server.listen(Number(options.port), options.host, () => console.log(`backend: http://${options.host}:${server.address().port}`));

for (const signal of ['SIGTERM', 'SIGINT'])
  process.on(signal, () => {
    server.close(() => process.exit(0));
    server.closeAllConnections();
  });
