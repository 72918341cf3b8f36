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
    const remaining = [];
    for (const polygon of mesh.polygons) {
      const canBeCut = overlaps(bounds, polygon.points.map(project)) && isAffected(polygon);
      const parts = canBeCut ? splitByOutline(polygon, project, piece) : null;
      if (parts) {
        removed.push(parts.inside);
        remaining.push(...parts.outside);
      } else {
        remaining.push(polygon);
      }
    }
    mesh.polygons = remaining;
  }
  return removed;
}

// Changes the look of the surface inside the outline. `look` has the new values of fields, such as { slot, colour }.
export function repaint(mesh, view, outline, isAffected, look) {
  const polygons = cutOut(mesh, view, outline, isAffected);
  mesh.polygons.push(...polygons.map((polygon) => ({ ...polygon, ...look })));
}

// Returns the edge of an opening as a list of [from, to]. `polygons` are those that cutOut() removed.
export function rimOf(polygons, view, outline) {
  const project = views[view];
  const outlineSides = outline.map((start, i) => [start, outline[(i + 1) % outline.length]]);
  const sides = polygons.flatMap(({ points }) => points.map((point, i) => [point, points[(i + 1) % points.length]]));
  return sides.filter(([from, to]) => outlineSides.some(([start, end]) => isOnSide(project(from), project(to), start, end)));
}

// Returns true if the line between `from` and `to` is a part of the line between `start` and `end`.
function isOnSide(from, to, start, end) {
  const tolerance = 2e-5; // metres
  if (Math.abs(distanceFromLine(from, start, end)) > tolerance) return false;
  if (Math.abs(distanceFromLine(to, start, end)) > tolerance) return false;

  const middle = [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
  const lineX = end[0] - start[0];
  const lineY = end[1] - start[1];
  const share = ((middle[0] - start[0]) * lineX + (middle[1] - start[1]) * lineY) / (lineX ** 2 + lineY ** 2 || 1);
  return share > -0.001 && share < 1.001;
}

// Returns the lowest and the highest value on both axes.
function boundsOf(outline) {
  return [0, 1].map((axis) => {
    const values = outline.map((point) => point[axis]);
    return { min: Math.min(...values), max: Math.max(...values) };
  });
}

// Returns true if `bounds` overlap with the bounds of some points.
function overlaps(bounds, points) {
  return bounds.every(({ min, max }, axis) => points.some((point) => point[axis] > min) && points.some((point) => point[axis] < max));
}

// Splits a polygon into the part inside a convex outline and several parts outside. Returns null if nothing is inside.
function splitByOutline(polygon, project, outline) {
  let inside = polygon;
  const outside = [];
  for (let i = 0; i < outline.length; i += 1) {
    const { left, right } = splitByLine(inside, project, outline[i], outline[(i + 1) % outline.length]);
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

  const left = { ...polygon, points: [], normals: [] };
  const right = { ...polygon, points: [], normals: [] };
  const addCorner = (part, point, normal) => {
    part.points.push(point);
    part.normals.push(normal);
  };
  polygon.points.forEach((point, i) => {
    const normal = polygon.normals[i];
    if (distances[i] >= -tolerance) addCorner(left, point, normal);
    if (distances[i] <= tolerance) addCorner(right, point, normal);

    const next = (i + 1) % polygon.points.length;
    const entersRight = distances[i] > tolerance && distances[next] < -tolerance;
    const entersLeft = distances[i] < -tolerance && distances[next] > tolerance;
    if (entersRight || entersLeft) {
      const share = distances[i] / (distances[i] - distances[next]);
      const crossing = mix(point, polygon.points[next], share);
      const crossingNormal = normalize(mix(normal, polygon.normals[next], share));
      addCorner(left, crossing, crossingNormal);
      addCorner(right, crossing, crossingNormal);
    }
  });
  return { left: left.points.length > 2 ? left : null, right: right.points.length > 2 ? right : null };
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
  if (sum * sign <= 0.05 * normals.length) return false;
  if (direction === 'right' || direction === 'up') return true;
  return points[0][2] * sign > -0.2;
}
