// Tests that a player's account is the same on every device, and that requests can be repeated.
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
  const saveChange = (device, number, settings) =>
    ask(device, 'update_gamesettings', { change: number, settings: JSON.stringify(settings) });
  const previousVersion = await versionOn(phone);

  await saveChange(phone, 2, { s: 0, e_s: 0, c_c: 'layout' });
  await saveChange(phone, 1, { s: 1 }); // The server ignores this change, because it is older than the one before.
  const tablet = accounts.logIn(account, 'tablet');
  assert.notEqual(await versionOn(tablet), previousVersion);
  await saveChange(tablet, 1, { m: 0 }); // The tablet hasn't received the changes that were made on the phone.

  const { settings } = await ask(tablet, 'get_gamesettings');
  const unchangedSteering = { t_c: 1 };
  assert.deepEqual(settings, { s: 0, e_s: 0, c_c: 'layout', m: 0, ...unchangedSteering });
});

it('texts with links to the backend get a new version when the port of the backend changes', async () => {
  const phone = accounts.logIn(account, 'phone');
  const versionsAt = async (baseUrl) => (await ask(phone, 'get_dashboarddetails', {}, baseUrl)).static;

  const versions = await versionsAt('http://127.0.0.1:40001');
  const newVersions = await versionsAt('http://127.0.0.1:40002');

  const [settings, help, community] = ['s', 'h', 'c'];
  for (const text of [settings, help, community]) assert.notEqual(versions[text], newVersions[text]);
});

it('accounts can be moved to another folder, even after an earlier attempt was interrupted', () => {
  const oldFolder = path.join(dataFolder, 'earlier');
  const newFolder = path.join(dataFolder, 'now');
  const oldAccounts = new Accounts(oldFolder);
  const ann = oldAccounts.create({ guestDevice: 'ann' });
  const ben = oldAccounts.create({ guestDevice: 'ben' });
  const token = oldAccounts.logIn(ann, 'ann');

  // The first attempt to move the accounts has only moved Ben's account. Since then, Ben has chosen a name.
  fs.cpSync(oldFolder, newFolder, { recursive: true });
  fs.rmSync(path.join(newFolder, 'accounts', `${ann.id}.json`));
  const newAccounts = new Accounts(newFolder);
  const movedBen = newAccounts.find(({ id }) => id === ben.id);
  movedBen.nickname = 'Ben';
  newAccounts.save(movedBen);

  moveFiles(oldFolder, newFolder);

  const allAccounts = new Accounts(newFolder);
  assert.equal(allAccounts.findSession(token).account.id, ann.id);
  assert.equal(allAccounts.find(({ id }) => id === ben.id).nickname, 'Ben');
  assert.equal(new Accounts(oldFolder).find(() => true), undefined, 'the old folder is empty');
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
  const reward = 500; // ZC
  const device = 'old phone';
  const [noProgress, progress] = ['{}', '{"data":{"bundleCode":9}}'];
  const playAsGuest = (earlierProgress) => ask('', 'play_as_guest', { device_id: device, dn_data: earlierProgress });
  const guestBalance = () => accounts.find(({ guestDevice }) => guestDevice === device).balances.zc;

  // The guest gets the reward at once.
  assert.equal((await playAsGuest(noProgress)).dn_claim_pop, 'N');
  const previousBalance = guestBalance();
  for (let i = 0; i < 2; i += 1) assert.equal((await playAsGuest(progress)).dn_claim_pop, 'Y');
  assert.equal(guestBalance(), previousBalance + reward);

  // The guest logs in to an existing account.
  const existingAccount = accounts.create({ email: 'known@example.com' });
  const { token: guestToken } = await playAsGuest(noProgress);
  accounts.passwords.nextPassword = '123456';
  const login = { device_id: device, email_id: existingAccount.email };
  await ask(guestToken, 'guest_otp', login);
  const { token, dn_claim_pop: canClaimAfterLogin } = await ask('', 'validate_otp', { ...login, otp: '123456' });
  assert.equal(canClaimAfterLogin, 'Y');

  // This account gets the reward when the player claims it.
  const canClaim = async () => (await ask(token, 'check_logindetails')).dn_claim_pop;
  assert.equal(await canClaim(), 'Y', 'it is still announced if the previous reply got lost');
  const expectedBalance = existingAccount.balances.zc + reward;
  for (let i = 0; i < 2; i += 1) {
    const { coin_bal: balances } = await ask(token, 'dunemarr_claim');
    assert.equal(balances.zc_balance, expectedBalance);
  }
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
  const welcomeGift = 3; // id of the message that contains the gift
  const deleteMessage = () => ask(phone, 'update_messageread', { msg_id: `${welcomeGift}`, msg_status: 'D' });
  const findMessage = async () => (await ask(phone, 'get_myinbox')).inbox_list.find(({ msg_id: id }) => id === welcomeGift);

  // A message can't be deleted before the player has claimed its reward.
  assert.equal((await deleteMessage()).response_code, 0);
  for (let i = 0; i < 120; i += 1) sendMessage(cem, { title: `News ${i}` }); // An account can't store this many messages.

  // The account still contains the welcome gift, and the player can claim its reward of 500 ZC.
  const [oldestMessage] = cem.messages;
  const balanceBefore = cem.balances.zc;
  const claim = await ask(phone, 'claim_ut', { transaction_id: oldestMessage.action.data.v, claim_s: '3' });
  assert.equal(claim.coin_bal.zc_balance, balanceBefore + 500);

  await deleteMessage();
  assert.equal(await findMessage(), undefined);
});

