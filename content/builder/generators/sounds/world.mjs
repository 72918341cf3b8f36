// The sounds around the track and in the garage. All of them are loops.
import { knockSound } from './objects.mjs';
import { slidingTone } from './pickups.mjs';
import {
  addToLoop, amplify, arrangeSounds, bandPass, compressLoop, createRandom, decay, fadeEnds, fadeIn, generateSignal, lowPass,
  mixSignals, sampleCount, sampleRate, setLoudness, shapeVolume, sine, smoothNoise, whiteNoise, windLoop,
} from './signal.mjs';

// Distant traffic. Now and then, a car passes.
function citySound() {
  const length = sampleCount(8);
  const air = whiteNoise(length, { seed: 401 });
  const volumeChange = smoothNoise(length, { maxCycles: 9, seed: 402 }).map((value) => 1 + 0.25 * value);
  const traffic = amplify(lowPass(air, 260, { loop: true }), volumeChange);
  const passingVolume = smoothNoise(length, { maxCycles: 5, seed: 403 }).map((value) => Math.max(0, value) ** 2);
  const passingCars = amplify(bandPass(air, 620, { q: 0.8, loop: true }), passingVolume);
  const street = mixSignals(amplify(traffic, 1.6), passingCars);
  return setLoudness(compressLoop(street), -22);
}

// Three waves. Each rises slowly, breaks with a bright sound and runs out over the sand.
function seaSound() {
  const length = sampleCount(10);
  const waves = [{ start: 0.4, size: 1 }, { start: 3.9, size: 0.75 }, { start: 6.6, size: 0.9 }];
  const swell = new Float64Array(length); // volume of the low sounds of the water
  const foam = new Float64Array(length); // volume of the high ones
  for (const { start, size } of waves) {
    addToLoop(swell, sampleCount(start), waveVolume((time) => size * swellVolumeAt(time)));
    addToLoop(foam, sampleCount(start), waveVolume((time) => size * foamVolumeAt(time)));
  }

  const water = whiteNoise(length, { seed: 411 });
  const lowSound = amplify(lowPass(water, 480, { loop: true }), swell.map((value) => 0.25 + value));
  const highSound = amplify(bandPass(water, 1900, { q: 0.5, loop: true }), foam.map((value) => value * 0.5));
  return setLoudness(compressLoop(mixSignals(lowSound, highSound)), -22);
}

// Returns the volume of a wave as a signal, with a short fade at its end.
function waveVolume(volumeAt) {
  const duration = 4.6;
  return generateSignal(sampleCount(duration), (time) => volumeAt(time) * Math.min(1, (duration - time) / 0.4));
}

// Returns how strong the swell of a wave is. It rises slowly until the wave breaks, and then fades.
function swellVolumeAt(time) {
  const breakTime = 1.6;
  return time < breakTime ? (time / breakTime) ** 2 : decay(time - breakTime, 0.75);
}

// Returns how much the foam of a wave hisses. It starts just before the wave breaks.
function foamVolumeAt(time) {
  const foamStart = 1.5;
  return time < foamStart ? 0 : fadeIn(time - foamStart, 0.15) * decay(time - foamStart, 0.5);
}

// A few cries of gulls, and then a pause.
function gullsSound() {
  const length = sampleCount(5.5);
  const random = createRandom(421);
  const cries = [
    { start: 0.02, frequency: 1250, duration: 0.34 },
    { start: 0.5, frequency: 1400, duration: 0.24 },
    { start: 0.82, frequency: 1360, duration: 0.22 },
    { start: 1.12, frequency: 1290, duration: 0.2 },
    { start: 1.75, frequency: 1150, duration: 0.42 },
  ];
  const allCries = new Float64Array(length);
  for (const { start, frequency, duration } of cries) {
    const cry = gullCrySound({ frequency, duration, startPhase: random() * 7 });
    addToLoop(allCries, sampleCount(start), cry);
  }
  const distantCries = compressLoop(lowPass(allCries, 4200, { loop: true }));
  return mixSignals(setLoudness(distantCries, -25), windLoop(length, { frequency: 520, loudness: -29, seed: 422 }));
}

// Returns a cry whose pitch rises at first and then falls. `startPhase` is in radians.
function gullCrySound({ frequency, duration, startPhase }) {
  // `progress` is 0 at the start of the cry and 1 at its end.
  const pitchFactorAt = (progress) => {
    const riseAndFall = 0.5 * Math.sin(Math.PI * Math.min(1, progress * 1.25)) ** 2;
    return 0.82 + riseAndFall - 0.12 * progress;
  };
  const volumeAt = (progress) => Math.sin(Math.PI * progress) ** 0.7;
  let phase = startPhase;
  return generateSignal(sampleCount(duration), (time) => {
    const progress = time / duration;
    phase += 2 * Math.PI * frequency * pitchFactorAt(progress) / sampleRate;
    const voice = Math.sin(phase) + 0.5 * Math.sin(2 * phase) + 0.3 * Math.sin(3 * phase);
    return voice * volumeAt(progress);
  });
}

