// Draws what the shop sells and what crates contain: heaps of coins, crates, cards, and blueprints of cars. Also draws backgrounds.
//
// The goods are small 3D models, seen from above at an angle (lib/modelPicture.mjs). They stand on the ground at y = 0, and their front
// looks towards -z. The backend serves most of the pictures, because it decides what is for sale.
import { drawPicture, filledCircle, filledPath, radialGradient, transparentGroup, verticalGradient } from '../lib/drawing.mjs';
import { circlePoints, Mesh } from '../lib/mesh.mjs';
import { drawMesh } from '../lib/modelPicture.mjs';
import { carFiles } from '../lib/sources.mjs';
import { colour } from '../lib/vector.mjs';
import { wholeCarMesh } from './cars/index.mjs';

export const sources = ['source/cars'];

// ---- Signs ----

// A sign on a coin or card is a list of convex polygons. Their corners are [x, y] from -1 to 1, with y up.

const lightning = [
  [[0.25, 1], [0.12, -0.12], [-0.5, -0.12]], // upper half
  [[-0.12, 0.12], [0.5, 0.12], [-0.25, -1]], // lower half
];
const gem = [
  [[-0.8, 0.2], [-0.4, 0.75], [0.4, 0.75], [0.8, 0.2]], // upper half
  [[-0.8, 0.1], [0.8, 0.1], [0, -0.9]], // lower half
];

// Returns a star. `innerRadius` is the distance from the centre to the corners between its points.
function starSign(pointCount, innerRadius) {
  const cornerAt = (step, radius) => { // even steps are points of the star, and odd ones are between them
    const angle = (step * Math.PI) / pointCount;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius];
  };
  return Array.from({ length: pointCount }, (_, i) => {
    const pointStep = i * 2;
    return [[0, 0], cornerAt(pointStep - 1, innerRadius), cornerAt(pointStep, 0.95), cornerAt(pointStep + 1, innerRadius)];
  });
}

// Returns a straight bar between two points, as one polygon of a sign.
function barOfSign([startX, startY], [endX, endY], halfWidth) {
  const length = Math.hypot(endX - startX, endY - startY);
  // From the middle of the bar to its right edge
  const sideX = ((endY - startY) / length) * halfWidth;
  const sideY = (-(endX - startX) / length) * halfWidth;
  return [[startX - sideX, startY - sideY], [endX - sideX, endY - sideY], [endX + sideX, endY + sideY], [startX + sideX, startY + sideY]];
}

// ---- Coins ----

// The coins look like the signs beside the player's balance (emblems.mjs).
const currencies = {
  zc: { face: '#FFEE7A', edge: '#D98A14', signColour: '#B86A08', sign: lightning },
  li: { face: '#D070FF', edge: '#7C2A9E', signColour: '#5E1C86', sign: starSign(4, 0.34) },
  qp: { face: '#3FE0CF', edge: '#0E8685', signColour: '#085E60', sign: gem },
};

// Returns a coin that lies on the ground. Its diameter is 1.
function coinMesh(currency) {
  const { face, edge, signColour, sign } = currencies[currency];
  const discs = [
    { radius: 0.5, bottom: 0, top: 0.11, sideColour: edge, topColour: face },
    // Two thin discs on the face. The upper one covers all but a thin circle of the lower one.
    { radius: 0.4, bottom: 0.111, top: 0.112, sideColour: edge, topColour: edge },
    { radius: 0.37, bottom: 0.113, top: 0.114, sideColour: face, topColour: face },
  ];
  const mesh = new Mesh();
  const sides = 28;
  for (const { radius, bottom, top, sideColour, topColour } of discs) {
    const rings = [circlePoints(radius, sides, bottom), circlePoints(radius, sides, top)];
    mesh.addLoft('', colour(sideColour), rings, { topColour: colour(topColour) });
  }

  const signRadius = 0.32;
  for (const polygon of sign) {
    const corners = polygon.map(([x, y]) => [x * signRadius, 0.12, y * signRadius]); // just above the discs
    mesh.addFace('', colour(signColour), ...corners);
  }
  return mesh;
}

