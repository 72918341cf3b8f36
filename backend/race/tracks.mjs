// The tracks as the server needs them: their length, the width of the road, and the racing line.
import { randomInt } from 'node:crypto';
import { CentreLine } from '../../content/builder/generators/tracks/centreLine.mjs';
import { finishToStart } from '../../content/builder/generators/tracks/grid.mjs';
import { RaceLayout } from '../../content/builder/generators/tracks/raceLayout.mjs';
import { freeLane } from '../../content/builder/generators/tracks/roadworks.mjs';
import { clamp, mix, mixNumber } from '../../content/builder/lib/vector.mjs';
import { places, trackOf } from '../places.mjs';

const known = new Map(); // source data -> Track
let next = randomInt(places.length); // random, because otherwise the same tracks would come first after each start of the server

const numberOf = (track) => Number(track.split('_')[0]);

// Returns { map, track, title, line } for an event. If several tracks are possible, they are used in turn.
export function pickTrack({ map, track }) {
  const fits = places.filter((place) => (!map || place.map === map) && (!track || numberOf(place.track) === numberOf(track)));
  const place = fits.length ? fits[next++ % fits.length] : { map: map || 'CITY_NOON', track: track || '0_1', title: (map || 'CITY').replace('_', ' ') };
  const found = { ...place, track: track || place.track };
  if (!/^[A-Z]+_[A-Z]+$/.test(found.map) || !/^\d_[1-9]$/.test(found.track)) throw Object.assign(new Error(`there is no track ${found.track} of ${found.map}`), { status: 400 });
  return { ...found, line: lineOf(found) };
}

function lineOf({ map, track }) {
  const source = trackOf(map, track);
  if (!source) throw Object.assign(new Error(`there is no track ${track} of ${map}`), { status: 400 });
  if (!known.has(source)) known.set(source, new Track(source));
  return known.get(source);
}

const edge = 2.2; // metres between the middle of a car and the side of the road

// A track. A position along it is the distance in metres driven since the start. It keeps growing from lap to lap.
class Track {
  constructor(source) {
    const line = new CentreLine(source);
    const layout = new RaceLayout(source, line);
    this.line = line;
    this.start = layout.start;
    this.length = line.length;
    this.trackPoints = layout.trackPoints().length;
    this.pickups = layout.placed;
    this.checkPoints = layout.checkPoints().children.length;
    this.bounds = [0, 1, 2].map((axis) => {
      const all = line.samples.map(({ at }) => at[axis]);
      return [Math.min(...all) - 400, Math.max(...all) + 400];
    });
    this.#findRoom(source);
    this.#findBestLine();
  }

  raceLength(laps) {
    return this.length * laps - finishToStart;
  }
  lapAt(distance) {
    return Math.floor((distance + finishToStart) / this.length) + 1;
  }

  // ---- the next track point and checkpoint, numbered as in the client ----

