// Crates are drawn and granted here. `crate_type` and `crate_data` are what the client shows of it.
import { randomInt } from 'node:crypto';
import { giveCards } from './cards.mjs';
import { earn } from './purse.mjs';

export const crateTypes = { resource: 0, powerUp: 1, blueprints: 2 };

const resources = [['ZC', 400, 'zc-1', 40], ['ZC', 900, 'zc-2', 25], ['LI', 8, 'li-1', 20], ['LI', 20, 'li-2', 10], ['ZC', 2500, 'zc-3', 5]]; // the last number: how often, of 100
const powerUps = { ib: 'Instant boost', it: 'Invisible traffic', nt: 'No traffic', us: 'Unbreakable', nos: 'Nitrous' };
const cars = ['Hot hatch', 'Coupe', 'Muscle', 'Supercar']; // blueprints are numbered from 1

const pick = (list) => list[randomInt(list.length)];
function pickByWeight(list) {
  let left = randomInt(list.reduce((sum, entry) => sum + entry.at(-1), 0));
  return list.find((entry) => (left -= entry.at(-1)) < 0);
}

export function drawBlueprint(account) {
  const number = 1 + randomInt(cars.length);
  account.blueprints = { ...account.blueprints, [number]: (account.blueprints?.[number] ?? 0) + 1 };
  return { i: number, n: cars[number - 1] };
}

const contents = [
  (account, picture) => {
    const [currency, amount, pile] = pickByWeight(resources);
    earn(account, currency, amount);
    return { resource_data: { pic_url: picture(pile), reward_value: String(amount), reward_type: currency } };
  },
  (account, picture) => {
    const name = pick(Object.keys(powerUps));
    const count = 1 + randomInt(3);
    giveCards(account, name, count);
    return { powerup: { pic_url: picture(`card-${name}`), reward_value: String(count), reward_type: powerUps[name] } };
  },
  (account) => {
    account.hasBlueprintToWatch = true; // one more for an advertisement
    return { blueprint_data: [1, 2, 3].map(() => drawBlueprint(account)) };
  },
];

export const openCrate = (account, type, baseUrl) => ({
  crate_type: type,
  crate_data: contents[type](account, (name) => `${baseUrl}/content/pictures/shop/${name}.png`),
});
