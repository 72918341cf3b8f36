// The music of races, menus and the garage. Each tune is a loop with drums, a bass, chords and a lead melody.
//
// To change a tune, start with raceMusic(), menuMusic() or garageMusic(). Times are in seconds. Notes are MIDI numbers: 60 is
// middle C, and each semitone is 1.
import { bassDrumBeat, hiHatBeat, snareDrumBeat, synthesizerNote } from './instruments.mjs';
import { addEchoes, makeRoomForBassDrum, mixDown, Track } from './mixer.mjs';
import { createRandom, sampleRate } from './signal.mjs';

// ---- notation ----

// The tempo and the length of a tune in four-four time.
class Rhythm {
  constructor({ beatsPerMinute, barCount }) {
    this.beat = 60 / beatsPerMinute; // duration of a quarter note
    this.sixteenth = this.beat / 4; // duration of a sixteenth note
    this.barCount = barCount;
    this.length = Math.round(barCount * 4 * this.beat * sampleRate); // in samples
  }

  // Returns the time of a position in the tune. Bars and sixteenth notes count from 0.
  timeAt(bar, sixteenth = 0) { return bar * 4 * this.beat + sixteenth * this.sixteenth; }

  // Returns the times of a pattern for the whole tune. `positionsIn(bar)` returns its sixteenths in a bar.
  timesInEachBar(positionsIn) {
    const bars = Array.from({ length: this.barCount }, (_, bar) => bar);
    return bars.flatMap((bar) => positionsIn(bar).map((sixteenth) => this.timeAt(bar, sixteenth)));
  }
}

// The notes of melodies, from low to high. They are those of D minor; `b` is a B flat. After c, the scale continues with
// capital letters.
const melodyNotes = { d: 62, e: 64, f: 65, g: 67, a: 69, b: 70, c: 72, D: 74, E: 76, F: 77, G: 79, A: 81 };

// Reads a melody, in which each character is a sixteenth note: a letter starts a note, "-" holds it, and "." is a pause.
// Returns the start and the length of each note in sixteenths.
function notesOfMelody(...bars) {
  const text = bars.join('');
  const notes = [];
  [...text].forEach((character, i) => {
    if (!(character in melodyNotes)) return;
    const [heldPart] = text.slice(i + 1).match(/^-*/);
    notes.push({ start: i, length: 1 + heldPart.length, note: melodyNotes[character] });
  });
  return notes;
}

// The root notes of the chords, as the bass plays them.
const lowBFlat = 34;
const lowC = 36;
const lowD = 38;
const lowF = 41;

// Returns the three notes of a chord, two octaves above its root. The chord on D is minor, all others are major.
function triadAbove(root) {
  const octave = 12; // semitones
  const third = root === lowD ? 3 : 4;
  const fifth = 7;
  const lowestNote = root + 2 * octave;
  return [lowestNote, lowestNote + third, lowestNote + fifth];
}

// ---- the music of the races ----

export function raceMusic() {
  const rhythm = new Rhythm({ beatsPerMinute: 138, barCount: 16 });
  const eightBars = [lowD, lowD, lowBFlat, lowC, lowD, lowD, lowF, lowC];
  const roots = [...eightBars, ...eightBars];
  const bassDrumTimes = rhythm.timesInEachBar((bar) => (bar % 2 ? [0, 4, 8, 11, 12] : [0, 4, 8, 12]));

  const drums = raceDrumTrack(rhythm, bassDrumTimes);
  const bass = raceBassTrack(rhythm, roots);
  const chords = raceChordTrack(rhythm, roots);
  const lead = raceLeadTrack(rhythm);
  makeRoomForBassDrum(bass, bassDrumTimes, 0.7);
  makeRoomForBassDrum(chords, bassDrumTimes, 0.6);
  addEchoes(lead, { delay: rhythm.beat * 0.75, feedback: 0.35 });
  addEchoes(chords, { delay: rhythm.beat * 0.5, feedback: 0.2 });
  return mixDown([drums, bass, chords, lead], -17);
}

