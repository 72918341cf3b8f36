// Makes the buildings beside the tracks: houses, towers, hotels and warehouses. Random choices make each one different.
//
// Coordinates are metres: x to the right, y up, z forward. The origin is on the ground in the middle of the building,
// and the front faces +z. Every building has walls with foundations that reach below sloping ground, and a roof. Most also
// have shops or a lobby on the ground floor.
//
// To change the shape of a building, start with the constants at the top of its function. To change how its windows, shops
// and lobbies look, see facades.mjs.
//
// All buildings of a row take their random numbers from the same sequence. If a building takes more of them than before, the
// buildings after it change, too. To avoid this, use a new Random for what you add.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, cross, length, normalize, scale, shade, sub } from '../../lib/vector.mjs';
import { partOfStrip } from './facades.mjs';
import { shell } from './landmarks/construction.mjs';
import { glass, warningLight, white } from './palette.mjs';
import { addBox, around, centred, levelRectangle } from './shapes.mjs';

const wallColours = ['#F2735A', '#F5B841', '#2FA7A0', '#FBE5C8', '#E98BA6', '#6FA8DC', '#8C7BD0', '#C9543F', '#F7F1E8', '#F09A5B', '#59B48C'].map(colour);
const roofColours = ['#3F4A86', '#7A3F63', '#2C6E7F', '#B5483A', '#54407E'].map(colour);
const awningColours = ['#F0384B', '#1CC8B7', '#FF6B2C', '#3F6FD9', '#FFC93C'].map(colour); // also for the gates of warehouses
const neonColours = ['#1CE8D5', '#FF7A3C', '#FF4F7B', '#FFD24A', '#8C7BFF'].map(colour);
const warehouseRoofColour = roofColours[3];
const tankLegColour = colour('#4A4C68');

const foundationDepth = 7; // metres below the ground

// ---- Walls ----

// One wall of a building. Positions on it are metres from its left end, as seen from outside, and metres above its foot.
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
  rectangle({ left, right, bottom, top, out }) {
    return [this.pointAt(left, bottom, out), this.pointAt(left, top, out), this.pointAt(right, top, out), this.pointAt(right, bottom, out)];
  }

  // Adds a flat panel just in front of the wall, such as a door or a neon strip.
  addPanel(material, panelColour, area) {
    this.mesh.addFace(material, panelColour, ...this.rectangle(area));
    this.mesh.polygons.at(-1).isDetail = true; // scenery.mjs removes details that can't be seen from the road
  }

  // Adds a part without windows. It is as wide as the wall.
  addBlankPart(wallColour, bottom, top) {
    this.mesh.addFace('building', wallColour, ...this.rectangle({ left: 0, right: this.width, bottom, top }));
  }

  // Adds a storey with windows. It is as wide as the wall, and shows a strip of the picture that facades.mjs draws. `strip` is its
  // name. One bay of the strip covers about `bayWidth` metres. `shines` is true if the storey lights up the street at night.
  addStorey(random, { strip, wallColour, bottom, top, bayWidth, shines = false }) {
    const bayCount = Math.max(1, Math.round(this.width / bayWidth));
    const firstBay = random.integer(0, 31); // so that not all walls begin with the same window
    this.mesh.addTexturedFace('facade', partOfStrip(strip, bayCount, firstBay), ...this.rectangle({ left: 0, right: this.width, bottom, top }));
    Object.assign(this.mesh.polygons.at(-1), { colour: wallColour, shines });
  }

  // Returns the section between two distances from the left end, as a wall of its own.
  section(left, right) {
    return new Wall(this.mesh, this.pointAt(left, 0), this.pointAt(right, 0));
  }
}

