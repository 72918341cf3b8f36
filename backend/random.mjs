// Draws numbers, and entries from lists, at random.
import { randomInt } from 'node:crypto';

export const randomBetween = (low, high) => low + Math.random() * (high - low); // not only whole numbers
export const pickAtRandom = (list) => list[randomInt(list.length)];

// Draws an entry. `weightOf(entry)` returns how often an entry is drawn, compared with the others.
export function pickByWeight(list, weightOf) {
  const totalWeight = list.reduce((sum, entry) => sum + weightOf(entry), 0);
  const drawnNumber = randomInt(totalWeight);
  let weightSoFar = 0;
  for (const entry of list) {
    weightSoFar += weightOf(entry);
    if (drawnNumber < weightSoFar) return entry;
  }
  return undefined;
}
