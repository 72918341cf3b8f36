// The curved surfaces of car bodies.
//
// A feature line runs around a car at about one height, for example along the sills or below the windows. sidesThrough() lays a
// surface through several of them, one above the other. topOf() closes that surface at the top, as a bonnet or a roof does.
// Only the right half of a body is made.
//
// Coordinates are metres: x to the right from the middle of the car, y up from the road, z forward.
import { add, clamp, dot, length, mixNumber, normalize, scale, smoothstep, sub } from '../../../lib/vector.mjs';
import { white } from '../palette.mjs';

// ---- curves and feature lines ----

// Returns the weights of both ends and of both tangents in a cubic curve. `t` runs from 0 at its start to 1 at its end.
function cubicWeights(t) {
  return {
    start: 2 * t ** 3 - 3 * t * t + 1,
    startTangent: t ** 3 - 2 * t * t + t,
    end: 3 * t * t - 2 * t ** 3,
    endTangent: t ** 3 - t * t,
  };
}

// Returns a function valueAt(position) for a smooth curve through points [position, value], which are sorted by position. Between
// two points, the curve never leaves the range of their values. If `points` is a number, the function always returns that number.
export function curveThrough(points) {
  if (typeof points === 'number') return () => points;

  const slopes = points.slice(1).map(([position, value], i) => (value - points[i][1]) / (position - points[i][0]));
  const tangents = points.map((_, i) => tangentBetween(slopes[i - 1], slopes[i]));
  const [firstPosition, firstValue] = points[0];
  const [lastPosition, lastValue] = points.at(-1);
  return (position) => {
    if (position <= firstPosition) return firstValue;
    if (position >= lastPosition) return lastValue;

    const end = points.findIndex(([pointPosition]) => pointPosition > position);
    const start = end - 1;
    const span = points[end][0] - points[start][0];
    const weights = cubicWeights((position - points[start][0]) / span);
    return weights.start * points[start][1] + weights.startTangent * span * tangents[start]
      + weights.end * points[end][1] + weights.endTangent * span * tangents[end];
  };
}

// Returns the slope at a point of a curve, from the slopes of the straight lines before and after the point. One of them is
// undefined at the ends of the curve.
function tangentBetween(slopeBefore, slopeAfter) {
  if (slopeBefore === undefined) return slopeAfter;
  if (slopeAfter === undefined) return slopeBefore;
  const isPeakOrValley = slopeBefore * slopeAfter <= 0;
  return isPeakOrValley ? 0 : (2 * slopeBefore * slopeAfter) / (slopeBefore + slopeAfter);
}

// Returns a function pointAt(progress) for the points [x, y, z] of a feature line. `progress` is 0 in the middle of the rear, 0.5 at
// the right side of the car, and 1 in the middle of the front. The line is described by:
//   x, y                 distance from the middle of the car, and height; a number, or a curve through [z, value]
//   front, rear          z of the ends of the line, in the middle of the car
//   frontBow, rearBow    how far the corners are set back from the middle of the front and of the rear, in metres
//   corner, rearCorner   how square the corners are: 2 is an ellipse, 12 nearly a rectangle
export function lineOf({ x, y, front, rear, frontBow = 0.1, rearBow = 0.05, corner = 7, rearCorner = corner }) {
  const halfWidthAt = curveThrough(x);
  const heightAt = curveThrough(y);
  const middle = (front + rear) / 2;
  const halfLength = front - middle;

  return (progress) => {
    // Seen from above, the line is a superellipse.
    const directionX = Math.sin(progress * Math.PI);
    const directionZ = -Math.cos(progress * Math.PI);
    const isFront = directionZ > 0;
    const exponent = isFront ? corner : rearCorner;
    const radius = (Math.abs(directionX) ** exponent + Math.abs(directionZ) ** exponent) ** (-1 / exponent);
    const sideways = directionX * radius; // 1 at the side of the car
    const forwards = directionZ * radius; // -1 at the rear, 1 at the front

    const setBack = Math.sign(forwards) * Math.abs(forwards) ** 6 * (isFront ? frontBow : rearBow) * sideways * sideways;
    const z = middle + forwards * halfLength - setBack;
    const isInMiddle = progress <= 0 || progress >= 1;
    return [isInMiddle ? 0 : sideways * halfWidthAt(z), heightAt(z), z];
  };
}