function raceDrumTrack(rhythm, bassDrumTimes) {
  const drums = new Track(rhythm.length);
  const random = createRandom(310);
  for (let bar = 0; bar < rhythm.barCount; bar += 1) {
    for (const sixteenth of [4, 12]) drums.addSound(rhythm.timeAt(bar, sixteenth), snareDrumBeat(), { volume: 0.78 });

    const hasDrumRoll = bar % 8 === 7;
    if (hasDrumRoll) addDrumRoll(drums, rhythm, bar);

    for (let sixteenth = 0; sixteenth < 16; sixteenth += 1) {
      const isOffbeat = sixteenth % 4 === 2;
      const volume = (isOffbeat ? 0.32 : 0.17) * (0.85 + 0.3 * random());
      drums.addSound(rhythm.timeAt(bar, sixteenth), hiHatBeat(isOffbeat ? 0.045 : 0.012), { volume, side: 0.25 });
    }
  }
  for (const time of bassDrumTimes) drums.addSound(time, bassDrumBeat(), { volume: 0.8 });
  return drums;
}

// Adds three snare drum beats at the end of a bar. They get louder, and move from left to right.
function addDrumRoll(drums, rhythm, bar) {
  drums.addSound(rhythm.timeAt(bar, 13), snareDrumBeat(), { volume: 0.3, side: -0.3 });
  drums.addSound(rhythm.timeAt(bar, 14), snareDrumBeat(), { volume: 0.4 });
  drums.addSound(rhythm.timeAt(bar, 15), snareDrumBeat(), { volume: 0.5, side: 0.3 });
}

// The bass plays on all sixteenths except the beats, where the bass drum is. Some notes are an octave or a fifth higher.
function raceBassTrack(rhythm, roots) {
  const bass = new Track(rhythm.length);
  const intervals = { 6: 12, 11: 7, 14: 12 }; // semitones above the root, for these sixteenths
  roots.forEach((root, bar) => {
    for (let sixteenth = 0; sixteenth < 16; sixteenth += 1) {
      const isOnBeat = sixteenth % 4 === 0;
      if (isOnBeat) continue;
      const sound = synthesizerNote({
        note: root + (intervals[sixteenth] ?? 0), duration: rhythm.sixteenth * 0.75,
        filterStart: 1500, filterEnd: 240, filterHalfLife: 0.05, release: 0.02,
      });
      bass.addSound(rhythm.timeAt(bar, sixteenth), sound, { volume: 0.62 });
    }
  });
  return bass;
}

// One long chord in each bar, spread from left to right.
function raceChordTrack(rhythm, roots) {
  const chords = new Track(rhythm.length);
  roots.forEach((root, bar) => {
    triadAbove(root).forEach((note, i) => {
      const sound = synthesizerNote({
        note, duration: rhythm.beat * 3.6, detune: 0.22,
        filterStart: 1500, filterEnd: 900, filterHalfLife: 1, attack: 0.03, release: 0.2, resonance: 0.7,
      });
      chords.addSound(rhythm.timeAt(bar), sound, { volume: 0.15, side: (i - 1) * 0.7 });
    });
  });
  return chords;
}

// The melody lasts eight bars. The second time, it is brighter, and a second voice plays along an octave lower.
function raceLeadTrack(rhythm) {
  const lead = new Track(rhythm.length);
  const melody = notesOfMelody(
    'D..D..c.a--.c.a.', 'D..D..F.E--.c.a.', 'b..b..a.f--.g.a.', 'c..c..D.E---c---',
    'D..D..c.a--.c.a.', 'D..D..F.G--.F.E.', 'F..F..E.c--.a.c.', 'E..E..D.c---E---');
  const voice = { filterEnd: 1700, filterHalfLife: 0.12, release: 0.05 };
  const firstVoice = { ...voice, filterStart: 4000, isSquare: true };
  const brighterVoice = { ...voice, filterStart: 5200, isSquare: false };
  const lowerVoice = { filterStart: 2400, filterEnd: 800, filterHalfLife: 0.1, release: 0.05 };
  for (const { start, length, note } of melody) {
    const duration = length * rhythm.sixteenth * 0.9;
    const firstTime = rhythm.timeAt(0, start);
    const secondTime = rhythm.timeAt(8, start);
    lead.addSound(firstTime, synthesizerNote({ ...firstVoice, note, duration }), { volume: 0.26, side: -0.12 });
    lead.addSound(secondTime, synthesizerNote({ ...brighterVoice, note, duration }), { volume: 0.26, side: -0.12 });
    lead.addSound(secondTime, synthesizerNote({ ...lowerVoice, note: note - 12, duration }), { volume: 0.14, side: 0.3 });
  }
  return lead;
}

// ---- the music of the menus: calm, like a drive along the sea in the evening ----

const menuRhythm = new Rhythm({ beatsPerMinute: 100, barCount: 8 });
const menuBassDrumTimes = menuRhythm.timesInEachBar(() => [0, 7, 10]);

