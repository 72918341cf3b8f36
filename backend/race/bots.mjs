// The computer opponents of a room: their names, cars and skills, and driving them.
import { randomInt } from 'node:crypto';
import { models } from '../carModels.mjs';
import { makeCar } from '../cars.mjs';
import { dayOf } from '../days.mjs';
import { pickAtRandom } from '../random.mjs';
import { formatCarState } from './carState.mjs';
import { Gestures } from './gestures.mjs';
import { Gunner } from './gunner.mjs';
import { toClient } from './messages.mjs';
import { Racer } from './racer.mjs';
import { ReplayDriver } from './replay.mjs';
import { secondsBetween } from './times.mjs';
import { gunIds, weaponTypes } from './weapons.mjs';

function shuffled(list) {
  const withOrder = list.map((value) => ({ order: Math.random(), value }));
  return withOrder.sort((a, b) => a.order - b.order).map(({ value }) => value);
}

// ---- names ----

export const botNames = [
  'Ava', 'Ben', 'Chloe', 'Dev', 'Elif', 'Femi', 'Gus', 'Hana', 'Ivo', 'Jada',
  'Kenji', 'Lena', 'Milo', 'Nina', 'Omar', 'Pia', 'Quinn', 'Rosa', 'Sven', 'Tara',
];
// Each week has its own opponents. There are only as many as fit into one race, so a player meets the same ones all week,
// and competes with them on the weekly leaderboard.
const namesPerWeek = 4;
const daysToFirstMonday = 4; // since 1970; the weeks begin on Monday, like those of the leaderboards

// Returns the names of all opponents, those of this week first. The others are used only if these aren't enough.
export function botNamesForRoom() {
  const week = Math.floor((dayOf() - daysToFirstMonday) / 7);
  const firstOfWeek = (week * namesPerWeek) % botNames.length;
  const names = [...botNames.slice(firstOfWeek), ...botNames.slice(0, firstOfWeek)];
  const namesOfWeek = names.slice(0, namesPerWeek);
  const otherNames = names.slice(namesPerWeek);
  return [...shuffled(namesOfWeek), ...shuffled(otherNames)];
}

// ---- skill: 0 for a beginner, 1 for an expert, see replay.mjs ----

const skillForNewPlayer = -0.32; // skill of the best opponent for a player who hasn't raced yet
const minSkill = -0.67;
const skillStep = 0.12; // from one opponent to the next; it is small, so that one of them is always near the player
const skillStepInElimination = 0.22; // larger, because the first racer is eliminated after half a minute
const skillVariation = 0.06; // each opponent is better or worse by up to this much, at random

// Returns the skills of the opponents for a player of this strength. New players win nearly all of their first races.
// After each race, their strength is adjusted until they win about two of three.
export function botSkillsFor(playerStrength, botCount, isElimination = false) {
  const bestSkill = skillForNewPlayer + playerStrength;
  const step = isElimination ? skillStepInElimination : skillStep;
  const skills = [];
  for (let i = 0; i < botCount; i += 1) {
    const averageSkill = Math.max(minSkill, bestSkill - i * step);
    const variation = skillVariation * (2 * Math.random() - 1);
    skills.push(averageSkill + variation);
  }
  return shuffled(skills);
}

// The change of a player's strength, by rank. A player who wins about two of three races keeps their strength.
const strengthGainByRank = [0.015, -0.035, -0.05, -0.06, -0.07];
const narrowLead = 0.03; // a lead up to this size doesn't increase the strength further
const strengthGainPerLead = 2; // high, so that a better player soon gets equal opponents
const maxStrengthGainForLead = 0.4;

// Returns a player's strength after a race. It is never shown to players. `lead` is how much faster the winner was than
// the best computer opponent assigned to them: 0.1 is 10 %.
export function strengthAfterRace(strength, rank, hasFinished, lead = 0) {
  const lowestGain = strengthGainByRank.at(-1);
  const gainForRank = hasFinished ? (strengthGainByRank[rank - 1] ?? lowestGain) : lowestGain;

  let gainForLead = 0;
  const hasWon = hasFinished && rank === 1;
  if (hasWon) {
    const clearLead = Math.max(0, lead - narrowLead);
    gainForLead = Math.min(maxStrengthGainForLead, clearLead * strengthGainPerLead);
  }
  return Math.max(0, strength + gainForRank + gainForLead);
}

// ---- creating opponents ----

const colours = ['#2C7BFF', '#E33A4B', '#F2C230', '#2FB872', '#8A4BE0', '#F0F0F0', '#20242C', '#FF8A2B'];

// Creates a computer opponent for the players with these cars. The opponent's car is the same model as that of a random
// player, or the next better one. It has a gun if a player's weapon can harm others.
export function makeBot(name, playerCars) {
  const id = `r-${randomInt(1e9)}`;
  const bestModel = Math.max(...Object.keys(models));
  const playerModel = pickAtRandom(playerCars).b_car_id;
  const model = Math.min(bestModel, playerModel + randomInt(2));
  const hasGun = playerCars.some((car) => Object.hasOwn(weaponTypes, car.wp_id));
  const car = makeCar({
    unit_id: id,
    b_car_id: model,
    wp_id: hasGun ? pickAtRandom(gunIds) : 0,
    body: { c: pickAtRandom(colours) },
    n_plate: { v: name.toUpperCase() },
  });
  return new Racer({ id, name, car, isBot: true, isRegistered: true, isLoaded: true });
}

