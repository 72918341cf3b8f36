// Tests the rewards for players who come back. Each may be paid only once. Run this like races.test.mjs.
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it } from 'node:test';
import { dayOf } from '../../backend/days.mjs';
import { reportRace } from '../../backend/finishedRaces.mjs';
import { completeAndDescribeMissions } from '../../backend/progress.mjs';
import { hasSpins, rewardSpin, showWheel } from '../../backend/wheel.mjs';
import { post, Racer } from './racer.mjs';
import { startBackend } from './start.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-rewards-'));
let address;
let backend;
let player;

const changeAccount = (fields) => post(`${address}/admin/account`, { email: '', ...fields });
const ask = (endpoint, fields) => player.ask(endpoint, fields);
const getBalances = async () => {
  const { coin_bal: { zc_balance, li_balance } } = await ask('get_currentut');
  return { zc: zc_balance, li: li_balance };
};

before(async () => {
  [address, backend] = await startBackend(dataFolder);
  player = await new Racer(address, 'Ann').logIn();
});
after(() => {
  backend.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });
});

it('a player gets one gift per day, can continue the week after one missed day, and starts again after more', async () => {
  const getWeek = async () => (await ask('get_dailyrewards')).daily_rewards;
  const balancesBefore = await getBalances();

  const replies = await Promise.all([1, 2].map(() => ask('claim_daily_rewards', { request_id: 'lost' })));
  assert.deepEqual(replies.map((reply) => reply.response_code), [1, 1], 'a repeated request gets the same reply');
  assert.equal(replies[0].coin_bal.zc_balance, balancesBefore.zc, 'the balance is without the gift, because the client adds it');
  assert.equal((await getBalances()).zc, balancesBefore.zc + 300);
  assert.equal((await ask('claim_daily_rewards', { request_id: 'more' })).response_code, 0);
  assert.equal((await getWeek()).claim, 'N');

  // one missed day
  await changeAccount({ daily: '[3,2]' });
  const weekWithMissedDay = await getWeek();
  assert.deepEqual([weekWithMissedDay.claim, weekWithMissedDay.show_ad], ['N', 'Y']);
  assert.match((await ask('claim_daily_rewards', { request_id: 'early' })).msg, /missed/);
  assert.equal((await ask('ad_rewards', { source: 'daily_login_reward', reward: 'retain_day' })).response_code, 1);
  const continuedWeek = await getWeek();
  assert.deepEqual([continuedWeek.claim, continuedWeek.data[3].r_status, continuedWeek.data[2].btn], ['Y', 2, 'CLAIMED']);

  // more missed days, and a completed week
  for (const daily of ['[3,3]', '[7,1]']) {
    await changeAccount({ daily });
    const newWeek = await getWeek();
    assert.deepEqual([newWeek.claim, newWeek.data[0].r_status], ['Y', 2], daily);
  }
});

it('the spin wheel pays the slot that was drawn, once, and draws again after a free spin, which the client does not report', async () => {
  const { free: wheel } = await ask('get_wheel_data');
  assert.equal(wheel.spin_left, 1);
  const wrongSlot = (wheel.reward_slot_id + 1) % 8;
  assert.equal((await ask('update_wheel_result', { reward_slot_id: wrongSlot, spin_type: 0 })).response_code, 0);

  // a free spin
  const [freeSpinSlot, coinSlot] = [7, 3];
  const account = {
    cars: [],
    balances: { zc: 10, li: 0, earnedQp: 0, marketQp: 0 },
    wheel: { day: dayOf(), spins: 1, watched: 0, slot: freeSpinSlot, isShown: false },
  };
  const getWheel = () => showWheel(account, '').free;
  const reportSpin = (slot) => rewardSpin({ reward_slot_id: slot }, { account });
  assert.equal(getWheel().reward_slot_id, freeSpinSlot);
  assert.equal(reportSpin(freeSpinSlot).response_code, 0, 'a free spin pays nothing');
  assert.notEqual(getWheel().reward_slot_id, freeSpinSlot);

  // coins
  account.wheel.slot = coinSlot;
  const reply = reportSpin(coinSlot);
  assert.deepEqual([reply.coin_bal.zc_balance, account.balances.zc], [10, 1010], 'the balance in the reply is without the coins');

  // The player can win the car only once. After that, the slot pays its coins.
  Object.assign(account, { spinsForCar: 99, wheel: undefined });
  const carSlot = getWheel().reward_slot_id;
  for (const { carCount, zc } of [{ carCount: 1, zc: 1010 }, { carCount: 1, zc: 1510 }]) {
    Object.assign(account.wheel, { spins: 1, slot: carSlot });
    reportSpin(carSlot);
    assert.deepEqual([account.cars.length, account.balances.zc], [carCount, zc]);
  }
  assert.deepEqual([getWheel().spin_left, getWheel().show_ad], [0, 'Y']);

  // A spin that began before midnight still counts afterwards, and the player keeps the spin of the new day.
  Object.assign(account.wheel, { day: dayOf() - 1, spins: 1, slot: coinSlot });
  assert.equal(hasSpins(account), true);
  reportSpin(coinSlot);
  assert.deepEqual([account.balances.zc, getWheel().spin_left], [2510, 1]);
});

