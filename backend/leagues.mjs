// Multiplayer races change a player's rank rating, which determines their league. Each league has four levels, except the
// last one.
import { tell } from './inbox.mjs';

const perLevel = 100;
const highest = 16;
const names = ['ROOKIE', 'STREET', 'PRO', 'MASTER', 'LEGEND'];
const ratingByPlace = [30, 20, 10, 0]; // for the first ranks; all others lose rating
const lost = -10;

export const levelOf = (rating = 0) => Math.min(highest, Math.floor(rating / perLevel));
const numerals = ['I', 'II', 'III', 'IV'];
export const leagueName = (level) => (level === highest ? names.at(-1) : `${names[Math.floor(level / 4)]} ${numerals[level % 4]}`);

// Returns the change of the rating for a rank. The rating never falls below 0.
export const ratingFor = (place, isHome, before = 0) => Math.max(-before, isHome ? (ratingByPlace[place - 1] ?? lost) : lost);

const level = (id) => ({ id, d_rr: `${id * perLevel} RR` });

// Seasons are calendar months. The client is sent the remaining days, and on the last day the remaining seconds.
export function seasonOf(now) {
  const [year, month] = [new Date(now).getUTCFullYear(), new Date(now).getUTCMonth()];
  const seconds = Math.ceil((Date.UTC(year, month + 1) - now) / 1000);
  const days = Math.ceil(seconds / 86400);
  const s_expiry = days > 1 ? { i_d: 'Y', t: days } : { i_d: 'N', t: seconds };
  return { c_s: 'Y', s_name: `SEASON ${month + 1}`, s_id: `${year}-${month + 1}`, s_expiry };
}

const monthOf = (s_id) => s_id.split('-').reduce((year, month) => year * 12 + Number(month), 0);

// Starts the new season for a player, who keeps half of their rating. If the stored season is later than the current one,
// the clock was wrong, and the player stays in it.
export function enterSeason(account) {
  const { s_id, s_name } = seasonOf(Date.now());
  const { season, rating = 0 } = account;
  if (season && monthOf(season) >= monthOf(s_id)) return;
  account.season = s_id;
  if (!season || !rating) return;
  account.rating = Math.floor(rating / 2);
  tell(account, {
    title: `${s_name} has begun`,
    subtitle: 'You keep half of your rating',
    desc: `You finished last season in ${leagueName(levelOf(rating))} with a rating of ${rating}. You start this one in ${leagueName(levelOf(account.rating))} with ${account.rating}. Every podium finish takes you back up.`,
  });
}

// All leagues and their levels, for the player's profile.
export const leagues = names.map((l_name, i) => ({ l_name, levels: [0, 1, 2, 3].map((k) => i * 4 + k).filter((id) => id <= highest).map(level) }));
