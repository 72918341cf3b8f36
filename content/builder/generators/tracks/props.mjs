import { circle, Mesh, normalOf } from '../../lib/mesh.mjs';
import { add, clamp, colour, mix, scale, shade, yaw } from '../../lib/vector.mjs';
import { banner, poster, posterCount } from './posters.mjs';

// What stands about: each stands on its origin and looks towards +z, which is the road's side.

const darkSteel = colour('#3B3F5E');
const white = colour('#EEE5DC');
const red = colour('#F0384B');
const orange = colour('#FF6B2C');
const teal = colour('#1CC8B7');
const yellow = colour('#FFC93C');
const warm = colour('#FFE0A0');
const bold = [red, teal, orange, yellow, colour('#3F6FD9'), colour('#7A5BE0'), white];
const all = [1, 1, 1];

function lamp() {
  const mesh = new Mesh();
  mesh.loft('building', darkSteel, [circle(0.16, 5, -0.5), circle(0.12, 5, 0.9), circle(0.07, 5, 7)], { top: false });
  mesh.beam('building', darkSteel, [0, 6.9, 0], [0, 7.5, 2.4], 0.12);
  mesh.box('building', darkSteel, [-0.16, 7.44, 1.9], [0.16, 7.56, 3.1], { bottom: false });
  return mesh.face('light', warm, [-0.14, 7.43, 1.95], [0.14, 7.43, 1.95], [0.14, 7.43, 3.05], [-0.14, 7.43, 3.05]);
}

function palm(random) {
  const mesh = new Mesh();
  const height = random.between(6.5, 9.5);
  const lean = yaw([0, 0, random.between(0.3, 1.4)], random.between(0, 360));
  const trunk = (t, radius) => circle(radius, 6, -0.4 + height * t).map((point) => add(point, scale(lean, t * t)));
  mesh.loft('building', colour('#A9714B'), [trunk(0, 0.3), trunk(0.35, 0.2), trunk(0.7, 0.17), trunk(1, 0.16)], { top: false });
  const crown = add([0, height - 0.45, 0], lean);
  const greens = [colour('#2FA55F'), colour('#4DBB58'), colour('#23895A')];
  for (let i = 0; i < 9; i += 1) {
    const angle = i * 40 + random.between(-12, 12);
    const reach = random.between(2.6, 3.5);
    const at = (out, up, side) => add(crown, yaw([side, up, out], angle));
    const ribs = [at(0, 0.1, 0), at(reach * 0.45, 0.75, 0), at(reach, -0.5 - random.next() * 0.5, 0)];
    const green = random.pick(greens);
    mesh.faceBoth('building', green, ribs[0], at(reach * 0.45, 0.45, -0.55), ribs[2], ribs[1]);
    mesh.faceBoth('building', shade(green, 0.85), ribs[0], ribs[1], ribs[2], at(reach * 0.45, 0.45, 0.55));
  }
  return mesh;
}

// Heads of leaves, [centre, radius]: bright where the sky looks at them, deep below and between each other.
function leaves(random, look, heads) {
  const mesh = new Mesh();
  const [low, high] = [Math.min(...heads.map(([at, radius]) => at[1] - radius)), Math.max(...heads.map(([at, radius]) => at[1] + radius))];
  for (const [at, radius, sides = 6] of heads) {
    const ring = (out, up) => circle(radius * out, sides, radius * up, [0, 0], random.next()).map((point) => add(at, scale(point, random.between(0.9, 1.1))));
    mesh.loft('building', look, [ring(0.55, -0.72), ring(1, -0.1), ring(0.78, 0.55), ring(0.3, 0.88)], { bottom: true });
  }
  const sun = mix(look, [1, 0.95, 0.45], 0.22);
  return mesh.coloured((_, { points }) => {
    const height = (points.reduce((sum, [, y]) => sum + y, 0) / points.length - low) / (high - low);
    const light = clamp(0.25 + height * 0.55 + normalOf(points)[1] * 0.3, 0, 1);
    return mix(shade(look, 0.6), shade(sun, 1.1), light);
  });
}

