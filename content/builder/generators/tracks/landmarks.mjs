import { circle, Mesh } from '../../lib/mesh.mjs';
import { add, colour, shade, yaw } from '../../lib/vector.mjs';
import { poster, posterCount } from './posters.mjs';

// What gives single tracks their face, as the props do: on its origin, looking towards +z. What spans the road stands in
// the middle of it, `width` metres between its feet.

const white = colour('#EEE5DC'), steel = colour('#3B3F5E'), concrete = colour('#BDB3B8');
const red = colour('#F0384B'), orange = colour('#FF6B2C'), teal = colour('#1CC8B7'), yellow = colour('#FFC93C'), blue = colour('#3F6FD9');
const warm = colour('#FFE0A0'), beacon = colour('#FF3B3B'), rust = colour('#B5533A');
const glass = [1, 1, 1];
const square = (half, y, turn = 0) => circle(half * Math.SQRT2, 4, y, [0, 0], 0.5 + turn);

// ---- Downtown ----

// The tallest tower of the city: it turns as it rises, with a line of light up each edge.
function skyNeedle() {
  const mesh = new Mesh();
  const levels = 9;
  const ring = (i, out = 0) => square(15 - i * 1.15 + out, i * 16, i * 0.09);
  mesh.loft('building', steel, [square(19, -4), square(19, 5)]).loft('light', warm, [square(19.1, 3.6), square(19.1, 4.2)], { top: false });
  for (let i = 0; i < levels; i += 1) {
    const [low, high] = [ring(i), ring(i + 1)];
    mesh.loft('window', glass, [low, high], { top: i === levels - 1 });
    mesh.loft('building', i % 2 ? teal : white, [ring(i, 0.5).map(([x, y, z]) => [x, y - 0.7, z]), ring(i, 0.5).map(([x, y, z]) => [x, y + 0.7, z])], { bottom: true });
    low.forEach((point, k) => mesh.beam('light', yellow, point, high[k], 0.9));
  }
  mesh.loft('building', white, [square(4.5, levels * 16), square(1.4, levels * 16 + 14)]);
  return mesh.beam('building', white, [0, levels * 16 + 10, 0], [0, levels * 16 + 42, 0], 0.8).box('light', beacon, [-1, levels * 16 + 42, -1], [1, levels * 16 + 44, 1]);
}

// A railway over the road, with a train on it.
function elevatedRailway(random, { width = 26, length = 110 } = {}) {
  const mesh = new Mesh();
  const end = length / 2;
  for (let x = -width / 2; x >= -end; x -= 21) for (const side of [1, -1]) mesh.box('building', concrete, [x * side - 0.9, -4, -1.2], [x * side + 0.9, 8, 1.2], { top: false, bottom: false });
  mesh.box('building', shade(teal, 0.8), [-end, 8, -2.6], [end, 9.3, 2.6], { topColour: steel });
  for (const z of [-2.7, 2.7]) mesh.box('light', orange, [-end, 8.1, z - 0.06], [end, 8.35, z + 0.06], { bottom: false, top: false });
  const look = random.pick([yellow, red, white]);
  for (let car = 0; car < 4; car += 1) {
    const x = -34 + car * 17.5;
    mesh.box('building', look, [x, 9.7, -1.6], [x + 16.8, 13, 1.6], { topColour: white });
    for (const z of [-1.66, 1.66]) mesh.box('light', warm, [x + 0.8, 11.2, z - 0.02], [x + 16, 12.3, z + 0.02], { top: false, bottom: false });
  }
  return mesh;
}

// A glazed passage from house to house, high over the road.
function skyBridge(random, { width = 34, up = 13 } = {}) {
  const mesh = new Mesh();
  const half = width / 2;
  const look = random.pick([orange, teal, white]);
  mesh.box('building', look, [-half, up, -2.2], [half, up + 0.8, 2.2]).box('window', glass, [-half, up + 0.8, -2], [half, up + 3.8, 2], { top: false, bottom: false }).box('building', look, [-half, up + 3.8, -2.3], [half, up + 4.4, 2.3]);
  for (let x = -half; x <= half; x += 4.25) mesh.box('building', white, [x - 0.15, up + 0.8, -2.12], [x + 0.15, up + 3.8, 2.12], { top: false, bottom: false });
  return mesh.box('light', warm, [-half, up - 0.12, -0.4], [half, up, 0.4], { top: false });
}

