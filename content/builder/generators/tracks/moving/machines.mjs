// The parts of moving objects that move. bases.mjs makes the parts that stand still.
// Coordinates are metres: x to the right, y up, z forward. The origin of each mesh is the point that the mesh turns around.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { shade, yaw } from '../../../lib/vector.mjs';
import { orange, red, steel, teal, white, yellow } from '../palette.mjs';
import { poster } from '../posters.mjs';
import { addBox, around, centred, uprightRectangle } from '../shapes.mjs';

// ---- Rotors ----

// Makes the rotor of a wind turbine: a hub and three blades with red tips. It turns around the z axis.
export function makeTurbineRotorMesh() {
  const mesh = new Mesh();
  const hub = [circlePoints(0.9, 8), circlePoints(0.3, 8, 1.1)];
  mesh.addLoft('building', white, hub.map((outline) => outline.map(([x, y, z]) => [x, z, y]).reverse())); // turned towards +z
  for (let blade = 0; blade < 3; blade += 1) addTurbineBlade(mesh, blade * 120);
  return mesh;
}

// Adds a blade with a red tip. If `degrees` is 0, the blade points upwards.
function addTurbineBlade(mesh, degrees) {
  const angle = (degrees * Math.PI) / 180;
  const cosine = Math.cos(angle);
  const sine = Math.sin(angle);
  // Returns a point of the blade. `out` is the distance from the hub, and `sideways` the distance from the middle of the blade.
  const pointAt = (out, sideways, z) => [sine * out + cosine * sideways, cosine * out - sine * sideways, z];

  const bladeLength = 27;
  const bladeZ = 0.5;
  const blade = [
    pointAt(0, -0.6, bladeZ),
    pointAt(7, -1.7, bladeZ), // the widest part
    pointAt(bladeLength, 0, bladeZ),
    pointAt(0, 0.8, bladeZ),
  ];
  mesh.addTwoSidedFace('building', white, ...blade);

  const redStart = 22; // distance from the hub
  const redZ = 0.53; // a little in front of the blade
  mesh.addTwoSidedFace('building', red, pointAt(redStart, -0.5, redZ), pointAt(bladeLength, 0, redZ), pointAt(redStart, 0.3, redZ));
}

// Makes the wheel of a wind pump with twelve blades. It turns around the x axis, and its front faces +x.
export function makePumpRotorMesh() {
  const mesh = new Mesh();
  const bladeCount = 12;
  const bladeStart = 0.9; // distance from the axle
  const bladeEnd = 2.7;
  const ringRadius = 1.9;
  const ringX = 0.1;
  addBox(mesh, 'building', steel, { x: [-0.1, 0.25], y: centred(0.2), z: centred(0.2) }); // hub
  for (let blade = 0; blade < bladeCount; blade += 1) {
    // Returns a point of the wheel. `bladesAhead` is 0 in the middle of this blade, and 1 in the middle of the next one.
    const pointAt = (bladesAhead, radius, x) => {
      const angle = ((blade + bladesAhead) / bladeCount) * Math.PI * 2;
      return [x, Math.cos(angle) * radius, Math.sin(angle) * radius];
    };

    // The blade is slanted: one of its long edges is further forward than the other.
    const rearEdge = { inner: pointAt(-0.2, bladeStart, 0), outer: pointAt(-0.34, bladeEnd, 0) };
    const frontEdge = { inner: pointAt(0.16, bladeStart, 0.16), outer: pointAt(0.3, bladeEnd, 0.3) };
    mesh.addTwoSidedFace('building', blade % 3 ? white : red, rearEdge.inner, rearEdge.outer, frontEdge.outer, frontEdge.inner);

    mesh.addBeam('building', steel, pointAt(0, ringRadius, ringX), pointAt(1, ringRadius, ringX), 0.06); // piece of the ring
    mesh.addBeam('building', steel, [ringX, 0, 0], pointAt(0, 2.5, ringX), 0.05);                        // spoke
  }
  return mesh;
}

// ---- Sign that turns ----

// Makes three posters around a mast, with rows of lights and a star on top. It turns around the y axis.
export function makeArcadeBannerMesh(random) {
  const mesh = new Mesh();
  for (let side = 0; side < 3; side += 1) {
    const posterIndex = random.integer(0, 1) + side * 2;
    mesh.append(makeArcadeBoardMesh(posterIndex).placedAt([0, 0, 0], side * 120));
  }
  for (const z of [0.22, -0.22]) addStar(mesh, z);
  return mesh;
}

// Makes the board that faces +z.
function makeArcadeBoardMesh(posterIndex) {
  const mesh = new Mesh();
  const front = 1.95;
  addBox(mesh, 'building', steel, { x: centred(3.4), y: [0, 3.4], z: [front - 0.25, front] });

  const posterHalfWidth = 3.3;
  const posterCorners = uprightRectangle({ x: centred(posterHalfWidth), y: [0.15, 3.25], z: front + 0.03 });
  mesh.addTexturedFace('poster', poster(posterIndex), ...posterCorners);

  const lightsPerRow = 9;
  const lightColours = [orange, yellow, teal];
  for (let i = 0; i < lightsPerRow; i += 1) {
    const x = -posterHalfWidth + i * 0.8;
    for (const rowHeight of [-0.12, 3.52]) // below and above the board
      addBox(mesh, 'light', lightColours[i % 3], { x: [x, x + 0.25], y: around(rowHeight, 0.1), z: [front - 0.1, front + 0.12] });
  }
  return mesh;
}

