import fs from 'node:fs';
import { Mesh } from '../../lib/mesh.mjs';
import { carFiles } from '../../lib/sources.mjs';
import { add, scale } from '../../lib/vector.mjs';
import { bodyOf } from './body.mjs';
import { driverOf } from './driver.mjs';
import * as effects from './effects.mjs';
import { fittingsOf } from './fittings.mjs';
import { interiorOf } from './interior.mjs';
import * as liveries from './liveries.mjs';
import * as parts from './parts.mjs';
import { settingsOf, soundsOf } from './settings.mjs';
import { showroomOf } from './showroom.mjs';
import { lineOf } from './surface.mjs';
import { smooth } from './smoothing.mjs';
import { finderOf } from './views.mjs';
import { Model, captionSize, carOf, commentary, healthWidth, materialOf, wheelOf, wheelPlaces } from './templates.mjs';
import { weapons } from './weapons.mjs';
import { brakeOf, rimIds, rimOf, stripOf, tireOf } from './wheels.mjs';

// Makes the cars of source/cars/ID-NAME.json, their wheels, and what is mounted on them. Every file in cars/templates,
// cars/textures and cars/data is loaded by its name as the content key. To add a car, copy the source of the one that
// is most like it, give it the next number, and look at it in scenes/showroom_NUMBER.json.
export const sources = ['source/cars', 'cars/materials/paint.json'];

const json = (value) => JSON.stringify(value, null, 1);
const white = [1, 1, 1];

function sorted(polygons, ...slots) {
  const mesh = new Mesh();
  for (const slot of slots) mesh.polygons.push(...polygons.filter((polygon) => polygon.slot === slot));
  return mesh;
}
const renamed = (mesh, slot) => { const copy = new Mesh(); copy.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot })); return copy; };
const middleOf = ({ points }) => scale(points.reduce(add), 1 / points.length);

// A letter Z of three bars that lies on the nose (way 1) or the tail (-1).
function badge(find, y, way, size = 0.05) {
  const corner = ([a, b], above) => {
    const at = [a * size, y + b * size];
    return [at[0] * -way, at[1], find('front', [Math.abs(at[0]) + 0.002, at[1]], way)[2] + above * way];
  };
  const mesh = new Mesh();
  const put = (slot, above, bars) => {
    for (const bar of bars) {
      const points = bar.map((point) => corner(point, above));
      const turn = (points[1][0] - points[0][0]) * (points[2][1] - points[0][1]) - (points[1][1] - points[0][1]) * (points[2][0] - points[0][0]);
      mesh.face(slot, white, ...(turn * way < 0 ? points.reverse() : points));
    }
  };
  // Chrome shows the sky and the street: on a white nose a part of it would be lost without an edge.
  if (way > 0) put('dark', 0.007, [[[-1.25, 0.35], [-1.25, 1.25], [1.3, 1.25], [1, 0.35]], [[0.05, 0.6], [1.3, 0.8], [-0.05, -0.6], [-1.3, -0.8]], [[-1, -0.35], [1.25, -0.35], [1.25, -1.25], [-1.3, -1.25]]]);
  put('chrome', 0.011, [[[-1, 0.6], [-1, 1], [1, 1], [0.7, 0.6]], [[0.35, 0.6], [1, 0.8], [-0.35, -0.6], [-1, -0.8]], [[-0.7, -0.6], [1, -0.6], [1, -1], [-1, -1]]]);
  return mesh;
}

function hulls(car) {
  const ring = (line, y, turns, inset = 0) => {
    const right = turns.map(lineOf(line)).map(([x, , z]) => [Math.max(0, x - inset), y, z]);
    return [...right, ...right.filter(([x]) => x > 0).reverse().map(([x, ...rest]) => [-x, ...rest])].reverse();
  };
  const turns = [0.14, 0.32, 0.68, 0.86];
  const [low, wide, high] = [car.body[0], car.body[2], car.body.at(-2)];
  const height = (line, z) => lineOf(line)(z < 0 ? 0.3 : 0.7)[1];
  const cabin = car.cabin.lines;
  return {
    Collider: new Mesh().loft('hull', white, [ring(low, 0.25, turns), ring(wide, 0.52, turns), ring(high, height(high, 1), turns, 0.02)], { bottom: true }),
    ColliderCabin: new Mesh().loft('hull', white, [ring(cabin[0], height(cabin[0], 1) - 0.05, [0.2, 0.35, 0.65, 0.8]), ring(cabin.at(-1), car.height - 0.04, [0.25, 0.75])].map((points, i, [first]) => (i ? first.map((_, k) => points[Math.min(points.length - 1, Math.floor((k * points.length) / first.length))]) : points)), { bottom: true }),
  };
}

