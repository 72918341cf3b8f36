import { Mesh, normalOf } from '../../lib/mesh.mjs';
import { add, clamp, cross, dot, length, mix, mixNumber, normalize, scale, smoothstep, sub } from '../../lib/vector.mjs';

// Sheet metal: smooth skins through feature lines, and a knife that cuts shapes out of them.

// A smooth line through [[at, value], ...] without overshoot, or a number.
export function curve(keys) {
  if (typeof keys === 'number') return () => keys;
  const slopes = keys.slice(1).map(([at, value], i) => (value - keys[i][1]) / (at - keys[i][0]));
  const tangents = keys.map((_, i) => {
    const [before, after] = [slopes[i - 1], slopes[i]];
    if (before === undefined || after === undefined) return before ?? after;
    return before * after <= 0 ? 0 : (2 * before * after) / (before + after);
  });
  return (at) => {
    if (at <= keys[0][0]) return keys[0][1];
    if (at >= keys.at(-1)[0]) return keys.at(-1)[1];
    const i = keys.findIndex(([to]) => to > at) - 1;
    const span = keys[i + 1][0] - keys[i][0];
    const t = (at - keys[i][0]) / span;
    return (2 * t ** 3 - 3 * t * t + 1) * keys[i][1] + (t ** 3 - 2 * t * t + t) * span * tangents[i]
      + (3 * t * t - 2 * t ** 3) * keys[i + 1][1] + (t ** 3 - t * t) * span * tangents[i + 1];
  };
}

// A feature line runs from the middle of the rear round the right side to the middle of the front:
//   x, y         half width and height, numbers or curves over z
//   front, rear  where it meets the middle; frontBow, rearBow: m that the corners lie behind that
//   corner       how square the corners are; 2 is an ellipse
export function lineOf({ x, y, front, rear, frontBow = 0.1, rearBow = 0.05, corner = 7, rearCorner = corner }) {
  const [width, height] = [curve(x), curve(y)];
  const middle = (front + rear) / 2;
  const half = front - middle;
  return (turn) => {
    const [side, ahead] = [Math.sin(turn * Math.PI), -Math.cos(turn * Math.PI)];
    const square = ahead > 0 ? corner : rearCorner;
    const norm = (Math.abs(side) ** square + Math.abs(ahead) ** square) ** (-1 / square);
    const [across, along] = [side * norm, ahead * norm];
    const z = middle + along * half - Math.sign(along) * Math.abs(along) ** 6 * (ahead > 0 ? frontBow : rearBow) * across * across;
    return [turn <= 0 || turn >= 1 ? 0 : across * width(z), height(z), z];
  };
}

// Where to put points on a line so that bends get more of them than straights.
export function turnsOf(line, count) {
  const fine = Array.from({ length: 601 }, (_, i) => i / 600);
  const points = fine.map(line);
  const ways = points.slice(1).map((point, i) => sub(point, points[i]));
  const total = ways.reduce((sum, way) => sum + length(way), 0);
  const passed = [0];
  ways.forEach((way, i) => {
    const bend = i ? Math.acos(clamp(dot(normalize(way), normalize(ways[i - 1])), -1, 1)) : 0;
    passed.push(passed[i] + length(way) / total + bend / 2.2);
  });
  return Array.from({ length: count + 1 }, (_, i) => {
    const wanted = (passed.at(-1) * i) / count;
    const next = clamp(passed.findIndex((value) => value >= wanted - 1e-9), 1, 600);
    return i === 0 ? 0 : i === count ? 1 : mixNumber(fine[next - 1], fine[next], clamp((wanted - passed[next - 1]) / (passed[next] - passed[next - 1] || 1), 0, 1));
  });
}

// Points between given ones on a smooth way through all of them; `sharp` ones stay corners.
function between(points, i, t, sharp) {
  const [b, c] = [points[i], points[i + 1]];
  const a = i === 0 || sharp[i] ? sub(scale(b, 2), c) : points[i - 1];
  const d = i + 2 >= points.length || sharp[i + 1] ? sub(scale(c, 2), b) : points[i + 2];
  // Uneven distances would make loops: tangents by the length of the ways.
  const [before, here, after] = [length(sub(b, a)) || 1, length(sub(c, b)) || 1e-6, length(sub(d, c)) || 1];
  const tangent = (from, at, to, one, two) => scale(add(scale(sub(at, from), two / one), scale(sub(to, at), one / two)), here / (one + two));
  const [start, end] = [tangent(a, b, c, before, here), tangent(b, c, d, here, after)];
  return add(add(scale(b, 2 * t ** 3 - 3 * t * t + 1), scale(start, t ** 3 - 2 * t * t + t)), add(scale(c, 3 * t * t - 2 * t ** 3), scale(end, t ** 3 - t * t)));
}

