// Checks what racers report about their race, and determines their order.
import { clamp } from '../../content/builder/lib/vector.mjs';

const fastest = 95; // m/s of the best car with full nitrous
const slack = 60; // metres of tolerance, for cars that are put back on the track and for late positions
const unevenness = 0.4; // seconds by which messages can arrive earlier or later than usual
const catchesUp = 1000; // milliseconds after an interruption in which delayed messages may still arrive

const apart = (a, b) => Math.hypot(a[0] - b[0], a[2] - b[2]);

// Returns what is wrong with a position, or undefined if it is possible. It is compared with the racer's previous
// position, even if that one was rejected. So only one position is lost after a teleport.
export function complaintAbout(place, seat, room) {
  const { track } = room;
  if (!place) return 'a malformed place';
  if (place.jo !== seat.jo) return 'the place of another racer';
  if (place.position.some((value, axis) => value < track.line.bounds[axis][0] || value > track.line.bounds[axis][1])) return 'a place off the map';
  if (place.trackPoint < 0 || place.trackPoint >= track.line.trackPoints || Math.abs(place.speed) > fastest * 3.6) return 'an impossible place';
  const before = seat.lastPlace;
  seat.lastPlace = place;
  const isJump = before && apart(place.position, before.position) > ((place.at - before.at) / 1000) * fastest + slack;
  return isJump ? 'an impossible jump' : undefined;
}

// Updates how far the racer has driven, based on their position. The distance that the client reports is used only to
// find the right lap after a long interruption.
export function follow(seat, place, { track, raceLength, elimination }) {
  const wasLost = seat.place && seat.lostAt > seat.place.at;
  const unseen = wasLost ? ((place.at - seat.place.at) / 1000) * fastest : 0;
  seat.distance = track.line.distanceAt(place.position, clamp(place.distance, seat.distance, seat.distance + unseen));
  if (place.at - seat.place?.at > unevenness * 1000) seat.silentUntil = place.at;
  const isLate = place.at - seat.silentUntil < catchesUp; // it isn't known when these positions were driven
  if (!elimination && !isLate && seat.distance < raceLength) seat.onTheWay = { at: place.at, distance: seat.distance };
}

// Estimates how far a racer has driven by now. Their last position is slightly old, because it took time to arrive.
export function distanceNow({ distance, place, finish, isHere }) {
  if (!place?.at || finish !== undefined || !isHere) return distance;
  const age = Math.min((Date.now() - place.at + place.ping / 2) / 1000, unevenness);
  return distance + (place.speed / 3.6) * age;
}

// Returns the finish time that counts, or undefined if the racer can't have finished yet. The time on the client's clock
// is accepted if it fits the racer's positions. The report itself may arrive late after a lost connection.
export function finishTimeOf(told, seat, room) {
  if (!seat.startedAt) return undefined;
  const { at, distance } = seat.onTheWay ?? { at: seat.startedAt, distance: 0 };
  const left = room.raceLength - distance;
  const isAway = left > ((Date.now() - at) / 1000) * fastest + slack || Date.now() - seat.startedAt < (room.raceLength / fastest) * 1000;
  if (isAway) return undefined;
  const earliest = (at - seat.startedAt) / 1000 + left / fastest - unevenness;
  return clamp(told, earliest, Math.max(earliest, room.raceTime));
}

// Sorts the racers by rank. First come those who have finished, by their time. Then come those who are still driving, by
// distance, then disconnected racers, and last those who have left.
export const inOrder = (seats) =>
  [...seats].sort((a, b) => (a.finish ?? Infinity) - (b.finish ?? Infinity) || (a.finish === undefined && (b.isHere - a.isHere || a.hasLeft - b.hasLeft)) || b.distance - a.distance || a.jo - b.jo);
