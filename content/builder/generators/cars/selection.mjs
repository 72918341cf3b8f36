// Selects polygons of a mesh.
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';

// Returns a mesh with the polygons of some slots, first those of the first slot.
export function meshOfSlots(polygons, ...slots) {
  const mesh = new Mesh();
  for (const slot of slots) {
    const polygonsOfSlot = polygons.filter((polygon) => polygon.slot === slot);
    mesh.polygons.push(...polygonsOfSlot);
  }
  return mesh;
}

// Returns the polygons on one side of the car: 1 for the right side, -1 for the left one.
export const polygonsOnSide = (polygons, side) => polygons.filter((polygon) => centreOf(polygon)[0] * side > 0);

export const centreOf = ({ points }) => scale(points.reduce(add), 1 / points.length);
