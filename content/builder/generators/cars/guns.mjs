import { Mesh } from '../../lib/mesh.mjs';
import { muzzleFire, shells } from '../effects/guns.mjs';
import { cushion, tube } from './details.mjs';

// The double-barrelled gun and the free gun, on the roof. They aim forward.
const steel = [0.36, 0.38, 0.44], dark = [0.09, 0.095, 0.13], orange = [0.95, 0.44, 0.12], bright = [0.74, 0.76, 0.82], brass = [0.9, 0.68, 0.24];

export const view = (save, name, mesh, more) => ({ type: 'MeshView', mesh: save(name, mesh), materials: { weapon: 'cars/materials/weapon.json' }, ...more });

// Meshes of a piece at its three levels of detail, below `parent`.
export const levelled = (save, levels, parent, name, make) => [0, 1, 2].map((level) => {
  const own = `${name}_LOD${level}`;
  levels[level].push(`${parent}/${own}`);
  return { name: own, components: [view(save, own, make(level), { castsShadows: level === 0 })] };
});

// A bar along z, with a radius at each end.
const bar = (colour, [x, y], from, to, radius, sides, tip = radius) => tube('weapon', colour, [[x, y, from], [x, y, to]], [radius, tip], sides);

// What it turns on.
const stand = (level) => new Mesh().append(
  cushion('weapon', dark, [0, 0.025, -0.05], [0.4, 0.06, 0.5], { round: 0.02 }),
  tube('weapon', steel, [[0, 0.04, 0], [0, 0.13, 0]], [0.13, 0.09], [14, 8, 5][level]),
  ...(level ? [] : [-0.15, 0.15].flatMap((x) => [-0.22, 0.12].map((z) => tube('weapon', bright, [[x, 0.05, z], [x, 0.065, z]], 0.014, 6)))));

const height = 0.23; // of the barrels

// ---- two heavy barrels, each fed from a drum beside it ----

const apart = 0.1, longBarrel = 0.92;
function twin(level) {
  const sides = [12, 7, 5][level];
  const mesh = new Mesh().append(cushion('weapon', steel, [0, height, -0.05], [0.36, 0.17, 0.46], { round: 0.035, taper: 0.86 }));
  if (level < 2) mesh.append(cushion('weapon', orange, [0, height + 0.088, -0.08], [0.16, 0.02, 0.34], { round: 0.008 }), cushion('weapon', dark, [0, height, 0.2], [0.3, 0.12, 0.06], { round: 0.015 }));
  for (const side of [-1, 1]) {
    const at = [side * apart, height];
    mesh.append(bar(steel, at, 0.15, 0.42, 0.052, sides), bar(bright, at, 0.4, longBarrel - 0.12, 0.03, sides));
    if (level === 2) continue;
    mesh.append(bar(dark, at, longBarrel - 0.14, longBarrel, 0.046, sides));
    mesh.append(tube('weapon', steel, [[side * 0.2, height - 0.02, -0.08], [side * 0.31, height - 0.02, -0.08]], 0.1, sides));
    if (level) continue;
    for (const z of [0.2, 0.27, 0.34]) mesh.append(bar(dark, at, z, z + 0.022, 0.057, sides));
    for (const z of [longBarrel - 0.11, longBarrel - 0.06]) mesh.append(cushion('weapon', bright, [...at, z], [0.1, 0.026, 0.024], { round: 0.005 }));
    mesh.append(bar(orange, at, longBarrel - 0.004, longBarrel + 0.002, 0.026, sides));
    mesh.append(tube('weapon', orange, [[side * 0.305, height - 0.02, -0.08], [side * 0.32, height - 0.02, -0.08]], 0.062, sides));
    for (let i = 0; i < 5; i += 1) mesh.append(tube('weapon', brass, [[side * (0.12 + i * 0.026), height + 0.1 - i * i * 0.0025, -0.14], [side * (0.12 + i * 0.026), height + 0.1 - i * i * 0.0025, -0.02]], 0.011, 5));
  }
  return mesh;
}

// ---- six thin barrels in a ring ----

const shortBarrel = 0.84;
function rotary(level) {
  const sides = [14, 8, 5][level];
  const axis = [0, height];
  const mesh = new Mesh().append(bar(steel, axis, -0.3, 0.14, 0.095, sides), bar(dark, axis, -0.36, -0.28, 0.06, sides, 0.09));
  if (level === 2) return mesh.append(bar(bright, axis, 0.14, shortBarrel, 0.06, 5));
  for (let i = 0; i < 6; i += 1) {
    const angle = (i / 6) * Math.PI * 2;
    const at = [Math.cos(angle) * 0.05, height + Math.sin(angle) * 0.05];
    mesh.append(bar(bright, at, 0.12, shortBarrel, 0.018, level ? 4 : 7));
    if (!level) mesh.append(bar(dark, at, shortBarrel - 0.002, shortBarrel + 0.002, 0.012, 6));
  }
  for (const z of level ? [shortBarrel - 0.1] : [0.16, 0.45, shortBarrel - 0.1]) mesh.append(bar(dark, axis, z, z + 0.035, 0.08, sides));
  mesh.append(bar(orange, axis, -0.06, 0.0, 0.1, sides), cushion('weapon', steel, [0.21, height - 0.02, -0.1], [0.2, 0.22, 0.34], { round: 0.025 }), cushion('weapon', orange, [0.21, height + 0.092, -0.1], [0.16, 0.016, 0.28], { round: 0.006 }));
  if (!level) for (let i = 0; i < 6; i += 1) mesh.append(tube('weapon', brass, [[0.19 - i * 0.02, height + 0.1 + Math.sin(i * 0.6) * 0.022, -0.16], [0.19 - i * 0.02, height + 0.1 + Math.sin(i * 0.6) * 0.022, -0.06]], 0.009, 5));
  return mesh;
}

