// Makes the icons of the game. Each one is a character of an icon font, so that it is sharp at every size and shares a texture with the
// texts. A screen uses an icon like a picture: "ui/icons/car.json".
import fs from 'node:fs';
import { createRequire } from 'node:module';

const require = createRequire(import.meta.url);

// To add an icon, choose its name on https://lucide.dev/icons.
const names = `
  car car-front gauge flag flag-triangle-right trophy medal award crown star zap flame fuel wrench hammer settings
  sliders-horizontal shopping-cart shopping-bag store gift gem coins circle-dollar-sign wallet credit-card ticket
  percent package package-open boxes key lock lock-open user user-plus user-minus user-check user-x users
  message-circle mail inbox send bell bell-off volume-1 volume-2 volume-x music mic mic-off play pause square
  skip-forward skip-back fast-forward rotate-cw rotate-ccw refresh-cw repeat shuffle arrow-left arrow-right arrow-up
  arrow-down chevron-left chevron-right chevron-up chevron-down chevrons-left chevrons-right chevrons-up
  chevrons-down x check circle-check circle-x plus minus circle-plus circle-minus menu ellipsis search list-filter
  list layout-grid house map map-pin route navigation compass globe timer clock hourglass calendar camera image
  video eye eye-off info circle-question-mark triangle-alert circle-alert ban trash-2 pencil copy clipboard share-2
  link external-link download upload save log-in log-out power wifi wifi-off signal battery smartphone gamepad-2
  hand vibrate target crosshair shield shield-check bomb rocket swords skull heart thumbs-up thumbs-down smile
  paintbrush palette spray-can sparkles disc-3 circle-dot cog life-buoy thermometer wind snowflake sun moon
  cloud-rain traffic-cone siren chart-line trending-up trending-down activity maximize-2 minimize-2 move headphones
  megaphone newspaper bot cpu radar magnet plane helicopter truck warehouse building-2 handshake loader-circle
`.trim().split(/\s+/);

const weight = 0.016; // makes the lines thicker than in the font, because they are next to bold texts

export default async function writeIcons(write) {
  const characterCodes = JSON.parse(fs.readFileSync(require.resolve('lucide-static/font/codepoints.json'), 'utf8'));
  write('ui/fonts/icons.woff', fs.readFileSync(require.resolve('lucide-static/font/lucide.woff')));
  for (const name of names) {
    if (!characterCodes[name]) throw new Error(`there is no icon "${name}"`);
    write(`ui/icons/${name}.json`, JSON.stringify({ font: 'ui/fonts/icons.woff', glyph: characterCodes[name], weight }));
  }
}
