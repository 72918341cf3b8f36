// Shared by the files that draw the strips of the facade picture. Coordinates are pixels: x to the right, y down.

export const pictureWidth = 2048;
export const pictureHeight = 1024;

// The kinds of surfaces in the picture. The picture's alpha stores them for the shader "facade", which treats each in its own way.
export const wall = 0;   // takes the colour of the building
export const opaque = 1; // keeps the colour of the picture
export const glass = 2;  // reflects the sky
export const lit = 3;    // glass with light behind it, which shines at night

// Collects the shapes of the picture. Each is drawn twice: once in its colour, and once in a shade of grey for its surface.
export class Drawing {
  colourShapes = [];
  surfaceShapes = [];

  // Adds a shape. `svgElementWith(fill)` returns its SVG element with the given fill attribute.
  #addShape(surface, colour, svgElementWith) {
    const grey = surface * 85; // 0, 85, 170 or 255
    const fillWithColour = `fill="${colour}"`;
    const fillWithSurface = `fill="rgb(${grey},${grey},${grey})"`;
    this.colourShapes.push(svgElementWith(fillWithColour));
    this.surfaceShapes.push(svgElementWith(fillWithSurface));
  }

  addRectangle(surface, colour, { x, y, width, height, cornerRadius = 0 }) {
    this.#addShape(surface, colour, (fill) => `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${cornerRadius}" ${fill}/>`);
  }
  addEllipse(surface, colour, { x, y, radiusX, radiusY = radiusX }) {
    this.#addShape(surface, colour, (fill) => `<ellipse cx="${x}" cy="${y}" rx="${radiusX}" ry="${radiusY}" ${fill}/>`);
  }
  // Adds any outline. `path` is the "d" attribute of an SVG path.
  addOutline(surface, colour, path) {
    this.#addShape(surface, colour, (fill) => `<path d="${path}" ${fill}/>`);
  }
  // Adds text. `x` is its middle, `y` its base line, and `size` the size of the font.
  addText(surface, colour, { x, y, size, words }) {
    this.#addShape(surface, colour, (fill) => `<text x="${x}" y="${y}" font-size="${size}" text-anchor="middle" ${fill}>${words}</text>`);
  }
}

export const dark = '#1D2440';
export const lampGlow = '#FFF6DC';
export const warmRooms = ['#FFD88A', '#FFC36B', '#FFE7B0', '#FFB45E', '#FFDFA0'];
export const dimRooms = ['#2B3560', '#333B66', '#262E55', '#3A4470'];
export const leafColours = ['#3F9A5B', '#57A84E', '#2F8A66'];
export const flowerColours = ['#F0384B', '#FFC93C', '#FF7AA8', '#FFFFFF'];

// Draws a pane of glass with a lit or a dark room behind it. `chanceOfLight` is from 0 to 1. Returns true if the room is lit.
export function drawPane(drawing, random, area, chanceOfLight) {
  const isLit = random.chance(chanceOfLight);
  const colour = random.pick(isLit ? warmRooms : dimRooms);
  drawing.addRectangle(isLit ? lit : glass, colour, area);
  return isLit;
}
