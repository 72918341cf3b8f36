// Chooses where the pickups of a race are: pads, ramps, bombs, tokens, nitrous canisters, the mystery box and the teleport.
//
// Positions are { s, across }: metres along the road after the starting grid, and metres to the right of its middle.
// Each pickup has a preferred position. It gets the nearest one where the road is free and straight enough.
// To move the pickups on all tracks, change `kinds`.
import { headingOf, roundToThousandths, toDegrees } from './units.mjs';

export const rampSize = { width: 3.6, length: 7.5 }; // metres

// All lengths are metres.
const minDistance = 22;        // along the road, between two pickups
const minDistanceOfRamp = 55;  // between a ramp and any other pickup
const freeAfterStart = 90;     // without any pickups
const freeBeforeFinish = 40;
const stepOfSearch = 4;

// The kinds of pickups, except ramps and the teleport. Their names are also fields of the game's components, except "keys" and "boxes".
//   shares         preferred positions, one for each pickup: 0 is the start and 1 the finish. The source of a track can limit their number.
//   before         metres of almost straight road before a pickup
//   after          metres of almost straight road behind it
//   maxTurn        how much the road may turn in these metres, in degrees
//   across         0 in the middle of the road, 1 at its edge. The pickups of a kind take turns on both sides of the road. Only the side
//                  of a drag pad depends on the bend before it.
//   startsOnRight  true if the first pickup is on the right side
//   needed         how many there have to be; all if not set. The others are left out if there is no room.
const kinds = {
  boosts: { shares: [0.08, 0.32, 0.56, 0.8], before: 10, after: 110, maxTurn: 28, across: 0.65 },
  changers: { shares: [0.24, 0.67], before: 10, after: 60, maxTurn: 20, across: 0.65 }, // pads that switch between boost and drag
  draggers: { shares: [0.47, 0.74, 0.15], before: 90, after: 20, maxTurn: 14, across: 0.85, needed: 1 }, // players see them from far away
  bombs: { shares: [0.36, 0.61, 0.92], before: 60, after: 15, maxTurn: 12, across: 0.75, startsOnRight: true },
  keys: { shares: [0.43], before: 10, after: 20, maxTurn: 15, across: 0.4 }, // of the mystery box
  boxes: { shares: [0.53], before: 15, after: 20, maxTurn: 12, across: 0.3, startsOnRight: true }, // the mystery box
  nitrousOne: { shares: [0.12, 0.28, 0.45, 0.59, 0.77], across: 0.45 }, // small canisters
  nitrousTwo: { shares: [0.38, 0.95], across: 0.6 }, // large canisters
  utilityToken: { shares: [0.5, 0.17], across: 0.5, needed: 1 },
  charge: { shares: [0.34, 0.86], across: 0.5, needed: 1 },
  repair: { shares: [0.64, 0.26], across: 0.5, needed: 1 },
  code: { shares: [0.71, 0.41], across: 0.5, needed: 1 },
  qPToken: { shares: [0.84, 0.58], across: 0.5, startsOnRight: true, needed: 1 },
};
const usualRequirements = { before: 8, after: 8, maxTurn: 15 };

// Ramps have two more fields. A car that takes a ramp at full speed lands up to `flight` metres behind it, and can't steer until then:
// the road has to be free and straight for that distance. If there is no such place, `shortFlight` is used instead. It is enough for
// most cars.
export const ramps = { shares: [0.4, 0.88], before: 25, flight: 130, shortFlight: 110, maxTurn: 11 };

export const pads = ['boosts', 'draggers', 'changers', 'ramps', 'bombs'];
const tokens = ['utilityToken', 'charge', 'repair', 'code', 'qPToken'];
const nitrous = ['nitrousOne', 'nitrousTwo'];
const harmful = ['draggers', 'bombs'];
const useful = ['boosts', 'changers', 'ramps']; // AI-driven cars steer towards these

