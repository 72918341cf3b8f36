// Makes the things that players can put on their car for fun. Each stands on the origin and faces +z.
//
// A function returns one mesh, or, if parts of the accessory move, an object with
//   animation   component that moves the parts
//   pieces      for each part its mesh and, unless it is at the origin, its position and rotation
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { ball, cushion, tube, turnOutwards } from './details.mjs';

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

const closedLoft = (colour, rings) => turnOutwards(new Mesh().addLoft(slot, colour, rings, { bottom: true }));

// ---- for the roof ----

function crown() {
  const ringAt = (y, radius, tipHeight = 0) => Array.from({ length: 16 }, (_, i) => {
    const angle = (i / 16) * fullTurn;
    const isTip = i % 4 === 0;
    const isNotch = i % 4 === 2;
    const rise = isTip ? tipHeight : isNotch ? -tipHeight * 0.4 : 0;
    return [Math.sin(angle) * radius, y + rise, Math.cos(angle) * radius];
  });
  const outside = new Mesh().addLoft(slot, gold, [ringAt(0, 0.2), ringAt(0.07, 0.21), ringAt(0.2, 0.25, 0.1)], { top: false });
  const inside = new Mesh().addLoft(slot, [0.75, 0.52, 0.12], [ringAt(0, 0.19), ringAt(0.2, 0.24, 0.1)], { top: false });
  inside.polygons.forEach(({ points }) => points.reverse());

  const mesh = outside.append(inside);
  for (let i = 0; i < 4; i += 1) {
    const angle = (i / 4) * fullTurn;
    mesh.append(ball(slot, i % 2 ? red : teal, [Math.sin(angle) * 0.25, 0.31, Math.cos(angle) * 0.25], 0.03, 6)); // jewel on a tip
  }
  return mesh;
}

function sharkFin() {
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
  return turnOutwards(new Mesh().addLoft(slot, [0.42, 0.5, 0.62], rings));
}

function duck() {
  const yellow = [1, 0.82, 0.2];
  return new Mesh().append(
    ball(slot, yellow, [0, 0.13, 0], 0.16), // body
    ball(slot, yellow, [0, 0.33, 0.08], 0.11), // head
    cushion(slot, [1, 0.5, 0.12], [0, 0.31, 0.2], [0.1, 0.035, 0.1], { round: 0.015 }), // beak
    ball(slot, black, [0.06, 0.37, 0.16], 0.018, 6),
    ball(slot, black, [-0.06, 0.37, 0.16], 0.018, 6),
    cushion(slot, yellow, [0, 0.2, -0.17], [0.12, 0.05, 0.12], { round: 0.02, pitch: -40 })); // tail
}

function saturn() {
  const stripeColour = (colour, { points: [[, y]] }) => (Math.abs(y * 22) % 2 < 1 ? colour : [0.98, 0.8, 0.5]);
  const planet = ball(slot, [0.95, 0.62, 0.3], [0, 0, 0], 0.17, 14).coloured(stripeColour);
  const spot = ball(slot, red, [0.13, 0.03, 0.08], 0.035, 6);
  return {
    animation: { type: 'SaturnAnimation', saturn_Transform: 'Planet', saturnRing_Transform: 'Ring' },
    pieces: {
      Stand: { mesh: tube(slot, silver, [[0, 0, 0], [0, 0.2, 0]], 0.014, 6) },
      Planet: { position: [0, 0.38, 0], mesh: planet.append(spot) },
      Ring: { position: [0, 0.38, 0], rotation: [0, 0, 16], mesh: flatRing(0.22, 0.34) },
    },
  };
}

