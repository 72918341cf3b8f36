// Makes the carriages of the trains: passenger carriages for the city, engines and ore wagons for the desert.
//
// Coordinates are metres: x to the right, y up, z forward. The origin is between the rails, at the height of their top.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { addBox, around, centred, levelRectangle } from './shapes.mjs';

const navy = colour('#1E2547');
const glass = colour('#26335A');
const steel = colour('#5A6080');
const dark = colour('#2A2D45');
const white = colour('#F4EEE4');
const warmLight = colour('#FFE0A0');
const red = colour('#FF4040');
const wagonColour = colour('#8A5A48');
const oreColour = colour('#B98A5C');

const halfLength = 7.2; // of every carriage

// Adds four wheels and the frame that connects them. `z` is the middle of the frame.
function addWheels(mesh, z) {
  const radius = 0.42;
  const sides = 8;
  addBox(mesh, 'building', dark, { x: centred(1), y: [0.35, 0.75], z: around(z, 1.5) });
  for (const axleZ of [z - 1, z + 1])
    for (const x of [-1.05, 1.05]) {
      const wheel = Array.from({ length: sides }, (_, i) => {
        const angle = (i / sides) * Math.PI * 2;
        return [x, radius + Math.cos(angle) * radius, axleZ + Math.sin(angle) * radius];
      });
      mesh.addTwoSidedFace('building', steel, ...wheel);
    }
}

// ---- Passenger carriage ----

// The outline of the right side, from the bottom up to the middle of the roof: [x, y]
const sideOutline = [[1.3, 0.75], [1.46, 0.95], [1.5, 1.7], [1.48, 2.75], [1.4, 3.15], [1.05, 3.6], [0, 3.78]];
const bodyBottom = sideOutline[0][1];

// Each row of faces lies between two points of the outline.
const stripeRow = 1;
const windowRow = 2;
const rowAboveWindows = 3;
const firstRoofRow = 4;
const highestRow = 5;

// The driver's cab at the front of some carriages. It gets narrower and lower towards its tip.
const cabLength = 3;
const cabStart = halfLength - cabLength; // z

function passengerCarriageMesh(colours, { hasCab }) {
  const mesh = sideMeshOfPassengerCarriage(colours, hasCab).addMirrorImage();
  addEnd(mesh, { z: -halfLength, hasCab, endColour: dark });
  addEnd(mesh, { z: halfLength, hasCab, endColour: hasCab ? colours.bodyColour : dark });
  if (hasCab) addHeadlights(mesh);
  else addPassage(mesh);

  const airConditioning = { x: centred(0.8), y: [3.7, 4.05], z: [-3.4, 1.2] }; // on the roof
  const machines = { x: centred(1.2), y: [0.5, 0.8], z: centred(3.4) }; // under the floor
  addBox(mesh, 'building', steel, airConditioning);
  addBox(mesh, 'building', dark, machines);
  addWheels(mesh, -4.9);
  addWheels(mesh, 4.3);
  return mesh;
}

// Makes the right half of the body, without its ends.
function sideMeshOfPassengerCarriage(colours, hasCab) {
  const windowDistance = 1.45; // from the start of a window to the start of the next one
  const wallEnd = hasCab ? cabStart : halfLength;
  const windowStarts = [];
  for (let z = -halfLength + 0.7; z < wallEnd - 0.6; z += windowDistance) windowStarts.push(z);

  const columns = columnsOfSide(windowStarts, wallEnd, hasCab);
  const borders = [-halfLength, ...columns.map(({ end }) => end)];
  const rowsOfPoints = sideOutline.map((point) => borders.map((z) => pointOfBody(point, z, hasCab)));

  const side = new Mesh();
  side.addSheet(rowsOfPoints, (row, column) => ['building', colourOfSide(row, columns[column].part, colours)]);
  for (const z of windowStarts) addLampAboveWindow(side, z);
  return side;
}

// Returns the columns of faces on the side of a carriage, from the back to the front: { end, part }. A column begins where the one before
// it ends. `part` is 'wall', 'window', 'cab' or 'windscreen'.
function columnsOfSide(windowStarts, wallEnd, hasCab) {
  const windowLength = 1.1;
  const columns = [];
  for (const start of windowStarts) columns.push({ end: start, part: 'wall' }, { end: start + windowLength, part: 'window' });
  columns.push({ end: wallEnd, part: 'wall' });
  if (hasCab)
    columns.push(
      { end: halfLength - cabLength * 0.62, part: 'cab' },
      { end: halfLength - cabLength * 0.22, part: 'windscreen' },
      { end: halfLength, part: 'cab' },
    );
  return columns;
}

