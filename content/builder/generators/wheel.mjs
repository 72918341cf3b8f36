// Draws the spin wheel, the prizes on it, and the pictures of the screens on which players receive rewards.
//
// There are two wheels with different colours: ui/wheels/1 for weekdays, and ui/wheels/2 for weekends. The backend serves the pictures of
// the prizes, because it decides what can be won.
import {
  drawPicture, filledCircle, filledPath, filledPolygon, linePath, pointOnCircle, radialGradient, starCorners,
  transparentGroup, verticalGradient,
} from '../lib/drawing.mjs';
import { drawMesh } from '../lib/modelPicture.mjs';
import { drawOfferedCar } from './garagePictures.mjs';
import { coinHeapMesh, coinHeaps, crateColours, crateMesh } from './shop.mjs';
import { renderSigns } from './tracks/posters.mjs';

export const sources = ['source/rewards', 'source/cars', 'source/garage'];

const outline = '#12162E';
const darkest = '#0A0D20';
const cream = '#FFF6E0';
const white = '#FFFFFF';

// Colours of gradients, from top to bottom.
const gold = ['#FFE08A', '#D98A14'];
const turquoise = ['#C8FFF6', '#14988E'];
const red = ['#FF8A98', '#D92A3C'];

// ---- The wheel ----

const wheels = [
  { segmentColours: ['#3F6FD9', '#8A4BD8', '#12A79B', '#D0488E'], metal: gold }, // on weekdays
  { segmentColours: ['#E8481A', '#C22A6A', '#F09A1C', '#7A2BB8'], metal: turquoise }, // at weekends
];

// All parts of the wheel are drawn in a square of this size, and then scaled to the size of their picture.
const partSize = 1000;
const centre = { x: partSize / 2, y: partSize / 2 };
const segmentCount = 8;
const segmentAngle = 360 / segmentCount; // degrees
const segmentRadius = 462;

// Returns a square picture of a part. `size` is its width in pixels.
function renderPart(size, shapes) {
  return drawPicture(size, size, [`<g transform="scale(${size / partSize})">`, shapes, '</g>']);
}

// Returns the segment whose middle is at this angle. 0 degrees is at the top.
function segmentShape(degrees, fill) {
  const start = pointOnCircle(centre, segmentRadius, degrees - segmentAngle / 2);
  const end = pointOnCircle(centre, segmentRadius, degrees + segmentAngle / 2);
  const arc = `A${segmentRadius} ${segmentRadius} 0 0 1 ${end.x} ${end.y}`;
  return filledPath(`M${centre.x} ${centre.y}L${start.x} ${start.y}${arc}Z`, fill);
}

function borderShape(degrees) {
  const end = pointOnCircle(centre, segmentRadius, degrees);
  return `<path d="M${centre.x} ${centre.y}L${end.x} ${end.y}" stroke="${white}" stroke-opacity="0.75" stroke-width="5"/>`;
}

// Returns a peg on the edge of the wheel, with its shadow.
function pegShapes(degrees) {
  const { x, y } = pointOnCircle(centre, 478, degrees);
  return [filledCircle({ x, y: y + 5 }, 11, outline, 0.6), filledCircle({ x, y }, 10, cream)];
}

// Returns the part that turns.
function turningDiscShapes({ segmentColours, metal }) {
  const pegCount = 24;
  return [
    verticalGradient('rim', ...metal),
    radialGradient('shade', [
      { at: 0.2, colour: '#050818', opacity: 0.5 },
      { at: 0.75, colour: '#050818', opacity: 0 },
      { at: 1, colour: white, opacity: 0.22 },
    ]),
    filledCircle(centre, 498, outline),
    filledCircle(centre, 494, 'url(#rim)'),
    filledCircle(centre, 466, outline), // between the rim and the segments
    Array.from({ length: segmentCount }, (_, i) => segmentShape(i * segmentAngle, segmentColours[i % segmentColours.length])),
    filledCircle(centre, segmentRadius, 'url(#shade)'), // makes the segments darker in the middle and lighter at the rim
    Array.from({ length: segmentCount }, (_, i) => borderShape((i + 0.5) * segmentAngle)),
    Array.from({ length: pegCount }, (_, i) => pegShapes(((i + 0.5) * 360) / pegCount)),
  ];
}

