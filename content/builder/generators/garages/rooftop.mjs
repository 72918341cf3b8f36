// Makes the garage "rooftop": a helipad above a city at night. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random, shade } from '../../lib/vector.mjs';
import { addRing } from '../landing.mjs';
import { addBox, around, centred, uprightRectangle } from '../tracks/shapes.mjs';
import {
  arcPoints, discPoints, makeFlatFloorMesh, makeNeonTubeMesh, makeReflectionMesh, navy, orange, pink, steel, teal, warmLight, yellow,
} from './shared.mjs';

export function makeRooftopMeshes() {
  const backdrop = new Mesh().append(makeCitySkylineMesh(new Random('city')), makeRooftopSignsMesh());
  backdrop.addFace('light', colour('#FFF3D0'), ...discPoints({ centre: [22, 36, -150], radius: 7, sides: 40 })); // moon
  const roof = makeRoofEdgeMesh();
  return {
    Back: backdrop,
    Roof: roof,
    Marks: makeHelipadRingsMesh(),
    Mirror: makeReflectionMesh(roof),
    Floor: makeFlatFloorMesh('wet', [0.55, 0.6, 1], { depth: 11.2 }),
  };
}

// ---- the city ----

// Returns four rows of houses, the nearest first. Houses further away are wider and taller, and have larger windows.
function makeCitySkylineMesh(random) {
  const rows = [
    { z: -34, minHeight: 9, maxHeight: 17, wall: '#232A66' },
    { z: -58, minHeight: 14, maxHeight: 30, wall: '#1C2258' },
    { z: -92, minHeight: 22, maxHeight: 48, wall: '#171C4C' },
    { z: -140, minHeight: 30, maxHeight: 70, wall: '#13183F' },
  ];
  const streetLevel = -14; // The helipad, at height 0, is on a roof 14 m above the street.
  const city = new Mesh();
  rows.forEach(({ z, minHeight, maxHeight, wall }, row) => {
    const rowEnd = 16 + row * 14; // The row reaches from -rowEnd to rowEnd.
    let startX = -rowEnd;
    while (startX < rowEnd) {
      const width = random.between(3, 6) * (1 + row * 0.35);
      const isBehindCar = Math.abs(startX) < 5 + row * 2;
      const heightFactor = isBehindCar ? 0.62 : 1;
      const top = random.between(minHeight, maxHeight) * heightFactor + streetLevel;
      const wallColour = shade(colour(wall), random.between(0.85, 1.2));
      addBox(city, 'light', wallColour, { x: [startX, startX + width], y: [-20, top], z: [z - 4, z] });
      city.append(makeLitWindowsMesh(random, { startX, width, top, z, row }));
      const hasMast = random.chance(0.3);
      if (hasMast) city.append(makeRoofMastMesh(wallColour, { x: startX + width / 2, roofHeight: top, front: z }));

      const gap = random.between(0, 1.2);
      startX += width + gap;
    }
  });
  return city;
}

// Returns the lit windows of one house. `row` counts the rows of houses from the nearest, 0.
function makeLitWindowsMesh(random, { startX, width, top, z: wallZ, row }) {
  const size = 0.5 + row * 0.28; // windows are a little smaller, and this leaves a gap between them
  const z = wallZ + 0.15 + row * 0.2; // The distance from the wall grows with the row, to prevent flickering far away.
  const brightness = 1 - row * 0.17;
  const lightColours = [warmLight, yellow, colour('#9FC4FF'), pink];
  const lowestWindow = -9; // the parapet hides everything below
  const windows = new Mesh();
  for (let windowTop = top - size; windowTop > lowestWindow; windowTop -= size * 1.5)
    for (let x = startX + size * 0.6; x < startX + width - size; x += size * 1.35) {
      const isLit = random.chance(0.42);
      if (!isLit) continue;
      const lightColour = shade(random.pick(lightColours), brightness);
      const corners = uprightRectangle({ x: [x, x + size * 0.7], y: [windowTop - size * 0.8, windowTop], z });
      windows.addFace('light', lightColour, ...corners);
    }
  return windows;
}

// Returns a mast with a red warning light on its tip. It is 2 m behind the front of its house.
function makeRoofMastMesh(mastColour, { x, roofHeight, front }) {
  const mast = new Mesh();
  const z = front - 2;
  const tip = roofHeight + 4;
  mast.addBeam('light', mastColour, [x, roofHeight, z], [x, tip, z], 0.12);
  addBox(mast, 'light', colour('#FF5060'), { x: around(x, 0.2), y: [tip, roofHeight + 4.4], z: [front - 2.2, front - 1.8] });
  return mast;
}

