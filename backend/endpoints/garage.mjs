// The garage: the player's cars, the cars on offer, and everything that players can do with them.
import { selectedCarOf } from '../accounts.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { addOnsFor, equipAddOn } from '../garage/addons.mjs';
import { raiseLevel, refresh } from '../garage/condition.mjs';
import { extendLoan, isLoanOver, newLoan, returnCarsOnLoan } from '../garage/loans.mjs';
import {
  bonusCar, canDrive, carStatus, carTypes, currencyOf, garagesFor, grantCar, grantGarage, isForSale, loanCar, offeredCarFor, offersFor,
  ownerTextOf, priceOf, priceOfGarage,
} from '../garage/offers.mjs';
import { once, sell } from '../once.mjs';
import { pictureOf } from '../profile.mjs';
import { pay } from '../purse.mjs';

const refreshInterval = 60; // seconds

// ---- endpoints that change one of the player's cars ----

// Wraps an endpoint that changes one of the player's cars. The endpoint finds the car in its context.
const withCar = (endpoint) => (form, context) => {
  const { account } = context;
  const car = account.cars.find(({ unit_id: id }) => id === form.unit_id);
  if (!car || !canDrive(car)) return errorReply("You don't have this car.");
  refresh(account, car);
  const reply = endpoint(form, { ...context, car });
  refresh(account, car);
  return reply;
};
// The same, but refuses a car whose loan has ended. Only extending the loan is still possible then.
const withCarNotReturned = (endpoint) =>
  withCar((form, context) => (isLoanOver(context.car) ? errorReply('Your loan of this car has ended.') : endpoint(form, context)));

// ---- the list of cars ----

// Lends the player a car for a week when they first open the market. Guests can't use the market.
function startFirstLoan(account) {
  if (account.hadLoan || account.guestDevice) return;
  account.hadLoan = true;
  grantCar(account, loanCar, newLoan());
}

// Gives registered players their bonus car, unless they have declined it. Players who left the game without answering get
// it, too.
function grantBonusCar(account) {
  if (account.email && !account.hasDeclined) grantCar(account, bonusCar);
}

// Returns the client's summary of a car.
const carSummary = (car) => ({
  unit_id: car.unit_id,
  car_type: car.car_type,
  unit_status: car.unit_status,
  show_info: car.buy_toast ? 'Y' : 'N',
  pic_url: pictureOf(car),
});

function showGarage(form, { account }) {
  const carType = Number(form.asset_type);
  const isMarket = carType === carTypes.market;
  grantBonusCar(account);
  returnCarsOnLoan(account);
  if (isMarket) startFirstLoan(account);
  const ownCars = account.cars.filter((car) => car.car_type === carType);
  const cars = isMarket && account.guestDevice ? ownCars : [...ownCars, ...offersFor(account, carType)];
  if (cars.length === 0) return errorReply("You don't have any market cars yet.");

  // The client shows this car first. The player drives it only after selecting it.
  const findCar = (id) => cars.find((car) => car.unit_id === id);
  const shownCar = findCar(account.selectedCar) ?? findCar(account.lastCars?.[carType]) ?? cars[0];
  return {
    owned_units: cars.map(carSummary),
    selected_car: shownCar.unit_id,
    car_details: refresh(account, shownCar),
    ...(!canDrive(shownCar) && { own_car: refresh(account, selectedCarOf(account)) }), // the car that the player still drives
    grg_unlocked: garagesFor(account),
    ...(form.refresh_garage === 'True' && { grg_refresh_interval: refreshInterval }),
  };
}

// Selects a car. Cars that the player doesn't own can be viewed, but not driven.
function viewCar(form, { account }) {
  grantBonusCar(account);
  const ownCar = account.cars.find((car) => car.unit_id === form.unit_id);
  const car = ownCar ?? offeredCarFor(account, form.unit_id);
  if (!car) return errorReply('This car is no longer available.');
  if (ownCar && canDrive(ownCar)) selectCar(account, ownCar);
  return form.data_required === '1' ? { car_details: refresh(account, car) } : {};
}

// account.lastCars contains the car of each type that was selected last.
function selectCar(account, car) {
  const previousCar = selectedCarOf(account);
  if (previousCar && previousCar !== car) account.lastCars = { ...account.lastCars, [previousCar.car_type]: previousCar.unit_id };
  account.selectedCar = car.unit_id;
}

// ---- buying ----

const notEnough = (amount, currency) => errorReply(`You need ${amount} ${currency} for this.`);

function buyGarage(account, number) {
  const price = priceOfGarage(account, number);
  if (price === undefined) return errorReply('This garage is not available.');
  if (price === null) return {}; // a repeated request: the player already has this garage
  const [currency, amount] = price;
  if (!pay(account, currency, amount)) return notEnough(amount, currency);
  grantGarage(account, number);
  return {};
}