function tree(random) {
  const mesh = new Mesh();
  const size = random.between(0.85, 1.35);
  const green = random.pick(['#3FA65B', '#5DBB4F', '#2E8F63', '#8CC04B', '#F08A3C', '#E9608A'].map(colour));
  const bark = colour('#7B4B3A');
  mesh.loft('building', bark, [circle(0.3 * size, 5, -0.5), circle(0.2 * size, 5, 0.4 * size), circle(0.15 * size, 5, 3 * size)], { top: false });
  const around = random.between(0, 360);
  const heads = [[[0, 3.9, 0], 1.65, 7], ...[0, 130, 235].map((turn) => [yaw([0, random.between(2.9, 3.6), random.between(1, 1.35)], around + turn), random.between(0.95, 1.3)])];
  for (const [at] of heads.slice(1)) mesh.beam('building', bark, [0, 1.9 * size, 0], scale(at, size * 0.85), 0.13 * size);
  return mesh.append(leaves(random, green, heads.map(([at, radius, sides]) => [scale(at, size), radius * size, sides])));
}

function pine(random) {
  const mesh = new Mesh();
  const size = random.between(0.8, 1.5);
  const green = random.pick(['#1F7A5C', '#2A8C57', '#256E6A'].map(colour));
  mesh.loft('building', colour('#6B4336'), [circle(0.22, 5, -0.6), circle(0.2, 5, 1.5)], { top: false });
  for (const [y, radius, height] of [[1.1, 1.9, 2.8], [2.7, 1.5, 2.6], [4.3, 1, 2.6]]) {
    const ring = circle(radius * size, 7, y * size, [0, 0], random.next());
    ring.forEach((point, i) => mesh.face('building', shade(green, 0.82 + y * 0.09 + random.between(-0.06, 0.06)), ring[(i + 1) % 7], [0, (y + height) * size, 0], point));
    mesh.face('building', shade(green, 0.55), ...[...ring].reverse());
  }
  return mesh;
}

function board(random) {
  const mesh = new Mesh();
  const place = poster(random.integer(0, posterCount - 1));
  for (const x of [-2.6, 2.6]) mesh.beam('building', darkSteel, [x, -1, 0], [x, 3.2, 0], 0.24);
  mesh.box('building', darkSteel, [-4.2, 3, -0.2], [4.2, 7.1, 0.12]);
  mesh.picture('poster', place, [4, 3.15, 0.16], [4, 6.95, 0.16], [-4, 6.95, 0.16], [-4, 3.15, 0.16]);
  for (const x of [-2.5, 0, 2.5]) mesh.box('light', warm, [x - 0.2, 7.2, 0.5], [x + 0.2, 7.3, 0.8]).beam('building', darkSteel, [x, 7.05, 0], [x, 7.3, 0.6], 0.07);
  return mesh;
}

// A low board outside of a bend, `way` 1 for a right one.
function bendBoard(random, way = 1) {
  const mesh = new Mesh();
  for (const x of [-1.7, 1.7]) mesh.beam('building', darkSteel, [x, -0.5, -0.1], [x, 1.9, -0.1], 0.14);
  const quad = [[2.3, 1.1, 0], [2.3, 2.25, 0], [-2.3, 2.25, 0], [-2.3, 1.1, 0]];
  const count = 4; // arrows
  mesh.picture('arrows', way > 0 ? [0, 0, count, 1] : [count, 0, 0, 1], ...quad);
  return mesh.face('building', darkSteel, ...quad.map(([x, y, z]) => [-x, y, z - 0.04]));
}

