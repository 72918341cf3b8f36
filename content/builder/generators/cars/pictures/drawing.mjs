// Draws pictures from SVG shapes. Coordinates are pixels, x to the right and y down, unless a shape is inside a transform.
import { Resvg } from '@resvg/resvg-js';

// Returns the drawing as a PNG file. `shapes` is SVG code.
export function draw(shapes, [width, height]) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${shapes}</svg>`;
  return Buffer.from(new Resvg(svg).render().asPng());
}

export const filledPath = (path, colour, attributes = '') => `<path d="${path}" fill="${colour}" ${attributes}/>`;
export const linePath = (path, colour, width, attributes = '') =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" ${attributes}/>`;

// Returns the shapes that `shapeAt(i)` makes for i = 0, 1, …
export const repeat = (count, shapeAt) => Array.from({ length: count }, (_, i) => shapeAt(i)).join('');
