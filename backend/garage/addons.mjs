// Accessories, weapons and energy packs: their prices, which of them a player has, and mounting them on cars.
import { blueprintOf } from '../crates.mjs';
import { pay } from '../purse.mjs';
import { weaponTypes } from '../race/weapons.mjs';
import { addCharge } from './condition.mjs';
import { initialAddOnsOf } from './offers.mjs';

// ---- the add-ons ----

// `category` is the place on the car, and `number` the accessory in this category. The price is in ZC.
const accessory = ({ category, number, name, price }) => ({
  kind: 'accessories',
  accr: { [`c${category}`]: number },
  name,
  price: ['ZC', price],
  img: `accessory-${category}-${number}`,
});

// `id` is the weapon's number, and `price` a currency and an amount. `features` describe the weapon for the player. Most of
// them follow from the weapon's type:
//   rof   rate of fire
//   dpr   damage per press of the fire button
//   a_c   rounds
//   r_t   reload time
//   aoe   radius of the explosion
// The others are the accuracy (`a`) and the rarity.
const weapon = ({ id, name, price, text = '', features }) => ({
  kind: 'weapons',
  wp_id: id,
  name,
  price,
  text,
  features: { ...featuresFromType(weaponTypes[id]), ...features },
  img: `weapon-${id}`,
});
function featuresFromType(weaponType) {
  if (!weaponType) return {};
  const { properties, projectiles, secondsPerShot } = weaponType;
  const { damage, b_inmag: roundsInMagazine, avl_ammo: roundsInReserve, r_time: reloadSeconds, rad: radius } = properties;
  const shotsPerSecond = Number((1 / secondsPerShot).toFixed(1));
  return {
    rof: secondsPerShot > 1 ? `every ${secondsPerShot} s` : `${shotsPerSecond}/s`,
    dpr: projectiles > 1 ? `${projectiles} x ${damage}` : String(damage),
    a_c: roundsInMagazine > 1 ? `${roundsInMagazine} + ${roundsInReserve}` : String(roundsInReserve),
    r_t: `${reloadSeconds} s`,
    aoe: radius ? `${radius} m` : '-',
  };
}

const energyPack = ({ charges, name, price }) => ({ kind: 'packs', charges, name, price, img: `pack-${charges}` });

// Everything that the garage sells for cars, by the name that the client sends.
const addOns = {
  crown: accessory({ category: 1, number: 1, name: 'Crown', price: 900 }),
  fin: accessory({ category: 1, number: 2, name: 'Shark fin', price: 350 }),
  duck: accessory({ category: 1, number: 3, name: 'Duck', price: 200 }),
  saturn: accessory({ category: 1, number: 4, name: 'Saturn', price: 1200 }),
  saucer: accessory({ category: 1, number: 5, name: 'Saucer', price: 1400 }),
  blower: accessory({ category: 2, number: 1, name: 'Blower', price: 800 }),
  star: accessory({ category: 2, number: 2, name: 'Star', price: 300 }),
  key: accessory({ category: 3, number: 1, name: 'Wind-up key', price: 500 }),
  flag: accessory({ category: 3, number: 2, name: 'Flag', price: 250 }),
  starwing: accessory({ category: 3, number: 3, name: 'Star wing', price: 1500 }),
  horns: accessory({ category: 4, number: 1, name: 'Horns', price: 600 }),
  redNose: accessory({ category: 4, number: 2, name: 'Red nose', price: 150 }),
  cans: accessory({ category: 5, number: 1, name: 'Tin cans', price: 150 }),
  tail: accessory({ category: 5, number: 2, name: 'Piglet tail', price: 250 }),

  missiles: weapon({ id: 1, name: 'Missiles', price: ['ZC', 2500], features: { a: '90%', rarity: 'Rare' } }),
  rockets: weapon({ id: 2, name: 'Rockets', price: ['ZC', 3500], text: 'Four hits knock out a car', features: { a: '90%', rarity: 'Epic' } }),
  // This weapon works only on the player's own device, so it can't move the cars of other players. The values are those
  // of its launcher in the client.
  domination: weapon({
    id: 3, name: 'World domination', price: ['LI', 120], text: 'Pulls traffic cars in, but not racers',
    features: { rof: 'every 8 s', dpr: '0', a_c: '4', r_t: '8 s', a: '-', aoe: '21 m', rarity: 'Legendary' },
  }),
  doubleBarrel: weapon({
    id: 4, name: 'Double barrel', price: ['ZC', 1200], text: 'Only fires in multiplayer races', features: { a: '75%', rarity: 'Common' },
  }),
  freeGun: weapon({
    id: 5, name: 'Rapid-fire gun', price: ['LI', 60], text: 'Fastest knockouts, multiplayer only', features: { a: '85%', rarity: 'Rare' },
  }),

  pack_2: energyPack({ charges: 2, name: 'Energy pack', price: ['ZC', 250] }),
  pack_5: energyPack({ charges: 5, name: 'Power pack', price: ['LI', 5] }),
};
export const isAddOn = (name) => Object.hasOwn(addOns, name);
const isEnergyPack = (name) => addOns[name].kind === 'packs';

// ---- what the player has: account.addOns is the number of each add-on by name ----

const initialCounts = { cans: 1, pack_2: 1 };

const addOnCountsOf = (account) => account.addOns ?? initialCounts;

