// The sounds of a driving car: tyres on the road, wind, crashes, the horn and nitrous.
import {
  addToLoop, amplify, arrangeSounds, bandPass, createRandom, decay, distortSignal, fadeEnds, fadeIn, fallingFrequency,
  generateSignal, lowPass, mixBands, mixSignals, sampleCount, sampleRate, setLoudness, shapeVolume, sine, smoothNoise,
  whiteNoise,
} from './signal.mjs';

// ---- tyres ----

// The game plays squealing tyres, gravel and sand at 30 % of their volume. They are much louder than the other sounds, so that the
// player still hears them beside the engine and the music.

// Squealing tyres: a few unsteady notes in quiet noise. The engine covers low notes, so the high ones are the loudest.
function squealSound() {
  const length = sampleCount(2.5);
  const rubbing = whiteNoise(length, { seed: 51 });
  const notes = [
    squealingNoteSound(rubbing, { frequency: 640, volume: 0.5, pitchSeed: 60, volumeSeed: 70 }),
    squealingNoteSound(rubbing, { frequency: 905, volume: 0.9, pitchSeed: 61, volumeSeed: 71 }),
    squealingNoteSound(rubbing, { frequency: 1290, volume: 1, pitchSeed: 62, volumeSeed: 72 }),
    squealingNoteSound(rubbing, { frequency: 1830, volume: 0.7, pitchSeed: 63, volumeSeed: 73 }),
  ];
  const quietNoise = amplify(bandPass(rubbing, 1100, { q: 0.5, loop: true }), 0.3);
  const squealing = distortSignal(mixSignals(...notes, quietNoise), 4);
  return setLoudness(lowPass(squealing, 3800, { loop: true }), -6);
}

// Returns a note that is filtered out of a noise. Its pitch and its volume change at random.
function squealingNoteSound(rubbing, { frequency, volume, pitchSeed, volumeSeed }) {
  const pitchChange = smoothNoise(rubbing.length, { maxCycles: 9, seed: pitchSeed });
  const volumeChange = smoothNoise(rubbing.length, { maxCycles: 14, seed: volumeSeed }).map((value) => Math.tanh(value * 2));
  const note = bandPass(rubbing, (index) => frequency * (1 + 0.035 * pitchChange[index]), { q: 26, loop: true });
  return amplify(note, volumeChange.map((change) => volume * 5 * (0.65 + 0.35 * change)));
}

// The noise of rolling tyres. `bands` lists the frequencies that make up the sound of the ground.
function rollingTyresSound({ duration, loudness, seed, bands }) {
  const length = sampleCount(duration);
  const unevenness = smoothNoise(length, { maxCycles: 10, seed: seed + 1 }).map((value) => 1 + 0.18 * value);
  const rolling = mixBands(whiteNoise(length, { seed }), bands, { loop: true });
  return setLoudness(amplify(rolling, unevenness), loudness);
}

// Stones that hit the floor of the car: many short notes, each with its own pitch.
function gravelSound() {
  const length = sampleCount(2.5);
  const random = createRandom(81);
  const stoneCount = 900;
  const stones = new Float64Array(length);
  for (let stone = 0; stone < stoneCount; stone += 1) {
    const startIndex = Math.floor(random() * length);
    const frequency = 500 + random() ** 2 * 2600; // low notes are more frequent than high ones
    const volume = random() ** 3; // most stones are quiet
    const fadeTime = 0.002 + random() * 0.006;
    const hitLength = Math.ceil(fadeTime * 5 * sampleRate); // afterwards, the note is too quiet to be heard
    const hit = generateSignal(hitLength, (time) => volume * sine(frequency, time) * Math.exp(-time / fadeTime));
    addToLoop(stones, startIndex, hit);
  }
  const dullStones = lowPass(stones, 3600, { loop: true });
  const tyres = rollingTyresSound({
    duration: 2.5, loudness: -20, seed: 83,
    bands: [{ frequency: 160, q: 0.7, volume: 1.4 }, { frequency: 700, q: 0.5, volume: 0.6 }],
  });
  return setLoudness(mixSignals(amplify(dullStones, 0.55), amplify(tyres, 1.6)), -11);
}

// ---- wind ----

