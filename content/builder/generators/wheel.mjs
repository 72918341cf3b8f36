import { offeredCarPicture } from './garagePictures.mjs';
import { toPng } from './login.mjs';
import { coins, crate, crates, heaps } from './shop.mjs';
import { renderSigns } from './tracks/posters.mjs';

// The spin wheel: a set of pictures for each day and for the weekend, and what lies in its slots, which the backend serves.
export const sources = ['source/rewards', 'source/cars', 'source/garage'];

const size = 1000;
const middle = size / 2;
const pegs = 24;
const at = (degrees, radius) => [middle + Math.sin((degrees * Math.PI) / 180) * radius, middle - Math.cos((degrees * Math.PI) / 180) * radius].map((v) => v.toFixed(1));
const circle = (radius, fill, more = '', [x, y] = [middle, middle]) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" ${more}/>`;
const wedge = (degrees, angle, radius) => `M${middle} ${middle}L${at(degrees - angle / 2, radius).join(' ')}A${radius} ${radius} 0 0 1 ${at(degrees + angle / 2, radius).join(' ')}Z`;
const upright = (id, from, to) => `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`;
const star = (x, y, radius) => Array.from({ length: 10 }, (_, i) => {
  const [turn, reach] = [(i * Math.PI) / 5, i % 2 ? radius * 0.45 : radius];
  return `${(x + Math.sin(turn) * reach).toFixed(1)},${(y - Math.cos(turn) * reach).toFixed(1)}`;
}).join(' ');

const shades = `<radialGradient id="shade"><stop offset="0.2" stop-color="#050818" stop-opacity="0.5"/><stop offset="0.75" stop-color="#050818" stop-opacity="0"/><stop offset="1" stop-color="#FFFFFF" stop-opacity="0.22"/></radialGradient>`;

function disc(colours, metal) {
  const slot = 360 / 8;
  const slots = Array.from({ length: 8 }, (_, i) => `<path d="${wedge(i * slot, slot, 462)}" fill="${colours[i % colours.length]}"/>`);
  const edges = Array.from({ length: 8 }, (_, i) => `<path d="M${middle} ${middle}L${at((i + 0.5) * slot, 462).join(' ')}" stroke="#FFFFFF" stroke-opacity="0.75" stroke-width="5"/>`);
  const stops = Array.from({ length: pegs }, (_, i) => {
    const place = at(((i + 0.5) * 360) / pegs, 478);
    return circle(11, '#12162E', 'fill-opacity="0.6"', [place[0], Number(place[1]) + 5]) + circle(10, '#FFF6E0', '', place);
  });
  return `<defs>${upright('rim', ...metal)}${shades}</defs>${circle(498, '#12162E')}${circle(494, 'url(#rim)')}${circle(466, '#12162E')}
    ${slots.join('')}${circle(462, 'url(#shade)')}${edges.join('')}${stops.join('')}`;
}

// What the wheel hangs in.
const frame = ([light, main]) => `<defs>${upright('body', '#4A58A8', '#171D3D')}${upright('edge', light, main)}</defs>
  ${circle(496, '#0A0D20', 'fill-opacity="0.55"')}${circle(488, 'url(#edge)')}${circle(476, 'url(#body)')}
  ${Array.from({ length: 24 }, (_, i) => (i % 3 ? circle(7, '#8C9AE0', '', at(i * 15, 455)) : circle(17, '#0A0D20', '', at(i * 15, 455)))).join('')}${circle(436, '#0A0D20')}`;

const pointer = ([light, main]) => `<defs>${upright('face', light, main)}</defs>
  <path d="M500 980L250 420A300 300 0 1 1 750 420Z" fill="#12162E"/><path d="M500 890L290 400A256 256 0 1 1 710 400Z" fill="url(#face)"/>
  <path d="M500 890L290 400A256 256 0 0 1 500 60Z" fill="#FFFFFF" fill-opacity="0.28"/>${circle(96, '#12162E', '', [500, 300])}${circle(66, '#FFF6E0', '', [500, 300])}`;

