import { burst, curve, fades, once, part } from './shapes.mjs';

// What the guns show: fire at the muzzle, the shells that fly out, and where a bullet hits. All of them look along the barrel.
const glow = 'materials/glow.json';

const hit = (name, size) => {
  // The dust stays longest, and ends the effect.
  const made = part(name, {
    ...once(0.1), maximum: 5, lifetime: [0.45, 0.7], speed: [size, size * 3], size: [size * 0.5, size * 0.9], drag: 3, gravity: -0.05, colours: ['#E8DCD0B0', '#C8BCB8A0'], emission: burst(4, 5),
    shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [0, 0.6, -1.5] }, sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fades, material: 'materials/smoke.json',
  }, {
    children: [
      part('Flash', { ...once(0.05), lifetime: 0.09, speed: 0, size: size * 2, colours: ['#FFDC90'], emission: burst(1), alphaOverLife: fades, material: glow }),
      part('Sparks', {
        ...once(0.05), maximum: 16, lifetime: [0.2, 0.5], speed: [5, 14], size: [0.04, 0.08], stretch: 0.04, gravity: 1, drag: 0.8, colours: ['#FFC840', '#FFA030', '#FFF0B0'],
        emission: burst(10, 14), shape: { form: 'cone', angle: 50, radius: 0.04 }, alphaOverLife: fades, material: 'materials/spark.json',
      }, { rotation: [0, 180, 0] }),
      part('Splinters', {
        ...once(0.05), maximum: 5, lifetime: [0.35, 0.6], speed: [3, 7], size: [0.04, 0.09], spin: [-700, 700], gravity: 1.2, colours: ['#2A2E4A', '#6A5A4A'], emission: burst(3, 5),
        shape: { form: 'cone', angle: 55, radius: 0.04 }, material: 'materials/shard.json',
      }, { rotation: [-20, 180, 0] }),
    ],
  });
  made.components.push({ type: 'ParticlesItemPool' });
  return made;
};

export const guns = { 'weapons/DoubleBarrelHit': hit('DoubleBarrelHit', 0.6), 'weapons/FreeGunHit': hit('FreeGunHit', 0.4) };

// `size`: m that the fire is long.
export const muzzleFire = (name, size, position) => part(name, {
  ...once(0.06), movesWithObject: true, maximum: 3, lifetime: [0.04, 0.07], speed: [size * 5, size * 9], size: [size * 0.3, size * 0.42], stretch: 0.06, colours: ['#FFD07090', '#FFB04090'], emission: burst(2, 3),
  shape: { form: 'cone', angle: 7, radius: 0.01 }, alphaOverLife: fades, material: glow,
}, {
  position,
  children: [
    part('Flash', { ...once(0.06), movesWithObject: true, maximum: 2, lifetime: 0.06, speed: 0, size: [size * 0.4, size * 0.55], colours: ['#FFE4A070'], emission: burst(1), shape: { form: 'point' }, alphaOverLife: fades, material: glow }),
    part('Smoke', {
      ...once(0.06), maximum: 12, lifetime: [0.25, 0.45], speed: [2, 5], size: [size * 0.2, size * 0.35], drag: 3, colours: ['#E0DCD850'], emission: burst(1, 2), shape: { form: 'cone', angle: 12, radius: 0.02 },
      sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fades, material: 'materials/smoke.json',
    }),
  ],
});

// The game lets out one at a time. `side`: 1 to the right.
export const shells = (name, size, side, position) => part(name, {
  emission: { isOn: false }, maximum: 24, lifetime: [0.7, 1], speed: [2.2, 3.4], size: [size, size * 1.3], spin: [-900, 900], gravity: 1, colours: ['#E8B040', '#C88A28'],
  shape: { form: 'cone', angle: 12, radius: 0.01 }, material: 'materials/shard.json',
}, { position, rotation: [-35, 90 * side, 0] });
