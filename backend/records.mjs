// Records of one kind, each a JSON file of its own: FOLDER/ID.json. All are held in memory; a file is written whole or
// stays as it was.
import fs from 'node:fs';
import path from 'node:path';

// Gives an object the members of another, and returns it. What is an object in both is merged in turn.
export function merge(target, members) {
  const isObject = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);
  for (const [key, value] of Object.entries(members))
    target[key] = isObject(value) && Object.hasOwn(target, key) && isObject(target[key]) ? merge(target[key], value) : structuredClone(value);
  return target;
}

// Moves what is in a folder into another one, maybe on another disk. Broken off, it can be done again; of two versions of a
// file the latest stays.
export function moveFiles(from, to) {
  for (const entry of fs.readdirSync(from, { withFileTypes: true })) {
    const [source, target] = [from, to].map((folder) => path.join(folder, entry.name));
    if (entry.isDirectory()) {
      moveFiles(source, target);
      continue;
    }
    const { mtime } = fs.statSync(source);
    if (!(fs.statSync(target, { throwIfNoEntry: false })?.mtime >= mtime)) {
      fs.mkdirSync(to, { recursive: true, mode: 0o700 });
      fs.writeFileSync(`${target}.new`, fs.readFileSync(source), { mode: 0o600, flush: true });
      fs.utimesSync(`${target}.new`, mtime, mtime);
      fs.renameSync(`${target}.new`, target);
    }
    fs.rmSync(source);
  }
}

export class Records {
  #folder;
  #byId = new Map();
  #written = new Map(); // the text of each file
  #removed = new WeakSet();

  constructor(folder) {
    this.#folder = folder;
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
    for (const name of fs.readdirSync(folder).filter((file) => file.endsWith('.json'))) {
      const file = path.join(folder, name);
      try {
        const text = fs.readFileSync(file, 'utf8');
        const record = JSON.parse(text);
        this.#byId.set(record.id, record);
        this.#written.set(record.id, text);
      } catch (error) {
        fs.renameSync(file, `${file}.broken`);
        console.error(`backend: ${file} cannot be read and is set aside: ${error.message}`);
      }
    }
    // The oldest first, as before a restart: of two guests on one device, whose data lay apart, that one comes back.
    this.#byId = new Map([...this.#byId].sort(([, a], [, b]) => a.created - b.created));
  }

  all() {
    return [...this.#byId.values()];
  }

  find(fits) {
    for (const record of this.#byId.values()) if (fits(record)) return record;
    return undefined;
  }

  // The id names the file: letters, digits, "-" and "_" only. Whoever still holds a record that was removed may save it,
  // and nothing comes of it.
  save(record) {
    if (this.#removed.has(record)) return;
    const text = JSON.stringify(record);
    if (this.#written.get(record.id) === text) return;
    const file = path.join(this.#folder, `${record.id}.json`);
    fs.writeFileSync(`${file}.new`, text, { mode: 0o600, flush: true });
    fs.renameSync(`${file}.new`, file);
    this.#byId.set(record.id, record);
    this.#written.set(record.id, text);
  }

  remove(record) {
    this.#removed.add(record);
    fs.rmSync(path.join(this.#folder, `${record.id}.json`), { force: true });
    this.#byId.delete(record.id);
    this.#written.delete(record.id);
  }
}
