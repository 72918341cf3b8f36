// Defines how a race takes place on a track: track points, checkpoints, lanes for traffic and bots, barriers and parked cars.
//
// Everything is measured along the centre line of the road. Positions are samples of that line ("index"), and metres to the right
// of its middle ("across"). `complaints` says what is wrong with a track on which no race is possible.
import { clamp, dot, Random } from '../../lib/vector.mjs';
import { finishToStart, gridOf } from './grid.mjs';
import { placePeople } from './people.mjs';
import { pads, pickupsOf, placePickups, ramps, rampSize } from './pickups.mjs';
import { freeLane, isAtRoadworks, roadworksBarriers, roadworksZones } from './roadworks.mjs';
import { shortcutTriggers } from './shortcuts.mjs';
import { splitIntoZones } from './turns.mjs';

// A track has six slots, three for multiplayer and three for single-player races. They differ in their barriers.
export const slots = 6;

// All lengths are metres.
const gridLength = 14;              // from the first row of the starting grid to the last one
const minBesideLane = 1.5;          // from the middle of a lane to the next obstacle
const widthForFourBots = 18;        // of a road on which four bots can take a bend side by side
const defaultRampWidth = 4.2;
const minLapLength = 1200;
const maxLapLength = 2500;
const minWayPoints = 40;            // of a circuit
const maxWayPoints = 120;
const maxCheckPoints = 255;         // the game can't send more

// The track points lead players around a group of barriers.
const barrierInfluence = 30;        // before and after the barriers
const barrierEvasion = 1.5;         // to the other side of the road

// Returns the distance from the middle of the road to the middle of a lane. Bots pass between both lanes.
const laneDistance = ({ half }) => clamp(half - 3.6, 3.4, 5);

// Returns the number of track points. Events beside the road start at certain track points, up to number 120.
export const trackPointCount = (line) => Math.max(122, Math.round(line.length / 20));

const degrees = (radians) => (radians * 180) / Math.PI;
const roundToMillimetres = (value) => Math.round(value * 1000) / 1000;

export class RaceLayout {
  constructor(source, line) {
    this.source = source;
    this.line = line;
    this.number = source.race.number;
    this.way = 1; // 1 if the race follows the centre line, -1 if it goes the other way
    this.random = new Random(`${source.seed} lanes`);
    this.finish = line.index(source.start);
    this.start = gridOf(source, line);
    this.placed = placePickups({
      line, source, start: this.start, lap: line.length - finishToStart,
      isClosed: (index) => isAtRoadworks(line, source, index, 40),
    });
    const pickupRamps = this.placed.ramps.map(({ s, across }) => ({ at: (this.start * line.step + s) % line.length, across, width: rampSize.width }));
    this.ramps = [...(source.ramps ?? []), ...pickupRamps];
  }

  // ---- Positions on the road ----