// The car in one piece, with its wheels, for pictures.
export function figureOf(car) {
  const extra = fittingsOf(car, { isNear: true });
  const mesh = new Mesh().append(bodyOf(car), extra.half).withMirror().append(extra.whole);
  mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'clear');
  const wheel = new Mesh().append(tireOf(0), rimOf(car.rim, 0));
  for (const { position, rotation, scale: size } of wheelPlaces(car.wheels)) {
    const way = rotation[1] ? -1 : 1;
    mesh.append(wheel.placed(([x, y, z]) => add([x * way * size[0], y * size[1], z * way * size[2]], position)));
  }
  return mesh;
}

function buildCar(id, car, { write, template, tuning, saver }) {
  const place = liveries.paintPlace(car);
  const glassPlace = ([x, y, z], normal) => (Math.abs(normal[0]) > 0.75 ? [0.5 + z / 2.4, (1.45 - y) / 0.75] : [0.5 + x / 1.5, (1.45 - y) / 0.75]);
  const save = saver(id, (slot) => ({ glass: glassPlace, paint: place, damage: place, invisible: place }[slot]));
  const model = new Model(save);

  const near = bodyOf(car);
  const find = finderOf(near);
  const nose = lineOf(car.body[2])(1)[2];
  const whole = [near, bodyOf(car, 0.5), bodyOf(car, 0.25)].map((half, level) => {
    const extra = fittingsOf(car, { isNear: level === 0 });
    const shell = new Mesh().append(half).withMirror().polygons;
    const fitted = level === 2 ? [] : new Mesh().append(new Mesh().append(extra.half).withMirror(), extra.whole).polygons;
    return { shell, fitted, all: [...shell, ...fitted] };
  });
  const each = (path, name, slots, pick = 'all') => {
    const meshes = whole.map((level) => sorted(level[pick], ...slots)).map((mesh, level) => ({ name: `${name}_LOD${level}`, mesh, level, castsShadows: false })).filter(({ mesh }) => mesh.polygons.length);
    return model.group(path, meshes);
  };

  const hasMetal = [3, 10, 11, 12].includes(id); // these have chrome of their own, others as a part of their lights
  const side = (polygons, way) => polygons.filter((polygon) => middleOf(polygon)[0] * way > 0);
  const light = hasMetal ? ['lamp', 'strip'] : ['lamp', 'strip', 'chrome'];
  const lights = [
    ['Left_LOD0', sorted(side(whole[0].all, -1), ...light), 0], ['Right_LOD0', sorted(side(whole[0].all, 1), ...light), 0],
    ['Both_LOD1', sorted(whole[1].all, ...light), 1], ['Both_LOD2', sorted(whole[2].all, 'lamp', 'strip'), 2],
  ].map(([name, mesh, level]) => ({ name, mesh, level, castsShadows: false }));
  const lamps = near.polygons.filter(({ slot, points }) => slot === 'lamp' && points[0][2] > 0).map(middleOf);
  const shine = lamps.length ? scale(lamps.reduce(add), 1 / lamps.length) : [0.6, 0.6, nose];
  const glow = effects.headLights([shine], nose);
  const [plateY, plateZ] = car.fittings.plate;
  const paint = whole.map(({ shell }) => sorted(shell, 'paint'));
  const single = (path, name, mesh, more = {}) => model.part(path, { name, mesh, castsShadows: false, ...more });

  const body = {
    name: 'BaseCar',
    children: [
      model.group('BaseCar/Body', [
        ...paint.map((mesh, level) => ({ name: `Body_LOD${level}`, mesh, level })),
        ...[0, 1].map((level) => ({ name: `Panels_LOD${level}`, mesh: sorted(whole[level].fitted, 'paint'), level, castsShadows: false })),
      ]),
      each('BaseCar/GlassDark', 'Glass', ['glass']),
      ...(near.polygons.some(({ slot }) => slot === 'clear') ? [each('BaseCar/GlassClear', 'Clear', ['clear'])] : []),
      each('BaseCar/Matte', 'Matte', ['dark']),
      model.group('BaseCar/Interior', whole.map(({ all }, level) => ({
        name: `Interior_LOD${level}`, level, castsShadows: level < 2, mesh: level ? sorted(all, 'interior') : new Mesh().append(sorted(all, 'interior'), interiorOf(car)),
      }))),
      {
        name: 'NumberPlate',
        children: [
          { name: 'NumberPlateText', position: [0.03, plateY, plateZ - 0.012], components: [{ type: 'WorldText', text: 'ZENTO', height: 0.105, width: 0.43, colour: '#1B1D2B', outline: 0, facesCamera: false, hasMarkup: false }] },
          single('BaseCar/NumberPlate', 'Plate_LOD0', sorted(whole[0].all, 'plate'), { level: 0 }),
          single('BaseCar/NumberPlate', 'Plate_LOD1', sorted(whole[0].all, 'plate'), { level: 1 }),
        ],
      },
      model.group('BaseCar/Lights', lights),
      single('BaseCar', 'Zento_Logo', new Mesh().append(badge(find, car.badges[0], 1), badge(find, car.badges[1], -1)), { level: 0 }),
      { name: 'LightGlow', children: [single('BaseCar/LightGlow', 'TailLight_Emission', sorted(whole[0].all, 'tail')), glow.glow] },
      glow.lamps,
      ...(hasMetal ? [each('BaseCar/Metal', 'Metal', ['chrome'])] : []),
      model.group('BaseCar/Character', [0, 1].map((level) => ({ name: `Character_LOD${level}`, mesh: driverOf(car, { isNear: level === 0 }), castsShadows: false }))),
      { ...single('BaseCar', 'Body_Invisible', renamed(paint[0], 'invisible')), active: false },
      { ...single('BaseCar', 'Body_Damage', renamed(paint[0], 'damage').placed((point) => point)), active: false },
      { name: 'AbilityHandler', children: [{ name: 'Mount' }] },
      exhaustOf(car),
    ],
  };
  for (const [name, mesh] of Object.entries(hulls(car))) save(name, mesh);
  write(`cars/shadows/${id}.json`, json({ shader: 'unlit', blend: 'alpha', _DepthBias: 1, doubleSided: true, _BaseMap: `cars/textures/Projector_Shadow_${id}.png` }));
  const made = carOf(id, car, model, body, settingsOf(car, tuning));
  template(`BaseCar_${id}`, made.car);

  // A standing car with wheels for menus and showrooms; there the driver's levels are told here.
  const levels = made.model.components[0].levels;
  [0, 1].forEach((level) => levels[level].views.push(`BaseCar/Character/Character_LOD${level}`));
  write(`cars/models/body_${id}.json`, json(made.model)); // on wheels of its own: the bots'
  template(`CarModel_${id}`, {
    ...made.model, children: [...made.model.children, {
      name: 'WheelModels',
      children: wheelPlaces(car.wheels).map(({ name, position, ...turned }, i) => ({ name, position, children: [{ ...turned, name: `Car_Wheel_${i}`, template: `cars/models/wheel_${car.rim}.json` }] })),
    }],
  });

  buildParts(id, car, find, sorted(whole[0].all, 'tail').polygons, { template, saver, write });
  return { find, nose, model: made.model };
}

