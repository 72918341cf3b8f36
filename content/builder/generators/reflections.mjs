import { createRequire } from 'node:module';
import { clamp, colour, cross, dot, mix, normalize, Random, shade, smoothstep } from '../lib/vector.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// What cars mirror in a race: the surroundings of each map in each light, as the table "CustomCubeMap" names them.

const size = 128; // pixels of a side
// [ahead, up] of the six pictures, from left to right
const sides = [[[1, 0, 0], [0, 1, 0]], [[-1, 0, 0], [0, 1, 0]], [[0, 1, 0], [0, 0, 1]], [[0, -1, 0], [0, 0, -1]], [[0, 0, 1], [0, 1, 0]], [[0, 0, -1], [0, 1, 0]]];

const houses = ['#F0384B', '#FF6B2C', '#FFC93C', '#1CC8B7', '#3F6FD9', '#7A5BE0', '#EEE5DC'];
const rocks = ['#B8643C', '#C97C4A', '#A4542F'];
// `sun`: [height, heading] in degrees; `haze`: how much of the horizon's colour lies over what is far; `lit`: share of windows
const looks = {
  CITY_NOON: { zenith: '#1F62D0', horizon: '#CDEBFA', glow: '#FFFDF0', sun: [58, 220], road: '#4C4C60', land: '#9DB77A', walls: houses, haze: 0.12, lit: 0.1, clouds: 0.8 },
  CITY_EVENING: { zenith: '#5A5CC0', horizon: '#FFC08A', glow: '#FFE08A', sun: [21, 242], road: '#3E3550', land: '#8C6A80', walls: houses, haze: 0.3, dim: 0.75, lit: 0.45, clouds: 0.45 },
  CITY_NIGHT: { zenith: '#080D30', horizon: '#3A3C86', glow: '#AEB9FF', sun: [34, 242], road: '#17162C', land: '#25264C', walls: houses, haze: 0.2, dim: 0.2, lit: 0.6, clouds: 0 },
  DESERT_NOON: { zenith: '#2272D0', horizon: '#FBE8C4', glow: '#FFFBE8', sun: [56, 215], road: '#5A5058', land: '#E0B070', walls: rocks, haze: 0.2, clouds: 0.35 },
  DESERT_EVENING: { zenith: '#6A489E', horizon: '#FFA468', glow: '#FFD070', sun: [14, 230], road: '#453048', land: '#B0604A', walls: rocks, haze: 0.3, dim: 0.65, clouds: 0.4 },
};

// What stands around, from the nearest to the farthest row: each from one heading to another, and so many degrees high.
function skyline(random, isCity) {
  return (isCity ? [[10, 22, 7, 24], [6, 12, 9, 17]] : [[14, 34, 3, 12], [10, 22, 6, 20]]).map(([narrowest, widest, lowest, highest]) => {
    const row = [];
    for (let from = 0; from < 360;) {
      const to = Math.min(from + random.between(narrowest, widest), 360);
      if (random.chance(0.65)) row.push({ from, to, height: random.between(lowest, highest), look: random.integer(0, 99) });
      from = to + random.between(0, isCity ? 4 : 12);
    }
    return row;
  });
}

function painter(name, look) {
  const isCity = name.startsWith('CITY');
  const rows = skyline(new Random(`${name.split('_')[0]} reflections`), isCity);
  const colours = Object.fromEntries(['zenith', 'horizon', 'glow', 'road', 'land'].map((part) => [part, colour(look[part])]));
  const walls = look.walls.map((hex) => mix(shade(colour(hex), look.dim ?? 1), colours.horizon, look.haze));
  const [up, heading] = look.sun.map((angle) => (angle * Math.PI) / 180);
  const sun = [Math.sin(heading) * Math.cos(up), Math.sin(up), Math.cos(heading) * Math.cos(up)];

  const skyAt = (way, height, around) => {
    const sky = mix(colours.horizon, colours.zenith, smoothstep(-12, 62, height));
    const turn = (around * Math.PI) / 180;
    const billow = Math.sin(turn * 6 + Math.sin(height * 0.16) * 2) + Math.sin(turn * 3 - height * 0.21) + Math.sin(height * 0.5 + turn * 10) * 0.4;
    const cloudy = mix(sky, mix(colours.glow, colours.horizon, 0.3), smoothstep(0.7, 1.7, billow) * look.clouds * smoothstep(8, 24, height) * smoothstep(84, 64, height));
    const near = clamp(dot(way, sun), 0, 1);
    return mix(cloudy, colours.glow, clamp(near ** 9 * 0.6 + smoothstep(0.985, 0.992, near), 0, 1));
  };
  const wallAt = ({ from, to, height: top, look: which }, around, height, isFar) => {
    const wall = mix(walls[which % walls.length], colours.horizon, isFar ? 0.35 : 0);
    if (!isCity) return shade(wall, Math.floor(height / 2.4 + which) % 2 ? 0.86 : 1.06);
    const [column, floor] = [Math.floor((around - from) / 3.6), Math.floor(height / 4.2)];
    const isWindow = (around - from) % 3.6 > 1.2 && height % 4.2 > 1.6 && around < to - 1.2 && height < top - 1.2;
    if (!isWindow) return wall;
    return (column * 7 + floor * 13 + which * 5) % 20 < look.lit * 20 ? colour('#FFE7A8') : shade(wall, 0.5);
  };
  return (way) => {
    const height = (Math.asin(clamp(way[1], -1, 1)) * 180) / Math.PI;
    const around = ((Math.atan2(way[0], way[2]) * 180) / Math.PI + 360) % 360;
    if (height < 0) return mix(colours.land, colours.road, smoothstep(-5, -16, height));
    for (const [i, row] of rows.entries()) {
      // Rocks grow narrower towards their tops.
      const lean = isCity ? 0 : height * 0.35;
      const hit = row.find(({ from, to, height: top }) => around >= from + lean && around < to - lean && height < top);
      if (hit) return wallAt(hit, around, height, i > 0);
    }
    return skyAt(way, height, around);
  };
}

export async function build(write) {
  for (const [name, look] of Object.entries(looks)) {
    const paint = painter(name, look);
    const png = new PNG({ width: size * sides.length, height: size, colorType: 2 });
    sides.forEach(([ahead, up], side) => {
      const right = cross(up, ahead);
      for (let y = 0; y < size; y += 1)
        for (let x = 0; x < size; x += 1) {
          const samples = [0.25, 0.75].flatMap((dy) => [0.25, 0.75].map((dx) => {
            const [across, down] = [((x + dx) / size) * 2 - 1, ((y + dy) / size) * 2 - 1];
            return paint(normalize(ahead.map((part, axis) => part + right[axis] * across - up[axis] * down)));
          }));
          const at = (y * png.width + side * size + x) * 4;
          [0, 1, 2].forEach((channel) => { png.data[at + channel] = clamp(Math.round((samples.reduce((sum, sample) => sum + sample[channel], 0) / 4) * 255), 0, 255); });
          png.data[at + 3] = 255;
        }
    });
    write(`resources/reflections/${name}.png`, PNG.sync.write(png, { colorType: 2 }));
  }
}
