// Tunes that go round without a seam, played by a drum kit, a bass, chords and a lead, all made here.
import { decay, drive, echo, generate, high, level, low, mix, noise, peak, random, rate, seconds, times, wav } from './signal.mjs';

const frequencyOf = (midi) => 440 * 2 ** ((midi - 69) / 12);
const loop = true;

// A track as long as the tune. What rings past the end is heard at the start.
class Track {
  constructor(length) { this.left = new Float64Array(length); this.right = new Float64Array(length); }
  add(start, sound, volume = 1, side = 0) {
    const at = Math.round(start * rate), length = this.left.length;
    const toLeft = volume * Math.min(1, 1 - side), toRight = volume * Math.min(1, 1 + side);
    for (let i = 0; i < sound.length; i += 1) {
      this.left[(at + i) % length] += sound[i] * toLeft;
      this.right[(at + i) % length] += sound[i] * toRight;
    }
  }
  change(process) { this.left = process(this.left, 0); this.right = process(this.right, 1); return this; }
}

// ---- instruments ----

const memory = new Map(); // each hit and note is made once
function once(key, make) {
  if (!memory.has(key)) memory.set(key, make());
  return memory.get(key);
}

const kick = () => once('kick', () => {
  let phase = 0;
  return drive(generate(seconds(0.34), (t) => {
    phase += 2 * Math.PI * (47 + 160 * Math.exp(-t * 38)) / rate;
    return Math.sin(phase) * decay(t, 0.075) * Math.min(1, (0.34 - t) / 0.03);
  }), 2);
});
const snare = () => once('snare', () => {
  const rattle = high(low(noise(seconds(0.26), 301), 7500), 900);
  return rattle.map((value, i) => {
    const t = i / rate;
    return (value * 0.75 * decay(t, 0.035) + Math.sin(2 * Math.PI * (185 * t + 1.2 * (1 - Math.exp(-t * 60)))) * 0.7 * decay(t, 0.028)) * Math.min(1, (0.26 - t) / 0.03);
  });
});
const hat = (half) => once(`hat${half}`, () => high(noise(seconds(half * 8), 302), 6800).map((value, i) => value * decay(i / rate, half)));

// Two slightly different saws through a filter that opens at the start of the note.
function synth({ midi, time, detune = 0.12, open = 2600, closed = 500, sweep = 0.08, attack = 0.004, release = 0.05, resonance = 1.1, hollow = false }) {
  return once(JSON.stringify([midi, time, detune, open, closed, sweep, attack, release, resonance, hollow]), () => {
    const length = seconds(time + release * 4), sum = new Float64Array(length);
    for (const offset of [-detune / 2, detune / 2]) {
      const step = frequencyOf(midi + offset) / rate;
      let phase = offset > 0 ? 0.3 : 0;
      for (let i = 0; i < length; i += 1) {
        phase = (phase + step) % 1;
        // Rounded at the jumps, which would otherwise whistle.
        const edge = (p) => (p < step ? (p / step) * 2 - (p / step) ** 2 - 1 : p > 1 - step ? ((p - 1) / step) ** 2 + ((p - 1) / step) * 2 + 1 : 0);
        const saw = 2 * phase - 1 - edge(phase);
        const half = (phase + 0.5) % 1;
        sum[i] += hollow ? (saw - (2 * half - 1 - edge(half))) * 0.5 : saw * 0.5;
      }
    }
    const filtered = low(sum, (i) => closed + (open - closed) * decay(i / rate, sweep), { q: resonance });
    return filtered.map((value, i) => {
      const t = i / rate;
      return value * Math.min(1, t / attack) * (t < time ? 1 : decay(t - time, release * 0.5)) * Math.min(1, (length - i) / 200);
    });
  });
}

// The kick makes room for itself in everything else.
function duck(track, hits, depth, length) {
  const room = new Float64Array(length).fill(1);
  for (const hit of hits)
    for (let i = 0; i < seconds(0.28); i += 1) {
      const at = (Math.round(hit * rate) + i) % length;
      room[at] = Math.min(room[at], 1 - depth * Math.min(1, i / 60) * (1 - i / seconds(0.28)) ** 1.5);
    }
  return track.change((signal) => times(signal, room));
}

const inRoom = (track, time, feedback) => track.change((signal, side) => mix(signal,
  times(low(echo(signal, time * (side ? 1 : 0.985), { feedback, damping: 0.4, loop }), 3200, { loop }), 0.32),
  ...[0.0297, 0.0371, 0.0437].map((delay) => times(high(echo(signal, delay + side * 0.0011, { feedback: 0.72, damping: 0.45, loop }), 300, { loop }), 0.05))));

function finish(tracks, loudness) {
  const sides = ['left', 'right'].map((side) => peak(high(mix(...tracks.map((track) => track[side])), 30, { loop }), 3500, { q: 0.5, gain: 6, loop }));
  const largest = Math.max(...sides.map((side) => side.reduce((most, value) => Math.max(most, Math.abs(value)), 0)));
  return wav(...sides.map((side) => level(drive(times(side, 1 / largest), 1.5), loudness)));
}

