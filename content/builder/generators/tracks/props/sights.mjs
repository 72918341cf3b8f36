// Large things that are seen from afar: a Ferris wheel, towers, cranes and boats. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade, yaw } from '../../../lib/vector.mjs';
import { blue, brightColours, glass, orange, red, steel, teal, warmLight, warningLight, water, white, yellow } from '../palette.mjs';
import { addBox, around, centred, levelRectangle } from '../shapes.mjs';

// ---- Ferris wheel ----

// Makes a Ferris wheel with twenty cabins. The wheel faces +z.
export function makeFerrisWheelMesh() {
  const mesh = new Mesh();
  const radius = 26;
  const hubHeight = 31;
  const cabinCount = 20;
  const cabinColours = brightColours.slice(0, 6); // without white, because the roofs of the cabins are white
  const lightColours = [teal, yellow, orange];
  // Returns a point of the wheel. The angle is in radians, and 0 at the top.
  const pointAt = (angle, distance, z) => [Math.sin(angle) * distance, hubHeight + Math.cos(angle) * distance, z];

  for (let i = 0; i < cabinCount; i += 1) {
    const angle = (i / cabinCount) * Math.PI * 2;
    const nextAngle = ((i + 1) / cabinCount) * Math.PI * 2;
    const addRimPiece = (rimColour, rimRadius, z, thickness) =>
      mesh.addBeam('building', rimColour, pointAt(angle, rimRadius, z), pointAt(nextAngle, rimRadius, z), thickness);

    const hasSpoke = i % 2 === 0;
    for (const z of [-1.4, 1.4]) { // rear and front of the wheel
      addRimPiece(white, radius, z, 0.5);
      addRimPiece(colour('#E9608A'), radius * 0.86, z, 0.3);
      if (hasSpoke) mesh.addBeam('building', white, pointAt(angle, 1, z), pointAt(angle, radius, z), 0.28);
    }

    // A light tube outside the rim, from this cabin to the next
    const lightRadius = radius + 0.45;
    const lightStart = pointAt(angle + 0.05, lightRadius, 0);
    const lightEnd = pointAt(nextAngle - 0.05, lightRadius, 0);
    mesh.addBeam('light', lightColours[i % lightColours.length], lightStart, lightEnd, 0.5);
    addCabin(mesh, pointAt(angle, radius, 0), cabinColours[i % cabinColours.length]);
  }

  addFerrisWheelLegs(mesh, hubHeight);
  const hubProfile = [[-3, 0], [-3, 2.2], [3, 2.2], [3, 0]]; // [distance along the axle, radius]
  const hubAlongX = new Mesh().addLatheShape('building', orange, hubProfile, 10);
  return mesh.append(hubAlongX.transformed(([x, y, z]) => [-z, hubHeight + y, x])); // turns the axle towards +z
}

// Adds two legs behind the wheel and two in front of it. They lean towards each other and meet at the hub.
function addFerrisWheelLegs(mesh, hubHeight) {
  for (const z of [-3.2, 3.2])
    for (const footX of [-13, 13]) {
      const foot = [footX, -4, z * 1.6]; // further away from the wheel than the top
      const top = [0, hubHeight, z * 0.7];
      mesh.addBeam('building', teal, foot, top, 1);
    }
}

// Adds a cabin that hangs from a point of the rim: a coloured lower part, windows and a roof.
function addCabin(mesh, hanger, cabinColour) {
  const [x, y, z] = hanger;
  const boxBelowHanger = (halfWidth, halfDepth, bottom, top) => {
    return { x: around(x, halfWidth), y: [y + bottom, y + top], z: around(z, halfDepth) };
  };
  addBox(mesh, 'building', cabinColour, boxBelowHanger(1.2, 1.1, -2.6, -1.4));
  addBox(mesh, 'window', glass, boxBelowHanger(1.1, 1, -1.4, -0.5), { bottom: false });
  addBox(mesh, 'building', white, boxBelowHanger(1.3, 1.2, -0.5, -0.2));
}

// ---- Harbour ----

// Makes the pylons of a cable bridge, one on each side of the road. They lean inwards, and cables lead from them to the edges of
// the bridge. `width` is the width of the road. `height` counts from the road.
export function makePylonsMesh(random, { width = 24, height = 42 } = {}) {
  const mesh = new Mesh();
  for (const side of [-1, 1]) addPylon(mesh, { side, width, height });

  // Crossbar over the road with a strip of light below it
  const crossbarBottom = 15.2;
  addBox(mesh, 'building', white, { x: centred(width / 2 - 3), y: [crossbarBottom, 17], z: centred(0.9) });
  addBox(mesh, 'light', teal, { x: centred(width / 2 - 3.5), y: [14.9, crossbarBottom], z: centred(0.5) });

  // Crossbar that joins the tops of the pylons, and the warning light on it
  const topCrossbarTop = height + 0.2;
  addBox(mesh, 'light', warningLight, { x: centred(0.6), y: [topCrossbarTop, height + 1.4], z: centred(0.6) });
  addBox(mesh, 'building', white, { x: centred(3.2), y: [height - 2, topCrossbarTop], z: centred(1) });
  return mesh;
}

