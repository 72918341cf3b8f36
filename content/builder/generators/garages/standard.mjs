// Makes the garage that every player has from the beginning: a square workshop at the sea, with the car's podium in its middle.
//
// The camera circles the car inside the room, so all four walls are visible. Each wall is built at x = +11 m, facing the
// middle of the room, and is then turned into its place. For a viewer in the room, z runs from right (-) to left (+) on it.
// Objects on a wall are boxes that start at the wall and reach into the room, towards smaller x.
//
// Coordinates are in metres: x right, y up, z forward. Materials: "light" glows, "building" is lit by the sun.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour, mix, Random, shade } from '../../lib/vector.mjs';
import { addGarland, addRing, addTyreStack, meshObjectWriter } from '../landing.mjs';
import { poster } from '../tracks/posters.mjs';
import { props } from '../tracks/props.mjs';

const wallDistance = 11; // from the middle of the room to each wall
const roomHeight = 6.4;

const navy = colour('#1E2547');
const upperWallPurple = colour('#6B57B5');
const lowerWallBlue = colour('#3D3F8C');
const steel = colour('#4A4F7A');
const orange = colour('#FF6B2C');
const teal = colour('#1CC8B7');
const yellow = colour('#FFC93C');
const red = colour('#F0384B');
const white = colour('#F4ECE4');
const wood = colour('#B9764C');
const warmLight = colour('#FFE0A0');
const neonLight = colour('#2FE6D2');

// ---- floor and ceiling ----

function floor() {
  const mesh = new Mesh();
  const tileColours = ['#4B4A94', '#56549F'].map(colour);
  const tile = 2.2;
  for (let column = -5; column < 5; column += 1)
    for (let row = -5; row < 5; row += 1) {
      const [left, right] = [column * tile, (column + 1) * tile];
      const [back, front] = [row * tile, (row + 1) * tile];
      mesh.addFace('building', tileColours[(column + row) & 1], [left, 0, back], [left, 0, front], [right, 0, front], [right, 0, back]);
    }

  const ringColour = (segment) => (segment % 2 ? white : orange);
  addRing(mesh, { innerRadius: 4.5, outerRadius: 4.9, height: 0.015, sides: 48, colourAt: ringColour }); // around the podium

  // Two yellow lines lead to each of the two doors.
  const lineHeight = 0.012;
  for (const doorZ of [-4.4, 4.4])
    for (const lineOffset of [-2, 2]) {
      const [from, to] = [doorZ + lineOffset - 0.08, doorZ + lineOffset + 0.08];
      mesh.addFace('building', yellow, [5.6, lineHeight, from], [5.6, lineHeight, to], [wallDistance, lineHeight, to], [wallDistance, lineHeight, from]);
    }
  return mesh;
}

function ceiling() {
  const mesh = new Mesh();
  mesh.addBox('building', colour('#2A2B63'), [-wallDistance, roomHeight, -wallDistance], [wallDistance, roomHeight + 0.2, wallDistance]);
  for (let x = -8.8; x <= 9; x += 4.4) // beams
    mesh.addBox('building', navy, [x - 0.16, roomHeight - 0.45, -wallDistance], [x + 0.16, roomHeight, wallDistance]);

  // A hexagon of light tubes hangs above the car.
  const corners = circlePoints(3.4, 6, roomHeight - 1);
  corners.forEach((corner, i) => {
    const [x, , z] = corner;
    mesh.addBeam('light', i % 2 ? warmLight : neonLight, corner, corners[(i + 1) % 6], 0.14);
    mesh.addBeam('building', navy, corner, [x, roomHeight, z], 0.04); // cable
  });

  for (const z of [-7.6, 7.6])
    for (const x of [-6.6, 0, 6.6]) {
      mesh.addBox('building', navy, [x - 1.5, roomHeight - 0.72, z - 0.2], [x + 1.5, roomHeight - 0.6, z + 0.2]); // lamp housing
      mesh.addBox('light', white, [x - 1.4, roomHeight - 0.76, z - 0.1], [x + 1.4, roomHeight - 0.72, z + 0.1]); // its tube
    }
  return mesh;
}

