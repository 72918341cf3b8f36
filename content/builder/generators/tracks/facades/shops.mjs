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
    const bookHeight = random.between(13, 20);
    drawing.addRectangle(lit, colour, { x: x + offset, y: floor - bookHeight, width: 3.6, height: 20 });
    // All books are drawn with the same height. The shelf is drawn again to hide their lower ends.
    drawing.addRectangle(lit, woodColour, { x: x + offset, y: floor, width: 4, height: 4 });
  }
}

function drawFruit(drawing, random, x, floor) {
  const pieces = [{ offset: -4, height: 4 }, { offset: 4, height: 4 }, { offset: 0, height: 10 }]; // two below, and one on top of them
  for (const { offset, height } of pieces)
    drawing.addEllipse(lit, random.pick(['#F0384B', '#FF8A2C', '#8ED14B', '#FFC93C']), { x: x + offset, y: floor - height, radiusX: 4.6 });
}

function drawScreen(drawing, random, x, floor) {
  drawing.addRectangle(lit, dark, { x: x - 6, y: floor - 15, width: 12, height: 11 });
  drawing.addRectangle(lit, random.pick(['#1CE8D5', '#FF7AA8', '#7AA8FF']), { x: x - 5, y: floor - 14, width: 10, height: 9 });
}

function drawPottedPlant(drawing, random, x, floor) {
  const plantColours = [...leafColours, ...flowerColours.slice(0, 3)];
  drawing.addRectangle(lit, '#C9643C', { x: x - 4, y: floor - 8, width: 8, height: 8 }); // pot
  for (const offset of [-4, 0, 4]) {
    const plantColour = random.pick(plantColours);
    const plantHeight = 13 + random.between(0, 5);
    drawing.addEllipse(lit, plantColour, { x: x + offset, y: floor - plantHeight, radiusX: 4.5 });
  }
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
  const mannequinDistance = 30;
  for (let x = left + 18; x < left + width - 8; x += mannequinDistance) {
    const clothColour = random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#7A5BE0', '#FF8A3D']);
    const shoulderY = floor - height * 0.68;
    drawing.addEllipse(lit, '#E8C9A8', { x, y: floor - height * 0.78, radiusX: 5, radiusY: 6 }); // head
    drawing.addOutline(lit, clothColour, `M${x - 9} ${shoulderY}h18l3 ${height * 0.36}h-24z`);   // dress, which gets wider towards the bottom
    for (const legX of [x - 6, x + 1]) drawing.addRectangle(lit, dark, { x: legX, y: floor - height * 0.33, width: 5, height: height * 0.3 });
  }
}

// Draws the tables of a café, each with a lamp above it and two guests.
function drawCafeTables(drawing, random, { left, floor, width }) {
  const tableDistance = 44;
  const furnitureColour = '#6B4336';
  for (let x = left + 22; x < left + width - 10; x += tableDistance) {
    drawing.addEllipse(lit, lampGlow, { x, y: floor - 78, radiusX: 8, radiusY: 6 });
    drawing.addRectangle(lit, furnitureColour, { x: x - 0.7, y: floor - 100, width: 1.4, height: 20 }); // cable of the lamp
    drawing.addRectangle(lit, furnitureColour, { x: x - 14, y: floor - 26, width: 28, height: 4 });     // table top
    drawing.addRectangle(lit, furnitureColour, { x: x - 1.5, y: floor - 24, width: 3, height: 24 });    // table leg
    for (const guestX of [x - 15, x + 15]) drawGuest(drawing, random, guestX, floor);
  }
}

