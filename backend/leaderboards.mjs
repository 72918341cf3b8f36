// The leaderboards: a daily one for each kind of race, a weekly one for all of them, and those of the tournaments. Each
// multiplayer race scores points by rank. When a leaderboard ends, its best players get prizes.
//
// account.boards[id] is the player's entry on the leaderboard with this number. It contains the counts of standings.mjs,
// and:
//   of    the id in `series`
//   end   when the leaderboard ends, in milliseconds
//   won   the prize; not set until it has been paid
import { byDays } from './days.mjs';
import { afterRace } from './driven.mjs';
import { tellPrize } from './inbox.mjs';
import { modes, roundId } from './race/events.mjs';
import { earn } from './purse.mjs';
import { countRace, kinds, newEntry, ranked } from './standings.mjs';
import { keepWinnings, stateOf, states } from './tournaments.mjs';

const day = 86400_000; // milliseconds
const firstMonday = 4 * day; // milliseconds since 1970

// While a leaderboard is running, its id is the number of its race, which the client knows. After that, each one has a
// number of its own.
const daily = { kind: kinds.daily, lasts: day, first: 0, currency: 'ZC', prizes: [300, 200, 150, 100, 100, 50, 50, 50, 50, 50] };
const series = [
  { ...daily, id: 1, title: 'QUICK RACE', counts: ({ mode }) => mode === modes.quick },
  { ...daily, id: 5, title: 'ELIMINATION', counts: ({ mode }) => mode === modes.elimination },
  { ...daily, id: 6, title: 'BATTLE', counts: ({ mode }) => mode === modes.battle },
  { kind: kinds.mega, lasts: 7 * day, first: firstMonday, currency: 'QP', prizes: [2500, 1500, 1000, 500, 500, 250, 250, 250, 250, 250], id: 90, title: 'MEGA WEEK', counts: ({ mode }) => mode > 0 },
];

const startOf = ({ first, lasts }, at) => at - ((byDays(at) - first) % lasts);
const keyOf = (one, start) => roundId(one, byDays(start));
const seriesOf = (entry) => series.find(({ id }) => id === entry.of);

export class Leaderboards {
  #accounts;
  #tournaments;

  constructor(accounts, tournaments) {
    this.#accounts = accounts;
    this.#tournaments = tournaments;
    afterRace((account, race) => this.#count(account, race));
  }

  #count(account, race) {
    for (const one of series.filter(({ counts }) => counts(race))) {
      const start = startOf(one, race.at);
      const boards = (account.boards ??= {});
      countRace((boards[keyOf(one, start)] ??= { ...newEntry(), of: one.id, end: start + one.lasts }), race);
    }
  }

  // Returns the leaderboards of this kind, the current ones first: { id, title, start, end, state, currency, prizes,
  // table() }. Older tournaments are included only if the player took part in them.
  all(kind, account, now = Date.now()) {
    const own = series.filter((one) => one.kind === kind);
    const running = own.map((one) => this.#board(one, startOf(one, now), now));
    const before = own.map((one) => this.#board(one, startOf(one, now) - one.lasts, now)).filter((board) => board.table().length);
    return [...running, ...(kind === kinds.daily ? this.#ofTournaments(account, now) : []), ...before];
  }
  #board({ id, title, lasts, currency, prizes, ...one }, start, now) {
    const key = keyOf({ id }, start);
    const isRunning = now < start + lasts;
    return {
      id: isRunning ? id : key, title, start, end: start + lasts, state: isRunning ? states.live : states.over, currency, prizes,
      table: () => this.#table(key),
    };
  }
  #ofTournaments(account, now) {
    const current = this.#tournaments.current(now);
    const before = this.#tournaments.own(account).filter(({ id }) => !current.some((round) => round.id === id));
    return [...current, ...before].map((round) => ({
      id: round.id, title: round.event.title, start: round.start, end: round.end, state: stateOf(round, now), currency: 'ZC', prizes: round.event.table,
      table: () => this.#tournaments.table(round.id),
    }));
  }
  // Guests collect points, but they are listed and get prizes only after they have registered.
  #table(key) {
    return ranked(this.#accounts, (account) => (account.guestDevice ? undefined : account.boards?.[key]));
  }

  // Pays the prizes of the leaderboards that have ended, and deletes the entries of those that are no longer shown.
  settle(now = Date.now()) {
    const hasEnded = (entry) => entry.end <= now;
    const unpaid = this.#accounts.filter(({ boards = {} }) => Object.values(boards).some((entry) => hasEnded(entry) && entry.won === undefined));
    const keys = new Set(unpaid.flatMap(({ boards }) => Object.keys(boards).filter((key) => hasEnded(boards[key]))));
    for (const key of keys)
      for (const { rank, account, entry } of this.#table(key)) {
        if (!account || entry.won !== undefined) continue;
        const { title, currency, prizes, kind } = seriesOf(entry);
        const prize = (entry.won = prizes[rank - 1] ?? 0);
        if (!prize) continue;
        earn(account, currency, prize);
        tellPrize(account, { title, rank, prize, currency, board: key, kind });
        keepWinnings(account, { rank, title, points: entry.points, prize, currency, at: entry.end });
      }
    for (const account of unpaid) {
      for (const [key, entry] of Object.entries(account.boards)) {
        if (hasEnded(entry) && !account.guestDevice) entry.won ??= 0; // not in the table, because the player has no points
        if (entry.end + seriesOf(entry).lasts <= now) delete account.boards[key];
      }
      this.#accounts.save(account);
    }
  }
}
