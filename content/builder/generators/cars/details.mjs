import { Mesh } from '../../lib/mesh.mjs';
import { add, cross, normalize, scale, sub } from '../../lib/vector.mjs';
import { wellOf } from './body.mjs';
import { lineOf, smooth } from './surface.mjs';

// What is put on and into a body. The driver sits on the left.
const white = [1, 1, 1];

// A cushion: a box with soft edges, tilted about x by `pitch` degrees.
export function cushion(slot, colour, [x, y, z], [width, height, depth], { round = 0.03, pitch = 0, taper = 1 } = {}) {
  const angle = (pitch * Math.PI) / 180;
  const place = ([a, b, c]) => [x + a, y + b * Math.cos(angle) - c * Math.sin(angle), z + b * Math.sin(angle) + c * Math.cos(angle)];
  const ring = (at, inset, share) => {
    const [w, d] = [(width / 2) * share - inset, depth / 2 - inset];
    const soft = Math.min(round, w * 0.6, d * 0.6);
    return [[-w, -d + soft], [-w, d - soft], [-w + soft, d], [w - soft, d], [w, d - soft], [w, -d + soft], [w - soft, -d], [-w + soft, -d]].map(([a, c]) => place([a, at, c]));
  };
  const half = height / 2;
  const mesh = new Mesh().loft(slot, colour, [ring(-half, round * 0.7, 1), ring(-half + round, 0, 1), ring(half - round, 0, taper), ring(half, round * 0.7, taper)], { bottom: true });
  return smooth(mesh, 75);
}

// A round bar through points, with a radius at each or one for all.
export function tube(slot, colour, points, radii, sides = 6) {
  const rings = points.map((point, i) => {
    const way = normalize(sub(points[Math.min(i + 1, points.length - 1)], points[Math.max(i - 1, 0)]));
    const side = normalize(cross(Math.abs(way[1]) > 0.95 ? [0, 0, 1] : [0, 1, 0], way));
    const up = cross(way, side);
    const radius = Array.isArray(radii) ? radii[i] : radii;
    return Array.from({ length: sides }, (_, k) => {
      const angle = (-k / sides) * Math.PI * 2;
      return add(point, add(scale(side, Math.cos(angle) * radius), scale(up, Math.sin(angle) * radius)));
    });
  });
  return smooth(new Mesh().loft(slot, colour, rings, { bottom: true }), 75);
}
// The front of a turned profile is on the left of its way; `at` is its middle, and it faces along `axis`.
function turnedAt(slot, colour, profile, sides, at, axis = 'x') {
  const place = axis === 'x' ? (point) => add(point, at) : ([x, y, z]) => add([-z, y, x], at); // x becomes z
  return smooth(new Mesh().turned(slot, colour, profile, sides).placed(place), 60);
}

