// What a driver may find after a race beside its prize: the more often, the more charm the car has been given.
import { randomInt } from 'node:crypto';
import { cardTitles, giveCards } from './cards.mjs';
import { addCharge } from './garage/condition.mjs';
import { earn } from './purse.mjs';

// `img`: the picture's place in the result screen's list
const finds = [
  { img: 1, value: '1 LI', grant: (account) => earn(account, 'LI', 1) },
  { img: 3, value: '1 charge', grant: (account, car) => addCharge(car, 1) },
  { img: 5, value: cardTitles.nos, grant: (account) => giveCards(account, 'nos') },
  { img: 5, value: cardTitles.us, grant: (account) => giveCards(account, 'us') },
];
const chanceOf = ({ upgr }) => 30 + 40 * (upgr.l.c / upgr.l.m); // %

export function drawLuck(account, car) {
  if (randomInt(100) >= chanceOf(car)) return [];
  const { img, value, grant } = finds[randomInt(finds.length)];
  grant(account, car);
  return [{ img, value }];
}
