// Makes the two guns on the roof of a car: the double-barrelled gun and the free gun.
//
// Coordinates are metres: x right, y up, z forward. The origin is on the roof. A gun consists of a fixed stand, and a turret
// that turns towards the crosshair. To change the shape of a gun, start with doubleBarrelMesh() or freeGunMesh().
import { Mesh } from '../../../lib/mesh.mjs';
import { cartridgeCases, muzzleFlame } from '../../effects/guns.mjs';
import { tube } from '../details.mjs';
import { lod } from '../lod.mjs';
import { block, brightMetal, crossHair, darkMetal, forwardRod, objectsAtAllLevels, orange, pathsByLod, rod } from './shared.mjs';

const steel = [0.36, 0.38, 0.44];
const brass = [0.9, 0.68, 0.24];

const barrelHeight = 0.23;

// The disc on which the turret turns, on a plate with four bolts.
function standMesh(lodLevel) {
  const plate = block(darkMetal, { centre: [0, 0.025, -0.05], size: [0.4, 0.06, 0.5], round: 0.02 });
  const disc = rod(steel, { from: [0, 0.04, 0], to: [0, 0.13, 0], radius: 0.13, endRadius: 0.09, sides: [14, 8, 5][lodLevel] });
  const mesh = new Mesh().append(plate, disc);
  if (lodLevel !== lod.near) return mesh;

  for (const x of [-0.15, 0.15])
    for (const z of [-0.22, 0.12]) {
      const bolt = rod(brightMetal, { from: [x, 0.05, z], to: [x, 0.065, z], radius: 0.014, sides: 6 });
      mesh.append(bolt);
    }
  return mesh;
}

// ---- the double-barrelled gun: two heavy barrels, each fed from a drum beside it ----

const heavyBarrel = { fromMiddle: 0.1, muzzle: 0.92 }; // `muzzle` is the z position of its front end

function doubleBarrelMesh(lodLevel) {
  const housing = block(steel, { centre: [0, barrelHeight, -0.05], size: [0.36, 0.17, 0.46], round: 0.035, taper: 0.86 });
  const mesh = new Mesh().append(housing);
  if (lodLevel !== lod.far) {
    const topPlate = block(orange, { centre: [0, barrelHeight + 0.088, -0.08], size: [0.16, 0.02, 0.34], round: 0.008 });
    const frontPlate = block(darkMetal, { centre: [0, barrelHeight, 0.2], size: [0.3, 0.12, 0.06], round: 0.015 });
    mesh.append(topPlate, frontPlate);
  }
  for (const side of [-1, 1]) addHeavyBarrel(mesh, side, lodLevel);
  return mesh;
}

function addHeavyBarrel(mesh, side, lodLevel) {
  const { fromMiddle, muzzle } = heavyBarrel;
  const axis = { x: side * fromMiddle, y: barrelHeight };
  const sides = [12, 7, 5][lodLevel];

  const sleeveAroundRear = forwardRod(steel, { ...axis, rear: 0.15, front: 0.42, radius: 0.052, sides });
  const barrel = forwardRod(brightMetal, { ...axis, rear: 0.4, front: muzzle - 0.12, radius: 0.03, sides });
  mesh.append(sleeveAroundRear, barrel);
  if (lodLevel === lod.far) return; // everything below is too small to be seen from there

  // The drum lies beside the housing. Its axis points away from the middle of the car.
  const drumEnd = 0.31; // metres from the middle of the car
  const drumPointAt = (fromMiddleOfCar) => [side * fromMiddleOfCar, barrelHeight - 0.02, -0.08];
  const muzzleBrake = forwardRod(darkMetal, { ...axis, rear: muzzle - 0.14, front: muzzle, radius: 0.046, sides });
  const drum = rod(steel, { from: drumPointAt(drumEnd - 0.11), to: drumPointAt(drumEnd), radius: 0.1, sides });
  mesh.append(muzzleBrake, drum);
  if (lodLevel === lod.middle) return;

  addBarrelDetails(mesh, axis, sides);
  const lidOfDrum = rod(orange, { from: drumPointAt(drumEnd - 0.005), to: drumPointAt(drumEnd + 0.01), radius: 0.062, sides });
  mesh.append(lidOfDrum);
  addBeltToDrum(mesh, side);
}

// Adds rings around the sleeve of a heavy barrel, the slots of its muzzle brake, and its opening.
function addBarrelDetails(mesh, axis, sides) {
  const { muzzle } = heavyBarrel;
  const ringPositions = [0.2, 0.27, 0.34]; // z of their rear edges
  const slotPositions = [muzzle - 0.11, muzzle - 0.06]; // z of their middles
  for (const z of ringPositions) {
    const ring = forwardRod(darkMetal, { ...axis, rear: z, front: z + 0.022, radius: 0.057, sides });
    mesh.append(ring);
  }
  for (const z of slotPositions) {
    const slot = block(brightMetal, { centre: [axis.x, axis.y, z], size: [0.1, 0.026, 0.024], round: 0.005 });
    mesh.append(slot);
  }
  const opening = forwardRod(orange, { ...axis, rear: muzzle - 0.004, front: muzzle + 0.002, radius: 0.026, sides });
  mesh.append(opening);
}

