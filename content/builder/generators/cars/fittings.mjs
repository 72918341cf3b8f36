// Makes what is fixed to the outside of a car, such as mirrors and exhausts.
//
// "fittings" in the car's JSON file:
//   mirror      position [x, y, z] of the right mirror's foot
//   exhausts    exhaust pipes on the right, each [x, y, radius, z, width / height]
//   plate       number plate at the rear: [y, z, lean]. Its upper edge is at z + lean, and its lower edge at z - lean.
//   wipers      false for a car without wipers
//   splitter    blade below the nose: [y, how far it sticks out, thickness]
//   blocks      boxes with soft edges, such as sills: { at, size, slot, colour, round, pitch, taper }, see roundedBox() in details.mjs.
//               Each is also added on the left side, except those with `middle`.
import { Mesh } from '../../lib/mesh.mjs';
import { makeFeatureLine } from './body/surface.mjs';
import { makeSurfaceFinder } from './body/views.mjs';
import { roundedBox, tube } from './details.mjs';
import { white } from './palette.mjs';
import { smooth } from './smoothing.mjs';

// Returns two meshes: `half` is the right half of what is symmetrical, and `whole` has the rest. `rightBody` is the right half of the
// car's body. It is only needed if `isNear` is true.
export function fittingMeshes(car, { isNear, rightBody }) {
  const { mirror, exhausts = [], plate, wipers = true, splitter, blocks = [] } = car.fittings;
  const half = new Mesh();
  const whole = new Mesh();
  if (mirror) half.append(mirrorMesh(mirror, isNear));
  for (const exhaust of exhausts) half.append(exhaustMesh(exhaust, car, isNear));
  if (plate) whole.append(numberPlateMesh(plate));
  if (wipers && isNear) whole.append(wiperMesh(car, rightBody));
  if (splitter) whole.append(splitterMesh(splitter, car));
  for (const block of blocks) {
    const mesh = block.middle ? whole : half;
    mesh.append(blockMesh(block));
  }
  return { half, whole };
}

function mirrorMesh([x, y, z], isNear) {
  const housing = roundedBox('paint', white, { centre: [x + 0.11, y + 0.02, z], size: [0.19, 0.115, 0.12], round: 0.035, taper: 0.94 });
  const armStart = [x - 0.1, y - 0.07, z + 0.03]; // inside the body
  const armEnd = [x + 0.05, y - 0.02, z + 0.01]; // inside the housing
  const arm = tube('dark', white, { points: [armStart, armEnd], radius: isNear ? 0.016 : 0.022, sides: isNear ? 5 : 4 });
  housing.append(arm);
  if (!isNear) return housing;

  const glass = roundedBox('chrome', white, { centre: [x + 0.112, y + 0.02, z - 0.056], size: [0.155, 0.085, 0.014], round: 0.006 });
  return housing.append(glass);
}

// Returns an exhaust pipe that points to the rear. It is closed a little way inside.
function exhaustMesh([x, y, radius, z, widthFactor = 1], { halfLength }, isNear) {
  const endZ = z ?? -halfLength + 0.08;
  const sides = isNear ? 14 : 7;

  // Profiles of the pipe: lists of [metres behind its end, radius]
  const outside = [[-0.14, radius * 0.94], [0, radius], [0.004, radius * 0.95], [0, radius * 0.88]];
  const sootyInside = [[0, radius * 0.88], [-0.1, radius * 0.82]];
  const pipe = new Mesh().append(
    meshTurnedAboutZ('chrome', [0.6, 0.6, 0.62], outside, sides),
    meshTurnedAboutZ('dark', [0.5, 0.5, 0.5], sootyInside, sides));
  const mesh = pipe.transformed(([px, py, pz]) => [x - px * widthFactor, y + py, endZ - pz]);

  const closedEnd = Array.from({ length: 10 }, (_, i) => {
    const angle = (i / 10) * Math.PI * 2;
    const right = Math.cos(angle) * radius * 0.85 * widthFactor;
    const up = Math.sin(angle) * radius * 0.85;
    return [x + right, y + up, endZ + 0.08];
  });
  return mesh.addFace('dark', [0.15, 0.15, 0.15], ...closedEnd.reverse());
}

