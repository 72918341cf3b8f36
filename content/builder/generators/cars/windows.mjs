// The windows of a car, and the pillars between them. Outlines come from "glass" in the source of the car.
//   side     outline on the side view, or a list of them
//   pillar   lines of dark pillars across the side windows
//   front    right half of the windscreen as seen from the front, from the middle of the lower edge to the middle of the upper one
//   rear     the same for the rear window, as seen from behind; without it, there is no such window
// "pillarWidth" is the width of the pillar beside the windscreen.
import { mix, mixNumber, scale, sub } from '../../lib/vector.mjs';
import { isFacing, repaint } from './cutting.mjs';
import { rounded, stroke, widened } from './outlines.mjs';
import { bluishGrey, white } from './palette.mjs';
import { lineOf } from './surface.mjs';
import { finderOf, views } from './views.mjs';

export function addWindows(half, { glass, cabin, pillarWidth = 0.05 }, isNear) {
  // Found before the side windows are cut, because a cut changes the surface slightly.
  const cabinPointAt = finderOf({ polygons: half.polygons.filter(({ isCabin }) => isCabin) });

  const sideWindows = Array.isArray(glass.side[0][0]) ? glass.side : [glass.side];
  for (const outline of sideWindows) addWindow(half, { view: 'side', outline, direction: 'right', frameWidth: 0.016, isNear });
  if (isNear) for (const line of glass.pillar ?? []) addSidePillar(half, line);

  const windscreen = slantedOutline(glass.front, 'windscreen', (position) => cabinPointAt('front', position, 1));
  addWindow(half, { view: 'windscreen', outline: windscreen, direction: 'front', frameWidth: 0.03, isNear });
  if (glass.rear) {
    const rearWindow = slantedOutline(glass.rear, 'rearWindow', (position) => cabinPointAt('front', position, -1));
    addWindow(half, { view: 'rearWindow', outline: rearWindow, direction: 'rear', frameWidth: 0.03, isNear });
  }

  addFrontPillar(half, cabin.lines, pillarWidth);
  if (isNear) addCabinLining(half);
}

// Turns a part of the cabin into glass with a dark frame around it.
function addWindow(half, { view, outline, direction, frameWidth, isNear }) {
  const roundedOutline = rounded(outline, 0.05, isNear ? 3 : 1);
  const isCabinOf = (slot) => (polygon) => polygon.isCabin && polygon.slot === slot && isFacing(polygon, direction);
  repaint(half, view, widened(roundedOutline, frameWidth), isCabinOf('paint'), { slot: 'dark' });
  repaint(half, view, roundedOutline, isCabinOf('dark'), { slot: 'glass' });
}

// Converts the right half of an outline, as seen from the front, to the whole outline in a slanted view. `surfaceAt` finds the
// point of the surface at a position in the front view.
function slantedOutline(rightHalf, view, surfaceAt) {
  const heightAt = ([x, y]) => views[view](surfaceAt([Math.max(0.002, x), y]))[1];
  const right = rightHalf.slice(0, -1).flatMap((from, i) => {
    const to = rightHalf[i + 1];
    // Each side becomes a parabola through three points of the surface.
    const [start, middle, end] = [0, 0.5, 1].map((share) => heightAt(mix(from, to, share)));
    const parabolaAt = (t) => start * (2 * t - 1) * (t - 1) + middle * 4 * t * (1 - t) + end * t * (2 * t - 1);
    return [0, 0.25, 0.5, 0.75].map((t) => [mixNumber(from[0], to[0], t), parabolaAt(t)]);
  });
  right.push([0, heightAt(rightHalf.at(-1))]);
  const left = right.filter(([x]) => x > 0.001).map(([x, y]) => [-x, y]).reverse();
  return [...right, ...left];
}

function addSidePillar(half, line) {
  const isSideWindow = (polygon) => polygon.isCabin && polygon.slot === 'glass' && isFacing(polygon, 'right');
  for (const section of stroke(line, 0.05)) repaint(half, 'side', section, isSideWindow, { slot: 'dark' });
}

// Adds the dark pillar between the windscreen and the side windows. It follows the corners of the cabin up to the roof.
function addFrontPillar(half, cabinLines, width) {
  const isFrontWindow = ({ isCabin, slot, points }) => isCabin && slot !== 'paint' && points[0][2] > -0.3;
  for (const section of stroke(cabinLines.map(frontCornerOf), width)) repaint(half, 'side', section, isFrontWindow, { slot: 'dark', colour: white });
}

// Returns where a feature line turns from the side to the front of the car, as a point on the side view.
function frontCornerOf(line) {
  const pointAt = lineOf(line);
  const step = 0.005;
  for (let progress = 0.55; progress < 0.97; progress += step) {
    const [x, y, z] = pointAt(progress);
    const [nextX, , nextZ] = pointAt(progress + step);
    const runsMoreInwardsThanForwards = x - nextX > nextZ - z;
    if (runsMoreInwardsThanForwards) return [z, y];
  }
  const [, y, z] = pointAt(0.8);
  return [z, y];
}

// Adds the inside of roof and pillars, which can be seen through the windows.
function addCabinLining(half) {
  const outside = half.polygons.filter(({ isCabin, slot }) => isCabin && slot !== 'glass');
  const lining = outside.map(({ points, normals }) => ({
    slot: 'interior',
    colour: bluishGrey(0.5),
    points: points.map((point, i) => sub(point, scale(normals[i], 0.02))).reverse(),
    normals: normals.map((normal) => scale(normal, -1)).reverse(),
  }));
  half.polygons.push(...lining);
}
