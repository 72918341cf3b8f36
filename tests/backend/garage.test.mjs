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

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-garage-'));
let address;
let backend;
let player; // a guest, until the test of the loan

const [ordinaryCars, marketCars] = [1, 2]; // types of cars
const changeAccount = (fields) => post(`${address}/admin/account`, { name: 'Ann', ...fields });
const ask = (endpoint, fields) => player.ask(endpoint, fields);
const openGarage = (carType = ordinaryCars, owner = player) =>
  owner.ask('get_garagedetails', { asset_type: carType, refresh_garage: 'False' });
// Selects a car if the player owns it. Returns the car.
async function viewCar(id, owner = player) {
  const reply = await owner.ask('set_lastselectedcar', { unit_id: id, data_required: 1, car_type: 1 });
  return reply.car_details;
}
const secondsNow = () => Math.floor(Date.now() / 1000);

before(async () => {
  [address, backend] = await startBackend(dataFolder);
  player = await new Racer(address, 'Ann').logIn();
});
after(() => {
  backend.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });
});

it('each car and each garage can be bought once, for its price and in its currency', async () => {
  await changeAccount({ zc: 5200, li: 60 });
  const { owned_units: cars, selected_car: selectedCar, grg_unlocked: garages } = await openGarage();
  assert.deepEqual(garages.slice(0, 2), [{ type: '', value: '' }, { type: 'ZC', value: '1500' }]);
  assert.ok(cars.some(({ unit_id: id }) => id === selectedCar));

  const buy = (fields) => ask('purchase_nt_car', fields);
  const refusedPurchases = [
    { unit_id: '14', car_type: 1, pur_type: 'ZC' }, // too expensive
    { unit_id: '4', car_type: 1, pur_type: 'ZC' }, // is sold for LI
    { unit_id: '5', car_type: 1, pur_type: 'ZC' }, // only for guests who register
    { unit_id: '__proto__', car_type: 1, pur_type: 'ZC' },
    { garage_id: '99' },
    { garage_id: '4' }, // too expensive
  ];
  for (const fields of refusedPurchases) {
    const reply = await buy(fields);
    assert.equal(reply.response_code, 0, JSON.stringify(fields));
    assert.deepEqual([reply.coin_bal.zc_balance, reply.coin_bal.li_balance], [5200, 60]);
  }

  // Cars that the player doesn't own can only be viewed.
  await changeAccount({ blueprints: 9 });
  const { unit_status: status, level } = await viewCar('2');
  assert.deepEqual([status, level.c_s_btn], [7, 'N'], 'the level of the car cannot be raised');
  await changeAccount({ blueprints: 0 });
  assert.equal((await openGarage()).selected_car, selectedCar, 'viewing a car does not select it');

  const repeated = await Promise.all([1, 2].map(() => buy({ unit_id: '6', car_type: 1, pur_type: 'ZC' })));
  assert.deepEqual(repeated.map((reply) => reply.response_code), [1, 1]);
  await buy({ unit_id: '4', car_type: 1, pur_type: 'LI' });
  const { coin_bal: balances } = await buy({ garage_id: '1' });
  assert.deepEqual([balances.zc_balance, balances.li_balance], [5200 - 3600 - 1500, 0]);
  assert.equal((await viewCar('6')).unit_status, 0);
  assert.equal((await openGarage()).selected_car, '6');
});

it('upgrades, repairs and levels change how a car drives, and repeated requests cost nothing', async () => {
  await changeAccount({ zc: 5000, 'car.upgr.rp': 6, 'car.repair.t.v': 50 });
  const { selected_car: id, car_details: wornCar } = await openGarage();
  const car = { unit_id: id, car_type: 1 };
  const gripOf = ({ attr }) => attr.h.phy.cur_n_d_fev;
  const torqueOf = ({ attr }) => attr.a.phy.cur_accl;

  // upgrades
  const tune = (points) => ask('tuneup_car', { ...car, body: 0, luck: 0, ai: 0, tyre: 0, ...points });
  for (const points of [{ tyre: 7 }, { tyre: -1, body: 2 }, {}, { ai: 'x' }]) assert.equal((await tune(points)).response_code, 0);
  assert.equal((await tune({ tyre: 2, ai: 1, request_id: 'tuned' })).rp_balance, 3);
  const afterCancelling = await tune({ tyre: 2, ai: 1, request_id: 'again', given_up: 'tuned' });
  assert.equal(afterCancelling.response_code, 0, 'a player who cancelled too late is told so, instead of paying twice');
  const tunedCar = await viewCar(id);
  assert.ok(gripOf(tunedCar) > gripOf(wornCar) && torqueOf(tunedCar) > torqueOf(wornCar));

  // repairs
  const { coin_bal: balances } = await ask('repair_car', { ...car, repair_type: 1, request_id: 'repaired', given_up: 'tuned' });
  const { coin_bal: balancesAgain } = await ask('repair_car', { ...car, repair_type: 1 });
  assert.deepEqual([balances.zc_balance, balancesAgain.zc_balance], [4800, 4800], 'the second repair costs nothing');
  assert.ok(gripOf(await viewCar(id)) > gripOf(tunedCar));
  assert.equal((await ask('repair_car', { ...car, repair_type: 'constructor' })).response_code, 0);

  // levels
  assert.equal((await ask('upgrade_car_xplevel', car)).response_code, 0, 'the player has no blueprint cards');
  await changeAccount({ blueprints: 21 });
  const buyLevel = (shownPrice) => ask('upgrade_car_xplevel', { ...car, zc: shownPrice });
  const { zc: nextPrice, coin_bal: balancesAfterLevel } = await buyLevel(950);
  assert.deepEqual([nextPrice, balancesAfterLevel.zc_balance], [1050, 3850]);
  assert.equal((await buyLevel(950)).coin_bal.zc_balance, 3850, 'nobody pays more than the price that they were shown');
});

