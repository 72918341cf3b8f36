// The skeleton of a person: its limbs, their rotations, and how a pose or a whole movement is calculated.
//
// A person stands on the ground at the origin and looks along +z; +x is their right side. Lengths are in metres, angles in
// degrees. Everybody has these measures. People of other sizes are scaled as a whole.
import { add, clamp, cross, dot, length, normalize, scale, sub } from '../../lib/vector.mjs';

export const ankleHeight = 0.08;
const thighLength = 0.43;
const shinLength = 0.41;
const upperArmLength = 0.28;
const forearmLength = 0.25;
export const hipHeight = thighLength + shinLength + ankleHeight;

const sides = [{ side: 'Left', x: -1 }, { side: 'Right', x: 1 }];

// Each limb hangs at a joint of its parent. `position` is that of the joint in the parent's frame.
export const limbs = [
  { name: 'Hips', parent: null, position: [0, hipHeight, 0] },
  { name: 'Chest', parent: 'Hips', position: [0, 0.12, 0] },
  { name: 'Head', parent: 'Chest', position: [0, 0.45, 0] },
  ...sides.flatMap(({ side, x }) => [
    { name: `Arm${side}`, parent: 'Chest', position: [x * 0.172, 0.38, 0] },
    { name: `Forearm${side}`, parent: `Arm${side}`, position: [0, -upperArmLength, 0] },
    { name: `Leg${side}`, parent: 'Hips', position: [x * 0.09, 0, 0] },
    { name: `Shin${side}`, parent: `Leg${side}`, position: [0, -thighLength, 0] },
    { name: `Foot${side}`, parent: `Shin${side}`, position: [0, -shinLength, 0] },
  ]),
];
const limbByName = Object.fromEntries(limbs.map((limb) => [limb.name, limb]));

// Returns the path of a limb's object below the person's object, such as "Hips/Chest/Head".
export function limbPathOf(limbName) {
  const { parent } = limbByName[limbName];
  return parent ? `${limbPathOf(parent)}/${limbName}` : limbName;
}

// ---- rotations: quaternions [x, y, z, w], as in engine/math/Quaternion.h ----

function rotationAroundAxis(axis, degrees) {
  const halfAngle = (degrees * Math.PI) / 360;
  return [...scale(axis, Math.sin(halfAngle)), Math.cos(halfAngle)];
}

// Returns the rotation that turns by `b` first and by `a` afterwards.
const multiplyRotations = ([ax, ay, az, aw], [bx, by, bz, bw]) => [
  aw * bx + ax * bw + ay * bz - az * by,
  aw * by + ay * bw + az * bx - ax * bz,
  aw * bz + az * bw + ax * by - ay * bx,
  aw * bw - ax * bx - ay * by - az * bz,
];
const inverseRotation = ([x, y, z, w]) => [-x, -y, -z, w];
function rotatePoint(rotation, point) {
  const [x, y, z] = multiplyRotations(multiplyRotations(rotation, [...point, 0]), inverseRotation(rotation));
  return [x, y, z];
}

function rotationFromEuler([pitch, yaw, roll]) {
  const yawAndPitch = multiplyRotations(rotationAroundAxis([0, 1, 0], yaw), rotationAroundAxis([1, 0, 0], pitch));
  return multiplyRotations(yawAndPitch, rotationAroundAxis([0, 0, 1], roll));
}

// Returns the rotation that turns the axes x, y and z into these three, which are perpendicular and of length 1.
function rotationFromAxes(x, y, z) {
  const trace = x[0] + y[1] + z[2];
  if (trace > 0) {
    const fourW = Math.sqrt(trace + 1) * 2;
    return [(y[2] - z[1]) / fourW, (z[0] - x[2]) / fourW, (x[1] - y[0]) / fourW, fourW / 4];
  }
  // With a small or negative trace, the formula above would divide by almost 0. Start from the largest element instead.
  const axes = [x, y, z];
  const i = indexOfLargest([x[0], y[1], z[2]]);
  const j = (i + 1) % 3;
  const k = (i + 2) % 3;
  const fourTimesLargest = Math.sqrt(1 + axes[i][i] - axes[j][j] - axes[k][k]) * 2;
  const result = [0, 0, 0, (axes[j][k] - axes[k][j]) / fourTimesLargest];
  result[i] = fourTimesLargest / 4;
  result[j] = (axes[j][i] + axes[i][j]) / fourTimesLargest;
  result[k] = (axes[k][i] + axes[i][k]) / fourTimesLargest;
  return result;
}

