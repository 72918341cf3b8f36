// Unpacks fonts. The font packages contain WOFF files, whose tables are compressed. The library that draws pictures can only
// read plain font files.
import fs from 'node:fs';
import zlib from 'node:zlib';

// Both formats begin with a header and a table directory, which has an entry for each table. The sizes are in bytes.
const woff = { headerSize: 44, entrySize: 20 };
const plainFont = { headerSize: 12, entrySize: 16 };

// Returns the content of a plain font file.
export function unpackWoff(file) {
  const packed = fs.readFileSync(file);
  const fontType = packed.readUInt32BE(4);
  const tableCount = packed.readUInt16BE(12);
  const tables = Array.from({ length: tableCount }, (_, i) => readTable(packed, woff.headerSize + i * woff.entrySize));
  return Buffer.concat([fontHeader(fontType, tableCount), tableDirectory(tables), ...tables.map(({ bytes }) => paddedTable(bytes))]);
}

// An entry has five fields of 4 bytes: name, start, packed length, length and checksum.
function readTable(packed, entryStart) {
  const start = packed.readUInt32BE(entryStart + 4);
  const packedLength = packed.readUInt32BE(entryStart + 8);
  const length = packed.readUInt32BE(entryStart + 12);
  const bytes = packed.subarray(start, start + packedLength);
  return {
    name: packed.subarray(entryStart, entryStart + 4),
    checksum: packed.readUInt32BE(entryStart + 16),
    bytes: packedLength < length ? zlib.inflateSync(bytes) : bytes,
  };
}

function fontHeader(fontType, tableCount) {
  const header = Buffer.alloc(plainFont.headerSize);
  header.writeUInt32BE(fontType, 0);
  header.writeUInt16BE(tableCount, 4);
  // The last three numbers are for a binary search in the table directory. It starts with the first 2 ** exponent entries.
  const exponent = Math.floor(Math.log2(tableCount));
  const searchRange = 2 ** exponent * plainFont.entrySize;
  header.writeUInt16BE(searchRange, 6);
  header.writeUInt16BE(exponent, 8);
  header.writeUInt16BE(tableCount * plainFont.entrySize - searchRange, 10);
  return header;
}

// An entry has four fields of 4 bytes: name, checksum, start and length.
function tableDirectory(tables) {
  const directory = Buffer.alloc(tables.length * plainFont.entrySize);
  let tableStart = plainFont.headerSize + directory.length;
  tables.forEach(({ name, checksum, bytes }, i) => {
    const entryStart = i * plainFont.entrySize;
    name.copy(directory, entryStart);
    directory.writeUInt32BE(checksum, entryStart + 4);
    directory.writeUInt32BE(tableStart, entryStart + 8);
    directory.writeUInt32BE(bytes.length, entryStart + 12);
    tableStart += paddedTable(bytes).length;
  });
  return directory;
}

// Adds zeros to the end of a table, because the next one has to begin at a multiple of 4 bytes.
const paddedTable = (bytes) => Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4)]);
