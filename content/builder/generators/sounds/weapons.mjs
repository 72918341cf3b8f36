// The sounds of the weapons: launches, explosions, shots and impacts.
import { knockSound } from './objects.mjs';
import {
  amplify, bandPass, decay, distortSignal, fadeEnds, fadeIn, fallingFrequency, generateSignal, highPass, lowPass, mixSignals,
  sampleCount, sampleRate, setLoudness, shapeVolume, sine, whiteNoise,
} from './signal.mjs';

// A low boom with the noise of fire. The larger the `size`, the longer it fades.
function explosionSound({ size, duration, seed }) {
  const length = sampleCount(duration);
  const boom = generateSignal(length, (time) => {
    const pitch = 46 + 50 * decay(time, 0.05); // falls quickly to 46 Hz
    return sine(pitch, time) * decay(time, 0.12 * size);
  });
  const fireNoise = lowPass(whiteNoise(length, { seed }), fallingFrequency({ from: 4450, to: 250, halfLife: 0.09 * size }));
  const fireVolumeAt = (time) => {
    const blast = decay(time, 0.09 * size);
    const rumble = 0.25 * decay(time, 0.35 * size);
    return blast + rumble;
  };
  const fire = shapeVolume(fireNoise, fireVolumeAt);
  const wholeExplosion = distortSignal(mixSignals(amplify(boom, 1.2), amplify(fire, 2.4)), 2);
  return fadeEnds(setLoudness(wholeExplosion, -20), { fadeInTime: 0.001, fadeOutTime: 0.2 });
}

// A projectile that leaves its tube and flies away.
function launchSound({ duration, seed }) {
  const length = sampleCount(duration);
  const blastNoise = lowPass(whiteNoise(length, { seed }), fallingFrequency({ from: 4000, to: 500, halfLife: 0.06 }));
  const blast = shapeVolume(blastNoise, (time) => decay(time, 0.07));

  const flightFrequencyAt = (index) => 2400 * 0.4 ** (index / length); // falls from 2400 to 960 Hz
  const flightNoise = bandPass(whiteNoise(length, { seed: seed + 1 }), flightFrequencyAt, { q: 1.5 });
  const flight = flightNoise.map((sample, i) => {
    const remainingShare = 1 - i / length;
    return sample * fadeIn(i / sampleRate, 0.05) * remainingShare ** 1.4;
  });
  const wholeLaunch = mixSignals(amplify(blast, 3), amplify(flight, 2.6));
  return fadeEnds(setLoudness(wholeLaunch, -18), { fadeInTime: 0.001, fadeOutTime: 0.1 });
}

// A shot of a gun. The larger the `weight` (0 to 1), the heavier the gun.
function shotSound({ weight, seed }) {
  const bang = explosionSound({ size: 0.12 + weight * 0.2, duration: 0.3 + weight * 0.25, seed });
  const metalClick = highPass(knockSound({ notes: [900, 1700], halfLife: 0.008, duration: 0.3, seed }), 800);
  const wholeShot = distortSignal(mixSignals(bang, amplify(metalClick, 0.5)), 1.6);
  return fadeEnds(setLoudness(wholeShot, -25), { fadeInTime: 0.0005, fadeOutTime: 0.08 });
}

// All sounds, by the names of their files.
export function weaponSounds() {
  return {
    'weapons/launch': launchSound({ duration: 1.1, seed: 231 }),
    'weapons/missile': launchSound({ duration: 0.8, seed: 235 }),
    'weapons/explosion': explosionSound({ size: 1.3, duration: 2, seed: 237 }),
    'weapons/burst': explosionSound({ size: 0.8, duration: 1.3, seed: 239 }),
    'weapons/shot-heavy': shotSound({ weight: 1, seed: 241 }),
    'weapons/shot-light': shotSound({ weight: 0.2, seed: 243 }),
    'weapons/impact': knockSound({ notes: [1500, 2600, 3700], halfLife: 0.02, strikeFrequency: 6000, duration: 0.25, seed: 245 }),
  };
}
