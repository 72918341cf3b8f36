// Tests that a player's account is the same on every device. It is run by RaceServerTest.cpp, or directly:
//   node --test tests/backend/profile.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, it } from 'node:test';
import { Accounts } from '../../backend/accounts.mjs';
import { raceDriven } from '../../backend/driven.mjs';
import entry from '../../backend/endpoints/account.mjs';
import messages from '../../backend/endpoints/messages.mjs';
import player from '../../backend/endpoints/player.mjs';
import texts from '../../backend/endpoints/texts.mjs';
import training from '../../backend/endpoints/training.mjs';
import { tell } from '../../backend/inbox.mjs';
import { Leaderboards } from '../../backend/leaderboards.mjs';
import { standingOf } from '../../backend/profile.mjs';
import { Events } from '../../backend/race/events.mjs';
import { moveFiles } from '../../backend/records.mjs';
import { Tournaments } from '../../backend/tournaments.mjs';

const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-profile-'));
after(() => fs.rmSync(data, { recursive: true, force: true }));
const accounts = new Accounts(data);
const account = accounts.create({ email: 'ann@example.com' });
const tournaments = new Tournaments(accounts, new Events());
const races = { tournaments, leaderboards: new Leaderboards(accounts, tournaments), details: () => ({}), unfinishedRaceOf: () => undefined, goesOnWithout: () => false };
const ask = (endpoint, device, form = {}, baseUrl = '') => endpoint(form, { accounts, races, baseUrl, data, headers: { authorization: device } });

it('settings that one device changes are fetched by the next', async () => {
  const phone = accounts.login(account, 'phone', true);
  const version = async (device) => (await ask(player['api/get_dashboarddetails'], device)).static.s;
  const before = await version(phone);
  const change = (device, number, settings) => ask(player['api/update_gamesettings'], device, { change: number, settings: JSON.stringify(settings) });
  await change(phone, 2, { s: 0, e_s: 0, c_c: 'layout' });
  await change(phone, 1, { s: 1 }); // this message was delayed
  const tablet = accounts.login(account, 'tablet', true);
  assert.notEqual(await version(tablet), before);
  await change(tablet, 1, { m: 0 }); // this device didn't know the other changes
  assert.deepEqual((await ask(texts['api/get_gamesettings'], tablet)).settings, { s: 0, m: 0, e_s: 0, t_c: 1, c_c: 'layout' });
});

it('texts that name pages of the backend are fetched again when it has moved', async () => {
  const phone = accounts.login(account, 'phone', true);
  const versionsAt = async (baseUrl) => (await ask(player['api/get_dashboarddetails'], phone, {}, baseUrl)).static;
  const [before, after] = [await versionsAt('http://127.0.0.1:40001'), await versionsAt('http://127.0.0.1:40002')];
  for (const text of ['s', 'h', 'c']) assert.notEqual(before[text], after[text]);
});

it('accounts move to another folder, also when that was broken off before', () => {
  const [from, to] = ['earlier', 'now'].map((name) => path.join(data, name));
  const before = new Accounts(from);
  const [ann, ben] = ['ann', 'ben'].map((guestDevice) => before.create({ guestDevice }));
  const token = before.login(ann, 'ann', true);
  fs.cpSync(from, to, { recursive: true });
  fs.rmSync(path.join(to, 'accounts', `${ann.id}.json`));
  // Ben has played since the first attempt to move the data
  new Accounts(to).change(({ id }) => id === ben.id, (account) => (account.nickname = 'Ben'));
  moveFiles(from, to);
  const after = new Accounts(to);
  assert.equal(after.whoHas(token).account.id, ann.id);
  assert.equal(after.find(({ id }) => id === ben.id).nickname, 'Ben');
  assert.equal(new Accounts(from).find(() => true), undefined);
});

it('an account is deleted, and says so again when the answer got lost', async () => {
  const guest = accounts.login(accounts.create({ guestDevice: 'lost' }), 'lost', true);
  for (let i = 0; i < 2; i += 1) assert.equal((await ask(entry['api/account_delete_confirm'], guest, { request_id: 'gone' })).msg, 'Your account has been deleted.');
});

it('an account whose deletion was given up stays', async () => {
  const phone = accounts.login(account, 'phone', true);
  await ask(player['api/get_currentut'], phone, { given_up: 'deletion' });
  accounts.nextPassword = '123456';
  await ask(entry['api/account_delete_request'], phone);
  const remove = (request_id) => ask(entry['api/account_delete_confirm'], phone, { request_id, otp: '123456' });
  assert.equal((await remove('deletion')).response_code, 0);
  assert.ok(accounts.find((one) => one === account));
});

