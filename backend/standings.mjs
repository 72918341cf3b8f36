// Counts races for the leaderboards and tournaments. An entry is { races, wins, points, at, rivals }, where `at` is when
// the player last scored points. `rivals` contains the same counts for each computer opponent that the player has raced
// against, by name.
import { shownNameOf } from './profile.mjs';

// The kinds of leaderboard, as the client numbers them. Tournaments are listed with the daily leaderboards.
export const boardKinds = { daily: 1, mega: 2 };
const pointsByRank = [10, 6, 4, 2, 1];
export const pointsText = 'Places 1 to 5 in a race score 10, 6, 4, 2 and 1 points.';

export const newEntry = () => ({ races: 0, wins: 0, points: 0 });

// Adds a race to a player's entry. For `race`, see finishedRaces.mjs.
export function addRaceToEntry(entry, race) {
  for (const bot of race.bots ?? []) {
    entry.rivals ??= {};
    entry.rivals[bot.name] ??= newEntry();
    addResult(entry.rivals[bot.name], bot, race.at);
  }
  addResult(entry, race, race.at);
}

function addResult(entry, { rank, hasFinished }, time) {
  entry.races += 1;
  const pointsForRank = pointsByRank[rank - 1] ?? 0;
  if (!hasFinished || pointsForRank === 0) return;
  if (rank === 1) entry.wins += 1;
  entry.points += pointsForRank;
  entry.at = time;
}

// Sorts the better entry first.
function compareEntries({ entry: a }, { entry: b }) {
  if (a.points !== b.points) return b.points - a.points;
  if (a.wins !== b.wins) return b.wins - a.wins;
  if (a.races !== b.races) return a.races - b.races; // fewer races for the same points are better
  return (a.at ?? 0) - (b.at ?? 0); // the player who reached the score earlier comes first
}

// Returns the table, best first: [{ rank, name, account, entry }, ...]. `entryOf(account)` returns a player's entry, or
// undefined if they aren't in the table. Entries without points are left out. Computer opponents have no `account`.
export function rankedTable(accounts, entryOf) {
  const playersInTable = accounts.filter((account) => entryOf(account) !== undefined);
  const players = playersInTable.map((account) => ({ name: shownNameOf(account), account, entry: entryOf(account) }));
  const racers = [...players, ...bestBotEntries(players)];
  const racersWithPoints = racers.filter(({ entry }) => entry.points > 0);
  return racersWithPoints.sort(compareEntries).map((racer, i) => ({ rank: i + 1, ...racer }));
}

// Computer opponents race against many players at the same time, so each is listed once, with their best entry.
function bestBotEntries(players) {
  const botEntries = players.flatMap((player) => Object.entries(player.entry.rivals ?? {}));
  const bots = botEntries.map(([name, entry]) => ({ name, entry }));
  const worstFirst = bots.sort(compareEntries).reverse();
  const bestByName = new Map(worstFirst.map((bot) => [bot.name, bot])); // later entries replace earlier ones
  return [...bestByName.values()];
}
