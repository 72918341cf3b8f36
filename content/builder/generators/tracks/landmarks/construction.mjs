// Landmarks of the track "Construction": cranes, unfinished buildings and what else stands on a building site.
// See ../landmarks.mjs for the coordinates that all landmarks use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { blue, concrete, glass, orange, red, rust, steel, teal, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// ---- Tower crane ----

// Makes a tower crane: a concrete foot, a lattice mast, and an upper part that is turned in a random direction.
export function towerCrane(random) {
  const craneColour = random.pick([yellow, orange, red]);
  const mastHeight = random.between(46, 68);

  const mesh = new Mesh();
  addBox(mesh, 'building', concrete, { x: centred(3.5), y: [-3, 1.2], z: centred(3.5) });
  addLatticeMast(mesh, mastHeight, craneColour);
  const upperPart = craneUpperPart(random, craneColour);
  return mesh.append(upperPart.placedAt([0, mastHeight, 0], random.between(0, 360)));
}

// Adds four upright beams with diagonal struts between them.
function addLatticeMast(mesh, height, mastColour) {
  const halfSize = 1.1;
  const sectionHeight = 5;
  const corners = [[-halfSize, -halfSize], [halfSize, -halfSize], [halfSize, halfSize], [-halfSize, halfSize]];
  for (const [x, z] of corners) mesh.addBeam('building', mastColour, [x, 1, z], [x, height, z], 0.36);
  for (let bottom = 2; bottom + sectionHeight < height; bottom += sectionHeight)
    corners.forEach(([x, z], i) => {
      const [nextX, nextZ] = corners[(i + 1) % 4];
      mesh.addBeam('building', mastColour, [x, bottom, z], [nextX, bottom + sectionHeight, nextZ], 0.2);
    });
}

// Makes the part of a crane that turns on the mast. Its origin is the top of the mast. The arm points towards +z, and the
// counterweight is at its rear end.
function craneUpperPart(random, craneColour) {
  const armFront = 44;
  const armRear = -16;
  const armHeight = 2; // of the two lower beams
  const peak = 10;     // where the cables are fixed

  const mesh = new Mesh();
  // Cabin with its front window
  addBox(mesh, 'building', white, { x: centred(1.6), y: [-1.5, 1.6], z: [1.2, 3.6] });
  addBox(mesh, 'window', glass, { x: centred(1.4), y: [-0.6, 1.2], z: [3.6, 3.7] });

  // Arm: two lower beams, one upper beam, and struts between them
  for (const x of [-0.9, 0.9]) mesh.addBeam('building', craneColour, [x, armHeight, armRear], [x, armHeight, armFront], 0.34);
  mesh.addBeam('building', craneColour, [0, 4, 2], [0, 3.4, armFront], 0.3);
  for (let z = 2; z < armFront - 4; z += 6) {
    const strutTop = [0, 3.9, z + 3];
    mesh.addBeam('building', craneColour, [-0.9, armHeight, z], strutTop, 0.18);
    mesh.addBeam('building', craneColour, strutTop, [0.9, armHeight, z + 6], 0.18);
  }

  // Peak, with a cable to the front and one to the rear
  mesh.addBeam('building', craneColour, [0, 1, 0], [0, peak, 0], 0.7);
  mesh.addBeam('building', white, [0, peak, 0], [0, 3.6, armFront * 0.7], 0.16);
  mesh.addBeam('building', white, [0, peak, 0], [0, armHeight, armRear + 1], 0.16);

  // Counterweight, and the warning light on the peak
  addBox(mesh, 'building', concrete, { x: centred(1.5), y: [-1.4, armHeight], z: [armRear, armRear + 4] });
  addBox(mesh, 'light', warningLight, { x: centred(0.4), y: [peak, peak + 0.8], z: centred(0.4) });

  // Rope with a load
  const ropeZ = random.between(20, 36);
  const loadTop = -18;
  mesh.addBeam('building', steel, [0, armHeight, ropeZ], [0, loadTop, ropeZ], 0.12);
  addBox(mesh, 'building', rust, { x: centred(3), y: [loadTop - 1, loadTop], z: around(ropeZ, 0.4) });
  return mesh;
}

