// Texts that the client keeps. Whoever changes one raises its version, so that clients fetch it again. So does another port,
// which the local backend has with each start: the texts name pages and films on it.
import { forPlayer } from '../accounts.mjs';

const versions = { s: 4, h: 5, c: 2 }; // settings, help, community
export function textVersionsAt(baseUrl) {
  const port = Number(/:(\d+)$/.exec(baseUrl)?.[1] ?? 0);
  return Object.fromEntries(Object.entries(versions).map(([text, version]) => [text, port * 1000 + version]));
}

const helpText = `<b>DRIVE</b>
Steer with the arrows on the left, and hold the pedal on the right. The settings let you tilt the phone instead, and put every button where your thumbs are.

<b>KEYS</b>
W A S D or the arrow keys drive, Space is the handbrake, and N the nitrous: twice for more. M shoots, Q looks back, C changes the view, H is the horn, R puts you back on the road, and Escape pauses.

<b>DRIFT</b>
Pull the handbrake on the way into a bend and steer hard. The longer the car slides, the more nitrous you get.

<b>NITROUS</b>
One touch is a short push. With a full tank, two quick touches push harder and longer. Keep that for the straights.

<b>BATTERY AND CARDS</b>
Each race takes one charge of your car. As long as it has one, a place among the first three wins a blueprint card, and cards raise the car's level. A charge comes back every half hour, or at once from an energy pack in the garage.

<b>ON THE ROAD</b>
Some pads throw you forward, others hold you back. Who finds the key makes a mystery box appear further on, with a present in it or a bomb. Passing traffic by a hair fills your nitrous; touching it does not.`;

const tutorials = [
  { title: 'Drift through a bend', file: 'drift.webm', dur: 7 },
  { title: 'Nitrous on the straight', file: 'nitrous.webm', dur: 7 },
];

export default {
  'api/get_gamesettings': forPlayer((form, { account, baseUrl }) => ({
    info: 'Sound, music and steering are kept with your account, on every device.',
    privacy_url: `${baseUrl}/pages/privacy.html`,
    credits_url: `${baseUrl}/pages/credits.html`,
    acc_delete: 'Y',
    contact_us: { to: 'support@zento.example', s: 'Zento', b: 'Hello,' },
    settings: account.settings,
    commentry: {
      drift: ['What a drift!', 'Sideways!', 'Smooth slide!'],
      airborne: ['It flies!', 'All wheels up!', 'Big jump!'],
      high_speed: ['Flat out!', 'Just a blur!', 'Full speed!'],
      near_miss: ['That was close!', 'By a hair!', 'Just missed!'],
      near_miss_police: ['Past the patrol!', 'They saw that!', 'Try and catch me!'],
    },
  })),
  'api/get_communitypage': forPlayer((form, { baseUrl }) => ({
    content: 'Meet other racers, share your best laps and hear first what comes next.',
    ...Object.fromEntries(['d_url', 'f_url', 't_url', 'in_url'].map((key) => [key, `${baseUrl}/pages/community.html`])),
  })),
  'api/get_helpcontent': forPlayer((form, { baseUrl }) => ({
    content: helpText,
    tutorials: tutorials.map(({ file, ...tutorial }) => ({ ...tutorial, url: `${baseUrl}/pages/tutorials/${file}` })),
  })),
};
