// Reports each race that is over to the modules that react to it, such as the wear of the car, missions and tournaments. They
// register a listener with `onRaceFinished`. The account is saved after all listeners have run.
//
//     onRaceFinished((account, race) => { ... });
//
// `race` contains:
//   mode         see race/events.mjs; 0 in single-player races
//   event        number of the event, in tournaments that of the round; 0 in single-player races
//   track        title of the track
//   rank         the player's rank; undefined if a level of the story ended before the finish
//   racerCount   number of racers
//   hasFinished  true if the player has finished; always true in single-player races
//   car          the car in the player's account; undefined if the player no longer has it, or if there is no rank
//   cards        names of the power-up cards that the player used
//   scores       { drift, airborne, clean, bodyDamage, tyreDamage }; empty if the client doesn't report them
//   counts       what else the client has counted, by the name of the tally in progress.mjs. Training races only have
//                `missions`, and the story has none.
//   collected    value of the pickups for the car: { charges, repair }, where `repair` is in per cent of damage
//   wearsCar     false if the race doesn't wear out the car, as in the story
//   bots         the computer opponents that the server added: [{ name, rank, hasFinished }, ...]
//   at           time in milliseconds
const listeners = [];

export function onRaceFinished(listener) {
  listeners.push(listener);
}

// Calls all listeners. `race` needs only the members that differ from these defaults.
export function reportRace(account, race) {
  const defaults = { hasFinished: true, cards: [], scores: {}, counts: {}, collected: {}, wearsCar: true, bots: [] };
  for (const listener of listeners) listener(account, { at: Date.now(), ...defaults, ...race });
}
