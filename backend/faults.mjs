// Faults that tests cause on purpose with /admin/fault: slow, wrong or missing replies. Also records the requests received.
import { Transform } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

const maxRequests = 1000; // recorded
const sendInterval = 20; // milliseconds between the parts of a slow reply

let faults = []; // { path, timesLeft, reply, delay, status, bytesPerSecond, cutAfter, corrupt }, see admin.mjs
let requests = [];

// Adds a fault that is described by the fields of a form.
export function addFault({ path = '/', times = 1, reply, ...otherFields }) {
  const fault = { path, timesLeft: Number(times) || Infinity, reply: reply && JSON.parse(reply) };
  for (const [name, text] of Object.entries(otherFields)) fault[name] = Number(text);
  faults.push(fault);
}

export function resetFaults() {
  faults = [];
  requests = [];
}
export const recordedRequests = () => requests;

export function recordRequest(path, { method, headers }) {
  requests.push({ method, path, range: headers.range });
  if (requests.length > maxRequests) requests.shift();
}

// Returns the first fault that is set for this path, or undefined. Removes the fault after its last request.
function takeFaultFor(path) {
  const fault = faults.find(({ path: affectedPath }) => path.startsWith(affectedPath));
  if (!fault) return undefined;
  fault.timesLeft -= 1;
  if (fault.timesLeft <= 0) faults = faults.filter((other) => other !== fault);
  return fault;
}

// Applies the first fault that is set for this path. Returns true if the request has been answered.
export async function applyFault(path, request, response) {
  const fault = takeFaultFor(path);
  if (!fault) return false;
  if (fault.delay) await sleep(fault.delay);
  if (fault.status) {
    response.writeHead(fault.status, { 'Content-Type': 'text/plain' }).end('refused on purpose');
    return true;
  }
  request.replyFromFault = fault.reply; // instead of the endpoint's reply
  const affectsBody = fault.bytesPerSecond || fault.cutAfter !== undefined || fault.corrupt;
  if (affectsBody) distortBody(response, fault);
  return false;
}

// Passes the body of the response through a stream that sends it slowly, cuts it off, or changes its first byte.
function distortBody(response, fault) {
  const write = response.write.bind(response);
  const end = response.end.bind(response);
  const stream = new Transform({
    transform: distortingTransform(response, write, fault),
    flush(done) {
      end();
      done();
    },
  });
  stream.resume();
  stream.on('drain', () => response.emit('drain'));
  response.on('close', () => stream.destroy());
  response.write = (chunk, encoding, done) => stream.write(chunk, encoding, done);
  response.end = (chunk) => {
    stream.end(chunk);
    return response;
  };
}

// Returns the stream's function that sends a piece of the body. `write` sends bytes to the client.
function distortingTransform(response, write, { bytesPerSecond, cutAfter = Infinity, corrupt }) {
  const maxPartSize = bytesPerSecond ? Math.max(1, Math.ceil((bytesPerSecond * sendInterval) / 1000)) : Infinity;
  let bytesSent = 0;
  return async (chunk, encoding, done) => {
    const bytes = Buffer.from(chunk);
    const isFirstPiece = bytesSent === 0;
    if (corrupt && isFirstPiece) bytes[0] ^= 0xff;
    for (let start = 0; start < bytes.length && !response.destroyed; start += maxPartSize) {
      const part = bytes.subarray(start, start + maxPartSize);
      const isCutHere = bytesSent + part.length > cutAfter;
      if (isCutHere) {
        write(part.subarray(0, cutAfter - bytesSent), () => response.socket?.destroySoon());
        return; // without `done`, nothing more is sent
      }
      write(part);
      bytesSent += part.length;
      if (bytesPerSecond) await sleep(sendInterval);
    }
    done();
  };
}