export function interiorOf(car) {
  const { seat } = car;
  const { z, y = 0.5, x = 0.36, tilt = 18, colour = [0.2, 0.21, 0.27], accent = [0.85, 0.25, 0.16] } = seat;
  const mesh = new Mesh();
  const belt = seat.belt ?? 0.84;
  const { rear, front, width } = wellOf(car);
  const dark = [0.13, 0.135, 0.17];
  // The tub: floor, doors, and a shelf behind the seats.
  const shelf = z - 0.42;
  const [a, b] = [[width, 0.28, shelf], [width, 0.28, front]];
  const up = ([px, , pz]) => [px, belt, pz];
  mesh.face('interior', dark, [-width, 0.28, shelf], [-width, 0.28, front], b, a);
  for (const side of [1, -1]) {
    const door = [a, b, up(b), up(a)].map(([px, py, pz]) => [px * side, py, pz]);
    mesh.face('interior', [0.17, 0.175, 0.22], ...(side > 0 ? door.reverse() : door).reverse());
  }
  mesh.face('interior', dark, [-width, 0.28, front], [-width, belt, front], [width, belt, front], [width, 0.28, front]);
  mesh.face('interior', dark, [width, 0.28, shelf], [width, belt, shelf], [-width, belt, shelf], [-width, 0.28, shelf]);
  mesh.face('interior', [0.16, 0.165, 0.2], [-width, belt - 0.01, rear], [-width, belt - 0.01, shelf], [width, belt - 0.01, shelf], [width, belt - 0.01, rear]);
  // Dashboard, its hood, and the tunnel between the seats.
  const dash = z + (seat.reach ?? 0.78);
  mesh.append(cushion('interior', [0.14, 0.145, 0.18], [0, belt - 0.07, (dash + front) / 2], [width * 2 - 0.02, 0.18, Math.max(0.2, front - dash)], { round: 0.05 }));
  mesh.append(cushion('interior', dark, [-x, belt + 0.02, dash + 0.05], [0.3, 0.06, 0.14], { round: 0.025 }));
  mesh.append(cushion('interior', dark, [0, 0.42, z + 0.25], [0.2, 0.26, 1.0], { round: 0.04 }));
  for (const side of [-x, x]) {
    mesh.append(cushion('interior', colour, [side, y - 0.08, z + 0.14], [0.46, 0.16, 0.5], { round: 0.05, pitch: -8 }));
    mesh.append(cushion('interior', colour, [side, y + 0.22, z - 0.15], [0.46, 0.62, 0.13], { round: 0.05, pitch: -tilt, taper: 0.8 }));
    mesh.append(cushion('interior', accent, [side, y + 0.24, z - 0.1], [0.1, 0.5, 0.08], { round: 0.02, pitch: -tilt }));
    mesh.append(cushion('interior', colour, [side, y + 0.56, z - 0.27], [0.25, 0.17, 0.1], { round: 0.04, pitch: -tilt }));
  }
  // Steering wheel
  const hub = [-x, belt - 0.02, dash - 0.1];
  const tilted = (angle, radius) => add(hub, [Math.cos(angle) * radius, Math.sin(angle) * radius * 0.93, Math.sin(angle) * radius * 0.37]);
  const rim = Array.from({ length: 13 }, (_, i) => tilted((i / 12) * Math.PI * 2, 0.175));
  mesh.append(tube('interior', [0.1, 0.1, 0.13], rim, 0.017, 5));
  for (const angle of [0, Math.PI, Math.PI * 1.5]) mesh.append(tube('interior', [0.35, 0.36, 0.4], [hub, tilted(angle, 0.17)], 0.015, 4));
  mesh.append(tube('interior', [0.12, 0.12, 0.15], [hub, add(hub, [0, 0.04, 0.16])], 0.035, 6));
  return mesh;
}

// A racing driver with both hands on the wheel.
export function driverOf({ seat }, level = 0) {
  const { z, y = 0.5, x = 0.36, suit = [0.16, 0.3, 0.75], helmet = [0.96, 0.95, 0.92], accent = [0.95, 0.36, 0.14], belt = 0.84, reach = 0.78 } = seat;
  const mesh = new Mesh();
  const at = (dx, dy, dz) => [-x + dx, y + dy, z + dz];
  const sides = [12, 8, 6][level];
  const head = at(0, 0.56 + (seat.head ?? 0), -0.08);
  // Helmet: a ball with a visor and a stripe.
  const points = (radius, from, to, count) => Array.from({ length: count + 1 }, (_, i) => {
    const angle = ((from + ((to - from) * i) / count) * Math.PI) / 180;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius];
  });
  const ball = new Mesh().turned('driver', helmet, points(0.135, -90, 90, level ? 4 : 8).map(([a, r]) => [a * 0.92, r]).reverse().reverse(), sides);
  const shaped = ball.placed(([a, b, c]) => [a, b * 1.03 - (b < -0.07 ? (b + 0.07) * 0.4 : 0), c * 1.12]).coloured((colour, { points: face }) => {
    const middle = scale(face.reduce(add), 1 / face.length);
    if (middle[2] > 0.045 && middle[1] > -0.035 && middle[1] < 0.07) return [0.06, 0.07, 0.12];
    return Math.abs(middle[0]) < 0.03 ? accent : helmet;
  });
  mesh.append(smooth(shaped.moved(head), 80));
  mesh.append(cushion('driver', suit, at(0, 0.2, -0.04), [0.4, 0.52, 0.22], { round: 0.07, pitch: -14, taper: 0.9 }));
  if (level < 2) {
    const hands = [[-0.165, belt + 0.02 - y, reach - 0.11], [0.165, belt + 0.02 - y, reach - 0.11]];
    hands.forEach((hand, i) => {
      const out = i ? 1 : -1;
      mesh.append(tube('driver', suit, [at(out * 0.19, 0.38, -0.08), at(out * 0.25, 0.19, 0.2), at(...hand)], [0.062, 0.052, 0.036], 6));
      mesh.append(cushion('driver', accent, at(...hand), [0.06, 0.09, 0.08], { round: 0.02 }));
    });
  }
  return mesh;
}

