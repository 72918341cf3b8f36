// The centre line of a road. It is closed: a lap ends where it began.
//
// The source of a track defines the line by its corners. Each has a name, a position and the radius of its bend. Straights connect
// the bends. The line is then divided into samples, about 3 metres apart. All other generators use these samples.
//
// A place along the line is written as the name of a corner and the distance from the middle of its bend: "B" is the middle, "B-40" is
// 40 metres before it, and "B+40" is 40 metres after it.
//
// The fields of a sample:
//   index    its number; sample 0 is at the beginning of the first bend
//   s        metres along the line from sample 0
//   at       position [x, y, z] in metres
//   forward  direction of the line, a unit vector
//   right    direction to the right, a level unit vector
//   curve    1 / radius of the bend: positive in bends to the right, 0 on straights
//   half     half the width of the road, in metres
//   bank     slope across the road: metres that it falls per metre to the right
import { add, clamp, dot, mixNumber, normalize, scale, sub } from '../../lib/vector.mjs';

const sampleDistance = 3; // metres; the exact distance depends on the length of the line
const maxBank = 0.07;
const endOfBank = 2; // metres from the road's edge; the ground is level further away

// Heights, widths and banks are smoothed: each value is averaged with so many samples on both sides.
const heightSmoothing = 15; // "crests" in the source replaces it
const widthSmoothing = 8;
const bankSmoothing = 6;

export class CentreLine {
  #middleOfBend; // metres along the line, by the names of the corners

