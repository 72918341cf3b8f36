// Draws the liveries of the cars. To add a design, write a function like twoStripes(), and add it to `designs`.
//
// A livery covers the whole car, wrapped around it from one sill to the other. In the picture, the nose is on the right, the
// right side of the car is at the bottom and its left side at the top. The line through the middle of the picture runs along
// the middle of the bonnet and the roof. The picture is stretched to the length of each car.
//
// Drawings for liveries use metres, with the origin in the middle of the car: x from -2.2 at the tail to 2.2 at the nose, and
// y from 0 in the middle of the roof to 1.7 at the sill. Bonnet and roof end at about 0.85.
import { Random, smoothstep } from '../../../lib/vector.mjs';
import { curveThrough } from '../body/surface.mjs';
import { draw, filledPath, linePath, repeat } from './drawing.mjs';

export const liverySize = [1024, 768]; // pixels
const [liveryWidth, liveryHeight] = liverySize;
const coveredLength = 4.4; // metres from the left to the right edge of the picture
const middleToSill = 1.7; // metres from the middle to the upper and the lower edge of the picture

// Returns a function that finds the position of a point of the car on the picture. The position is [right, down], from 0 to 1.
export function makeLiveryMapping(car) {
  const shoulderHeightAt = curveThrough(car.body.at(-2).y);
  return ([x, y, z]) => {
    // On the sides of the car, the distance down from the shoulder counts as well. The change from the top to the sides is gradual.
    const sideShare = smoothstep(0.45, 0.8, Math.abs(x) / car.halfWidth);
    const belowShoulder = Math.max(0, shoulderHeightAt(z) - y);
    const metresFromMiddle = Math.abs(x) + belowShoulder * sideShare;
    const ahead = z / (2 * car.halfLength + 0.06); // from -0.5 at the tail to 0.5 at the nose
    const right = (Math.sign(x) * metresFromMiddle) / (2 * middleToSill); // from -0.5 at the left sill to 0.5 at the right one
    return [0.5 + ahead, 0.5 + right];
  };
}

// ---- shapes in metres ----

// Returns an SVG transform for a drawing in metres, whose origin is put at (x, y) of the car. `y` is negative on the left side.
function transformAt(x, y, { size = 1, rotation = 0, mirrored = false } = {}) {
  const pixelsPerMetre = { x: liveryWidth / coveredLength, y: liveryHeight / (2 * middleToSill) };
  const origin = `${liveryWidth / 2 + x * pixelsPerMetre.x} ${liveryHeight / 2 + y * pixelsPerMetre.y}`;
  const scale = `${size * pixelsPerMetre.x} ${size * pixelsPerMetre.y * (mirrored ? -1 : 1)}`;
  return `translate(${origin}) rotate(${rotation}) scale(${scale})`;
}

// Draws the shapes on the right half of the car, and their mirror image on the left half.
const onBothHalves = (shapes) => `
  <g transform="${transformAt(0, 0)}">${shapes}</g>
  <g transform="${transformAt(0, 0, { mirrored: true })}">${shapes}</g>`;

// A stripe from the tail to the nose. `from` and `to` are distances from the middle of the car.
const stripeShape = (from, to, colour) => filledPath(`M-2.3 ${from}H2.3V${to}H-2.3Z`, colour);

// ---- texts on liveries ----

