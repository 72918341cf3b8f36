// Makes the files of one car without its wheels: meshes, templates and the material of its shadow.
import { checkForHoles } from '../../lib/holes.mjs';
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';
import { badgeMesh } from './badge.mjs';
import { rightBodyHalf } from './body.mjs';
import { makeFeatureLine } from './body/surface.mjs';
import { makeSurfaceFinder } from './body/views.mjs';
import { driverMesh } from './driver.mjs';
import { fittingMeshes } from './fittings.mjs';
import { bodyHullMesh, cabinHullMesh } from './hulls.mjs';
import { interiorMesh } from './interior.mjs';
import { lod } from './lod.mjs';
import { makeLiveryMapping } from './pictures/liveries.mjs';
import { centreOf, polygonsOnSide, meshOfSlots } from './selection.mjs';
import { raceCarTemplate, standingCarTemplate } from './templates/car.mjs';
import { headLightObjects } from './templates/effects.mjs';
import { ModelBuilder } from './templates/modelBuilder.mjs';
import { carSettingsComponent } from './templates/settings.mjs';
import { wheelMarkers } from './wheels.mjs';

// The cars with separate metal parts. On all others, chrome belongs to the lights. HasMetalParts() in CarPaint.cpp has the same list.
const carsWithMetalParts = [3, 10, 11, 12];

// Writes the files of a car. `id` is its number, and `car` the content of its JSON file. Returns what the other generators need:
//   surfaceAt   finds points on the body, see makeSurfaceFinder()
//   tailLamps   polygons of the tail lamps
//   model       template of the simple model of the car, without its wheels
export function writeCar(id, car, tuning, output) {
  const rightHalves = [1, 0.5, 0.25].map((detail) => rightBodyHalf(car, detail)); // from nearby to far away
  const [nearHalf] = rightHalves;
  const surfaceAt = makeSurfaceFinder(nearHalf);
  const levels = rightHalves.map((half, lodLevel) => polygonsAtLevel(car, half, lodLevel));

  const opaqueParts = levels[lod.near].all.filter(({ slot }) => slot !== 'clear');
  checkForHoles(`the car ${id}`, { polygons: opaqueParts }, { minPixels: 20 }); // the wheels will hide small holes

  const saveMesh = output.meshSaver(id, uvFunctionsOf(car));
  const builder = new ModelBuilder(saveMesh);
  const body = bodyObject(id, car, { levels, builder, surfaceAt, headLamp: headLampCentre(car, nearHalf) });
  const lodGroup = builder.lodGroup(); // lists the parts of the body, so it comes after them
  saveMesh('Collider', bodyHullMesh(car));
  saveMesh('ColliderCabin', cabinHullMesh(car));
  writeShadowMaterial(id, output);

  // The car of a player, in races and in menus
  const settings = carSettingsComponent(car, tuning);
  output.writeTemplate(`BaseCar_${id}`, raceCarTemplate(id, car, { body, lodGroup, settings }));

  // A simple model of the car, for opponents, police cars and the developers' scenes
  const withoutWheels = standingCarTemplate(id, car, { body, lodGroup: withDriver(lodGroup) });
  output.writeJson(`cars/models/body_${id}.json`, withoutWheels); // traffic/index.mjs adds wheels to it
  output.writeTemplate(`CarModel_${id}`, withWheels(withoutWheels, car));

  const tailLamps = meshOfSlots(levels[0].all, 'tail').polygons;
  return { surfaceAt, tailLamps, model: withoutWheels };
}

function writeShadowMaterial(id, output) {
  output.writeJson(`cars/shadows/${id}.json`, {
    shader: 'unlit', blend: 'alpha', _DepthBias: 1, doubleSided: true, _BaseMap: `cars/textures/Projector_Shadow_${id}.png`,
  });
}

// Returns the polygons of a car at a level of detail: its body (`shell`), what is fixed to the body (`fittings`), and both (`all`).
function polygonsAtLevel(car, rightHalf, lodLevel) {
  const shell = new Mesh().append(rightHalf).addMirrorImage().polygons;
  const fittings = lodLevel === lod.far ? [] : fittingPolygons(car, rightHalf, lodLevel === lod.near);
  return { shell, fittings, all: [...shell, ...fittings] };
}

function fittingPolygons(car, rightBody, isNear) {
  const { half, whole } = fittingMeshes(car, { isNear, rightBody });
  return half.addMirrorImage().append(whole).polygons;
}

