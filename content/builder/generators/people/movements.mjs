import { mix, smoothstep } from '../../lib/vector.mjs';
import { ankleHeight, clip, hipHeight, pose } from './skeleton.mjs';

// What people do, in the order of AnimationStats. Speeds and steps fit each other, so that feet don't slide.

const wave = (share, times = 1, shift = 0) => Math.sin((share * times + shift) * Math.PI * 2);
const circle = (share) => ((share % 1) + 1) % 1;
// 0 to 1 to 0: up within the first two shares of the clip, down within the last two.
const hold = (share, up, held, down, rest) => smoothstep(up, held, share) * (1 - smoothstep(down, rest, share));

// One foot through a stride: it comes down on its heel, carries, and leaves with its toes. At speed v it goes back by v
// a second under the body.
function stepping(share, x, { stride, carries, ahead, lift }) {
  const [heel, ball] = [-0.05, 0.14]; // m from the ankle
  const t = circle(share);
  const after = (pitch, pivot) => { // the ankle, when the foot has turned about a point of its sole
    const angle = (pitch * Math.PI) / 180;
    return [ankleHeight * Math.cos(angle) + pivot * Math.sin(angle), pivot - pivot * Math.cos(angle) + ankleHeight * Math.sin(angle)];
  };
  const ground = (part) => {
    const pitch = part < 0.15 ? -18 * (1 - part / 0.15) : part > 0.55 ? 48 * ((part - 0.55) / 0.45) ** 1.4 : 0;
    const [up, forward] = after(pitch, pitch < 0 ? heel : ball);
    return { at: [x, up, ahead - stride * carries * part + forward], pitch };
  };
  if (t < carries) return ground(t / carries);
  const part = (t - carries) / (1 - carries);
  const [from, to] = [ground(1), ground(0)];
  const eased = smoothstep(-0.1, 1.05, part);
  const at = mix(from.at, to.at, eased);
  at[1] += Math.sin(part * Math.PI) * lift;
  return { at, pitch: from.pitch + (to.pitch - from.pitch) * smoothstep(0, 0.8, part) + Math.sin(part * Math.PI) * 8 };
}

function going(name, seconds, { speed, carries, ahead, lift, low, bob, lean, swing, elbow }) {
  return clip(name, seconds, 20, (share) => {
    const gait = { stride: speed * seconds, carries, ahead, lift };
    // A hand goes with the other side's foot.
    const hand = (x, shift) => {
      const way = Math.cos((share + shift) * Math.PI * 2);
      return { at: [x * (0.25 - Math.max(0, way) * 0.05), -0.11 + elbow + Math.max(0, way) * 0.09 + Math.abs(way) * 0.02, 0.06 + swing * way], elbow: [x * 0.35, -0.2, -1] };
    };
    return pose({
      hips: [Math.sin(share * Math.PI * 2 + 0.9) * 0.018, hipHeight - low - Math.cos((share - 0.04) * Math.PI * 4) * bob, 0],
      tilt: [lean * 0.4, -Math.cos(share * Math.PI * 2) * 7, -wave(share, 1, 0.1) * 2.5], chest: [lean * 0.6, Math.cos(share * Math.PI * 2) * 13, wave(share, 1, 0.1) * 2.5],
      head: [-lean * 0.6, -Math.cos(share * Math.PI * 2) * 6, 0],
      feet: [stepping(share + 0.5, -0.075, gait), stepping(share, 0.075, gait)], hands: [hand(-1, 0), hand(1, 0.5)],
    });
  });
}

const phone = { at: [0.07, 0.2, 0.3], elbow: [0.7, -1, -0.2] };
const typing = (share) => [{ at: [-0.05, 0.19 + wave(share, 12) * 0.004, 0.28], elbow: [-0.7, -1, -0.2] }, phone];

