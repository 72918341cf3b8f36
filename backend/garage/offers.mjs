// The cars and places that everybody is offered in the garage, and what they cost.
import fs from 'node:fs';
import { makeCar } from '../cars.mjs';
import { tell } from '../inbox.mjs';
import { merge } from '../records.mjs';

const { '//': _, ...cars } = JSON.parse(fs.readFileSync(new URL('../../content/source/garage/cars.json', import.meta.url), 'utf8'));
const forLi = ['4', '8', '12', '15']; // as the client knows it
export const status = { owned: 0, onLoan: 1, locked: 7, guestBonus: 8, spinCar: 9 };
export const canDrive = (car) => [status.owned, status.onLoan, 3].includes(car.unit_status); // 3: rented
export const bonusCar = '5';
export const loanCar = 'market-1'; // of the market: lent to everybody for a week, and sold afterwards
export const kinds = { ordinary: 1, market: 2 };

const isOffered = (unit) => Object.hasOwn(cars, unit);
export const currencyOf = (unit) => (unit === loanCar ? 'QP' : forLi.includes(unit) ? 'LI' : 'ZC');
export const priceOf = (unit) => cars[unit].price;
export const isForSale = (unit) => isOffered(unit) && cars[unit].price !== undefined;

export function offeredCar(unit, more = {}) {
  if (!isOffered(unit)) return undefined;
  const { name, model, rarity, text, ownText, price = 0, status: own = status.locked, members } = cars[unit];
  const { unit_status = own } = more;
  const isInMarket = unit === loanCar;
  return makeCar({
    ...members,
    unit_id: unit,
    unit_status,
    car_type: isInMarket ? kinds.market : kinds.ordinary,
    car_name: name,
    b_car_id: model,
    rarity,
    buy_toast: isInMarket && unit_status !== status.onLoan ? ownText : text,
    [currencyOf(unit) === 'LI' ? 'li_price' : 'car_price']: price,
    n_plate: { v: name.toUpperCase() },
    ...(!canDrive({ unit_status }) && { upgr: { rp: 0 } }), // its first race points come with it
    ...more,
  });
}

// What a player has made of a car that was lent to him and went back: it waits for him.
const made = ['level', 'upgr', 'ai', 'stats', 'upgr_visualization', 'n_plate', 'races_held'];
export function offerTo(account, unit, more) {
  const before = account.goneBack?.find((car) => car.unit_id === unit) ?? {};
  return offeredCar(unit, { ...Object.fromEntries(made.filter((name) => before[name] !== undefined).map((name) => [name, before[name]])), ...more });
}

// What is mounted on it from the start.
export const partsOf = (unit) => ({ accr: {}, wp_id: 0, ...(isOffered(unit) && cars[unit].members) });

// An owned car as it is offered now: earlier versions sold some with lights that their model never shows. What its owner
// changes stays: the plate, add-ons, the level, and the colour below the car.
export function asOffered(car) {
  if (!isOffered(car.unit_id)) return car;
  const { model, members: { accr, level, ...looks } } = cars[car.unit_id];
  const below = car.upgr_visualization?.ug?.color;
  merge(car, { ...looks, b_car_id: model, car_cat: '', attr: null });
  if (below) car.upgr_visualization.ug.color = below;
  return makeCar(car);
}

// Those of a kind that an account has not got yet, in the order of their price class.
export const offersFor = (account, kind) =>
  Object.keys(cars).filter((unit) => (unit === loanCar) === (kind === kinds.market) && !(unit === bonusCar && account.email) && !account.cars.some((car) => car.unit_id === unit)).map((unit) => offerTo(account, unit));

// What the garage says of it once it is the player's.
export const ownTextOf = (unit) => cars[unit].ownText ?? cars[unit].text;

// Whatever gives cars away calls this. Nobody gets one twice.
export function grantCar(account, unit, more = {}) {
  const owned = account.cars.find((car) => car.unit_id === unit);
  if (owned) return owned;
  const isLent = more.unit_status === status.onLoan;
  const car = offerTo(account, unit, { unit_status: status.owned, ...(!isLent && { buy_toast: ownTextOf(unit) }), ...more });
  account.cars.push(car);
  if (account.goneBack) account.goneBack = account.goneBack.filter((one) => one.unit_id !== unit);
  return car;
}

// ---- what new players are offered when they have a name ----

const secondsToDecide = 600; // who has not answered by then has declined for good

export function offerCar(account) {
  account.isOffered = true;
  return {
    landing: { type: 2, d_time: secondsToDecide },
    l_content: { s: 'A coupe for you', d: 'Thank you for signing up! This car is our gift to you.' },
    car_details: offeredCar(bonusCar),
  };
}

// A guest has chosen a name before he signs up, and is not asked: so he hears of it.
export function bringBonus(account) {
  const { car_name: name } = grantCar(account, bonusCar);
  tell(account, {
    title: 'A coupe for you',
    subtitle: 'Thank you for signing up',
    desc: `${name} is our gift to you. You'll find it in your garage.`,
    action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
  });
}

// ---- places, by number; the first is everybody's ----

const places = [null, ['ZC', 1500], ['ZC', 3000], ['LI', 50], ['ZC', 6000], ['LI', 120]];
const hasPlace = (account, number) => places[number] === null || (account.garages ?? []).includes(number);
export const placesFor = (account) =>
  places.map((price, number) => (hasPlace(account, number) ? { type: '', value: '' } : { type: price[0], value: String(price[1]) }));
export const priceOfPlace = (account, number) => (places[number] === undefined ? undefined : hasPlace(account, number) ? null : places[number]);
export const grantPlace = (account, number) => (account.garages = [...(account.garages ?? []), number]);
