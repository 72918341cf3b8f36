// Makes the quay of the main menu: a wooden deck by the sea with a podium in its middle, on which the player's car is
// shown. Also makes what moves around the quay (planes, balloons, birds, wind turbines) and the party decoration that
// appears when the player is given a car.
//
// The podium's centre is the origin. The city lies towards -x and -z, the open sea towards +x and +z. All lengths are in
// metres, all turns in degrees clockwise seen from above. Materials: "building" is lit by the sun, "light" glows, and "gloss"
// is shiny.
import { circlePoints, Mesh } from '../lib/mesh.mjs';
import { colour, mix, Random, shade, yaw } from '../lib/vector.mjs';
import { props } from './tracks/props.mjs';

const stone = colour('#CDB9C4');
const paleStone = colour('#F2E4DA');
const wood = ['#B9764C', '#C78557', '#AD6B46', '#D0915F'].map(colour);
const navy = colour('#1E2547');
const steel = colour('#3B3F5E');
const orange = colour('#FF6B2C');
const teal = colour('#2FE6D2');
const warm = colour('#FFE0A0');
const white = colour('#F4ECE4');
const red = colour('#F0384B');
const yellow = colour('#FFC93C');

const quayHalfSize = 15; // from the podium's centre to each edge of the quay
const podiumHeight = 0.5;

// Returns the rings of a round body, for Mesh.addLoft. `profile` lists the body's radius at each height, from below to above.
const ringsOf = (sides, profile) => profile.map(({ height, radius }) => circlePoints(radius, sides, height));

// ---- the quay ----

function quayMesh() {
  const mesh = new Mesh();
  addWalls(mesh);
  addDeck(mesh);
  // This ring is painted on the deck around the podium.
  addRing(mesh, { innerRadius: 4.6, outerRadius: 5.1, height: 0.04, sides: 48, colourAt: (i) => (i % 2 ? white : orange) });
  addBollards(mesh);
  return mesh;
}

// Adds the walls of the quay, and a slab on top of them that sticks out a little.
function addWalls(mesh) {
  const slabThickness = 0.35;
  const slabEdge = quayHalfSize + 0.35;
  const seaBed = -6;
  mesh.addBox('building', stone, [-quayHalfSize, seaBed, -quayHalfSize], [quayHalfSize, -slabThickness, quayHalfSize], { bottom: false });
  mesh.addBox('building', paleStone, [-slabEdge, -slabThickness, -slabEdge], [slabEdge, 0, slabEdge]);
}

// Adds boards of random length. A dark sheet below them shows in the joints.
function addDeck(mesh) {
  const random = new Random('quay');
  const jointSheetEdge = quayHalfSize - 0.85;
  mesh.addFace('building', colour('#70422F'), ...levelRectangle({
    height: 0.01, left: -jointSheetEdge, right: jointSheetEdge, near: -jointSheetEdge, far: jointSheetEdge,
  }));

  const deckEdge = quayHalfSize - 0.8;
  const boardWidth = 1.1;
  const halfJoint = 0.03; // between boards that lie side by side
  const endJoint = 0.05; // between boards that follow each other
  for (let rowStart = -deckEdge; rowStart < quayHalfSize - 1; rowStart += boardWidth) {
    const left = rowStart + halfJoint;
    const right = rowStart + boardWidth - halfJoint;
    let start = -deckEdge;
    while (start < deckEdge) {
      const nextStart = Math.min(deckEdge, start + random.between(4, 8));
      const boardColour = shade(random.pick(wood), random.between(0.92, 1.05));
      mesh.addFace('building', boardColour, ...levelRectangle({ height: 0.02, left, right, near: start, far: nextStart - endJoint }));
      start = nextStart;
    }
  }
}

// Returns the corners of a rectangle that is visible from above. `left` and `right` are positions along x, `near` and `far` along z.
const levelRectangle = ({ height, left, right, near, far }) => [
  [left, height, near], [left, height, far], [right, height, far], [right, height, near],
];

// Adds short steel posts for mooring boats, along all four edges.
function addBollards(mesh) {
  const spacing = 6;
  const edge = quayHalfSize - 0.2;
  const bollard = new Mesh().addLoft('building', steel, ringsOf(8, [
    { height: 0, radius: 0.2 }, { height: 0.45, radius: 0.15 }, // shaft
    { height: 0.5, radius: 0.27 }, { height: 0.62, radius: 0.27 }, // head
  ]));
  for (const side of [-1, 1])
    for (let position = -12; position <= 12; position += spacing) {
      mesh.append(bollard.moved([position, 0, side * edge]));
      mesh.append(bollard.moved([side * edge, 0, position]));
    }
}

