// Adds lamps, grilles and air intakes to the body of a car, and the gaps around its doors and lids.
//
// Lamps, grilles and air intakes are recesses in the painted metal. Each entry of "cuts" in the car's JSON file is one recess:
//   view      the view on which it is drawn: "front" (the default), "side" or "top"
//   rear      true if it is at the rear of the car
//   points    its outline on the view
//   round     radius of its corners
//   inset     its depth in metres, or [x, y, z] of its bottom compared with the surface
//   slot      material of its bottom, "dark" by default
//   colour    colour of its bottom
//   wall      colour of the walls around the bottom
//   cover     material of a pane in front of it, such as "clear"; without it, there is no pane
//   inlays    shapes on its bottom, such as bulbs and bars; each has a `slot` and a `colour`, and is one of these:
//               disc: [x, y, radius]
//               line: points, with a `width`
//               points: an outline, with `round`
//             Inlays with `far` are also shown on distant cars.
//   cabin     true if it is only cut into the cabin
//   on        material that it is cut into, "paint" by default
//   least     lowest `detail` at which it is shown, see rightBodyHalf()
//
// Each entry of "seams" is a thin gap: a line in `points`, its `width`, and a `view` and `rear` as above. The default view is "side".
import { Mesh } from '../../../lib/mesh.mjs';
import { add, scale, sub } from '../../../lib/vector.mjs';
import { bluishGrey, white } from '../palette.mjs';
import { withFlatNormals } from '../smoothing.mjs';
import { cutOut, edgesOfOpening, isFacing, repaint } from './cutting.mjs';
import { discOutline, rectanglesAlong, withRoundedCorners } from './outlines.mjs';

// Colours in the JSON file can be [red, green, blue], or the brightness of a grey.
const toColour = (value) => (typeof value === 'number' ? bluishGrey(value) : value);

// Returns the direction that surfaces face if they can be seen in a view.
function directionOf(view, rear) {
  if (view === 'side') return 'right';
  if (view === 'top') return 'up';
  return rear ? 'rear' : 'front';
}

// Adds a recess. `bodyHalf` is the right half of the body, and `cut` is an entry of "cuts".
export function addRecess(bodyHalf, cut, detail) {
  const { view = 'front', rear = false, points, round = 0.03, inset = 0, wall = 0.45, cover, least: minDetail = 0 } = cut;
  if (detail < minDetail) return;

  const isNear = detail === 1;
  const isFarAway = detail < 0.3;
  const direction = directionOf(view, rear);
  // On distant cars, the opening and the surface in it are simplified separately. Each would lose other points of a rounded corner, and the
  // sun would shine through the gap between them, and make bright spots in the car's shadow.
  const outline = isFarAway ? points.map(([x, y]) => [x, y]) : withRoundedCorners(points, round, isNear ? 4 : 1);
  const removed = cutOut(bodyHalf, view, outline, (polygon) => isCutInto(polygon, cut, direction));

  const isFlat = !inset || isFarAway;
  const offset = isFlat ? [0, 0, 0] : offsetOf(inset, direction);
  if (!isFlat) addWalls(bodyHalf, edgesOfOpening(removed, view, outline), offset, toColour(wall));
  const bottom = bottomMesh(removed, offset, cut, { isNear, isFarAway });
  const hasInlays = Boolean(cut.inlays);
  if (hasInlays) bodyHalf.append(backingOf(bottom, cut));
  bodyHalf.append(bottom);

  const hasCover = cover && !isFlat && isNear;
  if (!hasCover) return;
  const pane = removed.map((polygon) => ({ ...polygon, slot: cover, colour: white })); // where the painted metal was
  bodyHalf.polygons.push(...pane);
}

// Returns true if a recess may be cut into this polygon.
function isCutInto(polygon, { cabin: isOnlyOnCabin = false, on: targetSlot = 'paint' }, direction) {
  if (isOnlyOnCabin && !polygon.isCabin) return false;
  return polygon.slot === targetSlot && isFacing(polygon, direction);
}

// Returns the bottom of a recess with its inlays. `removed` are the polygons that were cut out of the body.
function bottomMesh(removed, offset, { view = 'front', slot = 'dark', colour = 0.5, cover, inlays = [] }, { isNear, isFarAway }) {
  // Nearby, reflections on the pane of a lamp make its bottom look brighter. Distant lamps have no pane, so their bottom itself is brighter.
  const lacksPane = cover && !isNear;
  const bottomColour = scale(toColour(colour), lacksPane ? 3 : 1);
  const bottom = new Mesh();
  bottom.polygons = removed.map((polygon) => ({
    ...polygon, slot, colour: bottomColour,
    points: polygon.points.map((point) => add(point, offset)),
  }));
  const visibleInlays = inlays.filter((inlay) => !isFarAway || inlay.far);
  for (const inlay of visibleInlays) addInlay(bottom, view, inlay, { isNear, isFarAway });
  return bottom;
}

// Returns another surface a little behind the bottom of a recess. Each material has its own mesh, and these meshes are simplified
// separately. That leaves narrow gaps around the inlays, and without this surface the sky would shine through them.
function backingOf(bottom, { slot = 'dark', colour = 0.5 }) {
  const distance = 0.015;
  const backing = new Mesh();
  backing.polygons = bottom.polygons.map((polygon) => ({
    ...polygon, slot, colour: toColour(colour),
    points: polygon.points.map((point, i) => sub(point, scale(polygon.normals[i], distance))),
  }));
  return backing;
}

// Returns [x, y, z] of a recess's bottom compared with the surface of the body.
function offsetOf(inset, direction) {
  if (Array.isArray(inset)) return inset;
  return { right: [-inset, 0, 0], up: [0, -inset, 0], front: [0, 0, -inset], rear: [0, 0, inset] }[direction];
}

function addWalls(bodyHalf, rim, offset, colour) {
  for (const [from, to] of rim)
    bodyHalf.polygons.push(withFlatNormals({ slot: 'dark', colour, points: [from, to, add(to, offset), add(from, offset)] }));
}

function addInlay(bottom, view, inlay, levelOfDetail) {
  const appearance = { slot: inlay.slot, colour: toColour(inlay.colour ?? 1) };
  for (const outline of inlayOutlines(inlay, levelOfDetail)) repaint(bottom, view, outline, () => true, appearance);
}

function inlayOutlines({ disc: discShape, line, width = 0.012, points, round = 0.01 }, { isNear, isFarAway }) {
  if (discShape) {
    const [x, y, radius] = discShape;
    return [discOutline([x, y], radius, isNear ? 16 : 8)];
  }
  if (!line) return [withRoundedCorners(points, round, 2)];

  const minWidth = isFarAway ? 0.05 : 0; // thinner strips can't be seen from far away
  return rectanglesAlong(line, Math.max(width, minWidth));
}

// Adds an entry of "seams".
export function addSeam(bodyHalf, { view = 'side', rear = false, points, width = 0.012 }) {
  const direction = directionOf(view, rear);
  const isPaint = (polygon) => polygon.slot === 'paint' && isFacing(polygon, direction);
  const darkerPaint = { colour: bluishGrey(0.4) }; // black lines this thin would break up into dots
  for (const section of rectanglesAlong(points, width)) repaint(bodyHalf, view, section, isPaint, darkerPaint);
}