// The test drive turns the wheels itself, all in the same way: those on the right are turned round further down.
function buildTestCar({ car, model }, wheel, write) {
  const turned = (group, right) => ({ ...group, ...(right && { rotation: [0, 180, 0] }) });
  const [{ children: groups, ...turning }, brake] = wheel.children;
  const spinning = groups.slice(0, -1); // no strip
  const components = [{ type: 'LodGroup', levels: wheel.components.find(({ type }) => type === 'LodGroup').levels.map(({ height, views }) => ({ height, views: views.slice(0, -1) })) }];
  write('cars/sample/model.json', json({
    ...model, name: 'SampleCar', children: [...model.children, {
      name: 'WheelModels',
      children: wheelPlaces(car.wheels).map(({ name, position }, i) => ({
        name, position,
        children: [{ name: `Car_Wheel_${i}`, components, children: [{ ...turning, children: spinning.map((group) => turned(group, i % 2 === 0)) }, turned(brake, i % 2 === 0)] }],
      })),
    }],
  }));
}

// They spin, and throw sparks off what they scrape along.
function bladesOf({ mesh, places }, view) {
  const made = view('Blade', mesh);
  const blades = places.map((position, i) => ({ ...made, name: `Blade_${i}`, position }));
  const scrapes = [1, -1].map((side) => {
    const own = places.filter(([x]) => x * side > 0);
    const [rear, front] = [own[0][2], own.at(-1)[2]];
    return {
      name: side > 0 ? 'ScrapeRight' : 'ScrapeLeft', position: [own[0][0] + side * 0.1, 0.4, (rear + front) / 2],
      components: [{ type: 'BoxCollider', isTrigger: true, size: [0.35, 0.3, front - rear + 0.4] }, { type: 'ArmourBladesCollision', collisionPoint: 'Point' }],
      children: [{ name: 'Point', position: [side * 0.1, 0, 0] }],
    };
  });
  return { components: [{ type: 'ArmourBlades', bladeType: 'Side', rotationSpeed: 900, bladeTransforms: blades.map(({ name }) => name) }], children: [...blades, ...scrapes] };
}