// The exit of the teleport is at the end of a stretch of road that turns by `maxTurn` degrees at most. On a road with more bends,
// AI-driven cars would turn round for the way points that they have skipped.
const teleportStretch = { maxLength: 240, minLength: 90, maxTurn: 75, freeAfterStart: 270 };
const endOfStretch = { before: 12, after: 40, maxTurn: 15 }; // almost straight road around both ends of the stretch
// Metres from the entrance to the exit. If there is no room for the entrance there, it is at the start of the stretch.
const teleportLength = { max: 150, preferred: 110, min: 80 };
const entranceOfTeleport = { before: 30, after: 10, maxTurn: 25 }; // almost straight road around it
const minDistanceOfEntrance = 9; // along the road, between the entrance and other pickups

// ---- Positions ----

// Returns the positions of all pickups: a list for each kind, for "ramps" and for "teleports", which are the entrance and the exit.
// `start` is the index of the centre line's sample at the starting grid, and `lap` the distance from there to the finish line in metres.
// `isClosed(index)` returns true for samples where no pickup may be.
export function placePickups({ line, source, start, lap, isClosed }) {
  return new PickupPlacer({ line, source, start, lap, isClosed }).placeAll();
}

class PickupPlacer {
  #taken = []; // where pickups are already: { s, isRamp }
  #trackRamps; // ramps that belong to the track itself, in metres after the starting grid

  constructor({ line, source, start, lap, isClosed }) {
    this.line = line;
    this.race = source.race;
    this.start = start;
    this.lap = lap;
    this.isClosed = isClosed;
    const metresAfterStart = (place) => (line.distance(place) - start * line.step + 2 * line.length) % line.length;
    this.#trackRamps = (source.ramps ?? []).map(({ at }) => metresAfterStart(at));
  }

  // Those that need the most room come first. Each one keeps clear of those that were placed before.
  placeAll() {
    const stretch = this.#findTeleportStretch();
    this.#taken.push({ s: stretch.from }, { s: stretch.to });
    const placedRamps = this.#placeRamps();
    const placed = {};
    for (const [name, kind] of Object.entries(kinds)) placed[name] = this.#placeKind(name, kind);
    const entrance = this.#findTeleportEntrance(stretch);
    const teleports = [{ s: entrance, across: 0 }, { s: stretch.to, across: 0 }];
    return { ...placed, ramps: placedRamps, teleports };
  }

  // ---- Ramps ----

  // Returns the positions of the ramps. Those without room are left out.
  #placeRamps() {
    const shares = ramps.shares.slice(0, this.race.ramps);
    const positions = shares.map((share, i) => this.#placeRamp(share, i % 2 ? -1 : 1));
    return positions.filter((position) => position !== undefined);
  }

  // Returns the position of a ramp near a share of the lap, or undefined if there is no room.
  #placeRamp(share, usualSide) {
    const onLongStraight = this.#findPlaceForRamp(share, ramps.flight);
    if (onLongStraight !== undefined) {
      this.#taken.push({ s: onLongStraight, isRamp: true });
      return this.#positionOnRoad(onLongStraight, usualSide);
    }

    const onShortStraight = this.#findPlaceForRamp(share, ramps.shortFlight);
    if (onShortStraight === undefined) return undefined;
    this.#taken.push({ s: onShortStraight, isRamp: true });
    // Cars may land in a bend. If the ramp is on the outside of the bend, they meet its wall at a flatter angle.
    const outsideOfBend = -Math.sign(this.#sampleAt(onShortStraight + ramps.flight).curve);
    return this.#positionOnRoad(onShortStraight, outsideOfBend);
  }