function bench() {
  const mesh = new Mesh(), wood = colour('#B8693F');
  for (const z of [-0.21, -0.05, 0.11]) mesh.box('building', wood, [-1, 0.42, z], [1, 0.47, z + 0.13]);
  for (const y of [0.6, 0.78]) mesh.box('building', shade(wood, 1.08), [-1, y, -0.28], [1, y + 0.13, -0.23]);
  for (const x of [-0.8, 0.8])
    mesh.box('building', darkSteel, [x - 0.03, -0.1, -0.19], [x + 0.03, 0.42, 0.21], { bottom: false, top: false }).box('building', darkSteel, [x - 0.03, 0.3, -0.31], [x + 0.03, 0.9, -0.27]);
  return mesh;
}

function flag(random) {
  const mesh = new Mesh().beam('building', white, [0, -0.5, 0], [0, 6.5, 0], 0.1);
  const look = random.pick(bold);
  return mesh.faceBoth('building', look, [0, 3.3, 0.05], [0, 6.4, 0.05], [0.5, 6.2, 0.5], [0.45, 3.2, 0.55]).faceBoth('building', shade(look, 0.85), [0.45, 3.2, 0.55], [0.5, 6.2, 0.5], [1.1, 6.4, 0.6], [1.05, 3.4, 0.5]);
}

function parasol(random) {
  const mesh = new Mesh().beam('building', white, [0, -0.3, 0], [0, 2.5, 0], 0.08);
  const looks = [random.pick(bold), white];
  const ring = circle(1.5, 8, 2.1);
  ring.forEach((point, i) => mesh.faceBoth('building', looks[i % 2], ring[(i + 1) % 8], [0, 2.75, 0], point));
  return mesh.box('building', white, [-0.5, 0.6, 0.5], [0.5, 0.68, 1.3]).box('building', white, [-0.05, -0.1, 0.85], [0.05, 0.6, 0.95], { bottom: false });
}

function container(random) {
  const mesh = new Mesh();
  const levels = random.integer(1, 3);
  for (let level = 0; level < levels; level += 1) {
    const look = random.pick(bold);
    const shift = random.between(-0.3, 0.3);
    mesh.box('building', look, [-3 + shift, level * 2.6 - (level ? 0 : 1), -1.2], [3 + shift, level * 2.6 + 2.55, 1.2], { bottom: false, topColour: shade(look, 0.85) });
    for (let x = -2.6; x < 2.8; x += 0.75) mesh.face('building', shade(look, 0.78), [x + 0.25 + shift, level * 2.6 + 0.15, 1.22], [x + 0.25 + shift, level * 2.6 + 2.4, 1.22], [x + shift, level * 2.6 + 2.4, 1.22], [x + shift, level * 2.6 + 0.15, 1.22]);
  }
  return mesh;
}

// Steps full of people.
function grandstand(random) {
  const mesh = new Mesh();
  const [length, rows] = [30, 7];
  for (let row = 0; row < rows; row += 1) {
    const [y, z] = [0.9 + row * 0.6, 3 - row * 0.95];
    mesh.box('building', row % 2 ? colour('#E8E2EE') : colour('#D2CCDD'), [-length / 2, -1, z - 0.95], [length / 2, y, z], { bottom: false });
    for (let x = -length / 2 + 0.6; x < length / 2; x += 0.8) {
      if (random.chance(0.25)) continue;
      const shirt = random.pick(bold);
      const u = x + random.between(-0.15, 0.15);
      const jump = random.chance(0.2) ? 0.25 : 0;
      mesh.face('building', shirt, [u + 0.22, y + jump, z - 0.4], [u + 0.2, y + 0.65 + jump, z - 0.4], [u - 0.2, y + 0.65 + jump, z - 0.4], [u - 0.22, y + jump, z - 0.4]);
      mesh.face('building', colour(random.pick(['#8A5A3C', '#F1C7A0', '#C68B5E'])), [u + 0.12, y + 0.68 + jump, z - 0.4], [u + 0.12, y + 0.95 + jump, z - 0.4], [u - 0.12, y + 0.95 + jump, z - 0.4], [u - 0.12, y + 0.68 + jump, z - 0.4]);
    }
  }
  mesh.box('building', teal, [-length / 2, -1, -4.6], [length / 2, 8.6, -4.3]);
  for (const x of [-length / 2 + 0.3, -5, 5, length / 2 - 0.3]) mesh.beam('building', white, [x, 0, -4.2], [x, 8.5, -4.2], 0.3);
  mesh.faceBoth('building', orange, [-length / 2, 8.3, -4.6], [-length / 2, 9.5, 3.5], [length / 2, 9.5, 3.5], [length / 2, 8.3, -4.6]);
  for (let i = 0; i < 3; i += 1) mesh.picture('poster', poster(i * 2), [length / 2 - i * 10 - 1, -0.35, 3.06], [length / 2 - i * 10 - 1, 0.85, 3.06], [length / 2 - i * 10 - 9, 0.85, 3.06], [length / 2 - i * 10 - 9, -0.35, 3.06]);
  return mesh;
}

