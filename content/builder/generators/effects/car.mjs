import { burst, comesAndGoes, curve, fades, once, part } from './shapes.mjs';

// Positions are in the car: x right, y up from the road, z forward.
const glow = 'materials/glow.json';
const puff = 'materials/smoke.json';
const shard = 'materials/shard.json';
const flame = 'materials/flame.json';
const halo = 'materials/halo.json';

// ---- sparks ----

const sparks = { size: [0.05, 0.09], stretch: 0.05, colours: ['#FFC840', '#FFA030', '#FFF0B0'], gravity: 1, drag: 0.8, alphaOverLife: curve([0, 1], [0.6, 1], [1, 0]), material: 'materials/spark.json' };
const flash = { speed: 0, colours: ['#FFD890'], alphaOverLife: fades, material: glow };
const smallParts = { size: [0.04, 0.1], spin: [-700, 700], gravity: 1, drag: 0.5, material: shard };

// They fly with the car, which the camera follows, and fall back a little.
const hitSparks = part('HitSparks', {
  ...sparks, ...once(0.12), movesWithObject: true, maximum: 44, lifetime: [0.2, 0.55], speed: [3, 10], emission: burst(26, 32),
  shape: { form: 'sphere', radius: 0.08 }, velocity: { linear: [0, 1.5, -3] },
}, {
  children: [
    part('Flash', { ...flash, ...once(0.1), movesWithObject: true, lifetime: 0.1, size: [1.2, 1.6], emission: burst(1) }),
    part('Splinters', { ...smallParts, ...once(0.1), movesWithObject: true, lifetime: [0.4, 0.7], speed: [2, 5], colours: ['#2A2E4A', '#3B4066', '#C8CCE8'], emission: burst(5, 7),
      shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [0, 2, -4] } }),
  ],
});

const loopSparks = part('LoopSparks', {
  ...sparks, movesWithObject: true, maximum: 40, lifetime: [0.15, 0.42], speed: [1, 4.5], emission: { rate: 75 },
  shape: { form: 'sphere', radius: 0.12 }, velocity: { linear: [0, 1.2, -7] }, stretch: 0.06,
}, {
  children: [part('Glow', { ...flash, movesWithObject: true, lifetime: [0.05, 0.09], size: [0.35, 0.8], emission: { rate: 18 } })],
});

// The game sets how many there are, by the length of the jump, and the colour of the smoke. Order: parts, ring, sparks, smoke.
const crashLand = part('CrashLand', { ...once(0.5), emission: { rate: 0 } }, {
  children: [
    part('CarParts', { ...smallParts, ...once(0.3), size: [0.03, 0.07], maximum: 10, lifetime: [0.4, 0.8], speed: [2, 5], colours: ['#2A2E4A', '#6A5A4A'], shape: { form: 'box', radius: 0.9, scale: [1, 0, 1.6] }, velocity: { linear: [0, 1.6, 0] } }),
    part('Ring', { ...once(0.3), movesWithObject: true, lifetime: 0.3, speed: 0, size: 2.4, colours: ['#FFFFFF30'], emission: burst(1), sizeOverLife: curve([0, 0.5], [1, 1.4]), alphaOverLife: fades, material: halo }),
    part('Sparks', { ...sparks, ...once(0.2), movesWithObject: true, maximum: 24, lifetime: [0.2, 0.45], speed: [1, 3], shape: { form: 'box', radius: 1, scale: [0.8, 0, 1.8] }, velocity: { linear: [0, 1.5, -6] } }),
    part('Smoke', { ...once(0.2), maximum: 24, lifetime: [0.4, 0.8], speed: [1.5, 3.5], size: [0.45, 0.8], spin: [-60, 60], drag: 3, gravity: -0.05, shape: { form: 'sphere', radius: 1, scale: [1, 0.1, 1.6], hollow: 0.6 },
      sizeOverLife: curve([0, 0.6], [1, 1.7]), alphaOverLife: fades, material: puff }),
  ],
});

const arrowHit = part('ArrowHit', {
  ...smallParts, ...once(0.25), size: [0.08, 0.24], maximum: 20, lifetime: [0.6, 1], speed: [4, 10], colours: ['#FF6B2C', '#F4ECE4', '#FFC93C'], emission: burst(14, 18), shape: { form: 'cone', angle: 38, radius: 0.5 }, velocity: { linear: [0, 3, 6] },
}, {
  children: [part('Dust', { ...once(0.2), maximum: 5, lifetime: [0.3, 0.5], speed: [1, 3], size: [0.6, 0.9], colours: ['#FFFFFF40'], emission: burst(4), shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, 0, 8] }, sizeOverLife: curve([0, 0.6], [1, 1.6]), alphaOverLife: fades, material: puff })],
});

// ---- speed ----
// What comes towards the camera and passes it: the objects look back, from ahead of the car.

