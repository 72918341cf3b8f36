// Calculates everything that a race needs on a track: track points, checkpoints, lanes for traffic and bots, barriers, pickups, parked
// cars and people. sets.mjs writes the results into files.
//
// Positions are measured along the centre line of the road, which runs in the direction of the race. "index" is the number of a sample
// of that line. "s" is a distance from the starting grid, in metres. "across" is in metres to the right of the middle of the road.
import { clamp, dot, Random } from '../../lib/vector.mjs';
import { finishToStart, gridIndex } from './grid.mjs';
import { placePeople } from './people.mjs';
import { pads, pickupNodes, placePickups, ramps, rampSize } from './pickups.mjs';
import { freeLane, isAtRoadworks, roadworksBarriers, roadworksZones } from './roadworks.mjs';
import { shortcutTriggers } from './shortcuts.mjs';
import { splitIntoZones } from './turns.mjs';

// Each track has six variants, called slots: three for multiplayer races, followed by three for single-player races. They differ in their
// barriers.
export const slots = 6;

// All lengths are metres.
const minBesideLane = 1.5;          // from the middle of a lane to the next obstacle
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
const maxCheckPoints = 255;         // the game can't send more

// Returns the distance from the middle of the road to the middle of a traffic lane. There is room for bots between both lanes.
const laneDistance = ({ half }) => clamp(half - 3.6, 3.4, 5);

// Returns the number of track points. There are at least 122, because events beside the road start at track points up to number 120.
export const trackPointCount = (line) => Math.max(122, Math.round(line.length / 20));

