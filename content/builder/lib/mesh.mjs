import { MeshoptSimplifier } from 'meshoptimizer';
import { add, cross, dot, length, mix, normalize, scale, sub, yaw } from './vector.mjs';

await MeshoptSimplifier.ready;

// Convex polygons on their way to a mesh file. The front of a polygon is where its points run clockwise.
// A colour is [r, g, b] from 0 to 1, or a list of one for every point.
export class Mesh {
  polygons = [];

  face(slot, colour, ...points) {
    this.polygons.push({ slot, colour, points });
    return this;
  }
  faceBoth(slot, colour, ...points) {
    return this.face(slot, colour, ...points).face(slot, Array.isArray(colour[0]) ? [...colour].reverse() : colour, ...[...points].reverse());
  }
  // A part of the slot's picture, [left, top, right, bottom] from 0 to 1, on a quad that starts at its lower left.
  picture(slot, [left, top, right, bottom], ...points) {
    this.polygons.push({ slot, colour: [1, 1, 1], points, uvs: [[left, bottom], [left, top], [right, top], [right, bottom]] });
    return this;
  }
  append(...meshes) {
    for (const mesh of meshes) for (const polygon of mesh.polygons) this.polygons.push(polygon);
    return this;
  }

  // A copy whose points went through `place`; one that mirrors has to turn the faces round too.
  placed(place, isMirrored = false) {
    const copy = new Mesh();
    copy.polygons = this.polygons.map((polygon) => {
      const { colour, points, uvs } = polygon;
      const moved = points.map(place);
      const normals = polygon.normals?.map((normal, i) => normalize(sub(place(add(points[i], normal)), moved[i])));
      if (!isMirrored) return { ...polygon, points: moved, ...(normals && { normals }) };
      return {
        ...polygon, colour: Array.isArray(colour[0]) ? [...colour].reverse() : colour, points: moved.reverse(), uvs: uvs && [...uvs].reverse(),
        ...(normals && { normals: normals.reverse() }),
      };
    });
    return copy;
  }
  moved(offset) { return this.placed((point) => add(point, offset)); }
  // Stands on the ground somewhere, turned clockwise.
  standing(at, degrees = 0, size = 1) { return this.placed((point) => add(yaw(scale(point, size), degrees), at)); }
  mirrored() { return this.placed(([x, y, z]) => [-x, y, z], true); }
  withMirror() { return this.append(this.mirrored()); }
  coloured(change) {
    const copy = new Mesh();
    copy.polygons = this.polygons.map((polygon) => ({ ...polygon, colour: change(polygon.colour, polygon) }));
    return copy;
  }

  // A grid of points[row][column]; seen from the front, columns run to the right and rows run up.
  // `look(row, column)` gives [slot, colour] of a cell, or nothing for a hole; `uvs`, where given, has a place for each point.
  sheet(points, look, uvs) {
    for (let row = 0; row + 1 < points.length; row += 1)
      for (let column = 0; column + 1 < points[row].length; column += 1) {
        const seen = look(row, column);
        if (!seen) continue;
        const around = (grid) => [grid[row][column], grid[row + 1][column], grid[row + 1][column + 1], grid[row][column + 1]];
        this.face(...seen, ...around(points));
        if (uvs) this.polygons.at(-1).uvs = around(uvs);
      }
    return this;
  }

  box(slot, colour, [x0, y0, z0], [x1, y1, z1], { bottom = true, top = true, topColour = colour } = {}) {
    const corner = [[x0, z0], [x0, z1], [x1, z1], [x1, z0]];
    corner.forEach(([x, z], i) => {
      const [nextX, nextZ] = corner[(i + 1) % 4];
      this.face(slot, colour, [nextX, y0, nextZ], [nextX, y1, nextZ], [x, y1, z], [x, y0, z]);
    });
    if (top) this.face(slot, topColour, ...corner.map(([x, z]) => [x, y1, z]));
    if (bottom) this.face(slot, colour, ...corner.map(([x, z]) => [x, y0, z]).reverse());
    return this;
  }

