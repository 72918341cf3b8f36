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
  CITY: { stone: colour('#D8C3B8'), trim: colour('#F2E6DC'), bank: colour('#6FB653'), steel: colour('#1CA898'), accent: colour('#FF6B2C') },
  DESERT: { stone: colour('#D9A374'), trim: colour('#F0CDA0'), bank: colour('#D8A868'), steel: colour('#B8483C'), accent: colour('#FFC93C') },
};
const gravelColour = colour('#8C8494');
const sleeperColour = colour('#5E4A44');
const railColour = colour('#C8CCDC');
const darkness = colour('#10121E'); // in tunnels
const warmLight = colour('#FFE0A0');
const navy = colour('#1E2547');
const platformEdgeColour = colour('#FFD84A');
const benchColour = colour('#B9764C');

const halfBedWidth = 2.6; // of the gravel that the rails lie on

// Makes the gravel with sleepers and rails.
function trackBedMesh(length) {
  const end = length / 2;
  const sleeper = levelRectangle(1.25, 0.2, -0.17);
  const mesh = new Mesh();
  addBox(mesh, 'building', gravelColour, { x: centred(halfBedWidth), y: [-0.55, -0.2], z: centred(end) }, { bottom: false });
  for (let sleeperZ = -end + 0.7; sleeperZ < end; sleeperZ += 1.4)
    mesh.addFace('building', sleeperColour, ...sleeper.map(([x, y, z]) => [x, y, sleeperZ + z]));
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
  const top = -0.4;
  const footAt = (landDepth, z) => {
    const depth = Math.max(landDepth, 0.4);
    return [halfBedWidth + depth * 0.8 + 0.6, -depth - 0.8, z];
  };
  const end = length / 2;
  const corners = [footAt(startDepth, -end), [halfBedWidth, top, -end], [halfBedWidth, top, end], footAt(endDepth, end)];
  const rightSlope = new Mesh().addFace('building', colours.bank, ...corners);
  return trackBedMesh(length).append(rightSlope.addMirrorImage());
}

// Makes one arch of a viaduct with half a pier at each end.
function viaductMesh(colours, { length, landDepth }) {
  const end = length / 2;
  const halfPier = 1.1;
  const radius = end - halfPier;
  const archFoot = -1.5 - radius; // the top of the arch is 1.5 metres below the rails
  const wallX = halfBedWidth + 0.35;
  const wallTop = -0.5;

  const mesh = trackBedMesh(length);
  const rightSide = new Mesh();
  addArch(mesh, rightSide, colours, { radius, archFoot, wallX, wallTop });
  addHalfPiers(mesh, rightSide, colours, { end, radius, archFoot, pierFoot: -landDepth - 2, wallX, wallTop });
  const parapet = { x: [wallX - 0.35, wallX + 0.2], y: [wallTop, 0.55], z: centred(end) };
  addBox(rightSide, 'building', colours.trim, parapet);
  return mesh.append(rightSide.addMirrorImage());
}

// Adds the wall above the arch to the right side, and the underside of the arch to the mesh.
function addArch(mesh, rightSide, { stone }, { radius, archFoot, wallX, wallTop }) {
  const segmentCount = 8;
  const archAt = (i) => {
    const angle = Math.PI * (i / segmentCount);
    return { y: archFoot + Math.sin(angle) * radius, z: -Math.cos(angle) * radius };
  };
  for (let i = 0; i < segmentCount; i += 1) {
    const from = archAt(i);
    const to = archAt(i + 1);
    const wallAbove = [[wallX, from.y, from.z], [wallX, wallTop, from.z], [wallX, wallTop, to.z], [wallX, to.y, to.z]];
    const underside = [[-wallX, from.y, from.z], [wallX, from.y, from.z], [wallX, to.y, to.z], [-wallX, to.y, to.z]];
    rightSide.addFace('building', stone, ...wallAbove);
    mesh.addFace('building', shade(stone, 0.72), ...underside);
  }
}

// Adds the outer walls of the piers to the right side, and their walls below the arch to the mesh.
function addHalfPiers(mesh, rightSide, { stone }, { end, radius, archFoot, pierFoot, wallX, wallTop }) {
  for (const direction of [-1, 1]) {
    const innerZ = direction * radius;
    const [back, front] = direction < 0 ? [-end, innerZ] : [innerZ, end];
    const outerWall = [[wallX, pierFoot, back], [wallX, wallTop, back], [wallX, wallTop, front], [wallX, pierFoot, front]];
    const wallBelowArch = [[-wallX, pierFoot, innerZ], [-wallX, archFoot, innerZ], [wallX, archFoot, innerZ], [wallX, pierFoot, innerZ]];
    rightSide.addFace('building', stone, ...outerWall);
    mesh.addFace('building', shade(stone, 0.84), ...(direction > 0 ? wallBelowArch : wallBelowArch.reverse()));
  }
}

// ---- Bridge ----

const bridgeBottom = -0.9;
const bridgeTop = 4.9;
const trussX = halfBedWidth + 0.5;

// Makes a bridge over the road: a steel truss on each side, and a stone tower below each end.
export function bridgeMesh(colours, { length, startDepth, endDepth }) {
  const { steel } = colours;
  const end = length / 2;
  const panelCount = Math.max(2, Math.round(end / 3) * 2);
  const borderOfPanel = (i) => -end + (i / panelCount) * end * 2;

  const mesh = trackBedMesh(length);
  const deck = { x: centred(halfBedWidth), y: [bridgeBottom, -0.55], z: centred(end) };
  addBox(mesh, 'building', shade(steel, 0.6), deck, { top: false });
  mesh.append(trussMesh(colours, { end, panelCount, borderOfPanel }).addMirrorImage());
  for (let i = 1; i < panelCount; i += 2) {
    const z = borderOfPanel(i);
    const beamBetweenTrusses = [[-trussX, bridgeTop, z], [trussX, bridgeTop, z]];
    mesh.addBeam('building', steel, ...beamBetweenTrusses, 0.3);
  }
  addTower(mesh, colours, { z: -(end - 0.9), landDepth: startDepth });
  addTower(mesh, colours, { z: end - 0.9, landDepth: endDepth });
  return mesh;
}

