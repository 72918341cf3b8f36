import { add, length, Random, scale } from '../../lib/vector.mjs';
import { kinds } from './loose.mjs';
import { vergeHeight } from './road.mjs';
import { isOnShortcut } from './shortcuts.mjs';

// Where things that fly stand along a track: in small sets that tell what goes on there, beside the road, along its
// edge and on the kerbs of bends; never in a lane, at a pickup, or in something else.

const back = -90; // turn that looks to those who come on its side of the road

// [kind, metres along the road, metres further from it, turn]
const sets = {
  cafe: [['umbrella', 0, 0.3], ['chair', -0.95, 0.2, 80], ['chair', 0.9, 0.5, -70], ['signBoard', 2.7, -0.5, 20]],
  street: [['postBox', 0, 0.5], ['wheelieBin', 1.7, 0.6, -8], ['wheelieBin', 2.5, 0.6, 6]],
  corner: [['streetBin', 0, 0.2], ['signBoard', 1.8, 0, -15]],
  delivery: [['crates', 0, 0.4, 8], ['crates', 2.3, 0.6, -20], ['wheelieBin', 4, 0.5]],
  works: [['cone', -3.8, -0.5], ['trestle', -2.3, 0], ['trestle', 0, 0.1, 3], ['trestle', 2.3, 0, -4], ['cone', 3.8, -0.5], ['oilCan', 0.9, 1.2]],
  fence: [['plasticBarrier', -3.1, 0], ['plasticBarrier', -1.55, 0.05, 2], ['plasticBarrier', 0, 0, -2], ['plasticBarrier', 1.55, 0.05, 3], ['cone', 3, -0.3]],
  yard: [['waterTank', 0, 0.8, 5], ['oilCan', 1.5, 0.4], ['oilCan', 2.2, 0.7], ['oilCan', 1.8, 1.3], ['crates', -2.3, 0.7, 12]],
  cans: [['oilCan', 0, 0], ['oilCan', 0.75, 0.25], ['oilCan', 0.3, 0.8]],
  stall: [['umbrella', 0, 0.5], ['crates', 1.7, 0.7, -12], ['signBoard', -1.8, -0.3, 25], ['chair', -0.9, 0.8, 40]],
  beach: [['umbrella', 0, 0.8], ['deckChair', -1.3, 0.9, 12], ['deckChair', 1.4, 0.8, -14], ['ball', 2.7, 0], ['tube', -3, 0.4, 20]],
  surf: [['surfBoard', 0, 0.8, -10], ['surfBoard', 0.8, 0.9, 8], ['surfBoard', 1.6, 0.8, 4], ['ball', 3, 0.2]],
  banner: [['banner', 0, 0.8]],
  cones: [['cone', -4, 0], ['cone', -2, 0], ['cone', 0, 0], ['cone', 2, 0], ['cone', 4, 0]],
};

// What suits a verge, by map, unless the track names its own sets.
const suited = {
  CITY: {
    pavement: ['cafe', 'street', 'corner', 'delivery', 'banner'], promenade: ['cafe', 'corner', 'banner'], grass: ['banner', 'cones', 'corner'],
    gravel: ['works', 'fence', 'cones', 'cans'], sand: ['beach', 'surf', 'beach'], deck: ['cones'],
  },
  DESERT: { sand: ['cans', 'yard', 'banner', 'cones', 'stall', 'delivery'], gravel: ['yard', 'works', 'fence', 'delivery', 'stall'], deck: ['cones'] },
};
const onRoad = ['cones', 'cones', 'cans', 'ball', 'crates']; // along the edge, outside of the lanes
const single = { ball: [['ball', 0, 0]], crates: [['crates', 0, 0, back]] };

const every = 56;           // m between two sets of a side
const innermost = 2.7;      // m from the road's edge: lamps and parked cars stand nearer
const deepest = 1.5;        // m that a set reaches back
const laneEnd = 5.1;        // m from the middle of the road that traffic needs, with some room
const aroundPickups = 24;   // m of road that stay clear for those who drive at one
const sharp = 1 / 60;       // curve of bends whose kerbs have posts
const [gridBehind, gridAhead] = [25, 110]; // m around the finish line that stay clear on the road

const degrees = ([x, , z]) => (Math.atan2(x, z) * 180) / Math.PI;
const round = (value) => Math.round(value * 1000) / 1000;

export class LooseSets {
  #taken; // { x, z, radius }
  #placed = [];

  // `taken`: what stands there already; `goals`: pickups and barriers on the road, which drivers have to reach or to see.
  constructor(line, source, sideAt, taken, goals) {
    Object.assign(this, { line, source, sideAt, goals });
    this.#taken = [...taken];
    this.random = new Random(`${source.seed} loose`);
  }

