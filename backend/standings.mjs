// How races are counted wherever players are ranked: { races, wins, points } by the places in which they came home, and `at`,
// when the latest points came. `rivals`: the same of the server's drivers whom the player raced there, by name.
import { shownNameOf } from './profile.mjs';

export const kinds = { daily: 1, mega: 2 }; // of the leaderboards, as the client numbers them; tournaments are among the first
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

// Who is as good as another comes after him when he had his points later.
const byPoints = ({ entry: a }, { entry: b }) => b.points - a.points || b.wins - a.wins || a.races - b.races || (a.at ?? 0) - (b.at ?? 0);

// The best first: { rank, name, account, entry }, without `account` for the server's drivers. Who has no point yet is not
// among them. A driver races many players at once, and stands there once, as he did best against one of them.
export function ranked(accounts, entryOf) {
  const players = accounts.filter(entryOf).map((account) => ({ name: shownNameOf(account), account, entry: entryOf(account) }));
  const drivers = players.flatMap(({ entry }) => Object.entries(entry.rivals ?? {}).map(([name, own]) => ({ name, entry: own }))).sort(byPoints);
  const racers = [...players, ...new Map(drivers.reverse().map((driver) => [driver.name, driver])).values()];
  return racers.filter(({ entry }) => entry.points > 0).sort(byPoints).map((racer, i) => ({ rank: i + 1, ...racer }));
}
