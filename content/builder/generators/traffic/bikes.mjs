// Makes the motorbikes and scooters of the traffic, with their riders: traffic/NAME.json.
//
// A bike is built from the bottom up: a few solid blocks for engine, fairing and seat, then bars for fork, handlebar and
// mirrors, then lamps and number plate. Its wheels are separate, so that they can turn.
//
// Coordinates are in metres: x right, y up from the ground, z forward from the middle between the axles.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { personTemplate, writePersonMeshes } from '../people/index.mjs';
import { clip, pose } from '../people/skeleton.mjs';
import { drivenVehicle, withFirstMaterial } from './drivers.mjs';

const dark = colour('#1B1D2B');
const metal = colour('#9AA0B8');
const chrome = colour('#D5D9E8');
const seatColour = colour('#2B2630');
const plateColour = colour('#F4EFE6');
const white = [1, 1, 1];
const mass = 140; // kg, including the rider

// `hand`, `foot` and `hips` are positions of the rider; hand and foot are those on the right. `lean` is in degrees.
const shapes = {
  sport: { axles: { rear: -0.68, front: 0.72 }, wheelRadius: 0.32, hand: [0.3, 0.93, 0.38], foot: [0.17, 0.42, -0.22], hips: [0, 0.9, -0.2], lean: 34 },
  scooter: { axles: { rear: -0.6, front: 0.66 }, wheelRadius: 0.25, hand: [0.32, 1.0, 0.36], foot: [0.13, 0.36, 0.22], hips: [0, 0.84, -0.22], lean: 6 },
};

// Returns a solid block. `layers` are its horizontal cross-sections, from the lowest to the highest. `half` is half the width
// of a layer at its rear. `frontShare` is the width of the front as a share of that at the rear.
function block(blockColour, layers, frontShare = 1) {
  const rings = layers.map(({ y, half, rear, front }) => {
    const halfFront = half * frontShare;
    return [[-half, y, rear], [-halfFront, y, front], [halfFront, y, front], [half, y, rear]];
  });
  return new Mesh().addLoft('body', blockColour, rings, { bottom: true });
}