// ---- surfaces ----

// Returns a surface through feature lines, from the lowest to the highest: its polygons, its upper edge, and the smoothing group
// at that edge. smooth() hides the edges between faces of the same smoothing group. Besides the fields for lineOf(), a line can have:
//   sharp   true if the surface has a visible edge there
//   steps   rows of faces up to the next line, 2 by default
//   slot    material up to the next line, "paint" by default
// `columnCount` is the number of faces in a row. `detail` is 1 for a car nearby; lower values reduce the number of rows.
// `changePoint(point)` can move the points of the surface.
export function sidesThrough(lines, { columnCount, detail = 1, changePoint = (point) => point }) {
  const columns = columnsThrough(lines, columnCount);
  const isSharp = lines.map(({ sharp }) => sharp);
  // A new smoothing group begins at each sharp line. That line also serves as its name.
  const smoothingGroupAt = (i) => lines.slice(1, i + 1).findLast(({ sharp }) => sharp) ?? lines[0];

  const rows = lines.slice(0, -1).flatMap((line, i) => {
    const look = { slot: line.slot ?? 'paint', colour: white, smoothingGroup: smoothingGroupAt(i) };
    const stepCount = Math.max(1, Math.round((line.steps ?? 2) * detail));
    return Array.from({ length: stepCount }, (_, step) => {
      const points = columns.map((column) => changePoint(pointBetween(column, i, step / stepCount, isSharp)));
      return { points, look };
    });
  });
  const topEdge = columns.map((column) => changePoint(column.at(-1)));

  const polygons = rows.flatMap(({ points, look }, i) => facesBetween(points, rows[i + 1]?.points ?? topEdge, look));
  return { polygons, topEdge, smoothingGroup: rows.at(-1).look.smoothingGroup };
}

// Returns `count` + 1 columns from the middle of the rear to the middle of the front. Each has a point on every line.
function columnsThrough(lines, count) {
  const pointFunctions = lines.map(lineOf);
  const middleLine = pointFunctions[Math.floor(lines.length / 2)];
  return columnPositions(middleLine, count).map((position) => pointFunctions.map((pointAt) => pointAt(position)));
}

// Returns the positions of the columns on a feature line, from 0 to 1. They are closer together in bends.
function columnPositions(pointAt, count) {
  const sampleCount = 600;
  const samples = Array.from({ length: sampleCount + 1 }, (_, i) => i / sampleCount);
  const distances = distancesWithBends(samples.map(pointAt));

  // The columns are spread evenly over the distance from the first to the last sample.
  const positionOfColumn = (column) => {
    const distance = (distances.at(-1) * column) / count;
    const next = clamp(distances.findIndex((value) => value >= distance - 1e-9), 1, sampleCount);
    const share = (distance - distances[next - 1]) / (distances[next] - distances[next - 1] || 1);
    return mixNumber(samples[next - 1], samples[next], clamp(share, 0, 1));
  };
  const inner = Array.from({ length: count - 1 }, (_, i) => positionOfColumn(i + 1));
  return [0, ...inner, 1];
}

// Returns the distance of each point from the first one, along the line through all points. The length of the whole line counts as 1, and
// each bend makes the distance longer.
function distancesWithBends(points) {
  const sections = points.slice(1).map((point, i) => sub(point, points[i]));
  const totalLength = sections.reduce((sum, section) => sum + length(section), 0);
  const bendThatCountsAsOne = 2.2; // radians

  const distances = [0];
  sections.forEach((section, i) => {
    const bend = i > 0 ? Math.acos(clamp(dot(normalize(section), normalize(sections[i - 1])), -1, 1)) : 0;
    distances.push(distances[i] + length(section) / totalLength + bend / bendThatCountsAsOne);
  });
  return distances;
}

