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
import { cushion, tube } from './details.mjs';

// Values of "seat" that most cars leave out
export const usualSeat = { x: 0.36, y: 0.5, belt: 0.84, reach: 0.78 };

const floorHeight = 0.28;
const dark = [0.13, 0.135, 0.17];

export function interiorOf(car) {
  const seat = { ...usualSeat, ...car.seat };
  const { x, z, belt, reach } = seat;
  const dashboardZ = z + reach;
  const mesh = new Mesh();
  addLinings(mesh, car, belt);
  addDashboard(mesh, car, { x, belt, dashboardZ });
  mesh.append(cushion('interior', dark, [0, 0.42, z + 0.25], [0.2, 0.26, 1.0], { round: 0.04 })); // tunnel between the seats
  for (const seatX of [-x, x]) addSeat(mesh, seat, seatX);
  addSteeringWheel(mesh, [-x, belt - 0.02, dashboardZ - 0.1]);
  return mesh;
}

// Adds floor, doors, walls, and the shelf behind the seats. They close the opening in the body.
function addLinings(mesh, car, belt) {
  const { halfWidth, front, rear } = seatOpeningOf(car);
  const shelfFront = car.seat.z - 0.42;
  const edgeAt = (y, z) => ({ left: [-halfWidth, y, z], right: [halfWidth, y, z] });
  const floorRear = edgeAt(floorHeight, shelfFront);
  const floorFront = edgeAt(floorHeight, front);
  const beltRear = edgeAt(belt, shelfFront);
  const beltFront = edgeAt(belt, front);
  const shelfEdge = edgeAt(belt - 0.01, shelfFront);
  const shelfRear = edgeAt(belt - 0.01, rear);

  const doorColour = [0.17, 0.175, 0.22];
  mesh.addFace('interior', dark, floorRear.left, floorFront.left, floorFront.right, floorRear.right); // floor
  mesh.addFace('interior', doorColour, floorRear.right, floorFront.right, beltFront.right, beltRear.right); // right door
  mesh.addFace('interior', doorColour, beltRear.left, beltFront.left, floorFront.left, floorRear.left); // left door
  mesh.addFace('interior', dark, floorFront.left, beltFront.left, beltFront.right, floorFront.right); // front wall
  mesh.addFace('interior', dark, floorRear.right, beltRear.right, beltRear.left, floorRear.left); // wall below the shelf
  mesh.addFace('interior', [0.16, 0.165, 0.2], shelfRear.left, shelfEdge.left, shelfEdge.right, shelfRear.right); // shelf
}

function addDashboard(mesh, car, { x, belt, dashboardZ }) {
  const { halfWidth, front } = seatOpeningOf(car);
  const depth = Math.max(0.2, front - dashboardZ);
  mesh.append(
    cushion('interior', [0.14, 0.145, 0.18], [0, belt - 0.07, (dashboardZ + front) / 2], [halfWidth * 2 - 0.02, 0.18, depth], { round: 0.05 }),
    cushion('interior', dark, [-x, belt + 0.02, dashboardZ + 0.05], [0.3, 0.06, 0.14], { round: 0.025 })); // hood over the instruments
}

function addSeat(mesh, { z, y, tilt = 18, colour = [0.2, 0.21, 0.27], accent = [0.85, 0.25, 0.16] }, x) {
  mesh.append(
    cushion('interior', colour, [x, y - 0.08, z + 0.14], [0.46, 0.16, 0.5], { round: 0.05, pitch: -8 }),
    cushion('interior', colour, [x, y + 0.22, z - 0.15], [0.46, 0.62, 0.13], { round: 0.05, pitch: -tilt, taper: 0.8 }), // backrest
    cushion('interior', accent, [x, y + 0.24, z - 0.1], [0.1, 0.5, 0.08], { round: 0.02, pitch: -tilt }), // stripe on the backrest
    cushion('interior', colour, [x, y + 0.56, z - 0.27], [0.25, 0.17, 0.1], { round: 0.04, pitch: -tilt })); // headrest
}

function addSteeringWheel(mesh, hub) {
  // The wheel leans forward, so its upper part is further ahead.
  const pointAt = (angle, radius) => add(hub, [Math.cos(angle) * radius, Math.sin(angle) * radius * 0.93, Math.sin(angle) * radius * 0.37]);
  const rim = Array.from({ length: 13 }, (_, i) => pointAt((i / 12) * Math.PI * 2, 0.175));
  mesh.append(tube('interior', [0.1, 0.1, 0.13], rim, 0.017, 5));
  for (const angle of [0, Math.PI, Math.PI * 1.5]) mesh.append(tube('interior', [0.35, 0.36, 0.4], [hub, pointAt(angle, 0.17)], 0.015, 4));
  mesh.append(tube('interior', [0.12, 0.12, 0.15], [hub, add(hub, [0, 0.04, 0.16])], 0.035, 6)); // steering column
}
