// Handles the requests to /api. The endpoints are defined in endpoints/*.mjs. Each file exports a table of them:
//
//   export default {
//     'api/get_greeting': (form, { data, baseUrl }) => ({ msg: `Hello ${form.name}` }),
//     'api/get_coins': forPlayer((form, { account }) => ({ coins: account.balances.zc })), // only for logged-in players, see accounts.mjs
//   };
//
// `form` contains the form fields as strings, and uploaded files as { name, bytes }. The endpoint returns its JSON reply.
// The members that every reply has are added here.
//
// If something went wrong, the endpoint returns { response_code: 0, msg: '...' } with a message for the player. If the
// client can only repeat the request, it returns { status: 'E', msg: '...' }.
//
// Fields for long texts must be listed in `longFields`, and fields for files in `fileFields`.
import fs from 'node:fs';
import { fileURLToPath, pathToFileURL } from 'node:url';

const largestForm = 32 << 20;
const longestField = 2000; // characters
const longFields = {
  settings: 50_000, // includes the player's layout of the touch controls
  dn_data: 100_000, // progress in the earlier game
};
const fileFields = ['gamedata'];
const common = {
  status: 'S',
  response_code: 1,
  msg: '',
  app_config: { f_u: 'N', url: '', m: 'N', i_d: 'N', m_t: 0 },
};

const folder = new URL('./endpoints/', import.meta.url);
const endpoints = new Map();
for (const name of fs.readdirSync(fileURLToPath(folder)).filter((file) => /^[^.].*\.mjs$/.test(file)).sort())
  for (const [place, answer] of Object.entries((await import(pathToFileURL(fileURLToPath(new URL(name, folder))))).default)) {
    if (endpoints.has(place)) throw new Error(`two endpoints are called ${place}`);
    endpoints.set(place, answer);
  }

export async function readForm(request) {
  const chunks = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size > largestForm) throw Object.assign(new Error('the form is too large'), { status: 413 });
    chunks.push(chunk);
  }
  const type = request.headers['content-type'];
  if (!size || !type) return {};
  let fields;
  try {
    fields = await new Response(Buffer.concat(chunks), { headers: { 'content-type': type } }).formData();
  } catch {
    throw Object.assign(new Error('this is no form'), { status: 400 });
  }
  const form = {};
  for (const [name, value] of fields)
    form[name] = typeof value === 'string' ? value : { name: value.name, bytes: Buffer.from(await value.arrayBuffer()) };
  return form;
}

export function sendJson(response, value) {
  const text = JSON.stringify(value);
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8', 'Content-Length': Buffer.byteLength(text) }).end(text);
}

export async function answerEndpoint(place, request, response, context) {
  const answer = endpoints.get(place);
  if (!answer) throw Object.assign(new Error(`there is no endpoint ${place}`), { status: 404 });
  if (request.method !== 'POST') throw Object.assign(new Error('endpoints take a POST'), { status: 405 });
  const baseUrl = `http://${request.headers.host}`;
  const form = await readForm(request);
  for (const [name, value] of Object.entries(form))
    if (typeof value !== 'string' && !fileFields.includes(name)) throw Object.assign(new Error(`${name} is a text, not a file`), { status: 400 });
    else if (typeof value === 'string' && value.length > (Object.hasOwn(longFields, name) ? longFields[name] : longestField))
      return sendJson(response, { ...common, response_code: 0, msg: 'This text is too long. Please shorten it.' });
  const reply = request.replyOnPurpose ?? (await answer(form, { ...context, baseUrl, headers: request.headers }));
  sendJson(response, { ...common, ...reply });
}
