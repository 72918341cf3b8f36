// Tests daily gifts, the spin wheel, missions and achievements. The server may pay each reward only once.
//   node --test tests/backend/rewards.test.mjs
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
const [refused, accepted] = [0, 1]; // values of response_code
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
  const claimGift = (requestId) => ask('claim_daily_rewards', { request_id: requestId });
  const getWeek = async () => {
    const { claim, show_ad: showAd, data: gifts } = (await ask('get_dailyrewards')).daily_rewards;
    return { canClaim: claim === 'Y', canWatchAd: showAd === 'Y', gifts };
  };
  const setClaimedGifts = (count, daysAgo) => changeAccount({ daily: JSON.stringify([count, daysAgo]) });
  const today = 2; // value of `r_status` for the gift that the player can claim today
  const balancesBefore = await getBalances();

  // Claim the first gift of 300 ZC. The client sends the request twice.
  const replies = await Promise.all([claimGift('lost'), claimGift('lost')]);
  assert.deepEqual(replies.map((reply) => reply.response_code), [accepted, accepted], 'a repeated request gets the same reply');
  assert.equal(replies[0].coin_bal.zc_balance, balancesBefore.zc, 'the balance is without the gift, because the client adds it');
  assert.equal((await getBalances()).zc, balancesBefore.zc + 300);
  assert.equal((await claimGift('more')).response_code, refused);
  assert.equal((await getWeek()).canClaim, false);

  // The player has missed one day.
  await setClaimedGifts(3, 2);
  const weekWithMissedDay = await getWeek();
  assert.equal(weekWithMissedDay.canClaim, false);
  assert.equal(weekWithMissedDay.canWatchAd, true);
  assert.match((await claimGift('early')).msg, /missed/);
  const replyToAd = await ask('ad_rewards', { source: 'daily_login_reward', reward: 'retain_day' });
  assert.equal(replyToAd.response_code, accepted);
  const continuedWeek = await getWeek();
  assert.equal(continuedWeek.canClaim, true);
  assert.equal(continuedWeek.gifts[2].btn, 'CLAIMED');
  assert.equal(continuedWeek.gifts[3].r_status, today);

  // A new week begins with the first gift.
  const endedWeeks = [
    { name: 'two missed days', claimedGifts: 3, daysAgo: 3 },
    { name: 'all gifts claimed', claimedGifts: 7, daysAgo: 1 },
  ];
  for (const { name, claimedGifts, daysAgo } of endedWeeks) {
    await setClaimedGifts(claimedGifts, daysAgo);
    const newWeek = await getWeek();
    assert.equal(newWeek.canClaim, true, name);
    assert.equal(newWeek.gifts[0].r_status, today, name);
  }
});

it('the spin wheel pays the slot that was drawn, once, and draws again after a free spin, which the client does not report', async () => {
  const { free: firstWheel } = await ask('get_wheel_data');
  assert.equal(firstWheel.spin_left, 1);
  const wrongSlot = (firstWheel.reward_slot_id + 1) % 8;
  assert.equal((await ask('update_wheel_result', { reward_slot_id: wrongSlot, spin_type: 0 })).response_code, refused);

  const [freeSpinSlot, coinSlot] = [7, 3];
  const slotCoins = 1000; // ZC
  const account = {
    cars: [],
    balances: { zc: 10, li: 0, earnedQp: 0, marketQp: 0 },
    wheel: { day: dayOf(), spins: 1, watched: 0, slot: freeSpinSlot, isShown: false },
  };
  const getWheel = () => showWheel(account, '').free;
  // Reports a spin to this slot. Returns the reply, and how many ZC the player has got.
  const spin = (slot) => {
    const balanceBefore = account.balances.zc;
    const reply = rewardSpin({ reward_slot_id: slot }, { account });
    return { reply, balanceBefore, gain: account.balances.zc - balanceBefore };
  };

  // A free spin pays nothing. The server then draws another slot.
  assert.equal(getWheel().reward_slot_id, freeSpinSlot);
  assert.equal(spin(freeSpinSlot).reply.response_code, refused, 'a free spin pays nothing');
  assert.notEqual(getWheel().reward_slot_id, freeSpinSlot);

  // The slot with coins pays them at once.
  account.wheel.slot = coinSlot;
  const { reply, balanceBefore, gain } = spin(coinSlot);
  assert.equal(gain, slotCoins);
  assert.equal(reply.coin_bal.zc_balance, balanceBefore, 'the balance in the reply is without the coins');

  // After many spins without winning the car, the next spin wins the car. Later, the same slot pays coins.
  Object.assign(account, { spinsForCar: 99, wheel: undefined });
  const carSlot = getWheel().reward_slot_id;
  assert.equal(spin(carSlot).gain, 0);
  assert.equal(account.cars.length, 1);
  Object.assign(account.wheel, { spins: 1, slot: carSlot });
  assert.equal(spin(carSlot).gain, 500);
  assert.equal(account.cars.length, 1);
  const { spin_left: spinsLeft, show_ad: canWatchAd } = getWheel();
  assert.deepEqual({ spinsLeft, canWatchAd }, { spinsLeft: 0, canWatchAd: 'Y' });

  // A spin that began before midnight still counts afterwards, and the player keeps the spin of the new day.
  Object.assign(account.wheel, { day: dayOf() - 1, spins: 1, slot: coinSlot });
  assert.equal(hasSpins(account), true);
  assert.equal(spin(coinSlot).gain, slotCoins);
  assert.equal(getWheel().spin_left, 1);
});

