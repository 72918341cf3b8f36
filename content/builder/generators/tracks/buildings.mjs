import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, cross, length, normalize, scale, shade, sub } from '../../lib/vector.mjs';
import { facade } from './facades.mjs';
import { shell } from './landmarks.mjs';

// Buildings by rules. Each stands around its origin with the front towards +z, and has foundations for sloping ground.

const bodies = ['#F2735A', '#F5B841', '#2FA7A0', '#FBE5C8', '#E98BA6', '#6FA8DC', '#8C7BD0', '#C9543F', '#F7F1E8', '#F09A5B', '#59B48C'].map(colour);
const roofs = ['#3F4A86', '#7A3F63', '#2C6E7F', '#B5483A', '#54407E'].map(colour);
const awnings = ['#F0384B', '#1CC8B7', '#FF6B2C', '#3F6FD9', '#FFC93C'].map(colour);
const white = colour('#EEE5DC');
const glass = [1, 1, 1]; // the material has the colour
const neon = ['#1CE8D5', '#FF7A3C', '#FF4F7B', '#FFD24A', '#8C7BFF'].map(colour);
const foundation = 7;

// A wall from a to b as seen from outside, left to right; `out` metres before it.
class Wall {
  constructor(mesh, a, b) {
    const along = normalize(sub(b, a));
    Object.assign(this, { mesh, a, along, normal: cross([0, 1, 0], along), width: length(sub(b, a)) });
  }
  at(u, y, out = 0) { return add(add(this.a, scale(this.along, u)), add([0, y, 0], scale(this.normal, out))); }
  pane(slot, look, u0, y0, u1, y1, out = 0.05) {
    this.mesh.face(slot, look, this.at(u0, y0, out), this.at(u0, y1, out), this.at(u1, y1, out), this.at(u1, y0, out));
    this.mesh.polygons.at(-1).isDetail = true; // left out where no road looks at it
  }
  plain(look, y0, y1) { this.mesh.face('building', look, this.at(0, y0), this.at(0, y1), this.at(this.width, y1), this.at(this.width, y0)); }
  // A storey from the picture of all walls, whose bays are about so wide.
  storey(kind, look, random, y0, y1, bay, { shines = false } = {}) {
    const bays = Math.max(1, Math.round(this.width / bay));
    this.mesh.picture('facade', facade(kind, bays, random.integer(0, 31)), this.at(0, y0), this.at(0, y1), this.at(this.width, y1), this.at(this.width, y0));
    Object.assign(this.mesh.polygons.at(-1), { colour: look, shines });
  }
  // Its part between two places.
  part(from, to) { return new Wall(this.mesh, this.at(from, 0), this.at(to, 0)); }
}
const wallsOf = (mesh, width, depth, y = 0, back = 0) => {
  const [x, front, rear] = [width / 2, depth / 2 - back, -depth / 2 - back];
  const corners = [[x, y, front], [-x, y, front], [-x, y, rear], [x, y, rear]]; // each wall runs to the right as seen from outside; the front is first
  return corners.map((corner, i) => new Wall(mesh, corner, corners[(i + 1) % 4]));
};

