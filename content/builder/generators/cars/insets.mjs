// Shapes that are cut into the painted metal of a car: lamps, grilles, air intakes, and the seams around doors and lids.
//
// Each entry of "cuts" in the source of a car is one shape:
//   view      "front" (the default), "side" or "top"; with `rear`, the front view shows the car from behind
//   points    outline on that view; `round` is the radius of its corners
//   inset     how deep the shape lies, in metres, or as [x, y, z]
//   slot, colour   material and colour of the bottom; a number is the brightness of a grey
//   wall      colour of the walls around the bottom
//   cover     material of a pane in front of it, such as "clear"
//   inlays    shapes on the bottom, with a `slot` and a `colour` of their own. Each is a `disc` [x, y, radius], a `line` with a
//             `width`, or an outline in `points`. Those with `far` are also shown from a distance.
//   cabin     true if the shape lies on the cabin
//   on        material that it is cut into, "paint" by default
//   least     level of detail from which the shape is shown
// Each entry of "seams" is a line in `points` with a `width`, on a `view` as above, but "side" by default.
import { Mesh } from '../../lib/mesh.mjs';
import { add } from '../../lib/vector.mjs';
import { cutOut, isFacing, repaint, rimOf } from './cutting.mjs';
import { disc, rounded, stroke } from './outlines.mjs';
import { bluishGrey, white } from './palette.mjs';
import { withFlatNormals } from './smoothing.mjs';

const toColour = (value) => (typeof value === 'number' ? bluishGrey(value) : value);

function directionOf(view, rear) {
  if (view === 'side') return 'right';
  if (view === 'top') return 'up';
  return rear ? 'rear' : 'front';
}

export function addInset(half, cut, detail) {
  const {
    view = 'front', rear = false, points, round = 0.03, inset = 0, slot = 'dark', colour = 0.5, wall = 0.45,
    cover, inlays = [], cabin = false, on = 'paint', least = 0,
  } = cut;
  if (detail < least) return;

  const direction = directionOf(view, rear);
  const outline = rounded(points, round, detail === 1 ? 4 : 1);
  const isAffected = (polygon) => polygon.slot === on && (polygon.isCabin || !cabin) && isFacing(polygon, direction);
  const removed = cutOut(half, view, outline, isAffected);

  const isFlat = !inset || detail < 0.3;
  const offset = isFlat ? [0, 0, 0] : offsetOf(inset, direction);
  if (!isFlat) addWalls(half, rimOf(removed, view, outline), offset, toColour(wall));

  const bottom = new Mesh();
  bottom.polygons = removed.map((polygon) => ({ ...polygon, slot, colour: toColour(colour), points: polygon.points.map((point) => add(point, offset)) }));
  for (const inlay of inlays) if (detail >= 0.3 || inlay.far) addInlay(bottom, view, inlay, detail);
  half.append(bottom);

  const hasCover = cover && !isFlat && detail === 1;
  if (hasCover) half.polygons.push(...removed.map((polygon) => ({ ...polygon, slot: cover, colour: white })));
}

// Returns how far the bottom of a shape is moved into the body.
function offsetOf(inset, direction) {
  if (Array.isArray(inset)) return inset;
  return { right: [-inset, 0, 0], up: [0, -inset, 0], front: [0, 0, -inset], rear: [0, 0, inset] }[direction];
}

function addWalls(half, rim, offset, colour) {
  for (const [from, to] of rim)
    half.polygons.push(withFlatNormals({ slot: 'dark', colour, points: [from, to, add(to, offset), add(from, offset)] }));
}

function addInlay(bottom, view, inlay, detail) {
  const look = { slot: inlay.slot, colour: toColour(inlay.colour ?? 1) };
  for (const outline of inlayOutlines(inlay, detail)) repaint(bottom, view, outline, () => true, look);
}

function inlayOutlines({ disc: circle, line, width = 0.012, points, round = 0.01 }, detail) {
  if (circle) return [disc(circle, circle[2], detail === 1 ? 16 : 8)];
  return line ? stroke(line, width) : [rounded(points, round, 2)];
}

export function addSeam(half, { view = 'side', rear = false, points, width = 0.012 }) {
  const direction = directionOf(view, rear);
  const isPaint = (polygon) => polygon.slot === 'paint' && isFacing(polygon, direction);
  // A darker shade of the paint. Black lines this thin would break up into dots.
  for (const section of stroke(points, width)) repaint(half, view, section, isPaint, { colour: bluishGrey(0.4) });
}
