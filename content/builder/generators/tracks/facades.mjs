// Draws the picture of all windows, shops and lobbies. buildings.mjs puts parts of it on the walls.
//
// The picture consists of strips, one below the other. Each strip shows one storey. Its right end continues at its left end
// without a seam, so that walls of any width can use it. Coordinates are pixels: x to the right, y down.
import { createRequire } from 'node:module';
import { Random } from '../../lib/vector.mjs';
import { Drawing, pictureHeight, pictureWidth } from './facades/drawing.mjs';
import { drawHotelRooms, drawHouses } from './facades/houses.mjs';
import { drawLobbies } from './facades/lobbies.mjs';
import { drawOfficePiers, drawOfficeRibbon } from './facades/offices.mjs';
import { drawShops } from './facades/shops.mjs';
import { renderSigns } from './posters.mjs';

const { PNG } = createRequire(import.meta.url)('pngjs');

// The strips by name. Each is divided into bays, for example into shops, or into windows with the wall around them.
const strips = {
  shops: { top: 0, height: 192, bayCount: 8 },
  lobby: { top: 192, height: 192, bayCount: 8 },
  house: { top: 384, height: 128, bayCount: 16 },
  french: { top: 512, height: 128, bayCount: 16 }, // houses with windows down to the floor
  office: { top: 640, height: 128, bayCount: 16 }, // with one long ribbon of glass; a bay has two offices
  piers: { top: 768, height: 128, bayCount: 32 },  // offices with narrow windows
  rooms: { top: 896, height: 128, bayCount: 12 },  // hotel rooms
};

// Returns the part of the picture that shows `bayCount` bays of a strip, starting with `firstBay`.
// The result is [left, top, right, bottom] as fractions of the picture. Left and right can be above 1, because the picture repeats.
export function pictureAreaOfStrip(stripName, bayCount, firstBay) {
  const strip = strips[stripName];
  const margin = 0.75; // pixels; keeps the strips above and below from showing at the edges
  return [
    firstBay / strip.bayCount,
    (strip.top + margin) / pictureHeight,
    (firstBay + bayCount) / strip.bayCount,
    (strip.top + strip.height - margin) / pictureHeight,
  ];
}

// Draws the whole picture. Returns a PNG. Its alpha says what kind of surface each pixel is, see facades/drawing.mjs.
export function drawFacades() {
  const drawing = new Drawing();
  drawShops(drawing, new Random('shopFronts'), strips.shops);
  drawLobbies(drawing, new Random('lobbies'), strips.lobby);
  drawHouses(drawing, new Random('house'), strips.house, strips.french);
  drawOfficeRibbon(drawing, new Random('office'), strips.office);
  drawOfficePiers(drawing, new Random('piers'), strips.piers);
  drawHotelRooms(drawing, new Random('rooms'), strips.rooms);

  // The greys of the surfaces become the alpha of the picture.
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