function sportBike({ paint, second }) {
  const paintColour = colour(paint);
  const secondColour = colour(second);
  const bike = new Mesh().append(
    // engine
    block(metal, [
      { y: 0.26, half: 0.12, rear: -0.26, front: 0.3 },
      { y: 0.36, half: 0.17, rear: -0.3, front: 0.36 },
      { y: 0.56, half: 0.15, rear: -0.28, front: 0.34 },
    ], 0.9),
    // fairing
    block(paintColour, [
      { y: 0.34, half: 0.15, rear: -0.12, front: 0.38 },
      { y: 0.56, half: 0.19, rear: -0.16, front: 0.52 },
      { y: 0.72, half: 0.17, rear: -0.1, front: 0.56 },
    ], 0.9),
    // tank
    block(paintColour, [
      { y: 0.68, half: 0.14, rear: -0.08, front: 0.4 },
      { y: 0.8, half: 0.16, rear: -0.04, front: 0.4 },
      { y: 0.9, half: 0.1, rear: 0.04, front: 0.32 },
    ], 0.9),
    // nose
    block(secondColour, [
      { y: 0.74, half: 0.15, rear: 0.36, front: 0.78 },
      { y: 0.84, half: 0.17, rear: 0.36, front: 0.84 },
      { y: 0.98, half: 0.13, rear: 0.38, front: 0.7 },
    ], 0.9));

  // The windshield leans back from the nose. Its two faces have different colours.
  const [lowerRight, upperRight, upperLeft, lowerLeft] = [[0.1, 0.985, 0.66], [0.085, 1.14, 0.44], [-0.085, 1.14, 0.44], [-0.1, 0.985, 0.66]];
  bike.addFace('glass', shade(colour('#6FB7E8'), 0.9), lowerRight, upperRight, upperLeft, lowerLeft);
  bike.addFace('glass', shade(colour('#6FB7E8'), 0.7), lowerLeft, upperLeft, upperRight, lowerRight);

  bike.append(
    // seat
    block(seatColour, [
      { y: 0.72, half: 0.12, rear: -0.5, front: -0.06 },
      { y: 0.8, half: 0.14, rear: -0.5, front: -0.04 },
      { y: 0.83, half: 0.11, rear: -0.46, front: -0.06 },
    ], 0.9),
    // tail
    block(paintColour, [
      { y: 0.74, half: 0.08, rear: -0.86, front: -0.42 },
      { y: 0.84, half: 0.11, rear: -0.9, front: -0.4 },
      { y: 0.93, half: 0.07, rear: -0.88, front: -0.5 },
    ], 0.9));

  for (const side of [-1, 1]) {
    bike.addBeam('body', chrome, [side * 0.1, 0.32, 0.73], [side * 0.1, 0.92, 0.5], 0.05); // fork
    bike.addBeam('body', metal, [side * 0.12, 0.32, -0.7], [side * 0.12, 0.42, -0.15], 0.06); // rear swing arm
    bike.addBeam('body', dark, [side * 0.08, 0.94, 0.46], [side * 0.36, 0.91, 0.36], 0.035); // handlebar
    bike.addBeam('body', dark, [side * 0.1, 0.4, -0.22], [side * 0.24, 0.4, -0.22], 0.03); // footrest
    bike.addBeam('body', dark, [side * 0.16, 0.98, 0.6], [side * 0.32, 1.08, 0.56], 0.02); // mirror arm
    bike.addBox('body', dark, [side * 0.32 - 0.05, 1.05, 0.54], [side * 0.32 + 0.05, 1.12, 0.57]); // mirror
    bike.addBox('lamp', white, [side * 0.075 - 0.05, 0.8, 0.8], [side * 0.075 + 0.05, 0.87, 0.85]);
  }
  bike.addBeam('body', chrome, [0.17, 0.34, -0.2], [0.2, 0.52, -0.84], 0.11); // exhaust
  bike.addBeam('body', dark, [0.2, 0.515, -0.82], [0.2, 0.525, -0.86], 0.08); // its opening
  bike.addBox('tail', white, [-0.08, 0.83, -0.93], [0.08, 0.9, -0.88]);
  bike.addBox('body', plateColour, [-0.09, 0.62, -0.9], [0.09, 0.74, -0.88]);
  bike.addBeam('body', dark, [0, 0.76, -0.8], [0, 0.62, -0.9], 0.05); // holder of the number plate
  return bike.addBeam('body', paintColour, [0, 0.67, 0.56], [0, 0.66, 0.88], 0.11); // front mudguard
}

function scooter({ paint, second }) {
  const paintColour = colour(paint);
  const secondColour = colour(second);
  const bike = new Mesh().append(
    // rear body
    block(paintColour, [
      { y: 0.26, half: 0.14, rear: -0.74, front: 0.0 },
      { y: 0.5, half: 0.21, rear: -0.84, front: -0.04 },
      { y: 0.72, half: 0.17, rear: -0.82, front: -0.06 },
    ]),
    // seat
    block(seatColour, [
      { y: 0.72, half: 0.16, rear: -0.78, front: -0.02 },
      { y: 0.79, half: 0.17, rear: -0.78, front: 0 },
      { y: 0.82, half: 0.13, rear: -0.74, front: -0.04 },
    ]),
    // footboard
    block(dark, [
      { y: 0.22, half: 0.15, rear: -0.1, front: 0.5 },
      { y: 0.28, half: 0.17, rear: -0.1, front: 0.5 },
    ]),
    // leg shield
    block(paintColour, [
      { y: 0.28, half: 0.19, rear: 0.42, front: 0.52 },
      { y: 0.6, half: 0.22, rear: 0.42, front: 0.54 },
      { y: 0.96, half: 0.13, rear: 0.32, front: 0.44 },
    ]),
    // handlebar cover
    block(secondColour, [
      { y: 0.94, half: 0.12, rear: 0.3, front: 0.48 },
      { y: 1.02, half: 0.15, rear: 0.3, front: 0.52 },
      { y: 1.1, half: 0.1, rear: 0.32, front: 0.46 },
    ]),
    // front mudguard
    block(secondColour, [
      { y: 0.48, half: 0.09, rear: 0.5, front: 0.92 },
      { y: 0.56, half: 0.11, rear: 0.44, front: 0.9 },
      { y: 0.6, half: 0.07, rear: 0.5, front: 0.84 },
    ]));

  for (const side of [-1, 1]) {
    bike.addBeam('body', dark, [side * 0.1, 1.04, 0.4], [side * 0.37, 1.0, 0.34], 0.035); // handlebar
    bike.addBeam('body', chrome, [side * 0.07, 0.25, 0.66], [side * 0.07, 0.56, 0.58], 0.04); // fork
    bike.addBeam('body', dark, [side * 0.2, 1.04, 0.4], [side * 0.3, 1.2, 0.38], 0.018); // mirror arm
    bike.addBox('body', dark, [side * 0.3 - 0.05, 1.17, 0.36], [side * 0.3 + 0.05, 1.25, 0.385]); // mirror
  }
  bike.addBox('lamp', white, [-0.07, 0.96, 0.49], [0.07, 1.05, 0.55]);
  bike.addBox('tail', white, [-0.09, 0.62, -0.87], [0.09, 0.7, -0.82]);

  bike.append(
    // luggage box
    block(dark, [
      { y: 0.8, half: 0.17, rear: -1.0, front: -0.68 },
      { y: 1.08, half: 0.19, rear: -1.02, front: -0.66 },
    ]));
  for (const x of [-0.1, 0.1]) bike.addBeam('body', chrome, [x, 0.79, -0.98], [x, 0.76, -0.7], 0.03); // rails below the box
  return bike.addBox('body', plateColour, [-0.09, 0.42, -0.88], [0.09, 0.54, -0.85]);
}

