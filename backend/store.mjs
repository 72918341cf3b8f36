// The products that the shop sells. To add one, write it into `products`, and its name into one of the `sections`.
import { crateTypes } from './crates.mjs';
import { dayOf } from './days.mjs';

// What the player pays:
//   costs    a currency and an amount, or 'AD' if they watch an advertisement instead
//
// What the player gets, one of these:
//   gives    a currency and an amount
//   crate    the type of a crate. It decides what is in the crate, and which screen opens it.
//   right    something permanent. The account's member with this name becomes true.
//
// What the shop shows:
//   img      the name of the picture, which is drawn by content/builder/generators/shop.mjs
//   name     the title, which products with `gives` don't need
//   text     a line below the title
//   offer    the text of the ribbon on the product's card
//
// Limits:
//   perDay   how often a player can get it per day
//   after    the product that they have to get first on the same day
export const products = {
  free_1: { costs: 'AD', gives: ['ZC', 50], img: 'zc-1', perDay: 1 },
  free_2: { costs: 'AD', gives: ['ZC', 100], img: 'zc-1', perDay: 1, after: 'free_1' },
  free_3: { costs: 'AD', gives: ['LI', 2], img: 'li-1', perDay: 1, after: 'free_2' },
  free_4: { costs: 'AD', gives: ['ZC', 250], img: 'zc-2', perDay: 1, after: 'free_3' },
  free_coins: { costs: 'AD', gives: ['ZC', 50], img: 'zc-1', perDay: 5 }, // offered on the main menu
  free_crate: { costs: 'AD', crate: crateTypes.powerUp, name: 'Free crate', img: 'crate-1', perDay: 1 },
  deal: { costs: ['LI', 15], gives: ['ZC', 1500], img: 'zc-3', offer: '25% more', perDay: 1 },
  crate_0: { costs: ['ZC', 900], crate: crateTypes.resource, name: 'Coin crate', text: 'ZC or LI', img: 'crate-0' },
  crate_1: { costs: ['ZC', 100], crate: crateTypes.powerUp, name: 'Powerup crate', text: 'Powerup cards', img: 'crate-1' },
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

// The sections of the shop, in the order in which they are shown. `sells` contains the names of products.
//
// The client gives some ids a meaning: 1 contains advertisements, products in 2 are owned permanently, products in 4 can be
// bought once, 6 opens when the player wants more ZC, and 12 sells crates.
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

// Returns how often the player has got a product on this day. account.bought is { day, counts }, with the counts of the
// last day on which they got something.
function purchasesOnDay({ bought }, productName, day) {
  const hasBoughtOnDay = bought?.day === day;
  return hasBoughtOnDay ? (bought.counts[productName] ?? 0) : 0;
}

export function countPurchase(account, productName) {
  const today = dayOf();
  const previousCount = purchasesOnDay(account, productName, today);
  if (account.bought?.day !== today) account.bought = { day: today, counts: {} };
  account.bought.counts[productName] = previousCount + 1;
}

// True if the player can't get more of this product today, or already has its permanent right.
export function isSoldOut(account, productName) {
  const { perDay = Infinity, right } = products[productName];
  const hasRight = right !== undefined && account[right];
  return hasRight || purchasesOnDay(account, productName, dayOf()) >= perDay;
}

// True if the player has to get another product first.
export function isLocked(account, productName, day = dayOf()) {
  const { after: requiredProduct } = products[productName];
  return requiredProduct !== undefined && purchasesOnDay(account, requiredProduct, day) === 0;
}
