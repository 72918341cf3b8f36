// Draws the shops on the ground floors of town houses. Coordinates are pixels: x to the right, y down.
import { dark, flowerColours, lampGlow, leafColours, lit, opaque, pictureWidth, warmRooms } from './drawing.mjs';

const woodColour = '#8A5638';

// ---- Goods on shelves ----
// Each function draws one piece. `x` is its middle. `floor` is the y of the shelf that it stands on.

function drawBottle(drawing, random, x, floor) {
  drawing.addRectangle(lit, random.pick(['#2F8A66', '#8A2F4B', '#D98A3C']), { x: x - 3, y: floor - 16, width: 7, height: 16, cornerRadius: 2 });
  drawing.addRectangle(lit, '#3B2A30', { x: x - 1, y: floor - 21, width: 3, height: 6 }); // neck
}

function drawLoaf(drawing, random, x, floor) {
  drawing.addEllipse(lit, random.pick(['#C9803C', '#A8602C', '#E0A050']), { x, y: floor - 5, radiusX: 7, radiusY: 5 });
}

function drawBooks(drawing, random, x, floor) {
  for (const offset of [-6, -2, 2]) {
    const colour = random.pick(['#F0384B', '#3F6FD9', '#1C9C8F', '#7A5BE0', '#E8A02E']);
    drawing.addRectangle(lit, colour, { x: x + offset, y: floor - random.between(13, 20), width: 3.6, height: 20 });
    drawing.addRectangle(lit, woodColour, { x: x + offset, y: floor, width: 4, height: 4 }); // the shelf again, which hides the lower end of the book
  }
}

function drawFruit(drawing, random, x, floor) {
  for (const [offsetX, height] of [[-4, 4], [4, 4], [0, 10]])
    drawing.addEllipse(lit, random.pick(['#F0384B', '#FF8A2C', '#8ED14B', '#FFC93C']), { x: x + offsetX, y: floor - height, radiusX: 4.6 });
}

function drawScreen(drawing, random, x, floor) {
  drawing.addRectangle(lit, dark, { x: x - 6, y: floor - 15, width: 12, height: 11 });
  drawing.addRectangle(lit, random.pick(['#1CE8D5', '#FF7AA8', '#7AA8FF']), { x: x - 5, y: floor - 14, width: 10, height: 9 });
}

function drawPottedPlant(drawing, random, x, floor) {
  drawing.addRectangle(lit, '#C9643C', { x: x - 4, y: floor - 8, width: 8, height: 8 });
  for (const offset of [-4, 0, 4])
    drawing.addEllipse(lit, random.pick([...leafColours, ...flowerColours.slice(0, 3)]), { x: x + offset, y: floor - 13 - random.between(0, 5), radiusX: 4.5 });
}

// ---- Contents of shop windows ----
// Each function fills a shop window: { left, floor, width, height }. `floor` is its lower edge.

// Draws shelves full of the same goods. `drawPiece` is one of the functions above.
function drawShelves(drawing, random, { left, floor, width, height }, { drawPiece, shelfCount }) {
  const shelfThickness = 4;
  const pieceDistance = 13;
  for (let shelf = 0; shelf < shelfCount; shelf += 1) {
    const shelfTop = floor - (height * shelf) / shelfCount - shelfThickness;
    drawing.addRectangle(lit, woodColour, { x: left, y: shelfTop, width, height: shelfThickness });
    for (let x = left + 7; x < left + width - 6; x += pieceDistance) drawPiece(drawing, random, x, shelfTop);
  }
}

