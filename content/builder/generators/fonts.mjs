// Copies the fonts of the game from their packages, and describes them as engine/ui/Font.h expects.
import fs from 'node:fs';
import { createRequire } from 'node:module';

const require = createRequire(import.meta.url);

// ---- Fonts that screens use by name ----

// `bold` and `italic` are the names of the fonts for such parts of a text.
const namedFonts = {
  title: { family: 'barlow-condensed', style: '700-italic' },
  caption: { family: 'barlow-condensed', style: '600-normal' },
  text: { family: 'barlow', style: '500-normal', bold: 'textBold', italic: 'textItalic' },
  textBold: { family: 'barlow', style: '700-normal' },
  textItalic: { family: 'barlow', style: '500-italic' },
};

function writeNamedFont(write, name, { family, style, ...variants }) {
  // The first file has the letters of western Europe, and the second one most other Latin letters. The rest, such as many letters that only
  // Vietnamese uses, come from the fallback fonts below.
  const files = [`${family}-latin-${style}.woff`, `${family}-latin-ext-${style}.woff`];
  for (const file of files) write(`ui/fonts/${file}`, fs.readFileSync(require.resolve(`@fontsource/${family}/files/${file}`)));

  const description = { files: files.map((file) => `ui/fonts/${file}`) };
  for (const [variant, font] of Object.entries(variants)) description[variant] = `ui/fonts/${font}.json`;
  write(`ui/fonts/${name}.json`, JSON.stringify(description));
}

// ---- Fonts for all other characters ----

const systemFontFolder = '/usr/share/fonts';
const systemFontPackages = ['fonts-noto-core', 'fonts-noto-cjk', 'fonts-noto-color-emoji']; // of Debian
const noto = (script) => `truetype/noto/NotoSans${script}-Regular.ttf`;

// A character that the font of a text doesn't have is taken from the first of these files that has it. The game opens a file when a text
// first needs it. `ranges` are the first and last characters for which a file is used.
const fallbackFonts = [
  { from: noto('Devanagari'), ranges: [[0x900, 0x97f], [0x1cd0, 0x1cff], [0xa8e0, 0xa8ff]] },
  { from: noto('Bengali'), ranges: [[0x980, 0x9ff]] },
  { from: noto('Gurmukhi'), ranges: [[0xa00, 0xa7f]] },
  { from: noto('Gujarati'), ranges: [[0xa80, 0xaff]] },
  { from: noto('Oriya'), ranges: [[0xb00, 0xb7f]] },
  { from: noto('Tamil'), ranges: [[0xb80, 0xbff]] },
  { from: noto('Telugu'), ranges: [[0xc00, 0xc7f]] },
  { from: noto('Kannada'), ranges: [[0xc80, 0xcff]] },
  { from: noto('Malayalam'), ranges: [[0xd00, 0xd7f]] },
  { from: noto('Sinhala'), ranges: [[0xd80, 0xdff]] },
  { from: noto('Thai'), ranges: [[0xe00, 0xe7f]] },
  { from: noto('Lao'), ranges: [[0xe80, 0xeff]] },
  { from: noto('Myanmar'), ranges: [[0x1000, 0x109f]] },
  { from: noto('Georgian'), ranges: [[0x10a0, 0x10ff], [0x1c90, 0x1cbf], [0x2d00, 0x2d2f]] },
  { from: noto('Ethiopic'), ranges: [[0x1200, 0x139f]] },
  { from: noto('Khmer'), ranges: [[0x1780, 0x17ff]] },
  { from: noto('Armenian'), ranges: [[0x530, 0x58f]] },
  { from: noto('Hebrew'), ranges: [[0x590, 0x5ff], [0xfb1d, 0xfb4f]] },
  { from: noto('Arabic'), ranges: [[0x600, 0x6ff], [0x750, 0x77f], [0x8a0, 0x8ff], [0xfb50, 0xfdcf], [0xfdf0, 0xfdff], [0xfe70, 0xfefc]] },
  // Emoji. The first ranges are #, *, digits, © and ®: they only become emoji where a text asks for it.
  {
    from: 'truetype/noto/NotoColorEmoji.ttf',
    ranges: [
      [0x23, 0x23], [0x2a, 0x2a], [0x30, 0x39], [0xa9, 0xa9], [0xae, 0xae],
      [0x203c, 0x203c], [0x2049, 0x2049], [0x20e3, 0x20e3], [0x2122, 0x2122], [0x2139, 0x2139],
      [0x2194, 0x21aa], [0x231a, 0x23ff], [0x25aa, 0x27bf], [0x2934, 0x2935], [0x2b05, 0x2b55],
      [0x3030, 0x303d], [0x3297, 0x3299], [0x1f000, 0x1faff],
    ],
  },
  // Greek, Cyrillic, phonetic letters, accents and punctuation
  {
    from: noto(''),
    ranges: [
      [0x80, 0x58f], [0x1ab0, 0x1fff], [0x2000, 0x218f], [0x2c60, 0x2e7f], [0xa640, 0xa69f],
      [0xa720, 0xa7ff], [0xab30, 0xab6f], [0xfe20, 0xfe2f],
    ],
  },
  // Chinese, Japanese and Korean. The file contains several fonts. In number 2, the characters that these languages share look as in China.
  {
    from: 'opentype/noto/NotoSansCJK-Regular.ttc', index: 2,
    ranges: [
      [0x1100, 0x11ff], [0x2010, 0x2bff], [0x2e80, 0x9fff], [0xa960, 0xa97f], [0xac00, 0xd7ff],
      [0xf900, 0xfaff], [0xfe30, 0xfe4f], [0xff00, 0xffef], [0x1f100, 0x1f2ff], [0x20000, 0x3ffff],
    ],
  },
  { from: noto('Symbols'), ranges: [[0x2000, 0x2bff], [0x1f000, 0x1faff]] },
  { from: noto('Symbols2'), ranges: [[0x2000, 0x2bff], [0x1f000, 0x1faff]] },
  { from: noto('Math'), ranges: [[0x2000, 0x2bff], [0x1d400, 0x1d7ff]] }, // has decorative letters, which players use in their names
];

function writeFallbackFonts(write) {
  const fonts = fallbackFonts.map(({ from, index, ranges }) => {
    const file = `ui/fonts/${from.split('/').pop()}`;
    write(file, fs.readFileSync(`${systemFontFolder}/${from}`));
    return { file, index, ranges: ranges.flat() };
  });
  write('ui/fonts/fallback.json', JSON.stringify({ fonts }));
  for (const name of systemFontPackages) write(`ui/fonts/LICENCE-${name}.txt`, fs.readFileSync(`/usr/share/doc/${name}/copyright`));
}

export default async function writeFonts(write) {
  for (const [name, font] of Object.entries(namedFonts)) writeNamedFont(write, name, font);
  writeFallbackFonts(write);
}
