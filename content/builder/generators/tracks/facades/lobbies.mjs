// Draws the high ground floors of towers and hotels. Coordinates are pixels: x to the right, y down.
import { lit, opaque, pictureWidth } from './drawing.mjs';

const frameColour = '#2B3050';
const pillarColour = '#DDD6DC';
const handleColour = '#C9CEE0';

// The sign of each bay, from left to right. Bays with a sign have an entrance. The others are windows.
const signs = ['OTTRIX', '', 'HOTEL', '', 'NIMBRO', '', 'GALLERY', ''];

// Draws all lobbies side by side, with pillars between them.
export function drawLobbies(drawing, random, { top, height }) {
  const width = pictureWidth / signs.length;
  const bottom = top + height;
  const hallColours = ['#F7D9A0', '#FFE3B0', '#F5CC94'];
  const pillarHalfWidth = 9;
  drawing.addRectangle(opaque, '#4A5070', { x: 0, y: top, width: pictureWidth, height });
  signs.forEach((sign, i) => {
    const bay = { left: i * width, width, top, height, bottom };
    drawHall(drawing, bay, hallColours[i % hallColours.length]);
    const hasEntrance = sign !== '';
    if (hasEntrance) {
      drawEntrance(drawing, bay, sign);
    } else {
      drawPeopleAndPlants(drawing, random, bay);
      drawWindowBars(drawing, bay);
    }
    drawing.addRectangle(opaque, pillarColour, { x: bay.left - pillarHalfWidth, y: top, width: 2 * pillarHalfWidth, height });
    drawing.addRectangle(opaque, '#A9A2B4', { x: bay.left + 4, y: top, width: 5, height }); // shaded side of the pillar
  });

  // The picture repeats: the left half of its first pillar is at its right edge.
  drawing.addRectangle(opaque, pillarColour, { x: pictureWidth - pillarHalfWidth, y: top, width: pillarHalfWidth, height });
  drawing.addRectangle(opaque, frameColour, { x: 0, y: bottom - 8, width: pictureWidth, height: 8 }); // lower edge
  drawing.addRectangle(opaque, '#E9E2E6', { x: 0, y: top, width: pictureWidth, height: 7 });          // upper edge
}

// Draws the lit hall behind the glass: its wall, its floor and a lamp.
function drawHall(drawing, { left, width, top, height, bottom }, wallColour) {
  drawing.addRectangle(lit, wallColour, { x: left + 12, y: top + 40, width: width - 24, height: height - 48 });
  drawing.addRectangle(lit, '#C99A6A', { x: left + 12, y: bottom - 40, width: width - 24, height: 32 }); // floor
  drawing.addRectangle(lit, '#FFFFFF', { x: left + 30, y: top + 48, width: width - 60, height: 3 });     // lamp
}

// Draws a glass door of two halves, and the sign above it.
function drawEntrance(drawing, { left, width, top, bottom }, sign) {
  const middle = left + width / 2;
  drawing.addRectangle(opaque, frameColour, { x: middle - 44, y: bottom - 122, width: 88, height: 122 });
  for (const glassX of [middle - 38, middle + 4])
    drawing.addRectangle(lit, '#FFF0CC', { x: glassX, y: bottom - 112, width: 34, height: 110 });
  for (const handleX of [middle - 8, middle + 6])
    drawing.addRectangle(opaque, handleColour, { x: handleX, y: bottom - 70, width: 2.5, height: 22 });
  drawing.addText(lit, '#FFFFFF', { x: middle, y: top + 33, size: 30, words: sign });
}

// Draws three things in the hall. Each is a person or a potted plant.
function drawPeopleAndPlants(drawing, random, { left, bottom }) {
  const distance = 70;
  for (let i = 0; i < 3; i += 1) {
    const x = left + 50 + i * distance;
    const isPerson = random.chance(0.6);
    if (isPerson) drawPerson(drawing, random, x, bottom);
    else drawPottedPlant(drawing, x, bottom);
  }
}

function drawPerson(drawing, random, x, bottom) {
  const hairColour = random.pick(['#5A3F46', '#8A5A3C']);
  const clothColour = random.pick(['#3F4A86', '#B5483A', '#2C6E7F', '#12162E']);
  drawing.addEllipse(lit, hairColour, { x, y: bottom - 72, radiusX: 6, radiusY: 7 }); // head
  drawing.addOutline(lit, clothColour, `M${x - 9} ${bottom - 63}h18l-3 55h-12z`);     // body, which gets narrower towards the feet
}

function drawPottedPlant(drawing, x, bottom) {
  drawing.addRectangle(lit, '#8A5A48', { x: x - 7, y: bottom - 24, width: 14, height: 15 }); // pot
  drawing.addEllipse(lit, '#3F9A5B', { x, y: bottom - 40, radiusX: 15, radiusY: 19 });       // leaves
  drawing.addEllipse(lit, '#57A84E', { x: x - 5, y: bottom - 46, radiusX: 8, radiusY: 10 }); // brighter leaves in front
}

// Draws two upright bars that divide a window into three panes.
function drawWindowBars(drawing, { left, width, top, height }) {
  const paneCount = 3;
  const barWidth = 3;
  for (let bar = 1; bar < paneCount; bar += 1) {
    const barMiddle = left + 12 + ((width - 24) * bar) / paneCount;
    drawing.addRectangle(opaque, frameColour, { x: barMiddle - barWidth / 2, y: top + 40, width: barWidth, height: height - 48 });
  }
}
