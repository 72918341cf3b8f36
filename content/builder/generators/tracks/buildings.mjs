import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, cross, length, normalize, scale, shade, sub } from '../../lib/vector.mjs';
import { shell } from './landmarks.mjs';

// Buildings by rules. Each stands around its origin with the front towards +z, and has foundations for sloping ground.

const bodies = ['#F2735A', '#F5B841', '#2FA7A0', '#FBE5C8', '#E98BA6', '#6FA8DC', '#8C7BD0', '#C9543F', '#F7F1E8', '#F09A5B', '#59B48C'].map(colour);
const roofs = ['#3F4A86', '#7A3F63', '#2C6E7F', '#B5483A', '#54407E'].map(colour);
const awnings = ['#F0384B', '#1CC8B7', '#FF6B2C', '#3F6FD9', '#FFC93C'].map(colour);
const white = colour('#EEE5DC');
const glass = [1, 1, 1]; // the material has the colour
const glow = ['#FFD88A', '#FFC36B', '#FFE7B0', '#FFB45E'].map(colour);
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
}
const wallsOf = (mesh, width, depth, y = 0) => {
  const [x, z] = [width / 2, depth / 2];
  const corners = [[x, y, z], [-x, y, z], [-x, y, -z], [x, y, -z]]; // each wall runs to the right as seen from outside; the front is first
  return corners.map((corner, i) => new Wall(mesh, corner, corners[(i + 1) % 4]));
};

