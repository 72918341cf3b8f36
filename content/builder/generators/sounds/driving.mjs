// What the car does to the road, the air and everything in its way.
import { band, decay, drive, fade, generate, high, level, low, mix, noise, random, rate, seconds, times, wander } from './signal.mjs';

const loop = true;

// Rubber that grips and lets go: a few unsteady notes in a bed of noise.
function screech() {
  const length = seconds(2.5);
  const rub = noise(length, 51);
  const voices = [[640, 0.9], [905, 1], [1290, 0.5], [1830, 0.2]].map(([frequency, share], i) => {
    const drift = wander(length, 9, 60 + i), swell = wander(length, 14, 70 + i);
    const note = band(rub, (at) => frequency * (1 + 0.035 * drift[at]), { q: 26, loop });
    return times(note, swell.map((value) => share * 5 * (0.65 + 0.35 * Math.tanh(value * 2))));
  });
  const scrub = times(band(rub, 1100, { q: 0.5, loop }), 0.3);
  return level(low(drive(mix(...voices, scrub), 1.3), 3800, { loop }), -14);
}

const rumble = (seed, time, wanted, ...bands) => {
  const length = seconds(time), ground = noise(length, seed);
  const surge = wander(length, 10, seed + 1).map((value) => 1 + 0.18 * value);
  return level(times(mix(...bands.map(([frequency, q, share]) => times(band(ground, frequency, { q, loop }), share))), surge), wanted);
};

// Stones under the floor: many small hits, each with its own pitch.
function gravel() {
  const length = seconds(2.5), next = random(81), stones = new Float64Array(length);
  for (let stone = 0; stone < 900; stone += 1) {
    const start = Math.floor(next() * length), frequency = 500 + next() ** 2 * 2600, size = next() ** 3, fall = 0.002 + next() * 0.006;
    for (let i = 0; i < fall * 5 * rate; i += 1) stones[(start + i) % length] += size * Math.sin(2 * Math.PI * frequency * i / rate) * Math.exp(-i / rate / fall);
  }
  const bed = rumble(83, 2.5, -20, [160, 0.7, 1.4], [700, 0.5, 0.6]);
  return level(mix(times(low(stones, 3600, { loop }), 0.55), times(bed, 1.6)), -21);
}

function wind() {
  const length = seconds(4), air = noise(length, 91), gust = wander(length, 7, 92);
  const howl = times(band(air, (at) => 420 * (1 + 0.22 * gust[at]), { q: 3, loop }), gust.map((value) => 0.5 + 0.22 * value));
  return level(mix(howl, times(low(air, 600, { loop }), 0.35)), -25);
}

// Sheet metal: a blow, its dull notes, and what breaks loose. The heavier, the deeper and longer.
function hit({ weight, seed }) {
  const next = random(seed), time = 0.35 + weight * 0.85, length = seconds(time);
  const thump = generate(length, (t) => Math.sin(2 * Math.PI * (52 * t + (9 - 4 * weight) * (1 - Math.exp(-t * 30)) / 6)) * decay(t, 0.03 + 0.05 * weight) * (0.5 + weight));
  const modes = Array.from({ length: 9 }, () => ({ frequency: (190 + next() * 1500) * (1.35 - 0.5 * weight), size: next() * 0.24, half: 0.015 + next() * 0.05 * (0.5 + weight), phase: next() * 7 }));
  const metal = generate(length, (t) => modes.reduce((sum, mode) => sum + mode.size * Math.sin(2 * Math.PI * mode.frequency * t + mode.phase) * decay(t, mode.half), 0));
  const crush = low(noise(length, seed + 1), (i) => 500 + 3800 * decay(i / rate, 0.03 + 0.03 * weight)).map((value, i) => value * decay(i / rate, 0.022 + 0.05 * weight));
  const debris = new Float64Array(length);
  for (let piece = 0; piece < 4 + weight * 26; piece += 1) {
    const start = seconds(0.04 + next() ** 1.5 * time * 0.6), frequency = 900 + next() * 2400, size = next() * 0.1;
    for (let i = 0; start + i < length && i < rate * 0.06; i += 1) debris[start + i] += size * Math.sin(2 * Math.PI * frequency * i / rate) * decay(i / rate, 0.007);
  }
  return fade(level(drive(mix(thump, metal, times(crush, 0.9), debris), 1.6), -21 + weight * 2), 0.001, 0.1);
}

// Metal along a wall: a grinding that shudders.
function scrape() {
  const length = seconds(2), grit = noise(length, 141), shudder = wander(length, 28, 142), drag = wander(length, 6, 143);
  const notes = [[520, 7, 1], [1170, 11, 0.8], [2050, 14, 0.45]].map(([frequency, q, share]) => times(band(grit, (at) => frequency * (1 + 0.06 * drag[at]), { q, loop }), share * 2));
  const body = mix(...notes, times(band(grit, 260, { q: 0.6, loop }), 1.2));
  return level(low(drive(times(body, shudder.map((value) => 0.65 + 0.35 * Math.tanh(value * 2))), 1.6), 4200, { loop }), -20);
}

// Two notes a third apart, as most cars have.
function horn() {
  const length = seconds(1); // whole periods of both
  const reed = (frequency) => generate(length, (t) => {
    let sum = 0;
    for (let n = 1; n <= 14; n += 1) sum += Math.sin(2 * Math.PI * frequency * n * t + n * n * 0.4) / n ** 0.75 * (n % 2 ? 1 : 0.8);
    return sum;
  });
  const both = mix(reed(420), reed(510));
  return level(low(band(both, 1150, { q: 0.35, loop }), 3600, { loop }), -17);
}

function nitrous() {
  const gas = generate(seconds(1.7), (t) => Math.min(1, t / 0.04) * (0.45 + 0.55 * decay(t, 0.25)));
  const hiss = band(noise(gas.length, 101), (i) => 1500 + 1900 * Math.min(1, i / rate / 1.3), { q: 0.8 });
  const roar = (seed, centre, wanted) => {
    const length = seconds(2), fire = noise(length, seed), flutter = wander(length, 60, seed + 1);
    const body = times(band(fire, centre, { q: 0.8, loop }), flutter.map((value) => 1 + 0.25 * value));
    return level(drive(mix(times(body, 2.2), times(low(fire, 130, { loop }), 1.6), times(band(fire, centre * 4, { q: 0.7, loop }), 0.3)), 1.8), wanted);
  };
  return { gas: fade(level(times(hiss, gas), -20), 0.01, 0.35), low: roar(103, 260, -19), high: roar(105, 420, -17) };
}

export function drivingSounds() {
  const gas = nitrous();
  return {
    'car/screech': screech(),
    'car/road': rumble(111, 3, -24, [85, 0.7, 2.4], [260, 0.8, 1.1], [700, 0.9, 0.3]),
    'car/gravel': gravel(),
    'car/sand': rumble(113, 3, -23, [120, 0.7, 1.6], [1500, 0.8, 0.45], [500, 0.7, 0.5]),
    'car/wind': wind(),
    'car/horn': horn(),
    'car/scrape': scrape(),
    'car/nitrous-gas': gas.gas,
    'car/nitrous-low': gas.low,
    'car/nitrous-high': gas.high,
    ...Object.fromEntries([1, 2, 3].flatMap((n) => [
      [`car/hit-light-${n}`, hit({ weight: 0.15 + n * 0.05, seed: 120 + n })],
      [`car/hit-heavy-${n}`, hit({ weight: 0.8 + n * 0.1, seed: 130 + n })]])),
  };
}
