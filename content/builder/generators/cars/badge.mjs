// Makes the badge of a car: a letter Z that lies on the nose or on the tail.
import { Mesh } from '../../lib/mesh.mjs';
import { doubleAreaOf } from './body/outlines.mjs';
import { white } from './palette.mjs';

const halfHeight = 0.05; // metres

// The upper bar, the diagonal and the lower bar of the letter. 1 is half the height of the letter.
const letter = [
  [[-1, 0.6], [-1, 1], [1, 1], [0.7, 0.6]],
  [[0.35, 0.6], [1, 0.8], [-0.35, -0.6], [-1, -0.8]],
  [[-0.7, -0.6], [1, -0.6], [1, -1], [-1, -1]],
];
// The same letter with thicker bars. It lies behind the other one and looks like its border.
const border = [
  [[-1.25, 0.35], [-1.25, 1.25], [1.3, 1.25], [1, 0.35]],
  [[0.05, 0.6], [1.3, 0.8], [-0.05, -0.6], [-1.3, -0.8]],
  [[-1, -0.35], [1.25, -0.35], [1.25, -1.25], [-1.3, -1.25]],
];

// Returns a badge at a height on the nose (`direction` 1) or on the tail (-1). `surfaceAt` finds points on the car's body.
export function badgeOf(surfaceAt, height, direction) {
  const mesh = new Mesh();
  const addBars = (slot, bars, distanceFromSurface) => {
    for (const bar of bars) {
      const corners = bar.map(([letterX, letterY]) => {
        const x = letterX * halfHeight;
        const y = height + letterY * halfHeight;
        const [, , z] = surfaceAt('front', [Math.abs(x) + 0.002, y], direction);
        return [-x * direction, y, z + distanceFromSurface * direction];
      });
      const isFacingInwards = doubleAreaOf(...corners) * direction < 0;
      mesh.addFace(slot, white, ...(isFacingInwards ? corners.reverse() : corners));
    }
  };
  // Chrome mirrors the bright sky. On a white nose, parts of the letter would be invisible without the border.
  if (direction > 0) addBars('dark', border, 0.007);
  addBars('chrome', letter, 0.011);
  return mesh;
}
