// Loose objects of city streets. See ../loose.mjs for the coordinates that all loose objects use.
import { Mesh } from '../../../lib/mesh.mjs';
import { add, colour, scale, shade, yaw } from '../../../lib/vector.mjs';
import { banner as grandPrixBanner, poster, posterCount } from '../posters.mjs';
import { addBox, around, centred, levelRectangle } from '../shapes.mjs';
import { addRoundShape, black, brightColours, darkSteel, material, red, steel, teal, violet, white, yellow } from './parts.mjs';

// ---- Bins and boxes ----

// Makes a large rubbish bin on two wheels. The wheels and the handle are at the back.
export function wheelieBin(random) {
  const binColour = random.pick(['#2E8F63', '#3F6FD9', '#55597A', '#D9A02E'].map(colour));
  const mesh = new Mesh();
  mesh.addLoft(material, binColour, [levelRectangle(0.22, 0.24, 0.08), levelRectangle(0.29, 0.33, 0.98)], { bottom: true });
  mesh.addLoft(material, shade(binColour, 0.75), [levelRectangle(0.32, 0.36, 0.98), levelRectangle(0.31, 0.35, 1.03), levelRectangle(0.2, 0.22, 1.1)], { bottom: true }); // lid
  mesh.addBeam(material, black, [-0.26, 0.95, -0.41], [0.26, 0.95, -0.41], 0.045); // handle

  const wheelProfile = [[0.035, 0], [0.035, 0.11], [-0.035, 0.11], [-0.035, 0]]; // [x, radius]
  for (const x of [-0.25, 0.25]) mesh.append(new Mesh().addLatheShape(material, black, wheelProfile, 10).moved([x, 0.11, -0.24]));
  mesh.addFace(material, white, [0.13, 0.55, 0.293], [0.13, 0.75, 0.315], [-0.13, 0.75, 0.315], [-0.13, 0.55, 0.293]); // label
  return mesh;
}

// Makes a round litter bin with a lid on two thin bars.
export function streetBin() {
  const mesh = new Mesh();
  addRoundShape(mesh, 12, [
    { height: 0, radius: 0.24, colour: darkSteel },
    { height: 0.08, radius: 0.27, colour: teal },
    { height: 0.62, radius: 0.29, colour: white },
    { height: 0.7, radius: 0.29, colour: teal },
    { height: 0.78, radius: 0.29, colour: black },
    { height: 0.79, radius: 0.2 },
  ]);
  for (const x of [-0.23, 0.23]) mesh.addBeam(material, darkSteel, [x, 0.78, 0], [x, 1, 0], 0.04);
  addRoundShape(mesh, 12, [
    { height: 0.98, radius: 0.31, colour: darkSteel },
    { height: 1.04, radius: 0.28, colour: darkSteel },
    { height: 1.1, radius: 0.08 },
  ]);
  return mesh;
}

// Makes a red pillar box for letters.
export function postBox() {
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
  addBox(mesh, material, black, { x: centred(0.13), y: [1.08, 1.13], z: [0.2, 0.256] });  // slot for letters
  addBox(mesh, material, white, { x: centred(0.11), y: [0.74, 0.96], z: [0.2, 0.254] });  // sign
  addBox(mesh, material, yellow, { x: centred(0.06), y: [0.52, 0.56], z: [0.2, 0.262] }); // handle
  return mesh;
}

// ---- Signs ----

// Makes a folding sign, like those in front of shops: two boards that lean against each other, each with a poster.
export function signBoard(random) {
  const mesh = new Mesh();
  const firstPoster = random.integer(0, posterCount - 1);
  [0, 180].forEach((turn, i) => {
    // Returns the corners of a rectangle on the board, `out` metres in front of it.
    const rectangle = (halfWidth, bottom, top, out = 0) => {
      const corners = [[halfWidth, bottom], [halfWidth, top], [-halfWidth, top], [-halfWidth, bottom]];
      return corners.map(([x, y]) => yaw([x, y, 0.34 - y * 0.29 + out], turn));
    };
    mesh.addFace(material, darkSteel, ...rectangle(0.5, 0.02, 1.12));
    mesh.addFace(material, black, ...rectangle(-0.5, 0.02, 1.12, -0.02)); // back of the board; the negative width turns the face round
    mesh.addTexturedFace(material, poster((firstPoster + i) % posterCount), ...rectangle(0.45, 0.46, 0.92, 0.008));
    mesh.addFace(material, yellow, ...rectangle(0.45, 0.16, 0.38, 0.008));
  });
  return mesh;
}

