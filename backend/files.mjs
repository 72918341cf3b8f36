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
  const refuse = (status, headers = {}) => response.writeHead(status, { 'Content-Length': 0, ...headers }).end();
  if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(405, { Allow: 'GET, HEAD' });
  if (!isSafePath(name)) return refuse(404);
  const file = path.join(folder, name);
  const stat = fs.statSync(file, { throwIfNoEntry: false });
  if (!stat?.isFile()) return refuse(404);

  const { isPart, isValid, first, last } = requestedRange(request.headers.range, stat.size);
  if (!isValid) return refuse(416, { 'Content-Range': `bytes */${stat.size}` });
  response.writeHead(isPart ? 206 : 200, {
    'Content-Type': contentTypes[path.extname(name)] ?? 'application/octet-stream',
    'Content-Length': last - first + 1,
    'Accept-Ranges': 'bytes',
    'Last-Modified': stat.mtime.toUTCString(),
    ...(isPart && { 'Content-Range': `bytes ${first}-${last}/${stat.size}` }),
  });
  if (request.method === 'HEAD' || stat.size === 0) return response.end();
  return pipeline(fs.createReadStream(file, { start: first, end: last }), response, () => {});
}

// True if the path stays inside the folder and names no hidden file.
const isSafePath = (name) => name.split('/').every((step) => step && !step.startsWith('.') && !/[\\\0:]/.test(step));

// Returns the bytes that the Range header asks for, such as "bytes=0-499", "bytes=500-" or "bytes=-500" (the last 500
// bytes): { isPart, isValid, first, last }. `isValid` is false if the file is too short.
function requestedRange(header, size) {
  const [, firstText, lastText] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!firstText && !lastText) return { isPart: false, isValid: true, first: 0, last: size - 1 };
  const first = firstText ? Number(firstText) : Math.max(0, size - Number(lastText));
  const last = firstText && lastText ? Math.min(Number(lastText), size - 1) : size - 1;
  return { isPart: true, isValid: first <= last, first, last };
}
