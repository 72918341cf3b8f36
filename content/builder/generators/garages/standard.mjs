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
import { addBox, around, centred } from '../tracks/shapes.mjs';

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

function makeFloorMesh() {
  const mesh = new Mesh();
  const tileColours = ['#4B4A94', '#56549F'].map(colour);
  const tile = 2.2;
  for (let column = -5; column < 5; column += 1)
    for (let row = -5; row < 5; row += 1) {
      const [left, right] = [column * tile, (column + 1) * tile];
      const [back, front] = [row * tile, (row + 1) * tile];
      const tileColour = tileColours[(column + row) & 1];
      mesh.addFace('building', tileColour, [left, 0, back], [left, 0, front], [right, 0, front], [right, 0, back]);
    }

  const ringColour = (segment) => (segment % 2 ? white : orange);
  addRing(mesh, { innerRadius: 4.5, outerRadius: 4.9, height: 0.015, sides: 48, colourAt: ringColour }); // around the podium

  // Two yellow lines lead to each of the two doors.
  const lineStart = 5.6; // x
  const lineHeight = 0.012;
  for (const doorZ of [-4.4, 4.4])
    for (const lineOffset of [-2, 2]) {
      const [from, to] = around(doorZ + lineOffset, 0.08);
      const corners = [[lineStart, from], [lineStart, to], [wallDistance, to], [wallDistance, from]]; // [x, z]
      mesh.addFace('building', yellow, ...corners.map(([x, z]) => [x, lineHeight, z]));
    }
  return mesh;
}

function makeCeilingMesh() {
  const mesh = new Mesh();
  const wholeRoom = centred(wallDistance);
  addBox(mesh, 'building', colour('#2A2B63'), { x: wholeRoom, y: [roomHeight, roomHeight + 0.2], z: wholeRoom });
  const beamDistance = 4.4;
  for (let x = -8.8; x <= 9; x += beamDistance)
    addBox(mesh, 'building', navy, { x: around(x, 0.16), y: [roomHeight - 0.45, roomHeight], z: wholeRoom });

  // A hexagon of light tubes hangs above the car.
  const corners = circlePoints(3.4, 6, roomHeight - 1);
  corners.forEach((corner, i) => {
    const [x, , z] = corner;
    const nextCorner = corners[(i + 1) % 6];
    mesh.addBeam('light', i % 2 ? warmLight : neonLight, corner, nextCorner, 0.14);
    mesh.addBeam('building', navy, corner, [x, roomHeight, z], 0.04); // cable
  });

  const housingBottom = roomHeight - 0.72; // of the lamps below the ceiling
  for (const z of [-7.6, 7.6])
    for (const x of [-6.6, 0, 6.6]) {
      addBox(mesh, 'building', navy, { x: around(x, 1.5), y: [housingBottom, roomHeight - 0.6], z: around(z, 0.2) });
      addBox(mesh, 'light', white, { x: around(x, 1.4), y: [roomHeight - 0.76, housingBottom], z: around(z, 0.1) });
      for (const cableX of [x - 1.2, x + 1.2]) mesh.addBeam('building', navy, [cableX, housingBottom, z], [cableX, roomHeight, z], 0.04);
    }
  return mesh;
}

// ---- the four walls ----

// Returns a range for the x of a box on a wall. The box reaches `depth` metres into the room, and `depthInWall` metres into the wall.
function onWall(depth, depthInWall = 0) {
  return [wallDistance - depth, wallDistance + depthInWall];
}

// Returns the corners of an upright rectangle that faces the middle of the room. `y` and `z` are ranges.
function rectangleOnWall({ x, y: [bottom, top], z: [right, left] }) {
  return [[x, bottom, left], [x, top, left], [x, top, right], [x, bottom, right]];
}

// Returns a wall without anything on it.
function makePlainWallMesh() {
  const mesh = new Mesh();
  const borderBottom = 1.2;
  const borderTop = 1.32;
  const back = wallDistance + 0.3;
  const z = centred(wallDistance);
  addBox(mesh, 'building', lowerWallBlue, { x: [wallDistance, back], y: [0, borderBottom], z }, { topColour: orange });
  addBox(mesh, 'building', orange, { x: [wallDistance + 0.02, back], y: [borderBottom, borderTop], z });
  addBox(mesh, 'building', upperWallPurple, { x: [wallDistance + 0.06, back], y: [borderTop, roomHeight], z });
  for (const pillarZ of centred(wallDistance - 0.25)) // in the corners of the room
    addBox(mesh, 'building', navy, { x: onWall(0.35, 0.1), y: [0, roomHeight], z: around(pillarZ, 0.25) });
  return mesh;
}

