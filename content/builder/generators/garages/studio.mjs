// Makes the garage "studio": a photo studio with lamps. The bright sky of its scene looks like the back wall. index.mjs
// explains the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, yaw } from '../../lib/vector.mjs';
import { addBox, centred } from '../tracks/shapes.mjs';
import { discPoints, makeFlatFloorMesh, makeReflectionMesh, navy, orange } from './shared.mjs';

export function makeStudioMeshes() {
  const shapes = makeWallDecorationMesh();
  const kit = new Mesh();
  kit.append(makeStudioLampMesh().placedAt([-5.9, 0, -6.4], 50));
  kit.append(makeStudioLampMesh().placedAt([5.9, 0, -6.2], -48));

  // Two cases on top of each other
  const lowerCaseTop = 0.5;
  addBox(kit, 'building', navy, { x: [3.6, 4.5], y: [0, lowerCaseTop], z: [-8.8, -8.1] });
  addBox(kit, 'building', orange, { x: [3.7, 4.4], y: [lowerCaseTop, 0.9], z: [-8.7, -8.2] });
  return {
    Shapes: shapes,
    Kit: kit,
    Mirror: makeReflectionMesh(new Mesh().append(shapes, kit), 0.95),
    Floor: makeFlatFloorMesh('polish', [1, 0.98, 0.95], { halfWidth: 26, depth: 16 }),
  };
}

// Returns the decoration in front of the wall: a large sun, dots on the left, and a row of rising bars on the right.
function makeWallDecorationMesh() {
  const shapes = new Mesh();
  const addDisc = (radius, discColour, centre) => shapes.addFace('light', discColour, ...discPoints({ centre, radius, sides: 64 }));
  addDisc(5.2, colour('#E8552A'), [0, 3.9, -14.6]);
  addDisc(4.3, colour('#F0703C'), [0, 3.9, -14.5]); // brighter middle of the sun

  const barCount = 9;
  for (let i = 0; i < barCount; i += 1) { // further left, bars are higher and further away
    const barColour = i % 2 ? colour('#1CC8B7') : navy;
    const x = [-11.8 + i * 0.42, -11.55 + i * 0.42];
    const z = [-11.5 - i * 0.18, -11.3 - i * 0.18];
    addBox(shapes, 'light', barColour, { x, y: [0.05, 2.2 + i * 0.55], z });
  }

  const dotDistance = 0.6;
  for (let column = 0; column < 7; column += 1)
    for (let row = 0; row < 5; row += 1) addDisc(0.16, navy, [8.6 + column * dotDistance, 1.6 + row * dotDistance, -13.8]);
  return shapes;
}

// Returns a large flat lamp on a stand with three legs. It shines towards +z.
function makeStudioLampMesh() {
  const lamp = new Mesh();
  lamp.addBeam('building', navy, [0, 0, 0], [0, 4.4, 0], 0.06); // stand
  addBox(lamp, 'building', navy, { x: centred(1.15), y: [3.3, 5.3], z: [-0.35, 0] }); // housing
  addBox(lamp, 'light', colour('#FFFDF4'), { x: centred(1.05), y: [3.4, 5.2], z: [0, 0.05] }); // glowing front

  const legTop = [0, 0.7, 0];
  for (const angle of [0, 120, 240]) {
    const foot = yaw([0.8, 0.03, 0], angle);
    lamp.addBeam('building', navy, legTop, foot, 0.05);
  }
  return lamp;
}
