// Makes the parts of a railway: open line, bridges over the road, tunnels and the station.
//
// Coordinates are metres: x to the right, y up, z along the line. The origin is at the height of the rails, in the middle of the part. Only
// tunnels have it at their mouth. The height of the land is given as a depth: metres below the rails.
// `colours` is always one of the sets in railwayColours.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { addBox, around, centred, levelRectangle } from './shapes.mjs';

// The colours of the railway on each map
export const railwayColours = {
  CITY: {
    stone: colour('#D8C3B8'),
    trim: colour('#F2E6DC'),
    bank: colour('#6FB653'),
    steel: colour('#1CA898'),
    accent: colour('#FF6B2C'),
  },
  DESERT: {
    stone: colour('#D9A374'),
    trim: colour('#F0CDA0'),
    bank: colour('#D8A868'),
    steel: colour('#B8483C'),
    accent: colour('#FFC93C'),
  },
};
const gravelColour = colour('#8C8494');
const sleeperColour = colour('#5E4A44');
const railColour = colour('#C8CCDC');
const darkness = colour('#10121E'); // in tunnels
const warmLight = colour('#FFE0A0');
const navy = colour('#1E2547');
const platformEdgeColour = colour('#FFD84A');
const benchColour = colour('#B9764C');

// The bed of gravel that the rails lie on
const halfBedWidth = 2.6;
const bedBottom = -0.55;
const bedTop = -0.2;

// Makes the bed with sleepers and rails.
function trackBedMesh(length) {
  const end = length / 2;
  const bed = { x: centred(halfBedWidth), y: [bedBottom, bedTop], z: centred(end) };
  const mesh = new Mesh();
  addBox(mesh, 'building', gravelColour, bed, { bottom: false });

  const sleeperDistance = 1.4;
  const sleeper = new Mesh().addFace('building', sleeperColour, ...levelRectangle(1.25, 0.2, bedTop + 0.03));
  for (let z = -end + sleeperDistance / 2; z < end; z += sleeperDistance) mesh.append(sleeper.moved([0, 0, z]));

  for (const railX of [-0.72, 0.72]) {
    const rail = { x: around(railX, 0.06), y: [-0.18, 0], z: centred(end) };
    addBox(mesh, 'building', railColour, rail, { bottom: false });
  }
  return mesh;
}

// ---- Open line ----

// Makes a piece of open line: on a bank if the land is close below, otherwise on an arch of a viaduct.
// `startDepth` and `endDepth` are the depths of the land at both ends.
export function openLineMesh(colours, { length, startDepth, endDepth }) {
  const maxDepthOfBank = 4.5;
  const maxDepth = Math.max(startDepth, endDepth);
  if (maxDepth < maxDepthOfBank) return bankMesh(colours, { length, startDepth, endDepth });
  return viaductMesh(colours, { length, landDepth: maxDepth });
}

function bankMesh(colours, { length, startDepth, endDepth }) {
  const end = length / 2;
  const upperEdgeAt = (z) => [halfBedWidth, -0.4, z];
  const lowerEdgeAt = (z, landDepth) => {
    const depth = Math.max(landDepth, 0.4); // the land can be higher than the rails
    const x = halfBedWidth + depth * 0.8 + 0.6;
    const y = -depth - 0.8; // below the land, so that no gap is visible
    return [x, y, z];
  };
  const corners = [lowerEdgeAt(-end, startDepth), upperEdgeAt(-end), upperEdgeAt(end), lowerEdgeAt(end, endDepth)];
  const rightSlope = new Mesh().addFace('building', colours.bank, ...corners);
  return trackBedMesh(length).append(rightSlope.addMirrorImage());
}

// ---- Viaduct ----

const viaductX = halfBedWidth + 0.35; // of the wall on the right side
const viaductTop = -0.5; // of both walls; the parapets stand on them

// Makes one arch of a viaduct with half a pier at each end.
function viaductMesh({ stone, trim }, { length, landDepth }) {
  const end = length / 2;
  const halfPierLength = 1.1;
  const radius = end - halfPierLength;
  const arch = { radius, foot: -1.5 - radius }; // its top is 1.5 metres below the rails
  const pierFoot = -landDepth - 2;
  const parapet = { x: [viaductX - 0.35, viaductX + 0.2], y: [viaductTop, 0.55], z: centred(end) };

  const rightSide = viaductWallMesh(stone, { arch, pierFoot, end });
  addBox(rightSide, 'building', trim, parapet);
  return trackBedMesh(length).append(insideOfArchMesh(stone, { arch, pierFoot }), rightSide.addMirrorImage());
}

