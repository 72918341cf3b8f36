// Draws the rivals of the story, its cup and its stars.
//
// A portrait shows head and shoulders from the front, in 480 by 600 pixels. The light comes from the left. Everything on the right is in
// the shade, with a bright edge in the colour of the rival's evening sky.
import { drawPicture, filledCircle, filledPath, filledPolygon, linePath, starCorners } from '../lib/drawing.mjs';

const outline = '#12162E';
const white = '#FFFFFF';
const gold = '#FFC93C';

const portraitSize = { width: 480, height: 600 };

// The head, the hair and everything on the head are in this group, which moves them down by 46 pixels.
const headGroup = '<g transform="translate(0 46)">';
const faceOutline = 'M164 196C160 104 320 104 316 196L313 244C308 288 268 330 240 330C212 330 172 288 167 244Z';

// Returns an eye with its lid and brow. `side` is -1 for the eye on the left of the picture, and 1 for the one on the right.
// `browTilt` moves the inner end of the brow down, which makes the person look stern.
function eyeShapes(side, { irisColour, lidColour, browColour, browTilt }) {
  const middle = 240 + side * 39;
  const inner = middle - side * 21;
  const outer = middle + side * 23;
  const browMiddle = middle + side * 4;
  const innerBrowY = 194 + browTilt;
  const browTopY = 180 - browTilt / 2;
  const outerBrowY = 192 - browTilt / 2;
  return [
    filledPath(`M${inner} 224Q${middle} 204 ${outer} 218Q${middle + side * 4} 238 ${inner} 224Z`, white), // eyeball
    filledCircle({ x: middle + 2, y: 219 }, 9.5, irisColour),
    filledCircle({ x: middle + 2, y: 219 }, 4.5, outline), // pupil
    filledCircle({ x: middle + 5, y: 215 }, 2.6, white), // reflection
    linePath(`M${inner} 224Q${middle} 201 ${outer + side * 4} 214`, lidColour, 6.5),
    linePath(`M${inner} ${innerBrowY}Q${browMiddle} ${browTopY} ${outer + side * 3} ${outerBrowY}`, browColour, 10),
  ];
}

// Returns the picture of a rival. The fields from `skin` to `shirt` are colours; `jacket` has two for a gradient. `eyes` has the options of
// the function `eyeShapes`. All other fields are lists of shapes.
function drawPortrait({
  skin, skinInShade, brightEdge, jacket, lapel, shirt,
  eyes, mouth, hair, behindHead = [], onHead = [], aroundNeck = [],
}) {
  return drawPicture(portraitSize.width, portraitSize.height, [
    `<clipPath id="face"><path d="${faceOutline}"/></clipPath>`,
    '<linearGradient id="jacket" x1="0" y1="0" x2="1" y2="1">',
    `<stop offset="0" stop-color="${jacket[0]}"/><stop offset="1" stop-color="${jacket[1]}"/>`,
    '</linearGradient>',

    headGroup, behindHead, '</g>',

    filledPath('M198 280H284V420L240 470L198 420Z', skinInShade), // neck
    filledPath('M198 280H238V455L198 420Z', skin),
    filledPath('M190 392L240 452L292 392L330 420V600H150V420Z', shirt),
    filledPath('M24 600C28 480 84 432 186 390L238 520L244 600Z', 'url(#jacket)'), // left half of the jacket
    filledPath('M456 600C452 480 396 432 296 390L240 520L236 600Z', 'url(#jacket)'), // right half of the jacket
    filledPath('M456 600C452 480 396 432 296 390L304 406C384 440 432 492 436 600Z', brightEdge), // along the right shoulder
    filledPath('M186 390L150 424L176 462L160 480L240 600L238 520Z', lapel), // on the left
    filledPath('M296 390L332 424L306 462L322 480L240 600L240 520Z', lapel, 0.8), // on the right
    aroundNeck,

    headGroup,
    `<ellipse cx="163" cy="226" rx="14" ry="24" fill="${skin}"/>`, // ears
    `<ellipse cx="317" cy="226" rx="14" ry="24" fill="${skinInShade}"/>`,
    filledPath(faceOutline, skin),
    '<g clip-path="url(#face)">',
    filledPath('M258 90L262 200L250 262L268 300L246 340H340V90Z', skinInShade), // right half of the face
    filledPath('M304 120L318 240L286 310L300 330L340 300V120Z', brightEdge, 0.75), // right cheek
    '</g>',
    linePath('M236 214L226 258Q240 268 252 258', skinInShade, 6), // nose
    eyeShapes(-1, eyes), eyeShapes(1, eyes), mouth, hair, onHead,
    '</g>',
  ]);
}

