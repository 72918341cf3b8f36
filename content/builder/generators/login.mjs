// What stands and drives on the road of the login screen, drawn from meshes: seen from above at an angle, with the road
// running to the lower left.
import { createRequire } from 'node:module';
import { Mesh, circle, normalOf } from '../lib/mesh.mjs';
import { add, clamp, colour, dot, mix, normalize, scale, yaw } from '../lib/vector.mjs';
import { figureOf } from './cars/index.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

export const sources = ['source/cars'];

const pitch = Math.asin(0.552); // so steep that the road rises by this on the picture
const pixelsPerMetre = 75 * 2; // for large displays
const samples = 4; // of a pixel, each way
const toSun = normalize([-0.75, 0.55, -0.35]);
const sunlight = scale(colour('#FFD9A8'), 1.2);
const ambient = scale(colour('#6A5FA6'), 1.2);

const slots = { paint: '#FF5A1F', glass: '#1B2548', dark: '#1B1D2B', lamp: '#FFF4D6', tail: '#D9142C', plate: '#F7F2E4', rim: '#D5DAE8', chrome: '#C7CDE0', strip: '#FFF4D6' };
const glowing = ['lamp', 'strip', 'tail'];

const toViewer = [0, Math.sin(pitch), -Math.cos(pitch)];
const sky = colour('#C4CCFF');

// How a surface that is turned this way shows a colour. Lacquer mirrors the sky, most where it is seen from the side, which
// gives black cars their shape; it takes on the colour beneath it.
const lightOn = (normal, gloss) => {
  const light = mix(ambient, sunlight, clamp(dot(normal, toSun) * 0.9 + 0.25, 0, 1));
  const facing = clamp(dot(normal, toViewer), 0, 1);
  const share = gloss * (0.2 + 0.5 * (1 - facing) ** 3) * clamp((2 * facing * normal[1] - toViewer[1]) * 2 + 0.5, 0.4, 1);
  return (own) => {
    const most = Math.max(...own, 0.01);
    return own.map((part, i) => clamp(part * light[i] * (1 - share * 0.6) + sky[i] * share * (0.3 + (0.7 * part) / most), 0, 1));
  };
};
const litColour = (slot, tint, lit) => {
  const own = (slots[slot] ? colour(slots[slot]) : [1, 1, 1]).map((part, i) => part * (Array.isArray(tint[0]) ? tint[0] : tint)[i]);
  return glowing.includes(slot) ? own : lit(own);
};

// Each pixel shows what is nearest, and is the mean of several samples. Polygons with a `paintAt` ask it for their colour
// at a place of their `uvs`; `gloss`, from 0 to 1, is that of lacquer.
export function toPng(mesh, perMetre = pixelsPerMetre) {
  const unit = perMetre * samples;
  const view = ([x, y, z]) => [x * unit, -(z * Math.sin(pitch) + y * Math.cos(pitch)) * unit, y * Math.sin(pitch) - z * Math.cos(pitch)];
  const triangles = mesh.polygons.flatMap(({ slot, colour: tint, points, normals, uvs, paintAt, gloss = 0 }) => {
    const lit = lightOn(normals ? normalize(normals.reduce(add)) : normalOf(points), gloss);
    const fill = paintAt ? null : litColour(slot, tint, lit);
    const corners = points.map((point, i) => [...view(point), ...(paintAt ? uvs[i] : [])]);
    return corners.slice(2).map((corner, i) => ({ fill, lit, paintAt, corners: [corners[0], corners[i + 1], corner] }));
  });
  const all = triangles.flatMap(({ corners }) => corners);
  const [left, top] = [0, 1].map((axis) => Math.floor(Math.min(...all.map((corner) => corner[axis]))) - samples);
  const [width, height] = [0, 1].map((axis) => Math.ceil((Math.max(...all.map((corner) => corner[axis])) - [left, top][axis]) / samples) + 1);
  const nearest = new Float32Array(width * height * samples * samples).fill(-Infinity);
  const colours = new Array(nearest.length);
  for (const { fill, lit, paintAt, corners: [a, b, c] } of triangles) {
    const area = (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
    if (area <= 0) continue; // seen from behind
    for (let y = Math.floor(Math.min(a[1], b[1], c[1])); y <= Math.max(a[1], b[1], c[1]); y += 1)
      for (let x = Math.floor(Math.min(a[0], b[0], c[0])); x <= Math.max(a[0], b[0], c[0]); x += 1) {
        const shareB = ((x - a[0]) * (c[1] - a[1]) - (y - a[1]) * (c[0] - a[0])) / area;
        const shareC = ((b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0])) / area;
        if (shareB < 0 || shareC < 0 || shareB + shareC > 1) continue;
        const between = (axis) => a[axis] + (b[axis] - a[axis]) * shareB + (c[axis] - a[axis]) * shareC;
        const depth = between(2);
        const place = (y - top) * width * samples + x - left;
        if (depth <= nearest[place]) continue;
        nearest[place] = depth;
        colours[place] = fill ?? lit(paintAt([between(3), between(4)]));
      }
  }
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      const inside = [];
      for (let i = 0; i < samples * samples; i += 1) {
        const sample = colours[(y * samples + Math.floor(i / samples)) * width * samples + x * samples + (i % samples)];
        if (sample) inside.push(sample);
      }
      const mean = inside.length ? scale(inside.reduce(add), 1 / inside.length) : [0, 0, 0];
      png.data.set([...mean.map((part) => Math.round(part * 255)), Math.round((inside.length / samples ** 2) * 255)], (y * width + x) * 4);
    }
  return PNG.sync.write(png);
}

