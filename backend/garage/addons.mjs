// Accessories, weapons and energy packs: their prices, which of them a player has, and mounting them on cars.
import { blueprintOf } from '../crates.mjs';
import { canPay, pay } from '../purse.mjs';
import { kinds as weapons } from '../race/weapons.mjs';
import { addCharge } from './condition.mjs';
import { partsOf } from './offers.mjs';

const accessory = (category, number, name, price) => ({ kind: 'accessories', accr: { [`c${category}`]: number }, name, price: ['ZC', price], img: `accessory-${category}-${number}` });
// Describes a weapon for the player: rate of fire, damage per press of the fire button, rounds in the magazine and in
// reserve, reload time, and radius of the explosion.
const rate = (every) => (every > 1 ? `1/${every} s` : `${Number((1 / every).toFixed(1))}/s`);
const measured = ({ every, damage, fires, avl_ammo, b_inmag, r_time, rad }) => ({
  rof: rate(every), dpr: fires > 1 ? `${fires} x ${damage}` : String(damage), a_c: b_inmag > 1 ? `${b_inmag} + ${avl_ammo}` : String(avl_ammo), r_t: `${r_time} s`, aoe: rad ? `${rad} m` : '-',
});
const weapon = (wp_id, name, price, { text = '', ...features }) => ({ kind: 'weapons', wp_id, name, price, text, features: { ...(weapons[wp_id] && measured(weapons[wp_id])), ...features }, img: `weapon-${wp_id}` });
const pack = (charges, name, price) => ({ kind: 'packs', charges, name, price, img: `pack-${charges}` });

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
  pack_2: pack(2, 'Energy pack', ['ZC', 250]),
  pack_5: pack(5, 'Power pack', ['LI', 5]),
};
export const isAddOn = (name) => Object.hasOwn(addOns, name);

const atFirst = { cans: 1, pack_2: 1 };
const countOf = (account, name) => (account.addOns ?? atFirst)[name] ?? (cameWithCar(account, name) ? 1 : 0);
const setCount = (account, name, count) => (account.addOns = { ...(account.addOns ?? atFirst), [name]: count });
const cameWithCar = ({ cars }, name) => addOns[name].kind !== 'packs' && cars.some(({ unit_id: unit }) => isMounted(partsOf(unit), addOns[name]));

const isMounted = (car, { accr, wp_id }) => (accr ? Object.entries(accr).every(([category, number]) => car.accr[category] === number || car.accr[category.slice(1)] === number) : wp_id === car.wp_id);

// ---- what the client shows ----

function itemOf(name, account, car, baseUrl) {
  const { kind, accr = {}, wp_id = 0, name: title, price: [currency, amount], charges, text = '', features, img } = addOns[name];
  const isOwned = countOf(account, name) > 0;
  return {
    product_id: name,
    type: 2,
    purchased: isOwned ? 'Y' : 'N',
    in_equip: isOwned && kind !== 'packs' && isMounted(car, addOns[name]) ? 1 : 0,
    accr,
    wp_id,
    img: `${baseUrl}/content/pictures/garage/${img}.png`,
    desc: title,
    sub_desc: charges ? `+${charges} charges. Only a charged car wins cards` : text,
    btn_txt: String(amount),
    btn_icon: currency,
    btn_status: 1,
    count: countOf(account, name),
    ...(features && { features }),
  };
}

export function addOnsFor(account, car, baseUrl) {
  const lists = { accessories: [], weapons: [], packs: [] };
  for (const [name, { kind }] of Object.entries(addOns)) lists[kind].push(itemOf(name, account, car, baseUrl));
  // Owned items come first. Weapons always keep their order, because the client uses it to remember which one was shown
  // last.
  for (const list of [lists.accessories, lists.packs]) list.sort((a, b) => b.purchased.localeCompare(a.purchased));
  const cards = Object.entries(account.blueprints ?? {}).filter(([, count]) => count > 0);
  return { ...lists, blueprint: cards.map(([id, count]) => ({ product_id: `blueprint-${id}`, id: Number(id), c_name: blueprintOf(id).n, count })) };
}

// ---- buying and mounting add-ons ----

const refuse = (msg) => ({ response_code: 0, popup_title: 'GARAGE', msg });

export function sellAddOn(account, name) {
  const { kind, name: title, price: [currency, amount] } = addOns[name];
  if (kind !== 'packs' && countOf(account, name) > 0) return refuse('You already have this.');
  if (!canPay(account, currency, amount)) return refuse(`You need ${amount} ${currency} for this.`);
  pay(account, currency, amount);
  setCount(account, name, countOf(account, name) + 1);
  return { popup_title: 'THANK YOU', msg: `${title}: all yours!`, deduction: currency, reward: 1 };
}

const takeOff = (car, name) => {
  const { accr } = addOns[name];
  if (!isMounted(car, addOns[name])) return;
  if (accr) car.accr = {};
  else car.wp_id = 0;
};

export function equip(account, car, { product_id: name, type, unequip, unequip_w, cur_chrg: shown }) {
  if (!isAddOn(name) || countOf(account, name) < 1) return refuse("You don't have this yet.");
  const { kind, accr, wp_id, charges, name: title } = addOns[name];
  if (kind === 'packs') {
    const { cur_chrg: charge, max_chrg: full } = car.charge;
    if (charge >= full) return refuse('This car is already fully charged.');
    // If the client hasn't received the current charge yet, the player could waste a pack.
    if (shown !== undefined && Number(shown) !== charge) return refuse(`This car now has ${charge} of ${full} charges.`);
    setCount(account, name, countOf(account, name) - 1);
    const reward = addCharge(car, charges);
    return { reward, msg: `${title}: +${reward} charge${reward === 1 ? '' : 's'}.` };
  }
  for (const off of [unequip, unequip_w]) if (off !== undefined && isAddOn(off) && addOns[off].kind !== 'packs') takeOff(car, off);
  if (type === 'UE') takeOff(car, name);
  else if (accr) car.accr = { ...accr };
  else car.wp_id = wp_id;
  return {};
}
