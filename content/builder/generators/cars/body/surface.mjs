// The curved surfaces of car bodies.
//
// A feature line runs around a car at about one height, for example along the sills or below the windows. surfaceThrough() lays a
// surface through several of them, one above the other. topPolygons() closes that surface at the top, as a bonnet or a roof does.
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

  const straightSlopes = points.slice(1).map(([position, value], i) => {
    const [previousPosition, previousValue] = points[i];
    return (value - previousValue) / (position - previousPosition);
  });
  const slopes = points.map((_, i) => slopeBetween(straightSlopes[i - 1], straightSlopes[i]));
  return (position) => valueOnCurve(points, slopes, position);
}

// Returns the slope at a point of a curve, from the slopes of the straight lines before and after the point. One of them is
// undefined at the ends of the curve.
function slopeBetween(slopeBefore, slopeAfter) {
  if (slopeBefore === undefined) return slopeAfter;
  if (slopeAfter === undefined) return slopeBefore;
  const isPeakOrValley = slopeBefore * slopeAfter <= 0;
  return isPeakOrValley ? 0 : (2 * slopeBefore * slopeAfter) / (slopeBefore + slopeAfter);
}

// `slopes` are those of the curve at its points. Before the first point and after the last one, the curve is level.
function valueOnCurve(points, slopes, position) {
  const [firstPosition, firstValue] = points[0];
  const [lastPosition, lastValue] = points.at(-1);
  if (position <= firstPosition) return firstValue;
  if (position >= lastPosition) return lastValue;

  const end = points.findIndex(([pointPosition]) => pointPosition > position);
  const start = end - 1;
  const [startPosition, startValue] = points[start];
  const [endPosition, endValue] = points[end];
  const span = endPosition - startPosition;
  const weights = cubicWeights((position - startPosition) / span);
  return weights.start * startValue + weights.startTangent * span * slopes[start]
    + weights.end * endValue + weights.endTangent * span * slopes[end];
}

// Returns a function pointAt(progress) for the points [x, y, z] of a feature line. `progress` is 0 in the middle of the rear, 0.5 at
// the right side of the car, and 1 in the middle of the front. The line is described by:
//   x, y                 distance from the middle of the car, and height; a number, or a curve through [z, value]
//   front, rear          z of the ends of the line, in the middle of the car
//   frontBow, rearBow    how far the corners are set back from the middle of the front and of the rear, in metres
//   corner, rearCorner   how square the corners are: 2 is an ellipse, 12 nearly a rectangle
export function makeFeatureLine({ x, y, front, rear, frontBow = 0.1, rearBow = 0.05, corner = 7, rearCorner = corner }) {
  const halfWidthAt = curveThrough(x);
  const heightAt = curveThrough(y);
  const middle = (front + rear) / 2;
  const halfLength = front - middle;

  return (progress) => {
    const isFront = progress > 0.5;
    const { sideways, forwards } = pointOnSuperellipse(progress, isFront ? corner : rearCorner);
    const bow = isFront ? frontBow : rearBow;
    const towardsEnd = Math.sign(forwards) * Math.abs(forwards) ** 6; // -1 at the rear, 1 at the front, and almost 0 along the side
    const setBack = towardsEnd * bow * sideways * sideways; // most at the corners
    const z = middle + forwards * halfLength - setBack;
    const isInMiddle = progress <= 0 || progress >= 1;
    return [isInMiddle ? 0 : sideways * halfWidthAt(z), heightAt(z), z];
  };
}

// Returns a point of the shape that a feature line has as seen from above. `forwards` is -1 at the rear and 1 at the front, and
// `sideways` is 1 at the side of the car.
function pointOnSuperellipse(progress, exponent) {
  const directionX = Math.sin(progress * Math.PI);
  const directionZ = -Math.cos(progress * Math.PI);
  const radius = (Math.abs(directionX) ** exponent + Math.abs(directionZ) ** exponent) ** (-1 / exponent);
  return { sideways: directionX * radius, forwards: directionZ * radius };
}

// ---- surfaces ----

