// The typefaces, out of their packages. Each name has the files for western Europe and, behind them, the rest of Latin.
import fs from 'node:fs';
import { createRequire } from 'node:module';

const require = createRequire(import.meta.url);

const fonts = {
  title: { family: 'barlow-condensed', style: '700-italic' },
  caption: { family: 'barlow-condensed', style: '600-normal' },
  text: { family: 'barlow', style: '500-normal', variants: { bold: 'textBold', italic: 'textItalic' } },
  textBold: { family: 'barlow', style: '700-normal' },
  textItalic: { family: 'barlow', style: '500-italic' },
};

export async function build(write) {
  for (const [name, { family, style, variants = {} }] of Object.entries(fonts)) {
    const files = ['latin', 'latin-ext'].map((range) => `${family}-${range}-${style}.woff`);
    for (const file of files) write(`ui/fonts/${file}`, fs.readFileSync(require.resolve(`@fontsource/${family}/files/${file}`)));
    const description = { files: files.map((file) => `ui/fonts/${file}`) };
    for (const [variant, font] of Object.entries(variants)) description[variant] = `ui/fonts/${font}.json`;
    write(`ui/fonts/${name}.json`, JSON.stringify(description));
  }
}
