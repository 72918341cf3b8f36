// Makes the files of one car without its wheels: meshes, templates and the material of its shadow.
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';
import { badgeOf } from './badge.mjs';
import { bodyOf } from './body.mjs';
import { driverOf } from './driver.mjs';
import { headLights } from './templates/effects.mjs';
import { fittingsOf } from './fittings.mjs';
import { bodyHullOf, cabinHullOf } from './hulls.mjs';
import { interiorOf } from './interior.mjs';
import { paintPlace } from './pictures/liveries.mjs';
import { centreOf, selectSide, selectSlots } from './selection.mjs';
import { settingsOf } from './templates/settings.mjs';
import { lineOf } from './body/surface.mjs';
import { Model, carOf, wheelPlaces } from './templates/car.mjs';
import { finderOf } from './body/views.mjs';

// The game looks for separate metal parts on these cars (HasMetalParts() in CarPaint.cpp). On all others, chrome belongs to the
// lights.
const carsWithMetalParts = [3, 10, 11, 12];

// Writes the files of a car. `id` is its number, and `car` its source. Returns what the parts and accessories of the car need:
//   surfaceAt   finds points on the body, see finderOf()
//   tailLamps   polygons of the tail lamps
//   model       template of a car without wheels that only stands, for example in a menu
export function buildCar(id, car, output, tuning) {
  const halves = [1, 0.5, 0.25].map((detail) => bodyOf(car, detail)); // right halves of the body, from nearby to far away
  const surfaceAt = finderOf(halves[0]);
  const levels = halves.map((half, lodLevel) => levelOf(car, half, lodLevel));

  const save = output.meshSaver(id, uvFunctionsOf(car));
  const model = new Model(save);
  const body = bodyObject(id, car, { levels, model, surfaceAt, headLamp: headLampOf(car, halves[0]) });
  save('Collider', bodyHullOf(car));
  save('ColliderCabin', cabinHullOf(car));
  output.writeJson(`cars/shadows/${id}.json`, {
    shader: 'unlit', blend: 'alpha', _DepthBias: 1, doubleSided: true, _BaseMap: `cars/textures/Projector_Shadow_${id}.png`,
  });

  const templates = carOf(id, car, model, body, settingsOf(car, tuning));
  const standingCar = withDriverInLodGroup(templates.model);
  output.writeTemplate(`BaseCar_${id}`, templates.car);
  output.writeJson(`cars/models/body_${id}.json`, standingCar); // traffic/index.mjs adds wheels to it, for opponents and police cars
  output.writeTemplate(`CarModel_${id}`, withWheels(standingCar, car));
  return { surfaceAt, tailLamps: selectSlots(levels[0].all, 'tail').polygons, model: standingCar };
}

// Returns the polygons of a car at a level of detail. `half` is the right half of its body.
function levelOf(car, half, lodLevel) {
  const shell = new Mesh().append(half).withMirror().polygons;
  const isFarAway = lodLevel === 2;
  const fittings = isFarAway ? [] : fittingPolygons(car, lodLevel === 0);
  return { shell, fittings, all: [...shell, ...fittings] };
}

function fittingPolygons(car, isNear) {
  const { half, whole } = fittingsOf(car, { isNear });
  return half.withMirror().append(whole).polygons;
}

// Returns a function for each slot that shows a picture. It converts a point of the car to a position on the picture.
function uvFunctionsOf(car) {
  const liveryUv = paintPlace(car);
  const glassUv = ([x, y, z], normal) => {
    const isSideWindow = Math.abs(normal[0]) > 0.75;
    return [isSideWindow ? 0.5 + z / 2.4 : 0.5 + x / 1.5, (1.45 - y) / 0.75];
  };
  return { glass: glassUv, paint: liveryUv, damage: liveryUv, invisible: liveryUv };
}

// Returns the middle of the right headlamp.
function headLampOf(car, half) {
  const lamps = half.polygons.filter(({ slot, points }) => slot === 'lamp' && points[0][2] > 0).map(centreOf);
  return lamps.length ? scale(lamps.reduce(add), 1 / lamps.length) : [0.6, 0.6, noseZOf(car)];
}

