import { Mesh } from '../../lib/mesh.mjs';
import { cushion, tube } from './details.mjs';
import { crossHair, levelled, view } from './guns.mjs';
import { ball } from './parts.mjs';

// The missile rack and the rocket pods: models, projectiles and marks. They aim forward.
const steel = [0.52, 0.55, 0.62], dark = [0.09, 0.095, 0.13], orange = [0.95, 0.44, 0.12], bright = [0.74, 0.76, 0.82], red = [0.9, 0.16, 0.14], white = [0.93, 0.93, 0.96];
const blastLayers = ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'RoadBlocks', 'Default'];

// A projectile that stands in the origin: body, nose and four fins.
function shell(size, length, sides) {
  const back = -length / 2;
  const mesh = new Mesh().append(
    tube('weapon', white, [[0, 0, back], [0, 0, length * 0.24]], size, sides),
    tube('weapon', orange, [[0, 0, length * 0.1], [0, 0, length * 0.16]], size * 1.06, sides),
    tube('weapon', red, [[0, 0, length * 0.24], [0, 0, length * 0.38], [0, 0, length * 0.5]], [size, size * 0.72, size * 0.08], sides));
  for (const [x, y] of [[1, 0], [-1, 0], [0, 1], [0, -1]])
    mesh.faceBoth('weapon', steel, [x * size, y * size, back], [x * size * 2.4, y * size * 2.4, back - length * 0.04], [x * size * 2.2, y * size * 2.2, back + length * 0.1], [x * size, y * size, back + length * 0.3]);
  return mesh;
}

// `trail`: widths in m and how long its smoke stays.
function projectile(save, name, type, mesh, { reach, trail, stays }) {
  const grows = { keys: [{ time: 0, value: 0.35, outTangent: 1.6 }, { time: 1, value: 1.5 }] };
  return {
    name, active: false,
    components: [
      { type: 'RigidBody', mass: 20, usesGravity: false, isKinematic: true, isInterpolated: true, isContinuous: true },
      { type: 'SphereCollider', isTrigger: true, radius: reach },
      { type, bulletfbx: 'Model', bulletTrailGo: 'Flame', smokeTrailGo: 'Smoke', delayedDisable: stays },
    ],
    children: [
      { name: 'Model', components: [view(save, name, mesh, { castsShadows: false })] },
      {
        name: 'Flame', active: false, position: [0, 0, -reach * 1.4],
        components: [{ type: 'Trail', time: 0.09, spacing: 0.4, width: trail * 0.9, colourOverTime: ['#FFF4C8', '#FFA030C0', '#FF502000'], material: 'materials/glow.json' }],
        children: [{ name: 'Burner', components: [{ type: 'Decal', facesCamera: true, size: [trail * 3.4, trail * 3.4], colour: '#FFB050', material: 'materials/glow.json' }] }],
      },
      {
        name: 'Smoke', active: false, position: [0, 0, -reach * 1.6],
        components: [{ type: 'Trail', time: stays, spacing: 1.2, width: trail * 2.6, widthOverTime: grows, colourOverTime: ['#FFE8D0C0', '#E4E0E4A0', '#C8C6D060', '#B8B6C400'], drift: [0, 0.5, 0], material: 'materials/trail-smoke.json' }],
      },
    ],
  };
}

const shared = { checkTargetRaycastLayer: blastLayers };

// ---- what fires by itself, in races alone; with as many rounds as backend/race/weapons.mjs gives against others ----

const controls = {
  name: 'Controls', active: false, components: [{ type: 'UiRect', anchor: 'stretch', margins: [0, 0, 0, 0] }, { type: 'Canvas', order: -1 }],
  children: [{ template: 'ui/race/weapon.json', name: 'Weapon', active: true }],
};
const button = 'Controls/Weapon';

// `kind`: as its handler names it; `bullet`: what it copies; `settings`: of the launcher.
function launcher(kind, bullet, { type = kind, hasSight, ...settings }) {
  const sight = hasSight ? [{ ...crossHair, active: true }] : [];
  return {
    name: 'Launcher', active: false, components: [{ type: 'WeaponHandler', equippedWeapon: kind, weapon: 'Tubes' }],
    children: [{
      name: 'Tubes',
      components: [{
        type, bulletTrans: 'Bullet', controls: 'Controls', coolDown: `${button}/Shoot/CoolDown`, bulletCanvasGroup: `${button}/Shoot`, bulletCounterText: `${button}/Counter`,
        bulletsInMagText: `${button}/Counter/Magazine`, totalBulletsText: `${button}/Counter/Reserve`, ...settings,
      }],
      children: [{ ...bullet, name: 'Bullet', active: false }, { ...controls, children: [...sight, ...controls.children] }],
    }],
  };
}