// Returns a profile of [z, radius] turned about the z axis.
function meshTurnedAboutZ(slot, colour, profile, sides) {
  const alongX = new Mesh().addLatheShape(slot, colour, profile, sides);
  const alongZ = alongX.transformed(([x, y, z]) => [-z, y, x]);
  return smooth(alongZ, 60);
}

function numberPlateMesh([y, z, lean = 0]) {
  const lowerEdge = { y: y - 0.057, z: z - lean };
  const upperEdge = { y: y + 0.057, z: z + lean };
  const halfWidth = 0.26;
  return new Mesh().addTexturedFace('plate', [0, 0, 1, 1],
    [-halfWidth, lowerEdge.y, lowerEdge.z], [-halfWidth, upperEdge.y, upperEdge.z],
    [halfWidth, upperEdge.y, upperEdge.z], [halfWidth, lowerEdge.y, lowerEdge.z]);
}

// Returns two wipers. They lie on the windscreen, just above its lower edge.
function wiperMesh({ cabin }, rightBody) {
  const windows = rightBody.polygons.filter(({ slot }) => slot === 'glass');
  const glassAt = makeSurfaceFinder({ polygons: windows });
  const glassHeightAt = (x, z) => glassAt('top', [Math.abs(x), z])[1]; // 0 if there is no glass
  const lowerEdgeAt = (x) => {
    let z = cabin.lines[0].front; // ahead of the windscreen
    while (z > 0 && glassHeightAt(x, z) === 0) z -= 0.01;
    return z;
  };
  const pointOnWindscreen = (x, distanceFromEdge) => {
    const z = lowerEdgeAt(x) - distanceFromEdge;
    return [x, glassHeightAt(x, z) + 0.012, z];
  };

  const mesh = new Mesh();
  for (const jointX of [-0.42, 0.08]) {
    const points = [0, 0.16, 0.32, 0.48].map((fromJoint) => pointOnWindscreen(jointX + fromJoint, 0.02 + fromJoint * 0.06));
    mesh.append(tube('dark', [0.7, 0.7, 0.7], { points, radius: 0.009, sides: 4 }));
  }
  return mesh;
}

// Returns a flat blade that follows the lower edge of the nose, from wheel to wheel.
function splitterMesh([y, overhang, thickness = 0.018], { body: [sill], wheels }) {
  const rearEnd = wheels.front + wheels.radius + 0.07; // z, a little ahead of the front wheels
  const pointOnSill = makeFeatureLine(sill);
  // Positions on the sill, see makeFeatureLine()
  const sideOfCar = 0.5;
  const nose = 1;
  const spacing = 0.01875;

  // The outer edge of the blade as [x, z] points, from the right wheel to the nose
  const rightEdge = [];
  for (let position = sideOfCar; position < nose; position += spacing) {
    const [x, , z] = pointOnSill(position);
    const isAheadOfWheel = z > rearEnd;
    if (isAheadOfWheel) rightEdge.push([x + overhang * 0.35, z + overhang]);
  }
  const [, , noseZ] = pointOnSill(nose);
  const tip = [0, noseZ + overhang];
  const leftEdge = rightEdge.map(([x, z]) => [-x, z]);

  const outline = [...leftEdge, tip, ...rightEdge.reverse()]; // from the left wheel around the nose to the right wheel
  const outlineAt = (height) => outline.map(([x, z]) => [x, height, z]);
  return new Mesh().addLoft('dark', white, [outlineAt(y), outlineAt(y + thickness)], { bottom: true });
}

function blockMesh({ slot = 'dark', colour = white, at, size, round = 0.012, pitch, taper }) {
  return roundedBox(slot, colour, { centre: at, size, round, pitch, taper });
}
