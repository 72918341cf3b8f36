// The short sounds of menus and races. Most of them are soft notes like those of a xylophone. Their key is that of the music,
// D minor. Only the sound of a victory is in D major.
import {
  amplify, arrangeSounds, bandPass, decay, fadeEnds, fadeIn, generateSignal, lowPass, mixSignals, sampleCount, sampleRate,
  setLoudness, shapeVolume, sine, whiteNoise,
} from './signal.mjs';

// ---- instruments ----

// Returns the frequency of a note. 0 is the D above middle C, and 12 the D an octave higher.
export const noteFrequency = (semitonesAboveD) => 293.66 * 2 ** (semitonesAboveD / 12);

// Returns a note of a xylophone. `halfLife` is the time in which its volume halves. `brightness` makes high overtones louder.
function xylophoneNote(note, { halfLife, brightness = 0.3 }) {
  const frequency = noteFrequency(note);
  return generateSignal(sampleCount(halfLife * 9), (time) => {
    const fundamental = sine(frequency, time) * decay(time, halfLife);
    const overtone = brightness * sine(frequency * 3.01, time) * decay(time, halfLife * 0.3);
    const strike = brightness * 0.5 * sine(frequency * 5.4, time) * decay(time, halfLife * 0.12);
    return (fundamental + overtone + strike) * fadeIn(time, 0.002);
  });
}

// Returns the sound of rushing air whose pitch changes.
function whooshSound({ duration, fromFrequency, toFrequency, seed }) {
  const progressAt = (index) => index / sampleRate / duration; // 0 at the start, 1 at the end
  const frequencyAt = (index) => fromFrequency * (toFrequency / fromFrequency) ** progressAt(index);
  const air = bandPass(whiteNoise(sampleCount(duration), { seed }), frequencyAt, { q: 1.4 });
  return air.map((sample, i) => sample * Math.sin(Math.PI * progressAt(i)) ** 2);
}

// Returns a beep, for the countdown before the start and for the end of the time.
function signalTone(note, { duration }) {
  const frequency = noteFrequency(note);
  const overtoneVolumes = [1, 0.45, 0.28, 0.1];
  const fadeStart = duration * 0.55;
  const tone = generateSignal(sampleCount(duration), (time) => {
    const sum = overtoneVolumes.reduce((total, volume, i) => total + volume * sine(frequency * (i + 1), time), 0);
    const fadeOut = time < fadeStart ? 1 : decay(time - fadeStart, duration * 0.07);
    return sum * fadeIn(time, 0.004) * fadeOut;
  });
  return lowPass(tone, 3000);
}

// Returns notes that follow each other at regular intervals, as arrangeSounds() expects them. `soundOf(note)` returns the sound of one note.
const notesInSequence = (notes, interval, soundOf) => notes.map((note, i) => ({ start: i * interval, sound: soundOf(note) }));

// ---- noises ----

// Returns the cheering of spectators. It rises fast and fades slowly.
function cheeringSound(duration) {
  const pitches = [{ frequency: 620, volume: 1 }, { frequency: 1050, volume: 0.8 }, { frequency: 1900, volume: 0.4 }];
  const voices = pitches.map(({ frequency, volume }, i) => {
    const voice = bandPass(whiteNoise(sampleCount(duration), { seed: 204 + i }), frequency, { q: 1.6 });
    return amplify(voice, volume);
  });
  const volumeAt = (time) => Math.sin(Math.PI * (time / duration) ** 0.5) ** 1.5; // highest after a quarter of the time
  return shapeVolume(mixSignals(...voices), volumeAt);
}

// Returns the sound of a heavy door that falls shut. Small speakers can't play its low thump, so the door also rings at higher
// frequencies.
function slammedDoorSound() {
  const tones = [
    { frequency: 110, volume: 1, halfLife: 0.1 },
    { frequency: 277, volume: 0.8, halfLife: 0.07 },
    { frequency: 466, volume: 0.8, halfLife: 0.06 },
    { frequency: 733, volume: 0.55, halfLife: 0.045 },
    { frequency: 1180, volume: 0.3, halfLife: 0.03 },
  ];
  const ringing = generateSignal(sampleCount(0.9), (time) => {
    let sum = 0;
    for (const { frequency, volume, halfLife } of tones) sum += volume * sine(frequency, time) * decay(time, halfLife);
    return sum * fadeIn(time, 0.003);
  });
  const latch = shapeVolume(lowPass(whiteNoise(sampleCount(0.3), { seed: 207 }), 2500), (time) => 1.6 * decay(time, 0.02));
  return mixSignals(ringing, latch);
}