function house(random, { width, depth, floors = random.integer(3, 6) }) {
  const mesh = new Mesh();
  const body = random.pick(bodies);
  const trim = random.chance(0.7) ? white : shade(body, 0.75);
  const ground = 4.2, storey = 3.2;
  const top = ground + storey * floors;
  const [x, z] = [width / 2, depth / 2];
  mesh.box('building', body, [-x, ground, -z], [x, top, z], { top: false, bottom: false });
  mesh.box('building', shade(body, 0.72), [-x, -foundation, -z], [x, ground, z], { top: false, bottom: false });

  const bays = Math.max(2, Math.round(width / 3));
  const bay = width / bays;
  const hasBalconies = random.chance(0.35);
  wallsOf(mesh, width, depth).forEach((wall, side) => {
    const isFront = side === 0;
    const columns = isFront ? bays : Math.max(1, Math.round(wall.width / 5));
    const step = wall.width / columns;
    const half = isFront ? 0.72 : 0.6;
    for (let floor = 0; floor < floors; floor += 1)
      for (let column = 0; column < columns; column += 1) {
        const [u, y] = [(column + 0.5) * step, ground + floor * storey + 0.75];
        const isLit = random.chance(isFront ? 0.3 : 0.2);
        if (isFront) wall.pane('building', trim, u - half - 0.18, y - 0.18, u + half + 0.18, y + 1.85, 0.04);
        wall.pane(isLit ? 'light' : 'window', isLit ? random.pick(glow) : glass, u - half, y, u + half, y + 1.7, 0.08);
        if (isFront && hasBalconies && column % 2 === 1) {
          const slab = [[u - 1.15, y - 0.35, 0], [u + 1.15, y - 0.35, 0]];
          const rail = (from, to, low, high) => mesh.face('building', trim, wall.at(from, low, 0.9), wall.at(from, high, 0.9), wall.at(to, high, 0.9), wall.at(to, low, 0.9));
          rail(slab[0][0], slab[1][0], y - 0.5, y + 0.45);
          mesh.face('building', shade(trim, 0.8), wall.at(u - 1.15, y - 0.3, 0), wall.at(u + 1.15, y - 0.3, 0), wall.at(u + 1.15, y - 0.3, 0.9), wall.at(u - 1.15, y - 0.3, 0.9));
        }
      }
    if (!isFront) return;
    // Shop: glowing panes between pillars, a sign, a striped awning.
    const shops = Math.max(1, Math.round(width / 6));
    const shop = width / shops;
    for (let i = 0; i < shops; i += 1) {
      const [from, to] = [i * shop + 0.5, (i + 1) * shop - 0.5];
      wall.pane('light', random.pick(glow), from, 0.5, to - 1.5, 2.9, 0.06);
      wall.pane('window', glass, to - 1.2, 0, to, 2.9, 0.06);
      const accent = random.pick(awnings);
      const stripes = Math.round((to - from) / 0.8);
      for (let k = 0; k < stripes; k += 1) {
        const [u0, u1] = [from + ((to - from) * k) / stripes, from + ((to - from) * (k + 1)) / stripes];
        mesh.faceBoth('building', k % 2 ? white : accent, wall.at(u0, 2.75, 1.5), wall.at(u0, 3.35, 0.05), wall.at(u1, 3.35, 0.05), wall.at(u1, 2.75, 1.5));
      }
      wall.pane('building', accent, from, 3.45, to, 4.05, 0.12);
    }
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

// Ribbons of glass between coloured floors; higher parts step back.
function tower(random, { width, depth, floors = random.integer(10, 24), isFar = false }) {
  const mesh = new Mesh();
  const body = random.pick(bodies);
  const storey = 3.5;
  const parts = floors > 13 ? [[1, 0.55], [0.76, 0.35], [0.5, 0.1]] : [[1, 0.85], [0.62, 0.15]];
  const hasFins = random.chance(0.4);
  let y = 0;
  parts.forEach(([size, share], part) => {
    const count = Math.max(1, Math.round(floors * share));
    const [w, d] = [width * size, depth * size];
    const top = y + count * storey + 1.2;
    mesh.box('building', part % 2 ? shade(body, 0.88) : body, [-w / 2, part ? y : -foundation, -d / 2], [w / 2, top, d / 2], { bottom: false, topColour: shade(body, 0.7) });
    for (const wall of wallsOf(mesh, w, d, y)) {
      if (hasFins) {
        const fins = Math.max(2, Math.round(wall.width / 3.4));
        for (let i = 0; i < fins; i += 1) {
          const [from, to] = [((i + 0.18) / fins) * wall.width, ((i + 0.82) / fins) * wall.width];
          wall.pane('window', glass, from, part ? 1 : 5, to, count * storey, 0.06);
          for (let floor = part ? 0 : 2; floor < count; floor += 1) if (random.chance(isFar ? 0.1 : 0.2)) wall.pane('light', random.pick(glow), from, floor * storey + 1.1, to, floor * storey + 3, 0.11);
        }
      } else {
        for (let floor = part ? 0 : 1; floor < count; floor += isFar ? 2 : 1) {
          const low = floor * storey + 1.1;
          wall.pane('window', glass, 0.7, low, wall.width - 0.7, low + (isFar ? 4.6 : 2.1), 0.06);
          if (!random.chance(0.55)) continue;
          const from = random.between(0.7, wall.width * 0.7);
          wall.pane('light', random.pick(glow), from, low, Math.min(wall.width - 0.7, from + random.between(2, 7)), low + 2.1, 0.11);
        }
      }
    }
    y = top;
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
  mesh.box('building', accent, [-x, -foundation, -z], [x, top, z - 1.6], { bottom: false });
  const front = new Wall(mesh, [x, 0, z - 1.6], [-x, 0, z - 1.6]);
  front.pane('light', random.pick(glow), 1, 0.3, width - 1, 3.1, 0.05);
  for (let floor = 1; floor <= floors; floor += 1) {
    const y = floor * storey;
    mesh.box('building', white, [-x - 0.3, y - 0.15, z - 1.7], [x + 0.3, y + 0.15, z + 0.3]);
    mesh.box('building', shade(accent, 1.15), [-x - 0.3, y + 0.15, z + 0.18], [x + 0.3, y + 0.95, z + 0.3], { bottom: false });
    const rooms = Math.round(width / 4);
    for (let i = 0; i < rooms; i += 1) {
      const isLit = random.chance(0.35);
      front.pane(isLit ? 'light' : 'window', isLit ? random.pick(glow) : glass, (i + 0.14) * (width / rooms), y + 0.2, (i + 0.86) * (width / rooms), y + 2.8, 0.05);
    }
  }
  const wall = wallsOf(mesh, width, depth - 1.6);
  for (const side of [wall[1], wall[3]]) for (let floor = 1; floor <= floors; floor += 1) side.pane('window', glass, side.width * 0.35, floor * storey + 0.9, side.width * 0.65, floor * storey + 2.6, 0.08);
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
