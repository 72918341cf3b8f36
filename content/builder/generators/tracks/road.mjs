// Makes the road and what runs along both sides of it: kerbs, verges and barriers.
//
// The road is made of short pieces, one after the other along the centre line. On each side, a piece has these parts from the road
// outwards: kerb, verge, barrier, and a strip behind the barrier that covers the border to the land.
// Cars don't collide with what is drawn, but with simpler surfaces. Each has a tag: "Road", "Ground", "Sand", "Walls" or "TopWalls".
//
// Shapes are written as points [out, up]: metres away from the road, and metres above it.
import { add, colour, scale, shade } from '../../lib/vector.mjs';
import { pictureLength, uvOnRoad, uvOnVerge } from './asphalt.mjs';
import { gridIndex } from './grid.mjs';
import { addBox, around } from './shapes.mjs';
import { shortcutWidths } from './shortcuts.mjs';
import { signOf } from './units.mjs';

// The picture of the asphalt darkens road and verges to this share of their brightness. Their colours are brighter to make up for it.
const roadPictureTone = 0.82;
const vergePictureTone = 0.88;

const asphalt = shade(colour('#4A4C68'), 1 / roadPictureTone);
const white = colour('#E6E0DC');
const yellow = colour('#FFC93C');
const red = colour('#E8382F');
const concrete = colour('#C9C3CC');
const black = colour('#1B1D2B');
const teal = colour('#1CC8B7');
const orange = colour('#FF6B2C');
const anyColour = white; // for surfaces that aren't drawn

// The kinds of verges. The pieces of a verge take turns in its colours. `tag` decides how it feels to drive on it, and `rise` is its
// height above the road in metres.
const verges = {
  pavement: { colours: ['#A39896', '#9A8F8E'], tag: 'Ground', rise: 0.1 },
  promenade: { colours: ['#F0CFA4', '#E8C69B'], tag: 'Ground', rise: 0.1 },
  grass: { colours: ['#6FB653', '#67AC4E'], tag: 'Ground', rise: 0.04 },
  gravel: { colours: ['#CFA988', '#C69F7F'], tag: 'Ground', rise: -0.04 },
  sand: { colours: ['#DDB87C', '#D4AE72'], tag: 'Sand', rise: -0.04 },
  deck: { colours: ['#8F93B5', '#878BAD'], tag: 'Ground', rise: 0.1 },
};

// The kinds of barriers:
//   points   the outline [out, up], measured from the outer edge of the verge
//   colours  of the faces between two points; 'tealAndOrange' and 'redAndWhite' are two colours that alternate along the road
//   post     a post at the start of each piece, if the barrier has any: its distance from the verge, its height and its colour
//   hasBase  true if the barrier stands on a low wall
const wall = {
  points: [[0, -0.1], [0.06, 0.62], [0.06, 1], [0.34, 1], [0.4, -0.1]],
  colours: [concrete, 'tealAndOrange', white, concrete],
};
const barriers = {
  wall,
  parapet: { ...wall }, // looks like a wall, but counts as another kind: both get an end where they meet
  tires: {
    points: [[0, -0.1], [0, 0.45], [0, 0.9], [0.62, 1.15], [0.95, 1.15], [1, -0.1]],
    colours: ['redAndWhite', 'redAndWhite', concrete, concrete, concrete],
  },
  rail: {
    points: [[0.02, 0.48], [0.1, 0.65], [0.02, 0.82], [0.14, 0.82], [0.14, 0.48]],
    colours: [colour('#B9BED4'), colour('#E4E8F4'), white, colour('#8B90AC')],
    post: { out: 0.12, height: 0.8, postColour: colour('#7F86A6') },
  },
  railing: {
    points: [[0.03, 0.93], [0.03, 1.05], [0.13, 1.05], [0.13, 0.93]],
    colours: [teal, colour('#35DCCB'), colour('#149488')],
    post: { out: 0.07, height: 1, postColour: colour('#149488') },
    hasBase: true,
  },
};
const widthOfBarrier = ({ points }) => points.at(-1)[0];