// Returns the wall with the two roller doors, and a poster between them.
function makeDoorWallMesh() {
  const mesh = makePlainWallMesh().append(makeRollerDoorMesh(-4.4, teal), makeRollerDoorMesh(4.4, orange));
  const posterCorners = rectangleOnWall({ x: wallDistance - 0.05, y: [1.75, 2.9], z: centred(1.25) });
  return mesh.addTexturedFace('poster', poster(1), ...posterCorners);
}

// Returns a door of six horizontal panels with a strip of light above it. The fourth panel has windows.
function makeRollerDoorMesh(z, doorColour) {
  const door = new Mesh();
  addBox(door, 'building', navy, { x: onWall(0.12, 0.1), y: [0, 4.5], z: around(z, 2.6) }); // frame
  const panelDistance = 0.68;
  for (let panel = 0; panel < 6; panel += 1) {
    const bottom = 0.08 + panel * panelDistance;
    const top = 0.72 + panel * panelDistance;
    const panelColour = shade(doorColour, panel % 2 ? 0.94 : 1);
    addBox(door, 'building', panelColour, { x: onWall(0.2), y: [bottom, top], z: around(z, 2.3) });

    const hasWindows = panel === 3;
    const windowOffsets = hasWindows ? [-1.6, -0.55, 0.5, 1.55] : []; // from the middle of the door
    for (const offset of windowOffsets)
      addBox(door, 'light', warmLight, { x: onWall(0.23), y: [bottom + 0.14, top - 0.14], z: around(z + offset, 0.4) });
  }
  addBox(door, 'light', neonLight, { x: [wallDistance - 0.24, wallDistance - 0.1], y: [4.56, 4.66], z: around(z, 2.4) });
  return door;
}

// Returns the wall with the large windows. The sunset outside is painted on a board half a metre behind the glass.
function makeWindowWallMesh() {
  const sill = 0.95; // height of the lower edge of the windows
  const lintel = 5.3; // height of their upper edge
  const outside = wallDistance + 0.5;
  const mesh = new Mesh();
  const wall = { x: [wallDistance, outside], z: centred(wallDistance) };
  addBox(mesh, 'building', lowerWallBlue, { ...wall, y: [0, sill] }, { topColour: white });
  addBox(mesh, 'building', upperWallPurple, { ...wall, y: [lintel, roomHeight] });

  const windowCount = 5;
  const windowWidth = (2 * wallDistance) / windowCount;
  for (let i = 0; i <= windowCount; i += 1) {
    const z = -wallDistance + (i * 2 * wallDistance) / windowCount;
    addBox(mesh, 'building', navy, { x: [wallDistance - 0.1, outside], y: [0, roomHeight], z: around(z, 0.22) }); // pillar
    const isLastPillar = i === windowCount;
    if (isLastPillar) break;
    addBox(mesh, 'building', navy, { x: [wallDistance + 0.12, wallDistance + 0.24], y: [3.9, 4], z: [z, z + windowWidth] }); // crossbar
  }
  return mesh.append(makePaintedSunsetMesh({ x: outside, bottom: sill, top: lintel }));
}

// Returns the picture behind the windows: sea and sky, the setting sun, a city, and the sun's reflection on the water.
function makePaintedSunsetMesh({ x, bottom, top }) {
  const horizon = 2.1;
  const middleOfSky = 3.4;
  const bands = [ // the colour of each band changes gradually from its lower to its upper edge
    { y: [bottom, horizon], bottomColour: colour('#1F7F9E'), topColour: colour('#F0A080') }, // sea
    { y: [horizon, middleOfSky], bottomColour: colour('#FFB070'), topColour: colour('#F2788A') },
    { y: [middleOfSky, top], bottomColour: colour('#F2788A'), topColour: colour('#5A3F9E') },
  ];
  const picture = new Mesh();
  for (const { y, bottomColour, topColour } of bands) {
    const colours = [bottomColour, topColour, topColour, bottomColour]; // of the corners
    picture.addFace('light', colours, ...rectangleOnWall({ x, y, z: centred(wallDistance) }));
  }

  // Paints a shape whose corners are [z, y]. Shapes must cover each other, so each layer is a few centimetres in front of the last.
  const paint = (shapeColour, distanceFromBoard, outline) =>
    picture.addTwoSidedFace('light', shapeColour, ...outline.map(([z, y]) => [x - distanceFromBoard, y, z]));
  const random = new Random('skyline');
  const sunZ = 2.4;
  paintSun(paint, sunZ, horizon);
  paintHouses(random, paint, horizon);
  paintSunReflection(random, paint, sunZ, horizon);
  return picture;
}

