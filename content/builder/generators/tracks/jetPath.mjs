import { Random } from '../../lib/vector.mjs';
import { fly } from './flight.mjs';

// The jet's round over a track: as low over the road as its late steering lets it be, and clear of houses and masts.

const [room, clearance] = [11, 6]; // m to the jet's sides, and over what it passes
const lowest = 14;                 // m over the road that it steers for
const ahead = 450;                 // m from the start line to where it begins
const frames = [1 / 30, 1 / 60];   // s; it has to be clear at either
const tries = { first: 80, best: 600 };

export class JetPath {
  constructor(line, start, skyline, seed) { Object.assign(this, { line, start, skyline, random: new Random(`${seed} jet`), roads: new Map() }); }

  find() {
    const candidates = [...this.#rounds(), ...this.#circles()].map((path) => this.#improve(this.#level(path), tries.first)).sort((a, b) => a.cost - b.cost);
    return this.#improve(candidates[0].path, tries.best).path;
  }

  // After the road, with its bends cut by more or less. Cars are faster: it begins so far ahead of them that they catch up
  // with it soon, and not a lap later.
  #rounds() {
    return [[50, 14], [50, 26], [50, 40]].map(([gap, smooth]) => { // m from point to point, samples that are smoothed over
      const axes = [0, 2].map((axis) => this.line.smoothed(this.line.samples.map(({ at }) => at[axis]), smooth));
      const count = Math.round(this.line.length / gap);
      const first = this.start + Math.round(ahead / this.line.step);
      return Array.from({ length: count }, (_, i) => {
        const [x, z] = axes.map((values) => values[(first + Math.round((i * this.line.count) / count)) % this.line.count]);
        return [x, 0, z];
      });
    });
  }

  // Where houses leave no room for those: again and again over a part of the road, where they are lowest.
  #circles() {
    const circles = [];
    for (let i = 0; i < this.line.count; i += 6)
      for (const radius of [70, 90, 130, -70, -90, -130]) { // m, to the right or the left
        const { at, forward, right } = this.line.sample(i);
        const path = Array.from({ length: 8 }, (_, k) => {
          const angle = (k * Math.PI) / 4;
          const [along, aside] = [Math.sin(angle) * Math.abs(radius), (1 - Math.cos(angle)) * radius];
          return [at[0] + forward[0] * along + right[0] * aside, 0, at[2] + forward[2] * along + right[2] * aside];
        });
        const tops = path.map((place) => this.skyline.top(place, 16) - this.#road(place).height);
        const away = path.reduce((sum, place) => sum + Math.min(this.#road(place).distance, 100), 0) / path.length;
        circles.push({ path, cost: Math.max(...tops, lowest) + away * 0.6 });
      }
    return circles.sort((a, b) => a.cost - b.cost).filter((_, i) => i % 4 === 0).slice(0, 4).map(({ path }) => path);
  }

  #level(path) {
    const top = Math.max(...frames.flatMap((frame) => fly(path, { frame }).map((place) => this.skyline.top(place, room))));
    return path.map(([x, , z]) => [x, top + clearance + 1, z]);
  }

  // Moves a few neighbours at a time, and keeps what is better.
  #improve(path, count) {
    let cost = this.#cost(path);
    for (let i = 0; i < count; i += 1) {
      const changed = this.#change(path, 1 - (i / count) * 0.8);
      if (!(this.#cost(changed, cost) < cost)) continue;
      cost = this.#cost(changed);
      path = changed;
    }
    return { path, cost };
  }

  #change(path, most) {
    const { random } = this;
    const [middle, reach] = [random.integer(0, path.length - 1), random.integer(0, 2)];
    const isAside = random.next() < 0.4;
    const way = [isAside ? random.between(-25, 25) : 0, random.between(-40, 20), isAside ? random.between(-25, 25) : 0];
    return path.map((point, i) => {
      const steps = Math.min(Math.abs(i - middle), path.length - Math.abs(i - middle));
      if (steps > reach) return point;
      const [x, y, z] = point.map((value, axis) => value + way[axis] * most * (1 - steps / (reach + 1)));
      return [x, Math.max(y, this.#road([x, y, z]).height + lowest), z];
    });
  }

  // Infinite where it would touch anything. What isn't below `limit` needn't be flown at every frame rate.
  #cost(path, limit = Infinity) {
    let cost = 0;
    for (const frame of frames) {
      if (cost >= limit) return cost;
      const places = fly(path, { frame });
      if (places.some((place) => this.skyline.top(place, room) + clearance > place[1])) return Infinity;
      cost = Math.max(cost, places.reduce((sum, place) => sum + this.#dullness(place), 0) / places.length);
    }
    return cost;
  }
  // Metres over the road, and most of those away from it.
  #dullness(place) {
    const { height, distance } = this.#road(place);
    return Math.max(place[1] - height, lowest) + Math.min(Math.max(distance - 25, 0), 60) * 0.6;
  }

  // The nearest of it, looked for once in 10 m.
  #road([x, , z]) {
    const key = `${Math.round(x / 10)},${Math.round(z / 10)}`;
    if (!this.roads.has(key)) {
      const { sample, distance } = this.line.nearest([x, 0, z]);
      this.roads.set(key, { height: sample.at[1], distance });
    }
    return this.roads.get(key);
  }
}
