// The elimination mode. At regular intervals, the racer in last place is eliminated, until only the winner is left. The
// clients show the time of the next elimination as seconds left on the race clock.
import { toClient } from './messages.mjs';
import { estimatedDistance } from './rules.mjs';
import { secondsSince, secondsUntil, timeAfter } from './times.mjs';

const lastElimination = 12; // seconds left on the race clock
const botInterval = 5; // seconds between eliminations when only computer opponents are left
const winnerTime = 3; // seconds for which the clients show the winner before the result

export class Elimination {
  nextElimination; // seconds left on the race clock
  isWon = false;

  constructor(room) {
    this.room = room;
    this.#planNextElimination();
  }

  get #remainingRacers() {
    return this.room.racers.filter((racer) => !this.room.eliminated.includes(racer) && !racer.hasLeft);
  }

  // ---- the times of the eliminations ----

  #planNextElimination() {
    this.nextElimination = Math.round(this.#secondsLeftAtNextElimination());
    this.room.sendToAll(toClient.nextElimination, this.nextElimination);
  }
  #secondsLeftAtNextElimination() {
    const { clock, racers, eliminated } = this.room;
    const areOnlyBotsLeft = this.#remainingRacers.every((racer) => racer.isBot);
    if (areOnlyBotsLeft) {
      const secondsLeftNow = clock.duration - secondsSince(clock.startedAt);
      return secondsLeftNow - botInterval;
    }
    const interval = (clock.duration - lastElimination) / (racers.length - 1);
    return clock.duration - interval * (eliminated.length + 1);
  }

  // Sends the time of the next elimination to a racer who has reconnected.
  sendNextEliminationTo(racer) {
    racer.send(toClient.nextElimination, this.nextElimination);
  }

  start() {
    this.#waitForNextElimination();
    this.endIfWon(); // the opponents may have left during the countdown
  }
  #waitForNextElimination() {
    clearTimeout(this.timer);
    const { clock } = this.room;
    const eliminationTime = timeAfter(clock.startedAt, clock.duration - this.nextElimination);
    const seconds = Math.max(0.1, secondsUntil(eliminationTime));
    this.timer = this.room.runAfter(seconds, () => this.#eliminateLast());
  }

  // ---- eliminating racers ----

  #eliminateLast() {
    if (this.room.state !== 'RACING') return;
    const last = this.#remainingRacers.reduce((a, b) => (estimatedDistance(b) < estimatedDistance(a) ? b : a));
    this.#eliminate(last);
    if (this.#remainingRacers.length > 1) {
      this.#planNextElimination();
      this.#waitForNextElimination();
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

  // Tells a racer that they are eliminated or have won. If the list contains all racers, the client takes the first one for
  // the winner.
  sendOutcomeTo(racer) {
    const ranking = this.room.eliminated.map(({ joinOrder, finishTime }) => ({ jo: joinOrder, c_time: finishTime }));
    if (this.isWon) ranking.reverse();
    racer.send(toClient.eliminationOver, ranking, this.room.pickupsLeft);
  }

  // ---- the end of the race ----

  // Ends the race if at most one racer is left. This racer wins it.
  endIfWon() {
    const { room } = this;
    const canBeWon = room.state === 'RACING' && room.clock.startedAt && !this.isWon;
    if (!canBeWon) return;
    const remaining = this.#remainingRacers;
    if (remaining.length > 1) return;

    this.isWon = true;
    clearTimeout(this.timer);
    const [winner] = remaining; // undefined if all racers have left
    if (winner) this.#eliminate(winner);
    room.runAfter(winnerTime, () => room.endRace());
  }

  // Ranks the remaining racers by the distance that they have driven. Call this when the race ends, which may be early.
  rankRemainingRacers() {
    clearTimeout(this.timer);
    const slowestFirst = this.#remainingRacers.sort((a, b) => a.distance - b.distance);
    for (const racer of slowestFirst) this.#addToRanking(racer);
  }
}
