import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { fin, hull } from './hull.mjs';

const white = colour('#F6F1E8'), orange = colour('#FF6B2C'), teal = colour('#1CC8B7'), navy = colour('#1E2547'), yellow = colour('#FFC93C');
const warm = colour('#FFE0A0'), wicker = colour('#B0784C'), glass = colour('#26335A');

// A blimp, 46 m long, with an advertisement on both flanks; +z is ahead.
export function blimp() {
  const mesh = new Mesh();
  const [half, radius, sides, levels] = [23, 7.2, 20, 16];
  const widthAt = (z) => radius * Math.sqrt(Math.max(0, 1 - Math.abs(z / half) ** (z > 0 ? 2.2 : 2)));
  const stations = Array.from({ length: levels + 1 }, (_, i) => -Math.cos((i / levels) * Math.PI) * half * 0.998);
  const colourOf = (level, side) => (level < 2 || level > levels - 3 ? orange : side > 6 && side < 14 ? teal : white);
  hull(mesh, stations.map((z) => [z, Math.max(widthAt(z), 0.1), Math.max(widthAt(z), 0.1)]), sides, (level, side) => ['body', colourOf(level, side)]);

  const [columns, rows, reach, low, high] = [10, 5, 14, 1.98, 0.98]; // the last two: radians from the top
  for (const side of [-1, 1]) {
    const grid = Array.from({ length: rows + 1 }, (_, row) => Array.from({ length: columns + 1 }, (__, column) => {
      const z = side * (column / columns - 0.5) * 2 * reach, angle = low + ((high - low) * row) / rows;
      const out = widthAt(z) + 0.12;
      return [side * Math.sin(angle) * out, Math.cos(angle) * out, z];
    }));
    mesh.sheet(grid, () => ['advertisement', [1, 1, 1]], grid.map((row, i) => row.map((_, column) => [column / columns, 1 - i / rows])));
  }

  for (const turn of [45, 135, 225, 315]) { // fins
    const angle = (turn * Math.PI) / 180;
    const at = (out, z) => [Math.sin(angle) * out, Math.cos(angle) * out, z];
    const thick = [Math.cos(angle) * 0.3, -Math.sin(angle) * 0.3, 0];
    fin(mesh, 'body', white, [at(4, -13.5), at(8.6, -18.4), at(8.6, -21), at(1.8, -21.6)], thick);
    fin(mesh, 'body', navy, [at(8.6, -21), at(8.6, -22.6), at(1.8, -23), at(1.8, -21.6)], thick);
  }
  hull(mesh, [[-3.6, 0.5, 0.5, -8.2], [-2.6, 1.25, 1.05, -8.2], [3, 1.3, 1.1, -8.2], [4.6, 0.6, 0.5, -8.3]], 10, () => ['body', navy]);
  for (const x of [-1.28, 1.28]) mesh.box('light', warm, [Math.min(x, x * 1.03), -8.2, -2.2], [Math.max(x, x * 1.03), -7.75, 2.6]);
  for (const x of [-2.3, 2.3]) {
    mesh.beam('body', navy, [x * 0.5, -7.9, -0.6], [x, -7.9, -0.6], 0.25);
    mesh.append(hull(new Mesh(), [[-1.9, 0.2, 0.2], [-1.2, 0.5, 0.5], [0.5, 0.45, 0.45], [0.9, 0.15, 0.15]], 8, () => ['body', orange]).moved([x, -7.9, -0.2]));
    mesh.faceBoth('body', glass, [x - 1, -8, -2.2], [x - 1, -7.8, -2.2], [x + 1, -7.8, -2.2], [x + 1, -8, -2.2]);
  }
  return mesh.box('light', colour('#FF4050'), [-0.2, 7.15, -0.2], [0.2, 7.5, 0.2]);
}

// A balloon with an advertisement round its middle; its basket's floor is at 0.
export function balloon() {
  const mesh = new Mesh();
  const [sides, foot] = [16, 5];
  const rings = [[1.5, 0], [3.4, 2.2], [5.4, 4.9], [7, 7.9], [7.7, 11], [7.5, 13.4], [6.4, 15.9], [4.4, 17.7], [2, 18.6], [0.2, 18.8]];
  const points = rings.map(([radius, y]) => Array.from({ length: sides }, (_, i) => [Math.sin((i / sides) * Math.PI * 2) * radius, y + foot, Math.cos((i / sides) * Math.PI * 2) * radius]));
  const [band, looks] = [[3, 4], [orange, white, teal, white]];
  for (let level = 0; level + 1 < rings.length; level += 1)
    for (let i = 0; i < sides; i += 1) {
      const next = (i + 1) % sides, corners = [points[level][next], points[level + 1][next], points[level + 1][i], points[level][i]];
      if (!band.includes(level)) mesh.face('body', level === 2 || level === 5 ? yellow : looks[i % 4], ...corners);
      else {
        // Twice round; seen from outside it runs from the higher sides to the lower ones.
        const across = (side) => 1 - (side % (sides / 2)) / (sides / 2);
        const [left, right] = [across(i) - 2 / sides, across(i)];
        const up = (at) => 1 - (at - band[0]) / band.length;
        mesh.polygons.push({ slot: 'advertisement', colour: [1, 1, 1], points: corners, uvs: [[left, up(level)], [left, up(level + 1)], [right, up(level + 1)], [right, up(level)]] });
      }
    }
  const corner = 0.85;
  for (const [x, z] of [[-1, -1], [-1, 1], [1, 1], [1, -1]]) mesh.beam('body', navy, [x * corner, 1.1, z * corner], [x * 1.1, foot + 0.1, z * 1.1], 0.07);
  mesh.box('body', wicker, [-corner, 0, -corner], [corner, 1.15, corner], { topColour: shade(wicker, 0.4) }).box('body', yellow, [-corner - 0.05, 1.05, -corner - 0.05], [corner + 0.05, 1.2, corner + 0.05], { topColour: shade(wicker, 0.4) });
  for (const [x, look] of [[-0.35, orange], [0.35, teal]]) { // two who wave at the cars
    mesh.box('body', look, [x - 0.2, 1.1, -0.15], [x + 0.2, 1.75, 0.15]).box('body', colour('#E8B48C'), [x - 0.13, 1.75, -0.13], [x + 0.13, 2.05, 0.13]);
  }
  return mesh.box('body', navy, [-0.3, 3.1, -0.3], [0.3, 3.35, 0.3]).loft('light', warm, [[0.22, 3.35], [0.3, 3.9], [0.04, 5]].map(([size, y]) => [[-size, y, -size], [-size, y, size], [size, y, size], [size, y, -size]]));
}