// ---- the four walls ----

// Returns a wall without anything on it.
function plainWall() {
  const mesh = new Mesh();
  mesh.addBox('building', lowerWallBlue, [wallDistance, 0, -wallDistance], [wallDistance + 0.3, 1.2, wallDistance], { topColour: orange });
  mesh.addBox('building', orange, [wallDistance + 0.02, 1.2, -wallDistance], [wallDistance + 0.3, 1.32, wallDistance]); // border
  mesh.addBox('building', upperWallPurple, [wallDistance + 0.06, 1.32, -wallDistance], [wallDistance + 0.3, roomHeight, wallDistance]);
  for (const z of [-wallDistance + 0.25, wallDistance - 0.25]) // pillars in the corners
    mesh.addBox('building', navy, [wallDistance - 0.35, 0, z - 0.25], [wallDistance + 0.1, roomHeight, z + 0.25]);
  return mesh;
}

// Returns the wall with the two roller doors, and a poster between them.
function doorWall() {
  const mesh = plainWall().append(rollerDoor(-4.4, teal), rollerDoor(4.4, orange));
  const x = wallDistance - 0.05;
  return mesh.addTexturedFace('poster', poster(1), [x, 1.75, 1.25], [x, 2.9, 1.25], [x, 2.9, -1.25], [x, 1.75, -1.25]);
}

// Returns a door of six horizontal panels with a strip of light above it. The fourth panel has windows.
function rollerDoor(z, doorColour) {
  const door = new Mesh();
  door.addBox('building', navy, [wallDistance - 0.12, 0, z - 2.6], [wallDistance + 0.1, 4.5, z + 2.6]); // frame
  for (let panel = 0; panel < 6; panel += 1) {
    const bottom = 0.08 + panel * 0.68;
    const top = 0.72 + panel * 0.68;
    door.addBox('building', shade(doorColour, panel % 2 ? 0.94 : 1), [wallDistance - 0.2, bottom, z - 2.3], [wallDistance, top, z + 2.3]);
    if (panel !== 3) continue;
    for (const windowOffset of [-1.6, -0.55, 0.5, 1.55])
      door.addBox('light', warmLight, [wallDistance - 0.23, bottom + 0.14, z + windowOffset - 0.4], [wallDistance, top - 0.14, z + windowOffset + 0.4]);
  }
  return door.addBox('light', neonLight, [wallDistance - 0.24, 4.56, z - 2.4], [wallDistance - 0.1, 4.66, z + 2.4]);
}

// Returns the wall with the large windows. The sunset outside is painted on a board half a metre behind the glass.
function windowWall() {
  const sill = 0.95; // height of the lower edge of the windows
  const lintel = 5.3; // height of their upper edge
  const outside = wallDistance + 0.5;
  const mesh = new Mesh();
  mesh.addBox('building', lowerWallBlue, [wallDistance, 0, -wallDistance], [outside, sill, wallDistance], { topColour: white });
  mesh.addBox('building', upperWallPurple, [wallDistance, lintel, -wallDistance], [outside, roomHeight, wallDistance]);

  const windowCount = 5;
  for (let i = 0; i <= windowCount; i += 1) {
    const z = -wallDistance + (i * 2 * wallDistance) / windowCount;
    mesh.addBox('building', navy, [wallDistance - 0.1, 0, z - 0.22], [outside, roomHeight, z + 0.22]); // pillar
    if (i < windowCount) // crossbar
      mesh.addBox('building', navy, [wallDistance + 0.12, 3.9, z], [wallDistance + 0.24, 4, z + (2 * wallDistance) / windowCount]);
  }
  return mesh.append(paintedSunset({ x: outside, bottom: sill, top: lintel }));
}

