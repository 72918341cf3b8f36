// Landmarks of the track "Route-46", which leads through a desert. See ../landmarks.mjs for the coordinates that all landmarks use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour } from '../../../lib/vector.mjs';
import { blue, glass, orange, pink, red, steel, teal, warmLight, warningLight, white, yellow } from '../palette.mjs';
import { addBox, around, centred } from '../shapes.mjs';

// ---- Route sign ----

// The strokes that the digits of the sign are made of. Points are [x, y]: x is 0 on the left and 1 on the right, y is 0 at the bottom
// and 2 at the top.
const strokes = {
  top: [[0, 2], [1, 2]],
  upperRight: [[1, 2], [1, 1]],
  lowerRight: [[1, 1], [1, 0]],
  bottom: [[0, 0], [1, 0]],
  lowerLeft: [[0, 0], [0, 1]],
  upperLeft: [[0, 1], [0, 2]],
  middle: [[0, 1], [1, 1]],
};
const four = [strokes.upperLeft, strokes.middle, strokes.upperRight, strokes.lowerRight];
const six = [strokes.top, strokes.upperLeft, strokes.middle, strokes.lowerLeft, strokes.lowerRight, strokes.bottom];

// Makes a huge road sign on two posts: a shield with the number 46 in lights.
export function makeRouteSignMesh() {
  const mesh = new Mesh();
  for (const postX of [-5, 5]) mesh.addBeam('building', red, [postX, -3, 0], [postX, 26, 0], 1);

  const shield = [[-9, 12], [-10, 17], [-8, 29], [8, 29], [10, 17], [9, 12], [0, 6]]; // [x, y]
  const middleHeight = 18;
  const shieldAt = (z, size = 1) => shield.map(([x, y]) => [x * size, middleHeight + (y - middleHeight) * size, z]);
  mesh.addFace('building', white, ...shieldAt(0.9).reverse());
  mesh.addFace('building', steel, ...shieldAt(0.5)); // back
  mesh.addFace('building', blue, ...shieldAt(1, 0.9).reverse()); // leaves a white border

  const lightTube = shieldAt(0.8, 1.02); // around the edge
  lightTube.forEach((corner, i) => {
    const nextCorner = lightTube[(i + 1) % lightTube.length];
    mesh.addBeam('light', orange, corner, nextCorner, 0.7);
  });

  addDigit(mesh, four, 1.2);
  addDigit(mesh, six, -5.6);

  // Red bar at the top with a row of small lights
  const barFront = 1.2;
  addBox(mesh, 'building', red, { x: centred(8), y: [24.9, 27.6], z: [1, barFront] });
  for (let x = -7; x < 8; x += 2) addBox(mesh, 'light', yellow, { x: around(x, 0.3), y: [26, 26.6], z: [barFront, 1.4] });
  return mesh;
}

// Adds a digit of light. `right` is the x of its right edge. Seen from the road, x grows to the left.
function addDigit(mesh, digit, right) {
  const width = 4.4;
  const bottom = 13;
  const strokeHeight = 5.4;
  for (const stroke of digit) {
    const [from, to] = stroke.map(([x, y]) => [right + (1 - x) * width, bottom + y * strokeHeight, 1.4]);
    mesh.addBeam('light', colour('#FFF3D0'), from, to, 1.1);
  }
}

// ---- Beside the road ----

// Makes a fuel station: a shop, four pumps under a roof in front of it, and a sign on a post.
export function makeFuelStationMesh() {
  const mesh = new Mesh();
  // Shop with its window and roof
  const shopFront = -6;
  const shopWallTop = 4.4;
  addBox(mesh, 'building', white, { x: centred(9), y: [-2, shopWallTop], z: [-12, shopFront] }, { bottom: false });
  addBox(mesh, 'light', warmLight, { x: [-7, 3], y: [0.6, 3.2], z: [shopFront, shopFront + 0.1] });
  addBox(mesh, 'building', red, { x: centred(9.4), y: [shopWallTop, 5.4], z: [-12.4, -5.4] });

  // Two posts of the roof, each with a pump on both sides
  const roofBottom = 5.6;
  for (const x of [-6, 6]) {
    addBox(mesh, 'building', steel, { x: around(x, 0.3), y: [-1, roofBottom], z: centred(0.3) });
    addBox(mesh, 'building', red, { x: [x - 2.4, x - 1.2], y: [-1, 1.9], z: centred(0.5) });
    addBox(mesh, 'building', yellow, { x: [x + 1.2, x + 2.4], y: [-1, 1.9], z: centred(0.5) });
  }

  // Roof over the pumps, with a red stripe around it and a lamp below it
  addBox(mesh, 'building', white, { x: centred(11), y: [roofBottom, 6.9], z: centred(4.4) });
  addBox(mesh, 'building', red, { x: centred(11.1), y: [5.9, 6.4], z: centred(4.5) });
  addBox(mesh, 'light', warmLight, { x: centred(9), y: [5.5, 5.58], z: centred(3) }, { top: false });

  // Sign with two lit lines
  const post = { bottom: [15, -2, 2], top: [15, 14, 2] };
  const signFront = 2.4;
  mesh.addBeam('building', steel, post.bottom, post.top, 0.6);
  addBox(mesh, 'building', orange, { x: [12, 18], y: [10, 15], z: [1.6, signFront] });
  addBox(mesh, 'light', white, { x: [12.6, 17.4], y: [10.6, 12], z: [signFront, signFront + 0.1] });
  addBox(mesh, 'light', yellow, { x: [12.6, 17.4], y: [12.8, 14.2], z: [signFront, signFront + 0.1] });
  return mesh;
}

