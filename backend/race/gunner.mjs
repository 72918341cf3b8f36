// Lets a computer opponent with a gun shoot at racers close in front of it.
import { randomBetween } from '../random.mjs';
import { toClient } from './messages.mjs';
import { timeAfter } from './times.mjs';
import { weaponTypes } from './weapons.mjs';

// The area in which bullets hit, in metres from the opponent's car. On the clients, guns only aim at cars that are up to
// `maxAside` beside the line of fire, see GunWeapon::FindEnemyInLineOfFire.
const targetArea = { minAhead: 6, maxAhead: 70, maxAside: 1.5 };
const bulletFlightTime = 0.3; // seconds
const maxDamagePerBurst = 12; // with any gun, before the number of hits is rounded
const secondsBeforeFirstShot = [5, 9]; // at random between these; no shots on the starting grid
const secondsBetweenShots = [1.5, 4];

export class Gunner {
  #readyAt = 0; // milliseconds

  constructor(room, bot) {
    this.room = room;
    this.bot = bot;
    this.#delayNextShot(secondsBeforeFirstShot);
  }
  #delayNextShot([minSeconds, maxSeconds]) {
    this.#readyAt = timeAfter(Date.now(), randomBetween(minSeconds, maxSeconds));
  }

  // Shoots if there is a target. `position` and `rotation` are those of the bot's car, in metres and degrees.
  shootIfPossible({ position, rotation }) {
    const { room, bot } = this;
    if (Date.now() < this.#readyAt || bot.isDone) return;
    const opponents = room.presentRacers.filter((racer) => racer !== bot && racer.carState && !racer.isDone);
    const target = findNearestTarget(opponents, position, rotation);
    if (!target) return;

    this.#delayNextShot(secondsBetweenShots);
    const hasFired = room.weapons.fire(bot); // false if there is no ammunition left
    if (!hasFired) return;
    room.sendToOpponents(bot, toClient.weaponFired, bot.joinOrder, '');
    const hitCount = this.#randomHitCount();
    room.runAfter(bulletFlightTime, () => this.#hitSeveralTimes(target, hitCount));
  }

  #randomHitCount() {
    const { damage } = weaponTypes[this.bot.car.wp_id].properties;
    const averageCount = randomBetween(0, maxDamagePerBurst) / damage;
    return Math.floor(averageCount + Math.random()); // rounded up or down at random
  }

  #hitSeveralTimes(target, hitCount) {
    const { room, bot } = this;
    for (let i = 0; i < hitCount && room.state === 'RACING'; i += 1) room.handleHit(bot, target);
  }
}

// Returns the racer whose car the bullets would hit, or undefined. `position` and `yaw` are those of the car that shoots.
function findNearestTarget(racers, position, [, yaw]) {
  const angle = (yaw * Math.PI) / 180;
  const targets = racers.map((racer) => {
    const [x, , z] = racer.carState.position.map((value, axis) => value - position[axis]);
    const metresAhead = x * Math.sin(angle) + z * Math.cos(angle);
    const metresAside = Math.abs(x * Math.cos(angle) - z * Math.sin(angle));
    return { racer, metresAhead, metresAside };
  });
  const isInLineOfFire = ({ metresAhead, metresAside }) =>
    metresAhead > 0 && metresAhead < targetArea.maxAhead && metresAside < targetArea.maxAside;
  const [nearest] = targets.filter(isInLineOfFire).sort((a, b) => a.metresAhead - b.metresAhead);
  return nearest?.metresAhead > targetArea.minAhead ? nearest.racer : undefined;
}
