// The typefaces, out of their packages. Each name has the files for western Europe and, behind them, the rest of Latin.
// All other scripts share the fallback fonts, which the game opens one by one when a text needs them.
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

// Debian's packages fonts-noto-core, fonts-noto-cjk and fonts-noto-color-emoji
const systemFonts = '/usr/share/fonts';
const licenceOf = (name) => `/usr/share/doc/${name}/copyright`;
const noto = (script) => `truetype/noto/NotoSans${script}-Regular.ttf`;

// `ranges`: the first and the last character of each. The first file that has a character is taken.
const fallback = [
  { from: noto('Devanagari'), ranges: [0x900, 0x97f, 0x1cd0, 0x1cff, 0xa8e0, 0xa8ff] },
  { from: noto('Bengali'), ranges: [0x980, 0x9ff] },
  { from: noto('Gurmukhi'), ranges: [0xa00, 0xa7f] },
  { from: noto('Gujarati'), ranges: [0xa80, 0xaff] },
  { from: noto('Oriya'), ranges: [0xb00, 0xb7f] },
  { from: noto('Tamil'), ranges: [0xb80, 0xbff] },
  { from: noto('Telugu'), ranges: [0xc00, 0xc7f] },
  { from: noto('Kannada'), ranges: [0xc80, 0xcff] },
  { from: noto('Malayalam'), ranges: [0xd00, 0xd7f] },
  { from: noto('Sinhala'), ranges: [0xd80, 0xdff] },
  { from: noto('Thai'), ranges: [0xe00, 0xe7f] },
  { from: noto('Lao'), ranges: [0xe80, 0xeff] },
  { from: noto('Myanmar'), ranges: [0x1000, 0x109f] },
  { from: noto('Georgian'), ranges: [0x10a0, 0x10ff, 0x1c90, 0x1cbf, 0x2d00, 0x2d2f] },
  { from: noto('Ethiopic'), ranges: [0x1200, 0x139f] },
  { from: noto('Khmer'), ranges: [0x1780, 0x17ff] },
  { from: noto('Armenian'), ranges: [0x530, 0x58f] },
  { from: noto('Hebrew'), ranges: [0x590, 0x5ff, 0xfb1d, 0xfb4f] },
  { from: noto('Arabic'), ranges: [0x600, 0x6ff, 0x750, 0x77f, 0x8a0, 0x8ff, 0xfb50, 0xfdcf, 0xfdf0, 0xfdff, 0xfe70, 0xfefc] },
  // Digits and the like only where a text asks for their emoji.
  {
    from: 'truetype/noto/NotoColorEmoji.ttf',
    ranges: [0x23, 0x23, 0x2a, 0x2a, 0x30, 0x39, 0xa9, 0xa9, 0xae, 0xae, 0x203c, 0x203c, 0x2049, 0x2049, 0x20e3, 0x20e3, 0x2122, 0x2122, 0x2139, 0x2139,
      0x2194, 0x21aa, 0x231a, 0x23ff, 0x25aa, 0x27bf, 0x2934, 0x2935, 0x2b05, 0x2b55, 0x3030, 0x303d, 0x3297, 0x3299, 0x1f000, 0x1faff],
  },
  // Greek, Cyrillic, phonetic letters, accents, punctuation
  { from: noto(''), ranges: [0x80, 0x58f, 0x1ab0, 0x1fff, 0x2000, 0x218f, 0x2c60, 0x2e7f, 0xa640, 0xa69f, 0xa720, 0xa7ff, 0xab30, 0xab6f, 0xfe20, 0xfe2f] },
  // A collection; its third font draws the signs that Chinese and Japanese share as they are written in China.
  {
    from: 'opentype/noto/NotoSansCJK-Regular.ttc', index: 2,
    ranges: [0x1100, 0x11ff, 0x2010, 0x2bff, 0x2e80, 0x9fff, 0xa960, 0xa97f, 0xac00, 0xd7ff, 0xf900, 0xfaff, 0xfe30, 0xfe4f, 0xff00, 0xffef, 0x1f100, 0x1f2ff, 0x20000, 0x3ffff],
  },
  { from: noto('Symbols'), ranges: [0x2000, 0x2bff, 0x1f000, 0x1faff] },
  { from: noto('Symbols2'), ranges: [0x2000, 0x2bff, 0x1f000, 0x1faff] },
  { from: noto('Math'), ranges: [0x2000, 0x2bff, 0x1d400, 0x1d7ff] }, // letters in fancy styles, which players like in names
];

export async function build(write) {
  for (const [name, { family, style, variants = {} }] of Object.entries(fonts)) {
    const files = ['latin', 'latin-ext'].map((range) => `${family}-${range}-${style}.woff`);
    for (const file of files) write(`ui/fonts/${file}`, fs.readFileSync(require.resolve(`@fontsource/${family}/files/${file}`)));
    const description = { files: files.map((file) => `ui/fonts/${file}`) };
    for (const [variant, font] of Object.entries(variants)) description[variant] = `ui/fonts/${font}.json`;
    write(`ui/fonts/${name}.json`, JSON.stringify(description));
  }
  const listed = fallback.map(({ from, ...rest }) => {
    const file = `ui/fonts/${from.split('/').pop()}`;
    write(file, fs.readFileSync(`${systemFonts}/${from}`));
    return { file, ...rest };
  });
  for (const name of ['fonts-noto-core', 'fonts-noto-cjk', 'fonts-noto-color-emoji']) write(`ui/fonts/LICENCE-${name}.txt`, fs.readFileSync(licenceOf(name)));
  write('ui/fonts/fallback.json', JSON.stringify({ fonts: listed }));
}
