import { circle, Mesh } from '../lib/mesh.mjs';
import { carFiles } from '../lib/sources.mjs';
import { colour } from '../lib/vector.mjs';
import { figureOf } from './cars/index.mjs';
import { toPng } from './login.mjs';
import { renderSigns } from './tracks/posters.mjs';

// What the shop sells, and what crates hold: small models, drawn as pictures. The backend serves them, since it says what
// there is; only the blueprints of cars are the client's own.
export const sources = ['source/cars'];

const flat = (outline, y, scale) => outline.map(([x, z]) => [x * scale, y, z * scale]);
const bolt = [[[0.25, 1], [0.12, -0.12], [-0.5, -0.12]], [[-0.12, 0.12], [0.5, 0.12], [-0.25, -1]]];
const starOf = (points, inner) => Array.from({ length: points }, (_, i) => {
  const at = (turn, radius) => [Math.sin(turn * Math.PI / points) * radius, Math.cos(turn * Math.PI / points) * radius];
  return [[0, 0], at(i * 2 - 1, inner), at(i * 2, 0.95), at(i * 2 + 1, inner)];
});
const star = starOf(5, 0.42);
const gem = [[[-0.8, 0.2], [-0.4, 0.75], [0.4, 0.75], [0.8, 0.2]], [[-0.8, 0.1], [0.8, 0.1], [0, -0.9]]];
const currencies = { // as the balances show them, see emblems.mjs
  zc: [['#FFEE7A', '#D98A14', '#B86A08'], bolt], li: [['#D070FF', '#7C2A9E', '#5E1C86'], starOf(4, 0.34)], qp: [['#3FE0CF', '#0E8685', '#085E60'], gem],
};

function coin(currency, size = 1) {
  const [[face, edge, sign], shapes] = currencies[currency];
  const ring = (radius, y) => circle(radius * size, 28, y * size);
  const mesh = new Mesh().loft('', colour(edge), [ring(0.5, 0), ring(0.5, 0.11)], { topColour: colour(face) }).loft('', colour(edge), [ring(0.4, 0.111), ring(0.4, 0.112)], { topColour: colour(edge) });
  mesh.loft('', colour(face), [ring(0.37, 0.113), ring(0.37, 0.114)], { topColour: colour(face) });
  for (const shape of shapes) mesh.face('', colour(sign), ...flat(shape, 0.12 * size, 0.32 * size));
  return mesh;
}

// Stacks of so many coins, from the back to the front.
export function coins(currency, stacks) {
  const mesh = new Mesh();
  for (const [x, z, count] of stacks)
    for (let i = 0; i < count; i += 1) mesh.append(coin(currency).moved([x + Math.sin(i * 2.3 + x) * 0.035, i * 0.125, z + Math.cos(i * 1.7 + z) * 0.035]));
  return mesh;
}
export const heaps = [
  [[0, 0, 2], [-0.75, -0.45, 1]], [[-0.5, 0.4, 4], [0.5, 0.3, 3], [0, -0.55, 2]], [[-0.9, 0.5, 5], [0.15, 0.75, 8], [1.05, 0.35, 4], [-0.35, -0.45, 3], [0.7, -0.6, 2]],
];

export function crate([body, dark, band]) {
  const mesh = new Mesh();
  const [wide, deep, high] = [0.85, 0.6, 0.78];
  const box = (tint, from, to) => mesh.box('', colour(tint), from, to);
  box(body, [-wide, 0, -deep], [wide, high, deep]);
  for (const y of [0.26, 0.52]) box(dark, [-wide - 0.004, y - 0.015, -deep - 0.004], [wide + 0.004, y + 0.015, deep + 0.004]);
  mesh.loft('', colour(body), [[high, 0.05], [high + 0.1, 0.05], [high + 0.3, -0.16]].map(([y, out]) => [[-1, -1], [-1, 1], [1, 1], [1, -1]].map(([x, z]) => [x * (wide + out), y, z * (deep + out)])));
  for (const x of [-0.62, 0.62]) {
    box(band, [x - 0.1, 0, -deep - 0.03], [x + 0.1, high, deep + 0.03]);
    mesh.loft('', colour(band), [[high, 0.09], [high + 0.13, 0.09], [high + 0.33, -0.14]].map(([y, out]) => [[-1, -1], [-1, 1], [1, 1], [1, -1]].map(([side, z]) => [x + side * 0.11, y, z * (deep + out)])));
  }
  box(band, [-0.17, high - 0.26, -deep - 0.1], [0.17, high + 0.13, -deep]);
  return mesh.box('lamp', [1, 1, 1], [-0.06, high - 0.14, -deep - 0.12], [0.06, high + 0.02, -deep - 0.09]).standing([0, 0, 0], 28);
}

export const crates = [['#A9B4D8', '#6D79A6', '#FF8A3D'], ['#3F6FD9', '#1F3A8A', '#2FE6D2'], ['#8A5BD1', '#4A2A96', '#FFC93C']]; // by their types

