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

const numberOf = (track) => Number(track.split('_')[0]);
const noSuchTrack = (map, track) => new HttpError(400, `there is no track ${track} of ${map}`);

// Returns { map, track, title, line } for an event, where `line` is the Course. If several tracks are possible, they are
// used in turn.
export function pickTrack({ map: wantedMap, track: wantedTrack }) {
  const isOnMap = ({ map }) => !wantedMap || map === wantedMap;
  const hasNumber = ({ track }) => !wantedTrack || numberOf(track) === numberOf(wantedTrack);
  const possibleTracks = raceTracks.filter((track) => isOnMap(track) && hasNumber(track));
  const found = nextOf(possibleTracks) ?? unlistedTrack(wantedMap, wantedTrack);
  const { map, title } = found;
  const track = wantedTrack || found.track; // this can be another slot
  if (!/^[A-Z]+_[A-Z]+$/.test(map) || !/^\d_[1-9]$/.test(track)) throw noSuchTrack(map, track);
  return { map, track, title, line: courseOf(map, track) };
}

function nextOf(tracks) {
  if (tracks.length === 0) return undefined;
  const chosen = tracks[nextTrack % tracks.length];
  nextTrack += 1;
  return chosen;
}
const unlistedTrack = (map, track) => ({ map: map || 'CITY_NOON', track: track || '0_1', title: (map || 'CITY').replace('_', ' ') });

function courseOf(map, track) {
  const source = findTrackSource(map, track);
  if (!source) throw noSuchTrack(map, track);
  if (!courses.has(source)) courses.set(source, new Course(source));
  return courses.get(source);
}

// ---- the course of a track ----

const distanceToEdge = 2.2; // minimum metres between the middle of a car and the side of the road
const mapMargin = 400; // metres around the road that belong to the map
const defaultRampWidth = 4.2; // metres
const distanceToRamp = 1.5; // minimum metres between the middle of a car and the side of a ramp
const rampInfluence = 50; // metres before and after a ramp where cars keep to its side
const curveReach = 5; // samples to each side from which the racing line and its curvature are calculated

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
    this.bounds = [0, 1, 2].map((axis) => { // [minimum, maximum] of each axis
      const values = this.centreLine.samples.map(({ at }) => at[axis]);
      return [Math.min(...values) - mapMargin, Math.max(...values) + mapMargin];
    });
    this.#findLimits(source);
    this.#findRacingLine();
  }

  raceLength(laps) {
    return this.length * laps - finishToStart;
  }
  lapAt(distance) {
    return Math.floor((distance + finishToStart) / this.length) + 1;
  }

  // ---- the next track point and checkpoint, numbered as in the client ----

  trackPointAt(distance) {
    return this.#nextPoint(distance, 0, this.trackPoints);
  }
  checkPointAt(distance) {
    return this.#nextPoint(distance, 40, this.checkPoints);
  }
  #nextPoint(distance, distanceOfFirst, count) {
    const distanceInLap = ((distance % this.length) + this.length) % this.length;
    if (distanceInLap < distanceOfFirst) return 0;
    const spacing = (this.length - finishToStart - distanceOfFirst) / (count - 1);
    return (Math.floor((distanceInLap - distanceOfFirst) / spacing) + 1) % count;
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
      const ahead = along - expectedAlong - this.length * laps; // of the expected distance
      const error = (at[0] - x) ** 2 + (at[1] - y) ** 2 + (at[2] - z) ** 2 + (ahead / 4) ** 2;
      if (error < smallestError) {
        smallestError = error;
        nearestAhead = ahead;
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

  // Returns the position and rotation of a car that faces along the road. `acrossAt(distance)` returns where it drives.
  // `height` is the distance from the road to the car's position.
  poseAt(distance, acrossAt, height) {
    const pointAhead = (metres) => this.pointAt(distance + metres, acrossAt(distance + metres));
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
  // Returns the state of a car that stands just behind the line where this lap begins.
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
      if (Math.abs(this.#metresPast(at, sample)) > rampInfluence) continue;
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
    const { count } = this.centreLine;
    const line = this.minAcross.map((min, i) => clamp(0, min, this.maxAcross[i]));
    const pointOf = (i) => {
      const { at, right } = this.centreLine.sample(this.start + i);
      const across = line[(i + count) % count];
      return [at[0] + right[0] * across, at[2] + right[2] * across];
    };

    for (let round = 0; round < 150; round += 1)
      for (let i = 0; i < count; i += 1) {
        const [[x1, z1], [x, z], [x2, z2]] = [pointOf(i - curveReach), pointOf(i), pointOf(i + curveReach)];
        const { right } = this.centreLine.sample(this.start + i);
        const pull = ((x1 + x2) / 2 - x) * right[0] + ((z1 + z2) / 2 - z) * right[2];
        line[i] = clamp(line[i] + pull * 0.5, this.minAcross[i], this.maxAcross[i]);
      }

    line.splice(0, count, ...this.centreLine.smoothed(line, 4));
    this.racingLine = line;
    this.curves = line.map((_, i) => curvature(pointOf(i - curveReach), pointOf(i), pointOf(i + curveReach)));
  }
}

// Returns the curvature of a path through three points, in 1/m.
function curvature([x1, z1], [x, z], [x2, z2]) {
  const turn = Math.atan2((x - x1) * (z2 - z) - (z - z1) * (x2 - x), (x - x1) * (x2 - x) + (z - z1) * (z2 - z));
  return (Math.abs(turn) * 2) / (Math.hypot(x - x1, z - z1) + Math.hypot(x2 - x, z2 - z));
}
