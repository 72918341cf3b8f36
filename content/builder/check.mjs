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

  return filesIn('content/source', '.json').flatMap((file) => {
    try {
      return unknownKeys(JSON.parse(textOf(file)), namesInModules, namesInGame).map((key) => `${file}: nothing reads "${key}"`);
    } catch (error) {
      return [`${file}: ${error.message}`];
    }
  });
}

// Returns the keys in `value`, and in everything below it, that are not in `knownNames`. `path` is the position in the file,
// such as "road.edges.".
function unknownKeys(value, knownNames, namesInGame, path = '') {
  return Object.entries(value).flatMap(([key, member]) => {
    // Some keys are numbers of cars or names of track points. No code mentions them.
    const isFieldName = /^[a-z_]\w*$/i.test(key) && !path.endsWith('points.');
    if (isFieldName && !knownNames.has(key)) return [path + key];
    if (!member || typeof member !== 'object') return [];
    return unknownKeys(member, keysForGame.includes(key) ? namesInGame : knownNames, namesInGame, `${path}${key}.`);
  });
}

// Returns the names that a module may read from records: those after a dot, in braces, after a comma or in quotes.
function namesReadBy(module) {
  const withoutCommentsAndImports = module.replace(/(^|\s)\/\/.*|^import .*/gm, '');
  return withoutCommentsAndImports.match(/(?<=[.{,']\s*)[a-z_]\w*/gi) ?? [];
}

// Returns the names of the fields that C++ code registers, like "speed" in `fields("speed", ...)`.
const fieldsIn = (code) => code.match(/(?<=\(")\w+(?=",\s)/g) ?? [];

function filesIn(folder, ending) {
  const entries = fs.readdirSync(root + folder, { withFileTypes: true });
  return entries
    .flatMap((entry) => (entry.isDirectory() ? filesIn(`${folder}/${entry.name}`, ending) : [`${folder}/${entry.name}`]))
    .filter((file) => file.endsWith(ending) && !isEditorFile(file.slice(file.lastIndexOf('/') + 1)));
}