// A courier who knows every alley.
const drawNico = () => drawPortrait({
  skin: '#E8A878', skinInShade: '#B9714F', brightEdge: '#FF9A4D',
  jacket: ['#FF7A33', '#C93C12'], lapel: '#8E2409', shirt: '#F4ECE4',
  eyes: { irisColour: '#4A8F5C', lidColour: '#2B1A1E', browColour: '#2B1A1E', browTilt: -4 },
  mouth: [ // a grin
    '<path d="M208 284Q246 302 276 274Q266 308 240 308Q220 306 208 284Z" fill="#FFFFFF" stroke="#7A3226" stroke-width="5" stroke-linejoin="round"/>',
  ],
  hair: [
    filledPath('M158 200C140 90 214 66 246 70C304 72 336 120 320 204L308 176C290 150 262 152 240 158C212 150 186 152 172 176Z', '#2B1A1E'),
    filledPath('M156 160C150 62 330 62 324 160C290 132 190 132 156 160Z', '#1CC8B7'), // cap, worn backwards
    filledPath('M246 86C300 88 326 112 324 160C308 146 282 140 256 138Z', '#0E8F86'), // its shaded side
    filledPath('M192 142Q240 118 288 142L282 152Q240 134 198 152Z', outline), // its strap
  ],
  onHead: [linePath('M184 262L200 256', '#F4ECE4', 7)], // plaster on the cheek
  aroundNeck: [ // headphones
    linePath('M150 412C160 470 320 470 330 412', outline, 20),
    '<rect x="128" y="376" width="42" height="66" rx="18" fill="#FFC93C"/>',
    '<rect x="312" y="376" width="42" height="66" rx="18" fill="#D99A1C"/>',
  ],
});

// She has crossed the desert more often than the postal van.
const drawAda = () => drawPortrait({
  skin: '#8A5238', skinInShade: '#5C3226', brightEdge: '#FFC25A',
  jacket: ['#D9A85C', '#8C5A28'], lapel: '#5E3A1A', shirt: '#2A2036',
  behindHead: [ // braids, with bands around them
    filledPath('M150 170C120 260 130 360 104 440L150 452C168 380 170 300 180 220Z', '#C9CFE4'),
    filledPath('M330 170C360 260 350 360 376 440L330 452C312 380 310 300 300 220Z', '#C9CFE4'),
    linePath('M128 290L166 300M120 340L162 350M112 392L156 402M352 290L314 300M360 340L318 350M368 392L324 402', '#8089AE', 8, 'butt'),
  ],
  eyes: { irisColour: '#D98A1E', lidColour: '#1E0F14', browColour: '#C9CFE4', browTilt: 5 },
  mouth: [
    filledPath('M212 288Q240 280 268 288Q242 304 212 288Z', '#B23A3A'), // lips
    linePath('M208 288Q240 292 274 284', '#3A1518', 5), // between the lips
  ],
  hair: [
    filledPath('M156 214C138 84 206 60 240 62C292 60 342 96 324 214C316 160 292 140 240 140C188 140 164 160 156 214Z', '#DDE2F2'),
    linePath('M196 74L186 146M240 64V138M284 74L294 146', '#99A2C6', 7), // partings
  ],
  onHead: [ // goggles
    filledPath('M152 150Q240 108 328 150V126Q240 84 152 126Z', '#3A2418'), // strap
    '<g stroke="#B8742C" stroke-width="8">', // frame
    filledPath('M168 104H232V138Q200 160 168 142Z', '#3FD0E0'),
    filledPath('M248 104H312V142Q280 160 248 138Z', '#1F95B4'),
    '</g>',
    filledPath('M178 112L200 112L184 138ZM258 112L276 112L262 136Z', white, 0.7), // reflections
  ],
  aroundNeck: [ // scarf
    filledPath('M144 398C176 448 306 448 338 398L352 446C300 500 180 500 130 446Z', '#E5402E'),
    filledPath('M240 436C300 436 326 414 338 398L352 446C320 480 280 486 240 486Z', '#A82318'), // its shaded side
    linePath('M156 430Q240 480 330 430', gold, 6, 'butt'), // stripe
  ],
});

