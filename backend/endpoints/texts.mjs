// Texts that the client stores. When you change a text, increase its version, so that clients load it again. The port is
// part of the version as well, because the texts contain links to the backend, and its port can change.
import { forPlayer } from '../forPlayer.mjs';

const versions = { s: 5, h: 7, c: 3 }; // settings, help, community
export function textVersionsAt(baseUrl) {
  const [, portText] = /:(\d+)$/.exec(baseUrl) ?? [];
  const port = Number(portText ?? 0);
  const versionWithPort = ([text, version]) => [text, port * 1000 + version];
  return Object.fromEntries(Object.entries(versions).map(versionWithPort));
}

const helpText = `<b>DRIVE</b>
Steer with the arrows on the left, and hold the accelerator on the right. In the settings, you can choose to steer by tilting your phone, and put every button where your thumbs are.

<b>KEYS</b>
Drive with W A S D or the arrow keys. Space is the handbrake, and N is nitrous: press it twice for more. M shoots, Q looks back, C changes the view, H is the horn, R puts you back on the road, and Escape pauses.

<b>DRIFT</b>
Pull the handbrake as you enter a bend, and steer hard. The longer your car slides, the more nitrous you get.

<b>NITROUS</b>
Tap once for a short boost. With a full tank, tap twice for a stronger, longer one. Save that for the straights.

<b>BATTERY AND CARDS</b>
Each race uses one charge of your car's battery, and your car regains one every half hour. If you can't wait, use an energy pack in the garage. With a charged car, a top-three finish wins you a blueprint card. Collect enough of them to upgrade your car.

<b>ON THE ROAD</b>
Some pads throw you forward, others hold you back. Pick up the key, and a mystery box appears further on, with a present or a bomb inside. Near misses with traffic fill your nitrous. Crashes don't.`;

const tutorials = [
  { title: 'Drift through a bend', file: 'drift.webm', dur: 7 },
  { title: 'Nitrous on the straight', file: 'nitrous.webm', dur: 7 },
];

// The texts that appear on the screen during a race.
const raceComments = {
  drift: ['What a drift!', 'Sideways!', 'Smooth slide!'],
  airborne: ['Lift-off!', 'All wheels up!', 'Big jump!'],
  high_speed: ['Flat out!', 'Just a blur!', 'Full speed!'],
  near_miss: ['That was close!', 'By a hair!', 'Just missed!'],
  near_miss_police: ['Past the patrol!', 'They saw that!', 'Try and catch me!'],
};

function describeSettings(form, { account, baseUrl }) {
  return {
    info: 'Your sound, music and steering settings follow you to every device.',
    privacy_url: `${baseUrl}/pages/privacy.html`,
    credits_url: `${baseUrl}/pages/credits.html`,
    acc_delete: 'Y',
    contact_us: { to: 'support@zento.example', s: 'Zento', b: 'Hello,' },
    settings: account.settings,
    commentry: raceComments,
  };
}

function describeCommunity(form, { baseUrl }) {
  const pageUrl = `${baseUrl}/pages/community.html`; // contains all four links
  return {
    content: 'Meet other racers, share your best laps, and hear our news first.',
    d_url: pageUrl,
    f_url: pageUrl,
    t_url: pageUrl,
    in_url: pageUrl,
  };
}

function describeHelp(form, { baseUrl }) {
  const urlOf = (file) => `${baseUrl}/pages/tutorials/${file}`;
  return {
    content: helpText,
    tutorials: tutorials.map(({ file, ...tutorial }) => ({ ...tutorial, url: urlOf(file) })),
  };
}

export default {
  'api/get_gamesettings': forPlayer(describeSettings),
  'api/get_communitypage': forPlayer(describeCommunity),
  'api/get_helpcontent': forPlayer(describeHelp),
};
