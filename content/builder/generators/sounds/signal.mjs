// The tools from which all sounds are made.
//
// A signal is a list of samples from -1 to 1. Times are in seconds, frequencies in hertz. Random numbers are the same in every
// build; different seeds give different sounds.
//
// A loop is a signal whose end continues at its start, so that it can be repeated without a click. Filters and echoes have an
// option `loop` for such signals.
export const sampleRate = 32000; // samples per second

// Returns the number of samples in a time.
export const sampleCount = (seconds) => Math.round(seconds * sampleRate);

// ---- making signals ----

// Returns a signal with this number of samples. `sampleAt(time, index)` returns one of them.
export function generateSignal(length, sampleAt) {
  const signal = new Float64Array(length);
  for (let i = 0; i < length; i += 1) signal[i] = sampleAt(i / sampleRate, i);
  return signal;
}

export const sine = (frequency, time) => Math.sin(2 * Math.PI * frequency * time);

// Returns a factor that falls from 1 towards 0. It halves every `halfLife` seconds.
export const decay = (time, halfLife) => 2 ** (-time / halfLife);

// Returns a factor that rises from 0 at the start to 1 after `duration` seconds, and stays there.
export const fadeIn = (time, duration) => Math.min(1, time / duration);

// Returns a frequency for filters that falls from one value towards another. It covers half of the remaining difference every
// `halfLife` seconds.
export const fallingFrequency = ({ from, to, halfLife }) => (index) => to + (from - to) * decay(index / sampleRate, halfLife);

// Returns a function whose results are random numbers from 0 to 1.
export function createRandom(seed) {
  let state = seed * 2654435761 >>> 0 || 1;
  return () => {
    state = (state ^ (state << 13)) >>> 0;
    state = (state ^ (state >>> 17)) >>> 0;
    state = (state ^ (state << 5)) >>> 0;
    return state / 4294967296;
  };
}

export function whiteNoise(length, { seed }) {
  const random = createRandom(seed);
  return generateSignal(length, () => random() * 2 - 1);
}

// Returns a loop that varies slowly around 0, for example to change a volume or a pitch. The larger `maxCycles`, the faster
// the changes. It is the maximum number of ups and downs in the loop.
export function smoothNoise(length, { maxCycles, seed }) {
  const random = createRandom(seed);
  const waves = Array.from({ length: maxCycles }, (_, i) => {
    const anglePerSample = (i + 1) * 2 * Math.PI / length;
    const phase = random() * 7; // radians; a little more than a whole cycle
    const amplitude = random() / Math.sqrt(maxCycles);
    return { anglePerSample, phase, amplitude };
  });
  return generateSignal(length, (_, i) => {
    let sum = 0;
    for (const { anglePerSample, phase, amplitude } of waves) sum += amplitude * 2 * Math.sin(i * anglePerSample + phase);
    return sum;
  });
}

// ---- combining signals ----

export function mixSignals(...signals) {
  const sum = new Float64Array(Math.max(...signals.map((signal) => signal.length)));
  for (const signal of signals)
    for (let i = 0; i < signal.length; i += 1) sum[i] += signal[i];
  return sum;
}

// Returns a signal in which sounds start at certain times: [{ start, sound }, …]. What lasts longer than `duration` is cut off.
export function arrangeSounds(duration, parts) {
  const result = new Float64Array(sampleCount(duration));
  for (const { start, sound } of parts) {
    const startIndex = sampleCount(start);
    const end = Math.min(sound.length, result.length - startIndex);
    for (let i = 0; i < end; i += 1) result[startIndex + i] += sound[i];
  }
  return result;
}

// Adds a sound to a loop. What lasts longer than the loop continues at its start.
export function addToLoop(loop, startIndex, sound) {
  for (let i = 0; i < sound.length; i += 1) loop[(startIndex + i) % loop.length] += sound[i];
}

// ---- volume ----

// Multiplies a signal by a number, or by another signal of the same length.
export const amplify = (signal, gain) => signal.map((sample, i) => sample * (typeof gain === 'number' ? gain : gain[i]));

// Multiplies a signal by a volume that changes over time.
export const shapeVolume = (signal, volumeAt) => signal.map((sample, i) => sample * volumeAt(i / sampleRate));

