// Basic shapes for the small parts of cars: cushions, bars and balls. Lengths are in metres.
//
// `slot` names the material of a shape. Materials are in content/cars/materials/.
import { Mesh } from '../../lib/mesh.mjs';
import { add, cross, dot, normalize, scale, sub } from '../../lib/vector.mjs';
import { smooth } from './smoothing.mjs';

// Returns a box with soft edges. `round` is the radius of the edges, and `taper` the width of the top compared with the bottom.
// `pitch` turns the box about the x axis, in degrees; if it is positive, the top leans forward.
export function cushion(slot, colour, [x, y, z], [width, height, depth], { round = 0.03, pitch = 0, taper = 1 } = {}) {
  const angle = (pitch * Math.PI) / 180;
  const tilted = ([dx, dy, dz]) => [x + dx, y + dy * Math.cos(angle) - dz * Math.sin(angle), z + dy * Math.sin(angle) + dz * Math.cos(angle)];
  const crossSection = (dy, widthFactor, inset) =>
    octagon((width / 2) * widthFactor - inset, depth / 2 - inset, round).map(([dx, dz]) => tilted([dx, dy, dz]));

  const top = height / 2;
  const inset = round * 0.7; // the lower and the upper side are smaller by this on each edge
  const sections = [
    crossSection(-top, 1, inset),
    crossSection(-top + round, 1, 0),
    crossSection(top - round, taper, 0),
    crossSection(top, taper, inset),
  ];
  return smooth(new Mesh().addLoft(slot, colour, sections, { bottom: true }), 75);
}

// Returns a rectangle from [-x, -z] to [x, z] with its corners cut off.
function octagon(x, z, cornerSize) {
  const cut = Math.min(cornerSize, x * 0.6, z * 0.6);
  return [[-x, -z + cut], [-x, z - cut], [-x + cut, z], [x - cut, z], [x, z - cut], [x, -z + cut], [x - cut, -z], [-x + cut, -z]];
}

// Returns a round bar through several points. `radii` is one radius, or a list with a radius for each point.
export function tube(slot, colour, points, radii, sides = 6) {
  const rings = points.map((point, i) => {
    const previous = points[Math.max(i - 1, 0)];
    const next = points[Math.min(i + 1, points.length - 1)];
    const direction = normalize(sub(next, previous));
    const isUpright = Math.abs(direction[1]) > 0.95;
    const right = normalize(cross(isUpright ? [0, 0, 1] : [0, 1, 0], direction));
    const up = cross(direction, right);
    const radius = Array.isArray(radii) ? radii[i] : radii;
    return Array.from({ length: sides }, (_, side) => {
      const angle = (-side / sides) * Math.PI * 2;
      return add(point, add(scale(right, Math.cos(angle) * radius), scale(up, Math.sin(angle) * radius)));
    });
  });
  return smooth(new Mesh().addLoft(slot, colour, rings, { bottom: true }), 75);
}

export function ball(slot, colour, centre, radius, sides = 10) {
  const profile = Array.from({ length: 7 }, (_, i) => [Math.cos((i / 6) * Math.PI) * radius, Math.sin((i / 6) * Math.PI) * radius]);
  return smooth(turnOutwards(new Mesh().addLatheShape(slot, colour, profile, sides)).moved(centre), 80);
}

// Turns the faces of a closed mesh round if they look inwards. Then it doesn't matter in which direction the points of its
// rings run.
export function turnOutwards(mesh) {
  // Faces that look outwards add up to a positive volume.
  let volume = 0;
  for (const { points } of mesh.polygons)
    for (let i = 2; i < points.length; i += 1) volume += dot(points[0], cross(points[i - 1], points[i]));
  if (volume < 0) mesh.polygons.forEach(({ points }) => points.reverse());
  return mesh;
}