// One chord for each bar: B flat major seventh, C, D minor seventh and F. `intervals` are semitones above the root.
const menuHarmony = [
  { root: lowBFlat, intervals: [0, 4, 7, 11] },
  { root: lowC, intervals: [0, 4, 7, 14] },
  { root: lowD, intervals: [0, 3, 7, 10] },
  { root: lowF, intervals: [0, 4, 7, 14] },
];

export function menuMusic() {
  return mixDown([menuDrumTrack(), menuBassTrack(), menuChordTrack(), menuLeadTrack()], -19);
}

// The music of the login screen has no drums and no melody, so that players can concentrate on typing.
export function loginMusic() {
  return mixDown([menuBassTrack(), menuChordTrack()], -22);
}

function menuDrumTrack() {
  const drums = new Track(menuRhythm.length);
  for (let bar = 0; bar < menuRhythm.barCount; bar += 1) {
    for (const sixteenth of [4, 12]) drums.addSound(menuRhythm.timeAt(bar, sixteenth), snareDrumBeat(), { volume: 0.5 });
    for (let eighth = 0; eighth < 8; eighth += 1) {
      const isOffbeat = eighth % 2 === 1;
      const swing = isOffbeat ? 0.018 : 0; // every second eighth note comes a little late
      drums.addSound(menuRhythm.timeAt(bar, eighth * 2) + swing, hiHatBeat(isOffbeat ? 0.03 : 0.014), { volume: 0.24, side: 0.3 });
    }
  }
  for (const time of menuBassDrumTimes) drums.addSound(time, bassDrumBeat(), { volume: 0.62 });
  return drums;
}

function menuBassTrack() {
  const bass = new Track(menuRhythm.length);
  const pattern = [ // start and length in sixteenths, and semitones above the root
    { start: 0, length: 3, interval: 0 }, { start: 3, length: 1, interval: 0 }, { start: 6, length: 2, interval: 12 },
    { start: 8, length: 3, interval: 0 }, { start: 11, length: 1, interval: 7 }, { start: 14, length: 2, interval: 7 },
  ];
  for (let bar = 0; bar < menuRhythm.barCount; bar += 1)
    for (const { start, length, interval } of pattern) {
      const sound = synthesizerNote({
        note: menuHarmony[bar % 4].root + interval, duration: length * menuRhythm.sixteenth * 0.85,
        filterStart: 900, filterEnd: 220, filterHalfLife: 0.12, release: 0.04,
      });
      bass.addSound(menuRhythm.timeAt(bar, start), sound, { volume: 0.6 });
    }
  return bass;
}

// Each bar has a long chord. Its four notes are also plucked once, an octave higher and in a different order in each bar.
function menuChordTrack() {
  const chords = new Track(menuRhythm.length);
  const pluckPositions = [2, 5, 10, 13]; // in sixteenths
  for (let bar = 0; bar < menuRhythm.barCount; bar += 1) {
    const { root, intervals } = menuHarmony[bar % 4];
    intervals.forEach((interval, i) => {
      const note = root + 24 + interval;
      const longNote = synthesizerNote({
        note, duration: menuRhythm.beat * 3.7, detune: 0.18,
        filterStart: 700, filterEnd: 1300, filterHalfLife: 0.9, attack: 0.12, release: 0.35, resonance: 0.7,
      });
      chords.addSound(menuRhythm.timeAt(bar), longNote, { volume: 0.13, side: (i - 1.5) * 0.5 });

      const pluck = synthesizerNote({
        note: note + 12, duration: menuRhythm.sixteenth, filterStart: 2400, filterEnd: 500, filterHalfLife: 0.07, isSquare: true,
      });
      const pluckPosition = pluckPositions[(bar + 4 - i) % 4];
      chords.addSound(menuRhythm.timeAt(bar, pluckPosition), pluck, { volume: 0.12, side: i % 2 ? 0.6 : -0.6 });
    });
  }
  makeRoomForBassDrum(chords, menuBassDrumTimes, 0.35);
  addEchoes(chords, { delay: menuRhythm.beat * 0.5, feedback: 0.25 });
  return chords;
}

function menuLeadTrack() {
  const lead = new Track(menuRhythm.length);
  const melody = notesOfMelody(
    'D---..c-a-----..', 'G---..F-E-----..', 'F---..E-c---a---', 'c-----a---......',
    'D---..F-A-----..', 'G---..E-c-----..', 'F-E-D-c-a---c---', 'c---------......');
  for (const { start, length, note } of melody) {
    const sound = synthesizerNote({
      note, duration: length * menuRhythm.sixteenth * 0.9, detune: 0.06,
      filterStart: 1900, filterEnd: 900, filterHalfLife: 0.25, attack: 0.012, release: 0.1, isSquare: true,
    });
    lead.addSound(menuRhythm.timeAt(0, start), sound, { volume: 0.24, side: 0.1 });
  }
  addEchoes(lead, { delay: menuRhythm.beat * 0.75, feedback: 0.42 });
  return lead;
}

