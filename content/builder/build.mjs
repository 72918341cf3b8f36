// Builds the content in DIR, or in build/content:
//
//   node content/builder/build.mjs [--out DIR]
//
// Files that the game can read as they are, such as templates and scenes, are copied. Generators make everything else.
// A generator is a module in generators/, or a folder there with an index.mjs. It exports:
//   default(write, read)  an async function that makes its files. `write(path, content)` adds a file to the result, and `read(path)`
//                         returns the bytes of a file in content/.
//   sources               optional: the files and folders that it reads, relative to content/
//   bundles(read)         optional: returns bundles for the files that it makes, in the format of bundles.json (see pack.mjs)
// Later builds only run a generator again if one of its sources or modules has changed.
import { createHash } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { faultsInSources } from './check.mjs';
import { readJsonIfExists, replaceFile, writeIfChanged } from './lib/files.mjs';
import { isEditorFile } from './lib/sources.mjs';
import { pack } from './pack.mjs';

const builderFolder = path.dirname(fileURLToPath(import.meta.url));
const contentFolder = path.dirname(builderFolder);
const generatorFolder = path.join(builderFolder, 'generators');

const outOption = process.argv.indexOf('--out');
const outFolder = path.resolve(outOption > 0 ? process.argv[outOption + 1] : path.join(contentFolder, '../build/content'));
const builtFolder = path.join(outFolder, 'all'); // pack.mjs divides it into the client's files and the bundles to download
const lastRunsFile = path.join(outFolder, 'built.json');

// ---- Finding out what has changed ----

// Returns the paths of all files in a folder and its subfolders. For a file, returns only its own path.
function filesAt(fileOrFolder) {
  const status = fs.statSync(fileOrFolder, { throwIfNoEntry: false });
  if (!status) return [];
  if (status.isFile()) return [fileOrFolder];
  const names = fs.readdirSync(fileOrFolder).filter((name) => !isEditorFile(name)).sort();
  return names.flatMap((name) => filesAt(path.join(fileOrFolder, name)));
}

// Adds a module to `modules`, and all modules of this project that it imports.
function collectModules(file, modules) {
  if (modules.has(file)) return;
  modules.add(file);
  const imports = fs.readFileSync(file, 'utf8').matchAll(/from '(\.[^']*)'/g);
  for (const [, name] of imports) collectModules(path.resolve(path.dirname(file), name), modules);
}

// Returns a stamp that changes when the generator, a module that it imports, or one of its sources changes.
function stampOfGenerator(module, sources = []) {
  const modules = new Set();
  collectModules(module, modules);
  const sourceFiles = sources.flatMap((source) => filesAt(path.join(contentFolder, source)));
  const hash = createHash('sha256');
  for (const file of [...modules, ...sourceFiles]) hash.update(path.relative(contentFolder, file)).update(fs.readFileSync(file));
  return hash.digest('hex');
}

// ---- The build ----

const read = (file) => fs.readFileSync(path.join(contentFolder, file));

// The last run of each generator, by its name: the `stamp` that it had, and the `files` that it made.
const lastRuns = readJsonIfExists(lastRunsFile);

function saveLastRuns() {
  fs.mkdirSync(outFolder, { recursive: true });
  replaceFile(lastRunsFile, JSON.stringify(lastRuns, null, 1));
}

function isUpToDate(name, stamp) {
  const lastRun = lastRuns[name];
  return lastRun?.stamp === stamp && lastRun.files.every((file) => fs.existsSync(path.join(builtFolder, file)));
}

async function runGenerator(generator, name, stamp) {
  // If the build is interrupted now, some of the files are new and others old. Without a stamp, the generator runs again next time.
  delete lastRuns[name];
  saveLastRuns();

  const files = new Set();
  const write = (file, content) => {
    writeIfChanged(path.join(builtFolder, file), content);
    files.add(file);
  };
  const writeFiles = generator.default;
  await writeFiles(write, read);

  lastRuns[name] = { stamp, files: [...files].sort() };
  saveLastRuns();
}

// Returns the name and the main module of each generator.
function findGenerators() {
  const entries = fs.readdirSync(generatorFolder).filter((entry) => !isEditorFile(entry)).sort();
  return entries.map((entry) => {
    const isFile = entry.endsWith('.mjs');
    return { name: entry.replace(/\.mjs$/, ''), module: path.join(generatorFolder, isFile ? entry : `${entry}/index.mjs`) };
  });
}

// Runs the generators whose sources have changed. Returns the files of all generators, the bundles, and whether any generator ran.
async function runOutdatedGenerators() {
  const files = [];
  const bundles = {};
  let hasBuilt = false;
  const generators = findGenerators();
  for (const [i, { name, module }] of generators.entries()) {
    const generator = await import(pathToFileURL(module));
    const stamp = stampOfGenerator(module, generator.sources);
    if (!isUpToDate(name, stamp)) {
      if (!hasBuilt) console.log('content: building');
      hasBuilt = true;
      const start = Date.now();
      await runGenerator(generator, name, stamp);
      const seconds = ((Date.now() - start) / 1000).toFixed(1);
      console.log(`content: ${name}, ${lastRuns[name].files.length} files in ${seconds} s (${i + 1} of ${generators.length})`);
    }
    files.push(...lastRuns[name].files);
    Object.assign(bundles, generator.bundles?.(read));
  }
  return { files, bundles, hasBuilt };
}

// Copies the files that the game reads as they are. Returns their paths, relative to content/.
function copyFiles() {
  const isForBuilder = (file) => file.startsWith('builder/') || file.startsWith('source/') || file.endsWith('.md');
  const files = relativeFilesIn(contentFolder).filter((file) => !isForBuilder(file));
  for (const file of files) writeIfChanged(path.join(builtFolder, file), read(file));
  return files;
}

// Removes files that earlier builds have made and this one hasn't.
function removeOutdatedFiles(currentFiles) {
  for (const file of relativeFilesIn(builtFolder)) if (!currentFiles.has(file)) fs.rmSync(path.join(builtFolder, file));
}

// Returns the paths of all files in a folder and its subfolders, in the form that the game uses: relative to the folder, with slashes.
function relativeFilesIn(folder) {
  return filesAt(folder).map((file) => path.relative(folder, file).split(path.sep).join('/'));
}

const faults = faultsInSources();
if (faults.length) {
  console.error(faults.map((fault) => `error: ${fault}`).join('\n'));
  process.exit(1);
}

const { files: generatedFiles, bundles, hasBuilt } = await runOutdatedGenerators();
const copiedFiles = copyFiles();
removeOutdatedFiles(new Set([...generatedFiles, ...copiedFiles]));
pack({ files: builtFolder, out: outFolder, content: contentFolder, bundles });
if (hasBuilt) console.log('content: built');
