// Places people beside a track, in small groups, with benches and towels for some of them.
//
// A track has up to 25 slots for people. The game leaves some of them empty. Each slot has the component CharacterHandler.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { props } from './props.mjs';
import { vergeHeight, wallFriction } from './road.mjs';

// What a person does: the values of CharacterHandler.characterType
const strolls = 0;
const talks = 1;
const doesAnything = 2;
const sunbathes = 3;
const sits = 4;

// The people of each group:
//   along   metres along the road, from the middle of the group; 0 if not set
//   closer  metres closer to the road than the group; 0 if not set
//   turn    degrees; 0 if not set: the person looks at the road
const groups = {
  stroller: [{ type: strolls }],
  couple: [{ type: strolls }, { type: strolls, closer: 0.85 }],
  talk: [{ type: talks, along: -0.5, closer: 0.2, turn: 90 }, { type: talks, along: 0.5, closer: 0.25, turn: -90 }],
  alone: [{ type: doesAnything }],
  bench: [{ type: sits, along: -0.45, closer: -0.15 }, { type: sits, along: 0.45, closer: -0.15 }],
  reader: [{ type: sits, along: -0.45, closer: -0.15 }],
  beach: [{ type: sunbathes, along: -1.9, closer: 0.6 }, { type: sunbathes, along: -0.4, closer: 0.9 }, { type: sunbathes, along: 1.6, closer: 0.5 }],
};
const groupsAtBarrier = new Set(['bench', 'reader', 'beach']); // all others stand further away from it, where players see them better

// The groups that are placed anywhere but on a beach. Small ones are listed more often: there are few slots, and no street should look empty.
const usualGroups = ['stroller', 'alone', 'stroller', 'talk', 'alone', 'reader', 'stroller', 'bench', 'couple'];

const maxSlots = 25;
const groupsPerLap = 16;
// Players look at these stretches before the race, so each gets a group of its own. Metres after the starting grid
const stretchesAtStart = [{ from: 12, to: 30 }, { from: 25, to: 50 }, { from: 45, to: 80 }];

const strollLength = 12;         // metres
const minBarrierDistance = 0.75; // metres
const minRoadDistance = 1.5;     // metres
const maxCurveForStrollers = 1 / 90; // they walk in a straight line
const maxCurveForOthers = 1 / 55;    // cars don't slide off the road here

const headingOf = ([x, , z]) => (Math.atan2(x, z) * 180) / Math.PI; // degrees
const roundToMillimetres = (value) => Math.round(value * 1000) / 1000;

// Returns the node "Characters" with all slots and the furniture. `posts` are things that stand beside the road already: { place, size }.
// `start` is the sample of the centre line at the starting grid. `way` is 1 if the race follows the centre line, otherwise -1.
export function placePeople({ line, source, sideAt, posts, start, way }) {
  return new People({ line, source, sideAt, posts, start, way }).build();
}

class People {
  #occupied; // { place, size }

