// Makes the things that players can put on their car for fun. Each stands on the origin and faces +z.
//
// A function returns one mesh, or, if parts of the accessory move, an object with
//   animation   component that moves the parts
//   pieces      for each part its mesh and, unless it is at the origin, its position and rotation
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { ball, roundedBox, tube } from './details.mjs';

const slot = 'accessory';
const gold = [0.96, 0.74, 0.22];
const pink = [0.95, 0.42, 0.55];
const red = [0.9, 0.2, 0.22];
const black = [0.1, 0.11, 0.16];
const cream = [0.96, 0.93, 0.86];
const teal = [0.11, 0.78, 0.72];
const darkBlue = [0.24, 0.26, 0.4];
const silver = [0.8, 0.8, 0.85];
const brightSilver = [0.8, 0.82, 0.88];
const paleSilver = [0.85, 0.86, 0.9];

const fullTurn = 6.2832; // radians

const closedLoftMesh = (colour, rings) => new Mesh().addLoft(slot, colour, rings, { bottom: true });

// ---- for the roof ----

function crownMesh() {
  const outerRings = [
    ringOfCrown({ y: 0, radius: 0.2 }),
    ringOfCrown({ y: 0.07, radius: 0.21 }),
    ringOfCrown({ y: 0.2, radius: 0.25, tipHeight: 0.1 }),
  ];
  const innerRings = [ringOfCrown({ y: 0, radius: 0.19 }), ringOfCrown({ y: 0.2, radius: 0.24, tipHeight: 0.1 })];
  const outside = new Mesh().addLoft(slot, gold, outerRings, { top: false });
  const inside = new Mesh().addLoft(slot, [0.75, 0.52, 0.12], innerRings, { top: false });
  inside.polygons.forEach(({ points }) => points.reverse()); // so that the faces look towards the middle of the crown

  const mesh = outside.append(inside);
  for (let i = 0; i < 4; i += 1) {
    const angle = (i / 4) * fullTurn;
    const jewelOnTip = { centre: [Math.sin(angle) * 0.25, 0.31, Math.cos(angle) * 0.25], radius: 0.03, sides: 6 };
    mesh.append(ball(slot, i % 2 ? red : teal, jewelOnTip));
  }
  return mesh;
}

// Returns a ring with four tips, which are `tipHeight` metres higher than `y`, and four lower notches between them.
function ringOfCrown({ y, radius, tipHeight = 0 }) {
  const risesFromTipToTip = [tipHeight, 0, -tipHeight * 0.4, 0];
  return Array.from({ length: 16 }, (_, i) => {
    const angle = (i / 16) * fullTurn;
    const rise = risesFromTipToTip[i % 4];
    return [Math.sin(angle) * radius, y + rise, Math.cos(angle) * radius];
  });
}

function sharkFinMesh() {
  const sections = [
    { y: 0, halfWidth: 0.05, halfLength: 0.3, backwards: 0 },
    { y: 0.16, halfWidth: 0.035, halfLength: 0.19, backwards: 0.06 },
    { y: 0.32, halfWidth: 0.012, halfLength: 0.05, backwards: 0.12 },
  ];
  const rings = sections.map(({ y, halfWidth, halfLength, backwards }) => [
    [-halfWidth, y, -halfLength - backwards],
    [0, y, -halfLength * 1.2 - backwards],
    [halfWidth, y, -halfLength - backwards],
    [halfWidth * 0.3, y, halfLength - 2 * backwards],
    [-halfWidth * 0.3, y, halfLength - 2 * backwards],
  ]);
  return new Mesh().addLoft(slot, [0.42, 0.5, 0.62], rings);
}

function duckMesh() {
  const yellow = [1, 0.82, 0.2];
  const body = ball(slot, yellow, { centre: [0, 0.13, 0], radius: 0.16 });
  const head = ball(slot, yellow, { centre: [0, 0.33, 0.08], radius: 0.11 });
  const beak = roundedBox(slot, [1, 0.5, 0.12], { centre: [0, 0.31, 0.2], size: [0.1, 0.035, 0.1], round: 0.015 });
  const rightEye = ball(slot, black, { centre: [0.06, 0.37, 0.16], radius: 0.018, sides: 6 });
  const leftEye = ball(slot, black, { centre: [-0.06, 0.37, 0.16], radius: 0.018, sides: 6 });
  const tail = roundedBox(slot, yellow, { centre: [0, 0.2, -0.17], size: [0.12, 0.05, 0.12], round: 0.02, pitch: -40 });
  return new Mesh().append(body, head, beak, rightEye, leftEye, tail);
}

