// Drives the car of a computer opponent. It follows the racing line, brakes for bends, and makes small mistakes. The
// clients receive the state of its car in the same format as that of players.
import { planSpeeds, accelerationAt } from '../../content/builder/generators/tracks/driver.mjs';
import { clamp, mixNumber, smoothstep } from '../../content/builder/lib/vector.mjs';
import { randomBetween } from '../random.mjs';
import { RubberBand } from './rubberBand.mjs';

// What the skill of a driver changes:
//   speed  the share of the car's top speed that they reach
//   grip   their lateral acceleration in bends, in m/s²
const beginner = { speed: 0.88, grip: 11.5 };
const expert = { speed: 1, grip: 23 };

const braking = 8; // m/s²
const brakingAfterFinish = 0.6 * braking;
const carWidth = 2.5; // metres, with some space
const passingSpeed = 4; // m/s at which the car moves to the side to pass another one

// Mistakes
const mistakePace = 0.8; // factor of the car's speed during a mistake
const secondsToFirstMistake = [12, 45]; // at random between these
const secondsBetweenMistakes = [15, 50];
const mistakeSeconds = [1.2, 2.5];
const knockoutSeconds = 2.5; // the car stands still for this time after it was knocked out

// The teleport
const teleportApproach = 70; // metres before the teleport where the car begins to steer towards it
const teleportHalfWidth = 2.9; // maximum metres from the middle of the teleport where a car still touches it

// Drifts
const bendStart = 9; // m/s² of lateral acceleration; above this value, the car may start to drift
const bendEnd = 6; // m/s² of lateral acceleration; below this value, the drift ends
const driftChance = 0.4; // for each bend
const driftAngles = [18, 30]; // degrees
const driftTurnSpeed = 75; // degrees per second at which the car turns into a drift
const driftReturnSpeed = 45; // degrees per second at which it turns back

// Returns a car's position on the starting grid: metres to the right of the middle, and the distance from the start. The
// rows have three and two cars in turn.
function gridPosition(joinOrder, racerCount) {
  const frontRowSize = 3;
  const divisionSize = 5; // a division is two rows
  const division = Math.floor(joinOrder / divisionSize);
  const carsInDivision = Math.min(racerCount - division * divisionSize, divisionSize);
  const isInFrontRow = joinOrder % divisionSize < frontRowSize;
  const carsInRow = isInFrontRow ? Math.min(carsInDivision, frontRowSize) : carsInDivision - frontRowSize;
  const column = joinOrder % carsInRow; // from the left
  return {
    across: column * 5 - 2.5 * (carsInRow - 1),
    distance: (isInFrontRow ? 0 : -7) - 14 * division,
  };
}

export class ReplayDriver {
  elapsed = 0; // seconds since the start
  speed = 0; // m/s
  finishTime; // seconds
  speedLack = 0; // m/s by which the car is slower than planned
  #passingOffset = 0; // metres to the right of its own line, to pass other cars
  #standsUntil = 0; // seconds; the car doesn't move before this time
  #mistakeEnd; // seconds
  #driftAngle = 0; // degrees by which the car points further into the bend than it moves
  #wantedDriftAngle = 0; // in the current bend
  #isInBend = false;

  // `course` is a Course, see tracks.mjs. `jo` is the join order, and `racers` the size of the room. `laps` can be Infinity.
  // `height` is the distance from the road to the car's position in metres. `topSpeed` is the car's top speed in m/s.
  // `skill` is 0 for a beginner and 1 for an expert, but can be lower or higher. `teleport` is [entrance, exit], which the
  // car uses once.
  constructor(course, { jo, racers, laps, height, topSpeed, skill = 0.5, teleport }) {
    this.course = course;
    this.height = height;
    this.teleport = teleport; // not set after the car has used it
    const start = gridPosition(jo, racers);
    this.gridAcross = start.across;
    this.distance = start.distance; // metres since the start
    this.raceLength = course.raceLength(laps);
    this.rubberBand = laps === Infinity ? rubberBandForElimination() : rubberBandForRace(this.raceLength);
    // where it stops after the finish: 0 is the left side of the road, 1 the right side
    this.finishLane = racers > 1 ? jo / (racers - 1) : 0.5;
    this.topSpeed = topSpeed * mixNumber(beginner.speed, expert.speed, skill);
    const grip = mixNumber(beginner.grip, expert.grip, skill);
    this.lineOffset = randomBetween(-0.9, 0.9); // metres beside the racing line
    this.wavePhase = randomBetween(0, 100);
    this.reactionTime = randomBetween(0.2, 0.7); // seconds after the start
    this.speeds = planSpeeds(course.curves, course.centreLine.step, { topSpeed: this.topSpeed, grip });
    this.nextMistake = randomBetween(...secondsToFirstMistake); // seconds after the start
    this.ping = Math.round(randomBetween(25, 90)); // milliseconds
  }