it('the garage shows how each car model drives, and each model is the best in one attribute', () => {
  const models = [1, 2, 3, 4].map((number) => makeCar({ b_car_id: number }).attr);

  const shownValues = models.map(({ a: acceleration, b: brakes }) => [acceleration.vis.v, brakes.vis.v]);
  const measuredValues = [['2.45', '34 M'], ['2.28', '35 M'], ['1.99', '37 M'], ['2.12', '35 M']]; // on the road by CarDriveTest.cpp
  assert.deepEqual(shownValues, measuredValues);

  const bestModelIn = (attribute) => {
    const percentages = models.map((attributes) => attributes[attribute].vis.p);
    return 1 + percentages.indexOf(Math.max(...percentages));
  };
  assert.deepEqual(['b', 'h', 'a', 't_s'].map(bestModelIn), [1, 2, 3, 4]);
});

it('add-ons can be mounted only if the player has them, and energy packs used only if the battery needs them', async () => {
  const { selected_car: id } = await openGarage();
  const equip = (fields) => ask('equip_addons', { unit_id: id, car_type: 1, type: 'E', ...fields });
  const buy = (name) => ask('validate_inapp_purchase', { product_id: name, type: 2, group_id: 0 });

  // accessories
  assert.equal((await equip({ product_id: 'crown' })).response_code, 0);
  assert.equal((await equip({ product_id: 'cans' })).response_code, 1);
  assert.deepEqual((await viewCar(id)).accr, { c5: 1 });
  await equip({ product_id: 'cans', type: 'UE', unequip: 'cans' });
  assert.deepEqual((await viewCar(id)).accr, {});

  // energy packs
  assert.equal((await equip({ product_id: 'pack_2' })).response_code, 0, 'the battery is full');
  await changeAccount({ li: 12, 'car.charge.cur_chrg': 1 });
  await buy('pack_5');
  assert.equal((await equip({ product_id: 'pack_2', cur_chrg: 1 })).response_code, 1);
  assert.equal((await equip({ product_id: 'pack_5', cur_chrg: 1 })).response_code, 0, 'the battery has more charges than the client knows');

  // weapons
  await changeAccount({ zc: 1200 });
  const listWeapons = async () => {
    const { add_ons: addOns } = await ask('get_addons', { unit_id: id, car_type: 1 });
    return addOns.weapons.map(({ product_id: name, purchased }) => ({ name, purchased }));
  };
  const weaponsBefore = await listWeapons();
  await buy('doubleBarrel');
  const expectedWeapons = weaponsBefore.map(({ name, purchased }) => ({ name, purchased: name === 'doubleBarrel' ? 'Y' : purchased }));
  assert.deepEqual(await listWeapons(), expectedWeapons, 'the order stays the same, because the client relies on it');

  assert.equal((await ask('get_addons', { unit_id: '15', car_type: 1 })).response_code, 0, 'the player does not own this car');
});

it('a registered player can borrow a market car, and keep it after earning enough with it', async () => {
  assert.equal((await openGarage(marketCars)).response_code, 0, 'guests cannot open the market');
  await player.register();
  const { selected_car: selectedCar } = await openGarage();

  const { car_details: loanCar } = await openGarage(marketCars);
  assert.deepEqual([loanCar.unit_status, loanCar.car_type], [1, 2]);
  const { selected_car: { car_details: stillSelected } } = await ask('get_dashboarddetails');
  assert.equal(stillSelected.unit_id, selectedCar, 'opening the market does not select a car');

  const car = { unit_id: loanCar.unit_id, car_type: 2 };
  await changeAccount({ zc: 100 });
  assert.equal((await ask('update_loanstatus', car)).response_code, 0, 'the player cannot afford to extend the loan');
  await viewCar(loanCar.unit_id); // this also selects the car
  await changeAccount({ 'car.stats.t_e': loanCar.stats.loan_ut, 'car.loanEnds': 1 }); // a car that the player has earned isn't returned
  assert.equal((await ask('update_loanstatus', car)).response_code, 1);
  assert.equal((await openGarage(marketCars)).car_details.unit_status, 0);
});

