// Large things that are seen from afar: a Ferris wheel, towers, cranes and boats. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { add, colour, shade, yaw } from '../../../lib/vector.mjs';
import { blue, brightColours, glass, orange, red, steel, teal, warmLight, warningLight, water, white, yellow } from '../palette.mjs';
import { addBox, around, centred, levelRectangle } from '../shapes.mjs';

// ---- Ferris wheel ----

// Makes a Ferris wheel with twenty cabins. The wheel faces +z.
export function ferrisWheel() {
  const mesh = new Mesh();
  const radius = 26;
  const hubHeight = 31;
  const cabinCount = 20;
  // Returns a point of the wheel. The angle is in radians, and 0 at the top.
  const pointAt = (angle, distance, z) => [Math.sin(angle) * distance, hubHeight + Math.cos(angle) * distance, z];

  for (let i = 0; i < cabinCount; i += 1) {
    const angle = (i / cabinCount) * Math.PI * 2;
    const nextAngle = ((i + 1) / cabinCount) * Math.PI * 2;
    for (const z of [-1.4, 1.4]) {
      mesh.addBeam('building', white, pointAt(angle, radius, z), pointAt(nextAngle, radius, z), 0.5);                           // outer rim
      mesh.addBeam('building', colour('#E9608A'), pointAt(angle, radius * 0.86, z), pointAt(nextAngle, radius * 0.86, z), 0.3); // inner rim
      if (i % 2 === 0) mesh.addBeam('building', white, pointAt(angle, 1, z), pointAt(angle, radius, z), 0.28);                  // spoke
    }

    const lightRadius = radius + 0.45;
    mesh.addBeam('light', [teal, yellow, orange][i % 3], pointAt(angle + 0.05, lightRadius, 0), pointAt(nextAngle - 0.05, lightRadius, 0), 0.5);
    addCabin(mesh, pointAt(angle, radius, 0), brightColours[i % 6]); // the last colour is white, like the roof of the cabins
  }

  for (const z of [-3.2, 3.2]) for (const x of [-13, 13]) mesh.addBeam('building', teal, [x, -4, z * 1.6], [0, hubHeight, z * 0.7], 1); // legs
  const hubProfile = [[-3, 0], [-3, 2.2], [3, 2.2], [3, 0]]; // [distance along the axle, radius]
  return mesh.append(new Mesh().addLatheShape('building', orange, hubProfile, 10).transformed(([x, y, z]) => [-z, hubHeight + y, x]));
}

// Adds a cabin that hangs from a point of the rim: a coloured lower part, windows and a roof.
function addCabin(mesh, hanger, cabinColour) {
  const [x, y, z] = hanger;
  const boxBelowHanger = (halfWidth, halfDepth, bottom, top) => ({ x: around(x, halfWidth), y: [y + bottom, y + top], z: around(z, halfDepth) });
  addBox(mesh, 'building', cabinColour, boxBelowHanger(1.2, 1.1, -2.6, -1.4));
  addBox(mesh, 'window', glass, boxBelowHanger(1.1, 1, -1.4, -0.5), { bottom: false });
  addBox(mesh, 'building', white, boxBelowHanger(1.3, 1.2, -0.5, -0.2));
}

// ---- Harbour ----

// Makes the pylons of a cable bridge, one on each side of the road. They lean inwards, and cables lead from them to the edges of
// the bridge. `width` is the width of the road. `height` counts from the road.
export function pylon(random, { width = 24, height = 42 } = {}) {
  const mesh = new Mesh();
  const foot = -9;
  const heightAt = (part) => foot + (height - foot) * part; // `part` is 0 at the foot of a pylon and 1 at its top

  for (const side of [-1, 1]) {
    const outlineAt = (part, halfSize) => {
      const x = side * (width / 2 + 0.8) * (1 - part * 0.8);
      const y = heightAt(part);
      const halfDepth = halfSize * 1.3;
      return [[x - halfSize, y, -halfDepth], [x - halfSize, y, halfDepth], [x + halfSize, y, halfDepth], [x + halfSize, y, -halfDepth]];
    };
    mesh.addLoft('building', white, [outlineAt(0, 1.3), outlineAt(0.55, 1), outlineAt(1, 0.8)]);

    for (let cable = 1; cable <= 8; cable += 1) {
      const part = 0.62 + cable * 0.044;
      const upperEnd = [side * (width / 2) * (1 - 0.8 * part), heightAt(part), 0];
      for (const direction of [-1, 1]) { // backwards and forwards along the road
        const lowerEnd = [side * (width / 2 + 0.3), 1 - cable * 0.12, direction * (6 + cable * 6.6)];
        mesh.addBeam('building', cable % 2 ? orange : white, upperEnd, lowerEnd, 0.16);
      }
    }
  }

  // Crossbar over the road with a strip of light below it
  addBox(mesh, 'building', white, { x: [-width / 2 + 3, width / 2 - 3], y: [15.2, 17], z: centred(0.9) });
  addBox(mesh, 'light', teal, { x: [-width / 2 + 3.5, width / 2 - 3.5], y: [14.9, 15.2], z: centred(0.5) });
  // Crossbar that joins the tops of the pylons, and the warning light on it
  addBox(mesh, 'light', warningLight, { x: centred(0.6), y: [height + 0.2, height + 1.4], z: centred(0.6) });
  addBox(mesh, 'building', white, { x: centred(3.2), y: [height - 2, height + 0.2], z: centred(1) });
  return mesh;
}

