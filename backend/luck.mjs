// Small rewards that a player may find after a race. The more upgrade points the car has for luck, the more often that
// happens.
import { randomInt } from 'node:crypto';
import { cardTitles, giveCards } from './cards.mjs';
import { addCharge } from './garage/condition.mjs';
import { earn } from './purse.mjs';
import { pickAtRandom } from './random.mjs';

// `img` is the number of the picture in the result screen's list.
const rewards = [
  { img: 1, value: '1 LI', grant: (account) => earn(account, 'LI', 1) },
  { img: 3, value: '1 charge', grant: (account, car) => addCharge(car, 1) },
  { img: 5, value: cardTitles.nos, grant: (account) => giveCards(account, 'nos') },
  { img: 5, value: cardTitles.us, grant: (account) => giveCards(account, 'us') },
];

// Returns the chance of a reward in per cent.
function chanceFor(car) {
  const { c: luckPoints, m: maxLuckPoints } = car.upgr.l;
  return 30 + 40 * (luckPoints / maxLuckPoints);
}

// Gives the player a reward, or none. Returns the rewards for the result screen.
export function drawLuckRewards(account, car) {
  if (randomInt(100) >= chanceFor(car)) return [];
  const { img, value, grant } = pickAtRandom(rewards);
  grant(account, car);
  return [{ img, value }];
}
