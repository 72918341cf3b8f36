// Draws the images of the particles: smoke, flames, rings, signs of pickups and tyre marks.
//
// Most of them are white or grey, because the game multiplies them by the colour of each particle.
import { createRequire } from 'node:module';
import { clamp, Random, smoothstep } from '../../lib/vector.mjs';

const require = createRequire(import.meta.url);
const { PNG } = require('pngjs');
const { Resvg } = require('@resvg/resvg-js');

// ---- images that are computed pixel by pixel ----

// Returns a grey image as a PNG file. `pixelAt(x, y)` returns [brightness, alpha], both from 0 to 1. x and y run from -1 to
// 1, to the right and upwards.
function greyPicture(width, height, pixelAt) {
  const png = new PNG({ width, height });
  const toByte = (value) => Math.round(clamp(value, 0, 1) * 255);
  for (let row = 0; row < height; row += 1) {
    const y = 1 - ((row + 0.5) / height) * 2;
    for (let column = 0; column < width; column += 1) {
      const x = ((column + 0.5) / width) * 2 - 1;
      const [brightness, alpha] = pixelAt(x, y).map(toByte);
      png.data.set([brightness, brightness, brightness, alpha], (row * width + column) * 4);
    }
  }
  return PNG.sync.write(png);
}

// Draws a cloud of smoke that consists of many balls. The outer balls stick out a little, which makes the outline uneven.
function drawPuff() {
  const ballCount = 22;
  const goldenAngle = 2.4; // radians; spreads the balls evenly around the middle
  const random = new Random('puff');
  const balls = Array.from({ length: ballCount }, (_, i) => {
    const angle = i * goldenAngle + random.between(-0.3, 0.3);
    const distance = Math.sqrt((i + 0.5) / ballCount) * random.between(0.5, 0.72); // from the middle
    const radius = random.between(0.2, 0.34) * (1.25 - distance * 0.6);
    return { x: Math.cos(angle) * distance, y: Math.sin(angle) * distance, radius };
  });

  return greyPicture(64, 64, (x, y) => {
    let brightnessSum = 0;
    let thicknessSum = 0;
    let transparency = 1;
    for (const ball of balls) {
      const offsetX = (x - ball.x) / ball.radius;
      const offsetY = (y - ball.y) / ball.radius;
      const thickness = 1 - (offsetX * offsetX + offsetY * offsetY); // 1 in the middle of the ball, 0 at its edge
      if (thickness <= 0) continue;
      thicknessSum += thickness;
      brightnessSum += thickness * (0.92 + offsetY * 0.08); // the light comes from above
      transparency *= 1 - 0.62 * thickness;
    }
    const brightness = thicknessSum ? brightnessSum / thicknessSum : 0.92;
    const edgeFade = smoothstep(1, 0.75, Math.hypot(x, y)); // no ball may be cut off by the edge of the image
    return [brightness, (1 - transparency) * edgeFade];
  });
}

// Draws a narrow flame. It starts at the bottom, is widest near its start and ends in a point at the top.
const drawFlame = () => greyPicture(32, 128, (x, y) => {
  const height = (y + 1) / 2; // 0 at the start of the flame, 1 at its tip
  const roundStart = Math.sqrt(clamp(height / 0.12, 0, 1));
  const halfWidth = 0.75 * roundStart * (1 - height) ** 0.7;
  const bands = 0.85 + 0.15 * Math.cos(height * 26); // light and dark bands, as in the flame of a jet engine
  const closenessToMiddle = halfWidth > 0 ? 1 - Math.abs(x) / halfWidth : 0;
  const fadeToTip = 1 - height * 0.5;
  return [1, smoothstep(0, 0.9, closenessToMiddle) * bands * fadeToTip];
});

const drawRing = () => greyPicture(64, 64, (x, y) => {
  const distance = Math.hypot(x, y);
  const innerFade = smoothstep(0.66, 0.93, distance);
  const outerFade = smoothstep(1, 0.94, distance);
  return [1, innerFade * outerFade];
});