  // Returns where the road is free at roadworks, in metres across; 0 elsewhere.
  #freeLaneAt(index) {
    return freeLane(this.line, this.source, this.line.sample(index));
  }

  // Returns the index that is some metres further in the direction `way`.
  #indexAfter(index, metres, way = this.way) {
    return index + way * Math.round(metres / this.line.step);
  }

  // Returns how much the road turns between two indices, in degrees. Bends to both sides add up.
  #turnBetween(from, to) {
    let sum = 0;
    for (let i = Math.min(from, to); i < Math.max(from, to); i += 1) sum += Math.abs(this.line.sample(i).curve) * this.line.step;
    return degrees(sum);
  }

  #turnOfStartStraight() {
    return this.#turnBetween(this.#indexAfter(this.finish, -gridLength), this.#indexAfter(this.finish, finishToStart + 20));
  }

  #directionAt(sample, way = this.way) {
    return sample.forward.map((part) => part * way);
  }

  // Returns a node that looks in the driving direction. `across` is in metres to the right, as seen by the driver.
  #nodeAt(name, index, across = 0, way = this.way) {
    const sample = this.line.sample(index);
    const [x, , z] = this.#directionAt(sample, way);
    return {
      name,
      position: this.line.beside(sample, across * way).map(roundToMillimetres),
      rotation: [0, roundToMillimetres(degrees(Math.atan2(x, z))), 0],
    };
  }

  // ---- Track points, which the progress of a player is measured by ----

  // Returns the track points from the starting grid to the finish line. `narrows` are the groups of barriers of a slot.
  trackPoints(narrows = []) {
    const count = trackPointCount(this.line);
    const spacing = (this.line.length - finishToStart) / (count - 1);
    return Array.from({ length: count }, (_, i) => {
      const s = i * spacing;
      const index = this.#indexAfter(this.start, s);
      const closeBarriers = narrows.find(({ at }) => Math.abs(at - s) < barrierInfluence);
      return this.#nodeAt(`TrackPoint_${i}`, index, closeBarriers ? -closeBarriers.side * barrierEvasion : this.#freeLaneAt(index));
    });
  }

  // ---- Barriers, which make the road narrower in a different way for each slot ----

  // Chooses where the groups of barriers of a slot stand: up to one in each third of the lap, always on a straight.
  // Returns { at, side }: metres after the start, and -1 for the left or 1 for the right side of the road.
  narrows(slot) {
    const random = new Random(`${this.source.seed} slot ${slot}`);
    const straights = this.#straightsForBarriers();
    const third = this.line.length / 3;
    return [0, 1, 2].flatMap((part) => {
      const candidates = straights.filter((at) => Math.floor(at / third) === part).flatMap((at) => [{ at, side: -1 }, { at, side: 1 }]);
      // Cars that land on the other side of the road need time to come back, so the larger distance is preferred.
      const farFromRamps = candidates.filter((place) => this.#isClearOfPickups(place, ramps.flight, ramps.flight + 20));
      const possible = farFromRamps.length ? farFromRamps : candidates.filter((place) => this.#isClearOfPickups(place, ramps.shortFlight, 45));
      return possible.length ? [random.pick(possible)] : [];
    });
  }

  // Returns metres after the start.
  #straightsForBarriers() {
    const straights = [];
    for (let s = 140; s < this.line.length - finishToStart - 120; s += 10) {
      const index = this.#indexAfter(this.start, s);
      const isStraight = this.#turnBetween(this.#indexAfter(index, -40), this.#indexAfter(index, 40)) < 4;
      if (isStraight && !isAtRoadworks(this.line, this.source, index, 60)) straights.push(s);
    }
    return straights;
  }

  // Returns true if barriers would neither stand on a pickup nor too close to a ramp.
  // The last two arguments are the metres that stay free behind a ramp, on the ramp's own side of the road and on the other side.
  #isClearOfPickups({ at, side }, behindRamp, behindRampOnOtherSide) {
    const groupLength = 16;
    const pickupDistance = 10;
    const isAtBarriers = ({ s, across }) => Math.sign(across) === side && s > at - pickupDistance && s < at + groupLength + pickupDistance;
    if (pads.some((name) => this.placed[name].some(isAtBarriers))) return false;

    return this.ramps.every((ramp) => {
      const rampAt = (this.line.distance(ramp.at) - this.start * this.line.step + this.line.length) % this.line.length;
      const isOnSameSide = Math.sign(ramp.across) === side;
      const isWellBefore = at + groupLength < rampAt - 40;
      const isWellBehind = at > rampAt + (isOnSameSide ? behindRamp : behindRampOnOtherSide);
      return isWellBefore || isWellBehind;
    });
  }

  // Returns the nodes of all barriers. A group has three, and each stands further into the road than the one before.
  barriers(narrows) {
    return narrows.flatMap(({ at, side }, group) => [0, 1, 2].map((row) => {
      const index = this.#indexAfter(this.start, at + row * 8);
      const across = this.line.sample(index).half - 0.4 - row * 0.45;
      return { ...this.#nodeAt(`Barrier_${group}_${row}`, index, side * across), template: 'tracks/barrier.json' };
    }));
  }

  roadworks() {
    return roadworksBarriers(this.line, this.source, (...position) => this.#nodeAt(...position));
  }

  pickups() {
    return pickupsOf(this, this.placed);
  }

  // ---- Checkpoints, which the ranks in a race are calculated from ----

  // Returns checkpoints about every 30 metres, from shortly after the starting grid to the finish line.
  checkPoints() {
    const firstAt = 40; // metres after the start
    const distance = this.line.length - finishToStart - firstAt;
    const count = Math.round(distance / 30) + 1;
    const nodes = Array.from({ length: count }, (_, i) => this.#nodeAt(`CheckPoint_${i}`, this.#indexAfter(this.start, firstAt + (i * distance) / (count - 1))));
    return {
      name: `Track_${this.number}`,
      active: false,
      components: [{ type: 'CheckPointsManager', trackID: this.number - 1 }],
      children: nodes.map((node, i) => {
        const previous = nodes.at(i - 1).position;
        const [distanceX, distanceZ] = [0, 2].map((axis) => Math.abs(node.position[axis] - previous[axis]));
        return { ...node, components: [{ type: 'CheckPoint', checkPointType: distanceX > distanceZ ? 'X_AXIS' : 'Z_AXIS' }] };
      }),
    };
  }

  // ---- Lanes ----

  // Returns the indices of way points for one lap. They are closer together in bends.
  #wayPointsFrom(start, way) {
    const maxDistance = 26;      // metres
    const maxTurn = 17;          // degrees between two points
    const gapBeforeFirst = 34;   // metres between the last point and the first one, so that no driver mistakes one for the other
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

  // Returns where the traffic drives, in metres to the right of the middle, as seen by the driver. It avoids roadworks and ramps.
  #trafficLane(sample, way) {
    const free = this.#freeLaneAt(sample.index);
    if (free) return free * way;

    const evasionBefore = 35; // metres before and after a ramp
    const evasionAfter = 40;
    const usualLane = laneDistance(sample);
    for (const { at, across, width = defaultRampWidth } of this.ramps) {
      const samplesPastRamp = ((sample.index - this.line.index(at) + this.line.count * 1.5) % this.line.count) - this.line.count / 2;
      const metresPastRamp = samplesPastRamp * this.line.step;
      const isNearRamp = metresPastRamp > -evasionBefore && metresPastRamp < evasionAfter;
      const isInTheWay = Math.abs(across * way - usualLane) < width / 2 + minBesideLane;
      if (isNearRamp && isInTheWay) return Math.max(across * way - width / 2 - minBesideLane, 0);
    }
    return usualLane;
  }

  // Returns a node with way points that computer-controlled cars follow. `across(sample)` says where they drive, and
  // `flags(sample)` returns further fields of a way point.
  #circuit(name, laneID, { across, way = this.way, flags = () => ({}), start = this.start }) {
    const samples = this.#wayPointsFrom(start, way).map((index) => ({ index, sample: this.line.sample(index) }));
    const children = samples.map(({ index, sample }, i) => ({
      ...this.#nodeAt(`WayPoint ${i}`, index, across(sample), way),
      components: [{ type: 'CircuitPoint', circuitWay: compassWay(this.#directionAt(sample, way)) }],
    }));
    const wayPoints = samples.map(({ sample }, i) => {
      const isSharpBend = Math.abs(sample.curve) > 1 / 50;
      return { item: `WayPoint ${i}`, isBrakePoint: isSharpBend, ...flags(sample) };
    });
    return { name, components: [{ type: 'WaypointCircuit', trackID: this.number - 1, laneID, wayPoints }], children };
  }

  circuits() {
    const isWide = (sample) => sample.half * 2 >= widthForFourBots;
    return [
      this.#circuit('ForwardCircuit', 0, { across: (sample) => this.#trafficLane(sample, this.way) }),
      this.#circuit('BackwardCircuit', 1, { across: (sample) => this.#trafficLane(sample, -this.way), way: -this.way }),
      // Each bot keeps to a line of its own, up to 10 metres to the left and 5 metres to the right of this one, and half as much
      // again at brake points. The circuit begins far before the first cars of the grid, so that they reach their lines gradually.
      this.#circuit('BotCircuit', 2, {
        start: this.#indexAfter(this.start, 45),
        across: (sample) => this.#freeLaneAt(sample.index) || (isWide(sample) ? 2.5 : 0),
        flags: (sample) => (isWide(sample) && !this.#freeLaneAt(sample.index) ? { isBrakePoint: false } : { isStraightPoint: true }),
      }),
    ];
  }

  // Returns the triggers that lead bots into shortcuts, and those that make cars wait at roadworks.
  triggers(circuits) {
    const botCircuit = circuits.find(({ name }) => name === 'BotCircuit');
    return [
      ...shortcutTriggers(this.line, this.source, botCircuit),
      ...roadworksZones(this.line, this.source, (...position) => this.#nodeAt(...position)),
    ];
  }

  // Returns the way points that the player's own car follows when the computer drives it.
  // Their names end with two numbers in metres, for example "w10_r14". "w" is the distance at which a point counts as reached.
  // "r" is how far the road can be used on both sides of the point. The game expects two digits for each.
  aiWayPoints() {
    const reachedDistance = 10;
    const indices = this.#wayPointsFrom(this.start, this.way);
    const distances = indices.map((index) => Math.abs(index - this.start) * this.line.step);
    const curves = Array.from({ length: this.line.count }, (_, i) => this.line.sample(this.start + i * this.way).curve * this.way);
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

  // Returns random positions on both sides of the road, about `every` so many metres, for which `fits(sample, rule, width)` is true.
  #positionsBesideRoad(sideAt, every, fits) {
    const positions = [];
    for (let s = 150; s < this.line.length - 150; s += every * this.random.between(0.7, 1.3)) {
      const index = this.#indexAfter(this.start, s);
      const side = this.random.pick(['left', 'right']);
      const { rule, width } = sideAt(index, side);
      if (fits(this.line.sample(index), rule, width)) positions.push({ index, sign: side === 'left' ? -1 : 1 });
    }
    return positions;
  }

  // Returns the parked cars. `templates` are the kinds of cars to choose from.
  parkedCars(sideAt, templates) {
    const hasRoom = (sample, rule, width) => Math.abs(sample.curve) < 0.002 && /pavement|promenade|sand/.test(rule.verge) && width >= 5;
    return {
      name: 'ParkedCars',
      children: this.#positionsBesideRoad(sideAt, 60, hasRoom).map(({ index, sign }, i) => ({
        ...this.#nodeAt(`ParkedCar_${i}`, index, sign * (this.line.sample(index).half + 1.9), 1),
        template: this.random.pick(templates),
      })),
    };
  }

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
    const startTurn = this.#turnOfStartStraight();
    expect(startTurn <= 10, `the road turns by ${Math.round(startTurn)} degrees between the finish line and the grid ${finishToStart} m after it`);
    for (const { name, children } of this.circuits())
      expect(children.length >= minWayPoints && children.length <= maxWayPoints, `${name} has ${children.length} way points; it should have ${minWayPoints} to ${maxWayPoints}`);
    expect(this.checkPoints().children.length <= maxCheckPoints, 'there are too many checkpoints to be sent');

    const narrowSample = line.samples.find((sample) => sample.half < laneDistance(sample) + 1.6);
    expect(!narrowSample, `at ${Math.round(narrowSample?.s)} m the road is too narrow for two lanes`);
    for (const { at, across, width = defaultRampWidth } of this.source.ramps ?? [])
      expect(Math.abs(across) - width / 2 >= minBesideLane, `the ramp at "${at}" reaches so near the middle that the traffic cannot pass it`);
    const closeSamples = this.#findRoadBesideItself();
    expect(!closeSamples, `the road passes itself at ${closeSamples?.map(({ s }) => Math.round(s)).join(' and ')} m, so close that cars are taken for others' places`);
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

// Returns the main direction of a way point, as the component CircuitPoint names it.
function compassWay([x, , z]) {
  const isAlongZ = Math.abs(z) >= Math.abs(x);
  if (isAlongZ) return z > 0 ? 'Forward' : 'Backward';
  return x < 0 ? 'Left' : 'Right';
}
