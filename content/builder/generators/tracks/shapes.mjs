// Small helpers for the generators that put buildings and props together from simple shapes.
//
// Coordinates are metres: x to the right, y up, z forward. Most shapes face +z. Seen from there, +x is on the left.
//
// The usual materials are:
//   'building'  painted surfaces
//   'window'    glass
//   'light'     surfaces that glow in their colour
//   'poster'    the picture with all posters, see posters.mjs
import { circlePoints } from '../../lib/mesh.mjs';

// Adds a box. `x`, `y` and `z` are its lowest and its highest position along each axis, for example { x: [-1, 1], y: [0, 2], z: [3, 4] }.
// `faces` can leave out faces that nobody sees ({ bottom: false, top: false }) and give the top its own `topColour`.
export function addBox(mesh, material, colour, { x, y, z }, faces) {
  mesh.addBox(material, colour, [x[0], y[0], z[0]], [x[1], y[1], z[1]], faces);
}

// Returns a range for `addBox`: `halfSize` metres to both sides of `middle`.
export const around = (middle, halfSize) => [middle - halfSize, middle + halfSize];

// Returns a range for `addBox`: `halfSize` metres to both sides of 0.
export const centred = (halfSize) => [-halfSize, halfSize];

// Returns the corners of an upright rectangle that faces +z. `x` and `y` are ranges, as for `addBox`.
export const uprightRectangle = ({ x: [right, left], y: [bottom, top], z }) => [[left, bottom, z], [left, top, z], [right, top, z], [right, bottom, z]];

// Returns the corners of a level rectangle around the y axis, clockwise as seen from above.
export function levelRectangle(halfWidth, halfDepth, y) {
  return [[-halfWidth, y, -halfDepth], [-halfWidth, y, halfDepth], [halfWidth, y, halfDepth], [halfWidth, y, -halfDepth]];
}

// Returns the corners of a level square around the y axis, clockwise as seen from above.
// `quarterTurns` turns it clockwise: 1 is a quarter of a full turn.
export function levelSquare(halfSize, y, quarterTurns = 0) {
  return circlePoints(halfSize * Math.SQRT2, 4, y, [0, 0], 0.5 + quarterTurns);
}
