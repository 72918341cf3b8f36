// The data for the main menu, and the player's rewards, settings and recorded driving.
import { selectedCarOf } from '../accounts.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { returnCarsOnLoan } from '../garage/loans.mjs';
import { enterSeason } from '../leagues.mjs';
import { profileOf } from '../profile.mjs';
import { hasRewards } from '../progress.mjs';
import { earn } from '../purse.mjs';
import { unclaimedBonus } from '../referrals.mjs';
import { isSoldOut } from '../store.mjs';
import { storeUpload } from '../uploads.mjs';
import { hasSpins } from '../wheel.mjs';
import { hasNews } from './messages.mjs';
import { lastSession, upcomingTournament } from './racemodes.mjs';
import { textVersionsAt } from './texts.mjs';

const yesNo = (isTrue) => (isTrue ? 'Y' : 'N');

// Returns the dots in the main menu that point out news: `i` for the inbox, `m` for missions, `r` for the referral bonus,
// `s` for the spin wheel.
export const alertsFor = (account) => ({
  i: yesNo(hasNews(account)),
  m: yesNo(hasRewards(account)),
  r: yesNo(unclaimedBonus(account).zc > 0),
  s: yesNo(hasSpins(account)),
});

function showMainMenu(form, context) {
  const { account, races, baseUrl } = context;
  // Loans, seasons and leaderboards may have ended since the player's last visit.
  returnCarsOnLoan(account);
  enterSeason(account);
  races.leaderboards.payPrizes();
  const textVersions = textVersionsAt(baseUrl);
  return {
    iap_premium_pass: !account.isPremium,
    iap_no_ads: !account.hasNoAds,
    ...(!isSoldOut(account, 'free_coins') && { free_coin: { product_id: 'free_coins', group_id: 'free', value: '50 ZC', type: 1 } }),
    // The client loads the settings together with the settings text, but only if the version of this text has changed.
    static: { ...textVersions, s: textVersions.s + (account.settingsChanges ?? 0) },
    profile_details: profileOf(account),
    alerts: alertsFor(account),
    selected_car: { car_details: selectedCarOf(account) },
    u_tour: upcomingTournament(context),
    ...lastSession(context),
  };
}

const maxClaimedIds = 20; // stored per account

// Pays a reward from the account's `claims`.
function claimReward(form, { account }) {
  const id = String(form.transaction_id);
  const claim = Object.hasOwn(account.claims, id) ? account.claims[id] : undefined;
  if (!claim && account.claimed?.includes(id)) return {}; // the client has repeated the request because the reply got lost
  if (!claim || claim.kind !== Number(form.claim_s)) return errorReply('This reward is no longer available.');
  delete account.claims[id];
  account.claimed = [...(account.claimed ?? []), id].slice(-maxClaimedIds);
  earn(account, 'ZC', claim.zc);
  earn(account, 'LI', claim.li ?? 0);
  return {};
}

// ---- settings ----

const maxLayoutLength = 20_000; // characters

// Each function returns a valid value for the setting.
const toSwitch = (value) => (value === 1 ? 1 : 0);
const settingParsers = {
  s: toSwitch,
  m: toSwitch,
  e_s: toSwitch,
  t_c: (value) => (Number.isInteger(value) ? value : 1),
  c_c: (value) => String(value ?? '').slice(0, maxLayoutLength),
};

function parseSettings(text) {
  try {
    const settings = JSON.parse(text);
    return typeof settings === 'object' ? settings : null;
  } catch {
    return null;
  }
}

// Saves the settings that the player has changed on this device. `change` numbers the changes: a delayed one that arrives
// after a later one is ignored.
function saveSettings(form, { account, login }) {
  const settings = parseSettings(form.settings);
  if (settings === null) return errorReply('Your settings could not be saved.');
  const change = Number(form.change) || 0;
  if (change < (login.settingsChange ?? 0)) return {};
  login.settingsChange = change;
  account.settingsChanges = (account.settingsChanges ?? 0) + 1;
  for (const [name, parse] of Object.entries(settingParsers)) {
    if (Object.hasOwn(settings, name)) account.settings[name] = parse(settings[name]);
  }
  return {};
}

const uploadOf = (kind) =>
  forPlayer((form, { data: dataFolder, account }) => {
    if (!form.gamedata?.bytes) return { status: 'E', msg: 'There is no file.' };
    storeUpload(dataFolder, account, kind, form.gamedata.bytes);
    return {};
  });

export default {
  'api/get_dashboarddetails': forPlayer(showMainMenu),

  // The client calls this for the balances, which are part of every reply. `left_race` is 1 if a race is running without
  // the player.
  'api/get_currentut': forPlayer((form, { account, races }) => ({ left_race: Number(races.isRaceRunningWithout(account)) })),

  'api/claim_ut': forPlayer(claimReward),
  'api/update_gamesettings': forPlayer(saveSettings),

  // This backend sends no push messages, so it doesn't store the device's address.
  'api/update_fcm': forPlayer((form) => (form.fcm ? {} : { status: 'E', msg: 'There is no address.' })),

  'api/ai_playstyle_data': uploadOf('playstyle'),
  'api/upload_trackpoints': uploadOf('positions'),
};
