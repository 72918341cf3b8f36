// Things that stand beside streets: lamps, boards, benches and the like. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { brightColours, steel, warmLight, white } from '../palette.mjs';
import { poster, posterCount } from '../posters.mjs';
import { addBox, around, centred, uprightRectangle } from '../shapes.mjs';

// Makes a street lamp: a pole, and an arm that holds the light over the road.
export function makeLampMesh() {
  const mesh = new Mesh();
  const arm = { bottom: [0, 6.9, 0], top: [0, 7.5, 2.4] };
  const poleOutlines = [circlePoints(0.16, 5, -0.5), circlePoints(0.12, 5, 0.9), circlePoints(0.07, 5, 7)];
  mesh.addLoft('building', steel, poleOutlines, { top: false });
  mesh.addBeam('building', steel, arm.bottom, arm.top, 0.12);
  addBox(mesh, 'building', steel, { x: centred(0.16), y: [7.44, 7.56], z: [1.9, 3.1] }, { bottom: false }); // housing of the light

  // The light is a flat panel that faces downwards.
  const y = 7.43;
  const [right, left] = centred(0.14);
  const [back, front] = [1.95, 3.05];
  mesh.addFace('light', warmLight, [right, y, back], [left, y, back], [left, y, front], [right, y, front]);
  return mesh;
}

// Makes a billboard on two posts, with three lamps above the poster.
export function makeBillboardMesh(random) {
  const mesh = new Mesh();
  const posterArea = poster(random.integer(0, posterCount - 1));
  const postBottom = -5; // reaches the ground where it is lower than the road
  for (const postX of [-2.6, 2.6]) mesh.addBeam('building', steel, [postX, postBottom, 0], [postX, 3.2, 0], 0.24);
  addBox(mesh, 'building', steel, { x: centred(4.2), y: [3, 7.1], z: [-0.2, 0.12] }); // board

  mesh.addTexturedFace('poster', posterArea, ...uprightRectangle({ x: centred(4), y: [3.15, 6.95], z: 0.16 }));
  mesh.polygons.at(-1).colour = [1, 1, 1, 0.2]; // the lamps light it up at night, see nightLight.mjs

  for (const lampX of [-2.5, 0, 2.5]) {
    const arm = { rear: [lampX, 7.05, 0], front: [lampX, 7.3, 0.6] };
    addBox(mesh, 'light', warmLight, { x: around(lampX, 0.2), y: [7.2, 7.3], z: [0.5, 0.8] });
    mesh.addBeam('building', steel, arm.rear, arm.front, 0.07);
  }
  return mesh;
}

// Makes a low board with arrows that stands on the outside of a bend. `bend` is 1 for a bend to the right, and -1 for a bend to the left.
export function makeBendBoardMesh(random, bend = 1) {
  const mesh = new Mesh();
  const arrowCount = 4;
  for (const postX of [-1.7, 1.7]) mesh.addBeam('building', steel, [postX, -3, -0.1], [postX, 1.9, -0.1], 0.14);
  const corners = uprightRectangle({ x: centred(2.3), y: [1.1, 2.25], z: 0 });
  const partOfPicture = bend > 0 ? [0, 0, arrowCount, 1] : [arrowCount, 0, 0, 1]; // mirrored for a bend to the left
  mesh.addTexturedFace('arrows', partOfPicture, ...corners);
  mesh.addFace('building', steel, ...corners.map(([x, y, z]) => [-x, y, z - 0.04])); // back
  return mesh;
}

// Makes a wooden bench.
export function makeBenchMesh() {
  const mesh = new Mesh();
  const wood = colour('#B8693F');
  const x = centred(1);
  const plankWidth = 0.13;
  const seatBottom = 0.42;
  for (const plankZ of [-0.21, -0.05, 0.11]) // planks of the seat
    addBox(mesh, 'building', wood, { x, y: [seatBottom, 0.47], z: [plankZ, plankZ + plankWidth] });
  for (const plankY of [0.6, 0.78]) // planks of the backrest
    addBox(mesh, 'building', shade(wood, 1.08), { x, y: [plankY, plankY + plankWidth], z: [-0.28, -0.23] });

  for (const legX of [-0.8, 0.8]) {
    addBox(mesh, 'building', steel, { x: around(legX, 0.03), y: [-0.1, seatBottom], z: [-0.19, 0.21] }, { bottom: false, top: false });
    addBox(mesh, 'building', steel, { x: around(legX, 0.03), y: [0.3, 0.9], z: [-0.31, -0.27] }); // holds the backrest
  }
  return mesh;
}

