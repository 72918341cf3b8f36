// Makes the camera drone that circles around the player's car. It is larger than real drones, so that players notice it.
//
// Coordinates are metres: x right, y up, z forward. The origin is in the middle of the body.
import { circlePoints, Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { hullMesh } from './hull.mjs';

const white = colour('#F4F1EA');
const navy = colour('#1E2547');
const orange = colour('#FF6B2C');
const glass = colour('#10141F');
const red = colour('#FF4050');
const green = colour('#2FE6A0');

// Positions of the four propellers, at the ends of the arms.
export const propellerPositions = [[-1, 1], [1, 1], [-1, -1], [1, -1]].map(([sideX, sideZ]) => [sideX * 0.62, 0.16, sideZ * 0.62]);

// Returns the drone without its propellers.
export function droneMesh() {
  const mesh = hullMesh({
    sides: 8,
    rings: [
      { z: -0.5, halfWidth: 0.12, halfHeight: 0.08 },
      { z: -0.3, halfWidth: 0.26, halfHeight: 0.14 },
      { z: 0.25, halfWidth: 0.28, halfHeight: 0.15 },
      { z: 0.5, halfWidth: 0.12, halfHeight: 0.08 },
    ],
    colourAt: (section, side) => (side > 2 && side < 6 ? navy : white), // the lower sides are dark
  });
  for (const position of propellerPositions) addArm(mesh, position);
  mesh.addBox('body', navy, [-0.1, -0.28, 0.2], [0.1, -0.1, 0.42]); // camera
  mesh.addBox('body', glass, [-0.07, -0.25, 0.42], [0.07, -0.13, 0.46]); // lens
  return mesh;
}

// Adds an arm with a motor, a light and a leg.
function addArm(mesh, [x, y, z]) {
  const arm = { from: [x * 0.3, 0.02, z * 0.3], to: [x, 0.05, z], thickness: 0.08 };
  const motor = [circlePoints(0.08, 8, 0, [x, z]), circlePoints(0.07, 8, y - 0.02, [x, z])]; // ends just below the propeller
  const leg = { from: [x * 0.45, 0, z * 0.45], to: [x * 0.6, -0.3, z * 0.6], thickness: 0.04 };
  const isFront = z > 0;
  mesh.addBeam('body', white, arm.from, arm.to, arm.thickness);
  mesh.addLoft('body', navy, motor, { bottom: true });
  mesh.addBox('light', isFront ? green : red, [x - 0.05, -0.05, z - 0.05], [x + 0.05, 0, z + 0.05]);
  mesh.addBeam('body', orange, leg.from, leg.to, leg.thickness);
}

// Returns two blades, and a transparent disc that looks like their motion blur.
export function propellerMesh() {
  const mesh = new Mesh();
  const length = 0.36; // of a blade
  for (const side of [-1, 1]) {
    const blade = [[0, 0, -0.035], [side * length, 0.02, -0.045], [side * length, 0, 0.03], [0, 0, 0.035]];
    mesh.addTwoSidedFace('body', navy, ...blade);
  }
  return mesh.addTwoSidedFace('blur', [1, 1, 1, 0.16], ...circlePoints(length + 0.01, 14, 0.01));
}