  // Closed rings of equal length, each clockwise seen from above, from the lowest to the highest.
  loft(slot, colour, rings, { bottom = false, top = true, topSlot = slot, topColour = colour } = {}) {
    for (let level = 0; level + 1 < rings.length; level += 1)
      rings[level].forEach((point, i) => {
        const next = (i + 1) % rings[level].length;
        this.face(slot, colour, rings[level][next], rings[level + 1][next], rings[level + 1][i], point);
      });
    if (top) this.face(topSlot, topColour, ...rings.at(-1));
    if (bottom) this.face(slot, colour, ...[...rings[0]].reverse());
    return this;
  }

  // A beam of square section from one point to another.
  beam(slot, colour, from, to, thickness) {
    const along = normalize(sub(to, from));
    const side = scale(normalize(cross(Math.abs(along[1]) > 0.9 ? [0, 0, 1] : [0, 1, 0], along)), thickness / 2);
    const up = scale(normalize(cross(along, side)), thickness / 2);
    const ring = (point) => [[1, 1], [1, -1], [-1, -1], [-1, 1]].map(([a, b]) => add(point, add(scale(side, a), scale(up, b))));
    const [start, end] = [ring(from), ring(to)];
    start.forEach((point, i) => {
      const next = (i + 1) % 4;
      this.face(slot, colour, point, end[i], end[next], start[next]);
    });
    return this.face(slot, colour, ...[...start]).face(slot, colour, ...[...end].reverse());
  }

  // A profile of [x, radius] turned about the x axis; the front is on the left of the way the profile runs, radius up.
  turned(slot, colour, profile, sides) {
    const ring = (i) => profile.map(([x, radius]) => [x, Math.cos((i / sides) * Math.PI * 2) * radius, Math.sin((i / sides) * Math.PI * 2) * radius]);
    for (let i = 0; i < sides; i += 1) this.sheet([ring(i), ring(i + 1)], () => [slot, colour]);
    return this;
  }

  // A smaller polygon inside another, set back by `depth`, with the frame around it.
  inset(frame, pane, margin, depth, ...points) {
    const centre = scale(points.reduce(add), 1 / points.length);
    const normal = normalOf(points);
    const inner = points.map((point) => {
      const toCentre = sub(centre, point);
      return sub(add(point, scale(toCentre, Math.min(0.45, (margin * 1.4142) / length(toCentre)))), scale(normal, depth));
    });
    points.forEach((point, i) => {
      const next = (i + 1) % points.length;
      this.face(...frame, point, points[next], inner[next], inner[i]);
    });
    return this.face(...pane, ...inner);
  }

  slots() { return [...new Set(this.polygons.map(({ slot }) => slot))]; }
  triangleCount() { return this.polygons.reduce((sum, polygon) => sum + polygon.points.length - 2, 0); }

