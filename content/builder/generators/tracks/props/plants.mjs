// Trees, cacti and other plants. See ../props.mjs for the coordinates that all props use.
import { circlePoints, Mesh, normalOf } from '../../../lib/mesh.mjs';
import { add, clamp, colour, mix, scale, shade, yaw } from '../../../lib/vector.mjs';
import { addBox, centred } from '../shapes.mjs';

// ---- Palm ----

const palmGreens = ['#2FA55F', '#4DBB58', '#23895A'].map(colour);

// Makes a palm: a trunk that bends to one side, and nine leaves around its top.
export function makePalmMesh(random) {
  const mesh = new Mesh();
  const height = random.between(6.5, 9.5);
  const lean = yaw([0, 0, random.between(0.3, 1.4)], random.between(0, 360)); // horizontal distance from the foot to the top
  // The outline of the trunk. `part` is 0 at its foot and 1 at its top.
  const trunkAt = (part, radius) => circlePoints(radius, 6, -0.4 + height * part).map((point) => add(point, scale(lean, part * part)));
  mesh.addLoft('building', colour('#A9714B'), [trunkAt(0, 0.3), trunkAt(0.35, 0.2), trunkAt(0.7, 0.17), trunkAt(1, 0.16)], { top: false });

  const crown = add([0, height - 0.45, 0], lean);
  const leafCount = 9;
  for (let i = 0; i < leafCount; i += 1) addPalmLeaf(random, mesh, crown, (i * 360) / leafCount);
  return mesh;
}

// Adds a leaf that rises from the crown and hangs down at its tip. Its two halves meet at the rib in the middle.
// `direction` is in degrees.
function addPalmLeaf(random, mesh, crown, direction) {
  const degrees = direction + random.between(-12, 12);
  const leafLength = random.between(2.6, 3.5);
  const pointAt = (out, up, sideways) => add(crown, yaw([sideways, up, out], degrees));

  const stem = pointAt(0, 0.1, 0);
  const ribMiddle = pointAt(leafLength * 0.45, 0.75, 0);
  const tip = pointAt(leafLength, -0.5 - random.next() * 0.5, 0);
  const edge = pointAt(leafLength * 0.45, 0.45, -0.55);
  const otherEdge = pointAt(leafLength * 0.45, 0.45, 0.55);

  const green = random.pick(palmGreens);
  mesh.addTwoSidedFace('building', green, stem, edge, tip, ribMiddle);
  mesh.addTwoSidedFace('building', shade(green, 0.85), stem, ribMiddle, tip, otherEdge);
}

// ---- Broad-leaved tree ----

// Makes a tree: a trunk with a large ball of leaves on top, and three branches with smaller balls around it.
export function makeTreeMesh(random) {
  const mesh = new Mesh();
  const size = random.between(0.85, 1.35);
  const leafColour = random.pick(['#3FA65B', '#5DBB4F', '#2E8F63', '#8CC04B', '#F08A3C', '#E9608A'].map(colour));
  const bark = colour('#7B4B3A');
  const trunkOutlines = [circlePoints(0.3 * size, 5, -0.5), circlePoints(0.2 * size, 5, 0.4 * size), circlePoints(0.15 * size, 5, 3 * size)];
  mesh.addLoft('building', bark, trunkOutlines, { top: false });

  // These sizes and positions are for a tree whose `size` is 1.
  const turn = random.between(0, 360);
  const topBall = { middle: [0, 3.9, 0], radius: 1.65, sides: 7 };
  const sideBalls = [0, 130, 235].map((direction) => ({
    middle: yaw([0, random.between(2.9, 3.6), random.between(1, 1.35)], turn + direction),
    radius: random.between(0.95, 1.3),
    sides: 6,
  }));

  const branchStart = [0, 1.9 * size, 0];
  for (const { middle } of sideBalls) {
    const branchEnd = scale(middle, size * 0.85); // inside the ball
    mesh.addBeam('building', bark, branchStart, branchEnd, 0.13 * size);
  }
  const balls = [topBall, ...sideBalls].map(({ middle, radius, sides }) => ({ middle: scale(middle, size), radius: radius * size, sides }));
  return mesh.append(makeTreeLeavesMesh(random, leafColour, balls));
}

