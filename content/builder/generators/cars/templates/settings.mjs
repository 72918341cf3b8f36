// Makes the CarSettings component of a car: how it drives, how its engine and tyres sound, and where texts are shown.
import { curve } from '../../effects/shapes.mjs';
import { captionSize, captionY } from './displays.mjs';

// Returns the settings of a car. `car` is the content of its JSON file.
// `tuning` is the content of source/cars/tuning.json. Its values apply to all cars, unless "tuning" in the car's JSON file replaces them.
export function carSettingsComponent(car, tuning) {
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
    vehicleWidth: halfWidth, vehicleLength: halfLength, // the game expects half the size
    shieldGO: 'Shield', crossHairRange: 'CrossHairRange', CarLocalVolumeProfile: 'CarLocalVolume',
    introShowCaseName: [0, height + 0.7, 0], playerNameOnCar: [0, height + 0.45, 0], policeCarIndicatorPos: [0, height + 0.1, 0],
    wheelPositions: [0, 1, 2, 3].map((i) => `WheelPositions/Wheel_${i}`),
    carSuspension: {
      carBody: 'BaseCar', xAxisBackCurve: leanOverTime, xAxisFrontCurve: leanOverTime, zAxisLeftCurve: leanOverTime, zAxisRightCurve: leanOverTime,
    },
    nearMissCheck: 'NearMissCheck',
    commentaryTemplate: 'cars/templates/CarCommentary.json',
    comObjPosition: [-halfWidth - captionSize.width / 2 - 0.2, captionY, 0], // to the left of the car, low enough not to hide the road ahead
  }, tuning.all, car.tuning);
}

// Returns the speed of the engine over the speed of the car, both as fractions of their maximum. The engine speeds up in each
// gear and slows down at each gear change. `gearChanges` are the speeds of the car at which it changes gears; the last one is 1.
function engineSpeedCurve(gearChanges) {
  const idleSpeed = 0.11;
  const durationOfChange = 0.012; // the car gets faster by this until the next gear is in
  const points = [[0, idleSpeed]]; // [speed of the car, speed of the engine]
  gearChanges.forEach((carSpeed, i) => {
    const speedBeforeChange = 0.9 + 0.02 * i;
    points.push([carSpeed, speedBeforeChange]);

    const nextChange = gearChanges[i + 1];
    if (!nextChange) return; // there is no further gear
    const speedAfterChange = (0.9 * carSpeed) / nextChange + 0.04;
    points.push([carSpeed + durationOfChange, speedAfterChange]);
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

// Returns the sounds of the tyres on one kind of ground. `tag` is the tag of the ground's objects.
const tyreSounds = (tag, brakeSound, groundSound) =>
  ({ tag, brakeSound: `sounds/car/${brakeSound}.wav`, groundSound: `sounds/car/${groundSound}.wav` });
const hitGround = [
  tyreSounds('Road', 'screech', 'road'),
  tyreSounds('RoadRamp', 'screech', 'road'),
  tyreSounds('Ground', 'gravel', 'gravel'),
  tyreSounds('Sand', 'sand', 'sand'),
];

// How far the body leans while the driver accelerates, brakes or steers, as a fraction of the maximum in "carSuspension" of the tuning.
// The time is in seconds. The body leans all the way at first, and then returns about half of it.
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
