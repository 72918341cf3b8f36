// Lets a computer opponent with a gun shoot at racers close in front of it.
import { randomBetween } from '../random.mjs';
import { toClient } from './messages.mjs';
import { timeAfter } from './times.mjs';
import { weaponTypes } from './weapons.mjs';

const targetArea = { minAhead: 6, maxAhead: 70, maxAside: 2.5 }; // metres from the opponent's car
const bulletFlightTime = 0.3; // seconds
const maxDamagePerBurst = 8; // with any gun, before the number of hits is rounded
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
    const target = opponents.find(({ carState }) => isInTargetArea(carState.position, position, rotation));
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

// `position` and `yaw` are those of the car that shoots.
function isInTargetArea(targetPosition, position, [, yaw]) {
  const angle = (yaw * Math.PI) / 180;
  const [x, , z] = targetPosition.map((value, axis) => value - position[axis]);
  const metresAhead = x * Math.sin(angle) + z * Math.cos(angle);
  const metresAside = Math.abs(x * Math.cos(angle) - z * Math.sin(angle));
  return metresAhead > targetArea.minAhead && metresAhead < targetArea.maxAhead && metresAside < targetArea.maxAside;
}
