// Makes the CarSettings component of a car, and the objects with its sounds.
import { curve } from '../../effects/shapes.mjs';
import { captionSize } from './car.mjs';

// ---- CarSettings ----

// Returns the settings of a car.
//   car     record from source/cars/
//   tuning  source/cars/tuning.json; its values apply to all cars, unless the car's own `tuning` replaces them
export function settingsOf(car, tuning) {
  const { wheels, height, halfWidth, halfLength, gearChanges = [0.15, 0.27, 0.41, 0.58, 0.78, 1] } = car;
  return merge({
    type: 'CarSettings',
    carWheels: { setting: { radiusFront: wheels.radius, radiusRear: wheels.rearRadius ?? wheels.radius } },
    carPerformance: { curve: engineSpeedCurve(gearChanges) },
    carSounds: {
      carSoundsTemplate: `cars/templates/${car.growls ? 'CarSoundsGrowling' : 'CarSounds'}.json`,
      carEngineSounds,
    },
    hitGround,
    vehicleWidth: halfWidth, vehicleLength: halfLength,
    shieldGO: 'Shield', crossHairRange: 'CrossHairRange', CarLocalVolumeProfile: 'CarLocalVolume',
    introShowCaseName: [0, height + 0.7, 0], playerNameOnCar: [0, height + 0.45, 0], policeCarIndicatorPos: [0, height + 0.1, 0],
    wheelPositions: [0, 1, 2, 3].map((i) => `WheelPositions/Wheel_${i}`),
    carSuspension: {
      carBody: 'BaseCar', xAxisBackCurve: leanOverTime, xAxisFrontCurve: leanOverTime, zAxisLeftCurve: leanOverTime, zAxisRightCurve: leanOverTime,
    },
    nearMissCheck: 'NearMissCheck',
    commentaryTemplate: 'cars/templates/CarCommentary.json',
    comObjPosition: [-halfWidth - captionSize[0] / 2 - 0.2, 0.42, 0], // to the left of the car, low enough not to hide the road ahead
  }, tuning.all, car.tuning);
}

// Returns the speed of the engine over the speed of the car, both as fractions of their maximum. The engine speeds up in each
// gear and slows down at each gear change. `gearChanges` are the speeds of the car at which it changes gears.
function engineSpeedCurve(gearChanges) {
  const points = [[0, 0.11]];
  gearChanges.forEach((carSpeed, i) => {
    points.push([carSpeed, 0.9 + 0.02 * i]);
    const nextChange = gearChanges[i + 1];
    if (nextChange) points.push([carSpeed + 0.012, (0.9 * carSpeed) / nextChange + 0.04]);
  });
  return curve(...points);
}

const engineSound = (name) => `sounds/engine/${name}.wav`;
const carEngineSounds = {
  idleClip: engineSound('idle'),
  lowOffClip: engineSound('low-off'),
  lowOnClip: engineSound('low-on'),
  midOffClip: engineSound('mid-off'),
  midOnClip: engineSound('mid-on'),
  highOffClip: engineSound('high-off'),
  highOnClip: engineSound('high-on'),
};

// The sounds of the tyres on each kind of ground.
const tyreSounds = (tag, brakeSound, groundSound) =>
  ({ tag, brakeSound: `sounds/car/${brakeSound}.wav`, groundSound: `sounds/car/${groundSound}.wav` });
const hitGround = [
  tyreSounds('Road', 'screech', 'road'),
  tyreSounds('RoadRamp', 'screech', 'road'),
  tyreSounds('Ground', 'gravel', 'gravel'),
  tyreSounds('Sand', 'sand', 'sand'),
];

// How far the body leans after the driver accelerates, brakes or steers. The time is in seconds. The body first leans all the
// way, and then returns about half of it.
const leanOverTime = { keys: [{ time: 0, value: 0.2 }, { time: 0.3, value: 1 }, { time: 1.4, value: 0.45 }] };

// Returns `base` with the values of `changes`. Objects are merged field by field; all other values, also lists, are replaced.
function merge(base, ...changes) {
  const isObject = (value) => value && typeof value === 'object' && !Array.isArray(value);
  const result = { ...base };
  for (const change of changes)
    for (const [name, value] of Object.entries(change ?? {}))
      result[name] = isObject(value) && isObject(result[name]) ? merge(result[name], value) : value;
  return result;
}

// ---- sounds ----

// Returns the object with all sounds of the local car in a race. `growls` is true for cars with the powerful engine sound:
// then three sounds follow the throttle instead of one.
export function soundsOf({ growls = false } = {}) {
  return {
    name: 'CarSounds',
    children: [
      { name: 'Combustion', components: [{ type: 'EngineSound', output: 'audio/mixer.json#CarEngine' }] },
      soundObject('Brake', 'car/screech', { loop: true, volume: 0 }),
      soundObject('Horn', 'car/horn', { loop: true, volume: 0.7 }),
      soundObject('CollisionStay', 'car/scrape', { loop: true, volume: 0.6 }),
      soundObject('NitroHigh', 'car/nitrous-high', { loop: true, volume: 0.8 }),
      soundObject('NitroGas', 'car/nitrous-gas', { volume: 0.8 }),
      soundObject('NitroLow', 'car/nitrous-low', { loop: true, volume: 0.8 }),
      { name: 'AccelSound', ...(growls ? growlingThrottleSounds : throttleSound) },
      { name: 'EngineSound', ...speedSounds },
    ],
  };
}

const soundObject = (name, clip, settings) => ({
  name,
  components: [{ type: 'AudioSource', clip: `sounds/${clip}.wav`, output: 'audio/mixer.json#CarEngine', ...settings }],
});

// These loops always play. The components below change their volumes.
const engineLoop = (name, clip) => soundObject(name, clip, { loop: true, playsAtStart: true, volume: 0, keepsVoice: true });
const engineLoops = [engineLoop('Low', 'engine/low-on'), engineLoop('Medium', 'engine/mid-on'), engineLoop('High', 'engine/high-on')];
const loopReferences = { lowAccelerationAudioSource: 'Low', mediumAccelerationAudioSource: 'Medium', highAccelerationAudioSource: 'High' };

// Each curve sets the volume and the pitch of a loop. They depend on the throttle, from 0 to 1.
const throttleSound = {
  components: [{
    type: 'AccelAudioController', mediumAccelerationAudioSource: 'Medium',
    mediumAccelCurve: curve([0.1, 0.25], [0.5, 0.55], [1, 0.85]),
  }],
  children: [engineLoop('Medium', 'engine/mid-on')],
};
const growlingThrottleSounds = {
  components: [{
    type: 'MetalXAudioController', ...loopReferences,
    lowAccelCurve: curve([0.3, 0.5], [0.6, 0.62], [1, 0.5]),
    mediumAccelCurve: curve([0.3, 0], [0.6, 0.4], [1, 0.72]),
    highAccelCurve: curve([0.3, 0], [0.8, 0], [1, 0.5]),
  }],
  children: engineLoops,
};

// Here, volume and pitch depend on the speed of the car, as a fraction of its top speed.
const speedSounds = {
  components: [{
    type: 'EngineAudioController', ...loopReferences,
    lowAccelCurve: curve([0.2, 0.7], [0.45, 0.95], [0.6, 0]),
    mediumAccelCurve: curve([0.2, 0], [0.4, 0.1], [0.6, 0.85], [0.8, 0]),
    highAccelCurve: curve([0.2, 0], [0.6, 0.1], [0.8, 0.85], [1, 1]),
  }],
  children: engineLoops,
};
