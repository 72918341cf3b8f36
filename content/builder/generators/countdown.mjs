// The pictures of the countdown: what fills a sign, and its outline. They keep the proportions in which the race shows them.
import fs from 'node:fs';
import { createRequire } from 'node:module';
import os from 'node:os';
import path from 'node:path';
import { unpackWoff } from '../lib/font.mjs';

const require = createRequire(import.meta.url);
const { Resvg } = require('@resvg/resvg-js');

const signs = { three: ['3', 384, 434], two: ['2', 384, 434], one: ['1', 256, 508], go: ['GO', 640, 356] };

export async function build(write) {
  const font = path.join(os.tmpdir(), `countdown-${process.pid}.ttf`);
  fs.writeFileSync(font, unpackWoff(require.resolve('@fontsource/barlow-condensed/files/barlow-condensed-latin-700-italic.woff')));
  const draw = (text, width, height, look) => {
    const size = height * 1.22;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><defs><linearGradient id="fill" gradientTransform="rotate(90)">
      <stop offset="0.2" stop-color="#FFF3C4"/><stop offset="0.55" stop-color="#FFC93C"/><stop offset="1" stop-color="#FF6B2C"/></linearGradient></defs>
      <text x="${width / 2}" y="${height / 2 + size * 0.35}" font-size="${size}" text-anchor="middle" font-family="Barlow Condensed" font-weight="700" font-style="italic" ${look}>${text}</text></svg>`;
    return new Resvg(svg, { font: { fontFiles: [font], loadSystemFonts: false, defaultFontFamily: 'Barlow Condensed' } }).render().asPng();
  };
  try {
    for (const [name, [text, width, height]] of Object.entries(signs)) {
      write(`ui/countdown/${name}.png`, draw(text, width, height, 'fill="url(#fill)"'));
      write(`ui/countdown/${name}-outline.png`, draw(text, width, height, 'fill="none" stroke="#FFFFFF" stroke-width="7"'));
    }
  } finally {
    fs.rmSync(font);
  }
}
