import { createRequire } from 'node:module';
import { Mesh } from '../lib/mesh.mjs';
import { toPng } from '../lib/modelPicture.mjs';
import { carFiles } from '../lib/sources.mjs';
import { add, along, clamp, colour, yaw } from '../lib/vector.mjs';
import { figureOf } from './cars/index.mjs';
import { modelLivery, paintPlace, sharedLivery } from './cars/liveries.mjs';
import { accessories } from './cars/parts.mjs';
import { weapons } from './cars/weapons.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// Pictures of the cars in the garage's list, and of what can be mounted on them. The backend serves them, since it says
// what there is.
export const sources = ['source/cars', 'source/garage'];

const files = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), file]));
const towardsViewer = 222; // degrees
const isInMarket = (unit) => unit.startsWith('market'); // with a livery of its model's own

// What the stage paints a car with, as a function from a place of the whole car's picture to a colour. Colours that follow
// each other there lie side by side here, from nose to tail.
function paintOf(model, unit, { c_stat: kind, c, decal = 0, dynamic }) {
  if (kind === 'NONE') {
    const { width, height, data } = PNG.sync.read(isInMarket(unit) ? modelLivery(model, decal) : sharedLivery(decal));
    return ([u, v]) => {
      const [x, y] = [[u, width], [v, height]].map(([share, size]) => clamp(Math.floor(share * size), 0, size - 1));
      return [0, 1, 2].map((part) => data[(y * width + x) * 4 + part] / 255);
    };
  }
  if (kind === 'DYNAMIC') {
    const round = [...dynamic.c, dynamic.c[0]].map(colour);
    return ([u]) => [0, 1, 2].map((part) => along(round.map((one, i) => [1 - i / dynamic.c.length, one[part]]).reverse(), u));
  }
  const own = colour(kind === 'INVISIBLE' ? '#9AA6E0' : c);
  return () => own;
}

function carPicture(figure, paintAt, rim) {
  const mesh = new Mesh();
  mesh.polygons = figure.polygons.map((polygon) => {
    if (polygon.slot === 'paint') return { ...polygon, paintAt, gloss: 1 };
    return polygon.slot === 'rim' ? { ...polygon, slot: '', colour: colour(rim) } : polygon;
  });
  return toPng(mesh, 64);
}

function figureFrom(read, model) {
  if (!files[model]) throw new Error(`source/garage/cars.json: there is no model ${model} in source/cars`);
  const car = JSON.parse(read(`source/cars/${files[model]}`));
  const figure = figureOf(car);
  const place = paintPlace(car);
  for (const polygon of figure.polygons) if (polygon.slot === 'paint') polygon.uvs = polygon.points.map(place);
  return figure.standing([0, 0, 0], towardsViewer);
}
const offeredPicture = (figure, unit, { model, members: { body, rim } }) => carPicture(figure, paintOf(model, unit, body), rim.c);

// Of one on offer, by its unit id.
export function offeredCarPicture(read, unit) {
  const offered = JSON.parse(read('source/garage/cars.json'))[unit];
  return offeredPicture(figureFrom(read, offered.model), unit, offered);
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
  for (const [id, figure] of Object.entries(figures)) save(`model-${id}`, carPicture(figure, () => colour('#FF6B2C'), '#D5DAE8'));
  const { '//': _, ...cars } = JSON.parse(read('source/garage/cars.json'));
  for (const [unit, offered] of Object.entries(cars)) save(`car-${unit}`, offeredPicture(figures[offered.model] ?? figureFrom(read, offered.model), unit, offered));
  // As records, for the scene that takes pictures of cars.
  write('cars/pictured.json', JSON.stringify(Object.entries(cars).map(([unit, { model, members }]) => ({
    brake_c: 'NONE', ...members, unit_id: unit, car_type: isInMarket(unit) ? 2 : 1, b_car_id: model, rim: { lin: 'NONE', surf: 1, ...members.rim },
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
