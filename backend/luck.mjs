// Small rewards that a player may find after a race. The more upgrade points the car has for luck, the more often that
// happens.
import { randomInt } from 'node:crypto';
import { cardTitles, giveCards } from './cards.mjs';
import { addCharge } from './garage/condition.mjs';
import { earn } from './purse.mjs';

// `img` is the number of the picture in the result screen's list.
const finds = [
  { img: 1, value: '1 LI', grant: (account) => earn(account, 'LI', 1) },
  { img: 3, value: '1 charge', grant: (account, car) => addCharge(car, 1) },
  { img: 5, value: cardTitles.nos, grant: (account) => giveCards(account, 'nos') },
  { img: 5, value: cardTitles.us, grant: (account) => giveCards(account, 'us') },
];
const chanceOf = ({ upgr }) => 30 + 40 * (upgr.l.c / upgr.l.m); // per cent

export function drawLuck(account, car) {
  if (randomInt(100) >= chanceOf(car)) return [];
  const { img, value, grant } = finds[randomInt(finds.length)];
  grant(account, car);
  return [{ img, value }];
}
