import { Mesh } from '../../lib/mesh.mjs';
import { add, mix, mixNumber, normalize, scale, smoothstep, sub } from '../../lib/vector.mjs';
import { cap, curve, cut, disc, finderOf, finished, lineOf, recess, rimOf, rounded, skin, smooth, stroke, views } from './surface.mjs';

const white = [1, 1, 1];
const grey = (value) => [value, value, value * 1.06];

// Outlines grow by moving every side outwards.
function grown(shape, by) {
  const area = shape.reduce((sum, [x, y], i) => sum + x * shape[(i + 1) % shape.length][1] - shape[(i + 1) % shape.length][0] * y, 0);
  const out = by * Math.sign(area);
  return shape.map((point, i) => {
    const [before, after] = [shape.at(i - 1), shape[(i + 1) % shape.length]];
    const normal = (a, b) => { const far = Math.hypot(b[0] - a[0], b[1] - a[1]) || 1; return [(b[1] - a[1]) / far, (a[0] - b[0]) / far]; };
    const [one, two] = [normal(before, point), normal(point, after)];
    const share = 1 + one[0] * two[0] + one[1] * two[1];
    return [0, 1].map((axis) => point[axis] + (out * (one[axis] + two[axis])) / Math.max(share, 0.4));
  });
}

// The opening under the cabin.
export function wellOf({ cabin: { lines: [foot] } }) {
  return { width: foot.well ?? 0.6, front: foot.front - (foot.frontBow ?? 0.1) - 0.03, rear: foot.rear + 0.12 };
}

// The whole car but wheels. Polygons carry the slot of their material; `detail` 1 near, 0.5 and 0.25 further away.
// A car that is never seen closely has `finest` below 1, and its seams from there on.
export function bodyOf(car, detail = 1) {
  const half = new Mesh();
  const near = detail >= (car.finest ?? 1);
  const { wheels, body, top, cabin } = car;
  const columns = Math.round((car.columns ?? 34) * mixNumber(0.45, 1, detail));
  const centres = [[wheels.front, wheels.radius, wheels.arch ?? 0.055], [wheels.rear, wheels.rearRadius ?? wheels.radius, wheels.rearArch ?? wheels.arch ?? 0.055]];

  // Wings bulge around the wheels.
  const flared = ([x, y, z]) => {
    let out = 0;
    centres.forEach(([centre, radius], i) => {
      const far = Math.hypot(z - centre, (y - radius) * 1.05);
      out += (car.flare?.[i] ?? 0.02) * (1 - smoothstep(radius + 0.04, radius + 0.42, far));
    });
    return [x > 0.5 ? x + out * smoothstep(0.5, 0.8, x) : x, y, z];
  };
  const shell = skin(half, 'paint', body, columns, { change: flared, detail });
  const [crown, ridge] = [curve(top.crown), curve(top.ridge ?? 0)];
  cap(half, 'paint', shell.edge, shell.group, Math.max(2, Math.round(6 * detail)), ([x, , z], inwards) => {
    const fold = top.fold ? smoothstep(top.fold[0] + top.fold[1], top.fold[0], Math.abs(x)) : 0;
    return crown(z) * inwards + ridge(z) * fold * Math.min(1, inwards * 2);
  });

  const before = half.polygons.length;
  const tower = skin(half, 'paint', cabin.lines, Math.round((car.cabinColumns ?? 26) * mixNumber(0.45, 1, detail)), { detail });
  const roof = curve(cabin.crown);
  cap(half, 'paint', tower.edge, tower.group, Math.max(2, Math.round(5 * detail)), ([, , z], inwards) => roof(z) * inwards);
  half.polygons.slice(before).forEach((polygon) => { polygon.isCabin = true; });
  smooth(half, car.crease ?? 60);

  const isCabin = ({ isCabin: is }) => Boolean(is);
  const isBody = ({ isCabin: is }) => !is;
  // What looks backwards in the front half is no part of the tail.
  const faces = (axis, way) => ({ normals, points }) => normals.reduce((sum, normal) => sum + normal[axis], 0) * way > 0.05 * normals.length && (axis !== 2 || points[0][2] * way > -0.2);
  const all = (...tests) => (polygon) => tests.every((test) => test(polygon));

  // One looks down into the cabin: dark under the glass, with a hole for seats and driver.
  const foot = cabin.lines[0];
  const [deck, tent] = [false, true].map((is) => finderOf({ polygons: half.polygons.filter((polygon) => isCabin(polygon) === is) }));
  const middle = (foot.front + foot.rear) / 2;
  const outline = Array.from({ length: 31 }, (_, i) => {
    const [x, , z] = lineOf(foot)(i / 30);
    for (let inwards = 0.01; inwards < 0.5; inwards += 0.01) {
      const at = [x * (1 - inwards), mixNumber(z, middle, inwards)];
      if (tent('top', at)[1] > deck('top', at)[1] + 0.006) return at;
    }
    return [x * 0.9, mixNumber(z, middle, 0.1)];
  });
  const under = all(isBody, faces(1, 1));
  half.polygons.push(...cut(half, 'top', [[-0.1, outline[0][1]], ...outline.slice(1, -1), [-0.1, outline.at(-1)[1]]], under).map((polygon) => ({ ...polygon, slot: 'interior', colour: grey(0.1) })));
  const well = wellOf(car);
  cut(half, 'top', [[-0.1, well.rear], [well.width, well.rear], [well.width, well.front], [-0.1, well.front]], all(under, ({ slot }) => slot === 'interior'));

  addArches(half, car, centres, detail, isBody);
  addGlass(half, car, all, isCabin, faces, near);
  for (const piece of car.cuts ?? []) addCut(half, piece, detail, all, isCabin, faces);
  if (near) for (const seam of car.seams ?? []) {
    // In the shade of the paint: black ones this thin would break up into dots.
    const parts = stroke(seam.points, seam.width ?? 0.012);
    const where = all(({ slot }) => slot === 'paint', seam.view === 'top' ? faces(1, 1) : seam.view === 'front' ? faces(2, seam.rear ? -1 : 1) : faces(0, 1));
    for (const part of parts) half.polygons.push(...cut(half, seam.view ?? 'side', part, where).map((polygon) => ({ ...polygon, colour: grey(0.4) })));
  }
  return half;
}

