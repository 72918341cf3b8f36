// The sounds of a car engine: a straight six with a loud exhaust. There is one loop for each range of engine speeds, with the
// throttle open ("on") and closed ("off").
import {
  addToLoop, amplify, bandPass, createRandom, distort, echo, gainFromDecibels, generate, highPass, lowPass, mix, mixBands,
  noise, peakFilter, sampleRate, setLoudness, smoothNoise,
} from './signal.mjs';

const cylinderCount = 6;

// Returns the loop for one engine speed.
//   rpm         revolutions per minute
//   unevenness  differences between the cylinders, from 0 to 1
//   popCount    number of pops in the exhaust
function engineLoop({ rpm, isThrottleOpen, duration, unevenness, popCount = 0, loudness, seed }) {
  const cycleCount = Math.round(duration * rpm / 120); // each cylinder fires once in two revolutions
  const length = Math.round(cycleCount * 120 / rpm * sampleRate);
  const pulses = exhaustPulses(length, cycleCount, { pulseWidth: isThrottleOpen ? 0.06 : 0.12, unevenness, seed });

  // Air rushes into the engine with every pulse.
  const gusts = lowPass(pulses.map(Math.abs), rpm / 12, { loop: true });
  const evenGusts = amplify(gusts, 1 / Math.max(...gusts));
  const airNoise = bandPass(noise(length, seed + 1), isThrottleOpen ? 1100 : 600, { q: 0.5, loop: true });
  const intake = amplify(airNoise, evenGusts);

  const valveNoise = bandPass(noise(length, seed + 2), 3600, { q: 1.2, loop: true });
  const valves = amplify(valveNoise, pulses.map((pressure) => Math.max(0, pressure) ** 3));

  const parts = [exhaust(pulses, isThrottleOpen), amplify(intake, isThrottleOpen ? 0.7 : 0.35), amplify(valves, 0.12)];
  if (popCount) parts.push(exhaustPops(length, popCount, seed + 3));
  const volumeChange = smoothNoise(length, 6, seed + 4).map((value) => gainFromDecibels(value * 0.6));
  const engine = amplify(mix(...parts), volumeChange);

  const duller = lowPass(engine, isThrottleOpen ? 4600 : 2600, { loop: true });
  const softer = peakFilter(duller, 2800, { q: 0.8, gain: -3, loop: true });
  return setLoudness(highPass(softer, 55, { loop: true }), loudness);
}

// Returns the pressure waves of the firing cylinders. No two cylinders sound the same, and no two firings either.
// `pulseWidth` is a fraction of the time between two firings.
function exhaustPulses(length, cycleCount, { pulseWidth, unevenness, seed }) {
  const random = createRandom(seed);
  const cylinders = Array.from({ length: cylinderCount }, (_, i) => {
    const hasLongPipe = i % 2 === 1; // the difference between long and short pipes makes the engine growl
    const strength = (hasLongPipe ? 1.16 : 0.84) + (random() - 0.5) * unevenness;
    const delay = (hasLongPipe ? 0.05 : 0) + (random() - 0.5) * unevenness * 0.16;
    return { strength, delay };
  });

  const firingCount = cycleCount * cylinderCount;
  const samplesPerFiring = length / firingCount;
  const pulses = new Float64Array(length);
  for (let firing = 0; firing < firingCount; firing += 1) {
    const cylinder = cylinders[firing % cylinderCount];
    random(); // the result isn't needed, but without this call, all engine sounds would change a little
    const strength = cylinder.strength * (1 + (random() - 0.5) * unevenness * 0.5);
    const start = (firing + cylinder.delay + (random() - 0.5) * unevenness * 0.07) * samplesPerFiring;
    // The pressure rises fast, falls more slowly and ends with a little suction.
    const firstIndex = Math.ceil(start);
    const pulse = generate(Math.ceil(start + samplesPerFiring * 3) - firstIndex, (_, i) => {
      const age = (firstIndex + i - start) / (samplesPerFiring * pulseWidth);
      return strength * age * Math.exp(1 - age) * (1 - 0.35 * age);
    });
    addToLoop(pulses, firstIndex + length, pulse); // the first firing can start before the loop
  }
  return pulses;
}

// Returns the sound of the pulses at the end of the exhaust pipe, which has notes of its own. With an open throttle, the high
// notes are much louder.
function exhaust(pulses, isThrottleOpen) {
  const centredPulses = highPass(pulses, 25, { loop: true });
  const pipe = echo(centredPulses, 0.0061, { feedback: isThrottleOpen ? -0.55 : -0.4, damping: 0.45, loop: true });
  const pipeNotes = mixBands(centredPulses, [
    { frequency: 110, q: 1, volume: 1.26 },
    { frequency: 240, q: 1.4, volume: 1.44 },
    { frequency: 480, q: 1.8, volume: 1.71 },
    { frequency: 850, q: 2, volume: isThrottleOpen ? 1.98 : 0.9 },
    { frequency: 1450, q: 2.2, volume: isThrottleOpen ? 1.8 : 0.45 },
    { frequency: 2300, q: 2.4, volume: isThrottleOpen ? 1.26 : 0.18 },
  ], { loop: true });
  const clean = mix(amplify(pipe, 0.45), pipeNotes);
  const largest = Math.max(...clean.map(Math.abs));
  const offCentre = clean.map((sample) => sample / largest + 0.12); // an uneven distortion sounds fuller
  return highPass(distort(offCentre, isThrottleOpen ? 4.5 : 1.6), 25, { loop: true });
}

// Returns the pops of fuel that burns in the exhaust pipe after the throttle was closed.
function exhaustPops(length, count, seed) {
  const random = createRandom(seed);
  const pops = new Float64Array(length);
  for (let pop = 0; pop < count; pop += 1) {
    const startIndex = Math.floor(random() * length);
    const volume = 0.25 + random() * 0.5;
    const fadeLength = sampleRate * (0.004 + random() * 0.006); // in samples
    const sound = generate(Math.ceil(fadeLength * 6), (_, i) => volume * (random() * 2 - 1) * Math.exp(-i / fadeLength));
    addToLoop(pops, startIndex, sound);
  }
  return bandPass(pops, 480, { q: 0.6, loop: true });
}

// All sounds, by the names of their files.
export function engineSounds() {
  const low = { rpm: 2500, duration: 1.6, unevenness: 0.4, seed: 21 };
  const middle = { rpm: 4800, duration: 1.6, unevenness: 0.4, seed: 31 };
  const high = { rpm: 7400, duration: 1.6, unevenness: 0.35, seed: 41 };
  return {
    'engine/idle': engineLoop({ rpm: 900, duration: 2.4, unevenness: 0.5, seed: 11, isThrottleOpen: false, loudness: -23 }),
    'engine/low-off': engineLoop({ ...low, isThrottleOpen: false, loudness: -21 }),
    'engine/low-on': engineLoop({ ...low, isThrottleOpen: true, loudness: -17 }),
    'engine/mid-off': engineLoop({ ...middle, isThrottleOpen: false, popCount: 14, loudness: -20 }),
    'engine/mid-on': engineLoop({ ...middle, isThrottleOpen: true, loudness: -16 }),
    'engine/high-off': engineLoop({ ...high, isThrottleOpen: false, popCount: 22, loudness: -19 }),
    'engine/high-on': engineLoop({ ...high, isThrottleOpen: true, loudness: -15 }),
  };
}
