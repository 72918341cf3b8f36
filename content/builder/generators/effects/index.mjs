import fs from 'node:fs';
import { CentreLine } from '../tracks/centreLine.mjs';
import { celebrations } from './celebrations.mjs';
import { car } from './car.mjs';
import { pictures } from './shapes.mjs';

// The effects of cars and races: effects/KEY.json for each key, with the pictures they are made of. Sizes and times are
// settings of the engine's ParticleEffect; what the game sets while playing (rates, colours, sizes by car) only starts here.
export const sources = ['source/tracks', 'builder/generators/tracks/centreLine.mjs'];

export async function build(write, read) {
  for (const [name, draw] of Object.entries(pictures)) write(`effects/pictures/${name}.png`, draw());
  const tracks = fs.readdirSync(new URL('../../../source/tracks', import.meta.url)).map((file) => JSON.parse(read(`source/tracks/${file}`)));
  const desert = tracks.find(({ name }) => name === 'Canyon');
  const line = new CentreLine(desert);
  const start = line.sample(line.index(desert.start));
  for (const [key, tree] of Object.entries({ ...car, ...celebrations(start, desert.raceTracks) })) write(`effects/${key}.json`, JSON.stringify(tree));
}
