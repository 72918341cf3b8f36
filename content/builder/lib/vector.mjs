// Points and directions are arrays [x, y, z] in the game's frame: x right, y up, z forward, metres.
export const add = (a, b) => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const sub = (a, b) => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const scale = (a, s) => [a[0] * s, a[1] * s, a[2] * s];
export const dot = (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
export const length = (a) => Math.hypot(a[0], a[1], a[2]);
export const normalize = (a) => scale(a, 1 / (length(a) || 1));
export const mixNumber = (a, b, t) => a + (b - a) * t;
export const mix = (a, b, t) => a.map((value, i) => mixNumber(value, b[i], t));
export const clamp = (value, low, high) => Math.min(high, Math.max(low, value));
export const smoothstep = (low, high, value) => {
  const t = clamp((value - low) / (high - low), 0, 1);
  return t * t * (3 - 2 * t);
};

// The value at `at` of a line through [[at, value], ...], which runs in growing order.
export function along(keys, at) {
  let i = 1;
  while (i < keys.length - 1 && keys[i][0] < at) i += 1;
  const [[from, a], [to, b]] = [keys[i - 1], keys[i]];
  return mixNumber(a, b, clamp((at - from) / (to - from), 0, 1));
}

// Turns about the up axis, clockwise seen from above, as the game's yaw does.
export function yaw(point, degrees) {
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return [point[0] * cos + point[2] * sin, point[1], -point[0] * sin + point[2] * cos];
}

export const colour = (hex) => [1, 3, 5].map((i) => parseInt(hex.slice(i, i + 2), 16) / 255);
export const shade = (rgb, factor) => rgb.map((part) => clamp(part * factor, 0, 1));

// The same numbers for the same seed, on every machine.
export class Random {
  constructor(seed) {
    this.state = 0x9e3779b9;
    for (const letter of String(seed)) this.state = Math.imul(this.state ^ letter.charCodeAt(0), 0x85ebca6b) >>> 0;
  }
  next() {
    this.state = (this.state + 0x6d2b79f5) >>> 0;
    let t = this.state;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  }
  between(low, high) { return low + (high - low) * this.next(); }
  integer(low, high) { return Math.floor(this.between(low, high + 1)); }
  pick(list) { return list[Math.floor(this.next() * list.length)]; }
  chance(probability) { return this.next() < probability; }
}
