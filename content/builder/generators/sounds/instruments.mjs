// The instruments that play the music: drums and a synthesizer.
//
// Times are in seconds. Notes are MIDI numbers: 60 is middle C, and each semitone is 1.
import {
  decay, distortSignal, fadeIn, fallingFrequency, generateSignal, highPass, lowPass, mixSignals, sampleCount, sampleRate,
  shapeVolume, whiteNoise,
} from './signal.mjs';

// Each drum beat and note is only computed once.
const cache = new Map();
// Returns the sound that was stored under this key. If there is none, makes and stores it.
function soundFromCache(key, makeSound) {
  if (!cache.has(key)) cache.set(key, makeSound());
  return cache.get(key);
}

export const bassDrumBeat = () => soundFromCache('bass drum', () => {
  const duration = 0.34;
  let phase = 0; // in radians
  const drum = generateSignal(sampleCount(duration), (time) => {
    const pitch = 47 + 160 * Math.exp(-time * 38); // falls quickly to 47 Hz
    phase += 2 * Math.PI * pitch / sampleRate;
    const endFade = Math.min(1, (duration - time) / 0.03);
    return Math.sin(phase) * decay(time, 0.075) * endFade;
  });
  return distortSignal(drum, 2);
});

export const snareDrumBeat = () => soundFromCache('snare drum', () => {
  const duration = 0.26;
  const rattle = highPass(lowPass(whiteNoise(sampleCount(duration), { seed: 301 }), 7500), 900);
  return rattle.map((sample, i) => {
    const time = i / sampleRate;
    const cycles = 185 * time + 1.2 * (1 - Math.exp(-time * 60)); // the pitch falls quickly to 185 Hz
    const skin = Math.sin(2 * Math.PI * cycles);
    const endFade = Math.min(1, (duration - time) / 0.03);
    return (sample * 0.75 * decay(time, 0.035) + skin * 0.7 * decay(time, 0.028)) * endFade;
  });
});

export const hiHatBeat = (halfLife) => soundFromCache(`hi-hat ${halfLife}`, () =>
  shapeVolume(highPass(whiteNoise(sampleCount(halfLife * 8), { seed: 302 }), 6800), (time) => decay(time, halfLife)));

// Returns a note of a synthesizer: two slightly different sawtooth waves, and a low-pass filter that moves during the note.
//   detune          difference between the two waves in semitones
//   filterStart     frequency of the filter at the start of the note
//   filterEnd       frequency that the filter approaches
//   filterHalfLife  time in which the filter covers half of the remaining difference
//   resonance       how much the filter stresses the frequencies just below its own
//   attack          time until the full volume is reached
//   release         time after `duration` in which the volume falls to a quarter
//   isSquare        true for the hollow sound of square waves
export const synthesizerNote = (settings) => soundFromCache(JSON.stringify(settings), () => makeSynthesizerNote(settings));

function makeSynthesizerNote({
  note, duration, detune = 0.12,
  filterStart = 2600, filterEnd = 500, filterHalfLife = 0.08, resonance = 1.1,
  attack = 0.004, release = 0.05, isSquare = false,
}) {
  const length = sampleCount(duration + release * 4);
  const waves = mixSignals(
    oscillator(length, { frequency: frequencyOf(note - detune / 2), startPhase: 0, isSquare }),
    oscillator(length, { frequency: frequencyOf(note + detune / 2), startPhase: 0.3, isSquare }));
  const filterFrequency = fallingFrequency({ from: filterStart, to: filterEnd, halfLife: filterHalfLife });
  const filtered = lowPass(waves, filterFrequency, { q: resonance });
  return filtered.map((sample, i) => {
    const time = i / sampleRate;
    const fadeOut = time < duration ? 1 : decay(time - duration, release * 0.5);
    const clickProtection = Math.min(1, (length - i) / 200); // the last samples always fade to silence
    return sample * fadeIn(time, attack) * fadeOut * clickProtection;
  });
}

const frequencyOf = (note) => 440 * 2 ** ((note - 69) / 12);

// Returns a sawtooth or square wave at half volume. `startPhase` is from 0 to 1.
function oscillator(length, { frequency, startPhase, isSquare }) {
  const step = frequency / sampleRate; // change of the phase per sample
  const sawtoothAt = (phase) => 2 * phase - 1 - jumpCorrection(phase, step);
  let phase = startPhase;
  return generateSignal(length, () => {
    phase = (phase + step) % 1;
    const sawtooth = sawtoothAt(phase);
    // The difference of two sawtooth waves, half a period apart, is a square wave.
    return isSquare ? (sawtooth - sawtoothAt((phase + 0.5) % 1)) * 0.5 : sawtooth * 0.5;
  });
}

// Returns what to subtract from a sawtooth wave to round off its jump. A sharp jump would cause whistling noises.
function jumpCorrection(phase, step) {
  const samplesAfterJump = phase / step;
  if (samplesAfterJump < 1) return samplesAfterJump * 2 - samplesAfterJump ** 2 - 1;
  const samplesToJump = (phase - 1) / step; // negative, because the jump is still to come
  if (samplesToJump > -1) return samplesToJump ** 2 + samplesToJump * 2 + 1;
  return 0;
}
