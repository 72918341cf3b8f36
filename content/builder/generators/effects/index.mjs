import { trackFiles } from '../../lib/sources.mjs';
import { CentreLine } from '../tracks/centreLine.mjs';
import { celebrations } from './celebrations.mjs';
import { car } from './car.mjs';
import { guns } from './guns.mjs';
import { weapons } from './weapons.mjs';
import { pictures } from './shapes.mjs';

// The effects of cars and races: effects/KEY.json for each key, with the pictures they are made of. Sizes and times are
// settings of the engine's ParticleEffect; what the game sets while playing (rates, colours, sizes by car) only starts here.
export const sources = ['source/tracks'];

export async function build(write, read) {
  for (const [name, draw] of Object.entries(pictures)) write(`effects/pictures/${name}.png`, draw());
  const tracks = trackFiles().map((file) => JSON.parse(read(`source/tracks/${file}`)));
  const desertTracks = tracks.filter(({ race }) => race.map === 'DESERT').map((source) => {
    const line = new CentreLine(source);
    return [source.race.number, (past) => line.sample(line.index(source.start) + Math.round(past / line.step))];
  });
  for (const [key, tree] of Object.entries({ ...car, ...guns, ...weapons, ...celebrations(desertTracks) })) write(`effects/${key}.json`, JSON.stringify(tree));
}
