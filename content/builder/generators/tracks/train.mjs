import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';

// The cars of the trains; they run on rails at height 0, +z is ahead.

const navy = colour('#1E2547'), glass = colour('#26335A'), steel = colour('#5A6080'), dark = colour('#2A2D45');
const white = colour('#F4EEE4'), warm = colour('#FFE0A0'), red = colour('#FF4040');
const half = 7.2; // m, of a car

// From the sill over the wall to the middle of the roof: [across, up].
const wall = [[1.3, 0.75], [1.46, 0.95], [1.5, 1.7], [1.48, 2.75], [1.4, 3.15], [1.05, 3.6], [0, 3.78]];
const [glazed, belt] = [2, 1]; // rows of the wall

function bogie(mesh, z) {
  mesh.box('building', dark, [-1, 0.35, z - 1.5], [1, 0.75, z + 1.5]);
  for (const at of [z - 1, z + 1]) for (const side of [-1, 1]) {
    const ring = (x) => Array.from({ length: 8 }, (_, i) => [x, 0.42 + Math.cos((i / 8) * Math.PI * 2) * 0.42, at + Math.sin((i / 8) * Math.PI * 2) * 0.42]);
    mesh.faceBoth('building', steel, ...ring(side * 1.05));
  }
}

// A passenger car. `nose` metres of its front end run out to a point with the driver's cab.
function passengerCar([body, stripe], nose) {
  const side = new Mesh();
  const stations = [-half];
  for (let z = -half + 0.7; z < half - nose - 0.6; z += 1.45) stations.push(z, z + 1.1);
  const first = stations.length;
  stations.push(half - nose);
  if (nose) stations.push(half - nose * 0.62, half - nose * 0.22, half);
  const shapeAt = (z) => {
    const way = nose ? Math.max(0, (z - half + nose) / nose) : 0;
    return { narrow: 1 - 0.35 * way ** 2, low: 1 - 0.62 * way ** 1.6 };
  };
  const pointAt = (z) => ([x, y]) => [x * shapeAt(z).narrow, wall[0][1] + (y - wall[0][1]) * shapeAt(z).low, z];
  const rows = wall.map((point) => stations.map((z) => pointAt(z)(point)));
  side.sheet(rows, (row, column) => {
    if (column >= first) return ['building', row >= glazed && row < 5 && column === first + 1 ? glass : row === belt ? stripe : row > 3 ? white : body];
    if (row === glazed) return ['building', column % 2 ? glass : body];
    return ['building', row === belt ? stripe : row > 3 ? white : row === 3 ? shade(body, 0.94) : body];
  });
  for (const z of stations.filter((_, i) => i % 2 && i < first)) side.face('light', warm, [1.495, 2.5, z + 0.1], [1.49, 2.68, z + 0.1], [1.49, 2.68, z + 1], [1.495, 2.5, z + 1]);
  const mesh = side.withMirror();
  for (const [z, look] of [[-half, dark], [half, nose ? body : dark]]) {
    const outline = [...wall.map(pointAt(z)), ...wall.slice(0, -1).reverse().map(([x, y]) => pointAt(z)([-x, y]))];
    mesh.faceBoth('building', look, ...outline);
  }
  if (nose) for (const x of [-0.62, 0.62]) mesh.box('light', white, [x - 0.2, 1.05, half - 0.12], [x + 0.2, 1.25, half + 0.04]);
  else mesh.box('building', navy, [-0.75, 0.9, half], [0.75, 3.1, half + 0.4]);
  mesh.box('building', steel, [-0.8, 3.7, -3.4], [0.8, 4.05, 1.2]);
  mesh.box('building', dark, [-1.2, 0.5, -3.4], [1.2, 0.8, 3.4]);
  bogie(mesh, -4.9);
  bogie(mesh, 4.3);
  return mesh;
}

// An engine of the desert line: a long bonnet, and the cab behind it.
function engine([body, stripe]) {
  const mesh = new Mesh().box('building', dark, [-1.4, 0.75, -half], [1.4, 1.25, half]);
  mesh.box('building', body, [-1.05, 1.25, -half + 0.4], [1.05, 3.2, 2.4], { topColour: shade(body, 0.8) }).box('building', stripe, [-1.09, 1.75, -half + 0.35], [1.09, 2.15, 2.45]);
  for (let z = -half + 1.2; z < 1.6; z += 1.1) for (const x of [-1.1, 1.1]) mesh.box('building', dark, [x - 0.02, 2.35, z], [x + 0.02, 3, z + 0.75]);
  mesh.box('building', body, [-1.45, 1.25, 2.4], [1.45, 3.9, 5], { topColour: white }).box('building', stripe, [-1.48, 1.75, 2.38], [1.48, 2.15, 5.02]);
  mesh.box('building', glass, [-1.2, 2.7, 4.9], [1.2, 3.5, 5.05]).box('building', glass, [-1.48, 2.7, 2.9], [1.48, 3.5, 4.5]);
  mesh.box('building', body, [-1.05, 1.25, 5], [1.05, 2.4, half - 0.3], { topColour: shade(body, 0.9) });
  for (const x of [-0.65, 0.65]) mesh.box('light', white, [x - 0.18, 1.8, half - 0.32], [x + 0.18, 2.1, half - 0.2]);
  mesh.box('light', red, [-0.12, 3.9, 3.5], [0.12, 4.1, 3.8]).box('building', dark, [-0.35, 3.2, -3], [0.35, 3.75, -2.2]);
  bogie(mesh, -4.7);
  bogie(mesh, 4.7);
  return mesh;
}

function oreWagon([, stripe]) {
  const look = colour('#8A5A48'), ore = colour('#B98A5C');
  const ring = (x, z, y) => [[-x, y, -z], [-x, y, z], [x, y, z], [x, y, -z]];
  const mesh = new Mesh().box('building', dark, [-1.2, 0.7, -half], [1.2, 1.05, half]);
  mesh.loft('building', look, [ring(1, half - 2, 1.05), ring(1.5, half - 0.5, 2), ring(1.5, half - 0.5, 3.1)], { topColour: ore });
  mesh.loft('building', stripe, [ring(1.56, half - 0.45, 2.95), ring(1.56, half - 0.45, 3.15)], { top: false });
  for (let z = -half + 1.2; z < half - 1; z += 1.9) for (const x of [-1.52, 1.52]) mesh.box('building', shade(look, 0.75), [x - 0.06, 2, z - 0.08], [x + 0.06, 3, z + 0.08]);
  for (const [z, height] of [[-4, 0.7], [-0.4, 0.95], [3.6, 0.75]]) mesh.loft('building', shade(ore, 0.95 + height * 0.08), [ring(1.3, 2.3, 3), ring(0.6, 1.1, 3 + height)].map((one) => one.map(([x, y, at]) => [x, y, at + z])));
  bogie(mesh, -4.7);
  bogie(mesh, 4.7);
  return mesh;
}

const cityLooks = ['#F4EEE4', '#FF6B2C'].map(colour), desertLooks = ['#FF8A2C', '#1E2547'].map(colour);
const about = (mesh) => mesh.standing([0, 0, 0], 180);

// By map: the cars from the front one to the last, whose ends look outwards.
export const trains = {
  CITY: [passengerCar(cityLooks, 3), passengerCar(cityLooks, 0), passengerCar(cityLooks, 0), about(passengerCar(cityLooks, 3))],
  DESERT: [engine(desertLooks), oreWagon(desertLooks), oreWagon(desertLooks), about(engine(desertLooks))],
};
