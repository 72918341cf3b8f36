// Tests a player's garage: buying, upgrading, repairing and borrowing cars, and their wear in races. Run this like
// races.test.mjs.
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it } from 'node:test';
import { makeCar } from '../../backend/cars.mjs';
import { post, Racer } from './racer.mjs';
import { startBackend } from './start.mjs';

const data = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-garage-'));
let backend;
let server;
let player;

const give = (fields) => post(`${backend}/admin/account`, { name: 'Ann', ...fields });
const ask = (endpoint, fields) => player.ask(endpoint, fields);
const list = (kind = 1) => ask('get_garagedetails', { asset_type: kind, refresh_garage: 'False' });
const carOf = async (unit) => (await ask('set_lastselectedcar', { unit_id: unit, data_required: 1, car_type: 1 })).car_details;

before(async () => {
  [backend, server] = await startBackend(data);
  player = await new Racer(backend, 'Ann').logIn();
});
after(() => {
  server.kill();
  fs.rmSync(data, { recursive: true, force: true });
});

it('sells each car and each place once, for its price and in its currency', async () => {
  await give({ zc: 5200, li: 60 });
  const { owned_units: units, selected_car: selected, grg_unlocked: places } = await list();
  assert.deepEqual(places.slice(0, 2), [{ type: '', value: '' }, { type: 'ZC', value: '1500' }]);
  assert.ok(units.some(({ unit_id: id }) => id === selected));
  const buy = (fields) => ask('purchase_nt_car', fields);
  const refusals = [
    { unit_id: '14', car_type: 1, pur_type: 'ZC' }, // too expensive
    { unit_id: '4', car_type: 1, pur_type: 'ZC' }, // is sold for LI
    { unit_id: '5', car_type: 1, pur_type: 'ZC' }, // only for guests who register
    { unit_id: '__proto__', car_type: 1, pur_type: 'ZC' }, { garage_id: '99' }, { garage_id: '4' },
  ];
  for (const fields of refusals) {
    const reply = await buy(fields);
    assert.equal(reply.response_code, 0, JSON.stringify(fields));
    assert.deepEqual([reply.coin_bal.zc_balance, reply.coin_bal.li_balance], [5200, 60]);
  }
  await give({ blueprints: 9 });
  const { unit_status: state, level } = await carOf('2');
  assert.deepEqual([state, level.c_s_btn], [7, 'N'], 'what is not the player’s is not raised either');
  await give({ blueprints: 0 });
  assert.equal((await list()).selected_car, selected, 'what is only looked at is not raced with');

  const twice = await Promise.all([1, 2].map(() => buy({ unit_id: '6', car_type: 1, pur_type: 'ZC' })));
  assert.deepEqual(twice.map((reply) => reply.response_code), [1, 1]);
  await buy({ unit_id: '4', car_type: 1, pur_type: 'LI' });
  const { coin_bal: left } = await buy({ garage_id: '1' });
  assert.deepEqual([left.zc_balance, left.li_balance], [5200 - 3600 - 1500, 0]);
  assert.equal((await carOf('6')).unit_status, 0);
  assert.equal((await list()).selected_car, '6');
});

it('lets points, damage and levels change how a car drives', async () => {
  await give({ zc: 5000, 'car.upgr.rp': 6, 'car.repair.t.v': 50 });
  const { selected_car: unit, car_details: worn } = await list();
  const own = { unit_id: unit, car_type: 1 };
  const grip = ({ attr }) => attr.h.phy.cur_n_d_fev;
  const tune = (given) => ask('tuneup_car', { ...own, body: 0, luck: 0, ai: 0, tyre: 0, ...given });
  for (const given of [{ tyre: 7 }, { tyre: -1, body: 2 }, {}, { ai: 'x' }]) assert.equal((await tune(given)).response_code, 0);
  assert.equal((await tune({ tyre: 2, ai: 1, request_id: 'tuned' })).rp_balance, 3);
  assert.equal((await tune({ tyre: 2, ai: 1, request_id: 'again', given_up: 'tuned' })).response_code, 0, 'who gave it up is told that it was done');
  const tuned = await carOf(unit);
  assert.ok(grip(tuned) > grip(worn) && tuned.attr.a.phy.cur_accl > worn.attr.a.phy.cur_accl);

  const { coin_bal: paid } = await ask('repair_car', { ...own, repair_type: 1, request_id: 'repaired', given_up: 'tuned' });
  const { coin_bal: again } = await ask('repair_car', { ...own, repair_type: 1 });
  assert.deepEqual([paid.zc_balance, again.zc_balance], [4800, 4800], 'a repeated request costs nothing');
  assert.ok(grip(await carOf(unit)) > grip(tuned));
  assert.equal((await ask('repair_car', { ...own, repair_type: 'constructor' })).response_code, 0);
  assert.equal((await ask('upgrade_car_xplevel', own)).response_code, 0, 'there are no cards');
  await give({ blueprints: 21 });
  const raise = (zc) => ask('upgrade_car_xplevel', { ...own, zc });
  const { zc: next, coin_bal: left } = await raise(950);
  assert.deepEqual([next, left.zc_balance], [1050, 3850]);
  assert.equal((await raise(950)).coin_bal.zc_balance, 3850, 'nobody pays more than was asked');
});

