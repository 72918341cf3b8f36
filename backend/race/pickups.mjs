// The pickups on the track. Pads can be used again and again. Bombs, the key and the box exist once for all racers.
// Everything else exists once for each racer.
import { randomInt } from 'node:crypto';

const pads = ['Boost', 'Drag', 'Changer', 'Ramp'];
const lists = { ZC: 'zc', QP: 'qp', Charge: 'cr', Repair: 'rp', Code: 'ac' };
const slotsOf = { ZC: 'utilityToken', QP: 'qPToken', Charge: 'charge', Repair: 'repair', Code: 'code' }; // names in the track's data
const worth = { ZC: { zc: 10 }, QP: { earnedQp: 100 }, Charge: { charges: 1 }, Repair: { repair: 5 } };
const boxContents = ['Bomb', 'QP', 'Charge', 'Repair', 'ZC'];
const taken = -1; // replaces a slot that was taken, so that the others keep their index

export class Pickups {
  #box = { i_p: 1, pType: randomInt(boxContents.length), k_c: 0, b_c: 0 };
  #left = new Map(); // seat -> pickups that are still there for this racer
  #bombs; // by slot: 1, or 0 after it has exploded
  #drawn; // by kind: the slot where each racer finds one

  // `placed` contains the track's slots for each kind of pickup.
  constructor(placed) {
    this.#bombs = placed.bombs.map(() => 1);
    this.#drawn = Object.fromEntries(Object.entries(lists).map(([kind, name]) => [name, [randomInt(placed[slotsOf[kind]].length)]]));
  }

  // Returns the pickups for a client that is loading the track. When the racer takes one later, the client sends its
  // index in these lists.
  placeFor(seat) {
    const record = this.#recordOf(seat);
    for (const name of Object.values(lists)) record[name] = record[name].filter((slot) => slot !== taken);
    this.#left.set(seat, structuredClone(record));
    return record;
  }
  // Returns the pickups of all these racers as JSON. When an opponent takes one, the other clients receive its index in
  // the opponent's lists.
  recordsOf(seats) {
    return JSON.stringify(Object.fromEntries(seats.map((seat) => [seat.jo, this.#recordOf(seat)])));
  }
  #recordOf(seat) {
    return structuredClone({ id: 1, t: 1, ...this.#drawn, ...this.#left.get(seat), m: this.#box, bo_c: this.#bombs });
  }

  // Takes a pickup. Returns false if it is no longer there for this racer.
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