it('a training race wears out the car that was driven, not the one that was viewed last', async () => {
  const cara = await (await new Racer(address, 'Cara').logIn()).register();
  const { selected_car: ownCar } = await openGarage(ordinaryCars, cara);
  const { selected_car: loanCar } = await openGarage(marketCars, cara);

  await cara.ask('get_trainingmode', { unit_id: ownCar, car_type: 1 });
  await cara.ask('trainingmode_result', { type: 1, position: 2 });

  const isWorn = async (id) => (await viewCar(id, cara)).repair.t.v > 0;
  assert.deepEqual([await isWorn(ownCar), await isWorn(loanCar)], [true, false]);
});

it('a battery gains charges with time, and only races with a charged car win blueprint cards', async () => {
  const { selected_car: id } = await openGarage();
  await viewCar(id); // this also selects the car
  await ask('get_trainingmode', { unit_id: id, car_type: 1 });
  const cases = [
    { charge: 0, hoursAgo: 9, races: 2, chargeAfter: 3, cardsWon: 2 }, // the charge was used up in the evening
    { charge: 4, hoursAgo: 9, races: 3, chargeAfter: 2, cardsWon: 3 },
    { charge: 1, hoursAgo: -2, races: 2, chargeAfter: 0, cardsWon: 1 }, // the clock was set back
  ];
  for (const { charge, hoursAgo, races, chargeAfter, cardsWon } of cases) {
    const chargedSince = secondsNow() - hoursAgo * 3600;
    await changeAccount({ blueprints: 0, 'car.upgr.l.c': 0, 'car.charge.cur_chrg': charge, 'car.charge.since': chargedSince });

    for (let i = 0; i < races; i += 1) await ask('trainingmode_result', { type: 1, position: 2 });

    const car = await viewCar(id);
    assert.deepEqual([car.charge.cur_chrg, car.level.cur_bp], [chargeAfter, cardsWon], `${charge} charges, ${hoursAgo} hours ago`);
  }
});

it('a car is returned when its loan ends, and the player can still buy it with everything that they have changed', async () => {
  const ben = await (await new Racer(address, 'Ben').logIn()).register();
  const changeBen = (fields) => changeAccount({ name: 'Ben', ...fields });
  const { car_details: loanCar } = await openGarage(marketCars, ben);
  const { owned_units: [, ownCar] } = await openGarage(ordinaryCars, ben);
  // Select an owned car first, and then the one on loan. The owned car must be selected again when the loan ends.
  for (const { unit_id: id } of [ownCar, loanCar]) await ben.ask('set_lastselectedcar', { unit_id: id, data_required: 0, car_type: 2 });

  await changeBen({ 'car.loanEnds': secondsNow() + 7200 });
  const { car_details: { stats: lastDay } } = await openGarage(marketCars, ben);
  assert.deepEqual([lastDay.i_d, Math.round(lastDay.r_time / 60)], ['N', 120], 'the time left is sent in seconds on the last day');

  // the end of the loan
  await changeBen({ 'car.loanEnds': 1, 'car.repair.t.v': 50, 'car.level.c_lvl': 4, 'car.upgr.rp': 3, 'car.upgr.t.c': 2, 'car.stats.t_e': 700 });
  assert.match((await ben.ask('repair_car', { unit_id: loanCar.unit_id, car_type: 2, repair_type: 1 })).msg, /loan/);
  const { car_details: { stats: ended } } = await ben.ask('set_lastselectedcar', { unit_id: loanCar.unit_id, data_required: 1, car_type: 2 });
  assert.deepEqual([ended.i_d, ended.r_time], ['N', 1], 'one second is left, so that the garage finishes its countdown');
  const { selected_car: { car_details: selectedCar }, alerts } = await ben.ask('get_dashboarddetails');
  assert.equal(selectedCar.unit_id, ownCar.unit_id, 'the previous car is selected again');
  assert.equal(alerts.i, 'Y', 'a message informs the player');

  // buying the car
  const buy = async () => (await ben.ask('purchase_nt_car', { unit_id: loanCar.unit_id, car_type: 2, pur_type: 'QP' })).coin_bal.qp_balance;
  const changesOf = ({ level, upgr, stats }) => ({ level: level.c_lvl, racePoints: upgr.rp, tyreUpgrade: upgr.t.c, earnings: stats.t_e });
  const changes = { level: 4, racePoints: 3, tyreUpgrade: 2, earnings: 700 };
  const { car_details: offeredCar, own_car: drivenCar } = await openGarage(marketCars, ben);
  assert.deepEqual([offeredCar.unit_id, offeredCar.unit_status, offeredCar.car_type, await buy()], [loanCar.unit_id, 7, 2, 0]);
  assert.equal(drivenCar.unit_id, ownCar.unit_id, 'the player still drives their own car');
  await changeBen({ earnedQp: offeredCar.car_price });
  assert.equal(await buy(), 0);
  const { car_details: boughtCar } = await openGarage(marketCars, ben);
  assert.deepEqual([boughtCar.unit_status, changesOf(offeredCar), changesOf(boughtCar)], [0, changes, changes]);
});