it('who closes the game after the first race is still shown round', async () => {
  const newcomer = accounts.create({ email: 'new@example.com' });
  newcomer.onboarding = 'Y';
  const phone = accounts.login(newcomer, 'new phone', true);
  await ask(training['api/trainingmode_result'], phone, { type: '1', position: '1', request_id: 'first' });
  await ask(entry['api/check_logindetails'], phone);
  assert.equal((await ask(player['api/get_dashboarddetails'], phone)).profile_details.onboarding, 'Y');
});

it('progress in the earlier game is rewarded once', async () => {
  const enter = (dn_data) => ask(entry['api/play_as_guest'], '', { device_id: 'old phone', dn_data });
  const balance = () => accounts.find((one) => one.guestDevice === 'old phone').balances.zc;
  assert.equal((await enter('{}')).dn_claim_pop, 'N');
  const before = balance();
  for (let i = 0; i < 2; i += 1) assert.equal((await enter('{"data":{"bundleCode":9}}')).dn_claim_pop, 'Y');
  assert.equal(balance(), before + 500);

  // If the player then logs in to an existing account, that account gets the reward.
  const known = accounts.create({ email: 'known@example.com' });
  const { token } = await enter('{}');
  accounts.nextPassword = '123456';
  await ask(entry['api/guest_otp'], token, { device_id: 'old phone', email_id: known.email });
  const login = await ask(entry['api/validate_otp'], '', { device_id: 'old phone', email_id: known.email, otp: '123456' });
  assert.equal(login.dn_claim_pop, 'Y');
  assert.equal((await ask(entry['api/check_logindetails'], login.token)).dn_claim_pop, 'Y', 'also after a lost answer');
  for (let i = 0; i < 2; i += 1) assert.equal((await ask(entry['api/dunemarr_claim'], login.token)).coin_bal.zc_balance, 1500);
  assert.equal((await ask(entry['api/check_logindetails'], login.token)).dn_claim_pop, 'N');
});

it('pages of the inbox leave nothing out when messages are deleted between them', async () => {
  const device = accounts.login(account, 'phone', true);
  account.messages = Array.from({ length: 40 }, (_, i) => ({ msg_id: i + 1, is_read: 'N', action: { type: 'NONE' } }));
  const first = await ask(messages['api/get_myinbox'], device, { start_index: '' });
  assert.equal(first.inbox_list[0].msg_id, 40);
  await ask(messages['api/update_messageread'], device, { msg_id: '40', msg_status: 'D' });
  const second = await ask(messages['api/get_myinbox'], device, { start_index: first.end_index });
  assert.equal(second.inbox_list[0].msg_id, first.inbox_list.at(-1).msg_id - 1);
});

it('a message keeps its present until that is fetched', async () => {
  const cem = accounts.create({ email: 'cem@example.com' });
  const phone = accounts.login(cem, 'phone', true);
  const remove = () => ask(messages['api/update_messageread'], phone, { msg_id: '3', msg_status: 'D' });
  const present = async () => (await ask(messages['api/get_myinbox'], phone)).inbox_list.find(({ msg_id }) => msg_id === 3);
  assert.equal((await remove()).response_code, 0);
  for (let i = 0; i < 120; i += 1) tell(cem, { title: `News ${i}` }); // more messages than an account stores
  assert.equal((await ask(player['api/claim_ut'], phone, { transaction_id: cem.messages[0].action.data.v, claim_s: '3' })).coin_bal.zc_balance, 1500);
  await remove();
  assert.equal(await present(), undefined);
});

it('only races against others count, and a time-out is no win', () => {
  const drive = (mode, place, isHome = true) => raceDriven(account, { mode, place, isHome });
  drive(0, 1);
  drive(1, 1);
  drive(1, 1);
  assert.deepEqual(standingOf(account).stats, { w: '2', s: 2, r: 100 });
  drive(1, 1, false);
  assert.deepEqual(standingOf(account).stats, { w: '2', s: 0, r: 67 });
});

it('a level of the story pays for each star once, and raises the driver', async () => {
  const phone = accounts.login(account, 'phone', true);
  Object.assign(account, { xp: 470, level: 1 });
  const { zc } = account.balances;
  const drive = (star, level = 1, position = 0) => ask(training['api/trainingmode_result'], phone, { type: '2', chapter: '1', level: `${level}`, star: `${star}`, position: `${position}`, request_id: `${star} of ${level}` });
  const gained = () => [account.balances.zc - zc, account.xp, account.level];
  await drive(1);
  assert.deepEqual(gained(), [40, 490, 1]);
  await drive(2);
  await drive(2); // the client repeats the report because the reply got lost
  assert.deepEqual(gained(), [80, 510, 2]);

  // Each report counts as a race, with the rank that the player reached.
  Object.assign(account, { tallies: {} });
  for (const [star, level, position] of [[0, 1, 1], [3, 1, 2], [1, 5, 4], [2, 5, 1], [3, 5, 0]]) await drive(star, level, position);
  assert.deepEqual([account.tallies.races, account.tallies.wins, account.tallies.podiums], [5, 2, 3]);
});
