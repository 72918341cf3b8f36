// Tests the computer opponents in simulated races. Players of any skill must always have someone near them. New players
// must win most races, and later about two of three.
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBot, skillsFor, strengthAfter } from '../../backend/race/bots.mjs';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';
import { kinds, Weapons } from '../../backend/race/weapons.mjs';
import { Random } from '../../content/builder/lib/vector.mjs';

const { line } = pickTrack({ map: 'CITY_NOON', track: '3_1' });
const interval = 0.15; // seconds
beforeEach(() => {
  const chance = new Random('rivals');
  Math.random = () => chance.next();
});
const mean = (values) => values.reduce((sum, value) => sum + value, 0) / values.length;

// Simulates a race. Returns { place, near, lead }, where `near` is the part of the race in which an opponent was within
// 50 metres.
function race(skill, strength) {
  const driver = (own, jo) => new ReplayDriver(line, { jo, racers: 5, laps: 2, height: 0, topSpeed: 37, skill: own });
  const player = driver(skill, 0);
  const others = skillsFor(strength, 4).map((own, i) => driver(own, i + 1));
  const near = [];
  while (!player.finishTime) {
    player.step(interval);
    for (const one of others) one.step(interval, [], [player.distance]);
    near.push(Number(others.some(({ distance }) => Math.abs(distance - player.distance) < 50)));
  }
  const place = 1 + others.filter(({ finishTime }) => finishTime < player.finishTime).length;
  const alone = others.map((one) => (one.finishTime ?? (player.finishTime * line.raceLength(2)) / one.distance) + one.company.hurried);
  return { place, near: mean(near), lead: Math.min(...alone) / player.finishTime - 1 };
}

for (const [who, skill] of [['a beginner', 0.1], ['a fair driver', 0.5], ['an expert', 0.9]])
  test(`${who} has company, and wins and loses`, () => {
    const players = Array.from({ length: 12 }, () => {
      let strength = 0;
      return Array.from({ length: 24 }, () => {
        const driven = race(skill + 0.3 * (Math.random() - 0.5), strength);
        strength = strengthAfter(strength, driven.place, true, driven.lead);
        return driven;
      });
    });
    const part = (from, to) => players.flatMap((races) => races.slice(from, to));
    const wins = (races) => mean(races.map(({ place }) => Number(place === 1)));
    const [first, later] = [part(0, 1), part(12)];
    assert.ok(wins(first) > 0.5, `newcomers win ${wins(first)} of their first races`);
    assert.ok(wins(later) > 0.45 && wins(later) < 0.88, `wins ${wins(later)} of the later races`);
    for (const races of [first, later]) assert.ok(mean(races.map(({ near }) => near)) > 0.6, 'nobody is near');
  });

test('they get away from each place of an elimination, even if a late timer comes twice in one moment', () => {
  for (const jo of [0, 1, 2, 3, 4]) {
    const driver = new ReplayDriver(line, { jo, racers: 5, laps: Infinity, height: 0, topSpeed: 37 });
    for (const seconds of [1, interval, 0, ...Array(20).fill(interval)]) driver.step(seconds, [], [-50]);
    assert.ok(driver.distance > 10 && driver.place().position.every(Number.isFinite), `number ${jo} is at ${driver.distance} m`);
  }
});

test('they take the teleport once, and nothing else carries them on', () => {
  const driver = new ReplayDriver(line, { jo: 0, racers: 5, laps: 2, height: 0, topSpeed: 37, gate: line.pickups.teleports });
  let leaps = 0;
  while (!driver.finishTime) {
    const before = driver.distance;
    driver.step(interval);
    leaps += driver.distance - before > 20;
  }
  assert.equal(leaps, 1);
});

test('they are armed where somebody can harm others; a burst that hits slows them, and each weapon lets them drive on', () => {
  const [unarmed, harmless, rocket] = [0, 3, 2].map((wp_id) => makeBot('Ava', [{ b_car_id: 1, wp_id }]).car.wp_id > 0);
  assert.deepEqual([unarmed, harmless, rocket], [false, false, true]);
  for (const wp_id of Object.keys(kinds)) {
    const driver = new ReplayDriver(line, { jo: 1, racers: 2, laps: 2, height: 0, topSpeed: 37 });
    const [shooter, target] = [0, 1].map((jo) => ({ jo, isHere: true, car: { wp_id } }));
    const weapons = new Weapons([shooter, target]);
    driver.speed = 172;
    weapons.fire(shooter);
    for (let i = 0; i < kinds[wp_id].fires; i += 1) driver.takeHit(weapons.hit(shooter, target));
    assert.ok(driver.speed > 120 && driver.speed < 140, `${driver.speed} km/h are left after weapon ${wp_id}`);
  }
});