// Draws the head and the shirt of a guest who sits at a table.
function drawGuest(drawing, random, x, floor) {
  const hairColour = random.pick(['#5A3F46', '#8A5A3C', '#3A3048']);
  const shirtColour = random.pick(['#F0384B', '#3F6FD9', '#1CC8B7', '#F4ECE4']);
  drawing.addEllipse(lit, hairColour, { x, y: floor - 46, radiusX: 5.5, radiusY: 6.5 });
  drawing.addRectangle(lit, shirtColour, { x: x - 7, y: floor - 40, width: 14, height: 27, cornerRadius: 4 });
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

const doorWidth = 48;

// Draws all shops side by side, with stone around them.
export function drawShops(drawing, random, { top, height }) {
  const bayWidth = pictureWidth / shops.length;
  drawing.addRectangle(opaque, '#D9CEC8', { x: 0, y: top, width: pictureWidth, height });
  shops.forEach((shop, i) => {
    const isDoorOnLeft = i % 2 === 1;
    drawShop(drawing, random, shop, { left: i * bayWidth, width: bayWidth, top, height, isDoorOnLeft });
  });
  drawing.addRectangle(opaque, '#F7EFE8', { x: 0, y: top, width: pictureWidth, height: 8 });     // ledge above the shops
  drawing.addRectangle(opaque, '#A99CA2', { x: 0, y: top + 8, width: pictureWidth, height: 3 }); // shadow of the ledge
}

// Draws one shop: woodwork, sign, shop window, door, and a stone pillar on both sides.
function drawShop(drawing, random, shop, { left, width, top, height, isDoorOnLeft }) {
  const bottom = top + height;
  const pillarWidth = 14;

  // Woodwork between the pillars, and the sign in its upper part
  const woodwork = { x: left + pillarWidth, width: width - 2 * pillarWidth };
  drawing.addRectangle(opaque, shop.colour, { ...woodwork, y: top + 10, height: height - 10 });
  drawing.addRectangle(opaque, '#00000040', { ...woodwork, y: top + 43, height: 6 }); // shadow below the sign
  drawing.addRectangle(opaque, '#FFFFFF22', { x: left + 18, y: top + 14, width: width - 36, height: 26 }); // board of the sign
  drawing.addText(lit, shop.textColour, { x: left + width / 2, y: top + 37, size: 29, words: shop.name });

  // Door and shop window side by side
  const margin = 24; // between the edge of the shop and its door or window
  const gap = 10;    // between the door and the window
  const paneWidth = width - 2 * margin - doorWidth - gap;
  const paneLeft = isDoorOnLeft ? left + margin + doorWidth + gap : left + margin;
  const doorLeft = isDoorOnLeft ? left + margin : left + width - margin - doorWidth;
  drawShopWindow(drawing, random, shop, { left: paneLeft, floor: bottom - 30, width: paneWidth, height: 108 });
  drawShopDoor(drawing, { left: doorLeft, bottom, isHandleOnRight: isDoorOnLeft }, shop.colour);

  const leftPillar = { x: left, pillarColour: '#F3E9E2' };
  const rightPillar = { x: left + width - pillarWidth, pillarColour: '#C3B5B4' };
  for (const { x, pillarColour } of [leftPillar, rightPillar]) {
    drawing.addRectangle(opaque, pillarColour, { x, y: top + 8, width: pillarWidth, height: height - 8 });
    drawing.addRectangle(opaque, '#A89A9E', { x, y: bottom - 22, width: pillarWidth, height: 22 }); // foot of the pillar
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
  const height = 135;
  const top = bottom - height;
  drawing.addRectangle(opaque, '#00000070', { x: left - 3, y: top - 3, width: doorWidth + 6, height: height + 3 }); // shadow around the door
  drawing.addRectangle(opaque, colour, { x: left, y: top, width: doorWidth, height });
  drawing.addRectangle(opaque, '#FFFFFF26', { x: left, y: top, width: doorWidth, height: 3 }); // bright upper edge

  const glass = { x: left + 7, width: 34 };
  drawing.addRectangle(lit, '#FFC36B', { ...glass, y: bottom - 108, height: 74 });
  drawing.addRectangle(lit, '#7A4A38', { ...glass, y: bottom - 52, height: 18 }); // counter behind the glass
  drawing.addRectangle(lit, '#FFE7B0', { x: left + 4, y: bottom - 131, width: 40, height: 16 }); // window above the door

  const handleX = isHandleOnRight ? left + 43 : left + 2;
  drawing.addRectangle(opaque, '#FFD98A', { x: handleX, y: bottom - 72, width: 3, height: 15 });
  drawing.addRectangle(opaque, '#F4ECE4', { x: left + 14, y: bottom - 94, width: 20, height: 9 });   // sign on the glass
  drawing.addRectangle(opaque, '#00000038', { x: left + 7, y: bottom - 27, width: 34, height: 20 }); // panel in the lower part
}
