import { colour, shade } from '../../lib/vector.mjs';
import { onRoad, onVerge, repeat } from './asphalt.mjs';
import { finishToStart } from './grid.mjs';
import { shortcutWidths } from './shortcuts.mjs';

// The road and what runs along it: kerbs, verges and barriers, as sheets through the line's samples.

// The grain of road and verges darkens them by as much.
const [roadGrain, vergeGrain] = [0.82, 0.88];
const asphalt = shade(colour('#4A4C68'), 1 / roadGrain);
const white = colour('#E6E0DC');
const yellow = colour('#FFC93C');
const red = colour('#E8382F');
const concrete = colour('#C9C3CC');

// What a verge is made of: its colours take turns, its kind is what the wheels feel.
const verges = {
  pavement: { colours: ['#A39896', '#9A8F8E'], tag: 'Ground', rise: 0.1 },
  promenade: { colours: ['#F0CFA4', '#E5BF92', '#F0CFA4', '#DDAF86'], tag: 'Ground', rise: 0.1 },
  grass: { colours: ['#6FB653', '#67AC4E'], tag: 'Ground', rise: 0.04 },
  gravel: { colours: ['#CFA988', '#C69F7F'], tag: 'Ground', rise: -0.04 },
  sand: { colours: ['#DDB87C', '#D4AE72'], tag: 'Sand', rise: -0.04 },
  deck: { colours: ['#8F93B5', '#878BAD'], tag: 'Ground', rise: 0.1 },
};

export const wallFriction = 0.9; // also of what else stands fast: leaning on it costs more than a bend taken well

export const vergeHeight = ({ verge }) => verges[verge].rise; // m over the road's edge

// Sections of barriers: [metres out from the verge's end, metres up] with the look of what lies between two points.
const bands = ['#1CC8B7', '#FF6B2C'];
const barriers = {
  wall: { points: [[0, -0.1], [0.06, 0.62], [0.06, 1], [0.34, 1], [0.4, -0.1]], looks: [concrete, 'band', white, concrete] },
  parapet: { points: [[0, -0.1], [0.06, 0.62], [0.06, 1], [0.34, 1], [0.4, -0.1]], looks: [concrete, 'band', white, concrete] },
  tires: { points: [[0, -0.1], [0, 0.45], [0, 0.9], [0.6, 0.9], [0.62, 1.15], [0.95, 1.15], [1, -0.1]], looks: ['tires', 'tires', colour('#2B2D3F'), concrete, concrete, concrete] },
  rail: { points: [[0.02, 0.48], [0.1, 0.65], [0.02, 0.82], [0.14, 0.82], [0.14, 0.48]], looks: [colour('#B9BED4'), colour('#E4E8F4'), white, colour('#8B90AC')], post: [0.12, 0.8, colour('#7F86A6')] },
  railing: { points: [[0.03, 0.93], [0.03, 1.05], [0.13, 1.05], [0.13, 0.93]], looks: [colour('#1CC8B7'), colour('#35DCCB'), colour('#149488')], post: [0.07, 1.0, colour('#149488')], base: true },
};
const back = 1.6; // m behind a barrier that belong to the road's own strip
const [wallTop, airTop] = [4, 30]; // m over the verge: to where cars drive against a wall, and to where it keeps those in that fly

// The rule that holds at a sample; later ones replace earlier ones.
export function sideRules(line, source) {
  const rules = { left: [], right: [] };
  for (const rule of source.sides)
    for (const side of rule.side === 'both' ? ['left', 'right'] : [rule.side])
      for (let i = 0; i < line.count; i += 1) if (line.isWithin(i, rule.from, rule.to)) rules[side][i] = rule;
  const needed = shortcutWidths(line, source);
  const widths = Object.fromEntries(Object.entries(rules).map(([side, list]) => [side, line.smoothed(list.map(({ width }, i) => Math.max(width, needed[side][i] ?? 0)), 3)]));
  return (index, side) => {
    const i = (index + line.count) % line.count;
    const barrier = barriers[rules[side][i].barrier];
    const width = widths[side][i];
    return { rule: rules[side][i], width, barrier, reach: line.samples[i].half + width + barrier.points.at(-1)[0] + back };
  };
}

