import { Mesh, normalOf } from '../../lib/mesh.mjs';
import { add, dot, length, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { buildings } from './buildings.mjs';
import { landmarks } from './landmarks.mjs';
import { bases } from './moving.mjs';
import { props as common } from './props.mjs';

const props = { ...common, ...landmarks, ...bases };

const degrees = (x, z) => (Math.atan2(x, z) * 180) / Math.PI;

const clearance = 4.5;  // m over the road that stay free
const bumper = [0.3, 1.3]; // m over the ground, where cars run into things
const oneThing = 0.4;   // m between parts that are touched as one
const soft = new Set(['parasol', 'scrub']); // driven over
const loose = { lamp: 'lamp', desertLamp: 'desertLamp', parasol: 'umbrella', cone: 'cone', flag: 'flag', tree: 'tree', palm: 'palm' }; // these fly when they are hit, see loose.mjs
const lampReach = 2.5; // m from a lamp's foot to below its light

// Puts buildings and props along the line and keeps them out of one another's way.
export class Scenery {
  #taken = []; // { x, z, turn, width, depth } on the ground; buildings have a height too
  #built = []; // { spot, mesh, target }
  #widest;     // m from the road to a barrier

  lamps = []; // where they shine on the road, see lampLight.mjs
  moving = []; // what has parts that move, see moving.mjs: { kind, place, heading, size, options, lamp }
  loose = []; // what flies when it is hit: { kind, position, turn, light: the object that goes out then }
  posts = []; // boxes that cars run into: { place, turn, size }
  boards = []; // for posters: { place, turn }

  // `kept`: spots that are to stay free.
  constructor(line, source, sideAt, ground, meshAt, kept = []) {
    Object.assign(this, { line, source, sideAt, ground, meshAt, kept });
    this.#taken.push(...kept);
    this.#widest = Math.max(...source.sides.map(({ width }) => width));
  }

  build() {
    const { landmarks = [], stands = [], rows = [], fill = [] } = this.source;
    for (const landmark of landmarks) this.#placeLandmark(landmark);
    rows.forEach((row, i) => this.#placeRow(row, new Random(`${this.source.seed} row ${i}`)));
    stands.forEach((stand, i) => this.#placeStands(stand, new Random(`${this.source.seed} stand ${i}`)));
    fill.forEach((area, i) => this.#fill(area, new Random(`${this.source.seed} fill ${i}`)));
    for (const { spot, mesh, target } of this.#built) target.append(this.#withoutUnseen(mesh, spot));
  }

  // A building on its way: which of its windows are worth drawing is known when all stand.
  #raise(spot, mesh, y, target) {
    const standing = mesh.standing([spot.x, y, spot.z], spot.turn);
    spot.height = y + Math.max(...mesh.polygons.flatMap(({ points }) => points.map((point) => point[1]))) * 0.5; // towers get thinner
    this.#built.push({ spot, mesh: standing, target });
  }

  // Windows are kept a wall and a few storeys at a time, when some place of the road sees the middle of them.
  #withoutUnseen(mesh, spot) {
    const groups = new Map();
    const kept = new Mesh();
    for (const polygon of mesh.polygons) {
      if (!polygon.isDetail) {
        kept.polygons.push(polygon);
        continue;
      }
      const normal = normalOf(polygon.points);
      const key = [...normal.map((part) => Math.round(part * 10)), Math.floor(polygon.points[0][1] / 10)].join();
      if (!groups.has(key)) groups.set(key, { normal, polygons: [] });
      groups.get(key).polygons.push(polygon);
    }
    for (const { normal, polygons } of groups.values()) {
      const points = polygons.flatMap((polygon) => polygon.points);
      const centre = scale(points.reduce(add), 1 / points.length);
      const top = Math.max(...points.map((point) => point[1]));
      if (this.#isSeen(add([centre[0], top, centre[2]], scale(normal, 0.3)), normal, spot)) kept.polygons.push(...polygons);
    }
    return kept;
  }
  #isSeen(point, normal, own) {
    const others = this.#taken.filter((box) => box.height && box !== own);
    for (let i = 0; i < this.line.count; i += 4) {
      const eye = add(this.line.samples[i].at, [0, 4, 0]);
      const way = sub(eye, point);
      if (dot(way, normal) > 0 && length(way) < 800 && !others.some((box) => hides(box, point, eye))) return true;
    }
    return false;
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
    this.#stand(kind, props[kind]?.(random, options).standing(place, heading, size), place, heading);
    if (kind in bases) this.moving.push({ kind, place, heading, size, options });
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
      const spot = { x, z, turn, width, depth };
      if (!this.#claim(spot)) {
        s += 4;
        continue;
      }
      const front = this.line.beside(sample, way * reach);
      const base = Math.max(front[1], this.ground.surface(x, z));
      this.#raise(spot, make(random, { width, depth }), base, this.meshAt(x, z));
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
        if (this.kept.some((spot) => overlap({ x, z, turn: 0, width: 4, depth: 4 }, spot, 0))) continue;
        if (isBehind) {
          if (!this.#claim({ x, z, turn: 0, width: 2.5, depth: 2.5 })) continue;
          place[1] = this.ground.surface(x, z);
        }
        const heading = degrees(-way * sample.right[0], -way * sample.right[2]) + turn;
        const standing = random.pick(kinds);
        const lamp = { index: sample.index, way, across: across - way * lampReach };
        if (standing === 'lamp') this.lamps.push(lamp);
        const isLoose = !isBehind && standing in loose;
        const moved = standing in bases && { kind: standing, place, heading, size: 1, options, lamp };
        if (isLoose) this.loose.push({ kind: loose[standing], position: place, turn: heading, light: moved && `/Moving/${standing}_${this.moving.filter(({ kind }) => kind === standing).length}` });
        else this.#stand(standing, props[standing]?.(random, options).standing(place, heading), place, heading);
        if (moved) this.moving.push(moved);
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
        const spot = { ...place, ...size };
        if (!this.#claim(spot, isBuilding ? 3 : 0.5)) continue;
        const y = this.ground.surface(place.x, place.z);
        if (isBuilding) this.#raise(spot, buildings[kind].make(random, { ...size, isFar, ...(floors && { floors: random.integer(...floors) }) }), y, this.meshAt(place.x, place.z));
        else this.#stand(kind, props[kind]?.(random).standing([place.x, y, place.z], place.turn), [place.x, y, place.z]);
      }
  }

  // A prop where it belongs. One that reaches into what is kept free is left out; one that cars would drive through is an error.
  #stand(kind, mesh, place, turn = 0) {
    const [x, , z] = place;
    if (!mesh) throw new Error(`there is no "${kind}"`);
    const points = mesh.polygons.flatMap((polygon) => polygon.points);
    if (this.#reachesKept(points)) return;
    const radius = Math.max(...points.map((point) => Math.hypot(point[0] - x, point[2] - z)));
    const { sample, distance } = this.line.nearest([x, 0, z]);
    if (radius > distance - sample.half)
      for (const point of points) {
        const { sample: { at, half, s }, distance: away } = this.line.nearest(point);
        const above = point[1] - at[1];
        if (away < half && above > 0.3 && above < clearance) throw new Error(`the ${kind} at [${Math.round(x)}, ${Math.round(z)}] stands in the road, ${Math.round(s)} m after its first corner`);
      }
    if (!soft.has(kind) && distance - radius < sample.half + this.#widest) this.#addPosts(mesh, place, turn);
    this.meshAt(x, z).append(mesh);
    if (kind === 'board') this.boards.push({ place, turn });
  }

  #reachesKept(points) {
    const [[west, east], [south, north]] = [0, 2].map((axis) => {
      const values = points.map((point) => point[axis]);
      return [Math.min(...values), Math.max(...values)];
    });
    return this.kept.some((spot) => overlap({ x: (west + east) / 2, z: (south + north) / 2, turn: 0, width: east - west, depth: north - south }, spot, 0));
  }

  // A box around each part that stands at the height of a car, between the road and the barrier.
  #addPosts(mesh, place, turn) {
    const parts = [];
    for (const { points } of mesh.polygons) {
      const level = between(points.map((point) => yaw(sub(point, place), -turn)), ...bumper);
      if (!level.length) continue;
      const span = [0, 2].map((axis) => [Math.min(...level.map((point) => point[axis])), Math.max(...level.map((point) => point[axis]))]);
      const isNear = (part) => span.every(([low, high], i) => low < part[i][1] + oneThing && high > part[i][0] - oneThing);
      for (const near of parts.filter(isNear)) {
        near.forEach(([low, high], i) => { span[i] = [Math.min(span[i][0], low), Math.max(span[i][1], high)]; });
        parts.splice(parts.indexOf(near), 1);
      }
      parts.push(span);
    }
    for (const [[left, right], [back, front]] of parts) {
      const at = add(yaw([(left + right) / 2, 0, (back + front) / 2], turn), place);
      const { sample, distance, across } = this.line.nearest(at);
      const reach = Math.min(right - left, front - back) / 2; // a broad one may stand behind the barrier and in front of it
      if (distance - reach > sample.half + this.sideAt(sample.index, across < 0 ? 'left' : 'right').width) continue;
      const height = 4; // which the camera, too, keeps clear of
      this.posts.push({ place: add(at, [0, height / 2 - 0.3, 0]), turn, size: [Math.max(right - left, 0.2), height, Math.max(front - back, 0.2)] });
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

// What of a polygon lies between two heights.
function between(points, low, high) {
  const kept = points.filter(([, y]) => y >= low && y <= high);
  points.forEach((from, i) => {
    const to = points[(i + 1) % points.length];
    for (const y of [low, high]) if ((from[1] - y) * (to[1] - y) < 0) kept.push(add(from, scale(sub(to, from), (y - from[1]) / (to[1] - from[1]))));
  });
  return kept;
}

function cornersOf({ x, z, turn, width, depth }, room) {
  return [[1, 1], [1, -1], [-1, -1], [-1, 1]].map(([a, b]) => {
    const [dx, , dz] = yaw([a * (width / 2 + room), 0, b * (depth / 2 + room)], turn);
    return [x + dx, z + dz];
  });
}

// Whether a box stands between two points.
function hides(box, from, to) {
  const [start, end] = [from, to].map(([x, , z]) => yaw([x - box.x, 0, z - box.z], -box.turn));
  let [enter, leave] = [0, 1];
  for (const [axis, half] of [[0, box.width / 2], [2, box.depth / 2]]) {
    const way = end[axis] - start[axis];
    if (Math.abs(way) < 1e-6) {
      if (Math.abs(start[axis]) > half) return false;
      continue;
    }
    const [a, b] = [(-half - start[axis]) / way, (half - start[axis]) / way];
    enter = Math.max(enter, Math.min(a, b));
    leave = Math.min(leave, Math.max(a, b));
  }
  const heightAt = (t) => from[1] + (to[1] - from[1]) * t;
  return enter < leave && Math.max(heightAt(enter), heightAt(leave)) < box.height;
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