// A card that stands upright, with a sign on its front.
function card([ground, edge, sign], shapes, scale = 0.4) {
  const mesh = new Mesh().box('', colour(edge), [-0.62, 0, -0.05], [0.62, 1.5, 0.05]).box('', colour(ground), [-0.55, 0.07, -0.07], [0.55, 1.43, -0.05]);
  for (const shape of shapes) mesh.face('', colour(sign), ...shape.map(([x, y]) => [x * scale, 0.78 + y * scale, -0.08]));
  return mesh.standing([0, 0, 0], 22);
}
const bar = (x0, y0, x1, y1, half = 0.1) => {
  const long = Math.hypot(x1 - x0, y1 - y0);
  const [x, y] = [((y1 - y0) / long) * half, (-(x1 - x0) / long) * half];
  return [[x0 - x, y0 - y], [x1 - x, y1 - y], [x1 + x, y1 + y], [x0 + x, y0 + y]];
};
// White on blue, as on a drawing board.
const drawn = { paint: '#7FC4FF', glass: '#E6F7FF', dark: '#3F78C8', lamp: '#FFFFFF', tail: '#CFEBFF', plate: '#FFFFFF', rim: '#D5EEFF', chrome: '#FFFFFF', strip: '#FFFFFF' };
function blueprint(car) {
  const mesh = figureOf(car);
  mesh.polygons = mesh.polygons.map((polygon) => ({ ...polygon, slot: '', colour: colour(drawn[polygon.slot] ?? '#3F78C8') }));
  return mesh.standing([0, 0, 0], 215);
}

// ---- grounds of cards ----

const linear = (...stops) => `<defs><linearGradient id="g" x2="0" y2="1">${stops.map((stop, i) => `<stop offset="${i / (stops.length - 1)}" stop-color="${stop}"/>`).join('')}</linearGradient></defs>`;
const shone = (...stops) => renderSigns(256, 256, `${linear(...stops)}<rect width="256" height="256" fill="url(#g)"/><path d="M0 150L170 0H236L0 208ZM0 232L262 0H290L0 256Z" fill="#FFFFFF" opacity="0.07"/>`);
const glow = (alpha) => `<defs><radialGradient id="r"><stop stop-color="#FFFFFF" stop-opacity="${alpha}"/><stop offset="1" stop-color="#FFFFFF" stop-opacity="0"/></radialGradient></defs>`;
const ray = (i) => `<path d="M256 256L${256 + Math.sin((i * Math.PI) / 8) * 256} ${256 + Math.cos((i * Math.PI) / 8) * 256}L${256 + Math.sin(((i + 1) * Math.PI) / 8) * 256} ${256 + Math.cos(((i + 1) * Math.PI) / 8) * 256}Z" fill="url(#r)"/>`;
const grid = Array.from({ length: 24 }, (_, i) => `<path d="M${i * 16} 0V512M0 ${i * 16 + 128 * (i % 2)}H512" stroke="#BFE6FF" stroke-opacity="${i % 4 ? 0.12 : 0.3}" stroke-width="1.5"/>`).join('');
const grounds = {
  'card-1': shone('#5468D8', '#2A3788'), 'card-2': shone('#A85BD8', '#5A2C98'), 'card-3': shone('#D0488E', '#7A2070'), 'card-4': shone('#1CC8B7', '#0C6F74'), 'card-5': shone('#FF9A4A', '#C8322E'),
  'card-back': shone('#35417E', '#171D3D'), blueprint: renderSigns(360, 512, `${linear('#2F7BD8', '#154A9E')}<rect width="360" height="512" fill="url(#g)"/>${grid}`),
  night: shone('#3A2F78', '#12162E', '#0A0D20'), glow: renderSigns(128, 128, `${glow(0.5)}<circle cx="64" cy="64" r="64" fill="url(#r)"/>`),
  rays: renderSigns(512, 512, `<defs><radialGradient id="r" gradientUnits="userSpaceOnUse" cx="256" cy="256" r="250"><stop stop-color="#FFE9A8" stop-opacity="0.85"/><stop offset="1" stop-color="#FFC93C" stop-opacity="0"/></radialGradient></defs>${[0, 2, 4, 6, 8, 10, 12, 14].map(ray).join('')}`),
};

export async function build(write, read) {
  for (const [name, picture] of Object.entries(grounds)) write(`ui/pictures/shop/${name}.png`, picture);
  const picture = (name, mesh, perMetre) => write(`served/pictures/shop/${name}.png`, toPng(mesh, perMetre));
  for (const currency of Object.keys(currencies)) heaps.forEach((heap, i) => picture(`${currency}-${i + 1}`, coins(currency, heap), 120));
  crates.forEach((look, i) => picture(`crate-${i}`, crate(look), 170));
  picture('pass', card(['#FFC93C', '#B9660A', '#FFFFFF'], star), 170);
  picture('no-ads', card(['#F4ECE4', '#F0384B', '#F0384B'], [bar(-0.8, -0.8, 0.8, 0.8, 0.13), bar(-0.8, 0.8, 0.8, -0.8, 0.13)]), 170);
  for (const file of carFiles())
    write(`ui/pictures/blueprint-${parseInt(file)}.png`, toPng(blueprint(JSON.parse(read(`source/cars/${file}`))), 80));
}
