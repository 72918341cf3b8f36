// Lets a computer opponent with a gun shoot at racers close in front of it.
import { toClient } from './messages.mjs';
import { weaponTypes } from './weapons.mjs';

const targetArea = { minAhead: 6, maxAhead: 70, maxAside: 2.5 }; // metres from the opponent's car
const bulletFlightTime = 0.3; // seconds
const maxDamagePerBurst = 8; // approximately, with any gun
const secondsBeforeFirstShot = [5, 9]; // at random between these; no shots on the starting grid
const secondsBetweenShots = [1.5, 4];
const randomBetween = (low, high) => low + Math.random() * (high - low);

export class Gunner {
  #readyAt = 0; // milliseconds

  constructor(room, bot) {
    this.room = room;
    this.bot = bot;
    this.#wait(secondsBeforeFirstShot);
  }
  #wait([minSeconds, maxSeconds]) {
    this.#readyAt = Date.now() + randomBetween(minSeconds, maxSeconds) * 1000;
  }

  // Shoots if there is a target. `position` and `rotation` are those of the bot's car, in metres and degrees.
  update({ position, rotation }) {
    const { room, bot } = this;
    if (Date.now() < this.#readyAt || bot.isDone) return;
    const opponents = room.presentRacers.filter((racer) => racer !== bot && racer.carState && !racer.isDone);
    const target = opponents.find(({ carState }) => isInTargetArea(carState.position, position, rotation));
    if (!target) return;
    this.#wait(secondsBetweenShots);
    if (room.weapons.fire(bot)) this.#hitLater(target);
  }

  #hitLater(target) {
    const { room, bot } = this;
    room.sendToOpponents(bot, toClient.weaponFired, bot.joinOrder, '');
    const { damage } = weaponTypes[bot.car.wp_id].properties;
    const hits = Math.floor(randomBetween(0, maxDamagePerBurst) / damage + Math.random());
    room.runAfter(bulletFlightTime, () => {
      for (let i = 0; i < hits && room.state === 'RACING'; i += 1) room.hit(bot, target);
    });
  }
}

function isInTargetArea(target, position, [, yaw]) {
  const angle = (yaw * Math.PI) / 180;
  const [x, , z] = target.map((value, axis) => value - position[axis]);
  const ahead = x * Math.sin(angle) + z * Math.cos(angle);
  const aside = Math.abs(x * Math.cos(angle) - z * Math.sin(angle));
  return ahead > targetArea.minAhead && ahead < targetArea.maxAhead && aside < targetArea.maxAside;
}
