// A player's profile: name, picture, level, and the record of their multiplayer races.
import { selectedCarOf } from './accounts.mjs';
import { offersDailyReward } from './dailyRewards.mjs';
import { afterRace } from './finishedRaces.mjs';
import { offeredCar } from './garage/offers.mjs';
import { leagueLevelOf, leagueName } from './leagues.mjs';

// ---- the picture ----

export const pictureOf = (car) => `garage/${offeredCar(car.unit_id) ? `car-${car.unit_id}` : `model-${car.b_car_id}`}.png`;
// Returns the car that is shown as the player's picture: the one they have chosen, or otherwise the one they drive.
export const avatarOf = (account) => account.cars.find((car) => car.unit_id === account.avatar) ?? selectedCarOf(account);

// ---- the name ----

const minNameLength = 3;
const maxNameLength = 15;
const daysBetweenNames = 30;

export const shownNameOf = ({ nickname, number }) => nickname || `Player ${number}`;

// True if the text contains invisible characters. They could hide or reverse the text beside it.
const hasInvisibleCharacters = (text) => /[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}]/u.test(text);

// Returns what is wrong with a nickname, or undefined if it is allowed. Two players may have the same nickname, because
// their player numbers are shown with it.
export function faultOfName(nickname) {
  const { length } = [...nickname];
  if (length < minNameLength || length > maxNameLength) return `Your name needs ${minNameLength} to ${maxNameLength} characters.`;
  if (hasInvisibleCharacters(nickname)) return "This name contains characters that can't be shown.";
  return /^\d+$/.test(nickname) ? 'Name should not be numeric' : undefined;
}

// Returns the time from which the player can change their name again.
function nextRenameTime({ renamedAt = 0 }) {
  // A time in the future means that the clock was wrong. The player can then choose a new name now.
  const lastRename = renamedAt > Date.now() ? 0 : renamedAt;
  const time = lastRename + daysBetweenNames * 86400_000;
  return new Date(time).setHours(0, 0, 0, 0); // the start of the day that the player is told
}
export const canRename = (account) => nextRenameTime(account) <= Date.now();

function renameMessage(account) {
  if (canRename(account)) return `You can change your name once every ${daysBetweenNames} days.`;
  const day = new Date(nextRenameTime(account)).toLocaleDateString('en-GB', { day: 'numeric', month: 'long' });
  return `You can change your name again on ${day}.`;
}

// ---- the level ----

export const xpPerLevel = 500; // experience points
const levelsPerBadge = 3;
const badgeCount = 9;

export const badgeOf = ({ level = 1 }) => Math.min(badgeCount, 1 + Math.floor((level - 1) / levelsPerBadge));

export const xpOf = ({ level = 1, xp = 0 }) => Math.max(xp, (level - 1) * xpPerLevel);
export function earnXp(account, earned) {
  account.xp = xpOf(account) + earned;
  account.level = 1 + Math.floor(account.xp / xpPerLevel);
}

// ---- the profile, as the client shows it ----

export function profileOf(account) {
  const { level = 1 } = account;
  const xp = xpOf(account);
  const xpAtLevelStart = (level - 1) * xpPerLevel;
  const avatar = avatarOf(account);
  return {
    nickname: account.nickname,
    avatar: avatar.unit_id,
    pic_url: pictureOf(avatar),
    a_car_type: avatar.car_type,
    xp_level: level,
    p_p: Math.floor(((xp - xpAtLevelStart) / xpPerLevel) * 100),
    d_xp: `${xp}/${xpAtLevelStart + xpPerLevel} XP`,
    min_xp: String(xpAtLevelStart),
    can_edit_nickname: canRename(account) ? 'Y' : 'N',
    nick_name_msg: renameMessage(account), // shown if the name can't be changed
    // Y: the client starts the tutorial; empty: the tutorial is over; N: the player doesn't get one
    onboarding: account.onboarding ?? 'N',
    show_daily_reward: offersDailyReward(account) ? 'Y' : 'N',
    user_id: account.number,
  };
}

// ---- the record of multiplayer races ----

const emptyRecord = { races: 0, wins: 0, streak: 0, bestRating: 0 };
export const recordOf = (account) => ({ ...emptyRecord, ...account?.record });
export const bestRatingOf = (account) => Math.max(recordOf(account).bestRating, account.rating ?? 0);

afterRace((account, { mode, rank, hasFinished }) => {
  if (mode === 0) return; // single-player race
  const { races, wins, streak } = recordOf(account);
  const hasWon = rank === 1 && hasFinished;
  account.record = {
    races: races + 1,
    wins: hasWon ? wins + 1 : wins,
    streak: hasWon ? streak + 1 : 0,
    bestRating: bestRatingOf(account),
  };
});

// Returns the record for the player's own profile.
export function recordForClient(account) {
  const { races, wins, streak } = recordOf(account);
  const { rating = 0 } = account;
  return {
    stats: { w: String(wins), s: streak, r: races ? Math.round((wins / races) * 100) : 0 },
    c_league: { rr: String(rating), c_l: leagueLevelOf(rating), h_l_name: leagueName(leagueLevelOf(bestRatingOf(account))) },
  };
}
