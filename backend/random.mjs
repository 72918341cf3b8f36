// Draws numbers, and entries from lists, at random.
import { randomInt } from 'node:crypto';

export const randomBetween = (low, high) => low + Math.random() * (high - low); // not only whole numbers
export const pickAtRandom = (list) => list[randomInt(list.length)];

// `weightOf(entry)` returns how often an entry is drawn, compared with the others.
export function pickByWeight(list, weightOf) {
  const totalWeight = list.reduce((sum, entry) => sum + weightOf(entry), 0);
  let number = randomInt(totalWeight);
  return list.find((entry) => {
    number -= weightOf(entry);
    return number < 0;
  });
}
