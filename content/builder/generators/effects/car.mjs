// The particle effects of a car: sparks, speed lines, nitrous flames, pickups, teleports and tyre smoke.
//
// Each effect is a tree of objects that emit particles. engine/render/ParticleEffect.h explains their settings. The list at the
// end has the paths under which the game loads the effects.
//
// Positions are relative to the car: x right, y up from the road, z forward, in metres. Times are in seconds, speeds in metres
// per second. A pair of numbers is a range from which each particle gets a random value.
import { burst, curve, fadeInAndOut, fadeOut, playOnce, particleObject } from './shapes.mjs';

const glow = 'materials/glow.json';
const puff = 'materials/smoke.json';
const shard = 'materials/shard.json';
const flame = 'materials/flame.json';
const halo = 'materials/halo.json'; // a ring that faces the camera; it mustn't reach far below the road, which would cut it off

// ---- sparks ----

// Settings that several effects share.
const sparks = {
  size: [0.05, 0.09], stretch: 0.05, colours: ['#FFC840', '#FFA030', '#FFF0B0'], gravity: 1, drag: 0.8,
  alphaOverLife: curve([0, 1], [0.6, 1], [1, 0]), material: 'materials/spark.json',
};
const flash = { speed: 0, colours: ['#FFD890'], alphaOverLife: fadeOut, material: glow };
const splinters = { size: [0.04, 0.1], spin: [-700, 700], gravity: 1, drag: 0.5, material: shard };

// When the car hits something. The particles move with the car, because the camera follows it, and fall back a little.
const hitSparks = particleObject('HitSparks', {
  ...sparks, ...playOnce(0.12), movesWithObject: true, maximum: 44,
  lifetime: [0.2, 0.55], speed: [3, 10], emission: burst(26, 32),
  shape: { form: 'sphere', radius: 0.08 }, velocity: { linear: [0, 1.5, -3] },
}, {
  children: [
    particleObject('Flash', { ...flash, ...playOnce(0.1), movesWithObject: true, lifetime: 0.1, size: [1.2, 1.6], emission: burst(1) }),
    particleObject('Splinters', {
      ...splinters, ...playOnce(0.1), movesWithObject: true,
      lifetime: [0.4, 0.7], speed: [2, 5], colours: ['#2A2E4A', '#3B4066', '#C8CCE8'], emission: burst(5, 7),
      shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [0, 2, -4] },
    }),
  ],
});

// While the car scrapes along something.
const loopSparks = particleObject('LoopSparks', {
  ...sparks, movesWithObject: true, maximum: 40,
  lifetime: [0.15, 0.42], speed: [1, 4.5], emission: { rate: 75 },
  shape: { form: 'sphere', radius: 0.12 }, velocity: { linear: [0, 1.2, -7] }, stretch: 0.06,
}, {
  children: [particleObject('Glow', { ...flash, movesWithObject: true, lifetime: [0.05, 0.09], size: [0.35, 0.8], emission: { rate: 18 } })],
});

// When the car lands after a jump. The game sets the number of particles by the length of the jump, and the colour of the
// smoke. It finds the children by their order.
const crashLand = particleObject('CrashLand', { ...playOnce(0.5), emission: { rate: 0 } }, {
  children: [
    particleObject('CarParts', {
      ...splinters, ...playOnce(0.3), size: [0.03, 0.07], maximum: 10,
      lifetime: [0.4, 0.8], speed: [2, 5], colours: ['#2A2E4A', '#6A5A4A'],
      shape: { form: 'box', radius: 0.9, scale: [1, 0, 1.6] }, velocity: { linear: [0, 1.6, 0] },
    }),
    particleObject('Ring', {
      ...playOnce(0.3), movesWithObject: true,
      lifetime: 0.3, speed: 0, size: 1.6, colours: ['#FFFFFF30'], emission: burst(1),
      sizeOverLife: curve([0, 0.5], [1, 1.4]), alphaOverLife: fadeOut, material: halo,
    }, { position: [0, 0.9, 0] }),
    particleObject('Sparks', {
      ...sparks, ...playOnce(0.2), movesWithObject: true, maximum: 24,
      lifetime: [0.2, 0.45], speed: [1, 3],
      shape: { form: 'box', radius: 1, scale: [0.8, 0, 1.8] }, velocity: { linear: [0, 1.5, -6] },
    }),
    particleObject('Smoke', {
      ...playOnce(0.2), maximum: 24,
      lifetime: [0.4, 0.8], speed: [1.5, 3.5], size: [0.45, 0.8], spin: [-60, 60], drag: 3, gravity: -0.05,
      shape: { form: 'sphere', radius: 1, scale: [1, 0.1, 1.6], hollow: 0.6 },
      sizeOverLife: curve([0, 0.6], [1, 1.7]), alphaOverLife: fadeOut, material: puff,
    }),
  ],
});