// Returns the neon signs on the nearest houses: three arrows in a frame on the left, and a Z in a ring on the right. Each
// stands on two posts.
function makeRooftopSignsMesh() {
  const z = -33.6;
  const ring = arcPoints({ centre: [-8.5, 4.4], z, radius: 1.5, fromAngle: 0, toAngle: 360, steps: 24 });
  const letterZ = [[-9.2, 3.7, z], [-7.8, 3.7, z], [-9.2, 5.1, z], [-7.8, 5.1, z]];
  const signs = new Mesh();
  signs.append(makeNeonTubeMesh(pink, ring, 0.14));
  signs.append(makeNeonTubeMesh(teal, letterZ, 0.16));

  const frame = [[7.4, 2.6, z], [10.4, 2.6, z], [10.4, 4.4, z], [7.4, 4.4, z], [7.4, 2.6, z]]; // ends where it begins
  signs.append(makeNeonTubeMesh(yellow, frame, 0.13));
  const arrowDistance = 0.8;
  for (const i of [0, 1, 2]) {
    const endX = 7.9 + i * arrowDistance; // of both strokes
    const tipX = 8.3 + i * arrowDistance;
    signs.append(makeNeonTubeMesh(orange, [[endX, 3, z], [tipX, 3.5, z], [endX, 4, z]], 0.13));
  }

  const posts = [{ x: -9.3, top: 3.1 }, { x: -7.7, top: 3.1 }, { x: 8, top: 2.6 }, { x: 9.8, top: 2.6 }];
  const roofHeight = -5; // of the lowest house
  for (const { x, top } of posts) signs.addBeam('light', steel, [x, roofHeight, z], [x, top, z], 0.12);
  return signs;
}

// ---- the roof with the helipad ----

// Returns the parapet and railing at the far edge of the helipad, with an air conditioner on each side.
function makeRoofEdgeMesh() {
  const edge = -11; // z of the parapet's front
  const parapetTop = 0.7;
  const handrailHeight = 1.6;
  const end = 30; // x; everything reaches from -end to end
  const roof = new Mesh();
  addBox(roof, 'building', colour('#2A2F66'), { x: centred(end), y: [0, parapetTop], z: [edge - 0.5, edge] });
  addBox(roof, 'light', teal, { x: centred(end), y: [parapetTop, 0.78], z: [edge - 0.3, edge - 0.1] }); // strip of light on the parapet

  const postDistance = 4;
  for (let postX = -28; postX <= 28; postX += postDistance)
    addBox(roof, 'building', steel, { x: around(postX, 0.05), y: [parapetTop, handrailHeight], z: [edge - 0.25, edge - 0.15] });
  roof.addBeam('building', steel, [-end, handrailHeight, edge - 0.2], [end, handrailHeight, edge - 0.2], 0.08);

  for (const x of [-8, 8]) addAirConditioner(roof, x, edge + 0.4);
  return roof;
}

// Adds an air conditioner. Its front has an air inlet with five slats.
function addAirConditioner(roof, x, back) {
  const front = back + 2.6;
  const inlet = { x: around(x, 1.3), y: [0.3, 1.8], z: [front, front + 0.04] };
  addBox(roof, 'building', colour('#343A7A'), { x: around(x, 1.6), y: [0, 2.1], z: [back, front] });
  addBox(roof, 'building', navy, inlet);

  const slatDistance = 0.28;
  for (let slat = 0; slat < 5; slat += 1) {
    const y = [0.45 + slat * slatDistance, 0.55 + slat * slatDistance];
    addBox(roof, 'building', steel, { x: inlet.x, y, z: [front + 0.02, front + 0.1] });
  }
}

// Returns the two rings that are painted around the podium.
function makeHelipadRingsMesh() {
  const ring = { height: 0.02, sides: 64, material: 'light' };
  const marks = new Mesh();
  addRing(marks, { ...ring, innerRadius: 5.2, outerRadius: 5.45, colourAt: () => shade(yellow, 0.8) });
  addRing(marks, { ...ring, innerRadius: 6.6, outerRadius: 6.68, colourAt: () => shade(teal, 0.7) });
  return marks;
}