function house(random, { width, depth, floors = random.integer(3, 6) }) {
  const mesh = new Mesh();
  const body = random.pick(bodies);
  const trim = random.chance(0.7) ? white : shade(body, 0.75);
  const ground = 4.2, storey = 3.2;
  const top = ground + storey * floors;
  const [x, z] = [width / 2, depth / 2];
  const [main, other] = random.pick([['house', 'house'], ['house', 'french'], ['french', 'house']]);
  wallsOf(mesh, width, depth).forEach((wall, side) => {
    for (let floor = 0; floor < floors; floor += 1)
      wall.storey(floor === 1 ? other : main, body, random, ground + floor * storey, ground + (floor + 1) * storey, side ? 4 : 3);
    wall.plain(shade(body, 0.72), -foundation, side ? ground : 0);
    if (!side) shopsOf(wall, ground, random);
  });

  const ledge = (low, high, out, look) => mesh.box('building', look, [-x - out, low, -z - out], [x + out, high, z + out], { bottom: true, top: true });
  ledge(ground - 0.08, ground + 0.12, 0.16, trim);
  const kind = random.next();
  if (kind < 0.4) { // steep roof with a flat top
    ledge(top, top + 0.3, 0.35, trim);
    const ring = (inset, y) => [[-x + inset, y, -z + inset], [-x + inset, y, z - inset], [x - inset, y, z - inset], [x - inset, y, -z + inset]];
    mesh.loft('building', random.pick(roofs), [ring(-0.1, top + 0.3), ring(Math.min(width, depth) * 0.2, top + 3.4)]);
  } else {
    ledge(top, top + 0.9, 0.25, trim);
    mesh.face('building', shade(body, 0.6), [-x, top + 0.92, -z], [-x, top + 0.92, z], [x, top + 0.92, z], [x, top + 0.92, -z]);
    const shed = random.between(-0.25, 0.25) * width;
    mesh.box('building', shade(trim, 0.85), [shed - 1.6, top, -z * 0.6], [shed + 1.6, top + 3.1, -z * 0.6 + 3], { bottom: false });
    if (random.chance(0.3)) {
      const tank = [random.between(-0.3, 0.3) * width, z * 0.2];
      mesh.box('building', shade(random.pick(roofs), 1.1), [tank[0] - 1.1, top + 2, tank[1] - 1.1], [tank[0] + 1.1, top + 4.4, tank[1] + 1.1]);
      for (const [dx, dz] of [[-0.9, -0.9], [0.9, -0.9], [0.9, 0.9], [-0.9, 0.9]]) mesh.beam('building', colour('#4A4C68'), [tank[0] + dx, top + 0.8, tank[1] + dz], [tank[0] + dx, top + 2, tank[1] + dz], 0.14);
    }
  }
  return mesh;
}

// What light falls out of at night. Gives the places where one shop or hall meets the next.
function streetFloor(wall, kind, height, random) {
  const count = Math.max(1, Math.round(wall.width / 6));
  const ends = Array.from({ length: count + 1 }, (_, i) => (i / count) * wall.width);
  for (let i = 0; i < count; i += 1) wall.part(ends[i], ends[i + 1]).storey(kind, white, random, 0, height, 6, { shines: true });
  return ends;
}

// Some have an awning over their goods.
function shopsOf(wall, height, random) {
  const ends = streetFloor(wall, 'shops', height, random);
  for (let i = 0; i + 1 < ends.length; i += 1) {
    if (random.chance(0.4)) continue;
    const [from, to] = [ends[i] + 0.5, ends[i + 1] - 0.5];
    const accent = random.pick(awnings);
    const stripes = Math.round((to - from) / 0.8);
    for (let k = 0; k < stripes; k += 1) {
      const [u0, u1] = [from + ((to - from) * k) / stripes, from + ((to - from) * (k + 1)) / stripes];
      wall.mesh.faceBoth('building', k % 2 ? white : accent, wall.at(u0, 2.6, 1.5), wall.at(u0, 3.2, 0.05), wall.at(u1, 3.2, 0.05), wall.at(u1, 2.6, 1.5));
    }
  }
}

// Glass in ribbons or between piers; higher parts step back.
function tower(random, { width, depth, floors = random.integer(10, 24), isFar = false }) {
  const mesh = new Mesh();
  const body = random.pick(bodies);
  const storey = 3.5, lobby = 5;
  const parts = floors > 13 ? [[1, 0.55], [0.76, 0.35], [0.5, 0.1]] : [[1, 0.85], [0.62, 0.15]];
  const [kind, bay] = random.chance(0.4) ? ['piers', 1.9] : ['office', 3.4];
  const step = isFar ? 2 : 1; // floors in one
  let y = 0;
  parts.forEach(([size, share], part) => {
    const count = Math.max(1, Math.round((floors * share) / step)) * step;
    const [w, d] = [width * size, depth * size];
    const look = part % 2 ? shade(body, 0.88) : body;
    const low = part ? 0 : lobby, end = low + count * storey;
    for (const wall of wallsOf(mesh, w, d, y)) {
      for (let floor = 0; floor < count; floor += step) wall.storey(kind, look, random, low + floor * storey, low + (floor + step) * storey, bay * step);
      wall.plain(look, end, end + 1.2);
      if (part) continue;
      streetFloor(wall, 'lobby', lobby, random);
      wall.plain(shade(body, 0.7), -foundation, 0);
    }
    y += end + 1.2;
    mesh.face('building', shade(body, 0.7), [-w / 2, y, -d / 2], [-w / 2, y, d / 2], [w / 2, y, d / 2], [w / 2, y, -d / 2]);
  });
  const crown = random.pick(neon);
  const [w, d] = [width * parts.at(-1)[0], depth * parts.at(-1)[0]];
  for (const wall of wallsOf(mesh, w, d, y)) wall.pane('light', crown, 0, -0.75, wall.width, -0.25, 0.07);
  if (floors > 13) {
    mesh.beam('building', white, [0, y, 0], [0, y + floors * 0.5, 0], 0.5);
    mesh.box('light', colour('#FF3B3B'), [-0.5, y + floors * 0.5, -0.5], [0.5, y + floors * 0.5 + 1, 0.5]);
  }
  return mesh;
}

