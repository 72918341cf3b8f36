// Handles the requests to /api. The endpoints are defined in endpoints/*.mjs. Each file exports a table of them:
//
//   export default {
//     'api/get_greeting': (form, { data, baseUrl }) => ({ msg: `Hello ${form.name}` }),
//     'api/get_coins': forPlayer((form, { account }) => ({ coins: account.balances.zc })), // only for logged-in players
//   };
//
// `form` contains the form fields as strings, and uploaded files as { name, bytes }. The endpoint returns its JSON reply.
// The members that every reply has are added here. The second argument is the context: { accounts, races, data, content,
// baseUrl, headers }, where `data` and `content` are folders. `forPlayer` adds the player's `account` and `login`.
//
// If the endpoint costs or grants something, wrap it in one of the functions in idempotent.mjs, too.
//
// If something went wrong, the endpoint returns { response_code: 0, msg: '...' } with a message for the player. If the
// client can only repeat the request, it returns { status: 'E', msg: '...' }.
//
// Fields for long texts must be listed in `maxLengths`, and fields for files in `fileFields`.
import fs from 'node:fs';
import { fileURLToPath } from 'node:url';
import { HttpError } from './httpError.mjs';

const maxFormSize = 32 << 20; // bytes
const defaultMaxLength = 2000; // characters of a field
const maxLengths = {
  settings: 50_000, // includes the player's layout of the touch controls
  dn_data: 100_000, // progress in the earlier game
};
const maxLengthOf = (field) => (Object.hasOwn(maxLengths, field) ? maxLengths[field] : defaultMaxLength);
const fileFields = ['gamedata'];

const commonReply = {
  status: 'S',
  response_code: 1,
  msg: '',
  app_config: { f_u: 'N', url: '', m: 'N', i_d: 'N', m_t: 0 },
};

const endpoints = await loadEndpoints(new URL('./endpoints/', import.meta.url));

async function loadEndpoints(folder) {
  const endpointsByPath = new Map();
  const files = fs.readdirSync(fileURLToPath(folder)).filter((file) => /^[^.].*\.mjs$/.test(file)).sort();
  for (const file of files) {
    const { default: table } = await import(new URL(file, folder));
    for (const [path, endpoint] of Object.entries(table)) {
      if (endpointsByPath.has(path)) throw new Error(`two endpoints are called ${path}`);
      endpointsByPath.set(path, endpoint);
    }
  }
  return endpointsByPath;
}

export async function handleApiRequest(path, request, response, context) {
  const endpoint = endpoints.get(path);
  if (!endpoint) throw new HttpError(404, `there is no endpoint ${path}`);
  if (request.method !== 'POST') throw new HttpError(405, 'endpoints take a POST');

  const form = await readForm(request);
  const baseUrl = `http://${request.headers.host}`;
  const callEndpoint = () => endpoint(form, { ...context, baseUrl, headers: request.headers });
  const reply = refusalOf(form) ?? request.replyFromFault ?? (await callEndpoint());
  sendJson(response, { ...commonReply, ...reply });
}

// Returns the reply to a form with a text that is too long. Returns undefined if the form is valid.
function refusalOf(form) {
  for (const [name, value] of Object.entries(form)) {
    const isFile = typeof value !== 'string';
    if (isFile && !fileFields.includes(name)) throw new HttpError(400, `${name} is a text, not a file`);
    if (!isFile && value.length > maxLengthOf(name)) return { response_code: 0, msg: 'This text is too long. Please shorten it.' };
  }
  return undefined;
}

export async function readForm(request) {
  const chunks = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size > maxFormSize) throw new HttpError(413, 'the form is too large');
    chunks.push(chunk);
  }
  const type = request.headers['content-type'];
  if (size === 0 || !type) return {};

  const form = {};
  const fields = await parseForm(Buffer.concat(chunks), type);
  for (const [name, value] of fields) {
    const isFile = typeof value !== 'string';
    form[name] = isFile ? { name: value.name, bytes: Buffer.from(await value.arrayBuffer()) } : value;
  }
  return form;
}

// Returns the fields as a FormData. `type` is the content type, either of a form with files or of one without.
async function parseForm(body, type) {
  try {
    return await new Response(body, { headers: { 'content-type': type } }).formData();
  } catch {
    throw new HttpError(400, 'this is no form');
  }
}

export function sendJson(response, value) {
  const text = JSON.stringify(value);
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8', 'Content-Length': Buffer.byteLength(text) }).end(text);
}
