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

// Makes a passenger carriage. `noseLength` is the length of the driver's cab, which gets narrower towards the front. It is 0 for a
// carriage without a cab.
function passengerCarriage({ bodyColour, stripeColour }, noseLength) {
  const mesh = sideOfPassengerCarriage({ bodyColour, stripeColour }, noseLength).addMirrorImage();

  addEnd(mesh, -halfLength, noseLength, dark);
  addEnd(mesh, halfLength, noseLength, noseLength ? bodyColour : dark);
  if (noseLength) {
    const headlightEnds = [halfLength - 0.12, halfLength + 0.04];
    for (const x of [-0.62, 0.62]) addBox(mesh, 'light', white, { x: around(x, 0.2), y: [1.05, 1.25], z: headlightEnds });
  } else {
    addBox(mesh, 'building', navy, { x: centred(0.75), y: [0.9, 3.1], z: [halfLength, halfLength + 0.4] }); // passage to the next carriage
  }

  addBox(mesh, 'building', steel, { x: centred(0.8), y: [3.7, 4.05], z: [-3.4, 1.2] }); // air conditioning on the roof
  addBox(mesh, 'building', dark, { x: centred(1.2), y: [0.5, 0.8], z: centred(3.4) }); // machines under the floor
  addWheels(mesh, -4.9);
  addWheels(mesh, 4.3);
  return mesh;
}

// Makes the right half of the body, without its ends.
function sideOfPassengerCarriage({ bodyColour, stripeColour }, noseLength) {
  const windowLength = 1.1;
  const windowDistance = 1.45; // from the start of a window to the start of the next one
  const noseStart = halfLength - noseLength;
  const windowStarts = [];
  for (let z = -halfLength + 0.7; z < noseStart - 0.6; z += windowDistance) windowStarts.push(z);

  // Each column of faces lies between two of these positions along the carriage.
  const noseParts = noseLength ? [halfLength - noseLength * 0.62, halfLength - noseLength * 0.22, halfLength] : [];
  const borders = [-halfLength, ...windowStarts.flatMap((z) => [z, z + windowLength]), noseStart, ...noseParts];
  const noseColumn = borders.indexOf(noseStart);
  const isWindow = (row, column) => {
    const isWindscreen = column === noseColumn + 1 && row >= windowRow && row < highestRow;
    const isSideWindow = column < noseColumn && column % 2 === 1 && row === windowRow;
    return isWindscreen || isSideWindow;
  };
  const colourOf = (row, column) => {
    if (isWindow(row, column)) return glass;
    if (row === stripeRow) return stripeColour;
    if (row >= firstRoofRow) return white;
    return row === rowAboveWindows && column < noseColumn ? shade(bodyColour, 0.94) : bodyColour;
  };

  const side = new Mesh();
  side.addSheet(sideOutline.map((point) => borders.map((z) => pointOfBody(point, z, noseLength))), (row, column) => ['building', colourOf(row, column)]);
  for (const z of windowStarts) // lamps above the windows
    side.addFace('light', warmLight, [1.495, 2.5, z + 0.1], [1.49, 2.68, z + 0.1], [1.49, 2.68, z + 1], [1.495, 2.5, z + 1]);
  return side;
}

// Returns where a point of the outline is at `z`. The nose gets narrower and lower towards its tip.
function pointOfBody([x, y], z, noseLength) {
  const partOfNose = noseLength ? Math.max(0, (z - halfLength + noseLength) / noseLength) : 0; // 0 where the nose begins, 1 at its tip
  const width = 1 - 0.35 * partOfNose ** 2;
  const height = 1 - 0.62 * partOfNose ** 1.6;
  return [x * width, bodyBottom + (y - bodyBottom) * height, z];
}

// Closes the body at one end.
function addEnd(mesh, z, noseLength, endColour) {
  const leftSide = sideOutline.slice(0, -1).reverse().map(([x, y]) => [-x, y]); // without the middle of the roof
  const corners = [...sideOutline, ...leftSide].map((point) => pointOfBody(point, z, noseLength));
  mesh.addTwoSidedFace('building', endColour, ...corners);
}

// ---- Trains of the desert ----