it('tells how each model drives, and what it is the best at', () => {
  const models = [1, 2, 3, 4].map((model) => makeCar({ b_car_id: model }).attr);
  assert.deepEqual(models.map(({ a, b }) => [a.vis.v, b.vis.v]), [['2.45', '34 M'], ['2.28', '35 M'], ['1.99', '37 M'], ['2.12', '35 M']], 'CarDriveTest.cpp measures it on the road');
  const bestAt = (name) => 1 + models.map((attr) => attr[name].vis.p).reduce((best, p, i, all) => (p > all[best] ? i : best), 0);
  assert.deepEqual(['b', 'h', 'a', 't_s'].map(bestAt), [1, 2, 3, 4]);
});

it('mounts only what was bought', async () => {
  const { selected_car: unit } = await list();
  const equip = (fields) => ask('equip_addons', { unit_id: unit, car_type: 1, type: 'E', ...fields });
  assert.equal((await equip({ product_id: 'crown' })).response_code, 0);
  assert.equal((await equip({ product_id: 'cans' })).response_code, 1);
  assert.deepEqual((await carOf(unit)).accr, { c5: 1 });
  await equip({ product_id: 'cans', type: 'UE', unequip: 'cans' });
  assert.deepEqual((await carOf(unit)).accr, {});
  assert.equal((await equip({ product_id: 'pack_2' })).response_code, 0, 'it is fully charged');
  await give({ li: 12, 'car.charge.cur_chrg': 1 });
  await ask('validate_inapp_purchase', { product_id: 'pack_5', type: 2, group_id: 0 });
  assert.equal((await equip({ product_id: 'pack_2', cur_chrg: 1 })).response_code, 1);
  assert.equal((await equip({ product_id: 'pack_5', cur_chrg: 1 })).response_code, 0, 'it has more charges than the player knows');
  await give({ zc: 1200 });
  const weapons = async () => (await ask('get_addons', { unit_id: unit, car_type: 1 })).add_ons.weapons.map(({ product_id: id, purchased }) => [id, purchased]);
  const before = await weapons();
  await ask('validate_inapp_purchase', { product_id: 'doubleBarrel', type: 2, group_id: 0 });
  assert.deepEqual(await weapons(), before.map(([id, purchased]) => [id, id === 'doubleBarrel' ? 'Y' : purchased]), 'the client remembers their places');
  assert.equal((await ask('get_addons', { unit_id: '15', car_type: 1 })).response_code, 0, 'not the player’s car');
});

it('turns a loan into the player’s own car once enough is earned', async () => {
  assert.equal((await list(2)).response_code, 0, 'guests cannot see it, and so it does not begin');
  await player.register();
  const { selected_car: chosen } = await list();
  const { car_details: loan } = await list(2);
  assert.deepEqual([loan.unit_status, loan.car_type], [1, 2]);
  assert.equal((await ask('get_dashboarddetails')).selected_car.car_details.unit_id, chosen, 'a look at the market chooses nothing');
  const own = { unit_id: loan.unit_id, car_type: 2 };
  await give({ zc: 100 });
  assert.equal((await ask('update_loanstatus', own)).response_code, 0, 'an extension costs more');
  await carOf(loan.unit_id); // this also selects the car
  await give({ 'car.stats.t_e': loan.stats.loan_ut, 'car.loanEnds': 1 }); // a car that the player has earned isn't returned
  assert.equal((await ask('update_loanstatus', own)).response_code, 1);
  assert.equal((await list(2)).car_details.unit_status, 0);
});

