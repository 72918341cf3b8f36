import { colour } from '../../lib/vector.mjs';
import { Mesh } from '../../lib/mesh.mjs';
import { bodyOf, farBodyOf, farShinOf } from './body.mjs';
import { looks } from './looks.mjs';
import { movements } from './movements.mjs';
import { crowdScene } from './scene.mjs';
import { limbs, pathOf } from './skeleton.mjs';

// Makes people/person_N.json, who walk beside the tracks, with their meshes, and people/movements.json, what they do.

const look = { materials: { body: 'materials/flat.json' } };

// How each limb falls: kg; what is touched of it, from top to bottom in its frame; how far it turns, in degrees as in
// engine/physics/Joint.h. Feet go with the shins.
const capsule = (radius, from, to) => ({ type: 'CapsuleCollider', radius, height: Math.abs(to - from) + radius * 2, centre: [0, (from + to) / 2, 0] });
const falling = {
  Hips: { mass: 14, touch: { type: 'CapsuleCollider', axis: 0, radius: 0.1, height: 0.32 } },
  Chest: { mass: 22, touch: capsule(0.13, 0.06, 0.27), joint: { axis: [0, 1, 0], bend: [-25, 45], sway: 20, twist: 25 } },
  Head: { mass: 5, touch: capsule(0.09, 0.1, 0.19), joint: { axis: [0, 1, 0], bend: [-35, 35], sway: 25, twist: 40 } },
  Arm: { mass: 2.5, touch: capsule(0.045, 0, -0.26), joint: { bend: [-150, 50], sway: 80, twist: 40 } },
  Forearm: { mass: 2, touch: capsule(0.035, -0.03, -0.34), joint: { bend: [-135, 0], sway: 6, twist: 40 } },
  Leg: { mass: 7, touch: capsule(0.07, -0.06, -0.4), joint: { bend: [-100, 30], sway: 35, twist: 20 } },
  Shin: { mass: 4, touch: capsule(0.05, -0.03, -0.4), joint: { bend: [0, 130], sway: 6, twist: 6 } },
};

function limbOf([name, , position], person) {
  const fall = falling[name.replace(/Left|Right/, '')];
  const children = limbs.filter(([, parent]) => parent === name).map((limb) => limbOf(limb, person));
  if (/Chest|Shin/.test(name)) children.push({ name: 'Far', components: [{ type: 'MeshView', mesh: `people/${person}/Far${name === 'Chest' ? 'Body' : 'Shin'}.mesh`, ...look }] });
  return {
    name, position,
    components: [
      { type: 'MeshView', mesh: `people/${person}/${name}.mesh`, ...look },
      ...(fall ? [{ type: 'RigidBody', mass: fall.mass, drag: 0.05, angularDrag: 0.6 }, { ...fall.touch, friction: 0.8 }] : []),
      ...(fall?.joint ? [{ type: 'Joint', ...fall.joint }] : []),
    ],
    children,
  };
}

// `components`: those of the whole person beside what shows and moves the limbs.
export function personOf(name, { size }, { clips, components = [] }) {
  const near = limbs.map(([limb]) => pathOf(limb));
  const far = [...['Chest', 'ShinLeft', 'ShinRight'].map((limb) => `${pathOf(limb)}/Far`), ...['LegLeft', 'LegRight'].map(pathOf)];
  return {
    name, layer: 'Character', scale: size,
    components: [
      ...components,
      { type: 'Animator', clips, speed: Math.round((1 / size) * 100) / 100 }, // short legs take more steps
      { type: 'RagDollContainer' },
      { type: 'LodGroup', levels: [{ height: 0.08, views: near }, { height: 0.01, views: far }] },
    ],
    children: [limbOf(limbs[0], name)],
  };
}

export function writeBody(name, person, write) {
  for (const [limb, mesh] of Object.entries(bodyOf(person))) write(`people/${name}/${limb}.mesh`, mesh.toFile({ crease: 62 }));
  write(`people/${name}/FarBody.mesh`, farBodyOf(person).toFile({ crease: 62 }));
  write(`people/${name}/FarShin.mesh`, farShinOf(person).toFile({ crease: 62 }));
}

export async function build(write) {
  write('people/movements.json', JSON.stringify({ clips: movements }));
  // Stands upright until a car comes.
  const standing = [
    { type: 'RigidBody', mass: 70, turnableAxes: [0, 0, 0], drag: 1 },
    { type: 'CapsuleCollider', radius: 0.27, height: 1.75, centre: [0, 0.875, 0], friction: 1 },
    { type: 'HitSoundManager', soundPrimary: ['HumanHit1', 'HumanHit2', 'HumanHit3', 'HumanHit4'], SetParentToCollider: true },
  ];
  looks.forEach((person, i) => {
    writeBody(`person_${i}`, person, write);
    write(`people/person_${i}.json`, JSON.stringify(personOf(`person_${i}`, person, { clips: 'people/movements.json', components: standing })));
  });
  write('people/ground.mesh', new Mesh().box('body', colour('#8C8B93'), [-20, -1, -20], [20, 0, 20]).toFile());
  write('scenes/people.json', JSON.stringify(crowdScene(looks.length, movements.map(({ name }) => name))));
}
