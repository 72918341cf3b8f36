// Makes the particle effects of cars, weapons and races, and the images of their particles. An effect is written to
// effects/KEY.json.
//
// The settings are those of the engine's ParticleEffect component. The game changes some of them while it runs, such as the
// number and the colour of particles.
import { trackFiles } from '../../lib/sources.mjs';
import { CentreLine } from '../tracks/centreLine.mjs';
import { carEffects } from './car.mjs';
import { celebrationEffects } from './celebrations.mjs';
import { gunEffects } from './guns.mjs';
import { drawParticlePictures } from './pictures.mjs';
import { weaponEffects } from './weapons.mjs';

export const sources = ['source/tracks'];

// Returns a function that finds the point of a track's road at a distance past the finish line, in metres.
function pointFinderFor(track) {
  const centreLine = new CentreLine(track);
  const finishIndex = centreLine.index(track.start);
  return (distance) => centreLine.sample(finishIndex + Math.round(distance / centreLine.step));
}

export default async function writeEffects(write, read) {
  for (const [name, picture] of Object.entries(drawParticlePictures())) write(`effects/pictures/${name}.png`, picture);

  const tracks = trackFiles().map((file) => JSON.parse(read(`source/tracks/${file}`)));
  const desertTracks = tracks.filter(({ race }) => race.map === 'DESERT');
  const desertRoads = desertTracks.map((track) => ({ trackNumber: track.race.number, pointPastFinishLine: pointFinderFor(track) }));

  const effects = { ...carEffects, ...gunEffects, ...weaponEffects, ...celebrationEffects(desertRoads) };
  for (const [key, effect] of Object.entries(effects)) write(`effects/${key}.json`, JSON.stringify(effect));
}
