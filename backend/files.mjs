// Serves the files in a folder, completely or in part.
import fs from 'node:fs';
import path from 'node:path';
import { pipeline } from 'node:stream';

const types = {
  '.json': 'application/json; charset=utf-8',
  '.bundle': 'application/zip',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.webm': 'video/webm',
  '.txt': 'text/plain; charset=utf-8',
};

// Parses the Range header "bytes=first-last" and returns [first, last]. Returns null for the whole file, and undefined if
// the file is shorter than that.
function partOf(range, size) {
  const match = /^bytes=(\d*)-(\d*)$/.exec(range ?? '');
  if (!match || (!match[1] && !match[2])) return null;
  const first = match[1] ? Number(match[1]) : Math.max(0, size - Number(match[2]));
  const last = match[1] && match[2] ? Math.min(Number(match[2]), size - 1) : size - 1;
  return first <= last ? [first, last] : undefined;
}

export function sendFile(folder, name, request, response) {
  const refuse = (status, headers = {}) => response.writeHead(status, { 'Content-Length': 0, ...headers }).end();
  if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(405, { Allow: 'GET, HEAD' });
  if (name.split('/').some((step) => !step || step.startsWith('.') || /[\\\0:]/.test(step))) return refuse(404);
  const file = path.join(folder, name);
  const stat = fs.statSync(file, { throwIfNoEntry: false });
  if (!stat?.isFile()) return refuse(404);

  const part = partOf(request.headers.range, stat.size);
  if (part === undefined) return refuse(416, { 'Content-Range': `bytes */${stat.size}` });
  const [first, last] = part ?? [0, stat.size - 1];
  response.writeHead(part ? 206 : 200, {
    'Content-Type': types[path.extname(name)] ?? 'application/octet-stream',
    'Content-Length': last - first + 1,
    'Accept-Ranges': 'bytes',
    'Last-Modified': stat.mtime.toUTCString(),
    ...(part && { 'Content-Range': `bytes ${first}-${last}/${stat.size}` }),
  });
  if (request.method === 'HEAD' || stat.size === 0) return response.end();
  pipeline(fs.createReadStream(file, { start: first, end: last }), response, () => {});
}
