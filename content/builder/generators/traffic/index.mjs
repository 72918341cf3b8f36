import { circle, Mesh } from '../lib/mesh.mjs';
import { colour, shade } from '../lib/vector.mjs';
import { designIds, liveryOf } from './cars/liveries.mjs';

// Makes traffic/NAME.json, what drives about in the cities and the desert; bots/BOT.json, the opponents' cars; and
// their liveries, bots/decal_N.png.
export const sources = ['cars/materials/paint.json', 'builder/generators/cars/liveries.mjs'];

const glass = colour('#1D2648'), dark = colour('#1B1D2B'), white = colour('#F4EFE6'), chrome = colour('#C7CDE0');

// An outline seen from above, with its corners cut.
const ring = (half, rear, front, y, cut = 0.18) => [
  [-half + cut, y, rear], [-half, y, rear + cut], [-half, y, front - cut], [-half + cut, y, front],
  [half - cut, y, front], [half, y, front - cut], [half, y, rear + cut], [half - cut, y, rear]];

// Lengths in metres; the ground is at 0 and the middle between the axles at z = 0.
//   belt: height of the lower edge of the windows; cabin: from z to z at the belt; lean: how far the screens lean in
const shapes = {
  hatch: { length: 3.9, width: 1.74, belt: 0.92, height: 1.46, cabin: [-1.85, 0.75], lean: [0.35, 0.75], axles: [-1.2, 1.25] },
  sedan: { length: 4.6, width: 1.82, belt: 0.93, height: 1.42, cabin: [-1.45, 0.85], lean: [0.65, 0.8], axles: [-1.35, 1.4] },
  suv: { length: 4.6, width: 1.92, belt: 1.1, height: 1.78, cabin: [-2.15, 0.85], lean: [0.3, 0.65], axles: [-1.35, 1.4], wheel: 0.4 },
  pickup: { length: 5.2, width: 1.95, belt: 1.12, height: 1.8, cabin: [-0.55, 1.05], lean: [0.15, 0.6], axles: [-1.6, 1.6], wheel: 0.41, bed: true },
  van: { length: 5, width: 1.98, belt: 1.25, height: 2.2, cabin: [0.3, 1.95], lean: [0, 0.75], axles: [-1.5, 1.55], wheel: 0.36, hold: [-2.45, 0.32] },
  truck: { length: 7.4, width: 2.3, belt: 1.5, height: 2.5, cabin: [1.9, 3.6], lean: [0.05, 0.3], axles: [-2.2, 2.5], wheel: 0.48, hold: [-3.65, 1.75], holdHeight: 3.3 },
  bus: { length: 10.2, width: 2.5, belt: 1.35, height: 2.75, cabin: [-5.05, 5.05], lean: [0.08, 0.2], axles: [-2.9, 3.2], wheel: 0.5, pillars: 8 },
};

