// Makes the files of one car without its wheels: meshes, templates and the material of its shadow.
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';
import { badgeOf } from './badge.mjs';
import { bodyOf } from './body.mjs';
import { lineOf } from './body/surface.mjs';
import { finderOf } from './body/views.mjs';
import { driverOf } from './driver.mjs';
import { fittingsOf } from './fittings.mjs';
import { bodyHullOf, cabinHullOf } from './hulls.mjs';
import { interiorOf } from './interior.mjs';
import { liveryUvOf } from './pictures/liveries.mjs';
import { centreOf, selectSide, selectSlots } from './selection.mjs';
import { raceCar, standingCar } from './templates/car.mjs';
import { headLights } from './templates/effects.mjs';
import { ModelBuilder } from './templates/modelBuilder.mjs';
import { settingsOf } from './templates/settings.mjs';
import { wheelPlaces } from './wheels.mjs';

// The cars with separate metal parts. On all others, chrome belongs to the lights. HasMetalParts() in CarPaint.cpp has the same list.
const carsWithMetalParts = [3, 10, 11, 12];

// Writes the files of a car. `id` is its number, and `car` the content of its JSON file. Returns what the parts and accessories need:
//   surfaceAt   finds points on the body, see finderOf()
//   tailLamps   polygons of the tail lamps
//   model       template of the car for menus, without its wheels
export function buildCar(id, car, tuning, output) {
  const rightHalves = [1, 0.5, 0.25].map((detail) => bodyOf(car, detail)); // from nearby to far away
  const surfaceAt = finderOf(rightHalves[0]);
  const levels = rightHalves.map((half, lodLevel) => polygonsAtLevel(car, half, lodLevel));

  const saveMesh = output.meshSaver(id, uvFunctionsOf(car));
  const model = new ModelBuilder(saveMesh);
  const body = bodyObject(id, car, { levels, model, surfaceAt, headLamp: headLampOf(car, rightHalves[0]) });
  const lodGroup = model.lodGroup();
  saveMesh('Collider', bodyHullOf(car));
  saveMesh('ColliderCabin', cabinHullOf(car));
  output.writeJson(`cars/shadows/${id}.json`, {
    shader: 'unlit', blend: 'alpha', _DepthBias: 1, doubleSided: true, _BaseMap: `cars/textures/Projector_Shadow_${id}.png`,
  });
  output.writeTemplate(`BaseCar_${id}`, raceCar(id, car, { body, lodGroup, settings: settingsOf(car, tuning) }));

  const withoutWheels = standingCar(id, car, { body, lodGroup: withDriver(lodGroup) });
  output.writeJson(`cars/models/body_${id}.json`, withoutWheels); // traffic/index.mjs adds wheels to it, for opponents and police cars
  output.writeTemplate(`CarModel_${id}`, withWheels(withoutWheels, car));
  return { surfaceAt, tailLamps: selectSlots(levels[0].all, 'tail').polygons, model: withoutWheels };
}

// Returns the polygons of a car at a level of detail: its body (`shell`), what is fixed to the body (`fittings`), and both (`all`).
function polygonsAtLevel(car, rightHalf, lodLevel) {
  const shell = new Mesh().append(rightHalf).addMirrorImage().polygons;
  const isFarAway = lodLevel === 2;
  const fittings = isFarAway ? [] : fittingPolygons(car, lodLevel === 0);
  return { shell, fittings, all: [...shell, ...fittings] };
}

function fittingPolygons(car, isNear) {
  const { half, whole } = fittingsOf(car, { isNear });
  return half.addMirrorImage().append(whole).polygons;
}

// Returns a function for each slot that shows a picture. The function converts a point of the car to a position on the picture.
function uvFunctionsOf(car) {
  const liveryUv = liveryUvOf(car);
  const glassUv = ([x, y, z], normal) => {
    const isSideWindow = Math.abs(normal[0]) > 0.75;
    return [isSideWindow ? 0.5 + z / 2.4 : 0.5 + x / 1.5, (1.45 - y) / 0.75];
  };
  return { glass: glassUv, paint: liveryUv, damage: liveryUv, invisible: liveryUv };
}

