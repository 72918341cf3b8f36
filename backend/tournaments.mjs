// Tournaments are held at fixed times. Players who have registered can race as often as they like, and each race scores
// points by rank. Prizes are paid when the tournament has ended and its last race is over.
//
// account.tournaments[id] is the player's entry. It contains `start` and `end` in milliseconds, the counts of
// standings.mjs, and `won`: the prize, not set until it has been paid.
import { afterRace } from './driven.mjs';
import { tellPrize } from './inbox.mjs';
import { modes, roundId } from './race/events.mjs';
import { earn, pay } from './purse.mjs';
import { countRace, kinds, ranked } from './standings.mjs';

const remembered = 3 * 86400_000; // milliseconds after the end for which an entry is stored
const mostWinnings = 100; // prizes stored per account
const lastEntry = 30_000; // milliseconds before the end; it's too late to register then, because a race could hardly begin in time
const kept = 300_000; // milliseconds for which a tournament is still listed after its end, unless the next one has begun
export const states = { coming: 1, live: 2, over: 3 };
export const sponsors = { names: ['Sponsor_Kolva', 'Sponsor_Nimbro', 'Sponsor_Ottrix'], color_code: '#5463B0' }; // shown with every table

// Adds a prize to the list of prizes in the player's profile.
export const keepWinnings = (account, won) => (account.winnings = [...(account.winnings ?? []), won].slice(-mostWinnings));

export class Tournaments {
  #accounts;
  #events;
  #isRaced;

  // `isRaced(id)` returns true while a race of this tournament is running. No race can begin after the tournament's end.
  constructor(accounts, events, isRaced = () => false) {
    this.#accounts = accounts;
    this.#events = events;
    this.#isRaced = isRaced;
    afterRace((account, race) => this.#count(account, race));
  }

  // Returns { id, event, start, end } for each tournament. If it isn't running and hasn't just ended, these are the times
  // of the next one.
  current(now = Date.now()) {
    return this.#events.tournaments.map((event) => {
      const [every, first] = [event.every * 1000, event.first * 1000];
      const last = first + Math.floor((now - first) / every) * every;
      const start = now < last + event.lasts * 1000 + Math.min(kept, every) ? last : last + every;
      return { id: roundId(event, start), event, start, end: start + event.lasts * 1000 };
    });
  }
  // Returns the tournaments that the player has registered for: first those that haven't started, then the running ones,
  // then those that have ended.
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
  // Registers the player and takes the entry fee. Returns a message for the player if that isn't possible, otherwise
  // undefined.
  register(account, round) {
    if (this.entryOf(account, round)) return undefined; // the client has repeated the request because the reply got lost
    if (account.guestDevice) return 'Register to enter tournaments.';
    if (stateOf(round) === states.over) return 'This tournament is over.';
    if (Date.now() > round.end - lastEntry) return 'This tournament is about to end. Join the next one!';
    const { fee, currency } = round.event;
    if (!pay(account, currency, fee)) return "You can't afford the entry fee.";
    account.tournaments = { ...account.tournaments, [round.id]: { start: round.start, end: round.end, races: 0, wins: 0, points: 0 } };
    return undefined;
  }
  // Returns why the player can't race in this event now, or undefined if they can.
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

  // Returns the table of a tournament, see `ranked`.
  table(id) {
    return ranked(this.#accounts, (account) => account.tournaments?.[id]);
  }
  // Returns the prize for a rank.
  winnings({ event }, rank) {
    return event.table[rank - 1] ?? 0;
  }
  // Pays the prizes of the player's tournaments that have ended, and deletes old entries.
  settle(account) {
    for (const [id, entry] of Object.entries(account.tournaments ?? {})) {
      if (entry.won !== undefined && Date.now() > entry.end + remembered) delete account.tournaments[id];
      if (Date.now() <= entry.end || entry.won !== undefined || this.#isRaced(Number(id))) continue;
      this.#payOut(Number(id));
      entry.won ??= 0; // not in the table, because the player has no points
    }
  }
  // Pays everyone in the table at once. Entries are deleted after a while, so players who are paid later would move up in
  // the table.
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

  // For test scripts: makes this tournament start in `startsIn` seconds.
  reschedule(event, startsIn, lasts) {
    const start = Math.floor(Date.now() / 1000) + startsIn;
    this.#events.change({ event, every: 86400, first: start - 86400, lasts });
  }
}

export const stateOf = ({ start, end }, now = Date.now()) => (now < start ? states.coming : now < end ? states.live : states.over);
