// Makes the missile launcher on the roof of a car: two blocks of four tubes. It fires eight missiles at a time, at a mark on the
// road ahead. In multiplayer races, it aims at an enemy instead if one is ahead.
//
// Coordinates are metres: x right, y up, z forward. The origin is on the roof. To change the shape, start with rackMesh().
import { Mesh } from '../../../lib/mesh.mjs';
import { tube } from '../details.mjs';
import { lod } from '../lod.mjs';
import { launcherObject, launcherProjectile, multiplayerProjectile, projectileMesh, projectileParts, red, steel } from './launchers.mjs';
import { blastLayers, block, brightMetal, darkMetal, forwardRod, objectsAtAllLevels, orange, pathsByLod, rod } from './shared.mjs';

// x positions of the tubes. MissileWeapon.cpp and MissileLauncher.cpp contain the distances between them, too.
const tubePositions = [-0.435, -0.35, -0.265, -0.18, 0.18, 0.265, 0.35, 0.435];
const tubeHeight = 0.2;
const tubeFront = 0.34; // z position of the openings

// ---- meshes ----

function standMesh(lodLevel) {
  const plate = block(darkMetal, { centre: [0, 0.03, 0], size: [0.46, 0.07, 0.46], round: 0.025 });
  const mesh = new Mesh().append(plate);
  if (lodLevel === lod.far) return mesh;

  const pivot = rod(steel, { from: [0, 0.05, 0], to: [0, 0.16, 0], radius: 0.11, endRadius: 0.08, sides: lodLevel === lod.near ? 12 : 6 });
  return mesh.append(pivot);
}

function rackMesh(lodLevel) {
  const mesh = new Mesh();
  for (const side of [-1, 1]) addTubeBlock(mesh, side, lodLevel);
  const connection = block(darkMetal, { centre: [0, tubeHeight, -0.02], size: [0.26, 0.1, 0.3], round: 0.02 }); // of the two blocks
  mesh.append(connection);
  if (lodLevel === lod.far) return mesh;

  for (const x of tubePositions) addTube(mesh, x, lodLevel);
  if (lodLevel === lod.near) addCamera(mesh);
  return mesh;
}

// Adds the housing of the four tubes on one side, with a thin plate on its top and another one on its rear.
function addTubeBlock(mesh, side, lodLevel) {
  const x = side * 0.3075; // in the middle of the four tubes
  const topOfHousing = tubeHeight + 0.078;
  const rearOfHousing = -0.335;

  const housing = block(steel, { centre: [x, tubeHeight, 0], size: [0.37, 0.15, 0.66], round: 0.02 });
  mesh.append(housing);
  if (lodLevel === lod.far) return;

  const topPlate = block(orange, { centre: [x, topOfHousing, -0.02], size: [0.3, 0.016, 0.36], round: 0.006 });
  const rearPlate = block(darkMetal, { centre: [x, tubeHeight, rearOfHousing], size: [0.33, 0.11, 0.02], round: 0.006 });
  mesh.append(topPlate, rearPlate);
}

// Adds the opening of a tube with the tip of its missile, and the nozzle at the rear.
function addTube(mesh, x, lodLevel) {
  const isNear = lodLevel === lod.near;
  const sidesOfOpening = isNear ? 10 : 5;
  const sidesOfNozzle = isNear ? 8 : 5;
  const nozzleRear = -0.375; // z
  const pointAt = (z) => [x, tubeHeight, z];
  const opening = rod(darkMetal, { from: pointAt(tubeFront - 0.02), to: pointAt(tubeFront - 0.005), radius: 0.036, sides: sidesOfOpening });
  const nozzle = rod(brightMetal, {
    from: pointAt(nozzleRear + 0.045), to: pointAt(nozzleRear), radius: 0.024, endRadius: 0.034, sides: sidesOfNozzle,
  });
  const insideOfNozzle = rod(orange, { from: pointAt(nozzleRear + 0.005), to: pointAt(nozzleRear - 0.003), radius: 0.024, sides: sidesOfNozzle });
  mesh.append(opening, nozzle, insideOfNozzle);
  if (!isNear) return;

  const tipOfMissile = tube('weapon', red, {
    points: [pointAt(tubeFront - 0.01), pointAt(tubeFront + 0.02), pointAt(tubeFront + 0.045)],
    radii: [0.027, 0.02, 0.003],
    sides: 8,
  });
  mesh.append(tipOfMissile);
}

