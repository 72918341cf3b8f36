// Makes the display jet that flies low over the tracks. It is 18 metres long.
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

// Returns the outline of a wing or a fin. `root` is its inner edge, next to the fuselage, and `tip` is its outer edge. `front` and `rear`
// are the z of the ends of an edge.
const wingOutline = ({ root, tip }) => [
  [root.x, root.y, root.front], [tip.x, tip.y, tip.front], [tip.x, tip.y, tip.rear], [root.x, root.y, root.rear],
];

function rightSideMesh() {
  const wing = wingOutline({ root: { x: 1, y: -0.1, front: 2.6, rear: -5.4 }, tip: { x: 6.6, y: -0.05, front: -3.6, rear: -5 } });
  const wingTip = wingOutline({ root: { x: 5, y: -0.02, front: -2, rear: -5.15 }, tip: { x: 6.7, y: -0.02, front: -3.6, rear: -5.05 } });
  const smallFrontWing = wingOutline({ root: { x: 0.8, y: 0.1, front: 5, rear: 3.4 }, tip: { x: 2.7, y: 0.15, front: 3.6, rear: 2.9 } });
  const tailFin = wingOutline({ root: { x: 0.95, y: 0.5, front: -4, rear: -7.6 }, tip: { x: 1.7, y: 3.2, front: -6.9, rear: -8 } });
  const tailFinTip = wingOutline({ root: { x: 1.55, y: 2.6, front: -6.3, rear: -7.95 }, tip: { x: 1.72, y: 3.25, front: -6.95, rear: -8.05 } });
  const airIntake = new Mesh().addBox('body', navy, [0.75, -0.75, 1.2], [1.6, 0.1, 3.4]);
  return new Mesh().append(
    // Wings are thick along y, and the upright fins along x. Their orange tips are a little thicker, so that they cover the ends.
    finMesh(white, wing, [0, 0.12, 0]),
    finMesh(orange, wingTip, [0, 0.16, 0]),
    finMesh(white, smallFrontWing, [0, 0.08, 0]),
    finMesh(navy, tailFin, [0.12, 0, 0]),
    finMesh(orange, tailFinTip, [0.16, 0, 0]),
    airIntake,
    engineMesh().moved([0.58, 0, 0]));
}

// Returns the rear end of an engine, with its flame.
function engineMesh() {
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
  return nozzle.append(flame);
}