// Kerbs stand on both sides of every real bend and a little beyond.
function hasKerb(line, index) {
  for (let k = -4; k <= 4; k += 1) if (Math.abs(line.sample(index + k).curve) > 1 / 130) return true;
  return false;
}

// Chunks collect what is seen, by slot; surfaces what is touched, by tag.
export function buildRoad(line, source, sideAt, chunkAt, surfaceOf) {
  const start = line.index(source.start);
  const repeats = Math.round(line.length / repeat);
  const isRaised = (i) => source.raised.some(([from, to]) => line.isWithin(i, from, to));
  // Straights do with longer pieces than bends.
  const isPlain = (i) => !hasKerb(line, i) && ['left', 'right'].every((side) => sideAt(i, side).rule.barrier !== 'tires');
  for (let i = 0, step = 1; i < line.count; i += step) {
    step = i % 2 === 0 && isPlain(i) && isPlain(i + 1) && chunkAt(i) === chunkAt(i + 1) ? 2 : 1;
    const next = i + step;
    const ends = [line.sample(i), line.sample(next)];
    const chunk = chunkAt(i);
    const kerb = hasKerb(line, i);
    // Rows go with the road; a strip's columns go to the right.
    const strip = (sections, looks, target = chunk, grain = undefined) => {
      const rows = ends.map((sample, end) => sections[end].map(([across, up]) => line.beside(sample, across, up)));
      const distance = [i, next].map((index) => (index / line.count) * repeats * repeat);
      const uvs = grain && sections.map((points, end) => points.map(([across]) => grain(across, ends[end].half, distance[end])));
      target.sheet(rows, (_, column) => looks[column] && [grain ? 'road' : 'ground', looks[column]], uvs);
    };
    const roadGrainAt = (across, half, s) => onRoad((across + half) / (2 * half), s);
    const vergeGrainAt = (across, half, s) => onVerge(Math.abs(across) - half, s);

    const worn = shade(asphalt, 1 + 0.035 * Math.sin(i * 2.4) * Math.cos(i * 0.7));
    const dash = i % 4 < 2 ? yellow : worn;
    const lanes = ends.map(({ half }) => [-half, -half + 0.35, -half + 0.55, -0.11, 0.11, half - 0.55, half - 0.35, half].map((across) => [across, 0]));
    strip(lanes, [worn, white, worn, dash, worn, white, worn], chunk, roadGrainAt);
    strip(ends.map(({ half }) => [[-half - 0.9, 0.04], [half + 0.9, 0.04]]), [worn], surfaceOf('Road'));

    for (const side of ['left', 'right']) {
      const here = sideAt(i, side);
      const widths = [here.width, sideAt(next, side).width];
      const verge = verges[here.rule.verge];
      const band = colour(bands[Math.floor(i / 4) % 2]);
      const tires = i % 2 ? white : red;
      const pick = (look) => (look === 'band' ? band : look === 'tires' ? tires : look);
      // A section runs from the road outwards; on the left it is turned round.
      const lay = (sections, looks, target, grain) => {
        const placed = sections.map((points, end) => points.map(([out, up]) => [(ends[end].half + out) * (side === 'left' ? -1 : 1), up]));
        if (side === 'left') strip(placed.map((points) => [...points].reverse()), [...looks].reverse(), target, grain);
        else strip(placed, looks, target, grain);
      };
      const rise = verge.rise;
      const kerbColour = kerb ? (i % 2 ? red : white) : shade(concrete, 0.9);
      const vergeColour = colour(verge.colours[(i / step) % verge.colours.length]);
      const grained = (look) => shade(look, 1 / vergeGrain);
      lay(widths.map((width) => [[0, 0], [kerb ? 0.85 : 0.3, kerb ? 0.06 : 0.02], [kerb ? 0.95 : 0.35, rise], [width, rise]]), [kerbColour, kerbColour, grained(vergeColour)], chunk, vergeGrainAt);
      lay(widths.map((width) => [[0.9, 0.04], [1.1, rise], [width + 0.2, rise]]), [white, white], surfaceOf(verge.tag));

      const { points, looks, post } = here.barrier;
      lay(widths.map((width) => points.map(([out, up]) => [width + out, up + rise])), looks.map(pick));
      if (sideAt(next, side).rule.barrier !== here.rule.barrier) {
        // Where another kind begins, both get an end.
        for (const barrier of [here.barrier, sideAt(next, side).barrier]) {
          const end = barrier.points.map(([out, up]) => line.beside(ends[1], (ends[1].half + widths[1] + out) * (side === 'left' ? -1 : 1), up + rise));
          chunk.faceBoth('ground', concrete, ...end);
        }
      }
      const outer = points.at(-1)[0];
      const drop = isRaised(i) ? -1.1 : -3;
      lay(widths.map((width) => [[width, rise], [width + outer + (isRaised(i) ? 0 : back), rise], [width + outer + (isRaised(i) ? 0 : back), drop]]), [vergeColour, shade(concrete, 0.8)]);
      lay(widths.map((width) => [[width + 0.02, -0.3], [width + 0.02, wallTop]]), [white], surfaceOf('Walls')); // no ledge to hang on
      lay(widths.map((width) => [[width + 0.02, wallTop], [width + 0.02, airTop]]), [white], surfaceOf('TopWalls'));
      if (post) {
        const [sample] = ends;
        const across = (sample.half + widths[0] + post[0]) * (side === 'left' ? -1 : 1);
        const foot = line.beside(sample, across, rise);
        chunk.box('ground', post[2], [foot[0] - 0.05, foot[1] - 0.1, foot[2] - 0.05], [foot[0] + 0.05, foot[1] + post[1], foot[2] + 0.05], { bottom: false, top: false });
      }
      if (here.barrier.base) lay(widths.map((width) => [[width - 0.05, rise], [width - 0.05, rise + 0.25], [width + 0.3, rise + 0.25], [width + 0.3, rise - 0.1]]), [white, white, white]);
    }
    if (isRaised(i)) {
      const edge = ends.map((_, end) => ['left', 'right'].map((side) => {
        const { width, barrier } = sideAt(end ? next : i, side);
        return (ends[end].half + width + barrier.points.at(-1)[0]) * (side === 'left' ? -1 : 1);
      }));
      const rows = ends.map((sample, end) => edge[end].map((across) => line.beside(sample, across, -1.1)));
      chunk.face('ground', shade(concrete, 0.6), rows[0][1], rows[1][1], rows[1][0], rows[0][0]);
    }
  }
  markStart(line, start, chunkAt);
  for (const place of source.crossings ?? []) markCrossing(line, line.sample(line.index(place)), chunkAt(line.index(place)));
}

