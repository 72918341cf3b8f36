// Makes the armour of a car: rough steel plates, spikes and saw blades.
//
// As in parts.mjs, each variant is a function make(car, surfaceAt, { isNear }) that returns a mesh.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { cushion, tube, turnOutwards } from './details.mjs';

const steel = [0.36, 0.38, 0.43];
const rust = [0.44, 0.3, 0.22];
const yellow = [0.95, 0.72, 0.12];
const black = [0.12, 0.12, 0.15];

const spike = (foot, tip) => tube('armour', [0.75, 0.76, 0.8], [foot, tip], [0.03, 0.003], 5);

// ---- front ----

// Makes a plough with spikes. Above it, two steel bars protect the grille.
function plough(car, surfaceAt, { isNear }) {
  const heightFactor = car.lampHeight / 0.48; // cars with low lamps have a low plough
  const halfWidth = car.halfWidth * 0.82;
  const z = surfaceAt('front', [0, car.lampHeight])[2] + 0.09;

  const mesh = new Mesh();
  for (const side of [-1, 1]) {
    // Returns a point of the plough. `share` runs from 0 in the middle of the car to 1 at the end of the plough.
    const pointAt = (share, height) => {
      const forwards = height < 0.4 ? 0.2 : 0.07;
      return [halfWidth * share * side, height * heightFactor - share * 0.03, z + forwards - share * 0.3];
    };
    addPloughStripes(mesh, pointAt);
    if (isNear) addPloughSpikes(mesh, pointAt, side);
  }
  if (isNear) addGrilleBars(mesh, halfWidth, z, heightFactor);
  return mesh;
}

// Adds slanting yellow and black stripes from the middle of the car to one end of the plough.
function addPloughStripes(mesh, pointAt) {
  const stripeCount = 5;
  const lower = 0.24;
  const upper = 0.52;
  const thickness = 0.045;
  const slanted = (share) => (share > 0 && share < 1 ? Math.min(1, share + 0.08) : share);

  for (let i = 0; i < stripeCount; i += 1) {
    const from = i / stripeCount;
    const to = (i + 1) / stripeCount;
    const front = [pointAt(from, lower), pointAt(slanted(from), upper), pointAt(slanted(to), upper), pointAt(to, lower)];
    const back = front.map(([x, y, z]) => [x, y, z - thickness]);
    mesh.append(turnOutwards(new Mesh().addLoft('armour', i % 2 ? black : yellow, [back, front], { bottom: true })));
  }
}

function addPloughSpikes(mesh, pointAt, side) {
  for (const share of [0.3, 0.7]) {
    const foot = pointAt(share, 0.39);
    mesh.append(spike(foot, add(foot, [side * share * 0.06, 0.01, 0.2])));
  }
}

function addGrilleBars(mesh, halfWidth, z, heightFactor) {
  for (const y of [0.62 * heightFactor, 0.7 * heightFactor]) {
    const bar = [[-halfWidth, y, z - 0.26], [-halfWidth * 0.6, y, z - 0.02], [halfWidth * 0.6, y, z - 0.02], [halfWidth, y, z - 0.26]];
    mesh.append(tube('armour', steel, bar, 0.022, 6));
  }
}

export const frontArmour = [plough];

// ---- rear ----

function rearPlate(car, surfaceAt, { isNear }) {
  const z = surfaceAt('front', [0, 0.5], -1)[2] - 0.06;
  const halfWidth = car.halfWidth * 0.86;
  const mesh = new Mesh().append(
    cushion('armour', steel, [0, 0.36, z], [halfWidth * 2, 0.2, 0.06], { round: 0.015 }),
    cushion('armour', rust, [0, 0.66, z - 0.02], [halfWidth * 1.7, 0.08, 0.05], { round: 0.015 }));
  if (!isNear) return mesh;

  for (const x of [-0.62, -0.3, 0.3, 0.62]) mesh.append(tube('armour', steel, [[x, 0.3, z - 0.05], [x, 0.72, z - 0.05]], 0.022, 6));
  for (const x of [-0.46, 0, 0.46]) mesh.append(spike([x, 0.36, z - 0.02], [x, 0.37, z - 0.2]));
  return mesh;
}

export const backArmour = [rearPlate];

// ---- sides ----

function sidePlates({ wheels, halfWidth }, surfaceAt, { isNear }) {
  const plateCount = 3;
  const rear = wheels.rear + 0.46;
  const front = wheels.front - 0.46;
  const plateLength = (front - rear) / plateCount;

  const half = new Mesh();
  for (let i = 0; i < plateCount; i += 1) {
    const isRusty = i % 2 === 1;
    const plateY = isRusty ? 0.47 : 0.45;
    const plateZ = rear + plateLength * (i + 0.5);
    half.append(cushion('armour', isRusty ? rust : steel, [halfWidth + 0.005, plateY, plateZ], [0.045, 0.32, plateLength * 0.96], { round: 0.012 }));
    if (!isNear) continue;
    for (const rivetY of [0.34, 0.57]) {
      const rivetZ = rear + plateLength * (i + 0.2);
      half.append(cushion('armour', [0.72, 0.73, 0.78], [halfWidth + 0.03, rivetY, rivetZ], [0.012, 0.03, 0.03], { round: 0.006 }));
    }
  }
  if (isNear) {
    const bar = [
      [halfWidth - 0.02, 0.7, rear], [halfWidth + 0.04, 0.7, rear + 0.1],
      [halfWidth + 0.04, 0.7, front - 0.1], [halfWidth - 0.02, 0.7, front],
    ];
    half.append(tube('armour', steel, bar, 0.02, 6));
  }
  return half.addMirrorImage();
}

export const sideArmour = [sidePlates, sidePlates]; // the second variant also has saw blades

// Returns the mesh of one saw blade, and the positions of the six blades that stick out of the sills.
export function sideBlades({ wheels, halfWidth }) {
  const toothCount = 12;
  const radius = 0.21;
  const halfThickness = 0.016;
  // Each tooth has a tip and a notch. The notches lie closer to the tip before them, so the teeth point in one direction.
  const ringAt = (y) => Array.from({ length: toothCount * 2 }, (_, i) => {
    const isNotch = i % 2 === 1;
    const angle = ((i - (isNotch ? 0.7 : 0)) / (toothCount * 2)) * Math.PI * 2;
    const pointRadius = isNotch ? radius * 0.8 : radius;
    return [Math.sin(angle) * pointRadius, y, Math.cos(angle) * pointRadius];
  });
  const disc = turnOutwards(new Mesh().addLoft('armour', [0.8, 0.82, 0.88], [ringAt(-halfThickness), ringAt(halfThickness)], { bottom: true }));
  const hub = tube('armour', rust, [[0, -0.035, 0], [0, 0.035, 0]], 0.06, 8);

  const rear = wheels.rear + 0.75;
  const front = wheels.front - 0.75;
  const positions = [1, -1].flatMap((side) => [0, 0.5, 1].map((share) => [side * (halfWidth + 0.03), 0.36, rear + (front - rear) * share]));
  return { mesh: disc.append(hub), positions };
}
