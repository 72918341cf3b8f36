// The head of a person: skull, face, hair, hat, glasses and beard. Its joint is at the top of the neck; the face looks
// towards +z.
import { colour, mix, shade } from '../../lib/vector.mjs';
import { ellipse, tube } from './tube.mjs';

const dark = colour('#22202B');
const white = colour('#F7F2EA');
const lipRed = colour('#C8413C');

export function headOf({ skin, isWoman, hair, hat, glasses, beard }) {
  if (hat?.kind === 'helmet') return hats.helmet(colour(hat.colour));

  const skinColour = colour(skin);
  const hairColour = hair.colour && colour(hair.colour); // undefined for a bald head
  const mesh = skullOf(skinColour, isWoman);
  addFace(mesh, { skinColour, hairColour, isWoman });
  if (beard) mesh.append(beardOf(hairColour));
  addHair(mesh, hair.style, hairColour);
  if (hat) mesh.append(hats[hat.kind](colour(hat.colour)));
  if (glasses) addGlasses(mesh);
  return mesh;
}

function skullOf(skinColour, isWoman) {
  const jawWidth = isWoman ? 0.9 : 1;
  return tube(skinColour, [
    { height: 0.015, radiusX: 0.03 * jawWidth, radiusZ: 0.035, forward: 0.035 }, // chin
    { height: 0.04, radiusX: 0.055 * jawWidth, radiusZ: 0.06, forward: 0.024 },
    { height: 0.09, radiusX: 0.071 * jawWidth, radiusZ: 0.079, forward: 0.012 },
    { height: 0.17, radiusX: 0.079, radiusZ: 0.091, forward: 0.002 }, // eyebrows
    { height: 0.24, radiusX: 0.072, radiusZ: 0.085 },
    { height: 0.28, radiusX: 0.04, radiusZ: 0.05 }, // crown
  ]);
}

// ---- the face ----

// Adds a rectangle that looks ahead, as the front one of the head's eight sides does. The higher its `z`, the further it
// lies in front.
function addToFace(mesh, rectangleColour, { x = 0, y, halfWidth, halfHeight, z }) {
  mesh.addFace('body', rectangleColour,
    [x + halfWidth, y - halfHeight, z], [x + halfWidth, y + halfHeight, z],
    [x - halfWidth, y + halfHeight, z], [x - halfWidth, y - halfHeight, z]);
}

function addFace(mesh, { skinColour, hairColour, isWoman }) {
  const browColour = hairColour ? shade(hairColour, 0.8) : shade(skinColour, 0.45);
  const earColour = shade(skinColour, 0.95);
  for (const side of [-1, 1]) {
    addToFace(mesh, white, { x: side * 0.031, y: 0.148, halfWidth: 0.0145, halfHeight: 0.0095, z: 0.0895 }); // eye
    addToFace(mesh, dark, { x: side * 0.029, y: 0.148, halfWidth: 0.0075, halfHeight: 0.0095, z: 0.091 }); // iris
    addToFace(mesh, browColour, { x: side * 0.032, y: 0.172, halfWidth: 0.017, halfHeight: isWoman ? 0.003 : 0.0045, z: 0.0895 });
    mesh.addBox('body', earColour, [side * 0.08 - 0.009, 0.115, -0.015], [side * 0.08 + 0.009, 0.165, 0.015]);
  }
  const mouthColour = shade(mix(skinColour, lipRed, isWoman ? 0.75 : 0.35), 0.9);
  addToFace(mesh, mouthColour, { y: 0.074, halfWidth: isWoman ? 0.018 : 0.021, halfHeight: 0.0045, z: 0.0885 });
  addNose(mesh, skinColour);
}

function addNose(mesh, skinColour) {
  const left = [-0.012, 0.1, 0.085];
  const bridge = [0, 0.145, 0.087];
  const right = [0.012, 0.1, 0.085];
  const tip = [0, 0.102, 0.109];
  mesh.addFace('body', shade(skinColour, 0.97), tip, bridge, left);
  mesh.addFace('body', skinColour, right, bridge, tip);
  mesh.addFace('body', shade(skinColour, 0.8), right, tip, left);
}

