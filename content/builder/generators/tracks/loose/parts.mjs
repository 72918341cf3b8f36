// The material, the colours and a few shapes that loose objects share. See ../loose.mjs for the coordinates.
import { circlePoints } from '../../../lib/mesh.mjs';
import { colour } from '../../../lib/vector.mjs';

// The material of loose objects, except for parts that glow. It shows the picture with all posters, see ../posters.mjs.
export const looseMaterial = 'prop';

export const white = colour('#F4EFE6');
export const black = colour('#24273A');
export const steel = colour('#9AA1BD');
export const darkSteel = colour('#3B3F5E');
export const red = colour('#F0384B');
export const orange = colour('#FF6B2C');
export const yellow = colour('#FFC93C');
export const teal = colour('#1CC8B7');
export const blue = colour('#3F6FD9');
export const violet = colour('#7A5BE0');
export const wood = colour('#C98A4B');
export const brightColours = [red, teal, orange, yellow, blue, violet];

// Returns the corners of a face after half a turn about the y axis. It turns a face on the front of an object into one on its back.
export const onBack = (corners) => corners.map(([x, y, z]) => [-x, y, -z]);

// Adds an upright round shape, such as a bottle. `levels` run from the bottom to the top: { height, radius, colour }.
// The colour of a level reaches up to the next level, so the last one needs none. Where a level is lower than the one before, the shape has a
// hollow. `middle` is [x, z].
export function addRoundShape(mesh, sideCount, levels, middle = [0, 0]) {
  for (let i = 0; i + 1 < levels.length; i += 1) {
    const lower = levels[i];
    const upper = levels[i + 1];
    const isLast = i + 2 === levels.length;
    const hasFlatTop = isLast && upper.radius > 0.01;
    mesh.addLoft(
      looseMaterial, lower.colour,
      [circlePoints(lower.radius, sideCount, lower.height, middle), circlePoints(upper.radius, sideCount, upper.height, middle)],
      { top: hasFlatTop, facesInwards: upper.height < lower.height },
    );
  }
}
