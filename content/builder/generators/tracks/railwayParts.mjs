// Makes the parts of a railway: open line, bridges over the road, tunnels and the station.
//
// Coordinates are metres: x to the right, y up, z along the line. The origin is at the height of the rails, in the middle of the part. Only
// tunnels have it at their mouth. The height of the land is given as a depth: metres below the rails.
// `colours` is always one of the sets in railwayColours.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { addBox, around, centred } from './shapes.mjs';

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
function trackBed(length) {
  const end = length / 2;
  const mesh = new Mesh();
  addBox(mesh, 'building', gravelColour, { x: centred(halfBedWidth), y: [-0.55, -0.2], z: centred(end) }, { bottom: false });
  for (let z = -end + 0.7; z < end; z += 1.4)
    mesh.addFace('building', sleeperColour, [-1.25, -0.17, z - 0.2], [-1.25, -0.17, z + 0.2], [1.25, -0.17, z + 0.2], [1.25, -0.17, z - 0.2]);
  for (const x of [-0.72, 0.72]) addBox(mesh, 'building', railColour, { x: around(x, 0.06), y: [-0.18, 0], z: centred(end) }, { bottom: false });
  return mesh;
}

// ---- Open line ----

// Makes a piece of open line: on a bank if the land is close below, otherwise on an arch of a viaduct.
// `startDepth` and `endDepth` are the depths of the land at both ends.
export function openLine(colours, length, startDepth, endDepth) {
  const maxDepthOfBank = 4.5;
  if (Math.max(startDepth, endDepth) < maxDepthOfBank) return bank(colours, length, startDepth, endDepth);
  return viaduct(colours, length, Math.max(startDepth, endDepth));
}

function bank(colours, length, startDepth, endDepth) {
  const top = -0.4;
  const footAt = (landDepth, z) => {
    const depth = Math.max(landDepth, 0.4);
    return [halfBedWidth + depth * 0.8 + 0.6, -depth - 0.8, z];
  };
  const end = length / 2;
  const corners = [footAt(startDepth, -end), [halfBedWidth, top, -end], [halfBedWidth, top, end], footAt(endDepth, end)];
  const rightSlope = new Mesh().addFace('building', colours.bank, ...corners);
  return trackBed(length).append(rightSlope.addMirrorImage());
}

// Makes one arch of a viaduct with half a pier at each end.
function viaduct(colours, length, landDepth) {
  const end = length / 2;
  const halfPier = 1.1;
  const radius = end - halfPier;
  const archFoot = -1.5 - radius; // the top of the arch is 1.5 metres below the rails
  const wallX = halfBedWidth + 0.35;
  const wallTop = -0.5;

  const mesh = trackBed(length);
  const rightSide = new Mesh();
  addArch(mesh, rightSide, colours, { radius, archFoot, wallX, wallTop });
  addHalfPiers(mesh, rightSide, colours, { end, radius, archFoot, pierFoot: -landDepth - 2, wallX, wallTop });
  addBox(rightSide, 'building', colours.trim, { x: [wallX - 0.35, wallX + 0.2], y: [wallTop, 0.55], z: centred(end) }); // parapet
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
    rightSide.addFace('building', stone, [wallX, from.y, from.z], [wallX, wallTop, from.z], [wallX, wallTop, to.z], [wallX, to.y, to.z]);
    mesh.addFace('building', shade(stone, 0.72), [-wallX, from.y, from.z], [wallX, from.y, from.z], [wallX, to.y, to.z], [-wallX, to.y, to.z]);
  }
}

// Adds the outer walls of the piers to the right side, and their walls below the arch to the mesh.
function addHalfPiers(mesh, rightSide, { stone }, { end, radius, archFoot, pierFoot, wallX, wallTop }) {
  for (const direction of [-1, 1]) {
    const innerZ = direction * radius;
    const [back, front] = direction < 0 ? [-end, innerZ] : [innerZ, end];
    rightSide.addFace('building', stone, [wallX, pierFoot, back], [wallX, wallTop, back], [wallX, wallTop, front], [wallX, pierFoot, front]);
    const innerWall = [[-wallX, pierFoot, innerZ], [-wallX, archFoot, innerZ], [wallX, archFoot, innerZ], [wallX, pierFoot, innerZ]];
    mesh.addFace('building', shade(stone, 0.84), ...(direction > 0 ? innerWall : innerWall.reverse()));
  }
}

// ---- Bridge ----

const bridgeBottom = -0.9;
const bridgeTop = 4.9;
const trussX = halfBedWidth + 0.5;

// Makes a bridge over the road: a steel truss on each side, and a stone tower below each end.
export function bridge(colours, length, startDepth, endDepth) {
  const { steel } = colours;
  const end = length / 2;
  const panelCount = Math.max(2, Math.round(end / 3) * 2);
  const borderOfPanel = (i) => -end + (i / panelCount) * end * 2;

  const mesh = trackBed(length);
  addBox(mesh, 'building', shade(steel, 0.6), { x: centred(halfBedWidth), y: [bridgeBottom, -0.55], z: centred(end) }, { top: false });
  mesh.append(truss(colours, end, panelCount, borderOfPanel).addMirrorImage());
  for (let i = 1; i < panelCount; i += 2) { // beams from truss to truss
    const z = borderOfPanel(i);
    mesh.addBeam('building', steel, [-trussX, bridgeTop, z], [trussX, bridgeTop, z], 0.3);
  }
  addTower(mesh, colours, -(end - 0.9), startDepth);
  addTower(mesh, colours, end - 0.9, endDepth);
  return mesh;
}

