// Makes the parts that players can mount on a car: spoilers, roof rails, side skirts and extra lamps.
//
// Each kind of part has a list of variants at the end of its section. A variant is a function make(car, surfaceAt, { isNear }) that
// returns a mesh for one car, or two meshes for lamps. `surfaceAt` finds points on the car's body, see makeSurfaceFinder() in
// body/views.mjs. `isNear` is false for the simpler mesh that is shown from a distance.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { roundedBox, tube } from './details.mjs';
import { white } from './palette.mjs';
import { smooth } from './smoothing.mjs';

// ---- spoilers ----
//
// "spoiler" in the car's JSON file: `z` is their position, `half` is half their width, and `high` is the height of the wings above
// the boot.

function lipSpoilerMesh({ spoiler: { z, half } }, surfaceAt) {
  const bootHeightAt = (x) => surfaceAt('top', [x, z])[1];
  return wingMesh({
    y: Math.max(bootHeightAt(0), bootHeightAt(half * 0.8)) + 0.035,
    z: z - 0.04,
    halfWidth: half * 0.97,
    depth: 0.2,
    thickness: 0.06,
    droop: Math.max(0, bootHeightAt(0) - bootHeightAt(half * 0.9)) + 0.005,
    pitch: 14,
  });
}

function singleWingMesh(car, surfaceAt, { isNear }) {
  const { z, half } = car.spoiler;
  const y = wingHeight(car, surfaceAt);
  const sections = isNear ? 8 : 2;
  const wing = wingMesh({ y, z: z - 0.04, halfWidth: half, depth: 0.3, thickness: 0.045, droop: -0.01, pitch: 9, sections });
  const struts = wingStrutsMesh(car, surfaceAt, { x: half * 0.55, top: y });
  const endPlates = wingEndPlatesMesh(car, { x: half, y, height: 0.1 });
  return wing.append(struts, endPlates);
}

function doubleWingMesh(car, surfaceAt, { isNear }) {
  const { z, half } = car.spoiler;
  const y = wingHeight(car, surfaceAt);
  const sections = isNear ? 8 : 2;
  const upperWing = wingMesh({
    y: y + 0.06, z: z - 0.06, halfWidth: half * 1.05, depth: 0.26, thickness: 0.04, droop: -0.02, pitch: 12, sections,
  });
  const lowerWing = wingMesh({
    y: y - 0.07, z: z + 0.02, halfWidth: half * 1.03, depth: 0.2, thickness: 0.035, droop: -0.02, pitch: 6, colour: [0.5, 0.5, 0.55],
  });
  const struts = wingStrutsMesh(car, surfaceAt, { x: half * 0.45, top: y + 0.05 });
  const endPlates = wingEndPlatesMesh(car, { x: half * 1.05, y, height: 0.22 });
  return upperWing.append(lowerWing, struts, endPlates);
}

export const spoilers = [lipSpoilerMesh, singleWingMesh, doubleWingMesh];

function wingHeight({ spoiler: { z, half, high = 0.2 } }, surfaceAt) {
  const [, bootHeight] = surfaceAt('top', [half * 0.55, z]);
  return bootHeight + high;
}

// The outline of a wing, as shares of its depth and thickness
const wingProfile = [
  { forward: -0.5, up: 0.0 }, { forward: -0.3, up: 0.5 }, { forward: 0.1, up: 0.62 },
  { forward: 0.5, up: 0.1 }, { forward: 0.1, up: -0.18 }, { forward: -0.3, up: -0.2 },
];

// Returns a wing from one side of the car to the other. Its ends are `droop` metres lower than its middle, and its front edge is
// lower than the rear edge by `pitch` degrees.
function wingMesh({ y, z, halfWidth, depth, thickness, droop, pitch, sections = 6, colour = white }) {
  const sin = Math.sin((pitch * Math.PI) / 180);
  const cos = Math.cos((pitch * Math.PI) / 180);
  const outlineAt = (x) => {
    const middleY = y - droop * (x / halfWidth) ** 2;
    return wingProfile.map((point) => {
      const forward = point.forward * depth;
      const up = point.up * thickness;
      return [x, middleY + up * cos - forward * sin, z + forward * cos + up * sin];
    });
  };
  const outlines = []; // from the left end to the right one
  for (let i = 0; i <= sections; i += 1) outlines.push(outlineAt(-halfWidth + (2 * halfWidth * i) / sections));
  return smooth(new Mesh().addLoft('spoiler', colour, outlines, { bottom: true }), 50);
}