// Assigns each computer opponent to a player, and gives it a skill that suits this player.
function assignRivalsAndSkills({ racers, elimination }) {
  const bots = racers.filter((racer) => racer.isBot);
  const players = racers.filter((racer) => !racer.isBot && !racer.hasLeft);
  for (const [playerIndex, player] of players.entries()) {
    const ownBots = bots.filter((_, i) => i % players.length === playerIndex);
    const skills = botSkillsFor(player.account.strength ?? 0, ownBots.length, Boolean(elimination));
    for (const [i, bot] of ownBots.entries()) {
      bot.rival = player;
      bot.skill = skills[i];
    }
  }
}

// ---- driving ----

const stepInterval = 150; // milliseconds
const carHeight = 0.04; // metres from the road to the car's position
const speedPerUnit = 0.6 / 3.6; // m/s for each unit of the car's top speed
const toKmh = (metresPerSecond) => metresPerSecond * 3.6;

// Starts to drive the computer opponents. Returns the timer that drives them, which the caller has to clear.
export function startBots(room) {
  assignRivalsAndSkills(room);
  const bots = room.racers.filter((racer) => racer.isBot);
  for (const bot of bots) startBot(room, bot);

  let previousTime = Date.now();
  const updateBots = () => {
    const now = Date.now();
    const seconds = secondsBetween(previousTime, now);
    previousTime = now;
    for (const bot of bots) updateBot(room, bot, seconds);
  };
  return setInterval(() => room.runSafely(updateBots), stepInterval);
}

function startBot(room, bot) {
  bot.startedAt = room.clock.startedAt;
  bot.driver = new ReplayDriver(room.course, {
    jo: bot.joinOrder,
    racers: room.size,
    laps: room.elimination ? Infinity : room.event.laps,
    height: carHeight,
    topSpeed: bot.car.attr.t_s.phy.cur_t_s * speedPerUnit,
    skill: bot.skill,
    teleport: room.pickups && room.course.pickups.teleports,
  });
  room.pickups?.placePickupsFor(bot);
  if (bot.car.wp_id) bot.gunner = new Gunner(room, bot);
  bot.gestures = new Gestures(room, bot);
  room.sendToAll(toClient.opponentStarted, bot.joinOrder);
}

function updateBot(room, bot, seconds) {
  const { driver } = bot;
  const { pace } = room.event;
  moveBot(room, bot, seconds * pace);
  reportTeleport(room, bot);

  const pose = driver.pose();
  const speed = toKmh(driver.speed) * pace;
  sendCarState(room, bot, { ...pose, speed });
  bot.carState = { ...pose, speed, ping: 0, at: Date.now() };
  bot.gunner?.shootIfPossible(pose);
  bot.gestures.showGesturesIfDue();
  if (driver.finishTime !== undefined && !bot.isDone) room.handleFinish(bot, driver.finishTime / pace);
}

function moveBot(room, bot, seconds) {
  const { driver } = bot;
  const { course, event } = room;
  const others = room.presentRacers.filter((racer) => racer !== bot && racer.carState);
  const otherCars = others.map(({ distance, carState }) => ({ distance, across: course.acrossAt(carState.position, distance) }));

  const players = others.filter((racer) => !racer.isBot && !racer.isDone);
  const playersToStayNear = players.includes(bot.rival) ? [bot.rival] : players;
  driver.step(seconds, otherCars, playersToStayNear.map((player) => player.distance));

  bot.distance = driver.distance;
  if (!bot.isDone) bot.lap = Math.min(course.lapAt(driver.distance), event.laps);
}

// Notifies the clients when a computer opponent has used the teleport.
function reportTeleport(room, bot) {
  const hasUsedTeleport = room.pickups !== undefined && bot.driver.teleport === undefined;
  if (!hasUsedTeleport) return;
  const isNew = room.pickups.take(bot, 'Teleport'); // false if it was reported before
  if (isNew) room.sendToOpponents(bot, toClient.pickupTaken, bot.joinOrder, -1, 'Teleport', 0);
}

function sendCarState(room, bot, { position, rotation, speed }) {
  const { course, elimination } = room;
  const { driver, distance } = bot;
  const record = formatCarState({
    jo: bot.joinOrder,
    position,
    rotation,
    speed,
    trackPoint: course.trackPointAt(distance),
    checkPoint: course.checkPointAt(distance),
    ping: driver.ping,
    lap: bot.lap,
    hasFinished: bot.isDone,
    distance: elimination ? undefined : distance,
  });
  // The records of a player with this ping would arrive late. The clients take that into account when they calculate where the car is now.
  const transmissionTime = driver.ping / 2 / 1000; // seconds
  room.runAfter(transmissionTime, () => room.carStates.forwardToOpponents(bot, record));
}
