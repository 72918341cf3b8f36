// What can be raced in: each event is a namespace of its own, "/race-7". Tests change them by /admin/race.
import { pickTrack } from './tracks.mjs';

export const modes = { quick: 1, tournament: 2, private: 3, myTournaments: 4, elimination: 5, battle: 6 };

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
};
const given = {
  1: {},
  2: { mode: modes.tournament, title: 'CITY CUP', prizes: [600, 400, 200, 100, 0] },
  3: { mode: modes.private, title: 'PRIVATE RACE', bots: 0, wait: 90, prizes: [] },
  4: { mode: modes.myTournaments, title: 'MY CUP' },
  5: { mode: modes.elimination, title: 'ELIMINATION', laps: 3, time: 135, prizes: [500, 250, 100, 50, 0] },
  6: { mode: modes.battle, title: 'BATTLE' },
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
    return this.#events.get(id);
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
