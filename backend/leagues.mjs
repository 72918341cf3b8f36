// Multiplayer races change a player's rank rating, which determines their league. Each league has four levels, except the
// last one.
import { sendMessage } from './inbox.mjs';

const ratingPerLevel = 100;
const highestLevel = 16;
const leagueNames = ['ROOKIE', 'STREET', 'PRO', 'MASTER', 'LEGEND'];
const levelsPerLeague = 4;
const levelNumerals = ['I', 'II', 'III', 'IV'];

export const leagueLevelOf = (rating = 0) => Math.min(highestLevel, Math.floor(rating / ratingPerLevel));

export function leagueName(level) {
  if (level === highestLevel) return leagueNames.at(-1);
  return `${leagueNames[Math.floor(level / levelsPerLeague)]} ${levelNumerals[level % levelsPerLeague]}`;
}

// All leagues and their levels, for the player's profile.
export const leagues = leagueNames.map((name, i) => {
  const levels = [0, 1, 2, 3].map((k) => i * levelsPerLeague + k).filter((level) => level <= highestLevel);
  return { l_name: name, levels: levels.map((level) => ({ id: level, d_rr: `${level * ratingPerLevel} RR` })) };
});

const ratingChangeByRank = [30, 20, 10, 0];
const ratingLoss = -10; // for all other ranks, and for players who haven't finished

// Returns the change of the rating after a race. The rating never falls below 0.
export function ratingChange(rank, hasFinished, rating = 0) {
  const change = hasFinished ? (ratingChangeByRank[rank - 1] ?? ratingLoss) : ratingLoss;
  return Math.max(-rating, change);
}

// ---- seasons, which are calendar months ----

// Returns the season for the client. It contains the remaining days, and on the last day the remaining seconds.
export function seasonAt(time) {
  const date = new Date(time);
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth()];
  const secondsLeft = Math.ceil((Date.UTC(year, month + 1) - time) / 1000);
  const daysLeft = Math.ceil(secondsLeft / 86400);
  const timeLeft = daysLeft > 1 ? { i_d: 'Y', t: daysLeft } : { i_d: 'N', t: secondsLeft };
  return { c_s: 'Y', s_name: `SEASON ${month + 1}`, s_id: `${year}-${month + 1}`, s_expiry: timeLeft };
}

function monthNumber(seasonId) {
  const [year, month] = seasonId.split('-').map(Number);
  return year * 12 + month;
}

// Starts the new season for a player, who keeps half of their rating. If the stored season is later than the current one,
// the clock was wrong, and the player stays in it.
export function enterSeason(account) {
  const { s_id: seasonId, s_name: seasonName } = seasonAt(Date.now());
  const { season: previousSeason, rating = 0 } = account;
  if (previousSeason && monthNumber(previousSeason) >= monthNumber(seasonId)) return;
  account.season = seasonId;
  if (!previousSeason || !rating) return;
  account.rating = Math.floor(rating / 2);
  sendMessage(account, {
    title: `${seasonName} has begun`,
    subtitle: 'You keep half of your rating',
    desc: `You finished last season in ${leagueName(leagueLevelOf(rating))} with a rating of ${rating}. You start this one in ${leagueName(leagueLevelOf(account.rating))} with ${account.rating}. Every podium finish takes you back up.`,
  });
}
