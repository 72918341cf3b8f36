// Makes the lamp of a searchlight and its beam. The beam runs along the z axis. It starts at the origin, in the middle of the lamp.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { hullMesh } from './hull.mjs';

const navy = colour('#1E2547');
const warmWhite = colour('#FFF3D6');

// Returns a ball with a lens at its front. It lies on the ground and turns with the beam.
export function searchLampMesh() {
  const radius = 1.5; // metres
  const lensRadius = 1; // a little wider than the beam
  const ringAt = (degrees) => { // 0 is the rear end of the ball
    const angle = (degrees * Math.PI) / 180;
    const ringRadius = Math.sin(angle) * radius;
    return { z: -Math.cos(angle) * radius, halfWidth: ringRadius, halfHeight: ringRadius };
  };
  const degreesAtLens = 180 - (Math.asin(lensRadius / radius) * 180) / Math.PI;
  const rings = [15, 45, 80, 110, degreesAtLens].map(ringAt);
  const mesh = hullMesh({ sides: 12, rings, colourAt: () => navy });
  const lensZ = rings.at(-1).z + 0.03;
  const lens = circlePoints(lensRadius * 0.92, 12).map(([x, , y]) => [x, y, lensZ]);
  return mesh.addTwoSidedFace('light', warmWhite, ...lens);
}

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
