// Makes all sounds of the sample content. They are computed, not recorded. A sound is written to sounds/NAME.wav.
import { drivingSounds } from './driving.mjs';
import { engineSounds } from './engine.mjs';
import { interfaceSounds } from './interface.mjs';
import { garageMusic, loginMusic, menuMusic, raceMusic } from './music.mjs';
import { objectSounds } from './objects.mjs';
import { peopleSounds } from './people.mjs';
import { pickupSounds } from './pickups.mjs';
import { wavFile } from './signal.mjs';
import { trafficSounds } from './traffic.mjs';
import { weaponSounds } from './weapons.mjs';
import { worldSounds } from './world.mjs';

export default async function writeSounds(write) {
  const sounds = {
    ...engineSounds(), ...drivingSounds(), ...objectSounds(), ...pickupSounds(), ...weaponSounds(),
    ...trafficSounds(), ...peopleSounds(), ...worldSounds(), ...interfaceSounds(),
  };
  for (const [name, signal] of Object.entries(sounds)) write(`sounds/${name}.wav`, wavFile(signal));

  // Music has two channels.
  const music = { race: raceMusic(), menu: menuMusic(), login: loginMusic(), garage: garageMusic() };
  for (const [name, { left, right }] of Object.entries(music)) write(`sounds/music/${name}.wav`, wavFile(left, right));
}
