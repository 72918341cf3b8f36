// Makes a whole car in one mesh, for pictures.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { rightBodyHalf } from './body.mjs';
import { fittingMeshes } from './fittings.mjs';
import { rimMesh, tyreMesh, wheelMarkers } from './wheels.mjs';

// `car` is the content of the car's JSON file. Clear panes are left out, because pictures can't show them.
export function wholeCarMesh(car) {
  const rightBody = rightBodyHalf(car);
  const { half, whole } = fittingMeshes(car, { isNear: true, rightBody });
  const mesh = new Mesh().append(rightBody, half).addMirrorImage().append(whole);
  mesh.polygons = mesh.polygons.filter(({ slot }) => slot !== 'clear');

  const wheel = new Mesh().append(tyreMesh(0), rimMesh(car.rim, 0));
  for (const { position, rotation, scale } of wheelMarkers(car.wheels)) {
    const [scaleX, scaleY, scaleZ] = scale;
    const isTurnedRound = rotation[1] !== 0; // on the right side of the car
    const direction = isTurnedRound ? -1 : 1;
    const placeOnCar = ([x, y, z]) => add([x * direction * scaleX, y * scaleY, z * direction * scaleZ], position);
    mesh.append(wheel.transformed(placeOnCar));
  }
  return mesh;
}