// Small, medium and large heaps. Each one is a list of stacks, with their positions and numbers of coins.
export const coinHeaps = [
  [{ x: 0, z: 0, coins: 2 }, { x: -0.75, z: -0.45, coins: 1 }],
  [{ x: -0.5, z: 0.4, coins: 4 }, { x: 0.5, z: 0.3, coins: 3 }, { x: 0, z: -0.55, coins: 2 }],
  [
    { x: -0.9, z: 0.5, coins: 5 }, { x: 0.15, z: 0.75, coins: 8 }, { x: 1.05, z: 0.35, coins: 4 },
    { x: -0.35, z: -0.45, coins: 3 }, { x: 0.7, z: -0.6, coins: 2 },
  ],
];

export function coinHeapMesh(currency, stacks) {
  const mesh = new Mesh();
  for (const { x, z, coins } of stacks)
    for (let i = 0; i < coins; i += 1) {
      const shiftX = Math.sin(i * 2.3 + x) * 0.035; // the coins don't lie exactly above each other
      const shiftZ = Math.cos(i * 1.7 + z) * 0.035;
      mesh.append(coinMesh(currency).moved([x + shiftX, i * 0.125, z + shiftZ]));
    }
  return mesh;
}

// ---- Crates ----

// The colours of crates, by their type.
export const crateColours = [
  { wood: '#A9B4D8', grooves: '#6D79A6', bands: '#FF8A3D' },
  { wood: '#3F6FD9', grooves: '#1F3A8A', bands: '#2FE6D2' },
  { wood: '#8A5BD1', grooves: '#4A2A96', bands: '#FFC93C' },
];

// Returns a closed crate with a sloping lid, two bands around it, and a glowing lock.
export function crateMesh({ wood, grooves, bands }) {
  const halfWidth = 0.85;
  const halfDepth = 0.6;
  const height = 0.78; // without the lid
  // `y` is the height above the rest of the crate, and `overhang` is how far the lid or band stands out there.
  const lidProfile = [{ y: 0, overhang: 0.05 }, { y: 0.1, overhang: 0.05 }, { y: 0.3, overhang: -0.16 }];
  const bandProfile = [{ y: 0, overhang: 0.09 }, { y: 0.13, overhang: 0.09 }, { y: 0.33, overhang: -0.14 }];

  const mesh = new Mesh();
  const addBox = (boxColour, from, to) => mesh.addBox('', colour(boxColour), from, to);

  // Boards with grooves between them
  const grooveHalfWidth = halfWidth + 0.004; // just outside the boards
  const grooveHalfDepth = halfDepth + 0.004;
  addBox(wood, [-halfWidth, 0, -halfDepth], [halfWidth, height, halfDepth]);
  for (const y of [0.26, 0.52])
    addBox(grooves, [-grooveHalfWidth, y - 0.015, -grooveHalfDepth], [grooveHalfWidth, y + 0.015, grooveHalfDepth]);

  const lidRings = lidProfile.map(({ y, overhang }) =>
    levelRectangle({ middleX: 0, halfWidth: halfWidth + overhang, halfDepth: halfDepth + overhang, y: height + y }));
  mesh.addLoft('', colour(wood), lidRings);

  for (const x of [-0.62, 0.62]) {
    addBox(bands, [x - 0.1, 0, -halfDepth - 0.03], [x + 0.1, height, halfDepth + 0.03]);
    const ringsOnLid = bandProfile.map(({ y, overhang }) =>
      levelRectangle({ middleX: x, halfWidth: 0.11, halfDepth: halfDepth + overhang, y: height + y }));
    mesh.addLoft('', colour(bands), ringsOnLid);
  }

  // The lock on the front, with its light
  addBox(bands, [-0.17, height - 0.26, -halfDepth - 0.1], [0.17, height + 0.13, -halfDepth]);
  mesh.addBox('lamp', [1, 1, 1], [-0.06, height - 0.14, -halfDepth - 0.12], [0.06, height + 0.02, -halfDepth - 0.09]);
  return mesh.placedAt([0, 0, 0], 28); // turned, so that one side is visible, too
}

