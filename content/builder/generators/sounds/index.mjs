// Every sound of the sample content is worked out here, below sounds/ in the built files.
import { drivingSounds } from './driving.mjs';
import { engineSounds } from './engine.mjs';
import { interfaceSounds } from './interface.mjs';
import { garageMusic, loginMusic, menuMusic, raceMusic } from './music.mjs';
import { objectSounds } from './objects.mjs';
import { wav } from './signal.mjs';
import { worldSounds } from './world.mjs';

export async function build(write) {
  const sounds = { ...engineSounds(), ...drivingSounds(), ...interfaceSounds(), ...worldSounds(), ...objectSounds() };
  for (const [name, sound] of Object.entries(sounds)) write(`sounds/${name}.wav`, wav(sound));
  write('sounds/music/race.wav', raceMusic());
  write('sounds/music/menu.wav', menuMusic());
  write('sounds/music/login.wav', loginMusic());
  write('sounds/music/garage.wav', garageMusic());
}
