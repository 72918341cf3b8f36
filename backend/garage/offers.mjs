// The cars and garages that players are offered, and their prices.
import fs from 'node:fs';
import { makeCar } from '../cars.mjs';
import { sendMessage } from '../inbox.mjs';
import { mergeInto } from '../records.mjs';

// Cars that are offered have fixed ids ("unit_id"), such as "4".
const offersFile = new URL('../../content/source/garage/cars.json', import.meta.url);
const { '//': comment, ...offers } = JSON.parse(fs.readFileSync(offersFile, 'utf8')); // by id
const carsForLi = ['4', '8', '12', '15']; // cost LI; the client has the same list
export const bonusCar = '5'; // for new players who register
export const loanCar = 'market-1'; // the market car: registered players can borrow it for a week, and buy it afterwards

// The relation between a player and a car, as the client's CarTypeEnum.
export const carStatus = { owned: 0, onLoan: 1, rentedIn: 3, locked: 7, guestBonus: 8, spinCar: 9 };
export const carTypes = { ordinary: 1, market: 2 };
export const canDrive = (car) => [carStatus.owned, carStatus.onLoan, carStatus.rentedIn].includes(car.unit_status);

// ---- the offers, by the id of the car ----

const isOffered = (carId) => Object.hasOwn(offers, carId);
export const isCarForSale = (carId) => isOffered(carId) && offers[carId].price !== undefined;
export const carPriceOf = (carId) => offers[carId].price;
export function carCurrencyOf(carId) {
  if (carId === loanCar) return 'QP';
  return carsForLi.includes(carId) ? 'LI' : 'ZC';
}

// Returns the garage's description of a car that the player owns.
export const ownerTextOf = (carId) => offers[carId].ownText ?? offers[carId].text;

// Returns the accessories and the weapon that this car has from the start, as { accr, wp_id }.
export function initialAddOnsOf(carId) {
  const { accr = {}, wp_id = 0 } = isOffered(carId) ? offers[carId].members : {};
  return { accr, wp_id };
}

// Returns a car as it is offered, or undefined if there is no such offer. `members` replace members of the car.
export function offeredCar(carId, members = {}) {
  if (!isOffered(carId)) return undefined;
  const { name, model, rarity, text, ownText, price = 0, status: offerStatus = carStatus.locked, members: offerMembers } = offers[carId];
  const status = members.unit_status ?? offerStatus;
  const isMarketCar = carId === loanCar;
  const isOnLoan = status === carStatus.onLoan;
  const priceMember = carCurrencyOf(carId) === 'LI' ? 'li_price' : 'car_price';
  const upgrades = canDrive({ unit_status: status }) ? {} : { rp: 0 }; // players get the first race points together with the car
  return makeCar({
    ...offerMembers,
    unit_id: carId,
    unit_status: status,
    car_type: isMarketCar ? carTypes.market : carTypes.ordinary,
    car_name: name,
    b_car_id: model,
    rarity,
    buy_toast: isMarketCar && !isOnLoan ? ownText : text,
    [priceMember]: price,
    n_plate: { v: name.toUpperCase() },
    upgr: upgrades,
    ...members,
  });
}

// What a player has changed on a borrowed car. These members are kept after the car has been returned.
const membersKeptAfterLoan = ['level', 'upgr', 'ai', 'stats', 'upgr_visualization', 'n_plate', 'races_held'];

// Returns a car as it is offered to this player, or undefined if there is no such offer. `members` replace members of
// the car.
export function offeredCarFor(account, carId, members) {
  const returnedCar = account.goneBack?.find((car) => car.unit_id === carId) ?? {};
  const keptMembers = {};
  for (const name of membersKeptAfterLoan) {
    if (returnedCar[name] !== undefined) keptMembers[name] = returnedCar[name];
  }
  return offeredCar(carId, { ...keptMembers, ...members });
}

// Returns the cars of this type that the player doesn't have yet.
export function offeredCarsFor(account, carType) {
  const isOffer = (carId) => {
    const offeredType = carId === loanCar ? carTypes.market : carTypes.ordinary;
    const isOwned = account.cars.some((car) => car.unit_id === carId);
    const isOnlyForGuests = carId === bonusCar;
    return offeredType === carType && !isOwned && !(isOnlyForGuests && account.email);
  };
  return Object.keys(offers).filter(isOffer).map((carId) => offeredCarFor(account, carId));
}

// Updates an owned car to match the current offer, and returns it. Earlier versions sold some cars with lights that
// their model never shows. The player's changes are kept: number plate, add-ons, level, and the colour of the light
// below the car.
export function updateToOffer(car) {
  if (!isOffered(car.unit_id)) return car;
  const { model, members: { accr, level, ...looksAndTuning } } = offers[car.unit_id];
  const lightColour = car.upgr_visualization?.ug?.color;
  mergeInto(car, { ...looksAndTuning, b_car_id: model, car_cat: '', attr: null });
  if (lightColour) car.upgr_visualization.ug.color = lightColour;
  return makeCar(car);
}

// Gives the player a car and returns it. If they already have it, nothing changes.
export function grantCar(account, carId, members = {}) {
  const ownedCar = account.cars.find((car) => car.unit_id === carId);
  if (ownedCar) return ownedCar;
  const isOnLoan = members.unit_status === carStatus.onLoan;
  const ownerMembers = isOnLoan ? {} : { buy_toast: ownerTextOf(carId) };
  const car = offeredCarFor(account, carId, { unit_status: carStatus.owned, ...ownerMembers, ...members });
  account.cars.push(car);
  if (account.goneBack) account.goneBack = account.goneBack.filter((returnedCar) => returnedCar.unit_id !== carId);
  return car;
}

// ---- the bonus car for new players, offered after they have chosen a name ----

const secondsToDecide = 600; // the client declines the offer after this time

// Offers the bonus car to the player. Returns the offer for the client.
export function offerBonusCar(account) {
  account.isOffered = true;
  return {
    landing: { type: 2, d_time: secondsToDecide },
    l_content: { s: 'A coupe for you', d: 'Thank you for signing up! This car is our gift to you.' },
    car_details: offeredCar(bonusCar),
  };
}

// Gives the bonus car to a guest who registers after choosing a name. These players don't see the offer, so a message
// informs them.
export function giveBonusCar(account) {
  const { car_name: name } = grantCar(account, bonusCar);
  sendMessage(account, {
    title: 'A coupe for you',
    subtitle: 'Thank you for signing up',
    desc: `${name} is our gift to you. You'll find it in your garage.`,
    action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
  });
}

// ---- garages, by number ----

// The price of each garage. Every player has the first one.
const garagePrices = [null, ['ZC', 1500], ['ZC', 3000], ['LI', 50], ['ZC', 6000], ['LI', 120]];

export const isGarage = (number) => garagePrices[number] !== undefined;
export function hasGarage({ garages = [] }, number) {
  const isFree = garagePrices[number] === null;
  return isFree || garages.includes(number);
}
// Returns [currency, amount].
export const garagePriceOf = (number) => garagePrices[number];

// Returns the price of each garage for the client. It is empty for those that the player has.
export function describeGaragePrices(account) {
  return garagePrices.map((price, number) => {
    if (hasGarage(account, number)) return { type: '', value: '' };
    const [currency, amount] = price;
    return { type: currency, value: String(amount) };
  });
}

export function grantGarage(account, number) {
  account.garages = [...(account.garages ?? []), number];
}
