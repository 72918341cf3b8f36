// The story's rivals, as they look out of the map and the dialogues, and the signs on the map.
import { createRequire } from 'node:module';

const { Resvg } = createRequire(import.meta.url)('@resvg/resvg-js');

const draw = (width, height, content) => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`, { fitTo: { mode: 'original' } }).render().asPng();

const face = 'M164 196C160 104 320 104 316 196L313 244C308 288 268 330 240 330C212 330 172 288 167 244Z';

// One eye, looking at the player; `side` is -1 for the left one.
const eye = (side, { iris, lid, brow, tilt = 0 }) => {
  const x = 240 + side * 39;
  const inner = x - side * 21, outer = x + side * 23;
  return `<path d="M${inner} 224Q${x} 204 ${outer} 218Q${x + side * 4} 238 ${inner} 224Z" fill="#FFFFFF"/>
    <circle cx="${x + 2}" cy="219" r="9.5" fill="${iris}"/><circle cx="${x + 2}" cy="219" r="4.5" fill="#12162E"/><circle cx="${x + 5}" cy="215" r="2.6" fill="#FFFFFF"/>
    <path d="M${inner} 224Q${x} 201 ${outer + side * 4} 214" fill="none" stroke="${lid}" stroke-width="6.5" stroke-linecap="round"/>
    <path d="M${inner} ${194 + tilt}Q${x + side * 4} ${180 - tilt / 2} ${outer + side * 3} ${192 - tilt / 2}" fill="none" stroke="${brow}" stroke-width="10" stroke-linecap="round"/>`;
};

// A bust with light from the left, and the colour of the rival's evening on the right.
const bust = ({ skin, shade, rim, jacket, lapel, shirt, behind = '', hair, eyes, mouth, extra = '', collar = '' }) => `
  <defs>
    <clipPath id="face"><path d="${face}"/></clipPath>
    <linearGradient id="jacket" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${jacket[0]}"/><stop offset="1" stop-color="${jacket[1]}"/></linearGradient>
  </defs>
  <g transform="translate(0 46)">${behind}</g>
  <path d="M198 280H284V420L240 470L198 420Z" fill="${shade}"/><path d="M198 280H238V455L198 420Z" fill="${skin}"/>
  <path d="M190 392L240 452L292 392L330 420V600H150V420Z" fill="${shirt}"/>
  <path d="M24 600C28 480 84 432 186 390L238 520L244 600Z" fill="url(#jacket)"/><path d="M456 600C452 480 396 432 296 390L240 520L236 600Z" fill="url(#jacket)"/>
  <path d="M456 600C452 480 396 432 296 390L304 406C384 440 432 492 436 600Z" fill="${rim}"/>
  <path d="M186 390L150 424L176 462L160 480L240 600L238 520Z" fill="${lapel}"/><path d="M296 390L332 424L306 462L322 480L240 600L240 520Z" fill="${lapel}" fill-opacity="0.8"/>
  ${collar}
  <g transform="translate(0 46)"><ellipse cx="163" cy="226" rx="14" ry="24" fill="${skin}"/><ellipse cx="317" cy="226" rx="14" ry="24" fill="${shade}"/>
  <path d="${face}" fill="${skin}"/>
  <g clip-path="url(#face)"><path d="M258 90L262 200L250 262L268 300L246 340H340V90Z" fill="${shade}"/><path d="M304 120L318 240L286 310L300 330L340 300V120Z" fill="${rim}" fill-opacity="0.75"/></g>
  <path d="M236 214L226 258Q240 268 252 258" fill="none" stroke="${shade}" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>
  ${eye(-1, eyes)}${eye(1, eyes)}${mouth}${hair}${extra}</g>`;

const rivals = {
  // A courier who knows every alley: cap turned backwards, headphones, a grin.
  nico: bust({
    skin: '#E8A878', shade: '#B9714F', rim: '#FF9A4D', jacket: ['#FF7A33', '#C93C12'], lapel: '#8E2409', shirt: '#F4ECE4',
    hair: `<path d="M158 200C140 90 214 66 246 70C304 72 336 120 320 204L308 176C290 150 262 152 240 158C212 150 186 152 172 176Z" fill="#2B1A1E"/>
      <path d="M156 160C150 62 330 62 324 160C290 132 190 132 156 160Z" fill="#1CC8B7"/><path d="M246 86C300 88 326 112 324 160C308 146 282 140 256 138Z" fill="#0E8F86"/>
      <path d="M192 142Q240 118 288 142L282 152Q240 134 198 152Z" fill="#12162E"/>`,
    eyes: { iris: '#4A8F5C', lid: '#2B1A1E', brow: '#2B1A1E', tilt: -4 },
    mouth: '<path d="M208 284Q246 302 276 274Q266 308 240 308Q220 306 208 284Z" fill="#FFFFFF" stroke="#7A3226" stroke-width="5" stroke-linejoin="round"/>',
    extra: `<path d="M184 262L200 256" stroke="#F4ECE4" stroke-width="7" stroke-linecap="round"/>`,
    collar: `<path d="M150 412C160 470 320 470 330 412" fill="none" stroke="#12162E" stroke-width="20" stroke-linecap="round"/>
      <rect x="128" y="376" width="42" height="66" rx="18" fill="#FFC93C"/><rect x="312" y="376" width="42" height="66" rx="18" fill="#D99A1C"/>`,
  }),
  // She has crossed the desert more often than the postal van: goggles, scarf, silver braids.
  ada: bust({
    skin: '#8A5238', shade: '#5C3226', rim: '#FFC25A', jacket: ['#D9A85C', '#8C5A28'], lapel: '#5E3A1A', shirt: '#2A2036',
    behind: `<path d="M150 170C120 260 130 360 104 440L150 452C168 380 170 300 180 220ZM330 170C360 260 350 360 376 440L330 452C312 380 310 300 300 220Z" fill="#C9CFE4"/>
      <path d="M128 290L166 300M120 340L162 350M112 392L156 402M352 290L314 300M360 340L318 350M368 392L324 402" stroke="#8089AE" stroke-width="8"/>`,
    hair: `<path d="M156 214C138 84 206 60 240 62C292 60 342 96 324 214C316 160 292 140 240 140C188 140 164 160 156 214Z" fill="#DDE2F2"/>
      <path d="M196 74L186 146M240 64V138M284 74L294 146" stroke="#99A2C6" stroke-width="7" stroke-linecap="round"/>`,
    eyes: { iris: '#D98A1E', lid: '#1E0F14', brow: '#C9CFE4', tilt: 5 },
    mouth: '<path d="M212 288Q240 280 268 288Q242 304 212 288Z" fill="#B23A3A"/><path d="M208 288Q240 292 274 284" fill="none" stroke="#3A1518" stroke-width="5" stroke-linecap="round"/>',
    extra: `<path d="M152 150Q240 108 328 150V126Q240 84 152 126Z" fill="#3A2418"/><g stroke="#B8742C" stroke-width="8"><path d="M168 104H232V138Q200 160 168 142Z" fill="#3FD0E0"/><path d="M248 104H312V142Q280 160 248 138Z" fill="#1F95B4"/></g>
      <path d="M178 112L200 112L184 138ZM258 112L276 112L262 136Z" fill="#FFFFFF" fill-opacity="0.7"/>`,
    collar: '<path d="M144 398C176 448 306 448 338 398L352 446C300 500 180 500 130 446Z" fill="#E5402E"/><path d="M240 436C300 436 326 414 338 398L352 446C320 480 280 486 240 486Z" fill="#A82318"/><path d="M156 430Q240 480 330 430" fill="none" stroke="#FFC93C" stroke-width="6"/>',
  }),
  // The city's champion, unbeaten for nine years: white hair cut like a blade, dark glasses pushed up by nobody.
  sorel: bust({
    skin: '#F2CDBB', shade: '#B98AA0', rim: '#FF5FA8', jacket: ['#2A2350', '#14102E'], lapel: '#5B3FC8', shirt: '#F4ECE4',
    behind: '<path d="M142 190C120 300 150 360 160 372H322C336 350 360 290 338 190Z" fill="#3A2A6E"/>',
    hair: `<path d="M150 260C120 110 190 56 262 62C340 68 356 170 336 300L316 216C318 170 300 132 268 122C248 166 200 184 168 190Z" fill="#EDEBFF"/>
      <path d="M262 62C340 68 356 170 336 300L316 216C318 170 300 132 268 122L276 96Z" fill="#A493E8"/><path d="M270 120C244 168 196 186 166 192L150 262C132 190 150 130 176 104Z" fill="#FFFFFF"/>`,
    eyes: { iris: '#7B4FE0', lid: '#1A1236', brow: '#4A3A7E', tilt: 8 },
    mouth: '<path d="M214 286Q232 278 240 283Q250 278 270 284Q244 306 214 286Z" fill="#D4145A"/><path d="M212 286Q240 292 274 281" fill="none" stroke="#6E0A34" stroke-width="4" stroke-linecap="round"/>',
    extra: '<path d="M160 244L154 292L164 300L172 290Z" fill="#FFC93C"/><circle cx="274" cy="258" r="4" fill="#6E3A55"/>',
    collar: '<path d="M186 390L168 350L196 330L220 430ZM296 390L314 350L286 330L262 430Z" fill="#5B3FC8"/><path d="M296 390L314 350L286 330L262 430Z" fill="#3E2896"/>',
  }),
};

const cup = `<path d="M150 150H330V250C330 330 290 370 240 370C190 370 150 330 150 250Z" fill="#FFC93C"/><path d="M240 150H330V250C330 330 290 370 240 370Z" fill="#E8952A"/>
  <path d="M150 176H96C96 250 120 284 166 290M330 176H384C384 250 360 284 314 290" fill="none" stroke="#E8952A" stroke-width="22"/>
  <path d="M222 366H258V430H222Z" fill="#B86A16"/><path d="M160 430H320V480H160Z" fill="#1E2547"/><path d="M184 180L196 280" stroke="#FFF2C0" stroke-width="16" stroke-linecap="round"/>`;

const star = (fill, line) => {
  const points = Array.from({ length: 10 }, (_, i) => [64 + Math.sin((i * Math.PI) / 5) * (i % 2 ? 26 : 56), 68 - Math.cos((i * Math.PI) / 5) * (i % 2 ? 26 : 56)].map((n) => n.toFixed(1)).join());
  return `<polygon points="${points.join(' ')}" fill="${fill}" stroke="${line}" stroke-width="8" stroke-linejoin="round"/>`;
};

export async function build(write) {
  for (const [name, content] of Object.entries(rivals)) write(`story/${name}.png`, draw(480, 600, content));
  write('story/cup.png', draw(480, 600, cup));
  write('story/star.png', draw(128, 128, star('#FFC93C', '#E8761C')));
  write('story/star-open.png', draw(128, 128, star('#12162E', '#5463B0')));
}
