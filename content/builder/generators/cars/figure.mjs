// Makes a whole car in one mesh, for pictures.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { backArmour, frontArmour, sideArmour, sideBlades } from './armour.mjs';
import { rightBodyHalf } from './body.mjs';
import { makeSurfaceFinder } from './body/views.mjs';
import { fittingMeshes } from './fittings.mjs';
import { focusLights, roofRails, sideSkirts, spoilers } from './parts.mjs';
import { rimMesh, tyreMesh, wheelMarkers } from './wheels.mjs';

// The variants of each part that players can mount. The keys are members of a player's car, which have the number of the variant.
const partVariants = {
  spoil: spoilers, rails: roofRails, skirt: sideSkirts, add_l: focusLights,
  front_shield: frontArmour, back_shield: backArmour, side_shield: sideArmour,
};

// `car` is the content of the car's JSON file. `rim` is the number of its rims. `parts` has the numbers of the mounted parts, by the keys
// of `partVariants`. Clear panes are left out, because pictures can't show them.
export function wholeCarMesh(car, { rim = car.rim, parts = {} } = {}) {
  const rightBody = rightBodyHalf(car);
  const { half, whole } = fittingMeshes(car, { isNear: true, rightBody });
  const mesh = new Mesh().append(rightBody, half).addMirrorImage().append(whole);
  mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'clear');
  addParts(mesh, car, makeSurfaceFinder(rightBody), parts);

  const wheel = new Mesh().append(tyreMesh(0), rimMesh(rim, 0));
  for (const { position, rotation, scale } of wheelMarkers(car.wheels)) {
    const [scaleX, scaleY, scaleZ] = scale;
    const isTurnedRound = rotation[1] !== 0; // on the right side of the car
    const direction = isTurnedRound ? -1 : 1;
    const placeOnCar = ([x, y, z]) => add([x * direction * scaleX, y * scaleY, z * direction * scaleZ], position);
    mesh.append(wheel.transformed(placeOnCar));
  }
  return mesh;
}

function addParts(mesh, car, surfaceAt, parts) {
  for (const [name, variants] of Object.entries(partVariants)) {
    const makePart = variants[parts[name] - 1];
    if (!makePart) continue;
    const part = makePart(car, surfaceAt, { isNear: true });
    const isLamps = name === 'add_l'; // lamps have two meshes
    if (isLamps) mesh.append(part.panes, part.housings);
    else mesh.append(part);
  }

  const hasBlades = parts.side_shield === 2;
  if (!hasBlades) return;
  const blades = sideBlades(car);
  for (const position of blades.positions) mesh.append(blades.mesh.placedAt(position));
}
