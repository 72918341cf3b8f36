// Stores records of one kind, such as accounts. Each is held in memory and saved as a JSON file, FOLDER/ID.json. A file
// is replaced only after its new version has been written completely, so a crash can't damage it.
import fs from 'node:fs';
import path from 'node:path';

// Copies the members of one object into another, and returns that one. If a member is an object in both, its members are
// merged, too.
export function merge(target, members) {
  const isObject = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);
  for (const [key, value] of Object.entries(members))
    target[key] = isObject(value) && Object.hasOwn(target, key) && isObject(target[key]) ? merge(target[key], value) : structuredClone(value);
  return target;
}

// Moves the files in a folder to another one, which may be on another disk. If this is interrupted, it can simply be
// repeated. If a file exists in both folders, the newer one is kept.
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
  #written = new Map(); // id -> text of the file, so that unchanged records aren't written again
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
    // Sort the oldest first, as they were before the restart. If a device has two guest accounts because data was moved
    // here, `find` then returns the older one.
    this.#byId = new Map([...this.#byId].sort(([, a], [, b]) => a.created - b.created));
  }

  all() {
    return [...this.#byId.values()];
  }

  find(fits) {
    for (const record of this.#byId.values()) if (fits(record)) return record;
    return undefined;
  }

  // Saves a record. Its id is used as the file name, so it may contain only letters, digits, "-" and "_". A removed
  // record isn't saved again, even if some code still holds it.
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