function buildParts(id, car, find, tailLamps, { template, saver, write }) {
  const save = saver(`parts_${id}`);
  const view = (name, mesh, more = {}) => ({ name, components: [{ type: 'MeshView', mesh: save(name, mesh), materials: Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)])), castsShadows: false, ...more }] });
  const key = `BaseCar_${id}`;

  for (const [kind, variants] of [['Spoilers', parts.spoilers(car, find)], ['RoofRails', parts.roofRails(car, find)], ['SideSkirts', parts.sideSkirts(car, find)]])
    variants.forEach((make, i) => template(`${key}_${kind}_${i + 1}`, { name: `${kind}_${i + 1}`, children: [false, true].map((far, level) => view(`${kind}_${i + 1}_LOD${level}`, make(far), { castsShadows: kind === 'Spoilers' && !far })) }));

  parts.focusLights(car, find).forEach(({ glow, body }, i) => {
    const name = `FocusLights_${i + 1}`;
    const half = (way) => { const mesh = new Mesh(); mesh.polygons = body.polygons.filter((polygon) => middleOf(polygon)[0] * way > 0); return mesh; };
    template(`${key}_${name}`, { name, children: [view(`${name}_Glow`, glow), view(`${name}_Left_LOD0`, half(-1)), view(`${name}_Right_LOD0`, half(1)), view(`${name}_LOD1`, body)] });
  });

  for (const [kind, variants] of [['FrontArmour', parts.frontArmour(car, find)], ['BackArmour', parts.backArmour(car, find)], ['SideArmour', parts.sideArmour(car, find)]])
    variants.forEach((make, i) => {
      const name = `${kind}_${i + 1}`;
      const meshes = [make(true), make(false), make(false)];
      const places = meshes[2].polygons.flatMap(({ points }) => points);
      const [low, high] = [0, 1].map((end) => [0, 1, 2].map((axis) => (end ? Math.max : Math.min)(...places.map((point) => point[axis]))));
      save(`${name}_Collider`, new Mesh().box('hull', white, low, high));
      const blades = name === 'SideArmour_2' ? bladesOf(parts.sideBlades(car), view) : { components: [], children: [] };
      template(`${key}_${name}`, {
        name, components: [...blades.components, { type: 'Lod_Reference', Lod_0: [`${name}_LOD0`], Lod_1: [`${name}_LOD1`], Lod_2: [`${name}_LOD2`] }],
        children: [
          // Side plates lie within the hull of the body.
          { name: 'Collider', ...(kind !== 'SideArmour' && { tag: 'Player', layer: 'Car', components: [{ type: 'MeshCollider', mesh: `cars/meshes/parts_${id}/${name}_Collider.mesh`, isConvex: true, friction: 0.1 }] }) },
          ...meshes.map((mesh, level) => view(`${name}_LOD${level}`, mesh)), ...blades.children,
        ],
      });
    });

  // Strips of light, each with its halo, along both sills and, for those behind, over the tail lamps.
  const ribbon = (line, lengthAt) => {
    const halo = 0.08; // m up and down
    const mesh = new Mesh();
    line.slice(1).forEach((to, i) => {
      const corners = [[line[i], -halo], [line[i], halo], [to, halo], [to, -halo]];
      mesh.polygons.push({ slot: 'led', colour: white, points: corners.map(([[x, y, z], up]) => [x, y + up, z]), uvs: corners.map(([point, up]) => [lengthAt(point) * 3, up > 0 ? 0 : 1]) });
    });
    return mesh;
  };
  const [rear, front] = [car.wheels.rear + 0.45, car.wheels.front - 0.45];
  const high = Math.max(...tailLamps.flatMap(({ points }) => points.map(([, y]) => y))) + 0.05;
  const tail = [0, 0.2, 0.4, 0.6, 0.75].map((x) => add(find('front', [x + 0.001, high], -1), [0, 0, -0.02]));
  const led = new Mesh().append(ribbon([rear, front].map((z) => [car.halfWidth + 0.03, 0.25, z]), ([, , z]) => z), ribbon(tail, ([x]) => x)).withMirror();
  const strip = view('LED', led);
  template(`${key.replace('BaseCar_', 'BaseCar_LED_')}`, { name: 'LED', components: [...strip.components, { type: 'LEDStripsOffseter' }] });

  for (const design of [0, ...liveries.designIds]) write(`cars/textures/${key}_Decals_${design}.png`, liveries.modelLivery(id, design));
  write(`cars/textures/Projector_Shadow_${id}.png`, liveries.footprint(car, { soft: 0.11, grown: 0.03 }));
  write(`cars/textures/Projector_${id}.png`, liveries.footprint(car, { soft: 0.16, grown: 0.1, strength: 0.5 }));
}