// Returns the points { y, z } of an arch, from its foot at the back over the top to its foot at the front.
function pointsOfArch({ radius, foot }) {
  const segmentCount = 8;
  return Array.from({ length: segmentCount + 1 }, (_, i) => {
    const angle = Math.PI * (i / segmentCount);
    return { y: foot + Math.sin(angle) * radius, z: -Math.cos(angle) * radius };
  });
}

// Makes the wall on the right side: above the arch, and of the half piers at both ends.
function viaductWallMesh(stone, { arch, pierFoot, end }) {
  const wall = new Mesh();
  // Adds the part of the wall above a line from one point { y, z } to another.
  const addWallAbove = (back, front) => {
    const x = viaductX;
    const corners = [[x, back.y, back.z], [x, viaductTop, back.z], [x, viaductTop, front.z], [x, front.y, front.z]];
    wall.addFace('building', stone, ...corners);
  };

  const archPoints = pointsOfArch(arch);
  for (let i = 1; i < archPoints.length; i += 1) addWallAbove(archPoints[i - 1], archPoints[i]);
  addWallAbove({ y: pierFoot, z: -end }, { y: pierFoot, z: -arch.radius });
  addWallAbove({ y: pierFoot, z: arch.radius }, { y: pierFoot, z: end });
  return wall;
}

// Makes what is visible from below the arch: its underside, and the walls of both piers.
function insideOfArchMesh(stone, { arch, pierFoot }) {
  const mesh = new Mesh();
  const left = -viaductX;
  const right = viaductX;
  const archPoints = pointsOfArch(arch);
  for (let i = 1; i < archPoints.length; i += 1) {
    const back = archPoints[i - 1];
    const front = archPoints[i];
    const underside = [[left, back.y, back.z], [right, back.y, back.z], [right, front.y, front.z], [left, front.y, front.z]];
    mesh.addFace('building', shade(stone, 0.72), ...underside);
  }

  // Adds the wall of a pier between two edges. `firstX` is the one on the left as seen from the middle of the arch.
  const addPierWall = (z, firstX, secondX) => {
    const corners = [[firstX, pierFoot, z], [firstX, arch.foot, z], [secondX, arch.foot, z], [secondX, pierFoot, z]];
    mesh.addFace('building', shade(stone, 0.84), ...corners);
  };
  addPierWall(-arch.radius, right, left);
  addPierWall(arch.radius, left, right);
  return mesh;
}

// ---- Bridge ----

const bridgeBottom = -0.9;
const bridgeTop = 4.9;
const trussX = halfBedWidth + 0.5;
const halfGirderWidth = 0.2;

// The stone towers that carry the bridge. `middle` is the distance from the end of the bridge to the middle of a tower.
export const tower = { halfWidth: trussX + 0.5, halfLength: 1.3, middle: 0.9 };

// Makes a bridge over the road: a steel truss on each side, and a stone tower below each end.
export function bridgeMesh(colours, { length, startDepth, endDepth }) {
  const { steel } = colours;
  const end = length / 2;
  const panelCount = Math.max(2, Math.round(end / 3) * 2); // of each truss; always even
  const panelBorders = Array.from({ length: panelCount + 1 }, (_, i) => -end + (i / panelCount) * end * 2);
  const deck = { x: centred(trussX - halfGirderWidth), y: [bridgeBottom, bedBottom], z: centred(end) };

  const mesh = trackBedMesh(length);
  addBox(mesh, 'building', shade(steel, 0.6), deck);
  mesh.append(trussMesh(colours, panelBorders).addMirrorImage());
  for (let i = 1; i < panelCount; i += 2) { // beams that connect both trusses
    const z = panelBorders[i];
    const topOfLeftTruss = [-trussX, bridgeTop, z];
    const topOfRightTruss = [trussX, bridgeTop, z];
    mesh.addBeam('building', steel, topOfLeftTruss, topOfRightTruss, 0.3);
  }
  addTower(mesh, colours, { z: -(end - tower.middle), landDepth: startDepth });
  addTower(mesh, colours, { z: end - tower.middle, landDepth: endDepth });
  return mesh;
}