// Returns a point on the smooth curve through the points of a column, between point `i` and the next one. `share` runs from
// 0 to 1 between the two. Where `isSharp` is true, the curve has a corner.
function pointBetween(column, i, share, isSharp) {
  const start = column[i];
  const end = column[i + 1];
  const isStraightBefore = i === 0 || isSharp[i];
  const isStraightAfter = i + 2 >= column.length || isSharp[i + 1];
  const before = isStraightBefore ? sub(scale(start, 2), end) : column[i - 1];
  const after = isStraightAfter ? sub(scale(end, 2), start) : column[i + 2];

  // The tangents depend on the distances. Otherwise the curve would form loops between points that are close together.
  const distanceBefore = length(sub(start, before)) || 1;
  const distance = length(sub(end, start)) || 1e-6;
  const distanceAfter = length(sub(after, end)) || 1;
  const tangentAt = (previous, point, next, toPrevious, toNext) => {
    const direction = add(scale(sub(point, previous), toNext / toPrevious), scale(sub(next, point), toPrevious / toNext));
    return scale(direction, distance / (toPrevious + toNext));
  };
  const startTangent = tangentAt(before, start, end, distanceBefore, distance);
  const endTangent = tangentAt(start, end, after, distance, distanceAfter);

  const weights = cubicWeights(share);
  return add(
    add(scale(start, weights.start), scale(startTangent, weights.startTangent)),
    add(scale(end, weights.end), scale(endTangent, weights.endTangent)));
}

// Returns the polygons that close a surface from sidesThrough() at the top. They reach from its upper edge to the middle of the car.
// `riseAt(point, towardsMiddle)` returns how far the top is above the edge. `towardsMiddle` grows from 0 at the edge to 1 in the
// middle of the car, but stays near 0 at the front and rear ends.
export function topOf({ topEdge, smoothingGroup }, rowCount, riseAt) {
  const rearEnd = topEdge[0][2];
  const frontEnd = topEdge.at(-1)[2];
  const middleZs = zInMiddle(topEdge);

  const rowAt = (inwards) => topEdge.map(([edgeX, edgeY, edgeZ], i) => {
    const x = edgeX * (1 - inwards);
    const z = mixNumber(edgeZ, middleZs[i], inwards);
    if (inwards === 0) return [x, edgeY, z];

    const roundness = edgeX ? 1 - (x / edgeX) ** 2 : 1;
    const awayFromEnds = smoothstep(0, 0.3, Math.min(frontEnd - z, z - rearEnd));
    return [x, edgeY + riseAt([x, edgeY, z], roundness * awayFromEnds), z];
  });
  const rows = Array.from({ length: rowCount + 1 }, (_, row) => rowAt(row / rowCount));

  const look = { slot: 'paint', colour: white, smoothingGroup };
  return rows.slice(0, -1).flatMap((row, i) => facesBetween(row, rows[i + 1], look));
}

// Returns for each point of an edge the z at which its column of faces reaches the middle of the car. Near the front and rear
// ends, the columns fan out, because their faces would overlap otherwise.
function zInMiddle(edge) {
  const rearEnd = edge[0][2];
  const frontEnd = edge.at(-1)[2];
  const fanLength = 0.42 * (frontEnd - rearEnd);
  const maxX = Math.max(...edge.map(([x]) => x));
  return edge.map(([x, , z], i) => {
    const isFront = i > edge.length / 2;
    const nearnessToEnd = clamp(1 - Math.abs((isFront ? frontEnd : rearEnd) - z) / fanLength, 0, 1);
    return z + (isFront ? -1 : 1) * nearnessToEnd ** 2 * 0.16 * (x / maxX) * clamp(maxX, 0, 1);
  });
}

// Returns a strip of faces between two rows of points.
function facesBetween(lowerRow, upperRow, look) {
  return lowerRow.slice(1).map((_, i) => ({ ...look, points: [lowerRow[i], upperRow[i], upperRow[i + 1], lowerRow[i + 1]] }));
}