// A screen on a mast, as high as a house.
function bigScreen(random, { up = 9 } = {}) {
  const mesh = new Mesh().box('building', steel, [-0.8, -3, -1.3], [0.8, up, -0.2], { bottom: false }).box('building', steel, [-8.4, up - 0.4, -1], [8.4, up + 8.4, 0]);
  mesh.picture('poster', poster(random.integer(0, posterCount - 1)), [8, up, 0.06], [8, up + 8, 0.06], [-8, up + 8, 0.06], [-8, up, 0.06]);
  for (const y of [up - 0.4, up + 8.2]) mesh.box('light', random.pick([teal, orange, yellow]), [-8.5, y, -0.1], [8.5, y + 0.25, 0.12]);
  return mesh;
}

function obelisk() {
  const mesh = new Mesh().loft('building', concrete, [square(6, -1), square(6, 0.6)]).loft('building', white, [square(4, 0.6), square(3.6, 2.6)]);
  return mesh.loft('building', colour('#F7E3C6'), [square(1.9, 2.6), square(1.2, 24)]).loft('light', yellow, [square(1.25, 24), square(0.05, 27)]);
}

// ---- Construction ----

function towerCrane(random) {
  const mesh = new Mesh();
  const [look, height] = [random.pick([yellow, orange, red]), random.between(46, 68)];
  const corner = [[-1.1, -1.1], [1.1, -1.1], [1.1, 1.1], [-1.1, 1.1]];
  mesh.box('building', concrete, [-3.5, -3, -3.5], [3.5, 1.2, 3.5]);
  for (const [x, z] of corner) mesh.beam('building', look, [x, 1, z], [x, height, z], 0.36);
  for (let y = 2; y + 5 < height; y += 5) corner.forEach(([x, z], i) => mesh.beam('building', look, [x, y, z], [corner[(i + 1) % 4][0], y + 5, corner[(i + 1) % 4][1]], 0.2));
  const jib = new Mesh().box('building', white, [-1.6, height - 1.5, 1.2], [1.6, height + 1.6, 3.6]).box('window', glass, [-1.4, height - 0.6, 3.6], [1.4, height + 1.2, 3.7]);
  const reach = 44;
  for (const x of [-0.9, 0.9]) jib.beam('building', look, [x, height + 2, -16], [x, height + 2, reach], 0.34);
  jib.beam('building', look, [0, height + 4, 2], [0, height + 3.4, reach], 0.3);
  for (let z = 2; z < reach - 4; z += 6) jib.beam('building', look, [-0.9, height + 2, z], [0, height + 3.9, z + 3], 0.18).beam('building', look, [0, height + 3.9, z + 3], [0.9, height + 2, z + 6], 0.18);
  jib.beam('building', look, [0, height + 1, 0], [0, height + 10, 0], 0.7).beam('building', white, [0, height + 10, 0], [0, height + 3.6, reach * 0.7], 0.16).beam('building', white, [0, height + 10, 0], [0, height + 2, -15], 0.16);
  jib.box('building', concrete, [-1.5, height - 1.4, -16], [1.5, height + 2, -12]).box('light', beacon, [-0.4, height + 10, -0.4], [0.4, height + 10.8, 0.4]);
  const hook = random.between(20, 36);
  jib.beam('building', steel, [0, height + 2, hook], [0, height - 18, hook], 0.12).box('building', rust, [-3, height - 19, hook - 0.4], [3, height - 18, hook + 0.4]);
  return mesh.append(jib.standing([0, 0, 0], random.between(0, 360)));
}

