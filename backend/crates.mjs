// Crates: draws their contents and gives them to the player. `crate_type` and `crate_data` tell the client what to show.
import { randomInt } from 'node:crypto';
import { cardNames, cardTitles, giveCards } from './cards.mjs';
import { models } from './cars.mjs';
import { earn } from './purse.mjs';

export const crateTypes = { resource: 0, powerUp: 1, blueprints: 2 };

// The last number is the chance in per cent. A crate is worth its price if the player needs the LI that it may contain.
// Players who exchange the LI for ZC lose a little on average.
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

// Gives the player a blueprint card for a random model. Models that they own are more likely.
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
    account.hasBlueprintToWatch = true; // the player can watch an advertisement for one more
    return { blueprint_data: [1, 2, 3].map(() => drawBlueprint(account)) };
  },
];

// Describes a single prize, such as a car, in the same format as a crate.
export const cardOf = (pic_url, name) => ({ crate_type: crateTypes.resource, crate_data: { resource_data: { pic_url, reward_value: '', reward_type: name } } });

export const openCrate = (account, type, baseUrl) => ({
  crate_type: type,
  crate_data: contents[type](account, (name) => `${baseUrl}/content/pictures/shop/${name}.png`),
});