// Adds a flat ring around the origin. It consists of as many segments as it has `sides`. `colourAt(i)` returns the colour of
// a segment.
export function addRing(mesh, { innerRadius, outerRadius, height, sides, colourAt, material = 'building' }) {
  const inner = circlePoints(innerRadius, sides, height);
  const outer = circlePoints(outerRadius, sides, height);
  inner.forEach((point, i) => {
    const next = (i + 1) % sides;
    mesh.addFace(material, colourAt(i), point, outer[i], outer[next], inner[next]);
  });
}

// ---- furniture of the quay ----

// Returns everything that stands near the edges of the quay, and the boats beside it. The middle stays free for the camera,
// which circles the car.
function furnitureMesh() {
  const random = new Random('furniture');
  const mesh = new Mesh();
  addLampsWithGarlands(mesh);
  addPlants(mesh, random);

  const benches = [{ x: -12.6, z: -3.6, turn: 90 }, { x: -3.6, z: -12.6, turn: 0 }, { x: 3.4, z: -12.6, turn: 0 }];
  for (const { x, z, turn } of benches) mesh.append(props.bench(random).placedAt([x, 0, z], turn, 1.15));

  const parasols = [{ x: 11, z: -10.5, turn: 300 }, { x: 9.6, z: -12, turn: 330 }];
  for (const { x, z, turn } of parasols) mesh.append(props.parasol(random).placedAt([x, 0, z], turn));

  const tyreStacks = [{ x: -10.2, z: 11.8 }, { x: -11.3, z: 12.4 }, { x: -10.8, z: 10.6 }]; // of two to four tyres
  for (const { x, z } of tyreStacks) addTyreStack(mesh, { x, z, count: random.integer(2, 4) });

  const waterLevel = -2.2;
  const boats = [
    { x: -33, z: 9, turn: 150 }, { x: -38, z: -27, turn: 215 }, { x: 10, z: -36, turn: 120 }, { x: 22, z: 6, turn: 10 }, { x: 4, z: 24, turn: 250 },
  ];
  for (const { x, z, turn } of boats) mesh.append(props.boat(random).placedAt([x, waterLevel, z], turn));
  return mesh;
}

// Adds street lamps at the corners and in the middle of each edge. Garlands connect those on the city's side.
function addLampsWithGarlands(mesh) {
  const edge = 13.6;
  const lamps = [[-edge, -edge], [-edge, 0], [-edge, edge], [0, -edge], [edge, -edge], [edge, edge], [0, edge], [edge, 0]]; // [x, z]
  for (const [x, z] of lamps) mesh.append(streetLampMesh().moved([x, 0, z]));

  const lampsOnCitySide = [[-edge, edge], [-edge, 0], [-edge, -edge], [0, -edge], [edge, -edge]]; // side by side
  for (let i = 0; i + 1 < lampsOnCitySide.length; i += 1) addGarland(mesh, lampsOnCitySide[i], lampsOnCitySide[i + 1]);
}

function streetLampMesh() {
  const post = [{ height: 0, radius: 0.3 }, { height: 0.5, radius: 0.22 }, { height: 0.7, radius: 0.09 }, { height: 5.6, radius: 0.07 }];
  const lantern = [{ height: 5.6, radius: 0.14 }, { height: 5.85, radius: 0.3 }, { height: 6.15, radius: 0.3 }, { height: 6.4, radius: 0.12 }];
  return new Mesh()
    .addLoft('building', navy, ringsOf(8, post), { top: false })
    .addLoft('light', warm, ringsOf(8, lantern), { bottom: true });
}

// Adds palms in white tubs.
function addPlants(mesh, random) {
  const soil = colour('#6B4336');
  const soilHeight = 0.7;
  const tub = new Mesh().addLoft('building', white, ringsOf(8, [
    { height: 0, radius: 0.85 }, { height: 0.8, radius: 1.1 }, // outside
    { height: 0.8, radius: 0.95 }, { height: soilHeight, radius: 0.95 }, // inside
  ]), { topColour: soil });
  const palms = [
    { x: -11.6, z: -7.5, size: 0.95 }, { x: -7.5, z: -11.6, size: 1.1 }, { x: -12, z: 6.5, size: 1.05 },
    { x: 7, z: -12, size: 0.9 }, { x: 11.8, z: 7, size: 1 }, { x: 7, z: 11.8, size: 0.9 },
  ];
  for (const { x, z, size } of palms) {
    mesh.append(tub.moved([x, 0, z]));
    const palm = props.palm(random);
    const turn = random.between(0, 360);
    mesh.append(palm.placedAt([x, soilHeight, z], turn, size * 0.8));
  }
}

