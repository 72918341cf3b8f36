// What a race that was driven to its result brings beside its prize: wear of the car, missions, tables of tournaments.
// Whoever keeps such a thing listens here; the account is saved afterwards.
//
//     afterRace((account, race) => { ... });
//         race: { mode, event, track, place, racers, isHome, car, cards, scores, counts, found, wears, rivals, at }
//
// `mode` is one of race/events.mjs, or 0 in races alone; `event` its number, 0 there; `isHome`: whether the place counts,
// as it always does in races alone, which are told of only at the line; `car` the account's own; `cards` the power-up cards
// that it was driven with; `scores` what the client counted, as far as it tells; `counts` what else it measured, by tally;
// `found` what the car has got on the way: { charges, repair }, the second in percent of wear; `wears`: whether that costs
// the car anything, as it doesn't in the story; `rivals` the server's drivers in that race, each { name, place, isHome }.
const listeners = [];

export const afterRace = (listener) => listeners.push(listener);

export function raceDriven(account, race) {
  for (const listener of listeners) listener(account, { at: Date.now(), isHome: true, cards: [], scores: [], counts: {}, found: {}, wears: true, rivals: [], ...race });
}
