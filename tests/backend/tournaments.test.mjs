// Tests tournaments with real accounts and a simulated clock. It is run by RaceServerTest.cpp, or directly:
//   node --test tests/backend/tournaments.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it, mock } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import { raceDriven } from '../../backend/driven.mjs';
import { Events } from '../../backend/race/events.mjs';
import { stateOf, states, Tournaments } from '../../backend/tournaments.mjs';

const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-tournaments-'));
const accounts = new Accounts(data);
const events = new Events();
let isRaced = false;
const tournaments = new Tournaments(accounts, events, () => isRaced);
const player = (name) => Object.assign(accounts.create({ email: `${name}@example.com` }), { nickname: name });
const drive = (account, round, place, isHome = true) => raceDriven(account, { event: round.id, place, isHome });
const harbour = 8; // costs 100 ZC

let now = Date.UTC(2026, 5, 1, 12);
before(() => mock.method(Date, 'now', () => now));
after(() => {
  mock.restoreAll();
  fs.rmSync(data, { recursive: true, force: true });
});
const pass = (seconds) => (now += seconds * 1000);

it('a tournament from its registration to its purse', () => {
  tournaments.reschedule(harbour, 120, 600);
  const [ann, ben, cem] = [player('Ann'), player('Ben'), player('Cem')];
  const round = tournaments.current().find(({ event }) => event.id === harbour);
  assert.equal(stateOf(round), states.coming);

  for (const account of [ann, ann, ben, cem]) assert.equal(tournaments.register(account, round), undefined);
  assert.deepEqual([ann.balances.zc, ben.balances.zc], [900, 900], 'the fee is taken once');
  const event = events.find(round.id);
  assert.match(tournaments.refusal(ann, event), /not started/);

  pass(130);
  assert.equal(stateOf(round), states.live);
  assert.equal(tournaments.refusal(ann, event), undefined);
  drive(ann, round, 2);
  drive(ben, round, 1);
  drive(ann, round, 2);
  for (const account of [ann, cem]) drive(account, round, 1, false); // they didn't finish
  assert.deepEqual(tournaments.table(round.id).map(({ account, entry }) => [account.nickname, entry.points, entry.races]), [['Ann', 12, 3], ['Ben', 10, 1]], 'nobody wins a purse without points');

  isRaced = true; // a race that began just before the end
  pass(600);
  assert.match(tournaments.refusal(ann, event), /over/);
  tournaments.settle(ann);
  drive(ben, round, 1);
  isRaced = false;
  pass(5 * 86400); // players can return much later
  for (const account of [ann, ann, ben]) tournaments.settle(account); // Ann's entry is deleted before Ben returns
  assert.deepEqual([ann.balances.zc, ben.balances.zc], [900 + event.table[1], 900 + event.table[0]], 'the purse is paid once, and after the last race');
  assert.match(ben.messages.at(-1).title, /600 ZC/);
});

it('who cannot take part', () => {
  const round = tournaments.current().find(({ event }) => event.id === harbour);
  assert.match(tournaments.register(player('Cem'), round), /over/);
  tournaments.reschedule(harbour, 0, 20);
  assert.match(tournaments.register(player('Cem'), tournaments.current().find(({ event }) => event.id === harbour)), /about to end/);
  tournaments.reschedule(harbour, 60, 60);
  const next = tournaments.current().find(({ event }) => event.id === harbour);
  const poor = player('Dan');
  poor.balances.zc = 99;
  assert.match(tournaments.register(poor, next), /afford/);
  assert.equal(poor.balances.zc, 99);
  assert.match(tournaments.register(accounts.create({ guestDevice: 'phone' }), next), /Register/);
  assert.match(tournaments.refusal(poor, events.find(next.id)), /not registered/);
});

it('lists what runs, then what is over, the latest first', () => {
  const eve = player('Eve');
  const ends = [];
  for (const lasts of [60, 120, 6000]) {
    tournaments.reschedule(harbour, 0, lasts);
    const round = tournaments.current().find(({ event }) => event.id === harbour);
    tournaments.register(eve, round);
    ends.push(round.end);
    pass(200);
  }
  assert.deepEqual(tournaments.own(eve).map(({ end }) => end), [ends[2], ends[1], ends[0]]);
});
