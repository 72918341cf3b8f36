// Places the loose objects along a track. Most of them stand in small sets, such as the chairs of a café with their parasol.
// Sets stand beside the road or on its edge. They never stand in a lane, at a pickup, or in something else.
// loose.mjs defines the kinds of objects.
import { add, dot, length, Random, scale, sub } from '../../lib/vector.mjs';
import { looseKinds } from './loose.mjs';
import { usualRampSize } from './props.mjs';
import { vergeHeight } from './road.mjs';
import { isOnShortcut } from './shortcuts.mjs';
import { headingOf, roundToThousandths, signOf, toDegrees } from './units.mjs';

// Turns an object towards the cars that come along its side of the road. In degrees; at 0, objects face the road.
const towardsTraffic = -90;

// The objects of each set:
//   along   metres along the road, from the position of the set
//   behind  metres further away from the road than the set; 0 if not set
//   turn    degrees; 0 if not set. At 0, the object faces the road.
const sets = {
  // City
  cafe: [
    { kind: 'umbrella', along: 0, behind: 0.3 },
    { kind: 'chair', along: -0.95, behind: 0.2, turn: 80 },
    { kind: 'chair', along: 0.9, behind: 0.5, turn: -70 },
    { kind: 'signBoard', along: 2.7, behind: -0.5, turn: 20 },
  ],
  street: [
    { kind: 'postBox', along: 0, behind: 0.5 },
    { kind: 'wheelieBin', along: 1.7, behind: 0.6, turn: -8 },
    { kind: 'wheelieBin', along: 2.5, behind: 0.6, turn: 6 },
  ],
  corner: [
    { kind: 'streetBin', along: 0, behind: 0.2 },
    { kind: 'signBoard', along: 1.8, turn: -15 },
  ],
  delivery: [
    { kind: 'crates', along: 0, behind: 0.4, turn: 8 },
    { kind: 'crates', along: 2.3, behind: 0.6, turn: -20 },
    { kind: 'wheelieBin', along: 4, behind: 0.5 },
  ],
  banner: [{ kind: 'banner', along: 0, behind: 0.8 }],

  // Building sites and industry
  works: [
    { kind: 'cone', along: -3.8, behind: -0.5 },
    { kind: 'trestle', along: -2.3 },
    { kind: 'trestle', along: 0, behind: 0.1, turn: 3 },
    { kind: 'trestle', along: 2.3, turn: -4 },
    { kind: 'cone', along: 3.8, behind: -0.5 },
    { kind: 'oilCan', along: 0.9, behind: 1.2 },
  ],
  fence: [
    { kind: 'plasticBarrier', along: -3.1 },
    { kind: 'plasticBarrier', along: -1.55, behind: 0.05, turn: 2 },
    { kind: 'plasticBarrier', along: 0, turn: -2 },
    { kind: 'plasticBarrier', along: 1.55, behind: 0.05, turn: 3 },
    { kind: 'cone', along: 3, behind: -0.3 },
  ],
  yard: [
    { kind: 'waterTank', along: 0, behind: 0.8, turn: 5 },
    { kind: 'oilCan', along: 1.5, behind: 0.4 },
    { kind: 'oilCan', along: 2.2, behind: 0.7 },
    { kind: 'oilCan', along: 1.8, behind: 1.3 },
    { kind: 'crates', along: -2.3, behind: 0.7, turn: 12 },
  ],
  cans: [
    { kind: 'oilCan', along: 0 },
    { kind: 'oilCan', along: 0.75, behind: 0.25 },
    { kind: 'oilCan', along: 0.3, behind: 0.8 },
  ],
  cones: [-4, -2, 0, 2, 4].map((along) => ({ kind: 'cone', along })),
  stall: [
    { kind: 'umbrella', along: 0, behind: 0.5 },
    { kind: 'crates', along: 1.7, behind: 0.7, turn: -12 },
    { kind: 'signBoard', along: -1.8, behind: -0.3, turn: 25 },
    { kind: 'chair', along: -0.9, behind: 0.8, turn: 40 },
  ],

  // Beach
  beach: [
    { kind: 'umbrella', along: 0, behind: 0.8 },
    { kind: 'deckChair', along: -1.3, behind: 0.9, turn: 12 },
    { kind: 'deckChair', along: 1.4, behind: 0.8, turn: -14 },
    { kind: 'ball', along: 2.7 },
    { kind: 'tube', along: -3, behind: 0.4, turn: 20 },
  ],
  surf: [
    { kind: 'surfBoard', along: 0, behind: 0.8, turn: -10 },
    { kind: 'surfBoard', along: 0.8, behind: 0.9, turn: 8 },
    { kind: 'surfBoard', along: 1.6, behind: 0.8, turn: 4 },
    { kind: 'ball', along: 3, behind: 0.2 },
  ],
};