  // Moves the car. `cars` are the positions of the other cars, { distance, across } in metres. `playerDistances` are the
  // distances that the players have driven.
  step(seconds, cars = [], playerDistances = []) {
    if (seconds <= 0) return; // a delayed timer can run twice in a row, and the clock can be set back
    this.elapsed += seconds;
    this.speedLack = 0;
    const isStanding = this.elapsed < Math.max(this.reactionTime, this.#standsUntil);
    if (isStanding) return;
    this.#steerAroundCars(seconds, cars);
    this.rubberBand.updatePace(seconds, this.distance, playerDistances);
    const previousDistance = this.distance;
    this.#startMistakeIfDue();
    this.#updateSpeed(seconds);
    this.distance += this.speed * seconds;
    this.#useTeleportIfReached(previousDistance);
    this.#updateDriftAngle(seconds);
    this.#setTimeIfFinished(seconds, previousDistance);
  }

  // Slows the car down after a hit, see `Weapons.hit`.
  takeHit({ speedLost, isKnockout }) {
    if (isKnockout) {
      this.speed = 0;
      this.#standsUntil = this.elapsed + knockoutSeconds;
    } else this.speed *= 1 - speedLost;
  }

  // Returns the position of the car in metres, and its rotation in degrees.
  pose() {
    const { position, rotation } = this.#poseOnCourse(this.distance);
    const [pitch, yaw, roll] = rotation;
    const yawWithDrift = (yaw + this.#driftAngle + 360) % 360;
    return { position, rotation: [pitch, yawWithDrift, roll] };
  }

  // ---- speed ----

  #updateSpeed(seconds) {
    const hasFinished = this.distance >= this.raceLength;
    const plannedSpeed = hasFinished ? 0 : this.#plannedSpeed();
    this.speedLack = plannedSpeed - this.speed;
    const maxBraking = hasFinished ? brakingAfterFinish : braking;
    const maxAcceleration = accelerationAt(this.speed, this.topSpeed * this.rubberBand.pace);
    const change = clamp(this.speedLack, -maxBraking * seconds, maxAcceleration * seconds);
    this.speed = Math.max(0, this.speed + change);
  }

  #plannedSpeed() {
    const speed = this.course.valueAt(this.speeds, this.distance) * this.rubberBand.pace;
    const isMakingMistake = this.elapsed < this.#mistakeEnd;
    return isMakingMistake ? speed * mistakePace : speed;
  }

