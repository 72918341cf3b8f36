// Draws the upper floors of town houses and hotels. Coordinates are pixels: x to the right, y down.
import { dark, drawPane, flowerColours, glass, lampGlow, leafColours, lit, opaque, pictureWidth, wall } from './drawing.mjs';

const frameColour = '#F3EBE2';
const frameShadow = '#B9AEB4';
const clothColours = ['#F1E3D2', '#E98BA6', '#7FB5D8', '#F0C46A', '#B7D3A0', '#D97A5A']; // curtains and blinds

// ---- Town houses ----

// Draws the two kinds of floors that town houses have. `houseStrip` gets ordinary windows. `frenchStrip` gets windows that reach
// down to the floor, with a railing in front of them.
export function drawHouses(drawing, random, houseStrip, frenchStrip) {
  drawPlaster(drawing, random, houseStrip, 4);
  for (const middle of bayMiddles(houseStrip))
    drawHouseWindow(drawing, random, middle, { width: 54, top: houseStrip.top + 30, height: 70, hasRailing: false });

  drawPlaster(drawing, random, frenchStrip, 6);
  for (const middle of bayMiddles(frenchStrip))
    drawHouseWindow(drawing, random, middle, { width: 62, top: frenchStrip.top + 18, height: 96, hasRailing: true });
}

// Returns the x in the middle of each bay.
function bayMiddles({ bayCount }) {
  const bayWidth = pictureWidth / bayCount;
  return Array.from({ length: bayCount }, (_, i) => bayWidth / 2 + i * bayWidth);
}

// Draws a plastered wall with faint stains. Level grooves divide it into `bandCount` bands. At its lower edge is a ledge, and at its
// upper edge the shadow of the ledge that belongs to the storey above.
function drawPlaster(drawing, random, { top, height }, bandCount) {
  const wholeWidth = { x: 0, width: pictureWidth };
  drawing.addRectangle(wall, '#F4F4F4', { ...wholeWidth, y: top, height });
  for (let band = 1; band < bandCount; band += 1) {
    const grooveY = top + (height * band) / bandCount;
    drawing.addRectangle(wall, '#E6E6E6', { ...wholeWidth, y: grooveY, height: 1.5 });
  }

  drawing.addRectangle(wall, '#FFFFFF', { ...wholeWidth, y: top + height - 7, height: 7 }); // ledge
  drawing.addRectangle(wall, '#C4C4C8', { ...wholeWidth, y: top, height: 6 });              // dark part of the shadow
  drawing.addRectangle(wall, '#DDDDE0', { ...wholeWidth, y: top + 6, height: 5 });          // lighter part of the shadow

  const stainCount = 26;
  for (let i = 0; i < stainCount; i += 1)
    drawing.addRectangle(wall, random.pick(['#EBEBEB', '#FCFCFC']), {
      x: random.between(0, pictureWidth - 50),
      y: top + random.between(14, height - 22),
      width: random.between(14, 44),
      height: random.between(4, 10),
    });
}

// Draws a window with its frame, the room behind it, and a railing or a sill in front of it. `middle` is the x of its middle.
function drawHouseWindow(drawing, random, middle, { width, top, height, hasRailing }) {
  const left = middle - width / 2;
  const pane = { x: left, y: top, width, height };

  drawing.addRectangle(wall, '#BDBDC4', { x: left - 5, y: top + 2, width: width + 14, height: height + 9 }); // shadow on the wall
  drawing.addRectangle(opaque, frameColour, { x: left - 6, y: top - 7, width: width + 12, height: height + 12 });
  drawing.addRectangle(opaque, frameShadow, { x: left - 2, y: top - 2, width: width + 4, height: 3 });
  drawWindowContents(drawing, random, pane);

  // An upright bar and a crossbar divide the window into four panes.
  const barWidth = 3.2;
  const crossbarY = top + height * (hasRailing ? 0.28 : 0.46);
  drawing.addRectangle(opaque, frameColour, { x: middle - barWidth / 2, y: top, width: barWidth, height });
  drawing.addRectangle(opaque, frameColour, { x: left, y: crossbarY, width, height: 3 });

  if (hasRailing) drawRailing(drawing, pane);
  else drawWindowSill(drawing, random, pane);
}

// Draws the room behind a window, and in most windows curtains or a blind. Without them, a lit room shows its furniture.
function drawWindowContents(drawing, random, pane) {
  const isLit = drawPane(drawing, random, pane, 0.42);
  const clothColour = random.pick(clothColours);
  const choice = random.next();
  if (choice < 0.4) drawCurtains(drawing, pane, isLit ? lit : glass, clothColour);
  else if (choice < 0.65) drawBlind(drawing, pane, random.between(0.25, 0.8) * pane.height, clothColour);
  else if (isLit) drawLivingRoom(drawing, pane);
}

// Draws a curtain on both sides of a window. They are wide at the top, and tied back further down.
function drawCurtains(drawing, { x: left, y: top, width, height }, surface, clothColour) {
  const leftCurtain = { outerX: left, inwards: 1 }; // `inwards` is the direction towards the middle of the window
  const rightCurtain = { outerX: left + width, inwards: -1 };
  for (const { outerX, inwards } of [leftCurtain, rightCurtain]) {
    // Commands of an SVG path: "h" is a level line, and "q" a curve. Distances are relative to the end of the line before.
    const upperEdge = `h${inwards * width * 0.34}`;
    const innerEdge = `q${-inwards * width * 0.08} ${height * 0.5} ${-inwards * width * 0.2} ${height}`;
    const lowerEdge = `h${-inwards * width * 0.14}`;
    drawing.addOutline(surface, clothColour, `M${outerX} ${top}${upperEdge}${innerEdge}${lowerEdge}z`);
  }
}

