// Makes the beam of a searchlight. It starts at the origin and runs along the z axis.
import { Mesh } from '../../lib/mesh.mjs';

export function searchLightMesh() {
  const mesh = new Mesh();
  addSection(mesh, { start: 0, end: 0.35 });
  addSection(mesh, { start: 0.35, end: 1 });
  return mesh;
}

// Adds a section of the beam. `start` and `end` are fractions of its length. The light gets weaker along the beam.
function addSection(mesh, { start, end }) {
  const sides = 14;
  const beamLength = 150; // metres
  const ringAt = (share) => {
    const opacity = 0.16 * (1 - share) ** 1.3;
    return { radius: 0.9 + share * 7, z: share * beamLength, light: [0.85, 0.93, 1, opacity] };
  };
  const pointAt = (side, { radius, z }) => {
    const angle = (side / sides) * Math.PI * 2;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius, z];
  };

  const near = ringAt(start);
  const far = ringAt(end);
  for (let side = 0; side < sides; side += 1) {
    const next = side + 1;
    const corners = [pointAt(side, near), pointAt(side, far), pointAt(next, far), pointAt(next, near)];
    mesh.addFace('beam', [near.light, far.light, far.light, near.light], ...corners);
  }
}
