// Tests leaderboards, referral codes and reports with real accounts.
//   node --test tests/backend/people.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it, mock } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import peopleEndpoints from '../../backend/endpoints/people.mjs';
import playerEndpoints from '../../backend/endpoints/player.mjs';
import { Leaderboards } from '../../backend/leaderboards.mjs';
import { makeBot } from '../../backend/race/bots.mjs';
import { Events } from '../../backend/race/events.mjs';
import { Racer } from '../../backend/race/racer.mjs';
import { payRewards } from '../../backend/race/results.mjs';
import { rewardFriendsAfterRaces } from '../../backend/referrals.mjs';
import { roundStates, Tournaments } from '../../backend/tournaments.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-people-'));
const accounts = new Accounts(dataFolder);
const events = new Events();
const tournaments = new Tournaments(accounts, events);
const races = { tournaments, leaderboards: new Leaderboards(accounts, tournaments) };
rewardFriendsAfterRaces(accounts);
const endpoints = { ...playerEndpoints, ...peopleEndpoints };

let now = Date.UTC(2026, 5, 3, 12); // a Wednesday
const day = 86400_000; // milliseconds
before(() => mock.method(Date, 'now', () => now));
after(() => {
  mock.restoreAll();
  fs.rmSync(dataFolder, { recursive: true, force: true });
});

// Creates a player. Returns { account, ask(endpoint, form), drive(rank, options) }.
function createPlayer(name, registration = { email: `${name}@example.com` }) {
  const account = Object.assign(accounts.create(registration), { nickname: name });
  const token = accounts.logIn(account, name);
  return {
    account,
    ask: (endpoint, form = {}) => endpoints[`api/${endpoint}`](form, { accounts, races, headers: { authorization: token } }),
    drive: (rank, options) => driveRace(account, rank, options),
  };
}

// Simulates a race against computer opponents, in which the player reaches this rank.
function driveRace(account, rank, { event = 1, hasFinished = true } = {}) {
  const racers = ['Ava', 'Dev', 'Elif', 'Ivo'].map((name) => makeBot(name, account.cars));
  racers.splice(rank - 1, 0, new Racer({ account, name: account.nickname, car: account.cars[0] }));
  for (const [i, racer] of racers.entries()) {
    const finishTime = hasFinished || racer.isBot ? 90 + i : undefined;
    Object.assign(racer, { startedAt: now, distance: 2000, finishTime });
  }
  const track = { title: 'QUAY NOON' };
  payRewards({ event: events.find(event), racers, eliminated: [], track, raceLength: 2000, clock: { startedAt: now } }, accounts);
  now += 1000;
}

// ---- leaderboards ----

it('the daily leaderboard ranks registered players and bots by points, and pays its prizes once on the next day', async () => {
  const [ann, ben, guest] = [createPlayer('Ann'), createPlayer('Ben'), createPlayer('Gus', { guestDevice: 'phone' })];
  const rivals = Array.from({ length: 12 }, (_, i) => createPlayer(`Rival ${i}`));
  const getBoard = (player, fields) => player.ask('get_leaderboard', { lb_id: '0', lb_type: '0', mode: '1', ...fields });
  assert.deepEqual((await getBoard(ann)).winners, []);

  // The five racers score 10, 6, 4, 2 and 1 points. The bots Ava, Dev, Elif and Ivo take the other ranks in this order.
  for (const rank of [1, 1, 1]) guest.drive(rank); // 30 points
  for (const rank of [5, 5, 5]) ben.drive(rank); // 3 points
  ben.drive(1, { hasFinished: false }); // no points; Ava has won all four races against Ben, and Dev came second
  for (const rank of [1, 1, 2]) ann.drive(rank); // 26 points
  for (const rival of rivals) for (const rank of [1, 1]) rival.drive(rank); // 20 points each

  // Check the leaderboard that Ben sees.
  const board = await getBoard(ben);
  const topThree = board.winners.slice(0, 3).map(({ n, s, r_v }) => ({ name: n, points: s, prize: r_v }));
  assert.deepEqual(topThree, [
    { name: 'Ava', points: '40', prize: '300' },
    { name: 'Ann', points: '26', prize: '200' },
    { name: 'Dev', points: '24', prize: '150' },
  ]);
  const { p: rankOfBen, s: pointsOfBen, r_v: prizeOfBen } = board.current_player;
  assert.deepEqual({ rankOfBen, pointsOfBen, prizeOfBen }, { rankOfBen: 18, pointsOfBen: '3', prizeOfBen: '' });
  const ranksAroundBen = board.position_list.map(({ p: rank }) => rank);
  assert.deepEqual(ranksAroundBen, [9, 10, 11, 12, 13, 14, 15, 16, 17, 18]);

  // Check the leaderboards for other periods and modes.
  const weeklyBoard = await getBoard(ann, { mode: '2' });
  assert.equal(weeklyBoard.winners[0].r_t, 'QP');
  const eliminationBoard = await getBoard(ann, { lb_id: '5' });
  assert.equal(eliminationBoard.lb.n, 'ELIMINATION');

  // One day later
  now += day;
  const balanceBefore = ann.account.balances.zc;
  for (let i = 0; i < 2; i += 1) assert.deepEqual((await getBoard(ben)).winners, [], 'the new leaderboard is empty');
  assert.equal(ann.account.balances.zc, balanceBefore + 200, 'the prize is paid once');
  const { event_names: listedBoards } = await getBoard(ann);
  const yesterday = listedBoards.find(({ event_id: id }) => id === board.lb.event_id);
  assert.equal(yesterday.t_state, roundStates.over, 'players who still have the old leaderboard open can load its final result');
  const yesterdaysId = String(yesterday.event_id);
  assert.equal((await getBoard(ann, { lb_id: yesterdaysId })).winners[1].n, 'Ann');
  assert.equal(ann.account.messages.at(-1).action.data.s, yesterdaysId, 'the message about the prize opens this leaderboard');

  // A guest who registers later gets the prize, too.
  Object.assign(guest.account, { email: 'gus@example.com', guestDevice: '' });
  const { zc: guestBalance } = guest.account.balances;
  const [, second] = (await getBoard(guest, { lb_id: yesterdaysId })).winners;
  assert.deepEqual([second.n, second.r_v], ['Gus', '200']);
  assert.equal(guest.account.balances.zc, guestBalance + 200);
});

