// What a racer can have done, and who is ahead.

const fastest = 95; // m/s: the best car with all of its nitrous
const slack = 60; // m that a car is put back onto the track, and a late record

const apart = (a, b) => Math.hypot(a[0] - b[0], a[2] - b[2]);

// What is wrong with a record, if anything. Both it and the one before come from the same racer; a jump of a teleport
// costs one record.
export function complaintAbout(place, seat, room) {
  const { track } = room;
  if (!place) return 'a malformed place';
  if (place.jo !== seat.jo) return 'the place of another racer';
  if (place.position.some((value, axis) => value < track.line.bounds[axis][0] || value > track.line.bounds[axis][1])) return 'a place off the map';
  if (place.trackPoint < 0 || place.trackPoint >= track.line.trackPoints || Math.abs(place.speed) > fastest * 3.6) return 'an impossible place';
  const seconds = (place.at - room.goAt) / 1000;
  if (place.distance !== undefined && Math.abs(place.distance) > seconds * fastest + slack) return 'an impossible distance';
  const before = seat.lastPlace;
  seat.lastPlace = place;
  if (!before) return undefined;
  const away = (place.at - before.at) / 1000;
  const moved = apart(place.position, before.position);
  if (moved > away * fastest + slack) return 'an impossible jump';
  seat.driven = (seat.driven ?? 0) + (away > 2 ? away * fastest : moved);
  return undefined;
}

// The time that counts, or nothing when the racer cannot be home yet. The racer's own clock holds where it agrees with
// the server's; a lost line lets a finish be told late.
export function finishTimeOf(told, seat, room) {
  const elapsed = (Date.now() - seat.startedAt) / 1000;
  const away = (seat.driven ?? 0) < room.raceLength * 0.6;
  if (away || elapsed < room.raceLength / fastest) return undefined;
  const earliest = elapsed - 6 - (seat.secondsAway ?? 0);
  return told >= earliest ? Math.min(told, room.raceTime) : elapsed;
}

// Those who are home by their time, then those who still drive by how far they came, then those who are gone.
export const inOrder = (seats) =>
  [...seats].sort((a, b) => (a.finish ?? Infinity) - (b.finish ?? Infinity) || (a.finish === undefined && b.isHere - a.isHere) || b.distance - a.distance || a.jo - b.jo);
