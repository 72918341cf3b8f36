// Loose objects of city streets. See ../loose.mjs for the coordinates that all loose objects use.
import { Mesh } from '../../../lib/mesh.mjs';
import { add, colour, scale, shade, yaw } from '../../../lib/vector.mjs';
import { banner as grandPrixBanner, poster, posterCount } from '../posters.mjs';
import { addBox, around, centred, levelRectangle, uprightRectangle } from '../shapes.mjs';
import { addRoundShape, black, brightColours, darkSteel, looseMaterial, onBack, red, steel, teal, violet, white, yellow } from './parts.mjs';

// ---- Bins and boxes ----

// Makes a large rubbish bin on two wheels. The wheels and the handle are at the back.
export function makeWheelieBinMesh(random) {
  const binColour = random.pick(['#2E8F63', '#3F6FD9', '#55597A', '#D9A02E'].map(colour));
  const mesh = new Mesh();
  const rimHeight = 0.98;
  const bin = [levelRectangle(0.22, 0.24, 0.08), levelRectangle(0.29, 0.33, rimHeight)]; // outlines
  const lid = [levelRectangle(0.32, 0.36, rimHeight), levelRectangle(0.31, 0.35, 1.03), levelRectangle(0.2, 0.22, 1.1)];
  mesh.addLoft(looseMaterial, binColour, bin, { bottom: true });
  mesh.addLoft(looseMaterial, shade(binColour, 0.75), lid, { bottom: true });

  const handle = { right: [-0.26, 0.95, -0.41], left: [0.26, 0.95, -0.41] };
  mesh.addBeam(looseMaterial, black, handle.right, handle.left, 0.045);

  const wheelRadius = 0.11;
  const wheelProfile = [[-0.035, 0], [-0.035, wheelRadius], [0.035, wheelRadius], [0.035, 0]]; // [x, radius]
  for (const x of [-0.25, 0.25]) {
    const wheel = new Mesh().addLatheShape(looseMaterial, black, wheelProfile, 10);
    mesh.append(wheel.moved([x, wheelRadius, -0.24]));
  }

  // The label leans forwards like the front of the bin.
  const [right, left] = centred(0.13);
  const labelBottom = { y: 0.55, z: 0.293 };
  const labelTop = { y: 0.75, z: 0.315 };
  mesh.addFace(
    looseMaterial, white,
    [left, labelBottom.y, labelBottom.z], [left, labelTop.y, labelTop.z], [right, labelTop.y, labelTop.z], [right, labelBottom.y, labelBottom.z],
  );
  return mesh;
}

// Makes a round litter bin with a lid on two thin bars.
export function makeStreetBinMesh() {
  const mesh = new Mesh();
  addRoundShape(mesh, 12, [
    { height: 0, radius: 0.24, colour: darkSteel },
    { height: 0.08, radius: 0.27, colour: teal },
    { height: 0.62, radius: 0.29, colour: white },
    { height: 0.7, radius: 0.29, colour: teal },
    { height: 0.78, radius: 0.29, colour: black },
    { height: 0.79, radius: 0.2 },
  ]);
  for (const x of [-0.23, 0.23]) mesh.addBeam(looseMaterial, darkSteel, [x, 0.78, 0], [x, 1, 0], 0.04);
  addRoundShape(mesh, 12, [
    { height: 0.98, radius: 0.31, colour: darkSteel },
    { height: 1.04, radius: 0.28, colour: darkSteel },
    { height: 1.1, radius: 0.08 },
  ]);
  return mesh;
}

// Makes a red pillar box for letters.
export function makePostBoxMesh() {
  const mesh = new Mesh();
  addRoundShape(mesh, 14, [
    { height: 0, radius: 0.27, colour: black },
    { height: 0.16, radius: 0.25, colour: red },
    { height: 1.22, radius: 0.25, colour: red },
    { height: 1.26, radius: 0.3, colour: red },
    { height: 1.33, radius: 0.3, colour: red },
    { height: 1.42, radius: 0.2, colour: red },
    { height: 1.46, radius: 0.06 },
  ]);
  addBox(mesh, looseMaterial, black, { x: centred(0.13), y: [1.08, 1.13], z: [0.2, 0.256] });  // slot for letters
  addBox(mesh, looseMaterial, white, { x: centred(0.11), y: [0.74, 0.96], z: [0.2, 0.254] });  // sign
  addBox(mesh, looseMaterial, yellow, { x: centred(0.06), y: [0.52, 0.56], z: [0.2, 0.262] }); // handle
  return mesh;
}

// ---- Signs ----

// Makes a folding sign, like those in front of shops: two boards that lean against each other, each with a poster.
export function makeSignBoardMesh(random) {
  const firstPoster = random.integer(0, posterCount - 1);
  const mesh = new Mesh();
  mesh.append(makeSignBoardSideMesh(firstPoster).placedAt([0, 0, 0], 0));
  mesh.append(makeSignBoardSideMesh((firstPoster + 1) % posterCount).placedAt([0, 0, 0], 180));
  return mesh;
}