function beardOf(hairColour) {
  const mouthHalfWidth = 0.03;
  const chinHeight = 0.06;
  return tube(hairColour, [
    { height: 0.005, radiusX: 0.035, radiusZ: 0.042, forward: 0.037 },
    { height: 0.035, radiusX: 0.06, radiusZ: 0.067, forward: 0.026 },
    { height: 0.085, radiusX: 0.076, radiusZ: 0.083, forward: 0.014 },
    { height: 0.12, radiusX: 0.078, radiusZ: 0.083, forward: 0.006 },
  ], { hasEnds: false, coversPoint: ([x, y, z]) => z > 0 && (y < chinHeight || Math.abs(x) > mouthHalfWidth) });
}

function addGlasses(mesh) {
  for (const side of [-1, 1]) {
    addToFace(mesh, dark, { x: side * 0.033, y: 0.148, halfWidth: 0.026, halfHeight: 0.016, z: 0.0975 }); // lens
    mesh.addBeam('body', dark, [side * 0.06, 0.152, 0.092], [side * 0.085, 0.152, 0], 0.007); // side arm
  }
  addToFace(mesh, dark, { y: 0.153, halfWidth: 0.01, halfHeight: 0.004, z: 0.097 }); // bridge
}

// ---- hair ----

// `hairline` is the height above which hair also covers the front of the head. Below it, the face is free.
const shortHair = {
  hairline: 0.22,
  rings: [
    { height: 0.1, radiusX: 0.074, radiusZ: 0.06, forward: -0.033 },
    { height: 0.19, radiusX: 0.085, radiusZ: 0.095, forward: -0.006 },
    { height: 0.25, radiusX: 0.079, radiusZ: 0.091, forward: 0.001 },
    { height: 0.293, radiusX: 0.047, radiusZ: 0.06, forward: 0.002 },
  ],
};
const hairStyles = {
  short: shortHair,
  long: {
    hairline: 0.212,
    rings: [
      { height: -0.1, radiusX: 0.07, radiusZ: 0.03, forward: -0.075 },
      { height: -0.02, radiusX: 0.098, radiusZ: 0.06, forward: -0.05 },
      { height: 0.12, radiusX: 0.098, radiusZ: 0.075, forward: -0.03 },
      { height: 0.2, radiusX: 0.092, radiusZ: 0.102, forward: -0.008 },
      { height: 0.26, radiusX: 0.084, radiusZ: 0.098 },
      { height: 0.298, radiusX: 0.05, radiusZ: 0.06 },
    ],
  },
  bob: {
    hairline: 0.212,
    rings: [
      { height: 0.03, radiusX: 0.09, radiusZ: 0.07, forward: -0.03 },
      { height: 0.12, radiusX: 0.101, radiusZ: 0.08, forward: -0.025 },
      { height: 0.2, radiusX: 0.094, radiusZ: 0.102, forward: -0.008 },
      { height: 0.26, radiusX: 0.086, radiusZ: 0.098 },
      { height: 0.298, radiusX: 0.05, radiusZ: 0.06 },
    ],
  },
  curly: {
    hairline: 0.225,
    rings: [
      { height: 0.08, radiusX: 0.092, radiusZ: 0.07, forward: -0.04 },
      { height: 0.17, radiusX: 0.111, radiusZ: 0.11, forward: -0.018 },
      { height: 0.255, radiusX: 0.11, radiusZ: 0.113, forward: -0.006 },
      { height: 0.31, radiusX: 0.078, radiusZ: 0.08, forward: -0.004 },
      { height: 0.33, radiusX: 0.036, radiusZ: 0.036, forward: -0.004 },
    ],
  },
  shaved: {
    hairline: 0.22,
    rings: [
      { height: 0.13, radiusX: 0.079, radiusZ: 0.07, forward: -0.026 },
      { height: 0.2, radiusX: 0.083, radiusZ: 0.096, forward: -0.005 },
      { height: 0.25, radiusX: 0.077, radiusZ: 0.091 },
      { height: 0.283, radiusX: 0.045, radiusZ: 0.055 },
    ],
  },
  tail: {
    ...shortHair,
    tiedRings: [ // hangs down behind the head
      { height: -0.02, radiusX: 0.012, radiusZ: 0.012, forward: -0.17 },
      { height: 0.08, radiusX: 0.034, radiusZ: 0.03, forward: -0.165 },
      { height: 0.19, radiusX: 0.03, radiusZ: 0.028, forward: -0.135 },
      { height: 0.23, radiusX: 0.022, radiusZ: 0.022, forward: -0.1 },
    ],
  },
  bun: {
    ...shortHair,
    tiedRings: [ // sits on the back of the head
      { height: 0.24, radiusX: 0.02, radiusZ: 0.02, forward: -0.08 },
      { height: 0.27, radiusX: 0.045, radiusZ: 0.045, forward: -0.08 },
      { height: 0.315, radiusX: 0.045, radiusZ: 0.045, forward: -0.075 },
      { height: 0.345, radiusX: 0.02, radiusZ: 0.02, forward: -0.07 },
    ],
  },
};