// Returns the picture behind the windows: sea and sky, the setting sun, a city, and the sun's reflection on the water.
function paintedSunset({ x, bottom, top }) {
  const horizon = 2.1;
  const sunZ = 2.4;
  const picture = new Mesh();
  const paintBand = (low, high, lowColour, highColour) => picture.addFace(
    'light', [lowColour, highColour, highColour, lowColour],
    [x, low, wallDistance], [x, high, wallDistance], [x, high, -wallDistance], [x, low, -wallDistance]);
  // Paints a shape whose corners are [z, y]. Shapes must cover each other, so each layer is a few centimetres in front of the last.
  const paint = (shapeColour, distanceFromBoard, outline) =>
    picture.addTwoSidedFace('light', shapeColour, ...outline.map(([z, y]) => [x - distanceFromBoard, y, z]));

  paintBand(bottom, horizon, colour('#1F7F9E'), colour('#F0A080')); // sea
  paintBand(horizon, 3.4, colour('#FFB070'), colour('#F2788A')); // lower sky
  paintBand(3.4, top, colour('#F2788A'), colour('#5A3F9E')); // upper sky

  const sun = Array.from({ length: 24 }, (_, i) => {
    const angle = (i / 24) * Math.PI * 2;
    return [sunZ + Math.cos(angle) * 0.85, Math.max(horizon, horizon + 0.35 + Math.sin(angle) * 0.85)];
  });
  paint(colour('#FFE9A8'), 0.03, sun);

  const random = new Random('skyline');
  paintHouses(random, paint, horizon);
  for (let i = 0; i < 9; i += 1) { // reflection of the sun
    const y = horizon - 0.12 - i * 0.12;
    const halfWidth = 0.8 - i * 0.05 + random.between(-0.2, 0.2);
    paint(colour('#FFD79A'), 0.03, [[sunZ - halfWidth, y], [sunZ - halfWidth, y + 0.04], [sunZ + halfWidth, y + 0.04], [sunZ + halfWidth, y]]);
  }
  return picture;
}

// Paints a row of houses with lit windows. Houses are lower near the sun, and leave a gap in front of it.
function paintHouses(random, paint, horizon) {
  const gapZ = 2.2;
  let startZ = -wallDistance;
  while (startZ < wallDistance) {
    const width = random.between(0.35, 0.9);
    const distanceFromGap = Math.abs(startZ - gapZ);
    if (distanceFromGap > 1.9) {
      const endZ = startZ + width;
      const roof = horizon + random.between(0.25, 1.5) * Math.min(1, 0.35 + distanceFromGap / 9);
      const wallColour = mix(colour('#8E4C9A'), colour('#5B3A8E'), random.next());
      paint(wallColour, 0.05, [[startZ, horizon], [startZ, roof], [endZ, roof], [endZ, horizon]]);
      for (let y = horizon + 0.15; y < roof - 0.15; y += 0.2) {
        const isLit = random.chance(0.5);
        if (isLit) paint(warmLight, 0.07, [[startZ + 0.1, y], [startZ + 0.1, y + 0.07], [startZ + 0.22, y + 0.07], [startZ + 0.22, y]]);
      }
    }
    startZ += width + random.between(0, 0.25);
  }
}

// Returns the wall with two shelves full of wheels, and two posters between them.
function shelfWall() {
  return plainWall().append(wheelShelf(-7.7), wheelShelf(7.7), framedPoster(-2.6, 0), framedPoster(2.6, 3));
}

// Returns a shelf with five wheels on each of its three lower boards.
function wheelShelf(z) {
  const shelf = new Mesh();
  const [front, back] = [wallDistance - 0.75, wallDistance - 0.05];
  for (const side of [-1.9, 1.9]) shelf.addBox('building', navy, [front, 0, z + side - 0.06], [back, 4, z + side + 0.06]);

  const rimColours = [orange, teal, white, yellow, red];
  for (let board = 0; board < 4; board += 1) {
    const y = 0.25 + board * 1.05;
    shelf.addBox('building', orange, [front, y - 0.08, z - 1.9], [back, y, z + 1.9]);
    const isTopBoard = board === 3;
    if (isTopBoard) continue;
    for (let i = 0; i < 5; i += 1) {
      const rimColour = rimColours[(i + board * 2) % rimColours.length];
      shelf.append(wheel(rimColour).moved([wallDistance - 0.4, y + 0.34, z - 1.5 + i * 0.75]));
    }
  }
  return shelf;
}

