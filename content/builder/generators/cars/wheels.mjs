// Makes the wheels of cars: tyres, rims, brakes, and the coloured strip on the rim. To change a rim or add one, edit `rims` below.
//
// All wheels have the same size in metres, and wheelMarkers() scales them to fit the car. The functions below build wheels that face
// right, and turn them round at the end, because the game needs wheels that face left.
// `lodLevel` is the level of detail: 0 for a wheel nearby, 2 for one far away.
//
// Most shapes are profiles that are turned about the axle. A profile is a list of [x, radius]. x is 0 in the middle of the tyre,
// and positive on the outer side. With x drawn to the right and the radius upwards, the surface can be seen from the left of the
// profile's direction.
import { Mesh } from '../../lib/mesh.mjs';
import { scale } from '../../lib/vector.mjs';
import { roundedBox } from './details.mjs';
import { lod } from './lod.mjs';
import { white } from './palette.mjs';
import { smooth } from './smoothing.mjs';

const wheelRadius = 0.34;
const halfWidth = 0.125;
const rimRadius = 0.246; // where the tyre begins
const rimFace = halfWidth - 0.012; // x of the outer side of the rim
const sidesAtLevel = [32, 20, 12]; // of everything round, for each level of detail

const facingLeft = (mesh) => mesh.transformed(([x, y, z]) => [-x, y, -z]);
const turned = (slot, colour, profile, sides, creaseAngle = 40) => smooth(new Mesh().addLatheShape(slot, colour, profile, sides), creaseAngle);
const angleOf = (share) => share * Math.PI * 2;

// ---- positions on a car ----

// The wheels face left, so those on the right of the car are turned round. Two wheels are also upside down. That puts the brakes behind
// the front axle and ahead of the rear axle. `side` is 1 on the right and -1 on the left. The rotations are in degrees.
const wheels = [
  { isRear: true, side: 1, rotation: [180, 180, 0] },
  { isRear: true, side: -1, rotation: [0, 0, 0] },
  { isRear: false, side: 1, rotation: [0, 180, 0] },
  { isRear: false, side: -1, rotation: [180, 0, 0] },
];

// Returns four objects that mark where the wheels of a car are, in the order of `wheels`. The argument is "wheels" from the car's JSON
// file, see index.mjs.
export function wheelMarkers({ front, rear, track, radius, width = 0.25, rearRadius = radius, rearWidth = width, rearTrack = track }) {
  const frontAxle = { z: front, radius, width, track };
  const rearAxle = { z: rear, radius: rearRadius, width: rearWidth, track: rearTrack };
  return wheels.map(({ isRear, side, rotation }, i) => {
    const axle = isRear ? rearAxle : frontAxle;
    const radiusScale = axle.radius / wheelRadius;
    return {
      name: `Wheel_${i}`,
      position: [side * axle.track / 2, axle.radius, axle.z],
      rotation,
      scale: [axle.width / (2 * halfWidth), radiusScale, radiusScale],
    };
  });
}

// ---- tyre and brake ----

const rubber = [0.105, 0.108, 0.13];

// Returns a tyre, and what can be seen between the spokes of its rim: the brake disc and the inside of the wheel.
export function tyreMesh(lodLevel) {
  const sides = sidesAtLevel[lodLevel];
  if (lodLevel === lod.far) return facingLeft(distantTyre(sides));

  const mesh = new Mesh();
  addRubber(mesh, sides);
  if (lodLevel === lod.near) addGrooves(mesh, sides);
  addInsideOfWheel(mesh, sides);
  return facingLeft(mesh);
}

// Adds the side walls and the tread of a tyre.
function addRubber(mesh, sides) {
  const treadEdge = { x: halfWidth - 0.022, radius: wheelRadius - 0.004 };
  const outerWall = [ // from the tread to the rim
    [treadEdge.x, treadEdge.radius],
    [halfWidth - 0.006, wheelRadius - 0.022],
    [halfWidth, rimRadius + 0.045],
    [halfWidth - 0.004, rimRadius + 0.018],
    [halfWidth - 0.022, rimRadius],
  ];
  const innerWall = outerWall.map(([x, radius]) => [-x, radius]).reverse();
  const tread = [
    [-treadEdge.x, treadEdge.radius],
    [-treadEdge.x + 0.012, wheelRadius],
    [treadEdge.x - 0.012, wheelRadius],
    [treadEdge.x, treadEdge.radius],
  ];
  mesh.append(
    turned('tire', rubber, innerWall, sides, 60),
    turned('tire', rubber, outerWall, sides, 60),
    turned('tire', [0.15, 0.152, 0.17], tread, sides, 20));
}