// Makes the truss on the right side. `borderOfPanel(i)` returns z of the border between two of its panels.
function trussMesh({ steel, accent }, { end, panelCount, borderOfPanel }) {
  const x = trussX;
  const lowerAt = (z) => [x, 0.3, z]; // where the beams meet at the bottom
  const upperAt = (z) => [x, bridgeTop, z]; // and at the top
  const firstUpper = upperAt(borderOfPanel(1));
  const lastUpper = upperAt(borderOfPanel(panelCount - 1));

  // The frame: a girder at the bottom, a beam at the top, and a slanting beam at each end
  const side = new Mesh();
  addBox(side, 'building', steel, { x: around(x, 0.2), y: [bridgeBottom, 0.45], z: centred(end) });
  side.addBeam('building', steel, firstUpper, lastUpper, 0.45);
  side.addBeam('building', steel, lowerAt(-end), firstUpper, 0.42);
  side.addBeam('building', steel, lowerAt(end), lastUpper, 0.42);

  for (let i = 1; i < panelCount; i += 1) {
    const z = borderOfPanel(i);
    side.addBeam('building', shade(steel, 0.92), lowerAt(z), upperAt(z), 0.26); // upright strut

    const isLastBorder = i === panelCount - 1;
    if (isLastBorder) continue;
    const nextZ = borderOfPanel(i + 1);
    const slantingStrut = i < panelCount / 2 ? [upperAt(z), lowerAt(nextZ)] : [lowerAt(z), upperAt(nextZ)]; // down towards the middle
    side.addBeam('building', shade(steel, 0.86), ...slantingStrut, 0.24);
  }

  addWarningStripes(side, accent, end * 0.55);
  addBox(side, 'light', accent, { x: [x + 0.2, x + 0.26], y: [0.25, 0.37], z: centred(end * 0.9) }); // strip of light
  return side;
}

// Adds slanting stripes on the outside of the girder, which warn of its low height.
function addWarningStripes(side, accent, end) {
  const x = trussX + 0.23;
  const bottom = bridgeBottom + 0.05;
  const top = bridgeBottom + 0.55;
  let isAccent = false;
  for (let z = -end; z < end; z += 1.2) {
    side.addFace('building', isAccent ? accent : navy, [x, bottom, z], [x, top, z + 0.4], [x, top, z + 1.6], [x, bottom, z + 1.2]);
    isAccent = !isAccent;
  }
}

// Adds a stone tower that carries one end of the bridge.
function addTower(mesh, { stone, trim }, { z, landDepth }) {
  const capBottom = bridgeBottom - 0.35;
  addBox(mesh, 'building', stone, { x: centred(trussX + 0.5), y: [-landDepth - 2.5, capBottom], z: around(z, 1.3) }, { bottom: false });
  addBox(mesh, 'building', trim, { x: centred(trussX + 0.8), y: [capBottom, bridgeBottom], z: around(z, 1.6) });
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
  return mesh.addFace('light', darkness, [-innerX, bottom, z], [-innerX, tunnelHeight, z], [innerX, tunnelHeight, z], [innerX, bottom, z]);
}

// Adds the frame around the mouth of a tunnel: a beam on two pillars. `x` is the distance of the pillars from the middle.
function addPortal(mesh, trim, { x, foot }) {
  const pillarTop = tunnelHeight + 0.9;
  const beam = { x: centred(x + 0.5), y: [pillarTop, tunnelHeight + 1.6], z: [-0.5, 0.9] };
  addBox(mesh, 'building', trim, beam);
  for (const pillarX of [-x, x]) addBox(mesh, 'building', trim, { x: around(pillarX, 0.5), y: [foot, pillarTop], z: [-0.5, 0.7] }, { bottom: false });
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
  for (let z = -roofEnd + 4; z < roofEnd; z += 10) {
    const bench = { x: [5.2, 5.8], y: [height + 0.4, height + 0.5], z: [z, z + 2.4] };
    addBox(mesh, 'building', benchColour, bench);
  }
  return mesh;
}

// Adds a roof that slopes down to the back of the platform, with posts and a lamp.
function addRoofOfStation(mesh, { steel }, end) {
  const postX = 4.8;
  for (let z = -end + 1; z < end; z += 6.5) {
    const post = [[postX, platform.height, z], [postX, 4.7, z]];
    const arm = [[postX, 4.3, z], [2.4, 4.9, z]];
    mesh.addBeam('building', steel, ...post, 0.22);
    mesh.addBeam('building', steel, ...arm, 0.16);
  }

  const front = { x: 1.9, y: 5.1 };
  const back = { x: 6.1, y: 4.6 };
  const thickness = 0.05;
  const top = [[front.x, front.y, -end], [front.x, front.y, end], [back.x, back.y, end], [back.x, back.y, -end]];
  const underside = top.map(([x, y, z]) => [x, y - thickness, z]).reverse();
  mesh.addFace('building', steel, ...top);
  mesh.addFace('building', shade(steel, 0.7), ...underside);
  addBox(mesh, 'light', warmLight, { x: [3.2, 3.4], y: [4.6, 4.7], z: centred(end - 1) });
}
