// Changes the speed of a computer opponent slightly to keep it near the players. So every player has company, however
// well they drive.
//
// In the first part of the race, the opponent tries to stay ahead of the nearest player. Later it lets the player catch
// up. If it has fallen behind, it catches up, but doesn't overtake. The speed changes so slowly that players don't
// notice.
import { clamp, mixNumber } from '../../content/builder/lib/vector.mjs';

const [slowest, fastest] = [0.9, 1.6]; // minimum and maximum of `pace`
const slack = 35; // metres by which it may lead by more than `leads`
const late = 10; // metres by which it may lead later
// How quickly `pace` changes, per second: for each metre too far ahead, for each m/s faster than the player, and the
// maximum.
const [pull, calm, mostChange] = [0.0008, 0.006, 0.035];
const recovery = 0.05; // part of the difference to its own speed that it recovers per second

export class Company {
  pace = 1; // factor of the opponent's own speed
  hurried = 0; // seconds gained by driving faster than its own speed
  #gaining = 0; // m/s by which it is faster than the nearest player
  #lead; // metres ahead of the nearest player

  // The opponent tries to lead by `leads` until it has driven `leadsUntil`. If it is behind later, it stays `follows`
  // behind. All are in metres.
  constructor({ leads, leadsUntil, follows }) {
    Object.assign(this, { leads, leadsUntil, follows });
  }

  // Updates `pace`. `players` are the distances that the players have driven.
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

  // Returns by how many metres the opponent is too far ahead. Negative if it is too far behind.
  #excess(distance, lead) {
    if (distance < this.leadsUntil) return lead - clamp(lead, this.leads, this.leads + slack);
    const hurries = this.pace > 1 || lead < -this.follows;
    return hurries ? lead + this.follows : Math.max(0, lead - late);
  }
}
