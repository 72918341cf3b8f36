// Writes the templates of accessories and weapons, and where they are mounted on each car.
import fs from 'node:fs';
import { Mesh } from '../../../lib/mesh.mjs';
import { accessories, mountOfCategory, numberOfCategory } from '../accessories.mjs';
import { seenFromBehind } from '../body/views.mjs';
import { smooth } from '../smoothing.mjs';
import { weapons } from '../weapons.mjs';
import { shadowlessView } from './modelBuilder.mjs';

// `cars` has an entry for each car: its number `id`, the content `car` of its JSON file, and `surfaceAt`, see writeCar().
export function writeMounts(cars, output) {
  writeAccessories(cars, output);
  writeWeapons(cars, output);
}

// ---- positions on the cars ----

// Returns the positions on a car where accessories and weapons can be mounted, by name.
export function mountPositionsOf({ car, surfaceAt }) {
  const { roof: [roofFront, roofRear], wheels, spoiler, lampHeight, halfWidth, height, fittings } = car;
  const nearMiddle = 0.02; // x; `surfaceAt` only knows the right half of the body, which ends at 0
  const topAt = (z) => {
    const [, y] = surfaceAt('top', [nearMiddle, z]);
    return [0, y, z];
  };
  const [, , noseZ] = surfaceAt('front', [nearMiddle, lampHeight]);
  const [plateY] = fittings.plate;
  const [, , tailZ] = surfaceAt('front', [nearMiddle, plateY + 0.12], seenFromBehind);
  const doorZ = 0.1;
  const [bodyX] = surfaceAt('side', [doorZ, height * 0.5]);
  const doorX = Math.min(halfWidth, bodyX + 0.07) + 0.1; // close to the body: some cars are much narrower here than at the wheels
  return {
    roof: topAt((roofFront + roofRear) / 2),
    bonnet: topAt(wheels.front - 0.1),
    boot: topAt(spoiler.boot ?? spoiler.z + 0.1),
    nose: [0, lampHeight, noseZ],
    tail: [0, 0.3, tailZ],
    doorRight: [doorX, height * 0.6, doorZ],
    doorLeft: [-doorX, height * 0.6, doorZ],
  };
}

// Returns the position in the form that the game reads.
function placementAt(position) {
  return { position: position.map((value) => Math.round(value * 1000) / 1000), rotation: [0, 0, 0], scale: 1 };
}

// Returns a list with the placements for each car. `placementsAt(mounts)` returns those for one car, whose `mounts` come from
// mountPositionsOf(). The game looks up car 1 at index 0. Numbers without a car are null.
function listByCar(cars, placementsAt) {
  const lastId = Math.max(...cars.map(({ id }) => id));
  const list = new Array(lastId).fill(null);
  for (const car of cars) {
    const mounts = mountPositionsOf(car);
    list[car.id - 1] = placementsAt(mounts);
  }
  return list;
}

// ---- accessories ----

function writeAccessories(cars, output) {
  const saveMesh = output.meshSaver('mounts');
  for (const accessoriesOfCategory of Object.values(accessories))
    for (const [name, makeAccessory] of Object.entries(accessoriesOfCategory))
      output.writeTemplate(`Accessory_${name}`, accessoryTemplate(name, makeAccessory(), saveMesh));

  output.writeJson('resources/CarAccessoriesTransform.json', { baseCar_AccessoryTransformData: listByCar(cars, accessoryPlacements) });
}

// Returns the placements of all accessories on a car, by their category.
function accessoryPlacements(mounts) {
  const result = {};
  for (const [category, accessoriesOfCategory] of Object.entries(accessories)) {
    const placement = placementAt(mounts[mountOfCategory[category]]);
    const names = Object.keys(accessoriesOfCategory);
    result[`category${numberOfCategory(category)}`] = names.map((name) => ({ key: `Accessory_${name}`, ...placement }));
  }
  return result;
}

// `accessory` is the result of one of the functions in accessories.mjs: a mesh, or an animation with its pieces.
function accessoryTemplate(name, accessory, saveMesh) {
  const viewOf = (meshName, mesh) => shadowlessView(saveMesh, meshName, smooth(mesh, 50));
  if (accessory instanceof Mesh) return { name, components: [viewOf(name, accessory)] };

  const { animation, pieces } = accessory;
  const children = Object.entries(pieces).map(([pieceName, { mesh, ...placement }]) => {
    const view = viewOf(`${name}_${pieceName}`, mesh);
    return { name: pieceName, ...placement, components: [view] };
  });
  return { name, components: [animation], children };
}

// ---- weapons ----

function writeWeapons(cars, output) {
  const templates = Object.entries(weapons).map(([id, weapon]) => weaponTemplate(id, weapon, output));
  checkComponents(templates);
  for (const template of templates) output.writeTemplate(template.name, template);

  for (const [id, { category, mounts: mountNames }] of Object.entries(weapons)) {
    const basecarList = listByCar(cars, (mounts) => weaponPlacements(mounts, mountNames));
    output.writeJson(`cars/data/Weapon_${id}_SO.json`, { mainCategory: category, basecarList });
  }
}

// Returns the placements of a weapon's pieces on a car. `mountNames` has the mount of each piece.
function weaponPlacements(mounts, mountNames) {
  return { weaponryCount: mountNames.map((name) => ({ subCatergoryType: categoryNumberOf(name), ...placementAt(mounts[name]) })) };
}

// Returns the template of an entry in weapons.mjs, and writes its meshes.
function weaponTemplate(id, { makeTemplate }, output) {
  const saveMesh = output.meshSaver(`weapon_${id}`);
  const { levels, weapon, ...object } = makeTemplate(saveMesh);
  const lodReference = { type: 'Lod_Reference', Lod_0: levels[0], Lod_1: levels[1], Lod_2: levels[2] };
  const disabledWeapon = { ...weapon, enabled: false, weaponMaterial: levels.flat() }; // the game enables it when the race starts
  return { name: `Weapon_${id}`, ...object, components: [lodReference, disabledWeapon] };
}

// Returns the category of the accessories that are mounted at the same position, as a number. Returns 0 if there are none.
function categoryNumberOf(mountName) {
  const category = Object.keys(mountOfCategory).find((name) => mountOfCategory[name] === mountName);
  return category ? numberOfCategory(category) : 0;
}

// Throws an error if a template has a component that the game doesn't know.
function checkComponents(templates) {
  const knownComponents = componentsOfTheGame();
  for (const template of templates) {
    const unknownComponent = componentsIn(template).find(({ type }) => !knownComponents.has(type));
    if (unknownComponent) throw new Error(`weapons.mjs: ${template.name}: the game has no component "${unknownComponent.type}"`);
  }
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
