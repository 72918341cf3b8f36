// Tournaments are held at fixed times. Players who have registered can race as often as they like, and each race scores
// points by rank. Prizes are paid when the tournament has ended and its last race is over.
//
// Each time that a tournament is held is called a round. account.tournaments[id] is the player's entry for the round with
// this id. It contains `start` and `end` in milliseconds, the counts of standings.mjs, and `won`: the prize, not set until
// it has been paid.
import { dayLength } from './days.mjs';
import { onRaceFinished } from './finishedRaces.mjs';
import { sendPrizeMessage } from './inbox.mjs';
import { modes, roundId } from './race/events.mjs';
import { earn, pay } from './purse.mjs';
import { addRaceToEntry, boardKinds, newEntry, rankedTable } from './standings.mjs';

const entryLifetime = 3 * 86400_000; // milliseconds after the end for which an entry is stored
const maxWinnings = 100; // prizes stored per account
// Milliseconds before the end after which nobody can register, because a race could hardly begin in time.
const lastRegistration = 30_000;
// Milliseconds for which a round is still listed after its end, unless the next one has begun.
const listedAfterEnd = 300_000;

export const roundStates = { upcoming: 1, live: 2, over: 3 };
export function roundStateOf({ start, end }, now = Date.now()) {
  if (now < start) return roundStates.upcoming;
  return now < end ? roundStates.live : roundStates.over;
}

// The sponsors that the client shows with every table.
export const sponsors = { names: ['Sponsor_Kolva', 'Sponsor_Nimbro', 'Sponsor_Ottrix'], color_code: '#5463B0' };

// Adds a prize to the list of prizes in the player's profile.
export function addToWinnings(account, prize) {
  account.winnings = [...(account.winnings ?? []), prize].slice(-maxWinnings);
}

export class Tournaments {
  #accounts;
  #events;
  #isRaceRunning;

  // `isRaceRunning(id)` returns true while a race of this round is running. No race can begin after the round's end.
  constructor(accounts, events, isRaceRunning = () => false) {
    this.#accounts = accounts;
    this.#events = events;
    this.#isRaceRunning = isRaceRunning;
    onRaceFinished((account, race) => this.#countRace(account, race));
  }

  // ---- rounds: { id, event, start, end } ----

  // Returns one round of each tournament: the one that is running or has just ended, or otherwise the next one.
  currentRounds(now = Date.now()) {
    return this.#events.tournaments.map((event) => currentRoundOf(event, now));
  }
  // Returns the rounds that the player has registered for: first those that haven't started, then the running ones, then
  // those that have ended.
  roundsOf(account) {
    const rounds = Object.entries(account.tournaments ?? {}).map(([key, { start, end }]) => {
      const id = Number(key);
      return { id, event: this.#events.find(id), start, end };
    });
    const roundsWithEvent = rounds.filter(({ event }) => event !== undefined); // a tournament may have been removed since
    return roundsWithEvent.sort(compareRounds);
  }
  // Returns a current round, or one that the player has registered for.
  findRound(id, account) {
    const rounds = [...this.currentRounds(), ...this.roundsOf(account)];
    return rounds.find((round) => round.id === id);
  }

  // ---- taking part ----

  entryOf(account, { id }) {
    return account.tournaments?.[id];
  }
  // Registers the player and takes the entry fee. Returns a message for the player if that isn't possible, otherwise
  // undefined.
  register(account, round) {
    if (this.entryOf(account, round)) return undefined; // the client has repeated the request because the reply got lost
    if (account.guestDevice) return 'Register to enter tournaments.';
    if (roundStateOf(round) === roundStates.over) return 'This tournament is over.';
    if (Date.now() > round.end - lastRegistration) return 'This tournament is about to end. Join the next one!';
    const { id, event, start, end } = round;
    if (!pay(account, event.currency, event.fee)) return "You can't afford the entry fee.";
    account.tournaments = { ...account.tournaments, [id]: { start, end, ...newEntry() } };
    return undefined;
  }
  // Returns why the player can't race in this event now, or undefined if they can.
  refusal(account, event) {
    const isTournament = event.mode === modes.tournament && event.every > 0;
    if (!isTournament) return undefined;
    const entry = this.entryOf(account, event);
    if (!entry) return 'You are not registered for this tournament yet.';
    const state = roundStateOf(entry);
    if (state === roundStates.upcoming) return 'This tournament has not started yet.';
    if (state === roundStates.over) return 'This tournament is over.';
    return undefined;
  }
  #countRace(account, race) {
    const entry = account.tournaments?.[race.event];
    if (!entry) return;
    const isPaid = entry.won !== undefined;
    if (!isPaid) addRaceToEntry(entry, race);
  }

  // ---- the table and the prizes ----

  // Returns the table of a round, see `rankedTable`.
  tableOf(id) {
    return rankedTable(this.#accounts, (account) => account.tournaments?.[id]);
  }
  prizeFor(rank, event) {
    return event.table[rank - 1] ?? 0;
  }

  // Pays the prizes of the player's rounds that have ended, and deletes old entries.
  payPrizes(account) {
    for (const [key, entry] of Object.entries(account.tournaments ?? {})) {
      const id = Number(key);
      const isPaid = entry.won !== undefined;
      const isOver = Date.now() > entry.end && !this.#isRaceRunning(id);
      const isOutdated = Date.now() > entry.end + entryLifetime;
      if (isPaid && isOutdated) delete account.tournaments[key];
      if (!isPaid && isOver) {
        this.#payPrizesOfRound(id);
        entry.won ??= 0; // not in the table, because the player has no points
      }
    }
  }

  // Pays everyone in the table at once. Entries are deleted after a while, so players who are paid later would move up in
  // the table.
  #payPrizesOfRound(id) {
    const event = this.#events.find(id);
    for (const { rank, account, entry } of this.tableOf(id)) {
      const isBot = account === undefined;
      if (isBot || entry.won !== undefined) continue;
      const prize = event ? this.prizeFor(rank, event) : 0;
      entry.won = prize;
      if (prize > 0) {
        const { title } = event;
        earn(account, 'ZC', prize);
        sendPrizeMessage(account, { title, rank, prize, currency: 'ZC', boardId: id, boardKind: boardKinds.daily });
        addToWinnings(account, { rank, title, points: entry.points, prize, currency: 'ZC', at: entry.end });
      }
      this.#accounts.save(account);
    }
  }

  // For test scripts: makes this tournament start in `startsIn` seconds.
  reschedule(event, startsIn, lasts) {
    const start = Math.floor(Date.now() / 1000) + startsIn;
    this.#events.change({ event, every: dayLength, first: start - dayLength, lasts });
  }
}

// Returns the round that is running or has just ended, or otherwise the next one.
function currentRoundOf(event, now) {
  const interval = event.every * 1000; // milliseconds from one start to the next
  const duration = event.lasts * 1000;
  const firstStart = event.first * 1000;
  const roundsSinceFirst = Math.floor((now - firstStart) / interval);
  const latestStart = firstStart + roundsSinceFirst * interval;
  const latestEnd = latestStart + duration;
  const isLatestListed = now < latestEnd + Math.min(listedAfterEnd, interval);
  const start = isLatestListed ? latestStart : latestStart + interval;
  return { id: roundId(event, start), event, start, end: start + duration };
}

function compareRounds(a, b) {
  const [stateOfA, stateOfB] = [roundStateOf(a), roundStateOf(b)];
  if (stateOfA !== stateOfB) return stateOfA - stateOfB;
  const areOver = stateOfA === roundStates.over;
  return areOver ? b.end - a.end : a.end - b.end; // the latest first if they are over, otherwise the earliest
}
