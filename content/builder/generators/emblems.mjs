// Draws coins, medals, cups, the emblems of badges and leagues, and the cards of power-ups. All pictures have 256 by 256
// pixels.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

// ---- colours ----

// Emblems are drawn in three shades of a colour.
const bronze = { light: '#E0A070', main: '#B0683C', dark: '#7E4426' };
const silver = { light: '#E8EEFA', main: '#A9B4D8', dark: '#6D79A6' };
const gold = { light: '#FFE08A', main: '#FFB52C', dark: '#C97A12' };
const teal = { light: '#7FF0DF', main: '#1CC8B7', dark: '#0F8A86' };
const blue = { light: '#9CC2FF', main: '#3F6FD9', dark: '#27459A' };
const violet = { light: '#C9A6FF', main: '#8A5BD1', dark: '#5A359A' };
const orange = { light: '#FFA07A', main: '#FF6B2C', dark: '#B93F10' };
const red = { light: '#FF8E98', main: '#F0384B', dark: '#A01B2E' };
const night = { light: '#6A78C8', main: '#2C366E', dark: '#12162E' };

const outlineColour = '#12162E';

// ---- SVG ----

const size = 256;
const middle = 128;

// Returns the drawing as a PNG file. `definitions` are gradients and styles that the shapes use.
function renderEmblem(definitions, shapes) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><defs>${definitions}</defs>${shapes}</svg>`;
  return new Resvg(svg).render().asPng();
}

// Returns a gradient that shapes can use as their colour: fill="url(#ID)". An angle of 0 runs to the right, and 90 downwards.
const gradient = (id, from, to, angle = 90) => `
  <linearGradient id="${id}" gradientTransform="rotate(${angle})">
    <stop offset="0" stop-color="${from}"/>
    <stop offset="1" stop-color="${to}"/>
  </linearGradient>`;

const repeatShape = (count, shapeAt) => Array.from({ length: count }, (_, i) => shapeAt(i)).join('');

// Returns a star. `outer` and `inner` are the distances of its tips and of its inner corners from its middle.
function starShape(tipCount, { outer, inner, x = middle, y = middle }, attributes = '') {
  const corners = Array.from({ length: tipCount * 2 }, (_, i) => {
    const angle = (i / tipCount) * Math.PI;
    const radius = i % 2 ? inner : outer;
    return `${(x + Math.sin(angle) * radius).toFixed(1)},${(y - Math.cos(angle) * radius).toFixed(1)}`;
  });
  return `<polygon points="${corners.join(' ')}" ${attributes}/>`;
}

// ---- coins ----

// Returns a coin with a symbol that looks cut into its face.
function drawCoin({ light, main, dark }, symbol) {
  const gradients = gradient('face', light, main, 60) + gradient('rim', main, dark, 60);
  const rim = `
    <circle cx="128" cy="134" r="116" fill="${dark}"/>
    <circle cx="128" cy="124" r="116" fill="url(#rim)"/>`;
  const face = `
    <circle cx="128" cy="124" r="92" fill="${dark}"/>
    <circle cx="128" cy="128" r="90" fill="url(#face)"/>`;
  const cutSymbol = `
    <g transform="translate(0 3)" fill="${light}">${symbol}</g>
    <g fill="${dark}">${symbol}</g>`;
  const reflection = '<path d="M54 70A94 94 0 0 1 112 24L116 36A82 82 0 0 0 64 78Z" fill="#FFFFFF" fill-opacity="0.75"/>';
  return renderEmblem(gradients, rim + face + cutSymbol + reflection);
}

const lightning = '<path d="M146 62L82 142H122L106 200L176 114H134Z"/>';
const gem = '<path d="M92 82H164L190 114L128 190L66 114ZM92 114H164L128 166Z" fill-rule="evenodd"/>';

// ---- the badges of players ----

// Returns a shield with one to three stripes and one to three stars. `rank` is from 0 to 8. Each rank has one more stripe than
// the one before. After three stripes, the next rank has one more star, and starts again with one stripe.
function drawBadge({ light, main, dark }, rank) {
  const stripeCount = 1 + (rank % 3);
  const starCount = 1 + Math.floor(rank / 3);
  const stripes = repeatShape(stripeCount, (i) => {
    const top = 153 + (i - (stripeCount - 1) / 2) * 19; // their middle is always at the same height
    const upperEdge = `M60 ${top}L128 ${top + 26}L196 ${top}`;
    const lowerEdge = `V${top + 12}L128 ${top + 38}L60 ${top + 12}Z`;
    return `<path d="${upperEdge}${lowerEdge}" fill="#FFFFFF"/>`;
  });
  return renderEmblem(gradient('face', light, main), `
    <path d="${shieldPath(0)}" fill="${outlineColour}"/>
    <path d="${shieldPath(8)}" fill="#F4ECE4"/>
    <path d="${shieldPath(18)}" fill="${dark}"/>
    <clipPath id="inside"><path d="${shieldPath(18)}"/></clipPath>
    <g clip-path="url(#inside)">
      <path d="M0 0H128V256H0Z" fill="url(#face)"/>
      <path d="M128 0H256V256H128Z" fill="${main}"/>
      ${stripes}
    </g>
    ${badgeStarShapes(starCount, dark)}`);
}

// Returns the outline of the shield, moved inwards by about `inset` pixels.
function shieldPath(inset) {
  const top = 14 + inset;
  const bottom = 246 - inset * 1.2;
  const left = 30 + inset;
  const right = 226 - inset;
  const shoulder = 48 + inset * 0.7;
  const hip = 132 - inset * 0.2; // where the sides start to bend inwards
  // Control points of the two curves that meet at the bottom. The upper ones are below the hips.
  const upperControlY = 186 - inset * 0.6;
  const lowerControlY = 224 - inset;
  const lowerRightControlX = 176 - inset * 0.3;
  const lowerLeftControlX = 80 + inset * 0.3;
  const curveToBottom = `C${right} ${upperControlY} ${lowerRightControlX} ${lowerControlY} ${middle} ${bottom}`;
  const curveToLeft = `C${lowerLeftControlX} ${lowerControlY} ${left} ${upperControlY} ${left} ${hip}`;
  return `M${middle} ${top}L${right} ${shoulder}V${hip}${curveToBottom}${curveToLeft}V${shoulder}Z`;
}

// Returns one large star, or up to three small ones side by side.
function badgeStarShapes(count, strokeColour) {
  const radii = count === 1 ? { outer: 46, inner: 20 } : { outer: 30, inner: 13 };
  return repeatShape(count, (i) => {
    const isMiddleOfThree = count === 3 && i === 1;
    const x = middle + (i - (count - 1) / 2) * 54;
    const y = isMiddleOfThree ? 88 : 102;
    return starShape(5, { ...radii, x, y }, `fill="#FFF2C0" stroke="${strokeColour}" stroke-width="4" stroke-linejoin="round"`);
  });
}

// ---- leagues ----

const levelNumerals = ['I', 'II', 'III', 'IV'];

// Returns the Roman numeral of a level in the middle of the emblem.
function numeralShapes(level) {
  const letterShapes = {
    I: { width: 23, path: 'M4 0H19V62H4Z' },
    V: { width: 46, path: 'M1 0H16L23 36L30 0H45L31 62H15Z' },
  };
  const letters = [...levelNumerals[level]].map((letter) => letterShapes[letter]);
  const totalWidth = letters.reduce((sum, { width }) => sum + width, 0);
  let x = middle - totalWidth / 2; // left edge of the next letter
  let shapes = '';
  for (const { width, path } of letters) {
    shapes += `<path d="${path}" transform="translate(${x} 109)"/>`;
    x += width;
  }
  return shapes;
}

// The crowns of the leagues, from the lowest to the highest. The two lowest leagues have none.
const crownPaths = [
  null,
  null,
  'M98 62L92 28L128 44L164 28L158 62Z',
  'M92 58L84 16L110 36L128 8L146 36L172 16L164 58Z',
  'M88 60L72 10L106 34L128 2L150 34L184 10L168 60Z',
];

// Returns the emblem of a league: a cut gem with two wings, a crown, and a symbol on the gem. `rank` is the number of the
// league, and `level` the level within the league. Both start at 0. Each level adds a feather to the wings.
function drawLeagueEmblem({ rank, level, colours: { light, main, dark }, symbol = numeralShapes(level) }) {
  const wing = rightWingShapes(1 + level, [light, main]);
  const crownPath = crownPaths[rank];
  const crown = crownPath ? `<path d="${crownPath}" fill="#FFC93C" stroke="${outlineColour}" stroke-width="6" stroke-linejoin="round"/>` : '';

  // The gem looks like a cube: its upper and left faces are lighter than the right one.
  const gemOutline = 'M128 58L199 99V181L128 222L57 181V99Z';
  const upperFace = 'M128 58L199 99L128 140L57 99Z';
  const leftFace = 'M57 99L128 140V222L57 181Z';
  const fieldOfSymbol = 'M128 84L178 112V168L128 196L78 168V112Z';
  return renderEmblem('', `
    ${wing}
    <g transform="translate(256 0) scale(-1 1)">${wing}</g>
    ${crown}
    <path d="${gemOutline}" fill="${dark}" stroke="${outlineColour}" stroke-width="12" stroke-linejoin="round"/>
    <path d="${upperFace}" fill="${light}"/>
    <path d="${leftFace}" fill="${main}"/>
    <path d="${fieldOfSymbol}" fill="${dark}" fill-opacity="0.72"/>
    <g fill="#FFFFFF">${symbol}</g>`);
}

// Returns the wing on the right side. The upper feathers are longer and lie on top of the lower ones.
function rightWingShapes(featherCount, featherColours) {
  const feathers = Array.from({ length: featherCount }, (_, i) => {
    const y = 86 + i * 24; // where the upper edge bends
    const length = 122 - i * 13;
    const tip = `${middle + length} ${y - 26}`;
    const upperEdge = `M128 ${y + 34}L${middle + length * 0.55} ${y}L${tip}`; // from the middle to the tip
    const lowerEdge = `L${middle + length * 0.86} ${y + 8}L${middle + length * 0.5} ${y + 34}L128 ${y + 54}Z`; // and back
    return `<path d="${upperEdge}${lowerEdge}" fill="${featherColours[i % 2]}" stroke="${outlineColour}" stroke-width="5" stroke-linejoin="round"/>`;
  });
  return feathers.reverse().join('');
}

// Returns rays of light for the background of an emblem.
function drawRaysOfLight({ light, main }) {
  const fade = `
    <radialGradient id="fade">
      <stop offset="0" stop-color="${light}" stop-opacity="0.95"/>
      <stop offset="0.55" stop-color="${main}" stop-opacity="0.4"/>
      <stop offset="1" stop-color="${main}" stop-opacity="0"/>
    </radialGradient>`;
  const rays = repeatShape(12, (i) => {
    const halfWidth = i % 2 ? 20 : 14;
    return `<path d="M128 128L${middle - halfWidth} 0H${middle + halfWidth}Z" fill="url(#fade)" transform="rotate(${i * 30} 128 128)"/>`;
  });
  return renderEmblem(fade, `<circle cx="128" cy="128" r="128" fill="url(#fade)" fill-opacity="0.7"/>${rays}`);
}

// ---- cups and medals ----

function drawCup({ light, main, dark }) {
  const leftHandle = 'M66 52H26Q24 128 88 136L92 116Q50 108 48 74H66Z';
  const rightHandle = 'M190 52H230Q232 128 168 136L164 116Q206 108 208 74H190Z';
  const bowlAndFoot = 'M60 28H196C198 108 176 152 142 162V188H176L186 230H70L80 188H114V162C80 152 58 108 60 28Z';
  const darkFoot = 'M80 192H176L184 226H72Z';
  const reflection = 'M72 40H98C98 96 104 128 116 148C88 136 72 100 72 40Z';
  return renderEmblem(gradient('face', light, main, 20), `
    <path d="${leftHandle}${rightHandle}" fill="${main}" stroke="${outlineColour}" stroke-width="8" stroke-linejoin="round"/>
    <path d="${bowlAndFoot}" fill="url(#face)" stroke="${outlineColour}" stroke-width="9" stroke-linejoin="round"/>
    <path d="${darkFoot}" fill="${dark}"/>
    <path d="${reflection}" fill="#FFFFFF" fill-opacity="0.55"/>
    ${starShape(5, { outer: 36, inner: 16, x: 132, y: 88 }, `fill="${dark}"`)}`);
}

function drawMedal({ light, main, dark }) {
  const leftRibbon = 'M70 8H116L140 110H96Z';
  const rightRibbon = 'M186 8H140L116 110H160Z';
  return renderEmblem(gradient('face', light, main, 60), `
    <path d="${leftRibbon}${rightRibbon}" fill="#F0384B"/>
    <circle cx="128" cy="164" r="84" fill="${outlineColour}"/>
    <circle cx="128" cy="164" r="76" fill="${dark}"/>
    <circle cx="128" cy="160" r="72" fill="url(#face)"/>
    ${starShape(5, { outer: 52, inner: 23, y: 162 }, `fill="${dark}" fill-opacity="0.5"`)}`);
}

// ---- the profile picture of players who haven't chosen one ----

// Returns the picture of a racing driver with a helmet.
function drawDriver() {
  const gradients = gradient('sky', '#5A3F9E', '#FF9A6A') + gradient('shell', '#FF8A3D', '#E8481A', 50) + gradient('visor', '#2FE6D2', '#27459A', 60);
  const background = `
    <path d="M0 0H256V256H0Z" fill="url(#sky)"/>
    <path d="M0 150L256 60V110L0 200Z" fill="#FFC93C" fill-opacity="0.35"/>`;
  const shoulders = `
    <path d="M24 256C30 214 74 200 128 200S226 214 232 256Z" fill="#1E2547"/>
    <path d="M108 200H148L140 256H116Z" fill="#F4ECE4"/>`;
  const helmet = `
    <path d="M46 132C46 74 84 40 132 40C182 40 214 78 214 128C214 170 204 206 176 212H98C64 212 46 180 46 132Z"
      fill="url(#shell)" stroke="${outlineColour}" stroke-width="7"/>
    <path d="M120 42C128 40 150 41 158 45L150 100H128Z" fill="#F4ECE4"/>`;
  const visor = `
    <path d="M84 106C120 94 180 94 212 108C216 132 212 150 206 160C170 170 118 168 90 158C78 144 76 122 84 106Z" fill="${outlineColour}"/>
    <path d="M92 113C124 102 176 102 205 114C208 132 205 145 201 153C168 161 122 160 96 151C87 140 86 124 92 113Z" fill="url(#visor)"/>
    <path d="M104 118C116 113 130 111 142 110L126 154C114 153 104 151 98 148C92 138 94 124 104 118Z" fill="#FFFFFF" fill-opacity="0.5"/>`;
  const chinVents = '<path d="M118 182H190M124 195H184" stroke="#12162E" stroke-width="6" stroke-linecap="round"/>';
  return renderEmblem(gradients, background + shoulders + helmet + visor + chinVents);
}

// ---- the cards of power-ups ----

// The power-ups that players can choose before a race, by the names that the backend and the game use. `symbol` lists the shapes of the
// symbol from the back to the front. They are white, except shapes of the classes `dark` (filled) and `line` (lines only).
const powerupCards = {
  ib: { // body guard
    colours: { light: '#8FB4FF', main: '#3F6FD9', dark: '#1C3580' },
    symbol: [
      '<path d="M128 50L192 72V124C192 166 164 192 128 208C92 192 64 166 64 124V72Z"/>', // shield
      '<path d="M84 138L98 108Q101 102 108 102H148Q155 102 158 108L172 138V164H156V154H100V164H84Z" class="dark"/>', // car
      '<path d="M103 132L110 115H146L153 132Z"/>', // windscreen
    ],
  },
  it: { // tyre guard
    colours: { light: '#FFD08A', main: '#FF8A2C', dark: '#A8410F' },
    symbol: [
      '<circle cx="128" cy="128" r="80"/>', // tyre
      repeatShape(16, (i) => `<path d="M122 44H134V62H122Z" transform="rotate(${i * 22.5} 128 128)" class="dark"/>`), // grooves of its tread
      '<circle cx="128" cy="128" r="52" class="dark"/>',
      starShape(5, { outer: 46, inner: 18 }), // rim
      '<circle cx="128" cy="128" r="9" class="dark"/>', // hub
    ],
  },
  nt: { // full nitrous
    colours: { light: '#8CFBE8', main: '#1CC8B7', dark: '#0A6A70' },
    symbol: [
      '<path d="M112 44H144V62H112Z"/>', // valve
      '<path d="M104 68H152Q166 78 166 98V196Q166 210 152 210H104Q90 210 90 196V98Q90 78 104 68Z"/>', // bottle
      `<path d="M134 96C138 116 158 122 154 148C152 168 142 178 128 178S102 168 102 148C102 134 112 130 114 116C122 120 124 126 124 132
        C132 124 136 112 134 96Z" class="dark"/>`, // flame
    ],
  },
  us: { // pad shield
    colours: { light: '#FFA0B0', main: '#F0384B', dark: '#8A1426' },
    symbol: [
      '<circle cx="118" cy="146" r="58"/>', // bomb
      '<path d="M146 80L170 104L158 116L134 92Z"/>', // its neck
      '<path d="M164 88C172 68 186 66 196 74" fill="none" stroke="#FFFFFF" stroke-width="9" stroke-linecap="round"/>', // fuse
      '<path d="M84 140A36 36 0 0 1 112 110" fill="none" class="line"/>', // reflection
      '<path d="M52 62L64 50L206 192L194 204Z" class="dark"/>', // gap below the bar
      '<path d="M60 54L68 46L210 188L202 196Z"/>', // bar that crosses out the bomb
    ],
  },
  nos: { // magnet
    colours: { light: '#D9B8FF', main: '#8A5BD1', dark: '#45217E' },
    symbol: [
      '<path d="M58 70H104V134A24 24 0 0 0 152 134V70H198V134A70 70 0 0 1 58 134Z"/>', // magnet
      '<path d="M58 70H104V100H58ZM152 70H198V100H152Z" class="dark"/>', // frames of its two poles
      '<path d="M66 78H96V92H66ZM160 78H190V92H160Z"/>', // poles
      '<path d="M122 44L110 72H124L116 100L146 62H130L138 44Z"/>', // lightning
    ],
  },
};

