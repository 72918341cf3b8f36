// The sounds of a car engine: a straight six with a loud exhaust. There is one loop for each range of engine speeds, with the
// throttle open ("on") and closed ("off").
import {
  addToLoop, amplify, bandPass, createRandom, distortSignal, gainFromDecibels, generateSignal, highPass, lowPass, mixBands,
  mixSignals, peakFilter, sampleRate, setLoudness, smoothNoise, whiteNoise, withEchoes,
} from './signal.mjs';

const cylinderCount = 6;

// What depends on the throttle:
//   pulseWidth          duration of a pressure wave, as a fraction of the time between two firings
//   intake              frequency and volume of the air that rushes into the engine
//   pipeFeedback        how strongly the exhaust pipe echoes
//   highPipeNotes       volumes of the exhaust pipe's three highest notes
//   distortion          roughness of the exhaust
//   highestFrequency    higher ones are filtered out
const openThrottle = {
  pulseWidth: 0.06, intake: { frequency: 1100, volume: 0.7 },
  pipeFeedback: -0.55, highPipeNotes: [1.98, 1.8, 1.26], distortion: 4.5, highestFrequency: 4600,
};
const closedThrottle = {
  pulseWidth: 0.12, intake: { frequency: 600, volume: 0.35 },
  pipeFeedback: -0.4, highPipeNotes: [0.9, 0.45, 0.18], distortion: 1.6, highestFrequency: 2600,
};

// Returns the loop for one engine speed.
//   rpm         revolutions per minute
//   throttle    openThrottle or closedThrottle
//   unevenness  differences between the cylinders, from 0 to 1
//   popCount    number of pops in the exhaust
function engineSound({ rpm, throttle, duration, unevenness, popCount = 0, loudness, seed }) {
  const cycleDuration = 120 / rpm; // each cylinder fires once in two revolutions
  const cycleCount = Math.round(duration / cycleDuration);
  const length = Math.round(cycleCount * cycleDuration * sampleRate);
  const pulses = exhaustPulses(length, cycleCount, { pulseWidth: throttle.pulseWidth, unevenness, seed });

  const parts = [
    exhaustPipeSound(pulses, throttle),
    intakeSound(pulses, { rpm, throttle, seed: seed + 1 }),
    valveSound(pulses, { seed: seed + 2 }),
    exhaustPopsSound(length, { popCount, seed: seed + 3 }),
  ];
  const volumeChange = smoothNoise(length, { maxCycles: 6, seed: seed + 4 }).map((value) => gainFromDecibels(value * 0.6));
  const engine = amplify(mixSignals(...parts), volumeChange);

  const duller = lowPass(engine, throttle.highestFrequency, { loop: true });
  const softer = peakFilter(duller, 2800, { q: 0.8, gain: -3, loop: true });
  return setLoudness(highPass(softer, 55, { loop: true }), loudness);
}

// Returns the sound of air that rushes into the engine with every pulse.
function intakeSound(pulses, { rpm, throttle, seed }) {
  const gusts = lowPass(pulses.map(Math.abs), rpm / 12, { loop: true });
  const gustVolume = amplify(gusts, 1 / Math.max(...gusts)); // at most 1
  const airNoise = bandPass(whiteNoise(pulses.length, { seed }), throttle.intake.frequency, { q: 0.5, loop: true });
  return amplify(amplify(airNoise, gustVolume), throttle.intake.volume);
}

// Returns the clatter of the valves.
function valveSound(pulses, { seed }) {
  const valveNoise = bandPass(whiteNoise(pulses.length, { seed }), 3600, { q: 1.2, loop: true });
  const valveVolume = pulses.map((pressure) => Math.max(0, pressure) ** 3);
  return amplify(amplify(valveNoise, valveVolume), 0.12);
}

// Returns the strength of each cylinder's pressure waves, and their delay as a fraction of the time between two firings.
function makeCylinders(random, unevenness) {
  return Array.from({ length: cylinderCount }, (_, i) => {
    const hasLongPipe = i % 2 === 1; // the difference between long and short pipes makes the engine growl
    const strength = (hasLongPipe ? 1.16 : 0.84) + (random() - 0.5) * unevenness;
    const delay = (hasLongPipe ? 0.05 : 0) + (random() - 0.5) * unevenness * 0.16;
    return { strength, delay };
  });
}

