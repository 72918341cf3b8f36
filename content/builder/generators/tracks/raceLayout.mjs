// Calculates everything that a race needs on a track: track points, checkpoints, lanes for traffic and bots, barriers, pickups, parked
// cars and people. sets.mjs writes the results into files.
//
// Positions are measured along the centre line of the road, which runs in the direction of the race. "index" is the number of a sample
// of that line. "s" is a distance from the starting grid, in metres. Only the field `s` of a sample counts from the first bend instead.
// "across" is in metres to the right of the middle of the road.
import { clamp, dot, Random } from '../../lib/vector.mjs';
import { finishToStart, gridIndex } from './grid.mjs';
import { buildCharactersNode } from './people.mjs';
import { pads, pickupNodes, placePickups, ramps, rampSize } from './pickups.mjs';
import { freeLane, isAtRoadworks, roadworksBarriers, roadworksZones } from './roadworks.mjs';
import { shortcutTriggers } from './shortcuts.mjs';
import { splitIntoZones } from './turns.mjs';
import { headingOf, roundToThousandths, signOf, toDegrees } from './units.mjs';

// Each track has six variants, called slots: three for multiplayer races, followed by three for single-player races. They differ in their
// barriers.
export const slots = 6;

// All lengths are metres.
const minBesideLane = 1.5;          // from the middle of a lane to the next obstacle
const minBesideBots = 3;            // from the circuit of the bots to the side of a ramp; bots are fast, and don't follow it exactly
const widthForFourBots = 18;        // of a road on which four bots can take a bend side by side
const defaultRampWidth = 4.2;

// Barriers stand in groups of three. The track points lead players around them.
const barrierSpacing = 8;           // along the road, from one barrier of a group to the next
const barrierInfluence = 30;        // before and after the first barrier of a group
const barrierEvasion = 1.5;         // from the middle of the road, away from the barriers

// Limits for a track on which races are possible. The maximum turn is in degrees.
const minLapLength = 1200;
const maxLapLength = 2500;
const maxTurnAtStart = 10;          // between the finish line and the starting grid
const minWayPoints = 40;            // of each circuit
const maxWayPoints = 120;           // of each circuit
const maxCheckPoints = 255;         // so that their numbers fit into one byte

// Returns the distance from the middle of the road to the middle of a traffic lane. There is room for bots between both lanes.
const laneDistanceFromMiddle = ({ half }) => clamp(half - 3.6, 3.4, 5);

// Returns the number of track points. There are at least 122, because events beside the road start at track points up to number 120.
export const trackPointCount = (line) => Math.max(122, Math.round(line.length / 20));

export class RaceLayout {
  constructor(source, line) {
    this.source = source;
    this.line = line;
    this.number = source.race.number;
    this.random = new Random(`${source.seed} lanes`);
    this.finish = line.index(source.start);
    this.start = gridIndex(line, source);
    this.placed = placePickups({
      line, source, start: this.start, lap: line.length - finishToStart,
      isClosed: (index) => isAtRoadworks(line, source, index, 40),
    });
    const metresAlongLine = (s) => (this.start * line.step + s) % line.length;
    const pickupRamps = this.placed.ramps.map(({ s, across }) => ({ at: metresAlongLine(s), across, width: rampSize.width }));
    // All ramps, whether they are pickups or belong to the track itself: { at, across, width }
    this.ramps = [...(source.ramps ?? []), ...pickupRamps];
  }

  // ---- Positions on the road ----

