import { createRequire } from 'node:module';
import { Random } from '../../lib/vector.mjs';
import { renderSigns } from './posters.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// One picture with the walls of all houses: strips as high as a storey, which go on without end to both sides. Its
// alpha says what a place is, see the shader "facade".
const [width, height] = [2048, 1024];
const wall = 0, own = 1, pane = 2, lit = 3; // painted like the house; of its own colour; glass; glass with light behind it

// [top, height] in pixels, and how many bays there are side by side
const strips = {
  shops: [0, 192, 8], lobby: [192, 192, 8],
  house: [384, 128, 16], french: [512, 128, 16], office: [640, 128, 16], piers: [768, 128, 32], rooms: [896, 128, 12],
};

// [left, top, right, bottom] for `bays` of a strip, from one of them on.
export function facade(kind, bays, first = 0) {
  const [top, high, count] = strips[kind];
  const inside = 0.75; // pixels: no line of the neighbour shows
  return [first / count, (top + inside) / height, (first + bays) / count, (top + high - inside) / height];
}

// Shapes are drawn twice: as they look, and as what they are.
class Drawing {
  looks = [];
  kinds = [];
  shape(kind, fill, svg) {
    this.looks.push(svg(`fill="${fill}"`));
    this.kinds.push(svg(`fill="rgb(${kind * 85},${kind * 85},${kind * 85})"`));
    return this;
  }
  box(kind, fill, x, y, w, h, round = 0) { return this.shape(kind, fill, (paint) => `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${round}" ${paint}/>`); }
  path(kind, fill, d) { return this.shape(kind, fill, (paint) => `<path d="${d}" ${paint}/>`); }
  dot(kind, fill, x, y, radius, high = radius) { return this.shape(kind, fill, (paint) => `<ellipse cx="${x}" cy="${y}" rx="${radius}" ry="${high}" ${paint}/>`); }
  text(kind, fill, x, y, size, words) { return this.shape(kind, fill, (paint) => `<text x="${x}" y="${y}" font-size="${size}" text-anchor="middle" ${paint}>${words}</text>`); }
}

const frame = '#F3EBE2', frameShade = '#B9AEB4', dark = '#1D2440', stone = '#D9CEC8';
const warmRooms = ['#FFD88A', '#FFC36B', '#FFE7B0', '#FFB45E', '#FFDFA0'];
const dimRooms = ['#2B3560', '#333B66', '#262E55', '#3A4470'];
const curtains = ['#F1E3D2', '#E98BA6', '#7FB5D8', '#F0C46A', '#B7D3A0', '#D97A5A'];
const greens = ['#3F9A5B', '#57A84E', '#2F8A66'];
const flowers = ['#F0384B', '#FFC93C', '#FF7AA8', '#FFFFFF'];

function room(drawing, random, x, y, w, h, chance = 0.42) {
  const isLit = random.chance(chance);
  drawing.box(isLit ? lit : pane, isLit ? random.pick(warmRooms) : random.pick(dimRooms), x, y, w, h);
  return isLit;
}

function plaster(drawing, random, [top, high], lines = 4) {
  drawing.box(wall, '#F4F4F4', 0, top, width, high);
  for (let i = 1; i < lines; i += 1) drawing.box(wall, '#E6E6E6', 0, top + (high * i) / lines, width, 1.5);
  drawing.box(wall, '#FFFFFF', 0, top + high - 7, width, 7).box(wall, '#C4C4C8', 0, top, width, 6).box(wall, '#DDDDE0', 0, top + 6, width, 5); // a ledge and its shadow
  for (let i = 0; i < 26; i += 1) drawing.box(wall, random.pick(['#EBEBEB', '#FCFCFC']), random.between(0, width - 50), top + random.between(14, high - 22), random.between(14, 44), random.between(4, 10));
}