// ---- tunes ----

// Notes are numbers for noteFrequency(): semitones above D.

const clickSound = () => arrangeSounds(0.11, [
  { start: 0, sound: amplify(xylophoneNote(12, { halfLife: 0.012, brightness: 0.5 }), 0.8) },
  { start: 0, sound: amplify(xylophoneNote(0, { halfLife: 0.01, brightness: 0 }), 0.6) },
]);

// Two rising notes, for a panel that opens.
const openSound = () => arrangeSounds(0.42, [
  { start: 0, sound: amplify(whooshSound({ duration: 0.26, fromFrequency: 400, toFrequency: 2200, seed: 201 }), 1.1) },
  { start: 0.05, sound: xylophoneNote(0, { halfLife: 0.04 }) },
  { start: 0.11, sound: xylophoneNote(7, { halfLife: 0.05 }) },
]);

// The same two notes, falling.
const closeSound = () => arrangeSounds(0.36, [
  { start: 0, sound: whooshSound({ duration: 0.24, fromFrequency: 2000, toFrequency: 350, seed: 202 }) },
  { start: 0.03, sound: xylophoneNote(7, { halfLife: 0.035 }) },
  { start: 0.09, sound: xylophoneNote(0, { halfLife: 0.045 }) },
]);

const notificationSound = () => arrangeSounds(0.95, [
  { start: 0, sound: xylophoneNote(12, { halfLife: 0.08 }) },
  { start: 0.1, sound: xylophoneNote(19, { halfLife: 0.1 }) },
]);

const rewardSound = () =>
  arrangeSounds(1.3, notesInSequence([12, 15, 19, 24, 27], 0.07, (note) => xylophoneNote(note, { halfLife: 0.11 })));

const starSound = () => arrangeSounds(0.6, [
  { start: 0, sound: xylophoneNote(12, { halfLife: 0.05, brightness: 0.4 }) },
  { start: 0.05, sound: xylophoneNote(19, { halfLife: 0.06, brightness: 0.4 }) },
]);

function victorySound() {
  const brightNote = (note) => xylophoneNote(note, { halfLife: 0.16, brightness: 0.4 });
  return arrangeSounds(2.2, [
    ...notesInSequence([0, 4, 7, 12, 16], 0.09, brightNote),
    { start: 0.54, sound: brightNote(19) }, // the last note comes a little later
    { start: 0, sound: amplify(whooshSound({ duration: 0.7, fromFrequency: 300, toFrequency: 3000, seed: 203 }), 0.6) },
  ]);
}

const defeatSound = () =>
  arrangeSounds(1.7, notesInSequence([7, 3, 0, -5], 0.17, (note) => xylophoneNote(note, { halfLife: 0.14, brightness: 0.15 })));

const timeUpSound = () => arrangeSounds(0.9, notesInSequence([7, 7, 7], 0.16, (note) => signalTone(note, { duration: 0.14 })));

const goSound = () => mixSignals(
  signalTone(12, { duration: 0.95 }),
  amplify(signalTone(7, { duration: 0.95 }), 0.6),
  amplify(signalTone(0, { duration: 0.95 }), 0.5));

// ---- all sounds, by the names of their files ----

export function interfaceSounds() {
  // Returns the sound at a loudness in decibels, without clicks at its ends.
  const finishSound = (sound, loudness) => fadeEnds(setLoudness(sound, loudness), { fadeInTime: 0.001, fadeOutTime: 0.03 });
  return {
    'interface/click': finishSound(clickSound(), -22),
    'interface/open': finishSound(openSound(), -23),
    'interface/close': finishSound(closeSound(), -24),
    'interface/notification': finishSound(notificationSound(), -22),
    'interface/reward': finishSound(rewardSound(), -21),
    'interface/star': finishSound(starSound(), -20),
    'interface/tick': finishSound(xylophoneNote(19, { halfLife: 0.009, brightness: 0.2 }), -26),
    'interface/won': finishSound(victorySound(), -19),
    'interface/lost': finishSound(defeatSound(), -21),
    'interface/time-up': finishSound(timeUpSound(), -20),
    'race/countdown': finishSound(signalTone(0, { duration: 0.42 }), -19),
    'race/cheer': finishSound(cheeringSound(2.6), -22),
    'race/eliminated': finishSound(slammedDoorSound(), -23),
    'race/go': finishSound(goSound(), -17),
  };
}
