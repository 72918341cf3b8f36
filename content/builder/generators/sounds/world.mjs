// What is heard around the track and in the garage: loops without a seam, and a few calls.
import { band, breeze, decay, generate, level, low, mix, noise, random, rate, seconds, steady, times, wander } from './signal.mjs';

const loop = true;

// Far traffic: a bed of noise, with cars that pass now and then.
function city() {
  const length = seconds(8), air = noise(length, 401);
  const bed = times(low(air, 260, { loop }), wander(length, 9, 402).map((value) => 1 + 0.25 * value));
  const pass = wander(length, 5, 403).map((value) => Math.max(0, value) ** 2);
  return level(steady(mix(times(bed, 1.6), times(band(air, 620, { q: 0.8, loop }), pass))), -22);
}

// Waves: they rise slowly, break brightly and run out over the sand.
function sea() {
  const length = seconds(10), water = noise(length, 411), waves = new Float64Array(length), foam = new Float64Array(length);
  for (const [start, size] of [[0.4, 1], [3.9, 0.75], [6.6, 0.9]])
    for (let i = 0; i < seconds(4.6); i += 1) {
      const t = i / rate, at = (seconds(start) + i) % length;
      const swell = t < 1.6 ? (t / 1.6) ** 2 : decay(t - 1.6, 0.75);
      waves[at] += size * swell * Math.min(1, (4.6 - t) / 0.4);
      foam[at] += size * (t < 1.5 ? 0 : Math.min(1, (t - 1.5) / 0.15) * decay(t - 1.5, 0.5)) * Math.min(1, (4.6 - t) / 0.4);
    }
  const bed = waves.map((value) => 0.25 + value);
  return level(steady(mix(times(low(water, 480, { loop }), bed), times(band(water, 1900, { q: 0.5, loop }), foam.map((value) => value * 0.5)))), -22);
}

// A few falling cries, and a while without any.
function gulls() {
  const time = 5.5, cries = new Float64Array(seconds(time)), next = random(421);
  for (const [start, pitch, held] of [[0.02, 1250, 0.34], [0.5, 1400, 0.24], [0.82, 1360, 0.22], [1.12, 1290, 0.2], [1.75, 1150, 0.42]]) {
    let phase = next() * 7;
    for (let i = 0; i < seconds(held); i += 1) {
      const t = i / rate, share = t / held;
      phase += 2 * Math.PI * pitch * (0.82 + 0.5 * Math.sin(Math.PI * Math.min(1, share * 1.25)) ** 2 - 0.12 * share) / rate;
      cries[seconds(start) + i] += (Math.sin(phase) + 0.5 * Math.sin(2 * phase) + 0.3 * Math.sin(3 * phase)) * Math.sin(Math.PI * share) ** 0.7;
    }
  }
  return mix(level(steady(low(cries, 4200, { loop })), -25), breeze(cries.length, 520, -29, 422));
}

// Many who talk at once, with a cheer that runs through them, and some who clap.
function crowd() {
  const length = seconds(8), next = random(451);
  const voices = [[340, 1], [520, 1], [760, 0.8], [1150, 0.6], [1750, 0.4], [2600, 0.22]].map(([pitch, size], i) =>
    times(band(noise(length, 452 + i), pitch, { q: 5, loop }), wander(length, 34, 462 + i).map((value) => size * Math.max(0, 0.5 + 1.3 * value))));
  const cheer = times(band(noise(length, 471), 980, { q: 2.4, loop }), wander(length, 3, 472).map((value) => 1.2 * Math.max(0, value) ** 2));
  const claps = new Float64Array(length);
  for (let clap = 0; clap < 130; clap += 1) {
    const start = Math.floor(next() * length), size = 0.1 + 0.25 * next();
    for (let i = 0; i < seconds(0.02); i += 1) claps[(start + i) % length] += (next() * 2 - 1) * size * decay(i / rate, 0.003);
  }
  return level(steady(mix(...voices, cheer, band(claps, 1500, { q: 0.7, loop }))), -21);
}

// Lamps and an air duct, and nobody there.
function garage() {
  const length = seconds(6), air = noise(length, 431);
  const lamps = generate(length, (t) => Math.sin(2 * Math.PI * 100 * t) + 0.4 * Math.sin(2 * Math.PI * 200 * t) + 0.15 * Math.sin(2 * Math.PI * 300 * t));
  const duct = times(band(air, 180, { q: 0.6, loop }), wander(length, 6, 432).map((value) => 1 + 0.2 * value));
  return level(mix(times(duct, 2.2), times(lamps, 0.05)), -33);
}

// A jet near by: a roar that tears, with the whine of its turbines.
function jet() {
  const length = seconds(6), air = noise(length, 441), gusts = wander(length, 24, 442).map((value) => 1 + 0.35 * value);
  const whine = generate(length, (t) => Math.sin(2 * Math.PI * 1180 * t) + 0.5 * Math.sin(2 * Math.PI * 1770 * t) + 0.3 * Math.sin(2 * Math.PI * 2360 * t));
  return level(mix(times(low(air, 420, { loop }), gusts.map((value) => value * 1.7)), times(band(air, 1500, { q: 0.5, loop }), 0.45), times(whine, 0.02)), -20);
}

export function worldSounds() {
  return { 'world/city': city(), 'world/sea': sea(), 'world/gulls': gulls(), 'world/crowd': crowd(), 'world/garage': garage(), 'world/jet': jet() };
}
