// Calculations with the polygons of a Mesh (mesh.mjs). All polygons are convex.
import { add, cross, dot, length, mix, normalize, scale, sub } from './vector.mjs';

// A polygon has either one colour or a list with a colour for each corner.
export const hasColourPerCorner = ({ colour }) => Array.isArray(colour[0]);

// Returns the direction that the front of a polygon faces, as a vector of length 1. Returns [0, 0, 0] if the polygon has no area.
export function normalOf(points) {
  const vector = areaVectorOf(points);
  return length(vector) < 1e-9 ? [0, 0, 0] : normalize(vector);
}

// Returns the area of a polygon in square metres.
export const areaOf = (points) => length(areaVectorOf(points)) / 2;

// Returns a vector in the direction of the normal. Its length is twice the polygon's area.
function areaVectorOf(points) {
  const [firstCorner] = points;
  let sum = [0, 0, 0];
  for (let i = 2; i < points.length; i += 1) {
    const toPrevious = sub(points[i - 1], firstCorner);
    const toThis = sub(points[i], firstCorner);
    sum = add(sum, cross(toPrevious, toThis));
  }
  return sum;
}

// Returns the volume inside a closed surface in cubic metres. It is negative if the surface faces inwards, and 0 if it is flat.
// `faces` has the points of each polygon.
export function volumeInside(faces) {
  const [[origin]] = faces;
  let sum = 0; // six times the volume
  for (const points of faces) {
    const [first, ...others] = points.map((point) => sub(point, origin));
    for (let i = 1; i < others.length; i += 1) sum += dot(first, cross(others[i - 1], others[i]));
  }
  const roundingError = 1e-12;
  return Math.abs(sum) < roundingError ? 0 : sum / 6;
}

// ---- Closing gaps ----

const maxGap = 0.0002; // metres

// Closes the tiny gaps that are left between neighbouring polygons when a surface has been cut. Otherwise they would become visible
// holes when the surface is simplified. Returns the new polygons.
export function withoutGaps(polygons) {
  const grid = new CornerGrid();
  const joined = polygons.map((polygon) => ({ ...polygon, points: polygon.points.map((point) => grid.findOrAdd(point)) }));
  return joined.map((polygon) => withCornersOfNeighbours(polygon, grid)).filter(({ points }) => points.length > 2);
}

// The corners of all polygons, sorted into small cubes, so that the corners near a point are found quickly.
class CornerGrid {
  cellSize = 0.04; // metres
  cells = new Map();

  // Returns the corner at this point. Adds the point if there is no corner within `maxGap`.
  findOrAdd(point) {
    for (const corner of this.near(point, point)) if (length(sub(corner, point)) < maxGap) return corner;
    const key = point.map((value) => this.cellNumber(value)).join();
    if (!this.cells.has(key)) this.cells.set(key, []);
    this.cells.get(key).push(point);
    return point;
  }

  // Goes through all corners that may be in or near the box between `low` and `high`.
  * near(low, high) {
    const first = low.map((value) => this.cellNumber(value - maxGap));
    const last = high.map((value) => this.cellNumber(value + maxGap));
    for (let x = first[0]; x <= last[0]; x += 1)
      for (let y = first[1]; y <= last[1]; y += 1)
        for (let z = first[2]; z <= last[2]; z += 1) yield* this.cells.get(`${x},${y},${z}`) ?? [];
  }

  cellNumber(value) { return Math.floor(value / this.cellSize); }
}

// Returns the polygon with additional corners where corners of its neighbours touch its sides.
function withCornersOfNeighbours(polygon, grid) {
  const { points, normals, uvs, colour } = polygon;
  const corners = points.flatMap((_, i) => cornersOfSide(points, i, grid));
  const mixAtCorners = (values) => corners.map(({ from, to, share }) => mix(values[from], values[to], share));

  const result = { ...polygon, points: corners.map(({ point }) => point) };
  if (normals) result.normals = mixAtCorners(normals).map((normal) => normalize(normal));
  if (uvs) result.uvs = mixAtCorners(uvs);
  if (hasColourPerCorner(polygon)) result.colour = mixAtCorners(colour);
  return result;
}

