// Draws the lights of the cars.
import { draw, repeat } from './drawing.mjs';

// Draws a strip of eight LEDs with a glow around it. The game moves the picture along the strip.
export function drawLedStrip() {
  const glowStops = `
    <stop offset="0" stop-color="#FFF" stop-opacity="0"/>
    <stop offset="0.25" stop-color="#FFF" stop-opacity="0.12"/>
    <stop offset="0.5" stop-color="#FFF" stop-opacity="0.4"/>
    <stop offset="0.75" stop-color="#FFF" stop-opacity="0.12"/>
    <stop offset="1" stop-color="#FFF" stop-opacity="0"/>`;
  const ledCount = 8;
  const spacing = 32; // pixels
  const leds = repeat(ledCount, (i) => {
    const nearnessToMiddle = Math.sin((i / (ledCount - 1)) * Math.PI); // the LEDs in the middle of the strip are brighter
    const opacity = (0.45 + 0.55 * nearnessToMiddle).toFixed(2);
    return `<rect x="${i * spacing + 1}" y="25" width="30" height="14" rx="5" fill="#FFF" fill-opacity="${opacity}"/>`;
  });
  return draw(`
    <defs><linearGradient id="glow" x2="0" y2="1">${glowStops}</linearGradient></defs>
    <rect width="256" height="64" fill="url(#glow)"/>
    ${leds}`, [256, 64]);
}

// Draws the light of both headlights on the road. The car is below the lower edge of the picture.
export function drawBeam() {
  const [width, height] = [128, 256];
  // The cone starts near the lower edge, in front of its headlight, and gets wider to the top. `side` is -1 for the left headlight, and 1
  // for the right one.
  const cone = (side) => {
    const xAt = (outwards) => width / 2 + side * outwards;
    const path = `M${xAt(10)} 246L${xAt(36)} 60Q${xAt(16)} 20 ${xAt(-8)} 60Z`;
    return `<path filter="url(#soft)" fill="url(#light)" fill-opacity="0.4" d="${path}"/>`;
  };
  return draw(`
    <defs>
      <filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="9"/></filter>
      <linearGradient id="light" x2="0" y2="1">
        <stop offset="0" stop-color="#000"/>
        <stop offset="0.45" stop-color="#777"/>
        <stop offset="1" stop-color="#FFF"/>
      </linearGradient>
    </defs>
    <rect width="${width}" height="${height}" fill="#000"/>
    ${cone(-1)}${cone(1)}`, [width, height]);
}

// Patterns of the lights on the rims: a line, dashes, triangles and dots. The game knows them as lights 1 to 4.
const rimLightPatterns = [
  '<rect width="256" height="32" fill="#FFF"/>',
  repeat(8, (i) => `<rect x="${i * 32}" width="18" height="32" fill="#FFF"/>`),
  repeat(4, (i) => `<path d="M${i * 64} 32L${i * 64 + 56} 0V32Z" fill="#FFF"/>`),
  repeat(16, (i) => `<circle cx="${i * 16 + 8}" cy="16" r="6" fill="#FFF"/>`),
];
export const drawRimLights = () => rimLightPatterns.map((pattern) => draw(pattern, [256, 32]));
