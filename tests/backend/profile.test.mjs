// Tests that a player's account is the same on every device, and that requests can be repeated. It is run by
// RaceServerTest.cpp, or directly:
//   node --test tests/backend/profile.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, it } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import accountEndpoints from '../../backend/endpoints/account.mjs';
import messageEndpoints from '../../backend/endpoints/messages.mjs';
import playerEndpoints from '../../backend/endpoints/player.mjs';
import textEndpoints from '../../backend/endpoints/texts.mjs';
import trainingEndpoints from '../../backend/endpoints/training.mjs';
import { reportRace } from '../../backend/finishedRaces.mjs';
import { sendMessage } from '../../backend/inbox.mjs';
import { Leaderboards } from '../../backend/leaderboards.mjs';
import { describeRecord } from '../../backend/profile.mjs';
import { Events } from '../../backend/race/events.mjs';
import { moveFiles } from '../../backend/records.mjs';
import { Tournaments } from '../../backend/tournaments.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-profile-'));
after(() => fs.rmSync(dataFolder, { recursive: true, force: true }));

const accounts = new Accounts(dataFolder);
const account = accounts.create({ email: 'ann@example.com' });
const tournaments = new Tournaments(accounts, new Events());
const races = {
  tournaments,
  leaderboards: new Leaderboards(accounts, tournaments),
  connectionDetails: () => ({}),
  unfinishedRaceOf: () => undefined,
  isRaceRunningWithout: () => false,
};

const endpoints = { ...accountEndpoints, ...messageEndpoints, ...playerEndpoints, ...textEndpoints, ...trainingEndpoints };
// Sends a request with this login token. Returns the reply.
const ask = (token, endpoint, form = {}, baseUrl = '') =>
  endpoints[`api/${endpoint}`](form, { accounts, races, baseUrl, data: dataFolder, headers: { authorization: token } });

// ---- several devices ----

it('settings that are changed on one device reach the next one, and a delayed change does not replace a later one', async () => {
  const phone = accounts.logIn(account, 'phone');
  const versionOn = async (device) => (await ask(device, 'get_dashboarddetails')).static.s;
  const change = (device, number, settings) => ask(device, 'update_gamesettings', { change: number, settings: JSON.stringify(settings) });
  const previousVersion = await versionOn(phone);

  await change(phone, 2, { s: 0, e_s: 0, c_c: 'layout' });
  await change(phone, 1, { s: 1 }); // this message was delayed
  const tablet = accounts.logIn(account, 'tablet');
  assert.notEqual(await versionOn(tablet), previousVersion);
  await change(tablet, 1, { m: 0 }); // this device didn't know the other changes

  const { settings } = await ask(tablet, 'get_gamesettings');
  assert.deepEqual(settings, { s: 0, m: 0, e_s: 0, t_c: 1, c_c: 'layout' });
});

it('texts with links to the backend get a new version when the port of the backend changes', async () => {
  const phone = accounts.logIn(account, 'phone');
  const versionsAt = async (baseUrl) => (await ask(phone, 'get_dashboarddetails', {}, baseUrl)).static;

  const [versions, newVersions] = [await versionsAt('http://127.0.0.1:40001'), await versionsAt('http://127.0.0.1:40002')];

  for (const text of ['s', 'h', 'c']) assert.notEqual(versions[text], newVersions[text]);
});

it('accounts can be moved to another folder, even after an earlier attempt was interrupted', () => {
  const [oldFolder, newFolder] = ['earlier', 'now'].map((name) => path.join(dataFolder, name));
  const oldAccounts = new Accounts(oldFolder);
  const [ann, ben] = ['ann', 'ben'].map((guestDevice) => oldAccounts.create({ guestDevice }));
  const token = oldAccounts.logIn(ann, 'ann');
  // The first attempt has moved only Ben's account, and Ben has played since.
  fs.cpSync(oldFolder, newFolder, { recursive: true });
  fs.rmSync(path.join(newFolder, 'accounts', `${ann.id}.json`));
  new Accounts(newFolder).changeMatching(({ id }) => id === ben.id, (changed) => (changed.nickname = 'Ben'));

  moveFiles(oldFolder, newFolder);

  const movedAccounts = new Accounts(newFolder);
  assert.equal(movedAccounts.findSession(token).account.id, ann.id);
  assert.equal(movedAccounts.find(({ id }) => id === ben.id).nickname, 'Ben');
  assert.equal(new Accounts(oldFolder).find(() => true), undefined);
});

// ---- deleting an account ----

it('deleting an account succeeds again if the client repeats the request because the reply got lost', async () => {
  const token = accounts.logIn(accounts.create({ guestDevice: 'lost' }), 'lost');

  for (let i = 0; i < 2; i += 1) {
    const reply = await ask(token, 'account_delete_confirm', { request_id: 'gone' });
    assert.equal(reply.msg, 'Your account has been deleted.');
  }
});

it('an account is not deleted if the player has cancelled the request before it arrives', async () => {
  const phone = accounts.logIn(account, 'phone');
  accounts.passwords.nextPassword = '123456';

  await ask(phone, 'get_currentut', { given_up: 'deletion' });
  await ask(phone, 'account_delete_request');
  const reply = await ask(phone, 'account_delete_confirm', { request_id: 'deletion', otp: '123456' });

  assert.equal(reply.response_code, 0);
  assert.ok(accounts.find((one) => one === account));
});

// ---- new players ----

