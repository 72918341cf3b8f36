// The replay opponents of a room: what they look like, and that they race.
import { randomInt } from 'node:crypto';
import { makeCar, models } from '../cars.mjs';
import { dayOf } from '../days.mjs';
import { Gestures } from './gestures.mjs';
import { Gunner } from './gunner.mjs';
import { ReplayDriver } from './replay.mjs';
import { Seat } from './seat.mjs';
import { gunIds, kinds } from './weapons.mjs';
import { writePlace } from './wire.mjs';

const perWeek = 4; // as many as race at once: so each has a result of every race, as the player in the same table
export const botNames = ['Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana', 'Ivo', 'Jada', 'Kenji', 'Lena', 'Milo', 'Nina', 'Omar', 'Pia', 'Quinn', 'Rosa', 'Sven', 'Tara'];
const colours = ['#2C7BFF', '#E33A4B', '#F2C230', '#2FB872', '#8A4BE0', '#F0F0F0', '#20242C', '#FF8A2B'];
const placesEvery = 150; // ms
const carHeight = 0.04; // m of its place above the road
const topSpeedOf = 0.6 / 3.6; // m/s that a car's figure stands for
// Skills are 0 for a beginner and 1 for an expert, see replay.mjs.
const newcomer = -0.32; // what the best of them has against somebody who has not raced yet
const poorest = -0.67;
const behind = 0.12; // from one to the next: so somebody is near, however it goes
const farBehind = 0.22; // in an elimination, where half a minute decides who goes first
const form = 0.06; // that each has more or less on the day
const pick = (list) => list[randomInt(list.length)];
const shuffled = (list) => list.map((value) => [Math.random(), value]).sort((a, b) => a[0] - b[0]).map(([, value]) => value);

// Those of this week come first; the others take seats when there are not enough of them.
export function namesNow() {
  const week = Math.floor((dayOf() - 4) / 7); // they begin on Mondays, as the tables of a week do
  const names = botNames.map((_, i) => botNames[(week * perWeek + i) % botNames.length]);
  return [...shuffled(names.slice(0, perWeek)), ...shuffled(names.slice(perWeek))];
}

// How well they drive against somebody of this strength. Newcomers win nearly all of their first races, and everybody whose
// strength has found its place about two of three.
export function skillsFor(strength, count, isElimination = false) {
  const best = newcomer + strength;
  const skill = (i) => Math.max(poorest, best - i * (isElimination ? farBehind : behind)) + form * (2 * Math.random() - 1);
  return shuffled(Array.from({ length: count }, (_, i) => skill(i)));
}

// A player's strength after a race. No player sees it: the league rises by steady driving, too. `lead`: the share by which
// a winner was faster than the best of the server's drivers.
const gainByPlace = [0.015, -0.035, -0.05, -0.06, -0.07]; // it stays where about two of three races are won
const narrow = 0.03; // a lead that brings nothing more
const perLead = 2; // so that whoever is better soon meets his like
const mostForLead = 0.4;
export function strengthAfter(strength, place, isHome, lead = 0) {
  const forPlace = (isHome && gainByPlace[place - 1]) || gainByPlace.at(-1);
  const forLead = isHome && place === 1 ? Math.min(mostForLead, Math.max(0, lead - narrow) * perLead) : 0;
  return Math.max(0, strength + forPlace + forLead);
}

// `rivals`: the cars of the players. Its own is as good, or a little better, and has a gun where one of them can harm others.
export function makeBot(name, rivals) {
  const id = `r-${randomInt(1e9)}`;
  const b_car_id = Math.min(Math.max(...Object.keys(models)), pick(rivals).b_car_id + randomInt(2));
  const wp_id = rivals.some((car) => Object.hasOwn(kinds, car.wp_id)) ? pick(gunIds) : 0;
  const car = makeCar({ unit_id: id, b_car_id, wp_id, body: { c: pick(colours) }, n_plate: { v: name.toUpperCase() } });
  return new Seat({ id, name, car, isBot: true, isRegistered: true, isLoaded: true });
}

// Each drives against one of the players, as well as suits that one.
function findRivals({ seats, elimination }) {
  const bots = seats.filter((seat) => seat.isBot);
  const players = seats.filter((seat) => !seat.isBot && !seat.hasLeft);
  for (const [number, rival] of players.entries()) {
    const own = bots.filter((_, i) => i % players.length === number);
    const skills = skillsFor(rival.account.strength ?? 0, own.length, Boolean(elimination));
    for (const [i, bot] of own.entries()) Object.assign(bot, { rival, skill: skills[i] });
  }
}

// Until the timer that it returns is cleared.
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
