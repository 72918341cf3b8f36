// Writes the objects with the sounds of the local player's car.
import { curve } from '../../effects/shapes.mjs';

export function writeSounds(output) {
  output.writeTemplate('CarSounds', soundsObject(throttleSound));
  output.writeTemplate('CarSoundsGrowling', soundsObject(growlingThrottleSounds));
}

// Metres between the car and the camera up to which the engine has its full volume. The engine must also be heard at the finish, where the
// camera waits up to 35 m away.
const fullVolumeDistance = 20;

// The game looks for the objects by their names.
function soundsObject(throttleSounds) {
  return {
    name: 'CarSounds',
    children: [
      {
        name: 'Combustion',
        components: [{ type: 'EngineSound', output: 'audio/mixer.json#CarEngine', minimumDistance: fullVolumeDistance }],
      },
      soundObject('Brake', 'car/screech', { loop: true, volume: 0 }),
      soundObject('Horn', 'car/horn', { loop: true, volume: 0.7 }),
      soundObject('CollisionStay', 'car/scrape', { loop: true, volume: 0.6 }),
      soundObject('NitroHigh', 'car/nitrous-high', { loop: true, volume: 0.8 }),
      soundObject('NitroGas', 'car/nitrous-gas', { volume: 0.8 }),
      soundObject('NitroLow', 'car/nitrous-low', { loop: true, volume: 0.8 }),
      { name: 'AccelSound', ...throttleSounds },
      { name: 'EngineSound', ...speedSounds },
    ],
  };
}

const soundObject = (name, clip, settings) => ({
  name,
  components: [{ type: 'AudioSource', clip: `sounds/${clip}.wav`, output: 'audio/mixer.json#CarEngine', ...settings }],
});

// ---- simple engine sounds ----

// The game only plays these if `Combustion` is removed from the object above. Usually, that component makes the sound of the engine from
// the clips in settings.mjs.

// The component next to these loops changes their volumes.
const engineLoop = (name, clip) => soundObject(name, clip, { loop: true, playsAtStart: true, volume: 0, keepsVoice: true });
const engineLoops = [engineLoop('Low', 'engine/low-on'), engineLoop('Medium', 'engine/mid-on'), engineLoop('High', 'engine/high-on')];
const loopReferences = { lowAccelerationAudioSource: 'Low', mediumAccelerationAudioSource: 'Medium', highAccelerationAudioSource: 'High' };

// Each curve sets both the volume and the pitch of a loop. They depend on the throttle, from 0 to 1.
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
