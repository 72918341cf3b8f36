// Defines how people move: walking, waving, sitting and so on. The list at the end has the order of AnimationStats in the game.
//
// Each function returns the pose of a person at one moment of a movement. `share` is the part of the movement that is over, from 0 to 1.
// skeleton.mjs explains the fields of a pose. Positions are in metres, angles in degrees. Positive pitch bends forwards, positive yaw
// turns to the right, and positive roll leans to the left.
import { mix, mixNumber, smoothstep } from '../../lib/vector.mjs';
import { ankleHeight, calculatePose, hipHeight, makeMovement } from './skeleton.mjs';

// ---- Rhythm ----

// Swings between -1 and 1, `times` times during the movement. `shift` lets it begin later in the swing: 0.5 is half a swing.
const swingAt = (share, times = 1, shift = 0) => Math.sin((share * times + shift) * Math.PI * 2);

// Goes from 0 to 1 between `start` and `reached`, stays there, and goes back to 0 between `released` and `end`.
const riseAndFall = (share, [start, reached, released, end]) => smoothstep(start, reached, share) * (1 - smoothstep(released, end, share));

// ---- Common parts of poses ----

const relaxedHipHeight = hipHeight - 0.02;
const hangingHandPosition = (side) => [side * 0.25, -0.12, 0.05]; // `side` is -1 for the left and 1 for the right
const handOnPhone = { at: [0.07, 0.2, 0.3], elbow: [0.7, -1, -0.2] };

// ---- Walking and running ----

// Returns a movement in which each foot makes one step. The feet don't slide on the ground if the person moves at `speed` (m/s).
//   groundShare    share of the time that a foot is on the ground
//   stepAhead      distance from the hips to the foot when it touches the ground
//   footLift       how high a foot is lifted
//   hipsLower      how much lower the hips are than in an upright person; they also move up and down by `hipsBob`
//   lean           how far the body leans forwards
//   armSwing       how far the hands swing forwards and backwards; they are `handsHigher` than hanging hands
function makeGaitMovement(name, seconds, { speed, groundShare, stepAhead, footLift, hipsLower, hipsBob, lean, armSwing, handsHigher }) {
  const stride = { strideLength: speed * seconds, groundShare, stepAhead, footLift };
  const handAt = (share, side) => {
    const forward = Math.cos(share * Math.PI * 2); // 1 when the hand is in front, -1 when it is behind
    const inFront = Math.max(0, forward);
    const x = side * (0.25 - inFront * 0.05); // in front, hands are closer to the middle
    const y = -0.11 + handsHigher + inFront * 0.09 + Math.abs(forward) * 0.02; // and higher
    const z = 0.06 + armSwing * forward;
    return { at: [x, y, z], elbow: [side * 0.35, -0.2, -1] };
  };
  return makeMovement(name, { seconds, keyCount: 20 }, (share) => {
    const turn = Math.cos(share * Math.PI * 2); // hips and chest turn in opposite directions
    const roll = swingAt(share, 1, 0.1) * 2.5;
    const hipsSideways = Math.sin(share * Math.PI * 2 + 0.9) * 0.018;
    const hipsUp = -Math.cos((share - 0.04) * Math.PI * 4) * hipsBob; // twice in each movement: once for each foot
    return calculatePose({
      hips: [hipsSideways, hipHeight - hipsLower + hipsUp, 0],
      tilt: [lean * 0.4, -turn * 7, -roll],
      chest: [lean * 0.6, turn * 13, roll],
      head: [-lean * 0.6, -turn * 6, 0],
      feet: [footDuringStride(share + 0.5, -0.075, stride), footDuringStride(share, 0.075, stride)],
      hands: [handAt(share, -1), handAt(share + 0.5, 1)], // each hand swings with the foot of the other side
    });
  });
}

// Returns a foot during a stride. At 0 it touches the ground, at `groundShare` it leaves the ground. `x` is its distance from the middle.
function footDuringStride(share, x, stride) {
  const { groundShare } = stride;
  const phase = share % 1;
  if (phase < groundShare) return footOnGround(phase / groundShare, x, stride);
  return footInAir((phase - groundShare) / (1 - groundShare), x, stride);
}

