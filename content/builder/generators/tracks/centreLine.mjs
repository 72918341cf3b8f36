import { add, clamp, dot, mixNumber, normalize, scale, sub } from '../../lib/vector.mjs';

const spacing = 3; // m between samples, about

// The closed line down the middle of the road. It is drawn as a polygon whose corners are bends of a given radius; a
// place along it is written as a corner's name and metres from the middle of its bend, such as "B" or "B-40".
export class CentreLine {
  constructor(source) {
    this.corners = {};
    const path = this.#layOut(Object.entries(source.points));
    this.length = path.at(-1).end;
    this.count = Math.round(this.length / spacing / 2) * 2; // even, so that kerb colours alternate all the way round
    this.step = this.length / this.count;

    const heights = this.smoothed(this.keyed(source.heights), source.crests ?? 15);
    const widths = this.smoothed(this.keyed(source.widths ?? [[Object.keys(source.points)[0], source.width]]), 8);
    const flat = Array.from({ length: this.count }, (_, i) => placeOn(path, i * this.step));
    const banks = this.smoothed(flat.map(({ curve }) => clamp(curve * source.banking, -0.07, 0.07)), 6);
    this.samples = flat.map(({ x, z, curve }, i) => ({ index: i, s: i * this.step, at: [x, heights[i], z], curve, half: widths[i] / 2, bank: banks[i] }));
    this.samples.forEach((sample, i) => {
      sample.forward = normalize(sub(this.sample(i + 1).at, this.sample(i - 1).at));
      const [x, , z] = sample.forward;
      sample.right = normalize([z, 0, -x]);
    });
  }

  sample(index) { return this.samples[((index % this.count) + this.count) % this.count]; }
  index(place) { return ((Math.round(this.distance(place) / this.step) % this.count) + this.count) % this.count; }

  distance(place) {
    if (typeof place === 'number') return place;
    const [, name, offset] = /^([A-Za-z]+)([+-]\d+)?$/.exec(place) ?? [];
    if (!(name in this.corners)) throw new Error(`there is no corner for "${place}"`);
    return (this.corners[name] + Number(offset ?? 0) + this.length) % this.length;
  }
  // Whether the sample lies on the way from one place to the other.
  isWithin(index, from, to) {
    const start = this.index(from);
    const length = (this.index(to) - start + this.count) % this.count || this.count;
    return (index - start + this.count) % this.count < length;
  }

  // One value a sample from [[place, value], ...].
  keyed(keys) {
    const sorted = keys.map(([place, value]) => [this.distance(place), value]).sort((a, b) => a[0] - b[0]);
    return Array.from({ length: this.count }, (_, i) => {
      const s = i * this.step;
      const next = sorted.findIndex(([at]) => at > s);
      const after = sorted[next < 0 ? 0 : next];
      const before = sorted.at(next < 0 ? -1 : next - 1);
      const gap = (after[0] - before[0] + this.length) % this.length || this.length;
      return mixNumber(before[1], after[1], ((s - before[0] + this.length) % this.length) / gap);
    });
  }
  smoothed(values, reach) {
    const blur = (list) => list.map((_, i) => {
      let sum = 0;
      for (let k = -reach; k <= reach; k += 1) sum += list[(i + k + list.length) % list.length];
      return sum / (2 * reach + 1);
    });
    return blur(blur(values));
  }

  // A point beside the road: metres to the right of the middle, and up.
  beside(sample, across, up = 0) {
    const held = clamp(across, -sample.half - 2, sample.half + 2); // what lies further out is level
    return add(add(sample.at, scale(sample.right, across)), [0, up - held * sample.bank, 0]);
  }

  // The nearest sample and how far to its right a point is.
  nearest([x, , z]) {
    let best = this.samples[0];
    let least = Infinity;
    for (const sample of this.samples) {
      const distance = (sample.at[0] - x) ** 2 + (sample.at[2] - z) ** 2;
      if (distance < least) [least, best] = [distance, sample];
    }
    return { sample: best, distance: Math.sqrt(least), across: dot(sub([x, 0, z], [best.at[0], 0, best.at[2]]), best.right) };
  }

  #layOut(points) {
    const corners = points.map(([name, [x, z, radius]], i) => {
      const [, [beforeX, beforeZ]] = points.at(i - 1);
      const [, [afterX, afterZ]] = points[(i + 1) % points.length];
      const into = normalize([x - beforeX, 0, z - beforeZ]);
      const out = normalize([afterX - x, 0, afterZ - z]);
      const turn = Math.atan2(out[0] * into[2] - out[2] * into[0], dot(into, out)); // positive to the right
      const tangent = Math.abs(Math.tan(turn / 2) * radius);
      return { name, x, z, radius, into, turn, start: [x - into[0] * tangent, z - into[2] * tangent], end: [x + out[0] * tangent, z + out[2] * tangent], out };
    });
    const path = [];
    let s = 0;
    corners.forEach((corner, i) => {
      const bend = Math.abs(corner.turn) * corner.radius;
      this.corners[corner.name] = s + bend / 2;
      path.push({ from: s, end: (s += bend), at: corner.start, heading: corner.into, curve: Math.sign(corner.turn) / corner.radius });
      const next = corners[(i + 1) % corners.length].start;
      const straight = (next[0] - corner.end[0]) * corner.out[0] + (next[1] - corner.end[1]) * corner.out[2];
      if (straight < 0) throw new Error(`the bends at ${corner.name} and after it overlap by ${-straight.toFixed(1)} m`);
      path.push({ from: s, end: (s += straight), at: corner.end, heading: corner.out, curve: 0 });
    });
    return path;
  }
}

function placeOn(path, s) {
  const piece = path.find(({ end }) => s < end) ?? path.at(-1);
  const run = s - piece.from;
  const { at: [x, z], heading, curve } = piece;
  const turn = run * curve;
  const ahead = curve ? Math.sin(turn) / curve : run;
  const aside = curve ? (1 - Math.cos(turn)) / curve : 0;
  return { x: x + heading[0] * ahead + heading[2] * aside, z: z + heading[2] * ahead - heading[0] * aside, curve };
}
