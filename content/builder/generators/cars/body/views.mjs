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

export const seenFromBehind = -1; // a `direction` for surfaceAt('front', ...)

// Returns a function surfaceAt(view, position, direction) that finds the point [x, y, z] on the surface of a mesh that can be seen at
// a position. `view` is "side", "front" or "top". With the `direction` -1, the function looks from the opposite side: from the left,
// from behind or from below. It returns [0, 0, 0] if there is no surface.
export function makeSurfaceFinder({ polygons }) {
  return (view, position, direction = 1) => {
    const depthAxis = { side: 0, top: 1, front: 2 }[view];
    let nearestToViewer = null;
    for (const { points } of polygons)
      for (let i = 2; i < points.length; i += 1) {
        const triangle = [points[0], points[i - 1], points[i]]; // each polygon is checked as a fan of triangles
        const point = pointOnTriangle(triangle, views[view], position);
        if (!point) continue;
        const isNearer = !nearestToViewer || point[depthAxis] * direction > nearestToViewer[depthAxis] * direction;
        if (isNearer) nearestToViewer = point;
      }
    return nearestToViewer ?? [0, 0, 0];
  };
}

// Returns the point of a triangle that is seen at a position, or null if the triangle doesn't cover it.
function pointOnTriangle([cornerA, cornerB, cornerC], project, position) {
  const a = project(cornerA);
  const b = project(cornerB);
  const c = project(cornerC);
  const doubleArea = doubleAreaOf(a, b, c);
  const isSeenFromItsEdge = Math.abs(doubleArea) < 1e-9;
  if (isSeenFromItsEdge) return null;

  // Barycentric coordinates: the nearer the position is to a corner, the higher is the weight of that corner. The weights add up to 1.
  const weightOfA = doubleAreaOf(position, b, c) / doubleArea;
  const weightOfB = doubleAreaOf(a, position, c) / doubleArea;
  const weightOfC = doubleAreaOf(a, b, position) / doubleArea;
  const isOutside = Math.min(weightOfA, weightOfB, weightOfC) < -0.001;
  if (isOutside) return null;
  return add(add(scale(cornerA, weightOfA), scale(cornerB, weightOfB)), scale(cornerC, weightOfC));
}