// Makes an engine with a long bonnet behind the driver's cab, and a short one in front of it.
function engine({ bodyColour, stripeColour }) {
  const mesh = new Mesh();
  addBox(mesh, 'building', dark, { x: centred(1.4), y: [0.75, 1.25], z: centred(halfLength) }); // frame

  // Long bonnet with a stripe and vents
  addBox(mesh, 'building', bodyColour, { x: centred(1.05), y: [1.25, 3.2], z: [-halfLength + 0.4, 2.4] }, { topColour: shade(bodyColour, 0.8) });
  addBox(mesh, 'building', stripeColour, { x: centred(1.09), y: [1.75, 2.15], z: [-halfLength + 0.35, 2.45] });
  for (let z = -halfLength + 1.2; z < 1.6; z += 1.1)
    for (const x of [-1.1, 1.1]) addBox(mesh, 'building', dark, { x: around(x, 0.02), y: [2.35, 3], z: [z, z + 0.75] });

  // Cab with a stripe, windscreen and side windows
  addBox(mesh, 'building', bodyColour, { x: centred(1.45), y: [1.25, 3.9], z: [2.4, 5] }, { topColour: white });
  addBox(mesh, 'building', stripeColour, { x: centred(1.48), y: [1.75, 2.15], z: [2.38, 5.02] });
  addBox(mesh, 'building', glass, { x: centred(1.2), y: [2.7, 3.5], z: [4.9, 5.05] });
  addBox(mesh, 'building', glass, { x: centred(1.48), y: [2.7, 3.5], z: [2.9, 4.5] });

  // Short bonnet with headlights
  addBox(mesh, 'building', bodyColour, { x: centred(1.05), y: [1.25, 2.4], z: [5, halfLength - 0.3] }, { topColour: shade(bodyColour, 0.9) });
  for (const x of [-0.65, 0.65]) addBox(mesh, 'light', white, { x: around(x, 0.18), y: [1.8, 2.1], z: [halfLength - 0.32, halfLength - 0.2] });

  addBox(mesh, 'light', red, { x: centred(0.12), y: [3.9, 4.1], z: [3.5, 3.8] }); // warning light on the cab
  addBox(mesh, 'building', dark, { x: centred(0.35), y: [3.2, 3.75], z: [-3, -2.2] }); // exhaust
  addWheels(mesh, -4.7);
  addWheels(mesh, 4.7);
  return mesh;
}

// Makes an open wagon that is full of ore.
function oreWagon({ stripeColour }) {
  const mesh = new Mesh();
  addBox(mesh, 'building', dark, { x: centred(1.2), y: [0.7, 1.05], z: centred(halfLength) }); // frame

  // Box with the ore, a coloured rim, and ribs on both sides
  const box = [levelRectangle(1, halfLength - 2, 1.05), levelRectangle(1.5, halfLength - 0.5, 2), levelRectangle(1.5, halfLength - 0.5, 3.1)];
  const rim = [levelRectangle(1.56, halfLength - 0.45, 2.95), levelRectangle(1.56, halfLength - 0.45, 3.15)];
  mesh.addLoft('building', wagonColour, box, { topColour: oreColour });
  mesh.addLoft('building', stripeColour, rim, { top: false });
  for (let z = -halfLength + 1.2; z < halfLength - 1; z += 1.9)
    for (const x of [-1.52, 1.52]) addBox(mesh, 'building', shade(wagonColour, 0.75), { x: around(x, 0.06), y: [2, 3], z: around(z, 0.08) });

  const heaps = [{ z: -4, height: 0.7 }, { z: -0.4, height: 0.95 }, { z: 3.6, height: 0.75 }];
  for (const { z, height } of heaps) {
    const heapColour = shade(oreColour, 0.95 + height * 0.08);
    const heap = new Mesh().addLoft('building', heapColour, [levelRectangle(1.3, 2.3, 3), levelRectangle(0.6, 1.1, 3 + height)]);
    mesh.append(heap.moved([0, 0, z]));
  }
  addWheels(mesh, -4.7);
  addWheels(mesh, 4.7);
  return mesh;
}

// ---- Trains ----

const cityColours = { bodyColour: colour('#F4EEE4'), stripeColour: colour('#FF6B2C') };
const desertColours = { bodyColour: colour('#FF8A2C'), stripeColour: colour('#1E2547') };
const cabLength = 3;
const turnedRound = (carriage) => carriage.placedAt([0, 0, 0], 180);

const cityEnd = passengerCarriage(cityColours, cabLength);
const cityMiddle = passengerCarriage(cityColours, 0);
const desertEngine = engine(desertColours);
const desertWagon = oreWagon(desertColours);

// The carriages of the train on each map, from the front to the back. The last one looks backwards, because trains drive both ways.
export const trains = {
  CITY: [cityEnd, cityMiddle, cityMiddle, turnedRound(cityEnd)],
  DESERT: [desertEngine, desertWagon, desertWagon, turnedRound(desertEngine)],
};
