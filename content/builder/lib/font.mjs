import fs from 'node:fs';
import zlib from 'node:zlib';

// The font packages carry WOFF files; drawing programs want the plain font that is packed in them.
export function unpackWoff(file) {
  const packed = fs.readFileSync(file);
  const count = packed.readUInt16BE(12);
  const header = Buffer.alloc(12 + count * 16);
  header.writeUInt32BE(packed.readUInt32BE(4), 0);
  header.writeUInt16BE(count, 4);
  const power = 2 ** Math.floor(Math.log2(count));
  header.writeUInt16BE(power * 16, 6);
  header.writeUInt16BE(Math.log2(power), 8);
  header.writeUInt16BE((count - power) * 16, 10);
  const tables = [];
  let offset = header.length;
  for (let i = 0; i < count; i += 1) {
    const entry = 44 + i * 20;
    const [start, packedLength, length] = [4, 8, 12].map((at) => packed.readUInt32BE(entry + at));
    const bytes = packed.subarray(start, start + packedLength);
    const table = packedLength < length ? zlib.inflateSync(bytes) : bytes;
    packed.copy(header, 12 + i * 16, entry, entry + 4);
    packed.copy(header, 16 + i * 16, entry + 16, entry + 20);
    header.writeUInt32BE(offset, 20 + i * 16);
    header.writeUInt32BE(length, 24 + i * 16);
    const padded = Buffer.concat([table, Buffer.alloc((4 - (length % 4)) % 4)]);
    tables.push(padded);
    offset += padded.length;
  }
  return Buffer.concat([header, ...tables]);
}