// Returns the four walls around a rectangular floor plan. The first one is the front.
// `foot` is the height at which they start. `setBack` moves all four walls backwards. Both are in metres.
function wallsAround(mesh, { width, depth, foot = 0, setBack = 0 }) {
  const halfWidth = width / 2;
  const front = depth / 2 - setBack;
  const back = -depth / 2 - setBack;
  const corners = [[halfWidth, foot, front], [-halfWidth, foot, front], [-halfWidth, foot, back], [halfWidth, foot, back]];
  return corners.map((corner, i) => new Wall(mesh, corner, corners[(i + 1) % 4]));
}

// ---- Ground floors at the street ----

// Adds a ground floor of lit shops or lobbies, each about 6 metres wide.
// Returns where they begin, and where the last one ends, in metres from the left end of the wall.
function addStreetFloor(random, wall, strip, height) {
  const unitWidth = 6;
  const unitCount = Math.max(1, Math.round(wall.width / unitWidth));
  const borders = Array.from({ length: unitCount + 1 }, (_, i) => (i / unitCount) * wall.width);
  for (let i = 0; i < unitCount; i += 1) {
    const unit = wall.section(borders[i], borders[i + 1]);
    unit.addStorey(random, { strip, wallColour: white, bottom: 0, top: height, bayWidth: unitWidth, shines: true });
  }
  return borders;
}

// Adds a ground floor of shops. Most of them have an awning.
function addShops(random, wall, height) {
  const borders = addStreetFloor(random, wall, 'shops', height);
  for (let i = 0; i + 1 < borders.length; i += 1) {
    const hasAwning = !random.chance(0.4);
    if (hasAwning) addAwning(wall, borders[i] + 0.5, borders[i + 1] - 0.5, random.pick(awningColours));
  }
}

// Adds a striped awning that slopes down from the wall to the street.
function addAwning(wall, left, right, stripeColour) {
  const upperEdge = { height: 3.2, out: 0.05 };
  const lowerEdge = { height: 2.6, out: 1.5 };
  const stripeWidth = 0.8;

  const stripeCount = Math.round((right - left) / stripeWidth);
  for (let i = 0; i < stripeCount; i += 1) {
    const stripeLeft = left + ((right - left) * i) / stripeCount;
    const stripeRight = left + ((right - left) * (i + 1)) / stripeCount;
    wall.mesh.addTwoSidedFace(
      'building', i % 2 ? white : stripeColour,
      wall.pointAt(stripeLeft, lowerEdge.height, lowerEdge.out),
      wall.pointAt(stripeLeft, upperEdge.height, upperEdge.out),
      wall.pointAt(stripeRight, upperEdge.height, upperEdge.out),
      wall.pointAt(stripeRight, lowerEdge.height, lowerEdge.out),
    );
  }
}

// ---- House ----