// ---- what both have ----

// It glows, and is drawn out along its way. `size`: m that it is long.
function bullet(save, type, size) {
  const mesh = tube('tracer', [1, 1, 1], [[0, 0, -size / 2], [0, 0, size * 0.3], [0, 0, size / 2]], [0.004, size * 0.022, 0.006], 6);
  return {
    name: 'Bullet', tag: 'Bullet', active: false,
    components: [
      { type: 'RigidBody', mass: 0.1, drag: 16, angularDrag: 0, usesGravity: false, isKinematic: true, isInterpolated: true, isContinuous: true },
      { type: 'SphereCollider', isTrigger: true, radius: 0.35 },
      { type, bulletfbx: 'Model', bulletTrailGo: 'Trail', delayedDisable: 0.1 },
    ],
    children: [{
      name: 'Trail', active: false, components: [{ type: 'Trail', time: 0.06, spacing: 1.5, width: size * 0.05, colourOverTime: ['#FFE8B0', '#FFA030A0', '#FF702000'], material: 'materials/glow.json' }],
    }, {
      name: 'Model',
      components: [{ type: 'MeshView', mesh: save('Bullet', mesh), materials: { tracer: 'cars/materials/tracer.json' }, castsShadows: false, receivesShadows: false }],
      children: [{ name: 'Glow', components: [{ type: 'Decal', facesCamera: true, size: [size * 0.16, size * 0.16], colour: '#FFB04090', material: 'materials/glow.json' }] }],
    }],
  };
}

export const crossHair = {
  name: 'CrossHair', active: false,
  components: [{ type: 'UiRect', anchor: 'centre', size: [84, 84] }, { type: 'Picture', catchesPointer: false, colour: '#FFB030', sprite: 'ui/race/sight.png' }, { type: 'GunTarget', crossHair: '.' }],
};

const turret = 'Piece_0/Turret';
const gun = (make, parts, weapon) => ({
  category: 1, places: ['roof'],
  tree(save) {
    const levels = [[], [], []];
    return {
      levels, rotation: [1.2, 0, 0], // from the roof to the road where the crosshair is, so that low cars are hit as well
      weapon: {
        bulletHandler: 'Bullet', crossHairTrans: 'CrossHair', gunPivot: [turret], turretTransParent: `${turret}/Muzzle_0`, turretTransToFirePos: `${turret}/Muzzle_0`,
        checkTargetRaycastLayer: ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'Default'], isFiringInPostFire: true, ...weapon,
      },
      children: [
        { name: 'Piece_0', children: [...levelled(save, levels, 'Piece_0', 'Stand', stand), { name: 'Turret', children: [...levelled(save, levels, turret, 'Gun', make), ...parts] }] },
        bullet(save, weapon.type.replace('Weapon', '').concat('Bullet'), weapon.type === 'FreeGun' ? 2.2 : 3.2),
        crossHair,
      ],
    };
  },
});

// A bullet's force over its mass and drag gives its speed: about 200 m/s.
export const doubleBarrel = gun(twin, [-1, 1].flatMap((side, i) => [
  { name: `Muzzle_${i}`, position: [side * apart, height, longBarrel + 0.02] },
  muzzleFire(`Fire_${i}`, 0.6, [side * apart, height, longBarrel + 0.04]),
  shells(`Shells_${i}`, 0.035, side, [side * 0.2, height + 0.06, -0.05]),
]), {
  type: 'DoubleBarrelWeapon', bulletHitPrefab: 'effects/weapons/DoubleBarrelHit.json', bulletSpeed: 330, maxFireCapacity: 3, rateOfFire: 0.13, preFireTime: 0.05,
  doubleBarrelTurretPos: [`${turret}/Muzzle_0`, `${turret}/Muzzle_1`], fireBulletParticle: [`${turret}/Fire_0`, `${turret}/Fire_1`], bulletShellEffects: [`${turret}/Shells_0`, `${turret}/Shells_1`],
});

export const freeGun = gun(rotary, [
  { name: 'Muzzle_0', position: [0, height, shortBarrel + 0.02] }, muzzleFire('Fire', 0.45, [0, height, shortBarrel + 0.04]), shells('Shells', 0.028, -1, [-0.1, height, -0.1]),
], {
  type: 'FreeGun', bulletHitPrefab: 'effects/weapons/FreeGunHit.json', bulletSpeed: 330, maxFireCapacity: 5, rateOfFire: 0.07, preFireTime: 0.02, fireParticles: [`${turret}/Fire`], bulletShellEffects: [`${turret}/Shells`],
});
