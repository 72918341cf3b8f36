// The arms and legs of a person, hanging straight down from their joints. Both sides have the same shape, except hands.
import { Mesh } from '../../lib/mesh.mjs';
import { colour, shade } from '../../lib/vector.mjs';
import { makeTubeMesh } from './tube.mjs';

const soleColour = shade(colour('#F7F2EA'), 0.92);

// ---- arms ----

const sleevesByTop = { tank: 'none', tshirt: 'short', striped: 'short', shirt: 'short' };
const sleeveLengthOf = (top) => sleevesByTop[top.kind] ?? 'long';
export const hasLongSleeves = (top) => sleeveLengthOf(top) === 'long';
const armThicknessOf = (isWoman) => (isWoman ? 0.84 : 1);

export function makeUpperArmMesh({ isWoman, skin, top }) {
  const sleeveColour = colour(top.colour);
  const skinColour = colour(skin);
  const sleeves = sleeveLengthOf(top);
  const shortSleeveEnd = -0.17; // height
  const isCovered = (height) => sleeves === 'long' || (sleeves === 'short' && height >= shortSleeveEnd);

  const ring = (height, radius, ringColour = isCovered(height) ? sleeveColour : skinColour) => {
    const thickness = (isCovered(height) ? 1.12 : 1) * armThicknessOf(isWoman);
    return { height, radiusX: radius * thickness, radiusZ: radius * thickness * 1.04, colour: ringColour };
  };
  // Two rings at nearly the same height make the edge of a short sleeve, which stands off the arm.
  const middle = sleeves === 'short' ? [ring(-0.171, 0.04), ring(-0.169, 0.044, skinColour)] : [ring(-0.17, 0.042)];
  const elbow = [ring(-0.305, 0.022), ring(-0.28, 0.036)];
  const shoulder = [ring(-0.08, 0.047), ring(-0.02, 0.05), ring(0.022, 0.04), ring(0.04, 0.018)];
  return makeTubeMesh(sleeveColour, [...elbow, ...middle, ...shoulder], { sides: 6 });
}

// Returns a forearm with its hand. `side` is -1 for the left and 1 for the right one.
export function makeForearmMesh({ isWoman, skin, top, gloves }, side) {
  const armColour = colour(hasLongSleeves(top) ? top.colour : skin);
  const sleeveThickness = hasLongSleeves(top) ? 1.15 : 1;
  const ring = (height, armRadius) => {
    const radius = armRadius * armThicknessOf(isWoman) * sleeveThickness;
    return { height, radiusX: radius, radiusZ: radius };
  };
  const wrist = [ring(-0.24, 0.026), ring(-0.2, 0.029)];
  const elbow = [ring(-0.07, 0.04), ring(0, 0.038), ring(0.03, 0.022)];
  const forearm = makeTubeMesh(armColour, [...wrist, ...elbow], { sides: 6 });
  return forearm.append(makeHandMesh(colour(gloves ?? skin), side));
}

// Returns a half-closed hand whose palm looks towards the body. The four fingers are one piece.
function makeHandMesh(handColour, side) {
  const mesh = makeTubeMesh(handColour, [
    { height: -0.4, radiusX: 0.011, radiusZ: 0.022, forward: 0.022 }, // finger tips
    { height: -0.36, radiusX: 0.015, radiusZ: 0.034, forward: 0.012 },
    { height: -0.295, radiusX: 0.017, radiusZ: 0.037, forward: 0.004 },
    { height: -0.25, radiusX: 0.019, radiusZ: 0.025 }, // wrist
    { height: -0.22, radiusX: 0.022, radiusZ: 0.024 },
  ], { sides: 6 });
  const thumb = { root: [-side * 0.006, -0.275, 0.028], tip: [-side * 0.022, -0.325, 0.056], thickness: 0.019 };
  return mesh.addBeam('body', handColour, thumb.root, thumb.tip, thumb.thickness);
}

// Returns a phone in the right hand, in the frame of the forearm.
export function makePhoneMesh() {
  const phone = new Mesh().addBox('body', colour('#22202B'), [-0.045, -0.385, 0.012], [-0.033, -0.285, 0.082]);
  // The edges of the screen, which looks towards the body
  const x = -0.0455; // half a millimetre outside the phone
  const bottom = -0.378;
  const top = -0.292;
  const rear = 0.018;
  const front = 0.076;
  return phone.addFace('body', colour('#9FD8FF'), [x, top, rear], [x, top, front], [x, bottom, front], [x, bottom, rear]);
}

// ---- legs ----

