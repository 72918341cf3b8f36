// Tests the rules of races without clients: ranks, finish times, eliminations, bets and rewards. Run this like
// races.test.mjs.
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, it } from 'node:test';
import { Accounts, selectedCarOf } from '../../backend/accounts.mjs';
import '../../backend/progress.mjs'; // counts the races
import { Elimination } from '../../backend/race/elimination.mjs';
import { Events } from '../../backend/race/events.mjs';
import { Racer } from '../../backend/race/racer.mjs';
import { payRewards } from '../../backend/race/results.mjs';
import { acceptedFinishTime, sortedByRank, updateDistance } from '../../backend/race/rules.mjs';
import { takeStakes } from '../../backend/race/stakes.mjs';
import { pickTrack } from '../../backend/race/tracks.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-race-rules-'));
after(() => fs.rmSync(dataFolder, { recursive: true, force: true }));

const [privateRace, elimination] = [3, 5]; // modes

// ---- eliminations ----

const secondsAgo = (seconds) => Date.now() - seconds * 1000;

it('if an elimination ends early, the remaining racers are ranked by distance', () => {
  const racers = [{ distance: 700 }, { distance: 900 }, { distance: 800 }, { distance: 950, hasLeft: true }];
  const room = { racers, eliminated: [], clock: { duration: 100, startedAt: secondsAgo(30) }, sendToAll() {} };

  new Elimination(room).rankRemainingRacers();

  assert.deepEqual(room.eliminated.map(({ distance }) => distance), [700, 800, 900]);
});

it('if all opponents leave during the countdown, the remaining racer wins the elimination when it starts', () => {
  const winner = { distance: 0, send() {} };
  const room = {
    state: 'RACING', racers: [winner, { hasLeft: true }], eliminated: [], clock: { duration: 100 },
    sendToAll() {}, sendToOpponents() {}, runAfter() {},
  };
  const race = new Elimination(room);

  race.endIfWon();
  assert.deepEqual(room.eliminated, []);

  room.clock.startedAt = Date.now();
  race.start();
  assert.deepEqual(room.eliminated, [winner]);
});

it('eliminations follow at equal intervals, and more quickly when only bots are left', () => {
  const player = {};
  const bots = [{ isBot: true }, { isBot: true }, { isBot: true }];
  const nextElimination = (eliminated) => {
    const clock = { duration: 102, startedAt: secondsAgo(30) };
    return new Elimination({ racers: [player, ...bots], eliminated, clock, sendToAll() {} }).nextElimination;
  };

  assert.deepEqual([nextElimination([]), nextElimination([bots[0]]), nextElimination([player])], [72, 42, 67]);
});

// ---- distances, finish times and ranks ----

it('a racer can only finish by driving: the distance is calculated from the positions, not from what the client reports', () => {
  const { line: course } = pickTrack({ map: 'CITY_NOON', track: '0_1' });
  const room = { course, raceLength: course.raceLength(2), clock: { duration: 300 } };
  const now = Date.now();

  // Simulates a racer who drives at this speed in m/s. `reportedDistance(distance)` is what the client reports. The
  // connection delays the states of the last second by `delay` seconds.
  const drive = (speed, seconds, reportedDistance, delay = 0) => {
    const racer = { distance: 0, startedAt: now - (seconds + delay) * 1000 };
    for (let time = 0; time <= seconds; time += 0.15) {
      const distance = speed * time;
      const isDelayed = delay > 0 && time > seconds - 1;
      const arrivalTime = isDelayed ? now : racer.startedAt + time * 1000;
      const state = { ...course.poseAt(distance, () => 3, 0), at: arrivalTime, distance: reportedDistance(distance) };
      updateDistance(racer, state, room);
      racer.carState = state;
    }
    return racer;
  };

  const standingRacer = drive(0, 60, () => 9000);
  assert.ok(Math.abs(standingRacer.distance) < 5 && acceptedFinishTime(60, standingRacer, room) === undefined);

  const speed = 40;
  const seconds = room.raceLength / speed + 0.3;
  const finishTime = seconds - 0.3;
  for (const delay of [0, 1, 4]) {
    const racer = drive(speed, seconds, (distance) => distance, delay);
    assert.ok(Math.abs(racer.distance - speed * seconds) < 12, `${racer.distance} m instead of ${speed * seconds}`);
    assert.equal(acceptedFinishTime(finishTime, racer, room), finishTime);
    const maxGain = delay ? 1.4 : 0.8; // seconds that a client can gain by reporting a wrong time
    assert.ok(acceptedFinishTime(finishTime - 5.5, racer, room) > finishTime - maxGain);
  }
});