// The sets that are placed beside the road, by map and by the kind of verge. A set that is listed twice is placed more often.
// A track can list its own sets for all verges except decks ("loose" in its source).
const setsByVerge = {
  CITY: {
    pavement: ['cafe', 'street', 'corner', 'delivery', 'banner'],
    promenade: ['cafe', 'corner', 'banner'],
    grass: ['banner', 'cones', 'corner'],
    gravel: ['works', 'fence', 'cones', 'cans'],
    sand: ['beach', 'surf', 'beach'],
    deck: ['cones'],
  },
  DESERT: {
    sand: ['cans', 'yard', 'banner', 'cones', 'stall', 'delivery'],
    gravel: ['yard', 'works', 'fence', 'delivery', 'stall'],
    deck: ['cones'],
  },
};

// Returns a set whose objects stand in a line along the road.
const arrangedInLine = (set) => set.map(({ kind, along }) => ({ kind, along, turn: towardsTraffic }));

// The sets that are placed on the edge of the road itself. One of them is picked at random each time.
const setsOnRoad = [
  arrangedInLine(sets.cones),
  arrangedInLine(sets.cones),
  arrangedInLine(sets.cans),
  [{ kind: 'ball', along: 0 }],
  [{ kind: 'crates', along: 0, turn: towardsTraffic }],
];

const setDistance = 56;           // metres along the road between two sets on one side, on average
const setDistanceOnRoad = 70;     // the same for sets on the road
const distanceFromEdge = 2.7;     // metres from the road's edge to a set; lamps and parked cars stand closer to the road
const minDistanceFromEdge = 0.9;  // the same where the verge is narrow
const maxSetDepth = 1.5;          // metres from a set to the rear of its last object
const trafficWidth = 5.1;         // metres from the middle of the road that have to stay free for the traffic
const clearAroundPickups = 24;    // metres around pickups and barriers without sets on the road
const clearBeforeFinish = 25;     // metres of road before the finish line without sets on it
const clearAfterFinish = 110;     // metres of road after the finish line without sets on it

// Curvatures are 1 / radius in metres.
const minCurveForPosts = 1 / 60; // sharper bends have posts behind their inner kerb
const maxCurveForSetsOnRoad = 1 / 400;

// Returns the radius around an object that other loose objects keep free, in metres.
const neededRoomOf = (kind) => looseKinds[kind].room ?? 0.5;

export class LooseSets {
  #occupied; // circles on the ground where something stands: { x, z, radius, isLoose }
  #objects = []; // all objects that have been placed: { kind, node }

