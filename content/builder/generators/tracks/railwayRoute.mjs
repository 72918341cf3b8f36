import { drive, drivers } from './driver.mjs';
import { finishToStart, gridOf } from './grid.mjs';
import { ramps } from './pickups.mjs';
import { RaceLayout, trackPointCount } from './raceLayout.mjs';

// Finds the straight line on which a railway crosses a track: level, on bridges over its straights, and from hill to hill,
// so that the train comes out of a tunnel and goes into one.

const waypointCount = 85;
export const carPitch = 15.2; // m from the middle of a car to that of the next
const station = [44, 53];       // waypoints around the place where the front car stops
const stationGap = carPitch - 0.3; // m between them: the cars pass them together, the front one first
const stop = 49;                // the waypoint that the front car has just passed then
const hidden = 92;              // m of tunnel at each end: as much as the train needs
export const corridor = 6;    // m to each side that nothing else may stand on
const overRoad = 7.6;           // m from the road to the rails
const underHill = 8;            // m over the rails from which nobody sees the tunnel's roof
const farthestMouth = 620, longestGallery = 160; // m
const [nearest, farthest] = [25, 170]; // m before a bridge from where a train is seen there
const besideBridge = 25;        // m
const mostSeen = 5;             // s of a race; more is worth nothing
const worthOfSeeing = 100;      // m of line, for a second
const [slowest, fastest] = [12, 32]; // m/s

const degreesOf = ([x, z]) => (Math.atan2(x, z) * 180) / Math.PI;

// Where cars leave the ground, and how far they may fly, in metres along the line.
export function jumpsOf(line, source) {
  const { placed, start } = new RaceLayout(source, line);
  const onLine = (far) => ({ s }) => ({ at: (start * line.step + s) % line.length, far });
  return [...(source.ramps ?? []).map(({ at }) => ({ at: line.distance(at), far: ramps.flight })), ...placed.ramps.map(onLine(ramps.flight)), ...placed.bombs.map(onLine(70))];
}

export function findRoute(line, source, ground) {
  const jumps = jumpsOf(line, source);
  const drives = drivers.map((driver) => drive(line, gridOf(source, line), driver));
  const xs = line.samples.map(({ at }) => at[0]), zs = line.samples.map(({ at }) => at[2]);
  const middle = [(Math.min(...xs) + Math.max(...xs)) / 2, (Math.min(...zs) + Math.max(...zs)) / 2];
  const reach = Math.hypot(Math.max(...xs) - middle[0], Math.max(...zs) - middle[1]);
  let best;
  for (let degrees = 0; degrees < 360; degrees += 4) {
    const angle = (degrees * Math.PI) / 180;
    const way = [Math.sin(angle), Math.cos(angle)];
    for (let aside = -reach; aside < reach; aside += 7) {
      const origin = [middle[0] + way[1] * aside, middle[1] - way[0] * aside];
      best = examine(line, source, jumps, drives, ground, origin, way, best?.cost) ?? best;
    }
  }
  return best;
}

// Gives a route only when it costs less than `limit`.
function examine(line, source, jumps, drives, ground, origin, way, limit = Infinity) {
  const along = ([x, , z]) => (x - origin[0]) * way[0] + (z - origin[1]) * way[1];
  const across = ([x, , z]) => (x - origin[0]) * way[1] - (z - origin[1]) * way[0];
  const pointAt = (t) => [origin[0] + way[0] * t, origin[1] + way[1] * t];
  const startsAt = line.distance(source.start);
  const fromStart = (s) => (((s - startsAt) % line.length) + line.length) % line.length;

  const crossings = line.samples.filter((sample, i) => across(sample.at) < 0 !== across(line.sample(i + 1).at) < 0).map((sample) => ({ sample, t: along(sample.at) }));
  if (crossings.length < 2 || crossings.length > 4) return undefined;
  for (const { sample } of crossings) {
    const square = Math.abs(sample.forward[0] * way[1] - sample.forward[2] * way[0]);
    const s = fromStart(sample.s);
    if (square < 0.75 || Math.abs(sample.curve) > 1 / 80 || s < finishToStart + 60 || s > line.length - 90) return undefined;
    if (source.raised.some(([from, to]) => line.isWithin(sample.index, from, to))) return undefined;
    if (jumps.some(({ at, far }) => (sample.s - at + 20 + line.length) % line.length < far + 20)) return undefined;
  }
  // The road comes near only to cross.
  const isAside = ({ at, index, half }) => Math.abs(across(at)) > half + corridor + 16 || crossings.some(({ t, sample }) => {
    const apart = Math.abs(index - sample.index);
    return Math.abs(t - along(at)) < 45 && Math.min(apart, line.count - apart) * line.step < 45;
  });
  if (!line.samples.every(isAside)) return undefined;
  const things = (source.landmarks ?? []).map(({ at, by, across: out = 0, clear = 0 }) => ({ by, place: at ? [at[0], 0, at[1]] : line.beside(line.sample(line.index(by)), out), room: corridor + Math.max(clear, 12) }));
  if (things.some(({ by, place, room }) => Math.abs(across(place)) < (by ? Math.max(room, 30) : room))) return undefined;

  const rails = Math.max(...crossings.map(({ sample }) => sample.at[1])) + overRoad;
  const ts = crossings.map(({ t }) => t);
  const [first, last] = [Math.min(...ts), Math.max(...ts)];
  const heightAt = (t) => ground.surface(...pointAt(t));
  for (let t = first; t < last; t += 12) if (heightAt(t) > rails - 1) return undefined;
  const mouths = [[first, -1], [last, 1]].map(([from, outwards]) => {
    let mouth;
    for (let far = 20; far < farthestMouth + longestGallery; far += 6) {
      const over = heightAt(from + outwards * far) - rails;
      if (over > underHill) return mouth ?? from + outwards * far;
      if (over < -0.8) mouth = undefined;
      else mouth ??= from + outwards * far;
      if (mouth !== undefined && Math.abs(from + outwards * far - mouth) > longestGallery) return undefined;
      if (mouth === undefined && far > farthestMouth) return undefined;
    }
    return undefined;
  });
  if (mouths.includes(undefined)) return undefined;

  const [begin, end] = [mouths[0] - hidden, mouths[1] + hidden];
  const height = rails - Math.min(...crossings.map(({ sample }) => sample.at[1]));
  const effort = height * 14 + (end - begin) * 0.5;
  if (effort - mostSeen * worthOfSeeing >= limit) return undefined;
  const meeting = meetThePlayer(source, line, drives, crossings, [begin, end], fromStart);
  if (!meeting || effort - meeting.seen * worthOfSeeing >= limit) return undefined;
  const { speed, stopsAt } = meeting;
  const waypoints = spread(begin, end, stopsAt);
  const platform = platformAt(stopsAt);
  return { pointAt, across, heightAt, turn: degreesOf(way), crossings, rails, mouths, begin, end, waypoints, platform, speed, cost: effort - meeting.seen * worthOfSeeing };
}