// Returns a foot on the ground. It moves backwards below the body. `part` is 0 when the heel comes down, and 1 when the toes leave the ground.
function footOnGround(part, x, { strideLength, groundShare, stepAhead }) {
  const heel = -0.05; // metres ahead of the ankle
  const ball = 0.14;
  const pitch = pitchOnGround(part);
  const pivot = pitch < 0 ? heel : ball; // the point of the sole that stays on the ground
  const angle = (pitch * Math.PI) / 180;
  // The ankle moves on an arc around the pivot.
  const ankleUp = ankleHeight * Math.cos(angle) + pivot * Math.sin(angle);
  const ankleForward = pivot - pivot * Math.cos(angle) + ankleHeight * Math.sin(angle);
  const soleZ = stepAhead - strideLength * groundShare * part; // as seen from the body, which moves forwards
  return { at: [x, ankleUp, soleZ + ankleForward], pitch };
}

// The toes come down after the heel, then the sole is flat, and in the end the heel rises.
function pitchOnGround(part) {
  if (part < 0.15) return -18 * (1 - part / 0.15);
  if (part > 0.55) return 48 * ((part - 0.55) / 0.45) ** 1.4;
  return 0;
}

// Returns a foot that swings forwards. `part` is 0 when it leaves the ground, and 1 when it touches the ground again.
function footInAir(part, x, stride) {
  const start = footOnGround(1, x, stride);
  const end = footOnGround(0, x, stride);
  const [, y, z] = mix(start.at, end.at, smoothstep(-0.1, 1.05, part));
  const lift = Math.sin(part * Math.PI);
  return {
    at: [x, y + lift * stride.footLift, z],
    pitch: start.pitch + (end.pitch - start.pitch) * smoothstep(0, 0.8, part) + lift * 8,
  };
}

// ---- Standing ----

// Shifts the weight from one leg to the other and looks around.
function idlePose(share) {
  const sway = swingAt(share);
  return calculatePose({
    hips: [sway * 0.035, relaxedHipHeight - Math.abs(sway) * 0.008, 0],
    tilt: [0, 0, sway * 3],
    chest: [1 + swingAt(share, 3) * 0.8, swingAt(share, 1, 0.1) * 6, -sway * 3],
    head: [3 + swingAt(share, 2) * 3, swingAt(share, 1, 0.2) * 26, 0],
  });
}

function jumpPose(share) {
  const crouchBefore = riseAndFall(share, [0.05, 0.27, 0.28, 0.38]);
  const crouchAfter = riseAndFall(share, [0.58, 0.7, 0.72, 0.95]) * 0.8;
  const crouch = crouchBefore + crouchAfter;
  const highestPoint = 0.475; // share of the movement
  const halfFlight = 0.125;
  const height = Math.max(0, 1 - ((share - highestPoint) / halfFlight) ** 2); // 0 on the ground, 1 at the highest point
  const armsUp = riseAndFall(share, [0.24, 0.42, 0.6, 0.85]);
  const foot = (side) => ({ at: [side * 0.1, ankleHeight + height * 0.36, -height * 0.05], pitch: height * 35 });
  const hand = (side) => ({
    at: mix([side * 0.25, -0.1, 0.02 - crouch * 0.25], [side * 0.34, 0.78, 0.1], armsUp),
    elbow: [side, -0.3, -0.6],
  });
  return calculatePose({
    hips: [0, hipHeight - 0.015 - crouch * 0.2 + height * 0.42, -crouch * 0.06],
    tilt: [crouch * 18, 0, 0],
    chest: [crouch * 14, 0, 0],
    head: [-crouch * 22, 0, 0],
    feet: [foot(-1), foot(1)],
    hands: [hand(-1), hand(1)],
  });
}

// Waves with the left hand above the head.
function wavingPose(share) {
  const swing = swingAt(share, 3);
  return calculatePose({
    hips: [0.025, relaxedHipHeight, 0],
    tilt: [0, 0, 2],
    chest: [-2, -5, 2 + swing * 1.5],
    head: [-4, 4, swing * 2],
    hands: [{ at: [-0.36 + swing * 0.13, 0.78, 0.08], elbow: [-1, 0, -0.2] }],
  });
}

