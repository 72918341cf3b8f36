// Tests the computer opponents ("bots") in simulated races. Players of any skill must have an opponent near them for most of the
// race. New players must win most of their races. Experienced players must win about two of three.
//   node --test tests/backend/bots.test.mjs
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { botSkillsFor, makeBot, strengthAfterRace } from '../../backend/race/bots.mjs';
import { Gunner } from '../../backend/race/gunner.mjs';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { Weapons, weaponTypes } from '../../backend/race/weapons.mjs';
import { Random } from '../../content/builder/lib/vector.mjs';

const { line: course } = pickTrack({ map: 'CITY_NOON', track: '3_1' });
const laps = 2;
const stepSeconds = 0.15;
const makeDriver = (options) => new ReplayDriver(course, { jo: 0, racers: 5, laps, height: 0, topSpeed: 37, ...options });

beforeEach(() => {
  const random = new Random('rivals');
  Math.random = () => random.next();
});

const mean = (values) => values.reduce((sum, value) => sum + value, 0) / values.length;

// ---- the skill of the opponents ----

// Simulates a race of one player against four opponents. Returns:
//   rank           the player's rank
//   shareWithBot   share of the race in which an opponent was within 50 metres
//   lead           how much faster the player was than the best opponent; `strengthAfterRace` takes this value
function simulateRace(playerSkill, playerStrength) {
  const player = makeDriver({ skill: playerSkill });
  const bots = botSkillsFor(playerStrength, 4).map((skill, i) => makeDriver({ skill, jo: i + 1 }));
  const hadBotNear = []; // for each step of the simulation, whether an opponent was near the player
  while (!player.finishTime) {
    player.step(stepSeconds);
    for (const bot of bots) bot.step(stepSeconds, [], [player.distance]);
    hadBotNear.push(bots.some((bot) => Math.abs(bot.distance - player.distance) < 50));
  }

  const expectedFinishTime = (bot) => (player.finishTime * course.raceLength(laps)) / bot.distance;
  const botTimes = bots.map((bot) => (bot.finishTime ?? expectedFinishTime(bot)) + bot.rubberBand.secondsGained);
  return {
    rank: 1 + bots.filter((bot) => bot.finishTime < player.finishTime).length,
    shareWithBot: mean(hadBotNear.map(Number)),
    lead: Math.min(...botTimes) / player.finishTime - 1,
  };
}

// Simulates the first races of a player. The strength of the opponents is adjusted after each race.
function simulateCareer(averageSkill, raceCount) {
  let strength = 0;
  return Array.from({ length: raceCount }, () => {
    const skill = averageSkill + 0.3 * (Math.random() - 0.5);
    const race = simulateRace(skill, strength);
    strength = strengthAfterRace(strength, race.rank, true, race.lead);
    return race;
  });
}

const players = [
  { player: 'a beginner', skill: 0.1 },
  { player: 'a fair driver', skill: 0.5 },
  { player: 'an expert', skill: 0.9 },
];
for (const { player, skill } of players)
  test(`${player} mostly has an opponent near them, wins most of their first races, and later both wins and loses`, () => {
    const careers = Array.from({ length: 12 }, () => simulateCareer(skill, 24));

    const firstRaces = careers.map(([race]) => race);
    const laterRaces = careers.flatMap((races) => races.slice(12));
    const shareOfWins = (races) => races.filter(({ rank }) => rank === 1).length / races.length;
    const firstWins = shareOfWins(firstRaces);
    const laterWins = shareOfWins(laterRaces);
    assert.ok(firstWins > 0.5, `new players win ${firstWins} of their first races`);
    assert.ok(laterWins > 0.45 && laterWins < 0.88, `wins ${laterWins} of the later races`);
    for (const races of [firstRaces, laterRaces]) {
      const shareWithBot = mean(races.map((race) => race.shareWithBot));
      assert.ok(shareWithBot > 0.6, 'no opponent is near');
    }
  });

// ---- driving ----