function addArches(half, car, centres, detail, isBody) {
  const { wheels } = car;
  const wall = (wheels.track - (wheels.width ?? 0.25)) / 2 - 0.07;
  for (const [centre, radius, gap] of centres) {
    const shape = disc([centre, radius], radius + gap, detail === 1 ? 40 : detail > 0.3 ? 24 : 14);
    const gone = cut(half, 'side', shape, (polygon) => isBody(polygon) && polygon.points.every(([x]) => x > 0.45));
    const rim = rimOf(gone, 'side', shape);
    // A folded edge, then the dark well.
    for (const [from, to] of rim) {
      const inwards = (point, x, out = 0) => {
        const way = normalize([0, point[1] - radius, point[2] - centre]);
        return add([x, point[1], point[2]], scale(way, out));
      };
      const [a, b] = [from, to].map((point) => inwards(point, point[0] - 0.03, 0.002));
      half.polygons.push(finished({ slot: 'paint', colour: grey(0.55), points: [from, to, b, a] }));
      half.polygons.push(finished({ slot: 'dark', colour: grey(0.35), points: [a, b, inwards(to, wall, 0.01), inwards(from, wall, 0.01)] }));
    }
    const inner = disc([centre, radius], radius + gap + 0.01, 14).map(([z, y]) => [wall, Math.max(y, 0.2), z]);
    half.polygons.push(finished({ slot: 'dark', colour: grey(0.22), points: [...inner].reverse() }));
  }
  const floor = car.floor ?? 0.19;
  const [front, rear] = [car.body[0].front - 0.08, car.body[0].rear + 0.08];
  const width = Math.min(wall, 0.66);
  half.face('dark', grey(0.25), [0, floor, rear], [width, floor, rear + 0.05], [width, floor, front - 0.15], [0, floor, front]);
  const [z0, z1] = [wheels.rear + centres[1][1] + 0.04, wheels.front - centres[0][1] - 0.04];
  half.face('dark', grey(0.25), [width, floor, z0], [0.86, floor, z0], [0.86, floor, z1], [width, floor, z1]);
}