it('races count towards missions and achievements, and each reward is paid once', async () => {
  const getMissions = async () => (await ask('get_missions', { mission_type: 0 })).missions;
  const getAchievement = async () => (await ask('get_missions', { mission_type: 1 })).achievements[0];
  const [inProgress, canClaim] = [1, 2]; // states of a mission's button
  const drive = async () => {
    await ask('get_trainingmode', { unit_id: player.car });
    const request_id = randomUUID();
    // the client repeats the request because the reply got lost
    for (const attempt of [1, 2]) {
      const reply = await ask('trainingmode_result', { type: 1, position: 4, request_id });
      assert.equal(reply.response_code, 1, `${attempt}`);
    }
  };

  for (let i = 0; i < 5; i += 1) await drive();
  const firstStage = await getAchievement();
  assert.deepEqual([firstStage.btn_status, firstStage.cur], [1, 5]);
  for (const mission of await getMissions()) {
    const isCompleted = mission.c_progress >= mission.t_progress;
    assert.equal(mission.btn_status, isCompleted ? canClaim : inProgress, mission.mission);
  }

  await changeAccount({ 'done.races': 8 }); // enough for all of today's missions that ask for races
  const balancesBefore = await getBalances();
  const completedMissions = (await getMissions()).filter(({ btn_status }) => btn_status === canClaim);
  for (const { trans_id: id } of completedMissions)
    for (const attempt of [1, 2]) {
      const reply = await ask('claim_ut', { transaction_id: id, claim_s: 2 });
      assert.equal(reply.response_code, 1, `${id} ${attempt}`);
    }
  const { trans_id: stageId, level: stage } = await getAchievement();
  await ask('claim_ut', { transaction_id: stageId, claim_s: 5 });

  const missionRewards = completedMissions.reduce((sum, mission) => sum + mission.ut_bonus, 0);
  assert.deepEqual(await getBalances(), { zc: balancesBefore.zc + missionRewards + 100, li: balancesBefore.li + 1 });
  const nextStage = await getAchievement();
  assert.deepEqual([nextStage.level, nextStage.btn_status], [stage + 1, 0]);
  assert.ok((await getMissions()).every(({ btn_status }) => btn_status !== canClaim));
  assert.equal((await ask('claim_ut', { transaction_id: 'mission-1-1', claim_s: 2 })).response_code, 0);
});

it('scores count also in races that the player has not finished, but ranks and clean driving do not', () => {
  const talliesAfter = (race) => {
    const account = { claims: {} };
    reportRace(account, { mode: 1, event: 1, track: 'QUAY', rank: 2, racerCount: 5, ...race });
    completeAndDescribeMissions(account);
    return Object.fromEntries(Object.entries(account.tallies).filter(([, count]) => count > 0));
  };
  const finished = { races: 1, podiums: 1 };
  const timedOut = { rank: 1, hasFinished: false };
  const cases = [
    { name: 'stood still', race: { ...timedOut, scores: { drift: 0, airborne: 0, clean: 100 } }, tallies: {} },
    { name: 'ran out of time', race: { ...timedOut, scores: { drift: 40, airborne: 5, clean: 0 } }, tallies: { drift: 40, air: 5 } },
    { name: 'drove cleanly', race: { scores: { drift: 0, airborne: 0, clean: 90 } }, tallies: { ...finished, online: 1, clean: 90 } },
    { name: 'drifted', race: { scores: { drift: 60, airborne: 9, clean: 0 } }, tallies: { ...finished, online: 1, drift: 60, air: 9 } },
    { name: 'elimination', race: { mode: 5, scores: { drift: 0, airborne: 0, clean: 100 } }, tallies: { ...finished, online: 1 } },
    { name: 'single-player race', race: { mode: 0 }, tallies: finished },
  ];
  for (const { name, race, tallies } of cases) assert.deepEqual(talliesAfter(race), tallies, name);
});
