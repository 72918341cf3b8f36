// Draws the advertisements on posters beside the tracks, and the logos of leaderboard sponsors.
//
// The server chooses the posters by number (ADPosterManager): 203 is the third brand in the second format.
import { filledCircle, filledPath, linePath, transparentGroup, verticalGradient } from '../lib/drawing.mjs';
import { renderSigns } from './tracks/posters.mjs';

const dark = '#12162E';
const white = '#FFFFFF';
const yellow = '#FFC93C';
const orange = '#FF6B2C';
const turquoise = '#1CC8B7';

// ---- Signs ----

// Each sign is a list of shapes around the origin. They reach about 200 pixels to each side.

// Returns the shapes with their origin moved to (x, y). `size` enlarges them, and `degrees` rotates them clockwise.
function placeShapes({ x, y, degrees = 0, size = 1 }, shapes) {
  const content = [shapes].flat(Infinity).join('');
  return `<g transform="translate(${x} ${y}) rotate(${degrees}) scale(${size})">${content}</g>`;
}

// Repeats a shape around the origin.
const repeatAround = (count, shape) => Array.from({ length: count }, (_, i) => `<g transform="rotate(${(i * 360) / count})">${shape}</g>`);

function waterDropShape({ x, y, radius }) {
  const top = `${x} ${y - radius * 2}`;
  const bottom = `${x} ${y + radius}`;
  const rightSide = `C${x + radius * 1.4} ${y - radius * 0.2} ${x + radius} ${y + radius} ${bottom}`;
  const leftSide = `S${x - radius * 1.4} ${y - radius * 0.2} ${top}`;
  return transparentGroup(0.9, filledPath(`M${top}${rightSide}${leftSide}Z`, white));
}

const can = [
  filledPath('M-78 -150H78L92 -118V132L76 164H-76L-92 132V-118Z', '#E9EEFA'),
  filledPath('M-92 -92H92V108H-92Z', dark), // label
  transparentGroup(0.18, filledPath('M-92 -92H-40V108H-92Z', white)), // reflection on the label
  filledPath('M26 -84L-44 20H-4L-24 100L50 -14H8Z', yellow), // lightning
  '<ellipse cy="-150" rx="78" ry="14" fill="#A9B4D8"/>', // lid
  waterDropShape({ x: -120, y: -60, radius: 15 }),
  waterDropShape({ x: 128, y: 10, radius: 19 }),
  waterDropShape({ x: -130, y: 70, radius: 11 }),
  waterDropShape({ x: 112, y: -120, radius: 12 }),
  waterDropShape({ x: 118, y: 120, radius: 13 }),
];

const orangeSlice = [
  transparentGroup(0.75, filledPath('M-300 -60H-150V-40H-300ZM-330 0H-160V24H-330ZM-290 62H-150V80H-290Z', white)), // lines that show its speed
  filledCircle({ x: 0, y: 0 }, 160, orange),
  filledCircle({ x: 0, y: 0 }, 138, '#FFF2C0'),
  repeatAround(8, filledPath('M0 -18L-44 -112A122 122 0 0 1 44 -112Z', '#FF8A3D')),
  filledPath('M40 -150C60 -220 140 -220 170 -190C140 -150 90 -130 40 -150Z', turquoise), // leaf
];

const wheel = [
  filledCircle({ x: 0, y: 0 }, 176, '#2B3152'), // tire
  repeatAround(20, filledPath('M-14 -190H14V-150H-14Z', '#2B3152')), // its tread
  filledCircle({ x: 0, y: 0 }, 146, '#1A1F3A'),
  filledCircle({ x: 0, y: 0 }, 104, '#DCE3F7'), // rim
  repeatAround(5, filledPath('M-34 -92L-14 -26H14L34 -92A98 98 0 0 0 -34 -92Z', orange)),
  filledCircle({ x: 0, y: 0 }, 26, dark),
];

const sunset = [
  filledCircle({ x: 0, y: 0 }, 170, yellow),
  [10, 44, 82, 124].map((y, i) => filledPath(`M-180 ${y}H180V${y + 10 + i * 5}H-180Z`, turquoise)), // waves
  filledPath('M70 190C84 90 76 0 44 -76L62 -84C104 -6 116 90 108 190Z', dark), // trunk of a palm
  [-170, -125, -75, -30, 15].map((degrees) => // its leaves
    placeShapes({ x: 52, y: -80, degrees }, filledPath('M0 0C40 -34 96 -34 138 12C92 -8 48 -2 0 14Z', dark))),
];

const headphones = [
  linePath('M-140 40C-150 -190 150 -190 140 40', white, 34, 'butt'),
  '<rect x="-176" y="10" width="78" height="150" rx="34" fill="#1CE8D5"/>',
  '<rect x="98" y="10" width="78" height="150" rx="34" fill="#1CE8D5"/>',
  [34, 86, 130, 70, 44].map((height, i) =>
    `<rect x="${-74 + i * 32}" y="${86 - height / 2}" width="18" height="${height}" rx="9" fill="${yellow}"/>`), // sound wave
];