// Makes a town house: shops at the street, flats above them, and a steep or a flat roof.
function house(random, { width, depth, floors = random.integer(3, 6) }) {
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
  const [usualStrip, secondFloorStrip] = random.pick([['house', 'house'], ['house', 'french'], ['french', 'house']]);
  wallsAround(mesh, plan).forEach((wall, i) => {
    const isFront = i === 0;
    for (let floor = 0; floor < floors; floor += 1) // 0 is the first floor above the shops
      wall.addStorey(random, {
        strip: floor === 1 ? secondFloorStrip : usualStrip,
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
  addLedge(mesh, plan, { bottom: wallTop, top: wallTop + 0.9, overhang: 0.25, ledgeColour: trimColour });
  mesh.addFace('building', shade(wallColour, 0.6), ...levelRectangle(width / 2, depth / 2, wallTop + 0.92));

  const shedX = random.between(-0.25, 0.25) * width;
  const shedBack = -(depth / 2) * 0.6;
  addBox(mesh, 'building', shade(trimColour, 0.85), { x: around(shedX, 1.6), y: [wallTop, wallTop + 3.1], z: [shedBack, shedBack + 3] }, { bottom: false });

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
function tower(random, { width, depth, floors = random.integer(10, 24), isFar = false }) {
  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const isHigh = floors > 13;
  const parts = isHigh ? highTowerParts : lowTowerParts;
  const windows = random.chance(0.4) ? { strip: 'piers', bayWidth: 1.9 } : { strip: 'office', bayWidth: 3.4 };
  const floorsPerStrip = isFar ? 2 : 1;

  let top = 0;
  parts.forEach(({ size, floorShare }, i) => {
    const plan = { width: width * size, depth: depth * size, foot: top };
    const floorCount = Math.max(1, Math.round((floors * floorShare) / floorsPerStrip)) * floorsPerStrip;
    top = addTowerPart(random, mesh, plan, {
      hasLobby: i === 0,
      wallColour: i % 2 ? shade(wallColour, 0.88) : wallColour,
      roofColour: shade(wallColour, 0.7),
      windows, floorCount, floorsPerStrip,
    });
  });

  const highestSize = parts.at(-1).size;
  addNeonStrip(mesh, { width: width * highestSize, depth: depth * highestSize, foot: top }, random.pick(neonColours));
  if (isHigh) addAntenna(mesh, top, floors * 0.5);
  return mesh;
}

// Adds one part of a tower with its roof. Returns the height of the roof above the ground.
function addTowerPart(random, mesh, plan, { hasLobby, wallColour, roofColour, windows, floorCount, floorsPerStrip }) {
  const storeyHeight = 3.5;
  const lobbyHeight = 5;
  const heightAboveWindows = 1.2; // of the wall between the highest windows and the roof

  // These heights count from the foot of this part.
  const firstFloor = hasLobby ? lobbyHeight : 0;
  const windowsTop = firstFloor + floorCount * storeyHeight;
  for (const wall of wallsAround(mesh, plan)) {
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

  const roof = plan.foot + (windowsTop + heightAboveWindows);
  mesh.addFace('building', roofColour, ...levelRectangle(plan.width / 2, plan.depth / 2, roof));
  return roof;
}

// Adds a glowing strip just below the edge of the roof. `plan.foot` is the height of the roof.
function addNeonStrip(mesh, plan, neonColour) {
  for (const wall of wallsAround(mesh, plan))
    wall.addPanel('light', neonColour, { left: 0, right: wall.width, bottom: -0.75, top: -0.25, out: 0.07 });
}

// Adds an antenna with a red warning light on its tip.
function addAntenna(mesh, foot, height) {
  mesh.addBeam('building', white, [0, foot, 0], [0, foot + height, 0], 0.5);
  addBox(mesh, 'light', warningLight, { x: centred(0.5), y: [foot + height, foot + height + 1], z: centred(0.5) });
}

// ---- Hotel ----

const balconyDepth = 1.6;     // metres from the front wall of a hotel to the front of its floor plan
const balconySlabDepth = 1.7; // a little more, so that the slabs end inside the wall

// Makes a hotel for the waterfront: a lobby, and a balcony along the whole front of each floor above it.
function hotel(random, { width, depth, floors = random.integer(6, 10) }) {
  const storeyHeight = 3.4;

  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const wallTop = (floors + 1) * storeyHeight;
  const halfWidth = width / 2;
  const halfDepth = depth / 2;

  wallsAround(mesh, { width, depth: depth - balconyDepth, setBack: balconyDepth / 2 }).forEach((wall, i) => {
    const isFront = i === 0;
    for (let floor = 1; floor <= floors; floor += 1)
      wall.addStorey(random, {
        strip: isFront ? 'rooms' : 'house',
        wallColour,
        bottom: floor * storeyHeight,
        top: (floor + 1) * storeyHeight,
        bayWidth: 4,
      });
    if (isFront) addStreetFloor(random, wall, 'lobby', storeyHeight);
    else wall.addBlankPart(wallColour, -foundationDepth, storeyHeight);
  });
  for (let floor = 1; floor <= floors; floor += 1) addBalcony(mesh, { halfWidth, front: halfDepth, floorHeight: floor * storeyHeight }, shade(wallColour, 1.15));

  // Foundation below the lobby
  addBox(mesh, 'building', wallColour, { x: centred(halfWidth), y: [-foundationDepth, 0], z: [halfDepth - 3, halfDepth - balconyDepth] }, { bottom: false, top: false });
  // Roof
  addBox(mesh, 'building', white, { x: centred(halfWidth + 0.3), y: [wallTop - 0.15, wallTop + 0.25], z: centred(halfDepth + 0.3) });
  // Smaller top floor on the roof
  addBox(mesh, 'building', wallColour, { x: centred(halfWidth * 0.4), y: [wallTop, wallTop + 3.4], z: [-halfDepth * 0.5, halfDepth * 0.3] }, { bottom: false });
  return mesh;
}

// Adds a balcony that runs along the whole front: a slab, and a parapet on its outer edge.
function addBalcony(mesh, { halfWidth, front, floorHeight }, parapetColour) {
  const overhang = 0.3; // metres beyond the floor plan, to the front and to both sides
  const slabTop = floorHeight + 0.15;
  addBox(mesh, 'building', white, { x: centred(halfWidth + overhang), y: [floorHeight - 0.15, slabTop], z: [front - balconySlabDepth, front + overhang] });
  addBox(mesh, 'building', parapetColour, { x: centred(halfWidth + overhang), y: [slabTop, floorHeight + 0.95], z: [front + 0.18, front + overhang] }, { bottom: false });
}

// ---- Warehouse ----

// Makes a warehouse for the docks: plain walls, a saw-tooth roof, and gates in the front.
function warehouse(random, { width, depth }) {
  const mesh = new Mesh();
  const wallColour = random.pick(wallColours);
  const wallHeight = random.between(6, 8.5);
  const plan = { width, depth };

  addBox(mesh, 'building', wallColour, { x: centred(width / 2), y: [-foundationDepth, wallHeight], z: centred(depth / 2) }, { bottom: false });
  addLedge(mesh, plan, { bottom: wallHeight - 0.5, top: wallHeight, overhang: 0.1, ledgeColour: white });
  addSawToothRoof(mesh, plan, wallHeight, wallColour);

  const [front] = wallsAround(mesh, plan);
  const gateCount = Math.max(1, Math.floor(width / 9));
  for (let i = 0; i < gateCount; i += 1) addGate(front, ((i + 0.5) * width) / gateCount, random.pick(awningColours));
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
    mesh.addFace('building', gableColour, [endX, low, front], [endX, high, front], [startX, low, front]);
    mesh.addFace('building', gableColour, [startX, low, back], [endX, high, back], [endX, low, back]);
  }
}

// Adds a coloured gate with a white frame and two white bars. `middle` is in metres from the left end of the wall.
function addGate(wall, middle, gateColour) {
  const left = middle - 2.2;
  const right = middle + 2.2;
  const barHeights = [1.4, 2.8];
  wall.addPanel('building', white, { left: middle - 2.5, right: middle + 2.5, bottom: 0, top: 4.6, out: 0.05 });
  wall.addPanel('building', gateColour, { left, right, bottom: 0, top: 4.3, out: 0.09 });
  for (const height of barHeights) wall.addPanel('building', white, { left, right, bottom: height, top: height + 0.12, out: 0.12 });
}

// All kinds of buildings, by the names that the sources of the tracks use. `make` returns the mesh of a building.
// `width` and `depth` are ranges in metres: [smallest, largest]. scenery.mjs chooses a random size in between.
export const buildings = {
  house: { make: house, width: [10, 17], depth: [11, 14] },
  tower: { make: tower, width: [18, 26], depth: [18, 24] },
  hotel: { make: hotel, width: [24, 36], depth: [14, 17] },
  shell: { make: shell, width: [16, 24], depth: [14, 18] }, // a building that is still under construction
  warehouse: { make: warehouse, width: [18, 30], depth: [14, 20] },
};