// Draws a row of mannequins.
function drawClothes(drawing, random, { left, floor, width, height }) {
  for (let x = left + 18; x < left + width - 8; x += 30) {
    const clothColour = random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#7A5BE0', '#FF8A3D']);
    const shoulderY = floor - height * 0.68;
    drawing.addEllipse(lit, '#E8C9A8', { x, y: floor - height * 0.78, radiusX: 5, radiusY: 6 }); // head
    drawing.addOutline(lit, clothColour, `M${x - 9} ${shoulderY}h18l3 ${height * 0.36}h-24z`);   // dress, which gets wider towards the bottom
    for (const legX of [x - 6, x + 1]) drawing.addRectangle(lit, dark, { x: legX, y: floor - height * 0.33, width: 5, height: height * 0.3 });
  }
}

// Draws the tables of a café, each with a lamp above it and two guests.
function drawCafeTables(drawing, random, { left, floor, width }) {
  for (let x = left + 22; x < left + width - 10; x += 44) {
    drawing.addEllipse(lit, lampGlow, { x, y: floor - 78, radiusX: 8, radiusY: 6 });
    drawing.addRectangle(lit, '#6B4336', { x: x - 0.7, y: floor - 100, width: 1.4, height: 20 }); // cable of the lamp
    drawing.addRectangle(lit, '#6B4336', { x: x - 14, y: floor - 26, width: 28, height: 4 });     // table top
    drawing.addRectangle(lit, '#6B4336', { x: x - 1.5, y: floor - 24, width: 3, height: 24 });    // table leg
    for (const offset of [-15, 15]) {
      drawing.addEllipse(lit, random.pick(['#5A3F46', '#8A5A3C', '#3A3048']), { x: x + offset, y: floor - 46, radiusX: 5.5, radiusY: 6.5 }); // head
      drawing.addRectangle(lit, random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#F4ECE4']), { x: x + offset - 7, y: floor - 40, width: 14, height: 27, cornerRadius: 4 });
    }
  }
}

// ---- Shops ----

// The shops from left to right. `colour` is the colour of the woodwork. The shop window is filled either with `shelves`,
// or by the function `drawContents`.
const shops = [
  { name: 'MIRA BAKES', colour: '#B5483A', textColour: '#FFE3B8', shelves: { drawPiece: drawLoaf, shelfCount: 3 } },
  { name: 'VELO VINO', colour: '#2F4A3C', textColour: '#F0C46A', shelves: { drawPiece: drawBottle, shelfCount: 4 } },
  { name: 'PAPER FOX', colour: '#27407A', textColour: '#FFFFFF', shelves: { drawPiece: drawBooks, shelfCount: 4 } },
  { name: 'LUNO CAFE', colour: '#6B3A3A', textColour: '#FFE7B0', drawContents: drawCafeTables },
  { name: 'FRUTTI', colour: '#3E8A4A', textColour: '#FFE14A', shelves: { drawPiece: drawFruit, shelfCount: 3 } },
  { name: 'STITCH &amp; CO', colour: '#54407E', textColour: '#FFD3E4', drawContents: drawClothes },
  { name: 'PIXEL BAR', colour: '#12162E', textColour: '#1CE8D5', shelves: { drawPiece: drawScreen, shelfCount: 3 } },
  { name: 'FLORA', colour: '#1E7A74', textColour: '#FFFFFF', shelves: { drawPiece: drawPottedPlant, shelfCount: 3 } },
];

// Draws all shops side by side, with stone around them.
export function drawShops(drawing, random, strip) {
  const { top, height } = strip;
  const bayWidth = pictureWidth / shops.length;
  drawing.addRectangle(opaque, '#D9CEC8', { x: 0, y: top, width: pictureWidth, height });
  shops.forEach((shop, i) => drawShop(drawing, random, shop, { left: i * bayWidth, width: bayWidth, top, height, isDoorOnLeft: i % 2 === 1 }));
  drawing.addRectangle(opaque, '#F7EFE8', { x: 0, y: top, width: pictureWidth, height: 8 });     // ledge above the shops
  drawing.addRectangle(opaque, '#A99CA2', { x: 0, y: top + 8, width: pictureWidth, height: 3 }); // shadow of the ledge
}

// Draws one shop: woodwork, sign, shop window, door, and a stone pillar on both sides.
function drawShop(drawing, random, shop, { left, width, top, height, isDoorOnLeft }) {
  const bottom = top + height;
  const { colour } = shop;

  drawing.addRectangle(opaque, colour, { x: left + 14, y: top + 10, width: width - 28, height: height - 10 });
  drawing.addRectangle(opaque, '#00000040', { x: left + 14, y: top + 43, width: width - 28, height: 6 }); // shadow below the sign
  drawing.addRectangle(opaque, '#FFFFFF22', { x: left + 18, y: top + 14, width: width - 36, height: 26 }); // board of the sign
  drawing.addText(lit, shop.textColour, { x: left + width / 2, y: top + 37, size: 29, words: shop.name });

  const pane = { left: isDoorOnLeft ? left + 82 : left + 24, floor: bottom - 30, width: width - 106, height: 108 };
  drawShopWindow(drawing, random, shop, pane);
  drawShopDoor(drawing, { left: isDoorOnLeft ? left + 24 : left + width - 72, bottom, isHandleOnRight: isDoorOnLeft }, colour);

  for (const { x, pillarColour } of [{ x: left, pillarColour: '#F3E9E2' }, { x: left + width - 14, pillarColour: '#C3B5B4' }]) {
    drawing.addRectangle(opaque, pillarColour, { x, y: top + 8, width: 14, height: height - 8 });
    drawing.addRectangle(opaque, '#A89A9E', { x, y: bottom - 22, width: 14, height: 22 }); // foot of the pillar
  }
}

function drawShopWindow(drawing, random, { colour, shelves, drawContents }, pane) {
  const { left, floor, width, height } = pane;
  const top = floor - height;
  drawing.addRectangle(opaque, '#00000055', { x: left - 3, y: top - 3, width: width + 6, height: height + 6 });
  drawing.addRectangle(lit, random.pick(warmRooms), { x: left, y: top, width, height });
  if (shelves) drawShelves(drawing, random, pane, shelves);
  else drawContents(drawing, random, pane);

  drawing.addRectangle(opaque, colour, { x: left + width / 2 - 2, y: top, width: 4, height }); // upright bar
  drawing.addRectangle(opaque, colour, { x: left, y: top + 22, width, height: 3 });            // crossbar
  drawing.addRectangle(opaque, '#FFFFFF30', { x: left, y: floor + 5, width, height: 3 });      // panel below the window
  drawing.addRectangle(opaque, '#00000030', { x: left, y: floor + 10, width, height: 14 });
}

function drawShopDoor(drawing, { left, bottom, isHandleOnRight }, colour) {
  const top = bottom - 135;
  drawing.addRectangle(opaque, '#00000070', { x: left - 3, y: bottom - 138, width: 54, height: 138 });
  drawing.addRectangle(opaque, colour, { x: left, y: top, width: 48, height: 135 });
  drawing.addRectangle(opaque, '#FFFFFF26', { x: left, y: top, width: 48, height: 3 });

  drawing.addRectangle(lit, '#FFC36B', { x: left + 7, y: bottom - 108, width: 34, height: 74 }); // glass of the door
  drawing.addRectangle(lit, '#7A4A38', { x: left + 7, y: bottom - 52, width: 34, height: 18 });  // counter behind it
  drawing.addRectangle(lit, '#FFE7B0', { x: left + 4, y: bottom - 131, width: 40, height: 16 }); // window above the door

  drawing.addRectangle(opaque, '#FFD98A', { x: isHandleOnRight ? left + 43 : left + 2, y: bottom - 72, width: 3, height: 15 }); // handle
  drawing.addRectangle(opaque, '#F4ECE4', { x: left + 14, y: bottom - 94, width: 20, height: 9 });   // sign on the glass
  drawing.addRectangle(opaque, '#00000038', { x: left + 7, y: bottom - 27, width: 34, height: 20 }); // panel in the lower part
}
