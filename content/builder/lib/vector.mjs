// Calculations with points, colours and numbers, and random numbers that are the same in every build.
//
// Points and directions are arrays [x, y, z] in metres: x to the right, y up, z forward.
// Colours are arrays [red, green, blue] from 0 to 1.

// ---- Points and directions ----

export const add = (a, b) => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const sub = (a, b) => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const scale = (vector, factor) => [vector[0] * factor, vector[1] * factor, vector[2] * factor];
export const dot = (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
export const length = (vector) => Math.hypot(vector[0], vector[1], vector[2]);
export const normalize = (vector) => scale(vector, 1 / (length(vector) || 1));

// Rotates a point about the y axis, clockwise as seen from above. The game's yaw angles have the same direction.
export function yaw([x, y, z], degrees) {
  const angle = (degrees * Math.PI) / 180;
  const sin = Math.sin(angle);
  const cos = Math.cos(angle);
  return [x * cos + z * sin, y, -x * sin + z * cos];
}

// ---- Numbers between others ----

export const clamp = (value, low, high) => Math.min(high, Math.max(low, value));

// Returns `a` if `share` is 0, `b` if it is 1, and a value between them otherwise. `mix` does the same for points and colours.
export const mixNumber = (a, b, share) => a + (b - a) * share;
export const mix = (a, b, share) => a.map((value, i) => mixNumber(value, b[i], share));

// Rises smoothly from 0, where `value` is `low`, to 1, where it is `high`.
export function smoothstep(low, high, value) {
  const share = clamp((value - low) / (high - low), 0, 1);
  return share * share * (3 - 2 * share);
}

// Returns the height of a curve at `x`. The curve is made of straight lines between `points`, which are [x, height], sorted by x.
// It is level before the first point and after the last one.
export function along(points, x) {
  let next = 1;
  while (next < points.length - 1 && points[next][0] < x) next += 1;
  const [previousX, previousHeight] = points[next - 1];
  const [nextX, nextHeight] = points[next];
  return mixNumber(previousHeight, nextHeight, clamp((x - previousX) / (nextX - previousX), 0, 1));
}

// ---- Colours ----

// Converts a colour like '#FF8800'.
export const colour = (hex) => [1, 3, 5].map((start) => parseInt(hex.slice(start, start + 2), 16) / 255);

// Makes a colour darker (`factor` below 1) or lighter (above 1).
export const shade = (rgb, factor) => rgb.map((part) => clamp(part * factor, 0, 1));

// ---- Random numbers ----

// Gives the same numbers for the same seed on every machine, so that the content is the same in every build.
// The algorithm is Mulberry32.
export class Random {
  constructor(seed) {
    this.state = 0x9e3779b9;
    for (const letter of String(seed)) this.state = Math.imul(this.state ^ letter.charCodeAt(0), 0x85ebca6b) >>> 0;
  }

  // Returns a number from 0 up to, but not including, 1.
  next() {
    this.state = (this.state + 0x6d2b79f5) >>> 0;
    let mixed = this.state;
    mixed = Math.imul(mixed ^ (mixed >>> 15), mixed | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  }

  between(low, high) { return low + (high - low) * this.next(); }
  integer(low, high) { return Math.floor(this.between(low, high + 1)); } // can also return `high`
  pick(list) { return list[Math.floor(this.next() * list.length)]; }
  chance(probability) { return this.next() < probability; }
}
