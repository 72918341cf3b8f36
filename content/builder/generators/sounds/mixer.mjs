// Mixes the instruments of a tune. All signals are loops, because the tunes are repeated.
import {
  addToLoop, amplify, distortSignal, highPass, lowPass, mixSignals, peakFilter, sampleCount, sampleRate, setLoudness,
  withEchoes,
} from './signal.mjs';

// The sound of one instrument for the whole tune, in stereo. What lasts longer than the tune continues at its start.
export class Track {
  constructor(length) {
    this.left = new Float64Array(length);
    this.right = new Float64Array(length);
  }

  // Adds a sound. `side` is its position between the left (-1) and the right speaker (1).
  addSound(startTime, sound, { volume, side = 0 }) {
    const startIndex = Math.round(startTime * sampleRate);
    addToLoop(this.left, startIndex, amplify(sound, volume * Math.min(1, 1 - side)));
    addToLoop(this.right, startIndex, amplify(sound, volume * Math.min(1, 1 + side)));
  }

  // Replaces the signals of both channels. `changeSignal(signal, isRight)` returns the new signal of a channel.
  changeChannels(changeSignal) {
    this.left = changeSignal(this.left, false);
    this.right = changeSignal(this.right, true);
  }
}

// Makes a track quieter for a moment at each beat of the bass drum, so that the drum is heard clearly. `depth` is from 0 to 1. With 1, the
// track is silent for a moment.
export function makeRoomForBassDrum(track, bassDrumTimes, depth) {
  const reducedLength = sampleCount(0.28);
  const volume = new Float64Array(track.left.length).fill(1);
  for (const beatTime of bassDrumTimes) {
    const firstIndex = Math.round(beatTime * sampleRate);
    for (let i = 0; i < reducedLength; i += 1) {
      const fadeIn = Math.min(1, i / 60); // in 60 samples, because a sudden change would click
      const fadeOut = (1 - i / reducedLength) ** 1.5;
      const reducedVolume = 1 - depth * fadeIn * fadeOut;
      const index = (firstIndex + i) % volume.length;
      volume[index] = Math.min(volume[index], reducedVolume);
    }
  }
  track.changeChannels((signal) => amplify(signal, volume));
}

// Adds echoes in the rhythm of the tune, and the sound of a small room.
export function addEchoes(track, { delay, feedback }) {
  const roomDelays = [0.0297, 0.0371, 0.0437];
  track.changeChannels((signal, isRight) => {
    // The delays of the two channels differ slightly, which makes the sound wider.
    const rhythmicEcho = withEchoes(signal, delay * (isRight ? 1 : 0.985), { feedback, damping: 0.4, loop: true });
    const dullEcho = lowPass(rhythmicEcho, 3200, { loop: true });
    const roomEchoes = roomDelays.map((roomDelay) => {
      const reflection = withEchoes(signal, roomDelay + (isRight ? 0.0011 : 0), { feedback: 0.72, damping: 0.45, loop: true });
      return amplify(highPass(reflection, 300, { loop: true }), 0.05);
    });
    return mixSignals(signal, amplify(dullEcho, 0.32), ...roomEchoes);
  });
}

// Returns the finished tune with its two channels.
export function mixDown(tracks, loudness) {
  const mixChannel = (name) => {
    const sum = highPass(mixSignals(...tracks.map((track) => track[name])), 30, { loop: true });
    return peakFilter(sum, 3500, { q: 0.5, gain: 6, loop: true });
  };
  const left = mixChannel('left');
  const right = mixChannel('right');
  const peakOf = (signal) => signal.reduce((maximum, sample) => Math.max(maximum, Math.abs(sample)), 0);
  const peak = Math.max(peakOf(left), peakOf(right));
  const finish = (signal) => setLoudness(distortSignal(amplify(signal, 1 / peak), 1.5), loudness);
  return { left: finish(left), right: finish(right) };
}
