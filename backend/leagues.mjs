// Races against others raise a player's rank rating, and through it the league: each has four levels but the last.
import { tell } from './inbox.mjs';

const perLevel = 100;
const highest = 16;
const names = ['ROOKIE', 'STREET', 'PRO', 'MASTER', 'LEGEND'];
const ratingByPlace = [30, 20, 10, 0]; // and below: what is lost
const lost = -10;

export const levelOf = (rating = 0) => Math.min(highest, Math.floor(rating / perLevel));
const numerals = ['I', 'II', 'III', 'IV'];
export const leagueName = (level) => (level === highest ? names.at(-1) : `${names[Math.floor(level / 4)]} ${numerals[level % 4]}`);

// What a place brings; nobody falls below nothing.
export const ratingFor = (place, isHome, before = 0) => Math.max(-before, isHome ? (ratingByPlace[place - 1] ?? lost) : lost);

const level = (id) => ({ id, d_rr: `${id * perLevel} RR` });

// Seasons are months. The last day counts down by the second.
export function seasonOf(now) {
  const [year, month] = [new Date(now).getUTCFullYear(), new Date(now).getUTCMonth()];
  const seconds = Math.ceil((Date.UTC(year, month + 1) - now) / 1000);
  const days = Math.ceil(seconds / 86400);
  const s_expiry = days > 1 ? { i_d: 'Y', t: days } : { i_d: 'N', t: seconds };
  return { c_s: 'Y', s_name: `SEASON ${month + 1}`, s_id: `${year}-${month + 1}`, s_expiry };
}

const monthOf = (s_id) => s_id.split('-').reduce((year, month) => year * 12 + Number(month), 0);

// Half of the rating goes over into the next one. A season that was entered while the clock was ahead is not entered again.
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

// The table of the profile's season.
export const leagues = names.map((l_name, i) => ({ l_name, levels: [0, 1, 2, 3].map((k) => i * 4 + k).filter((id) => id <= highest).map(level) }));
