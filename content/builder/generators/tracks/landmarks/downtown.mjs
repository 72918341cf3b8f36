// Landmarks of the track "Downtown". See ../landmarks.mjs for the coordinates that all landmarks use.
import { Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { concrete, glass, orange, red, steel, teal, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { poster, posterCount } from '../posters.mjs';
import { addBox, around, centred, levelSquare, uprightRectangle } from '../shapes.mjs';

// Makes the tallest tower of the city: a square base, nine glass levels that get narrower and twist as they rise, and an antenna.
export function makeSkyNeedleMesh() {
  const levelCount = 9;
  const levelHeight = 16;
  const glassTop = levelCount * levelHeight;
  const baseHalfSize = 19;

  // The outline of the tower where a level starts. `overhang` makes it wider, in metres.
  const outlineAt = (level, overhang = 0) => levelSquare(15 - level * 1.15 + overhang, level * levelHeight, level * 0.09);

  const mesh = new Mesh();
  mesh.addLoft('building', steel, [levelSquare(baseHalfSize, -4), levelSquare(baseHalfSize, 5)]);
  mesh.addLoft('light', warmLight, [levelSquare(baseHalfSize + 0.1, 3.6), levelSquare(baseHalfSize + 0.1, 4.2)], { top: false });

  for (let level = 0; level < levelCount; level += 1) {
    const lower = outlineAt(level);
    const upper = outlineAt(level + 1);
    mesh.addLoft('window', glass, [lower, upper], { top: level === levelCount - 1 });
    addSlab(mesh, outlineAt(level, 0.5), 0.7, level % 2 ? teal : white);
    lower.forEach((corner, i) => mesh.addBeam('light', yellow, corner, upper[i], 0.9)); // a line of light up each edge
  }

  // White spire, and the antenna that sticks out of it
  const spireTop = glassTop + 14;
  const antennaTip = glassTop + 42;
  mesh.addLoft('building', white, [levelSquare(4.5, glassTop), levelSquare(1.4, spireTop)]);
  mesh.addBeam('building', white, [0, spireTop - 4, 0], [0, antennaTip, 0], 0.8);
  addBox(mesh, 'light', warningLight, { x: centred(1), y: [antennaTip, antennaTip + 2], z: centred(1) });
  return mesh;
}

// Adds a slab with the given outline. It reaches `halfHeight` metres up and down from the outline.
function addSlab(mesh, outline, halfHeight, slabColour) {
  const bottom = outline.map(([x, y, z]) => [x, y - halfHeight, z]);
  const top = outline.map(([x, y, z]) => [x, y + halfHeight, z]);
  mesh.addLoft('building', slabColour, [bottom, top], { bottom: true });
}

// Makes a railway bridge that crosses the road on pillars, with a train on it.
// `width` is the distance between the pillars on both sides of the road. `length` is the length of the bridge, with the halls at its ends.
export function makeElevatedRailwayMesh(random, { width = 26, length = 110 } = {}) {
  const mesh = new Mesh();
  const end = length / 2;
  const pillarDistance = 21; // further away from the road
  const deckBottom = 8;
  const deckTop = 9.3;
  const hallLength = 12;
  const deckX = centred(end - 0.5); // the deck ends inside the halls

  for (let distance = width / 2; distance <= end; distance += pillarDistance)
    for (const x of [-distance, distance]) {
      const pillar = { x: around(x, 0.9), y: [-4, deckBottom], z: centred(1.2) };
      addBox(mesh, 'building', concrete, pillar, { top: false, bottom: false });
    }
  addBox(mesh, 'building', shade(teal, 0.8), { x: deckX, y: [deckBottom, deckTop], z: centred(2.6) }, { topColour: steel });
  for (const sideZ of [-2.7, 2.7]) // a line of light on each side
    addBox(mesh, 'light', orange, { x: deckX, y: [8.1, 8.35], z: around(sideZ, 0.06) }, { bottom: false, top: false });

  for (const x of [[-end, -end + hallLength], [end - hallLength, end]]) addRailwayHall(mesh, x, deckTop);

  const trainColour = random.pick([yellow, red, white]);
  const carDistance = 17.5;
  for (let car = 0; car < 4; car += 1) addRailwayCar(mesh, -34 + car * carDistance, trainColour);
  return mesh;
}

// Adds the hall that the track leads into at one end of the bridge. `x` is where the hall begins and ends. It has a gate on both sides.
function addRailwayHall(mesh, x, trackHeight) {
  const wallTop = 15;
  const gateX = [x[0] - 0.05, x[1] + 0.05];
  addBox(mesh, 'building', concrete, { x, y: [-4, wallTop], z: centred(4) }, { top: false, bottom: false });
  addBox(mesh, 'building', teal, { x: [x[0] - 0.4, x[1] + 0.4], y: [wallTop, wallTop + 0.6], z: centred(4.4) });
  addBox(mesh, 'building', shade(steel, 0.5), { x: gateX, y: [trackHeight, 13.8], z: centred(2.2) }, { top: false, bottom: false });
}

// Adds one car of the train. `rear` is the x of its rear end.
function addRailwayCar(mesh, rear, carColour) {
  addBox(mesh, 'building', carColour, { x: [rear, rear + 16.8], y: [9.7, 13], z: centred(1.6) }, { topColour: white });
  for (const sideZ of [-1.66, 1.66]) // a strip of lit windows on each side
    addBox(mesh, 'light', warmLight, { x: [rear + 0.8, rear + 16], y: [11.2, 12.3], z: around(sideZ, 0.02) }, { top: false, bottom: false });
}

// Makes a glazed passage high above the road, which leads from one house to another.
// `width` is its length across the road. `up` is the height of its underside.
export function makeSkyBridgeMesh(random, { width = 34, up = 13 } = {}) {
  const mesh = new Mesh();
  const x = centred(width / 2);
  const windowY = [up + 0.8, up + 3.8];
  const [windowBottom, windowTop] = windowY;
  const withoutEnds = { top: false, bottom: false };

  const bridgeColour = random.pick([orange, teal, white]);
  addBox(mesh, 'building', bridgeColour, { x, y: [up, windowBottom], z: centred(2.2) });    // floor
  addBox(mesh, 'window', glass, { x, y: windowY, z: centred(2) }, withoutEnds);
  addBox(mesh, 'building', bridgeColour, { x, y: [windowTop, up + 4.4], z: centred(2.3) }); // roof
  const postDistance = 4.25;
  for (let postX = -width / 2; postX <= width / 2; postX += postDistance)
    addBox(mesh, 'building', white, { x: around(postX, 0.15), y: windowY, z: centred(2.12) }, withoutEnds);
  addBox(mesh, 'light', warmLight, { x, y: [up - 0.12, up], z: centred(0.4) }, { top: false }); // lights the road
  return mesh;
}

// Makes a huge screen on a mast. `up` is the height of the picture's lower edge.
export function makeBigScreenMesh(random, { up = 9 } = {}) {
  const mesh = new Mesh();
  addBox(mesh, 'building', steel, { x: centred(0.8), y: [-3, up], z: [-1.3, -0.2] }, { bottom: false }); // mast
  addBox(mesh, 'building', steel, { x: centred(8.4), y: [up - 0.4, up + 8.4], z: [-1, 0] });             // box behind the picture
  const picture = uprightRectangle({ x: centred(8), y: [up, up + 8], z: 0.06 });
  mesh.addTexturedFace('poster', poster(random.integer(0, posterCount - 1)), ...picture);
  mesh.polygons.at(-1).colour = [1, 1, 1, 0]; // shines at night, see nightLight.mjs

  for (const bottom of [up - 0.45, up + 8.2]) { // a strip of light below and above the picture; both stick out of the box
    const stripColour = random.pick([teal, orange, yellow]);
    addBox(mesh, 'light', stripColour, { x: centred(8.5), y: [bottom, bottom + 0.25], z: [-0.1, 0.12] });
  }
  return mesh;
}

// Makes an obelisk on two steps, with a glowing tip.
export function makeObeliskMesh() {
  const mesh = new Mesh();
  const lowerStepTop = 0.6;
  const upperStepTop = 2.6;
  const shaftTop = 24;
  mesh.addLoft('building', concrete, [levelSquare(6, -1), levelSquare(6, lowerStepTop)]);                    // lower step
  mesh.addLoft('building', white, [levelSquare(4, lowerStepTop), levelSquare(3.6, upperStepTop)]);           // upper step
  mesh.addLoft('building', colour('#F7E3C6'), [levelSquare(1.9, upperStepTop), levelSquare(1.2, shaftTop)]); // shaft
  mesh.addLoft('light', yellow, [levelSquare(1.25, shaftTop), levelSquare(0.05, 27)]);                       // glowing tip
  return mesh;
}
