// The events that players can race in. Clients connect to a separate namespace for each event, such as "/race-7". Tests
// change the events with /admin/race.
import { HttpError } from '../httpError.mjs';
import { throwIfNoSuchTrack } from './tracks.mjs';

export const modes = { quick: 1, tournament: 2, private: 3, elimination: 5, battle: 6 };

// A tournament is held again and again. Each of these rounds is an event of its own. Its number is made of the
// tournament's number and the start time.
const idsPerTournament = 1_000_000;
export const roundId = (tournament, start) => tournament.id * idsPerTournament + (Math.floor(start / 1000) % idsPerTournament);
// Returns the number of the event that this round belongs to. If `id` is the number of an event already, returns it unchanged.
export const eventIdOf = (id) => (id < idsPerTournament ? id : Math.floor(id / idsPerTournament));

const defaultEvent = {
  mode: modes.quick,
  title: 'QUICK RACE',
  code: '', // the code of its rooms; if empty, each room gets its own
  size: 5, // maximum number of racers
  bots: 4, // maximum number of computer opponents, which take free places
  pace: 1, // speed of the computer opponents: 2 is twice as fast as usual
  wait: 8, // seconds after which the race starts even if the room isn't full, if there are at least two racers
  map: '', // for example "CITY_NOON"; if empty, each room gets the next one
  track: '', // "0_1" is the first track in slot 1; if empty, each room gets the next one
  laps: 2,
  time: 0, // seconds on the race clock; if 0, the time is calculated from the track's length
  intro: 15, // maximum seconds for the intro and the countdown; clients need about 11
  traffic: 5, // number of vehicles
  pickups: 1, // 0: no pickups on the track
  mostPing: 600, // milliseconds, on average; players with a slower connection are refused
  loading: 90, // seconds that racers wait for others who are still loading
  patience: 20, // seconds that the race waits for disconnected racers after all others have finished
  prizes: [300, 200, 100, 50, 0], // ZC by rank
  // ---- only for tournaments ----
  every: 0, // seconds from one start to the next; 0: this event is not a tournament
  first: 0, // the time of any start, in seconds since 1970
  lasts: 0, // duration in seconds
  fee: 0,
  currency: 1, // of the fee, see purse.mjs
  table: [], // ZC by rank in the tournament's table
  picture: 1, // number of the picture in the folder cups
  info: '',
};

// The events by number. Members that are missing here have the value in `defaultEvent`.
const initialEvents = {
  1: {},
  3: { mode: modes.private, title: 'PRIVATE RACE', bots: 0, wait: 90, prizes: [] },
  5: { mode: modes.elimination, title: 'ELIMINATION', laps: 3, time: 135, prizes: [500, 250, 100, 50, 0] },
  6: { mode: modes.battle, title: 'BATTLE' },
  7: {
    mode: modes.tournament, title: 'CITY CUP', map: 'CITY_EVENING', every: 3600, lasts: 3000, picture: 1,
    table: [300, 200, 100, 50, 50], info: 'Evening races through the city streets. Every finish counts, and the podium counts most.',
  },
  8: {
    mode: modes.tournament, title: 'HARBOUR NIGHT', map: 'CITY_NIGHT', track: '1_1', every: 3600, first: 1500, lasts: 1800, picture: 2, fee: 100,
    table: [600, 400, 200, 100, 50], info: 'Neon, wet quays and no speed limit. Small entry fee, big prizes.',
  },
  9: {
    mode: modes.tournament, title: 'DESERT MASTERS', map: 'DESERT_NOON', every: 7200, first: 3000, lasts: 3600, picture: 3, fee: 2, currency: 3,
    table: [1000, 600, 400, 200, 100], info: 'Long straights and loose sand under the midday sun. Pay your entry fee in LI, and race for the biggest prizes of all.',
  },
  10: {
    mode: modes.tournament, title: 'CANYON SPRINT', map: 'DESERT_EVENING', track: '2_2', laps: 1, every: 86400, first: 64800, lasts: 7200, picture: 4,
    table: [500, 300, 200], info: 'One lap, one chance to overtake. Held once a day.',
  },
};

export class Events {
  #events = new Map(); // by number

  constructor() {
    this.reset();
  }
  reset() {
    const events = Object.entries(initialEvents).map(([id, members]) => ({ ...defaultEvent, ...members, id: Number(id) }));
    this.#events = new Map(events.map((event) => [event.id, event]));
  }

  // Returns an event, or undefined if it doesn't exist. `id` can also be the number of a tournament's round.
  find(id) {
    const tournamentId = Math.floor(id / idsPerTournament); // 0 if `id` isn't the number of a round
    const tournament = this.#events.get(tournamentId);
    return tournament ? { ...tournament, id } : this.#events.get(id);
  }
  findByMode(mode) {
    return [...this.#events.values()].find((event) => event.mode === mode);
  }
  get tournaments() {
    return [...this.#events.values()].filter((event) => event.every > 0);
  }

  // Changes an event, or all events if there is no number. A new number creates a new event. The other fields are the
  // event's members as text.
  change({ event: number, ...fields }) {
    const changes = {};
    for (const [name, text] of Object.entries(fields)) changes[name] = parseMemberValue(name, text);
    if (changes.map || changes.track) throwIfNoSuchTrack(changes);
    if (number === undefined) {
      for (const event of this.#events.values()) Object.assign(event, changes);
      return;
    }
    const id = Number(number);
    if (!this.#events.has(id)) this.#events.set(id, { ...defaultEvent, id });
    Object.assign(this.#events.get(id), changes);
  }
}

// Returns the value of an event's member. It has the same type as the default value.
function parseMemberValue(name, text) {
  if (!Object.hasOwn(defaultEvent, name)) throw new HttpError(400, `an event has no ${name}`);
  const defaultValue = defaultEvent[name];
  if (typeof defaultValue === 'string') return text;

  const isList = Array.isArray(defaultValue);
  const numbers = isList ? text.split(',').map(Number) : [Number(text)];
  const isValid = numbers.every((number) => number >= 0);
  if (!isValid) throw new HttpError(400, `${name} cannot be ${text}`);
  return isList ? numbers : numbers[0];
}