function addHair(mesh, style, hairColour) {
  if (style === 'none') return;
  const { rings, hairline, tiedRings } = hairStyles[style];
  const faceStart = 0.03; // z; everything in front of it belongs to the face
  mesh.append(tube(hairColour, rings, { hasEnds: false, coversPoint: ([, y, z]) => z < faceStart || y > hairline }));
  mesh.addFace('body', hairColour, ...ellipse(rings.at(-1), 8)); // closes the top
  if (tiedRings) mesh.append(tube(hairColour, tiedRings, { sides: 6 }));
}

// ---- hats ----

const hats = {
  cap(hatColour) {
    const mesh = tube(hatColour, [
      { height: 0.2, radiusX: 0.092, radiusZ: 0.106 },
      { height: 0.26, radiusX: 0.088, radiusZ: 0.1 },
      { height: 0.305, radiusX: 0.05, radiusZ: 0.06, forward: -0.005 },
    ]);
    const peak = [[-0.07, 0.212, 0.085], [-0.055, 0.2, 0.175], [0.055, 0.2, 0.175], [0.07, 0.212, 0.085]];
    return mesh.addTwoSidedFace('body', shade(hatColour, 0.85), ...peak);
  },
  straw(hatColour) {
    const crown = tube(hatColour, [
      { height: 0.215, radiusX: 0.095, radiusZ: 0.105 },
      { height: 0.24, radiusX: 0.094, radiusZ: 0.104, colour: dark }, // ribbon
      { height: 0.31, radiusX: 0.078, radiusZ: 0.086 },
    ]);
    const brim = tube(shade(hatColour, 0.95), [
      { height: 0.198, radiusX: 0.19, radiusZ: 0.2 },
      { height: 0.222, radiusX: 0.093, radiusZ: 0.103 },
    ], { sides: 10 });
    return crown.append(brim);
  },
  beanie: (hatColour) => tube(hatColour, [
    { height: 0.185, radiusX: 0.093, radiusZ: 0.107, forward: -0.002 },
    { height: 0.225, radiusX: 0.096, radiusZ: 0.11, forward: -0.002, colour: shade(hatColour, 0.8) }, // turned-up edge
    { height: 0.29, radiusX: 0.075, radiusZ: 0.085, forward: -0.006 },
    { height: 0.33, radiusX: 0.03, radiusZ: 0.035, forward: -0.01 },
  ]),
  helmet(hatColour) {
    const shell = tube(hatColour, [
      { height: -0.01, radiusX: 0.078, radiusZ: 0.088 },
      { height: 0.04, radiusX: 0.108, radiusZ: 0.122, forward: 0.005 },
      { height: 0.14, radiusX: 0.117, radiusZ: 0.134 },
      { height: 0.22, radiusX: 0.103, radiusZ: 0.118 },
      { height: 0.268, radiusX: 0.055, radiusZ: 0.065, forward: -0.005 },
    ]);
    const visor = tube(dark, [
      { height: 0.09, radiusX: 0.114, radiusZ: 0.132, forward: 0.01 },
      { height: 0.135, radiusX: 0.121, radiusZ: 0.14, forward: 0.006 },
      { height: 0.18, radiusX: 0.115, radiusZ: 0.13, forward: 0.006 },
    ], { hasEnds: false, coversPoint: ([, , z]) => z > 0.03 });
    const stripe = [[0.02, 0.196, 0.118], [0.02, 0.272, 0.02], [-0.02, 0.272, 0.02], [-0.02, 0.196, 0.118]];
    return shell.append(visor).addFace('body', white, ...stripe);
  },
};
