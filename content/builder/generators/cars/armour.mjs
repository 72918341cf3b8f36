// Makes the armour of a car: rough steel plates, spikes and saw blades.
//
// As in parts.mjs, each variant is a function make(car, surfaceAt, { isNear }) that returns a mesh.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { seenFromBehind } from './body/views.mjs';
import { roundedBox, tube } from './details.mjs';

const steel = [0.36, 0.38, 0.43];
const rust = [0.44, 0.3, 0.22];
const yellow = [0.95, 0.72, 0.12];
const black = [0.12, 0.12, 0.15];

const spikeMesh = (foot, tip) => tube('armour', [0.75, 0.76, 0.8], { points: [foot, tip], radii: [0.03, 0.003], sides: 5 });

// ---- front ----

// Makes a plough with spikes. Above it, two steel bars protect the grille.
function ploughMesh(car, surfaceAt, { isNear }) {
  const heightFactor = car.lampHeight / 0.48; // cars with low lamps have a low plough
  const halfWidth = car.halfWidth * 0.82;
  const z = surfaceAt('front', [0, car.lampHeight])[2] + 0.09;

  const mesh = new Mesh();
  for (const side of [-1, 1]) {
    // Returns a point of the plough. `share` runs from 0 in the middle of the car to 1 at the end of the plough.
    const pointAt = (share, height) => {
      const forwards = height < 0.4 ? 0.2 : 0.07; // the lower edge is further ahead
      const lower = share * 0.03; // both ends are a little lower than the middle,
      const backwards = share * 0.3; // and further back
      return [halfWidth * share * side, height * heightFactor - lower, z + forwards - backwards];
    };
    addPloughStripes(mesh, pointAt);
    if (isNear) addPloughSpikes(mesh, pointAt, side);
  }
  if (isNear) addGrilleBars(mesh, surfaceAt, { halfWidth, z, heightFactor });
  return mesh;
}

// Adds slanting yellow and black stripes from the middle of the car to one end of the plough.
function addPloughStripes(mesh, pointAt) {
  const stripeCount = 5;
  const bottom = 0.24;
  const top = 0.52;
  const thickness = 0.045;
  // Returns the lower and the upper end of the border at `share`. Borders between two stripes are slanted. Those in the middle of the car
  // and at the end of the plough are upright.
  const borderAt = (share) => {
    const isBetweenStripes = share > 0 && share < 1;
    const shareAtTop = isBetweenStripes ? Math.min(1, share + 0.08) : share;
    return { lower: pointAt(share, bottom), upper: pointAt(shareAtTop, top) };
  };

  for (let i = 0; i < stripeCount; i += 1) {
    const start = borderAt(i / stripeCount);
    const end = borderAt((i + 1) / stripeCount);
    const front = [start.lower, start.upper, end.upper, end.lower];
    const back = front.map(([x, y, z]) => [x, y, z - thickness]);
    mesh.addLoft('armour', i % 2 ? black : yellow, [back, front], { bottom: true });
  }
}

function addPloughSpikes(mesh, pointAt, side) {
  for (const share of [0.3, 0.7]) {
    const foot = pointAt(share, 0.39);
    mesh.append(spikeMesh(foot, add(foot, [side * share * 0.06, 0.01, 0.2])));
  }
}

// Adds bars that are bent around the corners of the car. Their ends reach into the body.
function addGrilleBars(mesh, surfaceAt, { halfWidth, z, heightFactor }) {
  const middleZ = z - 0.02;
  const bendX = halfWidth * 0.6;
  for (const y of [0.62 * heightFactor, 0.7 * heightFactor]) {
    const [, , bodyZ] = surfaceAt('front', [halfWidth, y]);
    const endZ = Math.min(z - 0.26, bodyZ - 0.03);
    const points = [[-halfWidth, y, endZ], [-bendX, y, middleZ], [bendX, y, middleZ], [halfWidth, y, endZ]];
    mesh.append(tube('armour', steel, { points, radius: 0.022 }));
  }
}

export const frontArmour = [ploughMesh];

// ---- rear ----