// Adds the pylon on one side of the road, with its cables. `side` is -1 or 1.
function addPylon(mesh, { side, width, height }) {
  // A position on the pylon is given as `part`: 0 is its foot, and 1 its top.
  const foot = -9;
  const heightAt = (part) => foot + (height - foot) * part;
  const lean = 0.8; // the top is 80 % closer to the middle of the road than the foot

  const outlineAt = (part, halfSize) => {
    const y = heightAt(part);
    const [right, left] = around(side * (width / 2 + 0.8) * (1 - part * lean), halfSize);
    const [rear, front] = centred(halfSize * 1.3);
    return [[right, y, rear], [right, y, front], [left, y, front], [left, y, rear]];
  };
  mesh.addLoft('building', white, [outlineAt(0, 1.3), outlineAt(0.55, 1), outlineAt(1, 0.8)]);

  const cableCount = 8; // in each direction along the road
  for (let cable = 1; cable <= cableCount; cable += 1) { // the higher a cable begins, the further away it ends
    const part = 0.62 + cable * 0.044;
    const upperEnd = [side * (width / 2) * (1 - lean * part), heightAt(part), 0];
    const distance = 6 + cable * 6.6; // from the pylon to the lower end, along the road
    const lowerX = side * (width / 2 - 2.1); // just outside the edge of the bridge
    const lowerY = -0.3 - 0.00043 * distance ** 2; // the bridge is highest at the pylon
    const cableColour = cable % 2 ? orange : white;
    for (const lowerZ of [-distance, distance]) {
      const lowerEnd = [lowerX, lowerY, lowerZ];
      const edgeOfBridge = [lowerX - side * 0.7, lowerY, lowerZ];
      mesh.addBeam('building', cableColour, upperEnd, lowerEnd, 0.16);
      mesh.addBeam('building', steel, lowerEnd, edgeOfBridge, 0.3);
    }
  }
}

// Makes a lighthouse on a small island: red and white bands, a gallery, the light and a red roof.
export function makeLighthouseMesh() {
  const mesh = new Mesh();
  const islandOutlines = [circlePoints(17, 9, -6), circlePoints(13, 9, 0.5, [0, 0], 0.3), circlePoints(8, 9, 2.4, [0, 0], 0.1)];
  mesh.addLoft('building', colour('#7B6F8E'), islandOutlines, { topColour: colour('#6FB653') });

  const bandCount = 6;
  const bandHeight = 3.6;
  const lowestBandBottom = 2;
  const lowestBandTop = lowestBandBottom + bandHeight;
  for (let band = 0; band < bandCount; band += 1) {
    const lower = circlePoints(3.4 - band * 0.3, 10, lowestBandBottom + band * bandHeight);
    const upper = circlePoints(3.1 - band * 0.3, 10, lowestBandTop + band * bandHeight);
    mesh.addLoft('building', band % 2 ? white : red, [lower, upper], { top: false });
  }

  const galleryTop = 24;
  const roofBottom = 26.2;
  mesh.addLoft('building', white, [circlePoints(2.4, 10, 23.4), circlePoints(2.4, 10, galleryTop)], { bottom: true });
  mesh.addLoft('light', warmLight, [circlePoints(1.2, 8, galleryTop), circlePoints(1.2, 8, roofBottom)]);
  mesh.addLoft('building', red, [circlePoints(1.7, 8, roofBottom), circlePoints(0.1, 8, 28)], { bottom: true });
  return mesh;
}

