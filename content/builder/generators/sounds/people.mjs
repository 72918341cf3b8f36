// The voices of people beside the track. They speak syllables without a meaning, so they don't have to be translated.
import {
  amplify, arrangeSounds, bandPass, createRandom, decay, distortSignal, fadeEnds, fadeIn, generateSignal, mixSignals,
  sampleCount, sampleRate, setLoudness, shapeVolume, whiteNoise,
} from './signal.mjs';

// Each vowel is described by its three resonance frequencies (formants).
const vowels = [[730, 1090, 2440], [530, 1840, 2480], [390, 1990, 2550], [570, 840, 2410], [440, 1020, 2240]];

// Returns a short sentence.
//   pitch         of the voice, in hertz
//   formantScale  above 1 for the smaller mouth of a woman
//   anger         0: calm, 1: angry. Angry people speak faster, with a rougher voice and more changes of pitch.
function spokenSentence({ pitch, formantScale = 1, syllableCount, anger = 0, seed }) {
  const random = createRandom(seed);
  const shortPause = 0.03 + 0.03 * (1 - anger);
  const parts = [];
  let start = 0; // of the next syllable
  for (let i = 0; i < syllableCount; i += 1) {
    const duration = 0.1 + random() * 0.1 - anger * 0.02;
    const vowel = vowels[Math.floor(random() * vowels.length)];
    const isLast = i === syllableCount - 1;
    const startPitch = pitch * (0.9 + random() * (0.25 + anger * 0.4));
    const endPitch = pitch * (isLast ? 0.75 : 0.95 + random() * 0.2); // the voice falls at the end of the sentence
    const breath = amplify(whiteNoise(sampleCount(duration), { seed: seed * 31 + i }), 0.03 + anger * 0.05);
    parts.push({ start, sound: spokenVowel({ vowel, formantScale, duration, startPitch, endPitch, breath }) });
    parts.push({ start, sound: spokenConsonant({ frequency: 1500 + random() * 2000, seed: seed + i * 7 }) });

    const isEndOfWord = random() < 0.25;
    start += duration + (isEndOfWord ? shortPause * 3 : shortPause);
  }
  const voice = distortSignal(arrangeSounds(start + 0.05, parts), 1 + anger * 2);
  return fadeEnds(setLoudness(voice, -21));
}

// Returns a consonant: a very short noise.
function spokenConsonant({ frequency, seed }) {
  const noise = bandPass(whiteNoise(sampleCount(0.03), { seed }), frequency, { q: 1 });
  return shapeVolume(noise, (time) => decay(time, 0.006) * 0.25);
}

// Returns a vowel: the sound of the vocal cords, which the mouth amplifies at the three formants. `breath` is noise in the voice.
function spokenVowel({ vowel, formantScale, duration, startPitch, endPitch, breath }) {
  const openShare = 0.4; // of each cycle of the vocal cords, they are open this long
  const restingPressure = -0.2; // makes the average of the signal about 0
  let phase = 0; // of the vocal cords, from 0 to 1
  const throat = generateSignal(sampleCount(duration), (time) => {
    const pitch = startPitch + (endPitch - startPitch) * (time / duration);
    const vibratoFactor = 1 + 0.012 * Math.sin(time * 40);
    phase = (phase + pitch * vibratoFactor / sampleRate) % 1;
    const areCordsOpen = phase < openShare;
    return areCordsOpen ? Math.sin((phase / openShare) * Math.PI) ** 2 + restingPressure : restingPressure;
  });
  const voice = mixSignals(throat, breath);
  const formantVolumes = [1, 0.6, 0.3];
  const formants = vowel.map((frequency, i) => {
    const formant = bandPass(voice, frequency * formantScale, { q: 7 + i * 2 });
    return amplify(formant, formantVolumes[i]);
  });
  return shapeVolume(mixSignals(...formants), (time) => Math.min(fadeIn(time, 0.012), (duration - time) / 0.03));
}

// Adds several variants of a voice to the sounds. Each one is a syllable longer and a little higher than the one before.
function addVariants(sounds, name, count, voice) {
  for (let i = 0; i < count; i += 1)
    sounds[`people/${name}-${i + 1}`] = spokenSentence({
      ...voice, seed: voice.seed + i * 13, syllableCount: voice.syllableCount + i, pitch: voice.pitch * (1 + i * 0.09),
    });
}

// All sounds, by the names of their files.
export function peopleSounds() {
  const woman = { formantScale: 1.14 };
  const sounds = {};
  addVariants(sounds, 'man', 3, { pitch: 115, syllableCount: 4, seed: 251 });
  addVariants(sounds, 'woman', 3, { ...woman, pitch: 205, syllableCount: 4, seed: 261 });
  addVariants(sounds, 'angry-man', 3, { pitch: 150, syllableCount: 4, anger: 1, seed: 271 });
  addVariants(sounds, 'angry-woman', 2, { ...woman, pitch: 265, syllableCount: 4, anger: 1, seed: 281 });
  addVariants(sounds, 'ouch', 2, { pitch: 210, syllableCount: 1, anger: 0.8, seed: 291 });
  return sounds;
}
