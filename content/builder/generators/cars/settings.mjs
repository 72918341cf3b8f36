import { captionSize } from './templates.mjs';

// The car's CarSettings component, without its tuning.
const through = (points) => ({
  keys: points.map(([time, value], i) => {
    const slope = (from, to) => (from && to ? (to[1] - from[1]) / (to[0] - from[0]) : 0);
    return { time, value, inTangent: slope(points[i - 1], points[i]), outTangent: slope(points[i], points[i + 1]) };
  }),
});

// The share of the engine's revolutions over the share of the top speed: it climbs in every gear and falls at each change.
function gearbox(changes) {
  const points = [[0, 0.11]];
  changes.forEach((change, i) => {
    points.push([change, 0.9 + 0.02 * i]);
    if (i + 1 < changes.length) points.push([change + 0.012, (0.9 * change) / changes[i + 1] + 0.04]);
  });
  return through(points);
}

const isRecord = (value) => value && typeof value === 'object' && !Array.isArray(value);
export function merge(base, ...changes) {
  const result = { ...base };
  for (const change of changes)
    for (const [name, value] of Object.entries(change ?? {})) result[name] = isRecord(value) && isRecord(result[name]) ? merge(result[name], value) : value;
  return result;
}

export function settingsOf(car, tuning) {
  const { wheels, height, gearChanges = [0.15, 0.27, 0.41, 0.58, 0.78, 1] } = car;
  const surface = (tag, brakeSound, groundSound) => ({ tag, brakeSound: `sounds/car/${brakeSound}.wav`, groundSound: `sounds/car/${groundSound}.wav` });
  const engine = (name) => `sounds/engine/${name}.wav`;
  const lean = { keys: [{ time: 0, value: 0.2 }, { time: 0.3, value: 1 }, { time: 1.4, value: 0.45 }] };
  return merge({
    type: 'CarSettings',
    carWheels: { setting: { radiusFront: wheels.radius, radiusRear: wheels.rearRadius ?? wheels.radius } },
    carPerformance: { curve: gearbox(gearChanges) },
    carSounds: {
      carSoundsTemplate: `cars/templates/${car.growls ? 'CarSoundsGrowling' : 'CarSounds'}.json`,
      carEngineSounds: {
        idleClip: engine('idle'), lowOffClip: engine('low-off'), lowOnClip: engine('low-on'), midOffClip: engine('mid-off'),
        midOnClip: engine('mid-on'), highOffClip: engine('high-off'), highOnClip: engine('high-on'),
      },
    },
    hitGround: [surface('Road', 'screech', 'road'), surface('RoadRamp', 'screech', 'road'), surface('Ground', 'gravel', 'gravel'), surface('Sand', 'sand', 'sand')],
    vehicleWidth: car.halfWidth, vehicleLength: car.halfLength,
    shieldGO: 'Shield', crossHairRange: 'CrossHairRange', CarLocalVolumeProfile: 'CarLocalVolume',
    introShowCaseName: [0, height + 0.7, 0], playerNameOnCar: [0, height + 0.45, 0], policeCarIndicatorPos: [0, height + 0.1, 0],
    wheelPositions: [0, 1, 2, 3].map((i) => `WheelPositions/Wheel_${i}`),
    carSuspension: { carBody: 'BaseCar', xAxisBackCurve: lean, xAxisFrontCurve: lean, zAxisLeftCurve: lean, zAxisRightCurve: lean },
    nearMissCheck: 'NearMissCheck',
    commentaryTemplate: 'cars/templates/CarCommentary.json', comObjPosition: [-car.halfWidth - captionSize[0] / 2 - 0.2, 0.42, 0], // under the road ahead, as it is seen
  }, tuning.all, car.tuning);
}

// What a race adds to the local car: all of its sounds. One that growls answers the throttle with three loops instead of one.
export function soundsOf({ growls = false } = {}) {
  const source = (name, clip, more) => ({
    name, components: [{ type: 'AudioSource', clip: `sounds/${clip}.wav`, output: 'audio/mixer.json#CarEngine', ...more }],
  });
  const layer = (name, clip) => source(name, clip, { loop: true, playsAtStart: true, volume: 0, keepsVoice: true });
  const throttle = growls ? {
    components: [{
      type: 'MetalXAudioController', lowAccelerationAudioSource: 'Low', mediumAccelerationAudioSource: 'Medium', highAccelerationAudioSource: 'High',
      lowAccelCurve: through([[0.3, 0.5], [0.6, 0.62], [1, 0.5]]),
      mediumAccelCurve: through([[0.3, 0], [0.6, 0.4], [1, 0.72]]),
      highAccelCurve: through([[0.3, 0], [0.8, 0], [1, 0.5]]),
    }],
    children: [layer('Low', 'engine/low-on'), layer('Medium', 'engine/mid-on'), layer('High', 'engine/high-on')],
  } : {
    components: [{ type: 'AccelAudioController', mediumAccelerationAudioSource: 'Medium', mediumAccelCurve: through([[0.1, 0.25], [0.5, 0.55], [1, 0.85]]) }],
    children: [layer('Medium', 'engine/mid-on')],
  };
  return {
    name: 'CarSounds',
    children: [
      { name: 'Combustion', components: [{ type: 'EngineSound', output: 'audio/mixer.json#CarEngine' }] },
      source('Brake', 'car/screech', { loop: true, volume: 0 }),
      source('Horn', 'car/horn', { loop: true, volume: 0.7 }),
      source('CollisionStay', 'car/scrape', { loop: true, volume: 0.6 }),
      source('NitroHigh', 'car/nitrous-high', { loop: true, volume: 0.8 }),
      source('NitroGas', 'car/nitrous-gas', { volume: 0.8 }),
      source('NitroLow', 'car/nitrous-low', { loop: true, volume: 0.8 }),
      { name: 'AccelSound', ...throttle },
      {
        name: 'EngineSound',
        components: [{
          type: 'EngineAudioController', lowAccelerationAudioSource: 'Low', mediumAccelerationAudioSource: 'Medium', highAccelerationAudioSource: 'High',
          lowAccelCurve: through([[0.2, 0.7], [0.45, 0.95], [0.6, 0]]),
          mediumAccelCurve: through([[0.2, 0], [0.4, 0.1], [0.6, 0.85], [0.8, 0]]),
          highAccelCurve: through([[0.2, 0], [0.6, 0.1], [0.8, 0.85], [1, 1]]),
        }],
        children: [layer('Low', 'engine/low-on'), layer('Medium', 'engine/mid-on'), layer('High', 'engine/high-on')],
      },
    ],
  };
}
