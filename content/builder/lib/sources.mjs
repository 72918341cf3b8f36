// The files of source/ that generators and the backend read.
import fs from 'node:fs';

// Editors keep files of their own beside the one that is edited.
export const isOfEditor = (name) => /^[.#]|~$/.test(name);

const recordsIn = (folder) => fs.readdirSync(new URL(`../../source/${folder}`, import.meta.url)).filter((name) => name.endsWith('.json') && !isOfEditor(name));
export const trackFiles = () => recordsIn('tracks');
export const carFiles = () => recordsIn('cars').filter((name) => /^\d+-/.test(name)); // by their numbers