  constructor({ line, source, sideAt, posts, start, way }) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.start = start;
    this.way = way;
    this.random = new Random(`${source.seed} people`);
    this.#occupied = [...posts];
  }

  build() {
    const slots = [];
    const furniture = [];
    for (const stretch of [...stretchesAtStart, ...this.#stretchesOfLap()]) {
      if (slots.length >= maxSlots) break;
      const people = this.#placeGroup('beach', stretch) ?? this.#placeGroup(this.random.pick(usualGroups), stretch);
      if (!people) continue;
      for (const person of people) {
        const slot = slotOf(person, `Slot_${slots.length}`);
        if (person.type === sunbathes) slots.unshift(slot); // the game fills the first slots most often
        else slots.push(slot);
        if (person.type === sunbathes) furniture.push(furnitureNode('towel', `Towel_${furniture.length}`, person.at, person.turn));
      }
      const [first] = people;
      if (first.type === sits) {
        const middleOfBench = add(first.at, yaw([-0.45, 0, 0], first.turn));
        furniture.push(furnitureNode('bench', `Bench_${furniture.length}`, middleOfBench, first.turn));
      }
    }
    return { name: 'Characters', children: [{ name: 'Slots', children: slots }, { name: 'Furniture', children: furniture }] };
  }

  // Returns the stretches of the lap that get one group each, in metres after the starting grid.
  #stretchesOfLap() {
    const toMetres = (part) => (part * this.line.length) / groupsPerLap;
    const stretches = Array.from({ length: groupsPerLap }, (_, i) => ({ from: toMetres(i + this.random.between(0.1, 0.5)), to: toMetres(i + 1.3) }));
    const [first, ...others] = stretches;
    return [{ from: stretchesAtStart.at(-1).to, to: first.to }, ...others];
  }

  // Finds the first position in a stretch that suits a group, and reserves it.
  // Returns the people with their positions, or undefined if there is no room.
  #placeGroup(groupName, { from, to }) {
    const firstSide = this.random.pick([-1, 1]);
    for (let s = from; s < to; s += 6)
      for (const side of [firstSide, -firstSide]) {
        const index = this.start + this.way * Math.round(s / this.line.step);
        const suits = groupName === 'beach' ? this.#isBeach(index, side) : this.#isSafe(index, side, groups[groupName]);
        const people = suits && this.#reservePositions(index, side, groupName);
        if (people) return people;
      }
    return undefined;
  }

  // ---- Positions. `side` is -1 for the left side of the road and 1 for the right ----

  #verge(index, side) { return this.sideAt(index, side < 0 ? 'left' : 'right'); }

  #pointBesideRoad(index, side, barrierDistance) {
    const sample = this.line.sample(index);
    const { rule, width } = this.#verge(index, side);
    return this.line.beside(sample, side * (sample.half + width - barrierDistance), vergeHeight(rule) + 0.01);
  }

  #isBeach(index, side) {
    const { rule, width } = this.#verge(index, side);
    if (rule.verge !== 'sand' || width < 5) return false;
    const [x, , z] = this.#pointBesideRoad(index, side, minBarrierDistance);
    return this.source.water.some(([x0, z0, x1, z1]) => x > x0 - 40 && x < x1 + 40 && z > z0 - 40 && z < z1 + 40);
  }

  // Returns true if there is room beside a straight enough part of the road.
  #isSafe(index, side, group) {
    const { rule, width } = this.#verge(index, side);
    const maxCurve = group[0].type === strolls ? maxCurveForStrollers : maxCurveForOthers;
    const isStraight = [-4, 0, 4].every((offset) => Math.abs(this.line.sample(index + offset).curve) < maxCurve);
    return width >= 4 && rule.barrier !== 'tires' && isStraight;
  }

  // Returns the people of a group: { at, ends, type, turn }. `ends` are the two ends of a stroller's way, and empty for all others.
  // Returns undefined if something stands there already.
  #reservePositions(index, side, groupName) {
    const people = this.#positionsOf(groupName, index, side);
    const neededPoints = people.flatMap(({ at, ends }) => [at, ...ends, ...pointsBetween(ends)]);
    if (!neededPoints.every((point) => this.#isFree(point))) return undefined;
    this.#occupied.push(...neededPoints.map((place) => ({ place, size: [2, 2, 2] })));
    return people;
  }

  #positionsOf(groupName, index, side) {
    const group = groups[groupName];
    const sample = this.line.sample(index);
    const { width } = this.#verge(index, side);
    const groupDepth = Math.max(...group.map(({ closer = 0 }) => closer));
    const inTheMiddle = Math.max(minBarrierDistance, Math.min(width * 0.5, width - minRoadDistance - groupDepth));
    const barrierDistance = groupsAtBarrier.has(groupName) ? minBarrierDistance : inTheMiddle;

    const alongRoad = scale(sample.forward, side);
    const towardsRoad = headingOf(scale(sample.right, -side));
    const halfStroll = Math.round(strollLength / 2 / this.line.step); // samples of the centre line
    return group.map(({ type, along = 0, closer = 0, turn = 0 }) => {
      const pointAt = (sampleIndex) => this.#pointBesideRoad(sampleIndex, side, barrierDistance + closer);
      const ends = type === strolls ? [pointAt(index - halfStroll), pointAt(index + halfStroll)] : [];
      const at = type === strolls ? scale(add(...ends), 0.5) : add(pointAt(index), scale(alongRoad, along));
      return { at, ends, type, turn: towardsRoad + turn };
    });
  }

  #isFree([x, , z]) {
    return this.#occupied.every(({ place, size }) => Math.hypot(place[0] - x, place[2] - z) > Math.hypot(size[0], size[2]) / 2 + 0.45);
  }
}

// Returns two points on the way of a stroller, or nothing for people who stay where they are.
function pointsBetween(ends) {
  if (!ends.length) return [];
  return [0.25, 0.75].map((part) => add(scale(ends[0], 1 - part), scale(ends[1], part)));
}

function slotOf({ at, ends, type, turn }, name) {
  return {
    name,
    position: at.map(roundToMillimetres),
    rotation: [0, ends.length ? 0 : roundToMillimetres(turn), 0],
    components: [{ type: 'CharacterHandler', characterType: type }],
    children: ends.map((end, i) => ({ name: `End_${i}`, position: sub(end, at).map(roundToMillimetres) })),
  };
}

function furnitureNode(kind, name, position, turn) {
  return { template: `tracks/${kind}.json`, name, position: position.map(roundToMillimetres), rotation: [0, roundToMillimetres(turn), 0] };
}

// ---- Furniture ----

// Writes the templates of the bench and the towel. Their origin is where the person sits or lies.
export function buildFurniture(write) {
  const viewOf = (name) => ({ type: 'MeshView', mesh: `tracks/${name}.mesh`, materials: { building: 'tracks/materials/building.json' }, isStatic: true });
  const backrestCollider = { type: 'BoxCollider', centre: [0, 0.45, -0.36], size: [2, 0.9, 0.1], friction: wallFriction };
  write('tracks/bench.mesh', props.bench().moved([0, 0, -0.09]).toFile());
  write('tracks/bench.json', JSON.stringify({ name: 'Bench', tag: 'Walls', layer: 'WallCollider', components: [viewOf('bench'), backrestCollider] }));
  write('tracks/towel.mesh', towelMesh().toFile());
  write('tracks/towel.json', JSON.stringify({ name: 'Towel', components: [{ ...viewOf('towel'), castsShadows: false }] }));
}

// Makes a flat towel with eight stripes.
function towelMesh() {
  const mesh = new Mesh();
  const stripeColours = ['#F7F2EA', '#1CC8B7'].map(colour);
  const halfWidth = 0.42;
  const height = 0.025;
  for (let i = 0; i < 8; i += 1) {
    const back = -0.95 + i * 0.25;
    const front = -0.7 + i * 0.25;
    mesh.face('building', stripeColours[i % 2], [-halfWidth, height, back], [-halfWidth, height, front], [halfWidth, height, front], [halfWidth, height, back]);
  }
  return mesh;
}