// When the car breaks an arrow sign beside the track.
const arrowHit = particleObject('ArrowHit', {
  ...splinters, ...playOnce(0.25), size: [0.08, 0.24], maximum: 20,
  lifetime: [0.6, 1], speed: [4, 10], colours: ['#FF6B2C', '#F4ECE4', '#FFC93C'], emission: burst(14, 18),
  shape: { form: 'cone', angle: 38, radius: 0.5 }, velocity: { linear: [0, 3, 6] },
}, {
  children: [particleObject('Dust', {
    ...playOnce(0.2), maximum: 5,
    lifetime: [0.3, 0.5], speed: [1, 3], size: [0.6, 0.9], colours: ['#FFFFFF40'], emission: burst(4),
    shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, 0, 8] },
    sizeOverLife: curve([0, 0.6], [1, 1.6]), alphaOverLife: fadeOut, material: puff,
  })],
});

// ---- speed ----

// Places an effect ahead of the car and turns it round, so that its particles fly towards the camera and past it.
const placementTowardsCamera = ({ distance, height }) => ({ position: [0, height, distance], rotation: [0, 180, 0] });

const dust = particleObject('DustParticles', {
  movesWithObject: true, maximum: 30,
  lifetime: [0.35, 0.6], size: [0.03, 0.08], stretch: 0.012, colours: ['#F2D0A090', '#E0B48080'],
  shape: { form: 'box', radius: 1, scale: [8, 1.6, 4] }, alphaOverLife: fadeInAndOut, material: puff,
}, placementTowardsCamera({ distance: 20, height: 1.7 }));

// Lines are brightest when they pass the camera, about two thirds into their life.
const brightestNearCamera = curve([0, 0], [0.3, 0.5], [0.7, 1], [1, 0.2]);

// Lines start on a ring around the view (`hollow`), so that none of them hides the car.
const speedLines = particleObject('SpeedLines', {
  movesWithObject: true, maximum: 40,
  lifetime: [0.2, 0.26], speed: [75, 95], size: [0.05, 0.1], stretch: 0.055, colours: ['#FFFFFFB0', '#FFFFFF80', '#D8ECFFA0'],
  emission: { rate: 0 }, shape: { form: 'disc', radius: 4.6, hollow: 0.6, scale: [1.35, 0.95, 1] },
  alphaOverLife: brightestNearCamera, material: glow,
}, {
  ...placementTowardsCamera({ distance: 15, height: 2.7 }),
  children: [
    particleObject('SpeedSmoke', {
      movesWithObject: true, maximum: 8,
      lifetime: [0.25, 0.4], speed: [40, 55], size: [0.15, 0.3], stretch: 0.06, colours: ['#FFFFFF20'],
      emission: { rate: 0 }, shape: { form: 'box', radius: 1, scale: [4, 0.2, 1] },
      alphaOverLife: fadeInAndOut, material: glow,
    }, { position: [0, -2.4, 6] }),
    particleObject('Roadside', {
      movesWithObject: true, maximum: 16,
      lifetime: [0.2, 0.26], speed: [75, 95], size: [0.06, 0.11], stretch: 0.055, colours: ['#FFFFFFB0', '#D8ECFFA0'],
      emission: { rate: 55 }, shape: { form: 'disc', radius: 4.6, hollow: 0.65, scale: [1.4, 0.3, 1] },
      alphaOverLife: brightestNearCamera, material: glow,
    }, { position: [0, -1.2, 0] }),
  ],
});