  trackPointAt(distance) {
    return this.#headsFor(distance, 0, this.trackPoints);
  }
  checkPointAt(distance) {
    return this.#headsFor(distance, 40, this.checkPoints);
  }
  #headsFor(distance, first, count) {
    const along = ((distance % this.length) + this.length) % this.length;
    if (along < first) return 0;
    const spacing = (this.length - finishToStart - first) / (count - 1);
    return (Math.floor((along - first) / spacing) + 1) % count;
  }

  // ---- the road ----

  // Returns how far a car at this position has driven. The same position is passed in every lap, and some roads meet. So
  // this returns the possible distance that is closest to `expected`.
  distanceAt([x, y, z], expected) {
    const from = this.start * this.line.step + expected;
    let ahead = 0;
    let least = Infinity;
    for (const { s, at } of this.line.samples) {
      const way = s - from - this.length * Math.round((s - from) / this.length);
      const apart = (at[0] - x) ** 2 + (at[1] - y) ** 2 + (at[2] - z) ** 2 + (way / 4) ** 2;
      if (apart < least) [least, ahead] = [apart, way];
    }
    return expected + ahead;
  }

  // Returns a point on the road, `across` metres to the right of its middle.
  pointAt(distance, across) {
    const at = this.start + distance / this.line.step;
    const before = Math.floor(at);
    const side = (index) => this.line.beside(this.line.sample(index), across);
    return mix(side(before), side(before + 1), at - before);
  }
  // Returns how many metres a position is to the right of the road's middle.
  acrossAt([x, , z], distance) {
    const { at, right } = this.line.sample(Math.round(this.start + distance / this.line.step));
    return (x - at[0]) * right[0] + (z - at[2]) * right[2];
  }
  // Returns the position and rotation of a car that faces along the road.
  placeAt(distance, acrossAt, height) {
    const [back, position, front] = [-1.3, 0, 1.3].map((ahead) => this.pointAt(distance + ahead, acrossAt(distance + ahead)));
    const way = front.map((value, i) => value - back[i]);
    const degrees = (radians) => ((radians * 180) / Math.PI + 360) % 360;
    return {
      position: [position[0], (back[1] + front[1]) / 2 + height, position[2]],
      rotation: [degrees(-Math.atan2(way[1], Math.hypot(way[0], way[2]))), degrees(Math.atan2(way[0], way[2])), 0],
    };
  }
  // Returns a position just behind the line where this lap begins.
  startOfLap(lap) {
    const distance = this.raceLength(lap - 1) + 15;
    return { ...this.placeAt(distance, () => 0, 0.1), speed: 0, trackPoint: this.trackPointAt(distance) };
  }
  // Returns a value from a list that has one entry for each sample of the track, beginning at the start. Values between
  // two samples are interpolated.
  valueAt(list, distance) {
    const at = distance / this.line.step;
    const before = Math.floor(at);
    const entry = (index) => list[((index % list.length) + list.length) % list.length];
    return mixNumber(entry(before), entry(before + 1), at - before);
  }

  // Finds how far cars can drive to each side without hitting ramps or roadworks. `lows` and `highs` are the limits,
  // which change gradually.
  #findRoom(source) {
    const { line } = this;
    const room = Array.from({ length: line.count }, (_, i) => {
      const sample = line.sample(this.start + i);
      let [low, high] = [edge - sample.half, sample.half - edge];
      for (const { at, across, width = 4.2 } of source.ramps ?? []) {
        const past = ((sample.index - line.index(at) + line.count * 1.5) % line.count) - line.count / 2;
        if (Math.abs(past * line.step) > 50) continue;
        const beside = width / 2 + 1.5;
        if (across > 0) high = Math.min(high, across - beside);
        else low = Math.max(low, across + beside);
      }
      if (freeLane(line, source, sample)) low = Math.max(low, 0);
      return [Math.min(low, high), Math.max(low, high)];
    });
    [this.lows, this.highs] = [0, 1].map((side) => line.smoothed(room.map((sides) => sides[side]), 6));
  }

  // Finds the racing line. It is pulled tight like a string, so that it cuts the bends. `best` is its position across the
  // road, and `curves` its curvature.
  #findBestLine() {
    const { line } = this;
    const count = line.count;
    const reach = 5; // samples
    const best = this.lows.map((low, i) => clamp(0, low, this.highs[i]));
    const point = (i) => {
      const { at, right } = line.sample(this.start + i);
      const across = best[(i + count) % count];
      return [at[0] + right[0] * across, at[2] + right[2] * across];
    };
    for (let round = 0; round < 150; round += 1)
      for (let i = 0; i < count; i += 1) {
        const [[ax, az], [bx, bz], [x, z]] = [point(i - reach), point(i + reach), point(i)];
        const { right } = line.sample(this.start + i);
        const pull = ((ax + bx) / 2 - x) * right[0] + ((az + bz) / 2 - z) * right[2];
        best[i] = clamp(best[i] + pull * 0.5, this.lows[i], this.highs[i]);
      }
    best.splice(0, count, ...line.smoothed(best, 4));
    this.best = best;
    this.curves = best.map((_, i) => {
      const [[ax, az], [x, z], [bx, bz]] = [point(i - reach), point(i), point(i + reach)];
      const turn = Math.atan2((x - ax) * (bz - z) - (z - az) * (bx - x), (x - ax) * (bx - x) + (z - az) * (bz - z));
      return (Math.abs(turn) * 2) / (Math.hypot(x - ax, z - az) + Math.hypot(bx - x, bz - z));
    });
  }
}