// ---- tunes ----

// A melody is a text: one character a sixteenth; a letter starts a note, "-" holds it, "." is silence.
function* notesOf(text, scale) {
  const steps = text.replace(/[ |]/g, '');
  for (let i = 0; i < steps.length; i += 1) {
    if (!(steps[i] in scale)) continue;
    let length = 1;
    while (steps[i + length] === '-') length += 1;
    yield { step: i, length, midi: scale[steps[i]] };
  }
}
// D minor, upwards; the capitals go on above the small letters. b is flat.
const minor = { d: 62, e: 64, f: 65, g: 67, a: 69, b: 70, c: 72, D: 74, E: 76, F: 77, G: 79, A: 81 };

export function raceMusic() {
  const beat = 60 / 138, step = beat / 4, bars = 16, length = Math.round(bars * 4 * beat * rate);
  const drums = new Track(length), bass = new Track(length), chords = new Track(length), lead = new Track(length);
  const roots = [38, 38, 34, 36, 38, 38, 41, 36]; // D D Bb C, D D F C
  const hook = [
    'D..D..c.a--.c.a.', 'D..D..F.E--.c.a.', 'b..b..a.f--.g.a.', 'c..c..D.E---c---',
    'D..D..c.a--.c.a.', 'D..D..F.G--.F.E.', 'F..F..E.c--.a.c.', 'E..E..D.c---E---'].join('');
  const kicks = [];
  const accent = random(310);
  for (let bar = 0; bar < bars; bar += 1) {
    const start = bar * 4 * beat, root = roots[bar % 8], isFill = bar % 8 === 7;
    for (let quarter = 0; quarter < 4; quarter += 1) kicks.push(start + quarter * beat);
    if (bar % 2) kicks.push(start + 2.75 * beat);
    for (const quarter of [1, 3]) drums.add(start + quarter * beat, snare(), 0.78);
    if (isFill) [13, 14, 15].forEach((sixteenth, i) => drums.add(start + sixteenth * step, snare(), 0.3 + i * 0.1, (i - 1) * 0.3));
    for (let sixteenth = 0; sixteenth < 16; sixteenth += 1) {
      const isOff = sixteenth % 4 === 2;
      drums.add(start + sixteenth * step, hat(isOff ? 0.045 : 0.012), (isOff ? 0.32 : 0.17) * (0.85 + 0.3 * accent()), 0.25);
      const midi = root + (sixteenth % 8 === 6 ? 12 : sixteenth % 16 === 11 ? 7 : 0);
      if (sixteenth % 4) bass.add(start + sixteenth * step, synth({ midi, time: step * 0.75, open: 1500, closed: 240, sweep: 0.05, release: 0.02 }), 0.62);
    }
    const third = root === 38 ? 3 : 4; // only the chord on D is minor
    [24, 24 + third, 31].forEach((interval, i) => {
      const chord = synth({ midi: root + interval, time: beat * 3.6, detune: 0.22, open: 1500, closed: 900, sweep: 1, attack: 0.03, release: 0.2, resonance: 0.7 });
      chords.add(start, chord, 0.15, (i - 1) * 0.7);
    });
  }
  kicks.forEach((time) => drums.add(time, kick(), 0.8));
  for (const half of [0, 1])
    for (const { step: at, length: held, midi } of notesOf(hook, minor)) {
      const time = half * 8 * 4 * beat + at * step;
      lead.add(time, synth({ midi, time: held * step * 0.9, open: half ? 5200 : 4000, closed: 1700, sweep: 0.12, hollow: !half, release: 0.05 }), 0.26, -0.12);
      if (half) lead.add(time, synth({ midi: midi - 12, time: held * step * 0.9, open: 2400, closed: 800, sweep: 0.1, release: 0.05 }), 0.14, 0.3);
    }
  duck(bass, kicks, 0.7, length);
  duck(chords, kicks, 0.6, length);
  inRoom(lead, beat * 0.75, 0.35);
  inRoom(chords, beat * 0.5, 0.2);
  return finish([drums, bass, chords, lead], -17);
}

// The same drive without its drums and its lead: someone is typing.
export const loginMusic = () => menuMusic({ isCalm: true });