// ---- boost, drag and ramps ----

// Returns the settings of lines that run along the car's body. The game adapts the width and height of their shape to the car.
const bodyLineSettings = (colours, changes = {}) => ({
  movesWithObject: true, maximum: 36,
  lifetime: [0.24, 0.36], speed: [14, 20], size: [0.1, 0.17], stretch: 0.1, colours, emission: { rate: 100 },
  shape: { form: 'disc', radius: 0.75, hollow: 0.85 }, alphaOverLife: brightestNearCamera, material: 'materials/streak.json',
  ...changes,
});
const emberSettings = (colours) => ({
  movesWithObject: true, maximum: 16,
  lifetime: [0.3, 0.5], speed: [7, 14], size: [0.08, 0.16], stretch: 0.03, colours,
  shape: { form: 'disc', radius: 0.75, hollow: 0.7 }, alphaOverLife: fadeOut, material: glow,
});
const aheadOfCar = placementTowardsCamera({ distance: 2.3, height: 0.8 });

const booster = particleObject('Booster', emberSettings(['#FFE070', '#FF9A3C']), {
  ...aheadOfCar,
  children: [particleObject('Lines', bodyLineSettings(['#FF5A1C', '#FF9A2C', '#FFC040']))],
});

// The lines run forwards, from behind the car, as if they pulled it back.
const draggingLines = bodyLineSettings(['#B060FF', '#FF4D8A'], {
  ...playOnce(0.3), speed: [5, 9], lifetime: [0.3, 0.5], size: [0.12, 0.2], stretch: 0.12,
});
const dragger = particleObject('Dragger', null, { children: [particleObject('Lines', draggingLines, { position: [0, 0.8, -2.4] })] });

const rampLines = bodyLineSettings(['#46E0FF', '#B8F6FF', '#FFFFFF'], { shape: { form: 'disc', radius: 1.25, hollow: 0.9 } });
const rampBoost = particleObject('RampBoost', null, {
  children: [particleObject('Embers', emberSettings(['#46E0FF', '#FFFFFF']), {
    ...aheadOfCar,
    children: [particleObject('Lines', rampLines)],
  })],
});

// ---- nitrous ----

// Returns the flame behind one of the two exhaust pipes, with a light around it. `side` is -1 for the left pipe and 1 for the
// right one.
function nitrousFlameObject(side, { length, width, coreColours, edgeColours }) {
  const burning = {
    movesWithObject: true, maximum: 4,
    lifetime: [0.05, 0.08], stretch: 0.1, angle: 0, shape: { form: 'disc', radius: 0.015 }, material: flame,
  };
  const outerFlame = {
    ...burning, speed: [length * 7, length * 11], size: [width, width * 1.25], colours: edgeColours, emission: { rate: 50 },
  };
  const core = {
    ...burning, speed: [length * 4, length * 7], size: [width * 0.5, width * 0.6], colours: coreColours, emission: { rate: 45 },
  };
  const transparentEdgeColours = edgeColours.map((colour) => `${colour}B0`);
  const light = {
    ...burning, stretch: 0, speed: 0, size: [width * 1.8, width * 3], colours: transparentEdgeColours, emission: { rate: 36 }, material: glow,
  };
  return particleObject(side < 0 ? 'Left' : 'Right', outerFlame, {
    position: [side * 0.46, 0, 0], rotation: [-4, 180, 0],
    children: [particleObject('Core', core), particleObject('Light', light)],
  });
}