// Mirrors, exhausts, plate and badge, from the car's `fittings`.
export function fittingsOf({ fittings, wheels, cabin, body, halfLength }, near = true) {
  const half = new Mesh(), whole = new Mesh();
  const { mirror, exhausts = [], plate, wipers = true } = fittings;
  if (mirror) {
    const [x, y, z] = mirror;
    half.append(cushion('paint', white, [x + 0.11, y + 0.02, z], [0.19, 0.115, 0.12], { round: 0.035, taper: 0.94 }));
    if (near) {
      half.append(cushion('chrome', white, [x + 0.112, y + 0.02, z - 0.056], [0.155, 0.085, 0.014], { round: 0.006 }));
      half.append(tube('dark', [1, 1, 1], [[x - 0.1, y - 0.07, z + 0.03], [x + 0.05, y - 0.02, z + 0.01]], 0.016, 5));
    }
  }
  for (const [x, y, radius, z = -halfLength + 0.08, wide = 1] of exhausts) {
    const sides = near ? 14 : 7;
    const pipe = turnedAt('chrome', [0.6, 0.6, 0.62], [[-0.14, radius * 0.94], [0, radius], [0.004, radius * 0.95], [0, radius * 0.88]], sides, [0, 0, 0], 'z');
    pipe.append(turnedAt('dark', [0.5, 0.5, 0.5], [[0, radius * 0.88], [-0.1, radius * 0.82]], sides, [0, 0, 0], 'z')); // sooty inside
    const hole = new Mesh().face('dark', [0.15, 0.15, 0.15], ...Array.from({ length: 10 }, (_, i) => [Math.cos((i / 10) * Math.PI * 2) * radius * 0.85, Math.sin((i / 10) * Math.PI * 2) * radius * 0.85, 0.08]));
    const back = ([a, b, c]) => [x - a * wide, y + b, z - c]; // faces to the rear
    half.append(pipe.placed(back));
    const end = hole.placed(([a, b, c]) => [x + a * wide, y + b, z + c]);
    end.polygons = end.polygons.map((polygon) => ({ ...polygon, points: [...polygon.points].reverse() }));
    half.append(end);
  }
  if (plate) {
    const [y, z, lean = 0] = plate;
    whole.polygons.push({
      slot: 'plate', colour: white, points: [[-0.26, y - 0.057, z - lean], [-0.26, y + 0.057, z + lean], [0.26, y + 0.057, z + lean], [0.26, y - 0.057, z - lean]],
      uvs: [[0, 1], [0, 0], [1, 0], [1, 1]],
    });
  }
  if (near && wipers) {
    const line = cabin.lines[0];
    const base = line.front - 0.06;
    for (const x of [-0.42, 0.12]) whole.append(tube('dark', [0.7, 0.7, 0.7], [[x, fittings.cowl, base - 0.03 - Math.abs(x) * 0.18], [x + 0.48, fittings.cowl + 0.035, base - 0.06 - Math.abs(x + 0.48) * 0.16]], 0.009, 4));
  }
  if (fittings.splitter) {
    // A blade under the nose that follows its outline: [height, m ahead of it, thickness]
    const [y, out, thick = 0.018] = fittings.splitter;
    const least = wheels.front + wheels.radius + 0.07;
    const edge = Array.from({ length: 81 }, (_, i) => lineOf(body[0])(0.5 + i / 160)).filter(([, , z], i, all) => z > least && (i % 3 === 0 || i === all.length - 1));
    const outer = edge.map(([x, , z], i) => [i === edge.length - 1 ? 0 : x + out * 0.35, z + out]);
    const ring = (at) => [...outer.map(([x, z]) => [-x, at, z]), ...[...outer].reverse().slice(1).map(([x, z]) => [x, at, z])];
    whole.loft('dark', white, [ring(y), ring(y + thick)], { bottom: true });
  }
  for (const piece of fittings.blocks ?? []) {
    const part = cushion(piece.slot ?? 'dark', piece.colour ?? white, piece.at, piece.size, { round: piece.round ?? 0.012, pitch: piece.pitch ?? 0, taper: piece.taper ?? 1 });
    (piece.middle ? whole : half).append(part);
  }
  return { half, whole };
}