// Makes the truss on the right side. `panelBorders` are the z positions where its panels begin and end.
function trussMesh({ steel, accent }, panelBorders) {
  const x = trussX;
  const end = panelBorders.at(-1);
  const girder = { x: around(x, halfGirderWidth), y: [bridgeBottom, 0.45], z: centred(end) };
  const stripOfLight = { x: [x + halfGirderWidth, x + 0.26], y: [0.25, 0.37], z: centred(end * 0.9) };

  const side = new Mesh();
  addBox(side, 'building', steel, girder);
  addBeamsOfTruss(side, steel, panelBorders);
  addWarningStripes(side, accent, end * 0.55);
  addBox(side, 'light', accent, stripOfLight);
  return side;
}

// Adds the beams above the girder: one along the top, a slanting one at each end, and the struts between them.
function addBeamsOfTruss(side, steel, panelBorders) {
  const bottomAt = (z) => [trussX, 0.3, z];
  const topAt = (z) => [trussX, bridgeTop, z];
  const innerBorders = panelBorders.slice(1, -1);
  const topStart = topAt(innerBorders[0]);
  const topEnd = topAt(innerBorders.at(-1));
  side.addBeam('building', steel, topStart, topEnd, 0.45);
  side.addBeam('building', steel, bottomAt(panelBorders[0]), topStart, 0.42);
  side.addBeam('building', steel, bottomAt(panelBorders.at(-1)), topEnd, 0.42);

  innerBorders.forEach((z, i) => {
    side.addBeam('building', shade(steel, 0.92), bottomAt(z), topAt(z), 0.26); // upright strut

    const isLast = i === innerBorders.length - 1;
    if (isLast) return;
    const nextZ = innerBorders[i + 1];
    const isBeforeMiddle = z < 0;
    const slantingStrut = isBeforeMiddle ? [topAt(z), bottomAt(nextZ)] : [bottomAt(z), topAt(nextZ)]; // down towards the middle
    side.addBeam('building', shade(steel, 0.86), ...slantingStrut, 0.24);
  });
}

// Adds slanting stripes on the outside of the girder, which warn of its low height.
function addWarningStripes(side, accent, end) {
  const x = trussX + 0.23;
  const bottom = bridgeBottom + 0.05;
  const top = bridgeBottom + 0.55;
  const stripeLength = 1.2;
  const slant = 0.4; // metres from the lower end of a stripe to its upper end, along the bridge
  let isAccent = false;
  for (let z = -end; z < end; z += stripeLength) {
    const lowerEdge = { start: [x, bottom, z], end: [x, bottom, z + stripeLength] };
    const upperEdge = { start: [x, top, z + slant], end: [x, top, z + (slant + stripeLength)] };
    side.addFace('building', isAccent ? accent : navy, lowerEdge.start, upperEdge.start, upperEdge.end, lowerEdge.end);
    isAccent = !isAccent;
  }
}

// Adds a stone tower that carries one end of the bridge.
function addTower(mesh, { stone, trim }, { z, landDepth }) {
  const capBottom = bridgeBottom - 0.35;
  const shaft = { x: centred(tower.halfWidth), y: [-landDepth - 2.5, capBottom], z: around(z, tower.halfLength) };
  const cap = { x: centred(trussX + 0.8), y: [capBottom, bridgeBottom], z: around(z, 1.6) };
  addBox(mesh, 'building', stone, shaft, { bottom: false });
  addBox(mesh, 'building', trim, cap);
}

// ---- Tunnel ----

const tunnelHeight = 5.6; // from the rails to the ceiling
export const tunnelTop = tunnelHeight + 1;

// Makes the part of a tunnel that stands in the open, because the hill isn't high enough to hide it. `length` is measured from the mouth.
export function tunnelMesh({ stone, trim }, length) {
  const innerX = 3.2;
  const outerX = innerX + 1.1;
  const foot = -9;
  const leftWall = { x: [-outerX, -innerX], y: [foot, tunnelHeight], z: [0, length] };
  const rightWall = { ...leftWall, x: [innerX, outerX] };
  const roof = { x: centred(outerX), y: [tunnelHeight, tunnelTop], z: [0, length] };

  const mesh = new Mesh();
  addBox(mesh, 'building', stone, leftWall, { bottom: false });
  addBox(mesh, 'building', stone, rightWall, { bottom: false });
  addBox(mesh, 'building', stone, roof, { topColour: shade(stone, 1.05) });
  addPortal(mesh, trim, { x: outerX, foot });

  // A black face just behind the mouth hides the empty tunnel. Trains pass through it.
  const z = 1.4;
  const bottom = -0.6;
  const top = tunnelHeight;
  return mesh.addFace('light', darkness, [-innerX, bottom, z], [-innerX, top, z], [innerX, top, z], [innerX, bottom, z]);
}