function bodyOf({ shape, paint, second = paint, extras = [] }) {
  const { length, width, belt, height, cabin: [rear, front], lean, bed, hold, holdHeight = height, pillars = 0 } = shapes[shape];
  const { axles, wheel = 0.34 } = shapes[shape];
  const [half, end] = [width / 2, length / 2];
  const look = colour(paint), other = colour(second);
  const mesh = new Mesh();
  const low = wheel * 0.75;
  mesh.loft('body', dark, [ring(half - 0.08, -end + 0.1, end - 0.1, low), ring(half - 0.02, -end, end, low + 0.16)], { top: false, bottom: true });
  mesh.loft('body', look, [ring(half - 0.02, -end, end, low + 0.16), ring(half, -end - 0.03, end + 0.04, belt * 0.68), ring(half - 0.05, -end + 0.05, end - 0.12, belt)]);

  // The cabin is glass with a painted roof and pillars.
  const [foot, head] = [ring(half - 0.09, rear, front, belt, 0.1), ring(half - 0.24, rear + lean[0], front - lean[1], height - 0.06, 0.1)];
  mesh.loft('body', glass, [foot, head], { top: false });
  mesh.loft('body', other, [head, ring(half - 0.32, rear + lean[0] + 0.08, front - lean[1] - 0.1, height, 0.1)]);
  for (const [i, k] of [[0, 1], [2, 3], [4, 5], [6, 7]]) {
    const middle = (points) => points[i].map((value, axis) => (value + points[k][axis]) / 2);
    mesh.beam('body', other, middle(foot), middle(head), 0.11);
  }
  for (let i = 1; i <= (pillars || 1); i += 1) {
    const part = i / ((pillars || 1) + 1);
    const z = (points) => points[1][2] + (points[2][2] - points[1][2]) * part;
    for (const side of [-1, 1]) mesh.beam('body', other, [side * (half - 0.09), belt, z(foot)], [side * (half - 0.24), height - 0.06, z(head)], 0.1);
  }
  if (hold) {
    const box = (y, inset = 0) => ring(half - 0.02 - inset, hold[0] + inset, hold[1] - inset, y, 0.08);
    mesh.loft('body', other, [box(belt * 0.68), box(holdHeight - 0.08), box(holdHeight, 0.08)]);
    const stripe = shade(second === paint ? white : look, 1);
    for (const side of [-1, 1]) {
      const x = side * (half + 0.005);
      const face = [[x, belt, hold[0] + 0.3], [x, belt + 0.42, hold[0] + 0.5], [x, belt + 0.42, hold[1] - 0.1], [x, belt, hold[1] - 0.3]];
      mesh.face('body', stripe, ...(side > 0 ? face.reverse() : face));
    }
  }
  if (bed) {
    mesh.box('body', dark, [-half + 0.2, belt, -end + 0.25], [half - 0.2, belt + 0.01, rear - 0.12], { bottom: false });
    for (const side of [-1, 1]) mesh.beam('body', look, [side * (half - 0.13), belt + 0.05, -end + 0.18], [side * (half - 0.13), belt + 0.05, rear], 0.16);
    mesh.beam('body', look, [-half + 0.1, belt + 0.05, -end + 0.18], [half - 0.1, belt + 0.05, -end + 0.18], 0.16);
  }

  // Lamps, plates, wheel arches.
  const lampY = belt * 0.74;
  for (const side of [-1, 1]) {
    const x = side * (half - 0.34);
    mesh.box('lamp', [1, 1, 1], [x - 0.2, lampY - 0.09, end - 0.2], [x + 0.2, lampY + 0.07, end + 0.05]);
    mesh.box('tail', [1, 1, 1], [x - 0.17, lampY - 0.07, -end - 0.05], [x + 0.17, lampY + 0.1, -end + 0.2]);
    for (const z of axles) {
      const arch = Array.from({ length: 9 }, (_, i) => [side * (half + 0.012), wheel + Math.sin((Math.PI * i) / 8) * wheel * 1.2, z - Math.cos((Math.PI * i) / 8) * wheel * 1.2]);
      mesh.face('body', dark, ...(side > 0 ? arch.reverse() : arch));
    }
  }
  mesh.box('body', white, [-0.26, low + 0.2, end + 0.02], [0.26, low + 0.31, end + 0.06]).box('body', white, [-0.26, low + 0.24, -end - 0.06], [0.26, low + 0.35, -end - 0.02]);

  const roof = [(rear + lean[0] + front - lean[1]) / 2, height];
  if (extras.includes('taxi')) mesh.box('lamp', [1, 1, 1], [-0.32, roof[1], roof[0] - 0.1], [0.32, roof[1] + 0.17, roof[0] + 0.1]);
  if (extras.includes('beacons')) {
    mesh.box('body', dark, [-0.62, roof[1], roof[0] - 0.12], [0.62, roof[1] + 0.05, roof[0] + 0.12]);
    mesh.box('body', colour('#FF2F4B'), [-0.6, roof[1] + 0.05, roof[0] - 0.1], [-0.08, roof[1] + 0.18, roof[0] + 0.1]);
    mesh.box('body', colour('#2F7BFF'), [0.08, roof[1] + 0.05, roof[0] - 0.1], [0.6, roof[1] + 0.18, roof[0] + 0.1]);
  }
  if (extras.includes('rack')) {
    for (const z of [-0.5, 0, 0.5]) mesh.beam('body', dark, [-half + 0.3, roof[1] + 0.08, roof[0] + z], [half - 0.3, roof[1] + 0.08, roof[0] + z], 0.06);
    mesh.box('body', colour('#1CC8B7'), [-0.42, roof[1] + 0.1, roof[0] - 0.5], [0.1, roof[1] + 0.36, roof[0] + 0.15]).box('body', colour('#FFC93C'), [0.14, roof[1] + 0.1, roof[0] - 0.4], [0.44, roof[1] + 0.3, roof[0] + 0.45]);
  }
  return mesh;
}

