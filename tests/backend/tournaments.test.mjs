// Tests tournaments with real accounts and a simulated clock. It is run by RaceServerTest.cpp, or directly:
//   node --test tests/backend/tournaments.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it, mock } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import { reportRace } from '../../backend/finishedRaces.mjs';
import { Events } from '../../backend/race/events.mjs';
import { roundStateOf, roundStates, Tournaments } from '../../backend/tournaments.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-tournaments-'));
const accounts = new Accounts(dataFolder);
const events = new Events();
let isRaceRunning = false;
const tournaments = new Tournaments(accounts, events, () => isRaceRunning);

const tournamentId = 8; // costs 100 ZC
const startTournament = (secondsToStart, duration) => {
  tournaments.reschedule(tournamentId, secondsToStart, duration);
  return currentRound();
};
const currentRound = () => tournaments.currentRounds().find(({ event }) => event.id === tournamentId);

const createPlayer = (name) => Object.assign(accounts.create({ email: `${name}@example.com` }), { nickname: name });
const drive = (account, round, rank, hasFinished = true) => reportRace(account, { event: round.id, rank, hasFinished });

let now = Date.UTC(2026, 5, 1, 12);
const wait = (seconds) => {
  now += seconds * 1000;
};
before(() => mock.method(Date, 'now', () => now));
after(() => {
  mock.restoreAll();
  fs.rmSync(dataFolder, { recursive: true, force: true });
});

it('a tournament takes the fee once, counts only its own races, and pays the prizes once after the last race', () => {
  const [ann, ben, cem] = [createPlayer('Ann'), createPlayer('Ben'), createPlayer('Cem')];
  const round = startTournament(120, 600);
  assert.equal(roundStateOf(round), roundStates.upcoming);

  // registration, which Ann's client repeats
  for (const account of [ann, ann, ben, cem]) assert.equal(tournaments.register(account, round), undefined);
  assert.deepEqual([ann.balances.zc, ben.balances.zc], [900, 900], 'the fee is taken once');
  const event = events.find(round.id);
  assert.match(tournaments.raceRefusalFor(ann, event), /not started/);

  // races
  wait(130);
  assert.equal(roundStateOf(round), roundStates.live);
  assert.equal(tournaments.raceRefusalFor(ann, event), undefined);
  drive(ann, round, 2);
  drive(ben, round, 1);
  drive(ann, round, 2);
  for (const account of [ann, cem]) drive(account, round, 1, false);
  const table = tournaments.tableOf(round.id).map(({ account, entry }) => [account.nickname, entry.points, entry.races]);
  assert.deepEqual(table, [['Ann', 12, 3], ['Ben', 10, 1]], 'players without points are not in the table');

  // the end, with a race that began just before it
  isRaceRunning = true;
  wait(600);
  assert.match(tournaments.raceRefusalFor(ann, event), /over/);
  tournaments.payPrizes(ann);
  drive(ben, round, 1);
  isRaceRunning = false;
  wait(5 * 86400); // players can return much later
  for (const account of [ann, ann, ben]) tournaments.payPrizes(account); // Ann's entry is deleted before Ben returns
  const [firstPrize, secondPrize] = event.table;
  const expectedBalances = [900 + secondPrize, 900 + firstPrize];
  assert.deepEqual([ann.balances.zc, ben.balances.zc], expectedBalances, 'the prizes are paid once, and include the last race');
  assert.match(ben.messages.at(-1).title, /600 ZC/);
});

it('a player cannot register late, without enough money or as a guest, and cannot race without registering', () => {
  const cem = createPlayer('Cem');
  assert.match(tournaments.register(cem, currentRound()), /over/);
  assert.match(tournaments.register(cem, startTournament(0, 20)), /about to end/);

  const upcomingRound = startTournament(60, 60);
  const poorPlayer = createPlayer('Dan');
  poorPlayer.balances.zc = 99;
  assert.match(tournaments.register(poorPlayer, upcomingRound), /afford/);
  assert.equal(poorPlayer.balances.zc, 99);
  assert.match(tournaments.raceRefusalFor(poorPlayer, events.find(upcomingRound.id)), /not registered/);

  const guest = accounts.create({ guestDevice: 'phone' });
  assert.match(tournaments.register(guest, upcomingRound), /Register/);
});

it("lists a player's running tournaments first, and then those that are over, the latest first", () => {
  const eve = createPlayer('Eve');
  const endTimes = [];
  for (const duration of [60, 120, 6000]) {
    const round = startTournament(0, duration);
    tournaments.register(eve, round);
    endTimes.push(round.end);
    wait(200);
  }

  const listedEndTimes = tournaments.roundsOf(eve).map(({ end }) => end);

  assert.deepEqual(listedEndTimes, [endTimes[2], endTimes[1], endTimes[0]]);
});