// Talks with gestures, first of the left hand and then also of the right one. Nods while listening.
function conversationPose(share) {
  const sway = swingAt(share);
  const leftGesture = riseAndFall(share, [0.02, 0.1, 0.42, 0.52]);
  const rightGesture = riseAndFall(share, [0.18, 0.28, 0.6, 0.7]);
  const hand = (side, gesture, shift) => {
    const raisedHand = [side * (0.2 + swingAt(share, 7, shift) * 0.06), 0.12 + swingAt(share, 9, shift) * 0.05, 0.3];
    return { at: mix(hangingHandPosition(side), raisedHand, gesture), elbow: [side * 0.8, -0.8, -0.6] };
  };
  const nod = swingAt(share, 6) * 4 * (1 - leftGesture);
  return calculatePose({
    hips: [sway * 0.025, relaxedHipHeight, 0],
    tilt: [0, 0, sway * 2],
    chest: [2, swingAt(share, 2) * 5, -sway * 2],
    head: [2 + nod + swingAt(share, 5) * 2, swingAt(share, 2, 0.2) * 7, swingAt(share, 3) * 3],
    hands: [hand(-1, leftGesture, 0), hand(1, rightGesture, 0.3)],
  });
}

// Blows a kiss with the left hand.
function kissingPose(share) {
  const handRaised = riseAndFall(share, [0.05, 0.25, 0.8, 0.98]);
  const blown = smoothstep(0.42, 0.6, share); // the hand moves from the mouth towards the other person
  const atMouth = [-0.05, 0.48, 0.2];
  const stretchedOut = [-0.22, 0.46, 0.46];
  return calculatePose({
    hips: [0.02, relaxedHipHeight, 0],
    tilt: [0, 0, 2],
    chest: [4 * blown * handRaised, 0, -2],
    head: [-6 * blown * handRaised, 0, 5 * handRaised],
    hands: [{ at: mix(hangingHandPosition(-1), mix(atMouth, stretchedOut, blown), handRaised), elbow: [-1, -0.8, -0.1] }],
  });
}

// Holds a phone in the right hand and types with the left one.
function textingPose(share) {
  const sway = swingAt(share);
  return calculatePose({
    hips: [sway * 0.02, relaxedHipHeight, 0],
    tilt: [0, 0, sway * 2],
    chest: [5, 0, -sway * 2],
    head: [24 + swingAt(share, 2) * 2, sway * 3, 0],
    hands: [{ at: [-0.05, 0.19 + swingAt(share, 12) * 0.004, 0.28], elbow: [-0.7, -1, -0.2] }, handOnPhone],
  });
}

function thumbsUpPose(share) {
  const raised = riseAndFall(share, [0.02, 0.2, 0.78, 0.98]);
  return calculatePose({
    hips: [0.02, relaxedHipHeight, 0],
    chest: [-2 * raised, 6 * raised, 0],
    head: [-5 * raised + swingAt(share, 3) * 4 * raised, -4 * raised, 4 * raised],
    hands: [{ at: mix(hangingHandPosition(-1), [-0.2, 0.3 + swingAt(share, 3) * 0.015, 0.4], raised), elbow: [-0.6, -1, -0.2], roll: 0 }],
  });
}

// ---- Lying on the back, with the feet ahead ----

const lying = { hips: [0, 0.13, 0.05], tilt: [-90, 0, 0] };
const straightLegPose = (side) => ({ at: [side * 0.13, 0.1, 0.87], isLoose: true, pitch: 25, knee: [side * 0.2, 1, 0] });
const drawnUpLegPose = (side) => ({ at: [side * 0.13, 0.08, 0.6], pitch: 0, knee: [side * 0.1, 1, 0.2] });

// Has one hand under the head and looks around.
function layingDownPose(share) {
  const sway = swingAt(share);
  return calculatePose({
    ...lying,
    chest: [sway * 0.8, 0, 0],
    head: [8, sway * 5, 0],
    feet: [straightLegPose(-1), drawnUpLegPose(1)],
    hands: [{ at: [-0.13, 0.56, -0.08], elbow: [-1, 0.5, 0] }, { at: [0.3, -0.05, 0], elbow: [1, 0, 0.1] }],
  });
}

// Types on a phone above the chest. The right leg is crossed over the left one.
function layingTextPose(share) {
  const crossedLeg = { at: [0.02, 0.3, 0.68], pitch: swingAt(share, 3) * 8 - 30, knee: [0.3, 1, 0.2] };
  return calculatePose({
    ...lying,
    head: [16, 0, 0],
    feet: [drawnUpLegPose(-1), crossedLeg],
    hands: [{ at: [-0.05, 0.4 + swingAt(share, 10) * 0.004, 0.38], elbow: [-1, -0.4, 0] }, { at: [0.06, 0.4, 0.4], elbow: [1, -0.4, 0] }],
  });
}

