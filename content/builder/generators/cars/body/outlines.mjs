// Flat outlines. windows.mjs, recesses.mjs and wheelArches.mjs cut them into the body of a car.
//
// An outline is a list of [horizontal, vertical] points in metres. A straight side connects each point with the next one,
// and the last point with the first.

// Returns twice the area of a triangle. The result is negative if the corners run clockwise.
export const doubleAreaOf = ([ax, ay], [bx, by], [cx, cy]) => (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);

// Returns the area of an outline. The result is negative if the points run clockwise.
function signedAreaOf(outline) {
  const doubleArea = outline.reduce((sum, [x, y], i) => {
    const [nextX, nextY] = outline[(i + 1) % outline.length];
    return sum + x * nextY - nextX * y;
  }, 0);
  return doubleArea / 2;
}

// Returns the distance of a point from the endless line through a and b. As seen from a towards b, the result is positive on the
// left and negative on the right.
export function distanceFromLine(point, a, b) {
  return doubleAreaOf(a, b, point) / (Math.hypot(b[0] - a[0], b[1] - a[1]) || 1);
}

// ---- making outlines ----

export function discOutline([x, y], radius, sides = 32) {
  return Array.from({ length: sides }, (_, i) => {
    const angle = ((i + 0.5) / sides) * Math.PI * 2;
    return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
  });
}

// Returns the outline with rounded corners. A corner can have a radius of its own as its third number.
// `steps` is the number of sides that replace each corner.
export function withRoundedCorners(outline, radius, steps = 4) {
  return outline.flatMap((corner, i) => {
    const [x, y, cornerRadius = radius] = corner;
    if (!cornerRadius) return [[x, y]];

    const start = pointTowards(corner, outline.at(i - 1), cornerRadius);
    const end = pointTowards(corner, outline[(i + 1) % outline.length], cornerRadius);
    return Array.from({ length: steps + 1 }, (_, step) => pointOnBend(start, corner, end, step / steps));
  });
}

// Returns the point at a distance from one corner towards another, but always on the nearer half of the side.
function pointTowards(corner, otherCorner, distance) {
  const dx = otherCorner[0] - corner[0];
  const dy = otherCorner[1] - corner[1];
  const share = Math.min(0.48, distance / (Math.hypot(dx, dy) || 1));
  return [corner[0] + dx * share, corner[1] + dy * share];
}

// Returns a point on the quadratic Bézier curve that replaces a corner.
function pointOnBend(start, corner, end, t) {
  return [0, 1].map((axis) => (1 - t) ** 2 * start[axis] + 2 * t * (1 - t) * corner[axis] + t * t * end[axis]);
}

// Returns the outline with all of its sides moved outwards by `margin` metres.
export function widened(outline, margin) {
  const distance = margin * Math.sign(signedAreaOf(outline));
  return outline.map((corner, i) => {
    const normalBefore = normalOfSide(outline.at(i - 1), corner);
    const normalAfter = normalOfSide(corner, outline[(i + 1) % outline.length]);
    const flatness = 1 + normalBefore[0] * normalAfter[0] + normalBefore[1] * normalAfter[1]; // 2 on a straight side, 0 in a hairpin
    const divisor = Math.max(flatness, 0.4); // the lower limit keeps acute corners from becoming long spikes
    return [0, 1].map((axis) => corner[axis] + (distance * (normalBefore[axis] + normalAfter[axis])) / divisor);
  });
}

// Returns the vector of length 1 that points to the right of a side.
function normalOfSide([fromX, fromY], [toX, toY]) {
  const length = Math.hypot(toX - fromX, toY - fromY) || 1;
  return [(toY - fromY) / length, (fromX - toX) / length];
}

// Returns a rectangle for each section of a line, `width` metres wide. The rectangles overlap at the bends.
export function rectanglesAlong(line, width) {
  return line.slice(1).map(([toX, toY], i) => {
    const [fromX, fromY] = line[i];
    const length = Math.hypot(toX - fromX, toY - fromY) || 1;
    // Half the width, as a vector along the line. [-alongY, alongX] points to its left.
    const alongX = ((toX - fromX) / length) * width / 2;
    const alongY = ((toY - fromY) / length) * width / 2;

    // The rectangle begins a little before the section and ends a little after it.
    const startX = fromX - alongX;
    const startY = fromY - alongY;
    const endX = toX + alongX;
    const endY = toY + alongY;
    return [
      [startX - alongY, startY + alongX], // start, left
      [startX + alongY, startY - alongX], // start, right
      [endX + alongY, endY - alongX], // end, right
      [endX - alongY, endY + alongX], // end, left
    ];
  });
}

// ---- splitting an outline into convex pieces ----

// Returns convex outlines that cover the same area as the given one. Their points run counter-clockwise.
export function convexPiecesOf(outline) {
  const remaining = signedAreaOf(outline) < 0 ? [...outline].reverse() : [...outline];
  if (isConvex(remaining)) return [remaining];

  const pieces = [];
  while (remaining.length > 3) {
    const ear = remaining.findIndex((_, i) => canBeCutOff(remaining, i));
    if (ear < 0) break; // the outline crosses itself, so the rest stays as it is
    pieces.push([remaining.at(ear - 1), remaining[ear], remaining[(ear + 1) % remaining.length]]);
    remaining.splice(ear, 1);
  }
  return [...pieces, remaining];
}

// Returns true if the outline never turns to the right.
function isConvex(outline) {
  return outline.every((before, i) => {
    const corner = outline[(i + 1) % outline.length];
    const after = outline[(i + 2) % outline.length];
    return doubleAreaOf(before, corner, after) > -1e-9;
  });
}

// Returns true if a corner points outwards, and the triangle with its two neighbours contains no other corner.
function canBeCutOff(outline, i) {
  const before = outline.at(i - 1);
  const corner = outline[i];
  const after = outline[(i + 1) % outline.length];
  if (doubleAreaOf(before, corner, after) <= 0) return false;

  const isInTriangle = (point) =>
    doubleAreaOf(before, corner, point) > 0 && doubleAreaOf(corner, after, point) > 0 && doubleAreaOf(after, before, point) > 0;
  return !outline.some((point) => point !== before && point !== corner && point !== after && isInTriangle(point));
}
