import { Mesh } from '../../lib/mesh.mjs';
import { smooth } from './smoothing.mjs';
import { cushion } from './details.mjs';

// Wheels of 0.34 m radius and 0.25 m width, made facing right and turned round at the end: the models face left.
const radius = 0.34, half = 0.125, seat = 0.246; // where the tyre sits
const sidesOf = [32, 20, 12];
const facingLeft = (mesh) => mesh.placed(([x, y, z]) => [-x, y, -z]);
const turned = (slot, colour, profile, sides, crease = 40) => smooth(new Mesh().turned(slot, colour, profile, sides), crease);

// The profile runs so that the front is on its left: from the inner side over the tread to the outer wall.
export function tireOf(level) {
  const sides = sidesOf[level];
  const rubber = [0.105, 0.108, 0.13], tread = [0.15, 0.152, 0.17];
  const wall = (way) => [[half - 0.022, seat], [half - 0.004, seat + 0.018], [half, seat + 0.045], [half - 0.006, radius - 0.022], [half - 0.022, radius - 0.004]].map(([x, r]) => [x * way, r]);
  const mesh = new Mesh();
  if (level === 2) mesh.append(turned('tire', rubber, [[-half, seat], [-half, radius - 0.02], [-half + 0.02, radius], [half - 0.02, radius], [half, radius - 0.02], [half - 0.01, seat]], sides, 50));
  else {
    mesh.append(turned('tire', rubber, wall(-1), sides, 60), turned('tire', rubber, wall(1).reverse(), sides, 60));
    const edge = half - 0.022;
    mesh.append(turned('tire', tread, [[-edge, radius - 0.004], [-edge + 0.012, radius], [edge - 0.012, radius], [edge, radius - 0.004]], sides, 20));
    // Grooves are painted on: cut in, they would be a third of the wheel's triangles.
    if (!level) for (const x of [-0.055, 0, 0.055]) mesh.append(turned('tire', [0.07, 0.07, 0.085], [[x - 0.006, radius + 0.0015], [x + 0.006, radius + 0.0015]], sides));
  }
  if (level === 2) return facingLeft(mesh.append(turned('tire', [0.12, 0.12, 0.15], [[0.03, seat], [0.03, 0]], sides)));
  // The barrel behind the spokes, and the brake disc in it.
  mesh.append(turned('tire', [0.2, 0.205, 0.24], [[-half + 0.02, 0.2], [half - 0.03, seat - 0.014]].reverse(), sides, 60));
  mesh.append(turned('tire', [0.09, 0.09, 0.11], [[-half + 0.03, 0.215], [-half + 0.03, 0]].reverse().reverse(), Math.max(8, sides / 2)));
  mesh.append(turned('tire', [0.5, 0.51, 0.55], [[0.018, 0.185], [0.03, 0.183], [0.03, 0.1]], sides / 2), turned('tire', [0.24, 0.24, 0.28], [[0.03, 0.1], [0.045, 0.085], [0.045, 0]], 8));
  return facingLeft(mesh);
}

export function brakeOf(level) {
  // Ahead of the axle in the model; all four end up between the axles' inner sides.
  const block = cushion('brake', [1, 1, 1], [0, 0, 0], [0.06, 0.2, 0.07], { round: 0.022 })
    .placed(([x, y, z]) => [x + 0.026, y, -(z + 0.163 - y * y * 3.2)], true);
  if (level) return facingLeft(block);
  return facingLeft(new Mesh().append(block, cushion('brake', [0.85, 0.85, 0.85], [0.06, 0, -0.155], [0.012, 0.12, 0.03], { round: 0.004 })));
}

export function stripOf(level) {
  return facingLeft(turned('rim-strip', [1, 1, 1], [[half - 0.006, seat - 0.004], [half - 0.002, seat - 0.001], [half - 0.003, seat + 0.006], [half - 0.008, seat + 0.007]].reverse(), sidesOf[level], 20));
}