// The start gate spans the road; it looks back at who comes.
function gate(random, width = 26) {
  const mesh = new Mesh();
  for (const x of [-width / 2, width / 2])
    for (const z of [-0.7, 0.7]) {
      mesh.beam('building', orange, [x - 0.5, -1, z], [x - 0.5, 8.6, z], 0.25).beam('building', orange, [x + 0.5, -1, z], [x + 0.5, 8.6, z], 0.25);
      for (let y = 0; y < 8; y += 2) mesh.beam('building', white, [x - 0.5, y, z], [x + 0.5, y + 2, z], 0.12);
    }
  mesh.box('building', darkSteel, [-width / 2 - 0.9, 6.2, -0.8], [width / 2 + 0.9, 8.7, 0.8]);
  for (const side of [1, -1]) mesh.picture('poster', banner, ...[[10, 6.35], [10, 8.55], [-10, 8.55], [-10, 6.35]].map(([x, y]) => [x * side, y, 0.84 * side]));
  for (let i = 0; i < 5; i += 1) {
    const x = -2.4 + i * 1.2;
    mesh.box('building', darkSteel, [x - 0.42, 5.1, 0.2], [x + 0.42, 6.2, 0.7]).face('light', colour('#35F08A'), [x + 0.28, 5.35, 0.72], [x + 0.28, 5.95, 0.72], [x - 0.28, 5.95, 0.72], [x - 0.28, 5.35, 0.72]);
  }
  return mesh;
}

function ferrisWheel() {
  const mesh = new Mesh();
  const [radius, hub, count] = [26, 31, 20];
  const at = (angle, distance, z) => [Math.sin(angle) * distance, hub + Math.cos(angle) * distance, z];
  for (let i = 0; i < count; i += 1) {
    const [angle, next] = [(i / count) * Math.PI * 2, ((i + 1) / count) * Math.PI * 2];
    for (const z of [-1.4, 1.4]) {
      mesh.beam('building', white, at(angle, radius, z), at(next, radius, z), 0.5);
      mesh.beam('building', colour('#E9608A'), at(angle, radius * 0.86, z), at(next, radius * 0.86, z), 0.3);
      if (i % 2 === 0) mesh.beam('building', white, at(angle, 1, z), at(angle, radius, z), 0.28);
    }
    mesh.beam('light', [teal, yellow, orange][i % 3], at(angle + 0.05, radius + 0.45, 0), at(next - 0.05, radius + 0.45, 0), 0.5);
    const cabin = at(angle, radius, 0);
    mesh.box('building', bold[i % 6], add(cabin, [-1.2, -2.6, -1.1]), add(cabin, [1.2, -1.4, 1.1])).box('window', all, add(cabin, [-1.1, -1.4, -1]), add(cabin, [1.1, -0.5, 1]), { bottom: false });
    mesh.box('building', white, add(cabin, [-1.3, -0.5, -1.2]), add(cabin, [1.3, -0.2, 1.2]));
  }
  for (const z of [-3.2, 3.2]) for (const x of [-13, 13]) mesh.beam('building', teal, [x, -4, z * 1.6], [0, hub, z * 0.7], 1);
  return mesh.append(new Mesh().turned('building', orange, [[3, 0], [3, 2.2], [-3, 2.2], [-3, 0]].reverse(), 10).placed(([x, y, z]) => [-z, hub + y, x]));
}

