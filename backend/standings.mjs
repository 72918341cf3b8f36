// Counts races for the leaderboards and tournaments. An entry is { races, wins, points, at, rivals }, where `at` is when
// the player last scored points. `rivals` contains the same counts for each computer opponent that the player has raced
// against, by name.
import { shownNameOf } from './profile.mjs';

export const kinds = { daily: 1, mega: 2 }; // kinds of leaderboard, as the client numbers them; tournaments are listed with the daily ones
const pointsByPlace = [10, 6, 4, 2, 1];
export const pointsText = 'The top 5 in each race score 10, 6, 4, 2 and 1 points.';

export const newEntry = () => ({ races: 0, wins: 0, points: 0 });

export function countRace(entry, { place, isHome, at, rivals = [] }) {
  entry.races += 1;
  for (const { name, ...race } of rivals) countRace(((entry.rivals ??= {})[name] ??= newEntry()), { ...race, at });
  const points = isHome ? (pointsByPlace[place - 1] ?? 0) : 0;
  if (!points) return;
  entry.wins += place === 1 ? 1 : 0;
  entry.points += points;
  entry.at = at;
}

// Sorts the better entry first. If two are equal, the player who reached the score earlier comes first.
const byPoints = ({ entry: a }, { entry: b }) => b.points - a.points || b.wins - a.wins || a.races - b.races || (a.at ?? 0) - (b.at ?? 0);

// Returns the table, best first: [{ rank, name, account, entry }, ...]. Entries without points are left out. Computer
// opponents have no `account`. They race against many players at the same time, so each is listed once, with their best
// entry.
export function ranked(accounts, entryOf) {
  const players = accounts.filter(entryOf).map((account) => ({ name: shownNameOf(account), account, entry: entryOf(account) }));
  const drivers = players.flatMap(({ entry }) => Object.entries(entry.rivals ?? {}).map(([name, own]) => ({ name, entry: own }))).sort(byPoints);
  const racers = [...players, ...new Map(drivers.reverse().map((driver) => [driver.name, driver])).values()];
  return racers.filter(({ entry }) => entry.points > 0).sort(byPoints).map((racer, i) => ({ rank: i + 1, ...racer }));
}
