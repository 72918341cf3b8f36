// What a racer can have done, and who is ahead.
import { clamp } from '../../content/builder/lib/vector.mjs';

const fastest = 95; // m/s: the best car with all of its nitrous
const slack = 60; // m that a car is put back onto the track, and a late record
const unevenness = 0.4; // s by which messages of one line come sooner or later
const catchesUp = 1000; // ms after a silence in which what the line has held back comes, too

const apart = (a, b) => Math.hypot(a[0] - b[0], a[2] - b[2]);

// What is wrong with a record, if anything. Both it and the one before come from the same racer; a jump of a teleport
// costs one record.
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

// How far the racer has come, as the places show it. What the client counts only tells which lap it is after a line was
// lost for long.
export function follow(seat, place, { track, raceLength, elimination }) {
  const wasLost = seat.place && seat.lostAt > seat.place.at;
  const unseen = wasLost ? ((place.at - seat.place.at) / 1000) * fastest : 0;
  seat.distance = track.line.distanceAt(place.position, clamp(place.distance, seat.distance, seat.distance + unseen));
  if (place.at - seat.place?.at > unevenness * 1000) seat.silentUntil = place.at;
  const isLate = place.at - seat.silentUntil < catchesUp; // who knows when it was driven
  if (!elimination && !isLate && seat.distance < raceLength) seat.onTheWay = { at: place.at, distance: seat.distance };
}

// How far a racer has come by now: what was last heard is older, by the way it took and since then.
export function distanceNow({ distance, place, finish, isHere }) {
  if (!place?.at || finish !== undefined || !isHere) return distance;
  const age = Math.min((Date.now() - place.at + place.ping / 2) / 1000, unevenness);
  return distance + (place.speed / 3.6) * age;
}

// The time that counts, or nothing when the racer cannot be home yet. The racer's own clock holds where it agrees with
// the places; a lost line lets a finish be told late.
export function finishTimeOf(told, seat, room) {
  if (!seat.startedAt) return undefined;
  const { at, distance } = seat.onTheWay ?? { at: seat.startedAt, distance: 0 };
  const left = room.raceLength - distance;
  const isAway = left > ((Date.now() - at) / 1000) * fastest + slack || Date.now() - seat.startedAt < (room.raceLength / fastest) * 1000;
  if (isAway) return undefined;
  const earliest = (at - seat.startedAt) / 1000 + left / fastest - unevenness;
  return clamp(told, earliest, Math.max(earliest, room.raceTime));
}

// Those who are home by their time, then those who still drive by how far they came, then those who are gone, and last who left.
export const inOrder = (seats) =>
  [...seats].sort((a, b) => (a.finish ?? Infinity) - (b.finish ?? Infinity) || (a.finish === undefined && (b.isHere - a.isHere || a.hasLeft - b.hasLeft)) || b.distance - a.distance || a.jo - b.jo);
