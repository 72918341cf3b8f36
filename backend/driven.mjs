// Reports each finished race to the modules that react to it, such as the wear of the car, missions and tournaments. They
// register a listener with `afterRace`. The account is saved after all listeners have run.
//
//     afterRace((account, race) => { ... });
//
// `race` contains:
//   mode    see race/events.mjs; 0 in single-player races
//   event   number of the event; 0 in single-player races
//   track   title of the track
//   place   rank
//   racers  number of racers
//   isHome  true if the player has finished; always true in single-player races
//   car     the car in the player's account
//   cards   power-up cards that the player used
//   scores  drift, airborne and others, see race/seat.mjs; empty if the client doesn't report them
//   counts  other things that the client has measured, by the name of their tally in progress.mjs
//   found   pickups for the car: { charges, repair }, where `repair` is in per cent of damage
//   wears   false if the race doesn't wear out the car, as in the story
//   rivals  the computer opponents that the server added: [{ name, place, isHome }, ...]
//   at      time in milliseconds
const listeners = [];

export const afterRace = (listener) => listeners.push(listener);

export function raceDriven(account, race) {
  for (const listener of listeners) listener(account, { at: Date.now(), isHome: true, cards: [], scores: [], counts: {}, found: {}, wears: true, rivals: [], ...race });
}
