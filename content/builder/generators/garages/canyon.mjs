// Makes the garage "canyon": a filling station among red rocks, at noon. index.mjs explains the coordinates.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';
import { addTyreStack } from '../landing.mjs';
import { props } from '../tracks/props.mjs';
import { navy, neonTube, signalRed, white } from './shared.mjs';

export function canyon() {
  const stop = new Mesh().append(
    fillingStation().placedAt([4.2, 0, -11], 12),
    roadSign().placedAt([-5.6, 0, -12.5], 8),
    trailer().placedAt([-11, 0, -17], 22));
  addTyreStack(stop, { x: 9.4, z: -8.5, count: 3 });
  addTyreStack(stop, { x: 10.2, z: -9, count: 2 });
  return { Land: desert(new Random('canyon')), Stop: stop };
}

// ---- the land ----

// Returns the sand, with rocks and plants on it.
function desert(random) {
  const land = desertFloor();

  const mesas = [
    { x: -26, z: -78, turn: 20, size: 0.55 },
    { x: 20, z: -88, turn: 140, size: 0.6 },
    { x: 38, z: -70, turn: 250, size: 0.45 },
    { x: -4, z: -110, turn: 80, size: 0.62 },
  ];
  for (const { x, z, turn, size } of mesas) land.append(props.mesa(random).placedAt([x, -1, z], turn, size));

  const rockNeedles = [{ x: -11.5, z: -30, size: 0.8 }, { x: 13, z: -36, size: 0.7 }];
  for (const { x, z, size } of rockNeedles) land.append(props.needle(random).placedAt([x, -0.5, z], random.between(0, 360), size));

  const cacti = [{ x: -7.5, z: -6 }, { x: -9.4, z: -14 }, { x: 9.6, z: -15.5 }, { x: -15, z: -24 }, { x: 12.5, z: -22 }];
  for (const { x, z } of cacti) land.append(props.cactus(random).placedAt([x, 0, z], random.between(0, 360), random.between(0.8, 1.15)));

  for (let i = 0; i < 16; i += 1) {
    const x = random.between(-20, 20);
    const z = random.between(-34, -6);
    const isNearPodium = Math.hypot(x, z) <= 6;
    if (isNearPodium) continue;
    const makePlantOrStone = i % 3 ? props.scrub : props.rock;
    land.append(makePlantOrStone(random).placedAt([x, 0, z], random.between(0, 360), random.between(0.25, 0.6)));
  }
  return land;
}

// Returns the sand: a floor of large squares in two colours.
function desertFloor() {
  const sandColours = ['#F0B878', '#E9AC6B'].map(colour);
  const tile = 12; // metres
  const floor = new Mesh();
  for (let column = -5; column < 5; column += 1)
    for (let row = -8; row < 2; row += 1) {
      const [startX, endX] = [column * tile, (column + 1) * tile];
      const [back, front] = [row * tile, (row + 1) * tile];
      const sandColour = sandColours[(column + row) & 1];
      floor.addFace('building', sandColour, [startX, 0, back], [startX, 0, front], [endX, 0, front], [endX, 0, back]);
    }
  return floor;
}

// ---- the buildings ----

// Returns a roof on two columns with two petrol pumps below it.
function fillingStation() {
  const station = new Mesh();
  station.addBox('building', colour('#D9D2C4'), [-6.4, 0, -2.2], [6.4, 0.16, 2.2]); // kerb
  station.addBox('building', white, [-6, 3.6, -2.2], [6, 4.2, 2.2], { topColour: signalRed }); // roof
  station.addBox('building', signalRed, [-6.03, 3.72, -2.23], [6.03, 4.06, 2.23]); // stripe around the roof
  for (const x of [-4.6, 4.6]) station.addBox('building', white, [x - 0.16, 0, -0.16], [x + 0.16, 3.6, 0.16]); // columns

  for (const x of [-2.2, 0.6]) {
    station.addBox('building', colour('#1CA79C'), [x - 0.45, 0.16, -0.35], [x + 0.45, 1.8, 0.35]); // pump
    station.addBox('building', white, [x - 0.36, 1.05, 0.35], [x + 0.36, 1.6, 0.38]); // its front plate
    station.addBox('building', navy, [x - 0.28, 1.25, 0.38], [x + 0.28, 1.5, 0.4]); // its display
    const roundTop = new Mesh().addLoft('building', signalRed, [circlePoints(0.34, 16, 1.8), circlePoints(0.34, 16, 2.3)]);
    station.append(roundTop.moved([x, 0, 0]));
  }
  return station;
}

// Returns a board with a glowing Z on a post.
function roadSign() {
  const letterZ = [[0.9, 5.2, 0.18], [-0.9, 5.2, 0.18], [0.9, 4.5, 0.18], [-0.9, 4.5, 0.18]];
  return new Mesh()
    .addBox('building', colour('#7B4B3A'), [-0.12, 0, -0.12], [0.12, 5.6, 0.12]) // post
    .addBox('building', signalRed, [-1.5, 4.1, -0.12], [1.5, 5.6, 0.12]) // board
    .append(neonTube(white, letterZ, 0.16));
}

// Returns a silver caravan with rounded ends. Its long side faces the camera.
function trailer() {
  const sections = [{ x: 3, radius: 0.95 }, { x: 2.6, radius: 1.2 }, { x: -2.6, radius: 1.2 }, { x: -3, radius: 0.95 }];
  const rings = sections.map(({ x, radius }) => circlePoints(radius, 14).map(([across, , up]) => [x, 1.75 + up * 0.95, across]));
  const mesh = new Mesh();
  mesh.addLoft('building', colour('#DCE1E8'), rings, { bottom: true });
  mesh.addBox('building', colour('#4BA3C7'), [-1.6, 1.7, 1.1], [-0.2, 2.3, 1.22]); // window
  mesh.addBox('building', signalRed, [0.7, 0.9, 1.12], [1.5, 2.4, 1.22]); // door

  const wheelProfile = [[-0.12, 0.01], [-0.12, 0.36], [0.12, 0.36], [0.12, 0.01]]; // [along the axle, radius]
  for (const wheelX of [-0.5, 0.5]) {
    const wheel = new Mesh().addLatheShape('building', navy, wheelProfile, 12);
    mesh.append(wheel.transformed(([alongAxle, y, z]) => [z + wheelX, y + 0.36, alongAxle + 1]));
  }
  return mesh;
}