// The skin through feature lines, from the lowest to the highest. A line with `sharp` is an edge; `steps`: rows up to the next.
export function skin(mesh, slot, lines, count, { change = (point) => point, detail = 1 } = {}) {
  const made = lines.map(lineOf);
  const turns = turnsOf(made[Math.floor(made.length / 2)], count);
  const sharp = lines.map((line) => line.sharp);
  const columns = turns.map((turn) => made.map((line) => line(turn)));
  const rows = [];
  const groups = [], slots = [];
  let group = mesh.nextGroup = (mesh.nextGroup ?? 0) + 1;
  lines.slice(0, -1).forEach((line, i) => {
    if (i && line.sharp) group = mesh.nextGroup += 1;
    const steps = Math.max(1, Math.round((line.steps ?? 2) * detail));
    for (let step = 0; step < steps; step += 1) {
      rows.push(columns.map((column) => change(between(column, i, step / steps, sharp))));
      groups.push(group);
      slots.push(line.slot ?? slot);
    }
  });
  rows.push(columns.map((column) => change(column.at(-1))));
  for (let row = 0; row + 1 < rows.length; row += 1)
    for (let column = 0; column < count; column += 1) {
      const points = [rows[row][column], rows[row + 1][column], rows[row + 1][column + 1], rows[row][column + 1]];
      mesh.polygons.push({ slot: slots[row], colour: [1, 1, 1], points, group: groups[row] });
    }
  return { rows, edge: rows.at(-1), group };
}

// Closes the top of a skin: from its edge to the middle, over a crown. `shape(point, inwards)` gives the height to add.
export function cap(mesh, slot, edge, group, steps, shape) {
  const [rear, front] = [edge[0][2], edge.at(-1)[2]];
  const depth = 0.42 * (front - rear);
  // Lines from the ends fan out, so that no face is folded.
  const target = ([x, , z], i) => {
    const widest = Math.max(...edge.map((point) => point[0]));
    const isFront = i > edge.length / 2;
    const end = isFront ? front : rear;
    const near = clamp(1 - Math.abs(end - z) / depth, 0, 1);
    return z + (isFront ? -1 : 1) * near ** 2 * 0.16 * (x / widest) * clamp(widest, 0, 1);
  };
  const rows = [];
  for (let step = 0; step <= steps; step += 1) {
    const inwards = step / steps;
    rows.push(edge.map((point, i) => {
      const x = point[0] * (1 - inwards);
      const z = mixNumber(point[2], target(point, i), inwards);
      const rise = smoothstep(0, 0.3, Math.min(front - z, z - rear)); // the ends stay low
      return [x, point[1] + (step ? shape([x, point[1], z], (point[0] ? 1 - (x / point[0]) ** 2 : 1) * rise) : 0), z];
    }));
  }
  for (let row = 0; row < steps; row += 1)
    for (let column = 0; column + 1 < edge.length; column += 1)
      mesh.polygons.push({ slot, colour: [1, 1, 1], points: [rows[row][column], rows[row + 1][column], rows[row + 1][column + 1], rows[row][column + 1]], group });
  return rows;
}

// Gives every corner the normal of the surface around it. To be done before cutting.
export function smooth(mesh, crease = 50) {
  const limit = Math.cos((crease * Math.PI) / 180);
  mesh.polygons = mesh.polygons.map((polygon) => {
    const points = polygon.points.filter((point, i, all) => length(sub(point, all[(i + 1) % all.length])) > 1e-5);
    return { ...polygon, points };
  }).filter(({ points }) => points.length > 2);
  const around = new Map();
  const placeOf = (point) => point.map((value) => Math.round(value * 2000)).join();
  const faces = mesh.polygons.map((polygon) => ({ polygon, normal: normalOf(polygon.points), area: areaOf(polygon.points) }));
  for (const face of faces)
    for (const place of new Set(face.polygon.points.map(placeOf))) around.set(place, [...(around.get(place) ?? []), face]);
  for (const { polygon, normal } of faces)
    polygon.normals ??= polygon.points.map((point) => {
      const near = around.get(placeOf(point)).filter((other) => (polygon.group ?? 0) === (other.polygon.group ?? 0) && dot(other.normal, normal) >= limit);
      let sum = near.map((other) => scale(other.normal, other.area)).reduce(add, [0, 0, 0]);
      if (Math.abs(point[0]) < 1e-4 && Math.abs(normal[0]) < 0.7) sum = [0, sum[1], sum[2]]; // the other half lies beyond
      return length(sum) ? normalize(sum) : normal;
    });
  return mesh;
}

