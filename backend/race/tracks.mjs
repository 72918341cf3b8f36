// The tracks as the race server needs them: their length, the width of the road, and the racing line.
import { randomInt } from 'node:crypto';
import { CentreLine } from '../../content/builder/generators/tracks/centreLine.mjs';
import { finishToStart } from '../../content/builder/generators/tracks/grid.mjs';
import { RaceLayout } from '../../content/builder/generators/tracks/raceLayout.mjs';
import { freeLane } from '../../content/builder/generators/tracks/roadworks.mjs';
import { clamp, mix, mixNumber } from '../../content/builder/lib/vector.mjs';
import { HttpError } from '../httpError.mjs';
import { findTrackSource, raceTracks } from '../raceTracks.mjs';

// ---- choosing a track ----

const courses = new Map(); // source data -> Course
// The first track is random. Otherwise the same tracks would come first after each start of the server.
let nextTrack = randomInt(raceTracks.length);

const trackNumberOf = (track) => Number(track.split('_')[0]);
const noSuchTrackError = (map, track) => new HttpError(400, `there is no track ${track} of ${map}`);

// Returns { map, track, title, line } for an event, where `line` is the Course. If several tracks are possible, they are
// used in turn.
export function pickTrack({ map: wantedMap, track: wantedTrack }) {
  const isOnMap = ({ map }) => !wantedMap || map === wantedMap;
  const hasNumber = ({ track }) => !wantedTrack || trackNumberOf(track) === trackNumberOf(wantedTrack);
  const possibleTracks = raceTracks.filter((track) => isOnMap(track) && hasNumber(track));
  const found = takeNextInTurn(possibleTracks) ?? unlistedTrack(wantedMap, wantedTrack);
  const { map, title } = found;
  const track = wantedTrack || found.track; // this can be another slot
  const isWellFormed = /^[A-Z]+_[A-Z]+$/.test(map) && /^\d_[1-9]$/.test(track);
  if (!isWellFormed) throw noSuchTrackError(map, track);
  return { map, track, title, line: courseOf(map, track) };
}

export function throwIfNoSuchTrack({ map, track }) {
  pickTrack({ map, track });
}

function takeNextInTurn(tracks) {
  if (tracks.length === 0) return undefined;
  const chosen = tracks[nextTrack % tracks.length];
  nextTrack += 1;
  return chosen;
}

function unlistedTrack(map, track) {
  const title = (map || 'CITY').replace('_', ' ');
  return { map: map || 'CITY_NOON', track: track || '0_1', title };
}

function courseOf(map, track) {
  const source = findTrackSource(map, track);
  if (!source) throw noSuchTrackError(map, track);
  if (!courses.has(source)) courses.set(source, new Course(source));
  return courses.get(source);
}

// ---- the course of a track ----

const distanceToEdge = 2.2; // minimum metres between the middle of a car and the side of the road
const mapMargin = 400; // metres around the road that belong to the map
const defaultRampWidth = 4.2; // metres
const distanceToRamp = 1.5; // minimum metres between the middle of a car and the side of a ramp
const rampInfluence = 50; // metres before and after a ramp where cars keep to its side
const curveReach = 5; // samples from a point to its neighbours, from which the racing line and its curvature are calculated
const tighteningRounds = 150; // after these, the racing line hardly changes any more

// A distance along the course is measured in metres from the start. It keeps growing from lap to lap. A position across the
// road ("across") is measured in metres to the right of its middle.
class Course {
  // These lists have one value for each sample of the centre line, beginning at the start; see `valueAt`.
  minAcross; // how far cars can drive to each side
  maxAcross;
  racingLine; // position across the road
  curves; // curvature of the racing line, in 1/m

