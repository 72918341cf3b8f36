// What stands beside the track, when it is driven over; what lies on it to be picked up; weapons; and who minds all that.
import { band, breeze, decay, drive, fade, generate, high, level, low, mix, noise, random, rate, seconds, silence, times, wander } from './signal.mjs';

const loop = true;
const sine = (frequency, t) => Math.sin(2 * Math.PI * frequency * t);
const after = (start, sound, time) => {
  const all = silence(time);
  sound.forEach((value, i) => { if (seconds(start) + i < all.length) all[seconds(start) + i] += value; });
  return all;
};

// A body that is struck: its own notes, and the blow itself. It may bounce.
function knock({ seed, notes, half, snap = 0.6, dull = 3000, time = 0.5, bounces = 0 }) {
  const next = random(seed);
  const one = () => {
    const length = seconds(time), bend = 0.94 + next() * 0.12;
    const body = generate(length, (t) => notes.reduce((sum, frequency, i) => sum + sine(frequency * bend, t) * decay(t, half / (1 + i * 0.5)) / (1 + i * 0.4), 0));
    const blow = low(noise(length, seed + Math.floor(next() * 99)), dull).map((value, i) => value * decay(i / rate, 0.009));
    return mix(body, times(blow, snap * 2.5));
  };
  const total = time + bounces * 0.17;
  const hits = Array.from({ length: bounces + 1 }, (_, i) => after(i * 0.17 * (1 - i * 0.12), times(one(), 0.62 ** i), total));
  return fade(level(drive(mix(...hits), 1.3), -21), 0.001, 0.08);
}

// ---- what lies on the track ----

const tune = (steps, { step = 0.07, half = 0.09, time = 0.7, wave = 0.35 } = {}) => fade(level(mix(...steps.map((semitones, i) => {
  const frequency = 293.66 * 2 ** (semitones / 12);
  return after(i * step, generate(seconds(half * 7), (t) => (sine(frequency, t) + wave * sine(frequency * 2, t) + wave * 0.5 * sine(frequency * 3, t)) * decay(t, half) * Math.min(1, t / 0.003)), time);
})), -20), 0.002, 0.1);

const sweep = ({ from, to, time, seed, body = 1, air = 0.5, shake = 0 }) => {
  let phase = 0;
  const tone = generate(seconds(time), (t) => {
    phase += from * (to / from) ** (t / time) * (1 + shake * Math.sin(t * 60)) / rate;
    return (Math.sin(phase * 2 * Math.PI) + 0.4 * Math.sin(phase * 4 * Math.PI)) * Math.sin(Math.PI * Math.min(1, t / time)) ** 0.6;
  });
  const wind = band(noise(tone.length, seed), (i) => 3 * from * (to / from) ** (i / tone.length), { q: 1.1 }).map((value, i) => value * Math.sin(Math.PI * i / tone.length));
  return fade(level(mix(times(tone, body * 0.5), times(wind, air * 3)), -20), 0.005, 0.08);
};

function wrench() {
  const click = (at) => after(at, knock({ seed: 7 + at * 100, notes: [2100, 3300], half: 0.012, time: 0.12 }), 0.95);
  return fade(level(mix(...[0, 0.08, 0.16, 0.24, 0.46, 0.54, 0.62].map(click)), -22));
}

// ---- weapons ----

function blast({ seed, size, time }) {
  const length = seconds(time), air = noise(length, seed);
  const boom = generate(length, (t) => sine(46 + 50 * decay(t, 0.05), t) * decay(t, 0.12 * size));
  const fire = low(air, (i) => 250 + 4200 * decay(i / rate, 0.09 * size)).map((value, i) => value * (decay(i / rate, 0.09 * size) + 0.25 * decay(i / rate, 0.35 * size)));
  return fade(level(drive(mix(times(boom, 1.2), times(fire, 2.4)), 2), -20), 0.001, 0.2);
}

function launch(seed, time) {
  const length = seconds(time);
  const push = low(noise(length, seed), (i) => 500 + 3500 * decay(i / rate, 0.06)).map((value, i) => value * decay(i / rate, 0.07));
  const flight = band(noise(length, seed + 1), (i) => 2400 * 0.4 ** (i / length), { q: 1.5 }).map((value, i) => value * Math.min(1, i / rate / 0.05) * (1 - i / length) ** 1.4);
  return fade(level(mix(times(push, 3), times(flight, 2.6)), -18), 0.001, 0.1);
}

const shot = (seed, weight) => fade(level(drive(mix(blast({ seed, size: 0.12 + weight * 0.2, time: 0.3 + weight * 0.25 }), times(high(knock({ seed, notes: [900, 1700], half: 0.008, time: 0.3 }), 800), 0.5)), 1.6), -25), 0.0005, 0.08);

// ---- traffic ----