  constructor(source) {
    const pieces = piecesOf(bendsOf(Object.entries(source.points)));
    this.length = pieces.at(-1).end;
    this.count = Math.round(this.length / sampleDistance / 2) * 2; // even, so that kerb colours alternate all the way round
    this.step = this.length / this.count; // metres from sample to sample
    const bends = pieces.filter(({ corner }) => corner);
    this.#middleOfBend = Object.fromEntries(bends.map(({ corner, from, length }) => [corner, from + length / 2]));

    const points = Array.from({ length: this.count }, (_, i) => pointAlong(pieces, i * this.step));
    const heights = this.smoothed(this.#interpolated(source.heights), source.crests ?? heightSmoothing);
    const [anyCorner] = Object.keys(source.points);
    const widthsAtPlaces = source.widths ?? [[anyCorner, source.width]]; // a single width is valid everywhere
    const widths = this.smoothed(this.#interpolated(widthsAtPlaces), widthSmoothing);
    const banks = this.smoothed(points.map(({ curve }) => clamp(curve * source.banking, -maxBank, maxBank)), bankSmoothing);
    this.samples = points.map(({ x, z, curve }, i) => ({
      index: i,
      s: i * this.step,
      at: [x, heights[i], z],
      curve,
      half: widths[i] / 2,
      bank: banks[i],
    }));
    this.#setDirections();
  }

  #setDirections() {
    for (const sample of this.samples) {
      sample.forward = normalize(sub(this.sample(sample.index + 1).at, this.sample(sample.index - 1).at));
      const [x, , z] = sample.forward;
      sample.right = normalize([z, 0, -x]);
    }
  }

  // ---- Samples and places along the line ----

  // Returns a sample. After the last index, the first sample follows again. Negative indices count back from the last sample.
  sample(index) { return this.samples[this.#wrapped(index)]; }

  // Returns the index of the sample at a place.
  index(place) { return this.#wrapped(Math.round(this.distance(place) / this.step)); }

  #wrapped(index) { return ((index % this.count) + this.count) % this.count; }

  // Returns how many metres along the line a place is. A number is returned as it is.
  distance(place) {
    if (typeof place === 'number') return place;
    const [, corner, offset] = /^([A-Za-z]+)([+-]\d+)?$/.exec(place) ?? [];
    if (!(corner in this.#middleOfBend)) throw new Error(`there is no corner for "${place}"`);
    return (this.#middleOfBend[corner] + Number(offset ?? 0) + this.length) % this.length;
  }

  // Returns the distance along the line from one sample to another in metres, by the shorter way around the lap. It is negative if the
  // second sample is behind the first one.
  signedDistance(fromIndex, toIndex) {
    const halfLap = this.count / 2; // in samples
    return (this.#wrapped(toIndex - fromIndex + halfLap) - halfLap) * this.step;
  }

  // Returns true if a sample is on the stretch between two places. If both are the same, the stretch is the whole lap.
  isWithin(index, from, to) {
    const start = this.index(from);
    const samplesFromStartTo = (otherIndex) => (otherIndex - start + this.count) % this.count;
    const stretchLength = samplesFromStartTo(this.index(to));
    const isWholeLap = stretchLength === 0;
    return isWholeLap || samplesFromStartTo(index) < stretchLength;
  }

  // ---- Values along the line ----

  // Returns one value per sample, interpolated between the given ones: [[place, value], ...].
  #interpolated(valuesAtPlaces) {
    const keys = valuesAtPlaces.map(([place, value]) => ({ s: this.distance(place), value }));
    keys.sort((a, b) => a.s - b.s);
    return Array.from({ length: this.count }, (_, i) => this.#valueBetween(keys, i * this.step));
  }

  #valueBetween(keys, s) {
    const metresAhead = (from, to) => (to - from + this.length) % this.length;
    const isAfterLastKey = s >= keys.at(-1).s;
    const nextIndex = isAfterLastKey ? 0 : keys.findIndex((key) => key.s > s);
    const next = keys[nextIndex];
    const previous = keys.at(nextIndex - 1); // the last key if `next` is the first one
    const gap = metresAhead(previous.s, next.s) || this.length; // the whole lap if there is only one key
    return mixNumber(previous.value, next.value, metresAhead(previous.s, s) / gap);
  }

  // Returns one smoothed value per sample. `reach` is the number of samples on both sides that each value is averaged with.
  smoothed(values, reach) {
    return averaged(averaged(values, reach), reach); // averaging only once would leave kinks
  }

  // ---- Positions ----

  // Returns the point that is `across` metres to the right of a sample, and `up` metres above the road.
  beside(sample, across, up = 0) {
    const maxAcross = sample.half + endOfBank;
    const drop = clamp(across, -maxAcross, maxAcross) * sample.bank;
    return add(add(sample.at, scale(sample.right, across)), [0, up - drop, 0]);
  }

  // Finds the sample that is closest to a point, as seen from above. Returns it with its distance from the point, and with `across`:
  // how many metres the point is to the right of the line.
  nearest([x, , z]) {
    let nearestSample = this.samples[0];
    let leastSquare = Infinity;
    for (const sample of this.samples) {
      const square = (sample.at[0] - x) ** 2 + (sample.at[2] - z) ** 2;
      if (square < leastSquare) {
        leastSquare = square;
        nearestSample = sample;
      }
    }
    const fromSample = sub([x, 0, z], [nearestSample.at[0], 0, nearestSample.at[2]]);
    return { sample: nearestSample, distance: Math.sqrt(leastSquare), across: dot(fromSample, nearestSample.right) };
  }
}

// Returns the values, each averaged with `reach` neighbours on both sides. The last value is next to the first one.
function averaged(values, reach) {
  return values.map((_, i) => {
    let sum = 0;
    for (let offset = -reach; offset <= reach; offset += 1) sum += values[(i + offset + values.length) % values.length];
    return sum / (2 * reach + 1);
  });
}

// ---- The shape of the line: bends and straights by turns ----

// Returns the bend at each corner. `corners` are the points of the source: [name, [x, z, radius]].
// `start` and `end` are the points [x, z] where the straights before and after the bend touch it.
function bendsOf(corners) {
  return corners.map(([name, [x, z, radius]], i) => {
    const [, [previousX, previousZ]] = corners.at(i - 1);
    const [, [nextX, nextZ]] = corners[(i + 1) % corners.length];
    const headingBefore = normalize([x - previousX, 0, z - previousZ]);
    const headingAfter = normalize([nextX - x, 0, nextZ - z]);
    const sineOfTurn = headingAfter[0] * headingBefore[2] - headingAfter[2] * headingBefore[0];
    const turn = Math.atan2(sineOfTurn, dot(headingBefore, headingAfter)); // radians, positive to the right
    const cornerToBend = Math.abs(Math.tan(turn / 2) * radius); // metres from the corner to the start and to the end of the bend
    return {
      name, radius, turn, headingBefore, headingAfter,
      start: [x - headingBefore[0] * cornerToBend, z - headingBefore[2] * cornerToBend],
      end: [x + headingAfter[0] * cornerToBend, z + headingAfter[2] * cornerToBend],
    };
  });
}

// Returns the bends and the straights between them, in their order. The fields of a piece:
//   corner     name of the corner if the piece is a bend
//   from, end  metres along the line
//   start      [x, z]
//   heading    direction at the start
//   curve      see the fields of a sample
function piecesOf(bends) {
  const arcsAndStraights = bends.flatMap((bend, i) => {
    const nextBend = bends[(i + 1) % bends.length];
    return [arcOf(bend), straightBetween(bend, nextBend)];
  });
  const pieces = [];
  for (const piece of arcsAndStraights) {
    const from = pieces.at(-1)?.end ?? 0;
    pieces.push({ ...piece, from, end: from + piece.length });
  }
  return pieces;
}

function arcOf({ name, radius, turn, headingBefore, start }) {
  return { corner: name, length: Math.abs(turn) * radius, start, heading: headingBefore, curve: Math.sign(turn) / radius };
}

function straightBetween(bend, nextBend) {
  const { name, end, headingAfter } = bend;
  const [endX, endZ] = end;
  const [nextX, nextZ] = nextBend.start;
  const length = (nextX - endX) * headingAfter[0] + (nextZ - endZ) * headingAfter[2]; // negative if the next bend starts too early
  if (length < 0) throw new Error(`the bends at ${name} and after it overlap by ${-length.toFixed(1)} m`);
  return { length, start: end, heading: headingAfter, curve: 0 };
}

// Returns the point that is `s` metres along the line, and the curve there.
function pointAlong(pieces, s) {
  const { from, start, heading, curve } = pieces.find(({ end }) => s < end) ?? pieces.at(-1);
  const distance = s - from;

  // The position relative to the start of the piece: metres in the direction of `heading`, and to its right
  const isStraight = curve === 0;
  const turn = distance * curve; // radians
  const ahead = isStraight ? distance : Math.sin(turn) / curve;
  const right = isStraight ? 0 : (1 - Math.cos(turn)) / curve;

  const [startX, startZ] = start;
  const [headingX, , headingZ] = heading;
  return {
    x: startX + headingX * ahead + headingZ * right,
    z: startZ + headingZ * ahead - headingX * right,
    curve,
  };
}
