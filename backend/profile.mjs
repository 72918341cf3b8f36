// A player's profile: name, picture, level, and the record of their multiplayer races.
import { selectedCarOf } from './accounts.mjs';
import { offersDailyReward } from './dailyRewards.mjs';
import { afterRace } from './driven.mjs';
import { offeredCar } from './garage/offers.mjs';
import { leagueName, levelOf } from './leagues.mjs';

export const levelXp = 500; // experience points per level
const levelsPerBadge = 3;
const badges = 9;
const daysBetweenNames = 30;
const longestNickname = 15;

export const pictureOf = (car) => `garage/${offeredCar(car.unit_id) ? `car-${car.unit_id}` : `model-${car.b_car_id}`}.png`;
export const badgeOf = ({ level = 1 }) => Math.min(badges, 1 + Math.floor((level - 1) / levelsPerBadge));
// Returns the car that is shown as the player's picture: the one they have chosen, or otherwise the one they drive.
export const avatarOf = (account) => account.cars.find((car) => car.unit_id === account.avatar) ?? selectedCarOf(account);

// ---- the name ----

export const shownNameOf = ({ nickname, number }) => nickname || `Player ${number}`;

// True if the text contains invisible characters. They could hide or reverse the text beside it.
const hasUnseen = (text) => /[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}]/u.test(text);
// Returns what is wrong with a nickname, or undefined if it is allowed. Two players may have the same nickname, because
// their player numbers are shown with it.
export function faultOfName(nickname) {
  if ([...nickname].length < 3 || [...nickname].length > longestNickname) return `Your name needs 3 to ${longestNickname} characters.`;
  if (hasUnseen(nickname)) return "This name contains characters that can't be shown.";
  return /^\d+$/.test(nickname) ? 'Name should not be numeric' : undefined;
}
const nextName = ({ renamedAt = 0 }) => {
  const at = renamedAt > Date.now() ? 0 : renamedAt; // a time in the future means that the clock was wrong: allow a new name now
  return new Date(at + daysBetweenNames * 86400_000).setHours(0, 0, 0, 0); // from the start of the day that the player is told
};
export const canRename = (account) => nextName(account) <= Date.now();
const dayOf = (time) => new Date(time).toLocaleDateString('en-GB', { day: 'numeric', month: 'long' });

export const xpOf = ({ level = 1, xp = 0 }) => Math.max(xp, (level - 1) * levelXp);
export function earnXp(account, earned) {
  account.xp = xpOf(account) + earned;
  account.level = 1 + Math.floor(account.xp / levelXp);
}

export function profileOf(account) {
  const { level = 1 } = account;
  const start = (level - 1) * levelXp;
  const xp = xpOf(account);
  const avatar = avatarOf(account);
  return {
    nickname: account.nickname,
    avatar: avatar.unit_id,
    pic_url: pictureOf(avatar),
    a_car_type: avatar.car_type,
    xp_level: level,
    p_p: Math.floor(((xp - start) / levelXp) * 100),
    d_xp: `${xp}/${start + levelXp} XP`,
    min_xp: String(start),
    can_edit_nickname: canRename(account) ? 'Y' : 'N',
    // The client shows this message if the name can't be changed.
    nick_name_msg: canRename(account) ? `You can change your name once every ${daysBetweenNames} days.` : `You can change your name again on ${dayOf(nextName(account))}.`,
    // Y: the client starts the tutorial; empty: the tutorial is over; N: the player doesn't get one
    onboarding: account.onboarding ?? 'N',
    show_daily_reward: offersDailyReward(account) ? 'Y' : 'N',
    user_id: account.number,
  };
}

// ---- multiplayer races ----

const beginning = { races: 0, wins: 0, streak: 0, bestRating: 0 };
export const recordOf = (account) => ({ ...beginning, ...account?.record });
export const bestRatingOf = (account) => Math.max(recordOf(account).bestRating, account.rating ?? 0);

afterRace((account, { mode, place, isHome }) => {
  if (mode === 0) return; // single-player race
  const { races, wins, streak } = recordOf(account);
  const hasWon = place === 1 && isHome;
  account.record = { races: races + 1, wins: wins + hasWon, streak: hasWon ? streak + 1 : 0, bestRating: bestRatingOf(account) };
});

export function standingOf(account) {
  const { races, wins, streak } = recordOf(account);
  const { rating = 0 } = account;
  return {
    stats: { w: String(wins), s: streak, r: races ? Math.round((wins / races) * 100) : 0 },
    c_league: { rr: String(rating), c_l: levelOf(rating), h_l_name: leagueName(levelOf(bestRatingOf(account))) },
  };
}