function animatedSaturn() {
  const stripesPerMetre = 22;
  const orangeBall = ball(slot, [0.95, 0.62, 0.3], { centre: [0, 0, 0], radius: 0.17, sides: 14 });
  const planet = orangeBall.coloured((orange, { points }) => {
    const [, y] = points[0];
    const isBrightStripe = Math.abs(y * stripesPerMetre) % 2 >= 1;
    return isBrightStripe ? [0.98, 0.8, 0.5] : orange;
  });
  const spot = ball(slot, red, { centre: [0.13, 0.03, 0.08], radius: 0.035, sides: 6 });
  const stand = tube(slot, silver, { points: [[0, 0, 0], [0, 0.2, 0]], radius: 0.014 });
  return {
    animation: { type: 'SaturnAnimation', saturn_Transform: 'Planet', saturnRing_Transform: 'Ring' },
    pieces: {
      Stand: { mesh: stand },
      Planet: { position: [0, 0.38, 0], mesh: planet.append(spot) },
      Ring: { position: [0, 0.38, 0], rotation: [0, 0, 16], mesh: flatRingMesh(0.22, 0.34) },
    },
  };
}

function flatRingMesh(innerRadius, outerRadius) {
  const sides = 24;
  const inner = circlePoints(innerRadius, sides);
  const outer = circlePoints(outerRadius, sides);
  const mesh = new Mesh();
  for (let i = 0; i < sides; i += 1) {
    const next = (i + 1) % sides;
    mesh.addTwoSidedFace(slot, i % 3 ? gold : cream, inner[i], outer[i], outer[next], inner[next]);
  }
  return mesh;
}

function animatedSaucer() {
  const sides = 16;
  const hullRings = [
    circlePoints(0.08, sides, -0.07),
    circlePoints(0.3, sides, -0.01),
    circlePoints(0.3, sides, 0.015),
    circlePoints(0.12, sides, 0.07),
  ];
  const hull = closedLoftMesh([0.72, 0.75, 0.85], hullRings);
  const dome = ball(slot, teal, { centre: [0, 0.07, 0], radius: 0.12 });
  const lampCount = 6;
  const lamps = Array.from({ length: lampCount }, (_, i) => {
    const angle = (i * fullTurn) / lampCount;
    const centre = [Math.sin(angle) * 0.25, -0.03, Math.cos(angle) * 0.25];
    return ball(slot, i % 2 ? gold : red, { centre, radius: 0.025, sides: 6 });
  });
  return {
    animation: { type: 'AccessoriesAnimation', accessoriesGO_Transform: 'Saucer' },
    pieces: { Saucer: { position: [0, 0.42, 0], mesh: hull.append(dome, ...lamps) } },
  };
}

// ---- for the bonnet ----

// Makes a supercharger that sticks out of the bonnet, with three intakes and six pipes.
function blowerMesh() {
  const foot = roundedBox(slot, [0.62, 0.64, 0.7], { centre: [0, 0.07, 0], size: [0.3, 0.16, 0.38], round: 0.03 });
  const housing = roundedBox(slot, brightSilver, { centre: [0, 0.2, 0], size: [0.34, 0.13, 0.26], round: 0.03 });
  const mesh = new Mesh().append(foot, housing);
  for (const x of [-0.1, 0, 0.1]) {
    const intake = { centre: [x, 0.2, 0.13], size: [0.08, 0.08, 0.02], round: 0.02 };
    mesh.append(roundedBox(slot, black, intake));
  }
  for (const x of [-0.17, 0.17])
    for (const z of [-0.12, 0, 0.12]) {
      const start = [x, 0.05, z]; // on the foot
      const bend = [x * 1.5, 0.1, z];
      const end = [x * 1.75, 0.06, z - 0.05];
      mesh.append(tube(slot, paleSilver, { points: [start, bend, end], radius: 0.018 }));
    }
  return mesh;
}

