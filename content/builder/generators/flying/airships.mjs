// Makes the blimp and the hot-air balloon. Both carry an advertisement, which the game can replace.
//
// Coordinates are metres: x right, y up, z forward.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { finMesh, hullMesh } from './hull.mjs';

const white = colour('#F6F1E8');
const orange = colour('#FF6B2C');
const teal = colour('#1CC8B7');
const navy = colour('#1E2547');
const yellow = colour('#FFC93C');
const warmLight = colour('#FFE0A0');
const wicker = colour('#B0784C');
const glass = colour('#26335A');
const skin = colour('#E8B48C');

// ---- the blimp: 46 m long, with the origin in the middle of its envelope ----

const envelope = { halfLength: 23, radius: 7.2 };

// Returns the radius of the envelope at a position along its length.
function envelopeRadiusAt(z) {
  const roundness = z > 0 ? 2.2 : 2; // the front is a little blunter than the rear
  return envelope.radius * Math.sqrt(Math.max(0, 1 - Math.abs(z / envelope.halfLength) ** roundness));
}

export function blimpMesh() {
  const mesh = new Mesh().append(blimpEnvelopeMesh());
  for (const side of [-1, 1]) addBlimpAdvertisement(mesh, side);
  for (const degrees of [45, 135, 225, 315]) mesh.append(tailFinMesh(degrees));
  addGondola(mesh);
  for (const x of [-2.3, 2.3]) addEngine(mesh, x);
  return mesh.addBox('light', colour('#FF4050'), [-0.2, 7.15, -0.2], [0.2, 7.5, 0.2]); // warning light on the top
}

function blimpEnvelopeMesh() {
  const sectionCount = 16;
  const rings = Array.from({ length: sectionCount + 1 }, (_, i) => {
    const z = -Math.cos((i / sectionCount) * Math.PI) * envelope.halfLength * 0.998;
    const radius = Math.max(envelopeRadiusAt(z), 0.1);
    return { z, halfWidth: radius, halfHeight: radius };
  });
  return hullMesh({
    sides: 20, rings,
    colourAt(section, side) {
      const isAtEnd = section < 2 || section > sectionCount - 3;
      const isBelly = side > 6 && side < 14;
      if (isAtEnd) return orange;
      return isBelly ? teal : white;
    },
  });
}

// Adds the advertisement on one side of the envelope. It follows the round surface.
function addBlimpAdvertisement(mesh, side) {
  const columnCount = 10;
  const rowCount = 5;
  const halfLength = 14;
  const [lowerEdge, upperEdge] = [1.98, 0.98]; // radians, measured from the top of the envelope

  const rows = [];
  const uvRows = [];
  for (let row = 0; row <= rowCount; row += 1) {
    const angle = lowerEdge + ((upperEdge - lowerEdge) * row) / rowCount;
    const points = [];
    const uvs = [];
    for (let column = 0; column <= columnCount; column += 1) {
      const z = side * (column / columnCount - 0.5) * 2 * halfLength;
      const radius = envelopeRadiusAt(z) + 0.12; // just outside the envelope
      points.push([side * Math.sin(angle) * radius, Math.cos(angle) * radius, z]);
      uvs.push([column / columnCount, 1 - row / rowCount]);
    }
    rows.push(points);
    uvRows.push(uvs);
  }
  mesh.addSheet(rows, () => ['advertisement', [1, 1, 1]], uvRows);
}

// Returns a fin with a dark rudder behind it. `degrees` is its direction from the middle, clockwise from the top.
function tailFinMesh(degrees) {
  const angle = (degrees * Math.PI) / 180;
  const pointAt = (fromMiddle, z) => [Math.sin(angle) * fromMiddle, Math.cos(angle) * fromMiddle, z];
  const thickness = [Math.cos(angle) * 0.3, -Math.sin(angle) * 0.3, 0];

  const tip = 8.6; // distances from the middle
  const root = 1.8;
  const hingeAtTip = pointAt(tip, -21); // The hinge is between the fin and the rudder.
  const hingeAtRoot = pointAt(root, -21.6);
  const finOutline = [pointAt(4, -13.5), pointAt(tip, -18.4), hingeAtTip, hingeAtRoot];
  const rudderOutline = [hingeAtTip, pointAt(tip, -22.6), pointAt(root, -23), hingeAtRoot];
  return new Mesh().append(finMesh(white, finOutline, thickness), finMesh(navy, rudderOutline, thickness));
}

// Adds the cabin below the envelope, with a row of lit windows on each side.
function addGondola(mesh) {
  mesh.append(hullMesh({
    sides: 10,
    rings: [
      { z: -3.6, halfWidth: 0.5, halfHeight: 0.5, y: -8.2 },
      { z: -2.6, halfWidth: 1.25, halfHeight: 1.05, y: -8.2 },
      { z: 3, halfWidth: 1.3, halfHeight: 1.1, y: -8.2 },
      { z: 4.6, halfWidth: 0.6, halfHeight: 0.5, y: -8.3 },
    ],
    colourAt: () => navy,
  }));
  const windows = { bottom: -8.2, top: -7.75, rear: -2.2, front: 2.6 };
  const inside = 1.28; // from the middle of the gondola to the inner side of the windows
  const outside = inside * 1.03;
  mesh.addBox('light', warmLight, [-outside, windows.bottom, windows.rear], [-inside, windows.top, windows.front]); // left
  mesh.addBox('light', warmLight, [inside, windows.bottom, windows.rear], [outside, windows.top, windows.front]); // right
}