// Sash windows, each lived in by somebody else.
function houseWindow(drawing, random, x, top, { w = 54, y = 30, h = 70, hasRail = false }) {
  const left = x - w / 2;
  drawing.box(wall, '#BDBDC4', left - 5, top + y + 2, w + 14, h + 9).box(own, frame, left - 6, top + y - 7, w + 12, h + 12).box(own, frameShade, left - 2, top + y - 2, w + 4, 3);
  const isLit = room(drawing, random, left, top + y, w, h);
  const kind = isLit ? lit : pane;
  const cloth = random.pick(curtains);
  const hung = random.next();
  if (hung < 0.4) {
    for (const side of [0, 1]) drawing.path(kind, cloth, side ? `M${left + w} ${top + y}h${-w * 0.34}q${w * 0.08} ${h * 0.5} ${w * 0.2} ${h}h${w * 0.14}z` : `M${left} ${top + y}h${w * 0.34}q${-w * 0.08} ${h * 0.5} ${-w * 0.2} ${h}h${-w * 0.14}z`);
  } else if (hung < 0.65) {
    const down = random.between(0.25, 0.8) * h;
    drawing.box(own, cloth, left, top + y, w, down);
    for (let line = 5; line < down; line += 6) drawing.box(own, '#00000022', left, top + y + line, w, 1.5);
  } else if (isLit) {
    drawing.box(lit, '#A8623C', left + w * 0.55, top + y + h * 0.2, w * 0.26, h * 0.22).dot(lit, '#FFF6DC', left + w * 0.28, top + y + h * 0.34, 6, 5).box(lit, '#8A5638', left + w * 0.1, top + y + h * 0.74, w * 0.6, h * 0.26);
  }
  drawing.box(own, frame, x - 1.6, top + y, 3.2, h).box(own, frame, left, top + y + h * (hasRail ? 0.28 : 0.46), w, 3);
  if (hasRail) {
    for (let rail = left - 4; rail <= left + w + 4; rail += 6) drawing.box(own, dark, rail, top + y + h * 0.56, 1.8, h * 0.44 + 2);
    drawing.box(own, dark, left - 7, top + y + h * 0.55, w + 14, 3).box(own, frameShade, left - 9, top + y + h + 2, w + 18, 5);
  } else {
    drawing.box(own, frame, left - 9, top + y + h + 3, w + 18, 5).box(wall, '#B4B4BC', left - 7, top + y + h + 8, w + 16, 4);
    if (random.chance(0.3)) {
      drawing.box(own, '#9A5A3C', left - 2, top + y + h - 5, w + 4, 9);
      for (let i = 0; i < 9; i += 1) drawing.dot(own, random.pick(i % 2 ? greens : flowers), left + 2 + i * (w / 8.5), top + y + h - 7 - random.between(0, 4), 4.5);
    }
  }
}

function house(drawing, random) {
  plaster(drawing, random, strips.house);
  for (let i = 0; i < 16; i += 1) houseWindow(drawing, random, 64 + i * 128, strips.house[0], {});
  plaster(drawing, random, strips.french, 6);
  for (let i = 0; i < 16; i += 1) houseWindow(drawing, random, 64 + i * 128, strips.french[0], { w: 62, y: 18, h: 96, hasRail: true });
}

function office(drawing, random) {
  const [top, high] = strips.office;
  drawing.box(wall, '#F2F2F2', 0, top, width, high).box(wall, '#FFFFFF', 0, top + 100, width, 6).box(wall, '#C9C9CF', 0, top + 14, width, 5).box(own, dark, 0, top + 19, width, 82);
  for (let i = 0; i < 32; i += 1) {
    const x = i * 64;
    const isLit = room(drawing, random, x + 2, top + 21, 60, 77, 0.34);
    if (isLit) {
      drawing.box(lit, '#FFFFFF', x + 8, top + 26, 20, 3).box(lit, '#FFFFFF', x + 36, top + 26, 18, 3).box(lit, '#7A6658', x + 4, top + 80, 56, 18);
      if (random.chance(0.6)) drawing.box(lit, '#3F6FD9', x + random.between(8, 36), top + 68, 15, 11).dot(lit, '#5A3F46', x + random.between(14, 48), top + 66, 5, 6);
    } else if (random.chance(0.45)) {
      drawing.box(own, random.pick(['#8B93B8', '#A5ABC6', '#727BA6']), x + 2, top + 21, 60, random.between(10, 52));
    }
  }
  for (let i = 0; i < 16; i += 1) drawing.box(own, '#8E95B4', i * 128 - 3, top + 18, 6, 84);
}

