// Unpacks fonts. The font packages contain WOFF files, whose tables are compressed. The library that draws pictures can only
// read plain font files.
import fs from 'node:fs';
import zlib from 'node:zlib';

// Sizes of the headers and of the entries in the table directories, in bytes.
const woff = { headerSize: 44, entrySize: 20 };
const font = { headerSize: 12, entrySize: 16 };

// Returns the content of a plain font file.
export function unpackWoff(file) {
  const packed = fs.readFileSync(file);
  const fontType = packed.readUInt32BE(4);
  const tableCount = packed.readUInt16BE(12);
  const tables = Array.from({ length: tableCount }, (_, i) => readTable(packed, woff.headerSize + i * woff.entrySize));
  return Buffer.concat([fontHeader(fontType, tableCount), tableDirectory(tables), ...tables.map(({ bytes }) => padded(bytes))]);
}

function readTable(packed, entry) {
  const start = packed.readUInt32BE(entry + 4);
  const packedLength = packed.readUInt32BE(entry + 8);
  const length = packed.readUInt32BE(entry + 12);
  const bytes = packed.subarray(start, start + packedLength);
  return {
    name: packed.subarray(entry, entry + 4),
    checksum: packed.readUInt32BE(entry + 16),
    bytes: packedLength < length ? zlib.inflateSync(bytes) : bytes,
  };
}

function fontHeader(fontType, tableCount) {
  const header = Buffer.alloc(font.headerSize);
  header.writeUInt32BE(fontType, 0);
  header.writeUInt16BE(tableCount, 4);
  // The last three numbers help programs to search the table directory: they are based on the largest power of 2 in its length.
  const exponent = Math.floor(Math.log2(tableCount));
  const searchRange = 2 ** exponent * font.entrySize;
  header.writeUInt16BE(searchRange, 6);
  header.writeUInt16BE(exponent, 8);
  header.writeUInt16BE(tableCount * font.entrySize - searchRange, 10);
  return header;
}

function tableDirectory(tables) {
  const directory = Buffer.alloc(tables.length * font.entrySize);
  let tableStart = font.headerSize + directory.length;
  tables.forEach(({ name, checksum, bytes }, i) => {
    const entry = i * font.entrySize;
    name.copy(directory, entry);
    directory.writeUInt32BE(checksum, entry + 4);
    directory.writeUInt32BE(tableStart, entry + 8);
    directory.writeUInt32BE(bytes.length, entry + 12);
    tableStart += padded(bytes).length;
  });
  return directory;
}

// Each table has to begin at a multiple of 4 bytes.
const padded = (bytes) => Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4)]);