function buildWheels({ template, saver, write }) {
  const shared = { tire: [0, 1, 2].map(tireOf), brake: [0, 1, 2].map(brakeOf), strip: [0, 1, 2].map(stripOf) };
  let first;
  for (const id of rimIds) {
    const tree = wheelOf(saver('wheels', undefined, id), {
      Wheel_Tire: shared.tire, Wheel_Rim: [0, 1, 2].map((level) => rimOf(id, level)), Wheel_BrakePad: shared.brake, Wheel_Rim_Strip: shared.strip,
    });
    template(`Car_Wheel_${id}`, tree);
    if (id === 1) first = tree;
    // Without the coloured strip, which only some players choose.
    const [turning, brake] = tree.children;
    const levels = tree.components.find(({ type }) => type === 'LodGroup').levels.map(({ height, views }) => ({ height, views: views.slice(0, -1) }));
    write(`cars/models/wheel_${id}.json`, json({ ...tree, components: [{ type: 'LodGroup', levels }], children: [{ ...turning, children: turning.children.slice(0, -1) }, brake] }));
  }
  // Rings of light on the rims; what fits a group of rims has a key that lists them.
  const save = saver('lights');
  const ring = (inner, outer, x) => {
    const mesh = new Mesh();
    for (let i = 0; i < 24; i += 1) {
      const at = (k, radius) => [x, Math.cos((k / 24) * Math.PI * 2) * radius, Math.sin((k / 24) * Math.PI * 2) * radius];
      mesh.polygons.push({ slot: 'rim-light', colour: white, points: [at(i, inner), at(i, outer), at(i + 1, outer), at(i + 1, inner)].reverse(), uvs: [[i / 6, 1], [i / 6, 0], [(i + 1) / 6, 0], [(i + 1) / 6, 1]].reverse() });
    }
    return mesh;
  };
  ['RimLight', 'Wheel_Neon_26,27', 'Wheel_Neon_31,32,33,57,58,59', 'Wheel_Neon_34,35,36', 'Wheel_Neon_37', 'Wheel_Neon_40', 'Wheel_Neon_41'].forEach((name, i) => {
    const mesh = ring(0.208 - i * 0.006, 0.242, -0.128);
    template(name, { name, components: [{ type: 'MeshView', castsShadows: false, mesh: save(name, mesh), materials: { 'rim-light': materialOf('rim-light') } }] });
  });
  write('cars/textures/Beam.png', liveries.beam());
  for (const id of [1, 2, 3, 4]) write(`cars/textures/RimLight_${id}.png`, liveries.rimLight(id));
  return first;
}

// The kinds of components that the sources of the game register.
function knownComponents() {
  const root = new URL('../../../../', import.meta.url);
  const sources = ['engine', 'game'].flatMap((folder) => fs.readdirSync(new URL(folder, root), { recursive: true }).filter((file) => /(^|\/)[^./][^/]*\.cpp$/.test(file)).map((file) => new URL(`${folder}/${file}`, root)));
  return new Set(sources.flatMap((file) => [...fs.readFileSync(file, 'utf8').matchAll(/RegisterComponent<.*?> *\w+\("(\w+)"\)/g)].map(([, name]) => name)));
}
const componentsIn = ({ components = [], children = [] }) => [...components, ...children.flatMap(componentsIn)];