const ring = (radius, y, sides = 6, squeeze = 1) => circle(radius, sides, y).map(([x, height, z]) => [x, height, z * squeeze]);
const post = (mesh, height) => mesh.loft('', colour('#58608C'), [ring(0.09, 0), ring(0.05, height)]);

const things = {
  lamp: () => {
    const arm = new Mesh().box('', colour('#58608C'), [-0.04, 3.4, -0.04], [0.04, 3.48, 1.2]).box('lamp', [1, 1, 1], [-0.12, 3.3, 0.7], [0.12, 3.4, 1.3]);
    return post(new Mesh(), 3.4).append(arm.standing([0, 0, 0], 135)); // over the road
  },
  boxLamp: () => post(new Mesh(), 2.2).box('lamp', [1, 0.9, 0.7], [-0.2, 2.2, -0.2], [0.2, 2.65, 0.2]).box('', colour('#FF6B2C'), [-0.27, 2.65, -0.27], [0.27, 2.75, 0.27]),
  bin: () => new Mesh().loft('', colour('#1CC8B7'), [ring(0.26, 0, 8), ring(0.33, 0.85, 8)]).loft('', colour('#FFC93C'), [ring(0.36, 0.85, 8), ring(0.3, 0.98, 8)]),
  rock: () => new Mesh().loft('', colour('#8A83B8'), [ring(0.75, 0, 7, 0.8), ring(0.7, 0.35, 7, 0.7), ring(0.3, 0.75, 7, 0.8)]),
  bush: () => {
    const ball = (x, z, size) => new Mesh().loft('', colour('#2FA36B'), [ring(size * 0.7, 0, 7), ring(size, size * 0.5, 7), ring(size * 0.85, size * 1.1, 7), ring(size * 0.35, size * 1.5, 7)]).moved([x, 0, z]);
    return new Mesh().append(ball(0.5, 0.35, 0.5), ball(-0.45, 0.2, 0.6), ball(0.1, -0.3, 0.45));
  },
};

const picture = (width, height, pixel) => {
  const png = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) png.data.set([255, 255, 255, Math.round(clamp(pixel(x, y), 0, 1) * 255)], (y * width + x) * 4);
  return PNG.sync.write(png);
};

export async function build(write, read) {
  write('ui/pictures/login/dashes.png', picture(29 * 50, 16, (x, y) => (x % 50 < 25 && y > 3 && y < 12 ? 1 : 0)));
  write('ui/pictures/login/glow.png', picture(128, 128, (x, y) => (1 - Math.hypot(x - 63.5, y - 63.5) / 64) ** 2 * (Math.hypot(x - 63.5, y - 63.5) < 64)));
  const drivesToLowerLeft = (point) => yaw(point, 225);
  write('ui/pictures/login/car.png', toPng(figureOf(JSON.parse(read('source/cars/2-coupe.json'))).placed(drivesToLowerLeft)));
  for (const [name, make] of Object.entries(things)) write(`ui/pictures/login/${name}.png`, toPng(make()));
}