// Floors on pillars, without walls yet. With `gap`, a road runs through below.
export function shell(random, { width = 22, depth = 18, floors = random.integer(4, 8), gap = 0 } = {}) {
  const mesh = new Mesh();
  const [x, z, storey] = [width / 2, depth / 2, 3.6];
  const first = gap ? 7.4 : 3.6;
  const top = first + floors * storey;
  const columns = Math.max(2, Math.round(width / 7)), rows = Math.max(2, Math.round(depth / 7));
  for (let i = 0; i <= columns; i += 1)
    for (let k = 0; k <= rows; k += 1) {
      const [px, pz] = [-x + 0.5 + (i / columns) * (width - 1), -z + 0.5 + (k / rows) * (depth - 1)];
      const isRim = i === 0 || k === 0 || i === columns || k === rows;
      if (!isRim && !gap) continue;
      const foot = Math.abs(px) < gap / 2 ? first : -4;
      mesh.box('building', concrete, [px - 0.4, foot, pz - 0.4], [px + 0.4, top - (isRim ? 0 : storey * floors), pz + 0.4], { top: false, bottom: false });
      if (isRim && (i + k) % 2) mesh.beam('building', rust, [px, top, pz], [px, top + 1.8, pz], 0.16);
    }
  for (let floor = 0; floor <= floors; floor += 1) {
    const y = first + floor * storey;
    mesh.box('building', floor ? concrete : shade(yellow, 0.95), [-x, y - 0.35, -z], [x, y, z], { topColour: shade(concrete, 0.8) });
    if (floor < floors && random.chance(0.5)) { // walls, sheets and lamps of those who work there
      const from = random.between(-x, 0);
      mesh.faceBoth('building', random.pick([orange, blue, white, teal]), [from + x * 0.8, y, z - 0.1], [from + x * 0.8, y + 3.1, z - 0.1], [from, y + 3.1, z - 0.1], [from, y, z - 0.1]);
    }
    if (floor < floors) for (let lamp = -x + 3; lamp < x; lamp += 7) mesh.box('light', warm, [lamp - 0.5, y + storey - 0.6, z - 1.2], [lamp + 0.5, y + storey - 0.42, z - 0.9], { top: false });
  }
  return mesh;
}

function digger(random) {
  const mesh = new Mesh();
  const look = random.pick([yellow, orange]);
  for (const x of [-1.4, 1.4]) mesh.box('building', steel, [x - 0.4, -0.3, -2.2], [x + 0.4, 1, 2.2]);
  mesh.box('building', look, [-1.5, 1.2, -2.4], [1.5, 2.6, 1.2]).box('window', glass, [-1.4, 2.6, -0.4], [0.1, 4, 1.2], { top: false }).box('building', look, [-1.5, 4, -0.5], [0.2, 4.15, 1.3]);
  mesh.beam('building', look, [0.7, 2, 1], [0.7, 5.6, 4], 0.6).beam('building', look, [0.7, 5.6, 4], [0.7, 2.4, 6.6], 0.45);
  return mesh.box('building', steel, [-0.1, 1.2, 5.9], [1.5, 2.5, 7]);
}

function heap(random) {
  const look = random.pick(['#C99A66', '#A98B76', '#D8B47E'].map(colour));
  const radius = random.between(2.5, 5.5);
  return new Mesh().loft('building', look, [circle(radius, 8, -1), circle(radius * 0.55, 8, radius * 0.4, [0.3, 0], 0.4), circle(0.3, 8, radius * 0.62)]);
}

function pipes(random) {
  const mesh = new Mesh();
  const look = random.pick([concrete, rust, blue]);
  for (const [x, y] of [[-1.5, 0.7], [0, 0.7], [1.5, 0.7], [-0.75, 2], [0.75, 2]]) {
    const ring = (z, radius = 0.72) => circle(radius, 7).map(([a, , b]) => [x + a, y + b, z]);
    mesh.sheet([ring(3.5), ring(-3.5)].map((one) => [...one, one[0]]), () => ['building', look]).face('building', shade(look, 0.35), ...ring(3.5).reverse()).face('building', shade(look, 0.35), ...ring(-3.5));
  }
  return mesh.placed(([x, y, z]) => [z, y, -x]);
}

function cabin(random) {
  const mesh = new Mesh();
  for (let level = 0; level < random.integer(1, 2); level += 1) {
    const [low, look] = [level * 2.8, random.pick([white, blue, yellow])];
    mesh.box('building', look, [-3.2, low - (level ? 0 : 1), -1.3], [3.2, low + 2.7, 1.3], { bottom: false }).box('light', warm, [-2.4, low + 1, 1.3], [-0.6, low + 2, 1.34]).box('building', steel, [1, low + 0.1, 1.3], [2, low + 2.2, 1.34]);
  }
  return mesh;
}

// ---- Park Street ----

