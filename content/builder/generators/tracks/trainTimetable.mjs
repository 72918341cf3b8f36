// Decides how fast the train of a track drives and where it stops, so that players see it cross the road in front of them.
//
// The game's component TrainMovement moves the train from waypoint to waypoint. A waiting train continues when the player's car reaches
// a certain track point:
//   On the second track of a map, the train waits at the start of its line.
//   On the third track, it starts at once and waits at a station.
//   On both tracks, it also waits at the end of the line, and then drives back.
//
// `t` is a position on the railway: metres along its line. `s` is a position on the road: metres after the starting grid.
import { recordsPerSecond } from './driver.mjs';
import { finishToStart } from './grid.mjs';
import { trackPointCount } from './raceLayout.mjs';

// The numbers of the tracks of a map that have a train and a station
export const tracksWithTrain = [2, 3];
export const trackWithStation = 3;

export const carriageDistance = 15.2; // metres from the middle of a carriage to the middle of the next one
const trainLength = carriageDistance * 3; // from the middle of the first carriage to the middle of the last one

// The numbers of the track points at which a waiting train continues, as in TrainMovement
const trackPointAtStart = 68;
const trackPointAtStation = 41;
const trackPointAtEnd = 100;

// Waypoints. Those near the station are almost as far apart as the carriages. So when the first carriage passes a waypoint, each of the
// others has almost reached one, too.
const waypointCount = 85;
export const firstTarget = 3; // the waypoint that the train drives to first, as in TrainMovement
const firstStationWaypoint = 44;
const stopWaypoint = 49; // the train stops when its first carriage has passed this one
const lastStationWaypoint = 53;
const stationWaypointDistance = carriageDistance - 0.3;

const minSpeed = 12; // metres per second
const maxSpeed = 32;
export const maxSecondsSeen = 5; // seeing the train longer is no improvement

// ---- Stations ----

// Returns the positions where the platform begins and ends. `stop` is where the first carriage stops.
export const platformAt = (stop) => [stop - carriageDistance * 3.6, stop + carriageDistance * 0.6];

// Returns the positions between `begin` and `end` where a train can stop without a bridge at the platform.
export function possibleStops(begin, end, crossings) {
  const bridgeDistance = 34; // metres from the middle of a bridge to the platform
  const stops = [];
  for (let stop = begin; stop < end; stop += 30) {
    const [platformBegin, platformEnd] = platformAt(stop);
    if (crossings.every(({ t }) => t < platformBegin - bridgeDistance || t > platformEnd + bridgeDistance)) stops.push(stop);
  }
  return stops;
}

// Returns the positions of the waypoints between both ends of the line.
export function waypointPositions(begin, end, stop) {
  const atStation = (i) => stop + (i - stopWaypoint) * stationWaypointDistance;
  const stationBegin = atStation(firstStationWaypoint);
  const stationEnd = atStation(lastStationWaypoint);
  const stepsAfterStation = waypointCount - 1 - lastStationWaypoint;
  // Returns the position after some of the `stepCount` steps that lead from one position to another.
  const positionAfter = (steps, { from, to, stepCount }) => from + ((to - from) * steps) / stepCount;

  return Array.from({ length: waypointCount }, (_, i) => {
    if (i <= firstStationWaypoint) return positionAfter(i, { from: begin, to: stationBegin, stepCount: firstStationWaypoint });
    if (i <= lastStationWaypoint) return atStation(i);
    return positionAfter(i - lastStationWaypoint, { from: stationEnd, to: end, stepCount: stepsAfterStation });
  });
}

// ---- What players see ----

// Chooses the speed and one of `stops`, so that players see the train as long as possible. Returns undefined if `stops` is empty.
// `bridges` are { t, s }. `races` has a result of distancesDriven() for each driver, see driver.mjs.
export function findTimetable({ line, races, bridges, begin, end, stops, hasStation }) {
  const start = begin + 40; // about the position of the first target
  const turningPoint = end - 10; // about the position of the last waypoint but one
  let best;
  for (const stop of stops)
    for (let speed = minSpeed; speed <= maxSpeed; speed += 2) {
      const timetable = { start, turningPoint, speed, stop, hasStation };
      const secondsOfDrivers = races.map((distances) => secondsOnBridgeAhead(timetable, bridges, distances, line));
      const secondsSeen = combinedSeconds(secondsOfDrivers);
      if (!best || secondsSeen > best.secondsSeen) best = { stop, speed, secondsSeen };
    }
  return best;
}

// Returns one number for the seconds of all drivers. The driver who sees the train for the shortest time counts most.
function combinedSeconds(secondsOfDrivers) {
  const average = secondsOfDrivers.reduce((sum, seconds) => sum + Math.min(seconds, maxSecondsSeen), 0) / secondsOfDrivers.length;
  return Math.min(...secondsOfDrivers, maxSecondsSeen * 0.7) + average * 0.3;
}

// Returns how many seconds of a race the train is on a bridge that the driver sees ahead.
function secondsOnBridgeAhead(timetable, bridges, distances, line) {
  const trackPointDistance = (line.length - finishToStart) / (trackPointCount(line) - 1);
  const train = new Train(timetable);
  let recordsWithTrain = 0;
  for (const distance of distances) {
    const s = distance % line.length;
    const nextTrackPoint = Math.floor(s / trackPointDistance) + 1;
    train.move(nextTrackPoint);
    if (bridges.some((bridge) => isSeenAhead(bridge, s) && train.isAt(bridge))) recordsWithTrain += 1;
  }
  return recordsWithTrain / recordsPerSecond;
}

function isSeenAhead(bridge, s) {
  const distance = bridge.s - s;
  return distance > 25 && distance < 170;
}

// Simulates the train of a race. It drives, waits and turns back as in TrainMovement.
class Train {
  constructor({ start, turningPoint, speed, stop, hasStation }) {
    this.turningPoint = turningPoint;
    this.speed = speed;
    this.stop = stop;
    this.hasStation = hasStation;
    this.front = start; // position of the first carriage
    this.direction = 1; // -1 on the way back
    this.isWaiting = !hasStation;
    this.trackPointToContinue = hasStation ? trackPointAtStation : trackPointAtStart;
  }

  // Moves the train for the time between two records of a race. `nextTrackPoint` is the one that the player's car drives towards.
  move(nextTrackPoint) {
    if (nextTrackPoint === this.trackPointToContinue) this.isWaiting = false;
    if (this.isWaiting) return;

    const previousFront = this.front;
    this.front += (this.direction * this.speed) / recordsPerSecond;
    if (this.direction < 0) return;
    const hasReachedStation = this.hasStation && previousFront < this.stop && this.front >= this.stop;
    if (hasReachedStation) this.isWaiting = true;
    if (this.front >= this.turningPoint) this.#turnBack();
  }

  #turnBack() {
    this.front = this.turningPoint - trainLength; // the carriages swap their positions
    this.direction = -1;
    this.trackPointToContinue = trackPointAtEnd;
    this.isWaiting = true;
  }

  isAt(bridge) {
    const reach = 25; // metres from the middle of the bridge
    const back = this.front - this.direction * trainLength;
    return Math.min(this.front, back) < bridge.t + reach && Math.max(this.front, back) > bridge.t - reach;
  }
}
