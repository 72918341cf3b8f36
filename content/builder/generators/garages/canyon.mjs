// Makes the garage "canyon": a filling station among red rocks, at noon. index.mjs explains the coordinates.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour, Random } from '../../lib/vector.mjs';
import { addTyreStack } from '../landing.mjs';
import { props } from '../tracks/props.mjs';
import { addBox, around, centred } from '../tracks/shapes.mjs';
import { makeNeonTubeMesh, navy, signalRed, white } from './shared.mjs';

const fillingStation = { x: 4.2, z: -11 }; // its centre

export function makeCanyonMeshes() {
  const stop = new Mesh();
  stop.append(makeFillingStationMesh().placedAt([fillingStation.x, 0, fillingStation.z], 12));
  stop.append(makeRoadSignMesh().placedAt([-5.6, 0, -12.5], 8));
  stop.append(makeTrailerMesh().placedAt([-11, 0, -17], 22));
  addTyreStack(stop, { x: 9.4, z: -8.5, count: 3 });
  addTyreStack(stop, { x: 10.2, z: -9, count: 2 });
  return { Land: makeDesertMesh(new Random('canyon')), Stop: stop };
}

// ---- the land ----

// Returns the sand, with rocks and plants on it.
function makeDesertMesh(random) {
  const land = makeDesertFloorMesh();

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

  // Small plants at random positions, and a stone for every two of them
  const maxSmallThings = 16; // without those that would be too close to the podium or in the filling station
  for (let i = 0; i < maxSmallThings; i += 1) {
    const x = random.between(-20, 20);
    const z = random.between(-34, -6);
    const isNearPodium = Math.hypot(x, z) <= 6;
    if (isNearPodium) continue;
    const makePlantOrStone = i % 3 ? props.scrub : props.rock;
    const plantOrStone = makePlantOrStone(random).placedAt([x, 0, z], random.between(0, 360), random.between(0.25, 0.6));
    const isInFillingStation = Math.abs(x - fillingStation.x) < 6.6 && Math.abs(z - fillingStation.z) < 2.4;
    if (!isInFillingStation) land.append(plantOrStone);
  }
  return land;
}

// Returns the sand: a floor of large squares in two colours.
function makeDesertFloorMesh() {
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
function makeFillingStationMesh() {
  const station = new Mesh();
  const kerbTop = 0.16;
  const roofBottom = 3.6;
  addBox(station, 'building', colour('#D9D2C4'), { x: centred(6.4), y: [0, kerbTop], z: centred(2.2) });
  addBox(station, 'building', white, { x: centred(6), y: [roofBottom, 4.2], z: centred(2.2) }, { topColour: signalRed });
  addBox(station, 'building', signalRed, { x: centred(6.03), y: [3.72, 4.06], z: centred(2.23) }); // stripe around the roof
  for (const columnX of [-4.6, 4.6]) addBox(station, 'building', white, { x: around(columnX, 0.16), y: [0, roofBottom], z: centred(0.16) });
  for (const pumpX of [-2.2, 0.6]) addPetrolPump(station, pumpX, kerbTop);
  return station;
}

// Adds a petrol pump with a round top. On its front is a plate with a display.
function addPetrolPump(station, x, bottom) {
  const top = 1.8;
  const front = 0.35;
  const plateFront = 0.38;
  addBox(station, 'building', colour('#1CA79C'), { x: around(x, 0.45), y: [bottom, top], z: centred(front) });
  addBox(station, 'building', white, { x: around(x, 0.36), y: [1.05, 1.6], z: [front, plateFront] });
  addBox(station, 'building', navy, { x: around(x, 0.28), y: [1.25, 1.5], z: [plateFront, 0.4] }); // display
  const roundTop = new Mesh().addLoft('building', signalRed, [circlePoints(0.34, 16, top), circlePoints(0.34, 16, 2.3)]);
  station.append(roundTop.moved([x, 0, 0]));
}

// Returns a board with a glowing Z on a post.
function makeRoadSignMesh() {
  const sign = new Mesh();
  addBox(sign, 'building', colour('#7B4B3A'), { x: centred(0.12), y: [0, 4.1], z: centred(0.12) }); // post
  addBox(sign, 'building', signalRed, { x: centred(1.5), y: [4.1, 5.6], z: centred(0.12) }); // board

  const [right, left] = centred(0.9);
  const [bottom, top] = [4.5, 5.2];
  const letterFront = 0.18;
  const letterZ = [[left, top], [right, top], [left, bottom], [right, bottom]].map(([x, y]) => [x, y, letterFront]);
  return sign.append(makeNeonTubeMesh(white, letterZ, 0.16));
}

// Returns a silver caravan with rounded ends. Its long side faces the camera.
function makeTrailerMesh() {
  const sections = [{ x: 3, radius: 0.95 }, { x: 2.6, radius: 1.2 }, { x: -2.6, radius: 1.2 }, { x: -3, radius: 0.95 }];
  const middleHeight = 1.75;
  const outlines = sections.map(({ x, radius }) => {
    const circle = circlePoints(radius, 14);
    return circle.map(([across, , up]) => [x, middleHeight + up * 0.95, across]); // upright, and a little flatter than a circle
  });
  const mesh = new Mesh();
  mesh.addLoft('building', colour('#DCE1E8'), outlines, { bottom: true });
  addBox(mesh, 'building', colour('#4BA3C7'), { x: [-1.6, -0.2], y: [1.7, 2.3], z: [1.1, 1.22] }); // window
  addBox(mesh, 'building', signalRed, { x: [0.7, 1.5], y: [0.9, 2.4], z: [1.12, 1.22] }); // door

  const wheelRadius = 0.36;
  const wheelProfile = [[-0.12, 0.01], [-0.12, wheelRadius], [0.12, wheelRadius], [0.12, 0.01]]; // [along the axle, radius]
  for (const wheelX of [-0.5, 0.5]) {
    const wheel = new Mesh().addLatheShape('building', navy, wheelProfile, 12);
    mesh.append(wheel.transformed(([alongAxle, y, z]) => [z + wheelX, y + wheelRadius, alongAxle + 1]));
  }
  return mesh;
}
