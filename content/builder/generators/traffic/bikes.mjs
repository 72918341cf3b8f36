// Makes the motorbikes and scooters of the traffic, with their riders: traffic/NAME.json.
//
// A bike is built from the bottom up: a few solid blocks for engine, fairing and seat, then bars for fork, handlebar and
// mirrors, then lamps and number plate. Its wheels are separate, so that they can turn.
//
// Coordinates are in metres: x right, y up from the ground, z forward from the middle between the axles.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { personTemplate, writePersonMeshes } from '../people/index.mjs';
import { calculatePose, makeMovement } from '../people/skeleton.mjs';
import { drivenVehicleTemplate, withFirstMaterial } from './drivers.mjs';

const dark = colour('#1B1D2B');
const metal = colour('#9AA0B8');
const chrome = colour('#D5D9E8');
const seatColour = colour('#2B2630');
const plateColour = colour('#F4EFE6');
const white = [1, 1, 1];
const mass = 140; // kg, including the rider

// `hand`, `foot` and `hips` are positions of the rider; hand and foot are those on the right. `lean` is in degrees.
const shapes = {
  sport: {
    axles: { rear: -0.68, front: 0.72 }, wheelRadius: 0.32,
    hand: [0.3, 0.93, 0.38], foot: [0.17, 0.42, -0.22], hips: [0, 0.9, -0.2], lean: 34,
  },
  scooter: {
    axles: { rear: -0.6, front: 0.66 }, wheelRadius: 0.25,
    hand: [0.32, 1.0, 0.36], foot: [0.13, 0.36, 0.22], hips: [0, 0.84, -0.22], lean: 6,
  },
};

// Returns a solid block. `layers` are its horizontal cross-sections, from the lowest to the highest. `half` is half the width
// of a layer at its rear. `frontShare` is the width of the front as a share of that at the rear.
function makeBlockMesh(blockColour, layers, frontShare = 1) {
  const rings = layers.map(({ y, half, rear, front }) => {
    const halfFront = half * frontShare;
    return [[-half, y, rear], [-halfFront, y, front], [halfFront, y, front], [half, y, rear]];
  });
  return new Mesh().addLoft('body', blockColour, rings, { bottom: true });
}

// Returns a straight bar with a square cross-section. `from` and `to` are the centres of its ends.
const makeBarMesh = (barColour, { from, to, thickness }) => new Mesh().addBeam('body', barColour, from, to, thickness);

// ---- sport bikes ----

function makeSportBikeMesh({ paint, second }) {
  const paintColour = colour(paint);
  const frontShare = 0.9;
  const engine = makeBlockMesh(metal, [
    { y: 0.26, half: 0.12, rear: -0.26, front: 0.3 },
    { y: 0.36, half: 0.17, rear: -0.3, front: 0.36 },
    { y: 0.56, half: 0.15, rear: -0.28, front: 0.34 },
  ], frontShare);
  const fairing = makeBlockMesh(paintColour, [
    { y: 0.34, half: 0.15, rear: -0.12, front: 0.38 },
    { y: 0.56, half: 0.19, rear: -0.16, front: 0.52 },
    { y: 0.72, half: 0.17, rear: -0.1, front: 0.56 },
  ], frontShare);
  const tank = makeBlockMesh(paintColour, [
    { y: 0.68, half: 0.14, rear: -0.08, front: 0.4 },
    { y: 0.8, half: 0.16, rear: -0.04, front: 0.4 },
    { y: 0.9, half: 0.1, rear: 0.04, front: 0.32 },
  ], frontShare);
  const nose = makeBlockMesh(colour(second), [
    { y: 0.74, half: 0.15, rear: 0.36, front: 0.78 },
    { y: 0.84, half: 0.17, rear: 0.36, front: 0.84 },
    { y: 0.98, half: 0.13, rear: 0.38, front: 0.7 },
  ], frontShare);
  const seat = makeBlockMesh(seatColour, [
    { y: 0.72, half: 0.12, rear: -0.5, front: -0.06 },
    { y: 0.8, half: 0.14, rear: -0.5, front: -0.04 },
    { y: 0.83, half: 0.11, rear: -0.46, front: -0.06 },
  ], frontShare);
  const tail = makeBlockMesh(paintColour, [
    { y: 0.74, half: 0.08, rear: -0.86, front: -0.42 },
    { y: 0.84, half: 0.11, rear: -0.9, front: -0.4 },
    { y: 0.93, half: 0.07, rear: -0.88, front: -0.5 },
  ], frontShare);
  const frontMudguard = makeBarMesh(paintColour, { from: [0, 0.67, 0.56], to: [0, 0.66, 0.88], thickness: 0.11 });
  return new Mesh().append(
    engine, fairing, tank, nose, makeWindshieldMesh(), seat, tail,
    makeSportBikeSideMesh(-1), makeSportBikeSideMesh(1), makeSportBikeRearMesh(), frontMudguard);
}

