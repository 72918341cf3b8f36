// The leaderboards: a daily one for each kind of race, a weekly one for all of them, and those of the tournaments. Each
// multiplayer race scores points by rank. When a leaderboard ends, its best players get prizes.
//
// account.boards[key] is the player's entry on the leaderboard with this key. It contains the counts of standings.mjs,
// and:
//   of    the id in `boardTypes`
//   end   when the leaderboard ends, in milliseconds
//   won   the prize; not set until it has been paid
import { onDayClock } from './days.mjs';
import { afterRace } from './finishedRaces.mjs';
import { sendPrizeMessage } from './inbox.mjs';
import { earn } from './purse.mjs';
import { modes, roundId } from './race/events.mjs';
import { boardKinds, countRace, newEntry, rankedTable } from './standings.mjs';
import { addToWinnings, roundStates, stateOf } from './tournaments.mjs';

const day = 86400_000; // milliseconds
const firstMonday = 4 * day; // milliseconds since 1970

// Each type of leaderboard is held again and again.
//   id           number of the event whose races count, which the client knows; 90 for all races
//   counts(race) true if the race counts for the leaderboard
//   lasts        milliseconds
//   first        start of the first leaderboard, in milliseconds since 1970
//   prizes       by rank
const dailyPrizes = [300, 200, 150, 100, 100, 50, 50, 50, 50, 50];
const dailyType = { kind: boardKinds.daily, lasts: day, first: 0, currency: 'ZC', prizes: dailyPrizes };
const boardTypes = [
  { ...dailyType, id: 1, title: 'QUICK RACE', counts: ({ mode }) => mode === modes.quick },
  { ...dailyType, id: 5, title: 'ELIMINATION', counts: ({ mode }) => mode === modes.elimination },
  { ...dailyType, id: 6, title: 'BATTLE', counts: ({ mode }) => mode === modes.battle },
  {
    kind: boardKinds.mega, lasts: 7 * day, first: firstMonday, currency: 'QP', prizes: [2500, 1500, 1000, 500, 500, 250, 250, 250, 250, 250],
    id: 90, title: 'MEGA WEEK', counts: ({ mode }) => mode > 0,
  },
];

const startAt = ({ first, lasts }, time) => time - ((onDayClock(time) - first) % lasts);
const keyOf = (boardType, start) => roundId(boardType, onDayClock(start));
const typeOf = (entry) => boardTypes.find(({ id }) => id === entry.of);

export class Leaderboards {
  #accounts;
  #tournaments;

  constructor(accounts, tournaments) {
    this.#accounts = accounts;
    this.#tournaments = tournaments;
    afterRace((account, race) => this.#countRace(account, race));
  }

  #countRace(account, race) {
    for (const type of boardTypes.filter(({ counts }) => counts(race))) {
      const start = startAt(type, race.at);
      const key = keyOf(type, start);
      account.boards ??= {};
      account.boards[key] ??= { ...newEntry(), of: type.id, end: start + type.lasts };
      countRace(account.boards[key], race);
    }
  }

  // ---- the leaderboards that players can see ----

  // Returns the leaderboards of this kind, the current ones first: { id, title, start, end, state, currency, prizes,
  // table() }. Older tournaments are included only if the player took part in them.
  boardsFor(account, kind, now = Date.now()) {
    const types = boardTypes.filter((type) => type.kind === kind);
    const current = types.map((type) => this.#boardOf(type, startAt(type, now), now));
    const previous = types.map((type) => this.#boardOf(type, startAt(type, now) - type.lasts, now));
    const tournamentBoards = kind === boardKinds.daily ? this.#tournamentBoards(account, now) : [];
    return [...current, ...tournamentBoards, ...previous.filter((board) => board.table().length > 0)];
  }

  #boardOf({ id, title, lasts, currency, prizes }, start, now) {
    const key = keyOf({ id }, start);
    const end = start + lasts;
    const isRunning = now < end;
    return {
      id: isRunning ? id : key, // after its end, each leaderboard has a number of its own
      title,
      start,
      end,
      state: isRunning ? roundStates.live : roundStates.over,
      currency,
      prizes,
      table: () => this.#table(key),
    };
  }

  #tournamentBoards(account, now) {
    const current = this.#tournaments.currentRounds(now);
    const previous = this.#tournaments.roundsOf(account).filter(({ id }) => !current.some((round) => round.id === id));
    return [...current, ...previous].map((round) => ({
      id: round.id,
      title: round.event.title,
      start: round.start,
      end: round.end,
      state: stateOf(round, now),
      currency: 'ZC',
      prizes: round.event.table,
      table: () => this.#tournaments.table(round.id),
    }));
  }

  // Guests collect points, but they are listed and get prizes only after they have registered.
  #table(key) {
    return rankedTable(this.#accounts, (account) => (account.guestDevice ? undefined : account.boards?.[key]));
  }

  // ---- prizes ----

  // Pays the prizes of the leaderboards that have ended, and deletes the entries of those that are no longer shown.
  payPrizes(now = Date.now()) {
    const isUnpaid = (entry) => entry.end <= now && entry.won === undefined;
    const unpaidAccounts = this.#accounts.filter(({ boards = {} }) => Object.values(boards).some(isUnpaid));
    const endedKeys = new Set(unpaidAccounts.flatMap(({ boards }) => Object.keys(boards).filter((key) => boards[key].end <= now)));
    for (const key of endedKeys) this.#payBoard(key);
    for (const account of unpaidAccounts) {
      removeOldEntries(account, now);
      this.#accounts.save(account);
    }
  }

  #payBoard(key) {
    for (const { rank, account, entry } of this.#table(key)) {
      if (!account || entry.won !== undefined) continue;
      const { title, currency, prizes, kind } = typeOf(entry);
      const prize = prizes[rank - 1] ?? 0;
      entry.won = prize;
      if (prize === 0) continue;
      earn(account, currency, prize);
      sendPrizeMessage(account, { title, rank, prize, currency, boardId: key, boardKind: kind });
      addToWinnings(account, { rank, title, points: entry.points, prize, currency, at: entry.end });
    }
  }
}

function removeOldEntries(account, now) {
  for (const [key, entry] of Object.entries(account.boards)) {
    if (entry.end <= now && !account.guestDevice) entry.won ??= 0; // not in the table, because the player has no points
    const isShown = entry.end + typeOf(entry).lasts > now;
    if (!isShown) delete account.boards[key];
  }
}
