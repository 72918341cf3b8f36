// Loose objects of building sites and roadworks. See ../loose.mjs for the coordinates that all loose objects use.
import { circlePoints, Mesh } from '../../../lib/mesh.mjs';
import { colour, shade } from '../../../lib/vector.mjs';
import { addBox, around, centred, levelRectangle } from '../shapes.mjs';
import { addRoundShape, black, blue, darkSteel, material, orange, red, steel, teal, white, wood, yellow } from './parts.mjs';

// Makes a traffic cone on a square foot.
export function cone() {
  const mesh = new Mesh();
  addBox(mesh, material, black, { x: centred(0.21), y: [0, 0.04], z: centred(0.21) }, { bottom: false });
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
export function pillarCone() {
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
export function trestle() {
  const mesh = new Mesh();
  const legXs = [-0.72, 0.72];
  for (const { bottom, top } of [{ bottom: 0.72, top: 0.98 }, { bottom: 0.34, top: 0.52 }]) {
    addBox(mesh, material, white, { x: centred(0.95), y: [bottom, top], z: centred(0.025) });
    for (const side of [1, -1]) addPlankStripes(mesh, bottom, top, side);
  }
  for (const x of legXs) for (const z of [-0.3, 0.3]) mesh.addBeam(material, steel, [x, 0, z], [x, 0.96, z * 0.12], 0.055);
  for (const x of legXs)
    addRoundShape(mesh, 8, [
      { height: 0.98, radius: 0.05, colour: black },
      { height: 1.02, radius: 0.08, colour: yellow },
      { height: 1.16, radius: 0.075 },
    ], [x, 0]);
  return mesh;
}

// Adds the stripes on the front (`side` = 1) or the back (`side` = -1) of a plank.
function addPlankStripes(mesh, bottom, top, side) {
  const stripeWidth = 0.18;
  const slant = (top - bottom) * 0.6;
  for (let x = -0.9; x < 0.7; x += 0.36) {
    const corners = [[x + stripeWidth, bottom], [x + stripeWidth + slant, top], [x + slant, top], [x, bottom]];
    mesh.addFace(material, red, ...corners.map(([cornerX, y]) => [cornerX * side, y, 0.029 * side]));
  }
}

// Makes a barrier of plastic with a wide foot. Such barriers stand in rows along a building site.
export function plasticBarrier(random) {
  const barrierColour = random.pick([red, white]);
  const profile = [[0.28, 0], [0.28, 0.14], [0.15, 0.42], [0.1, 0.86], [-0.1, 0.86], [-0.15, 0.42], [-0.28, 0.14], [-0.28, 0]]; // [z, y]
  const endAt = (x) => profile.map(([z, y]) => [x, y, z]);
  const end = endAt(-0.72);
  const otherEnd = endAt(0.72);
  const topFace = 3; // index in the profile

  const mesh = new Mesh();
  for (let i = 0; i + 1 < profile.length; i += 1)
    mesh.addFace(material, i === topFace ? shade(barrierColour, 1.1) : barrierColour, otherEnd[i], otherEnd[i + 1], end[i + 1], end[i]);
  mesh.addFace(material, shade(barrierColour, 0.9), ...[...otherEnd].reverse());
  mesh.addFace(material, shade(barrierColour, 0.9), ...end);

  // Two openings for a forklift in the front and in the back
  for (const side of [1, -1])
    for (const x of [-0.36, 0.36]) {
      const corners = [[x + 0.14, 0.03], [x + 0.14, 0.13], [x - 0.14, 0.13], [x - 0.14, 0.03]];
      mesh.addFace(material, shade(barrierColour, 0.6), ...corners.map(([cornerX, y]) => [cornerX * side, y, 0.285 * side]));
    }
  return mesh;
}

// ---- Traffic signal ----

// Makes a traffic signal on a post. Its lowest light, the green one, is on.
export function trafficSignal() {
  const mesh = new Mesh();
  addRoundShape(mesh, 8, [
    { height: 0, radius: 0.16, colour: darkSteel },
    { height: 0.3, radius: 0.15, colour: darkSteel },
    { height: 0.34, radius: 0.065, colour: darkSteel },
    { height: 3.3, radius: 0.055 },
  ]);
  addBox(mesh, material, black, { x: centred(0.2), y: [2.3, 3.36], z: [0.06, 0.3] });
  const boardCorners = [[0.25, 2.25], [0.25, 3.41], [-0.25, 3.41], [-0.25, 2.25]]; // white board behind the lights
  for (const side of [1, -1]) mesh.addFace(material, white, ...boardCorners.map(([x, y]) => [x * side, y, 0.06 + 0.01 * side]));

  addSignalLight(mesh, { height: 3.18, lightColour: red, isOn: false });
  addSignalLight(mesh, { height: 2.83, lightColour: yellow, isOn: false });
  addSignalLight(mesh, { height: 2.48, lightColour: colour('#35F08A'), isOn: true });
  addBox(mesh, material, yellow, { x: centred(0.08), y: [1.05, 1.3], z: [0.04, 0.14] }); // button for pedestrians
  return mesh;
}

// Adds a round light with a small roof above it. `height` is the height of its middle.
function addSignalLight(mesh, { height, lightColour, isOn }) {
  const lens = circlePoints(0.12, 10).map(([x, , y]) => [x, height + y, 0.31]).reverse();
  if (isOn) mesh.addFace('light', lightColour, ...lens);
  else mesh.addFace(material, shade(lightColour, 0.45), ...lens);
  addBox(mesh, material, black, { x: centred(0.15), y: [height + 0.11, height + 0.14], z: [0.3, 0.46] });
}

// ---- Containers for goods ----

// Makes a wooden crate. `size` is the length of its edges in metres.
export function crate(random, size) {
  const crateColour = shade(wood, random.between(0.88, 1.12));
  const half = size / 2;
  const frameWidth = size * 0.11;
  // Returns a point of the crate. Each coordinate is -1 on one side of the crate and 1 on the opposite side.
  const pointAt = (x, y, z) => [x * half, half + y * half, z * half];

  // The front: boards that are set back behind a frame, and a diagonal brace
  const side = new Mesh();
  side.addFramedPane([material, crateColour], [material, shade(crateColour, 0.72)], frameWidth, size * 0.035, pointAt(1, -1, 1), pointAt(1, 1, 1), pointAt(-1, 1, 1), pointAt(-1, -1, 1));
  const brace = [[0.62, -0.79], [0.79, -0.62], [-0.62, 0.79], [-0.79, 0.62]];
  side.addFace(material, crateColour, ...brace.map(([x, y]) => pointAt(x, y, 0.965)));

  const mesh = new Mesh();
  for (let i = 0; i < 4; i += 1) mesh.append(side.placedAt([0, 0, 0], i * 90));
  const lid = [pointAt(-1, 1, -1), pointAt(-1, 1, 1), pointAt(1, 1, 1), pointAt(1, 1, -1)];
  const floor = [pointAt(-1, -1, -1), pointAt(1, -1, -1), pointAt(1, -1, 1), pointAt(-1, -1, 1)];
  mesh.addFramedPane([material, crateColour], [material, shade(crateColour, 0.8)], frameWidth, size * 0.03, ...lid);
  mesh.addFace(material, shade(crateColour, 0.7), ...floor);
  return mesh;
}

// Makes a white water tank on a pallet, with a cage of steel bars around it.
export function waterTank() {
  const mesh = new Mesh();
  addBox(mesh, material, wood, { x: centred(0.6), y: [0.1, 0.15], z: centred(0.5) });
  for (const x of [-0.5, 0, 0.5]) addBox(mesh, material, shade(wood, 0.7), { x: around(x, 0.08), y: [0, 0.1], z: centred(0.5) }, { bottom: false, top: false });

  const waterHeight = 0.72; // the water shines through the lower part
  mesh.addLoft(material, colour('#D7EEF5'), [levelRectangle(0.55, 0.45, 0.15), levelRectangle(0.55, 0.45, waterHeight)], { top: false });
  mesh.addLoft(material, white, [levelRectangle(0.55, 0.45, waterHeight), levelRectangle(0.55, 0.45, 1.06), levelRectangle(0.48, 0.38, 1.12)]);
  addRoundShape(mesh, 8, [{ height: 1.12, radius: 0.12, colour: blue }, { height: 1.18, radius: 0.12 }]); // cap

  const barHeights = [0.34, 0.62, 0.9];
  const cageX = 0.58;
  const cageZ = 0.48;
  const thickness = 0.03;
  for (const y of barHeights) for (const z of [-cageZ, cageZ]) mesh.addBeam(material, steel, [-cageX, y, z], [cageX, y, z], thickness);
  for (const y of barHeights) for (const x of [-cageX, cageX]) mesh.addBeam(material, steel, [x, y, -cageZ], [x, y, cageZ], thickness);
  for (const x of [-cageX, -0.2, 0.2, cageX]) for (const z of [-cageZ, cageZ]) mesh.addBeam(material, steel, [x, 0.15, z], [x, 1.1, z], thickness);
  return mesh;
}

// Makes an oil drum with a white stripe, ribs around it, and a cap on its lid.
export function oilCan(random) {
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