export function areaOf(points) {
  let sum = [0, 0, 0];
  for (let i = 2; i < points.length; i += 1) sum = add(sum, cross(sub(points[i - 1], points[0]), sub(points[i], points[0])));
  return length(sum) / 2;
}

// ---- the knife ----

// How a shape is laid on the surface: [horizontal, vertical] of a point.
export const views = { side: ([, y, z]) => [z, y], front: ([x, y]) => [x, y], top: ([x, , z]) => [x, z], screen: ([x, y, z]) => [x, y - z * 0.8], hatch: ([x, y, z]) => [x, y + z * 0.8] };

const turnOf = ([ax, ay], [bx, by], [cx, cy]) => (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
const signedArea = (shape) => shape.reduce((sum, [x, y], i) => {
  const [nextX, nextY] = shape[(i + 1) % shape.length];
  return sum + x * nextY - nextX * y;
}, 0) / 2;

// Convex pieces of any simple outline, counter-clockwise.
function piecesOf(shape) {
  let rest = signedArea(shape) < 0 ? [...shape].reverse() : [...shape];
  const isConvex = rest.every((point, i) => turnOf(point, rest[(i + 1) % rest.length], rest[(i + 2) % rest.length]) > -1e-9);
  if (isConvex) return [rest];
  const pieces = [];
  while (rest.length > 3) {
    const ear = rest.findIndex((point, i) => {
      const [a, c] = [rest.at(i - 1), rest[(i + 1) % rest.length]];
      return turnOf(a, point, c) > 0 && !rest.some((other) => other !== a && other !== point && other !== c
        && turnOf(a, point, other) > 0 && turnOf(point, c, other) > 0 && turnOf(c, a, other) > 0);
    });
    if (ear < 0) break;
    pieces.push([rest.at(ear - 1), rest[ear], rest[(ear + 1) % rest.length]]);
    rest.splice(ear, 1);
  }
  return [...pieces, rest];
}

function split(polygon, place, a, b) {
  const sides = polygon.points.map((point) => turnOf(a, b, place(point)) / (Math.hypot(b[0] - a[0], b[1] - a[1]) || 1));
  if (sides.every((side) => side >= -1e-6)) return [polygon, null];
  if (sides.every((side) => side <= 1e-6)) return [null, polygon];
  const [inside, outside] = [{ ...polygon, points: [], normals: [] }, { ...polygon, points: [], normals: [] }];
  polygon.points.forEach((point, i) => {
    const next = (i + 1) % polygon.points.length;
    const put = (part, at, normal) => { part.points.push(at); part.normals.push(normal); };
    if (sides[i] >= -1e-6) put(inside, point, polygon.normals[i]);
    if (sides[i] <= 1e-6) put(outside, point, polygon.normals[i]);
    if ((sides[i] > 1e-6 && sides[next] < -1e-6) || (sides[i] < -1e-6 && sides[next] > 1e-6)) {
      const t = sides[i] / (sides[i] - sides[next]);
      const [at, normal] = [mix(point, polygon.points[next], t), normalize(mix(polygon.normals[i], polygon.normals[next], t))];
      put(inside, at, normal);
      put(outside, at, normal);
    }
  });
  return [inside.points.length > 2 ? inside : null, outside.points.length > 2 ? outside : null];
}

// Takes the shape out of the mesh: returns what lay inside. `where(polygon)` spares others.
export function cut(mesh, view, shape, where = () => true) {
  const place = views[view];
  let inside = [];
  for (const piece of piecesOf(shape)) {
    const [low, high] = [0, 1].map((axis) => [Math.min(...piece.map((point) => point[axis])), Math.max(...piece.map((point) => point[axis]))]);
    const kept = [];
    for (const polygon of mesh.polygons) {
      const flat = polygon.points.map(place);
      const isFar = [low, high].some(([least, most], axis) => flat.every((point) => point[axis] <= least) || flat.every((point) => point[axis] >= most));
      if (isFar || !where(polygon)) { kept.push(polygon); continue; }
      let rest = polygon;
      const outer = [];
      for (let i = 0; i < piece.length && rest; i += 1) {
        const [within, beyond] = split(rest, place, piece[i], piece[(i + 1) % piece.length]);
        if (beyond) outer.push(beyond);
        rest = within;
      }
      if (rest && areaOf(rest.points) > 1e-8) { inside.push(rest); kept.push(...outer); } else kept.push(polygon);
    }
    mesh.polygons.splice(0, Infinity, ...kept); // the same list: callers add to it
  }
  return inside;
}

// The sides of cut-out polygons that lie on the outline: [from, to] in the direction of the polygon.
export function rimOf(inside, view, shape) {
  const place = views[view];
  const distance = (point, a, b) => Math.abs(turnOf(a, b, place(point))) / (Math.hypot(b[0] - a[0], b[1] - a[1]) || 1);
  return inside.flatMap(({ points }) => points.map((point, i) => [point, points[(i + 1) % points.length]]))
    .filter(([from, to]) => shape.some((a, i) => {
      const b = shape[(i + 1) % shape.length];
      if (distance(from, a, b) > 2e-5 || distance(to, a, b) > 2e-5) return false;
      const [p, q] = [place(from), place(to)];
      const middle = [(p[0] + q[0]) / 2, (p[1] + q[1]) / 2];
      const along = ((middle[0] - a[0]) * (b[0] - a[0]) + (middle[1] - a[1]) * (b[1] - a[1])) / ((b[0] - a[0]) ** 2 + (b[1] - a[1]) ** 2 || 1);
      return along > -0.001 && along < 1.001;
    }));
}

// Sets the shape back into the surface by `depth` [x, y, z], with walls around. Gives what lies at the bottom.
export function recess(mesh, view, shape, depth, { slot, wall = ['dark', [1, 1, 1]], where } = {}) {
  const inside = cut(mesh, view, shape, where);
  const sink = typeof depth === 'function' ? depth : (point) => add(point, depth);
  for (const [from, to] of rimOf(inside, view, shape)) mesh.polygons.push(finished({ slot: wall[0], colour: wall[1], points: [from, to, sink(to), sink(from)] }));
  const bottom = inside.map((polygon) => ({ ...polygon, ...(slot && { slot }), points: polygon.points.map(sink) }));
  mesh.polygons.push(...bottom);
  return inside;
}

export function finished(polygon) {
  const normal = normalOf(polygon.points);
  return { ...polygon, normals: polygon.normals ?? polygon.points.map(() => normal) };
}

// ---- shapes ----

export function rounded(points, radius, steps = 4) {
  return points.flatMap((point, i) => {
    const [before, after] = [points.at(i - 1), points[(i + 1) % points.length]];
    const own = point[2] ?? radius;
    const towards = (other) => {
      const [dx, dy] = [other[0] - point[0], other[1] - point[1]];
      const share = Math.min(0.48, own / (Math.hypot(dx, dy) || 1));
      return [point[0] + dx * share, point[1] + dy * share];
    };
    if (!own) return [point.slice(0, 2)];
    const [start, end] = [towards(before), towards(after)];
    return Array.from({ length: steps + 1 }, (_, k) => {
      const t = k / steps;
      return [0, 1].map((axis) => (1 - t) ** 2 * start[axis] + 2 * t * (1 - t) * point[axis] + t * t * end[axis]);
    });
  });
}
export const disc = ([x, y], radius, sides = 32) => Array.from({ length: sides }, (_, i) => {
  const angle = ((i + 0.5) / sides) * Math.PI * 2;
  return [x + Math.cos(angle) * radius, y + Math.sin(angle) * radius];
});
// A line of some width, as one shape for each of its parts.
export function stroke(points, width) {
  return points.slice(1).map((to, i) => {
    const from = points[i];
    const far = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
    const [alongX, alongY] = [((to[0] - from[0]) / far) * width / 2, ((to[1] - from[1]) / far) * width / 2];
    return [[from[0] - alongX - alongY, from[1] - alongY + alongX], [from[0] - alongX + alongY, from[1] - alongY - alongX],
      [to[0] + alongX + alongY, to[1] + alongY - alongX], [to[0] + alongX - alongY, to[1] + alongY + alongX]];
  });
}
export { Mesh, smoothstep };

// Where a line of sight meets the right half of a body first: `at` as the view shows it; `way` 1 from the positive end.
export function finderOf({ polygons }) {
  return (view, at, way = 1) => {
    const place = views[view];
    const axis = { side: 0, top: 1, front: 2 }[view];
    let best = null;
    for (const { points } of polygons)
      for (let i = 2; i < points.length; i += 1) {
        const corners = [points[0], points[i - 1], points[i]];
        const [a, b, c] = corners.map(place);
        const whole = turnOf(a, b, c);
        if (Math.abs(whole) < 1e-9) continue;
        const shares = [turnOf(at, b, c), turnOf(a, at, c), turnOf(a, b, at)].map((part) => part / whole);
        if (shares.some((share) => share < -0.001)) continue;
        const point = [0, 1, 2].map((k) => corners.reduce((sum, corner, j) => sum + corner[k] * shares[j], 0));
        if (!best || point[axis] * way > best[axis] * way) best = point;
      }
    return best ?? [0, 0, 0];
  };
}
