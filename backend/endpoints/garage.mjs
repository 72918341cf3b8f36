// The garage: the player's cars, the cars on offer, and everything that players can do with them.
import { selectedCarOf } from '../accounts.mjs';
import { errorReply, forPlayer } from '../forPlayer.mjs';
import { applyAddOn, describeAddOns } from '../garage/addons.mjs';
import { raiseLevel, updateCondition } from '../garage/condition.mjs';
import { extendLoan, isLoanOver, membersForNewLoan, returnCarsOnLoan } from '../garage/loans.mjs';
import {
  bonusCar, canDrive, carCurrencyOf, carPriceOf, carStatus, carTypes, describeGaragePrices, garagePriceOf, grantCar, grantGarage, hasGarage,
  isCarForSale, isGarage, loanCar, offeredCarFor, offeredCarsFor, ownerTextOf,
} from '../garage/offers.mjs';
import { idempotent, idempotentPurchase } from '../idempotent.mjs';
import { pictureOf } from '../profile.mjs';
import { pay } from '../purse.mjs';

const refreshInterval = 60; // seconds

// ---- endpoints that change one of the player's cars ----

// Wraps an endpoint that needs one of the player's cars. The endpoint finds the `car` in its context.
const withCar = (endpoint) => (form, context) => {
  const { account } = context;
  const car = account.cars.find(({ unit_id: id }) => id === form.unit_id);
  if (!car || !canDrive(car)) return errorReply("You don't have this car.");
  updateCondition(account, car);
  const reply = endpoint(form, { ...context, car });
  updateCondition(account, car);
  return reply;
};

// The same, but refuses a car whose loan has ended. Only extending the loan is still possible then.
const withCarNotReturned = (endpoint) =>
  withCar((form, context) => {
    if (isLoanOver(context.car)) return errorReply('Your loan of this car has ended.');
    return endpoint(form, context);
  });

// ---- the list of cars ----

// Lends the player a car for a week when they first open the market. Guests can't use the market.
function startFirstLoan(account) {
  if (account.hadLoan || account.guestDevice) return;
  account.hadLoan = true;
  grantCar(account, loanCar, membersForNewLoan());
}

// Gives registered players their bonus car, unless they have declined it. Players who left the game without answering get
// it, too.
function grantBonusCar(account) {
  if (account.email && !account.hasDeclined) grantCar(account, bonusCar);
}

// Returns the client's summary of a car.
const describeCarInList = (car) => ({
  unit_id: car.unit_id,
  car_type: car.car_type,
  unit_status: car.unit_status,
  show_info: car.buy_toast ? 'Y' : 'N',
  pic_url: pictureOf(car),
});

// Returns the cars of one type: those that the player has, and those that they can get. Before that, gives the player
// the cars that they should have, and takes back those whose loan has ended.
function openGarage(form, { account }) {
  const carType = Number(form.asset_type);
  const isMarket = carType === carTypes.market;
  grantBonusCar(account);
  returnCarsOnLoan(account);
  if (isMarket) startFirstLoan(account);

  const ownCars = account.cars.filter((car) => car.car_type === carType);
  const canGetCars = !isMarket || !account.guestDevice;
  const cars = canGetCars ? [...ownCars, ...offeredCarsFor(account, carType)] : ownCars;
  if (cars.length === 0) return errorReply("You don't have any market cars yet.");

  const shownCar = carToShowFirst(account, cars, carType);
  const reply = {
    owned_units: cars.map(describeCarInList),
    selected_car: shownCar.unit_id,
    car_details: updateCondition(account, shownCar),
    grg_unlocked: describeGaragePrices(account),
  };
  if (!canDrive(shownCar)) reply.own_car = updateCondition(account, selectedCarOf(account)); // the car that the player still drives
  if (form.refresh_garage === 'True') reply.grg_refresh_interval = refreshInterval;
  return reply;
}