// Makes the truss on the right side.
function truss({ steel, accent }, end, panelCount, borderOfPanel) {
  const x = trussX;
  const foot = 0.3;
  const firstTop = [x, bridgeTop, borderOfPanel(1)];
  const lastTop = [x, bridgeTop, borderOfPanel(panelCount - 1)];

  // The frame: a girder at the bottom, a beam at the top, and a slanting beam at each end
  const side = new Mesh();
  addBox(side, 'building', steel, { x: around(x, 0.2), y: [bridgeBottom, 0.45], z: centred(end) });
  side.addBeam('building', steel, firstTop, lastTop, 0.45);
  side.addBeam('building', steel, [x, foot, -end], firstTop, 0.42);
  side.addBeam('building', steel, [x, foot, end], lastTop, 0.42);

  // Upright and slanting struts. The slanting ones go down towards the middle of the bridge.
  for (let i = 1; i < panelCount; i += 1) {
    const z = borderOfPanel(i);
    side.addBeam('building', shade(steel, 0.92), [x, foot, z], [x, bridgeTop, z], 0.26);
    if (i === panelCount - 1) continue;
    const [startY, endY] = i < panelCount / 2 ? [bridgeTop, foot] : [foot, bridgeTop];
    side.addBeam('building', shade(steel, 0.86), [x, startY, z], [x, endY, borderOfPanel(i + 1)], 0.24);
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
function addTower(mesh, { stone, trim }, z, landDepth) {
  const capBottom = bridgeBottom - 0.35;
  addBox(mesh, 'building', stone, { x: centred(trussX + 0.5), y: [-landDepth - 2.5, capBottom], z: around(z, 1.3) }, { bottom: false });
  addBox(mesh, 'building', trim, { x: centred(trussX + 0.8), y: [capBottom, bridgeBottom], z: around(z, 1.6) });
}

// ---- Tunnel ----

const tunnelHeight = 5.6; // from the rails to the ceiling
export const tunnelTop = tunnelHeight + 1;

// Makes the part of a tunnel that stands in the open, because the hill isn't high enough to hide it. `length` is measured from the mouth.
export function tunnel({ stone, trim }, length) {
  const innerX = 3.2;
  const outerX = innerX + 1.1;
  const foot = -9;

  // Walls, roof, and the portal around the mouth
  const mesh = new Mesh();
  for (const x of [[-outerX, -innerX], [innerX, outerX]])
    addBox(mesh, 'building', stone, { x, y: [foot, tunnelHeight], z: [0, length] }, { bottom: false });
  addBox(mesh, 'building', stone, { x: centred(outerX), y: [tunnelHeight, tunnelTop], z: [0, length] }, { topColour: shade(stone, 1.05) });
  addBox(mesh, 'building', trim, { x: centred(outerX + 0.5), y: [tunnelHeight + 0.9, tunnelHeight + 1.6], z: [-0.5, 0.9] });
  for (const x of [-outerX, outerX])
    addBox(mesh, 'building', trim, { x: around(x, 0.5), y: [foot, tunnelHeight + 0.9], z: [-0.5, 0.7] }, { bottom: false });

  // A black face just behind the mouth hides the empty tunnel. Trains pass through it.
  return mesh.addFace('light', darkness, [-innerX, -0.6, 1.4], [-innerX, tunnelHeight, 1.4], [innerX, tunnelHeight, 1.4], [innerX, -0.6, 1.4]);
}

// ---- Station ----

// Makes the platform on the right side of the line, with a roof, a wall at the back and benches.
// `landDepthAt(z)` returns the depth of the land below the platform.
export function station({ stone, trim, steel }, length, landDepthAt) {
  const end = length / 2;
  const front = 1.75; // distance from the middle of the line
  const back = 6;
  const floor = 0.95;

  const mesh = new Mesh();
  addBox(mesh, 'building', stone, { x: [front, back], y: [-0.9, floor], z: centred(end) }, { topColour: trim });
  addBox(mesh, 'building', platformEdgeColour, { x: [front, front + 0.25], y: [floor, floor + 0.02], z: centred(end) }, { bottom: false });
  for (let z = -end + 4; z < end; z += 12) // pillars below the platform
    addBox(mesh, 'building', shade(stone, 0.9), { x: [4.4, 5.6], y: [-landDepthAt(z) - 2, -0.9], z: around(z, 0.6) }, { bottom: false, top: false });

  const roofEnd = end * 0.7;
  for (let z = -roofEnd + 1; z < roofEnd; z += 6.5) { // posts of the roof, each with an arm
    mesh.addBeam('building', steel, [4.8, floor, z], [4.8, 4.7, z], 0.22);
    mesh.addBeam('building', steel, [4.8, 4.3, z], [2.4, 4.9, z], 0.16);
  }
  mesh.addFace('building', steel, [1.9, 5.1, -roofEnd], [1.9, 5.1, roofEnd], [6.1, 4.6, roofEnd], [6.1, 4.6, -roofEnd]);
  mesh.addFace('building', shade(steel, 0.7), [6.1, 4.55, -roofEnd], [6.1, 4.55, roofEnd], [1.9, 5.05, roofEnd], [1.9, 5.05, -roofEnd]); // its underside
  addBox(mesh, 'light', warmLight, { x: [3.2, 3.4], y: [4.6, 4.7], z: centred(roofEnd - 1) });

  addBox(mesh, 'building', navy, { x: [back, back + 0.12], y: [floor, 2.1], z: centred(end) }); // wall at the back
  for (let z = -roofEnd + 4; z < roofEnd; z += 10) // benches
    addBox(mesh, 'building', benchColour, { x: [5.2, 5.8], y: [floor + 0.4, floor + 0.5], z: [z, z + 2.4] });
  return mesh;
}
