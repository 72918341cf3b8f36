// Makes the garage "rooftop": a helipad above a city at night. index.mjs explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, Random, shade } from '../../lib/vector.mjs';
import { addRing } from '../landing.mjs';
import { arcPoints, discPoints, flatFloor, navy, neonTube, orange, pink, reflectionOf, steel, teal, warmLight, yellow } from './shared.mjs';

export function rooftop() {
  const backdrop = new Mesh().append(citySkyline(new Random('rooftop')), rooftopSigns());
  backdrop.addFace('light', colour('#FFF3D0'), ...discPoints({ centre: [22, 36, -150], radius: 7, sides: 40 })); // moon
  const roof = roofEdge();
  return {
    Back: backdrop,
    Roof: roof,
    Marks: helipadRings(),
    Mirror: reflectionOf(new Mesh().append(backdrop, roof)),
    Floor: flatFloor('wet', [0.55, 0.6, 1]),
  };
}

// ---- the city ----

// Returns four rows of houses, the nearest first. Houses further away are wider and taller, and have larger windows.
function citySkyline(random) {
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
      const top = random.between(minHeight, maxHeight) * (isBehindCar ? 0.62 : 1) + streetLevel;
      const wallColour = shade(colour(wall), random.between(0.85, 1.2));
      city.addBox('light', wallColour, [startX, -20, z - 4], [startX + width, top, z]);
      city.append(litWindows(random, { startX, width, top, z, row }));
      const hasMast = random.chance(0.3);
      if (hasMast) city.append(roofMast(wallColour, { x: startX + width / 2, roofHeight: top, front: z }));

      const gap = random.between(0, 1.2);
      startX += width + gap;
    }
  });
  return city;
}

// Returns the lit windows of one house. `row` counts the rows of houses from the nearest, 0.
function litWindows(random, { startX, width, top, z, row }) {
  const size = 0.5 + row * 0.28;
  const front = z + 0.15 + row * 0.2; // The distance from the wall grows with the row, to prevent flickering far away.
  const brightness = 1 - row * 0.17;
  const lightColours = [warmLight, yellow, colour('#9FC4FF'), pink];
  const windows = new Mesh();
  for (let y = top - size; y > -1; y -= size * 1.5)
    for (let x = startX + size * 0.6; x < startX + width - size; x += size * 1.35) {
      const isLit = random.chance(0.42);
      if (!isLit) continue;
      const lightColour = shade(random.pick(lightColours), brightness);
      const endX = x + size * 0.7;
      const bottom = y - size * 0.8;
      windows.addFace('light', lightColour, [endX, bottom, front], [endX, y, front], [x, y, front], [x, bottom, front]);
    }
  return windows;
}

// Returns a mast with a red warning light on its tip. It is 2 m behind the front of its house.
function roofMast(mastColour, { x, roofHeight, front }) {
  return new Mesh()
    .addBeam('light', mastColour, [x, roofHeight, front - 2], [x, roofHeight + 4, front - 2], 0.12)
    .addBox('light', colour('#FF5060'), [x - 0.2, roofHeight + 4, front - 2.2], [x + 0.2, roofHeight + 4.4, front - 1.8]);
}

// Returns the neon signs on the nearest houses: three arrows in a frame on the left, and a Z in a ring on the right.
function rooftopSigns() {
  const z = -33.6;
  const ring = arcPoints({ centre: [-8.5, 4.4], z, radius: 1.5, fromAngle: 0, toAngle: 360, steps: 24 });
  const letterZ = [[-9.2, 3.7, z], [-7.8, 3.7, z], [-9.2, 5.1, z], [-7.8, 5.1, z]];
  const frame = [[7.4, 2.6, z], [10.4, 2.6, z], [10.4, 4.4, z], [7.4, 4.4, z], [7.4, 2.6, z]];
  const signs = new Mesh().append(neonTube(pink, ring, 0.14), neonTube(teal, letterZ, 0.16), neonTube(yellow, frame, 0.13));
  for (const i of [0, 1, 2]) {
    const arrow = [[7.9 + i * 0.8, 3, z], [8.3 + i * 0.8, 3.5, z], [7.9 + i * 0.8, 4, z]];
    signs.append(neonTube(orange, arrow, 0.13));
  }
  return signs;
}

// ---- the roof with the helipad ----

// Returns the parapet and railing at the far edge of the helipad, with an air conditioner on each side.
function roofEdge() {
  const edge = -11; // z of the parapet's front
  const roof = new Mesh();
  roof.addBox('building', colour('#2A2F66'), [-30, 0, edge - 0.5], [30, 0.7, edge]); // parapet
  roof.addBox('light', teal, [-30, 0.7, edge - 0.3], [30, 0.78, edge - 0.1]); // strip of light on the parapet
  for (let x = -28; x <= 28; x += 4) roof.addBox('building', steel, [x - 0.05, 0.7, edge - 0.25], [x + 0.05, 1.6, edge - 0.15]); // posts
  roof.addBeam('building', steel, [-30, 1.6, edge - 0.2], [30, 1.6, edge - 0.2], 0.08); // handrail

  for (const x of [-8, 8]) {
    roof.addBox('building', colour('#343A7A'), [x - 1.6, 0, edge + 0.4], [x + 1.6, 2.1, edge + 3]); // air conditioner
    roof.addBox('building', navy, [x - 1.3, 0.3, edge + 3], [x + 1.3, 1.8, edge + 3.04]); // its air inlet
    for (let slat = 0; slat < 5; slat += 1)
      roof.addBox('building', steel, [x - 1.3, 0.45 + slat * 0.28, edge + 3.02], [x + 1.3, 0.55 + slat * 0.28, edge + 3.1]);
  }
  return roof;
}

// Returns the two rings that are painted around the podium.
function helipadRings() {
  const ring = { height: 0.02, sides: 64, material: 'light' };
  const marks = new Mesh();
  addRing(marks, { ...ring, innerRadius: 5.2, outerRadius: 5.45, colourAt: () => shade(yellow, 0.8) });
  addRing(marks, { ...ring, innerRadius: 6.6, outerRadius: 6.68, colourAt: () => shade(teal, 0.7) });
  return marks;
}
