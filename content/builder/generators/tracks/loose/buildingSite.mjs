// Loose objects of building sites and roadworks. See ../loose.mjs for the coordinates that all loose objects use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { addBox, around, centred, levelRectangle, uprightRectangle } from '../shapes.mjs';
import { addRoundShape, black, blue, darkSteel, looseMaterial, onBack, orange, red, steel, teal, white, wood, yellow } from './parts.mjs';

// Makes a traffic cone on a square foot.
export function makeConeMesh() {
  const mesh = new Mesh();
  addBox(mesh, looseMaterial, black, { x: centred(0.21), y: [0, 0.04], z: centred(0.21) }, { bottom: false });
  addRoundShape(mesh, 10, [
    { height: 0.04, radius: 0.165, colour: orange },
    { height: 0.28, radius: 0.115, colour: white },
    { height: 0.42, radius: 0.088, colour: orange },
    { height: 0.52, radius: 0.068, colour: white },
    { height: 0.6, radius: 0.052, colour: orange },
    { height: 0.74, radius: 0.026 },
  ]);
  return mesh;
}

// Makes a slim post with orange and white stripes on a round foot.
export function makePillarConeMesh() {
  const mesh = new Mesh();
  addRoundShape(mesh, 8, [
    { height: 0, radius: 0.2, colour: black },
    { height: 0.06, radius: 0.17, colour: black },
    { height: 0.07, radius: 0.055, colour: orange },
    { height: 0.5, radius: 0.055, colour: white },
    { height: 0.64, radius: 0.055, colour: orange },
    { height: 0.76, radius: 0.055, colour: white },
    { height: 0.9, radius: 0.055, colour: orange },
    { height: 1.02, radius: 0.045 },
  ]);
  return mesh;
}

// ---- Barriers ----

// Makes a barrier of two planks with slanting red stripes. It stands on two pairs of legs, each with a yellow lamp on top.
export function makeTrestleMesh() {
  const mesh = new Mesh();
  for (const { bottom, top } of [{ bottom: 0.72, top: 0.98 }, { bottom: 0.34, top: 0.52 }]) { // upper and lower plank
    addBox(mesh, looseMaterial, white, { x: centred(0.95), y: [bottom, top], z: centred(0.025) });
    addPlankStripes(mesh, bottom, top);
  }

  const legXs = [-0.72, 0.72];
  for (const x of legXs)
    for (const footZ of [-0.3, 0.3]) {
      const top = [x, 0.96, footZ * 0.12]; // the legs of a pair almost meet at their tops
      mesh.addBeam(looseMaterial, steel, [x, 0, footZ], top, 0.055);
    }
  const lamp = [
    { height: 0.98, radius: 0.05, colour: black },
    { height: 1.02, radius: 0.08, colour: yellow },
    { height: 1.16, radius: 0.075 },
  ];
  for (const x of legXs) addRoundShape(mesh, 8, lamp, [x, 0]);
  return mesh;
}

// Adds the stripes on the front and on the back of a plank.
function addPlankStripes(mesh, bottom, top) {
  const stripeWidth = 0.18;
  const stripeDistance = 0.36;
  const slant = (top - bottom) * 0.6;
  const z = 0.029; // a little in front of the plank
  const stripes = [];
  for (let x = -0.9; x < 0.7; x += stripeDistance)
    stripes.push([[x + stripeWidth, bottom, z], [x + stripeWidth + slant, top, z], [x + slant, top, z], [x, bottom, z]]);
  for (const corners of [...stripes, ...stripes.map(onBack)]) mesh.addFace(looseMaterial, red, ...corners);
}