const hub = ([light, main]) => `<defs>${upright('face', light, main)}</defs>${circle(490, '#12162E')}${circle(450, '#FFF6E0')}${circle(400, 'url(#face)')}
  <polygon points="${star(500, 526, 300)}" fill="#12162E" fill-opacity="0.35"/><polygon points="${star(500, 500, 300)}" fill="#FFFFFF"/>`;

const sets = [
  { colours: ['#3F6FD9', '#8A4BD8', '#12A79B', '#D0488E'], metal: ['#FFE08A', '#D98A14'] },
  { colours: ['#E8481A', '#C22A6A', '#F09A1C', '#7A2BB8'], metal: ['#C8FFF6', '#14988E'] }, // at weekends
];

// A picture with its number below, as it stands in a slot.
const labelled = (png, text) => renderSigns(256, 256, `<image href="data:image/png;base64,${png.toString('base64')}" x="28" y="0" width="200" height="176"/>
  <text x="128" y="236" font-size="84" text-anchor="middle" fill="#FFFFFF" stroke="#12162E" stroke-width="14" stroke-linejoin="round" paint-order="stroke">${text}</text>`);
const again = `<path d="M60 104A68 68 0 1 1 84 152" fill="none" stroke="#12162E" stroke-width="42" stroke-linecap="round"/><path d="M22 74L62 132L108 82Z" fill="#12162E" stroke="#12162E" stroke-width="16" stroke-linejoin="round"/>
  <path d="M60 104A68 68 0 1 1 84 152" fill="none" stroke="#FFFFFF" stroke-width="26" stroke-linecap="round"/><path d="M22 74L62 132L108 82Z" fill="#FFFFFF"/>
  <text x="128" y="240" font-size="62" text-anchor="middle" fill="#FFC93C" stroke="#12162E" stroke-width="12" stroke-linejoin="round" paint-order="stroke">FREE SPIN</text>`;

// ---- celebrations ----

const number = (digit) => `<defs>${upright('gold', '#FFF6D0', '#FFB52C')}</defs><text x="68" y="180" font-size="216" text-anchor="middle" fill="url(#gold)" stroke="#12162E" stroke-width="20" stroke-linejoin="round" paint-order="stroke">${digit}</text>`;
const hexagon = (radius) => Array.from({ length: 6 }, (_, i) => `${(280 + Math.sin((i * Math.PI) / 3) * radius).toFixed(1)},${(280 - Math.cos((i * Math.PI) / 3) * radius).toFixed(1)}`).join(' ');
const plate = (radius, fill) => `<polygon points="${hexagon(radius)}" fill="${fill}" stroke="${fill}" stroke-width="24" stroke-linejoin="round"/>`;
const badge = `<defs>${upright('rim', '#FFE08A', '#C97A12')}${upright('face', '#5A4BB8', '#231B4E')}</defs>${plate(262, '#12162E')}${plate(250, 'url(#rim)')}${plate(218, '#12162E')}${plate(210, 'url(#face)')}
  <path d="M80 300L400 110L470 150L80 380Z" fill="#FFFFFF" opacity="0.08"/>`;
