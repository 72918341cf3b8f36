// The leaderboards: daily ones for quick races, eliminations and battles, a weekly one for all multiplayer races, and those
// of the tournaments. Each race scores points by rank. When a leaderboard ends, its best players get prizes.
//
// account.boards[key] is the player's entry on the leaderboard with this key. It contains the counts of standings.mjs,
// and:
//   of    the id in `boardTypes`
//   end   when the leaderboard ends, in milliseconds
//   won   the prize; not set until it has been paid
import { toDayClock } from './days.mjs';
import { onRaceFinished } from './finishedRaces.mjs';
import { sendPrizeMessage } from './inbox.mjs';
import { earn } from './purse.mjs';
import { eventIdOf, modes, roundId } from './race/events.mjs';
import { addRaceToEntry, boardKinds, newEntry, rankedTable } from './standings.mjs';
import { addToWinnings, roundStateOf, roundStates } from './tournaments.mjs';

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

// Returns the start of the leaderboard that is running at this time. Both are in milliseconds.
function latestStartAt(time, { first, lasts }) {
  const timeSinceStart = (toDayClock(time) - first) % lasts;
  return time - timeSinceStart;
}
const boardKeyOf = (boardType, start) => roundId(boardType, toDayClock(start));
const boardTypeOf = (entry) => boardTypes.find(({ id }) => id === entry.of);

export class Leaderboards {
  #accounts;
  #tournaments;

  constructor(accounts, tournaments) {
    this.#accounts = accounts;
    this.#tournaments = tournaments;
    onRaceFinished((account, race) => this.#countRace(account, race));
  }

  #countRace(account, race) {
    for (const boardType of boardTypes.filter(({ counts }) => counts(race))) {
      const start = latestStartAt(race.at, boardType);
      const key = boardKeyOf(boardType, start);
      account.boards ??= {};
      account.boards[key] ??= { ...newEntry(), of: boardType.id, end: start + boardType.lasts };
      addRaceToEntry(account.boards[key], race);
    }
  }

  // ---- the leaderboards that players can see ----

  // Returns the leaderboards of this kind, the current ones first: { id, eventId, title, start, end, state, currency, prizes,
  // table() }. Each has an `id` of its own. `eventId` stays the same when the event's next leaderboard begins. Older
  // tournaments are included only if the player took part in them.
  boardsFor(account, kind, now = Date.now()) {
    const typesOfKind = boardTypes.filter((boardType) => boardType.kind === kind);
    const currentBoards = typesOfKind.map((boardType) => this.#boardStartingAt(latestStartAt(now, boardType), boardType, now));
    const previousBoards = typesOfKind.map((boardType) => {
      const start = latestStartAt(now, boardType) - boardType.lasts;
      return this.#boardStartingAt(start, boardType, now);
    });
    const tournamentBoards = kind === boardKinds.daily ? this.#tournamentBoardsFor(account, now) : [];
    return [...currentBoards, ...tournamentBoards, ...previousBoards.filter((board) => board.table().length > 0)];
  }

  #boardStartingAt(start, { id, title, lasts, currency, prizes }, now) {
    const key = boardKeyOf({ id }, start);
    const end = start + lasts;
    return {
      id: key,
      eventId: id,
      title,
      start,
      end,
      state: now < end ? roundStates.live : roundStates.over,
      currency,
      prizes,
      table: () => this.#tableOf(key),
    };
  }

  #tournamentBoardsFor(account, now) {
    const currentRounds = this.#tournaments.currentRounds(now);
    const currentIds = currentRounds.map(({ id }) => id);
    const olderRounds = this.#tournaments.roundsOf(account).filter(({ id }) => !currentIds.includes(id));
    return [...currentRounds, ...olderRounds].map((round) => ({
      id: round.id,
      eventId: eventIdOf(round.id),
      title: round.event.title,
      start: round.start,
      end: round.end,
      state: roundStateOf(round, now),
      currency: 'ZC',
      prizes: round.event.table,
      table: () => this.#tournaments.tableOf(round.id),
    }));
  }

  // Returns the table of the leaderboard with this key, see `rankedTable`. Guests collect points, but they are listed
  // and get prizes only after they have registered.
  #tableOf(key) {
    const entryOf = (account) => (account.guestDevice ? undefined : account.boards?.[key]);
    return rankedTable(this.#accounts, entryOf);
  }

  // ---- prizes ----

  // Pays the prizes of the leaderboards that have ended. For the players of these leaderboards, also deletes the entries that
  // are no longer shown.
  payPrizes(now = Date.now()) {
    const hasEnded = (entry) => entry.end <= now;
    const isUnpaid = (entry) => hasEnded(entry) && entry.won === undefined;
    const unpaidAccounts = this.#accounts.filter(({ boards = {} }) => Object.values(boards).some(isUnpaid));
    const endedKeysOf = ({ boards }) => Object.keys(boards).filter((key) => hasEnded(boards[key]));
    const endedKeys = new Set(unpaidAccounts.flatMap(endedKeysOf));

    for (const key of endedKeys) this.#payPrizesOf(key);
    for (const account of unpaidAccounts) {
      updateEndedEntries(account, now);
      this.#accounts.save(account);
    }
  }

  #payPrizesOf(key) {
    for (const { rank, account, entry } of this.#tableOf(key)) {
      const isBot = account === undefined;
      if (isBot || entry.won !== undefined) continue;
      const { title, currency, prizes, kind } = boardTypeOf(entry);
      const prize = prizes[rank - 1] ?? 0;
      entry.won = prize;
      if (prize === 0) continue;
      earn(account, currency, prize);
      sendPrizeMessage(account, { title, rank, prize, currency, boardId: key, boardKind: kind });
      addToWinnings(account, { rank, title, points: entry.points, prize, currency, at: entry.end });
    }
  }
}

// Marks the player's entries without a prize as paid, and deletes those that are no longer shown. Entries of guests stay
// unpaid, because guests get their prizes when they register.
function updateEndedEntries(account, now) {
  const endedEntries = Object.entries(account.boards).filter(([, entry]) => entry.end <= now);
  for (const [key, entry] of endedEntries) {
    if (!account.guestDevice) entry.won ??= 0;
    const isShown = now < entry.end + boardTypeOf(entry).lasts;
    if (!isShown) delete account.boards[key];
  }
}
