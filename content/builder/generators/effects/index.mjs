// Makes the particle effects of cars, weapons and races, and the images of their particles. An effect is written to
// effects/KEY.json.
//
// The settings are those of the engine's ParticleEffect component. The game changes some of them while it runs, such as the
// number and the colour of particles.
import { trackFiles } from '../../lib/sources.mjs';
import { CentreLine } from '../tracks/centreLine.mjs';
import { car } from './car.mjs';
import { celebrations } from './celebrations.mjs';
import { guns } from './guns.mjs';
import { pictures } from './pictures.mjs';
import { weapons } from './weapons.mjs';

export const sources = ['source/tracks'];

// Returns a function that finds the point of a track's road at a distance past the finish line, in metres.
function roadPastFinishLine(track) {
  const centreLine = new CentreLine(track);
  const finishIndex = centreLine.index(track.start);
  return (distance) => centreLine.sample(finishIndex + Math.round(distance / centreLine.step));
}

export async function build(write, read) {
  for (const [name, draw] of Object.entries(pictures)) write(`effects/pictures/${name}.png`, draw());

  const tracks = trackFiles().map((file) => JSON.parse(read(`source/tracks/${file}`)));
  const desertTracks = tracks.filter(({ race }) => race.map === 'DESERT');
  const roads = desertTracks.map((track) => [track.race.number, roadPastFinishLine(track)]);

  const effects = { ...car, ...guns, ...weapons, ...celebrations(roads) };
  for (const [key, effect] of Object.entries(effects)) write(`effects/${key}.json`, JSON.stringify(effect));
}