function piers(drawing, random) {
  const [top, high] = strips.piers;
  drawing.box(wall, '#F4F4F4', 0, top, width, high);
  for (let i = 0; i < 32; i += 1) {
    const x = i * 64;
    drawing.box(wall, '#B8B8C2', x + 14, top, 4, high).box(own, dark, x + 16, top, 36, high);
    const isLit = room(drawing, random, x + 18, top + 24, 32, high - 26, 0.26);
    if (isLit) drawing.box(lit, '#FFFFFF', x + 22, top + 30, 22, 3).box(lit, '#8A6A58', x + 18, top + high - 22, 32, 20);
    else if (random.chance(0.4)) drawing.box(own, '#7E87AE', x + 18, top + 24, 32, random.between(14, 60));
    drawing.box(own, '#4A5380', x + 18, top + 2, 32, 20).box(wall, '#FFFFFF', x + 52, top, 4, high);
  }
}

// Behind the balconies of a hotel.
function rooms(drawing, random) {
  const [top, high] = strips.rooms;
  drawing.box(wall, '#E9E9EC', 0, top, width, high).box(wall, '#B4B4BE', 0, top, width, 14);
  const bay = width / 12;
  for (let i = 0; i < 12; i += 1) {
    const x = i * bay + bay * 0.12, w = bay * 0.66;
    drawing.box(own, frame, x - 4, top + 18, w + 8, 108);
    const isLit = room(drawing, random, x, top + 22, w, 104, 0.4);
    const cloth = random.pick(curtains), kind = isLit ? lit : pane;
    drawing.box(kind, cloth, x, top + 22, w * random.between(0.1, 0.35), 104).box(kind, cloth, x + w * 0.84, top + 22, w * 0.16, 104);
    if (isLit) drawing.dot(lit, '#FFF6DC', x + w * 0.6, top + 58, 9, 7).box(lit, '#A8623C', x + w * 0.4, top + 92, w * 0.4, 34);
    drawing.box(own, frame, x + w / 2 - 2, top + 22, 4, 104).box(own, '#C9B9A0', x + w + 12, top + 46, 7, 12);
  }
}

