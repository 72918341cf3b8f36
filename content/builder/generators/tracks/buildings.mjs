// Makes the buildings beside the tracks: houses, towers, hotels and warehouses. Random choices make each one different.
//
// Coordinates are metres: x to the right, y up, z forward. The origin is on the ground in the middle of the building,
// and the front faces +z. Every building has walls with foundations that reach below sloping ground, and a roof. Most also
// have shops or a lobby on the ground floor.
//
// A floor plan (`plan`) is { width, depth } in metres, around the origin.
//
// To change the shape of a building, start with the constants at the top of its function. To change how its windows, shops
// and lobbies look, see facades.mjs.
//
// All buildings of a row take their random numbers from the same sequence. If a building takes more of them than before, the
// buildings after it change, too. To avoid this, use a new Random for what you add.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, cross, length, normalize, scale, shade, sub } from '../../lib/vector.mjs';
import { pictureAreaOfStrip } from './facades.mjs';
import { makeBuildingShellMesh } from './landmarks/construction.mjs';
import { glass, warningLight, white } from './palette.mjs';
import { addBox, around, centred, levelRectangle } from './shapes.mjs';

const wallColours = [
  '#F2735A', '#F5B841', '#2FA7A0', '#FBE5C8', '#E98BA6', '#6FA8DC', '#8C7BD0', '#C9543F', '#F7F1E8', '#F09A5B', '#59B48C',
].map(colour);
const roofColours = ['#3F4A86', '#7A3F63', '#2C6E7F', '#B5483A', '#54407E'].map(colour);
const awningColours = ['#F0384B', '#1CC8B7', '#FF6B2C', '#3F6FD9', '#FFC93C'].map(colour); // also for the gates of warehouses
const neonColours = ['#1CE8D5', '#FF7A3C', '#FF4F7B', '#FFD24A', '#8C7BFF'].map(colour);
const warehouseRoofColour = roofColours[3];
const tankLegColour = colour('#4A4C68');

const foundationDepth = 7; // metres below the ground

// ---- Walls ----

// One wall of a building. Positions on it are metres from its left end, as seen from outside, and metres above its lower edge.
class Wall {
  constructor(mesh, leftEnd, rightEnd) {
    this.mesh = mesh;
    this.leftEnd = leftEnd;
    this.direction = normalize(sub(rightEnd, leftEnd));
    this.normal = cross([0, 1, 0], this.direction);
    this.width = length(sub(rightEnd, leftEnd));
  }

  // Returns a point in front of the wall, `out` metres away from it.
  pointAt(fromLeft, height, out = 0) {
    const foot = add(this.leftEnd, scale(this.direction, fromLeft));
    return add(foot, add([0, height, 0], scale(this.normal, out)));
  }

  // Returns the corners of a rectangle, `out` metres in front of the wall. They are in the order that the mesh expects.
  cornersOf({ left, right, bottom, top, out }) {
    return [
      this.pointAt(left, bottom, out),
      this.pointAt(left, top, out),
      this.pointAt(right, top, out),
      this.pointAt(right, bottom, out),
    ];
  }

  // Adds a flat panel just in front of the wall, such as a door or a neon strip.
  addPanel(material, panelColour, area) {
    const isDetail = true; // scenery.mjs removes details that can't be seen from the road
    this.mesh.polygons.push({ slot: material, colour: panelColour, points: this.cornersOf(area), isDetail });
  }

  // Adds a part without windows. It is as wide as the wall.
  addBlankPart(wallColour, bottom, top) {
    this.mesh.addFace('building', wallColour, ...this.cornersOf({ left: 0, right: this.width, bottom, top }));
  }

  // Adds a storey with windows. It is as wide as the wall, and shows a strip of the picture that facades.mjs draws. `strip` is its
  // name. One bay of the strip covers about `bayWidth` metres. `shines` is true if the storey lights up the street at night.
  addStorey(random, { strip, wallColour, bottom, top, bayWidth, shines = false }) {
    const bayCount = Math.max(1, Math.round(this.width / bayWidth));
    const firstBay = random.integer(0, 31); // so that not all walls begin with the same window
    const pictureArea = pictureAreaOfStrip(strip, bayCount, firstBay);
    const corners = this.cornersOf({ left: 0, right: this.width, bottom, top });
    const [face] = new Mesh().addTexturedFace('facade', pictureArea, ...corners).polygons;
    this.mesh.polygons.push({ ...face, colour: wallColour, shines });
  }

