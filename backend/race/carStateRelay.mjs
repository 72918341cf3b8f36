// Forwards the state of each car to the other racers in the room, see carState.mjs.
import { toClient } from './messages.mjs';
import { estimatedDistance } from './rules.mjs';
import { secondsSince } from './times.mjs';

const repeatInterval = 1; // seconds

export class CarStateRelay {
  #latest = new Map(); // racer -> { record, sentAt }, with the time in milliseconds

  constructor(room) {
    this.room = room;
  }

  // Forwards a record if it has changed. In an elimination, the records are always needed, because they are sent together
  // with the distances of all racers.
  forwardToOpponents(racer, record) {
    const hasChanged = this.#latest.get(racer)?.record !== record;
    if (hasChanged || this.room.elimination) this.#sendToOpponents(racer, record);
  }

  #sendToOpponents(racer, record) {
    this.#latest.set(racer, { record, sentAt: Date.now() });
    const opponents = this.room.opponentsOf(racer);
    if (this.room.elimination) {
      const distancesInMillimetres = this.room.racers.map((driver) => estimatedDistance(driver) * 1000);
      for (const opponent of opponents) opponent.sendCarState(toClient.carStateInElimination, record, distancesInMillimetres);
    } else {
      for (const opponent of opponents) opponent.sendCarState(toClient.carState, record);
    }
  }

  // Repeats the states of cars that stand still, until the race is over. Their clients send nothing, but a client that has
  // reconnected or has just loaded a car needs its state.
  repeatOldStatesRegularly() {
    if (this.room.state !== 'RACING') return;
    for (const racer of this.room.presentRacers) {
      const latest = this.#latest.get(racer);
      const isOld = latest !== undefined && secondsSince(latest.sentAt) > repeatInterval;
      if (isOld) this.#sendToOpponents(racer, latest.record);
    }
    this.room.runAfter(repeatInterval, () => this.repeatOldStatesRegularly());
  }
}
