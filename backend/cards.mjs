// Power-up cards: an account has some of each, and a race takes those that it was entered with.
export const cardTitles = { ib: 'Body guard', it: 'Tyre guard', nt: 'Full nitrous', us: 'Pad shield', nos: 'Magnet' }; // as the client has them
export const cardNames = Object.keys(cardTitles);
const atFirst = 3; // of each

export const cardsOf = (account) => Object.fromEntries(cardNames.map((name) => [name, account.cards?.[name] ?? atFirst]));

export function giveCards(account, name, count = 1) {
  if (!cardNames.includes(name)) throw new Error(`there is no card ${name}`);
  account.cards = { ...cardsOf(account), [name]: cardsOf(account)[name] + count };
}
