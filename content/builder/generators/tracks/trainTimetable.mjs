// Decides how fast the train of a track drives and where it stops, so that players see it cross the road in front of them.
//
// The component TrainMovement drives the train from waypoint to waypoint. This file knows its rules:
//   On the second track of a map, the train waits at the start of its line until the player's car reaches a certain track point.
//   On the third track, it sets off at once, stops at a station, and waits there for a track point.
//   On both, it waits at the end of its line for another track point, and drives back.
//
// `t` is a position on the railway: metres along its line. `s` is a position on the road: metres after the starting grid.
import { finishToStart } from './grid.mjs';
import { trackPointCount } from './raceLayout.mjs';

export const carDistance = 15.2; // metres from the middle of a car to the middle of the next one
const trainLength = carDistance * 3; // from the middle of the first car to the middle of the last one

// Numbers of track points
const leaveStart = 68;
const leaveStation = 41;
const leaveEnd = 100;

const waypointCount = 85;
// Around the station, the waypoints are almost as far apart as the cars. So all cars pass one at nearly the same time, the first car
// a little earlier than the others.
const firstStationWaypoint = 44;
const stopWaypoint = 49; // the train stops when its first car has passed this one
const lastStationWaypoint = 53;
const stationWaypointDistance = carDistance - 0.3;

const minSpeed = 12; // metres per second
const maxSpeed = 32;
export const maxSecondsSeen = 5; // seeing the train longer is no improvement

// ---- Stations ----

// Returns the positions where the platform begins and ends. `stop` is where the first car stops.
export const platformAt = (stop) => [stop - carDistance * 3.6, stop + carDistance * 0.6];

// Returns the positions where a train can stop so that no bridge is at the platform. `begin` and `end` are the ends of the usable line.
export function possibleStops(begin, end, crossings) {
  const bridgeLength = 34;
  const stops = [];
  for (let stop = begin; stop < end; stop += 30) {
    const [platformBegin, platformEnd] = platformAt(stop);
    if (crossings.every(({ t }) => t < platformBegin - bridgeLength || t > platformEnd + bridgeLength)) stops.push(stop);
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

// Chooses one of `stops` and the speed with which players see the train best. Returns { stop, speed, secondsSeen }, or undefined if
// there is no stop. `bridges` are { t, s }. `drives` are races of different drivers, see driver.mjs.
export function findTimetable({ line, drives, bridges, begin, end, stops, hasStation }) {
  let best;
  for (const stop of stops)
    for (let speed = minSpeed; speed <= maxSpeed; speed += 2) {
      const train = { begin: begin + 40, end: end - 10, speed, stop, hasStation };
      const secondsSeen = rateSeconds(drives.map((drive) => secondsOnBridgeAhead(train, bridges, drive, line)));
      if (!best || secondsSeen > best.secondsSeen) best = { stop, speed, secondsSeen };
    }
  return best;
}

// Combines the seconds of all drivers. The driver who sees the train least counts most.
function rateSeconds(seconds) {
  const average = seconds.reduce((sum, value) => sum + Math.min(value, maxSecondsSeen), 0) / seconds.length;
  return Math.min(...seconds, maxSecondsSeen * 0.7) + average * 0.3;
}

// Returns how many seconds of a race the train is on a bridge that the driver sees ahead.
// `drive` has the metres driven since the start, for each third of a second.
function secondsOnBridgeAhead({ begin, end, speed, stop, hasStation }, bridges, drive, line) {
  const stepsPerSecond = 3;
  const trackPointDistance = (line.length - finishToStart) / (trackPointCount(line) - 1);

  let front = begin; // position of the first car
  let direction = 1; // -1 on the way back
  let trackPointToLeave = hasStation ? leaveStation : leaveStart;
  let isWaiting = !hasStation;
  let stepsSeen = 0;
  for (const metres of drive) {
    const s = metres % line.length;
    const trackPoint = Math.floor(s / trackPointDistance) + 1;
    if (trackPoint === trackPointToLeave) isWaiting = false;

    if (!isWaiting) {
      const previousFront = front;
      front += (direction * speed) / stepsPerSecond;
      const isAtStation = hasStation && direction > 0 && previousFront < stop && front >= stop;
      if (isAtStation) isWaiting = true;
      const isAtEnd = direction > 0 && front >= end;
      if (isAtEnd) {
        front = end - trainLength; // the last car is now the first one
        direction = -1;
        trackPointToLeave = leaveEnd;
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
