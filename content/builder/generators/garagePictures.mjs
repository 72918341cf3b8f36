// Draws the pictures of the garage: cars, accessories, weapons and energy packs. The backend serves them to the game.
import { createRequire } from 'node:module';
import { Mesh } from '../lib/mesh.mjs';
import { drawMesh } from '../lib/modelPicture.mjs';
import { carFiles } from '../lib/sources.mjs';
import { add, along, clamp, colour, yaw } from '../lib/vector.mjs';
import { accessories, mountOfCategory, numberOfCategory } from './cars/accessories.mjs';
import { rightBodyHalf } from './cars/body.mjs';
import { makeSurfaceFinder } from './cars/body/views.mjs';
import { wholeCarMesh } from './cars/index.mjs';
import { drawModelLivery, drawSharedLivery, makeLiveryMapping } from './cars/pictures/liveries.mjs';
import { mountPositionsOf } from './cars/templates/mounts.mjs';
import { weapons } from './cars/weapons.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

export const sources = ['source/cars', 'source/garage'];

const thinAccessories = ['Fin', 'Flag']; // can only be recognised from the side

// The file in source/cars/ of each car model, by its number.
const carFileOfModel = Object.fromEntries(carFiles().map((file) => [parseInt(file, 10), file]));

export default async function writeGaragePictures(write, read) {
  const writePicture = (name, picture) => write(`served/pictures/garage/${name}.png`, picture);
  const offers = readOfferedCars(read);

  for (const model of Object.keys(carFileOfModel)) writePicture(`model-${model}`, drawPlainCar(read, model));
  for (const unit of Object.keys(offers)) writePicture(`car-${unit}`, drawOfferedCar(read, unit));
  const playersCars = Object.entries(offers).map(recordOfPlayersCar);
  write('cars/pictured.json', JSON.stringify(playersCars, null, 1));

  for (const [category, accessoriesOfCategory] of Object.entries(accessories))
    Object.entries(accessoriesOfCategory).forEach(([accessory, makeAccessory], i) => {
      const name = `accessory-${numberOfCategory(category)}-${i + 1}`;
      const degrees = thinAccessories.includes(accessory) ? 280 : 205;
      writePicture(name, drawObject(accessoryMesh(makeAccessory()), degrees));
    });
  for (const [id, { makeTemplate }] of Object.entries(weapons)) {
    const mesh = nearbyMesh(makeTemplate);
    writePicture(`weapon-${id}`, drawObject(mesh, 130));
  }
  for (const cellCount of [2, 5]) writePicture(`pack-${cellCount}`, drawObject(energyPackMesh(cellCount), 25));
}

// ---- cars ----

// Returns the cars on offer by their unit id, as source/garage/cars.json describes them.
function readOfferedCars(read) {
  const { '//': comment, ...cars } = JSON.parse(read('source/garage/cars.json'));
  return cars;
}

const hasModelLivery = (unit) => unit.startsWith('market'); // other cars have liveries that all models share

export function drawOfferedCar(read, unit) {
  const { model, members } = readOfferedCars(read)[unit];
  const { body, rim } = members;
  return drawCar(carMesh(read, model, members), paintFunctionFor(model, unit, body), rim.c);
}

// Draws a car model with orange paint.
function drawPlainCar(read, model) {
  const orange = colour('#FF6B2C');
  return drawCar(carMesh(read, model), () => orange, '#D5DAE8');
}

// Returns the mesh of a car model. Its paint has positions on the picture of a livery. `members` are those of a car on offer, and decide which
// rims, parts and accessory it has.
function carMesh(read, model, { rim = {}, accr = {}, ...parts } = {}) {
  const file = carFileOfModel[model];
  if (!file) throw new Error(`source/garage/cars.json: there is no model ${model} in source/cars`);

  const car = JSON.parse(read(`source/cars/${file}`));
  const figure = wholeCarMesh(car, { rim: rim.sty, parts });
  for (const [category, number] of Object.entries(accr)) figure.append(mountedAccessoryMesh(car, category, number));
  const uvOf = makeLiveryMapping(car);
  for (const polygon of figure.polygons) if (polygon.slot === 'paint') polygon.uvs = polygon.points.map((point) => uvOf(point));
  const towardsViewer = 222; // degrees
  return figure.placedAt([0, 0, 0], towardsViewer);
}

// Returns an accessory where it is mounted on the car.
function mountedAccessoryMesh(car, category, number) {
  const makeAccessory = Object.values(accessories[category])[number - 1];
  const mounts = mountPositionsOf({ car, surfaceAt: makeSurfaceFinder(rightBodyHalf(car)) });
  return accessoryMesh(makeAccessory()).placedAt(mounts[mountOfCategory[category]]);
}

// `paintAt` returns the colour of the paint for a position on the picture of a livery.
function drawCar(figure, paintAt, rimColour) {
  const mesh = new Mesh();
  mesh.polygons = figure.polygons.map((polygon) => {
    if (polygon.slot === 'paint') return { ...polygon, paintAt, gloss: 1 };
    if (polygon.slot === 'rim') return { ...polygon, slot: '', colour: colour(rimColour) };
    return polygon;
  });
  const pixelsPerMetre = 64;
  return drawMesh(mesh, pixelsPerMetre);
}

// Returns a function that returns the colour of a car's paint at a position [u, v] on the picture of its livery. The paint of a car on offer
// is a livery, a series of colours, or a single colour. The last argument is `body` from source/garage/cars.json.
function paintFunctionFor(model, unit, { c_stat: kind, c, decal = 0, dynamic }) {
  if (kind === 'NONE') return paintFromPicture(hasModelLivery(unit) ? drawModelLivery(model, decal) : drawSharedLivery(decal));
  if (kind === 'DYNAMIC') return paintFromSeries(dynamic.c);
  const paint = colour(kind === 'INVISIBLE' ? '#9AA6E0' : c);
  return () => paint;
}

