// Drives the car of a computer opponent. It follows the racing line, brakes for bends, and makes small mistakes. The
// clients receive its positions in the same format as those of players.
import { planSpeeds, accelerationAt } from '../../content/builder/generators/tracks/driver.mjs';
import { clamp, mixNumber, smoothstep } from '../../content/builder/lib/vector.mjs';
import { Company } from './company.mjs';

const braking = 8; // m/s²
// How a beginner and an expert drive. `speed` is the share of the car's top speed that they reach. `grip` is their
// lateral acceleration in bends, in m/s².
const [beginner, expert] = [{ speed: 0.88, grip: 11.5 }, { speed: 1, grip: 23 }];
const carWidth = 2.5; // metres, with some space
const sideways = 4; // m/s at which it moves to the side to pass another car
const towardsGate = 70; // metres before a teleport at which it begins to steer towards it
const halfGate = 2.9; // metres from the middle of the teleport at which a car still touches it
const [slidesFrom, holdsFrom] = [9, 6]; // m/s² of lateral acceleration at which a bend begins and ends for the drift
const slideShare = 0.4; // share of the bends in which the car drifts
const [swing, catching] = [75, 45]; // degrees per second at which the car turns into a drift, and back
const between = (low, high) => mixNumber(low, high, Math.random());

// Returns a car's position on the starting grid: [metres to the right of the middle, metres ahead of the start]. The rows
// have three and two cars in turn.
function gridPlace(jo, racers) {
  const [front, all] = [3, 5];
  const division = Math.floor(jo / all);
  const row = Math.floor((jo % all) / front);
  const inDivision = Math.min(racers - division * all, all);
  const inRow = row === 0 ? Math.min(inDivision, front) : inDivision - front;
  return [(jo % inRow) * 5 - 2.5 * (inRow - 1), -7 * row - 14 * division];
}

export class ReplayDriver {
  speed = 0; // m/s
  finishTime; // seconds
  aside = 0; // metres to the right of its own line, to pass other cars
  standsUntil = 0; // seconds; the car doesn't move before this time
  lack = 0; // m/s by which it is slower than it wants to be
  slip = 0; // degrees by which the car points further into the bend than it moves
  #slide = 0; // the value that `slip` is approaching
  #isInBend = false;

  // `laps` can be Infinity. `height` is the distance from the road to the car's position in metres. `topSpeed` is the
  // car's top speed in m/s. `skill` is 0 for a beginner and 1 for an expert, but can be lower or higher. `gate` is the
  // entrance and exit of a teleport, which the car uses once.
  constructor(track, { jo, racers, laps, height, topSpeed, skill = 0.5, gate }) {
    Object.assign(this, { track, height, gate });
    [this.gridAcross, this.distance] = gridPlace(jo, racers);
    this.raceLength = track.raceLength(laps);
    this.company = new Company(laps === Infinity ? { leadsUntil: -Infinity, follows: between(40, 70) } : { leads: between(5, 50), leadsUntil: between(-0.1, 0.6) * this.raceLength, follows: between(10, 110) });
    this.lane = racers > 1 ? jo / (racers - 1) : 0.5; // where it stops after the finish: 0 is the left side of the road, 1 the right side
    const [speed, grip] = ['speed', 'grip'].map((what) => mixNumber(beginner[what], expert[what], skill));
    this.topSpeed = topSpeed * speed;
    this.ownSide = between(-0.9, 0.9); // metres beside the racing line
    this.phase = between(0, 100);
    this.reaction = between(0.2, 0.7); // seconds after the start
    this.speeds = planSpeeds(track.curves, track.line.step, { topSpeed: this.topSpeed, grip });
    this.nextFault = between(12, 45);
    this.elapsed = 0;
    this.ping = Math.round(between(25, 90));
  }