// Friction of the barriers, and of everything else that stands fast beside the road. It is so high that sliding along a barrier costs
// more time than braking for the bend.
export const wallFriction = 0.9;

// All lengths are metres.
const stripBehindBarrier = 1.6; // its width
const wallTop = 4;              // the walls that cars collide with are higher than the barriers
const topWallTop = 30;          // above them, another wall keeps flying cars on the track
const bridgeThickness = 1.1;
const landDepth = 3;            // how far the strip behind a barrier reaches into the land
const maxKerbRadius = 130;      // wider bends have no striped kerbs
const edgeOfRoadSurface = { out: 0.9, up: 0.04 }; // cars collide with a surface that is a little wider and higher than the road

// The shapes of kerbs: their width and height, and how far from the edge of the road the verge begins behind them
const stripedKerb = { width: 0.85, height: 0.06, vergeStart: 0.95 };
const plainKerb = { width: 0.3, height: 0.02, vergeStart: 0.35 };

const sideNames = ['left', 'right'];

// ---- What is beside the road ----

// Returns how high a verge is above the road, in metres. `rule` is one of "sides" in the source of a track.
export const vergeHeight = (rule) => verges[rule.verge].rise;

// Returns the function sideAt(index, side), which says what is beside a sample of the centre line:
//   rule     the last one of "sides" in the source that covers the sample; its fields include "verge" and "barrier"
//   width    metres from the road's edge to the barrier
//   barrier  one of `barriers`
//   reach    metres from the middle of the road to the end of the strip behind the barrier
export function makeSideAt(line, source) {
  const sides = { left: describeSide(line, source, 'left'), right: describeSide(line, source, 'right') };
  return (index, sideName) => {
    const sample = line.sample(index);
    return sides[sideName][sample.index];
  };
}

// Returns what is beside each sample on one side of the road. For the fields, see makeSideAt().
function describeSide(line, source, sideName) {
  const rules = rulesOfSide(line, source, sideName);
  const minWidths = shortcutWidths(line, source)[sideName];
  const sharpWidths = rules.map((rule, i) => Math.max(rule.width, minWidths[i]));
  const widths = line.smoothed(sharpWidths, 3);
  return line.samples.map((sample, i) => {
    const rule = rules[i];
    const width = widths[i];
    const barrier = barriers[rule.barrier];
    const reach = sample.half + width + widthOfBarrier(barrier) + stripBehindBarrier;
    return { rule, width, barrier, reach };
  });
}

// Returns the rule for each sample. Later rules of the source replace earlier ones.
function rulesOfSide(line, source, sideName) {
  const rules = source.sides.filter(({ side }) => side === sideName || side === 'both');
  return line.samples.map(({ index }) => rules.findLast(({ from, to }) => line.isWithin(index, from, to)));
}

// ---- The road ----

// Adds the whole road to the meshes of the track.
export function addRoad(line, source, sideAt, meshes) {
  new Road(line, source, sideAt, meshes).addAll();
}

// Returns the colour of the asphalt at a sample. The pieces of the road look slightly different.
function asphaltColourAt(index) {
  const brightnessChange = 0.035 * Math.sin(index * 2.4) * Math.cos(index * 0.7);
  return shade(asphalt, 1 + brightnessChange);
}

// Returns the edges of the road and of the painted lines along it, from left to right. The results are metres to the right of the middle.
// `halfRoad` is half the width of the road.
function bordersOfLines(halfRoad) {
  const edgeToLine = 0.35;
  const edgeToEndOfLine = 0.55;
  const leftLine = [-halfRoad + edgeToLine, -halfRoad + edgeToEndOfLine];
  const middleLine = [-0.11, 0.11];
  const rightLine = [halfRoad - edgeToEndOfLine, halfRoad - edgeToLine];
  return [-halfRoad, ...leftLine, ...middleLine, ...rightLine, halfRoad];
}

