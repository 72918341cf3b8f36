import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { personOf, writeBody } from '../people/index.mjs';
import { clip, pose } from '../people/skeleton.mjs';
import { drivenVehicle, withFirst } from './drivers.mjs';

// Makes traffic/KIND.json of the motorbikes, with who rides them.

const dark = colour('#1B1D2B'), metal = colour('#9AA0B8'), chrome = colour('#D5D9E8'), seat = colour('#2B2630');
const mass = 140; // kg, the rider included

// Metres from the ground, between the axles. `grips`, `pegs` and `sits`: hands, feet and hips of the rider.
const shapes = {
  sport: { axles: [-0.68, 0.72], wheel: 0.32, grips: [0.3, 0.93, 0.38], pegs: [0.17, 0.42, -0.22], sits: [0.9, -0.2], lean: 34 },
  scooter: { axles: [-0.6, 0.66], wheel: 0.25, grips: [0.32, 1.0, 0.36], pegs: [0.13, 0.36, 0.22], sits: [0.84, -0.22], lean: 6 },
};

function sportOf({ paint, second }) {
  const look = colour(paint), other = colour(second);
  const mesh = new Mesh();
  const side = (width, z) => [[-width, z[0]], [-width * 0.9, z[1]], [width * 0.9, z[1]], [width, z[0]]];
  const slab = (slot, tone, levels) => mesh.loft(slot, tone, levels.map(([y, width, rear, front]) => side(width, [rear, front]).map(([x, z]) => [x, y, z])), { bottom: true });
  slab('body', metal, [[0.26, 0.12, -0.26, 0.3], [0.36, 0.17, -0.3, 0.36], [0.56, 0.15, -0.28, 0.34]]); // engine
  slab('body', look, [[0.34, 0.15, -0.12, 0.38], [0.56, 0.19, -0.16, 0.52], [0.72, 0.17, -0.1, 0.56]]); // fairing
  slab('body', look, [[0.68, 0.14, -0.08, 0.4], [0.8, 0.16, -0.04, 0.4], [0.9, 0.1, 0.04, 0.32]]); // tank
  slab('body', other, [[0.74, 0.15, 0.36, 0.78], [0.84, 0.17, 0.36, 0.84], [0.98, 0.13, 0.38, 0.7]]); // nose
  mesh.face('glass', shade(colour('#6FB7E8'), 0.9), [0.1, 0.985, 0.66], [0.085, 1.14, 0.44], [-0.085, 1.14, 0.44], [-0.1, 0.985, 0.66]);
  mesh.face('glass', shade(colour('#6FB7E8'), 0.7), [-0.1, 0.985, 0.66], [-0.085, 1.14, 0.44], [0.085, 1.14, 0.44], [0.1, 0.985, 0.66]);
  slab('body', seat, [[0.72, 0.12, -0.5, -0.06], [0.8, 0.14, -0.5, -0.04], [0.83, 0.11, -0.46, -0.06]]);
  slab('body', look, [[0.74, 0.08, -0.86, -0.42], [0.84, 0.11, -0.9, -0.4], [0.93, 0.07, -0.88, -0.5]]); // tail
  for (const x of [-1, 1]) {
    mesh.beam('body', chrome, [x * 0.1, 0.32, 0.73], [x * 0.1, 0.92, 0.5], 0.05).beam('body', metal, [x * 0.12, 0.32, -0.7], [x * 0.12, 0.42, -0.15], 0.06);
    mesh.beam('body', dark, [x * 0.08, 0.94, 0.46], [x * 0.36, 0.91, 0.36], 0.035).beam('body', dark, [x * 0.1, 0.4, -0.22], [x * 0.24, 0.4, -0.22], 0.03);
    mesh.beam('body', dark, [x * 0.16, 0.98, 0.6], [x * 0.32, 1.08, 0.56], 0.02).box('body', dark, [x * 0.32 - 0.05, 1.05, 0.54], [x * 0.32 + 0.05, 1.12, 0.57]);
    mesh.box('lamp', [1, 1, 1], [x * 0.075 - 0.05, 0.8, 0.8], [x * 0.075 + 0.05, 0.87, 0.85]);
  }
  mesh.beam('body', chrome, [0.17, 0.34, -0.2], [0.2, 0.52, -0.84], 0.11).beam('body', dark, [0.2, 0.515, -0.82], [0.2, 0.525, -0.86], 0.08);
  mesh.box('tail', [1, 1, 1], [-0.08, 0.83, -0.93], [0.08, 0.9, -0.88]).box('body', colour('#F4EFE6'), [-0.09, 0.62, -0.9], [0.09, 0.74, -0.88]);
  return mesh.beam('body', dark, [0, 0.76, -0.8], [0, 0.62, -0.9], 0.05).beam('body', look, [0, 0.67, 0.56], [0, 0.66, 0.88], 0.11);
}