// Adds a row of cartridges that runs from the housing down to a drum.
function addBeltToDrum(mesh, side) {
  const cartridgeCount = 5;
  const firstCartridge = { fromMiddle: 0.12, y: barrelHeight + 0.1 }; // on the housing
  for (let i = 0; i < cartridgeCount; i += 1) {
    const fromMiddle = firstCartridge.fromMiddle + i * 0.026;
    const drop = i * i * 0.0025; // the belt gets steeper towards the drum
    const axis = { x: side * fromMiddle, y: firstCartridge.y - drop };
    const cartridge = forwardRod(brass, { ...axis, rear: -0.14, front: -0.02, radius: 0.011, sides: 5 });
    mesh.append(cartridge);
  }
}

// ---- the free gun: six thin barrels in a ring, fed from a box on the right ----

const thinBarrelMuzzle = 0.84; // z position of the front end of the barrels

function freeGunMesh(lodLevel) {
  const y = barrelHeight;
  const sides = [14, 8, 5][lodLevel];

  const motor = forwardRod(steel, { y, rear: -0.3, front: 0.14, radius: 0.095, sides }); // turns the barrels
  const rearOfMotor = forwardRod(darkMetal, { y, rear: -0.36, front: -0.28, radius: 0.06, frontRadius: 0.09, sides });
  const mesh = new Mesh().append(motor, rearOfMotor);
  if (lodLevel === lod.far) {
    const allBarrels = forwardRod(brightMetal, { y, rear: 0.14, front: thinBarrelMuzzle, radius: 0.06, sides: 5 });
    return mesh.append(allBarrels);
  }

  addThinBarrels(mesh, lodLevel);
  const ringPositions = lodLevel === lod.near ? [0.16, 0.45, thinBarrelMuzzle - 0.1] : [thinBarrelMuzzle - 0.1];
  for (const z of ringPositions) {
    const ringAroundBarrels = forwardRod(darkMetal, { y, rear: z, front: z + 0.035, radius: 0.08, sides });
    mesh.append(ringAroundBarrels);
  }
  const stripeAroundMotor = forwardRod(orange, { y, rear: -0.06, front: 0.0, radius: 0.1, sides });
  mesh.append(stripeAroundMotor);
  addAmmunitionBox(mesh);
  if (lodLevel === lod.near) addBeltFromBox(mesh);
  return mesh;
}

// Adds the ammunition box on the right, with an orange lid.
function addAmmunitionBox(mesh) {
  const x = 0.21;
  const z = -0.1;
  const box = block(steel, { centre: [x, barrelHeight - 0.02, z], size: [0.2, 0.22, 0.34], round: 0.025 });
  const lid = block(orange, { centre: [x, barrelHeight + 0.092, z], size: [0.16, 0.016, 0.28], round: 0.006 });
  mesh.append(box, lid);
}

function addThinBarrels(mesh, lodLevel) {
  const barrelCount = 6;
  const ringRadius = 0.05;
  const muzzle = thinBarrelMuzzle;
  for (let i = 0; i < barrelCount; i += 1) {
    const angle = (i / barrelCount) * Math.PI * 2;
    const axis = { x: Math.cos(angle) * ringRadius, y: barrelHeight + Math.sin(angle) * ringRadius };
    const barrel = forwardRod(brightMetal, { ...axis, rear: 0.12, front: muzzle, radius: 0.018, sides: lodLevel === lod.near ? 7 : 4 });
    mesh.append(barrel);
    if (lodLevel !== lod.near) continue;
    const opening = forwardRod(darkMetal, { ...axis, rear: muzzle - 0.002, front: muzzle + 0.002, radius: 0.012, sides: 6 });
    mesh.append(opening);
  }
}

// Adds a row of cartridges that runs from the ammunition box to the gun.
function addBeltFromBox(mesh) {
  const cartridgeCount = 6;
  const firstCartridge = { x: 0.19, y: barrelHeight + 0.1 }; // on the box
  for (let i = 0; i < cartridgeCount; i += 1) {
    const rise = Math.sin(i * 0.6) * 0.022; // the belt forms a low arch
    const axis = { x: firstCartridge.x - i * 0.02, y: firstCartridge.y + rise };
    const cartridge = forwardRod(brass, { ...axis, rear: -0.16, front: -0.06, radius: 0.009, sides: 5 });
    mesh.append(cartridge);
  }
}

// ---- the objects of the template ----

const turretPath = 'Piece_0/Turret';

