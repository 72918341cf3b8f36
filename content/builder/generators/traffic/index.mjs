// Makes all vehicles that the game drives:
//   traffic/NAME.json          cars, trucks, buses, motorbikes and police cars
//   traffic/parked_NAME.json   the same cars, trucks and buses, parked
//   bots/bot_NUMBER.json       the cars of the opponents
//   bots/decal_NUMBER.png      liveries of the opponents
//
// Traffic vehicles have bodies of their own, which shapes.mjs makes. There are three meshes of each body, for different
// distances from the camera. Police cars and opponents use the models of the players' cars.
//
// Coordinates are in metres: x right, y up from the ground, z forward from the middle between the axles.
import { createRequire } from 'node:module';
import { checkForHoles } from '../../lib/holes.mjs';
import { Mesh } from '../../lib/mesh.mjs';
import { carFiles } from '../../lib/sources.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { designIds, drawLivery, drawPoliceLivery } from '../cars/pictures/liveries.mjs';
import { wheelMarkers } from '../cars/wheels.mjs';
import { writeBikes } from './bikes.mjs';
import { drivenVehicleTemplate, withFirstMaterial } from './drivers.mjs';
import { defaultWheelRadius, makeFarShellMesh, makePaintedMesh, makeShellMesh, shapes } from './shapes.mjs';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

export const sources = ['cars/materials/paint.json', 'source/cars'];

const glassColour = colour('#1D2648');
const dark = colour('#1B1D2B');
const white = colour('#F4EFE6');
const chrome = colour('#C7CDE0');

const toJson = (value) => JSON.stringify(value);
const meshViewComponents = (mesh, materials) => [{ type: 'MeshView', mesh, materials }];
const flatMaterial = { body: 'materials/flat.json' };
const vehicleMaterials = {
  ...flatMaterial, paint: 'traffic/paint.json', glass: 'traffic/glass.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json',
};

// ---- traffic vehicles ----

// `second` is the colour of the cabin or of the cargo box.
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

// Writes a traffic vehicle and its parked version. `shell` and `farShell` are the unpainted bodies of its shape.
function writeVehicle(name, vehicle, { shell, farShell }, write) {
  const wheels = wheelSettingsOf(vehicle);
  const nearBody = withFirstMaterial('tail', makePaintedMesh(shell, vehicle));
  const farVehicle = joinBodyAndWheels(makePaintedMesh(farShell, vehicle), wheels);
  const nearVehicle = joinBodyAndWheels(nearBody, wheels);
  checkForHoles(`the vehicle ${name}`, nearVehicle, { minPixels: 30 }); // wheel arches may reach into the bed of a pickup
  checkForHoles(`the distant body of the vehicle ${name}`, farVehicle, { minPixels: 500 }); // its wheel arches stand out from the body

  write(`traffic/${name}.mesh`, nearBody.toFile({ crease: 40, tolerance: 0.01, shading: 5 }));
  write(`traffic/${name}_far.mesh`, farVehicle.toFile({ crease: 50 }));
  write(`traffic/${name}_distant.mesh`, makeDistantMesh(vehicle).toFile());
  write(`traffic/${name}_hull.mesh`, makeCollisionMesh(vehicle).toFile());
  write(`traffic/${name}_parked.mesh`, makeCollisionMesh(vehicle, { isParked: true }).toFile());

  const bodies = [
    { name: 'Body', components: meshViewComponents(`traffic/${name}.mesh`, vehicleMaterials) },
    { name: 'Far', components: meshViewComponents(`traffic/${name}_far.mesh`, vehicleMaterials) },
    { name: 'Distant', components: meshViewComponents(`traffic/${name}_distant.mesh`, vehicleMaterials) },
  ];
  write(`traffic/${name}.json`, toJson(drivenTrafficTemplate(name, vehicle, { bodies, wheels, shell })));
  write(`traffic/parked_${name}.json`, toJson(parkedVehicleTemplate(name, vehicle, { bodies, wheels })));
}