// Spokes of a rim. `way` lists [radius, half width, depth behind the rim's face, turn in degrees] from the hub outwards.
function spokes(mesh, count, way, { thickness = 0.03, ridge = 0.006 } = {}) {
  const colour = [1, 1, 1];
  const side = colour.map((part) => part * 0.62);
  for (let i = 0; i < count; i += 1) {
    const section = ([r, width, depth, turn = 0]) => {
      const angle = (i / count) * Math.PI * 2 + (turn * Math.PI) / 180;
      const at = (across, x) => [x, Math.cos(angle) * r + Math.sin(angle) * across, Math.sin(angle) * r - Math.cos(angle) * across];
      const x = half - 0.012 - depth;
      if (mesh.isSimple) return [at(-width * 1.1, x - ridge), at(width * 1.1, x - ridge)];
      return [at(-width * 1.15, x - thickness), at(-width, x - ridge), at(0, x), at(width, x - ridge), at(width * 1.15, x - thickness)];
    };
    const rows = way.map(section).reverse();
    mesh.sheet(rows, (_, column) => ['rim', !mesh.isSimple && (column === 0 || column === 3) ? side : colour]);
  }
}
function hub(mesh, depth, size, sides, bolts = 5) {
  const x = half - 0.012 - depth;
  mesh.append(turned('rim', [1, 1, 1], [[x - 0.04, size], [x - 0.006, size * 0.96], [x, size * 0.8], [x, size * 0.46]], sides), turned('rim', [0.35, 0.36, 0.4], [[x, size * 0.46], [x + 0.008, size * 0.4], [x + 0.009, 0]], sides));
  for (let i = 0; i < bolts; i += 1) {
    const angle = ((i + 0.5) / bolts) * Math.PI * 2;
    mesh.append(new Mesh().turned('rim', [0.3, 0.3, 0.34], [[x, 0.007], [x + 0.004, 0.006], [x + 0.004, 0]], 5).moved([0, Math.cos(angle) * size * 0.66, Math.sin(angle) * size * 0.66]));
  }
}

const styles = {
  1: (mesh) => { for (const side of [-1, 1]) spokes(mesh, 5, [[0.045, 0.012, 0.012, side * 9], [0.13, 0.013, 0.012, side * 8], [0.238, 0.013, 0.004, side * 11]]); return [0.014, 0.062]; },
  2: (mesh) => { spokes(mesh, 10, [[0.04, 0.01, 0.03], [0.14, 0.011, 0.012], [0.238, 0.014, 0.002]], { thickness: 0.024 }); return [0.028, 0.058]; },
  3: (mesh) => { spokes(mesh, 5, [[0.04, 0.034, 0.05], [0.13, 0.03, 0.046], [0.205, 0.036, 0.05]], { thickness: 0.03, ridge: 0.012 }); return [0.046, 0.07, 0.205]; },
  4: (mesh) => { spokes(mesh, 12, [[0.05, 0.009, 0.02, 0], [0.12, 0.02, 0.012, 7], [0.19, 0.029, 0.006, 17], [0.238, 0.03, 0.002, 26]], { thickness: 0.012 }); return [0.016, 0.072]; },
  5: (mesh) => { for (const side of [-1, 1]) spokes(mesh, 12, [[0.05, 0.006, 0.022, side * 2], [0.13, 0.006, 0.018, side * 8], [0.222, 0.007, 0.014, side * 21]], { thickness: 0.016, ridge: 0.003 }); return [0.02, 0.066, 0.222]; },
  6: (mesh) => { spokes(mesh, 6, [[0.04, 0.028, 0.03], [0.14, 0.022, 0.03], [0.225, 0.036, 0.012]], { thickness: 0.04, ridge: 0.004 }); return [0.026, 0.078, 0.224, 12]; },
  7: (mesh) => { for (const side of [-1, 0, 1]) spokes(mesh, 3, [[0.04, 0.014, 0.014, side * 18], [0.14, 0.011, 0.01, side * 17], [0.238, 0.013, 0.002, side * 19 + 8]]); return [0.012, 0.066]; },
  8: (mesh) => { spokes(mesh, 7, [[0.04, 0.02, 0.016], [0.12, 0.012, 0.008, 2], [0.18, 0.014, 0.004, 6], [0.238, 0.022, 0.002, 12]], { thickness: 0.034 }); return [0.014, 0.06]; },
};
export const rimIds = Object.keys(styles).map(Number);

export function rimOf(id, level) {
  const sides = sidesOf[level];
  const mesh = new Mesh();
  mesh.isSimple = level === 2;
  const [depth, size, inner = 0.238, bolts = 0] = styles[id](mesh);
  if (level < 2) hub(mesh, depth, size, [14, 10][level], level ? 0 : 5);
  for (let i = 0; i < bolts && !level; i += 1) {
    const angle = ((i + 0.5) / bolts) * Math.PI * 2;
    mesh.append(new Mesh().turned('rim', [0.4, 0.4, 0.45], [[half - 0.006, 0.006], [half, 0.005], [half, 0]], 5).moved([0, Math.cos(angle) * 0.235, Math.sin(angle) * 0.235]));
  }
  // The lip: a dish where the spokes lie deep.
  const lip = [[half - 0.012, seat + 0.003], [half - 0.004, seat - 0.001], [half - 0.004, seat - 0.008], [half - 0.016, 0.236]];
  if (inner < 0.236) lip.push([half - 0.012 - depth - 0.02, inner - 0.004]);
  mesh.append(turned('rim', [1, 1, 1], [...lip, [half - 0.06 - depth, Math.min(inner, 0.23) - 0.002]], sides, 35));
  return facingLeft(mesh);
}
