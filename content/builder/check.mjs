// What is wrong with the files in source/, one line each. Keys that nothing reads are most likely misspelt; without this they
// would be passed over in silence.
import fs from 'node:fs';
import { fileURLToPath } from 'node:url';
import { isOfEditor } from './lib/sources.mjs';

const root = fileURLToPath(new URL('../../', import.meta.url));
const textOf = (file) => fs.readFileSync(root + file, 'utf8');
const filesIn = (folder, ending) => fs.readdirSync(root + folder, { withFileTypes: true })
  .flatMap((entry) => (entry.isDirectory() ? filesIn(`${folder}/${entry.name}`, ending) : [`${folder}/${entry.name}`]))
  .filter((file) => file.endsWith(ending) && !isOfEditor(file.slice(file.lastIndexOf('/') + 1)));

// What a module takes out of records stands after a dot, in braces or in quotes; neither its comments nor its imports count.
const namesIn = (module) => module.replace(/(^|\s)\/\/.*|^import .*/gm, '').match(/(?<=[.{,']\s*)[a-z_]\w*/gi) ?? [];
const modulesIn = (folder) => filesIn(folder, '.mjs').map(textOf);
const readers = () => [...modulesIn('content/builder'), ...modulesIn('backend')];

// What stands below these goes on to the game as it is, which has fields for it.
const passedOn = ['all', 'tuning', 'members'];
const records = ['game/vehicle/CarData', 'game/online/records/CarDetails'].flatMap((name) => [`${name}.h`, `${name}.cpp`]);
const fieldsIn = (code) => code.match(/(?<=\(")\w+(?=",\s)/g) ?? [];

export function faultsInSources() {
  const names = new Set(readers().flatMap(namesIn));
  const fields = new Set([...names, ...records.map(textOf).flatMap(fieldsIn)]);
  const search = (value, place, known) => Object.entries(value).flatMap(([key, member]) => {
    const isName = !/^[a-z_]\w*$/i.test(key) || place.endsWith('points.'); // of a car or a corner
    if (!isName && !known.has(key)) return [place + key];
    return member && typeof member === 'object' ? search(member, `${place}${key}.`, passedOn.includes(key) ? fields : known) : [];
  });
  return filesIn('content/source', '.json').flatMap((file) => {
    try {
      return search(JSON.parse(textOf(file)), '', names).map((key) => `${file}: nothing reads "${key}"`);
    } catch (error) {
      return [`${file}: ${error.message}`];
    }
  });
}