  // The file that MeshData reads. Neighbouring faces which meet in less than `crease` degrees are shaded as one surface;
  // polygons with `normals` keep them. `reach`: points that only widen its bounds.
  toFile({ crease = 0, uv = () => [0, 0], reach = [], tolerance = 0, shading = 12 } = {}) {
    const limit = Math.cos((crease * Math.PI) / 180);
    const faces = (tolerance > 0 ? sealed(this.polygons) : this.polygons).map((polygon) => ({ ...polygon, normal: normalOf(polygon.points) })).filter((face) => length(face.normal) > 0.5);
    const around = new Map();
    const placeOf = (point) => point.map((value) => Math.round(value * 2000)).join();
    if (crease > 0)
      for (const face of faces)
        for (const place of new Set(face.points.map(placeOf))) around.set(place, [...(around.get(place) ?? []), face]);

    const vertices = new Map();
    const parts = new Map();
    const bytes = [];
    const vertex = (face, i) => {
      const point = face.points[i];
      let normal = face.normals?.[i] ?? face.normal;
      if (crease > 0 && !face.normals) normal = normalize(around.get(placeOf(point)).filter((other) => dot(other.normal, face.normal) >= limit).map((other) => scale(other.normal, areaOf(other.points))).reduce(add));
      const colour = Array.isArray(face.colour[0]) ? face.colour[i] : face.colour;
      const data = Buffer.alloc(36);
      const steps = face.normals ? 1024 : 64;
      normal = normal.map((part) => Math.round(part * steps) / steps); // so that nearly level neighbours share corners
      [...point, ...normal, ...(face.uvs?.[i] ?? uv(point, normal))].forEach((value, k) => data.writeFloatLE(value + 0, k * 4));
      [...colour, colour[3] ?? 1].slice(0, 4).forEach((part, k) => data.writeUInt8(Math.round(Math.min(1, Math.max(0, part)) * 255), 32 + k));
      const key = data.toString('latin1');
      if (!vertices.has(key)) {
        vertices.set(key, bytes.length);
        bytes.push(data);
      }
      return vertices.get(key);
    };
    for (const face of faces) {
      if (!parts.has(face.slot)) parts.set(face.slot, []);
      const corners = face.points.map((_, i) => vertex(face, i));
      for (const triangle of tolerance > 0 ? trianglesOf(face.points, face.normal) : fanOf(corners.length)) parts.get(face.slot).push(...triangle.map((i) => corners[i]));
    }
    if (tolerance > 0) simplify(bytes, parts, tolerance, shading);
    for (const point of reach) {
      const data = Buffer.alloc(36);
      point.forEach((value, k) => data.writeFloatLE(value, k * 4));
      bytes.push(data);
    }
    const number = (value) => {
      const data = Buffer.alloc(4);
      data.writeUInt32LE(value);
      return data;
    };
    const text = (value) => [number(Buffer.byteLength(value)), Buffer.from(value)];
    return Buffer.concat([
      Buffer.from('ZMSH'), number(1), number(bytes.length), number(parts.size), ...bytes,
      ...[...parts].flatMap(([slot, indices]) => [...text(slot), number(indices.length), Buffer.from(new Uint32Array(indices).buffer)]),
    ]);
  }
}

const fanOf = (count) => Array.from({ length: count - 2 }, (_, i) => [0, i + 1, i + 2]);

// Corners that all but touch become one, and polygons get the corners of their neighbours that lie on their sides: cut
// surfaces hang together again, so that they can be simplified and show no gaps.
function sealed(polygons) {
  const near = 0.0002, cell = 0.04; // m
  const grid = new Map();
  const keyOf = (x, y, z) => `${x},${y},${z}`;
  const cellOf = (value) => Math.floor(value / cell);
  const around = function* (low, high) {
    for (let x = cellOf(low[0] - near); x <= cellOf(high[0] + near); x += 1)
      for (let y = cellOf(low[1] - near); y <= cellOf(high[1] + near); y += 1)
        for (let z = cellOf(low[2] - near); z <= cellOf(high[2] + near); z += 1) yield* grid.get(keyOf(x, y, z)) ?? [];
  };
  const joined = (point) => {
    for (const known of around(point, point)) if (length(sub(known, point)) < near) return known;
    const key = keyOf(...point.map(cellOf));
    if (!grid.has(key)) grid.set(key, []);
    grid.get(key).push(point);
    return point;
  };
  const welded = polygons.map((polygon) => ({ ...polygon, points: polygon.points.map(joined) }));
  return welded.map((polygon) => {
    const { points, normals, uvs, colour } = polygon;
    const colours = Array.isArray(colour[0]) ? colour : null;
    const result = { ...polygon, points: [], ...(normals && { normals: [] }), ...(uvs && { uvs: [] }), ...(colours && { colour: [] }) };
    points.forEach((from, i) => {
      const next = (i + 1) % points.length;
      const to = points[next];
      if (from === to) return;
      const way = sub(to, from), far = dot(way, way);
      const low = from.map((value, axis) => Math.min(value, to[axis])), high = from.map((value, axis) => Math.max(value, to[axis]));
      const between = [];
      for (const point of around(low, high)) {
        const t = dot(sub(point, from), way) / far;
        if (t > 0 && t < 1 && point !== from && point !== to && !points.includes(point) && length(sub(point, add(from, scale(way, t)))) < near) between.push([t, point]);
      }
      for (const [t, point] of [[0, from], ...between.sort((a, b) => a[0] - b[0])]) {
        result.points.push(point);
        if (normals) result.normals.push(normalize(mix(normals[i], normals[next], t)));
        if (uvs) result.uvs.push(mix(uvs[i], uvs[next], t));
        if (colours) result.colour.push(mix(colours[i], colours[next], t));
      }
    });
    return result;
  }).filter(({ points }) => points.length > 2);
}

