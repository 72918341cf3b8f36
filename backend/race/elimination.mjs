// The elimination mode. At regular intervals, the racer in last place is eliminated, until only the winner is left. The
// clients show the time of the next elimination as seconds left on the race clock.
import { toClient } from './messages.mjs';
import { estimatedDistance } from './rules.mjs';

const lastElimination = 12; // seconds left on the race clock
const botInterval = 5; // seconds between eliminations when only computer opponents are left
const winnerTime = 3; // seconds for which the clients show the winner before the result

export class Elimination {
  nextElimination; // seconds left on the race clock
  isWon = false;

  constructor(room) {
    this.room = room;
    this.#planNext();
  }

  get #remainingRacers() {
    return this.room.racers.filter((racer) => !this.room.eliminated.includes(racer) && !racer.hasLeft);
  }

  // ---- the times of the eliminations ----

  #planNext() {
    this.nextElimination = Math.round(this.#nextEliminationTime());
    this.room.sendToAll(toClient.nextElimination, this.nextElimination);
  }
  #nextEliminationTime() {
    const { clock, racers, eliminated } = this.room;
    const hasPlayers = this.#remainingRacers.some((racer) => !racer.isBot);
    if (!hasPlayers) return clock.duration - (Date.now() - clock.startedAt) / 1000 - botInterval;
    const interval = (clock.duration - lastElimination) / (racers.length - 1);
    return clock.duration - interval * (eliminated.length + 1);
  }

  // Sends the time of the next elimination to a racer who has reconnected.
  sendNextTo(racer) {
    racer.send(toClient.nextElimination, this.nextElimination);
  }

  start() {
    this.#waitForNext();
    this.endIfWon(); // the opponents may have left during the countdown
  }
  #waitForNext() {
    clearTimeout(this.timer);
    const { clock } = this.room;
    const eliminatesAt = clock.startedAt + (clock.duration - this.nextElimination) * 1000;
    const seconds = Math.max(0.1, (eliminatesAt - Date.now()) / 1000);
    this.timer = this.room.runAfter(seconds, () => this.#eliminateLast());
  }

  // ---- eliminating racers ----

  #eliminateLast() {
    if (this.room.state !== 'RACING') return;
    const last = this.#remainingRacers.reduce((a, b) => (estimatedDistance(b) < estimatedDistance(a) ? b : a));
    this.#eliminate(last);
    if (this.#remainingRacers.length > 1) {
      this.#planNext();
      this.#waitForNext();
    } else this.endIfWon();
  }

  #eliminate(racer) {
    this.#addToRanking(racer);
    if (racer.driver) racer.driver.raceLength = racer.distance; // a computer opponent rolls to a stop
    this.sendOutcomeTo(racer);
    this.room.sendToOpponents(racer, toClient.opponentFinished, racer.joinOrder, racer.finishTime);
  }

  // The clients rank the racers by their finish times, so all of them must be different.
  #addToRanking(racer) {
    const { clock, eliminated } = this.room;
    const hundredths = Math.round((Date.now() - clock.startedAt) / 10);
    const previousHundredths = Math.round((eliminated.at(-1)?.finishTime ?? 0) * 100);
    racer.finishTime = Math.max(hundredths, previousHundredths + 1) / 100;
    eliminated.push(racer);
  }

  // Tells a racer that they are eliminated or have won. The client takes the first entry for the winner.
  sendOutcomeTo(racer) {
    const eliminated = this.room.eliminated.map(({ joinOrder, finishTime }) => ({ jo: joinOrder, c_time: finishTime }));
    racer.send(toClient.eliminationOver, this.isWon ? eliminated.reverse() : eliminated, this.room.pickupsLeft);
  }

  // ---- the end of the race ----

  // Ends the race if only one racer is left. This racer wins it.
  endIfWon() {
    const { room } = this;
    const remaining = this.#remainingRacers;
    if (this.isWon || !room.clock.startedAt || room.state !== 'RACING' || remaining.length > 1) return;
    this.isWon = true;
    clearTimeout(this.timer);
    if (remaining.length > 0) this.#eliminate(remaining[0]);
    room.runAfter(winnerTime, () => room.end());
  }

  // Ranks the remaining racers by the distance that they have driven. Call this when the race ends early.
  end() {
    clearTimeout(this.timer);
    const slowestFirst = this.#remainingRacers.sort((a, b) => a.distance - b.distance);
    for (const racer of slowestFirst) this.#addToRanking(racer);
  }
}
