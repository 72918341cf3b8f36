import { createRequire } from 'node:module';
import { circle, Mesh } from '../lib/mesh.mjs';
import { colour, shade } from '../lib/vector.mjs';
import { ramp } from './tracks/props.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// The shapes of what lies on the tracks: resources/PowerUps/NAME.mesh. Cars come from ahead, towards which a pickup looks.
// Slots: body is lit, light shines by itself, sign has the pickup's picture.

const dark = colour('#1B1D2B'), white = colour('#F4EFE6'), gold = colour('#FFC93C');
const [orange, purple, pink, cyan] = ['#FF7A2C', '#8C4BFF', '#FF4D8A', '#36D6FF'].map(colour);

// A convex outline of [x, y], clockwise as seen from ahead, with a front and a back.
function plate(mesh, slot, look, outline, depth, z = 0) {
  const [front, back] = [depth / 2, -depth / 2].map((side) => outline.map(([x, y]) => [x, y, z + side]));
  mesh.faceBoth(slot, look, ...front).faceBoth(slot, look, ...back);
  front.forEach((point, i) => {
    const next = (i + 1) % front.length;
    mesh.faceBoth(slot, shade(look, 0.7), point, front[next], back[next], back[i]);
  });
  return mesh;
}

// ---- pads ----

const [padWidth, padLength] = [3.6, 5.4];

// What lies under the arrows.
function pad(looks) {
  const mesh = new Mesh();
  const [x, z] = [padWidth / 2, padLength / 2];
  mesh.box('body', dark, [-x, -0.1, -z], [x, 0.04, z], { bottom: false });
  for (const side of [-1, 1]) mesh.box('light', looks[0], [side * x - 0.09, -0.1, -z], [side * x + 0.09, 0.1, z], { bottom: false });
  return mesh;
}

// Arrows on the road that show where one is pushed: 1 on, -1 back. Each has its part of a picture, so that light can run
// from one to the next.
function arrows(way, looks) {
  const mesh = new Mesh();
  const [count, thick, reach] = [3, 0.75, 0.95];
  for (let i = 0; i < count; i += 1) {
    const tip = ((i - 1) * 1.65 + 0.75) * way;
    for (const side of [-1, 1]) {
      const points = [[0, tip], [side * 1.45, tip - reach * way], [side * 1.45, tip - (reach + thick) * way], [0, tip - thick * way]];
      mesh.faceBoth('light', looks[i % looks.length], ...points.map(([across, along]) => [across, 0.07, -along]));
    }
  }
  mesh.polygons.forEach((polygon, i) => { polygon.uvs = polygon.points.map(() => [(Math.floor(i / 4) + 0.5) / count, 0.5]); });
  return mesh;
}

// Stands round the two pads of a changer.
function changerFrame() {
  const mesh = new Mesh();
  for (const side of [-1, 1])
    for (const [z, look] of [[padLength / 2, orange], [-padLength / 2, purple]]) {
      mesh.loft('body', white, [circle(0.2, 8, -0.1, [side * 2.1, z]), circle(0.14, 8, 0.5, [side * 2.1, z])]);
      mesh.loft('light', look, [circle(0.16, 8, 0.5, [side * 2.1, z]), circle(0.16, 8, 0.72, [side * 2.1, z])]);
    }
  return mesh;
}

function rampBase() {
  const { seen, touched } = ramp({ width: 3.6, length: 7.5, height: 0.95 });
  const looks = [dark, cyan];
  const turned = seen.standing([0, 0, 3.75], 180);
  const view = new Mesh();
  turned.polygons.forEach((polygon) => {
    const isStep = polygon.points.every((point) => Math.abs(point[0]) > 1.7) && Math.abs(polygon.points[0][0] - polygon.points[2][0]) > 1;
    const isBright = isStep && polygon.colour[0] > 0.5;
    const look = isStep ? looks[isBright ? 1 : 0] : shade(cyan, 0.6);
    view.polygons.push({ ...polygon, slot: isBright ? 'light' : 'body', colour: look });
  });
  return { view, touched: touched.standing([0, 0, 3.75], 180) };
}

// ---- what floats; its middle is at 0 ----