  // Returns the section between two distances from the left end, as a wall of its own.
  sectionBetween(left, right) {
    return new Wall(this.mesh, this.pointAt(left, 0), this.pointAt(right, 0));
  }
}

// Returns the four walls around a floor plan. The first one is the front.
// `bottom` is the height of their lower edges above the ground. `movedBack` moves all four walls backwards. Both are in metres.
function wallsAround(mesh, { width, depth }, { bottom = 0, movedBack = 0 } = {}) {
  const halfWidth = width / 2;
  const front = depth / 2 - movedBack;
  const back = -depth / 2 - movedBack;
  const corners = [[halfWidth, bottom, front], [-halfWidth, bottom, front], [-halfWidth, bottom, back], [halfWidth, bottom, back]];
  return corners.map((corner, i) => new Wall(mesh, corner, corners[(i + 1) % 4]));
}

// ---- Ground floors at the street ----

const shopWidth = 6; // metres, about; lobbies have the same width

// Divides a wall into shops or lobbies. Returns the { left, right } of each, in metres from the left end of the wall.
function shopsAlong(wall) {
  const shopCount = Math.max(1, Math.round(wall.width / shopWidth));
  const borderAt = (i) => (i / shopCount) * wall.width;
  return Array.from({ length: shopCount }, (_, i) => ({ left: borderAt(i), right: borderAt(i + 1) }));
}

// Adds a ground floor of lit shops or lobbies. `strip` is 'shops' or 'lobby'.
function addStreetFloor(random, wall, strip, height) {
  const storey = { strip, wallColour: white, bottom: 0, top: height, bayWidth: shopWidth, shines: true };
  for (const { left, right } of shopsAlong(wall)) wall.sectionBetween(left, right).addStorey(random, storey);
}

// Adds a ground floor of shops. Most of them have an awning.
function addShops(random, wall, height) {
  const awningInset = 0.5; // metres from the side of a shop to its awning
  addStreetFloor(random, wall, 'shops', height);
  for (const { left, right } of shopsAlong(wall)) {
    const hasAwning = !random.chance(0.4);
    if (hasAwning) addAwning(wall, { left: left + awningInset, right: right - awningInset, stripeColour: random.pick(awningColours) });
  }
}

// Adds a striped awning that slopes down from the wall to the street.
function addAwning(wall, { left, right, stripeColour }) {
  const upperEdge = { height: 3.2, out: 0.05 };
  const lowerEdge = { height: 2.6, out: 1.5 };
  const stripeWidth = 0.8;

  const stripeCount = Math.round((right - left) / stripeWidth);
  const borderAt = (i) => left + ((right - left) * i) / stripeCount; // between two stripes
  const upperPointAt = (fromLeft) => wall.pointAt(fromLeft, upperEdge.height, upperEdge.out);
  const lowerPointAt = (fromLeft) => wall.pointAt(fromLeft, lowerEdge.height, lowerEdge.out);
  for (let i = 0; i < stripeCount; i += 1) {
    const stripeLeft = borderAt(i);
    const stripeRight = borderAt(i + 1);
    const corners = [lowerPointAt(stripeLeft), upperPointAt(stripeLeft), upperPointAt(stripeRight), lowerPointAt(stripeRight)];
    wall.mesh.addTwoSidedFace('building', i % 2 ? white : stripeColour, ...corners);
  }
}

// ---- House ----

