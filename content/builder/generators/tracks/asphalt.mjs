// Draws the surface of roads and verges: a grey picture that the colours of the road are multiplied by.
//
// The left half of the picture is the road from edge to edge, the right half is a verge. The picture repeats along the road.
// Its pixels are longer than they are wide. This keeps the road sharp at a flat angle and makes it rush by in streaks.
//
// To change the road, start with the steps in drawRoad. Lengths in this file are pixels, unless a comment says metres.
import { createRequire } from 'node:module';
import { clamp, mixNumber, Random, smoothstep } from '../../lib/vector.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

const size = 1024;           // width and height of the picture
const halfSize = size / 2;   // width of the road, and of the verge
const roadMiddle = halfSize / 2;
const metreAcross = halfSize / 14; // the picture shows a road that is 14 metres wide

// ---- Texture coordinates [u, v] for meshes that show the picture ----

export const pictureLength = 72; // metres of road that the picture covers
const vergeWidth = 16;           // metres of verge that the picture covers

// Both halves have a small margin, so that the colours of one half don't appear on the other.
const halfWithoutMargins = 0.484;
const roadLeft = 0.008;
const vergeLeft = 0.508;

// Returns the coordinates for a point on the road. `across` is 0 at the left edge and 1 at the right one. `s` is in metres along the road.
export const uvOnRoad = (across, s) => [roadLeft + across * halfWithoutMargins, s / pictureLength];

// Returns the coordinates for a point on a verge. `out` is in metres from the edge of the road.
export const uvOnVerge = (out, s) => [vergeLeft + clamp(out / vergeWidth, 0, 1) * halfWithoutMargins, s / pictureLength];

// ---- Drawing ----

export function drawAsphalt() {
  const random = new Random('asphalt');
  const picture = new GreyPicture();
  drawRoad(random, picture);
  drawVerge(random, picture);
  return picture.toPng();
}

class GreyPicture {
  #values = new Float32Array(size * size); // 0 is black, 1 is white

  set(x, y, value) { this.#values[x + y * size] = value; }

  // Multiplies the brightness of a pixel of the road. Pixels beside the road are ignored. Rows below the picture
  // continue at its top.
  shadeRoad(x, y, factor) {
    if (x < 0 || x >= halfSize) return;
    this.#values[x + (y % size) * size] *= factor;
  }

  toPng() {
    const png = new PNG({ width: size, height: size });
    this.#values.forEach((value, i) => {
      const grey = Math.round(clamp(value, 0, 1) * 255);
      png.data.set([grey, grey, grey, 255], i * 4);
    });
    return PNG.sync.write(png, { colorType: 0 });
  }
}

// A soft random pattern for one half of the picture. It repeats along the road.
class Noise {
  #values; // a grid of random numbers, row by row

  // `columns` and `rows` are the number of cells of the grid: the more, the finer the pattern.
  constructor(random, { columns, rows }) {
    this.columns = columns;
    this.rows = rows;
    this.#values = Array.from({ length: (columns + 1) * rows }, () => random.between(-1, 1));
  }

  #valueAt(column, row) { return this.#values[column + (row % this.rows) * (this.columns + 1)]; }

