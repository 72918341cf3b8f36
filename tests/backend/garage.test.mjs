// Tests a player's garage: buying, upgrading, repairing and borrowing cars, and their wear in races.
//   node --test tests/backend/garage.test.mjs
import assert from 'node:assert/strict';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { after, before, it } from 'node:test';
import { makeCar } from '../../backend/cars.mjs';
import {
  bonusCar, carCurrencyOf, carPriceOf, carStatus, carTypes, isCarForSale, loanCar, offeredCar, offeredCarsFor,
} from '../../backend/garage/offers.mjs';
import { post, Racer } from './racer.mjs';
import { startBackend } from './start.mjs';

const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), 'zento-garage-'));
let address;
let backend;
let player; // the simulated player; a guest at first, and registered in the test that borrows a car

const changeAccount = (fields) => post(`${address}/admin/account`, { name: 'Ann', ...fields });
const ask = (endpoint, fields) => player.ask(endpoint, fields);
const openGarage = (carType = carTypes.ordinary, owner = player) =>
  owner.ask('get_garagedetails', { asset_type: carType, refresh_garage: 'False' });
// Selects a car if the player owns it. Returns the car.
async function viewCar(id, owner = player) {
  const reply = await owner.ask('set_lastselectedcar', { unit_id: id, data_required: 1, car_type: 1 });
  return reply.car_details;
}
const secondsNow = () => Math.floor(Date.now() / 1000);
const [refused, accepted] = [0, 1]; // values of response_code

before(async () => {
  [address, backend] = await startBackend(dataFolder);
  player = await new Racer(address, 'Ann').logIn();
});
after(() => {
  backend.kill();
  fs.rmSync(dataFolder, { recursive: true, force: true });
});

it('each car and each garage can be bought once, for its price and in its currency', async () => {
  const [lagoon, sorbet, marzipan, ember, comet] = ['2', '4', '5', '6', '14']; // cars
  const [emberPrice, garagePrice] = [3600, 1500]; // ZC
  const sorbetPrice = 60; // LI
  const zcLeft = 100;
  const balancesBefore = { zc: emberPrice + garagePrice + zcLeft, li: sorbetPrice };
  await changeAccount(balancesBefore);
  const balancesIn = ({ coin_bal: { zc_balance, li_balance } }) => ({ zc: zc_balance, li: li_balance });
  const buy = (fields) => ask('purchase_nt_car', fields);
  const buyCar = (id, currency) => buy({ unit_id: id, car_type: 1, pur_type: currency });

  // Check what the garage offers.
  const { owned_units: cars, selected_car: selectedCar, grg_unlocked: garages } = await openGarage();
  assert.deepEqual(garages.slice(0, 2), [{ type: '', value: '' }, { type: 'ZC', value: `${garagePrice}` }]);
  assert.ok(cars.some(({ unit_id: id }) => id === selectedCar));

  // Try to buy what the player can't have.
  const refusedPurchases = [
    { reason: 'too expensive', purchase: () => buyCar(comet, 'ZC') },
    { reason: 'is sold for LI', purchase: () => buyCar(sorbet, 'ZC') },
    { reason: 'only for guests who register', purchase: () => buyCar(marzipan, 'ZC') },
    { reason: 'no such car', purchase: () => buyCar('__proto__', 'ZC') },
    { reason: 'no such garage', purchase: () => buy({ garage_id: '99' }) },
    { reason: 'garage too expensive', purchase: () => buy({ garage_id: '4' }) },
  ];
  for (const { reason, purchase } of refusedPurchases) {
    const reply = await purchase();
    assert.equal(reply.response_code, refused, reason);
    assert.deepEqual(balancesIn(reply), balancesBefore, reason);
  }

  // Cars that the player doesn't own can only be viewed, even with enough blueprint cards for a new level.
  await changeAccount({ blueprints: 9 });
  const { unit_status: status, level, attr } = await viewCar(lagoon);
  assert.deepEqual([status, level.c_s_btn], [carStatus.locked, 'N'], 'the level of the car cannot be raised');
  assert.equal(attr.t_s.vis.iv, '', 'a car for sale shows no gain in top speed');
  await changeAccount({ blueprints: 0 });
  assert.equal((await openGarage()).selected_car, selectedCar, 'viewing a car does not select it');

  // Buy two cars and a garage. The client sends the first request twice, but the player pays only once.
  const repeatedReplies = await Promise.all([buyCar(ember, 'ZC'), buyCar(ember, 'ZC')]);
  assert.deepEqual(repeatedReplies.map((reply) => reply.response_code), [accepted, accepted]);
  await buyCar(sorbet, 'LI');
  const lastReply = await buy({ garage_id: '1' });
  assert.deepEqual(balancesIn(lastReply), { zc: zcLeft, li: 0 });
  assert.equal((await viewCar(ember)).unit_status, carStatus.owned);
  assert.equal((await openGarage()).selected_car, ember);
});