// The characters that liveries need, as SVG paths. Each is 1 high, and its upper left corner is at the origin.
const glyphs = {
  0: 'M.1 0H.5Q.6 0 .6 .1V.9Q.6 1 .5 1H.1Q0 1 0 .9V.1Q0 0 .1 0ZM.2 .2V.8H.4V.2Z',
  1: 'M.1 0H.42V1H.2V.2H.1Z',
  2: 'M0 0H.6V.6H.22V.8H.6V1H0V.42H.38V.2H0Z',
  3: 'M0 0H.6V1H0V.8H.38V.6H.1V.4H.38V.2H0Z',
  4: 'M0 0H.22V.42H.38V0H.6V1H.38V.62H0Z',
  5: 'M0 0H.6V.2H.22V.4H.6V1H0V.8H.38V.58H0Z',
  6: 'M0 0H.6V.2H.22V.4H.6V1H0ZM.22 .58V.8H.38V.58Z',
  7: 'M0 0H.6V.25L.35 1H.12L.36 .2H0Z',
  8: 'M0 0H.6V1H0ZM.22 .18V.4H.38V.18ZM.22 .58V.82H.38V.58Z',
  9: 'M0 0H.6V1H0V.8H.38V.6H0ZM.22 .2V.42H.38V.2Z',
  P: 'M0 0H.6V.6H.22V1H0ZM.22 .2V.4H.38V.2Z',
  O: 'M0 0H.6V1H0ZM.22 .2V.8H.38V.2Z',
  L: 'M0 0H.22V.8H.58V1H0Z',
  I: 'M0 0H.22V1H0Z',
  C: 'M0 0H.6V.2H.22V.8H.6V1H0Z',
  E: 'M0 0H.6V.2H.22V.4H.5V.6H.22V.8H.6V1H0Z',
};

// Draws a text whose middle is at the origin. `advanceOf(character)` returns the distance to the next character.
function textShapes(text, colour, advanceOf) {
  const characters = [...text];
  const textWidth = characters.reduce((sum, character) => sum + advanceOf(character), 0);
  let x = -textWidth / 2;
  let shapes = '';
  for (const character of characters) {
    shapes += `<path transform="translate(${x} -0.5)" d="${glyphs[character]}" fill="${colour}" fill-rule="evenodd"/>`;
    x += advanceOf(character);
  }
  return shapes;
}

// Draws a race number on a disc: on both doors and on the roof. `doorX` and `doorY` are the middle of the disc on a door.
function raceNumberShapes(number, discColour, { doorX = -0.05, doorY = 1.13 } = {}) {
  const [red, green, blue] = [1, 3, 5].map((start) => parseInt(discColour.slice(start, start + 2), 16));
  const isDiscBright = red * 0.3 + green * 0.6 + blue * 0.1 > 110;
  const digits = textShapes(String(number), isDiscBright ? '#12162E' : '#F4EFE6', () => 0.7);
  const disc = (transform) => `
    <g transform="${transform}">
      <circle r="0.95" fill="${discColour}"/>
      <g transform="translate(0.05 0)">${digits}</g>
    </g>`;
  const rightDoor = disc(transformAt(doorX, doorY, { size: 0.24 }));
  const leftDoor = disc(transformAt(doorX, -doorY, { size: 0.24, rotation: 180 }));
  const roof = disc(transformAt(-0.45, 0, { size: 0.3, rotation: 90 }));
  return rightDoor + leftDoor + roof;
}

// ---- designs of the liveries ----

// Each function gets the three colours of a colour scheme. The whole car already has the ground colour of the scheme.
const designs = {
  1: twoStripes,
  2: waves,
  3: colouredNose,
  4: slantingRibbons,
  5: flames,
  6: camouflage,
  7: colouredTail,
  8: chequers,
};
export const designIds = Object.keys(designs).map(Number);

function twoStripes(first, second) {
  return onBothHalves(stripeShape(0.07, 0.25, first) + stripeShape(0.28, 0.31, second));
}

function waves(first, second) {
  const wide = filledPath('M-2.3 .78L-.6 1.02L2.3 .88V1.04L-.5 1.2L-2.3 1.06Z', first);
  const narrow = filledPath('M-2.3 1.1L-.5 1.24L2.3 1.08V1.13L-.4 1.3L-2.3 1.18Z', second);
  return onBothHalves(wide + narrow) + raceNumberShapes(27, first);
}

function colouredNose(first, second) {
  const nose = filledPath('M2.3 0V1.7H1.25L.85 1.25L.5 .9L.95 .55L.7 0Z', first);
  const jaggedEdge = filledPath('M1.25 1.7L.85 1.25L.5 .9L.95 .55L.7 0H.6L.83 .53L.36 .9L.74 1.3L1.1 1.7Z', second);
  const wedgeAtTail = filledPath('M-2.3 1.25L-1 1.32L-2.3 1.7Z', first);
  return onBothHalves(nose + jaggedEdge + wedgeAtTail) + raceNumberShapes(8, second);
}