function scooterOf({ paint, second }) {
  const look = colour(paint), other = colour(second);
  const mesh = new Mesh();
  const slab = (slot, tone, levels) => mesh.loft(slot, tone, levels.map(([y, width, rear, front]) => [[-width, y, rear], [-width, y, front], [width, y, front], [width, y, rear]]), { bottom: true });
  slab('body', look, [[0.26, 0.14, -0.74, 0.0], [0.5, 0.21, -0.84, -0.04], [0.72, 0.17, -0.82, -0.06]]);
  slab('body', seat, [[0.72, 0.16, -0.78, -0.02], [0.79, 0.17, -0.78, 0], [0.82, 0.13, -0.74, -0.04]]);
  slab('body', dark, [[0.22, 0.15, -0.1, 0.5], [0.28, 0.17, -0.1, 0.5]]);
  slab('body', look, [[0.28, 0.19, 0.42, 0.52], [0.6, 0.22, 0.42, 0.54], [0.96, 0.13, 0.32, 0.44]]); // leg shield
  slab('body', other, [[0.94, 0.12, 0.3, 0.48], [1.02, 0.15, 0.3, 0.52], [1.1, 0.1, 0.32, 0.46]]);
  slab('body', other, [[0.48, 0.09, 0.5, 0.92], [0.56, 0.11, 0.44, 0.9], [0.6, 0.07, 0.5, 0.84]]);
  for (const x of [-1, 1]) {
    mesh.beam('body', dark, [x * 0.1, 1.04, 0.4], [x * 0.37, 1.0, 0.34], 0.035).beam('body', chrome, [x * 0.07, 0.25, 0.66], [x * 0.07, 0.56, 0.58], 0.04);
    mesh.beam('body', dark, [x * 0.2, 1.04, 0.4], [x * 0.3, 1.2, 0.38], 0.018).box('body', dark, [x * 0.3 - 0.05, 1.17, 0.36], [x * 0.3 + 0.05, 1.25, 0.385]);
  }
  mesh.box('lamp', [1, 1, 1], [-0.07, 0.96, 0.49], [0.07, 1.05, 0.55]).box('tail', [1, 1, 1], [-0.09, 0.62, -0.87], [0.09, 0.7, -0.82]);
  slab('body', dark, [[0.8, 0.17, -1.0, -0.68], [1.08, 0.19, -1.02, -0.66]]); // box
  for (const x of [-0.1, 0.1]) mesh.beam('body', chrome, [x, 0.79, -0.98], [x, 0.76, -0.7], 0.03);
  return mesh.box('body', colour('#F4EFE6'), [-0.09, 0.42, -0.88], [0.09, 0.54, -0.85]);
}

function wheelOf() {
  const mesh = new Mesh().turned('body', dark, [[-0.045, 0.72], [-0.05, 0.9], [-0.025, 1], [0.025, 1], [0.05, 0.9], [0.045, 0.72]], 14);
  for (let i = 0; i < 5; i += 1) {
    const angle = (i / 5) * Math.PI * 2;
    mesh.beam('body', chrome, [0, 0, 0], [0, Math.cos(angle) * 0.8, Math.sin(angle) * 0.8], 0.09);
  }
  return mesh.turned('body', metal, [[-0.07, 0], [-0.07, 0.2], [0.07, 0.2], [0.07, 0]], 7);
}