// Returns the middle of the right headlamp.
function headLampOf(car, rightHalf) {
  const lamps = rightHalf.polygons.filter(({ slot, points }) => slot === 'lamp' && points[0][2] > 0).map(centreOf);
  return lamps.length ? scale(lamps.reduce(add), 1 / lamps.length) : [0.6, 0.6, noseZOf(car)];
}

// Returns z of the car's front end.
function noseZOf({ body: [, , lineAroundMiddle] }) {
  const [, , z] = lineOf(lineAroundMiddle)(1);
  return z;
}

// ---- the object tree of the body ----

// Returns the object with all visible parts of the body. The game finds these parts by their names.
function bodyObject(id, car, { levels, model, surfaceAt, headLamp }) {
  const hasMetal = carsWithMetalParts.includes(id);
  const hasClearGlass = levels[0].all.some(({ slot }) => slot === 'clear');
  const paint = levels.map(({ shell }) => selectSlots(shell, 'paint'));
  const { glow, lamps } = headLights(headLamp, noseZOf(car));
  const [noseBadgeY, tailBadgeY] = car.badges;

  // Returns a group with an object for each level of detail. The objects show the polygons of one slot.
  const slotGroup = (path, name, slot) => {
    const parts = levels.map(({ all }, lodLevel) => ({ name: `${name}_LOD${lodLevel}`, mesh: selectSlots(all, slot), lodLevel, castsShadows: false }));
    return model.group(path, parts.filter(({ mesh }) => mesh.polygons.length));
  };
  const singlePart = (parentPath, name, mesh, lodLevel) => model.part(parentPath, { name, mesh, lodLevel, castsShadows: false });
  // Returns another layer over the paint. The game shows it while the car is invisible or damaged.
  const hiddenLayer = (name, slot) => ({ ...singlePart('BaseCar', name, withSlot(paint[0], slot)), active: false });

  return {
    name: 'BaseCar',
    children: [
      paintGroup(paint, levels, model),
      slotGroup('BaseCar/GlassDark', 'Glass', 'glass'),
      ...(hasClearGlass ? [slotGroup('BaseCar/GlassClear', 'Clear', 'clear')] : []),
      slotGroup('BaseCar/Matte', 'Matte', 'dark'),
      interiorGroup(car, levels, model),
      numberPlate(car, levels, singlePart),
      lightGroup(levels, model, hasMetal),
      singlePart('BaseCar', 'Zento_Logo', badgeOf(surfaceAt, noseBadgeY, 1).append(badgeOf(surfaceAt, tailBadgeY, -1)), 0),
      { name: 'LightGlow', children: [singlePart('BaseCar/LightGlow', 'TailLight_Emission', selectSlots(levels[0].all, 'tail')), glow] },
      lamps,
      ...(hasMetal ? [slotGroup('BaseCar/Metal', 'Metal', 'chrome')] : []),
      driverGroup(car, model),
      hiddenLayer('Body_Invisible', 'invisible'),
      hiddenLayer('Body_Damage', 'damage'),
      { name: 'AbilityHandler', children: [{ name: 'Mount' }] },
      exhaustObject(car),
    ],
  };
}

// Returns the painted parts: the body itself, and what is fixed to it. The latter can't be seen from far away.
function paintGroup(paint, [near, middle], model) {
  const bodyParts = paint.map((mesh, lodLevel) => ({ name: `Body_LOD${lodLevel}`, mesh, lodLevel }));
  const panels = [near, middle].map(({ fittings }, lodLevel) =>
    ({ name: `Panels_LOD${lodLevel}`, mesh: selectSlots(fittings, 'paint'), lodLevel, castsShadows: false }));
  return model.group('BaseCar/Body', [...bodyParts, ...panels]);
}

