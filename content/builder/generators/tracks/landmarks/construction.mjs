// Landmarks of the track "Construction": cranes, unfinished buildings and what else stands on a building site.
// See ../landmarks.mjs for the coordinates that all landmarks use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { blue, concrete, glass, orange, red, rust, steel, teal, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred, uprightRectangle } from '../shapes.mjs';

// ---- Tower crane ----

// Makes a tower crane: a concrete foot, a lattice mast, and an upper part that is turned in a random direction.
export function makeTowerCraneMesh(random) {
  const craneColour = random.pick([yellow, orange, red]);
  const mastHeight = random.between(46, 68);

  const mesh = new Mesh();
  addBox(mesh, 'building', concrete, { x: centred(3.5), y: [-3, 1.2], z: centred(3.5) }); // foot
  addLatticeMast(mesh, mastHeight, craneColour);
  const upperPart = makeCraneUpperPartMesh(random, craneColour);
  return mesh.append(upperPart.placedAt([0, mastHeight, 0], random.between(0, 360)));
}

// Adds four upright beams with diagonal struts between them.
function addLatticeMast(mesh, height, mastColour) {
  const halfSize = 1.1;
  const sectionHeight = 5;
  const corners = [[-halfSize, -halfSize], [halfSize, -halfSize], [halfSize, halfSize], [-halfSize, halfSize]]; // [x, z]
  for (const [x, z] of corners) mesh.addBeam('building', mastColour, [x, 1, z], [x, height, z], 0.36);
  for (let bottom = 2; bottom + sectionHeight < height; bottom += sectionHeight)
    corners.forEach(([x, z], i) => {
      const [nextX, nextZ] = corners[(i + 1) % 4];
      const top = bottom + sectionHeight;
      mesh.addBeam('building', mastColour, [x, bottom, z], [nextX, top, nextZ], 0.2); // diagonal strut
    });
}

// Makes the part of a crane that turns on the mast. Its origin is the top of the mast. The arm points towards +z, and the
// counterweight is at its rear end.
function makeCraneUpperPartMesh(random, craneColour) {
  const arm = { front: 44, rear: -16, height: 2 }; // `height` is that of its two lower beams
  const peakHeight = 10;
  const peak = [0, peakHeight, 0]; // where the cables are fixed

  const mesh = new Mesh();
  // Cabin with its front window
  const cabinFront = 3.6;
  addBox(mesh, 'building', white, { x: centred(1.6), y: [-1.5, 1.6], z: [1.2, cabinFront] });
  addBox(mesh, 'window', glass, { x: centred(1.4), y: [-0.6, 1.2], z: [cabinFront, cabinFront + 0.1] });

  addCraneArm(mesh, arm, craneColour);

  // Peak, with a cable to the front and one to the rear
  const frontCableEnd = [0, 3.6, arm.front * 0.7];
  const rearCableEnd = [0, arm.height, arm.rear + 1];
  mesh.addBeam('building', craneColour, [0, 1, 0], peak, 0.7);
  mesh.addBeam('building', white, peak, frontCableEnd, 0.16);
  mesh.addBeam('building', white, peak, rearCableEnd, 0.16);

  // Counterweight, and the warning light on the peak
  addBox(mesh, 'building', concrete, { x: centred(1.5), y: [-1.4, arm.height], z: [arm.rear, arm.rear + 4] });
  addBox(mesh, 'light', warningLight, { x: centred(0.4), y: [peakHeight, peakHeight + 0.8], z: centred(0.4) });

  // Rope with a load
  const ropeZ = random.between(20, 36);
  const loadTop = -18;
  mesh.addBeam('building', steel, [0, arm.height, ropeZ], [0, loadTop, ropeZ], 0.12);
  addBox(mesh, 'building', rust, { x: centred(3), y: [loadTop - 1, loadTop], z: around(ropeZ, 0.4) });
  return mesh;
}

// Adds two lower beams and one upper beam, with struts that go up and down between them.
function addCraneArm(mesh, { front, rear, height }, armColour) {
  const lowerBeamX = 0.9;
  const upperBeam = { rear: [0, 4, 2], front: [0, 3.4, front] };
  for (const x of [-lowerBeamX, lowerBeamX]) mesh.addBeam('building', armColour, [x, height, rear], [x, height, front], 0.34);
  mesh.addBeam('building', armColour, upperBeam.rear, upperBeam.front, 0.3);

  const strutDistance = 6;
  for (let z = 2; z < front - 4; z += strutDistance) {
    const strutTop = [0, 3.9, z + strutDistance / 2];
    mesh.addBeam('building', armColour, [-lowerBeamX, height, z], strutTop, 0.18);
    mesh.addBeam('building', armColour, strutTop, [lowerBeamX, height, z + strutDistance], 0.18);
  }
}

