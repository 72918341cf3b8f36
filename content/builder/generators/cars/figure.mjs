// Makes a whole car in one mesh, for pictures.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { rightBodyHalf } from './body.mjs';
import { fittingMeshes } from './fittings.mjs';
import { rimMesh, tyreMesh, wheelMarkers } from './wheels.mjs';

// `car` is the content of the car's JSON file. Clear panes are left out, because pictures can't show them.
export function wholeCarMesh(car) {
  const { half, whole } = fittingMeshes(car, { isNear: true });
  const mesh = new Mesh().append(rightBodyHalf(car), half).addMirrorImage().append(whole);
  mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'clear');

  const wheel = new Mesh().append(tyreMesh(0), rimMesh(car.rim, 0));
  for (const { position, rotation, scale } of wheelMarkers(car.wheels)) {
    const isTurnedRound = rotation[1] !== 0;
    const direction = isTurnedRound ? -1 : 1;
    mesh.append(wheel.transformed(([x, y, z]) => add([x * direction * scale[0], y * scale[1], z * direction * scale[2]], position)));
  }
  return mesh;
}
