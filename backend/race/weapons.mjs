// The weapons in a race: their ammunition, hits, and the health of the cars.
import { secondsSince, timeAfter } from './times.mjs';

// The weapons by the car's `wp_id`.
//   properties        the client's WeaponProperties: `avl_ammo` are the rounds in reserve, `b_inmag` those in the magazine
//   roundsPerShot     rounds that one press of the fire button uses
//   projectiles       number of projectiles per shot
//   maxHits           maximum number of hits per shot, if it isn't the number of projectiles
//   secondsPerShot    time between two shots
export const weaponTypes = {
  1: { // missiles; they do the least damage, because nearly all of them hit
    properties: { avl_ammo: 24, b_inmag: 6, max_mag: 6, r_time: 3, b_ctime: 1, damage: 1.5, rad: 5 },
    roundsPerShot: 1, projectiles: 8, secondsPerShot: 1.7,
  },
  2: { // rockets; one can hit several cars
    properties: { avl_ammo: 24, b_inmag: 1, max_mag: 1, r_time: 2, b_ctime: 2, damage: 25, rad: 6 },
    roundsPerShot: 1, projectiles: 1, maxHits: 4, secondsPerShot: 2.4,
  },
  4: { // double barrel
    properties: { avl_ammo: 90, b_inmag: 30, max_mag: 30, r_time: 3, b_ctime: 0.25, damage: 3, rad: 0 },
    roundsPerShot: 3, projectiles: 6, secondsPerShot: 0.7,
  },
  5: { // free gun
    properties: { avl_ammo: 150, b_inmag: 50, max_mag: 50, r_time: 2.5, b_ctime: 0.1, damage: 7, rad: 0 },
    roundsPerShot: 5, projectiles: 5, secondsPerShot: 0.5,
  },
};
export const gunIds = [4, 5]; // the weapons that computer opponents can have
const rocketId = 2;

export const fullHealth = 100;
const shieldTime = 5; // seconds after a car was respawned
const maxFlightTime = 10; // seconds in which a projectile can hit
const speedKept = 0.75; // share of its speed that a computer opponent keeps if all projectiles of a shot hit it

export class Weapons {
  #weapons = new Map(); // racer -> their weapon; see `#addWeapon`
  #health = new Map(); // racer -> { points, shieldedUntil }, with the time in milliseconds

  constructor(racers) {
    for (const racer of racers) {
      if (Object.hasOwn(weaponTypes, racer.car.wp_id)) this.#addWeapon(racer);
      this.#health.set(racer, { points: fullHealth, shieldedUntil: 0 });
    }
    this.racerCount = Math.max(...racers.map((racer) => racer.joinOrder)) + 1;
  }

  #addWeapon(racer) {
    const id = racer.car.wp_id;
    const { properties } = weaponTypes[id];
    this.#weapons.set(racer, {
      id,
      properties: { ...properties, max_ammo: properties.avl_ammo },
      shots: [], // that can still hit: { firedAt, hitsLeft }, with the time in milliseconds
      fired: 0, // number of shots
      landed: 0, // number of hits
      knockouts: 0,
    });
  }

  // Returns the racer's WeaponProperties, or undefined if they have no weapon.
  weaponPropertiesOf(racer) {
    return this.#weapons.get(racer)?.properties;
  }
  // Returns the number of shots, hits and knockouts.
  shootingStatsOf(racer) {
    const { fired = 0, landed = 0, knockouts = 0 } = this.#weapons.get(racer) ?? {};
    return { fired, landed, outs: knockouts };
  }
  healthOf(racer) {
    return this.#health.get(racer)?.points;
  }
  // Returns the health of all cars as the client's CarHealth.
  get carHealth() {
    const points = Array(this.racerCount).fill(0);
    for (const [racer, health] of this.#health) points[racer.joinOrder] = health.points;
    return { c_h: points, m_h: fullHealth };
  }

  // Fires a shot. Returns false if the racer has no ammunition.
  fire(racer) {
    const weapon = this.#weapons.get(racer);
    const hasAmmunition = weapon !== undefined && weapon.properties.b_inmag >= 1;
    if (!hasAmmunition) return false;
    const { roundsPerShot, projectiles, maxHits = projectiles } = weaponTypes[weapon.id];
    if (weapon.id === rocketId) spendRocket(weapon.properties);
    else spendRounds(weapon.properties, roundsPerShot);
    const shot = { firedAt: Date.now(), hitsLeft: maxHits };
    weapon.shots = [...weapon.shots.filter(isInFlight), shot];
    weapon.fired += 1;
    return true;
  }

  // Counts a hit. Returns { health, isKnockout, speedLost } for the target, where `speedLost` is the share of its speed.
  // Returns undefined if the target is protected or no shot can have hit it.
  hit(shooter, target) {
    const canBeHit = target !== shooter && target.isPresent && !target.isDone && this.#health.has(target);
    if (!canBeHit) return undefined;
    const weapon = this.#weapons.get(shooter);
    const shot = weapon?.shots.find((candidate) => candidate.hitsLeft > 0 && isInFlight(candidate));
    if (!shot) return undefined;

    shot.hitsLeft -= 1;
    const isShielded = Date.now() < this.#health.get(target).shieldedUntil;
    if (isShielded) return undefined;

    weapon.landed += 1;
    const health = this.#damage(target, weapon.properties.damage);
    const isKnockout = health === 0;
    if (isKnockout) weapon.knockouts += 1;
    return { health, isKnockout, speedLost: speedLostPerHit(weapon) };
  }

  // Returns the health that is left. If none is left, the car is respawned with full health.
  #damage(target, damage) {
    const health = this.#health.get(target);
    const pointsLeft = Math.max(0, health.points - damage);
    if (pointsLeft > 0) health.points = pointsLeft;
    else {
      health.points = fullHealth;
      health.shieldedUntil = timeAfter(Date.now(), shieldTime);
    }
    return pointsLeft;
  }
}

const isInFlight = (shot) => secondsSince(shot.firedAt) < maxFlightTime;

// After a hit by each projectile of a shot, `speedKept` is left of the target's speed.
function speedLostPerHit(weapon) {
  const { projectiles } = weaponTypes[weapon.id];
  return 1 - speedKept ** (1 / projectiles);
}

// The rocket's reserve includes the one that is loaded.
function spendRocket(properties) {
  properties.avl_ammo -= 1;
  properties.b_inmag = Math.min(1, properties.avl_ammo);
}

// An empty magazine is refilled from the reserve at once, but the client shows this only after reloading.
function spendRounds(properties, rounds) {
  properties.b_inmag = Math.max(0, properties.b_inmag - rounds);
  if (properties.b_inmag > 0) return;
  properties.b_inmag = Math.min(properties.max_mag, properties.avl_ammo);
  properties.avl_ammo -= properties.b_inmag;
}