const knee = [{ height: -0.475, radiusX: 0.03, radiusZ: 0.032, forward: 0.006 }, { height: -0.43, radiusX: 0.05, radiusZ: 0.054, forward: 0.004 }];

export function makeThighMesh(look) {
  return /skirt|dress/.test(look.bottom.kind) ? makeThighInSkirtMesh(look) : makeThighInTrousersMesh(look);
}

// Returns a thigh with half of the skirt. The halves move with the legs when the person sits down.
function makeThighInSkirtMesh({ skin, bottom }) {
  const thigh = makeTubeMesh(colour(skin), [...knee, { height: -0.2, radiusX: 0.07, radiusZ: 0.075 }], { hasEnds: false });
  const halfSkirt = makeTubeMesh(colour(bottom.colour), [
    { height: -0.31, radiusX: 0.128, radiusZ: 0.15, forward: 0.005 },
    { height: -0.15, radiusX: 0.118, radiusZ: 0.135 },
    { height: 0, radiusX: 0.1, radiusZ: 0.11 },
    { height: 0.06, radiusX: 0.05, radiusZ: 0.06 },
  ]);
  return thigh.append(halfSkirt);
}

// Returns a thigh in trousers or shorts.
function makeThighInTrousersMesh({ isWoman, skin, bottom }) {
  const skinColour = colour(skin);
  const clothColour = colour(bottom.colour);
  const kneeColour = bottom.kind === 'trousers' ? clothColour : skinColour;
  const width = isWoman ? 1.02 : 1;
  const edgeOfShorts = [
    { height: -0.301, radiusX: 0.058, radiusZ: 0.063, colour: skinColour },
    { height: -0.299, radiusX: 0.074, radiusZ: 0.08, colour: skinColour },
  ];
  const middle = bottom.kind === 'shorts' ? edgeOfShorts : [{ height: -0.3, radiusX: 0.063, radiusZ: 0.068, colour: kneeColour }];
  return makeTubeMesh(clothColour, [
    ...knee.map((ring) => ({ ...ring, colour: kneeColour })),
    ...middle,
    { height: -0.12, radiusX: 0.081 * width, radiusZ: 0.09 },
    { height: 0, radiusX: 0.086 * width, radiusZ: 0.098, forward: -0.006 },
    { height: 0.06, radiusX: 0.05, radiusZ: 0.06 },
  ]);
}

export function makeShinMesh({ skin, bottom }) {
  const hasTrousers = bottom.kind === 'trousers';
  const legColour = colour(hasTrousers ? bottom.colour : skin);
  const width = hasTrousers ? 1.14 : 1;
  return makeTubeMesh(legColour, [
    { height: -0.41, radiusX: 0.038 * width, radiusZ: 0.042 * width, forward: -0.004 },
    { height: -0.3, radiusX: 0.041 * width, radiusZ: 0.044 * width, forward: -0.006 },
    { height: -0.13, radiusX: 0.051 * width, radiusZ: 0.058 * width, forward: -0.012 }, // calf
    { height: 0, radiusX: 0.049 * width, radiusZ: 0.053 * width, forward: 0.002 },
    { height: 0.04, radiusX: 0.03, radiusZ: 0.034, forward: 0.004 },
  ], { sides: 6 });
}

export function makeFootMesh({ shoes }) {
  // Returns a level outline of the shoe: its left side from the heel to the toe, and then its right side back to the heel.
  // `heel` and `toe` are the z of the shoe's ends.
  const outline = ({ height, heel, toe, halfWidth }) => {
    const leftSide = [
      [-halfWidth * 0.75, height, heel], [-halfWidth * 0.8, height, heel + 0.08],
      [-halfWidth, height, toe - 0.08], [-halfWidth * 0.55, height, toe],
    ];
    const rightSide = leftSide.map(([x, y, z]) => [-x, y, z]).reverse();
    return [...leftSide, ...rightSide];
  };
  const sole = [
    { height: -0.08, heel: -0.068, toe: 0.19, halfWidth: 0.046 },
    { height: -0.06, heel: -0.072, toe: 0.194, halfWidth: 0.049 },
  ];
  const upper = [
    { height: -0.06, heel: -0.07, toe: 0.19, halfWidth: 0.047 },
    { height: -0.025, heel: -0.066, toe: 0.165, halfWidth: 0.043 },
    { height: 0.015, heel: -0.056, toe: 0.075, halfWidth: 0.036 },
  ];
  return new Mesh()
    .addLoft('body', soleColour, sole.map(outline), { top: false, bottom: true })
    .addLoft('body', colour(shoes), upper.map(outline));
}