function paintFromPicture(png) {
  const { width, height, data } = PNG.sync.read(png);
  return ([u, v]) => {
    const column = clamp(Math.floor(u * width), 0, width - 1);
    const row = clamp(Math.floor(v * height), 0, height - 1);
    return [0, 1, 2].map((channel) => data[(row * width + column) * 4 + channel] / 255);
  };
}

// In the game, these colours follow each other over time. The picture shows them side by side, from the nose to the tail.
function paintFromSeries(series) {
  const colours = [...series, series[0]].map(colour);
  // Returns the curve of red, green or blue as [position, value] points, from the tail (0) to the nose (1).
  const curveOf = (channel) => {
    const fromNoseToTail = colours.map((value, i) => [1 - i / series.length, value[channel]]);
    return fromNoseToTail.reverse();
  };
  const curves = [0, 1, 2].map(curveOf);
  return ([u]) => curves.map((curve) => along(curve, u));
}

// Returns the record of a player's car that looks like a car on offer. content/scenes/capture_cars.json shows these cars.
function recordOfPlayersCar([unit, { model, members }]) {
  return {
    brake_c: 'NONE', ...members, unit_id: unit, car_type: hasModelLivery(unit) ? 2 : 1, b_car_id: model,
    rim: { lin: 'NONE', surf: 1, ...members.rim },
  };
}

// ---- accessories, weapons and energy packs ----

// Returns a picture of an object that is turned by some degrees. All pictures have about the same size, also those of small objects.
function drawObject(mesh, degrees) {
  const withoutMaterials = new Mesh();
  withoutMaterials.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot: '' }));
  const pixelsPerMetre = 190 / largestDimension(mesh);
  return drawMesh(withoutMaterials.placedAt([0, 0, 0], degrees), pixelsPerMetre);
}

// Returns the width, the height or the length of a mesh, whichever is largest.
function largestDimension({ polygons }) {
  const points = polygons.flatMap((polygon) => polygon.points);
  const dimensions = [0, 1, 2].map((axis) => {
    const values = points.map((point) => point[axis]);
    return Math.max(...values) - Math.min(...values);
  });
  return Math.max(...dimensions);
}

// Returns an accessory as one mesh. Some accessories consist of several pieces, see accessories.mjs.
function accessoryMesh(accessory) {
  if (accessory instanceof Mesh) return accessory;
  const pieces = Object.values(accessory.pieces).map(({ mesh, position = [0, 0, 0], rotation }) =>
    mesh.transformed((point) => add(rotatedPoint(point, rotation), position)));
  return new Mesh().append(...pieces);
}

// Returns everything that a template shows nearby, as one mesh. `makeTemplate(saveMesh)` makes the template. Usually, saveMesh(name, mesh)
// writes a file, and the template gets its path. Here, the template gets the mesh itself.
function nearbyMesh(makeTemplate) {
  const template = makeTemplate((name, mesh) => mesh);
  const result = new Mesh();
  addShownMeshes(result, template);
  return result;
}

// Adds the meshes of an object and of its children. `toWorld(point)` places a point of the object's parent.
function addShownMeshes(result, object, toWorld = (point) => point) {
  const { name = '', active = true, position = [0, 0, 0], rotation, components = [], children = [] } = object;
  const isForDistance = /LOD[12]$/.test(name);
  if (!active || isForDistance) return;

  const place = (point) => toWorld(add(rotatedPoint(point, rotation), position));
  for (const { type, mesh } of components) if (type === 'MeshView') result.append(mesh.transformed(place));
  for (const child of children) addShownMeshes(result, child, place);
}

// Rotates a point like the game does: first about z, then about x, then about y. Angles are in degrees.
function rotatedPoint([x, y, z], [pitch = 0, turn = 0, roll = 0] = []) {
  const rollAngle = (roll * Math.PI) / 180;
  const pitchAngle = (pitch * Math.PI) / 180;
  const rolledX = x * Math.cos(rollAngle) - y * Math.sin(rollAngle);
  const rolledY = x * Math.sin(rollAngle) + y * Math.cos(rollAngle);
  const pitchedY = rolledY * Math.cos(pitchAngle) - z * Math.sin(pitchAngle);
  const pitchedZ = rolledY * Math.sin(pitchAngle) + z * Math.cos(pitchAngle);
  return yaw([rolledX, pitchedY, pitchedZ], turn);
}

// Returns batteries in rows of three.
function energyPackMesh(cellCount) {
  const batteriesPerRow = 3;
  const spacing = 0.46;
  const body = { colour: '#1E2F7A', halfWidth: 0.18, bottom: 0, top: 0.62 };
  const label = { colour: '#2FE6D2', halfWidth: 0.19, bottom: 0.16, top: 0.44 };
  const terminal = { colour: '#FFC93C', halfWidth: 0.08, bottom: 0.62, top: 0.72 };

  const mesh = new Mesh();
  for (let i = 0; i < cellCount; i += 1) {
    const x = (i % batteriesPerRow) * spacing - spacing;
    const z = Math.floor(i / batteriesPerRow) * spacing;
    for (const { colour: boxColour, halfWidth, bottom, top } of [body, label, terminal])
      mesh.addBox('', colour(boxColour), [x - halfWidth, bottom, z - halfWidth], [x + halfWidth, top, z + halfWidth]);
  }
  return mesh;
}