// Returns the windshield, which leans back from the nose. Its two faces have different colours.
function makeWindshieldMesh() {
  const glassColour = colour('#6FB7E8');
  const lowerRight = [0.1, 0.985, 0.66];
  const upperRight = [0.085, 1.14, 0.44];
  const upperLeft = [-0.085, 1.14, 0.44];
  const lowerLeft = [-0.1, 0.985, 0.66];
  return new Mesh()
    .addFace('glass', shade(glassColour, 0.9), lowerRight, upperRight, upperLeft, lowerLeft)
    .addFace('glass', shade(glassColour, 0.7), lowerLeft, upperLeft, upperRight, lowerRight);
}

// Returns the parts that a sport bike has on both sides. `side` is -1 for the left and 1 for the right.
function makeSportBikeSideMesh(side) {
  const mirrorX = side * 0.32;
  const lampX = side * 0.075;
  const fork = makeBarMesh(chrome, { from: [side * 0.1, 0.32, 0.73], to: [side * 0.1, 0.92, 0.5], thickness: 0.05 });
  const rearSwingArm = makeBarMesh(metal, { from: [side * 0.12, 0.32, -0.7], to: [side * 0.12, 0.42, -0.15], thickness: 0.06 });
  const handlebar = makeBarMesh(dark, { from: [side * 0.08, 0.94, 0.46], to: [side * 0.36, 0.91, 0.36], thickness: 0.035 });
  const footrest = makeBarMesh(dark, { from: [side * 0.1, 0.4, -0.22], to: [side * 0.24, 0.4, -0.22], thickness: 0.03 });
  const mirrorArm = makeBarMesh(dark, { from: [side * 0.16, 0.98, 0.6], to: [mirrorX, 1.08, 0.56], thickness: 0.02 });
  const mirror = new Mesh().addBox('body', dark, [mirrorX - 0.05, 1.05, 0.54], [mirrorX + 0.05, 1.12, 0.57]);
  const headlamp = new Mesh().addBox('lamp', white, [lampX - 0.05, 0.8, 0.8], [lampX + 0.05, 0.87, 0.85]);
  return new Mesh().append(fork, rearSwingArm, handlebar, footrest, mirrorArm, mirror, headlamp);
}

// Returns the exhaust on the right, the tail lamp and the number plate.
function makeSportBikeRearMesh() {
  const exhaust = makeBarMesh(chrome, { from: [0.17, 0.34, -0.2], to: [0.2, 0.52, -0.84], thickness: 0.11 });
  const exhaustOpening = makeBarMesh(dark, { from: [0.2, 0.515, -0.82], to: [0.2, 0.525, -0.86], thickness: 0.08 });
  const tailLamp = new Mesh().addBox('tail', white, [-0.08, 0.83, -0.93], [0.08, 0.9, -0.88]);
  const numberPlate = new Mesh().addBox('body', plateColour, [-0.09, 0.62, -0.9], [0.09, 0.74, -0.88]);
  const plateHolder = makeBarMesh(dark, { from: [0, 0.76, -0.8], to: [0, 0.62, -0.9], thickness: 0.05 });
  return new Mesh().append(exhaust, exhaustOpening, tailLamp, numberPlate, plateHolder);
}