// Makes a harbour crane on four legs. The long end of its arm points towards +z.
export function makeCraneMesh(random) {
  const mesh = new Mesh();
  const craneColour = random.pick([orange, blue, yellow]);
  const legTop = 27;
  const armHeight = legTop + 1;
  const mastTop = 42;

  for (const x of [-6, 6])
    for (const z of [-6, 6]) {
      const foot = [x, -4, z];
      const top = [x * 0.8, legTop, z * 0.7]; // the legs lean towards each other
      mesh.addBeam('building', craneColour, foot, top, 1.1);
    }

  for (const side of [-1, 1]) { // bars, arm, cables and mast consist of a right and a left half
    const barBetweenLegs = { rear: [side * 5.5, 10, -5.8], front: [side * 5.5, 10, 5.8] };
    mesh.addBeam('building', craneColour, barBetweenLegs.rear, barBetweenLegs.front, 0.8);

    const pointOnArm = (z) => [side * 2, armHeight, z];
    mesh.addBeam('building', craneColour, pointOnArm(-20), pointOnArm(36), 1);

    const peak = [side, mastTop, 0];
    const mastFoot = [side * 4.8, legTop, -4];
    mesh.addBeam('building', white, peak, pointOnArm(30), 0.3);  // front cable
    mesh.addBeam('building', white, peak, pointOnArm(-18), 0.3); // rear cable
    mesh.addBeam('building', craneColour, mastFoot, peak, 0.8);
  }

  // Cabin with its window, and the warning light on the mast
  const cabinFront = 7;
  addBox(mesh, 'building', white, { x: centred(2.4), y: [24, 27.4], z: [2, cabinFront] });
  addBox(mesh, 'window', glass, { x: centred(2), y: [24.6, 26.6], z: [cabinFront, cabinFront + 0.3] });
  addBox(mesh, 'light', warningLight, { x: centred(0.5), y: [mastTop, mastTop + 1], z: centred(0.5) });
  return mesh;
}

// Makes a sailing boat. Its bow points towards +z, and y = 0 is the surface of the water.
export function makeBoatMesh(random) {
  const mesh = new Mesh();
  const hullColour = random.pick(brightColours);
  const deckHeight = 1;
  const deck = [ // its outline, from one corner of the stern to the other
    [-1.2, deckHeight, -3.5],
    [-1.5, deckHeight, 0],
    [-1, 1.1, 2.6],
    [0, 1.3, 4.4], // bow
    [1, 1.1, 2.6],
    [1.5, deckHeight, 0],
    [1.2, deckHeight, -3.5],
  ];
  const keel = deck.map(([x, , z]) => [x * 0.6, -0.6, z * 0.85]);
  mesh.addLoft('building', hullColour, [keel, deck], { topColour: colour('#D9A066') });

  const mastZ = 0.6;
  mesh.addBeam('building', white, [0, deckHeight, mastZ], [0, 11, mastZ], 0.16);
  addBox(mesh, 'building', white, { x: centred(0.8), y: [deckHeight, 1.8], z: [-2.4, -0.2] }, { bottom: false }); // cabin

  // Each sail is a triangle with one edge along the mast: the mainsail behind it, and the foresail in front of it.
  const sailColour = random.pick([white, colour('#FFE3B8'), hullColour]);
  const mainsail = { bottom: [0, 2, 0.45], top: [0, 10.6, 0.45], rearCorner: [0.5, 2.1, -3.6] };
  const foresail = { bottom: [0, 1.8, 0.8], top: [0, 10, 0.8], frontCorner: [0.4, 1.7, 4.1] };
  mesh.addTwoSidedFace('building', sailColour, mainsail.bottom, mainsail.top, mainsail.rearCorner);
  mesh.addTwoSidedFace('building', shade(sailColour, 0.93), foresail.top, foresail.bottom, foresail.frontCorner);
  return mesh;
}

// ---- City ----

// Makes a clock tower: a red base, a shaft with windows, the clock on all four sides, and a pointed roof.
export function makeClockTowerMesh() {
  const mesh = new Mesh();
  const stone = colour('#F7E3C6');
  const baseTop = 3;
  const shaftTop = 26;
  const clockBottom = shaftTop + 1; // the storey with the clock stands on a ledge
  const clockTop = 33;
  const roofBottom = clockTop + 0.8; // the roof stands on a ledge, too

  const square = (halfSize, y) => levelRectangle(halfSize, halfSize, y);
  mesh.addLoft('building', colour('#C9543F'), [square(5, -4), square(5, 2), square(4, baseTop)]);
  mesh.addLoft('building', stone, [square(3.3, baseTop), square(3, shaftTop)]);
  mesh.addLoft('building', white, [square(3.7, shaftTop), square(3.7, clockBottom)], { bottom: true }); // lower ledge
  mesh.addLoft('building', stone, [square(3.2, clockBottom), square(3.2, clockTop)]);
  mesh.addLoft('building', white, [square(3.9, clockTop), square(3.9, roofBottom)], { bottom: true });  // upper ledge
  mesh.addLoft('building', teal, [square(3.5, roofBottom), square(0.2, 43)]);
  for (let side = 0; side < 4; side += 1) mesh.append(makeClockTowerSideMesh().placedAt([0, 0, 0], side * 90));
  return mesh;
}