const platformAt = (t) => [t - carPitch * 3.6, t + carPitch * 0.6];

// Places of the waypoints on the line: evenly on both sides of the station, whose stop is the 49th.
function spread(begin, end, stopsAt) {
  const [first, last] = station;
  const [from, to] = [first, last].map((index) => stopsAt + (index - stop) * stationGap);
  return Array.from({ length: waypointCount }, (_, i) => {
    if (i <= first) return begin + ((from - begin) * i) / first;
    return i <= last ? stopsAt + (i - stop) * stationGap : to + ((end - to) * (i - last)) / (waypointCount - 1 - last);
  });
}

// How fast the train is, and where its station, for drivers of all kinds to see it cross the road before them.
function meetThePlayer(source, line, drives, crossings, [begin, end], fromStart) {
  const hasStation = source.race.number === 3;
  const stops = [];
  for (let t = begin + hidden + 90; t < end - hidden - 60; t += 30) {
    const [from, to] = platformAt(t);
    if (crossings.every((crossing) => crossing.t < from - 34 || crossing.t > to + 34)) stops.push(t);
  }
  if (!hasStation) stops.splice(0, stops.length, (begin + end) / 2);
  const bridges = crossings.map(({ sample, t }) => ({ t, s: fromStart(sample.s) - finishToStart }));
  let best;
  for (const stopsAt of stops)
    for (let speed = slowest; speed <= fastest; speed += 2) {
      const run = { begin: begin + 40, end: end - 10, speed, stopsAt: hasStation ? stopsAt : undefined, bridges };
      const seen = drives.map((driven) => secondsSeen(run, driven, line));
      const worth = Math.min(...seen, mostSeen * 0.7) + (seen.reduce((sum, seconds) => sum + Math.min(seconds, mostSeen), 0) / seen.length) * 0.3;
      if (!best || worth > best.seen) best = { seen: worth, speed, stopsAt };
    }
  return best;
}

// In a race, of a train on a bridge before the car. It sets off when the player comes by a certain track point: on the
// second track from its tunnel, on the third from the station; and back again by another one.
function secondsSeen({ begin, end, speed, stopsAt, bridges }, driven, line) {
  const spacing = (line.length - finishToStart) / (trackPointCount(line) - 1);
  const length = carPitch * 3;
  let [front, way, trigger, isWaiting] = [begin, 1, stopsAt ? 41 : 68, !stopsAt];
  let count = 0;
  for (const metres of driven) {
    const along = metres % line.length;
    if (Math.floor(along / spacing) + 1 === trigger) isWaiting = false;
    if (!isWaiting) {
      const before = front;
      front += (way * speed) / 3;
      if (way > 0 && before < stopsAt && front >= stopsAt) isWaiting = true;
      if (way > 0 && front >= end) [front, way, trigger, isWaiting] = [end - length, -1, 100, true];
    }
    const [from, to] = way > 0 ? [front - length, front] : [front, front + length];
    if (bridges.some(({ t, s }) => s - along > nearest && s - along < farthest && from < t + besideBridge && to > t - besideBridge)) count += 1;
  }
  return count / 3;
}