// ---- Shell of a building ----

// Makes a building without walls: floors on columns, with lamps and a few sheets of cloth.
// `gap` is the width of a road that runs below the first floor, along the z axis. If it is 0, there is no road.
export function makeBuildingShellMesh(random, { width = 22, depth = 18, floors = random.integer(4, 8), gap = 0 } = {}) {
  const storeyHeight = 3.6;
  const isAboveRoad = gap > 0;
  const firstFloor = isAboveRoad ? 7.4 : 3.6; // height above the ground
  const roof = firstFloor + floors * storeyHeight;
  const front = depth / 2;

  const mesh = new Mesh();
  addShellColumns(mesh, { width, depth, isAboveRoad, roadWidth: gap, firstFloor, roof });
  for (let floor = 0; floor <= floors; floor += 1) {
    const y = firstFloor + floor * storeyHeight;
    const slabColour = floor === 0 ? shade(yellow, 0.95) : concrete;
    const slab = { x: centred(width / 2), y: [y - 0.35, y], z: centred(depth / 2) };
    addBox(mesh, 'building', slabColour, slab, { topColour: shade(concrete, 0.8) });

    const isRoof = floor === floors;
    if (isRoof) continue;
    const hasSheet = random.chance(0.5);
    if (hasSheet) addSheet(random, mesh, { width, front, floorHeight: y });
    addCeilingLamps(mesh, { width, front, ceiling: y + storeyHeight });
  }
  return mesh;
}

// Adds columns in a grid. The columns on the rim reach up to the roof. Only a building above a road has columns in the middle, too.
// They carry its first floor. No column stands on the road: above it, columns begin at the first floor.
function addShellColumns(mesh, { width, depth, isAboveRoad, roadWidth, firstFloor, roof }) {
  const columnDistance = 7; // metres, about
  const lastAlongX = Math.max(2, Math.round(width / columnDistance)); // index of the last column; the first is 0
  const lastAlongZ = Math.max(2, Math.round(depth / columnDistance));

  for (let i = 0; i <= lastAlongX; i += 1)
    for (let k = 0; k <= lastAlongZ; k += 1) {
      const x = -(width / 2) + 0.5 + (i / lastAlongX) * (width - 1);
      const z = -(depth / 2) + 0.5 + (k / lastAlongZ) * (depth - 1);
      const wouldStandOnRoad = Math.abs(x) < roadWidth / 2;
      const isOnRim = i === 0 || k === 0 || i === lastAlongX || k === lastAlongZ;
      const carriesFirstFloorOnly = !isOnRim && isAboveRoad && !wouldStandOnRoad;

      const bottom = wouldStandOnRoad ? firstFloor : -4;
      if (isOnRim) addShellColumn(mesh, { x, z, bottom, top: roof });
      else if (carriesFirstFloorOnly) addShellColumn(mesh, { x, z, bottom, top: firstFloor });

      const hasBareSteel = isOnRim && (i + k) % 2;
      if (hasBareSteel) mesh.addBeam('building', rust, [x, roof, z], [x, roof + 1.8, z], 0.16);
    }
}

function addShellColumn(mesh, { x, z, bottom, top }) {
  const halfThickness = 0.4;
  const column = { x: around(x, halfThickness), y: [bottom, top], z: around(z, halfThickness) };
  addBox(mesh, 'building', concrete, column, { top: false, bottom: false });
}

// Adds a coloured sheet that hangs from the ceiling at the front of a floor, a little ahead of the columns.
function addSheet(random, mesh, { width, front, floorHeight }) {
  const right = random.between(-width / 2, 0);
  const left = right + (width / 2) * 0.8;
  const sheetColour = random.pick([orange, blue, white, teal]);
  mesh.addTwoSidedFace('building', sheetColour, ...uprightRectangle({ x: [right, left], y: [floorHeight, floorHeight + 3.1], z: front }));
}

// Adds a row of lamps below a ceiling, near the front.
function addCeilingLamps(mesh, { width, front, ceiling }) {
  const lampDistance = 7;
  const y = [ceiling - 0.6, ceiling - 0.42];
  const z = [front - 1.2, front - 0.9];
  for (let x = -width / 2 + 3; x < width / 2; x += lampDistance) addBox(mesh, 'light', warmLight, { x: around(x, 0.5), y, z }, { top: false });
}

// ---- Things on the site ----

