// Makes the badge of a car: a letter Z that lies on the nose or on the tail.
import { Mesh } from '../../lib/mesh.mjs';
import { doubleAreaOf } from './body/outlines.mjs';
import { white } from './palette.mjs';

const halfHeight = 0.05; // metres

// The bars of the letter. 1 is half the height of the letter.
const letter = {
  upperBar: [[-1, 0.6], [-1, 1], [1, 1], [0.7, 0.6]],
  diagonal: [[0.35, 0.6], [1, 0.8], [-0.35, -0.6], [-1, -0.8]],
  lowerBar: [[-0.7, -0.6], [1, -0.6], [1, -1], [-1, -1]],
};
// The same letter with thicker bars. It lies behind the other one and looks like its border.
const border = {
  upperBar: [[-1.25, 0.35], [-1.25, 1.25], [1.3, 1.25], [1, 0.35]],
  diagonal: [[0.05, 0.6], [1.3, 0.8], [-0.05, -0.6], [-1.3, -0.8]],
  lowerBar: [[-1, -0.35], [1.25, -0.35], [1.25, -1.25], [-1.3, -1.25]],
};

// Returns a badge at a height on the nose (`direction` 1) or on the tail (-1). `surfaceAt` finds points on the car's body.
export function badgeMesh(surfaceAt, height, direction) {
  // Returns the position of a point of the letter, `out` metres in front of the surface.
  const pointAt = ([letterX, letterY], out) => {
    const x = letterX * halfHeight;
    const y = height + letterY * halfHeight;
    const [, , z] = surfaceAt('front', [Math.abs(x) + 0.002, y], direction);
    return [-x * direction, y, z + out * direction];
  };
  const mesh = new Mesh();
  const addBars = (bars, slot, out) => {
    for (const bar of Object.values(bars)) {
      const corners = bar.map((point) => pointAt(point, out));
      mesh.addFace(slot, white, ...facingOutwards(corners, direction));
    }
  };

  // Chrome mirrors the bright sky. On a white nose, parts of the letter would be invisible without the border.
  const isOnNose = direction > 0;
  if (isOnNose) addBars(border, 'dark', 0.007);
  addBars(letter, 'chrome', 0.011);
  return mesh;
}

// Returns the corners of a face in the order in which it can be seen from outside the car.
function facingOutwards(corners, direction) {
  const [a, b, c] = corners;
  const isFacingInwards = doubleAreaOf(a, b, c) * direction < 0;
  return isFacingInwards ? [...corners].reverse() : corners;
}