it('finishers come first, then racers who are driving, then disconnected racers, and last those who have left', () => {
  const racers = [
    { isPresent: false, distance: 900 },
    { isPresent: true, distance: 300 },
    { isPresent: false, distance: 2000, finishTime: 61 },
    { isPresent: true, distance: 2000, finishTime: 60 },
    { isPresent: true, distance: 500 },
    { isPresent: false, hasLeft: true, distance: 950 },
  ].map((racer, i) => ({ joinOrder: i, hasLeft: false, ...racer }));

  assert.deepEqual(sortedByRank(racers).map(({ joinOrder }) => joinOrder), [3, 2, 4, 1, 0, 5]);
});

// ---- bets and rewards ----

const createRacer = (accounts, joinOrder, members) => {
  const account = accounts.create({ email: `${joinOrder}@example.com` });
  return new Racer({ account, car: selectedCarOf(account), joinOrder, startedAt: 1, ...members });
};
const roomWithBet = (racers) => ({
  event: new Events().findByMode(privateRace),
  racers,
  bet: { amount: 100, currency: 'ZC' },
  track: { title: 'Quay' },
});
const balancesOf = (racers) => racers.map(({ account }) => account.balances.zc);

it('the bet goes to the best racer who has paid it, has raced, and still has an account', () => {
  const accounts = new Accounts(`${dataFolder}/bets`);
  const racers = [0, 500, 500, 500, 500].map((zc, i) => {
    const racer = createRacer(accounts, i, { finishTime: 60 + i });
    racer.account.hasRaced = true; // so that there is no bonus for the first race
    racer.account.balances.zc = zc;
    return racer;
  });
  const [, deletedPlayer, , , neverStarted] = racers;
  const room = roomWithBet(racers);
  takeStakes(room, accounts);
  accounts.remove(deletedPlayer.account);
  Object.assign(neverStarted, { startedAt: 0, finishTime: undefined });

  const rows = payRewards(room, accounts).map(({ row }) => row);

  assert.deepEqual(balancesOf(racers), [0, 400, 700, 400, 500]);
  assert.deepEqual(rows.map(({ e_zc: coinsWon }) => coinsWon), [0, 0, 300, 0, 0]);
});

it('if the time runs out for all racers, nobody wins, and everyone gets their bet back', () => {
  const accounts = new Accounts(`${dataFolder}/clock`);
  const racers = [900, 700].map((distance, i) => createRacer(accounts, i, { distance, isTimedOut: true }));
  const balancesBefore = balancesOf(racers);
  const room = roomWithBet(racers);
  takeStakes(room, accounts);

  const rows = payRewards(room, accounts).map(({ row }) => row);

  assert.deepEqual(rows.map(({ r: rank, w: wins }) => [Number(rank) > 0, wins]), [[false, 0], [false, 0]]);
  assert.deepEqual(balancesOf(racers), balancesBefore);
});

it('a racer who is eliminated on the starting grid gets no prize, and the race does not count for them', () => {
  const accounts = new Accounts(`${dataFolder}/grid`);
  const racers = [2000, 900, 0].map((distance, i) =>
    createRacer(accounts, i, { distance, finishTime: 90 - 30 * i, completedMissions: new Set([0]) }),
  );
  const event = { ...new Events().findByMode(elimination), prizes: [0, 0, 50] };

  payRewards({ event, racers, eliminated: [...racers].reverse(), track: { title: 'Quay' } }, accounts);

  assert.deepEqual(racers.map(({ account }) => account.hasRaced === true), [true, true, false]);
  assert.deepEqual(racers.map(({ account }) => account.tallies.missions ?? 0), [1, 1, 0]);
  assert.equal(racers[2].account.balances.zc, 1000);
});
