// Faults that tests cause on purpose with /admin/fault: slow, wrong or missing replies. Also records the requests received.
import { Transform } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

const maxRequests = 1000; // recorded
const sendInterval = 20; // milliseconds between the parts of a slow reply

let faults = []; // { path, timesLeft, reply, delay, status, bytesPerSecond, cutAfter, corrupt }, see admin.mjs
let requests = [];

// Adds a fault that is described by the fields of a form.
export function addFault({ path = '/', times = 1, reply, ...numberTexts }) {
  const numbers = Object.fromEntries(Object.entries(numberTexts).map(([name, text]) => [name, Number(text)]));
  faults.push({ path, timesLeft: Number(times) || Infinity, reply: reply && JSON.parse(reply), ...numbers });
}

export function resetFaults() {
  faults = [];
  requests = [];
}
export const recordedRequests = () => requests;

// Applies the first fault that is set for this path. Returns true if the request has been answered.
export async function applyFault(path, request, response) {
  requests.push({ method: request.method, path, range: request.headers.range });
  if (requests.length > maxRequests) requests.shift();

  const fault = faults.find(({ path: start }) => path.startsWith(start));
  if (!fault) return false;
  fault.timesLeft -= 1;
  if (fault.timesLeft <= 0) faults = faults.filter((other) => other !== fault);

  if (fault.delay) await sleep(fault.delay);
  if (fault.status) {
    response.writeHead(fault.status, { 'Content-Type': 'text/plain' }).end('refused on purpose');
    return true;
  }
  request.replyFromFault = fault.reply;
  if (fault.bytesPerSecond || fault.cutAfter !== undefined || fault.corrupt) distortBody(response, fault);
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
  let bytesSent = 0;
  return async (chunk, encoding, done) => {
    const bytes = Buffer.from(chunk);
    if (corrupt && bytesSent === 0) bytes[0] ^= 0xff;
    const partSize = bytesPerSecond ? Math.max(1, Math.ceil((bytesPerSecond * sendInterval) / 1000)) : bytes.length;
    for (let start = 0; start < bytes.length && !response.destroyed; start += partSize) {
      const part = bytes.subarray(start, start + partSize);
      if (bytesSent + part.length > cutAfter) {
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
