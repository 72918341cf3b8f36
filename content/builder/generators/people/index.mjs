// Makes the people who walk beside the tracks: people/person_N.json with their meshes, and people/movements.json with
// what they can do. A person is a tree of limbs (see skeleton.mjs). When a car hits them, the limbs fall as a rag doll.
import { colour } from '../../lib/vector.mjs';
import { Mesh } from '../../lib/mesh.mjs';
import { makeFarBodyMesh, makeFarShinMesh, makeLimbMeshes } from './body.mjs';
import { looks } from './looks.mjs';
import { movements } from './movements.mjs';
import { crowdSceneTemplate } from './scene.mjs';
import { limbPathOf, limbs } from './skeleton.mjs';

const materials = { materials: { body: 'materials/flat.json' } };

// ---- the rag doll ----

// A collider along the limb. `top` and `bottom` are heights in the limb's frame.
function capsuleCollider({ radius, top, bottom }) {
  const height = Math.abs(bottom - top) + radius * 2; // with its round ends
  return { type: 'CapsuleCollider', radius, height, centre: [0, (top + bottom) / 2, 0] };
}

// The physics of each limb: its mass in kilograms, its collider, and how far its joint turns. engine/physics/Joint.h explains the
// angles. Feet have no physics: they move with the shins.
const physicsByLimb = {
  Hips: { mass: 14, collider: { type: 'CapsuleCollider', axis: 0, radius: 0.1, height: 0.32 } },
  Chest: { mass: 22, collider: capsuleCollider({ radius: 0.13, top: 0.06, bottom: 0.27 }), joint: { axis: [0, 1, 0], bend: [-25, 45], sway: 20, twist: 25 } },
  Head: { mass: 5, collider: capsuleCollider({ radius: 0.09, top: 0.1, bottom: 0.19 }), joint: { axis: [0, 1, 0], bend: [-35, 35], sway: 25, twist: 40 } },
  Arm: { mass: 2.5, collider: capsuleCollider({ radius: 0.045, top: 0, bottom: -0.26 }), joint: { bend: [-150, 50], sway: 80, twist: 40 } },
  Forearm: { mass: 2, collider: capsuleCollider({ radius: 0.035, top: -0.03, bottom: -0.34 }), joint: { bend: [-135, 0], sway: 6, twist: 40 } },
  Leg: { mass: 7, collider: capsuleCollider({ radius: 0.07, top: -0.06, bottom: -0.4 }), joint: { bend: [-100, 30], sway: 35, twist: 20 } },
  Shin: { mass: 4, collider: capsuleCollider({ radius: 0.05, top: -0.03, bottom: -0.4 }), joint: { bend: [0, 130], sway: 6, twist: 6 } },
};

function physicsComponents(limbName) {
  const physics = physicsByLimb[limbName.replace(/Left|Right/, '')];
  if (!physics) return [];
  const components = [{ type: 'RigidBody', mass: physics.mass, drag: 0.05, angularDrag: 0.6 }, { ...physics.collider, friction: 0.8 }];
  if (physics.joint) components.push({ type: 'Joint', ...physics.joint });
  return components;
}

// ---- the objects of a person ----

// The simple meshes that are shown from far away: one for the whole upper body and one for each lower leg. They are
// children of these limbs.
const farMeshes = { Chest: 'FarBody', ShinLeft: 'FarShin', ShinRight: 'FarShin' };

function limbNode({ name, position }, person) {
  const meshView = (mesh) => ({ type: 'MeshView', mesh: `people/${person}/${mesh}.mesh`, ...materials });
  const children = limbs.filter(({ parent }) => parent === name).map((limb) => limbNode(limb, person));
  if (farMeshes[name]) children.push({ name: 'Far', components: [meshView(farMeshes[name])] });
  return { name, position, components: [meshView(name), ...physicsComponents(name)], children };
}

// Returns the template of a person. Their meshes are in people/NAME/. `clips` is the file with their movements. `components` are
// additional components of the whole person.
export function personTemplate({ name, size, clips, components = [] }) {
  const nearViews = limbs.map((limb) => limbPathOf(limb.name));
  const farViews = [...Object.keys(farMeshes).map((limb) => `${limbPathOf(limb)}/Far`), limbPathOf('LegLeft'), limbPathOf('LegRight')];
  const animationSpeed = Math.round((1 / size) * 100) / 100; // short legs take more steps
  return {
    name, layer: 'Character', scale: size,
    components: [
      ...components,
      { type: 'Animator', clips, speed: animationSpeed },
      { type: 'RagDollContainer' },
      { type: 'LodGroup', levels: [{ height: 0.08, views: nearViews }, { height: 0.01, views: farViews }] },
    ],
    children: [limbNode(limbs[0], name)],
  };
}

// Writes the meshes of a person. looks.mjs explains `look`.
export function writePersonMeshes(name, look, write) {
  const smoothShading = { crease: 62 };
  const meshes = { ...makeLimbMeshes(look), FarBody: makeFarBodyMesh(look), FarShin: makeFarShinMesh(look) };
  for (const [meshName, mesh] of Object.entries(meshes)) write(`people/${name}/${meshName}.mesh`, mesh.toFile(smoothShading));
}

export default async function writePeople(write) {
  write('people/movements.json', JSON.stringify({ clips: movements }));
  // Until a car comes, a person is one upright capsule that can't fall over.
  const standingBody = [
    { type: 'RigidBody', mass: 70, turnableAxes: [0, 0, 0], drag: 1 },
    { type: 'CapsuleCollider', radius: 0.27, height: 1.75, centre: [0, 0.875, 0], friction: 1 },
    { type: 'HitSoundManager', soundPrimary: ['HumanHit1', 'HumanHit2', 'HumanHit3', 'HumanHit4'], SetParentToCollider: true },
  ];
  looks.forEach((look, i) => {
    const name = `person_${i}`;
    writePersonMeshes(name, look, write);
    const person = personTemplate({ name, size: look.size, clips: 'people/movements.json', components: standingBody });
    write(`people/${name}.json`, JSON.stringify(person));
  });

  // A scene for looking at all of them.
  write('people/ground.mesh', new Mesh().addBox('body', colour('#8C8B93'), [-20, -1, -20], [20, 0, 20]).toFile());
  write('scenes/people.json', JSON.stringify(crowdSceneTemplate(looks.length, movements.map(({ name }) => name))));
}