const driverName = (lodLevel) => `Character_LOD${lodLevel}`;

function driverGroup(car, model) {
  const parts = [0, 1].map((lodLevel) => ({ name: driverName(lodLevel), mesh: driverOf(car, { isNear: lodLevel === 0 }), castsShadows: false }));
  return model.group('BaseCar/Character', parts);
}

function withSlot(mesh, slot) {
  const copy = new Mesh();
  copy.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot }));
  return copy;
}

function interiorGroup(car, levels, model) {
  const parts = levels.map(({ all }, lodLevel) => {
    const mesh = selectSlots(all, 'interior');
    if (lodLevel === 0) mesh.append(interiorOf(car));
    return { name: `Interior_LOD${lodLevel}`, mesh, lodLevel, castsShadows: lodLevel < 2 };
  });
  return model.group('BaseCar/Interior', parts);
}

function numberPlate({ fittings: { plate: [y, z] } }, levels, singlePart) {
  const mesh = selectSlots(levels[0].all, 'plate');
  const text = { type: 'WorldText', text: 'ZENTO', height: 0.105, width: 0.43, colour: '#1B1D2B', outline: 0, facesCamera: false, hasMarkup: false };
  return {
    name: 'NumberPlate',
    children: [
      { name: 'NumberPlateText', position: [0.03, y, z - 0.012], components: [text] },
      singlePart('BaseCar/NumberPlate', 'Plate_LOD0', mesh, 0),
      singlePart('BaseCar/NumberPlate', 'Plate_LOD1', mesh, 1),
    ],
  };
}

// Returns the lamps. For a car nearby, those on the left and on the right are separate objects.
function lightGroup([near, middle, far], model, hasMetal) {
  const slots = hasMetal ? ['lamp', 'strip'] : ['lamp', 'strip', 'chrome'];
  const parts = [
    { name: 'Left_LOD0', mesh: selectSlots(selectSide(near.all, -1), ...slots), lodLevel: 0 },
    { name: 'Right_LOD0', mesh: selectSlots(selectSide(near.all, 1), ...slots), lodLevel: 0 },
    { name: 'Both_LOD1', mesh: selectSlots(middle.all, ...slots), lodLevel: 1 },
    { name: 'Both_LOD2', mesh: selectSlots(far.all, 'lamp', 'strip'), lodLevel: 2 },
  ];
  return model.group('BaseCar/Lights', parts.map((part) => ({ ...part, castsShadows: false })));
}

// Returns the object that marks where the nitrous flames on the right come out: at the end of the exhaust, or between several.
function exhaustObject({ fittings: { exhausts = [] }, halfLength }) {
  if (!exhausts.length) return { name: 'Exhaust', position: [0.45, 0.34, -halfLength] };

  const [, y, , z = -halfLength] = exhausts[0];
  const x = exhausts.reduce((sum, exhaust) => sum + exhaust[0], 0) / exhausts.length;
  return { name: 'Exhaust', position: [x, y, z] };
}

// ---- cars that only stand ----

// Returns the levels of detail with the driver. For the cars of players, the game adds the driver itself (CarMaker::SetUpDriver).
function withDriver(lodGroup) {
  const levels = lodGroup.levels.map((level, lodLevel) => {
    const showsDriver = lodLevel < 2;
    return showsDriver ? { ...level, views: [...level.views, `BaseCar/Character/${driverName(lodLevel)}`] } : level;
  });
  return { ...lodGroup, levels };
}

function withWheels(template, car) {
  const wheels = wheelPlaces(car.wheels).map(({ name, position, rotation, scale: size }, i) => ({
    name, position,
    children: [{ rotation, scale: size, name: `Car_Wheel_${i}`, template: `cars/models/wheel_${car.rim}.json` }],
  }));
  return { ...template, children: [...template.children, { name: 'WheelModels', children: wheels }] };
}
