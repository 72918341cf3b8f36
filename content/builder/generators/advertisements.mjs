import { renderSigns } from './tracks/posters.mjs';

// What the posters along the tracks and on the quay show: a material each, "Banner_1" and so on, which the server names.
// The hundreds of the number are the format, the ones the brand.

const at = (x, y, shapes, turn = 0, scale = 1) => `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${shapes}</g>`;
const around = (count, shape) => Array.from({ length: count }, (_, i) => `<g transform="rotate(${(i * 360) / count})">${shape}</g>`).join('');

// Signs are drawn about the origin, 200 to each side.
const can = `<path d="M-78 -150H78L92 -118V132L76 164H-76L-92 132V-118Z" fill="#E9EEFA"/><path d="M-92 -92H92V108H-92Z" fill="#12162E"/>
  <path d="M-92 -92H-40V108H-92Z" fill="#FFFFFF" opacity="0.18"/><path d="M26 -84L-44 20H-4L-24 100L50 -14H8Z" fill="#FFC93C"/><ellipse cy="-150" rx="78" ry="14" fill="#A9B4D8"/>
  ${[[-120, -60, 15], [128, 10, 19], [-130, 70, 11], [112, -120, 12], [118, 120, 13]].map(([x, y, r]) => `<path d="M${x} ${y - r * 2}C${x + r * 1.4} ${y - r * 0.2} ${x + r} ${y + r} ${x} ${y + r}S${x - r * 1.4} ${y - r * 0.2} ${x} ${y - r * 2}Z" fill="#FFFFFF" opacity="0.9"/>`).join('')}`;
const fruit = `<path d="M-300 -60H-150V-40H-300ZM-330 0H-160V24H-330ZM-290 62H-150V80H-290Z" fill="#FFFFFF" opacity="0.75"/><circle r="160" fill="#FF6B2C"/><circle r="138" fill="#FFF2C0"/>
  ${around(8, '<path d="M0 -18L-44 -112A122 122 0 0 1 44 -112Z" fill="#FF8A3D"/>')}<path d="M40 -150C60 -220 140 -220 170 -190C140 -150 90 -130 40 -150Z" fill="#1CC8B7"/>`;
const tyre = `<circle r="176" fill="#2B3152"/>${around(20, '<path d="M-14 -190H14V-150H-14Z" fill="#2B3152"/>')}<circle r="146" fill="#1A1F3A"/><circle r="104" fill="#DCE3F7"/>
  ${around(5, '<path d="M-34 -92L-14 -26H14L34 -92A98 98 0 0 0 -34 -92Z" fill="#FF6B2C"/>')}<circle r="26" fill="#12162E"/>`;
const sunset = `<circle r="170" fill="#FFC93C"/>${[10, 44, 82, 124].map((y, i) => `<path d="M-180 ${y}H180V${y + 10 + i * 5}H-180Z" fill="#1CC8B7"/>`).join('')}
  <path d="M70 190C84 90 76 0 44 -76L62 -84C104 -6 116 90 108 190Z" fill="#12162E"/>
  ${[-170, -125, -75, -30, 15].map((turn) => at(52, -80, '<path d="M0 0C40 -34 96 -34 138 12C92 -8 48 -2 0 14Z" fill="#12162E"/>', turn)).join('')}`;
const headphones = `<path d="M-140 40C-150 -190 150 -190 140 40" fill="none" stroke="#FFFFFF" stroke-width="34"/><rect x="-176" y="10" width="78" height="150" rx="34" fill="#1CE8D5"/><rect x="98" y="10" width="78" height="150" rx="34" fill="#1CE8D5"/>
  ${[34, 86, 130, 70, 44].map((h, i) => `<rect x="${-74 + i * 32}" y="${86 - h / 2}" width="18" height="${h}" rx="9" fill="#FFC93C"/>`).join('')}`;