// Paints the sun. Like the functions below, this one gets the function of makePaintedSunsetMesh() that paints a shape.
function paintSun(paint, sunZ, horizon) {
  const radius = 0.85;
  const middleHeight = horizon + 0.35;
  const cornerCount = 24;
  const outline = Array.from({ length: cornerCount }, (_, i) => {
    const angle = (i / cornerCount) * Math.PI * 2;
    const y = middleHeight + Math.sin(angle) * radius;
    return [sunZ + Math.cos(angle) * radius, Math.max(horizon, y)]; // the lower part is below the horizon
  });
  paint(colour('#FFE9A8'), 0.03, outline);
}

// Paints level stripes on the water below the sun. They get shorter towards the viewer.
function paintSunReflection(random, paint, sunZ, horizon) {
  const stripeCount = 9;
  for (let i = 0; i < stripeCount; i += 1) {
    const y = horizon - 0.12 - i * 0.12;
    const halfWidth = 0.8 - i * 0.05 + random.between(-0.2, 0.2);
    paint(colour('#FFD79A'), 0.03, paintedRectangle(around(sunZ, halfWidth), [y, y + 0.04]));
  }
}

// Paints a row of houses with lit windows. Houses are lower near the sun, and leave a gap in front of it.
function paintHouses(random, paint, horizon) {
  const gapZ = 2.2; // middle of the gap
  let startZ = -wallDistance;
  while (startZ < wallDistance) {
    const width = random.between(0.35, 0.9);
    const distanceFromGap = Math.abs(startZ - gapZ);
    const isInGap = distanceFromGap <= 1.9;
    if (!isInGap) {
      const heightFactor = Math.min(1, 0.35 + distanceFromGap / 9);
      const roof = horizon + random.between(0.25, 1.5) * heightFactor;
      paintHouse(random, paint, { z: [startZ, startZ + width], y: [horizon, roof] });
    }
    startZ += width + random.between(0, 0.25);
  }
}

// Paints a house with a column of windows. Half of them are lit. Dark windows are not painted.
function paintHouse(random, paint, { z, y }) {
  const wallColour = mix(colour('#8E4C9A'), colour('#5B3A8E'), random.next());
  paint(wallColour, 0.05, paintedRectangle(z, y));

  const [startZ] = z;
  const [ground, roof] = y;
  for (let windowY = ground + 0.15; windowY < roof - 0.15; windowY += 0.2) {
    const isLit = random.chance(0.5);
    if (isLit) paint(warmLight, 0.07, paintedRectangle([startZ + 0.1, startZ + 0.22], [windowY, windowY + 0.07]));
  }
}

// Returns the corners of a rectangle as [z, y].
function paintedRectangle([startZ, endZ], [bottom, top]) {
  return [[startZ, bottom], [startZ, top], [endZ, top], [endZ, bottom]];
}

// Returns the wall with two shelves full of wheels, and two posters between them.
function makeShelfWallMesh() {
  const shelves = [makeWheelShelfMesh(-7.7), makeWheelShelfMesh(7.7)];
  const posters = [makeFramedPosterMesh(-2.6, 0), makeFramedPosterMesh(2.6, 3)];
  return makePlainWallMesh().append(...shelves, ...posters);
}

// Returns a shelf with five wheels on each of its three lower boards.
function makeWheelShelfMesh(z) {
  const shelf = new Mesh();
  const x = [wallDistance - 0.75, wallDistance - 0.05];
  for (const side of [-1.9, 1.9]) addBox(shelf, 'building', navy, { x, y: [0, 4], z: around(z + side, 0.06) });

  const rimColours = [orange, teal, white, yellow, red];
  const boardCount = 4;
  const wheelDistance = 0.75;
  for (let board = 0; board < boardCount; board += 1) {
    const boardTop = 0.25 + board * 1.05;
    addBox(shelf, 'building', orange, { x, y: [boardTop - 0.08, boardTop], z: around(z, 1.9) });
    const isTopBoard = board === boardCount - 1;
    if (isTopBoard) continue;
    for (let i = 0; i < 5; i += 1) {
      const rimColour = rimColours[(i + board * 2) % rimColours.length];
      shelf.append(makeWheelMesh(rimColour).moved([wallDistance - 0.4, boardTop + 0.34, z - 1.5 + i * wheelDistance]));
    }
  }
  return shelf;
}