// Returns a wheel whose axle runs along x. Profiles are lists of [along the axle, radius].
function wheel(rimColour) {
  const tyre = new Mesh().addLatheShape('building', colour('#23264A'), [[-0.13, 0.17], [-0.13, 0.33], [0.13, 0.33], [0.13, 0.17]], 12);
  const rim = new Mesh().addLatheShape('building', rimColour, [[-0.1, 0.001], [-0.1, 0.18]], 6);
  return tyre.append(rim);
}

// Returns a framed picture with a lamp above it.
function framedPoster(z, posterNumber) {
  const x = wallDistance - 0.1;
  return new Mesh()
    .addBox('building', navy, [wallDistance - 0.08, 2.25, z - 2.45], [wallDistance + 0.06, 4.65, z + 2.45])
    .addTexturedFace('poster', poster(posterNumber), [x, 2.35, z + 2.3], [x, 4.55, z + 2.3], [x, 4.55, z - 2.3], [x, 2.35, z - 2.3])
    .addBox('light', warmLight, [wallDistance - 0.4, 4.78, z - 1.4], [wallDistance - 0.2, 4.86, z + 1.4]);
}

// Returns the wall where cars are repaired: two benches with tools above them, cupboards, and a compressor.
function workshopWall() {
  const random = new Random('tools');
  const mesh = plainWall();
  for (const z of [-6.2, 1.2]) mesh.append(workbench(z), toolBoard(z, random));
  mesh.append(cupboard(-2.6, yellow), cupboard(5.1, teal), cupboard(6.4, orange));

  const compressor = new Mesh().addLoft('building', red, [circlePoints(0.5, 10, 0.15), circlePoints(0.55, 10, 0.35), circlePoints(0.55, 10, 1.5), circlePoints(0.3, 10, 1.75)]);
  return mesh.append(compressor.moved([wallDistance - 0.8, 0, 8.4]));
}

// Returns a bench with four drawer units below it.
function workbench(z) {
  const bench = new Mesh().addBox('building', wood, [wallDistance - 1.15, 0.95, z - 2.3], [wallDistance, 1.08, z + 2.3]);
  for (let unit = 0; unit < 4; unit += 1) {
    const from = z - 2.2 + unit * 1.12;
    const to = z - 1.15 + unit * 1.12;
    bench.addBox('building', unit % 2 ? red : shade(red, 0.9), [wallDistance - 1.05, 0.08, from], [wallDistance, 0.95, to]);
    for (const handleY of [0.3, 0.55, 0.8])
      bench.addBox('building', white, [wallDistance - 1.09, handleY, from + 0.25], [wallDistance - 1.04, handleY + 0.05, to - 0.25]);
  }
  return bench;
}

// Returns a board with a row of tools of random length, and a strip of light above it.
function toolBoard(z, random) {
  const board = new Mesh().addBox('building', teal, [wallDistance - 0.04, 1.6, z - 2.2], [wallDistance + 0.07, 3.5, z + 2.2]);
  for (let toolZ = z - 1.9; toolZ < z + 1.9; toolZ += 0.42) {
    const top = random.between(2.9, 3.25);
    const length = random.between(0.5, 1.1);
    const toolColour = random.pick([white, yellow, orange, navy]);
    board.addBox('building', toolColour, [wallDistance - 0.12, top - length, toolZ], [wallDistance - 0.04, top, toolZ + 0.08]); // handle
    board.addBox('building', toolColour, [wallDistance - 0.13, top - 0.05, toolZ - 0.06], [wallDistance - 0.04, top + 0.12, toolZ + 0.14]); // head
  }
  return board.addBox('light', neonLight, [wallDistance - 0.2, 3.75, z - 2.2], [wallDistance - 0.06, 3.85, z + 2.2]);
}

// Returns a cupboard with two doors and their handles.
function cupboard(z, doorColour) {
  const mesh = new Mesh();
  mesh.addBox('building', doorColour, [wallDistance - 0.9, 0, z - 0.58], [wallDistance, 2.6, z + 0.58]);
  mesh.addBox('building', navy, [wallDistance - 0.93, 0.1, z - 0.03], [wallDistance - 0.88, 2.5, z + 0.03]); // gap between the doors
  for (const side of [-0.14, 0.14])
    mesh.addBox('building', white, [wallDistance - 0.97, 1.2, z + side - 0.03], [wallDistance - 0.88, 1.5, z + side + 0.03]);
  return mesh;
}

