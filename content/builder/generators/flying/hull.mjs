// The two shapes from which the aircraft are built: round bodies, and flat parts such as wings.
import { Mesh } from '../../lib/mesh.mjs';
import { add, scale } from '../../lib/vector.mjs';

// Returns a closed round body along the z axis.
//   rings     cross-sections from the rear to the front: { z, halfWidth, halfHeight, y }, where y is the height of the middle
//   sides     number of faces around the body
//   colourAt  function that returns the colour of a face. `section` counts from the rear, and `side` clockwise from the top,
//             as seen from behind.
export function hullMesh({ slot = 'body', sides, rings, colourAt }) {
  const mesh = new Mesh();
  const pointsOfRing = ({ z, halfWidth, halfHeight, y = 0 }) => Array.from({ length: sides }, (_, side) => {
    const angle = ((side - 0.5) / sides) * Math.PI * 2;
    return [Math.sin(angle) * halfWidth, y + Math.cos(angle) * halfHeight, z];
  });
  const ringPoints = rings.map(pointsOfRing);

  const sectionCount = rings.length - 1;
  for (let section = 0; section < sectionCount; section += 1) {
    const rearRing = ringPoints[section];
    const frontRing = ringPoints[section + 1];
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      mesh.addFace(slot, colourAt(section, side), rearRing[side], frontRing[side], frontRing[next], rearRing[next]);
    }
  }
  mesh.addFace(slot, colourAt(sectionCount - 1, 0), ...[...ringPoints.at(-1)].reverse()); // closes the front
  mesh.addFace(slot, colourAt(0, 0), ...ringPoints[0]); // closes the rear
  return mesh;
}

// Returns a flat part, such as a wing or a fin. `outline` lists the corners of its middle plane. `thickness` is a vector from
// one of its surfaces to the other.
export function finMesh(colour, outline, thickness = [0, 0.12, 0]) {
  const front = outline.map((point) => add(point, scale(thickness, 0.5)));
  const back = outline.map((point) => add(point, scale(thickness, -0.5)));
  const mesh = new Mesh().addTwoSidedFace('body', colour, ...front).addTwoSidedFace('body', colour, ...back);
  front.forEach((point, i) => {
    const next = (i + 1) % front.length;
    mesh.addTwoSidedFace('body', colour, point, front[next], back[next], back[i]); // edge
  });
  return mesh;
}