// Makes a barrier of plastic with a wide foot. Such barriers stand in rows along a building site.
export function makePlasticBarrierMesh(random) {
  const barrierColour = random.pick([red, white]);
  const profile = [ // from the foot at the front over the top to the foot at the back
    { y: 0, z: 0.28 },
    { y: 0.14, z: 0.28 },
    { y: 0.42, z: 0.15 },
    { y: 0.86, z: 0.1 },
    { y: 0.86, z: -0.1 },
    { y: 0.42, z: -0.15 },
    { y: 0.14, z: -0.28 },
    { y: 0, z: -0.28 },
  ];
  const endAt = (x) => profile.map(({ y, z }) => [x, y, z]);
  const rightEnd = endAt(-0.72);
  const leftEnd = endAt(0.72);

  const mesh = new Mesh();
  for (let i = 0; i + 1 < profile.length; i += 1) {
    const isTop = profile[i].y === profile[i + 1].y;
    const faceColour = isTop ? shade(barrierColour, 1.1) : barrierColour;
    mesh.addFace(looseMaterial, faceColour, leftEnd[i], leftEnd[i + 1], rightEnd[i + 1], rightEnd[i]);
  }
  mesh.addFace(looseMaterial, shade(barrierColour, 0.9), ...[...leftEnd].reverse());
  mesh.addFace(looseMaterial, shade(barrierColour, 0.9), ...rightEnd);

  // Two openings for a forklift in the front and in the back
  const openings = [-0.36, 0.36].map((x) => uprightRectangle({ x: around(x, 0.14), y: [0.03, 0.13], z: 0.285 }));
  for (const corners of [...openings, ...openings.map(onBack)]) mesh.addFace(looseMaterial, shade(barrierColour, 0.6), ...corners);
  return mesh;
}

// ---- Traffic signal ----

// Makes a traffic signal on a post. Its lowest light, the green one, is on.
export function makeTrafficSignalMesh() {
  const mesh = new Mesh();
  addRoundShape(mesh, 8, [ // foot and post
    { height: 0, radius: 0.16, colour: darkSteel },
    { height: 0.3, radius: 0.15, colour: darkSteel },
    { height: 0.34, radius: 0.065, colour: darkSteel },
    { height: 3.3, radius: 0.055 },
  ]);
  addBox(mesh, looseMaterial, black, { x: centred(0.2), y: [2.3, 3.36], z: [0.06, 0.3] }); // housing of the lights

  // White board behind the lights
  const [right, left] = centred(0.25);
  const boardY = [2.25, 3.41];
  const boardZ = 0.06;
  mesh.addFace(looseMaterial, white, ...uprightRectangle({ x: [right, left], y: boardY, z: boardZ + 0.01 }));
  mesh.addFace(looseMaterial, white, ...uprightRectangle({ x: [left, right], y: boardY, z: boardZ - 0.01 })); // visible from behind

  addSignalLight(mesh, { height: 3.18, lightColour: red, isOn: false });
  addSignalLight(mesh, { height: 2.83, lightColour: yellow, isOn: false });
  addSignalLight(mesh, { height: 2.48, lightColour: colour('#35F08A'), isOn: true });
  addBox(mesh, looseMaterial, yellow, { x: centred(0.08), y: [1.05, 1.3], z: [0.04, 0.14] }); // button for pedestrians
  return mesh;
}

// Adds a round light with a small roof above it. `height` is the height of its middle.
function addSignalLight(mesh, { height, lightColour, isOn }) {
  const lens = circlePoints(0.12, 10).map(([x, , y]) => [x, height + y, 0.31]).reverse();
  if (isOn) mesh.addFace('light', lightColour, ...lens);
  else mesh.addFace(looseMaterial, shade(lightColour, 0.45), ...lens);

  const roofBottom = height + 0.11;
  addBox(mesh, looseMaterial, black, { x: centred(0.15), y: [roofBottom, height + 0.14], z: [0.3, 0.46] });
}

// ---- Containers for goods ----

// Makes a wooden crate. `size` is the length of its edges in metres.
export function makeCrateMesh(random, size) {
  const crateColour = shade(wood, random.between(0.88, 1.12));
  const half = size / 2;
  // Returns a point of the crate. Each coordinate is -1 on one side of the crate and 1 on the opposite side.
  const pointAt = (x, y, z) => [x * half, half + y * half, z * half];
  const frame = { surface: [looseMaterial, crateColour], width: size * 0.11 };

  // The front: boards that are set back behind a frame, and a diagonal brace
  const front = new Mesh();
  const frontBoards = [looseMaterial, shade(crateColour, 0.72)];
  const frontCorners = [pointAt(1, -1, 1), pointAt(1, 1, 1), pointAt(-1, 1, 1), pointAt(-1, -1, 1)];
  front.addFramedPane(frame.surface, frontBoards, frame.width, size * 0.035, ...frontCorners);
  const brace = [[0.62, -0.79], [0.79, -0.62], [-0.62, 0.79], [-0.79, 0.62]]; // [x, y]
  front.addFace(looseMaterial, crateColour, ...brace.map(([x, y]) => pointAt(x, y, 0.965)));

  // All four sides look like the front.
  const mesh = new Mesh();
  for (let side = 0; side < 4; side += 1) mesh.append(front.placedAt([0, 0, 0], side * 90));

  const lidBoards = [looseMaterial, shade(crateColour, 0.8)];
  const lidCorners = [pointAt(-1, 1, -1), pointAt(-1, 1, 1), pointAt(1, 1, 1), pointAt(1, 1, -1)];
  mesh.addFramedPane(frame.surface, lidBoards, frame.width, size * 0.03, ...lidCorners);
  const floorCorners = [pointAt(-1, -1, -1), pointAt(1, -1, -1), pointAt(1, -1, 1), pointAt(-1, -1, 1)];
  mesh.addFace(looseMaterial, shade(crateColour, 0.7), ...floorCorners);
  return mesh;
}

