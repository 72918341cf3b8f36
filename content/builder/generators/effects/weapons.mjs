import { burst, curve, fades, once, part } from './shapes.mjs';

// What projectiles leave behind. An explosion is one flash, then fire that turns to smoke; what it throws flies further.
const glow = 'materials/glow.json';
const smoke = 'materials/smoke.json';

// Light and soot on the ground, `size` m across; times in seconds.
const onGround = (name, colour, material, size, ...times) => ({
  name, position: [0, 0.05, 0], components: [{ type: 'Decal', size: [size, size], colour, material }, { type: 'DecalFader', fadeOverTime: curve(...times) }],
});

// Its root plays longest: it goes back into its pool when that ends.
function explosion(name, { size, flash, fire, cloud, sparks, splinters, lasts }) {
  const rising = { drag: 2.6, gravity: -0.1, spin: [-50, 50] };
  const made = part(name, {
    ...once(lasts), ...rising, maximum: cloud, lifetime: [lasts * 0.6, lasts], speed: [size * 0.3, size * 0.9], size: [size * 0.45, size * 0.8], colours: ['#524E5C', '#6A6672', '#403C4A'],
    emission: burst(cloud, cloud, 0.06), shape: { form: 'sphere', radius: size * 0.16 }, sizeOverLife: curve([0, 0.4], [0.25, 1], [1, 1.7]), alphaOverLife: curve([0, 0], [0.15, 0.85], [0.5, 0.6], [1, 0]), material: 'materials/fireball.json',
  }, {
    children: [
      onGround('Scorch', '#0A0A10D0', 'materials/blob-shadow.json', size * 1.1, [0, 0], [0.1, 0.9], [lasts * 0.7, 0.8], [lasts, 0]),
      onGround('Light', '#FF7018', 'materials/under-glow.json', size * 3.6, [0, flash], [0.1, flash * 0.8], [0.6, 0]),
      part('Fire', {
        ...once(0.2), ...rising, maximum: fire, lifetime: [0.45, 0.95], speed: [size * 0.5, size * 2], size: [size * 0.35, size * 0.65], emission: burst(fire), shape: { form: 'sphere', radius: size * 0.1, scale: [1, 0.7, 1] },
        colourOverLife: ['#FFE890', '#FFB428', '#FF7414', '#C8381A', '#5A2C30D0', '#30283400'], sizeOverLife: curve([0, 0.5], [0.2, 1], [1, 1.45]), material: 'materials/fireball.json',
      }),
      part('Flash', { ...once(0.1), lifetime: 0.12, speed: 0, size: 2.4 + size * flash * 1.2, colours: ['#FFD890C0'], emission: burst(1), alphaOverLife: fades, material: glow }, { position: [0, size * 0.25, 0] }),
      part('Sparks', {
        ...once(0.1), maximum: sparks, lifetime: [0.4, 1], speed: [size * 1.5, size * 4.5], size: [0.07, 0.14], stretch: 0.05, gravity: 1, drag: 0.9, colours: ['#FFC840', '#FF8030', '#FFF0B0'],
        emission: burst(sparks), shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, size * 0.7, 0] }, alphaOverLife: fades, material: 'materials/spark.json',
      }),
      part('Splinters', {
        ...once(0.1), maximum: splinters, lifetime: [0.7, 1.3], speed: [size, size * 2.6], size: [0.1, 0.28], spin: [-700, 700], gravity: 1.4, drag: 0.3, colours: ['#1B1D2B', '#4A4C68', '#6A5A4A'],
        emission: burst(splinters), shape: { form: 'sphere', radius: 0.4 }, velocity: { linear: [0, size, 0] }, material: 'materials/shard.json',
      }),
    ],
  });
  made.components.push({ type: 'ParticlesItemPool' });
  return made;
}

