// The particle effects of missiles, rockets and "world domination": launches and explosions.
//
// Lengths are in metres, times in seconds, speeds in metres per second. A pair of numbers is a range from which each
// particle gets a random value.
import { burst, curve, fadeOut, playOnce, particleObject, reusable } from './shapes.mjs';

const glow = 'materials/glow.json';
const smoke = 'materials/smoke.json';
const fireball = 'materials/fireball.json';
const spark = 'materials/spark.json';
const halo = 'materials/halo.json';
const lightOnGround = 'materials/under-glow.json';

// A round patch of light or soot on the ground. `opacity` lists its [time, opacity] points, with the time in seconds.
const groundMarkObject = (name, { colour, material, size, opacity }) => ({
  name, position: [0, 0.05, 0],
  components: [{ type: 'Decal', size: [size, size], colour, material }, { type: 'DecalFader', fadeOverTime: curve(...opacity) }],
});

// ---- explosions of missiles and rockets ----

// A flash, then fire that turns into smoke. Sparks and splinters fly further than the fire.
//   size            roughly the radius of the fire
//   brightness      brightness of the flash and of its light on the ground, from 0 to 1
//   smokeDuration   seconds until the last smoke disappears
// The other fields are numbers of particles.
function explosionEffect(name, { size, brightness, smokeDuration, fires, clouds, sparks, splinters }) {
  const scorchMark = groundMarkObject('Scorch', {
    colour: '#0A0A10D0', material: 'materials/blob-shadow.json', size: size * 1.1,
    opacity: [[0, 0], [0.1, 0.9], [smokeDuration * 0.7, 0.8], [smokeDuration, 0]],
  });
  const light = groundMarkObject('Light', {
    colour: '#FF7018', material: lightOnGround, size: size * 3.6,
    opacity: [[0, brightness], [0.1, brightness * 0.8], [0.6, 0]],
  });
  const flash = {
    ...playOnce(0.1),
    lifetime: 0.12, speed: 0, size: 2.4 + size * brightness * 1.2, colours: ['#FFD890C0'], emission: burst(1),
    alphaOverLife: fadeOut, material: glow,
  };
  return reusable(particleObject(name, explosionSmokeSettings(size, { count: clouds, duration: smokeDuration }), {
    children: [
      scorchMark,
      light,
      particleObject('Fire', explosionFireSettings(size, { count: fires })),
      particleObject('Flash', flash, { position: [0, size * 0.25, 0] }),
      particleObject('Sparks', explosionSparkSettings(size, { count: sparks })),
      particleObject('Splinters', explosionSplinterSettings(size, { count: splinters })),
    ],
  }));
}

const risingSlowly = { drag: 2.6, gravity: -0.1, spin: [-50, 50] };

const explosionSmokeSettings = (size, { count, duration }) => ({
  ...playOnce(duration), ...risingSlowly, maximum: count,
  lifetime: [duration * 0.6, duration], speed: [size * 0.3, size * 0.9], size: [size * 0.45, size * 0.8],
  colours: ['#524E5C', '#6A6672', '#403C4A'], emission: burst(count, count, { delay: 0.06 }),
  shape: { form: 'dome', radius: size * 0.16 },
  sizeOverLife: curve([0, 0.4], [0.25, 1], [1, 1.7]), alphaOverLife: curve([0, 0], [0.15, 0.85], [0.5, 0.6], [1, 0]), material: fireball,
});

const explosionFireSettings = (size, { count }) => ({
  ...playOnce(0.2), ...risingSlowly, maximum: count,
  lifetime: [0.45, 0.95], speed: [size * 0.5, size * 2], size: [size * 0.35, size * 0.65], emission: burst(count),
  shape: { form: 'dome', radius: size * 0.1, scale: [1, 0.7, 1] },
  colourOverLife: ['#FFE890', '#FFB428', '#FF7414', '#C8381A', '#5A2C30D0', '#30283400'],
  sizeOverLife: curve([0, 0.5], [0.2, 1], [1, 1.45]), material: fireball,
});

const explosionSparkSettings = (size, { count }) => ({
  ...playOnce(0.1), maximum: count,
  lifetime: [0.4, 1], speed: [size * 1.5, size * 4.5], size: [0.07, 0.14], stretch: 0.05, gravity: 1, drag: 0.9,
  colours: ['#FFC840', '#FF8030', '#FFF0B0'], emission: burst(count),
  shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, size * 0.7, 0] }, alphaOverLife: fadeOut, material: spark,
});

const explosionSplinterSettings = (size, { count }) => ({
  ...playOnce(0.1), maximum: count,
  lifetime: [0.7, 1.3], speed: [size, size * 2.6], size: [0.1, 0.28], spin: [-700, 700], gravity: 1.4, drag: 0.3,
  colours: ['#1B1D2B', '#4A4C68', '#6A5A4A'], emission: burst(count),
  shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, size, 0] }, material: 'materials/shard.json',
});

// ---- launches ----