// `flameLook` describes the flames, see nitrousFlameObject(). `lineColours` are the colours of embers and passing air. `ignitionColours`
// are those of the flash at the start.
function nitrousEffect(name, { lineColours, ignitionColours, ...flameLook }) {
  const fallingEmbers = {
    maximum: 30,
    lifetime: [0.15, 0.4], speed: [1, 4], size: [0.05, 0.09], stretch: 0.03, colours: lineColours, emission: { rate: 55 },
    shape: { form: 'box', radius: 0.5 }, alphaOverLife: fadeOut, material: glow,
  };
  const ignition = {
    ...playOnce(0.3), movesWithObject: true,
    lifetime: 0.25, speed: 0, size: 2.2, colours: ignitionColours, emission: burst(1),
    sizeOverLife: curve([0, 0.2], [1, 1]), alphaOverLife: fadeOut, material: halo,
  };
  const passingAir = {
    movesWithObject: true, maximum: 40,
    lifetime: [0.16, 0.21], speed: [95, 125], size: [0.07, 0.13], stretch: 0.055, colours: lineColours, emission: { rate: 130 },
    shape: { form: 'disc', radius: 4.4, hollow: 0.6, scale: [1.35, 0.95, 1] }, alphaOverLife: brightestNearCamera, material: glow,
  };
  return particleObject(name, null, {
    position: [0, 0.34, -2.15], // The game moves the flames to the exhaust pipes of the car.
    children: [particleObject('Embers', fallingEmbers, {
      children: [
        nitrousFlameObject(-1, flameLook), nitrousFlameObject(1, flameLook),
        particleObject('Ignition', ignition, { position: [0, 0.6, 0] }),
        particleObject('Rush', passingAir, placementTowardsCamera({ distance: 17, height: 2.4 })),
      ],
    })],
  });
}

const nitrousMin = nitrousEffect('NitrousMin', {
  length: 1.1, width: 0.3, coreColours: ['#FFFFFF'], edgeColours: ['#2C8CFF', '#46C8FF'],
  lineColours: ['#60D0FF80', '#B0E8FF80'], ignitionColours: ['#60C0FF90'],
});
const nitrousMax = nitrousEffect('NitrousMax', {
  length: 1.9, width: 0.4, coreColours: ['#FFFFFF', '#FFE8FF'], edgeColours: ['#9040FF', '#4C5CFF'],
  lineColours: ['#C080FFA0', '#FF9AE8A0', '#80C0FFA0'], ignitionColours: ['#C080FFC0'],
});

// ---- pickups ----

// When the car takes a pickup: small signs rise around it, with a ring of light and sparkles in `lightColour`. `signSettings`
// change the signs. When the car is recharged, the game sets the colour of the signs, and adapts their area to the car.
function pickupEffect(name, lightColour, signSettings) {
  const signs = {
    ...playOnce(0.6), movesWithObject: true, maximum: 22,
    lifetime: [0.5, 0.9], speed: 0, size: [0.26, 0.4], angle: [-12, 12], emission: burst(12, 15),
    shape: { form: 'box', radius: 0.5, scale: [2.6, 0.9, 2], position: [0, 0, -0.9] }, velocity: { linear: [0, 1.8, 0] },
    sizeOverLife: curve([0, 0.2], [0.2, 1.15], [0.8, 1], [1, 0.3]), alphaOverLife: curve([0, 1], [0.7, 1], [1, 0]),
    ...signSettings,
  };
  const ringOfLight = {
    ...playOnce(0.5), movesWithObject: true,
    lifetime: 0.45, speed: 0, size: 2.9, colours: [`${lightColour}90`], emission: burst(1),
    sizeOverLife: curve([0, 0.3], [1, 1]), alphaOverLife: fadeOut, material: halo,
  };
  const sparkles = {
    ...playOnce(0.5), movesWithObject: true, maximum: 20,
    lifetime: [0.25, 0.5], speed: [1, 3], size: [0.03, 0.06], stretch: 0.05, colours: [lightColour, '#FFFFFF'], emission: burst(16),
    shape: { form: 'sphere', radius: 1, hollow: 0.7, scale: [1, 0.6, 2] }, velocity: { linear: [0, 2, 0] },
    alphaOverLife: fadeOut, material: glow,
  };
  return particleObject(name, null, {
    children: [particleObject('Signs', signs, {
      position: [0, 0.8, 0],
      children: [particleObject('Halo', ringOfLight, { position: [0, 0.3, 0] }), particleObject('Sparkle', sparkles)],
    })],
  });
}

