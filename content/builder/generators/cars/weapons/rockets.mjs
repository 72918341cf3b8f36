// Makes the rocket launcher: a pod with two tubes on each side of the car.
//
// Coordinates are metres: x right, y up, z forward. The origin of a pod is in its middle. To change the shape, start with
// podMesh().
import { Mesh } from '../../../lib/mesh.mjs';
import { lod } from '../lod.mjs';
import { launcherObject, launcherProjectile, multiplayerProjectile, projectileMesh, projectileParts, steel } from './launchers.mjs';
import { blastLayers, block, brightMetal, crossHair, darkMetal, meshView, objectsAtAllLevels, orange, pathsByLod, rod } from './shared.mjs';

const tubeHeights = [0.085, -0.085]; // y positions of the upper and the lower tube of a pod

function podMesh(lodLevel) {
  const housing = block(steel, { centre: [0, 0, -0.03], size: [0.2, 0.36, 0.8], round: 0.04 });
  const mesh = new Mesh().append(housing);
  if (lodLevel === lod.far) return mesh;

  const frontStripe = block(orange, { centre: [0, 0, 0.2], size: [0.212, 0.37, 0.07], round: 0.04 });
  const rearStripe = block(orange, { centre: [0, 0, -0.32], size: [0.212, 0.37, 0.04], round: 0.04 });
  const topPlate = block(darkMetal, { centre: [0, 0.187, -0.06], size: [0.1, 0.02, 0.34], round: 0.008 });
  mesh.append(frontStripe, rearStripe, topPlate);
  for (const y of tubeHeights) addTube(mesh, y, lodLevel === lod.near ? 12 : 6);
  return mesh;
}

// Adds the front end of a tube, and the nozzle at its rear. The coloured discs that close them stick out a few millimetres.
function addTube(mesh, y, sides) {
  // z positions
  const tubeFront = 0.4;
  const nozzleFront = -0.41;
  const nozzleRear = -0.5;
  const pointAt = (z) => [0, y, z];
  const frontEnd = rod(brightMetal, { from: pointAt(tubeFront - 0.06), to: pointAt(tubeFront), radius: 0.078, sides });
  const opening = rod(darkMetal, { from: pointAt(tubeFront - 0.01), to: pointAt(tubeFront + 0.002), radius: 0.066, sides });
  const nozzle = rod(brightMetal, { from: pointAt(nozzleFront), to: pointAt(nozzleRear), radius: 0.05, endRadius: 0.075, sides });
  const insideOfNozzle = rod(orange, { from: pointAt(nozzleRear + 0.005), to: pointAt(nozzleRear - 0.005), radius: 0.052, sides });
  mesh.append(frontEnd, opening, nozzle, insideOfNozzle);
}

// ---- the objects of the template ----

const podNames = ['Piece_0', 'Piece_1']; // left and right

// The tubes in the order in which they fire: both upper ones, then both lower ones.
const tubePaths = tubeHeights.flatMap((_, row) => podNames.map((pod) => `${pod}/Tube_${row}`));

function podObject(saveMesh, name, rocketMesh) {
  const tubes = tubeHeights.map((y, row) => ({
    name: `Tube_${row}`, position: [0, y, 0.14],
    children: [{ name: 'Rocket', components: [meshView(saveMesh, 'Rocket', rocketMesh, { castsShadows: false })] }],
  }));
  return { name, children: [...objectsAtAllLevels(saveMesh, 'Pod', podMesh), ...tubes] };
}

// The object with the effects of a launch. The game moves it to the tube that fires.
const turret = {
  name: 'Turret', position: [0, 0.8, 0],
  children: [
    { name: 'Muzzle', position: [0, 0, 0.3] },
    { name: 'BackBlast', position: [0, 0, -0.66], rotation: [0, 180, 0], template: 'effects/weapons/BackBlast.json' },
  ],
};

const weaponSettings = {
  type: 'RocketWeapon', checkTargetRaycastLayer: blastLayers,
  crossHairTrans: 'CrossHair', bulletHandler: 'Flying',
  bulletHitPrefab: 'effects/weapons/RocketExplosion.json', bulletSmokeVfxPrefab: 'effects/weapons/RocketLaunch.json',
  turretTransParent: 'Turret', turretTransToFirePos: 'Turret/Muzzle', slots: tubePaths, reference: tubePaths.map((path) => `${path}/Rocket`),
  fakeReverseFireEffectGO: 'Turret/BackBlast', bulletSpeed: 95, projArcPeak: 0.3, maxFireCapacity: 1, rateOfFire: 0.3, preFireTime: 0.06,
  radiusToEffect: 6, // metres; the same as `rad` in backend/race/weapons.mjs
};

const launcherSettings = {
  bulletsInMag: 1, magCapacity: 1, totalAmmoCount: 23, magReloadTime: 2, bulletCoolDownTime: 1, launcherGun: `../../${tubePaths[0]}`,
};

export const rockets = {
  category: 5, mounts: ['doorLeft', 'doorRight'],
  makeTemplate(saveMesh) {
    const rocketMesh = projectileMesh({ radius: 0.056, length: 0.72, sides: 10 });
    const rocket = projectileParts(saveMesh, { name: 'Flying', mesh: rocketMesh, hitRadius: 0.25, trailWidth: 0.34, smokeDuration: 1.5 });
    const children = [
      ...podNames.map((name) => podObject(saveMesh, name, rocketMesh)),
      turret,
      multiplayerProjectile('Flying', { type: 'RocketBullet' }, rocket),
      crossHair,
      launcherObject({
        weapon: 'RocketLauncher', projectile: launcherProjectile(rocket, 'RocketExplosion'), hasCrossHair: true, settings: launcherSettings,
      }),
    ];
    return { levels: pathsByLod(children), weapon: weaponSettings, children };
  },
};