// One leaning pylon a side of the bridge; the cables come from `cables`.
function pylon(random, { width = 24, height = 42 } = {}) {
  const mesh = new Mesh();
  for (const side of [-1, 1]) {
    const leg = (t, size) => {
      const x = side * (width / 2 + 0.8) * (1 - t * 0.8);
      const y = -9 + (height + 9) * t;
      return [[x - size, y, -size * 1.3], [x - size, y, size * 1.3], [x + size, y, size * 1.3], [x + size, y, -size * 1.3]];
    };
    mesh.loft('building', white, [leg(0, 1.3), leg(0.55, 1), leg(1, 0.8)]);
    for (let i = 1; i <= 8; i += 1)
      for (const way of [-1, 1]) mesh.beam('building', i % 2 ? orange : white, [side * (width / 2) * (1 - 0.8 * (0.62 + i * 0.044)), -9 + (height + 9) * (0.62 + i * 0.044), 0], [side * (width / 2 + 0.3), 1 - i * 0.12, way * (6 + i * 6.6)], 0.16);
  }
  mesh.box('building', white, [-width / 2 + 3, 15.2, -0.9], [width / 2 - 3, 17, 0.9]).box('light', teal, [-width / 2 + 3.5, 14.9, -0.5], [width / 2 - 3.5, 15.2, 0.5]);
  return mesh.box('light', colour('#FF3B3B'), [-0.6, height + 0.2, -0.6], [0.6, height + 1.4, 0.6]).box('building', white, [-3.2, height - 2, -1], [3.2, height + 0.2, 1]);
}

function lighthouse() {
  const mesh = new Mesh();
  mesh.loft('building', colour('#7B6F8E'), [circle(17, 9, -6), circle(13, 9, 0.5, [0, 0], 0.3), circle(8, 9, 2.4, [0, 0], 0.1)], { topColour: colour('#6FB653') });
  const bands = 6;
  for (let i = 0; i < bands; i += 1) mesh.loft('building', i % 2 ? white : red, [circle(3.4 - i * 0.3, 10, 2 + i * 3.6), circle(3.1 - i * 0.3, 10, 5.6 + i * 3.6)], { top: false });
  mesh.loft('building', white, [circle(2.4, 10, 23.4), circle(2.4, 10, 24)], { bottom: true }).loft('light', warm, [circle(1.2, 8, 24), circle(1.2, 8, 26.2)]);
  return mesh.loft('building', red, [circle(1.7, 8, 26.2), circle(0.1, 8, 28)], { bottom: true });
}

function clockTower() {
  const mesh = new Mesh();
  const body = colour('#F7E3C6');
  const square = (half, y) => [[-half, y, -half], [-half, y, half], [half, y, half], [half, y, -half]];
  mesh.loft('building', colour('#C9543F'), [square(5, -4), square(5, 2), square(4, 3)]);
  mesh.loft('building', body, [square(3.3, 3), square(3, 26)]).loft('building', white, [square(3.7, 26), square(3.7, 27)], { bottom: true });
  mesh.loft('building', body, [square(3.2, 27), square(3.2, 33)]).loft('building', white, [square(3.9, 33), square(3.9, 33.8)], { bottom: true }).loft('building', teal, [square(3.5, 33.8), square(0.2, 43)]);
  for (let turn = 0; turn < 4; turn += 1) {
    const side = new Mesh();
    const face = circle(2.3, 12).map(([x, , z]) => [x, 30 + z, 3.28]);
    side.face('light', colour('#FFF0C8'), ...face.reverse());
    side.beam('building', darkSteel, [0, 30, 3.4], [-1.1, 31, 3.4], 0.22).beam('building', darkSteel, [0, 30, 3.4], [0.3, 31.8, 3.4], 0.16);
    for (let y = 6; y < 25; y += 5) side.face('window', all, [0.6, y, 3.4], [0.6, y + 2.8, 3.35], [-0.6, y + 2.8, 3.35], [-0.6, y, 3.4]);
    mesh.append(side.standing([0, 0, 0], turn * 90));
  }
  return mesh;
}

