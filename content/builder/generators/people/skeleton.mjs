import { add, cross, dot, length, normalize, scale, sub } from '../../lib/vector.mjs';

// A person's limbs, standing with the arms down: [name, parent, place in the parent's frame], metres, looking ahead.
// People of other sizes are this one, scaled.
export const ankleHeight = 0.08;
export const [thigh, shin, upperArm, forearm] = [0.43, 0.41, 0.28, 0.25];
export const hipHeight = thigh + shin + ankleHeight;
const sides = [['Left', -1], ['Right', 1]];
export const limbs = [
  ['Hips', '', [0, hipHeight, 0]], ['Chest', 'Hips', [0, 0.12, 0]], ['Head', 'Chest', [0, 0.45, 0]],
  ...sides.flatMap(([side, x]) => [
    [`Arm${side}`, 'Chest', [x * 0.172, 0.38, 0]], [`Forearm${side}`, `Arm${side}`, [0, -upperArm, 0]],
    [`Leg${side}`, 'Hips', [x * 0.09, 0, 0]], [`Shin${side}`, `Leg${side}`, [0, -thigh, 0]], [`Foot${side}`, `Shin${side}`, [0, -shin, 0]],
  ]),
];
const placeOf = Object.fromEntries(limbs.map(([name, , place]) => [name, place]));
export const pathOf = (name) => {
  const [, parent] = limbs.find(([limb]) => limb === name);
  return parent ? `${pathOf(parent)}/${name}` : name;
};

// ---- rotations [x, y, z, w], as in engine/math/Quaternion.h ----

const about = (axis, degrees) => [...scale(axis, Math.sin((degrees * Math.PI) / 360)), Math.cos((degrees * Math.PI) / 360)];
const times = ([ax, ay, az, aw], [bx, by, bz, bw]) => [
  aw * bx + ax * bw + ay * bz - az * by, aw * by + ay * bw + az * bx - ax * bz, aw * bz + az * bw + ax * by - ay * bx, aw * bw - ax * bx - ay * by - az * bz];
const inverse = ([x, y, z, w]) => [-x, -y, -z, w];
const turn = (rotation, point) => times(times(rotation, [...point, 0]), inverse(rotation)).slice(0, 3);
export const euler = ([x, y, z]) => times(times(about([0, 1, 0], y), about([1, 0, 0], x)), about([0, 0, 1], z));
const facing = (x, y, z) => { // whose axes are these
  const trace = x[0] + y[1] + z[2];
  if (trace > 0) {
    const s = Math.sqrt(trace + 1) * 2;
    return [(y[2] - z[1]) / s, (z[0] - x[2]) / s, (x[1] - y[0]) / s, s / 4];
  }
  const i = x[0] > y[1] && x[0] > z[2] ? 0 : y[1] > z[2] ? 1 : 2;
  const [j, k] = [(i + 1) % 3, (i + 2) % 3];
  const axes = [x, y, z];
  const s = Math.sqrt(1 + axes[i][i] - axes[j][j] - axes[k][k]) * 2;
  const result = [0, 0, 0, (axes[j][k] - axes[k][j]) / s];
  result[i] = s / 4;
  result[j] = (axes[j][i] + axes[i][j]) / s;
  result[k] = (axes[k][i] + axes[i][k]) / s;
  return result;
};

// Two bones from a joint to a place: the first one's rotation, and by how many degrees the second is bent against it.
// `towards`: where elbow or knee points. `isBack`: it bends backwards, as knees do.
function reach(place, towards, [first, second], isBack) {
  const far = Math.min(Math.max(length(place), Math.abs(first - second) + 0.01), first + second - 0.002);
  const way = normalize(place);
  const out = normalize(sub(towards, scale(way, dot(towards, way))));
  const cosine = (first * first + far * far - second * second) / (2 * first * far);
  const bone = add(scale(way, cosine), scale(out, Math.sqrt(1 - cosine * cosine)));
  const up = scale(bone, -1);
  const rest = normalize(sub(scale(way, far), scale(bone, first)));
  const ahead = scale(normalize(sub(rest, scale(bone, dot(rest, bone)))), isBack ? -1 : 1);
  const bend = (Math.acos(Math.min(1, Math.max(-1, dot(rest, bone)))) * 180) / Math.PI;
  return [facing(cross(up, ahead), up, ahead), isBack ? bend : -bend];
}