const sitting = { hips: [0, 0.57, -0.02], feet: [{ at: [-0.12, ankleHeight, 0.42], knee: [-0.1, 1, 1] }, { at: [0.12, ankleHeight, 0.39], knee: [0.1, 1, 1] }] };
const onThighs = [{ at: [-0.14, 0.62, 0.3], isFree: true, elbow: [-1, -0.2, -0.6] }, { at: [0.14, 0.62, 0.3], isFree: true, elbow: [1, -0.2, -0.6] }];
// On the back, the head away from where the person looked.
const lying = { hips: [0, 0.13, 0.05], tilt: [-90, 0, 0] };
const straight = (x) => ({ at: [x * 0.13, 0.1, 0.87], isLoose: true, pitch: 25, knee: [x * 0.2, 1, 0] });
const drawnUp = (x) => ({ at: [x * 0.13, 0.08, 0.6], pitch: 0, knee: [x * 0.1, 1, 0.2] });

export const movements = [
  going('Walk', 0.84, { speed: 2, carries: 0.6, ahead: 0.37, lift: 0.05, low: 0.035, bob: 0.018, lean: 5, swing: 0.24, elbow: 0.02 }),
  going('Run', 0.64, { speed: 4.4, carries: 0.34, ahead: 0.34, lift: 0.24, low: 0.06, bob: 0.035, lean: 14, swing: 0.26, elbow: 0.2 }),
  clip('Idle', 8, 32, (share) => pose({
    hips: [wave(share) * 0.035, hipHeight - 0.02 - Math.abs(wave(share)) * 0.008, 0], tilt: [0, 0, wave(share) * 3], chest: [1 + wave(share, 3) * 0.8, wave(share, 1, 0.1) * 6, -wave(share) * 3],
    head: [3 + wave(share, 2) * 3, wave(share, 1, 0.2) * 26, 0],
  })),
  clip('Jump', 1.7, 28, (share) => {
    const crouch = hold(share, 0.05, 0.27, 0.28, 0.38) + hold(share, 0.58, 0.7, 0.72, 0.95) * 0.8;
    const air = Math.max(0, 1 - ((share - 0.475) / 0.125) ** 2); // a throw
    const arms = hold(share, 0.24, 0.42, 0.6, 0.85);
    const foot = (x) => ({ at: [x, ankleHeight + air * 0.36, -air * 0.05], pitch: air * 35 });
    const hand = (x) => ({ at: mix([x * 0.25, -0.1, 0.02 - crouch * 0.25], [x * 0.34, 0.78, 0.1], arms), elbow: [x, -0.3, -0.6] });
    return pose({ hips: [0, hipHeight - 0.015 - crouch * 0.2 + air * 0.42, -crouch * 0.06], tilt: [crouch * 18, 0, 0], chest: [crouch * 14, 0, 0], head: [-crouch * 22, 0, 0], feet: [foot(-0.1), foot(0.1)], hands: [hand(-1), hand(1)] });
  }),
  clip('Wave', 2.4, 24, (share) => pose({
    hips: [0.025, hipHeight - 0.02, 0], tilt: [0, 0, 2], chest: [-2, -5, 2 + wave(share, 3) * 1.5], head: [-4, 4, wave(share, 3) * 2],
    hands: [{ at: [-0.36 + wave(share, 3) * 0.13, 0.78, 0.08], elbow: [-1, 0, -0.2] }],
  })),
  clip('Conversation', 7, 42, (share) => {
    const talks = [hold(share, 0.02, 0.1, 0.42, 0.52), hold(share, 0.18, 0.28, 0.6, 0.7)];
    const hand = (x, talk, shift) => ({
      at: mix([x * 0.25, -0.12, 0.05], [x * (0.2 + wave(share, 7, shift) * 0.06), 0.12 + wave(share, 9, shift) * 0.05, 0.3], talk), elbow: [x * 0.8, -0.8, -0.6],
    });
    return pose({
      hips: [wave(share) * 0.025, hipHeight - 0.02, 0], tilt: [0, 0, wave(share) * 2], chest: [2, wave(share, 2) * 5, -wave(share) * 2],
      head: [2 + wave(share, 6) * 4 * (1 - talks[0]) + wave(share, 5) * 2, wave(share, 2, 0.2) * 7, wave(share, 3) * 3], hands: [hand(-1, talks[0], 0), hand(1, talks[1], 0.3)],
    });
  }),
  clip('Kiss', 2.8, 28, (share) => {
    const [toMouth, away] = [hold(share, 0.05, 0.25, 0.8, 0.98), smoothstep(0.42, 0.6, share)];
    return pose({
      hips: [0.02, hipHeight - 0.02, 0], tilt: [0, 0, 2], chest: [4 * away * toMouth, 0, -2], head: [-6 * away * toMouth, 0, 5 * toMouth],
      hands: [{ at: mix([-0.25, -0.12, 0.05], mix([-0.05, 0.48, 0.2], [-0.22, 0.46, 0.46], away), toMouth), elbow: [-1, -0.8, -0.1] }],
    });
  }),
  clip('Texting', 6, 36, (share) => pose({
    hips: [wave(share) * 0.02, hipHeight - 0.02, 0], tilt: [0, 0, wave(share) * 2], chest: [5, 0, -wave(share) * 2], head: [24 + wave(share, 2) * 2, wave(share) * 3, 0], hands: typing(share),
  })),
  clip('ThumbsUp', 2.6, 24, (share) => {
    const up = hold(share, 0.02, 0.2, 0.78, 0.98);
    return pose({
      hips: [0.02, hipHeight - 0.02, 0], chest: [-2 * up, 6 * up, 0], head: [-5 * up + wave(share, 3) * 4 * up, -4 * up, 4 * up],
      hands: [{ at: mix([-0.25, -0.12, 0.05], [-0.2, 0.3 + wave(share, 3) * 0.015, 0.4], up), elbow: [-0.6, -1, -0.2], roll: 0 }],
    });
  }),
  clip('LayingDown', 6, 16, (share) => pose({
    ...lying, chest: [wave(share) * 0.8, 0, 0], head: [8, wave(share) * 5, 0], feet: [straight(-1), drawnUp(1)],
    hands: [{ at: [-0.13, 0.56, -0.08], elbow: [-1, 0.5, 0] }, { at: [0.3, -0.05, 0], elbow: [1, 0, 0.1] }],
  })),
  clip('LayingText', 6, 30, (share) => pose({
    ...lying, head: [16, 0, 0], feet: [drawnUp(-1), { at: [0.02, 0.3, 0.68], pitch: wave(share, 3) * 8 - 30, knee: [0.3, 1, 0.2] }],
    hands: [{ at: [-0.05, 0.4 + wave(share, 10) * 0.004, 0.38], elbow: [-1, -0.4, 0] }, { at: [0.06, 0.4, 0.4], elbow: [1, -0.4, 0] }],
  })),
  clip('SitingIdle', 7, 28, (share) => pose({ ...sitting, tilt: [-6, 0, 0], chest: [3 + wave(share, 2), wave(share) * 4, 0], head: [2, wave(share, 1, 0.15) * 32, 0], hands: onThighs })),
  clip('SitingAndTexting', 6, 36, (share) => pose({
    ...sitting, tilt: [4, 0, 0], chest: [12, 0, 0], head: [22 + wave(share, 2) * 2, wave(share) * 3, 0],
    hands: [{ at: [-0.05, 0.12 + wave(share, 12) * 0.004, 0.29], elbow: [-0.7, -1, -0.2] }, { at: [0.07, 0.13, 0.31], elbow: [0.7, -1, -0.2] }],
  })),
  clip('Death_1', 1.2, 20, (share) => {
    const [knees, down] = [smoothstep(0, 0.45, share), smoothstep(0.3, 1, share) ** 1.5];
    const foot = (x) => ({ at: mix([x * 0.1, ankleHeight, 0], [x * 0.16, 0.1, 0.8], down), isLoose: down > 0, pitch: 25 * down, knee: [x * 0.3, 1, 1 - down] });
    const hand = (x) => ({ at: mix([x * 0.25, -0.12, 0.05], [x * 0.5, 0.3, 0], down), elbow: [x, -0.4, -0.4] });
    return pose({ hips: [0, mix([hipHeight - 0.015 - knees * 0.25], [0.13], down)[0], -0.2 * down], tilt: [-90 * down, 0, 0], chest: [14 * knees * (1 - down), 0, 0], head: [20 * knees * (1 - down), 25 * down, 0], feet: [foot(-1), foot(1)], hands: [hand(-1), hand(1)] });
  }, false),
];