function indexOfLargest([first, second, third]) {
  if (first > second && first > third) return 0;
  return second > third ? 1 : 2;
}

// ---- poses ----

// Returns the direction at a right angle to `axis` that is closest to `direction`. `axis` has a length of 1.
function directionAcross(axis, direction) {
  const partAlongAxis = scale(axis, dot(direction, axis));
  return normalize(sub(direction, partAlongAxis));
}

// Calculates how an arm or a leg must bend so that its end (wrist or ankle) reaches `target`. `target` is relative to the
// shoulder or the hip joint; `bendTowards` is the direction in which the elbow or the knee points.
// Returns the rotation of the upper limb, and the angle by which the lower one is bent against it.
function bendLimbTowards(target, { bendTowards, upperLength, lowerLength, isLeg }) {
  const shortest = Math.abs(upperLength - lowerLength) + 0.01; // metres that the limb can reach
  const longest = upperLength + lowerLength - 0.002;
  const distance = clamp(length(target), shortest, longest);
  const direction = normalize(target);

  // The joint in the middle lies off the straight line to the target, by the law of cosines.
  const outwards = directionAcross(direction, bendTowards);
  const cosine = (upperLength * upperLength + distance * distance - lowerLength * lowerLength) / (2 * upperLength * distance);
  const upperDirection = add(scale(direction, cosine), scale(outwards, Math.sqrt(1 - cosine * cosine)));
  const lowerDirection = normalize(sub(scale(direction, distance), scale(upperDirection, upperLength)));

  // Limbs hang down along -y in their own frame. Knees bend backwards, elbows forwards.
  const up = scale(upperDirection, -1);
  const bendSide = directionAcross(upperDirection, lowerDirection);
  const forward = scale(bendSide, isLeg ? -1 : 1);
  const bendCosine = clamp(dot(lowerDirection, upperDirection), -1, 1);
  const bend = (Math.acos(bendCosine) * 180) / Math.PI;
  return { upperRotation: rotationFromAxes(cross(up, forward), up, forward), bend: isLeg ? bend : -bend };
}

// Returns the rotation of each limb (`turn`), and the position of the hips (`at`), for a person who stands, sits or lies.
//   hips: position of the hips
//   tilt, chest, head: [pitch, yaw, roll] of hips, chest and head
//   feet: [left, right], each with optional fields
//     at: position of the ankle      knee: direction in which the knee points
//     pitch, yaw: of the sole against the ground; with `isLoose`, pitch is against the shin and yaw is ignored
//   hands: [left, right], each with optional fields
//     at: position of the wrist in the frame of the chest; with `isFree`, in the frame of the person
//     elbow: direction in which the elbow points, in the frame of the chest      roll: of the forearm
// Feet without `at` stand side by side, hands without `at` hang down.
export function calculatePose({ hips = [0, hipHeight - 0.015, 0], tilt = [0, 0, 0], chest = [0, 0, 0], head = [0, 0, 0], feet = [], hands = [] }) {
  const hipsRotation = rotationFromEuler(tilt);
  const chestRotation = rotationFromEuler(chest);
  const result = { Hips: { at: hips, turn: hipsRotation }, Chest: { turn: chestRotation }, Head: { turn: rotationFromEuler(head) } };
  const chestInPerson = {
    position: add(hips, rotatePoint(hipsRotation, limbByName.Chest.position)),
    rotation: multiplyRotations(hipsRotation, chestRotation),
  };
  sides.forEach((bodySide, i) => {
    Object.assign(result, legPose(bodySide, feet[i] ?? {}, hips, hipsRotation));
    Object.assign(result, armPose(bodySide, hands[i] ?? {}, chestInPerson));
  });
  return result;
}

