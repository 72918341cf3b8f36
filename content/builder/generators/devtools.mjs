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
const lightTile = colour('#565A7C');
const darkTile = colour('#50536F');

// ---- The yard ----

const yardHalfSize = 70;

// Returns a square yard with tiles, grass around it, and a ring of coloured buildings.
function yardMesh() {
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
      const left = column * tileSize;
      const right = left + tileSize;
      const near = row * tileSize;
      const far = near + tileSize;
      const tileColour = (column + row) % 2 ? lightTile : darkTile;
      mesh.addFace('ground', tileColour, [left, 0, near], [left, 0, far], [right, 0, far], [right, 0, near]);
    }
}

// Adds the grass on each of the four sides of the yard, as far as the horizon.
function addGrass(mesh) {
  const horizon = 500;
  const y = -0.02; // just below the tiles
  const oneSide = [[-yardHalfSize, y, yardHalfSize], [-horizon, y, horizon], [horizon, y, horizon], [yardHalfSize, y, yardHalfSize]];
  for (const degrees of [0, 90, 180, 270]) mesh.addFace('ground', grass, ...oneSide.map((point) => yaw(point, degrees)));
}

function addBuildings(mesh) {
  const distance = 104; // from the middle of the yard
  const buildingAngle = 9; // degrees from one building to the next
  const halfDepth = 4;
  const wallColours = [orange, yellow, turquoise, red, concrete];
  const random = new Random('yard');
  for (let degrees = 0; degrees < 360; degrees += buildingAngle) {
    const halfWidth = random.between(5, 9) / 2;
    const height = random.between(4, 16);
    const wallColour = random.pick(wallColours);
    const building = new Mesh().addBox('building', wallColour, [-halfWidth, 0, -halfDepth], [halfWidth, height, halfDepth], {
      bottom: false, topColour: shade(wallColour, 1.15),
    });
    mesh.append(building.placedAt(yaw([0, 0, distance], degrees), degrees));
  }
}

// ---- Simple bodies ----

const cubeMesh = () => new Mesh().addBox('body', white, [-0.5, -0.5, -0.5], [0.5, 0.5, 0.5]);

// Returns an upright cylinder with half a sphere at each end. Its diameter is 1. A length of 0 gives a sphere.
function capsuleMesh(cylinderLength) {
  const radius = 0.5;
  const sides = 24;
  const rings = [];
  for (let latitude = -85; latitude <= 85; latitude += 10) { // degrees; negative on the lower half of the sphere
    const angle = (latitude * Math.PI) / 180;
    const middleOfHalfSphere = (Math.sign(latitude) * cylinderLength) / 2;
    const height = Math.sin(angle) * radius + middleOfHalfSphere;
    rings.push(circlePoints(Math.cos(angle) * radius, sides, height));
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
const uvFunctionForHeight = (height) => ([x, y, z]) => [x * Math.sign(z || 1) + 0.5, 0.5 - y / height];

// ---- Guns and targets ----

// Returns an upright cylinder.
const poleMesh = ({ radius, bottom, top, poleColour }) =>
  new Mesh().addLoft('body', poleColour, [circlePoints(radius, 12, bottom), circlePoints(radius, 12, top)]);

// Returns a copy that is tipped over: its top points forward.
const lyingMesh = (mesh) => mesh.transformed(([x, y, z]) => [x, -z, y]);

function gunBarrelMesh() {
  const barrel = poleMesh({ radius: 0.28, bottom: -0.4, top: 1.8, poleColour: steel });
  const muzzle = poleMesh({ radius: 0.36, bottom: 1.8, top: 2.1, poleColour: orange });
  return lyingMesh(barrel.append(muzzle));
}

function gunStandMesh() {
  const base = new Mesh().addLoft('body', concrete, [circlePoints(1.5, 8, 0), circlePoints(1.1, 8, 0.5)]);
  return base.append(poleMesh({ radius: 0.4, bottom: 0.5, top: 1.2, poleColour: steel }));
}

// Returns a post with a round target. The target is made of three discs. Smaller ones are thicker, so that they are visible on both sides.
function targetMesh() {
  const discs = [
    { radius: 1, halfThickness: 0.08, discColour: red },
    { radius: 0.72, halfThickness: 0.1, discColour: white },
    { radius: 0.42, halfThickness: 0.12, discColour: red },
  ];
  const mesh = poleMesh({ radius: 0.1, bottom: 0, top: 1.3, poleColour: steel });
  for (const { radius, halfThickness, discColour } of discs) {
    const disc = poleMesh({ radius, bottom: -halfThickness, top: halfThickness, poleColour: discColour });
    mesh.append(lyingMesh(disc).moved([0, 2, 0]));
  }
  return mesh;
}

// Returns a board with a picture on the side towards -z.
function boardMesh() {
  const wholePicture = [0, 0, 1, 1];
  return new Mesh().addTexturedFace('board', wholePicture, [-3.2, -1.8, 0], [-3.2, 1.8, 0], [3.2, 1.8, 0], [3.2, -1.8, 0]);
}

// Returns the back of the board, and the post on which it stands.
const boardPostMesh = () => new Mesh()
  .addBox('body', steel, [-3.5, -2.1, 0.05], [3.5, 2.1, 0.35]) // back
  .addBox('body', steel, [-0.3, -6, 0.1], [0.3, -2, 0.3]); // post

// Returns an upright fin that gets shorter towards the top.
function finMesh() {
  const halfWidth = 0.08;
  const levels = [{ halfLength: 0.9, y: 0 }, { halfLength: 0.7, y: 0.5 }, { halfLength: 0.3, y: 1 }];
  const outlines = levels.map(({ halfLength, y }) => {
    const frontEdge = halfLength - y * 1.2; // slopes backwards
    return [[-halfWidth, y, -halfLength], [0, y, frontEdge], [halfWidth, y, -halfLength]];
  });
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

export default async function writeDeveloperObjects(write) {
  const meshFiles = {
    yard: yardMesh().toFile(),
    cube: cubeMesh().toFile({ uv: cubeUv }),
    sphere: capsuleMesh(0).toFile({ crease: 60, uv: uvFunctionForHeight(1) }),
    capsule: capsuleMesh(1).toFile({ crease: 60, uv: uvFunctionForHeight(2) }),
    barrel: gunBarrelMesh().toFile({ crease: 40 }),
    stand: gunStandMesh().toFile(),
    target: targetMesh().toFile({ crease: 40 }),
    board: boardMesh().toFile(),
    post: boardPostMesh().toFile(),
    fin: finMesh().toFile(),
  };
  for (const [name, content] of Object.entries(meshFiles)) write(`devtools/meshes/${name}.mesh`, content);
  for (const [name, shapes] of Object.entries(decals)) write(`devtools/models/${name}.png`, drawPicture(256, 256, shapes));
}