function addOnCountOf(account, name) {
  const countIfNotBought = cameWithCar(account, name) ? 1 : 0;
  return addOnCountsOf(account)[name] ?? countIfNotBought;
}
function changeAddOnCount(account, name, change) {
  account.addOns = { ...addOnCountsOf(account), [name]: addOnCountOf(account, name) + change };
}

// True if one of the player's cars had this add-on from the start.
function cameWithCar({ cars }, name) {
  if (isEnergyPack(name)) return false;
  return cars.some((car) => isMounted(initialAddOnsOf(car.unit_id), name));
}

// True if this accessory or weapon is mounted on the car.
function isMounted(car, name) {
  const { accr: accessories, wp_id } = addOns[name];
  if (!accessories) return car.wp_id === wp_id;
  const [[category, number]] = Object.entries(accessories);
  const plainCategory = category.slice(1); // the car's record can also have "2" instead of "c2"
  return car.accr[category] === number || car.accr[plainCategory] === number;
}

// ---- what the client shows ----

function describeAddOn(name, account, car, baseUrl) {
  const { accr = {}, wp_id = 0, name: title, price: [currency, amount], charges, text = '', features, img } = addOns[name];
  const count = addOnCountOf(account, name);
  const isEquipped = count > 0 && !isEnergyPack(name) && isMounted(car, name);
  return {
    product_id: name,
    type: 2,
    purchased: count > 0 ? 'Y' : 'N',
    in_equip: isEquipped ? 1 : 0,
    accr,
    wp_id,
    img: `${baseUrl}/content/pictures/garage/${img}.png`,
    desc: title,
    sub_desc: charges ? `+${charges} charges, needed to win blueprint cards` : text,
    btn_txt: String(amount),
    btn_icon: currency,
    btn_status: 1,
    count,
    ...(features && { features }),
  };
}

// Returns all add-ons for this car, and the player's blueprint cards.
export function describeAddOns(account, car, baseUrl) {
  const addOnsOfKind = (wantedKind) => {
    const names = Object.keys(addOns).filter((name) => addOns[name].kind === wantedKind);
    return names.map((name) => describeAddOn(name, account, car, baseUrl));
  };
  return {
    accessories: ownedFirst(addOnsOfKind('accessories')),
    weapons: addOnsOfKind('weapons'), // always in the same order: the client uses it to remember which one was shown last
    packs: ownedFirst(addOnsOfKind('packs')),
    blueprint: describeBlueprints(account),
  };
}

function ownedFirst(describedAddOns) {
  const isOwned = ({ purchased }) => purchased === 'Y';
  return [...describedAddOns.filter(isOwned), ...describedAddOns.filter((addOn) => !isOwned(addOn))];
}

function describeBlueprints({ blueprints = {} }) {
  const models = Object.keys(blueprints).filter((model) => blueprints[model] > 0);
  return models.map((model) => ({
    product_id: `blueprint-${model}`,
    id: Number(model),
    c_name: blueprintOf(model).n,
    count: blueprints[model],
  }));
}

// ---- buying and mounting add-ons ----

const garageError = (msg) => ({ response_code: 0, popup_title: 'GARAGE', msg });

export function sellAddOn(account, name) {
  const { name: title, price: [currency, amount] } = addOns[name];
  const isSoldOut = !isEnergyPack(name) && addOnCountOf(account, name) > 0;
  if (isSoldOut) return garageError('You already have this.');
  if (!pay(account, currency, amount)) return garageError(`You need ${amount} ${currency} for this.`);
  changeAddOnCount(account, name, 1);
  return { popup_title: 'THANK YOU', msg: `${title}: all yours!`, deduction: currency, reward: 1 };
}

// Uses an energy pack, or mounts another add-on on a car or takes it off. The fields are those of the client's form:
// `unequip` and `unequip_w` are the accessory and the weapon that have to be taken off first.
export function applyAddOn(account, car, { product_id: name, type, unequip, unequip_w, cur_chrg: shownCharge }) {
  const isOwned = isAddOn(name) && addOnCountOf(account, name) > 0;
  if (!isOwned) return garageError("You don't have this yet.");
  if (isEnergyPack(name)) return useEnergyPack(account, car, name, shownCharge);

  const replacedAddOns = [unequip, unequip_w].filter((replaced) => isAddOn(replaced) && !isEnergyPack(replaced));
  for (const replaced of replacedAddOns) takeOff(car, replaced);
  if (type === 'UE') takeOff(car, name);
  else mount(car, name);
  return {};
}

function mount(car, name) {
  const { accr: accessories, wp_id } = addOns[name];
  if (accessories) car.accr = { ...accessories };
  else car.wp_id = wp_id;
}
function takeOff(car, name) {
  if (!isMounted(car, name)) return;
  if (addOns[name].accr) car.accr = {};
  else car.wp_id = 0;
}

function useEnergyPack(account, car, name, shownCharge) {
  const { cur_chrg: charge, max_chrg: maxCharge } = car.charge;
  if (charge >= maxCharge) return garageError('This car is already fully charged.');
  // If the client hasn't received the current charge yet, the player could waste a pack.
  const isOutdated = shownCharge !== undefined && Number(shownCharge) !== charge;
  if (isOutdated) return garageError(`This car now has ${charge} of ${maxCharge} charges.`);
  const { name: title, charges } = addOns[name];
  changeAddOnCount(account, name, -1);
  const gained = addCharge(car, charges);
  return { reward: gained, msg: `${title}: +${gained} charge${gained === 1 ? '' : 's'}.` };
}