// Songbirds. Each call consists of a few short notes that slide upwards.
function birdsSound() {
  const duration = 7;
  const random = createRandom(301);
  const callCount = 16;
  const noteInterval = 0.11;
  const notes = [];
  for (let call = 0; call < callCount; call += 1) {
    const callStart = random() * (duration - 1);
    const pitch = 2300 + random() * 1900;
    const noteCount = 2 + Math.floor(random() * 4);
    for (let i = 0; i < noteCount; i += 1) {
      const endPitch = pitch * (1.15 + random() * 0.3);
      const sound = slidingTone({ from: pitch, to: endPitch, duration: 0.07, airVolume: 0, seed: 5 });
      notes.push({ start: callStart + i * noteInterval, sound });
    }
  }
  const calls = fadeEnds(setLoudness(arrangeSounds(duration, notes), -22), { fadeInTime: 0.05, fadeOutTime: 0.3 });
  return mixSignals(calls, windLoop(sampleCount(duration), { frequency: 900, loudness: -30, seed: 302 }));
}

// A building site: the blows of a hammer, and a saw in between.
function buildingSiteSound() {
  const duration = 6;
  const random = createRandom(311);
  const blows = Array.from({ length: 14 }, (_, i) => {
    const pauseForSaw = i > 6 ? 0.7 : 0;
    const blow = knockSound({ notes: [640, 1480, 2300], halfLife: 0.03, duration: 0.35, seed: 320 + i });
    return { start: 0.3 + i * 0.32 + pauseForSaw, sound: amplify(blow, 0.5 + random() * 0.4) };
  });
  const sawVolumeAt = (time) => {
    const isSawing = time > 2.3 && time < 3.4;
    return isSawing ? Math.max(0, Math.sin(time * 9)) * 0.7 : 0; // one stroke after the other
  };
  const saw = shapeVolume(bandPass(whiteNoise(sampleCount(duration), { seed: 312 }), 1900, { q: 2 }), sawVolumeAt);
  const work = fadeEnds(setLoudness(mixSignals(arrangeSounds(duration, blows), saw), -21), { fadeInTime: 0.05, fadeOutTime: 0.3 });
  return mixSignals(work, windLoop(sampleCount(duration), { frequency: 240, loudness: -28, seed: 313 }));
}

// Many people who talk at once. Some of them cheer or clap.
function crowdSound() {
  const length = sampleCount(8);
  const voiceBands = [
    { frequency: 340, volume: 1 }, { frequency: 520, volume: 1 }, { frequency: 760, volume: 0.8 },
    { frequency: 1150, volume: 0.6 }, { frequency: 1750, volume: 0.4 }, { frequency: 2600, volume: 0.22 },
  ];
  const voices = voiceBands.map(({ frequency, volume }, i) => {
    const syllables = smoothNoise(length, { maxCycles: 34, seed: 462 + i }).map((value) => volume * Math.max(0, 0.5 + 1.3 * value));
    return amplify(bandPass(whiteNoise(length, { seed: 452 + i }), frequency, { q: 5, loop: true }), syllables);
  });
  const cheerVolume = smoothNoise(length, { maxCycles: 3, seed: 472 }).map((value) => 1.2 * Math.max(0, value) ** 2);
  const cheers = amplify(bandPass(whiteNoise(length, { seed: 471 }), 980, { q: 2.4, loop: true }), cheerVolume);
  const wholeCrowd = mixSignals(...voices, cheers, clappingSound(length));
  return setLoudness(compressLoop(wholeCrowd), -21);
}

function clappingSound(length) {
  const random = createRandom(451);
  const clapCount = 130;
  const claps = new Float64Array(length);
  for (let i = 0; i < clapCount; i += 1) {
    const startIndex = Math.floor(random() * length);
    const volume = 0.1 + 0.25 * random();
    const clap = generateSignal(sampleCount(0.02), (time) => (random() * 2 - 1) * volume * decay(time, 0.003));
    addToLoop(claps, startIndex, clap);
  }
  return bandPass(claps, 1500, { q: 0.7, loop: true });
}

// The hum of lamps and the air in a duct.
function garageSound() {
  const length = sampleCount(6);
  const airFlow = smoothNoise(length, { maxCycles: 6, seed: 432 }).map((value) => 1 + 0.2 * value);
  const airDuct = amplify(bandPass(whiteNoise(length, { seed: 431 }), 180, { q: 0.6, loop: true }), airFlow);
  const lamps = generateSignal(length, (time) => sine(100, time) + 0.4 * sine(200, time) + 0.15 * sine(300, time));
  return setLoudness(mixSignals(amplify(airDuct, 2.2), amplify(lamps, 0.05)), -33);
}

// A jet near by: the roar of its exhaust and the whine of its turbines.
function jetSound() {
  const length = sampleCount(6);
  const air = whiteNoise(length, { seed: 441 });
  const volumeChange = smoothNoise(length, { maxCycles: 24, seed: 442 }).map((value) => 1 + 0.35 * value);
  const roar = amplify(lowPass(air, 420, { loop: true }), volumeChange.map((value) => value * 1.7));
  const hiss = bandPass(air, 1500, { q: 0.5, loop: true });
  const turbines = generateSignal(length, (time) => sine(1180, time) + 0.5 * sine(1770, time) + 0.3 * sine(2360, time));
  return setLoudness(mixSignals(roar, amplify(hiss, 0.45), amplify(turbines, 0.02)), -20);
}

// All sounds, by the names of their files.
export function worldSounds() {
  return {
    'world/city': citySound(),
    'world/sea': seaSound(),
    'world/gulls': gullsSound(),
    'world/birds': birdsSound(),
    'world/building': buildingSiteSound(),
    'world/crowd': crowdSound(),
    'world/garage': garageSound(),
    'world/jet': jetSound(),
  };
}