// ---- scooters ----

function makeScooterMesh({ paint, second }) {
  const paintColour = colour(paint);
  const secondColour = colour(second);
  const rearBody = makeBlockMesh(paintColour, [
    { y: 0.26, half: 0.14, rear: -0.74, front: 0.0 },
    { y: 0.5, half: 0.21, rear: -0.84, front: -0.04 },
    { y: 0.72, half: 0.17, rear: -0.82, front: -0.06 },
  ]);
  const seat = makeBlockMesh(seatColour, [
    { y: 0.72, half: 0.16, rear: -0.78, front: -0.02 },
    { y: 0.79, half: 0.17, rear: -0.78, front: 0 },
    { y: 0.82, half: 0.13, rear: -0.74, front: -0.04 },
  ]);
  const footboard = makeBlockMesh(dark, [
    { y: 0.22, half: 0.15, rear: -0.1, front: 0.5 },
    { y: 0.28, half: 0.17, rear: -0.1, front: 0.5 },
  ]);
  const legShield = makeBlockMesh(paintColour, [
    { y: 0.28, half: 0.19, rear: 0.42, front: 0.52 },
    { y: 0.6, half: 0.22, rear: 0.42, front: 0.54 },
    { y: 0.96, half: 0.13, rear: 0.32, front: 0.44 },
  ]);
  const handlebarCover = makeBlockMesh(secondColour, [
    { y: 0.94, half: 0.12, rear: 0.3, front: 0.48 },
    { y: 1.02, half: 0.15, rear: 0.3, front: 0.52 },
    { y: 1.1, half: 0.1, rear: 0.32, front: 0.46 },
  ]);
  const frontMudguard = makeBlockMesh(secondColour, [
    { y: 0.48, half: 0.09, rear: 0.5, front: 0.92 },
    { y: 0.56, half: 0.11, rear: 0.44, front: 0.9 },
    { y: 0.6, half: 0.07, rear: 0.5, front: 0.84 },
  ]);
  const headlamp = new Mesh().addBox('lamp', white, [-0.07, 0.96, 0.49], [0.07, 1.05, 0.55]);
  const tailLamp = new Mesh().addBox('tail', white, [-0.09, 0.62, -0.87], [0.09, 0.7, -0.82]);
  const numberPlate = new Mesh().addBox('body', plateColour, [-0.09, 0.42, -0.88], [0.09, 0.54, -0.85]);
  return new Mesh().append(
    rearBody, seat, footboard, legShield, handlebarCover, frontMudguard,
    makeScooterSideMesh(-1), makeScooterSideMesh(1), headlamp, tailLamp, makeLuggageBoxMesh(), numberPlate);
}

// Returns the parts that a scooter has on both sides. `side` is -1 for the left and 1 for the right.
function makeScooterSideMesh(side) {
  const mirrorX = side * 0.3;
  const handlebar = makeBarMesh(dark, { from: [side * 0.1, 1.04, 0.4], to: [side * 0.37, 1.0, 0.34], thickness: 0.035 });
  const fork = makeBarMesh(chrome, { from: [side * 0.07, 0.25, 0.66], to: [side * 0.07, 0.56, 0.58], thickness: 0.04 });
  const mirrorArm = makeBarMesh(dark, { from: [side * 0.2, 1.04, 0.4], to: [mirrorX, 1.2, 0.38], thickness: 0.018 });
  const mirror = new Mesh().addBox('body', dark, [mirrorX - 0.05, 1.17, 0.36], [mirrorX + 0.05, 1.25, 0.385]);
  return new Mesh().append(handlebar, fork, mirrorArm, mirror);
}