// Returns the two struts that carry a wing. `x` is the position of the right one.
function wingStrutsMesh({ spoiler: { z } }, surfaceAt, { x, top }) {
  const left = x - 0.008;
  const right = x + 0.008;
  const [, bootHeight] = surfaceAt('top', [x, z]);
  // Returns the outline of the strut at a height. It reaches `rearLength` metres back, and a little less to the front.
  const outlineAt = (y, rearLength) => {
    const rear = z - rearLength;
    const front = z + rearLength * 0.6;
    return [[left, y, rear], [left, y, front], [right, y, front], [right, y, rear]];
  };
  const foot = outlineAt(bootHeight - 0.03, 0.1); // inside the boot
  const upperEnd = outlineAt(top + 0.01, 0.05); // inside the wing
  const rightStrut = new Mesh().addLoft('spoiler', [0.35, 0.35, 0.38], [foot, upperEnd], { bottom: true });
  return rightStrut.addMirrorImage();
}

function wingEndPlatesMesh({ spoiler: { z } }, { x, y, height }) {
  return roundedBox('spoiler', white, { centre: [x, y, z - 0.02], size: [0.02, height, 0.3], round: 0.006 }).addMirrorImage();
}

// ---- roof rails ----
//
// "roof" in the car's JSON file is [z of the rails' front end, z of their rear end].

function plainRailsMesh(car, surfaceAt) {
  const x = railXOf(car);
  const { front, frontBar, middle, rearBar, rear } = railPositions(car);
  const pointAt = (z, heightAboveRoof) => {
    const [, roofHeight] = surfaceAt('top', [x, z]);
    return [x, roofHeight + heightAboveRoof, z];
  };
  const frontEnd = pointAt(front, -0.01); // both ends are inside the roof
  const rearEnd = pointAt(rear, -0.01);
  const raisedPoints = [frontBar, middle, rearBar].map((z) => pointAt(z, 0.05));
  return tube('spoiler', white, { points: [frontEnd, ...raisedPoints, rearEnd], radius: 0.014 }).addMirrorImage();
}

// Makes rails with a rack between them. The rack is so flat that it doesn't cover a weapon on the roof.
function railsWithRackMesh(car, surfaceAt, { isNear }) {
  const { frontBar, rearBar } = railPositions(car);
  const mesh = plainRailsMesh(car, surfaceAt).append(crossBarMesh(car, surfaceAt, frontBar), crossBarMesh(car, surfaceAt, rearBar));
  if (!isNear) return mesh;

  for (const share of [0, 0.27, 0.54, 0.8]) {
    const slat = rackSlatMesh(car, surfaceAt, railXOf(car) * share);
    mesh.append(share === 0 ? slat : slat.addMirrorImage());
  }
  return mesh;
}

// Returns a slat that follows the roof from the front bar to the rear bar.
function rackSlatMesh(car, surfaceAt, x) {
  const { frontBar, middle, rearBar } = railPositions(car);
  const points = [frontBar, middle, rearBar].map((z) => {
    const [, roofHeight] = surfaceAt('top', [Math.max(x, 0.02), z]); // `surfaceAt` only knows the right half of the body
    return [x, roofHeight + 0.035, z];
  });
  return tube('spoiler', [0.4, 0.4, 0.44], { points, radius: 0.018 });
}

export const roofRails = [plainRailsMesh, railsWithRackMesh];

// Returns the distance of the rails from the middle of the car, a little less than half the width of the roof.
function railXOf({ cabin }) {
  const { x } = cabin.lines.at(-1);
  const roofHalfWidth = Array.isArray(x) ? Math.max(...x.map(([, halfWidth]) => halfWidth)) : x;
  return roofHalfWidth * 0.96;
}

// Returns z at five points of a rail: both ends, the cross bars, and the middle between the bars.
function railPositions({ roof: [front, rear] }) {
  const positionAt = (share) => front + (rear - front) * share;
  return { front: positionAt(0), frontBar: positionAt(0.12), middle: positionAt(0.5), rearBar: positionAt(0.88), rear: positionAt(1) };
}

// Returns a bar from one rail to the other. It bends upwards where the roof is higher in the middle.
function crossBarMesh(car, surfaceAt, z) {
  const x = railXOf(car);
  const [, sideHeight] = surfaceAt('top', [x, z]);
  const [, middleHeight] = surfaceAt('top', [0, z]);
  const endY = sideHeight + 0.055;
  const middleY = endY + Math.max(0, middleHeight - sideHeight);
  return tube('spoiler', white, { points: [[-x, endY, z], [0, middleY, z], [x, endY, z]], radius: 0.013 });
}

// ---- side skirts ----

const skirtHeight = 0.19;

// Returns where the skirts begin and end between the wheels.
function skirtEndsOf({ wheels }) {
  return { rear: wheels.rear + (wheels.rearRadius ?? wheels.radius) + 0.09, front: wheels.front - wheels.radius - 0.09 };
}