  build(lamps) {
    for (const { kind, position, turn, light } of lamps) this.#add(kind, position, turn, light);
    this.#atCrossings();
    this.#atTheFinish();
    this.#inBends();
    for (const side of ['left', 'right']) {
      this.#alongRoad(side);
      this.#onRoad(side);
    }
    return this.#placed;
  }

  #add(kind, position, turn, light) {
    const [x, , z] = position;
    const look = this.random.integer(1, kinds[kind].looks ?? 1);
    this.#taken.push({ x, z, radius: kinds[kind].room ?? 0.5, isLoose: true });
    this.#placed.push({ name: `${kind}_${this.#placed.length}`, template: `tracks/loose/${kind}_${look}.json`, position: position.map(round), rotation: [0, round(turn), 0], ...(light && { set: { 'InteractableObjectsCollisionController.emissionLight': light } }) });
  }

  // `out`: metres from the road's edge; `turn` 0 looks to the road; `along`: metres past the sample.
  #stand(kind, index, side, out, { turn = 0, along = 0 } = {}) {
    const way = side === 'left' ? -1 : 1;
    const sample = this.line.sample(index);
    const { rule, width } = this.sideAt(index, side);
    const isOutside = out > 0;
    if (out > width - 0.6) return;
    const up = out > 1 ? vergeHeight(rule) : isOutside ? 0.05 : 0.005;
    const position = add(this.line.beside(sample, way * (sample.half + out), up), scale(sample.forward, along));
    const [x, , z] = position;
    const radius = kinds[kind].room ?? 0.5;
    const isInTheWay = (other) => Math.hypot(other.x - x, other.z - z) < other.radius + (other.isLoose ? radius : kinds[kind].reach ?? radius);
    if (this.#taken.some(isInTheWay) || isOnShortcut(this.line, this.source, position)) return;
    this.#add(kind, position, degrees(sample.right.map((part) => -way * part)) + turn);
  }

  #standSet(set, index, side, out) {
    for (const [kind, along, back, turn] of set) {
      const steps = Math.round(along / this.line.step);
      this.#stand(kind, index + steps, side, out + back, { turn, along: along - steps * this.line.step });
    }
  }

  #isClear(index) {
    const { at } = this.line.sample(index);
    const past = ((index - this.line.index(this.source.start) + this.line.count * 1.5) % this.line.count - this.line.count / 2) * this.line.step;
    return (past < -gridBehind || past > gridAhead) && this.goals.every((goal) => length([goal[0] - at[0], 0, goal[2] - at[2]]) > aroundPickups);
  }

  #alongRoad(side) {
    const { map } = this.source.race;
    for (let s = 12; s < this.line.length - 12; s += every * this.random.between(0.7, 1.3)) {
      const index = Math.round(s / this.line.step);
      const { rule, width } = this.sideAt(index, side);
      const fitting = (rule.verge !== 'deck' && this.source.loose) || suited[map][rule.verge];
      const out = Math.min(innermost, width - 0.7 - deepest);
      if (!fitting || out < 0.9) continue;
      this.#standSet(sets[this.random.pick(fitting)], index, side, out);
    }
  }

  // On straights that are wide enough for both lanes beside it.
  #onRoad(side) {
    for (let s = 40; s < this.line.length; s += 70 * this.random.between(0.7, 1.3)) {
      const index = Math.round(s / this.line.step);
      const { half, curve } = this.line.sample(index);
      const name = this.random.pick(onRoad);
      if (half - 0.7 < laneEnd || Math.abs(curve) > 1 / 400 || !this.#isClear(index)) continue;
      this.#standSet(single[name] ?? sets[name].map(([kind, along]) => [kind, along, 0, back]), index, side, -0.6);
    }
  }

  // Posts along the kerb on the inside, which cost whoever cuts the bend.
  #inBends() {
    for (let index = 0; index < this.line.count; index += 3) {
      const { curve } = this.line.sample(index);
      if (Math.abs(curve) > sharp) this.#stand('pillarCone', index, curve > 0 ? 'right' : 'left', 1.15);
    }
  }

  // Each signal looks back at those who come to the crossing on its side.
  #atCrossings() {
    for (const place of this.source.crossings ?? [])
      for (const [side, along] of [['right', -6], ['left', 6]]) this.#stand('trafficSignal', this.line.index(place), side, 1.2, { turn: back, along });
  }

  #atTheFinish() {
    for (const side of ['left', 'right']) for (const along of [-5, 3]) this.#stand('popper', this.line.index(this.source.start), side, 1.3, { along });
  }
}