export function menuMusic({ isCalm = false } = {}) {
  const beat = 60 / 100, step = beat / 4, bars = 8, length = Math.round(bars * 4 * beat * rate);
  const drums = new Track(length), bass = new Track(length), chords = new Track(length), lead = new Track(length);
  // Bb major seventh, C, D minor seventh, F: a drive along the sea in the evening.
  const harmony = [[34, [0, 4, 7, 11]], [36, [0, 4, 7, 14]], [38, [0, 3, 7, 10]], [41, [0, 4, 7, 14]]];
  const tune = [
    'D---..c-a-----..', 'G---..F-E-----..', 'F---..E-c---a---', 'c-----a---......',
    'D---..F-A-----..', 'G---..E-c-----..', 'F-E-D-c-a---c---', 'c---------......'].join('');
  const kicks = [];
  for (let bar = 0; bar < bars; bar += 1) {
    const start = bar * 4 * beat, [root, intervals] = harmony[bar % 4];
    kicks.push(start, start + 1.75 * beat, start + 2.5 * beat);
    for (const quarter of [1, 3]) drums.add(start + quarter * beat, snare(), 0.5);
    for (let eighth = 0; eighth < 8; eighth += 1) drums.add(start + eighth * beat / 2 + (eighth % 2) * 0.018, hat(eighth % 2 ? 0.03 : 0.014), 0.24, 0.3);
    for (const [at, held, interval] of [[0, 3, 0], [3, 1, 0], [6, 2, 12], [8, 3, 0], [11, 1, 7], [14, 2, 7]])
      bass.add(start + at * step, synth({ midi: root + interval, time: held * step * 0.85, open: 900, closed: 220, sweep: 0.12, release: 0.04 }), 0.6);
    intervals.forEach((interval, i) => {
      const midi = root + 24 + interval;
      chords.add(start, synth({ midi, time: beat * 3.7, detune: 0.18, open: 700, closed: 1300, sweep: 0.9, attack: 0.12, release: 0.35, resonance: 0.7 }), 0.13, (i - 1.5) * 0.5);
      [2, 5, 10, 13].forEach((at, n) => { if ((n + i) % 4 === bar % 4) chords.add(start + at * step, synth({ midi: midi + 12, time: step, open: 2400, closed: 500, sweep: 0.07, hollow: true }), 0.12, i % 2 ? 0.6 : -0.6); });
    });
  }
  kicks.forEach((time) => drums.add(time, kick(), 0.62));
  for (const { step: at, length: held, midi } of isCalm ? [] : notesOf(tune, minor))
    lead.add(at * step, synth({ midi, time: held * step * 0.9, detune: 0.06, open: 1900, closed: 900, sweep: 0.25, attack: 0.012, release: 0.1, hollow: true }), 0.24, 0.1);
  duck(chords, kicks, 0.35, length);
  inRoom(lead, beat * 0.75, 0.42);
  inRoom(chords, beat * 0.5, 0.25);
  return isCalm ? finish([bass, chords], -22) : finish([drums, bass, chords, lead], -19);
}

// A workshop groove: short bass notes, dry drums, a few answers from a hollow lead.
export function garageMusic() {
  const beat = 60 / 112, step = beat / 4, bars = 8, length = Math.round(bars * 4 * beat * rate);
  const drums = new Track(length), bass = new Track(length), chords = new Track(length), lead = new Track(length);
  const roots = [38, 38, 41, 36, 38, 38, 34, 36]; // D D F C, D D Bb C
  const riff = [[0, 0], [3, 0], [6, 12], [7, 0], [10, 7], [12, 0], [14, 10]]; // sixteenth, semitones above the root
  const answers = ['................', 'a.c.D-..c.a.....', '................', 'G-F.E-c-........'].join('').repeat(2);
  const kicks = [];
  for (let bar = 0; bar < bars; bar += 1) {
    const start = bar * 4 * beat, root = roots[bar];
    kicks.push(start, start + 2.5 * beat, ...(bar % 2 ? [start + 1.75 * beat] : []));
    for (const quarter of [1, 3]) drums.add(start + quarter * beat, snare(), 0.62);
    for (let sixteenth = 0; sixteenth < 16; sixteenth += 1)
      drums.add(start + sixteenth * step + (sixteenth % 2) * 0.012, hat(sixteenth % 8 === 6 ? 0.04 : 0.011), sixteenth % 4 ? 0.14 : 0.24, -0.2);
    for (const [at, interval] of riff)
      bass.add(start + at * step, synth({ midi: root + interval, time: step * 0.8, open: 1300, closed: 230, sweep: 0.06, release: 0.025 }), 0.66);
    const third = root === 38 ? 3 : 4;
    [24, 24 + third, 31].forEach((interval, i) => {
      for (const at of [4, 11]) chords.add(start + at * step, synth({ midi: root + interval, time: step * 0.9, open: 2600, closed: 600, sweep: 0.07, hollow: true }), 0.16, (i - 1) * 0.6);
    });
  }
  kicks.forEach((time) => drums.add(time, kick(), 0.72));
  for (const { step: at, length: held, midi } of notesOf(answers, minor))
    lead.add(at * step, synth({ midi, time: held * step * 0.85, open: 2300, closed: 900, sweep: 0.15, hollow: true, release: 0.06 }), 0.2, 0.15);
  duck(chords, kicks, 0.3, length);
  inRoom(lead, beat * 0.75, 0.4);
  inRoom(chords, beat * 0.5, 0.22);
  return finish([drums, bass, chords, lead], -20);
}
