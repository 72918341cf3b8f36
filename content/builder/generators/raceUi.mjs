// Draws pictures for the controls and displays of a race: signs on the map, the emojis that players send to each other,
// the rings around the nitrous button, and the sight of the weapons.
import { drawPicture, filledPath, linePath, verticalGradient } from '../lib/drawing.mjs';

const outline = '#12162E';
const white = '#FFFFFF';

// ---- Signs on the map ----

function drawMapArrow(fill) {
  return drawPicture(64, 64, [`<path d="M32 5L55 57L32 45L9 57Z" fill="${fill}" stroke="${outline}" stroke-width="5" stroke-linejoin="round"/>`]);
}

// Returns a round sign with a chequered flag.
function drawFinishSign() {
  const fields = [];
  for (let row = 0; row < 4; row += 1)
    for (let column = 0; column < 4; column += 1) {
      const isDark = (row + column) % 2 === 1;
      if (isDark) fields.push(`<rect x="${16 + column * 8}" y="${16 + row * 8}" width="8" height="8" fill="${outline}"/>`);
    }
  return drawPicture(64, 64, [`<circle cx="32" cy="32" r="27" fill="${white}" stroke="${outline}" stroke-width="5"/>`, fields]);
}

// ---- Emojis ----

// Colours of the faces, from top to bottom.
const yellow = ['#FFE08A', '#FFB52C'];
const red = ['#FF9A6A', '#F0384B'];
const blue = ['#9CC2FF', '#3F6FD9'];
const turquoise = ['#9CFFF0', '#1CC8B7'];

// Parts of faces. A face is 128 pixels wide, and "left" means the left side of the picture.
const eyeShape = (x) => `<ellipse cx="${x}" cy="54" rx="8" ry="11" fill="${outline}"/>`;
const leftEye = eyeShape(46);
const rightEye = eyeShape(82);
const darkLine = (path) => linePath(path, outline, 7);
const laughingMouth = [
  filledPath('M34 70H94C94 92 80 104 64 104S34 92 34 70Z', outline),
  filledPath('M46 98C52 88 76 88 82 98C76 103 52 103 46 98Z', '#F0384B'), // tongue
];

// The game sends an emoji as its index in this list.
const emojis = [
  // happy
  { colours: yellow, face: [leftEye, rightEye, laughingMouth] },
  // laughing with tears
  {
    colours: yellow,
    face: [
      darkLine('M34 56Q44 44 54 56'), darkLine('M74 56Q84 44 94 56'), laughingMouth,
      filledPath('M24 62C12 78 18 88 26 86S36 76 24 62ZM104 62C116 78 110 88 102 86S92 76 104 62Z', '#7FD4FF'), // tears
    ],
  },
  // cool, with sunglasses
  { colours: yellow, face: [filledPath('M22 44H106V54C106 70 74 72 68 52H60C54 72 22 70 22 54Z', outline), darkLine('M46 84Q66 96 86 80')] },
  // angry
  { colours: red, face: [darkLine('M32 40L54 50'), darkLine('M96 40L74 50'), leftEye, rightEye, darkLine('M42 92Q64 74 86 92')] },
  // sad, with a tear
  { colours: blue, face: [leftEye, rightEye, darkLine('M44 94Q64 78 84 94'), filledPath('M88 64C76 82 82 94 90 94S104 84 88 64Z', white)] },
  // surprised
  { colours: yellow, face: [leftEye, rightEye, `<ellipse cx="64" cy="88" rx="13" ry="16" fill="${outline}"/>`] },
  // teasing, with its tongue out
  {
    colours: yellow,
    face: [leftEye, darkLine('M74 54H94'), darkLine('M42 80Q64 96 86 80'), filledPath('M60 90H82V100C82 112 60 112 60 100Z', '#F0384B')],
  },
  // bored
  { colours: turquoise, face: [darkLine('M34 54H54'), darkLine('M74 54H94'), darkLine('M46 88H82')] },
];

function drawEmoji({ colours, face }) {
  return drawPicture(128, 128, [
    verticalGradient('face', ...colours),
    `<circle cx="64" cy="64" r="58" fill="url(#face)" stroke="${outline}" stroke-width="6"/>`,
    face,
  ]);
}

// Returns the part of the ring of emojis that highlights the selected emoji: one eighth, clockwise from the top.
function drawEmojiHighlight() {
  return drawPicture(512, 512, [filledPath('M256 6A250 250 0 0 1 432.8 79.2L323.9 188.1A96 96 0 0 0 256 160Z', white)]);
}

// ---- Nitrous button and sight ----

// Each ring consists of equal arcs with gaps between them. `arcShare` is the length of an arc, as a fraction of the whole circle.
const nitrousRings = {
  outer: { radius: 120, lineWidth: 7, arcStarts: [0, 0.333, 0.667], arcShare: 0.27 },
  middle: { radius: 120, lineWidth: 4, arcStarts: [0], arcShare: 1 },
  inner: { radius: 118, lineWidth: 9, arcStarts: [0, 0.25, 0.5, 0.75], arcShare: 0.06 },
};

function drawRing({ radius, lineWidth, arcStarts, arcShare }) {
  const circumference = 2 * Math.PI * radius;
  // An arc is a circle with a single dash, which begins at the dash offset.
  const arcs = arcStarts.map((start) => {
    const dash = `stroke-dasharray="${circumference * arcShare} ${circumference}" stroke-dashoffset="${-circumference * start}"`;
    return `<circle cx="128" cy="128" r="${radius}" ${dash}/>`;
  });
  return drawPicture(256, 256, [`<g fill="none" stroke="${white}" stroke-width="${lineWidth}" stroke-linecap="round">`, arcs, '</g>']);
}

// Returns the sight of the weapons. Its lines are thin, so that they don't hide the target.
function drawSight() {
  const lines = [
    '<circle cx="64" cy="64" r="46" stroke-dasharray="50.3 22" stroke-dashoffset="-11"/>',
    '<path d="M64 8V30M64 98V120M8 64H30M98 64H120M64 63.9V64.1"/>', // four lines towards the centre, and a dot there
  ];
  return drawPicture(128, 128, [
    `<g fill="none" stroke="${outline}" stroke-opacity="0.45" stroke-width="7" stroke-linecap="round">`, lines, '</g>',
    `<g fill="none" stroke="${white}" stroke-width="4" stroke-linecap="round">`, lines, '</g>',
  ]);
}

export default async function writeRacePictures(write) {
  write('ui/race/map-player.png', drawMapArrow('#FFC93C'));
  write('ui/race/map-opponent.png', drawMapArrow('#FF4D5E'));
  write('ui/race/map-police.png', drawMapArrow(white));
  write('ui/race/map-finish.png', drawFinishSign());
  write('ui/race/sight.png', drawSight());
  for (const [name, ring] of Object.entries(nitrousRings)) write(`ui/race/ring-${name}.png`, drawRing(ring));

  emojis.forEach((emoji, i) => {
    const picture = `ui/race/emoji-${i}.png`;
    write(picture, drawEmoji(emoji));
    write(`ui/race/emojis/${i}.json`, JSON.stringify({ template: 'ui/race/emoji.json', set: { 'Face/Picture.sprite': picture } }));
  });
  write('ui/race/emoji-part.png', drawEmojiHighlight());
}
