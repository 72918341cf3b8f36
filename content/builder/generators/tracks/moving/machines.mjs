// The parts of moving objects that move. bases.mjs makes the parts that stand still.
// Coordinates are metres: x to the right, y up, z forward. The origin of each mesh is the point that the mesh turns around.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { shade, yaw } from '../../../lib/vector.mjs';
import { orange, red, steel, teal, white, yellow } from '../palette.mjs';
import { poster } from '../posters.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// ---- Rotors ----

// Makes the rotor of a wind turbine: a hub and three blades with red tips. It turns around the z axis.
export function turbineRotor() {
  const mesh = new Mesh();
  const hub = [circlePoints(0.9, 8), circlePoints(0.3, 8, 1.1)];
  mesh.addLoft('building', white, hub.map((outline) => outline.map(([x, y, z]) => [x, z, y]).reverse())); // turned towards +z
  for (let blade = 0; blade < 3; blade += 1) {
    const angle = (blade * 120 * Math.PI) / 180;
    // Returns a point of the blade. `out` is the distance from the hub, and `sideways` the distance from the middle of the blade.
    const pointAt = (out, sideways, z = 0.5) => [Math.sin(angle) * out + Math.cos(angle) * sideways, Math.cos(angle) * out - Math.sin(angle) * sideways, z];
    const tipZ = 0.53; // a little in front of the blade
    mesh.addTwoSidedFace('building', white, pointAt(0, -0.6), pointAt(7, -1.7), pointAt(27, 0), pointAt(0, 0.8));
    mesh.addTwoSidedFace('building', red, pointAt(22, -0.5, tipZ), pointAt(27, 0, tipZ), pointAt(22, 0.3, tipZ));
  }
  return mesh;
}

// Makes the wheel of a wind pump with twelve blades. It turns around the x axis.
export function pumpRotor() {
  const mesh = new Mesh();
  const bladeCount = 12;
  const ringRadius = 1.9;
  addBox(mesh, 'building', steel, { x: [-0.1, 0.25], y: centred(0.2), z: centred(0.2) });
  for (let blade = 0; blade < bladeCount; blade += 1) {
    // Returns a point of the wheel. `bladesAhead` is 0 in the middle of this blade, and 1 in the middle of the next one.
    const pointAt = (bladesAhead, radius, x) => {
      const angle = ((blade + bladesAhead) / bladeCount) * Math.PI * 2;
      return [x, Math.cos(angle) * radius, Math.sin(angle) * radius];
    };
    mesh.addTwoSidedFace('building', blade % 3 ? white : red, pointAt(-0.2, 0.9, 0), pointAt(-0.34, 2.7, 0), pointAt(0.3, 2.7, 0.3), pointAt(0.16, 0.9, 0.16));
    mesh.addBeam('building', steel, pointAt(0, ringRadius, 0.1), pointAt(1, ringRadius, 0.1), 0.06); // piece of the ring
    mesh.addBeam('building', steel, [0.1, 0, 0], pointAt(0, 2.5, 0.1), 0.05);                        // spoke
  }
  return mesh;
}

// ---- Sign that turns ----

// Makes three posters around a mast, with rows of lights and a star on top. It turns around the y axis.
export function arcadeBanner(random) {
  const mesh = new Mesh();
  for (let side = 0; side < 3; side += 1) {
    const posterIndex = random.integer(0, 1) + side * 2;
    mesh.append(arcadeBoard(posterIndex).placedAt([0, 0, 0], side * 120));
  }
  for (const z of [0.22, -0.22]) addStar(mesh, z);
  return mesh;
}

// Makes the board that faces +z.
function arcadeBoard(posterIndex) {
  const mesh = new Mesh();
  const halfWidth = 3.3;
  const front = 1.95;
  const lightCount = 9; // in each row
  addBox(mesh, 'building', steel, { x: centred(halfWidth + 0.1), y: [0, 3.4], z: [front - 0.25, front] });

  const [bottom, top, posterZ] = [0.15, 3.25, front + 0.03];
  mesh.addTexturedFace('poster', poster(posterIndex), [halfWidth, bottom, posterZ], [halfWidth, top, posterZ], [-halfWidth, top, posterZ], [-halfWidth, bottom, posterZ]);

  for (let i = 0; i < lightCount; i += 1)
    for (const y of [-0.12, 3.52]) { // below and above the poster
      const x = -halfWidth + i * 0.8;
      addBox(mesh, 'light', [orange, yellow, teal][i % 3], { x: [x, x + 0.25], y: around(y, 0.1), z: [front - 0.1, front + 0.12] });
    }
  return mesh;
}

