import { createRequire } from 'node:module';
import { clamp, mixNumber, Random, smoothstep } from '../../lib/vector.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// The grain of road and verges, which the colours of the mesh are multiplied with: the road from edge to edge in the left
// half, what lies beside it in the right one. It repeats along the road. A pixel is longer than it is wide, so that what
// is seen at a shallow angle stays sharp across the road, and rushes by in streaks.
const [width, height] = [1024, 1024];
const half = width / 2;
export const repeat = 72; // m along the road
const vergeWidth = 16;    // m

// For Mesh.sheet: `across` from 0 at the left edge of the road to 1; out on a verge in metres.
export const onRoad = (across, s) => [0.008 + across * 0.484, s / repeat];
export const onVerge = (out, s) => [0.508 + clamp(out / vergeWidth, 0, 1) * 0.484, s / repeat];

// Soft bumps of about 1 that repeat along the road, from a coarse grid of random numbers.
function bumps(random, columns, rows) {
  const values = Array.from({ length: (columns + 1) * rows }, () => random.between(-1, 1));
  return (x, y) => {
    const [u, v] = [(x / half) * columns, (y / height) * rows];
    const [i, k] = [Math.min(Math.floor(u), columns - 1), Math.floor(v) % rows];
    const [a, b] = [smoothstep(0, 1, u - i), smoothstep(0, 1, v - Math.floor(v))];
    const at = (column, row) => values[column + (row % rows) * (columns + 1)];
    return mixNumber(mixNumber(at(i, k), at(i + 1, k), a), mixNumber(at(i, k + 1), at(i + 1, k + 1), a), b);
  };
}

function drawRoad(random, set, get) {
  const [wide, fine, long] = [bumps(random, 5, 14), bumps(random, 40, 160), bumps(random, 90, 9)];
  const metre = half / 14;
  const tracks = [-4.5, -2.6, 2.6, 4.5].map((metres) => half / 2 + metres * metre);
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < half; x += 1) {
      // Tyres polish two tracks a lane; oil darkens what lies between them.
      const track = Math.max(...tracks.map((middle) => 1 - smoothstep(0.1, 0.75, Math.abs(x - middle) / metre)));
      const oil = Math.max(...[-3.55, 3.55].map((metres) => 1 - smoothstep(0, 0.6, Math.abs(x - half / 2 - metres * metre) / metre)));
      const dirt = smoothstep(half / 2 - metre * 0.9, half / 2, Math.abs(x - half / 2));
      set(x, y, 0.84 + wide(x, y) * 0.05 + fine(x, y) * 0.035 + long(x, y) * 0.035 - track * (0.1 + 0.05 * wide(x, y)) - oil * 0.05 + dirt * 0.05 + random.between(-0.06, 0.06));
    }
  const shade = (x, y, factor) => x >= 0 && x < half && set(x, (y + height) % height, get(x, (y + height) % height) * factor);
  // Newer patches with a seam of tar round them.
  for (const [across, from, wideness, length, tone] of [[1.1, 90, 2.6, 120, 0.8], [8.2, 300, 3.6, 70, 1.08], [4.1, 520, 1.6, 210, 0.86], [9.4, 800, 2.2, 90, 0.78], [2, 700, 3.1, 46, 1.07]])
    for (let y = from; y < from + length; y += 1)
      for (let x = Math.round(across * metre); x < (across + wideness) * metre; x += 1) {
        const edge = Math.min(x - across * metre, (across + wideness) * metre - x, (y - from) * 2 + 1, (from + length - y) * 2);
        shade(x, y, edge < 2.5 ? 0.66 : tone);
      }
  // Joints from edge to edge, at a rhythm.
  for (let joint = 0; joint < 6; joint += 1)
    for (let x = 0; x < half; x += 1) for (let row = 0; row < 3; row += 1) shade(x, Math.round((joint * height) / 6) + row, row === 1 ? 0.62 : 0.8);
  // Cracks that were filled, and rubber where somebody braked.
  for (let crack = 0; crack < 16; crack += 1) {
    let [x, y, way] = [random.between(0, half), random.integer(0, height), random.between(-1, 1)];
    for (let step = random.integer(40, 160); step > 0; step -= 1) {
      way = clamp(way + random.between(-0.5, 0.5), -1.6, 1.6);
      x += way;
      y += 1;
      for (const side of [0, 1]) shade(Math.round(x) + side, y, 0.7);
    }
  }
  for (let mark = 0; mark < 12; mark += 1) {
    const [middle, from, length, drift] = [random.pick(tracks) + random.between(-22, 22), random.integer(0, height), random.integer(110, 340), random.between(-0.06, 0.06)];
    for (let i = 0; i < length; i += 1)
      for (let side = -4; side <= 4; side += 1) shade(Math.round(middle + i * drift + side), from + i, 1 - 0.3 * Math.sin((Math.PI * i) / length) * (1 - Math.abs(side) / 5));
  }
}

function drawVerge(random, set) {
  const [wide, fine, streaks] = [bumps(random, 6, 18), bumps(random, 60, 200), bumps(random, 110, 40)];
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < half; x += 1)
      set(half + x, y, 0.88 + wide(x, y) * 0.05 + fine(x, y) * 0.07 + streaks(x, y) * 0.05 + random.between(-0.06, 0.06) - (random.chance(0.012) ? 0.2 : 0));
}

export function drawAsphalt() {
  const random = new Random('asphalt');
  const values = new Float32Array(width * height);
  const set = (x, y, value) => { values[x + y * width] = value; };
  drawRoad(random, set, (x, y) => values[x + y * width]);
  drawVerge(random, set);
  const picture = new PNG({ width, height });
  values.forEach((value, i) => picture.data.fill(Math.round(clamp(value, 0, 1) * 255), i * 4, i * 4 + 3).writeUInt8(255, i * 4 + 3));
  return PNG.sync.write(picture, { colorType: 0 });
}