// Returns the pressure waves of the firing cylinders. No two cylinders sound the same, and no two firings either.
// `pulseWidth` is a fraction of the time between two firings.
function exhaustPulses(length, cycleCount, { pulseWidth, unevenness, seed }) {
  const random = createRandom(seed);
  const cylinders = makeCylinders(random, unevenness);
  const firingCount = cycleCount * cylinderCount;
  const samplesPerFiring = length / firingCount;
  const pulses = new Float64Array(length);
  for (let firing = 0; firing < firingCount; firing += 1) {
    const cylinder = cylinders[firing % cylinderCount];
    random(); // the result isn't needed, but without this call, all engine sounds would change a little
    const strength = cylinder.strength * (1 + (random() - 0.5) * unevenness * 0.5);
    const randomDelay = (random() - 0.5) * unevenness * 0.07;
    const start = (firing + cylinder.delay + randomDelay) * samplesPerFiring; // in samples, but not a whole number
    const end = start + samplesPerFiring * 3; // afterwards, the pulse is too weak to be heard
    const firstIndex = Math.ceil(start);
    const pulse = generateSignal(Math.ceil(end) - firstIndex, (_, i) => {
      const age = (firstIndex + i - start) / (samplesPerFiring * pulseWidth); // in widths of the pulse
      return strength * age * Math.exp(1 - age) * (1 - 0.35 * age); // rises fast, falls more slowly, and ends with a little suction
    });
    addToLoop(pulses, firstIndex + length, pulse); // the first firing can start before the loop
  }
  return pulses;
}

// Returns the sound of the pulses at the end of the exhaust pipe, which has notes of its own. With an open throttle, the high
// notes are much louder.
function exhaustPipeSound(pulses, { pipeFeedback, highPipeNotes, distortion }) {
  const centredPulses = highPass(pulses, 25, { loop: true });
  const pipe = withEchoes(centredPulses, 0.0061, { feedback: pipeFeedback, damping: 0.45, loop: true });
  const pipeNotes = mixBands(centredPulses, [
    { frequency: 110, q: 1, volume: 1.26 },
    { frequency: 240, q: 1.4, volume: 1.44 },
    { frequency: 480, q: 1.8, volume: 1.71 },
    { frequency: 850, q: 2, volume: highPipeNotes[0] },
    { frequency: 1450, q: 2.2, volume: highPipeNotes[1] },
    { frequency: 2300, q: 2.4, volume: highPipeNotes[2] },
  ], { loop: true });
  const clean = mixSignals(amplify(pipe, 0.45), pipeNotes);
  const peak = Math.max(...clean.map(Math.abs));
  const offCentre = clean.map((sample) => sample / peak + 0.12); // an uneven distortion sounds fuller
  return highPass(distortSignal(offCentre, distortion), 25, { loop: true });
}

// Returns the pops of fuel that burns in the exhaust pipe after the throttle was closed.
function exhaustPopsSound(length, { popCount, seed }) {
  const random = createRandom(seed);
  const pops = new Float64Array(length);
  for (let pop = 0; pop < popCount; pop += 1) {
    const startIndex = Math.floor(random() * length);
    const volume = 0.25 + random() * 0.5;
    const fadeLength = sampleRate * (0.004 + random() * 0.006); // in samples
    const sound = generateSignal(Math.ceil(fadeLength * 6), (_, i) => volume * (random() * 2 - 1) * Math.exp(-i / fadeLength));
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
    'engine/idle': engineSound({ rpm: 900, duration: 2.4, unevenness: 0.5, seed: 11, throttle: closedThrottle, loudness: -23 }),
    'engine/low-off': engineSound({ ...low, throttle: closedThrottle, loudness: -21 }),
    'engine/low-on': engineSound({ ...low, throttle: openThrottle, loudness: -17 }),
    'engine/mid-off': engineSound({ ...middle, throttle: closedThrottle, popCount: 14, loudness: -20 }),
    'engine/mid-on': engineSound({ ...middle, throttle: openThrottle, loudness: -16 }),
    'engine/high-off': engineSound({ ...high, throttle: closedThrottle, popCount: 22, loudness: -19 }),
    'engine/high-on': engineSound({ ...high, throttle: openThrottle, loudness: -15 }),
  };
}