function starMesh() {
  const outlineAt = (z, outerRadius) => Array.from({ length: 10 }, (_, i) => {
    const angle = (i * fullTurn) / 10;
    const radius = i % 2 ? outerRadius * 0.42 : outerRadius;
    return [Math.sin(angle) * radius, 0.13 + Math.cos(angle) * radius, z];
  });
  const stand = tube(slot, silver, { points: [[0, 0, 0], [0, 0.06, 0]], radius: 0.012 });
  return closedLoftMesh(gold, [outlineAt(-0.015, 0.09), outlineAt(0.015, 0.09)]).append(stand);
}

// ---- for the boot ----

// Makes a key as on clockwork toys: a shaft with two loops as its handle.
function windUpKeyMesh() {
  const shaft = tube(slot, brightSilver, { points: [[0, 0, 0], [0, 0.26, 0]], radius: 0.028, sides: 8 });
  const mesh = new Mesh().append(shaft);
  const sidesOfLoop = 10;
  const loopCentre = { fromMiddle: 0.13, y: 0.36 };
  for (const side of [-1, 1]) {
    const loop = Array.from({ length: sidesOfLoop + 1 }, (_, i) => {
      const angle = (i / sidesOfLoop) * fullTurn;
      const fromMiddle = loopCentre.fromMiddle + Math.cos(angle) * 0.12;
      return [side * fromMiddle, loopCentre.y + Math.sin(angle) * 0.1, 0];
    });
    mesh.append(tube(slot, gold, { points: loop, radius: 0.03 }));
  }
  return mesh;
}

function flagMesh() {
  const columns = 6;
  const rows = 4;
  const squareSize = 0.085;
  const waveAt = (column) => ({ x: Math.sin(column * 1.1) * 0.035, z: -column * squareSize });

  const pole = tube(slot, paleSilver, { points: [[0, 0, 0], [0, 0.95, 0]], radius: 0.009, sides: 5 });
  const mesh = new Mesh().append(pole);
  for (let column = 0; column < columns; column += 1)
    for (let row = 0; row < rows; row += 1) {
      const from = waveAt(column);
      const to = waveAt(column + 1);
      const bottom = 0.6 + row * squareSize;
      const top = bottom + squareSize;
      const colour = (column + row) % 2 ? black : cream;
      mesh.addTwoSidedFace(slot, colour,
        [from.x, bottom, from.z], [from.x, top, from.z],
        [to.x, top, to.z], [to.x, bottom, to.z]);
    }
  return mesh;
}

// Makes a wing in five parts. Two panels on each side slide out of the body at the same time. The second one slides further.
function animatedWing() {
  const body = roundedBox(slot, darkBlue, { centre: [0, 0.07, 0], size: [0.34, 0.12, 0.34], round: 0.04 });
  return {
    animation: {
      type: 'StarwingAnimation',
      StarwingLeft0_Transform: 'Left0', StarwingLeft1_Transform: 'Left1',
      StarwingRight0_Transform: 'Right0', StarwingRight1_Transform: 'Right1',
      StarwingLeft0_TargetPos: -0.22, StarwingLeft1_TargetPos: -0.46,
    },
    pieces: {
      Body: { mesh: body },
      Left0: { position: [-0.02, 0.1, 0], mesh: wingPanelMesh(-1, darkBlue) },
      Left1: { position: [-0.04, 0.115, -0.02], mesh: wingPanelMesh(-1, red) },
      Right0: { position: [0.02, 0.1, 0], mesh: wingPanelMesh(1, darkBlue) },
      Right1: { position: [0.04, 0.115, -0.02], mesh: wingPanelMesh(1, red) },
    },
  };
}

// Returns a panel that reaches from the body to one side: 1 for the right side, -1 for the left one. Its outer edge is higher and gold.
function wingPanelMesh(side, colour) {
  const halfThickness = 0.012;
  const innerEdge = { x: 0, height: 0, rear: -0.13, front: 0.13 }; // `rear` and `front` are z positions
  const outerEdge = { x: side * 0.34, height: 0.07, rear: -0.15, front: 0.02 };
  const endsOf = ({ x, height, rear, front }, y) => ({ rear: [x, y + height, rear], front: [x, y + height, front] });
  const outlineAt = (y) => {
    const inner = endsOf(innerEdge, y);
    const outer = endsOf(outerEdge, y);
    return [inner.rear, inner.front, outer.front, outer.rear];
  };
  const outer = endsOf(outerEdge, 0);
  const goldenEdge = tube(slot, gold, { points: [outer.rear, outer.front], radius: 0.014 });
  return closedLoftMesh(colour, [outlineAt(-halfThickness), outlineAt(halfThickness)]).append(goldenEdge);
}