function bomb() {
  const mesh = new Mesh();
  const [radius, rings] = [0.62, 7];
  const ring = (i) => circle(Math.sin((i / rings) * Math.PI) * radius + 0.001, 12, -Math.cos((i / rings) * Math.PI) * radius);
  for (let i = 0; i < rings; i += 1) mesh.loft(i === 3 ? 'light' : 'body', i === 3 ? colour('#FF3B30') : dark, [ring(i), ring(i + 1)], { top: false });
  for (const [x, y, z] of [[1, 0.35, 0], [-1, 0.35, 0], [0, 0.35, 1], [0, 0.35, -1], [0.7, -0.5, 0.7], [-0.7, -0.5, 0.7], [0.7, -0.5, -0.7], [-0.7, -0.5, -0.7], [0, 1, 0]]) {
    const size = radius / Math.hypot(x, y, z);
    const at = (far) => [x, y, z].map((part) => part * size * far);
    mesh.beam('body', colour('#4A4C68'), at(0.95), at(1.28), 0.14).beam('light', orange, at(1.28), at(1.38), 0.15);
  }
  return mesh;
}

// A disc with the picture on both sides.
function coin(look) {
  const mesh = new Mesh();
  const radius = 0.56;
  plate(mesh, 'body', look, circle(radius, 16).map(([x, , z]) => [x, z]), 0.12);
  const size = radius * 1.02;
  for (const side of [-1, 1]) mesh.picture('sign', [0, 0, 1, 1], ...[[-1, -1], [-1, 1], [1, 1], [1, -1]].map(([x, y]) => [x * size * -side, y * size, side * 0.075]));
  return mesh;
}

function bolt() {
  const look = colour('#FFE14A');
  const mesh = plate(new Mesh(), 'light', look, [[0.12, 0.75], [0.3, 0.75], [0.1, 0.02], [-0.42, -0.06]], 0.2);
  return plate(mesh, 'light', look, [[-0.1, 0.08], [0.42, 0.08], [-0.25, -0.75], [-0.1, -0.1]], 0.2);
}

function plus() {
  const look = colour('#6DFA4A');
  return new Mesh().box('light', look, [-0.2, -0.62, -0.14], [0.2, 0.62, 0.14]).box('light', shade(look, 0.92), [-0.62, -0.2, -0.139], [0.62, 0.2, 0.139]);
}

function key() {
  const mesh = new Mesh();
  const ring = circle(0.36, 10, 0, [0, 0]), hole = circle(0.17, 10, 0, [0, 0]);
  ring.forEach((_, i) => {
    const next = (i + 1) % ring.length;
    plate(mesh, 'light', gold, [ring[i], ring[next], hole[next], hole[i]].map(([x, , z]) => [x, z + 0.48]), 0.16);
  });
  return mesh.box('light', gold, [-0.08, -0.75, -0.08], [0.08, 0.14, 0.08]).box('light', gold, [0.08, -0.75, -0.07], [0.34, -0.6, 0.07]).box('light', gold, [0.08, -0.5, -0.07], [0.26, -0.36, 0.07]);
}

function mysteryBox() {
  const mesh = new Mesh();
  const size = 0.85;
  mesh.box('body', purple, [-size, -size, -size], [size, size, size]);
  const [low, high] = [size - 0.12, size + 0.05];
  for (const a of [-1, 1])
    for (const b of [-1, 1]) {
      const span = (from) => [Math.min(from * low, from * high), Math.max(from * low, from * high)];
      const [[x0, x1], [y0, y1]] = [span(a), span(b)];
      mesh.box('light', gold, [x0, y0, -high], [x1, y1, high]).box('light', gold, [x0, -high, y0], [x1, high, y1]).box('light', gold, [-high, x0, y0], [high, x1, y1]);
    }
  // A question mark on each side.
  for (let side = 0; side < 4; side += 1) {
    const mark = new Mesh();
    for (const [x0, y0, x1, y1] of [[-0.3, 0.35, 0.3, 0.5], [0.15, 0.05, 0.3, 0.35], [-0.07, -0.08, 0.3, 0.05], [-0.07, -0.25, 0.08, -0.08], [-0.07, -0.5, 0.08, -0.36]])
      mark.box('light', white, [x0, y0, size], [x1, y1, size + 0.04]);
    mesh.append(mark.mirrored().standing([0, 0, 0], side * 90));
  }
  return mesh;
}

function card() {
  const mesh = new Mesh().box('body', orange, [-0.62, -0.42, -0.05], [0.62, 0.42, 0.05]).box('light', gold, [-0.63, 0.18, -0.06], [0.63, 0.3, 0.06]);
  for (const side of [-1, 1]) mesh.picture('sign', [0, 0, 1, 1], ...[[-1, -1], [-1, 1], [1, 1], [1, -1]].map(([x, y]) => [x * 0.28 * -side, y * 0.28 - 0.1, side * 0.07]));
  return mesh;
}

