// A straight six with an open exhaust: one loop for each range of revolutions, with the throttle open and closed.
import { band, decibels, drive, echo, high, level, low, mix, noise, peak, random, rate, times, wander } from './signal.mjs';

const cylinders = 6;

// Exhaust pulses: each cylinder has a sound of its own, and no two firings are quite alike.
function firings(length, cycles, { width, unevenness, missing = 0, seed }) {
  const next = random(seed);
  // Every second one leaves through the longer of two pipes: that is the growl.
  const character = Array.from({ length: cylinders }, (_, i) => ({
    size: (i % 2 ? 1.16 : 0.84) + (next() - 0.5) * unevenness, shift: (i % 2 ? 0.05 : 0) + (next() - 0.5) * unevenness * 0.16 }));
  const count = cycles * cylinders, spacing = length / count;
  const pulses = new Float64Array(length);
  for (let firing = 0; firing < count; firing += 1) {
    const { size, shift } = character[firing % cylinders];
    const strength = next() < missing ? 0.35 : size * (1 + (next() - 0.5) * unevenness * 0.5);
    const start = (firing + shift + (next() - 0.5) * unevenness * 0.07) * spacing;
    // Fast up, slower down, then a little suction. It may reach round the seam.
    for (let i = Math.ceil(start); i < start + spacing * 3; i += 1) {
      const age = (i - start) / (spacing * width);
      pulses[(i + length) % length] += strength * age * Math.exp(1 - age) * (1 - 0.35 * age);
    }
  }
  return pulses;
}

function engineLoop({ rpm, throttle, time, seed, crackle = 0, unevenness, loudness }) {
  const cycles = Math.round(time * rpm / 120); // two revolutions each
  const length = Math.round(cycles * 120 / rpm * rate);
  const loop = true;
  const pulses = firings(length, cycles, { width: throttle ? 0.06 : 0.12, unevenness, seed });
  const centred = high(pulses, 25, { loop });

  // The pipe answers with its own notes, and shouts when the throttle is open.
  const pipe = echo(centred, 0.0061, { feedback: throttle ? -0.55 : -0.4, damping: 0.45, loop });
  let exhaust = mix(times(pipe, 0.45), ...[[110, 1, 0.7], [240, 1.4, 0.8], [480, 1.8, 0.95], [850, 2, throttle ? 1.1 : 0.5], [1450, 2.2, throttle ? 1 : 0.25], [2300, 2.4, throttle ? 0.7 : 0.1]]
    .map(([frequency, q, share]) => times(band(centred, frequency, { q, loop }), share * 1.8)));
  const largest = Math.max(...exhaust.map(Math.abs));
  exhaust = high(drive(exhaust.map((value) => value / largest + 0.12), throttle ? 4.5 : 1.6), 25, { loop }); // off centre: fuller

  // Air rushes in with every stroke.
  const gusts = low(pulses.map(Math.abs), rpm / 12, { loop });
  const air = times(band(noise(length, seed + 1), throttle ? 1100 : 600, { q: 0.5, loop }), times(gusts, 1 / Math.max(...gusts)));
  const valves = times(band(noise(length, seed + 2), 3600, { q: 1.2, loop }), pulses.map((value) => Math.max(0, value) ** 3));

  const parts = [exhaust, times(air, throttle ? 0.7 : 0.35), times(valves, 0.12)];
  if (crackle) parts.push(overrun(length, crackle, seed + 3));
  const breathing = wander(length, 6, seed + 4).map((value) => decibels(value * 0.6));
  let sound = times(mix(...parts), breathing);
  sound = peak(low(sound, throttle ? 4600 : 2600, { loop }), 2800, { q: 0.8, gain: -3, loop });
  return level(high(sound, 55, { loop }), loudness);
}

// Fuel that burns in the pipe when the throttle closes.
function overrun(length, amount, seed) {
  const next = random(seed);
  const pops = new Float64Array(length);
  for (let pop = 0; pop < amount; pop += 1) {
    const start = Math.floor(next() * length), size = 0.25 + next() * 0.5, fall = rate * (0.004 + next() * 0.006);
    for (let i = 0; i < fall * 6; i += 1) pops[(start + i) % length] += size * (next() * 2 - 1) * Math.exp(-i / fall);
  }
  return band(pops, 480, { q: 0.6, loop: true });
}

export function engineSounds() {
  return {
    'engine/idle': engineLoop({ rpm: 900, throttle: false, time: 2.4, seed: 11, unevenness: 0.5, loudness: -23 }),
    'engine/low-off': engineLoop({ rpm: 2500, throttle: false, time: 1.6, seed: 21, unevenness: 0.4, loudness: -21 }),
    'engine/low-on': engineLoop({ rpm: 2500, throttle: true, time: 1.6, seed: 21, unevenness: 0.4, loudness: -17 }),
    'engine/mid-off': engineLoop({ rpm: 4800, throttle: false, time: 1.6, seed: 31, unevenness: 0.4, crackle: 14, loudness: -20 }),
    'engine/mid-on': engineLoop({ rpm: 4800, throttle: true, time: 1.6, seed: 31, unevenness: 0.4, loudness: -16 }),
    'engine/high-off': engineLoop({ rpm: 7400, throttle: false, time: 1.6, seed: 41, unevenness: 0.35, crackle: 22, loudness: -19 }),
    'engine/high-on': engineLoop({ rpm: 7400, throttle: true, time: 1.6, seed: 41, unevenness: 0.35, loudness: -15 }),
  };
}
