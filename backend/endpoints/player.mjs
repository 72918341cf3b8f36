// What the main menu shows, and the player's balances, settings and recorded driving.
import fs from 'node:fs';
import { forPlayer, selectedCarOf } from '../accounts.mjs';
import { endLoans } from '../garage/condition.mjs';
import { enterSeason } from '../leagues.mjs';
import { profileOf } from '../profile.mjs';
import { hasRewards } from '../progress.mjs';
import { earn } from '../purse.mjs';
import { bonusOf } from '../referrals.mjs';
import { isSoldOut } from '../store.mjs';
import { uploadOf, uploadsIn } from '../uploads.mjs';
import { hasSpins } from '../wheel.mjs';
import { hasNews } from './messages.mjs';
import { lastSession, upcomingTournament } from './racemodes.mjs';
import { textVersionsAt } from './texts.mjs';

const switchOf = (value) => (value === 1 ? 1 : 0);
const longestLayout = 20_000; // characters
const settingReaders = {
  s: switchOf,
  m: switchOf,
  e_s: switchOf,
  t_c: (value) => (Number.isInteger(value) ? value : 1),
  c_c: (value) => String(value ?? '').slice(0, longestLayout),
};
const rememberedClaims = 20;

const keepsUpload = (kind) =>
  forPlayer((form, { data, account }) => {
    if (!form.gamedata?.bytes) return { status: 'E', msg: 'There is no file.' };
    fs.mkdirSync(uploadsIn(data), { recursive: true, mode: 0o700 });
    fs.writeFileSync(uploadOf(data, account, kind), form.gamedata.bytes, { mode: 0o600 }); // the latest
    return {};
  });

// The dots of the main menu.
export const alertsOf = (account) => ({ i: hasNews(account) ? 'Y' : 'N', m: hasRewards(account) ? 'Y' : 'N', r: bonusOf(account)[1].zc ? 'Y' : 'N', s: hasSpins(account) ? 'Y' : 'N' });

export default {
  'api/get_dashboarddetails': forPlayer((form, { account, ...context }) => {
    // What has ended since the last visit.
    endLoans(account);
    enterSeason(account);
    context.races.leaderboards.settle();
    const texts = textVersionsAt(context.baseUrl);
    return {
      iap_premium_pass: !account.isPremium,
      iap_no_ads: !account.hasNoAds,
      ...(!isSoldOut(account, 'free_coins') && { free_coin: { product_id: 'free_coins', group_id: 'free', value: '50 ZC', type: 1 } }),
      static: { ...texts, s: texts.s + (account.settingsChanges ?? 0) }, // the settings come with the texts
      profile_details: profileOf(account),
      alerts: alertsOf(account),
      selected_car: { car_details: selectedCarOf(account) },
      u_tour: upcomingTournament({ account, ...context }),
      ...lastSession(account, context),
    };
  }),

  // The balances come with every reply.
  'api/get_currentut': forPlayer((form, { account, races }) => ({ left_race: Number(races.goesOnWithout(account)) })),

  'api/claim_ut': forPlayer((form, { account }) => {
    const id = String(form.transaction_id);
    const claim = Object.hasOwn(account.claims, id) ? account.claims[id] : undefined;
    if (!claim && account.claimed?.includes(id)) return {}; // asked again after a lost reply
    if (!claim || claim.kind !== Number(form.claim_s)) return { response_code: 0, msg: 'This reward is no longer available.' };
    delete account.claims[id];
    account.claimed = [...(account.claimed ?? []), id].slice(-rememberedClaims);
    earn(account, 'ZC', claim.zc);
    earn(account, 'LI', claim.li ?? 0);
    return {};
  }),

  // A device sends what its player has changed there. `change` counts that: an earlier one may be held up on its way, and arrive last.
  'api/update_gamesettings': forPlayer((form, { account, login }) => {
    let settings;
    try {
      settings = JSON.parse(form.settings);
    } catch {
      settings = null;
    }
    if (typeof settings !== 'object' || settings === null) return { response_code: 0, msg: 'Your settings could not be saved.' };
    const change = Number(form.change) || 0;
    if (change < (login.settingsChange ?? 0)) return {};
    login.settingsChange = change;
    account.settingsChanges = (account.settingsChanges ?? 0) + 1;
    for (const [name, read] of Object.entries(settingReaders)) if (Object.hasOwn(settings, name)) account.settings[name] = read(settings[name]);
    return {};
  }),

  // Nothing here sends push messages, so that the device's address need not be kept.
  'api/update_fcm': forPlayer((form) => (form.fcm ? {} : { status: 'E', msg: 'There is no address.' })),

  'api/ai_playstyle_data': keepsUpload('playstyle'),
  'api/upload_trackpoints': keepsUpload('positions'),
};
