// Makes the display jet that flies low over the tracks. It is 17 metres long.
//
// Coordinates are metres: x right, y up, z forward. The origin is in the middle of the body. Wings, fins and engines are made
// for the right side, and then mirrored.
import { Mesh } from '../../lib/mesh.mjs';
import { colour } from '../../lib/vector.mjs';
import { finMesh, hullMesh } from './hull.mjs';

const white = colour('#F4F1EA');
const orange = colour('#FF6B2C');
const navy = colour('#1E2547');
const steel = colour('#6A7090');
const flameColour = colour('#FFD9A0');
const glass = colour('#22305E');

export function jetMesh() {
  const mesh = new Mesh().append(fuselageMesh(), cockpitMesh());
  mesh.append(rightSideMesh().addMirrorImage());
  mesh.addBox('light', colour('#2FE6A0'), [6.5, -0.1, -4], [6.75, 0.1, -3.6]); // green light on the right wing tip
  mesh.addBox('light', colour('#FF4050'), [-6.75, -0.1, -4], [-6.5, 0.1, -3.6]); // red light on the left wing tip
  return mesh;
}

const fuselageMesh = () => hullMesh({
  sides: 12,
  rings: [
    { z: -7.6, halfWidth: 1.15, halfHeight: 0.62 },
    { z: -4, halfWidth: 1.35, halfHeight: 0.8 },
    { z: 0, halfWidth: 1.25, halfHeight: 0.85 },
    { z: 3, halfWidth: 0.95, halfHeight: 0.85 },
    { z: 6, halfWidth: 0.62, halfHeight: 0.62, y: -0.1 },
    { z: 8, halfWidth: 0.3, halfHeight: 0.3, y: -0.22 },
    { z: 9.4, halfWidth: 0.04, halfHeight: 0.04, y: -0.3 }, // tip of the nose
  ],
  colourAt(section, side) {
    const isNose = section > 4;
    const isBelly = side > 4 && side < 9;
    if (isNose) return orange;
    return isBelly ? steel : white;
  },
});

const cockpitMesh = () => hullMesh({
  sides: 10,
  rings: [
    { z: 0.6, halfWidth: 0.1, halfHeight: 0.1, y: 0.85 },
    { z: 1.8, halfWidth: 0.5, halfHeight: 0.5, y: 0.95 },
    { z: 3.4, halfWidth: 0.52, halfHeight: 0.5, y: 0.85 },
    { z: 5.4, halfWidth: 0.1, halfHeight: 0.1, y: 0.5 },
  ],
  colourAt: () => glass,
});

function rightSideMesh() {
  // The outlines start at the fuselage, at the front of each part, and run outwards.
  const wing = finMesh(white, [[1, -0.1, 2.6], [6.6, -0.05, -3.6], [6.6, -0.05, -5], [1, -0.1, -5.4]]);
  const wingTip = finMesh(orange, [[5, -0.02, -2], [6.7, -0.02, -3.6], [6.7, -0.02, -5.05], [5, -0.02, -5.15]], [0, 0.16, 0]);
  const smallFrontWing = finMesh(white, [[0.8, 0.1, 5], [2.7, 0.15, 3.6], [2.7, 0.15, 2.9], [0.8, 0.1, 3.4]], [0, 0.08, 0]);
  const tailFin = finMesh(navy, [[0.95, 0.5, -4], [1.7, 3.2, -6.9], [1.7, 3.2, -8], [0.95, 0.5, -7.6]], [0.12, 0, 0]);
  const tailFinTip = finMesh(orange, [[1.55, 2.6, -6.3], [1.72, 3.25, -6.95], [1.72, 3.25, -8.05], [1.55, 2.6, -7.95]], [0.16, 0, 0]);
  const airIntake = new Mesh().addBox('body', navy, [0.75, -0.75, 1.2], [1.6, 0.1, 3.4]);

  const engineX = 0.58;
  const nozzle = hullMesh({
    sides: 10,
    rings: [{ z: -8.5, halfWidth: 0.42, halfHeight: 0.42 }, { z: -7.4, halfWidth: 0.56, halfHeight: 0.56 }],
    colourAt: () => steel,
  });
  const flame = hullMesh({
    slot: 'light', sides: 10,
    rings: [{ z: -8.56, halfWidth: 0.34, halfHeight: 0.34 }, { z: -8.5, halfWidth: 0.36, halfHeight: 0.36 }],
    colourAt: () => flameColour,
  });
  return new Mesh().append(
    wing, wingTip, smallFrontWing, tailFin, tailFinTip, airIntake,
    nozzle.moved([engineX, 0, 0]), flame.moved([engineX, 0, 0]));
}