// Smoke and a flame at the muzzle. The game activates the object for each launch; it deactivates itself afterwards.
function launchEffect(name, smokeSize) {
  const clouds = {
    ...playOnce(0.15), playsWhenActivated: true, stopAction: 'deactivate', maximum: 8,
    lifetime: [0.35, 0.7], speed: [0.5, 2.5], size: [smokeSize, smokeSize * 1.7], colours: ['#E8E4E0A0', '#C8C4C8A0'],
    drag: 2, gravity: -0.05, emission: burst(5, 7),
    shape: { form: 'cone', angle: 30, radius: 0.05 }, sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fadeOut, material: smoke,
  };
  const flame = {
    ...playOnce(0.1), playsWhenActivated: true, movesWithObject: true,
    lifetime: 0.09, speed: 0, size: smokeSize * 2, colours: ['#FFB060A0'], emission: burst(1), alphaOverLife: fadeOut, material: glow,
  };
  return particleObject(name, clouds, { children: [particleObject('Flame', flame)] });
}

// The smoke that a rocket blows out of the back of its launcher. The +z axis points backwards.
const backBlast = particleObject('BackBlast', {
  ...playOnce(0.2), maximum: 14,
  lifetime: [0.3, 0.7], speed: [4, 11], size: [0.3, 0.6], colours: ['#F0E0D0A0', '#D8D0D0A0'], drag: 3, emission: burst(12),
  shape: { form: 'cone', angle: 14, radius: 0.1 }, sizeOverLife: curve([0, 0.5], [1, 2]), alphaOverLife: fadeOut, material: smoke,
});

// ---- the explosion of "world domination" ----

const implosionDuration = 0.45; // seconds until everything has been drawn in; then the sphere bursts

// Streaks of light that fly inwards from all sides.
const inwardStreaks = {
  ...playOnce(1.6), maximum: 60,
  lifetime: [0.35, 0.55], speed: [-26, -18], size: [0.3, 0.7], stretch: 0.06, colours: ['#B090FF', '#6AD8FF', '#E8E0FF'], emission: burst(55),
  shape: { form: 'sphere', radius: 11 }, alphaOverLife: curve([0, 0], [0.3, 1], [1, 0.6]), material: glow,
};
// Two rings that shrink and then grow again: one at the start and one when the sphere bursts.
const shrinkingRings = {
  ...playOnce(0.9), maximum: 2,
  lifetime: 0.6, speed: 0, size: 26, colours: ['#9A70FFA0', '#60C8FFA0'],
  emission: { rate: 0, bursts: [{ time: 0, minimum: 1, maximum: 1 }, { time: implosionDuration, minimum: 1, maximum: 1 }] },
  sizeOverLife: curve([0, 1], [0.7, 0.05], [1, 0.9]), alphaOverLife: curve([0, 0], [0.3, 0.9], [1, 0]), material: halo,
};
const burstFlash = {
  ...playOnce(0.8),
  lifetime: 0.2, speed: 0, size: 7, colours: ['#B8A0FF90'], emission: burst(1, 1, { delay: 0.42 }), alphaOverLife: fadeOut, material: glow,
};
const burstSparks = {
  ...playOnce(0.8), maximum: 40,
  lifetime: [0.5, 1], speed: [10, 30], size: [0.1, 0.2], stretch: 0.05, gravity: 0.6, drag: 1, colours: ['#C0A0FF', '#70E0FF', '#FFFFFF'],
  emission: burst(36, 40, { delay: implosionDuration }), shape: { form: 'sphere', radius: 0.6 },
  velocity: { linear: [0, 5, 0] }, alphaOverLife: fadeOut, material: spark,
};
const burstClouds = {
  ...playOnce(0.8), maximum: 9,
  lifetime: [0.7, 1.1], speed: [3, 9], size: [3, 5], drag: 2.4, spin: [-60, 60], colours: ['#5A40A0', '#3A2C70', '#7A5CD0'],
  emission: burst(9, 9, { delay: implosionDuration }), shape: { form: 'dome', radius: 1 },
  sizeOverLife: curve([0, 0.4], [0.3, 1], [1, 1.6]), alphaOverLife: fadeOut, material: fireball,
};
const implosion = particleObject('Implosion', inwardStreaks, {
  children: [
    groundMarkObject('Light', { colour: '#7040FF', material: lightOnGround, size: 30, opacity: [[0, 0.2], [0.35, 0.7], [1.1, 0]] }),
    particleObject('Ring', shrinkingRings),
    particleObject('Flash', burstFlash),
    particleObject('Burst', burstSparks),
    particleObject('Cloud', burstClouds),
  ],
});

// The keys are the names of the files below effects/.
export const weaponEffects = {
  'weapons/Implosion': implosion,
  'weapons/MissileExplosion': explosionEffect('MissileExplosion', {
    size: 4, brightness: 0.4, smokeDuration: 2.2, fires: 10, clouds: 5, sparks: 12, splinters: 6,
  }),
  'weapons/RocketExplosion': explosionEffect('RocketExplosion', {
    size: 8, brightness: 0.55, smokeDuration: 3, fires: 20, clouds: 11, sparks: 34, splinters: 16,
  }),
  'weapons/MissileLaunch': launchEffect('MissileLaunch', 0.25),
  'weapons/BackBlast': backBlast,
  'weapons/RocketLaunch': launchEffect('RocketLaunch', 0.5),
};
