// Makes the objects in the developers' scenes: the yard that is the ground of most of them, simple bodies, guns and targets, and pictures
// for the bodies.
//
// Lengths are metres: x to the right, y up, z forward.
import { drawPicture } from '../lib/drawing.mjs';
import { circlePoints, Mesh } from '../lib/mesh.mjs';
import { colour, Random, shade, yaw } from '../lib/vector.mjs';

const white = [1, 1, 1];
const orange = colour('#FF6B2C');
const yellow = colour('#FFC93C');
const turquoise = colour('#1CC8B7');
const red = colour('#F0384B');
const steel = colour('#3B3F5E');
const concrete = colour('#BDB3B8');
const grass = colour('#6FB653');
const [lightTile, darkTile] = [colour('#565A7C'), colour('#50536F')];

// ---- The yard ----

const yardHalfSize = 70;

// Returns a square yard with tiles, grass around it, and a ring of coloured buildings.
function yard() {
  const mesh = new Mesh();
  addTiles(mesh);
  addGrass(mesh);
  addBuildings(mesh);
  return mesh;
}

function addTiles(mesh) {
  const tileSize = 5;
  const halfCount = yardHalfSize / tileSize;
  for (let column = -halfCount; column < halfCount; column += 1)
    for (let row = -halfCount; row < halfCount; row += 1) {
      const [left, right] = [column * tileSize, column * tileSize + tileSize];
      const [near, far] = [row * tileSize, row * tileSize + tileSize];
      const tileColour = (column + row) % 2 ? lightTile : darkTile;
      mesh.addFace('ground', tileColour, [left, 0, near], [left, 0, far], [right, 0, far], [right, 0, near]);
    }
}

function addGrass(mesh) {
  const horizon = 500;
  for (const degrees of [0, 90, 180, 270]) {
    const pointAt = (x, z) => yaw([x, -0.02, z], degrees);
    mesh.addFace('ground', grass,
      pointAt(-yardHalfSize, yardHalfSize), pointAt(-horizon, horizon), pointAt(horizon, horizon), pointAt(yardHalfSize, yardHalfSize));
  }
}

function addBuildings(mesh) {
  const distance = 104; // from the middle of the yard
  const depth = 8;
  const random = new Random('yard');
  for (let degrees = 0; degrees < 360; degrees += 9) {
    const width = random.between(5, 9);
    const height = random.between(4, 16);
    const wallColour = [orange, yellow, turquoise, red, concrete][random.integer(0, 4)];
    const roofColour = shade(wallColour, 1.15);
    const building = new Mesh()
      .addBox('building', wallColour, [-width / 2, 0, -depth / 2], [width / 2, height, depth / 2], { bottom: false, topColour: roofColour });
    mesh.append(building.placedAt(yaw([0, 0, distance], degrees), degrees));
  }
}

// ---- Simple bodies ----

const cube = () => new Mesh().addBox('body', white, [-0.5, -0.5, -0.5], [0.5, 0.5, 0.5]);

// Returns an upright cylinder with half a sphere at each end. Its diameter is 1. A length of 0 gives a sphere.
function capsule(cylinderLength) {
  const rings = [];
  for (let degrees = -85; degrees <= 85; degrees += 10) { // latitudes on the two halves of the sphere
    const angle = (degrees * Math.PI) / 180;
    const height = Math.sin(angle) / 2 + (Math.sign(degrees) * cylinderLength) / 2;
    rings.push(circlePoints(Math.cos(angle) / 2, 24, height));
  }
  return new Mesh().addLoft('body', white, rings, { bottom: true });
}

// Returns the uv of a point on the cube. Each side shows the whole picture.
function cubeUv([x, y, z], [normalX, normalY]) {
  if (Math.abs(normalY) > 0.7) return [x + 0.5, 0.5 - z];
  if (Math.abs(normalX) > 0.7) return [z + 0.5, 0.5 - y];
  return [x + 0.5, 0.5 - y];
}

// Returns a function for the uv of a body with this height. The front and the back each show the whole picture.
const frontAndBackUv = (height) => ([x, y, z]) => [x * Math.sign(z || 1) + 0.5, 0.5 - y / height];

// ---- Guns and targets ----

