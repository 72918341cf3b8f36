// The weapons in a race: their ammunition, hits, and the health of the cars.

// The weapons by the car's `wp_id`. Missiles do the least damage, because nearly all of them hit.
//   rounds  number of rounds that one shot uses
//   fires   number of projectiles per shot
//   hits    maximum number of hits per shot, if a projectile can hit several cars
//   every   seconds between two shots
const missile = { avl_ammo: 24, b_inmag: 6, max_mag: 6, r_time: 3, b_ctime: 1, damage: 1.5, rad: 5, rounds: 1, fires: 8, every: 1.7 };
const rocket = { avl_ammo: 24, b_inmag: 1, max_mag: 1, r_time: 2, b_ctime: 2, damage: 25, rad: 6, rounds: 1, fires: 1, hits: 4, every: 2.4 };
const doubleBarrel = { avl_ammo: 90, b_inmag: 30, max_mag: 30, r_time: 3, b_ctime: 0.25, damage: 3, rad: 0, rounds: 3, fires: 6, every: 0.7 };
const freeGun = { avl_ammo: 150, b_inmag: 50, max_mag: 50, r_time: 2.5, b_ctime: 0.1, damage: 7, rad: 0, rounds: 5, fires: 5, every: 0.5 };
export const kinds = { 1: missile, 2: rocket, 4: doubleBarrel, 5: freeGun };
export const gunIds = [4, 5];
const rocketId = 2;
const keptSpeed = 0.75; // share of its speed that a computer opponent keeps if all projectiles of a shot hit it

export const fullHealth = 100;
const shielded = 5000; // milliseconds after a car was respawned
const hitsLater = 10_000; // milliseconds that a projectile can fly

export class Weapons {
  #weapons = new Map(); // seat -> its weapon and ammunition
  #health = new Map(); // seat -> { left, shieldedUntil }

  constructor(seats) {
    for (const seat of seats) {
      const id = seat.car.wp_id;
      if (Object.hasOwn(kinds, id)) this.#weapons.set(seat, { id, hits: kinds[id].fires, ...kinds[id], max_ammo: kinds[id].avl_ammo, shots: [], fired: 0, landed: 0, outs: 0 });
      this.#health.set(seat, { left: fullHealth, shieldedUntil: 0 });
    }
    this.size = Math.max(...seats.map((seat) => seat.jo)) + 1;
  }

  propertiesOf(seat) {
    const weapon = this.#weapons.get(seat);
    if (!weapon) return undefined;
    const { id, rounds, fires, hits, every, shots, fired, landed, outs, ...properties } = weapon;
    return properties;
  }
  // Returns the number of shots, hits and knockouts.
  countsOf(seat) {
    const { fired = 0, landed = 0, outs = 0 } = this.#weapons.get(seat) ?? {};
    return { fired, landed, outs };
  }
  healthOf(seat) {
    return this.#health.get(seat)?.left;
  }
  get health() {
    const c_h = Array(this.size).fill(0);
    for (const [seat, { left }] of this.#health) c_h[seat.jo] = left;
    return { c_h, m_h: fullHealth };
  }

  // Fires a shot. Returns false if there is no ammunition. An empty magazine is refilled from the reserve at once, but
  // the client shows this only after reloading. The rocket's reserve includes the one that is loaded.
  fire(seat) {
    const weapon = this.#weapons.get(seat);
    if (!weapon || weapon.b_inmag < 1) return false;
    if (weapon.id === rocketId) {
      weapon.avl_ammo -= 1;
      weapon.b_inmag = Math.min(1, weapon.avl_ammo);
    } else {
      weapon.b_inmag = Math.max(0, weapon.b_inmag - weapon.rounds);
      if (weapon.b_inmag === 0) {
        weapon.b_inmag = Math.min(weapon.max_mag, weapon.avl_ammo);
        weapon.avl_ammo -= weapon.b_inmag;
      }
    }
    weapon.fired += 1;
    const now = Date.now();
    weapon.shots = [...weapon.shots.filter(({ at }) => now - at < hitsLater), { at: now, hits: weapon.hits }];
    return true;
  }

  // Counts a hit. Returns { health, isOut, slows } for the target. Returns undefined if the target is protected or no
  // shot can have hit it.
  hit(seat, target) {
    const weapon = this.#weapons.get(seat);
    const shot = weapon?.shots.find(({ at, hits }) => hits > 0 && Date.now() - at < hitsLater);
    const health = this.#health.get(target);
    if (!shot || !health || target === seat || target.isDone || !target.isHere) return undefined;
    shot.hits -= 1;
    if (Date.now() < health.shieldedUntil) return undefined;
    weapon.landed += 1;
    const left = Math.max(0, health.left - weapon.damage);
    const isOut = left === 0;
    if (isOut) weapon.outs += 1;
    Object.assign(health, isOut ? { left: fullHealth, shieldedUntil: Date.now() + shielded } : { left });
    return { health: left, isOut, slows: 1 - keptSpeed ** (1 / weapon.fires) };
  }
}