function levelRectangle({ middleX, halfWidth, halfDepth, y }) {
  return [[-1, -1], [-1, 1], [1, 1], [1, -1]].map(([x, z]) => [middleX + x * halfWidth, y, z * halfDepth]);
}

// ---- Cards and blueprints ----

// Returns an upright card with a sign on its front.
function cardMesh({ face, edge, signColour, sign }) {
  const signRadius = 0.4;
  const mesh = new Mesh()
    .addBox('', colour(edge), [-0.62, 0, -0.05], [0.62, 1.5, 0.05])
    .addBox('', colour(face), [-0.55, 0.07, -0.07], [0.55, 1.43, -0.05]); // stands out in front of the edge
  const signMiddle = 0.78; // metres above the lower edge
  for (const polygon of sign) {
    const corners = polygon.map(([x, y]) => [x * signRadius, signMiddle + y * signRadius, -0.08]);
    mesh.addFace('', colour(signColour), ...corners);
  }
  return mesh.placedAt([0, 0, 0], 22);
}

// The strokes of the letters on the golden number plate. Each one connects two points; x and y go from -1 to 1.
const letterStrokes = {
  Z: [[[-1, 1], [1, 1]], [[1, 1], [-1, -1]], [[-1, -1], [1, -1]]],
  E: [[[-1, -1], [-1, 1]], [[-1, 1], [1, 1]], [[-1, 0], [0.7, 0]], [[-1, -1], [1, -1]]],
  N: [[[-1, -1], [-1, 1]], [[-1, 1], [1, -1]], [[1, -1], [1, 1]]],
  T: [[[-1, 1], [1, 1]], [[0, 1], [0, -1]]],
  O: [[[-1, -1], [-1, 1]], [[-1, 1], [1, 1]], [[1, 1], [1, -1]], [[1, -1], [-1, -1]]],
};

// Returns an upright golden number plate, which every car gets with the premium pass.
function premiumPassMesh() {
  const halfWidth = 1.15;
  const height = 0.8;
  const mesh = new Mesh()
    .addBox('', colour('#B9660A'), [-halfWidth, 0, -0.05], [halfWidth, height, 0.05])
    .addBox('', colour('#FFC93C'), [-halfWidth + 0.06, 0.06, -0.07], [halfWidth - 0.06, height - 0.06, -0.05]);

  const letterHalfWidth = 0.12;
  const letterHalfHeight = 0.2;
  [...'ZENTO'].forEach((letter, i) => {
    const middleX = (i - 2) * 0.4;
    const pointOnPlate = ([x, y]) => [middleX + x * letterHalfWidth, height / 2 + y * letterHalfHeight];
    for (const [start, end] of letterStrokes[letter]) {
      const corners = barOfSign(pointOnPlate(start), pointOnPlate(end), 0.035).map(([x, y]) => [x, y, -0.08]);
      mesh.addFace('', colour('#8A4708'), ...corners);
    }
  });
  return mesh.placedAt([0, 0, 0], 22);
}

// Returns a card with a red cross, for a game without advertisements.
function noAdvertisementsMesh() {
  const cross = [barOfSign([-0.8, -0.8], [0.8, 0.8], 0.13), barOfSign([-0.8, 0.8], [0.8, -0.8], 0.13)];
  return cardMesh({ face: '#F4ECE4', edge: '#F0384B', signColour: '#F0384B', sign: cross });
}

// The colours of a car's parts on its blueprint: white and light blue, like lines on blue paper. Other parts have the colour of `dark`.
const blueprintColours = {
  paint: '#7FC4FF', glass: '#E6F7FF', dark: '#3F78C8', lamp: '#FFFFFF',
  tail: '#CFEBFF', plate: '#FFFFFF', rim: '#D5EEFF', chrome: '#FFFFFF', strip: '#FFFFFF',
};

function blueprintMesh(car) {
  const mesh = wholeCarMesh(car);
  mesh.polygons = mesh.polygons.map((polygon) => {
    const partColour = blueprintColours[polygon.slot] ?? blueprintColours.dark;
    return { ...polygon, slot: '', colour: colour(partColour) };
  });
  return mesh.placedAt([0, 0, 0], 215);
}

// ---- Backgrounds ----

