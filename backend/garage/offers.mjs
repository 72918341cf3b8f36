// The cars and garages that players are offered, and their prices.
import fs from 'node:fs';
import { makeCar } from '../cars.mjs';
import { sendMessage } from '../inbox.mjs';
import { merge } from '../records.mjs';

// Cars that are offered have fixed ids ("unit_id"), such as "4".
const offersFile = new URL('../../content/source/garage/cars.json', import.meta.url);
const { '//': comment, ...offers } = JSON.parse(fs.readFileSync(offersFile, 'utf8'));
const carsForLi = ['4', '8', '12', '15']; // cost LI; the client has the same list
export const bonusCar = '5'; // for new players who register
export const loanCar = 'market-1'; // the market car: every player can borrow it for a week, and buy it afterwards

// The relation between a player and a car, as the client's CarTypeEnum.
export const carStatus = { owned: 0, onLoan: 1, rentedIn: 3, locked: 7, guestBonus: 8, spinCar: 9 };
export const carTypes = { ordinary: 1, market: 2 };
export const canDrive = (car) => [carStatus.owned, carStatus.onLoan, carStatus.rentedIn].includes(car.unit_status);

// ---- the offers, by the id of the car ----

const isOffered = (id) => Object.hasOwn(offers, id);
export const isForSale = (id) => isOffered(id) && offers[id].price !== undefined;
export const priceOf = (id) => offers[id].price;
export function currencyOf(id) {
  if (id === loanCar) return 'QP';
  return carsForLi.includes(id) ? 'LI' : 'ZC';
}
// Returns the garage's description of a car that the player owns.
export const ownerTextOf = (id) => offers[id].ownText ?? offers[id].text;
// Returns the accessories and the weapon that this car has from the start.
export const initialAddOnsOf = (id) => ({ accr: {}, wp_id: 0, ...(isOffered(id) && offers[id].members) });

// Returns a car as it is offered, or undefined if there is no such offer. `members` replace members of the car.
export function offeredCar(id, members = {}) {
  if (!isOffered(id)) return undefined;
  const { name, model, rarity, text, ownText, price = 0, status = carStatus.locked, members: offerMembers } = offers[id];
  const { unit_status = status } = members;
  const isMarketCar = id === loanCar;
  return makeCar({
    ...offerMembers,
    unit_id: id,
    unit_status,
    car_type: isMarketCar ? carTypes.market : carTypes.ordinary,
    car_name: name,
    b_car_id: model,
    rarity,
    buy_toast: isMarketCar && unit_status !== carStatus.onLoan ? ownText : text,
    [currencyOf(id) === 'LI' ? 'li_price' : 'car_price']: price,
    n_plate: { v: name.toUpperCase() },
    ...(!canDrive({ unit_status }) && { upgr: { rp: 0 } }), // players get the first race points together with the car
    ...members,
  });
}

// What a player has changed on a borrowed car. These members are kept after the car has been returned.
const membersKeptAfterLoan = ['level', 'upgr', 'ai', 'stats', 'upgr_visualization', 'n_plate', 'races_held'];

// Returns a car as it is offered to this player.
export function offeredCarFor(account, id, members) {
  const returnedCar = account.goneBack?.find((car) => car.unit_id === id) ?? {};
  const keptNames = membersKeptAfterLoan.filter((name) => returnedCar[name] !== undefined);
  return offeredCar(id, { ...Object.fromEntries(keptNames.map((name) => [name, returnedCar[name]])), ...members });
}

// Returns the cars of this type that the player doesn't have yet, ordered by price class.
export function offersFor(account, carType) {
  const isOfType = (id) => (id === loanCar) === (carType === carTypes.market);
  const isOwned = (id) => account.cars.some((car) => car.unit_id === id);
  const isOnlyForGuests = (id) => id === bonusCar;
  const ids = Object.keys(offers).filter((id) => isOfType(id) && !isOwned(id) && !(isOnlyForGuests(id) && account.email));
  return ids.map((id) => offeredCarFor(account, id));
}

// Updates an owned car to match the current offer. Earlier versions sold some cars with lights that their model never
// shows. The player's changes are kept: number plate, add-ons, level, and the colour of the light below the car.
export function updateToOffer(car) {
  if (!isOffered(car.unit_id)) return car;
  const { model, members: { accr, level, ...looks } } = offers[car.unit_id];
  const lightColour = car.upgr_visualization?.ug?.color;
  merge(car, { ...looks, b_car_id: model, car_cat: '', attr: null });
  if (lightColour) car.upgr_visualization.ug.color = lightColour;
  return makeCar(car);
}

// Gives the player a car and returns it. If they already have it, nothing changes.
export function grantCar(account, id, members = {}) {
  const ownedCar = account.cars.find((car) => car.unit_id === id);
  if (ownedCar) return ownedCar;
  const isOnLoan = members.unit_status === carStatus.onLoan;
  const ownerMembers = isOnLoan ? {} : { buy_toast: ownerTextOf(id) };
  const car = offeredCarFor(account, id, { unit_status: carStatus.owned, ...ownerMembers, ...members });
  account.cars.push(car);
  if (account.goneBack) account.goneBack = account.goneBack.filter((returnedCar) => returnedCar.unit_id !== id);
  return car;
}

// ---- the bonus car for new players, offered after they have chosen a name ----

const secondsToDecide = 600; // the offer counts as declined after this time

// Offers the bonus car to the player. Returns the offer for the client.
export function offerBonusCar(account) {
  account.isOffered = true;
  return {
    landing: { type: 2, d_time: secondsToDecide },
    l_content: { s: 'A coupe for you', d: 'Thank you for signing up! This car is our gift to you.' },
    car_details: offeredCar(bonusCar),
  };
}

// Gives a guest the bonus car when they register. Guests have already chosen a name and don't see the offer, so a message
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

const garagePrices = [null, ['ZC', 1500], ['ZC', 3000], ['LI', 50], ['ZC', 6000], ['LI', 120]]; // null: every player has this one
const hasGarage = (account, number) => garagePrices[number] === null || (account.garages ?? []).includes(number);

// Returns the price of each garage for the client. It is empty for those that the player has.
export const garagesFor = (account) =>
  garagePrices.map((price, number) => {
    if (hasGarage(account, number)) return { type: '', value: '' };
    const [currency, amount] = price;
    return { type: currency, value: String(amount) };
  });

// Returns the price of a garage as [currency, amount]. Returns null if the player already has it, and undefined if it
// doesn't exist.
export function priceOfGarage(account, number) {
  if (garagePrices[number] === undefined) return undefined;
  return hasGarage(account, number) ? null : garagePrices[number];
}
export function grantGarage(account, number) {
  account.garages = [...(account.garages ?? []), number];
}
