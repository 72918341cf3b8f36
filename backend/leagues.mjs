// Multiplayer races change a player's rank rating, which determines their league. Each league has four levels, except the
// last one.
import { dayLength } from './days.mjs';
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
  const firstLevel = i * levelsPerLeague;
  const levels = [0, 1, 2, 3].map((offset) => firstLevel + offset).filter((level) => level <= highestLevel);
  return { l_name: name, levels: levels.map((level) => ({ id: level, d_rr: `${level * ratingPerLevel} RR` })) };
});

const ratingChangeByRank = [30, 20, 10, 0];
const ratingLoss = -10; // for all other ranks, and for players who haven't finished

// Returns the change of the rating after a race. The rating never falls below 0.
export function ratingChange(rank, hasFinished, rating = 0) {
  const changeForRank = ratingChangeByRank[rank - 1] ?? ratingLoss;
  const change = hasFinished ? changeForRank : ratingLoss;
  const lowestChange = -rating;
  return Math.max(lowestChange, change);
}

// ---- seasons, which are calendar months ----

// Returns the season for the client. It contains the remaining days, and on the last day the remaining seconds.
export function seasonAt(time) {
  const date = new Date(time);
  const year = date.getUTCFullYear();
  const month = date.getUTCMonth(); // from 0
  const nextSeason = Date.UTC(year, month + 1);
  const secondsLeft = Math.ceil((nextSeason - time) / 1000);
  const daysLeft = Math.ceil(secondsLeft / dayLength);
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
  const { season: previousSeason, rating: previousRating = 0 } = account;
  const isNewSeason = !previousSeason || monthNumber(previousSeason) < monthNumber(seasonId);
  if (!isNewSeason) return;
  account.season = seasonId;

  if (!previousSeason || previousRating === 0) return; // there is no rating to halve
  const rating = Math.floor(previousRating / 2);
  account.rating = rating;
  const previousLeague = leagueName(leagueLevelOf(previousRating));
  const league = leagueName(leagueLevelOf(rating));
  sendMessage(account, {
    title: `${seasonName} has begun`,
    subtitle: 'You keep half of your rating',
    desc: `You finished last season in ${previousLeague} with a rating of ${previousRating}. You start this one in ${league} with ${rating}. Every podium finish takes you back up.`,
  });
}