// Adds the front or the back of a star with five points. `z` is the position of its edge. Its middle stands out further.
function addStar(mesh, z) {
  const middleHeight = 5.4;
  const outline = Array.from({ length: 10 }, (_, i) => {
    const angle = (i / 5) * Math.PI;
    const radius = i % 2 ? 0.7 : 1.7;
    return [Math.sin(angle) * radius, middleHeight + Math.cos(angle) * radius, z];
  });
  outline.forEach((point, i) => mesh.addTwoSidedFace('light', i % 2 ? yellow : orange, [0, middleHeight, z * 2], point, outline[(i + 1) % 10]));
}

// ---- Robot arm ----

// The joints of the robot arm, from its foot to its hook. `position` is in coordinates of the joint before, or of the base.
export const armJoints = [
  { name: 'Base', position: [0, 1.6, 0], makeMesh: armBase },
  { name: 'Hand', position: [0, 2.4, 0], makeMesh: armBeams },
  { name: 'Hook', position: [0, 5.3, 4.2], makeMesh: armHook },
];

// Makes the part that turns on the foot, with a fork that holds the next joint.
function armBase() {
  const mesh = new Mesh();
  mesh.addLoft('building', orange, [circlePoints(1.5, 10), circlePoints(1.2, 10, 1.4)]);
  addBox(mesh, 'building', orange, { x: [-0.9, -0.45], y: [1, 3], z: centred(0.7) });
  addBox(mesh, 'building', orange, { x: [0.45, 0.9], y: [1, 3], z: centred(0.7) });
  mesh.addBeam('building', steel, [-1.05, 2.4, 0], [1.05, 2.4, 0], 0.6); // axle
  return mesh;
}

// Makes the upright beam of the arm, and the beam that reaches forwards from its top.
function armBeams() {
  const mesh = new Mesh();
  mesh.addBeam('building', orange, [0, -0.4, 0], [0, 5, 0], 0.85);
  mesh.addBeam('building', steel, [-0.7, 5, 0], [0.7, 5, 0], 0.8); // axle
  mesh.addBeam('building', orange, [0, 5, -0.8], [0, 5.4, 4.2], 0.62);
  addBox(mesh, 'building', steel, { x: centred(0.42), y: [4.5, 5.4], z: [-1.7, -0.7] }); // counterweight
  addBox(mesh, 'light', yellow, { x: centred(0.44), y: [2.2, 2.5], z: centred(0.44) });
  return mesh;
}

// Makes a gripper that holds a box.
function armHook() {
  const mesh = new Mesh();
  mesh.addBeam('building', steel, [0, 0.2, 0], [0, -1.3, 0], 0.3);
  addBox(mesh, 'building', steel, { x: centred(0.9), y: [-1.6, -1.3], z: centred(0.25) });
  addBox(mesh, 'building', red, { x: [-0.9, -0.7], y: [-2.4, -1.6], z: centred(0.2) }); // the two fingers
  addBox(mesh, 'building', red, { x: [0.7, 0.9], y: [-2.4, -1.6], z: centred(0.2) });
  addBox(mesh, 'building', teal, { x: centred(0.68), y: [-2.9, -1.8], z: centred(0.6) }); // the box
  return mesh;
}

// ---- Drones ----

// Makes a ring of drones. The whole ring is one mesh, which turns around the y axis.
// `radius` is the radius of the ring. `up` is its height above the ground.
export function swarm(random, { count = 12, radius = 17, up = 24 } = {}) {
  const mesh = new Mesh();
  for (let i = 0; i < count; i += 1) {
    const degrees = (i / count) * 360;
    const height = up + Math.sin(i * 2.1) * 4.5;
    const distance = radius * random.between(0.85, 1.15);
    const lightColour = [teal, orange, yellow][i % 3];
    mesh.append(drone(lightColour).placedAt(yaw([0, height, distance], degrees), degrees + 90));
  }
  return mesh;
}

function drone(lightColour) {
  const mesh = new Mesh();
  addBox(mesh, 'building', steel, { x: centred(0.45), y: [-0.14, 0.16], z: centred(0.6) });
  addBox(mesh, 'light', lightColour, { x: centred(0.3), y: [-0.24, -0.14], z: centred(0.45) });
  for (const [sideX, sideZ] of [[1, 1], [1, -1], [-1, 1], [-1, -1]]) {
    const x = sideX * 0.95;
    const z = sideZ * 0.95;
    mesh.addBeam('building', white, [0, 0.05, 0], [x, 0.12, z], 0.1);
    mesh.addLoft('building', shade(steel, 1.6), [circlePoints(0.6, 8, 0.2, [x, z]), circlePoints(0.6, 8, 0.23, [x, z])], { bottom: true }); // rotor
  }
  return mesh;
}