// Returns a surface through feature lines, from the lowest to the highest: its polygons, its upper edge, and the smoothing group
// at that edge. smooth() only hides edges between faces of the same smoothing group. Besides the fields for makeFeatureLine(), a line can
// have:
//   sharp   true if the surface has a visible edge there
//   steps   rows of faces up to the next line, 2 by default
//   slot    material up to the next line, "paint" by default
// `columnCount` is the number of faces in a row. `detail` is 1 for a car nearby; lower values reduce the number of rows.
// `changePoint(point)` can move the points of the surface.
export function surfaceThrough(lines, { columnCount, detail = 1, changePoint = (point) => point }) {
  const columns = columnsThrough(lines, columnCount);
  const sharpLines = lines.map(({ sharp }) => Boolean(sharp));
  // Returns the edge of a row of faces, between line `i` and the next one. `share` runs from 0 to 1 between the two.
  const edgeAt = (i, share) => columns.map((column) => changePoint(pointBetween(column, i, share, sharpLines)));

  const rows = [];
  for (let i = 0; i < lines.length - 1; i += 1) {
    const { slot = 'paint', steps = 2 } = lines[i];
    const appearance = { slot, colour: white, smoothingGroup: smoothingGroupAbove(lines, i) };
    const rowCount = Math.max(1, Math.round(steps * detail)); // up to the next line
    for (let row = 0; row < rowCount; row += 1) rows.push({ lowerEdge: edgeAt(i, row / rowCount), appearance });
  }
  const topEdge = columns.map((column) => changePoint(column.at(-1)));

  const polygons = rows.flatMap(({ lowerEdge, appearance }, i) => {
    const isHighestRow = i === rows.length - 1;
    const upperEdge = isHighestRow ? topEdge : rows[i + 1].lowerEdge;
    return facesBetween(lowerEdge, upperEdge, appearance);
  });
  return { polygons, topEdge, smoothingGroup: rows.at(-1).appearance.smoothingGroup };
}

// Returns the smoothing group of the faces above line `i`. A new group begins at each sharp line. The line where a group begins identifies
// it.
function smoothingGroupAbove(lines, i) {
  const lowestLine = lines[0];
  const linesUpToHere = lines.slice(0, i + 1);
  return linesUpToHere.findLast(({ sharp }) => sharp) ?? lowestLine;
}

// Returns `count` + 1 columns from the middle of the rear to the middle of the front. Each has a point on every line.
function columnsThrough(lines, count) {
  const pointFunctions = lines.map(makeFeatureLine);
  const middlePointAt = pointFunctions[Math.floor(lines.length / 2)];
  const columnAt = (position) => pointFunctions.map((pointAt) => pointAt(position));
  return columnPositions(middlePointAt, count).map(columnAt);
}

// Returns the positions of the columns on a feature line, from 0 to 1. They are closer together in bends.
function columnPositions(pointAt, count) {
  const sampleCount = 600;
  const samples = Array.from({ length: sampleCount + 1 }, (_, i) => i / sampleCount);
  const distances = distancesWithBends(samples.map(pointAt));
  const totalDistance = distances.at(-1);

  // The columns are spread evenly over the distance from the first to the last sample.
  const positions = [0];
  for (let column = 1; column < count; column += 1) {
    const distance = (totalDistance * column) / count;
    const next = clamp(distances.findIndex((value) => value >= distance - 1e-9), 1, sampleCount);
    const previous = next - 1;
    const share = (distance - distances[previous]) / (distances[next] - distances[previous] || 1);
    positions.push(mixNumber(samples[previous], samples[next], clamp(share, 0, 1)));
  }
  return [...positions, 1];
}

// Returns the distance of each point from the first one, along the line through all points. The length of the whole line counts as 1, and
// each bend makes the distance longer.
function distancesWithBends(points) {
  const sections = points.slice(1).map((point, i) => sub(point, points[i]));
  const totalLength = sections.reduce((sum, section) => sum + length(section), 0);
  const bendThatCountsAsOne = 2.2; // radians

  const distances = [0];
  sections.forEach((section, i) => {
    const bend = i > 0 ? angleBetween(section, sections[i - 1]) : 0;
    distances.push(distances[i] + length(section) / totalLength + bend / bendThatCountsAsOne);
  });
  return distances;
}

// Returns the angle between two directions in radians.
function angleBetween(a, b) {
  const cosine = dot(normalize(a), normalize(b));
  return Math.acos(clamp(cosine, -1, 1));
}

// Returns a point on the smooth curve through the points of a column, between point `i` and the next one. `share` runs from
// 0 to 1 between the two. At a sharp line, the curve has a corner.
function pointBetween(column, i, share, sharpLines) {
  const start = column[i];
  const end = column[i + 1];
  // At the ends of the column and at sharp lines, the curve continues straight.
  const isBentAtStart = i > 0 && !sharpLines[i];
  const isBentAtEnd = i + 2 < column.length && !sharpLines[i + 1];
  const before = isBentAtStart ? column[i - 1] : continuedLine(end, start);
  const after = isBentAtEnd ? column[i + 2] : continuedLine(start, end);

  // The tangents are as long as this section of the curve.
  const sectionBefore = { vector: sub(start, before), length: length(sub(start, before)) || 1 };
  const section = { vector: sub(end, start), length: length(sub(end, start)) || 1e-6 };
  const sectionAfter = { vector: sub(after, end), length: length(sub(after, end)) || 1 };
  const startTangent = tangentBetween(sectionBefore, section, section.length);
  const endTangent = tangentBetween(section, sectionAfter, section.length);

  const weights = cubicWeights(share);
  const startPart = add(scale(start, weights.start), scale(startTangent, weights.startTangent));
  const endPart = add(scale(end, weights.end), scale(endTangent, weights.endTangent));
  return add(startPart, endPart);
}