// ---- for the nose ----

function bullHornsMesh() {
  const forehead = roundedBox(slot, [0.35, 0.2, 0.12], { centre: [0, 0.04, 0], size: [0.3, 0.09, 0.08], round: 0.03 });
  const mesh = new Mesh().append(forehead);
  // The horns point to the sides, and then bend upwards.
  const hornSections = [
    { fromMiddle: 0.14, y: 0.04, z: 0, radius: 0.045 },
    { fromMiddle: 0.34, y: 0.04, z: 0.03, radius: 0.042 },
    { fromMiddle: 0.5, y: 0.14, z: 0.08, radius: 0.028 },
    { fromMiddle: 0.54, y: 0.3, z: 0.13, radius: 0.004 },
  ];
  const radii = hornSections.map(({ radius }) => radius);
  for (const side of [-1, 1]) {
    const points = hornSections.map(({ fromMiddle, y, z }) => [fromMiddle * side, y, z]);
    mesh.append(tube(slot, cream, { points, radii, sides: 8 }));
  }
  return mesh;
}

const redNoseMesh = () => ball(slot, red, { centre: [0, 0.06, 0.06], radius: 0.13, sides: 14 });

// ---- for the tail ----

// Makes tin cans that are pulled along on strings.
function cansMesh() {
  const positions = [
    { x: -0.3, z: -0.4, colour: teal },
    { x: -0.1, z: -0.62, colour: red },
    { x: 0.12, z: -0.5, colour: gold },
    { x: 0.33, z: -0.7, colour: [0.75, 0.77, 0.82] },
  ];
  const mesh = new Mesh();
  for (const { x, z, colour } of positions) {
    const leftEnd = [x - 0.05, 0.04, z];
    const rightEnd = [x + 0.05, 0.04, z + 0.03];
    const topOfCan = [x, 0.06, z];
    const knotAtCar = [x * 0.6, 0.22, 0];
    const can = tube(slot, colour, { points: [leftEnd, rightEnd], radius: 0.036, sides: 8 });
    const string = tube(slot, black, { points: [topOfCan, knotAtCar], radius: 0.004, sides: 3 });
    mesh.append(can, string);
  }
  return mesh;
}

// Makes a tail that winds around an axis. The axis points backwards and a little upwards.
function pigTailMesh() {
  const pointCount = 14;
  const spiralRadius = 0.07;
  const turnPerPoint = 0.95; // radians; makes two turns in all
  const risePerPoint = 0.012;
  const distancePerPoint = 0.022; // backwards
  const spiral = Array.from({ length: pointCount }, (_, i) => {
    const angle = i * turnPerPoint;
    const axisHeight = 0.08 + i * risePerPoint;
    return [Math.sin(angle) * spiralRadius, axisHeight + Math.cos(angle) * spiralRadius, -i * distancePerPoint];
  });
  return tube(slot, pink, { points: spiral, radius: 0.024 });
}

// The accessories in each of the game's categories.
export const accessories = {
  c1: { Crown: crownMesh, Fin: sharkFinMesh, Duck: duckMesh, Saturn: animatedSaturn, Saucer: animatedSaucer },
  c2: { Blower: blowerMesh, Star: starMesh },
  c3: { Key: windUpKeyMesh, Flag: flagMesh, Starwing: animatedWing },
  c4: { Horns: bullHornsMesh, RedNose: redNoseMesh },
  c5: { Cans: cansMesh, Tail: pigTailMesh },
};

// Where the accessories of each category are mounted. The positions are in templates/mounts.mjs.
export const mountOfCategory = { c1: 'roof', c2: 'bonnet', c3: 'boot', c4: 'nose', c5: 'tail' };
export const numberOfCategory = (category) => Number(category.slice(1));
