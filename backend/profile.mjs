// A player's profile: name, picture, level, and the record of their multiplayer races.
import { selectedCarOf } from './accounts.mjs';
import { shouldShowDailyGifts } from './dailyRewards.mjs';
import { onRaceFinished } from './finishedRaces.mjs';
import { offeredCar } from './garage/offers.mjs';
import { leagueLevelOf, leagueName } from './leagues.mjs';

// ---- the picture ----

export function pictureOf(car) {
  const isFromOffer = offeredCar(car.unit_id) !== undefined; // these cars have a picture of their own
  const name = isFromOffer ? `car-${car.unit_id}` : `model-${car.b_car_id}`;
  return `garage/${name}.png`;
}

// Returns the car that is shown as the player's picture: the one they have chosen, or otherwise the one they drive.
export function avatarOf(account) {
  const chosenCar = account.cars.find((car) => car.unit_id === account.avatar);
  return chosenCar ?? selectedCarOf(account);
}

// ---- the name ----

const minNameLength = 3;
const maxNameLength = 15;
const daysBetweenNames = 30;

export const shownNameOf = ({ nickname, number }) => nickname || `Player ${number}`;

// True if the text contains control characters, which could break the line or reverse the text beside them.
const hasInvisibleCharacters = (text) => /[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}]/u.test(text);

// Returns what is wrong with a nickname, or undefined if it is allowed. Two players may have the same nickname, because
// their player numbers are shown with it.
export function faultOfName(nickname) {
  const { length } = [...nickname];
  if (length < minNameLength || length > maxNameLength) return `Your name needs ${minNameLength} to ${maxNameLength} characters.`;
  if (hasInvisibleCharacters(nickname)) return "This name contains characters that can't be shown.";
  if (/^\d+$/.test(nickname)) return 'Name should not be numeric';
  return undefined;
}

// Returns the time from which the player can change their name again.
function nextRenameTime({ renamedAt = 0 }) {
  const wasClockWrong = renamedAt > Date.now(); // the player can then choose a new name now
  const lastRename = wasClockWrong ? 0 : renamedAt;
  const time = lastRename + daysBetweenNames * 86400_000;
  return new Date(time).setHours(0, 0, 0, 0); // the start of the day that the player is told
}
export const canRename = (account) => nextRenameTime(account) <= Date.now();

// Returns what the client shows beside the name: how often it can be changed, or the next day on which that is possible.
export function renamingHintFor(account) {
  if (canRename(account)) return `You can change your name once every ${daysBetweenNames} days.`;
  const day = new Date(nextRenameTime(account)).toLocaleDateString('en-GB', { day: 'numeric', month: 'long' });
  return `You can change your name again on ${day}.`;
}

// ---- the level ----

export const xpPerLevel = 500; // experience points
const levelsPerBadge = 3;
const highestBadge = 9;

// Returns the badge for the player's level, from 1 to 9. For a car's badge, see cars.mjs.
export function levelBadgeOf({ level = 1 }) {
  const badge = 1 + Math.floor((level - 1) / levelsPerBadge);
  return Math.min(highestBadge, badge);
}

export const xpOf = ({ level = 1, xp = 0 }) => Math.max(xp, (level - 1) * xpPerLevel);
export function earnXp(account, earned) {
  account.xp = xpOf(account) + earned;
  account.level = 1 + Math.floor(account.xp / xpPerLevel);
}

// ---- the profile, as the client shows it ----

export function describeProfile(account) {
  const { level = 1 } = account;
  const xp = xpOf(account);
  const xpAtLevelStart = (level - 1) * xpPerLevel;
  const shareOfLevel = (xp - xpAtLevelStart) / xpPerLevel;
  const avatar = avatarOf(account);
  return {
    nickname: account.nickname,
    avatar: avatar.unit_id,
    pic_url: pictureOf(avatar),
    a_car_type: avatar.car_type,
    xp_level: level,
    p_p: Math.floor(shareOfLevel * 100),
    d_xp: `${xp}/${xpAtLevelStart + xpPerLevel} XP`,
    min_xp: String(xpAtLevelStart),
    can_edit_nickname: canRename(account) ? 'Y' : 'N',
    nick_name_msg: renamingHintFor(account),
    // Y: the client starts the tutorial; empty: the tutorial is over; N: the player doesn't get one
    onboarding: account.onboarding ?? 'N',
    show_daily_reward: shouldShowDailyGifts(account) ? 'Y' : 'N',
    user_id: account.number,
  };
}

// ---- the record of multiplayer races ----

const emptyRecord = { races: 0, wins: 0, streak: 0, bestRating: 0 };
export const recordOf = (account) => ({ ...emptyRecord, ...account?.record });
export const bestRatingOf = (account) => Math.max(recordOf(account).bestRating, account.rating ?? 0);

onRaceFinished((account, { mode, rank, hasFinished }) => {
  const isSinglePlayer = mode === 0;
  if (isSinglePlayer) return;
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
export function describeRecord(account) {
  const { races, wins, streak } = recordOf(account);
  const winPercentage = races > 0 ? Math.round((wins / races) * 100) : 0;
  const { rating = 0 } = account;
  const bestLeague = leagueName(leagueLevelOf(bestRatingOf(account)));
  return {
    stats: { w: String(wins), s: streak, r: winPercentage },
    c_league: { rr: String(rating), c_l: leagueLevelOf(rating), h_l_name: bestLeague },
  };
}
