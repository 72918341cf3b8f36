// Makes a whole car in one mesh, for pictures.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { bodyOf } from './body.mjs';
import { fittingsOf } from './fittings.mjs';
import { rimOf, tyreOf, wheelPlaces } from './wheels.mjs';

// `car` is the content of the car's JSON file. Clear panes are left out, because pictures can't show them.
export function figureOf(car) {
  const { half, whole } = fittingsOf(car, { isNear: true });
  const mesh = new Mesh().append(bodyOf(car), half).addMirrorImage().append(whole);
  mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'clear');

  const wheel = new Mesh().append(tyreOf(0), rimOf(car.rim, 0));
  for (const { position, rotation, scale } of wheelPlaces(car.wheels)) {
    const isTurnedRound = rotation[1] !== 0;
    const direction = isTurnedRound ? -1 : 1;
    mesh.append(wheel.transformed(([x, y, z]) => add([x * direction * scale[0], y * scale[1], z * direction * scale[2]], position)));
  }
  return mesh;
}
