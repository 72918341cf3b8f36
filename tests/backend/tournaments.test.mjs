// Tests tournaments with real accounts and a simulated clock.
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

const tournamentId = 8;
const fee = 100; // ZC
const startTournament = (secondsToStart, duration) => {
  tournaments.reschedule(tournamentId, secondsToStart, duration);
  return currentRound();
};
const currentRound = () => tournaments.currentRounds().find(({ event }) => event.id === tournamentId);

const createPlayer = (name) => Object.assign(accounts.create({ email: `${name}@example.com` }), { nickname: name });
const drive = (account, round, rank, hasFinished = true) => reportRace(account, { event: round.id, rank, hasFinished });

const day = 86400; // seconds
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
  const balanceBefore = ann.balances.zc; // All new players have the same balance.
  const [secondsToStart, duration] = [120, 600];
  const round = startTournament(secondsToStart, duration);
  assert.equal(roundStateOf(round), roundStates.upcoming);

  // Register three players. Ann's client sends its request twice, but she pays the fee only once.
  for (const account of [ann, ann, ben, cem]) assert.equal(tournaments.register(account, round), undefined);
  const balanceAfterFee = balanceBefore - fee;
  assert.deepEqual([ann.balances.zc, ben.balances.zc], [balanceAfterFee, balanceAfterFee], 'the fee is taken once');
  const event = events.find(round.id);
  assert.match(tournaments.refusal(ann, event), /not started/);

  // A win gives 10 points, and the second rank gives 6.
  wait(secondsToStart + 10);
  assert.equal(roundStateOf(round), roundStates.live);
  assert.equal(tournaments.refusal(ann, event), undefined);
  drive(ann, round, 2);
  drive(ben, round, 1);
  drive(ann, round, 2);
  for (const account of [ann, cem]) drive(account, round, 1, false); // Racers who don't finish get no points.
  const table = tournaments.tableOf(round.id).map(({ name, entry: { points, races } }) => ({ name, points, races }));
  const expectedTable = [{ name: 'Ann', points: 12, races: 3 }, { name: 'Ben', points: 10, races: 1 }];
  assert.deepEqual(table, expectedTable, 'players without points are not in the table');

  // The tournament ends while a race is still running. This race still counts.
  isRaceRunning = true;
  wait(duration);
  assert.match(tournaments.refusal(ann, event), /over/);
  tournaments.payPrizes(ann);
  drive(ben, round, 1); // Ben now has more points than Ann.
  isRaceRunning = false;
  wait(5 * day); // players can return much later
  for (const account of [ann, ann, ben]) tournaments.payPrizes(account); // Ann's entry is deleted before Ben returns
  const [firstPrize, secondPrize] = event.table;
  assert.equal(ben.balances.zc, balanceAfterFee + firstPrize);
  assert.equal(ann.balances.zc, balanceAfterFee + secondPrize, 'the prize is paid once');
  assert.match(ben.messages.at(-1).title, /600 ZC/);
});

it('a player cannot register late, without enough money or as a guest, and cannot race without registering', () => {
  const latePlayer = createPlayer('Cem');
  const endedRound = currentRound(); // The previous test has ended this round.
  assert.match(tournaments.register(latePlayer, endedRound), /over/);
  const endingRound = startTournament(0, 20);
  assert.match(tournaments.register(latePlayer, endingRound), /about to end/);

  const upcomingRound = startTournament(60, 60);
  const poorPlayer = createPlayer('Dan');
  poorPlayer.balances.zc = fee - 1;
  assert.match(tournaments.register(poorPlayer, upcomingRound), /afford/);
  assert.equal(poorPlayer.balances.zc, fee - 1);
  assert.match(tournaments.refusal(poorPlayer, events.find(upcomingRound.id)), /not registered/);

  const guest = accounts.create({ guestDevice: 'phone' });
  assert.match(tournaments.register(guest, upcomingRound), /Register/);
});

it("lists a player's running tournaments first, and then those that are over, the latest first", () => {
  const eve = createPlayer('Eve');
  // Starts a tournament and registers the player. Returns its id.
  const enterTournament = (duration) => {
    const round = startTournament(0, duration);
    tournaments.register(eve, round);
    wait(200);
    return round.id;
  };
  const overFirst = enterTournament(60);
  const overLater = enterTournament(120);
  const running = enterTournament(6000);

  const listedIds = tournaments.roundsOf(eve).map(({ id }) => id);

  assert.deepEqual(listedIds, [running, overLater, overFirst]);
});
