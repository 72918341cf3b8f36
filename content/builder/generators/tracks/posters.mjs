// Draws the picture with most posters along the tracks, and the banner over the start line. Many props show a part of it. The posters
// that the backend chooses are separate pictures, see ../advertisements.mjs.
//
// The picture has posters in two columns, the banner below them, and a white corner. A part of it is [left, top, right, bottom], from 0
// to 1.
import fs from 'node:fs';
import { createRequire } from 'node:module';
import os from 'node:os';
import path from 'node:path';
import { unpackWoff } from '../../lib/font.mjs';

const require = createRequire(import.meta.url);
const { Resvg } = require('@resvg/resvg-js');

const pictureSize = 1024; // pixels
const posterWidth = 512;
const posterHeight = 256;

const posters = [
  { brand: 'KOLVA', slogan: 'COLD & LOUD', background: '#F0384B', letters: '#FFFFFF', accent: '#FFC93C' },
  { brand: 'FRUBO', slogan: 'FRUIT WITH A TURBO', background: '#FFC93C', letters: '#12162E', accent: '#FF6B2C' },
  { brand: 'NIMBRO', slogan: 'TYRES THAT BITE', background: '#12162E', letters: '#FFC93C', accent: '#F0384B' },
  { brand: 'VELMO BAY', slogan: 'STAY FOR SUNSET', background: '#1CC8B7', letters: '#FFFFFF', accent: '#12162E' },
  { brand: 'OTTRIX', slogan: 'HEADPHONES', background: '#7A5BE0', letters: '#FFFFFF', accent: '#1CE8D5' },
  { brand: 'PAZOO', slogan: 'NOODLES IN 90 SECONDS', background: '#FF6B2C', letters: '#FFFFFF', accent: '#12162E' },
];
export const posterCount = posters.length;

const columnAndRowOf = (i) => [i % 2, Math.floor(i / 2)];

// Returns the part of the picture with one poster.
export function poster(i) {
  const [column, row] = columnAndRowOf(i);
  return [column / 2, row / 4, (column + 1) / 2, (row + 1) / 4];
}
export const banner = [0, 0.75, 1, 0.875];
export const whiteSpot = [4 / 1024, 1020 / 1024]; // a white point, for surfaces without a picture that use the same material

// Draws the whole picture. Returns a PNG.
export function drawPosters() {
  const shapes = posters.map((content, i) => {
    const [column, row] = columnAndRowOf(i);
    return posterShapes(content, column * posterWidth, row * posterHeight);
  });
  const whiteCorner = '<rect y="1016" width="8" height="8" fill="#FFFFFF"/>';
  return renderSigns(pictureSize, pictureSize, [...shapes, bannerShapes(), whiteCorner].join(''));
}

// Returns a poster as SVG: the brand, and below it the slogan on a strip. `left` and `top` are its position in the picture.
function posterShapes({ brand, slogan, background, letters, accent }, left, top) {
  const right = left + posterWidth;
  const bottom = top + posterHeight;
  const middle = left + posterWidth / 2;
  const stripTop = top + posterHeight * 0.74;
  const outline = `M${left} ${top}h${posterWidth}v${posterHeight}h${-posterWidth}z`;
  const slantedArea = `M${left + posterWidth * 0.72} ${bottom}L${left + posterWidth * 0.9} ${top}H${right}V${bottom}Z`; // at the right edge
  const strip = `M${left} ${stripTop}H${right}V${bottom}H${left}Z`;

  const brandText = { baseline: top + posterHeight * 0.6, size: Math.min(posterHeight * 0.5, (posterWidth * 1.55) / brand.length) };
  const sloganText = { baseline: top + posterHeight * 0.935, size: posterHeight * 0.19 };
  return `<g clip-path="path('${outline}')">
    <path d="${outline}" fill="${background}"/>
    <path d="${slantedArea}" fill="${accent}"/>
    <path d="${strip}" fill="${accent}"/>
    <text x="${middle}" y="${brandText.baseline}" font-size="${brandText.size}" fill="${letters}" text-anchor="middle">${brand}</text>
    <text x="${middle}" y="${sloganText.baseline}" font-size="${sloganText.size}" fill="${background}" text-anchor="middle">
      ${slogan.replace('&', '&amp;')}
    </text>
  </g>`;
}

// Returns the banner as SVG, with slanted stripes at both ends.
function bannerShapes() {
  const top = 768;
  const bottom = 896;
  // `left` and `right` are the ends of its upper edge. The lower edge is further to the left.
  const stripe = (left, right, fill) => {
    const slant = 50;
    return `<path d="M${left} ${top}H${right}L${right - slant} ${bottom}H${left - slant}Z" fill="${fill}"/>`;
  };
  return [
    `<rect y="${top}" width="${pictureSize}" height="${bottom - top}" fill="#12162E"/>`,
    stripe(-50, 170, '#FF6B2C'),
    stripe(190, 215, '#1CC8B7'),
    stripe(859, 884, '#1CC8B7'),
    stripe(904, pictureSize + 50, '#FF6B2C'),
    `<text x="${pictureSize / 2}" y="868" font-size="104" fill="#FFFFFF" text-anchor="middle">ZENTO GRAND PRIX</text>`,
  ].join('');
}

// Draws shapes and texts that are given as SVG. Returns a PNG. Sizes are pixels.
export function renderSigns(width, height, shapes) {
  const fontFile = path.join(os.tmpdir(), `posters-${process.pid}.ttf`); // the renderer only reads unpacked fonts from files
  fs.writeFileSync(fontFile, unpackWoff(require.resolve('@fontsource/barlow-condensed/files/barlow-condensed-latin-700-italic.woff')));
  try {
    const font = 'font-family="Barlow Condensed" font-weight="700" font-style="italic"';
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" ${font}>${shapes}</svg>`;
    const fontOptions = { fontFiles: [fontFile], loadSystemFonts: false, defaultFontFamily: 'Barlow Condensed' };
    return new Resvg(svg, { font: fontOptions }).render().asPng();
  } finally {
    fs.rmSync(fontFile);
  }
}