// At a tube's mouth: plays each time that it is shown.
const shownOnce = { playsWhenActivated: true, stopAction: 'deactivate' };
const launch = (name, size) => part(name, {
  ...once(0.15), ...shownOnce, maximum: 8, lifetime: [0.35, 0.7], speed: [0.5, 2.5], size: [size, size * 1.7], colours: ['#E8E4E0A0', '#C8C4C8A0'], drag: 2, gravity: -0.05, emission: burst(5, 7),
  shape: { form: 'cone', angle: 30, radius: 0.05 }, sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fades, material: smoke,
}, {
  children: [part('Flame', { ...once(0.1), playsWhenActivated: true, movesWithObject: true, lifetime: 0.09, speed: 0, size: size * 3, colours: ['#FFD080'], emission: burst(1), alphaOverLife: fades, material: glow })],
});

// Out of the back of a launcher. Its object looks back.
const backBlast = part('BackBlast', {
  ...once(0.2), maximum: 14, lifetime: [0.3, 0.7], speed: [4, 11], size: [0.3, 0.6], colours: ['#F0E0D0A0', '#D8D0D0A0'], drag: 3, emission: burst(12), shape: { form: 'cone', angle: 14, radius: 0.1 },
  sizeOverLife: curve([0, 0.5], [1, 2]), alphaOverLife: fades, material: smoke,
});

// Everything is drawn in, then it bursts.
const implosion = part('Implosion', {
  ...once(1.6), maximum: 60, lifetime: [0.35, 0.55], speed: [-26, -18], size: [0.3, 0.7], stretch: 0.06, colours: ['#B090FF', '#6AD8FF', '#E8E0FF'], emission: burst(55), shape: { form: 'sphere', radius: 11 }, alphaOverLife: curve([0, 0], [0.3, 1], [1, 0.6]), material: glow,
}, {
  children: [
    onGround('Light', '#7040FF', 'materials/under-glow.json', 30, [0, 0.2], [0.35, 0.7], [1.1, 0]),
    part('Ring', { ...once(0.9), maximum: 2, lifetime: 0.6, speed: 0, size: 26, colours: ['#9A70FFA0', '#60C8FFA0'], emission: { rate: 0, bursts: [{ time: 0, minimum: 1, maximum: 1 }, { time: 0.45, minimum: 1, maximum: 1 }] }, sizeOverLife: curve([0, 1], [0.7, 0.05], [1, 0.9]), alphaOverLife: curve([0, 0], [0.3, 0.9], [1, 0]), material: 'materials/halo.json' }),
    part('Flash', { ...once(0.8), lifetime: 0.2, speed: 0, size: 7, colours: ['#B8A0FF90'], emission: burst(1, 1, 0.42), alphaOverLife: fades, material: glow }),
    part('Burst', {
      ...once(0.8), maximum: 40, lifetime: [0.5, 1], speed: [10, 30], size: [0.1, 0.2], stretch: 0.05, gravity: 0.6, drag: 1, colours: ['#C0A0FF', '#70E0FF', '#FFFFFF'], emission: burst(36, 40, 0.45), shape: { form: 'sphere', radius: 0.6 },
      velocity: { linear: [0, 5, 0] }, alphaOverLife: fades, material: 'materials/spark.json',
    }),
    part('Cloud', {
      ...once(0.8), maximum: 9, lifetime: [0.7, 1.1], speed: [3, 9], size: [3, 5], drag: 2.4, spin: [-60, 60], colours: ['#5A40A0', '#3A2C70', '#7A5CD0'], emission: burst(9, 9, 0.45), shape: { form: 'sphere', radius: 1 },
      sizeOverLife: curve([0, 0.4], [0.3, 1], [1, 1.6]), alphaOverLife: fades, material: 'materials/fireball.json',
    }),
  ],
});

export const weapons = {
  'weapons/Implosion': implosion,
  'weapons/MissileExplosion': explosion('MissileExplosion', { size: 4, flash: 0.4, fire: 10, cloud: 5, sparks: 12, splinters: 6, lasts: 2.2 }),
  'weapons/RocketExplosion': explosion('RocketExplosion', { size: 8, flash: 0.55, fire: 20, cloud: 11, sparks: 34, splinters: 16, lasts: 3 }),
  'weapons/MissileLaunch': launch('MissileLaunch', 0.25),
  'weapons/BackBlast': backBlast,
  'weapons/RocketLaunch': launch('RocketLaunch', 0.5),
};
