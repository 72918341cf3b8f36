// Writes the templates of accessories and weapons, and where they are mounted on each car.
import fs from 'node:fs';
import { Mesh } from '../../../lib/mesh.mjs';
import { accessories, mountOfCategory, numberOfCategory } from '../accessories.mjs';
import { smooth } from '../smoothing.mjs';
import { weapons } from '../weapons.mjs';
import { shadowlessView } from './modelBuilder.mjs';

// `cars` has an entry for each car: its number `id`, the content `car` of its JSON file, and `surfaceAt`, see buildCar().
export function buildMounts(cars, output) {
  buildAccessories(cars, output);
  buildWeapons(cars, output);
}

// ---- positions on the cars ----

// Returns the positions on a car where accessories and weapons can be mounted, by name.
function mountsOf({ car, surfaceAt }) {
  const { roof: [roofFront, roofRear], wheels, spoiler, lampHeight, halfWidth, height, fittings } = car;
  const topAt = (z) => [0, surfaceAt('top', [0.02, z])[1], z];
  const [plateY] = fittings.plate;
  const noseZ = surfaceAt('front', [0.02, lampHeight])[2];
  const seenFromBehind = -1;
  const tailZ = surfaceAt('front', [0.02, plateY + 0.12], seenFromBehind)[2];
  return {
    roof: topAt((roofFront + roofRear) / 2),
    bonnet: topAt(wheels.front - 0.1),
    boot: topAt(spoiler.boot ?? spoiler.z + 0.1),
    nose: [0, lampHeight, noseZ],
    tail: [0, 0.3, tailZ],
    doorRight: [halfWidth + 0.1, height * 0.6, 0.1],
    doorLeft: [-halfWidth - 0.1, height * 0.6, 0.1],
  };
}

// Returns the position in the form that the game reads.
function placementAt(position) {
  return { position: position.map((value) => Math.round(value * 1000) / 1000), rotation: [0, 0, 0], scale: 1 };
}

// Returns a list with the result of `make(mounts)` for each car. `mounts` comes from mountsOf(). The game looks up car 1 at index 0.
// Numbers without a car are null.
function listByCar(cars, make) {
  const lastId = Math.max(...cars.map(({ id }) => id));
  const list = new Array(lastId).fill(null);
  for (const car of cars) list[car.id - 1] = make(mountsOf(car));
  return list;
}

// ---- accessories ----

function buildAccessories(cars, output) {
  const save = output.meshSaver('mounts');
  for (const makeFunctions of Object.values(accessories))
    for (const [name, make] of Object.entries(makeFunctions)) output.writeTemplate(`Accessory_${name}`, accessoryObject(name, make(), save));

  output.writeJson('resources/CarAccessoriesTransform.json', { baseCar_AccessoryTransformData: listByCar(cars, accessoryPlacements) });
}

// Returns the placements of all accessories on a car, by their category.
function accessoryPlacements(mounts) {
  const result = {};
  for (const [category, makeFunctions] of Object.entries(accessories)) {
    const placement = placementAt(mounts[mountOfCategory[category]]);
    result[`category${numberOfCategory(category)}`] = Object.keys(makeFunctions).map((name) => ({ key: `Accessory_${name}`, ...placement }));
  }
  return result;
}

function accessoryObject(name, accessory, save) {
  const viewOf = (viewName, mesh) => shadowlessView(save, viewName, smooth(mesh, 50));
  if (accessory instanceof Mesh) return { name, components: [viewOf(name, accessory)] };

  const { animation, pieces } = accessory;
  return {
    name, components: [animation],
    children: Object.entries(pieces).map(([pieceName, { mesh, ...placement }]) =>
      ({ name: pieceName, ...placement, components: [viewOf(`${name}_${pieceName}`, mesh)] })),
  };
}

// ---- weapons ----

function buildWeapons(cars, output) {
  const knownComponents = componentsOfTheGame();
  for (const [id, { category, mounts: mountNames, makeTemplate }] of Object.entries(weapons)) {
    const template = weaponTemplate(`Weapon_${id}`, makeTemplate(output.meshSaver(`weapon_${id}`)));
    const unknown = componentsIn(template).find(({ type }) => !knownComponents.has(type));
    if (unknown) throw new Error(`weapons.mjs: weapon ${id}: the game has no component "${unknown.type}"`);
    output.writeTemplate(`Weapon_${id}`, template);
    output.writeJson(`cars/data/Weapon_${id}_SO.json`, {
      mainCategory: category,
      basecarList: listByCar(cars, (mounts) => weaponPlacements(mounts, mountNames)),
    });
  }
}

// Returns the placements of a weapon's pieces on a car. `mountNames` has the mount of each piece.
function weaponPlacements(mounts, mountNames) {
  return { weaponryCount: mountNames.map((name) => ({ subCatergoryType: categoryNumberOf(name), ...placementAt(mounts[name]) })) };
}

function weaponTemplate(name, { levels, weapon, ...object }) {
  const lodReference = { type: 'Lod_Reference', Lod_0: levels[0], Lod_1: levels[1], Lod_2: levels[2] };
  const disabledWeapon = { ...weapon, enabled: false, weaponMaterial: levels.flat() }; // the game enables it when the race starts
  return { name, ...object, components: [lodReference, disabledWeapon] };
}

// Returns the category of the accessories that are mounted at the same position, as a number. Returns 0 if there are none.
function categoryNumberOf(mountName) {
  const category = Object.keys(mountOfCategory).find((name) => mountOfCategory[name] === mountName);
  return category ? numberOfCategory(category) : 0;
}

const componentsIn = ({ components = [], children = [] }) => [...components, ...children.flatMap(componentsIn)];

// Returns the names of all components that the C++ code registers.
function componentsOfTheGame() {
  const root = new URL('../../../../../', import.meta.url);
  const isSource = (path) => /(^|\/)[^./][^/]*\.cpp$/.test(path);
  const names = new Set();
  for (const folder of ['engine', 'game'])
    for (const path of fs.readdirSync(new URL(folder, root), { recursive: true }).filter(isSource)) {
      const code = fs.readFileSync(new URL(`${folder}/${path}`, root), 'utf8');
      for (const [, name] of code.matchAll(/RegisterComponent<.*?> *\w+\("(\w+)"\)/g)) names.add(name);
    }
  return names;
}
