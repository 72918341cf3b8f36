// Tests the rules of races without clients: ranks, finish times, eliminations, bets and rewards.
//   node --test tests/backend/raceRules.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, it } from 'node:test';
import { Accounts, selectedCarOf } from '../../backend/accounts.mjs';
import '../../backend/progress.mjs'; // This module counts the races of each player.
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
  const duration = 102; // seconds; the last of three eliminations is 12 seconds before the end
  const interval = 30;
  const intervalOfBots = 5;
  const secondsDriven = 30;
  // Returns the time of the next elimination. The time is in seconds on the race clock, which counts down.
  const nextElimination = (eliminated) => {
    const clock = { duration, startedAt: secondsAgo(secondsDriven) };
    return new Elimination({ racers: [player, ...bots], eliminated, clock, sendToAll() {} }).nextElimination;
  };

  assert.equal(nextElimination([]), duration - interval);
  assert.equal(nextElimination([bots[0]]), duration - 2 * interval);
  assert.equal(nextElimination([player]), duration - secondsDriven - intervalOfBots);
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

  // A client that reports a distance without driving can't finish.
  const standingRacer = drive(0, 60, () => 9000);
  assert.ok(Math.abs(standingRacer.distance) < 5);
  assert.equal(acceptedFinishTime(60, standingRacer, room), undefined);

  // A racer who has driven the whole distance can finish, and can't gain much by reporting a shorter time.
  const speed = 40;
  const finishTime = room.raceLength / speed;
  const secondsDriven = finishTime + 0.3; // a little more, so that the last position is behind the finish line
  const expectedDistance = speed * secondsDriven;
  for (const delay of [0, 1, 4]) {
    const racer = drive(speed, secondsDriven, (distance) => distance, delay);
    assert.ok(Math.abs(racer.distance - expectedDistance) < 12, `${racer.distance} m instead of ${expectedDistance}`);
    assert.equal(acceptedFinishTime(finishTime, racer, room), finishTime);
    const maxGain = delay ? 1.4 : 0.8; // seconds
    const acceptedTime = acceptedFinishTime(finishTime - 5.5, racer, room);
    assert.ok(acceptedTime > finishTime - maxGain);
  }
});

it('finishers come first, then racers who are driving, then disconnected racers, and last those who have left', () => {
  const racers = [
    { name: 'disconnected', isPresent: false, distance: 900 },
    { name: 'second driver', isPresent: true, distance: 600, distanceAtTimeOut: 300 }, // rolled on after the time was up
    { name: 'second finisher', isPresent: false, distance: 2000, finishTime: 61 },
    { name: 'first finisher', isPresent: true, distance: 2000, finishTime: 60 },
    { name: 'first driver', isPresent: true, distance: 500 },
    { name: 'has left', isPresent: false, hasLeft: true, distance: 950 },
  ].map((racer, i) => ({ joinOrder: i, hasLeft: false, ...racer }));

  const ranking = sortedByRank(racers).map(({ name }) => name);

  assert.deepEqual(ranking, ['first finisher', 'second finisher', 'first driver', 'second driver', 'disconnected', 'has left']);
});

// ---- bets and rewards ----

const createRacer = (accounts, joinOrder, members) => {
  const account = accounts.create({ email: `${joinOrder}@example.com` });
  return new Racer({ account, car: selectedCarOf(account), joinOrder, startedAt: 1, ...members });
};
const bet = 100; // ZC
const roomWithBet = (racers) => ({
  event: new Events().findByMode(privateRace),
  racers,
  bet: { amount: bet, currency: 'ZC' },
  track: { title: 'Quay' },
});
const balancesOf = (racers) => racers.map(({ account }) => account.balances.zc);

it('the bet goes to the best racer who has paid it, has raced, and still has an account', () => {
  const accounts = new Accounts(`${dataFolder}/bets`);
  const balanceBefore = 500;
  const betsWon = 3 * bet; // Three players lose their bets. The player who never starts gets the bet back.
  const players = [ // sorted by finish time
    { name: 'has no money', zc: 0, balanceAfter: 0, coinsWon: 0 },
    { name: 'deletes the account', zc: balanceBefore, balanceAfter: balanceBefore - bet, coinsWon: 0 },
    { name: 'wins the bet', zc: balanceBefore, balanceAfter: balanceBefore - bet + betsWon, coinsWon: betsWon },
    { name: 'loses the bet', zc: balanceBefore, balanceAfter: balanceBefore - bet, coinsWon: 0 },
    { name: 'never starts', zc: balanceBefore, balanceAfter: balanceBefore, coinsWon: 0 },
  ];
  const racers = players.map(({ zc }, i) => {
    const racer = createRacer(accounts, i, { finishTime: 60 + i });
    racer.account.hasRaced = true; // Otherwise the player would get a bonus for their first race.
    racer.account.balances.zc = zc;
    return racer;
  });
  const [, deletedPlayer, , , neverStarted] = racers;
  const room = roomWithBet(racers);
  takeStakes(room, accounts);
  accounts.remove(deletedPlayer.account);
  Object.assign(neverStarted, { startedAt: 0, finishTime: undefined });

  const results = payRewards(room, accounts);

  for (const [i, { name, balanceAfter, coinsWon }] of players.entries()) {
    assert.equal(racers[i].account.balances.zc, balanceAfter, name);
    assert.equal(results[i].row.e_zc, coinsWon, name);
  }
});

it('if the time runs out for all racers, nobody wins, and everyone gets their bet back', () => {
  const accounts = new Accounts(`${dataFolder}/clock`);
  const racers = [900, 700].map((distance, i) => createRacer(accounts, i, { distance, isTimedOut: true }));
  const balancesBefore = balancesOf(racers);
  const room = roomWithBet(racers);
  takeStakes(room, accounts);

  const results = payRewards(room, accounts);

  assert.equal(results.length, racers.length);
  for (const { row: { r: rank, w: wins } } of results) {
    const hasRank = Number(rank) > 0;
    assert.equal(hasRank, false);
    assert.equal(wins, 0);
  }
  assert.deepEqual(balancesOf(racers), balancesBefore);
});

it('a racer who is eliminated on the starting grid gets no prize, and the race does not count for them', () => {
  const accounts = new Accounts(`${dataFolder}/grid`);
  const racers = [
    { distance: 2000, finishTime: 90 },
    { distance: 900, finishTime: 60 },
    { distance: 0, finishTime: 30 }, // This racer was eliminated on the starting grid.
  ].map((members, i) => createRacer(accounts, i, { ...members, completedMissions: new Set([0]) }));
  const [winner, second, last] = racers;
  const event = { ...new Events().findByMode(elimination), prizes: [0, 0, 50] };
  const balanceBefore = last.account.balances.zc;

  payRewards({ event, racers, eliminated: [last, second, winner], track: { title: 'Quay' } }, accounts);

  for (const { account } of [winner, second]) {
    assert.equal(account.hasRaced, true);
    assert.equal(account.tallies.missions, 1);
  }
  assert.notEqual(last.account.hasRaced, true);
  assert.equal(last.account.tallies.missions ?? 0, 0);
  assert.equal(last.account.balances.zc, balanceBefore);
});