// What the shops of the old town sell; goods(drawing, random, left, floor, width, height of the pane)
const rows = (drawing, random, x, floor, w, h, shelves, put) => {
  for (let shelf = 0; shelf < shelves; shelf += 1) {
    const y = floor - (h * shelf) / shelves;
    drawing.box(lit, '#8A5638', x, y - 4, w, 4);
    for (let at = x + 7; at < x + w - 6; at += 13) put(at, y - 4);
  }
};
const bottles = (drawing, random, at, y) => drawing.box(lit, random.pick(['#2F8A66', '#8A2F4B', '#D98A3C']), at - 3, y - 16, 7, 16, 2).box(lit, '#3B2A30', at - 1, y - 21, 3, 6);
const loaves = (drawing, random, at, y) => drawing.dot(lit, random.pick(['#C9803C', '#A8602C', '#E0A050']), at, y - 5, 7, 5);
const books = (drawing, random, at, y) => { for (const dx of [-6, -2, 2]) drawing.box(lit, random.pick(['#F0384B', '#3F6FD9', '#1C9C8F', '#7A5BE0', '#E8A02E']), at + dx, y - random.between(13, 20), 3.6, 20).box(lit, '#8A5638', at + dx, y, 4, 4); };
const fruit = (drawing, random, at, y) => { for (const [dx, dy] of [[-4, 4], [4, 4], [0, 10]]) drawing.dot(lit, random.pick(['#F0384B', '#FF8A2C', '#8ED14B', '#FFC93C']), at + dx, y - dy, 4.6); };
const screens = (drawing, random, at, y) => drawing.box(lit, dark, at - 6, y - 15, 12, 11).box(lit, random.pick(['#1CE8D5', '#FF7AA8', '#7AA8FF']), at - 5, y - 14, 10, 9);
const plants = (drawing, random, at, y) => { drawing.box(lit, '#C9643C', at - 4, y - 8, 8, 8); for (const dx of [-4, 0, 4]) drawing.dot(lit, random.pick([...greens, ...flowers.slice(0, 3)]), at + dx, y - 13 - random.between(0, 5), 4.5); };
const clothes = (drawing, random, x, floor, w, h) => {
  for (let at = x + 18; at < x + w - 8; at += 30) {
    const look = random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#7A5BE0', '#FF8A3D']);
    drawing.dot(lit, '#E8C9A8', at, floor - h * 0.78, 5, 6).path(lit, look, `M${at - 9} ${floor - h * 0.68}h18l3 ${h * 0.36}h-24z`).box(lit, dark, at - 6, floor - h * 0.33, 5, h * 0.3).box(lit, dark, at + 1, floor - h * 0.33, 5, h * 0.3);
  }
};
const table = (drawing, random, x, floor, w) => {
  for (let at = x + 22; at < x + w - 10; at += 44) {
    drawing.dot(lit, '#FFF6DC', at, floor - 78, 8, 6).box(lit, '#6B4336', at - 0.7, floor - 100, 1.4, 20).box(lit, '#6B4336', at - 14, floor - 26, 28, 4).box(lit, '#6B4336', at - 1.5, floor - 24, 3, 24);
    for (const dx of [-15, 15]) drawing.dot(lit, random.pick(['#5A3F46', '#8A5A3C', '#3A3048']), at + dx, floor - 46, 5.5, 6.5).box(lit, random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#F4ECE4']), at + dx - 7, floor - 40, 14, 27, 4);
  }
};
const onShelves = (count, put) => (drawing, random, x, floor, w, h) => rows(drawing, random, x, floor, w, h, count, (at, y) => put(drawing, random, at, y));
const shops = [
  ['MIRA BAKES', '#B5483A', '#FFE3B8', onShelves(3, loaves)], ['VELO VINO', '#2F4A3C', '#F0C46A', onShelves(4, bottles)],
  ['PAPER FOX', '#27407A', '#FFFFFF', onShelves(4, books)], ['LUNO CAFE', '#6B3A3A', '#FFE7B0', table],
  ['FRUTTI', '#3E8A4A', '#FFE14A', onShelves(3, fruit)], ['STITCH &amp; CO', '#54407E', '#FFD3E4', clothes],
  ['PIXEL BAR', '#12162E', '#1CE8D5', onShelves(3, screens)], ['FLORA', '#1E7A74', '#FFFFFF', onShelves(3, plants)],
];

function shopFronts(drawing, random) {
  const [top, high] = strips.shops;
  const bay = width / shops.length, foot = top + high;
  drawing.box(own, stone, 0, top, width, high);
  shops.forEach(([name, look, ink, goods], i) => {
    const x = i * bay;
    drawing.box(own, look, x + 14, top + 10, bay - 28, high - 10).box(own, '#00000040', x + 14, top + 43, bay - 28, 6); // wood around everything
    drawing.box(own, '#FFFFFF22', x + 18, top + 14, bay - 36, 26).text(lit, ink, x + bay / 2, top + 37, 29, name);
    const doorAt = i % 2 ? x + 24 : x + bay - 72, from = i % 2 ? x + 82 : x + 24, w = bay - 106, floor = foot - 30, h = 108;
    drawing.box(own, '#00000055', from - 3, floor - h - 3, w + 6, h + 6).box(lit, random.pick(warmRooms), from, floor - h, w, h);
    goods(drawing, random, from, floor, w, h);
    drawing.box(own, look, from + w / 2 - 2, floor - h, 4, h).box(own, look, from, floor - h + 22, w, 3).box(own, '#FFFFFF30', from, floor + 5, w, 3).box(own, '#00000030', from, floor + 10, w, 14);
    drawing.box(own, '#00000070', doorAt - 3, foot - 138, 54, 138).box(own, look, doorAt, foot - 135, 48, 135).box(own, '#FFFFFF26', doorAt, foot - 135, 48, 3);
    drawing.box(lit, '#FFC36B', doorAt + 7, foot - 108, 34, 74).box(lit, '#7A4A38', doorAt + 7, foot - 52, 34, 18).box(lit, '#FFE7B0', doorAt + 4, foot - 131, 40, 16);
    drawing.box(own, '#FFD98A', i % 2 ? doorAt + 43 : doorAt + 2, foot - 72, 3, 15).box(own, '#F4ECE4', doorAt + 14, foot - 94, 20, 9).box(own, '#00000038', doorAt + 7, foot - 27, 34, 20);
    // pillars of stone between the shops
    for (const [side, shadow] of [[x, '#F3E9E2'], [x + bay - 14, '#C3B5B4']]) drawing.box(own, shadow, side, top + 8, 14, high - 8).box(own, '#A89A9E', side, foot - 22, 14, 22);
  });
  drawing.box(own, '#F7EFE8', 0, top, width, 8).box(own, '#A99CA2', 0, top + 8, width, 3);
}

// The tall ground floors of towers and hotels.
function lobbies(drawing, random) {
  const [top, high] = strips.lobby;
  const bay = width / 8, foot = top + high;
  const names = ['OTTRIX', '', 'HOTEL', '', 'NIMBRO', '', 'GALLERY', ''];
  drawing.box(own, '#4A5070', 0, top, width, high);
  names.forEach((name, i) => {
    const x = i * bay;
    drawing.box(lit, ['#F7D9A0', '#FFE3B0', '#F5CC94'][i % 3], x + 12, top + 40, bay - 24, high - 48);
    drawing.box(lit, '#C99A6A', x + 12, foot - 40, bay - 24, 32).box(lit, '#FFFFFF', x + 30, top + 48, bay - 60, 3);
    if (name) {
      // a revolving door, and the desk
      drawing.box(own, '#2B3050', x + bay / 2 - 44, foot - 122, 88, 122).box(lit, '#FFF0CC', x + bay / 2 - 38, foot - 112, 34, 110).box(lit, '#FFF0CC', x + bay / 2 + 4, foot - 112, 34, 110).box(own, '#C9CEE0', x + bay / 2 - 8, foot - 70, 2.5, 22).box(own, '#C9CEE0', x + bay / 2 + 6, foot - 70, 2.5, 22);
      drawing.text(lit, '#FFFFFF', x + bay / 2, top + 33, 30, name);
    } else {
      for (let k = 0; k < 3; k += 1) {
        const at = x + 50 + k * 70;
        if (random.chance(0.6)) drawing.dot(lit, random.pick(['#5A3F46', '#8A5A3C']), at, foot - 72, 6, 7).path(lit, random.pick(['#3F4A86', '#B5483A', '#2C6E7F', '#12162E']), `M${at - 9} ${foot - 63}h18l-3 55h-12z`);
        else drawing.box(lit, '#8A5A48', at - 7, foot - 24, 14, 15).dot(lit, '#3F9A5B', at, foot - 40, 15, 19).dot(lit, '#57A84E', at - 5, foot - 46, 8, 10);
      }
      for (let k = 1; k < 3; k += 1) drawing.box(own, '#2B3050', x + 12 + ((bay - 24) * k) / 3 - 1.5, top + 40, 3, high - 48);
    }
    drawing.box(own, '#DDD6DC', x - 9, top, 18, high).box(own, '#A9A2B4', x + 4, top, 5, high);
  });
  drawing.box(own, '#DDD6DC', width - 9, top, 9, high).box(own, '#2B3050', 0, foot - 8, width, 8).box(own, '#E9E2E6', 0, top, width, 7);
}

export function drawFacades() {
  const drawing = new Drawing();
  [shopFronts, lobbies, house, office, piers, rooms].forEach((draw) => draw(drawing, new Random(draw.name)));
  const [picture, kinds] = [drawing.looks, drawing.kinds].map((shapes) => PNG.sync.read(Buffer.from(renderSigns(width, height, shapes.join('')))));
  for (let at = 0; at < picture.data.length; at += 4) picture.data[at + 3] = kinds.data[at];
  return PNG.sync.write(picture);
}