const recharge = pickupEffect('Recharge', '#FFFFFF', { material: 'materials/bolt.json' });
const repair = pickupEffect('Repair', '#6DFA4A', { colours: ['#6DFA4A', '#C8FFB8'], material: 'materials/plus.json' });
const activationCode = pickupEffect('ActivationCode', '#FF6B2C', { colours: ['#FFC93C', '#FFFFFF'], material: 'materials/key.json' });
const coinPickupEffect = (name, lightColour, material) => pickupEffect(name, lightColour, { size: [0.36, 0.5], material });

// When the car takes a key, two lights fly from it to the mystery box. They circle each other.
function keyLightObject(name, x, colours) {
  return particleObject(name, {
    playsWhenActivated: true, maximum: 120,
    lifetime: [0.7, 1.1], speed: [0, 0.6], size: [0.16, 0.34], colours, emission: { rate: 0, ratePerMetre: 2.2 },
    shape: { form: 'sphere', radius: 0.1 }, sizeOverLife: fadeOut, alphaOverLife: fadeOut, material: glow,
  }, { position: [x, 0, 0] });
}
const keyTrail = {
  name: 'KeyTrail', components: [{ type: 'KeyTrail', rotator1: 'Light_0', rotator2: 'Light_1', rotatorSpeed: 4, moveSpeed: 65 }],
  children: [
    keyLightObject('Light_0', -0.6, ['#FF8A2C', '#FFFFFF']),
    keyLightObject('Light_1', 0.6, ['#FFC93C', '#FFF0B0']),
    particleObject('Head', {
      playsWhenActivated: true, movesWithObject: true, maximum: 8,
      lifetime: 0.2, speed: 0, size: [1.1, 1.6], colours: ['#FFC93C90'], emission: { rate: 25 }, alphaOverLife: fadeOut, material: glow,
    }),
  ],
};

// ---- teleports ----

// Rings and sparkles that shrink towards the car when it disappears, and grow away from it when it appears again.
function teleportEffect(name, { shrinks }) {
  const ringSizeOverLife = shrinks ? curve([0, 1.1], [1, 0.1]) : curve([0, 0.1], [1, 1.1]);
  const sparkleSpeed = shrinks ? -4 : 4; // away from the middle
  const rings = {
    ...playOnce(0.7), movesWithObject: true, maximum: 5,
    lifetime: 0.5, speed: 0, size: 2.3, colours: ['#7A4BFFA0', '#36C0FFA0'],
    emission: { rate: 0, bursts: [{ time: 0, minimum: 1, maximum: 1, cycles: 4, interval: 0.13 }] },
    sizeOverLife: ringSizeOverLife, alphaOverLife: fadeInAndOut, material: halo,
  };
  const sparkles = {
    ...playOnce(0.6), movesWithObject: true, maximum: 40,
    lifetime: [0.3, 0.5], speed: 0, size: [0.05, 0.09], stretch: 0.06, colours: ['#B090FF', '#80F0FF', '#FFFFFF'], emission: { rate: 60 },
    shape: { form: 'disc', radius: 1.6, hollow: 0.8 }, velocity: { radial: sparkleSpeed }, alphaOverLife: fadeInAndOut, material: glow,
  };
  const light = { ...flash, ...playOnce(0.2), movesWithObject: true, lifetime: 0.25, size: 3, colours: ['#8090FF80'], emission: burst(1) };
  const ringObject = particleObject('Ring', rings, { children: [particleObject('Swirl', sparkles), particleObject('Flash', light)] });
  return particleObject(name, null, { children: [ringObject] });
}

// ---- tyre smoke ----

const smoke = { maximum: 30, spin: [-50, 50], drag: 1.2, alphaOverLife: curve([0, 0.3], [0.08, 1], [0.45, 0.62], [1, 0]), material: puff };