it('upgrades, repairs and levels change how a car drives, and repeated requests cost nothing', async () => {
  const zcBefore = 5000;
  await changeAccount({ zc: zcBefore, 'car.upgr.rp': 6, 'car.repair.t.v': 50 });
  const { selected_car: id, car_details: wornCar } = await openGarage();
  const car = { unit_id: id, car_type: 1 };
  const gripOf = ({ attr }) => attr.h.phy.cur_n_d_fev;
  const torqueOf = ({ attr }) => attr.a.phy.cur_accl;

  // Upgrade the car.
  const tune = (points) => ask('tuneup_car', { ...car, body: 0, luck: 0, ai: 0, tyre: 0, ...points });
  for (const invalidPoints of [{ tyre: 7 }, { tyre: -1, body: 2 }, {}, { ai: 'x' }]) {
    assert.equal((await tune(invalidPoints)).response_code, refused);
  }
  const { rp_balance: pointsLeft } = await tune({ tyre: 2, ai: 1, request_id: 'tuned' });
  assert.equal(pointsLeft, 3);
  const replyAfterCancelling = await tune({ tyre: 2, ai: 1, request_id: 'again', given_up: 'tuned' });
  assert.equal(replyAfterCancelling.response_code, refused, 'a player who cancelled too late is told so, instead of paying twice');
  const tunedCar = await viewCar(id);
  assert.ok(gripOf(tunedCar) > gripOf(wornCar) && torqueOf(tunedCar) > torqueOf(wornCar));

  // Repair the car.
  const repairPrice = 200; // ZC
  const { coin_bal: balances } = await ask('repair_car', { ...car, repair_type: 1, request_id: 'repaired', given_up: 'tuned' });
  assert.equal(balances.zc_balance, zcBefore - repairPrice);
  const { coin_bal: balancesAgain } = await ask('repair_car', { ...car, repair_type: 1 });
  assert.equal(balancesAgain.zc_balance, zcBefore - repairPrice, 'the second repair costs nothing');
  assert.ok(gripOf(await viewCar(id)) > gripOf(tunedCar));
  assert.equal((await ask('repair_car', { ...car, repair_type: 'constructor' })).response_code, refused);

  // Raise the level of the car.
  const [levelPrice, nextLevelPrice] = [950, 1050]; // ZC; these are the prices for a car at level 8
  const zcAfterLevel = zcBefore - repairPrice - levelPrice;
  const buyLevel = (shownPrice) => ask('upgrade_car_xplevel', { ...car, zc: shownPrice });
  assert.equal((await ask('upgrade_car_xplevel', car)).response_code, refused, 'the player has no blueprint cards');
  await changeAccount({ blueprints: 10 + 11 }); // The next two levels need 10 and 11 blueprint cards.
  const { zc: newPrice, coin_bal: balancesAfterLevel } = await buyLevel(levelPrice);
  assert.deepEqual([newPrice, balancesAfterLevel.zc_balance], [nextLevelPrice, zcAfterLevel]);
  const replyToOldPrice = await buyLevel(levelPrice);
  assert.equal(replyToOldPrice.coin_bal.zc_balance, zcAfterLevel, 'nobody pays more than the price that they were shown');
});