function hotAirBalloon(random, { up = 45 } = {}) {
  const mesh = new Mesh();
  const looks = [random.pick([red, orange, blue]), random.pick([yellow, white, teal])];
  const profile = [[0, 1.6], [4, 4.6], [9, 8], [15, 9.4], [20, 8.2], [24, 4.6], [25.5, 0.2]];
  const sides = 12;
  for (let level = 0; level + 1 < profile.length; level += 1) {
    const [low, high] = [profile[level], profile[level + 1]].map(([y, radius]) => circle(radius, sides, up + y));
    low.forEach((point, i) => mesh.face('building', looks[i % 2], low[(i + 1) % sides], high[(i + 1) % sides], high[i], point));
  }
  for (const [x, z] of [[-1, -1], [1, -1], [1, 1], [-1, 1]]) mesh.beam('building', steel, [x, up - 4, z], [x * 1.2, up + 0.3, z * 1.2], 0.1);
  return mesh.box('building', colour('#A9714B'), [-1.2, up - 5.6, -1.2], [1.2, up - 4, 1.2]).box('light', orange, [-0.4, up - 0.6, -0.4], [0.4, up + 0.8, 0.4]);
}

// A palm house of glass.
function glassDome() {
  const mesh = new Mesh().loft('building', white, [circle(24, 16, -3), circle(24, 16, 3)]);
  const ring = (t, out = 0) => circle(Math.cos(t) * 22 + out, 16, 3 + Math.sin(t) * 21);
  const steps = 5;
  for (let i = 0; i < steps; i += 1) {
    const [low, high] = [ring((i / steps) * 1.4), ring(((i + 1) / steps) * 1.4)];
    mesh.loft('window', colour('#DFF7EC'), [low, high], { top: i === steps - 1 });
    low.forEach((point, k) => mesh.beam('building', white, point, high[k], 0.4));
    mesh.loft('building', white, [ring((i / steps) * 1.4, 0.2), ring((i / steps) * 1.4, 0.2).map(([x, y, z]) => [x, y + 0.4, z])], { top: false });
  }
  mesh.loft('light', yellow, [circle(4, 12, 23.6), circle(4, 12, 25)]).loft('building', teal, [circle(4.6, 12, 25), circle(0.2, 12, 30)], { bottom: true });
  for (const x of [-1, 1]) mesh.append(new Mesh().box('building', white, [-7, -3, 0], [7, 8, 6]).box('light', warm, [-4, 0, 6], [4, 5.6, 6.06]).standing([0, 0, 20 * x], x > 0 ? 0 : 180));
  return mesh;
}

// The old gate of the park: one round opening, which the road runs through.
function triumphalArch(random, { width = 23 } = {}) {
  const mesh = new Mesh();
  const [half, foot, stone] = [width / 2, 7, colour('#F0D9B5')];
  const steps = 8;
  const spring = 5;
  for (const side of [-1, 1]) mesh.box('building', stone, [side > 0 ? half : -half - foot, -4, -4], [side > 0 ? half + foot : -half, 21, 4], { bottom: false, top: false });
  const arch = Array.from({ length: steps + 1 }, (_, i) => [-Math.cos((Math.PI * i) / steps) * half, spring + Math.sin((Math.PI * i) / steps) * 9.5]);
  for (let i = 0; i < steps; i += 1) {
    const [[x0, y0], [x1, y1]] = [arch[i], arch[i + 1]];
    mesh.face('building', stone, [x1, y1, 4], [x1, 21, 4], [x0, 21, 4], [x0, y0, 4]).face('building', stone, [x0, y0, -4], [x0, 21, -4], [x1, 21, -4], [x1, y1, -4]);
    mesh.face('building', shade(stone, i % 2 ? 0.72 : 0.8), [x0, y0, 4], [x0, y0, -4], [x1, y1, -4], [x1, y1, 4]);
  }
  const out = half + foot;
  for (const [y, reach] of [[16.5, 0.4], [21, 0.9]]) mesh.box('building', white, [-out - reach, y, -4 - reach], [out + reach, y + 0.9, 4 + reach]);
  mesh.box('building', stone, [-out + 3, 21.9, -3], [out - 3, 25, 3]);
  for (const x of [-out + 3, 0, out - 3]) mesh.loft('light', yellow, [circle(0.9, 6, 25, [x, 0]), circle(1.3, 6, 26.6, [x, 0]), circle(0.1, 6, 28.6, [x, 0])]);
  for (const z of [1, -1]) for (const side of [-1, 1]) mesh.box('building', red, [side * (half + foot / 2) - 1.3, 6, z > 0 ? 4 : -4.12], [side * (half + foot / 2) + 1.3, 15, z > 0 ? 4.12 : -4]);
  return mesh;
}