// Adds grooves as dark rings on the tread. Real grooves would be a third of the wheel's triangles.
function addGrooves(mesh, sides) {
  const radius = wheelRadius + 0.0015;
  for (const x of [-0.055, 0, 0.055]) {
    const groove = [[x - 0.006, radius], [x + 0.006, radius]];
    mesh.append(turned('tire', [0.07, 0.07, 0.085], groove, sides));
  }
}

const brakeDiscColour = [0.5, 0.51, 0.55];

// Adds what can be seen between the spokes.
function addInsideOfWheel(mesh, sides) {
  const barrel = [[halfWidth - 0.03, rimRadius - 0.014], [-halfWidth + 0.02, 0.2]];
  const backWall = [[-halfWidth + 0.03, 0.215], [-halfWidth + 0.03, 0]];
  const brakeDisc = [[0.018, 0.185], [0.03, 0.183], [0.03, 0.1]];
  const brakeHub = [[0.03, 0.1], [0.045, 0.085], [0.045, 0]];
  mesh.append(
    turned('tire', [0.2, 0.205, 0.24], barrel, sides, 60),
    turned('tire', [0.09, 0.09, 0.11], backWall, Math.max(8, sides / 2)),
    turned('tire', brakeDiscColour, brakeDisc, sides / 2),
    turned('tire', [0.24, 0.24, 0.28], brakeHub, 8));
}

function distantTyre(sides) {
  const outside = [
    [-halfWidth, rimRadius], [-halfWidth, wheelRadius - 0.02], [-halfWidth + 0.02, wheelRadius],
    [halfWidth - 0.02, wheelRadius], [halfWidth, wheelRadius - 0.02], [halfWidth - 0.01, rimRadius],
  ];
  const backWall = [[0.02, rimRadius], [0.02, 0]];
  const brakeDisc = [[0.03, 0.183], [0.03, 0]];
  return turned('tire', rubber, outside, sides, 50).append(
    turned('tire', [0.12, 0.12, 0.15], backWall, sides),
    turned('tire', brakeDiscColour, brakeDisc, 8));
}

// Returns the brake caliper. It is ahead of the axle. See `wheels` for its position on the car.
export function brakeMesh(lodLevel) {
  const distanceFromAxle = 0.163;
  const bentAlongDisc = ([x, y, z]) => {
    const bend = y * y * 3.2; // moves the upper and the lower end towards the axle
    return [x + 0.026, y, -(z + distanceFromAxle - bend)];
  };
  const straightCaliper = roundedBox('brake', white, { centre: [0, 0, 0], size: [0.06, 0.2, 0.07], round: 0.022 });
  const caliper = straightCaliper.transformed(bentAlongDisc, true);
  if (lodLevel === lod.far) return facingLeft(caliper.moved([-0.01, 0, 0])); // deeper inside, because flat spokes hide less of it
  if (lodLevel === lod.middle) return facingLeft(caliper);

  const plate = roundedBox('brake', [0.85, 0.85, 0.85], { centre: [0.06, 0, -0.155], size: [0.012, 0.12, 0.03], round: 0.004 });
  return facingLeft(caliper.append(plate));
}

// Returns the strip around the rim whose colour players can choose.
export function rimStripMesh(lodLevel) {
  const profile = [
    [halfWidth - 0.008, rimRadius + 0.007], [halfWidth - 0.003, rimRadius + 0.006],
    [halfWidth - 0.002, rimRadius - 0.001], [halfWidth - 0.006, rimRadius - 0.004],
  ];
  return facingLeft(turned('rim-strip', white, profile, sidesAtLevel[lodLevel], 20));
}

// ---- rims ----

const edgeOfRim = 0.238; // radius at which most spokes end

