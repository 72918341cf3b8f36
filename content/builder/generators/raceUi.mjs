// Pictures of the race's screen: what moves on its map, and the rings of the nitrous button.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

const arrow = (fill) => `<path d="M32 5 L55 57 L32 45 L9 57 Z" fill="${fill}" stroke="#12162E" stroke-width="5" stroke-linejoin="round"/>`;
const flag = `<circle cx="32" cy="32" r="27" fill="#FFFFFF" stroke="#12162E" stroke-width="5"/>${
  [0, 1, 2, 3].flatMap((row) => [0, 1, 2, 3].filter((column) => (row + column) % 2).map((column) => `<rect x="${16 + column * 8}" y="${16 + row * 8}" width="8" height="8" fill="#12162E"/>`)).join('')}`;
const icons = { player: arrow('#FFC93C'), opponent: arrow('#FF4D5E'), finish: flag, police: arrow('#FFFFFF') };

// Arcs, as [start, length] in parts of the round.
const rings = {
  outer: { radius: 120, width: 7, arcs: [[0, 0.27], [0.333, 0.27], [0.667, 0.27]] },
  middle: { radius: 120, width: 4, arcs: [[0, 1]] },
  inner: { radius: 118, width: 9, arcs: [[0, 0.06], [0.25, 0.06], [0.5, 0.06], [0.75, 0.06]] },
};

export async function build(write) {
  const draw = (size, content) => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}">${content}</svg>`).render().asPng();
  for (const [name, content] of Object.entries(icons)) write(`ui/race/map-${name}.png`, draw(64, content));
  for (const [name, { radius, width, arcs }] of Object.entries(rings)) {
    const round = 2 * Math.PI * radius;
    const parts = arcs.map(([start, length]) => `<circle cx="128" cy="128" r="${radius}" fill="none" stroke="#FFFFFF" stroke-width="${width}" stroke-linecap="round"
      stroke-dasharray="${round * length} ${round}" stroke-dashoffset="${-round * start}"/>`);
    write(`ui/race/ring-${name}.png`, draw(256, parts.join('')));
  }
}