// Adds the front or the back of a star with five points. `z` is the position of its edge. Its middle stands out further.
function addStar(mesh, z) {
  const middleHeight = 5.4;
  const middle = [0, middleHeight, z * 2];
  const cornerCount = 10; // five points, and the five corners between them
  const outline = Array.from({ length: cornerCount }, (_, i) => {
    const angle = (i / 5) * Math.PI;
    const radius = i % 2 ? 0.7 : 1.7;
    return [Math.sin(angle) * radius, middleHeight + Math.cos(angle) * radius, z];
  });
  outline.forEach((corner, i) => {
    const nextCorner = outline[(i + 1) % cornerCount];
    mesh.addTwoSidedFace('light', i % 2 ? yellow : orange, middle, corner, nextCorner);
  });
}

// ---- Robot arm ----

const handPosition = [0, 2.4, 0]; // on the axle of the arm's base

// The joints of the robot arm, from its foot to its hook. `position` is in coordinates of the joint before, or of the base.
export const armJoints = [
  { name: 'Base', position: [0, 1.6, 0], makeMesh: makeArmBaseMesh },
  { name: 'Hand', position: handPosition, makeMesh: makeArmBeamsMesh },
  { name: 'Hook', position: [0, 5.3, 4.2], makeMesh: makeArmHookMesh },
];

// Makes the part that turns on the foot, with a fork that holds the next joint.
function makeArmBaseMesh() {
  const mesh = new Mesh();
  mesh.addLoft('building', orange, [circlePoints(1.5, 10), circlePoints(1.2, 10, 1.4)]);
  for (const x of [[-0.9, -0.45], [0.45, 0.9]]) addBox(mesh, 'building', orange, { x, y: [1, 3], z: centred(0.7) }); // prongs of the fork

  const [, axleHeight] = handPosition; // the next joint turns on the axle
  const axle = { right: [-1.05, axleHeight, 0], left: [1.05, axleHeight, 0] };
  mesh.addBeam('building', steel, axle.right, axle.left, 0.6);
  return mesh;
}

// Makes the upright beam of the arm, and the beam that reaches forwards from its top to the hook.
function makeArmBeamsMesh() {
  const mesh = new Mesh();
  const elbowHeight = 5;
  const elbow = [0, elbowHeight, 0];
  const elbowAxle = { right: [-0.7, elbowHeight, 0], left: [0.7, elbowHeight, 0] };
  const forearm = { rear: [0, elbowHeight, -0.8], front: [0, 5.4, 4.2] };
  mesh.addBeam('building', orange, [0, -0.4, 0], elbow, 0.85);
  mesh.addBeam('building', steel, elbowAxle.right, elbowAxle.left, 0.8);
  mesh.addBeam('building', orange, forearm.rear, forearm.front, 0.62);
  addBox(mesh, 'building', steel, { x: centred(0.42), y: [4.5, 5.4], z: [-1.7, -0.7] }); // counterweight
  addBox(mesh, 'light', yellow, { x: centred(0.44), y: [2.2, 2.5], z: centred(0.44) });  // light around the upright beam
  return mesh;
}

// Makes a gripper that holds a box.
function makeArmHookMesh() {
  const mesh = new Mesh();
  const palmTop = -1.3;
  const palmBottom = -1.6;
  mesh.addBeam('building', steel, [0, 0.2, 0], [0, palmTop, 0], 0.3); // joins the gripper to the arm
  addBox(mesh, 'building', steel, { x: centred(0.9), y: [palmBottom, palmTop], z: centred(0.25) });
  for (const x of [[-0.9, -0.7], [0.7, 0.9]]) addBox(mesh, 'building', red, { x, y: [-2.4, palmBottom], z: centred(0.2) }); // the two fingers
  addBox(mesh, 'building', teal, { x: centred(0.68), y: [-2.9, -1.8], z: centred(0.6) }); // the box
  return mesh;
}

// ---- Drones ----

// Makes a ring of drones. The whole ring is one mesh, which turns around the y axis.
// `radius` is the radius of the ring. `up` is its height above the ground.
export function makeDroneSwarmMesh(random, { count = 12, radius = 17, up = 24 } = {}) {
  const mesh = new Mesh();
  for (let i = 0; i < count; i += 1) {
    const degrees = (i / count) * 360;
    const height = up + Math.sin(i * 2.1) * 4.5;
    const distance = radius * random.between(0.85, 1.15);
    const lightColour = [teal, orange, yellow][i % 3];
    mesh.append(makeDroneMesh(lightColour).placedAt(yaw([0, height, distance], degrees), degrees + 90));
  }
  return mesh;
}

function makeDroneMesh(lightColour) {
  const mesh = new Mesh();
  addBox(mesh, 'building', steel, { x: centred(0.45), y: [-0.14, 0.16], z: centred(0.6) });     // body
  addBox(mesh, 'light', lightColour, { x: centred(0.3), y: [-0.24, -0.14], z: centred(0.45) }); // lamp below it

  const rotorDistance = 0.95; // from the middle of the drone, along x and along z
  for (const x of [rotorDistance, -rotorDistance])
    for (const z of [rotorDistance, -rotorDistance]) {
      const rotorOutlines = [circlePoints(0.6, 8, 0.2, [x, z]), circlePoints(0.6, 8, 0.23, [x, z])];
      mesh.addBeam('building', white, [0, 0.05, 0], [x, 0.12, z], 0.1); // arm
      mesh.addLoft('building', shade(steel, 1.6), rotorOutlines, { bottom: true });
    }
  return mesh;
}
