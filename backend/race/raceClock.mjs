// The race clock of a room. Each racer's time counts from their own start, which is when the countdown on their client
// ends. When the first player has finished, the clock is shortened for all racers.
import { toClient } from './messages.mjs';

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
  shorten(seconds = maxTimeAfterFinish) {
    const secondsSinceIntro = (Date.now() - this.introStartedAt) / 1000;
    const secondsLeft = this.room.event.intro + this.duration - secondsSinceIntro;
    if (this.#endsAt || secondsLeft <= seconds) return;
    this.#endsAt = Date.now() + seconds * 1000;
    this.#endRaceAfter(seconds);
    for (const racer of this.room.racers) this.sendShortenedTime(racer);
  }

  // Sends the shortened time to a client. The client accepts it only once, and only after it has loaded the race.
  sendShortenedTime(racer) {
    if (racer.isLoaded && this.#endsAt > Date.now()) racer.send(toClient.timeReduced, this.secondsLeftFor(racer));
  }

  secondsLeftFor(racer) {
    const startedAt = racer.startedAt || this.startedAt || Infinity;
    const endsAt = Math.min(startedAt + this.duration * 1000, this.#endsAt ?? Infinity);
    return Math.max(1, Math.round((endsAt - Date.now()) / 1000));
  }

  #endRaceAfter(seconds) {
    clearTimeout(this.#endTimer);
    this.#endTimer = this.room.runAfter(seconds + timeForLastReports, () => this.room.end());
  }
}
