// Puts the meshes of a person together: one for each limb, in the limb's own frame (see skeleton.mjs). The ends of the
// limbs are round and reach into each other, so that no gap opens when a joint bends.
import { colour, scale } from '../../lib/vector.mjs';
import { makeHeadMesh } from './head.mjs';
import { hasLongSleeves, makeFootMesh, makeForearmMesh, makePhoneMesh, makeShinMesh, makeThighMesh, makeUpperArmMesh } from './limbs.mjs';
import { makeChestMesh, makeHipsMesh } from './torso.mjs';
import { makeTubeMesh } from './tube.mjs';

const headSize = 1.16; // larger than life, so that faces can be recognised from a passing car

// Returns the meshes of a person by the names of their limbs. `look` is one of looks.mjs.
export function makeLimbMeshes(look) {
  const upperArm = makeUpperArmMesh(look);
  const thigh = makeThighMesh(look);
  const shin = makeShinMesh(look);
  const foot = makeFootMesh(look);
  const rightForearm = makeForearmMesh(look, 1);
  if (!look.isRider) rightForearm.append(makePhoneMesh()); // always in the hand, also while the person doesn't look at it
  return {
    Hips: makeHipsMesh(look), Chest: makeChestMesh(look), Head: makeHeadMesh(look).transformed((point) => scale(point, headSize)),
    ArmLeft: upperArm, ForearmLeft: makeForearmMesh(look, -1), LegLeft: thigh, ShinLeft: shin, FootLeft: foot,
    ArmRight: upperArm, ForearmRight: rightForearm, LegRight: thigh, ShinRight: shin, FootRight: foot,
  };
}

// ---- simple meshes for people who are far away, and for shadows ----

// Returns hips, chest, head and hanging arms as one mesh, in the frame of the chest.
export function makeFarBodyMesh({ skin, top, bottom, hair, hat, isWoman }) {
  const skinColour = colour(skin);
  const topColour = colour(top.colour);
  const bottomColour = colour(bottom.colour);
  const hairColour = colour(hat?.colour ?? hair.colour ?? skin);

  const mesh = makeTubeMesh(topColour, [
    { height: -0.24, radiusX: 0.1, radiusZ: 0.09 },
    { height: -0.08, radiusX: 0.165, radiusZ: 0.115, colour: bottomColour },
    { height: 0.04, radiusX: 0.135, radiusZ: 0.095 }, // waist
    { height: 0.3, radiusX: 0.178, radiusZ: 0.112 },
    { height: 0.42, radiusX: 0.12, radiusZ: 0.075 }, // shoulders
  ], { sides: 6 });
  mesh.append(makeTubeMesh(skinColour, [ // neck and head
    { height: 0.42, radiusX: 0.05, radiusZ: 0.05 },
    { height: 0.52, radiusX: 0.07, radiusZ: 0.08, forward: 0.01 },
    { height: 0.64, radiusX: 0.086, radiusZ: 0.098 },
    { height: 0.74, radiusX: 0.06, radiusZ: 0.07, colour: hairColour },
  ], { sides: 6 }));
  if (isWoman) mesh.append(makeTubeMesh(hairColour, [ // hair that falls on the back
    { height: 0.42, radiusX: 0.08, radiusZ: 0.03, forward: -0.07 },
    { height: 0.66, radiusX: 0.09, radiusZ: 0.05, forward: -0.05 },
  ], { sides: 6 }));
  const armColour = hasLongSleeves(top) ? topColour : skinColour;
  const armThickness = 0.075;
  for (const side of [-1, 1]) {
    const shoulder = [side * 0.2, 0.38, 0];
    const hand = [side * 0.25, -0.1, 0.05];
    mesh.addBeam('body', armColour, shoulder, hand, armThickness);
  }
  return mesh;
}

// Returns a shin with its foot.
export function makeFarShinMesh({ skin, bottom, shoes }) {
  const shinColour = colour(bottom.kind === 'trousers' ? bottom.colour : skin);
  const shin = makeTubeMesh(shinColour, [
    { height: -0.4, radiusX: 0.04, radiusZ: 0.04 },
    { height: 0.03, radiusX: 0.05, radiusZ: 0.055 },
  ], { sides: 5, hasEnds: false });
  return shin.addBox('body', colour(shoes), [-0.045, -0.49, -0.07], [0.045, -0.39, 0.18], { bottom: false });
}
