// Serves the files in a folder, completely or in part.
import fs from 'node:fs';
import path from 'node:path';
import { pipeline } from 'node:stream';

const contentTypes = {
  '.json': 'application/json; charset=utf-8',
  '.bundle': 'application/zip',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.webm': 'video/webm',
  '.txt': 'text/plain; charset=utf-8',
};

export function sendFile(folder, name, request, response) {
  const sendRefusal = (status, headers = {}) => {
    response.writeHead(status, { 'Content-Length': 0, ...headers }).end();
  };
  if (request.method !== 'GET' && request.method !== 'HEAD') return sendRefusal(405, { Allow: 'GET, HEAD' });
  if (!isSafePath(name)) return sendRefusal(404);
  const file = path.join(folder, name);
  const stat = fs.statSync(file, { throwIfNoEntry: false });
  if (!stat?.isFile()) return sendRefusal(404);
  const { isPart, isValid, first, last } = parseRange(request.headers.range, stat.size);
  if (!isValid) return sendRefusal(416, { 'Content-Range': `bytes */${stat.size}` });

  response.writeHead(isPart ? 206 : 200, {
    'Content-Type': contentTypes[path.extname(name)] ?? 'application/octet-stream',
    'Content-Length': last - first + 1,
    'Accept-Ranges': 'bytes',
    'Last-Modified': stat.mtime.toUTCString(),
    ...(isPart && { 'Content-Range': `bytes ${first}-${last}/${stat.size}` }),
  });
  const hasBody = request.method === 'GET' && stat.size > 0;
  if (!hasBody) return response.end();
  return pipeline(fs.createReadStream(file, { start: first, end: last }), response, () => {});
}

// True if the path stays inside the folder and names no hidden file.
function isSafePath(name) {
  const isSafeStep = (step) => step !== '' && !step.startsWith('.') && !/[\\\0:]/.test(step);
  return name.split('/').every(isSafeStep);
}

// Returns the bytes that the Range header asks for: { isPart, isValid, first, last }. `isValid` is false if the file
// doesn't contain these bytes.
function parseRange(header, size) {
  const lastByte = size - 1;
  const partFrom = (first, last) => ({ isPart: true, isValid: first <= last, first, last });
  const [, firstText, lastText] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (firstText && lastText) return partFrom(Number(firstText), Math.min(Number(lastText), lastByte)); // "bytes=0-499"
  if (firstText) return partFrom(Number(firstText), lastByte); // "bytes=500-"
  if (lastText) return partFrom(Math.max(0, size - Number(lastText)), lastByte); // "bytes=-500", the last 500 bytes
  return { isPart: false, isValid: true, first: 0, last: lastByte };
}