// Makes a town house: shops at the street, flats above them, and a steep or a flat roof.
function makeHouseMesh(random, { width, depth, floors = random.integer(3, 6) }) {
  const shopHeight = 4.2;
  const storeyHeight = 3.2;
  const ledgeOverhang = 0.16;

  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const trimColour = random.chance(0.7) ? white : shade(wallColour, 0.75);
  const wallTop = shopHeight + storeyHeight * floors;
  const plan = { width, depth };

  addHouseWalls(random, mesh, plan, { wallColour, floors, shopHeight, storeyHeight });
  addLedge(mesh, plan, { bottom: shopHeight - 0.08, top: shopHeight + 0.12, overhang: ledgeOverhang, ledgeColour: trimColour });
  const hasSteepRoof = random.chance(0.4);
  if (hasSteepRoof) addSteepRoof(random, mesh, plan, wallTop, trimColour);
  else addFlatRoof(random, mesh, plan, wallTop, { wallColour, trimColour });
  return mesh;
}

function addHouseWalls(random, mesh, plan, { wallColour, floors, shopHeight, storeyHeight }) {
  const strips = random.pick([
    { usual: 'house', secondFloor: 'house' },
    { usual: 'house', secondFloor: 'french' },
    { usual: 'french', secondFloor: 'house' },
  ]);
  wallsAround(mesh, plan).forEach((wall, i) => {
    const isFront = i === 0;
    for (let floor = 0; floor < floors; floor += 1) // 0 is the first floor above the shops
      wall.addStorey(random, {
        strip: floor === 1 ? strips.secondFloor : strips.usual,
        wallColour,
        bottom: shopHeight + floor * storeyHeight,
        top: shopHeight + (floor + 1) * storeyHeight,
        bayWidth: isFront ? 3 : 4,
      });
    wall.addBlankPart(shade(wallColour, 0.72), -foundationDepth, isFront ? 0 : shopHeight);
    if (isFront) addShops(random, wall, shopHeight);
  });
}

// Adds a slab that covers the whole floor plan and sticks out of the walls by `overhang` metres.
function addLedge(mesh, { width, depth }, { bottom, top, overhang, ledgeColour }) {
  addBox(mesh, 'building', ledgeColour, { x: centred(width / 2 + overhang), y: [bottom, top], z: centred(depth / 2 + overhang) });
}

// Adds a roof with four slopes and a flat top.
function addSteepRoof(random, mesh, plan, wallTop, trimColour) {
  const { width, depth } = plan;
  const eaves = wallTop + 0.3;
  const roofHeight = 3.4; // metres from the top of the walls
  const eavesOverhang = 0.1;
  const topInset = Math.min(width, depth) * 0.2; // metres from the walls to the flat top

  addLedge(mesh, plan, { bottom: wallTop, top: eaves, overhang: 0.35, ledgeColour: trimColour });
  mesh.addLoft('building', random.pick(roofColours), [
    levelRectangle(width / 2 + eavesOverhang, depth / 2 + eavesOverhang, eaves),
    levelRectangle(width / 2 - topInset, depth / 2 - topInset, wallTop + roofHeight),
  ]);
}

// Adds a flat roof with a shed for the stairs, and sometimes a water tank.
function addFlatRoof(random, mesh, plan, wallTop, { wallColour, trimColour }) {
  const { width, depth } = plan;
  const roofHeight = wallTop + 0.92; // a little above the ledge, which would hide the roof otherwise
  addLedge(mesh, plan, { bottom: wallTop, top: wallTop + 0.9, overhang: 0.25, ledgeColour: trimColour });
  mesh.addFace('building', shade(wallColour, 0.6), ...levelRectangle(width / 2, depth / 2, roofHeight));

  const shedX = random.between(-0.25, 0.25) * width;
  const shedBack = -(depth / 2) * 0.6;
  const shedFront = shedBack + 3;
  const shed = { x: around(shedX, 1.6), y: [wallTop, wallTop + 3.1], z: [shedBack, shedFront] };
  addBox(mesh, 'building', shade(trimColour, 0.85), shed, { bottom: false });

  const hasWaterTank = random.chance(0.3);
  if (hasWaterTank) {
    const tankX = random.between(-0.3, 0.3) * width;
    const tankZ = (depth / 2) * 0.2;
    addWaterTank(mesh, [tankX, wallTop, tankZ], shade(random.pick(roofColours), 1.1));
  }
}

