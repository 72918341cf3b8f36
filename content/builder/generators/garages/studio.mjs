// Makes the garage "studio": a photo studio with lamps. Its floor and its back wall merge into each other. index.mjs explains
// the coordinates.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, mix, yaw } from '../../lib/vector.mjs';
import { discPoints, flatFloor, navy, orange, reflectionOf } from './shared.mjs';

export function studio() {
  const shapes = wallDecoration();
  const kit = new Mesh().append(studioLamp().placedAt([-5.9, 0, -6.4], 50), studioLamp().placedAt([5.9, 0, -6.2], -48));
  kit.addBox('building', navy, [3.6, 0, -8.8], [4.5, 0.5, -8.1]); // two cases on top of each other
  kit.addBox('building', orange, [3.7, 0.5, -8.7], [4.4, 0.9, -8.2]);
  return {
    Set: studioWall(),
    Shapes: shapes,
    Kit: kit,
    Mirror: reflectionOf(new Mesh().append(shapes, kit), 0.95),
    Floor: flatFloor('polish', [1, 0.98, 0.95], { halfWidth: 26, depth: 10 }),
  };
}

// Returns the floor and the back wall. A quarter circle joins them, so that no edge is visible.
function studioWall() {
  const bendRadius = 6;
  const bend = Array.from({ length: 9 }, (_, i) => {
    const angle = ((i + 1) / 9) * 1.5708;
    return { z: -10 - Math.sin(angle) * bendRadius, y: 6 - Math.cos(angle) * bendRadius };
  });
  const profile = [{ z: 20, y: 0 }, { z: -10, y: 0 }, ...bend, { z: -16, y: 18 }];
  const colourAt = (y) => mix(colour('#B39C98'), colour('#B86A58'), Math.min(1, y / 13));
  const wall = new Mesh();
  profile.slice(1).forEach((far, i) => {
    const near = profile[i];
    const colours = [colourAt(near.y), colourAt(near.y), colourAt(far.y), colourAt(far.y)];
    wall.addFace('light', colours, [26, near.y, near.z], [-26, near.y, near.z], [-26, far.y, far.z], [26, far.y, far.z]);
  });
  return wall;
}

// Returns the decoration in front of the wall: a large sun, dots on the left, and a row of rising bars on the right.
function wallDecoration() {
  const shapes = new Mesh();
  const addDisc = (radius, discColour, centre) => shapes.addFace('light', discColour, ...discPoints({ centre, radius, sides: 64 }));
  addDisc(5.2, colour('#E8552A'), [0, 3.9, -14.6]);
  addDisc(4.3, colour('#F0703C'), [0, 3.9, -14.5]);
  for (let i = 0; i < 9; i += 1) {
    const barColour = i % 2 ? colour('#1CC8B7') : navy;
    shapes.addBox('light', barColour, [-11.8 + i * 0.42, 0.05, -11.5 - i * 0.18], [-11.55 + i * 0.42, 2.2 + i * 0.55, -11.3 - i * 0.18]);
  }
  for (let column = 0; column < 7; column += 1)
    for (let row = 0; row < 5; row += 1) addDisc(0.16, navy, [8.6 + column * 0.6, 1.6 + row * 0.6, -13.8]);
  return shapes;
}

// Returns a large flat lamp on a stand with three legs. It shines towards +z.
function studioLamp() {
  const lamp = new Mesh();
  lamp.addBeam('building', navy, [0, 0, 0], [0, 4.4, 0], 0.06); // stand
  lamp.addBox('building', navy, [-1.15, 3.3, -0.35], [1.15, 5.3, 0]); // housing
  lamp.addBox('light', colour('#FFFDF4'), [-1.05, 3.4, 0], [1.05, 5.2, 0.05]); // glowing front
  for (const angle of [0, 120, 240]) lamp.addBeam('building', navy, [0, 0.7, 0], yaw([0.8, 0.03, 0], angle), 0.05); // legs
  return lamp;
}
