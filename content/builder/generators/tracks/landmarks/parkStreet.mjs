// Landmarks of the track "Park Street". See ../landmarks.mjs for the coordinates that all landmarks use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { add, colour, shade } from '../../../lib/vector.mjs';
import { blue, orange, red, steel, teal, warmLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// Makes a hot-air balloon with its basket. `up` is the height of the balloon's lower opening.
export function makeHotAirBalloonMesh(random, { up = 45 } = {}) {
  const mesh = new Mesh();
  const stripeColours = [random.pick([red, orange, blue]), random.pick([yellow, white, teal])];
  addBalloonEnvelope(mesh, up, stripeColours);

  const basketTop = up - 4;
  const basketCorners = [[-1, -1], [1, -1], [1, 1], [-1, 1]]; // [x, z]
  for (const [x, z] of basketCorners) {
    const ropeTop = [x * 1.2, up + 0.3, z * 1.2];
    mesh.addBeam('building', steel, [x, basketTop, z], ropeTop, 0.1);
  }
  addBox(mesh, 'building', colour('#A9714B'), { x: centred(1.2), y: [up - 5.6, basketTop], z: centred(1.2) }); // basket
  addBox(mesh, 'light', orange, { x: centred(0.4), y: [up - 0.6, up + 0.8], z: centred(0.4) });                // flame
  return mesh;
}

// Adds the round balloon, with upright stripes in two colours.
function addBalloonEnvelope(mesh, opening, stripeColours) {
  const stripeCount = 12;
  const profile = [ // heights count from the opening
    { height: 0, radius: 1.6 },
    { height: 4, radius: 4.6 },
    { height: 9, radius: 8 },
    { height: 15, radius: 9.4 },
    { height: 20, radius: 8.2 },
    { height: 24, radius: 4.6 },
    { height: 25.5, radius: 0.2 },
  ];
  const outlines = profile.map(({ height, radius }) => circlePoints(radius, stripeCount, opening + height));
  for (let level = 0; level + 1 < outlines.length; level += 1) {
    const lower = outlines[level];
    const upper = outlines[level + 1];
    lower.forEach((point, i) => {
      const next = (i + 1) % stripeCount;
      mesh.addFace('building', stripeColours[i % 2], lower[next], upper[next], upper[i], point);
    });
  }
}

// Makes a palm house: a round base, a dome of glass with white ribs, a small turret on top, and an entrance at the front and at
// the rear.
export function makeGlassDomeMesh() {
  const sides = 16;
  const wallTop = 3;
  const domeRadius = 22;
  const domeHeight = 21;
  const levelCount = 5;
  const topAngle = 1.4; // radians above the horizon at which the glass ends, as seen from the middle of the dome

  // The outline of the dome at the lower edge of a level. `overhang` makes it wider, in metres.
  const outlineAt = (level, overhang = 0) => {
    const angle = (level / levelCount) * topAngle;
    return circlePoints(Math.cos(angle) * domeRadius + overhang, sides, wallTop + Math.sin(angle) * domeHeight);
  };

  const mesh = new Mesh();
  mesh.addLoft('building', white, [circlePoints(24, sides, -3), circlePoints(24, sides, wallTop)]); // base
  for (let level = 0; level < levelCount; level += 1) {
    const lower = outlineAt(level);
    const upper = outlineAt(level + 1);
    const isHighest = level === levelCount - 1;
    mesh.addLoft('window', colour('#DFF7EC'), [lower, upper], { top: isHighest });
    lower.forEach((point, i) => mesh.addBeam('building', white, point, upper[i], 0.4)); // upright ribs

    const ringBottom = outlineAt(level, 0.2); // of a white rib around the dome
    const ringTop = ringBottom.map((point) => add(point, [0, 0.4, 0]));
    mesh.addLoft('building', white, [ringBottom, ringTop], { top: false });
  }

  // Turret with a band of light below its roof
  const turretRoofBottom = 25;
  mesh.addLoft('light', yellow, [circlePoints(4, 12, 23.6), circlePoints(4, 12, turretRoofBottom)]);
  mesh.addLoft('building', teal, [circlePoints(4.6, 12, turretRoofBottom), circlePoints(0.2, 12, 30)], { bottom: true });

  mesh.append(makeDomeEntranceMesh().placedAt([0, 0, -20], 180));
  mesh.append(makeDomeEntranceMesh().placedAt([0, 0, 20], 0));
  return mesh;
}

// Makes a porch with a lit glass door. The door faces +z.
function makeDomeEntranceMesh() {
  const mesh = new Mesh();
  const front = 6;
  addBox(mesh, 'building', white, { x: centred(7), y: [-3, 8], z: [0, front] });
  addBox(mesh, 'light', warmLight, { x: centred(4), y: [0, 5.6], z: [front, front + 0.06] });
  return mesh;
}

// ---- Triumphal arch ----

// Makes the old gate of the park. The road runs through its only opening. `width` is the width of the opening.
export function makeTriumphalArchMesh(random, { width = 23 } = {}) {
  const stone = colour('#F0D9B5');
  const pierWidth = 7;
  const wallTop = 21;
  const front = 4;
  const halfOpening = width / 2;
  const halfWidth = halfOpening + pierWidth;

  const mesh = new Mesh();
  for (const pierX of [[-halfWidth, -halfOpening], [halfOpening, halfWidth]])
    addBox(mesh, 'building', stone, { x: pierX, y: [-4, wallTop], z: centred(front) }, { bottom: false, top: false });
  addArchedWall(mesh, { halfOpening, wallTop, front }, stone);

  const ledgeHeight = 0.9;
  for (const { bottom, overhang } of [{ bottom: 16.5, overhang: 0.4 }, { bottom: wallTop, overhang: 0.9 }])
    addBox(mesh, 'building', white, { x: centred(halfWidth + overhang), y: [bottom, bottom + ledgeHeight], z: centred(front + overhang) });

  // Block on top of the upper ledge, with three golden figures
  const blockTop = 25;
  addBox(mesh, 'building', stone, { x: centred(halfWidth - 3), y: [wallTop + ledgeHeight, blockTop], z: centred(3) });
  for (const x of [-halfWidth + 3, 0, halfWidth - 3]) {
    const foot = circlePoints(0.9, 6, blockTop, [x, 0]);
    const shoulders = circlePoints(1.3, 6, blockTop + 1.6, [x, 0]);
    const head = circlePoints(0.1, 6, blockTop + 3.6, [x, 0]);
    mesh.addLoft('light', yellow, [foot, shoulders, head]);
  }

  // A red banner on the front and the rear of each pier
  const pierMiddle = halfOpening + pierWidth / 2;
  for (const bannerZ of [[front, front + 0.12], [-front - 0.12, -front]])
    for (const x of [-pierMiddle, pierMiddle]) addBox(mesh, 'building', red, { x: around(x, 1.3), y: [6, 15], z: bannerZ });
  return mesh;
}

// Adds the wall above the opening, and the underside of the arch. Both consist of `stoneCount` pieces.
function addArchedWall(mesh, { halfOpening, wallTop, front }, stone) {
  const stoneCount = 8;
  const springHeight = 5; // where the arch starts to bend
  const archHeight = 9.5; // from there to its highest point
  const rear = -front;
  const pointOnArch = (i) => {
    const angle = (Math.PI * i) / stoneCount;
    return { x: -Math.cos(angle) * halfOpening, y: springHeight + Math.sin(angle) * archHeight };
  };
  for (let i = 0; i < stoneCount; i += 1) {
    const start = pointOnArch(i);
    const end = pointOnArch(i + 1); // x is higher there than at the start
    mesh.addFace('building', stone, [end.x, end.y, front], [end.x, wallTop, front], [start.x, wallTop, front], [start.x, start.y, front]);
    mesh.addFace('building', stone, [start.x, start.y, rear], [start.x, wallTop, rear], [end.x, wallTop, rear], [end.x, end.y, rear]);

    const undersideColour = shade(stone, i % 2 ? 0.72 : 0.8);
    mesh.addFace('building', undersideColour, [start.x, start.y, front], [start.x, start.y, rear], [end.x, end.y, rear], [end.x, end.y, front]);
  }
}

// Makes an open pavilion for a band: a round floor, eight posts, a red roof, and a lamp below the roof.
export function makeBandstandMesh() {
  const mesh = new Mesh();
  const sides = 8;
  const floor = 1;
  const postHeight = 3.6;
  const roofOutlines = [circlePoints(5.6, sides, 4.6), circlePoints(1.2, sides, 6.8), circlePoints(0.1, sides, 8.2)];
  const lampOutlines = [circlePoints(3, sides, 4.3), circlePoints(3, sides, 4.55)];
  mesh.addLoft('building', white, [circlePoints(5, sides, -1), circlePoints(5, sides, floor)]);
  for (const foot of circlePoints(4.4, sides, floor)) mesh.addBeam('building', white, foot, add(foot, [0, postHeight, 0]), 0.24);
  mesh.addLoft('building', red, roofOutlines, { bottom: true });
  mesh.addLoft('light', warmLight, lampOutlines, { bottom: true, top: false });
  return mesh;
}