function flatRing(innerRadius, outerRadius) {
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

function flyingSaucer() {
  const hullSections = [{ radius: 0.08, y: -0.07 }, { radius: 0.3, y: -0.01 }, { radius: 0.3, y: 0.015 }, { radius: 0.12, y: 0.07 }];
  const hull = closedLoft([0.72, 0.75, 0.85], hullSections.map(({ radius, y }) => circlePoints(radius, 16, y)));
  const dome = ball(slot, teal, [0, 0.07, 0], 0.12, 10);
  const lamps = Array.from({ length: 6 }, (_, i) => {
    const angle = (i * fullTurn) / 6;
    return ball(slot, i % 2 ? gold : red, [Math.sin(angle) * 0.25, -0.03, Math.cos(angle) * 0.25], 0.025, 6);
  });
  return {
    animation: { type: 'AccessoriesAnimation', accessoriesGO_Transform: 'Saucer' },
    pieces: { Saucer: { position: [0, 0.42, 0], mesh: hull.append(dome, ...lamps) } },
  };
}

// ---- for the bonnet ----

// Makes a supercharger that sticks out of the bonnet, with three intakes and six pipes.
function blower() {
  const mesh = new Mesh().append(
    cushion(slot, [0.62, 0.64, 0.7], [0, 0.07, 0], [0.3, 0.16, 0.38], { round: 0.03 }),
    cushion(slot, brightSilver, [0, 0.2, 0], [0.34, 0.13, 0.26], { round: 0.03 }));
  for (const x of [-0.1, 0, 0.1]) mesh.append(cushion(slot, black, [x, 0.2, 0.13], [0.08, 0.08, 0.02], { round: 0.02 }));
  for (const x of [-0.17, 0.17])
    for (const z of [-0.12, 0, 0.12]) {
      const pipe = [[x, 0.05, z], [x * 1.5, 0.1, z], [x * 1.75, 0.06, z - 0.05]];
      mesh.append(tube(slot, paleSilver, pipe, 0.018, 6));
    }
  return mesh;
}

function star() {
  const outlineAt = (z, outerRadius) => Array.from({ length: 10 }, (_, i) => {
    const angle = (i * fullTurn) / 10;
    const radius = i % 2 ? outerRadius * 0.42 : outerRadius;
    return [Math.sin(angle) * radius, 0.13 + Math.cos(angle) * radius, z];
  });
  const stand = tube(slot, silver, [[0, 0, 0], [0, 0.06, 0]], 0.012, 6);
  return closedLoft(gold, [outlineAt(-0.015, 0.09), outlineAt(0.015, 0.09)]).append(stand);
}

// ---- for the boot ----

// Makes a key as on clockwork toys.
function windUpKey() {
  const mesh = tube(slot, brightSilver, [[0, 0, 0], [0, 0.26, 0]], 0.028, 8);
  for (const side of [-1, 1]) {
    const loop = Array.from({ length: 11 }, (_, i) => {
      const angle = (i / 10) * fullTurn;
      return [side * (0.13 + Math.cos(angle) * 0.12), 0.36 + Math.sin(angle) * 0.1, 0];
    });
    mesh.append(tube(slot, gold, loop, 0.03, 6));
  }
  return mesh;
}

function chequeredFlag() {
  const columns = 6;
  const rows = 4;
  const squareSize = 0.085;
  const waveAt = (column) => ({ x: Math.sin(column * 1.1) * 0.035, z: -column * squareSize });

  const mesh = tube(slot, paleSilver, [[0, 0, 0], [0, 0.95, 0]], 0.009, 5); // pole
  for (let column = 0; column < columns; column += 1)
    for (let row = 0; row < rows; row += 1) {
      const from = waveAt(column);
      const to = waveAt(column + 1);
      const bottom = 0.6 + row * squareSize;
      const top = bottom + squareSize;
      const colour = (column + row) % 2 ? black : cream;
      mesh.addTwoSidedFace(slot, colour, [from.x, bottom, from.z], [from.x, top, from.z], [to.x, top, to.z], [to.x, bottom, to.z]);
    }
  return mesh;
}

// Makes a wing in five parts. Two panels on each side come out of the body one after the other.
function unfoldingWing() {
  const panel = (side, colour) => {
    const outlineAt = (y) => [[0, y, -0.13], [0, y, 0.13], [side * 0.34, y + 0.07, 0.02], [side * 0.34, y + 0.07, -0.15]];
    const edge = tube(slot, gold, [[side * 0.34, 0.07, -0.15], [side * 0.34, 0.07, 0.02]], 0.014, 6);
    return closedLoft(colour, [outlineAt(-0.012), outlineAt(0.012)]).append(edge);
  };
  return {
    animation: {
      type: 'StarwingAnimation',
      StarwingLeft0_Transform: 'Left0', StarwingLeft1_Transform: 'Left1',
      StarwingRight0_Transform: 'Right0', StarwingRight1_Transform: 'Right1',
      StarwingLeft0_TargetPos: -0.22, StarwingLeft1_TargetPos: -0.46,
    },
    pieces: {
      Body: { mesh: cushion(slot, darkBlue, [0, 0.07, 0], [0.34, 0.12, 0.34], { round: 0.04 }) },
      Left0: { position: [-0.02, 0.1, 0], mesh: panel(-1, darkBlue) },
      Left1: { position: [-0.04, 0.115, -0.02], mesh: panel(-1, red) },
      Right0: { position: [0.02, 0.1, 0], mesh: panel(1, darkBlue) },
      Right1: { position: [0.04, 0.115, -0.02], mesh: panel(1, red) },
    },
  };
}

// ---- for the nose ----

function bullHorns() {
  const mesh = cushion(slot, [0.35, 0.2, 0.12], [0, 0.04, 0], [0.3, 0.09, 0.08], { round: 0.03 });
  for (const side of [-1, 1]) {
    const horn = [[0.12 * side, 0.04, 0], [0.34 * side, 0.04, 0.03], [0.5 * side, 0.14, 0.08], [0.54 * side, 0.3, 0.13]];
    mesh.append(tube(slot, cream, horn, [0.045, 0.042, 0.028, 0.004], 8));
  }
  return mesh;
}

const redNose = () => ball(slot, red, [0, 0.06, 0.06], 0.13, 14);

// ---- for the tail ----

// Makes tin cans that are pulled along on strings.
function cans() {
  const positions = [
    { x: -0.3, z: -0.4, colour: teal },
    { x: -0.1, z: -0.62, colour: red },
    { x: 0.12, z: -0.5, colour: gold },
    { x: 0.33, z: -0.7, colour: [0.75, 0.77, 0.82] },
  ];
  const mesh = new Mesh();
  for (const { x, z, colour } of positions)
    mesh.append(
      tube(slot, colour, [[x - 0.05, 0.04, z], [x + 0.05, 0.04, z + 0.03]], 0.036, 8),
      tube(slot, black, [[x, 0.06, z], [x * 0.6, 0.22, 0]], 0.004, 3)); // string
  return mesh;
}

function pigTail() {
  const spiral = Array.from({ length: 14 }, (_, i) => [Math.sin(i * 0.95) * 0.07, 0.08 + i * 0.012 + Math.cos(i * 0.95) * 0.07, -i * 0.022]);
  return tube(slot, pink, spiral, 0.024, 6);
}

// The accessories in each of the game's categories.
export const accessories = {
  c1: { Crown: crown, Fin: sharkFin, Duck: duck, Saturn: saturn, Saucer: flyingSaucer },
  c2: { Blower: blower, Star: star },
  c3: { Key: windUpKey, Flag: chequeredFlag, Starwing: unfoldingWing },
  c4: { Horns: bullHorns, RedNose: redNose },
  c5: { Cans: cans, Tail: pigTail },
};

// Where the accessories of each category are mounted. The positions are in templates/mounts.mjs.
export const mountOfCategory = { c1: 'roof', c2: 'bonnet', c3: 'boot', c4: 'nose', c5: 'tail' };
export const numberOfCategory = (category) => Number(category.slice(1));
