// What a vehicle needs to be driven by the game: a body on sprung wheels, a driver with its tracker and sensor.

// Through [[time, value], ...], straight between them.
const lines = (points) => ({
  keys: points.map(([time, value], i) => {
    const slope = (a, b) => (a && b ? (b[1] - a[1]) / (b[0] - a[0]) : 0);
    return { time, value, inTangent: slope(points[i - 1], points[i]), outTangent: slope(points[i], points[i + 1]) };
  }),
});

const travel = 0.2;  // m of the springs; the weight presses them in by half
const middle = 0.55; // m from the ground to the vehicle's own place, which is its centre of mass
const lower = (node) => ({ ...node, position: [0, 1, 2].map((axis) => (node.position?.[axis] ?? 0) - (axis === 1 ? middle : 0)) });

// Curves of the driver; see AiCarContrtoller.h for what they run over.
const turnCurve = (kind) => lines([[0, kind === 'Car' ? 0.15 : 0.9], [0.06, kind === 'Car' ? 0.3 : 0.55], [0.12, 0.5], [0.3, 0.9], [1, 1]]);
const driftCurve = lines([[0, 1], [1, 1]]);
// A force that stops more than the whole sliding in a step would throw the vehicle about; the gains differ.
const frictionCurve = (kind) => lines(kind === 'Car' ? [[0, 0], [0.01, 0.1], [0.03, 0.4], [0.1, 1]] : [[0, 0], [0.01, 0.06], [0.03, 0.25], [0.1, 1]]);

// Each wheel: its collider, and as first child the model that follows the spring and the steering.
//   wheels: [{ name, x, z, radius, model }], in pairs from front to back; model: the part that spins
function wheelNodes(wheels, { mass, grip }) {
  const load = (mass * 9.81) / wheels.length;
  return wheels.map(({ name, x, z, radius, model }) => ({
    name, position: [x, radius + travel / 2, z],
    components: [{
      type: 'WheelCollider', radius, mass: 20, suspensionDistance: travel, suspension: { spring: load / (travel / 2), damper: (mass * 8.8) / wheels.length, targetPosition: 0.5 },
      forwardFriction: { extremumSlip: 0.1, extremumValue: grip, asymptoteSlip: 0.5, asymptoteValue: grip * 0.85, stiffness: 1 }, sidewaysFriction: { stiffness: 0 },
      ...(wheels.length === 2 && { forceApplicationPoint: middle }), // through the centre of mass: they hold nothing upright
    }],
    children: [{ name: 'Model', position: [0, -travel / 2, 0], children: [model] }],
  }));
}

// The game changes the material of a view's first part: what shines by itself has to be that one.
export function withFirst(slot, mesh) {
  mesh.polygons.sort((a, b) => (b.slot === slot) - (a.slot === slot));
  return mesh;
}

// What each kind is heard by while it drives, and when the player's car hits it.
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

// What is seen of its lamps by night. `lamps`: [m to each side, up, ahead, behind], and those behind to each side and up if elsewhere.
function nightLights([x, y, front, rear, tailX = x, tailY = y]) {
  const shine = (name, [aside, ...at], size, colour) => (aside ? [-aside, aside] : [0]).map((side, i) => ({ name: `${name}_${i}`, position: [side, ...at], components: [{ type: 'Decal', facesCamera: true, size: [size, size], colour, material: 'cars/materials/shine.json' }] }));
  return {
    name: 'NightLights', active: false, children: [
      ...shine('Head', [x, y, front + 0.1], 0.9, '#FFE9BEB0'), ...shine('Tail', [tailX, tailY, -rear - 0.1], 0.7, '#FF2A3CA0'),
      { name: 'Beam', position: [0, 0.04, front + 5.2], components: [{ type: 'Decal', size: [x ? 6 : 3, 11], colour: '#FFD08AB0', material: 'cars/materials/beam.json' }] },
    ],
  };
}

// `kind`: Car, Bot or Police_Car; `accel`: N·m a wheel in a chase; `size`: [width, length]; `spinning`: path from a wheel's Model to what turns with it;
// `looks`: children; `driver`, `more`: fields of the driver and further components; `grounded`: m over the centre of mass
// where the road holds it sideways; `voice`: what it sounds like; `lamps`: see above.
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
      ...[...looks, ...(lamps ? [nightLights(lamps)] : []), ...wheelNodes(wheels, { mass, grip })].map(lower),
      lower({ name: 'Collider', tag, layer, components: [{ type: 'MeshCollider', mesh: hull, isConvex: true, friction: 0.1 }] }),
      { name: 'GroundCheck', position: [0, grounded, 0] }, { name: 'Target' },
    ],
  };
}