// Adds an engine beside the gondola: a strut, the engine and its propeller.
function addEngine(mesh, x) {
  const height = -7.9;
  const strut = { from: [x * 0.5, height, -0.6], to: [x, height, -0.6], thickness: 0.25 };
  mesh.addBeam('body', navy, strut.from, strut.to, strut.thickness);
  const engine = hullMesh({
    sides: 8,
    rings: [
      { z: -1.9, halfWidth: 0.2, halfHeight: 0.2 },
      { z: -1.2, halfWidth: 0.5, halfHeight: 0.5 },
      { z: 0.5, halfWidth: 0.45, halfHeight: 0.45 },
      { z: 0.9, halfWidth: 0.15, halfHeight: 0.15 },
    ],
    colourAt: () => orange,
  });
  mesh.append(engine.moved([x, height, -0.2]));
  const propeller = [[x - 1, -8, -2.2], [x - 1, -7.8, -2.2], [x + 1, -7.8, -2.2], [x + 1, -8, -2.2]]; // a flat blade behind the engine
  mesh.addTwoSidedFace('body', glass, ...propeller);
}

// ---- the hot-air balloon: its origin is on the floor of the basket ----

const envelopeFoot = 5; // metres from the floor of the basket to the lower end of the envelope

export function balloonMesh() {
  const mesh = new Mesh();
  addBalloonEnvelope(mesh);
  addBasket(mesh);
  addPassenger(mesh, -0.35, orange);
  addPassenger(mesh, 0.35, teal);
  addBurner(mesh);
  return mesh;
}

// Adds the envelope. A band around its middle shows the advertisement twice, on opposite sides.
function addBalloonEnvelope(mesh) {
  const sides = 16;
  const rings = [ // y is the height above the lower end of the envelope
    { radius: 1.5, y: 0 }, { radius: 3.4, y: 2.2 }, { radius: 5.4, y: 4.9 }, { radius: 7, y: 7.9 }, { radius: 7.7, y: 11 },
    { radius: 7.5, y: 13.4 }, { radius: 6.4, y: 15.9 }, { radius: 4.4, y: 17.7 }, { radius: 2, y: 18.6 }, { radius: 0.2, y: 18.8 },
  ];
  const advertisementSections = [3, 4]; // A section is the surface between two rings.
  const yellowSections = [2, 5]; // above and below the band
  const stripeColours = [orange, white, teal, white];

  const ringPoints = rings.map(({ radius, y }) => circlePoints(radius, sides, y + envelopeFoot));
  for (let section = 0; section + 1 < rings.length; section += 1) {
    const lower = ringPoints[section];
    const upper = ringPoints[section + 1];
    const advertisementRow = advertisementSections.indexOf(section); // -1 for the other sections
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      const corners = [lower[next], upper[next], upper[side], lower[side]];
      if (advertisementRow >= 0) {
        const shownPart = { side, sidesPerPicture: sides / 2, row: advertisementRow, rowCount: advertisementSections.length };
        mesh.addTexturedFace('advertisement', bordersInPicture(shownPart), ...corners);
      } else {
        const faceColour = yellowSections.includes(section) ? yellow : stripeColours[side % stripeColours.length];
        mesh.addFace('body', faceColour, ...corners);
      }
    }
  }
}

// Returns the part of the advertisement that one face shows: its borders in the picture, from 0 to 1.
// Seen from outside, a picture runs from the higher side numbers on the left to the lower ones on the right.
function bordersInPicture({ side, sidesPerPicture, row, rowCount }) {
  const right = 1 - (side % sidesPerPicture) / sidesPerPicture;
  const left = right - 1 / sidesPerPicture;
  const bottom = 1 - row / rowCount;
  const top = 1 - (row + 1) / rowCount;
  return [left, top, right, bottom];
}

function addBasket(mesh) {
  const halfSize = 0.85;
  const rimHalfSize = halfSize + 0.05;
  const inside = { topColour: shade(wicker, 0.4) }; // the basket is closed at the top, but the dark colour makes it look open
  for (const [sideX, sideZ] of [[-1, -1], [-1, 1], [1, 1], [1, -1]]) {
    const cornerOfBasket = [sideX * halfSize, 1.1, sideZ * halfSize];
    const edgeOfEnvelope = [sideX * 1.1, envelopeFoot + 0.1, sideZ * 1.1];
    const ropeThickness = 0.07;
    mesh.addBeam('body', navy, cornerOfBasket, edgeOfEnvelope, ropeThickness);
  }
  mesh.addBox('body', wicker, [-halfSize, 0, -halfSize], [halfSize, 1.15, halfSize], inside);
  mesh.addBox('body', yellow, [-rimHalfSize, 1.05, -rimHalfSize], [rimHalfSize, 1.2, rimHalfSize], inside);
}

// Adds the upper body and the head of a passenger.
function addPassenger(mesh, x, shirtColour) {
  mesh.addBox('body', shirtColour, [x - 0.2, 1.1, -0.15], [x + 0.2, 1.75, 0.15]);
  mesh.addBox('body', skin, [x - 0.13, 1.75, -0.13], [x + 0.13, 2.05, 0.13]);
}

// Adds the burner with its flame.
function addBurner(mesh) {
  const burnerTop = 3.35;
  mesh.addBox('body', navy, [-0.3, 3.1, -0.3], [0.3, burnerTop, 0.3]);

  const flameProfile = [{ y: burnerTop, halfSize: 0.22 }, { y: 3.9, halfSize: 0.3 }, { y: 5, halfSize: 0.04 }];
  const flameRings = flameProfile.map(({ y, halfSize }) =>
    [[-halfSize, y, -halfSize], [-halfSize, y, halfSize], [halfSize, y, halfSize], [halfSize, y, -halfSize]]);
  mesh.addLoft('light', warmLight, flameRings);
}
