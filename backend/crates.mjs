// Crates: draws their contents and gives them to the player. `crate_type` and `crate_data` tell the client what to show.
import { randomInt } from 'node:crypto';
import { models } from './carModels.mjs';
import { cardNames, cardTitles, giveCards } from './cards.mjs';
import { earn } from './purse.mjs';
import { pickAtRandom, pickByWeight } from './random.mjs';

export const crateTypes = { resource: 0, powerUp: 1, blueprints: 2 };

// ---- blueprint cards ----

// Returns a blueprint card for the client. `model` is the number of the car model.
export const blueprintOf = (model) => ({ i: model, n: models[model]?.category ?? '' });

// Gives the player a blueprint card for a random model, and returns the card for the client. Models that the player owns
// are more likely.
export function giveRandomBlueprint(account) {
  const allModels = Object.keys(models).map(Number);
  const ownModels = account.cars.map((car) => car.b_car_id);
  const model = pickAtRandom([...allModels, ...ownModels]);
  const previousCount = account.blueprints?.[model] ?? 0;
  account.blueprints = { ...account.blueprints, [model]: previousCount + 1 };
  return blueprintOf(model);
}

// ---- coins ----

// `chance` is in per cent. A crate is worth its price if the player needs the LI that it may contain. Players who exchange
// the LI for ZC lose a little on average.
const coinPrizes = [
  { currency: 'ZC', amount: 600, picture: 'zc-1', chance: 36 },
  { currency: 'ZC', amount: 800, picture: 'zc-2', chance: 20 },
  { currency: 'ZC', amount: 1200, picture: 'zc-2', chance: 8 },
  { currency: 'ZC', amount: 2500, picture: 'zc-3', chance: 3 },
  { currency: 'LI', amount: 9, picture: 'li-1', chance: 20 },
  { currency: 'LI', amount: 12, picture: 'li-2', chance: 13 },
];

// ---- opening a crate ----

// Each function gives the player the contents of a crate, and returns them for the client. `pictureUrl(name)` returns the
// address of a picture.
const openers = {
  [crateTypes.resource]: openCoinCrate,
  [crateTypes.powerUp]: openCardCrate,
  [crateTypes.blueprints]: openBlueprintCrate,
};

export function openCrate(account, type, baseUrl) {
  const pictureUrl = (name) => `${baseUrl}/content/pictures/shop/${name}.png`;
  const contents = openers[type](account, pictureUrl);
  return { crate_type: type, crate_data: contents };
}

function openCoinCrate(account, pictureUrl) {
  const { currency, amount, picture } = pickByWeight(coinPrizes, ({ chance }) => chance);
  earn(account, currency, amount);
  return { resource_data: { pic_url: pictureUrl(picture), reward_value: String(amount), reward_type: currency } };
}

function openCardCrate(account, pictureUrl) {
  const name = pickAtRandom(cardNames);
  const count = 2 + randomInt(3);
  giveCards(account, name, count);
  return { powerup: { pic_url: pictureUrl(`card-${name}`), reward_value: String(count), reward_type: cardTitles[name] } };
}

function openBlueprintCrate(account) {
  account.hasBlueprintToWatch = true; // the player can watch an advertisement for one more
  const blueprints = [1, 2, 3].map(() => giveRandomBlueprint(account));
  return { blueprint_data: blueprints };
}

// Describes a single prize, such as a car, in the same format as a crate.
export const prizeAsCrate = (pictureUrl, name) => ({
  crate_type: crateTypes.resource,
  crate_data: { resource_data: { pic_url: pictureUrl, reward_value: '', reward_type: name } },
});
