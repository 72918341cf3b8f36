// Lets a computer opponent with a gun shoot at racers close in front of it.
import { kinds } from './weapons.mjs';

const [nearest, farthest] = [6, 70]; // metres ahead
const widest = 2.5; // metres to the side
const flight = 300; // milliseconds that a bullet takes
const harm = 8; // approximate maximum damage of a burst, with any gun
const between = (low, high) => low + Math.random() * (high - low);

export class Gunner {
  #readyAt = 0; // milliseconds

  constructor(room, seat) {
    Object.assign(this, { room, seat });
    this.#wait(5, 9); // no shots on the starting grid
  }
  #wait(low, high) {
    this.#readyAt = Date.now() + between(low, high) * 1000;
  }

  // Shoots if there is a target. The arguments are the opponent's position in metres and its rotation in degrees.
  look({ position, rotation }) {
    const { room, seat } = this;
    if (Date.now() < this.#readyAt || seat.isDone) return;
    const turn = (rotation[1] * Math.PI) / 180;
    const isBefore = (other) => {
      const [x, , z] = other.place.position.map((value, axis) => value - position[axis]);
      const ahead = x * Math.sin(turn) + z * Math.cos(turn);
      return ahead > nearest && ahead < farthest && Math.abs(x * Math.cos(turn) - z * Math.sin(turn)) < widest;
    };
    const target = room.racers.find((other) => other !== seat && other.place && !other.isDone && isBefore(other));
    if (!target) return;
    this.#wait(1.5, 4);
    if (!room.weapons.fire(seat)) return;
    room.tellOthers(seat, 'weapon_fired', seat.jo, '');
    const hits = Math.floor(between(0, harm) / kinds[seat.car.wp_id].damage + Math.random());
    room.after(flight / 1000, () => {
      for (let i = 0; i < hits && room.state === 'RACING'; i += 1) room.hit(seat, target);
    });
  }
}
