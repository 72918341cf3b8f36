// Adds the windows to the body of a car, and the pillars between them.
//
// "glass" in the car's JSON file has the outlines of the windows:
//   side     the side window as [z, y] points, or a list of several side windows
//   pillar   lines across the side windows, on which dark pillars are added
//   front    the right half of the windscreen as [x, y] points, from the middle of its lower edge to the middle of its upper edge
//   rear     the same for the rear window; cars without it have no rear window
// A point of `side` can have the radius of its corner as a third number. `pillarWidth`, beside "glass", is the width of the
// pillars next to the windscreen.
import { mix, mixNumber, scale, sub } from '../../../lib/vector.mjs';
import { bluishGrey, white } from '../palette.mjs';
import { isFacing, repaint } from './cutting.mjs';
import { rectanglesAlong, widened, withRoundedCorners } from './outlines.mjs';
import { makeFeatureLine } from './surface.mjs';
import { makeSurfaceFinder, seenFromBehind, views } from './views.mjs';

// `bodyHalf` is the right half of the body. The second argument is the content of the car's JSON file.
export function addWindows(bodyHalf, { glass, cabin, pillarWidth = 0.05 }, { isNear, hasSidePillars }) {
  const cabinPointAt = makeSurfaceFinder({ polygons: bodyHalf.polygons.filter(({ isCabin }) => isCabin) });
  addSideWindows(bodyHalf, glass, { isNear, hasSidePillars });
  addWindscreen(bodyHalf, glass.front, cabinPointAt, isNear);
  if (glass.rear) addRearWindow(bodyHalf, glass.rear, cabinPointAt, isNear);
  addFrontPillar(bodyHalf, cabin.lines, pillarWidth);
  if (isNear) addCabinLining(bodyHalf);
}

function addSideWindows(bodyHalf, { side, pillar: pillarLines = [] }, { isNear, hasSidePillars }) {
  const hasSeveralWindows = Array.isArray(side[0][0]);
  const outlines = hasSeveralWindows ? side : [side];
  for (const outline of outlines) addWindow(bodyHalf, { view: 'side', outline, direction: 'right', frameWidth: 0.016, isNear });
  if (hasSidePillars) for (const line of pillarLines) addSidePillar(bodyHalf, line);
}

function addWindscreen(bodyHalf, rightHalfOfWindow, cabinPointAt, isNear) {
  const outline = slantedOutline(rightHalfOfWindow, 'windscreen', (position) => cabinPointAt('front', position));
  addWindow(bodyHalf, { view: 'windscreen', outline, direction: 'front', frameWidth: 0.03, isNear });
}

function addRearWindow(bodyHalf, rightHalfOfWindow, cabinPointAt, isNear) {
  const outline = slantedOutline(rightHalfOfWindow, 'rearWindow', (position) => cabinPointAt('front', position, seenFromBehind));
  addWindow(bodyHalf, { view: 'rearWindow', outline, direction: 'rear', frameWidth: 0.03, isNear });
}

// Turns a part of the cabin into glass with a dark frame around it.
function addWindow(bodyHalf, { view, outline, direction, frameWidth, isNear }) {
  const pane = withRoundedCorners(outline, 0.05, isNear ? 3 : 1);
  const paneAndFrame = widened(pane, frameWidth);
  const isPaint = (polygon) => polygon.isCabin && polygon.slot === 'paint' && isFacing(polygon, direction);
  const isDark = (polygon) => polygon.isCabin && polygon.slot === 'dark' && isFacing(polygon, direction);
  repaint(bodyHalf, view, paneAndFrame, isPaint, { slot: 'dark' });
  repaint(bodyHalf, view, pane, isDark, { slot: 'glass' });
}

// Returns the whole outline of a window in a slanted view, from its right half in the front view. `surfaceAt` returns the point
// of the surface at a position in the front view.
function slantedOutline(rightHalfOfWindow, view, surfaceAt) {
  const project = views[view];
  const heightAt = ([x, y]) => {
    const [, slantedHeight] = project(surfaceAt([Math.max(0.002, x), y]));
    return slantedHeight;
  };

  const right = [];
  for (let i = 0; i < rightHalfOfWindow.length - 1; i += 1) {
    const from = rightHalfOfWindow[i];
    const to = rightHalfOfWindow[i + 1];
    // A straight side is curved in the slanted view. A parabola through three of its points is close enough.
    const heights = { start: heightAt(from), middle: heightAt(mix(from, to, 0.5)), end: heightAt(to) };
    for (const share of [0, 0.25, 0.5, 0.75]) {
      const x = mixNumber(from[0], to[0], share);
      right.push([x, heightOnParabola(heights, share)]);
    }
  }
  right.push([0, heightAt(rightHalfOfWindow.at(-1))]);
  const left = right.filter(([x]) => x > 0.001).map(([x, y]) => [-x, y]).reverse();
  return [...right, ...left];
}

// Returns the height of a parabola through three points. `t` is 0 at the start, 0.5 in the middle and 1 at the end.
function heightOnParabola({ start, middle, end }, t) {
  const startPart = start * (2 * t - 1) * (t - 1);
  const middlePart = middle * 4 * t * (1 - t);
  const endPart = end * t * (2 * t - 1);
  return startPart + middlePart + endPart;
}

function addSidePillar(bodyHalf, line) {
  const isSideWindow = (polygon) => polygon.isCabin && polygon.slot === 'glass' && isFacing(polygon, 'right');
  for (const section of rectanglesAlong(line, 0.05)) repaint(bodyHalf, 'side', section, isSideWindow, { slot: 'dark' });
}

// Adds the dark pillar between the windscreen and the side windows. It follows the corner of the cabin up to the roof.
function addFrontPillar(bodyHalf, cabinLines, width) {
  const isFrontGlassOrFrame = ({ isCabin, slot, points }) => isCabin && slot !== 'paint' && points[0][2] > -0.3;
  const pillar = rectanglesAlong(cabinLines.map(frontCornerOf), width);
  for (const section of pillar) repaint(bodyHalf, 'side', section, isFrontGlassOrFrame, { slot: 'dark', colour: white });
}

// Returns the point, on the side view, where a feature line turns from the side to the front of the car.
function frontCornerOf(line) {
  const pointAt = makeFeatureLine(line);
  const step = 0.005;
  for (let progress = 0.55; progress < 0.97; progress += step) {
    const [x, y, z] = pointAt(progress);
    const [nextX, , nextZ] = pointAt(progress + step);
    const isPastCorner = x - nextX > nextZ - z; // more inwards than forwards
    if (isPastCorner) return [z, y];
  }
  const [, y, z] = pointAt(0.8);
  return [z, y];
}

// Adds the inner side of the roof and the pillars. It can be seen through the windows.
function addCabinLining(bodyHalf) {
  const outside = bodyHalf.polygons.filter(({ isCabin, slot }) => isCabin && slot !== 'glass');
  const lining = outside.map(({ points, normals }) => ({
    slot: 'interior',
    colour: bluishGrey(0.5),
    points: points.map((point, i) => sub(point, scale(normals[i], 0.02))).reverse(),
    normals: normals.map((normal) => scale(normal, -1)).reverse(),
  }));
  bodyHalf.polygons.push(...lining);
}
