// Makes the weapon "world domination": a coil on the boot. It launches a dark sphere that rolls along the road and grows.
//
// Coordinates are metres: x right, y up, z forward. The origin is on the boot.
import { Mesh } from '../../../lib/mesh.mjs';
import { ball, tube } from '../details.mjs';
import { launcherObject, projectileBody, steel } from './launchers.mjs';
import { blastLayers, block, darkMetal, meshView, objectsAtAllLevels, pathsByLod, rod } from './shared.mjs';

const copper = [0.95, 0.56, 0.22];
const electricBlue = [0.45, 0.85, 1];

// A post with rings of copper wire around it, and a glowing ball on its top.
function coilMesh(lodLevel) {
  const foot = block(steel, { centre: [0, 0.05, 0], size: [0.34, 0.1, 0.34], round: 0.04 });
  const post = rod(darkMetal, { from: [0, 0.05, 0], to: [0, 0.5, 0], radius: 0.035, sides: 8 });
  const glowingBall = ball('weapon', electricBlue, { centre: [0, 0.55, 0], radius: 0.085, sides: [10, 7, 5][lodLevel] });

  const mesh = new Mesh().append(foot, post);
  const ringCount = [4, 2, 0][lodLevel];
  for (let i = 0; i < ringCount; i += 1) mesh.append(wireRingMesh({ radius: 0.12 - i * 0.014, height: 0.15 + i * 0.08 }));
  return mesh.append(glowingBall);
}

function wireRingMesh({ radius, height }) {
  const eighthOfTurn = 0.7854; // radians
  const points = Array.from({ length: 9 }, (_, i) => {
    const angle = i * eighthOfTurn;
    return [Math.cos(angle) * radius, height, Math.sin(angle) * radius];
  });
  return tube('weapon', copper, { points, radius: 0.016, sides: 5 });
}

const sphereRadius = 1.5; // when the sphere has grown to its full size

function sphereProjectile(saveMesh) {
  const darkCore = ball('weapon', [0.05, 0.03, 0.12], { centre: [0, 0, 0], radius: sphereRadius * 0.8, sides: 16 });
  const light = (size, colour, material) => ({ type: 'Decal', facesCamera: true, size: [size, size], colour, material });
  const rim = light(sphereRadius * 3.4, '#8A5CFF', 'materials/halo.json');
  const glow = light(sphereRadius * 6, '#5A30FF90', 'materials/glow.json');
  const trail = {
    type: 'Trail', time: 0.5, spacing: 1, width: sphereRadius * 1.4,
    colourOverTime: ['#B090FFC0', '#6A3CFF60', '#4010FF00'], material: 'materials/glow.json',
  };
  const controller = {
    type: 'BulletController', bulletMesh: 'Sphere', trail: 'Wake', explosion: 'Explosion',
    targetLayers: blastLayers.filter((layer) => layer !== 'Car'),
  };
  return {
    components: [projectileBody, { type: 'SphereCollider', isTrigger: true, radius: sphereRadius }, controller],
    children: [
      {
        name: 'Sphere',
        components: [meshView(saveMesh, 'Sphere', darkCore, { castsShadows: false })],
        children: [{ name: 'Rim', components: [rim] }, { name: 'Glow', components: [glow] }],
      },
      { name: 'Wake', active: false, components: [trail] },
      { template: 'effects/weapons/Implosion.json', name: 'Explosion', active: false },
    ],
  };
}

export const worldDomination = {
  category: 3, mounts: ['boot'],
  makeTemplate(saveMesh) {
    const coilLauncher = launcherObject({
      weapon: 'WorldDomination', type: 'WorldDominationLauncher', projectile: sphereProjectile(saveMesh), hasCrossHair: true,
      settings: { bulletsInMag: 1, magCapacity: 1, totalAmmoCount: 3, magReloadTime: 8, bulletCoolDownTime: 1, turretPosition: [0, 1, 0] },
    });
    const children = [{ name: 'Piece_0', children: [...objectsAtAllLevels(saveMesh, 'Coil', coilMesh), coilLauncher] }];
    return { levels: pathsByLod(children), weapon: { type: 'BaseWeaponHandler' }, children };
  },
};
