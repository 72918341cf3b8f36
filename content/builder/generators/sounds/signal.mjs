// Sound as arrays of numbers from -1 to 1, 32,000 a second.
//
// A loop has no beginning: whatever shapes it runs round it more than once, so that its end already knows its start.
export const rate = 32000;

export function random(seed) { // the same numbers in every build
  let state = seed * 2654435761 >>> 0 || 1;
  return () => {
    state ^= state << 13; state >>>= 0;
    state ^= state >>> 17;
    state ^= state << 5; state >>>= 0;
    return state / 4294967296;
  };
}

export const seconds = (time) => Math.round(time * rate);
export const silence = (time) => new Float64Array(seconds(time));
export const map = (signal, change) => signal.map((value, i) => change(value, i / rate, i));

export function generate(length, sample) {
  const signal = new Float64Array(length);
  for (let i = 0; i < length; i += 1) signal[i] = sample(i / rate, i);
  return signal;
}

export function mix(...parts) {
  const sum = new Float64Array(Math.max(...parts.map((part) => part.length)));
  for (const part of parts) for (let i = 0; i < part.length; i += 1) sum[i] += part[i];
  return sum;
}
export const times = (a, b) => a.map((value, i) => value * (typeof b === 'number' ? b : b[i]));
export const decibels = (value) => 10 ** (value / 20);
export const decay = (time, half) => 2 ** (-time / half);

export function noise(length, seed) {
  const next = random(seed);
  return generate(length, () => next() * 2 - 1);
}

// A wandering value around 0, smooth and without a seam: `cycles` is the fastest change in the whole length.
export function wander(length, cycles, seed) {
  const next = random(seed);
  const waves = Array.from({ length: cycles }, (_, i) => ({ turn: (i + 1) * 2 * Math.PI / length, phase: next() * 7, size: next() / Math.sqrt(cycles) }));
  return generate(length, (_, i) => waves.reduce((sum, wave) => sum + wave.size * 2 * Math.sin(i * wave.turn + wave.phase), 0));
}

// Runs a filter over a signal. Over a loop it goes round once before it counts.
function run(signal, makeStep, isLoop) {
  const step = makeStep();
  if (isLoop) for (let i = 0; i < signal.length; i += 1) step(signal[i], i);
  const result = new Float64Array(signal.length);
  for (let i = 0; i < signal.length; i += 1) result[i] = step(signal[i], i);
  return result;
}

// The usual second-order filters; frequency may be a function of the sample's index.
export function filter(kind, signal, frequency, { q = 0.707, gain = 0, loop = false } = {}) {
  const coefficients = (hertz) => {
    const w = 2 * Math.PI * Math.min(hertz, rate * 0.45) / rate, cos = Math.cos(w), alpha = Math.sin(w) / (2 * q), a = 10 ** (gain / 40);
    switch (kind) {
      case 'low': return [(1 - cos) / 2, 1 - cos, (1 - cos) / 2, 1 + alpha, -2 * cos, 1 - alpha];
      case 'high': return [(1 + cos) / 2, -1 - cos, (1 + cos) / 2, 1 + alpha, -2 * cos, 1 - alpha];
      case 'band': return [alpha, 0, -alpha, 1 + alpha, -2 * cos, 1 - alpha];
      case 'peak': return [1 + alpha * a, -2 * cos, 1 - alpha * a, 1 + alpha / a, -2 * cos, 1 - alpha / a];
      default: throw new Error(`There is no filter "${kind}".`);
    }
  };
  return run(signal, () => {
    const isFixed = typeof frequency === 'number';
    let [b0, b1, b2, a0, a1, a2] = coefficients(isFixed ? frequency : frequency(0));
    let x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    return (x, i) => {
      if (!isFixed && i % 16 === 0) [b0, b1, b2, a0, a1, a2] = coefficients(frequency(i));
      const y = (b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2) / a0;
      x2 = x1; x1 = x; y2 = y1; y1 = y;
      return y;
    };
  }, loop);
}
export const low = (signal, frequency, options) => filter('low', signal, frequency, options);
export const high = (signal, frequency, options) => filter('high', signal, frequency, options);
export const band = (signal, frequency, options) => filter('band', signal, frequency, options);
export const peak = (signal, frequency, options) => filter('peak', signal, frequency, options);

