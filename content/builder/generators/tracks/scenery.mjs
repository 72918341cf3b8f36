import { Random, yaw } from '../../lib/vector.mjs';
import { buildings } from './buildings.mjs';
import { props } from './props.mjs';

const degrees = (x, z) => (Math.atan2(x, z) * 180) / Math.PI;

// Puts buildings and props along the line and keeps them out of one another's way.
export class Scenery {
  #taken = []; // { x, z, turn, width, depth } on the ground

  constructor(line, source, sideAt, ground, meshAt) {
    Object.assign(this, { line, source, sideAt, ground, meshAt });
  }

  build() {
    const { landmarks = [], stands = [], rows = [], fill = [] } = this.source;
    for (const landmark of landmarks) this.#placeLandmark(landmark);
    rows.forEach((row, i) => this.#placeRow(row, new Random(`${this.source.seed} row ${i}`)));
    stands.forEach((stand, i) => this.#placeStands(stand, new Random(`${this.source.seed} stand ${i}`)));
    fill.forEach((area, i) => this.#fill(area, new Random(`${this.source.seed} fill ${i}`)));
  }

  // Either "at" a point of the map, or "by" a place of the road, `across` metres to the right of its middle.
  #placeLandmark({ kind, at, by, across = 0, turn = 0, size = 1, clear = 0, y, options }) {
    const random = new Random(`${this.source.seed} ${kind} ${at ?? by}`);
    let [place, heading] = [null, turn];
    if (by) {
      const sample = this.line.sample(this.line.index(by));
      place = this.line.beside(sample, across, 0);
      heading += degrees(-sample.forward[0], -sample.forward[2]);
    } else place = [at[0], y ?? this.ground.surface(...at), at[1]];
    if (clear) this.#taken.push({ x: place[0], z: place[2], turn: 0, width: clear * 2, depth: clear * 2 });
    this.meshAt(place[0], place[2]).append(props[kind](random, options).standing(place, heading, size));
  }

  // Houses shoulder to shoulder behind the barrier, facing the road.
  #placeRow({ side, from, to, kinds, setback = 0, gap = 0 }, random) {
    const way = side === 'left' ? -1 : 1;
    const start = this.line.distance(from);
    const length = (this.line.distance(to) - start + this.line.length) % this.line.length;
    for (let s = 0; s < length; ) {
      const { make, width: widths, depth: depths } = buildings[random.pick(kinds)];
      const [width, depth] = [random.between(...widths), random.between(...depths)];
      const sample = this.line.sample(Math.round((start + s + width / 2) / this.line.step));
      const { reach } = this.sideAt(sample.index, side);
      const across = way * (reach + setback + depth / 2);
      const [x, , z] = this.line.beside(sample, across);
      const turn = degrees(-way * sample.right[0], -way * sample.right[2]);
      if (!this.#claim({ x, z, turn, width, depth })) {
        s += 4;
        continue;
      }
      const front = this.line.beside(sample, way * reach);
      const base = Math.max(front[1], this.ground.surface(x, z));
      this.meshAt(x, z).append(make(random, { width, depth }).standing([x, base, z], turn));
      s += width + gap + random.between(0.1, 0.6);
    }
  }

  // One thing again and again; "out" counts from the road's edge, "behind" from behind the barrier.
  #placeStands({ side, from, to, kind, kinds = [kind], every, out, behind, spread = 0, turn = 0, options }, random) {
    const start = this.line.distance(from);
    const length = (this.line.distance(to) - start + this.line.length) % this.line.length || this.line.length;
    for (const one of side === 'both' ? ['left', 'right'] : [side]) {
      const way = one === 'left' ? -1 : 1;
      for (let s = every / 2; s < length; s += every) {
        const sample = this.line.sample(Math.round((start + s + random.between(-spread, spread)) / this.line.step));
        const { reach } = this.sideAt(sample.index, one);
        const isBehind = behind !== undefined;
        const across = way * (isBehind ? reach + behind + random.between(0, spread) : sample.half + out);
        const place = this.line.beside(sample, across, 0.05);
        const [x, , z] = place;
        if (isBehind) {
          if (!this.#claim({ x, z, turn: 0, width: 2.5, depth: 2.5 })) continue;
          place[1] = this.ground.surface(x, z);
        }
        const heading = degrees(-way * sample.right[0], -way * sample.right[2]) + turn;
        this.meshAt(x, z).append(props[random.pick(kinds)](random, options).standing(place, heading));
      }
    }
  }

  // Whatever fits into an area: a jittered grid of buildings or props.
  #fill({ area: [x0, z0, x1, z1], kinds, every, isFar = false, chance = 1, floors }, random) {
    for (let x = x0; x < x1; x += every)
      for (let z = z0; z < z1; z += every) {
        const kind = random.pick(kinds);
        const place = { x: x + random.between(-0.3, 0.3) * every, z: z + random.between(-0.3, 0.3) * every, turn: Math.round(random.between(-8, 8)) + 90 * random.integer(0, 3) };
        if (!random.chance(chance)) continue;
        const isBuilding = kind in buildings;
        const { width: widths = [3, 3], depth: depths = [3, 3] } = buildings[kind] ?? {};
        const size = { width: random.between(...widths), depth: random.between(...depths) };
        if (!this.#claim({ ...place, ...size }, isBuilding ? 3 : 0.5)) continue;
        const y = this.ground.surface(place.x, place.z);
        const made = isBuilding ? buildings[kind].make(random, { ...size, isFar, ...(floors && { floors: random.integer(...floors) }) }) : props[kind](random);
        this.meshAt(place.x, place.z, isFar).append(made.standing([place.x, y, place.z], place.turn));
      }
  }

  // Takes the ground when it is dry and nobody's, the road's strip included.
  #claim(spot, room = 0.1) {
    const corners = cornersOf(spot, 0);
    if (corners.some(([x, z]) => this.ground.isWater(x, z, 1.5))) return false;
    for (const sample of this.line.samples) {
      const [dx, , dz] = yaw([sample.at[0] - spot.x, 0, sample.at[2] - spot.z], -spot.turn);
      const [outX, outZ] = [Math.max(0, Math.abs(dx) - spot.width / 2), Math.max(0, Math.abs(dz) - spot.depth / 2)];
      const distance = Math.hypot(outX, outZ);
      if (distance > 40) continue;
      const side = (spot.x - sample.at[0]) * sample.right[0] + (spot.z - sample.at[2]) * sample.right[2] < 0 ? 'left' : 'right';
      if (distance < this.sideAt(sample.index, side).reach - 0.3) return false;
    }
    if (this.#taken.some((other) => overlap(spot, other, room))) return false;
    this.#taken.push(spot);
    return true;
  }
}

function cornersOf({ x, z, turn, width, depth }, room) {
  return [[1, 1], [1, -1], [-1, -1], [-1, 1]].map(([a, b]) => {
    const [dx, , dz] = yaw([a * (width / 2 + room), 0, b * (depth / 2 + room)], turn);
    return [x + dx, z + dz];
  });
}

// Two turned rectangles overlap unless some side of one has the other beyond it.
function overlap(a, b, room) {
  if (Math.hypot(a.x - b.x, a.z - b.z) > (a.width + a.depth + b.width + b.depth) / 2 + room) return false;
  const [first, second] = [cornersOf(a, room), cornersOf(b, 0)];
  return [a.turn, a.turn + 90, b.turn, b.turn + 90].every((turn) => {
    const [ax, , az] = yaw([0, 0, 1], turn);
    const spans = [first, second].map((corners) => corners.map(([x, z]) => x * ax + z * az));
    return Math.max(...spans[0]) > Math.min(...spans[1]) && Math.max(...spans[1]) > Math.min(...spans[0]);
  });
}
