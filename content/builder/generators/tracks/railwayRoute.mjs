// Finds the line of the railway that crosses a track.
//
// The line is straight and level. It crosses the road on bridges and ends in a tunnel on both sides, where the train waits unseen.
// Many lines in all directions are tried. The best one is short and low, and players often see the train on its bridges.
//
// `t` is a position on the railway: metres along its line.
import { distancesDriven, drivers } from './driver.mjs';
import { finishToStart, gridIndex } from './grid.mjs';
import { ramps } from './pickups.mjs';
import { RaceLayout } from './raceLayout.mjs';
import { findTimetable, maxSecondsSeen, platformAt, possibleStops, trackWithStation, waypointPositions } from './trainTimetable.mjs';
import { areaAround } from './trackMeshes.mjs';
import { toDegrees, toRadians } from './units.mjs';

// All lengths are metres.
export const corridor = 6;    // nothing else may stand this close to the line
const railsOverRoad = 7.6;    // height of the rails above the highest part of the road that they cross
const tunnelLength = 92;      // long enough to hide the whole train
const hillOverTunnel = 8;     // a hill hides the tunnel if it is this far above the rails
const maxVisibleTunnel = 160; // how much of a tunnel may stand in the open until a hill hides it
const maxMouthDistance = 620; // from the first or last crossing to the mouth of the tunnel

// Where the railway can cross the road. Lengths are metres along the road.
const minSineOfCrossing = 0.75; // of the angle between railway and road; 1 is a right angle
const maxCurveAtCrossing = 1 / 80; // 1 / radius of the road
const freeAfterGrid = 60;
const freeBeforeFinish = 90;
const freeBeforeJump = 20;

// The cost of a route. The cheapest one is built.
const costOfHeight = 14;   // per metre from the lowest crossing with the road to the rails
const costOfLength = 0.5;  // per metre of line
const worthOfSecond = 100; // is subtracted for each second that players see the train on a bridge

// ---- Jumps ----

// Returns the places where cars leave the ground: { s, flight }. `s` is in metres along the centre line of the road, and `flight` is the
// distance that cars can fly.
export function findJumps(line, source) {
  const flightAfterBomb = 70;
  const { placed, start } = new RaceLayout(source, line);
  const alongLine = (afterStart) => (start * line.step + afterStart) % line.length;
  return [
    ...(source.ramps ?? []).map(({ at }) => ({ s: line.distance(at), flight: ramps.flight })),
    ...placed.ramps.map(({ s }) => ({ s: alongLine(s), flight: ramps.flight })),
    ...placed.bombs.map(({ s }) => ({ s: alongLine(s), flight: flightAfterBomb })),
  ];
}

// ---- Search ----

// Returns the route of the railway, or undefined if there is none:
//   pointAt(t)     returns a point of the line: [x, z]
//   heightAt(t)    returns the height of the land at this point
//   across(point)  returns how many metres a point is to the right of the line
//   turn           direction of the line in degrees
//   rails          height of the rails
//   crossings      where the line crosses the road: { t, sample }; `sample` is the last one before the crossing
//   mouths         [t, t]: where the tunnels at both ends begin
//   begin, end     `t` at both ends of the line, inside the tunnels
//   platform       [t, t]: where the platform begins and ends; only used if the track has a station
//   waypoints      `t` of each waypoint
//   speed          of the train, in metres per second
export function findRoute(line, source, ground) {
  return new RouteSearch(line, source, ground).findCheapestRoute();
}

// A straight line on the map, from an origin [x, z] in a direction, which is a unit vector [x, z].
class StraightLine {
  constructor(origin, direction) {
    this.origin = origin;
    this.direction = direction;
  }

  pointAt(t) { return [this.origin[0] + this.direction[0] * t, this.origin[1] + this.direction[1] * t]; }

  // Returns how far along the line a point [x, y, z] is.
  along([x, , z]) { return (x - this.origin[0]) * this.direction[0] + (z - this.origin[1]) * this.direction[1]; }

  // Returns how far to the right of the line a point [x, y, z] is.
  across([x, , z]) { return (x - this.origin[0]) * this.direction[1] - (z - this.origin[1]) * this.direction[0]; }
}

class RouteSearch {
  constructor(line, source, ground) {
    this.line = line;
    this.source = source;
    this.ground = ground;
    this.jumps = findJumps(line, source);
    this.races = drivers.map((driver) => distancesDriven(line, gridIndex(line, source), driver));
  }

  // Returns the cheapest route, or undefined if there is none.
  findCheapestRoute() {
    let cheapestRoute;
    for (const railway of this.#linesToTry()) {
      const cheaperRoute = this.#findCheaperRoute(railway, cheapestRoute?.cost);
      if (cheaperRoute) cheapestRoute = cheaperRoute;
    }
    return cheapestRoute;
  }