function drivenTrafficTemplate(name, { shape }, { bodies, wheels, shell }) {
  const { width, length, mass, lamps } = shapes[shape];
  const centreOf = ({ inner, outer, bottom, top }) => [(inner + outer) / 2, (bottom + top) / 2];
  return drivenVehicleTemplate({
    name: `Traffic_${name}`,
    kind: 'Car',
    mass,
    size: [width, length],
    visibleParts: bodies,
    wheels,
    spinningPart: 'Side/Wheel',
    colliderMesh: `traffic/${name}_hull.mesh`,
    lamps: { head: centreOf(lamps.head), tail: centreOf(lamps.tail), front: averageZOf(shell, 'lamp'), rear: -averageZOf(shell, 'tail') },
    driverFields: { brakeLightMesh: 'Body' },
    moreComponents: [lodGroupComponent(wheels, 'Model/Side/Wheel')],
  });
}

// Returns the average z of all points with this material. For lamps, this is more exact than the ends of the vehicle, which are round.
function averageZOf(mesh, slot) {
  const points = mesh.polygons.filter((polygon) => polygon.slot === slot).flatMap((polygon) => polygon.points);
  return points.reduce((sum, [, , z]) => sum + z, 0) / points.length;
}

function parkedVehicleTemplate(name, { shape }, { bodies, wheels }) {
  const { width, length, height, mass } = shapes[shape];
  const wheelObjects = wheels.map(({ name: wheelName, x, z, radius, model }) => ({ name: wheelName, position: [x, radius, z], children: [model] }));
  return {
    name: `Parked_${name}`,
    tag: 'Static_Vehicles',
    layer: 'RoadBlocks',
    components: [
      { type: 'MeshCollider', mesh: `traffic/${name}_parked.mesh`, isConvex: true },
      lodGroupComponent(wheels, 'Side/Wheel'),
      {
        type: 'HitSoundManager',
        soundPrimary: ['MetalImpacthard1', 'MetalImpacthard2', 'MetalImpacthard3'],
        soundSecondary: ['CarAlarm1', 'CarAlarm2', 'CarAlarm3'],
        aicarType: 'trafficCar',
      },
      {
        type: 'StaticTrafficCar', weight: mass, vehicleWidth: width, vehicleLength: length, vehicleHeight: height,
        wheels: wheels.map((wheel) => wheel.name),
      },
    ],
    children: [...bodies, ...wheelObjects],
  };
}

// Returns the component that chooses one of the three bodies. Only the most detailed one has separate wheels.
const lodGroupComponent = (wheels, pathToWheelMesh) => ({
  type: 'LodGroup',
  levels: [ // `height` is the smallest size at which a level is used, as a share of the screen's height.
    { height: 0.13, views: ['Body', ...wheels.map((wheel) => `${wheel.name}/${pathToWheelMesh}`)] },
    { height: 0.035, views: ['Far'] },
    { height: 0, views: ['Distant'] },
  ],
});

// Returns the four wheels, from front to rear, the right one of each axle first.
function wheelSettingsOf({ shape }) {
  const { width, axles, wheelRadius: radius = defaultWheelRadius } = shapes[shape];
  // `side` is -1 for a wheel on the left, and 1 for a wheel on the right.
  const wheelOn = (axleName, z, side) => ({
    name: `Wheel_${axleName}${side < 0 ? 'Left' : 'Right'}`,
    x: side * (width / 2 - 0.1),
    z,
    radius,
    model: {
      name: 'Side', rotation: [0, side < 0 ? 180 : 0, 0], scale: [1, radius, radius],
      children: [{ name: 'Wheel', components: meshViewComponents('traffic/wheel.mesh', vehicleMaterials) }],
    },
  });
  return [
    wheelOn('Front', axles.front, 1),
    wheelOn('Front', axles.front, -1),
    wheelOn('Rear', axles.rear, 1),
    wheelOn('Rear', axles.rear, -1),
  ];
}

// Returns a wheel with a radius of 1 m, whose outside faces right. Only wheels with 12 sides or more have a detailed rim.
function makeWheelMesh(sides) {
  // Profiles are lists of [distance along the axle, radius].
  const edgeOfTyre = [0.105, 0.7]; // where the tyre ends and the rim begins
  const innerSide = [-0.11, 0]; // visible below trucks
  const tyre = [innerSide, [-0.11, 0.93], [-0.08, 1], [0.08, 1], [0.11, 0.93], edgeOfTyre];
  const simpleRim = [edgeOfTyre, [0.09, 0]];
  const detailedRim = [edgeOfTyre, [0.112, 0.67], [0.07, 0.62], [0.045, 0.34], [0.085, 0.2], [0.08, 0]];

  const mesh = new Mesh().addLatheShape('body', dark, tyre, sides);
  if (sides < 12) return mesh.addLatheShape('body', shade(chrome, 0.5), simpleRim, sides);
  return mesh.addLatheShape('paint', shade(chrome, 0.62), detailedRim, sides).append(makeRimOpeningsMesh());
}

