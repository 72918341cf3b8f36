import { Mesh } from '../../lib/mesh.mjs';

// Builds the object tree of a vehicle that the game drives: traffic, police cars and opponents.
//
// The root has a rigid body and the driver's components. Its children are the visible parts, the lights for races at
// night, the wheels on their springs, and the collider. The root's position is the vehicle's centre of mass.
//
// Callers give positions in metres: x right, y up from the ground, z forward from the middle between the axles.

// Returns a curve with straight lines between the points, which are [time, value].
function straightCurve(points) {
  const slopeBetween = (from, to) => {
    if (!from || !to) return 0;
    return (to[1] - from[1]) / (to[0] - from[0]);
  };
  return {
    keys: points.map(([time, value], i) => ({
      time,
      value,
      inTangent: slopeBetween(points[i - 1], points[i]),
      outTangent: slopeBetween(points[i], points[i + 1]),
    })),
  };
}

const springTravel = 0.2; // metres; the vehicle's weight compresses the springs by half of it
const centreOfMassHeight = 0.55; // metres above the ground

// Returns the node with its position relative to the centre of mass instead of the ground.
function relativeToCentreOfMass(node) {
  const [x, y, z] = node.position ?? [0, 0, 0];
  return { ...node, position: [x, y - centreOfMassHeight, z] };
}

// Curves of the driver. AiCarContrtoller.h explains their inputs.
const turnCurve = (kind) => straightCurve([[0, kind === 'Car' ? 0.15 : 0.9], [0.06, kind === 'Car' ? 0.3 : 0.55], [0.12, 0.5], [0.3, 0.9], [1, 1]]);
const driftCurve = straightCurve([[0, 1], [1, 1]]);
// A force that stops more than the whole sliding in a step would throw the vehicle about; the gains differ.
const frictionCurve = (kind) => straightCurve(kind === 'Car' ? [[0, 0], [0.01, 0.1], [0.03, 0.4], [0.1, 1]] : [[0, 0], [0.01, 0.06], [0.03, 0.25], [0.1, 1]]);

// Each wheel: its collider, and as first child the model that follows the spring and the steering.
//   wheels: [{ name, x, z, radius, model }], in pairs from front to back; model: the part that spins
function wheelNodes(wheels, { mass, grip }) {
  const load = (mass * 9.81) / wheels.length;
  return wheels.map(({ name, x, z, radius, model }) => ({
    name, position: [x, radius + springTravel / 2, z],
    components: [{
      type: 'WheelCollider', radius, mass: 20, suspensionDistance: springTravel, suspension: { spring: load / (springTravel / 2), damper: (mass * 8.8) / wheels.length, targetPosition: 0.5 },
      forwardFriction: { extremumSlip: 0.1, extremumValue: grip, asymptoteSlip: 0.5, asymptoteValue: grip * 0.85, stiffness: 1 }, sidewaysFriction: { stiffness: 0 },
      ...(wheels.length === 2 && { forceApplicationPoint: centreOfMassHeight }), // The forces of a bike's wheels must not tilt it.
    }],
    children: [{ name: 'Model', position: [0, -springTravel / 2, 0], children: [model] }],
  }));
}

// Returns a copy of the mesh whose first material is `slot`. The game switches lamps on and off by changing the first material.
export function withFirst(slot, mesh) {
  const copy = new Mesh();
  copy.polygons = [...mesh.polygons].sort((a, b) => (b.slot === slot) - (a.slot === slot));
  return copy;
}

// Sounds of each kind of vehicle: of its engine, and of the driver and the metal when the player's car hits it.
const sounds = {
  Car: { engine: ['TrafficVehicleEngine'], driver: ['MaleAngry1', 'MaleAngry4', 'MaleAngry7', 'FemaleAngry1', 'FemaleAngry2'], hitAs: 'trafficCar' },
  Bike: { engine: ['BikeEngine', 'ScooterEngine'], hitAs: 'trafficCar' },
  Bot: { engine: ['NormalCarEngine'], hitAs: 'trafficCar' },
  Police_Car: { engine: ['TrafficVehicleEngine'], siren: ['PoliceSiren'], hitAs: 'policeCar' },
};
const soundsOf = ({ engine, siren = [], driver = [], hitAs }) => [
  { type: 'TrafficVehicleAmbient', soundPrimary: engine, soundSecondary: siren },
  { type: 'HitSoundManager', soundPrimary: ['VehicleCrash1', 'VehicleCrash2'], soundSecondary: driver, aicarType: hitAs, SetParentToCollider: true },
];

