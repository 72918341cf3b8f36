// The garage: the player's cars, the cars on offer, and everything that players can do with them.
import { forPlayer, refuse, selectedCarOf } from '../accounts.mjs';
import { once, sell } from '../once.mjs';
import { pictureOf } from '../profile.mjs';
import { pay } from '../purse.mjs';
import { addOnsFor, equip } from '../garage/addons.mjs';
import { endLoans, extendLoan, isLoanOver, raiseLevel, refresh, startLoan } from '../garage/condition.mjs';
import { bonusCar, canDrive, currencyOf, grantCar, grantPlace, isForSale, kinds, loanCar, offersFor, offerTo, ownTextOf, placesFor, priceOf, priceOfPlace, status } from '../garage/offers.mjs';

const refreshInterval = 60; // seconds
const notYours = refuse("You don't have this car.");
const mayChange = (account, form) => account.cars.find((car) => car.unit_id === form.unit_id && canDrive(car));

function select(account, car) {
  if (!canDrive(car)) return;
  const before = selectedCarOf(account);
  if (before && before !== car) account.lastCars = { ...account.lastCars, [before.car_type]: before.unit_id };
  account.selectedCar = car.unit_id;
}

// Wraps an endpoint that changes one of the player's cars. The endpoint finds the car in its context.
const withCar = (answer) => (form, context) => {
  const car = mayChange(context.account, form);
  if (!car) return notYours;
  refresh(context.account, car);
  const reply = answer(form, { ...context, car });
  refresh(context.account, car);
  return reply;
};
// The same, but refuses a car whose loan has ended. Only extending the loan is still possible then.
const withLastingCar = (answer) => withCar((form, context) => (isLoanOver(context.car) ? refuse('Your loan of this car has ended.') : answer(form, context)));

// Lends the player a car for a week when they first open the market. Guests can't use the market.
function beginLoan(account) {
  if (account.hadLoan || account.guestDevice) return;
  account.hadLoan = true;
  grantCar(account, loanCar, startLoan());
}

// Gives registered players their bonus car, unless they have declined it. Players who left the game without answering get
// it, too.
function giveBonus(account) {
  if (account.email && !account.hasDeclined) grantCar(account, bonusCar);
}

const unitOf = (car) => ({ unit_id: car.unit_id, car_type: car.car_type, unit_status: car.unit_status, show_info: car.buy_toast ? 'Y' : 'N', pic_url: pictureOf(car) });

const points = (text) => (/^\d{1,3}$/.test(text ?? '') ? Number(text) : undefined);