// Returns the selected car, if it is one of these cars. Otherwise returns the one of this type that was selected last, or the
// first one.
function carToShowFirst({ selectedCar, lastCars }, cars, carType) {
  const findCar = (id) => cars.find((car) => car.unit_id === id);
  return findCar(selectedCar) ?? findCar(lastCars?.[carType]) ?? cars[0];
}

// Selects the car if the player can drive it. Other cars can only be viewed.
function viewOrSelectCar(form, { account }) {
  grantBonusCar(account);
  const ownCar = account.cars.find((car) => car.unit_id === form.unit_id);
  const car = ownCar ?? offeredCarFor(account, form.unit_id);
  if (!car) return errorReply('This car is no longer available.');
  if (ownCar && canDrive(ownCar)) selectCar(account, ownCar);
  return form.data_required === '1' ? { car_details: updateCondition(account, car) } : {};
}

// For each type, account.lastCars contains the id of a car that was selected earlier.
function selectCar(account, car) {
  const previousCar = selectedCarOf(account);
  if (previousCar && previousCar !== car) {
    account.lastCars = { ...account.lastCars, [previousCar.car_type]: previousCar.unit_id };
  }
  account.selectedCar = car.unit_id;
}

// ---- getting cars and garages ----

const notEnoughReply = (amount, currency) => errorReply(`You need ${amount} ${currency} for this.`);

function buyCarOrGarage(form, { account }) {
  if (form.garage_id !== undefined) return buyGarage(account, parseSmallNumber(form.garage_id));
  return buyCar(account, form.unit_id, form.pur_type);
}

function buyGarage(account, number) {
  if (!isGarage(number)) return errorReply('This garage is not available.');
  if (hasGarage(account, number)) return {}; // a repeated request
  const [currency, amount] = garagePriceOf(number);
  if (!pay(account, currency, amount)) return notEnoughReply(amount, currency);
  grantGarage(account, number);
  return {};
}

// `shownCurrency` is the currency that the client has shown.
function buyCar(account, carId, shownCurrency) {
  const isOwned = account.cars.some((car) => car.unit_id === carId);
  if (isOwned) return {}; // a repeated request
  const currency = carCurrencyOf(carId);
  if (!isCarForSale(carId) || shownCurrency !== currency) return errorReply('This car is not for sale.');
  const price = carPriceOf(carId);
  if (!pay(account, currency, price)) return errorReply(`You need ${price} ${currency} for this car.`);
  grantCar(account, carId);
  account.selectedCar = carId;
  return {};
}

// Lets the player keep a car on loan if they have earned enough with it. Otherwise extends the loan.
function keepOrExtendLoan(form, { account, car }) {
  if (car.unit_status !== carStatus.onLoan) return errorReply('This car is not on loan.');
  const { type: actionType, extend: { ut: extensionPrice } } = car.stats.action;
  const canKeep = actionType === 1;
  if (canKeep) {
    car.unit_status = carStatus.owned;
    car.buy_toast = ownerTextOf(car.unit_id);
    delete car.loanEnds;
    return {};
  }
  if (!pay(account, 'ZC', extensionPrice)) return notEnoughReply(extensionPrice, 'ZC');
  extendLoan(car);
  return {};
}

function acceptBonusCar(form, { account }) {
  if (account.isOffered) account.selectedCar = grantCar(account, bonusCar).unit_id;
  delete account.isOffered;
  return {};
}
function declineBonusCar(form, { account }) {
  delete account.isOffered;
  account.hasDeclined = true;
  return {};
}

// ---- changing a car ----

function changeNumberPlate(form, { account, car }) {
  const text = String(form.n_plate ?? '').trim();
  const { length } = [...text];
  const hasValidCharacters = !/[\p{C}]| {2}/u.test(text);
  if (length < 3 || length > 16 || !hasValidCharacters) return errorReply('A number plate needs 3 to 16 characters.');
  if (text === car.n_plate.v) return {};
  const { ut: price } = car.n_plate;
  if (!pay(account, 'ZC', price)) return notEnoughReply(price, 'ZC');
  car.n_plate.v = text;
  return {};
}