// Returns a function for each slot that shows a picture. The function converts a point of the car to a position on the picture.
function uvFunctionsOf(car) {
  const liveryUv = makeLiveryMapping(car);
  const glassUv = ([x, y, z], normal) => {
    const isSideWindow = Math.abs(normal[0]) > 0.75;
    const fromMiddle = isSideWindow ? z / 2.4 : x / 1.5; // the picture covers 2.4 metres of the sides, and 1.5 metres of the front
    const fromTop = (1.45 - y) / 0.75;
    return [0.5 + fromMiddle, fromTop];
  };
  return { glass: glassUv, paint: liveryUv, damage: liveryUv, invisible: liveryUv };
}

// Returns the position of the right headlamp: the average of all lamps on the right of the nose.
function headLampCentre(car, rightHalf) {
  const lampCentres = meshOfSlots(rightHalf.polygons, 'lamp').polygons.map(centreOf);
  const headLampCentres = lampCentres.filter(([, , z]) => z > 0);
  if (!headLampCentres.length) return [0.6, 0.6, noseZOf(car)];
  return scale(headLampCentres.reduce(add), 1 / headLampCentres.length);
}

// Returns z of the car's front end.
function noseZOf({ body: [, , lineAroundMiddle] }) {
  const pointAt = makeFeatureLine(lineAroundMiddle);
  const [, , z] = pointAt(1);
  return z;
}

// ---- the object tree of the body ----

// Returns the object with all visible parts of the body. The game finds these parts by their names.
function bodyObject(id, car, { levels, builder, surfaceAt, headLamp }) {
  const [near] = levels;
  const hasMetal = carsWithMetalParts.includes(id);
  const hasClearGlass = near.all.some(({ slot }) => slot === 'clear');
  const { glow, lamps } = headLightObjects(headLamp, noseZOf(car));
  const tailLamps = meshOfSlots(near.all, 'tail');
  const tailGlow = builder.makePart('BaseCar/LightGlow', { name: 'TailLight_Emission', mesh: tailLamps, castsShadows: false });
  return {
    name: 'BaseCar',
    children: [
      paintGroup(builder, levels),
      slotGroup(builder, levels, { group: 'GlassDark', part: 'Glass', slot: 'glass' }),
      ...(hasClearGlass ? [slotGroup(builder, levels, { group: 'GlassClear', part: 'Clear', slot: 'clear' })] : []),
      slotGroup(builder, levels, { group: 'Matte', part: 'Matte', slot: 'dark', castsShadows: true }),
      interiorGroup(builder, levels, car),
      numberPlateObject(builder, near, car),
      lightGroup(builder, levels, { hasMetal }),
      badgesObject(builder, surfaceAt, car),
      { name: 'LightGlow', children: [tailGlow, glow] },
      lamps,
      ...(hasMetal ? [slotGroup(builder, levels, { group: 'Metal', part: 'Metal', slot: 'chrome' })] : []),
      driverGroup(builder, car),
      hiddenLayerObject(builder, near, { name: 'Body_Invisible', slot: 'invisible' }),
      hiddenLayerObject(builder, near, { name: 'Body_Damage', slot: 'damage' }),
      { name: 'AbilityHandler', children: [{ name: 'Mount' }] },
      exhaustObject(car),
    ],
  };
}

// Returns the painted parts: the body itself, and what is fixed to it. The latter can't be seen from far away.
function paintGroup(builder, levels) {
  const bodyParts = levels.map(({ shell }, lodLevel) => {
    const mesh = meshOfSlots(shell, 'paint');
    return { name: `Body_LOD${lodLevel}`, mesh, lodLevel };
  });
  const [near, middle] = levels;
  const panels = [near, middle].map(({ fittings }, lodLevel) => {
    const mesh = meshOfSlots(fittings, 'paint');
    return { name: `Panels_LOD${lodLevel}`, mesh, lodLevel, castsShadows: false };
  });
  return builder.makeGroup('BaseCar/Body', [...bodyParts, ...panels]);
}

// Returns a group with the polygons of one slot: an object for each level of detail, unless there is nothing to see.
function slotGroup(builder, levels, { group, part, slot, castsShadows = false }) {
  const parts = levels.map(({ all }, lodLevel) => {
    const mesh = meshOfSlots(all, slot);
    return { name: `${part}_LOD${lodLevel}`, mesh, lodLevel, castsShadows };
  });
  const visibleParts = parts.filter(({ mesh }) => mesh.polygons.length);
  return builder.makeGroup(`BaseCar/${group}`, visibleParts);
}

function interiorGroup(builder, levels, car) {
  const parts = levels.map(({ all }, lodLevel) => {
    const mesh = meshOfSlots(all, 'interior');
    if (lodLevel === lod.near) mesh.append(interiorMesh(car));
    return { name: `Interior_LOD${lodLevel}`, mesh, lodLevel };
  });
  return builder.makeGroup('BaseCar/Interior', parts);
}

