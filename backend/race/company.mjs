// How a replay opponent's pace keeps it near the players, so that a race has company however well somebody drives.
//
// Each would like to lead the player next to it up to its own part of the race; later it lets itself be caught, and who has
// to hurry for it stays behind. Its pace changes little by little: nobody is seen to wait, or to shoot past.
import { clamp, mixNumber } from '../../content/builder/lib/vector.mjs';

const [slowest, fastest] = [0.9, 1.6]; // shares of its own pace
const slack = 35; // m that it may lead by more than it would like to
const late = 10; // m of a lead that it keeps later
const [pull, calm, mostChange] = [0.0008, 0.006, 0.035]; // of its pace in a second: for each m and m/s, and at most
const recovery = 0.05; // share of the way back to its own pace in a second

export class Company {
  pace = 1; // share of its own
  hurried = 0; // s that it has gained so
  #gaining = 0; // m/s on the player next to it
  #lead; // m on that one

  // `leads`: m by which it would like to lead, until it has driven `leadsUntil`; `follows`: m that it stays behind later.
  constructor({ leads, leadsUntil, follows }) {
    Object.assign(this, { leads, leadsUntil, follows });
  }

  // `players`: how far they have come.
  keep(seconds, distance, players) {
    if (!players.length) return;
    const lead = players.map((place) => distance - place).reduce((a, b) => (Math.abs(b) < Math.abs(a) ? b : a));
    this.#gaining = mixNumber(this.#gaining, (lead - (this.#lead ?? lead)) / seconds, Math.min(1, seconds));
    this.#lead = lead;
    const excess = this.#excess(distance, lead);
    const change = excess === 0 ? recovery * (1 - this.pace) : -pull * excess - calm * this.#gaining;
    this.pace = clamp(this.pace + clamp(change, -mostChange, mostChange) * seconds, slowest, fastest);
    this.hurried += (this.pace - 1) * seconds;
  }

  // m that it is too far ahead, or behind when below 0.
  #excess(distance, lead) {
    if (distance < this.leadsUntil) return lead - clamp(lead, this.leads, this.leads + slack);
    const hurries = this.pace > 1 || lead < -this.follows;
    return hurries ? lead + this.follows : Math.max(0, lead - late);
  }
}