// ---- Shell of a building ----

// Makes a building without walls: floors on columns, with lamps and a few sheets of cloth.
// `gap` is the width of a road that runs below the first floor, along the z axis. It is 0 if there is no road.
export function shell(random, { width = 22, depth = 18, floors = random.integer(4, 8), gap = 0 } = {}) {
  const storeyHeight = 3.6;
  const firstFloor = gap ? 7.4 : 3.6; // height above the ground
  const roof = firstFloor + floors * storeyHeight;

  const mesh = new Mesh();
  addShellColumns(mesh, { width, depth, gap, firstFloor, roof });
  for (let floor = 0; floor <= floors; floor += 1) {
    const y = firstFloor + floor * storeyHeight;
    const isRoof = floor === floors;
    const slabColour = floor === 0 ? shade(yellow, 0.95) : concrete;
    addBox(mesh, 'building', slabColour, { x: centred(width / 2), y: [y - 0.35, y], z: centred(depth / 2) }, { topColour: shade(concrete, 0.8) });
    if (isRoof) continue;
    if (random.chance(0.5)) addSheet(random, mesh, { width, front: depth / 2, floorHeight: y });
    addCeilingLamps(mesh, { width, front: depth / 2, ceiling: y + storeyHeight });
  }
  return mesh;
}

// Adds columns in a grid. The columns on the rim reach up to the roof. Only a building above a road has columns in the middle, too.
// They carry its first floor. No column stands on the road: above it, columns begin at the first floor.
function addShellColumns(mesh, { width, depth, gap, firstFloor, roof }) {
  const columnDistance = 7; // metres, about
  const halfThickness = 0.4;
  const columnsAlongX = Math.max(2, Math.round(width / columnDistance));
  const columnsAlongZ = Math.max(2, Math.round(depth / columnDistance));

  for (let i = 0; i <= columnsAlongX; i += 1)
    for (let k = 0; k <= columnsAlongZ; k += 1) {
      const isOnRim = i === 0 || k === 0 || i === columnsAlongX || k === columnsAlongZ;
      if (!isOnRim && !gap) continue;
      const x = -(width / 2) + 0.5 + (i / columnsAlongX) * (width - 1);
      const z = -(depth / 2) + 0.5 + (k / columnsAlongZ) * (depth - 1);
      const isAboveRoad = Math.abs(x) < gap / 2;
      if (isAboveRoad && !isOnRim) continue;
      const bottom = isAboveRoad ? firstFloor : -4;
      const top = isOnRim ? roof : firstFloor;
      addBox(mesh, 'building', concrete, { x: around(x, halfThickness), y: [bottom, top], z: around(z, halfThickness) }, { top: false, bottom: false });
      const hasBareSteel = isOnRim && (i + k) % 2;
      if (hasBareSteel) mesh.addBeam('building', rust, [x, roof, z], [x, roof + 1.8, z], 0.16);
    }
}

// Adds a coloured sheet that hangs from the ceiling at the front of a floor.
function addSheet(random, mesh, { width, front, floorHeight }) {
  const right = random.between(-width / 2, 0);
  const left = right + (width / 2) * 0.8;
  const top = floorHeight + 3.1;
  const z = front - 0.1;
  mesh.addTwoSidedFace('building', random.pick([orange, blue, white, teal]), [left, floorHeight, z], [left, top, z], [right, top, z], [right, floorHeight, z]);
}

// Adds a row of lamps below a ceiling, near the front.
function addCeilingLamps(mesh, { width, front, ceiling }) {
  const lampDistance = 7;
  for (let x = -width / 2 + 3; x < width / 2; x += lampDistance)
    addBox(mesh, 'light', warmLight, { x: around(x, 0.5), y: [ceiling - 0.6, ceiling - 0.42], z: [front - 1.2, front - 0.9] }, { top: false });
}