function bandstand() {
  const mesh = new Mesh().loft('building', white, [circle(5, 8, -1), circle(5, 8, 1)]);
  for (const foot of circle(4.4, 8, 1)) mesh.beam('building', white, foot, add(foot, [0, 3.6, 0]), 0.24);
  return mesh.loft('building', red, [circle(5.6, 8, 4.6), circle(1.2, 8, 6.8), circle(0.1, 8, 8.2)], { bottom: true }).loft('light', warm, [circle(3, 8, 4.3), circle(3, 8, 4.55)], { bottom: true, top: false });
}

// ---- Route-46 ----

// Digits of light from seven strokes.
const strokes = { a: [[0, 2], [1, 2]], b: [[1, 2], [1, 1]], c: [[1, 1], [1, 0]], d: [[0, 0], [1, 0]], e: [[0, 0], [0, 1]], f: [[0, 1], [0, 2]], g: [[0, 1], [1, 1]] };
function routeSign() {
  const mesh = new Mesh();
  for (const x of [-5, 5]) mesh.beam('building', red, [x, -3, 0], [x, 26, 0], 1);
  const shield = [[-9, 12], [-10, 17], [-8, 29], [8, 29], [10, 17], [9, 12], [0, 6]];
  const at = ([x, y], z, size = 1) => [x * size, 18 + (y - 18) * size, z];
  mesh.face('building', white, ...shield.map((point) => at(point, 0.9)).reverse()).face('building', steel, ...shield.map((point) => at(point, -0.9)));
  mesh.face('building', blue, ...shield.map((point) => at(point, 1, 0.9)).reverse());
  shield.forEach((point, i) => mesh.beam('light', orange, at(point, 0.8, 1.02), at(shield[(i + 1) % shield.length], 0.8, 1.02), 0.7));
  for (const [left, digit] of [[1.2, 'fgbc'], [-5.6, 'afgecd']])
    for (const name of digit) mesh.beam('light', name === 'x' ? red : colour('#FFF3D0'), ...strokes[name].map(([x, y]) => [left + (1 - x) * 4.4, 13 + y * 5.4, 1.4]), 1.1);
  mesh.box('building', red, [-8, 24.9, 1], [8, 27.6, 1.2]);
  for (let x = -7; x < 8; x += 2) mesh.box('light', yellow, [x - 0.3, 26, 1.2], [x + 0.3, 26.6, 1.4]);
  return mesh;
}

function fuelStation() {
  const mesh = new Mesh().box('building', white, [-9, -2, -12], [9, 4.4, -6], { bottom: false }).box('light', warm, [-7, 0.6, -6], [3, 3.2, -5.9]).box('building', red, [-9.4, 4.4, -12.4], [9.4, 5.4, -5.4]);
  for (const x of [-6, 6]) mesh.box('building', steel, [x - 0.3, -1, -0.3], [x + 0.3, 5.6, 0.3]).box('building', red, [x - 2.4, 0, -0.5], [x - 1.2, 1.9, 0.5]).box('building', yellow, [x + 1.2, 0, -0.5], [x + 2.4, 1.9, 0.5]);
  mesh.box('building', white, [-11, 5.6, -4.4], [11, 6.9, 4.4]).box('building', red, [-11.1, 5.9, -4.5], [11.1, 6.4, 4.5]).box('light', warm, [-9, 5.5, -3], [9, 5.58, 3], { top: false });
  mesh.beam('building', steel, [15, -2, 2], [15, 14, 2], 0.6).box('building', orange, [12, 10, 1.6], [18, 15, 2.4]).box('light', white, [12.6, 10.6, 2.4], [17.4, 12, 2.5]).box('light', yellow, [12.6, 12.8, 2.4], [17.4, 14.2, 2.5]);
  return mesh;
}

function motel(random) {
  const mesh = new Mesh();
  const look = random.pick([teal, colour('#E98BA6'), colour('#F5B841')]);
  mesh.box('building', look, [-18, -4, -6], [18, 6.4, 0], { bottom: false }).box('building', white, [-18.6, 6.4, -6.6], [18.6, 7, 2.4]).box('building', white, [-18.3, 3.1, 0], [18.3, 3.4, 2.2]);
  for (let x = -15.5; x < 17; x += 5.2)
    for (const y of [0, 3.4]) mesh.box('building', red, [x, y + 0.05, 0], [x + 1, y + 2.3, 0.05]).box(random.chance(0.5) ? 'light' : 'window', random.chance(0.5) ? warm : glass, [x + 1.5, y + 0.9, 0], [x + 3.4, y + 2.2, 0.05]);
  for (let x = -18; x <= 18; x += 7.2) mesh.box('building', white, [x - 0.12, 0, 2], [x + 0.12, 6.4, 2.2], { top: false, bottom: false });
  mesh.beam('building', steel, [-22, -2, 4], [-22, 13, 4], 0.7);
  for (const [y, sign] of [[12, red], [9.4, yellow], [6.8, teal]]) mesh.box('light', sign, [-25, y, 3.4], [-19, y + 2.1, 4.6]);
  return mesh;
}

