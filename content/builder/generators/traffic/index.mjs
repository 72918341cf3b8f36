import { createRequire } from 'node:module';
import { Mesh } from '../../lib/mesh.mjs';
import { carFiles } from '../../lib/sources.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { designIds, liveryOf, policeLivery } from '../cars/liveries.mjs';
import { wheelPlaces } from '../cars/templates.mjs';
import { buildBikes } from './bikes.mjs';
import { drivenVehicle, withFirst } from './drivers.mjs';
import { farShellOf, paintedShell, shapes, shellOf } from './shapes.mjs';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// Makes traffic/NAME.json, what drives about in the cities and the desert, and traffic/parked_NAME.json, the same standing
// still; bots/bot_N.json, the opponents' cars; and their liveries, bots/decal_N.png.
export const sources = ['cars/materials/paint.json', 'source/cars'];

const glass = colour('#1D2648'), dark = colour('#1B1D2B'), white = colour('#F4EFE6'), chrome = colour('#C7CDE0');

// Its picture has four lights: red on, blue off, red off, blue on. Moved by half, each lamp shows its other state.
const sirenLights = { red: 0.125, blue: 0.375 };
const drawSiren = () => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="32" height="8">${['#FF3B50', '#102A66', '#5A0E1C', '#4D9BFF'].map((look, i) => `<rect x="${i * 8}" width="8" height="8" fill="${look}"/>`).join('')}</svg>`).render().asPng();

// An outline seen from above, with its corners cut.
const ring = (half, rear, front, y, cut = 0.18) => [
  [-half + cut, y, rear], [-half, y, rear + cut], [-half, y, front - cut], [-half + cut, y, front],
  [half - cut, y, front], [half, y, front - cut], [half, y, rear + cut], [half - cut, y, rear]];

// Of a radius of 1 m, facing right: a tyre, and a steel rim with openings.
function wheelOf(sides) {
  const mesh = new Mesh().turned('body', dark, [[-0.11, 0.93], [-0.08, 1], [0.08, 1], [0.11, 0.93], [0.105, 0.7]], sides);
  if (sides < 12) return mesh.turned('body', shade(chrome, 0.5), [[0.105, 0.7], [0.09, 0]], sides);
  mesh.turned('paint', shade(chrome, 0.62), [[0.105, 0.7], [0.112, 0.67], [0.07, 0.62], [0.045, 0.34], [0.085, 0.2], [0.08, 0]], sides);
  for (let i = 0; i < 7; i += 1) {
    const at = (turn, radius) => [0.052 + (radius - 0.38) * 0.09, Math.cos(((i + turn) / 7) * Math.PI * 2) * radius, Math.sin(((i + turn) / 7) * Math.PI * 2) * radius];
    mesh.face('body', shade(dark, 0.7), at(-0.32, 0.58), at(0.32, 0.58), at(0.24, 0.39), at(-0.24, 0.39));
  }
  return mesh;
}

// The whole vehicle as it is seen from afar, in one piece.
function farOf(body, wheels) {
  const wheel = wheelOf(9);
  const mesh = new Mesh().append(body);
  for (const { x, z, radius } of wheels) mesh.append(wheel.placed(([a, b, c]) => [x + a * Math.sign(x), radius * (1 + b), z + c * radius * Math.sign(x)]));
  return mesh;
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
  desert_1: { shape: 'pickup', paint: '#D9502E' },
  desert_2: { shape: 'suv', paint: '#E8B04A', second: '#F4EFE6', extras: ['rack'] },
  desert_3: { shape: 'truck', paint: '#F0384B', second: '#FFC93C' },
  desert_4: { shape: 'van', paint: '#1CC8B7', second: '#F4EFE6', extras: ['rack'] },
  desert_5: { shape: 'hatch', paint: '#FF8A3D', extras: ['rack'] },
  desert_6: { shape: 'sedan', paint: '#5C8FA8' },
  desert_7: { shape: 'bus', paint: '#3E9C7A', second: '#FFE3B8' },
  desert_8: { shape: 'pickup', paint: '#6B5BD0', second: '#F4EFE6' },
};

// What is touched of it; that of a parked one stands on the ground with it.
function hullOf({ shape }, isParked = false) {
  const { length, width, belt, height, cabin: [rear, front], lean, hold, holdHeight = height, axles } = shapes[shape];
  const [half, end] = [width / 2, length / 2];
  const top = hold ? [hold[0], front - lean[1], holdHeight] : [rear + lean[0], front - lean[1], height];
  const foot = isParked ? [ring(half - 0.1, axles[0] - 0.3, axles[1] + 0.3, 0, 0.1)] : [];
  return new Mesh().loft('hull', white, [...foot, ring(half - 0.06, -end, end, 0.28, 0.25), ring(half, -end, end, belt, 0.25), ring(half - 0.25, top[0], top[1], top[2], 0.25)], { bottom: true });
}

// The opponents drive the players' cars. Which ones come when is told in SpawnVehicles: 1, 2 and 4 in the first ten levels,
// then 3 and 9, 10 to 12, 5 and 8, 6 and 7, and last 13. The last of a group leads it. Each group is a little faster on the
// straights than the one before, as the players' cars become by upgrades; how well they are driven is told in AiPace.
// [which, colour, top speed in km/h, N·m that it adds to its torque]
const bots = [
  [1, '#F0384B', 131, 140], [2, '#1CC8B7', 132, 150], [2, '#FFC93C', 134, 160], [3, '#7A5BE0', 133, 160], [3, '#3F6FD9', 140, 190],
  [4, '#8ED14B', 145, 200], [4, '#F4EFE6', 147, 205], [3, '#E9408A', 142, 195], [2, '#FF8A3D', 136, 165], [1, '#5C8FA8', 132, 140],
  [2, '#D9502E', 137, 175], [3, '#3E9C7A', 139, 185], [4, '#1E2F7A', 150, 215],
];

// A vehicle from far away: as few faces as keep its outline and its colours.
function distantOf({ shape, paint, second = paint }) {
  const { length, width, belt, height, cabin: [rear, front], lean, side, panels, hold, holdHeight = height, wheel = 0.34 } = shapes[shape];
  const [half, end, low] = [width / 2, length / 2, wheel * 0.75];
  const box = (side, from, to, y) => [[-side, y, from], [-side, y, to], [side, y, to], [side, y, from]];
  const mesh = new Mesh();
  mesh.loft('body', dark, [box(half - 0.08, -end + 0.4, end - 0.4, 0), box(half - 0.02, -end, end, low + 0.16)], { top: false });
  mesh.loft('body', colour(paint), [box(half - 0.02, -end, end, low + 0.16), box(half - 0.03, -end + 0.03, end - 0.06, belt)]);
  const roof = box(half - 0.26, rear + lean[0], front - lean[1], height - 0.15); // thick enough to be seen
  mesh.loft('body', glass, [box(half - 0.09, rear, front, belt), roof], { top: false });
  mesh.loft('body', colour(second), [roof, box(half - 0.32, rear + lean[0] + 0.08, front - lean[1] - 0.1, height)]);
  if (panels) mesh.loft('body', colour(second), [box(half - 0.07, rear - 0.02, side[0], belt), box(half - 0.22, rear, side[0], height - 0.1)]);
  if (hold) mesh.loft('body', colour(second), [box(half - 0.02, hold[0], hold[1], belt * 0.68), box(half - 0.04, hold[0] + 0.04, hold[1] - 0.04, holdHeight)]);
  const lampY = belt * 0.74;
  for (const x of [0.34 - half, half - 0.34]) {
    const plate = (slot, z, way) => mesh.face(slot, [1, 1, 1], ...[[x - 0.2 * way, lampY - 0.09, z], [x - 0.2 * way, lampY + 0.1, z], [x + 0.2 * way, lampY + 0.1, z], [x + 0.2 * way, lampY - 0.09, z]]);
    plate('lamp', end + 0.05, -1);
    plate('tail', -end - 0.05, 1);
  }
  return mesh;
}

const view = (mesh, materials) => [{ type: 'MeshView', mesh, materials }];
const flat = { body: 'materials/flat.json' };
const materials = { ...flat, paint: 'traffic/paint.json', glass: 'traffic/glass.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json' };

function wheelsOf({ shape }) {
  const { width, axles, wheel = 0.34 } = shapes[shape];
  return [axles[1], axles[0]].flatMap((z, row) => [1, -1].map((side) => ({
    name: `Wheel_${row ? 'Rear' : 'Front'}${side < 0 ? 'Left' : 'Right'}`, x: side * (width / 2 - 0.1), z, radius: wheel,
    model: { name: 'Side', rotation: [0, side < 0 ? 180 : 0, 0], scale: [1, wheel, wheel], children: [{ name: 'Wheel', components: view('traffic/wheel.mesh', materials) }] },
  })));
}

function buildVehicle(name, vehicle, [near, far], write) {
  const { width, length, mass, lamps } = shapes[vehicle.shape];
  const middleOf = ([x0, x1, y0, y1]) => [(x0 + x1) / 2, (y0 + y1) / 2];
  const wheels = wheelsOf(vehicle);
  const looks = [{ name: 'Body', components: view(`traffic/${name}.mesh`, materials) }];
  write(`traffic/${name}.mesh`, withFirst('tail', paintedShell(near, vehicle)).toFile({ crease: 40, tolerance: 0.01, shading: 5 }));
  write(`traffic/${name}_far.mesh`, farOf(paintedShell(far, vehicle), wheels).toFile({ crease: 50 }));
  write(`traffic/${name}_distant.mesh`, distantOf(vehicle).toFile());
  write(`traffic/${name}_hull.mesh`, hullOf(vehicle).toFile());
  write(`traffic/${name}_parked.mesh`, hullOf(vehicle, true).toFile());
  looks.push({ name: 'Far', components: view(`traffic/${name}_far.mesh`, materials) });
  looks.push({ name: 'Distant', components: view(`traffic/${name}_distant.mesh`, materials) });
  const levels = (spinning) => ({ type: 'LodGroup', levels: [{ height: 0.13, views: ['Body', ...wheels.map((wheel) => `${wheel.name}/${spinning}`)] }, { height: 0.035, views: ['Far'] }, { height: 0, views: ['Distant'] }] });
  write(`traffic/${name}.json`, JSON.stringify(drivenVehicle({
    name: `Traffic_${name}`, kind: 'Car', mass, size: [width, length], wheels, spinning: 'Side/Wheel', hull: `traffic/${name}_hull.mesh`, looks,
    lamps: [...middleOf(lamps[0]), length / 2, length / 2, ...middleOf(lamps[1])], driver: { brakeLightMesh: 'Body' },
    more: [levels('Model/Side/Wheel')],
  })));
  write(`traffic/parked_${name}.json`, JSON.stringify({
    name: `Parked_${name}`, tag: 'Static_Vehicles', layer: 'RoadBlocks',
    components: [
      { type: 'MeshCollider', mesh: `traffic/${name}_parked.mesh`, isConvex: true }, levels('Side/Wheel'),
      { type: 'HitSoundManager', soundPrimary: ['MetalImpacthard1', 'MetalImpacthard2', 'MetalImpacthard3'], soundSecondary: ['CarAlarm1', 'CarAlarm2', 'CarAlarm3'], aicarType: 'trafficCar' },
      { type: 'StaticTrafficCar', weight: mass, vehicleWidth: width, vehicleLength: length, vehicleHeight: shapes[vehicle.shape].height, wheels: wheels.map((wheel) => wheel.name) },
    ],
    children: [...looks, ...wheels.map(({ name: wheel, x, z, radius, model }) => ({ name: wheel, position: [x, radius, z], children: [model] }))],
  }));
}

const painted = ['Body_LOD0', 'Body_LOD1', 'Body_LOD2', 'Panels_LOD0', 'Panels_LOD1'];

// One of the players' cars, for others to drive.
function likePlayers(id, car, material) {
  const places = wheelPlaces(car.wheels);
  return {
    size: [car.halfWidth * 2, car.halfLength * 2], hull: `cars/meshes/${id}/Collider.mesh`, spinning: 'Side/RotatingObjects',
    wheels: [3, 2, 1, 0].map((k) => { // from front to back, the left one first
      const { name, position: [x, radius, z], scale } = places[k];
      return { name, x, z, radius, model: { template: `cars/models/wheel_${car.rim}.json`, name: 'Side', rotation: [0, x > 0 ? 180 : 0, 0], scale } };
    }),
    looks: [{
      template: `cars/models/body_${id}.json`, name: 'Car',
      set: { ...Object.fromEntries(painted.map((part) => [`BaseCar/Body/${part}/MeshView.materials`, { paint: material }])), 'BaseCar/LightGlow/HeadLight_Emission.active': false, 'BaseCar/Lamps.active': false },
    }],
  };
}

// A low bar with red and blue lamps, and a plain middle.
function lightBar() {
  const mesh = new Mesh();
  const cut = (half, depth, y) => [[-half, y, -depth], [-half, y, depth], [half, y, depth], [half, y, -depth]];
  mesh.loft('body', dark, [cut(0.56, 0.14, -0.05), cut(0.56, 0.14, 0.03)]).loft('body', chrome, [cut(0.13, 0.12, 0.03), cut(0.12, 0.09, 0.11)]);
  for (const [side, u] of [[-1, sirenLights.red], [1, sirenLights.blue]]) {
    const lamp = new Mesh().loft('siren', white, [cut(0.2, 0.13, 0.03), cut(0.2, 0.12, 0.1), cut(0.17, 0.08, 0.13)]).moved([side * 0.35, 0, 0]);
    for (const polygon of lamp.polygons) polygon.uvs = polygon.points.map(() => [u, 0.5]);
    mesh.append(lamp);
  }
  return mesh;
}

// The middle of a rear lamp: [m to the side, up].
function rearLampOf({ cuts }) {
  const tail = cuts.flatMap(({ rear, inlays = [] }) => (rear ? inlays : [])).filter(({ slot }) => slot === 'tail').flatMap(({ line, points }) => line ?? points);
  const [widths, heights] = [0, 1].map((axis) => tail.map((point) => point[axis]));
  return [Math.max(...widths) - 0.15, (Math.min(...heights) + Math.max(...heights)) / 2];
}

// [which car, kg: light, so that it also backs up a hill]
const police = { city_20: [3, 900], city_21: [2, 1000], city_22: [4, 1000] };

function buildPolice(name, [id, mass], { cars, write }) {
  const car = cars[id];
  const likeOthers = likePlayers(id, car, 'traffic/police.json');
  const siren = {
    name: 'Siren', position: [0, car.height, (car.roof[0] + car.roof[1]) / 2],
    components: [...view('traffic/siren.mesh', { ...flat, siren: 'traffic/siren.json' }), { type: 'SirenOffset' }],
  };
  write(`traffic/${name}.json`, JSON.stringify(drivenVehicle({
    ...likeOthers, name: `Traffic_${name}`, kind: 'Police_Car', mass, grip: 2, looks: [...likeOthers.looks, siren],
    lamps: [car.halfWidth - 0.3, car.lampHeight, car.halfLength, car.halfLength, ...rearLampOf(car)],
    driver: { motorTorque: 700, brake: 1500, friction: 4000, maxTurnSpeed: 34, brakeLightMesh: 'Car/BaseCar/LightGlow/TailLight_Emission' },
    accel: 2400, more: [{ type: 'PoliceCar', vehicleStats: '.', layerToScan: ['Car', 'Bots'] }],
  })));
}

function buildBot(i, [id, hex, maxSpeed, accelPower], { paint, cars, write }) {
  const car = cars[id];
  const material = `bots/paint_${i + 1}.json`;
  const likeOthers = likePlayers(id, car, material);
  const shadows = likeOthers.wheels.map(({ name, x, z, radius }) => ({ template: 'resources/WheelShadow/WheelShadow.json', name: `${name}_Shadow`, position: [x, radius, z] }));
  write(material, JSON.stringify({ ...paint, _BaseColor: hex }));
  write(`bots/bot_${i + 1}.json`, JSON.stringify(drivenVehicle({
    ...likeOthers, name: `Bot_${i + 1}`, kind: 'Bot', mass: car.mass ?? 1500, grip: 1.8, looks: [...likeOthers.looks, ...shadows],
    driver: {
      maxSpeed, accelPower, materialHandler: '.', brakeLightMesh: 'Car/BaseCar/LightGlow/TailLight_Emission', numberPlateText: 'Car/BaseCar/NumberPlate/NumberPlateText',
      nightLights: 'Car/BaseCar/Lamps', headLightEmission: 'Car/BaseCar/LightGlow/HeadLight_Emission', wheelShadow: shadows.map(({ name }) => name),
    },
    more: [{ type: 'AiBotMaterialHandler', lodMeshes: painted.map((part) => `Car/BaseCar/Body/${part}`), decalMaterial: 'bots/livery.json' }],
  })));
}

export async function build(write, read) {
  write('traffic/siren.png', drawSiren());
  write('traffic/siren.json', JSON.stringify({ shader: 'unlit', _BaseMap: 'traffic/siren.png' }));
  write('traffic/paint.json', JSON.stringify({ shader: 'paint', _BaseColor: '#FFFFFF', _Smoothness: 0.8, _Metallic: 0.1 }));
  write('traffic/glass.json', JSON.stringify({ shader: 'paint', _BaseColor: '#FFFFFF', _Smoothness: 1, _Metallic: 0.5 }));
  write('traffic/wheel.mesh', wheelOf(18).toFile({ crease: 40 }));
  const shells = Object.fromEntries(Object.keys(shapes).map((shape) => [shape, [shellOf(shape), farShellOf(shape)]]));
  for (const [name, vehicle] of Object.entries(vehicles)) buildVehicle(name, vehicle, shells[vehicle.shape], write);
  buildBikes(write);

  // Lies over the player's car and points to who chases it.
  const arrow = [[-0.34, 0, 0], [0, 0, 0.5], [0.34, 0, 0], [0, 0, 0.14]];
  write('resources/PoliceIndicator/arrow.mesh', new Mesh().face('arrow', white, ...arrow.slice(0, 2), arrow[3]).face('arrow', white, ...arrow.slice(1)).toFile());

  const paint = JSON.parse(read('cars/materials/paint.json'));
  const cars = {};
  for (const file of carFiles()) cars[parseInt(file, 10)] = JSON.parse(read(`source/cars/${file}`));
  write('bots/livery.json', JSON.stringify({ ...paint, _BaseColor: '#FFFFFF' }));
  write('traffic/police.png', policeLivery());
  write('traffic/police.json', JSON.stringify({ ...paint, _BaseColor: '#FFFFFF', _BaseMap: 'traffic/police.png' }));
  write('traffic/siren.mesh', withFirst('siren', lightBar()).toFile());
  for (const [name, look] of Object.entries(police)) buildPolice(name, look, { cars, write });
  bots.forEach((bot, i) => buildBot(i, bot, { paint, cars, write }));
  for (let i = 0; i < 31; i += 1) write(`bots/decal_${i}.png`, liveryOf((i % designIds.length) + 1, i + Math.floor(i / designIds.length) * 3));
}
