// Draws the shadow below a car.
import { makeFeatureLine } from '../body/surface.mjs';
import { draw, filledPath } from './drawing.mjs';

export const shadowMargin = 0.5; // metres; the picture reaches this far beyond the car on each side

// Draws the outline of a car as seen from above, filled with white. The game adds the colour, and uses it for the shadow and for the
// light below the car. `blur` is the softness of the edge in metres, and `growth` is how far the shape reaches beyond the car in metres.
export function drawFootprint(car, { blur, growth, opacity = 1 }) {
  const [width, height] = [256, 512]; // pixels
  const pixelsPerMetreAcross = width / (2 * (car.halfWidth + shadowMargin));
  const pixelsPerMetreAlong = height / (2 * (car.halfLength + shadowMargin));
  const positionInPicture = ([x, , z]) => {
    const right = (x + Math.sign(x) * growth) * pixelsPerMetreAcross;
    const ahead = (z + Math.sign(z) * growth) * pixelsPerMetreAlong;
    return `${(width / 2 + right).toFixed(1)} ${(height / 2 - ahead).toFixed(1)}`;
  };

  const pointAt = makeFeatureLine(car.body[1]);
  const rightSide = Array.from({ length: 41 }, (_, i) => pointAt(i / 40)); // from the rear to the front
  const leftSide = rightSide.map(([x, y, z]) => [-x, y, z]).reverse();
  const outline = `M${[...rightSide, ...leftSide].map(positionInPicture).join('L')}Z`;
  return draw(`
    <filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${blur * pixelsPerMetreAcross}"/></filter>
    <g filter="url(#soft)">${filledPath(outline, '#FFFFFF', `fill-opacity="${opacity}"`)}</g>`, [width, height]);
}
