// What lies on the track. Pads stay; bombs, key and box are there once for all racers; the rest once for each of them.
import { randomInt } from 'node:crypto';

const pads = ['Boost', 'Drag', 'Changer', 'Ramp'];
const lists = { ZC: 'zc', QP: 'qp', Charge: 'cr', Repair: 'rp', Code: 'ac' };
const slotsOf = { ZC: 'utilityToken', QP: 'qPToken', Charge: 'charge', Repair: 'repair', Code: 'code' }; // as a track lists them
const worth = { ZC: { zc: 10 }, QP: { earnedQp: 100 }, Charge: { charges: 1 }, Repair: { repair: 5 } };
const boxContents = ['Bomb', 'QP', 'Charge', 'Repair', 'ZC'];
const taken = -1; // in place of a slot, so that the others keep their places

export class Pickups {
  #box = { i_p: 1, pType: randomInt(boxContents.length), k_c: 0, b_c: 0 };
  #left = new Map(); // seat -> what is there for it
  #bombs; // by slot: 1 until it has exploded
  #drawn; // the slot of each kind that is there once for each racer

  // `placed`: the slots of the track, by kind.
  constructor(placed) {
    this.#bombs = placed.bombs.map(() => 1);
    this.#drawn = Object.fromEntries(Object.entries(lists).map(([kind, name]) => [name, [randomInt(placed[slotsOf[kind]].length)]]));
  }

  // For a client that places them. What it takes later, it names by the place in these lists.
  placeFor(seat) {
    const record = this.#recordOf(seat);
    for (const name of Object.values(lists)) record[name] = record[name].filter((slot) => slot !== taken);
    this.#left.set(seat, structuredClone(record));
    return record;
  }
  // For those who watch the others, and hear of what these take by its place in their own lists.
  recordsOf(seats) {
    return JSON.stringify(Object.fromEntries(seats.map((seat) => [seat.jo, this.#recordOf(seat)])));
  }
  #recordOf(seat) {
    return structuredClone({ id: 1, t: 1, ...this.#drawn, ...this.#left.get(seat), m: this.#box, bo_c: this.#bombs });
  }

  // Whether the racer gets it.
  take(seat, kind, index) {
    if (pads.includes(kind)) return true;
    if (kind === 'Bomb') return this.#bombs[index] === 1 && (this.#bombs[index] = 0) === 0;
    const own = this.#left.get(seat);
    if (!own) return false;
    if (kind === 'Teleport') return own.t === 1 && (own.t = 0) === 0;
    if (kind === 'Key') return this.#box.k_c === 0 && (this.#box.k_c = 1) === 1;
    if (kind === 'Box') {
      if (this.#box.k_c === 0 || this.#box.b_c !== 0) return false;
      this.#box.b_c = 1;
      this.#reward(seat, boxContents[this.#box.pType]);
      return true;
    }
    const slots = Object.hasOwn(lists, kind) ? own[lists[kind]] : [];
    if ((slots[index] ?? taken) === taken) return false;
    slots[index] = taken;
    this.#reward(seat, kind);
    return true;
  }

  #reward(seat, kind) {
    for (const [purse, amount] of Object.entries(worth[kind] ?? {})) seat.won[purse] = (seat.won[purse] ?? 0) + amount;
  }
}
