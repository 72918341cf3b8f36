import fs from 'node:fs';
import path from 'node:path';

// Replaces a file in one step, so that an interrupted build never leaves half a file behind.
// A hard link to the old file keeps the old content.
export function replaceFile(file, content) {
  fs.writeFileSync(`${file}.new`, content);
  fs.renameSync(`${file}.new`, file);
}

// Creates the file and its folder if necessary.
export function writeIfChanged(file, content) {
  const bytes = Buffer.from(content);
  if (fs.existsSync(file) && fs.readFileSync(file).equals(bytes)) return;
  fs.mkdirSync(path.dirname(file), { recursive: true });
  replaceFile(file, bytes);
}

// Returns {} if the file doesn't exist.
export const readJsonIfExists = (file) => (fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, 'utf8')) : {});
