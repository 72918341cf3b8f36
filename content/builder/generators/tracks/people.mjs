// Chooses where people can be beside a track. They are in small groups, some with a bench or with towels.
//
// Each person gets a slot, which is a node with the component CharacterHandler. For each race, the game fills most of the slots with
// people, up to 20. It goes through the slots in their order.
import { Mesh } from '../../lib/mesh.mjs';
import { add, colour, Random, scale, sub, yaw } from '../../lib/vector.mjs';
import { props } from './props.mjs';
import { vergeHeight, wallFriction } from './road.mjs';
import { headingOf, roundToThousandths } from './units.mjs';

// What a person does: the values of CharacterHandler.characterType
const strolls = 0;
const talks = 1;
const makesGestures = 2;
const sunbathes = 3;
const sits = 4;

const seatDistance = 0.45; // metres from the middle of a bench to the middle of each seat

// The people of each group:
//   along   metres along the road, from the middle of the group; 0 if not set
//   closer  metres closer to the road than the group; 0 if not set
//   turn    degrees; 0 if not set. At 0, the person looks at the road.
const groups = {
  stroller: [{ type: strolls }],
  couple: [{ type: strolls }, { type: strolls, closer: 0.85 }],
  talk: [{ type: talks, along: -0.5, closer: 0.2, turn: 90 }, { type: talks, along: 0.5, closer: 0.25, turn: -90 }],
  alone: [{ type: makesGestures }],
  bench: [{ type: sits, along: -seatDistance, closer: -0.15 }, { type: sits, along: seatDistance, closer: -0.15 }],
  reader: [{ type: sits, along: -seatDistance, closer: -0.15 }],
  beach: [
    { type: sunbathes, along: -1.9, closer: 0.6 },
    { type: sunbathes, along: -0.4, closer: 0.9 },
    { type: sunbathes, along: 1.6, closer: 0.5 },
  ],
};
const groupsAtBarrier = new Set(['bench', 'reader', 'beach']); // the others stand closer to the road, where players see them better

// The groups that are placed everywhere except on a beach. Small groups are listed more often. Otherwise, a few large groups would take
// all slots, and parts of the track would look empty.
const usualGroups = ['stroller', 'alone', 'stroller', 'talk', 'alone', 'reader', 'stroller', 'bench', 'couple'];

const enoughSlots = 25; // a track with so many slots gets no further groups
const groupsPerLap = 16;

// Players look at these stretches before the race, so each gets a group of its own. They are in metres after the starting grid.
const stretchesAtStart = [{ from: 12, to: 30 }, { from: 25, to: 50 }, { from: 45, to: 80 }];

// All lengths are metres. Curvatures are 1 / radius.
const strollLength = 12;
const minBarrierDistance = 0.75;
const minRoadDistance = 1.5;
const maxWaterDistance = 40;         // from people who sunbathe
const maxCurveForStrollers = 1 / 90; // strollers walk in a straight line, so the road has to be almost straight
const maxCurveForOthers = 1 / 55;    // in sharper bends, cars could slide off the road
const maxSlopeForBenches = 0.025;    // metres that the road rises per metre; on a steeper road, a person would sit above or in the seat

// Returns the node "Characters" with all slots and the furniture. `posts` are things that stand beside the road already: { place, size }.
// `start` is the index of the centre line's sample at the starting grid.
export function buildCharactersNode({ line, source, sideAt, posts, start }) {
  return new People({ line, source, sideAt, posts, start }).buildNode();
}

class People {
  #occupied; // what stands beside the road: { place, size }