function fountain() {
  const mesh = new Mesh();
  mesh.loft('building', colour('#E8D5C4'), [circle(9, 14, -0.5), circle(9, 14, 0.9), circle(8.2, 14, 0.9), circle(8.2, 14, 0.3)], { top: false });
  mesh.face('water', all, ...circle(8.3, 14, 0.6)).loft('building', colour('#E8D5C4'), [circle(1, 8, 0), circle(0.7, 8, 2.6), circle(3, 8, 3.3), circle(3, 8, 3.6)]);
  for (let i = 0; i < 10; i += 1) {
    const at = (out, y) => yaw([0, y, out], i * 36);
    mesh.beam('light', colour('#BFEFF5'), at(0.4, 3.6), at(1.6, 5.6), 0.16).beam('light', colour('#DDF8FB'), at(1.6, 5.6), at(3.6, 3.4), 0.14).beam('light', colour('#BFEFF5'), at(3.6, 3.4), at(4.6, 0.6), 0.12);
  }
  return mesh;
}

function mast() {
  const mesh = new Mesh();
  const ring = (half, y) => [[-half, y, -half], [-half, y, half], [half, y, half], [half, y, -half]];
  for (let i = 0; i < 8; i += 1) {
    const [low, high] = [ring(6 - i * 0.7, i * 8 - 3), ring(5.3 - i * 0.7, i * 8 + 5)];
    const look = i % 2 ? white : red;
    low.forEach((point, k) => mesh.beam('building', look, point, high[k], 0.5).beam('building', look, point, high[(k + 1) % 4], 0.3).beam('building', look, high[k], high[(k + 1) % 4], 0.35));
  }
  return mesh.beam('building', white, [0, 60, 0], [0, 76, 0], 0.6).box('light', colour('#FF3B3B'), [-0.7, 76, -0.7], [0.7, 77.6, 0.7]).loft('building', white, [circle(4.2, 10, 44), circle(5.2, 10, 47), circle(4.4, 10, 49)], { bottom: true });
}

function crane(random) {
  const mesh = new Mesh();
  const look = random.pick([orange, colour('#3F6FD9'), yellow]);
  for (const x of [-6, 6]) for (const z of [-6, 6]) mesh.beam('building', look, [x, -4, z], [x * 0.8, 27, z * 0.7], 1.1);
  for (const x of [-1, 1]) mesh.beam('building', look, [x * 5.5, 10, -5.8], [x * 5.5, 10, 5.8], 0.8).beam('building', look, [x * 2, 28, -20], [x * 2, 28, 36], 1).beam('building', white, [x * 1, 42, 0], [x * 2, 28, 30], 0.3).beam('building', white, [x, 42, 0], [x * 2, 28, -18], 0.3).beam('building', look, [x * 4.8, 27, -4], [x, 42, 0], 0.8);
  return mesh.box('building', white, [-2.4, 24, 2], [2.4, 27.4, 7]).box('window', all, [-2, 24.6, 7], [2, 26.6, 7.3]).box('light', colour('#FF3B3B'), [-0.5, 42, -0.5], [0.5, 43, 0.5]);
}

function boat(random) {
  const mesh = new Mesh();
  const hull = random.pick(bold);
  const deck = [[-1.2, 1, -3.5], [-1.5, 1, 0], [-1, 1.1, 2.6], [0, 1.3, 4.4], [1, 1.1, 2.6], [1.5, 1, 0], [1.2, 1, -3.5]];
  mesh.loft('building', hull, [deck.map(([x, , z]) => [x * 0.6, -0.6, z * 0.85]), deck], { topColour: colour('#D9A066') });
  mesh.beam('building', white, [0, 1, 0.6], [0, 11, 0.6], 0.16).box('building', white, [-0.8, 1, -2.4], [0.8, 1.8, -0.2], { bottom: false });
  const sail = random.pick([white, colour('#FFE3B8'), hull]);
  return mesh.faceBoth('building', sail, [0, 2, 0.45], [0, 10.6, 0.45], [0.5, 2.1, -3.6]).faceBoth('building', shade(sail, 0.93), [0, 10, 0.8], [0, 1.8, 0.8], [0.4, 1.7, 4.1]);
}