const noseZOf = ({ body }) => lineOf(body[2])(1)[2];

// ---- the object tree of the body ----

// Returns the object with all visible parts of the body. The game finds them by their names.
function bodyObject(id, car, { levels, model, surfaceAt, headLamp }) {
  const hasMetal = carsWithMetalParts.includes(id);
  const hasClearGlass = levels[0].all.some(({ slot }) => slot === 'clear');
  const paint = levels.map(({ shell }) => selectSlots(shell, 'paint'));
  const { glow, lamps } = headLights(headLamp, noseZOf(car));
  const [noseBadgeY, tailBadgeY] = car.badges;

  // Returns a group that shows one slot at each level of detail.
  const slotGroup = (path, name, slot) => {
    const parts = levels.map(({ all }, level) => ({ name: `${name}_LOD${level}`, mesh: selectSlots(all, slot), level, castsShadows: false }));
    return model.group(path, parts.filter(({ mesh }) => mesh.polygons.length));
  };
  const singlePart = (path, name, mesh, level) => model.part(path, { name, mesh, level, castsShadows: false });
  const hiddenPart = (name, slot) => ({ ...singlePart('BaseCar', name, withSlot(paint[0], slot)), active: false });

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
      hiddenPart('Body_Invisible', 'invisible'),
      hiddenPart('Body_Damage', 'damage'),
      { name: 'AbilityHandler', children: [{ name: 'Mount' }] },
      exhaustObject(car),
    ],
  };
}

// Returns the painted parts: the body itself, and what is fixed to it.
function paintGroup(paint, [near, middle], model) {
  const bodyParts = paint.map((mesh, level) => ({ name: `Body_LOD${level}`, mesh, level }));
  const panels = [near, middle].map(({ fittings }, level) =>
    ({ name: `Panels_LOD${level}`, mesh: selectSlots(fittings, 'paint'), level, castsShadows: false }));
  return model.group('BaseCar/Body', [...bodyParts, ...panels]);
}

const driverName = (level) => `Character_LOD${level}`;

function driverGroup(car, model) {
  const parts = [0, 1].map((level) => ({ name: driverName(level), mesh: driverOf(car, { isNear: level === 0 }), castsShadows: false }));
  return model.group('BaseCar/Character', parts);
}

function withSlot(mesh, slot) {
  const copy = new Mesh();
  copy.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot }));
  return copy;
}

function interiorGroup(car, levels, model) {
  const parts = levels.map(({ all }, level) => {
    const mesh = selectSlots(all, 'interior');
    if (level === 0) mesh.append(interiorOf(car));
    return { name: `Interior_LOD${level}`, mesh, level, castsShadows: level < 2 };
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
    { name: 'Left_LOD0', mesh: selectSlots(selectSide(near.all, -1), ...slots), level: 0 },
    { name: 'Right_LOD0', mesh: selectSlots(selectSide(near.all, 1), ...slots), level: 0 },
    { name: 'Both_LOD1', mesh: selectSlots(middle.all, ...slots), level: 1 },
    { name: 'Both_LOD2', mesh: selectSlots(far.all, 'lamp', 'strip'), level: 2 },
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

// Returns the template with the driver in its levels of detail. For players' cars, the game adds the driver (CarMaker::SetUpDriver).
function withDriverInLodGroup(template) {
  const [lodGroup, ...otherComponents] = template.components;
  const levels = lodGroup.levels.map((level, i) => (i < 2 ? { ...level, views: [...level.views, `BaseCar/Character/${driverName(i)}`] } : level));
  return { ...template, components: [{ ...lodGroup, levels }, ...otherComponents] };
}

function withWheels(template, car) {
  const wheels = wheelPlaces(car.wheels).map(({ name, position, rotation, scale: size }, i) => ({
    name, position,
    children: [{ rotation, scale: size, name: `Car_Wheel_${i}`, template: `cars/models/wheel_${car.rim}.json` }],
  }));
  return { ...template, children: [...template.children, { name: 'WheelModels', children: wheels }] };
}