// Returns a wheel with a radius of 1 m. Profiles are lists of [distance along the axle, radius].
function wheelMesh() {
  const mesh = new Mesh().addLatheShape('body', dark, [[-0.045, 0.72], [-0.05, 0.9], [-0.025, 1], [0.025, 1], [0.05, 0.9], [0.045, 0.72]], 14);
  for (let i = 0; i < 5; i += 1) {
    const angle = (i / 5) * Math.PI * 2;
    mesh.addBeam('body', chrome, [0, 0, 0], [0, Math.cos(angle) * 0.8, Math.sin(angle) * 0.8], 0.09);
  }
  return mesh.addLatheShape('body', metal, [[-0.07, 0], [-0.07, 0.2], [0.07, 0.2], [0.07, 0]], 7);
}

// `second` is the colour of the nose or the handlebar cover.
const bikes = {
  city_11: { shape: 'scooter', paint: '#1CC8B7', second: '#F4EFE6' },
  city_12: { shape: 'sport', paint: '#F0384B', second: '#F4EFE6' },
  desert_11: { shape: 'scooter', paint: '#FFC93C', second: '#E8443A' },
  desert_12: { shape: 'sport', paint: '#FF8A3D', second: '#2B2A38' },
};
const meshOfShape = { sport: sportBike, scooter };

// The riders of each shape. people/looks.mjs explains the fields.
const riders = {
  sport: {
    isWoman: false, skin: '#EBBE98', hair: { style: 'none' }, hat: { kind: 'helmet', colour: '#F0384B' },
    top: { kind: 'jacket', colour: '#2B2A38', second: '#E8443A' }, bottom: { kind: 'trousers', colour: '#2B2A38' }, shoes: '#1B1D2B', gloves: '#1B1D2B',
  },
  scooter: {
    isWoman: true, skin: '#D9A178', hair: { style: 'none' }, hat: { kind: 'helmet', colour: '#F4EFE6' },
    top: { kind: 'sweater', colour: '#F08A3C' }, bottom: { kind: 'trousers', colour: '#33496F' }, shoes: '#F4EFE6',
  },
};