function waterTower(random) {
  const mesh = new Mesh();
  const look = random.pick([white, colour('#E98BA6'), teal]);
  for (const foot of circle(5, 6, -3)) mesh.beam('building', steel, foot, [foot[0] * 0.75, 19, foot[2] * 0.75], 0.5);
  mesh.loft('building', look, [circle(2, 12, 17), circle(6.2, 12, 19.5), circle(6.2, 12, 24)], { bottom: true }).loft('building', red, [circle(6.3, 12, 24), circle(6.3, 12, 25)], { top: false });
  return mesh.loft('building', look, [circle(6.2, 12, 25), circle(6, 12, 26), circle(0.4, 12, 29.5)]).box('light', beacon, [-0.3, 29.5, -0.3], [0.3, 30.2, 0.3]);
}

const pole = () => new Mesh().beam('building', colour('#7B4B3A'), [0, -1, 0], [0, 8.5, 0], 0.26).beam('building', colour('#7B4B3A'), [0, 7.7, -1.3], [0, 7.7, 1.3], 0.18);

// ---- Depot ----

function tank(random) {
  const mesh = new Mesh();
  const [radius, height] = [random.between(8, 12), random.between(9, 14)];
  const look = random.pick([white, colour('#E8A15A'), teal, colour('#D8D3DE')]);
  mesh.loft('building', look, [circle(radius, 14, -4), circle(radius, 14, height)], { top: false }).loft('building', shade(look, 0.85), [circle(radius, 14, height), circle(0.3, 14, height + 2)]);
  mesh.loft('building', random.pick([red, orange, blue]), [circle(radius + 0.08, 14, height * 0.62), circle(radius + 0.08, 14, height * 0.78)], { top: false });
  for (let i = 0; i < 6; i += 1) mesh.beam('building', steel, yaw([0, i * height / 6, radius + 0.4], i * 16), yaw([0, (i + 1) * height / 6, radius + 0.4], (i + 1) * 16), 0.5);
  return mesh;
}

// Four silos under one roof with a lift: what the depot is known by.
function silos() {
  const mesh = new Mesh();
  for (let i = 0; i < 4; i += 1) {
    const middle = [-19.5 + i * 13, 0];
    mesh.loft('building', i % 2 ? white : colour('#F2D9B0'), [circle(6.8, 12, -4, middle), circle(6.8, 12, 44, middle)]).loft('building', i % 2 ? teal : orange, [circle(6.9, 12, 32, middle), circle(6.9, 12, 38, middle)], { top: false });
  }
  mesh.box('building', rust, [-27, 44, -4], [27, 49, 4]).box('window', glass, [-26, 45.5, -4.1], [26, 47.5, 4.1], { top: false, bottom: false }).box('building', red, [27, -4, -5], [36, 62, 5]).box('building', white, [26.4, 62, -5.6], [36.6, 63, 5.6]);
  for (let y = 8; y < 60; y += 9) for (const z of [-5.06, 5.06]) mesh.box('light', warm, [30, y, z - 0.03], [33, y + 2.4, z + 0.03]);
  return mesh.beam('building', white, [31, 63, 0], [31, 76, 0], 0.5).box('light', beacon, [30.4, 76, -0.6], [31.6, 77.2, 0.6]);
}