// Makes the board that faces +z.
function makeSignBoardSideMesh(posterIndex) {
  // Returns the corners of a rectangle on the board, `out` metres in front of it. The board leans backwards.
  const rectangle = (halfWidth, bottom, top, out = 0) => {
    const upright = uprightRectangle({ x: centred(halfWidth), y: [bottom, top], z: 0 });
    return upright.map(([x, y]) => [x, y, 0.34 - y * 0.29 + out]);
  };
  const mesh = new Mesh();
  mesh.addFace(looseMaterial, darkSteel, ...rectangle(0.5, 0.02, 1.12));
  mesh.addFace(looseMaterial, black, ...rectangle(0.5, 0.02, 1.12).reverse()); // back of the board
  mesh.addTexturedFace(looseMaterial, poster(posterIndex), ...rectangle(0.45, 0.46, 0.92, 0.008));
  mesh.addFace(looseMaterial, yellow, ...rectangle(0.45, 0.16, 0.38, 0.008)); // field below the poster
  return mesh;
}

// Makes a cloth banner between two posts. It shows either the long banner of the Grand Prix or a poster.
export function makeBannerMesh(random) {
  const mesh = new Mesh();
  const isGrandPrix = random.chance(0.4);
  const picture = isGrandPrix ? grandPrixBanner : poster(random.integer(0, posterCount - 1));
  const { halfWidth, bottom, top } = isGrandPrix ? { halfWidth: 2.6, bottom: 0.55, top: 1.2 } : { halfWidth: 1.5, bottom: 0.35, top: 1.85 };

  for (const x of [-halfWidth, halfWidth]) {
    mesh.addBeam(looseMaterial, white, [x, 0, 0], [x, top + 0.15, 0], 0.07); // post
    addBox(mesh, looseMaterial, darkSteel, { x: around(x, 0.16), y: [0, 0.06], z: centred(0.28) }, { bottom: false }); // its foot
  }
  const front = uprightRectangle({ x: centred(halfWidth), y: [bottom, top], z: 0.02 });
  for (const corners of [front, onBack(front)]) mesh.addTexturedFace(looseMaterial, picture, ...corners);
  return mesh;
}

// ---- Chair ----

// Makes a plastic chair of a café.
export function makeChairMesh(random) {
  const mesh = new Mesh();
  const chairColour = random.pick(brightColours);
  addBox(mesh, looseMaterial, chairColour, { x: centred(0.23), y: [0.43, 0.47], z: [-0.22, 0.24] }); // seat
  for (const y of [[0.6, 0.7], [0.76, 0.9]]) addBox(mesh, looseMaterial, chairColour, { x: centred(0.22), y, z: [-0.25, -0.22] }); // backrest
  for (const x of [-0.2, 0.2]) {
    const footX = x * 1.1; // the legs stand a little apart
    const frontLeg = { foot: [footX, 0, 0.24], top: [x, 0.45, 0.2] };
    const rearLeg = { foot: [footX, 0, -0.28], top: [x, 0.92, -0.24] }; // up to the top of the backrest
    mesh.addBeam(looseMaterial, white, frontLeg.foot, frontLeg.top, 0.035);
    mesh.addBeam(looseMaterial, white, rearLeg.foot, rearLeg.top, 0.035);
  }
  return mesh;
}

// ---- Party popper: a tube that leans forwards, its stand, and the paper ribbons that fly out of the tube ----

export function makePopperTubeMesh() {
  const tube = new Mesh();
  addRoundShape(tube, 10, [
    { height: -0.24, radius: 0.01, colour: violet }, // the closed lower end, which is hidden in the stand
    { height: -0.24, radius: 0.13, colour: violet },
    { height: 0.24, radius: 0.14, colour: yellow },
    { height: 0.32, radius: 0.14, colour: violet },
    { height: 0.6, radius: 0.16, colour: yellow },
    { height: 0.68, radius: 0.175, colour: yellow },
    { height: 0.681, radius: 0.13, colour: black },
    { height: 0.5, radius: 0.1 }, // the opening goes down into the tube
  ]);
  const [cosine, sine] = [0.92, 0.38]; // of about 22 degrees, by which the tube leans forwards
  const footHeight = 0.24;
  return tube.transformed(([x, y, z]) => [x, footHeight + y * cosine - z * sine, y * sine + z * cosine]);
}

export function makePopperStandMesh() {
  const mesh = new Mesh();
  const plateTop = 0.08;
  addBox(mesh, looseMaterial, darkSteel, { x: centred(0.3), y: [0, plateTop], z: centred(0.25) }, { bottom: false });
  for (const x of [-0.2, 0.2]) mesh.addBeam(looseMaterial, steel, [x, plateTop, 0], [x, 0.5, 0.05], 0.05); // holds the tube
  return mesh;
}

export function makePopperRibbonsMesh(random) {
  const mesh = new Mesh();
  const ribbonCount = 14;
  const openingOfTube = [0, 0.86, 0.27];
  for (let i = 0; i < ribbonCount; i += 1) {
    const direction = yaw([0, 1, 0.35], random.between(0, 360));
    addPaperRibbon(random, mesh, { start: openingOfTube, direction, ribbonColour: brightColours[i % brightColours.length] });
  }
  return mesh;
}

// Adds a ribbon of four pieces. Each piece flutters a little, and later ones hang down more.
function addPaperRibbon(random, mesh, { start, direction, ribbonColour }) {
  const pieceCount = 4;
  const ribbonWidth = [0.035, 0, 0.02];
  let pieceStart = start;
  for (let piece = 0; piece < pieceCount; piece += 1) {
    const flutter = [random.between(-0.06, 0.06), -0.045 * piece, random.between(-0.06, 0.06)];
    const pieceEnd = add(pieceStart, add(scale(direction, 0.13), flutter));
    mesh.addTwoSidedFace(looseMaterial, ribbonColour, pieceStart, pieceEnd, add(pieceEnd, ribbonWidth), add(pieceStart, ribbonWidth));
    pieceStart = pieceEnd;
  }
}