function slantingRibbons(first, second, third) {
  const ribbons = [first, second, third, second, first].map((colour, i) => {
    const shift = i * 0.34; // towards the nose
    const top = { left: -1.5 + shift, right: -1.36 + shift };
    const bottom = { left: -2.3 + shift, right: -2.1 + shift };
    return filledPath(`M${bottom.left} 1.7L${top.left} .4L${top.right} .4L${bottom.right} 1.7Z`, colour);
  });
  return onBothHalves(ribbons.join('') + stripeShape(0, 0.12, first));
}

// Flames that start at the front wheels and run back along the car.
function flames(first, second) {
  const tongues = [
    { x: 1.3, y: 1.1, length: 1.7, halfWidth: 0.13 },
    { x: 1.4, y: 0.9, length: 2.0, halfWidth: 0.12 },
    { x: 1.3, y: 1.33, length: 1.2, halfWidth: 0.12 },
    { x: 1.5, y: 0.62, length: 1.5, halfWidth: 0.11 },
    { x: 1.6, y: 0.36, length: 1.7, halfWidth: 0.1 },
    { x: 1.7, y: 0.1, length: 1.4, halfWidth: 0.1 },
  ];
  const smallerTongues = tongues.map(({ x, y, length, halfWidth }) => ({ x, y, length: length * 0.7, halfWidth: halfWidth * 0.82 }));
  const outerFlames = tongues.map(flamePath).join('');
  const innerFlames = smallerTongues.map(flamePath).join('');
  const outerNose = 'M2.3 0V1.7H1.25V0Z';
  const innerNose = 'M2.3 0V1.7H1.6V0Z';
  // The noses have their own paths. In one path with the flames, the areas where both overlap would stay empty.
  const outer = filledPath(outerFlames, first) + filledPath(outerNose, first);
  const inner = filledPath(innerFlames, second) + filledPath(innerNose, second);
  return onBothHalves(outer + inner);
}

// Returns the outline of a flame that gets narrower from (x, y) towards the tail of the car. It begins further ahead, in the nose.
function flamePath({ x, y, length, halfWidth }) {
  const rootX = 1.7;
  // Returns a point of the outline. The arguments are shares of the length and of half the width.
  const pointAt = (backwards, outwards) => `${x - length * backwards} ${y + halfWidth * outwards}`;
  const tip = pointAt(1, -0.5);
  const upperEdge = `M${rootX} ${y - halfWidth}L${pointAt(0, -1)}C${pointAt(0.4, -1.5)} ${pointAt(0.6, 0.4)} ${tip}`;
  const lowerEdge = `C${pointAt(0.6, 1.4)} ${pointAt(0.3, 0.2)} ${pointAt(0, 1)}L${rootX} ${y + halfWidth}Z`;
  return upperEdge + lowerEdge;
}

// Random polygons with five corners.
function camouflage(...colours) {
  const random = new Random(`camouflage ${colours[0]}`);
  const patches = Array.from({ length: 46 }, () => {
    const x = random.between(-2.3, 2.3);
    const y = random.between(0, 1.7);
    const size = random.between(0.15, 0.42);
    const corners = Array.from({ length: 5 }, (_, i) => {
      const angle = (i / 5) * 6.28 + random.next();
      return `${(x + Math.cos(angle) * size).toFixed(3)} ${(y + Math.sin(angle) * size * 0.7).toFixed(3)}`;
    });
    return filledPath(`M${corners.join('L')}Z`, random.pick(colours));
  });
  return onBothHalves(patches.join(''));
}

function colouredTail(first, second, third) {
  const tail = filledPath('M-2.3 0H-.2L-1.1 1.7H-2.3Z', first);
  const wideEdge = filledPath('M-.2 0L-1.1 1.7H-.96L-.06 0Z', second);
  const narrowEdge = filledPath('M.02 0L-.88 1.7H-.83L.07 0Z', third);
  return onBothHalves(tail + wideEdge + narrowEdge) + raceNumberShapes(64, third, { doorX: 0.2 });
}