export default {
  'api/get_garagedetails': forPlayer((form, { account }) => {
    const kind = Number(form.asset_type);
    giveBonus(account);
    endLoans(account);
    if (kind === kinds.market) beginLoan(account);
    const own = account.cars.filter((car) => car.car_type === kind);
    const cars = kind === kinds.market && account.guestDevice ? own : [...own, ...offersFor(account, kind)];
    if (!cars.length) return refuse("You don't have any market cars yet.");
    // The client shows this car first. The player drives it only after selecting it.
    const selected = cars.find((car) => car.unit_id === account.selectedCar) ?? cars.find((car) => car.unit_id === account.lastCars?.[kind]) ?? cars[0];
    return {
      owned_units: cars.map(unitOf),
      selected_car: selected.unit_id,
      car_details: refresh(account, selected),
      ...(!canDrive(selected) && { own_car: refresh(account, selectedCarOf(account)) }), // the car that the player still drives
      grg_unlocked: placesFor(account),
      ...(form.refresh_garage === 'True' && { grg_refresh_interval: refreshInterval }),
    };
  }),

  // Selects a car. Cars that the player doesn't own can be viewed, but not driven.
  'api/set_lastselectedcar': forPlayer((form, { account }) => {
    giveBonus(account);
    const own = account.cars.find((car) => car.unit_id === form.unit_id);
    const car = own ?? offerTo(account, form.unit_id);
    if (!car) return refuse('This car is no longer available.');
    if (own) select(account, own);
    return form.data_required === '1' ? { car_details: refresh(account, car) } : {};
  }),

  'api/purchase_nt_car': forPlayer(sell((form, { account }) => {
    if (form.garage_id !== undefined) {
      const number = points(form.garage_id);
      const price = priceOfPlace(account, number);
      if (price === undefined) return refuse('This garage is not available.');
      if (price === null) return {}; // a repeated request: the player already has this place
      if (!pay(account, ...price)) return refuse(`You need ${price[1]} ${price[0]} for this.`);
      grantPlace(account, number);
      return {};
    }
    const unit = form.unit_id;
    if (account.cars.some((car) => car.unit_id === unit)) return {};
    if (!isForSale(unit) || form.pur_type !== currencyOf(unit)) return refuse('This car is not for sale.');
    if (!pay(account, currencyOf(unit), priceOf(unit))) return refuse(`You need ${priceOf(unit)} ${currencyOf(unit)} for this car.`);
    grantCar(account, unit);
    account.selectedCar = unit;
    return {};
  })),

  'api/update_loanstatus': forPlayer(sell(withCar((form, { account, car }) => {
    if (car.unit_status !== status.onLoan) return refuse('This car is not on loan.');
    const { type, extend } = car.stats.action;
    if (type === 1) {
      car.unit_status = status.owned;
      car.buy_toast = ownTextOf(car.unit_id);
      delete car.loanEnds;
      return {};
    }
    if (!pay(account, 'ZC', extend.ut)) return refuse(`You need ${extend.ut} ZC for this.`);
    extendLoan(car);
    return {};
  }))),

  'api/update_nameplate': forPlayer(sell(withLastingCar((form, { account, car }) => {
    const text = String(form.n_plate ?? '').trim();
    const length = [...text].length;
    if (length < 3 || length > 16 || /[\p{C}]| {2}/u.test(text)) return refuse('A number plate needs 3 to 16 characters.');
    if (text === car.n_plate.v) return {};
    if (!pay(account, 'ZC', car.n_plate.ut)) return refuse(`You need ${car.n_plate.ut} ZC for this.`);
    car.n_plate.v = text;
    return {};
  }))),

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
  'api/equip_addons': forPlayer(once(withLastingCar((form, { account, car }) => equip(account, car, form)))),

  'api/upgrade_car_xplevel': forPlayer(sell(withLastingCar((form, { account, car }) => {
    if (car.level.c_s_btn !== 'Y') return refuse('You need more blueprint cards for this car.');
    const currency = car.car_type === kinds.market ? 'QP' : 'ZC';
    if (form.zc !== undefined && Number(form.zc) !== car.level.zc) return refuse(`This car is already at level ${car.level.c_lvl}. The next level costs ${car.level.zc} ${currency}.`);
    if (!pay(account, currency, car.level.zc)) return refuse(`You need ${car.level.zc} ${currency} for this.`);
    return { ...raiseLevel(account, car), reload_api: false };
  }))),

  'api/repair_car': forPlayer(sell(withLastingCar((form, { account, car }) => {
    const part = new Map([['1', car.repair.t], ['2', car.repair.b]]).get(form.repair_type);
    if (!part) return refuse('There is nothing to repair.');
    if (!pay(account, 'ZC', part.ut)) return refuse(`You need ${part.ut} ZC for this.`);
    part.v = 0;
    return {};
  }))),

  'api/tuneup_car': forPlayer(once(withLastingCar((form, { car }) => {
    const { upgr } = car;
    const given = { b: points(form.body), l: points(form.luck), ai: points(form.ai), t: points(form.tyre) };
    const total = Object.values(given).reduce((sum, count) => sum + count, 0);
    const fits = Object.entries(given).every(([row, count]) => upgr[row].c + count <= upgr[row].m);
    if (!(total > 0) || total > upgr.rp || !fits) return refuse("You don't have enough race points for this.");
    for (const [row, count] of Object.entries(given)) {
      upgr[row].c += count;
      upgr[row].p = (upgr[row].c / upgr[row].m) * 100;
    }
    upgr.rp -= total;
    return { rp_balance: upgr.rp };
  }), 'tune-up')),
};
