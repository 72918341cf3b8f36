// What a race that was driven to its result brings beside its prize: wear of the car, missions, tables of tournaments.
// Whoever keeps such a thing listens here; the account is saved afterwards.
//
//     afterRace((account, race) => { ... });   race: { mode, event, track, place, racers, time, car, cards, scores, at }
//
// `mode` is one of race/events.mjs, or 0 in races alone; `event` its number, 0 there; `time` in seconds, null when the
// line was not reached, and in races alone, which are told of only when it was; `isHome`: whether it was; `car` the
// account's own; `cards` the power-up cards that it was driven with; `scores` what the client counted, as far as it tells;
// `counts` what else it measured, by tally.
const listeners = [];

export const afterRace = (listener) => listeners.push(listener);

export function raceDriven(account, race) {
  const isHome = race.mode === 0 || race.time !== null;
  for (const listener of listeners) listener(account, { at: Date.now(), cards: [], scores: [], counts: {}, isHome, ...race });
}