// Makes a white water tank on a pallet, with a cage of steel bars around it.
export function makeWaterTankMesh() {
  const mesh = new Mesh();
  addPallet(mesh);

  const bottom = 0.15; // on the pallet
  const waterHeight = 0.72; // the water shines through the lower part
  const top = 1.12;
  const outlineAt = (y) => levelRectangle(0.55, 0.45, y);
  mesh.addLoft(looseMaterial, colour('#D7EEF5'), [outlineAt(bottom), outlineAt(waterHeight)], { top: false });
  mesh.addLoft(looseMaterial, white, [outlineAt(waterHeight), outlineAt(1.06), levelRectangle(0.48, 0.38, top)]);
  addRoundShape(mesh, 8, [{ height: top, radius: 0.12, colour: blue }, { height: 1.18, radius: 0.12 }]); // cap

  addTankCage(mesh);
  return mesh;
}

// Adds a wooden board on three wooden feet.
function addPallet(mesh) {
  const boardBottom = 0.1;
  addBox(mesh, looseMaterial, wood, { x: centred(0.6), y: [boardBottom, 0.15], z: centred(0.5) });
  for (const footX of [-0.5, 0, 0.5]) {
    const foot = { x: around(footX, 0.08), y: [0, boardBottom], z: centred(0.5) };
    addBox(mesh, looseMaterial, shade(wood, 0.7), foot, { bottom: false, top: false });
  }
}

// Adds level bars around the tank at three heights, and upright bars in front of it and behind it.
function addTankCage(mesh) {
  const barHeights = [0.34, 0.62, 0.9];
  const [right, left] = centred(0.58);
  const [rear, front] = centred(0.48);
  const addBar = (from, to) => mesh.addBeam(looseMaterial, steel, from, to, 0.03);
  for (const y of barHeights) for (const z of [rear, front]) addBar([right, y, z], [left, y, z]);
  for (const y of barHeights) for (const x of [right, left]) addBar([x, y, rear], [x, y, front]);
  for (const x of [right, -0.2, 0.2, left]) for (const z of [rear, front]) addBar([x, 0.15, z], [x, 1.1, z]);
}

// Makes an oil drum with a white stripe, ribs around it, and a cap on its lid.
export function makeOilCanMesh(random) {
  const drumColour = random.pick([red, blue, teal, yellow, colour('#55597A')]);
  const ribColour = shade(drumColour, 0.7);
  const mesh = new Mesh();
  addRoundShape(mesh, 14, [
    { height: 0, radius: 0.3, colour: ribColour },
    { height: 0.03, radius: 0.29, colour: drumColour },
    { height: 0.27, radius: 0.29, colour: ribColour },
    { height: 0.29, radius: 0.305, colour: ribColour },
    { height: 0.31, radius: 0.29, colour: white },
    { height: 0.56, radius: 0.29, colour: ribColour },
    { height: 0.58, radius: 0.305, colour: ribColour },
    { height: 0.6, radius: 0.29, colour: drumColour },
    { height: 0.85, radius: 0.29, colour: ribColour },
    { height: 0.88, radius: 0.3, colour: ribColour },
    { height: 0.881, radius: 0.27, colour: drumColour },
    { height: 0.86, radius: 0.26 }, // the lid lies a little lower than the rim
  ]);
  addRoundShape(mesh, 6, [{ height: 0.86, radius: 0.035, colour: black }, { height: 0.885, radius: 0.035 }], [0.14, 0.05]);
  return mesh;
}