// Each rim consists of:
//   spokes      groups of equal spokes around the hub; a group has these fields:
//                 count      number of spokes
//                 path       sections of a spoke, from the hub outwards. `depth` is how far it lies behind the face of the rim there,
//                            and `turn` its angle around the axle in degrees.
//                 thickness  from the front to the back of a spoke
//                 ridge      how far the middle of a spoke stands out compared with its edges
//   hub         its `radius`, and its `depth` behind the face of the rim
//   spokesEnd   radius at which the spokes meet the edge of the rim, `edgeOfRim` by default
//   boltCount   number of bolts on the edge of the rim
const rims = {
  1: { // five pairs of spokes
    spokes: [-1, 1].map((side) => ({
      count: 5,
      path: [
        { radius: 0.045, halfWidth: 0.012, depth: 0.012, turn: side * 9 },
        { radius: 0.13, halfWidth: 0.013, depth: 0.012, turn: side * 8 },
        { radius: edgeOfRim, halfWidth: 0.013, depth: 0.004, turn: side * 11 },
      ],
    })),
    hub: { depth: 0.014, radius: 0.062 },
  },
  2: { // ten straight spokes
    spokes: [{
      count: 10, thickness: 0.024,
      path: [
        { radius: 0.04, halfWidth: 0.01, depth: 0.03 },
        { radius: 0.14, halfWidth: 0.011, depth: 0.012 },
        { radius: edgeOfRim, halfWidth: 0.014, depth: 0.002 },
      ],
    }],
    hub: { depth: 0.028, radius: 0.058 },
  },
  3: { // five wide spokes in a deep dish
    spokes: [{
      count: 5, thickness: 0.03, ridge: 0.012,
      path: [
        { radius: 0.04, halfWidth: 0.034, depth: 0.032 }, // any deeper, and the spokes would go through the brake
        { radius: 0.13, halfWidth: 0.03, depth: 0.03 },
        { radius: 0.205, halfWidth: 0.036, depth: 0.032 },
      ],
    }],
    hub: { depth: 0.03, radius: 0.07 },
    spokesEnd: 0.205,
  },
  4: { // twelve curved blades
    spokes: [{
      count: 12, thickness: 0.012,
      path: [
        { radius: 0.05, halfWidth: 0.009, depth: 0.02 },
        { radius: 0.12, halfWidth: 0.02, depth: 0.012, turn: 7 },
        { radius: 0.19, halfWidth: 0.029, depth: 0.006, turn: 17 },
        { radius: edgeOfRim, halfWidth: 0.03, depth: 0.002, turn: 26 },
      ],
    }],
    hub: { depth: 0.016, radius: 0.072 },
  },
  5: { // a mesh of crossing spokes
    spokes: [-1, 1].map((side) => ({
      count: 12, thickness: 0.016, ridge: 0.003,
      path: [
        { radius: 0.05, halfWidth: 0.006, depth: 0.022, turn: side * 2 },
        { radius: 0.13, halfWidth: 0.006, depth: 0.018, turn: side * 8 },
        { radius: 0.222, halfWidth: 0.007, depth: 0.014, turn: side * 21 },
      ],
    })),
    hub: { depth: 0.02, radius: 0.066 },
    spokesEnd: 0.222,
  },
  6: { // six thick spokes, with bolts around the edge
    spokes: [{
      count: 6, thickness: 0.04, ridge: 0.004,
      path: [
        { radius: 0.04, halfWidth: 0.028, depth: 0.03 },
        { radius: 0.14, halfWidth: 0.022, depth: 0.03 },
        { radius: 0.225, halfWidth: 0.036, depth: 0.012 },
      ],
    }],
    hub: { depth: 0.026, radius: 0.078 },
    spokesEnd: 0.224,
    boltCount: 12,
  },
  7: { // three groups of three spokes
    spokes: [-1, 0, 1].map((side) => ({
      count: 3,
      path: [
        { radius: 0.04, halfWidth: 0.014, depth: 0.014, turn: side * 18 },
        { radius: 0.14, halfWidth: 0.011, depth: 0.01, turn: side * 17 },
        { radius: edgeOfRim, halfWidth: 0.013, depth: 0.002, turn: side * 19 + 8 },
      ],
    })),
    hub: { depth: 0.012, radius: 0.066 },
  },
  8: { // seven slightly curved spokes
    spokes: [{
      count: 7, thickness: 0.034,
      path: [
        { radius: 0.04, halfWidth: 0.02, depth: 0.016 },
        { radius: 0.12, halfWidth: 0.012, depth: 0.008, turn: 2 },
        { radius: 0.18, halfWidth: 0.014, depth: 0.004, turn: 6 },
        { radius: edgeOfRim, halfWidth: 0.022, depth: 0.002, turn: 12 },
      ],
    }],
    hub: { depth: 0.014, radius: 0.06 },
  },
};
export const rimIds = Object.keys(rims).map(Number);