// ---- races ----

it('the record counts only multiplayer races, and a time-out in first place is not a win', () => {
  const [singlePlayer, multiplayer] = [0, 1];
  const driveInFront = (mode, hasFinished = true) => reportRace(account, { mode, rank: 1, hasFinished });
  const getRecord = () => {
    const { w: wins, s: streak, r: winPercentage } = describeRecord(account).stats;
    return { wins, streak, winPercentage };
  };

  driveInFront(singlePlayer);
  driveInFront(multiplayer);
  driveInFront(multiplayer);
  assert.deepEqual(getRecord(), { wins: '2', streak: 2, winPercentage: 100 });

  driveInFront(multiplayer, false);
  assert.deepEqual(getRecord(), { wins: '2', streak: 0, winPercentage: 67 });
});

it('each star of a story level is paid once, and each report of a level counts as a race', async () => {
  const phone = accounts.logIn(account, 'phone');
  const rankIfNotFinished = 0;
  const reportLevel = ({ level, stars, rank = rankIfNotFinished }) =>
    ask(phone, 'trainingmode_result', {
      type: '2', chapter: '1', level: `${level}`, star: `${stars}`, position: `${rank}`, request_id: `${stars} of ${level}`,
    });

  // Each star of the first level pays 40 ZC and 20 XP. Players reach level 2 with 500 XP.
  Object.assign(account, { xp: 470, level: 1 });
  const previousBalance = account.balances.zc;
  const progress = () => ({ earnedZc: account.balances.zc - previousBalance, xp: account.xp, playerLevel: account.level });
  await reportLevel({ level: 1, stars: 1 });
  assert.deepEqual(progress(), { earnedZc: 40, xp: 490, playerLevel: 1 });
  await reportLevel({ level: 1, stars: 2 });
  await reportLevel({ level: 1, stars: 2 }); // the client repeats the report because the reply got lost
  assert.deepEqual(progress(), { earnedZc: 80, xp: 510, playerLevel: 2 });

  // Check which races the server has counted.
  account.tallies = {};
  const reports = [
    { level: 1, stars: 0, rank: 1 },
    { level: 1, stars: 3, rank: 2 },
    { level: 5, stars: 1, rank: 4 },
    { level: 5, stars: 2, rank: 1 },
    { level: 5, stars: 3, rank: rankIfNotFinished },
  ];
  for (const report of reports) await reportLevel(report);
  const { races: raceCount, wins, podiums } = account.tallies;
  assert.deepEqual({ raceCount, wins, podiums }, { raceCount: 5, wins: 2, podiums: 3 });
});
