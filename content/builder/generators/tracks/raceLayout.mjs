import { clamp, dot, Random } from '../../lib/vector.mjs';
import { finishToStart, gridOf } from './grid.mjs';
import { placePeople } from './people.mjs';
import { pads, pickupsOf, placePickups, ramps, rampSize } from './pickups.mjs';
import { freeLane, isAtRoadworks, roadworksBarriers, roadworksZones } from './roadworks.mjs';
import { shortcutTriggers } from './shortcuts.mjs';
import { splitIntoZones } from './turns.mjs';

// Where the race on a track takes place, and all that its drivers go by, from the centre line. The rules for that stand
// here, together with what is wrong with a track that breaks them.

export const slots = 6;            // of a track: three of races against others, three of those by oneself
const gridLength = 14;       // m behind the first row
// m from the middle of the road to that of a lane: far enough out for the bots to pass in the middle
const laneAcross = ({ half }) => clamp(half - 3.6, 3.4, 5);
const besideLane = 1.5;      // m from the middle of a lane to what stands beside it
const [aroundBarriers, besideBarriers] = [30, 1.5]; // m before and after them, and m to their other side, that the line leads
const fourAbreast = 18;      // m of road that let four bots take bends side by side
const lapLength = [1200, 2500];
const [fewestWayPoints, mostWayPoints] = [40, 120];
const mostCheckPoints = 255;

// Beside the road things set off when the player comes by certain points, up to the 120th.
export const trackPointCount = (line) => Math.max(122, Math.round(line.length / 20));

const degrees = (radians) => (radians * 180) / Math.PI;
const round = (value) => Math.round(value * 1000) / 1000;

export class RaceLayout {
  constructor(source, line) {
    this.source = source;
    this.line = line;
    this.number = source.race.number;
    this.way = 1;
    this.random = new Random(`${source.seed} lanes`);
    this.finish = line.index(source.start);
    this.start = gridOf(source, line);
    this.placed = placePickups({ line, source, start: this.start, lap: line.length - finishToStart, isClosed: (index) => isAtRoadworks(line, source, index, 40) });
    this.ramps = [...(source.ramps ?? []), ...this.placed.ramps.map(({ s, across }) => ({ at: (this.start * line.step + s) % line.length, across, width: rampSize.width }))];
  }