// Makes a lighthouse on a small island: red and white bands, a gallery, the light and a red roof.
export function lighthouse() {
  const mesh = new Mesh();
  const islandOutlines = [circlePoints(17, 9, -6), circlePoints(13, 9, 0.5, [0, 0], 0.3), circlePoints(8, 9, 2.4, [0, 0], 0.1)];
  mesh.addLoft('building', colour('#7B6F8E'), islandOutlines, { topColour: colour('#6FB653') });

  const bandCount = 6;
  const bandHeight = 3.6;
  for (let band = 0; band < bandCount; band += 1) {
    const lower = circlePoints(3.4 - band * 0.3, 10, 2 + band * bandHeight);
    const upper = circlePoints(3.1 - band * 0.3, 10, 5.6 + band * bandHeight);
    mesh.addLoft('building', band % 2 ? white : red, [lower, upper], { top: false });
  }
  mesh.addLoft('building', white, [circlePoints(2.4, 10, 23.4), circlePoints(2.4, 10, 24)], { bottom: true }); // gallery
  mesh.addLoft('light', warmLight, [circlePoints(1.2, 8, 24), circlePoints(1.2, 8, 26.2)]);
  mesh.addLoft('building', red, [circlePoints(1.7, 8, 26.2), circlePoints(0.1, 8, 28)], { bottom: true });     // roof
  return mesh;
}

// Makes a harbour crane on four legs. The long end of its arm points towards +z.
export function crane(random) {
  const mesh = new Mesh();
  const craneColour = random.pick([orange, blue, yellow]);
  const armHeight = 28;
  const peak = 42;
  for (const x of [-6, 6]) for (const z of [-6, 6]) mesh.addBeam('building', craneColour, [x, -4, z], [x * 0.8, 27, z * 0.7], 1.1); // legs

  for (const side of [-1, 1]) {
    mesh.addBeam('building', craneColour, [side * 5.5, 10, -5.8], [side * 5.5, 10, 5.8], 0.8);       // bar between two legs
    mesh.addBeam('building', craneColour, [side * 2, armHeight, -20], [side * 2, armHeight, 36], 1); // arm
    mesh.addBeam('building', white, [side, peak, 0], [side * 2, armHeight, 30], 0.3);                // front cable
    mesh.addBeam('building', white, [side, peak, 0], [side * 2, armHeight, -18], 0.3);               // rear cable
    mesh.addBeam('building', craneColour, [side * 4.8, 27, -4], [side, peak, 0], 0.8);               // mast
  }

  // Cabin with its window, and the warning light on the peak
  addBox(mesh, 'building', white, { x: centred(2.4), y: [24, 27.4], z: [2, 7] });
  addBox(mesh, 'window', glass, { x: centred(2), y: [24.6, 26.6], z: [7, 7.3] });
  addBox(mesh, 'light', warningLight, { x: centred(0.5), y: [peak, 43], z: centred(0.5) });
  return mesh;
}

// Makes a sailing boat. Its bow points towards +z, and y = 0 is the surface of the water.
export function boat(random) {
  const mesh = new Mesh();
  const hullColour = random.pick(brightColours);
  const deck = [[-1.2, 1, -3.5], [-1.5, 1, 0], [-1, 1.1, 2.6], [0, 1.3, 4.4], [1, 1.1, 2.6], [1.5, 1, 0], [1.2, 1, -3.5]];
  const keel = deck.map(([x, , z]) => [x * 0.6, -0.6, z * 0.85]);
  mesh.addLoft('building', hullColour, [keel, deck], { topColour: colour('#D9A066') });
  mesh.addBeam('building', white, [0, 1, 0.6], [0, 11, 0.6], 0.16); // mast
  addBox(mesh, 'building', white, { x: centred(0.8), y: [1, 1.8], z: [-2.4, -0.2] }, { bottom: false }); // cabin

  const sailColour = random.pick([white, colour('#FFE3B8'), hullColour]);
  // Mainsail behind the mast, and foresail in front of it
  mesh.addTwoSidedFace('building', sailColour, [0, 2, 0.45], [0, 10.6, 0.45], [0.5, 2.1, -3.6]);
  mesh.addTwoSidedFace('building', shade(sailColour, 0.93), [0, 10, 0.8], [0, 1.8, 0.8], [0.4, 1.7, 4.1]);
  return mesh;
}

// ---- City ----

