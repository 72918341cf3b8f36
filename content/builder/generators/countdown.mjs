// Draws the signs of the countdown before a race. Each one has two pictures: the coloured sign, and its outline.
import { renderSigns } from './tracks/posters.mjs';

// The sizes have the same proportions as the signs on the screen.
const signs = {
  three: { text: '3', width: 384, height: 434 },
  two: { text: '2', width: 384, height: 434 },
  one: { text: '1', width: 256, height: 508 },
  go: { text: 'GO', width: 640, height: 356 },
};

const gradient = `<linearGradient id="fill" gradientTransform="rotate(90)">
  <stop offset="0.2" stop-color="#FFF3C4"/><stop offset="0.55" stop-color="#FFC93C"/><stop offset="1" stop-color="#FF6B2C"/>
</linearGradient>`;

// `textAttributes` are the SVG attributes for the colour and outline of the text.
function drawSign({ text, width, height }, textAttributes) {
  const fontSize = height * 1.22; // the characters fill the whole height
  const baseline = height / 2 + fontSize * 0.35;
  return renderSigns(width, height, `${gradient}
    <text x="${width / 2}" y="${baseline}" font-size="${fontSize}" text-anchor="middle" ${textAttributes}>${text}</text>`);
}

export default async function writeCountdownSigns(write) {
  for (const [name, sign] of Object.entries(signs)) {
    write(`ui/countdown/${name}.png`, drawSign(sign, 'fill="url(#fill)"'));
    write(`ui/countdown/${name}-outline.png`, drawSign(sign, 'fill="none" stroke="#FFFFFF" stroke-width="7"'));
  }
}
