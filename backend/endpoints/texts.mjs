// Texts that the client keeps. Whoever changes one raises its version, so that clients fetch it again.
import { forPlayer } from '../accounts.mjs';

export const textVersions = { s: 2, h: 1, c: 1 }; // settings, help, community

export default {
  'api/get_gamesettings': forPlayer((form, { account, baseUrl }) => ({
    info: 'Zento runs against the backend on this machine.',
    privacy_url: `${baseUrl}/content/privacy.html`,
    credits_url: `${baseUrl}/content/credits.html`,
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
    ...Object.fromEntries(['d_url', 'f_url', 't_url', 'in_url'].map((key) => [key, `${baseUrl}/content/community.html`])),
  })),
  'api/get_helpcontent': forPlayer(() => ({
    content: 'Steer with the arrows or by tilting. Brake into bends to drift, and spend your nitrous on the straights.',
    tutorials: [],
  })),
};