// Makes a flag on a pole. The cloth waves: its two halves hang at different angles.
export function makeFlagMesh(random) {
  const mesh = new Mesh();
  const flagColour = random.pick(brightColours);
  const edgeAtPole = { top: [0, 6.4, 0.05], bottom: [0, 3.3, 0.05] };
  const fold = { top: [0.5, 6.2, 0.5], bottom: [0.45, 3.2, 0.55] };
  const freeEdge = { top: [1.1, 6.4, 0.6], bottom: [1.05, 3.4, 0.5] };
  mesh.addBeam('building', white, [0, -0.5, 0], [0, 6.5, 0], 0.1); // pole
  mesh.addTwoSidedFace('building', flagColour, edgeAtPole.bottom, edgeAtPole.top, fold.top, fold.bottom);
  mesh.addTwoSidedFace('building', shade(flagColour, 0.85), fold.bottom, fold.top, freeEdge.top, freeEdge.bottom);
  return mesh;
}

// Makes a striped parasol with a small table in front of it.
export function makeParasolMesh(random) {
  const mesh = new Mesh();
  mesh.addBeam('building', white, [0, -0.3, 0], [0, 2.5, 0], 0.08); // pole
  const stripeColours = [random.pick(brightColours), white];
  const sides = 8;
  const edge = circlePoints(1.5, sides, 2.1);
  const tip = [0, 2.75, 0];
  edge.forEach((point, i) => mesh.addTwoSidedFace('building', stripeColours[i % 2], edge[(i + 1) % sides], tip, point));

  const tableTopBottom = 0.6;
  addBox(mesh, 'building', white, { x: centred(0.5), y: [tableTopBottom, 0.68], z: [0.5, 1.3] });
  addBox(mesh, 'building', white, { x: centred(0.05), y: [-0.1, tableTopBottom], z: [0.85, 0.95] }, { bottom: false }); // leg
  return mesh;
}

// Makes a stack of one to three shipping containers with ribs on their front.
export function makeContainerMesh(random) {
  const mesh = new Mesh();
  const levelHeight = 2.6;
  const gap = 0.05; // between two containers
  const levelCount = random.integer(1, 3);
  for (let level = 0; level < levelCount; level += 1) {
    const containerColour = random.pick(brightColours);
    const middleX = random.between(-0.3, 0.3); // because nobody stacks containers exactly
    const floor = level * levelHeight;
    const isStacked = level > 0;
    const bottom = isStacked ? floor : floor - 1; // the lowest container reaches into sloping ground
    const container = { x: [-3 + middleX, 3 + middleX], y: [bottom, floor + levelHeight - gap], z: centred(1.2) };
    addBox(mesh, 'building', containerColour, container, { bottom: isStacked, topColour: shade(containerColour, 0.85) });
    addContainerRibs(mesh, middleX, floor, shade(containerColour, 0.78));
    const filling = { x: centred(2.65), y: [floor - gap, floor], z: centred(1.15) }; // hides the sky behind the gap below
    if (isStacked) addBox(mesh, 'building', steel, filling, { top: false, bottom: false });
  }
  return mesh;
}

// Adds the upright ribs on the front of a container.
function addContainerRibs(mesh, middleX, floor, ribColour) {
  const ribWidth = 0.25;
  const ribDistance = 0.75;
  const y = [floor + 0.15, floor + 2.4];
  const z = 1.22; // a little in front of the container
  for (let x = -2.6; x < 2.8; x += ribDistance) {
    const left = x + ribWidth + middleX;
    const right = x + middleX;
    mesh.addFace('building', ribColour, ...uprightRectangle({ x: [right, left], y, z }));
  }
}