// How a person stands, sits or lies: the turn of each limb, and the place of the hips.
//   hips: where they are; tilt, chest, head: degrees
//   feet, hands: [left, right], each { at: [x, y, z], pitch (of a foot), elbow: where it points }. The person's own frame for feet;
//   that of the chest for hands, or the person's too with isFree
const hanging = { at: [0.232, -0.13, 0.05] };
const standing = { at: [0.1, ankleHeight, 0] };
export function pose({ hips = [0, hipHeight - 0.015, 0], tilt = [0, 0, 0], chest = [0, 0, 0], head = [0, 0, 0], feet = [], hands = [] }) {
  const result = { Hips: { at: hips, turn: euler(tilt) }, Chest: { turn: euler(chest) }, Head: { turn: euler(head) } };
  const hipTurn = result.Hips.turn;
  const chestAt = add(hips, turn(hipTurn, placeOf.Chest)), chestTurn = times(hipTurn, result.Chest.turn);
  sides.forEach(([side, x], i) => {
    const foot = { ...standing, ...feet[i] }, hand = { ...hanging, ...hands[i] };
    const ankle = foot.at === standing.at ? [x * foot.at[0], foot.at[1], foot.at[2]] : foot.at;
    const knee = turn(inverse(hipTurn), foot.knee ?? turn(hipTurn, [x * 0.1, 0, 1]));
    const [leg, kneeBend] = reach(sub(turn(inverse(hipTurn), sub(ankle, hips)), placeOf[`Leg${side}`]), knee, [thigh, shin], true);
    const lower = about([1, 0, 0], kneeBend);
    result[`Leg${side}`] = { turn: leg };
    result[`Shin${side}`] = { turn: lower };
    result[`Foot${side}`] = { turn: foot.isLoose ? euler([foot.pitch ?? 0, 0, 0]) : times(inverse(times(times(hipTurn, leg), lower)), euler([foot.pitch ?? 0, foot.yaw ?? x * 6, 0])) };

    let wrist = hand.at === hanging.at ? [x * hand.at[0], hand.at[1], hand.at[2]] : hand.at;
    if (hand.isFree) wrist = turn(inverse(chestTurn), sub(wrist, chestAt));
    const [arm, elbowBend] = reach(sub(wrist, placeOf[`Arm${side}`]), hand.elbow ?? [x * 0.5, -0.3, -1], [upperArm, forearm], false);
    result[`Arm${side}`] = { turn: arm };
    result[`Forearm${side}`] = { turn: times(about([1, 0, 0], elbowBend), about([0, 1, 0], hand.roll ?? 0)) };
  });
  return result;
}

// The clip that AnimationClips.h reads: `at(share)` gives the pose after that share of its length.
export function clip(name, seconds, keys, at, isLoop = true) {
  const poses = Array.from({ length: keys }, (_, i) => at(i / (isLoop ? keys : keys - 1)));
  const round = (values) => values.map((value) => Math.round(value * 10000) / 10000);
  const shortened = (values) => (values.every((value) => value.join() === values[0].join()) ? values.slice(0, 1) : values);
  return {
    name, length: seconds, isLoop,
    parts: limbs.map(([limb]) => ({
      path: pathOf(limb), rotations: shortened(poses.map((one) => round(one[limb].turn))),
      ...(limb === 'Hips' && { positions: shortened(poses.map((one) => round(one[limb].at))) }),
    })),
  };
}
