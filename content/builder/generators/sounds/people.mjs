// The voices of people beside the track. They speak syllables without a meaning, so they don't have to be translated.
import {
  amplify, arrange, bandPass, createRandom, decay, distort, fadeEnds, generate, mix, noise, sampleCount, sampleRate, setLoudness, shapeVolume,
} from './signal.mjs';

// Each vowel is described by its three resonance frequencies (formants).
const vowels = [[730, 1090, 2440], [530, 1840, 2480], [390, 1990, 2550], [570, 840, 2410], [440, 1020, 2240]];

// Returns a short sentence.
//   pitch         of the voice, in hertz
//   formantScale  above 1 for the smaller mouth of a woman
//   anger         0: calm, 1: angry. Angry people speak faster, louder and with more changes of pitch.
function sentence({ pitch, formantScale = 1, syllableCount, anger = 0, seed }) {
  const random = createRandom(seed);
  const pause = 0.03 + 0.03 * (1 - anger);
  const parts = [];
  let time = 0;
  for (let i = 0; i < syllableCount; i += 1) {
    const duration = 0.1 + random() * 0.1 - anger * 0.02;
    const vowel = vowels[Math.floor(random() * vowels.length)];
    const isLast = i === syllableCount - 1;
    const startPitch = pitch * (0.9 + random() * (0.25 + anger * 0.4));
    const endPitch = pitch * (isLast ? 0.75 : 0.95 + random() * 0.2); // the voice falls at the end of the sentence
    const breath = amplify(noise(sampleCount(duration), seed * 31 + i), 0.03 + anger * 0.05);
    const consonantNoise = bandPass(noise(sampleCount(0.03), seed + i * 7), 1500 + random() * 2000, { q: 1 });
    parts.push(
      { start: time, sound: spokenVowel({ vowel, formantScale, duration, startPitch, endPitch, breath }) },
      { start: time, sound: shapeVolume(consonantNoise, (seconds) => decay(seconds, 0.006) * 0.25) });

    const isLongPause = random() < 0.25;
    time += duration + (isLongPause ? pause * 3 : pause);
  }
  const voice = distort(arrange(time + 0.05, parts), 1 + anger * 2);
  return fadeEnds(setLoudness(voice, -21));
}

function spokenVowel({ vowel, formantScale, duration, startPitch, endPitch, breath }) {
  let phase = 0; // of the vocal cords, from 0 to 1
  const throat = generate(sampleCount(duration), (time) => {
    const pitch = startPitch + (endPitch - startPitch) * (time / duration);
    phase = (phase + pitch * (1 + 0.012 * Math.sin(time * 40)) / sampleRate) % 1;
    const areCordsOpen = phase < 0.4;
    return areCordsOpen ? Math.sin((phase / 0.4) * Math.PI) ** 2 - 0.2 : -0.2;
  });
  const voice = mix(throat, breath);
  const formantVolumes = [1, 0.6, 0.3];
  const formants = vowel.map((frequency, i) => amplify(bandPass(voice, frequency * formantScale, { q: 7 + i * 2 }), formantVolumes[i]));
  return shapeVolume(mix(...formants), (time) => Math.min(1, time / 0.012, (duration - time) / 0.03));
}

// Adds several variants of a voice to the sounds. Each one is a syllable longer and a little higher than the one before.
function addVariants(sounds, name, count, voice) {
  for (let i = 0; i < count; i += 1)
    sounds[`people/${name}-${i + 1}`] = sentence({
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
