// The sounds of objects beside the track when a car hits them.
import {
  amplify, arrangeSounds, createRandom, decay, distortSignal, fadeEnds, generateSignal, lowPass, mixSignals, sampleCount,
  setLoudness, shapeVolume, sine, whiteNoise,
} from './signal.mjs';

// Returns the sound of an object that is hit, falls to the ground and bounces there.
//   notes            frequencies at which the object rings
//   halfLife         time in which the lowest note halves its volume
//   strikeVolume     volume of the noise at the moment of the impact
//   strikeFrequency  highest frequency of this noise; low for soft objects
//   duration         of one impact
//   bounceCount      number of impacts after the first one
export function knockSound({ notes, halfLife, strikeVolume = 0.6, strikeFrequency = 3000, duration = 0.5, bounceCount = 0, seed }) {
  const random = createRandom(seed);
  const length = sampleCount(duration);
  const bounceInterval = 0.17;
  const impacts = [];
  for (let i = 0; i <= bounceCount; i += 1) {
    const ringing = ringingSound(length, { notes, pitchFactor: 0.94 + random() * 0.12, halfLife });
    const strikeNoise = lowPass(whiteNoise(length, { seed: seed + Math.floor(random() * 99) }), strikeFrequency);
    const strike = shapeVolume(strikeNoise, (time) => decay(time, 0.009));
    const impact = mixSignals(ringing, amplify(strike, strikeVolume * 2.5));
    const start = i * bounceInterval * (1 - i * 0.12); // the bounces follow each other faster and faster
    impacts.push({ start, sound: amplify(impact, 0.62 ** i) });
  }
  const wholeSound = arrangeSounds(duration + bounceCount * bounceInterval, impacts);
  return fadeEnds(setLoudness(distortSignal(wholeSound, 1.3), -21), { fadeInTime: 0.001, fadeOutTime: 0.08 });
}

// Returns several notes that fade. Each one is quieter and shorter than the one before.
function ringingSound(length, { notes, pitchFactor, halfLife }) {
  return generateSignal(length, (time) => {
    let sum = 0;
    notes.forEach((frequency, i) => {
      const fade = decay(time, halfLife / (1 + i * 0.5));
      sum += sine(frequency * pitchFactor, time) * fade / (1 + i * 0.4);
    });
    return sum;
  });
}

// All sounds, by the names of their files.
export function objectSounds() {
  return {
    'objects/wood': knockSound({ notes: [310, 520, 880], halfLife: 0.03, strikeFrequency: 2200, bounceCount: 2, seed: 201 }),
    'objects/carton': knockSound({ notes: [130, 210], halfLife: 0.035, strikeVolume: 1, strikeFrequency: 1300, bounceCount: 1, seed: 203 }),
    'objects/soft': knockSound({ notes: [75, 120], halfLife: 0.05, strikeFrequency: 500, seed: 205 }),
    'objects/ball': knockSound({ notes: [180, 365], halfLife: 0.05, strikeVolume: 0.25, strikeFrequency: 900, bounceCount: 3, seed: 207 }),
    'objects/cloth': knockSound({ notes: [95], halfLife: 0.03, strikeVolume: 1.8, strikeFrequency: 2600, bounceCount: 2, seed: 209 }),
    'objects/cone': knockSound({ notes: [240, 455, 640], halfLife: 0.022, strikeFrequency: 1600, bounceCount: 3, seed: 211 }),
    'objects/can': knockSound({ notes: [520, 1130, 1890, 2700], halfLife: 0.06, strikeFrequency: 4000, bounceCount: 3, seed: 213 }),
    'objects/plastic': knockSound({ notes: [390, 710], halfLife: 0.018, strikeFrequency: 2400, bounceCount: 3, seed: 215 }),
    'objects/barrier': knockSound({ notes: [160, 420, 990], halfLife: 0.07, strikeFrequency: 2400, bounceCount: 1, seed: 217 }),
    'objects/iron': knockSound({ notes: [420, 1010, 1730, 2590], halfLife: 0.14, strikeFrequency: 3500, duration: 0.9, seed: 219 }),
  };
}