test('a bot leaves the starting grid of an elimination from each position, even if a delayed timer runs twice at the same time', () => {
  const stepsUntilDelay = [1, stepSeconds];
  const secondRunOfTimer = 0; // seconds between the two runs of the delayed timer
  const stepsAfterwards = Array(20).fill(stepSeconds);
  const distanceOfPlayer = -50; // metres; negative because the player is behind the start line
  for (const joinOrder of [0, 1, 2, 3, 4]) {
    const driver = makeDriver({ jo: joinOrder, laps: Infinity });

    for (const seconds of [...stepsUntilDelay, secondRunOfTimer, ...stepsAfterwards]) driver.step(seconds, [], [distanceOfPlayer]);

    const hasLeftGrid = driver.distance > 10 && driver.pose().position.every(Number.isFinite);
    assert.ok(hasLeftGrid, `the bot with join order ${joinOrder} is at ${driver.distance} m`);
  }
});

test('a bot uses the teleport once, and never jumps otherwise', () => {
  const driver = makeDriver({ teleport: course.pickups.teleports });

  const maxMetresPerStep = 20; // If a bot moves further in one step, it has jumped.
  let jumps = 0;
  while (!driver.finishTime) {
    const previousDistance = driver.distance;
    driver.step(stepSeconds);
    const metresDriven = driver.distance - previousDistance;
    if (metresDriven > maxMetresPerStep) jumps += 1;
  }

  assert.equal(jumps, 1);
});

// ---- weapons ----

test('a bot has a gun only if a player can harm others, and a burst from any weapon slows it down without stopping it', () => {
  const [noWeapon, harmlessWeapon, rockets] = [0, 3, 2];
  const hasGun = (playerWeapon) => makeBot('Ava', [{ b_car_id: 1, wp_id: playerWeapon }]).car.wp_id > 0;
  assert.deepEqual([noWeapon, harmlessWeapon, rockets].map(hasGun), [false, false, true]);

  for (const [weapon, { projectiles }] of Object.entries(weaponTypes)) {
    const driver = makeDriver({ jo: 1, racers: 2 });
    const [shooter, target] = [0, 1].map((joinOrder) => ({ joinOrder, isPresent: true, car: { wp_id: weapon } }));
    const weapons = new Weapons([shooter, target]);
    const speedBefore = 172;
    driver.speed = speedBefore;

    weapons.fire(shooter);
    for (let i = 0; i < projectiles; i += 1) {
      const hit = weapons.hit(shooter, target);
      driver.takeHit(hit);
    }

    assert.ok(driver.speed > 120 && driver.speed < 140, `the speed falls from ${speedBefore} to ${driver.speed} after weapon ${weapon}`);
  }
});

test('a bot only shoots at the nearest car in its line of fire, because the clients aim its gun at this car', (t) => {
  const bot = { car: { wp_id: 4 } };
  // Returns the index of the car that the bot hits, or -1. The cars are at these positions: [metres to the right, metres ahead].
  const findHitCar = (...cars) => {
    t.mock.timers.enable({ apis: ['Date'] });
    const racers = cars.map(([x, z]) => ({ carState: { position: [x, 0, z] } }));
    let hitCar = -1;
    const gunner = new Gunner({
      presentRacers: [bot, ...racers], state: 'RACING', weapons: { fire: () => true }, sendToOpponents() {},
      runAfter: (seconds, action) => action(),
      handleHit: (shooter, target) => { hitCar = racers.indexOf(target); },
    }, bot);
    for (let second = 0; second < 60; second += 1) {
      t.mock.timers.tick(1000);
      gunner.shootIfPossible({ position: [0, 0, 0], rotation: [0, 0, 0] });
    }
    t.mock.timers.reset();
    return hitCar;
  };

  assert.equal(findHitCar([1.4, 30]), 0);
  assert.equal(findHitCar([1.6, 30]), -1, 'beside the line of fire');
  assert.equal(findHitCar([0, -30]), -1, 'behind the bot');
  assert.equal(findHitCar([0, 50], [0, 30]), 1, 'behind another car');
  assert.equal(findHitCar([0, 50], [0, 4]), -1, 'behind a car that is too near');
});
