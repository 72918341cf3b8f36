// Tournaments: they come and go by the clock. Who has registered races as often as there is time, each race counts by its
// place, and at the end, when those that began before it are over, the table is paid out.
//
// An account keeps what it took part in, by the number of that event: { start, end }, times in ms, what standings.mjs counts,
// and `won` when it was paid.
import { afterRace } from './driven.mjs';
import { tellPrize } from './inbox.mjs';
import { modes, roundId } from './race/events.mjs';
import { earn, pay } from './purse.mjs';
import { countRace, kinds, ranked } from './standings.mjs';

const remembered = 3 * 86400_000; // ms after the end
const mostWinnings = 100; // that an account remembers
const lastEntry = 30_000; // ms before the end: who registered later could hardly begin a race
const kept = 300_000; // ms for which one that is over is still listed, unless the next has begun
export const states = { coming: 1, live: 2, over: 3 };
export const sponsors = { names: ['Sponsor_Kolva', 'Sponsor_Nimbro', 'Sponsor_Ottrix'], color_code: '#5463B0' }; // of every table

// What the player finds among his winnings, `prize` in `currency`.
export const keepWinnings = (account, won) => (account.winnings = [...(account.winnings ?? []), won].slice(-mostWinnings));

export class Tournaments {
  #accounts;
  #events;
  #isRaced;

  // `isRaced(id)`: whether a race is under way there. Nobody gets into one after the end.
  constructor(accounts, events, isRaced = () => false) {
    this.#accounts = accounts;
    this.#events = events;
    this.#isRaced = isRaced;
    afterRace((account, race) => this.#count(account, race));
  }

  // What is on offer: { id, event, start, end } of the one that runs, ended a moment ago, or comes next of each.
  current(now = Date.now()) {
    return this.#events.tournaments.map((event) => {
      const [every, first] = [event.every * 1000, event.first * 1000];
      const last = first + Math.floor((now - first) / every) * every;
      const start = now < last + event.lasts * 1000 + Math.min(kept, every) ? last : last + every;
      return { id: roundId(event, start), event, start, end: start + event.lasts * 1000 };
    });
  }
  // What the account takes part in, the next to end first, then the latest that is over.
  own(account) {
    return Object.entries(account.tournaments ?? {})
      .map(([id, { start, end }]) => ({ id: Number(id), event: this.#events.find(Number(id)), start, end }))
      .filter(({ event }) => event)
      .sort((a, b) => stateOf(a) - stateOf(b) || (stateOf(a) === states.over ? b.end - a.end : a.end - b.end));
  }
  find(id, account) {
    return this.current().find((round) => round.id === id) ?? this.own(account).find((round) => round.id === id);
  }

  // ---- taking part ----

  entryOf(account, { id }) {
    return account.tournaments?.[id];
  }
  // What the player reads when it cannot be.
  register(account, round) {
    if (this.entryOf(account, round)) return undefined; // asked again after a lost reply
    if (account.guestDevice) return 'Register to enter tournaments.';
    if (stateOf(round) === states.over) return 'This tournament is over.';
    if (Date.now() > round.end - lastEntry) return 'This tournament is about to end. Join the next one!';
    const { fee, currency } = round.event;
    if (!pay(account, currency, fee)) return "You can't afford the entry fee.";
    account.tournaments = { ...account.tournaments, [round.id]: { start: round.start, end: round.end, races: 0, wins: 0, points: 0 } };
    return undefined;
  }
  // Why the account cannot race there now.
  refusal(account, event) {
    if (event.mode !== modes.tournament || !event.every) return undefined;
    const entry = this.entryOf(account, event);
    if (!entry) return 'You are not registered for this tournament yet.';
    const state = stateOf(entry);
    return state === states.live ? undefined : state === states.over ? 'This tournament is over.' : 'This tournament has not started yet.';
  }
  #count(account, race) {
    const entry = account.tournaments?.[race.event];
    if (entry && entry.won === undefined) countRace(entry, race);
  }

  // ---- the table ----

  // See `ranked`.
  table(id) {
    return ranked(this.#accounts, (account) => account.tournaments?.[id]);
  }
  // What a rank is worth, or was.
  winnings({ event }, rank) {
    return event.table[rank - 1] ?? 0;
  }
  // Pays those that are over and that the account took part in, and forgets the old ones.
  settle(account) {
    for (const [id, entry] of Object.entries(account.tournaments ?? {})) {
      if (entry.won !== undefined && Date.now() > entry.end + remembered) delete account.tournaments[id];
      if (Date.now() <= entry.end || entry.won !== undefined || this.#isRaced(Number(id))) continue;
      this.#payOut(Number(id));
      entry.won ??= 0; // has no point
    }
  }
  // To all of the table at once: who comes back late must not move up because others have been forgotten.
  #payOut(id) {
    const event = this.#events.find(id);
    for (const { rank, account, entry } of this.table(id)) {
      if (!account || entry.won !== undefined) continue;
      entry.won = event ? this.winnings({ event }, rank) : 0;
      if (entry.won) {
        earn(account, 'ZC', entry.won);
        tellPrize(account, { title: event.title, rank, prize: entry.won, currency: 'ZC', board: id, kind: kinds.daily });
        keepWinnings(account, { rank, title: event.title, points: entry.points, prize: entry.won, currency: 'ZC', at: entry.end });
      }
      this.#accounts.save(account);
    }
  }

  // For scripts: the one of this number begins in so many seconds.
  reschedule(event, startsIn, lasts) {
    const start = Math.floor(Date.now() / 1000) + startsIn;
    this.#events.change({ event, every: 86400, first: start - 86400, lasts });
  }
}

export const stateOf = ({ start, end }, now = Date.now()) => (now < start ? states.coming : now < end ? states.live : states.over);