// Paint on the road: a rectangle that begins `ahead` metres after a sample.
function paint(line, chunk, sample, ahead, length, left, right, look) {
  const point = (along, across) => line.beside(sample, across, 0.015).map((value, axis) => value + sample.forward[axis] * along);
  chunk.face('ground', look, point(ahead, left), point(ahead + length, left), point(ahead + length, right), point(ahead, right));
}

function markCrossing(line, sample, chunk) {
  for (let left = -sample.half + 0.9; left < sample.half - 1; left += 1.25) paint(line, chunk, sample, 0, 3.2, left, left + 0.65, white);
}

// A chequered line, and the boxes of the grid where the race stands: three and two cars by turns.
function markStart(line, start, chunkAt) {
  const line0 = line.sample(start);
  const columns = Math.floor((line0.half - 0.7) / 0.8) * 2;
  for (let row = 0; row < 3; row += 1)
    for (let column = 0; column < columns; column += 1) {
      const left = (column - columns / 2) * 0.8;
      paint(line, chunkAt(start), line0, row * 0.8, 0.8, left, left + 0.8, (row + column) % 2 ? white : colour('#1B1D2B'));
    }
  const grid = start + Math.round(finishToStart / line.step);
  for (const [behind, places] of [[0, [-5, 0, 5]], [7, [-2.5, 2.5]]])
    for (const middle of places) {
      const front = 2.6 - behind; // m before the sample
      const box = (...where) => paint(line, chunkAt(grid), line.sample(grid), ...where, white);
      box(front, 0.18, middle - 1.3, middle + 1.3);
      for (const edge of [-1.3, 1.12]) box(front - 1.6, 1.6, middle + edge, middle + edge + 0.18);
    }
}
