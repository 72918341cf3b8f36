import { Mesh } from '../lib/mesh.mjs';
import { carFiles } from '../lib/sources.mjs';
import { add, colour, yaw } from '../lib/vector.mjs';
import { figureOf } from './cars/index.mjs';
import { accessories } from './cars/parts.mjs';
import { weapons } from './cars/weapons.mjs';
import { toPng } from './login.mjs';

// Pictures of the cars in the garage's list, and of what can be mounted on them. The backend serves them, since it says
// what there is.
export const sources = ['source/cars', 'source/garage'];

const files = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), file]));
const grounds = ['#F4EFE6', '#12162E', '#F0384B', '#1CC8B7', '#2A2D3A', '#6E7F5A', '#3F6FD9', '#FF7A1F']; // of the liveries
const towardsViewer = 222; // degrees

function paintOf({ c_stat: kind, c, decal = 0, dynamic }) {
  if (kind === 'NONE') return c ?? grounds[(decal + 1) % grounds.length];
  if (kind === 'DYNAMIC') return dynamic.c[0];
  return kind === 'INVISIBLE' ? '#9AA6E0' : c;
}

function carPicture(figure, paint, rim) {
  const dyed = { paint, rim };
  const mesh = new Mesh();
  mesh.polygons = figure.polygons.map((polygon) => (dyed[polygon.slot] ? { ...polygon, slot: '', colour: colour(dyed[polygon.slot]) } : polygon));
  return toPng(mesh, 64);
}

// Of one on offer, by its unit id.
const figureFrom = (read, model) => {
  if (!files[model]) throw new Error(`source/garage/cars.json: there is no model ${model} in source/cars`);
  return figureOf(JSON.parse(read(`source/cars/${files[model]}`))).standing([0, 0, 0], towardsViewer);
};
export function offeredCarPicture(read, unit) {
  const { model, members } = JSON.parse(read('source/garage/cars.json'))[unit];
  return carPicture(figureFrom(read, model), paintOf(members.body), members.rim.c);
}

// What a tree of the builder shows when it is near, as one mesh.
function assembled(make) {
  const saved = [];
  const tree = make((name, mesh) => `${saved.push(mesh) - 1}`);
  const whole = new Mesh();
  const turned = ([x, y, z], [pitch = 0, turn = 0, roll = 0] = []) => {
    const [a, b] = [roll, pitch].map((degrees) => (degrees * Math.PI) / 180);
    const [rx, ry] = [x * Math.cos(a) - y * Math.sin(a), x * Math.sin(a) + y * Math.cos(a)];
    return yaw([rx, ry * Math.cos(b) - z * Math.sin(b), ry * Math.sin(b) + z * Math.cos(b)], turn);
  };
  const walk = ({ name = '', active = true, position = [0, 0, 0], rotation, components = [], children = [] }, place) => {
    if (!active || /LOD[12]$/.test(name)) return;
    const own = (point) => place(add(turned(point, rotation), position));
    for (const { type, mesh } of components) if (type === 'MeshView' && saved[mesh]) whole.append(saved[mesh].placed(own));
    for (const child of children) walk(child, own);
  };
  walk(tree, (point) => point);
  return whole;
}

const largest = (mesh) => Math.max(...[0, 1, 2].map((axis) => {
  const values = mesh.polygons.flatMap(({ points }) => points.map((point) => point[axis]));
  return Math.max(...values) - Math.min(...values);
}));
function thingPicture(mesh, degrees) {
  mesh.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot: '' }));
  return toPng(mesh.standing([0, 0, 0], degrees), 190 / largest(mesh));
}

const energy = (cells) => {
  const mesh = new Mesh();
  for (let i = 0; i < cells; i += 1) {
    const [x, z] = [(i % 3) * 0.46 - 0.46, Math.floor(i / 3) * 0.46];
    mesh.box('', colour('#1E2F7A'), [x - 0.18, 0, z - 0.18], [x + 0.18, 0.62, z + 0.18]).box('', colour('#2FE6D2'), [x - 0.19, 0.16, z - 0.19], [x + 0.19, 0.44, z + 0.19]).box('', colour('#FFC93C'), [x - 0.08, 0.62, z - 0.08], [x + 0.08, 0.72, z + 0.08]);
  }
  return mesh;
};

export async function build(write, read) {
  const figures = Object.fromEntries(Object.keys(files).map((id) => [id, figureFrom(read, id)]));
  const save = (name, picture) => write(`served/pictures/garage/${name}.png`, picture);
  for (const [id, figure] of Object.entries(figures)) save(`model-${id}`, carPicture(figure, '#FF6B2C', '#D5DAE8'));
  const { '//': _, ...cars } = JSON.parse(read('source/garage/cars.json'));
  for (const [unit, { model, members }] of Object.entries(cars)) save(`car-${unit}`, carPicture(figures[model] ?? figureFrom(read, model), paintOf(members.body), members.rim.c));
  // As records, for the scene that takes pictures of cars.
  write('cars/pictured.json', JSON.stringify(Object.entries(cars).map(([unit, { model, members }]) => ({
    brake_c: 'NONE', ...members, unit_id: unit, car_type: 1, b_car_id: model, rim: { lin: 'NONE', surf: 1, ...members.rim },
  })), null, 1));

  for (const [category, things] of Object.entries(accessories))
    Object.values(things).forEach((make, i) => {
      const made = make();
      const mesh = made instanceof Mesh ? made : assembled((keep) => ({ children: Object.entries(made.pieces).map(([name, { mesh: shape, ...place }]) => ({ name, ...place, components: [{ type: 'MeshView', mesh: keep(name, shape) }] })) }));
      save(`accessory-${category[1]}-${i + 1}`, thingPicture(mesh, 205));
    });
  for (const [id, { tree }] of Object.entries(weapons)) save(`weapon-${id}`, thingPicture(assembled(tree), 130));
  for (const cells of [2, 5]) save(`pack-${cells}`, thingPicture(energy(cells), 25));
}