// Blown up, over the whole road.
function balloonArch(random, width = 17) {
  const mesh = new Mesh();
  const look = random.pick([teal, orange, colour('#7A5BE0')]);
  const steps = 11;
  const rings = Array.from({ length: steps + 1 }, (_, i) => {
    const angle = (Math.PI * i) / steps;
    return circle(1, 7).map(([across, , z]) => [-Math.cos(angle) * (width / 2 + 1 + across), Math.sin(angle) * (7.4 + across) - 0.2, z]);
  });
  for (let i = 0; i < steps; i += 1)
    for (let k = 0; k < 7; k += 1) mesh.face('building', i % 2 ? look : white, rings[i][(k + 1) % 7], rings[i + 1][(k + 1) % 7], rings[i + 1][k], rings[i][k]);
  return mesh;
}

// Stands on the road itself and looks back at who comes.
export function barrier() {
  const mesh = new Mesh().box('building', darkSteel, [-0.6, -0.1, -0.35], [0.6, 0.12, 0.35], { bottom: false });
  for (let i = 0; i < 4; i += 1) mesh.box('building', i % 2 ? white : red, [-0.6 + i * 0.3, 0.12, -0.12], [-0.3 + i * 0.3, 0.95, 0.12], { bottom: false });
  return mesh.box('light', orange, [-0.1, 0.95, -0.08], [0.1, 1.12, 0.08], { bottom: false });
}

const redRocks = ['#C7643F', '#B5533A', '#D57A4A'].map(colour);

function cactus(random) {
  const mesh = new Mesh();
  const green = random.pick(['#3F9A5B', '#57A84E', '#2F8A66'].map(colour));
  const size = random.between(0.8, 1.5);
  const arm = (points, radius) => {
    for (let i = 0; i + 1 < points.length; i += 1) mesh.beam('building', i % 2 ? shade(green, 1.12) : green, points[i], points[i + 1], radius * 2);
  };
  mesh.loft('building', green, [circle(0.34 * size, 7, -0.4), circle(0.4 * size, 7, 2.4 * size), circle(0.3 * size, 7, 4.1 * size), circle(0.1 * size, 7, 4.4 * size)]);
  for (const side of random.pick([[-1], [1], [-1, 1]])) {
    const height = random.between(1.2, 2.2) * size;
    arm([[0, height, 0], [side * 1.05 * size, height + 0.1, 0], [side * 1.15 * size, height + random.between(1, 1.7) * size, 0]], 0.22 * size);
  }
  return random.chance(0.3) ? mesh.box('building', colour('#F0588A'), [-0.14, 4.35 * size, -0.14], [0.14, 4.35 * size + 0.25, 0.14]) : mesh;
}

// Layers of rock, each a little narrower or wider than the one below.
function layers(random, radius, height, count) {
  const mesh = new Mesh();
  const sides = 9;
  const outline = Array.from({ length: sides }, () => random.between(0.78, 1.2));
  const ring = (size, y) => circle(radius * size, sides, y).map(([x, h, z], i) => [x * outline[i], h, z * outline[i]]);
  let [y, size] = [-4, 1.3];
  for (let i = 0; i < count; i += 1) {
    const [top, next] = [(height * (i + 1)) / count, 1.12 - (0.32 * (i + 1)) / count - (i % 2 ? 0.07 : 0)];
    mesh.loft('building', i % 2 ? colour('#EBA468') : random.pick(redRocks), [ring(size, y), ring(next, top)], { topColour: colour('#E2935A') });
    [y, size] = [top, next - 0.04];
  }
  return mesh;
}
const rock = (random) => layers(random, random.between(0.9, 2.6), random.between(0.9, 2.6), 2);
const mesa = (random) => layers(random, random.between(22, 46), random.between(26, 62), 6);
const needle = (random) => layers(random, random.between(4, 7), random.between(18, 32), 7);