const backwards = (z, y) => ({ position: [0, y, z], rotation: [0, 180, 0] });

const dust = part('DustParticles', {
  movesWithObject: true, maximum: 30, lifetime: [0.35, 0.6], size: [0.03, 0.08], stretch: 0.012, colours: ['#F2D0A090', '#E0B48080'], shape: { form: 'box', radius: 1, scale: [8, 1.6, 4] }, alphaOverLife: comesAndGoes, material: puff,
}, backwards(20, 1.7));

// At the rim of the picture, none before the car; strongest as they pass the camera.
const nears = curve([0, 0], [0.3, 0.5], [0.7, 1], [1, 0.2]);
const speedLines = part('SpeedLines', {
  movesWithObject: true, maximum: 40, lifetime: [0.2, 0.26], speed: [75, 95], size: [0.05, 0.1], stretch: 0.055, colours: ['#FFFFFFB0', '#FFFFFF80', '#D8ECFFA0'],
  emission: { rate: 0 }, shape: { form: 'disc', radius: 4.6, hollow: 0.6, scale: [1.35, 0.95, 1] }, alphaOverLife: nears, material: glow,
}, {
  ...backwards(15, 2.7),
  children: [part('SpeedSmoke', {
    movesWithObject: true, maximum: 8, lifetime: [0.25, 0.4], speed: [40, 55], size: [0.15, 0.3], stretch: 0.06, colours: ['#FFFFFF20'], emission: { rate: 0 },
    shape: { form: 'box', radius: 1, scale: [4, 0.2, 1] }, alphaOverLife: comesAndGoes, material: glow,
  }, { position: [0, -2.4, 6] }), part('Roadside', {
    movesWithObject: true, maximum: 16, lifetime: [0.2, 0.26], speed: [75, 95], size: [0.06, 0.11], stretch: 0.055, colours: ['#FFFFFFB0', '#D8ECFFA0'],
    emission: { rate: 55 }, shape: { form: 'disc', radius: 4.6, hollow: 0.65, scale: [1.4, 0.3, 1] }, alphaOverLife: nears, material: glow,
  }, { position: [0, -1.2, 0] })],
});

// Lines along the body. The game sets the width and height of the shape by car.
const bodyLines = (colours, settings = {}) => ({
  movesWithObject: true, maximum: 36, lifetime: [0.24, 0.36], speed: [14, 20], size: [0.1, 0.17], stretch: 0.1, colours, emission: { rate: 100 },
  shape: { form: 'disc', radius: 0.75, hollow: 0.85 }, alphaOverLife: nears, material: 'materials/streak.json', ...settings,
});
const embers = (colours) => ({
  movesWithObject: true, maximum: 16, lifetime: [0.3, 0.5], speed: [7, 14], size: [0.08, 0.16], stretch: 0.03, colours, shape: { form: 'disc', radius: 0.75, hollow: 0.7 }, alphaOverLife: fades, material: glow,
});

const booster = part('Booster', embers(['#FFE070', '#FF9A3C']), {
  ...backwards(2.3, 0.8), children: [part('Lines', bodyLines(['#FF5A1C', '#FF9A2C', '#FFC040']))],
});
const dragger = part('Dragger', null, {
  children: [part('Lines', bodyLines(['#B060FF', '#FF4D8A'], { ...once(0.3), speed: [5, 9], lifetime: [0.3, 0.5], size: [0.12, 0.2], stretch: 0.12 }), { position: [0, 0.8, -2.4] })],
});
const rampBoost = part('RampBoost', null, {
  children: [part('Embers', embers(['#46E0FF', '#FFFFFF']), { ...backwards(2.3, 0.8), children: [part('Lines', bodyLines(['#46E0FF', '#B8F6FF', '#FFFFFF'], { shape: { form: 'disc', radius: 1.25, hollow: 0.9 } }))] })],
});

// ---- nitrous ----

// Behind each pipe a jet that burns with the car, and a light that the camera sees from behind.
const jet = (side, { length, width, core, edge }) => {
  const burning = { movesWithObject: true, maximum: 4, lifetime: [0.05, 0.08], stretch: 0.1, angle: 0, shape: { form: 'disc', radius: 0.015 }, material: flame };
  return part(side < 0 ? 'Left' : 'Right', { ...burning, speed: [length * 7, length * 11], size: [width, width * 1.25], colours: edge, emission: { rate: 50 } }, {
    position: [side * 0.46, 0, 0], rotation: [-4, 180, 0],
    children: [
      part('Core', { ...burning, speed: [length * 4, length * 7], size: [width * 0.5, width * 0.6], colours: core, emission: { rate: 45 } }),
      part('Light', { ...burning, stretch: 0, speed: 0, size: [width * 1.8, width * 3], colours: edge.map((colour) => `${colour}B0`), emission: { rate: 36 }, material: glow }),
    ],
  });
};

