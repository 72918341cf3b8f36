// Short sounds of menus and races: soft mallets and plucks in one key (D minor), so that they suit the music.
import { decay, fade, generate, level, low, mix, noise, rate, seconds, silence, times, band } from './signal.mjs';

const note = (semitonesAboveD) => 293.66 * 2 ** (semitonesAboveD / 12);

function mallet(frequency, half, brightness = 0.3) {
  return generate(seconds(half * 9), (t) => (Math.sin(2 * Math.PI * frequency * t) * decay(t, half)
    + brightness * Math.sin(2 * Math.PI * frequency * 3.01 * t) * decay(t, half * 0.3)
    + brightness * 0.5 * Math.sin(2 * Math.PI * frequency * 5.4 * t) * decay(t, half * 0.12)) * Math.min(1, t / 0.002));
}

function place(time, ...parts) { // [start in seconds, sound]
  const all = silence(time);
  for (const [start, sound] of parts) sound.forEach((value, i) => { if (seconds(start) + i < all.length) all[seconds(start) + i] += value; });
  return all;
}

const whoosh = (time, from, to, seed) => band(noise(seconds(time), seed), (i) => from * (to / from) ** (i / rate / time), { q: 1.4 })
  .map((value, i) => value * Math.sin(Math.PI * i / rate / time) ** 2);

// The lights: a full, round tone with a little grit.
function signalTone(frequency, time) {
  const tone = generate(seconds(time), (t) => [1, 0.45, 0.28, 0.1].reduce((sum, size, n) => sum + size * Math.sin(2 * Math.PI * frequency * (n + 1) * t), 0)
    * Math.min(1, t / 0.004) * (t < time * 0.55 ? 1 : decay(t - time * 0.55, time * 0.07)));
  return low(tone, 3000);
}

// The stands, for a moment.
const cheer = (time) => mix(...[[620, 1], [1050, 0.8], [1900, 0.4]].map(([pitch, size], i) => times(band(noise(seconds(time), 204 + i), pitch, { q: 1.6 }), size)))
  .map((value, i) => value * Math.sin(Math.PI * (i / rate / time) ** 0.5) ** 1.5);

// A heavy door falls shut. It rings above the thump, which small speakers leave out.
const slam = () => {
  const ring = [[110, 1, 0.1], [277, 0.8, 0.07], [466, 0.8, 0.06], [733, 0.55, 0.045], [1180, 0.3, 0.03]]; // Hz, size, seconds to the half
  return generate(seconds(0.9), (t) => ring.reduce((sum, [pitch, size, half]) => sum + size * Math.sin(2 * Math.PI * pitch * t) * decay(t, half), 0) * Math.min(1, t / 0.003));
};
const latch = () => times(low(noise(seconds(0.3), 207), 2500), generate(seconds(0.3), (t) => 1.6 * decay(t, 0.02)));

export function interfaceSounds() {
  const finish = (sound, loudness) => fade(level(sound, loudness), 0.001, 0.03);
  return {
    'interface/click': finish(place(0.11, [0, times(mallet(note(12), 0.012, 0.5), 0.8)], [0, times(mallet(note(0), 0.01, 0), 0.6)]), -22),
    'interface/open': finish(place(0.42, [0, times(whoosh(0.26, 400, 2200, 201), 1.1)], [0.05, mallet(note(0), 0.04)], [0.11, mallet(note(7), 0.05)]), -23),
    'interface/close': finish(place(0.36, [0, times(whoosh(0.24, 2000, 350, 202), 1)], [0.03, mallet(note(7), 0.035)], [0.09, mallet(note(0), 0.045)]), -24),
    'interface/notification': finish(place(0.95, [0, mallet(note(12), 0.08)], [0.1, mallet(note(19), 0.1)]), -22),
    'interface/reward': finish(place(1.3, ...[0, 3, 7, 12, 15].map((step, i) => [i * 0.07, mallet(note(step + 12), 0.11)])), -21),
    'interface/star': finish(place(0.6, [0, mallet(note(12), 0.05, 0.4)], [0.05, mallet(note(19), 0.06, 0.4)]), -20),
    'interface/tick': finish(mallet(note(19), 0.009, 0.2), -26),
    'interface/won': finish(place(2.2, ...[0, 4, 7, 12, 16, 19].map((step, i) => [i * 0.09 + (i === 5 ? 0.09 : 0), mallet(note(step), 0.16, 0.4)]),
      [0, times(whoosh(0.7, 300, 3000, 203), 0.6)]), -19),
    'interface/lost': finish(place(1.7, ...[7, 3, 0, -5].map((step, i) => [i * 0.17, mallet(note(step), 0.14, 0.15)])), -21),
    'interface/time-up': finish(place(0.9, ...[0, 0.16, 0.32].map((start) => [start, signalTone(note(7), 0.14)])), -20),
    'race/countdown': finish(signalTone(note(0), 0.42), -19),
    'race/cheer': finish(cheer(2.6), -22),
    'race/eliminated': finish(mix(slam(), latch()), -23),
    'race/go': finish(mix(signalTone(note(12), 0.95), times(signalTone(note(7), 0.95), 0.6), times(signalTone(note(0), 0.95), 0.5)), -17),
  };
}