// Makes an excavator. Its arm reaches forwards.
export function makeDiggerMesh(random) {
  const mesh = new Mesh();
  const diggerColour = random.pick([yellow, orange]);
  for (const trackX of [-1.4, 1.4]) addBox(mesh, 'building', steel, { x: around(trackX, 0.4), y: [-0.3, 1], z: centred(2.2) }); // crawler tracks

  // Body, and the cabin with its roof
  const bodyTop = 2.6;
  const cabinTop = 4;
  addBox(mesh, 'building', diggerColour, { x: centred(1.5), y: [1.2, bodyTop], z: [-2.4, 1.2] });
  addBox(mesh, 'window', glass, { x: [-1.4, 0.1], y: [bodyTop, cabinTop], z: [-0.4, 1.2] }, { top: false });
  addBox(mesh, 'building', diggerColour, { x: [-1.5, 0.2], y: [cabinTop, 4.15], z: [-0.5, 1.3] });

  // The arm goes up from the body to its elbow, and down to the bucket.
  const armX = 0.7; // beside the cabin
  const shoulder = [armX, 2, 1];
  const elbow = [armX, 5.6, 4];
  const wrist = [armX, 2.4, 6.6];
  mesh.addBeam('building', diggerColour, shoulder, elbow, 0.6);
  mesh.addBeam('building', diggerColour, elbow, wrist, 0.45);
  addBox(mesh, 'building', steel, { x: [-0.1, 1.5], y: [1.2, 2.5], z: [5.9, 7] }); // bucket
  return mesh.moved([0, 0, -4]); // so that the bucket doesn't reach over the barrier of the road
}

// Makes a heap of earth or sand.
export function makeHeapMesh(random) {
  const heapColour = random.pick(['#C99A66', '#A98B76', '#D8B47E'].map(colour));
  const radius = random.between(2.5, 5.5);
  const foot = circlePoints(radius, 8, -1);
  const middle = circlePoints(radius * 0.55, 8, radius * 0.4, [0.3, 0], 0.4); // a little to one side, so that the heap looks uneven
  const top = circlePoints(0.3, 8, radius * 0.62);
  return new Mesh().addLoft('building', heapColour, [foot, middle, top]);
}

// Makes a stack of five pipes that lie along the x axis.
export function makePipesMesh(random) {
  const pipeColour = random.pick([concrete, rust, blue]);
  const lowerRowHeight = 0.7;
  const upperRowHeight = 2;
  const middles = [ // [x, y] before the stack is turned
    [-1.5, lowerRowHeight], [0, lowerRowHeight], [1.5, lowerRowHeight],
    [-0.75, upperRowHeight], [0.75, upperRowHeight],
  ];
  const stackAlongZ = new Mesh();
  for (const middle of middles) addPipe(stackAlongZ, middle, pipeColour);
  const mesh = stackAlongZ.transformed(([x, y, z]) => [z, y, -x]); // turns the pipes by 90 degrees
  for (const x of [-2, 2]) // beams below the pipes, which reach into sloping ground
    addBox(mesh, 'building', steel, { x: around(x, 0.2), y: [-1.2, 0.1], z: centred(2.1) }, { bottom: false });
  return mesh;
}

// Adds a pipe that lies along the z axis.
function addPipe(mesh, [middleX, middleY], pipeColour) {
  const radius = 0.72;
  const halfLength = 3.5;
  const sides = 7;
  const outlineAt = (z) => circlePoints(radius, sides).map(([x, , y]) => [middleX + x, middleY + y, z]);
  const front = outlineAt(halfLength);
  const rear = outlineAt(-halfLength);

  // The surface around the pipe ends where it begins, so both outlines contain their first point twice.
  mesh.addSheet([[...rear, rear[0]], [...front, front[0]]], () => ['building', pipeColour]);

  const endColour = shade(pipeColour, 0.35); // dark, like the inside of a pipe
  mesh.addFace('building', endColour, ...[...front].reverse());
  mesh.addFace('building', endColour, ...rear);
}

// Makes the workers' office: a container, and sometimes a second one on top of it.
export function makeCabinMesh(random) {
  const mesh = new Mesh();
  const front = 1.3;
  const doorZ = [front, 1.34]; // also of the window
  const levelHeight = 2.8;
  // A new random number is drawn before each level. There is always a first level. There is a second one in half of all cases.
  for (let level = 0; level < random.integer(1, 2); level += 1) {
    const floor = level * levelHeight;
    const bottom = level === 0 ? floor - 1 : floor; // the lowest container reaches into sloping ground
    const cabinColour = random.pick([white, blue, yellow]);
    addBox(mesh, 'building', cabinColour, { x: centred(3.2), y: [bottom, floor + levelHeight], z: centred(front) }, { bottom: false });
    addBox(mesh, 'light', warmLight, { x: [-2.4, -0.6], y: [floor + 1, floor + 2], z: doorZ }); // window
    addBox(mesh, 'building', steel, { x: [1, 2], y: [floor + 0.1, floor + 2.2], z: doorZ });    // door
  }
  return mesh;
}
