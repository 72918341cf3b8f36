// The hips and the chest of a person, with the clothes on them.
import { Mesh } from '../../lib/mesh.mjs';
import { along, colour, shade } from '../../lib/vector.mjs';
import { makeTubeMesh } from './tube.mjs';

const white = colour('#F7F2EA');
const hasSkirt = (bottom) => /skirt|dress/.test(bottom.kind);

export function makeHipsMesh({ isWoman, bottom, top }) {
  const bottomColour = colour(bottom.colour);
  const topColour = colour(top.colour);
  const width = isWoman ? 1.06 : 1;
  const mesh = makeTubeMesh(bottomColour, [
    { height: -0.11, radiusX: 0.07, radiusZ: 0.07 }, // crotch
    { height: -0.05, radiusX: 0.155 * width, radiusZ: 0.105, forward: -0.005 },
    { height: 0.03, radiusX: 0.165 * width, radiusZ: 0.115, forward: -0.008 },
    { height: 0.1, radiusX: 0.145 * width, radiusZ: 0.1 },
    { height: 0.17, radiusX: 0.12, radiusZ: 0.085, colour: topColour }, // waist
  ]);
  if (hasSkirt(bottom)) mesh.append(makeTubeMesh(bottomColour, [
    { height: -0.13, radiusX: 0.205, radiusZ: 0.158 },
    { height: 0, radiusX: 0.188, radiusZ: 0.13 },
    { height: 0.12, radiusX: 0.145, radiusZ: 0.102 },
  ], { hasEnds: false }));

  const hangsOverHips = /shirt|hoodie|jacket/.test(top.kind);
  if (hangsOverHips) mesh.append(makeTubeMesh(topColour, [
    { height: -0.02, radiusX: 0.2 * width, radiusZ: 0.142, forward: -0.004 },
    { height: 0.08, radiusX: 0.172 * width, radiusZ: 0.122 },
    { height: 0.17, radiusX: 0.14, radiusZ: 0.1 },
  ], { hasEnds: false }));
  return mesh;
}

// Parts of the clothes on the chest, from below to above.
const shirtInOpenJacket = [
  { height: -0.05, halfWidth: 0.035 }, { height: 0.04, halfWidth: 0.035 }, { height: 0.16, halfWidth: 0.038 },
  { height: 0.25, halfWidth: 0.042 }, { height: 0.34, halfWidth: 0.046 }, { height: 0.42, halfWidth: 0.05 },
];
const shirtInSuit = [
  { height: 0.16, halfWidth: 0.002 }, { height: 0.25, halfWidth: 0.018 }, { height: 0.34, halfWidth: 0.036 }, { height: 0.42, halfWidth: 0.046 },
];
const tie = [
  { height: 0.18, halfWidth: 0.006 }, { height: 0.25, halfWidth: 0.011 }, { height: 0.34, halfWidth: 0.012 }, { height: 0.42, halfWidth: 0.014 },
];
const hoodOnBack = [
  { height: 0.36, radiusX: 0.11, radiusZ: 0.075, forward: -0.07 },
  { height: 0.43, radiusX: 0.115, radiusZ: 0.08, forward: -0.075 },
  { height: 0.47, radiusX: 0.08, radiusZ: 0.05, forward: -0.06 },
];

export function makeChestMesh({ isWoman, skin, top }) {
  const topColour = colour(top.colour);
  const secondColour = colour(top.second ?? top.colour);
  const skinColour = colour(skin);
  const rings = chestRings({ isWoman, top, topColour, secondColour, skinColour });
  const mesh = makeTubeMesh(topColour, rings);

  if (top.kind === 'jacket') mesh.append(makeFrontStripMesh(rings, secondColour, shirtInOpenJacket));
  if (top.kind === 'hoodie') mesh.append(makeTubeMesh(shade(topColour, 0.85), hoodOnBack));
  if (top.kind === 'tank') addStraps(mesh, topColour);
  if (top.kind === 'suit') {
    const tieThickness = 0.004;
    mesh.append(makeFrontStripMesh(rings, white, shirtInSuit));
    mesh.append(makeFrontStripMesh(rings, secondColour, tie, tieThickness));
  }
  return mesh;
}

function chestRings({ isWoman, top, topColour, secondColour, skinColour }) {
  const width = isWoman ? 0.92 : 1;
  const bust = isWoman ? 0.022 : 0; // metres
  const stripeColour = top.kind === 'striped' ? secondColour : topColour;
  const shoulderColour = top.kind === 'tank' ? skinColour : topColour;
  return [
    { height: -0.05, radiusX: 0.125, radiusZ: 0.09 }, // waist
    { height: 0.04, radiusX: 0.132 * width, radiusZ: 0.094, forward: 0.002 },
    { height: 0.16, radiusX: 0.158 * width, radiusZ: 0.108 + bust * 0.4, forward: 0.006 + bust * 0.5 },
    { height: 0.25, radiusX: 0.172 * width, radiusZ: 0.113 + bust, forward: 0.004 + bust * 0.6, colour: stripeColour },
    { height: 0.34, radiusX: 0.176 * width, radiusZ: 0.1 },
    { height: 0.395, radiusX: 0.158 * width, radiusZ: 0.08, forward: -0.004, colour: shoulderColour },
    { height: 0.435, radiusX: 0.075, radiusZ: 0.064, forward: -0.006, colour: shoulderColour },
    { height: 0.455, radiusX: 0.052, radiusZ: 0.054, colour: skinColour }, // neck
    { height: 0.53, radiusX: 0.05, radiusZ: 0.052, forward: 0.008, colour: skinColour },
  ];
}

// Returns a strip of cloth down the middle of the chest, just in front of its surface. `widths` runs from below to above.
function makeFrontStripMesh(rings, stripColour, widths, distance = 0) {
  const gap = 0.004; // between the chest and the strip
  const flatSide = Math.cos(Math.PI / 8); // the chest has eight flat sides, whose middles are nearer than its corners
  const surface = rings.map(({ height, radiusZ, forward = 0 }) => [height, radiusZ * flatSide + forward]);
  const frontAt = (height) => along(surface, height) + gap + distance;

  const mesh = new Mesh();
  const edgeAt = (side, { height, halfWidth }) => [side * halfWidth, height, frontAt(height)];
  for (let i = 0; i + 1 < widths.length; i += 1) {
    const lower = widths[i];
    const upper = widths[i + 1];
    mesh.addFace('body', stripColour, edgeAt(1, lower), edgeAt(1, upper), edgeAt(-1, upper), edgeAt(-1, lower));
  }
  return mesh;
}

// Adds the straps of a tank top, which run over the shoulders.
function addStraps(mesh, strapColour) {
  const strapWidth = 0.035;
  for (const side of [-1, 1]) {
    const front = [side * 0.09, 0.33, 0.093];
    const shoulder = [side * 0.085, 0.43, 0];
    const back = [side * 0.09, 0.33, -0.093];
    mesh.addBeam('body', strapColour, front, shoulder, strapWidth);
    mesh.addBeam('body', strapColour, shoulder, back, strapWidth);
  }
}
