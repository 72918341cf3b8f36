// Finds faults in content/source/: files that aren't valid JSON, and keys that no code reads, which are probably misspelt.
import fs from 'node:fs';
import { fileURLToPath } from 'node:url';
import { isEditorFile } from './lib/sources.mjs';

const root = fileURLToPath(new URL('../../', import.meta.url));
const textOf = (file) => fs.readFileSync(root + file, 'utf8');

// The game itself reads what is below these keys, so the names of its fields are valid there, too.
const keysForGame = ['all', 'tuning', 'members'];
const gameRecords = ['game/vehicle/CarData', 'game/online/records/CarDetails'];

// Returns a text for each fault, such as `content/source/cars/1-compact.json: nothing reads "weel"`.
export function faultsInSources() {
  const modules = [...filesIn('content/builder', '.mjs'), ...filesIn('backend', '.mjs')];
  const namesInModules = new Set(modules.flatMap((file) => namesReadBy(textOf(file))));
  const gameFiles = gameRecords.flatMap((name) => [`${name}.h`, `${name}.cpp`]);
  const namesInGame = new Set([...namesInModules, ...gameFiles.flatMap((file) => fieldsIn(textOf(file)))]);

  const faults = [];
  for (const file of filesIn('content/source', '.json')) {
    try {
      const content = JSON.parse(textOf(file));
      const unknownKeys = findUnknownKeys(content, { path: '', knownNames: namesInModules, namesInGame });
      faults.push(...unknownKeys.map((key) => `${file}: nothing reads "${key}"`));
    } catch (error) {
      faults.push(`${file}: ${error.message}`);
    }
  }
  return faults;
}

// Returns the keys in `value`, and in everything below it, that are not in `knownNames`. `path` is the position in the file,
// such as "road.edges.". Below `keysForGame`, the names in `namesInGame` are known instead.
function findUnknownKeys(value, { path, knownNames, namesInGame }) {
  const unknownKeys = [];
  for (const [key, member] of Object.entries(value)) {
    // Some keys are numbers of cars or names of track points. No code mentions them.
    const isFieldName = /^[a-z_]\w*$/i.test(key) && !path.endsWith('points.');
    const hasMembers = member && typeof member === 'object';
    if (isFieldName && !knownNames.has(key)) {
      unknownKeys.push(path + key);
    } else if (hasMembers) {
      const namesBelow = keysForGame.includes(key) ? namesInGame : knownNames;
      unknownKeys.push(...findUnknownKeys(member, { path: `${path}${key}.`, knownNames: namesBelow, namesInGame }));
    }
  }
  return unknownKeys;
}

// Returns the names that a module may read from records: those after a dot, in braces, after a comma or in quotes.
function namesReadBy(module) {
  const withoutCommentsAndImports = module.replace(/(^|\s)\/\/.*|^import .*/gm, '');
  return withoutCommentsAndImports.match(/(?<=[.{,']\s*)[a-z_]\w*/gi) ?? [];
}

// Returns the names of the fields that C++ code registers, like "speed" in `fields("speed", ...)`.
const fieldsIn = (code) => code.match(/(?<=\(")\w+(?=",\s)/g) ?? [];

// Returns the paths of all files with this ending in a folder and its subfolders.
function filesIn(folder, ending) {
  const files = [];
  for (const entry of fs.readdirSync(root + folder, { withFileTypes: true })) {
    const file = `${folder}/${entry.name}`;
    if (entry.isDirectory()) files.push(...filesIn(file, ending));
    else if (file.endsWith(ending) && !isEditorFile(entry.name)) files.push(file);
  }
  return files;
}
