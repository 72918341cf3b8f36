// The pictures of coins, of players' badges and of leagues.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

const size = 256;
const gradient = (id, from, to, turn = 90) =>
  `<linearGradient id="${id}" gradientTransform="rotate(${turn})"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`;
const draw = (definitions, shapes) =>
  new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><defs>${definitions}</defs>${shapes}</svg>`).render().asPng();

// A star, or any even ring of points, about the middle of the picture.
const ring = (count, [outer, inner], turn = 0, [x, y] = [128, 128]) =>
  Array.from({ length: count * 2 }, (_, i) => {
    const [angle, radius] = [((i / count) * 180 + turn) * (Math.PI / 180), i % 2 ? inner : outer];
    return `${(x + Math.sin(angle) * radius).toFixed(1)},${(y - Math.cos(angle) * radius).toFixed(1)}`;
  }).join(' ');

// Light from the upper left, a raised rim, and a sign that is cut in.
function coin([light, main, dark], sign) {
  return draw(gradient('face', light, main, 60) + gradient('rim', main, dark, 60),
    `<circle cx="128" cy="134" r="116" fill="${dark}"/><circle cx="128" cy="124" r="116" fill="url(#rim)"/><circle cx="128" cy="124" r="92" fill="${dark}"/>
     <circle cx="128" cy="128" r="90" fill="url(#face)"/><g transform="translate(0 3)" fill="${light}">${sign}</g><g fill="${dark}">${sign}</g>
     <path d="M54 70A94 94 0 0 1 112 24L116 36A82 82 0 0 0 64 78Z" fill="#FFFFFF" fill-opacity="0.75"/>`);
}
const bolt = '<path d="M146 62L82 142H122L106 200L176 114H134Z"/>';
const gemSign = '<path d="M92 82H164L190 114L128 190L66 114ZM92 114H164L128 166Z" fill-rule="evenodd"/>';

const starSign = `<polygon points="${ring(4, [74, 26], 0, [128, 128])}"/>`;

// A shield with more stripes and stars the higher it is.
function badge(rank, [light, main, dark]) {
  const shield = (shrink) => `M128 ${14 + shrink}L${226 - shrink} ${48 + shrink * 0.7}V${132 - shrink * 0.2}C${226 - shrink} ${186 - shrink * 0.6} ${176 - shrink * 0.3} ${224 - shrink} 128 ${246 - shrink * 1.2}
    C${80 + shrink * 0.3} ${224 - shrink} ${30 + shrink} ${186 - shrink * 0.6} ${30 + shrink} ${132 - shrink * 0.2}V${48 + shrink * 0.7}Z`;
  const stripes = Array.from({ length: 1 + (rank % 3) }, (_, i) => `<path d="M60 ${150 + i * 24}L128 ${176 + i * 24}L196 ${150 + i * 24}V${163 + i * 24}L128 ${189 + i * 24}L60 ${163 + i * 24}Z" fill="#FFFFFF"/>`);
  const stars = 1 + Math.floor(rank / 3);
  const star = (i) => `<polygon points="${ring(5, stars === 1 ? [46, 20] : [30, 13], 0, [128 + (i - (stars - 1) / 2) * 54, i === 1 && stars === 3 ? 88 : 102])}" fill="#FFF2C0" stroke="${dark}" stroke-width="4" stroke-linejoin="round"/>`;
  return draw(gradient('face', light, main),
    `<path d="${shield(0)}" fill="#12162E"/><path d="${shield(8)}" fill="#F4ECE4"/><path d="${shield(18)}" fill="${dark}"/>
     <clipPath id="inside"><path d="${shield(18)}"/></clipPath><g clip-path="url(#inside)"><path d="M0 0H128V256H0Z" fill="url(#face)"/><path d="M128 0H256V256H128Z" fill="${main}"/>${stripes.join('')}</g>
     ${Array.from({ length: stars }, (_, i) => star(i)).join('')}`);
}

// The level within a league, as a Roman number cut into its stone.
const numerals = ['I', 'II', 'III', 'IV'];
function numeral(level) {
  const widths = { I: 23, V: 46 };
  const glyphs = { I: 'M4 0H19V62H4Z', V: 'M1 0H16L23 36L30 0H45L31 62H15Z' };
  let x = 128 - [...numerals[level]].reduce((sum, letter) => sum + widths[letter], 0) / 2;
  return [...numerals[level]].map((letter) => `<path d="${glyphs[letter]}" transform="translate(${(x += widths[letter]) - widths[letter]} 109)"/>`).join('');
}

// A cut stone with wings. Each league has its colours, and the higher ones a crown; the wings grow with the level.
function league(rank, level, [light, main, dark], sign = numeral(level)) {
  const feathers = 1 + level;
  const wing = Array.from({ length: feathers }, (_, i) => {
    const [y, reach] = [86 + i * 24, 122 - i * 13];
    return `<path d="M128 ${y + 34}L${128 + reach * 0.55} ${y}L${128 + reach} ${y - 26}L${128 + reach * 0.86} ${y + 8}L${128 + reach * 0.5} ${y + 34}L128 ${y + 54}Z" fill="${i % 2 ? main : light}" stroke="#12162E" stroke-width="5" stroke-linejoin="round"/>`;
  }).reverse().join('');
  const crowns = ['', '', 'M98 62L92 28L128 44L164 28L158 62Z', 'M92 58L84 16L110 36L128 8L146 36L172 16L164 58Z', 'M88 60L72 10L106 34L128 2L150 34L184 10L168 60Z'];
  const crown = crowns[rank] && `<path d="${crowns[rank]}" fill="#FFC93C" stroke="#12162E" stroke-width="6" stroke-linejoin="round"/>`;
  return draw('', `${wing}<g transform="translate(256 0) scale(-1 1)">${wing}</g>${crown}
     <path d="M128 58L199 99V181L128 222L57 181V99Z" fill="${dark}" stroke="#12162E" stroke-width="12" stroke-linejoin="round"/><path d="M128 58L199 99L128 140L57 99Z" fill="${light}"/><path d="M57 99L128 140V222L57 181Z" fill="${main}"/>
     <path d="M128 84L178 112V168L128 196L78 168V112Z" fill="${dark}" fill-opacity="0.72"/><g fill="#FFFFFF">${sign}</g>`);
}

// The cup of a tournament.
function cup([light, main, dark]) {
  return draw(gradient('face', light, main, 20),
    `<path d="M66 52H26Q24 128 88 136L92 116Q50 108 48 74H66ZM190 52H230Q232 128 168 136L164 116Q206 108 208 74H190Z" fill="${main}" stroke="#12162E" stroke-width="8" stroke-linejoin="round"/>
     <path d="M60 28H196C198 108 176 152 142 162V188H176L186 230H70L80 188H114V162C80 152 58 108 60 28Z" fill="url(#face)" stroke="#12162E" stroke-width="9" stroke-linejoin="round"/>
     <path d="M80 192H176L184 226H72Z" fill="${dark}"/><path d="M72 40H98C98 96 104 128 116 148C88 136 72 100 72 40Z" fill="#FFFFFF" fill-opacity="0.55"/><polygon points="${ring(5, [36, 16], 0, [132, 88])}" fill="${dark}"/>`);
}

// Who has no picture of their own is a driver in a helmet.
function driver() {
  return draw(gradient('sky', '#5A3F9E', '#FF9A6A') + gradient('shell', '#FF8A3D', '#E8481A', 50) + gradient('visor', '#2FE6D2', '#27459A', 60),
    `<path d="M0 0H256V256H0Z" fill="url(#sky)"/><path d="M0 150L256 60V110L0 200Z" fill="#FFC93C" fill-opacity="0.35"/>
     <path d="M24 256C30 214 74 200 128 200S226 214 232 256Z" fill="#1E2547"/><path d="M108 200H148L140 256H116Z" fill="#F4ECE4"/>
     <path d="M46 132C46 74 84 40 132 40C182 40 214 78 214 128C214 170 204 206 176 212H98C64 212 46 180 46 132Z" fill="url(#shell)" stroke="#12162E" stroke-width="7"/>
     <path d="M120 42C128 40 150 41 158 45L150 100H128Z" fill="#F4ECE4"/><path d="M84 106C120 94 180 94 212 108C216 132 212 150 206 160C170 170 118 168 90 158C78 144 76 122 84 106Z" fill="#12162E"/>
     <path d="M92 113C124 102 176 102 205 114C208 132 205 145 201 153C168 161 122 160 96 151C87 140 86 124 92 113Z" fill="url(#visor)"/>
     <path d="M104 118C116 113 130 111 142 110L126 154C114 153 104 151 98 148C92 138 94 124 104 118Z" fill="#FFFFFF" fill-opacity="0.5"/>
     <path d="M118 182H190M124 195H184" stroke="#12162E" stroke-width="6" stroke-linecap="round"/>`);
}

// What a player may take into a race: a thing in white on a lit plate with cut corners.
const things = {
  ib: [['#8FB4FF', '#3F6FD9', '#1C3580'], `<path d="M128 50L192 72V124C192 166 164 192 128 208C92 192 64 166 64 124V72Z"/>
    <path d="M84 138L98 108Q101 102 108 102H148Q155 102 158 108L172 138V164H156V154H100V164H84Z" class="dark"/><path d="M103 132L110 115H146L153 132Z"/>`],
  it: [['#FFD08A', '#FF8A2C', '#A8410F'], `<circle cx="128" cy="128" r="80"/>${Array.from({ length: 16 }, (_, i) => `<path d="M122 44H134V62H122Z" transform="rotate(${i * 22.5} 128 128)" class="dark"/>`).join('')}
    <circle cx="128" cy="128" r="52" class="dark"/><polygon points="${ring(5, [46, 18], 0)}"/><circle cx="128" cy="128" r="9" class="dark"/>`],
  nt: [['#8CFBE8', '#1CC8B7', '#0A6A70'], `<path d="M112 44H144V62H112ZM104 68H152Q166 78 166 98V196Q166 210 152 210H104Q90 210 90 196V98Q90 78 104 68Z"/>
    <path d="M134 96C138 116 158 122 154 148C152 168 142 178 128 178S102 168 102 148C102 134 112 130 114 116C122 120 124 126 124 132C132 124 136 112 134 96Z" class="dark"/>`],
  us: [['#FFA0B0', '#F0384B', '#8A1426'], `<circle cx="118" cy="146" r="58"/><path d="M146 80L170 104L158 116L134 92Z"/><path d="M164 88C172 68 186 66 196 74" fill="none" stroke="#FFFFFF" stroke-width="9" stroke-linecap="round"/>
    <path d="M84 140A36 36 0 0 1 112 110" fill="none" class="line"/><path d="M52 62L64 50L206 192L194 204Z" class="dark"/><path d="M60 54L68 46L210 188L202 196Z"/>`],
  nos: [['#D9B8FF', '#8A5BD1', '#45217E'], `<path d="M58 70H104V134A24 24 0 0 0 152 134V70H198V134A70 70 0 0 1 58 134Z"/><path d="M58 70H104V100H58ZM152 70H198V100H152Z" class="dark"/>
    <path d="M66 78H96V92H66ZM160 78H190V92H160Z"/><path d="M122 44L110 72H124L116 100L146 62H130L138 44Z"/>`],
};
function card([[light, main, dark], thing]) {
  const plate = (inset) => `M${70 + inset * 0.4} ${14 + inset}H${242 - inset}V${186 - inset * 0.4}L${186 - inset * 0.4} ${242 - inset}H${14 + inset}V${70 + inset * 0.4}Z`;
  return draw(`${gradient('face', light, main, 60)}<style>.dark{fill:${dark}}.line{stroke:${dark};stroke-width:10;stroke-linecap:round}</style>`,
    `<path d="${plate(0)}" fill="#12162E"/><path d="${plate(8)}" fill="${light}"/><path d="${plate(15)}" fill="url(#face)"/><path d="M29 150L150 29H212L29 212Z" fill="#FFFFFF" fill-opacity="0.13"/>
     <g transform="translate(18 22) scale(0.86)"><g transform="translate(0 7)" fill="${dark}" fill-opacity="0.55">${thing.replaceAll('class="dark"', 'fill-opacity="0"')}</g><g fill="#FFFFFF">${thing}</g></g>`);
}

const medal = ([light, main, dark]) =>
  draw(gradient('face', light, main, 60), `<path d="M70 8H116L140 110H96ZM186 8H140L116 110H160Z" fill="#F0384B"/><circle cx="128" cy="164" r="84" fill="#12162E"/><circle cx="128" cy="164" r="76" fill="${dark}"/><circle cx="128" cy="160" r="72" fill="url(#face)"/>
    <polygon points="${ring(5, [52, 23], 0, [128, 162])}" fill="${dark}" fill-opacity="0.5"/>`);

const ranks = [['#E0A070', '#B0683C', '#7E4426'], ['#E8EEFA', '#A9B4D8', '#6D79A6'], ['#FFE08A', '#FFB52C', '#C97A12'], ['#7FF0DF', '#1CC8B7', '#0F8A86'],
  ['#9CC2FF', '#3F6FD9', '#27459A'], ['#C9A6FF', '#8A5BD1', '#5A359A'], ['#FFA07A', '#FF6B2C', '#B93F10'], ['#FF8E98', '#F0384B', '#A01B2E'], ['#6A78C8', '#2C366E', '#12162E']];

// Rays behind an emblem.
const glow = ([light, main]) =>
  draw(`<radialGradient id="fade"><stop offset="0" stop-color="${light}" stop-opacity="0.95"/><stop offset="0.55" stop-color="${main}" stop-opacity="0.4"/><stop offset="1" stop-color="${main}" stop-opacity="0"/></radialGradient>`,
    `<circle cx="128" cy="128" r="128" fill="url(#fade)" fill-opacity="0.7"/>
     ${Array.from({ length: 12 }, (_, i) => `<path d="M128 128L${i % 2 ? 108 : 114} 0H${i % 2 ? 148 : 142}Z" fill="url(#fade)" transform="rotate(${i * 30} 128 128)"/>`).join('')}`);

export async function build(write) {
  write('ui/emblems/coin-qp.png', coin(['#9CFFF0', '#1CC8B7', '#0C7F80'], gemSign));
  write('ui/emblems/coin-zc.png', coin(['#FFF0A8', '#FFC93C', '#C47A10'], bolt));
  write('ui/emblems/coin-li.png', coin(['#FFC2F4', '#D957E8', '#7C2A9E'], starSign));
  write('ui/emblems/driver.png', driver());
  for (const [name, look] of Object.entries(things))
    for (const place of ['ui/emblems', 'served/pictures/shop']) write(`${place}/card-${name}.png`, card(look)); // the shop's crates hold them, too
  [ranks[2], ranks[1], ranks[0]].forEach((look, i) => write(`ui/emblems/medal-${i + 1}.png`, medal(look)));
  ranks.forEach((look, i) => write(`ui/emblems/badge-${i + 1}.png`, badge(i, look)));
  [ranks[1], ranks[4], ranks[3], ranks[2]].forEach((look, i) => write(`ui/emblems/glow-${i + 1}.png`, glow(look)));
  const highest = league(4, 3, ranks[7], `<polygon points="${ring(5, [40, 18], 0, [128, 143])}"/>`); // it has no levels
  write('leagues/League_16.png', highest);
  write('ui/emblems/league-5.png', highest);
  [ranks[0], ranks[1], ranks[2], ranks[3]].forEach((look, rank) => {
    numerals.forEach((_, level) => write(`leagues/League_${rank * numerals.length + level}.png`, league(rank, level, look)));
    write(`ui/emblems/league-${rank + 1}.png`, league(rank, 0, look));
  });
  // One for each tournament of the backend
  [ranks[2], ranks[4], ranks[6], ranks[5]].forEach((look, i) => write(`served/pictures/cups/${i + 1}.png`, cup(look)));
  write('ui/emblems/cup.png', cup(ranks[2]));
}
