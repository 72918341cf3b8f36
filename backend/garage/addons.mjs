// Accessories, weapons and energy packs: their prices, which of them a player has, and mounting them on cars.
import { blueprintOf } from '../crates.mjs';
import { canPay, pay } from '../purse.mjs';
import { weaponTypes } from '../race/weapons.mjs';
import { addCharge } from './condition.mjs';
import { initialAddOnsOf } from './offers.mjs';

// ---- the add-ons ----

// `category` is the place on the car, and `number` the accessory in this category.
const accessory = (category, number, name, price) => ({
  kind: 'accessories',
  accr: { [`c${category}`]: number },
  name,
  price: ['ZC', price],
  img: `accessory-${category}-${number}`,
});

// `features` describe the weapon for the player: rate of fire (`rof`), damage per press of the fire button (`dpr`), rounds
// (`a_c`), reload time (`r_t`), accuracy (`a`), and radius of the explosion (`aoe`). Most of them follow from the weapon's
// type.
const weapon = (wp_id, name, price, { text = '', ...features }) => ({
  kind: 'weapons',
  wp_id,
  name,
  price,
  text,
  features: { ...(weaponTypes[wp_id] && featuresOf(weaponTypes[wp_id])), ...features },
  img: `weapon-${wp_id}`,
});
function featuresOf({ properties, projectiles, secondsPerShot }) {
  const { damage, b_inmag: roundsInMagazine, avl_ammo: roundsInReserve, r_time: reloadSeconds, rad: radius } = properties;
  return {
    rof: secondsPerShot > 1 ? `1/${secondsPerShot} s` : `${Number((1 / secondsPerShot).toFixed(1))}/s`,
    dpr: projectiles > 1 ? `${projectiles} x ${damage}` : String(damage),
    a_c: roundsInMagazine > 1 ? `${roundsInMagazine} + ${roundsInReserve}` : String(roundsInReserve),
    r_t: `${reloadSeconds} s`,
    aoe: radius ? `${radius} m` : '-',
  };
}

const energyPack = (charges, name, price) => ({ kind: 'packs', charges, name, price, img: `pack-${charges}` });

const addOns = {
  crown: accessory(1, 1, 'Crown', 900),
  fin: accessory(1, 2, 'Shark fin', 350),
  duck: accessory(1, 3, 'Duck', 200),
  saturn: accessory(1, 4, 'Saturn', 1200),
  saucer: accessory(1, 5, 'Saucer', 1400),
  blower: accessory(2, 1, 'Blower', 800),
  star: accessory(2, 2, 'Star', 300),
  key: accessory(3, 1, 'Wind-up key', 500),
  flag: accessory(3, 2, 'Flag', 250),
  starwing: accessory(3, 3, 'Star wing', 1500),
  horns: accessory(4, 1, 'Horns', 600),
  redNose: accessory(4, 2, 'Red nose', 150),
  cans: accessory(5, 1, 'Tin cans', 150),
  tail: accessory(5, 2, 'Piglet tail', 250),
  missiles: weapon(1, 'Missiles', ['ZC', 2500], { a: '90%', rarity: 'Rare' }),
  rockets: weapon(2, 'Rockets', ['ZC', 3500], { text: 'Four hits knock out a car', a: '90%', rarity: 'Epic' }),
  // This weapon works only on the player's own device, so it can't move the cars of other players. The values are those
  // of its launcher in the client.
  domination: weapon(3, 'World domination', ['LI', 120], { text: "Pulls in traffic, can't harm racers", rof: '1/8 s', dpr: '0', a_c: '4', r_t: '8 s', a: '-', aoe: '21 m', rarity: 'Legendary' }),
  doubleBarrel: weapon(4, 'Double barrel', ['ZC', 1200], { text: 'Only fires in multiplayer races', a: '75%', rarity: 'Common' }),
  freeGun: weapon(5, 'Rapid gun', ['LI', 60], { text: 'Fastest knockouts, multiplayer only', a: '85%', rarity: 'Rare' }),
  pack_2: energyPack(2, 'Energy pack', ['ZC', 250]),
  pack_5: energyPack(5, 'Power pack', ['LI', 5]),
};
export const isAddOn = (name) => Object.hasOwn(addOns, name);
const isEnergyPack = (name) => addOns[name].kind === 'packs';

