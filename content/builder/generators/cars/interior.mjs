// Makes the inside of a car: seats, dashboard and steering wheel. The driver sits on the left.
//
// "seat" in the car's JSON file:
//   z, y, x          position of the seats. y is the height of the seat cushions, and x their distance from the middle of the car.
//   tilt             how far the backrests lean back, in degrees
//   belt             height of the doors' upper edge
//   reach            distance from the seats forward to the dashboard
//   colour, accent   colours of the seats and of the stripe on them
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { seatOpeningOf } from './body.mjs';
import { roundedBox, tube } from './details.mjs';

// Default values of "seat"
export const usualSeat = { x: 0.36, y: 0.5, belt: 0.84, reach: 0.78 };

const floorHeight = 0.28;
const dark = [0.13, 0.135, 0.17];

export function interiorMesh(car) {
  const seat = { ...usualSeat, ...car.seat };
  const dashboardZ = seat.z + seat.reach;
  const tunnel = roundedBox('interior', dark, { centre: [0, 0.42, seat.z + 0.25], size: [0.2, 0.26, 1.0], round: 0.04 }); // between the seats

  const mesh = new Mesh();
  addLinings(mesh, car, seat.belt);
  addDashboard(mesh, car, seat, dashboardZ);
  mesh.append(tunnel);
  for (const x of [-seat.x, seat.x]) addSeat(mesh, seat, x);
  addSteeringWheel(mesh, [-seat.x, seat.belt - 0.02, dashboardZ - 0.1]);
  return mesh;
}

// Adds floor, doors, walls, and the shelf behind the seats. They close the opening in the body.
function addLinings(mesh, car, belt) {
  const { halfWidth, front, rear } = seatOpeningOf(car);
  const shelfFront = car.seat.z - 0.42;
  const shelfHeight = belt - 0.01;
  // Returns both ends of an edge from the left to the right side of the opening.
  const edgeAt = (y, z) => ({ left: [-halfWidth, y, z], right: [halfWidth, y, z] });
  const floorRear = edgeAt(floorHeight, shelfFront);
  const floorFront = edgeAt(floorHeight, front);
  const beltRear = edgeAt(belt, shelfFront);
  const beltFront = edgeAt(belt, front);
  const shelfEdge = edgeAt(shelfHeight, shelfFront);
  const shelfRear = edgeAt(shelfHeight, rear);

  // The corners of each face are in clockwise order as seen from the seats.
  const floor = [floorRear.left, floorFront.left, floorFront.right, floorRear.right];
  const rightDoor = [floorRear.right, floorFront.right, beltFront.right, beltRear.right];
  const leftDoor = [beltRear.left, beltFront.left, floorFront.left, floorRear.left];
  const frontWall = [floorFront.left, beltFront.left, beltFront.right, floorFront.right];
  const wallBelowShelf = [floorRear.right, beltRear.right, beltRear.left, floorRear.left];
  const shelf = [shelfRear.left, shelfEdge.left, shelfEdge.right, shelfRear.right];

  const doorColour = [0.17, 0.175, 0.22];
  const shelfColour = [0.16, 0.165, 0.2];
  mesh.addFace('interior', dark, ...floor);
  mesh.addFace('interior', doorColour, ...rightDoor);
  mesh.addFace('interior', doorColour, ...leftDoor);
  mesh.addFace('interior', dark, ...frontWall);
  mesh.addFace('interior', dark, ...wallBelowShelf);
  mesh.addFace('interior', shelfColour, ...shelf);
}

// `z` is the position of the dashboard's rear edge.
function addDashboard(mesh, car, { x: seatX, belt }, z) {
  const { halfWidth, front } = seatOpeningOf(car);
  const depth = Math.max(0.2, front - z);
  const board = roundedBox('interior', [0.14, 0.145, 0.18], {
    centre: [0, belt - 0.07, (z + front) / 2], size: [halfWidth * 2 - 0.02, 0.18, depth], round: 0.05,
  });
  const hoodOverInstruments = roundedBox('interior', dark, { centre: [-seatX, belt + 0.02, z + 0.05], size: [0.3, 0.06, 0.14], round: 0.025 });
  mesh.append(board, hoodOverInstruments);
}

function addSeat(mesh, { z, y, tilt = 18, colour = [0.2, 0.21, 0.27], accent = [0.85, 0.25, 0.16] }, x) {
  const seatCushion = { centre: [x, y - 0.08, z + 0.14], size: [0.46, 0.16, 0.5], round: 0.05, pitch: -8 };
  const backrest = { centre: [x, y + 0.22, z - 0.15], size: [0.46, 0.62, 0.13], round: 0.05, pitch: -tilt, taper: 0.8 };
  const stripeOnBackrest = { centre: [x, y + 0.24, z - 0.1], size: [0.1, 0.5, 0.08], round: 0.02, pitch: -tilt };
  const headrest = { centre: [x, y + 0.56, z - 0.27], size: [0.25, 0.17, 0.1], round: 0.04, pitch: -tilt };
  const isAboveFloor = y > floorHeight; // otherwise, the cushion would stick out below the car
  if (isAboveFloor) mesh.append(roundedBox('interior', colour, seatCushion));
  mesh.append(
    roundedBox('interior', colour, backrest),
    roundedBox('interior', accent, stripeOnBackrest),
    roundedBox('interior', colour, headrest));
}

function addSteeringWheel(mesh, hub) {
  const pointAt = (angle, radius) => {
    const right = Math.cos(angle) * radius;
    const upwards = Math.sin(angle) * radius; // along the wheel, which leans forward: its upper part is further ahead
    return add(hub, [right, upwards * 0.93, upwards * 0.37]);
  };
  const rim = Array.from({ length: 13 }, (_, i) => pointAt((i / 12) * Math.PI * 2, 0.175));
  mesh.append(tube('interior', [0.1, 0.1, 0.13], { points: rim, radius: 0.017, sides: 5 }));

  const spokeAngles = [0, Math.PI, Math.PI * 1.5]; // right, left and down
  for (const angle of spokeAngles) {
    const spoke = [hub, pointAt(angle, 0.17)];
    mesh.append(tube('interior', [0.35, 0.36, 0.4], { points: spoke, radius: 0.015, sides: 4 }));
  }
  const column = [hub, add(hub, [0, 0.04, 0.16])];
  mesh.append(tube('interior', [0.12, 0.12, 0.15], { points: column, radius: 0.035 }));
}