  constructor({ line, source, sideAt, posts, start }) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.start = start;
    this.random = new Random(`${source.seed} people`);
    this.#occupied = [...posts];
  }

  buildNode() {
    const slots = [];
    const furniture = [];
    for (const stretch of [...stretchesAtStart, ...this.#stretchesOfLap()]) {
      if (slots.length >= enoughSlots) break;
      const people = this.#placeBeachOrUsualGroup(stretch);
      if (!people.length) continue;
      for (const person of people) {
        const slot = slotNodeOf(person, `Slot_${slots.length}`);
        if (person.type === sunbathes) slots.unshift(slot); // the game may not get to the last slots, and empty towels would look odd
        else slots.push(slot);
      }
      furniture.push(...furnitureNodesOf(people, furniture.length));
    }
    return { name: 'Characters', children: [{ name: 'Slots', children: slots }, { name: 'Furniture', children: furniture }] };
  }

  // Returns the people of the group that was placed in a stretch. The list is empty if there was no room.
  #placeBeachOrUsualGroup(stretch) {
    const peopleOnBeach = this.#placeGroup('beach', stretch);
    if (peopleOnBeach.length) return peopleOnBeach;
    return this.#placeGroup(this.random.pick(usualGroups), stretch);
  }

  // Returns the stretches of the lap that get one group each, in metres after the starting grid.
  #stretchesOfLap() {
    const toMetres = (part) => (part * this.line.length) / groupsPerLap;
    const stretches = [];
    for (let i = 0; i < groupsPerLap; i += 1) {
      const from = toMetres(i + this.random.between(0.1, 0.5));
      const to = toMetres(i + 1.3); // a little into the next stretch, so that there is more room to choose from
      stretches.push({ from, to });
    }
    stretches[0].from = stretchesAtStart.at(-1).to;
    return stretches;
  }

  // Finds the first position in a stretch that suits a group, and reserves it.
  // Returns the people with their positions. The list is empty if there is no room.
  #placeGroup(groupName, { from, to }) {
    const firstSide = this.random.pick([-1, 1]);
    for (let s = from; s < to; s += 6)
      for (const side of [firstSide, -firstSide]) {
        const index = this.start + Math.round(s / this.line.step);
        const isSuitable = groupName === 'beach' ? this.#isBeach(index, side) : this.#isSafe(index, side, groups[groupName]);
        if (!isSuitable) continue;
        const people = this.#peopleOf(groupName, index, side);
        if (this.#reservePositions(people)) return people;
      }
    return [];
  }

  // ---- Positions ----
  // `side` is -1 for the left side of the road and 1 for the right side.

  #vergeAt(index, side) { return this.sideAt(index, side < 0 ? 'left' : 'right'); }

  #pointBesideRoad(index, side, barrierDistance) {
    const sample = this.line.sample(index);
    const { rule, width } = this.#vergeAt(index, side);
    return this.line.beside(sample, side * (sample.half + width - barrierDistance), vergeHeight(rule) + 0.01);
  }

  // Returns true if there is a wide verge of sand close to water.
  #isBeach(index, side) {
    const { rule, width } = this.#vergeAt(index, side);
    if (rule.verge !== 'sand' || width < 5) return false;
    const [x, , z] = this.#pointBesideRoad(index, side, minBarrierDistance);
    const isNear = (position, low, high) => position > low - maxWaterDistance && position < high + maxWaterDistance;
    return this.source.water.some(([west, south, east, north]) => isNear(x, west, east) && isNear(z, south, north));
  }

  // Returns true if the road is straight and level enough for a group, the verge is wide enough, and the barrier isn't made of tires.
  #isSafe(index, side, group) {
    const { rule, width } = this.#vergeAt(index, side);
    const maxCurve = group[0].type === strolls ? maxCurveForStrollers : maxCurveForOthers;
    const isStraight = [-4, 0, 4].every((offset) => Math.abs(this.line.sample(index + offset).curve) < maxCurve);
    const isLevel = group[0].type !== sits || Math.abs(this.line.sample(index).forward[1]) < maxSlopeForBenches;
    return width >= 4 && rule.barrier !== 'tires' && isStraight && isLevel;
  }

  // Reserves the positions of a group. Returns false if something stands there already.
  #reservePositions(people) {
    const neededPoints = people.flatMap(({ position, ends }) => [position, ...ends, ...pointsOnWalk(ends)]);
    const isFree = neededPoints.every((point) => this.#isFree(point));
    if (isFree) this.#occupied.push(...neededPoints.map((point) => ({ place: point, size: [2, 2, 2] })));
    return isFree;
  }

  // Returns the people of a group:
  //   type      what the person does
  //   position  for a stroller, the middle of the walk
  //   ends      the two ends of a stroller's walk; empty for all others
  //   turn      degrees
  #peopleOf(groupName, index, side) {
    const sample = this.line.sample(index);
    const alongRoad = scale(sample.forward, side);
    const towardsRoad = headingOf(scale(sample.right, -side));
    const groupToBarrier = this.#barrierDistanceOf(groupName, index, side);
    return groups[groupName].map(({ type, along = 0, closer = 0, turn = 0 }) => {
      const barrierDistance = groupToBarrier + closer;
      if (type === strolls) {
        const ends = this.#endsOfStroll(index, side, barrierDistance);
        return { type, position: scale(add(...ends), 0.5), ends, turn: towardsRoad + turn };
      }
      const position = add(this.#pointBesideRoad(index, side, barrierDistance), scale(alongRoad, along));
      return { type, position, ends: [], turn: towardsRoad + turn };
    });
  }

  // Returns how many metres a group is away from the barrier. Some groups are close to it, the others in the middle of the verge.
  #barrierDistanceOf(groupName, index, side) {
    if (groupsAtBarrier.has(groupName)) return minBarrierDistance;
    const { width } = this.#vergeAt(index, side);
    const groupDepth = Math.max(...groups[groupName].map(({ closer = 0 }) => closer));
    const maxBarrierDistance = width - minRoadDistance - groupDepth;
    return Math.max(minBarrierDistance, Math.min(width * 0.5, maxBarrierDistance));
  }

  #endsOfStroll(middleIndex, side, barrierDistance) {
    const halfStroll = Math.round(strollLength / 2 / this.line.step); // samples of the centre line
    return [middleIndex - halfStroll, middleIndex + halfStroll].map((index) => this.#pointBesideRoad(index, side, barrierDistance));
  }

  // Returns true if a person has room at a point.
  #isFree([x, , z]) {
    const personRadius = 0.45;
    return this.#occupied.every(({ place, size }) => {
      const radius = Math.hypot(size[0], size[2]) / 2;
      return Math.hypot(place[0] - x, place[2] - z) > radius + personRadius;
    });
  }
}