  // Moves the car. `others` are the positions of the other cars, { distance, across } in metres. `players` are the
  // distances that the players have driven.
  step(seconds, others = [], players = []) {
    if (seconds <= 0) return; // a delayed timer can run twice in a row, and the clock can be set back
    this.elapsed += seconds;
    this.lack = 0;
    if (this.elapsed < Math.max(this.reaction, this.standsUntil)) return;
    this.#makeRoom(seconds, others);
    this.company.keep(seconds, this.distance, players);
    const { pace } = this.company;
    if (this.elapsed > this.nextFault) {
      this.faultEnd = this.elapsed + between(1.2, 2.5);
      this.nextFault = this.faultEnd + between(15, 50);
    }
    const isAtFault = this.elapsed < this.faultEnd;
    const isHome = this.distance >= this.raceLength;
    const wanted = isHome ? 0 : this.track.valueAt(this.speeds, this.distance) * pace * (isAtFault ? 0.8 : 1);
    const before = this.distance;
    this.lack = wanted - this.speed;
    this.speed = Math.max(0, this.speed + clamp(wanted - this.speed, -braking * (isHome ? 0.6 : 1) * seconds, accelerationAt(this.speed, this.topSpeed * pace) * seconds));
    this.distance += this.speed * seconds;
    this.#passGate(before);
    this.#drift(seconds);
    if (!isHome && this.distance >= this.raceLength)
      this.finishTime = this.elapsed - (seconds * (this.distance - this.raceLength)) / (this.distance - before);
  }

  // Slows the car down after a hit. A car that was knocked out stands still for a moment.
  takeHit({ slows, isOut }) {
    this.speed *= isOut ? 0 : 1 - slows;
    if (isOut) this.standsUntil = this.elapsed + 2.5;
  }

  // Turns the car further into the bend than it moves. Players see this as a drift.
  #drift(seconds) {
    const sideways = this.speed ** 2 * this.track.valueAt(this.track.curves, this.distance);
    const isInBend = sideways > (this.#isInBend ? holdsFrom : slidesFrom);
    if (isInBend && !this.#isInBend) {
      const [here, ahead] = [0, 8].map((metres) => this.#placeAt(this.distance + metres).rotation[1]);
      const isToTheRight = (ahead - here + 360) % 360 < 180;
      this.#slide = Math.random() < slideShare ? between(18, 30) * (isToTheRight ? 1 : -1) : 0;
    }
    this.#isInBend = isInBend;
    const wanted = isInBend ? this.#slide : 0;
    const most = (Math.abs(wanted) > Math.abs(this.slip) ? swing : catching) * seconds;
    this.slip += clamp(wanted - this.slip, -most, most);
  }

  #metresToGate(distance) {
    const { length } = this.track;
    return this.gate ? (((this.gate[0].s - distance) % length) + length) % length : Infinity;
  }
  #passGate(before) {
    const isThrough = this.#metresToGate(before) <= this.distance - before;
    if (!isThrough || Math.abs(this.#across(this.distance) - this.gate[0].across) > halfGate) return;
    const [way, exit] = this.gate;
    this.distance += exit.s - way.s;
    this.gate = undefined;
    this.aside = exit.across - this.#line(this.distance);
  }

  // Moves the car towards its own line. If other cars are in the way, it takes the nearest free position beside them.
  #makeRoom(seconds, others) {
    const [line, own, [low, high]] = [this.#line(this.distance), this.#across(this.distance), this.#room(this.distance)];
    const wish = this.#metresToGate(this.distance) < towardsGate ? this.gate[0].across : line;
    const near = others.filter(({ distance }) => distance > this.distance - 5 && distance < this.distance + 14);
    const isFree = (place) => near.every(({ across }) => Math.abs(across - place) >= carWidth);
    const beside = near.flatMap(({ across }) => [across - carWidth * 1.01, across + carWidth * 1.01]).filter((place) => place >= low && place <= high && isFree(place));
    const wanted = isFree(wish) ? wish : (beside.sort((a, b) => Math.abs(a - own) - Math.abs(b - own))[0] ?? own);
    this.aside += clamp(wanted - line - this.aside, -sideways * seconds, sideways * seconds);
  }

  #room(distance) {
    return [this.track.valueAt(this.track.lows, distance), this.track.valueAt(this.track.highs, distance)];
  }
  #line(distance) {
    return this.track.valueAt(this.track.best, distance) + this.ownSide + 0.5 * Math.sin(distance / 60 + this.phase);
  }
  #across(distance) {
    const [low, high] = this.#room(distance);
    const driven = clamp(this.#line(distance) + this.aside, low, high);
    const racing = mixNumber(this.gridAcross, driven, smoothstep(5, 130, distance));
    return mixNumber(racing, mixNumber(low, high, this.lane), smoothstep(0, 100, distance - this.raceLength));
  }

  #placeAt(distance) {
    return this.track.placeAt(distance, (there) => this.#across(there), this.height);
  }

  place() {
    const { position, rotation: [pitch, yaw, roll] } = this.#placeAt(this.distance);
    return { position, rotation: [pitch, (yaw + this.slip + 360) % 360, roll] };
  }
}