function wagon(random) {
  const look = random.pick([rust, blue, orange, teal, yellow, steel]);
  const mesh = new Mesh().box('building', steel, [-6.4, 0.7, -1.2], [6.4, 1.2, 1.2]);
  for (const x of [-4.6, 4.6]) mesh.box('building', shade(steel, 0.6), [x - 1.3, 0.1, -0.9], [x + 1.3, 0.8, 0.9], { top: false });
  for (const z of [-0.75, 0.75]) mesh.box('building', rust, [-7, -0.4, z - 0.08], [7, 0.12, z + 0.08], { bottom: false });
  if (random.chance(0.35)) return mesh.append(new Mesh().turned('building', look, [[-5.8, 0], [-5.8, 1.4], [5.8, 1.4], [5.8, 0]], 8).moved([0, 2.6, 0]));
  mesh.box('building', look, [-6.2, 1.2, -1.4], [6.2, 4.2, 1.4], { bottom: false, topColour: shade(look, 0.8) });
  for (const z of [-1.44, 1.44]) mesh.box('building', shade(look, 0.75), [-1.2, 1.3, z - 0.02], [1.2, 4, z + 0.02]);
  return mesh;
}

function chimney() {
  const mesh = new Mesh();
  for (let i = 0; i < 6; i += 1) mesh.loft('building', i % 2 ? white : red, [circle(3.4 - i * 0.3, 9, i * 10 - 4), circle(3.1 - i * 0.3, 9, i * 10 + 6)], { top: i === 5, topColour: steel });
  return mesh.box('light', beacon, [1.6, 54, -0.4], [2.4, 54.8, 0.4]);
}

// Pipes on a frame over the road.
function pipeBridge(random, { width = 26 } = {}) {
  const mesh = new Mesh();
  const half = width / 2;
  for (const x of [-half, half]) for (const z of [-1.6, 1.6]) mesh.beam('building', yellow, [x, -3, z], [x, 9.5, z], 0.45);
  for (const z of [-1.6, 1.6]) mesh.beam('building', yellow, [-half - 12, 7, z], [half + 12, 7, z], 0.4).beam('building', yellow, [-half - 12, 9.5, z], [half + 12, 9.5, z], 0.4);
  for (let x = -half; x < half; x += 5) mesh.beam('building', yellow, [x, 7, 1.6], [x + 2.5, 9.5, 1.6], 0.2).beam('building', yellow, [x + 2.5, 9.5, 1.6], [x + 5, 7, 1.6], 0.2);
  for (const [z, look] of [[-0.8, white], [0, orange], [0.8, teal]]) mesh.beam('building', look, [-half - 12, 7.7, z], [half + 12, 7.7, z], 0.7);
  return mesh.box('light', warm, [-half, 6.7, -0.2], [half, 6.8, 0.2], { top: false });
}

// ---- Canyon ----

// A piece of the canyon's wall, in bands of rock that lean back.
function cliff(random, { height = random.between(18, 34) } = {}) {
  const mesh = new Mesh();
  const bands = ['#B5533A', '#E2935A', '#C7643F', '#EBA468', '#A94A38'].map(colour);
  const columns = [-15, -8, -1, 7, 15].map((x) => [x, random.between(-2.5, 1.5)]);
  const back = -18;
  const at = (level, [x, out], ledge = 0) => [x * (1 + level * 0.01), level === 0 ? -5 : (height * level) / bands.length, out - level * 1.7 + ledge];
  const behind = (level, [x]) => [x * (1 + level * 0.01), at(level, [x, 0])[1], back + level];
  const pairs = columns.slice(1).map((column, i) => [columns[i], column]);
  bands.forEach((band, level) => {
    const next = level + 1;
    for (const [a, b] of pairs) {
      mesh.face('building', shade(band, random.between(0.93, 1.05)), at(level, b), at(next, b, 0.9), at(next, a, 0.9), at(level, a));
      mesh.face('building', shade(band, 1.12), at(next, b, 0.9), at(next, b), at(next, a), at(next, a, 0.9));
    }
    const [first, last] = [columns[0], columns.at(-1)];
    mesh.face('building', band, behind(level, first), at(level, first), at(next, first), behind(next, first));
    mesh.face('building', band, at(level, last), behind(level, last), behind(next, last), at(next, last));
    mesh.face('building', band, behind(level, first), behind(next, first), behind(next, last), behind(level, last));
  });
  const top = bands.length;
  for (const [a, b] of pairs) mesh.face('building', colour('#E2935A'), behind(top, a), at(top, a), at(top, b), behind(top, b));
  return mesh;
}

export const landmarks = {
  skyNeedle, elevatedRailway, skyBridge, bigScreen, obelisk, towerCrane, shell, digger, heap, pipes, cabin, hotAirBalloon, glassDome, triumphalArch, bandstand,
  routeSign, fuelStation, motel, waterTower, pole, tank, silos, wagon, chimney, pipeBridge, cliff,
};