// Adds a stack of tyres, which are white and red in turn.
export function addTyreStack(mesh, { x, z, count }) {
  const spacing = 0.27;
  const hole = colour('#2A2D45');
  for (let i = 0; i < count; i += 1) {
    const bottom = i * spacing;
    const profile = [
      { height: bottom, radius: 0.38 }, { height: bottom + 0.06, radius: 0.44 },
      { height: bottom + 0.2, radius: 0.44 }, { height: bottom + 0.26, radius: 0.38 },
    ];
    const tyre = new Mesh().addLoft('building', i % 2 ? red : white, ringsOf(10, profile), { topColour: hole });
    mesh.append(tyre.moved([x, 0, z]));
  }
}

// Adds a sagging cable with coloured bulbs. `from` and `to` are [x, z]. Both ends are `height` metres above the ground.
export function addGarland(mesh, from, to, height = 5.5) {
  const segments = 14; // a bulb hangs between every two of them
  const sag = 1.3; // in the middle
  const cableThickness = 0.03;
  const bulbColours = [warm, orange, teal];

  const cableAt = (i) => {
    const share = i / segments;
    const [x, straightHeight, z] = mix([from[0], height, from[1]], [to[0], height, to[1]], share);
    return [x, straightHeight - Math.sin(share * Math.PI) * sag, z];
  };
  for (let i = 0; i < segments; i += 1) {
    mesh.addBeam('building', navy, cableAt(i), cableAt(i + 1), cableThickness);
    if (i === 0) continue;
    const [x, y, z] = cableAt(i);
    mesh.addBox('light', bulbColours[i % 3], [x - 0.08, y - 0.24, z - 0.08], [x + 0.08, y - 0.06, z + 0.08]);
  }
}

// ---- the podium ----

function podiumMesh() {
  const mesh = new Mesh();
  const sides = 48;
  const platformRadius = 2.95;
  const lightStripRadius = 2.74; // its outer edge
  const floorRadius = 2.66;

  const base = [
    { height: 0, radius: 3.15 }, { height: 0.12, radius: 3.15 }, // step
    { height: 0.2, radius: platformRadius }, { height: podiumHeight, radius: platformRadius },
  ];
  mesh.addLoft('building', navy, ringsOf(sides, base), { top: false });
  const sideLight = [{ height: 0.26, radius: 2.98 }, { height: 0.36, radius: 2.98 }];
  mesh.addLoft('light', orange, ringsOf(sides, sideLight), { top: false });

  // The top consists of three rings: an edge, a strip of light, and the floor below the car.
  const topRing = { height: podiumHeight, sides };
  const floorColours = [colour('#46549A'), colour('#3D4A8C')]; // in turn, each over four segments
  addRing(mesh, { ...topRing, innerRadius: lightStripRadius, outerRadius: platformRadius, colourAt: () => colour('#E9ECF8') });
  addRing(mesh, { ...topRing, innerRadius: floorRadius, outerRadius: lightStripRadius, colourAt: () => teal, material: 'light' });
  addRing(mesh, { ...topRing, innerRadius: 0, outerRadius: floorRadius, colourAt: (i) => floorColours[Math.floor(i / 4) % 2], material: 'gloss' });
  return mesh;
}

// ---- hot-air balloons; their origin is in the middle of the envelope ----

function balloonMesh([firstColour, secondColour]) {
  const mesh = new Mesh();
  const sides = 12;
  const whiteBand = 2; // index of the band around the widest part
  const envelope = ringsOf(sides, [
    { height: -5, radius: 1.6 }, { height: -2, radius: 4.2 }, { height: 1.4, radius: 5.6 },
    { height: 4, radius: 5.2 }, { height: 6, radius: 3.4 }, { height: 7, radius: 1 },
  ]);
  for (let band = 0; band + 1 < envelope.length; band += 1) {
    const lower = envelope[band];
    const upper = envelope[band + 1];
    for (let side = 0; side < sides; side += 1) {
      const next = (side + 1) % sides;
      const stripeColour = side % 2 ? firstColour : secondColour;
      mesh.addFace('building', band === whiteBand ? white : stripeColour, lower[next], upper[next], upper[side], lower[side]);
    }
  }
  mesh.addFace('building', firstColour, ...envelope.at(-1));

  addBasketWithBurner(mesh);
  return mesh;
}

