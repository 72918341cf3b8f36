// The race clock of a room. Each racer's time counts from their own start, which is when the countdown on their client
// ends. When the first player has finished, the clock is shortened for all racers.
import { toClient } from './messages.mjs';
import { secondsSince, secondsUntil, timeAfter } from './times.mjs';

const minAverageSpeed = 14; // m/s; from it follows how long a race can take
const maxTimeAfterFinish = 60; // seconds that are left for the others after the first player has finished
const timeForLastReports = 4; // seconds between the end of the clock and the end of the race

export class RaceClock {
  introStartedAt; // milliseconds
  startedAt; // milliseconds; the start of the first racer
  #endsAt; // milliseconds; not set until the clock has been shortened
  #endTimer;

  constructor(room) {
    this.room = room;
    // seconds on the clock at the start
    this.duration = room.event.time || Math.ceil(room.raceLength / minAverageSpeed / 10) * 10;
  }

  startIntro() {
    this.introStartedAt = Date.now();
    this.#endRaceAfter(this.room.event.intro + this.duration);
  }

  // Shortens the clock to this number of seconds, so that players who have finished don't have to wait too long. This is
  // possible only once.
  shorten(secondsLeft = maxTimeAfterFinish) {
    const currentSecondsLeft = this.room.event.intro + this.duration - secondsSince(this.introStartedAt);
    const wasShortened = this.#endsAt !== undefined;
    if (wasShortened || currentSecondsLeft <= secondsLeft) return;
    this.#endsAt = timeAfter(Date.now(), secondsLeft);
    this.#endRaceAfter(secondsLeft);
    for (const racer of this.room.racers) this.sendShortenedTime(racer);
  }

  // Sends the shortened time to a client. The client accepts it only once, and only after it has loaded the race.
  sendShortenedTime(racer) {
    const isShortened = this.#endsAt > Date.now(); // false if #endsAt isn't set
    if (isShortened && racer.isLoaded) racer.send(toClient.timeReduced, this.secondsLeftFor(racer));
  }

  secondsLeftFor(racer) {
    const startedAt = racer.startedAt || this.startedAt || Infinity;
    const regularEnd = timeAfter(startedAt, this.duration);
    const shortenedEnd = this.#endsAt ?? Infinity;
    const secondsLeft = secondsUntil(Math.min(regularEnd, shortenedEnd));
    return Math.max(1, Math.round(secondsLeft));
  }

  #endRaceAfter(seconds) {
    clearTimeout(this.#endTimer);
    this.#endTimer = this.room.runAfter(seconds + timeForLastReports, () => this.room.endRace());
  }
}