it('the tutorial continues for a new player who closes the game after the first race', async () => {
  const newPlayer = accounts.create({ email: 'new@example.com' });
  newPlayer.onboarding = 'Y';
  const phone = accounts.logIn(newPlayer, 'new phone');

  await ask(phone, 'trainingmode_result', { type: '1', position: '1', request_id: 'first' });
  await ask(phone, 'check_logindetails');

  assert.equal((await ask(phone, 'get_dashboarddetails')).profile_details.onboarding, 'Y');
});

it('progress in the earlier game is rewarded once, also if the player then logs in to an existing account', async () => {
  const playAsGuest = (progress) => ask('', 'play_as_guest', { device_id: 'old phone', dn_data: progress });
  const balance = () => accounts.find(({ guestDevice }) => guestDevice === 'old phone').balances.zc;
  assert.equal((await playAsGuest('{}')).dn_claim_pop, 'N');
  const previousBalance = balance();
  for (let i = 0; i < 2; i += 1) assert.equal((await playAsGuest('{"data":{"bundleCode":9}}')).dn_claim_pop, 'Y');
  assert.equal(balance(), previousBalance + 500);

  // The existing account gets the reward when the player claims it.
  const existingAccount = accounts.create({ email: 'known@example.com' });
  const { token: guestToken } = await playAsGuest('{}');
  accounts.passwords.nextPassword = '123456';
  const login = { device_id: 'old phone', email_id: existingAccount.email };
  await ask(guestToken, 'guest_otp', login);
  const { token, dn_claim_pop } = await ask('', 'validate_otp', { ...login, otp: '123456' });
  assert.equal(dn_claim_pop, 'Y');
  const canClaim = async () => (await ask(token, 'check_logindetails')).dn_claim_pop;
  assert.equal(await canClaim(), 'Y', 'it is still announced if the previous reply got lost');
  for (let i = 0; i < 2; i += 1) assert.equal((await ask(token, 'dunemarr_claim')).coin_bal.zc_balance, 1500);
  assert.equal(await canClaim(), 'N');
});

// ---- the inbox ----

it('the next page of the inbox leaves no message out if messages were deleted in the meantime', async () => {
  const phone = accounts.logIn(account, 'phone');
  account.messages = Array.from({ length: 40 }, (_, i) => ({ msg_id: i + 1, is_read: 'N', action: { type: 'NONE' } }));

  const firstPage = await ask(phone, 'get_myinbox', { start_index: '' });
  assert.equal(firstPage.inbox_list[0].msg_id, 40);
  await ask(phone, 'update_messageread', { msg_id: '40', msg_status: 'D' });
  const secondPage = await ask(phone, 'get_myinbox', { start_index: firstPage.end_index });

  assert.equal(secondPage.inbox_list[0].msg_id, firstPage.inbox_list.at(-1).msg_id - 1);
});

it('a message with a reward can only be deleted after the reward is claimed, and is not removed to make room', async () => {
  const cem = accounts.create({ email: 'cem@example.com' });
  const phone = accounts.logIn(cem, 'phone');
  const deleteMessage = () => ask(phone, 'update_messageread', { msg_id: '3', msg_status: 'D' });
  const findMessage = async () => (await ask(phone, 'get_myinbox')).inbox_list.find(({ msg_id: id }) => id === 3);

  assert.equal((await deleteMessage()).response_code, 0);
  for (let i = 0; i < 120; i += 1) sendMessage(cem, { title: `News ${i}` }); // more messages than an account stores
  const claim = await ask(phone, 'claim_ut', { transaction_id: cem.messages[0].action.data.v, claim_s: '3' });
  assert.equal(claim.coin_bal.zc_balance, 1500);
  await deleteMessage();

  assert.equal(await findMessage(), undefined);
});

// ---- races ----

it('the record counts only multiplayer races, and a time-out in first place is not a win', () => {
  const [singlePlayer, multiplayer] = [0, 1];
  const drive = (mode, hasFinished = true) => reportRace(account, { mode, rank: 1, hasFinished });

  drive(singlePlayer);
  drive(multiplayer);
  drive(multiplayer);
  assert.deepEqual(describeRecord(account).stats, { w: '2', s: 2, r: 100 });

  drive(multiplayer, false);
  assert.deepEqual(describeRecord(account).stats, { w: '2', s: 0, r: 67 });
});

it('each star of a story level is paid once, and each report of a level counts as a race', async () => {
  const phone = accounts.logIn(account, 'phone');
  Object.assign(account, { xp: 470, level: 1 });
  const previousBalance = account.balances.zc;
  const finishLevel = (stars, level = 1, rank = 0) =>
    ask(phone, 'trainingmode_result', {
      type: '2', chapter: '1', level: `${level}`, star: `${stars}`, position: `${rank}`, request_id: `${stars} of ${level}`,
    });
  const rewards = () => ({ zc: account.balances.zc - previousBalance, xp: account.xp, level: account.level });

  await finishLevel(1);
  assert.deepEqual(rewards(), { zc: 40, xp: 490, level: 1 });
  await finishLevel(2);
  await finishLevel(2); // the client repeats the report because the reply got lost
  assert.deepEqual(rewards(), { zc: 80, xp: 510, level: 2 });

  account.tallies = {};
  const reports = [
    { stars: 0, level: 1, rank: 1 },
    { stars: 3, level: 1, rank: 2 },
    { stars: 1, level: 5, rank: 4 },
    { stars: 2, level: 5, rank: 1 },
    { stars: 3, level: 5, rank: 0 }, // the level ended before the finish
  ];
  for (const { stars, level, rank } of reports) await finishLevel(stars, level, rank);
  const { races: raceCount, wins, podiums } = account.tallies;
  assert.deepEqual({ raceCount, wins, podiums }, { raceCount: 5, wins: 2, podiums: 3 });
});
