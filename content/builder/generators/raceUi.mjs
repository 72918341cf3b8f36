// Pictures of the race's screen: what moves on its map, the rings of the nitrous button, and the weapons' sight.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

const arrow = (fill) => `<path d="M32 5 L55 57 L32 45 L9 57 Z" fill="${fill}" stroke="#12162E" stroke-width="5" stroke-linejoin="round"/>`;
const flag = `<circle cx="32" cy="32" r="27" fill="#FFFFFF" stroke="#12162E" stroke-width="5"/>${
  [0, 1, 2, 3].flatMap((row) => [0, 1, 2, 3].filter((column) => (row + column) % 2).map((column) => `<rect x="${16 + column * 8}" y="${16 + row * 8}" width="8" height="8" fill="#12162E"/>`)).join('')}`;
const icons = { player: arrow('#FFC93C'), opponent: arrow('#FF4D5E'), finish: flag, police: arrow('#FFFFFF') };

// What racers say to each other, by the number that is sent.
const shades = { sun: ['#FFE08A', '#FFB52C'], red: ['#FF9A6A', '#F0384B'], blue: ['#9CC2FF', '#3F6FD9'], teal: ['#9CFFF0', '#1CC8B7'] };
const eye = (x) => `<ellipse cx="${x}" cy="54" rx="8" ry="11" fill="#12162E"/>`;
const line = (path) => `<path d="${path}" fill="none" stroke="#12162E" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/>`;
const laugh = '<path d="M34 70H94C94 92 80 104 64 104S34 92 34 70Z" fill="#12162E"/><path d="M46 98C52 88 76 88 82 98C76 103 52 103 46 98Z" fill="#F0384B"/>';
const emojis = [
  ['sun', eye(46) + eye(82) + laugh],                                                                    // happy
  ['sun', line('M34 56Q44 44 54 56') + line('M74 56Q84 44 94 56') + laugh + '<path d="M24 62C12 78 18 88 26 86S36 76 24 62ZM104 62C116 78 110 88 102 86S92 76 104 62Z" fill="#7FD4FF"/>'], // in tears of laughter
  ['sun', '<path d="M22 44H106V54C106 70 74 72 68 52H60C54 72 22 70 22 54Z" fill="#12162E"/>' + line('M46 84Q66 96 86 80')], // cool
  ['red', line('M32 40L54 50') + line('M96 40L74 50') + eye(46) + eye(82) + line('M42 92Q64 74 86 92')],  // angry
  ['blue', eye(46) + eye(82) + line('M44 94Q64 78 84 94') + '<path d="M88 64C76 82 82 94 90 94S104 84 88 64Z" fill="#FFFFFF"/>'], // sad
  ['sun', eye(46) + eye(82) + '<ellipse cx="64" cy="88" rx="13" ry="16" fill="#12162E"/>'],               // surprised
  ['sun', eye(46) + line('M74 54H94') + line('M42 80Q64 96 86 80') + '<path d="M60 90H82V100C82 112 60 112 60 100Z" fill="#F0384B"/>'], // teasing
  ['teal', line('M34 54H54') + line('M74 54H94') + line('M46 88H82')],                                   // bored
];
const emoji = ([shade, face]) => `<linearGradient id="face" gradientTransform="rotate(90)"><stop offset="0" stop-color="${shades[shade][0]}"/><stop offset="1" stop-color="${shades[shade][1]}"/></linearGradient>
  <circle cx="64" cy="64" r="58" fill="url(#face)" stroke="#12162E" stroke-width="6"/>${face}`;

// The part of the ring that is chosen: the first eighth from the top.
const emojiPart = `<path d="M256 6A250 250 0 0 1 432.8 79.2L323.9 188.1A96 96 0 0 0 256 160Z" fill="#FFFFFF"/>`;

// Arcs, as [start, length] in parts of the round.
const rings = {
  outer: { radius: 120, width: 7, arcs: [[0, 0.27], [0.333, 0.27], [0.667, 0.27]] },
  middle: { radius: 120, width: 4, arcs: [[0, 1]] },
  inner: { radius: 118, width: 9, arcs: [[0, 0.06], [0.25, 0.06], [0.5, 0.06], [0.75, 0.06]] },
};

// Thin, so that it doesn't hide who is aimed at.
const sight = ['stroke="#12162E" stroke-opacity="0.45" stroke-width="7"', 'stroke="#FFFFFF" stroke-width="4"'].map((line) => `<g fill="none" stroke-linecap="round" ${line}>
  <circle cx="64" cy="64" r="46" stroke-dasharray="50.3 22" stroke-dashoffset="-11"/><path d="M64 8V30M64 98V120M8 64H30M98 64H120M64 63.9V64.1"/></g>`).join('');

export async function build(write) {
  const draw = (size, content) => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}">${content}</svg>`).render().asPng();
  for (const [name, content] of Object.entries(icons)) write(`ui/race/map-${name}.png`, draw(64, content));
  write('ui/race/sight.png', draw(128, sight));
  emojis.forEach((one, i) => {
    write(`ui/race/emoji-${i}.png`, draw(128, emoji(one)));
    write(`ui/race/emojis/${i}.json`, JSON.stringify({ template: 'ui/race/emoji.json', set: { 'Face/Picture.sprite': `ui/race/emoji-${i}.png` } }));
  });
  write('ui/race/emoji-part.png', draw(512, emojiPart));
  for (const [name, { radius, width, arcs }] of Object.entries(rings)) {
    const round = 2 * Math.PI * radius;
    const parts = arcs.map(([start, length]) => `<circle cx="128" cy="128" r="${radius}" fill="none" stroke="#FFFFFF" stroke-width="${width}" stroke-linecap="round"
      stroke-dasharray="${round * length} ${round}" stroke-dashoffset="${-round * start}"/>`);
    write(`ui/race/ring-${name}.png`, draw(256, parts.join('')));
  }
}