// Returns the point that the line from a point to another one reaches if it is continued by its own length.
const continuedLine = (from, to) => sub(scale(to, 2), from);

// Returns the tangent of a curve where two of its sections meet. A section is { vector, length }. The direction of the shorter section
// counts more. Otherwise the curve would form loops between points that are close together.
function tangentBetween(previous, next, tangentLength) {
  const weightOfPrevious = next.length / previous.length;
  const weightOfNext = previous.length / next.length;
  const direction = add(scale(previous.vector, weightOfPrevious), scale(next.vector, weightOfNext));
  return scale(direction, tangentLength / (previous.length + next.length));
}

// Returns the polygons that close a surface from surfaceThrough() at the top. They reach from its upper edge to the middle of the car.
// `riseAt(point, towardsMiddle)` returns how far the top is above the edge. `towardsMiddle` grows from 0 at the edge to 1 in the
// middle of the car, but stays near 0 at the front and rear ends.
export function topPolygons({ topEdge, smoothingGroup }, rowCount, riseAt) {
  const rearEnd = topEdge[0][2];
  const frontEnd = topEdge.at(-1)[2];
  const middleZs = zInMiddle(topEdge);

  // Returns a point of the top. `inwards` is 0 at the point of the edge where the column of faces begins, and 1 in the middle of the car.
  const pointOfTop = (edgePoint, middleZ, inwards) => {
    if (inwards === 0) return edgePoint;

    const [edgeX, edgeY, edgeZ] = edgePoint;
    const x = edgeX * (1 - inwards);
    const z = mixNumber(edgeZ, middleZ, inwards);
    const roundness = edgeX ? 1 - (x / edgeX) ** 2 : 1;
    const distanceFromEnds = Math.min(frontEnd - z, z - rearEnd);
    const towardsMiddle = roundness * smoothstep(0, 0.3, distanceFromEnds);
    const rise = riseAt([x, edgeY, z], towardsMiddle);
    return [x, edgeY + rise, z];
  };

  // Returns the line between two rows of faces.
  const lineAt = (inwards) => topEdge.map((point, i) => pointOfTop(point, middleZs[i], inwards));

  const appearance = { slot: 'paint', colour: white, smoothingGroup };
  const polygons = [];
  for (let row = 0; row < rowCount; row += 1) {
    const outerLine = lineAt(row / rowCount);
    const innerLine = lineAt((row + 1) / rowCount);
    polygons.push(...facesBetween(outerLine, innerLine, appearance));
  }
  return polygons;
}

// Returns for each point of an edge the z at which its column of faces reaches the middle of the car. Near the front and rear
// ends, the columns fan out, because their faces would overlap otherwise.
function zInMiddle(edge) {
  const rearEnd = edge[0][2];
  const frontEnd = edge.at(-1)[2];
  const fanLength = 0.42 * (frontEnd - rearEnd); // from each end
  const maxShift = 0.16; // towards the middle of the car's length
  const maxX = Math.max(...edge.map(([x]) => x));
  return edge.map(([x, , z], i) => {
    const isFront = i > edge.length / 2;
    const distanceFromEnd = Math.abs((isFront ? frontEnd : rearEnd) - z);
    const nearnessToEnd = clamp(1 - distanceFromEnd / fanLength, 0, 1);
    const towardsMiddle = isFront ? -1 : 1;
    const shiftAtSide = towardsMiddle * nearnessToEnd ** 2 * maxShift;
    const shareOfWidth = x / maxX; // 0 in the middle of the car, 1 at its side
    const widthFactor = clamp(maxX, 0, 1); // the columns of narrow surfaces fan out less
    return z + shiftAtSide * shareOfWidth * widthFactor;
  });
}

// Returns a row of faces between two edges, which have the same number of points.
function facesBetween(lowerEdge, upperEdge, appearance) {
  const faces = [];
  for (let i = 0; i + 1 < lowerEdge.length; i += 1) {
    const points = [lowerEdge[i], upperEdge[i], upperEdge[i + 1], lowerEdge[i + 1]];
    faces.push({ ...appearance, points });
  }
  return faces;
}