// Returns the dark openings between the spokes of a wheel.
function makeRimOpeningsMesh() {
  const mesh = new Mesh();
  const openingCount = 7;
  for (let i = 0; i < openingCount; i += 1) {
    // Returns a corner of the opening. `fromMiddle` is 0 in the middle of the opening, and 1 in the middle of the next one.
    const pointAt = (fromMiddle, radius) => {
      const angle = ((i + fromMiddle) / openingCount) * Math.PI * 2;
      const alongAxle = 0.052 + (radius - 0.38) * 0.09; // just outside the surface of the rim
      return [alongAxle, Math.cos(angle) * radius, Math.sin(angle) * radius];
    };
    mesh.addFace('body', shade(dark, 0.7), pointAt(-0.32, 0.58), pointAt(0.32, 0.58), pointAt(0.24, 0.39), pointAt(-0.24, 0.39));
  }
  return mesh;
}

// Returns the body and its wheels as one mesh.
function joinBodyAndWheels(body, wheels) {
  const wheel = makeWheelMesh(9);
  const mesh = new Mesh().append(body);
  for (const { x, z, radius } of wheels) {
    const side = Math.sign(x); // The wheels on the left are turned by 180 degrees, so that their outside faces left.
    const placePoint = ([along, up, ahead]) => [x + along * side, radius * (1 + up), z + ahead * radius * side];
    mesh.append(wheel.transformed(placePoint));
  }
  return mesh;
}

// ---- the body for viewing from far away ----

// Returns a vehicle with only as many faces as its outline and colours need. `second` is the colour of the cabin or of the cargo box.
function makeDistantMesh({ shape, paint, second = paint }) {
  const measures = shapes[shape]; // shapes.mjs explains them
  const mesh = new Mesh();
  addDistantBody(mesh, measures, colour(paint));
  addDistantCabin(mesh, measures, colour(second));
  if (measures.panels) addDistantPanels(mesh, measures, colour(second));
  if (measures.cargo) addDistantCargoBox(mesh, measures, colour(second));
  addDistantLamps(mesh, measures);
  return mesh;
}

const levelOutline = ({ halfWidth, rear, front, y }) => [
  [-halfWidth, y, rear], [-halfWidth, y, front], [halfWidth, y, front], [halfWidth, y, rear],
];

// Adds the underside with the wheels, and the painted body up to the windows.
function addDistantBody(mesh, { length, width, belt, wheelRadius = defaultWheelRadius }, paintColour) {
  const halfWidth = width / 2;
  const end = length / 2;
  const sill = wheelRadius * 0.75 + 0.16; // height of the lower edge of the painted body
  const underside = levelOutline({ halfWidth: halfWidth - 0.08, rear: -end + 0.4, front: end - 0.4, y: 0 });
  const sillOutline = levelOutline({ halfWidth: halfWidth - 0.02, rear: -end, front: end, y: sill });
  const beltOutline = levelOutline({ halfWidth: halfWidth - 0.03, rear: -end + 0.03, front: end - 0.06, y: belt });
  mesh.addLoft('body', dark, [underside, sillOutline], { top: false });
  mesh.addLoft('body', paintColour, [sillOutline, beltOutline]);
}

// Adds the windows, and a roof that is thick enough to be visible.
function addDistantCabin(mesh, { width, belt, height, cabin, lean }, roofColour) {
  const halfWidth = width / 2;
  const roofRear = cabin.rear + lean.rear;
  const roofFront = cabin.front - lean.front;
  const beltOutline = levelOutline({ halfWidth: halfWidth - 0.09, rear: cabin.rear, front: cabin.front, y: belt });
  const roofEdge = levelOutline({ halfWidth: halfWidth - 0.26, rear: roofRear, front: roofFront, y: height - 0.15 });
  const roofTop = levelOutline({ halfWidth: halfWidth - 0.32, rear: roofRear + 0.08, front: roofFront - 0.1, y: height });
  mesh.addLoft('body', glassColour, [beltOutline, roofEdge], { top: false });
  mesh.addLoft('body', roofColour, [roofEdge, roofTop]);
}