function buildMounts(cars, { template, saver, write }) {
  const save = saver('mounts');
  const view = (name, mesh, castsShadows = false) => ({ type: 'MeshView', castsShadows, mesh: save(name, mesh), materials: Object.fromEntries(mesh.slots().map((slot) => [slot, materialOf(slot)])) });
  for (const things of Object.values(parts.accessories))
    for (const [name, make] of Object.entries(things)) {
      const made = make();
      if (made instanceof Mesh) template(`Accessory_${name}`, { name, components: [view(name, smooth(made, 50))] });
      else template(`Accessory_${name}`, {
        name, components: [made.animation],
        children: Object.entries(made.pieces).map(([piece, { mesh: shape, ...place }]) => ({ name: piece, ...place, components: [view(`${name}_${piece}`, smooth(shape, 50))] })),
      });
    }

  const last = Math.max(...cars.map(({ id }) => id));
  const byCar = (make) => Array.from({ length: last }, (_, i) => { const car = cars.find(({ id }) => id === i + 1); return car ? make(car) : null; });
  const round = (point) => point.map((value) => Math.round(value * 1000) / 1000);
  const places = ({ car, find, nose }) => {
    const [front, rear] = car.roof;
    const top = (z) => [0, find('top', [0.02, z])[1], z];
    const tail = find('front', [0.02, car.fittings.plate[0] + 0.12], -1)[2];
    return { roof: top((front + rear) / 2), bonnet: top(car.wheels.front - 0.1), boot: top(car.spoiler.boot ?? car.spoiler.z + 0.1), nose: [0, car.lampHeight, find('front', [0.02, car.lampHeight])[2]], tail: [0, 0.3, tail],
      doorRight: [car.halfWidth + 0.1, car.height * 0.6, 0.1], doorLeft: [-car.halfWidth - 0.1, car.height * 0.6, 0.1] };
  };
  const spots = { c1: 'roof', c2: 'bonnet', c3: 'boot', c4: 'nose', c5: 'tail' };
  write('resources/CarAccessoriesTransform.json', json({
    baseCar_AccessoryTransformData: byCar((car) => Object.fromEntries(Object.entries(parts.accessories).map(([category, things]) =>
      [`category${category[1]}`, Object.keys(things).map((name) => ({ key: `Accessory_${name}`, position: round(places(car)[spots[category]]), rotation: [0, 0, 0], scale: 1 }))]))),
  }));

  const accessoriesAt = { roof: 1, boot: 3 }; // a weapon there takes the place of these; on the doors sits none
  const known = knownComponents();
  for (const [id, { category, places: at, tree }] of Object.entries(weapons)) {
    const { levels, weapon, ...made } = tree(saver(`weapon_${id}`));
    const unknown = [weapon, ...componentsIn(made)].find(({ type }) => !known.has(type));
    if (unknown) throw new Error(`weapons.mjs: weapon ${id}: the game has no component "${unknown.type}"`);
    template(`Weapon_${id}`, {
      name: `Weapon_${id}`, ...made,
      components: [{ type: 'Lod_Reference', Lod_0: levels[0], Lod_1: levels[1], Lod_2: levels[2] }, { ...weapon, enabled: false, weaponMaterial: levels.flat() }], // until the race starts
    });
    write(`cars/data/Weapon_${id}_SO.json`, json({
      mainCategory: category,
      basecarList: byCar((car) => ({ weaponryCount: at.map((spot) => ({ subCatergoryType: accessoriesAt[spot] ?? 0, position: round(places(car)[spot]), rotation: [0, 0, 0], scale: 1 })) })),
    }));
  }
}

// The end of the right pipe, or the middle of its pair: nitrous burns there, and on the other side.
function exhaustOf({ fittings, halfLength }) {
  const pipes = fittings.exhausts ?? [];
  const [x, y, , z = -halfLength] = pipes[0] ?? [0.45, 0.34, 0];
  return { name: 'Exhaust', position: [pipes.length ? pipes.reduce((sum, pipe) => sum + pipe[0], 0) / pipes.length : x, y, z] };
}