// Returns the stand behind the wheel. Around its edge are eight dark sockets, in which the screen shows lamps. Between two sockets are two
// screws.
function standShapes({ metal }) {
  const socketCount = 8;
  const socketAngle = 360 / socketCount; // degrees from one socket to the next
  const positionAt = (degrees) => pointOnCircle(centre, 455, degrees);
  const screwAt = (degrees) => filledCircle(positionAt(degrees), 7, '#8C9AE0');
  const socketsAndScrews = Array.from({ length: socketCount }, (_, i) => {
    const degrees = i * socketAngle;
    const socket = filledCircle(positionAt(degrees), 17, darkest);
    return [socket, screwAt(degrees + socketAngle / 3), screwAt(degrees + (socketAngle * 2) / 3)];
  });
  return [
    verticalGradient('edge', ...metal),
    verticalGradient('body', '#4A58A8', '#171D3D'),
    filledCircle(centre, 496, darkest, 0.55), // shadow
    filledCircle(centre, 488, 'url(#edge)'),
    filledCircle(centre, 476, 'url(#body)'),
    socketsAndScrews,
    filledCircle(centre, 436, darkest), // behind the wheel
  ];
}

// Returns the arrow at the top, which points down at the prize.
function pointerShapes() {
  const eyelet = { x: 500, y: 300 };
  return [
    verticalGradient('face', ...red),
    filledPath('M500 980L250 420A280 280 0 1 1 750 420Z', outline),
    filledPath('M500 890L290 400A240 240 0 1 1 710 400Z', 'url(#face)'),
    filledPath('M500 890L290 400A240 240 0 0 1 500 44Z', white, 0.28), // makes the left half lighter
    filledCircle(eyelet, 96, outline),
    filledCircle(eyelet, 66, cream),
  ];
}

// Returns the cap in the middle of the wheel, with a star.
function hubShapes({ metal }) {
  const shadowCentre = { x: centre.x, y: centre.y + 26 };
  return [
    verticalGradient('face', ...metal),
    filledCircle(centre, 490, outline),
    filledCircle(centre, 450, cream),
    filledCircle(centre, 400, 'url(#face)'),
    filledPolygon(starCorners(shadowCentre, 300, 135), outline, 0.35),
    filledPolygon(starCorners(centre, 300, 135), white),
  ];
}

// ---- Prizes on the wheel ----

const prizeSize = 256;

// Returns attributes of a text that is centred at `x` and has a dark outline.
function outlinedTextAttributes({ x, y, size, fill, outlineWidth }) {
  return `x="${x}" y="${y}" font-size="${size}" text-anchor="middle" fill="${fill}"
    stroke="${outline}" stroke-width="${outlineWidth}" stroke-linejoin="round" paint-order="stroke"`;
}

// Returns the picture of a prize, with a text below it.
function drawLabelledPrize(png, text) {
  return renderSigns(prizeSize, prizeSize, `
    <image href="data:image/png;base64,${png.toString('base64')}" x="28" y="0" width="200" height="176"/>
    <text ${outlinedTextAttributes({ x: 128, y: 236, size: 84, fill: white, outlineWidth: 14 })}>${text}</text>`);
}

function drawFreeSpinPrize() {
  const arc = 'M60 104A68 68 0 1 1 84 152';
  const arrowHead = 'M22 74L62 132L108 82Z';
  return renderSigns(prizeSize, prizeSize, `
    ${linePath(arc, outline, 42)}
    <path d="${arrowHead}" fill="${outline}" stroke="${outline}" stroke-width="16" stroke-linejoin="round"/>
    ${linePath(arc, white, 26)}
    ${filledPath(arrowHead, white)}
    <text ${outlinedTextAttributes({ x: 128, y: 240, size: 62, fill: '#FFC93C', outlineWidth: 12 })}>FREE SPIN</text>`);
}

// Returns a picture of coins or of a crate. `pile` is "zc-2" for the second heap of ZC coins, or "crate-1" for a crate of type 1.
function drawPile(pile) {
  const [kind, number] = pile.split('-');
  const mesh = kind === 'crate' ? crateMesh(crateColours[number]) : coinHeapMesh(kind, coinHeaps[number - 1]);
  return drawMesh(mesh, 120);
}

// `prize` is an entry of source/rewards/wheel.json. If it gives coins, `gives` is [currency, amount].
function drawPrize({ isFreeSpin, pile, gives }) {
  if (isFreeSpin) return drawFreeSpinPrize();
  const label = gives ? gives[1] : 'CRATE';
  return drawLabelledPrize(drawPile(pile), label);
}

// ---- Screens for rewards ----

// Returns a medal for one stage of an achievement.
function drawStageMedal(gradient, starColour) {
  return drawPicture(128, 128, [
    verticalGradient('face', ...gradient),
    filledCircle({ x: 64, y: 64 }, 60, outline),
    filledCircle({ x: 64, y: 64 }, 53, 'url(#face)'),
    filledPolygon(starCorners({ x: 64, y: 67 }, 36, 16.2), starColour),
  ]);
}

// Returns a golden digit for the player's new level.
function drawLevelDigit(digit) {
  return renderSigns(140, 210, `
    ${verticalGradient('gold', '#FFF6D0', '#FFB52C')}
    <text ${outlinedTextAttributes({ x: 68, y: 180, size: 216, fill: 'url(#gold)', outlineWidth: 20 })}>${digit}</text>`);
}

