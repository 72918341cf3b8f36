// Makes what is fixed to the outside of a car, such as mirrors and exhausts.
//
// "fittings" in the car's JSON file:
//   mirror      position [x, y, z] of the right mirror's foot
//   exhausts    exhaust pipes on the right, each [x, y, radius, z, width / height]
//   plate       number plate at the rear: [y, z, lean]. Its upper edge is at z + lean, and its lower edge at z - lean.
//   wipers      false for a car without wipers; `cowl` is their height
//   splitter    blade below the nose: [y, how far it sticks out, thickness]
//   blocks      boxes with soft edges, such as sills: { at, size, slot, colour, round, pitch, taper }, see cushion() in details.mjs.
//               Each is also added on the left side, except those with `middle`.
import { Mesh } from '../../lib/mesh.mjs';
import { lineOf } from './body/surface.mjs';
import { cushion, tube } from './details.mjs';
import { white } from './palette.mjs';
import { smooth } from './smoothing.mjs';

// Returns two meshes: `half` is the right half of what is symmetrical, and `whole` has the rest.
export function fittingsOf(car, { isNear }) {
  const { mirror, exhausts = [], plate, wipers = true, cowl, splitter, blocks = [] } = car.fittings;
  const half = new Mesh();
  const whole = new Mesh();
  if (mirror) half.append(mirrorOf(mirror, isNear));
  for (const exhaust of exhausts) half.append(exhaustOf(exhaust, car, isNear));
  if (plate) whole.append(plateOf(plate));
  if (wipers && isNear) whole.append(wipersOf(car, cowl));
  if (splitter) whole.append(splitterOf(splitter, car));
  for (const block of blocks) (block.middle ? whole : half).append(blockOf(block));
  return { half, whole };
}

function mirrorOf([x, y, z], isNear) {
  const housing = cushion('paint', white, [x + 0.11, y + 0.02, z], [0.19, 0.115, 0.12], { round: 0.035, taper: 0.94 });
  if (!isNear) return housing;
  return housing.append(
    cushion('chrome', white, [x + 0.112, y + 0.02, z - 0.056], [0.155, 0.085, 0.014], { round: 0.006 }), // glass
    tube('dark', white, [[x - 0.1, y - 0.07, z + 0.03], [x + 0.05, y - 0.02, z + 0.01]], 0.016, 5)); // arm
}

function exhaustOf([x, y, radius, z, widthFactor = 1], { halfLength }, isNear) {
  const endZ = z ?? -halfLength + 0.08;
  const sides = isNear ? 14 : 7;
  // Returns a profile turned about the z axis. The profile is a list of [distance behind the end of the pipe, radius].
  const turned = (slot, colour, profile) => {
    const alongX = new Mesh().addLatheShape(slot, colour, profile, sides);
    const alongZ = alongX.transformed(([px, py, pz]) => [-pz, py, px]);
    return smooth(alongZ, 60);
  };
  const pipe = turned('chrome', [0.6, 0.6, 0.62], [[-0.14, radius * 0.94], [0, radius], [0.004, radius * 0.95], [0, radius * 0.88]]);
  const sootyInside = turned('dark', [0.5, 0.5, 0.5], [[0, radius * 0.88], [-0.1, radius * 0.82]]);
  const turnedToRear = ([px, py, pz]) => [x - px * widthFactor, y + py, endZ - pz];

  const closedEnd = Array.from({ length: 10 }, (_, i) => {
    const angle = (i / 10) * Math.PI * 2;
    return [x + Math.cos(angle) * radius * 0.85 * widthFactor, y + Math.sin(angle) * radius * 0.85, endZ + 0.08];
  });
  return pipe.append(sootyInside).transformed(turnedToRear).addFace('dark', [0.15, 0.15, 0.15], ...closedEnd.reverse());
}

function plateOf([y, z, lean = 0]) {
  const lowerEdge = { y: y - 0.057, z: z - lean };
  const upperEdge = { y: y + 0.057, z: z + lean };
  const halfWidth = 0.26;
  return new Mesh().addTexturedFace('plate', [0, 0, 1, 1],
    [-halfWidth, lowerEdge.y, lowerEdge.z], [-halfWidth, upperEdge.y, upperEdge.z],
    [halfWidth, upperEdge.y, upperEdge.z], [halfWidth, lowerEdge.y, lowerEdge.z]);
}

function wipersOf({ cabin }, height) {
  const windscreenFoot = cabin.lines[0].front - 0.06;
  const length = 0.48;
  const wipers = [-0.42, 0.12].map((x) => {
    // The windscreen is further back at its sides.
    const joint = [x, height, windscreenFoot - 0.03 - Math.abs(x) * 0.18];
    const tip = [x + length, height + 0.035, windscreenFoot - 0.06 - Math.abs(x + length) * 0.16];
    return tube('dark', [0.7, 0.7, 0.7], [joint, tip], 0.009, 4);
  });
  return new Mesh().append(...wipers);
}

// Returns a flat blade that follows the lower edge of the nose.
function splitterOf([y, overhang, thickness = 0.018], { body, wheels }) {
  const rearEnd = wheels.front + wheels.radius + 0.07;
  const pointOnSill = lineOf(body[0]);
  const lastSample = 80;
  const samples = Array.from({ length: lastSample + 1 }, (_, i) => pointOnSill(0.5 + i / (2 * lastSample))); // from the side to the nose
  const lowerEdge = samples.filter(([, , z], i) => z > rearEnd && (i % 3 === 0 || i === lastSample));

  const right = lowerEdge.map(([x, , z]) => [x + overhang * 0.35, z + overhang]);
  right.at(-1)[0] = 0; // the last point is in the middle of the car
  const ringAt = (height) => [
    ...right.map(([x, z]) => [-x, height, z]),
    ...right.slice(0, -1).reverse().map(([x, z]) => [x, height, z]),
  ];
  return new Mesh().addLoft('dark', white, [ringAt(y), ringAt(y + thickness)], { bottom: true });
}

function blockOf({ slot = 'dark', colour = white, at, size, round = 0.012, pitch, taper }) {
  return cushion(slot, colour, at, size, { round, pitch, taper });
}