// A projectile of the other family, as a launcher fires it. The flame goes out with the model; the smoke stays.
function bulletOf({ components: [body, touch], children: [model, flame, smoke] }, explosion, settings) {
  return {
    components: [{ ...body, isKinematic: true }, touch, { type: 'BulletController', bulletMesh: 'Shell', trail: 'Smoke', explosion: 'Explosion', targetLayers: blastLayers, ...settings }],
    children: [{ name: 'Shell', children: [model, { ...flame, active: true }] }, smoke, { template: `effects/weapons/${explosion}.json`, name: 'Explosion', active: false }],
  };
}

// ---- missiles: two blocks of four tubes on the roof ----

const tubes = [-0.435, -0.35, -0.265, -0.18, 0.18, 0.265, 0.35, 0.435]; // where MissileWeapon has its muzzles
const [rackHeight, mouth] = [0.2, 0.34];

function rack(level) {
  const mesh = new Mesh();
  for (const side of [-1, 1]) {
    const middle = side * 0.3075;
    mesh.append(cushion('weapon', steel, [middle, rackHeight, 0], [0.37, 0.15, 0.66], { round: 0.02 }));
    if (level < 2) mesh.append(cushion('weapon', orange, [middle, rackHeight + 0.078, -0.02], [0.3, 0.016, 0.36], { round: 0.006 }), cushion('weapon', dark, [middle, rackHeight, -0.335], [0.33, 0.11, 0.02], { round: 0.006 }));
  }
  mesh.append(cushion('weapon', dark, [0, rackHeight, -0.02], [0.26, 0.1, 0.3], { round: 0.02 }));
  if (level === 2) return mesh;
  for (const x of tubes) {
    mesh.append(tube('weapon', dark, [[x, rackHeight, mouth - 0.02], [x, rackHeight, mouth - 0.005]], 0.036, level ? 5 : 10));
    mesh.append(tube('weapon', bright, [[x, rackHeight, -0.33], [x, rackHeight, -0.375]], [0.024, 0.034], level ? 5 : 8), tube('weapon', orange, [[x, rackHeight, -0.37], [x, rackHeight, -0.378]], 0.024, level ? 5 : 8));
    if (level === 0) mesh.append(tube('weapon', red, [[x, rackHeight, mouth - 0.01], [x, rackHeight, mouth + 0.02], [x, rackHeight, mouth + 0.045]], [0.027, 0.02, 0.003], 8));
  }
  if (level === 0) mesh.append(tube('weapon', bright, [[0, rackHeight + 0.02, 0.1], [0, rackHeight + 0.02, 0.19]], 0.035, 10), tube('weapon', [0.2, 0.7, 1], [[0, rackHeight + 0.02, 0.19], [0, rackHeight + 0.02, 0.2]], 0.027, 10));
  return mesh;
}
const stand = (level) => new Mesh().append(
  cushion('weapon', dark, [0, 0.03, 0], [0.46, 0.07, 0.46], { round: 0.025 }),
  ...(level < 2 ? [tube('weapon', steel, [[0, 0.05, 0], [0, 0.16, 0]], [0.11, 0.08], level ? 6 : 12)] : []));

const mark = (name, size, colour) => ({ name, position: [0, 0.06, 0], components: [{ type: 'Decal', size, colour, material: 'materials/target.json' }] });