function addGlass(half, car, all, isCabin, faces, near) {
  const { side, front, rear, pillar } = car.glass;
  const pane = (view, shape, way, frame = 0.02) => {
    const outline = rounded(shape, 0.05, near ? 3 : 1);
    const on = (wanted) => all(isCabin, ({ slot }) => slot === wanted, way);
    half.polygons.push(...cut(half, view, grown(outline, frame), on('paint')).map((polygon) => ({ ...polygon, slot: 'dark' })));
    half.polygons.push(...cut(half, view, outline, on('dark')).map((polygon) => ({ ...polygon, slot: 'glass' })));
  };
  // Screens lie so flat that they are cut at a slant; their outline is given as seen from the front.
  const find = finderOf({ polygons: half.polygons.filter((polygon) => polygon.isCabin) });
  const slanted = (shape, view, way) => {
    const place = ([x, y]) => views[view](find('front', [Math.max(0.002, x), y], way))[1];
    const right = shape.slice(0, -1).flatMap((from, i) => {
      const to = shape[i + 1];
      const heights = [0, 0.5, 1].map((t) => place(mix(from, to, t)));
      return [0, 0.25, 0.5, 0.75].map((t) => [mixNumber(from[0], to[0], t), heights[0] * (2 * t - 1) * (t - 1) + heights[1] * 4 * t * (1 - t) + heights[2] * t * (2 * t - 1)]);
    });
    right.push([0, place(shape.at(-1))]);
    return [...right, ...right.filter(([x]) => x > 0.001).map(([x, y]) => [-x, y]).reverse()];
  };
  for (const shape of Array.isArray(side[0][0]) ? side : [side]) pane('side', shape, faces(0, 1), 0.016);
  if (near) for (const line of pillar ?? [])
    for (const part of stroke(line, 0.05)) half.polygons.push(...cut(half, 'side', part, all(isCabin, ({ slot }) => slot === 'glass', faces(0, 1))).map((polygon) => ({ ...polygon, slot: 'dark' })));
  pane('screen', slanted(front, 'screen', 1), faces(2, 1), 0.03);
  if (rear) pane('hatch', slanted(rear, 'hatch', -1), faces(2, -1), 0.03);

  // The pillars between windscreen and doors run where the cabin turns its corner.
  const corner = (line) => {
    const at = lineOf(line);
    for (let turn = 0.55; turn < 0.97; turn += 0.005) {
      const [from, to] = [at(turn), at(turn + 0.005)];
      if (from[0] - to[0] > to[2] - from[2]) return [from[2], from[1]];
    }
    return [at(0.8)[2], at(0.8)[1]];
  };
  for (const part of stroke(car.cabin.lines.map(corner), car.pillarWidth ?? 0.05))
    half.polygons.push(...cut(half, 'side', part, all(isCabin, ({ slot }) => slot !== 'paint', ({ points }) => points[0][2] > -0.3)).map((polygon) => ({ ...polygon, slot: 'dark', colour: white })));

  // What one sees of the cabin's inside.
  if (near) half.polygons.push(...half.polygons.filter((polygon) => polygon.isCabin && polygon.slot !== 'glass').map((polygon) => ({
    slot: 'interior', colour: grey(0.5), points: polygon.points.map((point, i) => sub(point, scale(polygon.normals[i], 0.02))).reverse(),
    normals: polygon.normals.map((normal) => scale(normal, -1)).reverse(),
  })));
}

// Shapes set into the body: lamps, grille, intakes.
//   view, rear     as it is seen: "front" (from behind with rear), "side", "top"
//   points, round  its outline; inset: m, or [x, y, z]
//   slot, colour   what is at its bottom; wall: the colour around it
//   inlays         on the bottom: {disc: [x, y, radius]} or {line: [[x, y], ...], width}, each with slot and colour
//   cover          slot of a pane over it
function addCut(half, piece, detail, all, isCabin, faces) {
  const { view = 'front', rear = false, round = 0.03, inset = 0, slot = 'dark', colour = 0.5, wall = 0.45, cover, inlays = [], least = 0 } = piece;
  if (detail < least) return;
  const axis = view === 'front' ? 2 : view === 'side' ? 0 : 1;
  const way = rear ? -1 : 1;
  const shape = rounded(piece.points, round, detail === 1 ? 4 : 1);
  const where = all((polygon) => polygon.slot === (piece.on ?? 'paint'), piece.cabin ? isCabin : () => true, faces(axis, way));
  const depth = Array.isArray(inset) ? inset : [0, 1, 2].map((i) => (i === axis ? -way * inset : 0));
  const isFlat = !inset || detail < 0.3;
  const inside = isFlat ? cut(half, view, shape, where) : recess(half, view, shape, depth, { wall: ['dark', tint(wall)], where });
  if (isFlat) half.polygons.push(...inside);
  const bottom = new Mesh();
  bottom.polygons = half.polygons.splice(half.polygons.length - inside.length).map((polygon) => ({ ...polygon, slot, colour: tint(colour) }));
  for (const inlay of detail < 0.3 ? inlays.filter(({ far }) => far) : inlays) {
    const shapes = inlay.disc ? [disc(inlay.disc, inlay.disc[2], detail === 1 ? 16 : 8)] : inlay.line ? stroke(inlay.line, inlay.width ?? 0.012) : [rounded(inlay.points, inlay.round ?? 0.01, 2)];
    for (const part of shapes) bottom.polygons.push(...cut(bottom, view, part).map((polygon) => ({ ...polygon, slot: inlay.slot, colour: tint(inlay.colour ?? 1) })));
  }
  half.polygons.push(...bottom.polygons);
  if (cover && detail === 1 && !isFlat) half.polygons.push(...inside.map((polygon) => ({ ...polygon, slot: cover, colour: white })));
}
const tint = (value) => (typeof value === 'number' ? grey(value) : value);