// Adds a square water tank on four legs. It stands on a flat roof, which is a little higher than `wallTop`.
function addWaterTank(mesh, [x, wallTop, z], tankColour) {
  const halfSize = 1.1;
  const legDistance = 0.9; // metres from the middle, along x and along z
  const legBottom = wallTop + 0.8;
  const tankBottom = wallTop + 2;
  const tankTop = wallTop + 4.4;

  addBox(mesh, 'building', tankColour, { x: around(x, halfSize), y: [tankBottom, tankTop], z: around(z, halfSize) });
  for (const [sideX, sideZ] of [[-1, -1], [1, -1], [1, 1], [-1, 1]]) {
    const legX = x + sideX * legDistance;
    const legZ = z + sideZ * legDistance;
    mesh.addBeam('building', tankLegColour, [legX, legBottom, legZ], [legX, tankBottom, legZ], 0.14);
  }
}

// ---- Tower ----

// The parts of a tower, from the lowest to the highest. `size` is the width and depth of a part, as a fraction of the lowest
// part's. `floorShare` is its share of all floors.
const highTowerParts = [{ size: 1, floorShare: 0.55 }, { size: 0.76, floorShare: 0.35 }, { size: 0.5, floorShare: 0.1 }];
const lowTowerParts = [{ size: 1, floorShare: 0.85 }, { size: 0.62, floorShare: 0.15 }];

// Makes an office tower with a lobby and a neon strip around the top. It has two or three parts, and each part is narrower than
// the one below it. High towers also have an antenna.
// `isFar` is true if the tower is only seen from far away. It then has fewer polygons: two floors share one strip of windows.
function makeTowerMesh(random, { width, depth, floors = random.integer(10, 24), isFar = false }) {
  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const isHigh = floors > 13;
  const parts = isHigh ? highTowerParts : lowTowerParts;
  const windows = random.chance(0.4) ? { strip: 'piers', bayWidth: 1.9 } : { strip: 'office', bayWidth: 3.4 };
  const floorsPerStrip = isFar ? 2 : 1;

  const planOf = ({ size }) => ({ width: width * size, depth: depth * size });
  let roofHeight = 0; // of the parts that have been added; the next part stands on this roof
  parts.forEach((part, i) => {
    const stripCount = Math.max(1, Math.round((floors * part.floorShare) / floorsPerStrip));
    roofHeight = addTowerPart(random, mesh, planOf(part), {
      bottom: roofHeight,
      hasLobby: i === 0,
      wallColour: i % 2 ? shade(wallColour, 0.88) : wallColour,
      roofColour: shade(wallColour, 0.7),
      floorCount: stripCount * floorsPerStrip,
      windows, floorsPerStrip,
    });
  });

  addNeonStrip(mesh, planOf(parts.at(-1)), roofHeight, random.pick(neonColours));
  if (isHigh) addAntenna(mesh, { bottom: roofHeight, height: floors * 0.5 });
  return mesh;
}

// Adds one part of a tower with its roof. `bottom` is the height above the ground where the part begins.
// Returns the height of its roof above the ground.
function addTowerPart(random, mesh, plan, { bottom, hasLobby, wallColour, roofColour, windows, floorCount, floorsPerStrip }) {
  const storeyHeight = 3.5;
  const lobbyHeight = 5;
  const heightAboveWindows = 1.2; // of the wall between the highest windows and the roof

  // These heights count from the bottom of this part.
  const firstFloor = hasLobby ? lobbyHeight : 0;
  const windowsTop = firstFloor + floorCount * storeyHeight;
  for (const wall of wallsAround(mesh, plan, { bottom })) {
    for (let floor = 0; floor < floorCount; floor += floorsPerStrip)
      wall.addStorey(random, {
        strip: windows.strip,
        wallColour,
        bottom: firstFloor + floor * storeyHeight,
        top: firstFloor + (floor + floorsPerStrip) * storeyHeight,
        bayWidth: windows.bayWidth * floorsPerStrip,
      });
    wall.addBlankPart(wallColour, windowsTop, windowsTop + heightAboveWindows);
    if (hasLobby) {
      addStreetFloor(random, wall, 'lobby', lobbyHeight);
      wall.addBlankPart(roofColour, -foundationDepth, 0);
    }
  }

  const roofHeight = bottom + (windowsTop + heightAboveWindows);
  mesh.addFace('building', roofColour, ...levelRectangle(plan.width / 2, plan.depth / 2, roofHeight));
  return roofHeight;
}