it('the garage shows how each car model drives, and each model is the best in one attribute', () => {
  const models = [1, 2, 3, 4].map((number) => makeCar({ b_car_id: number }).attr);

  const shownValues = models.map(({ a: acceleration, b: brakes }) => ({ secondsTo100: acceleration.vis.v, brakingDistance: brakes.vis.v }));
  const measuredValues = [ // CarDriveTest.cpp has measured these values with the game's physics.
    { secondsTo100: '2.45', brakingDistance: '34 M' },
    { secondsTo100: '2.28', brakingDistance: '35 M' },
    { secondsTo100: '1.99', brakingDistance: '37 M' },
    { secondsTo100: '2.12', brakingDistance: '35 M' },
  ];
  assert.deepEqual(shownValues, measuredValues);

  const bestModelIn = (attribute) => {
    const percentages = models.map((attributes) => attributes[attribute].vis.p);
    return 1 + percentages.indexOf(Math.max(...percentages));
  };
  const bestModels = { brakes: bestModelIn('b'), handling: bestModelIn('h'), acceleration: bestModelIn('a'), topSpeed: bestModelIn('t_s') };
  assert.deepEqual(bestModels, { brakes: 1, handling: 2, acceleration: 3, topSpeed: 4 });
});

it('players who pay more get a car that is at least as good, and better than those that they get for free', () => {
  const sumOfBars = ({ attr: { t_s: topSpeed, a: acceleration, h: handling, b: brakes } }) =>
    [topSpeed, acceleration, handling, brakes].reduce((sum, { vis }) => sum + vis.p, 0);
  const cars = offeredCarsFor({ cars: [] }, carTypes.ordinary).filter(({ unit_id: id }) => isCarForSale(id));

  for (const currency of ['ZC', 'LI']) {
    const carsInCurrency = cars.filter(({ unit_id: id }) => carCurrencyOf(id) === currency);
    const cheapestFirst = carsInCurrency.sort((car, other) => carPriceOf(car.unit_id) - carPriceOf(other.unit_id));
    let minSum = sumOfBars(offeredCar(bonusCar)) + 1;
    for (const car of cheapestFirst) {
      assert.ok(sumOfBars(car) >= minSum, car.car_name);
      assert.notDeepEqual(car.attr, offeredCar(loanCar).attr, car.car_name);
      minSum = sumOfBars(car);
    }
  }
});

it('add-ons can be mounted only if the player has them, and energy packs used only if the battery needs them', async () => {
  const { selected_car: id } = await openGarage();
  const buy = (name) => ask('validate_inapp_purchase', { product_id: name, type: 2, group_id: 0 });
  // Mounts an accessory, or uses an energy pack. Returns the response code.
  const equip = async (name, fields) => {
    const reply = await ask('equip_addons', { unit_id: id, car_type: 1, type: 'E', product_id: name, ...fields });
    return reply.response_code;
  };

  // Mount accessories.
  assert.equal(await equip('crown'), refused);
  assert.equal(await equip('cans'), accepted); // Every player owns the cans from the beginning.
  assert.deepEqual((await viewCar(id)).accr, { c5: 1 });
  await equip('cans', { type: 'UE', unequip: 'cans' });
  assert.deepEqual((await viewCar(id)).accr, {});

  // Use energy packs.
  assert.equal(await equip('pack_2'), refused, 'the battery is full');
  await changeAccount({ li: 12, 'car.charge.cur_chrg': 1 });
  await buy('pack_5');
  const shownCharge = { cur_chrg: 1 };
  assert.equal(await equip('pack_2', shownCharge), accepted);
  assert.equal(await equip('pack_5', shownCharge), refused, 'the battery has more charges than the client knows');

  // Buy a weapon.
  await changeAccount({ zc: 1200 });
  const listWeapons = async () => {
    const { add_ons: addOns } = await ask('get_addons', { unit_id: id, car_type: 1 });
    return addOns.weapons.map(({ product_id: name, purchased }) => ({ name, purchased }));
  };
  const expectedWeapons = await listWeapons();
  expectedWeapons.find(({ name }) => name === 'doubleBarrel').purchased = 'Y';
  await buy('doubleBarrel');
  assert.deepEqual(await listWeapons(), expectedWeapons, 'the order stays the same, because the client relies on it');

  const replyForOtherCar = await ask('get_addons', { unit_id: '15', car_type: 1 });
  assert.equal(replyForOtherCar.response_code, refused, 'the player does not own this car');
});