const glows = ['#9CC2FF', '#7FF0DF', '#FFC93C', '#C9A6FF']; // of the leagues, from below
const shine = (tint) => `<defs><radialGradient id="g"><stop stop-color="#FFFFFF" stop-opacity="0.9"/><stop offset="0.3" stop-color="${tint}" stop-opacity="0.6"/><stop offset="1" stop-color="${tint}" stop-opacity="0"/></radialGradient></defs>${circle(128, 'url(#g)', '', [128, 128])}`;
const pass = `<defs>${upright('card', '#FFE9A8', '#E08A14')}</defs><g transform="rotate(-7 215 215)"><rect x="55" y="25" width="320" height="380" rx="34" fill="#12162E"/><rect x="69" y="39" width="292" height="352" rx="24" fill="url(#card)"/>
  <rect x="87" y="57" width="256" height="316" rx="14" fill="none" stroke="#FFFFFF" stroke-opacity="0.6" stroke-width="5"/><path d="M130 250L114 134L172 186L215 104L258 186L316 134L300 250Z" fill="#FFFFFF" stroke="#8A4A08" stroke-width="8" stroke-linejoin="round"/>
  <text x="215" y="330" font-size="76" text-anchor="middle" fill="#6A3606">PREMIUM</text></g>`;

const pile = (name) => {
  const [kind, number] = name.split('-');
  return toPng(kind === 'crate' ? crate(crates[number]) : coins(kind, heaps[number - 1]), 120);
};

export async function build(write, read) {
  sets.forEach(({ colours, metal }, i) => {
    const picture = (name, wide, high, shapes) => write(`ui/wheels/${i + 1}/${name}.png`, renderSigns(wide, high, shapes));
    picture('spinwheel', size, size, disc(colours, metal));
    picture('stand', size, size, frame(metal));
    picture('pointer', 200, 200, `<g transform="scale(0.2)">${pointer(['#FF8A98', '#D92A3C'])}</g>`);
    picture('centre', 300, 300, `<g transform="scale(0.3)">${hub(metal)}</g>`);
  });
  write('ui/wheels/wedge.png', renderSigns(size / 2, size / 2, `<g transform="scale(0.5)"><path d="${wedge(0, 45, 462)}" fill="#FFFFFF"/></g>`));
  const stage = (light, main, sign) => renderSigns(128, 128, `<defs>${upright('f', light, main)}</defs>${circle(60, '#12162E', '', [64, 64])}${circle(53, 'url(#f)', '', [64, 64])}<polygon points="${star(64, 67, 36)}" fill="${sign}"/>`);
  write('ui/rewards/stage.png', stage('#35417E', '#20274D', '#12162E')); // of achievements
  write('ui/rewards/stage-done.png', stage('#FFE08A', '#D98A14', '#FFFFFF'));
  for (let digit = 0; digit < 10; digit += 1) write(`ui/rewards/digit-${digit}.png`, renderSigns(140, 210, number(digit)));
  write('ui/rewards/badge.png', renderSigns(560, 560, badge));
  glows.forEach((tint, i) => write(`ui/rewards/glow-${i}.png`, renderSigns(256, 256, shine(tint))));
  write('ui/rewards/pass.png', renderSigns(430, 430, pass));
  write('ui/rewards/dim.png', renderSigns(8, 8, '<rect width="8" height="8" fill="#0A0D20" fill-opacity="0.62"/>')); // on days that are over
  write('ui/rewards/empty.png', renderSigns(8, 8, ''));
  write('ui/rewards/spark.png', renderSigns(64, 64, `<defs><radialGradient id="g"><stop stop-color="#FFFFFF"/><stop offset="0.25" stop-color="#FFFFFF" stop-opacity="0.9"/><stop offset="1" stop-color="#FFFFFF" stop-opacity="0"/></radialGradient></defs>${circle(32, 'url(#g)', '', [32, 32])}`));
  write('ui/rewards/star.png', renderSigns(128, 128, `<polygon points="${star(64, 66, 58)}" fill="#FFFFFF"/>`));
  JSON.parse(read('source/rewards/wheel.json')).forEach((slot, i) => {
    write(`served/pictures/wheel/${i}.png`, slot.isFreeSpin ? renderSigns(256, 256, again) : labelled(pile(slot.pile), slot.gives?.[1] ?? 'CRATE'));
    if (slot.car) write(`served/pictures/wheel/${i}-car.png`, labelled(offeredCarPicture(read, slot.car), 'CAR'));
  });
}