export const missiles = {
  category: 1, places: ['roof'],
  tree(save) {
    const levels = [[], [], []];
    const ahead = 90; // m
    const missile = projectile(save, 'Missile', 'MissileBullet', shell(0.055, 0.62, 8), { reach: 0.2, trail: 0.2, stays: 1.3 });
    return {
      levels,
      weapon: {
        type: 'MissileWeapon', ...shared, bulletHandler: 'Missile', bulletHitPrefab: 'effects/weapons/MissileExplosion.json', bullletMuzzlePrefab: 'effects/weapons/MissileLaunch.json',
        turretTransParent: 'Piece_0/Turret', turretTransToFirePos: 'Piece_0/Turret/Muzzle', curTarget: 'Target', missileHitPositionParticle: 'Landing',
        bulletOffsetX: tubes[0], bulletSpeed: 80, projArcPeak: 9, maxFireCapacity: 8, rateOfFire: 0.07, preFireTime: 0.12,
        radiusToEffect: 5, // m, as the race server has it
      },
      children: [
        {
          name: 'Piece_0',
          children: [
            ...levelled(save, levels, 'Piece_0', 'Stand', stand),
            { name: 'Turret', children: [...levelled(save, levels, 'Piece_0/Turret', 'Rack', rack), { name: 'Muzzle', position: [0, rackHeight, mouth + 0.05] }] },
            launcher('MissileLauncher', bulletOf(missile, 'MissileExplosion', { gravity: 60 }), {
              bulletsInMag: 6, magCapacity: 6, totalAmmoCount: 24, magReloadTime: 3, bulletCoolDownTime: 1.7, turretPosition: [tubes[0], rackHeight, mouth],
              missileDistance: ahead, missileHitPositionParticle: '../../../Landing', crossHair: '../../../Target',
            }),
          ],
        },
        {
          name: 'Target', active: false, position: [0, 0, ahead], components: [{ type: 'MissileWeaponTarget', aimPos: 'Aim' }],
          children: [
            { name: 'Aim' }, mark('Mark', [11, 20], '#FF9010'),
            { name: 'Sign', position: [0, 2.4, 0], components: [{ type: 'Decal', facesCamera: true, size: [6, 6], colour: '#FFB030', material: 'materials/target-sign.json' }] },
          ],
        },
        { name: 'Landing', active: false, children: [mark('Mark', [1, 1], '#FF200890')] },
        missile,
      ],
    };
  },
};

// ---- rockets: a pod with two tubes at each side ----

const pairs = [0.085, -0.085]; // heights of a pod's tubes

const pod = (level) => {
  const mesh = new Mesh().append(cushion('weapon', steel, [0, 0, -0.03], [0.2, 0.36, 0.8], { round: 0.04 }));
  if (level === 2) return mesh;
  mesh.append(cushion('weapon', orange, [0, 0, 0.2], [0.212, 0.37, 0.07], { round: 0.04 }), cushion('weapon', orange, [0, 0, -0.32], [0.212, 0.37, 0.04], { round: 0.04 }), cushion('weapon', dark, [0, 0.187, -0.06], [0.1, 0.02, 0.34], { round: 0.008 }));
  for (const y of pairs) {
    mesh.append(tube('weapon', bright, [[0, y, 0.34], [0, y, 0.4]], 0.078, level ? 6 : 12), tube('weapon', dark, [[0, y, 0.39], [0, y, 0.402]], 0.066, level ? 6 : 12));
    mesh.append(tube('weapon', bright, [[0, y, -0.41], [0, y, -0.5]], [0.05, 0.075], level ? 6 : 12), tube('weapon', orange, [[0, y, -0.495], [0, y, -0.505]], 0.052, level ? 6 : 12));
  }
  return mesh;
};