// The champion of the city, unbeaten for nine years.
const drawSorel = () => drawPortrait({
  skin: '#F2CDBB', skinInShade: '#B98AA0', brightEdge: '#FF5FA8',
  jacket: ['#2A2350', '#14102E'], lapel: '#5B3FC8', shirt: '#F4ECE4',
  behindHead: [filledPath('M142 190C120 300 150 360 160 372H322C336 350 360 290 338 190Z', '#3A2A6E')], // hair
  eyes: { irisColour: '#7B4FE0', lidColour: '#1A1236', browColour: '#4A3A7E', browTilt: 8 },
  mouth: [
    filledPath('M214 286Q232 278 240 283Q250 278 270 284Q244 306 214 286Z', '#D4145A'), // lips
    linePath('M212 286Q240 292 274 281', '#6E0A34', 4), // between the lips
  ],
  hair: [
    filledPath('M150 260C120 110 190 56 262 62C340 68 356 170 336 300L316 216C318 170 300 132 268 122C248 166 200 184 168 190Z', '#EDEBFF'),
    filledPath('M262 62C340 68 356 170 336 300L316 216C318 170 300 132 268 122L276 96Z', '#A493E8'), // shaded side
    filledPath('M270 120C244 168 196 186 166 192L150 262C132 190 150 130 176 104Z', white), // fringe
  ],
  onHead: [
    filledPath('M160 244L154 292L164 300L172 290Z', gold), // earring
    filledCircle({ x: 274, y: 258 }, 4, '#6E3A55'), // mole
  ],
  aroundNeck: [ // raised collar
    filledPath('M186 390L168 350L196 330L220 430ZM296 390L314 350L286 330L262 430Z', '#5B3FC8'),
    filledPath('M296 390L314 350L286 330L262 430Z', '#3E2896'), // its shaded side
  ],
});

// Returns the cup at the end of the map of the story. It has the size of a portrait, because it takes the place of a rival.
function drawCup() {
  const shaded = '#E8952A';
  return drawPicture(portraitSize.width, portraitSize.height, [
    filledPath('M150 150H330V250C330 330 290 370 240 370C190 370 150 330 150 250Z', gold),
    filledPath('M240 150H330V250C330 330 290 370 240 370Z', shaded), // right half
    `<path d="M150 176H96C96 250 120 284 166 290M330 176H384C384 250 360 284 314 290" fill="none" stroke="${shaded}" stroke-width="22"/>`, // handles
    filledPath('M222 366H258V430H222Z', '#B86A16'), // stem
    filledPath('M160 430H320V480H160Z', '#1E2547'), // base
    linePath('M184 180L196 280', '#FFF2C0', 16), // reflection
  ]);
}

function drawStar(fill, edgeColour) {
  const corners = starCorners({ x: 64, y: 68 }, 56, 26);
  return drawPicture(128, 128, [`<g stroke="${edgeColour}" stroke-width="8" stroke-linejoin="round">`, filledPolygon(corners, fill), '</g>']);
}

export default async function writeStoryPictures(write) {
  write('story/nico.png', drawNico());
  write('story/ada.png', drawAda());
  write('story/sorel.png', drawSorel());
  write('story/cup.png', drawCup());
  write('story/star.png', drawStar(gold, '#E8761C'));
  write('story/star-open.png', drawStar(outline, '#5463B0'));
}