// A chequered band on the rear half of the sides, and a stripe over the roof.
function chequers(first, second, third) {
  const squareAt = (column) => {
    const x = -2.25 + column * 0.22;
    const y = 0.9 + (column % 2) * 0.13;
    return filledPath(`M${x} ${y}h.22v.13h-.22Z`, first);
  };
  const squares = repeat(9, squareAt);
  const borders = linePath('M-2.3 .86H2.3M-2.3 1.2H2.3', second, 0.03);
  return onBothHalves(squares + borders + stripeShape(0, 0.2, first) + stripeShape(0.22, 0.25, third));
}

// ---- liveries ----

const colourSchemes = [
  { ground: '#F4EFE6', colours: ['#1E2F7A', '#F0384B', '#12162E'] },
  { ground: '#12162E', colours: ['#FF6B2C', '#FFC93C', '#F4EFE6'] },
  { ground: '#F0384B', colours: ['#F4EFE6', '#12162E', '#FFC93C'] },
  { ground: '#1CC8B7', colours: ['#12162E', '#F4EFE6', '#FF6B2C'] },
  { ground: '#17181F', colours: ['#F0384B', '#FFB02E', '#F4EFE6'] },
  { ground: '#6E7F5A', colours: ['#3E4B36', '#A7A878', '#2A2E28'] },
  { ground: '#3F6FD9', colours: ['#F4EFE6', '#FF6B2C', '#12162E'] },
  { ground: '#FF7A1F', colours: ['#12162E', '#F4EFE6', '#FFC93C'] },
];
const backgroundShape = (colour) => `<rect width="${liveryWidth}" height="${liveryHeight}" fill="${colour}"/>`;

// Draws a livery. Design 0 is only a thin line along the middle. `scheme` is the index of the colour scheme. Larger numbers
// start again with the first scheme, and -1 is the last one.
export function drawLivery(design, scheme) {
  const { ground, colours } = colourSchemes[(scheme + colourSchemes.length) % colourSchemes.length];
  const shapes = design ? designs[design](...colours) : onBothHalves(stripeShape(0, 0.03, colours[0]));
  return draw(backgroundShape(ground) + shapes, liverySize);
}

// The livery that looks the same on all car models.
export const drawSharedLivery = (design) => drawLivery(design, design + 1);
// The livery of a car from the market. Each model has colours of its own.
export const drawModelLivery = (model, design) => drawLivery(design, design - 1 + (model - 1) * 3);

// Draws the livery of police cars: white with dark blue ends, and yellow and blue squares along the sides.
export function drawPoliceLivery() {
  const [darkBlue, yellow, blue] = ['#16225E', '#FFD43C', '#2446B8'];
  const squareAt = (column, row) => {
    const x = -2.3 + column * 0.29;
    const y = 1.2 + row * 0.13;
    return filledPath(`M${x} ${y}h.29v.13h-.29Z`, (column + row) % 2 ? yellow : blue);
  };
  const squares = repeat(16, (column) => squareAt(column, 0) + squareAt(column, 1));
  const ends = filledPath('M1.0 0V.86L2.3 1.02V0ZM-1.5 0V.86L-2.3 1.0V0Z', darkBlue);
  const edgesOfEnds = filledPath('M1.0 0V.86L1.08 .87V0ZM-1.5 0V.86L-1.57 .87V0Z', yellow);

  const letters = textShapes('POLICE', darkBlue, (letter) => (letter === 'I' ? 0.34 : 0.72));
  const rightText = `<g transform="${transformAt(0.08, 1.04, { size: 0.22 })}">${letters}</g>`;
  const leftText = `<g transform="${transformAt(0.08, -1.04, { size: 0.22, rotation: 180 })}">${letters}</g>`;
  return draw(backgroundShape('#F6F3EC') + onBothHalves(squares + ends + edgesOfEnds) + rightText + leftText, liverySize);
}