const noodles = [
  filledPath('M-170 0H170C170 110 90 160 60 164H-60C-90 160 -170 110 -170 0Z', dark), // bowl
  filledPath('M-170 0H170L164 40H-164Z', '#F0384B'), // its rim
  [-110, -66, -22, 22, 66, 110].map((x) => linePath(`M${x - 22} 0C${x - 22} -52 ${x + 22} -52 ${x + 22} 0`, '#FFE08A', 16, 'butt')),
  filledPath('M60 -20L168 -200L186 -190L92 -14ZM20 -24L104 -214L124 -206L52 -18Z', '#8A4B24'), // chopsticks
  [-90, -30].map((x) => transparentGroup(0.7, linePath(`M${x} -70C${x - 40} -110 ${x + 40} -140 ${x} -190`, white, 13))), // steam
];

// ---- Posters ----

// `background` has the colours at the top and at the bottom. `accent` is the colour of the slogan and of the lower edge.
const brands = [
  { name: 'KOLVA', slogan: 'COLD & LOUD', background: ['#F0384B', '#A3152C'], accent: yellow, sign: can },
  { name: 'FRUBO', slogan: 'FRUIT WITH A TURBO', background: [yellow, '#FF8A1E'], accent: '#F0384B', sign: orangeSlice },
  { name: 'NIMBRO', slogan: 'TYRES THAT BITE', background: ['#3F6FD9', '#1B2A66'], accent: yellow, sign: wheel },
  { name: 'VELMO BAY', slogan: 'STAY FOR SUNSET', background: ['#FF7A5C', '#B3378A'], accent: '#FFF2C0', sign: sunset },
  { name: 'OTTRIX', slogan: 'HEAR THE ENGINE', background: ['#8A5BD1', '#47279A'], accent: '#1CE8D5', sign: headphones },
  { name: 'PAZOO', slogan: 'NOODLES IN 90 SECONDS', background: [turquoise, '#0C7F80'], accent: '#FFE08A', sign: noodles },
];
const zento = { name: 'ZENTO', slogan: 'MULTIPLAYER DREAM-RACING', background: ['#35417E', dark], accent: orange, sign: wheel };

// `y` of a text is its baseline. Long names get smaller letters, so that they fit into `width`.
const square = {
  width: 512, height: 512,
  sign: { x: 256, y: 164, size: 0.76 },
  text: { x: 256, y: 374, width: 400, maxFontSize: 123 },
};
const upright = {
  width: 512, height: 1024,
  sign: { x: 256, y: 400, size: 1.16 },
  text: { x: 256, y: 838, width: 440, maxFontSize: 180 },
};
const wide = {
  width: 800, height: 400,
  sign: { x: 598, y: 200, size: 0.88 },
  text: { x: 225, y: 226, width: 360, maxFontSize: 150 },
};
const sponsorLogo = {
  width: 360, height: 210,
  sign: { x: 180, y: 78, size: 0.34 },
  text: { x: 180, y: 180, width: 300, maxFontSize: 63 },
};
const posterFormats = [square, upright, wide];

function drawPoster({ name, slogan, background, accent, sign }, format) {
  const { width, height, text } = format;
  // The letters are about half as wide as the font size.
  const nameSize = Math.min(text.maxFontSize, (text.width * 2) / name.length);
  const sloganSize = Math.min(nameSize * 0.44, (text.width * 2.15) / slogan.length);
  const ray = transparentGroup(0.08, filledPath('M0 0L-70 -1100H70Z', white));
  return renderSigns(width, height, [
    verticalGradient('background', ...background),
    filledPath(`M0 0H${width}V${height}H0Z`, 'url(#background)'),
    placeShapes({ x: format.sign.x, y: format.sign.y }, repeatAround(12, ray)),
    filledPath(`M0 ${height}V${height - 34}L${width} ${height - 84}V${height}Z`, accent), // sloping strip at the lower edge
    placeShapes({ ...format.sign, degrees: -7 }, sign),
    '<g text-anchor="middle">',
    `<text x="${text.x + 5}" y="${text.y + 6}" font-size="${nameSize}" fill="${dark}" opacity="0.45">${name}</text>`, // shadow
    `<text x="${text.x}" y="${text.y}" font-size="${nameSize}" fill="${white}">${name}</text>`,
    `<text x="${text.x}" y="${text.y + sloganSize * 1.02}" font-size="${sloganSize}" fill="${accent}">${slogan.replace('&', '&amp;')}</text>`,
    '</g>',
  ].join(''));
}

export default async function writeAdvertisements(write) {
  const writePosterMaterial = (file, brand, format) => {
    write(`${file}.png`, drawPoster(brand, format));
    write(`${file}.json`, JSON.stringify({ shader: 'unlit', _BaseMap: `${file}.png` }));
  };
  for (const [i, format] of posterFormats.entries()) {
    const formatNumber = i + 1;
    for (const [k, brand] of brands.entries()) {
      const brandNumber = k + 1;
      writePosterMaterial(`advertisements/banner_${formatNumber * 100 + brandNumber}`, brand, format);
    }
    writePosterMaterial(`materials/poster_${formatNumber}`, zento, format); // shown until the server's posters are downloaded
  }

  for (const brand of brands) {
    const [firstWord] = brand.name.split(' ');
    const sponsor = firstWord[0] + firstWord.slice(1).toLowerCase();
    write(`advertisements/Sponsor_${sponsor}.png`, drawPoster({ ...brand, slogan: '' }, sponsorLogo));
  }

  // These are shown where a phone would show a video.
  ['KOLVA', 'VELMO BAY', 'PAZOO'].forEach((name, i) => {
    const brand = brands.find((candidate) => candidate.name === name);
    write(`ui/pictures/advertisement-${i + 1}.png`, drawPoster(brand, wide));
  });
}