// Adds the basket, the four ropes that hold it, and the burner between them.
function addBasketWithBurner(mesh) {
  const basketTop = -7.6;
  const envelopeBottom = -4.9;
  const ropeThickness = 0.08;
  for (const [x, z] of [[-0.8, -0.8], [-0.8, 0.8], [0.8, 0.8], [0.8, -0.8]]) { // near the corners of the basket
    const lowerEnd = [x, basketTop, z];
    const upperEnd = [x * 1.5, envelopeBottom, z * 1.5];
    mesh.addBeam('building', navy, lowerEnd, upperEnd, ropeThickness);
  }
  mesh.addBox('building', colour('#A9714B'), [-0.9, -9, -0.9], [0.9, basketTop, 0.9]); // basket
  mesh.addBox('light', warm, [-0.25, -6.6, -0.25], [0.25, -6, 0.25]); // burner
}

const balloonColours = [['#F0384B', '#FFC93C'], ['#1CC8B7', '#3F6FD9'], ['#8A5BD1', '#FF6B2C'], ['#3F6FD9', '#FFC93C']];
const balloonPositions = [[-28, 38, -108], [-176, 66, -132], [-120, 36, -35], [95, 52, 110]];

// ---- planes; forward is +z ----

function planeMesh(paint) {
  const mesh = new Mesh();
  addFuselage(mesh, paint);

  const lightOnLeft = colour('#FF5060');
  const lightOnRight = teal;
  for (const side of [-1, 1]) {
    const wingTipX = side * 10;
    const tailplaneTipX = side * 3.6;
    // From the front of the fuselage to the tip, and back to the fuselage
    const wing = [[0, -0.2, 2.5], [wingTipX, 0.4, -2.5], [wingTipX, 0.4, -4], [0, -0.2, -1.2]];
    const tailplane = [[0, 0.4, -6.5], [tailplaneTipX, 0.6, -8.6], [tailplaneTipX, 0.6, -9.4], [0, 0.4, -8.8]];
    mesh.addTwoSidedFace('building', white, ...wing);
    mesh.addTwoSidedFace('building', paint, ...tailplane);
    mesh.addBox('light', side > 0 ? lightOnRight : lightOnLeft, [wingTipX - 0.2, 0.3, -3.4], [wingTipX + 0.2, 0.6, -3]);
  }
  const fin = [[0, 0.6, -6], [0, 3.8, -8.8], [0, 3.8, -9.8], [0, 0.4, -8.8]];
  return mesh.addTwoSidedFace('building', paint, ...fin);
}

// Adds the body of a plane. Its upper half is painted, and its lower half is white.
function addFuselage(mesh, paint) {
  const sides = 8;
  const uprightCircle = ({ radius, z }) => circlePoints(radius, sides).map(([x, , y]) => [x, y, z]);
  const profile = [ // from the tail to the nose
    { z: -9, radius: 0.3 }, { z: -6, radius: 1 }, { z: 3, radius: 1.2 }, { z: 7, radius: 0.9 }, { z: 9, radius: 0.2 },
  ];
  const sections = profile.map(uprightCircle);
  for (let section = 0; section + 1 < sections.length; section += 1) {
    const rear = sections[section];
    const front = sections[section + 1];
    for (let side = 0; side < sides; side += 1) { // clockwise from the top, as seen from behind
      const next = (side + 1) % sides;
      const isBelow = side >= sides / 4 && side < (sides * 3) / 4;
      mesh.addTwoSidedFace('building', isBelow ? white : paint, rear[side], front[side], front[next], rear[next]);
    }
  }
}

// The game turns every plane by 180 degrees, so that it flies towards -z. `turn` is added to that. The last two planes
// are only used for the last route, which crosses the view.
const planes = [
  { paint: '#FF6B2C', turn: 0 },
  { paint: '#1CC8B7', turn: 0 },
  { paint: '#F0384B', turn: 135 },
  { paint: '#3F6FD9', turn: 135 },
];
// The planes pass above the Ferris wheel and the towers of the city, and beside the balloons.
const planeRoutes = [
  { start: [-150, 44, 120], end: [-150, 78, -520] },
  { start: [-80, 60, -20], end: [-80, 76, -560] },
  { start: [70, 74, -340], end: [-340, 74, 70] },
];

// The vapour trail behind a plane.
const vapourTrail = {
  name: 'Wake', position: [0, 0, -9],
  components: [
    {
      type: 'Trail', time: 9, spacing: 2, width: 2.2, widthOverTime: { keys: [{ time: 0, value: 0.3 }, { time: 1, value: 1.6 }] },
      colourOverTime: ['#FFE9DDB0', '#FFD9CC70', '#FFD0C000'], material: 'materials/smoke.json',
    },
    { type: 'TrailRendererNoStretch', tileAmount: 0.3 },
  ],
};