  // `occupied` are circles where scenery, parked cars and people stand already: { x, z, radius }.
  // `pickupsAndBarriers` are the positions of all pickups and barriers on the road.
  constructor(line, source, sideAt, occupied, pickupsAndBarriers) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.pickupsAndBarriers = pickupsAndBarriers;
    this.#occupied = [...occupied];
    this.random = new Random(`${source.seed} loose`);
  }

  // Places everything, and returns the nodes of all loose objects. `propsFromScenery` are lamps, trees and the like, which scenery.mjs
  // has placed.
  buildNodes(propsFromScenery) {
    for (const { kind, position, turn, light } of propsFromScenery) this.#addObject(kind, position, { turn, light });
    this.#placeTrafficSignals();
    this.#placePoppersAtFinish();
    this.#placePostsInBends();
    for (const side of ['left', 'right']) {
      this.#placeSetsBesideRoad(side);
      this.#placeSetsOnRoad(side);
    }
    const objectsBesideRamps = this.#objects.filter(({ kind, node }) => !this.#isInRamp(kind, node.position));
    return objectsBesideRamps.map(({ node }) => node);
  }

  // ---- Single objects ----

  // Adds an object at a position. `turn` and `roll` are degrees. `light` is the path of another object, which is switched off when a car hits
  // this one.
  #addObject(kind, position, { turn, roll = 0, light }) {
    const [x, , z] = position;
    const variantCount = looseKinds[kind].variants ?? 1;
    const variant = this.random.integer(1, variantCount);
    this.#occupied.push({ x, z, radius: neededRoomOf(kind), isLoose: true });
    const node = {
      name: `${kind}_${this.#objects.length}`,
      template: `tracks/loose/${kind}_${variant}.json`,
      position: position.map(roundToThousandths),
      rotation: [0, roundToThousandths(turn), roundToThousandths(roll)],
      ...(light && { set: { 'InteractableObjectsCollisionController.emissionLight': light } }),
    };
    this.#objects.push({ kind, node });
  }

  // Adds an object beside a sample of the centre line. Returns false if there is no room for it.
  // `fromEdge` is in metres from the road's edge. Negative values are on the road. `along` is in metres past the sample.
  #addObjectIfFree(kind, index, side, fromEdge, { turn = 0, along = 0 } = {}) {
    const sign = signOf(side);
    const sample = this.line.sample(index);
    const { rule, width } = this.sideAt(index, side);
    const isTooCloseToBarrier = fromEdge > width - 0.6;
    if (isTooCloseToBarrier) return false;

    const positionAtSample = this.line.beside(sample, sign * (sample.half + fromEdge), heightBesideRoad(rule, fromEdge));
    const position = add(positionAtSample, scale(sample.forward, along));
    if (!this.#isFree(kind, position) || isOnShortcut(this.line, this.source, position)) return false;
    const towardsRoad = headingOf(scale(sample.right, -sign));
    const roll = looseKinds[kind].followsSlope ? sign * toDegrees(Math.asin(sample.forward[1])) : 0;
    this.#addObject(kind, position, { turn: towardsRoad + turn, roll });
    return true;
  }

  // Returns true if an object has room at a position.
  #isFree(kind, [x, , z]) {
    const roomToLooseObjects = neededRoomOf(kind);
    const roomToScenery = looseKinds[kind].roomToScenery ?? roomToLooseObjects;
    return this.#occupied.every((other) => {
      const distance = Math.hypot(other.x - x, other.z - z);
      const neededRoom = other.isLoose ? roomToLooseObjects : roomToScenery;
      return distance >= other.radius + neededRoom;
    });
  }

  // Returns true if an object would stand in one of the ramps that the source of the track lists.
  #isInRamp(kind, position) {
    const margin = neededRoomOf(kind);
    return (this.source.ramps ?? []).some(({ at, across, ...size }) => {
      const { width, length: rampLength } = { ...usualRampSize, ...size };
      const sample = this.line.sample(this.line.index(at));
      const lowerEnd = this.line.beside(sample, across);
      const fromLowerEnd = sub(position, lowerEnd);
      const metresAlongRamp = dot(fromLowerEnd, sample.forward);
      const metresFromMiddle = Math.abs(dot(fromLowerEnd, sample.right));
      return metresAlongRamp > -margin && metresAlongRamp < rampLength + margin && metresFromMiddle < width / 2 + margin;
    });
  }

  // Adds all objects of a set for which there is room. Without room for its parasol, the whole set is left out.
  #placeSet(set, index, side, fromEdge) {
    for (const { kind, along, behind = 0, turn } of set) {
      const samplesAlong = Math.round(along / this.line.step);
      const metresPastSample = along - samplesAlong * this.line.step;
      const isAdded = this.#addObjectIfFree(kind, index + samplesAlong, side, fromEdge + behind, { turn, along: metresPastSample });
      const lacksParasol = kind === 'umbrella' && !isAdded;
      if (lacksParasol) return; // nothing else has been added yet, because the parasol is always the first object of its set
    }
  }

  // ---- Everything along the track ----

  #placeSetsBesideRoad(side) {
    const { map } = this.source.race;
    const margin = 12; // metres at both ends of the line, so that the first and the last set don't meet
    for (let s = margin; s < this.line.length - margin; s += setDistance * this.random.between(0.7, 1.3)) {
      const index = Math.round(s / this.line.step);
      const { rule, width } = this.sideAt(index, side);
      const usualSets = setsByVerge[map][rule.verge]; // undefined if nothing is placed on such verges
      const setsOfTrack = rule.verge === 'deck' ? undefined : this.source.loose;
      const setNames = setsOfTrack ?? usualSets;
      const maxFromEdge = width - 0.7 - maxSetDepth; // further away, the set would stand in the barrier
      const fromEdge = Math.min(distanceFromEdge, maxFromEdge);
      const hasRoom = fromEdge >= minDistanceFromEdge;
      if (!setNames || !hasRoom) continue;
      const setName = this.random.pick(setNames);
      this.#placeSet(sets[setName], index, side, fromEdge);
    }
  }

  // Places sets on straights that are wide enough for the traffic to pass them.
  #placeSetsOnRoad(side) {
    const fromEdge = -0.6; // negative on the road
    for (let s = 40; s < this.line.length; s += setDistanceOnRoad * this.random.between(0.7, 1.3)) {
      const index = Math.round(s / this.line.step);
      const { half, curve } = this.line.sample(index);
      const set = this.random.pick(setsOnRoad);
      const isWideEnough = half - 0.7 >= trafficWidth;
      const isStraight = Math.abs(curve) <= maxCurveForSetsOnRoad;
      if (isWideEnough && isStraight && this.#canHaveSetOnRoad(index)) this.#placeSet(set, index, side, fromEdge);
    }
  }

  // Returns true if a sample is far enough from the finish line, from pickups and from barriers on the road.
  #canHaveSetOnRoad(index) {
    const metresPastFinish = this.line.signedDistance(this.line.index(this.source.start), index);
    const isAtFinish = metresPastFinish >= -clearBeforeFinish && metresPastFinish <= clearAfterFinish;
    if (isAtFinish) return false;

    const [sampleX, , sampleZ] = this.line.sample(index).at;
    return this.pickupsAndBarriers.every(([x, , z]) => length([x - sampleX, 0, z - sampleZ]) > clearAroundPickups);
  }

  // Places posts behind the inner kerb of sharp bends.
  #placePostsInBends() {
    for (let index = 0; index < this.line.count; index += 3) {
      const { curve } = this.line.sample(index);
      const innerSide = curve > 0 ? 'right' : 'left';
      if (Math.abs(curve) > minCurveForPosts) this.#addObjectIfFree('pillarCone', index, innerSide, 1.15);
    }
  }

  // Places two traffic signals at each crossing, one for each direction.
  #placeTrafficSignals() {
    const fromEdge = 1.2;
    for (const crossing of this.source.crossings ?? []) {
      const index = this.line.index(crossing);
      this.#addObjectIfFree('trafficSignal', index, 'right', fromEdge, { turn: towardsTraffic, along: -6 });
      this.#addObjectIfFree('trafficSignal', index, 'left', fromEdge, { turn: towardsTraffic, along: 6 });
    }
  }

  // Places two party poppers on each side of the finish line.
  #placePoppersAtFinish() {
    const finish = this.line.index(this.source.start);
    const fromEdge = 1.3;
    for (const side of ['left', 'right'])
      for (const along of [-5, 3]) this.#addObjectIfFree('popper', finish, side, fromEdge, { along });
  }
}

// Returns how high the ground is above the road, in metres. `fromEdge` is the distance from the road's edge.
function heightBesideRoad(rule, fromEdge) {
  const isBehindKerb = fromEdge > 1;
  if (isBehindKerb) return vergeHeight(rule);
  const isOnKerb = fromEdge > 0;
  return isOnKerb ? 0.05 : 0.005;
}