// Returns a gradient with a diagonal reflection.
function drawShinyBackground(...colours) {
  return drawPicture(256, 256, [
    verticalGradient('background', ...colours),
    filledPath('M0 0H256V256H0Z', 'url(#background)'),
    transparentGroup(0.07, filledPath('M0 150L170 0H236L0 208ZM0 232L262 0H290L0 256Z', '#FFFFFF')),
  ]);
}

// Returns blue paper with a grid.
function drawBlueprintPaper() {
  const spacing = 16;
  const gridLines = Array.from({ length: 24 }, (_, i) => {
    const x = i * spacing;
    const y = i * spacing + (i % 2 ? 128 : 0); // half of the lines are further down, so that the grid reaches the lower edge
    const isStrongLine = i % 4 === 0;
    const opacity = isStrongLine ? 0.3 : 0.12;
    return `<path d="M${x} 0V512M0 ${y}H512" stroke="#BFE6FF" stroke-opacity="${opacity}" stroke-width="1.5"/>`;
  });
  return drawPicture(360, 512, [
    verticalGradient('paper', '#2F7BD8', '#154A9E'),
    filledPath('M0 0H360V512H0Z', 'url(#paper)'),
    gridLines,
  ]);
}

function drawGlow() {
  return drawPicture(128, 128, [
    radialGradient('glow', [{ at: 0, opacity: 0.5 }, { at: 1, opacity: 0 }]),
    filledCircle({ x: 64, y: 64 }, 64, 'url(#glow)'),
  ]);
}

// Returns eight golden rays around the centre.
function drawRays() {
  const centre = 256;
  const edgeAt = (angle) => `${centre + Math.sin(angle) * 256} ${centre + Math.cos(angle) * 256}`;
  const rayAngle = Math.PI / 8; // The gaps between the rays are as wide as the rays.
  const outlines = Array.from({ length: 8 }, (_, i) => {
    const start = i * 2 * rayAngle;
    return `M${centre} ${centre}L${edgeAt(start)}L${edgeAt(start + rayAngle)}Z`;
  });
  const stops = [{ at: 0, colour: '#FFE9A8', opacity: 0.85 }, { at: 1, colour: '#FFC93C', opacity: 0 }];
  return drawPicture(512, 512, [
    radialGradient('ray', stops, `gradientUnits="userSpaceOnUse" cx="${centre}" cy="${centre}" r="250"`),
    outlines.map((outline) => filledPath(outline, 'url(#ray)')),
  ]);
}

export default async function writeShopPictures(write, read) {
  const writeModel = (name, mesh, pixelsPerMetre) => write(`served/pictures/shop/${name}.png`, drawMesh(mesh, pixelsPerMetre));
  for (const currency of Object.keys(currencies))
    coinHeaps.forEach((heap, i) => writeModel(`${currency}-${i + 1}`, coinHeapMesh(currency, heap), 120));
  crateColours.forEach((type, i) => writeModel(`crate-${i}`, crateMesh(type), 170));
  writeModel('pass', premiumPassMesh(), 170);
  writeModel('no-ads', noAdvertisementsMesh(), 170);
  for (const file of carFiles()) {
    const car = JSON.parse(read(`source/cars/${file}`));
    write(`ui/pictures/blueprint-${parseInt(file, 10)}.png`, drawMesh(blueprintMesh(car), 80));
  }

  const backgrounds = {
    'card-1': drawShinyBackground('#5468D8', '#2A3788'),
    'card-2': drawShinyBackground('#A85BD8', '#5A2C98'),
    'card-3': drawShinyBackground('#D0488E', '#7A2070'),
    'card-4': drawShinyBackground('#1CC8B7', '#0C6F74'),
    'card-5': drawShinyBackground('#FF9A4A', '#C8322E'),
    'card-back': drawShinyBackground('#35417E', '#171D3D'),
    night: drawShinyBackground('#3A2F78', '#12162E', '#0A0D20'),
    blueprint: drawBlueprintPaper(),
    glow: drawGlow(),
    rays: drawRays(),
  };
  for (const [name, picture] of Object.entries(backgrounds)) write(`ui/pictures/shop/${name}.png`, picture);
}