  // Returns where cars drive at roadworks, in metres to the right of the middle. Returns 0 elsewhere.
  #freeLaneAt(index) {
    return freeLane(this.line, this.source, this.line.sample(index));
  }

  #indexAfter(index, metres) {
    return index + Math.round(metres / this.line.step);
  }

  // Returns how much the road turns between two indices, in degrees. Bends to both sides add up.
  #turnBetween(from, to) {
    let sum = 0; // radians
    for (let i = Math.min(from, to); i < Math.max(from, to); i += 1) sum += Math.abs(this.line.sample(i).curve) * this.line.step;
    return toDegrees(sum);
  }

  // Returns a node that looks in the driving direction. `across` is in metres to the right, as seen by the driver.
  // `way` is 1 for cars that drive in the direction of the race, and -1 for oncoming traffic.
  #nodeAt(name, index, across = 0, way = 1) {
    const sample = this.line.sample(index);
    return {
      name,
      position: this.line.beside(sample, across * way).map(roundToThousandths),
      rotation: [0, roundToThousandths(headingOf(drivingDirectionAt(sample, way))), 0],
    };
  }

  // ---- Track points, which measure the progress of a player ----

  // Returns the track points from the starting grid to the finish line. `barrierGroups` are those of a slot, see barrierGroups().
  trackPoints(barrierGroups = []) {
    const count = trackPointCount(this.line);
    const spacing = (this.line.length - finishToStart) / (count - 1);
    return Array.from({ length: count }, (_, i) => {
      const s = i * spacing;
      const index = this.#indexAfter(this.start, s);
      const closeGroup = barrierGroups.find((group) => Math.abs(group.s - s) < barrierInfluence);
      const across = closeGroup ? -closeGroup.side * barrierEvasion : this.#freeLaneAt(index);
      return this.#nodeAt(`TrackPoint_${i}`, index, across);
    });
  }

  // ---- Barriers, which make the road narrower in other places for each slot ----

  // Chooses where the groups of barriers of a slot stand: up to one group in each third of the lap, always on a straight.
  // Returns { s, side }. `s` is the position of the first barrier. `side` is -1 for the left and 1 for the right side of the road.
  barrierGroups(slot) {
    const random = new Random(`${this.source.seed} slot ${slot}`);
    const thirdOfLap = this.line.length / 3;
    const candidates = this.#positionsOnStraights().flatMap((s) => [{ s, side: -1 }, { s, side: 1 }]);
    const chosenGroups = [];
    for (const third of [0, 1, 2]) {
      const candidatesInThird = candidates.filter(({ s }) => Math.floor(s / thirdOfLap) === third);
      const group = this.#chooseBarrierGroup(random, candidatesInThird);
      if (group) chosenGroups.push(group);
    }
    return chosenGroups;
  }

  // Returns one of the candidates at random, or undefined if none of them is far enough from ramps, pads and bombs.
  #chooseBarrierGroup(random, candidates) {
    // Cars may land on the other side of the road and need time to come back. So the larger distance to ramps is preferred.
    const preferredDistance = { behindRamp: ramps.flight, behindRampOnOtherSide: ramps.flight + 20 };
    const farFromRamps = candidates.filter((group) => this.#isClearOfPickups(group, preferredDistance));
    if (farFromRamps.length) return random.pick(farFromRamps);

    const minDistance = { behindRamp: ramps.shortFlight, behindRampOnOtherSide: 45 };
    const closerToRamps = candidates.filter((group) => this.#isClearOfPickups(group, minDistance));
    return closerToRamps.length ? random.pick(closerToRamps) : undefined;
  }

  // Returns the positions on straights where barriers could stand, in metres after the starting grid.
  #positionsOnStraights() {
    const freeAfterStart = 140;
    const freeBeforeFinish = 120;
    const freeAtRoadworks = 60;
    const straightLength = 40; // before and after the position
    const maxTurn = 4; // degrees
    const positions = [];
    for (let s = freeAfterStart; s < this.line.length - finishToStart - freeBeforeFinish; s += 10) {
      const index = this.#indexAfter(this.start, s);
      const turn = this.#turnBetween(this.#indexAfter(index, -straightLength), this.#indexAfter(index, straightLength));
      if (turn < maxTurn && !isAtRoadworks(this.line, this.source, index, freeAtRoadworks)) positions.push(s);
    }
    return positions;
  }

  // Returns true if a group of barriers would neither stand at a pad or bomb nor too close to a ramp. Other pickups can be at barriers.
  // `behindRamp` is how much road has to be free behind a ramp if the barriers stand on the same side of the road.
  #isClearOfPickups({ s: groupStart, side }, { behindRamp, behindRampOnOtherSide }) {
    const groupEnd = groupStart + 2 * barrierSpacing;
    const pickupDistance = 10;
    const isAtBarriers = ({ s, across }) => {
      const isOnSameSide = Math.sign(across) === side;
      return isOnSameSide && s > groupStart - pickupDistance && s < groupEnd + pickupDistance;
    };
    if (pads.some((name) => this.placed[name].some(isAtBarriers))) return false;

    return this.ramps.every((ramp) => {
      const rampS = (this.line.distance(ramp.at) - this.start * this.line.step + this.line.length) % this.line.length;
      const isOnSameSide = Math.sign(ramp.across) === side;
      const isWellBefore = groupEnd < rampS - 40;
      const isWellBehind = groupStart > rampS + (isOnSameSide ? behindRamp : behindRampOnOtherSide);
      return isWellBefore || isWellBehind;
    });
  }

  // Returns the nodes of all barriers. A group has three barriers, and each stands further into the road than the one before.
  barriers(barrierGroups) {
    const nodes = [];
    barrierGroups.forEach(({ s, side }, group) => {
      for (let i = 0; i < 3; i += 1) {
        const index = this.#indexAfter(this.start, s + i * barrierSpacing);
        const fromEdge = 0.4 + i * 0.45;
        const across = side * (this.line.sample(index).half - fromEdge);
        nodes.push({ ...this.#nodeAt(`Barrier_${group}_${i}`, index, across), template: 'tracks/barrier.json' });
      }
    });
    return nodes;
  }

  roadworks() {
    return roadworksBarriers(this.line, this.source, (name, index, across) => this.#nodeAt(name, index, across));
  }

  pickups() {
    return pickupNodes(this, this.placed);
  }

  // ---- Checkpoints, which the ranks in a race are calculated from ----

  // Returns a node with checkpoints about every 30 metres, from shortly after the starting grid to the finish line.
  checkPoints() {
    const first = 40; // metres after the starting grid
    const firstToLast = this.line.length - finishToStart - first;
    const count = Math.round(firstToLast / 30) + 1;
    const nodes = Array.from({ length: count }, (_, i) => {
      const s = first + (i * firstToLast) / (count - 1);
      return this.#nodeAt(`CheckPoint_${i}`, this.#indexAfter(this.start, s));
    });
    return {
      name: `Track_${this.number}`,
      active: false,
      components: [{ type: 'CheckPointsManager', trackID: this.number - 1 }],
      children: nodes.map((node, i) => {
        const [x, , z] = node.position;
        const [previousX, , previousZ] = nodes.at(i - 1).position; // the first checkpoint follows the last one
        const mainDirection = Math.abs(x - previousX) > Math.abs(z - previousZ) ? 'X_AXIS' : 'Z_AXIS'; // of the road at this checkpoint
        return { ...node, components: [{ type: 'CheckPoint', checkPointType: mainDirection }] };
      }),
    };
  }

  // ---- Lanes ----
  // `way` is 1 for lanes in the direction of the race, and -1 for oncoming traffic.

  // Returns the indices of way points for one lap. They are closer together in bends.
  #wayPointsFrom(start, way) {
    const maxDistance = 26;      // metres between two points
    const maxTurn = 17;          // degrees between two points
    const gapBeforeFirst = 34;   // minimum metres from the last point to the first one; otherwise, drivers could mix them up
    const indices = [start];
    for (let i = 1; i < this.line.count - gapBeforeFirst / this.line.step; i += 1) {
      const index = start + i * way;
      const last = indices.at(-1);
      const isCloseToLast = Math.abs(index - last) * this.line.step < maxDistance && this.#turnBetween(last, index) < maxTurn;
      if (!isCloseToLast) indices.push(index);
    }
    return indices;
  }

  // Returns where the traffic drives, in metres to the right of the middle, as seen by the driver. The traffic avoids roadworks and ramps.
  #trafficLane(sample, way) {
    const laneAtRoadworks = this.#freeLaneAt(sample.index); // 0 elsewhere
    if (laneAtRoadworks !== 0) return laneAtRoadworks * way;

    const usualLane = laneDistanceFromMiddle(sample);
    for (const { across, width = defaultRampWidth } of this.#rampsNear(sample, { metresBefore: 35, metresBehind: 40 })) {
      const rampMiddle = across * way; // as seen by the driver
      const neededDistance = width / 2 + minBesideLane;
      const isInTheWay = Math.abs(rampMiddle - usualLane) < neededDistance;
      if (isInTheWay) return Math.max(rampMiddle - neededDistance, 0); // pass it on its left, but stay on the right half
    }
    return usualLane;
  }

  // Returns the ramps that a sample is near. `metresBehind` includes the length of the ramp.
  #rampsNear(sample, { metresBefore, metresBehind }) {
    return this.ramps.filter(({ at }) => {
      const metresPastRamp = this.line.signedDistance(this.line.index(at), sample.index);
      return metresPastRamp > -metresBefore && metresPastRamp < metresBehind;
    });
  }

  // Returns a node with way points that computer-controlled cars follow. `across(sample)` returns where on the road they drive.
  // `flags(sample)` returns additional fields of a way point. `start` is the index of the first way point.
  #circuit(name, laneID, { across, way = 1, flags = () => ({}), start = this.start }) {
    const samples = this.#wayPointsFrom(start, way).map((index) => ({ index, sample: this.line.sample(index) }));
    const children = samples.map(({ index, sample }, i) => ({
      ...this.#nodeAt(`WayPoint ${i}`, index, across(sample), way),
      components: [{ type: 'CircuitPoint', circuitWay: circuitWayOf(drivingDirectionAt(sample, way)) }],
    }));
    const wayPoints = samples.map(({ sample }, i) => {
      const isSharpBend = Math.abs(sample.curve) > 1 / 50;
      return { item: `WayPoint ${i}`, isBrakePoint: isSharpBend, ...flags(sample) };
    });
    return { name, components: [{ type: 'WaypointCircuit', trackID: this.number - 1, laneID, wayPoints }], children };
  }

  // Returns the circuits for traffic in both directions, and for bots.
  circuits() {
    return [
      this.#circuit('ForwardCircuit', 0, { across: (sample) => this.#trafficLane(sample, 1) }),
      this.#circuit('BackwardCircuit', 1, { across: (sample) => this.#trafficLane(sample, -1), way: -1 }),
      this.#botCircuit(),
    ];
  }

  // Returns the circuit for up to four bots. Where there is room, they drive side by side: 10 metres and 5 metres to the left of the
  // circuit, on it, and 5 metres to its right. At straight points, all of them drive through the same point.
  #botCircuit() {
    const acrossWithRoom = 2.5; // so that the four bots are in the middle of the road
    const evasionOf = (sample) => this.#freeLaneAt(sample.index) || this.#besideRamp(sample);
    const hasRoom = (sample) => sample.half * 2 >= widthForFourBots && !evasionOf(sample);
    return this.#circuit('BotCircuit', 2, {
      start: this.#indexAfter(this.start, 45), // ahead of the starting grid, so that the bots move apart gradually
      across: (sample) => (hasRoom(sample) ? acrossWithRoom : evasionOf(sample)),
      flags: (sample) => (hasRoom(sample) ? { isBrakePoint: false } : { isStraightPoint: true }), // at brake points, bots are further apart
    });
  }

  // Returns where bots pass a ramp that is near the middle of the road, in metres to the right of the middle. Returns 0 elsewhere. Ramps at
  // the edge of the road need no evasion: one of four bots side by side drives straight over them.
  #besideRamp(sample) {
    // Bots that drive side by side need time to come together. Behind the ramp, a shortcut may begin soon.
    for (const { across, width = defaultRampWidth } of this.#rampsNear(sample, { metresBefore: 80, metresBehind: 30 })) {
      const evasion = minBesideBots - (Math.abs(across) - width / 2);
      const isRampOnRight = across > 0;
      if (evasion > 0) return isRampOnRight ? -evasion : evasion;
    }
    return 0;
  }

  // Returns the triggers that lead bots into shortcuts, and those that make the traffic wait at roadworks.
  triggers(circuits) {
    const botCircuit = circuits.find(({ name }) => name === 'BotCircuit');
    return [
      ...shortcutTriggers(this.line, this.source, botCircuit),
      ...roadworksZones(this.line, this.source, (name, index, across) => this.#nodeAt(name, index, across)),
    ];
  }

  // Returns the way points that the player's own car follows when the computer drives it.
  // Their names end with two numbers in metres, for example "w10_r14". "w" is the distance at which a point counts as reached.
  // "r" is about 1.6 times half the width of the road. The game gives the position of a car across the road as a fraction of "r".
  // It expects two digits for each number.
  aiWayPoints() {
    const reachedDistance = 10;
    const indices = this.#wayPointsFrom(this.start, 1);
    const distances = indices.map((index) => (index - this.start) * this.line.step);
    const curves = Array.from({ length: this.line.count }, (_, i) => this.line.sample(this.start + i).curve);
    return {
      name: 'AiWaypoints',
      components: [{ type: 'WaypointsDataHandler', splitTrack: splitIntoZones(distances, curves, this.line.step) }],
      children: indices.map((index, i) => {
        const usableRange = clamp(Math.round(this.line.sample(index).half * 1.6), 10, 99);
        return this.#nodeAt(`AI_Waypoint_${i}_w${reachedDistance}_r${usableRange}`, index, this.#freeLaneAt(index));
      }),
    };
  }

  // ---- Beside the road ----

  // Returns the node with the parked cars. `templates` are the kinds of cars to choose from.
  parkedCars(sideAt, templates) {
    const fromEdge = 1.9; // metres from the road's edge to the middle of a car
    const cars = this.#parkingSpaces(sideAt).map(({ index, side }, i) => {
      const across = signOf(side) * (this.line.sample(index).half + fromEdge);
      return { ...this.#nodeAt(`ParkedCar_${i}`, index, across), template: this.random.pick(templates) };
    });
    return { name: 'ParkedCars', children: cars };
  }

  // Returns random positions on both sides of the road where there is room for a parked car.
  #parkingSpaces(sideAt) {
    const averageDistance = 60; // from one space to the next
    const freeAtStart = 150; // before and after the starting grid
    const minVergeWidth = 5;
    const maxCurve = 0.002; // 1 / radius
    const spaces = [];
    for (let s = freeAtStart; s < this.line.length - freeAtStart; s += averageDistance * this.random.between(0.7, 1.3)) {
      const index = this.#indexAfter(this.start, s);
      const side = this.random.pick(['left', 'right']);
      const { rule, width } = sideAt(index, side);
      const isStraight = Math.abs(this.line.sample(index).curve) < maxCurve;
      const isWideEnough = width >= minVergeWidth;
      const canParkOnVerge = ['pavement', 'promenade', 'sand'].includes(rule.verge);
      if (isStraight && isWideEnough && canParkOnVerge) spaces.push({ index, side });
    }
    return spaces;
  }

  // Returns the people beside the road. `posts` are things that stand there already: { place, size }.
  characters(sideAt, posts) {
    const { line, source, start } = this;
    return buildCharactersNode({ line, source, sideAt, posts, start });
  }

  // ---- Errors in the source of a track ----

  // Returns a sentence for each rule that the track breaks.
  complaints() {
    return [
      ...this.#complaintsAboutLength(),
      ...this.#complaintsAboutStart(),
      ...this.#complaintsAboutPoints(),
      ...this.#complaintsAboutWidth(),
      ...this.#complaintsAboutCloseParts(),
    ];
  }

  #complaintsAboutLength() {
    const { length } = this.line;
    if (length >= minLapLength && length <= maxLapLength) return [];
    return [`a lap is ${Math.round(length)} m; it should have ${minLapLength} to ${maxLapLength}`];
  }

  // The road has to be almost straight from a little before the finish line to a little after the starting grid.
  #complaintsAboutStart() {
    const from = this.#indexAfter(this.finish, -14);
    const to = this.#indexAfter(this.finish, finishToStart + 20);
    const turn = this.#turnBetween(from, to);
    if (turn <= maxTurnAtStart) return [];
    return [`the road turns by ${Math.round(turn)} degrees between the finish line and the grid ${finishToStart} m after it`];
  }

  #complaintsAboutPoints() {
    const complaints = [];
    for (const { name, children } of this.circuits()) {
      const pointCount = children.length;
      const isInLimits = pointCount >= minWayPoints && pointCount <= maxWayPoints;
      if (!isInLimits) complaints.push(`${name} has ${pointCount} way points; it should have ${minWayPoints} to ${maxWayPoints}`);
    }
    if (this.checkPoints().children.length > maxCheckPoints) complaints.push('there are too many checkpoints to be sent');
    return complaints;
  }

  // There has to be room for two lanes, also beside the ramps of the track.
  #complaintsAboutWidth() {
    const complaints = [];
    const narrowSample = this.line.samples.find((sample) => sample.half < laneDistanceFromMiddle(sample) + 1.6);
    if (narrowSample) complaints.push(`at ${Math.round(narrowSample.s)} m the road is too narrow for two lanes`);
    for (const { at, across, width = defaultRampWidth } of this.source.ramps ?? []) {
      const canTrafficPass = Math.abs(across) - width / 2 >= minBesideLane;
      if (!canTrafficPass) complaints.push(`the ramp at "${at}" reaches so near the middle that the traffic cannot pass it`);
    }
    return complaints;
  }

  #complaintsAboutCloseParts() {
    const closeSamples = this.#findRoadBesideItself();
    if (!closeSamples) return [];
    const positions = closeSamples.map(({ s }) => Math.round(s)).join(' and ');
    return [`the road passes itself at ${positions} m, so close that the game could confuse both parts`];
  }

  // Returns two samples of different parts of the lap that run side by side in the same direction, or undefined.
  // They are so close that the game could take a car on one part for a car on the other.
  #findRoadBesideItself() {
    const minDistance = 50; // metres between both parts
    const { samples, length } = this.line;
    for (let i = 0; i < samples.length; i += 4)
      for (let k = i + 4; k < samples.length; k += 4) {
        const [earlier, later] = [samples[i], samples[k]];
        const distanceAlongRoad = Math.min(later.s - earlier.s, length - later.s + earlier.s);
        const isOtherPart = distanceAlongRoad > 150;
        const isClose = Math.hypot(later.at[0] - earlier.at[0], later.at[2] - earlier.at[2]) < minDistance;
        const hasSameDirection = dot(earlier.forward, later.forward) > 0.7;
        if (isOtherPart && isClose && hasSameDirection) return [earlier, later];
      }
    return undefined;
  }
}

// Returns the driving direction at a sample. `way` is 1 in the direction of the race, and -1 for oncoming traffic.
const drivingDirectionAt = (sample, way) => sample.forward.map((part) => part * way);

// Returns the name that the component CircuitPoint uses for a direction.
function circuitWayOf([x, , z]) {
  const isAlongZ = Math.abs(z) >= Math.abs(x);
  if (isAlongZ) return z > 0 ? 'Forward' : 'Backward';
  return x < 0 ? 'Left' : 'Right';
}