// Adds the frame around the mouth of a tunnel: a beam on two pillars. `x` is the distance of the pillars from the middle.
function addPortal(mesh, trim, { x, foot }) {
  const pillarTop = tunnelHeight + 0.9;
  const beam = { x: centred(x + 0.5), y: [pillarTop, tunnelHeight + 1.6], z: [-0.5, 0.9] };
  addBox(mesh, 'building', trim, beam);
  for (const pillarX of [-x, x]) {
    const pillar = { x: around(pillarX, 0.5), y: [foot, pillarTop], z: [-0.5, 0.7] };
    addBox(mesh, 'building', trim, pillar, { bottom: false });
  }
}

// ---- Station ----

const platform = { front: 1.75, back: 6, height: 0.95 }; // `front` and `back` are distances from the middle of the line

// Makes the platform on the right side of the line, with a roof, a wall at the back and benches.
// `landDepthAt(z)` returns the depth of the land below the platform.
export function stationMesh(colours, length, landDepthAt) {
  const { stone, trim } = colours;
  const { front, back, height } = platform;
  const end = length / 2;
  const roofEnd = end * 0.7;
  const slabBottom = -0.9;
  const slab = { x: [front, back], y: [slabBottom, height], z: centred(end) };
  const edge = { x: [front, front + 0.25], y: [height, height + 0.02], z: centred(end) };
  const backWall = { x: [back, back + 0.12], y: [height, 2.1], z: centred(end) };

  const mesh = new Mesh();
  addBox(mesh, 'building', stone, slab, { topColour: trim });
  addBox(mesh, 'building', platformEdgeColour, edge, { bottom: false });
  for (let z = -end + 4; z < end; z += 12) {
    const pillarBelow = { x: [4.4, 5.6], y: [-landDepthAt(z) - 2, slabBottom], z: around(z, 0.6) };
    addBox(mesh, 'building', shade(stone, 0.9), pillarBelow, { bottom: false, top: false });
  }
  addRoofOfStation(mesh, colours, roofEnd);
  addBox(mesh, 'building', navy, backWall);
  addBenches(mesh, roofEnd);
  return mesh;
}

// Adds a row of benches below the roof.
function addBenches(mesh, roofEnd) {
  const seatBottom = platform.height + 0.4;
  const seatTop = platform.height + 0.5;
  for (let z = -roofEnd + 4; z < roofEnd; z += 10) {
    const seat = { x: [5.2, 5.8], y: [seatBottom, seatTop], z: [z, z + 2.4] };
    addBox(mesh, 'building', benchColour, seat);
  }
}

// Adds a roof that slopes down to the back of the platform, with posts and a lamp.
function addRoofOfStation(mesh, { steel }, end) {
  const postX = 4.8;
  for (let z = -end + 1; z < end; z += 6.5) {
    const post = { foot: [postX, platform.height, z], top: [postX, 4.7, z] };
    const arm = { start: [postX, 4.3, z], end: [2.4, 4.9, z] }; // carries the front of the roof
    mesh.addBeam('building', steel, post.foot, post.top, 0.22);
    mesh.addBeam('building', steel, arm.start, arm.end, 0.16);
  }

  const front = { x: 1.9, y: 5.1 };
  const back = { x: 6.1, y: 4.6 };
  const thickness = 0.05;
  const top = [[front.x, front.y, -end], [front.x, front.y, end], [back.x, back.y, end], [back.x, back.y, -end]];
  const underside = top.map(([x, y, z]) => [x, y - thickness, z]).reverse();
  mesh.addFace('building', steel, ...top);
  mesh.addFace('building', shade(steel, 0.7), ...underside);
  const lamp = { x: [3.2, 3.4], y: [4.6, 4.7], z: centred(end - 1) };
  addBox(mesh, 'light', warmLight, lamp);
}