function buyCar(account, id, agreedCurrency) {
  if (account.cars.some((car) => car.unit_id === id)) return {};
  const currency = currencyOf(id);
  if (!isForSale(id) || agreedCurrency !== currency) return errorReply('This car is not for sale.');
  if (!pay(account, currency, priceOf(id))) return errorReply(`You need ${priceOf(id)} ${currency} for this car.`);
  grantCar(account, id);
  account.selectedCar = id;
  return {};
}

// Lets the player keep a car on loan if they have earned enough with it. Otherwise extends the loan.
function keepCarOnLoan(form, { account, car }) {
  if (car.unit_status !== carStatus.onLoan) return errorReply('This car is not on loan.');
  const { type, extend } = car.stats.action;
  const canKeep = type === 1;
  if (canKeep) {
    car.unit_status = carStatus.owned;
    car.buy_toast = ownerTextOf(car.unit_id);
    delete car.loanEnds;
    return {};
  }
  if (!pay(account, 'ZC', extend.ut)) return notEnough(extend.ut, 'ZC');
  extendLoan(car);
  return {};
}

// ---- changing a car ----

function changeNumberPlate(form, { account, car }) {
  const text = String(form.n_plate ?? '').trim();
  const { length } = [...text];
  const isValid = length >= 3 && length <= 16 && !/[\p{C}]| {2}/u.test(text);
  if (!isValid) return errorReply('A number plate needs 3 to 16 characters.');
  if (text === car.n_plate.v) return {};
  if (!pay(account, 'ZC', car.n_plate.ut)) return notEnough(car.n_plate.ut, 'ZC');
  car.n_plate.v = text;
  return {};
}

function buyLevel(form, { account, car }) {
  const { level } = car;
  if (level.c_s_btn !== 'Y') return errorReply('You need more blueprint cards for this car.');
  const currency = car.car_type === carTypes.market ? 'QP' : 'ZC';
  const isPriceOutdated = form.zc !== undefined && Number(form.zc) !== level.zc;
  if (isPriceOutdated) return errorReply(`This car is already at level ${level.c_lvl}. The next level costs ${level.zc} ${currency}.`);
  if (!pay(account, currency, level.zc)) return notEnough(level.zc, currency);
  return { ...raiseLevel(account, car), reload_api: false };
}

function repairCar(form, { account, car }) {
  const parts = new Map([['1', car.repair.t], ['2', car.repair.b]]);
  const part = parts.get(form.repair_type);
  if (!part) return errorReply('There is nothing to repair.');
  if (!pay(account, 'ZC', part.ut)) return notEnough(part.ut, 'ZC');
  part.v = 0;
  return {};
}

// Returns a small number from a form, or undefined if it isn't valid.
const parseNumber = (text) => (/^\d{1,3}$/.test(text ?? '') ? Number(text) : undefined);

// Gives race points to the car's upgrades.
function tuneCar(form, { car }) {
  const { upgr: upgrades } = car;
  const points = { b: parseNumber(form.body), l: parseNumber(form.luck), ai: parseNumber(form.ai), t: parseNumber(form.tyre) };
  const total = Object.values(points).reduce((sum, count) => sum + count, 0); // NaN if a number isn't valid
  const hasRoom = Object.entries(points).every(([name, count]) => upgrades[name].c + count <= upgrades[name].m);
  const isPossible = total > 0 && total <= upgrades.rp && hasRoom;
  if (!isPossible) return errorReply("You don't have enough race points for this.");
  for (const [name, count] of Object.entries(points)) {
    const upgrade = upgrades[name];
    upgrade.c += count;
    upgrade.p = (upgrade.c / upgrade.m) * 100;
  }
  upgrades.rp -= total;
  return { rp_balance: upgrades.rp };
}

export default {
  'api/get_garagedetails': forPlayer(showGarage),
  'api/set_lastselectedcar': forPlayer(viewCar),

  'api/purchase_nt_car': forPlayer(sell((form, { account }) =>
    form.garage_id === undefined ? buyCar(account, form.unit_id, form.pur_type) : buyGarage(account, parseNumber(form.garage_id)),
  )),
  'api/update_loanstatus': forPlayer(sell(withCar(keepCarOnLoan))),

  'api/claim_unitasset': forPlayer((form, { account }) => {
    if (account.isOffered) account.selectedCar = grantCar(account, bonusCar).unit_id;
    delete account.isOffered;
    return {};
  }),
  'api/decline_unitasset': forPlayer((form, { account }) => {
    delete account.isOffered;
    account.hasDeclined = true;
    return {};
  }),

  'api/get_addons': forPlayer(withCar((form, { account, car, baseUrl }) => ({ add_ons: addOnsFor(account, car, baseUrl) }))),
  'api/equip_addons': forPlayer(once(withCarNotReturned((form, { account, car }) => equipAddOn(account, car, form)))),

  'api/update_nameplate': forPlayer(sell(withCarNotReturned(changeNumberPlate))),
  'api/upgrade_car_xplevel': forPlayer(sell(withCarNotReturned(buyLevel))),
  'api/repair_car': forPlayer(sell(withCarNotReturned(repairCar))),
  'api/tuneup_car': forPlayer(once(withCarNotReturned(tuneCar), 'tune-up')),
};
