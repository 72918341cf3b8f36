// The particle effects of the guns: flames at the muzzle, ejected cartridge cases, and hits of bullets.
//
// The +z axis of muzzle flames and hits points in the direction in which the bullet flies. Lengths are in metres, times in
// seconds, speeds in metres per second. A pair of numbers is a range from which each particle gets a random value.
import { burst, curve, fadeOut, playOnce, particleObject, reusable } from './shapes.mjs';

const glow = 'materials/glow.json';
const smoke = 'materials/smoke.json';
const shard = 'materials/shard.json';

// ---- hits ----

// When a bullet hits something. `dustSize` is roughly the size of the dust clouds. The flash is faint, because
// several bullets often hit the same spot at once.
function bulletHitEffect(name, dustSize) {
  const dust = {
    ...playOnce(0.1), maximum: 5,
    lifetime: [0.45, 0.7], speed: [dustSize, dustSize * 3], size: [dustSize * 0.5, dustSize * 0.9],
    drag: 3, gravity: -0.05, colours: ['#E8DCD0B0', '#C8BCB8A0'], emission: burst(4, 5),
    shape: { form: 'sphere', radius: 0.1 }, velocity: { linear: [0, 0.6, -1.5] },
    sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fadeOut, material: smoke,
  };
  const flash = {
    ...playOnce(0.05),
    lifetime: 0.09, speed: 0, size: dustSize * 1.3, colours: ['#FFB85080'], emission: burst(1), alphaOverLife: fadeOut, material: glow,
  };
  const sparks = {
    ...playOnce(0.05), maximum: 16,
    lifetime: [0.2, 0.5], speed: [5, 14], size: [0.04, 0.08], stretch: 0.04, gravity: 1, drag: 0.8,
    colours: ['#FFC840', '#FFA030', '#FFF0B0'], emission: burst(10, 14),
    shape: { form: 'cone', angle: 50, radius: 0.04 }, alphaOverLife: fadeOut, material: 'materials/spark.json',
  };
  const splinters = {
    ...playOnce(0.05), maximum: 5,
    lifetime: [0.35, 0.6], speed: [3, 7], size: [0.04, 0.09], spin: [-700, 700], gravity: 1.2,
    colours: ['#2A2E4A', '#6A5A4A'], emission: burst(3, 5),
    shape: { form: 'cone', angle: 55, radius: 0.04 }, material: shard,
  };
  return reusable(particleObject(name, dust, {
    children: [
      particleObject('Flash', flash),
      particleObject('Sparks', sparks, { rotation: [0, 180, 0] }), // fly back towards the gun
      particleObject('Splinters', splinters, { rotation: [-20, 180, 0] }),
    ],
  }));
}

// The keys are the names of the files below effects/.
export const gunEffects = {
  'weapons/DoubleBarrelHit': bulletHitEffect('DoubleBarrelHit', 0.6),
  'weapons/FreeGunHit': bulletHitEffect('FreeGunHit', 0.4),
};

// ---- at the gun; these effects are part of the weapon's template ----

// The flame of one shot, with a little smoke.
export function muzzleFlame(name, { length, position }) {
  const flame = {
    ...playOnce(0.06), movesWithObject: true, maximum: 3,
    lifetime: [0.04, 0.07], speed: [length * 5, length * 9], size: [length * 0.3, length * 0.42], stretch: 0.06,
    colours: ['#FFD07090', '#FFB04090'], emission: burst(2, 3),
    shape: { form: 'cone', angle: 7, radius: 0.01 }, alphaOverLife: fadeOut, material: glow,
  };
  const flash = {
    ...playOnce(0.06), movesWithObject: true, maximum: 2,
    lifetime: 0.06, speed: 0, size: [length * 0.4, length * 0.55], colours: ['#FFE4A070'], emission: burst(1),
    shape: { form: 'point' }, alphaOverLife: fadeOut, material: glow,
  };
  const thinSmoke = {
    ...playOnce(0.06), maximum: 12,
    lifetime: [0.25, 0.45], speed: [2, 5], size: [length * 0.2, length * 0.35], drag: 3, colours: ['#E0DCD850'], emission: burst(1, 2),
    shape: { form: 'cone', angle: 12, radius: 0.02 }, sizeOverLife: curve([0, 0.5], [1, 1.8]), alphaOverLife: fadeOut, material: smoke,
  };
  return particleObject(name, flame, { position, children: [particleObject('Flash', flash), particleObject('Smoke', thinSmoke)] });
}

// Empty cartridge cases that fly out of the gun. The game emits one for each shot. `side` is 1 if they fly to the right,
// and -1 if they fly to the left. `size` is their length.
export function cartridgeCases(name, { size, side, position }) {
  const cases = {
    emission: { isOn: false }, maximum: 24,
    lifetime: [0.7, 1], speed: [2.2, 3.4], size: [size, size * 1.3], spin: [-900, 900], gravity: 1, colours: ['#E8B040', '#C88A28'],
    shape: { form: 'cone', angle: 12, radius: 0.01 }, material: 'materials/cartridge.json',
  };
  return particleObject(name, cases, { position, rotation: [-35, 90 * side, 0] });
}