function buyLevel(form, { account, car }) {
  const { c_lvl: currentLevel, zc: price, c_s_btn: canRaiseLevel } = car.level;
  if (canRaiseLevel !== 'Y') return errorReply('You need more blueprint cards for this car.');
  const currency = car.car_type === carTypes.market ? 'QP' : 'ZC';
  const isShownPriceOutdated = form.zc !== undefined && Number(form.zc) !== price;
  if (isShownPriceOutdated) return errorReply(`This car is already at level ${currentLevel}. The next level costs ${price} ${currency}.`);
  if (!pay(account, currency, price)) return notEnoughReply(price, currency);
  return { ...raiseLevel(account, car), reload_api: false };
}

function repairCar(form, { account, car }) {
  const parts = new Map([['1', car.repair.t], ['2', car.repair.b]]); // tyres and body
  const part = parts.get(form.repair_type);
  if (!part) return errorReply('There is nothing to repair.');
  const { ut: price } = part;
  if (!pay(account, 'ZC', price)) return notEnoughReply(price, 'ZC');
  part.v = 0;
  return {};
}

// Returns a number from 0 to 999, or undefined if the text isn't one.
const parseSmallNumber = (text) => (/^\d{1,3}$/.test(text ?? '') ? Number(text) : undefined);

// Spends race points on the car's upgrades.
function tuneCar(form, { car }) {
  const { upgr: upgrades } = car;
  const addedPoints = {
    b: parseSmallNumber(form.body),
    l: parseSmallNumber(form.luck),
    ai: parseSmallNumber(form.ai),
    t: parseSmallNumber(form.tyre),
  };
  const areNumbers = !Object.values(addedPoints).includes(undefined);
  const total = Object.values(addedPoints).reduce((sum, points) => sum + points, 0);
  const hasRoom = Object.entries(addedPoints).every(([name, points]) => upgrades[name].c + points <= upgrades[name].m);
  const isPossible = areNumbers && total > 0 && total <= upgrades.rp && hasRoom;
  if (!isPossible) return errorReply("You don't have enough race points for this.");
  for (const [name, points] of Object.entries(addedPoints)) {
    const upgrade = upgrades[name];
    upgrade.c += points;
    upgrade.p = (upgrade.c / upgrade.m) * 100;
  }
  upgrades.rp -= total;
  return { rp_balance: upgrades.rp };
}

// ---- add-ons ----

function listAddOns(form, { account, car, baseUrl }) {
  return { add_ons: describeAddOns(account, car, baseUrl) };
}
function equipAddOn(form, { account, car }) {
  return applyAddOn(account, car, form);
}

export default {
  'api/get_garagedetails': forPlayer(openGarage),
  'api/set_lastselectedcar': forPlayer(viewOrSelectCar),

  'api/purchase_nt_car': forPlayer(idempotentPurchase(buyCarOrGarage)),
  'api/update_loanstatus': forPlayer(idempotentPurchase(withCar(keepOrExtendLoan))),
  'api/claim_unitasset': forPlayer(acceptBonusCar),
  'api/decline_unitasset': forPlayer(declineBonusCar),

  'api/get_addons': forPlayer(withCar(listAddOns)),
  'api/equip_addons': forPlayer(idempotent(withCarNotReturned(equipAddOn))),

  'api/update_nameplate': forPlayer(idempotentPurchase(withCarNotReturned(changeNumberPlate))),
  'api/upgrade_car_xplevel': forPlayer(idempotentPurchase(withCarNotReturned(buyLevel))),
  'api/repair_car': forPlayer(idempotentPurchase(withCarNotReturned(repairCar))),
  'api/tuneup_car': forPlayer(idempotent(withCarNotReturned(tuneCar), 'tune-up')),
};
