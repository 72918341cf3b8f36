// Builds the content: node content/builder/build.mjs [--out DIR]
//
// What is authored as the game reads it (templates, scenes, materials, effects, ...) is copied. Everything else is made
// by the generators, each of which exports
//   sources, where there are such: the files and folders that it reads, relative to content/
//   build(write, read): async; write(path, bytes or text) adds an asset, read(path) reads below content/
//   bundles(read), where there are such: one for each thing that it makes, as they stand in bundles.json
// A generator runs again only when one of its sources or modules changed. In the end pack.mjs makes the served bundles.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { faultsInSources } from './check.mjs';
import { isOfEditor } from './lib/sources.mjs';

const builder = path.dirname(fileURLToPath(import.meta.url));
const content = path.dirname(builder);
const outIndex = process.argv.indexOf('--out');
const out = path.resolve(outIndex > 0 ? process.argv[outIndex + 1] : path.join(content, '../build/content'));
const files = path.join(out, 'all'); // pack.mjs parts them into the client's files and the served bundles
const stampFile = path.join(out, 'built.json');

function list(place) {
  const stat = fs.statSync(place, { throwIfNoEntry: false });
  if (!stat) return [];
  if (stat.isFile()) return [place];
  return fs.readdirSync(place).filter((name) => !isOfEditor(name)).sort().flatMap((name) => list(path.join(place, name)));
}

// A module, and those of ours that it is made with.
function modulesOf(file, found = new Set()) {
  if (found.has(file)) return found;
  found.add(file);
  for (const [, name] of fs.readFileSync(file, 'utf8').matchAll(/from '(\.[^']*)'/g)) modulesOf(path.resolve(path.dirname(file), name), found);
  return found;
}

function digest(places) {
  const hash = createHash('sha256');
  for (const file of places.flatMap(list)) hash.update(path.relative(content, file)).update(fs.readFileSync(file));
  return hash.digest('hex');
}

function writeChanged(target, bytes) {
  const buffer = Buffer.isBuffer(bytes) ? bytes : Buffer.from(bytes);
  if (fs.existsSync(target) && fs.readFileSync(target).equals(buffer)) return;
  fs.mkdirSync(path.dirname(target), { recursive: true });
  fs.writeFileSync(`${target}.new`, buffer);
  fs.renameSync(`${target}.new`, target); // the client's own copy is the same file until all is packed
}

const faults = faultsInSources();
if (faults.length) {
  console.error(faults.map((fault) => `error: ${fault}`).join('\n'));
  process.exit(1);
}

const stamps = fs.existsSync(stampFile) ? JSON.parse(fs.readFileSync(stampFile, 'utf8')) : {};
const saveStamps = () => {
  fs.mkdirSync(out, { recursive: true });
  fs.writeFileSync(`${stampFile}.new`, JSON.stringify(stamps, null, 1));
  fs.renameSync(`${stampFile}.new`, stampFile);
};
const written = new Set();
const read = (file) => fs.readFileSync(path.join(content, file));
const bundles = {};
let changes = 0;

// Generators: a file or a folder with an index.mjs.
const generatorFolder = path.join(builder, 'generators');
const entries = fs.readdirSync(generatorFolder).filter((name) => !isOfEditor(name)).sort();
for (const entry of entries) {
  const place = path.join(generatorFolder, entry);
  const module = fs.statSync(place).isDirectory() ? path.join(place, 'index.mjs') : place;
  const generator = await import(pathToFileURL(module));
  const stamp = digest([...modulesOf(module), ...(generator.sources ?? []).map((source) => path.join(content, source))]);
  const name = entry.replace(/\.mjs$/, '');
  Object.assign(bundles, generator.bundles?.(read));
  const previous = stamps[name];
  if (previous?.stamp === stamp && previous.files.every((file) => fs.existsSync(path.join(files, file)))) {
    previous.files.forEach((file) => written.add(file));
    continue;
  }
  if (!changes) console.log('content: building');
  changes += 1;
  // Its files change one by one: broken off, they are of no version.
  delete stamps[name];
  saveStamps();
  const made = new Set();
  const start = Date.now();
  await generator.build(
    (file, bytes) => { writeChanged(path.join(files, file), bytes); made.add(file); },
    read);
  stamps[name] = { stamp, files: [...made].sort() };
  saveStamps();
  made.forEach((file) => written.add(file));
  console.log(`content: ${name}, ${made.size} files in ${((Date.now() - start) / 1000).toFixed(1)} s (${entries.indexOf(entry) + 1} of ${entries.length})`);
}

// Copies, except what only generators read.
for (const file of list(content)) {
  const name = path.relative(content, file).split(path.sep).join('/');
  if (name.startsWith('builder/') || name.startsWith('source/') || name.endsWith('.md')) continue;
  writeChanged(path.join(files, name), fs.readFileSync(file));
  written.add(name);
}

for (const file of list(files)) {
  const name = path.relative(files, file).split(path.sep).join('/');
  if (!written.has(name)) fs.rmSync(file);
}

const packer = path.join(builder, 'pack.mjs');
if (fs.existsSync(packer)) await (await import(pathToFileURL(packer))).pack({ files, out, content, bundles });
if (changes) console.log('content: built');