// White slabs with shaded balconies, for the waterfront.
function hotel(random, { width, depth, floors = random.integer(6, 10) }) {
  const mesh = new Mesh();
  const accent = random.pick(bodies);
  const storey = 3.4;
  const [x, z] = [width / 2, depth / 2];
  const top = (floors + 1) * storey;
  wallsOf(mesh, width, depth - 1.6, 0, 0.8).forEach((wall, side) => {
    for (let floor = 1; floor <= floors; floor += 1) wall.storey(side ? 'house' : 'rooms', accent, random, floor * storey, (floor + 1) * storey, 4);
    side ? wall.plain(accent, -foundation, storey) : streetFloor(wall, 'lobby', storey, random);
  });
  for (let floor = 1; floor <= floors; floor += 1) {
    const y = floor * storey;
    mesh.box('building', white, [-x - 0.3, y - 0.15, z - 1.7], [x + 0.3, y + 0.15, z + 0.3]);
    mesh.box('building', shade(accent, 1.15), [-x - 0.3, y + 0.15, z + 0.18], [x + 0.3, y + 0.95, z + 0.3], { bottom: false });
  }
  mesh.box('building', accent, [-x, -foundation, z - 3], [x, 0, z - 1.6], { bottom: false, top: false });
  mesh.box('building', white, [-x - 0.3, top - 0.15, -z - 0.3], [x + 0.3, top + 0.25, z + 0.3]);
  mesh.box('building', accent, [-x * 0.4, top, -z * 0.5], [x * 0.4, top + 3.4, z * 0.3], { bottom: false });
  return mesh;
}

// Sheds of the docks, with a saw-tooth roof.
function warehouse(random, { width, depth }) {
  const mesh = new Mesh();
  const body = random.pick(bodies);
  const [x, z] = [width / 2, depth / 2];
  const height = random.between(6, 8.5);
  mesh.box('building', body, [-x, -foundation, -z], [x, height, z], { bottom: false });
  mesh.box('building', white, [-x - 0.1, height - 0.5, -z - 0.1], [x + 0.1, height, z + 0.1]);
  const teeth = Math.max(2, Math.round(width / 6));
  const step = width / teeth;
  for (let i = 0; i < teeth; i += 1) {
    const [a, b] = [-x + i * step, -x + (i + 1) * step];
    const roof = shade(roofs[3], i % 2 ? 1 : 0.92);
    mesh.face('building', roof, [a, height, -z], [a, height, z], [b, height + 2.4, z], [b, height + 2.4, -z]);
    mesh.face('window', glass, [b, height, -z], [b, height + 2.4, -z], [b, height + 2.4, z], [b, height, z]);
    mesh.face('building', shade(body, 0.9), [b, height, z], [b, height + 2.4, z], [a, height, z]).face('building', shade(body, 0.9), [a, height, -z], [b, height + 2.4, -z], [b, height, -z]);
  }
  const front = new Wall(mesh, [x, 0, z], [-x, 0, z]);
  const doors = Math.max(1, Math.floor(width / 9));
  for (let i = 0; i < doors; i += 1) {
    const u = ((i + 0.5) * width) / doors;
    front.pane('building', white, u - 2.5, 0, u + 2.5, 4.6, 0.05);
    front.pane('building', random.pick(awnings), u - 2.2, 0, u + 2.2, 4.3, 0.09);
    for (const y of [1.4, 2.8]) front.pane('building', white, u - 2.2, y, u + 2.2, y + 0.12, 0.12);
  }
  return mesh;
}

export const buildings = {
  house: { make: house, width: [10, 17], depth: [11, 14] },
  tower: { make: tower, width: [18, 26], depth: [18, 24] },
  hotel: { make: hotel, width: [24, 36], depth: [14, 17] },
  shell: { make: shell, width: [16, 24], depth: [14, 18] },
  warehouse: { make: warehouse, width: [18, 30], depth: [14, 20] },
};
