// An opponent that nobody drives. It follows the good line round the track, brakes for the bends, and makes small
// mistakes; what it sends is what a client would.
import { planSpeeds, pullAt } from '../../content/builder/generators/tracks/driver.mjs';
import { clamp, mixNumber, smoothstep } from '../../content/builder/lib/vector.mjs';

const braking = 8; // m/s²
const between = (low, high) => mixNumber(low, high, Math.random());

// Where a car stands on the grid: [metres across, metres ahead of the start]. Rows of three and two.
export function gridPlace(jo, racers) {
  const [front, all] = [3, 5];
  const division = Math.floor(jo / all);
  const row = Math.floor((jo % all) / front);
  const inDivision = Math.min(racers - division * all, all);
  const inRow = row === 0 ? Math.min(inDivision, front) : inDivision - front;
  return [(jo % inRow) * 5 - 2.5 * (inRow - 1), -7 * row - 14 * division];
}

export class ReplayDriver {
  speed = 0; // m/s
  finishTime; // s

  // `laps` may be endless; `height`: m of the car's place above the road; `topSpeed`: m/s.
  constructor(track, { jo, racers, laps, height, topSpeed }) {
    Object.assign(this, { track, height });
    [this.gridAcross, this.distance] = gridPlace(jo, racers);
    this.raceLength = track.raceLength(laps);
    this.lane = racers > 1 ? jo / (racers - 1) : 0.5; // where it stops behind the finish, from the left side of the road to the right
    this.topSpeed = topSpeed * between(0.94, 1);
    this.ownSide = between(-0.9, 0.9); // m beside the good line
    this.phase = between(0, 100);
    this.reaction = between(0.2, 0.7); // s after the start
    this.speeds = planSpeeds(track.curves, track.line.step, { topSpeed: this.topSpeed, grip: between(13, 17) });
    this.nextFault = between(12, 45);
    this.elapsed = 0;
    this.ping = Math.round(between(25, 90));
  }

  step(seconds) {
    this.elapsed += seconds;
    if (this.elapsed < this.reaction) return;
    if (this.elapsed > this.nextFault) {
      this.faultEnd = this.elapsed + between(1.2, 2.5);
      this.nextFault = this.faultEnd + between(15, 50);
    }
    const isAtFault = this.elapsed < this.faultEnd;
    const isHome = this.distance >= this.raceLength;
    const wanted = isHome ? 0 : this.track.valueAt(this.speeds, this.distance) * (isAtFault ? 0.8 : 1);
    const before = this.distance;
    this.speed = Math.max(0, this.speed + clamp(wanted - this.speed, -braking * (isHome ? 0.6 : 1) * seconds, pullAt(this.speed, this.topSpeed) * seconds));
    this.distance += this.speed * seconds;
    if (!isHome && this.distance >= this.raceLength)
      this.finishTime = this.elapsed - (seconds * (this.distance - this.raceLength)) / (this.distance - before);
  }

  #across(distance) {
    const { track } = this;
    const wander = this.ownSide + 0.5 * Math.sin(distance / 60 + this.phase);
    const [low, high] = [track.valueAt(track.lows, distance), track.valueAt(track.highs, distance)];
    const driven = clamp(track.valueAt(track.best, distance) + wander, low, high);
    const racing = mixNumber(this.gridAcross, driven, smoothstep(5, 130, distance));
    return mixNumber(racing, mixNumber(low, high, this.lane), smoothstep(0, 100, distance - this.raceLength));
  }

  place() {
    return this.track.placeAt(this.distance, (distance) => this.#across(distance), this.height);
  }
}
