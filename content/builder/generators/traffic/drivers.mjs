// Makes the object tree of a vehicle that the game drives: traffic, police cars and opponents.
//
// The root has a rigid body and the driver's components. Its children are the visible parts, the lights for races at night,
// the wheels on their springs, and the collider. The root's position is the vehicle's centre of mass.
//
// Callers give positions in metres: x right, y up from the ground, z forward from the middle between the axles.
import { Mesh } from '../../lib/mesh.mjs';
import { curve } from '../effects/shapes.mjs';

// ---- wheels ----

const springTravel = 0.2; // metres; the vehicle's weight compresses the springs by half of it
const centreOfMassHeight = 0.55; // metres above the ground

// Returns the object with its position relative to the centre of mass instead of the ground.
function relativeToCentreOfMass(object) {
  const [x, y, z] = object.position ?? [0, 0, 0];
  return { ...object, position: [x, y - centreOfMassHeight, z] };
}

// Returns an object for each wheel. It has the wheel's collider. Its child "Model" follows the spring and the steering.
function wheelNodes(wheels, { mass, wheelGrip }) {
  const load = (mass * 9.81) / wheels.length; // of one wheel, in newtons
  const spring = load / (springTravel / 2); // newtons per metre
  const damper = (mass * 8.8) / wheels.length;
  const isBike = wheels.length === 2;
  return wheels.map(({ name, x, z, radius, model }) => ({
    name,
    position: [x, radius + springTravel / 2, z],
    components: [{
      type: 'WheelCollider',
      radius,
      mass: 20,
      suspensionDistance: springTravel,
      suspension: { spring, damper, targetPosition: 0.5 },
      forwardFriction: { extremumSlip: 0.1, extremumValue: wheelGrip, asymptoteSlip: 0.5, asymptoteValue: wheelGrip * 0.85, stiffness: 1 },
      sidewaysFriction: { stiffness: 0 }, // The driver's component calculates this friction itself.
      ...(isBike && { forceApplicationPoint: centreOfMassHeight }), // The forces of a bike's wheels must not tilt it.
    }],
    children: [{ name: 'Model', position: [0, -springTravel / 2, 0], children: [model] }],
  }));
}

// ---- lamps ----

// Returns a copy of the mesh whose first material is this one. The game switches lamps on and off by changing the first
// material of their mesh.
export function withFirstMaterial(material, mesh) {
  const copy = new Mesh();
  copy.polygons = [...mesh.polygons].sort((a, b) => (b.slot === material) - (a.slot === material));
  return copy;
}

// Returns the glow of the lamps and the light on the road, for races at night. `lamps` has these fields:
//   head, tail    [distance from the middle, height] of the lamps on both sides; a distance of 0 means a single lamp
//   front, rear   distance of the lamps at each end from the middle between the axles
function nightLightsNode({ head, tail, front, rear }) {
  // Returns the glow of the lamps at one end of the vehicle.
  const glowNodes = (name, [distance, y], { z, yaw, size, colour }) => {
    const isSingleLamp = distance === 0;
    const lampXs = isSingleLamp ? [0] : [-distance, distance];
    return lampXs.map((x, i) => ({
      name: `${name}_${i}`, position: [x, y, z], rotation: [0, yaw, 0],
      components: [{ type: 'Decal', facesCamera: true, isLamp: true, size: [size, size], colour, material: 'cars/materials/shine.json' }],
    }));
  };
  const hasSingleHeadLamp = head[0] === 0;
  const beamWidth = hasSingleHeadLamp ? 3 : 6; // metres
  return {
    name: 'NightLights', active: false, children: [
      ...glowNodes('Head', head, { z: front + 0.1, yaw: 0, size: 0.9, colour: '#FFE9BEB0' }),
      ...glowNodes('Tail', tail, { z: -rear - 0.1, yaw: 180, size: 0.7, colour: '#FF2A3CA0' }),
      {
        name: 'Beam', position: [0, 0.04, front + 5.2],
        components: [{ type: 'Decal', size: [beamWidth, 11], colour: '#FFD08AB0', material: 'cars/materials/beam.json' }],
      },
    ],
  };
}

// ---- sounds ----

// The sounds of the engine and the siren, and what the driver says when the player's car hits the vehicle. `hitAs` determines how
// many of the hits make a sound, see HitSoundManager.
const soundSets = {
  Car: { engine: ['TrafficVehicleEngine'], driver: ['MaleAngry1', 'MaleAngry4', 'MaleAngry7', 'FemaleAngry1', 'FemaleAngry2'], hitAs: 'trafficCar' },
  Bike: { engine: ['BikeEngine', 'ScooterEngine'], hitAs: 'trafficCar' },
  Bot: { engine: ['NormalCarEngine'], hitAs: 'trafficCar' },
  Police_Car: { engine: ['TrafficVehicleEngine'], siren: ['PoliceSiren'], hitAs: 'policeCar' },
};
const soundComponents = ({ engine, siren = [], driver = [], hitAs }) => [
  { type: 'TrafficVehicleAmbient', soundPrimary: engine, soundSecondary: siren },
  { type: 'HitSoundManager', soundPrimary: ['VehicleCrash1', 'VehicleCrash2'], soundSecondary: driver, aicarType: hitAs, SetParentToCollider: true },
];

