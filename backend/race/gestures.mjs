// Lets a computer opponent show nitrous flames, and sometimes an emoji. It sends the same messages as a player's client.
import { modes } from './events.mjs';

const flames = { single: 2, double: 3 }; // numbers in the message "i_car_fx"
const pulls = 5; // it uses nitrous if it is this many m/s too slow, such as after a bend
const hurries = 1.08; // factor of its own speed; it is catching up if it drives faster
const [beside, past] = [40, 5]; // Metres to a player: the maximum for an emoji, and the lead that counts as overtaking.
const talkative = 0.5; // chance of an emoji each time the opponent has a reason for one
const faces = { pleased: [0, 1, 2, 6], annoyed: [3, 4, 5] }; // numbers of the emojis: happy, in tears, cool, teasing; angry, sad, surprised
const between = (low, high) => low + Math.random() * (high - low);
const pick = (list) => list[Math.floor(Math.random() * list.length)];

export class Gestures {
  #burnsAt = between(4, 25); // seconds after its start
  #speaksAt = between(15, 40);
  #isAheadOf = new Map(); // player's seat -> true if the opponent was ahead of the player

  constructor(room, seat) {
    Object.assign(this, { room, seat });
  }

  // Call this after each step of the opponent's driver.
  look() {
    if (this.seat.isDone) return;
    if (this.room.event.mode !== modes.battle) this.#burn(this.seat.driver); // there is no nitrous in battles
    for (const player of this.room.racers) if (!player.isBot && !player.isDone && player.place) this.#answer(player);
  }

  #burn({ elapsed, lack, company }) {
    const isHurrying = company.pace > hurries;
    if (elapsed < this.#burnsAt || lack < (isHurrying ? 0 : pulls)) return;
    this.room.tellOthers(this.seat, 'i_car_fx', this.seat.jo, isHurrying && lack > pulls ? flames.double : flames.single, 1);
    this.#burnsAt = elapsed + (isHurrying ? between(14, 24) : between(25, 50));
  }

  #answer(player) {
    const { driver, jo } = this.seat;
    const lead = driver.distance - player.distance;
    if (Math.abs(lead) < past) return;
    const wasAhead = this.#isAheadOf.get(player);
    this.#isAheadOf.set(player, lead > 0);
    if (wasAhead === undefined || wasAhead === lead > 0 || Math.abs(lead) > beside || driver.elapsed < this.#speaksAt) return;
    this.#speaksAt = driver.elapsed + between(25, 60);
    if (Math.random() < talkative) this.room.tell('emoji', jo, pick(lead > 0 ? faces.pleased : faces.annoyed));
  }
}
