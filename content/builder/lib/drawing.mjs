// Draws pictures from SVG shapes. Coordinates are pixels: x to the right, y down.
//
// A shape is a text with one or more SVG elements, such as '<rect width="8" height="8"/>'.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// Returns the bytes of a PNG file. `shapes` lists the shapes from the back to the front, and the gradients that they use. The list may
// contain other lists.
// The picture can't contain texts. For texts, use renderSigns (generators/tracks/posters.mjs) instead.
export function drawPicture(width, height, shapes) {
  const content = shapes.flat(Infinity).join('');
  return new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`).render().asPng();
}

// ---- Shapes ----

// Returns a filled shape. Its outline is SVG path data, such as 'M0 0L10 10L0 20Z'.
export const filledPath = (outline, fill, opacity = 1) => `<path d="${outline}" fill="${fill}" fill-opacity="${opacity}"/>`;

// Returns a line along SVG path data. Its ends are 'round', or 'butt' for flat ones.
export function linePath(path, colour, width, ends = 'round') {
  return `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="${ends}" stroke-linejoin="round"/>`;
}

export const filledCircle = ({ x, y }, radius, fill, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" fill-opacity="${opacity}"/>`;

export const filledPolygon = (corners, fill, opacity) => filledPath(`M${corners.map(({ x, y }) => `${x} ${y}`).join('L')}Z`, fill, opacity);

// Returns the shapes as one transparent shape. It has the same opacity everywhere, also where the shapes overlap.
export const transparentGroup = (opacity, ...shapes) => `<g opacity="${opacity}">${shapes.flat(Infinity).join('')}</g>`;

// ---- Gradients ----

// Returns a gradient that shapes use with `fill="url(#id)"`. The colours are evenly spaced, from top to bottom.
export function verticalGradient(id, ...colours) {
  const stops = colours.map((colour, i) => `<stop offset="${i / (colours.length - 1)}" stop-color="${colour}"/>`);
  return `<linearGradient id="${id}" x2="0" y2="1">${stops.join('')}</linearGradient>`;
}

// Returns a gradient from the centre (`at: 0`) to the edge (`at: 1`). Without a `colour`, a stop is white. `attributes` are added to the
// SVG element.
export function radialGradient(id, stops, attributes = '') {
  const stopShapes = stops.map(({ at, colour = '#FFFFFF', opacity }) => `<stop offset="${at}" stop-color="${colour}" stop-opacity="${opacity}"/>`);
  return `<radialGradient id="${id}" ${attributes}>${stopShapes.join('')}</radialGradient>`;
}

// ---- Points on circles ----

// Returns a point on a circle. 0 degrees is at the top, and 90 degrees on the right.
export function pointOnCircle({ x, y }, radius, degrees) {
  const angle = (degrees * Math.PI) / 180;
  return { x: rounded(x + Math.sin(angle) * radius), y: rounded(y - Math.cos(angle) * radius) };
}
const rounded = (value) => Number(value.toFixed(1));

// Returns the corners of a star with five points. `innerRadius` is the distance from the centre to the corners between the points.
export function starCorners(centre, radius, innerRadius) {
  return Array.from({ length: 10 }, (_, i) => pointOnCircle(centre, i % 2 ? innerRadius : radius, i * 36));
}
