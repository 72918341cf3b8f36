// How races are counted wherever players are ranked: { races, wins, points } by the places in which they came home.
export const kinds = { daily: 1, mega: 2 }; // of the leaderboards, as the client numbers them; tournaments are among the first
const pointsByPlace = [10, 6, 4, 2, 1];
export const pointsText = 'Places 1 to 5 of a race bring 10, 6, 4, 2 and 1 points.';

export const newEntry = () => ({ races: 0, wins: 0, points: 0 });

export function countRace(entry, { place, isHome }) {
  entry.races += 1;
  if (!isHome) return;
  entry.wins += place === 1 ? 1 : 0;
  entry.points += pointsByPlace[place - 1] ?? 0;
}

// The best first: { rank, account, entry }. Who has no point yet is not among them.
export function ranked(accounts, entryOf) {
  const racers = accounts.filter((account) => entryOf(account)?.points > 0).map((account) => ({ account, entry: entryOf(account) }));
  racers.sort((a, b) => b.entry.points - a.entry.points || b.entry.wins - a.entry.wins || a.entry.races - b.entry.races);
  return racers.map((racer, i) => ({ rank: i + 1, ...racer }));
}