// Returns the bullet from which the gun copies all others: a glowing streak, `length` metres long. `type` is the component
// that controls it. The streak begins at the bullet's position. If it were centred there, it would stick out of the back of
// the gun when the bullet leaves the muzzle.
function bulletObject(saveMesh, { type, length }) {
  const streak = tube('tracer', [1, 1, 1], {
    points: [[0, 0, 0], [0, 0, length * 0.8], [0, 0, length]],
    radii: [0.004, length * 0.022, 0.006],
  });
  const trail = {
    type: 'Trail', time: 0.06, spacing: 1.5, width: length * 0.05,
    colourOverTime: ['#FFE8B0', '#FFA030A0', '#FF702000'], material: 'materials/glow.json',
  };
  const glow = { type: 'Decal', facesCamera: true, size: [length * 0.16, length * 0.16], colour: '#FFB04090', material: 'materials/glow.json' };
  return {
    name: 'Bullet', tag: 'Bullet', active: false,
    components: [
      { type: 'RigidBody', mass: 0.1, drag: 16, angularDrag: 0, usesGravity: false, isKinematic: true, isInterpolated: true, isContinuous: true },
      { type: 'SphereCollider', isTrigger: true, radius: 0.35 },
      { type, bulletfbx: 'Model', bulletTrailGo: 'Trail', delayedDisable: 0.1 },
    ],
    children: [
      { name: 'Trail', active: false, components: [trail] },
      {
        name: 'Model',
        components: [{
          type: 'MeshView', mesh: saveMesh('Bullet', streak), materials: { tracer: 'cars/materials/tracer.json' },
          castsShadows: false, receivesShadows: false,
        }],
        children: [{ name: 'Glow', position: [0, 0, length / 2], components: [glow] }],
      },
    ],
  };
}

// Returns a gun for the list in weapons.mjs.
//   makeGunMesh    function that returns the mesh of the gun, without its stand, for a level of detail
//   turretObjects  muzzles and effects that turn with the gun
//   bullet         see bulletObject()
//   settings       settings of the component that controls the gun
const gun = ({ makeGunMesh, turretObjects, bullet, settings }) => ({
  category: 1, mounts: ['roof'],
  makeTemplate(saveMesh) {
    const turret = { name: 'Turret', children: [...objectsAtAllLevels(saveMesh, 'Gun', makeGunMesh), ...turretObjects] };
    const children = [
      { name: 'Piece_0', children: [...objectsAtAllLevels(saveMesh, 'Stand', standMesh), turret] },
      bulletObject(saveMesh, bullet),
      crossHair,
    ];
    return {
      levels: pathsByLod(children),
      rotation: [1.2, 0, 0], // points the gun slightly down, or its bullets would fly over low cars
      weapon: {
        bulletHandler: 'Bullet', crossHairTrans: 'CrossHair', gunPivot: [turretPath],
        turretTransParent: `${turretPath}/Muzzle_0`, turretTransToFirePos: `${turretPath}/Muzzle_0`,
        checkTargetRaycastLayer: ['Car', 'TrafficVehicle', 'Bots', 'Arrows', 'Default'], isFiringInPostFire: true,
        ...settings,
      },
      children,
    };
  },
});

// The force on a bullet in newtons. With the bullet's mass and drag, it results in a speed of about 140 m/s.
const bulletSpeed = 330;

// Returns the muzzle of one heavy barrel, with its effects. `index` is part of their names.
function heavyBarrelObjects(side, index) {
  const { fromMiddle, muzzle } = heavyBarrel;
  return [
    { name: `Muzzle_${index}`, position: [side * fromMiddle, barrelHeight, muzzle + 0.02] },
    muzzleFlame(`Fire_${index}`, { length: 0.6, position: [side * fromMiddle, barrelHeight, muzzle + 0.04] }),
    cartridgeCases(`Shells_${index}`, { size: 0.075, side, position: [side * 0.2, barrelHeight + 0.06, -0.05] }),
  ];
}

export const doubleBarrel = gun({
  makeGunMesh: doubleBarrelMesh,
  turretObjects: [...heavyBarrelObjects(-1, 0), ...heavyBarrelObjects(1, 1)],
  bullet: { type: 'DoubleBarrelBullet', length: 3.2 },
  settings: {
    type: 'DoubleBarrelWeapon', bulletHitPrefab: 'effects/weapons/DoubleBarrelHit.json',
    bulletSpeed, maxFireCapacity: 3, rateOfFire: 0.13, preFireTime: 0.05,
    doubleBarrelTurretPos: [`${turretPath}/Muzzle_0`, `${turretPath}/Muzzle_1`],
    fireBulletParticle: [`${turretPath}/Fire_0`, `${turretPath}/Fire_1`],
    bulletShellEffects: [`${turretPath}/Shells_0`, `${turretPath}/Shells_1`],
  },
});

export const freeGun = gun({
  makeGunMesh: freeGunMesh,
  turretObjects: [
    { name: 'Muzzle_0', position: [0, barrelHeight, thinBarrelMuzzle + 0.02] },
    muzzleFlame('Fire', { length: 0.45, position: [0, barrelHeight, thinBarrelMuzzle + 0.04] }),
    cartridgeCases('Shells', { size: 0.06, side: -1, position: [-0.1, barrelHeight, -0.1] }),
  ],
  bullet: { type: 'FreeGunBullet', length: 2.2 },
  settings: {
    type: 'FreeGun', bulletHitPrefab: 'effects/weapons/FreeGunHit.json',
    bulletSpeed, maxFireCapacity: 5, rateOfFire: 0.07, preFireTime: 0.02,
    fireParticles: [`${turretPath}/Fire`], bulletShellEffects: [`${turretPath}/Shells`],
  },
});
