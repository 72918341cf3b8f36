// Checks what racers report about their race, and determines their order.
import { clamp } from '../../content/builder/lib/vector.mjs';

const maxSpeed = 95; // m/s of the best car with full nitrous
const distanceTolerance = 60; // metres, for cars that are put back on the track and for late reports
const delayTolerance = 0.4; // seconds by which messages can arrive earlier or later than usual
const lateReportsTime = 1000; // milliseconds after an interruption in which delayed car states may still arrive

// ---- checks of a car's state, see carState.mjs ----

// Returns what is wrong with a state, or undefined if it is possible.
export function faultOfCarState(state, racer, course) {
  if (!state) return 'a malformed place';
  if (state.jo !== racer.joinOrder) return 'the place of another racer';
  const isOffMap = state.position.some((value, axis) => value < course.bounds[axis][0] || value > course.bounds[axis][1]);
  if (isOffMap) return 'a place off the map';
  const isPossible = state.trackPoint >= 0 && state.trackPoint < course.trackPoints && Math.abs(state.speed) <= maxSpeed * 3.6;
  return isPossible ? undefined : 'an impossible place';
}

// True if no car can drive so far between two states.
export function isImpossibleJump(earlier, later) {
  const seconds = (later.at - earlier.at) / 1000;
  const [x, , z] = later.position.map((value, axis) => value - earlier.position[axis]);
  return Math.hypot(x, z) > seconds * maxSpeed + distanceTolerance;
}

// ---- progress ----

// Updates how far the racer has driven, based on the new state of their car. The distance that the client reports is used
// only to find the right lap after a long interruption.
export function updateDistance(racer, state, { course, raceLength, elimination }) {
  const previousState = racer.carState;
  const wasDisconnected = previousState && racer.disconnectedAt > previousState.at;
  const maxUnseenDistance = wasDisconnected ? ((state.at - previousState.at) / 1000) * maxSpeed : 0;
  const reportedDistance = state.distance ?? racer.distance; // a client can leave it out
  const expectedDistance = clamp(reportedDistance, racer.distance, racer.distance + maxUnseenDistance);
  racer.distance = course.distanceAt(state.position, expectedDistance);

  const wasInterrupted = state.at - previousState?.at > delayTolerance * 1000;
  if (wasInterrupted) racer.silenceEndedAt = state.at;
  const mayBeLate = state.at - racer.silenceEndedAt < lateReportsTime; // it isn't known when such states were driven
  if (!elimination && !mayBeLate && racer.distance < raceLength) racer.lastPunctual = { at: state.at, distance: racer.distance };
}

// Estimates how far a racer has driven by now. The last state of their car is slightly old, because it took time to
// arrive.
export function estimatedDistance({ distance, carState, finishTime, isPresent }) {
  if (!carState?.at || finishTime !== undefined || !isPresent) return distance;
  const age = Math.min((Date.now() - carState.at + carState.ping / 2) / 1000, delayTolerance);
  return distance + (carState.speed / 3.6) * age;
}

// Returns the finish time that counts, or undefined if the racer can't have finished yet. The time on the client's clock
// is accepted if it fits the states of the car. The report itself may arrive late after a lost connection.
export function acceptedFinishTime(reportedTime, racer, { raceLength, clock }) {
  if (!racer.startedAt) return undefined;
  const last = racer.lastPunctual ?? { at: racer.startedAt, distance: 0 };
  const distanceLeft = raceLength - last.distance;
  const maxDistanceSince = ((Date.now() - last.at) / 1000) * maxSpeed + distanceTolerance;
  const minRaceTime = raceLength / maxSpeed; // seconds
  const hasFinished = distanceLeft <= maxDistanceSince && Date.now() - racer.startedAt >= minRaceTime * 1000;
  if (!hasFinished) return undefined;
  const earliestTime = (last.at - racer.startedAt) / 1000 + distanceLeft / maxSpeed - delayTolerance;
  return clamp(reportedTime, earliestTime, Math.max(earliestTime, clock.duration));
}

// ---- ranks ----

// Sorts the racers by rank. First come those who have finished, by their time. Then come those who are still driving, by
// distance, then disconnected racers, and last those who have left.
export const sortedByRank = (racers) => [...racers].sort(compareRanks);

function compareRanks(a, b) {
  if (a.finishTime !== b.finishTime) return (a.finishTime ?? Infinity) - (b.finishTime ?? Infinity);
  const isStillRacing = a.finishTime === undefined;
  const byPresence = isStillRacing && (b.isPresent - a.isPresent || a.hasLeft - b.hasLeft);
  return byPresence || b.distance - a.distance || a.joinOrder - b.joinOrder;
}
