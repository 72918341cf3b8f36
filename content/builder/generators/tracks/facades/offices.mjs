// Draws the upper floors of office towers. Coordinates are pixels: x to the right, y down.
import { dark, drawPane, lit, opaque, pictureWidth, wall } from './drawing.mjs';

// Draws floors with one long ribbon of glass. Each of the 32 offices is 64 pixels wide.
export function drawOfficeRibbon(drawing, random, { top, height }) {
  const officeCount = 32;
  const officeWidth = pictureWidth / officeCount;
  const wholeWidth = { x: 0, width: pictureWidth };

  drawing.addRectangle(wall, '#F2F2F2', { ...wholeWidth, y: top, height });
  drawing.addRectangle(wall, '#FFFFFF', { ...wholeWidth, y: top + 100, height: 6 }); // ledge below the glass
  drawing.addRectangle(wall, '#C9C9CF', { ...wholeWidth, y: top + 14, height: 5 });  // shadow above the glass
  drawing.addRectangle(opaque, dark, { ...wholeWidth, y: top + 19, height: 82 });    // frame

  for (let i = 0; i < officeCount; i += 1) drawOffice(drawing, random, i * officeWidth, top);
  for (let i = 0; i < officeCount; i += 2) { // a post after every second office
    const postMiddle = i * officeWidth;
    drawing.addRectangle(opaque, '#8E95B4', { x: postMiddle - 3, y: top + 18, width: 6, height: 84 });
  }
}

// Draws an office behind the glass. Lit offices show lamps, a desk, and often a screen and a person. Some dark offices have a blind.
function drawOffice(drawing, random, left, top) {
  const pane = { x: left + 2, y: top + 21, width: 60, height: 77 };
  const isLit = drawPane(drawing, random, pane, 0.34);
  if (!isLit) {
    const hasBlind = random.chance(0.45);
    if (hasBlind) drawing.addRectangle(opaque, random.pick(['#8B93B8', '#A5ABC6', '#727BA6']), { ...pane, height: random.between(10, 52) });
    return;
  }

  drawing.addRectangle(lit, '#FFFFFF', { x: left + 8, y: top + 26, width: 20, height: 3 });  // left lamp
  drawing.addRectangle(lit, '#FFFFFF', { x: left + 36, y: top + 26, width: 18, height: 3 }); // right lamp
  drawing.addRectangle(lit, '#7A6658', { x: left + 4, y: top + 80, width: 56, height: 18 }); // desk
  const isInUse = random.chance(0.6);
  if (isInUse) {
    drawing.addRectangle(lit, '#3F6FD9', { x: left + random.between(8, 36), y: top + 68, width: 15, height: 11 }); // screen
    drawing.addEllipse(lit, '#5A3F46', { x: left + random.between(14, 48), y: top + 66, radiusX: 5, radiusY: 6 }); // head
  }
}

// Draws floors with narrow windows between upright piers of the wall.
export function drawOfficePiers(drawing, random, { top, height, bayCount }) {
  const bayWidth = pictureWidth / bayCount;
  drawing.addRectangle(wall, '#F4F4F4', { x: 0, y: top, width: pictureWidth, height });
  for (let i = 0; i < bayCount; i += 1) drawNarrowOffice(drawing, random, { left: i * bayWidth, top, stripHeight: height });
}

// Draws a window with the room behind it, and the panel between this window and the one above.
function drawNarrowOffice(drawing, random, { left, top, stripHeight }) {
  const glassArea = { x: left + 18, width: 32 };
  drawing.addRectangle(wall, '#B8B8C2', { x: left + 14, y: top, width: 4, height: stripHeight }); // shadow beside the pier
  drawing.addRectangle(opaque, dark, { x: left + 16, y: top, width: 36, height: stripHeight });   // frame

  const isLit = drawPane(drawing, random, { ...glassArea, y: top + 24, height: stripHeight - 26 }, 0.26);
  if (isLit) {
    drawing.addRectangle(lit, '#FFFFFF', { x: left + 22, y: top + 30, width: 22, height: 3 });           // lamp
    drawing.addRectangle(lit, '#8A6A58', { ...glassArea, y: top + stripHeight - 22, height: 20 });       // desk
  } else {
    const hasBlind = random.chance(0.4);
    if (hasBlind) drawing.addRectangle(opaque, '#7E87AE', { ...glassArea, y: top + 24, height: random.between(14, 60) });
  }

  drawing.addRectangle(opaque, '#4A5380', { ...glassArea, y: top + 2, height: 20 });              // panel between two floors
  drawing.addRectangle(wall, '#FFFFFF', { x: left + 52, y: top, width: 4, height: stripHeight }); // bright edge of the next pier
}
