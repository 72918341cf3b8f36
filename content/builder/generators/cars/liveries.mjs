import { Resvg } from '@resvg/resvg-js';
import { Random } from '../../lib/vector.mjs';
import { curve, lineOf } from './surface.mjs';

// Pictures of whole cars, wrapped round from sill to sill. The middle of the picture is the middle of the car, its right
// side lies below and its left side above; the nose is on the right. On a side, 0.85 is about where bonnet and roof end.
const girth = 1.7; // m from the middle to the picture's edge
const [width, height] = [1024, 768];

export function paintPlace(car) {
  const shoulder = curve(car.body.at(-2).y);
  return ([x, y, z]) => {
    const share = Math.min(1, Math.max(0, (Math.abs(x) / car.halfWidth - 0.45) / 0.35));
    const along = Math.abs(x) + Math.max(0, shoulder(z) - y) * share * share * (3 - 2 * share);
    return [0.5 + z / (2 * car.halfLength + 0.06), 0.5 + (Math.sign(x) * along) / (2 * girth)];
  };
}

const draw = (content, size = [width, height]) => Buffer.from(new Resvg(
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size[0]}" height="${size[1]}" viewBox="0 0 ${size[0]} ${size[1]}">${content}</svg>`).render().asPng());

// Drawings for one half, from the middle (0) outwards, -2.2 at the tail to 2.2 at the nose, in metres.
const both = (half) => {
  const unit = `scale(${width / 4.4} ${height / (2 * girth)})`;
  return [1, -1].map((side) => `<g transform="translate(${width / 2} ${height / 2}) ${unit} scale(1 ${side})">${half}</g>`).join('');
};
const path = (d, fill, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`;
const line = (d, colour, thick, more = '') => `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${thick}" ${more}/>`;
const stripe = (from, to, colour) => path(`M-2.3 ${from}H2.3V${to}H-2.3Z`, colour);

// A race number that reads rightly from both sides, on a disc on the doors, and on the roof.
function numbers(number, ground, at = [-0.05, 1.13]) {
  const [red, green, blue] = [1, 3, 5].map((i) => parseInt(ground.slice(i, i + 2), 16));
  const ink = red * 0.3 + green * 0.6 + blue * 0.1 > 110 ? '#12162E' : '#F4EFE6';
  const glyphs = {
    0: 'M.1 0H.5Q.6 0 .6 .1V.9Q.6 1 .5 1H.1Q0 1 0 .9V.1Q0 0 .1 0ZM.2 .2V.8H.4V.2Z', 1: 'M.1 0H.42V1H.2V.2H.1Z', 2: 'M0 0H.6V.6H.22V.8H.6V1H0V.42H.38V.2H0Z',
    3: 'M0 0H.6V1H0V.8H.38V.6H.1V.4H.38V.2H0Z', 4: 'M0 0H.22V.42H.38V0H.6V1H.38V.62H0Z', 5: 'M0 0H.6V.2H.22V.4H.6V1H0V.8H.38V.58H0Z',
    6: 'M0 0H.6V.2H.22V.4H.6V1H0ZM.22 .58V.8H.38V.58Z', 7: 'M0 0H.6V.25L.35 1H.12L.36 .2H0Z', 8: 'M0 0H.6V1H0ZM.22 .18V.4H.38V.18ZM.22 .58V.82H.38V.58Z', 9: 'M0 0H.6V1H0V.8H.38V.6H0ZM.22 .2V.42H.38V.2Z',
  };
  const digits = [...String(number)];
  const text = digits.map((digit, i) => `<path transform="translate(${i * 0.7 - digits.length * 0.35 + 0.05} -0.5)" d="${glyphs[digit]}" fill="${ink}" fill-rule="evenodd"/>`).join('');
  const put = (x, y, size, turn) => `<g transform="translate(${width / 2 + (x * width) / 4.4} ${height / 2 + (y * height) / (2 * girth)}) rotate(${turn}) scale(${(size * width) / 4.4} ${(size * height) / (2 * girth)})"><circle r="0.95" fill="${ground}"/>${text}</g>`;
  return put(at[0], at[1], 0.24, 0) + put(at[0], -at[1], 0.24, 180) + put(-0.45, 0, 0.3, 90);
}

// Ground, then up to three inks.
const designs = {
  1: (a, b) => both(stripe(0.07, 0.25, a) + stripe(0.28, 0.31, b)), // two stripes from nose to tail
  2: (a, b) => both(path('M-2.3 .78L-.6 1.02L2.3 .88V1.04L-.5 1.2L-2.3 1.06Z', a) + path('M-2.3 1.1L-.5 1.24L2.3 1.08V1.13L-.4 1.3L-2.3 1.18Z', b)) + numbers(27, a),
  3: (a, b) => both(path('M2.3 0V1.7H1.25L.85 1.25L.5 .9L.95 .55L.7 0Z', a) + path('M1.25 1.7L.85 1.25L.5 .9L.95 .55L.7 0H.6L.83 .53L.36 .9L.74 1.3L1.1 1.7Z', b) + path('M-2.3 1.25L-1 1.32L-2.3 1.7Z', a)) + numbers(8, b, [-0.35, 1.13]),
  4: (a, b, c) => both([0, 1, 2, 3, 4].map((i) => path(`M${-2.3 + i * 0.34} 1.7L${-1.5 + i * 0.34} .4L${-1.36 + i * 0.34} .4L${-2.1 + i * 0.34} 1.7Z`, [a, b, c, b, a][i])).join('') + stripe(0, 0.12, a)),
  5: (a, b) => { // flames from the front wheels
    const lick = (z, y, long, thick) => `M${z} ${y - thick}C${z - long * 0.4} ${y - thick * 1.5} ${z - long * 0.6} ${y + thick * 0.4} ${z - long} ${y - thick * 0.5}C${z - long * 0.6} ${y + thick * 1.4} ${z - long * 0.3} ${y + thick * 0.2} ${z} ${y + thick}Z`;
    const fire = (grow) => [[1.3, 1.1, 1.7, 0.13], [1.4, 0.9, 2.0, 0.12], [1.3, 1.33, 1.2, 0.12], [1.5, 0.62, 1.5, 0.11], [1.6, 0.36, 1.7, 0.1], [1.7, 0.1, 1.4, 0.1]].map(([z, y, long, thick]) => lick(z, y, long * grow, thick * (0.4 + grow * 0.6))).join('');
    return both(path(`M2.3 0V1.7H1.25V0Z${fire(1)}`, a) + path(`${fire(0.7)}`, b) + path('M2.3 0V1.7H1.6V0Z', b));
  },
  6: (a, b, c) => { // cut camouflage
    const random = new Random(`camouflage ${a}`);
    const shapes = Array.from({ length: 46 }, () => {
      const [x, y, size] = [random.between(-2.3, 2.3), random.between(0, 1.7), random.between(0.15, 0.42)];
      const corners = Array.from({ length: 5 }, (_, i) => { const turn = (i / 5) * 6.28 + random.next(); return `${(x + Math.cos(turn) * size).toFixed(3)} ${(y + Math.sin(turn) * size * 0.7).toFixed(3)}`; });
      return path(`M${corners.join('L')}Z`, random.pick([a, b, c]));
    });
    return both(shapes.join(''));
  },
  7: (a, b, c) => both(path('M-2.3 0H-.2L-1.1 1.7H-2.3Z', a) + path('M-.2 0L-1.1 1.7H-.96L-.06 0Z', b) + path('M.02 0L-.88 1.7H-.83L.07 0Z', c)) + numbers(64, c, [0.2, 1.13]),
  8: (a, b, c) => both(Array.from({ length: 9 }, (_, i) => [0, 1].map((row) => path(`M${-2.25 + i * 0.22} ${0.9 + ((i + row) % 2) * 0.13}h.22v.13h-.22Z`, a)).join('')).join('') + line('M-2.3 .86H2.3M-2.3 1.2H2.3', b, 0.03) + stripe(0, 0.2, a) + stripe(0.22, 0.25, c)),
};
export const designIds = Object.keys(designs).map(Number);

const schemes = [
  ['#F4EFE6', '#1E2F7A', '#F0384B', '#12162E'], ['#12162E', '#FF6B2C', '#FFC93C', '#F4EFE6'], ['#F0384B', '#F4EFE6', '#12162E', '#FFC93C'], ['#1CC8B7', '#12162E', '#F4EFE6', '#FF6B2C'],
  ['#17181F', '#F0384B', '#FFB02E', '#F4EFE6'], ['#6E7F5A', '#3E4B36', '#A7A878', '#2A2E28'], ['#3F6FD9', '#F4EFE6', '#FF6B2C', '#12162E'], ['#FF7A1F', '#12162E', '#F4EFE6', '#FFC93C'],
];

export function liveryOf(design, scheme) {
  const [ground, a, b, c] = schemes[(scheme + schemes.length) % schemes.length];
  return draw(`<rect width="${width}" height="${height}" fill="${ground}"/>${design ? designs[design](a, b, c) : both(stripe(0, 0.03, a))}`);
}

// All models have these in the same colours, and each model those of the market in colours of its own.
export const sharedLivery = (design) => liveryOf(design, design + 1);
export const modelLivery = (model, design) => liveryOf(design, design - 1 + (model - 1) * 3);

// White between navy ends, with squares of light along the sides.
export function policeLivery() {
  const glyphs = { P: 'M0 0H.6V.6H.22V1H0ZM.22 .2V.4H.38V.2Z', O: 'M0 0H.6V1H0ZM.22 .2V.8H.38V.2Z', L: 'M0 0H.22V.8H.58V1H0Z', I: 'M0 0H.22V1H0Z', C: 'M0 0H.6V.2H.22V.8H.6V1H0Z', E: 'M0 0H.6V.2H.22V.4H.5V.6H.22V.8H.6V1H0Z' };
  let wide = 0;
  const letters = [...'POLICE'].map((letter) => {
    const shape = `<path transform="translate(${wide} -0.5)" d="${glyphs[letter]}" fill="#16225E" fill-rule="evenodd"/>`;
    wide += letter === 'I' ? 0.34 : 0.72;
    return shape;
  }).join('');
  const word = (x, y, size, turn) => `<g transform="translate(${width / 2 + (x * width) / 4.4} ${height / 2 + (y * height) / (2 * girth)}) rotate(${turn}) scale(${(size * width) / 4.4} ${(size * height) / (2 * girth)}) translate(${-wide / 2} 0)">${letters}</g>`;
  const squares = Array.from({ length: 16 }, (_, i) => [0, 1].map((row) => path(`M${-2.3 + i * 0.29} ${1.2 + row * 0.13}h.29v.13h-.29Z`, (i + row) % 2 ? '#FFD43C' : '#2446B8')).join('')).join('');
  const ends = path('M1.0 0V.86L2.3 1.02V0ZM-1.5 0V.86L-2.3 1.0V0Z', '#16225E') + path('M1.0 0V.86L1.08 .87V0ZM-1.5 0V.86L-1.57 .87V0Z', '#FFD43C');
  return draw(`<rect width="${width}" height="${height}" fill="#F6F3EC"/>${both(ends + squares)}${word(0.08, 1.04, 0.22, 0)}${word(0.08, -1.04, 0.22, 180)}`);
}

// Dents, scratches and dirt on a see-through ground; it lies over the paint.
export function damage() {
  const random = new Random('damage');
  const scratches = Array.from({ length: 130 }, () => {
    const [x, y, long] = [random.between(0, width), random.between(0, height), random.between(20, 130)];
    const bend = random.between(-12, 12);
    return line(`M${x} ${y}q${long / 2} ${bend} ${long} ${bend * 0.4}`, random.pick(['#D8DAE0', '#23242C', '#8A8C96']), random.between(1.2, 4.5), `opacity="${random.between(0.6, 1).toFixed(2)}"`);
  });
  const dents = Array.from({ length: 34 }, () => `<ellipse cx="${random.between(0, width)}" cy="${random.between(0, height)}" rx="${random.between(18, 70)}" ry="${random.between(10, 38)}" fill="url(#dent)"/>`);
  return draw(`<defs><radialGradient id="dent"><stop offset="0" stop-color="#15161C" stop-opacity="0.75"/><stop offset="0.7" stop-color="#2A2622" stop-opacity="0.45"/><stop offset="1" stop-color="#2A2622" stop-opacity="0"/></radialGradient></defs>${dents.join('')}${scratches.join('')}`);
}

// Cracks that run out from a few hits.
export function brokenGlass() {
  const random = new Random('glass');
  const hits = [[330, 300], [720, 190], [560, 420]].map(([x, y]) => {
    const rays = Array.from({ length: 17 }, (_, i) => {
      let [px, py, turn] = [x, y, (i / 17) * 6.283 + random.between(-0.15, 0.15)];
      const steps = Array.from({ length: 5 }, () => { turn += random.between(-0.3, 0.3); const far = random.between(16, 52); px += Math.cos(turn) * far; py += Math.sin(turn) * far; return `L${px.toFixed(1)} ${py.toFixed(1)}`; });
      return line(`M${x} ${y}${steps.join('')}`, '#FFFFFF', random.between(1.5, 3.5));
    });
    const rings = [26, 55, 92].map((size) => line(`M${Array.from({ length: 14 }, (_, i) => `${(x + Math.cos((i / 13) * 6.28) * size * random.between(0.85, 1.1)).toFixed(1)} ${(y + Math.sin((i / 13) * 6.28) * size * random.between(0.85, 1.1)).toFixed(1)}`).join('L')}`, '#E8EEF6', 1.6, 'opacity="0.8"'));
    return `${rays.join('')}${rings.join('')}<circle cx="${x}" cy="${y}" r="9" fill="#FFFFFF"/>`;
  });
  return draw(`<rect width="1024" height="512" fill="#3A3E46" fill-opacity="0.62"/>${hits.join('')}`, [1024, 512]);
}

// What the car covers, seen from above; `soft` and `grown` in metres. White: its user gives the colour.
export function footprint(car, { soft, grown, strength = 1 }) {
  const [across, along] = [car.halfWidth + 0.5, car.halfLength + 0.5];
  const size = [256, 512];
  const scaleX = size[0] / (2 * across), scaleZ = size[1] / (2 * along);
  const outline = Array.from({ length: 41 }, (_, i) => lineOf(car.body[1])(i / 40));
  const points = [...outline, ...[...outline].reverse().map(([x, y, z]) => [-x, y, z])]
    .map(([x, , z]) => [size[0] / 2 + (x + Math.sign(x) * grown) * scaleX, size[1] / 2 - (z + Math.sign(z) * grown) * scaleZ].map((value) => value.toFixed(1)).join(' '));
  const shape = `M${points.join('L')}Z`;
  return draw(`<filter id="s" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${soft * scaleX}"/></filter><g filter="url(#s)">${path(shape, '#FFFFFF', `fill-opacity="${strength}"`)}</g>`, size);
}

export const premiumPlate = () => draw('<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#FFF2C4"/><stop offset="0.5" stop-color="#F4CF6B"/><stop offset="1" stop-color="#FFE9A6"/></linearGradient></defs><rect width="512" height="112" fill="url(#g)"/><rect x="7" y="7" width="498" height="98" rx="12" fill="none" stroke="#BA6615" stroke-width="5"/><path d="M20 22h26l-18 34h20L20 92l10-30H16Z" fill="#BA6615"/>', [512, 112]);
export const plainPlate = () => draw('<rect width="512" height="112" fill="#F7F4EA"/><rect x="6" y="6" width="500" height="100" rx="12" fill="none" stroke="#23263A" stroke-width="4"/><rect x="8" y="8" width="42" height="96" rx="9" fill="#2E55C8"/>', [512, 112]);

export const captionPlate = () => draw('<path d="M36 6H506L476 122H6Z" fill="#12162E" fill-opacity="0.85"/><path d="M36 6H60L30 122H6Z" fill="#FF6B2C"/>', [512, 128]);

// Light that runs along a strip, and patterns on glowing rims.
export const ledStrip = () => draw(`<defs><linearGradient id="halo" x2="0" y2="1">${[0, 0.12, 0.4, 0.12, 0].map((strength, i) => `<stop offset="${i / 4}" stop-color="#FFF" stop-opacity="${strength}"/>`).join('')}</linearGradient></defs>
  <rect width="256" height="64" fill="url(#halo)"/>${Array.from({ length: 8 }, (_, i) => `<rect x="${i * 32 + 1}" y="25" width="30" height="14" rx="5" fill="#FFF" fill-opacity="${(0.45 + 0.55 * Math.sin((i / 7) * Math.PI)).toFixed(2)}"/>`).join('')}`, [256, 64]);
// What two head lamps light on the road before them, from its far end.
export const beam = () => draw(`<defs><filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="9"/></filter>
  <linearGradient id="light" x2="0" y2="1"><stop offset="0" stop-color="#000"/><stop offset="0.45" stop-color="#777"/><stop offset="1" stop-color="#FFF"/></linearGradient></defs><rect width="128" height="256" fill="#000"/>
  ${[-1, 1].map((side) => `<path filter="url(#soft)" fill="url(#light)" fill-opacity="0.4" d="M${64 + side * 10} 246L${64 + side * 36} 60Q${64 + side * 16} 20 ${64 - side * 8} 60Z"/>`).join('')}`, [128, 256]);

export const rimLight = (id) => draw(['<rect width="256" height="32" fill="#FFF"/>', Array.from({ length: 8 }, (_, i) => `<rect x="${i * 32}" width="18" height="32" fill="#FFF"/>`).join(''),
  Array.from({ length: 4 }, (_, i) => `<path d="M${i * 64} 32L${i * 64 + 56} 0V32Z" fill="#FFF"/>`).join(''), Array.from({ length: 16 }, (_, i) => `<circle cx="${i * 16 + 8}" cy="16" r="6" fill="#FFF"/>`).join('')][(id - 1) % 4], [256, 32]);