// Returns two points between the ends of a stroller's walk, or an empty list for people who stay where they are.
function pointsOnWalk(ends) {
  if (!ends.length) return [];
  return [0.25, 0.75].map((part) => add(scale(ends[0], 1 - part), scale(ends[1], part)));
}

// Returns the node of a person's slot. For a stroller, its children mark both ends of the walk.
function slotNodeOf({ position, ends, type, turn }, name) {
  return {
    name,
    position: position.map(roundToThousandths),
    rotation: [0, ends.length ? 0 : roundToThousandths(turn), 0],
    components: [{ type: 'CharacterHandler', characterType: type }],
    children: ends.map((end, i) => ({ name: `End_${i}`, position: sub(end, position).map(roundToThousandths) })),
  };
}

// Returns the nodes of a group's towels or bench. Their numbers begin with `firstNumber`.
function furnitureNodesOf(people, firstNumber) {
  const [{ type, position, turn }] = people;
  if (type === sunbathes) return people.map((person, i) => furnitureNode('towel', `Towel_${firstNumber + i}`, person));
  if (type !== sits) return [];
  const middleOfBench = add(position, yaw([seatDistance, 0, 0], turn)); // the first person sits on one half of it
  return [furnitureNode('bench', `Bench_${firstNumber}`, { position: middleOfBench, turn })];
}

function furnitureNode(kind, name, { position, turn }) {
  return {
    template: `tracks/${kind}.json`,
    name,
    position: position.map(roundToThousandths),
    rotation: [0, roundToThousandths(turn), 0],
  };
}

// ---- Furniture ----

// Writes the templates of the bench and the towel. The origin of the towel is where the person lies. That of the bench is
// between its two seats.
export function writeFurniture(write) {
  const materials = { building: 'tracks/materials/building.json' };
  const viewOf = (name) => ({ type: 'MeshView', mesh: `tracks/${name}.mesh`, materials, isStatic: true });
  const backrestCollider = { type: 'BoxCollider', centre: [0, 0.45, -0.36], size: [2, 0.9, 0.1], friction: wallFriction };
  const bench = { name: 'Bench', tag: 'Walls', layer: 'WallCollider', components: [viewOf('bench'), backrestCollider] };
  const towel = { name: 'Towel', components: [{ ...viewOf('towel'), castsShadows: false }] };
  write('tracks/bench.mesh', props.bench().moved([0, 0, -0.09]).toFile());
  write('tracks/bench.json', JSON.stringify(bench));
  write('tracks/towel.mesh', makeTowelMesh().toFile());
  write('tracks/towel.json', JSON.stringify(towel));
}

// Makes a flat towel with eight stripes.
function makeTowelMesh() {
  const stripeColours = ['#F7F2EA', '#1CC8B7'].map(colour);
  const stripeWidth = 0.25;
  const right = 0.42;
  const left = -right;
  const y = 0.025;
  const mesh = new Mesh();
  for (let i = 0; i < 8; i += 1) {
    const back = -0.95 + i * stripeWidth;
    const front = back + stripeWidth;
    mesh.addFace('building', stripeColours[i % 2], [left, y, back], [left, y, front], [right, y, front], [right, y, back]);
  }
  return mesh;
}