// Draws the mark that a tyre leaves on the road. x runs across the mark, y along it.
const drawTyreTread = () => greyPicture(64, 32, (x, y) => {
  const fromMiddle = Math.abs(x);
  const isInGroove = Math.abs(fromMiddle - 0.34) < 0.06;
  const positionBetweenCuts = ((y + 1) * 2 + fromMiddle) % 1; // from 0 to 1; there are four cuts, which slant towards the edges
  const isInCut = fromMiddle > 0.45 && Math.abs(positionBetweenCuts - 0.5) < 0.1; // only the shoulders of the tyre have cuts
  const edgeFade = smoothstep(1, 0.78, fromMiddle);
  const shoulders = 0.72 + 0.28 * smoothstep(0.1, 0.8, fromMiddle); // the shoulders leave more rubber than the middle
  return [1, edgeFade * shoulders * (isInGroove ? 0.45 : 1) * (isInCut ? 0.75 : 1)];
});

// ---- signs ----

// Draws SVG shapes on a square image. The shapes fill 64 by 64 units. `size` is the width of the image in pixels.
const drawSign = (shapes, size) =>
  new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 64 64">${shapes}</svg>`).render().asPng();

// Returns the shapes of a coin with a symbol. `symbol` is an SVG path.
const coinShapes = ({ rim, face, shine }, symbol) => `
  <circle cx="32" cy="32" r="30" fill="${rim}"/>
  <circle cx="32" cy="30" r="25" fill="${face}"/>
  <path d="${symbol}" fill="${rim}"/>
  <path d="M12 26A22 22 0 0 1 28 9L30 14A17 17 0 0 0 17 28Z" fill="${shine}"/>`;

const crosshairShapes = (lineWidth, colour) => `
  <g fill="none" stroke="${colour}" stroke-width="${lineWidth}">
    <circle cx="32" cy="32" r="20"/>
    <path d="M32 3V18M32 46V61M3 32H18M46 32H61"/>
  </g>`;

// The shapes of each sign, by the name of its image.
const signShapes = {
  aim: crosshairShapes(9, '#14161F') + crosshairShapes(5, '#FFFFFF'), // the dark lines are the outline of the white ones
  target: `
    <g fill="none" stroke="#FFFFFF">
      <circle cx="32" cy="32" r="28" stroke-width="3.5" stroke-dasharray="34 10" stroke-dashoffset="-5"/>
      <circle cx="32" cy="32" r="15" stroke-width="2" stroke-opacity="0.6"/>
      <path d="M32 1V13M32 51V63M1 32H13M51 32H63" stroke-width="3.5"/>
    </g>
    <circle cx="32" cy="32" r="3.5" fill="#FFFFFF"/>`,
  plus: '<path d="M23 4H41V23H60V41H41V60H23V41H4V23H23Z" fill="#FFFFFF"/>',
  bolt: '<path d="M38 2L10 37H27L21 62L54 25H34Z" fill="#FFFFFF"/>',
  key: `<path fill="#FFFFFF" fill-rule="evenodd"
    d="M20 6A14 14 0 1 0 25 33L49 57H60V46H54V40H48V34H42L33 25A14 14 0 0 0 20 6ZM17 14A6 6 0 1 1 17 26A6 6 0 1 1 17 14Z"/>`,
  cartridge: `
    <path d="M23 4H41V50H23Z" fill="#FFFFFF"/>
    <path d="M25 50H39V54H25Z" fill="#7A7A7A"/>
    <path d="M22 54H42V61H22Z" fill="#E0E0E0"/>
    <path d="M34 4H41V50H34Z" fill="#A8A8A8"/>`,
  'coin-zc': coinShapes({ rim: '#C47A10', face: '#FFC93C', shine: '#FFFFFF' }, 'M37 14L20 35H30L26 49L45 28H34Z'),
  'coin-qp': coinShapes({ rim: '#0C7F80', face: '#2FE6D2', shine: '#FFFFFF' }, 'M22 18H42L50 28L32 49L14 28Z'),
};

const largeSigns = ['aim', 'target']; // several metres wide, and close to the camera

// Returns all images as PNG files, by their names.
export function drawParticlePictures() {
  const pictures = { puff: drawPuff(), flame: drawFlame(), ring: drawRing(), tread: drawTyreTread() };
  for (const [name, shapes] of Object.entries(signShapes)) pictures[name] = drawSign(shapes, largeSigns.includes(name) ? 256 : 64);
  return pictures;
}