// While the car drifts. The game replaces most of these settings, see UpdateDriftSmoke() in ParticlesController.cpp.
const tyreSmoke = particleObject('TyreSmoke', {
  ...smoke, colours: ['#DCDCDC00'],
  lifetime: 1, speed: 0, size: 0.25, gravity: -0.05, emission: { rate: 30 },
  shape: { form: 'sphere', radius: 0.01 }, velocity: { linear: [0, 0.25, 0] }, sizeOverLife: curve([0, 1.6], [0.25, 4], [1, 7]),
});

// The game turns the objects of the following effects, so that their x axis points in the car's forward direction.
const brakeSmoke = particleObject('BrakeSmoke', {
  ...smoke, colours: ['#DCDCDC80'], maximum: 14,
  lifetime: [0.4, 0.7], speed: [0.2, 0.6], size: [0.3, 0.45], gravity: -0.06, emission: { rate: 18 },
  shape: { form: 'sphere', radius: 0.08 }, velocity: { linear: [-1.2, 0, 0] }, sizeOverLife: curve([0, 0.7], [1, 2.2]),
});

const burnOutCloudObject = (name, { size, rate, backwardSpeed }) => particleObject(name, {
  ...smoke, colours: ['#DCDCDC70'], maximum: 10,
  lifetime: [0.7, 1.1], speed: [0.2, 0.8], size, gravity: -0.08, emission: { rate, ratePerMetre: 0.25 },
  shape: { form: 'sphere', radius: 0.2 }, velocity: { linear: [-backwardSpeed, 0, 0] }, sizeOverLife: curve([0, 0.6], [1, 2]),
});

// When the wheels spin before the start, and when they throw up sand. The faster the car, the more sand flies (`ratePerMetre`).
const burnOut = particleObject('BurnOutSmoke', {
  ...smoke, colours: ['#E4E4E490'], maximum: 26,
  lifetime: [0.5, 0.85], speed: [0.3, 0.9], size: [0.35, 0.55], gravity: -0.05, emission: { rate: 20, ratePerMetre: 1 },
  shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [-2, 0, 0] }, sizeOverLife: curve([0, 0.6], [1, 2.8]),
}, {
  children: [
    burnOutCloudObject('Cloud_1', { size: [0.5, 0.8], rate: 2, backwardSpeed: 2.6 }),
    burnOutCloudObject('Cloud_2', { size: [0.4, 0.7], rate: 3, backwardSpeed: 1.4 }),
  ],
});

// All effects, by the paths under which the game loads them.
export const carEffects = {
  'GameVfxGraph/HitSparks': hitSparks,
  'GameVfxGraph/LoopSparks': loopSparks,
  'GameVfxGraph/NitrousMin': nitrousMin,
  'GameVfxGraph/NitrousMax': nitrousMax,
  'GameVFXs/CrashLand': crashLand,
  'GameVFXs/ArrowHit': arrowHit,
  'GameVFXs/DustParticles': dust,
  'GameVFXs/SpeedLines': speedLines,
  'GameVFXs/Booster': booster,
  'GameVFXs/Dragger': dragger,
  'GameVFXs/RampBoost': rampBoost,
  'GameVFXs/Recharge': recharge,
  'GameVFXs/Repair': repair,
  'GameVFXs/UT': coinPickupEffect('UT', '#FFC93C', 'materials/coin-zc.json'),
  'GameVFXs/QP': coinPickupEffect('QP', '#1CC8B7', 'materials/coin-qp.json'),
  'GameVFXs/ActivationCode': activationCode,
  'GameVFXs/KeyTrail': keyTrail,
  'GameVFXs/TeleportIn': teleportEffect('TeleportIn', { shrinks: true }),
  'GameVFXs/TeleportOut': teleportEffect('TeleportOut', { shrinks: false }),
  'GameVFXs/TyreSmoke_Final': tyreSmoke,
  'GameVFXs/TyreSmoke_Brake': brakeSmoke,
  'GameVFXs/BurnOutSmoke': burnOut,
};