// Returns the colour of a face on the side of a carriage. `part` is that of its column.
function colourOfSide(row, part, { bodyColour, stripeColour }) {
  const isSideWindow = part === 'window' && row === windowRow;
  const isWindscreen = part === 'windscreen' && row >= windowRow && row < highestRow;
  if (isSideWindow || isWindscreen) return glass;
  if (row === stripeRow) return stripeColour;
  if (row >= firstRoofRow) return white;
  const isAboveSideWindows = row === rowAboveWindows && (part === 'wall' || part === 'window');
  return isAboveSideWindows ? shade(bodyColour, 0.94) : bodyColour;
}

function addLampAboveWindow(side, windowStart) {
  const start = windowStart + 0.1;
  const end = windowStart + 1;
  const lowerEdgeAt = (z) => [1.495, 2.5, z];
  const upperEdgeAt = (z) => [1.49, 2.68, z];
  side.addFace('light', warmLight, lowerEdgeAt(start), upperEdgeAt(start), upperEdgeAt(end), lowerEdgeAt(end));
}

// Returns where a point of the outline is at a position `z` along the carriage.
function pointOfBody([x, y], z, hasCab) {
  const isInCab = hasCab && z > cabStart;
  if (!isInCab) return [x, y, z];

  const partOfCab = (z - cabStart) / cabLength; // 0 where it begins, 1 at its tip
  const widthFactor = 1 - 0.35 * partOfCab ** 2;
  const heightFactor = 1 - 0.62 * partOfCab ** 1.6;
  return [x * widthFactor, bodyBottom + (y - bodyBottom) * heightFactor, z];
}

// Closes the body at one end.
function addEnd(mesh, { z, hasCab, endColour }) {
  const rightSide = sideOutline.map((point) => pointOfBody(point, z, hasCab));
  const leftSide = rightSide.slice(0, -1).reverse().map(([pointX, pointY]) => [-pointX, pointY, z]); // without the middle of the roof
  mesh.addTwoSidedFace('building', endColour, ...rightSide, ...leftSide);
}

function addHeadlights(mesh) {
  for (const x of [-0.62, 0.62]) {
    const headlight = { x: around(x, 0.2), y: [1.05, 1.25], z: [halfLength - 0.12, halfLength + 0.04] };
    addBox(mesh, 'light', white, headlight);
  }
}

// Adds the passage to the next carriage.
function addPassage(mesh) {
  const passage = { x: centred(0.75), y: [0.9, 3.1], z: [halfLength, halfLength + 0.4] };
  addBox(mesh, 'building', navy, passage);
}

// ---- Engine ----

const engineFrameTop = 1.25;
const engineStripe = [1.75, 2.15]; // its lowest and highest y
const engineCab = { back: 2.4, front: 5 }; // z

// Makes an engine with a long bonnet behind the driver's cab, and a short one in front of it.
function engineMesh(colours) {
  const mesh = new Mesh();
  const frame = { x: centred(1.4), y: [0.75, engineFrameTop], z: centred(halfLength) };
  const warningLight = { x: centred(0.12), y: [3.9, 4.1], z: [3.5, 3.8] }; // on the cab
  const exhaust = { x: centred(0.35), y: [3.2, 3.75], z: [-3, -2.2] };

  addBox(mesh, 'building', dark, frame);
  addLongBonnet(mesh, colours);
  addCabOfEngine(mesh, colours);
  addShortBonnet(mesh, colours);
  addBox(mesh, 'light', red, warningLight);
  addBox(mesh, 'building', dark, exhaust);
  addWheels(mesh, -4.7);
  addWheels(mesh, 4.7);
  return mesh;
}

// Adds the bonnet behind the cab, with a stripe, and with vents on both sides.
function addLongBonnet(mesh, { bodyColour, stripeColour }) {
  const bonnet = { x: centred(1.05), y: [engineFrameTop, 3.2], z: [-halfLength + 0.4, engineCab.back] };
  const stripe = { x: centred(1.09), y: engineStripe, z: [-halfLength + 0.35, 2.45] }; // ends just inside the cab
  addBox(mesh, 'building', bodyColour, bonnet, { topColour: shade(bodyColour, 0.8) });
  addBox(mesh, 'building', stripeColour, stripe);

  const ventDistance = 1.1; // from the start of a vent to the start of the next one
  for (let z = -halfLength + 1.2; z < 1.6; z += ventDistance)
    for (const x of [-1.1, 1.1]) {
      const vent = { x: around(x, 0.02), y: [2.35, 3], z: [z, z + 0.75] };
      addBox(mesh, 'building', dark, vent);
    }
}

