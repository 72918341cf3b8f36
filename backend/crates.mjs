// Crates are drawn and granted here. `crate_type` and `crate_data` are what the client shows of it.
import { randomInt } from 'node:crypto';
import { cardNames, cardTitles, giveCards } from './cards.mjs';
import { models } from './cars.mjs';
import { earn } from './purse.mjs';

export const crateTypes = { resource: 0, powerUp: 1, blueprints: 2 };

// Each with how often it comes, of 100. Whoever buys LI anyway gets his money's worth; nobody can live on selling them.
const resources = [
  ['ZC', 600, 'zc-1', 36], ['ZC', 800, 'zc-2', 20], ['ZC', 1200, 'zc-2', 8], ['ZC', 2500, 'zc-3', 3],
  ['LI', 9, 'li-1', 20], ['LI', 12, 'li-2', 13],
];
export const blueprintOf = (model) => ({ i: model, n: models[model]?.category ?? '' });

const pick = (list) => list[randomInt(list.length)];
function pickByWeight(list) {
  let left = randomInt(list.reduce((sum, entry) => sum + entry.at(-1), 0));
  return list.find((entry) => (left -= entry.at(-1)) < 0);
}

// Of any model, and more often of those in the garage.
export function drawBlueprint(account) {
  const number = pick(Object.keys(models).map(Number).concat(account.cars.map((car) => car.b_car_id)));
  account.blueprints = { ...account.blueprints, [number]: (account.blueprints?.[number] ?? 0) + 1 };
  return blueprintOf(number);
}

const contents = [
  (account, picture) => {
    const [currency, amount, pile] = pickByWeight(resources);
    earn(account, currency, amount);
    return { resource_data: { pic_url: picture(pile), reward_value: String(amount), reward_type: currency } };
  },
  (account, picture) => {
    const name = pick(cardNames);
    const count = 2 + randomInt(3);
    giveCards(account, name, count);
    return { powerup: { pic_url: picture(`card-${name}`), reward_value: String(count), reward_type: cardTitles[name] } };
  },
  (account) => {
    account.hasBlueprintToWatch = true; // one more for an advertisement
    return { blueprint_data: [1, 2, 3].map(() => drawBlueprint(account)) };
  },
];

// One thing that is won, shown in the same way.
export const cardOf = (pic_url, name) => ({ crate_type: crateTypes.resource, crate_data: { resource_data: { pic_url, reward_value: '', reward_type: name } } });

export const openCrate = (account, type, baseUrl) => ({
  crate_type: type,
  crate_data: contents[type](account, (name) => `${baseUrl}/content/pictures/shop/${name}.png`),
});
