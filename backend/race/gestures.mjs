// What a replay opponent shows the others beside its way, in the messages that a player's client sends: the flames of its
// nitrous, and an emoji now and then.
import { modes } from './events.mjs';

const flames = { single: 2, double: 3 }; // as "i_car_fx" numbers them
const pulls = 5; // m/s that it has to gain: out of a bend, or behind a player
const hurries = 1.08; // share of its own pace
const [beside, past] = [40, 5]; // m to a player: how near one has to be, and by how much to be overtaken
const talkative = 0.5; // share of the times when it could say something
const faces = { pleased: [0, 1, 2, 6], annoyed: [3, 4, 5] }; // happy, in tears, cool, teasing; angry, sad, surprised
const between = (low, high) => low + Math.random() * (high - low);
const pick = (list) => list[Math.floor(Math.random() * list.length)];

export class Gestures {
  #burnsAt = between(4, 25); // s of its race
  #speaksAt = between(15, 40);
  #isAheadOf = new Map(); // player's seat -> whether it was

  constructor(room, seat) {
    Object.assign(this, { room, seat });
  }

  // After each of its steps.
  look() {
    if (this.seat.isDone) return;
    if (this.room.event.mode !== modes.battle) this.#burn(this.seat.driver); // nobody has nitrous there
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