// Returns an upright cylinder.
const pole = (radius, bottom, top, poleColour) => new Mesh().addLoft('body', poleColour, [circlePoints(radius, 12, bottom), circlePoints(radius, 12, top)]);

// Returns a copy that is tipped over: its top points forward.
const lying = (mesh) => mesh.transformed(([x, y, z]) => [x, -z, y]);

const gunBarrel = () => lying(pole(0.28, -0.4, 1.8, steel).append(pole(0.36, 1.8, 2.1, orange)));

function gunStand() {
  const base = new Mesh().addLoft('body', concrete, [circlePoints(1.5, 8, 0), circlePoints(1.1, 8, 0.5)]);
  return base.append(pole(0.4, 0.5, 1.2, steel));
}

// Returns a post with a round target. The target is made of three discs. Smaller ones are thicker, so that they are visible on both sides.
function target() {
  const discs = [
    { radius: 1, halfThickness: 0.08, discColour: red },
    { radius: 0.72, halfThickness: 0.1, discColour: white },
    { radius: 0.42, halfThickness: 0.12, discColour: red },
  ];
  const mesh = pole(0.1, 0, 1.3, steel);
  for (const { radius, halfThickness, discColour } of discs)
    mesh.append(lying(pole(radius, -halfThickness, halfThickness, discColour)).moved([0, 2, 0]));
  return mesh;
}

// Returns a board with a picture on the side towards -z.
const board = () => new Mesh().addTexturedFace('board', [0, 0, 1, 1], [-3.2, -1.8, 0], [-3.2, 1.8, 0], [3.2, 1.8, 0], [3.2, -1.8, 0]);

// Returns the back of the board, and the post on which it stands.
const boardPost = () => new Mesh()
  .addBox('body', steel, [-3.5, -2.1, 0.05], [3.5, 2.1, 0.35])
  .addBox('body', steel, [-0.3, -6, 0.1], [0.3, -2, 0.3]);

// Returns an upright fin that gets shorter towards the top.
function fin() {
  const levels = [{ halfLength: 0.9, y: 0 }, { halfLength: 0.7, y: 0.5 }, { halfLength: 0.3, y: 1 }];
  const outlines = levels.map(({ halfLength, y }) => [[-0.08, y, -halfLength], [0, y, halfLength - y * 1.2], [0.08, y, -halfLength]]);
  return new Mesh().addLoft('body', steel, outlines, { bottom: true });
}

// ---- Pictures on the bodies ----

// The shapes of each picture, by its file name.
const decals = {
  Decals_1: [ // stripes
    '<rect width="256" height="256" fill="#FF6B2C"/>',
    '<path d="M0 60h256v34H0zm0 60h256v16H0zm0 40h256v34H0z" fill="#FFF3E0"/>',
  ],
  Decals_2: [ // a chequered pattern
    '<rect width="256" height="256" fill="#12162E"/>',
    '<g fill="#FFC93C">',
    '<path d="M0 0h64v64H0zM128 0h64v64h-64zM64 64h64v64H64zM192 64h64v64h-64z"/>',
    '<path d="M0 128h64v64H0zM128 128h64v64h-64zM64 192h64v64H64zM192 192h64v64h-64z"/>',
    '</g>',
  ],
  Decals_3: [ // lightning
    '<rect width="256" height="256" fill="#1CC8B7"/>',
    '<path d="M150 20 70 140h52l-20 96 88-126h-54z" fill="#FFFFFF"/>',
  ],
};

export async function build(write) {
  const meshFiles = {
    yard: yard().toFile(),
    cube: cube().toFile({ uv: cubeUv }),
    sphere: capsule(0).toFile({ crease: 60, uv: frontAndBackUv(1) }),
    capsule: capsule(1).toFile({ crease: 60, uv: frontAndBackUv(2) }),
    barrel: gunBarrel().toFile({ crease: 40 }),
    stand: gunStand().toFile(),
    target: target().toFile({ crease: 40 }),
    board: board().toFile(),
    post: boardPost().toFile(),
    fin: fin().toFile(),
  };
  for (const [name, content] of Object.entries(meshFiles)) write(`devtools/meshes/${name}.mesh`, content);
  for (const [name, shapes] of Object.entries(decals)) write(`devtools/models/${name}.png`, drawPicture(256, 256, shapes));
}
