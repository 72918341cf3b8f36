// What missiles, rockets and "world domination" have in common: projectiles and launchers.
//
// Missiles and rockets can be fired in two ways, and their templates contain the objects for both:
//   - In multiplayer races, the component MissileWeapon or RocketWeapon fires them. The race server counts the ammunition.
//   - In other races, the object `Launcher` fires them. It counts the ammunition itself.
// "World domination" is always fired by its `Launcher`.
import { Mesh } from '../../../lib/mesh.mjs';
import { tube } from '../details.mjs';
import { blastLayers, crossHair, forwardRod, meshView, orange } from './shared.mjs';

export const steel = [0.52, 0.55, 0.62];
export const red = [0.9, 0.16, 0.14];
const white = [0.93, 0.93, 0.96];

// ---- projectiles ----

// Returns the mesh of a missile or rocket that points forward, with its middle at the origin.
export function projectileMesh({ radius, length, sides }) {
  const rear = -length / 2;
  const noseStart = length * 0.24;
  const body = forwardRod(white, { y: 0, rear, front: noseStart, radius, sides });
  const stripe = forwardRod(orange, { y: 0, rear: length * 0.1, front: length * 0.16, radius: radius * 1.06, sides });
  const nose = tube('weapon', red, {
    points: [[0, 0, noseStart], [0, 0, length * 0.38], [0, 0, length * 0.5]],
    radii: [radius, radius * 0.72, radius * 0.08],
    sides,
  });
  const mesh = new Mesh().append(body, stripe, nose);
  for (const [x, y] of [[1, 0], [-1, 0], [0, 1], [0, -1]]) addFin(mesh, [x, y], { radius, length, rear });
  return mesh;
}

// Adds a fin at the rear of a projectile. It points away from the body, in the direction [x, y].
function addFin(mesh, [x, y], { radius, length, rear }) {
  const pointAt = (distanceFromAxis, z) => [x * distanceFromAxis, y * distanceFromAxis, z];
  mesh.addTwoSidedFace('weapon', steel,
    pointAt(radius, rear),
    pointAt(radius * 2.4, rear - length * 0.04),
    pointAt(radius * 2.2, rear + length * 0.1),
    pointAt(radius, rear + length * 0.3));
}

export const projectileBody = { type: 'RigidBody', mass: 20, usesGravity: false, isKinematic: true, isInterpolated: true, isContinuous: true };

// Returns the parts from which multiplayerProjectile() and launcherProjectile() build their objects.
//   name           name of the mesh file
//   hitRadius      metres; the projectile hits everything within this distance
//   trailWidth     metres; roughly the width of the flame at the rear
//   smokeDuration  seconds until the smoke behind the projectile disappears
export function projectileParts(saveMesh, { name, mesh, hitRadius, trailWidth, smokeDuration }) {
  const flameTrail = {
    type: 'Trail', time: 0.09, spacing: 0.4, width: trailWidth * 0.9,
    colourOverTime: ['#FFF4C8', '#FFA030C0', '#FF502000'], material: 'materials/glow.json',
  };
  const glow = { type: 'Decal', facesCamera: true, size: [trailWidth * 3.4, trailWidth * 3.4], colour: '#FFB050', material: 'materials/glow.json' };
  const smokeTrail = {
    type: 'Trail', time: smokeDuration, spacing: 1.2, width: trailWidth * 2.6,
    widthOverTime: { keys: [{ time: 0, value: 0.35, outTangent: 1.6 }, { time: 1, value: 1.5 }] },
    colourOverTime: ['#FFE8D0C0', '#E4E0E4A0', '#C8C6D060', '#B8B6C400'], drift: [0, 0.5, 0], material: 'materials/trail-smoke.json',
  };
  return {
    smokeDuration,
    collider: { type: 'SphereCollider', isTrigger: true, radius: hitRadius },
    model: { name: 'Model', components: [meshView(saveMesh, name, mesh, { castsShadows: false })] },
    flame: {
      name: 'Flame', active: false, position: [0, 0, -hitRadius * 1.4],
      components: [flameTrail],
      children: [{ name: 'Burner', components: [glow] }],
    },
    smoke: { name: 'Smoke', active: false, position: [0, 0, -hitRadius * 1.6], components: [smokeTrail] },
  };
}

// Returns a projectile for multiplayer races. `controller` is the component that controls it. The model and the trails are
// children of `Parts`, so that the game can move them together.
export const multiplayerProjectile = (name, controller, { smokeDuration, collider, model, flame, smoke }) => ({
  name, active: false,
  components: [
    projectileBody, collider,
    {
      ...controller, bulletfbx: 'Parts/Model', bulletTrailGo: 'Parts/Flame', smokeTrailGo: 'Parts/Smoke', delayedDisable: smokeDuration,
    },
  ],
  children: [{ name: 'Parts', children: [model, flame, smoke] }],
});

// Returns a projectile for launcherObject(). `explosion` is the name of an effect in effects/weapons/. When the projectile explodes,
// the game hides the object `Shell` with the model and the flame. The smoke stays longer.
export const launcherProjectile = ({ collider, model, flame, smoke }, explosion, settings) => ({
  components: [
    projectileBody, collider,
    { type: 'BulletController', bulletMesh: 'Shell', trail: 'Smoke', explosion: 'Explosion', targetLayers: blastLayers, ...settings },
  ],
  children: [
    { name: 'Shell', children: [model, { ...flame, active: true }] },
    smoke,
    { template: `effects/weapons/${explosion}.json`, name: 'Explosion', active: false },
  ],
});

// ---- the launcher ----

// Returns the object that fires the weapon without the race server, with its shoot button.
//   weapon        the weapon's name in the game's enum `Weapons`
//   type          the component that controls the launcher
//   projectile    object from which the launcher copies its projectiles
//   hasCrossHair  true if the launcher shows the usual crosshair
//   settings      settings of the component; the ammunition should be the same as in backend/race/weapons.mjs
export function launcherObject({ weapon, type = weapon, projectile, hasCrossHair = false, settings }) {
  const shootButton = 'Controls/Weapon/Shoot';
  const ammunitionCounter = 'Controls/Weapon/Counter';
  const controls = {
    name: 'Controls', active: false,
    components: [{ type: 'UiRect', anchor: 'stretch', margins: [0, 0, 0, 0] }, { type: 'Canvas', order: -1 }],
    children: [
      ...(hasCrossHair ? [{ ...crossHair, active: true }] : []),
      { template: 'ui/race/weapon.json', name: 'Weapon', active: true },
    ],
  };
  const controller = {
    type, bulletTrans: 'Bullet', controls: 'Controls', coolDown: `${shootButton}/CoolDown`, bulletCanvasGroup: shootButton,
    bulletCounterText: ammunitionCounter, bulletsInMagText: `${ammunitionCounter}/Magazine`, totalBulletsText: `${ammunitionCounter}/Reserve`,
    ...settings,
  };
  return {
    name: 'Launcher', active: false,
    components: [{ type: 'WeaponHandler', equippedWeapon: weapon, weapon: 'Tubes' }],
    children: [{ name: 'Tubes', components: [controller], children: [{ ...projectile, name: 'Bullet', active: false }, controls] }],
  };
}