const degrees = (radians) => (radians * 180) / Math.PI;
const roundToMillimetres = (value) => Math.round(value * 1000) / 1000;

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
    // All ramps, whether they are pickups or belong to the track itself: { at, across, width }
    const pickupRamps = this.placed.ramps.map(({ s, across }) => ({ at: (this.start * line.step + s) % line.length, across, width: rampSize.width }));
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
    let sum = 0;
    for (let i = Math.min(from, to); i < Math.max(from, to); i += 1) sum += Math.abs(this.line.sample(i).curve) * this.line.step;
    return degrees(sum);
  }

  // Returns a node that looks in the driving direction. `across` is in metres to the right, as seen by the driver.
  // `way` is 1 for cars that drive in the direction of the race, and -1 for oncoming traffic.
  #nodeAt(name, index, across = 0, way = 1) {
    const sample = this.line.sample(index);
    const [x, , z] = directionAt(sample, way);
    return {
      name,
      position: this.line.beside(sample, across * way).map(roundToMillimetres),
      rotation: [0, roundToMillimetres(degrees(Math.atan2(x, z))), 0],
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
    return [0, 1, 2].flatMap((third) => {
      const candidatesInThird = candidates.filter(({ s }) => Math.floor(s / thirdOfLap) === third);
      return this.#chooseBarrierGroup(random, candidatesInThird) ?? [];
    });
  }

  // Returns one of the candidates at random, or undefined if none of them is far enough from ramps and pickups.
  #chooseBarrierGroup(random, candidates) {
    // Cars may land on the other side of the road and need time to come back. So the larger distance to ramps is preferred.
    const farFromRamps = candidates.filter((group) => this.#isClearOfPickups(group, { behindRamp: ramps.flight, behindRampOnOtherSide: ramps.flight + 20 }));
    if (farFromRamps.length) return random.pick(farFromRamps);
    const closerToRamps = candidates.filter((group) => this.#isClearOfPickups(group, { behindRamp: ramps.shortFlight, behindRampOnOtherSide: 45 }));
    return closerToRamps.length ? random.pick(closerToRamps) : undefined;
  }

  // Returns the positions on straights where barriers could stand, in metres after the starting grid.
  #positionsOnStraights() {
    const positions = [];
    for (let s = 140; s < this.line.length - finishToStart - 120; s += 10) {
      const index = this.#indexAfter(this.start, s);
      const isStraight = this.#turnBetween(this.#indexAfter(index, -40), this.#indexAfter(index, 40)) < 4;
      if (isStraight && !isAtRoadworks(this.line, this.source, index, 60)) positions.push(s);
    }
    return positions;
  }

  // Returns true if a group of barriers would neither stand on a pickup nor too close to a ramp.
  // `behindRamp` is how much road has to be free behind a ramp if the barriers stand on the same side of the road.
  #isClearOfPickups({ s: groupStart, side }, { behindRamp, behindRampOnOtherSide }) {
    const groupEnd = groupStart + 2 * barrierSpacing;
    const pickupDistance = 10;
    const isAtBarriers = ({ s, across }) => Math.sign(across) === side && s > groupStart - pickupDistance && s < groupEnd + pickupDistance;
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
    return barrierGroups.flatMap(({ s, side }, group) => [0, 1, 2].map((i) => {
      const index = this.#indexAfter(this.start, s + i * barrierSpacing);
      const fromEdge = 0.4 + i * 0.45;
      const across = side * (this.line.sample(index).half - fromEdge);
      return { ...this.#nodeAt(`Barrier_${group}_${i}`, index, across), template: 'tracks/barrier.json' };
    }));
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
        const previous = nodes.at(i - 1).position;
        const [distanceX, distanceZ] = [0, 2].map((axis) => Math.abs(node.position[axis] - previous[axis]));
        const mainDirection = distanceX > distanceZ ? 'X_AXIS' : 'Z_AXIS'; // of the road at this checkpoint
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
    const gapBeforeFirst = 34;   // metres from the last point to the first one, so that no driver mistakes one for the other
    const indices = [start];
    let last = start;
    for (let i = 1; i < this.line.count - gapBeforeFirst / this.line.step; i += 1) {
      const index = start + i * way;
      const isCloseToLast = Math.abs(index - last) * this.line.step < maxDistance && this.#turnBetween(last, index) < maxTurn;
      if (isCloseToLast) continue;
      indices.push(index);
      last = index;
    }
    return indices;
  }

  // Returns where the traffic drives, in metres to the right of the middle, as seen by the driver. The traffic avoids roadworks and ramps.
  #trafficLane(sample, way) {
    const free = this.#freeLaneAt(sample.index);
    if (free) return free * way;

    const evasionBefore = 35; // metres before and after a ramp
    const evasionAfter = 40;
    const usualLane = laneDistance(sample);
    for (const { at, across, width = defaultRampWidth } of this.ramps) {
      const metresPastRamp = this.line.signedDistance(this.line.index(at), sample.index);
      const isNearRamp = metresPastRamp > -evasionBefore && metresPastRamp < evasionAfter;
      const isInTheWay = Math.abs(across * way - usualLane) < width / 2 + minBesideLane;
      if (isNearRamp && isInTheWay) return Math.max(across * way - width / 2 - minBesideLane, 0);
    }
    return usualLane;
  }

  // Returns a node with way points that computer-controlled cars follow. `across(sample)` returns where on the road they drive.
  // `flags(sample)` returns additional fields of a way point. `start` is the index of the first way point.
  #circuit(name, laneID, { across, way = 1, flags = () => ({}), start = this.start }) {
    const samples = this.#wayPointsFrom(start, way).map((index) => ({ index, sample: this.line.sample(index) }));
    const children = samples.map(({ index, sample }, i) => ({
      ...this.#nodeAt(`WayPoint ${i}`, index, across(sample), way),
      components: [{ type: 'CircuitPoint', circuitWay: compassWay(directionAt(sample, way)) }],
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
    const hasRoom = (sample) => sample.half * 2 >= widthForFourBots && !this.#freeLaneAt(sample.index);
    return this.#circuit('BotCircuit', 2, {
      start: this.#indexAfter(this.start, 45), // ahead of the starting grid, so that the bots move apart gradually
      across: (sample) => (hasRoom(sample) ? acrossWithRoom : this.#freeLaneAt(sample.index)),
      flags: (sample) => (hasRoom(sample) ? { isBrakePoint: false } : { isStraightPoint: true }), // at brake points, bots are further apart
    });
  }

  // Returns the triggers that lead bots into shortcuts, and those that make cars wait at roadworks.
  triggers(circuits) {
    const botCircuit = circuits.find(({ name }) => name === 'BotCircuit');
    return [
      ...shortcutTriggers(this.line, this.source, botCircuit),
      ...roadworksZones(this.line, this.source, (name, index, across) => this.#nodeAt(name, index, across)),
    ];
  }

  // Returns the way points that the player's own car follows when the computer drives it.
  // Their names end with two numbers in metres, for example "w10_r14". "w" is the distance at which a point counts as reached.
  // "r" is how far the road can be used on both sides of the point. The game expects two digits for each.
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

  // Returns random positions on both sides of the road for which `hasRoom(sample, rule, width)` is true. They are about `distance`
  // metres apart. `sign` is -1 for the left side and 1 for the right side.
  #positionsBesideRoad(sideAt, distance, hasRoom) {
    const positions = [];
    for (let s = 150; s < this.line.length - 150; s += distance * this.random.between(0.7, 1.3)) {
      const index = this.#indexAfter(this.start, s);
      const side = this.random.pick(['left', 'right']);
      const { rule, width } = sideAt(index, side);
      if (hasRoom(this.line.sample(index), rule, width)) positions.push({ index, sign: side === 'left' ? -1 : 1 });
    }
    return positions;
  }

  // Returns the parked cars. `templates` are the kinds of cars to choose from.
  parkedCars(sideAt, templates) {
    const hasRoom = (sample, rule, width) => Math.abs(sample.curve) < 0.002 && /pavement|promenade|sand/.test(rule.verge) && width >= 5;
    return {
      name: 'ParkedCars',
      children: this.#positionsBesideRoad(sideAt, 60, hasRoom).map(({ index, sign }, i) => ({
        ...this.#nodeAt(`ParkedCar_${i}`, index, sign * (this.line.sample(index).half + 1.9)),
        template: this.random.pick(templates),
      })),
    };
  }

  // Returns the people beside the road. `posts` are things that stand there already: { place, size }.
  characters(sideAt, posts) {
    const { line, source, start } = this;
    return placePeople({ line, source, sideAt, posts, start });
  }

  // ---- Errors in the source of a track ----

  // Returns a sentence for each rule that the track breaks.
  complaints() {
    const { line } = this;
    const complaints = [];
    const expect = (isFulfilled, complaint) => {
      if (!isFulfilled) complaints.push(complaint);
    };

    expect(line.length >= minLapLength && line.length <= maxLapLength, `a lap is ${Math.round(line.length)} m; it should have ${minLapLength} to ${maxLapLength}`);

    // From a little before the finish line to a little after the starting grid
    const startTurn = this.#turnBetween(this.#indexAfter(this.finish, -14), this.#indexAfter(this.finish, finishToStart + 20));
    expect(startTurn <= maxTurnAtStart, `the road turns by ${Math.round(startTurn)} degrees between the finish line and the grid ${finishToStart} m after it`);
    for (const { name, children } of this.circuits())
      expect(children.length >= minWayPoints && children.length <= maxWayPoints, `${name} has ${children.length} way points; it should have ${minWayPoints} to ${maxWayPoints}`);
    expect(this.checkPoints().children.length <= maxCheckPoints, 'there are too many checkpoints to be sent');

    const narrowSample = line.samples.find((sample) => sample.half < laneDistance(sample) + 1.6);
    expect(!narrowSample, `at ${Math.round(narrowSample?.s)} m the road is too narrow for two lanes`);
    for (const { at, across, width = defaultRampWidth } of this.source.ramps ?? [])
      expect(Math.abs(across) - width / 2 >= minBesideLane, `the ramp at "${at}" reaches so near the middle that the traffic cannot pass it`);
    const closeSamples = this.#findRoadBesideItself();
    expect(!closeSamples, `the road passes itself at ${closeSamples?.map(({ s }) => Math.round(s)).join(' and ')} m, so close that the game could confuse both parts`);
    return complaints;
  }

  // Returns two samples of different parts of the lap that run side by side in the same direction, or undefined.
  // They are so close that the game could take a car on one part for a car on the other.
  #findRoadBesideItself() {
    const minDistance = 50; // metres between both parts
    const { samples, length } = this.line;
    for (let i = 0; i < samples.length; i += 4)
      for (let k = i + 4; k < samples.length; k += 4) {
        const alongRoad = Math.min(samples[k].s - samples[i].s, length - samples[k].s + samples[i].s);
        const [offsetX, offsetZ] = [0, 2].map((axis) => samples[k].at[axis] - samples[i].at[axis]);
        const isClose = offsetX * offsetX + offsetZ * offsetZ < minDistance * minDistance;
        if (alongRoad > 150 && isClose && dot(samples[i].forward, samples[k].forward) > 0.7) return [samples[i], samples[k]];
      }
    return undefined;
  }
}

// Returns the driving direction at a sample. `way` is 1 in the direction of the race, and -1 for oncoming traffic.
const directionAt = (sample, way) => sample.forward.map((part) => part * way);

// Returns the name that the component CircuitPoint uses for a direction.
function compassWay([x, , z]) {
  const isAlongZ = Math.abs(z) >= Math.abs(x);
  if (isAlongZ) return z > 0 ? 'Forward' : 'Backward';
  return x < 0 ? 'Left' : 'Right';
}
