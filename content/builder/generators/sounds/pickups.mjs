// The sounds of pickups on the track, of emojis and of the wheel of fortune.
import { noteFrequency } from './interface.mjs';
import { knockSound } from './objects.mjs';
import {
  amplify, arrangeSounds, bandPass, decay, fadeEnds, fadeIn, generateSignal, mixSignals, sampleCount, sampleRate, setLoudness,
  shapeVolume, sine, whiteNoise,
} from './signal.mjs';

// Returns a short tune. `notes` are semitones above D, as in noteFrequency(). `interval` is the time between two notes, and
// `overtoneVolume` makes them brighter.
function tuneSound(notes, { interval = 0.07, halfLife = 0.09, duration = 0.7, overtoneVolume = 0.35 } = {}) {
  const soundOfNote = (note) => {
    const frequency = noteFrequency(note);
    return generateSignal(sampleCount(halfLife * 7), (time) => {
      const firstOvertone = overtoneVolume * sine(frequency * 2, time);
      const secondOvertone = overtoneVolume * 0.5 * sine(frequency * 3, time);
      const tone = sine(frequency, time) + firstOvertone + secondOvertone;
      return tone * decay(time, halfLife) * fadeIn(time, 0.003);
    });
  };
  const melody = arrangeSounds(duration, notes.map((note, i) => ({ start: i * interval, sound: soundOfNote(note) })));
  return fadeEnds(setLoudness(melody, -20), { fadeInTime: 0.002, fadeOutTime: 0.1 });
}

// Returns a tone that slides from one frequency to another. `airVolume` adds the noise of rushing air, and `vibrato` makes the
// pitch tremble.
export function slidingTone({ from, to, duration, airVolume, vibrato = 0, seed }) {
  const length = sampleCount(duration);
  let phase = 0; // in cycles
  const tone = generateSignal(length, (time) => {
    const frequency = from * (to / from) ** (time / duration);
    const vibratoFactor = 1 + vibrato * Math.sin(time * 60);
    phase += frequency * vibratoFactor / sampleRate;
    const wave = Math.sin(phase * 2 * Math.PI) + 0.4 * Math.sin(phase * 4 * Math.PI);
    const volume = Math.sin(Math.PI * Math.min(1, time / duration)) ** 0.6; // rises and falls
    return wave * volume;
  });
  const airFrequencyAt = (index) => 3 * from * (to / from) ** (index / length); // three times that of the tone
  const air = bandPass(whiteNoise(length, { seed }), airFrequencyAt, { q: 1.1 });
  const risingAndFallingAir = air.map((sample, i) => sample * Math.sin(Math.PI * i / length));
  const toneWithAir = mixSignals(amplify(tone, 0.5), amplify(risingAndFallingAir, airVolume * 3));
  return fadeEnds(setLoudness(toneWithAir, -20), { fadeInTime: 0.005, fadeOutTime: 0.08 });
}

// A ratchet wrench that clicks four times, and then three times.
function wrenchSound() {
  const clicks = [0, 0.08, 0.16, 0.24, 0.46, 0.54, 0.62].map((start) => ({
    start, sound: knockSound({ notes: [2100, 3300], halfLife: 0.012, duration: 0.12, seed: 7 + start * 100 }),
  }));
  return fadeEnds(setLoudness(arrangeSounds(0.95, clicks), -22));
}

// A wheel of fortune that turns for ten seconds and slows down, like the one in SpinWheelScreen::Spin. It has no clicks, because the
// game plays a tick for each peg.
function wheelOfFortuneSound() {
  const duration = 10;
  const turns = 8;
  const topSpeed = 2.4; // turns per second
  const turnsAt = (time) => turns * Math.sqrt(1 - (1 - time / duration) ** 2); // Ease::OutCirc
  const speedAt = (time) => { // from 0 to 1
    const remaining = 1 - time / duration;
    const turnsPerSecond = turns / duration * remaining / Math.sqrt(Math.max(1 - remaining ** 2, 1e-6));
    return Math.min(1, turnsPerSecond / topSpeed);
  };
  const airFrequencyAt = (index) => 140 + 760 * Math.sqrt(speedAt(index / sampleRate));
  const air = bandPass(whiteNoise(sampleCount(duration), { seed: 340 }), airFrequencyAt, { q: 1.2 });
  const turning = shapeVolume(air, (time) => {
    const swing = 1 + 0.35 * Math.sin(2 * Math.PI * turnsAt(time)); // the sound gets a little louder in each turn
    return swing * speedAt(time) ** 0.6;
  });
  return fadeEnds(setLoudness(turning, -28), { fadeInTime: 0.15, fadeOutTime: 0.3 });
}

// The tunes of the emojis, in the order of their ids.
const emojiTunes = [[12, 16, 19], [19, 16, 12], [0, 0, 7], [12, 24], [7, 6, 5, 4], [0, 12, 0, 12], [16, 19, 24, 28], [5, 2]];

// All sounds, by the names of their files.
export function pickupSounds() {
  const emojiSounds = emojiTunes.map((notes, i) =>
    [`interface/emoji-${i}`, tuneSound(notes, { interval: 0.09, halfLife: 0.07, overtoneVolume: 0.7, duration: 0.6 })]);
  return {
    'pickups/take': tuneSound([12, 19, 24]),
    'pickups/recharge': tuneSound([0, 4, 7, 12, 16, 19], { interval: 0.06, duration: 0.9 }),
    'pickups/repair': wrenchSound(),
    'pickups/boost': slidingTone({ from: 130, to: 900, duration: 0.8, airVolume: 0.9, seed: 221 }),
    'pickups/drag': slidingTone({ from: 420, to: 70, duration: 0.9, airVolume: 0.4, seed: 223 }),
    'pickups/teleport': slidingTone({ from: 260, to: 2100, duration: 1, airVolume: 0.6, vibrato: 0.12, seed: 225 }),
    'interface/wheel': wheelOfFortuneSound(),
    ...Object.fromEntries(emojiSounds),
  };
}