// Returns a plate with two cut corners and a symbol on it.
function drawPowerupCard({ colours: { light, main, dark }, symbol }) {
  const platePath = (inset) => { // moved inwards by `inset` pixels
    const start = 14 + inset; // left and upper edge
    const end = 242 - inset; // right and lower edge
    const upperLeftCut = 70 + inset * 0.4; // the cut corner reaches this far to the right and down
    const lowerRightCut = 186 - inset * 0.4;
    return `M${upperLeftCut} ${start}H${end}V${lowerRightCut}L${lowerRightCut} ${end}H${start}V${upperLeftCut}Z`;
  };
  const styles = `<style>.dark{fill:${dark}}.line{stroke:${dark};stroke-width:10;stroke-linecap:round}</style>`;
  const symbolShapes = symbol.join('');
  const symbolWithoutDarkParts = symbolShapes.replaceAll('class="dark"', 'fill-opacity="0"');
  return renderEmblem(gradient('face', light, main, 60) + styles, `
    <path d="${platePath(0)}" fill="${outlineColour}"/>
    <path d="${platePath(8)}" fill="${light}"/>
    <path d="${platePath(15)}" fill="url(#face)"/>
    <path d="M29 150L150 29H212L29 212Z" fill="#FFFFFF" fill-opacity="0.13"/>
    <g transform="translate(18 22) scale(0.86)">
      <g transform="translate(0 7)" fill="${dark}" fill-opacity="0.55">${symbolWithoutDarkParts}</g>
      <g fill="#FFFFFF">${symbolShapes}</g>
    </g>`);
}