  // Returns the value at a pixel, from -1 to 1: a mixture of the four random numbers around it.
  at(x, y) {
    const exactColumn = (x / halfSize) * this.columns;
    const exactRow = (y / size) * this.rows;
    const column = Math.min(Math.floor(exactColumn), this.columns - 1);
    const row = Math.floor(exactRow);
    const partOfColumn = smoothstep(0, 1, exactColumn - column);
    const partOfRow = smoothstep(0, 1, exactRow - row);
    const upper = mixNumber(this.#valueAt(column, row), this.#valueAt(column + 1, row), partOfColumn);
    const lower = mixNumber(this.#valueAt(column, row + 1), this.#valueAt(column + 1, row + 1), partOfColumn);
    return mixNumber(upper, lower, partOfRow);
  }
}

// ---- Road ----

// Tyres polish the road in some places, and oil drips on it between them. Metres from the middle of the road
const tyreTracks = [-4.5, -2.6, 2.6, 4.5];
const oilTracks = [-3.55, 3.55];

// Newer patches in the road. `left` and `width` are metres; `tone` is their brightness compared with the road.
const patches = [
  { left: 1.1, width: 2.6, top: 90, length: 120, tone: 0.8 },
  { left: 8.2, width: 3.6, top: 300, length: 70, tone: 1.08 },
  { left: 4.1, width: 1.6, top: 520, length: 210, tone: 0.86 },
  { left: 9.4, width: 2.2, top: 800, length: 90, tone: 0.78 },
  { left: 2, width: 3.1, top: 700, length: 46, tone: 1.07 },
];

const crackCount = 16;
const skidMarkCount = 12;

function drawRoad(random, picture) {
  drawWornSurface(random, picture);
  for (const patch of patches) drawPatch(picture, patch);
  drawJoints(picture);
  for (let i = 0; i < crackCount; i += 1) drawCrack(random, picture);
  for (let i = 0; i < skidMarkCount; i += 1) drawSkidMark(random, picture);
}

function drawWornSurface(random, picture) {
  const blotches = new Noise(random, { columns: 5, rows: 14 });
  const grain = new Noise(random, { columns: 40, rows: 160 });
  const streaks = new Noise(random, { columns: 90, rows: 9 });
  const wearOfColumns = Array.from({ length: halfSize }, (_, x) => wearAt(x));
  for (let y = 0; y < size; y += 1)
    for (let x = 0; x < halfSize; x += 1) {
      const blotch = blotches.at(x, y);
      const newAsphalt = 0.84 + blotch * 0.05 + grain.at(x, y) * 0.035 + streaks.at(x, y) * 0.035;
      const { polish, oil, dirt } = wearOfColumns[x];
      const wornAsphalt = newAsphalt - polish * (0.1 + 0.05 * blotch) - oil * 0.05 + dirt * 0.05;
      picture.set(x, y, wornAsphalt + random.between(-0.06, 0.06));
    }
}

// Returns how much a column of pixels is worn. Each value is from 0 to 1.
function wearAt(x) {
  const metresFrom = (track) => Math.abs(x - (roadMiddle + track * metreAcross)) / metreAcross;
  const metresFromTyres = Math.min(...tyreTracks.map(metresFrom));
  const metresFromOil = Math.min(...oilTracks.map(metresFrom));
  const fromMiddle = Math.abs(x - roadMiddle);
  return {
    polish: 1 - smoothstep(0.1, 0.75, metresFromTyres),
    oil: 1 - smoothstep(0, 0.6, metresFromOil),
    dirt: smoothstep(roadMiddle - metreAcross * 0.9, roadMiddle, fromMiddle), // along both edges
  };
}

// Draws a patch with a dark seam of tar around it.
function drawPatch(picture, { left, width, top, length, tone }) {
  const leftEdge = left * metreAcross;
  const rightEdge = (left + width) * metreAcross;
  const bottom = top + length;
  for (let y = top; y < bottom; y += 1)
    for (let x = Math.round(leftEdge); x < rightEdge; x += 1) {
      const fromSide = Math.min(x - leftEdge, rightEdge - x);
      const fromEnd = Math.min((y - top) * 2 + 1, (bottom - y) * 2); // doubled, because a pixel is more than twice as long as it is wide
      const isSeam = Math.min(fromSide, fromEnd) < 2.5;
      picture.shadeRoad(x, y, isSeam ? 0.66 : tone);
    }
}

// Draws evenly spaced joints from edge to edge.
function drawJoints(picture) {
  const jointCount = 6;
  const shades = [0.8, 0.62, 0.8]; // of the rows of pixels in a joint
  for (let joint = 0; joint < jointCount; joint += 1) {
    const top = Math.round((joint * size) / jointCount);
    for (let x = 0; x < halfSize; x += 1) shades.forEach((shade, row) => picture.shadeRoad(x, top + row, shade));
  }
}

// Draws a crack that has been filled with tar. It winds along the road.
function drawCrack(random, picture) {
  let x = random.between(0, halfSize);
  const top = random.integer(0, size);
  let slant = random.between(-1, 1); // pixels to the right per row
  const length = random.integer(40, 160);
  for (let row = 1; row <= length; row += 1) {
    slant = clamp(slant + random.between(-0.5, 0.5), -1.6, 1.6);
    x += slant;
    const left = Math.round(x);
    for (const crackX of [left, left + 1]) picture.shadeRoad(crackX, top + row, 0.7);
  }
}

// Draws the rubber that a braking tyre has left on the road.
function drawSkidMark(random, picture) {
  const start = roadMiddle + random.pick(tyreTracks) * metreAcross + random.between(-22, 22);
  const top = random.integer(0, size);
  const length = random.integer(110, 340);
  const slant = random.between(-0.06, 0.06); // pixels to the right per row
  for (let row = 0; row < length; row += 1) {
    const middle = start + row * slant;
    const fadingAtEnds = Math.sin((Math.PI * row) / length);
    for (let offset = -4; offset <= 4; offset += 1) {
      const fadingAtSides = 1 - Math.abs(offset) / 5;
      const rubber = 0.3 * fadingAtEnds * fadingAtSides;
      picture.shadeRoad(Math.round(middle + offset), top + row, 1 - rubber);
    }
  }
}

// ---- Verge ----

function drawVerge(random, picture) {
  const blotches = new Noise(random, { columns: 6, rows: 18 });
  const grain = new Noise(random, { columns: 60, rows: 200 });
  const streaks = new Noise(random, { columns: 110, rows: 40 });
  for (let y = 0; y < size; y += 1)
    for (let x = 0; x < halfSize; x += 1) {
      const softPattern = 0.88 + blotches.at(x, y) * 0.05 + grain.at(x, y) * 0.07 + streaks.at(x, y) * 0.05;
      const ground = softPattern + random.between(-0.06, 0.06);
      const pebble = random.chance(0.012) ? 0.2 : 0;
      picture.set(halfSize + x, y, ground - pebble);
    }
}
