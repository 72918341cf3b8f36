import fs from 'node:fs';
import { createRequire } from 'node:module';
import os from 'node:os';
import path from 'node:path';
import { unpackWoff } from '../../lib/font.mjs';

const require = createRequire(import.meta.url);
const { Resvg } = require('@resvg/resvg-js');

// One picture with all that is written on the tracks: posters in two columns, and the banner of the start gate.
const [width, height] = [1024, 1024];
const posters = [
  ['KOLVA', 'COLD & LOUD', '#F0384B', '#FFFFFF', '#FFC93C'], ['FRUBO', 'FRUIT WITH A TURBO', '#FFC93C', '#12162E', '#FF6B2C'],
  ['NIMBRO', 'TIRES THAT BITE', '#12162E', '#FFC93C', '#F0384B'], ['VELMO BAY', 'STAY FOR SUNSET', '#1CC8B7', '#FFFFFF', '#12162E'],
  ['OTTRIX', 'HEADPHONES', '#7A5BE0', '#FFFFFF', '#1CE8D5'], ['PAZOO', 'NOODLES IN 90 SECONDS', '#FF6B2C', '#FFFFFF', '#12162E'],
];

// [left, top, right, bottom] as parts of the picture.
export const posterCount = posters.length;
export const poster = (i) => {
  const [column, row] = [i % 2, Math.floor(i / 2)];
  return [column / 2, row / 4, (column + 1) / 2, (row + 1) / 4];
};
export const banner = [0, 0.75, 1, 0.875];
export const whiteSpot = [4 / 1024, 1020 / 1024]; // for what shares the picture's material and has no picture

function panel([name, line, ground, ink, accent], x, y, w, h) {
  const size = Math.min(h * 0.5, (w * 1.55) / name.length);
  const middle = x + w / 2;
  return `<g clip-path="path('M${x} ${y}h${w}v${h}h${-w}z')"><rect x="${x}" y="${y}" width="${w}" height="${h}" fill="${ground}"/>
    <path d="M${x + w * 0.72} ${y + h}L${x + w * 0.9} ${y}H${x + w}V${y + h}Z" fill="${accent}"/><path d="M${x} ${y + h * 0.74}H${x + w}V${y + h}H${x}Z" fill="${accent}"/>
    <text x="${middle}" y="${y + h * 0.6}" font-size="${size}" fill="${ink}" text-anchor="middle">${name}</text>
    <text x="${middle}" y="${y + h * 0.935}" font-size="${h * 0.19}" fill="${ground}" text-anchor="middle">${line.replace('&', '&amp;')}</text></g>`;
}

// A picture with lettering, from the shapes of an SVG.
export function renderSigns(wide, high, shapes) {
  const font = path.join(os.tmpdir(), `posters-${process.pid}.ttf`);
  fs.writeFileSync(font, unpackWoff(require.resolve('@fontsource/barlow-condensed/files/barlow-condensed-latin-700-italic.woff')));
  try {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${wide}" height="${high}" font-family="Barlow Condensed" font-weight="700" font-style="italic">${shapes}</svg>`;
    return new Resvg(svg, { font: { fontFiles: [font], loadSystemFonts: false, defaultFontFamily: 'Barlow Condensed' } }).render().asPng();
  } finally {
    fs.rmSync(font);
  }
}

export function drawPosters() {
  const panels = posters.map((content, i) => panel(content, (i % 2) * 512, Math.floor(i / 2) * 256, 512, 256));
  panels.push(`<rect y="768" width="1024" height="128" fill="#12162E"/><path d="M0 768H170L120 896H0ZM1024 768H904L854 896H1024Z" fill="#FF6B2C"/><path d="M190 768H215L165 896H140ZM884 768H859L809 896H834Z" fill="#1CC8B7"/>
    <text x="512" y="868" font-size="104" fill="#FFFFFF" text-anchor="middle">ZENTO GRAND PRIX</text>`);
  panels.push('<rect y="1016" width="8" height="8" fill="#FFFFFF"/>');
  return renderSigns(width, height, panels.join(''));
}
