// The sounds of other cars: sirens, alarms and an engine that is revved up.
import {
  bandPass, decay, distortSignal, fadeEnds, fadeIn, generateSignal, lowPass, sampleCount, sampleRate, setLoudness, sine,
  smoothNoise,
} from './signal.mjs';

// Returns a loop of a police siren whose pitch rises and falls once.
function sirenSound({ lowestPitch, highestPitch, duration }) {
  const length = sampleCount(duration);
  const pitchAt = (index) => {
    const rise = 0.5 - 0.5 * Math.cos((2 * Math.PI * index) / length); // 0 at both ends of the loop, 1 in its middle
    return lowestPitch + (highestPitch - lowestPitch) * rise;
  };

  // Change the pitch a little, so that the loop contains a whole number of cycles. Otherwise, it would click at its start.
  let cycleCount = 0;
  for (let i = 0; i < length; i += 1) cycleCount += pitchAt(i) / sampleRate;
  const correction = Math.round(cycleCount) / cycleCount;

  const overtoneVolumes = [1, 0.6, 0.45, 0.2];
  let phase = 0; // in cycles
  const tone = generateSignal(length, (_, i) => {
    phase += (pitchAt(i) * correction) / sampleRate;
    return overtoneVolumes.reduce((sum, volume, n) => sum + volume * Math.sin(2 * Math.PI * phase * (n + 1)), 0);
  });
  return setLoudness(bandPass(tone, 1200, { q: 0.4, loop: true }), -20);
}

// The alarm of a parked car: two tones in turn, with short pauses.
function carAlarmSound(firstFrequency, secondFrequency) {
  const toneDuration = 0.16;
  const pauseStart = 0.32; // after both tones
  const cycleDuration = 0.4;
  const tones = generateSignal(sampleCount(2.4), (time) => {
    const timeInCycle = time % cycleDuration;
    if (timeInCycle >= pauseStart) return 0;
    const frequency = timeInCycle < toneDuration ? firstFrequency : secondFrequency;
    const volume = Math.min(fadeIn(timeInCycle, 0.005), (pauseStart - timeInCycle) / 0.01);
    return Math.tanh(3 * sine(frequency, time)) * volume;
  });
  const hornSound = lowPass(bandPass(tones, 1300, { q: 0.5 }), 3500);
  return fadeEnds(setLoudness(hornSound, -22));
}

// The driver of a standing car presses the throttle twice, the second time harder.
function revvedEngineSound() {
  const length = sampleCount(2.2);
  const unevenness = smoothNoise(length, { maxCycles: 40, seed: 351 });
  // Returns the engine's reaction to pressing the throttle at `start`. It rises to 1 and then fades.
  const reactionAt = (time, start) => {
    const rise = Math.max(0, fadeIn(time - start, 0.22));
    const fadeStart = start + 0.25;
    return rise * decay(Math.max(0, time - fadeStart), 0.22);
  };
  const overtoneVolumes = [1, 0.9, 0.7, 0.5, 0.4, 0.3, 0.2];
  let phase = 0; // in cycles
  const engine = generateSignal(length, (time, i) => {
    const frequency = 42 + 150 * reactionAt(time, 0.1) + 210 * reactionAt(time, 0.95); // idles at 42 Hz
    phase += frequency * (1 + 0.01 * unevenness[i]) / sampleRate;
    return overtoneVolumes.reduce((sum, volume, n) => sum + volume * Math.sin(2 * Math.PI * phase * (n + 1) * 0.5 + n), 0);
  });
  const roughEngine = distortSignal(lowPass(engine, 2600), 1.6);
  return fadeEnds(setLoudness(roughEngine, -18), { fadeInTime: 0.03, fadeOutTime: 0.3 });
}

// All sounds, by the names of their files.
export function trafficSounds() {
  return {
    'traffic/siren': sirenSound({ lowestPitch: 620, highestPitch: 1250, duration: 3 }),
    'traffic/siren-fast': sirenSound({ lowestPitch: 700, highestPitch: 1500, duration: 0.5 }),
    'traffic/alarm': carAlarmSound(880, 660),
    'traffic/revs': revvedEngineSound(),
  };
}