function siren(low1, high1, period) { // a loop: whole periods of a smooth glide
  let phase = 0;
  const length = seconds(period);
  const glide = (i) => low1 + (high1 - low1) * (0.5 - 0.5 * Math.cos((2 * Math.PI * i) / length));
  let sum = 0;
  for (let i = 0; i < length; i += 1) sum += glide(i) / rate;
  const fit = Math.round(sum) / sum;
  const reed = generate(length, (_, i) => {
    phase += (glide(i) * fit) / rate;
    return [1, 0.6, 0.45, 0.2].reduce((all, size, n) => all + size * Math.sin(2 * Math.PI * phase * (n + 1)), 0);
  });
  return level(band(reed, 1200, { q: 0.4, loop }), -20);
}

function alarm(first, second) {
  const tone = generate(seconds(2.4), (t) => {
    const part = t % 0.4;
    return part < 0.32 ? Math.tanh(3 * sine(part < 0.16 ? first : second, t)) * Math.min(1, part / 0.005, (0.32 - part) / 0.01) : 0;
  });
  return fade(level(low(band(tone, 1300, { q: 0.5 }), 3500), -22));
}

// ---- people, who speak no language ----

const vowels = [[730, 1090, 2440], [530, 1840, 2480], [390, 1990, 2550], [570, 840, 2410], [440, 1020, 2240]];

function voice({ seed, pitch, size = 1, syllables, mood = 0 }) {
  const next = random(seed), pause = 0.03 + 0.03 * (1 - mood);
  const parts = [];
  let time = 0;
  for (let n = 0; n < syllables; n += 1) {
    const span = 0.1 + next() * 0.1 - mood * 0.02, vowel = vowels[Math.floor(next() * vowels.length)], last = n === syllables - 1;
    const [from, to] = [pitch * (0.9 + next() * (0.25 + mood * 0.4)), pitch * (last ? 0.75 : 0.95 + next() * 0.2)];
    let phase = 0;
    const throat = generate(seconds(span), (t) => {
      phase = (phase + (from + (to - from) * (t / span)) * (1 + 0.012 * Math.sin(t * 40)) / rate) % 1;
      return phase < 0.4 ? Math.sin((phase / 0.4) * Math.PI) ** 2 - 0.2 : -0.2;
    });
    const breath = times(noise(throat.length, seed * 31 + n), 0.03 + mood * 0.05);
    const mouth = mix(...vowel.map((formant, i) => times(band(mix(throat, breath), formant * size, { q: 7 + i * 2 }), [1, 0.6, 0.3][i])));
    const start = band(noise(seconds(0.03), seed + n * 7), 1500 + next() * 2000, { q: 1 }).map((value, i) => value * decay(i / rate, 0.006) * 0.25);
    parts.push([time, mouth.map((value, i) => value * Math.min(1, i / rate / 0.012, (span - i / rate) / 0.03))], [time, start]);
    time += span + (next() < 0.25 ? pause * 3 : pause);
  }
  return fade(level(drive(mix(...parts.map(([start, sound]) => after(start, sound, time + 0.05))), 1 + mood * 2), -21));
}

// ---- the world ----

function birds() {
  const next = random(301), time = 7;
  const calls = Array.from({ length: 16 }, () => {
    const [start, pitch, count] = [next() * (time - 1), 2300 + next() * 1900, 2 + Math.floor(next() * 4)];
    return mix(...Array.from({ length: count }, (_, i) => after(start + i * 0.11, sweep({ from: pitch, to: pitch * (1.15 + next() * 0.3), time: 0.07, seed: 5, air: 0 }), time)));
  });
  return mix(fade(level(mix(...calls), -22), 0.05, 0.3), breeze(seconds(time), 900, -30, 302));
}

function building() {
  const next = random(311), time = 6;
  const blows = Array.from({ length: 14 }, (_, i) => after(0.3 + i * 0.32 + (i > 6 ? 0.7 : 0), knock({ seed: 320 + i, notes: [640, 1480, 2300], half: 0.03, time: 0.35 }), time));
  const saw = band(noise(seconds(time), 312), 1900, { q: 2 }).map((value, i) => value * Math.max(0, Math.sin((i / rate) * 9)) * (i / rate > 2.3 && i / rate < 3.4 ? 0.7 : 0));
  return mix(fade(level(mix(...blows.map((blow) => times(blow, 0.5 + next() * 0.4)), saw), -21), 0.05, 0.3), breeze(seconds(time), 240, -28, 313));
}

const spin = () => fade(level(mix(...Array.from({ length: 34 }, (_, i) => after(3.6 * (i / 34) ** 1.7, knock({ seed: 340 + i, notes: [1250, 2600], half: 0.01, time: 0.09 }), 3.9))), -23));