const nitrous = (name, { lines, lit, ...look }) => part(name, null, {
  position: [0, 0.34, -2.15],
  children: [part('Embers', {
    maximum: 30, lifetime: [0.15, 0.4], speed: [1, 4], size: [0.05, 0.09], stretch: 0.03, colours: lines, emission: { rate: 55 }, shape: { form: 'box', radius: 0.5 }, alphaOverLife: fades, material: glow,
  }, {
    children: [
      jet(-1, look), jet(1, look),
      part('Ignition', { ...once(0.3), movesWithObject: true, lifetime: 0.25, speed: 0, size: 3.4, colours: lit, emission: burst(1), sizeOverLife: curve([0, 0.2], [1, 1]), alphaOverLife: fades, material: halo }),
      // The air rushes past.
      part('Rush', {
        movesWithObject: true, maximum: 40, lifetime: [0.16, 0.21], speed: [95, 125], size: [0.07, 0.13], stretch: 0.055, colours: lines, emission: { rate: 130 },
        shape: { form: 'disc', radius: 4.4, hollow: 0.6, scale: [1.35, 0.95, 1] }, alphaOverLife: nears, material: glow,
      }, backwards(17, 2.4)),
    ],
  })],
});

const nitrousMin = nitrous('NitrousMin', { length: 1.1, width: 0.3, core: ['#FFFFFF'], edge: ['#2C8CFF', '#46C8FF'], lines: ['#60D0FF80', '#B0E8FF80'], lit: ['#60C0FF90'] });
const nitrousMax = nitrous('NitrousMax', { length: 1.9, width: 0.4, core: ['#FFFFFF', '#FFE8FF'], edge: ['#9040FF', '#4C5CFF'], lines: ['#C080FFA0', '#FF9AE8A0', '#80C0FFA0'], lit: ['#C080FFC0'] });

// ---- pickups ----

// Signs that rise round the car. The game sets the colour of a recharge, and the size of its shape by car.
const pickup = (name, { light, signs, settings }) => part(name, null, {
  children: [part('Signs', {
    ...once(0.6), movesWithObject: true, maximum: 22, lifetime: [0.5, 0.9], speed: 0, size: [0.26, 0.4], angle: [-12, 12], emission: burst(12, 15), shape: { form: 'box', radius: 0.5, scale: [2.6, 0.9, 2], position: [0, 0, -0.9] },
    velocity: { linear: [0, 1.8, 0] }, sizeOverLife: curve([0, 0.2], [0.2, 1.15], [0.8, 1], [1, 0.3]), alphaOverLife: curve([0, 1], [0.7, 1], [1, 0]), ...signs,
  }, {
    position: [0, 0.8, 0],
    children: [
      part('Halo', { ...once(0.5), movesWithObject: true, lifetime: 0.45, speed: 0, size: 4.4, colours: [`${light}90`], emission: burst(1), sizeOverLife: curve([0, 0.3], [1, 1]), alphaOverLife: fades, material: halo }),
      part('Sparkle', { ...once(0.5), movesWithObject: true, maximum: 20, lifetime: [0.25, 0.5], speed: [1, 3], size: [0.03, 0.06], stretch: 0.05, colours: [light, '#FFFFFF'], emission: burst(16), shape: { form: 'sphere', radius: 1, hollow: 0.7, scale: [1, 0.6, 2] }, velocity: { linear: [0, 2, 0] }, alphaOverLife: fades, material: glow }),
    ],
  })],
  ...settings,
});

const recharge = pickup('Recharge', { light: '#FFFFFF', signs: { material: 'materials/bolt.json' } });
const repair = pickup('Repair', { light: '#6DFA4A', signs: { colours: ['#6DFA4A', '#C8FFB8'], material: 'materials/plus.json' } });
const coins = (name, light, material) => pickup(name, { light, signs: { size: [0.36, 0.5], material } });

// Two lights that wind round each other on their way to the box, and what flies up where the key was.
const keyLight = (i) => part(`Light_${i}`, {
  playsWhenActivated: true, maximum: 120, lifetime: [0.7, 1.1], speed: [0, 0.6], size: [0.16, 0.34], colours: i ? ['#FFC93C', '#FFF0B0'] : ['#FF8A2C', '#FFFFFF'], emission: { rate: 0, ratePerMetre: 2.2 },
  shape: { form: 'sphere', radius: 0.1 }, sizeOverLife: fades, alphaOverLife: fades, material: glow,
}, { position: [i ? 0.6 : -0.6, 0, 0] });
const keyTrail = {
  name: 'KeyTrail', components: [{ type: 'KeyTrail', rotator1: 'Light_0', rotator2: 'Light_1', rotatorSpeed: 4, moveSpeed: 65 }],
  children: [keyLight(0), keyLight(1), part('Head', { playsWhenActivated: true, movesWithObject: true, maximum: 8, lifetime: 0.2, speed: 0, size: [1.1, 1.6], colours: ['#FFC93C90'], emission: { rate: 25 }, alphaOverLife: fades, material: glow })],
};