// ---- Things on the site ----

// Makes an excavator. Its arm reaches forwards.
export function digger(random) {
  const mesh = new Mesh();
  const diggerColour = random.pick([yellow, orange]);
  for (const trackX of [-1.4, 1.4]) addBox(mesh, 'building', steel, { x: around(trackX, 0.4), y: [-0.3, 1], z: centred(2.2) }); // crawler tracks

  // Body, and the cabin with its roof
  addBox(mesh, 'building', diggerColour, { x: centred(1.5), y: [1.2, 2.6], z: [-2.4, 1.2] });
  addBox(mesh, 'window', glass, { x: [-1.4, 0.1], y: [2.6, 4], z: [-0.4, 1.2] }, { top: false });
  addBox(mesh, 'building', diggerColour, { x: [-1.5, 0.2], y: [4, 4.15], z: [-0.5, 1.3] });

  // Arm and bucket
  const elbow = [0.7, 5.6, 4];
  mesh.addBeam('building', diggerColour, [0.7, 2, 1], elbow, 0.6);
  mesh.addBeam('building', diggerColour, elbow, [0.7, 2.4, 6.6], 0.45);
  addBox(mesh, 'building', steel, { x: [-0.1, 1.5], y: [1.2, 2.5], z: [5.9, 7] });
  return mesh;
}

// Makes a heap of earth or sand.
export function heap(random) {
  const heapColour = random.pick(['#C99A66', '#A98B76', '#D8B47E'].map(colour));
  const radius = random.between(2.5, 5.5);
  const outlines = [circlePoints(radius, 8, -1), circlePoints(radius * 0.55, 8, radius * 0.4, [0.3, 0], 0.4), circlePoints(0.3, 8, radius * 0.62)];
  return new Mesh().addLoft('building', heapColour, outlines);
}

// Makes a stack of five pipes that lie along the x axis.
export function pipes(random) {
  const radius = 0.72;
  const halfLength = 3.5;
  const sides = 7;
  const middles = [[-1.5, 0.7], [0, 0.7], [1.5, 0.7], [-0.75, 2], [0.75, 2]]; // [x, y]

  const mesh = new Mesh();
  const pipeColour = random.pick([concrete, rust, blue]);
  const endColour = shade(pipeColour, 0.35); // dark, like the inside of a pipe
  for (const [x, y] of middles) { // at first, the pipes lie along the z axis
    const outlineAt = (z) => circlePoints(radius, sides).map(([offsetX, , offsetY]) => [x + offsetX, y + offsetY, z]);
    const closedOutlines = [outlineAt(halfLength), outlineAt(-halfLength)].map((outline) => [...outline, outline[0]]);
    mesh.addSheet(closedOutlines, () => ['building', pipeColour]);
    mesh.addFace('building', endColour, ...outlineAt(halfLength).reverse());
    mesh.addFace('building', endColour, ...outlineAt(-halfLength));
  }
  return mesh.transformed(([x, y, z]) => [z, y, -x]); // turns them by 90 degrees
}

// Makes the workers' office: a container, and sometimes a second one on top of it.
export function cabin(random) {
  const mesh = new Mesh();
  const front = 1.3;
  // A new random number is drawn before each level. There is always a first level. There is a second one in half of all cases.
  for (let level = 0; level < random.integer(1, 2); level += 1) {
    const floor = level * 2.8;
    const bottom = level === 0 ? floor - 1 : floor; // the lowest container reaches into sloping ground
    const cabinColour = random.pick([white, blue, yellow]);
    addBox(mesh, 'building', cabinColour, { x: centred(3.2), y: [bottom, floor + 2.7], z: centred(front) }, { bottom: false });
    addBox(mesh, 'light', warmLight, { x: [-2.4, -0.6], y: [floor + 1, floor + 2], z: [front, 1.34] }); // window
    addBox(mesh, 'building', steel, { x: [1, 2], y: [floor + 0.1, floor + 2.2], z: [front, 1.34] });    // door
  }
  return mesh;
}