// ---- birds ----

// The arc around the podium on which the birds of each flock start: angles in degrees, and the distance in metres. Birds
// must not reach the lighthouse, which is 44 to 49 metres away.
const flockArcs = [
  { from: 185, to: 235, distance: 36 },
  { from: 200, to: 260, distance: 70 },
  { from: 215, to: 280, distance: 34 },
  { from: 10, to: 80, distance: 62 },
];

// Returns the objects of a flock, whose birds circle the podium anticlockwise.
function flockObject(random, { from, to, distance }) {
  const bankAngle = 12;
  const birdCount = random.integer(7, 11);
  const birds = Array.from({ length: birdCount }, () => {
    const angle = random.between(from, to);
    const birdDistance = distance * random.between(0.85, 1.2);
    const [x, , z] = yaw([0, 0, birdDistance], angle);
    const height = random.between(8, 17);
    const beatsPerSecond = random.between(1.1, 1.9);
    return {
      template: 'sets/landing/bird.json', name: 'Bird', position: [x, height, z], rotation: [0, angle - 90, bankAngle],
      set: { 'WingBeat.beats': beatsPerSecond },
    };
  });
  return { name: 'Flock', children: birds };
}

// Returns a wing, which starts at the bird's middle. `side` is -1 for the left and 1 for the right one.
const birdWingMesh = (side) => new Mesh().addTwoSidedFace('building', white,
  [0, 0, 0.22], [side * 0.5, 0.06, 0.2], [side * 1.05, 0, -0.2], [side * 0.45, 0.02, -0.14], [0, 0, -0.16]);
const birdBodyMesh = () => new Mesh()
  .addBox('building', white, [-0.08, -0.08, -0.35], [0.08, 0.07, 0.3])
  .addBox('building', orange, [-0.03, -0.03, 0.3], [0.03, 0.03, 0.42]); // beak

// ---- wind turbines at sea ----

const turbines = [{ x: 150, z: 210, turn: 215 }, { x: 205, z: 160, turn: 235 }, { x: 230, z: -140, turn: 300 }, { x: 285, z: -85, turn: 290 }];
const turbineHeight = 46; // of the tower, without the housing on its top

const turbineTowerMesh = () => new Mesh()
  .addLoft('building', white, ringsOf(8, [{ height: -4, radius: 1.5 }, { height: turbineHeight, radius: 0.8 }]))
  .addBox('building', white, [-1, turbineHeight, -2.4], [1, turbineHeight + 2, 2]); // housing

// Returns the hub with its three blades, which turn about the z axis.
function turbineRotorMesh() {
  // Outlines of a blade that points up: [sideways, height above the middle of the hub]. The tip has another colour.
  const tipStartLeft = [-0.3, 20];
  const tipStartRight = [0.2, 20];
  const blade = [[-0.6, 0.5], [-1.3, 5], tipStartLeft, tipStartRight, [0.6, 0.5]];
  const tip = [tipStartLeft, [-0.15, 22], [0.15, 22], tipStartRight];

  const hubDepth = 1.2;
  const mesh = new Mesh().addBox('building', orange, [-0.8, -0.8, 0], [0.8, 0.8, hubDepth]);
  for (const degrees of [0, 120, 240]) {
    const angle = (degrees * Math.PI) / 180;
    const turnedPoint = ([x, y]) => [Math.sin(angle) * y + Math.cos(angle) * x, Math.cos(angle) * y - Math.sin(angle) * x, hubDepth / 2];
    mesh.addTwoSidedFace('building', white, ...blade.map(turnedPoint));
    mesh.addTwoSidedFace('building', orange, ...tip.map(turnedPoint));
  }
  return mesh;
}

// ---- the billboard ----

const posterArea = { bottom: 2.1, top: 4.7, halfWidth: 2.6 };
const billboardFront = -14.7; // x of the board's front, which looks towards +x

// Returns the board behind the poster, with two legs and three lamps above it.
function billboardStandMesh() {
  const { bottom, top, halfWidth } = posterArea;
  const front = billboardFront;
  const frameWidth = 0.12;
  const frameHalfWidth = halfWidth + frameWidth;
  const mesh = new Mesh()
    .addBox('building', navy, [front - 0.16, bottom - frameWidth, -frameHalfWidth], [front, top + frameWidth, frameHalfWidth]);

  const legPositions = [-1.7, 1.7]; // z
  for (const z of legPositions) mesh.addBox('building', steel, [front - 0.14, 0, z - 0.09], [front - 0.02, bottom, z + 0.09]);

  const lampPositions = [-1.6, 0, 1.6]; // z
  for (const z of lampPositions) {
    const arm = { from: [front, top + 0.1, z], to: [front + 0.4, top + 0.22, z], thickness: 0.05 };
    mesh.addBox('light', warm, [front + 0.3, top + 0.2, z - 0.2], [front + 0.5, top + 0.27, z + 0.2]);
    mesh.addBeam('building', steel, arm.from, arm.to, arm.thickness);
  }
  return mesh;
}