export const rockets = {
  category: 5, places: ['doorLeft', 'doorRight'],
  tree(save) {
    const levels = [[], [], []];
    const rocket = shell(0.056, 0.72, 10);
    const flying = projectile(save, 'Flying', 'RocketBullet', rocket, { reach: 0.25, trail: 0.34, stays: 1.5 });
    // One side after the other, the upper ones first.
    const order = pairs.flatMap((_, row) => [0, 1].map((piece) => `Piece_${piece}/Tube_${row}`));
    const pieces = [0, 1].map((piece) => ({
      name: `Piece_${piece}`,
      children: [
        ...levelled(save, levels, `Piece_${piece}`, 'Pod', pod),
        ...pairs.map((y, row) => ({
          name: `Tube_${row}`, position: [0, y, 0.14], children: [{ name: 'Rocket', components: [view(save, 'Rocket', rocket, { castsShadows: false })] }],
        })),
      ],
    }));
    return {
      levels,
      weapon: {
        type: 'RocketWeapon', ...shared, crossHairTrans: 'CrossHair', bulletHandler: 'Flying', bulletHitPrefab: 'effects/weapons/RocketExplosion.json', bulletSmokeVfxPrefab: 'effects/weapons/RocketLaunch.json',
        turretTransParent: 'Turret', turretTransToFirePos: 'Turret', slots: order, reference: order.map((path) => `${path}/Rocket`),
        fakeReverseFireEffectGO: 'Turret/BackBlast', bulletSpeed: 95, projArcPeak: 0.3, maxFireCapacity: 1, rateOfFire: 0.3, preFireTime: 0.06,
        radiusToEffect: 6, // m, as the race server has it
      },
      children: [
        ...pieces,
        { name: 'Turret', position: [0, 0.8, 0], children: [{ name: 'BackBlast', position: [0, 0, -0.8], rotation: [0, 180, 0], template: 'effects/weapons/BackBlast.json' }] },
        flying, crossHair,
        launcher('RocketLauncher', bulletOf(flying, 'RocketExplosion'), {
          hasSight: true, bulletsInMag: 1, magCapacity: 1, totalAmmoCount: 23, magReloadTime: 2, bulletCoolDownTime: 1, launcherGun: `../../${order[0]}`,
        }),
      ],
    };
  },
};

// ---- world domination: a coil that charges a sphere ----

const copper = [0.95, 0.56, 0.22], charged = [0.45, 0.85, 1];
function coil(level) {
  const mesh = new Mesh().append(cushion('weapon', steel, [0, 0.05, 0], [0.34, 0.1, 0.34], { round: 0.04 }), tube('weapon', dark, [[0, 0.05, 0], [0, 0.5, 0]], 0.035, 8));
  for (let i = 0; i < [4, 2, 0][level]; i += 1) mesh.append(tube('weapon', copper, Array.from({ length: 9 }, (_, k) => [Math.cos(k * 0.7854) * (0.12 - i * 0.014), 0.15 + i * 0.08, Math.sin(k * 0.7854) * (0.12 - i * 0.014)]), 0.016, 5));
  return mesh.append(ball(charged, [0, 0.55, 0], 0.085, [10, 7, 5][level], 'weapon'));
}

const size = 1.5; // m, the radius of the grown sphere
const dominating = (save) => ({
  components: [
    { type: 'RigidBody', mass: 20, usesGravity: false, isKinematic: true, isInterpolated: true, isContinuous: true }, { type: 'SphereCollider', isTrigger: true, radius: size },
    { type: 'BulletController', bulletMesh: 'Sphere', trail: 'Wake', explosion: 'Explosion', targetLayers: blastLayers.filter((layer) => layer !== 'Car') },
  ],
  children: [
    {
      name: 'Sphere',
      components: [view(save, 'Sphere', ball([0.05, 0.03, 0.12], [0, 0, 0], size * 0.8, 16, 'weapon'), { castsShadows: false })],
      children: [
        { name: 'Rim', components: [{ type: 'Decal', facesCamera: true, size: [size * 3.4, size * 3.4], colour: '#8A5CFF', material: 'materials/halo.json' }] },
        { name: 'Glow', components: [{ type: 'Decal', facesCamera: true, size: [size * 6, size * 6], colour: '#5A30FF90', material: 'materials/glow.json' }] },
      ],
    },
    { name: 'Wake', active: false, components: [{ type: 'Trail', time: 0.5, spacing: 1, width: size * 1.4, colourOverTime: ['#B090FFC0', '#6A3CFF60', '#4010FF00'], material: 'materials/glow.json' }] },
    { template: 'effects/weapons/Implosion.json', name: 'Explosion', active: false },
  ],
});

export const worldDomination = {
  category: 3, places: ['boot'],
  tree(save) {
    const levels = [[], [], []];
    return {
      levels, weapon: { type: 'BaseWeaponHandler' },
      children: [{
        name: 'Piece_0',
        children: [
          ...levelled(save, levels, 'Piece_0', 'Coil', coil),
          launcher('WorldDomination', dominating(save), {
            type: 'WorldDominationLauncher', hasSight: true, bulletsInMag: 1, magCapacity: 1, totalAmmoCount: 3, magReloadTime: 8, bulletCoolDownTime: 1, turretPosition: [0, 1, 0],
          }),
        ],
      }],
    };
  },
};