// Adds a glowing strip around the building, just below the edge of its roof.
function addNeonStrip(mesh, plan, roofHeight, neonColour) {
  const strip = { bottom: -0.75, top: -0.25, out: 0.07 }; // heights count from the roof
  for (const wall of wallsAround(mesh, plan, { bottom: roofHeight }))
    wall.addPanel('light', neonColour, { left: 0, right: wall.width, ...strip });
}

// Adds an antenna with a red warning light on its tip. `bottom` is the height of the roof that it stands on.
function addAntenna(mesh, { bottom, height }) {
  const tip = bottom + height;
  mesh.addBeam('building', white, [0, bottom, 0], [0, tip, 0], 0.5);
  addBox(mesh, 'light', warningLight, { x: centred(0.5), y: [tip, tip + 1], z: centred(0.5) });
}

// ---- Hotel ----

const hotelStoreyHeight = 3.4;
const balconyDepth = 1.6; // metres from the front wall of a hotel to the front of its floor plan

// Makes a hotel for the waterfront: a lobby, and a balcony along the whole front of each floor above it.
// The floor plan includes the balconies, so the front wall is `balconyDepth` behind the front of the plan.
function makeHotelMesh(random, { width, depth, floors = random.integer(6, 10) }) {
  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const wallTop = (floors + 1) * hotelStoreyHeight; // the lobby is one more storey
  const halfWidth = width / 2;
  const halfDepth = depth / 2;

  addHotelWalls(random, mesh, { width, depth }, { floors, wallColour });
  for (let floor = 1; floor <= floors; floor += 1)
    addBalcony(mesh, { halfWidth, front: halfDepth, floorHeight: floor * hotelStoreyHeight, parapetColour: shade(wallColour, 1.15) });

  // Foundation below the lobby. The other walls have their own. Only the front of this box is visible, so its back can be anywhere inside.
  const foundation = { x: centred(halfWidth), y: [-foundationDepth, 0], z: [halfDepth - 3, halfDepth - balconyDepth] };
  addBox(mesh, 'building', wallColour, foundation, { bottom: false, top: false });

  const roof = { x: centred(halfWidth + 0.3), y: [wallTop - 0.15, wallTop + 0.25], z: centred(halfDepth + 0.3) };
  const smallTopFloor = { x: centred(halfWidth * 0.4), y: [wallTop, wallTop + 3.4], z: [-halfDepth * 0.5, halfDepth * 0.3] };
  addBox(mesh, 'building', white, roof);
  addBox(mesh, 'building', wallColour, smallTopFloor, { bottom: false });
  return mesh;
}

// Adds the walls of a hotel with their windows, and the lobby in the front.
function addHotelWalls(random, mesh, { width, depth }, { floors, wallColour }) {
  const planWithoutBalconies = { width, depth: depth - balconyDepth };
  wallsAround(mesh, planWithoutBalconies, { movedBack: balconyDepth / 2 }).forEach((wall, i) => {
    const isFront = i === 0;
    for (let floor = 1; floor <= floors; floor += 1)
      wall.addStorey(random, {
        strip: isFront ? 'rooms' : 'house',
        wallColour,
        bottom: floor * hotelStoreyHeight,
        top: (floor + 1) * hotelStoreyHeight,
        bayWidth: 4,
      });
    if (isFront) addStreetFloor(random, wall, 'lobby', hotelStoreyHeight);
    else wall.addBlankPart(wallColour, -foundationDepth, hotelStoreyHeight);
  });
}

// Adds a balcony that runs along the whole front: a slab, and a parapet on its outer edge. `front` is the front of the floor plan.
function addBalcony(mesh, { halfWidth, front, floorHeight, parapetColour }) {
  const overhang = 0.3; // metres beyond the floor plan, to the front and to both sides
  const x = centred(halfWidth + overhang);
  const outerEdge = front + overhang;
  const slabBack = front - 1.7; // a little behind the front wall, so that no gap is visible
  const slabTop = floorHeight + 0.15;
  const parapetTop = floorHeight + 0.95;
  addBox(mesh, 'building', white, { x, y: [floorHeight - 0.15, slabTop], z: [slabBack, outerEdge] });
  addBox(mesh, 'building', parapetColour, { x, y: [slabTop, parapetTop], z: [front + 0.18, outerEdge] }, { bottom: false });
}