// Adds the windowless sides of a van, which cover the rear part of its windows.
function addDistantPanels(mesh, { width, belt, height, cabin, sideWindows }, panelColour) {
  const halfWidth = width / 2;
  const bottom = levelOutline({ halfWidth: halfWidth - 0.07, rear: cabin.rear - 0.02, front: sideWindows.rear, y: belt });
  const top = levelOutline({ halfWidth: halfWidth - 0.22, rear: cabin.rear, front: sideWindows.rear, y: height - 0.1 });
  mesh.addLoft('body', panelColour, [bottom, top]);
}

function addDistantCargoBox(mesh, { width, belt, cargo }, boxColour) {
  const halfWidth = width / 2;
  const bottom = levelOutline({ halfWidth: halfWidth - 0.02, rear: cargo.rear, front: cargo.front, y: belt * 0.68 });
  const top = levelOutline({ halfWidth: halfWidth - 0.04, rear: cargo.rear + 0.04, front: cargo.front - 0.04, y: cargo.top });
  mesh.addLoft('body', boxColour, [bottom, top]);
}

// Adds the headlamps and the tail lamps, just in front of the body and behind it.
function addDistantLamps(mesh, { length, width, belt }) {
  const lampY = belt * 0.74;
  const bottom = lampY - 0.09;
  const top = lampY + 0.1;
  const headLampZ = length / 2 + 0.05;
  const tailLampZ = -length / 2 - 0.05;
  const lampX = width / 2 - 0.34;
  for (const x of [-lampX, lampX]) {
    const left = x - 0.2;
    const right = x + 0.2;
    mesh.addFace('lamp', [1, 1, 1], [right, bottom, headLampZ], [right, top, headLampZ], [left, top, headLampZ], [left, bottom, headLampZ]);
    mesh.addFace('tail', [1, 1, 1], [left, bottom, tailLampZ], [left, top, tailLampZ], [right, top, tailLampZ], [right, bottom, tailLampZ]);
  }
}

// ---- the collision shape ----

// Returns the collision shape. That of a parked vehicle reaches the ground, because its wheels don't carry it.
function makeCollisionMesh({ shape }, { isParked = false } = {}) {
  const { length, width, belt, height, cabin, lean, cargo, axles } = shapes[shape];
  const halfWidth = width / 2;
  const end = length / 2;
  const top = {
    rear: cargo ? cargo.rear : cabin.rear + lean.rear,
    front: cabin.front - lean.front,
    y: cargo ? cargo.top : height,
  };
  const outlines = [
    outlineWithCutCorners({ halfWidth: halfWidth - 0.06, rear: -end, front: end, y: 0.28, cut: 0.25 }),
    outlineWithCutCorners({ halfWidth, rear: -end, front: end, y: belt, cut: 0.25 }),
    outlineWithCutCorners({ ...top, halfWidth: halfWidth - 0.25, cut: 0.25 }),
  ];
  const ground = outlineWithCutCorners({ halfWidth: halfWidth - 0.1, rear: axles.rear - 0.3, front: axles.front + 0.3, y: 0, cut: 0.1 });
  return new Mesh().addLoft('hull', white, isParked ? [ground, ...outlines] : outlines, { bottom: true });
}

// Returns a level rectangle whose corners are cut off.
const outlineWithCutCorners = ({ halfWidth: half, rear, front, y, cut }) => [
  [-half + cut, y, rear], [-half, y, rear + cut], [-half, y, front - cut], [-half + cut, y, front],
  [half - cut, y, front], [half, y, front - cut], [half, y, rear + cut], [half - cut, y, rear]];

// ---- vehicles that look like the players' cars ----

// The lamps that get brighter when the driver brakes
const tailLampsOfPlayersCar = {
  brakeLightMesh: 'Car/BaseCar/LightGlow/TailLight_Emission',
  distantBrakeLightMesh: 'Car/BaseCar/Lights/Tail_LOD2',
};

