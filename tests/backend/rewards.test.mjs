// Tests the rewards for players who come back. Each may be paid only once. Run this like races.test.mjs.
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it } from 'node:test';
import { dayOf } from '../../backend/days.mjs';
import { raceDriven } from '../../backend/driven.mjs';
import { showMissions } from '../../backend/progress.mjs';
import { hasSpins, rewardSpin, showWheel } from '../../backend/wheel.mjs';
import { post, Racer } from './racer.mjs';
import { startBackend } from './start.mjs';

const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-rewards-'));
let backend;
let server;
let player;

const give = (fields) => post(`${backend}/admin/account`, { email: '', ...fields });
const ask = (endpoint, fields) => player.ask(endpoint, fields);
const balances = async () => {
  const { coin_bal: { zc_balance, li_balance } } = await ask('get_currentut');
  return [zc_balance, li_balance];
};

before(async () => {
  [backend, server] = await startBackend(data);
  player = await new Racer(backend, 'Ann').logIn();
});
after(() => {
  server.kill();
  fs.rmSync(data, { recursive: true, force: true });
});

it('gives a gift a day, keeps a week with one day missed, and begins again after more', async () => {
  const week = async () => (await ask('get_dailyrewards')).daily_rewards;
  const before = await balances();
  const first = await Promise.all([1, 2].map(() => ask('claim_daily_rewards', { request_id: 'lost' })));
  assert.deepEqual(first.map(({ response_code }) => response_code), [1, 1], 'a lost answer comes again');
  assert.equal(first[0].coin_bal.zc_balance, before[0], 'the client counts the gift up');
  assert.equal((await balances())[0], before[0] + 300);
  assert.equal((await ask('claim_daily_rewards', { request_id: 'more' })).response_code, 0);
  assert.equal((await week()).claim, 'N');

  await give({ daily: '[3,2]' });
  assert.deepEqual(await week().then(({ claim, show_ad }) => [claim, show_ad]), ['N', 'Y']);
  assert.match((await ask('claim_daily_rewards', { request_id: 'early' })).msg, /missed/); // the player has missed the day of this gift
  assert.equal((await ask('ad_rewards', { source: 'daily_login_reward', reward: 'retain_day' })).response_code, 1);
  const kept = await week();
  assert.deepEqual([kept.claim, kept.data[3].r_status, kept.data[2].btn], ['Y', 2, 'CLAIMED']);

  for (const missed of ['[3,3]', '[7,1]']) {
    await give({ daily: missed });
    assert.deepEqual(await week().then(({ claim, data: days }) => [claim, days[0].r_status]), ['Y', 2], missed);
  }
});

it('pays the slot that it drew, once, and goes on from a free spin that nobody reports', async () => {
  const { free } = await ask('get_wheel_data');
  assert.equal(free.spin_left, 1);
  const other = (free.reward_slot_id + 1) % 8;
  assert.equal((await ask('update_wheel_result', { reward_slot_id: other, spin_type: 0 })).response_code, 0);

  const account = { cars: [], balances: { zc: 10, li: 0, earnedQp: 0, marketQp: 0 }, wheel: { day: dayOf(), spins: 1, watched: 0, slot: 7, isShown: false } };
  assert.equal(showWheel(account, '').free.reward_slot_id, 7);
  assert.equal(rewardSpin({ reward_slot_id: 7 }, { account }).response_code, 0, 'there is nothing to be paid');
  assert.notEqual(showWheel(account, '').free.reward_slot_id, 7);
  account.wheel.slot = 3;
  assert.deepEqual([rewardSpin({ reward_slot_id: 3 }, { account }).coin_bal.zc_balance, account.balances.zc], [10, 1010]);

  // The player can win the car only once. After that, the slot pays its coins.
  Object.assign(account, { spinsForCar: 99, wheel: undefined });
  const { reward_slot_id: ofCar } = showWheel(account, '').free;
  for (const { cars, zc } of [{ cars: 1, zc: 1010 }, { cars: 1, zc: 1510 }]) {
    Object.assign(account.wheel, { spins: 1, slot: ofCar });
    rewardSpin({ reward_slot_id: ofCar }, { account });
    assert.deepEqual([account.cars.length, account.balances.zc], [cars, zc]);
  }
  assert.deepEqual([showWheel(account, '').free.spin_left, showWheel(account, '').free.show_ad], [0, 'Y']);

  // A spin that began before midnight still counts afterwards, and the player keeps the spin of the new day.
  Object.assign(account.wheel, { day: dayOf() - 1, spins: 1, slot: 3 });
  assert.equal(hasSpins(account), true);
  rewardSpin({ reward_slot_id: 3 }, { account });
  assert.deepEqual([account.balances.zc, showWheel(account, '').free.spin_left], [2510, 1]);
});

