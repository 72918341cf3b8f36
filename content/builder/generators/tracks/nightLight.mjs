import { normalOf } from '../../lib/mesh.mjs';
import { add, clamp, colour, dot, length, scale, sub } from '../../lib/vector.mjs';
import { vergeHeight } from './road.mjs';

// What lamps and shop windows light at night. A surface that is not see-through has no use for the alpha of its colours,
// so it says there how much of their light falls on each corner: 1 none, 0 all.

const cell = 32;       // m
const lampHeight = 7.4, lampReach = 27, paneReach = 10, edgeReach = 16; // m
const lit = new Set(['building', 'ground', 'road', 'poster', 'water', 'facade']);

// `glowing`: places of small lights near the ground.
export function addLampGlow(meshes, line, lamps, glowing) {
  const grid = new Map();
  const keyOf = (x, z) => `${Math.floor(x / cell)},${Math.floor(z / cell)}`;
  const put = (source) => {
    const [x, , z] = source.at;
    for (const dx of [-1, 0, 1])
      for (const dz of [-1, 0, 1]) {
        const key = keyOf(x + dx * cell, z + dz * cell);
        if (!grid.has(key)) grid.set(key, []);
        grid.get(key).push(source);
      }
  };
  for (const { index, across } of lamps) {
    const foot = line.beside(line.sample(index), across);
    put({ at: add(foot, [0, lampHeight, 0]), foot: foot[1], reach: lampReach, strength: 0.85 });
  }
  for (const at of glowing) put({ at, foot: at[1] - 1, reach: edgeReach, strength: 0.3 });
  for (const mesh of meshes)
    for (const { slot, points, shines } of mesh.polygons) {
      if ((slot !== 'light' && !shines) || points.length !== 4) continue;
      const [width, height] = [length(sub(points[3], points[0])), length(sub(points[1], points[0]))];
      if (width * height < 5 || width > 12) continue;
      const middle = scale(points.reduce(add), 1 / 4);
      put({ at: add(middle, scale(normalOf(points), 0.8)), foot: Math.min(...points.map(([, y]) => y)) - 0.5, reach: paneReach, strength: 0.5 });
    }

  const lightAt = (point, normal) => {
    let sum = 0;
    for (const { at, foot, reach, strength } of grid.get(keyOf(point[0], point[2])) ?? []) {
      const way = sub(at, [point[0], Math.max(point[1], foot), point[2]]); // foundations go deep
      const far = length(way);
      if (far >= reach) continue;
      sum += strength * (1 - (far / reach) ** 2) ** 2 * clamp((0.35 + dot(way, normal) / far) / 1.35, 0, 1);
    }
    return Math.min(1, sum);
  };
  for (const mesh of meshes)
    for (const polygon of mesh.polygons) {
      if (!lit.has(polygon.slot)) continue;
      const { points, colour } = polygon;
      const normal = normalOf(points);
      const light = points.map((point) => lightAt(point, normal));
      if (light.some((value) => value > 0.01)) polygon.colour = points.map((_, i) => [...(Array.isArray(colour[0]) ? colour[i] : colour).slice(0, 3), 1 - light[i]]);
    }
}

const neon = { CITY: { left: '#1CE8D5', right: '#FF4F9B' }, DESERT: { left: '#FFB02E', right: '#FF6A3C' } };
const darkness = 40; // m from the next lamp

// Where no lamps stand, the barriers carry a line of light: its colour says on which side of the road they are. Returns
// places along it.
export function neonEdges(line, sideAt, map, lamps, meshAt) {
  const places = [];
  const isLit = (i) => lamps.some(({ index }) => Math.abs(((index - i + line.count * 1.5) % line.count) - line.count / 2) * line.step < darkness);
  for (let i = 0; i < line.count; i += 1) {
    if (isLit(i)) continue;
    for (const side of ['left', 'right']) {
      const { barrier, rule } = sideAt(i, side);
      if (sideAt(i + 1, side).barrier !== barrier) continue;
      const top = Math.max(...barrier.points.map(([, up]) => up));
      const out = Math.min(...barrier.points.filter(([, up]) => up === top).map(([metres]) => metres)) - 0.02;
      const way = side === 'left' ? -1 : 1;
      const ends = [i, i + 1].map((index) => [top - 0.1, top + 0.03].map((up) => {
        const sample = line.sample(index);
        return line.beside(sample, way * (sample.half + sideAt(index, side).width + out), up + vergeHeight(rule));
      }));
      const [[low, high], [nextLow, nextHigh]] = ends;
      meshAt(i).faceBoth('light', colour(neon[map][side]), low, high, nextHigh, nextLow);
      if (i % 2 === 0) places.push(high);
    }
  }
  return places;
}
