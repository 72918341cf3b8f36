import { add, Random, scale } from '../../lib/vector.mjs';
import { drive, drivers } from './driver.mjs';
import { fly } from './flight.mjs';

// The jet's round over a track: towards the cars, so that they meet it again and again, as low over the road as its late
// steering lets it be, and clear of houses and masts.

const [room, clearance] = [9, 5];  // m to the jet's sides, and over what it passes
const [lowest, least] = [14, 9];   // m over the road that it steers for, and that it is at its lowest
const frames = [1 / 24, 1 / 37, 1 / 60]; // s; it has to be clear at all of them
const tries = { first: 40, best: 400 };
const delays = [0, 2.5, 5]; // s after the start that it may begin
const [nearest, farthest] = [8, 200]; // m before a car from where it is seen well
const [widest, steepest] = [0.8, 0.42]; // of the picture from there, as metres a metre ahead

export class JetPath {
  constructor(line, grid, skyline, { name, seed, jet }) { Object.assign(this, { line, grid, skyline, name, way: jet, random: new Random(`${seed} jet`), roads: new Map() }); }

  find() {
    if (this.way) return this.#wellTimed(this.#raised(this.way));
    const candidates = [...this.#rounds(), ...this.#circles()].map((path) => this.#improve(this.#level(path), tries.first)).sort((a, b) => a.cost - b.cost);
    return this.#wellTimed(this.#improve(candidates[0].path, tries.best).path);
  }

  // Along the road, with its bends cut by more or less.
  #rounds() {
    return [[50, 14], [50, 26], [50, 40]].map(([gap, smooth]) => { // m from point to point, samples that are smoothed over
      const axes = [0, 2].map((axis) => this.line.smoothed(this.line.samples.map(({ at }) => at[axis]), smooth));
      const count = Math.round(this.line.length / gap);
      return Array.from({ length: count }, (_, i) => {
        const [x, z] = axes.map((values) => values[Math.round(((count - 1 - i) * this.line.count) / count)]);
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
          return add(at, add(scale(forward, -Math.sin(angle) * Math.abs(radius)), scale(right, (1 - Math.cos(angle)) * radius)));
        }).map(([x, , z]) => [x, 0, z]);
        const tops = path.map((place) => this.skyline.top(place, 16) - this.#road(place).height);
        const away = path.reduce((sum, place) => sum + Math.min(this.#road(place).distance, 100), 0) / path.length;
        circles.push({ path, cost: Math.max(...tops, lowest) + away * 0.6 });
      }
    return circles.sort((a, b) => a.cost - b.cost).filter((_, i) => i % 4 === 0).slice(0, 4).map(({ path }) => path);
  }

  #level(path) {
    const top = Math.max(...frames.flatMap((frame) => fly(path, frame).map((place) => this.skyline.top(place, room))));
    return path.map(([x, , z]) => [x, top + clearance + 1, z]);
  }
  // As it was authored, or higher where something stands in its way since then.
  #raised(path) {
    const before = path;
    for (let blocked; (blocked = frames.flatMap((frame) => fly(path, frame).filter((place) => this.#touches(place)))).length;) {
      const near = new Set(blocked.flatMap(([x, , z]) => {
        const away = path.map((point) => Math.hypot(point[0] - x, point[2] - z));
        return [...away.keys()].sort((a, b) => away[a] - away[b]).slice(0, 2);
      }));
      path = path.map((point, i) => (near.has(i) ? add(point, [0, 2, 0]) : point));
    }
    if (path !== before) console.log(`content: something stands in the way of the jet over ${this.name}, which could fly: ${JSON.stringify(path)}`);
    return path;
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

  #touches(place) {
    return Math.max(this.skyline.top(place, room) + clearance, this.#road(place).height + least) > place[1];
  }
  // Infinite where it would touch anything. What isn't below `limit` needn't be flown at every frame rate.
  #cost(path, limit = Infinity) {
    let cost = 0;
    for (const frame of frames) {
      if (cost >= limit) return cost;
      const places = fly(path, frame);
      if (places.some((place) => this.#touches(place))) return Infinity;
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

  // ---- when it is where ----

  // The same round, begun where most drivers see it best.
  #wellTimed(path) {
    const begun = path.map((_, i) => [...path.slice(i), ...path.slice(0, i)]).filter((other) => this.#cost(other) < Infinity);
    return begun.map((other) => ({ other, seconds: this.#secondsSeen(other) })).sort((a, b) => b.seconds - a.seconds)[0].other;
  }

  // Of a race: the fewest, and a little for those of all others.
  #secondsSeen(path) {
    const drives = drivers.map((driver) => drive(this.line, this.grid, driver));
    const places = fly(path, frames[0], drives[0].length / 3);
    const all = drives.flatMap((driven) => delays.map((delay) => {
      const whenSeen = driven.slice(delay * 3).filter((metres, i) => places[i] && this.#isSeen(places[i], this.line.sample(this.grid + Math.round(metres / this.line.step))));
      return whenSeen.length / 3;
    }));
    return Math.min(...all) + all.reduce((sum, seconds) => sum + Math.min(seconds, 8), 0) / all.length / 4;
  }
  #isSeen(place, { at, forward, right }) {
    const eye = add(at, [0, 3, 0]);
    const way = place.map((value, axis) => value - eye[axis]);
    const [ahead, aside] = [forward, right].map((axis) => way[0] * axis[0] + way[2] * axis[2]);
    if (ahead < nearest || ahead > farthest || Math.abs(aside) > ahead * widest || way[1] > ahead * steepest) return false;
    return Array.from({ length: 12 }, (_, i) => add(eye, scale(way, (i + 1) / 13))).every((point) => this.skyline.top(point) < point[1]);
  }
}