function scrub(random) {
  const mesh = new Mesh();
  const look = random.pick(['#9AA84F', '#B9A24B', '#7F9C58'].map(colour));
  for (let i = 0; i < 7; i += 1) {
    const tip = yaw([0, random.between(0.5, 1.1), random.between(0.4, 0.9)], i * 51 + random.between(-15, 15));
    const foot = yaw([0.22, 0, 0], i * 51);
    mesh.faceBoth('building', shade(look, random.between(0.85, 1.1)), scale(foot, -1), tip, foot);
  }
  return mesh;
}

// A gate of rock over the road.
function rockArch(random, width = 30) {
  const mesh = new Mesh();
  const steps = 12;
  const section = (t) => {
    const angle = Math.PI * t;
    const thick = 3.2 + 2.4 * Math.abs(Math.cos(angle)) + random.between(-0.5, 0.5);
    const at = (out, z) => [-Math.cos(angle) * (width / 2 + out), Math.sin(angle) * (11 + out) - 3, z];
    return [at(0, -thick * 0.8), at(0, thick * 0.8), at(thick, thick * 0.6), at(thick * 1.15, -thick * 0.5)];
  };
  const rings = Array.from({ length: steps + 1 }, (_, i) => section(i / steps));
  for (let i = 0; i < steps; i += 1)
    for (let k = 0; k < 4; k += 1) {
      const next = (k + 1) % 4;
      mesh.faceBoth('building', shade(redRocks[(i + k) % 3], k === 0 ? 0.8 : 1), rings[i][k], rings[i + 1][k], rings[i + 1][next], rings[i][next]);
    }
  return mesh;
}

// A wedge over one lane, driven up towards +z: what is seen, and what the wheels touch.
export function ramp({ width = 4.2, length = 13, height = 1.5 } = {}) {
  const [seen, touched] = [new Mesh(), new Mesh()];
  const half = width / 2;
  const rise = (t) => height * t * t;
  const steps = 6;
  const bottom = -0.2;
  // A fast car sinks into the slope a little: walls that reached up to it would stop the car from within.
  const lowered = (y) => Math.max(y - 0.4, bottom);
  for (let i = 0; i < steps; i += 1) {
    const [a, b] = [i / steps, (i + 1) / steps];
    const top = [[-half, rise(a), a * length], [-half, rise(b), b * length], [half, rise(b), b * length], [half, rise(a), a * length]];
    seen.face('building', i % 2 ? yellow : colour('#1B1D2B'), ...top);
    touched.face('ground', white, ...top);
    for (const side of [-1, 1]) {
      const wall = (from, to) => {
        const corners = [[side * half, bottom, a * length], [side * half, from, a * length], [side * half, to, b * length], [side * half, bottom, b * length]];
        return side < 0 ? corners.reverse() : corners;
      };
      seen.face('building', orange, ...wall(rise(a), rise(b)));
      if (lowered(rise(b)) > bottom) touched.face('ground', white, ...wall(lowered(rise(a)), lowered(rise(b))));
    }
  }
  const end = (y) => [[half, bottom, length], [half, y, length], [-half, y, length], [-half, bottom, length]];
  seen.face('building', orange, ...end(height));
  touched.face('ground', white, ...end(lowered(height)));
  return { seen, touched };
}

export const props = { lamp, palm, tree, pine, board, bendBoard, bench, flag, parasol, container, grandstand, gate, ferrisWheel, pylon, lighthouse, clockTower, fountain, mast, crane, boat, cactus, rock, mesa, needle, scrub, rockArch, balloonArch };