// Makes the leaves of a tree from several balls: { middle, radius, sides }. The leaves are bright at the top of the tree and dark below.
function makeTreeLeavesMesh(random, leafColour, balls) {
  const mesh = new Mesh();
  for (const { middle, radius, sides } of balls) {
    // Returns an uneven level outline of the ball. Its size, and its height above the middle, are fractions of the ball's radius.
    const outline = (size, height) => {
      const evenOutline = circlePoints(radius * size, sides, radius * height, [0, 0], random.next());
      return evenOutline.map((point) => add(middle, scale(point, random.between(0.9, 1.1))));
    };
    mesh.addLoft('building', leafColour, [outline(0.55, -0.72), outline(1, -0.1), outline(0.78, 0.55), outline(0.3, 0.88)], { bottom: true });
  }

  const bottom = Math.min(...balls.map(({ middle, radius }) => middle[1] - radius));
  const top = Math.max(...balls.map(({ middle, radius }) => middle[1] + radius));
  const sunlitColour = mix(leafColour, [1, 0.95, 0.45], 0.22);
  return mesh.coloured((_, { points }) => {
    const averageHeight = points.reduce((sum, [, y]) => sum + y, 0) / points.length;
    const heightInTree = (averageHeight - bottom) / (top - bottom); // 0 to 1
    const facesUp = normalOf(points)[1]; // 1 if the face looks straight up, -1 if it looks down
    const brightness = clamp(0.25 + heightInTree * 0.55 + facesUp * 0.3, 0, 1);
    return mix(shade(leafColour, 0.6), shade(sunlitColour, 1.1), brightness);
  });
}

// ---- Pine ----

// Makes a pine: a short trunk and three cones of needles above each other.
export function makePineMesh(random) {
  const mesh = new Mesh();
  const size = random.between(0.8, 1.5);
  const green = random.pick(['#1F7A5C', '#2A8C57', '#256E6A'].map(colour));
  const sides = 7;
  mesh.addLoft('building', colour('#6B4336'), [circlePoints(0.22, 5, -0.6), circlePoints(0.2, 5, 1.5)], { top: false });

  const cones = [ // of a pine whose `size` is 1
    { bottom: 1.1, radius: 1.9, height: 2.8 },
    { bottom: 2.7, radius: 1.5, height: 2.6 },
    { bottom: 4.3, radius: 1, height: 2.6 },
  ];
  for (const { bottom, radius, height } of cones) {
    const tip = [0, (bottom + height) * size, 0];
    const outline = circlePoints(radius * size, sides, bottom * size, [0, 0], random.next());
    outline.forEach((point, i) => {
      const brightness = 0.82 + bottom * 0.09 + random.between(-0.06, 0.06);
      mesh.addFace('building', shade(green, brightness), outline[(i + 1) % sides], tip, point);
    });
    mesh.addFace('building', shade(green, 0.55), ...[...outline].reverse()); // underside
  }
  return mesh;
}

// ---- Desert plants ----

// Makes a cactus with one or two arms. Some have a flower on top.
export function makeCactusMesh(random) {
  const mesh = new Mesh();
  const green = random.pick(['#3F9A5B', '#57A84E', '#2F8A66'].map(colour));
  const size = random.between(0.8, 1.5);
  mesh.addLoft('building', green, [
    circlePoints(0.34 * size, 7, -0.4),
    circlePoints(0.4 * size, 7, 2.4 * size),
    circlePoints(0.3 * size, 7, 4.1 * size),
    circlePoints(0.1 * size, 7, 4.4 * size),
  ]);

  const armSides = random.pick([[-1], [1], [-1, 1]]);
  for (const side of armSides) {
    const armHeight = random.between(1.2, 2.2) * size;
    const armThickness = 0.22 * size * 2;
    const armStart = [0, armHeight, 0];
    const elbow = [side * 1.05 * size, armHeight + 0.1, 0];
    const armTip = [side * 1.15 * size, armHeight + random.between(1, 1.7) * size, 0];
    mesh.addBeam('building', green, armStart, elbow, armThickness);
    mesh.addBeam('building', shade(green, 1.12), elbow, armTip, armThickness);
  }

  const hasFlower = random.chance(0.3);
  const flowerBottom = 4.35 * size;
  if (hasFlower) addBox(mesh, 'building', colour('#F0588A'), { x: centred(0.14), y: [flowerBottom, flowerBottom + 0.25], z: centred(0.14) });
  return mesh;
}

// Makes a low desert bush of seven pointed leaves.
export function makeScrubMesh(random) {
  const mesh = new Mesh();
  const leafColour = random.pick(['#9AA84F', '#B9A24B', '#7F9C58'].map(colour));
  const leafCount = 7;
  for (let i = 0; i < leafCount; i += 1) {
    const degrees = i * 51; // seven leaves fill the whole circle
    const tip = yaw([0, random.between(0.5, 1.1), random.between(0.4, 0.9)], degrees + random.between(-15, 15));
    const foot = yaw([0.22, 0, 0], degrees); // one end of the leaf's lower edge
    const otherFoot = scale(foot, -1);
    mesh.addTwoSidedFace('building', shade(leafColour, random.between(0.85, 1.1)), otherFoot, tip, foot);
  }
  return mesh;
}