const noodles = `<path d="M-170 0H170C170 110 90 160 60 164H-60C-90 160 -170 110 -170 0Z" fill="#12162E"/><path d="M-170 0H170L164 40H-164Z" fill="#F0384B"/>
  ${[-110, -66, -22, 22, 66, 110].map((x) => `<path d="M${x - 22} 0C${x - 22} -52 ${x + 22} -52 ${x + 22} 0" fill="none" stroke="#FFE08A" stroke-width="16"/>`).join('')}
  <path d="M60 -20L168 -200L186 -190L92 -14ZM20 -24L104 -214L124 -206L52 -18Z" fill="#8A4B24"/>${[-90, -30].map((x) => `<path d="M${x} -70C${x - 40} -110 ${x + 40} -140 ${x} -190" fill="none" stroke="#FFFFFF" stroke-width="13" stroke-linecap="round" opacity="0.7"/>`).join('')}`;

const brands = [
  ['KOLVA', 'COLD & LOUD', '#F0384B', '#A3152C', '#FFC93C', can], ['FRUBO', 'FRUIT WITH A TURBO', '#FFC93C', '#FF8A1E', '#F0384B', fruit],
  ['NIMBRO', 'TIRES THAT BITE', '#3F6FD9', '#1B2A66', '#FFC93C', tyre], ['VELMO BAY', 'STAY FOR SUNSET', '#FF7A5C', '#B3378A', '#FFF2C0', sunset],
  ['OTTRIX', 'HEAR THE ENGINE', '#8A5BD1', '#47279A', '#1CE8D5', headphones], ['PAZOO', 'NOODLES IN 90 SECONDS', '#1CC8B7', '#0C7F80', '#FFE08A', noodles],
];

// [width, height, place and size of the sign, baseline and room of the name]
const formats = [
  [512, 512, [256, 164, 0.76], [256, 374, 400], 0.82], [512, 1024, [256, 400, 1.16], [256, 838, 440], 1.2], [800, 400, [598, 200, 0.88], [225, 226, 360], 1],
];

function draw([name, line, light, dark, accent, sign], [width, height, [x, y, scale], [middle, baseline, room], wide]) {
  const size = Math.min(150 * wide, (room * 2) / name.length);
  const small = Math.min(size * 0.44, (room * 2.15) / line.length);
  return renderSigns(width, height, `<defs><linearGradient id="ground" x2="0" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient></defs>
    <rect width="${width}" height="${height}" fill="url(#ground)"/>${at(x, y, around(12, `<path d="M0 0L-70 -1100H70Z" fill="#FFFFFF" opacity="0.08"/>`))}
    <path d="M0 ${height}V${height - 34}L${width} ${height - 84}V${height}Z" fill="${accent}"/>${at(x, y, sign, -7, scale)}
    <text x="${middle + 5}" y="${baseline + 6}" font-size="${size}" fill="#12162E" opacity="0.45" text-anchor="middle">${name}</text><text x="${middle}" y="${baseline}" font-size="${size}" fill="#FFFFFF" text-anchor="middle">${name}</text>
    <text x="${middle}" y="${baseline + small * 1.02}" font-size="${small}" fill="${accent}" text-anchor="middle">${line.replace('&', '&amp;')}</text>`);
}

export async function build(write) {
  formats.forEach((format, category) => brands.forEach((brand, i) => {
    const file = `advertisements/banner_${(category + 1) * 100 + i + 1}`;
    write(`${file}.png`, draw(brand, format));
    write(`${file}.json`, JSON.stringify({ shader: 'unlit', _BaseMap: `${file}.png` }));
  }));
  // Logos of those who sponsor a leaderboard.
  for (const brand of brands) {
    const [first, , ...rest] = brand;
    const [name] = first.split(' ');
    write(`advertisements/Sponsor_${name[0]}${name.slice(1).toLowerCase()}.png`, draw([first, '', ...rest], [360, 210, [180, 78, 0.34], [180, 180, 300], 0.42]));
  }
  // What stands on the posters until the server's pictures are there, and on a desktop's advertisements.
  formats.forEach((format, category) => {
    const file = `materials/poster_${category + 1}`;
    write(`${file}.png`, draw(['ZENTO', 'MULTIPLAYER DREAM-RACING', '#35417E', '#12162E', '#FF6B2C', tyre], format));
    write(`${file}.json`, JSON.stringify({ shader: 'unlit', _BaseMap: `${file}.png` }));
  });
  [0, 3, 5].forEach((brand, i) => write(`ui/pictures/advertisement-${i + 1}.png`, draw(brands[brand], formats[2])));
}