function windSound() {
  const length = sampleCount(4);
  const air = whiteNoise(length, { seed: 91 });
  const gusts = smoothNoise(length, { maxCycles: 7, seed: 92 });
  const howling = bandPass(air, (index) => 420 * (1 + 0.22 * gusts[index]), { q: 3, loop: true });
  const howlingVolume = gusts.map((value) => 0.5 + 0.22 * value);
  const rushing = lowPass(air, 600, { loop: true });
  return setLoudness(mixSignals(amplify(howling, howlingVolume), amplify(rushing, 0.35)), -25);
}

// ---- crashes ----

// A blow against sheet metal, with falling pieces. The larger the `weight` (0 to about 1), the deeper and longer the sound.
function crashSound({ weight, seed }) {
  const random = createRandom(seed);
  const duration = 0.35 + weight * 0.85;
  const length = sampleCount(duration);
  const thump = thumpSound(length, weight);
  const metal = ringingMetalSound(random, length, weight);
  const crushing = crushedMetalSound(length, weight, seed + 1);
  const pieces = fallingPiecesSound(random, { duration, count: 4 + weight * 26 });
  const wholeCrash = distortSignal(mixSignals(thump, metal, crushing, pieces), 1.6);
  return fadeEnds(setLoudness(wholeCrash, -21 + weight * 2), { fadeInTime: 0.001, fadeOutTime: 0.1 });
}

// Returns a low note. Its pitch falls quickly to 52 Hz.
function thumpSound(length, weight) {
  const halfLife = 0.03 + 0.05 * weight;
  const volume = 0.5 + weight;
  return generateSignal(length, (time) => {
    // The pitch is higher at the start. This adds up to 1.5 cycles, and fewer if the blow is heavy.
    const additionalCycles = (9 - 4 * weight) * (1 - Math.exp(-time * 30)) / 6;
    const cycles = 52 * time + additionalCycles;
    return Math.sin(2 * Math.PI * cycles) * decay(time, halfLife) * volume;
  });
}

// Returns the noise of sheet metal that is crushed. It becomes duller and quieter.
function crushedMetalSound(length, weight, seed) {
  const crushingNoise = lowPass(whiteNoise(length, { seed }), fallingFrequency({ from: 4300, to: 500, halfLife: 0.03 + 0.03 * weight }));
  return shapeVolume(crushingNoise, (time) => 0.9 * decay(time, 0.022 + 0.05 * weight));
}

// Returns nine notes at random frequencies. The heavier the blow, the deeper they are, and the longer they ring.
function ringingMetalSound(random, length, weight) {
  const notes = Array.from({ length: 9 }, () => {
    const frequency = (190 + random() * 1500) * (1.35 - 0.5 * weight);
    const volume = random() * 0.24;
    const halfLife = 0.015 + random() * 0.05 * (0.5 + weight);
    const phase = random() * 7; // radians; a little more than a whole cycle
    return { frequency, volume, halfLife, phase };
  });
  return generateSignal(length, (time) => {
    let sum = 0;
    for (const { frequency, volume, halfLife, phase } of notes)
      sum += volume * Math.sin(2 * Math.PI * frequency * time + phase) * decay(time, halfLife);
    return sum;
  });
}

// Returns short, high notes at random times. Most of them are early in the crash.
function fallingPiecesSound(random, { duration, count }) {
  const pieces = Array.from({ length: Math.ceil(count) }, () => {
    const start = 0.04 + random() ** 1.5 * duration * 0.6;
    const frequency = 900 + random() * 2400;
    const volume = random() * 0.1;
    return { start, sound: generateSignal(sampleCount(0.06), (time) => volume * sine(frequency, time) * decay(time, 0.007)) };
  });
  return arrangeSounds(duration, pieces);
}

// Metal that scrapes along a wall: shaking notes in a grinding noise.
function scrapeSound() {
  const length = sampleCount(2);
  const grinding = whiteNoise(length, { seed: 141 });
  const shaking = smoothNoise(length, { maxCycles: 28, seed: 142 }).map((value) => 0.65 + 0.35 * Math.tanh(value * 2));
  const pitchChange = smoothNoise(length, { maxCycles: 6, seed: 143 });
  const varying = (frequency) => (index) => frequency * (1 + 0.06 * pitchChange[index]);
  const scraping = mixBands(grinding, [
    { frequency: varying(520), q: 7, volume: 2 },
    { frequency: varying(1170), q: 11, volume: 1.6 },
    { frequency: varying(2050), q: 14, volume: 0.9 },
    { frequency: 260, q: 0.6, volume: 1.2 },
  ], { loop: true });
  const roughScraping = distortSignal(amplify(scraping, shaking), 1.6);
  return setLoudness(lowPass(roughScraping, 4200, { loop: true }), -14);
}