function posterMesh() {
  const { bottom, top, halfWidth } = posterArea;
  const x = billboardFront + 0.03;
  const corners = [[x, bottom, -halfWidth], [x, top, -halfWidth], [x, top, halfWidth], [x, bottom, halfWidth]];
  return new Mesh().addTexturedFace('poster', [0, 0, 1, 1], ...corners);
}

// Writes the meshes of a billboard at the quay's edge, and returns its object. The game replaces the poster with one from the server.
function writeBillboard(writeObject, write) {
  const standObject = writeObject('Stand', billboardStandMesh());
  write('sets/landing/poster.mesh', posterMesh().toFile());
  const posterView = {
    type: 'MeshView', mesh: 'sets/landing/poster.mesh', material: 'materials/poster_3.json', castsShadows: false, receivesShadows: false,
  };
  return {
    name: 'LandingScene', position: [0, 0, -3.6],
    children: [standObject, { name: 'BillboardPoster', components: [posterView] }],
  };
}

// ---- the party for a car that the player is given ----

const partyColours = ['#FF6B2C', '#1CC8B7', '#FFC93C', '#F0384B', '#8A5BD1', '#3F6FD9'].map(colour);

function partyMesh() {
  const random = new Random('party');
  const mesh = new Mesh();
  addCarpetsWithArches(mesh);

  const giftPiles = [{ x: -8.2, z: 3.2 }, { x: -3.4, z: 8.4 }, { x: 8.3, z: -3 }, { x: 3.2, z: -8.6 }, { x: -8, z: -1.2 }, { x: 0.6, z: 9 }];
  for (const pile of giftPiles) addGifts(mesh, random, pile);

  const balloonBunches = [{ x: -6.2, z: 6.2 }, { x: 6.2, z: -6.2 }, { x: -9.6, z: 0.8 }, { x: 1.8, z: -9.8 }, { x: 9.8, z: 0.4 }, { x: -0.9, z: 10 }];
  for (const bunch of balloonBunches) addToyBalloons(mesh, random, bunch);
  return mesh;
}

// Adds two red carpets with a golden border. They lead from the podium to opposite corners, each through an arch.
function addCarpetsWithArches(mesh) {
  const stripMesh = ({ stripColour, halfWidth, height }) => {
    const corners = levelRectangle({ height, left: -halfWidth, right: halfWidth, near: 3.2, far: 13.5 });
    return new Mesh().addFace('building', stripColour, ...corners);
  };
  const border = stripMesh({ stripColour: yellow, halfWidth: 1.55, height: 0.05 }); // shows on both sides of the carpet
  const carpet = stripMesh({ stripColour: colour('#D92B4B'), halfWidth: 1.35, height: 0.06 });

  const origin = [0, 0, 0];
  const directions = [{ turn: 45, archPosition: [7.2, 0, 7.2] }, { turn: 225, archPosition: [-7.2, 0, -7.2] }];
  for (const { turn, archPosition } of directions) {
    mesh.append(border.placedAt(origin, turn));
    mesh.append(carpet.placedAt(origin, turn));
    mesh.append(archMesh().placedAt(archPosition, turn));
  }
}

// Returns an arch of yellow and red segments with lamps on both sides. It stands on two posts and spans the x axis.
function archMesh() {
  const mesh = new Mesh();
  const segments = 18;
  const radius = 2.6;
  const postHeight = 2;
  const segmentColours = [yellow, red];
  const lampColours = [warm, teal];

  // Returns a point on the arch after `i` segments.
  const arcPoint = (i) => {
    const angle = (i / segments) * Math.PI;
    return [-Math.cos(angle) * radius, postHeight + Math.sin(angle) * radius, 0];
  };
  for (const x of [-radius, radius]) mesh.addBox('building', navy, [x - 0.22, 0, -0.22], [x + 0.22, postHeight, 0.22]); // posts
  const segmentThickness = 0.42;
  const lampDistance = 0.3; // from the middle of the arch to the lamps in front of it and behind it
  for (let i = 0; i < segments; i += 1) {
    mesh.addBeam('building', segmentColours[i % 2], arcPoint(i), arcPoint(i + 1), segmentThickness);
    const [x, y] = arcPoint(i + 0.5);
    for (const z of [-lampDistance, lampDistance])
      mesh.addBox('light', lampColours[i % 2], [x - 0.09, y - 0.09, z - 0.07], [x + 0.09, y + 0.09, z + 0.07]);
  }
  return mesh;
}