// Returns the corners on the side that begins at points[from], without the corner at its end. Each one is { point, from, to, share }: it
// lies between points[from] and points[to], at this share of the way.
function cornersOfSide(points, from, grid) {
  const to = (from + 1) % points.length;
  const hasLength = points[from] !== points[to]; // findOrAdd may have joined the two corners
  if (!hasLength) return [];
  const added = cornersBetween(points[from], points[to], grid).filter(({ point }) => !points.includes(point));
  return [{ point: points[from], share: 0 }, ...added].map((corner) => ({ ...corner, from, to }));
}

// Returns the corners on the line from `start` to `end`, in this order. Their `share` is 0 at the start and 1 at the end.
function cornersBetween(start, end, grid) {
  const line = sub(end, start);
  const squaredLength = dot(line, line);
  const low = start.map((value, axis) => Math.min(value, end[axis]));
  const high = start.map((value, axis) => Math.max(value, end[axis]));
  const corners = [];
  for (const point of grid.near(low, high)) {
    const share = dot(sub(point, start), line) / squaredLength;
    if (share <= 0 || share >= 1) continue;
    const nearestOnLine = add(start, scale(line, share));
    if (length(sub(point, nearestOnLine)) < maxGap) corners.push({ point, share });
  }
  return corners.sort((a, b) => a.share - b.share);
}

// ---- Dividing into triangles ----

// Divides a convex polygon into triangles that all start at its first corner. Each triangle is a list of three indices of `points`.
export const fanOf = (points) => Array.from({ length: points.length - 2 }, (_, i) => [0, i + 1, i + 2]);

// Divides a polygon that may have corners in the middle of a straight side. With `fanOf`, some of its triangles would have no area.
// Instead, this function cuts off the best-shaped triangle again and again, until only one triangle is left.
export function trianglesOf(points, normal) {
  const qualityOf = (triangle) => triangleQuality(triangle.map((corner) => points[corner]), normal);
  const remainingCorners = points.map((_, i) => i);
  const triangles = [];
  while (remainingCorners.length > 3) {
    const cornerToCut = findCornerToCut(remainingCorners, qualityOf);
    triangles.push(cornerTrianglesOf(remainingCorners)[cornerToCut]);
    remainingCorners.splice(cornerToCut, 1);
  }
  return [...triangles, remainingCorners];
}

// Returns the index of the corner with the best-shaped triangle. What is left without this corner must not be only a line.
function findCornerToCut(corners, qualityOf) {
  const hasArea = (otherCorners) => Math.max(...cornerTrianglesOf(otherCorners).map(qualityOf)) >= 1e-5;
  const qualities = cornerTrianglesOf(corners).map((triangle, i) => {
    const otherCorners = corners.filter((_, k) => k !== i);
    return hasArea(otherCorners) ? qualityOf(triangle) : -1;
  });
  return qualities.indexOf(Math.max(...qualities));
}

// Returns 0 for a triangle without area. The more equal the sides of the triangle are, the higher the result is.
function triangleQuality([a, b, c], normal) {
  const sides = [sub(b, a), sub(c, b), sub(a, c)];
  const sumOfSquares = dot(sides[0], sides[0]) + dot(sides[1], sides[1]) + dot(sides[2], sides[2]);
  const doubleArea = dot(cross(sides[0], sides[1]), normal);
  return doubleArea / (sumOfSquares || 1);
}

// Returns a triangle for each corner: the corner before it, the corner itself, and the one after it.
const cornerTrianglesOf = (corners) => corners.map((corner, i) => [corners.at(i - 1), corner, corners[(i + 1) % corners.length]]);
