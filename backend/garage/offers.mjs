// The cars and garage places that players are offered, and their prices.
import fs from 'node:fs';
import { makeCar } from '../cars.mjs';
import { tell } from '../inbox.mjs';
import { merge } from '../records.mjs';

const { '//': _, ...cars } = JSON.parse(fs.readFileSync(new URL('../../content/source/garage/cars.json', import.meta.url), 'utf8'));
const forLi = ['4', '8', '12', '15']; // cars that cost LI; the client has the same list
export const status = { owned: 0, onLoan: 1, locked: 7, guestBonus: 8, spinCar: 9 };
export const canDrive = (car) => [status.owned, status.onLoan, 3].includes(car.unit_status); // 3: rented
export const bonusCar = '5';
export const loanCar = 'market-1'; // the market car: every player can borrow it for a week, and buy it afterwards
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
    ...(!canDrive({ unit_status }) && { upgr: { rp: 0 } }), // players get the first race points together with the car
    ...more,
  });
}

// What a player has changed on a borrowed car. These members are kept after the car has been returned.
const made = ['level', 'upgr', 'ai', 'stats', 'upgr_visualization', 'n_plate', 'races_held'];
export function offerTo(account, unit, more) {
  const before = account.goneBack?.find((car) => car.unit_id === unit) ?? {};
  return offeredCar(unit, { ...Object.fromEntries(made.filter((name) => before[name] !== undefined).map((name) => [name, before[name]])), ...more });
}

// Returns the accessories and the weapon that this car has from the start.
export const partsOf = (unit) => ({ accr: {}, wp_id: 0, ...(isOffered(unit) && cars[unit].members) });

// Updates an owned car to match the current offer. Earlier versions sold some cars with lights that their model never
// shows. The player's changes are kept: number plate, add-ons, level, and the colour of the light below the car.
export function asOffered(car) {
  if (!isOffered(car.unit_id)) return car;
  const { model, members: { accr, level, ...looks } } = cars[car.unit_id];
  const below = car.upgr_visualization?.ug?.color;
  merge(car, { ...looks, b_car_id: model, car_cat: '', attr: null });
  if (below) car.upgr_visualization.ug.color = below;
  return makeCar(car);
}

// Returns the cars of a kind that the player doesn't have yet, ordered by price class.
export const offersFor = (account, kind) =>
  Object.keys(cars).filter((unit) => (unit === loanCar) === (kind === kinds.market) && !(unit === bonusCar && account.email) && !account.cars.some((car) => car.unit_id === unit)).map((unit) => offerTo(account, unit));

// Returns the garage's description of a car that the player owns.
export const ownTextOf = (unit) => cars[unit].ownText ?? cars[unit].text;

// Gives the player a car and returns it. If they already have it, nothing changes.
export function grantCar(account, unit, more = {}) {
  const owned = account.cars.find((car) => car.unit_id === unit);
  if (owned) return owned;
  const isLent = more.unit_status === status.onLoan;
  const car = offerTo(account, unit, { unit_status: status.owned, ...(!isLent && { buy_toast: ownTextOf(unit) }), ...more });
  account.cars.push(car);
  if (account.goneBack) account.goneBack = account.goneBack.filter((one) => one.unit_id !== unit);
  return car;
}

// ---- the bonus car for new players, offered after they have chosen a name ----

const secondsToDecide = 600; // the offer counts as declined after this time

export function offerCar(account) {
  account.isOffered = true;
  return {
    landing: { type: 2, d_time: secondsToDecide },
    l_content: { s: 'A coupe for you', d: 'Thank you for signing up! This car is our gift to you.' },
    car_details: offeredCar(bonusCar),
  };
}

// Gives a guest the bonus car when they register. Guests have already chosen a name and don't see the offer, so a message
// informs them.
export function bringBonus(account) {
  const { car_name: name } = grantCar(account, bonusCar);
  tell(account, {
    title: 'A coupe for you',
    subtitle: 'Thank you for signing up',
    desc: `${name} is our gift to you. You'll find it in your garage.`,
    action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
  });
}

// ---- places in the garage, by number; every player has the first ----

const places = [null, ['ZC', 1500], ['ZC', 3000], ['LI', 50], ['ZC', 6000], ['LI', 120]];
const hasPlace = (account, number) => places[number] === null || (account.garages ?? []).includes(number);
export const placesFor = (account) =>
  places.map((price, number) => (hasPlace(account, number) ? { type: '', value: '' } : { type: price[0], value: String(price[1]) }));
// Returns the price of a place. Returns null if the player already has it, and undefined if it doesn't exist.
export const priceOfPlace = (account, number) => (places[number] === undefined ? undefined : hasPlace(account, number) ? null : places[number]);
export const grantPlace = (account, number) => (account.garages = [...(account.garages ?? []), number]);