function gate() {
  const mesh = new Mesh();
  const sides = 20;
  const at = (i, radius, z) => [Math.sin((i / sides) * Math.PI * 2) * radius, Math.cos((i / sides) * Math.PI * 2) * radius + 1.9, z];
  for (let i = 0; i < sides; i += 1) {
    const look = i % 2 ? purple : cyan;
    for (const z of [0.2, -0.2]) mesh.faceBoth('light', look, at(i, 2.5, z), at(i + 1, 2.5, z), at(i + 1, 2.15, z), at(i, 2.15, z));
    for (const radius of [2.15, 2.5]) mesh.faceBoth('light', shade(look, 0.7), at(i, radius, 0.2), at(i + 1, radius, 0.2), at(i + 1, radius, -0.2), at(i, radius, -0.2));
  }
  return mesh;
}

// What turns in a teleport's gate: arms of light that wind to the middle.
function whirl() {
  const mesh = new Mesh();
  const [arms, steps] = [5, 9];
  const at = (arm, way, wide) => {
    const angle = ((arm + wide) / arms) * Math.PI * 2 + way * 2.6;
    return [Math.sin(angle) * way * 1.06, Math.cos(angle) * way * 1.06, 0];
  };
  for (let arm = 0; arm < arms; arm += 1)
    for (let i = 0; i < steps; i += 1) {
      const [near, far] = [i / steps, (i + 1) / steps], look = arm % 2 ? purple : cyan;
      const light = (way) => [...look, 0.75 * Math.sin(Math.PI * Math.min(1, way + 0.08))];
      mesh.faceBoth('whirl', [light(near), light(far), light(far), light(near)], at(arm, near, 0), at(arm, far, 0), at(arm, far, 0.55), at(arm, near, 0.55));
    }
  return mesh;
}

function halo() {
  const mesh = new Mesh();
  const sides = 28;
  const at = (i, radius) => [Math.sin((i / sides) * Math.PI * 2) * radius, Math.cos((i / sides) * Math.PI * 2) * radius, 0];
  for (let i = 0; i < sides; i += 1) mesh.faceBoth('whirl', [...cyan, 0.5], at(i, 2.56), at(i + 1, 2.56), at(i + 1, 2.66), at(i, 2.66));
  return mesh;
}

function canister(look) {
  const mesh = new Mesh();
  const bottle = [[0.2, -0.62], [0.28, -0.56], [0.28, 0.3], [0.2, 0.46], [0.09, 0.54], [0.09, 0.62]].map(([radius, y]) => circle(radius, 10, y));
  mesh.loft('light', look, bottle, { bottom: true });
  mesh.loft('body', white, [circle(0.295, 10, -0.25), circle(0.295, 10, 0.1)]);
  mesh.loft('body', dark, [circle(0.14, 8, 0.6), circle(0.14, 8, 0.72)], { bottom: true });
  return mesh.standing([0, 0, 0], 0, 1.25);
}

// One bright arrow among dimmer ones.
function runningLight() {
  const png = new PNG({ width: 48, height: 4 });
  for (let i = 0; i < 48 * 4; i += 1) {
    const light = i % 48 < 16 ? 255 : 150;
    png.data.set([light, light, light, 255], i * 4);
  }
  return PNG.sync.write(png);
}

export async function build(write) {
  write('resources/PowerUps/runningLight.png', runningLight());
  const jump = rampBase();
  const shapes = {
    boost: pad([orange]), boostArrows: arrows(1, [orange, colour('#FFA02C'), gold]), drag: pad([purple]), dragArrows: arrows(-1, [purple, pink]), changer: changerFrame(), ramp: jump.view, rampTouched: jump.touched,
    bomb: bomb(), key: key(), box: mysteryBox(), gate: gate(), whirl: whirl(), halo: halo(), bolt: bolt(), plus: plus(), card: card(),
    zc: coin(colour('#C47A10')), qp: coin(colour('#0C7F80')), nitrous1: canister(colour('#FF3CF0')), nitrous2: canister(colour('#3CF04A')),
  };
  for (const [name, mesh] of Object.entries(shapes)) write(`resources/PowerUps/${name}.mesh`, mesh.toFile());
}
