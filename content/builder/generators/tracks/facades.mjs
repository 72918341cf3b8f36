// Draws the picture that the walls of all buildings are covered with.
//
// It consists of strips on top of each other. Each strip shows one storey and continues without a seam from its right end to
// its left end, so that walls of any width can use it. buildings.mjs chooses the strip for each storey.
// Coordinates are pixels: x to the right, y down.
import { createRequire } from 'node:module';
import { Random } from '../../lib/vector.mjs';
import { Drawing, pictureHeight, pictureWidth } from './facades/drawing.mjs';
import { drawHotelRooms, drawHouses } from './facades/houses.mjs';
import { drawLobbies } from './facades/lobbies.mjs';
import { drawOfficePiers, drawOfficeRibbon } from './facades/offices.mjs';
import { drawShops } from './facades/shops.mjs';
import { renderSigns } from './posters.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// The strips by name. A bay is the part that repeats along a wall, such as a window with the wall around it.
const strips = {
  shops: { top: 0, height: 192, bayCount: 8 },
  lobby: { top: 192, height: 192, bayCount: 8 },
  house: { top: 384, height: 128, bayCount: 16 },
  french: { top: 512, height: 128, bayCount: 16 }, // houses with windows down to the floor
  office: { top: 640, height: 128, bayCount: 16 },
  piers: { top: 768, height: 128, bayCount: 32 },  // offices with narrow windows
  rooms: { top: 896, height: 128, bayCount: 12 },  // hotel rooms
};

// Returns the part of the picture that shows `bayCount` bays of a strip, starting with `firstBay`.
// The result is [left, top, right, bottom] as fractions of the picture. The right end can be past 1, where the picture repeats.
export function facade(stripName, bayCount, firstBay = 0) {
  const strip = strips[stripName];
  const margin = 0.75; // pixels; keeps the strips above and below from showing at the edges
  return [
    firstBay / strip.bayCount,
    (strip.top + margin) / pictureHeight,
    (firstBay + bayCount) / strip.bayCount,
    (strip.top + strip.height - margin) / pictureHeight,
  ];
}

// Returns the picture as a PNG file. Its alpha says what kind of surface each pixel is, see facades/drawing.mjs.
export function drawFacades() {
  const drawing = new Drawing();
  drawShops(drawing, new Random('shopFronts'), strips.shops);
  drawLobbies(drawing, new Random('lobbies'), strips.lobby);
  drawHouses(drawing, new Random('house'), strips.house, strips.french);
  drawOfficeRibbon(drawing, new Random('office'), strips.office);
  drawOfficePiers(drawing, new Random('piers'), strips.piers);
  drawHotelRooms(drawing, new Random('rooms'), strips.rooms);

  const picture = renderPixels(drawing.colourShapes);
  const surfaces = renderPixels(drawing.surfaceShapes);
  const bytesPerPixel = 4; // red, green, blue, alpha
  for (let i = 0; i < picture.data.length; i += bytesPerPixel) picture.data[i + 3] = surfaces.data[i];
  return PNG.sync.write(picture);
}

function renderPixels(shapes) {
  const png = renderSigns(pictureWidth, pictureHeight, shapes.join(''));
  return PNG.sync.read(Buffer.from(png));
}