// Returns a wheel whose axle runs along x. Profiles are lists of [along the axle, radius].
function makeWheelMesh(rimColour) {
  const tyreProfile = [[-0.13, 0.17], [-0.13, 0.33], [0.13, 0.33], [0.13, 0.17]];
  const rimProfile = [[-0.1, 0.001], [-0.1, 0.18]];
  const tyre = new Mesh().addLatheShape('building', colour('#23264A'), tyreProfile, 12);
  const rim = new Mesh().addLatheShape('building', rimColour, rimProfile, 6);
  return tyre.append(rim);
}

// Returns a framed picture with a lamp above it.
function makeFramedPosterMesh(z, posterNumber) {
  const mesh = new Mesh();
  addBox(mesh, 'building', navy, { x: onWall(0.08, 0.06), y: [2.25, 4.65], z: around(z, 2.45) });
  mesh.addTexturedFace('poster', poster(posterNumber), ...rectangleOnWall({ x: wallDistance - 0.1, y: [2.35, 4.55], z: around(z, 2.3) }));
  addBox(mesh, 'light', warmLight, { x: [wallDistance - 0.4, wallDistance - 0.2], y: [4.78, 4.86], z: around(z, 1.4) });
  for (const armZ of [z - 1, z + 1]) addBox(mesh, 'building', navy, { x: onWall(0.3, 0.06), y: [4.86, 4.9], z: around(armZ, 0.03) });
  return mesh;
}

// Returns the wall where cars are repaired: two benches with tools above them, cupboards, and a compressor.
function makeWorkshopWallMesh() {
  const random = new Random('tools');
  const mesh = makePlainWallMesh();
  for (const z of [-6.2, 1.2]) mesh.append(makeWorkbenchMesh(z), makeToolBoardMesh(z, random));
  mesh.append(makeCupboardMesh(-2.6, yellow), makeCupboardMesh(5.1, teal), makeCupboardMesh(6.4, orange));

  const compressorOutlines = [
    circlePoints(0.5, 10),
    circlePoints(0.55, 10, 0.35),
    circlePoints(0.55, 10, 1.5),
    circlePoints(0.3, 10, 1.75),
  ];
  const compressor = new Mesh().addLoft('building', red, compressorOutlines);
  return mesh.append(compressor.moved([wallDistance - 0.8, 0, 8.4]));
}

// Returns a bench with four drawer units below it.
function makeWorkbenchMesh(z) {
  const bench = new Mesh();
  const unitTop = 0.95;
  const unitDistance = 1.12;
  addBox(bench, 'building', wood, { x: onWall(1.15), y: [unitTop, 1.08], z: around(z, 2.3) });
  for (let unit = 0; unit < 4; unit += 1) {
    const from = z - 2.2 + unit * unitDistance;
    const to = z - 1.15 + unit * unitDistance;
    addBox(bench, 'building', unit % 2 ? red : shade(red, 0.9), { x: onWall(1.05), y: [0.08, unitTop], z: [from, to] });
    for (const handleY of [0.3, 0.55, 0.8]) {
      const handle = { x: [wallDistance - 1.09, wallDistance - 1.04], y: [handleY, handleY + 0.05], z: [from + 0.25, to - 0.25] };
      addBox(bench, 'building', white, handle);
    }
  }
  return bench;
}

// Returns a board with a row of tools of random length, and a strip of light above it.
function makeToolBoardMesh(z, random) {
  const board = new Mesh();
  addBox(board, 'building', teal, { x: onWall(0.04, 0.07), y: [1.6, 3.5], z: around(z, 2.2) });

  const boardFront = wallDistance - 0.04;
  const toolDistance = 0.42;
  for (let toolZ = z - 1.9; toolZ < z + 1.9; toolZ += toolDistance) {
    const top = random.between(2.9, 3.25);
    const length = random.between(0.5, 1.1);
    const toolColour = random.pick([white, yellow, orange, navy]);
    const handle = { x: [wallDistance - 0.12, boardFront], y: [top - length, top], z: [toolZ, toolZ + 0.08] };
    const head = { x: [wallDistance - 0.13, boardFront], y: [top - 0.05, top + 0.12], z: [toolZ - 0.06, toolZ + 0.14] };
    addBox(board, 'building', toolColour, handle);
    addBox(board, 'building', toolColour, head);
  }
  addBox(board, 'light', neonLight, { x: [wallDistance - 0.2, wallDistance - 0.06], y: [3.75, 3.85], z: around(z, 2.2) });
  return board;
}