// Returns the box behind the seat, with two rails below it.
function makeLuggageBoxMesh() {
  const box = makeBlockMesh(dark, [
    { y: 0.8, half: 0.17, rear: -1.0, front: -0.68 },
    { y: 1.08, half: 0.19, rear: -1.02, front: -0.66 },
  ]);
  const makeRailMesh = (x) => makeBarMesh(chrome, { from: [x, 0.79, -0.98], to: [x, 0.76, -0.7], thickness: 0.03 });
  return new Mesh().append(box, makeRailMesh(-0.1), makeRailMesh(0.1));
}

// ---- wheels ----

// Returns a wheel with a radius of 1 m.
function makeWheelMesh() {
  // Profiles are lists of [distance along the axle, radius].
  const tyre = [[-0.045, 0.72], [-0.05, 0.9], [-0.025, 1], [0.025, 1], [0.05, 0.9], [0.045, 0.72]];
  const hub = [[-0.07, 0], [-0.07, 0.2], [0.07, 0.2], [0.07, 0]];
  const spokeCount = 5;
  const spokeLength = 0.8;
  const spokeThickness = 0.09;

  const mesh = new Mesh().addLatheShape('body', dark, tyre, 14);
  for (let i = 0; i < spokeCount; i += 1) {
    const angle = (i / spokeCount) * Math.PI * 2;
    const spokeEnd = [0, Math.cos(angle) * spokeLength, Math.sin(angle) * spokeLength];
    mesh.addBeam('body', chrome, [0, 0, 0], spokeEnd, spokeThickness);
  }
  return mesh.addLatheShape('body', metal, hub, 7);
}

// ---- the bikes and their riders ----

// `second` is the colour of the nose or the handlebar cover.
const bikes = {
  city_11: { shape: 'scooter', paint: '#1CC8B7', second: '#F4EFE6' },
  city_12: { shape: 'sport', paint: '#F0384B', second: '#F4EFE6' },
  desert_11: { shape: 'scooter', paint: '#FFC93C', second: '#E8443A' },
  desert_12: { shape: 'sport', paint: '#FF8A3D', second: '#2B2A38' },
};
const meshOfShape = { sport: makeSportBikeMesh, scooter: makeScooterMesh };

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
function makeRidingMovement({ hand: [handX, handY, handZ], foot: [footX, footY, footZ], hips, lean }) {
  const isBentForward = lean > 20;
  const footPitch = isBentForward ? 25 : 0;
  const footOn = (side) => {
    const ankle = [side * footX, footY + 0.05, footZ];
    return { at: ankle, pitch: footPitch, knee: [side * 0.35, 0.3, 1] };
  };
  const handOn = (side) => {
    const wrist = [side * handX, handY + 0.09, handZ - 0.1]; // above the handlebar and behind it
    return { at: wrist, isFree: true, elbow: [side, -0.35, -0.5] };
  };
  const feet = [footOn(-1), footOn(1)];
  const hands = [handOn(-1), handOn(1)];
  return makeMovement('Riding', { seconds: 2, keyCount: 8 }, (share) => {
    const shake = Math.sin(share * Math.PI * 2) * 0.6; // degrees
    return calculatePose({ hips, tilt: [lean * 0.5, 0, 0], chest: [lean * 0.5 + shake, 0, 0], head: [-lean * 0.8, 0, 0], feet, hands });
  });
}

// ---- files ----

export function writeBikes(write) {
  write('traffic/bike_wheel.mesh', makeWheelMesh().toFile({ crease: 30 }));
  for (const [shape, measures] of Object.entries(shapes)) {
    writePersonMeshes(`rider_${shape}`, { ...riders[shape], isRider: true }, write);
    write(`people/riding_${shape}.json`, JSON.stringify({ clips: [makeRidingMovement(measures)] }));
  }
  for (const [name, bike] of Object.entries(bikes)) writeBike(name, bike, write);
}