// ---- the music of the garage: short bass notes, dry drums, and now and then a few notes of a melody ----

export function garageMusic() {
  const rhythm = new Rhythm({ beatsPerMinute: 112, barCount: 8 });
  const roots = [lowD, lowD, lowF, lowC, lowD, lowD, lowBFlat, lowC];
  const bassDrumTimes = rhythm.timesInEachBar((bar) => (bar % 2 ? [0, 7, 10] : [0, 10]));

  const drums = garageDrumTrack(rhythm, bassDrumTimes);
  const bass = garageBassTrack(rhythm, roots);
  const chords = garageChordTrack(rhythm, roots);
  const lead = garageLeadTrack(rhythm);
  makeRoomForBassDrum(chords, bassDrumTimes, 0.3);
  addEchoes(lead, { delay: rhythm.beat * 0.75, feedback: 0.4 });
  addEchoes(chords, { delay: rhythm.beat * 0.5, feedback: 0.22 });
  return mixDown([drums, bass, chords, lead], -20);
}

function garageDrumTrack(rhythm, bassDrumTimes) {
  const drums = new Track(rhythm.length);
  for (let bar = 0; bar < rhythm.barCount; bar += 1) {
    for (const sixteenth of [4, 12]) drums.addSound(rhythm.timeAt(bar, sixteenth), snareDrumBeat(), { volume: 0.62 });
    for (let sixteenth = 0; sixteenth < 16; sixteenth += 1) {
      const swing = (sixteenth % 2) * 0.012; // every second sixteenth note comes a little late
      const halfLife = sixteenth % 8 === 6 ? 0.04 : 0.011;
      drums.addSound(rhythm.timeAt(bar, sixteenth) + swing, hiHatBeat(halfLife), { volume: sixteenth % 4 ? 0.14 : 0.24, side: -0.2 });
    }
  }
  for (const time of bassDrumTimes) drums.addSound(time, bassDrumBeat(), { volume: 0.72 });
  return drums;
}

function garageBassTrack(rhythm, roots) {
  const bass = new Track(rhythm.length);
  const pattern = [ // start in sixteenths, and semitones above the root
    { start: 0, interval: 0 }, { start: 3, interval: 0 }, { start: 6, interval: 12 }, { start: 7, interval: 0 },
    { start: 10, interval: 7 }, { start: 12, interval: 0 }, { start: 14, interval: 10 },
  ];
  roots.forEach((root, bar) => {
    for (const { start, interval } of pattern) {
      const sound = synthesizerNote({
        note: root + interval, duration: rhythm.sixteenth * 0.8, filterStart: 1300, filterEnd: 230, filterHalfLife: 0.06, release: 0.025,
      });
      bass.addSound(rhythm.timeAt(bar, start), sound, { volume: 0.66 });
    }
  });
  return bass;
}

// Two short chords in each bar.
function garageChordTrack(rhythm, roots) {
  const chords = new Track(rhythm.length);
  roots.forEach((root, bar) => {
    triadAbove(root).forEach((note, i) => {
      const sound = synthesizerNote({
        note, duration: rhythm.sixteenth * 0.9, filterStart: 2600, filterEnd: 600, filterHalfLife: 0.07, isSquare: true,
      });
      for (const sixteenth of [4, 11]) chords.addSound(rhythm.timeAt(bar, sixteenth), sound, { volume: 0.16, side: (i - 1) * 0.6 });
    });
  });
  return chords;
}

function garageLeadTrack(rhythm) {
  const lead = new Track(rhythm.length);
  const fourBars = ['................', 'a.c.D-..c.a.....', '................', 'G-F.E-c-........'];
  for (const { start, length, note } of notesOfMelody(...fourBars, ...fourBars)) {
    const sound = synthesizerNote({
      note, duration: length * rhythm.sixteenth * 0.85, filterStart: 2300, filterEnd: 900, filterHalfLife: 0.15, isSquare: true, release: 0.06,
    });
    lead.addSound(rhythm.timeAt(0, start), sound, { volume: 0.2, side: 0.15 });
  }
  return lead;
}