const paintedParts = ['Body_LOD0', 'Body_LOD1', 'Body_LOD2', 'Panels_LOD0', 'Panels_LOD1'];

// Returns the settings of drivenVehicleTemplate() that make a vehicle look like a player's car, painted with `material`.
function settingsOfPlayersCar(id, car, material) {
  const wheelPositions = wheelMarkers(car.wheels);
  const fromFrontToRear = [3, 2, 1, 0]; // the left wheel of each axle first
  const materialOfPart = (part) => [`BaseCar/Body/${part}/MeshView.materials`, { paint: material }];
  return {
    size: [car.halfWidth * 2, car.halfLength * 2],
    colliderMesh: `cars/meshes/${id}/Collider.mesh`,
    spinningPart: 'Side/RotatingObjects',
    wheels: fromFrontToRear.map((index) => {
      const { name, position: [x, radius, z], scale } = wheelPositions[index];
      const model = { template: `cars/models/wheel_${car.rim}.json`, name: 'Side', rotation: [0, x > 0 ? 180 : 0, 0], scale };
      return { name, x, z, radius, model };
    }),
    visibleParts: [{
      template: `cars/models/body_${id}.json`,
      name: 'Car',
      set: {
        ...Object.fromEntries(paintedParts.map(materialOfPart)),
        'BaseCar/LightGlow/HeadLight_Emission.active': false,
        'BaseCar/Lamps.active': false,
      },
    }],
  };
}

// ---- police cars ----

// The fields of each car:
//   car        number of the player's car that they look like
//   mass       kilograms; low, so that they can also reverse up a hill
//   headLamp   position of the right headlamp on this car
const policeCars = {
  city_20: { car: 3, mass: 900, headLamp: [0.71, 0.68, 2.22] },
  city_21: { car: 2, mass: 1000, headLamp: [0.64, 0.6, 1.92] },
  city_22: { car: 4, mass: 1000, headLamp: [0.69, 0.5, 1.83] },
};

function writePoliceCar(name, { car: id, mass, headLamp: [lampX, lampY, lampZ] }, cars, write) {
  const car = cars[id];
  const tailLampZ = car.halfLength - 0.25; // the rear is round, so the lamps are a little ahead of its end
  const carSettings = settingsOfPlayersCar(id, car, 'traffic/police.json');
  const siren = {
    name: 'Siren', position: [0, car.height, (car.roof[0] + car.roof[1]) / 2],
    components: [...meshViewComponents('traffic/siren.mesh', { ...flatMaterial, siren: 'traffic/siren.json' }), { type: 'SirenOffset' }],
  };
  write(`traffic/${name}.json`, toJson(drivenVehicleTemplate({
    ...carSettings,
    name: `Traffic_${name}`,
    kind: 'Police_Car',
    mass,
    visibleParts: [...carSettings.visibleParts, siren],
    lamps: { head: [lampX, lampY], tail: tailLampPositionOf(car), front: lampZ, rear: tailLampZ },
    wheelGrip: 2,
    chaseTorque: 2400,
    driverFields: { motorTorque: 700, brake: 1500, friction: 4000, maxTurnSpeed: 34, ...tailLampsOfPlayersCar },
    moreComponents: [{ type: 'PoliceCar', vehicleStats: '.', layerToScan: ['Car', 'Bots'] }],
  })));
}

// Returns the position of the right tail lamp on a player's car: [distance from the middle, height].
function tailLampPositionOf({ cuts }) {
  const rearInlays = cuts.filter(({ rear }) => rear).flatMap(({ inlays = [] }) => inlays);
  const tailLamps = rearInlays.filter(({ slot }) => slot === 'tail');
  const outline = tailLamps.flatMap(({ line, points }) => line ?? points); // [distance from the middle, height]
  const distances = outline.map(([x]) => x);
  const heights = outline.map(([, y]) => y);
  return [Math.max(...distances) - 0.15, (Math.min(...heights) + Math.max(...heights)) / 2];
}

// The siren's picture has four fields: red on, blue off, red off, blue on. The game shifts it by half its width to make
// the red and the blue lamp flash in turn.
const sirenFields = ['#FF3B50', '#102A66', '#5A0E1C', '#4D9BFF'];
const sirenPictureX = { red: 0.125, blue: 0.375 }; // middle of the field, as a share of the width

