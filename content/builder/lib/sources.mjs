// Lists the files in content/source/ that describe tracks and cars. The generators and the backend use these lists.
import fs from 'node:fs';

// True for backups, swap files and locks that editors save beside the file that is being edited.
export const isEditorFile = (name) => /^[.#]|~$/.test(name);

export const trackFiles = () => jsonFilesIn('tracks');

// Each name begins with the car's number. `tuning.json` has none, because it is about all cars.
export const carFiles = () => jsonFilesIn('cars').filter((name) => /^\d+-/.test(name));

function jsonFilesIn(folder) {
  const names = fs.readdirSync(new URL(`../../source/${folder}`, import.meta.url));
  return names.filter((name) => name.endsWith('.json') && !isEditorFile(name));
}