// Returns the badge on which the new level is shown.
function drawLevelBadge() {
  const hexagon = (radius, fill) => {
    const corners = Array.from({ length: 6 }, (_, i) => pointOnCircle({ x: 280, y: 280 }, radius, i * 60));
    return `<g stroke="${fill}" stroke-width="24" stroke-linejoin="round">${filledPolygon(corners, fill)}</g>`;
  };
  return drawPicture(560, 560, [
    verticalGradient('rim', '#FFE08A', '#C97A12'),
    verticalGradient('face', '#5A4BB8', '#231B4E'),
    hexagon(262, outline),
    hexagon(250, 'url(#rim)'),
    hexagon(218, outline),
    hexagon(210, 'url(#face)'),
    transparentGroup(0.08, filledPath('M80 300L400 110L470 150L80 380Z', white)), // a reflection across the badge
  ]);
}

const leagueColours = ['#9CC2FF', '#7FF0DF', '#FFC93C', '#C9A6FF']; // of all leagues except the highest, from the lowest

function drawLeagueGlow(colour) {
  return drawPicture(256, 256, [
    radialGradient('glow', [{ at: 0, opacity: 0.9 }, { at: 0.3, colour, opacity: 0.6 }, { at: 1, colour, opacity: 0 }]),
    filledCircle({ x: 128, y: 128 }, 128, 'url(#glow)'),
  ]);
}

// Returns the card of the premium pass, with a crown.
function drawPremiumPass() {
  return renderSigns(430, 430, `
    ${verticalGradient('card', '#FFE9A8', '#E08A14')}
    <g transform="rotate(-7 215 215)">
      <rect x="55" y="25" width="320" height="380" rx="34" fill="${outline}"/>
      <rect x="69" y="39" width="292" height="352" rx="24" fill="url(#card)"/>
      <rect x="87" y="57" width="256" height="316" rx="14" fill="none" stroke="${white}" stroke-opacity="0.6" stroke-width="5"/>
      <path d="M130 250L114 134L172 186L215 104L258 186L316 134L300 250Z" fill="${white}" stroke="#8A4A08" stroke-width="8" stroke-linejoin="round"/>
      <text x="215" y="330" font-size="76" text-anchor="middle" fill="#6A3606">PREMIUM</text>
    </g>`);
}

function drawSpark() {
  return drawPicture(64, 64, [
    radialGradient('spark', [{ at: 0, opacity: 1 }, { at: 0.25, opacity: 0.9 }, { at: 1, opacity: 0 }]),
    filledCircle({ x: 32, y: 32 }, 32, 'url(#spark)'),
  ]);
}

export default async function writeWheelPictures(write, read) {
  wheels.forEach((wheel, i) => {
    const folder = `ui/wheels/${i + 1}`;
    write(`${folder}/spinwheel.png`, renderPart(1000, turningDiscShapes(wheel)));
    write(`${folder}/stand.png`, renderPart(1000, standShapes(wheel)));
    write(`${folder}/pointer.png`, renderPart(200, pointerShapes()));
    write(`${folder}/centre.png`, renderPart(300, hubShapes(wheel)));
  });
  write('ui/wheels/wedge.png', renderPart(500, segmentShape(0, white))); // lights up the winning segment

  JSON.parse(read('source/rewards/wheel.json')).forEach((prize, i) => {
    write(`served/pictures/wheel/${i}.png`, drawPrize(prize));
    // Players who don't own this car yet can win it. For the others, the wheel shows the coins that they get instead.
    if (prize.car) write(`served/pictures/wheel/${i}-car.png`, drawLabelledPrize(drawOfferedCar(read, prize.car), 'CAR'));
  });

  write('ui/rewards/stage.png', drawStageMedal(['#35417E', '#20274D'], outline));
  write('ui/rewards/stage-done.png', drawStageMedal(gold, white));
  for (let digit = 0; digit < 10; digit += 1) write(`ui/rewards/digit-${digit}.png`, drawLevelDigit(digit));
  write('ui/rewards/badge.png', drawLevelBadge());
  leagueColours.forEach((colour, i) => write(`ui/rewards/glow-${i}.png`, drawLeagueGlow(colour)));
  write('ui/rewards/pass.png', drawPremiumPass());
  write('ui/rewards/dim.png', drawPicture(8, 8, [filledPath('M0 0H8V8H0Z', darkest, 0.62)])); // covers all daily gifts except today's
  write('ui/rewards/empty.png', drawPicture(8, 8, []));
  write('ui/rewards/spark.png', drawSpark());
  write('ui/rewards/star.png', drawPicture(128, 128, [filledPolygon(starCorners({ x: 64, y: 66 }, 58, 26.1), white)]));
}
