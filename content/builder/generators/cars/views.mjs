// Views of a car from its sides, and finding points on its surface with them.
import { doubleAreaOf } from './outlines.mjs';

// How a car is projected onto a plane: each function turns [x, y, z] into [horizontal, vertical].
export const views = {
  side: ([, y, z]) => [z, y],
  front: ([x, y]) => [x, y],
  top: ([x, , z]) => [x, z],
  // Both screens lean so much that they are looked at from above at an angle.
  windscreen: ([x, y, z]) => [x, y - z * 0.8],
  rearWindow: ([x, y, z]) => [x, y + z * 0.8],
};

// Returns a function that finds the outermost point of a body at a position in the "side", "front" or "top" view.
// `direction` is 1 to look from the right, the front or the top, and -1 to look from the opposite side.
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

// Returns the point of a triangle that is seen at a position, or null if the triangle isn't there.
function pointOnTriangle(corners, project, position) {
  const [a, b, c] = corners.map(project);
  const doubleArea = doubleAreaOf(a, b, c);
  if (Math.abs(doubleArea) < 1e-9) return null;

  const weights = [doubleAreaOf(position, b, c), doubleAreaOf(a, position, c), doubleAreaOf(a, b, position)].map((part) => part / doubleArea);
  if (weights.some((weight) => weight < -0.001)) return null;
  return [0, 1, 2].map((axis) => corners.reduce((sum, corner, i) => sum + corner[axis] * weights[i], 0));
}
