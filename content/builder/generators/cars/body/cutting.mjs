// Cuts openings into the surface of a car body.
//
// The outline of an opening is drawn on one of the views in views.mjs, such as the side view. The cut goes through everything behind
// the outline, also through the far side of the body. `isAffected(polygon)` limits it to some of the polygons.
import { areaOf } from '../../../lib/polygons.mjs';
import { mix, normalize } from '../../../lib/vector.mjs';
import { convexPiecesOf, distanceFromLine } from './outlines.mjs';
import { views } from './views.mjs';

// Removes the surface inside the outline from the mesh. Returns the removed polygons.
export function cutOut(mesh, view, outline, isAffected) {
  const project = views[view];
  const removed = [];
  for (const piece of convexPiecesOf(outline)) {
    const bounds = boundsOf(piece);
    // Returns the part of a polygon inside the piece, and its parts outside.
    const split = (polygon) => {
      const untouched = { inside: null, outside: [polygon] };
      const isNearPiece = doOverlap(bounds, boundsOf(polygon.points.map(project)));
      if (!isNearPiece || !isAffected(polygon)) return untouched;
      return splitByOutline(polygon, project, piece) ?? untouched;
    };

    const remaining = [];
    for (const polygon of mesh.polygons) {
      const { inside, outside } = split(polygon);
      if (inside) removed.push(inside);
      remaining.push(...outside);
    }
    mesh.polygons = remaining;
  }
  return removed;
}

// Changes the look of the surface inside the outline. `appearance` has the new values of fields, such as { slot, colour }.
export function repaint(mesh, view, outline, isAffected, appearance) {
  const polygons = cutOut(mesh, view, outline, isAffected);
  mesh.polygons.push(...polygons.map((polygon) => ({ ...polygon, ...appearance })));
}

// Returns the edge of an opening as a list of [from, to]. `polygons` are those that cutOut() removed.
export function edgesOfOpening(polygons, view, outline) {
  const project = views[view];
  const sidesOfOutline = sidesOf(outline);
  const isOnOutline = ([from, to]) => {
    const projectedSide = [project(from), project(to)];
    return sidesOfOutline.some((sideOfOutline) => isPartOf(projectedSide, sideOfOutline));
  };
  return polygons.flatMap(({ points }) => sidesOf(points)).filter(isOnOutline);
}

// Returns the sides of a polygon as a list of [from, to].
const sidesOf = (points) => points.map((point, i) => [point, points[(i + 1) % points.length]]);

// Returns true if the line between `from` and `to` is a part of the line between `start` and `end`.
function isPartOf([from, to], [start, end]) {
  const tolerance = 2e-5; // metres
  if (Math.abs(distanceFromLine(from, start, end)) > tolerance) return false;
  if (Math.abs(distanceFromLine(to, start, end)) > tolerance) return false;

  const sideX = end[0] - start[0];
  const sideY = end[1] - start[1];
  const middleX = (from[0] + to[0]) / 2 - start[0]; // the middle of the shorter line, from the start of the longer one
  const middleY = (from[1] + to[1]) / 2 - start[1];
  const squaredLength = sideX ** 2 + sideY ** 2 || 1;
  const shareOfSide = (middleX * sideX + middleY * sideY) / squaredLength; // 0 at the start, 1 at the end
  return shareOfSide > -0.001 && shareOfSide < 1.001;
}

// Returns the lowest and the highest value on both axes of a view.
function boundsOf(points) {
  return [0, 1].map((axis) => {
    const values = points.map((point) => point[axis]);
    return { min: Math.min(...values), max: Math.max(...values) };
  });
}

function doOverlap(bounds, otherBounds) {
  return bounds.every(({ min, max }, axis) => otherBounds[axis].max > min && otherBounds[axis].min < max);
}

// Splits a polygon into the part inside a convex outline and several parts outside. Returns null if nothing is inside.
function splitByOutline(polygon, project, outline) {
  // The outline runs counter-clockwise, so its inside is on the left of each side. Each side cuts off what is on its right.
  let inside = polygon;
  const outside = [];
  for (const [from, to] of sidesOf(outline)) {
    const { left, right } = splitByLine(inside, project, from, to);
    if (!left) return null;
    if (right) outside.push(right);
    inside = left;
  }
  const hasArea = areaOf(inside.points) > 1e-8;
  return hasArea ? { inside, outside } : null;
}

// Splits a polygon along the endless line through a and b. Returns the parts on the left and on the right of the line. A part
// that doesn't exist is null.
function splitByLine(polygon, project, a, b) {
  const tolerance = 1e-6; // metres
  const distances = polygon.points.map((point) => distanceFromLine(project(point), a, b));
  if (distances.every((distance) => distance >= -tolerance)) return { left: polygon, right: null };
  if (distances.every((distance) => distance <= tolerance)) return { left: null, right: polygon };

  const leftCorners = [];
  const rightCorners = [];
  polygon.points.forEach((point, i) => {
    const corner = { point, normal: polygon.normals[i] };
    if (distances[i] >= -tolerance) leftCorners.push(corner);
    if (distances[i] <= tolerance) rightCorners.push(corner);

    const next = (i + 1) % polygon.points.length;
    const entersRight = distances[i] > tolerance && distances[next] < -tolerance;
    const entersLeft = distances[i] < -tolerance && distances[next] > tolerance;
    if (entersRight || entersLeft) {
      const shareBeforeLine = distances[i] / (distances[i] - distances[next]);
      const cornerOnLine = cornerBetween(polygon, i, next, shareBeforeLine);
      leftCorners.push(cornerOnLine);
      rightCorners.push(cornerOnLine);
    }
  });
  return { left: withCorners(polygon, leftCorners), right: withCorners(polygon, rightCorners) };
}

// Returns a new corner on the side between two corners. `share` is 0 at the first one and 1 at the second one.
function cornerBetween({ points, normals }, first, second, share) {
  return {
    point: mix(points[first], points[second], share),
    normal: normalize(mix(normals[first], normals[second], share)),
  };
}

// Returns a polygon that looks the same but has other corners, or null if there are less than three.
function withCorners(polygon, corners) {
  if (corners.length < 3) return null;
  return { ...polygon, points: corners.map(({ point }) => point), normals: corners.map(({ normal }) => normal) };
}

// ---- choosing polygons ----

const directions = {
  right: { axis: 0, sign: 1 },
  up: { axis: 1, sign: 1 },
  front: { axis: 2, sign: 1 },
  rear: { axis: 2, sign: -1 },
};

// Returns true if a polygon faces "right", "up", "front" or "rear". Only polygons of the front half of the car can face the front, and
// only those of the rear half can face the rear. Both halves reach 0.2 m past the middle.
export function isFacing({ points, normals }, direction) {
  const { axis, sign } = directions[direction];
  const sum = normals.reduce((total, normal) => total + normal[axis], 0);
  const isFacingAway = sum * sign <= 0.05 * normals.length;
  if (isFacingAway) return false;
  if (direction === 'right' || direction === 'up') return true;

  const [, , z] = points[0];
  return z * sign > -0.2;
}