it('counts races towards missions and achievements, and pays each once', async () => {
  const missions = async () => (await ask('get_missions', { mission_type: 0 })).missions;
  const achievement = async () => (await ask('get_missions', { mission_type: 1 })).achievements[0];
  const drive = async () => {
    await ask('get_trainingmode', { unit_id: player.car });
    const request_id = randomUUID();
    // the client repeats the request because the reply got lost
    for (const again of [1, 2]) assert.equal((await ask('trainingmode_result', { type: 1, position: 4, request_id })).response_code, 1, `${again}`);
  };
  for (let i = 0; i < 5; i += 1) await drive();
  assert.deepEqual([(await achievement()).btn_status, (await achievement()).cur], [1, 5]);
  for (const one of await missions()) assert.equal(one.btn_status, one.c_progress < one.t_progress ? 1 : 2, one.mission);

  await give({ 'done.races': 8 }); // enough for all of today's missions that ask for races
  const before = await balances();
  const done = (await missions()).filter(({ btn_status }) => btn_status === 2);
  for (const { trans_id } of done) for (const again of [1, 2]) assert.equal((await ask('claim_ut', { transaction_id: trans_id, claim_s: 2 })).response_code, 1, `${trans_id} ${again}`);
  const { trans_id, level } = await achievement();
  await ask('claim_ut', { transaction_id: trans_id, claim_s: 5 });
  const paid = done.reduce((sum, { ut_bonus }) => sum + ut_bonus, 0);
  assert.deepEqual(await balances(), [before[0] + paid + 100, before[1] + 1]);
  assert.deepEqual([(await achievement()).level, (await achievement()).btn_status], [level + 1, 0]);
  assert.ok((await missions()).every(({ btn_status }) => btn_status !== 2));
  assert.equal((await ask('claim_ut', { transaction_id: 'mission-1-1', claim_s: 2 })).response_code, 0);
});

it('counts what was driven, and places only of those who came home', () => {
  const counted = (race) => {
    const account = { claims: {} };
    raceDriven(account, { mode: 1, event: 1, track: 'QUAY', place: 2, racers: 5, ...race });
    showMissions(account);
    return Object.fromEntries(Object.entries(account.tallies).filter(([, count]) => count > 0));
  };
  const home = { races: 1, podiums: 1 };
  assert.deepEqual(counted({ place: 1, isHome: false, scores: [0, 0, 100] }), {}, 'stood still');
  assert.deepEqual(counted({ place: 1, isHome: false, scores: [40, 5, 0] }), { drift: 40, air: 5 }, 'ran out of time');
  assert.deepEqual(counted({ scores: [0, 0, 90] }), { ...home, online: 1, clean: 90 });
  assert.deepEqual(counted({ scores: [60, 9, 0] }), { ...home, online: 1, drift: 60, air: 9 });
  assert.deepEqual(counted({ mode: 5, scores: [0, 0, 100] }), { ...home, online: 1 }, 'out of an elimination');
  assert.deepEqual(counted({ mode: 0 }), home, 'alone');
});