// ---- what the player has: account.addOns is the number of each add-on by name ----

const initialCounts = { cans: 1, pack_2: 1 };

function countOf(account, name) {
  const counts = account.addOns ?? initialCounts;
  return counts[name] ?? (cameWithCar(account, name) ? 1 : 0);
}
function changeCount(account, name, change) {
  account.addOns = { ...(account.addOns ?? initialCounts), [name]: countOf(account, name) + change };
}

// True if one of the player's cars had this add-on from the start.
const cameWithCar = ({ cars }, name) => !isEnergyPack(name) && cars.some((car) => isMounted(initialAddOnsOf(car.unit_id), name));

function isMounted(car, name) {
  const { accr: accessories, wp_id } = addOns[name];
  if (!accessories) return car.wp_id === wp_id;
  return Object.entries(accessories).every(([category, number]) => {
    const keys = [category, category.slice(1)]; // the car's record can also have a plain number, such as "2" for "c2"
    return keys.some((key) => car.accr[key] === number);
  });
}

// ---- what the client shows ----

function showAddOn(name, account, car, baseUrl) {
  const { accr = {}, wp_id = 0, name: title, price: [currency, amount], charges, text = '', features, img } = addOns[name];
  const count = countOf(account, name);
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
    sub_desc: charges ? `+${charges} charges. Only a charged car wins cards` : text,
    btn_txt: String(amount),
    btn_icon: currency,
    btn_status: 1,
    count,
    ...(features && { features }),
  };
}

// Returns all add-ons for this car, and the player's blueprint cards.
export function addOnsFor(account, car, baseUrl) {
  const lists = { accessories: [], weapons: [], packs: [] };
  for (const [name, { kind }] of Object.entries(addOns)) lists[kind].push(showAddOn(name, account, car, baseUrl));
  // Owned items come first. Weapons always keep their order, because the client uses it to remember which one was shown
  // last.
  for (const list of [lists.accessories, lists.packs]) list.sort((a, b) => b.purchased.localeCompare(a.purchased));
  const blueprints = Object.entries(account.blueprints ?? {}).filter(([, count]) => count > 0);
  const showBlueprint = ([model, count]) => ({
    product_id: `blueprint-${model}`,
    id: Number(model),
    c_name: blueprintOf(model).n,
    count,
  });
  return { ...lists, blueprint: blueprints.map(showBlueprint) };
}

// ---- buying and mounting add-ons ----

const garageError = (msg) => ({ response_code: 0, popup_title: 'GARAGE', msg });

export function sellAddOn(account, name) {
  const { name: title, price: [currency, amount] } = addOns[name];
  if (!isEnergyPack(name) && countOf(account, name) > 0) return garageError('You already have this.');
  if (!canPay(account, currency, amount)) return garageError(`You need ${amount} ${currency} for this.`);
  pay(account, currency, amount);
  changeCount(account, name, 1);
  return { popup_title: 'THANK YOU', msg: `${title}: all yours!`, deduction: currency, reward: 1 };
}

// Mounts an add-on on a car, takes it off, or uses an energy pack. The fields are those of the client's form: `unequip` and
// `unequip_w` are the add-ons that the new one replaces.
export function equipAddOn(account, car, { product_id: name, type, unequip, unequip_w, cur_chrg: shownCharge }) {
  if (!isAddOn(name) || countOf(account, name) < 1) return garageError("You don't have this yet.");
  if (isEnergyPack(name)) return useEnergyPack(account, car, name, shownCharge);
  for (const replaced of [unequip, unequip_w]) if (isAddOn(replaced) && !isEnergyPack(replaced)) takeOff(car, replaced);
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
  if (shownCharge !== undefined && Number(shownCharge) !== charge) return garageError(`This car now has ${charge} of ${maxCharge} charges.`);
  const { name: title, charges } = addOns[name];
  changeCount(account, name, -1);
  const gained = addCharge(car, charges);
  return { reward: gained, msg: `${title}: +${gained} charge${gained === 1 ? '' : 's'}.` };
}