// Adds the driver's cab with a stripe.
function addCabOfEngine(mesh, { bodyColour, stripeColour }) {
  const { back, front } = engineCab;
  const windowHeights = [2.7, 3.5];
  const cab = { x: centred(1.45), y: [engineFrameTop, 3.9], z: [back, front] };
  const stripe = { x: centred(1.48), y: engineStripe, z: [back - 0.02, front + 0.02] };
  const windscreen = { x: centred(1.2), y: windowHeights, z: [front - 0.1, front + 0.05] };
  const sideWindows = { x: centred(1.48), y: windowHeights, z: [2.9, 4.5] };
  addBox(mesh, 'building', bodyColour, cab, { topColour: white });
  addBox(mesh, 'building', stripeColour, stripe);
  addBox(mesh, 'building', glass, windscreen);
  addBox(mesh, 'building', glass, sideWindows);
}

// Adds the bonnet in front of the cab, with two headlights.
function addShortBonnet(mesh, { bodyColour }) {
  const bonnet = { x: centred(1.05), y: [engineFrameTop, 2.4], z: [engineCab.front, halfLength - 0.3] };
  addBox(mesh, 'building', bodyColour, bonnet, { topColour: shade(bodyColour, 0.9) });
  for (const x of [-0.65, 0.65]) {
    const headlight = { x: around(x, 0.18), y: [1.8, 2.1], z: [halfLength - 0.32, halfLength - 0.2] };
    addBox(mesh, 'light', white, headlight);
  }
}

// ---- Ore wagon ----

// Makes an open wagon that is full of ore.
function oreWagonMesh({ stripeColour }) {
  const frameTop = 1.05;
  const frame = { x: centred(1.2), y: [0.7, frameTop], z: centred(halfLength) };
  const body = [
    levelRectangle(1, halfLength - 2, frameTop),
    levelRectangle(1.5, halfLength - 0.5, 2), // upright from here
    levelRectangle(1.5, halfLength - 0.5, 3.1),
  ];
  const rim = [levelRectangle(1.56, halfLength - 0.45, 2.95), levelRectangle(1.56, halfLength - 0.45, 3.15)];

  const mesh = new Mesh();
  addBox(mesh, 'building', dark, frame);
  mesh.addLoft('building', wagonColour, body, { topColour: oreColour });
  mesh.addLoft('building', stripeColour, rim, { top: false });
  addRibsOfWagon(mesh);

  const heaps = [{ z: -4, height: 0.7 }, { z: -0.4, height: 0.95 }, { z: 3.6, height: 0.75 }];
  for (const heap of heaps) addHeapOfOre(mesh, heap);
  addWheels(mesh, -4.7);
  addWheels(mesh, 4.7);
  return mesh;
}

// Adds upright ribs to the outside of both walls.
function addRibsOfWagon(mesh) {
  const ribDistance = 1.9;
  for (let z = -halfLength + 1.2; z < halfLength - 1; z += ribDistance)
    for (const x of [-1.52, 1.52]) {
      const rib = { x: around(x, 0.06), y: [2, 3], z: around(z, 0.08) };
      addBox(mesh, 'building', shade(wagonColour, 0.75), rib);
    }
}

function addHeapOfOre(mesh, { z, height }) {
  const bodyTop = 3;
  const heapColour = shade(oreColour, 0.95 + height * 0.08);
  const foot = levelRectangle(1.3, 2.3, bodyTop);
  const top = levelRectangle(0.6, 1.1, bodyTop + height);
  const heap = new Mesh().addLoft('building', heapColour, [foot, top]);
  mesh.append(heap.moved([0, 0, z]));
}

// ---- Trains ----

const cityColours = { bodyColour: colour('#F4EEE4'), stripeColour: colour('#FF6B2C') };
const desertColours = { bodyColour: colour('#FF8A2C'), stripeColour: colour('#1E2547') };
const turnedRound = (carriage) => carriage.placedAt([0, 0, 0], 180);

const cityEnd = passengerCarriageMesh(cityColours, { hasCab: true });
const cityMiddle = passengerCarriageMesh(cityColours, { hasCab: false });
const desertEngine = engineMesh(desertColours);
const desertWagon = oreWagonMesh(desertColours);

// The carriages of the train on each map, from the front to the back. The last one looks backwards, because trains drive both ways.
export const trains = {
  CITY: [cityEnd, cityMiddle, cityMiddle, turnedRound(cityEnd)],
  DESERT: [desertEngine, desertWagon, desertWagon, turnedRound(desertEngine)],
};
