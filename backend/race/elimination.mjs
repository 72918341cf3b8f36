// The elimination mode. At regular intervals, the racer in last place is out, until only the winner is left.
import { distanceNow } from './rules.mjs';

const lastOut = 12; // seconds left on the race clock at the last elimination
const onlyBots = 5; // seconds between eliminations when only computer opponents are left
const shown = 3; // seconds for which the clients show the winner before the result

export class Elimination {
  constructor(room) {
    this.room = room;
    this.#announce();
  }

  get #running() {
    return this.room.seats.filter((seat) => !this.room.eliminated.includes(seat) && !seat.hasLeft);
  }
  // Returns the time of the next elimination, in seconds left on the race clock.
  #plan() {
    const { raceTime, seats, eliminated, goAt } = this.room;
    const interval = (raceTime - lastOut) / (seats.length - 1);
    const isWatched = this.#running.some((seat) => !seat.isBot);
    return Math.round(isWatched ? raceTime - interval * (eliminated.length + 1) : raceTime - (Date.now() - goAt) / 1000 - onlyBots);
  }
  #announce() {
    this.next = this.#plan();
    this.room.tell('set', this.next);
  }
  // Sends the time of the next elimination to a racer who has reconnected.
  announceTo(seat) {
    seat.send('set', this.next);
  }

  start() {
    this.#wait();
    this.check(); // the opponents may have left during the countdown
  }
  #wait() {
    clearTimeout(this.timer);
    const { room } = this;
    const at = room.goAt + (room.raceTime - this.next) * 1000;
    this.timer = room.after(Math.max(0.1, (at - Date.now()) / 1000), () => this.#eliminate());
  }

  #eliminate() {
    const { room } = this;
    if (room.state !== 'RACING') return;
    const running = this.#running;
    this.#out(running.reduce((a, b) => (distanceNow(b) < distanceNow(a) ? b : a)));
    if (this.#running.length > 1) {
      this.#announce();
      this.#wait();
    } else this.check();
  }

  #place(seat) {
    const { room } = this;
    const last = room.eliminated.at(-1)?.finish ?? 0; // the clients rank the racers by these times, so all of them must be different
    seat.finish = Math.max(Math.round((Date.now() - room.goAt) / 10), Math.round(last * 100) + 1) / 100;
    room.eliminated.push(seat);
  }
  #out(seat) {
    const { room } = this;
    this.#place(seat);
    if (seat.driver) seat.driver.raceLength = seat.distance; // a computer opponent rolls to a stop
    this.tellVerdict(seat);
    room.tellOthers(seat, 'rc', seat.jo, seat.finish);
  }

  tellVerdict(seat) {
    const out = this.room.eliminated.map(({ jo, finish }) => ({ jo, c_time: finish }));
    seat.send('erc', this.isWon ? out.reverse() : out, this.room.pickupsLeft); // the client takes the first one for the winner
  }

  // Ends the race early. The remaining racers are ranked by the distance that they have driven.
  end() {
    clearTimeout(this.timer);
    for (const seat of this.#running.sort((a, b) => a.distance - b.distance)) this.#place(seat);
  }

  // Ends the race if only one racer is left, who wins it.
  check() {
    const running = this.#running;
    if (this.isWon || !this.room.goAt || this.room.state !== 'RACING' || running.length > 1) return;
    this.isWon = true;
    clearTimeout(this.timer);
    if (running.length) this.#out(running[0]);
    this.room.after(shown, () => this.room.end());
  }
}