// Returns the movement of a rider: they hold the handlebar and look ahead, and the wind shakes them a little.
function ridingClip({ hand: [handX, handY, handZ], foot: [footX, footY, footZ], hips, lean }) {
  const isBentForward = lean > 20;
  const footPitch = isBentForward ? 25 : 0;
  const feet = [-1, 1].map((side) => ({ at: [side * footX, footY + 0.05, footZ], pitch: footPitch, knee: [side * 0.35, 0.3, 1] }));
  const hands = [-1, 1].map((side) => ({ at: [side * handX, handY + 0.09, handZ - 0.1], isFree: true, elbow: [side, -0.35, -0.5] }));
  return clip('Riding', 2, 8, (share) => {
    const shake = Math.sin(share * Math.PI * 2) * 0.6; // degrees
    return pose({ hips, tilt: [lean * 0.5, 0, 0], chest: [lean * 0.5 + shake, 0, 0], head: [-lean * 0.8, 0, 0], feet, hands });
  });
}

export function writeBikes(write) {
  write('traffic/bike_wheel.mesh', wheelMesh().toFile({ crease: 30 }));
  for (const [shape, measures] of Object.entries(shapes)) {
    writePersonMeshes(`rider_${shape}`, { ...riders[shape], isRider: true }, write);
    write(`people/riding_${shape}.json`, JSON.stringify({ clips: [ridingClip(measures)] }));
  }
  for (const [name, bike] of Object.entries(bikes)) writeBike(name, bike, write);
}

const materials = { body: 'materials/flat.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json', glass: 'materials/flat.json' };

function writeBike(name, bike, write) {
  const { wheelRadius } = shapes[bike.shape];
  const halfLength = wheelRadius + 0.68;
  const bikeMesh = meshOfShape[bike.shape](bike);
  write(`traffic/${name}.mesh`, withFirstMaterial('tail', bikeMesh).toFile({ crease: 35 }));
  write(`traffic/${name}_hull.mesh`, collisionMesh(halfLength).toFile());

  const rider = personTemplate({ name: `rider_${bike.shape}`, size: 1, clips: `people/riding_${bike.shape}.json` });
  const lamp = [0, 0.85];
  const vehicle = drivenVehicle({
    name: `Traffic_${name}`,
    kind: 'Car',
    soundSet: 'Bike',
    mass,
    size: [0.75, halfLength * 2],
    visibleParts: [{ name: 'Body', components: [{ type: 'MeshView', mesh: `traffic/${name}.mesh`, materials }] }, { ...rider, name: 'Rider' }],
    wheels: wheelsOf(bike),
    spinningPart: 'Wheel',
    colliderMesh: `traffic/${name}_hull.mesh`,
    lamps: { head: lamp, tail: lamp, front: halfLength, rear: halfLength - 0.1 },
    gripHeight: 0.3,
    driverFields: { isBike: true, brakeLightMesh: 'Body', balanceAI: 'Balance', characterRagdoll: 'Rider', maxRayLength: 1.5, dragAmount: 8, turn: 26 },
  });
  // While no race is running, the game multiplies this torque by 100. A higher value would make the physics unstable.
  vehicle.children.push({
    name: 'Balance',
    components: [{ type: 'BikeBalanceAI', aiVehicle: '..', bikeRigidbody: '..', leanTorqueAmount: 5, balanceTorqueAmount: { keys: [{ time: 0, value: 1 }] } }],
  });
  write(`traffic/${name}.json`, JSON.stringify(vehicle));
}

function collisionMesh(halfLength) {
  const halfWidth = 0.3;
  const outline = (y, half) => [[-half, y, -halfLength], [-half, y, halfLength], [half, y, halfLength], [half, y, -halfLength]];
  return new Mesh().addLoft('hull', dark, [outline(0.2, halfWidth), outline(0.75, halfWidth), outline(1.05, halfWidth * 0.7)], { bottom: true });
}

// Returns the front wheel and the rear wheel. The game spins every second wheel in reverse, because on cars its model is turned
// by 180 degrees. So the rear wheel is turned, too.
function wheelsOf({ shape }) {
  const { axles, wheelRadius } = shapes[shape];
  return [{ axle: 'Front', z: axles.front, turn: 0 }, { axle: 'Rear', z: axles.rear, turn: 180 }].map(({ axle, z, turn }) => ({
    name: `Wheel_${axle}`,
    x: 0,
    z,
    radius: wheelRadius,
    model: {
      name: 'Wheel', rotation: [0, turn, 0], scale: [1, wheelRadius, wheelRadius],
      components: [{ type: 'MeshView', mesh: 'traffic/bike_wheel.mesh', materials }],
    },
  }));
}