// Returns the glow of the lamps and the light on the road, for races at night. `lamps` is
// [distance of the headlamps from the middle, their height, z of the front end, distance of the rear end behind the middle],
// followed by distance and height of the tail lamps if they differ. A distance of 0 means a single lamp.
function nightLights([headX, headY, front, rear, tailX = headX, tailY = headY]) {
  const glows = (name, [distance, y, z], size, colour) => {
    const positions = distance ? [-distance, distance] : [0];
    return positions.map((x, i) => ({
      name: `${name}_${i}`, position: [x, y, z],
      components: [{ type: 'Decal', facesCamera: true, size: [size, size], colour, material: 'cars/materials/shine.json' }],
    }));
  };
  const beamWidth = headX ? 6 : 3;
  return {
    name: 'NightLights', active: false, children: [
      ...glows('Head', [headX, headY, front + 0.1], 0.9, '#FFE9BEB0'),
      ...glows('Tail', [tailX, tailY, -rear - 0.1], 0.7, '#FF2A3CA0'),
      {
        name: 'Beam', position: [0, 0.04, front + 5.2],
        components: [{ type: 'Decal', size: [beamWidth, 11], colour: '#FFD08AB0', material: 'cars/materials/beam.json' }],
      },
    ],
  };
}

// Returns the object tree of a vehicle.
//   kind       "Car", "Bot" or "Police_Car"
//   size       [width, length]
//   wheels     see wheelNodes()
//   spinning   path from a wheel's "Model" to the part that spins
//   hull       mesh of the collider
//   looks      visible parts, as child objects
//   driver     additional fields of the driver's component
//   more       additional components
//   accel      torque of each wheel during a chase, in N·m
//   grounded   height above the centre of mass where the tyres' sideways grip acts
//   voice      key of `sounds`
//   lamps      see nightLights()
export function drivenVehicle({ name, kind, mass, size: [width, length], wheels, spinning, hull, looks, driver = {}, accel = 500, more = [], grip = 1, grounded = 0, voice = kind, lamps }) {
  const isBot = kind === 'Bot';
  const [tag, layer] = isBot ? ['Bot', 'Bots'] : ['AIVehicle', 'TrafficVehicle'];
  const inertia = (mass / 3) * ((width / 2) ** 2 + (length / 2) ** 2); // kg m², about the up axis
  const names = wheels.map((wheel) => wheel.name);
  const front = names.length / 2;
  return {
    name, layer, active: false,
    components: [
      { type: 'RigidBody', mass, centreOfMass: [0, 0, 0], isInterpolated: true, isContinuous: kind !== 'Car', ...(wheels.length === 2 && { angularDrag: 5 }) },
      { type: 'VehicleStatsAI', accel },
      {
        type: 'AiCarContrtoller', vehicleModel: kind, vehicleStats: '.', groundCheck: 'GroundCheck', carCollider: 'Collider', targetTransform: 'Target',
        frontWheels: names.slice(0, front), backWheels: names.slice(front), vehicleWidth: width, vehicleLength: length,
        tireMeshes: names.map((wheel) => `${wheel}/Model/${spinning}`), turnableTireMeshParents: names.slice(0, front).map((wheel) => `${wheel}/Model`),
        frictionCurve: frictionCurve(kind), turnCurve: turnCurve(kind), driftCurve,
        ...(kind === 'Car' && { turn: Math.round(0.24 * inertia), friction: mass * 1.2, motorTorque: mass * 0.4, brake: mass * 0.8 }),
        ...(kind !== 'Car' && { minTurnAmount: 3000, maxTurnAmount: 5000, dragAmount: 10 }),
        ...(lamps && { nightLights: 'NightLights' }), ...driver,
      },
      { type: 'WaypointProgressTracker', target: 'Target', ...(isBot && { lookAheadForTargetOffset: 9 }) },
      { type: 'VehicleSensor', layerBlockers: ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'RoadBlocks'] },
      ...soundsOf(sounds[voice]), ...more,
    ],
    children: [
      ...[...looks, ...(lamps ? [nightLights(lamps)] : []), ...wheelNodes(wheels, { mass, grip })].map(relativeToCentreOfMass),
      relativeToCentreOfMass({ name: 'Collider', tag, layer, components: [{ type: 'MeshCollider', mesh: hull, isConvex: true, friction: 0.1 }] }),
      { name: 'GroundCheck', position: [0, grounded, 0] }, { name: 'Target' },
    ],
  };
}