it('a tournament stays on the leaderboards of its players after the end, and its prize is paid when they open it', async () => {
  const dan = createPlayer('Dan');
  const cityCup = 7;
  tournaments.reschedule(cityCup, 0, 60);
  const round = tournaments.currentRounds().find(({ event }) => event.id === cityCup);
  tournaments.register(dan.account, round);
  dan.drive(1, { event: round.id });
  const { zc: balanceBefore } = dan.account.balances;

  now += day;
  const { lb, coin_bal: { zc_balance: balance } } = await dan.ask('get_leaderboard', { lb_id: String(round.id), lb_type: '0', mode: '1' });

  const [firstPrize] = round.event.table;
  assert.equal(lb.n, 'CITY CUP');
  assert.equal(balance, balanceBefore + firstPrize);
});

// ---- referral codes and reports ----

it('a player can redeem the code of another player once, and both can claim the bonus once, the other player after a race', async () => {
  const [host, friend] = [createPlayer('Hana'), createPlayer('Finn')];
  const codeOf = async (player) => (await player.ask('get_myreferraldetails')).r_code;
  const redeem = (code) => friend.ask('redeem_referralcode', { r_code: code });
  for (const wrongCode of ['', 'NOBODY', await codeOf(friend)]) {
    assert.equal((await redeem(wrongCode)).response_code, 0, wrongCode);
  }

  const codeAsTyped = ` ${(await codeOf(host)).toLowerCase()} `;
  for (let i = 0; i < 2; i += 1) await redeem(codeAsTyped);
  friend.drive(5, { hasFinished: false });
  assert.equal((await host.ask('get_myreferraldetails')).c_bonus, 0, 'the friend has not finished a race');
  for (let i = 0; i < 2; i += 1) friend.drive(1);

  const expectedFriendCounts = [{ player: host, friendCount: '1' }, { player: friend, friendCount: '0' }];
  for (const { player, friendCount } of expectedFriendCounts) {
    const balanceBefore = player.account.balances.zc;
    const { c_bonus: bonus, r_count, trans_id } = await player.ask('get_myreferraldetails');
    assert.equal(bonus, 250);
    assert.equal(r_count, friendCount);
    for (let i = 0; i < 2; i += 1) {
      const reply = await player.ask('claim_ut', { transaction_id: trans_id, claim_s: '1' });
      assert.notEqual(reply.response_code, 0);
    }
    assert.equal(player.account.balances.zc, balanceBefore + bonus, 'the bonus is paid once');
  }
});

it('a report is stored in the account of the reported player, and refused if there is no such player or it is the reporter', async () => {
  const [ida, mallory] = [createPlayer('Ida'), createPlayer('Mallory')];
  const keyOf = (player) => `p-${player.account.number}`;
  // Like the client's reports, this JSON text contains spaces and quotation marks.
  const reportOf = (key) => ` {"token": ${JSON.stringify(key)},"race_id":"1","msg": "rams \\"all\\"","type": "2" }`;
  const report = (key) => ida.ask('report_player', { report: reportOf(key) });

  assert.notEqual((await report(keyOf(mallory))).response_code, 0);
  assert.equal(JSON.parse(mallory.account.reports[0].text).msg, 'rams "all"');

  for (const wrongKey of ['p-1', keyOf(ida), null]) {
    assert.equal((await report(wrongKey)).response_code, 0);
  }
});
