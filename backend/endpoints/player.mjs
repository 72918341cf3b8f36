// The data for the main menu, and the player's rewards, settings and recorded driving.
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
    fs.writeFileSync(uploadOf(data, account, kind), form.gamedata.bytes, { mode: 0o600 }); // replaces the previous file
    return {};
  });

// The dots in the main menu that point out news: `i` for the inbox, `m` for missions, `r` for the referral bonus, `s` for
// the spin wheel.
export const alertsOf = (account) => ({ i: hasNews(account) ? 'Y' : 'N', m: hasRewards(account) ? 'Y' : 'N', r: bonusOf(account)[1].zc ? 'Y' : 'N', s: hasSpins(account) ? 'Y' : 'N' });

export default {
  'api/get_dashboarddetails': forPlayer((form, { account, ...context }) => {
    // Finish what has ended since the player's last visit.
    endLoans(account);
    enterSeason(account);
    context.races.leaderboards.settle();
    const texts = textVersionsAt(context.baseUrl);
    return {
      iap_premium_pass: !account.isPremium,
      iap_no_ads: !account.hasNoAds,
      ...(!isSoldOut(account, 'free_coins') && { free_coin: { product_id: 'free_coins', group_id: 'free', value: '50 ZC', type: 1 } }),
      // the settings are sent together with this text, so changing them must also change its version
      static: { ...texts, s: texts.s + (account.settingsChanges ?? 0) },
      profile_details: profileOf(account),
      alerts: alertsOf(account),
      selected_car: { car_details: selectedCarOf(account) },
      u_tour: upcomingTournament({ account, ...context }),
      ...lastSession(account, context),
    };
  }),

  // The client calls this for the balances, which are part of every reply. `left_race` is 1 if a race goes on without the
  // player.
  'api/get_currentut': forPlayer((form, { account, races }) => ({ left_race: Number(races.goesOnWithout(account)) })),

  'api/claim_ut': forPlayer((form, { account }) => {
    const id = String(form.transaction_id);
    const claim = Object.hasOwn(account.claims, id) ? account.claims[id] : undefined;
    if (!claim && account.claimed?.includes(id)) return {}; // the client has repeated the request because the reply got lost
    if (!claim || claim.kind !== Number(form.claim_s)) return { response_code: 0, msg: 'This reward is no longer available.' };
    delete account.claims[id];
    account.claimed = [...(account.claimed ?? []), id].slice(-rememberedClaims);
    earn(account, 'ZC', claim.zc);
    earn(account, 'LI', claim.li ?? 0);
    return {};
  }),

  // Saves the settings that the player has changed on this device. `change` numbers the changes: a delayed one that
  // arrives after a later one is ignored.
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

  // This backend sends no push messages, so it doesn't store the device's address.
  'api/update_fcm': forPlayer((form) => (form.fcm ? {} : { status: 'E', msg: 'There is no address.' })),

  'api/ai_playstyle_data': keepsUpload('playstyle'),
  'api/upload_trackpoints': keepsUpload('positions'),
};