function drawSirenPicture() {
  const fields = sirenFields.map((tint, i) => `<rect x="${i * 8}" width="8" height="8" fill="${tint}"/>`);
  return new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="32" height="8">${fields.join('')}</svg>`).render().asPng();
}

// Returns a low bar for the roof, with a red lamp on the left and a blue lamp on the right.
function makeSirenBarMesh() {
  const base = makeSirenPartMesh('body', dark, [
    { y: -0.05, halfWidth: 0.56, halfDepth: 0.14 },
    { y: 0.03, halfWidth: 0.56, halfDepth: 0.14 },
  ]);
  const middle = makeSirenPartMesh('body', chrome, [
    { y: 0.03, halfWidth: 0.13, halfDepth: 0.12 },
    { y: 0.11, halfWidth: 0.12, halfDepth: 0.09 },
  ]);
  const redLamp = makeSirenLampMesh(sirenPictureX.red).moved([-0.35, 0, 0]);
  const blueLamp = makeSirenLampMesh(sirenPictureX.blue).moved([0.35, 0, 0]);
  return new Mesh().append(base, middle, redLamp, blueLamp);
}

// Returns a block. `layers` are its horizontal cross-sections, from the lowest to the highest.
function makeSirenPartMesh(slot, partColour, layers) {
  const outlines = layers.map(({ y, halfWidth, halfDepth }) => levelOutline({ y, halfWidth, rear: -halfDepth, front: halfDepth }));
  return new Mesh().addLoft(slot, partColour, outlines);
}

// Returns a lamp. All of it has the colour at `pictureX` in the siren's picture.
function makeSirenLampMesh(pictureX) {
  const lamp = makeSirenPartMesh('siren', white, [
    { y: 0.03, halfWidth: 0.2, halfDepth: 0.13 },
    { y: 0.1, halfWidth: 0.2, halfDepth: 0.12 },
    { y: 0.13, halfWidth: 0.17, halfDepth: 0.08 },
  ]);
  for (const polygon of lamp.polygons) polygon.uvs = polygon.points.map(() => [pictureX, 0.5]);
  return lamp;
}

// Returns the arrow above the player's car that points to a police car chasing it.
function makePoliceArrowMesh() {
  const [left, tip, right, notch] = [[-0.34, 0, 0], [0, 0, 0.5], [0.34, 0, 0], [0, 0, 0.14]];
  return new Mesh().addFace('arrow', white, left, tip, notch).addFace('arrow', white, tip, right, notch);
}

// ---- opponents ----

// The cars of the opponents. SpawnVehicles chooses some of them for each level: 1, 2 and 4 in the first levels, then 3 and 9,
// 10 to 12, 5 and 8, 6 and 7, and finally also 13. Later groups are faster on straights, because players upgrade their cars.
// AiPace defines how well the opponents drive.
//   car          number of the player's car that the opponent drives
//   maxSpeed     km/h
//   accelPower   N·m; the torque of each front wheel rises to ten times this value
const opponents = [
  { car: 1, paint: '#F0384B', maxSpeed: 131, accelPower: 140 },
  { car: 2, paint: '#1CC8B7', maxSpeed: 132, accelPower: 150 },
  { car: 2, paint: '#FFC93C', maxSpeed: 134, accelPower: 160 },
  { car: 3, paint: '#7A5BE0', maxSpeed: 133, accelPower: 160 },
  { car: 3, paint: '#3F6FD9', maxSpeed: 140, accelPower: 190 },
  { car: 4, paint: '#8ED14B', maxSpeed: 145, accelPower: 200 },
  { car: 4, paint: '#F4EFE6', maxSpeed: 147, accelPower: 205 },
  { car: 3, paint: '#E9408A', maxSpeed: 142, accelPower: 195 },
  { car: 2, paint: '#FF8A3D', maxSpeed: 136, accelPower: 165 },
  { car: 1, paint: '#5C8FA8', maxSpeed: 132, accelPower: 140 },
  { car: 2, paint: '#D9502E', maxSpeed: 137, accelPower: 175 },
  { car: 3, paint: '#3E9C7A', maxSpeed: 139, accelPower: 185 },
  { car: 4, paint: '#1E2F7A', maxSpeed: 150, accelPower: 215 },
];

function writeOpponent(number, { car: id, paint, maxSpeed, accelPower }, { basePaint, cars, write }) {
  const car = cars[id];
  const material = `bots/paint_${number}.json`;
  const carSettings = settingsOfPlayersCar(id, car, material);
  const wheelShadows = carSettings.wheels.map(({ name, x, z, radius }) => ({
    template: 'resources/WheelShadow/WheelShadow.json', name: `${name}_Shadow`, position: [x, radius, z],
  }));
  write(material, toJson({ ...basePaint, _BaseColor: paint }));
  write(`bots/bot_${number}.json`, toJson(drivenVehicleTemplate({
    ...carSettings,
    name: `Bot_${number}`,
    kind: 'Bot',
    mass: car.mass ?? 1500,
    visibleParts: [...carSettings.visibleParts, ...wheelShadows],
    wheelGrip: 1.8,
    driverFields: {
      maxSpeed,
      accelPower,
      materialHandler: '.',
      ...tailLampsOfPlayersCar,
      numberPlateText: 'Car/BaseCar/NumberPlate/NumberPlateText',
      nightLights: 'Car/BaseCar/Lamps',
      headLightEmission: 'Car/BaseCar/LightGlow/HeadLight_Emission',
      wheelShadow: wheelShadows.map(({ name }) => name),
    },
    moreComponents: [{
      type: 'AiBotMaterialHandler', lodMeshes: paintedParts.map((part) => `Car/BaseCar/Body/${part}`), decalMaterial: 'bots/livery.json',
    }],
  })));
}

// Writes the liveries of the opponents. Each design is used several times with other colours.
function writeLiveries(write) {
  const liveryCount = 31;
  for (let i = 0; i < liveryCount; i += 1) {
    const design = (i % designIds.length) + 1;
    const timesUsedBefore = Math.floor(i / designIds.length);
    const colourChoice = i + timesUsedBefore * 3;
    write(`bots/decal_${i}.png`, drawLivery(design, colourChoice));
  }
}

// ---- writing the files ----

export default async function writeTraffic(write, read) {
  write('traffic/siren.png', drawSirenPicture());
  write('traffic/siren.json', toJson({ shader: 'unlit', _BaseMap: 'traffic/siren.png' }));
  write('traffic/paint.json', toJson({ shader: 'paint', _BaseColor: '#FFFFFF', _Smoothness: 0.8, _Metallic: 0.1 }));
  write('traffic/glass.json', toJson({ shader: 'paint', _BaseColor: '#FFFFFF', _Smoothness: 1, _Metallic: 0.5 }));
  write('traffic/wheel.mesh', makeWheelMesh(18).toFile({ crease: 40 }));

  const shellsOfShape = {}; // vehicles of the same shape share them
  for (const shape of Object.keys(shapes)) shellsOfShape[shape] = { shell: makeShellMesh(shape), farShell: makeFarShellMesh(shape) };
  for (const [name, vehicle] of Object.entries(vehicles)) writeVehicle(name, vehicle, shellsOfShape[vehicle.shape], write);
  writeBikes(write);

  const basePaint = JSON.parse(read('cars/materials/paint.json'));
  const cars = {}; // the players' cars by their numbers, with which their file names begin
  for (const file of carFiles()) cars[parseInt(file, 10)] = JSON.parse(read(`source/cars/${file}`));
  write('resources/PoliceIndicator/arrow.mesh', makePoliceArrowMesh().toFile());
  write('traffic/police.png', drawPoliceLivery());
  write('traffic/police.json', toJson({ ...basePaint, _BaseColor: '#FFFFFF', _BaseMap: 'traffic/police.png' }));
  write('traffic/siren.mesh', withFirstMaterial('siren', makeSirenBarMesh()).toFile());
  for (const [name, policeCar] of Object.entries(policeCars)) writePoliceCar(name, policeCar, cars, write);

  write('bots/livery.json', toJson({ ...basePaint, _BaseColor: '#FFFFFF' }));
  opponents.forEach((opponent, i) => writeOpponent(i + 1, opponent, { basePaint, cars, write }));
  writeLiveries(write);
}