it('a registered player can borrow a market car, and keep it after earning enough with it', async () => {
  assert.equal((await openGarage(carTypes.market)).response_code, refused, 'guests cannot open the market');
  await player.register();
  const { selected_car: selectedCar } = await openGarage();

  // Borrow the car by opening the market.
  const { car_details: loanCar } = await openGarage(carTypes.market);
  assert.deepEqual([loanCar.unit_status, loanCar.car_type], [carStatus.onLoan, carTypes.market]);
  const { selected_car: { car_details: stillSelected } } = await ask('get_dashboarddetails');
  assert.equal(stillSelected.unit_id, selectedCar, 'opening the market does not select a car');

  // The endpoint `update_loanstatus` extends the loan of a car. If the player has earned the car, they can keep it.
  const keepOrExtend = () => ask('update_loanstatus', { unit_id: loanCar.unit_id, car_type: 2 });
  await changeAccount({ zc: 100 });
  assert.equal((await keepOrExtend()).response_code, refused, 'the player cannot afford to extend the loan');
  await viewCar(loanCar.unit_id); // `viewCar` also selects the car.
  await changeAccount({ 'car.stats.t_e': loanCar.stats.loan_ut, 'car.loanEnds': 1 }); // The loan is over, but the player has earned the car.
  assert.equal((await keepOrExtend()).response_code, accepted);
  assert.equal((await openGarage(carTypes.market)).car_details.unit_status, carStatus.owned);
});

it('a training race wears out the car that was driven, not the one that was viewed last', async () => {
  const cara = await (await new Racer(address, 'Cara').logIn()).register();
  const { selected_car: ownCar } = await openGarage(carTypes.ordinary, cara);
  const { selected_car: loanCar } = await openGarage(carTypes.market, cara);

  await cara.ask('get_trainingmode', { unit_id: ownCar, car_type: 1 });
  await cara.ask('trainingmode_result', { type: 1, position: 2 });

  const isWorn = async (id) => (await viewCar(id, cara)).repair.t.v > 0;
  assert.equal(await isWorn(ownCar), true);
  assert.equal(await isWorn(loanCar), false);
});

it('a battery gains charges with time, and only races with a charged car win blueprint cards', async () => {
  const { selected_car: id } = await openGarage();
  await viewCar(id); // `viewCar` also selects the car.
  await ask('get_trainingmode', { unit_id: id, car_type: 1 });
  // The battery holds 5 charges. It gains one charge every half hour, and each race uses one charge.
  const cases = [
    { name: 'charged overnight', charge: 0, hoursAgo: 9, races: 2, chargeAfter: 3, cardsWon: 2 },
    { name: 'nearly full before the night', charge: 4, hoursAgo: 9, races: 3, chargeAfter: 2, cardsWon: 3 },
    { name: 'the clock was set back', charge: 1, hoursAgo: -2, races: 2, chargeAfter: 0, cardsWon: 1 },
  ];
  for (const { name, charge, hoursAgo, races, chargeAfter, cardsWon } of cases) {
    const chargedSince = secondsNow() - hoursAgo * 3600;
    await changeAccount({ blueprints: 0, 'car.upgr.l.c': 0, 'car.charge.cur_chrg': charge, 'car.charge.since': chargedSince });

    for (let i = 0; i < races; i += 1) await ask('trainingmode_result', { type: 1, position: 2 });

    const car = await viewCar(id);
    assert.deepEqual({ chargeAfter: car.charge.cur_chrg, cardsWon: car.level.cur_bp }, { chargeAfter, cardsWon }, name);
  }
});