export function rimMesh(id, lodLevel) {
  const { spokes, hub, spokesEnd = edgeOfRim, boltCount = 0 } = rims[id];
  const isFarAway = lodLevel === lod.far;
  const isNear = lodLevel === lod.near;

  const mesh = new Mesh();
  for (const group of spokes) addSpokes(mesh, group, { areFlat: isFarAway });
  if (!isFarAway) addHub(mesh, hub, isNear);
  if (isNear) {
    const boltPositions = pointsAroundAxle(boltCount, 0.235);
    addBolts(mesh, boltPositions, { innerX: halfWidth - 0.006, outerX: halfWidth, radius: 0.006, colour: [0.4, 0.4, 0.45] });
  }
  mesh.append(turned('rim', white, edgeProfile(hub.depth, spokesEnd), sidesAtLevel[lodLevel], 35));
  return facingLeft(mesh);
}

function addSpokes(mesh, { count, path, thickness = 0.03, ridge = 0.006 }, { areFlat }) {
  const sideColour = white.map((part) => part * 0.62);
  // A spoke has two sides, and two faces at the front that meet at the ridge.
  const faceColours = areFlat ? [white] : [sideColour, white, white, sideColour];
  const shape = { thickness, ridge, isFlat: areFlat };

  for (let i = 0; i < count; i += 1) {
    const sections = path.map((section) => spokeSection(section, angleOf(i / count), shape));
    mesh.addSheet(sections.reverse(), (_, face) => ['rim', faceColours[face]]);
  }
}

// Returns the points of a spoke at one section of its path, from one side to the other.
function spokeSection({ radius, halfWidth: spokeHalfWidth, depth, turn = 0 }, spokeAngle, { thickness, ridge, isFlat }) {
  const angle = spokeAngle + (turn * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const pointAt = (sideways, x) => [x, cos * radius + sin * sideways, sin * radius - cos * sideways];

  const ridgeX = rimFace - depth;
  const edgeX = ridgeX - ridge;
  const backX = ridgeX - thickness;
  const flatHalfWidth = spokeHalfWidth * 1.1;
  if (isFlat) return [pointAt(-flatHalfWidth, edgeX), pointAt(flatHalfWidth, edgeX)];

  const backHalfWidth = spokeHalfWidth * 1.15;
  return [
    pointAt(-backHalfWidth, backX),
    pointAt(-spokeHalfWidth, edgeX),
    pointAt(0, ridgeX),
    pointAt(spokeHalfWidth, edgeX),
    pointAt(backHalfWidth, backX),
  ];
}

function addHub(mesh, { depth, radius }, isNear) {
  const x = rimFace - depth;
  const sides = isNear ? 14 : 10;
  const capRadius = radius * 0.46;
  const ring = [[x - 0.04, radius], [x - 0.006, radius * 0.96], [x, radius * 0.8], [x, capRadius]];
  const cap = [[x, capRadius], [x + 0.008, radius * 0.4], [x + 0.009, 0]];
  mesh.append(turned('rim', white, ring, sides), turned('rim', [0.35, 0.36, 0.4], cap, sides));
  if (!isNear) return;

  const boltPositions = pointsAroundAxle(5, radius).map((edgeOfHub) => scale(edgeOfHub, 0.66));
  addBolts(mesh, boltPositions, { innerX: x, outerX: x + 0.004, radius: 0.007, colour: [0.3, 0.3, 0.34] });
}

// Adds a bolt at each position. The bolts reach from `innerX` to `outerX`.
function addBolts(mesh, positions, { innerX, outerX, radius, colour }) {
  const bolt = new Mesh().addLatheShape('rim', colour, [[innerX, radius], [outerX, radius - 0.001], [outerX, 0]], 5);
  for (const position of positions) mesh.append(bolt.moved(position));
}

// Returns evenly spaced points in a circle.
function pointsAroundAxle(count, radius) {
  return Array.from({ length: count }, (_, i) => {
    const angle = angleOf((i + 0.5) / count);
    return [0, Math.cos(angle) * radius, Math.sin(angle) * radius];
  });
}

// Returns the profile of the edge of the rim, around the spokes. If the spokes end further inside, the edge becomes a deep dish.
function edgeProfile(hubDepth, spokesEnd) {
  const innerRadius = 0.236; // of the flat ring at the front
  const isDish = spokesEnd < innerRadius;
  return [
    [rimFace, rimRadius + 0.003],
    [halfWidth - 0.004, rimRadius - 0.001],
    [halfWidth - 0.004, rimRadius - 0.008],
    [halfWidth - 0.016, innerRadius],
    ...(isDish ? [[rimFace - hubDepth - 0.02, spokesEnd - 0.004]] : []),
    [halfWidth - 0.06 - hubDepth, Math.min(spokesEnd, 0.23) - 0.002],
  ];
}
