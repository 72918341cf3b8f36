// Stores records of one kind, such as accounts. Each is held in memory and saved as a JSON file, FOLDER/ID.json. A file
// is replaced only after its new version has been written completely, so a crash can't damage it.
import fs from 'node:fs';
import path from 'node:path';

export class Records {
  #folder;
  #byId = new Map();
  #savedTexts = new Map(); // id -> text of the file, so that unchanged records aren't written again
  #removed = new WeakSet();

  constructor(folder) {
    this.#folder = folder;
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
    const files = fs.readdirSync(folder).filter((name) => name.endsWith('.json'));
    for (const name of files) this.#load(path.join(folder, name));
    // Sort the oldest first, as they were before the restart. If a device has two guest accounts because data was moved
    // here, `find` then returns the older one.
    const oldestFirst = this.all().sort((a, b) => a.created - b.created);
    this.#byId = new Map(oldestFirst.map((record) => [record.id, record]));
  }

  // Loads a file. If it is damaged, it is renamed, so that it can be examined later.
  #load(file) {
    try {
      const text = fs.readFileSync(file, 'utf8');
      const record = JSON.parse(text);
      this.#byId.set(record.id, record);
      this.#savedTexts.set(record.id, text);
    } catch (error) {
      fs.renameSync(file, `${file}.broken`);
      console.error(`backend: ${file} cannot be read and is set aside: ${error.message}`);
    }
  }

  all() {
    return [...this.#byId.values()];
  }
  find(condition) {
    for (const record of this.#byId.values()) {
      if (condition(record)) return record;
    }
    return undefined;
  }

  // Saves a record. Its id is used as the file name, so it may contain only letters, digits, "-" and "_". A removed
  // record isn't saved again, even if some code still holds it.
  save(record) {
    if (this.#removed.has(record)) return;
    const text = JSON.stringify(record);
    const isUnchanged = this.#savedTexts.get(record.id) === text;
    if (isUnchanged) return;
    const file = this.#fileOf(record);
    const newFile = `${file}.new`;
    fs.writeFileSync(newFile, text, { mode: 0o600, flush: true });
    fs.renameSync(newFile, file);
    this.#byId.set(record.id, record);
    this.#savedTexts.set(record.id, text);
  }

  remove(record) {
    this.#removed.add(record);
    fs.rmSync(this.#fileOf(record), { force: true });
    this.#byId.delete(record.id);
    this.#savedTexts.delete(record.id);
  }

  #fileOf({ id }) {
    return path.join(this.#folder, `${id}.json`);
  }
}

const isObject = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);

// Copies `members` into `target`, and returns `target`. If a member is an object in both, its members are merged, too.
export function mergeInto(target, members) {
  for (const [key, value] of Object.entries(members)) {
    const areBothObjects = isObject(value) && Object.hasOwn(target, key) && isObject(target[key]);
    target[key] = areBothObjects ? mergeInto(target[key], value) : structuredClone(value);
  }
  return target;
}

// Moves the files in a folder to another one, which may be on another disk. If this is interrupted, it can simply be
// repeated. If a file exists in both folders, the newer one is kept.
export function moveFiles(sourceFolder, targetFolder) {
  for (const entry of fs.readdirSync(sourceFolder, { withFileTypes: true })) {
    const source = path.join(sourceFolder, entry.name);
    const target = path.join(targetFolder, entry.name);
    if (entry.isDirectory()) moveFiles(source, target);
    else moveFile(source, target);
  }
}

function moveFile(source, target) {
  const { mtime: sourceTime } = fs.statSync(source);
  const { mtime: targetTime } = fs.statSync(target, { throwIfNoEntry: false }) ?? {};
  const isTargetNewer = targetTime !== undefined && targetTime >= sourceTime;
  if (!isTargetNewer) copyFile(source, target, sourceTime);
  fs.rmSync(source);
}

// The copy gets this modification time.
function copyFile(source, target, time) {
  const newFile = `${target}.new`;
  fs.mkdirSync(path.dirname(target), { recursive: true, mode: 0o700 });
  fs.writeFileSync(newFile, fs.readFileSync(source), { mode: 0o600, flush: true });
  fs.utimesSync(newFile, time, time);
  fs.renameSync(newFile, target);
}