  #startMistakeIfDue() {
    if (this.elapsed <= this.nextMistake) return;
    this.#mistakeEnd = this.elapsed + randomBetween(...mistakeSeconds);
    this.nextMistake = this.#mistakeEnd + randomBetween(...secondsBetweenMistakes);
  }

  #setTimeIfFinished(seconds, previousDistance) {
    const hasJustFinished = previousDistance < this.raceLength && this.distance >= this.raceLength;
    if (!hasJustFinished) return;
    const secondsSinceFinish = (seconds * (this.distance - this.raceLength)) / (this.distance - previousDistance);
    this.finishTime = this.elapsed - secondsSinceFinish;
  }

  // ---- position across the road, in metres to the right of its middle ----

  // Moves the car towards its own line. If other cars are in the way, it takes the nearest free position beside them.
  #steerAroundCars(seconds, cars) {
    const ownLine = this.#ownLineAt(this.distance);
    const isNearTeleport = this.#metresToTeleport(this.distance) < teleportApproach;
    const preferred = isNearTeleport ? this.teleport[0].across : ownLine;
    const wantedOffset = this.#nearestFreePosition(preferred, cars) - ownLine;
    const maxChange = passingSpeed * seconds;
    this.#passingOffset += clamp(wantedOffset - this.#passingOffset, -maxChange, maxChange);
  }

  // Returns the preferred position if it is free, or otherwise the nearest free one beside another car. If there is none,
  // returns the current position.
  #nearestFreePosition(preferred, cars) {
    const nearCars = cars.filter(({ distance }) => distance > this.distance - 5 && distance < this.distance + 14);
    const isFree = (across) => nearCars.every((car) => Math.abs(car.across - across) >= carWidth);
    if (isFree(preferred)) return preferred;

    const [minAcross, maxAcross] = this.#roadLimitsAt(this.distance);
    const isOnRoad = (across) => across >= minAcross && across <= maxAcross;
    const besideCars = nearCars.flatMap(({ across }) => [across - carWidth * 1.01, across + carWidth * 1.01]);
    const free = besideCars.filter((across) => isOnRoad(across) && isFree(across));
    const current = this.#acrossAt(this.distance);
    const nearestFirst = free.sort((a, b) => Math.abs(a - current) - Math.abs(b - current));
    return nearestFirst[0] ?? current;
  }

  #roadLimitsAt(distance) {
    return [this.course.valueAt(this.course.minAcross, distance), this.course.valueAt(this.course.maxAcross, distance)];
  }
  // Returns the driver's own line, which weaves slightly around the racing line.
  #ownLineAt(distance) {
    const racingLine = this.course.valueAt(this.course.racingLine, distance);
    const wave = 0.5 * Math.sin(distance / 60 + this.wavePhase);
    return racingLine + this.lineOffset + wave;
  }
  // Returns where the car drives. It moves from its position on the grid to its own line, and after the finish to its lane.
  #acrossAt(distance) {
    const [minAcross, maxAcross] = this.#roadLimitsAt(distance);
    const inRace = clamp(this.#ownLineAt(distance) + this.#passingOffset, minAcross, maxAcross);
    const beforeFinish = mixNumber(this.gridAcross, inRace, smoothstep(5, 130, distance));
    const afterFinish = mixNumber(minAcross, maxAcross, this.finishLane);
    return mixNumber(beforeFinish, afterFinish, smoothstep(0, 100, distance - this.raceLength));
  }

  #poseOnCourse(distance) {
    return this.course.poseAt(distance, (there) => this.#acrossAt(there), this.height);
  }

  // ---- the teleport ----

  #metresToTeleport(distance) {
    if (!this.teleport) return Infinity;
    const [entrance] = this.teleport;
    const { length } = this.course;
    return (((entrance.s - distance) % length) + length) % length;
  }

  #useTeleportIfReached(previousDistance) {
    const hasPassedEntrance = this.#metresToTeleport(previousDistance) <= this.distance - previousDistance;
    if (!hasPassedEntrance) return;
    const [entrance, exit] = this.teleport;
    const metresBeside = Math.abs(this.#acrossAt(this.distance) - entrance.across);
    if (metresBeside > teleportHalfWidth) return;
    this.distance += exit.s - entrance.s;
    this.#passingOffset = exit.across - this.#ownLineAt(this.distance);
    this.teleport = undefined;
  }

  // ---- drifts ----

  // Turns the car further into the bend than it moves. Players see this as a drift.
  #updateDriftAngle(seconds) {
    const lateralAcceleration = this.speed ** 2 * this.course.valueAt(this.course.curves, this.distance);
    const isInBend = lateralAcceleration > (this.#isInBend ? bendEnd : bendStart);
    if (isInBend && !this.#isInBend) this.#wantedDriftAngle = this.#randomDriftAngle();
    this.#isInBend = isInBend;

    const wantedAngle = isInBend ? this.#wantedDriftAngle : 0;
    const isTurningIn = Math.abs(wantedAngle) > Math.abs(this.#driftAngle);
    const maxChange = (isTurningIn ? driftTurnSpeed : driftReturnSpeed) * seconds;
    this.#driftAngle += clamp(wantedAngle - this.#driftAngle, -maxChange, maxChange);
  }

  // Returns 0 if the car doesn't drift in this bend.
  #randomDriftAngle() {
    if (Math.random() >= driftChance) return 0;
    const yawAt = (distance) => this.#poseOnCourse(distance).rotation[1];
    const turn = yawAt(this.distance + 8) - yawAt(this.distance);
    const isRightBend = (turn + 360) % 360 < 180;
    const angle = randomBetween(...driftAngles);
    return isRightBend ? angle : -angle;
  }
}

// In an elimination, the opponents never try to lead.
const rubberBandForElimination = () => new RubberBand({ leadUntil: -Infinity, followDistance: randomBetween(40, 70) });

const rubberBandForRace = (raceLength) =>
  new RubberBand({
    lead: randomBetween(5, 50),
    leadUntil: randomBetween(-0.1, 0.6) * raceLength,
    followDistance: randomBetween(10, 110),
  });