// ---- the driver ----

// AiCarContrtoller.h explains the inputs of these curves. Traffic steers more gently than police cars and opponents.
const turnCurves = {
  traffic: curve([0, 0.15], [0.06, 0.3], [0.12, 0.5], [0.3, 0.9], [1, 1]),
  others: curve([0, 0.9], [0.06, 0.55], [0.12, 0.5], [0.3, 0.9], [1, 1]),
};
const driftCurve = curve([0, 1], [1, 1]);
// The friction that stops a vehicle from sliding sideways. At low speed, strong friction would make it swing from side to side.
const frictionCurves = {
  traffic: curve([0, 0], [0.01, 0.1], [0.03, 0.4], [0.1, 1]),
  others: curve([0, 0], [0.01, 0.06], [0.03, 0.25], [0.1, 1]),
};

// Returns the component that drives the vehicle.
function driverComponent({ kind, mass, size: [width, length], wheelNames, spinningPart, lamps, driverFields }) {
  const isTraffic = kind === 'Car';
  const curveKind = isTraffic ? 'traffic' : 'others';
  const inertia = (mass / 3) * ((width / 2) ** 2 + (length / 2) ** 2); // kg m², about the up axis
  const trafficStrengths = { turn: Math.round(0.24 * inertia), friction: mass * 1.2, motorTorque: mass * 0.4, brake: mass * 0.8 };
  const otherStrengths = { minTurnAmount: 3000, maxTurnAmount: 5000, dragAmount: 10 };
  const frontWheels = wheelNames.slice(0, wheelNames.length / 2);
  const backWheels = wheelNames.slice(wheelNames.length / 2);
  return {
    type: 'AiCarContrtoller',
    vehicleModel: kind,
    vehicleStats: '.',
    groundCheck: 'GroundCheck',
    carCollider: 'Collider',
    targetTransform: 'Target',
    frontWheels,
    backWheels,
    vehicleWidth: width,
    vehicleLength: length,
    tireMeshes: wheelNames.map((wheel) => `${wheel}/Model/${spinningPart}`),
    turnableTireMeshParents: frontWheels.map((wheel) => `${wheel}/Model`),
    frictionCurve: frictionCurves[curveKind],
    turnCurve: turnCurves[curveKind],
    driftCurve,
    ...(isTraffic ? trafficStrengths : otherStrengths),
    ...(lamps && { nightLights: 'NightLights' }),
    ...driverFields,
  };
}

// ---- the whole vehicle ----

// Returns the object tree of a vehicle.
//   kind             "Car" for traffic, "Bot" for opponents, or "Police_Car"
//   mass             kg
//   size             [width, length]
//   visibleParts     child objects
//   wheels           [{ name, x, z, radius, model }], from front to rear; `model` is the child object that shows the wheel
//   spinningPart     path from a wheel's "Model" to the part that spins
//   colliderMesh     path of the collision shape
//   lamps            see nightLightsNode()
//   soundSet         key of `soundSets`
//   wheelGrip        friction of the tyres when the vehicle accelerates and brakes
//   chaseTorque      N·m for each front wheel of a police car that chases somebody; also determines how well opponents brake
//   gripHeight       metres above the centre of mass where the friction against sliding sideways acts
//   driverFields     more fields of AiCarContrtoller
//   moreComponents   more components of the root
export function drivenVehicleTemplate({
  name, kind, mass, size, visibleParts, wheels, spinningPart, colliderMesh, lamps,
  soundSet = kind, wheelGrip = 1, chaseTorque = 500, gripHeight = 0, driverFields = {}, moreComponents = [],
}) {
  const isBot = kind === 'Bot';
  const isBike = wheels.length === 2;
  const [tag, layer] = isBot ? ['Bot', 'Bots'] : ['AIVehicle', 'TrafficVehicle'];
  const wheelNames = wheels.map((wheel) => wheel.name);
  const lights = lamps ? [nightLightsNode(lamps)] : [];
  const collider = { name: 'Collider', tag, layer, components: [{ type: 'MeshCollider', mesh: colliderMesh, isConvex: true, friction: 0.1 }] };
  const partsAboveGround = [...visibleParts, ...lights, ...wheelNodes(wheels, { mass, wheelGrip }), collider];
  return {
    name,
    layer,
    active: false,
    components: [
      { type: 'RigidBody', mass, centreOfMass: [0, 0, 0], isInterpolated: true, isContinuous: kind !== 'Car', ...(isBike && { angularDrag: 5 }) },
      { type: 'VehicleStatsAI', accel: chaseTorque },
      driverComponent({ kind, mass, size, wheelNames, spinningPart, lamps, driverFields }),
      { type: 'WaypointProgressTracker', target: 'Target', ...(isBot && { lookAheadForTargetOffset: 9 }) },
      { type: 'VehicleSensor', layerBlockers: ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'RoadBlocks'] },
      ...soundComponents(soundSets[soundSet]),
      ...moreComponents,
    ],
    children: [
      ...partsAboveGround.map(relativeToCentreOfMass),
      { name: 'GroundCheck', position: [0, gripHeight, 0] },
      { name: 'Target' },
    ],
  };
}