const materials = { body: 'materials/flat.json', lamp: 'materials/head-lamp.json', tail: 'materials/tail-lamp.json', glass: 'materials/flat.json' };

// Returns roughly the distance from the middle between the axles to the end of a wheel.
const halfLengthOf = ({ shape }) => shapes[shape].wheelRadius + 0.68;

function writeBike(name, bike, write) {
  const bikeMesh = meshOfShape[bike.shape](bike);
  write(`traffic/${name}.mesh`, withFirstMaterial('tail', bikeMesh).toFile({ crease: 35 }));
  write(`traffic/${name}_hull.mesh`, makeCollisionMesh(halfLengthOf(bike)).toFile());
  write(`traffic/${name}.json`, JSON.stringify(drivenBikeTemplate(name, bike)));
}

function drivenBikeTemplate(name, bike) {
  const halfLength = halfLengthOf(bike);
  const rider = personTemplate({ name: `rider_${bike.shape}`, size: 1, clips: `people/riding_${bike.shape}.json` });
  const lamp = [0, 0.85]; // in the middle of the bike, 85 cm above the ground
  const body = { name: 'Body', components: [{ type: 'MeshView', mesh: `traffic/${name}.mesh`, materials }] };
  const vehicle = drivenVehicleTemplate({
    name: `Traffic_${name}`,
    kind: 'Car',
    soundSet: 'Bike',
    mass,
    size: [0.75, halfLength * 2],
    visibleParts: [body, { ...rider, name: 'Rider' }],
    wheels: wheelSettingsOf(bike),
    spinningPart: 'Wheel',
    colliderMesh: `traffic/${name}_hull.mesh`,
    lamps: { head: lamp, tail: lamp, front: halfLength, rear: halfLength - 0.1 },
    gripHeight: 0.3,
    driverFields: {
      isBike: true, brakeLightMesh: 'Body', balanceAI: 'Balance', characterRagdoll: 'Rider',
      maxRayLength: 1.5, dragAmount: 8, turn: 26,
    },
  });
  const balance = {
    name: 'Balance',
    components: [{
      type: 'BikeBalanceAI', aiVehicle: '..', bikeRigidbody: '..', leanTorqueAmount: 5,
      // While no race is running, the game multiplies this torque by 100. A higher value would make the physics unstable.
      balanceTorqueAmount: { keys: [{ time: 0, value: 1 }] },
    }],
  };
  return { ...vehicle, children: [...vehicle.children, balance] };
}

// When a bike crashes, the game raises its centre of mass to a height of 1.05 m, which makes it tumble. The shape is higher than that and
// ends in a ridge. Otherwise, the bike would come to rest upside down instead of on its side.
function makeCollisionMesh(halfLength) {
  const levels = [{ y: 0.2, halfWidth: 0.12 }, { y: 1.25, halfWidth: 0.25 }, { y: 1.56, halfWidth: 0.01 }];
  const outlines = levels.map(({ y, halfWidth }) =>
    [[-halfWidth, y, -halfLength], [-halfWidth, y, halfLength], [halfWidth, y, halfLength], [halfWidth, y, -halfLength]]);
  return new Mesh().addLoft('hull', dark, outlines, { bottom: true });
}

// Returns the front wheel and the rear wheel.
function wheelSettingsOf({ shape }) {
  const { axles, wheelRadius } = shapes[shape];
  const wheelOn = (axleName, { z, turn }) => ({
    name: `Wheel_${axleName}`,
    x: 0,
    z,
    radius: wheelRadius,
    model: {
      name: 'Wheel', rotation: [0, turn, 0], scale: [1, wheelRadius, wheelRadius],
      components: [{ type: 'MeshView', mesh: 'traffic/bike_wheel.mesh', materials }],
    },
  });
  // The game spins every second wheel in reverse, because on cars its model is turned by 180 degrees. So the rear wheel is turned, too.
  return [wheelOn('Front', { z: axles.front, turn: 0 }), wheelOn('Rear', { z: axles.rear, turn: 180 })];
}