// ---- things in the room ----

function furniture() {
  const random = new Random('garage');
  const mesh = new Mesh();
  const tyreStacks = [{ x: -8.9, z: 8.9, count: 4 }, { x: -7.9, z: 9.4, count: 3 }, { x: 9.2, z: 0.4, count: 3 }, { x: 9, z: -0.7, count: 2 }];
  for (const { x, z, count } of tyreStacks) addTyreStack(mesh, { x, z, count });

  for (const { x, z } of [{ x: -9.4, z: -9.2 }, { x: 9.3, z: 9.2 }]) {
    mesh.append(plantPot().moved([x, 0, z]));
    mesh.append(props.palm(random).placedAt([x, 0.6, z], random.between(0, 360), 0.42));
  }

  const coneX = 6.4; // beside the lines to the doors
  for (const z of [2, -2, 6.8, -6.8]) {
    mesh.addBox('building', navy, [coneX - 0.24, 0, z - 0.24], [coneX + 0.24, 0.05, z + 0.24]); // base of the cone
    mesh.append(trafficCone().moved([coneX, 0, z]));
  }

  mesh.append(toolTrolley());

  // Chains of lights connect the corners of the room.
  const cornerDistance = wallDistance - 0.4;
  const corners = [[-cornerDistance, -cornerDistance], [-cornerDistance, cornerDistance], [cornerDistance, cornerDistance], [cornerDistance, -cornerDistance]];
  corners.forEach((corner, i) => addGarland(mesh, corner, corners[(i + 1) % 4], 5.9));
  return mesh;
}

// Returns a pot filled with soil. The last two rings form its rim.
const plantPot = () => new Mesh().addLoft(
  'building', white, [circlePoints(0.5, 8, 0), circlePoints(0.7, 8, 0.7), circlePoints(0.6, 8, 0.7), circlePoints(0.6, 8, 0.6)], { topColour: colour('#6B4336') });

// Returns an orange cone with a white band, without its base.
const trafficCone = () => new Mesh()
  .addLoft('building', orange, [circlePoints(0.18, 8, 0.05), circlePoints(0.12, 8, 0.3)], { top: false })
  .addLoft('building', white, [circlePoints(0.12, 8, 0.3), circlePoints(0.085, 8, 0.45)], { top: false })
  .addLoft('building', orange, [circlePoints(0.085, 8, 0.45), circlePoints(0.03, 8, 0.68)]);

function toolTrolley() {
  const trolley = new Mesh();
  trolley.addBox('building', red, [-6.6, 0.2, -6.9], [-5.5, 1, -6.3]);
  trolley.addBox('building', steel, [-6.65, 1, -6.95], [-5.45, 1.06, -6.25]); // top
  for (const x of [-6.45, -5.65])
    for (const z of [-6.8, -6.4]) trolley.addBox('building', navy, [x - 0.08, 0, z - 0.05], [x + 0.08, 0.2, z + 0.05]); // wheels
  return trolley;
}

export function writeStandardGarage(write) {
  const writeObject = meshObjectWriter('garage', write);
  const withoutShadow = { castsShadows: false }; // Sunlight must reach the room through its roof and walls.
  const writeWall = (name, mesh, turn) => writeObject(name, mesh, { rotation: [0, turn, 0] }, withoutShadow);
  const children = [
    writeObject('Floor', floor(), {}, withoutShadow),
    writeObject('Ceiling', ceiling(), {}, withoutShadow),
    writeWall('Doors', doorWall(), 0),
    writeWall('Workshop', workshopWall(), 90),
    writeWall('Windows', windowWall(), 180),
    writeWall('Rack', shelfWall(), 270),
    writeObject('Furniture', furniture()),
  ];
  write('sets/garage/garage.json', JSON.stringify({ name: 'Garage', children }, null, 1));
}