it('wears the car that was driven', async () => {
  const cara = await (await new Racer(backend, 'Cara').logIn()).register();
  const { selected_car: own } = await cara.ask('get_garagedetails', { asset_type: 1, refresh_garage: 'False' });
  // the last car that the player has looked at
  const { selected_car: loan } = await cara.ask('get_garagedetails', { asset_type: 2, refresh_garage: 'False' });
  await cara.ask('get_trainingmode', { unit_id: own, car_type: 1 });
  await cara.ask('trainingmode_result', { type: 1, position: 2 });
  const isWorn = async (unit) => (await cara.ask('set_lastselectedcar', { unit_id: unit, data_required: 1, car_type: 1 })).car_details.repair.t.v > 0;
  assert.deepEqual([await isWorn(own), await isWorn(loan)], [true, false]);
});

it('charges a battery by the clock, for the next race too', async () => {
  const { selected_car: unit } = await list();
  await carOf(unit); // this also selects the car
  await ask('get_trainingmode', { unit_id: unit, car_type: 1 });
  const cases = [
    { left: 0, hours: 9, races: 2, leaves: 3, wins: 2 }, // the charge was used up in the evening
    { left: 4, hours: 9, races: 3, leaves: 2, wins: 3 },
    { left: 1, hours: -2, races: 2, leaves: 0, wins: 1 }, // the clock was set back
  ];
  for (const { left, hours, races, leaves, wins } of cases) {
    await give({ blueprints: 0, 'car.upgr.l.c': 0, 'car.charge.cur_chrg': left, 'car.charge.since': Math.floor(Date.now() / 1000) - hours * 3600 });
    for (let i = 0; i < races; i += 1) await ask('trainingmode_result', { type: 1, position: 2 });
    const { charge, level } = await carOf(unit);
    assert.deepEqual([charge.cur_chrg, level.cur_bp], [leaves, wins], `${left} charges, ${hours} hours ago`);
  }
});

it('takes a car back when its loan is over, wherever the player is', async () => {
  const ben = await (await new Racer(backend, 'Ben').logIn()).register();
  const { car_details: loan } = await ben.ask('get_garagedetails', { asset_type: 2, refresh_garage: 'False' });
  const { owned_units: own } = await ben.ask('get_garagedetails', { asset_type: 1, refresh_garage: 'False' });
  // Select an owned car first, and then the one on loan. The owned car must be selected again when the loan ends.
  for (const unit of [own[1], loan]) await ben.ask('set_lastselectedcar', { unit_id: unit.unit_id, data_required: 0, car_type: 2 });
  await give({ name: 'Ben', 'car.loanEnds': Math.floor(Date.now() / 1000) + 7200 });
  const { car_details: { stats } } = await ben.ask('get_garagedetails', { asset_type: 2, refresh_garage: 'False' });
  assert.deepEqual([stats.i_d, Math.round(stats.r_time / 60)], ['N', 120], 'the last day is counted down');
  await give({ name: 'Ben', 'car.loanEnds': 1, 'car.repair.t.v': 50, 'car.level.c_lvl': 4, 'car.upgr.rp': 3, 'car.upgr.t.c': 2, 'car.stats.t_e': 700 });
  assert.match((await ben.ask('repair_car', { unit_id: loan.unit_id, car_type: 2, repair_type: 1 })).msg, /loan/);
  const { car_details: { stats: over } } = await ben.ask('set_lastselectedcar', { unit_id: loan.unit_id, data_required: 1, car_type: 2 });
  assert.deepEqual([over.i_d, over.r_time], ['N', 1], 'the garage counts it out');
  const { selected_car: { car_details: car }, alerts } = await ben.ask('get_dashboarddetails');
  assert.equal(car.unit_id, own[1].unit_id, 'the one before it');
  assert.equal(alerts.i, 'Y');

  // The player can now buy the car in the market. It still has everything that they have changed.
  const buy = async () => (await ben.ask('purchase_nt_car', { unit_id: loan.unit_id, car_type: 2, pur_type: 'QP' })).coin_bal.qp_balance;
  const putIn = ({ level, upgr, stats }) => [level.c_lvl, upgr.rp, upgr.t.c, stats.t_e];
  const { car_details: offered, own_car: instead } = await ben.ask('get_garagedetails', { asset_type: 2, refresh_garage: 'False' });
  assert.deepEqual([offered.unit_id, offered.unit_status, offered.car_type, await buy()], [loan.unit_id, 7, 2, 0]);
  assert.equal(instead.unit_id, own[1].unit_id, 'who leaves the garage drives this one');
  await give({ name: 'Ben', earnedQp: offered.car_price });
  assert.equal(await buy(), 0);
  const { car_details: bought } = await ben.ask('get_garagedetails', { asset_type: 2, refresh_garage: 'False' });
  assert.deepEqual([bought.unit_status, putIn(offered), putIn(bought)], [0, [4, 3, 2, 700], [4, 3, 2, 700]]);
});
