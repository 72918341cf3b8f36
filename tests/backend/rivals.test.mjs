// Whoever races the server's own drivers soon has close races, and wins about every second one, however well he drives.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { skillsFor, strengthAfter } from '../../backend/race/bots.mjs';
import { ReplayDriver } from '../../backend/race/replay.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';

const { line } = pickTrack({ map: 'CITY_NOON', track: '3_1' });
function timeOf(skill) {
  const driver = new ReplayDriver(line, { jo: 0, racers: 5, laps: 2, height: 0, topSpeed: 37, skill });
  while (!driver.finishTime) driver.step(0.15);
  return driver.finishTime;
}
const mean = (values) => values.reduce((sum, value) => sum + value, 0) / values.length;

for (const [who, skill] of [['a beginner', 0.2], ['a fair driver', 0.5], ['an expert', 1]])
  test(`${who} meets his like`, () => {
    const players = Array.from({ length: 12 }, () => {
      let strength = 0;
      return Array.from({ length: 50 }, () => {
        const own = timeOf(skill + 0.4 * (Math.random() - 0.5));
        const others = skillsFor(strength, 4).map(timeOf).sort((a, b) => a - b);
        const lead = others[0] / own - 1;
        strength = strengthAfter(strength, 1 + others.filter((time) => time < own).length, true, lead);
        return lead;
      });
    });
    const wins = mean(players.flatMap((leads) => leads.slice(10)).map((lead) => Number(lead > 0)));
    assert.ok(wins > 0.35 && wins < 0.65, `wins ${wins} of the races`);
    const early = mean(players.flatMap((leads) => leads.slice(4, 10)));
    assert.ok(Math.abs(early) < 0.04, `leads by ${early} from the fifth race on`);
  });
