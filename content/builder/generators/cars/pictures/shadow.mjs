// Draws the shadow below a car.
import { lineOf } from '../body/surface.mjs';
import { draw, filledPath } from './drawing.mjs';

export const shadowMargin = 0.5; // metres; the picture reaches this far beyond the car on each side

// Draws the outline of a car as seen from above, filled with white. The game adds the colour, and uses it for the shadow and for the
// light below the car. `blur` is the softness of the edge in metres, and `growth` is how far the shape reaches beyond the car in metres.
export function footprint(car, { blur, growth, opacity = 1 }) {
  const size = [256, 512]; // pixels
  const [width, height] = size;
  const pixelsPerMetre = { x: width / (2 * (car.halfWidth + shadowMargin)), z: height / (2 * (car.halfLength + shadowMargin)) };

  const rightOutline = Array.from({ length: 41 }, (_, i) => lineOf(car.body[1])(i / 40));
  const leftOutline = [...rightOutline].reverse().map(([x, y, z]) => [-x, y, z]);
  const points = [...rightOutline, ...leftOutline].map(([x, , z]) => {
    const pictureX = width / 2 + (x + Math.sign(x) * growth) * pixelsPerMetre.x;
    const pictureY = height / 2 - (z + Math.sign(z) * growth) * pixelsPerMetre.z;
    return `${pictureX.toFixed(1)} ${pictureY.toFixed(1)}`;
  });
  return draw(`
    <filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${blur * pixelsPerMetre.x}"/></filter>
    <g filter="url(#soft)">${filledPath(`M${points.join('L')}Z`, '#FFFFFF', `fill-opacity="${opacity}"`)}</g>`, size);
}