  constructor(source) {
    this.centreLine = new CentreLine(source);
    const layout = new RaceLayout(source, this.centreLine);
    this.start = layout.start; // sample of the centre line
    this.length = this.centreLine.length;
    this.trackPoints = layout.trackPoints().length;
    this.pickups = layout.placed;
    this.checkPoints = layout.checkPoints().children.length;
    this.bounds = [0, 1, 2].map((axis) => this.#rangeOfMap(axis)); // [minimum, maximum] of each axis
    this.#findLimits(source);
    this.#findRacingLine();
  }

  #rangeOfMap(axis) {
    const values = this.centreLine.samples.map(({ at }) => at[axis]);
    return [Math.min(...values) - mapMargin, Math.max(...values) + mapMargin];
  }

  raceLength(laps) {
    return this.length * laps - finishToStart;
  }
  lapAt(distance) {
    return Math.floor((distance + finishToStart) / this.length) + 1;
  }

  // ---- the next track point and checkpoint, numbered as in the client ----

  trackPointAt(distance) {
    return this.#nextPointNumber(distance, { firstPoint: 0, count: this.trackPoints });
  }
  checkPointAt(distance) {
    return this.#nextPointNumber(distance, { firstPoint: 40, count: this.checkPoints });
  }
  // `firstPoint` is the distance of the first point from the start.
  #nextPointNumber(distance, { firstPoint, count }) {
    const distanceInLap = ((distance % this.length) + this.length) % this.length;
    if (distanceInLap < firstPoint) return 0;
    const spacing = (this.length - finishToStart - firstPoint) / (count - 1);
    const previousPoint = Math.floor((distanceInLap - firstPoint) / spacing);
    return (previousPoint + 1) % count;
  }

  // ---- the road ----

  // Returns how far a car at this position has driven. The same position is passed in every lap, and some roads meet. So
  // this returns the possible distance that is closest to `expected`.
  distanceAt([x, y, z], expected) {
    const expectedAlong = this.start * this.centreLine.step + expected;
    let nearestAhead = 0;
    let smallestError = Infinity;
    for (const { s: along, at } of this.centreLine.samples) {
      const laps = Math.round((along - expectedAlong) / this.length);
      const metresAhead = along - expectedAlong - this.length * laps; // of the expected distance
      const squaredDistance = (at[0] - x) ** 2 + (at[1] - y) ** 2 + (at[2] - z) ** 2;
      const error = squaredDistance + (metresAhead / 4) ** 2;
      if (error < smallestError) {
        smallestError = error;
        nearestAhead = metresAhead;
      }
    }
    return expected + nearestAhead;
  }

  pointAt(distance, across) {
    const index = this.start + distance / this.centreLine.step;
    const previous = Math.floor(index);
    const pointBeside = (i) => this.centreLine.beside(this.centreLine.sample(i), across);
    return mix(pointBeside(previous), pointBeside(previous + 1), index - previous);
  }
  acrossAt([x, , z], distance) {
    const { at, right } = this.centreLine.sample(Math.round(this.start + distance / this.centreLine.step));
    return (x - at[0]) * right[0] + (z - at[2]) * right[2];
  }

  // Returns the position and rotation of a car that faces along the road. `lineAt(distance)` returns its position across the
  // road. `height` is the distance from the road to the car's position.
  poseAt(distance, lineAt, height) {
    const pointAhead = (metres) => this.pointAt(distance + metres, lineAt(distance + metres));
    const [rear, middle, front] = [pointAhead(-1.3), pointAhead(0), pointAhead(1.3)];
    const [x, y, z] = front.map((value, axis) => value - rear[axis]);
    const pitch = -Math.atan2(y, Math.hypot(x, z));
    const yaw = Math.atan2(x, z);
    const degrees = (radians) => ((radians * 180) / Math.PI + 360) % 360;
    return {
      position: [middle[0], (rear[1] + front[1]) / 2 + height, middle[2]],
      rotation: [degrees(pitch), degrees(yaw), 0],
    };
  }
  // Returns the state of a car that stands 15 metres past the line where this lap begins.
  stateAtLapStart(lap) {
    const distance = this.raceLength(lap - 1) + 15;
    return { ...this.poseAt(distance, () => 0, 0.1), speed: 0, trackPoint: this.trackPointAt(distance) };
  }

  // Returns the value at this distance from a list with one entry for each sample. Values between two samples are
  // interpolated.
  valueAt(list, distance) {
    const index = distance / this.centreLine.step;
    const previous = Math.floor(index);
    const entry = (i) => list[((i % list.length) + list.length) % list.length];
    return mixNumber(entry(previous), entry(previous + 1), index - previous);
  }

  // ---- preparing the lists ----

  // Finds how far cars can drive to each side without hitting ramps or roadworks. The limits change gradually.
  #findLimits(source) {
    const { centreLine } = this;
    const limits = Array.from({ length: centreLine.count }, (_, i) => this.#limitsAt(centreLine.sample(this.start + i), source));
    this.minAcross = centreLine.smoothed(limits.map(([min]) => min), 6);
    this.maxAcross = centreLine.smoothed(limits.map(([, max]) => max), 6);
  }

  #limitsAt(sample, source) {
    let min = distanceToEdge - sample.half;
    let max = sample.half - distanceToEdge;
    for (const { at, across, width = defaultRampWidth } of source.ramps ?? []) {
      const isNearRamp = Math.abs(this.#metresPast(at, sample)) <= rampInfluence;
      if (!isNearRamp) continue;
      const clearance = width / 2 + distanceToRamp;
      if (across > 0) max = Math.min(max, across - clearance);
      else min = Math.max(min, across + clearance);
    }
    if (freeLane(this.centreLine, source, sample)) min = Math.max(min, 0);
    return [Math.min(min, max), Math.max(min, max)];
  }

  // Returns how far a sample is past a point of the centre line. Negative if it is before that point.
  #metresPast(point, sample) {
    const { centreLine } = this;
    const { count, step } = centreLine;
    const samplesPast = ((sample.index - centreLine.index(point) + count * 1.5) % count) - count / 2; // from -count/2 to count/2
    return samplesPast * step;
  }

  // Finds the racing line. It is pulled tight like a string, so that it cuts the bends.
  #findRacingLine() {
    const middle = this.minAcross.map((min, i) => clamp(0, min, this.maxAcross[i]));
    for (let round = 0; round < tighteningRounds; round += 1) this.#tightenLine(middle);
    this.racingLine = this.centreLine.smoothed(middle, 4);
    this.curves = this.racingLine.map((_, i) => curvature(this.#pointsAround(i, this.racingLine)));
  }

  // Moves each point of the line towards the middle between its neighbours.
  #tightenLine(line) {
    for (let i = 0; i < line.length; i += 1) {
      const [[x1, z1], [x, z], [x2, z2]] = this.#pointsAround(i, line);
      const { right } = this.centreLine.sample(this.start + i);
      const metresToMiddle = ((x1 + x2) / 2 - x) * right[0] + ((z1 + z2) / 2 - z) * right[2];
      line[i] = clamp(line[i] + metresToMiddle * 0.5, this.minAcross[i], this.maxAcross[i]);
    }
  }

  // Returns the [x, z] of a point of the line, between those of the points `curveReach` samples before and after it.
  #pointsAround(index, line) {
    const pointOf = (i) => {
      const { at, right } = this.centreLine.sample(this.start + i);
      const across = line[(i + line.length) % line.length];
      return [at[0] + right[0] * across, at[2] + right[2] * across];
    };
    return [pointOf(index - curveReach), pointOf(index), pointOf(index + curveReach)];
  }
}

// Returns the curvature of a path through three points, in 1/m.
function curvature([[x1, z1], [x, z], [x2, z2]]) {
  const before = { x: x - x1, z: z - z1 }; // from the first point to the middle one
  const after = { x: x2 - x, z: z2 - z };
  const turn = Math.atan2(before.x * after.z - before.z * after.x, before.x * after.x + before.z * after.z); // radians
  const length = Math.hypot(before.x, before.z) + Math.hypot(after.x, after.z);
  return (Math.abs(turn) * 2) / length;
}