// Makes the clock face and the windows of one side of the tower. The side faces +z.
function makeClockTowerSideMesh() {
  const mesh = new Mesh();
  const clockHeight = 30;
  const clockFace = circlePoints(2.3, 12).map(([x, , y]) => [x, clockHeight + y, 3.28]);
  mesh.addFace('light', colour('#FFF0C8'), ...clockFace.reverse());

  const handsZ = 3.4; // in front of the clock face
  const clockMiddle = [0, clockHeight, handsZ];
  const hourHandTip = [-1.1, clockHeight + 1, handsZ];
  const minuteHandTip = [0.3, clockHeight + 1.8, handsZ];
  mesh.addBeam('building', steel, clockMiddle, hourHandTip, 0.22);
  mesh.addBeam('building', steel, clockMiddle, minuteHandTip, 0.16);

  const [right, left] = centred(0.6); // edges of the windows
  const bottomZ = 3.4;
  const topZ = 3.35; // smaller, because the shaft gets narrower towards its top
  for (let bottom = 6; bottom < 25; bottom += 5) {
    const top = bottom + 2.8;
    mesh.addFace('window', glass, [left, bottom, bottomZ], [left, top, topZ], [right, top, topZ], [right, bottom, bottomZ]);
  }
  return mesh;
}

// Makes a round fountain: a basin, a bowl on a column, and ten jets of water.
export function makeFountainMesh() {
  const mesh = new Mesh();
  const stone = colour('#E8D5C4');
  const basinSides = 14;
  const basin = [ // up the outside, over the rim, and down the inside
    { radius: 9, height: -0.5 },
    { radius: 9, height: 0.9 },
    { radius: 8.2, height: 0.9 },
    { radius: 8.2, height: 0.3 },
  ];
  const columnAndBowl = [
    { radius: 1, height: 0 },
    { radius: 0.7, height: 2.6 }, // where the bowl begins
    { radius: 3, height: 3.3 },
    { radius: 3, height: 3.6 },
  ];
  mesh.addLoft('building', stone, basin.map(({ radius, height }) => circlePoints(radius, basinSides, height)), { top: false });
  mesh.addFace('water', water, ...circlePoints(8.3, basinSides, 0.6));
  mesh.addLoft('building', stone, columnAndBowl.map(({ radius, height }) => circlePoints(radius, 8, height)));

  const jetCount = 10;
  for (let jet = 0; jet < jetCount; jet += 1) {
    const pointAt = (out, y) => yaw([0, y, out], (jet * 360) / jetCount);
    const start = pointAt(0.4, 3.6); // in the bowl
    const highest = pointAt(1.6, 5.6);
    const falling = pointAt(3.6, 3.4);
    const end = pointAt(4.6, 0.6);   // in the basin
    mesh.addBeam('light', colour('#BFEFF5'), start, highest, 0.16);
    mesh.addBeam('light', colour('#DDF8FB'), highest, falling, 0.14);
    mesh.addBeam('light', colour('#BFEFF5'), falling, end, 0.12);
  }
  return mesh;
}

// Makes a lattice mast for radio signals, with red and white sections that get narrower, a round platform and an antenna.
export function makeMastMesh() {
  const mesh = new Mesh();
  const sectionCount = 8;
  const sectionHeight = 8;
  for (let section = 0; section < sectionCount; section += 1) {
    const bottom = section * sectionHeight - 3; // the lowest section begins below the ground
    const lowerHalfSize = 6 - section * 0.7;
    const upperHalfSize = 5.3 - section * 0.7;  // the lower size of the next section
    const lower = levelRectangle(lowerHalfSize, lowerHalfSize, bottom);
    const upper = levelRectangle(upperHalfSize, upperHalfSize, bottom + sectionHeight);
    addMastSection(mesh, section % 2 ? white : red, lower, upper);
  }

  const antennaTop = 76;
  mesh.addBeam('building', white, [0, 60, 0], [0, antennaTop, 0], 0.6);
  addBox(mesh, 'light', warningLight, { x: centred(0.7), y: [antennaTop, 77.6], z: centred(0.7) });
  const platformOutlines = [circlePoints(4.2, 10, 44), circlePoints(5.2, 10, 47), circlePoints(4.4, 10, 49)];
  mesh.addLoft('building', white, platformOutlines, { bottom: true });
  return mesh;
}

// Adds the beams of a section. `lower` and `upper` are the four corners of its lower and its upper end.
function addMastSection(mesh, sectionColour, lower, upper) {
  for (let corner = 0; corner < 4; corner += 1) {
    const nextCorner = (corner + 1) % 4;
    mesh.addBeam('building', sectionColour, lower[corner], upper[corner], 0.5);      // edge
    mesh.addBeam('building', sectionColour, lower[corner], upper[nextCorner], 0.3);  // diagonal strut
    mesh.addBeam('building', sectionColour, upper[corner], upper[nextCorner], 0.35); // level strut
  }
}