export const gainFromDecibels = (decibels) => 10 ** (decibels / 20);

// Fades a signal in and out, so that it starts and ends without a click.
export function fadeEnds(signal, { fadeInTime = 0.002, fadeOutTime = 0.02 } = {}) {
  const duration = signal.length / sampleRate;
  return shapeVolume(signal, (time) => Math.min(1, time / fadeInTime, (duration - time) / fadeOutTime));
}

// Returns how loud a signal sounds. Frequencies to which the ear is more sensitive count more.
function measureLoudness(signal) {
  const heardSignal = peakFilter(highPass(signal, 120), 2500, { q: 0.6, gain: 5 });
  const sumOfSquares = heardSignal.reduce((sum, sample) => sum + sample * sample, 0);
  return Math.sqrt(sumOfSquares / heardSignal.length);
}

// Brings a signal to a loudness in decibels, where 0 is the loudest possible. Peaks are rounded off below the maximum.
export function setLoudness(signal, decibels) {
  const maximum = 0.89;
  const limiterStart = maximum * 0.7;
  const gain = gainFromDecibels(decibels) / (measureLoudness(signal) || 1);
  const limitPeak = (amplitude) => {
    if (amplitude <= limiterStart) return amplitude;
    const room = maximum - limiterStart;
    return limiterStart + room * Math.tanh((amplitude - limiterStart) / room);
  };
  return signal.map((sample) => Math.sign(sample) * limitPeak(Math.abs(sample * gain)));
}

// Makes the quiet parts of a loop louder. Otherwise, the engine of the car would drown them out.
export function compressLoop(signal) {
  const strength = 0.75; // 0 changes nothing, 1 makes all parts equally loud
  // Each filter delays the signal a little. The second one runs backwards, which cancels the delay.
  const smoothAndReverse = (values) => lowPass(values, 1, { loop: true }).reverse();
  const power = signal.map((sample) => sample * sample);
  const volume = smoothAndReverse(smoothAndReverse(power)).map((value) => Math.sqrt(Math.max(value, 0)));
  const quietLimit = 0.08 * volume.reduce((maximum, value) => Math.max(maximum, value), 0); // parts below this volume stay quiet
  return signal.map((sample, i) => sample / Math.max(volume[i], quietLimit) ** strength);
}

// Adds overtones by rounding off the peaks of a signal. The higher the amount, the rougher the sound.
export const distortSignal = (signal, amount) => signal.map((sample) => Math.tanh(sample * amount) / Math.tanh(amount));

// ---- filters ----
//
// The frequency can be a function of the sample's index. `q` is the sharpness of the filter, and `gain` the boost of a peak
// filter in decibels.

export const lowPass = (signal, frequency, options) => filter('low', signal, frequency, options);
export const highPass = (signal, frequency, options) => filter('high', signal, frequency, options);
export const bandPass = (signal, frequency, options) => filter('band', signal, frequency, options);
export const peakFilter = (signal, frequency, options) => filter('peak', signal, frequency, options);

// Returns a mix of several frequency bands of a signal: [{ frequency, q, volume }, …].
export const mixBands = (signal, bands, { loop = false } = {}) =>
  mixSignals(...bands.map(({ frequency, q, volume }) => amplify(bandPass(signal, frequency, { q, loop }), volume)));

function filter(kind, signal, frequency, { q = 0.707, gain = 0, loop = false } = {}) {
  const frequencyAt = typeof frequency === 'number' ? () => frequency : frequency;
  const filtered = new Float64Array(signal.length);
  let coefficients;
  let [input1, input2, output1, output2] = [0, 0, 0, 0]; // the last two samples before and after the filter
  for (let run = 0; run < runCount(loop); run += 1)
    for (let i = 0; i < signal.length; i += 1) {
      const isUpdateDue = i % 16 === 0; // updating the coefficients for each sample would take too long
      if (isUpdateDue) coefficients = filterCoefficients(kind, frequencyAt(i), q, gain);
      const { b0, b1, b2, a0, a1, a2 } = coefficients;
      const input = signal[i];
      const output = (b0 * input + b1 * input1 + b2 * input2 - a1 * output1 - a2 * output2) / a0;
      input2 = input1;
      input1 = input;
      output2 = output1;
      output1 = output;
      filtered[i] = output;
    }
  return filtered;
}

