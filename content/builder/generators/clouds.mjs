import { createRequire } from 'node:module';
import { Random } from '../lib/vector.mjs';

const require = createRequire(import.meta.url);
const { Resvg } = require('@resvg/resvg-js');
const { PNG } = require('pngjs');

// The clouds of each map, all around the sky, see `clouds` in EnvironmentSettings: white where they are lit, dark where
// they are thick.
const [width, height] = [2048, 512];
const rim = 64; // pixels that are drawn at both ends and cut off again, so that softened clouds go on there
const degree = width / 360;                                             // pixels of heading
const up = (degrees) => height * (1 - Math.sin((degrees * Math.PI) / 180));
const maps = { CITY: { heaps: 34, veils: 9 }, DESERT: { heaps: 15, veils: 20 } };

// Towers of round heads on a level foot, lit from above: a whole cloud grows darker downwards, and each head has its own
// light and shade. The farther ones stand lower and are smaller.
function heap(random, heading, foot) {
  const span = random.between(0.6, 1.3) * (9 + foot * 0.62) * degree;
  const tall = span * random.between(0.24, 0.38);
  const heads = Array.from({ length: 22 }, (_, i) => {
    const across = (i + 0.5) / 11 - 1; // -1 to 1
    const room = 1 - across * across;
    return { x: across * span * 0.55, y: -random.between(0, 0.75) * tall * room, size: tall * (0.16 + 0.34 * room) * random.between(0.6, 1.15) };
  }).sort((a, b) => a.y - b.y);
  const shapes = heads.map(({ x, y, size }) => `<ellipse cx="${x}" cy="${y}" rx="${size * 1.12}" ry="${size}" fill="url(#body)"/><ellipse cx="${x}" cy="${y}" rx="${size * 1.12}" ry="${size}" fill="url(#head)"/>`).join('');
  return [heading, heading - 360, heading + 360].map((turned) => `<g transform="translate(${turned * degree} ${up(foot)}) scale(1 1.35)">
    <linearGradient id="body" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${-tall * 1.1}" y2="${tall * 0.2}"><stop offset="0" stop-color="#FFFFFF"/><stop offset="1" stop-color="#7A7A7A"/></linearGradient>
    ${shapes}</g>`.replaceAll('body', `body${Math.round(turned * 10)}x${Math.round(foot * 10)}`)).join('');
}

function veil(random, heading, at) {
  const strokes = Array.from({ length: 5 }, () => {
    const [x, y, long] = [random.between(-16, 16) * degree, random.between(-9, 9), random.between(10, 34) * degree];
    return `<ellipse cx="${x}" cy="${y}" rx="${long}" ry="${random.between(1.5, 5)}" fill="#FFFFFF" opacity="${random.between(0.2, 0.55)}"/>`;
  }).join('');
  return [0, -360, 360].map((turn) => `<g transform="translate(${(heading + turn) * degree} ${up(at)}) rotate(-2)">${strokes}</g>`).join('');
}

function drawClouds(map, { heaps, veils }) {
  const random = new Random(`${map} clouds`);
  const high = Array.from({ length: veils }, (_, i) => veil(random, ((i + random.next()) * 360) / veils, random.between(12, 48)));
  const low = Array.from({ length: heaps }, (_, i) => ({ heading: ((i + random.next() * 0.8) * 360) / heaps, foot: [3, 9, 5, 17][i % 4] + random.between(-1, 3) })).sort((a, b) => a.foot - b.foot);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width + rim * 2}" height="${height}" viewBox="${-rim} 0 ${width + rim * 2} ${height}">
    <defs><linearGradient id="head" x1="0.3" y1="0" x2="0.65" y2="1"><stop offset="0" stop-color="#FFFFFF" stop-opacity="0.75"/><stop offset="0.45" stop-color="#FFFFFF" stop-opacity="0"/><stop offset="0.55" stop-color="#404040" stop-opacity="0"/><stop offset="1" stop-color="#404040" stop-opacity="0.3"/></linearGradient>
    <filter id="soft" filterUnits="userSpaceOnUse" x="${-rim}" y="0" width="${width + rim * 2}" height="${height}"><feGaussianBlur stdDeviation="0.7"/></filter><filter id="softer" filterUnits="userSpaceOnUse" x="${-rim}" y="0" width="${width + rim * 2}" height="${height}"><feGaussianBlur stdDeviation="5 2.5"/></filter></defs>
    <g filter="url(#softer)">${high.join('')}</g><g filter="url(#soft)" opacity="0.94">${low.map(({ heading, foot }) => heap(random, heading, foot)).join('')}</g></svg>`;
  const picture = new PNG({ width, height });
  PNG.bitblt(PNG.sync.read(Buffer.from(new Resvg(svg).render().asPng())), picture, rim, 0, width, height);
  return PNG.sync.write(picture);
}

export async function build(write) {
  for (const [map, amounts] of Object.entries(maps)) write(`resources/clouds/${map}.png`, drawClouds(map, amounts));
}