  #findPlaceForRamp(share, flight) {
    const { before, maxTurn } = ramps;
    return this.#findNearest(share, (s) => this.#isFreeForRamp(s) && this.#isAlmostStraight(s, { before, after: flight, maxTurn }));
  }

  // ---- Other pickups ----

  // Returns the positions of all pickups of a kind. `kind` is one of `kinds`.
  #placeKind(name, kind) {
    const { across, needed = kind.shares.length } = kind;
    const shares = kind.shares.slice(0, this.race[name]); // all if the track doesn't limit them
    const positions = [];
    for (const [i, share] of shares.entries()) {
      const s = this.#findNearest(share, (candidate) => this.#isSuitable(candidate, name, kind));
      if (s === undefined) {
        if (i < needed) throw new Error(`there is no place for the ${name}`);
        continue;
      }
      this.#taken.push({ s });
      const side = name === 'draggers' ? this.#sideForDragger(s) : this.#sideByTurns(i, kind);
      positions.push(this.#positionOnRoad(s, side * across));
    }
    return positions;
  }

  // Returns true if a pickup of this kind can be here.
  #isSuitable(s, name, kind) {
    const wouldHitLandingCars = harmful.includes(name) && this.#isLandingZone(s);
    return this.#isFree(s) && !wouldHitLandingCars && this.#isAlmostStraight(s, { ...usualRequirements, ...kind });
  }

  // Returns -1 for the left side of the road, or 1 for the right one.
  #sideByTurns(i, { startsOnRight = false }) {
    const isFirstSide = i % 2 === 0;
    return isFirstSide === startsOnRight ? 1 : -1;
  }

  // Does the same for a drag pad. Cars are carried to the outside of a bend. The pad is on its inside, where it is easier to avoid.
  #sideForDragger(s) {
    const minCurveOfBend = 1 / 200; // 1 / radius
    let lastBend = s;
    while (Math.abs(this.#sampleAt(lastBend).curve) < minCurveOfBend) lastBend -= this.line.step;
    return Math.sign(this.#sampleAt(lastBend).curve);
  }

  // ---- Teleport ----

  // Returns the longest stretch that suits a teleport: { from, to }.
  #findTeleportStretch() {
    const { maxLength, minLength, maxTurn } = teleportStretch;
    const isGoodEnd = (s) => this.#isFree(s) && this.#isAlmostStraight(s, endOfStretch);
    for (let length = maxLength; length >= minLength; length -= 10)
      for (let from = teleportStretch.freeAfterStart; from + length < this.lap - freeBeforeFinish; from += stepOfSearch) {
        const to = from + length;
        const isStraightEnough = this.#turnBetween(from, to) <= maxTurn;
        if (isStraightEnough && isGoodEnd(from) && isGoodEnd(to)) return { from, to };
      }
    throw new Error('there is no place for a teleport');
  }

  // Returns the position of the entrance. Its distance from the exit is as close to the preferred one as the road allows.
  #findTeleportEntrance({ from, to }) {
    const isGoodEntrance = (s) => this.#isFree(s, minDistanceOfEntrance) && this.#isAlmostStraight(s, entranceOfTeleport);
    const deviation = (s) => Math.abs(to - s - teleportLength.preferred);
    let entrance = from;
    for (let s = to - teleportLength.max; s <= to - teleportLength.min; s += 2) {
      const isBetter = deviation(s) < deviation(entrance);
      if (isBetter && isGoodEntrance(s)) entrance = s;
    }
    return entrance;
  }

  // ---- Searching ----

  // Returns the position closest to a share of the lap that suits, or undefined if there is none.
  #findNearest(share, suits) {
    const deviation = (s) => Math.abs(s - share * this.lap);
    let nearest;
    for (let s = freeAfterStart; s < this.lap - freeBeforeFinish; s += stepOfSearch) {
      const isNearer = nearest === undefined || deviation(s) < deviation(nearest);
      if (isNearer && suits(s)) nearest = s;
    }
    return nearest;
  }

  // Returns true if there is room for a pickup other than a ramp. `fromOthers` is its distance to other such pickups.
  #isFree(s, fromOthers = minDistance) {
    return this.#hasRoom(s, { fromRamps: minDistanceOfRamp, fromOthers, beforeTrackRamps: 25, behindTrackRamps: 45 });
  }

  #isFreeForRamp(s) {
    return this.#hasRoom(s, { fromRamps: ramps.flight, fromOthers: minDistanceOfRamp, beforeTrackRamps: 90, behindTrackRamps: 60 });
  }

  #hasRoom(s, { fromRamps, fromOthers, beforeTrackRamps, behindTrackRamps }) {
    const isClearOfPickups = this.#taken.every((other) => Math.abs(other.s - s) > (other.isRamp ? fromRamps : fromOthers));
    const isClearOfTrackRamps = this.#trackRamps.every((ramp) => s < ramp - beforeTrackRamps || s > ramp + behindTrackRamps);
    return isClearOfPickups && isClearOfTrackRamps && !this.isClosed(this.#indexAt(s));
  }

  // Returns true if cars that have jumped over a ramp may land here.
  #isLandingZone(s) {
    const placedRamps = this.#taken.filter(({ isRamp }) => isRamp).map((ramp) => ramp.s);
    return [...this.#trackRamps, ...placedRamps].some((ramp) => s > ramp && s < ramp + ramps.flight);
  }

  // ---- The road ----

  #indexAt(s) { return this.start + Math.round(s / this.line.step); }
  #sampleAt(s) { return this.line.sample(this.#indexAt(s)); }

  // Returns true if the road turns by `maxTurn` degrees at most, from `before` metres before a position to `after` metres behind it.
  #isAlmostStraight(s, { before, after, maxTurn }) { return this.#turnBetween(s - before, s + after) <= maxTurn; }

  // Returns how much the road turns between two positions, in degrees. Bends to both sides add up.
  #turnBetween(from, to) {
    let sum = 0;
    for (let s = from; s < to; s += this.line.step) sum += Math.abs(this.#sampleAt(s).curve) * this.line.step;
    return toDegrees(sum);
  }

  // `side` is from -1 at the left edge of the road to 1 at the right one. Even there, a whole ramp fits on the road.
  #positionOnRoad(s, side) {
    return { s, across: side * (this.#sampleAt(s).half - rampSize.width / 2 - 0.4) };
  }
}

