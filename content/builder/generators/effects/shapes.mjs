// Pictures and small building blocks of effects.
import { createRequire } from 'node:module';
import { clamp, Random, smoothstep } from '../../lib/vector.mjs';

const require = createRequire(import.meta.url);
const { PNG } = require('pngjs');
const { Resvg } = require('@resvg/resvg-js');

// pixel(x, y) gives [brightness, alpha], 0 to 1, for places from -1 to 1; y runs up.
function picture(width, height, pixel) {
  const png = new PNG({ width, height });
  for (let row = 0; row < height; row += 1)
    for (let column = 0; column < width; column += 1) {
      const [light, alpha] = pixel(((column + 0.5) / width) * 2 - 1, 1 - ((row + 0.5) / height) * 2).map((value) => Math.round(clamp(value, 0, 1) * 255));
      png.data.set([light, light, light, alpha], (row * width + column) * 4);
    }
  return PNG.sync.write(png);
}

// A cloud of balls, lit from above; the outer ones stand out of it and break its edge.
function puff() {
  const random = new Random('puff');
  const balls = Array.from({ length: 22 }, (_, i) => {
    const [angle, away] = [i * 2.4 + random.between(-0.3, 0.3), Math.sqrt((i + 0.5) / 22) * random.between(0.5, 0.72)];
    return { x: Math.cos(angle) * away, y: Math.sin(angle) * away, radius: random.between(0.2, 0.34) * (1.25 - away * 0.6) };
  });
  return picture(64, 64, (x, y) => {
    let [light, weight, clear] = [0, 0, 1];
    for (const ball of balls) {
      const [dx, dy] = [(x - ball.x) / ball.radius, (y - ball.y) / ball.radius];
      const inside = 1 - (dx * dx + dy * dy);
      if (inside <= 0) continue;
      weight += inside;
      light += inside * (0.92 + dy * 0.08);
      clear *= 1 - 0.62 * inside;
    }
    return [weight ? light / weight : 0.92, (1 - clear) * smoothstep(1, 0.75, Math.hypot(x, y))];
  });
}

// A jet: white and wide at its root, below, and drawn out to a point.
const flame = () => picture(32, 128, (x, y) => {
  const way = (y + 1) / 2; // from the root to the tip
  const width = 0.75 * Math.sqrt(clamp(way / 0.12, 0, 1)) * (1 - way) ** 0.7;
  const beats = 0.85 + 0.15 * Math.cos(way * 26); // the light and dark of a fast jet
  const body = width > 0 ? 1 - Math.abs(x) / width : 0;
  return [1, smoothstep(0, 0.9, body) * beats * (1 - way * 0.5)];
});

const ring = () => picture(64, 64, (x, y) => {
  const away = Math.hypot(x, y);
  return [1, smoothstep(0.66, 0.93, away) * smoothstep(1, 0.94, away)];
});

// Signs of pickups, in a field of 64 by 64. White ones take the colour of their particles.
const sign = (shapes) => () => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64">${shapes}</svg>`).render().asPng();
const coin = ([rim, face, shine], mark) => sign(`<circle cx="32" cy="32" r="30" fill="${rim}"/><circle cx="32" cy="30" r="25" fill="${face}"/><path d="${mark}" fill="${rim}"/><path d="M12 26A22 22 0 0 1 28 9L30 14A17 17 0 0 0 17 28Z" fill="${shine}"/>`);
const aim = (width, colour) => `<g fill="none" stroke="${colour}" stroke-width="${width}"><circle cx="32" cy="32" r="20"/><path d="M32 3V18M32 46V61M3 32H18M46 32H61"/></g>`;
const signs = {
  aim: sign(`${aim(9, '#14161F')}${aim(5, '#FFFFFF')}`),
  target: sign('<g fill="none" stroke="#FFFFFF"><circle cx="32" cy="32" r="28" stroke-width="3.5" stroke-dasharray="34 10" stroke-dashoffset="-5"/><circle cx="32" cy="32" r="15" stroke-width="2" stroke-opacity="0.6"/><path d="M32 1V13M32 51V63M1 32H13M51 32H63" stroke-width="3.5"/></g><circle cx="32" cy="32" r="3.5" fill="#FFFFFF"/>'),
  plus: sign('<path d="M23 4H41V23H60V41H41V60H23V41H4V23H23Z" fill="#FFFFFF"/>'),
  bolt: sign('<path d="M38 2L10 37H27L21 62L54 25H34Z" fill="#FFFFFF"/>'),
  key: sign('<path d="M20 6A14 14 0 1 0 25 33L49 57H60V46H54V40H48V34H42L33 25A14 14 0 0 0 20 6ZM17 14A6 6 0 1 1 17 26A6 6 0 1 1 17 14Z" fill="#FFFFFF" fill-rule="evenodd"/>'),
  'coin-zc': coin(['#C47A10', '#FFC93C', '#FFFFFF'], 'M37 14L20 35H30L26 49L45 28H34Z'),
  'coin-qp': coin(['#0C7F80', '#2FE6D2', '#FFFFFF'], 'M22 18H42L50 28L32 49L14 28Z'),
};

// Across a tyre's mark: two shoulders and a worn middle; along it, the grooves of the tread.
const tread = () => picture(64, 32, (x, y) => {
  const across = Math.abs(x);
  const groove = Math.abs(across - 0.34) < 0.06 ? 0.45 : 1;
  const lamella = across > 0.45 && Math.abs(((y + 1) * 2 + across) % 1 - 0.5) < 0.1 ? 0.75 : 1;
  return [1, smoothstep(1, 0.78, across) * (0.72 + 0.28 * smoothstep(0.1, 0.8, across)) * groove * lamella];
});

export const pictures = { puff, flame, ring, tread, ...signs };

// ---- settings ----

// Straight lines through [time, value]; times are shares of the life.
export const curve = (...points) => {
  const slope = (from, to) => (from && to ? (to[1] - from[1]) / (to[0] - from[0]) : 0);
  return { keys: points.map((point, i) => ({ time: point[0], value: point[1], inTangent: slope(points[i - 1], point), outTangent: slope(point, points[i + 1]) })) };
};
export const fades = curve([0, 1], [1, 0]);
export const comesAndGoes = curve([0, 0], [0.25, 1], [1, 0]);

export const burst = (minimum, maximum = minimum, time = 0) => ({ rate: 0, bursts: [{ time, minimum, maximum }] });
export const once = (duration) => ({ duration, loops: false });

// An object of an effect. Effects wait until they are played.
export const part = (name, settings, { children = [], ...placement } = {}) => ({
  name, ...placement,
  components: settings ? [{ type: 'ParticleEffect', playsWhenActivated: false, ...settings }] : [],
  children,
});