class Road {
  constructor(line, source, sideAt, meshes) {
    this.line = line;
    this.source = source;
    this.sideAt = sideAt;
    this.meshes = meshes;
  }

  addAll() {
    let index = 0;
    while (index < this.line.count) {
      const piece = this.#pieceFrom(index);
      this.#addLanes(piece);
      this.#addRoadSurface(piece);
      for (const sideName of sideNames) this.#addSide(piece, this.#sideOf(piece, sideName));
      if (piece.isOnBridge) this.#addUndersideOfBridge(piece);
      index += piece.sampleCount;
    }

    this.#paintFinishLine(this.line.index(this.source.start));
    this.#paintStartingGrid(gridIndex(this.line, this.source));
    for (const place of this.source.crossings ?? []) this.#paintCrossing(this.line.index(place));
  }

  // Returns the piece that starts at a sample. `ends` are the samples at its start and at its end.
  #pieceFrom(index) {
    const { line } = this;
    const sampleCount = this.#sampleCountOfPiece(index);
    return {
      index,
      sampleCount,
      ends: [line.sample(index), line.sample(index + sampleCount)],
      chunk: this.meshes.chunkMeshAt(index),
      asphaltColour: asphaltColourAt(index),
      hasStripedKerb: this.#hasStripedKerb(index),
      isOnBridge: this.source.raised.some(([from, to]) => line.isWithin(index, from, to)),
    };
  }

  // Returns 1 or 2, the length of a piece in samples. Pieces with striped kerbs or tires are short, because their colours change at each
  // sample.
  #sampleCountOfPiece(index) {
    const isPlain = (i) => !this.#hasStripedKerb(i) && sideNames.every((side) => this.sideAt(i, side).rule.barrier !== 'tires');
    const isInOneChunk = this.meshes.chunkMeshAt(index) === this.meshes.chunkMeshAt(index + 1);
    const canBeLong = index % 2 === 0 && isPlain(index) && isPlain(index + 1) && isInOneChunk;
    return canBeLong ? 2 : 1;
  }

  // Striped kerbs begin a little before a bend and end a little after it.
  #hasStripedKerb(index) {
    const reach = 4; // samples
    for (let offset = -reach; offset <= reach; offset += 1) {
      const { curve } = this.line.sample(index + offset);
      if (Math.abs(curve) > 1 / maxKerbRadius) return true;
    }
    return false;
  }

  // Returns what is on one side of a piece. `ends` are the results of `sideAt` at its start and at its end.
  #sideOf(piece, name) {
    const ends = piece.ends.map((sample) => this.sideAt(sample.index, name));
    const verge = verges[ends[0].rule.verge];
    const pieceNumber = piece.index / piece.sampleCount;
    const vergeColour = colour(verge.colours[pieceNumber % verge.colours.length]);
    return { name, sign: signOf(name), ends, verge, vergeColour, barrier: ends[0].barrier };
  }

  // ---- Strips ----

  // Adds a strip of faces along a piece.
  //   rows       its points [across, up] from left to right, at the start and at the end of the piece
  //   colours    of the faces between the points
  //   uvAt(across, half, s)  only for strips with the picture of the asphalt: returns the texture coordinates of a point. `half` is half the
  //              width of the road there, and `s` is in metres along the road.
  #addStrip(mesh, piece, { rows, colours, uvAt }) {
    const [startRow, endRow] = rows;
    const [start, end] = piece.ends;
    const points = [
      startRow.map(([across, up]) => this.line.beside(start, across, up)),
      endRow.map(([across, up]) => this.line.beside(end, across, up)),
    ];
    const hasPicture = uvAt !== undefined;
    if (hasPicture) mesh.addSheet(points, (_, column) => ['road', colours[column]], this.#textureCoordinates(piece, rows, uvAt));
    else mesh.addSheet(points, (_, column) => ['ground', colours[column]]);
  }

  // Returns a grid of texture coordinates for the points of a strip.
  #textureCoordinates(piece, rows, uvAt) {
    const start = this.#metresInPicture(piece.index);
    const end = this.#metresInPicture(piece.index + piece.sampleCount);
    const [firstRow, lastRow] = rows;
    const [firstSample, lastSample] = piece.ends;
    return [
      firstRow.map(([across]) => uvAt(across, firstSample.half, start)),
      lastRow.map(([across]) => uvAt(across, lastSample.half, end)),
    ];
  }

  // Returns the metres along the road, stretched a little so that a lap is a whole number of pictures long.
  #metresInPicture(index) {
    const pictureCount = Math.round(this.line.length / pictureLength);
    return (index / this.line.count) * pictureCount * pictureLength;
  }

  // Adds a strip on one side of a piece. `outline(width)` returns its points [out, up] from the road outwards. `width` is that of the
  // verge. For the other fields, see #addStrip.
  #addSideStrip(mesh, piece, side, { outline, colours, uvAt }) {
    const rowAt = (end) => {
      const { half } = piece.ends[end];
      const { width } = side.ends[end];
      return outline(width).map(([out, up]) => [side.sign * (half + out), up]);
    };
    const rows = [rowAt(0), rowAt(1)];

    // #addStrip() needs the points from left to right. On the left side of the road, an outline runs from right to left.
    const isLeftToRight = side.name === 'right';
    this.#addStrip(mesh, piece, {
      rows: isLeftToRight ? rows : rows.map((row) => [...row].reverse()),
      colours: isLeftToRight ? colours : [...colours].reverse(),
      uvAt,
    });
  }

  // ---- Parts of a piece ----

  // Adds the asphalt with a white line along both edges and a dashed yellow one in the middle.
  #addLanes(piece) {
    const { asphaltColour } = piece;
    const isDash = piece.index % 4 < 2;
    const middleColour = isDash ? yellow : asphaltColour;
    const rowAcrossRoad = ({ half }) => bordersOfLines(half).map((across) => [across, 0]);
    this.#addStrip(piece.chunk, piece, {
      rows: piece.ends.map(rowAcrossRoad),
      colours: [asphaltColour, white, asphaltColour, middleColour, asphaltColour, white, asphaltColour], // from the left to the right edge
      uvAt: (across, half, s) => {
        const shareOfWidth = (across + half) / (2 * half);
        return uvOnRoad(shareOfWidth, s);
      },
    });
  }

  // Adds the surface of the road that cars collide with.
  #addRoadSurface(piece) {
    const { out, up } = edgeOfRoadSurface;
    const rows = piece.ends.map(({ half }) => [[-half - out, up], [half + out, up]]);
    this.#addStrip(this.meshes.surfaceMesh('Road'), piece, { rows, colours: [piece.asphaltColour] });
  }

  #addSide(piece, side) {
    this.#addVerge(piece, side);
    this.#addVergeSurface(piece, side);
    this.#addBarrier(piece, side);
    this.#addStripBehindBarrier(piece, side);
    this.#addWalls(piece, side);
    if (side.barrier.post) this.#addPost(piece, side);
    if (side.barrier.hasBase) this.#addBase(piece, side);
  }

  // Adds the verge, with a kerb at the edge of the road. In bends, the kerb is wide and striped.
  #addVerge(piece, side) {
    const { rise } = side.verge;
    const kerb = piece.hasStripedKerb ? stripedKerb : plainKerb;
    const stripeColour = piece.index % 2 ? red : white;
    const kerbColour = piece.hasStripedKerb ? stripeColour : shade(concrete, 0.9);
    const vergeColour = shade(side.vergeColour, 1 / vergePictureTone);
    this.#addSideStrip(piece.chunk, piece, side, {
      outline: (width) => [[0, 0], [kerb.width, kerb.height], [kerb.vergeStart, rise], [width, rise]],
      colours: [kerbColour, kerbColour, vergeColour], // front of the kerb, its back, and the verge
      uvAt: (across, half, s) => {
        const metresFromRoad = Math.abs(across) - half;
        return uvOnVerge(metresFromRoad, s);
      },
    });
  }

  // Adds the surface of the verge that cars collide with. It has a smooth slope instead of the kerb.
  #addVergeSurface(piece, side) {
    const { rise, tag } = side.verge;
    const slopeStart = [edgeOfRoadSurface.out, edgeOfRoadSurface.up];
    const slopeEnd = [1.1, rise];
    this.#addSideStrip(this.meshes.surfaceMesh(tag), piece, side, {
      outline: (width) => [slopeStart, slopeEnd, [width + 0.2, rise]],
      colours: [anyColour, anyColour],
    });
  }

  #addBarrier(piece, side) {
    const { rise } = side.verge;
    const alternatingColours = {
      tealAndOrange: Math.floor(piece.index / 4) % 2 ? orange : teal,
      redAndWhite: piece.index % 2 ? white : red,
    };
    this.#addSideStrip(piece.chunk, piece, side, {
      outline: (width) => side.barrier.points.map(([out, up]) => [width + out, up + rise]),
      colours: side.barrier.colours.map((barrierColour) => alternatingColours[barrierColour] ?? barrierColour),
    });

    const nextBarrier = side.ends[1].barrier;
    if (nextBarrier === side.barrier) return;
    for (const barrier of [side.barrier, nextBarrier]) this.#closeBarrier(piece, side, barrier);
  }

  // Adds a face that closes the end of a barrier. Another kind of barrier begins at the end of this piece.
  #closeBarrier(piece, side, barrier) {
    const [, end] = piece.ends;
    const [, { width }] = side.ends;
    const innerEdge = end.half + width; // metres from the middle of the road
    const pointAt = ([out, up]) => this.line.beside(end, side.sign * (innerEdge + out), up + side.verge.rise);
    const outline = barrier.points.map(pointAt);
    piece.chunk.addTwoSidedFace('ground', concrete, ...outline);
  }

  // Adds the ground behind the barrier, and the edge where it goes down into the land. On a bridge, it is the edge of the bridge.
  #addStripBehindBarrier(piece, side) {
    const { rise } = side.verge;
    const barrierWidth = widthOfBarrier(side.barrier);
    const stripWidth = piece.isOnBridge ? 0 : stripBehindBarrier;
    const bottom = piece.isOnBridge ? -bridgeThickness : -landDepth;
    const outline = (width) => {
      const outerEdge = width + barrierWidth + stripWidth;
      return [[width, rise], [outerEdge, rise], [outerEdge, bottom]];
    };
    this.#addSideStrip(piece.chunk, piece, side, { outline, colours: [side.vergeColour, shade(concrete, 0.8)] });
  }

  // Adds the walls that cars collide with. They are smooth, so that no car gets stuck on an edge.
  #addWalls(piece, side) {
    const walls = [{ tag: 'Walls', bottom: -0.3, top: wallTop }, { tag: 'TopWalls', bottom: wallTop, top: topWallTop }];
    for (const { tag, bottom, top } of walls)
      this.#addSideStrip(this.meshes.surfaceMesh(tag), piece, side, {
        outline: (width) => [[width + 0.02, bottom], [width + 0.02, top]],
        colours: [anyColour],
      });
  }

  // Adds the post of a barrier at the start of the piece.
  #addPost(piece, side) {
    const { out, height, postColour } = side.barrier.post;
    const [start] = piece.ends;
    const [{ width }] = side.ends;
    const across = side.sign * (start.half + width + out);
    const [x, y, z] = this.line.beside(start, across, side.verge.rise);
    const post = { x: around(x, 0.05), y: [y - 0.1, y + height], z: around(z, 0.05) };
    addBox(piece.chunk, 'ground', postColour, post, { bottom: false, top: false });
  }

  // Adds the low wall that a railing stands on.
  #addBase(piece, side) {
    const { rise } = side.verge;
    const top = rise + 0.25;
    const outline = (width) => {
      const innerEdge = width - 0.05;
      const outerEdge = width + 0.3;
      return [[innerEdge, rise], [innerEdge, top], [outerEdge, top], [outerEdge, rise - 0.1]];
    };
    this.#addSideStrip(piece.chunk, piece, side, { outline, colours: [white, white, white] });
  }

  #addUndersideOfBridge(piece) {
    const edgeAt = (sample, sideName) => {
      const { width, barrier } = this.sideAt(sample.index, sideName);
      const fromMiddle = sample.half + width + widthOfBarrier(barrier);
      return this.line.beside(sample, signOf(sideName) * fromMiddle, -bridgeThickness);
    };
    const [start, end] = piece.ends;
    const corners = [edgeAt(start, 'right'), edgeAt(end, 'right'), edgeAt(end, 'left'), edgeAt(start, 'left')];
    piece.chunk.addFace('ground', shade(concrete, 0.6), ...corners);
  }

  // ---- Paint on the road ----

  // Paints a rectangle. `ahead` and `length` are metres along the road, from a sample on. `left` and `right` are metres to the right of
  // the middle of the road.
  #paint(index, { ahead, length, left, right }, paintColour) {
    const sample = this.line.sample(index);
    const pointAt = (along, across) => add(this.line.beside(sample, across, 0.015), scale(sample.forward, along));
    const end = ahead + length;
    const corners = [pointAt(ahead, left), pointAt(end, left), pointAt(end, right), pointAt(ahead, right)];
    this.meshes.chunkMeshAt(index).addFace('ground', paintColour, ...corners);
  }

  // Paints the stripes of a pedestrian crossing.
  #paintCrossing(index) {
    const { half } = this.line.sample(index);
    const stripe = { length: 3.2, width: 0.65 };
    const stripeDistance = 1.25; // from the left edge of a stripe to that of the next one
    for (let left = -half + 0.9; left < half - 1; left += stripeDistance)
      this.#paint(index, { ahead: 0, length: stripe.length, left, right: left + stripe.width }, white);
  }

  // Paints three chequered rows across the road.
  #paintFinishLine(index) {
    const squareSize = 0.8;
    const halfRowLength = this.line.sample(index).half - 0.7; // up to the white line at the edge of the road
    const columnCount = Math.floor(halfRowLength / squareSize) * 2;
    for (let row = 0; row < 3; row += 1)
      for (let column = 0; column < columnCount; column += 1) {
        const left = (column - columnCount / 2) * squareSize;
        const squareColour = (row + column) % 2 ? white : black;
        this.#paint(index, { ahead: row * squareSize, length: squareSize, left, right: left + squareSize }, squareColour);
      }
  }

  // Paints the two rows of the starting grid. `front` is in metres ahead of the sample, and `cars` are the middles of the cars in metres
  // to the right of the middle of the road.
  #paintStartingGrid(index) {
    const rows = [{ front: 2.6, cars: [-5, 0, 5] }, { front: -4.4, cars: [-2.5, 2.5] }];
    for (const { front, cars } of rows) for (const middle of cars) this.#paintStartingPosition(index, { front, middle });
  }

  // Paints a line in front of a car, and a short one along each of its sides.
  #paintStartingPosition(index, { front, middle }) {
    const lineWidth = 0.18;
    const sideLength = 1.6;
    const left = middle - 1.3;
    const right = middle + 1.3;
    this.#paint(index, { ahead: front, length: lineWidth, left, right }, white);
    for (const lineLeft of [left, right - lineWidth])
      this.#paint(index, { ahead: front - sideLength, length: sideLength, left: lineLeft, right: lineLeft + lineWidth }, white);
  }
}