function legPose({ side, x }, foot, hips, hipsRotation) {
  const ankle = foot.at ?? [x * 0.1, ankleHeight, 0];
  const kneeDirection = foot.knee ?? rotatePoint(hipsRotation, [x * 0.1, 0, 1]);

  // The leg is bent in the frame of the hips.
  const personToHips = inverseRotation(hipsRotation);
  const ankleFromHips = rotatePoint(personToHips, sub(ankle, hips));
  const hipJoint = limbByName[`Leg${side}`].position;
  const { upperRotation, bend } = bendLimbTowards(sub(ankleFromHips, hipJoint), {
    bendTowards: rotatePoint(personToHips, kneeDirection), upperLength: thighLength, lowerLength: shinLength, isLeg: true,
  });
  const shinRotation = rotationAroundAxis([1, 0, 0], bend);
  const shinInPerson = multiplyRotations(multiplyRotations(hipsRotation, upperRotation), shinRotation);
  const footRotation = footRotationAgainstShin(foot, x, shinInPerson);
  return { [`Leg${side}`]: { turn: upperRotation }, [`Shin${side}`]: { turn: shinRotation }, [`Foot${side}`]: { turn: footRotation } };
}

function footRotationAgainstShin({ pitch = 0, yaw, isLoose }, x, shinInPerson) {
  if (isLoose) return rotationFromEuler([pitch, 0, 0]);
  const soleInPerson = rotationFromEuler([pitch, yaw ?? x * 6, 0]); // toes point slightly outwards
  return multiplyRotations(inverseRotation(shinInPerson), soleInPerson);
}

function armPose({ side, x }, hand, chestInPerson) {
  const target = hand.at ?? [x * 0.232, -0.13, 0.05];
  const wrist = hand.isFree ? rotatePoint(inverseRotation(chestInPerson.rotation), sub(target, chestInPerson.position)) : target;
  const shoulderJoint = limbByName[`Arm${side}`].position;
  const { upperRotation, bend } = bendLimbTowards(sub(wrist, shoulderJoint), {
    bendTowards: hand.elbow ?? [x * 0.5, -0.3, -1], upperLength: upperArmLength, lowerLength: forearmLength, isLeg: false,
  });
  const forearmRotation = multiplyRotations(rotationAroundAxis([1, 0, 0], bend), rotationAroundAxis([0, 1, 0], hand.roll ?? 0));
  return { [`Arm${side}`]: { turn: upperRotation }, [`Forearm${side}`]: { turn: forearmRotation } };
}

// ---- movements ----

// Returns a movement as AnimationClips.h reads it, with `keyCount` poses at equal intervals. `poseAt(share)` returns the
// pose after that share of the movement, from 0 to 1. In a loop, the pose at 1 is the same as at 0 and is left out.
export function makeMovement(name, { seconds, keyCount, isLoop = true }, poseAt) {
  const intervalCount = isLoop ? keyCount : keyCount - 1;
  const poses = Array.from({ length: keyCount }, (_, i) => poseAt(i / intervalCount));
  const parts = limbs.map((limb) => {
    const rotations = poses.map((limbPoses) => limbPoses[limb.name].turn);
    const part = { path: limbPathOf(limb.name), rotations: compactKeys(rotations) };
    if (limb.name === 'Hips') part.positions = compactKeys(poses.map(({ Hips }) => Hips.at)); // only the hips change their position
    return part;
  });
  return { name, length: seconds, isLoop, parts };
}

// Returns the keys, rounded to four digits. If all are the same, only the first one is left.
function compactKeys(keys) {
  const roundedKeys = keys.map((key) => key.map((value) => Math.round(value * 10000) / 10000));
  const areAllTheSame = roundedKeys.every((key) => key.join() === roundedKeys[0].join());
  return areAllTheSame ? [roundedKeys[0]] : roundedKeys;
}