it('a car is returned when its loan ends, and the player can still buy it with everything that they have changed', async () => {
  const ben = await (await new Racer(address, 'Ben').logIn()).register();
  const changeBen = (fields) => changeAccount({ name: 'Ben', ...fields });
  const { car_details: loanCar } = await openGarage(carTypes.market, ben);
  const { owned_units: [, ownCar] } = await openGarage(carTypes.ordinary, ben);
  // Select an owned car first, and then the one on loan. The owned car must be selected again when the loan ends.
  for (const { unit_id: id } of [ownCar, loanCar]) await ben.ask('set_lastselectedcar', { unit_id: id, data_required: 0, car_type: 2 });

  // On the last day of the loan, the garage shows a countdown.
  const secondsLeft = 2 * 3600;
  await changeBen({ 'car.loanEnds': secondsNow() + secondsLeft });
  const { car_details: { stats: lastDay } } = await openGarage(carTypes.market, ben);
  assert.equal(lastDay.i_d, 'N', 'the time left is sent in seconds on the last day');
  assert.equal(Math.round(lastDay.r_time / 60), secondsLeft / 60);

  // When the loan has ended, the player drives their own car again.
  await changeBen({ 'car.loanEnds': 1, 'car.repair.t.v': 50, 'car.level.c_lvl': 4, 'car.upgr.rp': 3, 'car.upgr.t.c': 2, 'car.stats.t_e': 700 });
  assert.match((await ben.ask('repair_car', { unit_id: loanCar.unit_id, car_type: 2, repair_type: 1 })).msg, /loan/);
  const { car_details: { stats: ended } } = await ben.ask('set_lastselectedcar', { unit_id: loanCar.unit_id, data_required: 1, car_type: 2 });
  assert.deepEqual([ended.i_d, ended.r_time], ['N', 1], 'one second is left, so that the garage finishes its countdown');
  const { selected_car: { car_details: selectedCar }, alerts } = await ben.ask('get_dashboarddetails');
  assert.equal(selectedCar.unit_id, ownCar.unit_id, 'the previous car is selected again');
  assert.equal(alerts.i, 'Y', 'a message informs the player');

  // The player can buy the car that they have borrowed.
  const changesOf = ({ level, upgr, stats }) => ({ level: level.c_lvl, racePoints: upgr.rp, tyreUpgrade: upgr.t.c, earnings: stats.t_e });
  const changes = { level: 4, racePoints: 3, tyreUpgrade: 2, earnings: 700 }; // `changeBen` has set these values above.
  const { car_details: offeredCar, own_car: drivenCar } = await openGarage(carTypes.market, ben);
  assert.equal(offeredCar.unit_id, loanCar.unit_id);
  assert.deepEqual([offeredCar.unit_status, offeredCar.car_type], [carStatus.locked, carTypes.market]);
  assert.deepEqual(changesOf(offeredCar), changes);
  assert.equal(drivenCar.unit_id, ownCar.unit_id, 'the player still drives their own car');

  // Buy the car. The first attempt fails, because the player doesn't have enough QP.
  const buy = () => ben.ask('purchase_nt_car', { unit_id: loanCar.unit_id, car_type: 2, pur_type: 'QP' });
  assert.equal((await buy()).coin_bal.qp_balance, 0);
  await changeBen({ earnedQp: offeredCar.car_price });
  assert.equal((await buy()).coin_bal.qp_balance, 0, 'the player has paid the whole price');
  const { car_details: boughtCar } = await openGarage(carTypes.market, ben);
  assert.equal(boughtCar.unit_status, carStatus.owned);
  assert.deepEqual(changesOf(boughtCar), changes);
});
