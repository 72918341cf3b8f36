// Decides how fast the train of a track drives and where it stops, so that players see it cross the road in front of them.
//
// The game's component TrainMovement moves the train from waypoint to waypoint. A waiting train continues when the player's car reaches
// a certain track point:
//   On the second track of a map, the train waits at the start of its line.
//   On the third track, it starts at once and waits at a station.
//   On both tracks, it also waits at the end of the line, and then drives back.
//
// `t` is a position on the railway: metres along its line. `s` is a position on the road: metres after the starting grid.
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

// Waypoints. Those near the station are almost as far apart as the carriages, so all carriages pass a waypoint at nearly the same time.
// The first carriage passes it a little earlier than the others.
const waypointCount = 85;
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
  return Array.from({ length: waypointCount }, (_, i) => {
    if (i <= firstStationWaypoint) return begin + ((stationBegin - begin) * i) / firstStationWaypoint;
    if (i <= lastStationWaypoint) return atStation(i);
    return stationEnd + ((end - stationEnd) * (i - lastStationWaypoint)) / (waypointCount - 1 - lastStationWaypoint);
  });
}

// ---- What players see ----

// Chooses the speed and one of `stops`, so that players see the train as long as possible. Returns undefined if `stops` is empty.
// `bridges` are { t, s }. `drives` are the races of drivers of different skill, see driver.mjs.
export function findTimetable({ line, drives, bridges, begin, end, stops, hasStation }) {
  let best;
  for (const stop of stops)
    for (let speed = minSpeed; speed <= maxSpeed; speed += 2) {
      const train = { begin: begin + 40, end: end - 10, speed, stop, hasStation };
      const secondsSeen = combineSeconds(drives.map((drive) => secondsOnBridgeAhead(train, bridges, drive, line)));
      if (!best || secondsSeen > best.secondsSeen) best = { stop, speed, secondsSeen };
    }
  return best;
}

// Returns one number for the seconds of all drivers. The driver who sees the train for the shortest time counts most.
function combineSeconds(seconds) {
  const average = seconds.reduce((sum, value) => sum + Math.min(value, maxSecondsSeen), 0) / seconds.length;
  return Math.min(...seconds, maxSecondsSeen * 0.7) + average * 0.3;
}

// Returns how many seconds of a race the train is on a bridge that the driver sees ahead.
// `drive` has the metres driven since the start, for each third of a second.
function secondsOnBridgeAhead({ begin, end, speed, stop, hasStation }, bridges, drive, line) {
  const stepsPerSecond = 3;
  const trackPointDistance = (line.length - finishToStart) / (trackPointCount(line) - 1);

  let front = begin; // position of the first carriage
  let direction = 1; // -1 on the way back
  let trackPointToContinue = hasStation ? trackPointAtStation : trackPointAtStart;
  let isWaiting = !hasStation;
  let stepsSeen = 0;
  for (const metres of drive) {
    const s = metres % line.length;
    const trackPoint = Math.floor(s / trackPointDistance) + 1;
    if (trackPoint === trackPointToContinue) isWaiting = false;

    if (!isWaiting) {
      const previousFront = front;
      front += (direction * speed) / stepsPerSecond;
      const isAtStation = hasStation && direction > 0 && previousFront < stop && front >= stop;
      if (isAtStation) isWaiting = true;
      const isAtEnd = direction > 0 && front >= end;
      if (isAtEnd) {
        front = end - trainLength; // the last carriage is now the first one
        direction = -1;
        trackPointToContinue = trackPointAtEnd;
        isWaiting = true;
      }
    }

    const [trainBegin, trainEnd] = direction > 0 ? [front - trainLength, front] : [front, front + trainLength];
    if (bridges.some((bridge) => isSeenAhead(bridge, s) && isTrainAtBridge(bridge, trainBegin, trainEnd))) stepsSeen += 1;
  }
  return stepsSeen / stepsPerSecond;
}

function isSeenAhead(bridge, s) {
  const distance = bridge.s - s;
  return distance > 25 && distance < 170;
}

function isTrainAtBridge(bridge, trainBegin, trainEnd) {
  const reach = 25; // metres from the middle of the bridge
  return trainBegin < bridge.t + reach && trainEnd > bridge.t - reach;
}