// Adds a camera with a blue lens between the two blocks.
function addCamera(mesh) {
  const y = tubeHeight + 0.02;
  const housing = forwardRod(brightMetal, { y, rear: 0.1, front: 0.19, radius: 0.035, sides: 10 });
  const lens = forwardRod([0.2, 0.7, 1], { y, rear: 0.19, front: 0.2, radius: 0.027, sides: 10 });
  mesh.append(housing, lens);
}

// ---- the objects of the template ----

const targetDistance = 90; // metres from the launcher to the mark on the road

const roadMarkObject = ({ size, colour }) => ({
  name: 'Mark', position: [0, 0.06, 0],
  components: [{ type: 'Decal', size, colour, material: 'materials/target.json' }],
});

// Shows where the next salvo will land.
const aimMark = {
  name: 'Target', active: false, position: [0, 0, targetDistance],
  components: [{ type: 'MissileWeaponTarget', aimPos: 'Aim' }],
  children: [
    { name: 'Aim' },
    roadMarkObject({ size: [11, 20], colour: '#FF9010' }),
    {
      name: 'Sign', position: [0, 2.4, 0],
      components: [{ type: 'Decal', facesCamera: true, size: [6, 6], colour: '#FFB030', material: 'materials/target-sign.json' }],
    },
  ],
};
// Shows where the current salvo will land. The game scales this object to the size of the area.
const impactMark = { name: 'Landing', active: false, children: [roadMarkObject({ size: [1, 1], colour: '#FF200890' })] };

const weaponSettings = {
  type: 'MissileWeapon', checkTargetRaycastLayer: blastLayers,
  bulletHandler: 'Missile', bulletHitPrefab: 'effects/weapons/MissileExplosion.json', bullletMuzzlePrefab: 'effects/weapons/MissileLaunch.json',
  turretTransParent: 'Piece_0/Turret', turretTransToFirePos: 'Piece_0/Turret/Muzzle', curTarget: 'Target', missileHitPositionParticle: 'Landing',
  bulletOffsetX: tubePositions[0], bulletSpeed: 80, projArcPeak: 9, maxFireCapacity: 8, rateOfFire: 0.07, preFireTime: 0.12,
  radiusToEffect: 5, // metres; the same as `rad` in backend/race/weapons.mjs
};

const launcherSettings = {
  bulletsInMag: 6, magCapacity: 6, totalAmmoCount: 24, magReloadTime: 3, bulletCoolDownTime: 1.7,
  turretPosition: [tubePositions[0], tubeHeight, tubeFront],
  missileDistance: targetDistance, missileHitPositionParticle: '../../../Landing', crossHair: '../../../Target',
};

export const missiles = {
  category: 1, mounts: ['roof'],
  makeTemplate(saveMesh) {
    const missile = projectileParts(saveMesh, {
      name: 'Missile', mesh: projectileMesh({ radius: 0.055, length: 0.62, sides: 8 }), hitRadius: 0.2, trailWidth: 0.2, smokeDuration: 1.3,
    });
    const turret = {
      name: 'Turret',
      children: [...objectsAtAllLevels(saveMesh, 'Rack', rackMesh), { name: 'Muzzle', position: [0, tubeHeight, tubeFront + 0.05] }],
    };
    const missileLauncher = launcherObject({
      weapon: 'MissileLauncher', projectile: launcherProjectile(missile, 'MissileExplosion', { gravity: 60 }), settings: launcherSettings,
    });
    const children = [
      { name: 'Piece_0', children: [...objectsAtAllLevels(saveMesh, 'Stand', standMesh), turret, missileLauncher] },
      aimMark,
      impactMark,
      multiplayerProjectile('Missile', { type: 'MissileBullet', visibleParts: 'Parts' }, missile),
    ];
    return { levels: pathsByLod(children), weapon: weaponSettings, children };
  },
};