const giftHeight = 0.86; // as a share of a gift's width

// Adds a large gift, a small one beside it and another one on top.
function addGifts(mesh, random, { x, z }) {
  const largeSize = random.between(1, 1.4);
  const smallSize = random.between(0.6, 0.8);
  // Indices in partyColours.
  const largeColour = random.integer(0, 5);
  const smallColour = random.integer(0, 5);
  const colourAt = (i) => partyColours[i % partyColours.length];

  const largeGift = giftMesh({ size: largeSize, paper: colourAt(largeColour), ribbon: colourAt(largeColour + 2) });
  const smallGift = giftMesh({ size: smallSize, paper: colourAt(smallColour), ribbon: colourAt(smallColour + 1) });
  const topGift = giftMesh({ size: smallSize * 0.8, paper: colourAt(smallColour + 3), ribbon: white });
  mesh.append(largeGift.placedAt([x, 0, z], random.between(0, 90)));
  mesh.append(smallGift.placedAt([x + 1.25, 0, z + 0.3], random.between(0, 90)));
  mesh.append(topGift.placedAt([x, largeSize * giftHeight, z], random.between(0, 90)));
}

// Returns a box with a lid, two crossing ribbons and a bow. `paper` and `ribbon` are colours.
function giftMesh({ size, paper, ribbon }) {
  const halfWidth = size / 2;
  const height = size * giftHeight;
  const lidBottom = height * 0.78;
  const lidHalfWidth = halfWidth * 1.08;
  const halfRibbon = size * 0.09;
  const ribbonReach = halfWidth * 1.1;
  const ribbonTop = height * 1.01;

  const mesh = new Mesh().addBox('building', paper, [-halfWidth, 0, -halfWidth], [halfWidth, lidBottom, halfWidth]);
  mesh.addBox('building', shade(paper, 1.1), [-lidHalfWidth, lidBottom, -lidHalfWidth], [lidHalfWidth, height, lidHalfWidth]);
  mesh.addBox('building', ribbon, [-halfRibbon, 0, -ribbonReach], [halfRibbon, ribbonTop, ribbonReach]);
  mesh.addBox('building', ribbon, [-ribbonReach, 0, -halfRibbon], [ribbonReach, ribbonTop, halfRibbon]);
  for (const side of [-1, 1]) {
    const halfBow = [
      [0, height, 0], [side * halfWidth * 0.55, height + size * 0.3, -halfRibbon * 1.5],
      [side * halfWidth * 0.75, height + size * 0.16, halfRibbon * 1.5], [0, height, halfRibbon],
    ];
    mesh.addTwoSidedFace('building', ribbon, ...halfBow);
  }
  return mesh;
}

// Adds six balloons on strings that are tied to a weight on the ground.
function addToyBalloons(mesh, random, { x, z }) {
  const sides = 8;
  const knot = -0.5; // below the balloon's middle
  const profile = [
    { height: knot, radius: 0.05 }, { height: -0.25, radius: 0.3 }, { height: 0.08, radius: 0.41 }, // lower half
    { height: 0.36, radius: 0.3 }, { height: 0.48, radius: 0.1 }, // upper half
  ];
  const firstColour = Math.abs(Math.round(x)); // differs from bunch to bunch
  const balloonCount = 6;
  const stringThickness = 0.02;
  for (let i = 0; i < balloonCount; i += 1) {
    const balloonX = x + random.between(-0.9, 0.9);
    const height = random.between(2.6, 4.4);
    const balloonZ = z + random.between(-0.9, 0.9);
    const balloonColour = partyColours[(i + firstColour) % partyColours.length];
    const balloon = new Mesh().addLoft('building', balloonColour, ringsOf(sides, profile));
    mesh.append(balloon.moved([balloonX, height, balloonZ]));
    mesh.addBeam('building', white, [x, 0.1, z], [balloonX, height + knot, balloonZ], stringThickness);
  }
  mesh.addBox('building', navy, [x - 0.16, 0, z - 0.16], [x + 0.16, 0.22, z + 0.16]); // weight
}

// ---- files ----