// Echoes that come back duller each time: a pipe when short, a room when several are mixed.
export function echo(signal, delay, { feedback = 0.5, damping = 0.3, loop = false } = {}) {
  return run(signal, () => {
    const line = new Float64Array(Math.max(1, seconds(delay)));
    let at = 0, dull = 0;
    return (x) => {
      dull += (line[at] - dull) * (1 - damping);
      const y = x + dull * feedback;
      line[at] = y;
      at = (at + 1) % line.length;
      return y;
    };
  }, loop);
}

export const drive = (signal, amount) => signal.map((value) => Math.tanh(value * amount) / Math.tanh(amount));

export function loudness(signal) { // root mean square of what the ear minds most
  const heard = filter('peak', filter('high', signal, 120), 2500, { q: 0.6, gain: 5 });
  return Math.sqrt(heard.reduce((sum, value) => sum + value * value, 0) / heard.length);
}

// Lifts the quiet parts of a loop towards the loud ones: what swells and fades would be lost beside an engine.
export function steady(signal, amount = 0.75) {
  const smooth = (values) => filter('low', values, 1, { loop: true }).reverse(); // twice, there and back: without delay
  const swell = smooth(smooth(signal.map((value) => value * value))).map((value) => Math.sqrt(Math.max(value, 0)));
  const least = 0.08 * swell.reduce((most, value) => Math.max(most, value), 0); // what is silent stays so
  return signal.map((value, i) => value / Math.max(swell[i], least) ** amount);
}

// Air that moves, for loops whose calls leave pauses: nowhere outside is it silent.
export const breeze = (length, pitch, loudness, seed) =>
  level(times(low(noise(length, seed), pitch, { loop: true }), wander(length, 7, seed + 1).map((value) => 1 + 0.25 * value)), loudness);

// Brings a sound to a loudness in dB, and rounds off what would go past the limit.
export function level(signal, wanted, ceiling = 0.89) {
  const factor = decibels(wanted) / (loudness(signal) || 1);
  const knee = ceiling * 0.7;
  return signal.map((value) => {
    const size = Math.abs(value * factor);
    return Math.sign(value) * (size <= knee ? size : knee + (ceiling - knee) * Math.tanh((size - knee) / (ceiling - knee)));
  });
}

// Short fades, so that nothing starts or ends with a click.
export function fade(signal, start = 0.002, end = 0.02) {
  const length = signal.length / rate;
  return map(signal, (value, time) => value * Math.min(1, time / start, (length - time) / end));
}

export function wav(...channels) {
  const length = channels[0].length, size = length * channels.length * 2;
  const bytes = Buffer.alloc(44 + size);
  bytes.write('RIFF', 0); bytes.writeUInt32LE(36 + size, 4); bytes.write('WAVEfmt ', 8);
  bytes.writeUInt32LE(16, 16); bytes.writeUInt16LE(1, 20); bytes.writeUInt16LE(channels.length, 22);
  bytes.writeUInt32LE(rate, 24); bytes.writeUInt32LE(rate * channels.length * 2, 28);
  bytes.writeUInt16LE(channels.length * 2, 32); bytes.writeUInt16LE(16, 34);
  bytes.write('data', 36); bytes.writeUInt32LE(size, 40);
  for (let i = 0, at = 44; i < length; i += 1)
    for (const channel of channels) at = bytes.writeInt16LE(Math.round(Math.max(-1, Math.min(1, channel[i])) * 32767), at);
  return bytes;
}