function revs() {
  let phase = 0;
  const length = seconds(2.2), rough = wander(length, 40, 351);
  const engine = generate(length, (t, i) => {
    const rise = (at) => Math.max(0, Math.min(1, (t - at) / 0.22)) * decay(Math.max(0, t - at - 0.25), 0.22);
    phase += (42 + 150 * rise(0.1) + 210 * rise(0.95)) * (1 + 0.01 * rough[i]) / rate;
    return [1, 0.9, 0.7, 0.5, 0.4, 0.3, 0.2].reduce((sum, size, n) => sum + size * Math.sin(2 * Math.PI * phase * (n + 1) * 0.5 + n), 0);
  });
  return fade(level(drive(low(engine, 2600), 1.6), -18), 0.03, 0.3);
}

export function objectSounds() {
  const talk = (name, base, count, more) => Array.from({ length: count }, (_, i) => [`people/${name}-${i + 1}`, voice({ ...base, seed: base.seed + i * 13, syllables: base.syllables + i, pitch: base.pitch * (1 + i * 0.09), ...more })]);
  return {
    'objects/wood': knock({ seed: 201, notes: [310, 520, 880], half: 0.03, dull: 2200, bounces: 2 }),
    'objects/carton': knock({ seed: 203, notes: [130, 210], half: 0.035, snap: 1, dull: 1300, bounces: 1 }),
    'objects/soft': knock({ seed: 205, notes: [75, 120], half: 0.05, snap: 0.6, dull: 500 }),
    'objects/ball': knock({ seed: 207, notes: [180, 365], half: 0.05, snap: 0.25, dull: 900, bounces: 3 }),
    'objects/cloth': knock({ seed: 209, notes: [95], half: 0.03, snap: 1.8, dull: 2600, bounces: 2 }),
    'objects/cone': knock({ seed: 211, notes: [240, 455, 640], half: 0.022, dull: 1600, bounces: 3 }),
    'objects/can': knock({ seed: 213, notes: [520, 1130, 1890, 2700], half: 0.06, dull: 4000, bounces: 3 }),
    'objects/plastic': knock({ seed: 215, notes: [390, 710], half: 0.018, dull: 2400, bounces: 3 }),
    'objects/barrier': knock({ seed: 217, notes: [160, 420, 990], half: 0.07, dull: 2400, bounces: 1 }),
    'objects/iron': knock({ seed: 219, notes: [420, 1010, 1730, 2590], half: 0.14, dull: 3500, time: 0.9 }),
    'pickups/take': tune([12, 19, 24]),
    'pickups/recharge': tune([0, 4, 7, 12, 16, 19], { step: 0.06, time: 0.9 }),
    'pickups/repair': wrench(),
    'pickups/boost': sweep({ from: 130, to: 900, time: 0.8, seed: 221, air: 0.9 }),
    'pickups/drag': sweep({ from: 420, to: 70, time: 0.9, seed: 223, air: 0.4 }),
    'pickups/teleport': sweep({ from: 260, to: 2100, time: 1, seed: 225, shake: 0.12, air: 0.6 }),
    'weapons/launch': launch(231, 1.1),
    'weapons/missile': launch(235, 0.8),
    'weapons/explosion': blast({ seed: 237, size: 1.3, time: 2 }),
    'weapons/burst': blast({ seed: 239, size: 0.8, time: 1.3 }),
    'weapons/shot-heavy': shot(241, 1),
    'weapons/shot-light': shot(243, 0.2),
    'weapons/impact': knock({ seed: 245, notes: [1500, 2600, 3700], half: 0.02, dull: 6000, time: 0.25 }),
    'traffic/siren': siren(620, 1250, 3),
    'traffic/siren-fast': siren(700, 1500, 0.5),
    'traffic/alarm': alarm(880, 660),
    'traffic/revs': revs(),
    ...Object.fromEntries([
      ...talk('man', { seed: 251, pitch: 115, syllables: 4 }, 3), ...talk('woman', { seed: 261, pitch: 205, size: 1.14, syllables: 4 }, 3),
      ...talk('angry-man', { seed: 271, pitch: 150, syllables: 4, mood: 1 }, 3), ...talk('angry-woman', { seed: 281, pitch: 265, size: 1.14, syllables: 4, mood: 1 }, 2),
      ...talk('ouch', { seed: 291, pitch: 210, syllables: 1, mood: 0.8 }, 2),
    ]),
    'world/birds': birds(),
    'world/building': building(),
    'interface/wheel': spin(),
    ...Object.fromEntries([[12, 16, 19], [19, 16, 12], [0, 0, 7], [12, 24], [7, 6, 5, 4], [0, 12, 0, 12], [16, 19, 24, 28], [5, 2]].map((steps, i) => [`interface/emoji-${i}`, tune(steps, { step: 0.09, half: 0.07, wave: 0.7, time: 0.6 })])),
  };
}
