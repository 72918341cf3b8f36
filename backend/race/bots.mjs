// The computer opponents of a room: their names, cars and skills, and driving them.
import { randomInt } from 'node:crypto';
import { makeCar, models } from '../cars.mjs';
import { dayOf } from '../days.mjs';
import { Gestures } from './gestures.mjs';
import { Gunner } from './gunner.mjs';
import { ReplayDriver } from './replay.mjs';
import { Seat } from './seat.mjs';
import { gunIds, kinds } from './weapons.mjs';
import { writePlace } from './wire.mjs';

// The opponents change every week. These are as many as fit into one race, so all of them take part in every race of the
// player, and can compete with them on the weekly leaderboard.
const perWeek = 4;
export const botNames = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana', 'Ivo', 'Jada', 'Kenji', 'Lena', 'Milo', 'Nina', 'Omar', 'Pia', 'Quinn', 'Rosa', 'Sven', 'Tara'];
const colours = ['#2C7BFF', '#E33A4B', '#F2C230', '#2FB872', '#8A4BE0', '#F0F0F0', '#20242C', '#FF8A2B'];
const placesEvery = 150; // milliseconds
const carHeight = 0.04; // metres from the road to the car's position
const topSpeedOf = 0.6 / 3.6; // m/s for each unit of the car's top speed
// Skill is 0 for a beginner and 1 for an expert, see replay.mjs.
const newcomer = -0.32; // skill of the best opponent of a player who hasn't raced yet
const poorest = -0.67;
const behind = 0.12; // difference in skill from one opponent to the next; it is small, so that one of them is always near the player
const farBehind = 0.22; // the same in eliminations, where half a minute decides who is out first
const form = 0.06; // each opponent is better or worse by up to this much, at random
const pick = (list) => list[randomInt(list.length)];
const shuffled = (list) => list.map((value) => [Math.random(), value]).sort((a, b) => a[0] - b[0]).map(([, value]) => value);

// Returns the names of all opponents, those of this week first. The others are used only if these aren't enough.
export function namesNow() {
  const week = Math.floor((dayOf() - 4) / 7); // the weeks begin on Monday, like those of the leaderboards
  const names = botNames.map((_, i) => botNames[(week * perWeek + i) % botNames.length]);
  return [...shuffled(names.slice(0, perWeek)), ...shuffled(names.slice(perWeek))];
}

// Returns the skills of the opponents for a player of this strength. New players win nearly all of their first races.
// After each race, their strength is adjusted until they win about two of three.
export function skillsFor(strength, count, isElimination = false) {
  const best = newcomer + strength;
  const skill = (i) => Math.max(poorest, best - i * (isElimination ? farBehind : behind)) + form * (2 * Math.random() - 1);
  return shuffled(Array.from({ length: count }, (_, i) => skill(i)));
}

// Returns a player's strength after a race. It is never shown to players. `lead` is how much faster the winner was than
// the best computer opponent: 0.1 is 10 %.
const gainByPlace = [0.015, -0.035, -0.05, -0.06, -0.07]; // by rank; the strength stays the same for a player who wins about two of three races
const narrow = 0.03; // a lead up to this size doesn't increase the strength further
const perLead = 2; // high, so that a better player soon gets equal opponents
const mostForLead = 0.4;
export function strengthAfter(strength, place, isHome, lead = 0) {
  const forPlace = (isHome && gainByPlace[place - 1]) || gainByPlace.at(-1);
  const forLead = isHome && place === 1 ? Math.min(mostForLead, Math.max(0, lead - narrow) * perLead) : 0;
  return Math.max(0, strength + forPlace + forLead);
}

// Creates a computer opponent. `rivals` are the cars of the players. The opponent's car is as good or slightly better,
// and has a gun if a player's weapon can harm others.
export function makeBot(name, rivals) {
  const id = `r-${randomInt(1e9)}`;
  const b_car_id = Math.min(Math.max(...Object.keys(models)), pick(rivals).b_car_id + randomInt(2));
  const wp_id = rivals.some((car) => Object.hasOwn(kinds, car.wp_id)) ? pick(gunIds) : 0;
  const car = makeCar({ unit_id: id, b_car_id, wp_id, body: { c: pick(colours) }, n_plate: { v: name.toUpperCase() } });
  return new Seat({ id, name, car, isBot: true, isRegistered: true, isLoaded: true });
}

// Assigns each computer opponent to a player, and gives it a skill that suits this player.
function findRivals({ seats, elimination }) {
  const bots = seats.filter((seat) => seat.isBot);
  const players = seats.filter((seat) => !seat.isBot && !seat.hasLeft);
  for (const [number, rival] of players.entries()) {
    const own = bots.filter((_, i) => i % players.length === number);
    const skills = skillsFor(rival.account.strength ?? 0, own.length, Boolean(elimination));
    for (const [i, bot] of own.entries()) Object.assign(bot, { rival, skill: skills[i] });
  }
}

// Starts to drive the computer opponents. Returns the timer that drives them, which the caller has to clear.
export function startBots(room) {
  const { line } = room.track;
  const bots = room.seats.filter((seat) => seat.isBot);
  const gate = room.pickups && line.pickups.teleports;
  findRivals(room);
  for (const bot of bots) {
    const laps = room.elimination ? Infinity : room.event.laps;
    const topSpeed = bot.car.attr.t_s.phy.cur_t_s * topSpeedOf;
    bot.startedAt = room.goAt;
    bot.driver = new ReplayDriver(line, { jo: bot.jo, racers: room.size, laps, height: carHeight, topSpeed, skill: bot.skill, gate });
    room.pickups?.placeFor(bot);
    if (bot.car.wp_id) bot.gunner = new Gunner(room, bot);
    bot.gestures = new Gestures(room, bot);
    room.tell('osr', bot.jo);
  }
  let last = Date.now();
  return setInterval(() => {
    const seconds = (Date.now() - last) / 1000;
    last = Date.now();
    room.attempt(() => bots.forEach((bot) => drive(room, bot, seconds)));
  }, placesEvery);
}

function drive(room, bot, seconds) {
  const { driver } = bot;
  const { line } = room.track;
  const { laps, pace } = room.event;
  const others = room.racers.filter((seat) => seat !== bot && seat.place);
  const players = others.filter((seat) => !seat.isBot && !seat.isDone);
  const company = players.includes(bot.rival) ? [bot.rival] : players;
  driver.step(seconds * pace, others.map(({ distance, place }) => ({ distance, across: line.acrossAt(place.position, distance) })), company.map((seat) => seat.distance));
  const { distance } = driver;
  if (!driver.gate && room.pickups?.take(bot, 'Teleport')) room.tellOthers(bot, 'pu', bot.jo, -1, 'Teleport', 0);
  bot.distance = distance;
  if (!bot.isDone) bot.lap = Math.min(line.lapAt(distance), laps);
  const where = driver.place();
  const place = {
    jo: bot.jo,
    ...where,
    speed: driver.speed * 3.6 * pace,
    trackPoint: line.trackPointAt(distance),
    checkPoint: line.checkPointAt(distance),
    ping: driver.ping,
    lap: bot.lap,
    isHome: bot.isDone,
  };
  room.relayPlace(bot, writePlace(room.elimination ? place : { ...place, distance }));
  bot.place = { ...where, speed: place.speed, ping: 0, at: Date.now() };
  bot.gunner?.look(where);
  bot.gestures.look();
  if (driver.finishTime !== undefined && !bot.isDone) room.finish(bot, driver.finishTime / pace);
}