// Returns a cupboard with two doors and their handles.
function makeCupboardMesh(z, doorColour) {
  const mesh = new Mesh();
  const behindDoors = wallDistance - 0.88; // x where the gap and the handles end
  addBox(mesh, 'building', doorColour, { x: onWall(0.9), y: [0, 2.6], z: around(z, 0.58) });
  addBox(mesh, 'building', navy, { x: [wallDistance - 0.93, behindDoors], y: [0.1, 2.5], z: around(z, 0.03) }); // gap between the doors
  for (const side of [-0.14, 0.14])
    addBox(mesh, 'building', white, { x: [wallDistance - 0.97, behindDoors], y: [1.2, 1.5], z: around(z + side, 0.03) });
  return mesh;
}

// ---- things in the room ----

function makeFurnitureMesh() {
  const random = new Random('garage');
  const mesh = new Mesh();
  const tyreStacks = [{ x: -8.9, z: 8.9, count: 4 }, { x: -7.9, z: 9.4, count: 3 }, { x: 9.2, z: 0.4, count: 3 }, { x: 9, z: -0.7, count: 2 }];
  for (const { x, z, count } of tyreStacks) addTyreStack(mesh, { x, z, count });

  for (const { x, z } of [{ x: -9.4, z: -9.2 }, { x: 9.3, z: 9.2 }]) {
    mesh.append(makePlantPotMesh().moved([x, 0, z]));
    mesh.append(props.palm(random).placedAt([x, 0.6, z], random.between(0, 360), 0.42));
  }

  const coneX = 6.4; // beside the lines to the doors
  for (const z of [2, -2, 6.8, -6.8]) {
    addBox(mesh, 'building', navy, { x: around(coneX, 0.24), y: [0, 0.05], z: around(z, 0.24) }); // base of the cone
    mesh.append(makeTrafficConeMesh().moved([coneX, 0, z]));
  }

  mesh.append(makeToolTrolleyMesh());

  // Chains of lights connect the corners of the room.
  const [low, high] = centred(wallDistance - 0.4);
  const corners = [[low, low], [low, high], [high, high], [high, low]]; // [x, z]
  corners.forEach((corner, i) => addGarland(mesh, corner, corners[(i + 1) % 4], 5.9));
  return mesh;
}

// Returns a pot filled with soil.
function makePlantPotMesh() {
  const outside = [circlePoints(0.5, 8, 0), circlePoints(0.7, 8, 0.7)];
  const insideOfRim = [circlePoints(0.6, 8, 0.7), circlePoints(0.6, 8, 0.6)]; // down to the soil
  return new Mesh().addLoft('building', white, [...outside, ...insideOfRim], { topColour: colour('#6B4336') });
}

// Returns an orange cone with a white band, without its base.
const makeTrafficConeMesh = () => new Mesh()
  .addLoft('building', orange, [circlePoints(0.18, 8, 0.05), circlePoints(0.12, 8, 0.3)], { top: false })
  .addLoft('building', white, [circlePoints(0.12, 8, 0.3), circlePoints(0.085, 8, 0.45)], { top: false })
  .addLoft('building', orange, [circlePoints(0.085, 8, 0.45), circlePoints(0.03, 8, 0.68)]);

function makeToolTrolleyMesh() {
  const trolley = new Mesh();
  const wheelTop = 0.2;
  addBox(trolley, 'building', red, { x: [-6.6, -5.5], y: [wheelTop, 1], z: [-6.9, -6.3] });
  addBox(trolley, 'building', steel, { x: [-6.65, -5.45], y: [1, 1.06], z: [-6.95, -6.25] }); // top
  for (const x of [-6.45, -5.65])
    for (const z of [-6.8, -6.4]) addBox(trolley, 'building', navy, { x: around(x, 0.08), y: [0, wheelTop], z: around(z, 0.05) });
  return trolley;
}

export function writeStandardGarage(write) {
  const writeObject = meshObjectWriter('garage', write);
  const withoutShadow = { castsShadows: false }; // Sunlight must reach the room through its roof and walls.
  const writeWall = (name, mesh, turn) => writeObject(name, mesh, { rotation: [0, turn, 0] }, withoutShadow);
  const children = [
    writeObject('Floor', makeFloorMesh(), {}, withoutShadow),
    writeObject('Ceiling', makeCeilingMesh(), {}, withoutShadow),
    writeWall('Doors', makeDoorWallMesh(), 0),
    writeWall('Workshop', makeWorkshopWallMesh(), 90),
    writeWall('Windows', makeWindowWallMesh(), 180),
    writeWall('Rack', makeShelfWallMesh(), 270),
    writeObject('Furniture', makeFurnitureMesh()),
  ];
  write('sets/garage/garage.json', JSON.stringify({ name: 'Garage', children }, null, 1));
}
