import { createRequire } from 'node:module';
import { Random } from '../lib/vector.mjs';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// The clouds of each map, all around the sky, see `clouds` in EnvironmentSettings: white where they are lit, dark where
// they are thick.
const [width, height] = [2048, 512];
const degree = width / 360;                                             // pixels of heading
const up = (degrees) => height * (1 - Math.sin((degrees * Math.PI) / 180));
const maps = { CITY: { heaps: 22, veils: 9 }, DESERT: { heaps: 9, veils: 22 } };

// Towers of round heads on a level foot. The farther ones stand lower and are smaller.
function heap(random, heading, foot) {
  const span = random.between(0.55, 1.25) * (7 + foot * 0.75) * degree;
  const tall = span * random.between(0.3, 0.5);
  const heads = Array.from({ length: 15 }, (_, i) => {
    const across = (i + 0.5) / 7.5 - 1; // -1 to 1
    const size = tall * (0.28 + 0.5 * (1 - across * across)) * random.between(0.55, 1.1);
    return { x: across * span * 0.5, y: -random.between(0, 0.6) * tall * (1 - across * across), size };
  }).sort((a, b) => a.y - b.y);
  const id = `foot${Math.round(heading * 100)}`;
  const shapes = heads.map(({ x, y, size }) => `<ellipse cx="${x}" cy="${y}" rx="${size * 1.15}" ry="${size}" fill="url(#head)"/>`).join('');
  return [heading * degree, (heading - 360) * degree, (heading + 360) * degree].map((x, i) => `<clipPath id="${id}${i}"><path d="M${-span} ${-height}H${span}V${tall * 0.16}H${-span}Z"/></clipPath>
    <g transform="translate(${x} ${up(foot)}) scale(1 1.35)" clip-path="url(#${id}${i})">${shapes}</g>`).join('');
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
  const low = Array.from({ length: heaps }, (_, i) => ({ heading: ((i + random.next() * 0.8) * 360) / heaps, foot: [4, 13, 7, 24][i % 4] + random.between(-1, 3) })).sort((a, b) => a.foot - b.foot);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <defs><linearGradient id="head" x1="0.35" y1="0" x2="0.6" y2="1"><stop offset="0" stop-color="#FFFFFF"/><stop offset="0.42" stop-color="#EDEDED"/><stop offset="1" stop-color="#6A6A6A"/></linearGradient>
    <filter id="soft" filterUnits="userSpaceOnUse" x="0" y="0" width="2048" height="512"><feGaussianBlur stdDeviation="1.6"/></filter><filter id="softer" filterUnits="userSpaceOnUse" x="0" y="0" width="2048" height="512"><feGaussianBlur stdDeviation="5 2.5"/></filter></defs>
    <g filter="url(#softer)">${high.join('')}</g><g filter="url(#soft)" opacity="0.94">${low.map(({ heading, foot }) => heap(random, heading, foot)).join('')}</g></svg>`;
  return new Resvg(svg).render().asPng();
}

export async function build(write) {
  for (const [map, amounts] of Object.entries(maps)) write(`resources/clouds/${map}.png`, drawClouds(map, amounts));
}