// Makes a motel: two floors of rooms with a walkway in front of the upper one, and a neon sign beside the building.
export function makeMotelMesh(random) {
  const mesh = new Mesh();
  const wallTop = 6.4;
  const wallColour = random.pick([teal, pink, colour('#F5B841')]);
  addBox(mesh, 'building', wallColour, { x: centred(18), y: [-4, wallTop], z: [-6, 0] }, { bottom: false });
  addBox(mesh, 'building', white, { x: centred(18.6), y: [wallTop, 7], z: [-6.6, 2.4] });    // roof
  addBox(mesh, 'building', white, { x: centred(18.3), y: [3.1, 3.4], z: [0, 2.2] });         // walkway

  const roomWidth = 5.2;
  for (let doorX = -15.5; doorX < 17; doorX += roomWidth)
    for (const floor of [0, 3.4]) addDoorAndWindow(random, mesh, doorX, floor);

  // Posts that carry the walkway and the roof
  const postDistance = 7.2;
  for (let postX = -18; postX <= 18; postX += postDistance)
    addBox(mesh, 'building', white, { x: around(postX, 0.12), y: [-4, wallTop], z: [2, 2.2] }, { top: false, bottom: false });

  addNeonSign(mesh);
  return mesh;
}

// Adds the front of a room. `doorX` is the right edge of its door. The window is on the left of the door, and half of them are lit.
function addDoorAndWindow(random, mesh, doorX, floor) {
  const z = [0, 0.05];
  const windowMaterial = random.chance(0.5) ? 'light' : 'window';
  const windowColour = random.chance(0.5) ? warmLight : glass;
  addBox(mesh, 'building', red, { x: [doorX, doorX + 1], y: [floor + 0.05, floor + 2.3], z });
  addBox(mesh, windowMaterial, windowColour, { x: [doorX + 1.5, doorX + 3.4], y: [floor + 0.9, floor + 2.2], z });
}

// Adds the neon sign: three glowing boards on a post.
function addNeonSign(mesh) {
  const postX = -22;
  const postZ = 4;
  const boards = [{ bottom: 12, boardColour: red }, { bottom: 9.4, boardColour: yellow }, { bottom: 6.8, boardColour: teal }];
  mesh.addBeam('building', steel, [postX, -2, postZ], [postX, 13, postZ], 0.7);
  for (const { bottom, boardColour } of boards)
    addBox(mesh, 'light', boardColour, { x: around(postX, 3), y: [bottom, bottom + 2.1], z: around(postZ, 0.6) });
}

// Makes a water tower: a round tank on six legs that lean inwards.
export function makeWaterTowerMesh(random) {
  const mesh = new Mesh();
  const sides = 12;
  const tankColour = random.pick([white, pink, teal]);
  for (const foot of circlePoints(5, 6, -3)) {
    const [footX, , footZ] = foot;
    const top = [footX * 0.75, 19, footZ * 0.75];
    mesh.addBeam('building', steel, foot, top, 0.5);
  }

  // The tank consists of a lower part, a red stripe, and an upper part that ends in a point.
  const tankRadius = 6.2;
  const stripeRadius = 6.3;
  const stripeBottom = 24;
  const stripeTop = 25;
  const tankTop = 29.5;
  const lowerPart = [circlePoints(2, sides, 17), circlePoints(tankRadius, sides, 19.5), circlePoints(tankRadius, sides, stripeBottom)];
  const stripe = [circlePoints(stripeRadius, sides, stripeBottom), circlePoints(stripeRadius, sides, stripeTop)];
  const upperPart = [circlePoints(tankRadius, sides, stripeTop), circlePoints(6, sides, 26), circlePoints(0.4, sides, tankTop)];
  mesh.addLoft('building', tankColour, lowerPart, { bottom: true });
  mesh.addLoft('building', red, stripe, { top: false });
  mesh.addLoft('building', tankColour, upperPart);
  addBox(mesh, 'light', warningLight, { x: centred(0.3), y: [tankTop, 30.2], z: centred(0.3) });
  return mesh;
}

// Makes a wooden pole for power lines. Its crossbar lies along the z axis.
export function makePoleMesh() {
  const wood = colour('#7B4B3A');
  const mesh = new Mesh();
  const crossbar = { rear: [0, 7.7, -1.3], front: [0, 7.7, 1.3] };
  mesh.addBeam('building', wood, [0, -1, 0], [0, 8.5, 0], 0.26); // pole
  mesh.addBeam('building', wood, crossbar.rear, crossbar.front, 0.18);
  return mesh;
}