function wheelOf() {
  const mesh = new Mesh().turned('body', dark, [[-0.11, 0], [-0.11, 0.94], [-0.08, 1], [0.08, 1], [0.11, 0.94], [0.11, 0.6]], 14);
  return mesh.turned('body', chrome, [[0.11, 0.6], [0.08, 0.52], [0.11, 0.14], [0.11, 0]], 7);
}

const vehicles = {
  city_1: { shape: 'hatch', paint: '#F0384B' },
  city_2: { shape: 'sedan', paint: '#FFC93C', extras: ['taxi'] },
  city_3: { shape: 'sedan', paint: '#3F6FD9' },
  city_5: { shape: 'van', paint: '#F4EFE6', second: '#FF6B2C' },
  city_7: { shape: 'pickup', paint: '#1CC8B7' },
  city_8: { shape: 'bus', paint: '#FF6B2C', second: '#F4EFE6' },
  city_9: { shape: 'suv', paint: '#7A5BE0' },
  city_10: { shape: 'truck', paint: '#3F6FD9', second: '#F4EFE6' },
  city_15: { shape: 'hatch', paint: '#8ED14B', second: '#F4EFE6' },
  city_20: { shape: 'sedan', paint: '#1E2F7A', second: '#F4EFE6', extras: ['beacons'] },
  city_21: { shape: 'suv', paint: '#F4EFE6', second: '#1E2F7A', extras: ['beacons'] },
  city_22: { shape: 'pickup', paint: '#1E2F7A', second: '#F4EFE6', extras: ['beacons'] },
  desert_1: { shape: 'pickup', paint: '#D9502E' },
  desert_2: { shape: 'suv', paint: '#E8B04A', second: '#F4EFE6', extras: ['rack'] },
  desert_3: { shape: 'truck', paint: '#F0384B', second: '#FFC93C' },
  desert_4: { shape: 'van', paint: '#1CC8B7', second: '#F4EFE6', extras: ['rack'] },
  desert_5: { shape: 'hatch', paint: '#FF8A3D', extras: ['rack'] },
  desert_6: { shape: 'sedan', paint: '#5C8FA8' },
  desert_7: { shape: 'bus', paint: '#3E9C7A', second: '#FFE3B8' },
  desert_8: { shape: 'pickup', paint: '#6B5BD0', second: '#F4EFE6' },
};

const bots = ['#F0384B', '#1CC8B7', '#FFC93C', '#7A5BE0', '#3F6FD9', '#8ED14B', '#F4EFE6', '#E9408A'];

export async function build(write, read) {
  write('traffic/wheel.mesh', wheelOf().toFile({ crease: 30 }));
  const view = (mesh, materials) => [{ type: 'MeshView', mesh, materials }];
  for (const [name, vehicle] of Object.entries(vehicles)) {
    const { width, axles, wheel = 0.34 } = shapes[vehicle.shape];
    write(`traffic/${name}.mesh`, bodyOf(vehicle).toFile());
    const wheels = axles.flatMap((z) => [-1, 1].map((side) => ({
      name: `Wheel_${z < 0 ? 'Rear' : 'Front'}${side < 0 ? 'Left' : 'Right'}`, position: [side * (width / 2 - 0.1), wheel, z], rotation: [0, side < 0 ? 180 : 0, 0], scale: [1, wheel, wheel],
      components: view('traffic/wheel.mesh', { body: 'materials/flat.json' }),
    })));
    write(`traffic/${name}.json`, JSON.stringify({
      name: `Traffic_${name}`, layer: 'Car',
      children: [{ name: 'Body', components: view(`traffic/${name}.mesh`, { body: 'materials/flat.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json' }) }, ...wheels],
    }));
  }

  // The opponents drive the players' cars.
  const paint = JSON.parse(read('cars/materials/paint.json'));
  bots.forEach((hex, i) => {
    const material = `bots/paint_${i + 1}.json`;
    write(material, JSON.stringify({ ...paint, _BaseColor: hex }));
    write(`bots/bot_${i + 1}.json`, JSON.stringify({
      template: `cars/templates/CarModel_${(i % 4) + 1}.json`, name: `Bot_${i + 1}`, layer: 'Car',
      set: Object.fromEntries(['Body_LOD0', 'Body_LOD1', 'Body_LOD2', 'Panels_LOD0', 'Panels_LOD1'].map((part) => [`BaseCar/Body/${part}/MeshView.materials`, { paint: material }])),
    }));
  });
  for (let i = 0; i < 31; i += 1) write(`bots/decal_${i}.png`, liveryOf((i % designIds.length) + 1, i + Math.floor(i / designIds.length) * 3));
}