function rearPlateMesh(car, surfaceAt, { isNear }) {
  const z = surfaceAt('front', [0, 0.5], seenFromBehind)[2] - 0.06;
  const halfWidth = car.halfWidth * 0.86;
  const plate = roundedBox('armour', steel, { centre: [0, 0.36, z], size: [halfWidth * 2, 0.2, 0.06], round: 0.015 });
  const upperBar = roundedBox('armour', rust, { centre: [0, 0.66, z - 0.02], size: [halfWidth * 1.7, 0.08, 0.05], round: 0.015 });
  const mesh = new Mesh().append(plate, upperBar);
  if (!isNear) return mesh;

  for (const x of [-0.62, -0.3, 0.3, 0.62]) {
    const barPointAt = (y) => [x, y, z - 0.05];
    const uprightBar = tube('armour', steel, { points: [barPointAt(0.3), barPointAt(0.72)], radius: 0.022 });
    mesh.append(uprightBar);
  }
  const strutX = 0.62;
  const strutY = 0.52; // above the exhausts
  const [, , bodyZ] = surfaceAt('front', [strutX, strutY], seenFromBehind);
  for (const x of [-strutX, strutX]) {
    const strut = tube('armour', steel, { points: [[x, strutY, z - 0.05], [x, strutY, bodyZ + 0.04]], radius: 0.022 });
    mesh.append(strut);
  }
  for (const x of [-0.46, 0, 0.46]) {
    const foot = [x, 0.36, z - 0.02];
    const tip = [x, 0.37, z - 0.2];
    mesh.append(spikeMesh(foot, tip));
  }
  return mesh;
}

export const backArmour = [rearPlateMesh];

// ---- sides ----

function sidePlatesMesh({ wheels, halfWidth }, surfaceAt, { isNear }) {
  const plateCount = 3;
  const rear = wheels.rear + 0.46;
  const front = wheels.front - 0.46;
  const plateLength = (front - rear) / plateCount;
  const [bodyX] = surfaceAt('side', [(rear + front) / 2, 0.45]);
  const plateX = Math.min(halfWidth, bodyX + 0.075) + 0.005; // close to the body: some cars are much narrower here than at the wheels

  const right = new Mesh();
  for (let i = 0; i < plateCount; i += 1) {
    const isRusty = i % 2 === 1;
    const centre = [plateX, isRusty ? 0.47 : 0.45, rear + plateLength * (i + 0.5)];
    right.append(roundedBox('armour', isRusty ? rust : steel, { centre, size: [0.045, 0.32, plateLength * 0.96], round: 0.012 }));
    if (isNear) addRivets(right, plateX + 0.025, rear + plateLength * (i + 0.2));
  }
  if (isNear) right.append(barAbovePlatesMesh(surfaceAt, { rear, front, middleX: plateX + 0.035 }));
  return right.addMirrorImage();
}

function addRivets(mesh, x, z) {
  for (const y of [0.34, 0.57])
    mesh.append(roundedBox('armour', [0.72, 0.73, 0.78], { centre: [x, y, z], size: [0.012, 0.03, 0.03], round: 0.006 }));
}

// Returns a bar along the right side. Its ends are bent towards the body, and reach into it.
function barAbovePlatesMesh(surfaceAt, { rear, front, middleX }) {
  const y = 0.7;
  const endAt = (z) => {
    const [bodyX] = surfaceAt('side', [z, y]);
    return [bodyX - 0.01, y, z];
  };
  const points = [endAt(rear), [middleX, y, rear + 0.1], [middleX, y, front - 0.1], endAt(front)];
  return tube('armour', steel, { points, radius: 0.02 });
}

export const sideArmour = [sidePlatesMesh, sidePlatesMesh]; // the second variant also has saw blades

// Returns the mesh of one saw blade, and the positions of the six blades that stick out of the sills.
export function sideBlades({ wheels, halfWidth }) {
  const halfThickness = 0.016;
  const outlines = [outlineOfBlade(-halfThickness), outlineOfBlade(halfThickness)];
  const disc = new Mesh().addLoft('armour', [0.8, 0.82, 0.88], outlines, { bottom: true });
  const hub = tube('armour', rust, { points: [[0, -0.035, 0], [0, 0.035, 0]], radius: 0.06, sides: 8 });

  const rear = wheels.rear + 0.75;
  const front = wheels.front - 0.75;
  const positions = [];
  for (const side of [1, -1])
    for (const share of [0, 0.5, 1]) positions.push([side * (halfWidth + 0.03), 0.36, rear + (front - rear) * share]);
  return { mesh: disc.append(hub), positions };
}

// Returns the outline of a saw blade: tips and notches by turns.
function outlineOfBlade(y) {
  const pointCount = 24;
  const bladeRadius = 0.21;
  return Array.from({ length: pointCount }, (_, i) => {
    const isNotch = i % 2 === 1;
    const position = isNotch ? i - 0.7 : i; // notches are closer to the tip before them, so the teeth point in one direction
    const angle = (position / pointCount) * Math.PI * 2;
    const radius = isNotch ? bladeRadius * 0.8 : bladeRadius;
    return [Math.sin(angle) * radius, y, Math.cos(angle) * radius];
  });
}
