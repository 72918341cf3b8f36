import { clamp, colour, length, mix, mixNumber, Random, shade, smoothstep, sub } from '../../lib/vector.mjs';

const looks = { paving: '#B7A3AE', grass: '#6DB452', meadow: '#A5BE55', hill: '#3F8F73', sand: '#F0CD8A' }; // unless the source's "land" says otherwise
const quay = colour('#D8C9C4');
export const waterLevel = -2.2;
const gridStep = 14; // m, near the road

// The land takes its height from the road around it, and rises to hills far out. Water cuts rectangles out of it.
export class Ground {
  constructor(line, source, sideAt) {
    Object.assign(this, { line, sideAt, water: source.water, seed: source.seed, hasSea: source.water.some(([x0]) => x0 < -1000) });
    this.looks = Object.fromEntries(Object.entries({ ...looks, ...source.land }).map(([name, hex]) => [name, colour(hex)]));
    const isRaised = ({ index }) => source.raised.some(([from, to]) => line.isWithin(index, from, to));
    this.supports = line.samples.filter((sample) => sample.index % 2 === 0 && !isRaised(sample));
    this.parks = source.parks ?? [];
    this.xs = this.#lines(line.samples.map(({ at }) => at[0]), this.water.flatMap(([x0, , x1]) => [x0, x1]));
    this.zs = this.#lines(line.samples.map(({ at }) => at[2]), this.water.flatMap(([, z0, , z1]) => [z0, z1]));
    this.points = this.xs.map((x) => this.zs.map((z) => this.#vertex(x, z)));
  }

  isWater(x, z, margin = 0) { return this.water.some(([x0, z0, x1, z1]) => x > x0 - margin && x < x1 + margin && z > z0 - margin && z < z1 + margin); }

  height(x, z) {
    let [sum, weights, nearest] = [0, 0, Infinity];
    for (const { at } of this.supports) {
      const square = (at[0] - x) ** 2 + (at[2] - z) ** 2 + 1;
      const weight = 1 / (square * square);
      sum += at[1] * weight;
      weights += weight;
      nearest = Math.min(nearest, square);
    }
    const far = Math.sqrt(nearest);
    const waves = Math.sin(x * 0.0071 + 1.3) * Math.cos(z * 0.0063) + 0.5 * Math.sin(x * 0.017 + z * 0.013);
    const hills = smoothstep(210, 620, far) * (95 + 60 * waves);
    return mixNumber(sum / weights, 4, smoothstep(90, 260, far)) + hills * (this.hasSea ? smoothstep(-20, 240, x) : 1); // the sea lies in the west
  }

  // Land as seen, in tiles; `tileAt(x, z)` gives the mesh for a place.
  build(tileAt) {
    const random = new Random(`${this.seed} land`);
    const { xs, zs } = this;
    for (let i = 0; i + 1 < xs.length; i += 1)
      for (let k = 0; k + 1 < zs.length; k += 1) {
        const [x, z] = [(xs[i] + xs[i + 1]) / 2, (zs[k] + zs[k + 1]) / 2];
        if (this.isWater(x, z)) continue;
        const tile = tileAt(x, z);
        const [a, b, c, d] = this.#cell(i, k);
        const look = this.#look(x, z, a[1]);
        const [first, second] = (i + k) % 2 ? [[a, b, c], [a, c, d]] : [[a, b, d], [b, c, d]];
        for (const corners of [first, second]) tile.face('ground', shade(look, random.between(0.96, 1.04)), ...corners);
        const edges = [[a, b, -1, 0], [b, c, 0, 1], [c, d, 1, 0], [d, a, 0, -1]];
        for (const [from, to, dx, dz] of edges) {
          if (!this.isWater(x + (dx * (xs[i + 1] - xs[i] + 1)) / 1.9, z + (dz * (zs[k + 1] - zs[k] + 1)) / 1.9)) continue;
          const down = ([px, , pz], y) => [px, y, pz];
          tile.face('ground', quay, down(to, -4), to, from, down(from, -4));
        }
      }
  }

  // The sea: facets near the shore, so that it glitters, and a plain sheet to the horizon.
  buildWater(mesh) {
    const random = new Random(`${this.seed} water`);
    const [near, step] = [[-420, -620, 340, 700], 20];
    const columns = Math.round((near[2] - near[0]) / step), rows = Math.round((near[3] - near[1]) / step);
    const points = Array.from({ length: columns + 1 }, (_, i) => Array.from({ length: rows + 1 }, (__, k) => {
      const isRim = i === 0 || k === 0 || i === columns || k === rows;
      return [near[0] + i * step + (isRim ? 0 : random.between(-6, 6)), waterLevel + (isRim ? 0 : random.between(-0.3, 0.3)), near[1] + k * step + (isRim ? 0 : random.between(-6, 6))];
    }));
    for (let i = 0; i < columns; i += 1)
      for (let k = 0; k < rows; k += 1) {
        const corners = [points[i][k], points[i][k + 1], points[i + 1][k + 1], points[i + 1][k]];
        if (!corners.some(([x, , z]) => this.isWater(x, z, 12))) continue;
        mesh.face('water', shade([1, 1, 1], random.between(0.86, 1)), corners[0], corners[1], corners[2]).face('water', shade([1, 1, 1], random.between(0.86, 1)), corners[0], corners[2], corners[3]);
      }
    if (!this.hasSea) return;
    const far = 2600;
    const sheet = (x0, z0, x1, z1) => mesh.face('water', [0.93, 0.93, 0.93], [x0, waterLevel, z0], [x0, waterLevel, z1], [x1, waterLevel, z1], [x1, waterLevel, z0]);
    sheet(-far, -far, near[0], far);
    sheet(near[0], near[3], 0, far);
    sheet(near[0], -far, 0, near[1]);
  }

  // Below the road's own strip, a grid cell around included, so that no slope comes through it.
  #vertex(x, z) {
    let limit = Infinity;
    for (const sample of this.line.samples) {
      const [dx, dz] = [x - sample.at[0], z - sample.at[2]];
      const distance = Math.hypot(dx, dz);
      if (distance > 65) continue;
      const side = dx * sample.right[0] + dz * sample.right[2] < 0 ? 'left' : 'right';
      if (distance < this.sideAt(sample.index, side).reach + gridStep) limit = Math.min(limit, sample.at[1] - Math.abs(sample.bank) * 9 - 0.3);
    }
    return [x, Math.min(this.height(x, z), limit), z];
  }

  // The height of the land as it is drawn.
  surface(x, z) {
    const [i, k] = [this.xs.findIndex((edge) => edge > x) - 1, this.zs.findIndex((edge) => edge > z) - 1];
    const [a, b, c, d] = this.#cell(i, k);
    const [u, v] = [(x - a[0]) / (d[0] - a[0]), (z - a[2]) / (b[2] - a[2])];
    const [ya, yb, yc, yd] = [a[1], b[1], c[1], d[1]];
    if ((i + k) % 2) return v > u ? ya + (yb - ya) * v + (yc - yb) * u : ya + (yd - ya) * u + (yc - yd) * v;
    return u + v < 1 ? ya + (yb - ya) * v + (yd - ya) * u : yc + (yb - yc) * (1 - u) + (yd - yc) * (1 - v);
  }
  #cell(i, k) { return [this.points[i][k], this.points[i][k + 1], this.points[i + 1][k + 1], this.points[i + 1][k]]; }

  #look(x, z, y) {
    const { paving, grass, meadow, hill, sand } = this.looks;
    const { sample, distance, across } = this.line.nearest([x, 0, z]);
    const { rule } = this.sideAt(sample.index, across < 0 ? 'left' : 'right');
    if (this.parks.some(([px, pz, radius]) => Math.hypot(x - px, z - pz) < radius)) return grass;
    if (distance < 75 && rule.verge === 'sand') return sand;
    const town = rule.verge === 'grass' ? grass : paving;
    const wild = mix(meadow, hill, clamp(y / 110 + smoothstep(500, 1500, length(sub([x, 0, z], [190, 0, 0]))) * 0.6, 0, 1));
    return mix(town, wild, smoothstep(95, 190, distance));
  }

  // Grid lines: close together around the road, then ever wider, and exactly along the water's edges.
  #lines(places, edges) {
    const [low, high] = [Math.min(...places) - 70, Math.max(...places) + 70];
    const lines = [];
    for (let at = low; at <= high; at += gridStep) lines.push(at);
    for (let [at, gap] = [lines.at(-1), gridStep]; at < 1700; ) lines.push((at += gap *= 1.35));
    for (let [at, gap] = [low, gridStep]; at > -1700; ) lines.unshift((at -= gap *= 1.35));
    const kept = edges.filter((edge) => Math.abs(edge) < 1700);
    return [...lines.filter((at) => kept.every((edge) => Math.abs(edge - at) > 4)), ...kept].sort((a, b) => a - b);
  }
}
