// The pickups on the track. Pads can be used again and again. Bombs, the key and the mystery box exist once for all
// racers. Everything else exists once for each racer.
import { randomInt } from 'node:crypto';

const pads = ['Boost', 'Drag', 'Changer', 'Ramp'];

// The pickups that exist once for each racer.
//   list   the client's name for the list of slots with this pickup, see PowerUps in RaceRecords.h
//   slots  the track's name for the list of possible slots
//   value  what the racer gets
const personalKinds = {
  ZC: { list: 'zc', slots: 'utilityToken', value: { zc: 10 } },
  QP: { list: 'qp', slots: 'qPToken', value: { earnedQp: 100 } },
  Charge: { list: 'cr', slots: 'charge', value: { charges: 1 } },
  Repair: { list: 'rp', slots: 'repair', value: { repair: 5 } },
  Code: { list: 'ac', slots: 'code', value: {} },
};
const boxContents = ['Bomb', 'QP', 'Charge', 'Repair', 'ZC']; // in the client's order
const takenSlot = -1; // replaces a slot that was taken, so that the others keep their index

export class Pickups {
  #box = { i_p: 1, pType: randomInt(boxContents.length), k_c: 0, b_c: 0 }; // the client's MysteryBoxElements
  #bombs; // by slot: 1, or 0 after the bomb has exploded
  #initialSlots; // by list: the slots where each racer finds a pickup
  #recordOf = new Map(); // racer -> the client's PowerUps with what is left for this racer

  // `slots` contains the track's slots for each kind of pickup.
  constructor(slots) {
    this.#bombs = slots.bombs.map(() => 1);
    this.#initialSlots = {};
    for (const kind of Object.values(personalKinds)) {
      const slotCount = slots[kind.slots].length;
      this.#initialSlots[kind.list] = [randomInt(slotCount)];
    }
  }

  // Returns the pickups for a client that is loading the track. When the racer takes one later, the client sends its
  // index in these lists.
  placePickupsFor(racer) {
    const record = this.#currentRecordOf(racer);
    for (const { list } of Object.values(personalKinds)) record[list] = record[list].filter((slot) => slot !== takenSlot);
    this.#recordOf.set(racer, structuredClone(record));
    return record;
  }

  // Returns the pickups of all these racers as JSON. When an opponent takes one, the other clients receive its index in
  // the opponent's lists.
  pickupsLeftAsJson(racers) {
    const records = racers.map((racer) => [racer.joinOrder, this.#currentRecordOf(racer)]);
    return JSON.stringify(Object.fromEntries(records));
  }
  #currentRecordOf(racer) {
    const initialRecord = { id: 1, t: 1, ...this.#initialSlots };
    const sharedPickups = { m: this.#box, bo_c: this.#bombs };
    return structuredClone({ ...initialRecord, ...this.#recordOf.get(racer), ...sharedPickups });
  }

  // Takes a pickup and adds its value to what the racer has collected. `index` is its slot, or its index in the racer's
  // list. Returns false if the pickup is no longer there for this racer.
  take(racer, kind, index) {
    if (pads.includes(kind)) return true;
    if (kind === 'Bomb') return takeOnce(this.#bombs, index, { available: 1, taken: 0 });
    const record = this.#recordOf.get(racer);
    const hasLoadedTrack = record !== undefined;
    if (!hasLoadedTrack) return false;
    if (kind === 'Teleport') return takeOnce(record, 't', { available: 1, taken: 0 });
    if (kind === 'Key') return takeOnce(this.#box, 'k_c', { available: 0, taken: 1 });
    if (kind === 'Box') return this.#takeBox(racer);
    return this.#takePersonal(racer, kind, record, index);
  }

  #takeBox(racer) {
    const hasKey = this.#box.k_c === 1;
    if (!hasKey) return false;
    const isTaken = takeOnce(this.#box, 'b_c', { available: 0, taken: 1 });
    if (isTaken) addToCollected(racer, boxContents[this.#box.pType]);
    return isTaken;
  }
  #takePersonal(racer, kind, record, index) {
    if (!Object.hasOwn(personalKinds, kind)) return false;
    const slots = record[personalKinds[kind].list];
    const isAvailable = slots[index] !== undefined && slots[index] !== takenSlot;
    if (!isAvailable) return false;
    slots[index] = takenSlot;
    addToCollected(racer, kind);
    return true;
  }
}

// Changes a member from `available` to `taken`. Returns false if it has another value.
function takeOnce(record, key, { available, taken }) {
  if (record[key] !== available) return false;
  record[key] = taken;
  return true;
}

function addToCollected(racer, kind) {
  const value = personalKinds[kind]?.value ?? {}; // a bomb in the mystery box is worth nothing
  for (const [name, amount] of Object.entries(value)) racer.collected[name] = (racer.collected[name] ?? 0) + amount;
}