// ---- files ----

// Writes an emblem in several colours. The number in a file's name is the position in the list, from 1.
function writeNumberedEmblems(write, path, listOfColours, drawEmblem) {
  listOfColours.forEach((colours, i) => write(`${path}${i + 1}.png`, drawEmblem(colours, i)));
}

// Writes an emblem for each level of each league. The emblem of the first level also stands for the whole league.
function writeLeagueEmblems(write) {
  const leagueColours = [bronze, silver, gold, teal];
  leagueColours.forEach((colours, rank) => {
    levelNumerals.forEach((_, level) => {
      write(`leagues/League_${rank * levelNumerals.length + level}.png`, drawLeagueEmblem({ rank, level, colours }));
    });
    write(`ui/emblems/league-${rank + 1}.png`, drawLeagueEmblem({ rank, level: 0, colours }));
  });

  // The highest league has no levels. Its emblem has the large wings of a highest level, and a star instead of the numeral.
  const highestLeague = drawLeagueEmblem({ rank: 4, level: 3, colours: red, symbol: starShape(5, { outer: 40, inner: 18, y: 143 }) });
  write('leagues/League_16.png', highestLeague);
  write('ui/emblems/league-5.png', highestLeague);
}

export default async function writeEmblems(write) {
  write('ui/emblems/coin-qp.png', drawCoin({ light: '#9CFFF0', main: '#1CC8B7', dark: '#0C7F80' }, gem));
  write('ui/emblems/coin-zc.png', drawCoin({ light: '#FFF0A8', main: '#FFC93C', dark: '#C47A10' }, lightning));
  write('ui/emblems/coin-li.png', drawCoin({ light: '#FFC2F4', main: '#D957E8', dark: '#7C2A9E' }, starShape(4, { outer: 74, inner: 26 })));
  write('ui/emblems/driver.png', drawDriver());
  write('ui/emblems/cup.png', drawCup(gold));

  for (const [name, card] of Object.entries(powerupCards)) {
    const picture = drawPowerupCard(card);
    write(`ui/emblems/card-${name}.png`, picture);
    write(`served/pictures/shop/card-${name}.png`, picture); // for crates and daily rewards
  }

  writeNumberedEmblems(write, 'ui/emblems/medal-', [gold, silver, bronze], drawMedal);
  writeNumberedEmblems(write, 'ui/emblems/badge-', [bronze, silver, gold, teal, blue, violet, orange, red, night], drawBadge);
  writeNumberedEmblems(write, 'ui/emblems/glow-', [silver, blue, teal, gold], drawRaysOfLight);
  writeNumberedEmblems(write, 'served/pictures/cups/', [gold, blue, orange, violet], drawCup); // one for each tournament of the backend
  writeLeagueEmblems(write);
}