// ---- horn and nitrous ----

// Two notes, a third apart, as most cars have them.
function hornSound() {
  const length = sampleCount(1); // contains whole periods of both notes
  const bothNotes = bandPass(mixSignals(hornNoteSound(420, length), hornNoteSound(510, length)), 1150, { q: 0.35, loop: true });
  return setLoudness(lowPass(bothNotes, 3600, { loop: true }), -11);
}

function hornNoteSound(frequency, length) {
  const overtoneCount = 14;
  return generateSignal(length, (time) => {
    let sum = 0;
    for (let overtone = 1; overtone <= overtoneCount; overtone += 1) {
      const phase = overtone * overtone * 0.4; // Different phases prevent sharp peaks.
      const volume = overtone % 2 ? 1 : 0.8;
      sum += Math.sin(2 * Math.PI * frequency * overtone * time + phase) / overtone ** 0.75 * volume;
    }
    return sum;
  });
}

// The hiss of gas when nitrous is switched on.
function nitrousGasSound() {
  const length = sampleCount(1.7);
  const frequencyAt = (index) => 1500 + 1900 * fadeIn(index / sampleRate, 1.3); // rises to 3400 Hz
  const hiss = bandPass(whiteNoise(length, { seed: 101 }), frequencyAt, { q: 0.8 });
  const volumeAt = (time) => fadeIn(time, 0.04) * (0.45 + 0.55 * decay(time, 0.25)); // loud at first, then steady
  return fadeEnds(setLoudness(shapeVolume(hiss, volumeAt), -20), { fadeInTime: 0.01, fadeOutTime: 0.35 });
}

// The roar of the nitrous flames.
function nitrousFlamesSound({ frequency, loudness, seed }) {
  const length = sampleCount(2);
  const fire = whiteNoise(length, { seed });
  const flutter = smoothNoise(length, { maxCycles: 60, seed: seed + 1 }).map((value) => 1 + 0.25 * value);
  const roar = amplify(bandPass(fire, frequency, { q: 0.8, loop: true }), flutter);
  const rumble = lowPass(fire, 130, { loop: true });
  const hiss = bandPass(fire, frequency * 4, { q: 0.7, loop: true });
  const flames = mixSignals(amplify(roar, 2.2), amplify(rumble, 1.6), amplify(hiss, 0.3));
  return setLoudness(distortSignal(flames, 1.8), loudness);
}

// ---- all sounds, by the names of their files ----

export function drivingSounds() {
  const sounds = {
    'car/screech': squealSound(),
    'car/road': rollingTyresSound({
      duration: 3, loudness: -24, seed: 111,
      bands: [{ frequency: 85, q: 0.7, volume: 2.4 }, { frequency: 260, q: 0.8, volume: 1.1 }, { frequency: 700, q: 0.9, volume: 0.3 }],
    }),
    'car/gravel': gravelSound(),
    'car/sand': rollingTyresSound({
      duration: 3, loudness: -11, seed: 113,
      bands: [{ frequency: 120, q: 0.7, volume: 1.6 }, { frequency: 1500, q: 0.8, volume: 0.45 }, { frequency: 500, q: 0.7, volume: 0.5 }],
    }),
    'car/wind': windSound(),
    'car/horn': hornSound(),
    'car/scrape': scrapeSound(),
    'car/nitrous-gas': nitrousGasSound(),
    'car/nitrous-low': nitrousFlamesSound({ frequency: 260, loudness: -19, seed: 103 }),
    'car/nitrous-high': nitrousFlamesSound({ frequency: 420, loudness: -17, seed: 105 }),
  };
  for (const number of [1, 2, 3]) {
    sounds[`car/hit-light-${number}`] = crashSound({ weight: 0.15 + number * 0.05, seed: 120 + number });
    sounds[`car/hit-heavy-${number}`] = crashSound({ weight: 0.8 + number * 0.1, seed: 130 + number });
  }
  return sounds;
}