  // Returns lines in directions 4 degrees apart. In each direction, they are 7 metres apart and cover the whole track.
  #linesToTry() {
    const { west, south, east, north } = areaAround(this.line, 0);
    const middleX = (west + east) / 2;
    const middleZ = (south + north) / 2;
    const trackRadius = Math.hypot(east - middleX, north - middleZ);
    const lines = [];
    for (let degrees = 0; degrees < 360; degrees += 4) {
      const angle = toRadians(degrees);
      const directionX = Math.sin(angle);
      const directionZ = Math.cos(angle);
      for (let offset = -trackRadius; offset < trackRadius; offset += 7) { // metres to the right of the track's middle
        const origin = [middleX + directionZ * offset, middleZ - directionX * offset];
        lines.push(new StraightLine(origin, [directionX, directionZ]));
      }
    }
    return lines;
  }

  // Returns the route along a straight line. Returns undefined if there can be none, or if it costs `maxCost` or more.
  #findCheaperRoute(railway, maxCost = Infinity) {
    const plan = this.#planWithoutTrain(railway);
    if (!plan) return undefined;
    const { crossings, rails, mouths, begin, end, costToBuild } = plan;
    const isHopeless = costToBuild - maxSecondsSeen * worthOfSecond >= maxCost; // saves the slow search for a timetable
    if (isHopeless) return undefined;
    const timetable = this.#findTimetable(crossings, begin, end);
    if (!timetable) return undefined;
    const cost = costToBuild - timetable.secondsSeen * worthOfSecond;
    if (cost >= maxCost) return undefined;

    return {
      pointAt: (t) => railway.pointAt(t),
      heightAt: (t) => this.#heightAt(railway, t),
      across: (point) => railway.across(point),
      turn: toDegrees(Math.atan2(...railway.direction)),
      rails, crossings, mouths, begin, end, cost,
      platform: platformAt(timetable.stop),
      waypoints: waypointPositions(begin, end, timetable.stop),
      speed: timetable.speed,
    };
  }

  // Returns the bridges and tunnels along a straight line, and what they cost. Returns undefined if there can't be a railway.
  #planWithoutTrain(railway) {
    const crossings = this.#findCrossings(railway);
    if (crossings.length < 2 || crossings.length > 4) return undefined;
    if (!crossings.every(({ sample }) => this.#canBeCrossed(sample, railway))) return undefined;
    if (!this.#isClearOfRoad(railway, crossings) || !this.#isClearOfLandmarks(railway)) return undefined;

    const roadHeights = crossings.map(({ sample }) => sample.at[1]);
    const rails = Math.max(...roadHeights) + railsOverRoad;
    const mouths = this.#findMouths(railway, crossings, rails);
    if (!mouths) return undefined;

    const [firstMouth, lastMouth] = mouths;
    const begin = firstMouth - tunnelLength;
    const end = lastMouth + tunnelLength;
    const costToBuild = (rails - Math.min(...roadHeights)) * costOfHeight + (end - begin) * costOfLength;
    return { crossings, rails, mouths, begin, end, costToBuild };
  }

  #heightAt(railway, t) { return this.ground.surface(...railway.pointAt(t)); }

  // Returns how many metres after the finish line a position on the centre line is.
  #metresAfterFinish(s) {
    const { length } = this.line;
    return (((s - this.line.distance(this.source.start)) % length) + length) % length;
  }

  // ---- Where the line crosses the road ----

  #findCrossings(railway) {
    const isLeft = (sample) => railway.across(sample.at) < 0;
    const samples = this.line.samples.filter((sample) => isLeft(sample) !== isLeft(this.line.sample(sample.index + 1)));
    return samples.map((sample) => ({ sample, t: railway.along(sample.at) }));
  }

  // Returns true if there can be a bridge over this part of the road.
  #canBeCrossed(sample, railway) {
    const { line, source } = this;
    const [directionX, directionZ] = railway.direction;
    const sineOfAngle = Math.abs(sample.forward[0] * directionZ - sample.forward[2] * directionX);
    const isBend = Math.abs(sample.curve) > maxCurveAtCrossing;
    if (sineOfAngle < minSineOfCrossing || isBend) return false;

    const afterFinish = this.#metresAfterFinish(sample.s);
    const isNearStart = afterFinish < finishToStart + freeAfterGrid || afterFinish > line.length - freeBeforeFinish;
    const isOnRoadBridge = source.raised.some(([from, to]) => line.isWithin(sample.index, from, to));
    const isAtJump = this.jumps.some((jump) => this.#isBetweenJumpAndLanding(sample, jump));
    return !isNearStart && !isOnRoadBridge && !isAtJump;
  }

  #isBetweenJumpAndLanding(sample, { s, flight }) {
    // The stretch without bridges begins a little before the jump and ends where cars land.
    const metresIntoStretch = (sample.s - s + freeBeforeJump + this.line.length) % this.line.length;
    return metresIntoStretch < freeBeforeJump + flight;
  }

  // Returns true if the road only comes close to the railway where they cross.
  #isClearOfRoad(railway, crossings) {
    const roomBesideRoad = 16; // metres, for verges and barriers
    return this.line.samples.every((sample) => {
      const isFarAway = Math.abs(railway.across(sample.at)) > sample.half + corridor + roomBesideRoad;
      return isFarAway || crossings.some((crossing) => this.#isAtCrossing(sample, crossing, railway));
    });
  }

  #isAtCrossing(sample, crossing, railway) {
    const maxDistance = 45; // metres, both along the road and along the railway
    const alongRoad = Math.abs(this.line.signedDistance(crossing.sample.index, sample.index));
    const alongRailway = Math.abs(crossing.t - railway.along(sample.at));
    return alongRoad < maxDistance && alongRailway < maxDistance;
  }

  #isClearOfLandmarks(railway) {
    const { line, source } = this;
    const usualRadius = 12; // metres
    const minDistanceAtRoad = 30; // metres; some landmarks at the road reach over it
    return (source.landmarks ?? []).every(({ at, by, across = 0, clear = 0 }) => {
      const isAtRoad = by !== undefined;
      const position = isAtRoad ? line.beside(line.sample(line.index(by)), across) : [at[0], 0, at[1]];
      const usualDistance = corridor + Math.max(usualRadius, ...[clear].flat()); // `clear` is a number or a list
      const minDistance = isAtRoad ? Math.max(usualDistance, minDistanceAtRoad) : usualDistance;
      return Math.abs(railway.across(position)) >= minDistance;
    });
  }

  // ---- Tunnels ----

  // Returns the positions of both mouths. Returns undefined if there aren't hills at both ends, or if there is one between the crossings.
  #findMouths(railway, crossings, rails) {
    const positions = crossings.map(({ t }) => t);
    const firstCrossing = Math.min(...positions);
    const lastCrossing = Math.max(...positions);
    for (let t = firstCrossing; t < lastCrossing; t += 12) {
      const isHill = this.#heightAt(railway, t) > rails - 1;
      if (isHill) return undefined;
    }

    const firstMouth = this.#findMouth(railway, rails, firstCrossing, -1);
    const lastMouth = this.#findMouth(railway, rails, lastCrossing, 1);
    const hasBoth = firstMouth !== undefined && lastMouth !== undefined;
    return hasBoth ? [firstMouth, lastMouth] : undefined;
  }

  // Returns the mouth of the tunnel at one end of the line. There, the land rises to the height of the rails. From there on, it stays as high
  // until a hill hides the tunnel. Returns undefined if there is no such place.
  // The search begins at `start`, the first or last crossing, and goes outwards. `outwards` is -1 or 1.
  #findMouth(railway, rails, start, outwards) {
    let mouth; // undefined while the land is below the rails
    for (let distance = 20; distance < maxMouthDistance + maxVisibleTunnel; distance += 6) {
      const t = start + outwards * distance;
      const landOverRails = this.#heightAt(railway, t) - rails;
      const isOpenLand = landOverRails < -0.8;
      if (isOpenLand) {
        const isTooFar = distance > maxMouthDistance; // the mouth would be even further away
        if (isTooFar) return undefined;
        mouth = undefined; // a tunnel that began before this point would end in the open
        continue;
      }

      mouth ??= t;
      const isHidden = landOverRails > hillOverTunnel;
      if (isHidden) return mouth;
      const visibleLength = Math.abs(t - mouth);
      if (visibleLength > maxVisibleTunnel) return undefined;
    }
    return undefined;
  }

  // ---- Train ----

  // Returns a result of findTimetable(). Only trains of tracks with a station stop between both ends of the line.
  #findTimetable(crossings, begin, end) {
    const hasStation = this.source.race.number === trackWithStation;
    const bridges = crossings.map(({ sample, t }) => ({ t, s: this.#metresAfterFinish(sample.s) - finishToStart }));
    const firstStop = begin + tunnelLength + 90; // the whole platform has to be outside the tunnels
    const lastStop = end - tunnelLength - 60;
    const stops = hasStation ? possibleStops(firstStop, lastStop, crossings) : [(begin + end) / 2];
    return findTimetable({ line: this.line, races: this.races, bridges, begin, end, stops, hasStation });
  }
}