function numberPlateObject(builder, near, { fittings: { plate: [y, z] } }) {
  const text = {
    type: 'WorldText', text: 'ZENTO', height: 0.092, width: 0.4, colour: '#1B1D2B', outline: 0, facesCamera: false, hasMarkup: false,
    isOnOpaqueSurface: true,
  };
  const mesh = meshOfSlots(near.all, 'plate');
  const plates = Object.values(lod).map((lodLevel) => ({ name: `Plate_LOD${lodLevel}`, mesh, lodLevel, castsShadows: false }));
  const { name, children } = builder.makeGroup('BaseCar/NumberPlate', plates);
  return { name, children: [{ name: 'NumberPlateText', position: [0.022, y + 0.005, z - 0.008], components: [text] }, ...children] };
}

// Returns the lamps. For a car nearby, those on the left and on the right are separate objects.
function lightGroup(builder, [near, middle, far], { hasMetal }) {
  const slots = hasMetal ? ['lamp', 'strip'] : ['lamp', 'strip', 'chrome'];
  const parts = [
    { name: 'Left_LOD0', mesh: meshOfSlots(polygonsOnSide(near.all, -1), ...slots), lodLevel: lod.near },
    { name: 'Right_LOD0', mesh: meshOfSlots(polygonsOnSide(near.all, 1), ...slots), lodLevel: lod.near },
    { name: 'Both_LOD1', mesh: meshOfSlots(middle.all, ...slots), lodLevel: lod.middle },
    { name: 'Both_LOD2', mesh: meshOfSlots(far.all, 'lamp', 'strip'), lodLevel: lod.far },
    { name: 'Tail_LOD2', mesh: meshOfSlots(far.all, 'tail'), lodLevel: lod.far }, // from far away, TailLight_Emission is too thin to be seen
  ];
  // Distant lamps cast shadows. Otherwise, the sun would shine through them, and make bright spots in the shadow of the car.
  return builder.makeGroup('BaseCar/Lights', parts.map((part) => ({ ...part, castsShadows: part.lodLevel !== lod.near })));
}

// Returns the badges on the nose and on the tail, as one object.
function badgesObject(builder, surfaceAt, { badges: [noseHeight, tailHeight] }) {
  const mesh = badgeMesh(surfaceAt, noseHeight, 1).append(badgeMesh(surfaceAt, tailHeight, -1));
  return builder.makePart('BaseCar', { name: 'Zento_Logo', mesh, lodLevel: [lod.near, lod.middle], castsShadows: false });
}

const driverObjectName = (lodLevel) => `Character_LOD${lodLevel}`;

function driverGroup(builder, car) {
  const parts = [lod.near, lod.middle].map((lodLevel) => {
    const mesh = driverMesh(car, { isNear: lodLevel === lod.near });
    return { name: driverObjectName(lodLevel), mesh, castsShadows: false };
  });
  return builder.makeGroup('BaseCar/Character', parts);
}

// Returns another layer over the paint. The game shows it while the car is invisible or damaged.
function hiddenLayerObject(builder, near, { name, slot }) {
  const mesh = new Mesh();
  mesh.polygons = meshOfSlots(near.shell, 'paint').polygons.map((polygon) => ({ ...polygon, slot }));
  return { ...builder.makePart('BaseCar', { name, mesh, castsShadows: false }), active: false };
}

// Returns the object that marks where the nitrous flames on the right come out: at the end of the exhaust, or between several.
function exhaustObject({ fittings: { exhausts = [] }, halfLength }) {
  if (!exhausts.length) return { name: 'Exhaust', position: [0.45, 0.34, -halfLength] };

  const [, y, , z = -halfLength] = exhausts[0];
  const sumOfX = exhausts.reduce((sum, [exhaustX]) => sum + exhaustX, 0);
  const x = sumOfX / exhausts.length;
  return { name: 'Exhaust', position: [x, y, z] };
}

// ---- the simple model ----

// Returns the levels of detail with the driver. For the cars of players, the game adds the driver itself (CarMaker::SetUpDriver).
function withDriver(lodGroup) {
  const levels = lodGroup.levels.map((level, lodLevel) => {
    if (lodLevel === lod.far) return level; // there is no driver at this level
    const driverPath = `BaseCar/Character/${driverObjectName(lodLevel)}`;
    return { ...level, views: [...level.views, driverPath] };
  });
  return { ...lodGroup, levels };
}

function withWheels(template, car) {
  const wheels = wheelMarkers(car.wheels).map(({ name, position, rotation, scale: size }, i) => ({
    name, position,
    children: [{ rotation, scale: size, name: `Car_Wheel_${i}`, template: `cars/models/wheel_${car.rim}.json` }],
  }));
  return { ...template, children: [...template.children, { name: 'WheelModels', children: wheels }] };
}