const bikes = {
  city_11: { shape: 'scooter', make: scooterOf, paint: '#1CC8B7', second: '#F4EFE6' },
  city_12: { shape: 'sport', make: sportOf, paint: '#F0384B', second: '#F4EFE6' },
  desert_11: { shape: 'scooter', make: scooterOf, paint: '#FFC93C', second: '#E8443A' },
  desert_12: { shape: 'sport', make: sportOf, paint: '#FF8A3D', second: '#2B2A38' },
};
const riders = {
  sport: { isWoman: false, skin: '#EBBE98', hair: { style: 'none' }, top: { kind: 'jacket', colour: '#2B2A38', second: '#E8443A' }, bottom: { kind: 'trousers', colour: '#2B2A38' }, shoes: '#1B1D2B', gloves: '#1B1D2B', hat: { kind: 'helmet', colour: '#F0384B' } },
  scooter: { isWoman: true, skin: '#D9A178', hair: { style: 'none' }, top: { kind: 'sweater', colour: '#F08A3C' }, bottom: { kind: 'trousers', colour: '#33496F' }, shoes: '#F4EFE6', hat: { kind: 'helmet', colour: '#F4EFE6' } },
};

// Holds the bars and looks ahead; the wind shakes a little.
function riding({ grips: [x, y, z], pegs, sits, lean }) {
  const feet = [-1, 1].map((side) => ({ at: [side * pegs[0], pegs[1] + 0.05, pegs[2]], pitch: lean > 20 ? 25 : 0, knee: [side * 0.35, 0.3, 1] }));
  const hands = [-1, 1].map((side) => ({ at: [side * x, y + 0.09, z - 0.1], isFree: true, elbow: [side, -0.35, -0.5] }));
  return clip('Riding', 2, 8, (share) => pose({ hips: [0, ...sits], tilt: [lean * 0.5, 0, 0], chest: [lean * 0.5 + Math.sin(share * Math.PI * 2) * 0.6, 0, 0], head: [-lean * 0.8, 0, 0], feet, hands }));
}

export function buildBikes(write) {
  write('traffic/bike_wheel.mesh', wheelOf().toFile({ crease: 30 }));
  for (const [shape, size] of Object.entries(shapes)) {
    writeBody(`rider_${shape}`, { ...riders[shape], isRider: true }, write);
    write(`people/riding_${shape}.json`, JSON.stringify({ clips: [riding(size)] }));
  }
  for (const [name, bike] of Object.entries(bikes)) buildBike(name, bike, write);
}

function buildBike(name, bike, write) {
  const { axles, wheel } = shapes[bike.shape];
  write(`traffic/${name}.mesh`, withFirst('tail', bike.make(bike)).toFile({ crease: 35 }));
  const [half, end] = [0.3, wheel + 0.68];
  const box = (y, width) => [[-width, y, -end], [-width, y, end], [width, y, end], [width, y, -end]];
  write(`traffic/${name}_hull.mesh`, new Mesh().loft('hull', dark, [box(0.2, half), box(0.75, half), box(1.05, half * 0.7)], { bottom: true }).toFile());
  const materials = { body: 'materials/flat.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json', glass: 'materials/flat.json' };
  // Each second wheel is turned back: on cars it stands on the other side.
  const wheels = [['Front', axles[1], 0], ['Rear', axles[0], 180]].map(([place, z, turn]) => ({
    name: `Wheel_${place}`, x: 0, z, radius: wheel,
    model: { name: 'Wheel', rotation: [0, turn, 0], scale: [1, wheel, wheel], components: [{ type: 'MeshView', mesh: 'traffic/bike_wheel.mesh', materials }] },
  }));
  const rider = personOf(`rider_${bike.shape}`, { size: 1 }, { clips: `people/riding_${bike.shape}.json` });
  const vehicle = drivenVehicle({
    name: `Traffic_${name}`, kind: 'Car', voice: 'Bike', mass, size: [0.75, end * 2], wheels, spinning: 'Wheel', hull: `traffic/${name}_hull.mesh`, grounded: 0.3, lamps: [0, 0.85, end, end - 0.1],
    looks: [{ name: 'Body', components: [{ type: 'MeshView', mesh: `traffic/${name}.mesh`, materials }] }, { ...rider, name: 'Rider' }],
    driver: { isBike: true, brakeLightMesh: 'Body', balanceAI: 'Balance', characterRagdoll: 'Rider', maxRayLength: 1.5, dragAmount: 8, turn: 26 },
  });
  // Before the race it is held up a hundred times as firmly, which a step of the physics must bear.
  vehicle.children.push({
    name: 'Balance',
    components: [{ type: 'BikeBalanceAI', aiVehicle: '..', bikeRigidbody: '..', leanTorqueAmount: 5, balanceTorqueAmount: { keys: [{ time: 0, value: 1 }] } }],
  });
  write(`traffic/${name}.json`, JSON.stringify(vehicle));
}