  #free(index) { return freeLane(this.line, this.source, this.line.sample(index)); }
  #go(index, metres, way = this.way) { return index + way * Math.round(metres / this.line.step); }
  #turnOnStraight() {
    return this.#turn(this.#go(this.finish, -gridLength), this.#go(this.finish, finishToStart + 20));
  }
  #turn(from, to) { // degrees, whichever way
    let sum = 0;
    for (let i = Math.min(from, to); i < Math.max(from, to); i += 1) sum += Math.abs(this.line.sample(i).curve) * this.line.step;
    return degrees(sum);
  }
  #forward(sample, way = this.way) { return sample.forward.map((part) => part * way); }
  // `across`: metres to the right as one drives.
  #place(name, index, across = 0, way = this.way) {
    const sample = this.line.sample(index);
    const [x, , z] = this.#forward(sample, way);
    return { name, position: this.line.beside(sample, across * way).map(round), rotation: [0, round(degrees(Math.atan2(x, z))), 0] };
  }

  // ---- the points that the player is followed by: the first at the start, the last at the finish ----

  trackPoints(narrows = []) {
    const count = trackPointCount(this.line);
    const spacing = (this.line.length - finishToStart) / (count - 1);
    return Array.from({ length: count }, (_, i) => {
      const s = i * spacing;
      const near = narrows.find(({ at }) => Math.abs(at - s) < aroundBarriers);
      return this.#place(`TrackPoint_${i}`, this.#go(this.start, s), near ? -near.side * besideBarriers : this.#free(this.#go(this.start, s)));
    });
  }

  // ---- what makes one slot of the track another: barriers that take away the edge of the road ----

  // Where they stand: metres after the start, on straights, one in each third of the lap that has room.
  narrows(slot) {
    const random = new Random(`${this.source.seed} slot ${slot}`);
    const places = [];
    for (let s = 140; s < this.line.length - finishToStart - 120; s += 10) {
      const index = this.#go(this.start, s);
      if (this.#turn(this.#go(index, -40), this.#go(index, 40)) < 4 && !isAtRoadworks(this.line, this.source, index, 60)) places.push(s);
    }
    const third = this.line.length / 3;
    return [0, 1, 2].flatMap((part) => {
      const sides = places.filter((at) => Math.floor(at / third) === part).flatMap((at) => [{ at, side: -1 }, { at, side: 1 }]);
      const clear = sides.filter((place) => this.#isClear(place, ramps.flight, ramps.flight + 20)); // who crossed the road comes back later
      const free = clear.length ? clear : sides.filter((place) => this.#isClear(place, ramps.shortFlight, 45));
      return free.length ? [random.pick(free)] : [];
    });
  }

  // Nobody finds them on a pad, right before a ramp, or so many metres behind one, on its own side of the road and on the other.
  #isClear({ at, side }, behind, behindAside) {
    const length = 16, apart = 10; // m along the road
    const metresTo = (place) => (this.line.distance(place) - this.start * this.line.step + this.line.length) % this.line.length;
    const isOnPad = ({ s, across }) => Math.sign(across) === side && s > at - apart && s < at + length + apart;
    return !pads.some((name) => this.placed[name].some(isOnPad)) &&
      this.ramps.every((ramp) => at + length < metresTo(ramp.at) - 40 || at > metresTo(ramp.at) + (Math.sign(ramp.across) === side ? behind : behindAside));
  }

  // Each further into the road than the one before.
  barriers(narrows) {
    return narrows.flatMap(({ at, side }, group) => [0, 1, 2].map((row) => {
      const index = this.#go(this.start, at + row * 8);
      const across = this.line.sample(index).half - 0.4 - row * 0.45;
      return { ...this.#place(`Barrier_${group}_${row}`, index, side * across), template: 'tracks/barrier.json' };
    }));
  }

  roadworks() { return roadworksBarriers(this.line, this.source, (...where) => this.#place(...where)); }

  pickups() { return pickupsOf(this, this.placed); }

  // ---- the points that places are told by: the first past the grid, the last at the finish ----

  checkPoints() {
    const past = 40; // m after the start
    const way = this.line.length - finishToStart - past;
    const count = Math.round(way / 30) + 1;
    const places = Array.from({ length: count }, (_, i) => this.#place(`CheckPoint_${i}`, this.#go(this.start, past + (i * way) / (count - 1))));
    return {
      name: `Track_${this.number}`, active: false, components: [{ type: 'CheckPointsManager', trackID: this.number - 1 }],
      children: places.map((place, i) => {
        const before = places.at(i - 1).position;
        const [x, z] = [0, 2].map((axis) => Math.abs(place.position[axis] - before[axis]));
        return { ...place, components: [{ type: 'CheckPoint', checkPointType: x > z ? 'X_AXIS' : 'Z_AXIS' }] };
      }),
    };
  }

  // ---- lanes ----

  // Closer in bends. The last one keeps a distance from the first that no driver looks over.
  #wayPointsFrom(start, way) {
    const [longest, most, closing] = [26, 17, 34]; // m, degrees, m
    const indices = [start];
    let last = start;
    for (let i = 1; i < this.line.count - closing / this.line.step; i += 1) {
      const index = start + i * way;
      if (Math.abs(index - last) * this.line.step < longest && this.#turn(last, index) < most) continue;
      indices.push(index);
      last = index;
    }
    return indices;
  }

  // The traffic's lane on the right, as one drives; it leads round ramps on the side of the middle, and past roadworks.
  #lane(sample, way) {
    const free = this.#free(sample.index);
    if (free) return free * way;
    const [before, after] = [35, 40]; // m of the road on which it is shifted
    const usual = laneAcross(sample);
    for (const { at, across, width = 4.2 } of this.ramps) {
      const past = (sample.index - this.line.index(at) + this.line.count * 1.5) % this.line.count - this.line.count / 2;
      const isNear = past * this.line.step > -before && past * this.line.step < after;
      if (isNear && Math.abs(across * way - usual) < width / 2 + besideLane) return Math.max(across * way - width / 2 - besideLane, 0);
    }
    return usual;
  }

  #circuit(name, laneID, { across = () => 0, way = this.way, flags = () => ({}), start = this.start }) {
    const indices = this.#wayPointsFrom(start, way);
    const sampleOf = (index) => this.line.sample(index);
    const children = indices.map((index, i) => {
      const [x, , z] = this.#forward(sampleOf(index), way);
      const circuitWay = Math.abs(z) >= Math.abs(x) ? (z > 0 ? 'Forward' : 'Backward') : x < 0 ? 'Left' : 'Right';
      return { ...this.#place(`WayPoint ${i}`, index, across(sampleOf(index)), way), components: [{ type: 'CircuitPoint', circuitWay }] };
    });
    const wayPoints = indices.map((index, i) => ({ item: `WayPoint ${i}`, isBrakePoint: Math.abs(sampleOf(index).curve) > 1 / 50, ...flags(sampleOf(index)) }));
    return { name, components: [{ type: 'WaypointCircuit', trackID: this.number - 1, laneID, wayPoints }], children };
  }

  circuits() {
    const isWide = (sample) => sample.half * 2 >= fourAbreast;
    return [
      this.#circuit('ForwardCircuit', 0, { across: (sample) => this.#lane(sample, this.way) }),
      this.#circuit('BackwardCircuit', 1, { across: (sample) => this.#lane(sample, -this.way), way: -this.way }),
      // The bots' own lines lie up to 10 m to the left and 5 m to the right of it, half as much again at brake points.
      // It begins well before the grid's cars, so that they find their line little by little.
      this.#circuit('BotCircuit', 2, {
        start: this.#go(this.start, 45),
        across: (sample) => this.#free(sample.index) || (isWide(sample) ? 2.5 : 0),
        flags: (sample) => (isWide(sample) && !this.#free(sample.index) ? { isBrakePoint: false } : { isStraightPoint: true }),
      }),
    ];
  }

  // What leads drivers elsewhere, or has them wait.
  triggers(circuits) {
    const bots = circuits.find(({ name }) => name === 'BotCircuit');
    return [...shortcutTriggers(this.line, this.source, bots), ...roadworksZones(this.line, this.source, (...where) => this.#place(...where))];
  }

  // What the driver of the player's own car goes by. The names say from how far off a point counts as reached, and how
  // far to the sides of it the road can be used, in metres of two digits.
  aiWayPoints() {
    const scanRadius = 10;
    const indices = this.#wayPointsFrom(this.start, this.way);
    const curves = Array.from({ length: this.line.count }, (_, i) => this.line.sample(this.start + i * this.way).curve * this.way);
    return {
      name: 'AiWaypoints',
      components: [{ type: 'WaypointsDataHandler', splitTrack: splitIntoZones(indices.map((index) => Math.abs(index - this.start) * this.line.step), curves, this.line.step) }],
      children: indices.map((index, i) => {
        const range = clamp(Math.round(this.line.sample(index).half * 1.6), 10, 99);
        return this.#place(`AI_Waypoint_${i}_w${scanRadius}_r${range}`, index, this.#free(index));
      }),
    };
  }

  // ---- beside the road ----

  #besideTheRoad(sideAt, every, fits) {
    const places = [];
    for (let s = 150; s < this.line.length - 150; s += every * this.random.between(0.7, 1.3)) {
      const index = this.#go(this.start, s);
      const side = this.random.pick(['left', 'right']);
      const { rule, width } = sideAt(index, side);
      if (fits(this.line.sample(index), rule, width)) places.push({ index, side: side === 'left' ? -1 : 1, rule, width });
    }
    return places;
  }

  parkedCars(sideAt, cars) {
    const isStreet = (sample, rule, width) => Math.abs(sample.curve) < 0.002 && /pavement|promenade|sand/.test(rule.verge) && width >= 5;
    return {
      name: 'ParkedCars',
      children: this.#besideTheRoad(sideAt, 60, isStreet).map(({ index, side }, i) => ({
        ...this.#place(`ParkedCar_${i}`, index, side * (this.line.sample(index).half + 1.9), 1), template: this.random.pick(cars),
      })),
    };
  }

  characters(sideAt, posts) { return placePeople({ ...this, sideAt, posts }); }

  // ---- what is wrong with it ----

  complaints() {
    const { line } = this;
    const said = [];
    const expect = (holds, sentence) => { if (!holds) said.push(sentence); };
    expect(line.length >= lapLength[0] && line.length <= lapLength[1], `a lap is ${Math.round(line.length)} m; it should have ${lapLength.join(' to ')}`);
    expect(this.#turnOnStraight() <= 10, `the road turns by ${Math.round(this.#turnOnStraight())} degrees between the finish line and the grid ${finishToStart} m after it`);
    for (const { name, children } of this.circuits())
      expect(children.length >= fewestWayPoints && children.length <= mostWayPoints, `${name} has ${children.length} way points; it should have ${fewestWayPoints} to ${mostWayPoints}`);
    expect(this.checkPoints().children.length <= mostCheckPoints, 'there are too many checkpoints to be sent');
    const narrow = line.samples.find(({ half }) => half < laneAcross({ half }) + 1.6);
    expect(!narrow, `at ${Math.round(narrow?.s)} m the road is too narrow for two lanes`);
    for (const { at, across, width = 4.2 } of this.source.ramps ?? [])
      expect(Math.abs(across) - width / 2 >= besideLane, `the ramp at "${at}" reaches so near the middle that the traffic cannot pass it`);
    const near = this.#besideItself();
    expect(!near, `the road passes itself at ${near?.map(({ s }) => Math.round(s)).join(' and ')} m, so close that cars are taken for others' places`);
    return said;
  }

  // Two places of the lap whose road runs the same way, so close that a car on one seems to be on the other.
  #besideItself() {
    const closest = 50; // m, as far as a car is taken to be on a road from its middle
    const { samples, length } = this.line;
    for (let i = 0; i < samples.length; i += 4)
      for (let k = i + 4; k < samples.length; k += 4) {
        const apart = Math.min(samples[k].s - samples[i].s, length - samples[k].s + samples[i].s);
        const [dx, dz] = [0, 2].map((axis) => samples[k].at[axis] - samples[i].at[axis]);
        if (apart > 150 && dx * dx + dz * dz < closest * closest && dot(samples[i].forward, samples[k].forward) > 0.7) return [samples[i], samples[k]];
      }
    return undefined;
  }
}
