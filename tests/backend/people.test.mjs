// Tests leaderboards, referral codes and reports with real accounts. It is run by RaceServerTest.cpp, or directly:
//   node --test tests/backend/people.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it, mock } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import people from '../../backend/endpoints/people.mjs';
import player from '../../backend/endpoints/player.mjs';
import { Leaderboards } from '../../backend/leaderboards.mjs';
import { makeBot } from '../../backend/race/bots.mjs';
import { Events } from '../../backend/race/events.mjs';
import { settle } from '../../backend/race/results.mjs';
import { Seat } from '../../backend/race/seat.mjs';
import { Tournaments } from '../../backend/tournaments.mjs';

const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-people-'));
const accounts = new Accounts(data);
const events = new Events();
const tournaments = new Tournaments(accounts, events);
const races = { tournaments, leaderboards: new Leaderboards(accounts, tournaments) };
const join = (name, how = { email: `${name}@example.com` }) => {
  const account = Object.assign(accounts.create(how), { nickname: name });
  const token = accounts.login(account, name, true);
  const ask = (endpoint, form = {}) => (people[endpoint] ?? player[endpoint])(form, { accounts, races, headers: { authorization: token } });
  // Finishes a race against computer opponents, who are ranked in this order.
  const drive = (place, { event = 1, isHome = true } = {}) => {
    const seats = ['Ava', 'Dev', 'Elif', 'Ivo'].map((driver) => makeBot(driver, account.cars));
    seats.splice(place - 1, 0, new Seat({ account, name, car: account.cars[0] }));
    for (const [i, seat] of seats.entries()) Object.assign(seat, { startedAt: now, distance: 2000, finish: isHome || seat.isBot ? 90 + i : undefined });
    settle({ event: events.find(event), seats, eliminated: [], track: { title: 'QUAY NOON' }, raceLength: 2000, goAt: now }, accounts);
    now += 1000;
  };
  return { account, ask, drive };
};

let now = Date.UTC(2026, 5, 3, 12); // a Wednesday
before(() => mock.method(Date, 'now', () => now));
after(() => {
  mock.restoreAll();
  fs.rmSync(data, { recursive: true, force: true });
});

it('a day on the leaderboard, from the races to the prize', async () => {
  const [ann, ben, guest] = [join('Ann'), join('Ben'), join('Gus', { guestDevice: 'phone' })];
  const rivals = Array.from({ length: 12 }, (_, i) => join(`Rival ${i}`));
  const board = (who, fields) => who.ask('api/get_leaderboard', { lb_id: '0', lb_type: '0', mode: '1', ...fields });
  assert.deepEqual((await board(ann)).winners, []);

  for (const place of [1, 1, 1]) guest.drive(place);
  for (const place of [5, 5, 5]) ben.drive(place);
  ben.drive(1, { isHome: false });
  for (const place of [1, 1, 2]) ann.drive(place);
  for (const rival of rivals) for (const place of [1, 1]) rival.drive(place);

  const seenByBen = await board(ben);
  assert.deepEqual(seenByBen.winners.slice(0, 3).map(({ n, s, r_v }) => [n, s, r_v]), [['Ava', '40', '300'], ['Ann', '26', '200'], ['Dev', '24', '150']], 'drivers of the server stand there, too');
  assert.deepEqual([seenByBen.current_player.p, seenByBen.current_player.s, seenByBen.current_player.r_v], [18, '3', '']);
  assert.deepEqual(seenByBen.position_list.map(({ p }) => p), [9, 10, 11, 12, 13, 14, 15, 16, 17, 18]);
  assert.equal((await board(ann, { mode: '2' })).winners[0].r_t, 'QP');
  assert.equal((await board(ann, { lb_id: '5' })).lb.n, 'ELIMINATION');

  now += 86400_000;
  const before = ann.account.balances.zc;
  for (let i = 0; i < 2; i += 1) assert.deepEqual((await board(ben)).winners, [], 'a new day');
  assert.equal(ann.account.balances.zc, before + 200, 'the prize is paid once');
  const yesterday = (await board(ann)).event_names.find(({ event_name, t_state }) => event_name === 'QUICK RACE' && t_state === 3);
  assert.equal((await board(ann, { lb_id: String(yesterday.event_id) })).winners[1].n, 'Ann');
  assert.equal(ann.account.messages.at(-1).action.data.s, String(yesterday.event_id), 'its message leads there');
  Object.assign(guest.account, { email: 'gus@example.com', guestDevice: '' }); // the guest registers
  const { zc } = guest.account.balances;
  const [, second] = (await board(guest, { lb_id: String(yesterday.event_id) })).winners;
  assert.deepEqual([second.n, second.r_v, guest.account.balances.zc], ['Gus', '200', zc + 200]);
});

it('a tournament that is over stays on the leaderboard of who was in it, and is paid by then', async () => {
  const dan = join('Dan');
  tournaments.reschedule(7, 0, 60);
  const round = tournaments.current().find(({ event }) => event.id === 7);
  tournaments.register(dan.account, round);
  dan.drive(1, { event: round.id });
  const { zc } = dan.account.balances;
  now += 86400_000;
  const { lb, coin_bal: { zc_balance: balance } } = await dan.ask('api/get_leaderboard', { lb_id: String(round.id), lb_type: '0', mode: '1' });
  assert.deepEqual([lb.n, balance], ['CITY CUP', zc + round.event.table[0]]);
});

it('a code is redeemed once, and pays both', async () => {
  const [host, friend] = [join('Hana'), join('Finn')];
  const { r_code } = await host.ask('api/get_myreferraldetails');
  for (const wrong of ['', 'NOBODY', (await friend.ask('api/get_myreferraldetails')).r_code])
    assert.equal((await friend.ask('api/redeem_referralcode', { r_code: wrong })).response_code, 0, wrong);
  for (let i = 0; i < 2; i += 1) await friend.ask('api/redeem_referralcode', { r_code: ` ${r_code.toLowerCase()} ` });
  for (const [who, count] of [[host, '1'], [friend, '0']]) {
    const { c_bonus, r_count, trans_id } = await who.ask('api/get_myreferraldetails');
    assert.deepEqual([c_bonus, r_count], [250, count]);
    for (let i = 0; i < 2; i += 1) assert.notEqual((await who.ask('api/claim_ut', { transaction_id: trans_id, claim_s: '1' })).response_code, 0);
    assert.equal(who.account.balances.zc, 1250);
  }
});

it('a report is kept with whom it is about', async () => {
  const [ann, bad] = [join('Ida'), join('Mallory')];
  const about = (token) => ann.ask('api/report_player', { report: ` {"token": ${JSON.stringify(token)},"race_id":"1","msg": "rams \\"all\\"","type": "2" }` });
  assert.notEqual((await about(`p-${bad.account.number}`)).response_code, 0);
  assert.equal(JSON.parse(bad.account.reports[0].text).msg, 'rams "all"');
  for (const nobody of ['p-1', `p-${ann.account.number}`, null]) assert.equal((await about(nobody)).response_code, 0);
});
