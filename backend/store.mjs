// The products that the shop sells. A product gives coins, a crate, or a permanent right such as no ads. It costs coins,
// or the player watches an advertisement for it.
//   perDay   how often a player can get it per day
//   after    the product that they have to get first on the same day
//   offer    the text of the ribbon on the product's card
import { crateTypes } from './crates.mjs';
import { dayOf } from './days.mjs';

export const products = {
  free_1: { costs: 'AD', gives: ['ZC', 50], img: 'zc-1', perDay: 1 },
  free_2: { costs: 'AD', gives: ['ZC', 100], img: 'zc-1', perDay: 1, after: 'free_1' },
  free_3: { costs: 'AD', gives: ['LI', 2], img: 'li-1', perDay: 1, after: 'free_2' },
  free_4: { costs: 'AD', gives: ['ZC', 250], img: 'zc-2', perDay: 1, after: 'free_3' },
  free_coins: { costs: 'AD', gives: ['ZC', 50], img: 'zc-1', perDay: 5 }, // offered on the main menu
  free_crate: { costs: 'AD', crate: crateTypes.powerUp, name: 'Free crate', img: 'crate-1', perDay: 1 },
  deal: { costs: ['LI', 15], gives: ['ZC', 1500], img: 'zc-3', offer: '25% more', perDay: 1 },
  crate_0: { costs: ['ZC', 900], crate: crateTypes.resource, name: 'Coin crate', text: 'ZC or LI', img: 'crate-0' },
  crate_1: { costs: ['ZC', 300], crate: crateTypes.powerUp, name: 'Power-up crate', text: 'Power-up cards', img: 'crate-1' },
  crate_2: { costs: ['LI', 8], crate: crateTypes.blueprints, name: 'Blueprint crate', text: '3 blueprints', img: 'crate-2', offer: 'Best' },
  zc_1: { costs: ['LI', 5], gives: ['ZC', 400], img: 'zc-1' },
  li_1: { costs: ['ZC', 600], gives: ['LI', 5], img: 'li-1' },
  zc_2: { costs: ['LI', 20], gives: ['ZC', 1800], img: 'zc-2' },
  li_2: { costs: ['ZC', 2200], gives: ['LI', 20], img: 'li-2' },
  zc_3: { costs: ['LI', 60], gives: ['ZC', 6000], img: 'zc-3', offer: '+25%' },
  li_3: { costs: ['ZC', 6000], gives: ['LI', 60], img: 'li-3', offer: '+20%' },
  no_ads: { costs: ['LI', 150], right: 'hasNoAds', name: 'No ads', text: 'Between races', img: 'no-ads' },
  pass: { costs: ['LI', 300], right: 'isPremium', name: 'Premium pass', text: 'Golden plate', img: 'pass', offer: 'New' },
};

// The sections of the shop, in the order in which they are shown. The client gives some ids a meaning: 1 contains
// advertisements, products in 2 are owned permanently, products in 4 can be bought once, 6 opens when the player wants
// more ZC, and 12 sells crates.
export const sections = [
  { id: 1, title: 'Free coins', layout: 'LIST', isDaily: true, sells: ['free_1', 'free_2', 'free_3', 'free_4', 'free_crate'] },
  { id: 4, title: 'Deal', layout: 'BANNER', isDaily: true, sells: ['deal'] },
  { id: 12, title: 'Crates', layout: 'HORIZONTAL', sells: ['crate_0', 'crate_1', 'crate_2'] },
  { id: 6, title: 'Coins', layout: 'GRID', sells: ['zc_1', 'li_1', 'zc_2', 'li_2', 'zc_3', 'li_3'] },
  { id: 2, title: 'Specials', layout: 'GRID', sells: ['no_ads', 'pass'] },
  { id: 5, title: 'QP wallet', layout: 'EXCHANGE' },
  { id: 7, title: 'Creators', layout: 'CREATOR_CODE' },
];

// ---- what the player already has ----

// account.bought is { day, counts }, with the number of each product that the player has got on that day.
const countOnDay = (account, name, day) => (account.bought?.day === day ? (account.bought.counts[name] ?? 0) : 0);

// Notes that the player has got a product.
export function countProduct(account, name) {
  const today = dayOf();
  if (account.bought?.day !== today) account.bought = { day: today, counts: {} };
  account.bought.counts[name] = countOnDay(account, name, today) + 1;
}

// True if the player can't get more of this product today, or already has its permanent right.
export function isSoldOut(account, name) {
  const { perDay = Infinity, right } = products[name];
  return countOnDay(account, name, dayOf()) >= perDay || (right !== undefined && account[right]);
}

// True if the player has to get another product first.
export function isLocked(account, name, day = dayOf()) {
  const { after } = products[name];
  return after !== undefined && countOnDay(account, after, day) === 0;
}