it('races count towards missions and achievements, and each reward is paid once', async () => {
  const [inProgress, canClaim] = [1, 2]; // states of a mission's button
  const getMissions = async () => (await ask('get_missions', { mission_type: 0 })).missions;
  // Returns the achievement that counts finished races.
  const getAchievement = async () => (await ask('get_missions', { mission_type: 1 })).achievements[0];
  // The client sends each of these requests twice, as if the reply got lost.
  const sendTwice = async (endpoint, fields) => {
    for (const attempt of [1, 2]) {
      const reply = await ask(endpoint, fields);
      assert.equal(reply.response_code, accepted, `${endpoint} ${attempt}`);
    }
  };
  const drive = async () => {
    await ask('get_trainingmode', { unit_id: player.car });
    await sendTwice('trainingmode_result', { type: 1, position: 4, request_id: randomUUID() });
  };
  const [missionReward, achievementReward] = [2, 5]; // kinds of rewards; values of the field `claim_s`

  // Five races complete the first stage of the achievement, and some of the missions.
  for (let i = 0; i < 5; i += 1) await drive();
  const firstStage = await getAchievement();
  assert.deepEqual([firstStage.btn_status, firstStage.cur], [1, 5]);
  for (const mission of await getMissions()) {
    const isCompleted = mission.c_progress >= mission.t_progress;
    assert.equal(mission.btn_status, isCompleted ? canClaim : inProgress, mission.mission);
  }

  // Claim all rewards.
  await changeAccount({ 'done.races': 8 }); // Eight races complete all of today's missions that count races.
  const balancesBefore = await getBalances();
  const completedMissions = (await getMissions()).filter(({ btn_status }) => btn_status === canClaim);
  for (const { trans_id: id } of completedMissions) await sendTwice('claim_ut', { transaction_id: id, claim_s: missionReward });
  await ask('claim_ut', { transaction_id: firstStage.trans_id, claim_s: achievementReward });

  const missionCoins = completedMissions.reduce((sum, mission) => sum + mission.ut_bonus, 0);
  const stageRewards = { zc: 100, li: 1 };
  const expectedBalances = { zc: balancesBefore.zc + missionCoins + stageRewards.zc, li: balancesBefore.li + stageRewards.li };
  assert.deepEqual(await getBalances(), expectedBalances);

  // Nothing is left to claim.
  const nextStage = await getAchievement();
  assert.deepEqual([nextStage.level, nextStage.btn_status], [firstStage.level + 1, 0]);
  assert.ok((await getMissions()).every(({ btn_status }) => btn_status !== canClaim));
  const replyToOldMission = await ask('claim_ut', { transaction_id: 'mission-1-1', claim_s: missionReward });
  assert.equal(replyToOldMission.response_code, refused);
});

it('missions and their rewards stay while the date is too early, and a date that was too late only delays them by a day', (test) => {
  const dayLength = 24 * 60 * 60 * 1000; // milliseconds
  const today = 20_000 * dayLength;
  const account = { claims: {} };
  const completedMissionsOn = (time) => {
    test.mock.timers.setTime(time);
    return completeAndDescribeMissions(account).missions.filter(({ c_progress, t_progress }) => c_progress === t_progress).length;
  };
  test.mock.timers.enable({ apis: ['Date'], now: today });
  for (let i = 0; i < 8; i += 1) reportRace(account, { mode: 0, event: 1, track: 'QUAY', rank: 9, racerCount: 9 });

  const completedToday = completedMissionsOn(today);
  const rewards = { ...account.claims };
  assert.ok(completedToday > 0);
  for (const earlierTime of [today - dayLength, 0, today]) {
    assert.equal(completedMissionsOn(earlierTime), completedToday);
    assert.deepEqual(account.claims, rewards);
  }

  // This time, the first date is wrong.
  completedMissionsOn(today + 1000 * dayLength);
  reportRace(account, { mode: 0, event: 1, track: 'QUAY', rank: 9, racerCount: 9 });
  completedMissionsOn(today);
  const wrongDay = account.missions.day;
  completedMissionsOn(today + dayLength);
  assert.notEqual(account.missions.day, wrongDay);
});

it('scores count also in races that the player has not finished, but ranks and clean driving do not', () => {
  const talliesAfter = (race) => {
    const account = { claims: {} };
    reportRace(account, { mode: 1, event: 1, track: 'QUAY', rank: 2, racerCount: 5, ...race });
    completeAndDescribeMissions(account);
    return Object.fromEntries(Object.entries(account.tallies).filter(([, count]) => count > 0));
  };
  const finished = { races: 1, podiums: 1 }; // A player who finishes second gets these counts.
  const timedOut = { rank: 1, hasFinished: false };
  const [elimination, singlePlayer] = [5, 0]; // modes
  const cases = [
    { name: 'stood still', race: { ...timedOut, scores: { drift: 0, airborne: 0, clean: 100 } }, tallies: {} },
    { name: 'ran out of time', race: { ...timedOut, scores: { drift: 40, airborne: 5, clean: 0 } }, tallies: { drift: 40, air: 5 } },
    { name: 'drove cleanly', race: { scores: { drift: 0, airborne: 0, clean: 90 } }, tallies: { ...finished, online: 1, clean: 90 } },
    { name: 'drifted', race: { scores: { drift: 60, airborne: 9, clean: 0 } }, tallies: { ...finished, online: 1, drift: 60, air: 9 } },
    { name: 'elimination', race: { mode: elimination, scores: { drift: 0, airborne: 0, clean: 100 } }, tallies: { ...finished, online: 1 } },
    { name: 'single-player race', race: { mode: singlePlayer }, tallies: finished },
  ];
  for (const { name, race, tallies } of cases) assert.deepEqual(talliesAfter(race), tallies, name);
});