// Makes a clock tower: a red base, a shaft with windows, the clock on all four sides, and a pointed roof.
export function clockTower() {
  const mesh = new Mesh();
  const stone = colour('#F7E3C6');
  const square = (halfSize, y) => levelRectangle(halfSize, halfSize, y);
  mesh.addLoft('building', colour('#C9543F'), [square(5, -4), square(5, 2), square(4, 3)]); // base
  mesh.addLoft('building', stone, [square(3.3, 3), square(3, 26)]);                         // shaft
  mesh.addLoft('building', white, [square(3.7, 26), square(3.7, 27)], { bottom: true });    // ledge
  mesh.addLoft('building', stone, [square(3.2, 27), square(3.2, 33)]);                      // storey of the clock
  mesh.addLoft('building', white, [square(3.9, 33), square(3.9, 33.8)], { bottom: true });  // ledge
  mesh.addLoft('building', teal, [square(3.5, 33.8), square(0.2, 43)]);                     // roof
  for (let side = 0; side < 4; side += 1) mesh.append(clockTowerSide().placedAt([0, 0, 0], side * 90));
  return mesh;
}

// Makes the clock face and the windows of one side of the tower. The side faces +z.
function clockTowerSide() {
  const mesh = new Mesh();
  const clockHeight = 30;
  const handsZ = 3.4;
  const clockFace = circlePoints(2.3, 12).map(([x, , y]) => [x, clockHeight + y, 3.28]);
  mesh.addFace('light', colour('#FFF0C8'), ...clockFace.reverse());
  mesh.addBeam('building', steel, [0, clockHeight, handsZ], [-1.1, 31, handsZ], 0.22);  // hour hand
  mesh.addBeam('building', steel, [0, clockHeight, handsZ], [0.3, 31.8, handsZ], 0.16); // minute hand
  for (let bottom = 6; bottom < 25; bottom += 5)
    mesh.addFace('window', glass, [0.6, bottom, 3.4], [0.6, bottom + 2.8, 3.35], [-0.6, bottom + 2.8, 3.35], [-0.6, bottom, 3.4]);
  return mesh;
}

// Makes a round fountain: a basin, a bowl on a column, and ten jets of water.
export function fountain() {
  const mesh = new Mesh();
  const stone = colour('#E8D5C4');
  const sides = 14;
  mesh.addLoft('building', stone, [circlePoints(9, sides, -0.5), circlePoints(9, sides, 0.9), circlePoints(8.2, sides, 0.9), circlePoints(8.2, sides, 0.3)], { top: false });
  mesh.addFace('water', water, ...circlePoints(8.3, sides, 0.6));
  mesh.addLoft('building', stone, [circlePoints(1, 8, 0), circlePoints(0.7, 8, 2.6), circlePoints(3, 8, 3.3), circlePoints(3, 8, 3.6)]);

  const jetCount = 10;
  for (let jet = 0; jet < jetCount; jet += 1) {
    const pointAt = (out, y) => yaw([0, y, out], (jet * 360) / jetCount);
    const [start, highest, falling, end] = [pointAt(0.4, 3.6), pointAt(1.6, 5.6), pointAt(3.6, 3.4), pointAt(4.6, 0.6)];
    mesh.addBeam('light', colour('#BFEFF5'), start, highest, 0.16);
    mesh.addBeam('light', colour('#DDF8FB'), highest, falling, 0.14);
    mesh.addBeam('light', colour('#BFEFF5'), falling, end, 0.12);
  }
  return mesh;
}

// Makes a lattice mast for radio signals, with red and white sections that get narrower, a round platform and an antenna.
export function mast() {
  const mesh = new Mesh();
  const sectionHeight = 8;
  for (let section = 0; section < 8; section += 1) {
    const lowerHalfSize = 6 - section * 0.7;
    const upperHalfSize = 5.3 - section * 0.7;
    const lower = levelRectangle(lowerHalfSize, lowerHalfSize, section * sectionHeight - 3);
    const upper = levelRectangle(upperHalfSize, upperHalfSize, section * sectionHeight + 5);
    const sectionColour = section % 2 ? white : red;
    lower.forEach((point, corner) => {
      const nextCorner = (corner + 1) % 4;
      mesh.addBeam('building', sectionColour, point, upper[corner], 0.5);                 // edge
      mesh.addBeam('building', sectionColour, point, upper[nextCorner], 0.3);             // diagonal strut
      mesh.addBeam('building', sectionColour, upper[corner], upper[nextCorner], 0.35);    // level strut
    });
  }
  mesh.addBeam('building', white, [0, 60, 0], [0, 76, 0], 0.6);
  addBox(mesh, 'light', warningLight, { x: centred(0.7), y: [76, 77.6], z: centred(0.7) });
  mesh.addLoft('building', white, [circlePoints(4.2, 10, 44), circlePoints(5.2, 10, 47), circlePoints(4.4, 10, 49)], { bottom: true });
  return mesh;
}