// Of a convex polygon that may have corners on its sides: the best shaped triangle is cut off first, and none is flat.
function trianglesOf(points, normal) {
  const quality = (a, b, c) => {
    const [ab, bc, ca] = [sub(points[b], points[a]), sub(points[c], points[b]), sub(points[a], points[c])];
    return dot(cross(ab, bc), normal) / (dot(ab, ab) + dot(bc, bc) + dot(ca, ca) || 1);
  };
  const rest = points.map((_, i) => i);
  const triangles = [];
  while (rest.length > 3) {
    const at = (i) => rest[(i + rest.length) % rest.length];
    let best = 0, most = -Infinity;
    rest.forEach((_, i) => {
      const left = rest.filter((_, k) => k !== i);
      const isFlat = Math.max(...left.map((b, k) => quality(left.at(k - 1), b, left[(k + 1) % left.length]))) < 1e-5;
      const value = isFlat ? -1 : quality(at(i - 1), at(i), at(i + 1));
      if (value > most) [best, most] = [i, value];
    });
    triangles.push([at(best - 1), at(best), at(best + 1)]);
    rest.splice(best, 1);
  }
  return [...triangles, rest];
}

// Leaves out corners that the shape does without: none of it moves by more than `tolerance` metres, and its normals
// turn by about 1 / `shading`.
function simplify(bytes, parts, tolerance, shading) {
  const positions = new Float32Array(bytes.flatMap((data) => [0, 4, 8].map((at) => data.readFloatLE(at))));
  const looks = new Float32Array(bytes.flatMap((data) => [...[12, 16, 20, 24, 28].map((at) => data.readFloatLE(at)), ...[32, 33, 34, 35].map((at) => data[at] / 255)]));
  // How many metres a whole step of normal, place in the picture and colour counts as.
  const weights = [...[0, 1, 2].map(() => tolerance * shading), 0.5, 0.5, ...[0, 1, 2, 3].map(() => tolerance * 10)];
  for (const [slot, indices] of parts)
    parts.set(slot, [...MeshoptSimplifier.simplifyWithAttributes(new Uint32Array(indices), positions, 3, looks, 9, weights, null, 0, tolerance, ['ErrorAbsolute'])[0]]);
  const used = [...new Set([...parts.values()].flat())];
  const places = new Map(used.map((index, place) => [index, place]));
  for (const [slot, indices] of parts) parts.set(slot, indices.map((index) => places.get(index)));
  bytes.splice(0, bytes.length, ...used.map((index) => bytes[index]));
}

export function normalOf(points) {
  let sum = [0, 0, 0];
  for (let i = 2; i < points.length; i += 1) sum = add(sum, cross(sub(points[i - 1], points[0]), sub(points[i], points[0])));
  return length(sum) < 1e-9 ? [0, 0, 0] : normalize(sum);
}
function areaOf(points) {
  let sum = [0, 0, 0];
  for (let i = 2; i < points.length; i += 1) sum = add(sum, cross(sub(points[i - 1], points[0]), sub(points[i], points[0])));
  return length(sum) / 2;
}

// A ring of points, clockwise seen from above.
export function circle(radius, sides, y = 0, [x, z] = [0, 0], turn = 0) {
  return Array.from({ length: sides }, (_, i) => {
    const angle = ((i + turn) / sides) * Math.PI * 2;
    return [x + Math.sin(angle) * radius, y, z + Math.cos(angle) * radius];
  });
}