// Returns flat blades along both sills, which stick out by `overhang` metres.
function skirtBladesMesh(car, { overhang, thickness }) {
  const { rear, front } = skirtEndsOf(car);
  const innerX = 0.72;
  const outerX = {
    atFront: car.halfWidth - 0.06 + overhang * 0.4,
    atMiddle: car.halfWidth - 0.02 + overhang,
    atRear: car.halfWidth + overhang * 1.1,
  };
  const outlineAt = (y, extraWidth) => [
    [innerX, y, rear],
    [innerX, y, front],
    [outerX.atFront + extraWidth, y, front],
    [outerX.atMiddle + extraWidth, y, (rear + front) / 2 - 0.3],
    [outerX.atRear + extraWidth, y, rear],
  ];
  const outlines = [outlineAt(skirtHeight - thickness, 0), outlineAt(skirtHeight, 0.004)];
  return new Mesh().addLoft('spoiler', white, outlines, { bottom: true }).addMirrorImage();
}

const narrowSkirtsMesh = (car) => skirtBladesMesh(car, { overhang: 0.02, thickness: 0.03 });

function wideSkirtsWithFinsMesh(car) {
  const mesh = skirtBladesMesh(car, { overhang: 0.05, thickness: 0.025 });
  const { rear } = skirtEndsOf(car);
  for (const z of [rear + 0.12, rear + 0.36]) {
    const fin = { centre: [car.halfWidth + 0.03, skirtHeight + 0.05, z], size: [0.016, 0.12, 0.16], round: 0.006 };
    mesh.append(roundedBox('spoiler', [0.6, 0.6, 0.64], fin).addMirrorImage());
  }
  return mesh;
}

export const sideSkirts = [narrowSkirtsMesh, wideSkirtsWithFinsMesh];

// ---- extra lamps ----

// Returns round lamps that face forward, as two meshes: their glowing panes, and their housings.
function lampMeshesAt(positions, radius) {
  // Profiles of a lamp: lists of [metres ahead of its middle, radius]
  const housingProfile = [[-0.07, 0], [-0.06, radius * 0.7], [0, radius], [0.012, radius * 0.97], [0.006, radius * 0.84]];
  const paneProfile = [[0.004, radius * 0.85], [0.008, 0]];

  const panes = new Mesh();
  const housings = new Mesh();
  for (const position of positions) {
    panes.append(meshTurnedForward('lamp', white, paneProfile, position));
    housings.append(meshTurnedForward('spoiler', [0.45, 0.45, 0.5], housingProfile, position));
  }
  return { panes, housings };
}

// Returns a profile turned about an axis that points forward.
function meshTurnedForward(slot, colour, profile, [x, y, z]) {
  const facingRight = new Mesh().addLatheShape(slot, colour, profile, 12);
  const facingForward = facingRight.transformed(([px, py, pz]) => [x + pz, y + py, z + px], true);
  return smooth(facingForward, 40);
}

function lampMeshesOnNose(car, surfaceAt) {
  const positions = [];
  for (const side of [-1, 1])
    for (const x of [0.16, 0.34]) {
      const [, y, z] = surfaceAt('front', [x, car.lampHeight]);
      positions.push([side * x, y, z + 0.05]);
    }
  return lampMeshesAt(positions, 0.07);
}

// Returns four lamps on a bar. The bar follows the roof, and both of its ends are inside the roof.
function lampMeshesOnRoof(car, surfaceAt) {
  const [roofFront] = car.roof;
  const z = roofFront - 0.09;
  const pointAboveRoof = (x, height) => {
    const [, roofHeight] = surfaceAt('top', [Math.max(Math.abs(x), 0.02), z]); // `surfaceAt` only knows the right half of the body
    return [x, roofHeight + height, z];
  };

  const barHeight = 0.04;
  const lampHeight = barHeight + 0.065;
  const positions = [-0.39, -0.13, 0.13, 0.39].map((x) => add(pointAboveRoof(x, lampHeight), [0, 0, 0.04]));
  const { panes, housings } = lampMeshesAt(positions, 0.065);

  // The left and the right half of the lamps become separate objects, so no face of the bar may reach across the middle.
  const raisedPoints = [0, 0.13, 0.39].map((x) => pointAboveRoof(x, barHeight));
  const rightHalfOfBar = tube('spoiler', white, { points: [...raisedPoints, pointAboveRoof(0.5, -0.01)], radius: 0.018 });
  return { panes, housings: housings.append(rightHalfOfBar.addMirrorImage()) };
}

export const focusLights = [lampMeshesOnNose, lampMeshesOnRoof];
