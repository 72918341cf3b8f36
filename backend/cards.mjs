// Power-up cards. An account has a number of each kind, and a race uses up the cards that the player took into it.
// The titles are those that the client shows.
export const cardTitles = { ib: 'Body guard', it: 'Tyre guard', nt: 'Full nitrous', us: 'Pad shield', nos: 'Magnet' };
export const cardNames = Object.keys(cardTitles);
const initialCount = 3; // cards of each kind that a new player has

// Returns the number of the player's cards by name.
export function cardsOf(account) {
  const countOf = (name) => account.cards?.[name] ?? initialCount;
  return Object.fromEntries(cardNames.map((name) => [name, countOf(name)]));
}

export function giveCards(account, name, count = 1) {
  if (!cardNames.includes(name)) throw new Error(`there is no card ${name}`);
  const cards = cardsOf(account);
  account.cards = { ...cards, [name]: cards[name] + count };
}