// Returns a function that writes a mesh to sets/FOLDER/NAME.mesh, and returns an object that shows it. `objectFields` and
// `meshViewFields` are additional fields of the object and of its MeshView. `specialMaterials` are the files of materials that
// the tracks don't have.
export const meshObjectWriter = (folder, write, specialMaterials = {}) => (name, mesh, objectFields = {}, meshViewFields = {}) => {
  const file = `sets/${folder}/${name}.mesh`;
  write(file, mesh.toFile());
  const materialFile = (material) => specialMaterials[material] ?? `tracks/materials/${material}.json`;
  const materials = Object.fromEntries(mesh.slots().map((material) => [material, materialFile(material)]));
  return { name, ...objectFields, components: [{ type: 'MeshView', mesh: file, materials, ...meshViewFields }] };
};

export default async function writeLandingScenery(write) {
  const writeObject = meshObjectWriter('landing', write);
  // Returns the path of the written file.
  const writeTemplate = (name, object) => {
    const file = `sets/landing/${name}.json`;
    write(file, JSON.stringify(object, null, 1));
    return file;
  };
  writeTemplate('quay', { name: 'Quay', children: [writeObject('Ground', quayMesh()), writeObject('Furniture', furnitureMesh())] });
  writeTemplate('set', writeSurroundings(writeObject, writeTemplate));
  writeTemplate('billboard', writeBillboard(writeObject, write));
  writeTemplate('party', writeObject('Party', partyMesh()));

  const podiumObject = writeObject('Podium', podiumMesh());
  const carSupport = { type: 'BoxCollider', size: [5.8, podiumHeight * 2, 5.8] }; // the wheels of the shown car rest on it
  writeTemplate('podium', { ...podiumObject, tag: 'Podium', components: [...podiumObject.components, carSupport] });
}

// Returns an object with the wind turbines. Its component PropsRotation turns them, and creates planes, birds and balloons from
// the templates that are written here. It finds their positions by the names of child objects.
function writeSurroundings(writeObject, writeTemplate) {
  const tower = writeObject('Tower', turbineTowerMesh());
  const rotor = writeObject('Rotor', turbineRotorMesh(), { position: [0, turbineHeight + 1, 2] });
  const turbineObjects = turbines.map(({ x, z, turn }, i) => ({
    ...tower, name: `Turbine${i}`, position: [x, 0, z], rotation: [0, turn, 0], children: [rotor],
  }));
  const positionObjects = (name, positions) => positions.map((position, i) => ({ name: `${name}${i}`, position }));
  const planeStarts = positionObjects('PlaneStart', planeRoutes.map(({ start }) => start));
  const planeEnds = positionObjects('PlaneEnd', planeRoutes.map(({ end }) => end));
  const balloonObjects = positionObjects('BalloonPlace', balloonPositions);
  const balloonTemplates = balloonColours.map((colours, i) =>
    writeTemplate(`balloon_${i}`, writeObject(`Balloon${i}`, balloonMesh(colours.map(colour)))));

  const namesOf = (objects) => objects.map(({ name }) => name);
  return {
    name: 'LandingSet',
    components: [{
      type: 'PropsRotation',
      turbineFan: turbineObjects.map(({ name }) => `${name}/Rotor`),
      planes: writePlanes(writeObject, writeTemplate),
      birdsGO: writeFlocks(writeObject, writeTemplate),
      hotAirBalloons: balloonTemplates,
      planeStartPos: namesOf(planeStarts),
      planeEndPos: namesOf(planeEnds),
      hotAirBalloonPos: namesOf(balloonObjects),
    }],
    children: [...turbineObjects, ...planeStarts, ...planeEnds, ...balloonObjects],
  };
}

// Writes a template for each plane, and returns their paths.
function writePlanes(writeObject, writeTemplate) {
  return planes.map(({ paint, turn }, i) => {
    const planeObject = writeObject(`Plane${i}`, planeMesh(colour(paint)), { rotation: [0, turn, 0] });
    return writeTemplate(`plane_${i}`, { name: 'Plane', children: [{ ...planeObject, children: [vapourTrail] }] });
  });
}

// Writes a template for each flock, and returns their paths.
function writeFlocks(writeObject, writeTemplate) {
  const body = writeObject('Bird', birdBodyMesh());
  const wings = [writeObject('Left', birdWingMesh(-1)), writeObject('Right', birdWingMesh(1))];
  writeTemplate('bird', { ...body, components: [...body.components, { type: 'WingBeat' }], children: wings });
  return flockArcs.map((arc, i) => writeTemplate(`flock_${i}`, flockObject(new Random(`flock ${i}`), arc)));
}
