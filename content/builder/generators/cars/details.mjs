// Basic shapes for the small parts of cars: rounded boxes, bars and balls. Lengths are in metres.
//
// `slot` names the material of a shape, see materialOf() in templates/modelBuilder.mjs.
import { Mesh } from '../../lib/mesh.mjs';
import { add, cross, normalize, scale, sub } from '../../lib/vector.mjs';
import { smooth } from './smoothing.mjs';

// Returns a box with soft edges. `size` is [width, height, depth].
//   round  radius of the edges
//   taper  width of the top compared with the bottom
//   pitch  degrees by which the box is turned about the x axis; if it is positive, the top leans forward
export function roundedBox(slot, colour, { centre: [x, y, z], size: [width, height, depth], round = 0.03, pitch = 0, taper = 1 }) {
  const halfHeight = height / 2;
  const insetAtEnds = round * 0.7; // the bottom and the top are smaller by this on each side
  const crossSections = [
    { up: -halfHeight, widthFactor: 1, inset: insetAtEnds },
    { up: -halfHeight + round, widthFactor: 1, inset: 0 },
    { up: halfHeight - round, widthFactor: taper, inset: 0 },
    { up: halfHeight, widthFactor: taper, inset: insetAtEnds },
  ];

  const sin = Math.sin((pitch * Math.PI) / 180);
  const cos = Math.cos((pitch * Math.PI) / 180);
  const rings = crossSections.map(({ up, widthFactor, inset }) => {
    const halfWidth = (width / 2) * widthFactor - inset;
    const halfDepth = depth / 2 - inset;
    const outline = octagonOutline({ halfWidth, halfDepth, cornerSize: round });
    return outline.map(([right, forward]) => [x + right, y + up * cos - forward * sin, z + up * sin + forward * cos]);
  });
  return smooth(new Mesh().addLoft(slot, colour, rings, { bottom: true }), 75);
}

// Returns a rectangle around the origin with its corners cut off, as [right, forward] points.
function octagonOutline({ halfWidth, halfDepth, cornerSize }) {
  const cut = Math.min(cornerSize, halfWidth * 0.6, halfDepth * 0.6);
  const sideEnd = halfDepth - cut;
  const frontEnd = halfWidth - cut;
  return [
    [-halfWidth, -sideEnd], [-halfWidth, sideEnd], // left side
    [-frontEnd, halfDepth], [frontEnd, halfDepth], // front
    [halfWidth, sideEnd], [halfWidth, -sideEnd], // right side
    [frontEnd, -halfDepth], [-frontEnd, -halfDepth], // back
  ];
}

// Returns a round bar through several points. If its thickness changes, `radii` has a radius for each point instead of `radius`.
export function tube(slot, colour, { points, radius, radii = points.map(() => radius), sides = 6 }) {
  const rings = points.map((point, i) => {
    const previous = points[Math.max(i - 1, 0)];
    const next = points[Math.min(i + 1, points.length - 1)];
    return ringAround(point, normalize(sub(next, previous)), radii[i], sides);
  });
  return smooth(new Mesh().addLoft(slot, colour, rings, { bottom: true }), 75);
}

// Returns the corners of a polygon around a point. The polygon faces `direction`.
function ringAround(centre, direction, radius, sides) {
  const isUpright = Math.abs(direction[1]) > 0.95;
  const right = normalize(cross(isUpright ? [0, 0, 1] : [0, 1, 0], direction));
  const up = cross(direction, right);
  return Array.from({ length: sides }, (_, side) => {
    const angle = (side / sides) * Math.PI * 2;
    return add(centre, add(scale(right, Math.cos(angle) * radius), scale(up, Math.sin(angle) * radius)));
  });
}

// Returns a ball. `sides` is the number of corners around it, `steps` the number of sections from pole to pole.
export function ball(slot, colour, { centre, radius, sides = 10, steps = 6 }) {
  const halfCircle = Array.from({ length: steps + 1 }, (_, i) => {
    const angle = (i / steps) * Math.PI;
    return [-Math.cos(angle) * radius, Math.sin(angle) * radius];
  });
  const mesh = new Mesh().addLatheShape(slot, colour, halfCircle, sides);
  return smooth(mesh.moved(centre), 80);
}