// ---- Nodes ----

// Returns the nodes with the slots of all pickups. The game puts the pickups into them. `placed` is the result of placePickups().
export function pickupNodes({ line, source, start }, placed) {
  const { map, number } = source.race;
  const slot = (name, position, direction) => slotNodeAt({ line, start }, name, position, direction);
  const slotsOf = (kind) => placed[kind].map((position, i) => slot(slotName(kind, i), position));
  const [entrance, exit] = placed.teleports;
  const mysteryBox = { name: 'MysteryBox', children: [slot('Box', placed.boxes[0]), slot('Key', placed.keys[0])] };
  const teleports = { name: 'Teleports', children: [slot('Entrance', entrance), slot('Exit', exit, { facesCars: false })] };
  return [
    {
      name: 'Pickups',
      components: [slotReferenceComponent(placed)],
      children: [...[...pads, ...tokens].flatMap(slotsOf), mysteryBox, teleports],
    },
    {
      name: `${map}_Nitrous_Track${number}`,
      components: [{ type: 'NitrousPickupHandler', ...slotNamesByKind(placed, nitrous) }],
      children: nitrous.flatMap(slotsOf),
    },
  ];
}

const slotName = (kind, i) => `${kind}_${i}`;

// Returns an object with the names of the slots of each kind.
function slotNamesByKind(placed, kindNames) {
  const namesByKind = {};
  for (const kind of kindNames) namesByKind[kind] = placed[kind].map((_, i) => slotName(kind, i));
  return namesByKind;
}

// Returns the component of the node "Pickups", which refers to all slots except those for nitrous.
function slotReferenceComponent(placed) {
  const usefulSlots = useful.flatMap((kind) => placed[kind].map(({ s }, i) => ({ s, name: slotName(kind, i) })));
  usefulSlots.sort((a, b) => a.s - b.s);
  return {
    type: 'SlotReferenceContainer',
    ...slotNamesByKind(placed, [...pads, ...tokens]),
    mysteryBox: 'MysteryBox/Box',
    mysteryBoxKey: 'MysteryBox/Key',
    teleportsEnterance: 'Teleports/Entrance',
    teleportsExit: 'Teleports/Exit',
    advantageousPowerupsInOrder: usefulSlots.map(({ name }) => name),
  };
}

// Returns a slot on the surface of the road. Its front faces the cars that come, or looks in the driving direction.
function slotNodeAt({ line, start }, name, { s, across }, { facesCars = true } = {}) {
  const sample = line.sample(start + Math.round(s / line.step));
  const slope = toDegrees(Math.asin(sample.forward[1]));
  const heading = headingOf(sample.forward);
  const bank = toDegrees(Math.atan(sample.bank));
  const rotation = facesCars ? [slope, heading + 180, bank] : [-slope, heading, -bank];
  return { name, position: line.beside(sample, across).map(roundToThousandths), rotation: rotation.map(roundToThousandths) };
}
