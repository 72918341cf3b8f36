// Tests leaderboards, referral codes and reports with real accounts. It is run by RaceServerTest.cpp, or directly:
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
import { Tournaments } from '../../backend/tournaments.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-people-'));
const accounts = new Accounts(dataFolder);
const events = new Events();
const tournaments = new Tournaments(accounts, events);
const races = { tournaments, leaderboards: new Leaderboards(accounts, tournaments) };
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

// Finishes a race against computer opponents, who are ranked in this order.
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

  for (const rank of [1, 1, 1]) guest.drive(rank);
  for (const rank of [5, 5, 5]) ben.drive(rank);
  ben.drive(1, { hasFinished: false });
  for (const rank of [1, 1, 2]) ann.drive(rank);
  for (const rival of rivals) for (const rank of [1, 1]) rival.drive(rank);

  const board = await getBoard(ben);
  const topThree = board.winners.slice(0, 3).map(({ n, s, r_v }) => ({ name: n, points: s, prize: r_v }));
  assert.deepEqual(topThree, [
    { name: 'Ava', points: '40', prize: '300' }, // a computer opponent
    { name: 'Ann', points: '26', prize: '200' },
    { name: 'Dev', points: '24', prize: '150' },
  ]);
  assert.deepEqual([board.current_player.p, board.current_player.s, board.current_player.r_v], [18, '3', '']);
  assert.deepEqual(board.position_list.map(({ p: rank }) => rank), [9, 10, 11, 12, 13, 14, 15, 16, 17, 18]);
  assert.equal((await getBoard(ann, { mode: '2' })).winners[0].r_t, 'QP');
  assert.equal((await getBoard(ann, { lb_id: '5' })).lb.n, 'ELIMINATION');

  // the next day
  now += day;
  const balanceBefore = ann.account.balances.zc;
  for (let i = 0; i < 2; i += 1) assert.deepEqual((await getBoard(ben)).winners, [], 'the new leaderboard is empty');
  assert.equal(ann.account.balances.zc, balanceBefore + 200, 'the prize is paid once');
  const yesterday = (await getBoard(ann)).event_names.find(({ event_name, t_state }) => event_name === 'QUICK RACE' && t_state === 3);
  const yesterdaysId = String(yesterday.event_id);
  assert.equal((await getBoard(ann, { lb_id: yesterdaysId })).winners[1].n, 'Ann');
  assert.equal(ann.account.messages.at(-1).action.data.s, yesterdaysId, 'the message about the prize opens this leaderboard');

  // A guest who registers later gets the prize, too.
  Object.assign(guest.account, { email: 'gus@example.com', guestDevice: '' });
  const { zc: guestBalance } = guest.account.balances;
  const [, second] = (await getBoard(guest, { lb_id: yesterdaysId })).winners;
  assert.deepEqual([second.n, second.r_v, guest.account.balances.zc], ['Gus', '200', guestBalance + 200]);
});

it('a tournament stays on the leaderboards of its players after the end, and its prize is paid when they open it', async () => {
  const dan = createPlayer('Dan');
  tournaments.reschedule(7, 0, 60);
  const round = tournaments.currentRounds().find(({ event }) => event.id === 7);
  tournaments.register(dan.account, round);
  dan.drive(1, { event: round.id });
  const { zc: balanceBefore } = dan.account.balances;

  now += day;
  const { lb, coin_bal: { zc_balance: balance } } = await dan.ask('get_leaderboard', { lb_id: String(round.id), lb_type: '0', mode: '1' });

  assert.deepEqual([lb.n, balance], ['CITY CUP', balanceBefore + round.event.table[0]]);
});

// ---- referral codes and reports ----

it('a player can redeem the code of another player once, and both can claim the bonus once', async () => {
  const [host, friend] = [createPlayer('Hana'), createPlayer('Finn')];
  const codeOf = async (player) => (await player.ask('get_myreferraldetails')).r_code;
  for (const wrongCode of ['', 'NOBODY', await codeOf(friend)])
    assert.equal((await friend.ask('redeem_referralcode', { r_code: wrongCode })).response_code, 0, wrongCode);

  const code = ` ${(await codeOf(host)).toLowerCase()} `;
  for (let i = 0; i < 2; i += 1) await friend.ask('redeem_referralcode', { r_code: code });

  for (const { player, friendCount } of [{ player: host, friendCount: '1' }, { player: friend, friendCount: '0' }]) {
    const { c_bonus: bonus, r_count, trans_id } = await player.ask('get_myreferraldetails');
    assert.deepEqual([bonus, r_count], [250, friendCount]);
    for (let i = 0; i < 2; i += 1) {
      const reply = await player.ask('claim_ut', { transaction_id: trans_id, claim_s: '1' });
      assert.notEqual(reply.response_code, 0);
    }
    assert.equal(player.account.balances.zc, 1250);
  }
});

it('a report is stored in the account of the reported player, and refused if there is no such player or it is the reporter', async () => {
  const [ida, mallory] = [createPlayer('Ida'), createPlayer('Mallory')];
  // the client's JSON contains spaces and quotation marks
  const reportOf = (key) => ` {"token": ${JSON.stringify(key)},"race_id":"1","msg": "rams \\"all\\"","type": "2" }`;
  const report = (key) => ida.ask('report_player', { report: reportOf(key) });

  assert.notEqual((await report(`p-${mallory.account.number}`)).response_code, 0);
  assert.equal(JSON.parse(mallory.account.reports[0].text).msg, 'rams "all"');

  for (const wrongKey of ['p-1', `p-${ida.account.number}`, null]) assert.equal((await report(wrongKey)).response_code, 0);
});
