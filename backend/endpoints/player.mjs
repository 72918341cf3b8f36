// The data for the main menu, and the player's rewards, settings and recorded driving.
import { selectedCarOf } from '../accounts.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { returnCarsOnLoan } from '../garage/loans.mjs';
import { enterSeason } from '../leagues.mjs';
import { describeProfile } from '../profile.mjs';
import { hasRewardToClaim } from '../progress.mjs';
import { earn } from '../purse.mjs';
import { unclaimedReferralBonus } from '../referrals.mjs';
import { isSoldOut } from '../store.mjs';
import { storeUpload } from '../uploads.mjs';
import { hasSpins } from '../wheel.mjs';
import { hasInboxNews } from './messages.mjs';
import { describeUnfinishedRace, describeUpcomingTournament } from './racemodes.mjs';
import { textVersionsAt } from './texts.mjs';

const yesNo = (isTrue) => (isTrue ? 'Y' : 'N');

// Returns the dots in the main menu that point out news: `i` for the inbox, `m` for missions, `r` for the referral bonus,
// `s` for the spin wheel.
export const alertsFor = (account) => ({
  i: yesNo(hasInboxNews(account)),
  m: yesNo(hasRewardToClaim(account)),
  r: yesNo(unclaimedReferralBonus(account).zc > 0),
  s: yesNo(hasSpins(account)),
});

function openMainMenu(form, context) {
  const { account, races, baseUrl } = context;
  // Loans, seasons and leaderboards may have ended since the player's last visit.
  returnCarsOnLoan(account);
  enterSeason(account);
  races.leaderboards.payPrizes();

  const canGetFreeCoins = !isSoldOut(account, 'free_coins');
  const freeCoins = { product_id: 'free_coins', group_id: 'free', value: '50 ZC', type: 1 };
  return {
    iap_premium_pass: !account.isPremium,
    iap_no_ads: !account.hasNoAds,
    ...(canGetFreeCoins && { free_coin: freeCoins }),
    static: textVersionsFor(account, baseUrl),
    profile_details: describeProfile(account),
    alerts: alertsFor(account),
    selected_car: { car_details: selectedCarOf(account) },
    u_tour: describeUpcomingTournament(context),
    ...describeUnfinishedRace(context),
  };
}

// Returns the versions of the texts. The client loads the settings together with the settings text, but only if the
// version of this text has changed. Changed settings therefore count as a new version.
function textVersionsFor({ settingsChanges = 0 }, baseUrl) {
  const versions = textVersionsAt(baseUrl);
  return { ...versions, s: versions.s + settingsChanges };
}

const maxClaimedIds = 20; // stored per account

// Pays a reward from the account's `claims`.
function claimReward({ transaction_id: requestedId, claim_s: kind }, { account }) {
  const id = String(requestedId);
  const { claims, claimed: claimedIds = [] } = account;
  const claim = Object.hasOwn(claims, id) ? claims[id] : undefined;
  const isRepeated = claim === undefined && claimedIds.includes(id); // because the reply got lost
  if (isRepeated) return {};
  if (claim?.kind !== Number(kind)) return errorReply('This reward is no longer available.');
  delete claims[id];
  account.claimed = [...claimedIds, id].slice(-maxClaimedIds);
  earn(account, 'ZC', claim.zc);
  earn(account, 'LI', claim.li ?? 0);
  return {};
}

// ---- settings ----

const maxLayoutLength = 20_000; // characters

// The settings: sound, music, engine sound, steering, and the layout of the touch controls. Each function returns a
// valid value.
const validSwitch = (value) => (value === 1 ? 1 : 0);
const validators = {
  s: validSwitch,
  m: validSwitch,
  e_s: validSwitch,
  t_c: (value) => (Number.isInteger(value) ? value : 1),
  c_c: (value) => String(value ?? '').slice(0, maxLayoutLength),
};

// Returns the settings, or null if the text doesn't contain any.
function parseSettings(text) {
  try {
    const settings = JSON.parse(text);
    return typeof settings === 'object' ? settings : null;
  } catch {
    return null;
  }
}

// Saves the settings that the player has changed on this device. The client sends all settings, and the names of those that
// were changed. It numbers its changes. A delayed change that arrives after a later one is ignored.
function saveSettings(form, { account, login }) {
  const settings = parseSettings(form.settings);
  if (settings === null) return errorReply('Your settings could not be saved.');
  const changeNumber = Number(form.change) || 0;
  const lastChangeNumber = login.settingsChange ?? 0;
  if (changeNumber < lastChangeNumber) return {};
  login.settingsChange = changeNumber;
  account.settingsChanges = (account.settingsChanges ?? 0) + 1;
  const changedNames = form.changed?.split(',') ?? Object.keys(settings);
  for (const [name, validValueOf] of Object.entries(validators)) {
    const isChanged = changedNames.includes(name) && Object.hasOwn(settings, name);
    if (isChanged) account.settings[name] = validValueOf(settings[name]);
  }
  return {};
}

// ---- other endpoints ----

// The client calls this for the balances, which are part of every reply. `left_race` is 1 if a race is running without the
// player.
function describeRunningRace(form, { account, races }) {
  return { left_race: races.isRaceRunningWithout(account) ? 1 : 0 };
}

// This backend sends no push messages, so it only checks that there is an address, and doesn't store it.
function checkPushAddress(form) {
  return form.fcm ? {} : { status: 'E', msg: 'There is no address.' };
}

// Returns the endpoint that stores this kind of recorded driving.
const uploadEndpoint = (kind) =>
  forPlayer((form, { data: dataFolder, account }) => {
    const bytes = form.gamedata?.bytes;
    if (!bytes) return { status: 'E', msg: 'There is no file.' };
    storeUpload(dataFolder, account, kind, bytes);
    return {};
  });

export default {
  'api/get_dashboarddetails': forPlayer(openMainMenu),
  'api/get_currentut': forPlayer(describeRunningRace),
  'api/claim_ut': forPlayer(claimReward),
  'api/update_gamesettings': forPlayer(saveSettings),
  'api/update_fcm': forPlayer(checkPushAddress),
  'api/ai_playstyle_data': uploadEndpoint('playstyle'),
  'api/upload_trackpoints': uploadEndpoint('positions'),
};