// Makes a cloth banner between two posts. It shows either the long banner of the Grand Prix or a poster.
export function banner(random) {
  const mesh = new Mesh();
  const isGrandPrix = random.chance(0.4);
  const picture = isGrandPrix ? grandPrixBanner : poster(random.integer(0, posterCount - 1));
  const { halfWidth, bottom, top } = isGrandPrix ? { halfWidth: 2.6, bottom: 0.55, top: 1.2 } : { halfWidth: 1.5, bottom: 0.35, top: 1.85 };

  for (const x of [-halfWidth, halfWidth]) {
    mesh.addBeam(material, white, [x, 0, 0], [x, top + 0.15, 0], 0.07);
    addBox(mesh, material, darkSteel, { x: around(x, 0.16), y: [0, 0.06], z: centred(0.28) }, { bottom: false });
  }
  const corners = [[halfWidth, bottom], [halfWidth, top], [-halfWidth, top], [-halfWidth, bottom]];
  for (const side of [1, -1]) mesh.addTexturedFace(material, picture, ...corners.map(([x, y]) => [x * side, y, 0.02 * side]));
  return mesh;
}

// ---- Chair ----

// Makes a plastic chair of a café.
export function chair(random) {
  const mesh = new Mesh();
  const chairColour = random.pick(brightColours);
  addBox(mesh, material, chairColour, { x: centred(0.23), y: [0.43, 0.47], z: [-0.22, 0.24] });
  for (const y of [[0.6, 0.7], [0.76, 0.9]]) addBox(mesh, material, chairColour, { x: centred(0.22), y, z: [-0.25, -0.22] }); // backrest
  for (const x of [-0.2, 0.2]) {
    mesh.addBeam(material, white, [x * 1.1, 0, 0.24], [x, 0.45, 0.2], 0.035);     // front leg
    mesh.addBeam(material, white, [x * 1.1, 0, -0.28], [x, 0.92, -0.24], 0.035); // rear leg, up to the top of the backrest
  }
  return mesh;
}

// ---- Party popper: a tube that leans forwards, its stand, and the paper ribbons that fly out of the tube ----

export function popperTube() {
  const tube = new Mesh();
  addRoundShape(tube, 10, [
    { height: 0, radius: 0.13, colour: violet },
    { height: 0.24, radius: 0.14, colour: yellow },
    { height: 0.32, radius: 0.14, colour: violet },
    { height: 0.6, radius: 0.16, colour: yellow },
    { height: 0.68, radius: 0.175, colour: yellow },
    { height: 0.681, radius: 0.13, colour: black },
    { height: 0.5, radius: 0.1 }, // the opening goes down into the tube
  ]);
  // Leans it forwards by about 22 degrees
  return tube.transformed(([x, y, z]) => [x, 0.24 + y * 0.92 - z * 0.38, y * 0.38 + z * 0.92]);
}

export function popperStand() {
  const mesh = new Mesh();
  addBox(mesh, material, darkSteel, { x: centred(0.3), y: [0, 0.08], z: centred(0.25) }, { bottom: false });
  for (const x of [-0.2, 0.2]) mesh.addBeam(material, steel, [x, 0.08, 0], [x, 0.5, 0.05], 0.05);
  return mesh;
}

export function popperRibbons(random) {
  const mesh = new Mesh();
  const ribbonCount = 14;
  const pieceCount = 4; // of each ribbon
  const opening = [0, 0.86, 0.27]; // of the tube
  const ribbonWidth = [0.035, 0, 0.02];
  for (let i = 0; i < ribbonCount; i += 1) {
    const direction = yaw([0, 1, 0.35], random.between(0, 360));
    const ribbonColour = brightColours[i % brightColours.length];
    let start = opening;
    for (let piece = 0; piece < pieceCount; piece += 1) {
      const flutter = [random.between(-0.06, 0.06), -0.045 * piece, random.between(-0.06, 0.06)];
      const end = add(start, add(scale(direction, 0.13), flutter));
      mesh.addTwoSidedFace(material, ribbonColour, start, end, add(end, ribbonWidth), add(start, ribbonWidth));
      start = end;
    }
  }
  return mesh;
}
