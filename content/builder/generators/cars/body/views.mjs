// Views of a car from several sides. With them, outlines can be drawn on its surface, and points on the surface can be found.
import { add, scale } from '../../../lib/vector.mjs';
import { doubleAreaOf } from './outlines.mjs';

// Each view converts a point [x, y, z] to [horizontal, vertical].
export const views = {
  side: ([, y, z]) => [z, y],
  front: ([x, y]) => [x, y],
  top: ([x, , z]) => [x, z],
  // The windscreen and the rear window lean so much that the front view would distort them. These views look down on them.
  windscreen: ([x, y, z]) => [x, y - z * 0.8],
  rearWindow: ([x, y, z]) => [x, y + z * 0.8],
};

// Returns a function surfaceAt(view, position, direction) that finds the point [x, y, z] on the surface of a mesh that can be seen at
// a position. `view` is "side", "front" or "top". With the `direction` -1, the function looks from the opposite side: from the left,
// from behind or from below. It returns [0, 0, 0] if there is no surface.
export function finderOf({ polygons }) {
  return (view, position, direction = 1) => {
    const axis = { side: 0, top: 1, front: 2 }[view];
    let outermost = null;
    for (const { points } of polygons)
      for (let i = 2; i < points.length; i += 1) {
        const point = pointOnTriangle([points[0], points[i - 1], points[i]], views[view], position);
        if (point && (!outermost || point[axis] * direction > outermost[axis] * direction)) outermost = point;
      }
    return outermost ?? [0, 0, 0];
  };
}

// Returns the point of a triangle that is seen at a position, or null if the triangle doesn't cover it.
function pointOnTriangle(corners, project, position) {
  const [a, b, c] = corners.map(project);
  const doubleArea = doubleAreaOf(a, b, c);
  if (Math.abs(doubleArea) < 1e-9) return null;

  // The nearer the position is to a corner, the higher the weight of that corner. All weights add up to 1.
  const weights = [doubleAreaOf(position, b, c), doubleAreaOf(a, position, c), doubleAreaOf(a, b, position)].map((part) => part / doubleArea);
  const isOutside = weights.some((weight) => weight < -0.001);
  if (isOutside) return null;
  return corners.map((corner, i) => scale(corner, weights[i])).reduce(add);
}