// ---- Sitting on a bench ----

const sitting = {
  hips: [0, 0.57, -0.02],
  feet: [{ at: [-0.12, ankleHeight, 0.42], knee: [-0.1, 1, 1] }, { at: [0.12, ankleHeight, 0.39], knee: [0.1, 1, 1] }],
};
const handOnThighPose = (side) => ({ at: [side * 0.14, 0.62, 0.3], isFree: true, elbow: [side, -0.2, -0.6] });

function sittingIdlePose(share) {
  return calculatePose({
    ...sitting,
    tilt: [-6, 0, 0],
    chest: [3 + swingAt(share, 2), swingAt(share) * 4, 0],
    head: [2, swingAt(share, 1, 0.15) * 32, 0],
    hands: [handOnThighPose(-1), handOnThighPose(1)],
  });
}

function sittingAndTextingPose(share) {
  return calculatePose({
    ...sitting,
    tilt: [4, 0, 0],
    chest: [12, 0, 0],
    head: [22 + swingAt(share, 2) * 2, swingAt(share) * 3, 0],
    hands: [{ at: [-0.05, 0.12 + swingAt(share, 12) * 0.004, 0.29], elbow: [-0.7, -1, -0.2] }, { at: [0.07, 0.13, 0.31], elbow: [0.7, -1, -0.2] }],
  });
}

// ---- Falling ----

// The knees give way, then the person falls on the back. Plays only once.
function dyingPose(share) {
  const kneesBent = smoothstep(0, 0.45, share);
  const onBack = smoothstep(0.3, 1, share) ** 1.5;
  const bend = kneesBent * (1 - onBack); // of the upper body
  const foot = (side) => ({
    at: mix([side * 0.1, ankleHeight, 0], [side * 0.16, 0.1, 0.8], onBack),
    isLoose: onBack > 0,
    pitch: 25 * onBack,
    knee: [side * 0.3, 1, 1 - onBack],
  });
  const hand = (side) => ({ at: mix(hangingHandPosition(side), [side * 0.5, 0.3, 0], onBack), elbow: [side, -0.4, -0.4] });
  return calculatePose({
    hips: [0, mixNumber(hipHeight - 0.015 - kneesBent * 0.25, 0.13, onBack), -0.2 * onBack],
    tilt: [-90 * onBack, 0, 0],
    chest: [14 * bend, 0, 0],
    head: [20 * bend, 25 * onBack, 0],
    feet: [foot(-1), foot(1)],
    hands: [hand(-1), hand(1)],
  });
}

// ---- All movements ----

// `keyCount` is the number of poses that are stored.
export const movements = [
  makeGaitMovement('Walk', 0.84, {
    speed: 2, groundShare: 0.6, stepAhead: 0.37, footLift: 0.05, hipsLower: 0.035, hipsBob: 0.018, lean: 5, armSwing: 0.24, handsHigher: 0.02,
  }),
  makeGaitMovement('Run', 0.64, {
    speed: 4.4, groundShare: 0.34, stepAhead: 0.34, footLift: 0.24, hipsLower: 0.06, hipsBob: 0.035, lean: 14, armSwing: 0.26, handsHigher: 0.2,
  }),
  makeMovement('Idle', { seconds: 8, keyCount: 32 }, idlePose),
  makeMovement('Jump', { seconds: 1.7, keyCount: 28 }, jumpPose),
  makeMovement('Wave', { seconds: 2.4, keyCount: 24 }, wavingPose),
  makeMovement('Conversation', { seconds: 7, keyCount: 42 }, conversationPose),
  makeMovement('Kiss', { seconds: 2.8, keyCount: 28 }, kissingPose),
  makeMovement('Texting', { seconds: 6, keyCount: 36 }, textingPose),
  makeMovement('ThumbsUp', { seconds: 2.6, keyCount: 24 }, thumbsUpPose),
  makeMovement('LayingDown', { seconds: 6, keyCount: 16 }, layingDownPose),
  makeMovement('LayingText', { seconds: 6, keyCount: 30 }, layingTextPose),
  makeMovement('SitingIdle', { seconds: 7, keyCount: 28 }, sittingIdlePose),
  makeMovement('SitingAndTexting', { seconds: 6, keyCount: 36 }, sittingAndTextingPose),
  makeMovement('Death_1', { seconds: 1.2, keyCount: 20, isLoop: false }, dyingPose),
];