// ---- teleports ----

const portal = (name, inwards) => part(name, null, {
  children: [part('Ring', {
    ...once(0.7), movesWithObject: true, maximum: 5, lifetime: 0.5, speed: 0, size: 3.4, colours: ['#7A4BFFA0', '#36C0FFA0'], emission: { rate: 0, bursts: [{ time: 0, minimum: 1, maximum: 1, cycles: 4, interval: 0.13 }] },
    sizeOverLife: inwards ? curve([0, 1.1], [1, 0.1]) : curve([0, 0.1], [1, 1.1]), alphaOverLife: comesAndGoes, material: halo,
  }, {
    children: [
      part('Swirl', { ...once(0.6), movesWithObject: true, maximum: 40, lifetime: [0.3, 0.5], speed: 0, size: [0.05, 0.09], stretch: 0.06, colours: ['#B090FF', '#80F0FF', '#FFFFFF'], emission: { rate: 60 }, shape: { form: 'disc', radius: 1.6, hollow: 0.8 },
        velocity: { radial: inwards ? -4 : 4 }, alphaOverLife: comesAndGoes, material: glow }),
      part('Flash', { ...flash, ...once(0.2), movesWithObject: true, lifetime: 0.25, size: 3, colours: ['#8090FF80'], emission: burst(1) }),
    ],
  })],
});

// ---- tyres ----
// The sizes of drift smoke are the game's; here is what becomes of them.

const smoke = { maximum: 30, spin: [-50, 50], drag: 1.2, alphaOverLife: curve([0, 0.3], [0.08, 1], [0.45, 0.62], [1, 0]), material: puff };
const tyreSmoke = part('TyreSmoke', { ...smoke, colours: ['#DCDCDC00'], lifetime: 1, speed: 0, size: 0.25, gravity: -0.05, emission: { rate: 30 }, shape: { form: 'sphere', radius: 0.01 }, velocity: { linear: [0, 0.25, 0] }, sizeOverLife: curve([0, 1.6], [0.25, 4], [1, 7]) });

// Their objects lie on the side: their x is the car's forward direction.
const brakeSmoke = part('BrakeSmoke', { ...smoke, colours: ['#DCDCDC80'], maximum: 14, lifetime: [0.4, 0.7], speed: [0.2, 0.6], size: [0.3, 0.45], gravity: -0.06, emission: { rate: 18 }, shape: { form: 'sphere', radius: 0.08 }, velocity: { linear: [-1.2, 0, 0] }, sizeOverLife: curve([0, 0.7], [1, 2.2]) });
const cloud = (name, size, rate, linear) => part(name, { ...smoke, colours: ['#DCDCDC70'], maximum: 10, lifetime: [0.7, 1.1], speed: [0.2, 0.8], size, gravity: -0.08, emission: { rate, ratePerMetre: 0.25 }, shape: { form: 'sphere', radius: 0.2 }, velocity: { linear }, sizeOverLife: curve([0, 0.6], [1, 2]) });
// Also what wheels throw up from sand, then more the faster they go.
const burnOut = part('BurnOutSmoke', { ...smoke, colours: ['#E4E4E490'], maximum: 26, lifetime: [0.5, 0.85], speed: [0.3, 0.9], size: [0.35, 0.55], gravity: -0.05, emission: { rate: 20, ratePerMetre: 1 }, shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [-2, 0, 0] }, sizeOverLife: curve([0, 0.6], [1, 2.8]) }, {
  children: [cloud('Cloud_1', [0.5, 0.8], 2, [-2.6, 0, 0]), cloud('Cloud_2', [0.4, 0.7], 3, [-1.4, 0, 0])],
});

export const car = {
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
  'GameVFXs/UT': coins('UT', '#FFC93C', 'materials/coin-zc.json'),
  'GameVFXs/QP': coins('QP', '#1CC8B7', 'materials/coin-qp.json'),
  'GameVFXs/ActivationCode': pickup('ActivationCode', { light: '#FF6B2C', signs: { colours: ['#FFC93C', '#FFFFFF'], material: 'materials/key.json' } }),
  'GameVFXs/KeyTrail': keyTrail,
  'GameVFXs/TeleportIn': portal('TeleportIn', true),
  'GameVFXs/TeleportOut': portal('TeleportOut', false),
  'GameVFXs/TyreSmoke_Final': tyreSmoke,
  'GameVFXs/TyreSmoke_Brake': brakeSmoke,
  'GameVFXs/BurnOutSmoke': burnOut,
};
