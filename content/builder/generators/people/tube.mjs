// Limbs, hair and clothes are tubes: closed surfaces through elliptic rings, which are listed from below to above.
//   height: height of the ring above the limb's joint, in metres
//   radiusX, radiusZ: half the ring's width and half its depth, in metres
//   forward: how far its middle lies in front of the joint, in metres; 0 if missing
//   colour: of the surface between this ring and the one below; if missing, that of the whole tube
import { Mesh } from '../../lib/mesh.mjs';

export function ellipse({ height, radiusX, radiusZ, forward = 0 }, sides) {
  return Array.from({ length: sides }, (_, i) => {
    const angle = ((i + 0.5) / sides) * Math.PI * 2;
    return [Math.sin(angle) * radiusX, height, forward + Math.cos(angle) * radiusZ];
  });
}

// Returns a mesh with one tube. `hasEnds`: true if the lowest and the highest ring are closed with a flat face.
// `coversPoint`, a function of [x, y, z], is false where the tube has a hole.
export function tube(tubeColour, rings, { sides = 8, hasEnds = true, coversPoint = () => true } = {}) {
  const mesh = new Mesh();
  const points = rings.map((ring) => ellipse(ring, sides));
  for (let level = 0; level + 1 < rings.length; level += 1) {
    const colour = rings[level + 1].colour ?? tubeColour;
    for (let i = 0; i < sides; i += 1) {
      const next = (i + 1) % sides;
      const corners = [points[level][next], points[level + 1][next], points[level + 1][i], points[level][i]];
      if (coversPoint(middleOf(corners))) mesh.addFace('body', colour, ...corners);
    }
  }
  if (hasEnds) {
    mesh.addFace('body', rings.at(-1).colour ?? tubeColour, ...points.at(-1));
    mesh.addFace('body', rings[1].colour ?? tubeColour, ...[...points[0]].reverse());
  }
  return mesh;
}

function middleOf(corners) {
  const middle = [0, 0, 0];
  for (const corner of corners)
    for (let axis = 0; axis < 3; axis += 1) middle[axis] += corner[axis] / 4;
  return middle;
}
