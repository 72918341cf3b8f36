// Checks what racers report about their race, and determines their order.
import { clamp } from '../../content/builder/lib/vector.mjs';
import { secondsBetween, secondsSince } from './times.mjs';

const maxSpeed = 95; // m/s of the best car with full nitrous
const distanceTolerance = 60; // metres, for cars that are put back on the track and for late reports
const delayTolerance = 0.4; // seconds by which messages can arrive earlier or later than usual
const lateReportsTime = 1; // seconds after an interruption in which delayed car states may still arrive

// ---- checks of a car's state, see carState.mjs ----

// Returns what is wrong with a state, or undefined if it is possible.
export function faultOfCarState(state, racer, course) {
  if (!state) return 'a malformed place';
  if (state.jo !== racer.joinOrder) return 'the place of another racer';
  const isOffMap = state.position.some((value, axis) => value < course.bounds[axis][0] || value > course.bounds[axis][1]);
  if (isOffMap) return 'a place off the map';
  const hasTrackPoint = state.trackPoint >= 0 && state.trackPoint < course.trackPoints;
  const isTooFast = Math.abs(state.speed) > maxSpeed * 3.6; // in km/h
  if (!hasTrackPoint || isTooFast) return 'an impossible place';
  return undefined;
}

// True if no car can drive so far between two states.
export function isImpossibleJump(earlier, later) {
  const [x, , z] = later.position.map((value, axis) => value - earlier.position[axis]);
  const maxDistance = secondsBetween(earlier.at, later.at) * maxSpeed + distanceTolerance;
  return Math.hypot(x, z) > maxDistance;
}

// ---- progress ----

// Updates how far the racer has driven, based on the new state of their car.
export function updateDistance(racer, state, { course, raceLength, elimination }) {
  racer.distance = course.distanceAt(state.position, expectedDistance(racer, state));

  const wasInterrupted = secondsBetween(racer.carState?.at, state.at) > delayTolerance;
  if (wasInterrupted) racer.silenceEndedAt = state.at;
  // States that arrive just after an interruption may be old. It isn't known when the car was there.
  const mayBeLate = secondsBetween(racer.silenceEndedAt, state.at) < lateReportsTime;
  const isBeforeFinish = !elimination && racer.distance < raceLength;
  if (isBeforeFinish && !mayBeLate) racer.lastPunctual = { at: state.at, distance: racer.distance };
}

// Returns roughly how far the racer has driven. The distance that the client reports is used only to find the right lap
// after a lost connection.
function expectedDistance({ distance, carState: previousState, disconnectedAt }, state) {
  const wasDisconnected = previousState && disconnectedAt > previousState.at;
  if (!wasDisconnected) return distance;
  const maxUnseenDistance = secondsBetween(previousState.at, state.at) * maxSpeed;
  const reportedDistance = state.distance ?? distance; // a client can leave it out
  return clamp(reportedDistance, distance, distance + maxUnseenDistance);
}

// Estimates how far a racer has driven by now. The last state of their car is slightly old, because it took time to
// arrive.
export function estimatedDistance({ distance, carState, finishTime, isPresent }) {
  const isDriving = carState?.at && finishTime === undefined && isPresent;
  if (!isDriving) return distance;
  const transmissionTime = carState.ping / 2; // milliseconds
  const age = secondsSince(carState.at - transmissionTime);
  const metresPerSecond = carState.speed / 3.6;
  return distance + metresPerSecond * Math.min(age, delayTolerance);
}

// Returns the finish time that counts, or undefined if the racer can't have finished yet. The time on the client's clock
// is accepted if it fits the states of the car. The report itself may arrive late after a lost connection.
export function acceptedFinishTime(reportedTime, racer, { raceLength, clock }) {
  if (!racer.startedAt) return undefined;
  const lastState = racer.lastPunctual ?? { at: racer.startedAt, distance: 0 };
  const distanceLeft = raceLength - lastState.distance;

  const maxDistanceSince = secondsSince(lastState.at) * maxSpeed + distanceTolerance;
  const minRaceTime = raceLength / maxSpeed;
  const canHaveFinished = distanceLeft <= maxDistanceSince && secondsSince(racer.startedAt) >= minRaceTime;
  if (!canHaveFinished) return undefined;

  const timeOfLastState = secondsBetween(racer.startedAt, lastState.at);
  const earliestTime = timeOfLastState + distanceLeft / maxSpeed - delayTolerance;
  const latestTime = Math.max(earliestTime, clock.duration);
  return clamp(reportedTime, earliestTime, latestTime);
}

// ---- ranks ----

// Sorts the racers by rank. First come those who have finished, by their time. Then come those who are still driving, by
// distance, then disconnected racers, and last those who have left.
export const sortedByRank = (racers) => [...racers].sort(compareRanks);

// Returns a negative number if `a` has the better rank.
function compareRanks(a, b) {
  if (a.finishTime !== b.finishTime) return (a.finishTime ?? Infinity) - (b.finishTime ?? Infinity);
  const haveFinished = a.finishTime !== undefined;
  if (!haveFinished && a.isPresent !== b.isPresent) return a.isPresent ? -1 : 1;
  if (!haveFinished && a.hasLeft !== b.hasLeft) return a.hasLeft ? 1 : -1;
  const distanceOfA = a.distanceAtTimeOut ?? a.distance;
  const distanceOfB = b.distanceAtTimeOut ?? b.distance;
  if (distanceOfA !== distanceOfB) return distanceOfB - distanceOfA;
  return a.joinOrder - b.joinOrder;
}