// Filters and echoes remember earlier samples. They therefore run over a loop twice, and the second run replaces the first.
const runCount = (isLoop) => (isLoop ? 2 : 1);

// Returns the coefficients of a second-order filter (biquad).
function filterCoefficients(kind, frequency, q, gain) {
  const angle = 2 * Math.PI * Math.min(frequency, sampleRate * 0.45) / sampleRate;
  const cosine = Math.cos(angle);
  const alpha = Math.sin(angle) / (2 * q);
  const poles = { a0: 1 + alpha, a1: -2 * cosine, a2: 1 - alpha };
  switch (kind) {
    case 'low': return { b0: (1 - cosine) / 2, b1: 1 - cosine, b2: (1 - cosine) / 2, ...poles };
    case 'high': return { b0: (1 + cosine) / 2, b1: -1 - cosine, b2: (1 + cosine) / 2, ...poles };
    case 'band': return { b0: alpha, b1: 0, b2: -alpha, ...poles };
    case 'peak': {
      const amplitude = 10 ** (gain / 40);
      return {
        b0: 1 + alpha * amplitude, b1: -2 * cosine, b2: 1 - alpha * amplitude,
        a0: 1 + alpha / amplitude, a1: -2 * cosine, a2: 1 - alpha / amplitude,
      };
    }
    default: throw new Error(`There is no filter "${kind}".`);
  }
}

// Adds echoes. Each is quieter by the factor `feedback`, and duller than the one before. Very short delays sound like a pipe;
// several of them together sound like a room.
export function withEchoes(signal, delay, { feedback = 0.5, damping = 0.3, loop = false } = {}) {
  const result = new Float64Array(signal.length);
  const delayLine = new Float64Array(Math.max(1, sampleCount(delay))); // the latest samples of the result
  let position = 0; // of the oldest sample in the delay line
  let dulledEcho = 0;
  for (let run = 0; run < runCount(loop); run += 1)
    for (let i = 0; i < signal.length; i += 1) {
      dulledEcho += (delayLine[position] - dulledEcho) * (1 - damping);
      result[i] = signal[i] + dulledEcho * feedback;
      delayLine[position] = result[i];
      position = (position + 1) % delayLine.length;
    }
  return result;
}

// ---- sounds for several places ----

// Returns a loop of light wind. It fills the pauses of other loops, because it is never completely silent outdoors.
export function windLoop(length, { frequency, loudness, seed }) {
  const gusts = smoothNoise(length, { maxCycles: 7, seed: seed + 1 }).map((value) => 1 + 0.25 * value);
  const air = lowPass(whiteNoise(length, { seed }), frequency, { loop: true });
  return setLoudness(amplify(air, gusts), loudness);
}

// ---- files ----

// Returns a WAV file with 16 bits per sample. Each signal is one channel.
export function wavFile(...channels) {
  const bytesPerSample = 2;
  const headerSize = 44;
  const length = channels[0].length;
  const dataSize = length * channels.length * bytesPerSample;

  const file = Buffer.alloc(headerSize + dataSize);
  file.write('RIFF', 0);
  file.writeUInt32LE(headerSize - 8 + dataSize, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16); // size of the following block
  file.writeUInt16LE(1, 20); // uncompressed
  file.writeUInt16LE(channels.length, 22);
  file.writeUInt32LE(sampleRate, 24);
  file.writeUInt32LE(sampleRate * channels.length * bytesPerSample, 28);
  file.writeUInt16LE(channels.length * bytesPerSample, 32);
  file.writeUInt16LE(bytesPerSample * 8, 34);
  file.write('data', 36);
  file.writeUInt32LE(dataSize, 40);

  let position = headerSize;
  for (let i = 0; i < length; i += 1)
    for (const channel of channels) {
      const sample = Math.max(-1, Math.min(1, channel[i]));
      file.writeInt16LE(Math.round(sample * 32767), position);
      position += bytesPerSample;
    }
  return file;
}