function drawBlind(drawing, { x, y, width }, length, clothColour) {
  drawing.addRectangle(opaque, clothColour, { x, y, width, height: length });
  for (let fold = 5; fold < length; fold += 6) drawing.addRectangle(opaque, '#00000022', { x, y: y + fold, width, height: 1.5 });
}

// Draws the furniture of a lit living room.
function drawLivingRoom(drawing, { x, y, width, height }) {
  drawing.addRectangle(lit, '#A8623C', { x: x + width * 0.55, y: y + height * 0.2, width: width * 0.26, height: height * 0.22 }); // picture
  drawing.addEllipse(lit, lampGlow, { x: x + width * 0.28, y: y + height * 0.34, radiusX: 6, radiusY: 5 }); // lamp
  drawing.addRectangle(lit, '#8A5638', { x: x + width * 0.1, y: y + height * 0.74, width: width * 0.6, height: height * 0.26 }); // sofa
}

function drawRailing(drawing, { x: left, y: top, width, height }) {
  const barDistance = 6;
  const bar = { y: top + height * 0.56, width: 1.8, height: height * 0.44 + 2 };
  for (let x = left - 4; x <= left + width + 4; x += barDistance) drawing.addRectangle(opaque, dark, { x, ...bar });
  drawing.addRectangle(opaque, dark, { x: left - 7, y: top + height * 0.55, width: width + 14, height: 3 });     // handrail
  drawing.addRectangle(opaque, frameShadow, { x: left - 9, y: top + height + 2, width: width + 18, height: 5 }); // slab below the railing
}

// Draws the sill of a window. Some have a box of flowers on them.
function drawWindowSill(drawing, random, { x: left, y: top, width, height }) {
  const bottom = top + height;
  drawing.addRectangle(opaque, frameColour, { x: left - 9, y: bottom + 3, width: width + 18, height: 5 });
  drawing.addRectangle(wall, '#B4B4BC', { x: left - 7, y: bottom + 8, width: width + 16, height: 4 }); // shadow

  const hasFlowers = random.chance(0.3);
  if (!hasFlowers) return;
  drawing.addRectangle(opaque, '#9A5A3C', { x: left - 2, y: bottom - 5, width: width + 4, height: 9 }); // box
  const plantCount = 9;
  for (let i = 0; i < plantCount; i += 1) { // flowers and leaves by turns
    const plantColour = random.pick(i % 2 ? leafColours : flowerColours);
    const x = left + 2 + i * (width / 8.5);
    const y = bottom - 7 - random.between(0, 4);
    drawing.addEllipse(opaque, plantColour, { x, y, radiusX: 4.5 });
  }
}

// ---- Hotels ----

// Draws hotel rooms as they look from the balcony: a glazed door with curtains.
export function drawHotelRooms(drawing, random, { top, height, bayCount }) {
  drawing.addRectangle(wall, '#E9E9EC', { x: 0, y: top, width: pictureWidth, height });
  drawing.addRectangle(wall, '#B4B4BE', { x: 0, y: top, width: pictureWidth, height: 14 }); // shadow of the balcony above
  const bayWidth = pictureWidth / bayCount;
  for (let i = 0; i < bayCount; i += 1)
    drawHotelRoom(drawing, random, { left: i * bayWidth + bayWidth * 0.12, stripTop: top, width: bayWidth * 0.66 });
}

// Draws the glazed door of a room, with a curtain on both sides. `left` and `width` are those of the door.
function drawHotelRoom(drawing, random, { left, stripTop, width }) {
  const door = { y: stripTop + 22, height: 104 };
  drawing.addRectangle(opaque, frameColour, { x: left - 4, y: stripTop + 18, width: width + 8, height: 108 });
  const isLit = drawPane(drawing, random, { x: left, width, ...door }, 0.4);

  const clothColour = random.pick(clothColours);
  const surface = isLit ? lit : glass;
  const leftCurtainWidth = width * random.between(0.1, 0.35);
  drawing.addRectangle(surface, clothColour, { x: left, width: leftCurtainWidth, ...door });
  drawing.addRectangle(surface, clothColour, { x: left + width * 0.84, width: width * 0.16, ...door }); // right curtain

  if (isLit) {
    drawing.addEllipse(lit, lampGlow, { x: left + width * 0.6, y: stripTop + 58, radiusX: 9, radiusY: 7 });            // lamp
    drawing.addRectangle(lit, '#A8623C', { x: left + width * 0.4, y: stripTop + 92, width: width * 0.4, height: 34 }); // bed
  }
  drawing.addRectangle(opaque, frameColour, { x: left + width / 2 - 2, width: 4, ...door });                 // bar in the middle of the door
  drawing.addRectangle(opaque, '#C9B9A0', { x: left + width + 12, y: stripTop + 46, width: 7, height: 12 }); // lamp on the wall
}
