// What can be raced in: each event is a namespace of its own, "/race-7". Tests change them by /admin/race.
import { pickTrack } from './tracks.mjs';

export const modes = { quick: 1, tournament: 2, private: 3, elimination: 5, battle: 6 };

// A tournament comes again and again, each time as an event of its own: its number, and when that one began.
const perTournament = 1_000_000;
export const roundId = (event, start) => event.id * perTournament + (Math.floor(start / 1000) % perTournament);

const standard = {
  mode: modes.quick,
  title: 'QUICK RACE',
  code: '', // of its rooms; empty: each has its own
  size: 5, // seats of a room
  bots: 4, // replay opponents, at most, that take seats which stay free
  pace: 1, // of theirs: 2 is twice as fast as people drive
  wait: 8, // s until a room starts that isn't full
  map: '', // "CITY_NOON"; empty: another one for each room
  track: '', // "0_1": the track from 0 and its slot from 1
  laps: 2,
  time: 0, // s of the race clock; 0: as the track needs
  intro: 15, // s; the client's countdown needs about 12
  traffic: 5,
  pickups: 1, // 0: none lie on the track
  mostPing: 600, // ms on average
  loading: 90, // s that others wait for a racer who loads
  patience: 20, // s that others wait at the end for a racer whose line is lost
  prizes: [300, 200, 100, 50, 0], // ZC by place
  // ---- of a tournament ----
  every: 0, // s from one start to the next; 0: this is none
  first: 0, // s since 1970: any one of the starts
  lasts: 0, // s
  fee: 0,
  currency: 1, // of the fee, see purse.mjs
  table: [], // ZC that the best of it get at the end
  picture: 1, // a content key
  info: '',
};
const given = {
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
  #events = new Map();

  constructor() {
    this.reset();
  }
  reset() {
    this.#events = new Map(Object.entries(given).map(([id, own]) => [Number(id), { ...standard, ...own, id: Number(id) }]));
  }
  find(id) {
    const tournament = this.#events.get(Math.floor(id / perTournament));
    return tournament ? { ...tournament, id } : this.#events.get(id);
  }
  get tournaments() {
    return [...this.#events.values()].filter((event) => event.every > 0);
  }
  ofMode(mode) {
    return [...this.#events.values()].find((event) => event.mode === mode);
  }

  // `event`: the number of one; all without it. A number that is new makes a new event.
  change({ event, ...fields }) {
    const changes = {};
    for (const [name, text] of Object.entries(fields)) {
      if (!Object.hasOwn(standard, name)) throw Object.assign(new Error(`an event has no ${name}`), { status: 400 });
      const isText = typeof standard[name] === 'string';
      const value = isText ? text : Array.isArray(standard[name]) ? text.split(',').map(Number) : Number(text);
      if (!isText && [value].flat().some((one) => !(one >= 0))) throw Object.assign(new Error(`${name} cannot be ${text}`), { status: 400 });
      changes[name] = value;
    }
    if (changes.map || changes.track) pickTrack(changes); // says when there is none
    const id = Number(event);
    if (event !== undefined && !this.#events.has(id)) this.#events.set(id, { ...standard, id });
    for (const one of event === undefined ? this.#events.values() : [this.#events.get(id)]) Object.assign(one, changes);
  }
}