export async function build(write, read) {
  const tuning = JSON.parse(read('source/cars/tuning.json'));
  const template = (name, tree) => write(`cars/templates/${name}.json`, json(tree));
  const saver = (folder, uvOf = () => undefined, prefix = '') => (name, mesh) => {
    const file = `cars/meshes/${folder}/${prefix && name.includes('Rim_LOD') ? `${prefix}_` : ''}${name}.mesh`;
    const dark = mesh.coloured((colour, { slot }) => (slot === 'dark' ? [colour[0] * 0.105, colour[1] * 0.113, colour[2] * 0.16] : colour));
    // Levels of detail go by size: a wheel counts as nearly as large as its car, so that it doesn't vanish long before it.
    const reach = name.endsWith('Wheel_Tire_LOD0') ? [[0, 0, -1.5], [0, 0, 1.5]] : [];
    // Half a pixel near, and one where the other levels are shown. What is nearly black, or behind dark glass, shows
    // neither shading nor fine shapes.
    const level = Number(name.match(/_LOD(\d)/)?.[1] ?? 0);
    const slot = mesh.slots()[0];
    const isDim = ['dark', 'tire', 'interior'].includes(slot);
    const tolerance = [isDim ? 0.005 : 0.0025, 0.014, 0.03][level];
    const shading = (isDim ? [4, 2, 1] : [12, 10, 6])[level];
    if (slot === 'dark' && !level) dark.polygons.forEach((polygon) => { polygon.normals = undefined; }); // walls join up with their surroundings
    write(file, dark.toFile({ crease: 40, uv: uvOf(slot), reach, tolerance, shading }));
    return file;
  };
  const tools = { write, template, tuning, saver };

  template('CarSounds', soundsOf());
  template('CarSoundsGrowling', soundsOf({ growls: true }));
  const [wide, tall] = captionSize.map((size) => size / 2);
  const plate = new Mesh().picture('plate', [0, 0, 1, 1], [-wide, -tall, 0], [-wide, tall, 0], [wide, tall, 0], [wide, -tall, 0]);
  template('CarCommentary', commentary(saver('shared')('caption', plate)));
  const strip = (slot, left, right, half) => new Mesh().face(slot, white, [left, -half, 0], [left, half, 0], [right, half, 0], [right, -half, 0]);
  saver('shared')('HealthBack', strip('health-back', -healthWidth / 2 - 0.025, healthWidth / 2 + 0.025, 0.075));
  saver('shared')('HealthFill', strip('health', 0, healthWidth, 0.05));
  saver('shared')('shield', new Mesh().turned('shield', white, [[1, 0], [0.7, 0.7], [0, 1], [-0.7, 0.7], [-1, 0]], 12));

  const cars = carFiles().map((file) => ({ id: parseInt(file, 10), car: JSON.parse(read(`source/cars/${file}`)) }));
  saver('shared')('floor', new Mesh().face('floor', white, [-60, 0, -60], [-60, 0, 60], [60, 0, 60], [60, 0, -60]));
  for (const entry of cars) {
    Object.assign(entry, buildCar(entry.id, entry.car, tools));
    const paint = `cars/materials/showroom_${entry.id}.json`;
    write(paint, json({ ...JSON.parse(read('cars/materials/paint.json')), _BaseColor: entry.car.colour }));
    write(`scenes/showroom_${entry.id}.json`, json(showroomOf(entry.id, entry.car, { paint })));
  }
  buildTestCar(cars.find(({ id }) => id === 2), buildWheels(tools), write);
  buildMounts(cars, tools);

  for (const tree of [effects.tyreFire(), effects.blaze(), effects.trails(), effects.underGlow()]) template(tree.name, tree);
  write('resources/WheelShadow/WheelShadow.json', json(effects.wheelShadow()));
  for (const design of [0, ...liveries.designIds]) write(`cars/textures/NT_Decals_${design}.png`, liveries.sharedLivery(design));
  write('cars/textures/winshieldDamage.png', liveries.brokenGlass());
  write('cars/textures/damage.png', liveries.damage());
  write('resources/NumberPlatePremium/NumberPlatePremium.png', liveries.premiumPlate());
  write('cars/textures/plate.png', liveries.plainPlate());
  write('cars/textures/caption.png', liveries.captionPlate());
  write('cars/textures/led.png', liveries.ledStrip());
}