// ---- Warehouse ----

// Makes a warehouse for the docks: plain walls, a saw-tooth roof, and gates in the front.
function makeWarehouseMesh(random, { width, depth }) {
  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const wallHeight = random.between(6, 8.5);
  const plan = { width, depth };

  const body = { x: centred(width / 2), y: [-foundationDepth, wallHeight], z: centred(depth / 2) };
  addBox(mesh, 'building', wallColour, body, { bottom: false });
  addSawToothRoof(mesh, plan, wallHeight, wallColour);

  const walls = wallsAround(mesh, plan);
  // Add a flat white stripe below the roof. A ledge has a dark underside, which would look like a dashed line from far away.
  const stripe = { left: 0, bottom: wallHeight - 0.5, top: wallHeight, out: 0.05 };
  for (const wall of walls) wall.addPanel('building', white, { ...stripe, right: wall.width });

  const [front] = walls;
  const gateCount = Math.max(1, Math.floor(width / 9));
  for (let i = 0; i < gateCount; i += 1) {
    const middle = ((i + 0.5) * width) / gateCount;
    addGate(front, middle, random.pick(awningColours));
  }
  return mesh;
}

// Adds a roof of several teeth side by side. Each tooth rises towards +x and ends in an upright window.
function addSawToothRoof(mesh, { width, depth }, wallHeight, wallColour) {
  const toothHeight = 2.4;
  const toothCount = Math.max(2, Math.round(width / 6)); // each is about 6 metres wide
  const toothWidth = width / toothCount;
  const front = depth / 2;
  const back = -front;
  const low = wallHeight;
  const high = wallHeight + toothHeight;
  const gableColour = shade(wallColour, 0.9);

  for (let i = 0; i < toothCount; i += 1) {
    const startX = -(width / 2) + i * toothWidth;
    const endX = -(width / 2) + (i + 1) * toothWidth;
    const slopeColour = shade(warehouseRoofColour, i % 2 ? 1 : 0.92);
    mesh.addFace('building', slopeColour, [startX, low, back], [startX, low, front], [endX, high, front], [endX, high, back]);
    mesh.addFace('window', glass, [endX, low, back], [endX, high, back], [endX, high, front], [endX, low, front]);
    mesh.addFace('building', gableColour, [endX, low, front], [endX, high, front], [startX, low, front]); // front gable
    mesh.addFace('building', gableColour, [startX, low, back], [endX, high, back], [endX, low, back]);    // rear gable
  }
}

// Adds a coloured gate with a white frame and two white bars. `middle` is in metres from the left end of the wall.
function addGate(wall, middle, gateColour) {
  const frame = { left: middle - 2.5, right: middle + 2.5, bottom: 0, top: 4.6, out: 0.05 };
  const gate = { left: middle - 2.2, right: middle + 2.2, bottom: 0, top: 4.3, out: 0.09 };
  wall.addPanel('building', white, frame);
  wall.addPanel('building', gateColour, gate);
  for (const height of [1.4, 2.8]) {
    const bar = { ...gate, bottom: height, top: height + 0.12, out: 0.12 };
    wall.addPanel('building', white, bar);
  }
}

// All kinds of buildings, by the names that the sources of the tracks use. `makeMesh` returns the mesh of a building.
// `width` and `depth` are ranges in metres: [smallest, largest]. scenery.mjs chooses a random size in between.
export const buildings = {
  house: { makeMesh: makeHouseMesh, width: [10, 17], depth: [11, 14] },
  tower: { makeMesh: makeTowerMesh, width: [18, 26], depth: [18, 24] },
  hotel: { makeMesh: makeHotelMesh, width: [24, 36], depth: [14, 17] },
  shell: { makeMesh: makeBuildingShellMesh, width: [16, 24], depth: [14, 18] }, // a building that is still under construction
  warehouse: { makeMesh: makeWarehouseMesh, width: [18, 30], depth: [14, 20] },
};
